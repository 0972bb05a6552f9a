import { define } from '../class/define';
import { Evented } from '../Evented';
import type { Order } from './Order';
import type { Key, RunDetails } from './types';

/** Up to so many changes ago a place is still worth a look around it. */
const nearby = 500;

/** Items in an order, found by their place and by their key. Collections change it; it tells nobody. */
export class KeyedList<T = any> extends Evented {
  static {
    define(this, 'Dova.util.KeyedList', { generation: 0, config: { rootProperty: null } });
  }

  declare items: T[];
  declare length: number;
  /** Items by key, or null until somebody asks. */
  declare private byKey: Record<Key, T> | null;
  /** Grows with every change. */
  declare generation: number;
  declare getRootProperty: () => string | null;
  declare setRootProperty: (root: string | null) => this;
  /** Places by key: right below `indexed`, and from there on wrong by `drift` at most. */
  declare private places: Record<Key, number>;
  declare private indexed: number;
  declare private drift: number;

  override construct(config?: any): void {
    this.reset([]);
    super.construct(config);
  }

  get map(): Record<Key, T> {
    this.byKey ??= this.indexKeys();
    return this.byKey;
  }

  set map(map: Record<Key, T>) {
    this.byKey = map;
  }

  private indexKeys(): Record<Key, T> {
    const map: Record<Key, T> = Object.create(null);
    for (const item of this.items) {
      map[this.getKey(item)] = item;
    }
    return map;
  }

  getKey(item: any): Key {
    return typeof item?.getId === 'function' ? item.getId() : item.id;
  }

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
    const { items, places, drift } = this;
    const known = places[key];
    // An item may have got its key after its place was noted.
    if (known !== undefined && known < this.indexed && items[known] === item) {
      return known;
    }
    if (known !== undefined && drift < nearby) {
      for (let i = Math.max(known - drift, 0); i <= known + drift; i++) {
        if (items[i] === item) {
          return i;
        }
      }
    }
    for (let i = this.indexed; i < items.length; i++) {
      places[this.getKey(items[i])] = i;
    }
    this.indexed = items.length;
    this.drift = 0;
    // An item whose key has just changed is still filed under its old one.
    const found = places[key];
    return found !== undefined && items[found] === item ? found : items.indexOf(item);
  }

  /** Items from `begin` up to, not including, `end`; all without arguments. */
  getRange(begin?: number, end?: number): T[] {
    return this.items.slice(begin, end);
  }

  /** Calls the function for each item, in its own scope unless one is given, until it answers false. */
  each(fn: (item: T, index: number, length: number) => unknown, scope?: any): void {
    this.items
      .slice()
      .every((item, index, { length }) => fn.call(scope ?? item, item, index, length) !== false);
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

  // ---- For collections

  /** Takes other items. With `isPart` another list knows them by their keys too, so that this one may wait with it. */
  protected reset(items: T[], isPart = false): void {
    this.items = items;
    this.length = items.length;
    this.byKey = null;
    this.byKey = isPart ? null : this.indexKeys();
    this.places = Object.create(null);
    this.indexed = 0;
    this.drift = 0;
    this.generation++;
  }

  /** Puts the same items in another order. */
  protected rearrange(items: T[]): void {
    this.items = items;
    this.indexed = 0;
    this.drift = nearby;
    this.generation++;
  }

  /** Takes items out and answers their runs, the last first. */
  protected take(items: readonly T[]): RunDetails<T>[] {
    const present = items.filter((item) => this.contains(item));
    const places = present.map((item) => this.indexOf(item)).sort((a, b) => a - b);
    const runs: RunDetails<T>[] = [];
    for (let end = places.length; end > 0; ) {
      let start = end - 1;
      while (start > 0 && places[start - 1] === (places[start] as number) - 1) {
        start--;
      }
      const at = places[start] as number;
      runs.push({ items: this.items.slice(at, at + end - start), at });
      end = start;
    }
    for (const item of present) {
      const key = this.getKey(item);
      delete this.map[key];
      delete this.places[key];
    }
    cutRuns(this.items, runs);
    this.shift(places[0] ?? this.length, present.length);
    return runs;
  }

  /** Puts items in at the place, or where an order has them, and answers their runs, the first first. */
  protected put(items: readonly T[], at: number, order?: Order | null): RunDetails<T>[] {
    const runs = !items.length
      ? []
      : order
        ? order.findRuns(items, this.items)
        : [{ items: items.slice(), at }];
    this.items = insertRuns(this.items, runs);
    for (const run of runs) {
      run.items.forEach((item, index) => {
        const key = this.getKey(item);
        this.map[key] = item;
        this.places[key] = run.at + index;
      });
    }
    this.shift(runs[0]?.at ?? this.length, items.length);
    return runs;
  }

  private shift(from: number, by: number): void {
    this.length = this.items.length;
    this.indexed = Math.min(this.indexed, from);
    this.drift += by;
    this.generation++;
  }

  protected rekey(item: T, oldKey: Key, key: Key): void {
    const index = this.indexOfKey(oldKey);
    if (index >= 0) {
      delete this.map[oldKey];
      delete this.places[oldKey];
      this.map[key] = item;
      this.places[key] = index;
    }
  }
}

/** With more runs than this it is quicker to go through all items once than to move them for each run. */
const fewRuns = 50;

/** Takes out runs, given from the last to the first. */
function cutRuns<T>(list: T[], runs: readonly RunDetails<T>[]): void {
  if (runs.length <= fewRuns) {
    for (const { items, at } of runs) {
      list.splice(at, items.length);
    }
    return;
  }
  let to = runs.at(-1)?.at ?? 0;
  for (let i = runs.length - 1; i >= 0; i--) {
    const { items, at } = runs[i] as RunDetails<T>;
    const end = runs[i - 1]?.at ?? list.length;
    for (let from = at + items.length; from < end; from++) {
      list[to++] = list[from] as T;
    }
  }
  list.length = to;
}

/** Puts in runs, given from the first to the last. */
function insertRuns<T>(list: T[], runs: readonly RunDetails<T>[]): T[] {
  if (runs.length <= fewRuns) {
    for (const { items, at } of runs) {
      // In parts, as a call takes only so many arguments.
      for (let i = 0; i < items.length; i += 10_000) {
        list.splice(at + i, 0, ...items.slice(i, i + 10_000));
      }
    }
    return list;
  }
  const merged: T[] = [];
  let next = 0;
  const copy = (end: number) => {
    while (merged.length < end) {
      merged.push(list[next++] as T);
    }
  };
  let count = list.length;
  for (const { items, at } of runs) {
    copy(at);
    for (const item of items) {
      merged.push(item);
    }
    count += items.length;
  }
  copy(count);
  return merged;
}
