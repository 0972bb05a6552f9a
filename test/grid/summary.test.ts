/*
 * Exercises the rows of sums in grids: where they stand, how they follow the store, and what
 * types, formatters, renderers and server answers make of them. Most tests build a grid with the
 * shared helpers, change its store or options, and compare the string from `sums` with the
 * expected one. That string joins cells with a space and rows with a comma, and trimming drops
 * empty cells at either end. Grids and stores from the helpers are destroyed after each test, so
 * tests that call `new Store` themselves destroy that store at their end.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../src/grid/buffered/BufferedRenderer';
import { Store } from '../../src';
import { listen, makeGrid, makeNumbers, makeStore, rows } from './support';

/**
 * Note has no summary type, so its sum is empty and trimmed away. The records a, b and c thus give
 * "3 6": a count of 3, and 1 + 2 + 3.
 */
const columns = (more: object = {}) => [
  { text: 'Name', dataIndex: 'name', itemId: 'name', summaryType: 'count' },
  { text: 'Place', dataIndex: 'place', itemId: 'place', summaryType: 'sum', ...more },
  { text: 'Note', dataIndex: 'note', itemId: 'note' },
];

/**
 * The search starts at the outer grid, so a locked grid gives the rows of both halves, the locked
 * one first.
 */
const sumRows = (grid: any): HTMLElement[] => grid.el.query('.w-grid-row-summary');
/** The sums in the grid's rows with sums. */
const sums = (grid: any): string =>
  sumRows(grid)
    .map((row) =>
      [...row.children]
        .map(({ textContent }) => textContent?.trim())
        .join(' ')
        .trim(),
    )
    .join(', ');

/**
 * `dock` goes to the feature and the rest to the grid, where `height: null` replaces the 200
 * pixels that `makeGrid` sets.
 */
const kinds = [
  ['in the last item', {}],
  ['below all rows', { height: null }],
  ['docked', { dock: 'bottom' }],
] as const;

test.each(kinds)('sums %s follow every change', (_name, { dock, ...options }: any) => {
  const store = makeStore('abc');
  const grid = makeGrid({ store, columns: columns(), features: [{ ftype: 'summary', dock }], ...options });
  const check = (expected: string) => {
    expect(sums(grid)).toBe(expected);
    const [row] = sumRows(grid);
    const last = grid.view.all.last(true);
    // A docked row stands apart from the items, and without records there is no last row to
    // measure from.
    if (!dock && last) {
      // Right below the last record's cells.
      const { bottom } = grid.view.getRow(last).getBoundingClientRect();
      expect(Math.abs((row as HTMLElement).getBoundingClientRect().top - bottom)).toBeLessThan(2);
    }
  };
  check('3 6');
  store.getAt(0).set('place', 10);
  check('3 15');
  store.add({ id: 'd', name: 'd', place: 4 });
  check('4 19');
  store.insert(0, { id: 'e', name: 'e', place: 1 });
  check('5 20');
  // The last record is d with its place of 4, so 20 falls to 16. The sorting after it must leave
  // both sums as they are.
  store.remove(store.last());
  check('4 16');
  store.sort('place', 'DESC');
  check('4 16');
  store.getById('a').set('place', 0);
  expect(rows(grid)).toContain('a 0');
  check('4 6');
  store.filterBy(({ id }: any) => id === 'b');
  check('1 2');
  store.removeAll();
  store.clearFilter();
  // Removes what the filter may have kept from the first removal, so that the store is empty
  // either way.
  store.removeAll();
  check('0 0');
  store.loadData([{ id: 'x', name: 'x', place: 7 }]);
  check('1 7');
  store.suspendEvents();
  store.add({ id: 'y', name: 'y', place: 2 });
  store.resumeEvents();
  // The grid heard nothing of the added record, so it is the refresh that brings the count of 2
  // and 7 + 2 = 9.
  grid.view.refresh();
  check('2 9');
  store.remove(store.last());
  check('1 7');
  grid.down('#name').hide();
  check('7');
  grid.down('#place').setWidth(140);
  // The hidden name column has no cell in the row, which makes the cell of place the first child.
  const [cell] = (sumRows(grid)[0] as HTMLElement).children as any;
  expect(cell.offsetWidth).toBe(140);
  const feature = grid.view.findFeature('summary');
  feature.toggleSummaryRow();
  // The row may stay in the document while it is hidden. An element that isn't displayed has no
  // `offsetParent`, so this list holds just the rows that can be seen.
  expect(sumRows(grid).filter((row) => row.offsetParent)).toEqual([]);
  // Changed while the sums are hidden: they must show 8, not the old 7, once they are back.
  store.getAt(0).set('place', 8);
  feature.toggleSummaryRow();
  check('8');
  grid.reconfigure(makeStore('ab'), columns());
  check('2 3');
});

test('sums of no records leave their place to the first ones, in both halves of a locked grid', () => {
  const store = makeStore('');
  const [name, ...others] = columns();
  const grid = makeGrid({ store, columns: [{ ...name, locked: true }, ...others], features: ['summary'] });
  const first = grid.down('#name');
  // Leaves the locked half without columns while the record arrives, so that locking the column
  // again has to draw that half from nothing.
  grid.unlock(first);
  store.loadData([{ id: 'a', name: 'a', place: 7 }]);
  grid.lock(first);
  // The sums lie inside the item of the last record, so one record means one child in each body. A
  // second child would be left from the time without records.
  const parts = [grid.lockedGrid, grid.normalGrid].map(({ view }) => view.body.dom.children.length);
  expect([parts, sums(grid)]).toEqual([[1, 1], '1, 7']);
});

test('the sums stay below a closed group whose records change', () => {
  const store = makeStore('abc', { groupField: 'note' });
  const grid = makeGrid({
    store,
    columns: columns(),
    features: [{ ftype: 'grouping', startCollapsed: true }, 'summary'],
  });
  // The records have no note and so make one group, closed from the start. The changed record has
  // no row of its own, yet the sum must become 1 + 10 + 3 = 14.
  store.getAt(1).set('place', 10);
  expect(sums(grid)).toBe('3 14');
});

test('of many rows the last one brings the sums', async () => {
  const store = makeNumbers(2000);
  const grid = makeGrid({
    store,
    columns: [{ dataIndex: 'id', itemId: 'id', summaryType: 'max' }],
    features: ['summary'],
  });
  const { view } = grid;
  const isSeen = () => {
    const row = sumRows(grid)[0]?.getBoundingClientRect();
    const { top, bottom } = view.el.dom.getBoundingClientRect();
    return !!row && row.top >= top && row.bottom <= bottom;
  };
  const scrollToEnd = async () => {
    // The height of rows that haven't been drawn is a guess.
    for (let i = 0; i < 3; i++) {
      view.getScrollable().scrollTo(0, Number.POSITIVE_INFINITY);
      // Gives the rows time to be drawn before the next round scrolls to the end that their real
      // heights make.
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 60)));
    }
  };
  expect(sums(grid)).toBe('');
  // A change far from the end must not bring sums to the last row that happens to be drawn.
  store.getAt(0).set('name', 'x');
  expect(sums(grid)).toBe('');
  await scrollToEnd();
  expect(sums(grid)).toBe('2000');
  expect(isSeen()).toBe(true);
  // The new record takes over the last place, so the sums have to move to its row and the maximum
  // rises to 3000.
  store.add({ id: 3000 });
  await scrollToEnd();
  expect(sums(grid)).toBe('3000');
  expect(isSeen()).toBe(true);
});

test('types and renderers of sums', () => {
  const calls: any[] = [];
  const grid = makeGrid({
    store: makeStore('abc', {
      data: [
        { name: '<b>', place: 1 },
        { name: 'c', place: 3 },
      ],
    }),
    width: 900,
    columns: [
      { dataIndex: 'name', itemId: 'low', summaryType: 'min' },
      { dataIndex: 'place', itemId: 'mean', summaryType: 'average', summaryFormatter: 'number("0.0")' },
      { itemId: 'own', summaryType: (records: any[]) => records.length * 2 },
      { itemId: 'unknown', summaryType: 'median' },
      {
        itemId: 'text',
        summaryRenderer(this: any, value: any, data: any, field: string) {
          // `data` is copied, so that later changes to the object can't alter what was logged.
          calls.push([this.itemId, value, { ...data }, field]);
          return '<i>all</i>';
        },
      },
      { itemId: 'none', renderer: () => 'never' },
    ],
    features: [{ ftype: 'summary', dock: 'top' }],
  });
  const cells = [...(sumRows(grid)[0] as HTMLElement).children].map(({ textContent }) => textContent?.trim());
  // The text "<b>" shows that the minimum was escaped, while the markup from the summary renderer
  // was kept. The mean is (1 + 3) / 2, formatted as "2.0", and the function gets both records and
  // answers 2 * 2. An unknown type gives an empty cell, and so does a column that has just a
  // renderer for its records.
  expect(cells).toEqual(['<b>', '2.0', '4', '', 'all', '']);
  // The results are keyed by item id, and a column without a type gets `undefined` as its value.
  // Lacking a `dataIndex`, it is also given its item id as the field.
  expect(calls.at(-1)).toEqual(['text', undefined, { low: '<b>', mean: 2, own: 4, unknown: '' }, 'text']);
  expect(rows(grid)).toContain('never');
});

test.each([{ ftype: 'summary' }, { ftype: 'summary', dock: 'bottom' }, { ftype: 'groupingsummary' }])(
  'a refresh calculates anew what goes by more than the records: %o',
  (feature) => {
    let rate = 2;
    const grid = makeGrid({
      store: makeStore('abc', { groupField: 'note' }),
      columns: [{ dataIndex: 'place', summaryType: (records: any[]) => records.length * rate }],
      features: [feature] as never,
    });
    // No record changes and no event tells of the new rate, so the refresh has to turn 3 * 2 = 6
    // into 3 * 3 = 9.
    rate = 3;
    grid.getView().refresh();
    expect(sums(grid)).toBe('9');
  },
);

test('numbers are summed up in the format of their column, and counted without it', () => {
  const grid = makeGrid({
    store: makeStore('ab', { data: [{ place: 0.1 }, { place: 0.2 }] }),
    columns: ['sum', 'average', 'count'].map((summaryType) => ({
      wtype: 'numbercolumn',
      dataIndex: 'place',
      summaryType,
    })),
    features: 'summary',
  });
  // Sum and average take the two decimals of the number column, but a count is no such number and
  // stays "2", not "2.00".
  expect(sums(grid)).toBe('0.30 0.15 2');
});

test('the last date is written like the others, also where the server sends it for a group', () => {
  const store: any = new Store({
    fields: [{ name: 'day', type: 'date' }],
    groupField: 'day',
    proxy: { type: 'memory', reader: { type: 'json', rootProperty: 'rows' } },
  });
  const grid = makeGrid({
    store,
    columns: [
      { wtype: 'datecolumn', format: 'j.n.y', dataIndex: 'day', summaryType: 'max' },
      { dataIndex: 'note', summaryType: 'max' },
    ],
    features: ['summary', { ftype: 'groupingsummary', remoteRoot: 'sums' }],
  });
  store.getProxy().setData({
    rows: [{ day: '2024-01-05' }, { day: '2024-03-06' }],
    sums: [{ day: '2024-03-06', note: 'late' }],
  });
  store.load();
  // Three rows: the January group, empty because the server sent no sums for it, the March group
  // with "late", and the total with the latest day in the column's format.
  expect(sums(grid)).toMatch(/^, .* late, 6\.3\.24$/);
  store.destroy();
});

test('the server can send the sums', () => {
  const store: any = new Store({
    fields: ['name', 'place'],
    proxy: { type: 'memory', reader: { type: 'json', rootProperty: 'rows' } },
  });
  const grid = makeGrid({
    store,
    columns: columns(),
    features: [{ ftype: 'summary', dock: 'bottom', remoteRoot: 'sums' }],
  });
  expect(sums(grid)).toBe('');
  const answer = (data: object) => {
    store.getProxy().setData(data);
    store.load();
  };
  // The values sent differ from what the one row would give, a count of 1 and a sum of 1, so they
  // can't have been calculated here.
  answer({ rows: [{ name: 'a', place: 1 }], sums: { name: 'all', place: 99 } });
  expect(sums(grid)).toBe('all 99');
  // Of several records under the root the last one counts.
  answer({ rows: [{ name: 'a', place: 1 }], sums: [{ place: 1 }, { name: 'last', place: 2 }] });
  expect(sums(grid)).toBe('last 2');
  store.destroy();
});

test('events in the sums are no record’s', async () => {
  const grid = makeGrid({ store: makeStore('ab'), columns: columns(), features: ['summary'] });
  const log = listen(grid.view, ['cellclick', 'rowclick', 'itemclick', 'itemmousedown', 'cellmousedown']);
  // The sums are part of the item of record b here, so the click passes through that item on its
  // way up.
  await userEvent.click(sumRows(grid)[0] as HTMLElement);
  expect(log).toEqual([]);
  expect(grid.getSelection()).toEqual([]);
  // A click on the record's own row does select, which shows that the empty results above come
  // from the place of the click.
  await userEvent.click(grid.view.getRow(1));
  expect(grid.getSelection()[0].id).toBe('b');
});

test('a click on the sums beside the rows leaves the focus where it is', async () => {
  const features = [{ ftype: 'summary', dock: 'bottom' }] as never;
  const grid = makeGrid({ store: makeStore('ab'), columns: columns(), features });
  await userEvent.click(grid.view.getCell(0, 0));
  const focused = document.activeElement;
  await userEvent.click(grid.el.dom.querySelector('.w-docked-summary td'));
  grid.store.getAt(1).set('place', 5);
  // `matches` makes sure that a cell had the focus to begin with. Otherwise the comparison would
  // also hold for the body of the page.
  expect([document.activeElement, focused?.matches('.w-grid-cell')]).toEqual([focused, true]);
});

test.each([
  [{ ftype: 'summary' }, {}],
  [{ ftype: 'summary', dock: 'bottom' }, {}],
  [{ ftype: 'groupingsummary' }, {}],
  [{ ftype: 'summary', remoteRoot: 'sums' }, { place: 74 }],
  [{ ftype: 'groupingsummary', remoteRoot: 'sums' }, { place: 74 }],
])('columns of one field have a sum each, those of the id too: %o', (feature, { place }: any) => {
  // The second parameter of `map` is the index, so the ids are 0, 1 and 2.
  const rows = [5, 74, 12].map((each, id) => ({ id, place: each, note: 'x' }));
  const store: any = new Store({
    fields: ['id', 'place', 'note'],
    groupField: 'note',
    proxy: {
      type: 'memory',
      reader: { type: 'json', rootProperty: 'rows' },
      data: { rows, sums: { id: 3, note: 'x', place } },
    },
  });
  const summaryTypes = ['min', 'max', 'average'];
  const grid = makeGrid({
    store,
    width: 500,
    columns: [
      { dataIndex: 'id', summaryType: 'count' },
      ...summaryTypes.map((summaryType) => ({ dataIndex: 'place', summaryType })),
    ] as never,
    features: [feature] as never,
  });
  store.load();
  // Calculated, the columns differ: 5, 74 and (5 + 74 + 12) / 3. Sent by the server, the one value
  // 74 of the field fills all three.
  expect(sums(grid)).toBe(place ? '3 74 74 74' : `3 5 74 ${91 / 3}`);
  store.destroy();
});
