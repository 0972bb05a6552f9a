import { expect, test } from 'vitest';
import { boxBetween, continueSeries, findArea, scrollStep } from '../../../src/grid/selection/extension';

const both = { x: true, y: true };
const block = { rows: [2, 4], columns: [1, 3] } as const;

test.each([
  [7, 2, both, 'bottom 3 rows 5-7 columns 1-3'],
  [0, 2, both, 'top -2 rows 0-1 columns 1-3'],
  [3, 6, both, 'right 3 rows 2-4 columns 4-6'],
  [3, 0, both, 'left -1 rows 2-4 columns 0-0'],
  [7, 6, both, 'bottom 3 rows 5-7 columns 1-3'],
  [7, 6, { x: true, y: false }, 'right 3 rows 2-4 columns 4-6'],
  [3, 6, { x: false, y: true }, null],
  [3, 2, both, null],
])('a drag to row %i and column %i', (row, column, axes, expected) => {
  const area = findArea(block, row, column, axes);
  expect(
    area && `${area.side} ${area.count} rows ${area.rows.join('-')} columns ${area.columns.join('-')}`,
  ).toBe(expected);
});

test('the mask lies between the block and the far edge of the cell', () => {
  const inner = { left: 10, top: 10, right: 30, bottom: 30 };
  const cell = { left: 40, top: 50, right: 60, bottom: 70 };
  expect(boxBetween('bottom', inner, cell)).toEqual({ left: 10, top: 30, right: 30, bottom: 70 });
  expect(boxBetween('right', inner, cell)).toEqual({ left: 30, top: 10, right: 60, bottom: 30 });
  expect(boxBetween('top', cell, inner)).toEqual({ left: 40, top: 10, right: 60, bottom: 50 });
  expect(boxBetween('left', cell, inner)).toEqual({ left: 10, top: 50, right: 40, bottom: 70 });
});

test('a view scrolls while the pointer is near an edge', () => {
  const box = { left: 0, top: 0, right: 100, bottom: 100 };
  const steps = [
    [50, 50],
    [50, 95],
    [50, 5],
    [95, 50],
    [5, 50],
  ] as const;
  expect(steps.map((point) => scrollStep(point, box, both).join())).toEqual([
    '0,0',
    '0,3',
    '0,-3',
    '3,0',
    '-3,0',
  ]);
  expect(steps.map((point) => scrollStep(point, box, { x: false, y: true }).join())).toEqual([
    '0,0',
    '0,3',
    '0,-3',
    '0,0',
    '0,0',
  ]);
});

test.each([
  [1, 3, 1, 5],
  [3, 1, 2, -3],
  [0.1, 0.2, 1, 0.3],
  ['10', '12', 2, '16'],
  [10, '12', 1, '14'],
  ['', '', 1, undefined],
  [' ', 2, 1, undefined],
  [null, 2, 1, undefined],
  [true, true, 1, undefined],
  ['a', 5, 1, undefined],
  [new Date(2026, 0, 5), new Date(2026, 0, 12), 12, new Date(2026, 3, 6)],
  [new Date(2026, 9, 23), new Date(2026, 9, 24), 3, new Date(2026, 9, 27)],
  [new Date(Number.NaN), new Date(2026, 0, 1), 1, undefined],
])('%j and %j, %i further', (before, last, steps, expected) => {
  expect(continueSeries(before, last, steps)).toEqual(expected);
});
