import { create } from '../../core/class/define';
import { isNumber, isObject, merge } from '../../core/lang';
import type { DovaElement } from '../../dom/DovaElement';
import { getBody } from '../../dom/lookups';
import { Animate } from '../../fx/Animate';
import { Manager } from '../../fx/Manager';
import type { Component } from '../Component';

interface State {
  /** Members and styles as they were before an animation, which gives them back. */
  beforeAnimation: any;
  stretching?: boolean;
  dd: any;
  proxy: DovaElement | null;
  proxyWrap: DovaElement | null;
  resizer: any;
  /** Stands for the element that a resizer has put around the component's. */
  resizerComponent: Component | null;
}

export type DragResize = typeof dragResize & State;

/** Moving and resizing: by animation, with the pointer, by touch. */
export const dragResize = {
  /** Animates the component; one that grows lays its content out for the final size first. */
  animate(this: Component, given: any): any {
    if (this.destroyed || Manager.hasFxBlock(this.id)) {
      return this;
    }
    const options = { ...given, to: { ...given.to } };
    const { to } = options;
    const limits = [
      ['width', this.minWidth, this.maxWidth],
      ['height', this.minHeight, this.maxHeight],
    ] as const;
    for (const [name, min, max] of limits) {
      if (isNumber(to[name])) {
        to[name] = Math.max(Math.min(to[name], max ?? to[name]), min ?? to[name]);
      }
    }
    const { el } = this;
    const resizes = !options.dynamic && (isNumber(to.width) || isNumber(to.height));
    // The first of several animations finds what the last one gives back.
    const before = this.beforeAnimation ?? {
      constrain: this.constrain,
      constrainHeader: this.constrainHeader,
      overflow: el.dom.style.overflow,
      running: 0,
    };
    before.running++;
    this.beforeAnimation = before;
    if (resizes) {
      el.setStyle('overflow', 'hidden');
      this.stretching = true;
      const from = { ...this.getSize(), ...options.from };
      for (const name of ['width', 'height'] as const) {
        if (to[name] > from[name]) {
          const configured = this[name];
          this.setSize({ [name]: to[name] });
          if (!this.lastBox?.invalid) {
            // The layout may have had reasons to stop before.
            to[name] = Math.min(to[name], this.getSize()[name]);
          }
          el.setSize({ [name]: from[name] });
          if (!isNumber(configured)) {
            delete this[name];
          }
        }
      }
    }
    this.constrain = false;
    this.constrainHeader = false;
    const { callback, scope } = options;
    options.callback = (...args: any[]) => {
      if (--before.running === 0) {
        this.beforeAnimation = null;
        this.constrain = before.constrain;
        this.constrainHeader = before.constrainHeader;
        el.dom?.style.setProperty('overflow', before.overflow);
      }
      if (resizes && el.dom) {
        this.stretching = false;
        this.setSize(
          isNumber(to.width) ? this.getWidth() : undefined,
          isNumber(to.height) ? this.getHeight() : undefined,
        );
      }
      callback?.call(scope ?? this, args);
    };
    return Animate.prototype.animate.call(this, options);
  },

  /** Where drags and resizes end, when they are to. */
  getDragConstraint(this: Component, config: any): any {
    return this.constrain || config?.constrain
      ? (this.constrainTo ?? this.floatParent?.getTargetEl() ?? this.container)
      : undefined;
  },

  initResizable(this: Component, config: any): void {
    this.resizer = create('Dova.resizer.Resizer', {
      dynamic: false,
      handles: this.resizeHandles,
      constrainTo: this.getDragConstraint(config),
      ...(isObject(config) ? config : {}),
      target: this,
    });
  },

  initDraggable(this: Component): void {
    const { resizer, draggable, constrain, constrainDelegate } = this;
    let dragged: any = this;
    if (resizer && resizer.el !== this.el) {
      this.resizerComponent = create('Dova.Component', {
        el: resizer.el,
        rendered: true,
        container: this.container,
        preventRegister: true,
      });
      dragged = this.resizerComponent;
    }
    const given: any = isObject(draggable) ? draggable : {};
    const config = {
      ...given,
      el: dragged.getDragEl(),
      constrainTo: given.constrainTo ?? this.getDragConstraint(given),
      ...(constrain || constrainDelegate ? { constrain, constrainDelegate } : {}),
    };
    this.dd = create('Dova.util.ComponentDragger', dragged, config);
  },

  isDraggable(this: Component): boolean {
    return !!this.draggable;
  },

  isDroppable(this: Component): boolean {
    return !!this.droppable;
  },

  /** An element in place of the component while it is dragged. */
  getProxy(this: Component): DovaElement {
    this.proxy ??= this.el.createProxy('w-proxy-el', getBody(), true) as DovaElement;
    return this.proxy;
  },

  applyTouchAction(this: Component, actions: any, old: any): any {
    return actions ? merge({}, old, actions) : actions;
  },

  /** Touch gestures left to the browser, on elements by their names or on the component's own. */
  updateTouchAction(this: Component, actions: any): void {
    let isForMain = false;
    for (const name of Object.keys(actions ?? {})) {
      const element = (this as any)[name];
      if (element?.isElement) {
        element.setTouchAction(actions[name]);
      } else {
        isForMain = true;
      }
    }
    if (isForMain) {
      this.el.setTouchAction(actions);
    }
  },
};
