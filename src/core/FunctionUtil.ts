import { emptyFn } from './lang';
import { utility } from './registry';
import { type Callback, defer, interval, requestFrame } from './timers';

/** Functions made from functions. */
export const FunctionUtil = utility('Dova.Function', {
  /**
   * A function that calls with the receiver and exactly the given arguments; with `where` true they follow the
   * call's own, with a number they are put in there.
   */
  bind(fn: Callback, scope?: any, args?: readonly any[] | null, where?: boolean | number): Callback {
    if (!args) {
      return function (...own) {
        return fn.apply(scope ?? this, own);
      };
    }
    return function (...own) {
      const all =
        where === true
          ? [...own, ...args]
          : typeof where === 'number'
            ? own.toSpliced(where, 0, ...args)
            : args;
      return fn.apply(scope ?? this, all as any[]);
    };
  },

  /** A function that calls with the given arguments in front of its own. */
  pass(fn: Callback, args?: any, scope?: any): Callback {
    const first = args === undefined ? [] : Array.isArray(args) ? args : [args];
    return function (...own) {
      return fn.apply(scope ?? this, [...first, ...own]);
    };
  },

  /** A bound callback; for an absent one a function that does nothing. */
  bindCallback: (fn?: Callback | null, scope?: any): Callback =>
    fn ? FunctionUtil.bind(fn, scope) : emptyFn,

  /** Calls the interceptor first, and the function only when that didn't answer false. */
  createInterceptor(
    fn: Callback,
    interceptor?: Callback | null,
    scope?: any,
    returnValue: any = null,
  ): Callback {
    if (!interceptor) {
      return fn;
    }
    return function (...args) {
      return interceptor.apply(scope ?? this, args) === false ? returnValue : fn.apply(this, args);
    };
  },

  /** Calls both with the same arguments and answers the first one's result. */
  createSequence(fn: Callback, next?: Callback | null, scope?: any): Callback {
    if (!next) {
      return fn;
    }
    return function (...args) {
      const result = fn.apply(this, args);
      next.apply(scope ?? this, args);
      return result;
    };
  },

  /** Puts each call off. */
  createDelayed(
    fn: Callback,
    milliseconds: number,
    scope?: any,
    args?: readonly any[],
    appendArgs?: boolean,
  ): Callback {
    const call = scope || args ? FunctionUtil.bind(fn, scope, args, appendArgs) : fn;
    return function (...own) {
      setTimeout(() => call.apply(this, own), milliseconds);
    };
  },

  /** Runs once the calls have stopped for so long, with the receiver and arguments of the last. */
  createBuffered(fn: Callback, milliseconds: number, scope?: any, args?: readonly any[]): Callback {
    let timer: number;
    return function (...own) {
      clearTimeout(timer);
      timer = window.setTimeout(() => fn.apply(scope ?? this, (args ?? own) as any[]), milliseconds);
    };
  },

  /**
   * Runs at most once in so many milliseconds; calls in between make one at the end, with the latest arguments, unless
   * `cancel` drops it.
   */
  createThrottled(fn: Callback, milliseconds: number, scope?: any): Callback & { cancel(): void } {
    let last = Number.NEGATIVE_INFINITY;
    let timer = 0;
    let latest: { self: unknown; args: any[] };
    const run = () => {
      clearTimeout(timer);
      timer = 0;
      last = performance.now();
      fn.apply(scope ?? latest.self, latest.args);
    };
    const throttled: Callback = function (...args) {
      latest = { self: this, args };
      const elapsed = performance.now() - last;
      if (elapsed >= milliseconds) {
        run();
      } else {
        timer ||= window.setTimeout(run, milliseconds - elapsed);
      }
    };
    return Object.assign(throttled, {
      cancel(): void {
        clearTimeout(timer);
        timer = 0;
      },
    });
  },

  /** Runs once on the next frame, however often it is called before, with the latest arguments. */
  createAnimationFrame(fn: Callback, scope?: any, args?: readonly any[]): Callback {
    let frame = 0;
    let latest: { self: unknown; args: readonly any[] };
    return function (...own) {
      latest = { self: this, args: args ?? own };
      if (!frame) {
        frame = requestAnimationFrame(() => {
          frame = 0;
          fn.apply(scope ?? latest.self, latest.args as any[]);
        });
      }
    };
  },

  defer,
  interval,
  requestAnimationFrame: requestFrame,
});
