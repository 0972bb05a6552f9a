import { join } from '../core/class/join';
import { DovaElement } from '../dom/DovaElement';
import { type ElementLike, get } from '../dom/lookups';
import type { Animated } from '../fx/Animate';

export type ElementScroll = typeof elementScroll;

const isPage = (dom: any) => dom === document || dom === document.body;

/** How far elements are scrolled, and scrolling them. */
export const elementScroll = {
  getScroll(this: DovaElement): { left: number; top: number } {
    return { left: this.getScrollLeft(), top: this.getScrollTop() };
  },

  getScrollLeft(this: DovaElement): number {
    const { dom } = this;
    return isPage(dom)
      ? document.documentElement.scrollLeft || (document.body?.scrollLeft ?? 0)
      : (dom.scrollLeft ?? dom.scrollX);
  },

  getScrollTop(this: DovaElement): number {
    const { dom } = this;
    return isPage(dom)
      ? document.documentElement.scrollTop || (document.body?.scrollTop ?? 0)
      : (dom.scrollTop ?? dom.scrollY);
  },

  setScrollLeft(this: DovaElement, left: number): DovaElement {
    this.dom.scrollLeft = left;
    return this;
  },

  setScrollTop(this: DovaElement, top: number): DovaElement {
    this.dom.scrollTop = top;
    return this;
  },

  scrollTo(this: DovaElement, side: string, value: number, animate?: Animated): DovaElement {
    const name = /top/i.test(side) ? 'scrollTop' : 'scrollLeft';
    if (animate) {
      return this.animate({ ...(typeof animate === 'object' ? animate : {}), to: { [name]: value } });
    }
    this.dom[name] = value;
    return this;
  },

  scrollBy(this: DovaElement, x: any, y?: any, animate?: Animated): DovaElement {
    const isList = Array.isArray(x);
    const [dx = 0, dy = 0] = isList ? x : typeof x === 'object' ? [x.x, x.y] : [x, y];
    const { dom } = this;
    const to = { scrollLeft: Math.max(dom.scrollLeft + dx, 0), scrollTop: Math.max(dom.scrollTop + dy, 0) };
    const options = typeof x === 'object' ? y : animate;
    if (options) {
      return this.animate({ ...(typeof options === 'object' ? options : {}), to });
    }
    Object.assign(dom, to);
    return this;
  },

  isScrollable(this: DovaElement): boolean {
    const { dom } = this;
    return dom.scrollHeight > dom.clientHeight || dom.scrollWidth > dom.clientWidth;
  },

  /** The scroll position of a container that brings the element into its view. */
  getScrollIntoViewXY(
    this: DovaElement,
    container: ElementLike,
    x: number,
    y: number,
  ): { x: number; y: number } {
    const view = get(container);
    const [left, top] = this.getOffsetsTo(view);
    const { clientWidth, clientHeight, clientLeft = 0, clientTop = 0 } = view.dom;
    const { width, height } = this.getSize();
    const fitIn = (start: number, size: number, current: number, room: number) =>
      size > room || start < current ? start : Math.max(start + size - room, current);
    return {
      x: fitIn(left - clientLeft + x, width, x, clientWidth),
      y: fitIn(top - clientTop + y, height, y, clientHeight),
    };
  },

  /** Scrolls a container, or the body, so that the element can be seen in it. */
  scrollIntoView(
    this: DovaElement,
    container?: ElementLike,
    horizontal = true,
    animate?: Animated,
  ): DovaElement {
    const view = get(container ?? document.scrollingElement);
    const { x, y } = this.getScrollIntoViewXY(view, view.getScrollLeft(), view.getScrollTop());
    view.scrollTo('top', y, animate);
    if (horizontal) {
      view.scrollTo('left', x, animate);
    }
    return this;
  },
};

join(DovaElement, elementScroll);

declare module '../dom/DovaElement' {
  interface DovaElement extends ElementScroll {}
}
