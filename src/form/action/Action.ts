import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import type { HttpResponse, RequestOptions } from '../../core/http/Connection';
import { JsonUtil } from '../../core/JsonUtil';
import { isObject, isString } from '../../core/lang';
import type { BasicForm } from '../BasicForm';

type Callback = string | ((this: any, form: BasicForm, action: Action) => unknown) | null;

export interface ActionOptions {
  url: string;
  method: string;
  headers: Record<string, string>;
  /** Sent with the form's values, which they win over. */
  params: Record<string, any> | string | null;
  /** Seconds. */
  timeout: number;
  /** Called with the form and the action. */
  success: Callback;
  failure: Callback;
  scope: any;
  /** Resets the form once the action has succeeded. */
  reset: boolean;
  /** Covers the form until the answer is there: with a text, or with the form's own. */
  waitMsg: string | boolean;
  /** False sends a form that isn't valid. */
  clientValidation: boolean;
  /** False leaves fields out that show only their empty text. */
  submitEmptyText: boolean;
  jsonSubmit: boolean;
  /** The window or frame in which a form sent by the browser shows what comes back. */
  target: string | Element;
  metadata: any;
}

export interface Action extends Partial<ActionOptions> {}

/** Something that a form does with a server, once. */
export class Action extends Base {
  static {
    define(this, 'Dova.form.action.Action', { isRunning: false });
  }

  // What can go wrong

  /** Fields are invalid; nothing was sent. */
  static readonly CLIENT_INVALID = 'client';
  /** The server refuses the values. */
  static readonly SERVER_INVALID = 'server';
  /** No answer came, or none that counts. */
  static readonly CONNECT_FAILURE = 'connect';
  /** The answer has no values for the fields. */
  static readonly LOAD_FAILURE = 'load';

  declare form: BasicForm;
  declare type: string;
  /** From sending until the answer. */
  declare isRunning: boolean;
  /** What the server has answered, as it was sent. */
  declare response?: HttpResponse;
  /** The same as it was read. */
  declare result?: any;
  declare failureType?: string;

  override construct(options?: Partial<Action>): void {
    Object.assign(this, options);
  }

  run(): void {}
  onSuccess(_response?: any): void {}

  /** Ends the action when no answer came. */
  onFailure(response?: HttpResponse): void {
    this.response = response;
    this.failureType ??= Action.CONNECT_FAILURE;
    this.end(false);
  }

  /** Ends the action, unless the form has ended before. */
  end(success: boolean): void {
    if (this.isFormAlive()) {
      this.form.afterAction(this, success);
    }
  }

  isFormAlive(): boolean {
    const { form } = this;
    return !!form && !form.destroying && !form.destroyed;
  }

  /** What the request and its ways back have in common. */
  createCallback(): RequestOptions {
    const timeout = this.timeout || this.form.timeout;
    return {
      success: this.onSuccess,
      failure: this.onFailure,
      scope: this,
      ...(timeout ? { timeout: timeout * 1000 } : {}),
    };
  }

  getUrl(): string | undefined {
    return this.url ?? this.form.url ?? undefined;
  }

  getMethod(): string {
    return (this.method ?? this.form.method ?? 'POST').toUpperCase();
  }

  getParams(_useDataValues?: boolean): Record<string, any> {
    const { params } = this;
    return { ...this.form.baseParams, ...(isString(params) ? readQuery(params) : params) };
  }

  /** Reads the answer. True stands for a success that says no more. */
  processResponse(response: any): any {
    this.response = response;
    this.result = response.status === 204 ? true : this.handleResponse(response);
    return this.result;
  }

  handleResponse(_response: HttpResponse): any {
    return true;
  }

  /** Reads JSON. What is none doesn't come from the form's server, but from a login page or the like: null. */
  readJson(response: HttpResponse): any {
    const result = JsonUtil.decode(response.responseText, true);
    return isObject(result) || result === true ? result : null;
  }
}

/** Pairs of an address by name; a name that comes again has a list. */
function readQuery(query: string): Record<string, any> {
  const params = new URLSearchParams(query);
  const names = [...new Set(params.keys())];
  return Object.fromEntries(
    names.map((name) => {
      const values = params.getAll(name);
      return [name, values.length > 1 ? values : values[0]];
    }),
  );
}
