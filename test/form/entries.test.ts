import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, DovaWindow, define, type Item, type Model, Store } from '../../src';
import { clock } from '../support/clock';
import { makeLateStore } from './lateServer';

beforeEach(clock.stop);

const Order = define(null, {
  extend: 'Dova.data.Model',
  fields: ['name', { name: 'carrier', type: 'int' }, { name: 'due', type: 'date' }, 'land', 'town'],
}) as unknown as typeof Model;

/** A form that shows one of two orders, as a grid with a selection has it. */
function show(items: object[], first: object, second: object = {}) {
  const orders = [first, second].map((data, index) => new Order({ id: index + 1, ...data }));
  const view: any = new Container({
    renderTo: document.body,
    viewModel: { data: { order: orders[0] } },
    items: items as Item[],
  });
  const model = view.getViewModel();
  const select = (index: number) => {
    model.set('order', orders[index]);
    model.notify();
  };
  model.notify();
  return { fields: view.items.items as any[], model, select, orders };
}

/** A carrier whose name comes from a server, which has those of `towns`. */
function showCarrier(options: object, first = 2, second = 3) {
  const { store, server } = makeLateStore();
  const all = server.rows;
  const field = {
    wtype: 'combobox',
    store,
    valueField: 'id',
    autoLoadOnValue: true,
    bind: '{order.carrier}',
  };
  const scene = show([{ ...field, ...options }], { carrier: first }, { carrier: second });
  const answer = () => {
    while (server.asked?.length) {
      const { id, query } = server.asked[0].params;
      server.rows = id ? all.filter((row) => String(id) === String(row.id)) : all;
      server.answer(query);
    }
  };
  return { ...scene, field: scene.fields[0], answer, store };
}

const type = async (field: any, keys: string) => {
  field.focus(true);
  await userEvent.keyboard(keys);
};

test('an address that the browser fills in is saved, with what combo boxes stand for', () => {
  const countries = [
    ['de', 'Germany'],
    ['at', 'Austria'],
  ];
  const { fields, orders } = show(
    [
      { wtype: 'textfield', bind: '{order.town}' },
      { wtype: 'combobox', store: countries, bind: '{order.land}' },
    ],
    {},
  );
  for (const [index, text] of ['Graz', 'Austria'].entries()) {
    const { dom } = fields[index].inputEl;
    dom.value = text;
    dom.dispatchEvent(new InputEvent('input', { bubbles: true }));
    clock.pass(30);
  }
  clock.pass(100);
  expect(orders[0]?.getData()).toMatchObject({ town: 'Graz', land: 'at' });
});

test.each([{}, { forceSelection: true }])(
  'a name that is typed gives its record the value, whenever the server answers: %j',
  async (options) => {
    for (const isMovedOn of [false, true]) {
      const { field, answer, select, orders } = showCarrier(options);
      // The name of the value that there is may still be on its way.
      await type(field, 'Ulm');
      clock.pass(100);
      expect(orders[0]?.get('carrier')).toBe(2);
      await userEvent.tab();
      if (isMovedOn) {
        select(1);
      }
      answer();
      expect(orders.map((order) => order.get('carrier'))).toEqual([5, 3]);
      expect(field.inputEl.dom.value).toBe(isMovedOn ? 'Kiel' : 'Ulm');
    }
  },
);

test('a record is the same after its fields have shown it, whatever comes of their stores', () => {
  const { field, answer, model, select, orders, store } = showCarrier({ forceSelection: true });
  answer();
  select(1);
  select(0);
  answer();
  expect([field.inputEl.dom.value, field.getValue()]).toEqual(['Kassel', 2]);
  // An answer about the one before, when the next is already selected
  model.set('order', orders[1]);
  store.loadData([{ id: 2, text: 'Echo' }]);
  model.notify();
  store.removeAll();
  expect(orders.map((order) => [order.get('carrier'), order.dirty])).toEqual([
    [2, false],
    [3, false],
  ]);
});

test.each([
  ['change', 'at'],
  ['binding', 'at'],
  ['load', 'at'],
  ['removal', 'a country without towns'],
])(
  'another country rules a town out when people enter it, not when another record comes: %s',
  async (way, other) => {
    const data = ['Kiel de', 'Ulm de', 'Wien at'].map((each) => each.split(' '));
    const towns: any = new Store({ fields: ['text', 'land'], data });
    const follow = (_field: unknown, land: string) => {
      const rows = data.filter((row) => row[1] === land);
      if (way === 'load') {
        towns.loadData(rows);
      } else if (way === 'removal') {
        towns.removeAll();
        towns.add(rows);
      } else {
        towns.filter({ id: 'land', property: 'land', value: land });
      }
    };
    const { fields, select, orders, model } = show(
      [
        { wtype: 'combobox', store: ['de', 'at'], bind: '{order.land}' },
        { wtype: 'combobox', store: towns, queryMode: 'local', forceSelection: true, bind: '{order.town}' },
      ],
      { land: 'de', town: 'Ulm' },
      { land: 'at', town: 'Wien' },
    );
    const [land, town] = fields;
    if (way === 'binding') {
      model.bind('{order.land}', (value: string) => follow(null, value));
    } else {
      land.on('change', follow);
    }
    for (const index of [1, 0, 1, 0]) {
      select(index);
      expect([town.getValue(), orders.some((order) => order.dirty)]).toEqual([index ? 'Wien' : 'Ulm', false]);
    }
    await type(land, `${other}{Tab}`);
    clock.pass(60);
    model.notify();
    expect([orders[0]?.get('land'), orders[0]?.get('town'), town.inputEl.dom.value]).toEqual([
      other,
      null,
      '',
    ]);
  },
);

test('whatever people choose in, a choice elsewhere can be ruled out by that', async () => {
  const store: any = new Store({
    fields: ['text', 'land'],
    data: [
      ['Ulm', 'de'],
      ['Wien', 'at'],
    ],
  });
  const items = ['de', 'at'].map((land) => ({ boxLabel: land, name: 'land', inputValue: land }));
  const { fields, orders, select } = show(
    [
      { wtype: 'radiogroup', simpleValue: true, items, bind: '{order.land}' },
      { wtype: 'combobox', store, queryMode: 'local', forceSelection: true, bind: '{order.town}' },
    ],
    { land: 'de', town: 'Ulm' },
    { land: 'at', town: 'Wien' },
  );
  const [land, town] = fields;
  land.on('change', (_group: unknown, value: string) =>
    store.filter({ id: 'land', property: 'land', value }),
  );
  select(1);
  select(0);
  expect([town.getValue(), orders.some((order) => order.dirty)]).toEqual(['Ulm', false]);
  await userEvent.click(land.query('radio')[1].inputEl.dom);
  expect([orders[0]?.get('land'), orders[0]?.get('town'), town.inputEl.dom.value]).toEqual(['at', null, '']);
});

test('typing goes on while others change the record, and belongs to the record that it was begun for', async () => {
  const due = new Date(2026, 2, 10);
  const { fields, model, orders, select } = show(
    [
      { wtype: 'textfield', bind: '{order.name}' },
      { wtype: 'datefield', bind: '{order.due}' },
    ],
    { name: 'Ann', due },
    { name: 'Bob', due },
  );
  const [name, day] = fields;
  await type(day, '05/2');
  orders[0]?.set('carrier', 7);
  model.notify();
  await userEvent.keyboard('7/2026');
  clock.pass(100);
  // Dates are written when they are whole, at whatever pace they are typed.
  expect(orders[0]?.get('due')).toEqual(due);
  await userEvent.tab();
  expect(orders[0]?.get('due')).toEqual(new Date(2026, 4, 27));
  await type(name, 'Eve');
  select(1);
  expect([orders.map((order) => order.get('name')), name.getValue()]).toEqual([['Eve', 'Bob'], 'Bob']);
});

const may = (date: number) => new Date(2026, 4, date);

test.each([0, 1])(
  'what is given up comes back, wherever the field stands that another one empties: %d',
  (place) => {
    const change = (field: any, _land: string, old: string) =>
      old && field.up().items.items[1 - place].setValue('');
    const land = { wtype: 'textfield', bind: '{order.land}', listeners: { change } };
    const town = { wtype: 'textfield', bind: '{order.town}' };
    const { fields, model, orders } = show(place ? [town, land] : [land, town], { land: 'at', town: 'Wien' });
    fields[place].setValue('de');
    orders[0]?.reject();
    model.notify();
    expect([fields[1 - place].getValue(), orders[0]?.get('town'), orders[0]?.dirty]).toEqual([
      'Wien',
      'Wien',
      false,
    ]);
  },
);

test('a form shows what is saved once a load has given up what was entered there, and typing goes on', async () => {
  const { fields, model } = show(
    [
      { wtype: 'textfield', bind: '{order.name}' },
      { wtype: 'datefield', bind: '{order.due}' },
    ],
    {},
  );
  const store = new Store({ model: Order, proxy: { type: 'memory', data: [{ id: 7, name: 'Ann' }] } });
  store.load();
  model.set('order', store.first());
  model.notify();
  await type(fields[0], 'Eve{Tab}05/2');
  store.load();
  await null;
  model.notify();
  await userEvent.keyboard('7/2026{Tab}');
  expect([fields[0].getValue(), fields[1].getValue()]).toEqual(['Ann', may(27)]);
});

test.each<[string, (scene: ReturnType<typeof show>) => unknown, ...number[]]>([
  ['the next record comes', ({ select }) => select(1), 1, 2, 2],
  [
    'the next record comes in the middle of an entry',
    async ({ fields, select }) => {
      await type(fields[1], '05/27/2026');
      select(1);
    },
    ...[27, 2, 2],
  ],
  ['the program sets both', ({ orders }) => orders[0]?.set({ land: 'ch', due: may(3) }), 3, 2, 3],
  [
    'changes are given up, and people leave at once',
    ({ fields: [land, due], orders }) => {
      land.focus();
      land.setValue('ch');
      due.setValue(may(3));
      orders[0]?.reject();
      land.inputEl.dom.blur();
    },
    ...[1, 2, 1],
  ],
])('a field that another one empties has what its record has: %s', async (_name, work, ...expected) => {
  const change = (field: any) => field.nextSibling().setValue(null);
  const scene = show(
    [
      { wtype: 'textfield', bind: '{order.land}', listeners: { change } },
      { wtype: 'datefield', bind: '{order.due}' },
    ],
    { land: 'at', due: may(1) },
    { land: 'de', due: may(2) },
  );
  await work(scene);
  scene.model.notify();
  const days = [...scene.orders.map((order) => order.get('due')), scene.fields[1].getValue()];
  expect(days.map((day) => day?.getDate())).toEqual(expected);
});

test.each([0, 1])('looking at an order computes nothing anew, and entering does: %i', async (index) => {
  // Half of the pieces are packed, unless somebody says otherwise.
  const change = (field: any, pieces: number) =>
    field
      .up()
      .down('#packed')
      .setValue(pieces / 2);
  const pieces = { wtype: 'numberfield', bind: '{order.pieces}', listeners: { change } };
  const packed = { wtype: 'numberfield', bind: '{order.packed}', itemId: 'packed' };
  const items = index ? [packed, pieces] : [pieces, packed];
  const saved = new Store({
    fields: ['pieces', 'packed'],
    data: [
      { id: 1, pieces: 8, packed: 3 },
      { id: 2, pieces: 6, packed: 2 },
    ],
  });
  const orders = [...saved.getRange(), new (saved.getModel())({ pieces: 10 })];
  const found = () => orders.map((order) => order.get('packed'));
  for (const order of orders) {
    // Each in a window of its own, as it is opened.
    const view = new DovaWindow({ viewModel: { data: { order } }, items: items as Item[] }).show();
    view.getViewModel()?.notify();
    view.destroy();
  }
  expect(found()).toEqual([3, 2, 5]);
  const { fields, model } = show(items, {});
  for (const order of orders) {
    model.set('order', order);
    model.notify();
  }
  expect(found()).toEqual([3, 2, 5]);
  model.set('order', orders[0]);
  model.notify();
  await type(fields[index], '{Delete}20{Tab}');
  orders[1]?.set('pieces', 30);
  model.set('order', orders[1]);
  model.notify();
  expect(found()).toEqual([10, 2, 5]);
  orders[1]?.set('pieces', 40);
  model.notify();
  expect(found()).toEqual([10, 20, 5]);
});

test.each([
  ['textfield', '4711', '4712'],
  ['numberfield', '4711', '4712'],
  ['datefield', '03/04/2026', '03/05/2026'],
  ['combobox', 'Kiel', 'Ulm'],
])(
  'Enter hands an entry over, and the view model empties the field for the next: %s',
  async (wtype, ...texts) => {
    const lines: string[] = [];
    const view: any = new Container({
      renderTo: document.body,
      viewModel: { data: { entry: null } },
      items: [
        { wtype, bind: '{entry}', ...(wtype === 'combobox' ? { store: ['Kiel', 'Ulm'] } : {}) } as Item,
      ],
    });
    const model = view.getViewModel();
    const [field] = view.items.items;
    field.on('specialkey', (_field: unknown, event: any) => {
      if (event.getKey() === event.ENTER) {
        lines.push(field.valueToRaw(model.get('entry')));
        model.set('entry', null);
      }
    });
    model.notify();
    field.focus();
    for (const text of texts) {
      await userEvent.keyboard(`${text}{Enter}`);
      model.notify();
      expect(field.inputEl.dom.value).toBe('');
    }
    expect(lines).toEqual(texts);
  },
);

test.each([
  ['numberfield', 'carrier', ['1', '12', '12..5'], [1, 12, 3]],
  ['textfield', 'name', ['E', 'Eve', ''], ['E', 'Eve', 'Ann']],
])(
  'a text that is wrong leaves the record as it was, not with what was right before: %s',
  async (wtype, name, texts, expected) => {
    const { fields, orders } = show([{ wtype, bind: `{order.${name}}`, allowBlank: false }], {
      carrier: 3,
      name: 'Ann',
    });
    const [field] = fields;
    const found: unknown[] = [];
    for (const text of texts) {
      await type(field, text || '{Delete}');
      clock.pass(60);
      found.push(orders[0]?.get(name));
    }
    await userEvent.tab();
    expect([...found, orders[0]?.get(name), field.inputEl.dom.value]).toEqual([
      ...expected,
      expected[2],
      texts[2],
    ]);
  },
);

test('what a binding brings is the original value, and so is what has been saved', () => {
  const { fields, orders } = show([{ wtype: 'textfield', bind: '{order.name}' }], { name: 'Ann' });
  const [field] = fields;
  expect(field.isDirty()).toBe(false);
  field.setValue('Bob');
  expect([field.isDirty(), orders[0]?.get('name')]).toEqual([true, 'Bob']);
  field.reset();
  expect([field.isDirty(), orders[0]?.get('name')]).toEqual([false, 'Ann']);
  field.setValue('Eve');
  orders[0]?.commit();
  expect(field.isDirty()).toBe(false);
});

test('a name that comes late is selected for those who haven’t typed yet', async () => {
  const { field, answer } = showCarrier({ selectOnFocus: true });
  field.focus();
  await Promise.resolve();
  answer();
  await userEvent.keyboard('ulm');
  expect(field.inputEl.dom.value).toBe('ulm');
});

test.each([
  ['textfield', {}, 'x'],
  ['combobox', { store: ['Austria', 'Germany'], forceSelection: true }, 'Ger'],
  ['datefield', { format: 'Y-m-d' }, '2026-01-02'],
  ['checkbox', {}, ' '],
])('Tab leads to the field that the entry has just enabled: %s', async (wtype, options, keys) => {
  const { fields } = show(
    [
      { wtype, reference: 'first', ...options },
      { wtype: 'textfield', bind: { disabled: '{!first.value}' } },
      { wtype: 'textfield' },
    ],
    {},
  );
  await type(fields[0], `${keys}{Tab}`);
  expect(fields.map((field) => field.hasFocus)).toEqual([false, true, false]);
});

test('below a cover, too, Tab leads to the field that the entry has just enabled', async () => {
  const { fields } = show(
    [
      { wtype: 'textfield', reference: 'first' },
      { wtype: 'textfield', bind: { disabled: '{!first.value}' } },
      { wtype: 'textfield' },
    ],
    {},
  );
  fields[0].focus();
  fields[0].up().setLoading(true);
  await userEvent.keyboard('x{Tab}y');
  expect(fields.map((field) => field.getRawValue())).toEqual(['x', 'y', '']);
});

test('who is interrupted by a message goes on where the caret was', async () => {
  const { fields } = show([{ wtype: 'numberfield', selectOnFocus: true }], {});
  await type(fields[0], '15');
  const message = new DovaWindow({ modal: true, title: 'News' }).show();
  message.close();
  await userEvent.keyboard('00');
  expect(fields[0].getValue()).toBe(1500);
  // What has been entered is over, and the next entry takes its place.
  fields[0].on('specialkey', () => void new DovaWindow({ modal: true, title: 'Booked' }).show().close());
  await userEvent.keyboard('{Enter}8');
  expect(fields[0].getValue()).toBe(8);
});
