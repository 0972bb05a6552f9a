import { expect, test } from 'vitest';
import { RangeMap } from '../../src';
import { placeParts, planBars } from '../../src/sparkline/barGeometry';
import { describeBox } from '../../src/sparkline/boxStatistics';
import { type LineOptions, planLine, readPoints } from '../../src/sparkline/lineGeometry';

test('a range map knows values and ranges; later ranges win', () => {
  const map = new RangeMap({ '1:3': 'red', 2: 'black' });
  expect([2, 2.5, 1, 3, 4].map((value) => map.get(value))).toEqual(['black', 'red', 'red', 'red', undefined]);
  const open = new RangeMap({ '0:10': 'red', '5:20': 'black', ':-5': 'blue', '100:': 'green' });
  expect([7, -9, 1000].map((value) => open.get(value))).toEqual(['black', 'blue', 'green']);
});

const anyRange = { min: null, max: null, clip: false };
const boxes = (values: unknown[], range = anyRange) => {
  const plan = planBars(values, range as never, 20, true);
  return plan.bars.map((bar) => placeParts(bar, plan).map(({ top, height }) => `${top}+${height}`));
};

test.each<[string, unknown[], string[][]]>([
  ['around an axis', [1, 2, -1], [['8+6'], ['3+11'], ['14+6']]],
  ['above the smallest', [1, 2, 3], [['19+1'], ['10+10'], ['0+20']]],
  ['texts and gaps', ['1', 'no', null, 2], [['19+1'], [], [], ['0+20']]],
  ['nothing but gaps', [null, 'no'], [[], []]],
  ['stacks; a plain number among them is nothing', ['1:2', [3, null], 5], [['10+10'], ['0+20'], []]],
])('bars: %s', (_title, values, expected) => {
  expect(boxes(values)).toEqual(expected);
});

test('bars are cut where the range ends, without a change to the given values', () => {
  const values = ['5', [1, 9], 50];
  const copy = structuredClone(values);
  planBars(values, { min: 0, max: 8, clip: true }, 20, true);
  expect(values).toEqual(copy);
  expect(boxes([4, 50], { min: 0, max: 8, clip: true } as never)).toEqual([['10+10'], ['0+20']]);
});

const lineOptions: LineOptions = {
  width: 30,
  height: 20,
  spotRadius: 1.5,
  xRange: anyRange,
  yRange: anyRange,
  normalMin: null,
  normalMax: null,
  hasHighlightSpot: true,
  hasMinSpot: true,
  hasMaxSpot: true,
  hasEndSpot: true,
};
const line = (values: unknown[], options: Partial<LineOptions> = {}) =>
  planLine(readPoints(values), { ...lineOptions, ...options });

test('a line leaves room for its spots, and its area begins and ends on the ground', () => {
  expect(line([1, 3, 2])).toMatchObject({
    vertices: [
      [2, 17],
      [15, 2],
      [28, 10],
    ],
    lines: [
      [
        [2, 17],
        [2, 17],
        [15, 2],
        [28, 10],
      ],
    ],
    regions: [
      [0, 8.5, 0],
      [8.5, 21.5, 1],
      [21.5, 27, 2],
    ],
  });
  expect(line([1, 3, 2])?.areas[0]?.at(-1)).toEqual([28, 17]);
});

test('a line has gaps, places of its own and a band that widens its range', () => {
  const gaps = line([1, null, 3, 'no', 5]);
  expect(gaps?.lines.map((path) => path.length)).toEqual([2, 2, 2]);
  expect(gaps?.vertices.map(Boolean)).toEqual([true, false, true, false, true]);
  expect(readPoints(['2:5', [3, 7], 4])).toEqual({ x: [2, 3, 2], y: [5, 7, 4] });
  expect([line([5]), line([null, null])]).toEqual([null, null]);
  const plain = { hasHighlightSpot: false, hasMinSpot: false, hasMaxSpot: false, hasEndSpot: false };
  const days = [1, 2, 11].map((day) => [new Date(2026, 0, day), 5]);
  expect(line(days, plain)?.vertices.map((point) => point?.[0])).toEqual([0, 3, 30]);
  // 2 is at the bottom now, 5 at the top.
  expect(line([3, 5], { ...plain, normalMin: 2, normalMax: 4 })).toMatchObject({
    vertices: [
      [0, 13],
      [30, 0],
    ],
    band: { x: 0, y: 6, width: 30, height: 13 },
  });
  expect(line([1, 9], { width: 5 })?.spotRadius).toBe(0);
});

const boxOptions = { raw: false, showOutliers: true, outlierRange: 1.5 };

test.each<[string, (number | null)[], object, object]>([
  [
    'seven values',
    [7, 1, 3, null, 2, 4, 6, 5],
    {},
    { quartiles: [2, 4, 6], leftWhisker: 1, rightWhisker: 7, leftOutlier: 1, rightOutlier: 7 },
  ],
  ['five', [1, 2, 3, 4, 5], {}, { quartiles: [1.5, 3, 4.5] }],
  ['eight', [1, 2, 3, 4, 5, 6, 7, 8], {}, { quartiles: [2.5, 4.5, 6.5] }],
  ['an outlier', [1, 2, 3, 4, 99], {}, { leftWhisker: 1, rightWhisker: 99 }],
  ['equal quartiles', [1, 5, 5, 5, 5, 9], {}, { leftWhisker: 5, rightWhisker: 5, rightOutlier: 9 }],
  ['statistics as they are', [1, 2, 3, 4, 5], { raw: true }, { quartiles: [2, 3, 4], rightWhisker: 5 }],
  [
    'the same with outliers',
    [0, 1, 2, 3, 4, 5, 6],
    { raw: true },
    { quartiles: [2, 3, 4], leftOutlier: 0, rightOutlier: 6 },
  ],
])('box plot of %s', (_title, values, options, expected) => {
  expect(describeBox(values, { ...boxOptions, ...options })).toMatchObject(expected);
});

test('a box plot needs values', () => {
  expect(describeBox([null], boxOptions)).toBeNull();
  expect(describeBox([1, null, 3, 4, 5], { ...boxOptions, raw: true })).toBeNull();
});
