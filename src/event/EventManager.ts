/*
 * Offers static functions that pass listener calls on to wrapped elements, the window or the
 * global events, and that read or stop an event given either as a wrapper or as the browser's own.
 * Both kinds of event are first reduced to the browser's event, so the answers are the same for
 * either.
 */
import type { Handler, ListenerOptions } from '../core/Observable';
import { utility } from '../core/registry';
import type { DovaElement } from '../dom/DovaElement';
import { get, getWin } from '../dom/lookups';
import { type DovaEvent, resolveTextNode } from './DovaEvent';
import { GlobalEvents } from './GlobalEvents';

type Target = DovaElement | Node | string | null;
/**
 * Taken from the element's own methods, so the arguments passed on here follow any change to those
 * signatures.
 */
type Added = Parameters<DovaElement['addListener']>;
type Removed = Parameters<DovaElement['removeListener']>;

/**
 * A browser's event has no such property and is returned as it is.
 */
const browserEventOf = (event: DovaEvent | Event): Event => (event as DovaEvent).browserEvent ?? event;

/** The older way to listen to elements, for code that still uses it. */
export const EventManager = utility('Dova.EventManager', {
  // Where the lookup finds no element, nothing is registered and the result is undefined.
  addListener: (element: Target, ...args: Added) => get(element)?.addListener(...args),
  removeListener: (element: Target, ...args: Removed) => get(element)?.removeListener(...args),
  on: (element: Target, ...args: Added) => get(element)?.addListener(...args),
  un: (element: Target, ...args: Removed) => get(element)?.removeListener(...args),
  // Goes through the page's shared resize event, which is fired without the browser's event as an
  // argument.
  onWindowResize: (fn: Handler, scope?: unknown, options?: ListenerOptions) =>
    GlobalEvents.on('resize', fn, scope, options),
  removeResizeListener: (fn: Handler, scope?: unknown) => GlobalEvents.un('resize', fn, scope),
  onWindowUnload: (fn: Handler, scope?: unknown, options?: ListenerOptions) =>
    getWin().on('unload', fn, scope, options),
  removeUnloadListener: (fn: Handler, scope?: unknown) => getWin().un('unload', fn, scope),
  purgeElement: (element: Target) => get(element)?.clearListeners(),
  removeAll: (element: Target) => get(element)?.clearListeners(),
  getId: (element: Target) => get(element)?.id,
  stopEvent(event: DovaEvent | Event): void {
    // Both calls act on the browser's event directly, so the marks isStopped and defaultPrevented
    // on a wrapper stay as they were.
    EventManager.stopPropagation(event);
    EventManager.preventDefault(event);
  },
  stopPropagation: (event: DovaEvent | Event) => browserEventOf(event).stopPropagation(),
  preventDefault: (event: DovaEvent | Event) => browserEventOf(event).preventDefault(),
  getTarget: (event: DovaEvent | Event) => resolveTextNode(browserEventOf(event).target),
  // Null, where no other element is involved, passes through unchanged.
  getRelatedTarget: (event: DovaEvent | Event) =>
    resolveTextNode((browserEventOf(event) as MouseEvent).relatedTarget),
  getPageXY: (event: DovaEvent | Event): [number, number] => {
    // Read from the browser's event, so a position set as xy on the wrapper doesn't count here.
    const { pageX, pageY } = browserEventOf(event) as MouseEvent;
    return [pageX, pageY];
  },
  getPageX: (event: DovaEvent | Event) => EventManager.getPageXY(event)[0],
  getPageY: (event: DovaEvent | Event) => EventManager.getPageXY(event)[1],
  resolveTextNode,
});
