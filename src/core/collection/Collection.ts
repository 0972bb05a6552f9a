import { create, define } from '../class/define';
import { isArray, isFunction } from '../lang';
import { NumberUtil } from '../NumberUtil';
import { CollectionKey, type KeyDefinition } from './CollectionKey';
import type { FilterCollection } from './FilterCollection';
import type { GroupCollection } from './GroupCollection';
import type { Grouper } from './Grouper';
import { KeyedList } from './KeyedList';
import { Order } from './Order';
import { type Sorter, sortBy } from './Sorter';
import type { SorterCollection } from './SorterCollection';
import type {
  CollectionObserver,
  Compare,
  Direction,
  ItemChangeDetails,
  Key,
  KeyDetails,
  RunDetails,
} from './types';

export interface CollectionOptions {
  /** The member of each item that holds what sorters, filters and extra keys read. */
  rootProperty: string | null;
  sorters: unknown;
  filters: unknown;
  grouper: unknown;
  extraKeys: Record<string, KeyDefinition | string>;
  /** Turns each added value into the item that is kept. */
  decoder: (value: any) => any;
  /** Whether sorters, filters and the grouper work here; with false somebody else does their work. */
  autoSort: boolean;
  autoFilter: boolean;
  autoGroup: boolean;
}

export interface Collection<T> {
  getAutoSort(): boolean;
  getAutoFilter(): boolean;
  getAutoGroup(): boolean;
  setAutoSort(on: boolean): this;
  setAutoFilter(on: boolean): this;
  setAutoGroup(on: boolean): this;
  getGrouper(): Grouper | null;
  setGrouper(grouper: unknown): this;
  setSorters(sorters: unknown): this;
  setFilters(filters: unknown): this;
  setExtraKeys(keys: Record<string, KeyDefinition | string>): this;
  getExtraKeys(): Record<string, KeyDefinition>;
  setDecoder(decoder: CollectionOptions['decoder'] | null): this;
  getDecoder(): CollectionOptions['decoder'] | null;
  readonly $items?: T[];
}

const observerMethods: Record<string, keyof CollectionObserver> = {
  add: 'onCollectionAdd',
  remove: 'onCollectionRemove',
  beforeitemchange: 'onCollectionBeforeItemChange',
  itemchange: 'onCollectionItemChange',
  updatekey: 'onCollectionUpdateKey',
  refresh: 'onCollectionRefresh',
  sort: 'onCollectionSort',
  filter: 'onCollectionFilter',
  beginupdate: 'onCollectionBeginUpdate',
  endupdate: 'onCollectionEndUpdate',
};

/**
 * An ordered list of items with keys. Sorters keep it in order as it changes, filters hide items, a grouper files
 * them into groups.
 */
export class Collection<T = any> extends KeyedList<T> {
  static {
    define(this, 'Dova.util.Collection', {
      isCollection: true,
      updating: 0,
      config: {
        decoder: null,
        extraKeys: null,
        autoSort: true,
        autoFilter: true,
        autoGroup: true,
        grouper: null,
        sorters: null,
        filters: null,
      },
    });
  }

  declare readonly isCollection: true;
  declare updating: number;
  declare protected observers?: CollectionObserver<T>[];
  /** All items, while filters hide some of them. */
  declare protected source: Collection<T> | null;
  /** Items beside the order. They stay until a value changes by which they are sorted, or all are sorted. */
  declare protected placed?: WeakSet<any>;
  declare protected keys?: Record<string, CollectionKey<T>>;
  declare protected sorterCollection?: SorterCollection | null;
  declare protected filterCollection?: FilterCollection | null;
  declare protected groupCollection?: GroupCollection | null;

  override construct(config?: any): void {
    this.source = null;
    super.construct(config);
  }

  // ---- Options

  applyExtraKeys(keys: Record<string, KeyDefinition | string>): Record<string, KeyDefinition> {
    const definitions: Record<string, KeyDefinition> = {};
    for (const name of Object.keys(keys)) {
      const given = keys[name] as KeyDefinition | string;
      definitions[name] = typeof given === 'string' ? { property: given } : given;
    }
    return definitions;
  }

  updateExtraKeys(definitions: Record<string, KeyDefinition>): void {
    this.keys ??= {};
    for (const name of Object.keys(definitions)) {
      const key = new CollectionKey<T>(definitions[name] as KeyDefinition, this.getRootProperty());
      key.fill(this.getAll());
      this.keys[name] = key;
      (this as any)[name] = key;
    }
  }

  applySorters(sorters: any): null {
    replaceAll(this.getSorters(), sorters);
    return null;
  }

  applyFilters(filters: any): null {
    replaceAll(this.getFilters(), filters);
    return null;
  }

  applyGrouper(grouper: any): Grouper | null {
    return grouper ? (this.getSorters().decodeSorter(grouper, 'Dova.util.Grouper') as Grouper) : null;
  }

  updateGrouper(grouper: Grouper | null, former: Grouper | null): void {
    const groups = this.groupCollection;
    if (grouper && !groups) {
      this.groupCollection = create('Dova.util.GroupCollection', {
        itemRoot: this.getRootProperty(),
        groupable: this,
      });
      this.addObserver(this.groupCollection as unknown as CollectionObserver<T>);
    } else if (!grouper && groups) {
      this.removeObserver(groups as unknown as CollectionObserver<T>);
      this.groupCollection = null;
    }
    this.groupCollection?.setGrouper(grouper);
    if (grouper && this.getAutoGroup()) {
      // Without groups so far, the items stand in the sorters' order already, but for those put beside it.
      this.arrange(sortBy(this.getAll(), former || this.placed ? this.getOrder() : [grouper]));
    }
    this.groupCollection?.onCollectionRefresh(this);
    if (!grouper) {
      groups?.destroy();
    }
  }

  getSorters(make = true): SorterCollection {
    if (!this.sorterCollection && make) {
      const sorters: SorterCollection = create('Dova.util.SorterCollection', {
        sorterRoot: this.getRootProperty(),
      });
      sorters.on('endupdate', () => this.onEndUpdateSorters(), this, { priority: 100 });
      this.sorterCollection = sorters;
    }
    return this.sorterCollection as SorterCollection;
  }

  /** Makes another collection's sorters this one's too. */
  shareSorters(sorters: SorterCollection | null): void {
    this.sorterCollection = sorters;
  }

  getFilters(make = true): FilterCollection {
    if (!this.filterCollection && make) {
      const filters: FilterCollection = create('Dova.util.FilterCollection', {
        filterRoot: this.getRootProperty(),
      });
      filters.on('endupdate', () => this.onEndUpdateFilters(), this, { priority: 100 });
      this.filterCollection = filters;
    }
    return this.filterCollection as FilterCollection;
  }

  /** Makes another collection's filters this one's too. Who shares them says when to filter anew. */
  shareFilters(filters: FilterCollection | null): void {
    this.filterCollection = filters;
  }

  getGroups(): GroupCollection | null {
    return this.groupCollection ?? null;
  }

  /** The collection of all items, while filters are in force. */
  getSource(): Collection<T> | null {
    return this.source;
  }

  private getAll(): T[] {
    return this.source ? this.source.items : this.items;
  }

  /** A plain collection of the items that pass. */
  filterBy(fn: (item: T, key: Key) => unknown, scope?: any): Collection<T> {
    return this.plain(this.items.filter((item) => fn.call(scope ?? this, item, this.getKey(item))));
  }

  /** Another one of the same kind that neither sorts nor filters. */
  protected createPlain(): Collection<T> {
    return new Collection<T>({ rootProperty: this.getRootProperty() });
  }

  private plain(items: T[], map?: Record<Key, T>): Collection<T> {
    const collection = this.createPlain();
    collection.getKey = (item) => this.getKey(item);
    collection.reset(items, !!map);
    if (map) {
      collection.map = map;
    }
    return collection;
  }

  // ---- Changing

  /** Adds an item or several. One whose key is held already takes the old one's place. */
  add(...given: any[]): any {
    const items = given.length === 1 && isArray(given[0]) ? given[0] : given;
    const fresh: T[] = [];
    this.beginUpdate();
    try {
      for (const item of this.decode(items)) {
        const held = this.held(this.getKey(item));
        if (held === undefined) {
          fresh.push(item);
        } else if (held !== item) {
          this.replace(item);
        }
      }
      if (fresh.length) {
        this.change([], fresh, this.length);
      }
    } finally {
      this.endUpdate();
    }
    return items.length === 1 ? items[0] : items;
  }

  /** Inserts items; those held already are moved. */
  insert(index: number, items: any): any {
    this.splice(index, 0, isArray(items) ? items : [items]);
    return items;
  }

  /** Inserts new items at the place itself, whatever the order. */
  insertAt(at: number, items: readonly T[]): void {
    const order = this.makeOrder();
    const fits = (item: T, index: number) =>
      order?.fits(item, this.items, at - 1, at) &&
      (!index || order.fits(item, items, index - 1, items.length));
    if (order && !items.every(fits)) {
      this.placed ??= new WeakSet();
      for (const item of items) {
        this.placed.add(item);
      }
    }
    this.beginUpdate();
    try {
      this.change([], items, at, { order: null });
    } finally {
      this.endUpdate();
    }
  }

  /** Puts an item where the one with its key is. */
  replace(item: T): T | undefined {
    const key = this.getKey(item);
    const old = this.held(key);
    if (old !== undefined && old !== item) {
      const index = this.indexOfKey(key);
      this.beginUpdate();
      try {
        this.change([old], [item], index < 0 ? this.length : index, { isReplacing: true });
      } finally {
        this.endUpdate();
      }
    }
    return old;
  }

  /** Removes an item or several; answers whether any of them was here. */
  remove(given: T | readonly T[]): boolean {
    const all = this.source ?? this;
    const held = (isArray(given) ? given : [given]).filter((item: T) => all.contains(item));
    this.splice(0, held);
    return held.length > 0;
  }

  removeAt(index: number, count = 1): T | undefined {
    const item = this.items[index];
    this.splice(index, count);
    return item;
  }

  removeByKey(key: Key): T | undefined {
    const item = this.held(key);
    if (item !== undefined) {
      this.splice(0, [item]);
    }
    return item;
  }

  removeAll(): this {
    if (this.getAll().length) {
      this.splice(0, this.getAll().slice());
    }
    return this;
  }

  /** Empties the collection without telling of single items. */
  clear(): this {
    if (this.getAll().length) {
      this.populate([]);
    }
    return this;
  }

  /** Takes items out (so many from the index, or a list) and puts others in at the index. */
  splice(index: number, toRemove?: number | T[] | null, toAdd?: any[] | null): this {
    const at = index < 0 ? Math.max(0, this.length + index) : Math.min(index, this.length);
    const removed = typeof toRemove === 'number' ? this.items.slice(at, at + toRemove) : (toRemove ?? []);
    const added = toAdd ? this.decode(toAdd) : [];
    if (removed.length || added.length) {
      this.beginUpdate();
      try {
        this.change(removed, added, at);
      } finally {
        this.endUpdate();
      }
    }
    return this;
  }

  /** Replaces all items in one step, which observers hear as one "refresh". */
  populate(items: readonly any[]): this {
    this.beginUpdate();
    try {
      const places: Record<Key, number> = Object.create(null);
      const unique: T[] = [];
      for (const item of this.decode(items)) {
        const key = this.getKey(item);
        places[key] ??= unique.length;
        unique[places[key]] = item;
      }
      for (const name in this.keys) {
        this.keys[name]?.fill(unique);
      }
      const sorters = this.getOrder();
      const sorted = sorters.length ? sortBy(unique, sorters) : unique;
      this.placed = undefined;
      this.source?.reset(sorted);
      this.reset(this.source ? sorted.filter(this.getFilters().getFilterFn()) : sorted, !!this.source);
      this.notify('refresh');
    } finally {
      this.endUpdate();
    }
    return this;
  }

  private decode(items: readonly any[]): T[] {
    const decoder = this.getDecoder();
    return decoder ? items.map((item) => decoder.call(this, item)) : (items as T[]);
  }

  /** The item with a key, also one that the filters hide. */
  private held(key: Key): T | undefined {
    return (this.source ?? this).map[key];
  }

  /** The one way in which single items come and go. */
  private change(
    removed: readonly T[],
    added: readonly T[],
    at: number,
    { isReplacing = false, order = this.makeOrder() } = {},
  ): void {
    const gone = new Set(removed);
    const coming: Record<Key, T> = Object.create(null);
    for (const item of added) {
      const key = this.getKey(item);
      coming[key] = item;
      const held = this.held(key);
      if (held !== undefined) {
        gone.add(held);
      }
    }
    const all = [...gone];
    for (const item of this.placed ? all : []) {
      this.placed?.delete(item);
    }
    const fresh = added.filter((item) => coming[this.getKey(item)] === item);
    const passing = this.changeSource(gone, fresh, at);
    for (const name in this.keys) {
      this.keys[name]?.change(all, fresh);
    }
    const runs = this.take(all);
    this.notifyOfRuns('remove', runs);
    if (!this.destroyed) {
      const before = runs.reduce(
        (sum, run) => sum + NumberUtil.constrain(at - run.at, 0, run.items.length),
        0,
      );
      const replaced = isReplacing ? runs.flatMap(({ items }) => items) : undefined;
      this.notifyOfRuns('add', this.put(passing, at - before, order), { replaced });
    }
  }

  private notifyOfRuns(event: 'add' | 'remove', runs: RunDetails<T>[], details?: Partial<RunDetails<T>>) {
    for (const run of runs) {
      this.notify(event, Object.assign(run, { runs }, details));
    }
  }

  /** Makes a change to all items too, while filters hide some; answers which of the new ones are shown. */
  private changeSource(gone: ReadonlySet<T>, fresh: readonly T[], at: number): readonly T[] {
    const { source, items } = this;
    if (!source) {
      return fresh;
    }
    let next = at;
    while (next < items.length && gone.has(items[next] as T)) {
      next++;
    }
    const passing = fresh.filter(this.getFilters().getFilterFn());
    source.take([...gone]);
    const place = next < items.length ? source.indexOf(items[next] as T) : source.length;
    // Next to the place, hidden ones may stand that belong elsewhere.
    const isPlaced = !this.groupCollection && this.placed?.has(fresh[0]);
    source.put(fresh, place, isPlaced ? null : this.makeOrder());
    return passing;
  }

  // ---- Changes of single items

  /**
   * Whether a change of these properties of an item can have no consequence: neither its place nor a group, a key or
   * anybody besides one observer depends on them.
   */
  isIndifferentTo(names: readonly string[] | null): boolean {
    return (
      !!names &&
      !this.source &&
      !this.groupCollection &&
      !this.keys &&
      (this.observers?.length ?? 0) < 2 &&
      !this.hasListeners.beforeitemchange &&
      !this.hasListeners.itemchange &&
      !this.makeOrder()?.dependsOn(names)
    );
  }

  /** To be called when an item's data changed: it finds its place, group and key anew. */
  itemChanged(item: T, modified: readonly string[] | null = null, oldKey?: Key): void {
    const key = this.getKey(item);
    const wasKey = oldKey ?? key;
    const all = this.source ?? this;
    if (all.map[wasKey] !== item) {
      return;
    }
    const keyChanged = String(wasKey) !== String(key);
    let oldIndex = this.indexOfKey(wasKey);
    if (oldIndex < 0 && keyChanged) {
      // The keys may have been noted since the item has its new one.
      oldIndex = this.items.indexOf(item);
    }
    const wasFiltered = oldIndex < 0;
    const filtered = !!this.source && !this.getFilters().getFilterFn()(item);
    const details: ItemChangeDetails<T> = {
      item,
      key,
      oldKey: wasKey,
      oldIndex,
      index: oldIndex,
      indexChanged: false,
      keyChanged,
      filtered,
      wasFiltered,
      modified,
    };
    this.generation++;
    this.beginUpdate();
    try {
      this.notify('beforeitemchange', details);
      if (keyChanged) {
        this.rekey(item, wasKey, key);
        this.source?.rekey(item, wasKey, key);
      }
      for (const name in this.keys) {
        this.keys[name]?.update(item);
      }
      this.place(details);
      this.notify('itemchange', details);
      if (keyChanged) {
        this.notify('updatekey', {
          item,
          index: details.index,
          oldKey: wasKey,
          newKey: key,
          indexChanged: details.indexChanged,
        } satisfies KeyDetails<T>);
      }
    } finally {
      this.endUpdate();
    }
  }

  /** Moves, hides or shows a changed item. */
  private place(details: ItemChangeDetails<T>): void {
    const { item, filtered, wasFiltered, oldIndex, modified } = details;
    const { source, placed } = this;
    const all = this.makeOrder();
    if (placed?.has(item)) {
      const isInGroup = wasFiltered || all?.isInGroup(item, this.items, oldIndex - 1, oldIndex + 1);
      if (!modified || !isInGroup || all?.dependsOn(modified)) {
        placed.delete(item);
      }
    }
    const order = placed?.has(item) ? null : all;
    const isRight = ({ items }: KeyedList<T>, index: number) =>
      !order || order.fits(item, items, index - 1, index + 1);
    if (source && !isRight(source, source.indexOf(item))) {
      source.take([item]);
      source.put([item], 0, order);
    }
    const isMove = !filtered && !wasFiltered && !isRight(this, oldIndex);
    if (isMove || (filtered && !wasFiltered)) {
      const runs = this.take([item]);
      details.index = -1;
      details.indexChanged = true;
      this.notifyOfRuns('remove', runs, { isMove });
    }
    if ((isMove || (wasFiltered && !filtered)) && !this.destroyed) {
      const at = source ? placeAmong(this.items, source, source.indexOf(item)) : 0;
      const runs = this.put([item], at, order);
      details.index = this.indexOf(item);
      details.indexChanged = true;
      this.notifyOfRuns('add', runs, { isMove });
    }
  }

  /** Files an item under its new key. */
  updateKey(item: T, oldKey: Key): void {
    const key = this.getKey(item);
    if (String(key) !== String(oldKey) && (this.source ?? this).map[oldKey] === item) {
      this.rekey(item, oldKey, key);
      this.source?.rekey(item, oldKey, key);
      this.notify('updatekey', {
        item,
        index: this.indexOfKey(key),
        oldKey,
        newKey: key,
        indexChanged: false,
      } satisfies KeyDetails<T>);
    }
  }

  // ---- Order and filters

  /** What keeps the items in order: the grouper, then the sorters; nothing where somebody else sorts. */
  getOrder(): readonly Sorter[] {
    const sorters = (this.getAutoSort() && this.sorterCollection?.items) || [];
    const grouper = this.getAutoGroup() && this.getGrouper();
    return grouper ? [grouper, ...sorters] : sorters;
  }

  /** Where items belong; null where each stands where it is put. */
  makeOrder(): Order<T> | null {
    const sorters = this.getOrder();
    return sorters.length ? new Order(sorters, this.placed) : null;
  }

  /** Sorts by a function once, by one more sorter, or again by those there are. */
  sort(property?: unknown, direction?: Direction, mode?: string): this {
    const sorters = this.getOrder();
    if (isFunction(property)) {
      this.arrange(this.getAll().toSorted(property as Compare<T>));
    } else if (property) {
      this.getSorters().addSort(property, direction, mode);
    } else if (sorters.length) {
      this.sortItems(sorters);
    }
    return this;
  }

  protected sortItems(sorters: readonly Sorter[]): void {
    this.arrange(sortBy(this.getAll(), sorters));
  }

  /** Gives all items, hidden ones too, another order. */
  arrange(items: T[]): void {
    this.placed = undefined;
    this.source?.rearrange(items);
    this.rearrange(this.source ? items.filter((item) => this.contains(item)) : items);
    this.notify('sort');
  }

  protected onEndUpdateSorters(): void {
    if (this.getAutoSort()) {
      this.sort();
    }
  }

  protected onEndUpdateFilters(): void {
    if (this.getAutoFilter()) {
      this.filterItems();
    }
  }

  /** Shows the items that pass the filters, and all of them when there is none. */
  filterItems(): void {
    const filters = this.getFilters();
    const { source } = this;
    if (filters.length) {
      const passing = this.getAll().filter(filters.getFilterFn());
      this.source ??= this.plain(this.items, this.map);
      this.reset(passing, true);
    } else if (source) {
      const { items, map } = source;
      this.source = null;
      this.reset(items, true);
      this.map = map;
      source.destroy();
    } else {
      return;
    }
    this.notify('filter');
  }

  // ---- Observers and updates

  addObserver(observer: CollectionObserver<T>): void {
    const priority = observer.observerPriority ?? 0;
    const list = this.observers ?? [];
    const after = list.findIndex((each) => (each.observerPriority ?? 0) > priority);
    this.observers = list.includes(observer)
      ? list
      : list.toSpliced(after < 0 ? list.length : after, 0, observer);
  }

  removeObserver(observer: CollectionObserver<T>): void {
    this.observers = this.observers?.filter((each) => each !== observer);
  }

  /** Tells observers, then listeners. */
  notify(event: string, details?: unknown): void {
    const method = observerMethods[event];
    for (const observer of (method && this.observers) || []) {
      (observer[method as keyof CollectionObserver] as Function | undefined)?.call(observer, this, details);
    }
    if (this.hasListeners[event]) {
      this.fireEventArgs(event, details === undefined ? [this] : [this, details]);
    }
  }

  beginUpdate(): void {
    if (!this.updating++) {
      this.notify('beginupdate');
    }
  }

  endUpdate(): void {
    if (this.updating && !--this.updating) {
      this.notify('endupdate');
    }
  }

  /** Another collection with the same options and items, without the listeners. */
  clone(): Collection<T> {
    const copy = new (this.self as typeof Collection<T>)({
      ...this.initialConfig,
      listeners: null,
      decoder: null,
      sorters: this.sorterCollection?.items,
      filters: this.filterCollection?.items,
    });
    copy.getKey = this.getKey;
    copy.populate(this.getAll());
    copy.setDecoder(this.getDecoder());
    return copy;
  }

  override destroy(): void {
    this.groupCollection?.destroy();
    this.source?.destroy();
    this.observers = undefined;
    super.destroy();
    this.reset([]);
  }
}

function replaceAll(collection: Collection, items: any): void {
  collection.splice(0, collection.items.slice(), isArray(items) ? items : items ? [items] : []);
}

/** What there is to tell of an item that stays where it is. Its place is sought only if somebody asks. */
export class UnmovedItem<T = any> implements ItemChangeDetails<T> {
  readonly indexChanged = false;
  readonly keyChanged = false;
  readonly filtered = false;
  readonly wasFiltered = false;

  constructor(
    private readonly collection: Collection<T>,
    readonly item: T,
    readonly modified: readonly string[] | null,
  ) {}

  get key(): Key {
    return this.collection.getKey(this.item);
  }

  get oldKey(): Key {
    return this.key;
  }

  get index(): number {
    return this.collection.indexOf(this.item);
  }

  get oldIndex(): number {
    return this.index;
  }
}

/** How many of some items of a collection stand in front of a place in it. */
export function placeAmong<T>(items: readonly T[], all: KeyedList<T>, place: number): number {
  let start = 0;
  let end = items.length;
  while (start < end) {
    const middle = (start + end) >> 1;
    if (all.indexOf(items[middle] as T) < place) {
      start = middle + 1;
    } else {
      end = middle;
    }
  }
  return start;
}
