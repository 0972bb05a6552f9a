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
    list.splice(index, 0, ...toArray(items));
    return list;
  },

  splice: <T>(list: T[], index: number, count: number, ...items: T[]): T[] =>
    list.splice(index, count, ...items),

  /** Appends items; lists among them give their items. */
  push<T>(list: T[], ...items: (T | List<T>)[]): T[] {
    for (const item of items) {
      if (isArray(item)) {
        for (const each of item) {
          list.push(each);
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
  forEach: <T>(list: List<T>, fn: Test<T>, scope?: any): void =>
    Array.prototype.forEach.call(list, fn as any, scope),
  some: <T>(list: List<T>, fn: Test<T>, scope?: any): boolean =>
    Array.prototype.some.call(list, fn as any, scope),
  every: <T>(list: List<T>, fn: Test<T>, scope?: any): boolean =>
    Array.prototype.every.call(list, fn as any, scope),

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
  pluck: (list: List, name: string): any[] => toArray(list).map((item) => item[name]),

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

  /** An object from each item (or its `key` member) to its position, counted from 1. */
  toMap(list: List, key?: string): Record<string, number> {
    const map: Record<string, number> = Object.create(null);
    toArray(list).forEach((item, index) => {
      map[key === undefined ? item : item[key]] = index + 1;
    });
    return map;
  },

  min: (list: number[]): number => Math.min(...list),
  max: (list: number[]): number => Math.max(...list),
  sum: (list: number[]): number => list.reduce((total, value) => total + value, 0),
});
