import { isString } from '../core/lang';
import type { Animated } from '../fx/Animate';
import type { DovaElement } from './DovaElement';
import { get } from './lookups';
import { recordOf } from './nodeRecords';

export type ElementVisibility = typeof elementVisibility;

const VISIBILITY = 1;
const DISPLAY = 2;
const OFFSETS = 3;
const CLIP = 4;
const modes: Record<string, number> = {
  display: DISPLAY,
  visibility: VISIBILITY,
  offsets: OFFSETS,
  clip: CLIP,
};

/** Whether nothing of the element can be seen, as far as it is up to the element itself. */
function isHiddenItself(dom: any): boolean {
  if (dom.nodeType !== 1) {
    return false;
  }
  const { display, visibility } = getComputedStyle(dom);
  return display === 'none' || visibility === 'hidden' || dom.matches('.w-hidden-offsets,.w-hidden-clip');
}

/** Showing and hiding, in the way that each element remembers. */
export const elementVisibility = {
  setVisibilityMode(this: DovaElement, mode: number): DovaElement {
    recordOf(this.dom).visibilityMode = mode;
    return this;
  },

  getVisibilityMode(this: DovaElement): number {
    const record = recordOf(this.dom);
    record.visibilityMode ??= VISIBILITY;
    return record.visibilityMode;
  },

  enableDisplayMode(this: DovaElement, display?: string): DovaElement {
    if (display !== undefined) {
      recordOf(this.dom).originalDisplay = display;
    }
    return this.setVisibilityMode(DISPLAY);
  },

  /** Shows or hides; with an animation, or in a way given by name, which then lasts. */
  setVisible(this: DovaElement, visible: boolean, animate?: Animated | string): DovaElement {
    const { dom } = this;
    if (!dom) {
      return this;
    }
    if (isString(animate)) {
      this.setVisibilityMode(modes[animate] ?? this.getVisibilityMode());
    } else if (animate && !this.hasFxBlock()) {
      return fade(get(this), visible, animate);
    }
    const record = recordOf(dom);
    const { fading } = record;
    record.fading = null;
    fading?.end();
    record.isVisible = visible;
    switch (this.getVisibilityMode()) {
      case DISPLAY:
        return this.setDisplayed(visible);
      case OFFSETS:
        this.toggleCls('w-hidden-offsets', !visible);
        break;
      case CLIP:
        this.toggleCls('w-hidden-clip', !visible);
        break;
      default:
        this.fixDisplay();
        dom.style.visibility = visible ? '' : 'hidden';
    }
    syncUnderlays(this, visible);
    return this;
  },

  show(this: DovaElement, animate?: Animated | string): DovaElement {
    return this.setVisible(true, isString(animate) ? animate : this.anim(animate));
  },

  hide(this: DovaElement, animate?: Animated | string): DovaElement {
    return this.setVisible(false, isString(animate) ? animate : this.anim(animate));
  },

  toggle(this: DovaElement, animate?: Animated): DovaElement {
    return this.setVisible(!this.isVisible(), this.anim(animate));
  },

  /** Whether the element can be seen; with `deep` also as far as its ancestors are concerned. */
  isVisible(this: DovaElement, deep?: boolean): boolean {
    const { dom } = this;
    if (!dom || isHiddenItself(dom)) {
      return false;
    }
    if (deep) {
      for (let each = dom.parentNode; each?.nodeType === 1; each = each.parentNode) {
        if (isHiddenItself(each)) {
          return false;
        }
      }
    }
    return true;
  },

  setDisplayed(this: DovaElement, displayed: boolean | string): DovaElement {
    const { dom } = this;
    const record = recordOf(dom);
    const visible = displayed !== false && displayed !== 'none';
    if (!visible) {
      const { display } = dom.style;
      if (display && display !== 'none') {
        record.originalDisplay ??= display;
      }
      dom.style.display = 'none';
    } else if (isString(displayed)) {
      dom.style.display = displayed;
    } else {
      this.removeCls(['w-hidden', 'w-hidden-display']);
      dom.style.display = record.originalDisplay ?? '';
    }
    record.isVisible = visible;
    syncUnderlays(this, visible);
    return this;
  },

  isDisplayed(this: DovaElement): boolean {
    return !this.isStyle('display', 'none');
  },

  /** Gives an element that isn't displayed a box again, though not to the eye. */
  fixDisplay(this: DovaElement): void {
    if (this.isStyle('display', 'none')) {
      this.removeCls(['w-hidden', 'w-hidden-display']);
      this.setStyle('visibility', 'hidden');
      this.setStyle('display', recordOf(this.dom).originalDisplay ?? '');
      if (this.isStyle('display', 'none')) {
        this.setStyle('display', 'block');
      }
    }
  },
};

function syncUnderlays(element: DovaElement, visible: boolean): void {
  if (element.shadow || element.shim) {
    element.setUnderlaysVisible(visible);
  }
}

function fade(element: DovaElement, visible: boolean, animate: NonNullable<Animated>): DovaElement {
  const record = recordOf(element.dom);
  if (visible) {
    element.setVisible(true);
    element.setOpacity(0.01);
  }
  record.isVisible = visible;
  const { callback, scope, ...options } =
    typeof animate === 'object' ? animate : { duration: 350, easing: 'ease-in' };
  record.fading = element.addAnimation({
    ...options,
    to: { opacity: visible ? 1 : 0 },
    callback(...args: unknown[]) {
      if (element.dom) {
        // The element may have been shown again meanwhile.
        if (!visible && record.isVisible === false) {
          element.setVisible(false);
        }
        element.setOpacity(visible ? '' : 1);
      }
      callback?.apply(scope ?? element, args);
    },
  });
  syncUnderlays(element, visible);
  return element;
}
