import { define } from '../core/class/define';
import { isObject, resumeLayouts, suspendLayouts } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { isBeside, type Side } from '../layout/component/dockAxes';
import { type Card, isBarred } from '../layout/container/Card';
import { Panel, type PanelEvents, type PanelOptions } from '../panel/Panel';
import type { Rotation } from '../panel/Title';
import type { Tab, TabOptions } from './Tab';
import { TabBar, type TabBarOptions } from './TabBar';

export interface TabPanelEvents extends PanelEvents {
  /** Another card is about to take the place of the one shown; false keeps it from that. */
  beforetabchange: [panel: TabPanel, card: any, old: any];
  tabchange: [panel: TabPanel, card: any, old: any];
}

export interface TabPanelOptions extends PanelOptions {
  listeners: Listeners<TabPanelEvents> | null;
  /** The card shown first: itself, its id, item id or index. Null for none. */
  activeTab: any;
  /** Options of the bar. */
  tabBar: Partial<TabBarOptions>;
  tabPosition: Side;
  tabRotation: Rotation | 'default';
  tabStretchMax: boolean;
  /** Puts the bar into the header, as its item with this index. */
  tabBarHeaderPosition: number;
  /** Renders cards when they are first shown. */
  deferredRender: boolean;
  /** Cards that are panels show no header of their own, as their tab has what it would say. */
  removePanelHeader: boolean;
  plain: boolean;
  minTabWidth: number;
  maxTabWidth: number;
}

export interface TabPanel extends Omit<TabPanelOptions, keyof PanelOptions | 'tabBar'> {
  getTabPosition(): Side;
  setTabPosition(side: Side): this;
  getTabRotation(): Rotation | 'default';
  setTabRotation(rotation: Rotation | 'default'): this;
  getTabStretchMax(): boolean;
  setTabStretchMax(stretch: boolean): this;
}

/** What a tab has of its card, unless `tabConfig` says otherwise. */
const sharedNames = [
  'title',
  'icon',
  'iconCls',
  'glyph',
  'closable',
  'tooltip',
  'disabled',
  'closeText',
] as const;

/**
 * The step in which the layout hears that a card has come or gone. The next one takes the place of the last: as long as
 * it doesn't decide the panel's size, nothing else has to be laid out, however many tabs there are.
 */
function onContentChange(this: Card, card: any, context?: any): boolean {
  const { owner, activeItem: former } = this;
  const { width, height } = owner.getSizeModel();
  const box = former?.lastBox;
  const isSwitch =
    card.hidden || (!!context?.show && box?.width !== undefined && !former.margin && !card.margin);
  if (!isSwitch || width.shrinkWrap || height.shrinkWrap) {
    return this.self.prototype.onContentChange.call(this, card, context);
  }
  if (!card.hidden) {
    card.lastBox = { ...card.lastBox, x: box.x, y: box.y, width: box.width, height: box.height };
  }
  return card.hidden;
}

/** A panel that shows one of its items at a time, and a tab for each of them. */
export class TabPanel extends Panel {
  static {
    define(this, 'Dova.tab.Panel', {
      alternateClassName: 'Dova.TabPanel',
      wtype: 'tabpanel',
      config: { tabPosition: 'top', tabRotation: 'default', tabStretchMax: true },
      deferredRender: true,
      removePanelHeader: true,
      plain: false,
      itemCls: 'w-tabpanel-child',
    });
  }

  /** The card shown. Null as long as none is wanted; undefined when there is none. */
  // biome-ignore lint/plugin/declared-any: cards of any class
  declare activeTab: any;
  declare tabBar: TabBar;

  constructor(options?: Partial<TabPanelOptions>) {
    super(options);
  }

  override initComponent(): void {
    const { activeTab: first, layout, deferredRender, itemCls, tabBarHeaderPosition, dockedItems } = this;
    this.layout = {
      type: 'card',
      deferredRender,
      itemCls,
      activeItem: null,
      ...(isObject(layout) ? (layout as object) : {}),
    };
    this.tabBar = this.createTabBar(this.tabBar as any);
    if (tabBarHeaderPosition === undefined) {
      const given: any = dockedItems ?? [];
      this.dockedItems = [...(given.isMixedCollection ? given.items : [given].flat()), this.tabBar] as never;
    } else {
      const header = isObject(this.header) ? this.header : {};
      const items = [header.items ?? []].flat();
      this.header = { ...header, items: [...items, this.tabBar], itemPosition: tabBarHeaderPosition };
    }
    // No card is active before all are there.
    this.activeTab = null;
    super.initComponent();
    if (this.savesActiveTab()) {
      this.addStateEvents('tabchange');
    }
    if (first !== null) {
      this.activeTab = undefined;
      this.showFirst(first);
    }
  }

  override setLayout(given: any): void {
    super.setLayout(given);
    this.layout.onContentChange = onContentChange;
  }

  private createTabBar(given?: Partial<TabBarOptions>): TabBar {
    const { ui, plain, headerPosition, tabPosition, tabRotation, tabStretchMax, tabBarHeaderPosition } = this;
    const dock = tabBarHeaderPosition === undefined ? tabPosition : headerPosition;
    return new TabBar({
      ui,
      dock,
      tabRotation,
      vertical: isBeside(dock),
      plain,
      tabStretchMax,
      tabPanel: this,
      ...given,
    });
  }

  private getFirstCard(): any {
    const { items } = this;
    return items.items.find(({ hidden }) => !hidden) ?? items.first();
  }

  private showFirst(given: any): void {
    const card = given ? this.findCard(given) : this.getFirstCard();
    if (card) {
      this.activeTab = card;
      this.getLayout().activeItem = card;
      this.tabBar.setActiveTab(card.tab, true);
    }
  }

  private findCard(given: any): any {
    const card = this.getComponent(given);
    return this.items.contains(card) ? card : undefined;
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    // Cards that nobody has seen yet have their say on their tabs.
    for (const card of this.items.items) {
      card.getBind?.();
    }
  }

  // ---- Cards and their tabs

  override add(...given: any[]): any {
    suspendLayouts();
    try {
      const added = super.add(...given);
      if (this.activeTab === undefined) {
        this.setActiveTab(this.getFirstCard());
      }
      return added;
    } finally {
      resumeLayouts(true);
    }
  }

  override onAdd(card: any, index?: number): void {
    super.onAdd(card, index);
    card.tab = this.tabBar.insert(this.getPlaceInBar(card), this.describeTab(card));
    card.tab.on('hide', this.onTabHide, this);
    this.labelCard(card);
    card.tabListeners = card.on({
      enable: this.onCardEnable,
      disable: this.onCardEnable,
      ...(card.isTablePanel && { render: this.labelCard }),
      beforeshow: this.onCardBeforeShow,
      show: this.onCardShow,
      hide: this.onCardHide,
      titlechange: { fn: this.onCardChange, args: ['title', 'setText'] },
      iconchange: { fn: this.onCardChange, args: ['icon', 'setIcon'] },
      iconclschange: { fn: this.onCardChange, args: ['iconCls', 'setIconCls'] },
      glyphchange: { fn: this.onCardChange, args: ['glyph', 'setGlyph'] },
      scope: this,
      destroyable: true,
    });
    if (card.isPanel) {
      this.stripCard(card);
    }
    if (this.rendered) {
      card.getBind?.();
    }
  }

  /** The place of a card's tab. The bar may hold other things as well. */
  private getPlaceInBar(card: any): number {
    const { items, tabBar } = this;
    const before = items.getAt(items.indexOf(card) - 1);
    return before ? tabBar.items.indexOf(before.tab) + 1 : 0;
  }

  private describeTab(card: any): Record<string, any> {
    const { tabBar } = this;
    const shared = sharedNames.filter((name) => card[name] != null).map((name) => [name, card[name]]);
    return {
      wtype: 'tab',
      ...Object.fromEntries(shared),
      closable: !!card.closable,
      ui: tabBar.ui,
      card,
      hidden: isBarred(card),
      tabPosition: tabBar.dock,
      rotation: tabBar.getTabRotation(),
      ...card.tabConfig,
    };
  }

  /** Tells assistive technology that the tab names the card. */
  private labelCard(card: any): void {
    const attributes = { 'aria-labelledby': card.tab.id };
    if (card.isWidget) {
      // Widgets have roles of their own.
      card.ariaEl.set(attributes);
      return;
    }
    if (card.isTablePanel) {
      // Rows are read in a table only: that stays what it is, within the element of the card.
      if (card.rendered) {
        card.el.set({ role: 'tabpanel', ...attributes });
      }
      return;
    }
    card.ariaRole = 'tabpanel';
    if (card.rendered) {
      card.ariaEl.set({ role: 'tabpanel', ...attributes });
    } else {
      card.ariaRenderAttributes = { ...card.ariaRenderAttributes, ...attributes };
    }
  }

  /** Takes away what the tab and the tab panel itself show already. */
  private stripCard(card: any): void {
    if (this.removePanelHeader) {
      if (card.rendered) {
        card.header?.hide?.();
      } else {
        card.header = false;
      }
    }
    if (this.border) {
      card.setBorder?.(false);
    }
  }

  /** Gives that back to a card that goes on elsewhere. */
  private restoreCard(card: any): void {
    const { header, border } = { ...card.self.prototype, ...card.initialConfig };
    if (this.removePanelHeader) {
      if (card.header) {
        card.header.show?.();
      } else {
        card.header = header;
        if (card.afterHeaderInit) {
          card.updateHeader();
          card.syncCollapseTool();
        }
      }
    }
    if (this.border) {
      card.setBorder(border);
    }
  }

  private onCardEnable(card: any): void {
    card.tab.setDisabled(card.disabled);
  }

  /** Hands a change on, unless the tab was given a look of its own. */
  private onCardChange(name: string, setter: string, card: any, value: unknown): void {
    if (card.tabConfig?.[name] == null) {
      card.tab[setter](value);
    }
  }

  /** A card shows by becoming the active one. */
  private onCardBeforeShow(card: any): boolean {
    const isActive = card === this.activeTab;
    if (!isActive) {
      this.setActiveTab(card);
    }
    return isActive;
  }

  private onCardShow(card: any): void {
    if (!card.hiddenByLayout) {
      card.tab?.show();
    }
  }

  private onCardHide(card: any): void {
    // Otherwise another card takes its place.
    if (card === this.activeTab) {
      card.tab.hide();
      this.leaveTab(card.tab);
    }
  }

  private onTabHide(tab: Tab): void {
    // One that lacks the room stands in the menu of the others.
    if (!this.tabBar.getLayout().overflowHandler?.menuItems?.includes(tab)) {
      this.leaveTab(tab);
    }
  }

  /** Opens the next tab when the one of the card shown goes. */
  private leaveTab(tab: Tab): void {
    if (tab.card && tab.card === this.activeTab) {
      const next = this.tabBar.findNextActivatable(tab);
      if (next && next !== tab) {
        this.showCard(next.card);
      }
    }
  }

  /** @internal Called for a card that isn't open when it may be seen, or not any more. */
  onCardAllowed(card: any, allowed: boolean): void {
    card.tab.setVisible(allowed);
    if (!allowed) {
      this.leaveTab(card.tab);
    } else if (this.activeTab === undefined) {
      this.setActiveTab(card);
    }
  }

  override onMove(card: any, from: number, to: number): void {
    super.onMove(card, from, to);
    const { tabBar } = this;
    const place = this.getPlaceInBar(card);
    // The place counts without the tab itself.
    tabBar.move(card.tab, place - (tabBar.items.indexOf(card.tab) < place ? 1 : 0));
  }

  override doRemove(card: any, options?: any): void {
    const { tab } = card;
    const isActive = card === this.activeTab;
    const next =
      isActive && tab && !this.removingAll && !this.destroying && this.tabBar.findNextActivatable(tab);
    if (next && next !== tab) {
      this.showCard(next.card);
    }
    super.doRemove(card, options);
    if (tab) {
      tab.card = null;
      card.tab = null;
    }
  }

  override onRemove(card: any, destroying?: boolean): void {
    super.onRemove(card, destroying);
    if (card === this.activeTab && !this.destroying) {
      // Before the next layout, which would show the first card.
      this.activeTab = undefined;
      this.getLayout().activeItem = null;
    }
    const { tab, tabListeners } = card;
    tabListeners?.destroy();
    card.tabListeners = null;
    if (tab && !tab.isClosing && !this.destroying) {
      this.tabBar.remove(tab);
    }
    if (card.isPanel && !destroying) {
      this.restoreCard(card);
    }
  }

  // ---- The active card

  getTabBar(): TabBar {
    return this.tabBar;
  }

  getActiveTab(): any {
    const { activeTab, items } = this;
    return activeTab && items?.contains(activeTab) ? activeTab : undefined;
  }

  /** Shows a card, given by itself, its id, item id or index, or by the config of a new one. Answers the one shown. */
  setActiveTab(given: any): any {
    if (this.destroyed) {
      return undefined;
    }
    const config = isObject(given) && !(given as any).isComponent ? given : null;
    suspendLayouts();
    try {
      const card = config ? this.add(config) : this.findCard(given);
      const current = this.getActiveTab();
      if (
        card &&
        card !== current &&
        this.fireEvent('beforetabchange', this, card, current) !== false &&
        !this.destroyed
      ) {
        this.showCard(card);
      }
    } finally {
      resumeLayouts(true);
    }
    return this.getActiveTab();
  }

  override setActiveItem(given: any): any {
    return this.setActiveTab(given);
  }

  /** @internal Shows a card without asking whether that is wanted. */
  showCard(card: any): void {
    const former = this.getActiveTab();
    suspendLayouts();
    try {
      const shown = this.switchTo(card) ?? (former && this.switchTo(former));
      this.activeTab = shown ?? undefined;
      if (shown) {
        this.tabBar.setActiveTab(shown.tab);
      }
    } finally {
      resumeLayouts(true);
    }
    const { activeTab } = this;
    if (activeTab && activeTab !== former && !this.destroyed) {
      this.fireEvent('tabchange', this, activeTab, former);
    }
  }

  /** Answers the card that the layout shows in the end: cards have a say of their own. */
  private switchTo(card: any): any {
    const layout = this.getLayout();
    // First: only the active card may show.
    this.activeTab = card;
    layout.setActiveItem(card);
    return layout.getActiveItem();
  }

  // ---- State

  /** Where it is asked for, the active card is saved by what finds it again: its id, or its place. */
  override getState(): Record<string, any> | null {
    const state = super.getState();
    const card = this.savesActiveTab() && this.getActiveTab();
    if (!card) {
      return state;
    }
    const activeTab = card.itemId ?? (card.autoGenId ? this.items.indexOf(card) : card.id);
    return { ...state, activeTab };
  }

  override applyState(state: Record<string, any> | null): void {
    const { activeTab, ...others } = state ?? {};
    super.applyState(others);
    const card = activeTab != null && this.savesActiveTab() && this.findCard(activeTab);
    if (card && !isBarred(card)) {
      this.showFirst(card);
    }
  }

  private savesActiveTab(): boolean {
    const stateful = this.getStateful();
    return isObject(stateful) && !!stateful['activeTab'];
  }

  // ---- The bar's place

  override updateHeaderPosition(position: Side): void {
    if (!this.isConfiguring && this.tabBarHeaderPosition !== undefined) {
      this.tabBar.setDock(position);
    }
    super.updateHeaderPosition(position);
  }

  updateTabPosition(side: Side): void {
    if (!this.isConfiguring && this.tabBarHeaderPosition === undefined) {
      this.tabBar.setDock(side);
    }
  }

  updateTabRotation(rotation: Rotation | 'default'): void {
    if (!this.isConfiguring) {
      this.tabBar.setTabRotation(rotation);
    }
  }

  updateTabStretchMax(stretch: boolean): void {
    if (!this.isConfiguring) {
      this.tabBar.setTabStretchMax(stretch);
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    tabpanel: { type: TabPanel; options: TabPanelOptions };
  }
}

declare module '../layout/types' {
  interface LayoutItemOptions {
    /** Options of the tab that stands for the item of a tab panel. */
    tabConfig: Partial<TabOptions>;
  }
}
