import { expect, test } from 'vitest';
import { define } from '../../../src/core';
import { BufferedStore, Memory, Store, StoreManager, TreeStore } from '../../../src/data';
import { SlowProxy } from '../support/SlowProxy';

const rows = Array.from({ length: 100 }, (_, id) => ({ id, name: `n${id}` }));
const soon = () => new Promise((done) => setTimeout(done, 5));

function makeStore(config?: object): { store: any; proxy: SlowProxy; log: string[] } {
  const proxy = new SlowProxy({ data: rows });
  const store: any = new Store({ fields: ['id', 'name'], proxy, ...config });
  const log: string[] = [];
  for (const name of ['beforeload', 'load', 'datachanged', 'refresh', 'sort', 'filterchange', 'exception']) {
    store.on(name, (...args: any[]) => {
      log.push(name === 'load' ? `load ${args[1].length} ${args[2]}` : name);
    });
  }
  return { store, proxy, log };
}

test('a page is asked for, and put in place before anybody is called', () => {
  const { store, proxy, log } = makeStore();
  let called: any;
  store.loadPage(3, {
    rawQuery: true,
    callback(...args: any[]) {
      called = [store.getAt(0).getId(), args[0].length, args[2]];
      log.push('callback');
    },
  });
  expect([store.isLoading(), store.hasPendingLoad(), store.isLoaded(), store.currentPage]).toEqual([
    true,
    true,
    false,
    3,
  ]);
  expect(proxy.waiting[0]).toMatchObject({ start: 50, limit: 25, page: 3 });
  expect(store.lastOptions).toMatchObject({ rawQuery: true, page: 3 });
  proxy.answer();
  expect(log).toEqual(['beforeload', 'datachanged', 'refresh', 'load 25 true', 'callback']);
  expect(called).toEqual([50, 25, true]);
  expect([store.isLoading(), store.isLoaded(), store.getTotalCount()]).toEqual([false, true, 100]);
  store.nextPage();
  expect(proxy.waiting[0]).toMatchObject({ start: 75, page: 4 });
});

test('answers come in any order, and the latest read wins', () => {
  const { store, proxy, log } = makeStore();
  let late = 0;
  store.loadPage(2, { callback: () => late++ });
  store.loadPage(3);
  proxy.answer(1);
  expect([store.getAt(0).getId(), store.isLoading()]).toEqual([50, false]);
  log.length = 0;
  proxy.answer();
  expect([store.getAt(0).getId(), store.loadCount, late, log]).toEqual([50, 1, 1, []]);
});

test('a veto and a failure leave the store as it was', () => {
  const { store, proxy, log } = makeStore();
  let found: unknown;
  store.load({ callback: (records: any) => (found = records) });
  proxy.fail();
  expect(found).toEqual([]);
  log.length = 0;
  store.load();
  proxy.answer();
  const before = store.lastOptions;
  store.on('beforeload', () => false, null, { single: true });
  store.loadPage(2);
  expect([store.currentPage, store.loading, store.lastOptions, proxy.waiting.length]).toEqual([
    1,
    false,
    before,
    0,
  ]);
  log.length = 0;
  store.loadPage(2);
  proxy.fail();
  expect(log.filter((name) => name !== 'exception')).toEqual(['beforeload', 'load 0 false']);
  expect([store.getCount(), store.getTotalCount(), store.isLoading()]).toEqual([25, 100, false]);
  expect([store.currentPage, store.lastOptions.page]).toEqual([1, 2]);
  // The first of two that were asked for comes, the second doesn't.
  store.loadPage(3);
  store.loadPage(4);
  proxy.fail(1);
  expect(store.currentPage).toBe(1);
  proxy.answer();
  expect([store.currentPage, store.getAt(0).getId()]).toEqual([3, 50]);
});

test('remote sorters and filters load once for all changes, from the first page when filtered', async () => {
  const { store, proxy, log } = makeStore({ remoteSort: true, remoteFilter: true });
  store.loadPage(3, { params: { a: 1 } });
  proxy.answer();
  log.length = 0;
  store.sort('name');
  store.filter({ property: 'name', value: 'n' });
  expect([proxy.waiting.length, store.hasPendingLoad()]).toEqual([0, true]);
  await soon();
  expect(proxy.waiting.length).toBe(1);
  expect(proxy.waiting[0]).toMatchObject({ page: 1, start: 0, params: { a: 1 } });
  expect([proxy.waiting[0].sorters[0].property, proxy.waiting[0].filters[0].value]).toEqual(['name', 'n']);
  proxy.answer();
  expect(log).toEqual(['beforeload', 'datachanged', 'refresh', 'load 25 true', 'sort', 'filterchange']);

  store.sort('name', 'DESC');
  store.load({ page: 2 });
  expect(proxy.waiting.map((each) => each.page)).toEqual([2]);
  await soon();
  expect(proxy.waiting.length).toBe(1);
});

test.each([
  ['store', Store, {}],
  ['buffered store', BufferedStore, {}],
  ['tree', TreeStore, { root: {}, rootVisible: true }],
])('when nothing comes, a %s is in the order of its rows, and the next load filters', (_, type, config) => {
  const proxy = new SlowProxy({ data: rows });
  const store: any = new (type as any)({ fields: ['id', 'name'], proxy, remoteSort: true, ...config });
  const attempt = (act: () => void, isAnswered = false) => {
    act();
    store.flushLoad();
    while (proxy.waiting.length) {
      proxy[isAnswered ? 'answer' : 'fail']();
    }
  };
  store.setRemoteFilter(true);
  attempt(() => {
    store.load();
    store.sort('name');
  }, true);
  attempt(() => store.sort('name', 'DESC'));
  attempt(() => store.sort('id'));
  attempt(() => store.group('name'));
  attempt(() => store.filter('name', 'n7'));
  const order = store.getSorters().items.map((sorter: any) => `${sorter.property} ${sorter.direction}`);
  expect([order, store.getGrouper()]).toEqual([['name ASC'], null]);
  store.reload();
  expect(proxy.waiting[0].filters.map(({ value }: any) => value)).toEqual(['n7']);
  store.destroy();
});

test('a search that empties the list first finds all that the server has, and what was removed by itself stays so', async () => {
  const { store, proxy } = makeStore({ remoteFilter: true });
  const ways = [
    () => store.loadPage(1),
    () => store.filter('name', 'n'),
    // The same records may have been back in between.
    () => {
      store.add(store.removed.slice());
      store.remove(store.getById(5));
      store.loadPage(1);
    },
  ];
  store.load();
  proxy.answer();
  store.remove(store.getById(3));
  const found: unknown[] = [];
  for (const search of ways) {
    store.removeAll();
    search();
    store.flushLoad();
    proxy.answerAll();
    found.push([store.getCount(), store.removed.map(({ id }: any) => id)]);
  }
  expect(found).toEqual([
    [24, [3]],
    [24, [3]],
    [24, [5]],
  ]);
  // A timer that fetches news takes nothing back.
  store.removeAll();
  store.reload({ keepsChanges: true });
  proxy.answer();
  expect([store.getCount(), store.removed.length]).toEqual([0, 25]);
});

test('a store may load by itself, and a destroyed one takes no answers', async () => {
  const { store, proxy, log } = makeStore({ autoLoad: { params: { a: 1 } }, storeId: 'mine' });
  expect([store.hasPendingLoad(), StoreManager.lookup('mine')]).toEqual([true, store]);
  await soon();
  expect(proxy.waiting[0].params).toEqual({ a: 1 });
  store.destroy();
  proxy.answer();
  expect([log, StoreManager.get('mine')]).toEqual([['beforeload'], undefined]);
});

test.each([
  [
    'rows',
    {
      data: [
        [1, 'a'],
        [2, 'b'],
      ],
    },
  ],
  [
    'what a reader reads',
    {
      proxy: 'memory',
      data: [
        { id: 1, name: 'a' },
        { id: 2, name: 'b' },
      ],
    },
  ],
  [
    'rows with a total',
    {
      proxy: { type: 'memory', reader: { rootProperty: 'list' } },
      data: {
        total: 9,
        list: [
          { id: 1, name: 'a' },
          { id: 2, name: 'b' },
        ],
      },
    },
  ],
])('a store that was given %s can load them again', (_name, config) => {
  const store: any = new Store({ fields: ['id', 'name'], ...(config as object) });
  expect(store.collect('name')).toEqual(['a', 'b']);
  store.getAt(1).set('name', 'c');
  store.removeAt(0);
  store.load();
  expect(store.collect('name')).toEqual(['a', 'b']);
});

test('the first rows are there at once, also where the proxy answers later', async () => {
  const proxy = define(null, {
    extend: 'Dova.data.proxy.Memory',
    read(operation: any) {
      setTimeout(() => Memory.prototype.read.call(this, operation));
    },
  }) as any;
  const store: any = new Store({ fields: ['id'], proxy: new proxy(), data: [{ id: 1 }] });
  expect(store.getCount()).toBe(1);
  store.load();
  await soon();
  expect([store.getCount(), store.isLoading()]).toEqual([1, false]);
});

test('the rules that a model has for changes are none for what a reload brings', () => {
  const model = define(null, {
    extend: 'Dova.data.Model',
    fields: ['id', 'name', 'editor'],
    set(...args: any[]) {
      const changed = (this as any).callParent(args);
      return changed && (this as any).callParent(['editor', 'me']) ? [...changed, 'editor'] : changed;
    },
  }) as any;
  const store: any = new Store({ model, proxy: { type: 'memory', data: [{ id: 1, name: 'a' }] } });
  store.load();
  const record = store.getAt(0);
  store.getProxy().setData([{ id: 1, name: 'theirs', editor: 'Ann' }]);
  store.reload({ keepsChanges: true });
  expect([store.getAt(0) === record, record.data, record.dirty]).toEqual([
    true,
    { id: 1, name: 'theirs', editor: 'Ann' },
    false,
  ]);
  record.set('name', 'mine');
  expect(record.get('editor')).toBe('me');
});

test.each([
  ['few rows', 3],
  ['many rows, whose records are made late', 1500],
])('who holds a record is connected after a reload: %s', (_, count) => {
  const data = Array.from({ length: count }, (_, id) => ({ id, name: `n${id}`, city: 'Ulm' }));
  const server = { rows: data as object[] };
  const proxy = new SlowProxy({ data: () => [...server.rows], enablePaging: false });
  const store: any = new Store({ fields: ['id', 'name', 'city'], pageSize: 0, proxy });
  const read = (action: 'load' | 'reload', options?: object) => {
    store[action](options);
    proxy.answerAll();
  };
  read('load');
  const [first, second] = [store.getById(0), store.getById(1)];
  second.set('name', 'mine');
  server.rows = data.map((row) => (row.id ? { ...row, city: 'Bonn' } : { id: 0, name: 'theirs' }));
  read('reload', { keepsChanges: true });
  expect([store.getById(0) === first, first.get('name'), first.get('city')]).toEqual([
    true,
    'theirs',
    undefined,
  ]);
  expect([store.getById(1) === second, second.data, second.modified]).toEqual([
    true,
    { id: 1, name: 'mine', city: 'Bonn' },
    { name: 'n1' },
  ]);
  read('reload');
  expect([store.getById(1) === second, second.get('name'), second.dirty]).toEqual([true, 'n1', false]);
  first.set('name', 'late');
  expect(store.getUpdatedRecords()).toEqual([first]);
  // Another load may be about other things that have the same ids.
  read('load');
  expect([store.getById(1) === second, store.getById(0).get('name')]).toEqual([false, 'theirs']);
});

test.each([
  ['few rows', 3],
  ['many rows', 1500],
])('after a reload records are what the server says, saved and of their present class: %s', (_, count) => {
  const makeModel = (type: 'auto' | 'date'): any =>
    define(null, {
      extend: 'Dova.data.Model',
      identifier: 'uuid',
      fields: ['id', { name: 'since', type }],
    });
  const data = Array.from({ length: count }, (_, id) => ({ id }));
  const store: any = new Store({ model: makeModel('auto'), proxy: { type: 'memory', data } });
  store.load();
  const [{ id }] = store.add({});
  const first = store.getAt(0);
  first.set('since', '2026-02-03');
  // The answer to its save was lost.
  store.getProxy().setData([...data, { id }]);
  store.setModel(makeModel('date'));
  store.reload({ keepsChanges: true });
  expect([store.getAt(0) === first, first.get('since')]).toEqual([true, new Date('2026-02-03')]);
  store.reload();
  expect([store.getCount(), store.getRejectRecords()]).toEqual([count + 1, []]);
});
