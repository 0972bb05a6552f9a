import { define } from '../../core/class/define';
import { DirectManager } from '../../core/direct/DirectManager';
import { isFunction, isString, raise } from '../../core/lang';
import type { DataRequest } from '../operation/DataRequest';
import type { Action, Operation } from '../operation/Operation';
import { Server } from './Server';

/** Loads and saves through functions that a server has published. */
export class Direct extends Server {
  static {
    define(this, 'Dova.data.proxy.Direct', {
      alias: 'proxy.direct',
      alternateClassName: 'Dova.data.DirectProxy',
      methodsResolved: false,
      config: { directFn: null, paramOrder: null, paramsAsHash: true, metadata: null, encoding: null },
    });
  }

  declare getDirectFn: () => any;
  declare setDirectFn: (fn: unknown) => this;
  declare getParamOrder: () => string[] | null;
  declare getParamsAsHash: () => boolean;
  declare getMetadata: () => object | null;
  declare methodsResolved: boolean;
  /** Operations whose results nobody wants any more. */
  declare canceledOperations: Record<string, true>;

  override construct(config?: object): void {
    this.canceledOperations = {};
    super.construct(config);
  }

  applyParamOrder(order: string | string[] | null): string[] | null {
    return isString(order) ? order.split(/[\s,|]/).filter(Boolean) : order;
  }

  updateApi(): void {
    this.methodsResolved = false;
  }

  updateDirectFn(): void {
    this.methodsResolved = false;
  }

  resolveMethods(): void {
    const [directFn, api] = [this.getDirectFn(), this.getApi()];
    if (directFn) {
      const method = DirectManager.parseMethod(directFn);
      this.setDirectFn(isFunction(method) ? method : raise(`Cannot resolve directFn ${directFn}`));
    }
    if (api) {
      this.setConfig('api', DirectManager.resolveApi(api, this));
    }
    this.methodsResolved = true;
  }

  override doRequest(operation: Operation): DataRequest {
    const request = this.buildRequest(operation);
    const action = request.getAction();
    const fn = this.getAddress(action);
    const writer = this.getWriter();
    if (operation.allowWrite()) {
      writer.write(request);
    }
    if (!fn) {
      return raise(`No remote function for the action "${action}"`);
    }
    const args = fn.directCfg.method.getArgs({
      params: action === 'read' ? request.getParams() : request.getJsonData(),
      allowSingle: writer.getAllowSingle(),
      paramOrder: this.getParamOrder(),
      paramsAsHash: this.getParamsAsHash(),
      paramsAsArray: true,
      metadata: this.getMetadata(),
      callback: this.createRequestCallback(request, operation),
      scope: this,
    });
    request.setConfig({ args, directFn: fn });
    fn.apply(window, args);
    return request;
  }

  protected override getAddress(action: Action): any {
    if (!this.methodsResolved) {
      this.resolveMethods();
    }
    return this.getApi()?.[action] ?? this.getDirectFn();
  }

  override createRequestCallback(request: DataRequest, operation: Operation) {
    return (_result: unknown, event: any) => {
      const isCanceled = this.canceledOperations[operation.id];
      delete this.canceledOperations[operation.id];
      if (!isCanceled) {
        this.processResponse(event.status, operation, request, event);
      }
    };
  }

  override extractResponseData(event: any): any {
    return event.result === undefined ? event.data : event.result;
  }

  override setException(operation: Operation, event: any): void {
    operation.setException(event.message);
  }

  /** Calls have no address. */
  override buildUrl(_request: DataRequest): string {
    return '';
  }

  /** The call goes on, but its result is dropped. */
  override abort(given?: DataRequest | Operation): void {
    const operation = this.operationOf(given);
    if (operation && !operation.isComplete()) {
      operation.markAborted();
      this.canceledOperations[operation.id] = true;
    }
  }
}
