import { Base } from '../class/Base';
import { define } from '../class/define';
import { isArray, isNumeric, isString } from '../lang';
import type { Callback } from '../timers';
import type { Transaction } from './Transaction';

type Values = Record<string, unknown>;

interface ParamRules {
  ordered?: boolean;
  len?: number;
  named?: boolean;
  params?: Record<string, true>;
  strict?: boolean;
}

/** How a server describes one of its methods. */
export interface RemotingMethodConfig {
  name: string;
  /** How many parameters there are, which then go by their order. */
  len?: number | string;
  params?: readonly (string | { name: string })[];
  strict?: boolean;
  formHandler?: boolean;
  /** False for calls that need a request of their own. */
  batched?: boolean;
  metadata?: Pick<RemotingMethodConfig, 'len' | 'params' | 'strict'>;
}

export interface CallData extends Pick<Transaction, 'form' | 'data' | 'metadata' | 'callback'> {
  scope: unknown;
  options: any;
}

/** What other code gives to have the arguments of a remote function built. */
export interface ArgumentRequest {
  params?: any;
  paramOrder?: readonly string[];
  /** Proxies and forms hand it on; it changes nothing here. */
  paramsAsHash?: boolean;
  paramsAsArray?: boolean;
  allowSingle?: boolean;
  metadata?: unknown;
  options?: object;
  callback?: Callback;
  scope?: unknown;
}

const namesOf = (params: readonly (string | { name: string })[] | undefined): Record<string, true> =>
  Object.fromEntries((params ?? []).map((param) => [isString(param) ? param : param.name, true as const]));

/** How one method of the server is called. */
export class RemotingMethod extends Base {
  static {
    define(this, 'Dova.direct.RemotingMethod', {});
  }

  declare name: string;
  declare disableBatching: boolean;
  declare formHandler?: boolean;
  declare ordered?: boolean;
  declare len?: number;
  declare named?: boolean;
  declare params?: Record<string, true>;
  declare strict?: boolean;
  declare metadata?: ParamRules;

  override construct(config: RemotingMethodConfig): void {
    this.name = config.name;
    this.disableBatching = config.batched === undefined ? false : !config.batched;
    if (config.formHandler) {
      this.formHandler = config.formHandler;
    } else if (isNumeric(config.len)) {
      this.ordered = true;
      this.len = Number(config.len);
    } else {
      this.named = true;
      this.params = namesOf(config.params);
      this.strict = config.strict ?? true;
    }
    if (config.metadata) {
      const { len, params, strict = true } = config.metadata;
      this.metadata = isNumeric(len)
        ? { ordered: true, len: Number(len) }
        : isArray(params)
          ? { named: true, params: namesOf(params), strict }
          : {};
    }
  }

  /** The argument list for the remote function: what is sent, then callback, scope and options. */
  getArgs(request: ArgumentRequest): any[] {
    const { params, paramOrder, paramsAsArray, allowSingle, metadata, options, callback, scope } = request;
    const len = this.len ?? 0;
    let args: any[];
    if (!this.ordered || (len > 0 && !paramOrder)) {
      args = [params];
    } else if (len === 0) {
      args = [];
    } else {
      const order = paramOrder as readonly string[];
      if (paramsAsArray && len === 1 && (order.length > 1 || isArray(params))) {
        const pack = (each: Values) => this.convertParams(each, order, order.length, true);
        const packed = isArray(params) ? params.map(pack) : pack(params);
        args = allowSingle && isArray(packed) && packed.length <= 1 ? packed : [packed];
      } else {
        args = this.convertParams(params, order, len);
      }
    }
    args.push(callback, scope ?? window);
    if (options || metadata) {
      args.push(metadata ? { ...options, metadata } : { ...options });
    }
    return args;
  }

  /** The values under the first `count` names; collapsed, a list of one gives its value and an empty one nothing. */
  convertParams(
    source: Values | null | undefined,
    order: readonly string[],
    count: number,
    collapse?: boolean,
  ): any {
    const values = order.slice(0, count).map((name) => source?.[name]);
    return collapse && values.length < 2 ? values[0] : values;
  }

  /** What the arguments of a call mean. */
  getCallData(args: any[]): CallData {
    const { len = 0 } = this;
    const [first, ...rest] = args;
    let form: CallData['form'];
    let data: CallData['data'] = null;
    let tail = rest;
    if (this.ordered) {
      data = len > 0 ? args.slice(0, len) : null;
      tail = args.slice(len);
    } else if (this.formHandler) {
      form = first;
    } else {
      data = reduce(first, this);
    }
    const [callback, scope, options] = tail;
    let metadata: CallData['metadata'] = null;
    let kept = options;
    if (this.metadata && options?.metadata) {
      const { metadata: given, ...others } = options;
      metadata = this.metadata.ordered ? given.slice(0, this.metadata.len) : reduce(given, this.metadata);
      kept = others;
    }
    return { form, data, metadata, callback, scope, options: kept };
  }
}

/** A copy of the parameters; with strict rules only of declared ones. */
function reduce(values: Values | null | undefined, { strict, params = {} }: ParamRules): Values {
  const entries = Object.entries(values ?? {});
  return Object.fromEntries(strict ? entries.filter(([name]) => Object.hasOwn(params, name)) : entries);
}
