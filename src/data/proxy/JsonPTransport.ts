import { Base } from '../../core/class/Base';
import { define, instanceOf } from '../../core/class/define';
import { id as makeId, urlAppend } from '../../core/lang';
import { ObjectUtil } from '../../core/ObjectUtil';

export interface ScriptRequestOptions {
  url: string;
  params?: Record<string, any> | null;
  /** Name of the parameter that tells the server which function to call. */
  callbackKey?: string;
  timeout?: number;
  disableCaching?: boolean;
  callback?: (success: boolean, data: any, errorType?: string) => void;
  scope?: any;
}

export interface ScriptRequest {
  id: string;
  script: HTMLScriptElement;
  timer: number;
  errorType?: 'timeout' | 'error' | 'abort';
  end: (success: boolean, data?: any) => void;
}

/** Loads data by script elements, whose code calls a function of the page. */
class JsonPClass extends Base {
  static {
    define(this, 'Dova.data.JsonP', { singleton: true });
  }

  request(options: ScriptRequestOptions): ScriptRequest {
    const {
      url,
      params,
      callbackKey = 'callback',
      timeout = 30_000,
      disableCaching,
      callback,
      scope,
    } = options;
    const name = makeId(null, 'dovaCallback').replace(/\W/g, '');
    const query = { ...params, ...(disableCaching ? { _dc: Date.now() } : {}), [callbackKey]: name };
    const script = document.createElement('script');
    const request: ScriptRequest = {
      id: name,
      script,
      timer: window.setTimeout(() => {
        request.errorType = 'timeout';
        request.end(false);
      }, timeout),
      end: (success, data) => {
        clearTimeout(request.timer);
        // A late answer still calls the function, which must be there.
        (window as any)[name] = () => delete (window as any)[name];
        if (success) {
          delete (window as any)[name];
        }
        script.remove();
        request.end = () => undefined;
        if (request.errorType !== 'abort') {
          callback?.call(scope, success, data, request.errorType);
        }
      },
    };
    (window as any)[name] = (data: unknown) => request.end(true, data);
    script.onerror = () => {
      request.errorType = 'error';
      request.end(false);
    };
    script.src = urlAppend(url, ObjectUtil.toQueryString(query));
    document.head.appendChild(script);
    return request;
  }

  abort(request?: ScriptRequest | null): void {
    if (request) {
      request.errorType = 'abort';
      request.end(false);
    }
  }
}

export const JsonPTransport = instanceOf(JsonPClass);
