import type { Binding } from '../core/app/Binding';
import { isNumber } from '../core/lang';
import { NumberUtil } from '../core/NumberUtil';
import type { DovaElement } from '../dom/DovaElement';
import type { DovaEvent } from '../event/DovaEvent';
import type { Anim } from '../fx/Anim';
import { fromPercent, normalize, type SliderScale, toPercent } from './sliderValues';
import type { Thumb } from './Thumb';

interface Place {
  left: number;
  top: number;
}

/** The place of a track in the page, and its size. */
interface TrackBox extends Place {
  width: number;
  height: number;
}

/** A thumb, or the element of one. */
type Movable = DovaElement | Thumb;

/** A slider, with the state that the methods below keep on it. */
export interface TrackHost extends Required<Omit<SliderScale, 'minValue' | 'maxValue'>> {
  innerEl: DovaElement;
  /** The style that places thumbs on a horizontal track. */
  horizontalProp: 'left';
  /** The track's box as long as a thumb is dragged. */
  trackBox?: TrackBox | null;
  /** Thumbs, the uppermost first. */
  thumbStack?: Movable[];
  getBind(): Record<string, Binding> | null;
  getMinValue(): number;
  getMaxValue(): number;
  getVertical(): boolean;
  getThumbs(): Movable[];
}

type TrackMethods = typeof track;

export interface Track extends TrackMethods, TrackHost {}

/** From the pointer to a value, and from a value to its place on the track. */
export const track = {
  /** Puts a value into the order of the slider's steps, decimals and limits. */
  normalizeValue(this: Track, value: unknown): number {
    const { increment, zeroBasedSnapping, decimalPrecision } = this;
    return normalize(value, {
      minValue: this.getMinValue(),
      maxValue: this.getMaxValue(),
      increment,
      zeroBasedSnapping,
      decimalPrecision,
    });
  },

  /** The value, if it lies beyond the limits that there are now, or null. */
  findBeyond(this: Track, value: unknown): number | null {
    return isNumber(value) && (value < this.getMinValue() || value > this.getMaxValue()) ? value : null;
  },

  /** Moves thumbs because of other limits. Nobody has entered that, so what is bound keeps its value. */
  followLimits(this: Track, follow: () => void): void {
    const { value, values } = this.getBind() ?? {};
    const binding = value ?? values ?? ({} as Binding);
    const { syncing } = binding;
    binding.syncing = true;
    try {
      follow();
    } finally {
      binding.syncing = syncing;
    }
  },

  getRange(this: Track): number {
    return this.getMaxValue() - this.getMinValue();
  },

  /** Pixels for each unit. */
  getRatio(this: Track): number {
    const { width, height } = this.getTrackBox();
    const length = this.getVertical() ? height : width;
    return length / (this.getRange() || 1);
  },

  calculateThumbPosition(this: Track, value: number): number {
    return toPercent(value, this.getMinValue(), this.getMaxValue());
  },

  reversePixelValue(this: Track, pixels: number): number {
    return this.getMinValue() + pixels / this.getRatio();
  },

  reversePercentageValue(this: Track, percent: number): number {
    return fromPercent(percent, this.getMinValue(), this.getMaxValue());
  },

  /** The distance of a point of the page from the track's lower end. */
  getTrackpoint(this: Track, [x, y]: readonly [number, number]): number {
    const { left, top, width, height } = this.getTrackBox();
    const point = this.transformTrackPoints({ left: x - left, top: y - top });
    return this.getVertical()
      ? height - NumberUtil.constrain(point.top, 0, height)
      : NumberUtil.constrain(point[this.horizontalProp], 0, width);
  },

  /** For subclasses whose tracks run another way. */
  transformTrackPoints(this: Track, point: Place): Place {
    return point;
  },

  getTrackBox(this: Track): TrackBox {
    return this.trackBox ?? measure(this.innerEl);
  },

  /** Measures the track once for all moves of a drag. */
  holdTrackBox(this: Track, hold: boolean): void {
    this.trackBox = hold ? measure(this.innerEl) : null;
  },

  /** Puts a thumb above the others. */
  promoteThumb(this: Track, thumb: Movable): void {
    const others = this.thumbStack ?? this.getThumbs();
    this.thumbStack = [thumb, ...others.filter((each) => each !== thumb)];
    this.thumbStack.forEach((each, index) => {
      ((each.el ?? each) as DovaElement).setStyle('z-index', 10_000 - 1000 * index);
    });
  },
};

/** Whether an event is a press on the track. A finger that goes down may be about to scroll: it counts as a tap. */
export const isPress = ({ type, pointerType }: DovaEvent): boolean =>
  (type === 'tap') === (pointerType === 'touch');

function measure(innerEl: DovaElement): TrackBox {
  const [left, top] = innerEl.getXY();
  return { left, top, width: innerEl.getWidth(), height: innerEl.getHeight() };
}

/** How long thumbs take to a new value. */
const animationDuration = 350;

/** Brings a thumb's element to a place on the track. Answers the animation, if it takes time. */
export function moveThumb(
  element: DovaElement,
  side: string,
  percent: number,
  animate?: unknown,
): Anim | null | undefined {
  const { style } = element.dom;
  const from = style.getPropertyValue(side);
  const to = `${percent}%`;
  element.stopAnimation();
  if (!animate || !from) {
    style.setProperty(side, to);
    return null;
  }
  return element.addAnimation({
    duration: animationDuration,
    from: { [side]: from },
    to: { [side]: to },
    ...(animate as object),
  });
}
