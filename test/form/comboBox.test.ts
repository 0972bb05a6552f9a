/*
 * Tests a combo box, and in places a tag field, in a real browser page while the clock is stopped,
 * so that delays pass only by clock.pass. make builds a field, write and userEvent act on it, and
 * look reads its text and value as one pair, which the expectations compare. record collects
 * events in a list that goes on filling. Where a server matters, makeLateStore gives a store whose
 * requests stay open until the test calls answer or fail, so that the state in between can be
 * looked at.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  ComboBox,
  type ComboBoxOptions,
  Component,
  Container,
  define,
  FormPanel,
  type Model,
  Store,
  TagField,
} from '../../src';
import { clock } from '../support/clock';
import { finger } from '../support/pointer';
import { makeLateStore, towns } from './lateServer';

/**
 * The expectations rest on the ids and order of towns: 1 Kassandra, 2 Kassel, 3 Kiel, 4 Köln, 5
 * Ulm. Position n in the full list therefore has id n + 1.
 */
const makeStore = (rows: object[] = towns): any => new Store({ fields: ['id', 'text'], data: rows });

/**
 * Options override the defaults, but store comes last, so that an option that is undefined still
 * gives a fresh store. Fields without a given store share nothing with each other.
 */
const make = (options: Partial<ComboBoxOptions> = {}): any =>
  new ComboBox({
    renderTo: document.body,
    valueField: 'id',
    queryMode: 'local',
    ...options,
    store: options.store ?? makeStore(),
  });

/**
 * A record with a single field, for the test that loads a form and writes it back.
 */
const Order = define(null, { extend: 'Dova.data.Model', fields: ['town'] }) as unknown as typeof Model;

/**
 * Text and value are read together, because many cases differ in one of them alone: ['', 2] is a
 * value still without its record.
 */
const look = (field: any) => [field.inputEl.dom.value, field.getValue()];

/** Types a text in the place of the one there is. */
async function write(field: any, text: string): Promise<void> {
  // focus(true) selects the text, so the first key replaces it. An empty text has no keys to send,
  // so Delete removes the selection instead.
  field.focus(true);
  await userEvent.keyboard(text || '{Delete}');
  // Time for the delayed search that follows typing; without it the list wouldn't have been
  // filtered yet.
  clock.pass(30);
}

/**
 * Leaves without a key or click, so no list can take Tab or Enter as a choice.
 */
const leave = () => (document.activeElement as HTMLElement).blur();

/**
 * The handlers are attached after make, so the initial value isn't in the log.
 */
function record(field: any, ...names: string[]): string[] {
  const log: string[] = [];
  for (const name of names) {
    field.on(name, (_field: any, a: any, b: any) => {
      // Records are told by their text, everything else as a string. An event without a second
      // argument, such as collapse, gives "undefined".
      const tell = (each: any) => (each?.isModel ? each.get('text') : String(each));
      // A change passes the new value first, but is logged as "old > new". Other arguments may be
      // one record or several; flat treats both alike and gives "Ulm+Köln".
      log.push(`${name} ${name === 'change' ? `${b} > ${a}` : [a].flat().map(tell).join('+')}`);
    });
  }
  // The caller gets the live list, so splice(0) reads what has come and empties it for the next
  // part.
  return log;
}

beforeEach(clock.stop);
afterEach(() => document.querySelector('select')?.remove());

test('a value finds its text in lists, pairs and stores, and text its value', () => {
  // Each case has the options, the value and the expected text and value. Without multiSelect, [3,
  // 1] keeps its first, 3. An unknown "Bonn" stays as free text, but 0 without a record becomes
  // null. With forceSelection, unknown values are dropped: [5, 9, 1] gives [5, 1]. A line break
  // from the template arrives as a blank.
  const cases: [Partial<ComboBoxOptions>, unknown, unknown[]][] = [
    [{ store: ['Ulm', 'Kiel'] }, 'Kiel', ['Kiel', 'Kiel']],
    [
      {
        store: [
          ['u', 'Ulm'],
          ['k', 'Kiel'],
        ],
      },
      'k',
      ['Kiel', 'k'],
    ],
    [{}, 2, ['Kassel', 2]],
    [{}, [3, 1], ['Kiel', 3]],
    [{ multiSelect: true }, [3, 1], ['Kiel, Kassandra', [3, 1]]],
    [{ multiSelect: true, delimiter: ' | ' }, 2, ['Kassel', [2]]],
    [{ displayTpl: '<tpl for=".">{text}\n ({id})</tpl>' }, 2, ['Kassel (2)', 2]],
    // Values without a record
    [{}, 'Bonn', ['Bonn', 'Bonn']],
    [{}, 0, ['', null]],
    [{ forceSelection: true }, 'Bonn', ['', null]],
    [{ forceSelection: true, valueNotFoundText: 'Closed' }, 'Bonn', ['Closed', null]],
    [{ multiSelect: true, forceSelection: true }, [5, 9, 1], ['Ulm, Kassandra', [5, 1]]],
  ];
  for (const [options, value, expected] of cases) {
    const field = make({ ...options, value });
    // The second argument names the case when it fails, since all of them run in one loop.
    expect(look(field), JSON.stringify([options, value])).toEqual(expected);
    // The same once it is there
    field.setValue(null);
    // null comes first so that this is a real change, and not the value that is there already.
    field.setValue(value);
    expect(look(field)).toEqual(expected);
    field.destroy();
  }
});

test('several values keep their order, and nothing is submitted as an empty text', () => {
  const field = make({ multiSelect: true, value: [1, 2], name: 'town' });
  const log = record(field, 'change', 'select');
  field.setValue([2, 1]);
  // 1 is held already, so just 5 is added, at the end.
  field.addValue([5, 1]);
  // A record will do as a value, too: position 2 is Kiel, which gives 3.
  field.setValue(field.getStore().getAt(2));
  // A new order alone is a change. No select is told, as nobody has chosen in the list.
  expect(log).toEqual(['change 1,2 > 2,1', 'change 2,1 > 2,1,5', 'change 2,1,5 > 3']);
  expect(field.getSubmitData()).toEqual({ town: [3] });
  field.clearValue();
  // An empty choice is submitted as an empty text, no values equal null, and the order counts in a
  // comparison.
  expect([field.getSubmitData(), field.isEqual([], null), field.isEqual([1, 2], [2, 1])]).toEqual([
    { town: '' },
    true,
    false,
  ]);
});

test('a choice tells of itself in order, and anybody can be against it', async () => {
  const field = make({ value: 1 });
  const log = record(field, 'beforeselect', 'beforedeselect', 'change', 'collapse', 'select');
  const choose = (index: number) => userEvent.click(field.picker.getNode(index));
  field.focus();
  field.expand();
  await choose(1);
  // Both questions come before the change, while it can still be stopped. select comes after
  // collapse, so its listeners find the list closed.
  expect(log.splice(0)).toEqual([
    'beforeselect Kassel',
    'beforedeselect Kassandra',
    'change 1 > 2',
    'collapse undefined',
    'select Kassel',
  ]);
  field.setValue(3);
  // A value set by code is questioned in the same way, but tells no select.
  expect(log.splice(0)).toEqual(['beforeselect Kiel', 'beforedeselect Kassel', 'change 2 > 3']);
  for (const event of ['beforeselect', 'beforedeselect']) {
    // Kept in a constant, since un has to get the same function. Otherwise the first veto would
    // stay and hide whether the second one works.
    const against = () => false;
    field.on(event, against);
    field.setValue(5);
    field.expand();
    await choose(0);
    // Neither setValue(5) nor the click on Kassandra gets past a listener that answers false.
    expect(look(field)).toEqual(['Kiel', 3]);
    field.un(event, against);
  }
});

test('several can be chosen while the list is open', async () => {
  const field = make({ multiSelect: true, value: [5] });
  const log = record(field, 'select');
  await userEvent.click(field.getTrigger('picker').el.dom);
  // The list opens at Ulm, so ArrowUp reaches Köln. Enter adds it and leaves the list open.
  await userEvent.keyboard('{ArrowUp}{Enter}');
  await userEvent.click(field.picker.getNode(0));
  // Values stand in the order in which they were chosen, not in that of the list.
  expect([look(field), field.isExpanded]).toEqual([['Ulm, Köln, Kassandra', [5, 4, 1]], true]);
  // A second click on Ulm takes it out again, and this is told as a select with those that remain.
  await userEvent.click(field.picker.getNode(4));
  expect([log, field.getValue()]).toEqual([
    ['select Ulm+Köln', 'select Ulm+Köln+Kassandra', 'select Köln+Kassandra'],
    [4, 1],
  ]);
});

test('a tap on an item of a list that stays open leaves the focus in the field', async () => {
  const field = make({ multiSelect: true });
  await userEvent.click(field.getTrigger('picker').el.dom);
  await finger.tap({ dom: field.picker.getNode(1) });
  // The focus has to stay in the input; otherwise the tap would count as leaving the field.
  expect([field.getValue(), field.isExpanded, field.hasFocus]).toEqual([[towns[1]?.id], true, true]);
});

test.each(['{ArrowDown}', '{Alt>}{ArrowDown}{/Alt}'])(
  'after %s the arrow keys go on from the choice',
  async (open) => {
    const field = make({ store: ['Stk', 'm', 'kg', 'l'], value: 'kg' });
    field.focus();
    // The first key opens the list at "kg", the second goes on to "l". If opening began at the
    // top, Enter would take "m".
    await userEvent.keyboard(`${open}{ArrowDown}{Enter}`);
    expect(field.getValue()).toBe('l');
  },
);

test('people leave the field: their text becomes a value, or gives way to the one before', async () => {
  const force = { forceSelection: true };
  // The cases start from Kassel with id 2, unless they bring a value of their own. "ulm" finds Ulm
  // under forceSelection, but with caseSensitive it finds nothing and Kassel comes back. Without
  // forceSelection "ulm" stays as a text of its own. An empty text clears the field, except where
  // allowBlank is false.
  const cases: [Partial<ComboBoxOptions>, string, unknown[]][] = [
    [{}, 'Bonn', ['Bonn', 'Bonn']],
    [{}, 'Ulm', ['Ulm', 5]],
    [{}, '', ['', null]],
    [force, 'Ulm', ['Ulm', 5]],
    // Phones add a blank to words.
    [force, 'ulm ', ['Ulm', 5]],
    [{ ...force, caseSensitive: true }, 'ulm', ['Kassel', 2]],
    [{}, 'ulm', ['ulm', 'ulm']],
    [force, 'Bonn', ['Kassel', 2]],
    [force, '', ['', null]],
    [{ ...force, allowBlank: false }, '', ['Kassel', 2]],
    [{ ...force, value: null }, 'Bonn', ['', null]],
  ];
  for (const [options, text, expected] of cases) {
    const field = make({ value: 2, ...options });
    await write(field, text);
    // The list would offer something to Tab.
    field.collapse();
    leave();
    expect(look(field), JSON.stringify([options, text])).toEqual(expected);
    // What gives way leaves no error behind, not even an empty text that isn't allowed.
    expect([field.isValid(), field.getActiveErrors()]).toEqual([true, []]);
    field.destroy();
  }
});

test('of two records with one text, the one that was there stays', async () => {
  // Ids 5 and 6 are both called Ulm. A search by text alone would find 5 first and change the
  // value though nobody chose anything.
  const rows = [...towns, { id: 6, text: 'Ulm' }];
  const field = make({ forceSelection: true, store: makeStore(rows), value: 6 });
  await write(field, 'Ulm');
  field.collapse();
  leave();
  expect(look(field)).toEqual(['Ulm', 6]);
});

test('a value waits for its record, as it is', async () => {
  const { store, server } = makeLateStore();
  // forceSelection must not reject the value yet: as long as the store has no records, a missing
  // one proves nothing.
  const field = make({ store, queryMode: 'remote', value: 2, forceSelection: true, autoLoadOnValue: true });
  // Shares the store, so one answer has to serve both fields.
  const several = make({ store, queryMode: 'remote', multiSelect: true, value: [5, 2] });
  const log = record(field, 'change');
  expect([look(field), look(several)]).toEqual([
    ['', 2],
    ['', [5, 2]],
  ]);
  server.fail();
  // A failed request proves nothing about the value either, so it stays and is still submitted.
  expect([look(field), field.getSubmitValue()]).toEqual([['', 2], 2]);
  store.load();
  server.answer();
  // The texts appear, yet the log is empty: finding the record of a value is no change of the
  // value.
  expect([look(field), look(several), log]).toEqual([['Kassel', 2], ['Ulm, Kassel', [5, 2]], []]);

  // Values that can be seen are seen at once.
  const names = make({ store: makeLateStore().store, valueField: 'text', value: 'Kiel' });
  expect(look(names)).toEqual(['Kiel', 'Kiel']);
  await write(names, 'x');
  expect(look(names)).toEqual(['x', 'x']);
});

test('a list that people open for the first time stays open when it brings the record of the value', async () => {
  const { store, server } = makeLateStore();
  const field = make({ store, queryMode: 'remote', value: 2 });
  await userEvent.click(field.getTrigger('picker').el.dom);
  // The answer comes while the list is open. Giving the value its text must not close it as a
  // choice would.
  server.answer();
  expect([look(field), field.isExpanded]).toEqual([['Kassel', 2], true]);
});

test('a server is asked for a value once, and one that it doesn’t know stays in the record', () => {
  // More towns than the first page brings, so that 28 exists at the server but isn't in the usual
  // answer.
  const many = Array.from({ length: 30 }, (_, index) => ({ id: index + 1, text: `Town ${index + 1}` }));
  const { store, server } = makeLateStore(many);
  const options = { store, queryMode: 'remote', valueField: 'id', autoLoadOnValue: true } as const;
  const view = new FormPanel({
    renderTo: document.body,
    trackResetOnLoad: true,
    viewModel: { data: { town: 28 } },
    items: [
      { wtype: 'combobox', ...options, name: 'town', forceSelection: true, allowBlank: false },
      { wtype: 'combobox', ...options, bind: '{town}', forceSelection: true },
    ],
  });
  const [field, bound]: any[] = view.items.items;
  const form = view.getForm();
  // There is no town 99, so this value never finds a record.
  const order = new Order({ id: 1, town: 99 });
  form.loadRecord(order);
  view.getViewModel().notify();
  // One request for each value. The first field counts as valid meanwhile, though it has no text
  // and may not be blank.
  expect([field.isValid(), server.asked.map(({ params }) => params)]).toEqual([
    true,
    [{ id: '99' }, { id: '28' }],
  ]);
  // It answers with the first page, whatever it was asked for.
  server.answer();
  // Two requests are open, so there are two answers to give.
  server.answer();
  // A page without the value proves nothing, so both values stay, and no further request goes out.
  expect([server.asked, look(field), look(bound)]).toEqual([[], ['', 99], ['', 28]]);
  // Positions start at 0, so this is town 28 alone.
  server.rows = many.slice(27, 28);
  bound.setValue(28);
  server.answer();
  expect([server.asked, look(field), look(bound)]).toEqual([[], ['', 99], ['Town 28', 28]]);
  // Now it says that there is no such town.
  server.rows = [];
  // The same value set again asks again. This time the answer is empty, which does rule the town
  // out.
  field.setValue(99);
  server.answer();
  form.updateRecord();
  // The field shows nothing now, but updateRecord leaves 99 in the record: neither the order nor
  // the field counts as changed.
  expect([look(field), look(bound), order.dirty, field.isDirty()]).toEqual([
    ['', null],
    ['Town 28', 28],
    false,
    false,
  ]);
  // A null that is set on purpose does reach the record, unlike the one that came from the empty
  // answer.
  field.setValue(null);
  form.updateRecord();
  expect(order.get('town')).toBe(null);
});

test('text and tags follow other objects for the same records', () => {
  const store = makeStore();
  // These records have no id field, so the new object can be recognized by the value field alone.
  const keyless = new Store({ fields: ['code', 'text'], data: [{ code: 2, text: 'Kassel' }] });
  const combo = make({ store, value: 2 });
  const tags = new TagField({
    renderTo: document.body,
    store,
    queryMode: 'local',
    valueField: 'id',
    value: [2],
  });
  const other = make({ store: keyless, valueField: 'code', value: 2 });
  const log = [combo, other].flatMap((field) => record(field, 'select', 'change'));
  combo.expand();
  // loadData puts new record objects in the place of the old ones. The fields must show the new
  // text though the value is the same.
  store.loadData([{ id: 2, text: 'Cassel' }]);
  keyless.loadData([{ code: 2, text: 'Cassel' }]);
  // The log is empty because 2 is still 2; a new text for the same value tells neither select nor
  // change.
  expect([look(combo), look(other), tags.itemList.dom.textContent, log]).toEqual([
    ['Cassel', 2],
    ['Cassel', 2],
    'Cassel',
    [],
  ]);
});

test('the store changes: the value stays, unless it must be one of its records', () => {
  const store = makeStore();
  const free = make({ store, value: 2 });
  const bound = make({ store, value: 2, forceSelection: true });
  const typed = make({ store, value: 'Bonn' });
  expect(look(make({ store, valueField: 'text', value: 'Ulm' }))).toEqual(['Ulm', 'Ulm']);
  const values = () => [free, bound, typed].map((field) => look(field).join(' '));
  // This is Kassandra, which no field holds, so the texts of the fields must not move because of
  // it.
  store.getAt(0).set('text', 'Aachen');
  store.getById(2).set('text', 'Cassel');
  expect(values()).toEqual(['Cassel 2', 'Cassel 2', 'Bonn Bonn']);
  // Moving is no removal, and somebody's search no end.
  store.sort('text', 'DESC');
  store.getById(2).set('text', 'Zassel');
  // The search of one field filters the shared store down to Aachen. Kassel's record is hidden by
  // that, but the other field keeps it, as the search will end.
  free.doQuery('Aa', false, true);
  expect([store.getCount(), ...values()]).toEqual([1, 'Zassel 2', 'Zassel 2', 'Bonn Bonn']);
  free.destroy();
  // With the searching field gone, its filter is gone as well and all 5 records are back.
  expect([store.getCount(), look(bound)]).toEqual([5, ['Zassel', 2]]);
  // This filter is set on the store itself and hides "Zassel". Here the field with forceSelection
  // does lose its value.
  store.filter('text', 'K');
  expect(look(bound)).toEqual(['', null]);
  store.clearFilter();
  bound.setValue(5);
  // Removing the record counts like such a filter: the value has nothing left to stand for.
  store.remove(store.getById(5));
  expect(look(bound)).toEqual(['', null]);
});

test('another store: the value looks for its record there, and own filters go along', async () => {
  const filters = [{ property: 'text', value: 'K' }];
  const old = makeStore();
  const field = make({ store: old, value: 3, filters });
  field.expand();
  // The filter leaves the four towns that begin with K; Ulm is hidden.
  expect(old.getCount()).toBe(4);
  const store = makeStore([
    { id: 3, text: 'Lübeck' },
    { id: 4, text: 'Kleve' },
  ]);
  field.setStore(store);
  // 3 is found in the new store as Lübeck, even though the filter hides it there. The old store
  // has all 5 back, and the new one shows just Kleve.
  expect([look(field), old.getCount(), store.getCount()]).toEqual([['Lübeck', 3], 5, 1]);
  field.setFilters(null);
  expect(store.getCount()).toBe(2);
  await userEvent.click(field.picker.getNode(1));
  expect(look(field)).toEqual(['Kleve', 4]);
  field.setFilters({ property: 'id', value: 4 });
  // The store was given from outside, so it outlives the field, and the field takes its filter
  // off.
  field.destroy();
  expect([store.destroyed, store.getCount()]).toEqual([false, 2]);
  // What people are looking for goes along, and can be ended there.
  const next = makeStore();
  const searching = make();
  searching.doQuery('ki', false, true);
  searching.setStore(next);
  // "ki" finds Kiel alone in the new store, which shows that the search has moved with the field.
  expect(next.getCount()).toBe(1);
  searching.doQuery('', true);
  expect(next.getCount()).toBe(5);
  const own = make({ store: [1, 2] });
  // The field made this store from an array, so it belongs to the field and is destroyed with it.
  const made = own.getStore();
  own.destroy();
  expect(made.destroyed).toBe(true);
});

test('Tab and Enter leave several values as they are, unless people have gone to an item', async () => {
  const field = make({ multiSelect: true, value: [1, 2] });
  const open = () => userEvent.click(field.getTrigger('picker').el.dom);
  await open();
  // Takes Kassandra out again. The Tab after it must leave [2] alone, as no key has led to an
  // item.
  await userEvent.click(field.picker.getNode(0));
  await userEvent.tab();
  expect(field.getValue()).toEqual([2]);
  await open();
  // Nobody has moved by arrow, so Enter closes the list and doesn't toggle the item at which it
  // opened.
  await userEvent.keyboard('{Enter}');
  expect([field.getValue(), field.isExpanded]).toEqual([[2], false]);
  await open();
  // ArrowDown goes from Kassel to Kiel. The first Enter adds 3, the second closes the list.
  await userEvent.keyboard('{ArrowDown}{Enter}{Enter}');
  expect([field.getValue(), field.isExpanded]).toEqual([[2, 3], false]);
  await open();
  // ArrowUp and Enter take Kassel out of [2, 3]. After ArrowDown, Tab on Kiel must leave it in, so
  // [3] remains.
  await userEvent.keyboard('{ArrowUp}{Enter}{ArrowDown}{Tab}');
  expect(field.getValue()).toEqual([3]);
});

test('who adds a value keeps the others, whatever their texts contain', async () => {
  // The texts contain the delimiter. Split at each comma, "Meier, Hans" would give two parts that
  // match nobody, and the values 1 and 2 would be lost.
  const names = [
    [1, 'Meier, Hans'],
    [2, 'Kurz, Ida'],
    [3, 'Lang, Udo'],
  ];
  const field = make({ multiSelect: true, store: names as any, value: [1, 2] });
  field.focus();
  await userEvent.keyboard('{End}, Lang');
  clock.pass(30);
  await userEvent.keyboard('{Enter}');
  expect(field.getValue()).toEqual([1, 2, 3]);
});

test('what the list doesn’t offer can’t be entered', async () => {
  const store = makeStore();
  const field = make({ store, forceSelection: true });
  // Ulm is in the store but hidden by this filter, so it can't be entered, while "kiel" still
  // finds its record.
  store.filter('text', 'Kiel');
  await write(field, 'Ulm');
  leave();
  expect(look(field)).toEqual(['', null]);
  await write(field, 'kiel');
  leave();
  expect(look(field)).toEqual(['Kiel', 3]);
});

test('a store that its server filters is searched here, too', async () => {
  // remoteFilter leaves filtering to a server, but the queryMode is local, so the field has to
  // filter these records itself.
  const field = make({ store: new Store({ fields: ['id', 'text'], remoteFilter: true, data: towns }) });
  await write(field, 'Ul');
  expect(field.getStore().getCount()).toBe(1);
  await userEvent.keyboard('{Enter}');
  leave();
  expect([look(field), field.getStore().getCount()]).toEqual([['Ulm', 5], 5]);
});

test('the towns of another country take the place of the town', async () => {
  const { store, server } = makeLateStore([{ id: 9, text: 'Wien' }]);
  // The new towns come once as pairs that are there at once, and once from a store that still has
  // to load.
  for (const next of [[[9, 'Wien']], store]) {
    const town = make({ value: 3, forceSelection: true });
    // The town's store is replaced within the select event, as an application would do it.
    const land = make({ store: ['D', 'A'], listeners: { select: () => town.setStore(next) } });
    await userEvent.click(land.getTrigger('picker').el.dom);
    await userEvent.click(land.picker.getNode(1));
    if (next === store) {
      // Until the answer comes, the store is empty and the old value may wait. Vienna's record
      // alone then rules out 3.
      store.load();
      server.answer();
    }
    expect([look(town), town.getSubmitValue()]).toEqual([['', null], '']);
  }
});

test('a choice rules out another one that is filtered by it', async () => {
  const view: any = new Container({
    renderTo: document.body,
    referenceHolder: true,
    viewModel: {},
    items: [
      { wtype: 'combobox', reference: 'letter', store: ['K', 'U'], value: 'K' },
      {
        wtype: 'combobox',
        store: makeStore(),
        queryMode: 'local',
        valueField: 'id',
        forceSelection: true,
        bind: { filters: { property: 'text', value: '{letter.value}' } },
      },
    ],
  });
  const [letter, town] = view.items.items;
  view.getViewModel().notify();
  // Kiel fits the filter K, so the value is valid before the letter changes.
  town.setValue(3);
  await userEvent.click(letter.getTrigger('picker').el.dom);
  await userEvent.click(letter.picker.getNode(1));
  // The new letter reaches the binding after a delay. Without this time, notify would still find
  // the old filter.
  clock.pass(60);
  view.getViewModel().notify();
  expect([letter.getValue(), look(town), town.getSubmitValue()]).toEqual(['U', ['', null], '']);
});

test('arrays and records take turns in one field', () => {
  const field = make({ displayField: 'text', store: [] });
  // The list is opened each time, so that the items are those of the present store, and closed
  // again for the next one.
  const texts = () => {
    field.expand();
    const shown = field.picker.getNodes().map((node: HTMLElement) => node.textContent);
    field.collapse();
    return [...look(field), ...shown];
  };
  field.setStore(makeStore(towns.slice(0, 2)));
  field.setValue(2);
  expect(texts()).toEqual(['Kassel', 2, 'Kassandra', 'Kassel']);
  // The field was set up for records with id and text. With pairs it has to read values and texts
  // from the array instead, and go back again below.
  field.setStore([[2, 'Cassel']]);
  expect(texts()).toEqual(['Cassel', 2, 'Cassel']);
  field.setStore(makeStore(towns.slice(1, 2)));
  // The value 2 is set once and survives each change of store; its text comes from the store of
  // the moment.
  expect(texts()).toEqual(['Kassel', 2, 'Kassel']);
});

test('a list that is loaded anew leaves people where they were', async () => {
  // Enough rows to scroll.
  const rows = Array.from({ length: 40 }, (_, index) => ({ id: index + 1, text: `Town ${index + 1}` }));
  const { store, server } = makeLateStore(rows);
  store.load();
  server.answer();
  const field = make({ store });
  await userEvent.click(field.getTrigger('picker').el.dom);
  // The list opens at Town 1, so two keys lead to Town 3.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  const list = field.picker.listWrap.dom;
  // Set after the keys, because moving to an item may scroll the list by itself.
  list.scrollTop = 200;
  store.reload();
  server.answer();
  expect([list.scrollTop, field.picker.highlightedItem.textContent]).toEqual([200, 'Town 3']);
});

test('the selected record can be bound', async () => {
  const store = makeStore();
  // The model holds a whole record under town, but a plain id under id; the two fields are bound
  // in these different ways.
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { town: store.getAt(1), id: 5 } },
    items: [
      { wtype: 'combobox', store, queryMode: 'local', valueField: 'id', bind: { selection: '{town}' } },
      { wtype: 'combobox', store, queryMode: 'local', valueField: 'id', bind: '{id}', reference: 'second' },
      { wtype: 'component', bind: '{town.text} {id} {second.selection.text}' },
    ],
  });
  const [first, second, label]: any[] = view.items.items;
  const model = view.getViewModel();
  model.notify();
  expect([look(first), look(second)]).toEqual([
    ['Kassel', 2],
    ['Ulm', 5],
  ]);
  await write(first, 'Kie');
  await userEvent.keyboard('{Enter}');
  await write(second, 'Kö');
  await userEvent.keyboard('{Enter}');
  // Changes reach the view model after a delay, so the clock has to go on before notify.
  clock.pass(80);
  model.notify();
  // Shows all three ways back: the record chosen in the first field, the id from the second, and
  // the second field's selection by its reference.
  expect(label.el.dom.textContent).toBe('Kiel 4 Köln');
  const given = make({ store, selection: store.getById(3) });
  // A selection given at the start is the original state, so the field isn't dirty.
  expect([look(given), given.isDirty()]).toEqual([['Kiel', 3], false]);
  first.setSelection(null);
  expect([look(first), model.get('town')]).toEqual([['', null], null]);
});

test('hidden inputs have what is submitted, a select element gives way to the field', async () => {
  // A real form element, so that FormData tells what the browser would submit.
  const holder = new Component({ renderTo: document.body, autoEl: 'form' }).el.dom as HTMLFormElement;
  // The elements before and after the select show that the field takes exactly its place.
  holder.innerHTML =
    '<b></b><select name="size"><option value="s">Small</option><option value="l" selected>Large</option></select><i></i>';
  const field: any = new ComboBox({ transform: holder.querySelector('select'), hiddenName: 'code' } as any);
  const sent = () => new FormData(holder).getAll('code');
  expect([...holder.children].map(({ tagName }) => tagName)).toEqual(['B', 'DIV', 'I']);
  // The selected option gives text and value, and the select gives the name. What is submitted
  // goes under hiddenName, though.
  expect([look(field), field.name, sent()]).toEqual([['Large', 'l'], 'size', ['l']]);
  await write(field, 'Medium');
  // The result isn't used: the call has the typed text taken over as the value before the hidden
  // input is looked at.
  field.getValue();
  expect(sent()).toEqual(['Medium']);
  field.setValue(null);
  // null leaves no entry at all, not an empty one.
  expect(sent()).toEqual([]);

  const several = make({ renderTo: holder, hiddenName: 'code', multiSelect: true, value: [5, 2] });
  // One hidden input for each value, in their order. The first field adds nothing, as its value is
  // null by now.
  expect(sent()).toEqual(['5', '2']);
  several.setValue(3);
  expect(sent()).toEqual(['3']);
});

test('a long list leaves its field in sight, where there is too little room above and below', () => {
  const data = Array.from({ length: 60 }, (_, id) => ({ id, text: `Town ${id}` }));
  const field = make({
    store: makeStore(data),
    listConfig: { maxHeight: 600 },
    style: { position: 'absolute', top: '300px' },
  });
  field.expand();
  const { top, bottom } = field.picker.el.getRegion();
  // The list may shrink below its maxHeight to fit, but not to a few lines.
  expect(bottom - top).toBeGreaterThan(250);
  // It lies wholly below the field or wholly above it, so the text that is being typed stays
  // visible.
  expect(top >= field.el.getBottom() || bottom <= field.el.getY()).toBe(true);
});

test('lists open beside the keyboard on the screen, not beneath it, also when it comes after them', async () => {
  const view = window.visualViewport as VisualViewport;
  // A keyboard on the screen makes the visual viewport lower. With 300 px left and the field at
  // 200, there is more room above than below.
  const height = vi.spyOn(view, 'height', 'get').mockReturnValue(300);
  const data = Array.from({ length: 60 }, (_, id) => ({ id, text: `Town ${id}` }));
  const field = make({ store: makeStore(data), style: { position: 'absolute', top: '200px' } });
  field.expand();
  // The list begins within the page and ends above the field.
  const getEnds = () => [field.picker.el.getY() >= 0, field.picker.el.getBottom() <= field.el.getY()];
  expect(getEnds()).toEqual([true, true]);
  field.collapse();
  height.mockRestore();
  field.focus();
  field.expand();
  // With the full height back, the list opens below the field again, so the next change of side
  // comes from the resize alone.
  expect(field.picker.el.getY()).toBeGreaterThan(field.el.getY());
  vi.spyOn(view, 'height', 'get').mockReturnValue(300);
  // Replacing the getter fires no event, so the one that a browser sends when the keyboard appears
  // is sent by hand.
  view.dispatchEvent(new Event('resize'));
  expect(getEnds()).toEqual([true, true]);
  // The viewport belongs to the page and not to this test, so its getter has to be put back for
  // others.
  vi.restoreAllMocks();
});
