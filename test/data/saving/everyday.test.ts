/*
 * Plays short, fixed sequences of what users do with a list or a tree, and checks which rows the
 * server has afterwards. `open` puts a store before a `Table` and loads it; a case then works on
 * that page, and `answer` lets the server handle all that was asked, one step at a time. Until
 * `answer` is called no request is worked on, so a case decides what overlaps by where it awaits
 * it. Most checks read the rows of the table, since a deletion or a change too many shows there.
 */
import { expect, test } from 'vitest';
import { Container } from '../../../src';
import { Store, TreeStore } from '../../../src/data';
import { fields, makeRows, type Row, Table } from './Table';
import { TableProxy } from './TableProxy';

/** A list, and the server behind it. */
interface Page {
  store: any;
  table: Table;
  proxy: TableProxy;
  answer(): Promise<void>;
}

async function open(rows: Row[], makeStore: (proxy: TableProxy) => Store): Promise<Page> {
  // Zero for every draw makes the server predictable: the oldest request is always next, and
  // answers to updates and deletions name no rows, as `random(3)` filters them all out. It also
  // means that each request fails while `isHealthy` is false, because `random(10)` is 0.
  const random = () => 0;
  const table = new Table(rows, random);
  const proxy = new TableProxy({ table, random, isHealthy: true });
  const store: any = makeStore(proxy);
  const answer = async () => {
    // The pause before each look at the proxy gives waiting promise callbacks their turn, so that
    // a request sent by one of them is not missed.
    for (await null; !proxy.isIdle(); await null) {
      proxy.step();
    }
  };
  store.load();
  await answer();
  return { store, table, proxy, answer };
}

/** Four rows on two pages. */
const openList = (config?: object) =>
  open(makeRows(4), (proxy) => new Store({ fields, proxy, pageSize: 2, ...config } as object));

// Each case has a title, the names that the table holds in the end, the work, and settings of the
// store. The names come in the order of the table's map: a changed row keeps its place, a created
// one goes to the end.
test.each<[string, string, (page: Page) => unknown, object?]>([
  [
    'a list that is emptied and saved deletes its rows',
    'n2 n3',
    ({ store }) => {
      // Only the first page is loaded, so n0 and n1 go, and n2 and n3 stay.
      store.removeAll();
      store.sync();
    },
  ],
  [
    'a list that is emptied for a load deletes nothing',
    'n0 n1 n2 n3',
    async ({ store, answer }) => {
      store.removeAll();
      store.load();
      // Saved once while the load is on its way and once after it; neither may send the removals.
      store.sync();
      await answer();
      store.sync();
    },
  ],
  [
    'a list that saves by itself is emptied for a search, and deletes nothing',
    'n0 n1 n2 n3',
    ({ store }) => {
      store.removeAll();
      // The table ignores `query` and answers with the first page again; what counts is that no
      // deletion was sent.
      store.load({ params: { query: 'n3' } });
    },
    { autoSync: true },
  ],
  [
    'a list that is emptied for other rows deletes nothing',
    'n0 n1 n2 n3',
    ({ store }) => {
      store.removeAll();
      store.loadData([{ id: 3, name: 'n2' }]);
      store.sync();
    },
  ],
  [
    'a list that is emptied for a row with an id deletes nothing',
    'n0 n1 n2 n3',
    ({ store }) => {
      store.removeAll();
      // Plain data with an id stands for a row that the server has. It must not be created, which
      // would be a fault as id 3 exists, and it makes the emptying a change of content, not a
      // deletion.
      store.add({ id: 3, name: 'n2' });
      store.sync();
    },
  ],
  [
    'a list that is emptied but for one row deletes the others',
    'n0 n2 n3',
    ({ store }) => {
      const record = store.first();
      store.removeAll();
      // Here the very record comes back, not plain data, so the emptying still counts for the
      // other one: n1 is deleted.
      store.add(record);
      store.sync();
    },
  ],
  [
    'a list that is emptied and filled with some of its rows deletes the others',
    'n1 n2 n3',
    ({ store }) => {
      const records = store.getRange().slice(1);
      store.removeAll();
      // As these are records of the list itself, n0, which is not among them, is deleted, unlike
      // after `loadData` with plain rows.
      store.loadData(records);
      store.sync();
    },
  ],
  [
    'what is saved before a list is emptied arrives',
    'new next n2 n3',
    ({ store }) => {
      store.first().set('name', 'new');
      store.getAt(1).set('name', 'next');
      store.removeAll();
      store.load();
    },
    { autoSync: true },
  ],
  [
    'a dialog that is still open saves to the row that has been loaded since',
    'new n1 n2 n3',
    async ({ store, answer }) => {
      const record = store.first();
      store.load();
      await answer();
      record.set('name', 'new');
      store.sync();
    },
  ],
  [
    'a dialog that is still open saves to the row that has come by itself since',
    'new n1 n2 n3',
    ({ store, table }) => {
      const record = store.first();
      store.loadData(table.read({}).rows);
      record.set('name', 'new');
      store.sync();
    },
  ],
  [
    'rows that are quicker than the answer to a save take its record from no dialog',
    'newer n1 n2 n3',
    async ({ store, table, answer }) => {
      const record = store.first();
      record.set('name', 'new');
      store.sync();
      // The server has not worked on the save yet, so these rows still have the name n0.
      store.loadData(table.read({}).rows);
      await answer();
      record.set('name', 'newer');
      store.sync();
    },
  ],
  [
    'a dialog that is still open saves to a row on another page',
    'new n1 n2 n3',
    async ({ store, answer }) => {
      const record = store.first();
      store.nextPage();
      await answer();
      record.set('name', 'new');
      store.sync();
    },
  ],
  [
    'a dialog saves each change by itself to a row on another page',
    'new n1 n2 n3',
    async ({ store, answer }) => {
      const record = store.first();
      store.nextPage();
      await answer();
      record.set('name', 'next');
      record.set('name', 'new');
    },
    { autoSync: true },
  ],
  [
    'two dialogs save to one row, of which the list has been loaded in between',
    'new next n2 n3',
    async ({ store, answer }) => {
      const before = store.getRange();
      store.load();
      await answer();
      const records = store.getRange();
      before[0].set('name', 'old');
      records[0].set('name', 'new');
      records[1].set('name', 'next');
      // The later name wins for the first row. For the second, the old record may send its city
      // only: with its old name n1 it would undo "next".
      before[1].set('city', 'Graz');
      store.sync();
    },
  ],
  [
    'a dialog that is still open saves nothing to another address',
    'n0 n1 n2 n3',
    async ({ store, proxy, answer }) => {
      const record = store.first();
      // The proxy works on the same table whatever its address, so a change that was sent after
      // all would show up as "new".
      store.on('beforeload', () => proxy.setUrl('/others'));
      store.load();
      await answer();
      record.set('name', 'new');
      store.sync();
    },
  ],
  [
    'what was chosen on several pages is deleted',
    'n1 n3',
    async ({ store, answer }) => {
      const record = store.first();
      store.nextPage();
      await answer();
      // One record is from the page before and one from the page shown, n0 and n2, and one call
      // has to delete both.
      store.remove([record, store.first()]);
      store.sync();
    },
  ],
  [
    'a value that is changed back while it is being saved is saved again',
    'n0 n1 n2 n3',
    ({ store }) => {
      store.first().set('name', 'new');
      store.sync();
      // n0 is what was loaded, but "new" is already on its way. Without a second update the server
      // would keep "new".
      store.first().set('name', 'n0');
      store.sync();
    },
  ],
  [
    'a row that is put back while it is being deleted is there again',
    'n1 n2 n3 n0',
    ({ store }) => {
      const record = store.first();
      store.remove(record);
      store.sync();
      // The deletion is already sent, so the row has to be created again, which puts n0 last. If
      // the server got the new row before the deletion, the table would note a key that is created
      // twice.
      store.insert(0, record);
      store.sync();
    },
  ],
  [
    'all that has been removed comes back one by one',
    'n0 n1 n2 n3',
    ({ store }) => {
      store.remove(store.getRange());
      // The loop runs over `removed` itself while `add` takes records back. If it skipped one,
      // that row would be deleted by the save.
      for (const record of store.removed) {
        store.add(record);
      }
      store.sync();
    },
  ],
  [
    'what is done after a save is given up by a load, as ever',
    'new n1 n2 n3',
    async ({ store, answer }) => {
      store.first().set('name', 'new');
      const showAll = () => {
        // This removal comes after the save has ended and before the load, so the load drops it
        // and n1 stays.
        store.removeAt(1);
        store.load();
      };
      store.sync({ callback: showAll });
      await answer();
      store.sync();
    },
  ],
  [
    'a reload gives up what the server has just refused, in a listener of "exception"',
    'n0 n1 n2 n3',
    ({ store, proxy }) => {
      const giveUp = () => {
        proxy.isHealthy = true;
        store.reload();
      };
      store.on('exception', giveUp, null, { single: true });
      store.first().set('name', 'refused');
      // From here on the server refuses, with status 200 and `success: false`. The listener has to
      // make it healthy before it reloads, or the reload would be refused, too.
      proxy.isHealthy = false;
      store.sync();
    },
  ],
  [
    'a reload gives up what the server has just refused, in the callback of the save',
    'n0 n1 n2 n3',
    ({ store, proxy }) => {
      const giveUp = () => {
        proxy.isHealthy = true;
        store.reload();
      };
      store.first().set('name', 'refused');
      proxy.isHealthy = false;
      store.sync({ callback: giveUp });
    },
  ],
  [
    'a list of chosen rows is emptied, and they stay',
    'n0 n1 n2 n3',
    ({ store }) => {
      const chosen: any = new Store({ model: store.getModel(), proxy: store.getProxy() });
      // The chosen rows were only added to this store and belong to the other list, so taking them
      // out means no deletion, although both have one proxy.
      chosen.add(store.getRange());
      chosen.removeAll();
      chosen.sync();
    },
  ],
  [
    'what is entered while a save runs is saved, though the list is loaded after it',
    'new next n2 n3',
    async ({ store, answer }) => {
      store.first().set('name', 'new');
      store.sync({ callback: () => store.reload() });
      // Unlike a change made in the callback, this one is entered before the reload is asked for,
      // and has to outlast its answer.
      store.getAt(1).set('name', 'next');
      await answer();
      store.sync();
    },
  ],
])('%s', async (_, expected, work, config) => {
  const page = await openList(config);
  await work(page);
  await page.answer();
  const { store, table } = page;
  // The names alone would not tell of a request for a row that is already gone, for example.
  expect(table.faults).toEqual([]);
  expect([...table.rows.values()].map(({ name }) => name).join(' ')).toBe(expected);
  expect(store.needsSync).toBe(false);
  store.destroy();
});

/** What a window shows of a row that it saves by a request of its own, and what the next save sends of it. */
test.each<[string, string, string, (page: Page) => unknown]>([
  ['its list is loaded', 'saved', 'saved,Graz', ({ store }) => store.load()],
  [
    'its list gets rows by itself, which take nothing back that is being typed',
    'new',
    'new,Graz',
    ({ store, table }) => store.loadData(table.read({}).rows),
  ],
  [
    'no row comes for it',
    'new',
    'new,Graz',
    ({ store, table }) => {
      // The answer then leaves out row 1, the one that the window shows.
      table.isSeen = ({ id }) => id > 1;
      store.load();
    },
  ],
])(
  'a window that saves by itself shows what has come, and goes on from there: %s',
  async (_, shown, expected, work) => {
    const { store, table, answer } = await openList();
    const view: any = new Container({ viewModel: { data: { row: store.first() } } });
    const record = store.first();
    const seen: string[] = [];
    view.getViewModel().bind('{row.name}', (name: string) => seen.push(name));
    record.set('name', 'new');
    view.getViewModel().notify();
    // Stands for the window's own request: it changes the table past the store, which still takes
    // "new" for unsaved. The name differs from "new" to tell which of the two is shown and sent
    // later.
    table.update({ id: 1, name: 'saved' });
    work({ store, table } as Page);
    await answer();
    view.getViewModel().notify();
    expect(seen.at(-1)).toBe(shown);
    record.set('city', 'Graz');
    store.sync();
    await answer();
    const { name, city } = table.rows.get('1') as Row;
    // After the load the name is no longer a change, so only the city is sent and "saved" stays;
    // in the other cases "new" goes along.
    expect(`${name},${city}`).toBe(expected);
    view.destroy();
    store.destroy();
  },
);

test('a row that comes from a list with fewer fields has those of its new one', async () => {
  const { store, table, answer } = await openList();
  const templates = new Store({ fields: ['id', 'key', 'name'], data: [{ id: 7, key: 'new', name: 'new' }] });
  const [row] = store.add(templates.first()?.copy(null));
  row.set({ city: 'Graz', note: 'for this page' });
  store.sync();
  await answer();
  // The id 1001 is the first that the table gives by itself, so the 7 of the template was not
  // sent. Nor was `note`, which is no field of the list.
  expect([...table.rows.values()].at(-1)).toEqual({
    id: 1001,
    key: 'new',
    name: 'new',
    city: 'Graz',
    version: 1,
  });
  store.destroy();
});

/** Notes what the server is asked, and of which order. */
function watch(proxy: TableProxy): string[] {
  const sent: string[] = [];
  const { doRequest } = proxy;
  // Notes a request when it is sent, not when it is answered. The original needs `proxy` as its
  // `this`, since it was taken off the object.
  proxy.doRequest = (operation) => {
    const request = doRequest.call(proxy, operation);
    sent.push(`${request.getAction()} ${request.getParams().order}`);
    return request;
  };
  return sent;
}

test('a save goes to where it was meant to go, though the list shows other rows by then', async () => {
  const { store, proxy, answer } = await openList();
  const sent = watch(proxy);
  proxy.setExtraParams({ order: 1 });
  const [added] = store.add({ key: 'new', name: 'new' });
  store.first().set('name', 'changed');
  store.removeAt(1);
  store.sync();
  // The new row is not answered yet; the change has to become an update with order 1, not a second
  // create.
  added.set('name', 'newer');
  store.sync();
  proxy.setExtraParams({ order: 2 });
  store.load();
  store.add({ key: 'next', name: 'next' });
  store.sync();
  await answer();
  // The load was called before "next" was added, yet its request goes out last, after all saves.
  expect(sent).toEqual(['create 1', 'update 1', 'destroy 1', 'update 1', 'create 2', 'read 2']);
  store.destroy();
});

test('the next page is asked for like the one before, but for what is said anew', async () => {
  const { store, proxy, answer } = await openList();
  const sent = watch(proxy);
  store.load({ params: { order: 1 } });
  await answer();
  store.nextPage();
  await answer();
  proxy.setExtraParams({ order: 2 });
  store.previousPage();
  await answer();
  // The second read keeps the parameter of the first load; the third takes the new one of the
  // proxy instead. The load in `openList` is not noted, as it was over before.
  expect(sent).toEqual(['read 1', 'read 1', 'read 2']);
  store.destroy();
});

const openTree = async (config?: object) => {
  // Rows 1 and 2 are folders below the root, with the leaf 3 in 1 and the leaf 4 in 2.
  const rows = makeRows(4).map((row) => ({
    ...row,
    parentId: ['root', 'root', 1, 2][row.id - 1],
    leaf: row.id > 2,
  }));
  const page = await open(
    rows,
    (proxy) => new TreeStore({ fields, proxy, root: { expanded: true }, ...config } as object),
  );
  // Children are read folder by folder; without this, nodes 3 and 4 would not be in the store.
  for (const folder of page.store.getRoot().childNodes) {
    folder.expand();
  }
  await page.answer();
  return page;
};

// The expected text has `id<parentId` for each row that is left, so `3<2` says that row 3 is now
// in folder 2.
test.each<[string, string, (page: Page) => unknown, object?]>([
  [
    'a tree that shows another root deletes nothing',
    '1<root 2<root 3<1 4<2',
    ({ store }) => {
      store.setRoot({ id: 2, expanded: true });
      store.sync();
    },
  ],
  [
    'a tree that saves by itself shows another root, and deletes nothing',
    '1<root 2<root 3<1 4<2',
    ({ store }) => {
      store.setRoot({ id: 2, expanded: true });
    },
    { autoSync: true },
  ],
  [
    'a tree that is emptied for a load deletes nothing, and what was saved before arrives',
    '1<root 2<root 3<2 4<2',
    ({ store }) => {
      store.getNodeById(4).set('name', 'new');
      store.sync();
      store.getNodeById(3).set('parentId', 2);
      store.sync();
      // Both saves are asked for before this and have to arrive, so row 3 ends in folder 2; the
      // emptying itself is given up by the load.
      store.getRoot().removeAll();
      store.load();
      store.sync();
    },
  ],
  [
    'a tree that is emptied and saved deletes its nodes',
    '',
    ({ store }) => {
      // The server removes what is below a row by itself, so naming row 3 after its folder 1 would
      // be a fault.
      store.removeAll();
      store.sync();
    },
  ],
  [
    'a tree that is emptied and filled from an answer deletes nothing of that',
    '1<root 2<root 3<1 4<2',
    ({ store }) => {
      store.getRoot().removeAll();
      store.getRoot().appendChild([{ id: 1 }, { id: 2 }]);
      store.sync();
    },
  ],
  [
    'folders that are cut and pasted keep what is in them, but for what was deleted before',
    '1<root 2<root 4<2',
    ({ store }) => {
      store.getNodeById(3).remove();
      // The copy holds the loop to the two folders of the start, as its body removes children of
      // the root and appends new ones.
      for (const folder of store.getRoot().childNodes.slice()) {
        folder.remove();
        store.getRoot().appendChild(folder.getData());
      }
      store.sync();
    },
  ],
  [
    'who removes a row means its node',
    '1<root 2<root 4<2',
    ({ store }) => {
      store.remove(store.getNodeById(3));
      store.sync();
    },
  ],
  [
    'a form that sets the parent moves the node',
    '1<root 2<root 3<2 4<2',
    ({ store }) => {
      store.getNodeById(3).set('parentId', 2);
      store.sync();
    },
  ],
  [
    'a node that a form has moved goes back when its changes are given up',
    '1<root 2<root 3<1 4<2',
    ({ store }) => {
      const node = store.getNodeById(3);
      node.set('parentId', 2);
      node.reject();
      store.sync();
      // Back in folder 1, the node is the second in the store, right after its folder, as the root
      // is not counted.
      expect([node.parentNode.id, store.indexOf(node)]).toEqual([1, 1]);
    },
  ],
])('%s', async (_, expected, work, config) => {
  const page = await openTree(config);
  await work(page);
  await page.answer();
  const { store, table } = page;
  expect(table.faults).toEqual([]);
  expect([...table.rows.values()].map(({ id, parentId }) => `${id}<${parentId}`).join(' ')).toBe(expected);
  expect(store.needsSync).toBe(false);
  store.destroy();
});
