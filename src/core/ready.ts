import { isLoading, loaderHook } from './Loader';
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

export const isReady = () => ready;

function insert(list: Handler[], fn: () => void, scope: unknown, { priority = 0 }: ReadyOptions = {}): void {
  const after = list.findIndex((each) => each.priority < priority);
  list.splice(after < 0 ? list.length : after, 0, { fn, scope, priority });
  if (ready) {
    run();
  }
}

/** Runs the function once the document is ready and every class asked for is there; at once when that is so. */
export function onReady(fn: () => void, scope?: unknown, options?: ReadyOptions): void {
  insert(external, fn, scope, options);
}

/** `onReady` for the framework's own set-up, which comes before any of the application's. */
export function onInternalReady(fn: () => void, scope?: unknown, options?: ReadyOptions): void {
  insert(internal, fn, scope, options);
}

function run(): void {
  for (const list of [internal, external]) {
    while (list.length && (list === internal || !isLoading())) {
      const { fn, scope } = list.shift() as Handler;
      try {
        fn.call(scope);
      } catch (error) {
        // The others must still get their turn.
        reportError(error);
      }
    }
  }
}

function start(): void {
  ready = true;
  run();
}

loaderHook.settled = () => {
  if (ready) {
    run();
  }
};

if (document.readyState === 'loading') {
  document.addEventListener('DOMContentLoaded', start, { once: true });
} else {
  // The scripts that are loading now still register their handlers in order.
  setTimeout(start);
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
