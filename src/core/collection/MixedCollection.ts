import { define } from '../class/define';
import { apply, id, isArray, isFunction, isPlainObject } from '../lang';
import { Observable } from '../Observable';
import type { Compare, Key } from './types';

/** An ordered list with keys, without sorters or filters of its own. */
export class MixedCollection<T = any> extends Observable {
  static {
    define(this, 'Dova.util.MixedCollection', { isMixedCollection: true, generation: 0 });
  }

  declare readonly isMixedCollection: true;
  declare items: T[];
  declare keys: Key[];
  declare map: Record<Key, T>;
  declare length: number;
  declare generation: number;

  /** Takes (allowFunctions, keyFn) or an object with `keyFn`. */
  override construct(first?: unknown, keyFn?: (item: T) => Key): void {
    this.items = [];
    this.keys = [];
    this.map = Object.create(null);
    this.length = 0;
    const { keyFn: given = keyFn, ...config } = (isPlainObject(first) ? first : {}) as {
      keyFn?: typeof keyFn;
    };
    if (given) {
      this.getKey = given;
    }
    apply(this, config);
    this.initListeners();
  }

  getKey(item: any): Key {
    return item.id;
  }

  /** Adds an item under its own key, or under the one given in front. */
  add(keyOrItem: any, item?: T): T {
    return this.insert(this.length, keyOrItem, item);
  }

  addAll(items: readonly T[] | Record<string, T>): void {
    if (isArray(items)) {
      for (const item of items) {
        this.add(item);
      }
    } else {
      for (const [key, item] of Object.entries(items)) {
        this.add(key, item);
      }
    }
  }

  insert(index: number, keyOrItem: any, given?: T): T {
    const item = (given === undefined ? keyOrItem : given) as T;
    const key = given === undefined ? (this.getKey(item) ?? id()) : (keyOrItem as Key);
    const held = this.indexOfKey(key);
    if (held >= 0) {
      return this.replace(key, item);
    }
    const at = Math.min(Math.max(index, 0), this.length);
    this.items.splice(at, 0, item);
    this.keys.splice(at, 0, key);
    this.map[key] = item;
    this.length++;
    this.generation++;
    if (this.hasListeners.add) {
      this.fireEvent('add', at, item, key);
    }
    return item;
  }

  replace(key: Key, item: T): T {
    const index = this.indexOfKey(key);
    if (index < 0) {
      return this.add(key, item);
    }
    const old = this.items[index];
    this.items[index] = item;
    this.map[key] = item;
    this.generation++;
    if (this.hasListeners.replace) {
      this.fireEvent('replace', key, old, item);
    }
    return item;
  }

  remove(item: T): T | false {
    const index = this.indexOf(item);
    return index < 0 ? false : this.removeAt(index);
  }

  removeAt(index: number): T | false {
    if (index < 0 || index >= this.length) {
      return false;
    }
    const [item] = this.items.splice(index, 1) as [T];
    const [key] = this.keys.splice(index, 1) as [Key];
    delete this.map[key];
    this.length--;
    this.generation++;
    if (this.hasListeners.remove) {
      this.fireEvent('remove', item, key);
    }
    return item;
  }

  removeAtKey(key: Key): T | false {
    return this.removeAt(this.indexOfKey(key));
  }

  removeAll(items?: readonly T[]): this {
    for (const item of (items ?? this.items).slice()) {
      this.remove(item);
    }
    return this;
  }

  clear(): void {
    if (this.length) {
      this.items = [];
      this.keys = [];
      this.map = Object.create(null);
      this.length = 0;
      this.generation++;
      if (this.hasListeners.clear) {
        this.fireEvent('clear');
      }
    }
  }

  /** The item with the key, else the one at that index. */
  get(key: Key): T | undefined {
    return this.map[key] ?? (typeof key === 'number' ? this.items[key] : undefined);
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

  indexOf(item: T): number {
    return this.items.indexOf(item);
  }

  indexOfKey(key: Key): number {
    return key in this.map ? this.keys.findIndex((each) => String(each) === String(key)) : -1;
  }

  contains(item: T): boolean {
    return this.items.includes(item);
  }

  containsKey(key: Key): boolean {
    return key in this.map;
  }

  first(): T | undefined {
    return this.items[0];
  }

  last(): T | undefined {
    return this.items[this.length - 1];
  }

  /** Items from the start index to the end index, both included. */
  getRange(start = 0, end = this.length - 1): T[] {
    return this.items.slice(start, end + 1);
  }

  each(fn: (item: T, index: number, length: number) => unknown, scope?: any): void {
    const { length } = this;
    this.items.slice().every((item, index) => fn.call(scope ?? item, item, index, length) !== false);
  }

  findBy(fn: (item: T, key: Key) => unknown, scope?: any, start = 0): T | null {
    return (
      this.items.find(
        (item, index) => index >= start && fn.call(scope ?? this, item, this.keys[index] as Key),
      ) ?? null
    );
  }

  /** A new collection of the items that pass. */
  filterBy(fn: (item: T, key: Key) => unknown, scope?: any): MixedCollection<T> {
    const passing = new (this.self as typeof MixedCollection<T>)();
    passing.getKey = this.getKey;
    this.items.forEach((item, index) => {
      const key = this.keys[index] as Key;
      if (fn.call(scope ?? this, item, key)) {
        passing.add(key, item);
      }
    });
    return passing;
  }

  sort(compare?: Compare<T>): this {
    if (isFunction(compare)) {
      const keys = new Map(this.items.map((item, index) => [item, this.keys[index] as Key]));
      this.items.sort(compare);
      this.keys = this.items.map((item) => keys.get(item) as Key);
      this.generation++;
    }
    return this;
  }
}

/** The items of a container, by their item id. */
export class ItemCollection<T = any> extends MixedCollection<T> {
  static {
    define(this, 'Dova.util.ItemCollection', { alternateClassName: 'Dova.ItemCollection' });
  }

  override getKey(item: any): Key {
    return item.getItemId();
  }

  has(item: T): boolean {
    return this.getKey(item) in this.map;
  }
}
