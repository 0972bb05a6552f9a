import { isLoading, loaderHook, noteDocumentReady } from './Loader';
import { extendRoot } from './namespace';

interface Handler {
  fn: (this: unknown) => void;
  scope: unknown;
  priority: number;
}

export interface ReadyOptions {
  /** Higher runs earlier; 0 by default. */
  priority?: number;
}

const internal: Handler[] = [];
const external: Handler[] = [];
let ready = false;
let running = false;

export const isReady = (): boolean => ready;

/** Runs the function once the document is ready and every class asked for is there; at once when that is so. */
export function onReady(fn: () => void, scope?: unknown, options?: ReadyOptions): void {
  insert(external, fn, scope, options);
}

/** `onReady` for the framework's own set-up, which comes before any of the application's and waits for no class. */
export function onInternalReady(fn: () => void, scope?: unknown, options?: ReadyOptions): void {
  insert(internal, fn, scope, options);
}

function insert(list: Handler[], fn: () => void, scope: unknown, { priority = 0 }: ReadyOptions = {}): void {
  const after = list.findIndex((each) => each.priority < priority);
  list.splice(after < 0 ? list.length : after, 0, { fn, scope, priority });
  run();
}

const next = () => internal.shift() ?? (isLoading() ? undefined : external.shift());

function run(): void {
  // What a handler registers gets its turn after that handler.
  if (!ready || running) {
    return;
  }
  running = true;
  for (let handler = next(); handler; handler = next()) {
    try {
      handler.fn.call(handler.scope);
    } catch (error) {
      // The others must still get their turn.
      reportError(error);
    }
  }
  running = false;
}

function start(): void {
  if (!ready) {
    ready = true;
    run();
    noteDocumentReady();
  }
}

loaderHook.settled = run;

const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
if (document.readyState === 'complete' || navigation?.domContentLoadedEventStart) {
  // The scripts that are running now still register their handlers in order.
  setTimeout(start);
} else {
  document.addEventListener('DOMContentLoaded', start);
  window.addEventListener('load', start);
}

const members = {
  onReady,
  onInternalReady,
  get isReady(): boolean {
    return ready;
  },
};
extendRoot(members);
type Members = typeof members;
declare module './namespace' {
  interface DovaRoot extends Members {}
}
