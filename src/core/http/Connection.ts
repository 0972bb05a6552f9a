import type { DovaElement } from '../../dom/DovaElement';
import { define, instanceOf } from '../class/define';
import { Evented } from '../Evented';
import { JsonUtil } from '../JsonUtil';
import { id, isString, tell, urlAppend } from '../lang';
import { ObjectUtil } from '../ObjectUtil';

export interface RequestOptions {
  url?: string;
  method?: string;
  params?: Record<string, any> | string | null;
  jsonData?: any;
  xmlData?: any;
  headers?: Record<string, string>;
  /** A form element or its id. */
  form?: string | HTMLFormElement | DovaElement | null;
  /** Sends the form as a file upload. */
  isUpload?: boolean;
  timeout?: number;
  withCredentials?: boolean;
  username?: string;
  password?: string;
  /** "arraybuffer", "blob" or "document". */
  responseType?: XMLHttpRequestResponseType;
  binary?: boolean;
  /** Waits for the answer, holding the page up. */
  async?: boolean;
  callback?: (options: RequestOptions, success: boolean, response: HttpResponse) => void;
  success?: (response: HttpResponse, options: RequestOptions) => void;
  failure?: (response: HttpResponse, options: RequestOptions) => void;
  scope?: any;
  /** Whatever else the caller wants to have again in its callbacks. */
  [context: string]: any;
}

export interface HttpRequest {
  id: string;
  options: RequestOptions;
  xhr: XMLHttpRequest;
  timedOut: boolean;
  aborted: boolean;
  /** Why it couldn't even be sent. */
  error?: Error;
  abort(): void;
}

export interface HttpResponse {
  request: HttpRequest;
  requestId: string;
  /** 0 when nothing came. */
  status: number;
  statusText: string;
  responseText: string;
  responseXML?: Document | null;
  response?: unknown;
  getResponseHeader(name: string): string | null;
  getAllResponseHeaders(): string;
  timedout?: boolean;
  aborted?: boolean;
}

const encodeParams = (params: RequestOptions['params']) =>
  isString(params) ? params : ObjectUtil.toQueryString(params);

/** Sends HTTP requests and reports how they went. */
export class Connection extends Evented {
  static {
    define(this, 'Dova.data.Connection', {
      requests: null,
      config: {
        url: null,
        method: null,
        timeout: 30_000,
        autoAbort: false,
        disableCaching: false,
        disableCachingParam: '_dc',
        extraParams: null,
        defaultHeaders: null,
        withCredentials: false,
      },
    });
  }

  declare getUrl: () => string | null;
  declare getMethod: () => string | null;
  declare getTimeout: () => number;
  declare getAutoAbort: () => boolean;
  declare getDisableCaching: () => boolean;
  declare setDisableCaching: (isDisabled: boolean) => this;
  declare getDisableCachingParam: () => string;
  declare getExtraParams: () => Record<string, any> | null;
  declare getDefaultHeaders: () => Record<string, string> | null;
  declare setDefaultHeaders: (headers: Record<string, string> | null) => this;
  declare getWithCredentials: () => boolean;
  /** Requests under way, by id. */
  declare requests: Map<string, HttpRequest>;
  declare private latest?: HttpRequest;

  override construct(config?: object): void {
    this.requests = new Map();
    super.construct(config);
  }

  request(options: RequestOptions = {}): HttpRequest | null {
    if (this.fireEvent('beforerequest', this, options) === false) {
      tell(options.callback, options.scope, [options, false]);
      return null;
    }
    if (options.autoAbort ?? this.getAutoAbort()) {
      this.abort();
    }
    const xhr = new XMLHttpRequest();
    const request: HttpRequest = {
      id: id(null, 'request-'),
      options,
      xhr,
      timedOut: false,
      aborted: false,
      abort: () => this.abort(request),
    };
    const isAsync = options.async !== false;
    this.requests.set(request.id, request);
    this.latest = request;
    try {
      this.send(request, isAsync);
    } catch (error) {
      request.error = error as Error;
      if (isAsync) {
        // Nobody has the request yet.
        setTimeout(() => this.complete(request));
      }
    }
    if (!isAsync) {
      this.complete(request);
    }
    return request;
  }

  private send(request: HttpRequest, isAsync: boolean): void {
    const { options, xhr } = request;
    const { url, method, body, contentType } = this.prepare(options);
    xhr.open(method, url, isAsync, options.username, options.password);
    xhr.withCredentials = options.withCredentials ?? this.getWithCredentials();
    const { origin } = Object.assign(document.createElement('a'), { href: url });
    // Other origins would have to allow it first, also for what anybody may read.
    const isOwn = xhr.withCredentials || origin === self.origin;
    const headers: Record<string, string> = {
      ...(contentType ? { 'Content-Type': contentType } : {}),
      ...(isOwn ? { 'X-Requested-With': 'XMLHttpRequest' } : { Accept: 'application/json, */*' }),
      ...this.getDefaultHeaders(),
      ...options.headers,
    };
    for (const name of Object.keys(headers)) {
      if (headers[name] != null) {
        xhr.setRequestHeader(name, headers[name]);
      }
    }
    if (isAsync) {
      // Files may be on their way for minutes.
      xhr.timeout = options.timeout ?? this.getTimeout() * (options.isUpload ? 20 : 1);
      xhr.responseType = options.binary ? 'arraybuffer' : (options.responseType ?? '');
      xhr.onload = () => this.complete(request);
      xhr.onerror = () => this.complete(request);
      xhr.ontimeout = () => {
        request.timedOut = true;
        this.complete(request);
      };
    }
    xhr.send(body);
  }

  /** Cancels a request, or the latest; its callbacks run at once and report failure. */
  abort(request: HttpRequest | undefined = this.latest): void {
    if (request && this.requests.has(request.id)) {
      request.aborted = true;
      // Forgotten first, so that callbacks see a connection without it.
      this.requests.delete(request.id);
      request.xhr.onload = null;
      request.xhr.abort();
      this.report(request);
    }
  }

  isLoading(request?: HttpRequest): boolean {
    return request ? this.requests.has(request.id) : this.requests.size > 0;
  }

  /** Address, method and body as the options ask. The form is read now: callers may remove it at once. */
  private prepare(options: RequestOptions) {
    const form = findForm(options.form);
    const extra = this.getExtraParams();
    let params = encodeParams(options.params);
    if (extra) {
      params = [params, encodeParams(extra)].filter(Boolean).join('&');
    }
    let url = options.url ?? form?.getAttribute('action') ?? this.getUrl() ?? '';
    let body: XMLHttpRequestBodyInit | null = null;
    let contentType = '';
    if (form && options.isUpload) {
      const data = new FormData(form);
      for (const [name, value] of new URLSearchParams(params)) {
        data.append(name, value);
      }
      body = data;
    } else if (options.jsonData !== undefined || options.xmlData !== undefined) {
      const { jsonData, xmlData } = options;
      const isJson = jsonData !== undefined;
      const data = isJson ? jsonData : xmlData;
      body = isString(data)
        ? data
        : isJson
          ? JsonUtil.encode(data)
          : new XMLSerializer().serializeToString(data);
      contentType = isJson ? 'application/json' : 'text/xml';
      url = urlAppend(url, params);
    } else {
      if (form) {
        const fields = new URLSearchParams([...new FormData(form)].filter(isText)).toString();
        params = [fields, params].filter(Boolean).join('&');
      }
      if (params) {
        body = params;
        contentType = 'application/x-www-form-urlencoded; charset=UTF-8';
      }
    }
    const method = (
      options.method ??
      this.getMethod() ??
      (body === null && !form ? 'GET' : 'POST')
    ).toUpperCase();
    const isRead = method === 'GET' || method === 'HEAD';
    // Servers needn't look into the body of a DELETE, and whoever wants one for a PUT gives data or a form.
    const takesBody = method === 'POST' || (!!form && !isRead && method !== 'DELETE');
    if (!takesBody && isString(body) && contentType.startsWith('application/x-www')) {
      url = urlAppend(url, body);
      body = null;
      contentType = '';
    }
    if (isRead && (options.disableCaching ?? this.getDisableCaching())) {
      url = urlAppend(url, `${this.getDisableCachingParam()}=${Date.now()}`);
    }
    return { url, method, body, contentType };
  }

  private complete(request: HttpRequest): void {
    if (this.requests.delete(request.id)) {
      this.report(request);
    }
  }

  private report(request: HttpRequest): void {
    const { options } = request;
    const response = responseOf(request);
    const { status } = response;
    const success =
      !request.aborted && !request.timedOut && ((status >= 200 && status < 300) || status === 304);
    if (this.latest === request) {
      this.latest = undefined;
    }
    this.fireEvent(success ? 'requestcomplete' : 'requestexception', this, response, options);
    tell(options[success ? 'success' : 'failure'], options.scope, [response, options]);
    tell(options.callback, options.scope, [options, success, response]);
  }
}

const isText = (field: [string, FormDataEntryValue]): field is [string, string] => isString(field[1]);

function findForm(form: RequestOptions['form']): HTMLFormElement | null {
  return isString(form)
    ? (document.getElementById(form) as HTMLFormElement)
    : ((form as DovaElement | null)?.dom ?? form ?? null);
}

function responseOf(request: HttpRequest): HttpResponse {
  const { xhr, timedOut, aborted, error } = request;
  const isText = xhr.responseType === '' || xhr.responseType === 'text';
  const failed = timedOut || aborted;
  return {
    request,
    requestId: request.id,
    status: failed ? 0 : xhr.status,
    statusText: timedOut
      ? 'communication failure'
      : aborted
        ? 'transaction aborted'
        : xhr.statusText || (error?.message ?? ''),
    responseText: isText && !failed ? xhr.responseText : '',
    responseXML: isText && !failed ? xhr.responseXML : null,
    response: failed ? null : xhr.response,
    getResponseHeader: (name) => xhr.getResponseHeader(name),
    getAllResponseHeaders: () => xhr.getAllResponseHeaders(),
    ...(timedOut ? { timedout: true } : {}),
    ...(aborted ? { aborted: true } : {}),
  };
}

class AjaxClass extends Connection {
  static {
    define(this, 'Dova.Ajax', { singleton: true, autoAbort: false });
  }
}

/** The connection that the whole page shares. */
export const Ajax = instanceOf(AjaxClass);
