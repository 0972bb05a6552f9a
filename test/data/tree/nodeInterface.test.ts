/*
 * Puts tree nodes through moves, fills, expansion, removal, saving and copying, mostly by way of a
 * `TreeStore`. Many tests start from the same small loaded tree, fetch nodes by id, act on them,
 * and compare the events, the shown rows and the lists of new, updated and removed nodes. Where
 * the order of saving matters, a `Journal` holds the writes, so that one batch is seen at a time
 * and the next follows when the test answers. Steps within a test build on each other, since they
 * share one store.
 */
import { expect, test } from 'vitest';
import { define } from '../../../src/core';
import { Model, NodeInterface, Store, TreeModel, TreeStore } from '../../../src/data';
import { Journal } from '../support/Journal';
import { SlowProxy } from '../support/SlowProxy';

/**
 * Gives both forms of a name, so that `append` yields `append` and `beforeappend`; `listen` then
 * puts `node` in front.
 */
const bubbled = ['append', 'insert', 'remove', 'move', 'expand', 'collapse', 'sort'].flatMap((name) => [
  name,
  `before${name}`,
]);

/** root > a (a1, a2), b; everything is loaded. */
function makeStore(config?: object): any {
  // `config` is spread last, so a `root` in it replaces the whole default tree and is not merged
  // with it. The empty `children` of b says that b is loaded and has nothing in it, which is not
  // the same as leaving `children` out.
  return new TreeStore({
    fields: ['id', 'name'],
    root: {
      id: 'root',
      expanded: true,
      children: [
        {
          id: 'a',
          expanded: true,
          children: [
            { id: 'a1', leaf: true },
            { id: 'a2', leaf: true },
          ],
        },
        { id: 'b', children: [] },
      ],
    },
    ...config,
  });
}

/**
 * Gives the ids of the rows that the store shows, so what lies in a closed folder is missing here
 * though the store still knows it by id.
 */
const rows = (store: any) => store.collect('id').join(' ');

function listen(store: any): string[] {
  const log: string[] = [];
  for (const name of bubbled) {
    store.on(`node${name}`, (...args: any[]) => {
      // Nodes become their ids and other objects `{}`, which lets a log be compared as plain text.
      // A `null` would show as `{}` too, because its `typeof` is `object`.
      const given = args.map((each) =>
        each?.isNode ? each.getId() : typeof each === 'object' ? '{}' : each,
      );
      log.push(`${name} ${given.join(' ')}`);
    });
  }
  return log;
}

test('moves tell both places, and anybody on the way up may forbid them', () => {
  const store = makeStore();
  const [a, b, a1, a2] = ['a', 'b', 'a1', 'a2'].map((id) => store.getNodeById(id));
  const log = listen(store);
  const removals: boolean[] = [];
  // `isMoving` has to be asked inside the event: once the move is over, it answers false.
  store.on('remove', (_store: any, records: any[], _index: number, isMove: boolean) =>
    removals.push(isMove && store.isMoving(records)),
  );
  // a2 is already the last child of a. The events before the move give index 2, the end of the
  // list with a2 still in it; those after it give 1, where a2 ends up.
  a.appendChild(a2);
  expect(log.splice(0)).toEqual([
    'beforeappend a a2',
    'beforemove a2 a a 2',
    'beforeremove a a2 true',
    'remove a a2 true {}',
    'append a a2 1',
    'move a2 a a 1',
  ]);
  b.insertBefore(a1, null);
  a.insertBefore(a1, a2);
  expect([log.at(-1), rows(store)]).toEqual(['move a1 b a 0 a2', 'a a1 a2 b']);
  // Three moves, but two removals of rows: the last one takes a1 out of b, which is closed, so no
  // row goes.
  expect([removals, store.isMoving()]).toEqual([[true, true], false]);
  // With `single`, a listener is gone after its one veto, and the next round meets no veto but its
  // own. After a refusal a1 must still be where it was, in the node and in the rows.
  for (const veto of ['beforeappend', 'beforemove', 'beforeremove']) {
    store.on(`node${veto}`, () => false, null, { single: true });
    expect(b.appendChild(a1)).toBe(false);
    expect([a1.parentNode, rows(store)]).toEqual([a, 'a a1 a2 b']);
  }
  // The vetoed attempts have left entries in the log, which would hide whether the next calls fire
  // anything.
  log.length = 0;
  // Impossible moves are refused before an event is fired: a into itself, a into its own child,
  // before a node that is not a child of a, and a1 before itself.
  expect([a.appendChild(a), a1.appendChild(a), a.insertBefore(a1, b), a.insertBefore(a1, a1)]).toEqual([
    false,
    false,
    false,
    false,
  ]);
  expect(log).toEqual([]);
});

test('nodes know what they are', () => {
  const store = makeStore();
  const [a, b, a1] = ['a', 'b', 'a1'].map((id) => store.getNodeById(id));
  // a has children to show, b is known to be empty, and a1 is a leaf.
  expect([a.isExpandable(), b.isExpandable(), a1.isExpandable()]).toEqual([true, false, false]);
  // Without an id the new node is a phantom. It says nothing of children, so it counts as
  // expandable, and b becomes expandable by having it.
  const fresh = b.appendChild({ name: 'new' });
  expect([fresh.isExpandable(), fresh.phantom, b.isExpandable()]).toEqual([true, true, true]);
  expect([a1.getPath(), a1.getPath('id', '>')]).toEqual(['/root/a/a1', '>root>a>a1']);
  expect([a.contains(a1), a1.isAncestor(store.getRoot()), a1.isVisible()]).toEqual([true, true, true]);
  a1.set('name', '1');
  // a1 is not a direct child of the root, so just the deep search finds it. The number 1 matches
  // although the name was set as text.
  expect([store.getRoot().findChild('name', 1), store.getRoot().findChild('name', 1, true)]).toEqual([
    null,
    a1,
  ]);
  expect([
    store.findNode('id', 'a1'),
    store.findNode('name', ''),
    store.findNode('name', 'NE', true, false),
  ]).toEqual([a1, null, fresh]);
  a.set('cls', 'x y');
  // From `x y`, toggling `y z` takes y away and adds z. Replacing x by z and q then must not give
  // z twice.
  a.toggleCls('y z');
  expect(a.get('cls')).toBe('x z');
  a.replaceCls('x', ['z', 'q']);
  expect(a.get('cls')).toBe('z q');
  // A leaf that gets a child turns into a folder, and one that counts as loaded.
  expect(a1.appendChild({ id: 'a11' }) && [a1.isLeaf(), a1.isLoaded()]).toEqual([false, true]);
});

test('a fill tells of the rows that came, and of the nodes that look different now', () => {
  const store = makeStore();
  const log: string[] = [];
  store.on({
    add: (_store: any, records: any[], index: number) => void log.push(`add ${index} ${records.length}`),
    update: (_store: any, record: any) => void log.push(record.getId()),
  });
  // a2 is closed, so its new children add no rows. It was a leaf until now, though, so its own row
  // has to be drawn again.
  store.getNodeById('a2').appendChild([{ id: 1 }, { id: 2 }]);
  expect(log.splice(0)).toEqual(['a2']);
  // The pattern lets through ids that do not start with `hidden`.
  store.filter({ property: 'id', value: /^(?!hidden)/ });
  store
    .getNodeById('a')
    .appendChild([{ id: 'hidden' }, { id: 3, expanded: true, children: [{ id: 4 }] }, { id: 5 }]);
  // The rows a, a1 and a2 come first, hence index 3. Of the four nodes in the call one is filtered
  // out, and 3, 4 and 5 arrive in a single event, with 4 in it because 3 is expanded.
  expect(log[0]).toBe('add 3 3');
  expect(rows(store)).toBe('a a1 a2 3 4 5 b');
});

test('expanding a hidden node opens the way to it, and collapsing may go deep', () => {
  const store = makeStore();
  const [root, a, b] = ['root', 'a', 'b'].map((id) => store.getNodeById(id));
  b.appendChild({ id: 'b1', children: [{ id: 'b11', leaf: true }] });
  const log = listen(store);
  // b is still closed here. The events before run from b1 up to b, and those after run back down,
  // so b is open by the time b1 reports that it is.
  store.getNodeById('b1').expand();
  expect([rows(store), log.splice(0)]).toEqual([
    'a a1 a2 b b1 b11',
    ['beforeexpand b1', 'beforeexpand b', 'expand b {}', 'expand b1 {}'],
  ]);
  let called = 0;
  const call = () => called++;
  b.collapse(true, call);
  // b is closed already, yet the callback runs, so a caller that waits for it is not left hanging.
  b.collapse(false, call);
  expect([called, rows(store), store.getNodeById('b1').isExpanded()]).toEqual([2, 'a a1 a2 b', false]);
  // One callback for the whole deep expansion, not one for each child: the count goes from 2 to 3.
  root.expandChildren(true, call);
  expect([called, rows(store)]).toEqual([3, 'a a1 a2 b b1 b11']);
  store.on('nodebeforeexpand', () => false);
  // The veto is on expanding alone, so a still collapses. The second call has nothing to do and
  // answers false.
  expect([a.collapse(), a.collapse(), b.collapse(true)]).toEqual([true, false, true]);
  // After a veto, and for a leaf.
  expect([a.expand(false, call), store.getNodeById('a1').expand(false, call)]).toEqual([false, false]);
  // Both refused expansions have called back as well, which takes the count from 3 to 5.
  expect([called, a.isExpanded()]).toEqual([5, false]);
});

test('saved nodes that go are remembered, until they are back or gone on the server too', () => {
  const store = makeStore();
  const [a, b, a1] = ['a', 'b', 'a1'].map((id) => store.getNodeById(id));
  const removed = () => store.removedNodes.map((node: any) => node.getId());
  a.removeChild(a1);
  // `removedFrom` is the row that a1 had in the store, 1, and not its place among the children of
  // a, which was 0.
  expect([removed(), a1.removedFrom, a1.data.lastParentId]).toEqual([['a1'], 1, 'a']);
  b.appendChild(a1);
  expect(removed()).toEqual([]);
  a.remove(false, true);
  // a2 goes with its parent and is remembered by itself. a1 is not, as it has moved to b before,
  // and b is closed, so a1 does not show.
  expect([removed(), rows(store), store.getNodeById('a2')]).toEqual([['a', 'a2'], 'b', null]);
  // A node that was never saved leaves nothing to destroy, so it must not turn up in the list
  // checked below.
  b.appendChild({ name: 'new' }).remove();
  // Without a proxy of its own it waits for the next save, too.
  a1.erase();
  expect(removed()).toEqual(['a', 'a2', 'a1']);
  // Plays the part of a successful answer for a and a1. a2 was not in that answer and goes on
  // waiting.
  store.onDestroyRecords([a, a1], null, true);
  expect(removed()).toEqual(['a2']);
  b.drop();
  expect(removed()).toEqual(['a2', 'b']);
  store.commitChanges();
  expect([removed(), store.getNewRecords(), store.getCount()]).toEqual([[], [], 0]);
});

test('new, moved and removed nodes are saved, and children follow the ids of their parents', () => {
  const store = makeStore();
  const proxy = new Journal({});
  const sent = () =>
    proxy.writes.map((each) => [each.action, ...each.getRecords().map((node: any) => node.get('name'))]);
  store.setProxy(proxy);
  const [a, b, a1] = ['a', 'b', 'a1'].map((id) => store.getNodeById(id));
  a.expand();
  b.expand();
  a.collapse();
  store.sort('id', 'DESC');
  // Expanding, collapsing and sorting change how the tree is shown, and must not leave anything to
  // save.
  expect([store.getUpdatedRecords(), store.getNewRecords(), store.needsSync]).toEqual([[], [], false]);
  const parent = b.appendChild({ name: 'parent' });
  const child = parent.appendChild({ name: 'child', leaf: true });
  a1.set('name', 'moved');
  b.appendChild(a1);
  a.remove();
  store.sync();
  // Just the parent goes out: the child cannot name its parent before the server has given that an
  // id.
  expect(sent()).toEqual([['create', 'parent']]);
  proxy.answer([{ id: 50 }]);
  // The answer turns the id of the parent into 50, which reaches `parentId` of the child before
  // the child is sent.
  expect([store.getNodeById(50), child.get('parentId')]).toEqual([parent, 50]);
  expect(sent()).toEqual([['create', 'child']]);
  proxy.answer([{ id: 51 }]);
  expect(sent()).toEqual([['update', 'moved']]);
  proxy.answer();
  // Destroying comes last, after a1 has been saved in its new place. Neither node has a name,
  // hence the two `undefined`.
  expect(sent()).toEqual([['destroy', undefined, undefined]]);
  // Children stand before their parent. a1 is missing because it was moved out of a before a was
  // removed.
  expect(proxy.writes[0].getRecords().map((node: any) => node.id)).toEqual(['a2', 'a']);
  proxy.answer();
  expect([store.removedNodes, store.needsSync]).toEqual([[], false]);
});

test.each([
  ['another tree', () => makeStore({ root: { id: 'other', expanded: true, children: [] } })],
  ['a list', () => new Store({ fields: ['id', 'name'] })],
])('what has gone from a folder to %s is saved before the folder is destroyed', (_, makeOther) => {
  const proxy = new Journal({});
  const [store, other]: any[] = [makeStore(), makeOther()];
  store.setProxy(proxy);
  // With one journal for both stores, the update of a1 shows up in the same queue whichever of
  // them sends it.
  other.setProxy(proxy);
  const [a, a1] = ['a', 'a1'].map((id) => store.getNodeById(id));
  if (other.isTreeStore) {
    other.getRoot().appendChild(a1);
  } else {
    // Unlike a tree, a list does not take the node from its parent here, so the test removes it
    // first.
    a1.remove();
    other.add(a1);
  }
  a.remove();
  store.sync();
  const sent = () =>
    proxy.writes.map((each) => [each.action, ...each.getRecords().map((node: any) => node.id)]);
  expect(sent()).toEqual([['update', 'a1']]);
  // Without a result the update of a1 does not count as saved. a2 can be destroyed all the same,
  // but a is held back, since on the server a1 may still be in it.
  proxy.answer(null);
  expect(sent()).toEqual([['destroy', 'a2']]);
  proxy.answer();
  expect([sent(), store.needsSync, a1.dirty]).toEqual([[], true, true]);
  // The second save sends a1 again. Once that is answered, nothing of a1 depends on a, and a may
  // go.
  store.sync();
  proxy.answer();
  expect([sent(), a1.dirty]).toEqual([[['destroy', 'a']], false]);
});

test('the order of nodes is saved where its field is', () => {
  const fields = ['id', { name: 'index', type: 'int', persist: true }];
  const children = ['a', 'b', 'c', 'd'].map((id) => ({ id, leaf: true }));
  const store = makeStore({ fields, root: { expanded: true, children } });
  const root = store.getRoot();
  const changed = () => store.getUpdatedRecords().map(({ id, data }: any) => `${id}${data.index}`);
  // The order becomes d, a, b, c, so all four have a new index.
  root.insertBefore(root.lastChild, root.firstChild);
  expect([changed(), store.needsSync]).toEqual([['a1', 'b2', 'c3', 'd0'], true]);
  // d goes back to the end. The indexes are again what they were at first, so there is nothing
  // left to save.
  root.appendChild(root.firstChild);
  expect(changed()).toEqual([]);
  root.insertBefore(root.childNodes[1], root.firstChild);
  expect(changed()).toEqual(['a1', 'b0']);
  store.commitChanges();
  // That is how they are shown for now.
  store.sort('id', 'DESC');
  expect(changed()).toEqual([]);
});

test('a tree is loaded without what another one has taken from it, as long as that has a say', () => {
  const proxy = new SlowProxy({ enablePaging: false, rows: () => [{ id: 'a' }, { id: 'b' }] });
  // The trees have different root ids but the same proxy, so both could hold a node for the same
  // row.
  const [store, other]: any[] = ['one', 'two'].map((id) => makeStore({ root: { id, children: [] }, proxy }));
  store.load();
  proxy.answer();
  other.getRoot().appendChild(store.getNodeById('a'));
  const reload = () => {
    store.reload();
    proxy.answer();
    return store.getRoot().childNodes.map(({ id }: any) => id);
  };
  // a now lives in the other tree, so the row that the server still gives for it is passed over.
  expect(reload()).toEqual(['b']);
  // A destroyed store no longer holds a, and the next answer brings it back here.
  other.destroy();
  expect(reload()).toEqual(['a', 'b']);
});

test('a folder that nodes have left unsaved is not erased by itself, but with the next save', () => {
  const proxy = new Journal({});
  // The proxy belongs to the model, so a node can send its own erasure without `sync`.
  const store = makeStore({ model: define(null, { extend: 'Dova.data.TreeModel', proxy }) });
  const [a, b, a1] = ['a', 'b', 'a1'].map((id) => store.getNodeById(id));
  const sent = () =>
    proxy.writes.map((each) => [each.action, ...each.getRecords().map((node: any) => node.id)]);
  b.expand();
  b.appendChild(a1);
  a.erase();
  // The row of a is gone, but nothing is sent: the server does not know yet that a1 has left the
  // folder.
  expect([sent(), rows(store)]).toEqual([[], 'b a1']);
  store.getRoot().appendChild(a);
  a.remove(true);
  store.sync();
  proxy.answer();
  // The first write has been answered and a1 is saved in b, so a2 and a go together, child first.
  expect(sent()).toEqual([['destroy', 'a2', 'a']]);
  store.getNodeById('b').erase();
  // b has no unsaved departures, so it is sent at once, with a1 in a write of its own. `slice(1)`
  // skips the write that still waits from before.
  expect(sent().slice(1)).toEqual([
    ['destroy', 'b'],
    ['destroy', 'a1'],
  ]);
});

test('the tree is one with its root', () => {
  const store = makeStore({ rootVisible: true });
  const other = makeStore({ root: { expanded: true, children: [] } });
  const { root } = store;
  const log: any[] = [];
  store.on('rootchange', (next: any, old: any) => log.push([next?.getId(), old?.getId()]));
  // A root can be taken like other nodes. Its old store is left without root and rows, and tells
  // so with an undefined new root.
  other.getRoot().appendChild(root);
  expect([log, store.getRoot(), store.getCount(), rows(other)]).toEqual([
    [[undefined, 'root']],
    null,
    0,
    'root a a1 a2 b',
  ]);
  store.setRoot({ id: 'r', children: [{ id: 1, leaf: true }] });
  expect([rows(store), store.getRoot().get('text')]).toEqual(['r', 'Root']);
  const refused = new (store.getModel())({ id: 'no' });
  refused.on('beforeappend', () => false);
  store.setRoot(refused);
  // The old root is gone although the new one refused, and the refused node belongs to no store.
  expect([store.getRoot(), store.getCount(), refused.getTreeStore()]).toEqual([null, 0, undefined]);
  store.setRoot({ id: 'again', expanded: true, children: [{ id: 1 }] });
  expect(rows(store)).toBe('again 1');
});

test('an id that changes takes the children along', () => {
  const store = makeStore();
  const a = store.getNodeById('a');
  a.set('id', 'z');
  // The node is found under its new id and no longer under the old one, and `parentId` of its
  // children follows.
  expect([store.getNodeById('z'), store.getNodeById('a'), a.firstChild.get('parentId')]).toEqual([
    a,
    null,
    'z',
  ]);
  expect(rows(store)).toBe('z a1 a2 b');
});

test('any record class can be one of nodes, and copies and data go as deep as asked', () => {
  const Task: any = define('Test.Task', {
    extend: Model,
    fields: ['id', 'title'],
    double() {
      return this.get('title') + this.get('title');
    },
  });
  NodeInterface.decorate(Task);
  // Decorating again, now by name, must change nothing, since the class already has what nodes
  // need.
  NodeInterface.decorate('Test.Task');
  const task = new Task({ id: 1, title: 'x' });
  task.appendChild([{ id: 2, title: 'y' }, new Task({ id: 3, title: 'z' })]);
  // The child given as plain data has `double` too, so it was made with the class of its parent.
  expect(task.childNodes.map((node: any) => node.double())).toEqual(['yy', 'zz']);
  expect(task.copy(9).childNodes.length).toBe(0);
  const copy = task.copy(9, true);
  expect([copy.getId(), copy.childNodes.length, copy.firstChild.get('title')]).toEqual([9, 2, 'y']);
  // The id that was passed goes to the top of the copy. Copied children get ids of their own and
  // do not clash with the originals.
  expect(copy.firstChild.getId()).not.toBe(2);
  expect(new TreeModel({}).get('text')).toBe('');
});

test('what a model says of its fields holds for nodes, too, and what it lacks is added', () => {
  const inline: any = new TreeStore({
    fields: ['id', 'visible'],
    root: { expanded: true, children: [{ id: 1 }] },
  });
  // A field that the application happens to call `visible` has no value here, and the node is
  // shown nevertheless.
  expect(inline.getCount()).toBe(1);
  const model: any = define(null, {
    extend: 'Dova.data.Model',
    fields: [
      { name: 'id', type: 'int' },
      { name: 'text', mapping: 'title' },
      { name: 'parentId', type: 'int' },
      'checked',
      'visible',
    ],
  });
  const names = () => model.getFields().map(({ name }: any) => name);
  const own = names();
  const proxy = new SlowProxy({ enablePaging: false, data: [{ id: 1, title: 'a', leaf: true }] });
  const store: any = new TreeStore({ model, proxy, root: { expanded: true } });
  proxy.answer();
  const node = store.getAt(0);
  // `text` is read from `title` by its mapping. `parentId` keeps the text `root` although the
  // model declares the field as a number.
  expect([node.get('text'), node.get('parentId'), node.get('checked')]).toEqual(['a', 'root', null]);
  node.set('text', 'b');
  // What is written is the id and the changed field, under the name of the field and not that of
  // its mapping.
  expect(proxy.getWriter().getRecordData(node)).toEqual({ id: 1, text: 'b' });
  // Fields that a tree needs are added behind those of the model, whose order stays as it was.
  expect(names().slice(0, own.length)).toEqual(own);
});
