import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { utility } from '../core/registry';

/** The share of a change that is done, from the share of the time that has passed. */
export type Curve = (time: number) => number;

/** A timing function as style sheets have it. */
function bezier(x1: number, y1: number, x2: number, y2: number): Curve {
  const at = (t: number, a: number, b: number) =>
    3 * a * t * (1 - t) ** 2 + 3 * b * t ** 2 * (1 - t) + t ** 3;
  return (time) => {
    let [low, high] = [0, 1];
    for (let i = 0; i < 20; i++) {
      const middle = (low + high) / 2;
      if (at(middle, x1, x2) < time) {
        low = middle;
      } else {
        high = middle;
      }
    }
    return at((low + high) / 2, y1, y2);
  };
}

function bounceOut(time: number): number {
  const [strength, span] = [7.5625, 2.75];
  const [offset, height] =
    time < 1 / span
      ? [0, 0]
      : time < 2 / span
        ? [1.5 / span, 0.75]
        : time < 2.5 / span
          ? [2.25 / span, 0.9375]
          : [2.625 / span, 0.984375];
  return strength * (time - offset) ** 2 + height;
}

const easeIn = bezier(0.42, 0, 1, 1);
const easeOut = bezier(0, 0, 0.58, 1);
const easeInOut = bezier(0.42, 0, 0.58, 1);

/** Curves by name. */
export const Easing: Record<string, Curve> = utility('Dova.fx.Easing', {
  linear: (time: number) => time,
  ease: bezier(0.25, 0.1, 0.25, 1),
  'ease-in': easeIn,
  'ease-out': easeOut,
  'ease-in-out': easeInOut,
  easeIn,
  easeOut,
  easeInOut,
  bounceOut,
});

export const curveOf = (easing: string | Curve | undefined): Curve =>
  typeof easing === 'function' ? easing : (Easing[easing ?? 'ease'] ?? (Easing.ease as Curve));

/** A value that goes evenly from one number to another. */
export class Linear extends Base {
  static {
    define(this, 'Dova.fx.easing.Linear', {
      alias: 'easing.linear',
      config: { startTime: 0, startValue: 0, endValue: 0, duration: 0 },
    });
  }

  declare getStartTime: () => number;
  declare setStartTime: (time: number) => void;
  declare getStartValue: () => number;
  declare setStartValue: (value: number) => void;
  declare getEndValue: () => number;
  declare setEndValue: (value: number) => void;
  declare getDuration: () => number;
  declare setDuration: (milliseconds: number) => void;

  /** The value now; after the duration it stays at the end. */
  getValue(): number {
    const [start, duration] = [this.getStartValue(), this.getDuration()];
    const share = duration ? Math.min(Math.max((Date.now() - this.getStartTime()) / duration, 0), 1) : 1;
    return start + (this.getEndValue() - start) * share;
  }
}
