import { Base } from '../class/Base';
import { define } from '../class/define';
import { StringUtil } from '../StringUtil';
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
  if (typeof a === 'string' && typeof b === 'string') {
    return StringUtil.compare(a, b);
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
  declare readonly isGrouper?: true;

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

  /**
   * Puts places of items in the sorter's order. Those of equal items keep theirs. `itemAt` may answer the same object,
   * filled anew, at each call, unless a function compares the items.
   */
  order(places: readonly number[], itemAt: (place: number) => any): number[] {
    const { sorterFn } = this;
    const sign = this.direction === 'DESC' ? -1 : 1;
    if (sorterFn) {
      return places.toSorted((a, b) => sign * sorterFn.call(this, itemAt(a), itemAt(b)));
    }
    const values = places.map((place) => this.read(itemAt(place)));
    const order = orderNumbers(values, sign) ?? orderOthers(values, sign);
    return order.map((index) => places[index] as number);
  }

  /** The value of an item that is compared. */
  read(item: any): any {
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

/**
 * Indexes of values from the lowest on, or with -1 from the highest on. To compare texts as a language has them takes
 * long. So their codes come first, which leaves little to move.
 */
function orderOthers(values: readonly any[], sign: 1 | -1, indexes = Array.from(values.keys())): number[] {
  const codes: any[] = values.map((value) => (typeof value === 'string' ? value.toLowerCase() : ''));
  return indexes
    .sort((a, b) => (codes[a] < codes[b] ? -sign : codes[a] > codes[b] ? sign : 0))
    .sort((a, b) => sign * compareValues(values[a], values[b]) || a - b);
}

/**
 * The same for numbers, dates and nothing; null where there is anything else. Browsers sort a list of plain numbers
 * much faster than one that they need a function for. So the values are spread over the range of exact numbers, each
 * with its index in the last digits.
 */
function orderNumbers(values: readonly any[], sign: 1 | -1): number[] | null {
  const { length } = values;
  const numbers = new Float64Array(length);
  const nothing = Number.POSITIVE_INFINITY;
  let min = nothing;
  let max = -nothing;
  for (let i = 0; i < length; i++) {
    const value = typeof values[i] === 'number' ? values[i] : values[i]?.valueOf();
    if (value === undefined) {
      numbers[i] = nothing;
    } else if (typeof value === 'number' && Number.isFinite(value)) {
      const number = sign * value;
      numbers[i] = number;
      min = Math.min(number, min);
      max = Math.max(number, max);
    } else {
      return null;
    }
  }
  const last = Math.floor(2 ** 52 / length) - 2;
  const scale = (last - 2) / (max - min || 1);
  if (!(scale > 0)) {
    return null;
  }
  const stepOfNothing = sign > 0 ? 0 : last;
  const keys = numbers.map((number, i) => {
    const step = number === nothing ? stepOfNothing : Math.floor((number - min) * scale) + 1;
    return step * length + i;
  });
  keys.sort();
  const order = new Array<number>(length);
  let isExact = true;
  let stepBefore = -1;
  let numberBefore = nothing;
  for (let i = 0; i < length; i++) {
    const key = keys[i] as number;
    const step = Math.floor(key / length);
    // As a whole number, which takes less room and time than one that may have a fraction.
    const index = (key - step * length) | 0;
    const number = numbers[index] as number;
    // Numbers that differ by less than a step come in any order.
    isExact &&= step !== stepBefore || number === numberBefore;
    stepBefore = step;
    numberBefore = number;
    order[i] = index;
  }
  return isExact ? order : orderOthers(values, sign, order);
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

/** The places from 0 up to a count. */
export function placesUpTo(count: number): number[] {
  const places = new Array<number>(count);
  for (let place = 0; place < count; place++) {
    places[place] = place;
  }
  return places;
}

/** Places in the order of the sorters. See `Sorter.order` for `itemAt`. */
export function orderBy(
  places: readonly number[],
  sorters: readonly Sorter[],
  itemAt: (place: number) => unknown,
): readonly number[] {
  // The last sorter first: what is equal to the next keeps the order it has.
  return sorters.reduceRight((order, sorter) => sorter.order(order, itemAt), places);
}

/** The items in the order of the sorters. */
export function sortBy<T>(items: readonly T[], sorters: readonly Sorter[]): T[] {
  return orderBy(placesUpTo(items.length), sorters, (place) => items[place]).map(
    (place) => items[place] as T,
  );
}
