/*
 * Fires "longpress" once a single touch has stayed down for `minDuration` milliseconds. The start
 * of a touch sets a timer; its end, its cancelling or a move of at least `moveDistance` pixels
 * clears it through `reset`.
 */
import { define } from '../../core/class/define';
import type { Point } from '../../dom/Region';
import type { DovaEvent } from '../DovaEvent';
import { hasMoved, SingleTouch, touchOf } from './SingleTouch';

/** A press that stays in one place. */
export class LongPress extends SingleTouch {
  static {
    define(this, 'Dova.event.gesture.LongPress', {
      priority: 400,
      handledEvents: ['longpress'],
      config: { moveDistance: 8, minDuration: 1000 },
      timer: 0,
    });
  }

  declare moveDistance: number;
  declare minDuration: number;
  declare private startPoint: Point;
  declare private timer: number;

  override onTouchStart(event: DovaEvent): unknown {
    // Comes before the check for a single touch: a second finger makes that check fail, and the
    // timer of the first would otherwise still fire.
    this.reset();
    if (super.onTouchStart(event) === false) {
      return false;
    }
    const touch = touchOf(event);
    this.startPoint = touch.point;
    // Listeners get the event and the touch of the start, since no browser event belongs to the
    // moment when the time is up.
    this.timer = window.setTimeout(() => this.fire('longpress', event, { touch }), this.minDuration);
    return undefined;
  }

  override onTouchMove(event: DovaEvent): unknown {
    if (hasMoved(this.startPoint, event, this.moveDistance)) {
      this.reset();
      return this.fail(SingleTouch.TOUCH_MOVED);
    }
    return undefined;
  }

  override onTouchEnd(): unknown {
    this.reset();
    return undefined;
  }

  override reset(): void {
    clearTimeout(this.timer);
  }
}
