import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { EventListeners, type Handler, type ListenerOptions } from '../core/EventListeners';
import { canonicalEventName } from '../core/lang';
import { countInterest } from '../core/Observable';
import { registeredNames } from '../core/registry';
import { ComponentQuery } from './ComponentQuery';

interface Delegated {
  selector?: string;
  listeners: EventListeners;
}

/** Listening on a component for the events of those below it. */
export class ComponentDelegation extends Base {
  static {
    define(this, 'Dova.mixin.ComponentDelegation', { mixinId: 'componentDelegation' });
  }

  addDelegatedListener(
    this: any,
    event: string,
    fn: Handler,
    scope: any,
    options: ListenerOptions,
    order?: ListenerOptions['order'],
    caller?: any,
    manager?: any,
  ): void {
    const name = canonicalEventName(event);
    this.delegatedEvents ??= Object.create(null);
    this.delegatedEvents[name] ??= [];
    const entries: Delegated[] = this.delegatedEvents[name];
    let entry = entries.find((each) => each.selector === options.delegate);
    if (!entry) {
      entry = { selector: options.delegate, listeners: new EventListeners(this, name) };
      entries.push(entry);
    }
    if (entry.listeners.add(fn, scope, options, order, caller, manager)) {
      // Components fire only what somebody listens for.
      countInterest(registeredNames.get('Dova.Component'), name, 1);
    }
  }

  removeDelegatedListener(this: any, event: string, fn: Handler, scope?: any): void {
    const name = canonicalEventName(event);
    for (const { listeners } of (this.delegatedEvents?.[name] ?? []) as Delegated[]) {
      if (listeners.remove(fn, scope)) {
        countInterest(registeredNames.get('Dova.Component'), name, -1);
      }
    }
  }

  clearDelegatedListeners(this: any): void {
    for (const name in this.delegatedEvents) {
      for (const { listeners } of this.delegatedEvents[name] as Delegated[]) {
        for (const _each of listeners.list) {
          countInterest(registeredNames.get('Dova.Component'), name, -1);
        }
        listeners.clear();
      }
    }
    this.delegatedEvents = undefined;
  }

  /** Brings an event of this component to the listeners of those above it. */
  doFireDelegatedEvent(this: any, name: string, args: any[]): boolean {
    for (let owner = this.getRefOwner?.(); owner; owner = owner.getRefOwner?.()) {
      for (const { selector, listeners } of (owner.delegatedEvents?.[name] ?? []) as Delegated[]) {
        if (listeners.list.length && ComponentQuery.is(this, selector) && listeners.fire(args) === false) {
          return false;
        }
      }
    }
    return true;
  }

  destroyComponentDelegation(this: any): void {
    this.clearDelegatedListeners();
  }
}
