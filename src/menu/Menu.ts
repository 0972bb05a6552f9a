import type { Component } from '../component/Component';
import { FocusableContainer } from '../component/FocusableContainer';
import type { ConfigOf, Items, Widgets } from '../component/widgets';
import { define } from '../core/class/define';
import { join } from '../core/class/join';
import type { DelayedTask } from '../core/DelayedTask';
import { destroy, isBoolean, isString } from '../core/lang';
import type { Listeners } from '../core/Observable';
import type { DovaElement } from '../dom/DovaElement';
import { fly } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import { KeyNav } from '../event/KeyNav';
import type { ContainerLayout } from '../layout/container/ContainerLayout';
import { Panel, type PanelEvents, type PanelOptions } from '../panel/Panel';
import { MenuManager } from './Manager';
import type { MenuCheckItemOptions } from './MenuCheckItem';
import { MenuItem } from './MenuItem';
import { MenuSeparator } from './MenuSeparator';
import { type MenuKeys, menuKeys } from './menuKeys';
import { type MenuPointer, menuPointer } from './menuPointer';

/** Handlers of the pointer's events get no item where there is none, or a disabled one. */
export interface MenuEvents extends PanelEvents {
  click: [menu: Menu, item: any, event: DovaEvent];
  mouseover: [menu: Menu, item: any, event: DovaEvent];
  mouseenter: [menu: Menu, event: DovaEvent];
  mouseleave: [menu: Menu, event: DovaEvent];
}

export interface MenuOptions extends Omit<PanelOptions, 'items'> {
  /** "-" is a line, any other text a heading. A config with `checked` makes a check item. */
  items: Items<MenuCheckItemOptions>;
  listeners: Listeners<MenuEvents> | null;
  /** Lets other menus stay open when this one shows. */
  allowOtherMenus: boolean;
  /** Whether items with a submenu do nothing else. */
  ignoreParentClicks: boolean;
  showSeparator: boolean;
  /** Leaves no room for icons. */
  plain: boolean;
  /** Milliseconds until an item under the pointer gets the focus, and until the menu notices that the pointer has left. */
  mouseLeaveDelay: number;
  /** Milliseconds after hiding in which the menu doesn't show again. */
  menuClickBuffer: number;
  defaultMinWidth: number;
  /** False lets the menu stay usable while its owner is hidden. */
  hideOnParentHide: boolean;
  /** Takes the focus when it shows, as it does unless it belongs to a button or an item. These set it themselves. */
  autoFocus: boolean;
  enableFocusableContainer: boolean;
}

/** A menu as its owners take it: one that is there already, its config, a list of its items, or its id. */
export type MenuGiven =
  | { readonly isComponent: true }
  | (Partial<MenuOptions> & { wtype?: Exclude<keyof Widgets, 'colormenu' | 'datemenu'> })
  | ConfigOf<'colormenu'>
  | ConfigOf<'datemenu'>
  | Exclude<MenuOptions['items'], string>
  | string
  | null
  | undefined;

export interface Menu
  extends Omit<MenuOptions, keyof PanelOptions | 'enableFocusableContainer'>,
    FocusableContainer,
    Omit<MenuKeys, keyof FocusableContainer>,
    MenuPointer {
  onEscapeKey(event?: DovaEvent): void;
}

/** The step in which a layout prepares an item, with what the menu does for the item's look. */
function configureItem(this: ContainerLayout, item: any): void {
  this.self.prototype.configureItem.call(this, item);
  (this.owner as Menu).dressItem(item);
}

/** Items in a column, above the page until one is chosen. */
export class Menu extends Panel {
  static {
    join(this, menuKeys, menuPointer);
    define(this, 'Dova.menu.Menu', {
      wtype: 'menu',
      mixins: { focusablecontainer: FocusableContainer },
      isMenu: true,
      floating: true,
      hidden: true,
      constrain: true,
      hideMode: 'visibility',
      defaultType: 'menuitem',
      defaultAlign: 'tl-bl?',
      allowOtherMenus: false,
      ignoreParentClicks: false,
      showSeparator: true,
      hideOnParentHide: true,
      mouseLeaveDelay: 100,
      menuClickBuffer: 0,
      defaultMinWidth: 120,
      focusable: true,
      tabIndex: -1,
      defaultFocus: ':focusable',
      allowFocusingDisabledChildren: true,
      // Assistive technology allows nothing but items in a menu.
      tabGuard: false,
      focusOnToFront: false,
      bringParentToFront: false,
      alignOnScroll: false,
      // The style sheet draws it.
      shadow: false,
      ariaRole: 'menu',
      baseCls: 'w-menu',
      layout: { type: 'vbox', align: 'stretchmax', overflowHandler: 'Scroller' },
    });
  }

  declare readonly isMenu: true;
  declare readonly isMenuBar?: boolean;
  /** The menu whose item has opened this one. */
  declare parentMenu?: Menu | null;
  /** The submenu opened last. */
  declare activeChild?: Menu | null;
  declare lastHide?: number;
  declare itemNodeOffset?: number;
  /** @internal The item under the mouse, until that moves. */
  declare itemToFocus?: Component | null;
  /** @internal */
  declare itemOverTask?: DelayedTask;
  /** @internal */
  declare mouseMonitor?: Record<string, (event?: DovaEvent) => void> | null;
  declare private separatorEl?: DovaElement;
  declare private isRealigning?: boolean;
  /** The limit that the room in the page sets, and the one that it stands for. */
  declare private alignedMaxHeight?: number;
  declare private configuredMaxHeight: number | null;
  declare private escapeKeyNav?: KeyNav | null;

  constructor(options?: Partial<MenuOptions>) {
    super(options as Partial<PanelOptions>);
  }

  override initComponent(): void {
    if (this.floating) {
      if (this.minWidth == null) {
        this.setMinWidth(this.defaultMinWidth);
      }
    } else {
      this.hidden = !!this.initialConfig.hidden;
      this.constrain = false;
    }
    if (this.plain) {
      this.addCls('w-menu-plain');
    }
    super.initComponent();
    this.addBodyCls('w-unselectable');
  }

  /** A menu stays in the page, not in the component that it floats for. */
  override initFloatConstrain(): void {}

  // ---- Items

  override lookupComponent(given: any): any {
    const item = this.makeItem(given);
    if (this.minWidth != null && !item.dock && item.minWidth == null) {
      item.setMinWidth?.(this.minWidth);
    }
    return item;
  }

  private makeItem(given: any): any {
    if (isString(given) && !given.startsWith('@')) {
      return given === '-' || given === 'separator'
        ? new MenuSeparator()
        : new MenuItem({ text: given, plain: true, canActivate: false, hideOnClick: false });
    }
    if (!given.isComponent && !given.wtype && isBoolean(given.checked)) {
      return super.lookupComponent({ ...given, wtype: 'menucheckitem' });
    }
    return super.lookupComponent(given);
  }

  override applyDefaults(item: any): any {
    return isString(item) ? item : super.applyDefaults(item);
  }

  override onAdd(item: any, index?: number): void {
    setParentMenu(item, this);
    super.onAdd(item, index);
  }

  override onRemove(item: any, destroying: boolean): void {
    super.onRemove(item, destroying);
    setParentMenu(item, null);
    if (item.menuItemCls && !destroying) {
      item.removeCls(item.menuItemCls);
      item.menuItemCls = null;
    }
  }

  override setLayout(given: any): void {
    super.setLayout(given);
    this.layout.configureItem = configureItem;
  }

  /** Gives an item the menu's look; what is no menu item stands like one among others. */
  dressItem(item: any): void {
    const { ui } = this;
    if (item.isMenuItem) {
      item.setUI(ui);
    } else if (!item.menuItemCls && this.items.length > 1) {
      const isIndented = !this.plain && (item.indent !== false || item.iconCls === 'no-icon');
      item.menuItemCls = [
        'w-menu-item-cmp',
        `w-menu-item-cmp-${ui}`,
        ...(isIndented ? [`w-menu-item-indent-${ui}`] : []),
      ];
      item.addCls(item.menuItemCls);
    }
  }

  // ---- Rendering

  override beforeRender(): void {
    if (!this.getSizeModel().width.shrinkWrap) {
      this.getLayout().setAlign?.('stretch');
    }
    if (this.floating) {
      this.ariaRenderAttributes = { ...this.ariaRenderAttributes, 'aria-expanded': !!this.autoShow };
    }
    super.beforeRender();
  }

  override getElConfig(): Record<string, any> {
    const config = (super.getElConfig as any)();
    return this.floating ? { ...config, tabindex: this.tabIndex, 'data-componentid': this.id } : config;
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    this.el.on({
      click: this.onClick,
      auxclick: this.preventClick,
      mouseover: this.onMouseOver,
      mousemove: this.onMouseMove,
      input: this.onInput,
      scope: this,
    });
    if (!this.enableFocusableContainer) {
      this.escapeKeyNav = new KeyNav(this.el, { esc: this.onEscapeKey, scope: this });
    }
  }

  override onBoxReady(width: number, height: number): void {
    super.onBoxReady(width, height);
    if (this.showSeparator) {
      this.separatorEl = this.body.insertFirst({
        role: 'presentation',
        cls: `w-menu-icon-separator w-menu-icon-separator-${this.ui}`,
        html: '&#160;',
      });
      this.itemNodeOffset = 1;
    }
    this.mouseMonitor = this.el.monitorMouseLeave(this.mouseLeaveDelay, this.onMouseLeave, this);
  }

  // ---- Owners

  /** Called by the button or item that the menu belongs to from now on. */
  setOwnerCmp(owner: any, instanced?: boolean): void {
    this.parentMenu = owner.isMenuItem ? owner.parentMenu : null;
    this.ownerCmp = owner;
    this.hierarchicallyHidden = false;
    if (this.floating && this.rendered) {
      this.registerWithOwnerCt();
    }
    this.onInheritedAdd(owner, instanced);
    this.containerOnAdded(owner, instanced);
  }

  override getOuterState(): Record<string, any> {
    const state = super.getOuterState();
    return this.hideOnParentHide ? state : Object.assign(Object.create(state), { hidden: false });
  }

  override syncHidden(): void {
    super.syncHidden();
    if (!this.destroyed && !this.hidden && this.getOuterState().hidden) {
      this.hide();
    }
  }

  // ---- Showing and hiding

  override show(animateTarget?: any, callback?: any, scope?: any): this {
    // The press that has hidden the menu may still become a click that would show it.
    const isTooEarly = !!this.lastHide && Date.now() - this.lastHide < this.menuClickBuffer;
    return isTooEarly && this.hidden ? this : super.show(animateTarget, callback, scope);
  }

  override beforeSetPosition(x: any, y?: any, animate?: any): any {
    const { constrain } = this;
    // A hidden menu may show in another size, and is kept inside then.
    this.constrain = constrain && !this.hidden;
    try {
      return super.beforeSetPosition(x, y, animate);
    } finally {
      this.constrain = constrain;
    }
  }

  override beforeShow(): void {
    super.beforeShow();
    if (this.alignedMaxHeight !== undefined) {
      // There may be more room now.
      this.setMaxHeight(this.configuredMaxHeight);
      this.alignedMaxHeight = undefined;
    }
    const isSubmenu = this.parentMenu || this.findParentBy((owner: any) => owner.isMenu && owner.floating);
    if (this.floating && !isSubmenu && !this.allowOtherMenus) {
      MenuManager.hideAll();
    }
  }

  override onShow(animateTarget?: any, callback?: any, scope?: any): void {
    // Most menus show as they were the last time.
    this.skipLayout = !!this.floating && this.lastBox?.invalid === false;
    try {
      super.onShow(animateTarget, callback, scope);
    } finally {
      this.skipLayout = false;
    }
  }

  override afterShow(animateTarget?: any, callback?: any, scope?: any): void {
    super.afterShow(animateTarget, callback, scope);
    if (this.floating && !this.destroyed && !this.hidden) {
      MenuManager.onShow(this);
      this.syncExpanded();
      // Keys would still act on what lies behind a menu at the pointer. Others close as they lose the focus.
      if (this.autoFocus ?? !(this.ownerCmp || this.allowOtherMenus)) {
        this.focus();
      }
    }
  }

  override onHide(animateTarget?: any, callback?: any, scope?: any): void {
    this.lastHide = Date.now();
    this.itemOverTask?.cancel();
    MenuManager.onHide(this);
    if (this.floating) {
      this.syncExpanded();
    }
    super.onHide(animateTarget, callback, scope);
  }

  override doConstrain(constrainTo?: any): void {
    // Beside a target it is aligning that makes the menu as low as it must be.
    if (!this._lastAlignTarget && this.getSizeModel().height.shrinkWrap) {
      const { height } = this.getAlignConstraint();
      if (this.getHeight() > height) {
        this.configuredMaxHeight = this.maxHeight;
        this.alignedMaxHeight = height;
        this.setMaxHeight(height);
      }
    }
    super.doConstrain(constrainTo);
  }

  override onResize(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.onResize(width, height, oldWidth, oldHeight);
    if (this._lastAlignTarget && !this.isRealigning && MenuManager.visible.includes(this)) {
      // The items have changed while the menu is open.
      GlobalEvents.on('afterlayout', this.realign, this, { single: true });
    }
  }

  private realign(): void {
    if (this.isVisible()) {
      this.isRealigning = true;
      try {
        this.onFloatShow();
      } finally {
        this.isRealigning = false;
      }
    }
  }

  private syncExpanded(): void {
    this.ariaEl.dom.setAttribute('aria-expanded', String(!this.hidden));
    if (this.ownerCmp?.isMenuItem) {
      this.ownerCmp.syncMenuAria();
    }
  }

  // ---- Focus

  canActivateItem(item: any): boolean {
    return !!item?.isFocusable?.();
  }

  override setActiveItem(item: any): void {
    if (item && item !== this.lastFocusedChild) {
      item.focus();
    }
  }

  deactivateActiveItem(): void {
    this.lastFocusedChild?.blur();
  }

  /** An item is the tab stop of a menu in the page; Tab doesn't lead into one above it. */
  activateFocusableContainer(activate = true): void {
    const child =
      activate &&
      !this.floating &&
      !this.disabled &&
      this.findNextFocusableChild({ step: 1, beforeRender: true });
    if (child) {
      this.activateFocusable(child);
    }
  }

  override enable(silent?: boolean, fromParent?: boolean): any {
    super.enable(silent, fromParent);
    this.activateFocusableContainer();
    return this;
  }

  override getDefaultFocus(): any {
    const isFirst = this.defaultFocus === ':focusable';
    return (isFirst && this.findNextFocusableChild({ step: 1 })) || super.getDefaultFocus();
  }

  override onFocusEnter(event: DovaEvent): void {
    super.onFocusEnter(event);
    if (this.floating && !this.destroyed) {
      // Submenus see it, too: theirs is the state of those above.
      this.getInherited().topmostFocusEvent ??= event;
    }
  }

  override onFocusLeave(event: DovaEvent): void {
    super.onFocusLeave(event);
    if (!this.destroyed) {
      this.lastFocusedChild = null;
      if (this.floating) {
        this.hide();
      }
    }
  }

  /** Gives the focus back to where it was before the first of the menus had it; those that lose it hide. */
  returnFocus(): void {
    const element = this.getInherited().topmostFocusEvent?.fromElement;
    if (this.containsFocus && element?.isConnected && fly(element, '_returnFocus')?.isFocusable()) {
      element.focus();
    }
  }

  override doDestroy(): void {
    const { ownerCmp, mouseMonitor } = this;
    if (this.isVisible()) {
      // Buttons and tool bars wait to hear of it.
      this.hide();
    }
    MenuManager.onHide(this);
    destroy(this.escapeKeyNav, this.itemOverTask);
    if (mouseMonitor) {
      // Ends the delay that may be running.
      mouseMonitor.mouseenter?.();
      this.el.un(mouseMonitor);
    }
    this.separatorEl?.destroy();
    if (ownerCmp?.isMenuItem && ownerCmp.menu === this && !ownerCmp.destroying) {
      ownerCmp.setMenu(null, false);
    }
    this.parentMenu = null;
    super.doDestroy();
    this.ownerCmp = null;
  }
}

/** Tells an item, and its submenu, in which menu it is. */
function setParentMenu(item: any, menu: Menu | null): void {
  if (item.isMenuItem) {
    item.parentMenu = menu;
    if (item.menu) {
      item.menu.parentMenu = menu;
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    menu: { type: Menu; options: MenuOptions };
  }
}
