/*
 * Moves an element to a position, at once or over time, by a transform, by left and top, or by
 * scroll offsets. The base class keeps x and y and runs the animation, whose steps go through
 * translate; each subclass supplies doTranslate to put the numbers into the DOM. The registered
 * Translatable picks the subclass by the name of the method.
 */
import { define } from '../../core/class/define';
import { Evented } from '../../core/Evented';
import { isNumber } from '../../core/lang';
import { registerName } from '../../core/registry';
import type { DovaElement } from '../../dom/DovaElement';
import { get } from '../../dom/lookups';
import { AnimationQueue } from '../../fx/AnimationQueue';
import { curveOf } from '../../fx/easing';

interface Motion {
  easing?: string | { type?: string };
  duration?: number;
}

/** Moves an element, in one of several ways. */
export class DomTranslatable extends Evented {
  static {
    define(this, 'Dova.util.translatable.Dom', { config: { element: null }, x: 0, y: 0 });
  }

  declare getElement: () => DovaElement;
  declare x: number;
  declare y: number;
  declare private step?: () => void;

  applyElement(element: any): any {
    return get(element);
  }

  translate(x: number | null, y: number | null): void {
    // What is no number keeps the former value, so one axis can be moved alone.
    this.x = isNumber(x) ? x : this.x;
    this.y = isNumber(y) ? y : this.y;
    this.doTranslate(this.x, this.y);
  }

  doTranslate(_x: number, _y: number): void {}

  getPosition(): { x: number; y: number } {
    return { x: this.x, y: this.y };
  }

  translateAnimated(x: number, y: number, { easing, duration = 300 }: Motion = {}): void {
    // A running animation ends first, with its own "animationend", so that two never move the
    // element at once.
    this.stopAnimation();
    const start = performance.now();
    const from = this.getPosition();
    const curve = curveOf(typeof easing === 'object' ? easing.type : easing);
    this.step = () => {
      // From 0 to 200 in 300 ms, a step at 150 ms has time 0.5; a linear curve then gives 100. The
      // last step uses exactly 1, whatever the curve gives, and so lands on the target.
      const time = Math.min((performance.now() - start) / duration, 1);
      const share = time === 1 ? 1 : curve(time);
      this.translate(from.x + (x - from.x) * share, from.y + (y - from.y) * share);
      if (time === 1) {
        this.stopAnimation();
      }
    };
    this.fireEvent('animationstart', this, x, y);
    AnimationQueue.start(this.step);
  }

  stopAnimation(): void {
    if (this.step) {
      AnimationQueue.stop(this.step);
      // Cleared before the event, so a listener that calls stopAnimation again sets off no second
      // one. When stopped halfway, the event reports the position reached, not the target.
      this.step = undefined;
      this.fireEvent('animationend', this, this.x, this.y);
    }
  }

  override destroy(): void {
    this.stopAnimation();
    super.destroy();
  }
}

export class CssTransform extends DomTranslatable {
  static {
    define(this, 'Dova.util.translatable.CssTransform', {});
  }

  override doTranslate(x: number, y: number): void {
    this.getElement().translate(x, y);
  }
}

export class CssPosition extends DomTranslatable {
  static {
    define(this, 'Dova.util.translatable.CssPosition', {});
  }

  override doTranslate(x: number, y: number): void {
    this.getElement().setStyle({ left: `${x}px`, top: `${y}px` });
  }
}

/** Scrolls the element's own content. */
export class ScrollPosition extends DomTranslatable {
  static {
    define(this, 'Dova.util.translatable.ScrollPosition', {});
  }

  override doTranslate(x: number, y: number): void {
    const { dom } = this.getElement();
    // Scrolling runs against translation: moving the content to y -120 means a scrollTop of 120.
    dom.scrollLeft = Math.round(-x);
    dom.scrollTop = Math.round(-y);
  }
}

/** Scrolls the element's parent. */
export class ScrollParent extends DomTranslatable {
  static {
    define(this, 'Dova.util.translatable.ScrollParent', { isScrollParent: true });
  }

  declare parent: DovaElement;

  updateElement(element: DovaElement): void {
    // Looked up once, when the element is set; an element moved to another parent later still
    // scrolls this one.
    this.parent = element.parent();
  }

  override doTranslate(x: number, y: number): void {
    const { dom } = this.parent;
    dom.scrollLeft = Math.round(-x);
    dom.scrollTop = Math.round(-y);
  }

  override getPosition(): { x: number; y: number } {
    const { scrollLeft, scrollTop } = this.parent.dom;
    return { x: scrollLeft, y: scrollTop };
  }
}

const methods = {
  scrollposition: ScrollPosition,
  scrollparent: ScrollParent,
  csstransform: CssTransform,
  cssposition: CssPosition,
};

registerName(
  'Dova.util.Translatable',
  class Translatable {
    constructor(config: { translationMethod?: keyof typeof methods } = {}) {
      // The method is taken out of the config, and the rest goes to the chosen class.
      const { translationMethod = 'csstransform', ...rest } = config;
      // biome-ignore lint/correctness/noConstructorReturn: the name stands for all kinds.
      return new methods[translationMethod](rest);
    }
  },
);
