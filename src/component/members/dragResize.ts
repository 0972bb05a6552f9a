import { create } from '../../core/class/define';
import { isNumber, isObject, merge } from '../../core/lang';
import { getBody } from '../../dom/lookups';
import { Animate } from '../../fx/Animate';
import { Manager } from '../../fx/Manager';
import type { Component } from '../Component';

export type DragResize = typeof dragResize;

/** Moving and resizing: by animation, with the pointer, by touch. */
export const dragResize = {
  /** Animates the component; one that grows lays its content out for the final size first. */
  animate(this: Component, given: any): any {
    if (Manager.hasFxBlock(this.id)) {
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
    const { el, constrain, constrainHeader } = this;
    const resizes = !options.dynamic && (isNumber(to.width) || isNumber(to.height));
    const overflow = el.dom.style.overflow;
    if (resizes) {
      const size = this.getSize();
      const from = { width: options.from?.width ?? size.width, height: options.from?.height ?? size.height };
      const final = { width: to.width ?? from.width, height: to.height ?? from.height };
      el.setStyle('overflow', 'hidden');
      if (final.width > from.width || final.height > from.height) {
        const { width, height } = this;
        this.setSize(Math.max(final.width, from.width), Math.max(final.height, from.height));
        el.setSize(from.width, from.height);
        for (const [name, value] of [
          ['width', width],
          ['height', height],
        ] as const) {
          if (!isNumber(value)) {
            delete this[name];
          }
        }
      }
    }
    this.constrain = false;
    this.constrainHeader = false;
    const { callback, scope } = options;
    options.callback = (...args: any[]) => {
      this.constrain = constrain;
      this.constrainHeader = constrainHeader;
      if (resizes && el.dom) {
        el.setStyle('overflow', overflow);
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
    const config = {
      ...(isObject(draggable) ? draggable : {}),
      el: dragged.getDragEl(),
      constrainTo: this.getDragConstraint(draggable),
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
  getProxy(this: Component): any {
    this.proxy ??= this.el.createProxy('w-proxy-el', getBody(), true);
    return this.proxy;
  },

  applyTouchAction(this: Component, actions: any, old: any): any {
    return actions ? merge({}, old, actions) : actions;
  },

  /** Touch gestures left to the browser, on elements by their names or on the component's own. */
  updateTouchAction(this: Component, actions: any): void {
    let isForMain = false;
    for (const name of Object.keys(actions ?? {})) {
      if (this[name]?.isElement) {
        this[name].setTouchAction(actions[name]);
      } else {
        isForMain = true;
      }
    }
    if (isForMain) {
      this.el.setTouchAction(actions);
    }
  },
};
