/*
 * Checks who draws which side where a panel, its docked bars and its body touch, so that one line
 * shows and not two. Most of this is read from class names: managedOf picks the border classes of
 * an element, and bordersOf lists them for the docked items and then the body. One test reads
 * computed widths instead, which is why the style sheet is loaded. The last one repeats the
 * reading after bars and look have changed.
 */
import { expect, test } from 'vitest';
import { type PanelOptions, widget } from '../../src';
import '../../theme/marlin/overrides';
import '../../theme/marlin/index.scss';

const bar = (itemId: string, dock: 'top' | 'right' | 'bottom' | 'left' = 'top', more = {}) => ({
  wtype: 'toolbar' as const,
  itemId,
  dock,
  items: [itemId],
  ...more,
});

const make = (options: Partial<PanelOptions>) =>
  widget('panel', { renderTo: document.body, width: 200, height: 150, ...options });

const isManaged = (name: string) => /noborder-|outer-border-/.test(name);
/**
 * Drops the prefix of the default look and sorts the rest, so the order in which classes were
 * added doesn't matter. "w-noborder-t w-panel-default-outer-border-rbl" becomes "outer-border-rbl
 * w-noborder-t".
 */
const managedOf = ({ dom }: any): string =>
  dom.className.replaceAll('w-panel-default-', '').split(' ').filter(isManaged).sort().join(' ');
const classesOf = (component: any) => managedOf(component.el);
const bodyOf = (panel: any) => managedOf(panel.body);

/** The classes of all bars in order, and those of the body. */
const bordersOf = (panel: any) => [...panel.dockedItems.items.map(classesOf), bodyOf(panel)];

// The letters at the end are sides: trl is top, right and left. In the first case the body has no
// top border, so the bar's lower edge is the one line between them. A border of 0 must not be
// taken for false, and a footer gets no class at all.
test.each<[string, Partial<PanelOptions>, string[]]>([
  [
    'a bar draws the border of its panel',
    { border: true, dockedItems: [bar('a')] },
    ['outer-border-trl', 'outer-border-rbl w-noborder-t'],
  ],
  [
    'a second bar has none above',
    { border: true, dockedItems: [bar('a'), bar('b')] },
    ['outer-border-trl', 'outer-border-rl w-noborder-t', 'outer-border-rbl w-noborder-t'],
  ],
  ['nothing has a border by default', { dockedItems: [bar('a')] }, ['w-noborder-trl', 'w-noborder-trbl']],
  [
    'a width of 0 is a border',
    { border: 0, bodyBorder: 0, dockedItems: [bar('a', 'left')] },
    ['outer-border-tbl', 'outer-border-trb'],
  ],
  [
    'footers stay out of it',
    { border: true, dockedItems: [bar('a', 'bottom', { ui: 'footer' }), bar('b', 'bottom')] },
    ['', 'outer-border-rbl', 'outer-border-trl w-noborder-b'],
  ],
  [
    'hidden bars count',
    { border: true, dockedItems: [bar('a', 'top', { hidden: true }), bar('b')] },
    ['outer-border-trl', 'outer-border-rl w-noborder-t', 'outer-border-rbl w-noborder-t'],
  ],
])('where a panel, its bars and its body meet, one line shows: %s', (_name, options, expected) => {
  expect(bordersOf(make(options))).toEqual(expected);
});

test('one line goes round a panel with its bars, its buttons and fields beside it', () => {
  const panel = make({
    border: true,
    dockedItems: [bar('a', 'top', { border: 3 }), { wtype: 'textfield', dock: 'top', margin: 4 }],
    buttons: [{ text: 'OK' }],
  });
  const borderOf = ({ dom }: any) => getComputedStyle(dom).borderWidth;
  // The bar, the field, the bar of buttons and the body make the four zeros after the panel's own
  // 1px.
  const inside = [...panel.dockedItems.items.map(({ el }: any) => el), panel.body];
  expect([borderOf(panel.el), ...inside.map(borderOf)]).toEqual(['1px', '0px', '0px', '0px', '0px']);
  const [first] = panel.dockedItems.items;
  // The bar keeps its option of 3, but no inline width is written that would beat the style sheet.
  expect([first.border, first.el.dom.style.borderWidth]).toEqual([3, '']);
});

test('grids have lines between headers, rows and bars', () => {
  const grid = widget('grid', {
    renderTo: document.body,
    width: 200,
    height: 150,
    columns: [{ text: 'Name', dataIndex: 'name' }],
    store: { fields: ['name'], data: [] },
    dockedItems: [bar('a', 'bottom')],
  });
  // The headers keep just their lower line and the bar just its upper one, while the body keeps
  // top and bottom.
  expect(classesOf((grid as any).headerCt)).toBe('w-noborder-trl');
  expect(classesOf(grid.getDockedComponent('a'))).toBe('w-noborder-rbl');
  expect([grid.bodyBorder, bodyOf(grid)]).toEqual([true, 'w-noborder-rl']);
  expect((grid as any).headerCt.border).toBe(true);
});

test('borders follow bars that come, go and move to other panels, and the look of the panel', () => {
  const panel = make({ border: true, dockedItems: [bar('a'), bar('b')] });
  const other = make({});
  const [first] = panel.dockedItems.items;
  // The bar is kept alive for the other panel. It must lose its classes here, and the second bar
  // takes over the top edge.
  panel.removeDocked(first, false);
  expect(classesOf(first)).toBe('');
  expect(bordersOf(panel)).toEqual(['outer-border-trl', 'outer-border-rbl w-noborder-t']);
  other.addDocked(first);
  expect(bordersOf(other)).toEqual(['w-noborder-trl', 'w-noborder-trbl']);
  panel.setUI('light');
  // The prefix of another look isn't stripped, so the full names appear here and sort after
  // "w-noborder-t".
  expect(bordersOf(panel)).toEqual([
    'w-panel-light-outer-border-trl',
    'w-noborder-t w-panel-light-outer-border-rbl',
  ]);
});
