/*
 * Checks the filters in column menus: which type a column gets, how what is typed or picked
 * reaches the store, and how filters are sent, saved and restored. Most tests build a grid with
 * makeFiltered(), work its menu through open(), then compare the names left in the store with the
 * columns marked as filtered. Typed and checked values apply after a delay, so these tests poll,
 * pass time on the clock or call finishCheckChange(). The expected letters follow from the five
 * default records, unless a test brings its own data.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Store } from '../../src';
import { clock } from '../support/clock';
import { makeGrid, makeStore, rows } from './support';

/**
 * Months count from 0, so 4 is May. Hours are local time.
 */
const day = (date: number, hours = 0) => new Date(2024, 4, date, hours);

/** Columns for texts, numbers, dates and truths, filtered by the types of their fields. */
function makeFiltered(filters: Record<string, any> = {}, options: Record<string, any> = {}): any {
  // The records are a to e with place 0 to 4 and due on 1 to 5 May at nine o'clock. `done` is true
  // for b and d. Whatever storeConfig holds replaces these fields or data.
  const store = new Store({
    fields: [
      'name',
      { name: 'place', type: 'int' },
      { name: 'due', type: 'date' },
      { name: 'done', type: 'boolean' },
    ],
    data: [...'abcde'].map((name, index) => ({
      name,
      place: index,
      due: day(index + 1, 9),
      done: index % 2 === 1,
    })),
    ...options.storeConfig,
  });
  // Without an entry in `filters` the column still gets an empty filter, whose type then comes
  // from the field.
  const column = (dataIndex: string) => ({
    text: dataIndex,
    dataIndex,
    width: 90,
    filter: filters[dataIndex] ?? {},
  });
  // The options are spread last, so a test that passes `columns` replaces these, including
  // "plain", the one without a filter.
  return makeGrid({
    width: 500,
    height: 300,
    store,
    columns: [
      ...['name', 'place', 'due', 'done'].map(column),
      { text: 'plain', dataIndex: 'name', width: 90 },
    ],
    plugins: [{ ptype: 'gridfilters' }],
    ...options,
  } as any);
}

/**
 * Columns are looked up by text, as "name" and "plain" share a dataIndex.
 */
const find = ({ headerCt }: any, name: string) => headerCt.down(`gridcolumn[text=${name}]`);
const names = (grid: any) => grid.store.data.items.map((record: any) => record.get('name')).join('');
/**
 * Gives the texts in the order of the columns, not in that of filtering, and '' if none is marked.
 */
const marked = (grid: any) =>
  grid
    .getColumns()
    .filter((column: any) => column.hasCls('w-grid-filters-filtered-column'))
    .map(({ text }: any) => text)
    .join(' ');

/** Opens the menu of a column and in it that of its filter. */
async function open(grid: any, name: string): Promise<any> {
  const column = find(grid, name);
  await userEvent.hover(column.textEl.dom);
  // Skipped if the column's menu is up already, so that a test can open the filters of the same
  // column again.
  if (!column.activeMenu) {
    await userEvent.click(column.triggerEl.dom);
  }
  const item = grid.headerCt.menu.child('#filters');
  await userEvent.hover(item.el.dom);
  // The submenu appears some time after the hover. What is returned is the entry; its `checked`
  // says whether the filter is on, and its `menu` holds the fields.
  await expect.poll(() => item.menu.isVisible()).toBe(true);
  return item;
}

test('types of fields decide on the filters, and headers without one have no entry', async () => {
  const grid = makeFiltered({ name: { value: 'b' }, place: { value: { gt: 0 } }, due: 'date' });
  expect(grid.getColumns().map(({ filter }: any) => filter?.type)).toEqual([
    'string',
    'number',
    'date',
    'boolean',
    undefined,
  ]);
  // Both filters have to hold: place > 0 leaves b to e, and the name then leaves b.
  expect([names(grid), marked(grid)]).toEqual(['b', 'name place']);
  const item = await open(grid, 'name');
  expect([item.text, item.checked, item.menu.down('textfield').getValue()]).toEqual(['Filters', true, 'b']);
  await userEvent.click(find(grid, 'plain').textEl.dom);
  await userEvent.click(find(grid, 'plain').triggerEl.dom);
  // The menu is shared by the headers, so the entry and its separator have to hide for a column
  // without a filter.
  expect([item.isVisible(), grid.headerCt.menu.child('#filtersSeparator').isVisible()]).toEqual([
    false,
    false,
  ]);
  grid.clearFilters();
  expect([names(grid), marked(grid)].map((text) => text.length)).toEqual([5, 0]);
});

test.each([
  ['float', 'number'],
  ['bool', 'boolean'],
])('a field of the type "%s" gets a filter of the type "%s"', (type, expected) => {
  const grid = makeFiltered({}, { storeConfig: { fields: ['name', { name: 'place', type }] } });
  expect(find(grid, 'place').filter.type).toBe(expected);
});

test('the fields of the menus have names, though they show icons alone', async () => {
  const grid = makeFiltered();
  const isThere = (role: 'textbox' | 'spinbutton', name: string) =>
    page.getByRole(role, { name, exact: true }).elements().length;
  await open(grid, 'name');
  expect(isThere('textbox', 'Enter Filter Text...')).toBe(1);
  // Two menus are open, one inside the other, hence two keys.
  await userEvent.keyboard('{Escape}{Escape}');
  await open(grid, 'place');
  const names = ['Less than', 'Greater than', 'Equal to'];
  expect(names.map((name) => isThere('spinbutton', name))).toEqual([1, 1, 1]);
});

test('texts apply once when typing rests', async () => {
  clock.stop();
  const grid = makeFiltered({ name: { updateBuffer: 80 } });
  const changes = vi.fn();
  const item = await open(grid, 'name');
  // Attached after the menu is open, so that the count holds just the changes made by typing.
  grid.store.on('filterchange', changes);
  const input = item.menu.down('textfield').inputEl.dom;
  await userEvent.click(input);
  // Types "xc" and then deletes the x. A filter applied on the way would show as a second change.
  await userEvent.keyboard('xc{Home}{Delete}');
  await expect.poll(() => names(grid)).toBe('c');
  expect([changes.mock.calls.length, item.checked, marked(grid)]).toEqual([1, true, 'name']);
  // What is typed back to what applies changes nothing.
  await userEvent.keyboard('{End}d{Backspace}');
  // Longer than the updateBuffer of 80, so a change that was still waiting would have come by now.
  clock.pass(150);
  expect([changes.mock.calls.length, names(grid)]).toEqual([1, 'c']);
  await userEvent.keyboard('{Backspace}');
  // An emptied field takes the filter away instead of looking for an empty text.
  await expect.poll(() => names(grid)).toBe('abcde');
  expect([item.checked, marked(grid), grid.store.isFiltered()]).toEqual([false, '', false]);
  await userEvent.keyboard('{Enter}');
  expect(item.menu.isVisible()).toBe(false);
});

test('a text that was filtered by can be typed again once its filter is off', async () => {
  const grid = makeFiltered({ name: { value: 'c', updateBuffer: 80 } });
  // The text stays in the field although its filter is off, so typing it again ends at the same
  // value as before.
  find(grid, 'name').filter.setActive(false);
  expect(names(grid)).toBe('abcde');
  const item = await open(grid, 'name');
  const field = item.menu.down('textfield');
  await userEvent.click(field.inputEl.dom);
  for (const key of ['{Backspace}', 'c']) {
    await userEvent.keyboard(key);
    // Hands over the value after each key without waiting, so the empty text is noticed before the
    // "c" comes back.
    field.finishCheckChange();
  }
  await expect.poll(() => [names(grid), item.checked]).toEqual(['c', true]);
});

test.each([
  ['name', 'b', 'x', 'bx'],
  ['place', '1', '2', 12],
])('letters that are typed while those before them apply stay: %s', async (name, first, second, value) => {
  clock.stop();
  const grid = makeFiltered();
  const { menu } = await open(grid, name);
  // The last field is the sole one for texts and the exact one for numbers.
  const field = menu.query('textfield').at(-1);
  await userEvent.click(field.inputEl.dom);
  await userEvent.keyboard(first);
  field.finishCheckChange();
  // With 20 more after the second key this makes 500 since the first one. By then the first letter
  // alone filters, and the field must still show both.
  clock.pass(480);
  await userEvent.keyboard(second);
  clock.pass(20);
  expect([names(grid), field.getRawValue()]).toEqual(['b', first + second]);
  clock.pass(550);
  // After another 550 the second letter applies too. For numbers the text "12" has become the
  // number 12.
  expect([field.getValue(), grid.store.getFilters().items[0].value]).toEqual([value, value]);
});

test.each([
  ['name', 'c', 'c'],
  ['place', '3', 'd'],
])('what is dropped or pasted with the mouse applies as well: %s', async (name, text, left) => {
  const grid = makeFiltered({ place: { updateBuffer: 0 } });
  const { menu } = await open(grid, name);
  const input = menu.query('textfield').at(-1).inputEl.dom;
  // Setting the value from code fires no event, so the input event is sent by hand. No key is
  // involved, which shows that the filter does not depend on the keyboard.
  input.value = text;
  input.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertFromDrop' }));
  await expect.poll(() => names(grid)).toBe(left);
});

test('numbers typed one after the other make a range, and an exact one ends it', async () => {
  clock.stop();
  const grid = makeFiltered({ place: { updateBuffer: 80 } });
  const item = await open(grid, 'place');
  const [below, above, exact] = item.menu.query('numberfield');
  below.focus();
  // Below 4 and above 0 leaves the places 1 to 3, which are b, c and d. Applying the filter must
  // not take the focus from the second field.
  await userEvent.keyboard('4{Tab}0');
  await expect.poll(() => names(grid)).toBe('bcd');
  expect(document.activeElement).toBe(above.inputEl.dom);
  // Switched off, the range is kept.
  item.setChecked(false);
  expect([names(grid), marked(grid)]).toEqual(['abcde', '']);
  await userEvent.click(exact.inputEl.dom);
  // 0 counts as a value here. The exact number switches the filter on again and empties both ends
  // of the range.
  await userEvent.keyboard('0');
  await expect.poll(() => names(grid)).toBe('a');
  expect([marked(grid), item.checked, below.getValue(), above.getValue()]).toEqual([
    'place',
    true,
    null,
    null,
  ]);
  // The arrow steps the number from 0 to 1, which filters like a typed one.
  await userEvent.keyboard('{ArrowUp}');
  await expect.poll(() => names(grid)).toBe('b');
  // The filter of a number leaves alone what has become of it since.
  exact.inputEl.dom.select();
  await userEvent.keyboard('2');
  exact.finishCheckChange();
  // The commas make the text more than a number. The filter stays at 2, and the field is not
  // written back to "2".
  await userEvent.keyboard(',,');
  await expect.poll(() => names(grid)).toBe('c');
  expect(exact.getRawValue()).toBe('2,,');
  await userEvent.keyboard('{Backspace}');
  // Clearing on the store instead of the grid still has to reach the column, its entry and the
  // field, even with a typed change waiting.
  grid.store.clearFilter();
  expect([marked(grid), item.checked, exact.getValue()]).toEqual(['', false, null]);
  // Tab from the last field closes the submenu and returns the focus to its entry.
  await userEvent.keyboard('{Tab}');
  expect([item.menu.isVisible(), item.containsFocus]).toEqual([false, true]);
});

test('numbers are looked for with all their decimals', async () => {
  clock.stop();
  const grid = makeFiltered(
    { place: { updateBuffer: 80 } },
    {
      storeConfig: {
        fields: ['name', { name: 'place', type: 'number' }],
        data: [7.12, 7.125, 7.126].map((place, index) => ({ name: 'abc'[index], place })),
      },
    },
  );
  const { menu } = await open(grid, 'place');
  const [, above] = menu.query('numberfield');
  above.focus();
  await userEvent.keyboard('7.125{Tab}');
  // Rounded to two decimals the limit would be 7.12 or 7.13, leaving b and c or nothing. The exact
  // 7.125 leaves c alone.
  await expect.poll(() => names(grid)).toBe('c');
  expect(above.getRawValue()).toBe('7.125');
});

test('days are picked, and compared whatever the time', async () => {
  const grid = makeFiltered({ due: { value: { lt: day(3) }, dateFormat: 'Y-m-d' } });
  // The limit is the start of the third, so c, due at nine on that day, is not before it.
  expect(names(grid)).toBe('ab');
  expect(grid.store.getFilters().items[0].serialize()).toEqual({
    property: 'due',
    operator: 'lt',
    value: '2024-05-03',
  });
  const item = await open(grid, 'due');
  const checked = () => item.menu.query('menucheckitem[checked=true]').map(({ text }: any) => text);
  expect(checked()).toEqual(['Before']);
  const after = item.menu.down('menucheckitem[text=After]');
  await userEvent.hover(after.el.dom);
  await expect.poll(() => after.menu.isVisible()).toBe(true);
  const { picker } = after.menu;
  // Brings the fourth up in the picker; the click on the selected day is what chooses it and
  // closes the menu.
  picker.setValue(day(4));
  await userEvent.click(picker.el.dom.querySelector('.w-datepicker-selected'));
  // No day is before the third and after the fourth.
  expect([names(grid), checked(), after.menu.isVisible()]).toEqual(['e', ['After'], false]);
  // A click on a checked entry takes its filter off but keeps the day in the picker.
  await userEvent.click(after.el.dom);
  expect([names(grid), marked(grid)]).toEqual(['abcde', '']);
  // The day that its picker shows counts again.
  await userEvent.click(after.el.dom);
  expect([names(grid), checked()]).toEqual(['e', ['After']]);
});

// The filter's own dateFormat comes first, then the field's dateWriteFormat, then its dateFormat.
// With none of them the day is written as 2024-05-03.
test.each([
  [{}, {}, '2024-05-03'],
  [{ dateFormat: 'd.m.y' }, {}, '03.05.24'],
  [{ dateFormat: 'd.m.y', dateWriteFormat: 'Ymd' }, {}, '20240503'],
  [{ dateFormat: 'd.m.y' }, { dateFormat: 'Y/m/d' }, '2024/05/03'],
])('days are sent as servers know them: field %o, filter %o', (field, filter, value) => {
  const fields = [{ name: 'due', type: 'date', ...field }];
  const grid = makeFiltered({ due: { value: { eq: day(3) }, ...filter } }, { storeConfig: { fields } });
  expect(grid.store.getFilters().items[0].serialize().value).toBe(value);
});

test('days are found in a field without a type, too', () => {
  const data = [
    { name: 'a', due: '2024-05-03' },
    { name: 'b', due: '2024-05-04T10:30:00' },
  ];
  // The field cannot tell the type, so the column has to name it. The texts are read as dates, and
  // half past ten on the fourth equals that day.
  const column = { type: 'date', value: { eq: day(4) } };
  expect(names(makeFiltered({ due: column }, { storeConfig: { fields: ['name', 'due'], data } }))).toBe('b');
});

test('truths: the menu shows what is filtered for', async () => {
  const grid = makeFiltered({ done: { value: true } });
  expect(names(grid)).toBe('bd');
  const item = await open(grid, 'done');
  const [yes, no] = item.menu.items.items;
  expect([yes.checked, no.checked]).toEqual([true, false]);
  await userEvent.click(no.el.dom);
  expect([names(grid), marked(grid)]).toEqual(['ace', 'done']);
  // Choosing a value in the menu switches a filter on again that was off.
  item.setChecked(false);
  await userEvent.click(yes.el.dom);
  expect([names(grid), item.checked]).toEqual(['bd', true]);
  // Without a value there is nothing to switch on, but a truth is always chosen.
  grid.clearFilters();
  // The fifth column is left out because it has no filter object to call.
  for (const { filter } of grid.getColumns().slice(0, 4)) {
    filter.setActive(true);
  }
  // Text, number and date have no value left and stay off, while `done` filters for true.
  expect([names(grid), marked(grid)]).toEqual(['bd', 'done']);
});

test('filters added by code, also for 0 and false, and those of a store that is exchanged', () => {
  const grid = makeFiltered({ name: { value: 'a' } });
  const former = grid.store;
  // An entry without a value ends the filter of its column, so "a" is no longer looked for. One
  // for a column that does not exist is passed over. done = false leaves a, c and e, and place > 0
  // then leaves c and e.
  grid.filters.addFilter([
    { dataIndex: 'name' },
    { dataIndex: 'done', value: false },
    { dataIndex: 'place', value: { gt: 0 } },
    { dataIndex: 'missing', value: 1 },
  ]);
  expect([names(grid), marked(grid)]).toEqual(['ce', 'place done']);
  const other = makeStore('', { fields: ['name', 'place', 'due', 'done'] });
  other.loadData([
    { id: 1, name: 'x', place: 0, done: false },
    { id: 2, name: 'y', place: 1, done: false },
  ]);
  // The filters move to the new store, where x falls out with its place of 0. The former store is
  // freed of them.
  grid.reconfigure(other);
  expect([names(grid), marked(grid), former.isFiltered()]).toEqual(['y', 'place done', false]);
  // Other columns over the same fields go on with the filters there are.
  grid.reconfigure(null, [{ text: 'place', dataIndex: 'place', filter: 'number' }]);
  expect([names(grid), marked(grid), rows(grid)]).toEqual(['y', 'place', '1']);
  grid.destroy();
  // The store outlives the grid, so the destroyed grid must not go on listening to its filters.
  expect(other.getFilters().hasListeners.remove).toBeFalsy();
});

test('what a column was filtered by goes with it', () => {
  const grid = makeFiltered({ name: { value: 'a' }, place: { value: { lt: 3 } }, done: { value: false } });
  // The three leave a, then a to c, then a, c and e, which have just a in common. Without the
  // first, a and c are left.
  expect(names(grid)).toBe('a');
  grid.headerCt.remove(find(grid, 'name'));
  expect([names(grid), marked(grid)]).toEqual(['ac', 'place done']);
  // The new column has no filter, so those of the removed columns leave the store as well.
  grid.reconfigure(null, [{ text: 'due', dataIndex: 'due' }]);
  expect([names(grid), grid.store.isFiltered()]).toEqual(['abcde', false]);
});

test('saved filters come back, with dates as dates', () => {
  const first = makeFiltered({ due: { value: { gt: day(2) } } }, { stateful: true, stateId: 'filtered' });
  first.store.addFilter([
    { id: 'search', property: 'name', value: 'd' },
    { id: 'kept', property: 'place', operator: '<', value: 4, stateful: true },
  ]);
  const { filters } = first.store.getState();
  // The application's own come back only if they ask for it.
  expect(filters.map(({ id, value }: any) => [id, value])).toEqual([
    ['w-gridfilter-due-gt', '2024-05-02'],
    ['kept', 4],
  ]);
  // Of the saved filters, due after the second leaves c to e, and place below 4 takes e away. The
  // configured "before the second" gives way; with it nothing would be left.
  const second = makeFiltered({ due: { value: { lt: day(2) } } }, { storeConfig: { filters } });
  expect([names(second), marked(second)]).toEqual(['cd', 'due']);
  // The same when the grid is there already.
  const third = makeFiltered({ name: { value: 'e' }, due: { value: { lt: day(2) } } });
  // Not marked as stateful, this one belongs to the application, and restoring a state must leave
  // it alone.
  third.store.addFilter({ id: 'search', property: 'name', operator: '!=', value: 'c' });
  third.applyState({ storeState: { filters } });
  // The state brings c and d, and the filter added above removes c. The filter for "e" is not in
  // the state, so it goes.
  expect([names(third), marked(third)]).toEqual(['d', 'due']);
  third.clearFilters();
  // Only the filters of columns are cleared. place < 4 and the name other than "c" still apply and
  // leave a, b and d.
  expect([names(third), marked(third)]).toEqual(['abd', '']);
});

test('lists offer what the column holds, and keep what is checked', async () => {
  const grid = makeFiltered({ name: { type: 'list', value: 'b', updateBuffer: 60 } });
  const changes = vi.fn();
  expect([names(grid), marked(grid)]).toEqual(['b', 'name']);
  const item = await open(grid, 'name');
  const entries = () =>
    item.menu.items.items.map(({ text, checked }: any) => (checked ? '+' : '') + text).join(' ');
  // All five are offered though the store is filtered to b, as the list is made from the
  // unfiltered records.
  expect(entries()).toBe('a +b c d e');
  grid.store.on('filterchange', changes);
  const click = (text: string) => userEvent.click(item.menu.down(`menucheckitem[text=${text}]`).el.dom);
  await click('d');
  await click('a');
  await expect.poll(() => names(grid)).toBe('abd');
  // Texts of records are no markup.
  grid.store.add({ name: '<i>f</i>' });
  // This was the one record named "a", so that entry leaves the list although it was checked,
  // while b and d keep their checks.
  grid.store.first().set('name', 'b');
  grid.headerCt.menu.hide();
  await open(grid, 'name');
  expect(entries()).toBe('+b c +d e &lt;i&gt;f&lt;/i&gt;');
  // Unchecking b and d ends the filter, so the "a" that went before is not still being looked for.
  await click('b');
  await click('d');
  await expect.poll(() => grid.store.isFiltered()).toBe(false);
  expect([marked(grid), item.checked]).toEqual(['', false]);
});

test('an open list follows the data, and keeps what is being chosen', async () => {
  const grid = makeFiltered({ name: 'list' });
  const { menu } = await open(grid, 'name');
  const entries = () =>
    menu.items.items.map(({ text, checked }: any) => (checked ? '+' : '') + text).join(' ');
  const chosen = menu.down('menucheckitem[text=b]');
  await userEvent.click(chosen.el.dom);
  // The data changes while the choice of b may still be waiting to apply, and that choice must
  // survive the new list.
  grid.store.first().set('name', 'x');
  grid.store.add({ name: 'y' });
  await expect.poll(entries).toBe('x +b c d e y');
  // The checked entry is the same component as before, not a new one with the same text.
  expect(menu.down('menucheckitem[text=b]')).toBe(chosen);
  await expect.poll(() => names(grid)).toBe('b');
  expect(entries()).toBe('x +b c d e y');
});

test('lists with options of their own: values, pairs, and a store that has to load', async () => {
  // Nothing has loaded this store yet, so its entry appears some time after the menu has opened.
  const options = new Store({
    fields: ['id', 'text'],
    proxy: { type: 'memory', data: [{ id: 'c', text: 'See' }] },
  } as any);
  const grid = makeFiltered({
    name: { type: 'list', store: options, updateBuffer: 0 },
    place: {
      type: 'list',
      options: [1, null, [2, 'two'], { id: 3, text: 'three' }, [2, 'again']],
      single: true,
      updateBuffer: 0,
    },
  });
  let { menu } = await open(grid, 'name');
  await expect.poll(() => menu.items.items.map(({ text }: any) => text)).toEqual(['See']);
  await userEvent.click(menu.items.items[0].el.dom);
  expect(names(grid)).toBe('c');
  grid.clearFilters();
  ({ menu } = await open(grid, 'place'));
  expect(menu.items.items.map(({ text }: any) => text)).toEqual(['1', 'two', 'three']);
  await userEvent.click(menu.items.items[0].el.dom);
  await userEvent.click(menu.items.items[2].el.dom);
  // With `single`, choosing 3 unchecks 1, which leaves d. Both together would have given b and d.
  expect(names(grid)).toBe('d');
  grid.destroy();
  // A store that was handed in is not the filter's own, so it is still there after the grid is
  // destroyed.
  expect(options.destroyed).toBeFalsy();
});

test('dates are listed, sent and saved as their column and their field write them', async () => {
  const storeConfig = {
    fields: ['name', { name: 'due', type: 'date', dateFormat: 'Y-m-d' }],
    data: [day(1, 9), day(2), day(1, 14)].map((due, index) => ({ name: 'abc'[index], due })),
  };
  const columns = [{ wtype: 'datecolumn', text: 'due', dataIndex: 'due', format: 'j.n.y', filter: 'list' }];
  const grid = makeFiltered({}, { storeConfig, columns });
  const { menu } = await open(grid, 'due');
  expect(menu.items.items.map(({ text }: any) => text)).toEqual(['1.5.24', '2.5.24']);
  await userEvent.click(menu.items.items[0].el.dom);
  await expect.poll(() => names(grid)).toBe('ac');
  const { filters } = grid.store.getState();
  // The list shows days in the column's format, but the state writes them in the field's.
  expect(filters[0].value).toEqual(['2024-05-01']);
  // The saved text has to become a date again, both to find a and c and to check the right entry.
  const later = makeFiltered({}, { storeConfig: { ...storeConfig, filters }, columns });
  expect([names(later), (await open(later, 'due')).menu.items.items[0].checked]).toEqual(['ac', true]);
});
