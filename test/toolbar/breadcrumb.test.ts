/*
 * Checks that a breadcrumb shows one button for each node from the root down to the chosen one,
 * and that the path, the menus and the selection stay in step. Most tests choose a node by
 * setSelection or through a menu and then compare the joined button texts. The tests of loading
 * use a proxy that holds its answers back until told to give them, so that the path can be seen
 * before and after the data comes.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Breadcrumb, type BreadcrumbOptions, TreeStore, ViewModel } from '../../src';
import { SlowProxy } from '../data/support/SlowProxy';

/**
 * Builds a new tree on each call, because some tests rename or remove nodes. "Trier" is a folder
 * without children and "Kassel" a leaf; only "Bremen" has an icon of its own.
 */
const makeStore = (text = 'Stock'): any =>
  new TreeStore({
    root: {
      id: 'stock',
      text,
      children: [
        {
          id: 'bremen',
          text: 'Bremen',
          iconCls: 'w-icon-box',
          children: [
            { id: 'a', text: 'Hall A', leaf: true },
            { id: 'b', text: 'Hall B', children: [{ id: 'b1', text: 'Shelf', leaf: true }] },
          ],
        },
        { id: 'kassel', text: 'Kassel', leaf: true },
        { id: 'trier', text: 'Trier', children: [] },
      ],
    },
  });

const make = (options: Partial<BreadcrumbOptions> = {}): any =>
  new Breadcrumb({ renderTo: document.body, width: 600, store: makeStore(), ...options });

const path = (bar: any) => bar.items.items.map(({ text }: any) => text).join(' > ');
const node = (bar: any, id: string) => bar.getStore().getNodeById(id);

test('shows the path to the chosen node and tells of it', () => {
  const told: string[] = [];
  // Writes the old node before the new one, as in "change stock b1". A missing node reads as
  // undefined.
  const tell = (name: string) => (_bar: unknown, to: any, from: any) =>
    told.push(`${name} ${from?.id} ${to?.id}`);
  const bar = make({ listeners: { selectionchange: tell('selectionchange'), change: tell('change') } });
  expect(path(bar)).toBe('Stock');
  const [root] = bar.items.items;
  bar.setSelection(node(bar, 'b1'));
  expect(path(bar)).toBe('Stock > Bremen > Hall B > Shelf');
  // The root's button is the same object as before: a longer path adds buttons and leaves the
  // others in place.
  expect(bar.items.first()).toBe(root);
  const [, , hall, shelf] = bar.items.items;
  expect([hall.split, shelf.getArrowVisible()]).toEqual([true, false]);
  bar.setSelection(node(bar, 'bremen'));
  expect(path(bar)).toBe('Stock > Bremen');
  // Its button has left the path but is kept, and two lines on it serves for "Hall A" on the same
  // level.
  expect(hall.destroyed).toBe(false);
  bar.setSelection(node(bar, 'a'));
  expect(bar.items.getAt(2)).toBe(hall);
  expect(path(bar)).toBe('Stock > Bremen > Hall A');
  // The first selection, made while the bar is built, is told only as selectionchange; after that
  // both events come in this order.
  expect(told).toEqual([
    'selectionchange undefined stock',
    'selectionchange stock b1',
    'change stock b1',
    'selectionchange b1 bremen',
    'change b1 bremen',
    'selectionchange bremen a',
    'change bremen a',
  ]);
  bar.setStore({ root: { text: 'Other stock' } });
  expect(path(bar)).toBe('Other stock');
  bar.setSelection(null);
  expect(path(bar)).toBe('');
  bar.destroy();
  // Destroying the bar also has to destroy the buttons that are kept outside the path at that
  // time.
  expect([hall.destroyed, shelf.destroyed]).toEqual([true, true]);
});

test.each([
  ['a', 'Stock > Bremen > Hall A'],
  [null, 'Stock'],
])('the path leads to a bound node, and without one from the root: %s', (id, expected) => {
  const store = makeStore();
  // Without an id the bound value is null, not a node.
  const viewModel = new ViewModel({ data: { place: id && store.getNodeById(id) } });
  const bar = make({ store, viewModel, bind: { selection: '{place}' } });
  // Delivers the binding now instead of later, so the next line can compare at once.
  viewModel.notify();
  // With null the bar chooses the root and writes it back, so the view model holds the same node
  // as the bar.
  expect([path(bar), viewModel.get('place')]).toEqual([expected, bar.getSelection()]);
  bar.setSelection(node(bar, 'trier'));
  expect(viewModel.get('place').id).toBe('trier');
});

test('each level has a menu of what lies below it', async () => {
  const bar = make({ showMenuIcons: true });
  bar.setSelection(node(bar, 'bremen'));
  const [stock, bremen] = bar.items.items;
  await userEvent.click(bremen.arrowEl.dom);
  const texts = () => bremen.menu.items.items.map(({ text }: any) => text);
  expect(texts()).toEqual(['Hall A', 'Hall B']);
  const [hallA] = bremen.menu.items.items;
  expect(hallA.iconCls).toBe('w-breadcrumb-icon-leaf-default');
  // The first arrow key goes to "Hall A" and the second to "Hall B".
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect(path(bar)).toBe('Stock > Bremen > Hall B');
  // The button that had the menu is no longer the last, and the focus moves on to the new end of
  // the path.
  expect(bar.items.last().containsFocus).toBe(true);
  // A main part leads back to its own node.
  await userEvent.click(stock.btnWrap.dom);
  expect(path(bar)).toBe('Stock');
  node(bar, 'trier').remove();
  bar.setSelection(node(bar, 'bremen'));
  await userEvent.click(stock.arrowEl.dom);
  // The menu follows the tree: of three children "Bremen" and "Kassel" are left.
  expect(stock.menu.items.getCount()).toBe(2);
  // A node that has left the tree has no menu any more.
  node(bar, 'bremen').remove();
  stock.menu.hide();
  bremen.showMenu();
  expect(bremen.menu.isVisible()).toBe(false);
});

test('the path follows the tree: loads, new names, moves and removed nodes', () => {
  // The rows that the proxy gives, by the id of their parent. A node without an entry, such as
  // "b", gets an empty list.
  const children: any = {
    root: [{ id: 'a' }, { id: 'b' }],
    a: [{ id: 'a1' }],
    a1: [{ id: 'x', leaf: true }],
  };
  const proxy = new SlowProxy({
    enablePaging: false,
    // Hands out copies, so that changes to the rows of one load do not reach the next.
    rows: ({ node: { id } }: any) => (children[id] ?? []).map((each: any) => ({ ...each })),
  });
  const store: any = new TreeStore({ proxy, fields: ['id'], root: { expanded: true } });
  const bar = make({ store, displayField: 'id' });
  /** The path, with a sign behind those that have a menu. */
  const look = () =>
    bar.items.items.map((each: any) => each.text + (each.getArrowVisible() ? '+' : '')).join(' ');
  // The root is expanded and its load has begun, but without the answer there are no children and
  // so no menu.
  expect(look()).toBe('root');
  proxy.answer();
  expect(look()).toBe('root+');
  for (const id of ['a', 'a1']) {
    bar.setSelection(node(bar, id));
    node(bar, id).expand();
    proxy.answer();
  }
  expect(look()).toBe('root+ a+ a1+');
  // The id is also the displayed text here, so changing it has to rename the button.
  node(bar, 'a').set('id', 'A');
  expect(look()).toBe('root+ A+ a1+');
  node(bar, 'b').appendChild(node(bar, 'a1'));
  // The chosen node has moved, and the path now leads through its new parent while its own menu
  // stays.
  expect(look()).toBe('root+ b+ a1+');
  node(bar, 'a1').remove();
  // When the chosen node is removed, its parent is chosen instead. "b" has no children left and
  // loses its sign.
  expect([look(), bar.getSelection().id]).toEqual(['root+ b', 'b']);
  // The nodes that a load brings take the place of those before, which it has taken away first.
  store.load();
  // The answer is still to come, and until then the path must not fall back to the root.
  expect(look()).toBe('root+ b');
  proxy.answerAll();
  // The selection is the node that the load has brought under the same id, not the old object.
  expect([look(), bar.getSelection()]).toEqual(['root+ b', node(bar, 'b')]);
  store.setRoot({ id: 'other', expanded: false });
  expect(look()).toBe('other');
});

test('what a server has below a folder comes once somebody goes there', async () => {
  const proxy: any = new SlowProxy({
    enablePaging: false,
    // Each folder has one folder and one leaf: "r" gives "r1" and "r2", "r1" gives "r11" and
    // "r12", and so on without end.
    data: ({ node: { id } }: any) => [{ id: `${id}1` }, { id: `${id}2`, leaf: true }],
  });
  proxy.takesAsTheyAre = () => false;
  const bar = make({
    store: new TreeStore({ proxy, fields: ['id'], root: { id: 'r', expanded: true } } as never),
    displayField: 'id',
  });
  proxy.answer();
  // Each round picks the first entry of the last menu. Going there asks for what lies below, and
  // the answer gives the next round its menu.
  for (const id of ['r1', 'r11']) {
    await userEvent.click(bar.items.last().arrowEl.dom);
    await userEvent.keyboard('{ArrowDown}{Enter}');
    expect(bar.getSelection().id).toBe(id);
    proxy.answer();
  }
  expect([path(bar), bar.items.last().getArrowVisible()]).toEqual(['r > r1 > r11', true]);
  await userEvent.click(bar.items.last().arrowEl.dom);
  await userEvent.click(bar.items.last().menu.items.last().el.dom);
  // The last entry below "r11" is the leaf "r112", and for a leaf no request is left waiting.
  expect([bar.getSelection().id, proxy.waiting]).toEqual(['r112', []]);
});

test('names are text, in the path, in its menus and in those of hidden levels', async () => {
  // Too narrow for the whole path, so a level moves into the overflow menu and its children into a
  // menu below that.
  const bar = make({ width: 190, overflowHandler: 'menu', store: makeStore('Stock & more') });
  node(bar, 'a').set('text', '<b>Hall</b>');
  bar.setSelection(node(bar, 'bremen'));
  expect(bar.el.dom.textContent).toContain('Stock & more');
  await userEvent.click(bar.layout.overflowHandler.menuTrigger.el.dom);
  await userEvent.keyboard('{ArrowDown}{ArrowRight}');
  // The tags are part of the text that is read; had they been taken as markup, only "Hall" would
  // remain.
  await expect.poll(() => document.activeElement?.textContent).toBe('<b>Hall</b>');
  await userEvent.keyboard('{Enter}');
  expect(bar.getSelection().id).toBe('a');
});

test.each([
  [true, 'w-breadcrumb-icon-folder-default'],
  [null, ''],
  [false, ''],
])('with showIcons %s a node without icon shows "%s"', (showIcons, iconCls) => {
  const bar = make({ showIcons });
  expect(bar.items.first().iconCls ?? '').toBe(iconCls);
  bar.setSelection(node(bar, 'bremen'));
  // The three values differ here: true and null both show the node's own icon, and only true adds
  // a default where there is none. With false even the node's own is left out.
  expect(bar.items.last().iconCls ?? '').toBe(showIcons === false ? '' : 'w-icon-box');
});

test('plain buttons only open their menus', async () => {
  const bar = make({ useSplitButtons: false });
  bar.setSelection(node(bar, 'b'));
  // With a split button a click on the main part would choose the root and shorten the path.
  await userEvent.click(bar.items.first().el.dom);
  expect(bar.items.first().menu.isVisible()).toBe(true);
  expect(path(bar)).toBe('Stock > Bremen > Hall B');
  expect(() => bar.setUseSplitButtons(true)).toThrow('after initial render');
  // The refused change must leave the old value in place.
  expect(bar.getUseSplitButtons()).toBe(false);
});

test('a path that is too long ends with the chosen node', () => {
  const bar = make({ width: 180, overflowHandler: 'scroller' });
  bar.setSelection(node(bar, 'b1'));
  const { right } = bar.items.last().el.dom.getBoundingClientRect();
  // The path has been scrolled to its end, as the last button would otherwise lie beyond the right
  // edge of the bar.
  expect(right).toBeLessThanOrEqual(bar.el.getRight());
});
