import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import type { Filter } from '../../core/collection/Filter';
import type { Grouper } from '../../core/collection/Grouper';
import type { Sorter } from '../../core/collection/Sorter';
import { id as makeId } from '../../core/lang';
import type { Model, ModelClass } from '../model/Model';
import type { DataProxy } from '../proxy/DataProxy';
import type { ResultSet } from '../reader/ResultSet';
import type { DataRequest } from './DataRequest';

export type Action = 'read' | 'create' | 'update' | 'destroy';

export interface OperationOptions {
  /** The records to write. */
  records?: Model[] | null;
  params?: Record<string, any>;
  page?: number;
  start?: number;
  limit?: number;
  sorters?: readonly Sorter[];
  filters?: readonly Filter[];
  grouper?: Grouper | null;
  /** Hears of the end first. */
  internalCallback?: (operation: Operation) => void;
  internalScope?: any;
  /** Hears, in the same scope, that there won't be an end. */
  onAbort?: (operation: Operation) => void;
  callback?: ((records: any[], operation: Operation, successful: boolean) => void) | null;
  scope?: any;
  [option: string]: any;
}

/** One thing asked of a proxy, and what became of it. */
export class Operation extends Base {
  static {
    define(this, 'Dova.data.operation.Operation', {
      isOperation: true,
      action: 'read',
      order: 0,
      complete: false,
      successful: false,
      aborted: false,
      called: false,
    });
  }

  declare readonly isOperation: true;
  declare readonly action: Action;
  declare readonly id: string;
  /** Place among others that are sent together. */
  declare readonly order: number;
  declare records?: Model[] | null;
  declare proxy: DataProxy;
  declare request?: DataRequest | null;
  declare complete: boolean;
  declare aborted: boolean;
  declare error?: unknown;
  /** Makes records of an answer's data. */
  declare recordCreator?: (data: any, model: ModelClass) => any;
  declare private resultSet?: ResultSet | null;
  declare private successful: boolean;
  declare private called: boolean;
  [option: string]: any;

  override construct(options: OperationOptions & { proxy?: DataProxy } = {}): void {
    this.initialConfig = options;
    Object.assign(this, options);
    // An "id" among the options is that of the record to read.
    (this as { id: string }).id = makeId(null, 'operation-');
  }

  // ---- Doing it

  /** Answers the request, where the proxy sends one. */
  execute(): unknown {
    this.request = this.doExecute() as DataRequest | undefined;
    return this.request;
  }

  doExecute(): unknown {
    return this.proxy.read(this);
  }

  /** Ends it without an answer: nobody hears of it any more. */
  abort(): void {
    if (!this.complete && !this.aborted) {
      this.markAborted();
      this.proxy.abort(this.request ?? this);
    }
  }

  /** Proxies call it for what they abort. Only who counts what is under way hears of it. */
  markAborted(): void {
    if (!this.complete && !this.aborted) {
      this.aborted = true;
      this.onAbort?.call(this.internalScope ?? this, this);
    }
  }

  setException(error?: unknown): void {
    this.error = error ?? 'failed';
    this.successful = false;
  }

  /** Called by the proxy once there is an answer, or null when there won't be one. */
  finish(resultSet: ResultSet | null): void {
    // Somebody may send the request once more, such as after a login. Changes go with the next save in any case.
    const isLate = this.complete && !!resultSet?.success && this.action !== 'update';
    if (this.aborted || this.successful || (this.complete && !isLate)) {
      return;
    }
    if (isLate) {
      this.error = undefined;
      this.called = false;
    }
    this.complete = true;
    this.resultSet = resultSet;
    if (!resultSet || resultSet.success === false) {
      this.setException(this.error ?? resultSet?.message ?? undefined);
    } else if (this.error === undefined) {
      this.successful = true;
      if (!this.allowWrite()) {
        this.records = resultSet.records;
      }
    }
    try {
      this.internalCallback?.call(this.internalScope ?? this, this);
    } finally {
      this.runCallback();
    }
  }

  /** Tells the caller, if nobody has done so yet. */
  runCallback(): void {
    if (!this.called) {
      this.called = true;
      this.callback?.call(this.scope ?? this, this.records ?? [], this, this.wasSuccessful());
    }
  }

  // ---- What became of it

  wasSuccessful(): boolean {
    return this.complete && this.successful;
  }

  isComplete(): boolean {
    return this.complete;
  }

  /** What has gone wrong: the message that the server has sent, else `{ status, statusText, response }`. */
  getError(): unknown {
    return this.error;
  }

  getResultSet(): ResultSet | null | undefined {
    return this.resultSet;
  }

  /** Those to write, or those that have been read. */
  getRecords(): any[] {
    return this.records as Model[];
  }

  allowWrite(): boolean {
    return this.action !== 'read';
  }

  // ---- What was asked

  getId(): string {
    return this.id;
  }

  getAction(): Action {
    return this.action;
  }

  getOperation(): this {
    return this;
  }

  getProxy(): DataProxy {
    return this.proxy;
  }

  getRequest(): DataRequest | null | undefined {
    return this.request;
  }

  getParams(): Record<string, any> | undefined {
    return this.params;
  }

  getCallback(): OperationOptions['callback'] {
    return this.callback;
  }

  getScope(): any {
    return this.scope;
  }

  getPage(): number | undefined {
    return this.page;
  }

  getStart(): number | undefined {
    return this.start;
  }

  getLimit(): number | undefined {
    return this.limit;
  }

  getSorters(): readonly Sorter[] | undefined {
    return this.sorters;
  }

  getFilters(): readonly Filter[] | undefined {
    return this.filters;
  }

  getGrouper(): Grouper | null | undefined {
    return this.grouper;
  }
}

/** Answers to writes carry values for the records sent, which aren't made into records of their own. */
const keepData = (data: any) => data;

export class Read extends Operation {
  static {
    define(this, 'Dova.data.operation.Read', {
      alias: 'data.operation.read',
      action: 'read',
      isReadOperation: true,
    });
  }
}

export class Create extends Operation {
  static {
    define(this, 'Dova.data.operation.Create', {
      alias: 'data.operation.create',
      action: 'create',
      isCreateOperation: true,
      order: 10,
      recordCreator: keepData,
    });
  }

  override doExecute(): unknown {
    return this.proxy.create(this);
  }
}

export class Update extends Operation {
  static {
    define(this, 'Dova.data.operation.Update', {
      alias: 'data.operation.update',
      action: 'update',
      isUpdateOperation: true,
      order: 20,
      recordCreator: keepData,
    });
  }

  override doExecute(): unknown {
    return this.proxy.update(this);
  }
}

export class Destroy extends Operation {
  static {
    define(this, 'Dova.data.operation.Destroy', {
      alias: 'data.operation.destroy',
      action: 'destroy',
      isDestroyOperation: true,
      order: 30,
      recordCreator: keepData,
    });
  }

  override doExecute(): unknown {
    return this.proxy.erase(this);
  }
}
