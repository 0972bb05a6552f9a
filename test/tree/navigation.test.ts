/*
 * Checks how the keyboard and clicks on expanders move through a tree, with real input in a
 * browser. Each test makes a tree, clicks a node to give it the focus, then compares the focused
 * node and the visible rows. Steps build on one another: the tree isn't reset between key presses,
 * so their order matters.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { focusIn } from '../grid/focus';
import { click, makeTree, nodeOf, rows, tree } from './support';

/** Presses keys, and tells where the focus has to be and which rows there are. */
async function press(panel: any, steps: readonly (readonly [keys: string, focus: string, rows?: string])[]) {
  // Only the first word of what has the focus counts, which is the node's id; a column may follow,
  // as in "a id". A step without rows compares undefined with itself, so it checks the focus
  // alone. The keys serve as the message and tell which step failed.
  for (const [keys, focus, expected] of steps) {
    await userEvent.keyboard(keys);
    const [id] = focusIn(panel).split(' ');
    expect([id, expected ? rows(panel).replace('*', '') : undefined], keys).toEqual([focus, expected]);
  }
}

test('Left and Right close and open nodes, and lead from one to another', async () => {
  const panel = makeTree({ root: tree('a+(b c) d'), rootVisible: false });
  await click(panel, 'a');
  await press(panel, [
    ['{ArrowRight}', 'a', 'a b c d'],
    ['{ArrowRight}', 'b'],
    ['{ArrowRight}', 'b'],
    ['{ArrowDown}{ArrowLeft}', 'a', 'a b c d'],
    ['{ArrowLeft}', 'a', 'a d'],
    // The root can't have the focus.
    ['{ArrowLeft}', 'a', 'a d'],
  ]);
});

test('between cells they move, unless Ctrl is held', async () => {
  const columns = (more: object): any => [
    { wtype: 'treecolumn', dataIndex: 'text', itemId: 'text' },
    { dataIndex: 'id', itemId: 'id', ...more },
  ];
  const panel = makeTree({ root: tree('a(b) c'), columns: columns({}) });
  await click(panel, 'a');
  await userEvent.keyboard('{ArrowRight}');
  expect(focusIn(panel)).toBe('a id');
  // In the third step the plain Left must not close the node: if it did, the Left with Ctrl would
  // find it closed already.
  await press(panel, [
    ['{Control>}{ArrowRight}{/Control}', 'b'],
    ['{Control>}{ArrowLeft}{/Control}', 'a', 'root a b c'],
    ['{ArrowLeft}{Control>}{ArrowLeft}{/Control}', 'a', 'root a c'],
    ['{Control>}{ArrowRight}{/Control}', 'a', 'root a b c'],
  ]);
  // A column of boxes that select rows leaves it a tree.
  const boxed = makeTree({ root: tree('a(b) c'), columns: columns({ cellFocusable: false }) });
  await click(boxed, 'a');
  await press(boxed, [['{ArrowLeft}', 'a', 'root a c']]);
});

test('an asterisk opens all nodes, a click on an expander one, or with Ctrl all below it', async () => {
  const panel = makeTree('a+(b+(c)) d+(e)');
  const log: string[] = [];
  panel.on({
    itemclick: () => void log.push('itemclick'),
    rowclick: () => void log.push('rowclick'),
    select: () => void log.push('select'),
  });
  await click(panel, 'd', 'expander');
  expect([rows(panel), focusIn(panel).split(' ')[0], log]).toEqual(['root a d e', 'd', []]);
  await userEvent.keyboard('{Control>}');
  await click(panel, 'a', 'expander');
  await userEvent.keyboard('{/Control}');
  expect(rows(panel)).toBe('root a b c d e');
  // Closes b too, so that the asterisk has to open more than one level for c to show.
  panel.collapseNode(nodeOf(panel, 'a'), true);
  await userEvent.keyboard('{Shift>}8{/Shift}');
  expect(rows(panel)).toBe('root a b c d e');
});

test('folders open and close without changing what the check boxes of rows have selected', async () => {
  const panel = makeTree({ root: tree('a+(b) c d'), selModel: 'checkboxmodel' });
  panel.getSelectionModel().select([nodeOf(panel, 'c'), nodeOf(panel, 'd')]);
  await click(panel, 'a', 'expander');
  expect(rows(panel)).toBe('root a b c* d*');
  await click(panel, 'b');
  expect(rows(panel)).toBe('root a b* c d');
});
