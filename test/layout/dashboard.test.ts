import { expect, test } from 'vitest';
import { Container } from '../../src';
import { findRows, shareRow } from '../../src/layout/container/dashboardRows';
import { outline } from '../support/outline';
import { mouse } from '../support/pointer';

/** The rows of columns with the given widths, and of a splitter between each two. */
const rowsOf = (widths: (number | undefined)[], maxColumns?: number) =>
  findRows(
    widths.flatMap((columnWidth, index) => [...(index ? [{ isSplitter: true }] : []), { columnWidth }]),
    maxColumns,
  )
    .map(({ items }) =>
      items.map((item: any) => (item.isSplitter ? '|' : (item.columnWidth ?? 'all'))).join(''),
    )
    .join(' ');

test.each([
  [[0.5, 0.5, 0.5], undefined, '0.5|0.5| 0.5'],
  [[0.3, 0.3, 0.3], 2, '0.3|0.3| 0.3'],
  [[0.3, 0.3, 0.3], undefined, '0.3|0.3|0.3'],
  [[0.1, 0.7, 0.2000000000000001], undefined, '0.1|0.7|0.2000000000000001'],
  [[undefined, 0.4, 0.6], undefined, 'all| 0.4|0.6'],
  [[0.6, 0.6, 0.4], undefined, '0.6| 0.6|0.4'],
])('columns of %j with a limit of %s stand in the rows "%s"', (widths, maxColumns, expected) => {
  expect(rowsOf(widths, maxColumns)).toBe(expected);
});

test('full rows end at the same pixel', () => {
  expect(shareRow([1 / 3, 1 / 3, 1 / 3], 100)).toEqual([33, 33, 34]);
  expect(shareRow([0.5, 0.25], 101)).toEqual([50, 25]);
});

const makeView = (widths: number[], config: object = {}): any =>
  new Container({
    renderTo: document.body,
    width: 607,
    layout: 'dashboard',
    items: widths.map((columnWidth, index) => ({
      wtype: 'component',
      itemId: `c${index}`,
      columnWidth,
      height: 40 + 10 * index,
    })),
    ...config,
  } as never);

test('splitters stand between columns, as high as the row, and go with them', () => {
  const view = makeView([0.5, 0.5, 1]);
  expect(outline(view)).toBe(
    ['c0 0,0 300x40', '| 300,0 7x50', 'c1 307,0 300x50', '| 0,50 7x0', 'c2 0,50 607x60'].join('\n'),
  );
  expect(view.getHeight()).toBe(110);
  view.insert(2, { wtype: 'component', itemId: 'new', columnWidth: 0.25, height: 20 });
  view.items.get('c1').columnWidth = 0.25;
  view.updateLayout();
  expect(
    outline(view)
      .split('\n')
      .map((line) => line.split(' ')[0])
      .join(' '),
  ).toBe('c0 | new | c1 | c2');
  view.remove('c0');
  view.remove('c2');
  expect(
    outline(view)
      .split('\n')
      .map((line) => line.split(' ')[0])
      .join(' '),
  ).toBe('new | c1');
  expect(['c0', 'c1'].map((id) => view.items.get(id)?.hasCls('w-dashboard-column-last'))).toEqual([
    undefined,
    true,
  ]);
});

test('a splitter gives one column what it takes from the other', async () => {
  const view = makeView([0.5, 0.5]);
  const [x, y] = view.items.getAt(1).el.getXY();
  await mouse.press([x + 3, y + 20]);
  await mouse.move([x + 30, y + 20]);
  await mouse.move([x + 53, y + 20]);
  await mouse.release([x + 53, y + 20]);
  expect(outline(view)).toBe(['c0 0,0 350x40', '| 350,0 7x50', 'c1 357,0 250x50'].join('\n'));
  const widths = ['c0', 'c1'].map((id) => view.items.get(id).columnWidth);
  expect(widths.map((width) => width.toFixed(4))).toEqual(['0.5833', '0.4167']);
});
