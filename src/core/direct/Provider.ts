/*
 * Counts the users of a server connection, opening it for the first and closing it after the last.
 * Requests in flight are kept by id, so that closing can abort them and an answer can strike them
 * off. The JSON variant turns a response into a list of events for its subclasses, with unreadable
 * text and untyped entries becoming exception events instead of errors thrown.
 */
import { create, define } from '../class/define';
import type { AnyClass, ClassBody } from '../class/types';
import { Ajax, type HttpRequest, type HttpResponse, type RequestOptions } from '../http/Connection';
import { JsonUtil } from '../JsonUtil';
import { id, isObject, isString } from '../lang';
import { Observable } from '../Observable';
import { type DirectEvent, ExceptionEvent } from './DirectEvent';
import { DirectManager } from './DirectManager';

/** A connection to a server's methods or events. */
export class Provider extends Observable {
  static {
    define(this, 'Dova.direct.Provider', {
      alias: 'direct.provider',
      $configPrefixed: false,
      $configStrict: false,
      isProvider: true,
      subscribers: 0,
      config: { headers: null },
    });
  }

  declare readonly isProvider: true;
  declare id: string;
  declare type?: string;
  declare timeout?: number;
  declare getHeaders: () => Record<string, string> | null;
  declare subscribers: number;
  declare requests: Record<string, HttpRequest>;

  /** Whether a config describes a provider of this class. */
  static checkConfig(_config: any): boolean {
    return false;
  }

  static override onClassExtended(subclass: AnyClass, body?: unknown): void {
    const { type } = body as ClassBody;
    // A class body without a `type`, like that of `JsonProvider`, is not registered with the
    // manager.
    if (type) {
      DirectManager.addProviderClass(type, subclass);
    }
  }

  override construct(config?: object): void {
    this.requests = {};
    this.initConfig(config);
    this.id ??= id(null, 'provider-');
    this.initListeners();
  }

  isConnected(): boolean {
    return this.subscribers > 0;
  }

  /**
   * Two calls open the connection once and leave the count at 2, so two plain disconnects are
   * needed to close it. The count rises last: `doConnect` and listeners of `connect` still see an
   * unconnected provider the first time.
   */
  connect(): void {
    if (this.subscribers === 0) {
      this.doConnect();
      this.fireEvent('connect', this);
    }
    this.subscribers++;
  }

  doConnect(): void {}

  disconnect(force?: boolean): void {
    if (this.subscribers > 0 || force) {
      // From 2 a plain call goes to 1 and closes nothing; a forced one goes to 0 and runs
      // `doDisconnect`, even if the count was 0 already.
      this.subscribers = force ? 0 : this.subscribers - 1;
      if (this.subscribers === 0) {
        this.doDisconnect();
        this.fireEvent('disconnect', this);
      }
    }
  }

  doDisconnect(): void {
    const { requests } = this;
    // Swapped before the aborts, so whatever changes `requests` meanwhile does not touch the list
    // being walked.
    this.requests = {};
    for (const request of Object.values(requests)) {
      request.abort();
    }
  }

  sendAjaxRequest(options: RequestOptions): HttpRequest | null {
    const request = Ajax.request(options);
    if (request?.id) {
      this.requests[request.id] = request;
    }
    return request;
  }

  /** The answer to a request, or the news that there is none. */
  onData(_options: RequestOptions | null, _success: boolean, response: HttpResponse): void {
    const requestId = response?.request?.id;
    if (requestId) {
      delete this.requests[requestId];
    }
  }

  override destroy(): void {
    this.disconnect(true);
    super.destroy();
  }
}

/** A provider whose server answers in JSON. */
export class JsonProvider extends Provider {
  static {
    define(this, 'Dova.direct.JsonProvider', { alias: 'direct.jsonprovider' });
  }

  parseResponse(response: HttpResponse): any {
    const text = response?.responseText as unknown;
    return isString(text) && text ? JsonUtil.decode(text) : text;
  }

  /**
   * An array of two entries gives two events, a single object one; empty text, null or a bare
   * number gives none. A decoding failure gives one event marked `parsingError`, which the
   * remoting provider checks before it decides on a retry.
   */
  createEvents(response: HttpResponse): DirectEvent[] {
    let data: any;
    try {
      data = this.parseResponse(response);
    } catch (error) {
      const event = new ExceptionEvent({
        data: error,
        xhr: response,
        code: DirectManager.exceptions.PARSE,
        message: `Error parsing json response: \n\n ${error}`,
        parsingError: true,
      });
      return [event];
    }
    if (!data || typeof data !== 'object') {
      return [];
    }
    return [data].flat().map((entry) => this.createEvent(entry));
  }

  createEvent(entry: any): DirectEvent {
    if (!isObject(entry) || !('type' in entry)) {
      return new ExceptionEvent({
        data: entry,
        code: DirectManager.exceptions.DATA,
        message: 'Invalid data: event type is not specified',
      });
    }
    return create(`direct.${entry.type}`, entry);
  }
}
