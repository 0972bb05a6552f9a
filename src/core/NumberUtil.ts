import { isNumber, isNumeric } from './lang';
import { utility } from './registry';

function clip(value: number, min?: number | null, max?: number | null): number {
  let result = value;
  if (max != null && !Number.isNaN(max)) {
    result = Math.min(result, max);
  }
  if (min != null && !Number.isNaN(min)) {
    result = Math.max(result, min);
  }
  return result;
}

/** The value moved to the nearest of the steps counted from `start`. */
function toStep(value: number, increment: number, start: number): number {
  // Steps like 0.1 have no exact form: 0.35 is three and a half of them, and the result keeps the parts' decimals.
  const steps = Math.round(Number(((value - start) / increment).toPrecision(14)));
  const decimals = Math.max(decimalsOf(increment), decimalsOf(start));
  return Number((start + steps * increment).toFixed(decimals));
}

function decimalsOf(value: number): number {
  const [mantissa = '', exponent = '0'] = String(value).split('e');
  return Math.min(100, Math.max(0, (mantissa.split('.')[1]?.length ?? 0) - Number(exponent)));
}

/** Numbers. */
export const NumberUtil = utility('Dova.Number', {
  constrain: clip,
  isFinite: isNumber,
  from: <T>(value: unknown, otherwise?: T): number | T =>
    isNumeric(value) ? Number(value) : (otherwise as T),
  /** The nearest multiple of the increment within the bounds. An increment of 0 only keeps to them. */
  snap: (value: number, increment?: number | null, min?: number | null, max?: number | null): number =>
    clip(increment ? toStep(value, increment, 0) : value, min, max),
  /** `snap` with steps counted from `min`. */
  snapInRange(value: number, increment?: number | null, min?: number | null, max?: number | null): number {
    const start = min ?? 0;
    let result = increment ? toStep(value, increment, start) : value;
    if (increment && max != null && result > max) {
      // The last step that still lies in the range.
      result = toStep(start + Math.floor((max - start) / increment) * increment, increment, start);
    }
    return clip(result, min, max);
  },
  /** The number with exactly so many decimals, halves rounded away from zero. */
  toFixed(value: number, precision = 0): string {
    const [mantissa = '0', exponent = '0'] = String(value).split('e');
    const shifted = Number(`${mantissa}e${Number(exponent) + precision}`);
    if (!Number.isFinite(shifted)) {
      return value.toFixed(precision);
    }
    const rounded = Math.sign(shifted) * Math.round(Math.abs(shifted));
    const [rest = '0', power = '0'] = String(rounded).split('e');
    return Number(`${rest}e${Number(power) - precision}`).toFixed(precision);
  },
  sign: (value: number): number => Math.sign(value) || 0,
});
