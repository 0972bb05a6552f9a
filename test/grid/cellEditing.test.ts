/*
 * Drives a grid's cell editing, and in some tests its row editing, with real key presses, clicks
 * and touches in a browser, and checks the records, the events and the focus afterwards. Most
 * tests build a grid with makeEditable, open an edit by startEdit or by a click, type, and then
 * end the edit or change the store, columns or rows beneath it. The expected focus is a short
 * text: 'a name' is the cell of record a in column name, and 'input in a name' is the field open
 * there. Rows are named by record id, so the text stays the same when a record is renamed or
 * moved. Several tests hold back the answers of a server or proxy and release them by hand, so the
 * order of typing and answering is part of what they check.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CellEditing, Dova, DovaWindow, MessageBox, RowEditing, widget } from '../../src';
import { Journal } from '../data/support/Journal';
import { makeLateStore } from '../form/lateServer';
import { inChromium } from '../support/browser';
import { finger } from '../support/pointer';
import { touch } from '../support/touch';
import { focusIn, press } from './focus';
import { listen, makeGrid, makeNumbers, makeStore, rows } from './support';

/**
 * The options are spread last and therefore replace the default columns or plugins as a whole. A
 * test that passes plugins of its own must keep its own reference, because the plugin returned
 * here is then not the one in the grid. The id column has no editor, which is why Tab goes from
 * name straight to place.
 */
function makeEditable(options: any = {}) {
  const plugin: any = new CellEditing();
  const columns = [
    { text: 'Name', dataIndex: 'name', itemId: 'name', editor: 'textfield' },
    { text: 'Id', dataIndex: 'id', itemId: 'id' },
    {
      text: 'Place',
      dataIndex: 'place',
      itemId: 'place',
      editor: { wtype: 'numberfield', allowBlank: false },
    },
  ];
  const grid = makeGrid({ plugins: [plugin], columns: columns as never, ...options });
  const names = ['beforeedit', 'validateedit', 'edit', 'canceledit'];
  // The log gets one line for each event, such as 'edit a place 7': event, record id, field and
  // value. For canceledit the value is the text that was dropped.
  const events = listen(grid, names, (_plugin, { record, field, value }) => `${record.id} ${field} ${value}`);
  return { plugin, grid, events };
}

test('cells are edited from the keyboard', async () => {
  const { grid, events } = makeEditable();
  await userEvent.dblClick(grid.view.getCell(0, 0));
  // The emptied place of b is refused by allowBlank, so that Enter ends the edit with the old 2
  // still in the record. From there Tab passes the last editable column of b and opens the name of
  // c, and Shift+Tab leads back over the same border.
  await press(grid, [
    ['x', 'input in a name'],
    ['{Tab}', 'input in a place'],
    ['{Control>}a{/Control}7{Enter}', 'a place'],
    ['{ArrowDown}{Enter}9{Escape}', 'b place'],
    ['{Enter}{Control>}a{/Control}{Delete}{Enter}', 'b place'],
    ['{F2}{Tab}', 'input in c name'],
    ['{Shift>}{Tab}{/Shift}{Escape}', 'b place'],
  ]);
  expect(rows(grid).replaceAll('*', '')).toBe('ax a 7, b b 2, c c 3, d d 4, e e 5');
  // The last of these lines shows that a cancelled edit reports what was typed: 9 after the
  // existing 2 gives 29, while the record keeps 2.
  expect(events.slice(0, 8)).toEqual([
    'beforeedit a name a',
    'validateedit a name ax',
    'edit a name ax',
    'beforeedit a place 1',
    'validateedit a place 7',
    'edit a place 7',
    'beforeedit b place 2',
    'canceledit b place 29',
  ]);
});

test('the cell for the id of a new row opens empty', () => {
  const { grid, plugin } = makeEditable({ columns: [{ dataIndex: 'id', editor: 'textfield' }] });
  const [row] = grid.store.add({ name: 'new' });
  // The field is empty although the record already exists in the store. Completing the edit
  // untouched must not write that emptiness back, or the row would become dirty.
  plugin.startEdit(row, 0);
  expect(plugin.getActiveEditor().getValue()).toBe(null);
  plugin.completeEdit();
  expect(row.dirty).toBe(false);
});

test('what is being typed outlives changes of the rows, also of its own value', async () => {
  const { grid, plugin } = makeEditable();
  const { store, view } = grid;
  plugin.startEdit(1, 0);
  await press(grid, [['yz', 'input in b name']]);
  // The element itself is kept, not just its text: a field that was closed and opened again with
  // the same value would lose the caret, and the comparison below would notice if another element
  // had the focus.
  const input = document.activeElement as HTMLInputElement;
  // Each change builds on the one before. Sorting by place in descending order puts b first with
  // its 20, and setting the place to 0 then sends it to the end, so the row really moves under the
  // open field.
  for (const act of [
    () => view.refreshView(),
    () => store.getById('b').set('place', 20),
    () => store.sort('place', 'DESC'),
    () => store.getById('b').set('place', 0),
  ]) {
    act();
    expect([document.activeElement === input, input.value]).toEqual([true, 'byz']);
  }
  // The edited field itself changes here. As something has been typed already, the typed text wins
  // over 'other'. The first Enter stores 'byz!' and the second opens the cell again, in the same
  // input element.
  store.getById('b').set('name', 'other');
  await press(grid, [['!{Enter}{Enter}', 'input in b name']]);
  expect([store.getById('b').get('name'), input.value]).toEqual(['byz!', 'byz!']);
  // Nobody has typed anything yet.
  store.getById('b').set('name', 'new');
  // The cell is open but untouched, so its field takes over 'new' from the record, and 'er' is
  // added to that.
  await press(grid, [['er{Enter}', 'b name']]);
  expect(store.getById('b').get('name')).toBe('newer');
});

test('the caret stays where it is while the row moves', async () => {
  const store = makeStore('abcde', { sorters: 'name' });
  const columns = [
    { dataIndex: 'place', itemId: 'place', editor: { wtype: 'numberfield', selectOnFocus: true } },
  ];
  const { grid, plugin } = makeEditable({ store, columns });
  plugin.startEdit(0, 0);
  // With selectOnFocus the 12 replaces the 1. If a move of the row focused the field anew, the
  // whole text would be selected again and the next digit would wipe it out.
  await press(grid, [['12', 'input in a place']]);
  // As the store is sorted by name, z sends the row from the first place to the last, and the
  // later c brings it back among the others.
  store.getById('a').set({ name: 'z' }, { commit: true });
  await press(grid, [['5{ArrowLeft}', 'input in a place']]);
  store.getById('a').set({ name: 'c' }, { commit: true });
  // The text is 125 with the caret before the 5, so a caret that survived the second move puts the
  // 3 in between: 1235.
  await press(grid, [['3{Enter}', 'a place']]);
  expect(store.getById('a').get('place')).toBe(1235);
});

test.each([
  [{ wtype: 'combobox', store: ['a', 'b'], queryMode: 'local' }, 'b'],
  [{ wtype: 'datefield', format: 'Y-m-d', submitFormat: 'Y-m-d' }, new Date(2024, 0, 9)],
])('an open list goes along with its field: %o', async (editor, chosen) => {
  const note = typeof chosen === 'string' ? 'a' : new Date(2024, 0, 2);
  const data = [1, 2, 3, 4, 5].map((id) => ({ id, place: id, note }));
  const store = makeStore('', { data, sorters: 'place' });
  const { grid, plugin } = makeEditable({ store, columns: [{ dataIndex: 'note', editor }] });
  // The first ArrowDown only opens the list or the calendar. The second, after the move, goes on
  // to the next choice: from a to b, or one week on from 2 to 9 January.
  plugin.startEdit(0, 0);
  await userEvent.keyboard('{ArrowDown}');
  // Sorted by place, 3.5 lands between 3 and 4. The record goes from index 0 to index 2, which the
  // last expectation checks.
  store.getById(1).set({ place: 3.5 }, { commit: true });
  const { el, picker } = plugin.activeEditor.field;
  // A precision of -1 allows a gap of less than 5 pixels between the lower edge of the field and
  // the top of its picker.
  expect(picker.el.getY() - el.getRegion().bottom).toBeCloseTo(0, -1);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  plugin.completeEdit();
  expect([store.getById(1).get('note'), grid.view.indexOf(store.getById(1))]).toEqual([chosen, 2]);
});

test.each([
  ['sort', 'click', 1],
  ['group', 'click', 1],
  ['sort', 'dblClick', 2],
  ['group', 'dblClick', 2],
] as const)(
  'after %s a %s is for the cell that was pressed, though it ends an edit that moves the rows',
  async (order, click, clicksToEdit) => {
    const plugins = [{ ptype: 'cellediting', clicksToEdit }];
    const { grid } = makeEditable({ plugins, features: ['grouping'] });
    // The case name doubles as the store method to call, sort or group, both by name.
    grid.store[order]('name');
    await userEvent[click](grid.view.getCell(0, 0));
    await userEvent.keyboard('{Control>}a{/Control}z');
    // Record c stands at index 2 when it is pressed. Ending the edit renames a to z and moves it
    // to the end, so index 2 then belongs to d. Looking the row up by position after the edit
    // would open the wrong cell.
    await userEvent[click](grid.view.getCell(2, 0));
    expect([focusIn(grid), grid.store.last().get('name')]).toEqual(['input in c name', 'z']);
  },
);

test('a tap is for the cell under the finger, though it ends an edit that draws the rows anew', async () => {
  const plugins = [{ ptype: 'cellediting', clicksToEdit: 1 }];
  const { grid } = makeEditable({ plugins, features: ['grouping'] });
  grid.store.group('name');
  // The first tap just opens a. The second one also ends that edit, which changes the group of a
  // while the finger is on c.
  for (const [row, focus] of [
    [0, 'input in a name'],
    [2, 'input in c name'],
  ] as const) {
    await finger.tap({ dom: grid.view.getCell(row, 0) });
    // The focus is polled, as it need not have arrived in the field when the tap itself is done.
    await expect.poll(() => focusIn(grid)).toBe(focus);
    await userEvent.keyboard('{Control>}a{/Control}z');
  }
});

test.each([
  ['{Enter}', 'removes', 'b name'],
  ['{Enter}', 'filters', 'b name'],
  // People mean the next cell of their row, not one of another.
  ['{Tab}', 'filters', 'b name'],
  ['a click', 'filters', 'd name'],
  ['a double click', 'removes', 'input in d name'],
])('%s ends an edit that moves its row, which a listener %s', async (end, how, focus) => {
  // The same steps run with plain rows, with grouped rows and without the buffered renderer, as
  // each draws a moved row in its own way.
  for (const options of [{}, { features: ['grouping'] }, { bufferedRenderer: false }]) {
    // In the grouped variant the new name moves the row to another group, in the others to another
    // sorted position.
    const store = makeStore('abcde', options.features ? { groupField: 'name' } : { sorters: 'name' });
    const { grid } = makeEditable({ store, ...options });
    // The new value is already in the record when edit fires, so the listener can recognise zx.
    // Either branch takes row a out of the store during the event, and that leaves the four rows
    // counted below.
    grid.on('edit', (_plugin: any, { record }: any) => {
      if (record.get('name') === 'zx' && how === 'removes') {
        store.remove(record);
      } else {
        store.filterBy((each: any) => each.get('name') !== 'zx');
      }
    });
    await userEvent.dblClick(grid.view.getCell(0, 0));
    await userEvent.keyboard('{Control>}a{/Control}zx');
    // The cell of d is fetched before the edit ends. The click therefore aims at the element that
    // people see, not at whatever stands at index 3 once a has gone.
    const other = grid.view.getCell(3, 0);
    await (/click/.test(end)
      ? userEvent[end === 'a click' ? 'click' : 'dblClick'](other)
      : userEvent.keyboard(end));
    // With the keys, row a would be the place to go on, but it is gone, so the focus falls on the
    // cell of b, which is now first. It stays a plain cell even after Tab, and no edit opens in a
    // row that nobody chose.
    expect([focusIn(grid), store.getCount()]).toEqual([focus, 4]);
    grid.destroy();
  }
});

test('Enter follows a row that its new value moves out of sight, unless a listener shows a message', async () => {
  const store = makeNumbers(500);
  store.sort('name', 'ASC');
  const { grid, plugin } = makeEditable({ store });
  plugin.startEdit(1, 0);
  // Renamed to 999, record 2 goes from index 1 to the end of 500 rows. The focus must go with it,
  // which requires the view to scroll there, hence the check of the scroll position.
  await press(grid, [['{Control>}a{/Control}999{Enter}', '2 name']]);
  expect(grid.view.getScrollY()).toBeGreaterThan(1000);
  const message = new MessageBox();
  // From here on each finished edit opens a message. The grid must leave the focus to it and get
  // it back only after the message has been closed with Enter.
  grid.on('edit', () => message.alert('Saved', 'The name is saved.'));
  plugin.startEdit(store.getById(2), 0);
  await userEvent.keyboard('9{Enter}');
  await expect.poll(() => message.el.contains(document.activeElement)).toBe(true);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => focusIn(grid)).toBe('2 name');
  message.destroy();
});

test.runIf(inChromium)(
  'a finger that scrolls the rows leaves the edit alone, one that taps ends it',
  async () => {
    const { grid, plugin } = makeEditable({ store: makeNumbers(50) });
    plugin.startEdit(1, 0);
    await userEvent.keyboard('x');
    const { left, top } = grid.view.getCell(4, 1).getBoundingClientRect();
    // Points are given as a distance from the top of one cell, measured once before the rows
    // scroll, so they stay fixed on the screen.
    const at = (y: number): [number, number] => [left + 20, top + y];
    // The finger goes up by 50 pixels in steps, which is a scroll and not a tap, so the field must
    // still have the focus.
    await touch(at(10), at(-5), at(-20), at(-40));
    expect(focusIn(grid)).toBe('input in 2 name');
    // The first tap may only stop the rows.
    await expect
      .poll(async () => {
        await touch(at(10));
        return grid.store.getAt(1).get('name');
      })
      .toBe('2x');
    expect(plugin.editing).toBe(false);
  },
);

test('a click on a button or an icon counts, though the edit that it ends moves the rows', async () => {
  const clicks: string[] = [];
  const columns = [
    { dataIndex: 'name', editor: 'textfield' },
    {
      wtype: 'widgetcolumn',
      widget: {
        wtype: 'button',
        text: 'go',
        // The button asks for its record at the moment of the click. The log therefore shows the
        // row that the button serves then, not the one it was created for.
        handler: (button: any) => clicks.push(`button ${button.getWidgetRecord().id}`),
      },
    },
    {
      wtype: 'actioncolumn',
      items: [
        {
          tooltip: 'do',
          handler: (_view: any, _row: number, _column: number, _item: any, _event: any, { id }: any) =>
            clicks.push(`icon ${id}`),
        },
      ],
    },
  ];
  // A double click has to count as two clicks, so the log below holds one line for the first case
  // and two for each of the others.
  for (const [selector, click] of [
    ['.w-btn', 'click'],
    ['.w-btn', 'dblClick'],
    ['.w-action-col-icon', 'dblClick'],
  ] as const) {
    const { grid } = makeEditable({ store: makeStore('abcde', { sorters: 'name' }), columns });
    await userEvent.dblClick(grid.view.getCell(0, 0));
    await userEvent.keyboard('{Control>}a{/Control}z');
    // Row c is at index 2 when the button is looked up. The edit that ends on the press turns a
    // into z and moves it behind e, so c moves up under the pointer before the button is released.
    await userEvent[click](grid.view.getNode(2).querySelector(selector));
    grid.destroy();
  }
  expect(clicks).toEqual(['button c', 'button c', 'button c', 'icon c', 'icon c']);
});

test('a press is for the row under the pointer, wherever the edit that it ends takes that or others', async () => {
  const clicks: unknown[] = [];
  const handler = (button: any) => void clicks.push(button.getWidgetRecord().id);
  const columns = [
    { dataIndex: 'name', editor: 'textfield' },
    { wtype: 'widgetcolumn', itemId: 'go', widget: { wtype: 'button', text: 'go', handler } },
    { wtype: 'widgetcolumn', itemId: 'field', widget: { wtype: 'textfield' } },
  ];
  const long = makeEditable({ store: makeNumbers(500), columns }).grid;
  long.store.sort('name');
  await userEvent.dblClick(long.view.getCell(1, 0));
  await userEvent.keyboard('{Control>}a{/Control}999');
  // Here the button belongs to the very row that is edited. Ending the edit carries record 2 far
  // down among 500 rows, yet the click must reach its button and the focus must follow it there.
  await userEvent.click(long.view.getCell(1, 1).querySelector('.w-btn'));
  expect([clicks, focusIn(long)]).toEqual([[2], '2 go']);
  const { grid } = makeEditable({ columns, features: ['grouping'] });
  grid.store.group('name');
  await userEvent.dblClick(grid.view.getCell(0, 0));
  await userEvent.keyboard('{Control>}a{/Control}z');
  // In the second grid the pressed row c is another one than the edited a, and the target is a
  // text field inside a cell. The caret has to end up in that field even though the groups are
  // drawn anew.
  await userEvent.click(grid.view.getCell(2, 2).querySelector('input'));
  expect(focusIn(grid)).toBe('input in c field');
});

test('what is typed has nothing to do with the answers to earlier changes', async () => {
  const store = makeStore('abc', { autoSync: true, sorters: 'name' });
  const proxy = new Journal({});
  // With autoSync the store sends changes by itself, and this proxy holds the replies until answer
  // is called. The changes of place and name below are thus still open when the edit begins.
  store.setProxy(proxy);
  const { grid, plugin } = makeEditable({ store });
  const record = store.getAt(0);
  record.set('place', 9);
  record.set('name', 'bread');
  plugin.startEdit(record, 0);
  // The caret is placed after the first letter, so that a reply that sets the text of the field
  // again would give itself away by moving it.
  await press(grid, [['{Home}{ArrowRight}', 'input in a name']]);
  const input = document.activeElement as HTMLInputElement;
  proxy.answer();
  expect([input.value, input.selectionStart]).toEqual(['bread', 1]);
  await userEvent.keyboard('l');
  proxy.answer();
  // The l typed between the two replies lands after the b and makes 'blread'. The place of 9 shows
  // that the replies did not undo the earlier change either.
  await press(grid, [['{Enter}', 'a name']]);
  expect([record.get('name'), record.get('place')]).toEqual(['blread', 9]);
});

test.each([
  ['in a sorted column', { sorters: 'name' }, false],
  ['that changes its group', { groupField: 'name' }, false],
  ['whose edit draws all rows anew', {}, true],
])('Tab leads on in a row %s', async (_name, config, isRedrawing) => {
  const { grid, plugin } = makeEditable({
    store: makeStore('abcde', config),
    features: [{ ftype: 'grouping' }],
  });
  // In the third case the rows don't move, but the listener draws all of them anew in the middle
  // of the Tab, just before the next cell has to open.
  grid.on('edit', () => isRedrawing && grid.view.refresh());
  plugin.startEdit(1, 0);
  // The name of b goes from b to xb and then to axb, so in the sorted store its row moves to the
  // end and back up behind a. The 0 is dropped by Escape, which leaves 7, and the final 8 makes it
  // 78.
  await press(grid, [
    ['{Home}x{Tab}', 'input in b place'],
    ['{Control>}a{/Control}7{Shift>}{Tab}{/Shift}', 'input in b name'],
    ['{Home}a{Tab}0{Escape}', 'b place'],
    ['{Enter}8{Enter}', 'b place'],
  ]);
  expect(grid.store.getById('b').get('name')).toBe('axb');
  expect(grid.store.getById('b').get('place')).toBe(78);
});

/** Ends an edit whose value has just been refused. An Enter within the same moment still belongs to that refusal. */
const leave = (grid: any, cell: string) =>
  expect
    .poll(async () => {
      // Enter comes before the check and is not repeated once the focus is on the cell, since a
      // further Enter there would open the cell again.
      await userEvent.keyboard('{Enter}');
      return focusIn(grid);
    })
    .toBe(cell);

test('a name that is typed gets into its record, though people leave the cell before the server answers', async () => {
  const { store, server } = makeLateStore();
  const editor = { wtype: 'combobox', store, valueField: 'id', forceSelection: true, minChars: 1 };
  const columns = [
    { text: 'Place', dataIndex: 'place', itemId: 'place', editor },
    { text: 'Name', dataIndex: 'name', itemId: 'name', editor: 'textfield' },
  ];
  // The columns are place and name only, so ArrowLeft from a name leads directly to a place.
  const { grid, plugin, events } = makeEditable({ columns });
  const places = () => grid.store.getRange().map((record: any) => record.get('place'));
  plugin.startEdit(0, 0);
  // Both fields are left before the server has answered. The row goes on being usable meanwhile:
  // the name of a is opened, changed and cancelled without touching the text that waits in its
  // place.
  await press(grid, [
    ['Ulm{Tab}', 'input in a name'],
    ['x{Escape}{ArrowDown}{ArrowLeft}{Enter}', 'input in b place'],
    ['Bonn{Enter}', 'b place'],
  ]);
  // The rows are turned round while both names are waiting, so an answer has to find its record
  // and not its former position.
  grid.store.sort('name', 'DESC');
  // No value differs yet, as the x was cancelled and the places are the old ones. The waiting
  // names alone make the store report changes.
  expect([places(), grid.store.hasChanges()]).toEqual([[5, 4, 3, 2, 1], true]);
  server.answer('Bonn');
  server.answer('Ulm');
  expect(places()).toEqual([5, 4, 3, 2, 5]);
  // Leaving the fields early fires edit with the old values 1 and 2. Record a gets a second event
  // once Ulm has turned out to be 5; b keeps its 2 and gets none.
  expect(events.filter((event) => event.startsWith('edit '))).toEqual([
    'edit a place 1',
    'edit b place 2',
    'edit a place 5',
  ]);
});

test('listeners hear whom a name means, though people have gone on in its row meanwhile', async () => {
  const { store, server } = makeLateStore();
  // The listener tries to end the edit while it handles a late answer. Those calls must not end
  // the one that people are in by then, as the expectation of plugin.editing below shows.
  const select = (_field: any, choice: any) => {
    plugin.cancelEdit();
    plugin.completeEdit();
    plugin.context?.record.set({ code: choice.id, name: choice.get('text') });
  };
  const editor = { wtype: 'combobox', store, valueField: 'id', forceSelection: true, listeners: { select } };
  const columns = [
    { text: 'Place', dataIndex: 'place', itemId: 'place', editor },
    { text: 'Name', dataIndex: 'name', itemId: 'name', editor: 'textfield' },
    { text: 'Note', dataIndex: 'note', itemId: 'note', editor: 'textfield' },
  ];
  const { grid, plugin } = makeEditable({ columns, selModel: { type: 'checkboxmodel', checkOnly: true } });
  grid.getSelectionModel().select(4);
  const seen = () => grid.store.getRange(0, 1).map(({ data }: any) => `${data.code} ${data.name}`);
  plugin.startEdit(0, grid.down('#place'));
  // What they have entered themselves since stays.
  await press(grid, [['Ulm{Tab}{Control>}a{/Control}a{Tab}x', 'input in a note']]);
  server.answer('Ulm');
  expect([...seen(), focusIn(grid), plugin.editing]).toEqual(['5 a', 'undefined b', 'input in a note', true]);
  plugin.startEdit(0, grid.down('#place'));
  // Three Tabs pass name and note and reach the next row. When Kiel is answered there, the
  // listener changes neither row: a keeps code 5, and b still has none.
  await press(grid, [['{Control>}a{/Control}Kiel{Tab}{Tab}{Tab}', 'input in b place']]);
  server.answer('Kiel');
  expect(seen()).toEqual(['5 a', 'undefined b']);
});

test('answers count for the newest entry, and a text that nobody knows opens its cell again', async () => {
  const { store, server } = makeLateStore();
  const editor = { wtype: 'combobox', store, valueField: 'id', forceSelection: true, minChars: 1 };
  const columns = [
    { text: 'Place', dataIndex: 'place', itemId: 'place', editor },
    { text: 'Name', dataIndex: 'name', itemId: 'name', editor: 'textfield' },
  ];
  const { grid, plugin } = makeEditable({ columns });
  const place = () => grid.store.getAt(0).get('place');
  plugin.startEdit(0, 0);
  await press(grid, [
    ['{Control>}a{/Control}Ulm{Tab}{Shift>}{Tab}{/Shift}{Control>}a{/Control}Kiel{Tab}', 'input in a name'],
  ]);
  // The answers arrive in the opposite order of typing. Kiel, the newer entry, gives 3, and the
  // late answer for Ulm must not overwrite it with 5.
  server.answer('Kiel');
  server.answer('Ulm');
  expect(place()).toBe(3);
  await press(grid, [['{Shift>}{Tab}{/Shift}{Control>}a{/Control}Bonn{Tab}', 'input in a name']]);
  server.answer('Bonn');
  // The answer comes while the name is being edited, and y still goes to that field. Afterwards
  // the place is open with exactly 'Bonn' in it, marked invalid, and the record keeps 3.
  await userEvent.keyboard('y{Enter}');
  await expect
    .poll(() => [plugin.editing, (document.activeElement as HTMLInputElement).value])
    .toEqual([true, 'Bonn']);
  expect([place(), plugin.activeEditor.field.isValid()]).toEqual([3, false]);
});

test('a tool of the panel finds in the record what is typed in a cell', async () => {
  const found: unknown[] = [];
  // The grid is declared further down, which works because the handler runs on the click and not
  // before.
  const handler = () => found.push(grid.store.getAt(0).get('name'));
  const { grid, plugin } = makeEditable({ title: 'Places', tools: [{ type: 'save', handler }] });
  plugin.startEdit(0, 0);
  await userEvent.keyboard('x');
  await userEvent.click(grid.down('tool').el.dom);
  // The tool sees 'ax' in the record although the edit is still open: the text is written for the
  // handler without completing the edit.
  expect([found, plugin.editing]).toEqual([['ax'], true]);
});

test.each([CellEditing, RowEditing])(
  'what a shortcut finds in the record goes when the edit is cancelled, unless it has been stored',
  async (type) => {
    const plugin: any = new type();
    // F9 does nothing by itself. Being bound is enough for the typed text to be put into the
    // record when it is pressed.
    const { grid } = makeEditable({ plugins: [plugin], keyMap: { F9: () => {} } });
    const record = grid.store.getAt(0);
    const names: unknown[] = [];
    // Row editing passes originalValues, cell editing a single originalValue, so one listener
    // serves both. It checks that events report the value from before the edit and not the one
    // that F9 has put into the record.
    const tell = (_plugin: any, { originalValue, originalValues }: any) =>
      names.push(originalValues?.name ?? originalValue);
    grid.on({ edit: tell, canceledit: tell });
    // Each round adds two names, the reported original and the value afterwards. Escape after F9
    // gives a and a, taking the x back by Backspace gives the same, and the third round gives a
    // and axy.
    for (const keys of ['x{F9}{Escape}', 'x{F9}{Backspace}{Enter}', 'x{F9}y{F9}{Enter}']) {
      plugin.startEdit(0, 0);
      await userEvent.keyboard(keys);
      names.push(record.get('name'));
    }
    plugin.startEdit(0, 0);
    await userEvent.keyboard('z{F9}');
    // Committing makes axyz the stored value. Escape then falls back to that and no longer to axy,
    // and the event names it as the original too.
    record.commit();
    await userEvent.keyboard('{Escape}');
    expect([...names, record.get('name')]).toEqual(['a', 'a', 'a', 'a', 'a', 'axy', 'axyz', 'axyz']);
  },
);

test.each([CellEditing, RowEditing])(
  'what has been sent by Ctrl+S counts, though the edit is cancelled before the server answers',
  async (Plugin) => {
    const plugin: any = new Plugin();
    const proxy = new Journal({});
    const store = makeStore('abc');
    store.setProxy(proxy);
    makeEditable({ store, plugins: [plugin], keyMap: { 'CTRL+S': () => store.sync(), F9: () => {} } });
    plugin.startEdit(0, 0);
    // The sync runs during the edit with the x already in the record. Escape can't call back what
    // has been sent, so ax has to stand when the answer arrives.
    await userEvent.keyboard('x{Control>}s{/Control}{Escape}');
    // What is typed since then isn't sent, though the record is still on its way.
    plugin.startEdit(0, 0);
    // The y gets into the record through F9 but is never sent. Escape drops it, and the answer
    // must leave neither axy nor an open change behind.
    await userEvent.keyboard('y{F9}{Escape}');
    proxy.answer();
    expect([store.getAt(0).get('name'), store.hasChanges()]).toEqual(['ax', false]);
  },
);

test.each([CellEditing, RowEditing])(
  'half a text is for keys that run something, and nothing that a store sends by itself',
  async (Plugin) => {
    const plugin: any = new Plugin();
    const proxy = new Journal({});
    const store = makeStore('abc', { autoSync: true });
    store.setProxy(proxy);
    makeEditable({ store, plugins: [plugin], keyMap: { F9: () => {} } });
    const found: unknown[] = [];
    plugin.startEdit(0, 0);
    // The first three entries belong to one edit. F1 isn't bound, so the record keeps a; F9 puts
    // ax into it without a write despite autoSync; Escape restores a. The last entry completes the
    // edit, and that is the single write.
    for (const keys of ['x{F1}', '{F9}', '{Escape}', 'x{F9}{Enter}']) {
      // Only Escape has ended the edit by now, so the field is opened again just for the last
      // keys.
      if (!plugin.editing) {
        plugin.startEdit(0, 0);
      }
      await userEvent.keyboard(keys);
      found.push(`${store.getAt(0).get('name')} ${proxy.writes.length}`);
    }
    expect(found).toEqual(['a 0', 'ax 0', 'a 0', 'ax 1']);
  },
);

test.each([CellEditing, RowEditing])(
  'a page that saves by a listener of its own finds half a text',
  async (Plugin) => {
    const plugin: any = new Plugin();
    const { grid } = makeEditable({ plugins: [plugin] });
    const found: unknown[] = [];
    const save = (event: KeyboardEvent) => {
      if (event.ctrlKey && event.key === 's') {
        // This keeps the browser from opening its own dialog for saving the page.
        event.preventDefault();
        found.push(grid.store.getAt(0).get('name'));
      }
    };
    // The listener sits on the document, outside the grid, and is unknown to its key map. The text
    // must be in the record by the time the key press has bubbled up to here.
    document.addEventListener('keydown', save);
    plugin.startEdit(0, 0);
    await userEvent.keyboard('x{Control>}s{/Control}');
    // The document outlives the test, so the listener has to go or it would run in later tests as
    // well.
    document.removeEventListener('keydown', save);
    expect(found).toEqual(['ax']);
  },
);

test('listeners keep an edit open or drop it', async () => {
  const { grid, plugin, events } = makeEditable();
  // The listener calls whatever answer holds at that moment, so the test can switch from refusing
  // to cancelling within the same edit.
  let answer: any = () => false;
  grid.on('validateedit', (_plugin: any, context: any) => answer(context));
  plugin.startEdit(0, 0);
  await press(grid, [['x{Enter}', 'input in a name']]);
  // Returning false keeps the field open, while setting cancel on the context ends the edit:
  // canceledit reports ax, and the record stays at a.
  answer = (context: any) => {
    context.cancel = true;
  };
  await leave(grid, 'a name');
  expect([events.at(-1), grid.store.getAt(0).get('name')]).toEqual(['canceledit a name ax', 'a']);
});

test('an edit waits while its row is scrolled away, and its editor ends with its column', async () => {
  const { grid, plugin, events } = makeEditable({ store: makeNumbers(1000) });
  plugin.startEdit(0, 0);
  await press(grid, [['x', 'input in 1 name']]);
  grid.ensureVisible(900);
  // The row has been taken out of the view altogether, yet the single event is still the
  // beforeedit. Being scrolled away neither completes nor cancels an edit.
  expect([events.length, plugin.editing, grid.view.getRow(0)]).toEqual([1, true, null]);
  // Whoever types wants to see it.
  await press(grid, [['y', 'input in 1 name']]);
  grid.ensureVisible(900);
  // Tab has to work from a row that isn't drawn: it stores the name, brings the row back and opens
  // the next cell.
  await press(grid, [['{Tab}7', 'input in 1 place']]);
  expect(grid.store.getAt(0).get('name')).toBe('1xy');
  grid.ensureVisible(900);
  await userEvent.click(grid.view.getCell(900, 0));
  expect([events.at(-1), focusIn(grid)]).toEqual(['edit 1 place 7', '901 name']);
  // The editor is kept to check that new columns destroy it. The new column has the same itemId,
  // and an edit in it must work with a field of its own.
  const editor = plugin.editors.first();
  grid.reconfigure(undefined, [{ dataIndex: 'name', itemId: 'name', editor: 'textfield' }]);
  expect(editor.destroyed).toBe(true);
  plugin.startEdit(3, 0);
  await press(grid, [['y{Enter}', '4 name']]);
  expect(grid.store.getAt(3).get('name')).toBe('4y');
});

test('an edit whose rows have gone changes nothing, and the next one starts afresh', async () => {
  const { grid, plugin, events } = makeEditable();
  const { store } = grid;
  plugin.startEdit(0, 0);
  await userEvent.keyboard('x');
  // The data is copied before the rows are removed, while the typed x is still only in the field,
  // so a is loaded again with its old name.
  const data = store.getRange().map((record: any) => ({ ...record.data }));
  store.removeAll();
  await userEvent.keyboard('y{Enter}');
  expect(events.at(-1)).toBe('canceledit a name axy');
  store.loadData(data);
  plugin.startEdit(1, 0);
  await press(grid, [['y', 'input in b name']]);
  // Losing the focus completes an edit just as Enter does.
  (document.activeElement as HTMLElement).blur();
  expect(store.getAt(1).get('name')).toBe('by');
  plugin.startEdit(2, 0);
  await press(grid, [['z', 'input in c name']]);
  const other = makeStore();
  // Replacing the store completes the open edit into the record it began with. The old store gets
  // cz, and c in the new one stays as it is.
  grid.setStore(other);
  expect([store, other].map((each) => each.getAt(2).get('name'))).toEqual(['cz', 'c']);
});

test('a column that takes the place of another one has a field of its own', () => {
  const { grid, plugin } = makeEditable();
  plugin.startEdit(0, 0);
  const { activeEditor } = plugin;
  grid.headerCt.remove(grid.down('#name'));
  expect([plugin.editing, activeEditor.destroyed]).toEqual([false, true]);
  // The new column has the itemId of the removed one but shows another field. If editors were
  // found by that id alone, the old text field would come back instead of the number 2.
  grid.headerCt.insert(0, { dataIndex: 'place', itemId: 'name', editor: 'numberfield' });
  plugin.startEdit(1, 0);
  expect(plugin.activeEditor.getValue()).toBe(2);
});

test('a column can have a field for each kind of record', async () => {
  const fields = ['numberfield', 'textfield'].map((wtype) => widget({ wtype }));
  // Records a and c get the number field and the others the text field. The same typing thus gives
  // 1 for '1x' in the first row but keeps '2x' in the second.
  const getEditor = ({ id }: any) => fields['ac'.includes(id) ? 0 : 1];
  const { grid } = makeEditable({ columns: [{ dataIndex: 'note', getEditor }] });
  for (const [index, text] of ['1x', '2x', '3x'].entries()) {
    await userEvent.dblClick(grid.view.getCell(index, 0));
    await userEvent.keyboard(`${text}{Enter}`);
  }
  expect(grid.store.collect('note')).toEqual([1, '2x', 3]);
  grid.destroy();
  // The fields were created outside the grid, but once getEditor has handed them over, the grid
  // destroys them together with itself.
  expect(fields.every(({ destroyed }: any) => destroyed)).toBe(true);
});

test('a column gets another field while somebody types', async () => {
  const { grid } = makeEditable();
  await userEvent.dblClick(grid.view.getCell(0, 0));
  await userEvent.keyboard('x');
  // The running edit goes on with what has been typed, so x and y both reach the record. The next
  // row shows that the column can still be edited afterwards.
  grid.down('#name').setEditor({ wtype: 'textfield', maxLength: 9 });
  await press(grid, [['y{Enter}', 'a name']]);
  await userEvent.dblClick(grid.view.getCell(1, 0));
  await press(grid, [['z{Enter}', 'b name']]);
  expect(grid.store.collect('name').slice(0, 2)).toEqual(['axy', 'bz']);
});

test('a text of several lines hangs down from its cell, or stands up from it', () => {
  const editor = { wtype: 'textarea', height: 70 };
  const { plugin, grid } = makeEditable({
    store: makeNumbers(50),
    columns: [{ dataIndex: 'name', itemId: 'name', editor }],
  });
  const edges = [0, 49].map((row) => {
    plugin.startEdit(row, 0);
    const [field, cell] = [document.activeElement as HTMLElement, grid.view.getCell(row, 0)].map((each) =>
      each.getBoundingClientRect(),
    );
    // The height shows that the field keeps its own 70 pixels and isn't squeezed into the row.
    expect(field.height).toBeGreaterThan(60);
    // Each pair tells whether the upper and the lower edges meet within 3 pixels. The first row
    // has room below, so the tops meet; the last row has none, so the bottoms do.
    return [field.top - cell.top, field.bottom - cell.bottom].map((distance) => Math.abs(distance) < 3);
  });
  expect(edges).toEqual([
    [true, false],
    [false, true],
  ]);
});

test.each([CellEditing, RowEditing])(
  'Esc means the window around the grid when nothing is edited',
  async (type) => {
    const plugin: any = new type();
    // The grid isn't rendered on its own, as the window takes it in as an item.
    const { grid } = makeEditable({ plugins: [plugin], renderTo: null });
    const win = new DovaWindow({ width: 350, height: 250, items: [grid] });
    win.show();
    await userEvent.dblClick(grid.view.getCell(0, 0));
    // The first Escape is used up by the edit and must not reach the window. With nothing left to
    // cancel, the second one closes it.
    await userEvent.keyboard('x{Escape}');
    expect([plugin.editing, win.destroyed]).toEqual([false, false]);
    await userEvent.keyboard('{Escape}');
    expect(win.destroyed).toBe(true);
  },
);

test.each(['{Enter}', '{Tab}'])('a listener leads on to another cell after %s', async (key) => {
  const { grid, plugin } = makeEditable();
  // The listener opens another cell while Enter or Tab is still being handled. The key's own move
  // must give way to it, or the focus would return to the old cell or skip past the new one.
  grid.on('edit', (_plugin: any, { record, column, rowIdx }: any) => {
    if (column.itemId === 'name') {
      plugin.startEdit(record, grid.down('#place'));
    } else {
      plugin.startEdit(rowIdx + 1, grid.down('#name'));
    }
  });
  plugin.startEdit(0, 0);
  await press(grid, [
    [`x${key}`, 'input in a place'],
    [`0${key}`, 'input in b name'],
    [`y${key}`, 'input in b place'],
  ]);
  // The 0 is added to the existing 1, so the place of a becomes 10.
  expect(rows(grid).replaceAll('*', '')).toMatch(/^ax a 10, by b 2,/);
});

test('a check box can be pressed and let go elsewhere', async () => {
  const columns = [{ dataIndex: 'note', itemId: 'note', editor: 'checkbox' }];
  const { grid, plugin } = makeEditable({ columns });
  plugin.startEdit(0, 0);
  const { inputEl } = plugin.activeEditor.field;
  inputEl.dom.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  // Between press and release the edit refuses to complete, since closing the field then would
  // take the box away before the click has happened.
  plugin.completeEdit();
  expect(plugin.editing).toBe(true);
  // The release is heard on the body, as the pointer may have left the box by then.
  document.body.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
  plugin.completeEdit();
  // The box was never ticked, so nothing is written and the note stays undefined instead of
  // turning into false.
  expect([plugin.editing, grid.store.getAt(0).get('note')]).toEqual([false, undefined]);
});

test('a check box that is clicked on a Mac can be left', async () => {
  const { isMac, isSafari } = Dova;
  // Safari on a Mac doesn't focus a check box that is clicked, so keys would not reach the editor
  // without help. The flags make the code take that path in whatever browser runs the test.
  Object.assign(Dova, { isMac: true, isSafari: true });
  try {
    const { grid, plugin } = makeEditable({ columns: [{ dataIndex: 'note', editor: 'checkbox' }] });
    plugin.startEdit(0, 0);
    await userEvent.click(plugin.activeEditor.field.inputEl.dom);
    await userEvent.keyboard('{Enter}');
    expect([plugin.editing, grid.store.getAt(0).get('note')]).toEqual([false, true]);
  } finally {
    // The flags are shared by the whole library, so they are put back even when an expectation
    // fails.
    Object.assign(Dova, { isMac, isSafari });
  }
});

test('a grid can go, or get other columns, while a cell is edited', async () => {
  // The pause gives delayed work, such as a pending change of focus, time to run after its grid or
  // columns have gone. An error in it would then show up in this test.
  const pause = () => new Promise((resolve) => setTimeout(resolve, 50));
  const first = makeEditable();
  first.plugin.startEdit(0, 0);
  expect(first.plugin.activeEditor).toBeTruthy();
  first.grid.destroy();
  await pause();
  const { grid, plugin } = makeEditable();
  plugin.startEdit(0, 0);
  grid.reconfigure(null, [{ text: 'Place', dataIndex: 'place', editor: 'textfield' }]);
  await pause();
  expect(document.querySelectorAll('.w-grid-editor:not(.w-hidden-offsets) input').length).toBe(0);
  plugin.startEdit(1, 0);
  // The text '2' instead of a number shows that the field comes from the new column and not from
  // the former number field.
  expect(plugin.activeEditor.field.getValue()).toBe('2');
});

test('what is being typed outlives changes of the columns, and gets into no other cell', async () => {
  const { grid, plugin, events } = makeEditable();
  const { headerCt, store } = grid;
  plugin.startEdit(2, 2);
  await press(grid, [['7', 'input in c place']]);
  const input = document.activeElement as HTMLInputElement;
  // The changes pile up in this order, and each text is passed to expect so that a failure names
  // the step.
  const changes: [string, () => unknown][] = [
    ['a column is resized', () => grid.down('#place').setWidth(150)],
    ['the grid is', () => grid.setWidth(350)],
    ['another column moves', () => headerCt.move(grid.down('#name'), 2)],
    ['its own moves', () => headerCt.move(grid.down('#place'), 0)],
    ['another one is hidden', () => grid.down('#id').hide()],
    ['one comes', () => headerCt.insert(0, { text: 'Note', dataIndex: 'note' })],
  ];
  for (const [what, act] of changes) {
    act();
    expect([document.activeElement === input, input.value], what).toEqual([true, '37']);
    // The cell is looked up by its column, because its index changes as others move, hide or come.
    // The field must be about as wide as the cell, with less than 5 pixels of difference.
    const cell = grid.view.getCell(2, grid.down('#place'));
    expect(input.getBoundingClientRect().width, what).toBeCloseTo(cell.getBoundingClientRect().width, -1);
  }
  // Row c goes while its text is open, and d moves up to index 2. Enter then cancels with 375, and
  // the next 5 is pressed on a plain cell, so d keeps its 4.
  store.removeAt(2);
  await press(grid, [
    ['5{Enter}', 'd place'],
    ['5', 'd place'],
  ]);
  expect([events.at(-1), store.getAt(2).get('place')]).toEqual(['canceledit c place 375', 4]);
});

test('a value that a listener is against keeps the focus', async () => {
  const { grid, plugin, events } = makeEditable();
  // The function has a name because un needs the same reference to take it off again.
  const veto = () => false;
  grid.on('validateedit', veto);
  plugin.startEdit(1, 0);
  const input = document.activeElement;
  await userEvent.click(grid.view.getCell(3, 0));
  await expect.poll(() => document.activeElement).toBe(input);
  // The array is emptied in place, as the listeners go on adding to this very one.
  events.length = 0;
  await userEvent.keyboard('x{Tab}');
  await expect.poll(() => document.activeElement).toBe(input);
  // Tab asks once and is refused. Neither edit nor canceledit may follow, and no second
  // validateedit from the focus coming back.
  expect(events).toEqual(['validateedit b name bx']);
  grid.un('validateedit', veto);
  await leave(grid, 'b name');
  expect(grid.store.getAt(1).get('name')).toBe('bx');
});

test('a right click selects the row that its menu is for, though it ends an edit that sorts the rows', async () => {
  const { grid, plugin } = makeEditable({ store: makeStore('abc', { sorters: 'name' }) });
  const selected = () => grid.getSelection().map(({ id }: any) => id);
  const menus: string[] = [];
  grid.on({
    // Each line holds the row that the menu is for and the selection at that moment. Both must
    // agree, so the selection has to be made before the menu event.
    itemcontextmenu: (_view: any, { id }: any) => menus.push(`${id} ${selected()}`),
    itemclick: () => menus.push('click'),
  });
  plugin.startEdit(0, 0);
  await userEvent.keyboard('x');
  // With the name ax, record a stays in front of b, so this first press ends an edit without
  // moving any row.
  await userEvent.click(grid.view.getCell(1, 0), { button: 'right' });
  plugin.startEdit(1, 0);
  await userEvent.keyboard('{Control>}a{/Control}z');
  // Now b becomes z and goes behind c, which was at index 2 when pressed. The menu and the
  // selection, shown by the star, must both be for c, and no itemclick may be logged.
  await userEvent.click(grid.view.getCell(2, 0), { button: 'right' });
  expect([menus, rows(grid)]).toEqual([['b b', 'c c'], 'ax a 1, c c 3*, z b 2']);
});

test('edits that start with the focus can be left', async () => {
  const plugin: any = new CellEditing({ triggerEvent: 'cellfocus' });
  const { grid } = makeEditable({ plugins: [plugin] });
  await userEvent.click(grid.view.getCell(0, 0));
  // Enter puts the focus back on the cell, which is just what starts an edit here. It must not
  // open the field again, or nobody could get out; moving on to b does open one.
  await press(grid, [
    ['x', 'input in a name'],
    ['{Enter}', 'a name'],
    ['{ArrowDown}', 'input in b name'],
    ['{Escape}', 'b name'],
  ]);
});

test.each([CellEditing, RowEditing])(
  "the application's keys work in an editor, and what means something to a text is the field's",
  async (Plugin) => {
    const heard: string[] = [];
    const plugin: any = new Plugin();
    const keys = ['CTRL+S', 'F9', 'CTRL+PAGE_DOWN', 'PAGE_DOWN', 'CTRL+A', 'DELETE', 'HOME', 'F2', 'A'];
    // Within this test the name hides the imported listen.
    const listen = (key: string) => (event: any) => {
      heard.push(key);
      event.stopEvent();
    };
    makeEditable({
      plugins: [plugin],
      keyMap: Object.fromEntries(keys.map((key) => [key, listen(key)])),
    });
    plugin.startEdit(0, 0);
    // Ctrl+A selects the text and the next a replaces it, so the value is a again. Delete finds
    // the caret at the end and removes nothing. Of the bound keys only Ctrl+S, Ctrl+PageDown and
    // F9 may be heard; the others stay with the field.
    await userEvent.keyboard('{Control>}as{PageDown}{/Control}a{F9}{Delete}{PageDown}{Home}{F2}');
    expect([heard, plugin.editing, (document.activeElement as HTMLInputElement).value]).toEqual([
      ['CTRL+S', 'CTRL+PAGE_DOWN', 'F9'],
      true,
      'a',
    ]);
  },
);

test.each(['completeEdit', 'cancelEdit'])('keys lead from cell to cell after %s', async (method) => {
  const { plugin, grid } = makeEditable();
  plugin.startEdit(0, 0);
  await press(grid, [['x', 'input in a name']]);
  // Ended from code and not by a key, the edit still has to return the focus to its cell, or the
  // arrow key would go nowhere.
  plugin[method]();
  await press(grid, [
    ['{ArrowDown}', 'b name'],
    ['{Enter}', 'input in b name'],
  ]);
});

test('readers hear the name of the column that a field stands in', () => {
  const { plugin } = makeEditable({
    columns: [
      { text: '<i>Place</i> &amp; time', dataIndex: 'place', editor: 'numberfield' },
      { text: 'Name', dataIndex: 'name', editor: { wtype: 'textfield', ariaLabel: 'Letter' } },
    ],
  });
  const names = [0, 1].map((column) => {
    plugin.startEdit(0, column);
    return document.activeElement?.ariaLabel;
  });
  // The tags of the header are dropped and its entity is decoded, as both would otherwise be read
  // aloud. A label that the editor brings itself comes first.
  expect(names).toEqual(['Place & time', 'Letter']);
});

test('an editor covers its cell, also in a window that has been moved', () => {
  const { grid, plugin } = makeEditable();
  const window = new DovaWindow({ width: 500, height: 300, layout: 'fit', items: [grid] }).show();
  // The window is moved before the edit starts, so an editor placed by coordinates of the page
  // instead of its container would be off by that distance.
  window.setPosition(90, 70);
  plugin.startEdit(1, 2);
  const [cell, editor] = [grid.view.getCell(1, 2), plugin.getActiveEditor().el.dom].map((each) =>
    each.getBoundingClientRect(),
  );
  expect([Math.abs(editor.left - cell.left) < 2, Math.abs(editor.top - cell.top) < 2]).toEqual([true, true]);
});
