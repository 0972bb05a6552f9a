/*
 * Checks the cell selection of a grid, where the selected cell and the position of the focus go
 * together. A helper makes the grid, logs the model's events as text and reads the marked cell
 * from the rendered page, so that model and view can be compared. The tests go through clicks,
 * keys and calls, listeners that refuse, and changes to rows and columns, also in a grid with
 * locked columns.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { makeGrid, rows, twoColumns } from '../grid/support';

const eventNames = ['beforedeselect', 'deselect', 'beforeselect', 'select'];

function makeCells(): { grid: any; model: any; take: () => string[]; marked: () => string } {
  const grid: any = makeGrid({ selModel: 'cellmodel' });
  const model = grid.getSelectionModel();
  const log: string[] = [];
  for (const name of eventNames) {
    model.on(name, (_model: any, record: any, row: number, column: number) => {
      log.push(`${name} ${record.id} ${row} ${column}`);
    });
  }
  model.on('selectionchange', (_model: any, records: any[]) => {
    log.push(`now ${records.map(({ id }) => id)}`);
  });
  return {
    grid,
    model,
    // Emptying the log with each call means that a check sees just the events since the last one.
    take: () => log.splice(0),
    marked: () =>
      [...grid.view.el.dom.querySelectorAll('.w-grid-cell-selected[aria-selected="true"]')]
        .map((cell) => `${grid.view.getRecord(cell).id} ${grid.view.getHeaderByCell(cell).text}`)
        .join(),
  };
}

test('the focused cell is the selected one', async () => {
  const { grid, model, take, marked } = makeCells();
  await userEvent.click(grid.view.getCell(1, 0));
  expect([take(), marked()]).toEqual([['beforeselect b 1 0', 'select b 1 0', 'now b'], 'b Name']);
  await userEvent.keyboard('{ArrowRight}');
  // A move within one row still deselects and selects the same record, with an empty selection
  // told in between. The row itself doesn't count as selected, hence no star.
  expect([take(), marked(), rows(grid).includes('*')]).toEqual([
    ['beforedeselect b 1 0', 'deselect b 1 0', 'now ', 'beforeselect b 1 1', 'select b 1 1', 'now b'],
    'b Place',
    false,
  ]);
  await userEvent.click(grid.view.getCell(1, 1));
  // Row 99 doesn't exist, and the cell clicked before was selected already, so neither fires an
  // event.
  model.select(model.store.getAt(99));
  expect(take()).toEqual([]);
  // A record keeps the current column, here Place, whereas a row number goes to column 0.
  model.select(grid.store.getById('d'));
  expect(marked()).toBe('d Place');
  model.select(2);
  expect([marked(), model.getCurrentPosition().row, model.getCurrentPosition().column]).toEqual([
    'c Name',
    2,
    0,
  ]);
  model.setCurrentPosition({ row: 4, column: 1 });
  expect([marked(), model.isCellSelected(grid.view, 4, 1), model.isCellSelected(grid.view, 4, 0)]).toEqual([
    'e Place',
    true,
    false,
  ]);
  grid.setSelection(null);
  expect([marked(), model.getPosition()]).toEqual(['', null]);
});

test.each(['beforeselect', 'beforedeselect'])('who is against it by "%s" keeps the cell', (name) => {
  const { model, marked } = makeCells();
  model.select(0);
  model.on(name, () => false);
  model.select(1);
  // The old cell is given up before the new one is taken. A refused deselect therefore leaves a in
  // place, while a refused select leaves nothing selected.
  const isKept = name === 'beforedeselect';
  expect([marked(), model.getPosition()?.record.id, model.getSelection().length]).toEqual(
    isKept ? ['a Name', 'a', 1] : ['', undefined, 0],
  );
});

test('the cell stays selected while rows and columns change', () => {
  const { grid, model, marked, take } = makeCells();
  const { store } = grid;
  const place = () => [marked(), model.getPosition()?.rowIdx, model.getPosition()?.colIdx];
  model.setPosition({ row: 2, column: 1 });
  take();
  store.removeAt(0);
  expect(place()).toEqual(['c Place', 1, 1]);
  store.insert(0, [{ id: 'x' }, { id: 'y' }]);
  expect(place()).toEqual(['c Place', 3, 1]);
  // Descending by name the rows begin e, d, c, so c goes from 3 to 2.
  store.sort('name', 'DESC');
  expect(place()).toEqual(['c Place', 2, 1]);
  grid.headerCt.move(1, 0);
  expect(place()).toEqual(['c Place', 2, 0]);
  store.getById('c').set('place', 7);
  expect([place(), take()]).toEqual([['c Place', 2, 0], []]);
  grid.reconfigure(twoColumns());
  // New columns make the model select the cell anew: six events, as many as a move between two
  // cells.
  expect([place(), take().length]).toEqual([['c Place', 2, 1], 6]);
  store.remove(store.getById('c'));
  expect([place(), take()]).toEqual([
    ['', undefined, undefined],
    ['beforedeselect c 2 1', 'deselect c 2 1', 'now '],
  ]);
});

test('in a locked grid the selected cell is marked when there are other columns, on either side', () => {
  const columns = (...locked: boolean[]) =>
    twoColumns().map((column, index) => ({ ...column, locked: locked[index] }));
  const grid = makeGrid({ selModel: 'cellmodel', columns: columns(true, false) });
  const marked = () => grid.el.query('.w-grid-cell-selected').map((cell: any) => cell.textContent);
  grid.getSelectionModel().select({ row: 1, column: 0 });
  expect(marked()).toEqual(['b']);
  grid.reconfigure(columns(true, false));
  expect(marked()).toEqual(['b']);
  // The Name column changes sides here, and the mark has to go with it.
  grid.reconfigure(columns(false, true));
  expect(marked()).toEqual(['b']);
});
