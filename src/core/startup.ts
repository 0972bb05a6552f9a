import { emptyFn } from './lang';
import { Dova, extendRoot } from './namespace';

const cookieName = 'dova-cache';
const day = 24 * 60 * 60 * 1000;

const members = {
  /** Milliseconds for measuring. */
  ticks: (): number => performance.now(),
  now: (): number => Date.now(),

  /** Runs script text in the page's global scope. */
  // biome-ignore lint/security/noGlobalEval: that is what it is for
  globalEval: (text: string): unknown => globalThis.eval(text),

  /** Stands in for members that are gone and that callers may still call. */
  deprecated: (): (() => void) => emptyFn,

  /** Lets the browser keep copies of loaded scripts, or not; the page loader reads the cookie when it starts. */
  disableCacheBuster(disable: boolean, path = '/'): void {
    const expires = new Date(Date.now() + (disable ? 10 * 365 : -1) * day);
    document.cookie = `${cookieName}=1; expires=${expires.toUTCString()}; path=${path}`;
  },
};

extendRoot(members);
type Members = typeof members;
declare module './namespace' {
  interface DovaRoot extends Members {}
}

/** To be called when the framework's script has run. */
export function finishLoading(): void {
  Dova._endTime = members.ticks();
  Dova._beforereadyhandler?.();
}
