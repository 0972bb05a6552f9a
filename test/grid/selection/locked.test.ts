import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { mouse } from '../../support/pointer';
import { makeNumbers } from '../support';
import { cellOf, dragOver, held, makeSheet, marked, middleOf } from './support';

const makeLocked = (selModel: object = {}) => {
  const column = (name: string, locked = false) => ({
    text: name,
    dataIndex: name,
    itemId: name,
    width: 60,
    locked,
  });
  return makeSheet(selModel, { columns: [column('a', true), column('b', true), column('c'), column('d')] });
};

test('the columns of the model are locked', () => {
  const grid = makeLocked({ checkboxSelect: true });
  const locked = () =>
    grid.lockedGrid.getVisibleColumns().map((column: any) => column.itemId ?? column.wtype);
  expect(locked()).toEqual(['checkcolumn', 'rownumberer', 'a', 'b']);
  grid.reconfigure([{ text: 'c', dataIndex: 'c', itemId: 'c' }]);
  expect(locked()).toEqual(['checkcolumn', 'rownumberer']);
});

test('ranges cross from the locked columns to the others', async () => {
  const grid = makeLocked({ checkboxSelect: true });
  await userEvent.click(cellOf(grid, '2d'));
  expect([marked(grid), held(grid)]).toEqual(['2d', '2d']);
  await dragOver(grid, '2b', '3c');
  expect([marked(grid).split(' ').toSorted().join(' '), held(grid)]).toEqual(['2b 2c 3b 3c', '2b 2c 3b 3c']);
  await userEvent.keyboard('{Shift>}{ArrowRight}{ArrowUp}{/Shift}');
  expect(held(grid)).toBe('2b 2c 2d');
  await dragOver(grid, '4#', '6d');
  expect([
    marked(grid),
    grid.view.lockedView.el.dom.querySelectorAll('.w-grid-item-selected').length,
  ]).toEqual(['4 5 6', 3]);
});

test('rows that scroll by below the pointer are selected, whichever half the drag began in', async () => {
  const [a, b] = [
    { dataIndex: 'id', itemId: 'a', locked: true },
    { dataIndex: 'name', itemId: 'b' },
  ];
  const grid = makeSheet({}, { store: makeNumbers(500), columns: [a, b] });
  const end = middleOf(cellOf(grid, '5b'));
  await mouse.press(middleOf(cellOf(grid, '2a')));
  await mouse.move(end);
  const { rowIdx } = grid.getSelectionModel().getSelected().endCell;
  for (const top of [24, 48, 240]) {
    grid.getScrollable().scrollTo(null, top);
    await expect.poll(() => grid.getSelectionModel().getSelected().endCell.rowIdx).toBe(rowIdx + top / 24);
  }
  await mouse.release(end);
});

test('what is pulled to the edge brings the next columns into view, from the locked ones as well', async () => {
  const column = (itemId: string) => ({ text: itemId, dataIndex: itemId, itemId, width: 100 });
  const columns = [{ ...column('a'), locked: true }, ...[...'bcd'].map(column)];
  const grid = makeSheet({ extensible: 'xy' }, { columns, width: 300 });
  const { dom } = grid.normalGrid.view.el;
  const edge = (y: number): [number, number] => [dom.getBoundingClientRect().right - 8, y];
  const end = dom.scrollWidth - dom.clientWidth;
  const [x, y] = middleOf(cellOf(grid, '2a'));
  await mouse.press([x, y]);
  await mouse.move([x + 20, y]);
  await mouse.move(edge(y));
  await expect.poll(() => dom.scrollLeft).toBe(end);
  await mouse.release(edge(y));
  await expect.poll(() => held(grid)).toBe('2a 2b 2c 2d');

  grid.normalGrid.view.scrollTo(0, null);
  grid.getSelectionModel().selectCells([2, 1], [2, 1]);
  const handle = grid.el.dom.querySelector('.w-ssm-extender-drag-handle');
  await expect.poll(() => handle.offsetParent).not.toBe(null);
  await mouse.press(middleOf(handle));
  await mouse.move(edge(y));
  await expect.poll(() => dom.scrollLeft).toBe(end);
  // The frame doesn't cover the locked columns.
  const frame = grid.el.dom.querySelector('.w-ssm-extender-mask');
  const { left } = dom.getBoundingClientRect();
  await expect.poll(() => frame.getBoundingClientRect().left).toBeGreaterThanOrEqual(left);
  await mouse.release(edge(y));
  expect(held(grid)).toBe('2b 2c 2d');
});
