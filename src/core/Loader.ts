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
  onError?: (error: unknown) => void;
  scope?: unknown;
}

/** Something held back until the names are defined. */
interface Wait {
  missing: Set<string>;
}

const waits = new Set<Wait>();
const loads = new Map<string, Promise<void>>();
const paths = new Map<string, string>();

/** Scripts and lists of them on their way: while there are any, what is missing may still come. */
let underWay = 0;
let isDocumentReady = false;

/** The ready handlers wait for classes too; they set this to hear when none is awaited any longer. */
export const loaderHook: { settled?: () => void } = {};
export const isLoading = () => waits.size > 0;

/** To be called when the document is there: a class that no script on its way can bring won't come any more. */
export function expectNoMoreScripts(): void {
  isDocumentReady = true;
  giveUpMissing();
}

const isKnown = (name: string) => registeredNames.has(name) || !!ClassManager.getByAlias(name);

/** Calls the function once all names are defined: at once where they are, else after loading their scripts. */
export function whenLoaded(names: readonly string[], call: () => void): void {
  const missing = new Set(names.flatMap(classesOf).filter((name) => !isKnown(name)));
  if (!missing.size) {
    call();
    return;
  }
  const wait = { missing };
  waits.add(wait);
  for (const name of [...missing]) {
    whenDefined(name, () => {
      missing.delete(name);
      if (!missing.size) {
        try {
          call();
        } finally {
          settle(wait);
        }
      }
    });
  }
  // The script that is running may define them further down.
  queueMicrotask(() => {
    for (const name of missing) {
      const url = scriptsOf(name);
      if (url.length) {
        Loader.loadScripts({ url, sequential: true });
      }
    }
    giveUpMissing();
  });
}

/** A package, as in "My.view.*", stands for those of its classes that the manifest lists. */
function classesOf(name: string): string[] {
  return name.endsWith('.*')
    ? Object.keys(Dova.manifest?.classes ?? {}).filter((each) => each.startsWith(name.slice(0, -1)))
    : [name];
}

/** The files that bring a class; none for the framework's own, and for aliases. */
function scriptsOf(name: string): string[] {
  const { classes, loadOrder } = Dova.manifest ?? {};
  const index = classes?.[name]?.idx;
  const path = Loader.getPath(name);
  return typeof index === 'number' && loadOrder
    ? Boot.getPathsFromIndexes({ [index]: true }, loadOrder, true)
    : path
      ? [path]
      : [];
}

const aliasCalls = new Map<string, (() => void)[]>();

function whenDefined(name: string, call: () => void): void {
  if (!isAlias(name)) {
    whenRegistered(name, call);
    return;
  }
  if (!aliasCalls.size) {
    (Base as AnyClass).onExtended(callByAlias);
  }
  aliasCalls.set(name, [...(aliasCalls.get(name) ?? []), call]);
}

/** Aliases are written like "widget.grid", classes like "My.view.Orders". */
const isAlias = (name: string) => /\.[a-z][^.]*$/.test(name);
