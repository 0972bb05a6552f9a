/*
 * Ends the watch for a gesture when a touch starts while another is down, and gives the
 * recognizers for single touches their shared helpers for finding the touch and measuring its way.
 */
import { define } from '../../core/class/define';
import type { Point } from '../../dom/Region';
import type { DovaEvent, Touch } from '../DovaEvent';
import { Recognizer } from './Recognizer';

/** A gesture of one finger, or of the mouse. */
export class SingleTouch extends Recognizer {
  static {
    define(this, 'Dova.event.gesture.SingleTouch', {
      inheritableStatics: { NOT_SINGLE_TOUCH: 'Not Single Touch', TOUCH_MOVED: 'Touch Moved' },
    });
  }

  declare static NOT_SINGLE_TOUCH: string;
  declare static TOUCH_MOVED: string;

  override onTouchStart(event: DovaEvent): unknown {
    // An event without a `touches` list counts as none and passes.
    return (event.touches?.length ?? 0) > 1 ? this.fail(SingleTouch.NOT_SINGLE_TOUCH) : undefined;
  }
}

export const touchOf = (event: DovaEvent) => event.changedTouches?.[0] as Touch;
/**
 * The limit itself counts as moved: with a distance of 8, a touch 8 pixels away has moved.
 */
export const hasMoved = (start: Point, event: DovaEvent, distance: number) =>
  start.getDistanceTo(touchOf(event).point) >= distance;
