/*
 * Checks what becomes of a selection while the records, columns or store under it change. `held`
 * tells what the selection model holds and `marked` what the rows show, both as ids with column
 * letters, so `3b` is column b of record 3. The model is asked right after a change, while the
 * marks may follow a frame later, hence the waiting in many tests. Several tests also count
 * `selectionchange`, which has to come when the selected cells differ and to stay away when they
 * merely move.
 */
import { expect, test } from 'vitest';
import { listen, makeStore, rows } from '../support';
import { held, makeSheet, marked } from './support';

/**
 * The timeout starts within the frame's callback, so the promise resolves after the other
 * callbacks of that frame have run.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

test('cells stay selected with their records while others come and go', async () => {
  const grid = makeSheet();
  const { store } = grid;
  const model = grid.getSelectionModel();
  const check = async (expected: string) => {
    expect(held(grid)).toBe(expected);
    await nextFrame();
    expect(marked(grid)).toBe(expected);
  };
  // Corners are column first, then row. Column 0 holds the row numbers, so columns 2 to 3 are b
  // and c, and rows 2 to 4 are the records 3 to 5.
  model.selectCells([2, 2], [3, 4]);
  await check('3b 3c 4b 4c 5b 5c');
  store.insert(0, { id: 20 });
  await check('3b 3c 4b 4c 5b 5c');
  // With record 20 on top, index 4 lies between the records 3 and 4. A row that comes inside the
  // rectangle becomes part of it, unlike the one inserted above it.
  store.insert(4, { id: 21 });
  await check('3b 3c 21b 21c 4b 4c 5b 5c');
  store.remove(store.getById(5));
  await check('3b 3c 21b 21c 4b 4c');
  // Record 3 is a corner of the rectangle, so the next row inside, 21, takes its place. Record 1
  // lies outside and just shifts the rows.
  store.remove([store.getById(3), store.getById(1)]);
  await check('21b 21c 4b 4c');
  const changes = listen(grid, ['selectionchange']);
  store.remove([store.getById(4), store.getById(21)]);
  await check('');
  // Two removed records make one event, not one for each.
  expect(changes.length).toBe(1);
});

test('whoever adds up the selected cells hears of each change of them, once', async () => {
  const grid = makeSheet();
  const { store, headerCt } = grid;
  grid.getSelectionModel().selectCells([1, 1], [2, 3]);
  // Reads the selection at the moment of the event, so the text shows what a listener would get if
  // it asked the model then.
  const told = listen(grid, ['selectionchange'], () => held(grid));
  const after = async (change: () => void) => {
    // Empties the same array that the listener writes to; a new array would no longer receive
    // anything.
    told.length = 0;
    change();
    await nextFrame();
    return told.join();
  };
  expect(await after(() => store.removeAt(2))).toBe('selectionchange 2a 2b 4a 4b');
  expect(await after(() => store.filter((record: any) => record.id !== 2))).toBe('selectionchange 4a 4b');
  // Record 2 comes back but isn't selected again, so the selected cells are the same and nothing
  // is told.
  expect(await after(() => store.clearFilter())).toBe('');
  // Column a moves behind d. The rectangle stays on columns 1 and 2, which are b and c now, so the
  // selected values are others.
  expect(await after(() => headerCt.move(1, 4))).toBe('selectionchange 4b 4c');
  expect(await after(() => grid.down('#b').hide())).toBe('selectionchange 4c 4d');
  expect(await after(() => store.sort('id', 'DESC'))).toBe('');
});

test('a rectangle keeps its place among the columns, selected columns go along', async () => {
  const grid = makeSheet({ columnSelect: true });
  const model = grid.getSelectionModel();
  model.selectCells([1, 0], [2, 1]);
  grid.headerCt.move(1, 4);
  await nextFrame();
  expect([held(grid), marked(grid)]).toEqual(['1b 1c 2b 2c', '1b 1c 2b 2c']);
  const changes = listen(grid, ['selectionchange'], (_grid, selection) => `${selection.getCount()}`);
  model.selectColumn(grid.down('#b'));
  // The second argument keeps column b selected. Hiding b then leaves d alone, which is the third
  // event with a count of 1.
  model.selectColumn(grid.down('#d'), true);
  grid.down('#b').hide();
  await nextFrame();
  expect([held(grid).slice(0, 5), changes]).toEqual([
    '1d 2d',
    ['selectionchange 1', 'selectionchange 2', 'selectionchange 1'],
  ]);
});

test.each([
  [true, '4'],
  [false, '2 4'],
])('rows stay selected while they are sorted and loaded, with `pruneRemoved` %s', (pruneRemoved, left) => {
  const grid = makeSheet({ pruneRemoved });
  const { store } = grid;
  const model = grid.getSelectionModel();
  const ids = () =>
    model
      .getSelection()
      .map(({ id }: any) => id)
      .toSorted()
      .join(' ');
  // Makes new record objects with the old ids. The selection has to hold these new ones
  // afterwards, which the value `new` in `a` tells.
  const load = (...all: number[]) => store.loadData(all.map((id) => ({ id, a: 'new' })));
  model.select([store.getById(2), store.getById(4)]);
  store.sort('id', 'DESC');
  expect([ids(), marked(grid)]).toEqual(['2 4', '4 2']);
  load(4, 2, 1);
  expect([ids(), marked(grid)]).toEqual(['2 4', '4 2']);
  expect(model.getSelection().every((record: any) => record.get('a') === 'new')).toBe(true);
  // Record 2 is missing now. Without `pruneRemoved` the model keeps it, though there is no row to
  // mark.
  load(4, 1);
  expect([ids(), marked(grid)]).toEqual([left, '4']);
});

test.each([{}, { features: [{ ftype: 'grouping' }] }])(
  'cells go with their records when these are loaded, sorted and filtered: %o',
  async (options) => {
    const grid = makeSheet({}, options);
    const { store } = grid;
    const model = grid.getSelectionModel();
    const check = async (...expected: [cells: string, last: number | undefined]) => {
      await nextFrame();
      // Record 4 is in the corner where the selection ended, and that is the record the grid gives
      // as its `selection`.
      expect([held(grid), marked(grid), grid.selection?.id]).toEqual([expected[0], ...expected]);
      // Whoever is bound to the selection writes into the store's own record.
      expect(grid.selection ?? null).toBe(store.getById(expected[1]));
    };
    const changes = listen(grid, ['selectionchange']);
    model.selectCells([1, 2], [2, 3]);
    // Gives `a` the rest of the id divided by 4, so record 3 has 3, 4 has 0, and 5, 1 and 9 have
    // 1. The records 3 and 4 are still neighbours here, so the rectangle can go on.
    store.loadData([9, 3, 4, 5, 1].map((id) => ({ id, a: `${id % 4}`, b: 'new' })));
    await check('3a 3b 4a 4b', 4);
    store.sort('id', 'DESC');
    await check('4a 4b 3a 3b', 4);
    store.filter((record: any) => record.id !== 9);
    await check('4a 4b 3a 3b', 4);
    expect(changes.length).toBe(1);
    // By 1, 1, 3, 0: there are others between the two now.
    store.sort('a');
    // A rectangle can't have gaps, so it shrinks to the row of its last record.
    await check('4a 4b', 4);
    expect(changes.length).toBe(2);
    store.group('a', 'DESC');
    await check('4a 4b', 4);
    store.filter((record: any) => record.id !== 4);
    await check('', undefined);
    expect(changes.length).toBe(3);
  },
);

test('another store keeps the selected rows that it has, and no cells', () => {
  const grid = makeSheet();
  const model = grid.getSelectionModel();
  const changes = listen(grid, ['selectionchange'], (_grid, selection) => `${selection.getCount()}`);
  const change = (...ids: number[]) => {
    changes.length = 0;
    grid.setStore(makeStore('', { fields: ['id', ...'abcd'], data: ids.map((id) => ({ id, a: 'new' })) }));
    return [marked(grid), changes.join()];
  };
  model.select([grid.store.getAt(1), grid.store.getAt(3)]);
  // The new store has 4 but not 2, so one row is left, and the model has to hold the new store's
  // record of that id.
  expect(change(9, 4, 5)).toEqual(['4', 'selectionchange 1']);
  expect(model.getSelection()[0]).toBe(grid.store.getById(4));
  model.selectCells([1, 0], [2, 1]);
  // Cells are dropped even though the ids are the same as before.
  expect(change(9, 4, 5)).toEqual(['', 'selectionchange 0']);
});

test('removed rows leave the selection, new ones are none of it', () => {
  const grid = makeSheet({ checkboxSelect: true });
  const { store } = grid;
  const model = grid.getSelectionModel();
  const isChecked = () => model.checkColumn.el.hasCls('w-grid-hd-checker-on');
  model.selectAll();
  store.remove([store.getAt(0), store.getAt(3)]);
  // The header stays checked since the six remaining rows are all selected; the added record 9
  // isn't, which unchecks it.
  expect([marked(grid), isChecked()]).toEqual(['2 3 5 6 7 8', true]);
  store.add({ id: 9 });
  expect([marked(grid), isChecked()]).toEqual(['2 3 5 6 7 8', false]);
});

test('rows of closed groups are skipped', async () => {
  const grid = makeSheet({}, { features: [{ ftype: 'grouping' }] });
  const { store, view } = grid;
  const model = grid.getSelectionModel();
  for (const record of store.getRange()) {
    // The groups are x with 1 to 3, y with 4 and 5, and z with 6 to 8.
    record.set('a', record.id < 4 ? 'x' : record.id < 6 ? 'y' : 'z');
  }
  store.group('a');
  model.selectCells([2, 4], [2, 6]);
  expect([held(grid), marked(grid)]).toEqual(['5b 6b 7b', '5b 6b 7b']);
  const feature = view.findFeature('grouping');
  // The closed group takes fewer rows, so the row numbers of the selected cells change while their
  // records stay.
  feature.collapse('x');
  await nextFrame();
  expect([held(grid), marked(grid)]).toEqual(['5b 6b 7b', '5b 6b 7b']);
  model.selectAll();
  // The five records of the open groups count as all.
  expect([model.getSelection().length, model.getSelected().isAllSelected()]).toEqual([5, true]);
  // Row 0 belongs to the closed group and has no cells to select, so just record 4 in row 1 is
  // held.
  model.selectCells([2, 0], [2, 1]);
  expect(held(grid)).toBe('4b');
  model.selectCells([2, 1], [2, 2]);
  feature.collapse('y');
  expect([held(grid), marked(grid)]).toEqual(['', '']);
});

test('the columns of the model stay when others come', () => {
  const grid = makeSheet({ checkboxSelect: true, checkboxColumnIndex: 'last' });
  const model = grid.getSelectionModel();
  const names = () =>
    grid
      .getVisibleColumns()
      .map((column: any) => column.itemId ?? column.wtype)
      .join(' ');
  expect(names()).toBe('rownumberer a b c d checkcolumn');
  grid.reconfigure([{ text: 'b', dataIndex: 'b', itemId: 'b' }]);
  expect(names()).toBe('rownumberer b checkcolumn');
  // The application's own column of row numbers must not lead to a second one beside the model's.
  grid.reconfigure([{ wtype: 'rownumberer' }, { text: 'c', dataIndex: 'c', itemId: 'c' }]);
  expect(names()).toBe('rownumberer c checkcolumn');
  // Without selectable rows there is no use for row numbers and checkboxes, so both columns go,
  // including the one that the application brought.
  model.setRowSelect(false);
  expect(names()).toBe('c');
  model.setRowSelect(true);
  expect(names()).toBe('rownumberer c checkcolumn');
  // Also those that others have brought, and with other stores.
  grid.reconfigure([{ text: 'b', dataIndex: 'b', itemId: 'b' }]);
  grid.reconfigure(makeStore());
  expect(names()).toBe('rownumberer b checkcolumn');
  grid.reconfigure(makeStore(), [{ wtype: 'rownumberer' }, { text: 'a', dataIndex: 'a', itemId: 'a' }]);
  grid.reconfigure(makeStore(), [{ text: 'b', dataIndex: 'b', itemId: 'b' }]);
  expect(names()).toBe('rownumberer b checkcolumn');
});

test.each([{ type: 'spreadsheet', checkboxSelect: true }, { type: 'checkboxmodel' }])(
  'a model that another one follows takes its columns and marks along: $type',
  (selModel) => {
    const grid = makeSheet(selModel);
    grid.getSelectionModel().select([0, 1]);
    // There are four columns of data, so a greater number shows that the model had added its own.
    expect(grid.getColumns().length).toBeGreaterThan(4);
    grid.view.setSelectionModel({ type: 'rowmodel' });
    expect([rows(grid).split(', ')[0], marked(grid)]).toEqual(['1a 1b 1c 1d', '']);
  },
);

test('selected rows keep the order of the sheet when many of them move at once', () => {
  const grid = makeSheet();
  const { store } = grid;
  store.sort('a');
  grid.getSelectionModel().selectAll();
  store.batch(() => {
    for (const record of store.getRange()) {
      // Turns the order round, as record 8 gets `1` and record 1 gets `8`. Within the batch every
      // row moves at once, so an order kept from before would be wrong from end to end.
      record.set('a', String(9 - record.id));
    }
  });
  const selection = grid.getSelectionModel().getSelected();
  expect(selection.getRecords().map(({ id }: any) => id)).toEqual([8, 7, 6, 5, 4, 3, 2, 1]);
  expect([selection.getFirstRowIndex(), selection.getLastRowIndex()]).toEqual([0, 7]);
});
