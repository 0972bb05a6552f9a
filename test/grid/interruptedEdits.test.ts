/*
 * Cell edits are interrupted in many ways, by filters, loads, removed rows, messages and dialogs,
 * and the tests check where the typed text ends up. The pattern is to open a cell, type, let
 * something happen, type on, and then look at the record, the focus and whether an editor is still
 * open. Two rules recur: text belongs to the record whose cell was opened and gets into no other,
 * and people come back to a cell of the grid afterwards. Many cases run twice, without and with a
 * locked column.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { DovaWindow, MessageBox, Store, TextField } from '../../src';
import { fields, makeRows, Table } from '../data/saving/Table';
import { TableProxy } from '../data/saving/TableProxy';
import { listen, makeGrid, makeStore } from './support';

const sides = [
  ['a plain grid', false],
  ['a grid with a locked column', true],
] as const;

function makeEditable(locked: boolean, options: object = {}): any {
  // Column 0 is id, which has no editor and is the locked one; 1 is name and 2 is place. Tests
  // pass these indexes to open, and Tab travels between 1 and 2.
  const columns = ['id', 'name', 'place'].map((dataIndex) => ({
    text: dataIndex,
    dataIndex,
    width: 90,
    locked: locked && dataIndex === 'id',
    editor: dataIndex === 'id' ? null : 'textfield',
  }));
  return makeGrid({ plugins: ['cellediting'], columns: columns as never, width: 400, ...options });
}

const open = (grid: any, id: string, column: number) =>
  grid.editingPlugin.startEdit(grid.getStore().getById(id), grid.getColumns()[column]);
const field = (grid: any, id: string, name: string): unknown => grid.getStore().getById(id).get(name);
/**
 * True if the cell element itself has the focus; an input inside an open cell does not count.
 */
const isOnCell = () => !!document.activeElement?.matches('.w-grid-cell');

test.each(sides)(
  'an entry that takes its row out of %s leaves the next record alone',
  async (_name, locked) => {
    // The entry "done" makes the filter drop row a at the moment it is stored. The 9 typed
    // afterwards must not reach b, which moves up to its place.
    const store = makeStore('abc', { filters: [(record: any) => record.get('name') !== 'done'] });
    const grid = makeEditable(locked, { store });
    open(grid, 'a', 1);
    await userEvent.keyboard('{Control>}a{/Control}done{Tab}');
    expect(isOnCell()).toBe(true);
    await userEvent.keyboard('9');
    expect([field(grid, 'a', 'name'), field(grid, 'b', 'place')]).toEqual(['done', 2]);
  },
);

test.each(sides)(
  'what people type in %s counts as a whole, though their row leaves the list',
  async (_name, locked) => {
    for (const end of ['{Enter}', '{Tab}', '{Shift>}{Tab}{/Shift}']) {
      const grid = makeEditable(locked);
      open(grid, 'b', 1);
      await userEvent.keyboard('x');
      // b has place 2, so its row leaves the list between x and yz. The editor has to take the
      // remaining keys all the same and store bxyz.
      grid.getStore().filter('place', 3);
      await userEvent.keyboard(`yz${end}`);
      expect([field(grid, 'b', 'name'), isOnCell(), grid.editingPlugin.editing], end).toEqual([
        'bxyz',
        true,
        false,
      ]);
      grid.destroy();
    }
  },
);

test.each(sides)('a message that comes up over %s interrupts nobody', async (_name, locked) => {
  const grid = makeEditable(locked);
  const message: any = new MessageBox();
  open(grid, 'a', 1);
  await userEvent.keyboard('x');
  message.alert('News', 'Not saved');
  expect(message.el.contains(document.activeElement)).toBe(true);
  message.close();
  // The focus has to be back in the open editor, behind the x, for yz to follow it. Tab then opens
  // place, where 4 is added to the 1: the text 14.
  await userEvent.keyboard('yz{Tab}4{Enter}');
  expect([field(grid, 'a', 'name'), field(grid, 'a', 'place')]).toEqual(['axyz', '14']);
  message.destroy();
});

test.each(sides)(
  'a message that an entry in %s brings up has to be answered before people go on',
  async (_name, locked) => {
    for (const event of ['edit', 'beforeedit']) {
      const grid = makeEditable(locked);
      const message: any = new MessageBox();
      open(grid, 'a', 1);
      // Subscribed after the name cell is open, so beforeedit is first heard for the place cell
      // that Tab leads to. In both rounds name keeps ax, and no editor may be open below the
      // message.
      grid.on(event, () => !message.alert('Stop', 'Too many'), null, { single: true });
      await userEvent.keyboard('x{Tab}');
      expect([grid.editingPlugin.editing, message.el.contains(document.activeElement)], event).toEqual([
        false,
        true,
      ]);
      message.close();
      expect([field(grid, 'a', 'name'), isOnCell()], event).toEqual(['ax', true]);
      grid.destroy();
      message.destroy();
    }
  },
);

test.each(sides)(
  'after a message people are back in the cell of %s that it was about, however they came there',
  async (_name, locked) => {
    const grid = makeEditable(locked);
    const message: any = new MessageBox();
    open(grid, 'a', 1);
    grid.on('edit', (_plugin: any, { value }: any) => value === 'bx' && message.alert('Stop', 'No'));
    // Two Tabs lead from the name of a over its place to the name of b. The x makes bx there, and
    // storing that brings up the message.
    await userEvent.keyboard('{Tab}{Tab}x{Tab}');
    message.close();
    expect([isOnCell(), document.activeElement?.textContent]).toEqual([true, 'bx']);
    message.destroy();
  },
);

test.each(sides)(
  'a cell of %s that opens again below a message waits for the answer',
  async (_name, locked) => {
    const grid = makeEditable(locked);
    const message: any = new MessageBox();
    open(grid, 'a', 1);
    const refuse = (plugin: any, { record, column }: any) => {
      message.alert('Stop', 'Wrong');
      plugin.startEdit(record, column);
    };
    // Heard once, as the second Enter would otherwise bring up the message and open the cell yet
    // again.
    grid.on('edit', refuse, null, { single: true });
    await userEvent.keyboard('x{Enter}');
    expect(message.el.contains(document.activeElement)).toBe(true);
    message.close();
    await userEvent.keyboard('y{Enter}');
    expect([field(grid, 'a', 'name'), isOnCell()]).toEqual(['axy', true]);
    message.destroy();
  },
);

test('a message that comes with the next row has to be answered before people type there', async () => {
  const grid = makeEditable(false);
  const message: any = new MessageBox();
  // Place is the last column, so Tab goes on to row b and selects it. That selection brings up the
  // message before a cell opens.
  open(grid, 'a', 2);
  grid.on('select', () => message.alert('Note', 'Blocked'));
  await userEvent.keyboard('{Tab}');
  expect([grid.editingPlugin.editing, message.el.contains(document.activeElement)]).toEqual([false, true]);
  message.destroy();
});

test('what people choose in a dialog takes the place of what they have typed in the cell below', async () => {
  const grid = makeEditable(false);
  const record = grid.getStore().getById('a');
  for (const isClosedFirst of [true, false]) {
    const dialog: any = new DovaWindow({ modal: true, items: [{ wtype: 'textfield' }] });
    // Both orders are tried, closing before setting the record and the reverse. Mil was typed
    // before the dialog came, so Enter must not write it over the value chosen there.
    const steps = [() => dialog.close(), () => record.set('name', `Miller ${isClosedFirst}`)];
    open(grid, 'a', 1);
    await userEvent.keyboard('{Control>}a{/Control}Mil');
    dialog.show();
    dialog.down('textfield').focus();
    for (const step of isClosedFirst ? steps : steps.reverse()) {
      step();
    }
    await userEvent.keyboard('{Enter}');
    expect(record.get('name')).toBe(`Miller ${isClosedFirst}`);
  }
});

test.each([
  ['Yes', 'saves all that follows from an open cell', ['sum of ax', 'ax']],
  ['No', 'gives up what is typed in an open cell', [1, 'a']],
])('"%s" to "Save changes?" %s', async (answer, _name, expected) => {
  const grid = makeEditable(false);
  const record = grid.getStore().getById('a');
  const message: any = new MessageBox();
  const saved: unknown[] = [];
  // The typed x has to be in the record by the time this runs. With No, reject takes back the name
  // and also the place that the edit listener has set, which leaves 1 and a. With Yes both stay.
  const onAnswer = (button: string) => {
    if (button === 'no') {
      record.reject();
    }
    saved.push(record.get('place'), record.get('name'));
    dialog.destroy();
  };
  const dialog: any = new DovaWindow({
    items: [grid],
    closable: true,
    listeners: { beforeclose: () => !message.confirm('Close', 'Save changes?', onAnswer) },
  });
  dialog.show();
  grid.on('edit', (_plugin: any, { value }: any) => record.set('place', `sum of ${value}`));
  open(grid, 'a', 1);
  await userEvent.keyboard('x');
  await userEvent.click(dialog.down('tool[type=close]').el.dom);
  await userEvent.click(message.down(`button[text=${answer}]`).el.dom);
  // Compared once as it was at the answer and once afterwards, so that an edit ending late can't
  // change the record unnoticed.
  expect([saved, [record.get('place'), record.get('name')]]).toEqual([expected, expected]);
  message.destroy();
});

test.each([
  ['confirm', 'Yes', 'blue'],
  ['confirm', 'No', 'red'],
  ['alert', 'OK', 'red'],
  ['alert', 'OK', 'red', 'late'],
])('what follows on a choice in a cell is about that: %s, %s', async (kind, answer, expected, late?) => {
  const grid = makeEditable(false, { store: makeStore('a', { data: [{ id: 'a', name: 'red' }] }) });
  const record = grid.getStore().getById('a');
  const message: any = new MessageBox();
  const heard: unknown[] = [];
  const onAnswer = (button: string) => {
    heard.push(record.get('name'));
    if (button !== 'yes') {
      record.reject();
    }
  };
  const ask = () => message[kind]('Colour', 'Paint all of them?', onAnswer);
  // The late case asks in a microtask, after this listener has returned; the others ask from
  // within it. Either way blue has to be in the record when the answer comes, so that reject has
  // something to turn back into red.
  const select = () => (late ? queueMicrotask(ask) : ask());
  grid.getColumns()[1].setEditor({ wtype: 'combobox', store: ['red', 'blue'], listeners: { select } });
  open(grid, 'a', 1);
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  await userEvent.click(message.down(`button[text=${answer}]`).el.dom);
  await userEvent.keyboard('{Enter}{Escape}');
  expect([heard, record.get('name')]).toEqual([['blue'], expected]);
  message.destroy();
});

test('an edit ends when the message above it leads people elsewhere', async () => {
  const grid = makeEditable(false);
  const elsewhere = new TextField({ renderTo: document.body });
  const message: any = new MessageBox();
  open(grid, 'a', 1);
  await userEvent.keyboard('x');
  message.alert('News', 'Not saved');
  elsewhere.focus();
  // The edit outlasts the move of the focus while the message is open. Closing it stores ax and
  // leaves the focus in the other field.
  expect(grid.editingPlugin.editing).toBe(true);
  message.close();
  expect([field(grid, 'a', 'name'), grid.editingPlugin.editing, elsewhere.hasFocus]).toEqual([
    'ax',
    false,
    true,
  ]);
  message.destroy();
});

test('a record that is removed meanwhile takes nothing more', async () => {
  const grid = makeEditable(false);
  const events = listen(grid, ['edit', 'canceledit'], (_plugin, { record }) => record.id);
  const record = grid.getStore().getById('b');
  open(grid, 'b', 1);
  await userEvent.keyboard('x');
  grid.getStore().remove(record);
  await userEvent.keyboard('y{Tab}');
  // The removal ends in canceledit and not in edit, and b keeps its old name although keys were
  // typed before and after.
  expect([events, record.get('name'), isOnCell()]).toEqual([['canceledit b'], 'b', true]);
});

test.each([
  ['counts', 'x', {}, 'n1x'],
  ['changes nothing where a listener is against it', 'x', { validateedit: () => false }, 'n1'],
  ['changes nothing where nobody has typed', '{End}', {}, 'n1'],
])('an edit whose row a load takes off the page %s', async (_what, text, listeners, name) => {
  const random = () => 0;
  const table = new Table(makeRows(2), random);
  const proxy = new TableProxy({ table, random, isHealthy: true });
  // Steps the proxy until nothing is pending, so loads and saves are complete when this returns
  // and the test needs no waiting.
  const answer = () => {
    while (!proxy.isIdle()) {
      proxy.step();
    }
  };
  const store = new Store({ fields, proxy: proxy as never, pageSize: 2 });
  const grid = makeEditable(false, { store, listeners });
  store.load();
  answer();
  open(grid, '2', 1);
  await userEvent.keyboard(text);
  // With two rows to a page, the new one pushes row 2 off the first page while its cell is open.
  // Its record is no longer in the store, yet sync has to send n1x for it.
  table.create({ key: 'a', name: 'new' });
  store.load();
  answer();
  expect(store.getById(2)).toBe(null);
  await userEvent.keyboard('{Tab}');
  store.sync();
  answer();
  expect([grid.editingPlugin.editing, table.rows.get('2')?.['name']]).toEqual([false, name]);
});

test.each(sides)(
  'what is typed after an entry has taken its row away gets into no other one: %s',
  async (_name, locked) => {
    // The name x is not less than x, so storing it drops b from the list. The keys 7 and 8 that
    // follow must go nowhere: b stays the single updated record, with its old name noted.
    const store = makeStore('abcde', { filters: [{ property: 'name', operator: '<', value: 'x' }] });
    const grid = makeEditable(locked, { store });
    open(grid, 'b', 1);
    await userEvent.keyboard('{Control>}a{/Control}x{Tab}7{Tab}8');
    expect([store.getCount(), isOnCell(), grid.editingPlugin.editing]).toEqual([4, true, false]);
    expect(store.getUpdatedRecords().map(({ id, modified }: any) => [id, modified])).toEqual([
      ['b', { name: 'b' }],
    ]);
  },
);

test('keys lead on in the grid when the row of the open cell has gone below a message', async () => {
  const grid = makeEditable(false);
  const message: any = new MessageBox();
  open(grid, 'b', 1);
  message.alert('News', 'b has been deleted');
  grid.getStore().remove(grid.getStore().getById('b'));
  message.close();
  await userEvent.keyboard('{Enter}{ArrowDown}');
  expect([grid.editingPlugin.editing, isOnCell()]).toEqual([false, true]);
  message.destroy();
});

test('the row that people have come to is the selected one, unless a click has decided otherwise', async () => {
  const chosen = (grid: any) =>
    grid
      .getSelection()
      .map(({ id }: any) => id)
      .sort()
      .join(' ');
  const grid = makeEditable(false, { selModel: { mode: 'MULTI' } });
  open(grid, 'a', 2);
  // From the place of a, three Tabs lead to the name of b, the place of b and the name of c, so c
  // ends up selected.
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Escape}');
  expect(chosen(grid)).toBe('c');
  // Of several that are chosen, each can be edited.
  grid.getSelectionModel().select(grid.getStore().getRange(0, 2));
  await userEvent.keyboard('{F2}{Escape}');
  expect(chosen(grid)).toBe('a b c');
  grid.destroy();

  const simple = makeEditable(false, { selModel: { mode: 'SIMPLE' } });
  simple.getSelectionModel().select(0);
  open(simple, 'b', 2);
  // In SIMPLE mode travelling to c leaves the selection of a as it was.
  await userEvent.keyboard('{Tab}{Escape}');
  expect(chosen(simple)).toBe('a');
  simple.destroy();

  const quick = makeEditable(false, {
    selModel: { mode: 'MULTI' },
    plugins: [{ ptype: 'cellediting', clicksToEdit: 1 }],
  });
  quick.getSelectionModel().select(quick.getStore().getRange(0, 2));
  // One click both opens the cell and, with Control, takes b out of the selection. The edit must
  // not select it again.
  await userEvent.click(quick.view.getCell(1, 1), { modifiers: ['Control'] });
  expect(chosen(quick)).toBe('a c');
});
