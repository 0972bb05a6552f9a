/*
 * Polls a server on a timer and turns its answers into events. Connecting starts the repeating
 * task, and each run either calls a remote function or sends an Ajax request. Both ways end in
 * `onData`, which fires `data` for an event and also `exception` when its status is false. The
 * task is made during construction, so the interval can be read and changed before the first
 * connection.
 */
import { define } from '../class/define';
import type { HttpResponse, RequestOptions } from '../http/Connection';
import { isFunction, isString } from '../lang';
import { type RunnableTask, TaskManager } from '../TaskRunner';
import { ExceptionEvent, type RemotingEvent } from './DirectEvent';
import { DirectManager, type Stub } from './DirectManager';
import { JsonProvider } from './Provider';

/** Asks the server for events again and again. */
export class PollingProvider extends JsonProvider {
  static {
    define(this, 'Dova.direct.PollingProvider', {
      alias: 'direct.pollingprovider',
      type: 'polling',
      interval: 3000,
    });
  }

  declare interval: number;
  declare url?: string | Stub | null;
  declare pollFn?: string | Stub;
  declare baseParams?: Record<string, unknown>;
  declare pollTask: RunnableTask | null;

  static override checkConfig(config: any): boolean {
    return config?.type === 'polling' && !!(config.url || config.pollFn);
  }

  override construct(config?: object): void {
    super.construct(config);
    this.pollTask = TaskManager.newTask({
      run: this.runPoll,
      interval: this.interval,
      scope: this,
      args: [],
    });
  }

  override doConnect(): void {
    if (isString(this.pollFn)) {
      this.pollFn = DirectManager.parseMethod(this.pollFn);
    } else if (isFunction(this.url)) {
      this.pollFn = this.url as Stub;
      // The function now lives in `pollFn`; on a later connect neither branch applies and it is
      // used as it is.
      this.url = null;
    }
    if (this.pollFn || this.url) {
      // `connect` raises the subscriber count after this method, so `isConnected()` is still false
      // here on a first connect: the interval is stored without a restart, and `start` follows.
      this.setInterval(this.interval);
      this.pollTask?.start();
    }
  }

  override doDisconnect(): void {
    this.pollTask?.stop();
  }

  getInterval(): number {
    return (this.pollTask as RunnableTask).interval;
  }

  setInterval(milliseconds: number): void {
    this.interval = milliseconds;
    const task = this.pollTask as RunnableTask;
    task.interval = milliseconds;
    if (this.isConnected()) {
      task.restart(milliseconds);
    }
  }

  runPoll(): void {
    // A listener that returns false skips this one poll; the task itself keeps running.
    if (this.fireEvent('beforepoll', this) === false) {
      return;
    }
    const { pollFn, baseParams, timeout } = this;
    if (isFunction(pollFn)) {
      const { method } = (pollFn as Stub).directCfg;
      (pollFn as Stub)(...method.getArgs({ params: baseParams ?? {}, callback: this.onPollFn, scope: this }));
    } else {
      this.sendAjaxRequest({
        url: this.url as string,
        callback: this.onData,
        scope: this,
        params: baseParams,
        headers: this.getHeaders() ?? undefined,
        ...(timeout === undefined ? {} : { timeout }),
      });
    }
    this.fireEvent('poll', this);
  }

  onPollFn(result: any, _event: RemotingEvent, success: boolean): void {
    // A result that is already decoded passes through `parseResponse` unchanged, since that
    // decodes only non-empty strings.
    this.onData(null, success, { responseText: result } as HttpResponse);
  }

  override onData(options: RequestOptions | null, success: boolean, response: HttpResponse): void {
    if (this.destroyed) {
      return;
    }
    if (success) {
      for (const event of this.createEvents(response)) {
        this.fireEvent('data', this, event);
        if (event.status === false) {
          this.fireEvent('exception', this, event);
        }
      }
    } else {
      const event = new ExceptionEvent({
        data: null,
        code: DirectManager.exceptions.TRANSPORT,
        message: 'Unable to connect to the server.',
        xhr: response,
      });
      this.fireEvent('data', this, event);
      this.fireEvent('exception', this, event);
    }
    super.onData(options, success, response);
  }

  override destroy(): void {
    super.destroy();
    // Cleared last, because the forced disconnect inside `super.destroy()` still needs the task to
    // stop it.
    this.pollTask = null;
  }
}
