import { Base } from '../class/Base';
import { define } from '../class/define';
import type { AnyClass } from '../class/types';
import { canonicalEventName, isFunction, isString } from '../lang';
import { countInterest, type Handler, type Listeners } from '../Observable';

interface Entry {
  selector: string;
  controller: any;
  fn: Handler;
  scope: any;
  options: Record<string, unknown>;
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
  declare private bus: Record<string, Entry[]>;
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
      return result !== false && domain.bus[name] ? domain.dispatch(this, name, args) : result;
    };
  }

  /** Registers a controller's listeners: selector to event names with their handlers. */
  listen(selectors: Record<string, Listeners>, controller: any): void {
    for (const selector of Object.keys(selectors)) {
      for (const [event, entry] of Object.entries(selectors[selector] as Listeners)) {
        const name = canonicalEventName(event);
        const {
          fn,
          scope = controller,
          ...options
        } = isFunction(entry) || isString(entry) ? { fn: entry } : entry;
        if (!this.bus[name]) {
          this.bus[name] = [];
          for (const cls of this.monitored) {
            countInterest(cls, name, 1);
          }
        }
        this.bus[name].push({ selector, controller, fn, scope, options });
      }
    }
  }

  unlisten(controller: any): void {
    for (const name in this.bus) {
      this.bus[name] = (this.bus[name] as Entry[]).filter((entry) => entry.controller !== controller);
      if (!this.bus[name].length) {
        delete this.bus[name];
        for (const cls of this.monitored) {
          countInterest(cls, name, -1);
        }
      }
    }
  }

  dispatch(source: any, name: string, args: any[]): boolean {
    for (const entry of (this.bus[name] ?? []).slice()) {
      const { selector, controller, fn, scope, options } = entry;
      if (controller.isActive?.() !== false && this.match(source, selector, controller)) {
        if (options.single) {
          this.bus[name] = (this.bus[name] ?? []).filter((each) => each !== entry);
        }
        const method = isFunction(fn) ? fn : scope[fn];
        if (method.apply(scope, [...((options.args as any[]) ?? []), ...args]) === false) {
          return false;
        }
      }
    }
    return true;
  }

  match(source: any, selector: string, _controller?: any): boolean {
    const id = this.idProperty ? source[this.idProperty] : undefined;
    return selector === '*' || selector === id || selector === `#${id}`;
  }
}
