import { define } from '../class/define';
import { Evented } from '../Evented';
import { isArray } from '../lang';
import type { Key } from './types';

/** Items by their key, in no order that counts. */
export class Bag<T = any> extends Evented {
  static {
    define(this, 'Dova.util.Bag', {
      isBag: true,
      updating: 0,
      generation: 0,
      config: { rootProperty: null },
    });
  }

  declare readonly isBag: true;
  declare items: T[];
  declare length: number;
  declare updating: number;
  declare generation: number;
  /** Key to position. */
  declare private positions: Record<Key, number>;

  override construct(config?: object): void {
    this.clear();
    super.construct(config);
  }

  getKey(item: any): Key {
    return typeof item?.getId === 'function' ? item.getId() : item.id;
  }

  /** Adds an item or several; one with a key that is held takes the old one's place. */
  add(given: T | T[]): void {
    for (const item of isArray(given) ? given : [given]) {
      const key = this.getKey(item);
      const held = this.positions[key];
      this.positions[key] = held ?? this.items.length;
      this.items[held ?? this.items.length] = item;
    }
    this.length = this.items.length;
    this.generation++;
  }

  addRange(items: T[]): void {
    this.add(items);
  }

  replace(item: T): T | undefined {
    const old = this.get(this.getKey(item));
    if (old !== undefined) {
      this.add(item);
    }
    return old;
  }

  remove(given: T | T[]): void {
    for (const item of isArray(given) ? given.slice() : [given]) {
      this.removeByKey(this.getKey(item));
    }
  }

  removeByKey(key: Key): void {
    const position = this.positions[key];
    if (position !== undefined) {
      // The last item fills the gap.
      const last = this.items.pop() as T;
      delete this.positions[key];
      if (position < this.items.length) {
        this.items[position] = last;
        this.positions[this.getKey(last)] = position;
      }
      this.length = this.items.length;
      this.generation++;
    }
  }

  removeAll(): void {
    this.clear();
  }

  clear(): void {
    this.items = [];
    this.positions = Object.create(null);
    this.length = 0;
    this.generation++;
  }

  get(key: Key): T | undefined {
    const position = this.positions[key];
    return position === undefined ? undefined : this.items[position];
  }

  getByKey(key: Key): T | undefined {
    return this.get(key);
  }

  getAt(index: number): T | undefined {
    return this.items[index];
  }

  getCount(): number {
    return this.length;
  }

  getRange(begin?: number, end?: number): T[] {
    return this.items.slice(begin, end);
  }

  first(): T | undefined {
    return this.items[0];
  }

  last(): T | undefined {
    return this.items[this.length - 1];
  }

  contains(item: T): boolean {
    return item != null && this.get(this.getKey(item)) === item;
  }

  containsKey(key: Key): boolean {
    return this.positions[key] !== undefined;
  }

  each(fn: (item: T, index: number) => unknown, scope?: any): void {
    this.items.slice().every((item, index) => fn.call(scope ?? item, item, index) !== false);
  }

  updateKey(item: T, oldKey: Key): void {
    const position = this.positions[oldKey];
    if (position !== undefined && this.items[position] === item) {
      delete this.positions[oldKey];
      this.positions[this.getKey(item)] = position;
    }
  }

  beginUpdate(): void {
    this.updating++;
  }

  endUpdate(): void {
    this.updating = Math.max(0, this.updating - 1);
  }
}
