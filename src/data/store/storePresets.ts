import { define } from '../../core/class/define';
import type { Stores } from '../types';
import { Store } from './Store';

/** Loads and saves JSON over HTTP. The `url` is for the proxy to know. */
export class JsonStore extends Store {
  static {
    define(this, 'Dova.data.JsonStore', {
      alias: 'store.json',
      proxy: { type: 'ajax', reader: 'json', writer: 'json' },
    });
  }
}

/** Loads and saves XML over HTTP. */
export class XmlStore extends Store {
  static {
    define(this, 'Dova.data.XmlStore', {
      alias: 'store.xml',
      proxy: { type: 'ajax', reader: 'xml', writer: 'xml' },
    });
  }
}

/** Loads JSON by script elements, from servers of other origins. */
export class JsonPStore extends Store {
  static {
    define(this, 'Dova.data.JsonPStore', {
      alias: 'store.jsonp',
      proxy: { type: 'jsonp', reader: 'json' },
    });
  }
}

const proxyOptions = ['paramOrder', 'paramsAsHash', 'directFn', 'api', 'simpleSortMode', 'extraParams'];
const readerOptions = ['totalProperty', 'root', 'rootProperty', 'idProperty'];

/** Loads and saves through remote functions, whose options may stand among the store's own. */
export class DirectStore extends Store {
  static {
    define(this, 'Dova.data.DirectStore', { alias: 'store.direct' });
  }

  constructor(options?: Partial<Stores['direct']>) {
    super(options);
  }

  override construct(config: any = {}): void {
    const pick = (names: string[]) =>
      Object.fromEntries(names.filter((name) => name in config).map((name) => [name, config[name]]));
    const reader = { type: 'json', ...pick(readerOptions) };
    super.construct({ proxy: { type: 'direct', reader, ...pick(proxyOptions) }, ...config });
  }
}
