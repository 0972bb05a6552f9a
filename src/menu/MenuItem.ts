import { Component, type ComponentEvents, type ComponentOptions } from '../component/Component';
import { drawIcon, toGlyph } from '../component/icon';
import { Queryable } from '../component/Queryable';
import { setTip, type Tip } from '../component/tip';
import type { ItemHandler } from '../component/widgets';
import { define } from '../core/class/define';
import { DelayedTask } from '../core/DelayedTask';
import { destroy, isString, raise, tell } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { markup } from '../core/text/markup';
import { safeAddress } from '../core/text/safeAddress';
import { XTemplate } from '../core/text/XTemplate';
import { DomHelper } from '../dom/DomHelper';
import type { DovaElement } from '../dom/DovaElement';
import type { Glyph } from '../dom/Glyph';
import { getBody } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { MenuManager } from './Manager';
import type { Menu, MenuGiven } from './Menu';

export interface MenuItemEvents extends ComponentEvents {
  click: [item: MenuItem, event: DovaEvent];
  activate: [item: MenuItem];
  deactivate: [item: MenuItem];
  textchange: [item: MenuItem, old: string | null, text: string | null];
  iconchange: [item: MenuItem, old: string, icon: string];
}

export interface MenuItemOptions extends ComponentOptions {
  listeners: Listeners<MenuItemEvents> | null;
  /** Markup. Texts that people have typed must be encoded. */
  text: string | null;
  /** Address of an image. */
  icon: string | null;
  iconCls: string | null;
  glyph: Glyph | string | number | null;
  /** The right end is free only in items without a submenu. */
  iconAlign: 'left' | 'right';
  href: string | null;
  hrefTarget: string;
  /** Called after a click with the item and the event. */
  handler: ItemHandler;
  scope: any;
  /** The submenu. */
  menu: MenuGiven;
  menuAlign: string;
  /** Milliseconds until the submenu opens once the item is active, and until it closes afterwards. */
  menuExpandDelay: number;
  menuHideDelay: number;
  /** Whether the submenu goes with the item. */
  destroyMenu: boolean;
  /** Whether a click closes the menus that the item is in, unless it has a submenu. */
  hideOnClick: boolean;
  clickHideDelay: number;
  /** False for an item that never has the focus. */
  canActivate: boolean;
  /** Nothing but the text. */
  plain: boolean;
  tooltip: Tip;
  /** "title" for the browser's own tips. */
  tooltipType: string;
  activeCls: string;
  /** Application value. */
  value: any;
}

export interface MenuItem
  extends Omit<MenuItemOptions, keyof ComponentOptions | 'glyph' | 'menu'>,
    Queryable {
  getGlyph(): Glyph | null;
  setGlyph(glyph?: Glyph | string | number | null): this;
}

/** What an item can show beside its text, in this order. */
const partNames = ['iconEl', 'checkEl', 'arrowEl'] as const;
export type ItemPart = (typeof partNames)[number];

/** Whether the keyboard is at work, or assistive technology, which clicks without a pointer. */
export const isKeyEvent = (event?: DovaEvent | null): boolean =>
  !event?.pointerType || (event.type === 'click' && event.browserEvent.detail === 0);

/** One line of a menu, which does something, leads somewhere or opens a submenu. It is active while it has the focus. */
export class MenuItem extends Component {
  static {
    define(this, 'Dova.menu.Item', {
      alternateClassName: 'Dova.menu.TextItem',
      wtype: 'menuitem',
      mixins: { queryable: Queryable },
      config: { glyph: null },
      defaultBindProperty: 'text',
      isMenuItem: true,
      focusable: true,
      activated: false,
      menu: null,
      menuAlign: 'tl-tr?',
      menuExpandDelay: 200,
      menuHideDelay: 200,
      destroyMenu: true,
      hideOnClick: true,
      clickHideDelay: 0,
      iconAlign: 'left',
      tooltipType: 'qtip',
      maskOnDisable: false,
      ariaRole: 'menuitem',
      ariaEl: 'itemEl',
      autoEl: { role: 'presentation' },
      baseCls: 'w-menu-item',
      activeCls: 'w-menu-item-active',
      disabledCls: 'w-menu-item-disabled',
      arrowCls: 'w-menu-item-arrow',
      baseIconCls: 'w-menu-item-icon',
      textCls: 'w-menu-item-text',
      indentCls: 'w-menu-item-indent',
      indentNoSeparatorCls: 'w-menu-item-indent-no-separator',
      indentRightIconCls: 'w-menu-item-indent-right-icon',
      indentRightArrowCls: 'w-menu-item-indent-right-arrow',
      linkCls: 'w-menu-item-link',
      linkHrefCls: 'w-menu-item-link-href',
      childEls: ['itemEl', 'textEl', 'iconEl', 'arrowEl'],
      renderTpl: new XTemplate({
        fn(out: string[], values: any) {
          out.push(values.$comp.renderParts(values));
        },
      }),
    });
  }

  declare readonly isMenuItem: true;
  declare isMenuCheckItem?: boolean;
  declare menu: Menu | null;
  /** The menu that the item is in. */
  declare parentMenu?: Menu | null;
  declare activated: boolean;
  declare glyph: Glyph | null;
  declare itemEl: DovaElement;
  declare textEl: DovaElement;
  declare iconEl?: DovaElement | null;
  declare arrowEl?: DovaElement | null;
  declare checkEl?: DovaElement | null;
  declare arrowCls: string;
  declare baseIconCls: string;
  declare textCls: string;
  declare indentCls: string;
  declare indentNoSeparatorCls: string;
  declare indentRightIconCls: string;
  declare indentRightArrowCls: string;
  declare linkCls: string;
  declare linkHrefCls: string;
  /** @internal Whether only the arrow opens the submenu, as that of a split button. */
  declare isSplit?: boolean;
  /** Set while the item clicks its own link. */
  declare isFollowingLink?: boolean;
  declare private expandTask?: DelayedTask;
  declare private hideTask?: DelayedTask;
  declare private clickHideTask?: DelayedTask;

  constructor(options?: Partial<MenuItemOptions>) {
    super(options);
  }

  override initComponent(): void {
    const { menu, href } = this;
    this.href = href && safeAddress(href);
    if (this.canActivate !== undefined) {
      this.focusable = this.canActivate;
    }
    if (this.plain) {
      this.ariaEl = 'el';
      this.addCls('w-menu-item-plain');
    }
    super.initComponent();
    if (menu) {
      this.menu = null;
      this.setMenu(menu);
    }
  }

  // ---- Rendering

  /** The markup inside the main element. */
  renderParts({ id, ui, ariaAttributes }: Record<string, any>): string {
    const text = this.text || '&#160;';
    if (this.plain) {
      return text;
    }
    const { href } = this;
    const textCls = [this.textCls, `${this.textCls}-${ui}`, ...this.getIndentCls()].join(' ');
    return DomHelper.markup({
      tag: 'a',
      id: `${id}-itemEl`,
      'data-ref': 'itemEl',
      cls: href ? `${this.linkCls} ${this.linkHrefCls}` : this.linkCls,
      href: href || '#',
      target: this.hrefTarget,
      draggable: 'false',
      hidefocus: 'true',
      unselectable: 'on',
      tabindex: this.tabIndex,
      ...ariaAttributes,
      html:
        markup`<span id="${id}-textEl" data-ref="textEl" class="${textCls}" role="presentation" unselectable="on">${text}</span>` +
        partNames
          .map((part) => (this.hasPart(part) ? DomHelper.markup(this.describePart(part)) : ''))
          .join(''),
    });
  }

  hasPart(part: ItemPart): boolean {
    return part === 'iconEl' ? this.hasIcon() : part === 'arrowEl' && !!this.menu;
  }

  describePart(part: ItemPart): Record<string, any> {
    const { id, ui, baseIconCls, arrowCls, iconCls, glyph } = this;
    const classes =
      part === 'arrowEl'
        ? [arrowCls, `${arrowCls}-${ui}`]
        : [
            `${baseIconCls}-${ui}`,
            this.hasRightIcon() ? `${baseIconCls}-right` : baseIconCls,
            iconCls,
            glyph && 'w-menu-item-glyph',
          ];
    return {
      id: `${id}-${part}`,
      'data-ref': part,
      role: 'presentation',
      cls: classes.filter(Boolean).join(' '),
    };
  }

  hasIcon(): boolean {
    return !!(this.icon || this.iconCls || this.glyph);
  }

  private hasRightIcon(): boolean {
    return this.iconAlign === 'right' && !this.menu;
  }

  /** The classes that line the texts of a menu up, and keep room for what stands behind them. */
  getIndentCls(): string[] {
    const { parentMenu, isMenuCheckItem } = this;
    const hasIcon = this.hasIcon();
    const isRight = this.hasRightIcon();
    const classes: string[] = [];
    if (!parentMenu?.plain || (hasIcon && !isRight) || isMenuCheckItem) {
      const isMarked = !!parentMenu?.showSeparator && !parentMenu.plain;
      classes.push(isMarked ? this.indentCls : this.indentNoSeparatorCls);
    }
    if (this.menu) {
      classes.push(this.indentRightArrowCls);
    } else if (hasIcon && (isRight || isMenuCheckItem)) {
      classes.push(this.indentRightIconCls);
    }
    return classes;
  }

  override getAriaRenderAttributes(): Record<string, any> {
    return { ...(super.getAriaRenderAttributes as any)(), ...this.getMenuAria() };
  }

  getMenuAria(): Record<string, any> {
    const { menu } = this;
    return menu
      ? { 'aria-haspopup': true, 'aria-expanded': menu.isVisible(), 'aria-owns': menu.id }
      : { 'aria-haspopup': null, 'aria-expanded': null, 'aria-owns': null };
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    if (this.iconEl && (this.icon || this.glyph)) {
      drawIcon(this.iconEl, this);
    }
    if (this.tooltip) {
      this.setTooltip(this.tooltip);
    }
  }

  /** Makes the parts that the item had no need of when it was rendered, and makes room for them. */
  private syncParts(): void {
    if (this.rendered && !this.plain) {
      const { indentCls, indentNoSeparatorCls, indentRightIconCls, indentRightArrowCls } = this;
      for (const part of partNames) {
        if (!this[part] && this.hasPart(part)) {
          this[part] = this.itemEl.createChild(this.describePart(part));
        }
      }
      this.textEl.replaceCls(
        [indentCls, indentNoSeparatorCls, indentRightIconCls, indentRightArrowCls],
        this.getIndentCls(),
      );
      this.updateLayout();
    }
  }

  // ---- What it shows

  setText(text: string | null): void {
    const old = this.text;
    this.text = text;
    if (this.rendered) {
      (this.textEl ?? this.el).setHtml(text || '&#160;');
      this.updateLayout();
    }
    this.fireEvent('textchange', this, old, text);
  }

  setIcon(icon?: string | null): void {
    const old = this.icon || '';
    this.setGlyph(null);
    this.icon = icon || '';
    this.showIcon();
    this.fireEvent('iconchange', this, old, this.icon);
  }

  setIconCls(iconCls?: string | null): void {
    const old = this.iconCls || '';
    this.setGlyph(null);
    this.icon = '';
    this.iconCls = iconCls || '';
    this.showIcon(old);
    this.fireEvent('iconchange', this, old, this.iconCls);
  }

  applyGlyph(glyph?: Glyph | string | number | null, old?: Glyph | null): Glyph | null {
    return toGlyph(glyph, old);
  }

  updateGlyph(): void {
    if (!this.isConfiguring) {
      this.icon = '';
      this.showIcon();
    }
  }

  private showIcon(oldCls?: string): void {
    this.syncParts();
    if (this.iconEl) {
      drawIcon(this.iconEl, this, oldCls);
      this.iconEl.toggleCls('w-menu-item-glyph', !!this.glyph);
    }
  }

  setTooltip(tip: Tip): void {
    this.tooltip = tip;
    if (this.rendered) {
      setTip(this.itemEl ?? this.el, tip, this.tooltipType);
    }
  }

  // ---- Clicks

  setHandler(handler: MenuItem['handler'], scope?: any): void {
    this.handler = handler ?? null;
    this.scope = scope;
  }

  getValue(): any {
    return this.value;
  }

  /** Whether a click opens the submenu. */
  opensMenu(event: DovaEvent): boolean {
    return !!this.menu && (!this.isSplit || !!this.arrowEl?.contains(event.target));
  }

  /** Called by the menu for clicks, Enter and Space. Answers false when somebody is against what follows. */
  onClick(event: DovaEvent): unknown {
    const { href, clickHideDelay } = this;
    const opensMenu = this.opensMenu(event);
    const closes = this.hideOnClick && !opensMenu;
    if (!href || this.disabled) {
      event.stopEvent();
    }
    if (this.disabled) {
      return false;
    }
    // First of all, so that a dialog which opens now keeps the focus.
    if (!closes) {
      // What a check item has just told may have led out of the menu.
      if (!this.containsFocus && this.isVisible(true)) {
        this.focus();
      }
    } else if (clickHideDelay) {
      this.clickHideTask ??= new DelayedTask(this.hideParentMenus, this);
      this.clickHideTask.delay(clickHideDelay);
    } else {
      this.hideParentMenus();
    }
    const result = this.isSplit && opensMenu ? undefined : this.fireHandler(event);
    if (href && !this.destroyed && event.type !== 'click' && !event.defaultPrevented) {
      this.followLink();
      // The browser would do so too.
      event.preventDefault();
    }
    return result;
  }

  /** Fires "click", and calls the handler unless a listener answers false. */
  fireHandler(event: DovaEvent): unknown {
    const result = this.fireEvent('click', this, event);
    if (result !== false && !this.destroyed) {
      tell(this.handler, this.scope, [this, event], this, this);
    }
    return result;
  }

  private followLink(): void {
    this.isFollowingLink = true;
    try {
      this.itemEl.dom.click();
    } finally {
      this.isFollowingLink = false;
    }
  }

  /** Closes the floating menus that have led to the item. */
  private hideParentMenus(): void {
    const menus: Menu[] = [];
    for (let owner = this.getRefOwner(); owner?.isMenu || owner?.isMenuItem; owner = owner.getRefOwner()) {
      if (owner.isMenu && owner.floating) {
        menus.push(owner);
      }
    }
    menus[0]?.returnFocus();
    for (const menu of menus) {
      menu.hide();
    }
  }

  // ---- The focus, which makes an item active

  override canFocus(skipVisibility?: boolean): boolean {
    return (
      !!this.focusable &&
      this.rendered &&
      this.canActivate !== false &&
      !this.destroying &&
      !this.destroyed &&
      (!!skipVisibility || this.isVisible(true))
    );
  }

  override getFocusEl(): any {
    return this.itemEl ?? this.el;
  }

  override getFocusClsEl(): any {
    return this.el;
  }

  override onFocus(event: DovaEvent): void {
    super.onFocus(event);
    // The item is active already if the focus comes back from its submenu.
    if (!this.activated && !this.destroyed) {
      this.activated = true;
      if (!this.plain) {
        this.addCls(this.activeCls);
      }
      this.fireEvent('activate', this);
    }
  }

  override onFocusLeave(event: DovaEvent): void {
    super.onFocusLeave(event);
    if (this.activated && !this.destroyed) {
      this.activated = false;
      this.removeCls(this.activeCls);
      this.hideMenu();
      this.fireEvent('deactivate', this);
    }
  }

  // ---- The submenu

  getMenu(): any {
    return this.menu || null;
  }

  /** Takes a menu, a config of one, a list of items or a menu's id; null removes the submenu. */
  setMenu(given: MenuGiven, destroyOld: boolean = this.destroyMenu): void {
    const { menu: old } = this;
    const menu = given ? MenuManager.get(given, { ownerCmp: this, focusOnToFront: false }) : null;
    if (isString(menu)) {
      raise(`No menu has the id "${menu}"`);
    }
    if (old && old !== menu) {
      if (old.ownerCmp === this) {
        old.ownerCmp = null;
        old.parentMenu = null;
      }
      if (destroyOld) {
        old.destroy();
      }
    }
    this.menu = menu;
    menu?.setOwnerCmp(this, menu === given);
    if (this.rendered && !this.destroying) {
      this.syncMenuAria();
      this.arrowEl?.toggleCls(this.arrowCls, !!menu);
      this.syncParts();
    }
  }

  syncMenuAria(): void {
    if (this.rendered) {
      this.ariaEl.set(this.getMenuAria());
    }
  }

  override getRefItems(deep?: boolean): any[] {
    const { menu } = this;
    return menu?.isMenu ? [menu, ...(deep ? menu.getRefItems(deep) : [])] : [];
  }

  /** Opens the submenu of an active item, after a while unless told otherwise. */
  expandMenu(event?: DovaEvent | null, delay: number = this.menuExpandDelay): void {
    if (this.menu && !this.menu.destroyed && this.activated && !this.disabled) {
      this.cancelDeferHide();
      if (delay) {
        this.expandTask ??= new DelayedTask(this.doExpandMenu, this);
        this.expandTask.delay(delay, null, null, [event]);
      } else {
        this.expandTask?.cancel();
        this.doExpandMenu(event);
      }
    }
  }

  private doExpandMenu(event?: DovaEvent | null): void {
    const { parentMenu } = this;
    const menu = this.menu as Menu;
    const isKey = isKeyEvent(event);
    if (menu.isVisible()) {
      if (isKey) {
        menu.focus();
      }
      return;
    }
    if (parentMenu) {
      // Another item's submenu may still wait to be hidden.
      if (parentMenu.activeChild?.isVisible()) {
        parentMenu.activeChild.hide();
      }
      parentMenu.activeChild = menu;
    }
    if (menu.ownerCmp !== this) {
      menu.setOwnerCmp(this, true);
    }
    menu.parentMenu = parentMenu;
    menu.constrainTo = getBody();
    menu.autoFocus = isKey;
    menu.showBy(this, this.menuAlign);
  }

  /** Closes the submenu after a while. */
  hideMenu(delay: number = this.menuHideDelay): void {
    if (this.menu) {
      this.expandTask?.cancel();
      this.hideTask ??= new DelayedTask(this.doHideMenu, this);
      this.hideTask.delay(delay);
    }
  }

  private doHideMenu(): void {
    this.menu?.hide();
  }

  cancelDeferHide(): void {
    this.hideTask?.cancel();
  }

  override doDestroy(): void {
    destroy(this.expandTask, this.hideTask, this.clickHideTask);
    if (this.rendered && this.tooltip) {
      this.setTooltip(null);
    }
    if (this.menu) {
      this.setMenu(null);
    }
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    menuitem: { type: MenuItem; options: MenuItemOptions };
  }
}
