import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { finger, mouse } from '../../support/pointer';
import { listen } from '../support';
import { cellOf, dragOver, held, makeSheet, marked, middleOf } from './support';

const click = (grid: any, name: string, ...modifiers: ('Shift' | 'Control')[]) =>
  userEvent.click(cellOf(grid, name), { modifiers });

const clickHeader = ({ headerCt }: any, index: number, ...modifiers: ('Shift' | 'Control')[]) =>
  userEvent.click(headerCt.getVisibleGridColumns()[index].titleEl.dom, { modifiers });

test('a click selects a cell, Shift and arrows a rectangle', async () => {
  const grid = makeSheet();
  const model = grid.getSelectionModel();
  const onModel = listen(model, ['selectionchange'], (_model, records) =>
    records.map(({ id }: any) => id).join(),
  );
  const onGrid = listen(
    grid,
    ['selectionchange'],
    (owner, selection) => `${owner === grid} ${selection.type}`,
  );
  await click(grid, '3b');
  expect([marked(grid), onModel.splice(0), onGrid.splice(0)]).toEqual([
    '3b',
    ['selectionchange 3'],
    ['selectionchange true cells'],
  ]);
  await userEvent.keyboard('{Shift>}{ArrowDown}{ArrowRight}{/Shift}');
  expect([marked(grid), held(grid), onModel.splice(0)]).toEqual([
    '3b 3c 4b 4c',
    '3b 3c 4b 4c',
    ['selectionchange 3,4', 'selectionchange 3,4'],
  ]);
  await userEvent.keyboard('{Shift>}{ArrowUp}{ArrowUp}{/Shift}');
  expect(marked(grid)).toBe('2b 2c 3b 3c');
  await userEvent.keyboard('{Control>}{ArrowUp}{/Control}');
  expect(marked(grid)).toBe('2b 2c 3b 3c');
  await click(grid, '1a', 'Shift');
  expect(marked(grid)).toBe('1a 1b 2a 2b 3a 3b');
  await userEvent.keyboard('{ArrowRight}');
  expect(marked(grid)).toBe('1b');
});

test.each([
  // Browsers may tell of a quick drag by a single move.
  ['cells from the pressed one on', {}, '2b', ['4d'], '2b 2c 2d 3b 3c 3d 4b 4c 4d'],
  ['cells again that it had left', {}, '2b', ['5d', '1a'], '1a 1b 2a 2b'],
  ['rows by their numbers', {}, '2#', ['4#'], '2 3 4'],
  ['no rows that it has left', {}, '2#', ['6#', '3#'], '2 3'],
  ["rows where cells can't be selected", { cellSelect: false }, '5b', ['3c'], '3 4 5'],
  ['nothing where nothing can be', { cellSelect: false, rowSelect: false }, '1b', ['2c'], ''],
])('dragging selects %s', async (_what, selModel, from, over, expected) => {
  const grid = makeSheet(selModel);
  const changes = listen(grid, ['selectionchange']);
  await dragOver(grid, from, ...over);
  expect([marked(grid), changes.length]).toEqual([expected, expected ? 1 : 0]);
});

test('dragging selects columns where nothing else can be selected', async () => {
  const grid = makeSheet({ cellSelect: false, rowSelect: false, columnSelect: true });
  await dragOver(grid, '1b', '2c');
  expect(held(grid)).toMatch(/^1b 1c 2b 2c .* 8b 8c$/);
});

test('only the click that ends a drag is ignored', async () => {
  const grid = makeSheet();
  await dragOver(grid, '2b', '3c', '2c', '3b', '2b');
  expect(marked(grid)).toBe('2b');
  await dragOver(grid, '2b', '3c');
  await click(grid, '3c');
  expect(marked(grid)).toBe('3c');
  await dragOver(grid, '2b', '3c');
  await finger.tap(middleOf(cellOf(grid, '4d')));
  await expect.poll(() => marked(grid)).toBe('4d');
  await dragOver(grid, '2b', '3c');
  grid.getSelectionModel().setDragSelect(false);
  await click(grid, '5a');
  expect(marked(grid)).toBe('5a');
});

test('a click that comes before the release of the button leaves the drag alone', async () => {
  const grid = makeSheet();
  const changes = listen(grid, ['selectionchange']);
  await mouse.press(middleOf(cellOf(grid, '2#')));
  await mouse.move(middleOf(cellOf(grid, '3#')));
  cellOf(grid, '2#').click();
  await mouse.release(middleOf(cellOf(grid, '3#')));
  expect([held(grid), changes.length]).toEqual(['2a 2b 2c 2d 3a 3b 3c 3d', 1]);
  expect(grid.getSelectionModel().getSelection().length).toBe(2);
});

test('a drag ends wherever the button comes up, also below all that the page holds', async () => {
  const grid = makeSheet();
  await mouse.press(middleOf(cellOf(grid, '2#')));
  await mouse.move(middleOf(cellOf(grid, '4#')));
  await mouse.release([200, document.body.getBoundingClientRect().bottom + 20]);
  await mouse.move(middleOf(cellOf(grid, '3#')), { pressed: false });
  expect([marked(grid), grid.getSelection().length]).toEqual(['2 3 4', 3]);
});

test('the browser drags no marked text, which would swallow the release', async () => {
  const grid = makeSheet();
  const cell = cellOf(grid, '2b');
  const mayDrag = () => cell.dispatchEvent(new DragEvent('dragstart', { bubbles: true, cancelable: true }));
  await mouse.press(middleOf(cell));
  expect(mayDrag()).toBe(false);
  await mouse.release(middleOf(cell));
  expect(mayDrag()).toBe(true);
});

test('a press keeps the selection until the pointer reaches another cell', async () => {
  const grid = makeSheet();
  const changes = listen(grid, ['selectionchange']);
  await dragOver(grid, '1a', '2b');
  await mouse.press(middleOf(cellOf(grid, '4c')));
  expect(marked(grid)).toBe('1a 1b 2a 2b');
  await mouse.move(middleOf(cellOf(grid, '4d')));
  expect([marked(grid), changes.length]).toEqual(['4c 4d', 1]);
  await mouse.release(middleOf(cellOf(grid, '4d')));
  expect(changes.length).toBe(2);
});

test('rows are selected by numbers and check boxes', async () => {
  const grid = makeSheet({ checkboxSelect: true });
  const [boxes] = grid.headerCt.getVisibleGridColumns();
  const clickBox = (row: number) => userEvent.click(grid.view.getCell(row, boxes));
  await click(grid, '3#');
  await click(grid, '5#', 'Control');
  expect(marked(grid)).toBe('3 5');
  await clickBox(0);
  await clickBox(2);
  expect(marked(grid)).toBe('1 5');
  await click(grid, '7#', 'Shift');
  expect(marked(grid)).toBe('1 3 4 5 6 7');
  await click(grid, '2#');
  expect(marked(grid)).toBe('2');
  await userEvent.keyboard('{Shift>}{ArrowDown}{ArrowDown}{/Shift}');
  expect([marked(grid), held(grid).length]).toEqual(['2 3 4', 35]);
  const isChecked = () => boxes.el.hasCls('w-grid-hd-checker-on');
  await clickHeader(grid, 0);
  expect([marked(grid), isChecked()]).toEqual(['1 2 3 4 5 6 7 8', true]);
  await clickHeader(grid, 1);
  expect([marked(grid), isChecked()]).toEqual(['', false]);
  await click(grid, '2b');
  await userEvent.keyboard('{Control>}a{/Control}');
  expect([marked(grid), isChecked()]).toEqual(['1 2 3 4 5 6 7 8', true]);
  await userEvent.keyboard('{Control>}a{/Control}');
  expect(marked(grid)).toBe('');
});

test('headers select columns instead of sorting', async () => {
  const grid = makeSheet({ columnSelect: true });
  const columns = () => [...new Set(marked(grid).replace(/\d/g, '').split(' '))].join('');
  await clickHeader(grid, 2);
  expect([columns(), grid.store.getSorters().getCount()]).toEqual(['b', 0]);
  await clickHeader(grid, 4, 'Control');
  expect(columns()).toBe('bd');
  await clickHeader(grid, 4);
  expect(columns()).toBe('b');
  await clickHeader(grid, 4);
  await clickHeader(grid, 2, 'Shift');
  expect([columns(), held(grid).slice(0, 11)]).toEqual(['bcd', '1b 1c 1d 2b']);
  grid.getSelectionModel().setColumnSelect(false);
  await clickHeader(grid, 2);
  expect([marked(grid), grid.store.getSorters().getCount()]).toEqual(['', 1]);
});
