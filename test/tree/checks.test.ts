/*
 * Follows the check boxes of tree nodes: how the boxes below a node combine, how a click spreads
 * up and down, and what is left of it after loads. Trees are written as texts such as 'a(b c) d',
 * with children in brackets. They are read back as rows in which [x] is checked, [ ] unchecked,
 * [-] partly checked and * selected. Where children come late, a SlowProxy holds the request until
 * the test answers it, so a node must be expanded and answered before its children can be clicked.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { combineChecks } from '../../src/tree/nodeChecks';
import { SlowProxy } from '../data/support/SlowProxy';
import { click, makeTree, makeTreeStore, nodeOf, rows, tree } from './support';

/** A tree whose nodes all have a check box. */
function makeChecked(text: string, options: object = {}): any {
  // Goes down through the children and gives each node a box; a leaf without children keeps them
  // undefined.
  const uncheck = (node: any): any => ({ ...node, checked: false, children: node.children?.map(uncheck) });
  return makeTree({ root: uncheck(tree(text)), ...options });
}

// All true gives true, and all false or null gives false. Any mixture is partial, and so is a
// single 1, since a partly checked child can't make its parent whole.
test.each([
  [[true, true], true],
  [[false, null], false],
  [[true, false], 'partial'],
  [[1], 'partial'],
  [[true, 1], 'partial'],
])('boxes %j below mean %s', (values, expected) => {
  const children = values.map((checked) => ({ data: { checked } }));
  // The second argument is the value for a partial result: 1 where boxes have three states, false
  // where they have two.
  expect(combineChecks(children, 1)).toBe(expected === 'partial' ? 1 : expected);
  expect(combineChecks(children, false)).toBe(expected === 'partial' ? false : expected);
});

test('cells say what their boxes show', async () => {
  const panel = makeChecked('a(b c)', { checkPropagation: 'both', triStateCheckbox: true });
  await click(panel, 'b', 'checkbox');
  const names = ['partly checked a', 'checked b', 'not checked c'];
  // Names match as parts of longer ones unless exact is set, so the states couldn't be told apart
  // reliably.
  expect(names.map((name) => page.getByRole('gridcell', { name, exact: true }).elements().length)).toEqual([
    1, 1, 1,
  ]);
});

test('checks go down and up as far as the panel wants', async () => {
  // Each run gets a tree of its own and destroys it, so that clicks never land on nodes of an
  // earlier run. The marks of the selection are taken out, as they would only repeat the last
  // click.
  const follow = async (options: object, ...ids: string[]) => {
    const panel = makeChecked('a(b c) d', options);
    for (const id of ids) {
      await click(panel, id, 'checkbox');
    }
    const result = rows(panel).replaceAll('*', '');
    panel.destroy();
    return result;
  };
  // The capital letter is on purpose part of the case: the option is read regardless of case.
  const both = { checkPropagation: 'Both' };
  expect(await follow({}, 'a')).toBe('root[ ] a[x] b[ ] c[ ] d[ ]');
  expect(await follow({ checkPropagation: 'down' }, 'a')).toBe('root[ ] a[x] b[x] c[x] d[ ]');
  expect(await follow({ checkPropagation: 'up' }, 'b', 'c')).toBe('root[ ] a[x] b[x] c[x] d[ ]');
  // Root checks all five boxes, then b is cleared. Without a third state, a and root fall back to
  // unchecked, while c and d stay checked.
  expect(await follow(both, 'root', 'b')).toBe('root[ ] a[ ] b[ ] c[x] d[x]');
  expect(await follow({ ...both, triStateCheckbox: true }, 'b')).toBe('root[-] a[-] b[x] c[ ] d[ ]');
  // A click on the partly checked a makes it whole, so c is checked as well.
  expect(await follow({ ...both, triStateCheckbox: true }, 'b', 'a')).toBe('root[-] a[x] b[x] c[x] d[ ]');
});

test('listeners can keep the value of a node, which those above it show', async () => {
  const panel = makeChecked('a(b(c d) e)', { checkPropagation: 'both', triStateCheckbox: true });
  const log: string[] = [];
  panel.on({
    beforecheckchange: (node: any) => node.id !== 'c',
    checkchange: (node: any, checked: unknown, event: any) =>
      void log.push(`${node.id} ${checked} ${event.type}`),
  });
  // c refuses the change, so b can only be partly checked, and so can a, although a was clicked to
  // be checked.
  await click(panel, 'a', 'checkbox');
  expect(rows(panel)).toBe('root[-] a[-]* b[-] c[ ] d[x] e[x]');
  // Children report before their parents: a node's final value is known only when those below it
  // are settled. b, a and root therefore arrive with 1.
  expect(log).toEqual(['d true click', 'b 1 click', 'e true click', 'a 1 click', 'root 1 click']);
  // Partly checked nodes count as checked here; only c is missing.
  const checked = panel.getChecked().map(({ id }: any) => id);
  expect(checked).toEqual(['root', 'a', 'b', 'd', 'e']);
});

test('a thousand boxes change in one batch', () => {
  const names = Array.from({ length: 1000 }, (_, index) => `n${index}`);
  const panel = makeChecked(names.join(' '), { checkPropagation: 'down' });
  let layouts = 0;
  panel.on('afterlayout', () => void layouts++);
  // The thousand nodes and their root change within one call, which may cost one layout at most.
  panel.view.setChecked(panel.getRootNode(), true);
  expect([panel.getChecked().length, layouts <= 1]).toEqual([1001, true]);
});

test('Enter and Space change the box, and a click on it can leave the selection alone', async () => {
  // With stopSelection, a click on the box selects nothing, but the arrow key still starts from
  // the clicked row.
  const columns = [{ wtype: 'treecolumn', dataIndex: 'text', stopSelection: true }];
  const panel = makeChecked('a b', { columns });
  await click(panel, 'a', 'checkbox');
  expect(rows(panel)).toBe('root[ ] a[x] b[ ]');
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(rows(panel)).toBe('root[ ] a[x] b[x]*');
  await userEvent.keyboard(' ');
  expect(rows(panel)).toBe('root[ ] a[x] b[ ]*');
  // Two changes bring b back to its first value, which leaves nothing to save.
  expect(nodeOf(panel, 'b').dirty).toBe(false);
});

test('what comes later takes the mark that its folder was given before', async () => {
  const proxy = new SlowProxy({
    enablePaging: false,
    // Ids grow by a digit per level: r1 has the children r11 and r12.
    data: ({ node }: any) =>
      ['1', '2'].map((name) => ({ id: node.id + name, text: node.id + name, checked: false })),
  });
  const store = makeTreeStore({ proxy, root: { id: 'r', text: 'r', expanded: true } });
  const panel = makeTree({ store, rootVisible: false, checkPropagation: 'both', triStateCheckbox: true });
  proxy.answer();
  await click(panel, 'r1', 'checkbox');
  // r1 was checked before its children were there. They arrive unchecked from the proxy, take its
  // mark and pass it on to r111 and r112. Nobody touched r2, so its children stay as they came.
  for (const id of ['r1', 'r11', 'r2']) {
    nodeOf(panel, id).expand();
    proxy.answer();
  }
  expect(rows(panel)).toBe('r1[x]* r11[x] r111[x] r112[x] r12[x] r2[ ] r21[ ] r22[ ]');
});

test('loading changes no box that nobody has touched', async () => {
  const boxes: Record<string, boolean> = { r1: true };
  const data = ({ node }: any) =>
    ['1', '2'].map((name) => ({
      id: node.id + name,
      text: node.id + name,
      checked: !!boxes[node.id + name],
    }));
  const proxy = new SlowProxy({ enablePaging: false, data });
  const fields = ['id', 'text', 'checked'];
  const store = makeTreeStore({ fields, proxy, root: { id: 'r', text: 'r', expanded: true } });
  const panel = makeTree({ store, rootVisible: false, checkPropagation: 'both', triStateCheckbox: true });
  const open = (id: string) => {
    nodeOf(panel, id).expand();
    proxy.answerAll();
  };
  proxy.answer();
  open('r1');
  // r1 comes checked and its children don't. Loading must neither even that out nor leave records
  // that look changed.
  expect([rows(panel), store.getUpdatedRecords()]).toEqual(['r1[x] r11[ ] r12[ ] r2[ ]', []]);
  const added = nodeOf(panel, 'r11').appendChild({ checked: false, leaf: true });
  panel.view.setChecked(added, true);
  open('r11');
  // r11 got its mark from below, through the added node, and not from a click. So r111 keeps the
  // value it was loaded with.
  expect([nodeOf(panel, 'r111').get('checked'), added.get('checked')]).toEqual([false, true]);
  nodeOf(panel, 'r11').remove();
  panel.checkPropagation = 'down';
  open('r2');
  await click(panel, 'r2', 'checkbox');
  // With propagation only going down, clearing r21 leaves r2 checked.
  await click(panel, 'r21', 'checkbox');
  store.reload({ keepsChanges: true });
  proxy.answerAll();
  store.load({ node: nodeOf(panel, 'r2'), keepsChanges: true });
  proxy.answerAll();
  // r21 was cleared after r2 had been checked, so neither reload may hand it the mark of r2 again.
  expect(rows(panel)).toBe('r1[-] r12[ ] r2[x] r21[ ]* r22[x]');
});
