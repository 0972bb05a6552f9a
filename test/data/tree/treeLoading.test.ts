/*
 * Follows the reads of a `TreeStore` from the moment a node asks until its answer, failure or
 * abort. A `SlowProxy` keeps the operations waiting, so a test can look at who has asked, change
 * the tree meanwhile, and then settle the reads in an order of its choice. What counts afterwards
 * is which nodes are shown, which are still the same records, and which changes remain to be
 * saved. After a root is answered, folders that were open are read again one by one, so a single
 * answer often leaves further reads waiting.
 */
import { expect, test, vi } from 'vitest';
import { Memory, TreeStore } from '../../../src/data';
import { SlowProxy } from '../support/SlowProxy';

/**
 * Rows by the id of the node that is read. a and a1 come without `children` and must be read when
 * they open, while a11 brings its child along and is open from the start.
 */
const children: Record<string, any[]> = {
  root: [{ id: 'a' }, { id: 'b', leaf: true }],
  a: [{ id: 'a1' }, { id: 'a2', leaf: true }],
  a1: [{ id: 'a11', expanded: true, children: [{ id: 'x', leaf: true }] }],
};

function makeStore(config?: object): { store: any; proxy: SlowProxy; rows(): string; asked(): string[] } {
  const proxy = new SlowProxy({
    enablePaging: false,
    // Rows are copied, so what a store does to one does not reach the next answer. The copy is
    // shallow: the `children` inside a11 are shared. An id that is not in the table gets an empty
    // answer.
    rows: ({ node }: any) => (children[node.getId()] ?? []).map((each) => ({ ...each })),
  });
  // `config` comes last, so it can replace the proxy. The `proxy` that is returned is then not the
  // one the store reads with.
  const store: any = new TreeStore({ proxy, fields: ['id'], root: {}, ...config });
  return {
    store,
    proxy,
    rows: () =>
      store
        .getRange()
        .map((node: any) => node.getId())
        .join(' '),
    // Ids of the nodes whose reads wait, oldest first, which is also how `answer` counts them.
    asked: () => proxy.waiting.map((each) => each.initialConfig.id),
  };
}

/** A store whose root and whose node "a" are open. */
function makeOpen(config?: object) {
  // The order matters: a exists once the root is answered, and its own read starts when it
  // expands.
  const made = makeStore({ root: { expanded: true }, ...config });
  made.proxy.answer();
  made.store.getNodeById('a').expand();
  made.proxy.answer();
  return made;
}

test('nodes load when they expand, once for all who ask', () => {
  const { store, proxy, rows, asked } = makeStore({ root: { expanded: true } });
  const log: string[] = [];
  store.on({
    load: (_store: any, records: any[], successful: boolean, _operation: any, node: any) =>
      void log.push(`load ${node.getId()} ${records.length} ${successful}`),
    nodeexpand: (node: any) => void log.push(`expand ${node.getId()}`),
  });
  // An expanded root asks as soon as the store is made, without a call of `load`.
  expect([asked(), rows()]).toEqual([['root'], '']);
  proxy.answer();
  expect(rows()).toBe('a b');
  const node = store.getNodeById('a');
  const called: number[] = [];
  node.expand(false, (nodes: any[]) => called.push(nodes.length));
  // The second call joins the read that is under way: one operation waits, and both callbacks get
  // its two nodes.
  node.expand(false, (nodes: any[]) => called.push(nodes.length));
  expect([asked(), node.isLoading()]).toEqual([['a'], true]);
  proxy.answer();
  expect([called, rows(), node.isLoading()]).toEqual([[2, 2], 'a a1 a2 b', false]);
  // A node tells that it has expanded before the store tells of the load, and once, however many
  // have asked.
  expect(log).toEqual(['expand root', 'load root 2 true', 'expand a', 'load a 2 true']);
  store.getNodeById('a1').expand();
  proxy.answer();
  // a11 arrives open with its child x, so nothing more has to be asked.
  expect([rows(), asked()]).toEqual(['a a1 a11 x a2 b', []]);
});

test('what is added to a closed folder before it has been read joins what the server has in it', () => {
  const { store, proxy, rows } = makeStore({ root: { expanded: true } });
  proxy.answer();
  const [folder, moved] = [store.getNodeById('a'), store.getNodeById('b')];
  const added = folder.appendChild({ leaf: true });
  folder.appendChild(moved);
  folder.expand();
  // After a failure the folder stays closed, but keeps what was put into it.
  proxy.fail();
  expect([rows(), folder.childNodes]).toEqual(['a', [added, moved]]);
  folder.expand();
  proxy.answer();
  // The rows of the server come first, and the local nodes follow in the order in which they were
  // added.
  expect(rows()).toBe(`a a1 a2 ${added.id} b`);
  // Filling the folder must not pass for a save: one node is still new, and the other still moved.
  expect([store.getNewRecords(), store.getUpdatedRecords()]).toEqual([[added], [moved]]);
});

test('what is added to a folder is all that there is in it, where nothing else can be read', () => {
  const { store, asked } = makeOpen();
  // This proxy has an address for creating and none for reading, so opening a folder here cannot
  // ask a server.
  const local: any = new TreeStore({
    proxy: { type: 'ajax', api: { create: 'nodes' } },
    root: { expanded: true, children: [{ id: 'inline' }] },
  } as object);
  // Three reasons to have nothing to read: a node that is not saved yet, a former leaf, and a node
  // of a tree that cannot read.
  const [isNew, wasLeaf, inline] = [
    store.getRoot().appendChild({}),
    store.getNodeById('a2'),
    local.getNodeById('inline'),
  ];
  for (const parent of [isNew, wasLeaf, inline]) {
    parent.appendChild({ leaf: true });
    parent.expand();
  }
  // So it is where an application fetches nodes by itself, with their ids.
  const fetched = store.getRoot().appendChild({ id: 'c' });
  fetched.appendChild({ id: 'c1', leaf: true });
  fetched.expand();
  expect([isNew, wasLeaf, inline, fetched].map((each) => each.isExpanded())).toEqual(Array(4).fill(true));
  expect(asked()).toEqual([]);
});

test('a proxy that stands for a server fills folders with what it answers, also after a save', () => {
  class Shelves extends Memory {
    override read(operation: any): any {
      const { node } = operation;
      // Finishes inside `read`, with rows made from the id of the node: r gets r1 and r2, and r1
      // gets r11 and r12. The data of the memory proxy is not consulted.
      operation.finish(this.getReader().readRecords([{ id: `${node.id}1` }, { id: `${node.id}2` }]));
      return operation;
    }
  }
  const { store, rows } = makeStore({ proxy: new Shelves(), root: { id: 'r', expanded: true } });
  store.getNodeById('r1').expand();
  store.getNodeById('r11').set('name', 'x');
  // The save comes between two reads on purpose: r2 must still be filled by what `read` answers,
  // not by what was saved.
  store.sync();
  store.getNodeById('r2').expand();
  expect(rows()).toBe('r1 r11 r12 r2 r21 r22');
  // The removal is not saved, so the reload brings the children back.
  store.getNodeById('r1').removeAll();
  store.reload();
  expect(rows()).toBe('r1 r11 r12 r2 r21 r22');
});

test('the server is told the node, and answers its children', () => {
  const { store } = makeStore({ proxy: { type: 'ajax', url: 'nodes' }, nodeParam: 'parent' });
  const proxy = store.getProxy();
  // Builds the request without sending it, which is enough to see that `nodeParam` replaces the
  // usual name of the id.
  const request = proxy.buildRequest(proxy.createOperation('read', { id: 'a' }));
  expect([request.getParams(), proxy.getReader().getRootProperty()]).toEqual([{ parent: 'a' }, 'children']);
});

test('each waits for the load of its own node', () => {
  const { store, proxy, rows } = makeOpen();
  const node = store.getNodeById('a1');
  let called = 0;
  store.load({ node });
  node.expand(false, () => called++);
  // Now two reads wait, that of a1 at index 0 and that of the root at index 1.
  store.reload();
  expect(called).toBe(0);
  // The root is answered first. Whoever waits for a1 must not be called by this, though the tree
  // around a1 is new.
  proxy.answer(1);
  expect(called).toBe(0);
  // Its node went with the old tree.
  proxy.answer();
  expect([rows(), called]).toEqual(['a b', 1]);
});

test('whoever expands is called once, also when the load is vetoed or aborted', () => {
  const { store, proxy } = makeOpen();
  const node = store.getNodeById('a1');
  let called = 0;
  const expand = () => node.expand(false, () => called++);
  // The veto holds for one load, so the attempts after it reach the proxy.
  store.on('beforeload', () => false, null, { single: true });
  expect([expand(), called]).toEqual([false, 1]);
  expect([expand(), expand(), called]).toEqual([true, true, 1]);
  // Two callers share this read, and the abort calls both, which takes the count from 1 to 3. The
  // node is closed and idle, so it can be tried again.
  proxy.waiting[0].abort();
  expect([called, node.isExpanded(), node.isLoading()]).toEqual([3, false, false]);
  expect([expand(), called]).toEqual([true, 3]);
  proxy.answer();
  // The array is built from left to right: 4 is the count before the last `expand`, 5 the one
  // after it. An open node answers false, but still calls back.
  expect([called, node.isExpanded(), expand(), called]).toEqual([4, true, false, 5]);
});

test('a new node asks nobody, and a failed load may be tried again', () => {
  const { store, proxy, rows, asked } = makeOpen();
  const fresh = store.getNodeById('a').appendChild({});
  fresh.expand();
  expect([asked(), fresh.isExpanded()]).toEqual([[], true]);
  // Taken out again so that it does not appear in the rows below.
  fresh.remove();
  const node = store.getNodeById('a1');
  let called = 0;
  node.expand(false, () => called++);
  proxy.fail();
  expect([called, node.isExpanded(), node.isLoaded(), store.loading]).toEqual([1, false, false, false]);
  node.expand();
  node.expand();
  proxy.fail();
  // Two calls after the failure have made one read, so a single `fail` leaves nothing waiting.
  expect([node.isExpanded(), proxy.waiting.length]).toEqual([false, 0]);
  // Also by somebody else.
  store.load({ node });
  proxy.answer();
  expect(rows()).toBe('a a1 a11 x a2 b');
});

test('an expanded node shows its new children after a reload, a vetoed one its old ones', () => {
  const { store, proxy, rows } = makeOpen();
  const node = store.getNodeById('a');
  store.on('beforeload', () => false, null, { single: true });
  store.load({ node });
  expect([rows(), node.isExpanded(), node.isLoaded()]).toEqual(['a a1 a2 b', true, true]);
  store.load({ node });
  // The old children stay visible until the answer is there.
  expect([rows(), store.removedNodes]).toEqual(['a a1 a2 b', []]);
  // b lies outside the folder that loads, so the answer for a neither brings it back nor forgets
  // its removal.
  store.getNodeById('b').remove();
  expect(store.removedNodes.length).toBe(1);
  proxy.answer();
  expect(rows()).toBe('a a1 a2');
  store.clearOnLoad = false;
  node.firstChild.remove();
  store.load({ node });
  proxy.answer();
  // With `clearOnLoad` off, a2 stays where it is. a1 had been removed, so it comes in anew, behind
  // a2.
  expect(rows()).toBe('a a2 a1');
});

test('a reload that fails leaves the nodes', () => {
  const { store, proxy, rows } = makeOpen();
  store.getNodeById('a').firstChild.remove();
  store.reload();
  proxy.fail();
  // The removal made before the reload is still remembered after the failure, and can still be
  // saved.
  expect([rows(), store.removedNodes.length, store.getRoot().isLoading()]).toEqual(['a a2 b', 1, false]);
  store.reload();
  proxy.answer();
  // A successful reload drops that removal. The children of a are missing because their own read
  // has not been answered yet.
  expect([rows(), store.removedNodes]).toEqual(['a b', []]);
});

test('a load drops what was changed before it, but for what something else needs', () => {
  const { store, proxy, rows } = makeOpen();
  const [a, b, a1] = ['a', 'b', 'a1'].map((id) => store.getNodeById(id));
  const folder = store.getRoot().appendChild({});
  store.getRoot().appendChild({});
  a1.set('id', 'changed');
  store.reload();
  // Made after the reload began, so it has to survive it, and so does its folder, although that is
  // older. The other new node, which nothing needs, is dropped.
  const later = folder.appendChild({ leaf: true });
  // This removal is younger than the reload too, so the row that the answer has for a must not
  // bring it back.
  a.remove();
  proxy.answer();
  expect(rows()).toBe(`b ${folder.id}`);
  expect(store.removedNodes.map(({ id }: any) => id)).toEqual(['a', 'changed', 'a2']);
  expect(store.getNewRecords()).toEqual([folder, later]);

  // The answer of one folder tells nothing of a node that the server has in another.
  folder.phantom = false;
  folder.appendChild(store.getNodeById('b'));
  store.load({ node: folder });
  proxy.answer();
  // The empty answer leaves b where it was moved to, and it is still the same record.
  expect([store.getNodeById('b'), b.parentNode]).toEqual([b, folder]);
});

test.each([
  ['at once', false],
  ['when it opens', true],
])('the children that come with a folder, made %s, are there once and with changes', (_, lazyFill) => {
  const { store, proxy } = makeStore({ lazyFill, remoteSort: true, fields: ['id', 'name'] });
  const leaves = (...ids: string[]) => ids.map((id) => ({ id, leaf: true }));
  // The same rows for whatever node is read, with the children of both folders included.
  proxy.rows = () => [
    { id: 'f', children: leaves('x', 'y') },
    { id: 'g', children: leaves('z') },
  ];
  const root = store.getRoot();
  store.load();
  proxy.answer();
  root.expandChildren(true);
  store.getNodeById('x').set('name', 'new');
  // y is now in g, while the server will go on listing it under f.
  store.getNodeById('g').appendChild(store.getNodeById('y'));
  root.collapseChildren();
  store.sort('id');
  // Sends the load that the sort has asked for, so that `answer` finds it waiting.
  store.flushLoad();
  proxy.answer();
  root.expandChildren(true);
  const inFolders = root.childNodes.map(({ childNodes }: any) => childNodes.map(({ id }: any) => id));
  // y appears once, in its new folder, and x has kept its changed name.
  expect([inFolders, store.getNodeById('x').get('name')]).toEqual([[['x'], ['z', 'y']], 'new']);
});

test('where nodes stay when their parent loads, so do removals that it brings nothing for', () => {
  const { store, proxy, rows } = makeOpen({ clearOnLoad: false });
  store.getNodeById('b').remove();
  store.getNodeById('a1').remove();
  store.reload();
  proxy.answer();
  // The answer for the root has a row for b, so b is back. It tells nothing of a1, which lies
  // deeper, so that removal is still to be saved.
  expect([rows(), store.removedNodes.map(({ id }: any) => id)]).toEqual(['a a2 b', ['a1']]);
});

test('what is open stays so while the server sorts, with new and moved nodes in it', () => {
  const { store, proxy, rows, asked } = makeOpen({ remoteSort: true });
  store.getNodeById('a1').expand();
  proxy.answer();
  store.getNodeById('a').appendChild(store.getNodeById('b'));
  // Nodes that the server does not have in these folders: b, moved into a, and this one.
  store.getNodeById('a1').appendChild({ id: 'new' });
  expect(rows()).toBe('a a1 a11 x new a2 b');
  const sort = (direction: string) => {
    store.sort('id', direction);
    store.flushLoad();
  };
  sort('DESC');
  // Just the root is answered, so the reads of the open folders from this sort are unfinished when
  // the next sort starts.
  proxy.answer();
  // Somebody is faster than the server.
  sort('ASC');
  // Index 0 is the leftover read of the first sort, index 1 the root read of the second.
  proxy.answer(1);
  proxy.answerAll();
  expect([rows(), asked()]).toEqual(['a a1 a11 x new a2 b', []]);
  store.getNodeById('a1').collapse();
  sort('DESC');
  proxy.answerAll();
  // a1 has been closed and stays closed. The server sorts its own children of a, and the moved b
  // follows behind them.
  expect(rows()).toBe('a a2 a1 b');
  store.reload();
  proxy.answerAll();
  // Unlike a sort, a reload drops local changes, so b is back under the root, while a is still
  // open.
  expect(rows()).toBe('b a a2 a1');
});

test('open folders are read anew though one of them goes meanwhile, or its read is aborted', () => {
  const { store, proxy, asked } = makeOpen();
  // The root has four folders, and each of them one leaf named after it, such as `a1`.
  proxy.rows = ({ node }: any) =>
    node.isRoot() ? ['a', 'b', 'c', 'd'].map((id) => ({ id })) : [{ id: `${node.getId()}1`, leaf: true }];
  store.reload();
  proxy.answer();
  for (const id of ['a', 'b', 'c', 'd']) {
    store.getNodeById(id).expand();
    proxy.answer();
  }
  store.reload({ keepsChanges: true });
  proxy.answer();
  // Of four open folders one is asked at a time, so what happens to its read decides whether the
  // others get their turn.
  const seen = [asked()];
  // a goes while its read waits. The answer must still pass the turn on to b.
  store.getNodeById('a').remove();
  proxy.answer();
  seen.push(asked());
  // An abort passes the turn on as well, from b to c.
  proxy.waiting[0].abort();
  seen.push(asked());
  store.destroy();
  // The store is gone, so this time nobody follows and d is not asked.
  proxy.waiting[0].abort();
  expect([...seen, asked()]).toEqual([['a'], ['b'], ['c'], []]);
});

test('who holds a node is connected until its folder has been read without it', () => {
  const { store, proxy, rows } = makeOpen();
  const [a, held, gone] = ['a', 'a1', 'a2'].map((id) => store.getNodeById(id));
  // a is closed, so the reload does not read it again, and nothing is known yet about whether its
  // old children still exist.
  a.collapse();
  store.reload();
  proxy.answerAll();
  store.getNodeById('b').set('name', 'saved');
  store.sync();
  held.set('name', 'typed');
  // The change of a record held from before the reload still reaches the store.
  expect(store.getUpdatedRecords()).toEqual([held]);
  // From here on the folder has a1 alone, so reading it settles that a2 is gone.
  proxy.rows = () => [{ id: 'a1' }];
  a.expand();
  proxy.answerAll();
  gone.set('name', 'late');
  // The row for a1 goes into the record that is already held, and does not overwrite what was
  // typed.
  expect([rows(), store.getNodeById('a1') === held, held.get('name')]).toEqual(['a a1 b', true, 'typed']);
  // a2 has been let go by the store, so its late change is not listed for saving.
  expect(store.getUpdatedRecords()).toEqual([held]);
});

test('what somebody has closed stays closed until the server opens it anew, for what it has found there', () => {
  const { store, proxy, rows } = makeOpen();
  const load = (isFound: boolean) => {
    const found = { expanded: true, children: [{ id: 'a2', leaf: true }] };
    // For the root, a comes open with a2 in it when `isFound` is set, and as a plain closed folder
    // otherwise. Spreading `false` adds nothing.
    proxy.rows = ({ node }: any) =>
      node.isRoot()
        ? [
            { id: 'a', ...(isFound && found) },
            { id: 'b', leaf: true },
          ]
        : children[node.getId()];
    store.load({ params: { isFound } });
    proxy.answerAll();
    return rows();
  };
  store.getNodeById('a1').expand();
  proxy.answer();
  store.getNodeById('a11').collapse();
  store.reload();
  proxy.answerAll();
  // a11 stays closed although its row says `expanded` again: the server repeats itself and does
  // not open it anew.
  expect(rows()).toBe('a a1 a11 a2 b');
  store.getNodeById('a').collapse();
  expect([load(false), load(true)]).toEqual(['a b', 'a a2 b']);
  store.getNodeById('a').collapse();
  // The first answer opens a as the one before it did, so the user's closing wins. The second
  // leaves `expanded` out, and after that the third counts as a new wish to open it.
  expect([load(true), load(false), load(true)]).toEqual(['a b', 'a b', 'a a2 b']);
});

test.each([
  [
    'a memory proxy',
    { proxy: { type: 'memory', data: [{ id: 1, children: [{ id: 2, leaf: true }] }, { id: 3 }] } },
  ],
  [
    'no proxy',
    { root: { expanded: true, children: [{ id: 1, children: [{ id: 2, leaf: true }] }, { id: 3 }] } },
  ],
])('a tree with %s has what was saved when it is loaded again', (_, config) => {
  const store: any = new TreeStore({ fields: ['id', 'name'], root: { expanded: true }, ...config } as object);
  store.getNodeById(1).appendChild({ name: 'new', leaf: true });
  store.getNodeById(2).set('name', 'x');
  store.getNodeById(3).remove();
  store.sync();
  expect(store.getRejectRecords()).toEqual([]);
  store.reload();
  store.getRoot().expandChildren(true);
  expect(store.collect('name')).toEqual(['x', 'new']);
  // Three rows but two names: node 1 has none, and node 3 stays away because its removal was
  // saved.
  expect(store.getCount()).toBe(3);
});

test.each([
  ['a text', undefined, 'root'],
  ['a number', 0, 0],
])('the root may have %s as its id where ids are numbers', (_, defaultRootId, id) => {
  const { store, proxy, asked } = makeStore({
    fields: [{ name: 'id', type: 'int' }],
    root: { expanded: true },
    ...(defaultRootId === undefined ? {} : { defaultRootId }),
  });
  // A root id that is no number is kept as it is, and the number 0 is not mistaken for a missing
  // id.
  expect([asked(), store.getNodeById(id)]).toEqual([[id], store.getRoot()]);
  proxy.rows = () => [{ id: '7', parentId: id }];
  proxy.answer();
  const fresh = store.getRoot().appendChild({});
  // The `'7'` of the server becomes the number 7, while `parentId` matches the id of the root
  // exactly, for loaded and for new nodes.
  expect([store.getNodeById(7).get('parentId'), fresh.get('parentId')]).toEqual([id, id]);
});

test('a load without a root makes one, with its options', () => {
  const { store, proxy, rows } = makeStore({ root: null });
  let called: any;
  store.load({ params: { a: 1 }, callback: (...args: any[]) => (called = args[2]) });
  // The root made for this load is the node that is read, and the parameters of the call go with
  // it.
  expect(proxy.waiting[0].initialConfig).toMatchObject({ id: 'root', params: { a: 1 } });
  proxy.answer();
  expect([called, rows(), store.getRoot().get('text')]).toEqual([true, 'a b', 'Root']);
});

test('a store that loads by itself does so once, and remote filters wait for it', async () => {
  // Waits long enough for work that the store puts off with a short timer.
  const soon = () => new Promise((done) => setTimeout(done, 5));
  for (const root of [null, {}]) {
    const { store, proxy, asked, rows } = makeStore({
      root,
      remoteFilter: true,
      autoLoad: { params: { a: 1 } },
    });
    await soon();
    expect([asked(), proxy.waiting[0].params]).toEqual([['root'], { a: 1 }]);
    store.filter({ property: 'id', value: 'a' });
    await soon();
    // The filter does not start a second read while the first one waits.
    expect(asked()).toEqual(['root']);
    proxy.answer();
    // Once the first is answered, the read with the filter follows by itself.
    expect([asked(), proxy.waiting[0].filters.length]).toEqual([['root'], 1]);
    proxy.answer();
    expect(rows()).toBe('a');
  }
});

test('a flat list becomes a tree, and nothing of it is lost', () => {
  const list = [
    { id: 3, parent: 2 },
    { id: 1, parent: null },
    { id: 2, parent: 1 },
    // Below a circle, in it, and below nobody.
    { id: 4, parent: 5 },
    { id: 5, parent: 6 },
    { id: 6, parent: 5 },
    { id: 7, parent: 99 },
  ];
  const store: any = new TreeStore({
    fields: ['id', 'parent'],
    parentIdProperty: 'parent',
    proxy: { type: 'memory', data: list },
    root: { expanded: true },
  });
  // Just the top level shows, that is 1, 5 and 7, because their folders are closed.
  expect(store.getCount()).toBe(3);
  const paths: string[] = [];
  store.getRoot().cascade((node: any) => void paths.push(`${node.getPath('id', '/')} ${node.getDepth()}`));
  // 5 and 6 name each other as parent. The circle is opened at 5, which goes below the root and
  // keeps 4 and 6. 7 goes there too, as its parent 99 does not exist.
  expect(paths).toEqual([
    '/root 0',
    '/root/1 1',
    '/root/1/2 2',
    '/root/1/2/3 3',
    '/root/5 1',
    '/root/5/4 2',
    '/root/5/6 2',
    '/root/7 1',
  ]);
  // The argument is the ancestor that is asked about, so this reads as 1 being above 3.
  expect(store.getNodeById(3).isAncestor(store.getNodeById(1))).toBe(true);
});

test('nodes come in the order of their index, or folders first, or sorted', () => {
  const make = (config?: object): any =>
    new TreeStore({
      fields: ['id', 'name'],
      proxy: {
        type: 'memory',
        data: [
          { id: 1, name: 'b', index: 2, leaf: true },
          { id: 2, name: 'c', index: 0, leaf: true },
          { id: 3, name: 'a', index: 1 },
        ],
      },
      root: { expanded: true },
      ...config,
    });
  // By index: 2 has 0, 3 has 1 and 1 has 2.
  expect(make().collect('id')).toEqual([2, 3, 1]);
  // Folders go first and the index decides within each group: 3 is the one folder, then come the
  // leaves 2 and 1.
  expect(make({ folderSort: true }).collect('id')).toEqual([3, 2, 1]);
  const store = make();
  store.sort('name', 'DESC');
  expect(store.collect('id')).toEqual([2, 1, 3]);
  store.setFolderSort(true);
  // The sort by name still holds among the leaves, c before b, but the folder goes ahead of both.
  expect(store.collect('id')).toEqual([3, 2, 1]);
});

const folders = [{ id: 1 }, { id: 2 }, { id: 3, parentId: 2 }];

test.each([
  ['the whole list', {}, folders.slice(0, 2), '1 2'],
  ['the whole list, flat', { parentIdProperty: 'parentId' }, folders, '1 2(3)'],
  [
    'the whole list, flat, with a new row',
    { parentIdProperty: 'parentId' },
    [...folders, { id: 4, parentId: 1 }, { id: 5 }],
    '1(4) 2(3)',
  ],
  ['rows that have ids of folders', {}, [{ id: 1 }, { id: 7 }], '1(7) 2'],
  ['a row that has the node in it', {}, [{ id: 7, children: [{ id: 1 }] }], '1(7) 2'],
])('an answer with %s takes no node out of its place', (_, config, answer, expected) => {
  // Silences the warning and counts it, since the test expects exactly one for each answer of this
  // kind.
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  let rows: any[] = 'parentIdProperty' in config ? folders : folders.slice(0, 2);
  const { store, proxy } = makeStore({ root: { expanded: true }, ...config });
  // Looks at `rows` when it is called, so assigning the variable later changes the next answer.
  proxy.rows = () => rows.map((row) => ({ ...row }));
  proxy.answer();
  rows = answer;
  // Node 1 asks for its children and gets rows that include itself or its neighbours. Taking these
  // at their word would put 1 into itself or pull 2 out of the root.
  store.getNodeById(1).expand();
  proxy.answer();
  // Writes children in brackets behind their parent, so `1(4) 2(3)` has 4 in 1 and 3 in 2.
  const show = (nodes: any[]): string =>
    nodes.map(({ id, childNodes }) => id + (childNodes.length ? `(${show(childNodes)})` : '')).join(' ');
  // Rows with new ids still find a place: 7 goes into 1, which has asked, and in the flat list 4
  // goes to the parent that it names.
  expect(show(store.getRoot().childNodes)).toBe(expected);
  expect([store.getNodeById(1).isExpanded(), warn.mock.calls.length]).toEqual([true, 1]);
  warn.mockRestore();
});
