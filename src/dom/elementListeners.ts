import type { Handler, ListenerOptions } from '../core/EventListeners';
import { supports } from '../core/env/environment';
import { canonicalEventName } from '../core/lang';
import { Observable } from '../core/Observable';
import { DomPublisher } from '../event/publisher/DomPublisher';
import { Publisher } from '../event/publisher/registry';
import type { DovaElement } from './DovaElement';
import { ElementEventListeners } from './ElementEventListeners';

export type ElementListeners = typeof elementListeners;

/** Names of input events, and those under which the browser at hand delivers them. */
const translations: [when: string, names: Record<string, string>][] = [
  [
    'PointerEvents',
    {
      mousedown: 'pointerdown',
      touchstart: 'pointerdown',
      mousemove: 'pointermove',
      touchmove: 'pointermove',
      mouseup: 'pointerup',
      touchend: 'pointerup',
      touchcancel: 'pointercancel',
      mouseover: 'pointerover',
      mouseout: 'pointerout',
      mouseenter: 'pointerenter',
      mouseleave: 'pointerleave',
    },
  ],
  [
    'TouchEvents',
    {
      pointerdown: 'touchstart',
      mousedown: 'touchstart',
      pointermove: 'touchmove',
      mousemove: 'touchmove',
      pointerup: 'touchend',
      mouseup: 'touchend',
      pointercancel: 'touchcancel',
      click: 'tap',
      dblclick: 'doubletap',
    },
  ],
  [
    '',
    {
      pointerdown: 'mousedown',
      touchstart: 'mousedown',
      pointermove: 'mousemove',
      touchmove: 'mousemove',
      pointerup: 'mouseup',
      pointercancel: 'mouseup',
      touchend: 'mouseup',
      touchcancel: 'mouseup',
    },
  ],
];

const eventMap: Record<string, string> = {
  ...translations.find(([when]) => !when || supports[when])?.[1],
  // An old name that all browsers have replaced.
  mousewheel: 'wheel',
};

/** Listening to an element's events. */
export const elementListeners = {
  eventMap,
  additiveEvents: {} as Record<string, string>,
  blockedEvents: {} as Record<string, true>,
  longpressEvents: { longpress: true } as Record<string, true>,
  longpressListenerCount: 0,

  _getPublisher(this: DovaElement, name: string): DomPublisher {
    const isWindowResize = name === 'resize' && this.dom === this.dom?.window;
    return (!isWindowResize && Publisher.publishersByEvent[name]) || DomPublisher.instance;
  },

  createEventListeners(this: DovaElement, name: string): ElementEventListeners {
    return new ElementEventListeners(this, name, this._getPublisher(name));
  },

  /** Registers a listener under the name that the browser delivers the event by. */
  doAddListener(
    this: DovaElement,
    event: string,
    fn: Handler,
    scope?: any,
    given?: ListenerOptions,
    order?: ListenerOptions['order'],
    caller?: Observable,
    manager?: Observable,
  ): boolean {
    let name = canonicalEventName(event);
    if (name in this.blockedEvents) {
      return false;
    }
    let options = given ?? {};
    if ((this.self as typeof DovaElement).useDelegatedEvents === false && options.delegated === undefined) {
      options = { ...options, delegated: false };
    }
    const mapped = options.translate === false ? undefined : this.eventMap[name];
    if (mapped) {
      options = { ...options, type: name, ...(manager ? { managedName: event } : {}) };
      name = mapped;
    }
    return Observable.prototype.doAddListener.call(this, name, fn, scope, options, order, caller, manager);
  },

  doRemoveListener(this: DovaElement, event: string, fn: Handler, scope?: any): boolean {
    const name = canonicalEventName(event);
    if (name in this.blockedEvents) {
      return false;
    }
    const remove = Observable.prototype.doRemoveListener;
    const mapped = this.eventMap[name];
    return (mapped ? remove.call(this, mapped, fn, scope) : false) || remove.call(this, name, fn, scope);
  },
};
