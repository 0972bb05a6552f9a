import { describe, expect, test } from 'vitest';
import { Store } from '../../../src/data';
import { makeRandom, mirror } from '../support/mirror';

const people = [
  { id: 1, name: 'Mia', city: 'Bonn', age: 31 },
  { id: 2, name: 'Ole', city: 'Kiel', age: 12 },
  { id: 3, name: 'Ada', city: 'Bonn', age: 54 },
  { id: 4, name: 'Jan', city: 'Ulm', age: 25 },
];
const makeStore = (config?: object): any =>
  new Store({ fields: ['id', 'name', 'city', 'age'], data: people, ...config });
const ids = (store: any) => store.getRange().map((record: any) => record.getId());

test.each([
  ['at once', 1000],
  ['when somebody asks', 0],
])('events tell of every change exactly, with records made %s', (_when, manyRows) => {
  const random = makeRandom(7);
  const store = makeStore({ data: [], manyRows });
  const { check, events } = mirror(store);
  let next = 1;
  const row = () => ({ id: next++, name: `n${random(20)}`, city: 'abc'[random(3)], age: random(50) });
  const any = () => store.getAt(random(store.getCount()));
  const steps: Record<string, () => void> = {
    add: () => store.add(Array.from({ length: random(5) + 1 }, row)),
    insert: () => store.insert(random(store.getCount() + 1), [row(), row()]),
    move: () => store.insert(random(store.getCount() + 1), [any(), any(), any()].filter(Boolean)),
    again: () => store.add([any(), any(), row()].filter(Boolean).map((each) => ({ ...row(), id: each.id }))),
    remove: () => store.remove([any(), any(), any()].filter(Boolean)),
    removeAt: () => store.removeAt(random(store.getCount() + 1), 2),
    edit: () => any()?.set({ age: random(50), name: `n${random(20)}` }),
    id: () => any()?.set('id', next++),
    sort: () => store.sort(['name', 'age', 'city'][random(3)]),
    unsort: () => store.getSorters().clear(),
    filter: () => store.filter({ id: 'young', property: 'age', operator: '<', value: random(50) }),
    unfilter: () => store.clearFilter(),
    group: () => store.group(random(2) ? 'city' : null),
    load: () => random(10) || store.loadData(Array.from({ length: 30 }, row)),
    clear: () => random(20) || store.removeAll(),
  };
  const names = Object.keys(steps);
  for (let i = 0; i < 3000; i++) {
    const name = names[random(names.length)] as string;
    steps[name]?.();
    check(`${i} ${name}`);
    if (store.isGrouped()) {
      const grouped = store.getGroups().items.flatMap((group: any) => group.items);
      expect(
        grouped.map((each: any) => each.getId()),
        `groups ${i} ${name}`,
      ).toEqual(ids(store));
    }
  }
  expect(events.length).toBeGreaterThan(2000);
});

describe('reading', () => {
  test('queries, sums and ranges', () => {
    const store = makeStore({ filters: { property: 'age', operator: '>', value: 20 }, sorters: 'name' });
    expect(ids(store)).toEqual([3, 4, 1]);
    expect(store.getRange(1, 2).map((each: any) => each.getId())).toEqual([4, 1]);
    expect(store.getById(2).get('name')).toBe('Ole');
    expect(store.indexOfId(2)).toBe(-1);
    expect(store.findExact('city', 'Bonn')).toBe(0);
    expect(store.findRecord('name', 'ja').getId()).toBe(4);
    expect([2, 25, '2'].map((age) => store.findRecord('age', age)?.get('age'))).toEqual([undefined, 25, 25]);
    expect(store.queryRecords('city', 'Bonn').length).toBe(2);
    expect(store.collect('city')).toEqual(['Bonn', 'Ulm']);
    expect(store.collect('city', false, true)).toEqual(['Bonn', 'Ulm', 'Kiel']);
    expect([store.sum('age'), store.min('age'), store.max('age'), store.count()]).toEqual([110, 25, 54, 3]);
    expect(store.getByInternalId(store.getAt(1).internalId)).toBe(store.getAt(1));
    expect(store.getByInternalId(`${store.getAt(2).internalId}`)).toBe(store.getAt(2));
    expect(store.isLast(store.getAt(2))).toBe(true);
    let answer: any;
    store.getRange(0, 1, { tag: 5, callback: (...args: any[]) => (answer = args) });
    expect(answer[0].length).toBe(2);
    expect(answer.slice(1)).toEqual([0, 1, expect.objectContaining({ tag: 5 })]);
  });

  test('aggregates get the records and the values, for all or for each group', () => {
    const store = makeStore({ groupField: 'city' });
    const oldest = (records: any[], values: number[]) => `${records.length}/${Math.max(...values)}`;
    expect(store.aggregate(oldest, null, false, ['age'])).toBe('4/54');
    expect(store.aggregate(oldest, null, true, ['age'])).toEqual({ Bonn: '2/54', Kiel: '1/12', Ulm: '1/25' });
    expect(store.getGroups().getByKey('Bonn').aggregate('age', oldest)).toBe('2/54');
  });

  test('rows of columns become records, and extra keys find them', () => {
    const store = makeStore({
      fields: ['value', 'text'],
      data: [
        ['a', 'Ah'],
        ['b', 'Be'],
      ],
    });
    store.setExtraKeys({ byText: { property: 'text', rootProperty: 'data', unique: true } });
    expect(store.byText.get('Be').get('value')).toBe('b');
    store.add({ value: 'c', text: 'Ce' });
    expect(store.byText.get('Ce').phantom).toBe(true);
    expect(store.getAt(0).phantom).toBe(false);
  });

  test('a proxy takes over the rows that a store begins with, which shows their first page', () => {
    const store = makeStore({
      fields: ['id', 'text'],
      data: [
        ['a', 'Ah'],
        ['b', 'Be'],
        ['c', 'Ce'],
      ],
      sorters: { property: 'id', direction: 'DESC' },
      remoteSort: true,
      pageSize: 2,
      proxy: { type: 'memory', enablePaging: true },
    });
    expect([store.collect('text'), store.getTotalCount()]).toEqual([['Ce', 'Be'], 3]);
    store.nextPage();
    expect(store.collect('text')).toEqual(['Ah']);
  });
});

test('a filter may be a field and its value', () => {
  const store = makeStore({ sorters: null, filters: null });
  store.filter('city', 'Bonn').filter('age', 54);
  expect(ids(store)).toEqual([3]);
  store.clearFilter();
  store.filterBy((record: any) => record.get('name').length > 1);
  store.filterBy(() => true);
  expect(store.getFilters().length).toBe(1);
});

test('updates say what became of the record', () => {
  const store = makeStore({ sorters: 'age' });
  const log: any[] = [];
  const mia = store.getById(1);
  store.on({
    add: (_store: any, records: any[], index: number) => log.push(['add', index, store.isMoving(records)]),
    remove: (_store: any, records: any[], index: number, isMove: boolean) =>
      log.push(['remove', index, isMove, store.isMoving(records)]),
    update: (_store: any, record: any, operation: string, names: string[], details: any) =>
      log.push(['update', record.getId(), operation, names, details?.filtered]),
  });
  mia.set('age', 99);
  expect(log.splice(0)).toEqual([
    ['remove', 2, true, true],
    ['add', 3, true],
    ['update', 1, 'edit', ['age'], false],
  ]);
  expect(store.isMoving()).toBe(false);
  store.filter({ property: 'age', operator: '>', value: 20 });
  mia.set('age', 1);
  expect(log.splice(0)).toEqual([
    ['remove', 2, false, false],
    ['update', 1, 'edit', ['age'], true],
  ]);
  expect(store.getUpdatedRecords()).toEqual([mia]);
  mia.reject();
  expect(log.splice(0).map(([name]) => name)).toEqual(['add', 'update']);
});

test('whoever watches the rows as a whole hears of each change once, when all of it is done', () => {
  const store = makeStore({ sorters: 'name' });
  const log: string[] = [];
  for (const name of ['add', 'remove', 'clear', 'update', 'datachanged', 'endupdate']) {
    store.on(name, () => void log.push(name === 'datachanged' ? `${name} ${store.getCount()}` : name));
  }
  store.add({ id: 5, name: 'Eva' }, { id: 6, name: 'Zoe' });
  expect(log.splice(0)).toEqual(['add', 'add', 'datachanged 6', 'endupdate']);
  store.remove(store.getById(6));
  expect(log.splice(0)).toEqual(['remove', 'datachanged 5', 'endupdate']);
  store.getById(1).set('age', 32);
  expect(log.splice(0)).toEqual(['update', 'endupdate']);
  store.getById(1).set('name', 'Ann');
  expect(log.splice(0)).toEqual(['remove', 'add', 'update', 'datachanged 5', 'endupdate']);
  store.removeAll();
  expect(log.splice(0)).toEqual(['clear', 'datachanged 0', 'endupdate']);
});

test('records are sorted by the type of their field', () => {
  const store = makeStore({ fields: ['id', { name: 'name', type: 'string' }], data: [] });
  store.add(['b', 'C', 'a', 'D'].map((name, id) => ({ id, name })));
  store.sort('name');
  expect(store.collect('name')).toEqual(['a', 'b', 'C', 'D']);
  store.sort('name');
  expect(store.collect('name')).toEqual(['D', 'C', 'b', 'a']);
});

test.each([undefined, 'string'])('names are sorted as people sort them, in fields of the type %s', (type) => {
  const names = ['Baker', 'de Vries', 'Émond', 'van Dyk', 'Young', 'Zhang'];
  const store = makeStore({ fields: [{ name: 'name', type }], data: [] });
  store.add(names.toReversed().map((name) => ({ name })));
  store.sort('name');
  expect(store.collect('name')).toEqual(names);
});

const zoe = { id: 5, name: 'Zoe', city: 'Bonn', age: 8 };

test.each<[string, number[], (store: any) => unknown, object?]>([
  ['a record stays where it is inserted', [3, 5, 4, 1, 2], (store) => store.insert(1, zoe)],
  ['one that is moved stays there', [3, 2, 4, 1], (store) => store.insert(1, store.getById(2))],
  [
    'it stays when other values change, and when it is saved',
    [3, 5, 4, 1, 2],
    (store) => {
      const [record] = store.insert(0, zoe);
      record.set('name', 'Zoe B.');
      store.insert(1, record);
      record.set('age', 9);
      record.commit();
    },
  ],
  [
    'it goes where its new name belongs',
    [3, 4, 5, 1, 2],
    (store) => store.insert(0, zoe)[0].set('name', 'Kim'),
  ],
  [
    'it is sorted with all others',
    [3, 4, 1, 2, 5],
    (store) => {
      store.insert(0, zoe);
      store.sort();
    },
  ],
  [
    'others are sorted as if it weren’t there',
    [3, 5, 4, 7, 6, 1, 2],
    (store) => {
      store.insert(1, zoe);
      store.add({ id: 6, name: 'Kim' });
      store.add({ id: 7, name: 'Kai' });
    },
  ],
  [
    'what is added is sorted, also by a store with an `insert` of its own',
    [3, 4, 1, 2, 5],
    (store) => {
      const { insert } = store;
      store.insert = (index: number, given: any) => insert.call(store, index, given);
      store.add(zoe);
      store.add(store.getById(1));
    },
  ],
  [
    'a save moves nothing, also where a function sorts',
    [5, 3, 4, 1, 2],
    (store) => store.insert(0, zoe)[0].commit(),
    { sorters: [{ sorterFn: (a: any, b: any) => a.get('name').localeCompare(b.get('name')) }] },
  ],
  [
    'records that are numbered where they stand stay there',
    [4, 1, 3, 2],
    (store) => {
      store.insert(4, store.getById(2));
      for (let i = 0; i < 4; i++) {
        store.getAt(i).set('age', i);
      }
    },
    { sorters: 'age' },
  ],
  [
    'in its group a record stays where it is put, and elsewhere the order decides',
    [1, 3, 5, 2, 4],
    (store) => {
      store.insert(0, store.getById(1));
      store.insert(4, zoe);
    },
    { groupField: 'city' },
  ],
  [
    'while some are hidden, a place counts among those in sight',
    [3, 6, 4, 5, 2, 1],
    (store) => {
      store.filterBy(({ id }: any) => id !== 4);
      store.insert(1, zoe);
      store.insert(2, store.getById(2));
      // This one is where the order has it.
      store.insert(1, { id: 6, name: 'Bea' });
      store.clearFilter();
    },
  ],
])('in a sorted list, %s', (_title, expected, work, config) => {
  const store = makeStore({ sorters: 'name', ...config });
  work(store);
  expect(ids(store)).toEqual(expected);
});

test('sorting, filtering and grouping fire their events in order', () => {
  const store = makeStore();
  const log: string[] = [];
  for (const name of ['beforesort', 'datachanged', 'refresh', 'sort', 'filterchange', 'groupchange']) {
    store.on(name, () => void log.push(name));
  }
  store.sort('name');
  expect(log.splice(0)).toEqual(['beforesort', 'datachanged', 'refresh', 'sort']);
  store.filter({ property: 'age', value: 12 });
  expect(log.splice(0)).toEqual(['datachanged', 'refresh', 'filterchange']);
  store.clearFilter(true);
  expect(log.splice(0)).toEqual(['datachanged', 'refresh']);
  store.suppressNextFilter = true;
  store.filter({ property: 'age', value: 12 });
  store.suppressNextFilter = false;
  expect([log.splice(0), store.getCount()]).toEqual([['filterchange'], 4]);
  store.clearFilter();
  log.length = 0;
  store.group('city');
  expect(log.splice(0)).toEqual(['groupchange', 'datachanged', 'refresh']);
  expect(ids(store)).toEqual([3, 1, 2, 4]);
  store.group('city', 'DESC');
  expect(ids(store)).toEqual([4, 2, 3, 1]);
  store.clearGrouping();
  expect(ids(store)).toEqual([3, 4, 1, 2]);
});

test('state brings back sorters, grouping and filters', () => {
  const store = makeStore({ statefulFilters: true });
  expect(store.getState()).toEqual({ sorters: [], grouper: null, filters: [] });
  store.sort({ id: 'byAge', property: 'age', direction: 'DESC' });
  store.group('city');
  store.filter({ property: 'age', operator: '>', value: 20 });
  const state = JSON.parse(JSON.stringify(store.getState()));
  expect(state.sorters[0]).toMatchObject({ id: 'byAge', direction: 'DESC' });
  const other = makeStore();
  other.applyState(state);
  expect(ids(other)).toEqual(ids(store));
  expect(other.getGroupField()).toBe('city');
});
