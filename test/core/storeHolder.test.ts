import { expect, test } from 'vitest';
import { define } from '../../src/core';
import { Store } from '../../src/data';

test('a holder hears the store it is bound to, and no other', () => {
  const Holder: any = define(null, {
    extend: 'Dova.util.Observable',
    mixins: ['Dova.util.StoreHolder'],
    autoDestroyBoundStore: true,
    getStoreListeners: () => ({ clear: 'onClear' }),
    onClear(store: Store) {
      heard.push(store.storeId);
    },
  });
  const heard: unknown[] = [];
  const changes: unknown[][] = [];
  const holder = new Holder();
  holder.on('storechange', (_holder: unknown, store?: Store, old?: Store) =>
    changes.push([store?.storeId, old?.storeId]),
  );
  const [first, second, other] = ['first', 'second', 'other'].map(
    (storeId) => new Store({ storeId, fields: ['a'], data: [{ a: 1 }], autoDestroy: storeId === 'first' }),
  ) as [Store, Store, Store];
  holder.bindStore('first').bindStore('first').bindStore(first);
  holder.bindStore(other, false, 'columnStore');
  expect([holder.getStore(), holder.columnStore, first.destroyed]).toEqual([first, other, false]);
  first.removeAll();
  holder.setStore(second);
  other.removeAll();
  second.removeAll();
  expect([heard, first.destroyed]).toEqual([['first', 'other', 'second'], true]);
  holder.setStore(null);
  second.loadData([{ a: 1 }]);
  second.removeAll();
  expect([heard.length, holder.getStore(), second.destroyed]).toEqual([3, null, false]);
  expect(changes).toEqual([
    ['first', undefined],
    ['other', undefined],
    ['second', 'first'],
    [undefined, 'second'],
  ]);
  second.destroy();
  other.destroy();
});
