import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import type { Group } from '../../core/collection/Group';
import type { Grouper } from '../../core/collection/Grouper';
import type { SorterOptions } from '../../core/collection/Sorter';
import { isFunction } from '../../core/lang';
import type { ListenerHandle, Observable } from '../../core/Observable';
import { type TemplateSource, XTemplate } from '../../core/text/XTemplate';
import { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';
import { getDom } from '../../dom/lookups';
import type { DovaEvent } from '../../event/DovaEvent';
import type { TablePanel } from '../panel/TablePanel';
import type { TableView } from '../view/TableView';
import { AbstractSummary, type AbstractSummaryOptions } from './AbstractSummary';
import { GroupStore } from './GroupStore';
import { type GroupMenuState, groupMenu } from './groupMenu';
import { type GroupRowsState, groupRows, groupSteps } from './groupRows';
import { type GroupSummariesState, groupSummaries } from './groupSummaries';
import { groupToggling } from './groupToggling';

type GrouperConfig = Grouper | Partial<SorterOptions>;

export interface GroupingOptions extends AbstractSummaryOptions {
  /** Template of the groups' titles: `columnName`, `name`, `groupValue`, `rows` and the like. */
  groupHeaderTpl: TemplateSource;
  /** Closes all groups when the first records come. */
  startCollapsed: boolean;
  collapsible: boolean;
  /** Hides the column that the rows are grouped by. */
  hideGroupedHeader: boolean;
  /** Adds to the menu of the headers, and whether groups can be switched off there. */
  enableGroupingMenu: boolean;
  enableNoGroups: boolean;
  /** What to group by when fields are chosen whose values alone don't say it. */
  groupers: GrouperConfig[] | null;
  groupByText: string;
  showGroupsText: string;
  expandTip: string;
  collapseTip: string;
}

/** What is known of a group besides its records. */
export interface MetaGroup {
  isCollapsed: boolean;
  /** How many rows the group had when they were collected. */
  length?: number;
  placeholder?: Model | null;
  /** The group's sums, and what they were calculated from. */
  aggregateRecord?: Model;
  lastGroup?: Group | null;
  lastGroupGeneration?: number | null;
}

type Blocks = typeof groupRows & typeof groupToggling & typeof groupMenu & typeof groupSummaries;

export interface Grouping
  extends Omit<GroupingOptions, keyof AbstractSummaryOptions>,
    Omit<Blocks, 'generateSummaryData'>,
    GroupRowsState,
    GroupMenuState,
    GroupSummariesState {
  generateSummaryData(): Record<string, Model>;
}

/** Shows the groups of a store with titles, which close and open them, and with sums if need be. */
export class Grouping extends AbstractSummary {
  static {
    join(this, groupRows, groupToggling, groupMenu, groupSummaries);
    define(this, 'Dova.grid.feature.Grouping', {
      alias: 'feature.grouping',
      eventPrefix: 'group',
      eventSelector: '.w-grid-group-hd',
      wrapsItem: true,
      relayedEvents: ['groupcollapse', 'groupexpand'],
      groupHeaderTpl: '{columnName}: {name}',
      startCollapsed: false,
      collapsible: true,
      showSummaryRow: false,
      hideGroupedHeader: false,
      enableGroupingMenu: true,
      enableNoGroups: true,
      groupers: null,
      groupByText: 'Group by this field',
      showGroupsText: 'Show in groups',
      expandTip: 'Click to expand. CTRL key collapses all others',
      collapseTip: 'Click to collapse. CTRL/click collapses all others',
      hdCollapsedCls: 'w-grid-group-hd-collapsed',
      collapsibleCls: 'w-grid-group-hd-collapsible',
      hdNotCollapsibleCls: 'w-grid-group-hd-not-collapsible',
      ctCls: 'w-group-hd-container',
      isExpandingOrCollapsing: false,
      lastGrouper: null,
      prunedHeader: null,
      pass: null,
    });
  }

  declare relayedEvents: string[];
  declare hdCollapsedCls: string;
  declare collapsibleCls: string;
  declare hdNotCollapsibleCls: string;
  declare ctCls: string;
  /** The rows as they are shown. Buffered stores have none: their groups can't be closed. */
  declare dataSource: GroupStore | null;
  /** By the groups' keys. Both halves of a locked panel have the same, and the same sums. */
  declare metaGroupCache: Map<string, MetaGroup>;
  declare isExpandingOrCollapsing: boolean;
  declare titleTpl?: XTemplate;
  declare private gridEventRelayers?: ListenerHandle;
  declare private groupChangeListener?: ListenerHandle | null;
  /** The configured grouper that was taken last, and what the store made of it. */
  declare takenGrouper?: { given: GrouperConfig; made?: Grouper | null };

  constructor(options?: Partial<GroupingOptions>) {
    super(options);
  }

  override init(grid: TablePanel): void {
    const { view } = this;
    const store = this.getGridStore();
    const partner = this.lockingPartner as Grouping | undefined;
    const owner = grid.ownerGrid ?? grid;
    view.isGrouping = !!store.isGrouped();
    super.init(grid);
    this.summaryData = partner?.summaryData ?? this.summaryData;
    this.mon(view.headerCt, {
      columnhide: this.onColumnHideShow,
      columnshow: this.onColumnHideShow,
      scope: this,
    });
    view.addTpl(groupSteps.pass).groupingFeature = this;
    view.addRowTpl(groupSteps.row).groupingFeature = this;
    view.preserveScrollOnRefresh = true;
    this.metaGroupCache = partner?.metaGroupCache ?? new Map();
    this.groupRenderInfo = {} as never;
    if (store.isBufferedStore) {
      this.collapsible = false;
      this.dataSource = null;
    } else {
      this.dataSource = partner?.dataSource ?? new GroupStore(this, store);
      view.dataSource = this.dataSource;
      this.mon(view, 'beforerefresh', () => {
        this.dataSource?.catchUp();
        // Functions may go by more than the records, such as a rate. They are asked before the rows are drawn, since they
        // may change the grid.
        if (
          this.showSummaryRow &&
          view.headerCt.getGridColumns().some((each) => isFunction(each.summaryType))
        ) {
          this.updateSummaryRow = true;
          this.generateSummaryData();
        }
      });
    }
    this.mon(owner, 'beforereconfigure', this.beforeReconfigure, this);
    if (!view.isLockedView) {
      this.gridEventRelayers = owner.relayEvents(view, this.relayedEvents);
    }
    this.mon(view, 'afterrender', this.afterViewRender, this, { single: true });
    this.listenToGrouping(this.dataSource ?? store);
    this.bindStore(grid, store);
  }

  private listenToGrouping(source: Observable): void {
    this.groupChangeListener?.destroy();
    this.groupChangeListener = source.on({
      groupchange: this.onGroupChange,
      scope: this,
      destroyable: true,
    });
  }

  afterViewRender(): void {
    const { view } = this;
    this.mon(view, { groupmousedown: this.onGroupMousedown, groupclick: this.onGroupClick, scope: this });
    if (this.enableGroupingMenu) {
      this.injectGroupingMenu();
    }
    this.pruneGroupedHeader();
    this.lastGrouper = this.getGridStore().getGrouper();
    if (this.disabled) {
      this.disable();
    }
  }

  override destroy(): void {
    this.gridEventRelayers?.destroy();
    this.groupChangeListener?.destroy();
    this.metaGroupCache?.clear();
    if (this.dataSource && !this.dataSource.destroyed) {
      this.dataSource.destroy();
    }
    this.dataSource = this.prunedHeader = this.groupers = null;
    super.destroy();
  }

  /** The template of the titles. */
  getTitleTpl(): XTemplate {
    const { groupHeaderTpl: given } = this;
    this.titleTpl ??= given instanceof XTemplate ? given : new XTemplate(...[given].flat());
    return this.titleTpl;
  }

  // ---- Switching on and off

  override enable(): void {
    this.setGrouping(true);
    const { lastGrouper } = this;
    if (lastGrouper) {
      this.lastGrouper = null;
      this.getGridStore().group(lastGrouper);
    }
    this.syncToggleItem(true);
  }

  override disable(): void {
    const store = this.getGridStore();
    const grouper = store.getGrouper();
    this.setGrouping(false);
    if (grouper) {
      store.clearGrouping();
      this.lastGrouper = grouper;
    }
    this.syncToggleItem(false);
  }

  /** Both halves of a locked panel have groups, or neither. */
  private setGrouping(isOn: boolean): void {
    for (const feature of [this, this.lockingPartner as Grouping | undefined]) {
      if (feature?.view) {
        feature.view.isGrouping = isOn;
        feature.disabled = !isOn;
      }
    }
  }

  private syncToggleItem(isOn: boolean): void {
    this.view.headerCt.menu?.down('#groupToggleMenuItem')?.setChecked(isOn, true);
  }

  // ---- Changes of the store

  onGroupChange(_store: Store, grouper: Grouper | null): void {
    this.pruneGroupedHeader();
    if (grouper) {
      this.lastGrouper = grouper;
    } else if (!this.dataSource) {
      this.grid.ownerGrid.getView().refresh();
    }
  }

  /** Called before anything changes: what a listener raises would keep nobody from going on. */
  override checkStoreChange(store: Store, formerStore?: Store | null): void {
    if (!!store.isBufferedStore !== !!formerStore?.isBufferedStore && !store.isEmptyStore) {
      throw new Error('Cannot reconfigure grouping switching between buffered and non-buffered stores');
    }
  }

  beforeReconfigure(
    _grid: TablePanel,
    store: Store | null | undefined,
    _columns: unknown,
    formerStore: Store | null,
  ): void {
    if (!store || store === formerStore) {
      return;
    }
    this.view.isGrouping = !!store.getGrouper();
    if (this.dataSource) {
      this.dataSource.bindStore(store);
    } else {
      this.listenToGrouping(store);
    }
    this.bindStore(this.grid, store);
  }

  // ---- Groups

  getGridStore(): Store {
    // While the grid takes another one, the rows come from that already.
    return this.dataSource?.store ?? this.view?.store;
  }

  getGroupField(): string {
    return (this.getGridStore().getGroupField?.() ?? this.getGridStore().getGrouper()?.property) as string;
  }

  getGroupString(record: Model): string {
    return (this.getGridStore().getGrouper() as Grouper).getGroupString(record);
  }

  /** The store's group of a record, or with a key. */
  getGroup(given: Model | string | number): Group | undefined {
    const store = this.getGridStore();
    const groups = store.isGrouped() ? store.getGroups?.() : null;
    return groups?.get(given instanceof Model ? this.getGroupString(given) : String(given));
  }

  getRecordGroup(record: Model): Group | undefined {
    return this.getGroup(record);
  }

  getMetaGroup(given: any): MetaGroup {
    const key: string = given.isGroup
      ? given.getGroupKey()
      : given.isModel
        ? (given.groupKey ?? this.getGroupString(given))
        : String(given);
    let metaGroup = this.metaGroupCache.get(key);
    if (!metaGroup) {
      metaGroup = { isCollapsed: false };
      this.metaGroupCache.set(key, metaGroup);
    }
    return metaGroup;
  }

  /** Drops what is known of some groups, or of all. */
  forgetGroups(isGone: (key: string) => boolean = () => true): void {
    for (const key of this.metaGroupCache.keys()) {
      if (isGone(key)) {
        this.metaGroupCache.delete(key);
        delete this.summaryData[key];
      }
    }
  }

  findPlaceholder(internalId: any): Model | null {
    for (const { placeholder } of this.metaGroupCache.values()) {
      if (placeholder && String(placeholder.internalId) === String(internalId)) {
        return placeholder;
      }
    }
    return null;
  }

  /** The configured grouper for a field. */
  getGrouper(dataIndex: string): GrouperConfig | null {
    return this.groupers?.find(({ property }) => property === dataIndex) ?? null;
  }

  /** Groups by the configured grouper for a field, if there is one that isn't in force. Answers whether it does. */
  applyGrouper(field: string): boolean {
    const given = this.getGrouper(field);
    const store = this.getGridStore();
    const { takenGrouper: taken } = this;
    const current = store.getGrouper();
    const isTaken = taken?.given === given && (!taken?.made || taken.made === current);
    if (!given || given === current || isTaken) {
      return false;
    }
    this.takenGrouper = { given };
    store.group(given);
    this.takenGrouper = { given, made: store.getGrouper() };
    return true;
  }

  /** The row of a record, or of a closed group's record. */
  indexOf(record: Model): number {
    return record.isCollapsedPlaceholder
      ? this.indexOfPlaceholder(record)
      : this.view.dataSource.indexOf(record);
  }

  indexOfPlaceholder(record: Model): number {
    return this.dataSource?.indexOfPlaceholder(record) ?? -1;
  }

  override ownsSummary(record: Model): boolean {
    return record.ownerGroup !== undefined;
  }

  // ---- Elements

  /** The key of the group whose title an element is in, or stands in the same item. */
  getGroupName(given: any): string | undefined {
    const { view, eventSelector } = this;
    const element: HTMLElement | null = getDom(given);
    const header =
      element?.closest(eventSelector as string) ??
      element?.closest(view.itemSelector)?.querySelector(eventSelector as string);
    return header?.getAttribute('data-groupname') ?? undefined;
  }

  getHeaderNode(groupName: string): HTMLElement | null {
    const headers: Iterable<HTMLElement> =
      this.view.el?.dom.querySelectorAll(this.eventSelector as string) ?? [];
    return [...headers].find((each) => each.getAttribute('data-groupname') === groupName) ?? null;
  }

  // ---- Events

  override getFireEventArgs(
    name: string,
    view: TableView,
    target: HTMLElement,
    event: DovaEvent,
  ): [name: string, ...args: unknown[]] {
    return [name, view, target, this.getGroupName(target), event];
  }

  /** What happens in titles and sums is none of the record's business, but for the pointer being there. */
  override vetoEvent(_record: Model, _row: HTMLElement | null, _index: number, event: DovaEvent) {
    const isElsewhere =
      !event.getTarget(this.eventSelector as string) && !event.getTarget(this.summaryRowSelector);
    return isElsewhere || /^mouse(over|out|enter|leave)$/.test(event.type) ? undefined : false;
  }
}

/** Groups with sums. */
export class GroupingSummary extends Grouping {
  static {
    define(this, 'Dova.grid.feature.GroupingSummary', {
      alias: 'feature.groupingsummary',
      showSummaryRow: true,
    });
  }
}
