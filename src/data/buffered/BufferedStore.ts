import { define } from '../../core/class/define';
import type { FilterCollection } from '../../core/collection/FilterCollection';
import type { Grouper } from '../../core/collection/Grouper';
import { emptyFn, isString, raise } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import { Model } from '../model/Model';
import type { DataRequest } from '../operation/DataRequest';
import type { Operation } from '../operation/Operation';
import type { DataProxy } from '../proxy/DataProxy';
import { type LoadOptions, ProxyStore, type ProxyStoreOptions } from '../store/ProxyStore';
import type { RangeOptions } from '../store/storeQueries';
import type { GivenUp } from '../store/unsavedRecords';
import type { BufferedStoreEvents } from '../types';
import { PageMap } from './PageMap';

export interface BufferedStoreOptions extends ProxyStoreOptions {
  /** Pages that the cache keeps beyond what views need; 0 keeps all pages. */
  purgePageCount: number;
  /** Rows kept behind those that are looked at, away from where the user scrolls. */
  trailingBufferZone: number;
  /** Rows fetched ahead of those that are looked at. */
  leadingBufferZone: number;
  /** Rows that a load makes available while no view has said how many it shows. */
  defaultViewSize: number;
  /** Rows that the bound view draws. */
  viewSize: number;
  groupField: string | null;
  listeners: Listeners<BufferedStoreEvents> | null;
}

export interface BufferedStore extends Omit<BufferedStoreOptions, keyof ProxyStoreOptions> {
  getViewSize(): number;
  setViewSize(rows: number): this;
}

/**
 * Something that waits for rows. It is asked at every answer and at every page that comes; once it has what it
 * waits for, it answers what to do then, and is asked no more.
 */
type Wait = (answer?: Operation) => (() => void) | undefined;

interface PageOperation extends Operation {
  generation?: number;
  /** Where a reload gathers its pages. */
  fresh?: Fresh;
  /** Rows of the page that have come already. */
  found?: Model[];
}

/** The pages of a reload, which take the places of those that are shown when all of them are there. */
interface Fresh {
  pages: PageMap;
  total?: number;
}

/** A store for very many rows on a server, of which it holds the pages around those that are looked at. */
export class BufferedStore extends ProxyStore {
  static {
    define(this, 'Dova.data.BufferedStore', {
      alias: 'store.buffered',
      isBufferedStore: true,
      buffered: true,
      grouper: null,
      lastRequestStart: 0,
      lastRequestEnd: 0,
      config: {
        remoteSort: true,
        remoteFilter: true,
        sortOnLoad: false,
        purgePageCount: 5,
        trailingBufferZone: 25,
        leadingBufferZone: 200,
        defaultViewSize: 100,
        viewSize: 0,
        trackRemoved: false,
        groupField: null,
      },
      filterBy: emptyFn,
      loadData: emptyFn,
      applyAutoSort: emptyFn,
    });
  }

  declare readonly buffered: true;
  declare data: PageMap;
  declare grouper: Grouper | null;
  /** Page number to the request that is under way for it. */
  declare pageRequests: Record<number, Pick<DataRequest, 'getOperation'>>;
  declare lastRequestStart: number;
  declare lastRequestEnd: number;
  declare lastPageSize?: number;
  /** Set by views: whether a reload fetches the rows that are looked at, not the first ones. */
  declare preserveScrollOnReload?: boolean;
  declare private waits: Set<Wait>;
  /** The reload that is under way. */
  declare private reloading?: Fresh | null;
  /** Undoes the emptying of the cache for a load that fails. */
  declare private bringPagesBack?: (() => void) | null;

  constructor(options?: Partial<BufferedStoreOptions>) {
    super(options);
  }

  override construct({ data: _data, ...config }: any = {}): void {
    this.waits = new Set();
    this.pageRequests = {};
    this.data = new PageMap({ store: this, rootProperty: 'data' });
    this.listenToPages();
    super.construct(config);
    this.data.setPageSize(this.pageSize as number);
    this.data.setMaxSize(this.purgePageCount);
  }

  override updateProxy(proxy: DataProxy, old?: DataProxy): void {
    super.updateProxy(proxy, old);
    proxy.setEnablePaging?.(true);
  }

  // ---- Pages

  private listenToPages(): void {
    this.data.on({
      clear: this.onPageMapClear,
      beforepageremove: this.createRelayer('beforepageremove'),
      pageremove: (pageMap: PageMap, page: number, records: Model[]) => {
        this.putAside(records.filter((record) => this.filterUpdated(record)));
        this.fireEvent('pageremove', pageMap, page, records);
      },
      pageadd: (...args: any[]) => {
        this.fireEventArgs('pageadd', args);
        this.askWaits();
      },
      scope: this,
    });
  }

  private onPageMapClear(): void {
    // Listeners that wait for pages of the old order would wait for ever.
    this.data.clearListeners();
    this.listenToPages();
    this.waits.clear();
    this.reloading = null;
    this.loading = true;
    this.totalCount = 0;
    this.abortRequests();
    this.fireEvent('clear', this);
    this.loading = false;
  }

  private abortRequests(): void {
    const requests = Object.values(this.pageRequests);
    this.pageRequests = {};
    for (const request of requests) {
      request.getOperation().abort();
    }
  }

  private askWaits(answer?: Operation): void {
    for (const wait of [...this.waits]) {
      const done = this.waits.has(wait) && wait(answer);
      if (done) {
        this.waits.delete(wait);
        done();
      }
    }
  }

  getPageFromRecordIndex(index: number): number {
    return this.data.getPageFromRecordIndex(index);
  }

  pageCached(page: number): boolean {
    return this.data.hasPage(page);
  }

  pagePending(page: number): boolean {
    return !!this.pageRequests[page];
  }

  /** How many pages to keep for a view of so many rows. The cache never shrinks. */
  calculatePageCacheSize(rows: number): number {
    const { purgePageCount, trailingBufferZone, leadingBufferZone, pageSize } = this;
    const pages = Math.ceil((rows + trailingBufferZone + leadingBufferZone) / (pageSize as number));
    return purgePageCount ? Math.max(this.data.getMaxSize(), pages * 2 + purgePageCount) : 0;
  }

  /** Fetches a page. */
  prefetch(options: LoadOptions): this {
    this.requestPage(options);
    return this;
  }

  prefetchPage(page: number, options?: LoadOptions): void {
    const { totalCount } = this;
    if (!(totalCount && this.data.getCount() === totalCount)) {
      this.prefetch(this.pageOptions(page, options));
    }
  }

  private pageOptions(page: number, options?: LoadOptions): LoadOptions {
    const limit = this.pageSize as number;
    return { ...options, page, start: (page - 1) * limit, limit };
  }

  /** Fetches the pages of a range that aren't here. */
  prefetchRange(start: number, end: number): void {
    if (!this.rangeCached(start, end, false)) {
      this.data.setMaxSize(this.calculatePageCacheSize(end - start + 1));
      const last = this.getPageFromRecordIndex(end);
      for (let page = this.getPageFromRecordIndex(start); page <= last; page++) {
        if (!this.pageCached(page)) {
          this.prefetchPage(page);
        }
      }
    }
  }

  /** Answers false when a listener didn't want the request. */
  private requestPage(options: LoadOptions): boolean {
    this.settlePageSize(options);
    const size = this.pageSize as number;
    const page = options.page ?? this.getPageFromRecordIndex(options.start ?? 0);
    const generation = this.data.pageMapGeneration;
    if (this.pageRequests[page]?.getOperation().generation === generation && this.pagePending(page)) {
      return true;
    }
    const operation: PageOperation = this.createOperation('read', {
      action: 'read',
      filters: this.getFilters().items.slice(),
      sorters: this.getSorters().items.slice(),
      grouper: this.grouper,
      internalCallback: this.onProxyPrefetch,
      internalScope: this,
      onAbort: this.onPageAbort,
      ...options,
      generation,
      page,
      start: (page - 1) * size,
      limit: Math.ceil((options.limit ?? size) / size) * size,
    });
    if (this.fireEvent('beforeprefetch', this, operation) === false) {
      return false;
    }
    // The page is noted before the request is sent, since some proxies answer at once.
    this.pageRequests[page] = { getOperation: () => operation };
    const request = this.startRead(operation) as DataRequest | undefined;
    if (this.getProxy().isSynchronous) {
      delete this.pageRequests[page];
    } else if (request && this.pageRequests[page]?.getOperation() === operation) {
      this.pageRequests[page] = request;
    }
    return true;
  }

  private settlePageSize(options: LoadOptions): void {
    const { data, lastPageSize } = this;
    if (this.pageSize) {
      if (lastPageSize && lastPageSize !== this.pageSize) {
        raise('pageSize cannot be dynamically altered');
      }
      if (!data.getPageSize()) {
        data.setPageSize(this.pageSize);
      }
    } else {
      this.pageSize = options.limit as number;
      data.setPageSize(this.pageSize);
    }
    this.lastPageSize = this.pageSize;
  }

  override onReadAgain(_before: Operation, again: Operation): void {
    this.pageRequests[again.getPage() as number] = { getOperation: () => again };
  }

  private onPageAbort(operation: PageOperation): void {
    const page = operation.getPage() as number;
    this.endRead(operation);
    if (this.pageRequests[page]?.getOperation() === operation) {
      delete this.pageRequests[page];
      this.loading = false;
    }
  }

  /** A page has been answered. */
  onProxyPrefetch(operation: PageOperation): void {
    this.endRead(operation);
    if (this.destroying || this.destroyed || operation.generation !== this.data.pageMapGeneration) {
      return;
    }
    const page = operation.getPage() as number;
    const { fresh, found = [] } = operation;
    const pages = fresh?.pages ?? this.data;
    const successful = operation.wasSuccessful();
    const total = operation.getResultSet()?.getTotal() ?? 0;
    const ids = new Set(found.map(({ id }) => id));
    const records = [...found, ...(operation.getRecords() ?? []).filter(({ id }) => !ids.has(id))];
    const missing = Math.min(page * (this.pageSize as number), pages.getEnd(total)) - records.length;
    const isShort = successful && (page - 1) * (this.pageSize as number) < missing;
    if (isShort && records.length > found.length) {
      // Some servers give fewer rows at a time.
      this.requestRest(operation, records);
      return;
    }
    if (isShort) {
      pages.noteShortPage(page, records.length, total);
    }
    if (successful && fresh) {
      fresh.total = total;
    } else if (successful) {
      this.setTotal(pages.countRows(total));
    }
    delete this.pageRequests[page];
    this.loading = !!this.reloading;
    this.fireEvent('prefetch', this, records, successful, operation);
    this.askWaits(operation);
    if (successful && !this.destroyed && operation.generation === this.data.pageMapGeneration) {
      if (fresh) {
        pages.addPage(page, records);
        this.askWaits();
      } else {
        this.cachePage(records, page);
      }
      if (isShort && records.length && !pages.hasPage(page + 1)) {
        // Whether anything comes behind it.
        this.requestPage({ ...this.pageOptions(page + 1), fresh });
      } else if (isShort && !fresh && !this.hasPendingLoad()) {
        // The rows behind it have other indexes now.
        this.fireEvent('refresh', this);
      }
    }
  }

  private requestRest(operation: PageOperation, found: Model[]): void {
    const page = operation.getPage() as number;
    const size = this.pageSize as number;
    const rest = this.createOperation('read', {
      ...operation.initialConfig,
      found,
      start: (page - 1) * size + found.length,
      limit: size - found.length,
    });
    this.pageRequests[page] = { getOperation: () => rest };
    this.startRead(rest);
  }

  private setTotal(total: number): void {
    if (total !== this.totalCount) {
      this.totalCount = total;
      this.fireEvent('totalcountchange', total);
    }
  }

  cachePage(records: Model[], page: number): void {
    if (this.totalCount === undefined) {
      this.setTotal(records.length);
    }
    for (const record of records) {
      record.join(this);
    }
    this.data.addPage(page, this.putBack(records));
  }

  // ---- Loading

  override flushLoad(): void {
    const options = this.takePendingLoad();
    if (options) {
      this.loadRows(this.rowOptions(1, options), true);
    }
  }

  override loadPage(page: number, options?: LoadOptions): this {
    this.loadRows(this.rowOptions(page, options));
    return this;
  }

  /** Empties the cache and loads from the first page on, since the server has another order or other rows now. */
  clearAndLoad(options?: LoadOptions, hasSameRows?: boolean): void {
    const all = { ...this.takePendingLoad(), ...options, keepsChanges: true };
    this.loadRows(this.rowOptions(1, all), true, hasSameRows);
  }

  private rowOptions(page: number, { callback, ...options }: LoadOptions = {}): LoadOptions {
    return {
      ...options,
      page,
      start: (page - 1) * (this.pageSize as number),
      limit: this.viewSize || this.defaultViewSize,
      loadCallback: callback,
    };
  }

  /** Loads the first page, which tells how many rows there are, then the others around the rows to show. */
  private loadRows({ keepsChanges, ...options }: LoadOptions, isFresh = false, hasSameRows = false): void {
    if (this.fireEvent('beforeload', this, options) === false) {
      return;
    }
    const order = this.getOrder();
    if (isFresh) {
      this.bringPagesBack ??= this.keepPages();
      this.giveUpChanges(keepsChanges);
      this.clearing = !hasSameRows;
      try {
        this.data.clear();
      } finally {
        this.clearing = false;
      }
    }
    const { onceLoaded, loadCallback, ...request } = options;
    const total = this.totalCount;
    const start = options.start as number;
    const count = Math.min(options.limit as number, this.viewSize || Number.POSITIVE_INFINITY);
    const firstPage = this.getPageFromRecordIndex(Math.max(start - this.trailingBufferZone, 0));
    this.currentPage = options.page as number;
    this.lastOptions = { ...request, callback: loadCallback };
    this.data.setMaxSize(this.calculatePageCacheSize(count));
    this.totalCount = undefined;
    this.loading = true;

    const wait: Wait = (answer) => {
      if (answer?.getPage() !== firstPage) {
        return undefined;
      }
      return () => {
        if (answer.wasSuccessful()) {
          this.shownOrder = order;
          this.needsSync &&= this.hasChanges();
        } else {
          this.bringPagesBack?.();
        }
        this.bringPagesBack = null;
        if (answer.wasSuccessful() && this.totalCount) {
          this.loadRest(options, request, answer, firstPage, start, start + count - 1);
        } else {
          this.endLoad(options, answer, []);
        }
      };
    };
    this.waits.add(wait);
    if (!this.requestPage(this.pageOptions(firstPage, request))) {
      this.waits.delete(wait);
      this.loading = false;
      this.totalCount = total;
    }
  }

  private loadRest(
    options: LoadOptions,
    request: LoadOptions,
    answer: Operation,
    firstPage: number,
    start: number,
    end: number,
  ): void {
    const total = this.totalCount as number;
    const range = start < total ? { start, end: Math.min(end, total - 1) } : clampRange(start, end, total);
    // There are fewer rows than were thought, so that the last ones take the place of those asked for.
    const isShort = range.start < start;
    const lastPage = this.getPageFromRecordIndex(Math.min(range.end + this.leadingBufferZone, total - 1));
    if (isShort) {
      this.currentPage = this.getPageFromRecordIndex(range.start);
    }
    this.waits.add((next) => {
      if (this.rangeCached(range.start, range.end)) {
        return () => this.endLoad(options, answer, this.data.getRange(range.start, range.end + 1), range);
      }
      const page = next?.getPage() ?? 0;
      const isMissing = page <= this.getPageFromRecordIndex(range.end + 1) && !next?.wasSuccessful();
      // Views ask for what is missing when they draw the others.
      return next && isMissing ? () => this.endLoad(options, next, []) : undefined;
    });
    for (
      let page = isShort ? this.getPageFromRecordIndex(range.start) : firstPage + 1;
      page <= lastPage;
      page++
    ) {
      this.prefetchPage(page, request);
    }
  }

  private endLoad(options: LoadOptions, answer: Operation, records: Model[], range?: Range): void {
    const successful = answer.wasSuccessful();
    this.loading = false;
    if (range && this.hasListeners.guaranteedrange) {
      this.guaranteeRange(range.start, range.end);
    }
    options.loadCallback?.call(options.scope ?? this, records, answer, successful);
    if (!this.destroyed && successful) {
      this.reviewUnplaced();
      this.loadCount++;
      this.fireEvent('datachanged', this);
      this.fireEvent('refresh', this);
    }
    if (!this.destroyed) {
      this.fireEvent('load', this, successful ? records : (answer.getRecords() ?? []), successful);
    }
    if (!this.destroyed && !successful && this.totalCount) {
      // Views have drawn the empty cache.
      this.fireEvent('refresh', this);
    }
    for (const call of this.destroyed ? [] : (options.onceLoaded ?? [])) {
      call();
    }
  }

  /** Fetches the rows around those looked at last anew, or the first ones. */
  override reload({ callback, scope, keepsChanges, ...options }: LoadOptions = {}): this {
    options.keepsPlace = keepsChanges;
    if (this.loading || this.fireEvent('beforeload', this, options) === false) {
      return this;
    }
    const range = this.getReloadRange(options);
    const givenUp = keepsChanges ? undefined : this.getGivenUp();
    const fresh: Fresh = { pages: new PageMap({ store: this, pageSize: this.pageSize }) };
    const wait = this.waitForReload(fresh, range, (found, answer, successful) => {
      this.reloading = null;
      this.loading = false;
      if (successful) {
        this.takePages(fresh, givenUp);
        this.needsSync &&= this.hasChanges();
        this.loadCount++;
      } else {
        this.abortRequests();
      }
      const records = found ? this.data.getRange(found.start, found.end + 1) : [];
      this.fireEvent('load', this, records, successful);
      if (!this.destroyed) {
        this.fireEvent('refresh', this);
      }
      callback?.call(scope ?? this, records, answer, successful);
    });
    this.data.setMaxSize(this.calculatePageCacheSize(range.end - range.start + 1));
    this.abortRequests();
    this.reloading = fresh;
    this.loading = true;
    this.waits.add(wait);
    const lastPage = this.getPageFromRecordIndex(range.end);
    for (
      let page = this.getPageFromRecordIndex(range.start);
      page <= lastPage && this.waits.has(wait);
      page++
    ) {
      if (!this.requestPage({ ...this.pageOptions(page, options), fresh })) {
        this.waits.delete(wait);
        this.reloading = null;
        this.loading = false;
      }
    }
    return this;
  }

  /** Shows the pages of a reload in place of those before. What people have changed meanwhile stays. */
  private takePages({ pages, total = 0 }: Fresh, givenUp: GivenUp | undefined): void {
    this.keepForRows(this.getHeldRecords(), this.getKeptRecords(givenUp));
    this.abortRequests();
    // Silently, or views would lose their place.
    this.data.clear(true);
    this.data.takeCounts(pages);
    this.setTotal(this.data.countRows(total));
    for (const [page, { value }] of Object.entries(pages.map)) {
      this.cachePage(value, Number(page));
    }
    this.reviewUnplaced();
  }

  /** Forgets what is changed, but for what is being saved: the server may refuse that. */
  private giveUpChanges(keepsAll?: boolean): void {
    const changed = this.getUpdatedRecords().filter((record) => keepsAll || this.isBeingSaved(record));
    this.keepForRows(keepsAll ? this.getHeldRecords() : changed, changed);
  }

  /** While the server's order changes, a row may stand on two pages, with changes in both. */
  override putAside(records: readonly Model[]): void {
    for (const record of records) {
      const other = this.unplaced?.get(String(record.getSavedId()));
      const names = Object.keys((other !== record && other?.modified) || {});
      const others = names
        .filter((name) => !record.isModified(name))
        .map((name) => [name, other?.data[name]]);
      record.set(Object.fromEntries(others), { silent: true, convert: false });
      super.putAside([record]);
    }
  }

  /** Answers what brings the rows that are here back, in their order, as long as none have come since. */
  private keepPages(): () => void {
    const { data, totalCount, unplaced, shownOrder } = this;
    const { gaps, estimate } = data;
    const pages = Object.entries(data.map).map(([page, { value }]) => [Number(page), value] as const);
    return () => {
      this.restoreOrder(shownOrder);
      this.putAside([...(unplaced?.values() ?? [])]);
      // Pages that came later would take the places of these.
      this.abortRequests();
      this.totalCount ??= totalCount;
      if (this.totalCount === totalCount) {
        data.takeCounts({ gaps, estimate });
        for (const [page, records] of pages.filter(([page]) => !data.hasPage(page))) {
          data.addPage(page, records);
        }
      }
    };
  }

  /** The rows to fetch anew: those looked at last, when views want to keep their place, and some around them. */
  private getReloadRange({ start = 0, count = this.pageSize, keepsPlace }: LoadOptions): Range {
    const { lastRequestStart, lastRequestEnd, totalCount } = this;
    const pad = Math.ceil((this.leadingBufferZone + this.trailingBufferZone) / 2) + 1;
    const isKept = lastRequestStart > 0 && (keepsPlace || this.preserveScrollOnReload);
    const limit = isKept && totalCount ? totalCount : Number.POSITIVE_INFINITY;
    const range = isKept
      ? clampRange(lastRequestStart, lastRequestEnd, limit)
      : { start, end: start + count - 1 };
    return { start: Math.max(range.start - pad, 0), end: Math.min(range.end + pad, limit) };
  }

  /** Waits for a range, or for the last rows when there are fewer now. */
  private waitForReload(
    fresh: Fresh,
    { start, end }: Range,
    finish: (range: Range | null, answer: Operation, successful: boolean) => void,
  ): Wait {
    const { pages } = fresh;
    const firstPage = this.getPageFromRecordIndex(start);
    let last: Operation;
    let isMoved = false;
    return (answer) => {
      last = answer ?? last;
      if (answer && !answer.wasSuccessful()) {
        return answer.fresh === fresh ? () => finish(null, answer, false) : undefined;
      }
      if (!fresh.total) {
        return fresh.total === 0 ? () => finish(null, last, true) : undefined;
      }
      const range = clampRange(start, end, pages.countRows(fresh.total));
      if (pages.hasRange(range.start, range.end)) {
        return () => finish(range, last, true);
      }
      if (range.start < start && !isMoved) {
        // The pages asked for are on their way or empty; those in front of them are needed now.
        isMoved = true;
        const lastPage = Math.min(pages.getPageFromRecordIndex(range.end), firstPage - 1);
        for (let page = pages.getPageFromRecordIndex(range.start); page <= lastPage; page++) {
          this.requestPage({ ...this.pageOptions(page), fresh });
        }
      }
      return undefined;
    };
  }

  // ---- Ranges

  /** Whether the rows are here; with one more on each side, unless they aren't to be drawn. */
  rangeCached(start: number, end: number, forRender?: boolean): boolean {
    const { totalCount } = this;
    const margin = forRender === false ? 0 : 1;
    if (totalCount !== undefined) {
      // There may be fewer rows than when somebody asked for these.
      end = Math.min(end + margin, totalCount - 1);
    }
    return this.data.hasRange(Math.max(start - margin, 0), end);
  }

  rangeSatisfied(start: number, end: number): boolean {
    return this.rangeCached(start, end);
  }

  /** The rows when they are here. Otherwise none yet: they are fetched, and handed to the callback. */
  getRange(start = 0, end = this.getCount() - 1, given: RangeOptions = {}): Model[] {
    const options: RangeOptions = { prefetchStart: start, prefetchEnd: end, ...given };
    const previousStart = this.lastRequestStart;
    const { forRender } = options;
    const lastRow = () => Math.min(end, (this.totalCount ?? Number.POSITIVE_INFINITY) - 1);
    this.lastRequestStart = start;
    this.lastRequestEnd = lastRow();
    if (lastRow() < start) {
      this.onRangeAvailable(options);
      return [];
    }
    let records: Model[] = [];
    if (this.rangeCached(start, lastRow(), forRender)) {
      this.onRangeAvailable(options);
      records = this.data.getRange(start, lastRow() + 1);
    } else {
      this.fireEvent('cachemiss', this, start, lastRow());
      this.waits.add(() => {
        const last = lastRow();
        if (last >= start && !this.rangeCached(start, last, forRender)) {
          return undefined;
        }
        return () => {
          this.fireEvent('cachefilled', this, start, last);
          this.onRangeAvailable(options);
        };
      });
      // The rows beside those that are drawn count too.
      const margin = forRender === false ? 0 : 1;
      const last = (this.totalCount ?? Number.POSITIVE_INFINITY) - 1;
      this.prefetchRange(Math.max(start - margin, 0), Math.min(end + margin, last));
    }
    if (this.totalCount) {
      this.primeCache(start, lastRow(), start < previousStart ? -1 : 1);
    }
    return records;
  }

  /** Calls back as soon as all rows of a range are here, and never if some of them can't be fetched. */
  fetchRange(start: number, end: number, callback: () => void): void {
    if (this.rangeCached(start, end, false)) {
      callback();
      return;
    }
    this.waits.add((answer) => {
      if (this.rangeCached(start, end, false)) {
        return callback;
      }
      const page = answer?.getPage() ?? 0;
      const isMissing =
        page >= this.getPageFromRecordIndex(start) && page <= this.getPageFromRecordIndex(end);
      return isMissing && !answer?.wasSuccessful() ? emptyFn : undefined;
    });
    this.prefetchRange(start, end);
  }

  private onRangeAvailable(options: RangeOptions): void {
    const start = options.prefetchStart;
    const end = Math.max(Math.min(options.prefetchEnd, this.getCount() - 1), 0);
    const records = start <= end && this.getCount() ? this.data.getRange(start, end + 1) : [];
    if (options.fireEvent !== false) {
      this.fireEvent('guaranteedrange', records, start, end, options);
    }
    options.callback?.call(options.scope ?? this, records, start, end, options);
  }

  guaranteeRange(
    start: number,
    end: number,
    callback?: RangeOptions['callback'],
    scope?: any,
    options?: RangeOptions,
  ): void {
    this.getRange(start, end + 1, { ...options, callback, scope });
  }

  /** Fetches the zones around a range: more of it where the user scrolls to, up (-1) or down (1). */
  primeCache(start: number, end: number, direction?: number): void {
    const { leadingBufferZone: lead, trailingBufferZone: trail, totalCount: total } = this;
    if (!total) {
      return;
    }
    const lastStart = total - (this.pageSize as number);
    if (direction === -1) {
      start = Math.max(start - lead, 0);
      end = Math.min(end + trail, total - 1);
    } else if (direction === 1) {
      start = Math.max(Math.min(start - trail, lastStart), 0);
      end = Math.min(end + lead, total - 1);
    } else {
      start = Math.max(Math.min(Math.floor(start - (lead + trail) / 2), lastStart), 0);
      end = Math.min(Math.max(Math.ceil(end + (lead + trail) / 2), 0), total - 1);
    }
    this.prefetchRange(start, end);
  }

  // ---- Records

  getData(): PageMap {
    return this.data;
  }

  getCount(): number {
    return this.totalCount ?? 0;
  }

  getAt(index: number): Model | undefined {
    return this.data.hasRange(index, index) ? this.data.getAt(index) : undefined;
  }

  getById(id: unknown): Model | null {
    return this.data.findBy((record) => record.getId() === id);
  }

  getByInternalId(internalId: number | string): Model | undefined {
    return this.data.getByInternalId(internalId);
  }

  indexOf(record: Model | null): number {
    return this.data.indexOf(record);
  }

  indexOfId(id: unknown): number {
    return this.indexOf(this.getById(id));
  }

  contains(record: Model): boolean {
    return this.indexOf(record) >= 0;
  }

  isLast(record: Model): boolean {
    return this.indexOf(record) === this.getCount() - 1;
  }

  /** Calls the function with the records that are here. */
  each(fn: (record: Model, index: number) => unknown, scope?: any): void {
    this.data.walk((record, index) => fn.call(scope ?? record, record, index));
  }

  isMoving(): boolean {
    return false;
  }

  removeAll(silent?: boolean): void {
    if (silent) {
      this.suspendEvent('clear');
    }
    try {
      this.data.clear();
    } finally {
      if (silent) {
        this.resumeEvent('clear');
      }
    }
  }

  clearData(): void {
    this.data.clear();
  }

  /** Those in the pages that are here, and changed ones of others. None is new: such a one has been erased. */
  override getHeldRecords(): readonly Model[] {
    const records = new Set(this.unplaced?.values());
    this.each((record) => {
      records.add(record);
    });
    return [...records].filter(({ phantom }) => !phantom);
  }

  override fireChangeEvent(record: Model): boolean {
    return this.contains(record);
  }

  override onRecordChange(record: Model, operation: string, names: readonly string[] | null): void {
    this.batch(() => {
      if (operation === Model.EDIT && record.dirty) {
        // The record's page may be gone while a form or an editor still shows it.
        this.putAside(this.contains(record) ? [] : [record]);
        this.noteChange();
      }
      super.onRecordChange(record, operation, names);
    });
  }

  // ---- Order, filters and groups, all of them the server's work

  override sort(sorter?: unknown, direction?: string | null, mode?: string | false): this {
    if (sorter) {
      return super.sort(sorter, direction, mode);
    }
    this.clearAndLoad({}, true);
    return this;
  }

  override onSorterEndUpdate(): void {
    const sorters = this.getSorters().items.slice();
    const done = () => this.fireEvent('sort', this, sorters);
    if (!sorters.length) {
      done();
      return;
    }
    this.fireEvent('beforesort', this, sorters);
    this.loadChanged(done, true);
  }

  override onFilterEndUpdate(filters: FilterCollection): void {
    if (!this.suppressNextFilter && !this.isQuietFilter) {
      this.loadChanged(() => this.fireEvent('filterchange', this, filters.items.slice()));
    }
  }

  private loadChanged(callback: () => void, hasSameRows?: boolean): void {
    if (!this.isRestoringUnloaded()) {
      this.clearAndLoad({ callback }, hasSameRows);
    }
  }

  updateGroupField(field: string | null): void {
    this.group(field);
  }

  override group(given: any, direction?: string): void {
    const { grouper } = this;
    if (grouper && direction && isString(given) && grouper.property === given) {
      grouper.setDirection(direction as Grouper['direction']);
    } else {
      const config =
        isString(given) && given ? { property: given, direction: direction ?? 'ASC', root: 'data' } : given;
      this.grouper = config ? (this.getSorters().decodeSorter(config, 'Dova.util.Grouper') as Grouper) : null;
    }
    if (!this.isConfiguring) {
      this.loadChanged(() => this.fireEvent('groupchange', this, this.grouper), true);
    }
  }

  override restoreGrouper(grouper: Grouper | null): void {
    this.grouper = grouper;
  }

  clearGrouping(): void {
    this.group(null);
  }

  isGrouped(): boolean {
    return !!this.grouper;
  }

  override getGrouper(): Grouper | null {
    return this.grouper;
  }

  override destroy(): void {
    if (!this.destroyed) {
      const { data } = this;
      this.abortRequests();
      this.waits.clear();
      data.clearListeners();
      super.destroy();
      data.destroy();
    }
  }
}

interface Range {
  start: number;
  end: number;
}

/** Moves a range that lies past the last row up to it, as wide as it was. */
function clampRange(start: number, end: number, total: number): Range {
  const last = Math.min(end, total - 1);
  return { start: last < end ? Math.max(Math.min(start, total - 1 - (end - start)), 0) : start, end: last };
}
