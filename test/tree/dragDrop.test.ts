/*
 * Drags nodes with a real mouse within a tree, between trees and from a grid to a tree, and checks
 * the order, selection, boxes and saved changes that result. A drag goes through lift, which
 * presses and moves far enough to begin, then a move to the target and a release. The target row
 * and the height of the pointer on it decide whether nodes go before, after or into the target. If
 * the target's children aren't loaded, the drop waits for the proxy, so those tests answer it by
 * hand before they look at the rows.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { GridPanel, TextField } from '../../src';
import { Store } from '../../src/data';
import { findNext, findPosition, findTopmost } from '../../src/tree/dropPosition';
import { Journal } from '../data/support/Journal';
import { SlowProxy } from '../data/support/SlowProxy';
import { mouse } from '../support/pointer';
import { click, makeTree, makeTreeStore, nodeOf, part, rows, tree } from './support';

/** A tree whose nodes can be dragged, with such options of the plug-in. */
const makeDraggable = (text: string, plugin: object = {}, options: object = {}): any =>
  makeTree({
    root: tree(text),
    selModel: { mode: 'MULTI' },
    viewConfig: { plugins: [{ ptype: 'treeviewdragdrop', dragZone: { animRepair: false }, ...plugin }] },
    ...options,
  });

/** A point of a node's row: a share of its height from the upper edge. */
const at = (panel: any, id: string, share: number): [number, number] => {
  // Measures the row at the time of the call, so a point has to be taken anew once rows have
  // moved. A share of 0 is the upper edge and 0.5 the middle.
  const { left, top, height } = panel.view.getNode(nodeOf(panel, id)).getBoundingClientRect();
  return [left + 120, top + height * share];
};

/**
 * Relies on the drag and drop plug-in being the first one of the view; it holds both the dragZone
 * and the dropZone.
 */
const zones = ({ view }: any) => view.plugins[0];

/**
 * A press alone is no drag yet. The 12 pixels to the side start it while the pointer is still on
 * the same row.
 */
async function lift(panel: any, id: string, options?: object): Promise<void> {
  await mouse.press(at(panel, id, 0.4), options);
  const [x, y] = at(panel, id, 0.5);
  await mouse.move([x + 12, y]);
}

/** Drags a node, and those selected with it, to a place, and answers the rows. */
async function drag(panel: any, id: string, to: string, share: number, options?: object): Promise<string> {
  await lift(panel, id, options);
  // The move has to come first, because it is what tells the drop zone about the target; the
  // release only confirms it.
  await mouse.move(at(panel, to, share));
  await mouse.release(at(panel, to, share));
  return rows(panel).replaceAll('*', '');
}

function select(panel: any, ...ids: string[]): void {
  panel.getSelectionModel().select(ids.map((id) => nodeOf(panel, id)));
}

test('the place on a row says where nodes go', () => {
  const panel = makeTree('leaf open(x) closed+(y)');
  const places = (id: string, rules: object = {}) =>
    [0, 0.4, 0.6, 0.99]
      .map((share) =>
        findPosition(nodeOf(panel, id), share, { appendOnly: false, allowParentInserts: false, ...rules }),
      )
      .join(' ');
  // Four heights on one row. A leaf is split into halves, before and after. A closed folder takes
  // nodes in its middle part.
  expect(places('root')).toBe('append append append append');
  expect(places('leaf')).toBe('before before after after');
  expect(places('closed')).toBe('before append append after');
  // Right below an open node stands its first child, so its lower edge means append, unless
  // allowParentInserts asks for a place behind the whole branch.
  expect(places('open')).toBe('before append append append');
  expect(places('open', { allowParentInserts: true })).toBe('before append append after');
  expect(places('open', { appendOnly: true })).toBe('append append append append');
  // Nothing can be appended to a leaf, so there is no position; join writes each missing one as an
  // empty text, which leaves three blanks.
  expect(places('leaf', { appendOnly: true })).toBe('   ');

  const [leaf, open, x, closed] = ['leaf', 'open', 'x', 'closed'].map((id) => nodeOf(panel, id));
  // x goes along with open, its parent, and mustn't be moved a second time on its own.
  expect(findTopmost([x, leaf, open])).toEqual([leaf, open]);
  // Behind leaf comes open, but that is on the move itself, so the nodes go in front of closed.
  // For an append there is no next node, hence null.
  expect(findNext(leaf, 'after', [open])).toBe(closed);
  expect(findNext(leaf, 'append', [])).toBe(null);
});

test('nodes keep their order and their selection, and take along what is below them', async () => {
  const panel = makeDraggable('a b c d');
  select(panel, 'b', 'c');
  // Both already stand behind a, so this drop must leave the order as it is.
  expect(await drag(panel, 'b', 'a', 0.8)).toBe('root a b c d');
  expect(await drag(panel, 'b', 'd', 0.8)).toBe('root a d b c');
  // The rows are a d b c by now, and the upper part of a puts b and c in front, still in their
  // order.
  expect(await drag(panel, 'b', 'a', 0.2)).toBe('root b c a d');
  expect(rows(panel)).toBe('root b* c* a d');

  // b is selected too but lies below a. It has to stay its child rather than land beside it in c.
  const nested = makeDraggable('a(b) c+(d)');
  select(nested, 'a', 'b');
  expect(await drag(nested, 'a', 'c', 0.5)).toBe('root c d a b');
  expect(nodeOf(nested, 'b').parentNode.id).toBe('a');
  // Ctrl asks for a copy, but without allowCopy the nodes are moved all the same.
  expect(await drag(nested, 'a', 'c', 0.1, { ctrl: true })).toBe('root a b c d');
});

test('the source hears whether nodes can go there, and listeners have the last word', async () => {
  const panel = makeDraggable('a(b c) d e');
  const { dragZone, dropZone } = zones(panel);
  // Gives the status that the drag proxy shows and whether the line between rows is visible. The
  // indicator is made when it is first needed, so before that its part reads undefined.
  const status = async (id: string, share: number) => {
    await mouse.move(at(panel, id, share));
    return `${dragZone.proxy.dropStatus.replace(/w-(tree|dd)-drop-/, '')} ${dropZone.indicator?.isVisible()}`;
  };
  // This keeps nodes from going into e, but not from going next to it, as ok-below shows further
  // down.
  nodeOf(panel, 'e').set('allowDrop', false);
  await lift(panel, 'a');
  expect(dragZone.proxy.ghost.dom.textContent).toBe('a');
  // b lies below the dragged a, and a node can't go next to one of its own descendants.
  expect(await status('b', 0.3)).toBe('nodrop undefined');
  expect(await status('d', 0.3)).toBe('ok-between true');
  // The line stands one pixel above the row, so that it seems to lie between two rows.
  const { top } = dropZone.indicator.el.dom.getBoundingClientRect();
  expect(Math.round(top - at(panel, 'd', 0)[1])).toBe(-1);
  // For an append there is no line; the row that would receive the nodes is marked with a class
  // instead. Only one row may have it, and none once the pointer is at an edge.
  const receiver = () => document.querySelector('.w-tree-drop-receiver')?.textContent.trim();
  expect([await status('root', 0.5), receiver()]).toEqual(['ok-append false', 'root']);
  // Also when its row is drawn anew.
  nodeOf(panel, 'root').set('iconCls', 'w-icon-box');
  expect(receiver()).toBe('root');
  expect([await status('e', 0.9), receiver()]).toEqual(['ok-below true', undefined]);
  panel.view.on('nodedragover', (target: any) => target.id !== 'd');
  expect(await status('d', 0.3)).toBe('nodrop false');
  // A release on a refused target changes nothing, and the dragged node is still selected.
  await mouse.release(at(panel, 'd', 0.3));
  expect(panel.getSelection()).toEqual([nodeOf(panel, 'a')]);

  select(panel, 'a', 'd');
  await lift(panel, 'a');
  // One node shows its text at the pointer, several show their number.
  expect(dragZone.proxy.ghost.dom.textContent).toBe('2 selected nodes');
  await mouse.release(at(panel, 'a', 0.5));
  // Neither an expander nor a node that says no can be dragged.
  nodeOf(panel, 'd').set('allowDrag', false);
  expect(await drag(panel, 'd', 'a', 0.1)).toBe('root a b c d e');
  await mouse.press({ dom: part(panel, 'a', 'expander') });
  await mouse.move(at(panel, 'e', 0.9));
  // A press on the expander is meant for opening and closing, so it begins no drag even after a
  // long way.
  expect(dragZone.dragging).toBe(false);
  await mouse.release(at(panel, 'e', 0.9));
});

test('copies stand beside the nodes, which stay', async () => {
  const panel = makeDraggable('a(b) c', { allowCopy: true });
  // The child is copied along with a. The texts are the same, so the rows alone can't tell a copy
  // from its model.
  expect(await drag(panel, 'a', 'c', 0.8, { ctrl: true })).toBe('root a b c a b');
  // Six rows with six different ids: each copy has got one of its own.
  expect(new Set(panel.store.getRange().map(({ id }: any) => id)).size).toBe(6);
});

test('a closed node opens when the pointer rests on it', async () => {
  const panel = makeDraggable('a b+(c)', { expandDelay: 60 });
  // The pointer rests on the middle of b and isn't moved again, so it is the delay of 60
  // milliseconds that opens the node.
  await lift(panel, 'a');
  await mouse.move(at(panel, 'b', 0.5));
  await expect.poll(() => rows(panel)).toBe('root a* b c');
  await mouse.release(at(panel, 'c', 0.9));
  expect(rows(panel)).toBe('root b c a*');
});

test('with locked columns, nodes can be dragged by the cells that scroll, too', async () => {
  const panel = makeDraggable(
    'a b+(c)',
    { expandDelay: 60 },
    {
      columns: [
        { wtype: 'treecolumn', dataIndex: 'text', width: 100, locked: true },
        { dataIndex: 'id', width: 200 },
      ],
    },
  );
  // Only the scrolling half is used here, for the press as well as the target. The tree column
  // with its expanders is in the locked half.
  const { normalGrid } = panel;
  await lift(normalGrid, 'a');
  await mouse.move(at(normalGrid, 'b', 0.5));
  await expect.poll(() => nodeOf(panel, 'b').isExpanded()).toBe(true);
  // The row of c exists only since b was opened, so its place can't be measured earlier.
  await mouse.release(at(normalGrid, 'c', 0.9));
  expect(panel.store.collect('id')).toEqual(['root', 'b', 'c', 'a']);
});

test('what is dropped into a node waits for those that are there already', async () => {
  const proxy = new SlowProxy({
    enablePaging: false,
    data: ({ node }: any) => [{ id: `${node.id}1`, text: `${node.id}1`, leaf: true }],
  });
  const root = tree('a b');
  // c has neither children nor a leaf flag, so what is below it must first be asked of the proxy.
  root.children.push({ id: 'c', text: 'c' });
  const panel = makeDraggable('', {}, { store: makeTreeStore({ proxy, root }), root: null });
  // The request is still open, and until it is answered a stays where it was.
  expect(await drag(panel, 'a', 'c', 0.5)).toBe('root a b c');
  proxy.fail();
  // A node that lacks its own children mustn't count as loaded.
  expect([rows(panel).replace('*', ''), nodeOf(panel, 'c').isLoaded()]).toEqual(['root a b c', false]);
  // The failed load doesn't use up the attempt: the same drop can be made again and waits again.
  expect(await drag(panel, 'a', 'c', 0.5)).toBe('root a b c');
  nodeOf(panel, 'c').expand();
  proxy.answer();
  // The child from the proxy comes first and a behind it, as an append has to go after what was
  // there already.
  expect(rows(panel).replace('*', '')).toBe('root b c c1 a');
});

test('the boxes of folders fit the nodes that come and go', async () => {
  // Makes an open node with its box; without children it is a leaf. A value of 1 is the partly
  // checked state.
  const box = (text: string, checked: boolean | 1, ...children: object[]) => ({
    ...{ id: text, text, checked, children, leaf: !children.length, expanded: true },
  });
  const make = (...children: object[]) => {
    const propagation = { checkPropagation: 'both', triStateCheckbox: true };
    return makeDraggable('', {}, { root: { id: 'root', expanded: true, children }, ...propagation });
  };
  const panel = make(
    box('all', true, box('a', true)),
    box('some', 1, box('part', 1, box('b', true), box('c', false)), box('d', true)),
  );
  // all was checked and gets a partly checked child, so it becomes partly checked. some loses the
  // one child that wasn't whole, and with only d left it becomes checked. The root has no box and
  // goes unmarked.
  expect(await drag(panel, 'part', 'all', 0.5)).toBe('Root all[-] a[x] part[-] b[x] c[ ] some[x] d[x]');
  const other = make(box('e', true, box('f', true)));
  // What goes to another tree is missed here as well.
  await lift(panel, 'c');
  await mouse.move(at(other, 'f', 0.8));
  await mouse.release(at(other, 'f', 0.8));
  // With c gone, part has only b left and is checked, which makes all checked again. In the other
  // tree, c joins f below e, and e becomes partly checked.
  expect(rows(panel)).toBe('Root all[x] a[x] part[x] b[x] some[x] d[x]');
  expect(rows(other).replace('*', '')).toBe('Root e[-] f[x] c[ ]');
});

test('nodes go from tree to tree, and below all rows if that is wanted', async () => {
  const from = makeDraggable('a b(c)', {}, { height: 120 });
  const to = makeDraggable('d', { allowContainerDrops: true }, { height: 200 });
  const drops: string[] = [];
  to.on('drop', (_row: any, _data: any, target: any, position: string) =>
    drops.push(`${target.id} ${position}`),
  );
  // The id is changed after the first drawing, so from here on the row can only be found by the
  // new id, while its text stays d.
  nodeOf(to, 'd').set('id', 'e');
  await lift(from, 'b');
  // A point 20 pixels above the lower edge of the panel; at a height of 200 that is below the last
  // row.
  const below: [number, number] = [60, to.el.getBottom() - 20];
  await mouse.move(below);
  await mouse.release(below);
  // A drop on the empty space is told as an append to the root. b has brought c along, and both
  // are gone from the first tree.
  expect([rows(from), rows(to), drops]).toEqual(['root a', 'root d b c', ['root append']]);
  await click(to, 'b');
  expect(rows(to)).toBe('root d b* c');
});

test.each([
  ['the same address', true, [['update 1'], ['update 7']]],
  ['another address', false, [['update 1', 'destroy 7'], ['create new']]],
])(
  'a row of a grid becomes a node of a tree with %s, and may leave the grid',
  async (_, isSame, expected) => {
    // The proxies differ only in what isSameAs answers, and that decides whether the row is still
    // the same record for the server.
    const proxies = [0, 1].map(() => Object.assign(new Journal({}), { isSameAs: () => isSame }));
    const fields = ['id', 'text'];
    const store: any = new Store({ fields, proxy: proxies[0] });
    store.loadRecords([1, 7].map((id) => store.getModel().load({ id, text: `row ${id}` })));
    // A change of its own gives the grid something to save in both cases, so an update of 1 is
    // always expected.
    store.first().set('text', 'changed');
    const grid: any = new GridPanel({
      renderTo: document.body,
      width: 300,
      height: 120,
      store,
      columns: [{ dataIndex: 'text' }],
      viewConfig: { plugins: [{ ptype: 'gridviewdragdrop', ddGroup: 'all' }] },
    });
    const treeStore = makeTreeStore({ fields, proxy: proxies[1], root: tree('a b') });
    const panel = makeDraggable('', { ddGroup: 'all' }, { root: undefined, store: treeStore });
    // Index 1 is the second row, the record with the id 7.
    const row = grid.view.getNode(1).getBoundingClientRect();
    await mouse.press([row.left + 20, row.top + 10]);
    await mouse.move([row.left + 40, row.top + 14]);
    await mouse.move(at(panel, 'a', 0.9));
    await mouse.release(at(panel, 'a', 0.9));
    expect(rows(panel).replace('*', '')).toBe('root a row 7 b');
    // Dropping takes nothing out of the grid; the test removes the row itself afterwards.
    expect([store.getCount(), store.needsSync]).toEqual([2, true]);

    store.remove(store.getAt(1));
    const sent: string[][] = [[], []];
    const answerAll = () => {
      proxies.forEach((proxy, index) => {
        while (proxy.writes.length) {
          const [{ action }] = proxy.writes;
          // The state is read before the answer, as a created record gets its id, 50, from that
          // answer.
          const [{ phantom, id }] = proxy.writes[0].getRecords();
          sent[index]?.push(`${action} ${phantom ? 'new' : id}`);
          proxy.answer(action === 'create' ? [{ id: 50 }] : []);
        }
      });
    };
    store.sync();
    answerAll();
    treeStore.sync();
    answerAll();
    // By the time the second proxy is answered, the first one has had its turn, so another round
    // picks up what such an answer may set off there.
    answerAll();
    // At the same address the record lives on in the tree: it is updated there, and its removal
    // from the grid destroys nothing. At another address, it is new to the tree and gets created,
    // while the grid destroys its own 7.
    expect(sent).toEqual(expected);
    store.destroy();
  },
);

test('a drop is told when the nodes are in a folder that had to be read first', async () => {
  const proxy = new SlowProxy({
    enablePaging: false,
    data: ({ node }: any) => (node.id === 'r' ? ['a', 'b'] : []).map((id) => ({ id, text: id })),
  });
  // The first answer brings a and b. Both are folders that haven't been read, so a drop into b
  // needs a second one.
  const store = makeTreeStore({ proxy, root: { id: 'r', text: 'r', expanded: true } });
  const panel = makeDraggable('', {}, { store, root: null });
  proxy.answer();
  const drops: string[] = [];
  panel.on('drop', () => drops.push(nodeOf(panel, 'a').parentNode.id));
  await drag(panel, 'a', 'b', 0.5);
  // The mouse is up but b hasn't been read, so nobody may be told of a drop that hasn't happened
  // yet.
  expect(drops).toEqual([]);
  proxy.answer();
  // Lets pending promise callbacks run; the event comes in one of them, not within the answer
  // itself. By then the parent of a must already be b.
  await null;
  expect(drops).toEqual(['b']);
});

test('a folder that loads after a drop leaves the focus to those who are typing by then', async () => {
  const data = ({ node }: any) => [{ id: `${node.id}1`, text: `${node.id}1`, leaf: true }];
  const proxy = new SlowProxy({ enablePaging: false, data });
  const root = tree('a b');
  root.children.push({ id: 'c', text: 'c' });
  const panel = makeDraggable('', {}, { store: makeTreeStore({ proxy, root }), root: null });
  const note = new TextField({ renderTo: document.body });
  // The drop is made but not carried out; c still waits for its children while the field takes the
  // focus.
  await drag(panel, 'a', 'c', 0.5);
  await userEvent.click(note.inputEl.dom);
  await userEvent.keyboard('Sent ');
  proxy.answer();
  await userEvent.keyboard('today');
  // The answer comes between the two words. If the tree took the focus for the moved node, "today"
  // would go to the tree instead of the field.
  expect([rows(panel).replace('*', ''), note.getValue()]).toEqual(['root b c c1 a', 'Sent today']);
  note.destroy();
});
