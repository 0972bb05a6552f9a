import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, define, type Model, Store } from '../../src';
import { makeLateStore, towns } from './lateServer';

const Order = define(null, {
  extend: 'Dova.data.Model',
  fields: [{ name: 'carrier', type: 'int' }, 'land', 'city', 'name', { name: 'due', type: 'date' }],
}) as unknown as typeof Model;
const wait = (ms: number) => new Promise((r) => setTimeout(r, ms));

function R(opts: any, record: any) {
  const { store, server } = makeLateStore();
  const view: any = new Container({
    renderTo: document.body,
    viewModel: { data: { r: record } },
    items: [
      { wtype: 'combobox', store, valueField: 'id', displayField: 'text', autoLoadOnValue: true, bind: '{r.carrier}', ...opts },
      { wtype: 'textfield', bind: '{r.name}' },
      { wtype: 'datefield', bind: '{r.due}' },
    ],
  });
  return { view, store, server, vm: view.getViewModel(), combo: view.items.items[0], text: view.items.items[1], date: view.items.items[2] };
}
const answerAll = (server: any) => {
  while (server.asked?.length) {
    const op = server.asked[0];
    const id = op.params?.id;
    if (id !== undefined) {
      const rows = server.rows;
      server.rows = rows.filter((r: any) => String(id).split(',').includes(String(r.id)));
      server.answer(op.params?.query);
      server.rows = rows;
    } else server.answer(op.params?.query);
  }
};

test.each([{}, { forceSelection: true }])('typed carrier %j', async (opts) => {
  const order = new Order({ id: 1, carrier: 2 });
  const { vm, combo, server } = R(opts, order);
  vm.notify(); answerAll(server);
  expect(combo.inputEl.dom.value).toBe('Kassel');
  combo.focus(true);
  await userEvent.keyboard('Ulm');
  await wait(100);
  await userEvent.tab();
  await wait(100);
  answerAll(server);
  await wait(20);
  expect([order.get('carrier'), combo.inputEl.dom.value]).toEqual([5, 'Ulm']);
});

test.each([{}, { forceSelection: true }])('typed, tab, other record %j', async (opts) => {
  const order = new Order({ id: 1, carrier: 2 });
  const second = new Order({ id: 2, carrier: 3 });
  const { vm, combo, server } = R(opts, order);
  vm.notify(); answerAll(server);
  combo.focus(true);
  await userEvent.keyboard('Ulm');
  await userEvent.tab();
  vm.set('r', second);
  await wait(50);
  answerAll(server);
  await wait(20);
  expect([order.get('carrier'), second.get('carrier'), second.dirty, combo.inputEl.dom.value]).toEqual([5, 3, false, 'Kiel']);
});

test('back and forth', async () => {
  const order = new Order({ id: 1, carrier: 1 });
  const second = new Order({ id: 2, carrier: 2 });
  const { vm, combo, server } = R({ forceSelection: true }, order);
  vm.notify(); answerAll(server);
  vm.set('r', second); vm.notify();
  vm.set('r', order); vm.notify();
  answerAll(server);
  await wait(20);
  expect([order.dirty, second.dirty, combo.inputEl.dom.value, combo.getValue()]).toEqual([false, false, 'Kassandra', 1]);
  vm.set('r', second); combo.getStore().loadData([{ id: 1, text: 'Echo' }]);
  vm.notify();
  expect([order.dirty, second.dirty]).toEqual([false, false]);
});

test('land and city', async () => {
  const cities = new Store({ fields: ['id', 'land'], data: [{ id: 'b', land: 'de' }, { id: 'c', land: 'de' }, { id: 'w', land: 'at' }] });
  const rec1 = new Order({ id: 1, land: 'de', city: 'b' });
  const rec2 = new Order({ id: 2, land: 'at', city: 'w' });
  const view: any = new Container({
    renderTo: document.body, viewModel: { data: { r: rec1 } },
    items: [
      { wtype: 'combobox', store: ['de', 'at'], bind: '{r.land}', listeners: { change: (_c: any, v: any) => cities.filter({ id: 'land', property: 'land', value: v } as any) } },
      { wtype: 'combobox', store: cities, displayField: 'id', queryMode: 'local', forceSelection: true, bind: '{r.city}' },
    ],
  });
  const vm = view.getViewModel(); const [land, city]: any[] = view.items.items;
  vm.notify();
  expect([land.getValue(), city.getValue()]).toEqual(['de', 'b']);
  vm.set('r', rec2); vm.notify();
  expect([land.getValue(), city.getValue(), rec1.data, rec2.data]).toEqual(['at', 'w', expect.objectContaining({ city: 'b' }), expect.objectContaining({ city: 'w' })]);
  vm.set('r', rec1); vm.notify();
  expect([land.getValue(), city.getValue(), rec1.dirty, rec2.dirty]).toEqual(['de', 'b', false, false]);
  land.focus(true);
  await userEvent.keyboard('at{Tab}');
  await wait(60);
  expect([rec1.get('land'), rec1.get('city'), city.inputEl.dom.value]).toEqual(['at', null, '']);
});

test('enter empties', async () => {
  const view: any = new Container({
    renderTo: document.body, viewModel: { data: { code: null, due: null, n: null, c: null } }, referenceHolder: true,
    items: ['textfield', 'numberfield', 'datefield', 'combobox'].map((wtype, i) => ({
      wtype, bind: `{${['code', 'n', 'due', 'c'][i]}}`, ...(wtype === 'combobox' ? { store: ['4711', '4712', '03/04/2026', '03/05/2026'] } : {}),
      listeners: { specialkey: (f: any, e: any) => { if (e.getKey() === 13) { lines.push(f.lookupViewModel().get(['code', 'n', 'due', 'c'][i])); f.lookupViewModel().set(['code', 'n', 'due', 'c'][i], null); } } },
    })),
  });
  const lines: any[] = [];
  view.getViewModel().notify();
  for (const [i, field] of view.items.items.entries()) {
    field.focus(true);
    await userEvent.keyboard(i === 2 ? '03/04/2026{Enter}' : '4711{Enter}');
    await wait(30);
    expect([i, field.inputEl.dom.value]).toEqual([i, '']);
    await userEvent.keyboard(i === 2 ? '03/05/2026{Enter}' : '4712{Enter}');
    await wait(30);
  }
  expect(lines.map(String)).toEqual(['4711', '4712', '4711', '4712', String(new Date(2026, 2, 4)), String(new Date(2026, 2, 5)), '4711', '4712']);
});

test('date typing goes on', async () => {
  const order = new Order({ id: 1, due: new Date(2026, 2, 10) });
  const { vm, date } = R({}, order);
  vm.notify();
  date.focus(true);
  await userEvent.keyboard('05/2');
  order.set('name', 'x');
  await wait(30);
  await userEvent.keyboard('7/2026');
  await wait(100);
  const early = order.get('due');
  await userEvent.tab();
  expect([early, order.get('due')]).toEqual([new Date(2026, 2, 10), new Date(2026, 4, 27)]);
});

test('text goes where it was begun', async () => {
  const first = new Order({ id: 1, name: 'Anna' });
  const other = new Order({ id: 2, name: 'Bob' });
  const { vm, text } = R({}, first);
  vm.notify();
  text.focus(true);
  text.inputEl.dom.addEventListener('input', () => setTimeout(() => vm.set('r', other), 30), { once: true });
  await userEvent.keyboard('abc');
  await wait(100);
  expect(other.get('name')).toBe('Bob');
  expect(first.get('name')).not.toBe('Anna');
});

test('original', async () => {
  const first = new Order({ id: 1, name: 'Anna' });
  const { vm, text } = R({}, first);
  vm.notify();
  expect(text.isDirty()).toBe(false);
  text.setValue('Bob');
  expect([text.isDirty(), first.get('name')]).toEqual([true, 'Bob']);
  text.reset();
  expect([first.get('name'), first.dirty]).toEqual(['Anna', false]);
});

test('late name is selected', async () => {
  const { store, server } = makeLateStore();
  const view: any = new Container({ renderTo: document.body, items: [{ wtype: 'combobox', store, valueField: 'id', autoLoadOnValue: true, selectOnFocus: true, value: 3 }] });
  const [field] = view.items.items;
  field.focus();
  await wait(20);
  answerAll(server);
  expect(field.inputEl.dom.value).toBe('Kiel');
  await userEvent.keyboard('ulm');
  expect(field.inputEl.dom.value).toBe('ulm');
  void towns; void beforeEach;
});
