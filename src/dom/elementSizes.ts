import type { Animated } from '../fx/Animate';
import type { DovaElement } from './DovaElement';
import { addUnits } from './elementStyles';
import { pageSize } from './pageSize';
import { TextMetrics } from './TextMetrics';

export type ElementSizes = typeof elementSizes;

interface Size {
  width: number;
  height: number;
}

/** Offset size of a node; that of SVG elements comes from their box. */
function measure(dom: any, dimension: 'Width' | 'Height', precise?: boolean): number {
  const offset = dom[`offset${dimension}`];
  return precise || offset === undefined
    ? (dom.getBoundingClientRect?.()[dimension.toLowerCase()] ?? 0)
    : (offset as number);
}

/** The sizes of an element. */
export const elementSizes = {
  getWidth(this: DovaElement, contentOnly?: boolean, precise?: boolean): number {
    const width = this.dom ? measure(this.dom, 'Width', precise) : 0;
    return Math.max(0, contentOnly ? width - this.getBorderWidth('lr') - this.getPadding('lr') : width);
  },

  getHeight(this: DovaElement, contentOnly?: boolean, precise?: boolean): number {
    const height = this.dom ? measure(this.dom, 'Height', precise) : 0;
    return Math.max(0, contentOnly ? height - this.getBorderWidth('tb') - this.getPadding('tb') : height);
  },

  getSize(this: DovaElement, contentOnly?: boolean): Size {
    return { width: this.getWidth(contentOnly), height: this.getHeight(contentOnly) };
  },

  /** The room inside borders, padding and scroll bars; for the page what can be seen of it. */
  getViewSize(this: DovaElement): Size {
    const { dom } = this;
    if (dom.nodeType === 9 || dom === document.body || dom === dom.window) {
      return { width: pageSize.getViewportWidth(), height: pageSize.getViewportHeight() };
    }
    return {
      width: Math.max(0, dom.clientWidth - this.getPadding('lr')),
      height: Math.max(0, dom.clientHeight - this.getPadding('tb')),
    };
  },

  /** The sizes that are set, and measured ones for those that aren't. */
  getStyleSize(this: DovaElement): Size {
    const { dom } = this;
    if (dom.nodeType === 9 || dom === document.body) {
      return this.getViewSize();
    }
    const { width, height } = dom.style;
    return {
      width: width && width !== 'auto' ? Number.parseFloat(width) : this.getWidth(true),
      height: height && height !== 'auto' ? Number.parseFloat(height) : this.getHeight(true),
    };
  },

  setWidth(this: DovaElement, width: number | string | null, animate?: Animated): DovaElement {
    return resize(this, { width }, animate);
  },

  setHeight(this: DovaElement, height: number | string | null, animate?: Animated): DovaElement {
    return resize(this, { height }, animate);
  },

  setSize(this: DovaElement, width: any, height?: any, animate?: Animated): DovaElement {
    return width && typeof width === 'object'
      ? resize(this, { width: width.width, height: width.height }, height)
      : resize(this, { width, height }, animate);
  },

  /** The width that a text takes in the element's font. */
  getTextWidth(this: DovaElement, text?: string, min = 0, max = 1_000_000): number {
    const { width } = TextMetrics.measure(this, text ?? this.dom.textContent);
    return Math.min(Math.max(width, min), max);
  },

  getComputedWidth(this: DovaElement): number {
    return (
      Math.max(this.dom.offsetWidth, this.dom.clientWidth) || Number.parseFloat(this.getStyle('width')) || 0
    );
  },

  getComputedHeight(this: DovaElement): number {
    return (
      Math.max(this.dom.offsetHeight, this.dom.clientHeight) ||
      Number.parseFloat(this.getStyle('height')) ||
      0
    );
  },
};

function resize(element: DovaElement, size: Record<string, any>, animate?: Animated): DovaElement {
  if (animate) {
    return element.animate({ ...(typeof animate === 'object' ? animate : {}), to: size });
  }
  for (const name of Object.keys(size)) {
    if (size[name] !== undefined) {
      element.setStyle(name, addUnits(size[name]));
    }
  }
  if (element.shadow || element.shim) {
    element.syncUnderlays();
  }
  return element;
}
