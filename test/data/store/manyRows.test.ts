import { expect, test } from 'vitest';
import { define } from '../../../src/core';
import { Model, Store } from '../../../src/data';

const makeRows = (count = 2000) =>
  Array.from({ length: count }, (_, id) => ({ id, name: `n${(id * 7) % count}`, group: id % 3 }));
const makeStore = (config?: object): any => new Store({ fields: ['id', 'name', 'group'], ...config });
const ids = (records: any[]) => records.map((record) => record.getId());

/** How many records a piece of work makes. */
function countMade(work: () => unknown): number {
  const before = Model.getNewestId();
  work();
  return Model.getNewestId() - before;
}

test('of many rows, only the records asked for are made, each of them once', () => {
  let store: any;
  expect(countMade(() => (store = makeStore({ data: makeRows() })))).toBe(0);
  const log: unknown[] = [];
  store.on('update', (_store: any, record: any, operation: string, names: string[], details: any) =>
    log.push([record.getId(), operation, names, details.index === store.indexOf(record)]),
  );
  const made = countMade(() => {
    const record = store.getAt(5);
    expect([store.getById('5'), store.getByInternalId(String(record.internalId))]).toEqual([record, record]);
    expect([store.indexOf(record), store.indexOfId(7), store.getById(9999)]).toEqual([5, 7, null]);
    store.sort('name', 'DESC');
    store.filter('group', 2);
    const left = makeRows()
      .filter(({ group }) => group === 2)
      .toSorted((a, b) => (a.name < b.name ? 1 : -1));
    expect([store.getCount(), store.indexOf(record), store.first().getId()]).toEqual([
      left.length,
      left.findIndex(({ id }) => id === 5),
      left[0]?.id,
    ]);
    store.clearFilter();
    store.getSorters().clear();
    expect([store.getCount(), record.set('name', 'new'), store.getUpdatedRecords()]).toEqual([
      2000,
      ['name'],
      [record],
    ]);
    store.sort('id');
    expect([store.getRange(4, 6)[1], store.getRange(4, 6)[0].getId()]).toEqual([record, 4]);
  });
  expect([made, log]).toEqual([4, [[5, 'edit', ['name'], true]]]);
  // What concerns all of them makes all of them.
  expect(countMade(() => store.sum('group'))).toBe(1996);
  store.removeAt(5);
  expect([store.getCount(), store.removed.length, store.getAt(5).getId()]).toEqual([1999, 1, 6]);
});

test('what was given stays as it is, and stores that share rows stay apart', () => {
  const rows = makeRows();
  const store = makeStore({ data: rows });
  store.getAt(0).set('name', 'changed');
  expect(rows[0]).toEqual({ id: 0, name: 'n0', group: 0 });
  const other = makeStore();
  other.loadData(store.getRange().map((record: any) => record.data));
  store.getAt(1).set('name', 'later');
  store.getAt(0).reject();
  expect([other.getAt(0).get('name'), other.getAt(1).get('name')]).toEqual(['changed', 'n7']);
  other.getAt(2).set('name', 'other');
  expect(store.getAt(2).get('name')).toBe('n14');
});

test('a record may change its id, and records find those whose rows were sorted by new values', () => {
  const store = makeStore({ data: makeRows(), sorters: 'name' });
  const record = store.getById(3);
  record.set({ id: 5000, name: 'a' });
  expect([store.getById(3), store.getById(5000), store.indexOf(record)]).toEqual([null, record, 0]);
  const second = makeStore({ data: makeRows() });
  second.getAt(1999).set('name', 'a');
  second.sort('name');
  expect(ids(second.getRange(0, 1))).toEqual([1999, 0]);
});

test.each<[string, object, (rows: any[]) => any[]]>([
  ['without ids', {}, (rows) => rows.map(({ name }) => ({ name }))],
  ['with the same id twice', {}, (rows) => [...rows, { id: 1, name: 'again' }]],
  ['of columns', {}, (rows) => rows.map((row) => Object.values(row))],
  [
    'for fields that make their values',
    { fields: ['id', { name: 'name', convert: () => 'x' }] },
    (rows) => rows,
  ],
  [
    'for a model that makes its records',
    {
      model: define(null, {
        extend: 'Dova.data.Model',
        constructor(...args: any[]) {
          this.callParent(args);
        },
      }),
    },
    (rows) => rows,
  ],
])('rows %s become records at once', (_case, config, change) => {
  const made = countMade(() => makeStore({ data: change(makeRows()), ...config }));
  expect(made).toBeGreaterThanOrEqual(2000);
});

test('values that are to be converted are so before anybody sorts or filters by them', () => {
  const fields = [
    'id',
    { name: 'day', type: 'date', dateFormat: 'd.m.Y' },
    { name: 'size', type: 'int', defaultValue: 7 },
  ];
  const data = makeRows().map(({ id }) => ({
    id,
    day: `${(id % 28) + 1}.02.2026`,
    size: id ? id : undefined,
  }));
  const store = makeStore({ fields, data });
  expect(store.getAt(1).get('day')).toEqual(new Date(2026, 1, 2));
  store.sort('day', 'DESC');
  expect(store.first().get('day')).toEqual(new Date(2026, 1, 28));
  store.filter('size', 7);
  expect(ids(store.getRange()).sort()).toEqual([0, 7]);
});

test('answers of many rows make records as they are read, and tell of them as a list', () => {
  const store = makeStore({ proxy: { type: 'memory', data: makeRows() }, pageSize: null });
  let loaded: any[] = [];
  store.on('load', (_store: any, records: any[]) => (loaded = records));
  const made = countMade(() => {
    store.load();
    expect([loaded.length, Array.isArray(loaded), loaded[7]]).toEqual([2000, true, store.getAt(7)]);
  });
  expect(made).toBe(1);
  expect([
    loaded.indexOf(store.getAt(9)),
    loaded.slice(1, 3).length,
    loaded.map((each) => each.id).at(-1),
  ]).toEqual([9, 2, 1999]);
  loaded.push(store.getAt(0));
  expect([loaded.length, loaded[2000], store.getCount()]).toEqual([2001, store.getAt(0), 2000]);
  // Two stores may have the same records.
  const other = makeStore();
  const events: string[] = [];
  store.load();
  other.loadRecords(loaded);
  store.on('update', () => void events.push('store'));
  other.on('update', () => void events.push('other'));
  other.getAt(3).set('name', 'both');
  expect(events).toEqual(['store', 'other']);
  store.destroy();
  other.getAt(4).set('name', 'one');
  expect(events).toEqual(['store', 'other', 'other']);
});

test('a record whose id changes stays one in a filtered list', () => {
  const store = makeStore({ data: makeRows() });
  store.filter('group', 2);
  const count = store.getCount();
  store.getAt(3).set('id', -5);
  expect([store.getCount(), store.getAt(3).id, store.getById(-5)]).toEqual([count, -5, store.getAt(3)]);
  // Groups need all records, which nobody has asked for by their ids yet.
  store.loadData(makeRows());
  store.group('group');
  store.getAt(3).set('id', -5);
  expect([store.getCount(), store.getAt(3).id]).toEqual([count, -5]);
});
