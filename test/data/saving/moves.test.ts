import { expect, test } from 'vitest';
import { Store, TreeStore } from '../../../src/data';
import { getSeeds } from '../../support/random';
import { Journal } from '../support/Journal';
import { Places, type Way } from './Places';
import { fields, type Row } from './Table';

const seeds = getSeeds('1-15');
const ways: [string, Way][] = [
  ['of one proxy', { places: [0, 0], isShared: true }],
  ['of one address', { places: [0, 0] }],
  ['of one api', { places: [0, 0], hasApi: true }],
  ['of two addresses', { places: [0, 1] }],
  ['of two apis, and back by another way', { places: [0, 1, 0], hasApi: true }],
  ['of two addresses, one of which ends', { places: [0, 1, 0], closes: true }],
].flatMap(([name, way]: any) => [
  [name, way],
  [`${name}, each change by itself`, { ...way, config: { autoSync: true } }],
  [`${name}, one by one`, { ...way, options: { batchActions: false } }],
]);

test.each(ways)('records that move between stores %s are saved where they are', async (_, way) => {
  for (const seed of seeds) {
    const scene = new Places(seed, way, (config, isFirst, table) => {
      const data = isFirst ? [...table.rows.values()] : [];
      const store: any = new Store({ fields, pageSize: 0, ...config } as object);
      store.loadData(data);
      return store;
    });
    const { random, proxies } = scene;
    const removed: any[] = [];
    for (; scene.step < 200; scene.step++) {
      const stores = scene.getOpen();
      const store = scene.pick(stores);
      const other = scene.pick(stores.filter((each) => each !== store));
      const record = scene.pick<any>(store.getRange());
      const action = random(12);
      if (action < 2 && record) {
        scene.edit(record);
      } else if (action === 2) {
        store.add(scene.make());
      } else if (action < 6 && record) {
        const take = () => store.remove(record);
        const put = () => other.insert(0, record);
        // In another place the id may be that of another row until the record has left this one.
        const isFirstPut = store.sharesRecordsWith(other) && random(3) === 0;
        store.withoutAutoSync(() => {
          for (const step of isFirstPut ? [put, take] : [take, put]) {
            step();
          }
        });
      } else if (action === 6 && record && random(2)) {
        store.remove(record);
        removed.push(record);
        scene.noteRemoval(record);
      } else if (action === 7 && removed.length && random(2)) {
        const [back] = removed.splice(random(removed.length), 1);
        store.insert(0, back);
        scene.noteReturn(back);
      } else if (action === 8) {
        store.sync();
      } else {
        scene.pick(proxies).step();
      }
      scene.check();
      await null;
    }
    scene.finish((store) => store.getRange(), ['id', 'key', 'name', 'city']);
  }
});

/** Two folders that are the roots of trees, and in them folders with leaves. */
const toNode = (row: Row): Row => ({
  ...row,
  parentId: row.id < 3 ? 'root' : row.id < 9 ? 1 + (row.id % 2) : 3 + (row.id % 6),
  leaf: row.id > 8,
});

test.each(ways)('nodes that move between trees %s arrive with all that is in them', (_, way) => {
  for (const seed of seeds) {
    const makeTree = (config: object, isFirst: boolean) =>
      new TreeStore({ fields, root: { id: isFirst ? 1 : 2, expanded: true }, ...config } as object);
    const scene = new Places(seed, way, makeTree, toNode);
    const { random, proxies } = scene;
    const getNodes = (store: any): any[] => Object.values(store.byIdMap);
    for (; scene.step < 250; scene.step++) {
      const stores = scene.getOpen();
      const pick = () => scene.pick(getNodes(scene.pick(stores)));
      const [node, other] = [pick(), pick()];
      const isOpen = other.isLoaded() && !other.isLeaf();
      const action = random(13);
      if (action < 2 && !node.isRoot()) {
        scene.edit(node);
      } else if (action === 2 && isOpen) {
        other.appendChild({ ...scene.make(), leaf: random(2) === 0 });
      } else if (action < 6 && !node.isRoot() && isOpen) {
        other.appendChild(node);
      } else if (action === 6 && !node.isRoot()) {
        const below: any[] = [];
        node.cascade((each: any) => void below.push(each));
        if (below.every((each) => each.isLeaf() || each.isLoaded())) {
          node.remove();
          for (const each of below) {
            scene.noteRemoval(each);
          }
        }
      } else if (action === 7) {
        scene.pick(stores).sync();
      } else if (action < 10) {
        node.expand();
      } else {
        scene.pick(proxies).step();
      }
      scene.check();
    }
    scene.heal();
    for (let round = 0; round < 5; round++) {
      for (const store of scene.getOpen()) {
        for (const node of getNodes(store)) {
          node.expand();
        }
        store.sync();
        scene.answerAll();
      }
    }
    const getBelow = (store: any) => getNodes(store).filter((node) => !node.isRoot());
    scene.finish(getBelow, ['id', 'parentId', 'key', 'name', 'city']);
  }
});

test('a record goes to another place in two steps, which are saved in any order or taken back', () => {
  const proxies = [new Journal({}), new Journal({})];
  const [open, done]: any[] = proxies.map((proxy) => new Store({ fields: ['id', 'name', 'city'], proxy }));
  const [mia, ole, ada] = [1, 2, 3].map((id) => open.getModel().load({ id, name: `n${id}`, city: 'Ulm' }));
  const own = done.getModel().load({ id: 1, name: 'own' });
  open.loadRecords([mia, ole, ada]);
  done.loadRecords([own]);
  const sent = () =>
    proxies.map(({ writes }) =>
      writes.map((each) => `${each.action} ${each.getRecords().map((record: any) => record.getSavedId())}`),
    );
  const move = (record: any, from: any, to: any) => {
    from.remove(record);
    to.add(record);
  };
  const results: boolean[] = [];
  const save = (store: any) =>
    store.sync({ callback: (_: any, successful: boolean) => results.push(successful) });

  // The ids of one place say nothing in the other.
  move(mia, open, done);
  expect([done.getCount(), mia.phantom, own.phantom]).toEqual([2, true, false]);
  save(open);
  expect([sent(), results, open.needsSync]).toEqual([[[], []], [true], true]);
  save(done);
  expect(sent()).toEqual([[], [`create ${mia.id}`]]);
  proxies[1]?.answer(null);
  expect([sent(), results]).toEqual([
    [[], []],
    [true, false],
  ]);
  save(done);
  proxies[1]?.answer([{ id: 50 }]);
  expect([sent(), mia.id, results.length]).toEqual([[['destroy 1'], []], 50, 3]);
  proxies[0]?.answer();
  expect([open.needsSync, done.needsSync]).toEqual([false, false]);

  // Back before it was saved, it is what it was, with what has been changed since.
  move(ole, open, done);
  ole.set('city', 'Bonn');
  move(ole, done, open);
  expect([ole.id, ole.phantom, ole.modified]).toEqual([2, false, { city: 'Ulm' }]);
  save(done);
  save(open);
  expect(sent()).toEqual([['update 2'], []]);
  proxies[0]?.answer();

  // What the other store gives up was never moved.
  move(ada, open, done);
  done.load();
  save(open);
  expect([sent(), done.getCount(), open.removed, open.needsSync]).toEqual([[[], []], 0, [], false]);
});

test('records that are only in the page keep their ids when they move', () => {
  const [left, right]: any[] = [[{ id: 1 }], []].map((data) => new Store({ fields: ['id'], data }));
  const record = left.first();
  right.add(record);
  left.remove(record);
  expect([right.first().id, record.phantom, left.getCount()]).toEqual([1, false, 0]);
});
