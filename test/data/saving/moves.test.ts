/*
 * Randomised runs let Places build the stores, draw what happens step by step from a seed, and
 * check the scene after each step before `finish` gets the end state. The scripted tests below
 * them use Journal, TableProxy or a replaced `doRequest`, so that answers come when the test wants
 * them and the requests that were sent can be compared. In both kinds the order of adding,
 * removing, syncing and answering is the subject, so swapping two such calls makes another case.
 * An `await null` between them lets promise callbacks that are already queued run first.
 */
import { expect, test } from 'vitest';
import { ResultSet, Store, TreeStore } from '../../../src/data';
import { Ajax } from '../../../src/data/proxy/Ajax';
import { getSeeds, numbersFrom } from '../../support/random';
import { Journal } from '../support/Journal';
import { Places, type Way } from './Places';
import { fields, makeRows, type Row, Table } from './Table';
import { TableProxy } from './TableProxy';

const seeds = getSeeds('1-15');
/**
 * Eight ways become 24 cases, as `flatMap` puts two variants behind each: one where stores save
 * every change at once, and one where actions aren't batched. Later spreads win, so a way that had
 * its own `config` or `options` would lose them in its variant.
 */
const ways: [string, Way][] = [
  ['of one proxy', { places: [0, 0], isShared: true }],
  ['of one address', { places: [0, 0] }],
  ['of one api', { places: [0, 0], hasApi: true }],
  ['of two addresses', { places: [0, 1] }],
  ['of two apis, and back by another way', { places: [0, 1, 0], hasApi: true }],
  ['of two addresses, one of which ends', { places: [0, 1, 0], closes: true }],
  ['of one address with other parameters', { places: [0, 0], hasLists: true }],
  ['of two addresses with other parameters', { places: [0, 1, 0], hasLists: true }],
].flatMap(([name, way]: any) => [
  [name, way],
  [`${name}, each change by itself`, { ...way, config: { autoSync: true } }],
  [`${name}, one by one`, { ...way, options: { batchActions: false } }],
]);

test.each(ways)('records that move between stores %s are saved where they are', async (_, way) => {
  for (const seed of seeds) {
    // Only the first store starts with rows, and it gets copies, so that editing a record can't
    // change the table behind the scene's back. The rows are loaded from memory before `setConfig`
    // brings in what the way asks for.
    const scene = new Places(seed, way, (config, isFirst, table) => {
      const data = isFirst ? [...table.rows.values()].map((row) => ({ ...row })) : [];
      const store: any = new Store({ fields, pageSize: 0, proxy: { type: 'memory', data } } as object);
      store.load();
      store.setConfig(config);
      store.sync();
      return store;
    });
    const { random, proxies } = scene;
    const removed: any[] = [];
    for (; scene.step < 200; scene.step++) {
      const stores = scene.getOpen();
      const store = scene.pick(stores);
      // The store itself is left out, so a move here goes to a different store.
      const other = scene.pick(stores.filter((each) => each !== store));
      const record = scene.pick<any>(store.getRange());
      // Actions 10 to 12 have no branch of their own. They end in the last `else`, as does each
      // action whose condition fails, for example an edit when the store is empty, so requests get
      // on often enough between changes.
      const action = random(13);
      // The holders are looked up when this runs, not when it is defined. After `put` they include
      // `other`, which has to be left out or the record would be gone everywhere.
      const take = () => {
        for (const each of scene.findHolders(record).filter((holder) => holder !== other)) {
          each.remove(record);
        }
      };
      if (action < 2 && record) {
        scene.edit(record);
      } else if (action === 2) {
        store.add(scene.make());
      } else if (action < 6 && record) {
        const put = () => other.insert(0, record);
        // In another place the id may be that of another row until the record has left this one.
        const isFirstPut = store.sharesRecordsWith(other) && random(3) === 0;
        // Stores that share records must bear both orders, so one move in three puts the record in
        // before it is taken out. Between other stores it leaves first.
        for (const step of isFirstPut ? [put, take] : [take, put]) {
          step();
        }
      } else if (action === 6 && record && random(2)) {
        store.remove(record);
        // What one list shows no more may be in another one.
        if (!scene.findHolders(record).length) {
          // Kept so that a later step can put the same object back, not merely a row that looks
          // like it.
          removed.push(record);
          scene.noteRemoval(record);
        }
      } else if (action === 7 && removed.length && random(2)) {
        // Splicing takes the record off the list, so one removal is followed by one return at
        // most.
        const [back] = removed.splice(random(removed.length), 1);
        store.insert(0, back);
        scene.noteReturn(back);
      } else if (action === 8) {
        store.sync();
      } else if (action === 9 && record && (way.hasLists || !store.sharesRecordsWith(other))) {
        // The record is in both for a while.
        other.add(record);
        // Up to five rounds pass while both stores hold the record. In each, a proxy goes on with
        // its requests or a store saves, so the second half of the move can meet a save at any
        // stage.
        for (let count = random(6); count > 0; count--) {
          await null;
          if (random(3)) {
            scene.pick(proxies).step();
          } else {
            scene.pick(stores).sync();
          }
        }
        // Stores that share records may both keep it for good, which happens half of the time.
        // Otherwise the move has to be completed.
        if (random(2) || !store.sharesRecordsWith(other)) {
          take();
        }
      } else {
        scene.pick(proxies).step();
      }
      // Checking after each step, not just at the end, makes a failure show up at the step that
      // caused it.
      scene.check();
      await null;
    }
    await scene.finish((store) => store.getRange(), ['id', 'key', 'name', 'city']);
  }
});

/** Two folders that are the roots of trees, and in them folders with leaves. */
const toNode = (row: Row): Row => ({
  ...row,
  parentId: row.id < 3 ? 'root' : row.id < 9 ? 1 + (row.id % 2) : 3 + (row.id % 6),
  leaf: row.id > 8,
});

/**
 * Trees are not run with differing parameters, which leaves six ways in three variants, 18 cases.
 */
const treeWays = ways.filter(([, { hasLists }]) => !hasLists);

test.each(treeWays)('nodes that move between trees %s arrive with all that is in them', async (_, way) => {
  for (const seed of seeds) {
    // The roots are the folders 1 and 2 themselves, which `toNode` places under 'root'. Every tree
    // but the first has folder 2 as its root.
    const makeTree = (config: object, isFirst: boolean) =>
      new TreeStore({ fields, root: { id: isFirst ? 1 : 2, expanded: true }, ...config } as object);
    // With `toNode`, ids 3 to 8 are folders in 1 or 2, such as 4 in 1 and 5 in 2. From 9 on they
    // are leaves in the folders 3 to 8: 9 % 6 is 3, so 9 lies in 6.
    const scene = new Places(seed, way, makeTree, toNode);
    const { random, proxies } = scene;
    // The root is among these nodes, which is why the steps below ask `isRoot` before they edit,
    // move or remove one.
    const getNodes = (store: any): any[] => Object.values(store.byIdMap);
    for (; scene.step < 250; scene.step++) {
      const stores = scene.getOpen();
      const pick = () => scene.pick(getNodes(scene.pick(stores)));
      // The two are drawn independently. They may come from one tree or two, be the same node, or
      // lie one inside the other, so a folder may also be told to go into itself.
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
        // The nodes are collected before the removal, since they are noted one by one after it.
        // `void` keeps the number that `push` returns from becoming the callback's result.
        const below: any[] = [];
        node.cascade((each: any) => void below.push(each));
        // A folder that isn't loaded may hold rows on the server that nobody here knows of. They
        // couldn't be noted as removed, so such a branch is left alone.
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
      await null;
    }
    scene.heal();
    // An expanded folder may bring in further closed folders, which only a later round finds in
    // the map. Answering after each store lets the next one start with nothing on its way.
    for (let round = 0; round < 5; round++) {
      for (const store of scene.getOpen()) {
        for (const node of getNodes(store)) {
          node.expand();
        }
        store.sync();
        await scene.answerAll();
      }
    }
    const getBelow = (store: any) => getNodes(store).filter((node) => !node.isRoot());
    await scene.finish(getBelow, ['id', 'parentId', 'key', 'name', 'city']);
  }
});

test('a record goes to another place in two steps, which are saved in any order or taken back', () => {
  const proxies = [new Journal({}), new Journal({})];
  const [open, done]: any[] = proxies.map((proxy) => new Store({ fields: ['id', 'name', 'city'], proxy }));
  const [mia, ole, ada] = [1, 2, 3].map((id) => open.getModel().load({ id, name: `n${id}`, city: 'Ulm' }));
  const own = done.getModel().load({ id: 1, name: 'own' });
  open.loadRecords([mia, ole, ada]);
  done.loadRecords([own]);
  // An answered write is no longer listed, so an empty list means that nothing waits in that
  // place, not that nothing was ever sent.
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
  // Both records had the id 1, yet `done` counts two. The newcomer is a phantom there, while the
  // row that was loaded with this id keeps it.
  expect([done.getCount(), mia.phantom, own.phantom]).toEqual([2, true, false]);
  save(open);
  // The old place sends nothing yet: its save succeeds, but `needsSync` stays true. If it deleted
  // first and the create then failed, the row would exist nowhere.
  expect([sent(), results, open.needsSync]).toEqual([[[], []], [true], true]);
  save(done);
  expect(sent()).toEqual([[], [`create ${mia.id}`]]);
  // `null` stands for a refusal. The callback gets false, and the removal goes on waiting.
  proxies[1]?.answer(null);
  expect([sent(), results]).toEqual([
    [[], []],
    [true, false],
  ]);
  save(done);
  proxies[1]?.answer([{ id: 50 }]);
  // The successful create sets off the removal without another `save(open)`. It names the saved id
  // 1, although the record itself already has the id 50.
  expect([sent(), mia.id, results.length]).toEqual([[['destroy 1'], []], 50, 3]);
  proxies[0]?.answer();
  expect([open.needsSync, done.needsSync]).toEqual([false, false]);

  // Back before it was saved, it is what it was, with what has been changed since.
  move(ole, open, done);
  ole.set('city', 'Bonn');
  move(ole, done, open);
  // The id and the saved state are back, and `modified` holds the old city, so one update is
  // enough and neither a create nor a destroy is sent.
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

test('what the old place refuses to remove is sent again by the next save only', () => {
  const proxies = [new Journal({}), new Journal({})];
  const [from, to]: any[] = proxies.map((proxy) => new Store({ fields: ['id'], proxy }));
  from.loadData([{ id: 1 }, { id: 2 }]);
  // Returns how many writes wait after the refusal, so 0 shows that the removal was not repeated
  // at once.
  const refuse = () => {
    proxies[0]?.answer(null);
    return proxies[0]?.writes.length;
  };
  to.add(...from.getRange());
  from.removeAll();
  to.sync();
  proxies[1]?.answer([{ id: 50 }, { id: 51 }]);
  expect([refuse(), from.removed.length]).toEqual([0, 2]);
  from.sync();
  // The store ends while its second attempt is still on its way. The refusal that comes afterwards
  // must not start a third one.
  from.destroy();
  expect(refuse()).toBe(0);
});

test('records that are only in the page keep their ids when they move', () => {
  const [left, right]: any[] = [[{ id: 1 }], []].map((data) => new Store({ fields: ['id'], data }));
  const record = left.first();
  right.add(record);
  left.remove(record);
  // With no server on either side there is no row to create anew, so the record keeps the id 1 and
  // doesn't become a phantom, unlike in a move between two proxies.
  expect([right.first().id, record.phantom, left.getCount()]).toEqual([1, false, 0]);
});

test.each(['still shows', 'has shown'])(
  'a deleted record that a list in the page %s is created again when it is put back',
  async (state) => {
    const proxy = new Journal({});
    const orders: any = new Store({ fields: ['id'], proxy });
    orders.loadData([{ id: 1 }]);
    const order = orders.first();
    const shown: any = new Store({ model: orders.getModel(), proxy: 'memory' });
    shown.add(order);
    await null;
    orders.remove(order);
    orders.sync();
    proxy.answer();
    // In the second case the list is gone before the record returns. The result must be the same,
    // so it can't depend on somebody still holding the record.
    if (state === 'has shown') {
      shown.destroy();
    }
    orders.add(order);
    await null;
    orders.sync();
    // The destroy was confirmed, so the row no longer exists and an update would find nothing.
    expect(proxy.writes.map(({ action }) => action)).toEqual(['create']);
  },
);

test('a record in two places is that of the first, and a new one in the second', async () => {
  const proxies = [new Journal({}), new Journal({})];
  const [orders, archive]: any[] = proxies.map((proxy) => new Store({ fields: ['id', 'name'], proxy }));
  for (const store of [orders, archive]) {
    store.loadData([1, 2].map((id) => ({ id, name: `${store === orders ? 'order' : 'old'} ${id}` })));
  }
  const sent = () =>
    proxies.map(({ writes }) =>
      writes.map((each) => `${each.action} ${each.getRecords().map((record: any) => record.get('name'))}`),
    );
  const [first, second] = orders.getRange();
  archive.add(first);
  await null;
  // By chance both places have a row with this id.
  expect(archive.collect('name')).toEqual(['old 1', 'old 2', 'order 1']);
  archive.sync();
  expect(sent()).toEqual([[], ['create order 1']]);
  orders.remove(first);
  orders.sync();
  // The create is still unanswered, so the removal is held back until the archive has the row.
  expect(sent()[0]).toEqual([]);
  proxies[1]?.answer([{ id: 50 }]);
  expect([sent(), archive.getAt(2).id]).toEqual([[['destroy order 1'], []], 50]);
  proxies[0]?.answer();

  // Whoever changes his mind leaves both places as they were.
  archive.remove(archive.getById(2));
  archive.commitChanges();
  archive.add(second);
  await null;
  archive.remove(second);
  archive.sync();
  orders.sync();
  expect([sent(), orders.getCount()]).toEqual([[[], []], 1]);

  // A list that nobody saves only shows what is elsewhere.
  const chosen: any = new Store({ model: orders.getModel(), proxy: new Journal({}) });
  chosen.add(second);
  await null;
  orders.remove(second);
  // Here the removal goes out at once, with no create to wait for.
  orders.sync();
  expect([sent()[0], chosen.getAt(0)]).toEqual([['destroy order 2'], second]);
});

test('a record in two stores of one address is saved once, whatever parameters choose their rows', async () => {
  const random = numbersFrom(1);
  const table = new Table(makeRows(3), random);
  const proxies = [{ customer: 5 }, { customer: 6 }, {}].map(
    (extraParams) => new TableProxy({ table, random, extraParams, url: '/rows' }),
  );
  const answerAll = async () => {
    // The first `await null` comes before the first check, so requests that begin in a queued
    // callback are seen, too. The loop ends once all proxies are idle.
    for (await null; proxies.some((proxy) => !proxy.isIdle()); await null) {
      for (const proxy of proxies) {
        proxy.step();
      }
    }
  };
  const [orders, others, alone]: any[] = proxies.map((proxy) => {
    proxy.isHealthy = true;
    return new Store({ fields, proxy });
  });
  orders.load();
  await answerAll();
  const [first, second, third] = orders.getRange();
  first.set('name', 'changed');
  // The argument is evaluated first, so the new record is in `orders` before `alone` gets it.
  alone.add(first, second, ...orders.add({ key: 'new', name: 'new' }));
  await null;
  alone.sync();
  await answerAll();
  // Only `alone` was saved, yet `orders` has nothing left to send and its new row is no phantom:
  // one save counts for both.
  expect([orders.hasChanges(), orders.getAt(3).phantom]).toEqual([false, false]);
  // What a list doesn't show any more is still the same record.
  others.add(third);
  // Loading an empty list is no removal, so row 3 must still be in the table at the end.
  orders.loadData([]);
  others.sync();
  await answerAll();
  const show = () => [...table.rows.values()].map(({ id, name }) => `${id} ${name}`);
  expect([table.faults, show()]).toEqual([[], ['1 changed', '2 n1', '3 n2', '1001 new']]);
});

type Lists = Record<'open' | 'done' | 'record', any>;

function answerLate(store: any): void {
  const proxy = store.getProxy();
  // The function is called later without its proxy as `this`. That works for the arrow function
  // which the test assigns, but a method that uses `this` would break.
  const { doRequest } = proxy;
  proxy.doRequest = (operation: unknown) => setTimeout(() => doRequest(operation));
}

// Each case has a name, the requests expected in order, the steps, and sometimes a config for both
// stores. 'update 1 done' means that an update of record 1 went through the proxy whose `state` is
// 'done'.
test.each<[string, string[], (lists: Lists) => unknown, object?]>([
  [
    'moved, it is changed where it is now',
    ['update 1 done'],
    ({ open, done, record }) => {
      open.remove(record);
      done.add(record);
      open.sync();
      done.sync();
    },
  ],
  [
    'the second list goes on with it',
    ['update 1 done', 'update 1 done'],
    ({ open, done, record }) => {
      // Two updates are expected: one while the record is still in both lists, and another after
      // it has left the first, since only then is the second its home.
      record.set('name', 'new');
      done.add(record);
      done.sync();
      open.remove(record);
      open.sync();
      done.sync();
    },
  ],
  [
    'the second list does so while each change is saved by itself',
    ['update 1 done'],
    async ({ open, done, record }) => {
      done.add(record);
      await null;
      open.remove(record);
    },
    { autoSync: true },
  ],
  [
    'moved, it stays where people have put it, though both lists are read anew and a change is taken back',
    ['update 1 done'],
    ({ open, done, record }) => {
      open.remove(record);
      done.add(record);
      record.set('name', 'new');
      record.set('name', undefined);
      for (const list of [open, done]) {
        // Each read of `open` answers with record 1 again, so without the kept move this would put
        // it back into the first list.
        list.reload({ keepsChanges: true });
      }
      expect([open.getRange(), done.getRange()]).toEqual([[], [record]]);
      open.sync();
      done.sync();
    },
  ],
  [
    'moved, it is back where it was once both lists have given their changes up',
    [],
    async ({ open, done, record }) => {
      open.remove(record);
      done.add(record);
      for (const list of [open, done]) {
        answerLate(list);
        list.reload();
      }
      // The answers come from timers, so awaiting a promise that is already settled would not be
      // enough.
      await new Promise((resolve) => setTimeout(resolve, 20));
      expect([open.getCount(), done.getCount(), done.hasChanges()]).toEqual([1, 0, false]);
    },
  ],
  [
    'moved while an earlier change is being saved, it is sent from its new list, too',
    ['update 1 open', 'update 1 done'],
    async ({ open, done, record }) => {
      answerLate(open);
      record.set('name', 'new');
      open.remove(record);
      done.add(record);
      await new Promise((resolve) => setTimeout(resolve, 20));
    },
    { autoSync: true },
  ],
  [
    'moved while the server is slow, it is sent once',
    ['update 1 done'],
    async ({ open, done, record }) => {
      // The update is still under way when the record leaves `open`, and that must not cause a
      // second one.
      answerLate(done);
      done.add(record);
      open.remove(record);
      await new Promise((resolve) => setTimeout(resolve, 20));
    },
    { autoSync: true },
  ],
  [
    'what the second list only shows stays on the server',
    [],
    ({ open, done, record }) => {
      done.add(record);
      done.remove(record);
      done.sync();
      open.sync();
    },
  ],
  [
    'what the second list only shows stays there after the first has loaded again, too',
    [],
    ({ open, done, record }) => {
      done.add(record);
      open.load();
      done.remove(record);
      open.sync();
      done.sync();
    },
  ],
  [
    'dropped, it goes from both, and the first deletes it',
    ['destroy 1 open'],
    ({ open, done, record }) => {
      done.add(record);
      record.drop();
      done.sync();
      open.sync();
    },
  ],
  [
    'a second list with the same parameters lacks what the first deletes',
    ['destroy 1 open'],
    async ({ open, record }) => {
      const chosen: any = new Store({ model: open.getModel(), proxy: open.getProxy() });
      chosen.add(record);
      await null;
      open.remove(record);
      open.sync();
    },
  ],
  [
    'a list deletes what another one with the same parameters has saved before',
    ['update 1 open', 'destroy 1 open'],
    async ({ open, record }) => {
      const [alone, list]: any[] = [1, 2].map(
        () => new Store({ model: open.getModel(), proxy: open.getProxy() }),
      );
      // Committing right after the removal makes `open` forget the record without a destroy, so
      // what follows is up to the other two stores. All three use one proxy, which is why their
      // requests end in 'open'.
      open.removeAll();
      open.commitChanges();
      record.set('name', 'new');
      alone.add(record);
      alone.sync();
      list.add(record);
      await null;
      list.remove(record);
      list.sync();
    },
  ],
  [
    'a list deletes its rows, also those that the store of a dialog has still, or has created',
    ['destroy 1,2 open'],
    async ({ open, record }) => {
      const dialog: any = new Store({ model: open.getModel(), proxy: new Ajax({ url: '/cards' }) });
      // This record is made as if loaded, with an id and no create. Both ids are then expected in
      // a single request, 'destroy 1,2'.
      const created = open.getModel().load({ id: 2 });
      dialog.add(record, created);
      open.add(created);
      await null;
      open.remove([record, created]);
      open.sync();
    },
  ],
  [
    'a list in the page has nothing to say to the server',
    ['destroy 1 open'],
    ({ open, record }) => {
      const page: any = new Store({ model: open.getModel(), proxy: 'memory', data: [record] });
      page.remove(record);
      page.sync();
      open.sync();
      open.remove(record);
      open.sync();
    },
  ],
])('a record in two lists has one home: %s', async (_, expected, act, config) => {
  const sent: string[] = [];
  const [open, done]: any[] = ['open', 'done'].map((state) => {
    const proxy: any = new Ajax({ url: '/cards', extraParams: { state } });
    proxy.doRequest = (operation: any) => {
      const isRead = operation.action === 'read';
      // Reads are answered but not logged, so the expected lists hold writes only.
      if (!isRead) {
        sent.push(`${operation.action} ${operation.getRecords().map(({ id }: any) => id)} ${state}`);
      }
      const isFirst = isRead && state === 'open';
      operation.finish(new ResultSet({ records: isFirst ? [open.getModel().load({ id: 1 })] : [] }));
    };
    return new Store({ fields: ['id', 'name'], proxy, ...config } as object);
  });
  // `doRequest` finishes within the call, so the record is there when `open.first()` is read
  // below.
  open.load();
  done.load();
  await act({ open, done, record: open.first() });
  // Removals that are saved by themselves go once the code that runs has ended.
  await null;
  expect([sent, open.needsSync, done.needsSync]).toEqual([expected, false, false]);
});

test.each([
  ['another address', [{ url: '/0' }, { url: '/1' }]],
  ['other parameters', [0, 1].map((list) => ({ url: '/rows', extraParams: { list } }))],
])('a closed folder goes to a tree of %s with all that is in it by one save', async (_, places) => {
  const random = numbersFrom(1);
  // Each folder lies in the one before it: for id 1, `id - 1` is 0, which gives 'root', and 3 is a
  // leaf in 2.
  const levels = [1, 2, 3].map((id) => ({ id, key: `k${id}`, parentId: id - 1 || 'root', leaf: id === 3 }));
  const tables = [new Table(levels, random), new Table([], random)];
  const proxies = tables.map((table, place) => new TableProxy({ table, random, ...places[place] }));
  const answerAll = async () => {
    for (await null; proxies.some((proxy) => !proxy.isIdle()); await null) {
      // Which place gets on is random, so creates and removals interleave, but the fixed seed
      // repeats the same order in each run.
      proxies[random(2)]?.step();
    }
  };
  const [from, to]: any[] = proxies.map((proxy) => {
    proxy.isHealthy = true;
    return new TreeStore({ fields, proxy, root: { expanded: true } } as object);
  });
  await answerAll();
  // Only the root is expanded, so folder 1 moves before its contents have been loaded.
  to.getRoot().appendChild(from.getNodeById(1));
  const saved: string[] = [];
  from.sync();
  // The callback notes the keys in the target table at that moment. Finding k1, k2 and k3 shows
  // that it runs only once the deepest level has been saved.
  to.sync({
    callback: (_: unknown, successful: boolean) =>
      saved.push(`${successful}`, ...[...(tables[1] as Table).rows.values()].map(({ key }) => key)),
  });
  await answerAll();
  expect([saved, tables[0]?.rows.size]).toEqual([['true', 'k1', 'k2', 'k3'], 0]);
});

test('a node whose new tree ends before it is saved is back in its folder, which stays for it', () => {
  const [here, elsewhere] = [new Journal({}), new Journal({})];
  const make = (proxy: Journal, id: string, children: object[] = []): any =>
    new TreeStore({ fields: ['id'], proxy, root: { id, expanded: true, children } } as object);
  const from = make(here, 'a', [{ id: 1, expanded: true, children: [{ id: 2, leaf: true }] }]);
  const to = make(here, 'b');
  const [folder, node] = from.getRange();
  to.getRoot().appendChild(node);
  folder.remove();
  expect([from.getCount(), node.dirty]).toEqual([0, true]);
  to.destroy();
  // Ending the tree undoes the move and also brings back the removed folder, as the node would
  // otherwise have no parent to return to.
  expect([from.collect('id'), node.dirty, from.removedNodes]).toEqual([[1, 2], false, []]);

  // What is new there, and on its way to the server, comes back along with the folder.
  const other = make(elsewhere, 'c');
  folder.appendChild({ leaf: true });
  from.sync();
  // The create of the new leaf is still unanswered when its folder leaves. Its answer, with the id
  // 3, must still reach the leaf after the folder has come back.
  other.getRoot().appendChild(folder);
  other.destroy();
  from.sync();
  here.answer([{ id: 3 }]);
  expect(from.getRange().map(({ id, data }: any) => `${id} in ${data.parentId}`)).toEqual([
    '1 in a',
    '2 in 1',
    '3 in 1',
  ]);
});

test('a folder goes into one that was in it once that is out of it on the server, too', () => {
  const proxy = new Journal({});
  const children = [{ id: 1, children: [] }];
  const store: any = new TreeStore({ fields: ['id', 'name'], proxy, root: { id: 'a', children } } as object);
  const outer = store.getNodeById(1);
  const inner = outer.appendChild({ name: 'new' });
  outer.set('name', 'old');
  store.sync();
  store.getRoot().appendChild(inner);
  inner.appendChild(outer);
  store.sync();
  proxy.answer([{ id: 2 }]);
  // The order matters: 2 has to leave 1 before 1 goes into 2, or the server would be asked to put
  // a folder into its own descendant.
  expect(proxy.writes.map((each) => each.getRecords().map(({ id }: any) => id))).toEqual([[2, 1]]);
});

test('what is new in a new folder goes into it, though a load has closed the one around both', () => {
  const proxy = new Journal({ isSlow: true });
  const children = [{ id: 1, children: [] }];
  const store: any = new TreeStore({
    fields: ['name'],
    proxy,
    root: { id: 'a', expanded: true, children },
  } as object);
  store.getNodeById(1).appendChild({ name: 'new' }).appendChild({ name: 'newer', leaf: true });
  store.load({ keepsChanges: true });
  store.flushLoad();
  // The answer names folder 1 without children, so it is closed while two unsaved nodes still
  // belong in it.
  proxy.answerRead([{ id: 1 }] as any);
  store.sync();
  proxy.answer([{ id: 50 }]);
  // 'newer' could not be sent with its parent, which had no id from the server. Once that is 50,
  // it follows with 50 as its `parentId`.
  expect(
    proxy.writes.map((each) => each.getRecords().map(({ data }: any) => [data.name, data.parentId])),
  ).toEqual([[['newer', 50]]]);
});

const nested = [
  { id: 1, name: 'a' },
  { id: 2, name: 'b', children: [{ id: 3, name: 'closed' }] },
  { id: 4, name: 'c', leaf: true },
];

test.each<[string, object[], string[]]>([
  ['the whole tree', nested, ['create b', 'create closed', 'destroy closed,b']],
  [
    'the folder before what is in it',
    [
      { id: 3, name: 'closed' },
      { id: 5, name: 'file', parentId: 3, leaf: true },
    ],
    ['create b', 'create closed', 'create file', 'destroy file,closed,b'],
  ],
])('a closed folder takes along only what is in it, where its answer is %s', (_, answer, expected) => {
  const proxies = [new Journal({ data: nested }), new Journal({ data: [] })];
  const [from, to]: any[] = proxies.map(
    (proxy) => new TreeStore({ fields: ['name'], proxy, root: { expanded: true } } as object),
  );
  // The trees have loaded by now, so this changes only what later reads get, above all the one for
  // the closed folder 3.
  proxies[0]?.setData(answer);
  to.getRoot().appendChild(from.getNodeById(2));
  to.sync();
  from.sync();
  const sent: string[] = [];
  // Each round answers the first waiting write of each place, with 50 as the first new id. Ten
  // rounds are more than the three or four requests need, so a surplus one would show up in
  // `sent`.
  for (let id = 50; id < 60; id++) {
    for (const proxy of proxies.filter(({ writes }) => writes.length)) {
      const [operation] = proxy.writes;
      sent.push(`${operation.action} ${operation.getRecords().map((node: any) => node.get('name'))}`);
      proxy.answer([{ id }]);
    }
  }
  // Rows of the answer that don't lie in folder 3 must not be created. Creates go from the outside
  // in, while the destroy lists the innermost node first.
  expect(sent).toEqual(expected);
});
