import { Base } from '../class/Base';
import { define } from '../class/define';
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

/** Nothing comes first, then what isn't a number though it should be, then numbers and dates, then texts. */
function kindOf(value: any): number {
  if (value == null) {
    return 0;
  }
  return typeof value === 'string' ? 3 : Number.isNaN(value.valueOf()) ? 1 : 2;
}

/** Compares any two values so that each has its one place. */
export function compareValues(a: any, b: any): number {
  if (a === b) {
    return 0;
  }
  return kindOf(a) - kindOf(b) || (a < b ? -1 : a > b ? 1 : 0);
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

  applyDirection(direction: string | null): Direction {
    return direction?.toUpperCase() === 'DESC' ? 'DESC' : 'ASC';
  }

  getId(): string {
    return this.id ?? this.property ?? '';
  }

  setDirection(direction: Direction | null): this {
    this.direction = this.applyDirection(direction);
    return this;
  }

  toggle(): this {
    return this.setDirection(this.direction === 'ASC' ? 'DESC' : 'ASC');
  }

  /** Negative, 0 or positive as `a` comes before, with or after `b`. */
  sort(a: any, b: any): number {
    const { sorterFn } = this;
    const result = sorterFn ? sorterFn.call(this, a, b) : compareValues(this.read(a), this.read(b));
    return this.direction === 'DESC' ? -result : result;
  }

  /** Numbers in the order of the items' values; none when a function compares the items. */
  rank(items: readonly any[]): Float64Array | null {
    if (this.sorterFn) {
      return null;
    }
    const sign = this.direction === 'DESC' ? -1 : 1;
    const values = items.map((item) => this.read(item) ?? null);
    if (values.every((value) => typeof value === 'number' && !Number.isNaN(value))) {
      return Float64Array.from(values, (value) => sign * value);
    }
    const places = placesOf(values);
    return Float64Array.from(values, (value) => sign * (places.get(value) as number));
  }

  private read(item: any): any {
    const { root, property, transform } = this;
    const value = (root ? item[root] : item)[property];
    return transform ? transform(value) : value;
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

/** The place of each different value among them all; equal ones share theirs. */
function placesOf(values: any[]): Map<unknown, number> {
  const different = [...new Set(values)];
  // The language's own order of texts is the same, and much faster.
  different.sort(different.every((value) => typeof value === 'string') ? undefined : compareValues);
  const places = new Map<unknown, number>();
  let place = 0;
  different.forEach((value, index) => {
    if (index && compareValues(different[index - 1], value)) {
      place++;
    }
    places.set(value, place);
  });
  return places;
}

/** Compares by several sorters: the first that tells the two apart decides. */
export function compareBy(sorters: readonly Sorter[], a: unknown, b: unknown): number {
  for (const sorter of sorters) {
    const result = sorter.sort(a, b);
    if (result) {
      return result;
    }
  }
  return 0;
}

/** The items in the order of the sorters. Each item is read once, and numbers are compared from there on. */
export function sortBy<T>(items: readonly T[], sorters: readonly Sorter[]): T[] {
  const compares = sorters.map((sorter): Compare<number> => {
    const ranks = sorter.rank(items);
    return ranks
      ? (a, b) => (ranks[a] as number) - (ranks[b] as number)
      : (a, b) => sorter.sort(items[a], items[b]);
  });
  const compare = compares.reduce((first, next) => (a, b) => first(a, b) || next(a, b));
  return items
    .map((_, index) => index)
    .sort(compare)
    .map((index) => items[index] as T);
}
