import { isArray, isEmpty, isIterable, toArray } from './lang';
import { utility } from './registry';

type List<T = any> = ArrayLike<T>;
type Test<T> = (item: T, index: number, list: T[]) => unknown;

/** Lists. Functions that change one do so in place and answer it. */
export const ArrayUtil = utility('Dova.Array', {
  /** The array itself (or a copy), an array of what a list holds, or one of the single value given. */
  from<T = any>(value: any, newReference?: boolean): T[] {
    if (value == null) {
      return [];
    }
    if (isArray(value)) {
      return newReference ? value.slice() : value;
    }
    return isIterable(value) ? toArray(value) : [value];
  },

  toArray,
  indexOf: <T>(list: List<T>, item: T, from?: number): number =>
    Array.prototype.indexOf.call(list, item, from),
  contains: <T>(list: List<T>, item: T): boolean => Array.prototype.indexOf.call(list, item) >= 0,

  remove<T>(list: T[], item: T): T[] {
    const index = list ? list.indexOf(item) : -1;
    if (index >= 0) {
      list.splice(index, 1);
    }
    return list;
  },

  include<T>(list: T[], item: T): T[] {
    if (!list.includes(item)) {
      list.push(item);
    }
    return list;
  },

  erase<T>(list: T[], index: number, count: number): T[] {
    list.splice(index, count);
    return list;
  },

  insert<T>(list: T[], index: number, items: List<T>): T[] {
    const added = toArray(items);
    // Not as arguments of one call, of which there is a limit.
    const rest = list.splice(index);
    return ArrayUtil.push(list, added, rest);
  },

  /** Removes and inserts as the list's own `splice` does, and answers what was removed. */
  splice: <T>(list: T[], ...change: [index: number, count?: number, ...items: T[]]): T[] =>
    list.splice(...(change as [number, number, ...T[]])),

  /** Appends items; lists among them give their items. */
  push<T>(list: T[], ...items: (T | List<T>)[]): T[] {
    for (const item of items) {
      if (isArray(item)) {
        // Counted beforehand: a list may be appended to itself.
        const count = item.length;
        for (let i = 0; i < count; i++) {
          list.push(item[i]);
        }
      } else {
        list.push(item as T);
      }
    }
    return list;
  },

  slice: <T>(list: List<T>, start?: number, end?: number): T[] => toArray(list, start, end),
  map: <T, R>(list: List<T>, fn: (item: T, index: number, list: T[]) => R, scope?: any): R[] =>
    Array.prototype.map.call(list, fn as any, scope) as R[],
  filter: <T>(list: List<T>, fn: Test<T>, scope?: any): T[] =>
    Array.prototype.filter.call(list, fn as any, scope),

  /** The first item for which the function answers true, or null. */
  findBy<T>(list: List<T>, fn: (item: T, index: number) => unknown, scope?: any): T | null {
    for (let i = 0; i < list.length; i++) {
      if (fn.call(scope ?? list, list[i] as T, i)) {
        return list[i] as T;
      }
    }
    return null;
  },

  sort: <T>(list: T[], comparator?: (a: T, b: T) => number): T[] => list.sort(comparator),
  numericSortFn: (a: number, b: number): number => a - b,
  clone: <T>(list: List<T>): T[] => toArray(list),
  clean: <T>(list: List<T>): T[] => toArray(list).filter((item) => !isEmpty(item)),
  unique: <T>(list: List<T>): T[] => [...new Set(toArray(list))],

  difference<T>(list: List<T>, others: List<T>): T[] {
    const excluded = new Set(toArray(others));
    return toArray(list).filter((item) => !excluded.has(item));
  },

  equals(a: List, b: List): boolean {
    if (a === b) {
      return true;
    }
    if (!a || !b || a.length !== b.length) {
      return false;
    }
    for (let i = 0; i < a.length; i++) {
      if (a[i] !== b[i]) {
        return false;
      }
    }
    return true;
  },

  /** An object from each item's `key` member (or from the item itself) to the item. */
  toValueMap<T>(list: List<T>, key?: string): Record<string, T> {
    const map: Record<string, T> = Object.create(null);
    for (const item of toArray(list)) {
      map[key === undefined ? (item as any) : (item as any)[key]] = item;
    }
    return map;
  },
});
