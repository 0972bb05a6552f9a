import { Boot, type ScriptEntry, type ScriptRequest } from './Boot';
import { Base } from './class/Base';
import { ClassManager } from './class/ClassManager';
import type { AnyClass } from './class/types';
import { Dova, extendRoot } from './namespace';
import { registeredNames, utility, whenRegistered } from './registry';
import { readManifest } from './versions';

export interface LoadOptions {
  url: string | readonly string[];
  /** True: no time stamp is added to the addresses. */
  cache?: boolean;
  /** Loads one file after another. */
  sequential?: boolean;
  onLoad?: () => void;
  /** Without it a script that can't be loaded is an error of the page. */
  onError?: (error: unknown) => void;
  scope?: unknown;
}

/** Something held back until its names are defined. */
interface Wait {
  missing: Set<string>;
  arrive: (name: string) => void;
  /** The scripts of what is missing have been asked for. */
  isAsked?: boolean;
  /** No script on its way brings what is missing; should something else bring it, it still counts. */
  isGivenUp?: boolean;
}

const waits = new Set<Wait>();
const loads = new Map<string, Promise<void>>();
const paths = new Map<string, string>();
let loadsUnderWay = 0;
let isDocumentReady = false;
let isStartingUp = false;
let followsClasses = false;

/** The ready handlers wait for classes too; they hear from this when none is awaited any longer. */
export const loaderHook: { settled?: () => void } = {};

export const isLoading = (): boolean => isStartingUp || [...waits].some((wait) => !wait.isGivenUp);

/** To be called when the page's own scripts have run: what they didn't define is loaded from then on. */
export function noteDocumentReady(): void {
  isDocumentReady = true;
  loadMissing();
}

const isKnown = (name: string) => registeredNames.has(name) || !!ClassManager.getByAlias(name);

/** Calls the function once all names are defined: at once where they are, else after loading their scripts. */
export function whenLoaded(names: readonly string[], call: () => void): void {
  const missing = new Set(names.flatMap(classesOf).filter((name) => !isKnown(name)));
  if (!missing.size) {
    call();
    return;
  }
  const wait: Wait = {
    missing,
    arrive(name) {
      if (missing.delete(name) && !missing.size) {
        try {
          call();
        } finally {
          waits.delete(wait);
          loaderHook.settled?.();
        }
      }
    },
  };
  waits.add(wait);
  for (const name of [...missing]) {
    whenRegistered(name, () => wait.arrive(name));
  }
  if (!followsClasses) {
    followsClasses = true;
    (Base as AnyClass).onExtended(noteAliases);
  }
  // The script that is running may define them further down.
  queueMicrotask(loadMissing);
}

/** Asks for the scripts of what is missing; when there are none, the page starts without it. */
function loadMissing(): void {
  if (!isDocumentReady) {
    return;
  }
  for (const wait of waits) {
    if (!wait.isAsked) {
      wait.isAsked = true;
      for (const url of [...wait.missing].map(scriptsOf).filter((urls) => urls.length)) {
        Loader.loadScripts({ url, sequential: true });
      }
    }
  }
  if (!loadsUnderWay) {
    for (const wait of waits) {
      if (!wait.isGivenUp) {
        wait.isGivenUp = true;
        console.error(`Required and not defined: ${[...wait.missing].join(', ')}`);
      }
    }
    loaderHook.settled?.();
  }
}

/** A package, as in "My.view.*", stands for those of its classes that the manifest lists. */
function classesOf(name: string): string[] {
  return name.endsWith('.*')
    ? Object.keys(Dova.manifest?.classes ?? {}).filter((each) => each.startsWith(name.slice(0, -1)))
    : [name];
}

/** The files that bring a class, those it requires first. */
function scriptsOf(name: string): string[] {
  const { classes, loadOrder } = Dova.manifest ?? {};
  const index = classes?.[name]?.idx;
  if (loadOrder && typeof index === 'number') {
    return Boot.getPathsFromIndexes({ [index]: true }, loadOrder, true);
  }
  const path = Loader.getPath(name);
  return path ? [path] : [];
}

/** To wait for an alias is to wait for the class that has it. */
function noteAliases(cls: AnyClass): void {
  for (const wait of waits) {
    for (const alias of wait.missing) {
      if (ClassManager.getByAlias(alias) === cls) {
        whenRegistered(cls.$className, () => wait.arrive(alias));
      }
    }
  }
}

/** Loads a script that isn't there yet, whoever asked for it. */
function loadOnce(url: string, request: ScriptRequest): Promise<void> {
  let load = loads.get(url);
  if (!load) {
    const { href } = new URL(url, document.baseURI);
    const isInPage = [...document.scripts].some(({ src }) => src === href);
    load = isInPage ? Promise.resolve() : Boot.loadScript(url, request);
    loads.set(url, load);
    load.catch(() => loads.delete(url));
  }
  return load;
}

async function loadAll(request: ScriptRequest, sequential?: boolean): Promise<void> {
  if (sequential || Boot.config.loadDelay) {
    for (const url of request.urls) {
      await loadOnce(url, request);
    }
    return;
  }
  const results = await Promise.allSettled(request.urls.map((url) => loadOnce(url, request)));
  const failed = results.find((result) => result.status === 'rejected');
  if (failed) {
    throw failed.reason;
  }
}

/** Loads scripts and classes. */
export const Loader = utility('Dova.Loader', {
  /** Says where the files of a namespace lie: `My` at "app" gives "app/view/Main.js" for `My.view.Main`. */
  setPath(name: string | Record<string, string>, path?: string): void {
    for (const [each, where] of Object.entries(typeof name === 'string' ? { [name]: path ?? '' } : name)) {
      paths.set(each, where);
    }
  },

  /** The file of a class; none for aliases, and for classes that the framework brings itself. */
  getPath(name: string): string | undefined {
    const own = paths.get(name);
    if (own) {
      return own;
    }
    const parts = name.split('.');
    for (let length = parts.length - 1; length > 0; length--) {
      const folder = paths.get(parts.slice(0, length).join('.'));
      if (folder !== undefined) {
        return [...(folder ? [folder] : []), ...parts.slice(length)].join('/') + '.js';
      }
    }
    const isAlias = /^[^A-Z]/.test(parts.at(-1) as string);
    return parts[0] === 'Dova' || parts.length < 2 || isAlias ? undefined : `${parts.join('/')}.js`;
  },

  loadScripts(options: LoadOptions): void {
    const { onLoad, onError, sequential, scope, ...what } = options;
    loadsUnderWay++;
    loadAll(Boot.request(what), sequential)
      .then(
        () => onLoad?.call(scope),
        (error) => (onError ? onError.call(scope, error) : reportError(error)),
      )
      .finally(() => {
        loadsUnderWay--;
        loadMissing();
      });
  },

  /** Has further classes loaded after those that are being defined. */
  addUsedClasses(names: string | readonly string[]): void {
    const found = [names].flat().flatMap(classesOf);
    whenLoaded(
      found.filter((name) => scriptsOf(name).length),
      () => {},
    );
  },

  require(names: string | readonly string[], call?: () => void, scope?: unknown): void {
    whenLoaded([names].flat(), () => call?.call(scope));
  },
});

/** Starts a page from its development manifest, such as "bootstrap.json", which lists all files one by one. */
export const Microloader = utility('Dova.Microloader', {
  async run(): Promise<void> {
    isStartingUp = true;
    loadsUnderWay++;
    try {
      if (typeof Dova.manifest === 'string') {
        const response = await fetch(`${Dova.manifest}.json`);
        Dova.manifest = await response.json();
        readManifest(Dova.manifest);
      }
      const { paths, loadOrder = [] } = Dova.manifest ?? {};
      Loader.setPath(paths ?? {});
      await loadAll(Boot.request({ urls: loadOrder.map(({ path }: ScriptEntry) => path) }), true);
    } finally {
      isStartingUp = false;
      loadsUnderWay--;
      loadMissing();
    }
  },
});

Loader.setPath(Dova.manifest?.paths ?? {});

const members = { require: Loader.require };
extendRoot(members);
type Members = typeof members;
declare module './namespace' {
  interface DovaRoot extends Members {}
}
