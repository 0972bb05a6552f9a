import { create, define } from '../class/define';
import { Evented } from '../Evented';
import { isArray, isFunction } from '../lang';
import { CollectionKey, type KeyDefinition } from './CollectionKey';
import type { FilterCollection } from './FilterCollection';
import type { GroupCollection } from './GroupCollection';
import type { Grouper } from './Grouper';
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
  getRootProperty(): string | null;
  setRootProperty(root: string | null): this;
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
export class Collection<T = any> extends Evented {
  static {
    define(this, 'Dova.util.Collection', {
      isCollection: true,
      updating: 0,
      generation: 0,
      config: {
        rootProperty: null,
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
  declare items: T[];
  declare length: number;
  declare map: Record<Key, T>;
  /** Grows with every change. */
  declare generation: number;
  declare updating: number;
  declare protected observers?: CollectionObserver<T>[];
  /** All items, while filters hide some of them. */
  declare protected source: Collection<T> | null;
  declare protected keys?: Record<string, CollectionKey<T>>;
  declare protected sorterCollection?: SorterCollection | null;
  declare protected filterCollection?: FilterCollection | null;
  declare protected groupCollection?: GroupCollection | null;
  /** Positions by key; those below `indexed` are right. */
  declare private indices: Record<Key, number>;
  declare private indexed: number;

  override construct(config?: any): void {
    this.source = null;
    this.reset([]);
    super.construct(config);
  }

  getKey(item: any): Key {
    return typeof item?.getId === 'function' ? item.getId() : item.id;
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
      const index = new CollectionKey<T>(definitions[name] as KeyDefinition, this.getRootProperty());
      this.keys[name] = index;
      (this as any)[name] = index;
      for (const item of this.getAll()) {
        index.add(item);
      }
    }
  }

  applySorters(sorters: any): null {
    const collection = this.getSorters();
    collection.beginUpdate();
    collection.clear();
    collection.addSort(sorters);
    collection.endUpdate();
    return null;
  }

  applyFilters(filters: any): null {
    this.getFilters().splice(0, this.getFilters().length, isArray(filters) ? filters : [filters]);
    return null;
  }

  applyGrouper(grouper: any): Grouper | null {
    return grouper ? (this.getSorters().decodeSorter(grouper, 'Dova.util.Grouper') as Grouper) : null;
  }

  updateGrouper(grouper: Grouper | null): void {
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
      this.sort();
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
    if (sorters?.length) {
      this.sort();
    }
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

  // ---- Reading

  get(key: Key): T | undefined {
    return this.map[key];
  }

  getByKey(key: Key): T | undefined {
    return this.map[key];
  }

  getAt(index: number): T | undefined {
    return this.items[index];
  }

  getCount(): number {
    return this.length;
  }

  first(): T | undefined {
    return this.items[0];
  }

  last(): T | undefined {
    return this.items[this.length - 1];
  }

  contains(item: T): boolean {
    return item != null && this.map[this.getKey(item)] === item;
  }

  containsKey(key: Key): boolean {
    return key in this.map;
  }

  indexOf(item: T): number {
    return this.contains(item) ? this.indexOfKey(this.getKey(item)) : -1;
  }

  indexOfKey(key: Key): number {
    const item = this.map[key];
    if (item === undefined) {
      return -1;
    }
    const known = this.indices[key];
    if (known !== undefined && known < this.indexed && this.items[known] === item) {
      return known;
    }
    for (let i = this.indexed; i < this.length; i++) {
      this.indices[this.getKey(this.items[i])] = i;
    }
    this.indexed = this.length;
    // An item whose key has just changed is still filed under its old one.
    const found = this.indices[key];
    return found !== undefined && this.items[found] === item ? found : this.items.indexOf(item);
  }

  /** Items from `begin` up to, not including, `end`; all without arguments. */
  getRange(begin?: number, end?: number): T[] {
    return this.items.slice(begin, end);
  }

  each(fn: (item: T, index: number, length: number) => unknown, scope?: any): void {
    const items = this.items.slice();
    for (let i = 0; i < items.length; i++) {
      if (fn.call(scope ?? items[i], items[i] as T, i, items.length) === false) {
        return;
      }
    }
  }

  findIndexBy(fn: (item: T, key: Key) => unknown, scope?: any, start = 0): number {
    return this.items.findIndex(
      (item, index) => index >= start && fn.call(scope ?? this, item, this.getKey(item)),
    );
  }

  findBy(fn: (item: T, key: Key) => unknown, scope?: any, start?: number): T | null {
    return this.items[this.findIndexBy(fn, scope, start)] ?? null;
  }

  /** The first item whose property has the value. */
  find(property: string, value: unknown, start?: number): T | null {
    const root = this.getRootProperty();
    return this.findBy((item: any) => (root ? item[root] : item)[property] === value, null, start);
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

  /** Puts an item where the one with its key is. */
  replace(item: T): T | undefined {
    const key = this.getKey(item);
    const old = this.held(key);
    if (old !== undefined && old !== item) {
      const index = this.indexOfKey(key);
      this.beginUpdate();
      try {
        this.change([old], [item], index < 0 ? this.length : index, { replace: true });
      } finally {
        this.endUpdate();
      }
    }
    return old;
  }

  remove(given: any): T | false {
    const items: T[] = isArray(given) ? given : [given];
    const all = this.source ?? this;
    const held = items.filter((item) => all.contains(item));
    if (held.length) {
      this.splice(0, held);
    }
    return held.length ? (items[0] as T) : false;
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
      const unique: T[] = [];
      const seen: Record<Key, number> = Object.create(null);
      for (const item of this.decode(items)) {
        const key = this.getKey(item);
        const place = seen[key];
        if (place === undefined) {
          seen[key] = unique.push(item) - 1;
        } else {
          unique[place] = item;
        }
      }
      for (const name in this.keys) {
        const index = this.keys[name] as CollectionKey<T>;
        index.clear();
        unique.forEach((item) => {
          index.add(item);
        });
      }
      const compare = this.getOrder();
      if (compare) {
        unique.sort(compare);
      }
      if (this.source) {
        this.source.reset(unique);
        const test = this.getFilters().getFilterFn();
        this.reset(unique.filter(test));
      } else {
        this.reset(unique);
      }
      this.notify('refresh');
    } finally {
      this.endUpdate();
    }
    return this;
  }

  private decode(items: readonly any[]): T[] {
    const decoder = this.getDecoder?.();
    return decoder ? items.map((item) => decoder.call(this, item)) : (items as T[]);
  }

  /** The item with a key, also one that the filters hide. */
  private held(key: Key): T | undefined {
    return (this.source ?? this).map[key];
  }

  private reset(items: T[]): void {
    this.items = items;
    this.length = items.length;
    this.map = Object.create(null);
    for (const item of items) {
      this.map[this.getKey(item)] = item;
    }
    this.indices = Object.create(null);
    this.indexed = 0;
    this.generation++;
  }

  /** The one way in which single items come and go. */
  private change(
    removed: readonly T[],
    added: readonly T[],
    at: number,
    { replace = false, isMove = false }: { replace?: boolean; isMove?: boolean } = {},
  ): void {
    const gone = new Set(removed);
    const coming = new Map<string, T>();
    for (const item of added) {
      const key = this.getKey(item);
      coming.set(String(key), item);
      const held = this.held(key);
      if (held !== undefined) {
        gone.add(held);
      }
    }
    const fresh = [...coming.values()];
    let passing = fresh;
    const { source } = this;
    if (source) {
      const next = this.items.slice(at).find((item) => !gone.has(item));
      const position = next === undefined ? source.length : source.indexOf(next);
      passing = fresh.filter(this.getFilters().getFilterFn());
      source.take([...gone]);
      source.put(
        fresh,
        next === undefined ? source.length : Math.min(position, source.indexOf(next)),
        this.getOrder(),
      );
    }
    for (const name in this.keys) {
      const index = this.keys[name] as CollectionKey<T>;
      for (const item of gone) {
        index.remove(item);
      }
      for (const item of fresh) {
        index.add(item);
      }
    }
    const before = gone.size ? this.items.slice(0, at).filter((item) => gone.has(item)).length : 0;
    const all = [...gone];
    const runs = this.take(all);
    for (const { items, at: place } of runs) {
      this.notify('remove', { items, at: place, isMove, removed: all });
    }
    const replaced = replace ? runs.flatMap((run) => run.items) : undefined;
    for (const { items, at: place } of this.put(passing, at - before, this.getOrder())) {
      this.notify('add', { items, at: place, isMove, replaced });
    }
  }

  /** Takes items out and answers their runs, the last first. */
  private take(items: readonly T[]): RunDetails<T>[] {
    const present = items.filter((item) => this.contains(item));
    if (!present.length) {
      return [];
    }
    const places = present.map((item) => this.indexOf(item)).sort((a, b) => a - b);
    const runs: RunDetails<T>[] = [];
    let end = places.length - 1;
    for (let i = end; i >= 0; i--) {
      if (i === 0 || (places[i - 1] as number) !== (places[i] as number) - 1) {
        const start = places[i] as number;
        runs.push({ items: this.items.slice(start, (places[end] as number) + 1), at: start });
        end = i - 1;
      }
    }
    const first = places[0] as number;
    if (runs.length === 1) {
      this.items.splice(first, places.length);
    } else {
      const gone = new Set(present);
      const kept = this.items.slice(first).filter((item) => !gone.has(item));
      this.items.length = first;
      for (const item of kept) {
        this.items.push(item);
      }
    }
    for (const item of present) {
      const key = this.getKey(item);
      delete this.map[key];
      delete this.indices[key];
    }
    this.length = this.items.length;
    this.indexed = Math.min(this.indexed, first);
    this.generation++;
    return runs;
  }

  /** Puts items in at the place, or where the order has them, and answers their runs, the first first. */
  private put(items: readonly T[], at: number, order?: Compare<T> | null): RunDetails<T>[] {
    if (!items.length) {
      return [];
    }
    for (const item of items) {
      this.map[this.getKey(item)] = item;
    }
    this.generation++;
    if (!order) {
      insertAt(this.items, at, items);
      this.length = this.items.length;
      this.indexed = Math.min(this.indexed, at);
      return [{ items: items.slice(), at }];
    }
    const sorted = items.toSorted(order);
    const runs: RunDetails<T>[] = [];
    const merged: T[] = [];
    const { items: old } = this;
    let next = 0;
    for (const item of sorted) {
      const place = upperBound(old, item, order, next);
      const isNewRun = !runs.length || place > next;
      while (next < place) {
        merged.push(old[next++] as T);
      }
      if (isNewRun) {
        runs.push({ items: [], at: merged.length });
      }
      (runs[runs.length - 1] as RunDetails<T>).items.push(item);
      merged.push(item);
    }
    while (next < old.length) {
      merged.push(old[next++] as T);
    }
    this.items = merged;
    this.length = merged.length;
    this.indexed = Math.min(this.indexed, (runs[0] as RunDetails<T>).at);
    return runs;
  }

  // ---- Changes of single items

  /** To be called when an item's data changed: it finds its place, group and key anew. */
  itemChanged(item: T, modified: readonly string[] | null = null, oldKey?: Key): void {
    const key = this.getKey(item);
    const wasKey = oldKey ?? key;
    const all = this.source ?? this;
    if (all.map[wasKey] !== item) {
      return;
    }
    const keyChanged = String(wasKey) !== String(key);
    const oldIndex = this.indexOfKey(wasKey);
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
    this.beginUpdate();
    try {
      this.notify('beforeitemchange', details);
      if (keyChanged) {
        this.rekey(item, wasKey, key);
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
    const { item, filtered, wasFiltered, oldIndex } = details;
    const order = this.getOrder();
    if (this.source && order && !isInPlace(this.source.items, this.source.indexOf(item), order)) {
      this.source.take([item]);
      this.source.put([item], 0, order);
    }
    const moves = !filtered && !wasFiltered && !!order && !isInPlace(this.items, oldIndex, order);
    if ((filtered && !wasFiltered) || moves) {
      for (const run of this.take([item])) {
        details.index = -1;
        details.indexChanged = true;
        this.notify('remove', { ...run, isMove: moves });
      }
    }
    if ((wasFiltered && !filtered) || moves) {
      const at = order ? 0 : this.placeBySource(item);
      for (const run of this.put([item], at, order)) {
        details.index = run.at;
        details.indexChanged = true;
        this.notify('add', { ...run, isMove: moves });
      }
    }
  }

  /** Where an item stands among those shown, by the order of all. */
  private placeBySource(item: T): number {
    const source = this.source as Collection<T>;
    const place = source.indexOf(item);
    const next = this.items.findIndex((each) => source.indexOf(each) > place);
    return next < 0 ? this.length : next;
  }

  private rekey(item: T, oldKey: Key, key: Key): void {
    for (const collection of this.source ? [this, this.source] : [this]) {
      const index = collection.indexOfKey(oldKey);
      if (index >= 0) {
        delete collection.map[oldKey];
        delete collection.indices[oldKey];
        collection.map[key] = item;
        collection.indices[key] = index;
      }
    }
  }

  /** Files an item under its new key. */
  updateKey(item: T, oldKey: Key): void {
    const key = this.getKey(item);
    if (String(key) !== String(oldKey) && (this.source ?? this).map[oldKey] === item) {
      this.rekey(item, oldKey, key);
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

  /** The order that items are kept in: by group, then by the sorters; none when nothing sorts here. */
  protected getOrder(): Compare<T> | null {
    const sorters =
      this.getAutoSort() && this.sorterCollection?.length ? this.sorterCollection.getSortFn() : null;
    const grouper = this.getAutoGroup() ? this.getGrouper() : null;
    if (!grouper) {
      return sorters;
    }
    const byGroup = grouper.getCompare();
    return sorters ? (a, b) => byGroup(a, b) || sorters(a, b) : byGroup;
  }

  /** Adds a sorter, or sorts again by those there are. */
  sort(property?: unknown, direction?: Direction, mode?: string): this {
    if (isFunction(property)) {
      this.sortItems(property as Compare<T>);
    } else if (property) {
      this.getSorters().addSort(property, direction, mode);
    } else {
      const order = this.getOrder();
      if (order) {
        this.sortItems(order);
      }
    }
    return this;
  }

  sortItems(compare: Compare<T>): void {
    this.source?.sortItems(compare);
    this.items = this.items.toSorted(compare);
    this.indexed = 0;
    this.generation++;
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
  private filterItems(): void {
    const filters = this.getFilters();
    const isFiltering = filters.items.some((filter) => !filter.getDisabled());
    if (!isFiltering && !this.source) {
      return;
    }
    if (isFiltering && !this.source) {
      this.source = new Collection<T>({ rootProperty: this.getRootProperty() });
      this.source.getKey = (item) => this.getKey(item);
      this.source.reset(this.items);
    }
    const all = (this.source as Collection<T>).items;
    const items = isFiltering ? all.filter(filters.getFilterFn()) : all;
    if (!isFiltering) {
      const { source } = this;
      this.source = null;
      source?.destroy();
    }
    const order = this.getOrder();
    this.reset(order ? items.toSorted(order) : items.slice());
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

  clone(): Collection<T> {
    const copy = new (this.self as typeof Collection<T>)(this.initialConfig);
    copy.reset(this.items.slice());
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

function insertAt<T>(list: T[], at: number, items: readonly T[]): void {
  if (items.length < 1000) {
    list.splice(at, 0, ...items);
    return;
  }
  // Too many for the arguments of one call.
  const rest = list.splice(at);
  for (const part of [items, rest]) {
    for (const item of part) {
      list.push(item);
    }
  }
}

/** The place behind all items that don't come after the given one. */
function upperBound<T>(items: readonly T[], item: T, compare: Compare<T>, from: number): number {
  let low = from;
  let high = items.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (compare(item, items[middle] as T) < 0) {
      high = middle;
    } else {
      low = middle + 1;
    }
  }
  return low;
}

/** Whether the item at the index stands right among its neighbours. */
function isInPlace<T>(items: readonly T[], index: number, compare: Compare<T>): boolean {
  const item = items[index] as T;
  return (
    (index === 0 || compare(items[index - 1] as T, item) <= 0) &&
    (index >= items.length - 1 || compare(item, items[index + 1] as T) <= 0)
  );
}
