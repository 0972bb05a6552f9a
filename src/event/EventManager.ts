import { utility } from '../core/registry';
import { get, getWin } from '../dom/lookups';
import { resolveTextNode } from './DovaEvent';
import { GlobalEvents } from './GlobalEvents';

const browserEventOf = (event: any): Event => event.browserEvent ?? event;

/** The older way to listen to elements, for code that still uses it. */
export const EventManager = utility('Dova.EventManager', {
  addListener: (element: any, ...args: [any, any?, any?, any?]) => get(element)?.addListener(...args),
  removeListener: (element: any, ...args: [any, any?, any?]) => get(element)?.removeListener(...args),
  on: (element: any, ...args: [any, any?, any?, any?]) => get(element)?.addListener(...args),
  un: (element: any, ...args: [any, any?, any?]) => get(element)?.removeListener(...args),
  onWindowResize: (fn: any, scope?: any, options?: any) => GlobalEvents.on('resize', fn, scope, options),
  removeResizeListener: (fn: any, scope?: any) => GlobalEvents.un('resize', fn, scope),
  onWindowUnload: (fn: any, scope?: any, options?: any) => getWin().on('unload', fn, scope, options),
  removeUnloadListener: (fn: any, scope?: any) => getWin().un('unload', fn, scope),
  purgeElement: (element: any) => get(element)?.clearListeners(),
  removeAll: (element: any) => get(element)?.clearListeners(),
  getId: (element: any) => get(element)?.id,
  stopEvent(event: any): void {
    EventManager.stopPropagation(event);
    EventManager.preventDefault(event);
  },
  stopPropagation: (event: any) => browserEventOf(event).stopPropagation(),
  preventDefault: (event: any) => browserEventOf(event).preventDefault(),
  getTarget: (event: any) => resolveTextNode(browserEventOf(event).target),
  getRelatedTarget: (event: any) => resolveTextNode((browserEventOf(event) as MouseEvent).relatedTarget),
  getPageXY: (event: any): [number, number] => {
    const { pageX, pageY } = browserEventOf(event) as MouseEvent;
    return [pageX, pageY];
  },
  getPageX: (event: any) => EventManager.getPageXY(event)[0],
  getPageY: (event: any) => EventManager.getPageXY(event)[1],
  resolveTextNode,
});
