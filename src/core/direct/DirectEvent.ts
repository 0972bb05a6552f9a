import { Base } from '../class/Base';
import { define } from '../class/define';
import type { HttpResponse } from '../http/Connection';
import { apply } from '../lang';
import { DirectManager } from './DirectManager';
import type { Transaction } from './Transaction';

/** Something that a server has to tell. */
export class DirectEvent extends Base {
  static {
    define(this, 'Dova.direct.Event', { alias: 'direct.event', status: true });
  }

  declare type: string;
  declare name?: string;
  declare data?: any;
  declare status: boolean;
  [field: string]: any;

  override construct(config?: object): void {
    apply(this, config);
  }

  getName(): string | undefined {
    return this.name;
  }

  getData(): any {
    return this.data;
  }
}

/** The outcome of one remote call. */
export class RemotingEvent extends DirectEvent {
  static {
    define(this, 'Dova.direct.RemotingEvent', { alias: 'direct.rpc' });
  }

  declare tid?: number;
  declare result?: any;
  declare transaction?: Transaction;

  getTransaction(): Transaction | undefined {
    return this.transaction ?? DirectManager.getTransaction(this.tid);
  }
}

/** A failure, on the server or on the way to it. */
export class ExceptionEvent extends RemotingEvent {
  static {
    define(this, 'Dova.direct.ExceptionEvent', { alias: 'direct.exception', status: false });
  }

  declare code?: string;
  declare message?: string;
  declare xhr?: HttpResponse;
  declare parsingError?: boolean;
}
