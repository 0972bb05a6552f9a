import { create } from '../core/class/define';
import { apply, id as makeId } from '../core/lang';
import { Observable } from '../core/Observable';
import type { DovaEvent } from '../event/DovaEvent';
import type { DovaElement } from './DovaElement';
import { getDoc } from './lookups';
import { TouchAction, type TouchActions } from './TouchAction';

export type ElementConveniences = typeof elementConveniences;

type Handler = (this: any, ...args: any[]) => unknown;
type Test = (this: any, element: DovaElement) => unknown;

function makeDragSource(
  element: DovaElement,
  name: string,
  group: string,
  config: object,
  overrides: object,
): any {
  const { dom } = element;
  return apply(create(name, makeId(dom), group, config), overrides);
}

/** Shortcuts for what elements are often asked to do with their input. */
export const elementConveniences = {
  /** Calls the handler for one key, or for several. Answers the key map. */
  addKeyListener(this: DovaElement, key: any, fn: Handler, scope?: any): any {
    const binding = key?.key === undefined ? { key } : key;
    return create('Dova.util.KeyMap', { target: this, binding: { ...binding, fn, scope } });
  },

  addKeyMap(this: DovaElement, config: object): any {
    return create('Dova.util.KeyMap', { ...config, target: this });
  },

  clearListeners(this: DovaElement): void {
    this.removeAnchor();
    Observable.prototype.clearListeners.call(this);
  },

  hover(this: DovaElement, over: Handler, out: Handler, scope?: any, options?: object): DovaElement {
    this.on('mouseenter', over, scope ?? this.dom, options);
    this.on('mouseleave', out, scope ?? this.dom, options);
    return this;
  },

  swallowEvent(this: DovaElement, names: string | readonly string[], preventDefault?: boolean): DovaElement {
    for (const name of [names].flat()) {
      this.on(name as string, (event: DovaEvent) => {
        event.stopPropagation();
        if (preventDefault) {
          event.preventDefault();
        }
      });
    }
    return this;
  },

  addClsOnOver(this: DovaElement, cls: string | string[], test?: Test, scope?: any): DovaElement {
    return this.hover(
      () => {
        if (test?.call(scope ?? this, this) !== false) {
          this.addCls(cls);
        }
      },
      () => this.removeCls(cls),
    );
  },

  addClsOnFocus(this: DovaElement, cls: string | string[], test?: Test, scope?: any): DovaElement {
    this.on('focus', () => {
      if (test?.call(scope ?? this, this) !== false) {
        this.addCls(cls);
      }
    });
    this.on('blur', () => this.removeCls(cls));
    return this;
  },

  addClsOnClick(this: DovaElement, cls: string | string[], test?: Test, scope?: any): DovaElement {
    this.on('mousedown', () => {
      if (test?.call(scope ?? this, this) === false) {
        return false;
      }
      this.addCls(cls);
      // A press that turns into a swipe is cancelled, not released.
      const release = () => {
        this.removeCls(cls);
        getDoc().un({ mouseup: release, touchcancel: release });
      };
      getDoc().on({ mouseup: release, touchcancel: release });
      return true;
    });
    return this;
  },

  /** Calls the handler when the pointer has stayed away for so long. Answers listeners to remove with `un`. */
  monitorMouseLeave(
    this: DovaElement,
    delay: number,
    handler: Handler,
    scope?: any,
  ): Record<string, Handler> {
    let timer = 0;
    const listeners = {
      mouseleave: (event: DovaEvent) => {
        timer = window.setTimeout(() => handler.call(scope ?? this, event), delay);
      },
      mouseenter: () => clearTimeout(timer),
    };
    this.on(listeners);
    return listeners;
  },

  setTouchAction(this: DovaElement, actions: number | TouchActions): void {
    TouchAction.set(this.dom, actions);
  },

  disableTouchScroll(this: DovaElement): void {
    this.addCls('w-no-touch-scroll');
    this.on('touchmove', (event: DovaEvent) => event.preventDefault(), null, { translate: false });
  },

  /** Only a browser of the past needs this. */
  disableTouchContextMenu(this: DovaElement): void {},

  initDD(this: DovaElement, group: string, config: object, overrides: object): any {
    return makeDragSource(this, 'Dova.dd.DD', group, config, overrides);
  },

  initDDProxy(this: DovaElement, group: string, config: object, overrides: object): any {
    return makeDragSource(this, 'Dova.dd.DDProxy', group, config, overrides);
  },

  initDDTarget(this: DovaElement, group: string, config: object, overrides: object): any {
    return makeDragSource(this, 'Dova.dd.DDTarget', group, config, overrides);
  },

  /** @deprecated */
  getAttributeNS(this: DovaElement, namespace: string, name: string): string | null {
    return this.getAttribute(name, namespace);
  },

  /** @deprecated */
  isBorderBox: (): boolean => true,

  /** @deprecated */
  focusable(this: DovaElement): boolean {
    return this.isFocusable();
  },
};
