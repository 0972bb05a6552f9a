import { define } from '../core/class/define';
import { Observable } from '../core/Observable';
import type { DovaElement } from '../dom/DovaElement';
import { get, getDoc } from '../dom/lookups';
import type { DovaEvent } from './DovaEvent';

export interface ClickRepeaterOptions {
  /** Milliseconds from the press to the first repeated click. */
  delay: number;
  /** Milliseconds between repeated clicks. */
  interval: number;
  /** Clicks follow each other faster and faster. */
  accelerate: boolean;
  pressedCls: string | null;
  preventDefault: boolean;
  stopDefault: boolean;
  mousedownPreventDefault: boolean;
  mousedownStopEvent: boolean;
  handler: ((this: any, repeater: ClickRepeater, event: DovaEvent) => unknown) | null;
  scope: unknown;
  disabled: boolean;
}

export interface ClickRepeater extends ClickRepeaterOptions {}

/** Makes a held button click again and again. */
export class ClickRepeater extends Observable {
  static {
    define(this, 'Dova.util.ClickRepeater', {
      delay: 250,
      interval: 20,
      accelerate: false,
      pressedCls: null,
      preventDefault: true,
      stopDefault: false,
      mousedownPreventDefault: false,
      mousedownStopEvent: false,
      handler: null,
      disabled: false,
      timer: 0,
    });
  }

  declare el: DovaElement;
  declare timer: number;
  declare mousedownTime: number;
  /** Whether the press has clicked. A finger may be about to scroll, so it has to be lifted or held for that. */
  declare private hasClicked: boolean;

  override construct(
    element: DovaElement | HTMLElement | string,
    config?: Partial<ClickRepeaterOptions>,
  ): void {
    this.el = get(element);
    this.el.unselectable();
    super.construct(config);
    if (!this.disabled) {
      this.disabled = true;
      this.enable();
    }
    if (this.handler) {
      this.on('click', this.handler, this.scope ?? this);
    }
  }

  enable(): void {
    if (this.disabled) {
      this.el.on('mousedown', this.onPress, this);
      if (this.preventDefault || this.stopDefault) {
        this.el.on('click', this.onClick, this);
      }
      this.disabled = false;
    }
  }

  disable(force?: boolean): void {
    if (!this.disabled || force) {
      this.endPress();
      this.el.un('mousedown', this.onPress, this);
      this.el.un('click', this.onClick, this);
      this.disabled = true;
    }
  }

  setDisabled(disabled: boolean): void {
    if (disabled) {
      this.disable();
    } else {
      this.enable();
    }
  }

  override destroy(): void {
    this.disable(true);
    super.destroy();
  }

  private onClick(event: DovaEvent): void {
    if (this.stopDefault) {
      event.stopEvent();
    } else {
      event.preventDefault();
    }
  }

  private onPress(event: DovaEvent): void {
    if (event.button > 0) {
      return;
    }
    this.endPress();
    this.el.addCls(this.pressedCls);
    this.mousedownTime = Date.now();
    this.hasClicked = event.pointerType !== 'touch';
    releasePointer(event);
    getDoc().on(this.documentListeners);
    this.el.on('mouseout', this.onLeave, this);
    this.fireEvent('mousedown', this, event);
    if (this.isUsable() && this.hasClicked) {
      this.fireEvent('click', this, event);
    }
    if (this.isUsable()) {
      this.schedule(event, this.accelerate ? 400 : this.delay || this.interval);
    }
    if (this.mousedownPreventDefault) {
      event.preventDefault();
    }
    if (this.mousedownStopEvent) {
      event.stopEvent();
    }
  }

  private schedule(event: DovaEvent, wait: number): void {
    clearTimeout(this.timer);
    this.timer = window.setTimeout(() => this.repeat(event), wait);
  }

  /** Listeners may end the repeater, or remove its element. */
  private isUsable(): boolean {
    return !this.destroyed && !this.disabled && !!this.el.dom;
  }

  private get documentListeners(): object {
    return {
      mouseup: this.onRelease,
      mousemove: this.onMove,
      touchcancel: this.onCancel,
      touchmove: { fn: this.onTouchMove, translate: false },
      scope: this,
    };
  }

  /** The button may have gone up where the page couldn't see it, such as in a dialog of the browser. */
  private onMove(event: DovaEvent): void {
    if (!event.buttons) {
      this.onCancel(event);
    }
  }

  /** Who holds the button down doesn't scroll any more. */
  private onTouchMove(event: DovaEvent): void {
    if (this.hasClicked) {
      event.preventDefault();
    }
  }

  private repeat(event: DovaEvent): void {
    this.hasClicked = true;
    this.fireEvent('click', this, event);
    if (this.isUsable()) {
      this.schedule(event, this.accelerate ? waitAfter(Date.now() - this.mousedownTime) : this.interval);
    }
  }

  private onLeave(event: DovaEvent): void {
    if (!event.within(this.el, true, true)) {
      this.stopRepeating();
      this.el.removeCls(this.pressedCls);
      this.el.on('mouseover', this.onReturn, this);
    }
  }

  private onReturn(event: DovaEvent): void {
    this.el.un('mouseover', this.onReturn, this);
    this.el.addCls(this.pressedCls);
    this.repeat(event);
  }

  private onRelease(event: DovaEvent): void {
    if (!this.hasClicked && this.timer) {
      this.fireEvent('click', this, event);
    }
    this.onCancel(event);
  }

  private onCancel(event: DovaEvent): void {
    this.endPress();
    this.fireEvent('mouseup', this, event);
  }

  private stopRepeating(): void {
    clearTimeout(this.timer);
    this.timer = 0;
  }

  private endPress(): void {
    this.stopRepeating();
    this.el.un('mouseover', this.onReturn, this);
    this.el.un('mouseout', this.onLeave, this);
    getDoc().un(this.documentListeners);
    this.el.removeCls(this.pressedCls);
  }
}

/** Browsers tell of a finger as if it never left the element that it has pressed. */
function releasePointer({ target, browserEvent: { pointerId } }: DovaEvent): void {
  if (target.hasPointerCapture?.(pointerId)) {
    target.releasePointerCapture(pointerId);
  }
}

/** Milliseconds to the next click after so many of holding: from 400 down to 10 within 12 seconds. */
function waitAfter(elapsed: number): number {
  return elapsed >= 12_000 ? 10 : 400 - 390 * (1 - 2 ** ((-10 * elapsed) / 12_000));
}
