import { define } from '../../core/class/define';
import type { Filter } from '../../core/collection/Filter';
import type { Sorter } from '../../core/collection/Sorter';
import { JsonUtil } from '../../core/JsonUtil';
import { isArray, raise } from '../../core/lang';
import { DataRequest } from '../operation/DataRequest';
import type { Action, Operation } from '../operation/Operation';
import { DataProxy, type ProxyOptions } from './DataProxy';

export interface ServerOptions extends ProxyOptions {
  url: string;
  /** Addresses of single actions. */
  api: Partial<Record<Action, any>>;
  extraParams: Record<string, any>;
  timeout: number;
  /** Names of the parameters that tell the server which records are wanted; an empty one leaves its parameter out. */
  pageParam: string;
  startParam: string;
  limitParam: string;
  sortParam: string;
  directionParam: string;
  groupParam: string;
  filterParam: string;
  idParam: string;
  /** Whether the first sorter is sent as two plain parameters. */
  simpleSortMode: boolean;
}

interface Addresses {
  url: string | null;
  api: Partial<Record<Action, any>> | null;
  extraParams: Record<string, any> | null;
}

type Callback = (...args: any[]) => void;

/** Turns operations into requests, and answers into records. */
export class Server extends DataProxy {
  static {
    define(this, 'Dova.data.proxy.Server', {
      alternateClassName: 'Dova.data.ServerProxy',
      config: {
        url: null,
        api: null,
        extraParams: null,
        timeout: 30_000,
        pageParam: 'page',
        startParam: 'start',
        limitParam: 'limit',
        sortParam: 'sort',
        directionParam: 'dir',
        groupParam: 'group',
        filterParam: 'filter',
        idParam: 'id',
        simpleSortMode: false,
      },
    });
  }

  declare getUrl: () => string | null;
  declare getApi: () => Partial<Record<Action, any>> | null;
  declare getExtraParams: () => Record<string, any> | null;
  declare setExtraParams: (params: Record<string, any> | null) => this;
  declare getTimeout: () => number;
  declare getPageParam: () => string;
  declare getStartParam: () => string;
  declare getLimitParam: () => string;
  declare getSortParam: () => string;
  declare getDirectionParam: () => string;
  declare getGroupParam: () => string;
  declare getFilterParam: () => string;
  declare getIdParam: () => string;
  declare setIdParam: (name: string) => this;
  declare getSimpleSortMode: () => boolean;

  override read(operation: Operation): DataRequest {
    return this.doRequest(operation);
  }

  override create(operation: Operation): DataRequest {
    return this.doRequest(operation);
  }

  override update(operation: Operation): DataRequest {
    return this.doRequest(operation);
  }

  override erase(operation: Operation): DataRequest {
    return this.doRequest(operation);
  }

  /** Sends a request; subclasses know how. */
  doRequest(_operation: Operation): DataRequest {
    return raise(`${this.$className} sends no requests`);
  }

  // ---- The request

  buildRequest(operation: Operation): DataRequest {
    const request = new DataRequest({
      action: operation.getAction(),
      operation,
      proxy: this,
      records: operation.getRecords(),
      params: {
        // The other pages of a list are asked for like the first one, but for what is said anew.
        ...operation.formerParams,
        ...(operation.addresses?.extraParams ?? this.getExtraParams()),
        ...this.getParams(operation),
        ...operation.getParams(),
      },
    });
    return request.setUrl(this.buildUrl(request));
  }

  /** What tells the server which records are wanted, and how. */
  getParams(operation: Operation): Record<string, any> {
    const params: Record<string, any> = {};
    if (operation.allowWrite()) {
      return params;
    }
    const { page, start, limit, id } = operation.initialConfig;
    // Functions can't be sent.
    const sorters = (operation.getSorters() ?? []).filter((sorter) => sorter.getProperty());
    const filters = (operation.getFilters() ?? []).filter(
      (filter) => filter.getProperty() || filter.serializer,
    );
    const grouper = operation.getGrouper();
    const add = (name: string | null, value: unknown) => {
      if (name && value !== undefined && value !== null) {
        params[name] = value;
      }
    };
    add(this.getPageParam(), page);
    add(this.getStartParam(), start);
    add(this.getLimitParam(), limit);
    add(this.getIdParam(), id);
    if (grouper) {
      add(this.getGroupParam(), this.encodeSorters([grouper], true));
    }
    const [first] = sorters;
    if (first && this.getSimpleSortMode()) {
      add(this.getSortParam(), first.getProperty());
      add(this.getDirectionParam(), first.getDirection());
    } else if (first) {
      add(this.getSortParam(), this.encodeSorters(sorters));
    }
    if (filters.length) {
      add(this.getFilterParam(), this.encodeFilters(filters));
    }
    return params;
  }

  encodeSorters(sorters: readonly Sorter[], isGrouper?: boolean): unknown {
    const list = sorters.map((sorter) => ({
      property: sorter.getProperty(),
      direction: sorter.getDirection(),
    }));
    return JSON.stringify(isGrouper ? list[0] : list);
  }

  encodeFilters(filters: readonly Filter[]): unknown {
    return JsonUtil.encode(filters.map((filter) => this.serializeFilter(filter)));
  }

  /** Dates go in the form in which their field is saved. */
  protected serializeFilter(filter: Filter): Record<string, unknown> {
    const serialized = filter.serialize();
    const field = this.getModel()?.getField(filter.getProperty());
    const write = (value: unknown): unknown =>
      isArray(value) ? value.map(write) : field ? field.serialize(value) : value;
    return { ...serialized, value: write(serialized.value) };
  }

  /** Where everything is asked for now. Operations that were meant for a former place bring its own. */
  getAddresses(): Addresses {
    return { url: this.getUrl(), api: this.getApi(), extraParams: { ...this.getExtraParams() } };
  }

  /** Where an action is asked for. */
  protected getAddress(action: Action, { api, url }: Addresses = this.getAddresses()): any {
    return api?.[action] ?? url;
  }

  override canRead(): boolean {
    return !!this.getAddress('read');
  }

  buildUrl(request: DataRequest): string {
    const action = request.getAction();
    const address = this.getAddress(action, request.getOperation()?.addresses);
    return address ?? raise(`${this.$className} has no "url" for the action "${action}"`);
  }

  override getPlace(isWhole?: boolean): readonly unknown[] | null {
    const addresses = this.getAddresses();
    const urls = (['create', 'update', 'destroy'] as const).map((action) =>
      this.getAddress(action, addresses),
    );
    const params = Object.entries((isWhole && addresses.extraParams) || {}).sort(([a], [b]) =>
      a < b ? -1 : 1,
    );
    return urls.some(Boolean) ? [...urls, JSON.stringify(params)] : null;
  }

  // ---- The answer

  createRequestCallback(_request: DataRequest, _operation: Operation): Callback {
    return () => undefined;
  }

  processResponse(success: boolean, operation: Operation, _request: DataRequest, response: any): void {
    if (operation.aborted || this.destroyed) {
      return;
    }
    if (!success) {
      this.setException(operation, response);
      this.fireEvent('exception', this, response, operation);
      operation.finish(null);
      return;
    }
    const { recordCreator, action, records } = operation;
    // Of a changed node servers also tell what only the page knows, such as whether it's open.
    const sent = action === 'create' || (action === 'update' && !records?.[0]?.isNode) ? records : null;
    const result = this.getReader().read(this.extractResponseData(response), { recordCreator, sent });
    if (!result.success) {
      operation.setException(result.getMessage() ?? undefined);
      this.fireEvent('exception', this, response, operation);
    }
    operation.finish(result);
  }

  /** What the reader gets of an answer. */
  extractResponseData(response: any): any {
    return response;
  }

  /** Marks an operation as failed, with what the transport reports. */
  setException(operation: Operation, response: any): void {
    operation.setException({ status: response?.status, statusText: response?.statusText, response });
  }

  protected operationOf(given?: DataRequest | Operation): Operation | undefined {
    return given?.getOperation?.();
  }
}
