import { NumberUtil } from '../core/NumberUtil';
import { Format } from '../core/text/Format';

/** Which values a slider can take. */
export interface SliderScale {
  minValue: number;
  maxValue: number;
  /** Steps between values; 0 for none. */
  increment?: number;
  /** Counts the steps from 0 instead of from `minValue`. */
  zeroBasedSnapping?: boolean;
  decimalPrecision: number;
}

/** The nearest value that the scale has. Nothing, and what is no number, stands for the lowest. */
export function normalize(value: unknown, scale: SliderScale): number {
  const { minValue, maxValue, increment, zeroBasedSnapping, decimalPrecision } = scale;
  const snap = zeroBasedSnapping ? NumberUtil.snap : NumberUtil.snapInRange;
  const snapped = snap(NumberUtil.from(value, minValue), increment, minValue, maxValue);
  return NumberUtil.constrain(Format.round(snapped, decimalPrecision), minValue, maxValue);
}

/** How far along the track a value lies, in per cent. */
export function toPercent(value: number, minValue: number, maxValue: number): number {
  const percent = ((value - minValue) / (maxValue - minValue)) * 100;
  return Number.isFinite(percent) ? percent : 0;
}

export const fromPercent = (percent: number, minValue: number, maxValue: number): number =>
  minValue + ((maxValue - minValue) * percent) / 100;

/**
 * The index of the value next to a target. Of several just as near the last one counts; but with `keepsOrder`, of those
 * that lie on each other above the target the first one does, as it can move down without passing another.
 */
export function nearest(values: readonly number[], target: number, keepsOrder = false): number {
  let found = -1;
  values.forEach((value, index) => {
    const difference = Math.abs(value - target) - Math.abs((values[found] as number) - target);
    const isBehind = keepsOrder && value === values[found] && value > target;
    if (found < 0 || (difference <= 0 && !isBehind)) {
      found = index;
    }
  });
  return found;
}
