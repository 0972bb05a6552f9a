import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { EventListeners, type Handler, type ListenerOptions } from '../core/EventListeners';
import { canonicalEventName } from '../core/lang';
import { countInterest } from '../core/Observable';
import { registeredNames } from '../core/registry';
import type { Component } from './Component';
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

  /** Listeners for those below, by event. */
  declare private delegatedEvents?: Record<string, Delegated[]>;

  addDelegatedListener(
    this: Component,
    event: string,
    fn: Handler,
    scope: any,
    options: ListenerOptions,
    order?: ListenerOptions['order'],
    caller?: any,
    manager?: any,
  ): void {
    const name = canonicalEventName(event);
    this.delegatedEvents ??= Object.create(null) as Record<string, Delegated[]>;
    this.delegatedEvents[name] ??= [];
    const entries = this.delegatedEvents[name];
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

  removeDelegatedListener(this: Component, event: string, fn: Handler, scope?: any): void {
    const name = canonicalEventName(event);
    for (const { listeners } of this.delegatedEvents?.[name] ?? []) {
      if (listeners.remove(fn, scope)) {
        countInterest(registeredNames.get('Dova.Component'), name, -1);
      }
    }
  }

  clearDelegatedListeners(this: Component): void {
    for (const name in this.delegatedEvents) {
      for (const { listeners } of this.delegatedEvents[name]) {
        for (const _each of listeners.list) {
          countInterest(registeredNames.get('Dova.Component'), name, -1);
        }
        listeners.clear();
      }
    }
    this.delegatedEvents = undefined;
  }

  /** Brings an event of this component to the listeners of those above it. */
  doFireDelegatedEvent(this: Component, name: string, args: any[]): boolean {
    for (let owner = this.getRefOwner?.(); owner; owner = owner.getRefOwner?.()) {
      for (const { selector, listeners } of (owner.delegatedEvents?.[name] ?? []) as Delegated[]) {
        if (listeners.list.length && ComponentQuery.is(this, selector) && listeners.fire(args) === false) {
          return false;
        }
      }
    }
    return true;
  }

  destroyComponentDelegation(this: Component): void {
    this.clearDelegatedListeners();
  }
}
