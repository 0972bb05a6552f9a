/*
 * Checks the page position worked out for each of two stacked toasts, for corners and edges of an
 * anchor and for stacking along either axis.
 */
import { expect, test } from 'vitest';
import { Region } from '../../src/dom/Region';
import { alignmentProps, restingPlaces, type ToastAlign } from '../../src/window/toastPlaces';

/**
 * Arguments run top, right, bottom, left. For 'br' the first toast lands at 1100 - 30 - 200 = 870
 * and 900 - 10 - 40 = 850; the second, stacked upwards, at 850 - 6 - 60 = 784.
 */
const anchor = new Region(100, 1100, 900, 100);

/** Two toasts, 200 × 40 and 100 × 60. */
const cases: [align: ToastAlign, sideways: boolean, first: [number, number], second: [number, number]][] = [
  ['br', false, [870, 850], [970, 784]],
  ['bl', false, [130, 850], [130, 784]],
  ['tr', false, [870, 110], [970, 156]],
  ['tl', false, [130, 110], [130, 156]],
  ['t', false, [500, 110], [550, 156]],
  ['b', false, [500, 850], [550, 784]],
  ['l', true, [130, 480], [336, 470]],
  ['r', true, [870, 480], [764, 470]],
  ['tl', true, [130, 110], [336, 110]],
  ['br', true, [870, 850], [764, 830]],
];

test.each(cases)('toasts at %s, side by side: %s', (align, useXAxis, first, second) => {
  const common = { ...alignmentProps[align], align, useXAxis, spacing: 6, paddingX: 30, paddingY: 10 };
  const toasts = [
    { ...common, width: 200, height: 40 },
    { ...common, width: 100, height: 60 },
  ];
  expect(restingPlaces(anchor, toasts)).toEqual([first, second]);
});
