import { expect, test } from 'vitest';
import { Store } from '../../src';
import { folders, RestProxy } from './existingServers';

const saved = (store: any) => new Promise((callback) => store.sync({ callback }));
const loaded = (store: any) => new Promise((callback) => store.load({ callback }));
const getRows = async (path: string) => (await fetch(`/test-server/${path}`)).json();

test('rows with an address each are saved there, and bring what the server makes of them', async () => {
  const store: any = new Store({
    fields: ['customer', 'state', 'version'],
    proxy: new RestProxy({ url: '/test-server/parcels/', reader: { rootProperty: 'results' } }),
  });
  await loaded(store);
  const [post, oak] = store.add({ customer: 'Hotel Post' }, { customer: 'Oak & Son' });
  await saved(store);
  expect([post.id, oak.id].sort()).toEqual([4, 5]);
  const [adler] = store.getRange();
  for (const state of ['Packed', 'Sent']) {
    adler.set('state', state);
    post.set('state', state);
    const end = saved(store);
    // People go on while the server is still at it.
    adler.set('state', `${state}!`);
    await end;
  }
  expect([post.get('version'), adler.get('version')]).toEqual([3, 3]);
  await saved(store);
  // Somebody else has been there first.
  await fetch('/test-server/parcels/2', { method: 'DELETE' });
  store.remove([store.getById(2), store.getById(3)]);
  await saved(store);
  expect(store.hasChanges()).toBe(false);
  const { results } = await getRows('parcels');
  expect(results.map(({ customer, state }: any) => `${customer}: ${state}`).sort()).toEqual([
    'Hotel Adler: Sent!',
    'Hotel Post: Sent',
    'Oak & Son: undefined',
  ]);
  store.destroy();
});

test('a table whose rows name their parents is a tree', async () => {
  const tree: any = folders;
  await loaded(tree);
  const [year, notes] = tree.getRoot().childNodes;
  year.expand();
  expect(tree.collect('text')).toEqual(['2026', 'January', 'Notes']);
  year.appendChild(notes);
  const february = tree.getRoot().appendChild({ text: 'February' });
  await saved(tree);
  february.appendChild({ text: 'Rent' });
  tree.getRoot().appendChild(year.firstChild);
  await saved(tree);
  const rows = await getRows('folders');
  expect(rows.map((row: any) => [row.id, row.parent_id, row.text])).toEqual([
    [1, null, '2026'],
    [2, null, 'January'],
    [3, 1, 'Notes'],
    [4, null, 'February'],
    [5, 4, 'Rent'],
  ]);
  tree.destroy();
});
