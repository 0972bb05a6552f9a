import { utility } from './registry';

/** What to load, as `Boot.load` keeps it. */
export interface ScriptRequest {
  urls: string[];
  charset: string;
  [option: string]: unknown;
}

/** An entry of the manifest's `loadOrder`. */
export interface ScriptEntry {
  path: string;
  requires?: number[];
  uses?: number[];
  idx?: number;
}

const requests = new WeakSet<object>();

/** Whether addresses of scripts get a time stamp, so that the page never runs an old copy. */
export function cachingDisabled(address: { protocol: string; search: string }, cookies: string): boolean {
  return (
    /^https?:$/.test(address.protocol) &&
    !/[?&](?:cache|disableCacheBuster)\b/i.test(address.search) &&
    !/(?:^|;\s*)dova-cache=1(?:;|$)/.test(cookies)
  );
}

/** The page loader: brings further scripts into the page. */
export const Boot = utility('Dova.Boot', {
  config: {
    disableCaching: cachingDisabled(location, readCookies()),
    disableCachingParam: '_dc',
    loadDelay: false as number | false,
    preserveScripts: true,
    charset: 'UTF-8',
  },

  /** A request record from an address or from options; a record already made is answered as it is. */
  request(what: string | Record<string, unknown>): ScriptRequest {
    if (typeof what === 'object' && requests.has(what)) {
      return what as ScriptRequest;
    }
    const { url, urls, ...options } = typeof what === 'string' ? { url: what } : what;
    const request: ScriptRequest = {
      charset: Boot.config.charset,
      ...options,
      urls: [urls ?? url].flat() as string[],
    };
    requests.add(request);
    return request;
  },

  /** Paths of the entries in a set of indexes, in load order, with those they require when asked. */
  getPathsFromIndexes(
    indexes: Record<string, unknown>,
    loadOrder: ScriptEntry[],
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
  async loadScript(url: string, { charset, cache }: { charset: string; cache?: unknown }): Promise<void> {
    const { disableCaching, disableCachingParam, preserveScripts, loadDelay } = Boot.config;
    const stamped = disableCaching && !cache;
    const script = document.createElement('script');
    script.charset = charset;
    script.src = stamped ? `${url}${url.includes('?') ? '&' : '?'}${disableCachingParam}=${Date.now()}` : url;
    await new Promise<void>((resolve, reject) => {
      script.onload = () => resolve();
      script.onerror = () => reject(new Error(`The script ${url} could not be loaded`));
      document.head.append(script);
    });
    if (!preserveScripts) {
      script.remove();
    }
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
