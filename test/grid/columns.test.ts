/*
 * Puts columns, some of them in nested groups, into grids and checks that the lists of columns,
 * the widths, the events and the cells agree after columns are resized, hidden, added, removed or
 * moved. Several tests start from `grouped()`, change headers through their own methods and read
 * the grid with `headers`, `cellWidths` and `rows`, while `listen` logs the order of events and
 * counts refreshes of the view.
 */
import { expect, test } from 'vitest';
import { HeaderContainer } from '../../src';
import { cellWidths, headers, listen, makeGrid, rows } from './support';

const names = (columns: readonly any[]) => columns.map(({ text }) => text).join(' ');

/**
 * A function, so that no two grids share configuration objects. Column c is not hidden itself, but
 * its group H is, which leaves a, b and d as the visible columns.
 */
const grouped = () => [
  { text: 'a', dataIndex: 'name' },
  {
    text: 'G',
    columns: [
      { text: 'b', dataIndex: 'place', width: 50 },
      { text: 'H', hidden: true, columns: [{ text: 'c', dataIndex: 'note' }] },
    ],
  },
  { text: 'd', dataIndex: 'id', flex: 1 },
];

test('lists columns of groups, and the visible ones among them', () => {
  const grid = makeGrid({ columns: grouped() });
  const { headerCt, columnManager, visibleColumnManager } = grid;
  const [a, b, c, d] = columnManager.getColumns();
  const [, group] = headerCt.items.items;
  expect([names(grid.getColumns()), names(grid.getVisibleColumns())]).toEqual(['a b c d', 'a b d']);
  expect([a.isFirstVisible, b.isLastVisible, d.isLastVisible]).toEqual([true, false, true]);
  // A group answers with the index of its first column, here b at 1. For a column that is not
  // shown the visible list gives -1.
  expect([group.visibleIndex, columnManager.indexOf(group), visibleColumnManager.indexOf(c)]).toEqual([
    1, 1, -1,
  ]);
  expect([d.getIndex(), d.getVisibleIndex(), group.getVisibleIndex()]).toEqual([3, 2, 1]);
  expect([visibleColumnManager.getNextSibling(d), columnManager.getPreviousSibling(a)]).toEqual([null, null]);
  expect(columnManager.getHeaderByDataIndex('note')).toBe(c);
  expect(columnManager.getHeaderByDataIndex('')).toBe(null);
  expect(columnManager.getHeaderAtIndex(-1)).toBe(null);
  expect(visibleColumnManager.getHeaderById(b.getItemId())).toBe(b);
  // Column d flexes over what the others leave: 298 less 100 for a, which has the default width,
  // and 50 for b is 148.
  expect(headers(grid)).toBe(`a 100, b 50, d ${300 - 2 - 150}`);
});

test('cells have the widths of their headers, whoever changes those', () => {
  const grid = makeGrid({ columns: grouped() });
  const [a, b, , d] = grid.getColumns();
  const sized = listen(grid, ['columnresize'], (_headerCt, { text }, width) => `${text} ${width}`);
  const check = () =>
    expect(cellWidths(grid)).toEqual(grid.getVisibleColumns().map((each: any) => each.getWidth()));
  check();
  a.setWidth(80);
  check();
  grid.setWidth(400);
  check();
  b.hide();
  check();
  // Column d takes up each change: 298 - 80 - 50 = 168, then 398 - 80 - 50 = 268, and 398 - 80 =
  // 318 once b is hidden. It is even logged before a, whose new width made it shrink.
  expect(sized).toEqual([
    'columnresize d 168',
    'columnresize a 80',
    'columnresize d 268',
    'columnresize d 318',
  ]);
  expect(d.getWidth()).toBe(318);
  // A width set by hand ends the flexing; otherwise the next layout could stretch the column
  // again.
  d.setWidth(70);
  expect([d.getWidth(), d.flex]).toEqual([70, null]);
});

test('columns share the width of a group that has a share itself', () => {
  const shared = (text: string, flex: number) => ({ text, flex, dataIndex: 'name' });
  const group = { text: 'G', flex: 1, columns: [shared('a', 1), shared('b', 2)] };
  const grid = makeGrid({ columns: [group, { text: 'c', dataIndex: 'id', width: 58 }], width: 300 });
  // The group gets what c leaves, 298 - 58 = 240, and divides it 1 to 2. At a grid width of 360
  // there are 300 to divide.
  expect([headers(grid), cellWidths(grid)]).toEqual(['a 80, b 160, c 58', [80, 160, 58]]);
  grid.setWidth(360);
  expect([headers(grid), cellWidths(grid)]).toEqual(['a 100, b 200, c 58', [100, 200, 58]]);
});

test('a long title can wrap', () => {
  const height = (headerWrap: boolean) =>
    makeGrid({
      columns: [{ text: 'The name of the article', headerWrap, dataIndex: 'name', width: 60 }],
    }).headerCt.getHeight();
  expect(height(true)).toBeGreaterThan(height(false) + 16);
});

test('the last column of a group takes it along, and comes back with it', () => {
  const grid = makeGrid({ columns: grouped() });
  const [, group] = grid.headerCt.items.items;
  const b = grid.getColumns()[1];
  const log = listen(
    grid,
    ['columnhide', 'columnshow', 'columnschanged'],
    (_headerCt, column) => column?.text,
  );
  const refreshes = listen(grid.view, ['refresh']);
  b.hide();
  // Two headers are hidden, b and with it the group, yet the view may refresh just once.
  expect([group.hidden, rows(grid).split(',')[0], refreshes.length]).toEqual([true, 'a a', 1]);
  group.show();
  expect([b.hidden, names(grid.getVisibleColumns())]).toEqual([false, 'a b d']);
  expect(log.filter((each) => each !== 'columnschanged')).toEqual([
    'columnhide G',
    'columnhide b',
    'columnshow b',
    'columnshow G',
  ]);
});

test('columns come and go, and an emptied group goes too', () => {
  const grid = makeGrid({ columns: grouped() });
  const { headerCt } = grid;
  const [, group] = headerCt.items.items;
  const log = listen(headerCt, ['add', 'remove'], (_headerCt, { text }) => text);
  const refreshes = listen(grid.view, ['refresh']);
  group.add([
    { text: 'x', dataIndex: 'name' },
    { text: 'y', dataIndex: 'place' },
  ]);
  expect([names(grid.getVisibleColumns()), rows(grid).split(',')[0]]).toEqual(['a b x y d', 'a 1 a 1 a']);
  expect(refreshes.length).toBe(1);
  group.removeAll();
  expect([names(grid.getColumns()), group.destroyed]).toEqual(['a d', true]);
  // The header container hears of changes inside its groups as well. The emptied group is the last
  // to go, after its four children.
  expect(log).toEqual(['add x', 'add y', 'remove b', 'remove H', 'remove x', 'remove y', 'remove G']);
});

test.each([
  ['a moved to the end', 0, 2, 'G d a', [0, 3]],
  ['a group moved to the end', 1, 2, 'a d G', [1, 3]],
  ['the last one moved to the start', 2, 0, 'd a G', [2, 0]],
])('%s', (_name, from, to, order, expected) => {
  const grid = makeGrid({ columns: grouped() });
  const moves: unknown[] = [];
  grid.on('columnmove', (_headerCt: any, _column: any, ...indexes: number[]) => void moves.push(indexes));
  const refreshes = listen(grid.view, ['refresh']);
  grid.headerCt.move(from, to);
  const cells = [...grid.view.el.dom.querySelectorAll('.w-grid-row:first-child .w-grid-cell')].slice(0, 3);
  expect(names(grid.headerCt.items.items)).toBe(order);
  // These numbers can differ from those given to `move()`: with a behind the group and d, the
  // columns stand as b, c, d, a, so the event says 3 where `move()` was told 2.
  expect(moves).toEqual([expected]);
  // The cells change places within the rows that exist, without a new rendering.
  expect(refreshes).toEqual([]);
  expect(cells.map((cell) => cell.getAttribute('data-columnid'))).toEqual(
    grid.getVisibleColumns().map((column: any) => column.getItemId()),
  );
  expect([
    cells[0]?.classList.contains('w-grid-cell-first'),
    cells[1]?.classList.contains('w-grid-cell-first'),
    cells[2]?.classList.contains('w-grid-cell-last'),
  ]).toEqual([true, false, true]);
});

test('a header container stands by itself', () => {
  const headerCt: any = new HeaderContainer({ items: [{ text: 'a' }, { text: 'b', flex: 1 }] });
  const [a, b] = headerCt.items.items;
  // A column that flexes gets no default width, just a minimum of 40, while a gets 100.
  expect([a.width, b.width ?? null, b.minWidth, headerCt.getColumnCount()]).toEqual([100, null, 40, 2]);
  headerCt.destroy();
  expect([a.destroyed, b.destroyed]).toEqual([true, true]);
});
