/*
 * Publishes a function for each configured server method and carries its calls to the server and
 * back. A call becomes a transaction, is registered with `DirectManager`, and is then sent alone
 * or collected with others into one request. `onData` matches the answers to the registered
 * transactions by their `tid`, retries or fails what got no usable response, and runs the
 * callbacks. A transaction stays registered until `answer` has dealt with it, and that
 * registration is what marks a call as still open.
 */
import type { DovaElement } from '../../dom/DovaElement';
import { define } from '../class/define';
import { DelayedTask } from '../DelayedTask';
import type { HttpResponse, RequestOptions } from '../http/Connection';
import { JsonUtil } from '../JsonUtil';
import { isArray, isFunction, isNumber, isObject, isString, tell } from '../lang';
import { type Namespace, namespace } from '../namespace';
import { type DirectEvent, ExceptionEvent, type RemotingEvent } from './DirectEvent';
import { DirectManager, type Stub } from './DirectManager';
import { JsonProvider } from './Provider';
import { RemotingMethod, type RemotingMethodConfig } from './RemotingMethod';
import { Transaction } from './Transaction';

/** Makes functions that call methods of the server, several of them in one request. */
export class RemotingProvider extends JsonProvider {
  static {
    define(this, 'Dova.direct.RemotingProvider', {
      alias: 'direct.remotingprovider',
      type: 'remoting',
      enableBuffer: 10,
      bufferLimit: Number.MAX_VALUE,
      maxRetries: 1,
    });
  }

  declare url: string;
  declare actions: Record<string, RemotingMethodConfig[]>;
  /** Where the functions are put. */
  declare namespace: Namespace;
  declare disableNestedActions?: boolean;
  /** Milliseconds during which calls are collected; true: 10; false or 0: no waiting. */
  declare enableBuffer: number | boolean;
  /**
   * At this many waiting calls the buffer is sent at once: with 3, the third call does not wait
   * for the timer. The default is so large that in practice the timer alone decides.
   */
  declare bufferLimit: number;
  /**
   * Counted for each call, on top of the first sending: with 1, a call goes out twice at most.
   */
  declare maxRetries: number;
  /** Sends the calls as one form parameter, of this name. */
  declare enableUrlEncode?: boolean | string;
  declare callBuffer: Transaction[];
  declare callTask?: DelayedTask;
  declare apiCreated?: boolean;

  static override checkConfig(config: any): boolean {
    return (
      config?.type === 'remoting' &&
      isString(config.url) &&
      (isObject(config.actions) || isArray(config.actions))
    );
  }

  override construct(config?: object): void {
    super.construct(config);
    this.namespace = isString(this.namespace) ? namespace(this.namespace) : (this.namespace ?? window);
    this.callBuffer = [];
  }

  override doConnect(): void {
    // The functions stay in place after a disconnect, so a later connect does not build them
    // again.
    if (!this.apiCreated) {
      this.initAPI();
      this.apiCreated = true;
    }
  }

  /** No call is sent again once nobody is connected; those waiting fail too. */
  override doDisconnect(): void {
    // Timer and buffer are cleared before any callback runs. A call made from a failing callback
    // therefore lands in the new buffer and not in the list being failed. The subscriber count is
    // already 0 here, which keeps `onData` from retrying aborted requests.
    this.callTask?.cancel();
    const waiting = this.callBuffer;
    this.callBuffer = [];
    super.doDisconnect();
    for (const transaction of waiting) {
      this.fail(transaction, this.createTransportEvent(undefined, transaction));
    }
  }

  /** The object at a dotted name below the root, if all of it is there. */
  getNamespace(root: Namespace, path: string): any {
    return path.split('.').reduce((place, name) => place?.[name], root);
  }

  /**
   * For `Users.Admin` this adds `Users` to the root and `Admin` to that, keeps what exists
   * already, and returns the innermost object.
   */
  createNamespaces(root: Namespace, path: string): Namespace {
    return path.split('.').reduce((place, name) => (place[name] ??= {}), root);
  }

  initAPI(): void {
    for (const action of Object.keys(this.actions)) {
      // An action `Users.Admin` normally becomes an object `Admin` inside `Users`; with nesting
      // disabled it is one key that contains the dot.
      const place = this.disableNestedActions
        ? (this.namespace[action] ??= {})
        : (this.getNamespace(this.namespace, action) ?? this.createNamespaces(this.namespace, action));
      for (const config of this.actions[action] as RemotingMethodConfig[]) {
        const method = new RemotingMethod(config);
        const stub = this.createHandler(action, method);
        place[method.name] = stub;
        DirectManager.registerMethod(stub.$name, stub);
      }
    }
  }

  /**
   * The function carries its own description: `PollingProvider.runPoll` reads `directCfg.method`
   * from it to build the argument list.
   */
  createHandler(action: string, method: RemotingMethod): Stub {
    const stub = (...args: any[]) => this.invokeFunction(action, method, args);
    const directCfg = { action, method };
    return Object.assign(stub, {
      $name: `${action}.${method.name}`,
      $directFn: true as const,
      directCfg,
      $directCfg: directCfg,
    });
  }

  invokeFunction(action: string, method: RemotingMethod, args: any[]): void {
    const transaction = this.configureTransaction(action, method, args);
    // A veto comes before registration, so the call leaves nothing behind and its callback is
    // never run.
    if (this.fireEvent('beforecall', this, transaction, method) === false) {
      return;
    }
    // Registered before sending, because `onData` looks calls up in the manager and treats an
    // unknown one as closed.
    DirectManager.addTransaction(transaction);
    if (transaction.isForm) {
      // The form may be given as a framework element, a DOM element or an element id; from here on
      // the transaction holds the DOM element.
      const form = (transaction.form as DovaElement)?.dom ?? transaction.form;
      const element: HTMLFormElement = isString(form) ? document.getElementById(form) : form;
      transaction.form = element;
      transaction.isUpload = element.getAttribute('enctype')?.toLowerCase() === 'multipart/form-data';
      transaction.params = {
        dovaTID: transaction.id,
        dovaAction: action,
        dovaMethod: method.name,
        dovaType: 'rpc',
        dovaUpload: String(transaction.isUpload),
        ...(transaction.metadata ? { dovaMetadata: JsonUtil.encode(transaction.metadata) } : {}),
      };
    }
    transaction.send();
    this.fireEvent('call', this, transaction, method);
  }

  /**
   * A scope is bound only to a callback that is a function. A callback object keeps its own
   * `scope`, which `runCallback` reads.
   */
  configureTransaction(action: string, method: RemotingMethod, args: any[]): Transaction {
    const { form, data, metadata, callback, scope, options } = method.getCallData(args);
    return new Transaction({
      provider: this,
      args,
      action,
      method: method.name,
      form,
      data,
      metadata,
      callbackOptions: options,
      callback: scope && isFunction(callback) ? callback.bind(scope) : callback,
      isForm: !!method.formHandler,
      disableBatching: method.disableBatching,
      ...(options?.timeout === undefined ? {} : { timeout: options.timeout }),
    });
  }

  queueTransaction(transaction: Transaction): void {
    const { enableBuffer } = this;
    // Forms, unbatched methods and calls with a timeout of their own cannot share a request.
    const isAlone = transaction.isForm || transaction.disableBatching || transaction.timeout !== undefined;
    if (isAlone || enableBuffer === false) {
      this.sendTransaction(transaction);
      return;
    }
    this.callBuffer.push(transaction);
    // An `enableBuffer` of 0 gets this far, unlike false, but skips the timer and sends the buffer
    // straight away.
    if (enableBuffer && this.callBuffer.length < this.bufferLimit) {
      this.callTask ??= new DelayedTask(this.combineAndSend, this);
      this.callTask.delay(isNumber(enableBuffer) ? enableBuffer : 10);
    } else {
      this.combineAndSend();
    }
  }

  combineAndSend(): void {
    const waiting = this.callBuffer;
    // The timer can find the buffer empty when the limit has already caused a sending.
    if (waiting.length) {
      this.callBuffer = [];
      // A lone call is unwrapped, so its payload is a plain object and not an array of one.
      this.sendTransaction(waiting.length === 1 ? (waiting[0] as Transaction) : waiting);
    }
  }

  sendTransaction(transaction: Transaction | Transaction[]): void {
    const single = isArray(transaction) ? null : transaction;
    const timeout = single?.timeout ?? this.timeout;
    const request: RequestOptions = {
      url: this.url,
      callback: this.onData,
      scope: this,
      transaction,
      headers: this.getHeaders() ?? undefined,
      ...(timeout === undefined ? {} : { timeout }),
    };
    if (single?.isForm) {
      Object.assign(request, { params: single.params, form: single.form, isUpload: single.isUpload });
    } else {
      const payload = single
        ? this.getPayload(single)
        : (transaction as Transaction[]).map((each) => this.getPayload(each));
      if (this.enableUrlEncode) {
        // True sends the calls under the name `data`; a string is itself the name.
        const name = isString(this.enableUrlEncode) ? this.enableUrlEncode : 'data';
        request.params = { [name]: JsonUtil.encode(payload) };
      } else {
        request.jsonData = payload;
      }
    }
    this.sendAjaxRequest(request);
  }

  getPayload({ action, method, data, id: tid, metadata }: Transaction): object {
    return { action, method, data, type: 'rpc', tid, ...(metadata ? { metadata } : {}) };
  }

  /**
   * Without a failure, each event is finished first, and calls still registered afterwards fail
   * without a retry. A failed request, an unreadable response or one without events leads to the
   * other branch, where calls are retried while retries and a connection remain. With `maxRetries`
   * 1, a count of 0 allows the retry and 1 ends in failure.
   */
  override onData(options: RequestOptions | null, success: boolean, response: HttpResponse): void {
    const events = success ? this.createEvents(response) : [];
    const [first] = events;
    const transactions: Transaction[] = [options?.transaction ?? []].flat();
    const errors: unknown[] = [];
    /** A callback that throws must not strand the calls behind it. */
    const attempt = (run: () => void) => {
      try {
        run();
      } catch (error) {
        errors.push(error);
      }
    };
    if (first && !first.parsingError) {
      for (const event of events) {
        attempt(() => this.finish(event as RemotingEvent));
      }
      for (const transaction of transactions) {
        if (DirectManager.getTransaction(transaction)) {
          const event = new ExceptionEvent({
            code: DirectManager.exceptions.DATA,
            message: 'The response holds no answer to this call',
            tid: transaction.id,
            transaction,
            xhr: response,
          });
          attempt(() => this.fail(transaction, event));
        }
      }
    } else {
      for (const transaction of transactions) {
        const held = DirectManager.getTransaction(transaction);
        if (held && held.retryCount < this.maxRetries && this.isConnected()) {
          held.retry();
        } else {
          attempt(() =>
            this.fail(
              transaction,
              (first as ExceptionEvent) ?? this.createTransportEvent(response, transaction),
            ),
          );
        }
      }
    }
    super.onData(options, success, response);
    // Thrown only after all calls are handled and the request is forgotten; of several errors the
    // first one surfaces.
    if (errors.length) {
      throw errors[0];
    }
  }

  private createTransportEvent(xhr: HttpResponse | undefined, transaction: Transaction): ExceptionEvent {
    return new ExceptionEvent({
      data: null,
      transaction,
      code: DirectManager.exceptions.TRANSPORT,
      message: 'Unable to connect to the server.',
      xhr,
    });
  }

  /** Hands one answer to the call it belongs to. */
  private finish(event: RemotingEvent): void {
    this.fireEvent('data', this, event);
    // An event without a `tid`, or with one that is no longer registered, still fires `data` but
    // reaches no callback.
    this.answer(this.getTransaction(event), event);
  }

  /** Gives a call up. */
  private fail(transaction: Transaction, event: ExceptionEvent): void {
    this.fireEvent('data', this, event);
    this.fireEvent('exception', this, event);
    this.answer(DirectManager.getTransaction(transaction), event);
  }

  private answer(transaction: Transaction | undefined, event: RemotingEvent): void {
    if (transaction) {
      try {
        if (this.fireEvent('beforecallback', this, event, transaction) !== false) {
          this.runCallback(transaction, event);
        }
      } finally {
        // Runs even if the callback throws or a listener vetoes it; otherwise `onData` would take
        // the call for unanswered and fail it as well.
        DirectManager.removeTransaction(transaction);
      }
    }
  }

  getTransaction(event?: DirectEvent): Transaction | undefined {
    return event?.tid === undefined ? undefined : DirectManager.getTransaction(event.tid);
  }

  runCallback(transaction: Transaction, event: RemotingEvent): void {
    const success = !!event.status;
    // Only undefined falls back to `data`, so a result of null, 0 or false reaches the callback as
    // it is.
    const result = event.result === undefined ? event.data : event.result;
    const { callback, callbackOptions } = transaction;
    const args = [result, event, success, callbackOptions];
    if (isFunction(callback)) {
      tell(callback, null, args);
    } else if (callback) {
      const { scope } = callback;
      // The callback for the outcome runs first, then the general one, whatever the outcome.
      tell(callback[success ? 'success' : 'failure'], scope, args);
      tell(callback.callback, scope, args);
    }
  }
}
