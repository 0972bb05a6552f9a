/*
 * Holds the state of one remote call and passes it to its provider's queue, for the first sending
 * as for a retry. The provider reads the fields to build the request and later to run the
 * callback.
 */
import { Base } from '../class/Base';
import { define } from '../class/define';
import type { RequestOptions } from '../http/Connection';
import { apply } from '../lang';
import type { Callback } from '../timers';
import type { RemotingProvider } from './RemotingProvider';

/** What hears of the outcome of a call. */
export type CallHandler =
  Callback | { success?: Callback; failure?: Callback; callback?: Callback; scope?: unknown };

let count = 0;

/** One remote call on its way. */
export class Transaction extends Base {
  static {
    define(this, 'Dova.direct.Transaction', { alias: 'direct.transaction' });
  }

  declare id: number;
  declare tid: number;
  declare retryCount: number;
  declare provider: RemotingProvider;
  declare args: any[];
  declare action: string;
  declare method: string;
  declare form?: RequestOptions['form'];
  /** Values by position, or by name. */
  declare data?: unknown[] | Record<string, unknown> | null;
  declare metadata?: unknown[] | Record<string, unknown> | null;
  /** What the callback gets back. */
  declare callbackOptions?: unknown;
  declare callback?: CallHandler | null;
  declare isForm?: boolean;
  declare isUpload?: boolean;
  declare params?: Record<string, unknown>;
  declare disableBatching?: boolean;
  declare timeout?: number;

  override construct(config?: object): void {
    apply(this, config);
    // Set after the config is applied, so a configured id cannot replace the counter's. The first
    // transaction gets 1, the next 2.
    this.id = ++count;
    this.tid = this.id;
    this.retryCount = 0;
  }

  send(): void {
    this.provider.queueTransaction(this);
  }

  retry(): void {
    // Id and `tid` stay the same, so the answer to a repeated sending still finds the registered
    // call.
    this.retryCount++;
    this.send();
  }

  getProvider(): RemotingProvider {
    return this.provider;
  }
}
