import { aggregates } from '../../core/collection/aggregates';
import type { Collection } from '../../core/collection/Collection';
import { isEmpty, isNumber, isString } from '../../core/lang';
import { StringUtil } from '../../core/StringUtil';
import type { Model } from '../model/Model';
import type { Store } from './Store';

export interface RangeOptions {
  /** Called with the records, the range and these options as soon as the records are there. */
  callback?: (records: any[], start: number, end: number, options: RangeOptions) => void;
  scope?: any;
  [option: string]: any;
}

type Aggregate = (records: any[], ...args: any[]) => any;

/** What a store tells of its records. Indexes count the records that pass the filters. */
export const storeQueries = {
  getData(this: Store): Collection {
    return this.data;
  },

  getCount(this: Store): number {
    return this.data.length;
  },

  getAt(this: Store, index: number): any {
    return this.data.getAt(index);
  },

  first(this: Store): any {
    return this.data.first();
  },

  last(this: Store): any {
    return this.data.last();
  },

  isLast(this: Store, record: Model): boolean {
    return !!record && record === this.last();
  },

  indexOf(this: Store, record: any): number {
    return record ? this.data.indexOf(record) : -1;
  },

  indexOfId(this: Store, id: any): number {
    return this.data.indexOfKey(id);
  },

  contains(this: Store, record: any): boolean {
    return this.indexOf(record) >= 0;
  },

  /** The record with the id, also when the filters hide it. */
  getById(this: Store, id: any): any {
    return this.getAll().get(id) ?? null;
  },

  /** Also takes the id as the text that stands in a row's "data-recordId". */
  getByInternalId(this: Store, internalId: number | string): any {
    return this.getInternalIds().get(Number(internalId)) ?? null;
  },

  /** Records from `start` to `end`, both included; all without arguments. */
  getRange(this: Store, start = 0, end = this.getCount() - 1, options?: RangeOptions): any[] {
    const records = this.data.getRange(start, end + 1);
    options?.callback?.call(options.scope ?? this, records, start, end, options);
    return records;
  },

  /** Whether the rows are there already. */
  rangeCached(this: Store, _start: number, end: number): boolean {
    return end < this.getCount();
  },

  /** Calls the function with each record and its index until it answers false; with hidden ones when asked. */
  each(
    this: Store,
    fn: (record: any, index: number) => unknown,
    scope?: any,
    include?: boolean | { filtered?: boolean; collapsed?: boolean },
  ): void {
    const filtered = typeof include === 'object' ? include?.filtered : include;
    const records = (filtered ? this.getAll() : this.data).items.slice();
    records.every((record, index) => fn.call(scope ?? record, record, index) !== false);
  },

  findExact(this: Store, field: string, value: unknown): number {
    return this.data.items.findIndex((record) => record.isEqual(record.get(field), value));
  },

  /** The first record whose field begins with the text, in whatever case. Numbers are found whole. */
  findRecord(this: Store, field: string, text: string | number): any {
    if (isEmpty(text)) {
      return null;
    }
    const pattern = StringUtil.createRegex(text, true, isNumber(text), true);
    return this.data.items.find((record) => pattern.test(String(record.get(field) ?? ''))) ?? null;
  },

  queryRecords(this: Store, field: string, value: unknown): any[] {
    return this.data.items.filter((record) => record.isEqual(record.get(field), value));
  },

  /** The different values of a field, in the order of the records. */
  collect(this: Store, field: string, allowNull?: any, bypassFilter?: boolean): any[] {
    return distinctValues((bypassFilter ? this.getAll() : this.data).items, field, !!allowNull);
  },

  // ---- Sums and the like

  count(this: Store): number {
    return this.getCount();
  },

  sum(this: Store, field: string): number {
    return aggregates.sum(this.data.items, field, 'data');
  },

  min(this: Store, field: string): any {
    return aggregates.min(this.data.items, field, 'data');
  },

  max(this: Store, field: string): any {
    return aggregates.max(this.data.items, field, 'data');
  },

  average(this: Store, field: string): number {
    return aggregates.average(this.data.items, field, 'data');
  },

  /**
   * Calls the function with the records and, where the first argument names a field, with its values, as groups do;
   * other arguments are passed on. `grouped` answers one result for each group, by its key.
   */
  aggregate(this: Store, fn: Aggregate, scope?: any, grouped?: boolean, args: readonly any[] = []): any {
    const call = (records: Model[]) => {
      const [field, ...more] = args;
      const given = isString(field) ? [aggregates.values(records, field, 'data'), ...more] : args;
      return fn.call(scope ?? this, records.slice(), ...given);
    };
    const groups = grouped && this.getGroups();
    return groups
      ? Object.fromEntries(groups.items.map((group) => [group.getGroupKey(), call(group.items)]))
      : call(this.data.items);
  },
};

export type StoreQueries = typeof storeQueries;

/** Values that differ in their text form. */
export function distinctValues(records: readonly Model[], field: string, allowNull: boolean): any[] {
  const found = new Map<string, unknown>();
  for (const record of records) {
    const value = record.get(field);
    if ((allowNull || !isEmpty(value)) && !found.has(String(value))) {
      found.set(String(value), value);
    }
  }
  return [...found.values()];
}
