/** The number that a value stands for. Whatever can't be read as one is a gap. */
export function toNumber(value: unknown): number | null {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : null;
}

export const isPresent = (value: number | null | undefined): value is number => value != null;

export interface ChartRange {
  min: number | null;
  max: number | null;
  /** Whether the range replaces that of the values, instead of widening it. */
  clip: boolean;
}

/** Smallest and largest of some numbers, together with the configured range. */
export function findBounds(numbers: readonly number[], { min, max, clip }: ChartRange): [number, number] {
  // Lists may be longer than what a call takes as arguments.
  let low = numbers.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY);
  let high = numbers.reduce((a, b) => Math.max(a, b), Number.NEGATIVE_INFINITY);
  if (min != null && (clip || min < low)) {
    low = min;
  }
  if (max != null && (clip || max > high)) {
    high = max;
  }
  return [low, high];
}
