import { define } from '../../core/class/define';
import { Collection } from '../../core/collection';
import type { Group } from '../../core/collection/Group';
import type { Grouper } from '../../core/collection/Grouper';
import { isString, resumeLayouts, suspendLayouts } from '../../core/lang';
import { type ListenerHandle, Observable } from '../../core/Observable';
import type { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';
import type { Grouping } from './Grouping';

interface RangeOptions {
  callback?: (rows: Model[], start: number, end: number, options: RangeOptions) => void;
  scope?: any;
}

/** What a store that has gone leaves. */
const noRows = new Collection<Model>();

/**
 * Stands between a store and its view, so that groups can be closed without the store knowing: in place of a closed
 * group's records there is one that stands for them.
 */
export class GroupStore extends Observable {
  static {
    define(this, 'Dova.grid.feature.GroupStore', {
      isStore: true,
      isFeatureStore: true,
      defaultViewSize: 100,
      badGrouperKey: '[object Object]',
      isExpandingOrCollapsing: 0,
      isStale: false,
      isRefreshDue: false,
    });
  }

  declare readonly isStore: true;
  /** The view hears of rows that come and go from here, not from the real store. */
  declare readonly isFeatureStore: true;
  /** The key of groups whose field holds objects, which need a grouper that understands them. */
  declare badGrouperKey: string;
  declare groupingFeature: Grouping;
  declare store: Store;
  /** The rows in their order. Without groups these are the store's own records. */
  declare data: Collection<Model>;
  /** 1 while a group opens, 2 while one closes. */
  declare isExpandingOrCollapsing: 0 | 1 | 2;
  /** Whether the rows are to be collected anew, and whether the view doesn't know of it yet. */
  declare private isStale: boolean;
  declare private isRefreshDue: boolean;
  /** That of the store's records when the rows were collected, and what they were grouped by. */
  declare private generation?: number;
  declare private groupField?: string | null;
  /** Groups whose sums have changed in a batch, by their keys. */
  declare private changedGroups: Set<string> | null;
  declare private ownData: Collection<Model> | null;
  declare private storeListeners: ListenerHandle | null;

  constructor(groupingFeature: Grouping, store: Store) {
    super({ groupingFeature, store } as any);
  }

  override construct({ groupingFeature, store }: any): void {
    super.construct();
    this.groupingFeature = groupingFeature;
    this.bindStore(store);
    // The view that both halves of a locked panel have in common listens itself.
    if (!groupingFeature.grid.isLocked) {
      this.bindViewStoreListeners();
    }
  }

  // ---- Following the store

  bindStore(store: Store | null): void {
    this.storeListeners?.destroy();
    this.storeListeners = null;
    this.store = store as Store;
    if (store) {
      const relay =
        (name: string) =>
        (...args: unknown[]) =>
          this.fireEvent(name, ...args);
      this.storeListeners = store.on({
        add: this.onRowsChanged,
        remove: this.onRowsChanged,
        clear: this.onRowsChanged,
        datachanged: this.onRowsChanged,
        update: this.onUpdate,
        idchanged: this.onIdChanged,
        groupchange: this.onGroupChange,
        beforeload: { fn: relay('beforeload'), priority: -1000 },
        load: relay('load'),
        // Views put their rows right at the end of a batch.
        endupdate: { fn: this.onEndUpdate, priority: 2000 },
        scope: this,
        destroyable: true,
      });
      this.groupingFeature.forgetGroups();
      this.processStore(store);
    }
  }

  bindViewStoreListeners(): void {
    const { view } = this.groupingFeature;
    const { refresh, replace, update } = view.getStoreListeners(this);
    this.on({ refresh, replace, update, scope: view });
  }

  private onRowsChanged(): void {
    this.isStale = this.isRefreshDue = true;
    this.tellRefresh();
  }

  private onEndUpdate(): void {
    this.tellRefresh();
    this.tellChangedGroups();
    this.fireEvent('endupdate', this);
  }

  /** Has the view draw everything, once the batch of changes is complete. */
  private tellRefresh(): void {
    if (this.isRefreshDue && !this.store.updating) {
      this.getData();
      this.isRefreshDue = false;
      this.fireEvent('refresh', this);
    }
  }

  onDataChanged(): void {
    this.onRowsChanged();
  }

  /** Takes in what the store has kept to itself. */
  catchUp(): void {
    this.isStale ||= this.generation !== this.store?.data?.generation;
  }

  onIdChanged(_store: Store, record: Model, oldId: any): void {
    this.ownData?.updateKey(record, oldId);
  }

  onGroupChange(store: Store, grouper: Grouper | null): void {
    if (!grouper) {
      this.isStale = true;
    }
    this.fireEvent('groupchange', store, grouper);
  }

  /** Has the titles and the sums of groups drawn anew: once for all changes of a batch. */
  private tellChangedGroups(): void {
    const { changedGroups, groupingFeature: feature } = this;
    if (!changedGroups || this.store.updating) {
      return;
    }
    this.changedGroups = null;
    suspendLayouts();
    try {
      for (const key of changedGroups) {
        const group = this.destroyed || this.isRefreshDue ? null : feature.getGroup(key);
        if (group?.length) {
          this.tellGroupUpdate(group);
        }
      }
    } finally {
      resumeLayouts(true);
    }
  }

  /** The rows with a group's title and sums have changed, unless they are those of a record that tells so itself. */
  private tellGroupUpdate(group: Group, names?: readonly string[] | null, record?: Model): void {
    const rows = this.isCollapsed(group.getGroupKey())
      ? [this.getGroupPlaceholder(group)]
      : [group.first(), ...(this.groupingFeature.showSummaryRow ? [group.last()] : [])];
    for (const row of new Set(rows)) {
      if (row !== record && !this.destroyed && !this.isRefreshDue) {
        this.fireEvent('update', this, row, 'edit', names);
      }
    }
  }

  /** A record's row is drawn anew, and those with the title and the sums of its group. */
  onUpdate(store: Store, record: Model, operation: string, names?: readonly string[] | null): void {
    const { groupingFeature: feature } = this;
    if (this.isRefreshDue) {
      return;
    }
    if (!store.isGrouped()) {
      this.fireEvent('update', this, record, operation, names);
      return;
    }
    const group = feature.getRecordGroup(record);
    // Changes that are taken back come without names.
    const isBack = !names && !!group && group.length !== feature.getMetaGroup(group).length;
    if (isBack || names?.includes(store.getGroupField() as string)) {
      this.onRowsChanged();
      return;
    }
    if (!group) {
      return;
    }
    const isShown = !this.isCollapsed(group.getGroupKey());
    suspendLayouts();
    try {
      if (isShown) {
        this.fireEvent('update', this, record, operation, names);
      }
      if (this.destroyed) {
        return;
      }
      if (store.updating) {
        this.changedGroups ??= new Set();
        this.changedGroups.add(group.getGroupKey());
      } else {
        this.tellGroupUpdate(group, names, isShown ? record : undefined);
      }
    } finally {
      resumeLayouts(true);
    }
  }

  // ---- Rows

  /** Collects the rows: the records of open groups, and one for each closed group. */
  processStore(store: Store): void {
    const { groupingFeature: feature } = this;
    const { startCollapsed } = feature;
    this.isStale = false;
    this.generation = store.data.generation;
    const groups: Collection<Group> | null = store.isGrouped() ? store.getGroups() : null;
    const isEmpty = !store.getCount();
    if (!isEmpty) {
      // That is for the first records only.
      feature.startCollapsed = false;
    }
    if (isEmpty || !groups) {
      feature.forgetGroups();
      this.ownData?.destroy();
      this.ownData = null;
      this.data = store.data;
      return;
    }
    if (groups.containsKey(this.badGrouperKey) && feature.applyGrouper(store.getGroupField() as string)) {
      feature.startCollapsed = startCollapsed;
      return;
    }
    const groupField = store.getGroupField();
    // Groups of another field can have the same keys.
    feature.forgetGroups((key) => groupField !== this.groupField || !groups.containsKey(key));
    this.groupField = groupField;
    const rows = groups.items.map((group) => {
      const metaGroup = feature.getMetaGroup(group.getGroupKey());
      metaGroup.isCollapsed ||= startCollapsed;
      metaGroup.length = group.length;
      return metaGroup.isCollapsed ? [this.getGroupPlaceholder(group)] : group.items;
    });
    this.ownData ??= new Collection<Model>({ rootProperty: 'data' });
    this.ownData.populate(rows.flat());
    this.data = this.ownData;
  }

  getData(): Collection<Model> {
    if (!this.store || this.store.destroyed) {
      return noRows;
    }
    if (this.isStale) {
      this.processStore(this.store);
    }
    return this.data;
  }

  getCount(): number {
    return this.getData().length;
  }

  getTotalCount(): number {
    return this.getCount();
  }

  getAt(index: number): Model | undefined {
    return this.getData().getAt(index);
  }

  getRange(start = 0, end = this.getCount() - 1, options?: RangeOptions): Model[] {
    const rows = this.getData().getRange(start, end + 1);
    options?.callback?.call(options.scope ?? this, rows, start, end, options);
    return rows;
  }

  rangeCached(_start: number, end: number): boolean {
    return end < this.getCount();
  }

  isLoading(): boolean {
    return false;
  }

  isLoaded(): boolean {
    return this.store.isLoaded();
  }

  get loadCount(): number {
    return this.store.loadCount;
  }

  getById(id: any): Model | null {
    return this.store.getById(id);
  }

  /** Finds the rows of closed groups too. */
  getByInternalId(internalId: any): Model | null {
    return this.store.getByInternalId(internalId) ?? this.groupingFeature.findPlaceholder(internalId);
  }

  /** The row of a record; -1 for one in a closed group, and for the one that stands for that. */
  indexOf(record: Model | null): number {
    return !record || record.isCollapsedPlaceholder ? -1 : this.getData().indexOf(record);
  }

  contains(record: Model): boolean {
    return this.indexOf(record) >= 0;
  }

  indexOfPlaceholder(record: Model): number {
    return this.getData().indexOf(record);
  }

  indexOfId(id: any): number {
    return this.getData().indexOfKey(id);
  }

  indexOfTotal(record: Model): number {
    return this.store.indexOf(record);
  }

  // ---- Opening and closing

  isCollapsed(groupKey: string): boolean {
    return this.groupingFeature.getMetaGroup(groupKey).isCollapsed;
  }

  /** The record that stands for those of a closed group. */
  getGroupPlaceholder(group: Group): Model {
    const { store } = this;
    const groupKey = group.getGroupKey();
    const metaGroup = this.groupingFeature.getMetaGroup(groupKey);
    if (!metaGroup.placeholder) {
      const record: Model = new (store.getModel())({ [store.getGroupField() as string]: groupKey });
      metaGroup.placeholder = Object.assign(record, {
        isNonData: true,
        isCollapsedPlaceholder: true,
        groupKey,
      });
    }
    return metaGroup.placeholder as Model;
  }

  expandGroup(given: Group | string): void {
    this.exchange(given, false);
  }

  collapseGroup(given: Group | string): void {
    this.exchange(given, true);
  }

  private exchange(given: Group | string, isCollapsed: boolean): void {
    const group = isString(given) ? this.groupingFeature.getGroup(given) : given;
    if (!group?.length) {
      return;
    }
    const data = this.getData();
    const placeholder = this.getGroupPlaceholder(group);
    const records = group.items.slice();
    const [removed, added] = isCollapsed ? [records, [placeholder]] : [[placeholder], records];
    const index = data.indexOf(removed[0] as Model);
    if (index < 0) {
      return;
    }
    this.groupingFeature.getMetaGroup(group).isCollapsed = isCollapsed;
    this.isExpandingOrCollapsing = isCollapsed ? 2 : 1;
    try {
      data.splice(index, removed.length, added);
      this.fireEvent('replace', this, index, removed, added);
      this.fireEvent(isCollapsed ? 'groupcollapse' : 'groupexpand', this, group);
    } finally {
      this.isExpandingOrCollapsing = 0;
    }
  }

  override destroy(): void {
    this.storeListeners?.destroy();
    this.ownData?.destroy();
    this.storeListeners = this.ownData = null;
    this.groupingFeature = this.data = this.store = null as never;
    super.destroy();
  }
}
