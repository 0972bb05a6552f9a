import { expect, test, vi } from 'vitest';
import { define } from '../../../src/core';
import { Store } from '../../../src/data';
import { Journal } from '../support/Journal';

const rows = [
  { id: 1, name: 'Mia' },
  { id: 2, name: 'Ole' },
  { id: 3, name: 'Ada' },
];

function makeStore(config?: object): { store: any; proxy: Journal; sent(): any[] } {
  const proxy = new Journal({});
  const store: any = new Store({
    fields: ['id', 'name', 'city'],
    data: rows,
    ...config,
  });
  store.setProxy(proxy);
  const sent = () =>
    proxy.writes.map((each) => [each.action, ...each.getRecords().map((record: any) => record.get('name'))]);
  return { store, proxy, sent };
}

test('new, changed and removed records are sent, and then they are clean', () => {
  const { store, proxy, sent } = makeStore();
  store.add({ name: 'Eva' }, { name: 'Leo' });
  store.getById(1).set('name', 'Mio');
  store.remove(store.getById(2));
  store.filter({ property: 'name', value: 'Ada' });
  let done: any;
  expect(store.needsSync).toBe(true);
  store.sync({ callback: (_operations: any[], successful: boolean) => (done = successful) });
  // One after the other, since the server may need the new ones for the changed ones.
  expect(sent()).toEqual([['create', 'Eva', 'Leo']]);
  proxy.answer([{ id: 10 }, { id: 11, city: 'Ulm' }]);
  expect(sent()).toEqual([['update', 'Mio']]);
  proxy.answer();
  expect(done).toBe(undefined);
  store.remove(store.getById(3));
  expect(sent()).toEqual([['destroy', 'Ole']]);
  proxy.answer();
  expect([done, store.getNewRecords(), store.getUpdatedRecords(), store.removed.length]).toEqual([
    true,
    [],
    [],
    1,
  ]);
  expect(store.getById(11).data).toMatchObject({ name: 'Leo', city: 'Ulm' });
  store.commitChanges();
  expect([store.removed, store.needsSync]).toEqual([[], false]);
});

test('an id that people type for a new record is sent, and stays', () => {
  const { store, proxy } = makeStore();
  const [eva, leo, ida] = store.add({ name: 'Eva' }, { name: 'Leo' }, { name: 'Ida' });
  eva.set('id', 'E1');
  leo.set('id', 'L1');
  store.sync();
  expect(proxy.writes[0].getRecords().map((record: any) => proxy.getWriter().getRecordData(record))).toEqual([
    { id: 'E1', name: 'Eva' },
    { id: 'L1', name: 'Leo' },
    { name: 'Ida' },
  ]);
  proxy.answer([{}, { id: 'L2', name: 'Leo' }, { id: 7, name: 'Ida' }]);
  expect([eva, leo, ida].map((record) => [record.id, record.phantom, record.dirty])).toEqual(
    ['E1', 'L2', 7].map((id) => [id, false, false]),
  );
  expect(store.getById('E1')).toBe(eva);
});

test('an empty id is given by nobody: new records go without one, and each stays a record of its own', () => {
  const { store, proxy } = makeStore({ fields: [{ name: 'id', type: 'int' }, 'name'] });
  const Row = store.getModel();
  const records = ['', null, undefined].map((id) => {
    const record = new Row();
    record.set({ id, name: 'Eva' });
    return record;
  });
  const [shown, cleared] = [new Row({ name: 'Eva' }), new Row({ name: 'Eva' })];
  shown.set({ id: shown.id });
  cleared.set('id', 7);
  cleared.set('id', '');
  store.add(...records, shown, cleared);
  store.sync();
  expect(proxy.writes[0].getRecords().map((record: any) => proxy.getWriter().getRecordData(record))).toEqual(
    Array.from({ length: 5 }, () => ({ name: 'Eva' })),
  );
});

test('a form without an id leaves a row that has none as it is', () => {
  const { store } = makeStore({ data: [{ name: 'Mia' }] });
  const mia = store.getAt(0);
  const { id } = mia;
  mia.set({ id: '', name: 'Mio' });
  expect([mia.id, store.getById(id), mia.get('name')]).toEqual([id, mia, 'Mio']);
});

test('the id of a saved record can be emptied, also where its model writes ids in other words', () => {
  const { store } = makeStore({ data: [{ id: 1, name: 'Mia' }] });
  const mia = store.getAt(0);
  mia.get = (name: string) => (name === 'id' ? `No. ${mia.data.id}` : mia.data[name]);
  mia.set('id', '');
  expect(mia.id).toBe('');
});

test('what a page notes on its records is saved unless it can’t be', () => {
  const { store, proxy } = makeStore({ data: [{ id: 1, name: 'Mia', marker: 'none', colour: 'red' }] });
  const marker: { map?: object } = {};
  marker.map = { marker };
  store.getAt(0).set({ marker, colour: 'blue' });
  store.sync();
  const [mia] = proxy.writes[0].getRecords();
  expect(proxy.getWriter().getRecordData(mia)).toEqual({ id: 1, colour: 'blue' });
});

test('a record that the server has kept as it was stands in its old place again', () => {
  const { store, proxy } = makeStore({ sorters: 'name' });
  const record = store.getById(1);
  record.set({ name: 'Zoe', city: 'Ulm' });
  const places = [store.indexOf(record)];
  store.sync();
  proxy.answer([{ id: 1, name: 'Mia', city: 'Ulm' }]);
  places.push(store.indexOf(record));
  expect([places, record.dirty]).toEqual([[2, 1], false]);
});

test('what is changed while it is on its way is sent afterwards', () => {
  const { store, proxy, sent } = makeStore({ autoSync: true });
  const [eva] = store.add({ name: 'Eva' });
  eva.set('name', 'Eve');
  expect(sent()).toEqual([['create', 'Eve']]);
  proxy.answer([{ id: 10, name: 'Eva' }]);
  expect([eva.getId(), eva.get('name'), eva.phantom]).toEqual([10, 'Eve', false]);
  expect(sent()).toEqual([['update', 'Eve']]);
  proxy.answer();
  expect([eva.dirty, proxy.writes.length]).toEqual([false, 0]);
});

test('what is changed back while it is on its way is sent again, and nothing is converted twice', () => {
  const { store, proxy, sent } = makeStore({
    fields: ['id', 'name', { name: 'cents', convert: (value = 0) => value * 100 }],
    data: [{ id: 1, name: 'Mia', cents: 1 }],
  });
  const mia = store.first();
  mia.set({ name: 'Mio', cents: 2 });
  store.sync();
  mia.set({ name: 'Mia', cents: 3 });
  proxy.answer();
  expect([mia.modified, mia.get('cents')]).toEqual([{ name: 'Mio', cents: 200 }, 300]);
  store.sync();
  expect(sent()).toEqual([['update', 'Mia']]);
});

test('what is removed while it is on its way is destroyed once it has arrived', async () => {
  const { store, proxy, sent } = makeStore({ autoSync: true });
  const [eva] = store.add({ name: 'Eva' });
  store.remove(eva);
  store.getById(1).set('name', 'Mio');
  store.removeAt(0);
  expect(sent()).toEqual([['create', 'Eva']]);
  proxy.answer([{ id: 10 }]);
  await null;
  expect([sent(), eva.id]).toEqual([[['destroy', 'Eva', 'Mio']], 10]);
  proxy.answer();
  expect([store.removed, store.needsSync, sent()]).toEqual([[], false, []]);
  const [leo] = store.add({ name: 'Leo' });
  store.remove(leo);
  proxy.answer(null);
  expect([store.removed, sent()]).toEqual([[], []]);
});

test('changes are sent together when the series ends, and stay after a failure', () => {
  const { store, proxy, sent } = makeStore({ autoSync: true });
  store.suspendAutoSync();
  store.getById(1).set('name', 'a');
  store.getById(2).set('name', 'b');
  expect(sent()).toEqual([]);
  store.resumeAutoSync(true);
  expect(sent()).toEqual([['update', 'a', 'b']]);
  proxy.answer(null);
  expect([store.getUpdatedRecords().length, store.needsSync, proxy.writes.length]).toEqual([2, true, 0]);
  store.beginUpdate();
  store.getById(3).set('name', 'c');
  store.getById(3).set('name', 'd');
  store.endUpdate();
  expect(sent()).toEqual([['update', 'a', 'b', 'd']]);
});

test.each([
  [
    'sorted by id',
    [
      { id: 1, name: 'Ada' },
      { id: 2, name: 'Ole' },
      { id: 3, name: 'Mia' },
    ],
    'Mia Ole Ada',
  ],
  ['only one', [{ id: '1', city: 'Ulm' }], 'a b c'],
  [
    'others, too',
    [
      { id: 7, name: 'x' },
      { id: 1, name: 'z' },
    ],
    'a b z',
  ],
  ['without ids', [{ name: 'x' }, { name: 'y' }, { name: 'z' }], 'x y z'],
  ['without ids, and not all', [{ name: 'x' }], 'a b c'],
  ['only success', [{ success: true }], 'a b c'],
  ['a number, a word and nothing', [7, 'saved', null], 'a b c'],
  ['without values of mapped fields', [{ id: 1, name: undefined }], 'a b c'],
])('answers to changes find their records: %s', (_, answers, names) => {
  const { store, proxy } = makeStore({ sorters: { property: 'id', direction: 'DESC' } });
  ['a', 'b', 'c'].forEach((name, index) => {
    store.getAt(index).set('name', name);
  });
  store.sync();
  expect(proxy.writes[0].getRecords().map(({ id }: any) => id)).toEqual([3, 2, 1]);
  proxy.answer(answers as object[]);
  expect(store.getRange().map((record: any) => [record.id, record.dirty])).toEqual(
    [3, 2, 1].map((id) => [id, false]),
  );
  expect(store.collect('name').join(' ')).toBe(names);
  expect('success' in store.first().data).toBe(false);
});

test.each([
  ['in place', [{ id: 11 }, { id: 12 }, { id: 13 }], [11, 12, 13]],
  [
    'in another order',
    [
      { id: 11, name: 'c' },
      { id: 12, name: 'a' },
      { id: 13, name: 'b' },
    ],
    [12, 13, 11],
  ],
  [
    'changed by the server',
    [{ id: 11, name: 'a!', city: 'Ulm' }, { id: 12, name: 'b!' }, { id: 13 }],
    [11, 12, 13],
  ],
  ['not all, but clearly', [{ id: 11, name: 'b' }], [undefined, 11, undefined]],
  ['not all, and unclear', [{ id: 11 }, { id: 12 }], [undefined, undefined, undefined]],
])('new records get their ids: %s', (_, answers, ids) => {
  const { store, proxy } = makeStore({ data: [] });
  const records = store.add({ name: 'a' }, { name: 'b' }, { name: 'c' });
  const own = records.map(({ id }: any) => id);
  store.sync();
  proxy.answer(answers);
  expect(records.map(({ id }: any) => id)).toEqual(ids.map((id, index) => id ?? own[index]));
  expect(store.getNewRecords()).toEqual([]);
});

test.each<[string, object[], object[], unknown[]]>([
  [
    'all rows that the server has',
    [{ name: 'a', city: 'Ulm' }, { name: 'b ' }],
    [...rows, { id: 7, name: 'x', city: 'Ulm' }, { id: 9, name: 'b' }, { id: 8, name: 'a', city: 'Ulm' }],
    [8, 9],
  ],
  ['all rows, though nothing has been entered', [{}], [...rows, { id: 7, name: null }], [7]],
  [
    'all rows, of which another could be meant, too',
    [{ name: 'a' }],
    [...rows, { id: 7, name: 'a', city: 'Ulm' }, { id: 8, name: 'a', city: 'Bonn' }],
    [undefined],
  ],
  [
    'rows of which none is known here',
    [{ name: 'a' }],
    [
      { id: 7, name: 'a' },
      { id: 8, name: 'x' },
      { id: 9, name: 'a' },
    ],
    [undefined],
  ],
  [
    'all that has come of it',
    [{ name: 'a' }],
    [
      { id: 7, name: 'a', city: 'Ulm' },
      { id: 8, name: 'a', city: 'Bonn' },
    ],
    [7],
  ],
])('a new record gets no id of somebody else where the answer is %s', (_, added, answers, ids) => {
  const { store, proxy } = makeStore();
  store.removeAt(2);
  const records = store.add(added);
  const own = records.map(({ id }: any) => id);
  store.sync();
  proxy.answer(answers);
  expect(records.map(({ id }: any) => id)).toEqual(ids.map((id, index) => id ?? own[index]));
  expect(store.collect('name').slice(0, 2)).toEqual(['Mia', 'Ole']);
});

test('whoever saves while another save is under way is called once, when that has been answered', () => {
  const { store, proxy, sent } = makeStore();
  const [mia, ole, ada] = store.getRange();
  const log: any[] = [];
  const save = (name: string) =>
    store.sync({
      callback: (operations: any[], successful: boolean) => log.push([name, operations.length, successful]),
    });
  mia.set('name', 'a');
  save('first');
  mia.set('name', 'b');
  save('second');
  store.remove(ole);
  save('third');
  // Nobody asks to save this.
  ada.set('name', 'c');
  expect([proxy.writes.length, log]).toEqual([1, []]);
  proxy.answer();
  expect([sent(), log]).toEqual([[['update', 'b']], [['first', 1, true]]]);
  proxy.answer(null);
  expect([sent(), log.length]).toEqual([[['destroy', 'Ole']], 1]);
  proxy.answer();
  expect(log.slice(1)).toEqual([
    ['second', 2, false],
    ['third', 2, false],
  ]);
  expect([sent(), store.needsSync, mia.dirty, ada.dirty]).toEqual([[], true, true, true]);
  save('fourth');
  proxy.answer();
  save('fifth');
  expect(log.slice(3)).toEqual([
    ['fourth', 1, true],
    ['fifth', 0, true],
  ]);
});

test('who has a handler for success and one for failure hears which of them it was', () => {
  const { store, proxy } = makeStore();
  const log: string[] = [];
  const hear = (name: string) =>
    function (this: unknown, operations: any[], successful: boolean) {
      log.push(`${name} ${operations.length} ${successful} ${this === log}`);
    };
  const options = { callback: hear('all'), success: hear('saved'), failure: hear('refused'), scope: log };
  store.first().set('name', 'a');
  for (const answer of [null, undefined]) {
    store.sync(options);
    proxy.answer(answer);
  }
  store.sync(options);
  expect(log).toEqual([
    'all 1 false true',
    'refused 1 false true',
    'all 1 true true',
    'saved 1 true true',
    'all 0 true true',
    'saved 0 true true',
  ]);
});

test('an erased record is gone, also when its proxy has failed', () => {
  const proxy = new Journal({});
  const Order: any = define(null, { extend: 'Dova.data.Model', fields: ['id', 'name'], proxy });
  const store: any = new Store({ model: Order, data: rows });
  store.setProxy(proxy);
  const [mia, ole] = store.getRange();
  const [eva] = store.add({ name: 'Eva' });
  const sent = () => proxy.writes.map((each) => [each.action, ...each.getRecords().map(({ id }: any) => id)]);
  mia.set('name', 'a');
  store.sync();
  let called = 0;
  // These wait for nobody, that one for its id.
  mia.erase();
  ole.erase();
  eva.erase({ callback: () => called++ });
  expect(sent()).toEqual([
    ['create', eva.id],
    ['destroy', 1],
    ['destroy', 2],
  ]);
  proxy.answer([{ id: 9 }]);
  proxy.answer();
  proxy.answer(null);
  expect([sent(), called, store.removed]).toEqual([[['destroy', 9]], 0, [ole]]);
  proxy.answer();
  store.sync();
  expect([sent(), called]).toEqual([[['destroy', 2]], 1]);
});

test('what is changed during a request that fails is tried once more, where each change is saved', () => {
  const { store, proxy, sent } = makeStore({ autoSync: true });
  store.getById(1).set('name', 'a');
  store.getById(1).set('city', 'Ulm');
  proxy.answer(null);
  expect(sent()).toEqual([['update', 'a']]);
  proxy.answer(null);
  expect([sent(), store.needsSync]).toEqual([[], true]);
});

test('errors of listeners and of the request, an abort, and the end of the store leave no save hanging', () => {
  const { store, proxy, sent } = makeStore();
  const results: boolean[] = [];
  const save = () => store.sync({ callback: (_: any[], successful: boolean) => results.push(successful) });
  const [mia, ole] = store.getRange();
  store.on('update', () => raiseOnce(), null, { single: true });
  const raiseOnce = () => {
    throw new Error('in a listener');
  };
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  mia.set('name', 'a');
  ole.set('name', 'b');
  save();
  store.on('update', raiseOnce, null, { single: true });
  proxy.answer();
  expect([results, mia.dirty, ole.dirty]).toEqual([[true], false, false]);
  expect(reported).toHaveBeenCalledTimes(2);
  reported.mockRestore();

  mia.set('name', 'c');
  save();
  proxy.writes.shift().abort();
  expect([results, mia.dirty]).toEqual([[true, false], true]);

  store.remove(ole);
  save();
  store.destroy();
  proxy.answer();
  expect(sent()).toEqual([['destroy', 'b']]);
  proxy.answer();
  expect(results).toEqual([true, false, true]);
});

test('rows that are read while changes are sent are read once more afterwards', () => {
  const { store, proxy } = makeStore();
  proxy.isSlow = true;
  const filter = (_store: any, operation: any) => {
    operation.params = { state: 'open' };
  };
  store.on('beforeload', filter, null, { single: true });
  store.load();
  store.first().set('name', 'a');
  store.sync();
  expect([proxy.reads.length, store.isLoading()]).toEqual([0, true]);
  store.load({ params: { second: true } });
  expect(proxy.reads.length).toBe(0);
  proxy.answer();
  expect(proxy.reads.map(({ params }: any) => params)).toEqual([{ state: 'open' }, { second: true }]);
  proxy.answerRead(rows);
  proxy.answerRead();
  expect([store.isLoading(), store.first().get('name')]).toEqual([false, 'Mia']);
});

test.each([
  ['load', 'Mia Ole new x Ada'],
  ['sort', 'a x new'],
])('what is changed stays when other rows come: after %s', (method, names) => {
  const { store, proxy, sent } = makeStore({ remoteSort: true });
  const [mia, ole, ada] = store.getRange();
  proxy.isSlow = true;
  mia.set('name', 'a');
  store.remove(ole);
  if (method === 'load') {
    store.load();
  } else {
    store.sort('name');
    store.flushLoad();
  }
  // These are newer than the question.
  ada.set('city', 'Ulm');
  store.add({ name: 'new' });
  proxy.answerRead([
    ...rows.slice(0, 2),
    { id: 3, name: 'x' },
    ...(method === 'load' ? [{ id: 4, name: 'Ada' }] : []),
  ]);
  expect(store.collect('name').join(' ')).toBe(names);
  expect([store.getById(3), ada.get('city'), ada.modified]).toEqual([ada, 'Ulm', { city: undefined }]);
  store.sync();
  proxy.answer([{ id: 9 }]);
  expect(sent()).toEqual([method === 'load' ? ['update', 'x'] : ['update', 'a', 'x']]);
});

test('a load gives up what was changed and removed before it, also where the answer has other rows', () => {
  const { store, proxy, sent } = makeStore();
  const [mia, ole] = store.getRange();
  mia.set('name', 'a');
  store.remove(ole);
  proxy.setData([{ id: 8, name: 'b' }]);
  store.load();
  expect([store.removed, store.needsSync]).toEqual([[], false]);
  store.sync();
  expect(sent()).toEqual([]);
});

test('changes of rows on other pages are saved with the rest', () => {
  const { store, proxy, sent } = makeStore({ pageSize: 1 });
  proxy.isSlow = true;
  store.first().set('name', 'a');
  store.loadPage(2);
  proxy.answerRead([{ id: 8, name: 'b' }]);
  expect([store.collect('name'), store.getUpdatedRecords().length]).toEqual([['b'], 1]);
  store.loadPage(1);
  proxy.answerRead([{ id: 1, name: 'Mia', city: 'Bonn' }]);
  expect(store.first().data).toMatchObject({ name: 'a', city: 'Bonn' });
  store.loadPage(2);
  proxy.answerRead([{ id: 8, name: 'b' }]);
  store.sync();
  expect(sent()).toEqual([['update', 'a']]);
  proxy.answer();
  expect([store.getUpdatedRecords(), store.needsSync]).toEqual([[], false]);
});

test('a record that is taken out and put back, or elsewhere, is none to destroy', async () => {
  const { store, proxy, sent } = makeStore({ autoSync: true });
  const other: any = new Store({ model: store.getModel(), proxy, autoSync: true });
  const [mia, ole] = store.getRange();
  store.remove(mia);
  other.add(mia);
  store.remove(ole);
  store.add(ole);
  await null;
  expect([sent(), mia.id, ole.phantom]).toEqual([[], 1, false]);
  store.remove(ole);
  store.reload();
  await null;
  expect([sent(), store.getCount()]).toEqual([[['destroy', 'Ole']], 1]);
});

test('records that were there from the start are saved where their model says', () => {
  const proxy = new Journal({});
  const model: any = define(null, { extend: 'Dova.data.Model', fields: ['name'], proxy });
  const store: any = new Store({ model, data: [{ id: 1, name: 'a' }] });
  store.getAt(0).set('name', 'b');
  store.sync();
  expect(proxy.writes.length).toBe(1);
});
