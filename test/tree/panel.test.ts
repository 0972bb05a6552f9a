/*
 * Checks the tree panel together with its store: defaults, the handing over of roots and stores,
 * events, opening and closing in bulk, paths, and loading. Trees come from short texts, where a
 * plus marks a closed folder, and are compared as the text of their visible rows, with a star for
 * selected ones. Where loading matters, a proxy holds its requests until the test answers them, so
 * that the state between request and answer can be checked. The order of answers and calls is
 * therefore part of each test.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { SlowProxy } from '../data/support/SlowProxy';
import { listen } from '../grid/support';
import { makeTree, makeTreeStore, nodeOf, part, rows, tree } from './support';

/**
 * Other classes of the panel are left out, but the order of those that remain counts in the
 * comparisons.
 */
const classesOf = ({ el }: any) =>
  [...el.dom.classList].filter((name: string) => /tree|autowidth/.test(name)).join(' ');

test('without columns a tree has one for the texts, and no headers unless it is told', () => {
  const panel = makeTree('a(b) c');
  expect(rows(panel)).toBe('root a b c');
  expect(classesOf(panel)).toBe('w-tree-panel w-tree-lines w-autowidth-table');
  expect([panel.headerCt.getHeight(), panel.getColumns()[0].text]).toEqual([0, null]);
  const named = makeTree({ root: tree('a'), hideHeaders: true, useArrows: true });
  // Asking for hidden headers outright still gives the default column a name, though nothing of it
  // shows.
  expect([named.headerCt.getHeight(), named.getColumns()[0].text]).toEqual([0, 'Name']);
  expect(classesOf(named)).toBe('w-tree-panel w-tree-arrows w-autowidth-table');
  const columns: any = [{ wtype: 'treecolumn', dataIndex: 'text', text: 'Place' }];
  const plain = makeTree({ root: tree('a'), lines: false, columns });
  expect(plain.headerCt.getHeight()).toBeGreaterThan(0);
  expect(classesOf(plain)).toBe('w-tree-panel w-tree-no-lines');
});

test('a root without a row opens by itself, unless its store is told not to load', () => {
  const closed = { ...tree('a(b)'), expanded: false };
  const panel = makeTree({ root: closed, rootVisible: false });
  expect(rows(panel)).toBe('a b');
  panel.setRoot({ ...tree('c'), id: 'other', expanded: false });
  expect(rows(panel)).toBe('c');

  const asked = (options: object) => {
    // The proxy never answers here, so the number of waiting requests tells how often the store
    // was asked to load.
    const proxy = new SlowProxy({ enablePaging: false });
    const store = makeTreeStore({ proxy, root: { id: 'root' }, ...options });
    makeTree({ store, rootVisible: false });
    return proxy.waiting.length;
  };
  expect([asked({}), asked({ autoLoad: true }), asked({ autoLoad: false })]).toEqual([1, 1, 0]);
});

test('a root is set into a store that is given, once', () => {
  // The store remembers removed nodes, so a root that was set twice would leave traces in that
  // list. The two values of folderSort differ on purpose: b stands before a only if the panel's
  // value reaches the store.
  const store = makeTreeStore({ trackRemoved: true, folderSort: false });
  const panel = makeTree({ store, root: tree('a b(c)'), folderSort: true });
  const root = panel.getRootNode();
  // The panel's own root option is null once the store has it. That is why a second panel that
  // gets the same store and this option leaves the root alone.
  expect([rows(panel), store.ownerTree, panel.root]).toEqual(['root b c a', panel, null]);
  // What the halves of a locked panel do with the options that they get.
  makeTree({ store, root: panel.root });
  expect([store.getRoot(), store.getRawRemovedRecords()]).toEqual([root, []]);
  expect(() => makeTree({ store: 'nowhere' })).toThrow('nowhere');
});

test('a store can take the place of another, which is then left alone', () => {
  const panel = makeTree({ root: tree('a(b)'), singleExpand: true });
  const own = panel.store;
  const store = makeTreeStore({ root: tree('c+(d)') });
  const log: string[] = [];
  panel.on({ itemexpand: (node: any) => void log.push(node.id), load: () => void log.push('load') });
  panel.setStore(store);
  // The store that the panel made for itself is destroyed when another takes its place, and the
  // new one takes over singleExpand from the panel.
  expect([rows(panel), own.destroyed, store.singleExpand]).toEqual(['root c', true, true]);
  nodeOf(panel, 'c').expand();
  expect([rows(panel), log]).toEqual(['root c d', ['c']]);
  panel.setStore(null);
  // A panel without a store falls back to an empty tree with a root named "Root". The store that
  // was given loses its ties to the panel but goes on working, as the next call on its node needs.
  expect([rows(panel), store.ownerTree, store.singleExpand]).toEqual(['Root', null, null]);
  nodeOf({ store }, 'c').collapse();
  expect(log).toEqual(['c']);
});

test('the panel tells what happens to its nodes, and listeners can be against it', () => {
  const panel = makeTree('a(b) c+(d)');
  const log: string[] = [];
  // Nodes are told by their ids. The last argument of a removal has no id, so the parent that it
  // names stands for it; flags and indexes are turned into text.
  const describe = (each: any) => each?.id ?? each?.parentNode?.id ?? String(each);
  for (const name of ['itemexpand', 'itemcollapse', 'itemappend', 'iteminsert', 'itemmove', 'itemremove']) {
    panel.on(name, (...args: any[]) => void log.push([name, ...args.map(describe)].join(' ')));
  }
  const [a, b, c] = ['a', 'b', 'c'].map((id) => nodeOf(panel, id));
  c.expand();
  a.collapse();
  // Moving b takes three events in this order: removal from a with true for a move, insertion
  // before d, and the move itself with old parent, new parent and index 0.
  c.insertBefore(b, c.firstChild);
  c.appendChild({ id: 'e', text: 'e' });
  b.remove();
  expect(log).toEqual([
    'itemexpand c',
    'itemcollapse a',
    'itemremove a b true a',
    'iteminsert c b d',
    'itemmove b a c 0',
    'itemappend c e 2',
    'itemremove c b false c',
  ]);
  // A listener that returns false stops the action, so c stays open and keeps its first child.
  panel.on({ beforeitemcollapse: () => false, beforeitemremove: () => false });
  c.collapse();
  c.firstChild.remove();
  expect(rows(panel)).toBe('root a c d e');
});

test('all nodes open and close, but for a root that has no row', () => {
  const panel = makeTree({ root: tree('a+(b+(c)) d+(e)'), rootVisible: false });
  const called: string[] = [];
  panel.expandAll(() => called.push('open'));
  expect(rows(panel)).toBe('a b c d e');
  // A hidden root has to stay open, or no row would be left.
  panel.collapseAll(() => called.push('closed'));
  expect([rows(panel), called]).toEqual(['a d', ['open', 'closed']]);
  // Without a scope the callback runs with the panel as its this, so it can't be an arrow
  // function. The false opens a alone: b shows, but c stays hidden.
  panel.expandNode(nodeOf(panel, 'a'), false, function (this: any) {
    called.push(this.wtype);
  });
  expect([rows(panel), called.at(-1)]).toEqual(['a b d', 'treepanel']);
});

test('however many nodes open or close, the rows are drawn once', () => {
  for (const rootVisible of [true, false]) {
    const panel = makeTree({ root: tree('a+(b+(c)) d+(e) f+(g)'), rootVisible });
    const log: string[] = [];
    for (const name of ['add', 'remove', 'refresh']) {
      panel.store.on(name, () => log.push(name));
    }
    panel.expandAll();
    // Emptying the log while reading it lets each step count only its own events.
    expect([rows(panel).replace('root ', ''), log.splice(0)]).toEqual(['a b c d e f g', ['refresh']]);
    panel.collapseAll();
    // Under a visible root all rows below it go in one removal. A hidden root stays open and its
    // top nodes remain, so the rows are refreshed instead.
    expect(log.splice(0)).toEqual([rootVisible ? 'remove' : 'refresh']);
    // Only a visible root was closed, and opening it is not what the test counts, so its events
    // are thrown away.
    panel.getRootNode().expand();
    log.splice(0);
    panel.getRootNode().expandChildren();
    expect([rows(panel).replace('root ', ''), log]).toEqual(['a b d e f g', ['refresh']]);
  }
});

test('paths lead to nodes, whose callers hear of it once', () => {
  const text = 'a+(b+(c)) 7+(d)';
  // Each call gets a tree of its own, as a path leaves folders open. The result is one flat list:
  // the rows, then success, node id and whether the row given is that node's, then the ids
  // selected. A second call of the callback would make the list longer and fail the test.
  const follow = (method: string, ...args: any[]) => {
    const panel = makeTree({ root: tree(text) });
    const calls: unknown[] = [];
    const callback = (success: boolean, node: any, row: any) =>
      calls.push(success, node?.id, row === (node ? panel.view.getRow(node) : null));
    const [path, options] = args;
    panel[method](path, { ...options, callback });
    const selected = panel.getSelection().map((node: any) => node.id);
    const result = [rows(panel), ...calls, ...selected];
    panel.destroy();
    return result;
  };
  const closed = 'root a 7';
  // The last node of the path is opened too, which is why c shows.
  expect(follow('expandPath', '/root/a/b')).toEqual(['root a b c 7', true, 'b', true]);
  expect(follow('expandPath', '/root/a/b/c', { select: true })).toEqual([
    'root a b c* 7',
    true,
    'c',
    true,
    'c',
  ]);
  expect(follow('expandPath', 'a|b', { separator: '|', field: 'text' })).toEqual([
    'root a b c 7',
    true,
    'b',
    true,
  ]);
  expect(follow('expandPath', '/other/a')).toEqual([closed, false, 'root', true]);
  // A path that breaks off reports the last node it reached: a is found and opened, x isn't there,
  // so the callback gets false and a.
  expect(follow('expandPath', 'a/x')).toEqual(['root a b 7', false, 'a', true]);
  expect(follow('expandPath', '')).toEqual([closed, false, undefined, true]);
  // Here only the folders above the node are opened, in contrast to expandPath.
  expect(follow('ensureVisible', '/root/7/d')).toEqual(['root a 7 d', true, 'd', true]);
  // All that is closed above it.
  expect(follow('ensureVisible', 'c')).toEqual(['root a b c 7', true, 'c', true]);
  expect(follow('ensureVisible', '/root/a/x')).toEqual(['root a b 7', false, 'a', true]);
});

test('a path waits for nodes on their way, and ends where a listener keeps one closed', () => {
  const proxy = new SlowProxy({
    enablePaging: false,
    data: ({ node }: any) => [{ id: `${node.id}1` }, { id: `${node.id}2`, leaf: true }],
  });
  const panel = makeTree({ store: makeTreeStore({ proxy, root: { id: 'r', text: 'r' } }) });
  const calls: unknown[] = [];
  // Three folders lie above r112, and each is asked for only when the one before it has arrived:
  // r, r1, then r11. After two answers the callback must still be silent.
  panel.selectPath('/r/r1/r11/r112', null, null, (success: boolean, node: any) =>
    calls.push(success, node.id),
  );
  proxy.answer();
  proxy.answer();
  expect(calls).toEqual([]);
  proxy.answer();
  expect([calls, panel.getSelection()[0].id]).toEqual([[true, 'r112'], 'r112']);
  panel.on('beforeitemexpand', () => false);
  panel.collapseAll();
  // The root was closed by collapseAll and may not open again, so the path ends at r without
  // success.
  panel.expandPath('/r/r1', { callback: (success: boolean, node: any) => calls.push(success, node.id) });
  expect(calls).toEqual([true, 'r112', false, 'r']);
});

test('nodes stay selected while the branches that they are in load again, unless they are gone', () => {
  const gone = new Set<string>();
  const proxy = new SlowProxy({
    enablePaging: false,
    // Ids in the set are left out of later answers, as if the server had deleted these records.
    data: ({ node }: any) => [{ id: `${node.id}1` }, { id: `${node.id}2` }].filter(({ id }) => !gone.has(id)),
  });
  const panel = makeTree({
    store: makeTreeStore({ proxy, root: { id: 'r', text: 'r' } }),
    selModel: { mode: 'MULTI' } as never,
  });
  const { store } = panel;
  const selected = () => panel.getSelection().map(({ id }: any) => id);
  panel.expandPath('/r/r1');
  proxy.answerAll();
  panel.getSelectionModel().select([nodeOf(panel, 'r11'), nodeOf(panel, 'r12'), nodeOf(panel, 'r2')]);
  const changes = listen(panel, ['selectionchange']);
  store.load();
  proxy.answerAll();
  store.load({ node: nodeOf(panel, 'r1') });
  proxy.answerAll();
  // Loading makes no difference to the selection and fires no selectionchange, whether the whole
  // tree or one branch is read.
  expect([selected(), changes]).toEqual([['r11', 'r12', 'r2'], []]);
  gone.add('r11').add('r2');
  store.load();
  proxy.answerAll();
  expect(selected()).toEqual(['r12']);
});

test('a closed folder that loads can still be opened', () => {
  const proxy = new SlowProxy({
    enablePaging: false,
    data: ({ node }: any) => [{ id: `${node.id}1`, text: `${node.id}1` }],
  });
  const panel = makeTree({ store: makeTreeStore({ proxy, root: { id: 'r', text: 'r', expanded: true } }) });
  proxy.answer();
  // The second answer takes the place of the first.
  for (const _ of [1, 2]) {
    // Loading a closed folder doesn't open it, but its row must still have an expander.
    panel.store.load({ node: nodeOf(panel, 'r1') });
    proxy.answer();
    expect(panel.view.getNode(nodeOf(panel, 'r1')).querySelector('.w-tree-expander')).not.toBeNull();
  }
});

test('open folders stand while they are read again one by one, with the place and what is typed', async () => {
  let version = 1;
  // The version in each text shows which reading a row comes from. From the second version on, r1
  // has r10 and r12 instead of four children, so rows above the edited one disappear.
  const data = ({ node }: any) =>
    (node.id === 'r1' && version > 1 ? ['0', '2'] : ['1', '2', '3', '4']).map((name) => ({
      id: node.id + name,
      text: `${node.id}${name}.${version}`,
    }));
  const proxy = new SlowProxy({ enablePaging: false, data });
  const store = makeTreeStore({ proxy, root: { id: 'r', text: 'r', expanded: true } });
  const panel = makeTree({
    store,
    rootVisible: false,
    height: 120,
    plugins: [{ ptype: 'cellediting' }],
    columns: [{ wtype: 'treecolumn', dataIndex: 'text', text: 'Name', width: 200, editor: 'textfield' }],
  });
  proxy.answer();
  // Three open folders of four nodes each and four at the top make 16 rows.
  for (const id of ['r1', 'r3', 'r32']) {
    nodeOf(panel, id).expand();
    proxy.answer();
  }
  const { view } = panel;
  view.setScrollY(150);
  // The row may not be drawn until the view has caught up with the scrolling.
  await vi.waitFor(() => expect(view.getNode(nodeOf(panel, 'r323'))).not.toBeNull());
  await userEvent.dblClick(part(panel, 'r323'));
  await userEvent.keyboard('{End} half');
  // Taken after the editor is open, since clicking and focusing may scroll too.
  const place = view.getScrollY();
  const seen: unknown[] = [];
  version = 2;
  store.reload({ keepsChanges: true });
  // Answers one request at a time and notes what a user would see after each.
  while (proxy.waiting.length) {
    const asked = proxy.waiting.map(({ node }: any) => node.id).join();
    proxy.answer();
    seen.push([
      asked,
      store.getCount(),
      view.getScrollY(),
      (document.activeElement as HTMLInputElement).value,
    ]);
  }
  const typed = 'r323.1 half';
  expect(place).toBeGreaterThan(0);
  // The first answer leaves all 16 rows, because open folders keep their old children until their
  // own answer comes. The second replaces four children of r1 by two, which makes 14. Scroll
  // position and typed text stay the same throughout.
  expect(seen).toEqual([
    ['r', 16, place, typed],
    ['r1', 14, place, typed],
    ['r3', 14, place, typed],
    ['r32', 14, place, typed],
  ]);
  expect(store.collect('text').join(' ')).toBe(
    'r1.2 r10.2 r12.2 r2.2 r3.2 r31.2 r32.2 r321.2 r322.2 r323.2 r324.2 r33.2 r34.2 r4.2',
  );

  // One that people close meanwhile stays closed, though folders in it are still to be read.
  await userEvent.keyboard('{Escape}');
  store.reload({ keepsChanges: true });
  proxy.answer();
  nodeOf(panel, 'r3').collapse();
  while (proxy.waiting.length) {
    proxy.answer();
  }
  expect(store.collect('id').join(' ')).toBe('r1 r10 r12 r2 r3 r4');
});

test('the nodes of a hidden root are there once the application has loaded them', () => {
  const proxy = new SlowProxy({ enablePaging: false, data: [{ id: 'a', text: 'a', leaf: true }] });
  const store = makeTreeStore({ autoLoad: false, fields: ['text'], proxy });
  const panel = makeTree({ store, rootVisible: false });
  // With autoLoad off the hidden root must not ask for its nodes by itself; the answer to the
  // later load has to show them without another call.
  expect(proxy.waiting).toEqual([]);
  store.load();
  proxy.answer();
  expect(rows(panel)).toBe('a');
});
