/*
 * Scrolls a grid of two halves and checks which rows are in sight and whether both halves agree.
 * Up and down they share one position, that of scrollBody; sideways each half has its own, common
 * to its view, headers and scroll bar. The grids from makeLong start with room for ten rows of 24
 * pixels, so a position of 500 * 24 shows up as "501-510" in the text from seen. Since scroll
 * events come after the position was set, tests wait for a frame or poll before they read rows.
 * Where row heights vary, findGaps compares places on the screen instead.
 */
import { expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { Dova } from '../../../src';
import { drag } from '../../support/mouse';
import { listen, makeNumbers, makeStore } from '../support';
import { columnOf, fourColumns, frame, makeSplit, seen } from './support';

const rowHeight = 24;
const bar = () => Dova.getScrollbarSize();

/** A grid of 1000 rows, ten of which can be seen. */
function makeLong(options: Record<string, any> = {}): any {
  const grid = makeSplit({ store: makeNumbers(1000), height: 300, ...options });
  // Headers, borders and scroll bars take a part of the 300 that isn't known beforehand, so the
  // grid grows by what is missing to 240 pixels of rows: with 230 in sight it becomes 310.
  grid.setHeight(300 + 10 * rowHeight - grid.scrollBody.dom.clientHeight);
  return grid;
}

/** Turns the wheel over an element, `below` pixels under its top, until the rows have moved and stand still again. */
async function turnWheel(over: any, { dom }: any, deltaY: number, below = 50): Promise<void> {
  // The tests run in a frame, while the mouse event wants a point of the whole page, so the
  // frame's own place is added.
  const frameBox = (window.frameElement as Element).getBoundingClientRect();
  const { left, top } = over.dom.getBoundingClientRect();
  const session = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  const [x, y] = [frameBox.left + left + 30, frameBox.top + top + below];
  const before = dom.scrollTop;
  const turn = async () => {
    await session.send('Input.dispatchMouseEvent', { type: 'mouseWheel', x, y, deltaX: 0, deltaY });
    return dom.scrollTop;
  };
  // A busy browser loses turns, or follows them late.
  await expect.poll(turn).not.toBe(before);
  let last = before;
  // The left side is read before the assignment on the right, so this compares the last position
  // with the present one and keeps the latter for the next call. Two equal readings count as
  // standing still.
  const moves = () => last !== (last = dom.scrollTop);
  await expect.poll(moves, { interval: 100 }).toBe(false);
}

/**
 * One text for each half, with the positions of its view, headers and scroll bar. Three equal
 * numbers, such as "40 40 40", mean that they move together.
 */
const sideways = ({ lockedGrid, normalGrid, lockedScrollbar, normalScrollbar }: any) =>
  [
    [lockedGrid, lockedScrollbar],
    [normalGrid, normalScrollbar],
  ].map(([{ view, headerCt }, scrollbar]) =>
    [view.getScrollX(), headerCt.getScrollable().getPosition().x, scrollbar.dom.scrollLeft].join(' '),
  );

test('both halves scroll up and down together, however that comes about', async () => {
  const grid = makeLong();
  const { scrollBody, normalGrid, lockedGrid } = grid;
  const scrolled = listen(grid.view, ['scroll'], (_view, _x, y) => String(y));
  expect(seen(grid)).toBe('1-10 | 1-10');
  for (const half of [lockedGrid, normalGrid]) {
    const before = scrollBody.dom.scrollTop;
    await turnWheel(half.body, scrollBody, 10 * rowHeight);
    expect(scrollBody.dom.scrollTop).toBeGreaterThan(before);
    const [locked, normal] = seen(grid).split(' | ');
    expect(locked).toBe(normal);
  }
  await expect.poll(() => scrolled.at(-1)).toBe(`scroll ${scrollBody.dom.scrollTop}`);
  // Each step starts where the one before ended. A position of 1e6 is cut to the last one there
  // is. ensureVisible counts from 0, so 700 is row 701: it comes in from below as the last of ten,
  // 692 to 701. Row 696 is in sight then and moves nothing, and row 691 comes in from above as the
  // first.
  const steps: [() => void, string][] = [
    [() => (scrollBody.dom.scrollTop = 500 * rowHeight), '501-510'],
    [() => (scrollBody.dom.scrollTop = 1e6), '991-1000'],
    [() => normalGrid.view.getScrollable().scrollTo(0, 100 * rowHeight), '101-110'],
    [() => lockedGrid.view.scrollBy(0, -50 * rowHeight), '51-60'],
    [() => grid.ensureVisible(700), '692-701'],
    [() => grid.ensureVisible(695), '692-701'],
    [() => grid.ensureVisible(690), '691-700'],
  ];
  for (const [scroll, rows] of steps) {
    scroll();
    await frame();
    expect(seen(grid), String(scroll)).toBe(`${rows} | ${rows}`);
  }
});

test('each half scrolls sideways on its own, with its headers and its scroll bar', async () => {
  // The locked columns need 120 pixels, so a width of 100 leaves them 20 to scroll, enough for the
  // 15 below.
  const grid = makeLong({ lockedGridConfig: { width: 100 } });
  const { normalGrid, normalScrollbar, lockedScrollbar, scrollbarVisibleCls } = grid;
  expect([normalScrollbar, lockedScrollbar].every((each) => each.hasCls(scrollbarVisibleCls))).toBe(true);
  normalScrollbar.dom.scrollLeft = 40;
  await expect.poll(() => sideways(grid)).toEqual(['0 0 0', '40 40 40']);
  lockedScrollbar.dom.scrollLeft = 15;
  await expect.poll(() => sideways(grid)).toEqual(['15 15 15', '40 40 40']);
  // Whoever follows another leads again once that has come to rest.
  await new Promise((done) => requestAnimationFrame(() => setTimeout(done, 150)));
  normalGrid.view.getScrollable().scrollTo(70, null);
  await expect.poll(() => sideways(grid)).toEqual(['15 15 15', '70 70 70']);
  grid.scrollBody.dom.scrollTop = 2400;
  await frame();
  grid.setWidth(280);
  expect([sideways(grid), seen(grid)]).toEqual([['15 15 15', '70 70 70'], '101-110 | 101-110']);
});

test('a scroll bar that takes no room lies over the lowest rows in sight', async () => {
  const style = document.head.appendChild(document.createElement('style'));
  style.textContent = '* { scrollbar-width: none; }';
  // The size has to be measured anew under this style, and again in finally without it, or later
  // tests would reckon with bars that take no room.
  Dova.getScrollbarSize(true);
  try {
    const grid = makeLong();
    const { scrollBody, normalScrollbar, lockedScrollbar, normalGrid } = grid;
    const bottom = ({ dom }: any) => dom.getBoundingClientRect().bottom;
    // Who selects rows by dragging comes through to the lowest one.
    await drag({ dom: normalGrid.view.getNode(7) }, 0, 2.5 * rowHeight - 2, async () => {
      const { left, top } = normalScrollbar.dom.getBoundingClientRect();
      expect(normalGrid.view.el.contains(document.elementFromPoint(left + 30, top + 2))).toBe(true);
    });
    for (const top of [0, 100, 1e6]) {
      scrollBody.dom.scrollTop = top;
      expect([bottom(normalScrollbar), lockedScrollbar.isVisible()]).toEqual([bottom(scrollBody), false]);
    }
    expect(scrollBody.getHeight()).toBe(normalGrid.body.getHeight());
    normalScrollbar.dom.scrollLeft = 40;
    await expect.poll(() => sideways(grid)).toEqual(['0 0 0', '40 40 40']);
    const before = scrollBody.dom.scrollTop;
    // The loop has left the rows at their end, so only a turn upwards can move them. The pointer
    // stays 2 pixels under the top of the bar, to be over it and not over the rows beneath.
    await turnWheel(normalScrollbar, scrollBody, -10 * rowHeight, 2);
    expect(scrollBody.dom.scrollTop).toBeLessThan(before);
    columnOf(grid, 'note').hide();
    expect(normalScrollbar.isVisible()).toBe(false);
  } finally {
    style.remove();
    Dova.getScrollbarSize(true);
  }
});

test('the views have the room that the scroll bars leave', () => {
  const grid = makeLong({ store: makeNumbers(5) });
  const { scrollBody, normalGrid, lockedGrid, store } = grid;
  // Tells what the vertical scroll bar takes from the width of each view. It stands at the right
  // edge, so with 25 rows only the normal half loses room.
  const room = () =>
    [lockedGrid, normalGrid].map(({ view, body }) => body.getWidth() - view.el.getWidth()).join(' ');
  const under = () => normalGrid.body.getHeight() - scrollBody.getHeight();
  expect([room(), under()]).toEqual(['0 0', bar().height]);
  store.add(Array.from({ length: 20 }, (_, index) => ({ id: index + 100, name: index })));
  expect([room(), under()]).toEqual([`0 ${bar().width}`, bar().height]);
  columnOf(grid, 'note').hide();
  expect([room(), under()]).toEqual([`0 ${bar().width}`, 0]);
  // The count of 30 is more than there are, so three of the 25 rows stay, and the vertical bar
  // goes.
  store.removeAt(3, 30);
  expect([room(), under()]).toEqual(['0 0', 0]);
});

test('locked columns at the end leave room for the scroll bar, as long as there is one', () => {
  const grid = makeLong({ layout: 'border', lockedGridConfig: { region: 'east', animCollapse: false } });
  const widths = () =>
    [grid.lockedGrid, grid.normalGrid].map(
      ({ view, body, headerCt }) => `${view.getWidth() - body.getWidth()} ${!!headerCt.tooNarrow}`,
    );
  // With the locked half at the right, the vertical bar stands there, and the half is wider by the
  // bar, so that its view keeps 60 + 60 = 120. Once it is collapsed, the bar takes its room from
  // the normal half.
  expect(widths()).toEqual([`${-bar().width} false`, '0 true']);
  expect(grid.lockedGrid.view.getWidth()).toBe(120);
  grid.lockedGrid.collapse();
  expect(widths()[1]).toBe(`${-bar().width} true`);
  grid.lockedGrid.expand();
  grid.store.removeAt(3, 997);
  expect(widths()).toEqual(['0 false', '0 true']);
  expect(grid.lockedGrid.view.getWidth()).toBe(120);
});

test('a layout leaves the panel where it was scrolled to, and only a layout does', async () => {
  const grid = makeLong({ title: 'Long', animCollapse: false });
  const { scrollBody } = grid;
  scrollBody.dom.scrollTop = 500 * rowHeight;
  await frame();
  // A browser drops the scroll position of an element that is not displayed, so after hiding, the
  // grid has to put it back itself.
  grid.collapse();
  grid.expand();
  expect(seen(grid)).toBe('501-510 | 501-510');
  grid.hide();
  grid.show();
  expect(seen(grid)).toBe('501-510 | 501-510');
  scrollBody.dom.scrollTop = 100 * rowHeight;
  // The scroll event for the new position hasn't come yet. A layout that put back the last
  // position it heard of would return to row 501 here.
  grid.syncLockableLayout();
  await frame();
  expect(seen(grid)).toBe('101-110 | 101-110');
});

test('rows that come and go above those in sight leave them where they are, striped', async () => {
  const grid = makeLong();
  grid.scrollBody.dom.scrollTop = 500 * rowHeight;
  await frame();
  grid.store.removeAt(3);
  const { all } = grid.normalGrid.view;
  const odd = all.slice().filter((item: HTMLElement) => item.classList.contains('w-grid-item-alt'));
  // Stripes go by index, not by the place in the drawn range: if that starts at 490, the first
  // striped item is 491; if it starts at 491, it is the first one.
  expect([seen(grid), odd[0] === all.item(all.startIndex + (all.startIndex % 2 ? 0 : 1), true)]).toEqual([
    '501-510 | 501-510',
    true,
  ]);
});

test('a collapsed half leaves its room to the other one', async () => {
  const lockedGridConfig = { title: 'Fixed', collapsible: true, animCollapse: false };
  const grid = makeLong({ lockedGridConfig });
  const { lockedGrid, normalGrid, scrollBody } = grid;
  const width = normalGrid.getWidth();
  lockedGrid.collapse();
  expect(normalGrid.getWidth()).toBeGreaterThan(width);
  expect(scrollBody.getWidth()).toBe(normalGrid.getWidth());
  scrollBody.dom.scrollTop = 500 * rowHeight;
  await frame();
  expect(seen(grid)).toBe('501-510');
  lockedGrid.expand();
  expect([normalGrid.getWidth(), seen(grid)]).toEqual([width, '501-510 | 501-510']);
});

test.each(['collapse', 'hide'])('%s: a half out of sight keeps no rows from the other one', (act) => {
  const lockedGridConfig = { title: 'Fixed', collapsible: true, animCollapse: false };
  const grid = makeLong({ lockedGridConfig });
  const { store, lockedGrid } = grid;
  store.filterBy(({ id }: any) => id < 4);
  // Out of sight, the half has only the few rows that the filter left. The other one must draw a
  // full page again nonetheless once the filter is gone.
  lockedGrid[act]();
  store.clearFilter();
  expect(seen(grid)).toMatch(/^1-1\d$/);
  lockedGrid[act === 'hide' ? 'show' : 'expand']();
  expect(seen(grid)).toMatch(/^(1-1\d) \| \1$/);
});

test('a collapsed half has no say in which rows are drawn', async () => {
  const grid = makeLong({
    lockedGridConfig: { title: 'Fixed', collapsible: true, animCollapse: false },
    columns: [
      { ...fourColumns()[0] },
      { dataIndex: 'id', variableRowHeight: true, renderer: (id: number) => (id % 3 ? id : `${id}<br>.`) },
    ],
  });
  const { store, lockedGrid, scrollBody } = grid;
  const scrollTo = async (top: number) => {
    scrollBody.dom.scrollTop = top;
    await frame();
  };
  await scrollTo(200);
  lockedGrid.collapse();
  store.sort('id', 'DESC');
  // 'new' % 3 is NaN and thus falsy, so the renderer gives this row two lines as well.
  store.insert(0, { id: 'new' });
  await scrollTo(0);
  expect(seen(grid)).toMatch(/^new/);
  await scrollTo(3000);
  // The second line adds a dot to texts of the normal half alone, so dots are taken out before the
  // halves are compared.
  const before = seen(grid).replaceAll('.', '');
  lockedGrid.expand();
  expect(seen(grid).replaceAll('.', '')).toBe(`${before} | ${before}`);
});

test('a collapsed region of locked columns slides over the others, with its rows', async () => {
  const grid = makeLong({
    layout: 'border',
    lockedGridConfig: { title: 'Fixed', collapsible: true, animCollapse: false },
  });
  const { lockedGrid, normalGrid, scrollBody } = grid;
  scrollBody.dom.scrollTop = 500 * rowHeight;
  await frame();
  lockedGrid.collapse();
  const width = normalGrid.getWidth();
  // The listener comes before the call, so that an event fired at once isn't missed. The same
  // holds for the animated steps below.
  const floated = new Promise((done) => lockedGrid.on('float', done));
  lockedGrid.floatCollapsedPanel();
  await floated;
  const [locked] = seen(grid).split(' | ') as [string];
  expect(locked).toMatch(/^501-5\d\d$/);
  expect(normalGrid.getWidth()).toBe(width);
  lockedGrid.slideOutFloatedPanel(true);
  expect(lockedGrid.collapsed).toBe('left');
  lockedGrid.expand();
  expect(seen(grid)).toBe(`${locked} | ${locked}`);
  lockedGrid.animCollapse = 10;
  for (const act of ['collapse', 'expand']) {
    const ended = new Promise((done) => lockedGrid.on(act, done, null, { single: true }));
    lockedGrid[act]();
    await ended;
  }
  const { dom } = lockedGrid.body;
  // Borders may account for less than 2 pixels; more would be a scroll bar that the animation left
  // in the body.
  expect(dom.offsetHeight - dom.clientHeight).toBeLessThan(2);
});

/** What is wrong between the halves: rows that don't stand side by side, or a range that doesn't end with the last one. */
function findGaps({ lockedGrid, normalGrid, scrollBody, store }: any): string[] {
  const shown = [lockedGrid, normalGrid].filter((half) => half.isVisible()).map(({ view }) => view);
  // With just one half visible there is nothing to compare, and others falls back to places.
  const [places, others = places] = shown.map((view) => {
    const tops = view.all.slice().map((item: HTMLElement) => item.getBoundingClientRect().top);
    return `${view.all.startIndex}: ${tops.join(' ')}`;
  });
  const { dom } = scrollBody;
  const { top } = dom.getBoundingClientRect();
  const [view] = shown;
  // Compares the end of the rows with the end of what can be scrolled, both as places on the
  // screen: with top at 100, scrollTop 500 and scrollHeight 900, the latter is 100 - 500 + 900 =
  // 500.
  const distance = view.body.dom.getBoundingClientRect().bottom - (top - dom.scrollTop + dom.scrollHeight);
  // The two ends have to meet, within one pixel, only when the last row is drawn.
  const isRangeWrong = view.all.endIndex === view.dataSource.getCount() - 1 && Math.abs(distance) > 1;
  return [
    ...(places === others ? [] : [`${places} beside ${others}`]),
    ...(isRangeWrong && store.getCount() ? [`the range ends ${distance} off`] : []),
  ];
}

const numbered = (count: number, groups = 0): any => {
  // Squares divided by 22 leave just 12 different remainders, so groups differ in size, and adding
  // 10 gives their keys two digits, which sort like numbers. With 0 groups each note is "gNaN",
  // which doesn't matter, as nothing is grouped then.
  const data = Array.from({ length: count }, (_, id) => ({
    id,
    name: `${id}`,
    note: `g${10 + ((id * id) % groups)}`,
    place: id % 4,
  }));
  return makeStore('', { data, groupField: groups ? 'note' : null });
};
const tall = {
  variableRowHeight: true,
  renderer: (value: any, _data: any, { data }: any) =>
    `<div style="height:${data.place ? 18 : 50}px">${value ?? ''}</div>`,
};
const toEnd = async ({ scrollBody: { dom } }: any) => {
  dom.scrollTop = dom.scrollHeight;
  await frame();
};

test.each<[name: string, options: () => object, act: (grid: any) => unknown]>([
  [
    'groups that open and close at the very end',
    () => ({ store: numbered(200, 22), features: ['groupingsummary'] }),
    async (grid) => {
      const feature = grid.normalGrid.view.findFeature('groupingsummary');
      const keys = grid.store.getGroups().items.map((group: any) => group.getGroupKey());
      // With 12 groups and strides of five, 20 steps reach each group and come back to eight of
      // them, so some are closed and opened again, each time from the very end.
      for (let step = 0; step < 20; step++) {
        const key = keys[(step * 5) % keys.length];
        await toEnd(grid);
        feature[feature.isExpanded(key) ? 'collapse' : 'expand'](key);
        await frame();
        expect(findGaps(grid), `step ${step}`).toEqual([]);
      }
    },
  ],
  [
    'another store, whose rows hold widgets',
    () => ({
      store: numbered(40),
      plugins: [{ ptype: 'rowwidget', widget: { wtype: 'component', html: 'x' } }],
    }),
    (grid) => grid.reconfigure(makeNumbers(200)),
  ],
  [
    'columns of other widths, which make row bodies lower',
    () => ({
      store: numbered(140, 22),
      features: [{ ftype: 'rowbody', getAdditionalData: () => ({ rowBody: 'some words that need lines' }) }],
    }),
    async (grid) => {
      // Narrow columns make the bodies wrap into more lines. The wider name then makes them lower
      // while the last rows are in sight, so the scroll range shrinks under them.
      columnOf(grid, 'name').setWidth(40);
      columnOf(grid, 'place').hide();
      await toEnd(grid);
      columnOf(grid, 'name').setWidth(160);
    },
  ],
  [
    'columns that make rows differ in height beside others that have gone',
    () => ({
      store: numbered(40),
      columns: fourColumns().map((column) => ({ ...column, ...(column.itemId === 'id' ? tall : {}) })),
    }),
    async (grid) => {
      columnOf(grid, 'id').hide();
      columnOf(grid, 'place').hide();
      await frame();
      columnOf(grid, 'id').show();
    },
  ],
  [
    'other columns above a summary',
    () => ({ store: numbered(40), features: ['summary'], bufferedRenderer: false }),
    (grid) => grid.reconfigure(fourColumns()),
  ],
  [
    'the locked columns going, in a panel that grows with its rows',
    () => ({ store: numbered(140, 22), height: null, features: ['grouping'] }),
    async (grid) => {
      columnOf(grid, 'name').hide();
      await frame();
    },
  ],
])('rows stand side by side, and the range ends with them, after %s', async (_name, options, act) => {
  const grid = makeSplit({ width: 500, height: 400, ...options() });
  await act(grid);
  await frame();
  await expect.poll(() => findGaps(grid)).toEqual([]);
});

test('locked columns at the end fit beside a height that the rows just fill', () => {
  const warn = vi.spyOn(console, 'warn');
  const grid = makeSplit({
    width: 500,
    store: makeStore('abcdef'),
    layout: 'border',
    lockedGridConfig: { region: 'east' },
  });
  // Leaves exactly 6 * 24 = 144 pixels for the six rows. Around this height a horizontal bar would
  // take the room of a row and so call for the vertical one, which in turn takes width from the
  // columns.
  const height = grid.getHeight() - grid.scrollBody.dom.clientHeight + 6 * rowHeight;
  for (const more of [0, 1, 15, 16]) {
    grid.setHeight(height + more);
    columnOf(grid, 'name').hide();
    columnOf(grid, 'name').show();
  }
  expect(warn).not.toHaveBeenCalled();
});

test('the last rows end where the scroll bar does, also once the groups have gone', async () => {
  const data = Array.from({ length: 250 }, (_, id) => ({ id, name: id, place: id % 9 }));
  const store = makeStore('', { data, groupField: 'place' });
  const grid = makeSplit({ store, height: 320, features: [{ ftype: 'grouping' }] });
  const room: HTMLElement = grid.scrollBody.dom;
  room.scrollTop = room.scrollHeight;
  await frame();
  store.clearGrouping();
  await frame();
  for (const { view } of [grid.lockedGrid, grid.normalGrid]) {
    const end = room.getBoundingClientRect().top - room.scrollTop + room.scrollHeight;
    // With -1 digits, toBeCloseTo accepts a difference of less than 5 pixels.
    expect(view.body.dom.getBoundingClientRect().bottom).toBeCloseTo(end, -1);
  }
});
