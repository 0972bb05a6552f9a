/*
 * Checks the arithmetic of sliders without drawing any: fitting a value to limits, steps and
 * decimals, its place in percent, and the thumb nearest to it.
 */
import { expect, test } from 'vitest';
import { nearest, normalize, type SliderScale, toPercent } from '../../src/slider/sliderValues';

// Steps count from the lowest value: from 5 by 10, 31 goes to 35. Zero-based they give 30, and 1
// is raised to 5.
test.each<[Partial<SliderScale>, unknown, number]>([
  [{}, 33.4, 33],
  [{}, 120, 100],
  [{}, null, 0],
  [{ minValue: 5 }, undefined, 5],
  [{ decimalPrecision: 1 }, 33.333, 33.3],
  [{ increment: 10 }, 34, 30],
  [{ increment: 10, minValue: 5 }, 31, 35],
  [{ increment: 10, minValue: 5, zeroBasedSnapping: true }, 31, 30],
  [{ increment: 10, minValue: 5, zeroBasedSnapping: true }, 1, 5],
  [{ increment: 0.1, decimalPrecision: 1, maxValue: 1 }, 0.34, 0.3],
])('%o takes %s as %d', (scale, value, expected) => {
  expect(normalize(value, { minValue: 0, maxValue: 100, decimalPrecision: 0, ...scale })).toBe(expected);
});

test('places and neighbours', () => {
  // A range without length gives 0, not a division by zero.
  expect([toPercent(505, 0, 1000), toPercent(5, 5, 5)]).toEqual([50.5, 0]);
  // Of two that lie on each other each moves its own way; without an order the last one moves.
  expect([nearest([50, 50], 20, true), nearest([50, 50], 80, true), nearest([50, 50], 20)]).toEqual([
    0, 1, 1,
  ]);
  // At equal distance the later thumb wins; without thumbs the index is -1.
  expect([nearest([10, 30], 20), nearest([10, 30], 19), nearest([], 1)]).toEqual([1, 0, -1]);
});
