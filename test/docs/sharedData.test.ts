import { expect, test, vi } from 'vitest';
import { ClassManager, DovaWindow } from '../../src';
import { clock } from '../support/clock';
import { keepFresh, takeOver, watchSession } from './sharedData';

const makeStore = (type?: string): any =>
  ClassManager.instantiateByAlias(`store.${type ?? 'store'}`, {
    fields: ['id', 'name', 'due'],
    proxy: { type: 'ajax', url: '/test-server/data/rows', reader: { rootProperty: 'rows' } },
    autoLoad: true,
  });

test('news of the server is no change, and spares what somebody is changing', async () => {
  const store = makeStore();
  await expect.poll(() => store.getCount()).toBe(25);
  const row = store.getById(1);
  row.set('name', 'Mine');
  takeOver(store, [
    { id: 1, name: 'Theirs', due: 'today' },
    { id: 2, due: 'tomorrow' },
    { id: 99, due: 'never' },
  ]);
  expect([row.data, store.getById(2).get('due')]).toEqual([
    { id: 1, name: 'Mine', due: 'today' },
    'tomorrow',
  ]);
  expect([store.getUpdatedRecords(), row.modified]).toEqual([[row], { name: 'name 0' }]);
  store.destroy();
});

test.each(['store', 'buffered'])(
  'a timer leaves unsaved changes in a store of the type "%s"',
  async (type) => {
    const store = makeStore(type);
    const nameOf = (id: number) => store.getById(id)?.get('name');
    await expect.poll(() => nameOf(2)).toBe('name 7');
    const callback = vi.fn();
    store.load({ callback });
    await expect.poll(() => callback.mock.calls.length).toBe(1);
    store.getById(1).set('name', 'Mine');
    store.getById(2).set('name', 'old', { commit: true });
    clock.stop();
    keepFresh(store);
    clock.pass(30_000);
    vi.useRealTimers();
    await expect.poll(() => nameOf(2)).toBe('name 7');
    expect([nameOf(1), store.getUpdatedRecords().length]).toEqual(['Mine', 1]);
    expect(callback).toHaveBeenCalledOnce();
    store.destroy();
  },
);

test('a session that has ended goes on after a new log-in, with all changes', async () => {
  const store = makeStore();
  const login = new DovaWindow({ closeAction: 'hide' });
  watchSession(login, store);
  await expect.poll(() => store.getCount()).toBe(25);
  store.getAt(0).set('name', 'Mine');
  store.getProxy().setExtraParams({ status: 401 });
  store.sync();
  await expect.poll(() => login.isVisible()).toBe(true);
  expect(store.hasChanges()).toBe(true);
  store.getProxy().setExtraParams({});
  login.close();
  await expect.poll(() => store.hasChanges()).toBe(false);
  store.destroy();
});
