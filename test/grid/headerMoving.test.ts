/*
 * Pointer gestures drag column headers about, and the tests compare what the grid shows
 * afterwards: the nesting of headers, the cells of the first row, events and saved state. Column
 * texts double as item ids, so one letter finds a header and also names its cells. A drag leaves
 * the button down, which lets a test look at arrows and note halfway; a drop runs the same drag
 * and then lets go. Where no gesture is needed, a test calls the drop zone directly.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container } from '../../src';
import { mouse } from '../support/pointer';
import { headers, listen, makeGrid } from './support';

/** Columns a, b, the group G with c and d, and e. */
const columns = (more: Record<string, object> = {}) => {
  // The extra options are spread last, so a test can override any default of one column under its
  // text.
  const make = (text: string) => ({ text, dataIndex: 'name', itemId: text, width: 60, ...more[text] });
  return [make('a'), make('b'), { text: 'G', columns: [make('c'), make('d')], ...more.G }, make('e')];
};

const find = ({ headerCt }: any, name: string) => headerCt.down(`gridcolumn[text=${name}]`);

/** The headers as they are nested: "a b G(c d) e". */
const order = (headerCt: any): string =>
  headerCt.items.items
    .map((each: any) => (each.isGroupHeader ? `${each.text}(${order(each)})` : each.text))
    .join(' ');

const cellIds = ({ view }: any): string =>
  [...view.el.dom.querySelector('.w-grid-row').children]
    .map((cell) => cell.getAttribute('data-columnid'))
    .join(' ');

/** Drags a header onto one half of another: "|b" is in front of b, "b|" behind it. */
async function drag(grid: any, name: string, to: string, target = grid): Promise<void> {
  // The bar is taken off to find the target. A quarter of the width lies in the front half, three
  // quarters in the rear one: about 15 or 45 pixels into a title of 60. The button is still down
  // when this returns.
  const { left, width, top, height } = find(target, to.replace('|', '')).titleEl.dom.getBoundingClientRect();
  await mouse.press(find(grid, name).titleEl);
  await mouse.move([left, top + 5]);
  await mouse.move([left + width * (to.startsWith('|') ? 0.25 : 0.75), top + height / 2]);
}

async function drop(grid: any, name: string, to: string, target = grid): Promise<void> {
  await drag(grid, name, to, target);
  const { left, width, top, height } = find(target, to.replace('|', '')).titleEl.dom.getBoundingClientRect();
  await mouse.release([left + width * (to.startsWith('|') ? 0.25 : 0.75), top + height / 2]);
}

const arrows = () =>
  [...document.querySelectorAll<HTMLElement>('.w-col-move-top, .w-col-move-bottom')].filter(
    (each) => each.offsetWidth,
  );

// The last entry is what columnmove reports. For a behind b it is 0>2: the place behind b is
// counted while a still stands at 0, though a ends up at 1. With d in front of e the cells keep
// their order and d merely leaves the group, yet the event comes, as 3>4.
test.each([
  ['a', 'b|', 'b a G(c d) e', '0>2'],
  ['e', '|a', 'e a b G(c d)', '4>0'],
  ['G', '|a', 'G(c d) a b e', '2>0'],
  ['G', 'e|', 'a b e G(c d)', '2>4'],
  ['b', '|d', 'a G(c b d) e', '1>3'],
  ['c', '|a', 'c a b G(d) e', '2>0'],
  ['d', '|e', 'a b G(c) d e', '3>4'],
])('%s dropped at %s', async (name, to, expected, indexes) => {
  const grid = makeGrid({ columns: columns(), width: 400 });
  // Has to stay empty: the cells follow a move without a refresh of the view.
  const refreshes = listen(grid.view, ['refresh']);
  const moves = listen(
    grid,
    ['columnmove'],
    (root, { text }, from, at) => `${root === grid.headerCt} ${text} ${from}>${at}`,
  );
  await drop(grid, name, to);
  expect(order(grid.headerCt)).toBe(expected);
  const ids = grid.getVisibleColumns().map((each: any) => each.getItemId());
  // Without G and its parentheses "b a G(c d) e" becomes "b a c d e", which the cells have to
  // match, and the visible columns have to match the cells.
  expect([cellIds(grid), ids.join(' ')]).toEqual([expected.replace(/[G()]/g, ''), cellIds(grid)]);
  expect([moves, refreshes]).toEqual([[`columnmove true ${name} ${indexes}`], []]);
  // All headers stand where their cells are, and letting go was no click.
  const boxes = grid.getVisibleColumns().map((each: any) => each.getX() - grid.headerCt.getX());
  expect(boxes).toEqual([0, 60, 120, 180, 240]);
  expect([grid.store.getSorters().length, arrows(), find(grid, name).containsFocus]).toEqual([0, [], true]);
});

// In the fourth case the target a is the one that may not be dragged, and b is kept from taking
// the first place from it; in the fifth a itself is picked up.
test.each<[string, string, string, object?]>([
  ['where it is already', 'a', '|b'],
  ['onto itself', 'a', 'a|'],
  ['into itself', 'G', '|d'],
  ['in front of what stays the first', 'b', '|a', { a: { draggable: false } }],
  ['when it may not be dragged', 'a', 'b|', { a: { draggable: false } }],
  ['out of a sealed group', 'c', '|a', { G: { sealed: true } }],
  ['into a sealed group', 'a', '|d', { G: { sealed: true } }],
])('no header is moved %s', async (_name, name, to, more) => {
  const grid = makeGrid({ columns: columns(more as any), width: 400 });
  // Stops halfway, because a refused place must show neither arrows nor the class of a good drop
  // while the button is down. The drop below makes the whole gesture again.
  await drag(grid, name, to);
  expect([arrows(), document.querySelector('.w-grid-col-dd.w-dd-drop-ok')]).toEqual([[], null]);
  await drop(grid, name, to);
  expect(order(grid.headerCt)).toBe('a b G(c d) e');
});

test('a header beside a group is met and dragged by all of its height', async () => {
  const grid = makeGrid({ columns: columns(), title: 'Above', width: 400 });
  const { left, top } = find(grid, 'a').el.dom.getBoundingClientRect();
  for (const y of [-10, 4, 40]) {
    await mouse.move([left + 20, top + y], { pressed: false });
  }
  expect(find(grid, 'a').titleEl.hasCls('w-column-header-over')).toBe(true);
  const behind = find(grid, 'b').el.dom.getBoundingClientRect().right - 10;
  await mouse.press([left + 20, top + 4]);
  await mouse.move([left + 40, top + 4]);
  await mouse.move([behind, top + 4]);
  await mouse.release([behind, top + 4]);
  expect(order(grid.headerCt)).toBe('b a G(c d) e');
});

test('arrows and a note show where the header goes, and nowhere else does a drop count', async () => {
  const grid = makeGrid({ columns: columns(), width: 400 });
  const { headerCt } = grid;
  headerCt.showMenuBy(null, find(grid, 'a').triggerEl, find(grid, 'a'));
  await drag(grid, 'a', 'b|');
  const { right, top, bottom } = find(grid, 'b').el.getRegion();
  const boxes = arrows().map((each) => each.getBoundingClientRect());
  expect(boxes.map(({ left, width }) => left + width / 2)).toEqual([right, right]);
  expect([boxes[0]?.bottom, boxes[1]?.top]).toEqual([top, bottom]);
  const note = document.querySelector('.w-grid-col-dd') as HTMLElement;
  expect([note.textContent, note.classList.contains('w-dd-drop-ok')]).toEqual(['a', true]);
  expect([headerCt.dragging, headerCt.menu.isVisible()]).toEqual([true, false]);
  await mouse.move([200, 150]);
  expect([arrows(), note.classList.contains('w-dd-drop-ok')]).toEqual([[], false]);
  await mouse.release([200, 150]);
  await expect.poll(() => headerCt.dragging).toBe(false);
  expect(order(headerCt)).toBe('a b G(c d) e');
  headerCt.reorderer.disable();
  await drop(grid, 'a', 'b|');
  expect(order(headerCt)).toBe('a b G(c d) e');
  headerCt.reorderer.enable();
  await drop(grid, 'a', 'b|');
  expect(order(headerCt)).toBe('b a G(c d) e');
});

test('a share of the width is kept for the way back out of a group', async () => {
  // Of 402 pixels 400 are left for headers, so a gets 400 - 4 * 60 = 160. Inside the group this is
  // a plain width without flex, and it remains one right after the way out.
  const grid = makeGrid({ columns: columns({ a: { width: null, flex: 1 } }), width: 402 });
  const a = find(grid, 'a');
  await drop(grid, 'a', '|c');
  expect([headers(grid), a.flex]).toEqual(['b 60, a 160, c 60, d 60, e 60', null]);
  await drop(grid, 'a', '|b');
  expect([headers(grid), a.flex]).toEqual(['a 160, b 60, c 60, d 60, e 60', null]);
  // Once the panel has another width, the next move brings the flex back: 498 - 240 = 258.
  grid.setWidth(500);
  await drop(grid, 'a', 'b|');
  expect([headers(grid), a.flex]).toEqual(['b 60, a 258, c 60, d 60, e 60', 1]);
});

test('headers are found again in the groups that they were moved to', async () => {
  const make = () => makeGrid({ columns: columns({ b: { stateId: 'b' } }), width: 400 });
  const first = make();
  // From a b G(c d) e these moves lead to b G(c a d) e, then b G(a d) e c, then G(a d) e c b.
  for (const [name, to] of [
    ['a', '|d'],
    ['c', 'e|'],
    ['b', 'c|'],
  ] as const) {
    await drop(first, name, to);
  }
  find(first, 'a').setWidth(90);
  expect(order(first.headerCt)).toBe('G(a d) e c b');
  await drop(first, 'd', 'b|');
  const second = make();
  second.applyState(JSON.parse(JSON.stringify(first.getState())));
  expect([order(second.headerCt), headers(second)]).toEqual(['G(a) e c b d', headers(first)]);
  // This empties G, which then disappears. The state goes to a grid that still has G(a) and to a
  // fresh one, and both have to end up alike.
  await drop(first, 'a', 'd|');
  second.applyState(JSON.parse(JSON.stringify(first.getState())));
  const third = make();
  third.applyState(JSON.parse(JSON.stringify(first.getState())));
  expect([order(second.headerCt), order(third.headerCt), headers(third)]).toEqual([
    'e c b d a',
    'e c b d a',
    headers(first),
  ]);
  expect(cellIds(third)).toBe('e c b d a');
});

test('a listener that fails leaves nothing behind', () => {
  const grid = makeGrid({ columns: columns(), width: 400 });
  const { headerCt } = grid;
  const { dropZone } = headerCt.reorderer;
  const [header, target] = [find(grid, 'a'), find(grid, 'b')];
  grid.on('columnmove', () => {
    throw new Error('a listener');
  });
  dropZone.valid = true;
  // The error of the listener arrives at window.reportError; the mock counts it and keeps it from
  // failing the test run.
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  dropZone.onNodeDrop(null, null, null, { header, dropLocation: { pos: 'after', header: target } });
  expect(reported).toHaveBeenCalledOnce();
  reported.mockRestore();
  expect([order(headerCt), headerCt.isDDMoveInGrid]).toEqual(['b a G(c d) e', false]);
  target.destroy();
  expect(cellIds(grid)).toBe('a c d e');
});

test('a header dropped on the other half of a locked panel is locked or unlocked there', async () => {
  const calls: unknown[] = [];
  const note =
    (name: string) =>
    ({ text }: any, index: number, owner: any) =>
      void calls.push([name, text, index, owner.text ?? owner.getItemId()]);
  // For x the expression yields lockable: false, for the others undefined, as if nothing were set.
  const half = (itemId: string, isLocked: boolean, names: string[]): any => ({
    wtype: 'gridpanel',
    itemId,
    isLocked,
    scrollerOwner: false,
    width: 200,
    columns: {
      itemId: `${itemId}Ct`,
      items: names.map((text) => ({
        text,
        dataIndex: 'name',
        width: 60,
        lockable: text !== 'x' && undefined,
      })),
    },
  });
  // A plain container plays the panel around both halves. Its lock and unlock merely take notes,
  // so no header changes sides and the indexes refer to the first order: 2 is behind x and a, 1 is
  // between b and c.
  const owner: any = new Container({
    renderTo: document.body,
    layout: 'hbox',
    items: [half('locked', true, ['x', 'a']), half('normal', false, ['b', 'c'])],
    ...{ scrollerOwner: true, lock: note('lock'), unlock: note('unlock') },
  });
  const [locked, normal] = owner.items.items;
  await drop(normal, 'b', 'a|', locked);
  await drop(locked, 'a', '|c', normal);
  await drop(locked, 'x', '|c', normal);
  // With b hidden, c is the last visible column of its half, so dropping it elsewhere must add no
  // call.
  normal.headerCt.items.getAt(0).hide();
  // Something has to stay.
  await drop(normal, 'c', 'a|', locked);
  expect(calls).toEqual([
    ['lock', 'b', 2, 'lockedCt'],
    ['unlock', 'a', 1, 'normalCt'],
  ]);
});

test('the strip scrolls while a header is dragged to its end', async () => {
  const many = Array.from({ length: 9 }, (_, index) => ({ text: `c${index}`, dataIndex: 'name' }));
  const grid = makeGrid({ columns: many });
  await mouse.press(find(grid, 'c0').titleEl);
  await mouse.move([250, 10]);
  await mouse.move([290, 10]);
  // Polled, since the scrolling goes on by itself while the pointer rests near the end.
  await expect.poll(() => grid.view.getScrollX()).toBeGreaterThan(200);
  await userEvent.keyboard('{Escape}');
  await mouse.release([290, 10]);
});
