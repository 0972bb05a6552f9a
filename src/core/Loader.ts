import { Boot } from './Boot';
import { ClassManager } from './class/ClassManager';
import { Dova, extendRoot } from './namespace';
import { registeredNames, utility, whenRegistered } from './registry';

export interface LoadOptions {
  url: string | string[];
  /** True: no time stamp is added to the addresses. */
  cache?: boolean;
  /** Loads one file after another. */
  sequential?: boolean;
  onLoad?: () => void;
  onError?: (error: unknown) => void;
  scope?: unknown;
}

const loads = new Map<string, Promise<void>>();
const paths = new Map<string, string>();

/** Classes asked for that aren't there yet; `onReady` waits for them. */
const awaited = new Set<symbol>();
export const loaderHook: { settled?: () => void } = {};
export const isLoading = () => awaited.size > 0;

const isKnown = (name: string) =>
  registeredNames.has(name) ||
  !!ClassManager.getByAlias(name) ||
  (name.endsWith('.*') && isPackageKnown(name));

function isPackageKnown(name: string): boolean {
  const prefix = name.slice(0, -1);
  return name.startsWith('Dova.') || [...registeredNames.keys()].some((each) => each.startsWith(prefix));
}

/** Calls the function once all the names are defined: at once where they are, else after loading their scripts. */
export function whenLoaded(names: readonly string[], call: () => void): void {
  const missing = names.filter((name) => !isKnown(name));
  if (!missing.length) {
    call();
    return;
  }
  const wait = Symbol(missing.join());
  awaited.add(wait);
  let left = missing.length;
  const settle = () => {
    awaited.delete(wait);
    loaderHook.settled?.();
  };
  for (const name of missing) {
    whenRegistered(name, () => {
      left--;
      if (left === 0) {
        try {
          call();
        } finally {
          settle();
        }
      }
    });
    const path = Loader.getPath(name);
    if (path) {
      Loader.loadScripts({ url: path, onError: settle });
    } else {
      console.warn(`"${name}" is required and not defined`);
      settle();
    }
  }
}

let queue: string[] = [];

/** Loads scripts and classes. */
export const Loader = utility('Dova.Loader', {
  /** Says where the files of a namespace lie: `My` at "app" gives "app/view/Main.js" for `My.view.Main`. */
  setPath(name: string | Record<string, string>, path?: string): void {
    for (const [each, where] of Object.entries(
      typeof name === 'string' ? { [name]: path as string } : name,
    )) {
      paths.set(each, where);
    }
  },

  /** The file of a class; none for classes that the framework brings itself. */
  getPath(name: string): string | undefined {
    const listed = Dova.manifest?.paths?.[name] ?? paths.get(name);
    if (listed) {
      return listed;
    }
    const parts = name.split('.');
    for (let length = parts.length - 1; length > 0; length--) {
      const root = parts.slice(0, length).join('.');
      const path = paths.get(root) ?? Dova.manifest?.paths?.[root];
      if (path) {
        return `${path}/${parts.slice(length).join('/')}.js`;
      }
    }
    return parts[0] === 'Dova' || parts.length < 2 ? undefined : `${parts.join('/')}.js`;
  },

  loadScripts(options: LoadOptions): void {
    const request = Boot.request(options as unknown as Record<string, unknown>);
    const load = (url: string) => {
      let loading = loads.get(url);
      if (!loading) {
        loading = Boot.loadScript(url, request);
        loads.set(url, loading);
        loading.catch(() => loads.delete(url));
      }
      return loading;
    };
    const all = options.sequential
      ? request.urls.reduce((before, url) => before.then(() => load(url)), Promise.resolve())
      : Promise.all(request.urls.map(load));
    all.then(
      () => options.onLoad?.call(options.scope),
      (error) => {
        reportError(error);
        options.onError?.call(options.scope, error);
      },
    );
  },

  /** Queues classes to be loaded after what is running now. */
  addUsedClasses(names: string | readonly string[]): void {
    const missing = [names].flat().filter((name) => !isKnown(name) && Loader.getPath(name));
    if (missing.length && queue.push(...missing) === missing.length) {
      setTimeout(() => {
        const used = queue;
        queue = [];
        whenLoaded(used, () => {});
      });
    }
  },

  require(names: string | readonly string[], call?: () => void, scope?: unknown): void {
    whenLoaded([names].flat(), () => call?.call(scope));
  },
});

const members = { require: Loader.require };
extendRoot(members);
type Members = typeof members;
declare module './namespace' {
  interface DovaRoot extends Members {}
}
