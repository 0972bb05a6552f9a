import { define, instanceOf } from '../class/define';
import type { AnyClass } from '../class/types';
import { isFunction, isString, raise } from '../lang';
import { Observable } from '../Observable';
import type { Provider } from './Provider';
import type { RemotingMethod } from './RemotingMethod';
import type { Transaction } from './Transaction';

/** A function that calls a method of the server. */
export interface Stub {
  (...args: any[]): void;
  $name: string;
  $directFn: true;
  directCfg: { action: string; method: RemotingMethod };
}

/** Providers, the remote functions they made, and the calls under way. */
class DirectManagerClass extends Observable {
  static {
    define(this, 'Dova.direct.Manager', { singleton: true });
  }

  declare readonly exceptions: {
    TRANSPORT: 'xhr';
    PARSE: 'parse';
    DATA: 'data';
    LOGIN: 'login';
    SERVER: 'exception';
  };
  declare providers: Map<string, Provider>;
  declare private classes: Record<string, AnyClass>;
  declare private methods: Map<string, Stub>;
  declare private transactions: Map<number, Transaction>;

  override construct(): void {
    Object.assign(this, {
      exceptions: { TRANSPORT: 'xhr', PARSE: 'parse', DATA: 'data', LOGIN: 'login', SERVER: 'exception' },
      providers: new Map(),
      classes: Object.create(null),
      methods: new Map(),
      transactions: new Map(),
    });
    this.initListeners();
  }

  addProviderClass(type: string, cls: AnyClass): void {
    this.classes[type] = cls;
  }

  /** Adds a provider, or makes one from its config, and connects it. */
  addProvider(...given: any[]): Provider {
    let provider!: Provider;
    for (const config of given.flat()) {
      provider = config.isProvider ? config : this.createProvider(config);
      this.providers.set(provider.id, provider);
      this.relayEvents(provider, ['data', 'exception']);
      if (!provider.isConnected()) {
        provider.connect();
      }
    }
    return provider;
  }

  private createProvider(config: any): Provider {
    const cls =
      Object.values(this.classes).find((each) => each.checkConfig(config)) ?? this.classes[config.type];
    return cls ? new cls(config) : raise(`No provider for the type "${config.type}"`);
  }

  getProvider(provider: string | Provider): Provider | undefined {
    return isString(provider) ? this.providers.get(provider) : provider;
  }

  removeProvider(given: string | Provider): Provider | undefined {
    const provider = this.getProvider(given);
    if (provider && this.providers.delete(provider.id)) {
      this.mun(provider, 'data');
      this.mun(provider, 'exception');
      provider.disconnect();
    }
    return provider;
  }

  registerMethod(name: string, stub: Stub): void {
    this.methods.set(name, stub);
  }

  /** The remote function of a name; anything that isn't a function for one that nobody published. */
  parseMethod(method: unknown): any {
    return isString(method) ? this.methods.get(method) : method;
  }

  /** The api with its names replaced by remote functions; a `prefix` stands in front of each. */
  resolveApi(api: Record<string, any>, caller?: { $className?: string }): Record<string, any> {
    const { prefix, ...methods } = api;
    const resolved: Record<string, any> = {};
    for (const action of Object.keys(methods)) {
      const method = methods[action];
      if (method == null) {
        resolved[action] = method;
        continue;
      }
      const name =
        isString(method) && prefix ? `${prefix}${prefix.endsWith('.') ? '' : '.'}${method}` : method;
      const stub = this.parseMethod(name);
      resolved[action] = isFunction(stub)
        ? stub
        : raise(
            `Cannot resolve the remote method "${name}" for "${action}"${caller?.$className ? ` of ${caller.$className}` : ''}`,
          );
    }
    return resolved;
  }

  addTransaction(transaction: Transaction): Transaction {
    this.transactions.set(transaction.id, transaction);
    return transaction;
  }

  removeTransaction(transaction?: Transaction | null): void {
    if (transaction) {
      this.transactions.delete(transaction.id);
    }
  }

  /** The id is a text where a server gives it back as a form has sent it. */
  getTransaction(tid: number | string | Transaction | undefined): Transaction | undefined {
    return this.transactions.get(Number((tid as Transaction)?.id ?? tid));
  }
}

export const DirectManager = instanceOf(DirectManagerClass);
