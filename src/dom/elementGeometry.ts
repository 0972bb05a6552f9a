import type { Animated } from '../fx/Animate';
import type { DovaElement } from './DovaElement';
import { addUnits } from './elementStyles';
import { type ElementLike, getDom } from './lookups';
import { pageSize } from './pageSize';
import { type BoxLike, Region } from './Region';

export type ElementGeometry = typeof elementGeometry;

type XY = [x: number, y: number];

/**
 * Browsers place elements in small fractions of a pixel, so that what is measured differs by one from what was set. In
 * whole steps, such differences don't move anything.
 */
const inSteps = (pixels: number) => Math.round(pixels * 32) / 32;

/** Whether a node stands for the page as a whole. */
export const isPage = (dom: any) =>
  !!dom &&
  (dom.nodeType === 9 || dom === document.documentElement || dom === document.body || dom === dom.window);

/** Where an element is, in the page and within the element it is placed by. */
export const elementGeometry = {
  getXY(this: DovaElement): XY {
    const { dom } = this;
    if (isPage(dom) || !dom?.isConnected) {
      return [0, 0];
    }
    const { left, top } = dom.getBoundingClientRect();
    return [left + window.scrollX, top + window.scrollY];
  },

  getX(this: DovaElement): number {
    return this.getXY()[0];
  },

  getY(this: DovaElement): number {
    return this.getXY()[1];
  },

  getTrueXY(this: DovaElement): XY {
    return this.getXY();
  },

  setXY(this: DovaElement, xy: readonly (number | null | undefined)[], animate?: Animated): DovaElement {
    const [x, y] = xy;
    if (animate) {
      return this.animate({ ...(typeof animate === 'object' ? animate : {}), to: { x, y } });
    }
    if (this.dom) {
      this.position();
      const { left, top } = this.translatePoints([x ?? this.getX(), y ?? this.getY()]);
      const { style } = this.dom;
      if (x != null) {
        style.left = `${left}px`;
      }
      if (y != null) {
        style.top = `${top}px`;
      }
      this.syncUnderlays();
    }
    return this;
  },

  setX(this: DovaElement, x: number, animate?: Animated): DovaElement {
    return this.setXY(animate ? [x, this.getY()] : [x, null], animate);
  },

  setY(this: DovaElement, y: number, animate?: Animated): DovaElement {
    return this.setXY(animate ? [this.getX(), y] : [null, y], animate);
  },

  getLocalX(this: DovaElement): number {
    return localOf(this, 'left');
  },

  getLocalY(this: DovaElement): number {
    return localOf(this, 'top');
  },

  getLocalXY(this: DovaElement): XY {
    return [this.getLocalX(), this.getLocalY()];
  },

  setLocalX(this: DovaElement, x: number | null): DovaElement {
    return this.setStyle('left', x === null ? 'auto' : addUnits(x));
  },

  /** Places the element from the right edge, as pages written from right to left do. */
  rtlSetLocalX(this: DovaElement, x: number | null): DovaElement {
    return this.setStyle({ left: 'auto', right: x === null ? 'auto' : addUnits(x) });
  },

  setLocalY(this: DovaElement, y: number | null): DovaElement {
    return this.setStyle('top', y === null ? 'auto' : addUnits(y));
  },

  setLocalXY(this: DovaElement, x: any, y?: number | null): DovaElement {
    const [left, top] = Array.isArray(x) ? x : [x, y];
    if (left !== undefined) {
      this.setLocalX(left);
    }
    if (top !== undefined) {
      this.setLocalY(top);
    }
    return this;
  },

  getLeft(this: DovaElement, local?: boolean): number {
    return local ? this.getLocalX() : this.getX();
  },

  getTop(this: DovaElement, local?: boolean): number {
    return local ? this.getLocalY() : this.getY();
  },

  getRight(this: DovaElement, local?: boolean): number {
    return this.getLeft(local) + this.getWidth();
  },

  getBottom(this: DovaElement, local?: boolean): number {
    return this.getTop(local) + this.getHeight();
  },

  /** The left and top that put the element at a page position. */
  translatePoints(this: DovaElement, x: any, y?: number): { left: number; top: number } {
    const [pageX, pageY] = Array.isArray(x) ? x : [x, y];
    const [ownX, ownY] = this.getXY();
    return { left: inSteps(this.getLocalX() + pageX - ownX), top: inSteps(this.getLocalY() + pageY - ownY) };
  },

  translateXY(this: DovaElement, x: any, y?: number): { x: number; y: number } {
    const { left, top } = this.translatePoints(x, y);
    return { x: left, y: top };
  },

  /** How far the element lies from another one, or from a component. */
  getOffsetsTo(this: DovaElement, target: ElementLike): XY {
    const other = getDom(target);
    const [x, y] = this.getXY();
    const { left, top } = isPage(other) ? { left: 0, top: 0 } : other.getBoundingClientRect();
    return isPage(other) ? [x, y] : [x - left - window.scrollX, y - top - window.scrollY];
  },

  /** Position and size of the border box, or of the content; local ones when asked. */
  getBox(
    this: DovaElement,
    contentBox?: boolean,
    local?: boolean,
  ): BoxLike & { right: number; bottom: number } {
    let [x, y] = local ? this.getLocalXY() : this.getXY();
    let { width, height } = isPage(this.dom) ? this.getViewSize() : this.getSize();
    if (contentBox) {
      const { beforeX, afterX, beforeY, afterY } = this.getBorderPadding();
      x += beforeX;
      y += beforeY;
      width -= beforeX + afterX;
      height -= beforeY + afterY;
    }
    return { x, y, width, height, right: x + width, bottom: y + height };
  },

  /** Position and size from a box or a region; what is null stays as it is. */
  setBox(this: DovaElement, box: any, animate?: Animated): DovaElement {
    const { x, y, width, height } = box.isRegion
      ? { x: box.left, y: box.top, width: box.right - box.left, height: box.bottom - box.top }
      : box;
    if (animate) {
      const options = typeof animate === 'object' ? animate : {};
      const to = this.constrainBox({ x, y, width, height });
      return this.animate({ ...options, to });
    }
    this.setSize(width, height);
    return this.setXY([x, y]);
  },

  /** The border box as a region; with the flag the content box. */
  getRegion(this: DovaElement, contentBox?: boolean): Region {
    return Region.from(this.getBox(contentBox));
  },

  /** The region inside borders and padding; for the page what can be seen. */
  getViewRegion(this: DovaElement): Region {
    const { dom } = this;
    if (isPage(dom)) {
      const { scrollX: x, scrollY: y } = window;
      return Region.from({ x, y, width: pageSize.getViewportWidth(), height: pageSize.getViewportHeight() });
    }
    const region = this.getClientRegion();
    return region.adjust(
      this.getPadding('t'),
      -this.getPadding('r'),
      -this.getPadding('b'),
      this.getPadding('l'),
    );
  },

  /** The region inside borders and scroll bars. */
  getClientRegion(this: DovaElement): Region {
    const { dom } = this;
    const onPage = isPage(dom);
    const { clientLeft, clientTop, clientWidth, clientHeight } = onPage ? document.scrollingElement : dom;
    const [x, y] = onPage ? [window.scrollX, window.scrollY] : this.getXY();
    return Region.from({ x: x + clientLeft, y: y + clientTop, width: clientWidth, height: clientHeight });
  },

  /** Where elements that are dragged or float in this one must stay. */
  getConstrainRegion(this: DovaElement): Region {
    return this.getViewRegion();
  },

  /** Gives a static element a position to be placed by; with a value sets that. */
  position(this: DovaElement, position?: string, zIndex?: number, x?: number, y?: number): DovaElement {
    if (position) {
      this.setStyle('position', position);
    } else if (this.isStyle('position', 'static')) {
      this.setStyle('position', 'relative');
    }
    if (zIndex !== undefined) {
      this.setStyle('z-index', zIndex);
    }
    return x === undefined && y === undefined ? this : this.setXY([x, y]);
  },

  translate(this: DovaElement, x: number | null, y: number | null): DovaElement {
    return this.setStyle('transform', `translate(${x ?? 0}px, ${y ?? 0}px)`);
  },

  getPositioning(this: DovaElement, autoToPixels?: boolean): Record<string, string> {
    const styles = this.getStyle(['left', 'top', 'position', 'z-index']) as Record<string, string>;
    if (autoToPixels) {
      styles.left = styles.left === 'auto' ? `${this.dom.offsetLeft}px` : (styles.left as string);
      styles.top = styles.top === 'auto' ? `${this.dom.offsetTop}px` : (styles.top as string);
    }
    return styles;
  },

  setPositioning(this: DovaElement, styles: Record<string, any>): DovaElement {
    return this.setStyle(styles);
  },

  clearPositioning(this: DovaElement, value = ''): DovaElement {
    return this.setStyle({
      left: value,
      right: value,
      top: value,
      bottom: value,
      'z-index': '',
      position: 'static',
    });
  },

  moveTo(this: DovaElement, x: number, y: number, animate?: Animated): DovaElement {
    return this.setXY([x, y], animate);
  },

  setLocation(this: DovaElement, x: number, y: number, animate?: Animated): DovaElement {
    return this.setXY([x, y], animate);
  },

  setBounds(
    this: DovaElement,
    x: number,
    y: number,
    width: number,
    height: number,
    animate?: Animated,
  ): DovaElement {
    return this.setBox({ x, y, width, height }, animate);
  },

  setLeftTop(this: DovaElement, left: any, top: any): DovaElement {
    this.setStyle({ left: addUnits(left), top: addUnits(top) });
    if (this.shadow || this.shim) {
      this.syncUnderlays();
    }
    return this;
  },

  getCenterXY(this: DovaElement): XY {
    return this.getAlignToXY(document, 'c-c');
  },
};

/** The left or top that an element is placed by; where it is "auto" the one it has. */
function localOf(element: DovaElement, side: 'left' | 'top'): number {
  const { dom } = element;
  if (!dom) {
    return 0;
  }
  const inline = Number.parseFloat(dom.style?.[side]);
  if (!Number.isNaN(inline) && !dom.style[side].endsWith('%')) {
    return inline;
  }
  const styles = element.getStyle(['position', side]);
  const value = Number.parseFloat(styles[side]);
  if (!Number.isNaN(value)) {
    return value;
  }
  return styles.position === 'absolute' || styles.position === 'fixed'
    ? dom[side === 'left' ? 'offsetLeft' : 'offsetTop']
    : 0;
}

/** The node at a point of the window. */
export function fromPoint(x: number, y: number, asNode?: boolean): any {
  const node = document.elementFromPoint(x, y);
  return asNode || !node ? node : (globalThis as any).Dova.get(node);
}
