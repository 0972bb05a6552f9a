import { define } from '../../core/class/define';
import { LruCache, type LruEntry } from '../../core/collection/LruCache';
import { emptyFn, isEmpty, raise } from '../../core/lang';
import { StringUtil } from '../../core/StringUtil';
import type { Model } from '../model/Model';
import type { BufferedStore } from './BufferedStore';

type Flags = [boolean?, boolean?, boolean?];

export interface PageMap {
  getPageSize(): number;
  setPageSize(size: number): this;
  getStore(): BufferedStore;
  getRootProperty(): string;
}

/** Pages of records by their number, counted from 1; those that nobody has used for longest go first. */
export class PageMap extends LruCache<Model[]> {
  static {
    define(this, 'Dova.data.PageMap', {
      config: { store: null, pageSize: 0, rootProperty: '' },
      // The server decides what is in the pages.
      insert: emptyFn,
      remove: emptyFn,
      removeAt: emptyFn,
    });
  }

  /** Grows with every clear, so that answers to requests made before it can be told. */
  declare pageMapGeneration?: number;
  /** The row of each record, by its `internalId`. */
  declare indexMap: Map<unknown, number>;
  /** How many rows pages lack although others follow. Some servers leave out what they have counted. */
  declare gaps: Map<number, number>;
  /** A total that the server has only estimated, and the number of rows that it really counts up to. */
  declare estimate?: { total: number; end: number } | null;

  override construct(config?: object): void {
    this.indexMap = new Map();
    this.gaps = new Map();
    super.construct(config);
  }

  getPageFromRecordIndex(index: number): number {
    let page = Math.floor(index / this.getPageSize()) + 1;
    while (this.gaps.size && this.getStart(page + 1) <= index) {
      page++;
    }
    return page;
  }

  /** The index of a page's first row. */
  getStart(page: number): number {
    let start = (page - 1) * this.getPageSize();
    for (const [each, missing] of this.gaps) {
      start -= each < page ? missing : 0;
    }
    return start;
  }

  // ---- How many rows there are

  /** Where the server's rows end, as it counts them. */
  getEnd(total: number): number {
    return this.estimate?.total === total ? this.estimate.end : total;
  }

  /** How many rows there are, of those that the server counts. */
  countRows(total: number): number {
    return [...this.gaps.values()].reduce((count, missing) => count - missing, this.getEnd(total));
  }

  /** A page has come with fewer rows than it should have. Without any, nothing comes behind the one before it. */
  noteShortPage(page: number, count: number, total: number): void {
    const size = this.getPageSize();
    if (count) {
      this.gaps.set(page, size - count);
    } else {
      const missing = this.gaps.get(page - 1) ?? 0;
      this.gaps.delete(page - 1);
      this.estimate = { total, end: (page - 1) * size - missing };
    }
    for (const later of Object.keys(this.map).map(Number)) {
      if (later > page) {
        this.index(later, this.map[later]?.value ?? []);
      }
    }
  }

  /** Takes over what another map knows of the number of rows. */
  takeCounts({ gaps, estimate }: Pick<PageMap, 'gaps' | 'estimate'>): void {
    Object.assign(this, { gaps, estimate });
  }

  private index(page: number, records: readonly Model[]): void {
    const start = this.getStart(page);
    records.forEach((record, index) => {
      this.indexMap.set(record.internalId, start + index);
    });
  }

  addAll(records: Model[]): void {
    this.addPage(1, records);
  }

  /** Adds records from a page on, as many pages as they fill. */
  addPage(first: number, records: Model[]): void {
    const size = this.getPageSize();
    for (let start = 0, page = first; start < records.length; start += size, page++) {
      const run = records.slice(start, start + size);
      this.unindex(this.map[page]?.value ?? []);
      this.index(page, run);
      this.add(page, run);
      this.fireEvent('pageadd', this, page, run);
    }
  }

  private unindex(records: readonly Model[]): void {
    for (const record of records) {
      this.indexMap.delete(record.internalId);
    }
  }

  /** A page's records. Looking at them keeps the page from being the next to go. */
  getPage(page: number): Model[] | undefined {
    return this.get(page);
  }

  peekPage(page: number): LruEntry<Model[]> | undefined {
    return this.map[page];
  }

  hasPage(page: number): boolean {
    return !!this.get(page);
  }

  /** Whether the rows from `start` to `end`, both included, are here. */
  hasRange(start: number, end: number): boolean {
    const last = this.getPageFromRecordIndex(end);
    for (let page = this.getPageFromRecordIndex(start); page <= last; page++) {
      if (!this.hasPage(page)) {
        return false;
      }
    }
    return this.getStart(last) + (this.map[last]?.value.length ?? 0) > end;
  }

  /** The rows from `start` up to, not including, `end`. */
  getRange(start: number, end: number): Model[] {
    if (!this.hasRange(start, end - 1)) {
      raise('PageMap asked for range which it does not have');
    }
    const first = this.getPageFromRecordIndex(start);
    const records: Model[] = [];
    for (let page = first; page <= this.getPageFromRecordIndex(end - 1); page++) {
      const offset = this.getStart(page);
      records.push(...(this.getPage(page) as Model[]).slice(Math.max(start - offset, 0), end - offset));
    }
    return records;
  }

  getAt(index: number): Model | undefined {
    return this.getRange(index, index + 1)[0];
  }

  override getCount(): number {
    let count = 0;
    for (let entry = this.first; entry; entry = entry.next) {
      count += entry.value.length;
    }
    return count;
  }

  indexOf(record: Model | null | undefined): number {
    return (record && this.indexMap.get(record.internalId)) ?? -1;
  }

  contains(record: Model): boolean {
    return this.indexOf(record) >= 0;
  }

  getByInternalId(internalId: number | string): Model | undefined {
    const index = this.indexMap.get(Number(internalId));
    return index === undefined ? undefined : this.getAt(index);
  }

  /** Visits the records that are here, in their order, until the function answers false. */
  forEach(fn: (record: Model, index: number) => unknown, scope: unknown = this): void {
    this.walk((record, index) => fn.call(scope, record, index));
  }

  walk(visit: (record: Model, index: number) => unknown): void {
    const pages = Object.keys(this.map).map(Number);
    pages.sort((a, b) => a - b);
    pages.every((page) => {
      const start = this.getStart(page);
      return this.map[page]?.value.every((record, index) => visit(record, start + index) !== false);
    });
  }

  findBy(fn: (record: Model, index: number) => unknown, scope?: unknown): Model | null {
    let found: Model | null = null;
    this.walk((record, index) => {
      found = fn.call(scope ?? this, record, index) ? record : null;
      return !found;
    });
    return found;
  }

  findIndexBy(fn: (record: Model) => unknown, scope?: unknown): number {
    return this.indexOf(this.findBy((record) => fn.call(scope ?? this, record)));
  }

  /** The first record whose field matches the pattern that `createRegex` makes of the value and the flags. */
  find(field: string, value: any, _start?: number, ...flags: Flags): Model | null {
    if (isEmpty(value)) {
      return null;
    }
    const pattern = StringUtil.createRegex(value, ...flags);
    const root = this.getRootProperty();
    return this.findBy((record: any) => {
      // A pattern with the g flag would go on where it last stopped.
      pattern.lastIndex = 0;
      return pattern.test((root ? record[root] : record)[field]);
    });
  }

  findIndex(field: string, value: any, start?: number, ...flags: Flags): number {
    return this.indexOf(this.find(field, value, start, ...flags));
  }

  /** Removes a page, unless a listener wants to keep it. */
  override removeAtKey(page: number): Model[] | undefined {
    const records = this.map[page]?.value;
    if (!records || this.fireEvent('beforepageremove', this, page, records) === false) {
      return undefined;
    }
    this.unindex(records);
    const removed = super.removeAtKey(page);
    this.fireEvent('pageremove', this, page, records);
    records.length = 0;
    return removed;
  }

  override clear(silent?: boolean): void {
    this.pageMapGeneration = (this.pageMapGeneration ?? 0) + 1;
    this.indexMap.clear();
    this.gaps = new Map();
    this.estimate = null;
    super.clear(silent);
  }
}
