import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, define, FormPanel, type Item, type Model, Store } from '../../src';

const Thing = define(null, { extend: 'Dova.data.Model', fields: ['value'] }) as unknown as typeof Model;

const day = new Date(2024, 4, 5);
const moment = new Date(2024, 4, 5, 14, 37, 12, 345);
const choices = ['s', 'm'].map((inputValue) => ({ name: 'value', inputValue }));

/** Fields with values that records have, also such that the field can't show, or writes in another way. */
const rows: [field: Record<string, unknown>, ...values: unknown[]][] = [
  [{ wtype: 'textfield' }, null, undefined, '', ' a ', 7, 'a\nb'],
  [{ wtype: 'textarea' }, null, 'a\r\nb'],
  [{ wtype: 'hiddenfield' }, null, 7],
  [{ wtype: 'displayfield' }, null, '<b>'],
  [{ wtype: 'htmleditor' }, null, 'a<br>b', '<P>a & b</P>'],
  [{ wtype: 'numberfield' }, null, undefined, 1.23456, '5.0'],
  [{ wtype: 'slider' }, null, 33.3, 1000],
  [{ wtype: 'datefield' }, null, moment, '2024-05-05', 'soon'],
  [{ wtype: 'timefield' }, null, day, moment, '14:37'],
  [{ wtype: 'checkbox' }, null, undefined, true, 0, 'x'],
  [{ wtype: 'radiogroup', items: choices }, null, 's', 'xl'],
  [{ wtype: 'checkboxgroup', items: choices }, null, 's', [], ['s', 'xl']],
  [{ wtype: 'combobox' }, null, '', 7, '7', 99],
  [{ wtype: 'combobox', forceSelection: true }, null, '', 7, '7', 99],
  [{ wtype: 'tagfield' }, null, [], [99, 7], 7],
];

test.each(rows)('a record is the same after somebody has only looked at it: %j', async (field, ...values) => {
  for (const [value, isShown] of values.flatMap((each) => [[each, true] as const, [each, false] as const])) {
    const isGroup = !!field['items'];
    const store = new Store({ fields: ['id', 'text'] });
    const list = /combo|tag/.test(String(field['wtype']))
      ? { store, queryMode: 'local', valueField: 'id' }
      : undefined;
    const [record, bound] = [new Thing({ id: 1, value }), new Thing({ id: 2, value })];
    const view = new FormPanel({
      renderTo: isShown ? document.body : undefined,
      trackResetOnLoad: true,
      viewModel: { data: { bound } },
      items: [
        { ...field, ...list, ...(isGroup ? {} : { name: 'value' }) } as Item,
        { ...field, ...list, name: 'other', bind: isGroup ? null : '{bound.value}' } as Item,
      ],
    });
    const form = view.getForm();
    form.loadRecord(record);
    if (!isShown) {
      view.render(document.body);
    }
    view.getViewModel().notify();
    // Lists often come later than the records.
    store.loadData([{ id: 7, text: 'Seven' }]);
    for (const { inputEl } of view.query('field')) {
      inputEl?.dom.focus();
      inputEl?.dom.blur();
    }
    const isDirty = form.findField('value').isDirty();
    form.updateRecord();
    view.getViewModel().notify();
    expect([isDirty, record.data, record.dirty, bound.data, bound.dirty], String(value)).toEqual([
      false,
      { id: 1, value },
      false,
      { id: 2, value },
      false,
    ]);
    view.destroy();
  }
});

test.each([
  ['numberfield', 5, '1..2'],
  ['timefield', day, '25:99'],
] as const)('a text that a %s can’t read leaves records as they are', async (wtype, value, text) => {
  const record = new Thing({ id: 1, value });
  const view = new FormPanel({ renderTo: document.body, items: [{ wtype, name: 'value' }] });
  const form = view.getForm();
  const field = form.findField('value');
  form.loadRecord(record);
  await userEvent.fill(field.inputEl.dom, text);
  await userEvent.tab();
  form.updateRecord();
  expect([field.getRawValue(), form.isValid(), record.get('value')]).toEqual([text, false, value]);
});

test('ids that are made up for rows and new records reach no field', async () => {
  const store = new Store({ fields: ['id', 'text'], data: [{ id: null, text: '(none)' }] });
  const bound = new Thing({ id: 1, value: 5 });
  const view = new FormPanel({
    renderTo: document.body,
    viewModel: { data: { bound } },
    items: [
      {
        wtype: 'combobox',
        store,
        queryMode: 'local',
        valueField: 'id',
        name: 'choice',
        bind: '{bound.value}',
      },
      { wtype: 'hiddenfield', name: 'id' },
    ],
  });
  const form = view.getForm();
  const created = new Thing({ value: 7 });
  view.getViewModel().notify();
  form.loadRecord(created);
  const { dom } = form.findField('choice').inputEl;
  await userEvent.fill(dom, '(none)');
  await userEvent.tab();
  expect([dom.value, bound.get('value'), form.getValues()]).toEqual(['(none)', null, { choice: '', id: '' }]);
  form.updateRecord();
  expect([created.id, created.dirty]).toEqual([created.get('id'), false]);
  // An entry that is still to be saved has no other one.
  const [added] = store.add({ text: 'Phase 2' }) as [Model];
  await userEvent.fill(dom, 'Phase 2');
  await userEvent.tab();
  expect(bound.get('value')).toBe(added.id);
});

test('a day and a time in two fields are one date of the record', async () => {
  const Order = define(null, { extend: 'Dova.data.Model', fields: [{ name: 'due', type: 'date' }] });
  const order: Model = new (Order as unknown as typeof Model)({ id: 1, due: new Date(2026, 2, 4, 10, 30) });
  const items = ['datefield', 'timefield', 'displayfield'].map((wtype) => ({ wtype, name: 'due' }));
  const view: any = new FormPanel({ renderTo: document.body, items: items as Item[] });
  view.getForm().loadRecord(order);
  const enter = async (wtype: string, text: string) => {
    await userEvent.fill(view.down(wtype).inputEl.dom, text);
    await userEvent.tab();
    view.getForm().updateRecord();
    return order.get('due');
  };
  expect(await enter('timefield', '6:45 AM')).toEqual(new Date(2026, 2, 4, 6, 45));
  expect(await enter('datefield', '03/09/2026')).toEqual(new Date(2026, 2, 9, 6, 45));
  // Who needs no time leaves that field empty.
  view.getForm().loadRecord(new (Order as unknown as typeof Model)({ id: 2, due: null }));
  await userEvent.fill(view.down('datefield').inputEl.dom, '03/10/2026');
  await userEvent.tab();
  view.getForm().updateRecord();
  expect(view.getForm().getRecord().get('due')).toEqual(new Date(2026, 2, 10));
});

test('fields that come after their record count with what they have', () => {
  const Order = define(null, {
    extend: 'Dova.data.Model',
    fields: ['kind', 'town', 'rate', 'price', 'note', 'paid', 'sum'],
  });
  const Rate = define(null, { extend: 'Dova.form.field.Number', value: 19 }) as any;
  const order: Model = new (Order as unknown as typeof Model)({
    id: 1,
    kind: 'shop',
    town: 'Bern',
    price: 1.2345,
    note: 'a',
    paid: true,
    sum: 5,
  });
  const items = ['kind', 'town'].map((name): Item => ({ wtype: 'textfield', name }));
  const view = new FormPanel({ renderTo: document.body, items });
  view.getForm().loadRecord(order);
  view.remove(1);
  view.add([
    new Rate({ name: 'rate' }),
    { wtype: 'textfield', name: 'town', value: 'Rome' },
    // The record's own, which this shows as 1.23.
    { wtype: 'numberfield', name: 'price', value: order.get('price') },
    // There is another one for the kind.
    { wtype: 'textfield', name: 'kind', readOnly: true, value: 'shop' },
    // These say nothing of the record.
    { wtype: 'textfield', name: 'note' },
    { wtype: 'checkbox', name: 'paid', uncheckedValue: 'no' },
    { wtype: 'displayfield', name: 'sum', value: '5 €' },
  ]);
  view.getForm().updateRecord();
  expect(order.data).toEqual({
    id: 1,
    kind: 'shop',
    town: 'Rome',
    rate: 19,
    price: 1.2345,
    note: 'a',
    paid: true,
    sum: 5,
  });
});

test('what is entered goes to the record that a reload has brought in place of the one shown', () => {
  const store = new Store({ fields: ['id', 'name', 'town', 'state'] });
  const load = (state: string) =>
    store.loadData([
      { id: 1, name: 'Ann', town: 'Ulm', state },
      { id: 2, name: 'Bob', town: 'Bonn', state },
    ]);
  load('new');
  const view = new FormPanel({
    renderTo: document.body,
    items: ['name', 'town', 'state'].map((name) => ({ wtype: 'textfield', name }) as const),
  });
  const form = view.getForm();
  const shown = store.getAt(1) as Model;
  form.loadRecord(shown);
  form.findField('town').setValue('Trier');
  load('sent');
  form.updateRecord();
  expect([store.getUpdatedRecords(), form.getRecord()]).toEqual([[store.getAt(1)], store.getAt(1)]);
  expect([store.getAt(1)?.data, shown.dirty]).toEqual([
    { id: 2, name: 'Bob', town: 'Trier', state: 'sent' },
    false,
  ]);
  // The server no longer has it.
  store.loadData([{ id: 1, name: 'Ann' }]);
  expect(form.getRecord()).toBe(shown);
});

test('dates and times change what they show, and write it as the record has it', async () => {
  const fields = ['date', 'string', 'auto'].map((type) => ({ name: type, type }));
  const Typed = define(null, { extend: 'Dova.data.Model', fields }) as unknown as typeof Model;
  const cases: [wtype: string, type: string, former: unknown, expected: unknown][] = [
    ['datefield', 'date', day, new Date(2026, 6, 8)],
    ['datefield', 'date', new Date(2024, 4, 5, 14, 30), new Date(2026, 6, 8, 14, 30)],
    ['datefield', 'string', '2024-05-05', '2026-07-08'],
    ['datefield', 'auto', '2024-05-05T14:30:00', '2026-07-08T14:30:00'],
    ['datefield', 'auto', '2024-05-05 14:30', '2026-07-08 14:30:00'],
    ['datefield', 'string', '', '07/08/2026'],
    ['timefield', 'date', new Date(2024, 4, 5, 9, 15), new Date(2024, 4, 5, 14, 20)],
    ['timefield', 'string', '09:15', '14:20'],
    ['timefield', 'auto', '09:15:00', '14:20:00'],
    ['timefield', 'auto', '2024-05-05T09:15:00.123', '2024-05-05T14:20:00'],
    ['timefield', 'auto', '2024-05-05', '2024-05-05T14:20:00'],
    ['timefield', 'string', '9:15 AM', '2:20 PM'],
    ['timefield', 'string', '', '2:20 PM'],
  ];
  for (const [wtype, type, former, expected] of cases) {
    const [record, bound] = [new Typed({ [type]: former }), new Typed({ [type]: former })];
    const view = new FormPanel({
      renderTo: document.body,
      viewModel: { data: { bound } },
      items: [
        { wtype, name: type },
        { wtype, name: 'other', bind: `{bound.${type}}` },
      ] as Item[],
    });
    view.getForm().loadRecord(record);
    view.getViewModel().notify();
    for (const field of view.query('field')) {
      await userEvent.fill(field.inputEl.dom, wtype === 'datefield' ? '7/8/2026' : '14:20');
      field.inputEl.dom.blur();
    }
    view.getForm().updateRecord();
    expect([record.get(type), bound.get(type)], `${wtype} ${former}`).toEqual([expected, expected]);
    view.destroy();
  }
});

test('a moment of which a server has sent the text stays one, whatever part of it is changed', async () => {
  const moment = new Date(2024, 4, 5, 10, 30);
  for (const start of [moment.toISOString(), `${moment.toISOString().slice(0, 19)}+00:00`]) {
    const [record] = new Store({ fields: ['id'], data: [{ start }] }).getRange() as [Model];
    const view = new Container({
      renderTo: document.body,
      viewModel: { data: { record } },
      items: [
        { wtype: 'datefield', bind: '{record.start}' },
        { wtype: 'timefield', bind: '{record.start}' },
      ],
    });
    view.getViewModel().notify();
    await userEvent.fill(view.items.getAt(0).inputEl.dom, '7/8/2026');
    await userEvent.keyboard('{Tab}');
    expect(new Date(record.get('start'))).toEqual(new Date(2026, 6, 8, 10, 30));
    await userEvent.keyboard('{Control>}a{/Control}15:00{Tab}');
    expect(new Date(record.get('start'))).toEqual(new Date(2026, 6, 8, 15));
    view.destroy();
  }
});

test('what is entered into an object of a record changes the record, also where it has none yet', async () => {
  const data = [{ id: 1, address: { town: 'Ulm', geo: { lat: 48 } } }, { id: 2, address: [] }, { id: 3 }];
  const store = new Store({ fields: ['address'], data });
  const view: any = new Container({
    renderTo: document.body,
    viewModel: { data: { order: null } },
    items: [
      { wtype: 'textfield', bind: '{order.address.town}' },
      { wtype: 'numberfield', bind: '{order.address.geo.lat}' },
    ],
  });
  const [town, lat] = view.items.items;
  const orders = store.getRange();
  for (const order of orders) {
    view.getViewModel().set('order', order).notify();
    await userEvent.fill(town.inputEl.dom, 'Bern');
    await userEvent.fill(lat.inputEl.dom, '47');
    await userEvent.tab();
    expect([order.dirty, order.get('address')]).toEqual([true, { town: 'Bern', geo: { lat: 47 } }]);
    order.reject();
  }
  expect(orders.map((order) => order.get('address'))).toEqual([
    { town: 'Ulm', geo: { lat: 48 } },
    [],
    undefined,
  ]);
});

test('a field that makes an object of its text gets what is entered there', async () => {
  const options = { name: 'options', convert: (text: string) => JSON.parse(text) };
  const [order] = new Store({ fields: [options], data: [{ options: '{"colour":"red"}' }] }).getRange();
  const view: any = new Container({
    renderTo: document.body,
    viewModel: { data: { order } },
    items: [{ wtype: 'textfield', bind: '{order.options.colour}' }],
  });
  view.getViewModel().notify();
  await userEvent.fill(view.items.first().inputEl.dom, 'blue');
  await userEvent.tab();
  expect(order?.get('options')).toEqual({ colour: 'blue' });
});

test.each([
  ['m/d/Y', undefined],
  ['m/d/Y', 'Y-m-d'],
  ['d/m/Y', undefined],
  ['d/m/Y', 'Y-m-d'],
  ['d.m.Y', 'Y-m-d'],
  ['m/Y', undefined],
  ['m/Y', 'Y-m-d'],
])('the values of a form have its dates for records: %s, %s', (format, dateFormat) => {
  const due = new Date(2026, 2, format === 'm/Y' ? 1 : 4);
  const store = new Store({ fields: [{ name: 'due', type: 'date', dateFormat }], data: [{ id: 1, due }] });
  const form: any = new FormPanel({ items: [{ wtype: 'datefield', name: 'due', format }] }).getForm();
  const [order] = store.getRange() as [Model];
  form.loadRecord(order);
  order.set(form.getValues());
  const [added] = store.add(form.getValues());
  expect([order.dirty, order.get('due'), added.get('due')]).toEqual([false, due, due]);
});

test('the values of a form leave a record the part of a date that its field lacks', () => {
  const moment = new Date(2026, 2, 4, 14, 37, 12, 345);
  const store = new Store({
    fields: ['day', 'time'].map((name) => ({ name, type: 'date' })),
    data: [{ id: 1, day: moment, time: moment }],
  });
  const view: any = new FormPanel({
    items: [
      { wtype: 'datefield', name: 'day' },
      { wtype: 'timefield', name: 'time' },
    ],
  });
  const form = view.getForm();
  const [order] = store.getRange() as [Model];
  form.loadRecord(order);
  order.set(form.getValues());
  expect([order.dirty, order.get('day'), order.get('time')]).toEqual([false, moment, moment]);
  form.setValues({ day: new Date(2026, 6, 8), time: '9:05 AM' });
  order.set(form.getValues());
  expect([order.get('day'), order.get('time')]).toEqual([
    new Date(2026, 6, 8, 14, 37, 12, 345),
    new Date(2026, 2, 4, 9, 5),
  ]);
  // A new record has the moment at which it was made.
  const added = new store.model({ day: moment, time: moment });
  form.loadRecord(added);
  form.setValues({ time: '9:05 AM' });
  added.set(form.getValues());
  expect([added.get('day'), added.get('time')]).toEqual([new Date(2026, 2, 4), new Date(2026, 2, 4, 9, 5)]);
  const empty = new store.model();
  empty.set(form.getValues());
  expect(empty.get('day')).toEqual(new Date(2026, 2, 4));
});

test('a date of a server stays what it was, though a field has told another one by the same text', () => {
  const form: any = new FormPanel({
    items: [{ wtype: 'datefield', name: 'due', format: 'd/m/Y', value: new Date(2026, 2, 4) }],
  }).getForm();
  const store = new Store({ fields: [{ name: 'due', type: 'date' }] });
  store.loadData([form.getValues()]);
  const [added] = store.add(form.getValues());
  expect([store.first()?.get('due'), added.get('due')]).toEqual([new Date(2026, 3, 3), new Date(2026, 2, 4)]);
});
