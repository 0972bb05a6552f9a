import { expect, test } from 'vitest';
import { finger, mouse } from '../../support/pointer';
import { listen } from '../support';
import { cellOf, held, makeSheet, marked, middleOf } from './support';

const handleOf = (grid: any): HTMLElement => grid.el.dom.querySelector('.w-ssm-extender-drag-handle');
const maskOf = (grid: any): HTMLElement => grid.el.dom.querySelector('.w-ssm-extender-mask');

/** Pulls the handle to a cell, and lets it go unless told otherwise. */
async function extendTo(grid: any, name: string, release = true): Promise<void> {
  const to = middleOf(cellOf(grid, name));
  await mouse.press(middleOf(handleOf(grid)));
  await mouse.move([to[0] - 2, to[1] - 2]);
  await mouse.move(to);
  if (release) {
    await mouse.release(to);
  }
}

test('the handle stands on the corner of a block', () => {
  const grid = makeSheet({}, { height: 160, width: 240 });
  const model = grid.getSelectionModel();
  const corner = () => {
    const { offsetParent } = handleOf(grid);
    const [x, y] = middleOf(handleOf(grid));
    const box = cellOf(grid, '2b').getBoundingClientRect();
    return offsetParent && [Math.round(x - box.right), Math.round(y - box.bottom)];
  };
  model.selectCells([1, 0], [2, 1]);
  expect(corner()).toEqual([0, 0]);
  grid.down('#a').setWidth(80);
  expect(corner()).toEqual([0, 0]);
  model.select([grid.store.getAt(0), grid.store.getAt(2)]);
  expect(corner()).toBe(null);
  model.selectCells([1, 0], [2, 1]);
  model.setExtensible(false);
  expect(handleOf(grid)).toBe(null);
  model.setExtensible('y');
  expect([corner(), grid.el.dom.querySelectorAll('.w-ssm-extender-drag-handle').length]).toEqual([[0, 0], 1]);
});

test('pulling the handle shows an area, letting it go selects that', async () => {
  const grid = makeSheet();
  const model = grid.getSelectionModel();
  const proposals = listen(grid, ['selectionextenderdrag'], (_grid, _selection, extension) =>
    extension ? `${extension.type} ${extension[extension.type]}` : '-',
  );
  const changes = listen(grid, ['selectionchange']);
  model.selectCells([2, 2], [3, 3], true);
  model.updateSelectionExtender();
  await extendTo(grid, '6b', false);
  const [mask, first, last] = [maskOf(grid), cellOf(grid, '5b'), cellOf(grid, '6c')].map((each) =>
    each.getBoundingClientRect(),
  );
  expect(
    [mask?.left, mask?.top, mask?.right, mask?.bottom].map((side) => Math.round(side as number)),
  ).toEqual([first?.left, first?.top, last?.right, last?.bottom].map((side) => Math.round(side as number)));
  await mouse.release(middleOf(cellOf(grid, '6b')));
  expect([held(grid), marked(grid), maskOf(grid).offsetWidth, changes.length]).toEqual([
    '3b 3c 4b 4c 5b 5c 6b 6c',
    '3b 3c 4b 4c 5b 5c 6b 6c',
    0,
    1,
  ]);
  await extendTo(grid, '1c');
  expect(held(grid).split(' ').length).toBe(12);
  await extendTo(grid, '3d');
  expect([held(grid).split(' ').length, proposals.at(-1)]).toEqual([18, 'selectionextenderdrag columns 1']);
  grid.on('beforeselectionextend', () => false);
  model.selectCells([1, 0], [1, 0]);
  await extendTo(grid, '3a');
  expect(marked(grid)).toBe('1a');
});

test('a finger can pull the handle', async () => {
  const grid = makeSheet();
  grid.getSelectionModel().selectCells([1, 0], [1, 0]);
  await finger.press(middleOf(handleOf(grid)));
  await finger.move(middleOf(cellOf(grid, '2a')));
  await finger.move(middleOf(cellOf(grid, '3a')));
  await finger.release();
  expect(held(grid)).toBe('1a 2a 3a');
});

test('a grid that goes while its handle is pulled fills nothing', async () => {
  const grid = makeSheet({}, { plugins: 'selectionreplicator' });
  const { store } = grid;
  grid.getSelectionModel().selectCells([1, 0], [1, 0]);
  await extendTo(grid, '3a', false);
  const to = middleOf(cellOf(grid, '3a'));
  grid.destroy();
  await mouse.release(to);
  expect(store.getAt(2).get('a')).toBe('3a');
});

/** Selects cells of the columns a and b, has them extended to a row, and answers what the rows hold then. */
async function fill(data: object[], rows: [first: number, last: number], to: string) {
  const grid = makeSheet({}, { plugins: 'selectionreplicator' });
  const { store } = grid;
  store.loadData(data.map((row, index) => ({ id: index + 1, ...row })));
  grid.getSelectionModel().selectCells([1, rows[0]], [2, rows[1]]);
  await extendTo(grid, to);
  grid.destroy();
  return store.getRange().map((record: any) => `${record.get('a')} ${record.get('b')}`);
}

test('the replicator copies one row and continues several', async () => {
  const rows = [{ a: 3, b: 'x' }, {}, {}, { a: 9 }];
  expect(await fill(rows, [0, 0], '3a')).toEqual(['3 x', '3 x', '3 x', '9 undefined']);
  const series = [{}, {}, { a: '10', b: '' }, { a: '12', b: '' }, {}, {}];
  expect((await fill(series, [2, 3], '6a')).slice(4)).toEqual(['14 undefined', '16 undefined']);
  expect((await fill(series, [2, 3], '1a')).slice(0, 2)).toEqual(['6 undefined', '8 undefined']);
});

test('rows that are sorted by what is filled in get their own values all the same', async () => {
  const grid = makeSheet({}, { plugins: 'selectionreplicator' });
  const { store } = grid;
  store.loadData([9, 8, 7, 3, 2, 1].map((a, index) => ({ id: index + 1, a })));
  store.sort('a', 'DESC');
  grid.getSelectionModel().selectCells([1, 3], [1, 4]);
  // 3, 2, then 1, which is to be one less than 2; upwards 4, 5 and 6 take the places of 7, 8 and 9.
  await extendTo(grid, '1a');
  const values = Object.fromEntries(store.getRange().map((record: any) => [record.id, record.get('a')]));
  expect(values).toEqual({ 1: 6, 2: 5, 3: 4, 4: 3, 5: 2, 6: 1 });
});
