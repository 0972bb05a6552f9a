/*
 * Adds reading and writing of scroll offsets to DovaElement, and from there to composite elements.
 * Reads and direct writes go through readOffset and writeOffset, which hide that the page may be
 * moved by either of two nodes; animated ones are handed to animate as target offsets. Bringing an
 * element into view is split in two: getScrollIntoViewXY works out the position, and
 * scrollIntoView moves the container there.
 */
import { join } from '../core/class/join';
import { CompositeElementLite } from '../dom/CompositeElement';
import { DovaElement } from '../dom/DovaElement';
import { isPage } from '../dom/elementGeometry';
import { type ElementLike, get } from '../dom/lookups';
import type { Animated } from '../fx/Animate';

export type ElementScroll = typeof elementScroll;

type Offset = 'scrollLeft' | 'scrollTop';

/** For the page two nodes: which of them moves it is up to its styles. */
function scrolledNodes(dom: any): any[] {
  // Takes a window, an element or a document: a window has document, an element has ownerDocument,
  // and a document, whose ownerDocument is null, stands for itself.
  const { documentElement, body } = dom.document ?? dom.ownerDocument ?? dom;
  return isPage(dom) ? [documentElement, body].filter(Boolean) : [dom];
}

/**
 * The first offset that is not 0 counts, as the page node that does not scroll stays at 0.
 */
const readOffset = ({ dom }: DovaElement, name: Offset): number =>
  scrolledNodes(dom).reduce((offset, node) => offset || node[name], 0);

function writeOffset(element: DovaElement, name: Offset, value: number): DovaElement {
  for (const node of scrolledNodes(element.dom)) {
    node[name] = value;
  }
  return element;
}

/** How far elements are scrolled, and scrolling them. */
export const elementScroll = {
  getScroll(this: DovaElement): { left: number; top: number } {
    return { left: this.getScrollLeft(), top: this.getScrollTop() };
  },

  getScrollLeft(this: DovaElement): number {
    return readOffset(this, 'scrollLeft');
  },

  getScrollTop(this: DovaElement): number {
    return readOffset(this, 'scrollTop');
  },

  setScrollLeft(this: DovaElement, left: number): DovaElement {
    return writeOffset(this, 'scrollLeft', left);
  },

  setScrollTop(this: DovaElement, top: number): DovaElement {
    return writeOffset(this, 'scrollTop', top);
  },

  scrollTo(this: DovaElement, side: string, value: number, animate?: Animated): DovaElement {
    // A side with "top" in it, in upper or lower case, means vertical; whatever else is passed
    // means horizontal.
    const name = /top/i.test(side) ? 'scrollTop' : 'scrollLeft';
    if (animate) {
      return this.animate({ ...(typeof animate === 'object' ? animate : {}), to: { [name]: value } });
    }
    return writeOffset(this, name, value);
  },

  scrollBy(this: DovaElement, x: any, y?: any, animate?: Animated): DovaElement {
    const isList = Array.isArray(x);
    // Takes (10, 20), ([10, 20]) or ({x: 10, y: 20}). In the last two forms the animation moves up
    // to the second argument.
    const [dx = 0, dy = 0] = isList ? x : typeof x === 'object' ? [x.x, x.y] : [x, y];
    const { left, top } = this.getScroll();
    const to = { scrollLeft: Math.max(left + dx, 0), scrollTop: Math.max(top + dy, 0) };
    const options = typeof x === 'object' ? y : animate;
    if (options) {
      return this.animate({ ...(typeof options === 'object' ? options : {}), to });
    }
    return this.setScrollLeft(to.scrollLeft).setScrollTop(to.scrollTop);
  },

  isScrollable(this: DovaElement): boolean {
    const { dom } = this;
    // Compares sizes only, so content cut off by hidden overflow counts as well.
    return dom.scrollHeight > dom.clientHeight || dom.scrollWidth > dom.clientWidth;
  },

  /** The scroll position of a container that brings the element into its view. */
  getScrollIntoViewXY(
    this: DovaElement,
    container: ElementLike,
    x: number,
    y: number,
  ): { x: number; y: number } {
    const view = get(container).getClientRegion();
    const [left, top] = this.getXY();
    const { width, height } = this.getSize();
    // With a room of 100 scrolled to 200, an item of 80 at 250 gives 230, just enough to show its
    // end. One at 150 gives 150, and one of 50 at 210 leaves 200. An item larger than the room is
    // shown from its start.
    const fitIn = (start: number, size: number, current: number, room: number) =>
      size > room || start < current ? start : Math.max(start + size - room, current);
    return {
      x: fitIn(left - view.left + x, width, x, view.width),
      y: fitIn(top - view.top + y, height, y, view.height),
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
// Comes after join, so that the scroll methods are there to be imported.
CompositeElementLite.importElementMethods();

declare module '../dom/DovaElement' {
  interface DovaElement extends ElementScroll {}
}
