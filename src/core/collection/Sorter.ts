import { Base } from '../class/Base';
import { define } from '../class/define';
import { isDate } from '../lang';
import type { Compare, Direction } from './types';

export interface SorterOptions {
  id: string;
  property: string;
  direction: Direction;
  /** The member of an item that holds the property. */
  root: string | null;
  sorterFn: Compare | null;
  /** Makes the value that is compared from the property's. */
  transform: ((value: any) => any) | null;
}

export interface Sorter extends SorterOptions {
  getProperty(): string | null;
  getDirection(): Direction;
  getRoot(): string | null;
  setRoot(root: string | null): this;
  setId(id: string): this;
  setTransform(transform: ((value: any) => any) | null): this;
  setSorterFn(fn: Compare | null): this;
}

/** Compares values so that every kind has its place: nothing first, then by size. */
export function compareValues(a: any, b: any): number {
  if (a === b) {
    return 0;
  }
  if (a == null || b == null) {
    return a == null ? (b == null ? 0 : -1) : 1;
  }
  if (isDate(a) && isDate(b)) {
    return a.getTime() - b.getTime();
  }
  return a < b ? -1 : a > b ? 1 : 0;
}

/** An order of items, by a property or by a function. */
export class Sorter extends Base {
  static {
    define(this, 'Dova.util.Sorter', {
      isSorter: true,
      $configPrefixed: false,
      config: {
        id: null,
        property: null,
        direction: 'ASC',
        root: null,
        sorterFn: null,
        transform: null,
      },
    });
  }

  declare readonly isSorter: true;

  applyDirection(direction: string): Direction {
    return direction.toUpperCase() === 'DESC' ? 'DESC' : 'ASC';
  }

  getId(): string {
    return this.id ?? this.property ?? '';
  }

  setDirection(direction: Direction): this {
    this.direction = this.applyDirection(direction);
    return this;
  }

  toggle(): this {
    return this.setDirection(this.direction === 'ASC' ? 'DESC' : 'ASC');
  }

  /** Negative, 0 or positive as `a` comes before, with or after `b`. */
  sort(a: any, b: any): number {
    return this.getCompare()(a, b);
  }

  /** A function for sorting many items by this sorter as it is now. */
  getCompare(): Compare {
    const { property, root, sorterFn, transform } = this;
    const sign = this.direction === 'DESC' ? -1 : 1;
    if (sorterFn) {
      return sign === 1 ? (a, b) => sorterFn.call(this, a, b) : (a, b) => -sorterFn.call(this, a, b);
    }
    if (transform) {
      const read = root
        ? (item: any) => transform(item[root][property])
        : (item: any) => transform(item[property]);
      return (a, b) => sign * compareValues(read(a), read(b));
    }
    return root
      ? (a, b) => sign * compareValues(a[root][property], b[root][property])
      : (a, b) => sign * compareValues(a[property], b[property]);
  }

  /** What is kept in saved state and sent to servers. */
  getState(): { id?: string; root?: string; property?: string; direction: Direction } {
    const { root, property, direction } = this;
    return { id: this.getId(), ...(root ? { root } : {}), ...(property ? { property } : {}), direction };
  }

  serialize(): { property: string; direction: Direction } {
    return { property: this.property, direction: this.direction };
  }
}
