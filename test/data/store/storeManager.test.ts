import { expect, test } from 'vitest';
import { Dova } from '../../../src/core';
import { StoreManager } from '../../../src/data';

test('stores are found by id, made from configs and from rows', () => {
  const store = StoreManager.lookup({ storeId: 'a', fields: ['id'] });
  expect([StoreManager.lookup('a'), StoreManager.lookup(store), Dova.getStore('a')]).toEqual([
    store,
    store,
    store,
  ]);
  expect([store.autoDestroy, StoreManager.lookup({ fields: ['id'] }).autoDestroy]).toEqual([false, true]);
  const other = StoreManager.lookup({ storeId: 'a', fields: ['id'] });
  store.destroy();
  expect(StoreManager.get('a')).toBe(other);
  other.destroy();
  expect(StoreManager.get('a')).toBe(undefined);
  expect(StoreManager.lookup({ type: 'tree' }).isTreeStore).toBe(true);
  expect(StoreManager.lookup({}, 'tree').isTreeStore).toBe(true);
});

test.each([
  [
    'rows',
    [
      [1, 'one'],
      [2, 'two'],
    ],
    false,
    [1, 'one'],
  ],
  ['values', ['a', 'b'], true, ['a', 'a']],
  ['nothing', [], true, [undefined, undefined]],
])('an array of %s becomes a store', (_name, rows, expanded, first) => {
  const store = StoreManager.lookup(rows);
  const record = store.getAt(0);
  expect([store.autoCreated, store.expanded, store.getCount()]).toEqual([true, expanded, rows.length]);
  expect([record?.get('field1'), record?.get('field2')]).toEqual(first);
});

test('the empty store is always there and always empty', () => {
  const store = StoreManager.lookup('dova-empty-store');
  store.add({ id: 1 });
  store.loadData([{ id: 1 }]);
  store.load();
  store.destroy();
  expect(StoreManager.lookup('dova-empty-store')).toBe(store);
  expect([store.isEmptyStore, store.destroyed, store.getCount(), store.hasPendingLoad()]).toEqual([
    true,
    false,
    0,
    false,
  ]);
});
