import { expect, test } from 'vitest';
import { create, define } from '../../../src/core';
import { Model, Schema, Store } from '../../../src/data';

define('Test.Order', {
  extend: 'Dova.data.Model',
  fields: ['id', { name: 'count', type: 'int', defaultValue: 1 }, { name: 'due', type: 'date' }, 'note'],
  double() {
    return this.get('count') * 2;
  },
});
const Order = Schema.lookupEntity('Test.Order') as any;

/** What a record tells the stores that it is in. */
function watch(record: any): string[] {
  const seen: string[] = [];
  const tell =
    (name: string) =>
    (_record: unknown, ...args: unknown[]) =>
      void seen.push([name, ...args.map(String)].join(' '));
  record.join({
    afterEdit: tell('edit'),
    afterCommit: tell('commit'),
    afterReject: tell('reject'),
    onIdChanged: tell('id'),
    afterDrop: tell('drop'),
  });
  return seen;
}

test('a record has the fields of its class, converted, and an identity', () => {
  const data = { id: 5, count: '7' };
  const order = new Order(data);
  expect([order.get('count'), order.double(), order.getId(), order.phantom]).toEqual([7, 14, 5, false]);
  expect(data).toEqual({ id: 5, count: '7' });
  const [first, second] = [new Order(), new Order({}, 9)];
  expect([first.get('count'), first.phantom, first.crudState]).toEqual([1, true, 'C']);
  expect([second.id, second.phantom, first.internalId === second.internalId]).toEqual([9, false, false]);
  expect([Order.idProperty, Order.getField('id').name, Order.getField('count').type]).toEqual([
    'id',
    'id',
    'int',
  ]);
  expect(new Order({}, { isSession: true }).phantom).toBe(true);
  expect(new Model({ any: 1 }).get('any')).toBe(1);
});

test('edits are told once, and can be taken back or kept', () => {
  const order = new Order({ id: 1, count: 2, due: '2026-01-01' });
  const seen = watch(order);
  expect(order.set('count', '2')).toBe(null);
  expect(order.set('due', new Date(2026, 0, 1))).toBe(null);
  expect(order.set({ count: 3, note: 'x' })).toEqual(['count', 'note']);
  expect([order.dirty, order.crudState, order.crudStateWas, order.modified.count]).toEqual([
    true,
    'U',
    'R',
    2,
  ]);
  order.set('count', 2);
  expect([order.isModified('count'), order.isModified('note')]).toEqual([false, true]);
  order.reject();
  expect([order.get('note'), order.dirty, order.modified]).toEqual([undefined, false, null]);
  order.set('note', 'kept', { commit: true });
  expect([order.dirty, order.get('note')]).toEqual([false, 'kept']);
  order.set('count', 9, { silent: true });
  order.commit();
  expect([order.dirty, order.crudState]).toEqual([false, 'R']);
  expect(seen).toEqual(['edit count,note', 'edit count', 'reject', 'edit note', 'commit count']);
});

test('a date that is changed in place is a change once it is set', () => {
  const store = new Store({ fields: ['due'], data: [{ due: new Date(2026, 6, 7) }] });
  const record = store.first();
  const due = record.get('due');
  due.setDate(14);
  expect(record.get('due')).toEqual(new Date(2026, 6, 7));
  expect(record.set('due', due)).toEqual(['due']);
  expect([store.findExact('due', new Date(2026, 6, 14)), store.queryRecords('due', due)]).toEqual([
    0,
    [record],
  ]);
  record.reject();
  expect(record.get('due')).toEqual(new Date(2026, 6, 7));
});

test('grouped edits, new ids and the end of a record', () => {
  const order = new Order({ id: 1, count: 2 });
  const seen = watch(order);
  order.beginEdit();
  order.set('count', 3);
  order.set('note', 'a');
  order.set('count', 2);
  order.endEdit();
  order.set('id', 4);
  order.reject();
  expect(order.id).toBe(1);
  order.drop();
  order.drop();
  expect(seen).toEqual(['edit note', 'id 1 4', 'edit id', 'id 4 1', 'reject', 'drop']);
  expect(order.crudState).toBe('D');
  expect(order.copy(7).getData()).toEqual({ ...order.data, id: 7 });
  expect(order.copy().phantom).toBe(true);
});

test('a saved record that takes over what has been changed in its copy keeps its id', () => {
  const order = new Order({ id: 1, note: 'a' });
  const copy = order.copy();
  copy.set('note', 'b');
  order.set(copy.getData());
  expect([order.id, order.get('note'), order.modified]).toEqual([1, 'b', { note: 'a' }]);
});

test('classes take fields over and get new ones later', () => {
  const Special: any = define(null, {
    extend: 'Test.Order',
    fields: ['extra', { name: 'count', defaultValue: 5 }],
  });
  const names = () => Special.getFields().map(({ name }: any) => name);
  const record = new Special({ id: 1 });
  expect([names(), record.get('count')]).toEqual([['id', 'count', 'due', 'note', 'extra'], 5]);
  Order.addFields([{ name: 'late', type: 'string', defaultValue: 'now' }]);
  expect([names().includes('late'), record.get('late'), new Special({}).data.late]).toEqual([
    true,
    'now',
    'now',
  ]);
  const Named: any = define(null, { extend: 'Dova.data.Model', idProperty: 'name', fields: ['value'] });
  expect([new Named({ name: 'a' }).id, Named.getField('name').name]).toEqual(['a', 'name']);
  expect(Schema.instance.getEntity('Test.Order')).toBe(Order);
});

test('rows of columns have them in the order in which the fields stand, whatever these are called', () => {
  // A field that is declared anew keeps its place.
  const fields = ['name', '2026', '2025', { name: 'name', type: 'string' }, 'note'];
  const Account: any = define(null, { extend: 'Dova.data.Model', fields });
  const account = new Account(Account.readColumns(['Rent', 7, 5, 'paid']));
  expect(account.getData()).toMatchObject({ name: 'Rent', 2026: 7, 2025: 5, note: 'paid' });
});

test('a stored value is never converted again', () => {
  const Price: any = define(null, {
    extend: 'Dova.data.Model',
    fields: [{ name: 'cents', convert: (value: number) => value * 100 }],
  });
  const price = new Price({ id: 1, cents: 2 });
  expect([price.copy(2).get('cents'), price.get('cents')]).toEqual([200, 200]);
  price.set('cents', 3);
  price.reject();
  expect(price.get('cents')).toBe(200);
});

test('fields may have names that every object answers to', () => {
  const Building: any = define(null, {
    extend: 'Dova.data.Model',
    fields: ['constructor', { name: 'valueOf', type: 'string' }],
  });
  const building = new Building({ id: '__proto__' });
  expect([building.id, building.get('constructor'), building.get('valueOf')]).toEqual([
    '__proto__',
    undefined,
    '',
  ]);
  expect(building.set('constructor', 'Gropius')).toEqual(['constructor']);
  building.reject();
  expect(building.get('constructor')).toBe(undefined);
});

test('members of an application’s models are its own', () => {
  const Card: any = define(null, {
    extend: 'Dova.data.Model',
    fields: ['list'],
    isMoved(this: Model) {
      return this.get('list') !== 'new';
    },
  });
  const card = new Card({ id: 1, list: 'new' });
  card.set('list', 'done');
  card.commit();
  expect(card.isMoved()).toBe(true);
});

test('ids of new records come from the generator that the class names', () => {
  const Counted: any = define(null, { extend: 'Dova.data.Model', identifier: 'negative' });
  const Also: any = define(null, { extend: Counted });
  expect([new Counted().id, new Also().id, new Counted().id]).toEqual([-1, -2, -3]);
  const [A, B]: any[] = [1, 2].map(() => define(null, { extend: 'Dova.data.Model' }));
  expect(new A().id).not.toBe(new B().id);
  expect([A.load({ id: '' }).id, A.load({}).phantom, new A({ id: '' }).phantom]).toEqual(['', false, true]);
  const uuid = create('data.identifier.uuid');
  expect(uuid.generate()).toMatch(
    /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f][13579bdf][\da-f]{10}$/,
  );
  const counting = create('data.identifier.uuid', {
    version: 1,
    salt: { lo: 1, hi: 2 },
    timestamp: { lo: 2 ** 32 - 1, hi: 7 },
    clockSeq: 300,
  });
  expect([counting.generate(), counting.generate()]).toEqual([
    'ffffffff-0007-1000-812c-010200000001',
    '00000000-0008-1000-812c-010200000001',
  ]);
  const ids = [1, 2].map(() => create('data.identifier.uuid', { version: 1 }).generate());
  expect(ids).toEqual(
    ids.map(() => expect.stringMatching(/^[\da-f]{8}-[\da-f]{4}-1[\da-f]{3}-[\da-f]{4}-[\da-f]{12}$/)),
  );
  expect([uuid.clone, create('data.identifier.uuid').self.Global.getId()]).toEqual([null, 'uuid']);
});

test('ids that are made up for new records are others in the next visit to the page', async () => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  const source = new URL('../../../src/data/model/Model.ts', import.meta.url).href;
  const next = await (frame.contentWindow as any).eval(`import(${JSON.stringify(source)})`);
  const kept = Array.from({ length: 999 }, () => new next.Model().id);
  const ids = Array.from({ length: 9 }, () => new Model().id);
  expect(ids.filter((id) => kept.includes(id))).toEqual([]);
  frame.remove();
});
