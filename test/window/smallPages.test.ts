/*
 * Checks that windows remain usable on pages smaller than they would like to be, and that they
 * return to their own sizes once there is room. Tests set the page with resizePage, open a window
 * with show, and fill it with configs from form and grid. Whether people can reach everything is
 * decided by findLost, which scrolls to every visible field and button by way of bringIntoSight
 * and reports those that stay hidden. After each test the page gets back its first size.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Dova, DovaWindow, type WindowOptions } from '../../src';
import { makeScreen } from '../layout/screens';
import { numbersFrom } from '../support/random';

/**
 * Read once, before any test changes the page, as this is the size that is restored. Code that
 * needs the present size has to ask window for it.
 */
const { innerWidth, innerHeight } = window;
const resizePage = async (width: number, height: number) => {
  await page.viewport(width, height);
  // The page may learn of its new size later than the call returns, so this waits until it reports
  // it.
  await expect.poll(() => [window.innerWidth, window.innerHeight]).toEqual([width, height]);
};

// As a viewport has it
beforeEach(() => {
  document.body.style.overflow = 'hidden';
});
afterEach(async () => {
  document.body.style.overflow = '';
  await resizePage(innerWidth, innerHeight);
});

const show = (options: object): any =>
  new DovaWindow({
    title: 'Order',
    buttons: [{ text: 'Save' }],
    ...options,
  } as Partial<WindowOptions>).show();
const sizeOf = (target: any) => [target.getWidth(), target.getHeight()];

const form = (count: number, options: object = {}) => ({
  wtype: 'form',
  items: Array.from({ length: count }, (_, index) => ({ wtype: 'textfield', fieldLabel: `Field ${index}` })),
  ...options,
});
const grid = (options: object = {}) => ({
  wtype: 'grid',
  title: 'Lines',
  columns: [{ text: 'Name', dataIndex: 'name' }],
  store: { fields: ['name'], data: Array.from({ length: 50 }, (_, row) => ({ name: `Row ${row}` })) },
  ...options,
});

/** Brings an element as far into sight as people can, with the mouse alone. Answers how many pixels high it shows. */
function bringIntoSight(node: Element): number {
  // Starts with the height of the page. Every ancestor that clips can narrow this range further
  // down.
  let { top, bottom } = { top: 0, bottom: window.innerHeight };
  const around: Element[] = [];
  for (let each = node.parentElement; each; each = each.parentElement) {
    const { overflowY } = getComputedStyle(each);
    if (overflowY === 'auto' || overflowY === 'scroll') {
      // Puts the node one pixel below the upper edge of what scrolls. The browser limits the
      // value, so near the end of the content the node simply stays lower.
      each.scrollTop += node.getBoundingClientRect().top - each.getBoundingClientRect().top - 1;
    }
    // Hidden overflow clips as well, but people can't scroll it with the mouse, so it is just
    // remembered here. The body is left out, since its overflow is set by beforeEach and the
    // page's height is already counted.
    if (overflowY !== 'visible' && each !== document.body) {
      around.push(each);
    }
  }
  // Measured after all the scrolling, because scrolling an outer element moves the inner ones
  // again.
  for (const rect of [node, ...around].map((each) => each.getBoundingClientRect())) {
    top = Math.max(top, rect.top);
    bottom = Math.min(bottom, rect.bottom);
  }
  // Negative if nothing shows: a node from 340 to 362 on a page 325 high gives 325 - 340 = -15.
  // findLost takes anything below 10 as lost.
  return Math.round(bottom - top);
}

/** Fields and buttons that nobody can get to without the keyboard. */
const findLost = (view: any): string[] =>
  [...view.el.dom.querySelectorAll('input, textarea, .w-btn')]
    .filter((node) => node.checkVisibility({ visibilityProperty: true, opacityProperty: true }))
    .filter((node) => bringIntoSight(node) < 10)
    .map((node) => node.closest('.w-field, .w-btn').textContent);

test('random windows can be used whole on a small page', async () => {
  const findInAll = async (height: number) => {
    await resizePage(1000, height);
    return Array.from({ length: 60 }, (_, seed) => {
      // A size that the random screen has is replaced by 900, and one that it lacks stays missing.
      // The seeds are fixed, so a failing window can be made again from its number.
      const { wtype, width, height: own, ...content } = makeScreen(numbersFrom(seed + 1));
      const view = show({ ...content, width: width && 900, height: own && 900 });
      const lost = findLost(view);
      view.destroy();
      return lost;
    });
  };
  // The large page is the yardstick. A window fails only if it loses more on the small page than
  // here.
  const onLargePage = await findInAll(2600);
  const onSmallPage = await findInAll(320);
  // Some lack a height of their own, on any page.
  expect(
    onSmallPage.flatMap((lost, seed) => (lost.length > onLargePage[seed].length ? [[seed, lost]] : [])),
  ).toEqual([]);
});

const column = { type: 'vbox', align: 'stretch' };
test.each([
  ['a form with buttons of its own', { layout: 'fit', items: [form(30, { buttons: [{ text: 'Own' }] })] }],
  [
    'a card, also one that comes later',
    { layout: 'card', items: [form(1)] },
    (view: any) => view.setActiveItem(view.add(form(30))),
  ],
  [
    'a tab, also one that comes later',
    { layout: 'fit', height: 900, items: [{ wtype: 'tabpanel', items: [form(1, { title: 'A' })] }] },
    (view: any) => {
      const tabs = view.down('tabpanel');
      tabs.setActiveTab(tabs.add(form(30, { title: 'B' })));
    },
  ],
  ['a part that takes the rest', { layout: column, height: 700, items: [form(7), form(9, { flex: 1 })] }],
  ['fields without a layout', { items: form(30).items }],
  [
    'regions',
    {
      layout: 'border',
      height: 700,
      items: [
        { region: 'north', ...form(5) },
        { region: 'center', ...grid() },
        { region: 'south', ...form(5) },
      ],
    },
  ],
])('on a small page people get to all of %s', async (_name, options, change?: (view: any) => void) => {
  await resizePage(700, 325);
  const view = show({ width: 400, ...options });
  change?.(view);
  // The window takes the whole height of 325, so it starts at 0, and (700 - 400) / 2 = 150 puts it
  // in the middle.
  expect([sizeOf(view), view.getXY(), findLost(view)]).toEqual([[400, 325], [150, 0], []]);
  // What belongs to all fields stays beside them.
  for (const button of view.query('button').slice(0, 2)) {
    expect(button.el.dom.getBoundingClientRect().bottom).toBeLessThan(325);
  }
});

test('what scrolls by itself takes what room there is, but not too little', async () => {
  const view = show({ width: 400, height: 700, layout: column, items: [form(6), grid({ flex: 1 })] });
  const rows = view.down('gridview').el;
  await resizePage(1000, 500);
  await expect.poll(() => view.getHeight()).toBe(500);
  // At a height of 500 the grid gives way and the window itself needs no scrolling.
  expect([view.getScrollable(), rows.getHeight() > 100]).toEqual([null, true]);
  await resizePage(1000, 325);
  await expect.poll(() => view.getHeight()).toBe(325);
  // At 325 the rows stop shrinking at 100 pixels, and all of them can still be brought into sight.
  expect([bringIntoSight(rows.dom), rows.getHeight()]).toEqual([100, 100]);
});

test('parts keep the height that they were given, and get back what a small page has changed', async () => {
  await resizePage(1000, 700);
  const low = grid({ itemId: 'low', height: 80 });
  const rest = grid({ itemId: 'rest', flex: 1 });
  const view = show({ width: 400, height: 400, layout: column, items: [low, form(5), rest] });
  const heights = () => [view.down('#low'), view.down('#rest')].map((part) => part.getHeight());
  const [, left] = heights();
  expect(left).toBeLessThan(100);
  view.maximize();
  // The page is 700 high and the window was 400, so maximizing adds 300. All of that goes to the
  // part with flex, while the given 80 stays.
  expect(heights()).toEqual([80, left + 300]);
  view.restore();
  expect(heights()).toEqual([80, left]);
  await resizePage(1000, 325);
  // The window gets lower here, yet the flexible part gets higher than it was. The height of 80
  // was asked for and doesn't change.
  await expect.poll(() => heights()[1]).toBeGreaterThan(left);
  expect(heights()[0]).toBe(80);
  await resizePage(1000, 700);
  await expect.poll(heights).toEqual([80, left]);
});

test('a window has its own size wherever there is room for it', async () => {
  // Refers to constants declared below it, which works because it isn't called before they are
  // set.
  const sizes = () => [natural, fixed, lowest].map(sizeOf);
  const natural = show({ layout: 'fit', items: [form(22)] });
  const fixed = show({ x: 100, y: 80, width: 1200, height: 750, maximizable: true });
  const lowest = show({ width: 300, minHeight: 800 });
  const [width] = sizeOf(natural);
  // At a page height of 700 the form doesn't fit, and the window's width includes a scroll bar. At
  // 900 it gets the 779 it needs and is narrower by that bar.
  const bar = Dova.getScrollbarSize().width;
  const [small, large] = [
    [
      [width, 700],
      [1000, 700],
      [300, 700],
    ],
    [
      [width - bar, 779],
      [1200, 750],
      [300, 800],
    ],
  ];
  expect([sizes(), fixed.getXY()]).toEqual([small, [0, 0]]);
  // The state holds the size that was asked for, not the 1000 by 700 that the page allows.
  expect(fixed.getState().size).toEqual({ width: 1200, height: 750 });
  fixed.maximize();
  await resizePage(1300, 900);
  await expect.poll(() => sizeOf(fixed)).toEqual([1300, 900]);
  fixed.restore();
  await expect.poll(sizes).toEqual(large);
  // The page shrinks while the window is hidden, so showing it must fit it to the page anew.
  fixed.hide();
  await resizePage(1000, 700);
  fixed.show();
  await expect.poll(sizes).toEqual(small);
  fixed.maximize();
  fixed.restore({ duration: 10 });
  await expect.poll(() => fixed.maximized).toBe(false);
  expect([sizes(), fixed.height]).toEqual([small, 750]);
  fixed.setHeight(600);
  // The new height fits and is used as it is. The width is still held at 1000, although 1200 was
  // asked for.
  expect(sizeOf(fixed)).toEqual([1000, 600]);
});

test('a window that grows stays in sight, unless people have moved it out of it', async () => {
  await resizePage(800, 500);
  const grow = (y?: number) => {
    const view = show({ width: 300, y, items: [form(2)] });
    view.add(form(10));
    return view.el.getRegion();
  };
  const { top, bottom } = grow();
  // Without a position the growing window moves up until it ends at the page's edge. One that was
  // put at 450 stays there, even though it then reaches beyond the page.
  expect([top > 0, bottom]).toEqual([true, 500]);
  expect(grow(450).top).toBe(450);
});

test('a window without a width has room for its scroll bar', async () => {
  const inputWidths = (count: number) => {
    const { items } = form(14);
    const buttons = Array.from({ length: count }, () => ({ text: 'Button' }));
    const view = show({ items, buttons });
    // The second number is how far the body could be scrolled sideways. It must be 0.
    return [view.down('textfield').inputEl.getWidth(), view.body.dom.scrollWidth - view.body.dom.clientWidth];
  };
  await resizePage(1000, 700);
  const [width] = inputWidths(1);
  await resizePage(1000, 325);
  // On the low page the fields need a vertical scroll bar. The inputs keep the width from the high
  // page, so the window has to be wider by the bar, however many buttons it has.
  expect([0, 1, 2].map(inputWidths)).toEqual([0, 1, 2].map(() => [width, 0]));
});
