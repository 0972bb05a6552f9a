/*
 * Drives a tree list in a real browser, with the mouse, with a finger and through its store, and
 * compares what can be seen with short strings. Trees are written as indented outlines, turned
 * into stores, and destroyed after the test that made them. The list is then read back from the
 * DOM as one line of texts with marks for the selection, so that order, visibility and selection
 * are compared at once. Events are gathered in arrays beside it, which shows what the list reports
 * and also where it must stay silent.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, TreeList, type TreeListOptions, TreeStore, ViewModel } from '../../src';
import { SlowProxy } from '../data/support/SlowProxy';
import { inChromium } from '../support/browser';
import { finger } from '../support/pointer';

/**
 * Filled by makeStore, and by hand where a test builds its own store; afterEach empties it, so
 * that no store is destroyed twice.
 */
const stores: any[] = [];

/** Nodes from an outline: two spaces for each level, "+" behind an open one, "-" behind a closed one. */
function makeStore(outline: string, options: object = {}): any {
  const root: any = { expanded: true, children: [] };
  const above = [root];
  for (const line of outline.split('\n')) {
    const [, spaces = '', text = '', sign] = /^( *)(\w+)([+-]?)/.exec(line) ?? [];
    const entry = sign
      ? { id: text, text, expanded: sign === '+', iconCls: `icon-${text}`, children: [] }
      : { id: text, text, leaf: true };
    // The stack holds the way from the root to the last entry. For "    d" with its four spaces it
    // is cut to 4 / 2 + 1 = 3 entries, root, a and c, so d goes into c. An outline may therefore
    // go only one level deeper per line, and only below a line with a sign, since a leaf has no
    // children array.
    above.length = spaces.length / 2 + 1;
    above.at(-1).children.push(entry);
    above.push(entry);
  }
  const store = new TreeStore({ root, ...options } as any);
  stores.push(store);
  return store;
}

const outline = 'a+\n  b\n  c-\n    d\n    e\nf-\n  g\nh';

/**
 * Without an animation a branch has its final state right after the call, so tests can look at
 * once. The options come last and may replace anything, even the store.
 */
function makeList(store: any, options: Partial<TreeListOptions> = {}): any {
  return new TreeList({ renderTo: document.body, width: 240, animation: null, store, ...options });
}

/** The lines that can be seen: "*" behind the selected one, "." behind those above it. */
function look(list: any, element: HTMLElement = list.element.dom): string {
  return [...element.querySelectorAll<HTMLElement>('.w-treelist-item')]
    .filter((node) => node.offsetHeight)
    .map((node) => {
      const has = (name: string) => node.classList.contains(`w-treelist-item-${name}`);
      const text = node.querySelector('.w-treelist-item-text')?.textContent;
      return `${text}${has('selected') ? '*' : has('selected-parent') ? '.' : ''}`;
    })
    .join(' ');
}

const lineOf = (list: any, id: string) => list.getItem(list.getStore().getNodeById(id));
const click = (list: any, id: string, part = 'textElement') => userEvent.click(lineOf(list, id)[part].dom);

afterEach(() => {
  for (const store of stores.splice(0)) {
    store.destroy();
  }
});

test('shows the tree; signs open and close, texts select', async () => {
  const store = makeStore(outline);
  const list = makeList(store);
  const seen: string[] = [];
  for (const event of ['selectionchange', 'itemexpand', 'itemcollapse', 'itemclick']) {
    list.on(event, (_list: any, what: any) => {
      // The events hand over different things: an item, a click with its node, or the node itself.
      // The chain brings them all down to an id.
      seen.push(`${event} ${(what?.getNode?.() ?? what?.node ?? what)?.id}`);
    });
  }
  expect(look(list)).toBe('a b c f h');
  await click(list, 'c', 'expanderElement');
  // Emptying the log with splice(0) lets the next step list only its own events. The sign has
  // opened the branch without selecting it.
  expect([look(list), list.getSelection(), seen.splice(0)]).toEqual([
    'a b c d e f h',
    null,
    ['itemclick c', 'itemexpand c'],
  ]);
  await click(list, 'd');
  expect([look(list), list.getSelection().id, seen.splice(0)]).toEqual([
    'a. b c. d* e f h',
    'd',
    ['itemclick d', 'selectionchange d'],
  ]);
  await click(list, 'a', 'expanderElement');
  expect(look(list)).toBe('a. f h');
  await click(list, 'h');
  // Selecting the same node again must not add a second "selectionchange". The log still begins
  // with the two events from closing "a", which splice(2) passes over.
  list.setSelection(list.getSelection());
  expect([look(list), seen.splice(2)]).toEqual(['a f h*', ['itemclick h', 'selectionchange h']]);
  const wraps = ['a', 'b', 'd'].map((id) => lineOf(list, id).wrapElement.dom.style.marginLeft);
  expect(wraps).toEqual(['', '24px', '48px']);
});

test('clicks go by the options, and by what listeners make of them', async () => {
  const store = makeStore(outline);
  store.getNodeById('f').set('selectable', false);
  const list = makeList(store, { expanderOnly: false });
  expect(list.element.hasCls('w-treelist-expander-only')).toBe(true);
  await click(list, 'a');
  expect(look(list)).toBe('a* f h');
  // A click on the text opens "f" here, but cannot select it, so the mark stays at "a". Setting
  // the selection from code is refused in the same way.
  await click(list, 'f');
  expect(look(list)).toBe('a* f g h');
  list.setSelection(store.getNodeById('f'));
  expect(list.getSelection().id).toBe('a');
  // With toggle set to false a click still selects but opens nothing, and a returned false stops
  // the click altogether. So "g" is selected first, then "a", which stays closed, and the click on
  // "h" changes nothing.
  list.on('itemclick', (_list: any, click: any) => {
    click.toggle = false;
    return click.node.id !== 'h';
  });
  await click(list, 'g');
  await click(list, 'a');
  await click(list, 'h');
  expect(look(list)).toBe('a* f g h');
  list.clearListeners();
  list.setExpanderOnly(true);
  await click(list, 'f', 'expanderElement');
  list.setSelection(null);
  list.setSelectOnExpander(true);
  await click(list, 'a', 'expanderElement');
  expect(look(list)).toBe('a* b c f h');
});

test('follows the store: nodes come, go, move and change', () => {
  const store = makeStore(outline);
  const list = makeList(store, { selection: store.getNodeById('d') });
  const [a, f] = ['a', 'f'].map((id) => store.getNodeById(id));
  const seen: string[] = [];
  const idOf = (item: any) => item?.getNode()?.id ?? '-';
  list.on('iteminsert', (_list: any, parent: any, item: any, before: any) => {
    seen.push(`${idOf(item)} into ${idOf(parent)} before ${idOf(before)}`);
  });
  list.on('itemremove', (_list: any, parent: any, item: any) => {
    seen.push(`${idOf(item)} out of ${idOf(parent)}`);
  });
  store.getNodeById('c').expand();
  a.insertChild(1, { id: 'x', text: 'x', leaf: true });
  expect(look(list)).toBe('a. b x c. d* e f h');
  f.expand();
  // Moving a node that is already in the tree is told as one insert, without a remove before it.
  // The last argument is empty because "c" comes at the end. "d" keeps its 48 pixels, as it is on
  // the second level again.
  f.appendChild(store.getNodeById('c'));
  expect([look(list), lineOf(list, 'd').wrapElement.dom.style.marginLeft]).toEqual([
    'a b x f. g c. d* e h',
    '48px',
  ]);
  // The selected "d" leaves the tree together with its parent. Its marks go, but the list still
  // holds it as the selection.
  store.getNodeById('c').remove();
  expect([look(list), list.getSelection().id]).toEqual(['a b x f g h', 'd']);
  expect(seen).toEqual(['x into a before c', 'c into f before -', 'c out of f']);
  // The text has to arrive as plain characters; taken as markup it would lose its tags in
  // textContent.
  f.set({ text: 'F & <b>f</b>', rowCls: 'late' });
  const line = lineOf(list, 'f');
  expect([line.textElement.dom.textContent, line.rowElement.dom.className]).toEqual([
    'F & <b>f</b>',
    'w-treelist-row late',
  ]);
  // This was the only child of "f", so the line must stop looking like one that can be opened.
  f.removeChild(store.getNodeById('g'));
  expect(line.element.dom.className).not.toContain('w-treelist-item-expandable');
  list.destroy();
  // A listener left behind would keep the store calling a list that is gone.
  expect(store.hasListeners.nodeappend).toBeFalsy();
});

test('sorting, filtering and loading leave the items as the tree is, and the selection marked', async () => {
  const store = makeStore(outline);
  const list = makeList(store, { selection: store.getNodeById('d') });
  let refreshes = 0;
  list.on('refresh', () => void refreshes++);
  store.getNodeById('c').expand();
  // Several levels are sorted, yet the list may refresh only once. The icons follow the order of
  // the top level, and that of "a" is marked because the selected "d" lies below it.
  store.sort('text', 'DESC');
  expect([look(list), refreshes]).toEqual(['h f a. c. e d* b', 1]);
  expect([...list.toolsElement.dom.children].map(({ className }: any) => className)).toEqual([
    'w-treelist-item-tool',
    'w-treelist-item-tool icon-f',
    'w-treelist-item-tool icon-a w-treelist-item-selected',
  ]);
  // Going from the bottom up keeps "f" for the sake of its child "g", though "f" itself does not
  // pass.
  store.filterer = 'bottomup';
  store.filterBy(({ id }: any) => id === 'g');
  store.getNodeById('f').expand();
  expect([look(list), refreshes]).toEqual(['f g', 2]);
  const inserted: string[] = [];
  list.on('iteminsert', (_list: any, _parent: any, item: any) => void inserted.push(item.getNode().id));
  // The new node does not pass the filter, so it gets no line and no event until the filter is
  // cleared. It then stands behind "g", where it was appended.
  store.getNodeById('f').appendChild({ id: 'y', text: 'y', leaf: true });
  expect([look(list), inserted]).toEqual(['f g', []]);
  store.clearFilter();
  expect([look(list), refreshes]).toEqual(['h f g y a. c. e d* b', 3]);
  const changes: unknown[] = [];
  list.on('selectionchange', (_list: any, node: any) => changes.push(node?.id));
  // The new root brings another node with the id "d". The selection passes over to that object by
  // its id, and no "selectionchange" is told, as the id is the same.
  store.setRoot({ expanded: true, children: [{ id: 'd', text: 'D', leaf: true }] });
  expect([look(list), refreshes, changes]).toEqual(['D*', 4, []]);
  expect(list.getSelection()).toBe(store.getNodeById('d'));
});

test('items stay what the tree is while it is loaded again', () => {
  let name = 'b';
  const proxy = new SlowProxy({
    enablePaging: false,
    rows: ({ node }: any) =>
      node.isRoot()
        ? [
            { id: 'a', text: 'a' },
            { id: 'b', text: name, leaf: true },
          ]
        : [{ id: 'c', text: 'c', leaf: true }],
  });
  const store: any = new TreeStore({ proxy, root: { expanded: true } } as any);
  stores.push(store);
  const list = makeList(store);
  proxy.answer();
  list.setSelection(store.getNodeById('b'));
  store.getNodeById('a').expand();
  expect(lineOf(list, 'a').element.hasCls('w-treelist-item-loading')).toBe(true);
  proxy.answer();
  expect(look(list)).toBe('a c b*');
  // The rows read this variable, so the next load gives "b" another text under the same id. The
  // selection must survive that.
  name = 'new';
  store.reload();
  proxy.answer();
  expect([look(list), Object.keys(list.itemMap).length]).toEqual(['a new*', 3]);
});

test('one branch open at a time, with one layout for all', async () => {
  const store = makeStore(outline);
  const list = makeList(store, { singleExpand: true, animation: { duration: 60 } });
  const owner = new Container({ renderTo: document.body, items: [list], height: 300, scrollable: true });
  const [a, f] = ['a', 'f'].map((id) => store.getNodeById(id));
  // Polls until neither branch is moving. It uses isMoving from the line below, which works
  // because it is not called before that line has run.
  const finish = () => expect.poll(() => [a, f].some((node) => isMoving(list.getItem(node)))).toBe(false);
  const isMoving = ({ expanding, collapsing }: any) => !!(expanding || collapsing);
  let layouts = 0;
  // Takes the place of the hook on this one container, to count layouts from here on. Opening "f"
  // and closing "a" run together and may cost only one.
  owner.afterComponentLayout = () => void layouts++;
  f.expand();
  // It closes by and by.
  expect(list.getItem(a).itemContainer.dom.offsetHeight).toBeGreaterThan(0);
  await finish();
  expect([look(list), list.getItem(a).itemContainer.dom.style.height, layouts]).toEqual(['a f g h', '', 1]);
  // The other way in the middle of it.
  f.collapse();
  f.expand();
  await finish();
  store.getRoot().collapse();
  store.getRoot().expand();
  expect(look(list)).toBe('a f g h');
});

test('the pointer marks an item and the way to it', async () => {
  const store = makeStore(outline);
  const list = makeList(store, { highlightPath: true });
  const over = () =>
    [...list.element.dom.querySelectorAll('.w-treelist-item-over')].map(
      (node: any) => node.querySelector('.w-treelist-item-text').textContent,
    );
  await userEvent.hover(lineOf(list, 'b').textElement.dom);
  expect([over(), list.element.dom.querySelectorAll('.w-treelist-row-over').length]).toEqual([['a', 'b'], 1]);
  await userEvent.hover(lineOf(list, 'h').textElement.dom);
  expect(over()).toEqual(['h']);
  // The item under the pointer is removed without the mouse having moved, so the list itself has
  // to forget it.
  store.getNodeById('h').remove();
  expect(list.getOverItem()).toBe(null);
  await userEvent.hover(lineOf(list, 'f').textElement.dom);
  expect(over()).toEqual(['f']);
});

test('the narrow form shows branches beside their icons', async () => {
  const store = makeStore(outline);
  const list = makeList(store, { ui: 'nav' });
  list.onResize();
  list.setMicro(true);
  const toolOf = (id: string) => lineOf(list, id).getToolElement().dom;
  const shown = () => {
    const floater = document.querySelector<HTMLElement>('.w-treelist-floater');
    return floater && look(list, floater);
  };
  const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
  expect(look(list)).toBe('');
  // The branch is shown beside its icon while its node stays closed in the store. It begins where
  // the icon ends and takes what is left of the 240 pixels.
  await userEvent.hover(toolOf('f'));
  const floater = document.querySelector('.w-treelist-floater') as HTMLElement;
  expect([shown(), store.getNodeById('f').isExpanded(), floater.className]).toEqual([
    'f g',
    false,
    expect.stringContaining('w-treelist-nav'),
  ]);
  const tool = toolOf('f').getBoundingClientRect();
  const { left, top, width } = floater.getBoundingClientRect();
  expect([left, top, width]).toEqual([tool.right, tool.top, 240 - tool.width]);
  await userEvent.click(lineOf(list, 'g').textElement.dom);
  // The pause is longer than the delay after which a branch closes once the pointer has left. Here
  // the pointer is still inside, so the branch has to stay; the same pause after moving away
  // closes it.
  await wait(350);
  expect([shown(), toolOf('f').className]).toEqual(['f. g*', expect.stringContaining('item-selected')]);
  await userEvent.hover(document.body, { position: { x: 500, y: 400 } });
  await wait(350);
  expect(shown()).toBe(null);

  // What comes meanwhile takes its place in the list.
  list.floatItem(lineOf(list, 'f'), true);
  store.getRoot().insertBefore({ id: 'x', text: 'x', leaf: true }, store.getNodeById('f'));
  store.sort('text', 'ASC');
  expect(shown()).toBe('f. g*');
  list.unfloatAll();
  store.getNodeById('x').remove();

  // A click keeps it open until the next one, there or elsewhere.
  await userEvent.click(toolOf('a'));
  expect(shown()).toBe(null);
  await userEvent.click(toolOf('a'));
  await userEvent.hover(document.body, { position: { x: 500, y: 400 } });
  await wait(350);
  expect(shown()).toBe('a* b c');
  await userEvent.click(toolOf('a'));
  expect(shown()).toBe(null);
  await userEvent.click(toolOf('a'));
  // Removing the node takes its floating branch and its icon along, which leaves the icons of "f"
  // and "h".
  store.getNodeById('a').remove();
  expect([shown(), list.toolsElement.dom.children.length]).toEqual([null, 2]);
  await userEvent.hover(toolOf('f'));
  list.setMicro(false);
  expect([shown(), look(list)]).toEqual([null, 'f h']);
});

test('beside its icon a branch is as wide as its texts, but leaves the icons free', () => {
  const long = 'A name that needs more room than the list ever had';
  const store = makeStore(outline);
  const list = makeList(store, { micro: true });
  list.expandedWidth = 120;
  const show = (text: string) => {
    store.getNodeById('g').set('text', text);
    // The branch is floated anew for each text, since its width is to be found again. The results
    // say whether the text is cut off and whether the branch still begins at the right edge of the
    // icon. One long name fits by going beyond 120 pixels; nine in a row are cut.
    list.unfloatAll();
    list.floatItem(lineOf(list, 'f'), false);
    const { dom } = lineOf(list, 'g').textElement;
    const { left } = dom.closest('.w-treelist-floater').getBoundingClientRect();
    return [dom.scrollWidth > dom.clientWidth, left === lineOf(list, 'f').getToolElement().getRegion().right];
  };
  expect([show(long), show(long.repeat(9))]).toEqual([
    [false, true],
    [true, true],
  ]);
  const node = store.getNodeById('g');
  // The short text makes sure that only the new child can ask for more width. It opens while the
  // branch is already floating, which has to grow with it.
  node.set('text', 'g');
  node.appendChild({ text: long, leaf: true });
  node.expand();
  const { dom } = list.getItem(node.firstChild).textElement;
  expect(dom.scrollWidth).toBe(dom.clientWidth);
});

test('a list that is as high as its place scrolls', () => {
  const list = makeList(makeStore(outline));
  new Container({ renderTo: document.body, layout: 'fit', height: 60, items: [list] });
  list.element.dom.scrollTop = 10;
  // A browser puts scrollTop back to 0 where nothing can scroll, so the 10 stays only if the list
  // is held to the 60 pixels and scrolls by itself.
  expect(list.element.dom.scrollTop).toBe(10);
});

test('a bound node is selected from the start', () => {
  const store = makeStore(outline);
  const viewModel = new ViewModel({ data: { page: store.getNodeById('a'), pages: store } });
  for (const options of [
    { store, bind: { selection: '{page}' } },
    { store: null, bind: { selection: '{page}', store: '{pages}' } },
  ]) {
    const list = makeList(null, { viewModel, ...options });
    viewModel.notify();
    expect([look(list), viewModel.get('page')?.id]).toEqual(['a* b c f h', 'a']);
  }
});

test('a list that can have the focus tells of it', () => {
  const heard: unknown[] = [];
  const list = makeList(makeStore(outline));
  list.on('focusenter', (each: unknown) => heard.push(each));
  // A plain element takes the focus only with a tabIndex.
  list.element.dom.tabIndex = 0;
  list.element.dom.focus();
  expect(heard).toEqual([list]);
});

test.runIf(inChromium)('a finger opens and closes the branch beside an icon', async () => {
  // The mouse has no part in it.
  await userEvent.hover(document.body, { position: { x: 500, y: 400 } });
  const list = makeList(makeStore(outline), { micro: true });
  const tool = lineOf(list, 'a').getToolElement();
  await finger.tap(tool);
  await expect.poll(() => !!list.activeFloater).toBe(true);
  await finger.tap(tool);
  await expect.poll(() => !!list.activeFloater).toBe(false);
});
