/*
 * Adds to the listening of `Observable` what a component needs for its elements and for delegated
 * listeners. Listeners for an element that isn't there yet wait in `afterRenderEvents` until
 * `initEvents` connects them. Removing, firing and clearing run the version of `Observable` first,
 * then the delegated one.
 */
import type { Handler, ListenerOptions } from '../../core/EventListeners';
import { isObject, isString } from '../../core/lang';
import { Observable } from '../../core/Observable';
import type { Component } from '../Component';

/** Listening to the component, to its elements and to those below it. */
export const componentListeners = {
  doAddListener(
    this: Component,
    event: string,
    fn: any,
    scope?: any,
    options?: ListenerOptions,
    order?: ListenerOptions['order'],
    caller?: any,
    manager?: any,
  ): any {
    if (options?.element) {
      const { element, ...rest } = options;
      const isRecord = isObject(fn);
      // In the record form, as with "el" and { click: fn }, the event's name is that of the
      // member; otherwise the `element` option names it.
      const name = isRecord ? event : element;
      // A method's name may stand for one of the controller's.
      const receiver = scope ?? (isString(fn) ? undefined : this);
      const listeners = isRecord ? fn : { [event]: { ...rest, fn, scope: receiver, element } };
      const target = (this as any)[name];
      if (target?.isObservable) {
        this.mon(target, listeners);
      } else {
        this.afterRenderEvents ??= {};
        this.afterRenderEvents[name] ??= [];
        this.afterRenderEvents[name].push(listeners);
      }
      return true;
    }
    // Comes after the check for `element`: with both options, `delegate` stays in `rest` and goes
    // to the element.
    if (options?.delegate) {
      this.addDelegatedListener(event, fn, scope, options, order, caller, manager);
      return true;
    }
    return Observable.prototype.doAddListener.call(this, event, fn, scope, options, order, caller, manager);
  },

  doRemoveListener(this: Component, event: string, fn: Handler, scope?: any): any {
    // The result tells only of the component's own listeners, not of delegated ones.
    const removed = Observable.prototype.doRemoveListener.call(this, event, fn, scope);
    this.removeDelegatedListener(event, fn, scope);
    return removed;
  },

  removeManagedListenerItem(
    this: Component,
    isClear: boolean,
    managed: any,
    item?: any,
    event?: string,
    fn?: Handler,
    scope?: any,
  ): void {
    Observable.prototype.removeManagedListenerItem.call(this, isClear, managed, item, event, fn, scope);
  },

  doFireEvent(this: Component, name: string, args: any[]): boolean {
    const result = Observable.prototype.doFireEvent.call(this, name, args);
    // A listener that returns false keeps the event from the delegated ones, and so does one that
    // destroys the component.
    return result !== false && !this.destroyed ? this.doFireDelegatedEvent(name, args) : result;
  },

  clearListeners(this: Component): void {
    Observable.prototype.clearListeners.call(this);
    this.clearDelegatedListeners();
  },

  /** Called once after rendering: connects what waited for its elements. */
  initEvents(this: Component): void {
    const waiting = this.afterRenderEvents;
    if (waiting) {
      // Emptied before connecting, so that a second call can't connect the same listeners twice.
      this.afterRenderEvents = null;
      for (const name of Object.keys(waiting)) {
        const target = (this as any)[name];
        // Listeners whose name has no member with `on` by now are dropped silently.
        if (target?.on) {
          for (const listeners of waiting[name] as any[]) {
            this.mon(target, listeners);
          }
        }
      }
    }
    if (this.focusable) {
      this.initFocusableEvents();
    }
    this.initKeyMap();
  },
};
