import { Base } from '../class/Base';
import { define } from '../class/define';
import type { AnyClass } from '../class/types';
import { EventListeners, type Listener } from '../EventListeners';
import { canonicalEventName, isFunction, isString } from '../lang';
import { countInterest, type Listeners } from '../Observable';
import type { BaseController } from './BaseController';

/** The listeners of one event, whoever fires it. */
class DomainListeners extends EventListeners {
  /** A handler may be there for several selectors. */
  override find(): undefined {}

  /** Calls those that listen to the source of an event, until one answers false. */
  dispatch(domain: EventDomain, source: any, args: any[]): boolean {
    return this.list.every((listener) => {
      const { selector, controller } = listener.options as { selector: string; controller: BaseController };
      const isMeant =
        !listener.removed && controller.isActive?.() !== false && domain.match(source, selector, controller);
      return !isMeant || this.tell(listener, args);
    });
  }
}

/** Offers the events of all instances of some classes to the controllers that listen for them by selector. */
export class EventDomain extends Base {
  static {
    define(this, 'Dova.app.EventDomain', { type: null, idProperty: null });
  }

  static readonly instances: Record<string, EventDomain> = Object.create(null);

  declare type: string;
  /** The member of an event's source that selectors name. */
  declare idProperty: string | null;
  declare private bus: Record<string, DomainListeners>;
  declare private monitored: AnyClass[];

  override construct(): void {
    EventDomain.instances[this.type] = this;
    this.bus = Object.create(null);
    this.monitored = [];
  }

  /** Watches the events of a class and of those derived from it. */
  monitor(cls: AnyClass): void {
    const domain = this;
    const fire = cls.prototype.doFireEvent;
    this.monitored.push(cls);
    for (const event in this.bus) {
      countInterest(cls, event, 1);
    }
    cls.prototype.doFireEvent = function (name: string, args: any[], ...more: unknown[]) {
      const result = fire.call(this, name, args, ...more);
      return result !== false && domain.bus[name] ? domain.bus[name].dispatch(domain, this, args) : result;
    };
  }

  /** Registers a controller's listeners: selector to event names with their handlers. */
  listen(selectors: Record<string, Listeners>, controller: BaseController): void {
    for (const selector of Object.keys(selectors)) {
      for (const [event, entry] of Object.entries(selectors[selector] as Listeners)) {
        const name = canonicalEventName(event);
        const {
          fn,
          scope = controller,
          ...options
        } = isFunction(entry) || isString(entry) ? { fn: entry } : entry;
        if (!this.bus[name]) {
          this.bus[name] = new DomainListeners(this as never, name);
          for (const cls of this.monitored) {
            countInterest(cls, name, 1);
          }
        }
        const where = { selector, controller };
        this.bus[name].add(fn, scope, { ...options, ...where }, undefined, controller);
      }
    }
  }

  unlisten(controller: BaseController): void {
    for (const listeners of Object.values(this.bus)) {
      for (const listener of listeners.list) {
        if ((listener.options as { controller?: unknown }).controller === controller) {
          this.dropListener(listeners, listener);
        }
      }
    }
  }

  /** Also called for a listener that was to run once. */
  dropListener(listeners: EventListeners, listener: Listener): void {
    const { name } = listeners;
    listeners.drop(listener);
    if (!listeners.list.length && this.bus[name] === listeners) {
      delete this.bus[name];
      for (const cls of this.monitored) {
        countInterest(cls, name, -1);
      }
    }
  }

  match(source: any, selector: string, _controller?: BaseController): boolean {
    const id = this.idProperty ? source[this.idProperty] : undefined;
    return selector === '*' || selector === id || selector === `#${id}`;
  }
}
