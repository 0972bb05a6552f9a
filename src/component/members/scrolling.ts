/*
 * Translates the various ways of asking for scrolling into the config of one scroller per
 * component. `applyScrollable` creates or reconfigures it and, once the component is rendered, has
 * `getOverflowStyle` renew `scrollFlags` before asking for a layout. Without a scroller the scroll
 * methods do nothing and the position getters answer 0.
 */
import { isString } from '../../core/lang';
import { Scroller } from '../../scroll/Scroller';
import type { Component } from '../Component';

/**
 * Derived from the scroller: the two overflow styles, and whether each axis scrolls.
 */
interface ScrollFlags {
  overflowX: string;
  overflowY: string;
  x: boolean;
  y: boolean;
  both: boolean;
}

interface State {
  scrollFlags: ScrollFlags;
  /** Type of scroller that the class asks for. */
  scrollableType?: string;
  /** Older names for `scrollable`. */
  autoScroll?: boolean;
  overflowX?: string;
  overflowY?: string;
}

export type Scrolling = typeof scrolling & State;

const shorthands: Record<string, { x: boolean; y: boolean }> = {
  true: { x: true, y: true },
  both: { x: true, y: true },
  x: { x: true, y: false },
  horizontal: { x: true, y: false },
  y: { x: false, y: true },
  vertical: { x: false, y: true },
};

/**
 * Shared by components without a scroller, hence frozen, and recognised by identity.
 */
const none: ScrollFlags = Object.freeze({ overflowX: '', overflowY: '', x: false, y: false, both: false });

/**
 * Absent and `hidden` both become false, while `auto` or `scroll` stay as they are.
 */
const axisOf = (overflow?: string) => (overflow && overflow !== 'hidden' ? overflow : false);

/** Scrolling the component's content. */
export const scrolling = {
  _scrollableCfg: shorthands,
  scrollFlags: none,

  applyScrollable(this: Component, given: any, old: any): any {
    // `String(true)` finds the `true` entry. The copy keeps the shared table unchanged, and an
    // unlisted word gives an empty config.
    const value = given === true || isString(given) ? { ...shorthands[String(given)] } : given;
    let scroller = old?.isScroller ? old : null;
    if (scroller) {
      // An existing scroller is kept even when scrolling is turned off; both its axes become false
      // instead.
      scroller.setConfig(value || { x: false, y: false });
    } else if (value) {
      const element = this.rendered ? { element: this.getOverflowEl() } : {};
      scroller = value.isScroller ? value : Scroller.create({ ...value, ...element }, this.scrollableType);
      scroller.setComponent(this);
    }
    if (this.rendered && !this.destroying) {
      // Assigned before returning, because `getOverflowStyle` reads it from the component.
      this.scrollable = scroller;
      this.getOverflowStyle();
      this.updateLayout();
    }
    return scroller;
  },

  /** How the content overflows, as styles. */
  getOverflowStyle(this: Component): { overflowX: string; overflowY: string } {
    const { scrollable } = this;
    if (!scrollable?.isScroller) {
      if (this.scrollFlags !== none) {
        this.scrollFlags = none;
      }
    } else {
      const [x, y] = [scrollable.getX(), scrollable.getY()];
      // With x true and y false this gives `auto` and `hidden`, and `both` is false; a string is
      // used as the style itself.
      const overflow = (axis: any) => (axis === true ? 'auto' : axis || 'hidden');
      this.scrollFlags =
        x || y
          ? { overflowX: overflow(x), overflowY: overflow(y), x: !!x, y: !!y, both: !!x && !!y }
          : { ...none, overflowX: 'hidden', overflowY: 'hidden' };
    }
    const { overflowX, overflowY } = this.scrollFlags;
    return { overflowX, overflowY };
  },

  setAutoScroll(this: Component, scroll: boolean): any {
    this.setScrollable(!!scroll);
    return this;
  },

  setOverflowXY(this: Component, x?: string, y?: string): any {
    this.setScrollable({ x: axisOf(x), y: axisOf(y) });
    return this;
  },

  /** Older options say the same in other words. */
  readOldScrollOptions(this: Component): void {
    const { autoScroll, overflowX, overflowY } = this;
    // `autoScroll` takes precedence. With only `overflowX: 'auto'`, x becomes `auto` and y false.
    if (autoScroll) {
      this.setScrollable(true);
    } else if (overflowX || overflowY) {
      this.setScrollable({ x: axisOf(overflowX), y: axisOf(overflowY) });
    }
  },

  scrollBy(this: Component, x: any, y?: any, animate?: any): void {
    this.getScrollable()?.scrollBy(x, y, animate);
  },

  scrollTo(this: Component, x: any, y?: any, animate?: any): void {
    this.getScrollable()?.scrollTo(x, y, animate);
  },

  setScrollX(this: Component, x: number, animate?: any): void {
    this.getScrollable()?.scrollTo(x, null, animate);
  },

  setScrollY(this: Component, y: number, animate?: any): void {
    this.getScrollable()?.scrollTo(null, y, animate);
  },

  getScrollX(this: Component): number {
    return this.getScrollable()?.getPosition().x ?? 0;
  },

  getScrollY(this: Component): number {
    return this.getScrollable()?.getPosition().y ?? 0;
  },
};
