/*
 * Puts splitters between the items of rows, columns and border layouts, moves them by mouse or
 * key, and compares the sizes along the line. `show` builds the container, `item` its children,
 * and `widths` reads the sizes in order, splitters included. While a splitter is dragged only the
 * bar moves; the neighbours are resized when the button or key is let go, and Escape before that
 * drops the change. `Test.Folder` stands in for a collapsible panel, with the state, methods and
 * events that a splitter works with.
 */
import { expect, test } from 'vitest';
import { server, userEvent } from 'vitest/browser';
import { Container, define } from '../../src';
import { drag } from '../support/mouse';
import { outline } from '../support/outline';

/** What splitters need of a panel: it collapses to a strip of ten pixels. */
define('Test.Folder', {
  extend: 'Dova.Component',
  wtype: 'testfolder',
  isPanel: true,
  collapsible: true,
  collapsed: false,
  getCollapsed(this: any) {
    return this.collapsed;
  },
  collapsedHorizontal(this: any) {
    return this.collapsed === 'left' || this.collapsed === 'right';
  },
  // The order matters to listeners: at the `before` event the old state still holds, at the
  // closing one both the flag and the width are new. Expanding sets 100 whatever the width was
  // before, so the tests start their folders at 100.
  turn(this: any, collapsed: string | false, event: string) {
    this.fireEvent(`before${event}`, this);
    this.collapsed = collapsed;
    this.setWidth(collapsed ? 10 : 100);
    this.fireEvent(event, this);
  },
  // Called without a direction, it falls back on `collapseDirection`, which this class doesn't set
  // itself.
  collapse(this: any, direction?: string) {
    this.turn(direction ?? this.collapseDirection, 'collapse');
  },
  expand(this: any) {
    this.turn(false, 'expand');
  },
});

/**
 * `more` is spread last, so it can replace even the `wtype`, as the folders and panels below do.
 */
const item = (itemId: string, more: object = {}) => ({ wtype: 'component', itemId, ...more });
/**
 * The width of 410 leaves 400 for the items beside two splitters of 5.
 */
const show = (layout: object, items: object[], more: object = {}): any =>
  new Container({ renderTo: document.body, width: 410, height: 100, layout, items, ...more });
const row = { type: 'hbox', align: 'stretch' };
/** The sizes along the line. */
const widths = (view: any) =>
  outline(view)
    .match(/(?<= )\d+(?=x)/g)
    ?.map(Number);

test('dragged, a splitter moves, and resizes its neighbours once it is let go', async () => {
  const view = show(row, [
    item('a', { flex: 1, minWidth: 10 }),
    item('b', { flex: 1, split: true, maxWidth: 300 }),
    item('c', { width: 100, split: true }),
  ]);
  const [first, second] = [view.down('#b').splitter, view.down('#c').splitter];
  const seen: string[] = [];
  for (const name of ['beforedragstart', 'dragstart', 'dragend']) {
    // The current width of the first item is noted with each event: it is still 150 at `dragstart`
    // and already 200 at `dragend`, so the resizing comes before `dragend`.
    first.on(name, () => void seen.push(`${name} ${widths(view)?.[0]}`));
  }
  expect(widths(view)).toEqual([150, 5, 150, 5, 100]);
  await drag(first.el, 50, 30);
  expect(widths(view)).toEqual([200, 5, 100, 5, 100]);
  expect(seen).toEqual(['beforedragstart 150', 'dragstart 150', 'dragend 200']);
  // As far as the limits of both sides let it; without one of its own an item keeps 40 pixels.
  await drag(first.el, -500, 0);
  expect(widths(view)).toEqual([10, 5, 290, 5, 100]);
  // The second splitter takes from its direct neighbour only: `b` goes from 290 down to 40, and
  // `c` gains those 250 pixels, while `a` keeps its 10.
  await drag(second.el, -500, 0);
  expect(widths(view)).toEqual([10, 5, 40, 5, 350]);
  // With `b` at its least width there is no way to go, so nothing changes.
  await drag(first.el, 500, 0);
  expect(widths(view)).toEqual([10, 5, 40, 5, 350]);
  expect(document.querySelectorAll('.w-resizable-overlay').length).toBe(0);
});

test('a splitter resizes what stands beside it, not the splitter of something hidden; percentages stay', async () => {
  const view = show(row, [
    item('a', { width: '50%' }),
    { wtype: 'splitter' },
    item('b', { width: 50, hidden: true }),
    { wtype: 'splitter' },
    item('c', { width: '50%' }),
  ]);
  expect(widths(view)).toEqual([205, 5, 5, 205]);
  // The next visible item that isn't a splitter is `c`, behind the hidden `b` and the second bar,
  // so `c` gives the 50 pixels.
  await drag(view.down('splitter').el, 50, 0);
  expect(widths(view)).toEqual([255, 5, 5, 155]);
  // The new sizes are kept as shares of the container: at twice the width, 255 and 155 become 510
  // and 310.
  view.setWidth(820);
  expect(widths(view)).toEqual([510, 5, 5, 310]);
});

test('a splitter in a column keeps to the largest heights', async () => {
  const view = show(
    { type: 'vbox', align: 'stretch' },
    [item('a', { height: 50, maxHeight: 80 }), item('b', { flex: 1, split: true })],
    { width: 300, height: 205 },
  );
  const { splitter } = view.down('#b');
  expect([splitter.orientation, splitter.getWidth(), splitter.getHeight()]).toEqual(['horizontal', 300, 5]);
  // `a` may grow by 30 only, from 50 to 80; `b` gets the rest, 205 less 80 and the bar of 5.
  await drag(splitter.el, 0, 100);
  expect([view.down('#a').getHeight(), view.down('#b').getHeight()]).toEqual([80, 120]);
});

test('a splitter says which way it lies, where it stands and what it resizes', async () => {
  const view = show(row, [
    item('a', { flex: 1 }),
    item('b', {
      width: 200,
      title: 'Orders &amp; bills',
      split: { side: 'before', collapseDirection: 'right' },
    }),
    item('c', { width: 100, split: { side: 'before', collapsible: true } }),
  ]);
  const [first, second] = [view.down('#b').splitter, view.down('#c').splitter];
  // The items beside this splitter are plain components, and asking for `collapsible` doesn't make
  // it announce an expanded state.
  expect(second.el.dom.hasAttribute('aria-expanded')).toBe(false);
  const told = (splitter: any) =>
    ['label', 'orientation', 'valuenow'].map((name) => splitter.el.dom.getAttribute(`aria-${name}`));
  // The value is the position in percent along the whole row, not within the two neighbours: `a`
  // is 100 wide, which would be 33 percent of the 300 shared with `b`, but 25 is told. The label
  // is the title with its entities decoded.
  expect(first.getWidth()).toBe(5);
  expect([told(first), told(second)]).toEqual([
    ['Orders & bills', 'vertical', '25'],
    ['Resize', 'vertical', '75'],
  ]);
  // The bar goes from 100 to 181, which turns 25 percent into 45.
  await drag(first.el, 81, 0);
  expect(told(first)[2]).toBe('45');
});

test('Escape puts a splitter back that is dragged, by mouse or by key', async () => {
  const view = show(row, [item('a', { flex: 1 }), item('b', { width: 200, split: true })]);
  const { splitter } = view.down('#b');
  const pressEscape = () => userEvent.keyboard('{Escape}');
  await drag(splitter.el, 50, 0, pressEscape);
  splitter.focus();
  // The key is repeated and not released, so the bar has left 205 while the items keep their
  // sizes.
  await userEvent.keyboard('{ArrowRight>9}');
  expect(splitter.getX() - view.getX()).toBeGreaterThan(205);
  // Escape comes before the key is let go; the release that follows must not apply the abandoned
  // move.
  await userEvent.keyboard('{Escape}{/ArrowRight}');
  expect([widths(view), splitter.getX() - view.getX(), splitter.hasCls('w-splitter-active')]).toEqual([
    [205, 5, 200],
    205,
    false,
  ]);
  // A drag after two cancelled ones has its full effect, so no state is left over from them.
  await drag(splitter.el, 50, 0);
  expect(widths(view)).toEqual([255, 5, 150]);
});

// The driver there presses a held key only once.
test.skipIf(server.browser === 'webkit')(
  'arrow keys move the bar by little, and faster when held',
  async () => {
    const view = show(row, [item('a', { flex: 1 }), item('b', { width: 200, split: true })]);
    const { splitter } = view.down('#b');
    splitter.focus();
    // Down counts as forward in a row, just like Right: two steps on and one back turn 205 into
    // 206.
    await userEvent.keyboard('{ArrowRight}{ArrowDown}{ArrowLeft}');
    expect(widths(view)).toEqual([206, 5, 199]);
    // The bar stops at 365, where `b` would have its least width of 40, but `a` stays at 206 until
    // the key is let go.
    await userEvent.keyboard('{ArrowRight>300}');
    expect([widths(view)?.[0], splitter.getX() - view.getX()]).toEqual([206, 365]);
    // Held at the limit, it turns back at once.
    await userEvent.keyboard('{/ArrowRight}{ArrowLeft}');
    expect(widths(view)).toEqual([364, 5, 41]);
  },
);

test('a click on its handle and a double click on the bar collapse a panel, and bring it back', async () => {
  const view = show(row, [
    item('a', { wtype: 'testfolder', width: 100, split: 'after' }),
    item('b', { flex: 1 }),
  ]);
  const panel = view.down('#a');
  const { splitter } = panel;
  // The bar keeps its 5 pixels and the folder 10, which leaves 395 for `b`.
  await userEvent.click(splitter.collapseEl.dom);
  expect([panel.collapsed, widths(view), splitter.hasCls('w-splitter-collapsed')]).toEqual([
    'left',
    [10, 5, 395],
    true,
  ]);
  // There is nothing to resize now.
  await drag(splitter.el, 50, 0);
  expect(widths(view)).toEqual([10, 5, 395]);
  // The position near the top of the bar keeps the double click off the handle in its middle.
  await userEvent.dblClick(splitter.el.dom, { position: { x: 2, y: 5 } });
  expect([panel.collapsed, widths(view), splitter.hasCls('w-splitter-collapsed')]).toEqual([
    false,
    [100, 5, 305],
    false,
  ]);
});

test.each([
  ['a region', 'border', { region: 'west', split: true }],
  ['an item of a row', row, { split: 'after' }],
])(
  'pulled by its handle, the splitter of %s resizes it, and nothing collapses',
  async (_name, layout, more) => {
    // One set of items serves both layouts: the border layout goes by `region`, the row by `flex`.
    const view = show(layout as never, [
      item('a', { wtype: 'testfolder', width: 100, ...more }),
      item('b', { region: 'center', flex: 1 }),
    ]);
    const panel = view.down('#a');
    const { collapseEl } = panel.splitter;
    // Press and release on the same handle can also count as a click, and that must not collapse
    // the panel which the drag has just resized.
    await drag(collapseEl, 50, 0);
    expect([panel.getWidth(), panel.collapsed]).toEqual([150, false]);
    // Along the bar: once Escape has put it back, the button is let go above the handle.
    await drag(collapseEl, 0, 12, () => userEvent.keyboard('{Escape}'));
    expect([panel.getWidth(), panel.collapsed]).toEqual([150, false]);
    // A click without a drag still collapses it, so ignoring clicks ends with the drag.
    await userEvent.click(collapseEl.dom);
    expect(panel.collapsed).toBe('left');
  },
);

test.each([
  ['its splitter', 'splitter.collapseEl', {}, 'right'],
  ['its own tool', 'collapseTool.el', {}, 'right'],
  ['its splitter, as configured', 'splitter.collapseEl', { collapseDirection: 'top' }, 'top'],
])('a panel in a row gives way to its neighbours by %s', async (_name, path, more, side) => {
  const view = show(row, [
    item('a', { flex: 1 }),
    item('b', { wtype: 'panel', title: 'B', width: 200, split: true, collapsible: true, ...more }),
  ]);
  const panel = view.down('#b');
  // Without animation the collapsed state and the widths can be compared right after the click.
  panel.animCollapse = false;
  const { dom } = path.split('.').reduce((owner, name) => owner[name], panel);
  await userEvent.click(dom);
  // Collapsed to the right, `b` becomes narrow and `a` grows beyond its 205 pixels; collapsed to
  // the top, `b` leaves `a` no additional width.
  expect([panel.collapsed, view.down('#a').getWidth() > 205]).toEqual([side, side === 'right']);
});

test('a drag without an effect: the neighbour has gone meanwhile', async () => {
  const view = show(row, [item('a', { flex: 1 }), { wtype: 'splitter' }, item('b', { width: 200 })]);
  // `b` is removed while the button is down. Letting go then finds nothing to resize, and `a`
  // fills the row but for the bar.
  await drag(view.down('splitter').el, -50, 0, async () => view.remove('b'));
  expect(widths(view)).toEqual([405, 5]);
});

test('the splitter of a region resizes it, as far as the other regions allow', async () => {
  const view = show('border' as never, [
    item('west', { region: 'west', flex: 1, split: true, minWidth: 100 }),
    item('east', { region: 'east', width: '25%', split: true }),
    item('center', { region: 'center', maxWidth: 250 }),
    item('fixed', { region: 'south', height: 20, split: true, splitterResize: false }),
  ]);
  // Two bars leave 400: a quarter goes to `east`, and `west` and the center share the other 300.
  // The sizes come in the order west, its bar, the bar of east, east, center, then the south bar
  // and region.
  expect(widths(view)).toEqual([150, 5, 5, 100, 150, 410, 410]);
  await drag(view.down('#west').splitter.el, 40, 0);
  expect(widths(view)?.slice(0, 5)).toEqual([190, 5, 5, 100, 110]);
  // `west` stops at its minimum of 100, and the center takes up the difference.
  await drag(view.down('#west').splitter.el, -200, 0);
  expect(widths(view)?.slice(0, 5)).toEqual([100, 5, 5, 100, 200]);
  // The center limits this drag: it may grow from 200 to 250 only, so `east` gives 50 pixels
  // instead of 90.
  await drag(view.down('#east').splitter.el, 90, 0);
  expect(widths(view)?.slice(0, 5)).toEqual([100, 5, 5, 50, 250]);
  view.down('#east').splitter.focus();
  await userEvent.keyboard('{ArrowLeft}');
  expect(widths(view)?.slice(0, 5)).toEqual([100, 5, 5, 51, 249]);
  // With `splitterResize` off, the bar is there but dragging it changes nothing.
  await drag(view.down('#fixed').splitter.el, 0, -30);
  expect(view.down('#fixed').getHeight()).toBe(20);
});

test('a small collapsed region is marked, and its splitter refuses to resize it', async () => {
  const view = show('border' as never, [
    item('west', {
      wtype: 'testfolder',
      region: 'west',
      width: 100,
      split: true,
      collapseMode: 'mini',
      collapsedCls: 'small',
    }),
    item('center', { region: 'center' }),
  ]);
  const west = view.down('#west');
  west.collapse();
  // `collapsedCls` becomes part of a class on the region, together with the mode, and goes onto
  // the splitter as it is.
  expect([west.hasCls('w-component-small-mini'), west.splitter.hasCls('small')]).toEqual([true, true]);
  await drag(west.splitter.el, 50, 0);
  expect(west.getWidth()).toBe(10);
  // Toggling from the splitter expands the region, which also takes the mark off again.
  west.splitter.toggleTargetCmp();
  expect([west.hasCls('w-component-small-mini'), west.getWidth()]).toEqual([false, 100]);
});

test('what was out of sight during a drag has its share afterwards, and so has what comes later', async () => {
  const view = show(
    row,
    [
      item('a', { flex: 1 }),
      item('b', { flex: 2, split: true }),
      item('c', { flex: 1, hidden: true }),
      {
        wtype: 'panel',
        itemId: 'd',
        flex: 1,
        collapsible: true,
        animCollapse: false,
        collapseDirection: 'right',
      },
    ],
    { width: 505 },
  );
  const panel = view.down('#d');
  // The hidden `c` has no share yet: 500 pixels over flexes of 1, 2 and 1 make 125, 250 and 125.
  expect(widths(view)?.slice(0, 3)).toEqual([125, 5, 250]);
  panel.collapse();
  // The drag shifts flex between `a` and `b`, but their sum has to stay 3. Were pixels stored as
  // flex instead, the items that appear later would get next to nothing.
  await drag(view.down('#b').splitter.el, 30, 0);
  panel.expand();
  expect(panel.getWidth()).toBe(125);
  view.down('#c').show();
  // With `c` shown, the flexes add up to 5, so one share of the 500 pixels is 100; a sixth makes
  // it 83.
  expect([view.down('#c').getWidth(), panel.getWidth()]).toEqual([100, 100]);
  expect(view.add(item('e', { flex: 1 })).getWidth()).toBe(83);
});
