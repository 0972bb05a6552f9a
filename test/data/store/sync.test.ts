import { expect, test } from 'vitest';
import { Store } from '../../../src/data';
import { Journal } from '../support/Journal';

function makeStore(config?: object): { store: any; proxy: Journal; sent(): any[] } {
  const proxy = new Journal({});
  const store: any = new Store({
    fields: ['id', 'name', 'city'],
    data: [
      { id: 1, name: 'Mia' },
      { id: 2, name: 'Ole' },
      { id: 3, name: 'Ada' },
    ],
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
  expect(sent()).toEqual([
    ['create', 'Eva', 'Leo'],
    ['update', 'Mio'],
    ['destroy', 'Ole'],
  ]);
  proxy.answer([{ id: 10 }, { id: 11, city: 'Ulm' }]);
  proxy.answer();
  expect(done).toBe(undefined);
  store.remove(store.getById(3));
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

test('what is removed while it is on its way is destroyed once it has arrived', () => {
  const { store, proxy, sent } = makeStore({ autoSync: true });
  const [eva] = store.add({ name: 'Eva' });
  store.remove(eva);
  store.getById(1).set('name', 'Mio');
  store.removeAt(0);
  expect(sent()).toEqual([
    ['create', 'Eva'],
    ['update', 'Mio'],
  ]);
  proxy.answer([{ id: 10 }]);
  expect([sent(), eva.id]).toEqual([
    [
      ['update', 'Mio'],
      ['destroy', 'Eva'],
    ],
    10,
  ]);
  proxy.answer();
  proxy.answer();
  expect(sent()).toEqual([['destroy', 'Mio']]);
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
