import { urlAppend } from './lang';
import { utility } from './registry';

/** Scripts to load, and how. */
export interface ScriptRequest {
  urls: string[];
  charset: string;
  /** True: the browser may run a copy that it kept. */
  cache?: boolean;
  [option: string]: unknown;
}

/** An entry of the manifest's `loadOrder`; `requires` and `uses` are places in that list. */
export interface ScriptEntry {
  path: string;
  requires?: number[];
  uses?: number[];
  idx?: number;
}

const requests = new WeakSet<object>();

/** Whether addresses of scripts get a time stamp, so that the page never runs an old copy. */
export function cachingDisabled(address: { protocol: string; search: string }, cookies: string): boolean {
  const query = new URLSearchParams(address.search);
  return (
    /^https?:$/.test(address.protocol) &&
    !query.has('cache') &&
    !query.has('disableCacheBuster') &&
    !cookies.split(/;\s*/).includes('dova-cache=1')
  );
}

/** The page loader: it brings scripts into the page, and knows browsers by the tokens of their user agents. */
export const Boot = utility('Dova.Boot', {
  config: {
    disableCaching: cachingDisabled(location, readCookies()),
    disableCachingParam: '_dc',
    /** Milliseconds between one script and the next. */
    loadDelay: false as number | false,
    preserveScripts: true,
    charset: 'UTF-8',
  },

  /** What stands before a browser's version; the first one found in a user agent names the browser. */
  browserPrefixes: {
    IE: 'MSIE ',
    Firefox: 'Firefox/',
    FirefoxiOS: 'FxiOS/',
    Chrome: 'Chrome/',
    ChromeMobile: 'CrMo/',
    ChromeiOS: 'CriOS/',
    Safari: 'Version/',
    Opera: 'OPR/',
    Silk: 'Silk/',
  } as Record<string, string>,

  browserNames: {
    IE: 'IE',
    Edge: 'Edge',
    Firefox: 'Firefox',
    FirefoxiOS: 'FirefoxiOS',
    Chrome: 'Chrome',
    ChromeMobile: 'ChromeMobile',
    ChromeiOS: 'ChromeiOS',
    Safari: 'Safari',
    Opera: 'Opera',
    Silk: 'Silk',
    Other: 'Other',
  } as const,

  maxIEVersion: 11,

  /** A request record from an address or from options; a record already made is answered as it is. */
  request(what: string | Record<string, unknown>): ScriptRequest {
    if (typeof what === 'object' && requests.has(what)) {
      return what as ScriptRequest;
    }
    const { url, urls = url, charset, ...options } = typeof what === 'string' ? { url: what } : what;
    const request = {
      ...options,
      charset: charset ?? Boot.config.charset,
      urls: [urls ?? []].flat(),
    } as ScriptRequest;
    requests.add(request);
    return request;
  },

  /** Paths of the entries in a set of indexes, in load order, with those they require when asked. */
  getPathsFromIndexes(
    indexes: Record<string, unknown>,
    loadOrder: readonly ScriptEntry[],
    withRequired?: boolean,
  ): string[] {
    const wanted = new Set<number>();
    const add = (index: number) => {
      if (!wanted.has(index)) {
        wanted.add(index);
        if (withRequired) {
          loadOrder[index]?.requires?.forEach(add);
        }
      }
    };
    Object.keys(indexes).map(Number).forEach(add);
    return loadOrder.filter((_entry, index) => wanted.has(index)).map((entry) => entry.path);
  },

  /** Runs one script file; answers when it has run. */
  async loadScript(url: string, { charset, cache }: Pick<ScriptRequest, 'charset' | 'cache'>): Promise<void> {
    const { disableCaching, disableCachingParam, preserveScripts, loadDelay } = Boot.config;
    const script = document.createElement('script');
    script.charset = charset;
    script.src = disableCaching && !cache ? urlAppend(url, `${disableCachingParam}=${Date.now()}`) : url;
    await new Promise<void>((resolve, reject) => {
      script.onload = () => {
        if (!preserveScripts) {
          script.remove();
        }
        resolve();
      };
      script.onerror = () => {
        script.remove();
        reject(new Error(`The script ${url} could not be loaded`));
      };
      document.head.append(script);
    });
    if (loadDelay) {
      await new Promise((resolve) => setTimeout(resolve, loadDelay));
    }
  },
});

function readCookies(): string {
  try {
    return document.cookie;
  } catch {
    // Sandboxed pages have none.
    return '';
  }
}
