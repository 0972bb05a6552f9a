/*
 * Runs a table of drags through `resizedBox`, all starting from one box. A case names the handle,
 * the way the pointer has gone and the box expected; its limits replace those of `free`, while
 * `ratio` is split off for the first argument.
 */
import { expect, test } from 'vitest';
import { type HandleName, type ResizeLimits, resizedBox } from '../../src/resizer/resizedBox';

const start = { x: 100, y: 100, width: 200, height: 100 };
const free = {
  minWidth: 20,
  maxWidth: 10_000,
  minHeight: 20,
  maxHeight: 10_000,
  widthIncrement: 0,
  heightIncrement: 0,
};

type Case = [
  handle: HandleName,
  offset: [number, number],
  box: [x: number, y: number, width: number, height: number],
  limits?: Partial<ResizeLimits> & { ratio?: boolean },
];

/**
 * In steps of 10, a drag by -14, 12 wants 214 by 88 and gets 210 by 90; the right and bottom edges
 * stay at 300 and 200, so x is 90 and y 110. A maximum outweighs the ratio: 500 wide would be 250
 * high, but stops at 120.
 */
const cases: Case[] = [
  ['south', [50, 10], [100, 100, 200, 110]],
  ['north', [50, 10], [100, 110, 200, 90]],
  ['east', [50, 10], [100, 100, 250, 100]],
  ['west', [50, 10], [150, 100, 150, 100]],
  ['northeast', [50, 10], [100, 110, 250, 90]],
  ['southwest', [50, 10], [150, 100, 150, 110]],
  ['northwest', [50, 10], [150, 110, 150, 90]],
  // Past the limits the edge across stays, too.
  ['west', [500, 0], [280, 100, 20, 100]],
  ['north', [0, -500], [100, 50, 200, 150], { maxHeight: 150 }],
  ['northwest', [-14, 12], [90, 110, 210, 90], { widthIncrement: 10, heightIncrement: 10 }],
  ['east', [100, 0], [100, 100, 300, 150], { ratio: true }],
  ['north', [0, -50], [100, 50, 300, 150], { ratio: true }],
  ['east', [300, 0], [100, 100, 500, 120], { ratio: true, maxHeight: 120 }],
  // At a corner the side counts that the pointer has gone further on.
  ['southeast', [100, 0], [100, 100, 300, 150], { ratio: true }],
  ['northwest', [0, -100], [-100, 0, 400, 200], { ratio: true }],
];

test.each(cases)('%s by %j', (handle, offset, [x, y, width, height], { ratio = false, ...limits } = {}) => {
  const corner = [handle.endsWith('west') ? 100 : 300, handle.startsWith('north') ? 100 : 200] as const;
  const pointer = [corner[0] + offset[0], corner[1] + offset[1]] as const;
  expect(resizedBox({ start, handle, offset, pointer, keepsRatio: ratio }, { ...free, ...limits })).toEqual({
    x,
    y,
    width,
    height,
  });
});
