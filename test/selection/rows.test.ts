/*
 * Checks how rows are selected in grids and trees by mouse, keys and calls to the model. The rows
 * helper prints the grid as text with a star behind each selected row, so an expected string shows
 * the whole state at once. Other tests ask the model itself: for neighbours of the selection in a
 * long list, and for nodes whose branch closes, is filtered, moves or leaves.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CheckboxModel, Dova, RowModel, TreeSelectionModel, TreeStore } from '../../src';
import { listen, makeGrid, makeNumbers, makeStore, rows } from '../grid/support';

const ids = (model: any): string =>
  model
    .getSelection()
    .map(({ id }: any) => id)
    .sort()
    .join(' ');

const click = (grid: any, row: number, column: number, options?: object) =>
  userEvent.click(grid.view.getCell(row, column), options);

test('rows are selected by clicks and keys, and stay so when the focus moves along them', async () => {
  const grid = makeGrid({ multiSelect: true });
  const log = listen(grid, ['selectionchange'], (_model, records) => records.length);
  await click(grid, 1, 0);
  // Each set of keys starts from the focus left by the one before. Control moves the focus from d
  // to c and Space takes c out; End goes to the last cell of that row, so ArrowRight goes on to d.
  for (const [keys, expected] of [
    ['{ArrowRight}{ArrowLeft}', 'a 1, b 2*, c 3, d 4, e 5'],
    ['{Shift>}{ArrowDown}{ArrowDown}{/Shift}', 'a 1, b 2*, c 3*, d 4*, e 5'],
    ['{Control>}{ArrowUp}{ArrowRight}{/Control} ', 'a 1, b 2*, c 3, d 4*, e 5'],
    ['{End}{ArrowRight}', 'a 1, b 2, c 3, d 4*, e 5'],
    ['{Control>}a{/Control}', 'a 1*, b 2*, c 3*, d 4*, e 5*'],
    ['{Control>}{Home}{/Control}', 'a 1*, b 2*, c 3*, d 4*, e 5*'],
  ] as const) {
    await userEvent.keyboard(keys);
    expect(rows(grid), keys).toBe(expected);
  }
  // The click, two Shift steps, Space, the step to d and Control with a make six. Moves within a
  // row or with Control fire nothing.
  expect(log.length).toBe(6);
  await click(grid, 2, 0, { button: 'right' });
  await userEvent.click(grid.view.el.dom, { position: { x: 250, y: 160 } });
  expect(rows(grid)).toBe('a 1*, b 2*, c 3*, d 4*, e 5*');
  // Fetched before the edit, so the check is that this very element is still marked afterwards.
  const row = grid.view.getRow(2);
  grid.store.getAt(2).set('name', 'C');
  expect([rows(grid).includes('C 3*'), row.getAttribute('aria-selected')]).toEqual([true, 'true']);
});

test('on a Mac Command adds to the selection, and Ctrl makes a click that of the right button', async () => {
  const { isMac } = Dova;
  // Dova is shared, so the finally block must put the old value back even when a check fails.
  Object.assign(Dova, { isMac: true });
  try {
    const grid = makeGrid({ multiSelect: true });
    await click(grid, 0, 0);
    await click(grid, 2, 0, { modifiers: ['Meta'] });
    expect(rows(grid)).toBe('a 1*, b 2, c 3*, d 4, e 5');
    const cell = grid.view.getCell(1, 0);
    // Dispatched by hand, so that Ctrl comes with both events. A Command click would have added b
    // to a and c; here b alone ends up selected.
    cell.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, ctrlKey: true }));
    cell.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, ctrlKey: true }));
    expect(rows(grid)).toBe('a 1, b 2*, c 3, d 4, e 5');
    await userEvent.keyboard('{Meta>}a{/Meta}');
    expect(rows(grid)).toBe('a 1*, b 2*, c 3*, d 4*, e 5*');
  } finally {
    Object.assign(Dova, { isMac });
  }
});

test('one model shows its rows in all views, and tells of them once', () => {
  const store = makeStore();
  const first = makeGrid({ store });
  const model = first.getSelectionModel();
  const second = makeGrid({ store, selModel: model });
  const log = listen(model, ['beforeselect', 'select'], (_model, record, index) => `${record.id} ${index}`);
  model.select(store.getAt(1));
  expect([rows(first), rows(second), log]).toEqual([
    'a 1, b 2*, c 3, d 4, e 5',
    'a 1, b 2*, c 3, d 4, e 5',
    ['beforeselect b 1', 'select b 1'],
  ]);
});

test('the rows beside the selected ones are found wherever they are', () => {
  const store = makeNumbers(2000);
  const grid = makeGrid({ store, multiSelect: true });
  const model = grid.getSelectionModel();
  expect([model.selectNext(), model.selectPrevious()]).toEqual([false, false]);
  // Neighbours go by place in the store, not by the order given. Ids are one more than the index,
  // so 1502 follows the last, 1501, and 1200 precedes the first, 1201.
  model.select([store.getAt(1500), store.getAt(1200), store.getAt(1300)]);
  expect([model.selectNext(true), model.selectPrevious(true), ids(model)]).toEqual([
    true,
    true,
    '1200 1201 1301 1501 1502',
  ]);
  // Downwards the first selected row is 1502, and the one before it is 1503.
  store.sort('id', 'DESC');
  expect([model.selectPrevious(), ids(model)]).toEqual([true, '1503']);
  model.select(store.getAt(1999));
  expect([model.selectNext(), ids(model)]).toEqual([false, '1']);
});

test.each([TreeSelectionModel, RowModel, CheckboxModel])(
  'nodes of a tree leave the selection with the branch that they are in, not when it closes: %o',
  (Selection) => {
    const store: any = new TreeStore({
      fields: ['id'],
      root: {
        id: 'root',
        expanded: true,
        children: [
          { id: 'a', expanded: true, children: [{ id: 'a1', leaf: true }] },
          { id: 'b', expanded: true, children: [{ id: 'b1', leaf: true }] },
        ],
      },
    });
    const model: any = new Selection({ store, mode: 'MULTI' });
    const log = listen(model, ['deselect'], (_model, record) => record.id);
    const [a, b] = ['a', 'b'].map((id) => store.getNodeById(id));
    model.select([a, a.firstChild, b.firstChild]);
    a.collapse();
    b.collapse();
    model.select(b, true);
    // The second argument keeps this silent, which is why the log below has no b.
    model.deselect(b, true);
    store.filterBy(({ id }: any) => id !== 'b');
    store.clearFilter();
    expect(ids(model)).toBe('a a1 b1');
    // Moving a under b isn't a removal. When b goes afterwards, it takes a and a1 along as well as
    // b1.
    b.appendChild(a);
    expect(ids(model)).toBe('a a1 b1');
    b.remove();
    expect([ids(model), log]).toEqual(['', ['deselect b1', 'deselect a', 'deselect a1']]);
    model.destroy();
    store.destroy();
  },
);

test.each([
  [false, 'a 1, b 2, c 3, d 4, e 5'],
  [true, 'a 1, b 2*, c 3, d 4, e 5'],
])('clicks that open a node select it only when asked to: %s', async (selectOnExpanderClick, expected) => {
  const grid = makeGrid({
    selModel: { type: 'treemodel', selectOnExpanderClick },
    viewConfig: { expanderSelector: '.expander' } as object,
    columns: [
      { text: 'Name', dataIndex: 'name', renderer: (name: string) => `<i class="expander">${name}</i>` },
      { text: 'Place', dataIndex: 'place' },
    ],
  });
  await userEvent.click(grid.view.el.dom.querySelectorAll('.expander')[1]);
  expect(rows(grid)).toBe(expected);
  // Elsewhere in the row a click selects with either setting.
  await click(grid, 2, 1);
  expect(rows(grid)).toBe('a 1, b 2, c 3*, d 4, e 5');
});
