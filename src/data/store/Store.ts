import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import type { Collection, Grouper } from '../../core/collection';
import { UnmovedItem } from '../../core/collection/Collection';
import type { KeyDefinition } from '../../core/collection/CollectionKey';
import type { FilterCollection } from '../../core/collection/FilterCollection';
import type { GroupCollection } from '../../core/collection/GroupCollection';
import { type Sorter, sortBy } from '../../core/collection/Sorter';
import type { SorterCollection } from '../../core/collection/SorterCollection';
import type { Compare, ItemChangeDetails, Key, RunDetails } from '../../core/collection/types';
import { isDevelopment } from '../../core/development';
import { isArray, isString, toList } from '../../core/lang';
import { Model } from '../model/Model';
import { Rows } from '../model/Rows';
import type { DataProxy } from '../proxy/DataProxy';
import type { ResultSet } from '../reader/ResultSet';
import { type LoadOptions, ProxyStore, type ProxyStoreOptions } from './ProxyStore';
import { RecordCollection } from './RecordCollection';
import { type StoreQueries, storeQueries } from './storeQueries';

export interface LocalStoreOptions extends ProxyStoreOptions {
  /** The first records: records, data objects, rows of columns in the order of the fields, or what the reader reads. */
  data: any;
  groupField: string | null;
  /** Whether removed records are remembered until they are removed on the server too. */
  trackRemoved: boolean;
  /** Further ways to find records by their values; see `setExtraKeys`. */
  extraKeys: Record<string, KeyDefinition | string>;
}

export interface Store extends Pick<LocalStoreOptions, 'groupField' | 'trackRemoved'>, StoreQueries {
  getTrackRemoved(): boolean;
  setTrackRemoved(track: boolean): this;
}

interface Change {
  operation: string;
  names: readonly string[] | null;
}

/** A store that holds all of its records, and sorts, filters and groups them unless the server does. */
export class Store extends ProxyStore {
  static {
    join(this, storeQueries);
    define(this, 'Dova.data.Store', {
      alias: 'store.store',
      alternateClassName: 'Dova.data.LocalStore',
      manyRows: Rows.many,
      config: { trackRemoved: true, groupField: null, extraKeys: null },
    });
  }

  /** The records shown. A look at its `items` makes all of them, where they would else be made one by one. */
  declare data: RecordCollection;
  /** With so many rows or more, records are made only when somebody asks for them. */
  declare manyRows: number;
  /** Records on the move within the store, by id. */
  declare moving: Record<Key, Model> | null;
  /** Whether rows that go now will come back elsewhere. */
  declare removeIsMove?: boolean;
  /** What the hook that is running tells of a record. */
  declare private change?: Change;
  declare private inlineData?: any[];
  /** Whether a method of the store itself announces what the collection is doing. */
  declare private isQuiet?: boolean;
  /** Whether records are to come where the order has them. */
  declare private isAdding?: boolean;
  /** Whether rows have come or gone in the open batch. Its end tells of it with one "datachanged". */
  declare private hasNewRows?: boolean;
  declare internalIds: Map<unknown, Model> | null;
  /** Set by the store manager on stores of plain rows, and whether each row was a single value. */
  declare autoCreated?: boolean;
  declare expanded?: boolean;

  constructor(options?: Partial<LocalStoreOptions>, ...more: any[]) {
    super(options, ...more);
  }

  override construct({ data = this.data as unknown, ...config }: any = {}): void {
    this.data = new RecordCollection({ rootProperty: 'data' });
    this.data.addObserver(this);
    super.construct(config);
    this.onRemoteSortSet(this.getSorters(), this.remoteSort);
    this.onRemoteFilterSet(this.getFilters(), this.remoteFilter);
    if (data) {
      this.loadInline(data, !!config.proxy);
    }
  }

  updateTrackRemoved(track: boolean): void {
    this.removed = track ? [] : null;
  }

  /** Adds ways to find records: by `name` the store gets a member whose `get(value)` answers a record or several. */
  updateExtraKeys(keys: Record<string, KeyDefinition | string>): void {
    this.data.setExtraKeys(keys);
    for (const name of Object.keys(keys)) {
      (this as any)[name] = (this.data as any)[name];
    }
  }

  // ---- Changing records

  add(...given: any[]): any[] {
    this.isAdding = true;
    try {
      return this.insert(this.getCount(), given.length === 1 ? given[0] : given);
    } finally {
      this.isAdding = false;
    }
  }

  /**
   * Inserts records, or moves those held already. There they stay until a value changes by which they are sorted, or all
   * are sorted. Only those whose group is elsewhere go to where the order has them, as added ones do.
   */
  insert(index: number, given: any): any[] {
    const { isAdding } = this;
    const list = toList(given);
    const records = new Set(list.map((each) => this.receiveRecord(this.toRecord(each))));
    if (list.some((each) => !each?.isModel) && ![...records].some(({ phantom }) => phantom)) {
      this.onRowsTold();
    }
    const findHeld = (record: Model) => this.getAll().get(record.id);
    if ([...records].some((record) => !this.isGuest(record) && this.isGuest(findHeld(record)))) {
      // One of another place has the id by chance.
      this.settleGuests();
    }
    // Records on the move, and others whose ids the new ones have.
    const held = [...new Set([...records].flatMap((record) => findHeld(record) ?? []))];
    this.batch(() => {
      let at = Math.max(0, Math.min(index, this.getCount()));
      if (held.length) {
        at -= held.filter((record) => this.isBefore(record, at)).length;
        this.moving = mapById(held.filter((record) => records.has(record)));
      }
      try {
        this.takeOut(held);
        this.putIn([...records], at, isAdding);
      } finally {
        this.moving = null;
      }
    });
    return [...records];
  }

  private isBefore(record: Model, index: number): boolean {
    const at = this.indexOf(record);
    return at >= 0 && at < index;
  }

  remove(given: any): void {
    const list = [...new Set<Model>(toList(given))];
    // Such as those chosen on another page.
    const former = list.filter((each) => !!each?.isModel && this.isFormer(each));
    if (!former.length && !list.some((each) => this.getAll().contains(each))) {
      return;
    }
    this.batch(() => {
      for (const record of former) {
        this.takeAgain(record);
      }
      this.takeOut(list);
      for (const record of former.filter((each) => this.isAside(each))) {
        this.unplaced?.delete(String(record.getSavedId()));
        this.trackRemoval(record);
      }
    });
  }

  removeAt(index: number, count = 1): void {
    this.remove(this.data.items.slice(index, index + count));
  }

  /** Removes all records, hidden ones too. */
  removeAll(silent?: boolean): void {
    this.batch(() => {
      for (const record of this.getAll().items) {
        if (!this.isOnlyGiven(record)) {
          this.trackRemoval(record);
          this.noteCleared(record);
        }
      }
      this.clearData(silent);
    });
  }

  /** Whether the record is still in the list that it has come from, while this one has never loaded any. */
  private isOnlyGiven(record: Model): boolean {
    return (
      !this.isLoaded() &&
      record.$homeStore !== this &&
      record.getStores().some((store) => store !== this && store.isLoaded() && store.sharesRecordsWith(this))
    );
  }

  clearData(silent?: boolean): void {
    this.replaceAll([]);
    if (!silent) {
      this.hasNewRows = true;
      this.fireEvent('clear', this);
    }
  }

  /** Replaces all records in one step. */
  override loadRecords(records: Model[]): void {
    this.replaceBy(Rows.of(records) ?? records);
  }

  private replaceBy(records: Model[] | Rows): void {
    this.batch(() => {
      this.replaceAll(records);
      this.callObservers('BeforePopulate');
      this.announceAll();
      this.callObservers('AfterPopulate');
    });
  }

  /**
   * Replaces all records by new ones from data objects or rows of columns. The objects themselves never change. Of many,
   * records are made later, so that whoever gave them must leave them as they are, too.
   */
  loadData(data: readonly any[]): void {
    if (!data.some((each) => each?.phantom || this.cleared?.has(each))) {
      this.onRowsTold();
    }
    // What was in another list before a load is still meant for that.
    const before = this.getHeldRecords().filter(({ $former }) => ($former?.store ?? this) === this);
    const rows = this.unplaced?.size ? null : this.toRows(data);
    if (rows) {
      this.replaceBy(rows);
    } else {
      this.loadRecords(this.putBack(data.map((each) => this.toRecord(each, true))));
    }
    // Before the first load, the proxy alone knows where they are saved, if there is one yet.
    const proxy = before.length && this.getConfig('proxy', true) ? this.getProxy() : null;
    const place = this.shown?.savedTo ?? proxy?.getPlace();
    if (place) {
      this.letGo(before, place);
    }
  }

  /** The rows themselves, where their records can wait. */
  private toRows(data: readonly any[]): Rows | null {
    const isOwnWay = this.loadRecords !== Store.prototype.loadRecords;
    return data.length < this.manyRows || isOwnWay ? null : Rows.from(data, this.model);
  }

  protected loadInline(data: any, isForReader: boolean): void {
    if (isForReader && !data[0]?.isModel) {
      const { records, total } = this.readInline(data);
      this.totalCount = total;
      this.loadRecords(records);
    } else {
      this.inlineData = toList(data);
      this.totalCount = this.inlineData.length;
      this.loadData(this.inlineData);
    }
  }

  private readInline(data: any): ResultSet {
    const proxy = this.getProxy();
    if (proxy.getData?.() === null) {
      // What it would load otherwise is nothing.
      proxy.setData(data);
      if (proxy.isSynchronous) {
        const options = {};
        this.setLoadOptions(options);
        const operation = this.createOperation('read', options);
        operation.execute();
        // Subclasses may answer later, as servers do.
        return operation.getResultSet() ?? proxy.getReader().read(data);
      }
    }
    return proxy.getReader().read(data);
  }

  /** A store without a proxy that was given its records gets them once more when it loads. */
  override applyProxy(given: any): DataProxy {
    const { inlineData } = this;
    return super.applyProxy(
      given || !inlineData || this.getModel().getProxy()
        ? given
        : {
            type: 'memory',
            // Of many, all are plain when the first one is.
            data: this.getAll().getRows()
              ? inlineData
              : inlineData.map((each) => (each.isModel ? each.data : this.toData(each))),
          },
    );
  }

  private replaceAll(records: Model[] | Rows): void {
    for (const record of this.getAll().getMade()) {
      this.unjoinRecord(record);
    }
    this.internalIds = null;
    this.guests = undefined;
    this.getAll().getRows()?.removeUser(this);
    if (records instanceof Rows) {
      records.addUser(this);
      this.quietly(() => this.data.populateRows(records));
    } else {
      this.quietly(() => this.data.populate(records));
      for (const record of this.getAll().getMade()) {
        this.joinRecord(record);
      }
    }
    if (isDevelopment && this.getAll().length < records.length) {
      console.warn(
        `${records.length} rows have ${this.getAll().length} ids: only the last one of each is kept`,
      );
    }
    this.keepRemoved();
  }

  /** Puts a record in the place of another one with its id. */
  exchange(before: Model, record: Model): void {
    const records = this.getAll().items.map((each) => (each === before ? record : each));
    this.batch(() => {
      this.unjoinRecord(before);
      this.internalIds = null;
      this.quietly(() => this.data.populate(records));
      this.joinRecord(record);
      before.$former = record.$former;
      this.announceAll();
    });
  }

  /** One of the rows has become a record. */
  onRecordMade(record: Model): void {
    this.internalIds?.set(record.internalId, record);
    this.joinRecord(record);
  }

  /** Forgets removed records whose ids are back. */
  private keepRemoved(): void {
    if (this.removed?.length) {
      this.removed = this.removed.filter((record) => {
        const held = this.getAll().get(record.getSavedId());
        return !held || this.isGuest(held);
      });
    }
  }

  /** A record from whatever is given. Stored ones aren't new, even when they lack an id. */
  protected toRecord(given: any, isStored?: boolean): Model {
    if (given?.isModel) {
      return given;
    }
    const data = this.toData(given);
    return isStored ? this.model.load({ ...data }) : new this.model(data);
  }

  private toData(given: any): object {
    return isArray(given) ? this.model.readColumns(given) : given;
  }

  /**
   * Takes records out one run after the other, the last one first, so that everybody who is told of a run finds the
   * store as it is then.
   */
  private takeOut(records: readonly Model[]): void {
    const places = records.map((record) => this.indexOf(record)).filter((place) => place >= 0);
    places.sort((a, b) => a - b);
    const runs: Model[][] = [];
    places.forEach((place, index) => {
      const record = this.getAt(place);
      if (index && place === (places[index - 1] as number) + 1) {
        runs[0]?.push(record);
      } else {
        runs.unshift([record]);
      }
    });
    for (const run of runs) {
      this.data.remove(run);
    }
    const hidden = records.filter((record) => this.getAll().contains(record));
    if (hidden.length) {
      this.data.remove(hidden);
      this.forget(hidden);
    }
  }

  /** Puts records in, each run of them by itself. */
  private putIn(records: readonly Model[], at: number, isAdding?: boolean): void {
    const { data } = this;
    const order = data.makeOrder();
    const passes = data.getSource() ? this.getFilters().getFilterFn() : () => true;
    const shown = records.filter(passes);
    const hidden = shown.length < records.length ? records.filter((record) => !passes(record)) : [];
    if (hidden.length) {
      data.insert(at, hidden);
      this.adopt(hidden);
    }
    const grouper = order?.grouper;
    const isHere = (record: Model) =>
      !order || (!isAdding && order.isInGroup(record, data.items, at - 1, at));
    const here = shown.filter(isHere);
    const others = shown.filter((record) => !isHere(record));
    if (here.length) {
      // Some may belong to the group in front of the place, others to the one behind it.
      data.insertAt(at, grouper ? sortBy(here, [grouper]) : here);
    }
    for (const run of order?.findRuns(others, data.items) ?? []) {
      data.insert(run.at, run.items);
    }
  }

  /** Records have come. */
  private adopt(records: readonly Model[]): void {
    for (const record of records) {
      this.internalIds?.set(record.internalId, record);
      if (this.moving?.[record.id] !== record) {
        this.joinRecord(record);
        this.noteArrival(record);
        if (record.phantom || record.dirty) {
          this.noteChange();
        }
      }
    }
    this.keepRemoved();
  }

  /** Records have gone. */
  private forget(records: readonly Model[]): void {
    for (const record of records) {
      this.internalIds?.delete(record.internalId);
      if (this.moving?.[record.id] !== record) {
        this.unjoinRecord(record);
        this.trackRemoval(record);
      }
    }
  }

  joinRecord(record: Model): void {
    record.join(this);
  }

  unjoinRecord(record: Model): void {
    record.unjoin(this);
  }

  /** A record is about to come. In another place it gets another id. Answers the one to take in. */
  receiveRecord(record: Model): Model {
    this.noteArrival(record);
    if (record.isJoined() && !this.getAll().contains(record)) {
      this.noteShared(record);
    }
    const held = this.isGuest(record) && this.getAll().get(record.id);
    // It may have the id of another one by chance.
    return held && !this.isGuest(held) ? this.makeOwn(record) : record;
  }

  /** Makes the record that a save creates here for one that is still in another place. */
  private makeOwn(guest: Model): Model {
    const own = Object.assign(guest.copy(), { $homeStore: guest.$homeStore, $isAway: true });
    this.guests?.delete(guest);
    this.noteHeir(guest, own);
    this.noteArrival(own);
    return own;
  }

  trackRemoval(record: Model): void {
    this.noteRemoval(record);
  }

  override settleGuests(): void {
    const guests = [...(this.guests ?? [])]
      .filter((record) => this.isGuest(record))
      .map((record) => ({ record, index: this.indexOf(record) }));
    if (!guests.length) {
      return;
    }
    this.suspendAutoSync();
    try {
      this.remove(guests.map(({ record }) => record));
      for (const { record, index } of guests.sort((a, b) => a.index - b.index)) {
        this.insert(index < 0 ? this.getCount() : index, this.makeOwn(record));
      }
    } finally {
      this.resumeAutoSync();
    }
  }

  /** Whether all of the records are being moved within the store; without records, all that are, by id. */
  isMoving(given?: any, asMap?: boolean): any {
    const { moving } = this;
    if (!given) {
      return asMap ? moving : !!moving;
    }
    return !!moving && toList(given).every((record) => moving[record.id] === record);
  }

  /** All records, those too that the filters hide. */
  getAll(): RecordCollection {
    return (this.data.getSource() as RecordCollection | null) ?? this.data;
  }

  override getHeldRecords(inAnyOrder?: boolean): readonly Model[] {
    const made = this.getAll().getMade(inAnyOrder);
    return this.unplaced ? [...made, ...this.unplaced.values()] : made;
  }

  getInternalIds(): Map<unknown, Model> {
    this.internalIds ??= new Map(
      this.getAll()
        .getMade()
        .map((record) => [record.internalId, record]),
    );
    return this.internalIds;
  }

  // ---- As observer of its collection

  onCollectionAdd(_data: Collection, { items, at, isMove }: RunDetails): void {
    if (!isMove) {
      this.adopt(items);
    }
    this.hasNewRows = true;
    this.fireEvent('add', this, items, at);
    if (isMove) {
      this.moving = null;
    }
  }

  onCollectionRemove(_data: Collection, { items, at, isMove }: RunDetails): void {
    const { moving } = this;
    if (isMove || this.removeIsMove) {
      this.moving = mapById(items);
    }
    if (!isMove && !this.isHiding(items)) {
      this.forget(items);
    }
    this.hasNewRows = true;
    this.fireEvent('remove', this, items, at, this.isMoving(items));
    if (this.removeIsMove) {
      this.moving = moving;
    }
  }

  /** Whether the records only leave the rows, because an edit made the filters hide them. */
  private isHiding(items: readonly Model[]): boolean {
    return this.getAll().contains(items[0]);
  }

  onCollectionItemChange(_data: Collection, details: ItemChangeDetails): void {
    const { operation = Model.EDIT, names = details.modified } = this.change ?? {};
    this.fireEvent('update', this, details.item, operation, names, details);
  }

  onCollectionRefresh(): void {
    this.announceAll();
  }

  onCollectionSort(): void {
    this.announceAll();
  }

  onCollectionFilter(): void {
    this.announceAll();
  }

  onCollectionBeginUpdate(): void {
    this.beginUpdate();
  }

  onCollectionEndUpdate(): void {
    this.endUpdate();
  }

  /** Tells views to draw everything anew. */
  announceAll(): void {
    if (!this.isQuiet) {
      this.hasNewRows = false;
      this.fireEvent('datachanged', this);
      this.fireEvent('refresh', this);
    }
  }

  /** Lets the collection change without telling of it. */
  quietly(change: () => void): void {
    const before = this.isQuiet;
    this.isQuiet = true;
    try {
      change();
    } finally {
      this.isQuiet = before;
    }
  }

  override endUpdate(): void {
    while (this.updating === 1 && this.hasNewRows) {
      this.hasNewRows = false;
      this.fireEvent('datachanged', this);
    }
    super.endUpdate();
  }

  // ---- Changes of records

  /** The record was dropped. */
  override afterDrop(record: Model): void {
    this.remove(record);
  }

  override onIdChanged(record: Model, oldId: Key, newId: Key): void {
    this.data.updateKey(record, oldId);
    super.onIdChanged(record, oldId, newId);
  }

  override fireChangeEvent(record: Model): boolean {
    return this.getAll().contains(record);
  }

  override onRecordChange(record: Model, operation: string, names: readonly string[] | null): void {
    if (!this.fireChangeEvent(record)) {
      return;
    }
    this.batch(() => {
      const before = this.change;
      if (operation === Model.EDIT && this.filterRejects(record)) {
        this.noteChange();
      }
      this.onUpdate(record, operation, names);
      this.change = { operation, names };
      try {
        if (this.data.isIndifferentTo(names) && this.data.contains(record)) {
          this.data.generation++;
          this.onCollectionItemChange(this.data, new UnmovedItem(this.data, record, names));
        } else if (this.getAll().contains(record)) {
          // A save by itself moves nothing.
          this.data.itemChanged(record, operation === Model.COMMIT ? [] : names);
        } else {
          this.fireEvent('update', this, record, operation, names, null);
        }
      } finally {
        this.change = before;
      }
    });
  }

  // ---- Sorting, filtering, grouping

  updateRemoteSort(remote: boolean): void {
    if (!this.isConfiguring) {
      this.onRemoteSortSet(this.getSorters(), remote);
    }
  }

  updateRemoteFilter(remote: boolean): void {
    if (!this.isConfiguring) {
      this.onRemoteFilterSet(this.getFilters(), remote);
    }
  }

  onRemoteSortSet(sorters: SorterCollection, remote: boolean): void {
    this.prepareSorters();
    this.data.shareSorters(sorters);
    this.data.setAutoSort(!remote);
    this.data.setAutoGroup(!remote);
  }

  onRemoteFilterSet(filters: FilterCollection, remote: boolean): void {
    this.data.shareFilters(remote ? null : filters);
    this.quietly(() => this.data.filterItems());
  }

  /** Sorters compare values in the way of their fields, unless they have a way of their own. */
  prepareSorters(): void {
    for (const sorter of this.getSorters().items) {
      if (sorter.property && !sorter.sorterFn && !sorter.transform) {
        const sortType = this.model.getField(sorter.property)?.getSortType();
        if (sortType) {
          sorter.setTransform(sortType);
        }
      }
    }
  }

  override onSorterEndUpdate(): void {
    const sorters = this.getSorters();
    if (sorters.length) {
      this.prepareSorters();
      this.fireEvent('beforesort', this, sorters.items.slice());
      this.doSort(sorters.getSortFn());
    } else {
      this.fireEvent('sort', this, []);
    }
  }

  doSort(_compare: Compare): void {
    const done = () => this.fireEvent('sort', this, this.getSorters().items.slice());
    if (this.remoteSort) {
      this.loadAgain({}, done);
    } else {
      this.data.sort();
      done();
    }
  }

  override onFilterEndUpdate(filters: FilterCollection): void {
    const { isQuietFilter } = this;
    const done = () => isQuietFilter || this.fireEvent('filterchange', this, filters.items.slice());
    if (this.remoteFilter && !this.suppressNextFilter) {
      if (!isQuietFilter) {
        this.loadAgain({ page: 1, start: 0 }, done);
      }
      return;
    }
    if (!this.suppressNextFilter) {
      this.doFilter();
    }
    done();
  }

  doFilter(..._args: unknown[]): void {
    this.data.filterItems();
  }

  /** Loads as before, because the server sorts or filters differently now. */
  loadAgain(options: LoadOptions, done: () => void): void {
    if (this.isRestoringUnloaded()) {
      done();
      return;
    }
    const { callback, scope, ...last } = this.lastOptions ?? {};
    this.scheduleLoad({ ...last, ...options, keepsChanges: true, onceLoaded: [done] });
  }

  updateGroupField(field: string | null): void {
    this.group(field);
  }

  /** Groups by a field or by a grouper; by nothing any more without one. */
  override group(given: any, direction?: string): void {
    const held = this.getGrouper();
    this.quietly(() => {
      if (held && held.property === given) {
        held.setDirection((direction ?? held.direction) as Grouper['direction']);
      } else {
        this.data.setGrouper(isString(given) && given ? { property: given, direction } : given);
      }
      this.data.sort();
    });
    if (this.isConfiguring) {
      return;
    }
    const done = () => this.fireEvent('groupchange', this, this.getGrouper());
    if (this.remoteSort) {
      this.loadAgain({}, done);
    } else {
      done();
      this.announceAll();
    }
  }

  override restoreGrouper(grouper: Sorter | null): void {
    this.quietly(() => this.data.setGrouper(grouper));
  }

  clearGrouping(): void {
    this.group(null);
  }

  isGrouped(): boolean {
    return !!this.getGrouper();
  }

  override getGrouper(): Grouper | null {
    return this.data.getGrouper();
  }

  getGroupField(): string | null {
    return this.getGrouper()?.property ?? null;
  }

  getGroups(): GroupCollection | null {
    return this.data.getGroups();
  }

  override destroy(): void {
    if (this.destroyed) {
      return;
    }
    const { data } = this;
    for (const record of this.getAll().getMade()) {
      this.unjoinRecord(record);
    }
    this.getAll().getRows()?.removeUser(this);
    data.removeObserver(this);
    super.destroy();
    data.destroy();
  }
}

function mapById(records: readonly Model[]): Record<Key, Model> {
  const map: Record<Key, Model> = Object.create(null);
  for (const record of records) {
    map[record.id] = record;
  }
  return map;
}
