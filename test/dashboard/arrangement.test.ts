import { expect, test } from 'vitest';
import { arrange, fillRow } from '../../src/dashboard/arrangement';
import { type ColumnBox, findDropPlace } from '../../src/dashboard/dropPlace';

test.each([
  ['0 1', [0.7, 0.3], 4, '0.7:0 0.3:1'],
  ['0 1 2 7', undefined, 4, '0.25:0 0.25:1 0.25:2 0.25:7'],
  // A gap goes with its width.
  ['0 2 2', [0.2, 0.5, 0.3], 4, '0.2:0 0.3:2,2'],
  ['0 1 2 3 4', undefined, 4, '0.25:0 0.25:1 0.25:2 0.25:3 0.25:4'],
  ['0 1', undefined, null, '0.5:0 0.5:1'],
])(
  'views of the columns %s with the widths %j and %s to a row: %s',
  (indexes, widths, maxColumns, expected) => {
    const records = indexes
      .split(' ')
      .map((index) => ({ type: 'a', was: index, columnIndex: Number(index) }));
    const columns = arrange(records, widths, maxColumns);
    expect(
      columns.map((column) => `${column.columnWidth}:${column.records.map(({ was }) => was)}`).join(' '),
    ).toBe(expected);
    // Others use them, too.
    expect(records[0]?.columnIndex).toBe(0);
  },
);

test.each([
  [[0.2], [1]],
  [
    [0.25, 0.5],
    [0.33, 0.66],
  ],
  [
    [undefined, 1],
    [0.5, 0.5],
  ],
  [
    [0.3, 0.3, 0.3],
    [0.33, 0.33, 0.33],
  ],
])('columns of %j fill their row with %j', (widths, expected) => {
  expect(fillRow(widths)).toEqual(expected);
});

const box = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
});
/** Two columns of 300 pixels, the second one lower, and a third one below them. */
const columns: ColumnBox[] = [
  { box: box(0, 0, 300, 200), row: 0, gap: 7, views: [box(0, 7, 300, 90), box(0, 104, 300, 96)] },
  { box: box(307, 0, 300, 100), row: 0, gap: 0, views: [box(307, 7, 300, 93)] },
  { box: box(0, 200, 607, 100), row: 1, gap: 0, views: [box(0, 207, 607, 93)] },
];

test.each([
  ['the upper half of a view', [150, 40], 4, '0: before 0'],
  ['the lower half of the last one', [150, 180], 4, '0: at the end'],
  ['the left edge', [20, 40], 4, '0: new column before'],
  ['the right edge, with the splitter', [304, 40], 4, '0: new column after'],
  ['an edge in a full row', [20, 40], 2, '0: before 0'],
  ['an edge without a limit', [20, 40], null, '0: new column before'],
  ['the room below a column', [450, 190], 4, '1: at the end'],
  ['a second row', [300, 220], 4, '2: before 0'],
  ['below all rows', [300, 350], 4, 'new row'],
] as const)('over %s', (_name, point, maxColumns, expected) => {
  const { column, beforeAfter, above } = findDropPlace(point, columns, maxColumns);
  const place = beforeAfter
    ? `new column ${beforeAfter < 0 ? 'before' : 'after'}`
    : above < 0
      ? 'at the end'
      : `before ${above}`;
  expect(column < 0 ? 'new row' : `${column}: ${place}`).toBe(expected);
});
