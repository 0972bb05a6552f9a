/*
 * Checks what becomes of text that is typed but not yet entered when something else happens:
 * others change the record, another record comes, a save starts, a server answers late or the
 * field is destroyed. Most tests use `show`, which binds a field to the first of its records, and
 * then type, change data through the view model and leave the field. The typed text should reach
 * the record it was meant for, once, and should give way when it means nothing or is given up.
 * Steps depend on their order, since fields act after delays and bindings are delivered by
 * `notify`.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, GridPanel, type Item, Store } from '../../src';
import { fields, makeRows, Table } from '../data/saving/Table';
import { TableProxy } from '../data/saving/TableProxy';
import { inWebKit } from '../support/browser';
import { clock } from '../support/clock';
import { makeLateStore } from './lateServer';

// With the clock stopped, the fields' delayed work happens where a test calls `clock.pass`, not
// whenever real time allows. Some tests leave that call out to catch a text before its delay is
// over.
beforeEach(clock.stop);

const day = (month: number, date: number) => new Date(2026, month - 1, date);

/** A field that shows one of two records. */
function show(field: object, values: readonly unknown[], keyMap?: object) {
  // Every value becomes a record of one store; the view model starts with the first, and tests
  // swap in the second to see where a text goes.
  const store = new Store({ fields: ['value'], data: values.map((value) => ({ value })) });
  const records = store.getRange();
  const view: any = new Container({
    renderTo: document.body,
    keyMap,
    viewModel: { data: { record: records[0] } },
    items: [{ ...field, bind: '{record.value}' }] as Item[],
  });
  const model = view.getViewModel();
  // A change by others is complete once the binding has been told, so both steps belong together.
  // Without `notify` the field would not yet know of it.
  const change = (work: () => void) => {
    work();
    model.notify();
  };
  // The field has to show its record before anyone types, or this first delivery would come in the
  // middle of the text.
  model.notify();
  const [input] = view.items.items;
  return { field: input, dom: input.inputEl.dom, records, change, model };
}

const list = { wtype: 'combobox', store: ['New', 'Packed', 'Shipped'] };

// Each row types `begun`, lets something happen, and types `rest`. A beginning may have a meaning
// of its own: `12` is already a number, but the entry is to end as 1250. The third value is what
// somebody else sets meanwhile.
describe.each([
  {
    field: { wtype: 'textfield' },
    begun: 'Hotel',
    rest: ' Adler',
    values: ['a', 'b', 'c'],
    entered: 'Hotel Adler',
  },
  {
    field: { wtype: 'textarea' },
    begun: 'Hotel',
    rest: ' Adler',
    values: ['a', 'b', 'c'],
    entered: 'Hotel Adler',
  },
  { field: { wtype: 'numberfield' }, begun: '12', rest: '50', values: [1, 2, 3], entered: 1250 },
  {
    field: { wtype: 'datefield' },
    begun: '5/27',
    rest: '/2026',
    values: [day(1, 1), day(2, 2), day(3, 3)],
    entered: day(5, 27),
  },
  { field: list, begun: 'Ship', rest: 'ped', values: ['New', 'Packed', 'New'], entered: 'Shipped' },
  {
    field: { ...list, forceSelection: true },
    begun: 'Ship',
    rest: 'ped',
    values: ['New', 'Packed', 'New'],
    entered: 'Shipped',
  },
])('half a text in a $field.wtype', ({ field, begun, rest, values, entered }) => {
  const [first, second, other] = values;
  const begin = async (keyMap?: object) => {
    const scene = show(field, [first, second], keyMap);
    // The old text is selected, so the first key replaces it instead of adding to it.
    scene.field.focus(true);
    await userEvent.keyboard(begun);
    clock.pass(200);
    return scene;
  };

  test('stays while others change its record, and counts in the end', async () => {
    const { dom, records, change } = await begin();
    change(() => records[0]?.set('value', other, { commit: true }));
    // The text and the caret both stay: a rewritten input would send the caret elsewhere and mix
    // up the letters that follow.
    expect([dom.value, dom.selectionStart]).toEqual([begun, begun.length]);
    await userEvent.keyboard(rest);
    clock.pass(200);
    await userEvent.tab();
    // The finished entry wins over what others have set, and the second record is left alone.
    expect(records.map((record) => record.get('value'))).toEqual([entered, second]);
  });

  test('goes to its record when the next one comes', async () => {
    const { dom, records, change, model } = await begin();
    // No time passes after these keys, so the last part is still waiting when the record is
    // swapped. It has to be written to the old record before the binding turns to the new one.
    await userEvent.keyboard(rest);
    const text = dom.value;
    change(() => model.set('record', records[1]));
    expect(records.map((record) => record.get('value'))).toEqual([entered, second]);
    expect(dom.value).not.toBe(text);
  });

  test('is what a shortcut finds in the record', async () => {
    const found: unknown[] = [];
    // The handler sits on the container and reads the record, not the field, so the text must be
    // handed over before the shortcut runs.
    const { records } = await begin({ F9: () => found.push(records[0]?.get('value')) });
    await userEvent.keyboard(`${rest}{F9}`);
    expect(found).toEqual([entered]);
  });
});

test('what is no value for a record goes when its changes are given up', async () => {
  const { field, dom, records, change } = show({ wtype: 'numberfield' }, [9]);
  field.focus(true);
  await userEvent.keyboard('12..50');
  clock.pass(100);
  await userEvent.tab();
  expect([dom.value, field.isValid()]).toEqual(['12..50', false]);
  // Giving up the record's changes must reach the field's text too. Otherwise `12..50` would stay
  // beside a record that says 9.
  change(() => records[0]?.reject());
  expect([dom.value, records[0]?.get('value')]).toEqual(['9', 9]);
});

// In the small browser of WebKit the key does nothing.
test.skipIf(inWebKit)('Ctrl+Z takes typing back, and brings nothing of another record', async () => {
  const { field, records, change, model } = show({ wtype: 'textfield' }, ['Adler', 'Lenz']);
  field.focus(true);
  // The selected `Adler` is deleted, which leaves the first record with an empty text before the
  // second one comes.
  await userEvent.keyboard('{Delete}');
  clock.pass(100);
  change(() => model.set('record', records[1]));
  // One undo takes the `!` back. The two further ones must find nothing, or `Adler` would appear
  // in the record of `Lenz`.
  await userEvent.keyboard('{End}!{Control>}zzz{/Control}');
  clock.pass(100);
  expect([field.getValue(), ...records.map((each) => each.get('value'))]).toEqual(['Lenz', '', 'Lenz']);
});

test('what is typed below nothing makes an object of the view model’s data, but no selection', async () => {
  const view: any = new Container({
    renderTo: document.body,
    viewModel: { data: { customer: null, order: { address: null }, chosen: null } },
    items: [
      { wtype: 'dataview', reference: 'list', store: { data: [{ name: 'Ann' }] }, itemSelector: 'div' },
      { wtype: 'grid', bind: { selection: '{chosen}' }, store: { data: [{ name: 'Ann' }] }, columns: [] },
      ...['customer.name', 'order.address.city', 'list.selection.name', 'chosen.name'].map((path) => ({
        wtype: 'textfield',
        bind: `{${path}}`,
      })),
    ] as Item[],
  });
  const model = view.getViewModel();
  model.notify();
  // Each entry is finished and delivered before the next begins, so one field's new object can't
  // be mistaken for another's.
  for (const field of view.query('textfield')) {
    await userEvent.type(field.inputEl.dom, 'Zoe');
    await userEvent.tab();
    model.notify();
  }
  expect([
    model.get('customer'),
    model.get('order'),
    model.get('list.selection'),
    model.get('chosen'),
  ]).toEqual([{ name: 'Zoe' }, { address: { city: 'Zoe' } }, null, null]);
});

test('a command closes the list and keeps the text as it was typed', async () => {
  const { field, dom, records } = show({ wtype: 'timefield' }, [null]);
  field.focus(true);
  // F9 comes while the list may be open after the `2`. If it stayed open, Tab could take the
  // highlighted time in place of the typed 2:55.
  await userEvent.keyboard('2{F9}:55 AM{Tab}');
  // A time is stored as a date whose day is January 1, 2008; the hours and minutes are what
  // counts.
  expect([dom.value, records[0]?.get('value')]).toEqual(['2:55 AM', new Date(2008, 0, 1, 2, 55)]);
});

test('a save waits for the answer that says what was typed', async () => {
  const { store: towns, server } = makeLateStore();
  const { field, records } = show(
    { wtype: 'combobox', store: towns, valueField: 'id', forceSelection: true },
    [null],
  );
  // This is the store of the record that is edited, not `towns`, where the combo box looks for its
  // choices.
  const store = records[0]?.findStore();
  const told: unknown[] = [];
  field.focus(true);
  await userEvent.keyboard('Ulm{F9}');
  store?.sync({
    callback: (_operations: unknown, successful: boolean) => told.push(successful, records[0]?.dirty),
  });
  clock.pass(100);
  // Nobody knows the id for `Ulm` yet. A save that went out now would send the old null, so its
  // callback must not have run.
  expect(told).toEqual([]);
  server.answer('Ulm');
  clock.pass(100);
  // The id 5 is in the record before the callback runs, and the record is clean by then, so the
  // save included it.
  expect([told, records[0]?.get('value')]).toEqual([[true, false], 5]);
});

// The numbers are the value at first, what others set meanwhile, and the result. `Ulm` has the id
// 5: in a combo box it replaces the 2, while a tag field adds it to `[1, 2]`.
test.each([
  ['combobox', 1, 2, 5],
  ['tagfield', [1], [1, 2], [1, 2, 5]],
])(
  'a text counts once a server knows it, though its record changes meanwhile: %s',
  async (wtype, ...values) => {
    const [first, news, entered] = values;
    const { store: towns, server } = makeLateStore();
    const { field, dom, records, change } = show(
      { wtype, store: towns, valueField: 'id', forceSelection: true },
      [first],
    );
    // Two rows are loaded so that the values of the record can be shown; `Ulm` still has to be
    // asked for.
    towns.loadData(server.rows.slice(0, 2));
    field.focus(true);
    await userEvent.keyboard('Ulm');
    // The field is left while the question is open, and the record changes before the answer. The
    // late answer must be joined to the current value, not to the one from the start.
    dom.blur();
    change(() => records[0]?.set('value', news, { commit: true }));
    server.answer('Ulm');
    expect([records[0]?.get('value'), field.getValue()]).toEqual([entered, entered]);
  },
);

test('a text that equals the one it began with is no entry, and gives way to what others have set', async () => {
  for (const [field, value, other] of [
    [{ wtype: 'textfield' }, 'Ann', 'Bob'],
    [list, 'New', 'Shipped'],
  ] as const) {
    const { field: input, dom, records, change } = show(field, [value]);
    input.focus();
    await userEvent.keyboard('{End}x');
    clock.pass(100);
    // After both pauses the text is `Ann` again, or `New`. Treating it as an entry would overwrite
    // what others set next.
    await userEvent.keyboard('{Backspace}');
    clock.pass(100);
    change(() => records[0]?.set('value', other, { commit: true }));
    await userEvent.tab();
    expect([dom.value, records[0]?.get('value')]).toEqual([other, other]);
  }
});

test('so does one that stands for nothing', async () => {
  const { dom, records, change } = show({ ...list, queryMode: 'local', forceSelection: true }, ['New']);
  dom.focus();
  // `Lost` is not in the list, and `forceSelection` allows nothing else, so the text has no value
  // to defend against `Shipped`.
  await userEvent.keyboard('Lost');
  clock.pass(100);
  change(() => records[0]?.set('value', 'Shipped', { commit: true }));
  await userEvent.tab();
  expect([dom.value, records[0]?.get('value')]).toEqual(['Shipped', 'Shipped']);
});

test('the application can empty a field in which somebody has typed', async () => {
  const clear = (field: any) => field.lookupViewModel().get('record').set('value', null);
  const triggers = { clear: { cls: 'w-form-clear-trigger', handler: clear } };
  for (const wtype of ['textfield', 'numberfield', 'timefield', 'combobox']) {
    // The record begins with null and is set to null, so comparing those two would not show that
    // `12` has to go from the input.
    const { field, dom, records, model } = show({ wtype, triggers }, [null]);
    field.focus();
    await userEvent.keyboard('12');
    await userEvent.click(field.getTrigger('clear').el.dom);
    model.notify();
    // Leaving the field must not bring the typed text back after it was emptied.
    await userEvent.tab();
    expect([wtype, dom.value, records[0]?.get('value')]).toEqual([wtype, '', null]);
  }
});

test('tags that others add come beside the one that is being typed', async () => {
  const { field, records, change } = show({ wtype: 'tagfield', store: ['a', 'b', 'c', 'd'] }, [['a']]);
  field.focus();
  await userEvent.keyboard('d');
  clock.pass(100);
  change(() => records[0]?.set('value', ['a', 'b'], { commit: true }));
  await userEvent.keyboard('{Enter}');
  // The new tag is added to the tags as they are now. Adding it to those from the start would give
  // `a` and `d`, and drop the `b` of somebody else.
  expect(records[0]?.get('value')).toEqual(['a', 'b', 'd']);
});

test('a text goes to its record though the store has another object for that by now', async () => {
  const { field, records, change, model } = show({ wtype: 'textfield' }, ['Ann']);
  const store = records[0]?.findStore() as Store;
  field.focus(true);
  await userEvent.keyboard('Half');
  change(() => {
    // The reload puts a new object with the same id into the store. The text is still unsent, and
    // the next line makes the field let go of its record.
    store.loadData([{ id: records[0]?.id, value: 'Ann' }]);
    model.set('record', null);
  });
  // The look goes to the store's present object, since a value written to the old one would no
  // longer be seen or saved.
  expect(store.getAt(0)?.get('value')).toBe('Half');
});

test('a look at a list changes nothing, though it lacks the value', async () => {
  const { field, dom, records } = show(list, ['Lost']);
  await userEvent.click(field.getTrigger('picker').el.dom);
  clock.pass(100);
  expect(field.isExpanded).toBe(true);
  await userEvent.tab();
  // Opening the list and leaving it is no choice, so a value the list doesn't have is neither
  // replaced nor emptied.
  expect([dom.value, records[0]?.get('value')]).toEqual(['Lost', 'Lost']);
});

test('a save goes out though the field is closed before the server has told what was typed', async () => {
  const { store: towns, server } = makeLateStore();
  const { field, records } = show(
    { wtype: 'combobox', store: towns, valueField: 'id', forceSelection: true },
    [null],
  );
  const told: boolean[] = [];
  field.focus(true);
  await userEvent.keyboard('Ulm{Tab}');
  expect(server.open).toEqual(['Ulm']);
  // The question for `Ulm` is still open and its field is gone, so no answer will be entered any
  // more. A save that kept waiting for it would never go out.
  field.up('container').destroy();
  records[0]
    ?.findStore()
    ?.sync({ callback: (_operations: unknown, successful: boolean) => told.push(successful) });
  clock.pass(100);
  expect(told).toEqual([true]);
});

// The combo box looks for its choices in the very store that holds the edited record. A save that
// waits for the typed text and a search that waits for the save would block each other.
test('a list is saved though a text in one of its rows is still to be found in that very list', async () => {
  const random = () => 0;
  const table = new Table(makeRows(2), random);
  const proxy = new TableProxy({ table, random, isHealthy: true });
  // The proxy answers step by step when asked, so requests stay open until this loop has worked
  // through them all.
  const answerAll = () => {
    while (!proxy.isIdle()) {
      proxy.step();
    }
  };
  const store: any = new Store({ fields: [...fields, 'next'], proxy });
  // The first load sees row 1 alone. Row 2 becomes visible afterwards, so the text `n1` has to be
  // searched for through the proxy.
  table.isSeen = ({ id }) => id === 1;
  store.load();
  answerAll();
  table.isSeen = () => true;
  const record = store.first();
  const view: any = new Container({
    renderTo: document.body,
    viewModel: { data: { record } },
    items: [
      {
        wtype: 'combobox',
        store,
        valueField: 'id',
        displayField: 'name',
        minChars: 1,
        forceSelection: true,
        bind: '{record.next}',
      },
    ],
  });
  view.getViewModel().notify();
  record.set('city', 'Bonn');
  // This save is not answered yet when the typing starts, so the search meets a store that is
  // busy.
  store.sync();
  view.down('combobox').focus(true);
  await userEvent.keyboard('n1');
  clock.pass(1000);
  await userEvent.tab();
  store.sync();
  answerAll();
  // Both edits arrive: the city from before the typing, and the id 2 that was found for `n1`.
  expect(table.rows.get('1')).toMatchObject({ city: 'Bonn', next: 2 });
});

test('an entry that was wrong counts as soon as other rules make it right', async () => {
  // Each text lies between the two limits: 7 is too high for 5 and fits under 9, and likewise for
  // the time and the date.
  const cases: [wtype: string, first: unknown, limit: unknown, later: unknown, text: string][] = [
    ['numberfield', 1, 5, 9, '7'],
    ['timefield', new Date(2008, 0, 1, 9), '9:30 AM', '11:00 AM', '10:00 AM'],
    ['datefield', day(3, 2), day(3, 5), day(3, 9), '03/07/2026'],
  ];
  for (const [wtype, first, limit, later, text] of cases) {
    const { field, dom, records } = show({ wtype, maxValue: limit }, [first]);
    field.focus(true);
    await userEvent.keyboard(text);
    // Fields without a list have no `collapse`. For the others it closes the list, so that the
    // blur is the end of the entry.
    field.collapse?.();
    dom.blur();
    expect([field.hasActiveError(), records[0]?.get('value')]).toEqual([true, first]);
    // Nobody touches the field here: the new limit alone must clear the error and hand the waiting
    // entry to the record.
    field.setMaxValue(later);
    expect([field.hasActiveError(), dom.value]).toEqual([false, text]);
    expect(records[0]?.get('value')).toEqual(field.getValue());
  }
  // The second of two passwords that must be alike is typed first.
  let other = '';
  const validator = (value: string) => value === other || 'They differ';
  const { field, dom, records } = show({ wtype: 'textfield', validator }, ['']);
  field.focus();
  await userEvent.keyboard('secret');
  dom.blur();
  // The rule depends on a variable that the field can't watch, so it is asked again when the field
  // is entered and left, though its text is the same.
  other = 'secret';
  field.focus();
  dom.blur();
  expect([dom.value, records[0]?.get('value')]).toEqual(['secret', 'secret']);
});

test.each([
  ['combobox', 'Packed'],
  ['tagfield', ['New', 'Packed']],
])('who leaves a %s for a row of a list finds the choice that was typed', async (wtype, chosen) => {
  const { field, records } = show({ ...list, wtype, queryMode: 'local', forceSelection: true }, ['New']);
  const rows: any = new GridPanel({
    renderTo: document.body,
    columns: [{ dataIndex: 'value' }],
    store: { data: [{ value: 'row' }] },
  });
  const found: unknown[] = [];
  const look = () => found.push(field.getValue());
  // Listeners of both events must find the choice already made, so it has to be settled before
  // either is fired. With the record that makes three looks.
  field.on({ blur: look, focusleave: look });
  field.focus(true);
  // The clock does not move after the typing, so the delayed search has not run; leaving has to
  // find `Packed` in the local list at once.
  await userEvent.keyboard('Packed');
  await userEvent.click(rows.getView().getNode(0));
  expect([...found, records[0]?.get('value')]).toEqual([chosen, chosen, chosen]);
});

test('a field that is emptied in the middle of a text is empty for its record, and its list is closed', async () => {
  const triggers = { clear: { cls: 'w-form-clear-trigger', handler: (field: any) => field.clearValue() } };
  for (const forceSelection of [true, false]) {
    const { field, dom, records } = show({ ...list, forceSelection, triggers }, ['New']);
    field.focus(true);
    await userEvent.keyboard('Pa');
    // The pause is long enough for the list to open on `Pa`, so there is a suggestion that could
    // be taken by mistake.
    clock.pass(60);
    expect(field.isExpanded).toBe(true);
    await userEvent.click(field.getTrigger('clear').el.dom);
    expect([dom.value, records[0]?.get('value')]).toEqual(['', null]);
    await userEvent.tab();
    // Tab must neither choose `Packed` from the closed list nor, with `forceSelection`, bring the
    // former `New` back.
    expect([dom.value, records[0]?.get('value')]).toEqual(['', null]);
  }
});

test('a date that was typed stays while people look at the calendar', async () => {
  const { field, dom, records, change } = show({ wtype: 'datefield' }, [day(1, 1)]);
  field.focus(true);
  await userEvent.keyboard('3/4/2026');
  // The focus moves into the calendar, but the entry isn't over. The date that others set now must
  // not replace the typed text.
  await userEvent.click(field.getTrigger('picker').el.dom);
  change(() => records[0]?.set('value', day(6, 6)));
  expect(dom.value).toBe('3/4/2026');
  await userEvent.keyboard('{Escape}');
  dom.blur();
  // When the field is really left, the typed March 4 wins over June 6 and is written in the
  // field's format.
  expect([dom.value, records[0]?.get('value')]).toEqual(['03/04/2026', day(3, 4)]);
});

test('the same choice counts again after a reload has given it up', async () => {
  const { store, server } = makeLateStore([{ id: 1, text: 'New' }]);
  store.load();
  server.answer();
  const view: any = new Container({
    renderTo: document.body,
    viewModel: { data: { order: store.getAt(0) } },
    items: [{ ...list, forceSelection: true, bind: '{order.text}' } as Item],
  });
  const [field] = view.items.items;
  // `between` runs after the typing and before the blur, so whatever it does to the record meets
  // an unfinished entry.
  const enter = async (between: () => void) => {
    field.focus(true);
    await userEvent.keyboard('Shipped');
    between();
    view.getViewModel().notify();
    field.inputEl.dom.blur();
    return store.getAt(0).get('text');
  };
  expect(await enter(() => {})).toBe('Shipped');
  // The reload discards the first `Shipped`, and the check inside makes sure that the record says
  // `New` again before the entry ends.
  const reload = () => {
    store.reload();
    server.answer();
    expect(store.getAt(0).get('text')).toBe('New');
  };
  field.setRawValue('');
  // `Shipped` was also the last choice of this field. If the entry were compared with that rather
  // than with the record, it would seem unchanged and `New` would stay.
  expect(await enter(reload)).toBe('Shipped');
});
