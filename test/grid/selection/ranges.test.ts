import { expect, test } from 'vitest';
import { Cells, Columns, Rows } from '../../../src';
import { listen } from '../support';
import { held, makeSheet, marked } from './support';

test('a rectangle of cells', () => {
  const grid = makeSheet();
  const cells = new Cells(grid.view);
  const at = (row: number, column: number) => grid.getSelectionModel().getCellContext(row, column);
  expect([cells.getCount(), cells.getFirstRowIndex(), cells.getLastRowIndex()]).toEqual([0, 0, -1]);
  cells.setRangeStart(at(3, 2));
  cells.setRangeEnd(at(1, 4));
  expect([cells.getCount(), cells.getRange(), cells.getLastSelected()?.id]).toEqual([
    9,
    [
      [2, 1],
      [4, 3],
    ],
    2,
  ]);
  expect([cells.contains(at(2, 3)), cells.contains(at(0, 3)), cells.contains(at(2, 1))]).toEqual([
    true,
    false,
    false,
  ]);
  const visited: string[] = [];
  cells.eachCell(({ record, column }, columnIndex, rowIndex) => {
    visited.push(`${record?.id}${column.itemId} ${columnIndex} ${rowIndex}`);
    return visited.length < 4;
  });
  expect(visited).toEqual(['2b 2 1', '2c 3 1', '2d 4 1', '3b 2 2']);
  const copy = cells.clone();
  cells.clear();
  expect([copy.getCount(), cells.getCount(), marked(grid)]).toEqual([9, 0, '']);
  cells.selectAll();
  expect([cells.isAllSelected(), cells.getCount()]).toEqual([true, 40]);
});

test('selected rows and a range that is still growing', () => {
  const grid = makeSheet();
  const { store } = grid;
  const rows = new Rows(grid.view);
  const ids = () => rows.getRecords().map(({ id }) => id);
  rows.add([store.getAt(3), store.getAt(2)]);
  expect([ids(), rows.getBlock()?.map(({ rowIdx }) => rowIdx)]).toEqual([
    [3, 4],
    [2, 3],
  ]);
  rows.setRangeStart(3);
  rows.setRangeEnd(6);
  expect([rows.getCount(), rows.contains(store.getAt(6)), ids(), rows.clone().getCount()]).toEqual([
    5,
    true,
    [3, 4],
    5,
  ]);
  const visited: any[] = [];
  rows.eachCell(({ record }, columnIndex) => {
    visited.push(record?.id);
    return columnIndex < 4 || record?.id !== 5;
  });
  expect([...new Set(visited)]).toEqual([3, 4, 5]);
  // It drops what it leaves, whether that was selected before or not.
  rows.setRangeStart(6);
  rows.setRangeEnd(2);
  rows.setRangeEnd(5);
  rows.addRange();
  expect([ids(), marked(grid), rows.getRangeSize()]).toEqual([[6, 7], '6 7', 0]);
  rows.add(store.getAt(0));
  expect([rows.getBlock(), rows.remove([store.getAt(0), store.getAt(1)]), ids()]).toEqual([
    null,
    false,
    [6, 7],
  ]);
  rows.selectAll();
  expect([rows.isAllSelected(), ids().length]).toEqual([true, 8]);
  rows.remove(store.getAt(0));
  expect(rows.isAllSelected()).toBe(false);
});

test('selected columns', () => {
  const grid = makeSheet();
  const [, a, b, c] = grid.getVisibleColumns();
  const columns = new Columns(grid.view);
  const names = () => columns.getColumns().map(({ itemId }) => itemId);
  columns.add(c);
  columns.add(a);
  columns.add(a);
  expect([names(), columns.getBlock(), names()]).toEqual([['c', 'a'], null, ['a', 'c']]);
  columns.add(b);
  expect(columns.getBlock()?.map(({ rowIdx, column }) => `${rowIdx}${column.itemId}`)).toEqual(['0a', '7c']);
  columns.selectAll();
  columns.remove(b);
  expect([names().length, grid.getVisibleColumns().length]).toEqual([4, 5]);
});

test('selecting by code tells of every change once', () => {
  const grid = makeSheet();
  const model = grid.getSelectionModel();
  const { store } = grid;
  const [, a, b] = grid.getVisibleColumns();
  const changes = listen(
    grid,
    ['selectionchange'],
    (_grid, selection) => `${selection.type} ${selection.getCount()}`,
  );
  const onModel = listen(model, ['selectionchange']);
  const steps: [string, () => void, ...string[]][] = [
    ['', () => model.select([])],
    ['2 3', () => model.select([store.getAt(2), store.getAt(1)]), 'rows 2'],
    ['2 3 5', () => model.select(4, true), 'rows 3'],
    ['3', () => model.deselect([store.getAt(1), store.getAt(4), store.getAt(7)]), 'rows 1'],
    ['', () => model.select([]), 'rows 0'],
    ['1a 1b 2a 2b', () => model.selectCells({ row: 1, column: 2 }, [1, 0]), 'cells 4'],
    ['', () => model.deselectAll(), 'cells 0'],
    ['', () => model.deselectAll()],
    ['4', () => model.select(store.getAt(3), false, true)],
  ];
  for (const [expected, step, ...told] of steps) {
    step();
    expect([marked(grid), changes.splice(0)]).toEqual([
      expected,
      told.map((each) => `selectionchange ${each}`),
    ]);
  }
  expect([model.getSelection().length, model.isSelected(3), model.isSelected(store.getAt(0))]).toEqual([
    1,
    true,
    false,
  ]);
  onModel.length = 0;
  model.selectColumn(a);
  model.selectColumn(b, true);
  model.selectColumn(b);
  expect([held(grid).slice(0, 5), changes, onModel]).toEqual([
    '1b 2b',
    ['selectionchange columns 1', 'selectionchange columns 2', 'selectionchange columns 1'],
    [],
  ]);
  expect([model.isCellSelected(grid.view, 3, b), model.isCellSelected(grid.view, 3, 1)]).toEqual([
    true,
    false,
  ]);
  model.selectCells([1, 0], [2, 1], true);
  const copy = model.getSelected().clone();
  model.select(0);
  model.setSelected(copy);
  expect(marked(grid)).toBe('1a 1b 2a 2b');
});
