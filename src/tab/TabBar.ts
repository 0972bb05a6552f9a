import type { Component } from '../component/Component';
import { ComponentManager } from '../component/ComponentManager';
import { FocusableContainer } from '../component/FocusableContainer';
import type { Items } from '../component/widgets';
import type { ContainerEvents, ContainerTemplate } from '../container/Container';
import { define } from '../core/class/define';
import { isObject, resumeLayouts, suspendLayouts } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import type { DovaElement } from '../dom/DovaElement';
import type { DovaEvent } from '../event/DovaEvent';
import type { Side } from '../layout/component/dockAxes';
import { measures } from '../layout/measure';
import { Bar, type BarOptions } from '../panel/Bar';
import type { Rotation } from '../panel/Title';
import type { Tab, TabOptions } from './Tab';
import type { TabPanel } from './TabPanel';

export interface TabBarEvents extends Omit<ContainerEvents, 'change'> {
  /** Another tab has become active. */
  change: [bar: TabBar, tab: Tab, card: any];
}

export interface TabBarOptions extends Omit<BarOptions, 'items'> {
  items: Items<TabOptions>;
  listeners: Listeners<TabBarEvents> | null;
  tabRotation: Rotation | 'default';
  /** Makes all tabs as high as the highest, or on the sides as wide as the widest. */
  tabStretchMax: boolean;
  /** Whether the arrow keys show the card of the tab that they lead to. */
  activateOnFocus: boolean;
  /** Scrolls back to the active tab when its text or icon changes. */
  ensureActiveVisibleOnChange: boolean;
  plain: boolean;
  bodyCls: string;
  minTabWidth: number;
  maxTabWidth: number;
  /** The tab panel that the bar belongs to. */
  tabPanel: TabPanel | null;
}

export interface TabBar extends Omit<TabBarOptions, keyof BarOptions>, FocusableContainer {
  getTabRotation(): Rotation | 'default';
  setTabRotation(rotation: Rotation | 'default'): this;
  getTabStretchMax(): boolean;
  setTabStretchMax(stretch: boolean): this;
  getActivateOnFocus(): boolean;
  setActivateOnFocus(activate: boolean): this;
}

/** Where tabs of different heights meet: at the edge next to the cards. */
const alignments: Record<Side, string> = { top: 'end', right: 'begin', bottom: 'begin', left: 'end' };

/** Whether nobody can see the tab. One that only lacks the room stands in the menu of the others. */
const isHidden = ({ hidden, pendingShow }: Tab): boolean => hidden && !pendingShow;

/** A row of tabs, of which one is active. */
export class TabBar extends Bar {
  static {
    define(this, 'Dova.tab.Bar', {
      wtype: 'tabbar',
      mixins: { focusablecontainer: FocusableContainer },
      config: { tabRotation: 'default', tabStretchMax: true, activateOnFocus: true },
      isTabBar: true,
      baseCls: 'w-tab-bar',
      ariaRole: 'tablist',
      defaultType: 'tab',
      componentLayout: 'body',
      plain: false,
      ensureActiveVisibleOnChange: true,
      // The look of the button that lists the tabs without room.
      defaultButtonUI: 'default-toolbar',
      // The active tab is the tab stop. Assistive technology allows nothing but tabs in their list.
      tabGuard: false,
      _baseBodyCls: 'w-tab-bar-body',
      _stripCls: 'w-tab-bar-strip',
      childEls: ['body', 'strip'],
      renderTpl: new XTemplate({
        fn(this: ContainerTemplate, out: string[], values: any) {
          const { $comp, hasTabGuard } = values;
          if (hasTabGuard) {
            this.renderTabGuard(out, values, 'before');
          }
          $comp.openBody(out, values);
          this.renderContainer(out, values);
          out.push('</div>');
          if (hasTabGuard) {
            this.renderTabGuard(out, values, 'after');
          }
          $comp.writeStrip(out, values);
        },
      }),
    });
  }

  declare readonly isTabBar: true;
  /** The element that holds the tabs. */
  declare body: DovaElement;
  /** The line between the tabs and the cards. */
  declare strip: DovaElement;
  declare activeTab: Tab | null;
  /** The one before it. */
  declare previousTab: Tab | null;
  /** Whether the active tab must be scrolled into view after the next layout. */
  declare needsScroll: boolean;
  /** Set by the layout when the tabs don't fit. */
  declare tooNarrow?: boolean;
  declare _baseBodyCls: string;
  declare _stripCls: string;
  declare private bodyTargetCls?: string;
  declare private headerCls?: string;
  /** The tab that the Tab key leads to. */
  declare private tabStop?: Component;

  constructor(options?: Partial<TabBarOptions>) {
    super(options as Partial<BarOptions>);
  }

  override initComponent(): void {
    const { layout, plain, vertical, dock = vertical ? 'left' : 'top' } = this;
    if (plain) {
      this.addCls(`${this.baseCls}-plain`);
    }
    this.layout = {
      align: this.getAlign(dock),
      overflowHandler: 'scroller',
      ...(isObject(layout) ? (layout as object) : {}),
    };
    super.initComponent();
  }

  private getAlign(dock: Side): string {
    return this.tabStretchMax ? 'stretchmax' : alignments[dock];
  }

  // ---- Rendering

  /** @internal The template's parts. */
  openBody(out: string[], { id, ui, childElCls }: Record<string, any>): void {
    const { _baseBodyCls, bodyCls, bodyTargetCls } = this;
    const cls = [_baseBodyCls, `${_baseBodyCls}-${ui}`, bodyCls, bodyTargetCls].filter(Boolean).join(' ');
    out.push(markup`<div id="${id}-body" data-ref="body" role="presentation" class="${cls}${childElCls}">`);
  }

  /** @internal */
  writeStrip(out: string[], { id, ui, childElCls }: Record<string, any>): void {
    const { _stripCls } = this;
    out.push(
      markup`<div id="${id}-strip" data-ref="strip" role="presentation" class="${_stripCls} ${_stripCls}-${ui}${childElCls}"></div>`,
    );
  }

  override applyTargetCls(cls?: string): void {
    this.bodyTargetCls = cls;
  }

  override getTargetEl(): any {
    return this.body ?? this.frameBody ?? this.el;
  }

  override afterRender(): void {
    super.afterRender();
    this.el.on('click', this.onClick, this);
    const { overflowHandler, targetEl } = this.getLayout();
    if (overflowHandler?.type === 'menu') {
      this.mon(overflowHandler.menu, 'click', this.onOverflowMenuClick, this);
      // The menu's button mustn't stand in the list of tabs.
      this.el.set({ role: 'presentation' });
      targetEl.set({ role: this.ariaRole });
    }
  }

  // ---- Owners

  override onAdded(container: any, position?: number, instanced?: boolean): void {
    if (container.isHeader) {
      this.headerCls = `${container.baseCls}-${container.ui}-tab-bar`;
      this.addCls(this.headerCls);
    }
    super.onAdded(container, position, instanced);
  }

  override onRemoved(destroying?: boolean): void {
    if (this.headerCls && !destroying) {
      this.removeCls(this.headerCls);
      this.headerCls = undefined;
    }
    super.onRemoved(destroying);
  }

  // ---- Tabs

  override onAdd(tab: any, index?: number): void {
    super.onAdd(tab, index);
    if (tab.isTab) {
      tab.tabBar = this;
      tab.setTabPosition(this.dock);
      if (tab.rotation === 'default') {
        tab.setRotation(this.tabRotation);
      }
      if (this.ensureActiveVisibleOnChange) {
        tab.barListeners = tab.on({
          glyphchange: this.onTabContentChange,
          iconchange: this.onTabContentChange,
          textchange: this.onTabContentChange,
          scope: this,
          destroyable: true,
        });
      }
    }
  }

  override onRemove(tab: any, destroying?: boolean): void {
    if (tab === this.previousTab) {
      this.previousTab = null;
    }
    if (tab === this.activeTab) {
      this.activeTab = null;
    }
    if (tab.isTab && !destroying) {
      tab.barListeners?.destroy();
      tab.barListeners = null;
      tab.tabBar = null;
    }
    super.onRemove(tab, destroying);
  }

  private onTabContentChange(tab: Tab): void {
    if (tab === this.activeTab) {
      // The layout that gives it another size may be still to come.
      this.needsScroll ||= !!this.lastBox?.invalid;
      this.ensureTabVisible(tab);
    }
  }

  // ---- The active tab

  /** Makes a tab the active one. The first of a tab panel comes with `initial`, which nobody is told of. */
  setActiveTab(tab: Tab, initial?: boolean): void {
    const { activeTab: former } = this;
    if (tab === former) {
      return;
    }
    this.previousTab = former && !former.destroyed ? former : null;
    this.previousTab?.deactivate();
    this.activeTab = tab;
    this.lastFocusedChild = tab;
    tab.activate();
    this.activateFocusableContainer();
    this.markTrigger();
    this.needsScroll = true;
    if (!initial) {
      this.fireEvent('change', this, tab, tab.card);
      if (this.activeTab === tab) {
        this.showChange(tab);
      }
    }
  }

  /** Marks the button of the menu for tabs without room while the active one is among them. */
  private markTrigger(): void {
    const { menuTrigger, menuItems } = this.getLayout().overflowHandler ?? {};
    if (menuTrigger) {
      menuTrigger.pressed = menuItems.includes(this.activeTab);
      menuTrigger.toggleCls(menuTrigger._pressedCls, menuTrigger.pressed);
      if (!this.containsFocus) {
        this.activateFocusableContainer();
      }
    }
  }

  /** Scrolls to the new tab. A layout runs only if tabs change their size by being active. */
  private showChange(tab: Tab): void {
    if (!tab.lastBox) {
      // The layout that it waits for will see to it.
      return;
    }
    const isAsBefore = ({ el, lastBox }: Tab) =>
      !lastBox || (measures(el, 'width', lastBox.width) && measures(el, 'height', lastBox.height));
    if (isAsBefore(tab) && (!this.previousTab || isAsBefore(this.previousTab))) {
      this.scrollToActive();
    } else {
      this.updateLayout();
    }
  }

  /** Does what people ask for by a click or a key. */
  doActivateTab(tab: Tab): void {
    const { tabPanel } = this;
    if (tab.disabled) {
      return;
    }
    if (!tabPanel) {
      this.setActiveTab(tab);
    } else if (tab.card) {
      tabPanel.setActiveTab(tab.card);
    }
  }

  /** The tab that becomes active when this one goes. */
  findNextActivatable(tab: Tab): Tab | null {
    const { activeTab, previousTab, tabPanel } = this;
    if (tab !== activeTab) {
      return activeTab;
    }
    const canFollow = (other: any): boolean =>
      other.isTab && !other.disabled && !isHidden(other) && (!tabPanel || !!other.card);
    if (previousTab && canFollow(previousTab)) {
      return previousTab;
    }
    const { items } = this.items;
    const index = items.indexOf(tab);
    return items.slice(index + 1).find(canFollow) ?? items.slice(0, index).findLast(canFollow) ?? activeTab;
  }

  /** Closes a tab with its card. Answers false when somebody is against it, and everything is as it was. */
  closeTab(tab: Tab): boolean {
    const { tabPanel, activeTab: former } = this;
    const { card } = tab;
    if (card?.fireEvent('beforeclose', card) === false || tab.destroyed) {
      return false;
    }
    const next = this.findNextActivatable(tab);
    suspendLayouts();
    try {
      if (next && next !== tab) {
        this.doActivateTab(next);
        if (this.activeTab === tab) {
          return false;
        }
        if (tab.destroyed || tab.card !== card) {
          // A listener was faster.
          return true;
        }
        next.focus();
      }
      if (!tabPanel || !card || this.removeCard(tab, tabPanel)) {
        return true;
      }
      if (former === tab) {
        tabPanel.showCard(card);
        tab.focus();
      }
      return false;
    } finally {
      resumeLayouts(true);
    }
  }

  /** Removes the card, then the tab. Answers false when the card stays. */
  private removeCard(tab: Tab, tabPanel: TabPanel): boolean {
    const { card } = tab;
    tab.isClosing = true;
    card.fireEvent('close', card);
    if (tabPanel.items?.contains(card)) {
      tabPanel.remove(card);
    }
    if (tabPanel.items?.contains(card)) {
      tab.isClosing = false;
      return false;
    }
    if (!tab.destroyed) {
      tab.fireClose();
      this.remove(tab);
    }
    return true;
  }

  // ---- Clicks and keys

  /** Activates the tab that an event is for, or closes it. */
  onClick(event: DovaEvent, target: Element): void {
    if (event.getTarget('.w-box-scroller')) {
      return;
    }
    const tab = ComponentManager.get(target.closest('.w-tab')?.id as string) as Tab | undefined;
    const isCloseClick = !!tab?.closeEl && target === tab.closeEl.dom;
    if (isCloseClick) {
      event.preventDefault();
    }
    if (!tab || tab.disabled) {
      return;
    }
    tab.beforeClick(isCloseClick);
    if (isCloseClick && tab.closable) {
      tab.onCloseClick();
    } else {
      this.doActivateTab(tab);
    }
  }

  private onOverflowMenuClick(_menu: any, entry: any): void {
    const tab = entry?.masterComponent;
    if (tab?.isTab && !tab.disabled) {
      this.doActivateTab(tab);
      this.getLayout().overflowHandler?.menuTrigger?.focus();
    }
  }

  focusChild(child: Component, step: number | boolean): Component | null {
    const next = FocusableContainer.prototype.focusChild.call(this, child, step);
    if ((next as Tab | null)?.isTab && this.activateOnFocus) {
      this.doActivateTab(next as Tab);
    }
    return next;
  }

  /** Of all tabs only one is a stop of the Tab key. */
  activateFocusable(tab: Component, tabIndex?: number): void {
    const { tabStop } = this;
    if (tabStop && tabStop !== tab && !tabStop.destroyed) {
      this.deactivateFocusable(tabStop);
    }
    this.tabStop = tab;
    FocusableContainer.prototype.activateFocusable.call(this, tab, tabIndex);
  }

  /** Makes the active tab the stop of the Tab key, or the first one if that can't be used. */
  activateFocusableContainer(activate = true): void {
    if (activate && !this.destroying) {
      const { activeTab } = this;
      const isUsable = ({ focusable, disabled, hidden }: any) => focusable && !disabled && !hidden;
      const tab = activeTab && isUsable(activeTab) ? activeTab : this.items.items.find(isUsable);
      if (tab) {
        this.activateFocusable(tab);
      }
    }
  }

  onFocusableChildEnable(tab: Component): void {
    FocusableContainer.prototype.onFocusableChildEnable.call(this, tab);
    if (tab === this.activeTab && !this.containsFocus) {
      // Another one may have stood in for it.
      this.activateFocusableContainer();
    }
  }

  override onFocusLeave(event: DovaEvent): void {
    // People come back to the active tab, wherever the arrow keys have led them.
    this.lastFocusedChild = null;
    super.onFocusLeave(event);
  }

  // ---- Scrolling

  /** Scrolls to a tab, given by itself, its index or its card, if not all tabs fit; without one to the active tab. */
  ensureTabVisible(given?: any): void {
    const tab = given?.isTab ? given : given?.isComponent ? given.tab : this.getComponent(given);
    this.scrollToTab(tab ?? this.activeTab);
  }

  private scrollToActive(): void {
    this.needsScroll = false;
    this.scrollToTab(this.activeTab);
  }

  private scrollToTab(tab: Tab | null): void {
    const { overflowHandler } = this.getLayout();
    if (tab && this.rendered && this.tooNarrow) {
      overflowHandler?.scrollToItem?.(tab);
    }
  }

  override afterComponentLayout(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.afterComponentLayout(width, height, oldWidth, oldHeight);
    const hasLessRoom = this.vertical ? height < (oldHeight ?? 0) : width < (oldWidth ?? 0);
    this.markTrigger();
    if (this.needsScroll || hasLessRoom) {
      this.scrollToActive();
    }
  }

  // ---- Its side

  private eachTab(call: (tab: Tab) => void): void {
    suspendLayouts();
    try {
      for (const item of this.items?.items ?? []) {
        if (item.isTab) {
          call(item);
        }
      }
      if (this.rendered) {
        this.resetItemMargins();
        if (this.headerCls) {
          this.ownerCt.resetItemMargins();
        }
        this.needsScroll = true;
        this.updateLayout();
      }
    } finally {
      resumeLayouts(true);
    }
  }

  override setDock(dock: Side): this {
    suspendLayouts();
    try {
      this.eachTab((tab) => tab.setTabPosition(dock));
      if (this.rendered) {
        // What the layout has written was for the other direction.
        this.body.setStyle({ width: '', height: '' });
        this.body.lastBox = undefined;
      }
      super.setDock(dock);
      this.updateTabStretchMax();
    } finally {
      resumeLayouts(true);
    }
    return this;
  }

  updateTabRotation(rotation: Rotation | 'default'): void {
    if (!this.isConfiguring) {
      this.eachTab((tab) => tab.setRotation(rotation));
    }
  }

  updateTabStretchMax(): void {
    if (!this.isConfiguring && !(this.initialConfig as any).layout?.align) {
      this.getLayout().setConfig({ align: this.getAlign(this.dock) });
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    tabbar: { type: TabBar; options: TabBarOptions };
  }
}
