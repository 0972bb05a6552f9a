import { define } from '../../core/class/define';
import type { Point } from '../../dom/Region';
import type { DovaEvent } from '../DovaEvent';
import { hasMoved, SingleTouch, touchOf } from './SingleTouch';

/** Two taps in one place soon after each other; or one that stays alone. */
export class DoubleTap extends SingleTouch {
  static {
    define(this, 'Dova.event.gesture.DoubleTap', {
      priority: 300,
      handledEvents: ['singletap', 'doubletap'],
      inheritableStatics: { DIFFERENT_TARGET: 'Different Target' },
      config: {
        /** Pixels that make a tap something else. */
        moveDistance: 8,
        /** Pixels that two taps may lie apart. */
        tapDistance: 24,
        /** Milliseconds from one tap to the next. */
        maxDuration: 300,
      },
      singleTapTimer: null,
      startTime: 0,
      lastTapTime: 0,
      startPoint: null,
      lastStartPoint: null,
      lastTarget: null,
    });
  }

  declare static DIFFERENT_TARGET: string;
  declare moveDistance: number;
  declare tapDistance: number;
  declare maxDuration: number;
  declare private singleTapTimer: number | null;
  declare private startTime: number;
  declare private lastTapTime: number;
  /** Where the first tap of a pair began. */
  declare private startPoint: Point | null;
  declare private lastStartPoint: Point | null;
  declare private lastTarget: unknown;

  override onTouchStart(event: DovaEvent): unknown {
    if (super.onTouchStart(event) === false) {
      return false;
    }
    this.lastStartPoint = touchOf(event).point;
    this.startPoint ??= this.lastStartPoint;
    this.startTime = event.time;
    this.stopTimer();
    return undefined;
  }

  override onTouchMove(event: DovaEvent): unknown {
    if (this.lastStartPoint && hasMoved(this.lastStartPoint, event, this.moveDistance)) {
      this.startPoint = null;
      // The tap before can make no pair with a later one any more.
      this.lastTapTime = 0;
      return this.fail(SingleTouch.TOUCH_MOVED);
    }
    return undefined;
  }

  override onTouchEnd(event: DovaEvent): unknown {
    const { lastTapTime, lastTarget, maxDuration, startPoint } = this;
    const touch = touchOf(event);
    const { time, target } = event;
    const duration = time - lastTapTime;
    this.lastTapTime = time;
    this.lastTarget = target;
    const isClose = !!startPoint && startPoint.getDistanceTo(touch.point) <= this.tapDistance;
    if (lastTapTime && duration <= maxDuration && isClose) {
      if (target !== lastTarget) {
        // This tap may be the first of the next pair.
        this.startPoint = this.lastStartPoint;
        return this.fail(DoubleTap.DIFFERENT_TARGET);
      }
      this.lastTarget = null;
      this.lastTapTime = 0;
      this.startPoint = null;
      this.fire('doubletap', event, { touch, duration });
      return undefined;
    }
    this.startPoint = this.lastStartPoint;
    if (time - this.startTime > maxDuration) {
      this.fireSingleTap(event);
    } else {
      this.singleTapTimer = window.setTimeout(() => this.fireSingleTap(event), maxDuration);
    }
    return undefined;
  }

  private fireSingleTap(event: DovaEvent): void {
    this.startPoint = null;
    this.fire('singletap', event, { touch: touchOf(event) });
  }

  private stopTimer(): void {
    if (this.singleTapTimer !== null) {
      clearTimeout(this.singleTapTimer);
      this.singleTapTimer = null;
    }
  }

  override reset(): void {
    this.stopTimer();
    this.startTime = 0;
    this.lastTapTime = 0;
    this.startPoint = null;
    this.lastStartPoint = null;
  }
}
