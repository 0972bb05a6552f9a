/*
 * Fires "tap" when a single touch ends without having moved too far. The start stores the point
 * that each move is measured against, and a move of `moveDistance` pixels or more gives the
 * sequence up.
 */
import { define } from '../../core/class/define';
import type { Point } from '../../dom/Region';
import type { DovaEvent } from '../DovaEvent';
import { hasMoved, SingleTouch, touchOf } from './SingleTouch';

/** A press and release in one place. */
export class Tap extends SingleTouch {
  static {
    define(this, 'Dova.event.gesture.Tap', {
      priority: 200,
      handledEvents: ['tap'],
      config: { moveDistance: 8 },
    });
  }

  declare moveDistance: number;
  declare private startPoint: Point;

  override onTouchStart(event: DovaEvent): unknown {
    this.startPoint = touchOf(event).point;
    return super.onTouchStart(event);
  }

  override onTouchMove(event: DovaEvent): unknown {
    return hasMoved(this.startPoint, event, this.moveDistance)
      ? this.fail(SingleTouch.TOUCH_MOVED)
      : undefined;
  }

  override onTouchEnd(event: DovaEvent): unknown {
    this.fire('tap', event, { touch: touchOf(event) });
    // The distance isn't measured again here, because a move that failed has already ended the
    // watch.
    return undefined;
  }
}
