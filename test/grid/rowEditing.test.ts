/*
 * Tests the editing of whole rows: an editor with fields for the columns lies over the row, and
 * RowEditing opens, moves, commits or cancels it. makeEditable builds the grid and logs four edit
 * events with the record's id; fields writes the editor as one line of text, and distance compares
 * its fields with the cells below. An edit goes from beforeedit through validateedit to edit, or
 * can end in canceledit. Listeners can refuse at the first two steps, and typed values reach the
 * record on commit.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { RowEditing } from '../../src';
import { Journal } from '../data/support/Journal';
import { focusIn } from './focus';
import { listen, makeGrid, makeNumbers, makeStore, rows } from './support';

/**
 * New objects for every grid, as a grid may keep what it gets. Id has no editor, so it appears in
 * the row as text and the Tab key skips it.
 */
const columns = () => [
  { text: 'Name', dataIndex: 'name', itemId: 'name', editor: { wtype: 'textfield', allowBlank: false } },
  { text: 'Id', dataIndex: 'id', itemId: 'id' },
  { text: 'Place', dataIndex: 'place', itemId: 'place', editor: 'numberfield' },
  { text: 'Note', dataIndex: 'note', itemId: 'note', editor: 'textfield' },
];

function makeEditable(plugin: any = {}, options: any = {}) {
  const editing: any = new RowEditing(plugin);
  const grid = makeGrid({ plugins: [editing], columns: columns() as never, ...options });
  const names = ['beforeedit', 'validateedit', 'edit', 'canceledit'];
  const events = listen(grid, names, (_plugin, { record }) => record.id);
  return { editing, grid, events };
}

/** The fields from left to right, with that in brackets which has the focus: "[a] a 1 -". */
function fields({ editor }: any): string {
  // Sorted by position on the screen, since the editor's own order need not match it once columns
  // have moved.
  const shown = editor.getFields().filter((field: any) => !field.hidden);
  const byPlace = shown.sort((a: any, b: any) => a.el.getX() - b.el.getX());
  return byPlace
    .map((field: any) => {
      // Fields without an input have no value, so their text content is read; an empty string from
      // either becomes a dash.
      const text = (field.inputEl.dom.value ?? field.inputEl.dom.textContent) || '-';
      return field.el.contains(document.activeElement) ? `[${text}]` : text;
    })
    .join(' ');
}

/** How far the editor's fields are from the cells of a record. */
function distance({ editor }: any, { view }: any, record: any): number[] {
  const shown = editor.getFields().filter((field: any) => !field.hidden);
  return shown.map((field: any) => {
    const [box, cell] = [field.el.dom, view.getCell(record, field.column)].map((node) =>
      node.getBoundingClientRect(),
    );
    return Math.abs(box.left - cell.left) + Math.abs(box.top - cell.top);
  });
}

test('a row is edited from the keyboard', async () => {
  const { editing, grid, events } = makeEditable();
  await userEvent.dblClick(grid.view.getCell(0, 2));
  expect(fields(editing)).toBe('a a [1] -');
  await userEvent.keyboard('{Tab}x');
  expect(fields(editing)).toBe('a a 1 [x]');
  // From note, two steps back lead to place and then to name, past Id. The text of name is
  // selected on arrival, so b replaces a.
  await userEvent.keyboard('{Shift>}{Tab}{Tab}{/Shift}b');
  expect(fields(editing)).toBe('[b] a 1 x');
  expect(distance(editing, grid, grid.store.getAt(0))).toEqual([0, 0, 0, 0]);
  let values: any;
  editing.on('validateedit', (_plugin: any, context: any) => {
    values = [context.newValues, context.originalValues];
  });
  await userEvent.keyboard('{Enter}');
  expect(values).toEqual([
    { name: 'b', id: 'a', place: 1, note: 'x' },
    { name: 'a', id: 'a', place: 1, note: undefined },
  ]);
  expect(rows(grid)).toMatch(/^b a 1 x\*,/);
  // The focus returns to the cell of the field used last, so the arrow key goes on from there to
  // row b.
  expect(document.activeElement).toBe(grid.view.getCell(0, 0));
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(fields(editing)).toBe('[b] b 2 -');
  await userEvent.keyboard('x{Escape}');
  expect(document.activeElement).toBe(grid.view.getCell(1, 0));
  expect(events).toEqual(['beforeedit a', 'validateedit a', 'edit a', 'beforeedit b', 'canceledit b']);
});

test('columns and rows can change while somebody types', async () => {
  const group = { text: 'Group', itemId: 'group', columns: columns().slice(0, 2) };
  const { editing, grid } = makeEditable({}, { columns: [group, ...columns().slice(2)], height: 300 });
  const { headerCt, store, view } = grid;
  const getRecord = () => store.getById('c');
  // Copies of the data take the place of the old ones under the same ids, which is why getRecord
  // looks the record up anew.
  const reload = () => store.loadData(store.getRange().map(({ data }: any) => ({ ...data })));
  editing.startEdit(2, 2);
  await userEvent.keyboard('7');
  const input = document.activeElement as HTMLInputElement;
  const note = grid.down('#note');
  // The steps build on one another, so their order matters. Through all of them the input must
  // stay the same element and keep its 37 and the focus; the 5 typed at the end gives 375. The
  // inserted column on place shows the record's 3, not the text being typed, and the untouched
  // note takes over a change of the record.
  const changes: [string, () => unknown, string][] = [
    ['a group moves', () => headerCt.move(0, 1), '[37] c c -'],
    ['a column moves', () => headerCt.move(note, 0), '- [37] c c'],
    ['a column is hidden', () => note.hide(), '[37] c c'],
    ['and shown', () => note.show(), '- [37] c c'],
    ['a column is resized', () => note.setWidth(50), '- [37] c c'],
    [
      'one comes',
      () => headerCt.insert(0, { text: 'New', dataIndex: 'place', editor: 'textfield' }),
      '3 - [37] c c',
    ],
    ['and goes', () => headerCt.remove(headerCt.items.first()), '- [37] c c'],
    ['the rows are sorted', () => store.sort('name', 'DESC'), '- [37] c c'],
    ['rows come', () => store.insert(0, { id: 'z', name: 'z' }), '- [37] c c'],
    ['all rows are drawn anew', () => view.refreshView(), '- [37] c c'],
    ['another field changes', () => getRecord().set('note', 'new'), 'new [37] c c'],
    ['the data are loaded anew', reload, 'new [37] c c'],
  ];
  for (const [what, act, expected] of changes) {
    act();
    expect([fields(editing), document.activeElement === input], what).toEqual([expected, true]);
    expect(Math.max(...distance(editing, grid, getRecord())), what).toBeLessThan(1);
  }
  await userEvent.keyboard('5{Enter}');
  expect(getRecord().data).toMatchObject({ id: 'c', name: 'c', place: 375, note: 'new' });
});

test('what happens to an edit when that of another row starts', () => {
  // A case holds the plug-in's options, the text put into row a, the events after its beforeedit
  // and its name at the end. An unchanged text closes without canceledit; an empty one isn't
  // allowed, so with autoUpdate the edit stays at a.
  const cases: [object, string, string[], string][] = [
    [{}, 'x', ['canceledit a', 'beforeedit b'], 'a'],
    [{}, 'a', ['beforeedit b'], 'a'],
    [{ autoUpdate: true }, 'x', ['validateedit a', 'edit a', 'beforeedit b'], 'x'],
    [{ autoUpdate: true }, '', ['validateedit a'], 'a'],
    [{ autoCancel: false }, 'x', [], 'a'],
    [{ autoCancel: false, errorSummary: false }, 'x', ['beforeedit b'], 'a'],
  ];
  for (const [options, typed, expected, name] of cases) {
    const { editing, grid, events } = makeEditable(options);
    editing.startEdit(0, 0);
    grid.columns[0].getEditor().setValue(typed);
    editing.startEdit(1, 0);
    const what = JSON.stringify([options, typed]);
    expect([events.slice(1), grid.store.getById('a').get('name')], what).toEqual([expected, name]);
    expect(editing.context.record.id, what).toBe(expected.includes('beforeedit b') ? 'b' : 'a');
    if (!expected.length) {
      expect(editing.editor.tooltip.el.dom.textContent).toContain(
        'You need to commit or cancel your changes',
      );
    }
    grid.destroy();
  }
});

test('what is wrong keeps the row open and is listed', async () => {
  const { editing, grid, events } = makeEditable();
  let isVetoed = true;
  // The listener refuses while isVetoed is set, so even valid input leaves the row open on Enter.
  grid.on('validateedit', (_plugin: any, context: any) => {
    context.cancel = isVetoed;
  });
  grid.columns[0].getEditor().validator = (text: string) => text !== '<b>' || 'No <b> here';
  editing.startEdit(0, 0);
  // The validator refuses the complete tag. Backspace later takes off its last character, and what
  // is left is valid and is stored in the end.
  await userEvent.keyboard('{Control>}a{/Control}<b>{Enter}');
  const { editor } = editing;
  const update = editor.down('#update');
  await expect.poll(() => [editing.editing, update.disabled]).toEqual([true, true]);
  expect(editor.tooltip.el.dom.querySelector('li').textContent).toBe('Name: No <b> here');
  await userEvent.keyboard('{Backspace}');
  await expect.poll(() => [editor.tooltip.isVisible(), update.disabled]).toEqual([false, false]);
  await userEvent.keyboard('{Enter}');
  expect(editing.editing).toBe(true);
  isVetoed = false;
  await userEvent.click(update.el.dom);
  expect([events.at(-1), grid.store.getAt(0).get('name')]).toEqual(['edit a', '<b']);
});

test('a shortcut finds in the record what the listeners accept', async () => {
  const found: unknown[] = [];
  const look = () => found.push(grid.store.getAt(0).get('name'));
  const { editing, grid } = makeEditable({}, { keyMap: { 'CTRL+S': look } });
  editing.on('validateedit', (_plugin: any, context: any) => {
    context.cancel = context.newValues.name === 'ax';
  });
  editing.startEdit(0, 0);
  // The typed text is written before the shortcut's handler runs: ax is refused, so the handler
  // finds a, while axy is accepted. Escape still brings back a, the name from before the edit.
  await userEvent.keyboard('x{Control>}s{/Control}y{Control>}s{/Control}{Escape}');
  expect([...found, grid.store.getAt(0).get('name')]).toEqual(['a', 'axy', 'a']);
});

test('what is typed goes along with a row that others move', async () => {
  for (const count of [10, 60]) {
    const store = makeNumbers(count);
    store.sort('place');
    const { editing, grid } = makeEditable({}, { store });
    editing.startEdit(3, 0);
    await userEvent.keyboard('x');
    // In a store sorted by place, this change can move row 4 while its editor is open; x and y
    // must end up in the same record.
    store.getById(4).set({ place: 5 }, { commit: true });
    await userEvent.keyboard('y{Enter}');
    expect([store.getById(4).get('name'), focusIn(grid)]).toEqual(['4xy', '4 name']);
  }
});

test('the editor can be seen on a page that has been scrolled', () => {
  const { editing, grid } = makeEditable({}, { style: { margin: '500px 0 3000px' } });
  grid.el.dom.scrollIntoView();
  editing.startEdit(1, 0);
  const { left, top } = (document.activeElement as HTMLElement).getBoundingClientRect();
  // elementFromPoint returns the topmost element, so this fails if something covers the field or
  // if it lies outside the window.
  expect(document.elementFromPoint(left + 5, top + 5)).toBe(document.activeElement);
  expect(distance(editing, grid, grid.store.getAt(1))).toEqual([0, 0, 0, 0]);
});

test('the editor lies over its row when the grid has slid open again', async () => {
  const { editing, grid } = makeEditable({}, { title: 'Letters', collapsible: true, animCollapse: 50 });
  editing.startEdit(1, 0);
  for (const method of ['collapse', 'expand']) {
    const ends = new Promise((done) => grid.on(method, done, null, { single: true }));
    grid[method]();
    await ends;
  }
  expect(distance(editing, grid, grid.store.getAt(1))).toEqual([0, 0, 0, 0]);
});

test('the editor waits for a row that is out of sight, and leaves with its record', async () => {
  const store = makeNumbers(1000);
  const { editing, grid, events } = makeEditable({}, { store });
  editing.startEdit(3, 0);
  await userEvent.keyboard('x');
  grid.ensureVisible(900);
  grid.view.refreshView();
  // Row 900 is far enough away for the edited row to leave the drawn ones, and the editor is kept
  // aside without losing the focus. Typing y brings the row back and lands in the same field,
  // which gives 4xy.
  await expect.poll(() => editing.editor._cachedNode).toBe(true);
  await userEvent.keyboard('y');
  await expect.poll(() => editing.editor._cachedNode).toBe(false);
  expect(fields(editing)).toBe('[4xy] 4 - -');
  await expect.poll(() => Math.max(...distance(editing, grid, store.getAt(3)))).toBe(0);
  store.filter('id', 5);
  await null;
  expect([editing.editing, events.at(-1)]).toEqual([false, 'canceledit 4']);
  store.clearFilter();
  editing.startEdit(3, 0);
  grid.ensureVisible(900);
  await expect.poll(() => editing.editor._cachedNode).toBe(true);
  editing.cancelEdit();
  // The edit before this was cancelled while its editor was kept aside; a new one has to bring the
  // editor back into sight.
  editing.startEdit(3, 0);
  const { left, top } = editing.editor.activeField.el.dom.getBoundingClientRect();
  expect(editing.editor.el.dom.contains(document.elementFromPoint(left + 9, top + 9))).toBe(true);
  store.removeAt(3);
  await null;
  expect([editing.editing, grid.el.dom.contains(document.activeElement)]).toEqual([false, true]);
});

test('Tab leads from row to row, also where ending an edit sorts them', async () => {
  const store = makeStore('abcde', { sorters: 'place' });
  const { editing, grid } = makeEditable({ autoUpdate: true }, { store });
  // Refusing c makes Tab go on from b to d, and Shift+Tab go back from d to b.
  grid.on('beforeedit', (_plugin: any, { record }: any) => record.id !== 'c');
  editing.startEdit(0, 2);
  // The 0 behind the 1 makes place 10, which sorts a to the end. The next row is b, the neighbour
  // from before the sort, not what follows a now.
  await userEvent.keyboard('0{Tab}{Tab}');
  expect([fields(editing), rows(grid)]).toEqual(['[b] b 2 -', expect.stringMatching(/e e 5 .*, a a 10 /)]);
  expect(String(getSelection())).toBe('b');
  await userEvent.keyboard('{Tab}{Tab}{Tab}');
  expect(fields(editing)).toBe('[d] d 4 -');
  await userEvent.keyboard('{Shift>}{Tab}{Tab}{/Shift}');
  expect(fields(editing)).toBe('b b [2] -');
});

test('cells that are no fields show what the grid shows, as text', () => {
  const markup = '<img src=x>';
  const { editing, grid } = makeEditable(
    {},
    {
      columns: [
        { dataIndex: 'name', editor: 'textfield' },
        { dataIndex: 'note', itemId: 'note' },
        { dataIndex: 'place', renderer: (value: number) => `<b>No. ${value}</b>` },
      ],
    },
  );
  grid.store.getAt(0).set('note', markup);
  editing.startEdit(0, 0);
  // Note has markup in its value, place in the result of its renderer: the first appears as it is,
  // the second without its tags. The search for an img element makes sure that the value was not
  // parsed as HTML.
  expect(fields(editing)).toBe(`[a] ${markup} No. 1`);
  expect(editing.editor.el.dom.querySelector('img')).toBe(null);
});

test("rows that people can't scroll are edited, also in columns out of sight", async () => {
  const { editing, grid } = makeEditable({}, { scrollable: false, width: 250 });
  const note = grid.down('#note');
  await userEvent.dblClick(grid.view.getCell(1, 0));
  await userEvent.keyboard('x{Tab}{Tab}y');
  expect(fields(editing)).toBe('bx b 2 [y]');
  // The focus in note scrolls the columns although people can't; header, cells and editor must end
  // up at the same place.
  await expect.poll(() => note.el.getRight()).toBeLessThanOrEqual(grid.el.getRight());
  expect(grid.view.getCell(1, note).getBoundingClientRect().left).toBe(note.el.getX());
  expect(Math.max(...distance(editing, grid, grid.store.getAt(1)))).toBeLessThan(1);
  await userEvent.keyboard('{Enter}');
  expect(rows(grid)).toContain('bx b 2 y');
});

test('listeners get what was typed, though other columns only show the same field', async () => {
  const places: unknown[] = [];
  const place = { dataIndex: 'place', editor: 'numberfield' };
  const { editing, grid } = makeEditable(
    {},
    { columns: [{ dataIndex: 'place' }, place, { dataIndex: 'place' }] },
  );
  // Three columns share place, and two of them just show the record's 1. The typed 12 has to win
  // over these.
  grid.on('validateedit', (_plugin: any, { newValues, originalValues }: any) =>
    places.push(originalValues.place, newValues.place),
  );
  editing.startEdit(0, 1);
  await userEvent.keyboard('2{Enter}');
  expect([...places, grid.store.getAt(0).get('place')]).toEqual([1, 12, 12]);
});

test('the Tab key passes by controls that are only shown', async () => {
  const { editing, grid } = makeEditable(
    {},
    { columns: [...columns().slice(0, 1), { wtype: 'checkcolumn', dataIndex: 'note', itemId: 'note' }] },
  );
  editing.startEdit(0, 0);
  await userEvent.keyboard('{Tab}');
  // The checkbox in the editor is shown but can't be reached by key, so Tab leads straight to the
  // name of row b.
  expect([editing.context.record.id, document.activeElement]).toEqual([
    'b',
    grid.down('#name').field.inputEl.dom,
  ]);
});

test('rows of a spreadsheet are selected and edited beside their numbers', () => {
  const { editing, grid } = makeEditable({}, { selModel: { type: 'spreadsheet', checkboxSelect: true } });
  editing.startEdit(grid.store.getAt(1), grid.down('#name'));
  expect([grid.getSelectionModel().isRowSelected(1), fields(editing)]).toEqual([
    true,
    '\u00a0 \u00a0 [b] b 2 -',
  ]);
});

test('columns can be edited by one plug-in after the other', async () => {
  const { editing, grid } = makeEditable();
  editing.startEdit(0, 0);
  let former = editing;
  for (const [index, ptype] of ['cellediting', 'rowediting', 'cellediting'].entries()) {
    grid.removePlugin(former);
    former = grid.addPlugin({ ptype });
    former.startEdit(index, 0);
    await userEvent.keyboard('x{Enter}');
    expect(grid.store.getAt(index).get('name'), ptype).toBe(`${'abc'[index]}x`);
  }
});

test('fields stand in line on both sides of a locked panel, though one has several lines', () => {
  const [name, , , note] = columns();
  const { editing, grid } = makeEditable(
    {},
    {
      columns: [
        { ...name, locked: true },
        { ...note, editor: 'textarea' },
      ],
    },
  );
  for (const index of [0, 4]) {
    editing.startEdit(index, 0);
    // Row 0 is compared at the upper edge and row 4, the last, at the lower one, as fields of
    // unequal height can't share both.
    const edge = index ? 'bottom' : 'top';
    const edges = editing.editor.getFields().map(({ el }: any) => el.dom.getBoundingClientRect()[edge]);
    expect(Math.abs(edges[0] - edges[1]), edge).toBeLessThan(2);
  }
  expect(grid.lockable).toBe(true);
});

test('a new record goes when its edit is given up', async () => {
  const { editing, grid } = makeEditable({ removeUnmodified: true });
  // The record is inserted empty and never committed, so giving up the edit removes it and leaves
  // the five rows there were.
  editing.startEdit(grid.store.insert(0, {})[0], 0);
  await userEvent.keyboard('x{Escape}');
  expect(grid.store.getCount()).toBe(5);
  grid.reconfigure(undefined, columns().slice(2));
  editing.startEdit(1, 0);
  expect(fields(editing)).toBe('[2] -');
  // New columns given during an edit end it.
  grid.reconfigure(undefined, columns());
  expect(editing.editing).toBe(false);
});

// A case gives the position, the pixels scrolled and the id expected. Without row 30, id 31 is
// gone and 32 has moved up; without 59, the last, no row follows and the one before it gets the
// focus.
test.each([
  [30, 600, '32'],
  [59, 0, '59'],
  [59, 9999, '59'],
])(
  'row %i is removed while it is edited, with %i pixels scrolled: the next one has the focus',
  async (row, y, id) => {
    const grid = makeGrid({
      store: makeNumbers(60),
      columns: [{ text: 'Id', dataIndex: 'id', editor: 'textfield' }],
      plugins: ['rowediting'],
    });
    grid.editingPlugin.startEdit(row, 0);
    expect(document.activeElement?.matches('input')).toBe(true);
    grid.getScrollable().scrollTo(null, y);
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    grid.store.removeAt(row);
    await null;
    expect([grid.editingPlugin.editing, document.activeElement?.textContent]).toEqual([false, id]);
  },
);

test('a time counts as it was typed, though the list writes it otherwise', async () => {
  const { editing, grid } = makeEditable(
    {},
    { columns: [{ text: 'At', dataIndex: 'name', editor: { wtype: 'timefield', format: 'g:i A' } }] },
  );
  editing.startEdit(grid.store.getAt(0), 0);
  await userEvent.keyboard('{Control>}a{/Control}17:20{Enter}');
  // What was typed as 17:20 is read as a time and stored in the field's own format, g:i A.
  expect([grid.store.getAt(0).get('name'), editing.editing]).toEqual(['5:20 PM', false]);
});

test('what a shortcut has found is sent, though it closes the grid', async () => {
  const proxy = new Journal({});
  const store = makeStore('ab', { autoSync: true });
  store.setProxy(proxy);
  // F9 destroys the grid in its handler. The typed x is already in the record by then, and
  // autoSync sends it as one write though the grid is gone.
  const { grid, editing } = makeEditable({}, { store, keyMap: { F9: () => grid.destroy() } });
  editing.startEdit(0, 0);
  await userEvent.keyboard('x{F9}');
  expect([store.getAt(0).get('name'), proxy.writes.length]).toEqual(['ax', 1]);
});
