import { Base } from './class/Base';
import { define } from './class/define';
import type { AnyClass } from './class/types';
import { EventListeners, type Handler, type Listener, type ListenerOptions, orders } from './EventListeners';
import { apply, canonicalEventName } from './lang';

export type { Handler, Listener, ListenerOptions } from './EventListeners';

/** Handlers may say more of an argument than the event does: `(panel: Panel) => …` for any component. */
type HandlerOf<Args> = { handle(this: any, ...args: Args extends any[] ? Args : never): unknown }['handle'];

type ListenerOf<Args> = HandlerOf<Args> | string | (ListenerOptions & { fn: HandlerOf<Args> | string });

/**
 * Event names with their handlers, or with `{fn, …options}`; `scope` and other options apply to all of them.
 * An interface lists the events with their arguments: `{ resize: [component: Component, width: number] }`.
 * Without one any name will do.
 */
export type Listeners<Events = unknown> = unknown extends Events
  ? Record<string, any>
  : { [K in keyof Events]?: ListenerOf<Events[K]> } & ListenerOptions;

/** A listener that one object holds on another. */
export interface ManagedListener {
  item: Observable;
  name: string;
  fn: Handler;
  scope: any;
  options?: ListenerOptions;
}

/** Ends the registrations that a call made. */
export interface ListenerHandle {
  destroy(): void;
}

const optionNames = [
  'scope',
  'single',
  'buffer',
  'delay',
  'onFrame',
  'priority',
  'order',
  'destroyable',
  'args',
  'element',
  'delegate',
  'delegated',
  'capture',
  'translate',
  'stopEvent',
  'stopPropagation',
  'preventDefault',
];

/** Named events: a base class, and the mixin "observable" for classes with another parent. */
export class Observable extends Base {
  static {
    define(this, 'Dova.mixin.Observable', {
      alternateClassName: 'Dova.util.Observable',
      mixinId: 'observable',
      isObservable: true,
      $eventOptions: Object.fromEntries(optionNames.map((name) => [name, true])),
      /** Counts that hold for every instance; see `countInterest`. */
      hasListeners: Object.create(null),
      eventsSuspended: 0,
    });
  }

  declare readonly isObservable: true;
  /** Names that are options, not events, in an object of listeners. */
  declare readonly $eventOptions: Record<string, true>;
  /** Event name to number of listeners. Code that fires tests it before it builds arguments. */
  declare hasListeners: Record<string, number>;
  declare events?: Record<string, EventListeners>;
  declare managedListeners?: ManagedListener[];
  /** Listeners to register at construction. */
  declare listeners?: Listeners | null;
  /** Names of events that fire again on `getBubbleTarget()`, and on up. */
  declare bubbleEvents?: string | readonly string[];
  /** @internal */
  declare bubbling?: Record<string, true>;
  declare private eventsSuspended: number;
  declare private suspendedEvents?: Record<string, number>;

  getBubbleTarget?(): Observable | null | undefined;

  static onClassExtended(subclass: AnyClass, _body?: unknown, _hooks?: unknown): void {
    separateCounts(subclass);
  }

  static onClassMixedIn(host: AnyClass): void {
    separateCounts(host);
    host.onExtended(separateCounts);
  }

  override construct(config?: any): void {
    if (config) {
      apply(this, config);
    }
    this.initListeners();
  }

  /** Registers the `listeners` that the classes declare and those of the instance, and switches bubbling on. */
  initListeners(): void {
    const { bubbleEvents } = this;
    if ('listeners' in this) {
      const declared = declaredListeners(this);
      this.listeners = null;
      for (const listeners of declared) {
        this.addListener(listeners);
      }
    }
    if (bubbleEvents) {
      this.enableBubble(bubbleEvents);
    }
  }

  addListener(event: Listeners & { destroyable: true }): ListenerHandle;
  addListener(
    event: string | Listeners,
    fn?: Handler,
    scope?: any,
    options?: ListenerOptions,
    order?: ListenerOptions['order'],
    caller?: Observable,
    manager?: Observable,
  ): ListenerHandle | undefined;
  addListener(
    event: string | Listeners,
    fn?: Handler,
    scope?: any,
    options?: ListenerOptions,
    order?: ListenerOptions['order'],
    caller?: Observable,
    manager?: Observable,
  ): ListenerHandle | undefined {
    if (typeof event === 'string') {
      this.doAddListener(event, fn as Handler, scope, options, order, caller, manager);
      return options?.destroyable ? handleFor(() => this.removeListener(event, fn, scope)) : undefined;
    }
    eachListener(event, this.$eventOptions, (name, handler, itsScope, itsOptions) => {
      this.doAddListener(name, handler, itsScope, itsOptions, order, caller, manager);
    });
    return event.destroyable ? handleFor(() => this.removeListener(event)) : undefined;
  }

  removeListener(event: string | Listeners, fn?: Handler, scope?: any): void {
    if (typeof event === 'string') {
      this.doRemoveListener(event, fn as Handler, scope);
    } else {
      eachListener(event, this.$eventOptions, (name, handler, itsScope) =>
        this.doRemoveListener(name, handler, itsScope),
      );
    }
  }

  on(event: Listeners & { destroyable: true }): ListenerHandle;
  on(...args: Parameters<Observable['addListener']>): ListenerHandle | undefined;
  on(...args: Parameters<Observable['addListener']>): ListenerHandle | undefined {
    return this.addListener(...args);
  }

  un(...args: Parameters<Observable['removeListener']>): void {
    this.removeListener(...args);
  }

  /** Registers one handler. Elements and components send some elsewhere first. Answers whether it was new. */
  doAddListener(
    event: string,
    fn: Handler,
    scope?: any,
    options?: ListenerOptions,
    order?: ListenerOptions['order'],
    caller?: Observable,
    manager?: Observable,
  ): boolean {
    const name = canonicalEventName(event);
    this.events ??= Object.create(null) as Record<string, EventListeners>;
    this.events[name] ??= this.createEventListeners(name);
    const added = this.events[name].add(fn, scope, options, order, caller, manager);
    if (added) {
      countListeners(this, name, 1);
    }
    return added;
  }

  doRemoveListener(event: string, fn: Handler, scope?: any): boolean {
    const name = canonicalEventName(event);
    const removed = this.events?.[name]?.remove(fn, scope);
    if (removed) {
      countListeners(this, name, -1);
    }
    return !!removed;
  }

  /** The record of one event's listeners; elements use one of their own. */
  createEventListeners(name: string): EventListeners {
    return new EventListeners(this, name);
  }

  /** Takes out a listener that was to run once, also where its manager remembers it. */
  dropListener(event: EventListeners, listener: Listener): void {
    if (listener.removed) {
      return;
    }
    event.drop(listener);
    countListeners(this, event.name, -1);
    event.leaveManager(listener);
  }

  /** Listens on another object for as long as this one lives. */
  mon(item: any, event: Listeners & { destroyable: true }): ListenerHandle;
  mon(
    item: any,
    event: string | Listeners,
    fn?: Handler,
    scope?: any,
    options?: ListenerOptions,
  ): ListenerHandle | undefined;
  mon(
    item: any,
    event: string | Listeners,
    fn?: Handler,
    scope?: any,
    options?: ListenerOptions,
  ): ListenerHandle | undefined {
    const managed = (this.managedListeners ??= []);
    const add = (name: string, handler: Handler, itsScope: any, itsOptions?: ListenerOptions) => {
      managed.push({ item, name, fn: handler, scope: itsScope, options: itsOptions });
      item.addListener(name, handler, itsScope, itsOptions, undefined, this, this);
    };
    if (typeof event === 'string') {
      add(event, fn as Handler, scope, options);
      return options?.destroyable ? handleFor(() => this.mun(item, event, fn, scope)) : undefined;
    }
    eachListener(event, this.$eventOptions, (name, handler, itsScope, itsOptions) => {
      // The handle of the whole call takes the place of one for each listener.
      add(
        name,
        handler,
        itsScope,
        itsOptions?.destroyable ? { ...itsOptions, destroyable: false } : itsOptions,
      );
    });
    return event.destroyable ? handleFor(() => this.mun(item, event)) : undefined;
  }

  mun(item: any, event: string | Listeners, fn?: Handler, scope?: any): void {
    if (typeof event === 'string') {
      for (const managed of this.managedListeners?.slice() ?? []) {
        this.removeManagedListenerItem(false, managed, item, event, fn, scope);
      }
    } else {
      eachListener(event, this.$eventOptions, (name, handler, itsScope) =>
        this.mun(item, name, handler, itsScope),
      );
    }
  }

  /** Ends a managed listener when clearing all of them, or when it is the one described. */
  removeManagedListenerItem(
    isClear: boolean,
    managed: ManagedListener,
    item?: any,
    event?: string,
    fn?: Handler,
    scope?: any,
  ): void {
    const { item: source, name } = managed;
    const matches =
      source === item &&
      name.toLowerCase() === event?.toLowerCase() &&
      (!fn || fn === managed.fn) &&
      (!scope || scope === managed.scope);
    if (isClear || matches) {
      if (!source.destroyed) {
        source.removeListener(name, managed.fn, managed.scope);
      }
      if (!isClear) {
        const list = this.managedListeners as ManagedListener[];
        const index = list.indexOf(managed);
        if (index >= 0) {
          list.splice(index, 1);
        }
      }
    }
  }

  clearListeners(): void {
    const { events } = this;
    for (const name in events) {
      const listeners = events[name] as EventListeners;
      countListeners(this, name, -listeners.list.length);
      listeners.clear();
    }
  }

  clearManagedListeners(): void {
    const managed = this.managedListeners;
    this.managedListeners = undefined;
    for (const each of managed ?? []) {
      this.removeManagedListenerItem(true, each);
    }
  }

  /** Calls the listeners; false when one of them, or one that the event bubbled to, answered false. */
  fireEvent(event: string, ...args: any[]): boolean {
    return this.fireEventArgs(event, args);
  }

  fireEventArgs(event: string, args: any[]): boolean {
    const name = canonicalEventName(event);
    if (!this.hasListeners[name] || this.eventsSuspended || this.suspendedEvents?.[name]) {
      return true;
    }
    return this.doFireEvent(name, args);
  }

  /** Calls the listeners of an event that isn't suspended. Components go on with their owners' listeners. */
  doFireEvent(name: string, args: any[]): boolean {
    if (this.events?.[name]?.fire(args) === false) {
      return false;
    }
    return this.bubbling?.[name] ? fireOnBubbleTargets(this, name, args) : true;
  }

  /** Makes events fire again on `getBubbleTarget()`, and so on up. */
  enableBubble(events: string | readonly string[]): void {
    this.bubbling = Object.assign(Object.create(null) as Record<string, true>, this.bubbling);
    for (const event of typeof events === 'string' ? [events] : events) {
      const name = canonicalEventName(event);
      if (!this.bubbling[name]) {
        this.bubbling[name] = true;
        // Code that fires looks for listeners here first, and they may be further up.
        countListeners(this, name, 1);
      }
    }
  }

  /** Fires events of another object here as well, with the same arguments and vetoes. */
  relayEvents(origin: any, events: string | readonly string[], prefix = ''): ListenerHandle {
    const relays: Listeners = { destroyable: true, scope: this };
    for (const event of typeof events === 'string' ? [events] : events) {
      relays[event] = this.createRelayer(prefix + event);
    }
    return this.mon(origin, relays) as ListenerHandle;
  }

  /** A handler that fires an event here with its arguments, or with those from `begin` up to `end`. */
  createRelayer(newName: string, range?: [number, number?]): (...args: any[]) => boolean {
    const relay = (...args: any[]) => this.fireEventArgs(newName, range ? args.slice(...range) : args);
    return Object.assign(relay, { relaysTo: this, relaysAs: newName });
  }

  /** Holds back all events until as many `resumeEvents` follow. Events fired meanwhile are dropped. */
  suspendEvents(): void {
    this.eventsSuspended++;
  }

  resumeEvents(): void {
    if (this.eventsSuspended) {
      this.eventsSuspended--;
    }
  }

  suspendEvent(...events: string[]): void {
    const suspended = (this.suspendedEvents ??= Object.create(null) as Record<string, number>);
    for (const event of events) {
      const name = canonicalEventName(event);
      suspended[name] = (suspended[name] ?? 0) + 1;
    }
  }

  resumeEvent(...events: string[]): void {
    for (const event of events) {
      const name = canonicalEventName(event);
      if (this.suspendedEvents?.[name]) {
        this.suspendedEvents[name]--;
      }
    }
  }

  isSuspended(event?: string): boolean {
    return this.eventsSuspended > 0 || (!!event && !!this.suspendedEvents?.[canonicalEventName(event)]);
  }

  /** The object on which a handler given by name is looked up. */
  resolveListenerScope(scope?: any, _method?: string): any {
    return scope && typeof scope === 'object' ? scope : this;
  }

  /** Hosts of the mixin call this from their own `destroy`. */
  override destroy(): void {
    this.clearListeners();
    this.clearManagedListeners();
    if (this instanceof Observable) {
      super.destroy();
    }
  }
}

/** The `listeners` of an instance behind those of its classes, parents first. */
function declaredListeners(observable: Observable): Listeners[] {
  const found: Listeners[] = [];
  for (let members = observable; members; members = Object.getPrototypeOf(members)) {
    if (Object.hasOwn(members, 'listeners') && members.listeners) {
      found.unshift(members.listeners);
    }
  }
  return found;
}

/** Calls back for each event in an object of listeners, with the options that apply to it. */
function eachListener(
  listeners: Listeners,
  optionNames: Record<string, true>,
  call: (name: string, fn: Handler, scope: any, options?: ListenerOptions) => void,
): void {
  const { scope, ...rest } = listeners;
  const common: Record<string, any> = {};
  const events: string[] = [];
  for (const name in rest) {
    // An event may have the name of an option. For `order`, its handler may also be given by name.
    const isOption = name === 'order' ? rest[name] in orders : typeof rest[name] !== 'function';
    if (name in optionNames && isOption) {
      common[name] = rest[name];
    } else {
      events.push(name);
    }
  }
  for (const name of events) {
    const entry = listeners[name];
    if (typeof entry === 'function' || typeof entry === 'string') {
      call(name, entry, scope, common);
    } else if (entry) {
      call(name, entry.fn, entry.scope ?? scope, { ...common, ...entry });
    }
  }
}

function fireOnBubbleTargets(source: Observable, name: string, args: any[]): boolean {
  let target = source.getBubbleTarget?.();
  while (target) {
    if (target.fireEventArgs(name, args) === false) {
      return false;
    }
    // One that bubbles the event itself has taken it all the way up.
    target = target.bubbling?.[name] ? null : target.getBubbleTarget?.();
  }
  return true;
}

/** Changes an instance's own count of listeners, which stands over that of its class. */
function countListeners(observable: Observable, name: string, by: number): void {
  if (!Object.hasOwn(observable, 'hasListeners')) {
    observable.hasListeners = Object.create(observable.hasListeners);
  }
  changeCount(observable.hasListeners, name, by);
}

function changeCount(counts: Record<string, number>, name: string, by: number): void {
  const count = (Object.hasOwn(counts, name) ? (counts[name] as number) : 0) + by;
  if (count > 0) {
    counts[name] = count;
  } else {
    delete counts[name];
  }
}

function handleFor(destroy: () => void): ListenerHandle {
  return { destroy };
}

/** Gives a class its own record of counts, over that of its parent. */
function separateCounts(cls: AnyClass): void {
  const members = cls.prototype;
  Object.defineProperty(members, 'hasListeners', {
    value: Object.create(members.hasListeners ?? null),
    writable: true,
    configurable: true,
  });
}

/**
 * Makes all instances of a class see a listener for an event, because somebody else hears them: an owner that
 * listens for its descendants' events, or a controller. Take it back with -1.
 */
export function countInterest(cls: AnyClass, event: string, by: 1 | -1): void {
  changeCount(cls.prototype.hasListeners, canonicalEventName(event), by);
}
