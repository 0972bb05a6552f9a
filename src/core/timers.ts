import { Dova, extendRoot } from './namespace';

export type Callback = (this: any, ...args: any[]) => any;

/** A page may install `elevateFunction` to run deferred calls itself, such as with other rights. */
function elevated(fn: Callback, scope: unknown, args: ArrayLike<unknown> | undefined): () => void {
  const list = args ? Array.from(args) : [];
  return Dova.elevateFunction
    ? () => Dova.elevateFunction(fn, scope, list)
    : () => {
        fn.apply(scope, list);
      };
}

/** Calls the function as soon as the running code has ended; answers an id for `clearTimeout`. */
export function asap(fn: Callback, scope?: unknown, args?: ArrayLike<unknown>): number {
  return window.setTimeout(elevated(fn, scope, args));
}

/** Calls the function once after the delay and answers the timer's id; without a delay at once, answering 0. */
export function defer(
  fn: Callback,
  milliseconds?: number,
  scope?: unknown,
  args?: ArrayLike<unknown>,
): number {
  const list = Array.from(args ?? []);
  if (milliseconds && milliseconds > 0) {
    return window.setTimeout(() => fn.apply(scope, list), milliseconds);
  }
  fn.apply(scope, list);
  return 0;
}

/** Calls the function every so many milliseconds until the answered id is cleared. */
export function interval(
  fn: Callback,
  milliseconds: number,
  scope?: unknown,
  args?: ArrayLike<unknown>,
): number {
  return window.setInterval(() => fn.apply(scope, Array.from(args ?? [])), milliseconds);
}

/** Calls the function with the next frame; answers an id, never 0, for `cancelAnimationFrame`. */
export function requestFrame(fn: Callback, scope?: unknown, args?: ArrayLike<unknown>): number {
  return requestAnimationFrame(() => fn.apply(scope, Array.from(args ?? [])));
}

const members = { asap, defer, interval };
extendRoot(members);
type Members = typeof members;
declare module './namespace' {
  interface DovaRoot extends Members {}
}
