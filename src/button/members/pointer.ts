import { defer } from '../../core/timers';
import { getActiveElement } from '../../dom/elementTabOrder';
import type { DovaEvent } from '../../event/DovaEvent';
import type { Button } from '../Button';
import { ButtonManager } from '../Manager';

export type Pointer = typeof pointer;

/** What a button makes of the pointer, until that is a click. */
export const pointer = {
  onMouseOver(this: Button, event: DovaEvent): void {
    if (!this.disabled && !event.within(this.el, true, true)) {
      this.addOverCls();
      this.fireEvent('mouseover', this, event);
    }
  },

  onMouseOut(this: Button, event: DovaEvent): void {
    if (!event.within(this.el, true, true)) {
      if (this.overMenuTrigger) {
        this.onMenuTriggerOut(event);
      }
      this.removeOverCls();
      this.fireEvent('mouseout', this, event);
    }
  },

  onMouseMove(this: Button, event: DovaEvent): void {
    const isOver = this.split && this.isWithinTrigger(event);
    if (isOver && !this.overMenuTrigger) {
      this.onMenuTriggerOver(event);
    } else if (!isOver && this.overMenuTrigger) {
      this.onMenuTriggerOut(event);
    }
  },

  /** Whether the pointer is over the arrow: between the end of the inner button and that of the whole one. */
  isWithinTrigger(this: Button, { clientX, clientY }: DovaEvent): boolean {
    const [inner, whole] = [this.btnEl, this.el].map(({ dom }) => dom.getBoundingClientRect());
    return this.arrowAlign === 'right'
      ? clientX > inner.right && clientX < whole.right
      : clientY > inner.bottom && clientY < whole.bottom;
  },

  onMenuTriggerOver(this: Button, event: DovaEvent): void {
    this.overMenuTrigger = true;
    this.fireEvent('menutriggerover', this, this.menu, event);
  },

  onMenuTriggerOut(this: Button, event: DovaEvent): void {
    this.overMenuTrigger = false;
    this.fireEvent('menutriggerout', this, this.menu, event);
  },

  onMouseDown(this: Button, event: DovaEvent): void {
    if (event.pointerType === 'touch') {
      const active = getActiveElement();
      defer(() => {
        // A dialog that the button has opened by now keeps the focus.
        if (!event.browserEvent.defaultPrevented && getActiveElement() === active && !this.destroyed) {
          this.focus();
        }
      }, 1);
    }
    if (event.button === 0 && !this.disabled) {
      this.pressedWithMenu = this.hasVisibleMenu();
      ButtonManager.onButtonMousedown(this, event);
      this.el.addCls(this._pressedCls);
    }
  },

  /** Called when the button of the mouse comes up, wherever that is. */
  onMouseUp(this: Button, event: DovaEvent): void {
    if (event.button <= 0 && !this.pressed) {
      this.el.removeCls(this._pressedCls);
    }
  },
};
