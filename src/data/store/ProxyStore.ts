import { getTeller, tellEntry } from '../../core/app/entry';
import { ClassManager } from '../../core/class/ClassManager';
import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import type { AnyClass } from '../../core/class/types';
import type { Sorter } from '../../core/collection/Sorter';
import type { Direction } from '../../core/collection/types';
import { isString, raise } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import { Model, type ModelClass } from '../model/Model';
import { Schema } from '../model/Schema';
import type { Operation } from '../operation/Operation';
import type { DataProxy } from '../proxy/DataProxy';
import type { FieldConfig, ProxyConfig } from '../types';
import { AbstractStore, type StoreOptions } from './AbstractStore';
import { type RecordMoves, recordMoves } from './recordMoves';
import type { Save } from './Save';
import { type StoreSync, storeSync } from './storeSync';
import { type Answer, type UnsavedRecords, unsavedRecords } from './unsavedRecords';

/** Other keys travel along into `lastOptions` and into the operation. */
export interface LoadOptions {
  /** Parameters of the request. */
  params?: Record<string, unknown>;
  /** Whether unsaved changes stay, also those that were there before. After a `reload` grids are at the same rows, too. */
  keepsChanges?: boolean;
  callback?: ((records: any[], operation: Operation, successful: boolean) => void) | null;
  scope?: any;
  start?: number;
  limit?: number;
  page?: number;
  [option: string]: any;
}

export interface ProxyStoreOptions extends StoreOptions {
  model: string | ModelClass;
  /** Names or configs of fields, for a store without a model. */
  fields: readonly FieldConfig[] | null;
  /** A proxy, its type, or its config. */
  proxy: ProxyConfig;
  /** Whether the store loads by itself once it is made; options of that load. */
  autoLoad: boolean | LoadOptions;
  /** Records on a page; 0 for no paging. */
  pageSize: number | null;
  /** Whether each change is sent through the proxy. */
  autoSync: boolean;
  useModelWarning: boolean;
}

export interface ProxyStore
  extends Pick<ProxyStoreOptions, 'autoLoad' | 'pageSize' | 'autoSync'>,
    StoreSync,
    RecordMoves,
    UnsavedRecords {
  getModel(): ModelClass;
  setModel(model: string | ModelClass): this;
  getFields(): ProxyStoreOptions['fields'];
  getProxy(): DataProxy;
  setProxy(proxy: ProxyConfig): this;
  getPageSize(): number | null;
  setPageSize(size: number | null): this;
  getAutoLoad(): boolean | LoadOptions;
  getAutoSync(): boolean;
  setAutoSync(on: boolean): this;
}

type DirectedSorter = readonly [sorter: Sorter, direction: Direction];

/** Sorters and grouper with the directions that they had. */
interface SortOrder {
  sorters: readonly DirectedSorter[];
  grouper: DirectedSorter | null;
}

const withDirection = (sorter: Sorter): DirectedSorter => [sorter, sorter.getDirection()];
const turnBack = ([sorter, direction]: DirectedSorter): Sorter => sorter.setDirection(direction);

/** A store that gets its records through a proxy, and saves their changes there. */
export class ProxyStore extends AbstractStore {
  static {
    join(this, storeSync, recordMoves, unsavedRecords);
    define(this, 'Dova.data.ProxyStore', {
      implicitModel: 'Dova.data.Model',
      currentPage: 1,
      loading: false,
      loadCount: 0,
      pendingLoadOptions: null,
      lastOptions: null,
      readCount: 0,
      finishedRead: 0,
      removed: null,
      needsSync: false,
      autoSyncSuspended: 0,
      config: {
        fields: null,
        // Not null, so that the hooks find a model and a proxy for stores that are given none.
        model: '',
        proxy: { $value: '', lazy: true },
        autoLoad: false,
        pageSize: 25,
        autoSync: false,
        useModelWarning: true,
      },
    });
  }

  declare model: ModelClass;
  /** Name of the class that models made from `fields` extend. */
  declare implicitModel: string;
  /** The page requested last, counted from 1. */
  declare currentPage: number;
  /** How many records the server has, as it last said. */
  declare totalCount?: number;
  declare loading: boolean;
  declare loadCount: number;
  /** Options of a load that has been asked for and hasn't started yet. */
  declare pendingLoadOptions: LoadOptions | null;
  declare lastOptions: LoadOptions | null;
  /** True while the store empties itself in order to load again. */
  declare clearing?: boolean;
  /** Records to remove on the server, when they are tracked. */
  declare removed: Model[] | null;
  /** Whether there are changes to send. */
  declare needsSync: boolean;
  /** Whether any of them has come since the last attempt to send them. */
  declare isSyncDue?: boolean;
  declare autoSyncSuspended: number;
  /** What `removeAll` has removed since the last save. */
  declare cleared?: WeakSet<Model>;
  /** Changed records that are in none of the rows loaded last, by id. */
  declare unplaced?: Map<string, Model>;
  /** Records that have been added while they were in another store. */
  declare guests?: Set<Model>;
  /** Records that other lists of the same place have taken over, as far as the server may not know that yet. */
  declare handedOn?: Model[];
  /** The save that is under way, and those that wait for its end. */
  declare saves?: Save[];
  /** What has been changed during the save whose callers are being told how it went. */
  declare enteredMeanwhile?: Set<Model>;
  /** Stores that share nodes and have exchanged some, this one among them. */
  declare related?: Set<ProxyStore>;
  declare private loadTask?: number;
  /** Reads that are under way. */
  declare private reads?: Set<Operation>;
  /** Reads that wait for the end of a save. */
  declare private heldReads?: Operation[];
  declare private exceptions?: ListenerHandle;
  declare private ownProxy?: DataProxy | null;
  // Reads are numbered, since their answers come in any order.
  declare private readCount: number;
  /** The page of the records held. */
  declare private shownPage?: number;
  /** The order of the records held, where that is the server's work. */
  declare shownOrder?: SortOrder;
  declare private finishedRead: number;
  /** The read whose records are there. */
  declare shown?: Operation & { readNumber?: number; queryPlan?: { query: string; combo: unknown } };

  override construct(config?: any): void {
    super.construct(config);
    if (this.autoLoad) {
      this.startAutoLoad(this.autoLoad === true ? {} : this.autoLoad);
    }
  }

  startAutoLoad(options: LoadOptions): void {
    this.scheduleLoad(options);
  }

  // ---- Model and proxy

  applyFields(fields: ProxyStoreOptions['fields']): ProxyStoreOptions['fields'] {
    return fields;
  }

  applyModel(model: string | ModelClass): ModelClass {
    return model ? (Schema.lookupEntity(model) ?? raise(`No model "${model}"`)) : this.makeModel();
  }

  private makeModel(): ModelClass {
    const fields = this.getFields();
    const base = Schema.lookupEntity(this.implicitModel) as ModelClass;
    const proxy = this.getConfig('proxy', true);
    const known = fields ? null : Schema.lookupEntity(proxy?.getModel?.() ?? proxy?.model);
    const idProperty = proxy?.reader?.idProperty ?? base.idProperty;
    if (fields || (!known && idProperty !== base.idProperty)) {
      const body = { extend: base as AnyClass, idProperty, fields: fields ?? [] };
      return define(null, body) as unknown as ModelClass;
    }
    return known ?? base;
  }

  updateModel(model: ModelClass, _old?: ModelClass): void {
    this.ownProxy?.setModel(model);
  }

  applyProxy(given: any): DataProxy {
    const model = this.getModel();
    const known = given || model.getProxy() || 'memory';
    if (known.isProxy) {
      if (!known.getModel()) {
        known.setModel(model);
      }
      this.ownProxy = null;
      return known;
    }
    const config = isString(known) ? { type: known } : known;
    this.ownProxy = ClassManager.instantiateByAlias(`proxy.${config.type ?? 'memory'}`, { model, ...config });
    return this.ownProxy as DataProxy;
  }

  /** The proxy outlives the store: somebody still waits for an answer. */
  keepProxy(): void {
    this.ownProxy = null;
  }

  updateProxy(proxy: DataProxy, _old?: DataProxy): void {
    this.exceptions?.destroy();
    this.exceptions = this.relayEvents(proxy, ['exception']);
  }

  // ---- Loading

  /** Loads records. What waits to be loaded joins this load, or goes first when it is another one. */
  load(options?: LoadOptions): this {
    this.requestLoad(options);
    this.flushLoad();
    return this;
  }

  read(options?: LoadOptions): this {
    return this.load(options);
  }

  /** Loads again with the last options; those given win. */
  reload(options?: LoadOptions): this {
    return this.load({ ...this.lastOptions, ...options, isReload: true });
  }

  loadPage(page: number, options?: LoadOptions): this {
    const limit = this.pageSize ?? undefined;
    return this.load({ ...options, page, start: (page - 1) * (limit ?? 0), limit, keepsChanges: true });
  }

  /** Loads another page of the rows that were asked for last. */
  turnTo(page: number, options?: LoadOptions): this {
    const { formerParams, params } = this.lastOptions ?? {};
    return this.loadPage(page, { formerParams: { ...formerParams, ...params }, ...options });
  }

  nextPage(options?: LoadOptions): this {
    return this.turnTo(this.currentPage + 1, options);
  }

  previousPage(options?: LoadOptions): this {
    return this.turnTo(this.currentPage - 1, options);
  }

  /** Loads as soon as the running code has ended, so that several reasons for it cause one load. */
  scheduleLoad(options: LoadOptions = {}): void {
    const teller = getTeller();
    this.requestLoad(options);
    this.loadTask ??= window.setTimeout(() => tellEntry(teller, () => this.flushLoad()), 1);
  }

  private requestLoad(options: LoadOptions = {}): void {
    if (this.pendingLoadOptions && !this.isSameLoad(this.pendingLoadOptions, options)) {
      this.flushLoad();
    }
    const pending = this.pendingLoadOptions;
    const onceLoaded = [...(pending?.onceLoaded ?? []), ...(options.onceLoaded ?? [])];
    const keepsChanges = options.keepsChanges && (!pending || pending.keepsChanges);
    const isReload = options.isReload && (!pending || pending.isReload);
    this.pendingLoadOptions = { ...pending, ...options, onceLoaded, keepsChanges, isReload };
  }

  /** Whether one request can answer both. */
  isSameLoad(pending: LoadOptions, options: LoadOptions): boolean {
    return !pending.callback || !options.callback || pending.callback === options.callback;
  }

  clearLoadTask(): void {
    clearTimeout(this.loadTask);
    this.loadTask = undefined;
  }

  /** Starts the load that waits, if there is one. */
  flushLoad(): void {
    const options = this.takePendingLoad();
    if (!options) {
      return;
    }
    const { currentPage, lastOptions } = this;
    const { onceLoaded, keepsChanges, isReload, ...kept } = options;
    this.setLoadOptions(kept);
    this.currentPage = kept.page ?? currentPage;
    this.lastOptions = { ...kept };
    const operation = this.createOperation('read', {
      ...kept,
      onceLoaded,
      internalCallback: this.onProxyLoad,
      internalScope: this,
      onAbort: this.onReadEnd,
      readNumber: this.readCount + 1,
      sortOrder: this.getOrder(),
      givenUp: keepsChanges ? undefined : this.getGivenUp(),
      keepsRecords: isReload || keepsChanges,
      keepsPlace: isReload && keepsChanges,
    });
    if (this.fireEvent('beforeload', this, operation) === false) {
      Object.assign(this, { currentPage, lastOptions });
      return;
    }
    // Listeners may have given the proxy another address.
    operation.savedTo = this.getProxy().getPlace();
    if (!this.loading) {
      this.shownPage = currentPage;
    }
    if (!operation.keepsPlace) {
      this.onRowsTold();
    }
    // The list that has handed on what is given up here shows it again.
    for (const record of operation.givenUp?.keys() ?? []) {
      record.$isMoved = false;
    }
    this.readCount++;
    this.loading = true;
    this.startRead(operation);
  }

  /**
   * Sends a read and answers its request. While changes are being saved it waits, since its answer might tell of the
   * time before.
   */
  startRead(operation: Operation): unknown {
    if (this.isSaving() && !this.saves?.[0]?.isWaiting) {
      this.heldReads ??= [];
      this.heldReads.push(operation);
      return undefined;
    }
    this.reads ??= new Set();
    this.reads.add(operation);
    return operation.execute();
  }

  endRead(operation: Operation): void {
    this.reads?.delete(operation);
  }

  /** Changes are about to be sent: what is being read will have to be read again. */
  recallReads(): void {
    for (const operation of this.reads ?? []) {
      // Listeners of "beforeload" may have said what to ask for.
      const { initialConfig, params, savedTo } = operation;
      const again = this.createOperation('read', { ...initialConfig, params, savedTo });
      operation.onAbort = undefined;
      operation.abort();
      this.onReadAgain(operation, again);
      this.startRead(again);
    }
    this.reads?.clear();
  }

  /** A read takes the place of one that was called off. */
  onReadAgain(_before: Operation, _again: Operation): void {}

  /** Sends the reads that wait for the end of a save. */
  releaseReads(): void {
    // Also when the store has ended: what is in its folders may have to follow them.
    for (const operation of this.heldReads?.splice(0) ?? []) {
      if (!operation.aborted) {
        this.startRead(operation);
      }
    }
  }

  /** Nothing is being saved any more, unless somebody has begun anew. */
  onSavesEnd(): void {
    if (!this.isSaving()) {
      this.releaseReads();
    }
    const isWaiting = this.getRawRemovedRecords()?.some((record) => !this.isDue(record));
    if (this.destroyed && !this.isSaving() && !isWaiting) {
      this.ownProxy?.destroy();
    }
  }

  /** The options of the load that waits, which then waits no more. */
  takePendingLoad(): LoadOptions | null {
    const options = this.pendingLoadOptions;
    this.clearLoadTask();
    this.pendingLoadOptions = null;
    return options;
  }

  /** Adds the page, and the sorters, filters and grouper that are the server's work. */
  setLoadOptions(options: LoadOptions): void {
    const { pageSize } = this;
    if (pageSize) {
      options.limit ??= pageSize;
      options.page ??=
        options.start === undefined ? this.currentPage : Math.floor(options.start / options.limit) + 1;
      options.start ??= (options.page - 1) * options.limit;
    }
    if (this.remoteSort) {
      options.sorters = this.getSorters().items.slice();
      options.grouper = this.getGrouper();
    }
    if (this.remoteFilter) {
      options.filters = this.getFilters().items.slice();
    }
  }

  createOperation(action: string, options: object): Operation {
    return this.getProxy().createOperation(action, options);
  }

  /** A read has been answered. */
  onProxyLoad(operation: Operation & Answer & { readNumber?: number; onceLoaded?: (() => void)[] }): void {
    if (this.destroyed) {
      return;
    }
    const { readNumber = this.readCount, onceLoaded } = operation;
    const successful = operation.wasSuccessful();
    // Once a later read has been answered, these records are of the past.
    const isCurrent = readNumber >= (this.shown?.readNumber ?? 0);
    if (successful && isCurrent) {
      this.shownPage = operation.getPage();
    }
    this.onReadEnd(operation);
    if (isCurrent) {
      let records: Model[] = operation.getRecords() ?? [];
      const { shown } = this;
      if (successful) {
        this.shown = operation;
        this.shownOrder = operation.sortOrder;
        this.totalCount = operation.getResultSet()?.getTotal() || 0;
        this.loadCount++;
        const before = this.getHeldRecords();
        const passes = this.getFilters().getFilterFn();
        const seen = this.isFiltered() && !this.remoteFilter ? before.filter(passes) : [];
        records = this.withChanges(records, operation);
        // A reload gives the records that are here other values.
        const hidden = seen.filter((record) => !passes(record));
        if (hidden.length) {
          this.fireEvent('rowshide', this, hidden);
        }
        operation.records = records;
        this.loadRecords(records);
        const place = (shown ?? operation).savedTo;
        this.letGo(before, place);
        // Rows of another place may have the same ids.
        if (!place || this.getProxy().isAt(place)) {
          // Who is told of the load may still carry over what it has given up.
          queueMicrotask(() => this.dropChanges(before));
        }
        this.needsSync &&= this.hasChanges();
      } else if (!this.loading) {
        this.restoreOrder(this.shownOrder);
      }
      this.fireEvent('load', this, records, successful, operation);
    }
    for (const call of this.destroyed ? [] : (onceLoaded ?? [])) {
      call();
    }
  }

  getOrder(): SortOrder | undefined {
    const grouper = this.getGrouper();
    return this.remoteSort
      ? { sorters: this.getSorters().items.map(withDirection), grouper: grouper && withDirection(grouper) }
      : undefined;
  }

  /** Records in another order didn't come: the sorters and groups are again those of the records that have stayed. */
  restoreOrder(order?: SortOrder): void {
    const sorters = this.getSorters();
    if (order && !this.hasPendingLoad()) {
      sorters.suspendEvents();
      try {
        sorters.splice(0, sorters.items.slice(), order.sorters.map(turnBack));
      } finally {
        sorters.resumeEvents();
      }
      this.restoreGrouper(order.grouper && turnBack(order.grouper));
    }
  }

  restoreGrouper(_grouper: Sorter | null): void {}

  /** A read is over, with or without an answer. */
  onReadEnd(operation: Operation): void {
    const { readNumber = this.readCount } = operation;
    this.endRead(operation);
    this.finishedRead = Math.max(this.finishedRead, readNumber);
    this.loading = this.finishedRead < this.readCount;
    if (!this.loading) {
      // Records that didn't come leave the store on its page.
      this.currentPage = this.shownPage ?? this.currentPage;
    }
  }

  /** Replaces all records. */
  loadRecords(_records: Model[]): void {}

  /** Whether state is being applied before any load, which will heed it. */
  isRestoringUnloaded(): boolean {
    return !!this.isRestoring && !this.isLoaded() && !this.hasPendingLoad();
  }

  isLoading(): boolean {
    return this.loading;
  }

  isLoaded(): boolean {
    return this.loadCount > 0;
  }

  hasPendingLoad(): boolean {
    return this.loading || !!this.pendingLoadOptions;
  }

  loadsSynchronously(): boolean {
    return !!this.getProxy().isSynchronous;
  }

  getTotalCount(): number {
    return this.totalCount || 0;
  }

  // ---- Hooks that records call on the stores they are joined to

  afterEdit(record: Model, names: readonly string[] | null = null): void {
    this.onRecordChange(record, Model.EDIT, names);
  }

  afterCommit(record: Model, names: readonly string[] | null = null): void {
    this.onRecordChange(record, Model.COMMIT, names);
  }

  /** A store has got the record anew, and is about to tell of all of its own. */
  afterRebase(record: Model, store: ProxyStore): void {
    if (store !== this) {
      this.afterCommit(record);
    }
  }

  afterReject(record: Model): void {
    this.onRecordChange(record, Model.REJECT, null);
  }

  /** The record was dropped. */
  afterDrop(_record: Model): void {}

  onIdChanged(record: Model, oldId: unknown, newId: unknown): void {
    if (this.fireChangeEvent(record)) {
      this.fireEvent('idchanged', this, record, oldId, newId);
    }
  }

  onRecordChange(record: Model, operation: string, names: readonly string[] | null): void {
    if (this.fireChangeEvent(record)) {
      this.onUpdate(record, operation, names);
      this.fireEvent('update', this, record, operation, names, null);
    }
  }

  override endUpdate(): void {
    super.endUpdate();
    if (!this.updating) {
      this.syncIfDue();
    }
  }

  /** Runs before "update" is fired. */
  protected onUpdate(_record: Model, _operation: string, _names: readonly string[] | null): void {}

  /** Whether a change of the record is announced. */
  fireChangeEvent(_record: Model): boolean {
    return true;
  }

  override destroy(): void {
    if (!this.destroyed) {
      this.clearLoadTask();
      super.destroy();
      this.destroyArrived();
      this.onSavesEnd();
    }
  }
}
