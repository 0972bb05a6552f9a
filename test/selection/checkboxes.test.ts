/*
 * Checks selection by a column of checkboxes: single boxes, the box in the header, ranges with
 * Shift, and the setting where nothing but the boxes selects. A helper builds the grid and returns
 * the model, its column and ways to click a box and read the selected ids. Much of it concerns
 * selected rows that are no longer shown: they stay at first, and whether the next choice drops
 * them depends on whether a change of data or a search has hidden them.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { BufferedStore, Store } from '../../src';
import { LiveProxy } from '../data/support/SlowProxy';
import { headers, listen, makeGrid, twoColumns } from '../grid/support';

function makeBoxes(options: object = {}, more: object = {}): any {
  const grid: any = makeGrid({ selModel: { type: 'checkboxmodel', ...options }, ...more });
  const { column } = grid.getSelectionModel();
  const box = (row: number) => grid.view.getCell(row, column);
  return {
    grid,
    column,
    model: grid.getSelectionModel(),
    // Sorted ids say what is selected, not in which order it was chosen.
    selected: () =>
      grid
        .getSelection()
        .map(({ id }: any) => id)
        .sort()
        .join(''),
    check: (row: number) => userEvent.click(box(row)),
    box,
  };
}

const held = async (key: string, act: () => Promise<unknown>) => {
  // The > in the braces leaves the key pressed, and the / releases it after the action.
  await userEvent.keyboard(`{${key}>}`);
  await act();
  await userEvent.keyboard(`{/${key}}`);
};

test('boxes take rows in and out, all else selects as ever', async () => {
  const { grid, selected, check } = makeBoxes();
  await check(1);
  await check(3);
  expect(selected()).toBe('bd');
  // The range runs from the box checked last, row 3, to row 4 and replaces what was selected, so b
  // goes.
  await held('Shift', () => check(4));
  expect(selected()).toBe('de');
  await check(3);
  expect(selected()).toBe('e');
  // The focus has gone along.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  expect(selected()).toBe('b');
  // With Control the focus moves from b to a without selecting, and Space then adds a.
  await userEvent.keyboard('{Control>}{ArrowUp}{/Control} ');
  expect(selected()).toBe('ab');
  await userEvent.click(grid.view.getCell(4, 1));
  expect(selected()).toBe('e');
});

test('the header tells whether all rows are selected, and selects them', async () => {
  const { grid, model, column, selected } = makeBoxes();
  const { store } = grid;
  const log = listen(model, ['selectionchange'], (_model, records) => records.length);
  const isOn = () => column.el.hasCls('w-grid-hd-checker-on');
  await userEvent.click(column.el.dom);
  expect([selected(), isOn(), log.splice(0)]).toEqual(['abcde', true, ['selectionchange 5']]);
  model.deselect(store.getAt(2));
  expect(isOn()).toBe(false);
  // The one unselected row is hidden, so what remains in view is fully selected.
  store.filterBy(({ id }: any) => id !== 'c');
  expect(isOn()).toBe(true);
  await userEvent.click(column.el.dom);
  store.clearFilter();
  expect([selected(), isOn()]).toEqual(['', false]);
  model.selectAll(true);
  expect(isOn()).toBe(true);
  store.add({ id: 'f' });
  expect(isOn()).toBe(false);
  // An empty list doesn't count as fully selected.
  store.removeAll();
  expect(isOn()).toBe(false);
});

test('rows that a change has hidden stay selected until somebody selects more', async () => {
  const { grid, model, column, selected, check } = makeBoxes();
  const { store } = grid;
  const log = listen(model, ['deselect'], (_model, { id }) => id);
  const approve = () => {
    for (const row of grid.getSelection()) {
      row.set('note', 'approved');
    }
  };
  const showOpen = () => store.filterBy((row: any) => row.get('note') !== 'approved');
  showOpen();
  // Two clicks put a in and out again, which is the single deselect in the log. Hidden rows leave
  // later without that event.
  await check(0);
  await check(0);
  await check(1);
  await check(2);
  approve();
  expect(selected()).toBe('bc');
  // Rejecting the edit makes c open again, so it is shown with a, d and e, while b stays hidden
  // and goes with the next check.
  store.getById('c').reject();
  store.clearFilter();
  showOpen();
  await check(0);
  expect(selected()).toBe('ac');
  approve();
  await userEvent.click(column.el.dom);
  expect([selected(), log]).toEqual(['de', ['deselect a']]);
  // A search leaves people what they have found by others.
  store.filterBy(({ id }: any) => id === 'a');
  await check(0);
  expect(selected()).toBe('ade');
});

test.each(['load', 'reload'] as const)(
  'rows that a %s has hidden leave with the next choice, those that a search hides stay',
  async (method) => {
    let approved = '';
    const note = (id: string) => (approved.includes(id) ? 'approved' : 'open');
    const proxy = new LiveProxy({ rows: () => [...'abcde'].map((id) => ({ id, name: id, note: note(id) })) });
    const store = new Store({
      fields: ['name', 'note'],
      proxy,
      filters: [{ property: 'note', value: 'open' }],
    });
    store.load();
    const { selected, check } = makeBoxes({}, { store });
    await check(0);
    await check(1);
    await check(2);
    // The rows function reads this variable when it runs, so b now comes back approved and the
    // filter drops it. Row 2 is then d.
    approved = 'b';
    store[method]();
    expect(selected()).toBe('abc');
    await check(2);
    expect(selected()).toBe('acd');
    // While people look for others, the list is loaded once more.
    store.getFilters().add({ property: 'name', value: 'e' });
    store[method]();
    // Row 0 is now e. The search hides a, c and d, and they stay selected through the load.
    await check(0);
    expect(selected()).toBe('acde');
  },
);

test('rows of another table aren’t selected by the numbers of those before, another year of the same are', () => {
  const { grid, model, selected } = makeBoxes();
  const show = (url: string, year: number) => {
    // The ids are 1 and 2 in each store, so the url has to tell another table from the same one; a
    // different year doesn't make another.
    const proxy = { type: 'ajax' as const, url, extraParams: { year } };
    grid.reconfigure(new Store({ proxy, data: [{ id: 1 }, { id: 2 }] }), twoColumns());
  };
  show('/orders', 2025);
  model.select(1);
  show('/orders', 2026);
  expect(selected()).toBe('2');
  show('/customers', 2026);
  expect(selected()).toBe('');
});

test('after a click on the box for all rows the keys go to the rows', async () => {
  const { grid, column, selected } = makeBoxes();
  await userEvent.click(column.el.dom);
  await userEvent.keyboard('{ArrowDown}');
  expect([selected(), grid.view.el.dom.contains(document.activeElement)]).toEqual(['b', true]);
});

test('only the boxes may select', async () => {
  const { grid, selected, check, box, column } = makeBoxes({ checkOnly: true });
  const said = (element: HTMLElement) =>
    document.getElementById(element.getAttribute('aria-describedby') ?? '')?.textContent;
  await userEvent.click(grid.view.getCell(2, 1));
  await userEvent.keyboard('{ArrowDown} ');
  expect(selected()).toBe('');
  await check(1);
  // The focus moves down to c without selecting it, and Space adds it.
  await userEvent.keyboard('{ArrowDown} ');
  expect(selected()).toBe('bc');
  await held('Shift', () => check(4));
  expect(selected()).toBe('cde');
  expect([said(box(1)), said(box(4)), said(column.el.dom)]).toEqual([
    'Press Space to select this row',
    'Press Space to deselect this row',
    'Press Space to select all rows',
  ]);
  // Drawing the rows again must not lose the text for a selected row's box.
  grid.view.refresh();
  expect(said(box(4))).toBe('Press Space to deselect this row');
});

test('one row at most: no box for all of them', async () => {
  const { grid, selected, check, column } = makeBoxes({ mode: 'SINGLE' });
  await check(1);
  await check(3);
  expect(selected()).toBe('d');
  await userEvent.click(column.el.dom);
  expect([selected(), column.getHeaderCheckbox()]).toEqual(['d', false]);
  await check(3);
  expect(selected()).toBe('');
  // A store that loads by pages gets no box for all rows either, even in the default mode.
  const store = new BufferedStore({ fields: ['id'], pageSize: 10 });
  const many = makeBoxes({}, { store });
  expect(many.column.getHeaderCheckbox()).toBe(false);
  grid.destroy();
  many.grid.destroy();
  store.destroy();
});

// The box column has no title, so it shows up as an empty name with its width, 24.
test.each([
  ['first', ' 24, Name 100, Place 100'],
  [1, 'Name 100,  24, Place 100'],
  ['last', 'Name 100, Place 100,  24'],
  [false, 'Name 100, Place 100'],
])('the boxes stand where they should, also beside new columns: %s', async (injectCheckbox, expected) => {
  const { grid, column, selected } = makeBoxes({ injectCheckbox });
  expect(headers(grid)).toBe(expected);
  grid.reconfigure(twoColumns());
  expect([headers(grid), grid.getSelectionModel().column === column]).toEqual([expected, true]);
  await userEvent.click(grid.view.el.dom.querySelectorAll('.w-grid-row')[1]);
  expect(selected()).toBe('b');
});
