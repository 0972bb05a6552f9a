/*
 * Checks what the tree's view draws: the state shown on rows, the sliding of rows that open or
 * close, and double clicks. While rows slide they sit in a wrapping element, so the tests look for
 * wraps to tell whether a slide is under way. They check once right after a call and again after
 * polling until the wraps are gone.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../src/grid/buffered/BufferedRenderer';
import { SlowProxy } from '../data/support/SlowProxy';
import { makeTree, makeTreeStore, nodeOf, part, rows, tree } from './support';

/** A tree whose rows slide, and the names of those that have come to rest. */
function makeSliding(text: string, options: object = {}) {
  // Buffered rendering is switched off because such a tree never slides. The options come last, so
  // a test can turn it on again.
  const panel = makeTree({
    root: tree(text),
    animate: true,
    bufferedRenderer: false,
    viewConfig: { expandDuration: 100, collapseDuration: 100 },
    ...options,
  });
  const rested: string[] = [];
  panel.on({
    afteritemexpand: (node: any, index: number, row: any) =>
      void rested.push(`${node.id} open ${index} ${row.tagName}`),
    afteritemcollapse: (node: any) => void rested.push(`${node.id} closed`),
  });
  const wraps = () => [...panel.view.el.dom.querySelectorAll('.w-tree-animator-wrap')] as HTMLElement[];
  return { panel, rested, wraps, view: panel.view };
}

test('rows tell the state of their nodes', () => {
  const proxy = new SlowProxy({ enablePaging: false });
  const root = { ...tree('a+(b) c(d)'), qtip: '<b>"all"</b>' };
  // Neither a leaf nor given children, so opening it has to ask the proxy, which never answers
  // here. That keeps the node loading and closed.
  root.children.push({ id: 'e', text: 'e' });
  const panel = makeTree({ store: makeTreeStore({ proxy, root }) });
  nodeOf(panel, 'e').expand();
  const describe = (id: string) => {
    const { ariaLevel, ariaExpanded, className, dataset } = panel.view.getRow(nodeOf(panel, id));
    // Joining turns a missing value into an empty text, as for the expanded state of the leaf d.
    return [ariaLevel, ariaExpanded, className.replaceAll('w-grid-', '').trim(), dataset.qtip].join(' | ');
  };
  expect(['root', 'a', 'd', 'e'].map(describe)).toEqual([
    // The tip takes it for markup, and shows a text.
    '1 | true | tree-node-expanded row | &lt;b&gt;&quot;all&quot;&lt;/b&gt;',
    '2 | false | row | ',
    '3 |  | tree-node-leaf row | ',
    '2 | false | tree-loading row | ',
  ]);
  // One node that loads is no reason for a mask over all.
  expect(panel.view.loadMask.isVisible()).toBe(false);
});

test('rows slide in and out, and mean nothing to the pointer meanwhile', async () => {
  const { panel, view, rested, wraps } = makeSliding('a+(b c) d');
  const a = nodeOf(panel, 'a');
  const clicks: string[] = [];
  panel.on('itemclick', (_view: any, node: any) => void clicks.push(node.id));
  view.toggle(a);
  // New rows count as rows of the view at once, while they are still sliding in.
  expect([rows(panel), wraps().length, rested]).toEqual(['root a b c d', 1, []]);
  part(panel, 'b').click();
  // Once is enough.
  view.toggle(a);
  await expect.poll(wraps).toEqual([]);
  expect([rows(panel), rested, clicks]).toEqual(['root a b c d', ['a open 1 TABLE'], []]);
  // The wrap is gone from between the rows, so they are direct neighbours again.
  expect(view.getNode(a).nextSibling).toBe(view.getNode(nodeOf(panel, 'b')));

  view.toggle(a);
  // Closing works the other way round: the rows leave the view's list at once, and only the wrap
  // still shows them.
  expect([rows(panel), wraps()[0]?.textContent]).toEqual(['root a d', 'bc']);
  await expect.poll(() => rested).toEqual(['a open 1 TABLE', 'a closed']);
  expect(wraps()).toEqual([]);
});

test('changes end what slides, and a refused toggle leaves nothing behind', async () => {
  const { panel, view, rested, wraps } = makeSliding('a+(b(c) d) e');
  const [a, b] = ['a', 'b'].map((id) => nodeOf(panel, id));
  view.expand(a);
  panel.store.sort('text', 'DESC');
  // Sorting ends the slide at once and still reports it. The index is that of a's own row after
  // sorting, behind root and e.
  expect([rows(panel), wraps(), rested]).toEqual(['root e a d b c', [], ['a open 2 TABLE']]);
  view.collapse(a);
  view.expand(a);
  // It was sliding out, at somebody's wish.
  expect(rows(panel)).toBe('root e a');
  await expect.poll(wraps).toEqual([]);
  a.expand();
  b.collapse();
  expect([rows(panel), wraps().length]).toEqual(['root e a d b', 1]);
  await expect.poll(wraps).toEqual([]);
  expect(rows(panel)).toBe('root e a d b');

  // The listener refuses just one collapse. If the view still took a for a node in motion
  // afterwards, the last collapse would be ignored.
  const refuse = panel.on('beforeitemcollapse', () => false, null, { destroyable: true });
  view.collapse(a);
  refuse.destroy();
  view.expand(a);
  view.collapse(a);
  expect(rows(panel)).toBe('root e a');
});

test('the focus stays where it is when rows come to rest', async () => {
  const { panel, wraps } = makeSliding('a+(b c)');
  panel.expandNode(nodeOf(panel, 'a'));
  panel.getNavigationModel().setPosition(nodeOf(panel, 'b'), 0);
  // Taking an element out of its wrap can cost it the focus in a browser, so the very same cell
  // must have it again at the end.
  const cell = document.activeElement;
  expect(wraps()[0]?.contains(cell)).toBe(true);
  await expect.poll(wraps).toEqual([]);
  expect(document.activeElement).toBe(cell);
});

test('a tree that draws only the rows in sight never slides; nodes beside an open one can close', () => {
  const { panel, wraps, rested } = makeSliding('a+(b) c(d)', { bufferedRenderer: true, singleExpand: true });
  panel.expandNode(nodeOf(panel, 'a'));
  // Nothing is polled: both events have fired by the time the call returns, with c closed before a
  // opens.
  expect([rows(panel), wraps(), rested]).toEqual(['root a b c', [], ['c closed', 'a open 1 TABLE']]);
});

test('a double click opens a node, unless it edits or means the check box', async () => {
  const root = tree('a+(b)');
  // A value for checked, even false, gives the node a check box.
  root.children[0].checked = false;
  const panel = makeTree({ root });
  await userEvent.dblClick(part(panel, 'a'));
  expect(rows(panel)).toBe('root a[ ]* b');
  await userEvent.dblClick(part(panel, 'a', 'checkbox'));
  // Two clicks tick the box and clear it again, and the node stays open.
  expect(rows(panel)).toBe('root a[ ]* b');
  // With a plug-in that edits on two clicks, a double click must no longer close the node.
  panel.view.editingPlugin = { clicksToEdit: 2 };
  await userEvent.dblClick(part(panel, 'a'));
  expect(rows(panel)).toBe('root a[ ]* b');
});
