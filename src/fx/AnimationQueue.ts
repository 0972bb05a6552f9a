/*
 * Keeps a single loop of animation frames going while functions are registered, and lets it lapse
 * once none is left.
 */
import { tell } from '../core/lang';
import { utility } from '../core/registry';

type FrameHandler = (this: any, time: number) => unknown;

interface Entry {
  fn: FrameHandler;
  scope: unknown;
}

let entries: readonly Entry[] = [];
let isRunning = false;

function run(time: number): void {
  isRunning = entries.length > 0;
  if (isRunning) {
    requestAnimationFrame(run);
  }
  // The list is replaced, never changed in place: a function added meanwhile waits for the next
  // frame, and `includes` skips one that was stopped earlier in this frame.
  for (const entry of entries) {
    if (entries.includes(entry)) {
      tell(entry.fn, entry.scope, [time]);
    }
  }
}

const isEntry = (fn: FrameHandler, scope: unknown) => (entry: Entry) =>
  entry.fn === fn && entry.scope === scope;

/** Calls functions on every frame until they are stopped. */
export const AnimationQueue = utility('Dova.AnimationQueue', {
  start(fn: FrameHandler, scope?: unknown): void {
    if (!entries.some(isEntry(fn, scope))) {
      entries = [...entries, { fn, scope }];
      if (!isRunning) {
        isRunning = true;
        requestAnimationFrame(run);
      }
    }
  },

  stop(fn: FrameHandler, scope?: unknown): void {
    // A frame already asked for still comes; `run` then finds the list empty and ends the loop.
    entries = entries.filter((entry) => !isEntry(fn, scope)(entry));
  },
});
