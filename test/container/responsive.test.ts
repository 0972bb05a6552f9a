/*
 * Builds panels and viewports in a real browser page and checks that options given under width
 * rules are applied when the page's size makes a rule hold. A test sizes the page, builds a
 * component and compares its region, size or position with pixel numbers. The page's size is
 * shared by all tests, so it is read once on load and put back after each of them. Changes after
 * construction go through a helper that waits for frames, because rules answer later than the
 * resize itself.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Panel, Viewport } from '../../src';

const { innerWidth, innerHeight } = window;
afterEach(() => page.viewport(innerWidth, innerHeight));

const resizeTo = async (width: number) => {
  await page.viewport(width, innerHeight);
  // Rules are asked in the next frame.
  await new Promise(requestAnimationFrame);
  // One frame more, so that what the rules changed in the frame before is in place when a test
  // reads it.
  await new Promise(requestAnimationFrame);
};

test('rules set options when they begin to hold, and leave alone what people change afterwards', async () => {
  const view = new Viewport({
    layout: 'border',
    items: [
      {
        title: 'Lists',
        itemId: 'lists',
        width: 200,
        height: 100,
        collapsible: true,
        animCollapse: false,
        plugins: {
          ptype: 'responsive',
          responsiveConfig: {
            'width < 600': { region: 'north', collapsed: true },
            'width >= 600': { region: 'west', collapsed: false },
          },
        },
      },
      { region: 'center' },
    ],
  });
  const lists = view.down('#lists') as Panel;
  // A collapsed panel answers with a side such as 'top', so the double negation reduces that to
  // true or false.
  const look = () => [lists.region, !!lists.getCollapsed()];
  const resize = async (width: number) => {
    await resizeTo(width);
    return look();
  };
  expect(look()).toEqual(['west', false]);
  lists.collapse();
  // At 700 the rule for 600 and more still holds as it did before, so the collapse made by hand
  // survives.
  expect(await resize(700)).toEqual(['west', true]);
  lists.expand();
  // Crossing 600 makes the other rule begin to hold, and it collapses the panel although it was
  // just expanded.
  expect(await resize(500)).toEqual(['north', true]);
  lists.expand();
  expect(await resize(400)).toEqual(['north', false]);
  // In the north the panel spans the page, so its own width of 200 gives way to 400.
  expect(lists.getWidth()).toBe(400);
});

test('a panel can start collapsed by a rule', () => {
  const panel = new Panel({
    renderTo: document.body,
    title: 'Lists',
    height: 200,
    collapsible: true,
    plugins: { ptype: 'responsive', responsiveConfig: { 'width > 0': { collapsed: true } } },
  });
  // A height below 50 in place of the configured 200 shows that the panel was really drawn
  // collapsed and does not merely say so.
  expect([panel.getCollapsed(), panel.getHeight() < 50]).toEqual(['top', true]);
});

test('rules hold from the first picture on, over sizes of the component and for the viewport itself', async () => {
  const sized = new Panel({
    renderTo: document.body,
    width: 300,
    plugins: 'responsive',
    responsiveConfig: { 'width > 0': { width: 250 } },
  });
  // Read without waiting for a frame: the rule's 250 has to replace the 300 during construction.
  expect(sized.getWidth()).toBe(250);
  sized.destroy();
  await page.viewport(500, innerHeight);
  const view = new Viewport({
    layout: 'hbox',
    responsiveConfig: { 'width < 600': { layout: 'vbox' }, 'width >= 600': { layout: 'hbox' } },
    items: [1, 2].map(() => ({ width: 100, height: 50 })),
  });
  const second = () => view.items.last().getXY();
  // Stacked, the second item lies below the first, which is 50 high; side by side it lies to the
  // right of the first, which is 100 wide.
  expect(second()).toEqual([0, 50]);
  await resizeTo(700);
  expect(second()).toEqual([100, 0]);
});

test('a rule may change a part of the layout', async () => {
  await page.viewport(500, innerHeight);
  const view = new Viewport({
    layout: { type: 'box', align: 'stretch' },
    responsiveConfig: {
      'width < 600': { layout: { vertical: true } },
      'width >= 600': { layout: { vertical: false } },
    },
    items: [{ flex: 1 }, { flex: 1 }],
  });
  const size = () => [view.items.first().getWidth(), view.items.first().getHeight()];
  // Rules give just the direction, so type and align must survive the merge. Stretched and
  // vertical, an item has the full 500 and half the height; horizontal at 700 it has 350 and the
  // full height.
  expect(size()).toEqual([500, innerHeight / 2]);
  await resizeTo(700);
  expect(size()).toEqual([350, innerHeight]);
});

// The pairs are the widths of both items at 800 and then at 700. With flex 1 to 3, 800 splits into
// 200 and 600; with 1 to 1, 700 splits into 350 and 350. Column widths are fractions of the page:
// 0.25 and 0.75 of 800, then 0.25 and 0.5 of 700.
test.each([
  [
    'hbox',
    'flex',
    3,
    1,
    [
      [200, 600],
      [350, 350],
    ],
  ],
  [
    'column',
    'columnWidth',
    0.75,
    0.5,
    [
      [200, 600],
      [175, 350],
    ],
  ],
  [
    'anchor',
    'anchor',
    '50%',
    '100%',
    [
      [800, 400],
      [700, 700],
    ],
  ],
] as const)(
  'in the layout "%s" the option "%s" follows its rules at once',
  async (layout, name, wide, narrow, widths) => {
    // Starts on the narrow side, so that the step to 800 makes a rule change hands.
    await page.viewport(700, innerHeight);
    const view = new Viewport({
      layout,
      items: [
        {
          height: 20,
          ...{ hbox: { flex: 1 }, column: { columnWidth: 0.25 }, anchor: { anchor: '100%' } }[layout],
        },
        {
          height: 20,
          plugins: 'responsive',
          responsiveConfig: { 'width >= 750': { [name]: wide }, 'width < 750': { [name]: narrow } },
        },
      ],
    });
    for (const [index, width] of [800, 700].entries()) {
      await resizeTo(width);
      expect(view.items.items.map((item: Panel) => item.getWidth())).toEqual(widths[index]);
    }
  },
);

test.each(['auto', 'vbox', 'hbox'] as const)(
  'the scroller of a viewport scrolls the page: %s',
  async (layout) => {
    const items = [{ wtype: 'component' as const, html: 'A', height: 3000 }];
    const view = new Viewport({ layout, scrollable: true, items });
    const seen: number[] = [];
    view.getScrollable()?.on('scroll', (_scroller: unknown, _x: number, y: number) => void seen.push(y));
    view.scrollTo(0, 300);
    // Scroll events arrive after the call that caused them, hence the polling.
    await expect.poll(() => seen).toEqual([300]);
    // The three numbers agree only if the page itself moved, not an element inside it.
    expect([
      view.getScrollY(),
      window.scrollY,
      view.items.first().el.dom.getBoundingClientRect().top,
    ]).toEqual([300, 300, -300]);
    view.destroy();
    expect(document.documentElement.style.overflow).toBe('');
  },
);
