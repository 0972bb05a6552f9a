import { canonicalEventName, raise, tell } from './lang';
import type { Observable } from './Observable';

export type Handler = ((this: any, ...args: any[]) => any) | string;

/** How a listener wants to be called. */
export interface ListenerOptions {
  scope?: any;
  /** Runs once. */
  single?: boolean;
  /** Milliseconds of quiet after which the handler runs once, with the last arguments. */
  buffer?: number;
  /** Milliseconds after which each firing calls the handler. */
  delay?: number;
  /** Runs with the next frame, with the last arguments. */
  onFrame?: boolean;
  /** Higher runs earlier; 0 by default. */
  priority?: number;
  order?: 'before' | 'current' | 'after';
  /** Makes the registration answer a handle whose `destroy` ends it. */
  destroyable?: boolean;
  /** Values in front of the event's own arguments. */
  args?: readonly any[];

  // What only elements and components heed
  /** Member of a component that holds the element to listen on. */
  element?: string;
  /** Selector of the descendants whose events count. */
  delegate?: string;
  /** False for a listener on the node itself. */
  delegated?: boolean;
  capture?: boolean;
  /** False for the browser's events as they are. */
  translate?: boolean;
  /** Both of the next two. */
  stopEvent?: boolean;
  stopPropagation?: boolean;
  preventDefault?: boolean;
  /** @internal The name that the listener was registered under. */
  type?: string;
}

/** One registered handler. The element layer keeps what it needs for dispatching in `options`. */
export interface Listener {
  fn: Handler;
  scope: any;
  options: ListenerOptions;
  priority: number;
  removed: boolean;
  /** Whether the handler can be called as it is, without looking at options. */
  plain: boolean;
  /** Resolves method names in place of the observable, for listeners that another object declares. */
  caller?: Observable;
  /** The object that registered the listener through `mon`. */
  manager?: Observable;
  /** Takes a firing when the options put the call off. */
  later?: (args: any[]) => void;
  /** Drops calls that are still to come. */
  cancel?: () => void;
  /** Makes the call that a buffer holds back. */
  flush?: () => void;
}

const asksForConsent = /^(?:before|validate)/;

const noOptions: ListenerOptions = Object.freeze({});
export const orders = { before: 100, current: 0, after: -100 };

/** Calls with a known number of arguments are the faster ones. */
function invoke(fn: Function, scope: any, args: any[]): unknown {
  switch (args.length) {
    case 0:
      return fn.call(scope);
    case 1:
      return fn.call(scope, args[0]);
    case 2:
      return fn.call(scope, args[0], args[1]);
    case 3:
      return fn.call(scope, args[0], args[1], args[2]);
    default:
      return fn.apply(scope, args);
  }
}

/** The listeners of one event of one observable, in the order they run. */
export class EventListeners {
  /** Replaced at each change, so that a firing goes on over the list as it stood. */
  list: readonly Listener[] = [];

  constructor(
    readonly observable: Observable,
    readonly name: string,
  ) {}

  /** Registers a handler; false when it is registered already. */
  add(
    fn: Handler,
    scope?: any,
    options: ListenerOptions = noOptions,
    order?: ListenerOptions['order'],
    caller?: Observable,
    manager?: Observable,
  ): boolean {
    if (this.find(fn, scope, options)) {
      return false;
    }
    const priority = options.priority ?? orders[order ?? options.order ?? 'current'];
    const listener: Listener = {
      fn,
      scope: typeof fn === 'function' ? (scope ?? this.observable) : scope,
      options,
      priority,
      removed: false,
      plain: typeof fn === 'function' && typeof scope !== 'string' && !options.single && !options.args,
      caller,
      manager,
    };
    if (options.delay || options.buffer || options.onFrame) {
      listener.plain = false;
      this.putOff(listener);
    }
    let index = this.list.length;
    while (index > 0 && (this.list[index - 1] as Listener).priority < priority) {
      index--;
    }
    this.list = this.list.toSpliced(index, 0, listener);
    return true;
  }

  /** Removes a handler and the calls it still waits for; answers it when it was registered. */
  remove(fn: Handler, scope?: any): Listener | undefined {
    const listener = this.find(fn, scope);
    if (listener) {
      this.drop(listener);
    }
    return listener;
  }

  drop(listener: Listener): void {
    this.list = this.list.filter((each) => each !== listener);
    listener.removed = true;
    listener.cancel?.();
  }

  clear(): void {
    for (const listener of this.list) {
      listener.removed = true;
      listener.cancel?.();
      this.leaveManager(listener);
    }
    this.list = [];
  }

  /** Makes the calls that buffers hold back, while all is there that they need. */
  flush(): void {
    for (const { flush } of this.list) {
      tell(flush);
    }
  }

  /** Takes a listener that its manager hasn't ended off the manager's list. */
  leaveManager({ fn, manager, options }: Listener): void {
    const managed = manager?.managedListeners;
    const name = options.type ?? this.name;
    const index =
      managed?.findIndex(
        (each) => each.item === this.observable && each.fn === fn && canonicalEventName(each.name) === name,
      ) ?? -1;
    if (index >= 0) {
      managed?.splice(index, 1);
    }
  }

  /** The listener of a handler. Subclasses may tell apart more by `options`, which are absent in a removal. */
  find(fn: Handler, scope: any, _options?: ListenerOptions): Listener | undefined {
    const { observable } = this;
    return this.list.find((each) => each.fn === fn && (each.scope ?? observable) === (scope ?? observable));
  }

  /** Calls the listeners in order until one answers false. */
  fire(args: any[]): boolean {
    const { list } = this;
    for (let i = 0; i < list.length; i++) {
      const listener = list[i] as Listener;
      if (!listener.removed && !this.tell(listener, args)) {
        return false;
      }
    }
    return true;
  }

  /**
   * Calls one listener; false when it has answered so. What it raises is reported, as it is for the browser's own
   * events, and is in the way of nobody: not of other listeners, nor of the code that fires the event. Who was asked
   * for consent hasn't given it then.
   */
  tell(listener: Listener, args: any[]): boolean {
    try {
      const result = listener.plain
        ? invoke(listener.fn as Function, listener.scope, args)
        : this.call(listener, args);
      return result !== false;
    } catch (error) {
      reportError(error);
      return !asksForConsent.test(this.name);
    }
  }

  call(listener: Listener, args: any[]): unknown {
    if (listener.later) {
      listener.later(args);
      return undefined;
    }
    return this.run(listener, args);
  }

  private run(listener: Listener, args: any[]): unknown {
    const { options, fn, scope } = listener;
    if (options.single) {
      this.observable.dropListener(this, listener);
    }
    if (options.args) {
      args = [...options.args, ...args];
    }
    if (typeof fn === 'function' && typeof scope !== 'string') {
      return fn.apply(scope, args);
    }
    const receiver =
      scope && typeof scope === 'object'
        ? scope
        : (listener.caller ?? this.observable).resolveListenerScope(
            scope,
            typeof fn === 'string' ? fn : undefined,
          );
    const method = typeof fn === 'function' ? fn : receiver?.[fn];
    return typeof method === 'function'
      ? method.apply(receiver, args)
      : raise(`No method "${fn}" to handle the event "${this.name}"`);
  }

  /** Puts calls off as asked: by a delay, behind it a buffer, behind that the next frame. */
  private putOff(listener: Listener): void {
    const { delay, buffer, onFrame } = listener.options;
    const cancels: (() => void)[] = [];
    let call = (args: any[]) => {
      if (!listener.removed) {
        this.run(listener, args);
      }
    };
    if (delay) {
      const timers = new Set<number>();
      const next = call;
      call = (args) => {
        const timer = window.setTimeout(() => {
          timers.delete(timer);
          next(args);
        }, delay);
        timers.add(timer);
      };
      cancels.push(() => timers.forEach(clearTimeout));
    }
    if (buffer) {
      let timer = 0;
      let last: any[];
      const next = call;
      const end = () => {
        if (timer) {
          clearTimeout(timer);
          timer = 0;
          next(last);
        }
      };
      call = (args) => {
        clearTimeout(timer);
        last = args;
        timer = window.setTimeout(end, buffer);
      };
      listener.flush = end;
      cancels.push(() => clearTimeout(timer));
    }
    if (onFrame) {
      let frame = 0;
      let last: any[];
      const next = call;
      call = (args) => {
        last = args;
        frame ||= requestAnimationFrame(() => {
          frame = 0;
          next(last);
        });
      };
      cancels.push(() => cancelAnimationFrame(frame));
    }
    listener.later = call;
    listener.cancel = () => {
      for (const cancel of cancels) {
        cancel();
      }
    };
  }
}
