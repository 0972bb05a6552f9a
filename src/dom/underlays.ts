/*
 * Draws helper elements that lie directly before a target in the page, one as a CSS shadow and one
 * as a plain frame. Showing creates the helper on demand, sets its class and place among its
 * siblings, then realigns it to the target's box; hiding destroys it. Its position is a copy, so
 * realign has to run again after the target moves or changes size.
 */
import { registerName } from '../core/registry';
import type { DovaElement } from './DovaElement';
import { get } from './lookups';

export interface ShadowOptions {
  /** "sides": below and at both sides; "frame": all around; "drop": below and to the right; "bottom". */
  mode?: string | boolean;
  offset?: number;
  animate?: boolean;
  fixed?: boolean;
}

/** An element that lies under another one and follows it. */
abstract class Underlay {
  /**
   * Checked when showing, so setting it leaves a helper that is already there in place until hide
   * is called.
   */
  disabled = false;
  fixed = false;
  el: any = null;

  constructor(readonly target: DovaElement) {}

  /**
   * Subclasses set this as a field, which happens after the base constructor has run, so it can't
   * be read there.
   */
  protected abstract cls: string;

  show(): void {
    const { target } = this;
    if (this.disabled || !target.dom?.isConnected) {
      return;
    }
    if (!this.el) {
      const node = document.createElement('div');
      node.setAttribute('role', 'presentation');
      this.el = get(node);
    }
    this.el.dom.className = `${this.cls} ${this.fixed ? 'w-fixed-layer' : 'w-layer'}`;
    // At equal z-index the later sibling is painted on top, so the helper has to come before its
    // target. The check spares a needless move.
    if (this.el.dom.nextSibling !== target.dom) {
      target.dom.parentNode.insertBefore(this.el.dom, target.dom);
    }
    this.realign();
  }

  hide(): void {
    this.el?.destroy();
    // Without a reference the next show builds a new element, and realign does nothing until then.
    this.el = null;
  }

  realign(): void {
    const { el, target } = this;
    if (el && target.dom) {
      const { width, height } = target.getSize();
      const { style } = el.dom;
      style.left = `${target.getLocalX()}px`;
      style.top = `${target.getLocalY()}px`;
      style.width = `${width}px`;
      style.height = `${height}px`;
      style.zIndex = target.getStyle('z-index');
    }
  }
}

/**
 * Offsets and blur of a CSS box shadow: with an offset of 4, "sides" gives "0 2px 6px" and "drop"
 * gives "2px 2px 4px".
 */
const shadows: Record<string, (offset: number) => string> = {
  sides: (offset) => `0 ${offset / 2}px ${offset * 1.5}px`,
  frame: (offset) => `0 0 ${offset * 1.5}px`,
  drop: (offset) => `${offset / 2}px ${offset / 2}px ${offset}px`,
  bottom: (offset) => `0 ${offset}px ${offset}px`,
};

/** The shadow that a floating element throws. */
export class Shadow extends Underlay {
  protected cls = 'w-css-shadow';
  mode = 'sides';
  offset = 4;
  animate = false;

  enable({ mode, offset, animate, fixed }: ShadowOptions): void {
    this.disabled = false;
    // An unknown name, like false or nothing, keeps the current mode; true resets it to "sides".
    this.mode = typeof mode === 'string' && shadows[mode] ? mode : mode === true ? 'sides' : this.mode;
    this.offset = offset ?? this.offset;
    this.animate = animate ?? this.animate;
    // The class that depends on this is set in show, so a visible shadow changes only when shown
    // again.
    this.fixed = fixed ?? this.fixed;
  }

  override realign(): void {
    super.realign();
    if (this.el) {
      this.el.dom.style.boxShadow = `${shadows[this.mode]?.(this.offset)} rgba(0, 0, 0, 0.35)`;
    }
  }

  /** How far the shadow reaches beyond the element: top, right, bottom, left. */
  getShadowSize(): [number, number, number, number] {
    if (this.disabled) {
      return [0, 0, 0, 0];
    }
    const { offset } = this;
    return this.mode === 'frame'
      ? [offset, offset, offset, offset]
      : this.mode === 'sides'
        ? [0, offset, offset, offset]
        : [0, offset, offset, 0];
  }
}

/** A frame under an element, which hides what else shines through. */
export class Shim extends Underlay {
  protected cls = 'w-shim';
}

registerName('Dova.dom.Shadow', Shadow);
registerName('Dova.dom.Shim', Shim);
