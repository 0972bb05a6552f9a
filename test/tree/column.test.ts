/*
 * Looks at what a tree column draws into its cells: the lines before a node, its icon, box, link
 * and text. Trees are built from short texts or plain node configs, and the results are read from
 * the DOM, since the column produces markup. Filters and later changes are applied to trees that
 * are already drawn, so these tests also show which rows are drawn again.
 */
import { expect, test } from 'vitest';
import { makeTree, nodeOf, part, tree } from './support';

/** The parts of a node's cell by their classes, without what they have in common. */
function outline(panel: any, id: string): string {
  // Takes the direct children of the cell only, one for each level and then the icon and the text,
  // joined in their order.
  const inner = panel.view.getNode(nodeOf(panel, id)).querySelector('.w-grid-cell-inner');
  const short = (name: string) => name.replaceAll('w-tree-', '').replace('elbow-img ', '');
  return [...inner.children].map(({ className }) => short(className)).join(', ');
}

test('a cell shows where its node stands', () => {
  // Each level above a node adds a column: a line if that ancestor has a sibling further down,
  // else a gap. For c, root gives a gap, a gives a line because of e, and b gives one because of
  // d. c itself is the last child and ends with elbow-end.
  const panel = makeTree('a(b(c) d) e');
  expect(['root', 'a', 'b', 'c', 'd', 'e'].map((id) => outline(panel, id))).toEqual([
    'elbow-end-plus expander, icon icon-parent-expanded, node-text',
    'elbow-empty, elbow-plus expander, icon icon-parent-expanded, node-text',
    'elbow-empty, elbow-line, elbow-plus expander, icon icon-parent-expanded, node-text',
    'elbow-empty, elbow-line, elbow-line, elbow-end, icon icon-leaf, node-text',
    'elbow-empty, elbow-line, elbow-end, icon icon-leaf, node-text',
    'elbow-empty, elbow-end, icon icon-leaf, node-text',
  ]);
  // With d and e hidden, a and b become the last of their siblings, so the lines in front of c
  // vanish.
  panel.store.filter((node: any) => !['d', 'e'].includes(node.id));
  expect(outline(panel, 'c')).toBe(
    'elbow-empty, elbow-empty, elbow-empty, elbow-end, icon icon-leaf, node-text',
  );
  // A hidden root takes its column along: b has one part before its elbow instead of two.
  const flat = makeTree({ root: tree('a(b)'), rootVisible: false });
  expect(outline(flat, 'b')).toBe('elbow-empty, elbow-end, icon icon-leaf, node-text');
});

test('lines end at the last node that the filters show, whatever comes and goes behind it', () => {
  const panel = makeTree('a b c');
  const root = panel.getRootNode();
  // Part 0 belongs to the root, so part 1 is the elbow of a node right below it.
  const lastLine = () => outline(panel, panel.store.last().id).split(', ')[1];
  const lines = () => ['a', 'b'].map((id) => outline(panel, id).split(', ')[1]);
  panel.store.filter((node: any) => !node.id.startsWith('c'));
  // c2 is hidden by the filter, so b remains the last one shown and keeps its end piece. When the
  // visible d comes, b needs a line that goes on, so its row has to be drawn again though only d
  // was added.
  root.appendChild({ id: 'c2', leaf: true });
  expect(lines()).toEqual(['elbow', 'elbow-end']);
  root.appendChild({ id: 'd', leaf: true });
  expect([...lines(), lastLine()]).toEqual(['elbow', 'elbow', 'elbow-end']);
  // With d and b gone, a becomes the last one shown; the hidden c and c2 behind it don't count.
  nodeOf(panel, 'd').remove();
  nodeOf(panel, 'b').remove();
  expect(lastLine()).toBe('elbow-end');
});

test('what nodes say of icons and links stays in its place', () => {
  const root = tree('a b c d');
  // The quotation mark would end an attribute if the text got into the markup unchanged, and
  // onclick and x would become attributes of their own. The selector below looks for just these
  // two.
  const nasty = '" onclick="alert(1)" x="';
  const [a, b, c, d]: any[] = root.children;
  Object.assign(a, { icon: `/a${nasty}.png`, checked: 1, text: '<b>A&B</b>' });
  Object.assign(b, { iconCls: `box${nasty}`, href: 'https://dova.test/?a=1&b=2', hrefTarget: '_blank' });
  Object.assign(c, { glyph: 'f101@Icons', cls: `late${nasty}`, qtip: nasty });
  Object.assign(d, { href: ' java\nscript:alert(1)', hrefTarget: nasty });
  const panel = makeTree({ root });
  expect(panel.view.el.dom.querySelectorAll('[onclick],[x]').length).toBe(0);
  const image = part(panel, 'a', 'icon') as HTMLImageElement;
  expect([image.tagName, image.className]).toEqual([
    'IMG',
    'w-tree-icon w-tree-icon-custom w-tree-icon-leaf',
  ]);
  // The source is a placeholder image; the address of the icon goes into the background, with its
  // quotation marks encoded as %22.
  expect(image.src).toMatch(/^data:image/);
  expect(image.style.backgroundImage).toMatch(/^url\("\/a%22 onclick=%22/);
  // A value of 1 is the third state, which ARIA calls mixed.
  const box = part(panel, 'a', 'checkbox');
  expect([box.ariaPressed, box.ariaLabel, part(panel, 'a').textContent]).toEqual([
    'mixed',
    'partly checked',
    '<b>A&B</b>',
  ]);
  const link = part(panel, 'b') as HTMLAnchorElement;
  // The class list is split at blanks, so the first class is box with the quotation mark still on
  // it, as plain text.
  expect([link.href, link.target, part(panel, 'b', 'icon').classList.contains('box"')]).toEqual([
    'https://dova.test/?a=1&b=2',
    '_blank',
    true,
  ]);
  const glyph = part(panel, 'c', 'icon');
  // The part before the @ is a hexadecimal code point, the part after it the font.
  expect([glyph.tagName, glyph.textContent, glyph.style.fontFamily]).toEqual(['SPAN', '\uf101', 'Icons']);
  // Browsers drop the leading blank and the line break when they read an address, which would
  // leave a script address. Such a node gets a SPAN instead of a link.
  expect(part(panel, 'd').tagName).toBe('SPAN');
});

test('a renderer gives the text, and can give the icon', () => {
  const seen: any[] = [];
  const renderer = (value: string, cell: any, node: any) => {
    seen.push(cell);
    // A leaf gets a character for its icon. The null for the folder leaves it the usual icon,
    // which is a DIV.
    cell.glyph = node.isLeaf() ? 'f101' : null;
    return `<i>${value}</i>`;
  };
  const panel = makeTree({
    root: tree('a'),
    columns: [{ wtype: 'treecolumn', dataIndex: 'text', renderer }],
  });
  expect([part(panel, 'a').innerHTML, part(panel, 'a', 'icon').textContent]).toEqual(['<i>a</i>', '\uf101']);
  expect(part(panel, 'root', 'icon').tagName).toBe('DIV');
  // A formatter changes the text in the same way, without a function of one's own.
  const plain = makeTree({
    root: tree('a'),
    columns: [{ wtype: 'treecolumn', dataIndex: 'text', formatter: 'uppercase' }],
  });
  expect(part(plain, 'a').textContent).toBe('A');
});

test('a change of a node draws no more than it has to', () => {
  const panel = makeTree({
    root: tree('a'),
    columns: [
      { wtype: 'treecolumn', dataIndex: 'text' },
      { dataIndex: 'id', renderer: (value: string) => `<u>${value}</u>` },
    ],
  });
  const [column] = panel.getColumns();
  const node = nodeOf(panel, 'a');
  // Asks the column what a change of these fields means for its cell, without changing the node.
  const weigh = (...names: string[]) => column.shouldUpdateCell(node, names);
  expect([weigh('iconCls'), weigh('leaf'), weigh('checked', 'qtip'), weigh('index'), weigh('text')]).toEqual([
    2,
    1,
    2,
    undefined,
    2,
  ]);
  node.set({ iconCls: 'box', qtip: 'tip' });
  expect([part(panel, 'a', 'icon').className, panel.view.getRow(node).dataset.qtip]).toEqual([
    'w-tree-icon w-tree-icon-custom w-tree-icon-leaf box',
    undefined,
  ]);
  node.set('qtip', 'tips');
  expect(panel.view.getRow(node).dataset.qtip).toBe('tips');
  // No part of the cell depends on the index until a custom renderer is in play, which might read
  // anything from the node. From then on, index counts as well.
  column.hasCustomRenderer = true;
  expect(weigh('index')).toBe(1);
});
