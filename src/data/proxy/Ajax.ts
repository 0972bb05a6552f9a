import { define } from '../../core/class/define';
import { Ajax as connection } from '../../core/http/Connection';
import type { DataRequest } from '../operation/DataRequest';
import type { Operation } from '../operation/Operation';
import { Server } from './Server';

/** Loads and saves over HTTP. */
export class Ajax extends Server {
  static {
    define(this, 'Dova.data.proxy.Ajax', {
      alias: 'proxy.ajax',
      alternateClassName: ['Dova.data.HttpProxy', 'Dova.data.AjaxProxy'],
      config: {
        headers: null,
        withCredentials: false,
        actionMethods: {
          $value: { read: 'GET', create: 'POST', update: 'PUT', destroy: 'DELETE' },
          // Whoever names one leaves the others as they are.
          merge: (given: object | null, inherited: object | null) => ({ ...inherited, ...given }),
        },
      },
    });
  }

  declare getHeaders: () => Record<string, string> | null;
  declare getWithCredentials: () => boolean;
  declare getActionMethods: () => Record<string, string>;

  override doRequest(operation: Operation): DataRequest {
    const request = this.buildRequest(operation);
    if (operation.allowWrite()) {
      this.getWriter().write(request);
    }
    const [jsonData, xmlData] = [request.getJsonData(), request.getXmlData()];
    request.setRawRequest(
      connection.request({
        url: request.getUrl(),
        method: this.getActionMethods()[operation.getAction()],
        params: request.getParams(),
        ...(jsonData === null ? {} : { jsonData }),
        ...(xmlData === null ? {} : { xmlData }),
        headers: this.getHeaders() ?? undefined,
        timeout: this.getTimeout(),
        withCredentials: this.getWithCredentials(),
        callback: this.createRequestCallback(request, operation),
      }),
    );
    return request;
  }

  override createRequestCallback(request: DataRequest, operation: Operation) {
    return (_options: unknown, success: boolean, response: any) =>
      this.processResponse(success, operation, request, response);
  }

  override abort(given?: DataRequest | Operation): void {
    const operation = this.operationOf(given);
    operation?.markAborted();
    const request = given?.isDataRequest ? given : operation?.getRequest();
    if (request?.getRawRequest()) {
      connection.abort(request.getRawRequest());
    }
  }
}
