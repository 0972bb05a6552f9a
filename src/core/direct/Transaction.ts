import { Base } from '../class/Base';
import { define } from '../class/define';
import { apply } from '../lang';
import type { RemotingProvider } from './RemotingProvider';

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
  declare form?: any;
  declare data?: any;
  declare metadata?: any;
  declare callbackOptions?: any;
  declare callback?: any;
  declare isForm?: boolean;
  declare isUpload?: boolean;
  declare params?: Record<string, unknown>;
  declare disableBatching?: boolean;
  declare timeout?: number;

  override construct(config?: object): void {
    apply(this, config);
    this.id = ++count;
    this.tid = this.id;
    this.retryCount = 0;
  }

  send(): void {
    this.provider.queueTransaction(this);
  }

  retry(): void {
    this.retryCount++;
    this.send();
  }

  getProvider(): RemotingProvider {
    return this.provider;
  }
}
