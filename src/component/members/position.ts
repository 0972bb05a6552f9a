/*
 * Moves a component and tells where it is, in local coordinates and in those of the page.
 * `setPosition` goes through `beforeSetPosition`, which stores the new `x` and `y` and answers
 * what the element needs; the element is then moved at once or animated, and `afterSetPosition`
 * reports the stored values. For a floating component outside its `floatParent`'s element, local
 * values count from that parent's view region, so the offset is added on the way to the element
 * and subtracted on the way back. `setPagePosition` converts to local values and then takes the
 * same path.
 */
import { isNumber, isObject } from '../../core/lang';
import type { Region } from '../../dom/Region';
import type { Component } from '../Component';

interface State {
  /** Older names for a place in the page. */
  pageX?: number;
  pageY?: number;
}

export type Position = typeof position & State;

type XY = [x: number, y: number];

/**
 * A position in the element's own terms. A coordinate may be used only if its flag is set: an axis
 * that wasn't given can come out as NaN or as the bare offset.
 */
interface Proposal {
  x: number;
  y: number;
  anim: any;
  hasX: boolean;
  hasY: boolean;
}

/** The place of a component, in its owner and in the page. */
export const position = {
  /** The position as it will be: kept inside its region, and counted from where the element's styles count. */
  beforeSetPosition(this: Component, x: any, y?: any, animate?: any): Proposal | null {
    // With a pair or an object as the first argument, the animation moves up to second place.
    let [left, top, anim] = Array.isArray(x)
      ? [x[0], x[1], y]
      : isObject(x)
        ? [x.x, x.y, y]
        : [x, y, animate];
    if ((this.constrain || this.constrainHeader) && this.rendered) {
      // Fitting needs both axes, so a missing one takes its present value. After a fit both
      // therefore count as given.
      const [currentLeft, currentTop] = this.getPosition(true);
      const wanted = this.adjustPosition(left ?? currentLeft, top ?? currentTop);
      const fitted = this.calculateConstrainedPosition(
        null,
        [wanted.x, wanted.y],
        !this.isContainedFloater(),
      );
      if (fitted) {
        // Takes the offset off again, because the end of the method adds it once more. With a
        // parent region at 100, a wanted 50 becomes 150; fitted to 120 it is stored as 20, and the
        // element gets 120.
        const origin = this.adjustPosition(0, 0);
        [left, top] = [fitted[0] - origin.x, fitted[1] - origin.y];
      }
    }
    // Compared with null, since 0 is a valid position.
    const [hasX, hasY] = [left != null, top != null];
    if (!hasX && !hasY) {
      return null;
    }
    // Stored without the parent's offset, and before rendering too, where this is all that a move
    // does.
    this.x = hasX ? left : this.x;
    this.y = hasY ? top : this.y;
    return { ...this.adjustPosition(left, top), anim, hasX, hasY };
  },

  adjustPosition(this: Component, x: number, y: number): { x: number; y: number } {
    if (this.isContainedFloater()) {
      const { left, top } = (this.floatParent as Component).getTargetEl().getViewRegion();
      return { x: x + left, y: y + top };
    }
    return { x, y };
  },

  setPosition(this: Component, x: any, y?: any, animate?: any): any {
    if (this.floating) {
      this.leaveCorner();
    }
    const proposal = this.beforeSetPosition(x, y, animate);
    if (!proposal || !this.rendered) {
      return this;
    }
    const { anim, hasX, hasY } = proposal;
    const { el } = this;
    if (!anim) {
      el.setLocalXY(hasX ? proposal.x : undefined, hasY ? proposal.y : undefined);
      el.syncUnderlays();
      this.afterSetPosition(this.x, this.y);
      return this;
    }
    const [left, top] = el.getLocalXY();
    const to = { left: hasX ? proposal.x : left, top: hasY ? proposal.y : top };
    // If the target is where the element already is, no animation starts, and neither
    // `afterSetPosition` nor the caller's callback is called.
    if (to.left !== left || to.top !== top) {
      const { callback, scope, ...options }: any = isObject(anim) ? anim : {};
      this.stopAnimation();
      // The order of the entries counts: given options replace the duration, but can't replace
      // `to` or the wrapped callback.
      this.animate({
        duration: 1000,
        ...options,
        to,
        // The component may be gone when the animation ends, so its own part is skipped then; the
        // caller's callback still runs.
        callback: (...args: unknown[]) => {
          if (!this.destroyed) {
            this.afterSetPosition(this.x, this.y);
          }
          callback?.apply(scope ?? this, args);
        },
      });
    }
    return this;
  },

  afterSetPosition(this: Component, x?: number, y?: number): void {
    this.onPosition(x, y);
    if (this.hasListeners.move) {
      this.fireEvent('move', this, x, y);
    }
  },

  // Empty hook for subclasses, called before the `move` event.
  onPosition(this: Component, _x?: number, _y?: number): void {},

  setPagePosition(this: Component, x: any, y?: any, animate?: any): any {
    const [pageX, pageY, anim] = Array.isArray(x) ? [x[0], x[1], y] : [x, y, animate];
    this.pageX = pageX;
    this.pageY = pageY;
    if (this.isContainedFloater()) {
      const { left, top } = (this.floatParent as Component).getTargetEl().getViewRegion();
      // `setPosition` adds the region's offset again: with the region at 100, a page position of
      // 250 is passed as 150 and ends at 250.
      this.setPosition(
        isNumber(pageX) ? pageX - left : undefined,
        isNumber(pageY) ? pageY - top : undefined,
        anim,
      );
    } else if (this.rendered) {
      // A missing axis enters as 0 just to complete the pair, and is then passed on as undefined
      // so that it stays unchanged.
      const local = this.el.translateXY([pageX ?? 0, pageY ?? 0]);
      this.setPosition(pageX == null ? undefined : local.x, pageY == null ? undefined : local.y, anim);
    }
    return this;
  },

  /** The place in the page, or with `local` the one that `setPosition` takes. */
  getPosition(this: Component, local?: boolean): XY {
    const { el } = this;
    if (!local) {
      return el.getXY();
    }
    // The reverse of `adjustPosition`, so the result can be given back to `setPosition`.
    if (this.isContainedFloater()) {
      const { left, top } = (this.floatParent as Component).getTargetEl().getViewRegion();
      const [x, y] = el.getXY();
      return [x - left, y - top];
    }
    return el.getLocalXY();
  },

  getX(this: Component): number {
    return this.el.getX();
  },

  getY(this: Component): number {
    return this.el.getY();
  },

  getXY(this: Component): XY {
    return this.el.getXY();
  },

  getLocalX(this: Component): number {
    return this.el.getLocalX();
  },

  getLocalY(this: Component): number {
    return this.el.getLocalY();
  },

  getLocalXY(this: Component): XY {
    return this.el.getLocalXY();
  },

  // Goes straight to the element: the stored `x` isn't updated here, no fitting takes place and no
  // `move` is fired. The other element setters below work alike, apart from `setXY` on a floating
  // component.
  setX(this: Component, x: number, animate?: any): any {
    this.el.setX(x, animate);
    return this;
  },

  setY(this: Component, y: number, animate?: any): any {
    this.el.setY(y, animate);
    return this;
  },

  setXY(this: Component, xy: XY, animate?: any): any {
    if (this.floating) {
      return this.setPagePosition(xy, animate);
    }
    this.el.setXY(xy, animate);
    return this;
  },

  setLocalX(this: Component, x: number): any {
    this.el.setLocalX(x);
    return this;
  },

  setLocalY(this: Component, y: number): any {
    this.el.setLocalY(y);
    return this;
  },

  setLocalXY(this: Component, x: any, y?: number): any {
    this.el.setLocalXY(x, y);
    return this;
  },

  getRegion(this: Component): Region {
    return this.el.getRegion();
  },

  getBox(this: Component, local?: boolean, contentBox?: boolean): any {
    // The element takes these two arguments in the opposite order.
    return this.el.getBox(contentBox, local);
  },

  /** Place in the page and size at once, as `getBox` answers them; a null size leaves that dimension to the layout. */
  setBox(this: Component, box: any, animate?: any): any {
    const { x, y, width, height } = box;
    if (!animate || !this.rendered) {
      this.setSize(width, height);
      return this.setPagePosition(x, y);
    }
    const options: any = isObject(animate) ? { ...animate } : {};
    const to = { x, y, width, height };
    if (width === null || height === null) {
      // The layout says where the way leads, and has its say again at the end.
      const from = this.getSize();
      // The size is really applied and measured as the goal; then the element goes back to its old
      // size, from which the animation starts.
      this.setSize(width, height);
      Object.assign(to, this.getSize());
      this.el.setSize(from);
      // A start given by the caller wins over the measured size.
      options.from = { ...from, ...options.from };
      const { callback, scope } = options;
      options.callback = (args: unknown) => {
        if (!this.destroyed) {
          this.setSize(width, height);
        }
        callback?.call(scope ?? this, args);
      };
    }
    return this.animate({ ...options, to });
  },

  /** How far the component is from an element. */
  getOffsetsTo(this: Component, element: any): XY {
    return this.el.getOffsetsTo(element);
  },

  getAnchorToXY(this: Component, el: any, anchor: string, local?: boolean, size?: any): XY {
    return el.getAnchorXY(anchor, local, size);
  },

  isFloating(this: Component): boolean {
    return !!this.floating;
  },

  isContainedFloater(this: Component): boolean {
    const { el, floating, floatParent } = this;
    // As long as there is no element, floating with a `floatParent` is enough; later the element
    // must also lie outside the parent's.
    return !!floating && !!floatParent && !(el && floatParent.el?.contains(el));
  },
};
