import { define } from '../../core/class/define';
import type { Filter } from '../../core/collection/Filter';
import { JsonUtil } from '../../core/JsonUtil';
import { urlAppend } from '../../core/lang';
import { ObjectUtil } from '../../core/ObjectUtil';
import type { DataRequest } from '../operation/DataRequest';
import type { Operation } from '../operation/Operation';
import { JsonPTransport, type ScriptRequestOptions } from './JsonPTransport';
import { Server } from './Server';

/** Loads by script elements, which may come from other origins. */
export class JsonP extends Server {
  static {
    define(this, 'Dova.data.proxy.JsonP', {
      alias: ['proxy.jsonp', 'proxy.scripttag'],
      alternateClassName: 'Dova.data.ScriptTagProxy',
      config: {
        callbackKey: 'callback',
        recordParam: 'records',
        autoAppendParams: true,
        filterParam: 'filters',
      },
    });
  }

  declare getCallbackKey: () => string;
  /** Name of the parameter that has the records of a write. */
  declare getRecordParam: () => string;
  /** Whether the parameters go into the address. */
  declare getAutoAppendParams: () => boolean;
  /** The latest request, until it is answered. */
  declare lastRequest?: DataRequest | null;

  override doRequest(operation: Operation): DataRequest {
    const request = this.buildRequest(operation);
    const params = request.getParams();
    request.setConfig({
      callbackKey: this.getCallbackKey(),
      timeout: this.getTimeout(),
      scope: this,
      disableCaching: false,
      callback: this.createRequestCallback(request, operation),
    });
    if (this.getAutoAppendParams()) {
      request.setParams({});
    }
    this.lastRequest = request;
    request.setRawRequest(JsonPTransport.request(request.getCurrentConfig() as ScriptRequestOptions));
    request.setParams(params);
    return request;
  }

  override createRequestCallback(request: DataRequest, operation: Operation) {
    return (success: boolean, data: any, _errorType?: string) => {
      if (this.lastRequest === request) {
        this.lastRequest = null;
      }
      this.processResponse(success, operation, request, data);
    };
  }

  override setException(operation: Operation): void {
    operation.setException(operation.getRequest()?.getRawRequest()?.errorType);
  }

  /** Filters become parameters of their own. */
  override encodeFilters(filters: readonly Filter[]): unknown {
    return filters.map((filter) => this.serializeFilter(filter));
  }

  override buildUrl(request: DataRequest): string {
    const url = super.buildUrl(request);
    const operation = request.getOperation();
    const writer = this.getWriter();
    if (operation.allowWrite()) {
      writer.write(request);
    }
    const { filters, ...params } = request.getParams();
    for (const { property, value } of filters ?? []) {
      if (value) {
        params[property] = value;
      }
    }
    const records = request.getRecords();
    if (records?.length && !writer.getEncode()) {
      params[this.getRecordParam()] = this.encodeRecords(records);
    }
    request.setParams(params);
    return this.getAutoAppendParams() ? urlAppend(url, ObjectUtil.toQueryString(params)) : url;
  }

  /** A text for each record. */
  encodeRecords(records: readonly any[]): string[] {
    return records.map((record) => JsonUtil.encode(record.getData()));
  }

  /** Without a request, the latest one ends. */
  override abort(given?: DataRequest | Operation): void {
    const request: DataRequest | null | undefined = !given
      ? this.lastRequest
      : given.isDataRequest
        ? (given as DataRequest)
        : (given as Operation).getRequest();
    if (request) {
      request.getOperation().markAborted();
      JsonPTransport.abort(request.getRawRequest());
      if (this.lastRequest === request) {
        this.lastRequest = null;
      }
    }
  }
}
