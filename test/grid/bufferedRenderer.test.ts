/*
 * Scrolls long grids in a real browser and checks which rows are drawn, which can be seen and
 * which events tell of it. Helpers make a grid with room for exactly ten rows, read the visible
 * rows from what lies at points on the screen, and report the drawn range. After a scroll a test
 * waits for a frame before it looks, while changes that must take effect at once are checked
 * without waiting. Stores whose proxy answers on demand show what stays in sight while rows are
 * being loaded, and later tests cover groups, locked columns, hidden grids and rows of other
 * heights.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { BufferedStore, Container, type GridPanelOptions, type Model, Panel, Store } from '../../src';
import '../../src/grid/buffered/BufferedRenderer';
import { SlowProxy } from '../data/support/SlowProxy';
import { inChromium } from '../support/browser';
import { clock } from '../support/clock';
import { drag } from '../support/mouse';
import { listen, makeGrid, makeNumbers } from './support';

/** The height of rows in the plain theme. */
const rowHeight = 24;

// What lies at a place is asked for also while rows hear nothing of the pointer.
document.head.insertAdjacentHTML('beforeend', '<style>.w-grid-cell { pointer-events: auto }</style>');

/**
 * The timeout starts within the frame and so runs after it, when scroll events and the other
 * callbacks of that frame have been handled.
 */
const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

/** A grid of 1000 rows, unless told otherwise, ten of which can be seen. */
function makeLong(options: Partial<GridPanelOptions> = {}): any {
  const grid = makeGrid({ store: makeNumbers(1000), height: 274, hideHeaders: true, ...options });
  const { view } = grid;
  // The first height is only a start. What the view lacks or has too much compared with 240 pixels
  // is added to it: with a view of 272, the grid would become 242 high.
  grid.setHeight(274 + 10 * rowHeight - view.el.dom.clientHeight);
  return grid;
}

/** What can be seen, row by row, as the texts of the first column: "1-10", with "blank" where there is no row. */
function seen({ view }: any): string {
  const { dom } = view.el;
  const { left, top } = dom.getBoundingClientRect();
  const texts: string[] = [];
  // Points are 4 pixels apart, so a row of 24 is hit six times, and repeated texts are dropped. A
  // strip of only a few pixels at an edge is still found.
  for (let y = 1; y < dom.clientHeight; y += 4) {
    // Through the mask of a store that loads.
    const elements = document.elementsFromPoint(left + 20, top + y);
    const cell = elements.map((element) => element.closest('.w-grid-cell')).find(Boolean);
    const text = cell?.textContent ?? 'blank';
    if (text !== texts.at(-1)) {
      texts.push(text);
    }
  }
  // Texts that count upwards by one are shortened to the first and last. "blank" is not a number
  // and fails this test beside others, so a gap is spelled out; alone it has no neighbour and
  // gives "blank-blank".
  const areInOrder = texts.every((text, index) => !index || Number(text) === Number(texts[index - 1]) + 1);
  return areInOrder ? `${texts[0]}-${texts.at(-1)}` : texts.join(' ');
}

/**
 * Both ends are indexes from 0 and belong to the range, while the texts of rows start from 1.
 */
const block = ({ view }: any): string => `${view.all.startIndex}-${view.all.endIndex}`;

async function scroll({ view }: any, top: number): Promise<void> {
  view.el.dom.scrollTop = top;
  await frame();
}

test('only the rows around those that can be seen are drawn', async () => {
  const grid = makeLong();
  const { view } = grid;
  const log = listen(view, ['itemremove', 'itemadd'], (records, index) => `${records.length}@${index}`);
  expect([block(grid), seen(grid), view.el.dom.scrollHeight]).toEqual(['0-39', '1-10', 1000 * rowHeight]);
  // Each step has the scroll position, the range drawn, the texts in sight and the events. At
  // 12,000 the first row in sight has the index 12,000 / 24 = 500, and the range starts ten rows
  // before it. At 672 the old range still does; at 691 it is moved by 18 rows, and only those are
  // exchanged. The browser limits 1e6 to the end.
  const steps: [number, string, string, string][] = [
    [10, '0-39', '1-11', ''],
    [660, '0-39', '28-38', ''],
    [672, '0-39', '29-38', ''],
    [691, '18-57', '29-39', 'itemremove 18@0 itemadd 18@40'],
    [480, '18-57', '21-30', ''],
    [456, '0-39', '20-29', 'itemremove 18@40 itemadd 18@0'],
    [12_000, '490-529', '501-510', 'itemremove 40@0 itemadd 40@490'],
    [1e6, '960-999', '991-1000', 'itemremove 40@490 itemadd 40@960'],
    [0, '0-39', '1-10', 'itemremove 40@960 itemadd 40@0'],
  ];
  for (const [top, rows, visible, events] of steps) {
    await scroll(grid, top);
    expect([block(grid), seen(grid), log.splice(0).join(' ')], `at ${top}`).toEqual([rows, visible, events]);
  }
  // What a jump leaves out of its frame is there in the next ones.
  await frame();
  await frame();
  expect(view.all.last(true).rows[0].checkVisibility()).toBe(true);
});

test.each([
  ['a plain grid', {}],
  ['locked columns', { columns: [{ dataIndex: 'name', locked: true }, { dataIndex: 'id' }] }],
])('with %s, who is at the top sees what comes; who has scrolled keeps his place', async (_name, options) => {
  // Sorted by name, so every new name below all others goes to the first row.
  const store = makeNumbers(1000);
  store.sort('name', 'ASC');
  const grid = makeLong({ store, ...options });
  // With locked columns both halves are scrolled by a common element, otherwise the view scrolls
  // itself.
  const room = (grid.scrollBody ?? grid.view.el).dom;
  const first = () => {
    const { left, top } = room.getBoundingClientRect();
    return Number(document.elementFromPoint(left + 20, top + 2)?.textContent);
  };
  // Goes on falling through both rounds: the first adds -1, then -2 to -4, and so on. At the top,
  // the latest value is therefore the one to be seen.
  let next = 0;
  const steps = {
    'one comes': () => store.add({ name: --next }),
    'one after the other': () => [1, 2, 3].map(() => store.add({ name: --next })),
    'many at once': () => store.add(Array.from({ length: 100 }, () => ({ name: --next }))),
    'one moves up': () => store.getAt(7).set('name', --next),
    'one comes from below': () => store.getAt(700).set('name', --next),
  };
  for (const top of [0, 240]) {
    room.scrollTop = top;
    await frame();
    // Read once before the changes, so that small shifts can't add up unnoticed over the five of
    // them.
    const former = first();
    for (const [name, change] of Object.entries(steps)) {
      change();
      await frame();
      expect(first(), `${name} at ${top}`).toBe(top ? former : next);
    }
  }
});

test('a grid of another height draws other rows, and the visible ones stay', async () => {
  const grid = makeLong();
  const log = listen(grid.view, ['itemremove', 'itemadd'], (records, index) => `${records.length}@${index}`);
  await scroll(grid, 500 * rowHeight);
  log.length = 0;
  // Thirty rows more than fit are drawn: 40 for ten in sight, 45 for fifteen and 35 for five.
  // Changing the height must only add or remove rows at the end of the range.
  grid.setHeight(grid.getHeight() + 5 * rowHeight);
  expect([block(grid), seen(grid), log.splice(0)]).toEqual(['490-534', '501-515', ['itemadd 5@530']]);
  grid.setHeight(grid.getHeight() - 10 * rowHeight);
  expect([block(grid), seen(grid), log.splice(0)]).toEqual(['490-524', '501-505', ['itemremove 10@525']]);
  await scroll(grid, 1e6);
  // There are no rows below the last one to fill the new room. The scroll position has to go back
  // and rows above have to be drawn.
  grid.setHeight(grid.getHeight() + 5 * rowHeight);
  await frame();
  expect([block(grid), seen(grid)]).toEqual(['960-999', '991-1000']);
});

test('the rows on screen stay while others come and go', async () => {
  const grid = makeLong();
  const { store } = grid;
  // The steps build on each other. The first row in sight starts with index 500, three rows come
  // above it and 53 go, which makes 450. Removing 430 to 444 then reaches into the ten rows drawn
  // above it, but not into those in sight.
  const steps: [string, () => void, string][] = [
    ['added above', () => store.insert(0, [{ name: -2 }, { name: -1 }, { name: 0 }]), '501-510'],
    ['removed above', () => store.removeAt(0, 53), '501-510'],
    ['removed from above into the rows drawn', () => store.removeAt(430, 15), '501-510'],
    ['removed below', () => store.removeAt(900, 30), '501-510'],
    ['removed in sight', () => store.remove(store.getById(505)), '501 502 503 504 506 507 508 509 510 511'],
    ['added in sight', () => store.insert(store.indexOf(store.getById(506)), { name: 505 }), '501-510'],
  ];
  await scroll(grid, 500 * rowHeight);
  for (const [name, change, expected] of steps) {
    change();
    // Looked at twice, at once and a frame later, so that neither a late correction nor a jump
    // caused by one goes unnoticed.
    expect(seen(grid), name).toBe(expected);
    expect(grid.view.el.dom.scrollHeight, name).toBe(store.getCount() * rowHeight);
    await frame();
    expect(seen(grid), `${name}, a frame later`).toBe(expected);
  }
  // Without rows the scroll position must return to 0, or the two that are added next would be out
  // of sight.
  store.removeAll();
  expect([seen(grid), grid.view.el.dom.scrollTop]).toEqual(['blank-blank', 0]);
  store.add({ name: 1 }, { name: 2 });
  expect(seen(grid)).toBe('1 2 blank');
});

test('a record that its new value moves is drawn once, where it belongs', async () => {
  const grid = makeLong();
  const { store, view } = grid;
  store.sort('place');
  const refreshes = listen(view, ['refresh']);
  store.getAt(3).set('place', 1);
  // Record 4 has left for the end, so the forty rows drawn are 1 to 3 and 5 to 41. One refresh
  // must do it.
  expect([view.all.last(true).textContent, refreshes.length]).toEqual(['41\u00a0', 1]);
  // A record that has moved out of the range must not keep a row there.
  expect([view.getNode(store.getById(4)), view.all.startIndex]).toEqual([null, 0]);
  await scroll(grid, 1e6);
  expect(seen(grid)).toBe('992 993 994 995 996 997 998 999 1000 4');
});

test('rows of different heights follow each other without gaps, from the first to the last', async () => {
  const grid = makeLong({
    store: makeNumbers(300),
    variableRowHeight: true,
    viewConfig: {
      // One row in seven is 70 pixels high instead of 24, so an index can't be turned into a
      // position by multiplying.
      getRowClass: ({ id }: any) => (id % 7 ? '' : 'high'),
    },
  });
  const style = document.head.appendChild(document.createElement('style'));
  style.textContent = '.high .w-grid-cell { height: 70px; min-height: 70px }';
  const { view } = grid;
  const { dom } = view.el;
  // Compares the first and last drawn rows with the edges of the view: if both reach beyond them,
  // there is no blank room at either end.
  const checkRows = () => {
    const { top, height } = dom.getBoundingClientRect();
    const [first, last] = [view.all.first(true), view.all.last(true)].map((item) =>
      item.getBoundingClientRect(),
    );
    // The first and last rows are where the range ends, and all others cover what can be seen.
    expect([first.top <= top, last.bottom >= top + height - 1], `at ${dom.scrollTop}`).toEqual([true, true]);
  };
  // Short steps keep some of the drawn rows, while 3000 pixels go past many at once. Both are done
  // in either direction, until the scroll position no longer moves.
  for (const distance of [200, -200, 3000, -3000]) {
    let last: number;
    do {
      last = dom.scrollTop;
      dom.scrollTop += distance;
      await frame();
      checkRows();
    } while (Math.abs(dom.scrollTop - last) > 1);
    expect(seen(grid)).toMatch(distance > 0 ? /-300$/ : /^1-/);
  }
  // The document's head outlives the test, so the rule has to be taken out by hand.
  style.remove();
});

/** A store of a thousand rows whose pages come when the test says so, in a grid that shows the first ones. */
function makeRemote(options: Partial<GridPanelOptions> = {}) {
  const data = Array.from({ length: 1000 }, (_, index) => ({ id: index + 1, name: index + 1 }));
  const proxy = new SlowProxy({ data });
  // No rows are loaded ahead of those that are asked for, and the grid below asks without a delay.
  // What is pending is thus decided by the scroll position alone.
  const store: any = new BufferedStore({ fields: ['id', 'name'], pageSize: 25, leadingBufferZone: 0, proxy });
  const grid = makeLong({ store, scrollToLoadBuffer: 0, ...options });
  store.load();
  // The first rows are there when the function returns. Later requests stay open until the test
  // answers them.
  proxy.answerAll();
  return { store, proxy, grid };
}

test('rows stay in sight until those that belong there have been loaded', async () => {
  const { store, proxy, grid } = makeRemote();
  const { dom } = grid.view.el;
  expect([block(grid), seen(grid), dom.scrollHeight]).toEqual(['0-39', '1-10', 1000 * rowHeight]);
  await scroll(grid, 500 * rowHeight);
  // The rows around 500 are not loaded, so the old range stays and is moved along: its last ten
  // rows are in sight. Scrolling up later shows its first ten in the same way, 791 to 800.
  expect([block(grid), seen(grid)]).toEqual(['0-39', '31-40']);
  await scroll(grid, 800 * rowHeight);
  expect(seen(grid)).toBe('31-40');
  // Two positions have been asked for, but only the rows of the last one may be drawn, whatever
  // order the answers come in.
  proxy.answerAll();
  expect([block(grid), seen(grid)]).toEqual(['790-829', '801-810']);
  await scroll(grid, 200 * rowHeight);
  expect(seen(grid)).toBe('791-800');
  // Back where the rows are that are still drawn, none need to be loaded.
  await scroll(grid, 800 * rowHeight + 12);
  expect(seen(grid)).toBe('801-811');
  // The answer for row 200 comes after the user has gone back, and must not replace the range that
  // is in sight.
  proxy.answerAll();
  expect(block(grid)).toBe('790-829');
  store.destroy();
});

test('the store is asked once for rows that the user has stopped at', async () => {
  const { store, proxy, grid } = makeRemote({ scrollToLoadBuffer: 50 });
  const misses = listen(store, ['cachemiss'], (_store, start, end) => `${start}-${end}`);
  clock.stop();
  for (const row of [300, 400, 500]) {
    grid.view.el.dom.scrollTop = row * rowHeight;
    // Waits for the frame alone. The helper for frames would also need a timeout to pass, and the
    // clock stands still here.
    await new Promise(requestAnimationFrame);
  }
  expect(misses).toEqual([]);
  // The three positions lead to one request after the delay, for the range around the last: ten
  // rows before index 500 up to 529.
  clock.pass(50);
  expect(misses).toEqual(['cachemiss 490-529']);
  proxy.answerAll();
  expect(seen(grid)).toBe('501-510');
  // The index 99 is the row 100. It lies above those in sight, so it becomes the first of them
  // once loaded.
  grid.ensureVisible(99);
  proxy.answerAll();
  expect(seen(grid)).toBe('100-109');
  store.destroy();
});

test('a load begins at the top, unless the view keeps its place or a listener is against it', async () => {
  for (const preserveScrollOnReload of [false, true]) {
    const store = makeNumbers(1000);
    const data = store.getRange().map((record: any) => record.data);
    const proxy = new SlowProxy({ data, enablePaging: false });
    store.setProxy(proxy);
    const grid = makeLong({ store, viewConfig: { preserveScrollOnReload } });
    await scroll(grid, 500 * rowHeight);
    // Cancels just one load. The view may not go to the top for it, since no new rows would
    // follow.
    store.on({ beforeload: () => false, single: true });
    store.load();
    await scroll(grid, 700 * rowHeight);
    expect(seen(grid)).toBe('701-710');
    store.load();
    // The position goes to the top when the load begins, but the drawn range of 690 to 729 is
    // still there, so its first ten rows are seen. A view that keeps its place shows the same rows
    // as before.
    expect(seen(grid)).toBe(preserveScrollOnReload ? '701-710' : '691-700');
    // Others are drawn when the load has ended, but there is no blank row meanwhile.
    await scroll(grid, 100 * rowHeight);
    // The user scrolls while the load is running. If the view keeps its place, this newer position
    // counts at the end; otherwise the load still ends at the first row.
    expect(seen(grid)).not.toContain('blank');
    proxy.answerAll();
    expect(seen(grid)).toBe(preserveScrollOnReload ? '101-110' : '1-10');
  }
});

test.each([
  ['a plain grid', { columns: [{ dataIndex: 'id' }] }],
  ['locked columns', { columns: [{ dataIndex: 'id', locked: true }, { dataIndex: 'name' }] }],
])(
  'with %s, a reload that keeps changes keeps the rows in sight; a page begins at the top',
  async (_name, options) => {
    // The numbers fall from the first row to the last, so a larger count puts new rows on top and
    // moves all others down. With 1000 rows the index 500 is the record 500.
    const rowsTo = (last: number) => Array.from({ length: last }, (_, index) => ({ id: last - index }));
    const proxy = new SlowProxy({ data: rowsTo(1000) });
    const store = new Store({ fields: ['id', 'name'], pageSize: 900, proxy });
    const grid = makeLong({ store, viewConfig: { loadMask: false }, ...options });
    const room = (grid.scrollBody ?? grid.view.el).dom;
    const first = () => {
      const { left, top } = room.getBoundingClientRect();
      return Number(document.elementFromPoint(left + 20, top + 2)?.textContent);
    };
    store.load();
    proxy.answerAll();
    // Five pixels into a row, to show that the offset within the row is kept as well and not only
    // the row.
    room.scrollTop = 500 * rowHeight + 5;
    await frame();
    expect(first()).toBe(500);
    // One row more, then 2 and 297 more, and at last 310 fewer, so the rows in sight have to be
    // followed both down and up.
    for (const last of [1001, 1003, 1300, 990]) {
      proxy.setData(rowsTo(last));
      store.reload({ keepsChanges: true });
      // Whoever scrolls meanwhile means other rows.
      room.scrollTop += rowHeight;
      await frame();
      // Read after the user has scrolled on but before the answer: this is the row that must still
      // be first afterwards.
      const former = first();
      proxy.answerAll();
      await frame();
      expect([first(), room.scrollTop % rowHeight], `up to ${last}`).toEqual([former, 5]);
    }
    store.loadPage(2);
    proxy.answerAll();
    await frame();
    // The second page starts at index 900, and of 990 falling numbers that one is 90.
    expect([first(), room.scrollTop]).toEqual([90, 0]);
  },
);

test.each([25, 45, 60])(
  'a reload that keeps changes keeps the rows in sight among %i, too',
  async (count) => {
    const rowsTo = (last: number) => Array.from({ length: last }, (_, index) => ({ id: last - index }));
    const proxy = new SlowProxy({ data: rowsTo(count), enablePaging: false });
    const store = new Store({ fields: ['id'], proxy });
    const grid = makeLong({ store, columns: [{ dataIndex: 'id' }] });
    store.load();
    proxy.answerAll();
    // The clicked row has the selection and the focus when the rows are replaced, and neither may
    // pull the view back to it.
    await userEvent.click(grid.view.getCell(2, 0));
    await scroll(grid, 8 * rowHeight);
    const before = seen(grid);
    // With few rows the range covers all of them or nearly so, and its ends move with the count.
    // For 25 rows, the one at index 8 is 17; among 26, 29 and 24 it is at 9, 12 and 7.
    for (const last of [count + 1, count + 4, count - 1]) {
      proxy.setData(rowsTo(last));
      store.reload({ keepsChanges: true });
      await frame();
      proxy.answerAll();
      await frame();
      expect(seen(grid), `up to ${last}`).toBe(before);
    }
  },
);

test('any row can be scrolled to, and is there at once', () => {
  const grid = makeLong();
  const { store, view } = grid;
  const calls: string[] = [];
  const callback = (success: boolean, record: any, row: any) =>
    void calls.push(`${success} ${record?.id} ${row?.cells[0].textContent}`);
  // A row in sight moves nothing, one below becomes the last in sight and one above the first. For
  // 700 this gives 691 to 700, drawn with 15 rows on either side. A number is taken as an index,
  // so 999 is the row 1000.
  const steps: [unknown, string, string][] = [
    [store.getById(5), '0-39', '1-10'],
    [store.getById(700), '675-714', '691-700'],
    [store.getById(100), '84-123', '100-109'],
    [999, '960-999', '991-1000'],
  ];
  for (const [target, rows, visible] of steps) {
    // The callback has to run before the call returns, with the row drawn already, as its text
    // goes into the log.
    grid.ensureVisible(target, { callback });
    expect([block(grid), seen(grid)], String(calls.at(-1))).toEqual([rows, visible]);
  }
  view.bufferedRenderer.scrollTo(0, true, callback);
  expect([grid.getSelection()[0].id, seen(grid)]).toEqual([1, '1-10']);
  // This record is of another store, so there is nothing to scroll to, and the log keeps its five
  // entries.
  view.bufferedRenderer.scrollTo(makeNumbers(1).getAt(0), { callback });
  expect(calls).toEqual(['true 5 5', 'true 700 700', 'true 100 100', 'true 1000 1000', 'true 1 1']);
});

test('the view can be animated like any component', async () => {
  const { view } = makeLong();
  view.animate({ duration: 1, to: { opacity: 0.5 } });
  await expect.poll(() => view.el.getStyle('opacity')).toBe('0.5');
});

test('the focus goes to the header when the row that has it leaves', async () => {
  const grid = makeLong({ hideHeaders: false });
  grid.view.getNavigationModel().setPosition(3, 1);
  await scroll(grid, 500 * rowHeight);
  // The focused cell is taken out of the document, which would leave the focus on the body. It
  // goes to the header of the same column instead.
  expect(document.activeElement).toBe(grid.getColumns()[1].el.dom);
  expect(seen(grid)).toMatch(/^501-/);
});

test('there can be more rows than the browser has room for', async () => {
  const grid = makeLong({ store: makeNumbers(2_000_000) });
  const { view, store } = grid;
  const { dom } = view.el;
  // At 24 pixels each the rows would need 48 million, more than browsers give an element.
  // Positions are therefore scaled, and the scroll bar no longer stands for exact pixels.
  expect(dom.scrollHeight).toBeLessThan(2_000_000 * rowHeight);
  await scroll(grid, 1e9);
  expect(seen(grid)).toBe('1999991-2000000');
  // Near the place that was reached, ten rows of scrolling must move exactly ten rows in spite of
  // the scaling.
  dom.scrollTop -= 10 * rowHeight;
  // Of the move before, told late.
  dom.dispatchEvent(new Event('scrollend'));
  await frame();
  expect(seen(grid)).toBe('1999981-1999990');
  await scroll(grid, dom.scrollHeight / 2);
  const middle = Number(seen(grid).split('-')[0]);
  // Half of the scroll height should lead to about half of the rows. The scale makes this inexact,
  // so twenty rows of difference are allowed.
  expect(Math.abs(middle - 1_000_000)).toBeLessThan(20);
  // Small moves are as long as they seem.
  await scroll(grid, dom.scrollTop + 100 * rowHeight);
  grid.ensureVisible(store.getById(1_234_567));
  const [first = 0, last = 0] = seen(grid).split('-').map(Number);
  // Which of the ten places the row gets is left open. A difference of 9 tells that ten rows are
  // in sight without a gap.
  expect([first <= 1_234_567, last >= 1_234_567, last - first]).toEqual([true, true, 9]);
  await scroll(grid, 0);
  expect(seen(grid)).toBe('1-10');
});

// Other browsers move nothing under a resting pointer before the scroll has ended, or don't say so in a test.
test.runIf(inChromium)(
  'rows hear nothing of the pointer while they move under it, unless it was pressed on one',
  async () => {
    const grid = makeLong();
    const { view } = grid;
    // Asks the body and not a cell, because the style added at the top gives cells a value of
    // their own.
    const hears = () => getComputedStyle(view.body.dom).pointerEvents;
    const scrollBy = async (distance: number) => {
      // The listener is set before the scroll begins and ends the wait at its first event. As the
      // scroll is smooth, the style is then read while rows are still moving.
      const moved = new Promise((done) => view.getScrollable().on({ scroll: done, single: true }));
      view.el.dom.scrollBy({ top: distance, behavior: 'smooth' });
      await moved;
      return hears();
    };
    expect(await scrollBy(100)).toBe('none');
    await expect.poll(hears).toBe('auto');
    // While the button is held on a row the pointer must be heard, or a drag would get no more
    // events from the rows below it.
    await drag({ dom: view.getCell(6, 0) }, 0, 5, async () => {
      expect(await scrollBy(100)).toBe('auto');
    });
    expect(await scrollBy(100)).toBe('none');
  },
);

test('after a jump the rows are as if they had been drawn anew', async () => {
  // Class, style and attribute are set for every third value only, and the markup alternates. A
  // reused row that keeps something of its former record would therefore differ from a new one.
  const renderer = (value: number, cell: any) => {
    if (value % 3 === 0) {
      cell.tdCls = 'third';
      cell.tdStyle = 'color: red';
      cell.tdAttr = `data-value="${value}"`;
    }
    return value % 2 ? `<b>${value}</b>` : value;
  };
  const grid = makeLong({
    multiSelect: true,
    // The pointer may lie anywhere.
    trackMouseOver: false,
    columns: [
      { text: 'Text', dataIndex: 'name' },
      { wtype: 'numbercolumn', text: 'Number', dataIndex: 'id', align: 'end' },
      { text: 'Rendered', dataIndex: 'id', renderer },
      { wtype: 'checkcolumn', text: 'Check', dataIndex: 'place' },
    ],
    viewConfig: { getRowClass: ({ id }: any) => (id % 5 ? '' : 'fifth') },
  });
  const { view, store } = grid;
  const items = view.all.slice();
  store.getAt(504).set('name', '<new> & sons');
  store.getAt(2).set('place', 5);
  // One selected row is in the first range and one in the other, so the mark has to appear and
  // vanish as the elements change their records.
  grid.getSelectionModel().select([store.getAt(0), store.getAt(505)]);
  for (const row of [500, 700, 0, 500]) {
    await scroll(grid, row * rowHeight);
    // A jump may leave rows out of sight unfinished until later frames. This completes them now,
    // so that all can be compared.
    view.bufferedRenderer.showUnseenRows();
    view.all.slice().forEach((item: HTMLElement, position: number) => {
      const index = view.all.startIndex + position;
      const fresh = view.createRowElement(store.getAt(index), index);
      // Rows in the view have their controls out of the tab order, so the new one needs the same
      // treatment before its markup can be equal.
      view.leaveTabOrder(fresh);
      expect(item.outerHTML).toBe(fresh.outerHTML);
    });
  }
  // The very same elements in the same order: the jumps have filled them anew and replaced none.
  expect(view.all.slice()).toEqual(items);
});

test('the range follows titles of groups, and rows that come while the grid is hidden', async () => {
  const store = makeNumbers(6);
  const grid = makeGrid({ store, features: ['grouping'], height: 150 });
  const { el, body } = grid.view;
  store.group('place');
  store.getAt(0).set('place', 1);
  // The scroll height must be that of the rows and group titles together, with no empty room below
  // them.
  expect(el.dom.scrollHeight).toBe(body.dom.offsetHeight);

  const long = makeLong();
  await scroll(long, 500 * rowHeight);
  long.hide();
  // A hidden grid has no sizes to measure. The row that comes on top must still count when it is
  // shown, so that 501, now one index further down, stays first.
  long.store.insert(0, { id: 0, name: 0 });
  long.show();
  expect(seen(long)).toBe('501-510');
});

test('another store is shown from its first row on, and rows of another height are where they belong', async () => {
  const grid = makeLong({ cls: 'large' });
  const style = document.head.appendChild(document.createElement('style'));
  style.textContent = '.large .w-grid-cell { min-height: 40px }';
  await scroll(grid, 12_000);
  grid.setStore(makeNumbers(2000));
  await frame();
  // Rows are 40 pixels high here, so 240 hold six of them and 2000 need 80,000. A position
  // computed with 24 would be wrong at 20,000 too, where index 500 belongs.
  expect([seen(grid), grid.view.el.dom.scrollTop, grid.view.el.dom.scrollHeight]).toEqual(['1-6', 0, 80_000]);
  await scroll(grid, 20_000);
  expect(seen(grid)).toBe('501-506');
  style.remove();
});

test('far down, rows are where they belong when groups go and when columns are locked', async () => {
  const store = makeNumbers(1000);
  store.group('place');
  const grid = makeGrid({
    store,
    features: ['grouping'],
    columns: [
      { dataIndex: 'name', itemId: 'name', width: 80, locked: true },
      { dataIndex: 'id', width: 80 },
    ],
  });
  // Takes the first drawn row's distance from the top of the scrolled content and compares it with
  // its index times 24. Less than 2 pixels of difference are allowed for rounding, and a hidden
  // half is left out, as it has no position.
  const areInPlace = () => {
    const { top } = grid.scrollBody.dom.getBoundingClientRect();
    return [grid.lockedGrid, grid.normalGrid]
      .filter((half) => half.isVisible())
      .every(({ view: { all } }) => {
        const first = all.first(true).getBoundingClientRect().top - top + grid.scrollBody.dom.scrollTop;
        return Math.abs(first - all.startIndex * rowHeight) < 2;
      });
  };
  grid.ensureVisible(store.getAt(900));
  await frame();
  // The titles of groups take up room above the rows. When they go, rows far down have to move up
  // by all of it.
  store.clearGrouping();
  await expect.poll(areInPlace).toBe(true);
  const column = grid.down('#name');
  grid.unlock(column);
  await frame();
  grid.lock(column);
  await expect.poll(areInPlace).toBe(true);
});

test('a grid in a panel that starts closed draws only some rows too, unless it grows with them', () => {
  // Makes new settings for each use, so no two grids share a store.
  const grid = () => ({ wtype: 'grid', store: makeNumbers(500), columns: [{ dataIndex: 'id' }] });
  const panels = new Container({
    renderTo: document.body,
    width: 300,
    height: 400,
    layout: 'accordion',
    items: [
      { title: 'Open' },
      { title: 'Closed', layout: 'fit', items: [grid()] },
      { ...grid(), title: 'Grid' },
    ],
  } as never);
  // This panel has no height and takes that of its contents. All 500 rows are then in sight as far
  // as the grid can tell, so it has to draw more than a hundred.
  const growing = new Panel({
    renderTo: document.body,
    title: 'x',
    collapsed: true,
    items: [grid()],
  } as never);
  const counts = () =>
    [panels, growing].flatMap((each) => each.query('grid').map(({ view }: any) => view.all.getCount()));
  for (const panel of [...panels.query('panel[title]'), growing] as any[]) {
    panel.expand(false);
  }
  expect(counts().map((count) => count < 100)).toEqual([true, true, false]);
  panels.destroy();
  growing.destroy();
});

test('a locked half that was hidden while the other one was scrolled has its rows beside the others', async () => {
  const columns = [
    { text: 'Name', dataIndex: 'name', locked: true },
    { text: 'Place', dataIndex: 'place' },
  ];
  // Once from far down to near the top and once the other way, so the hidden half has its old rows
  // below the right ones in one case and above them in the other.
  for (const [before, after] of [
    [5000, 200],
    [0, 3000],
  ] as const) {
    const grid = makeGrid({ store: makeNumbers(1000), columns });
    const [name] = grid.getColumns();
    const isHalfHidden = () => grid.lockedGrid.hidden;
    grid.getScrollable().scrollTo(0, before);
    await frame();
    name.hide();
    // The half disappears some time after its only column, so the scroll has to wait for it.
    // Otherwise both halves would still be scrolled together.
    await expect.poll(isHalfHidden).toBe(true);
    grid.getScrollable().scrollTo(0, after);
    await frame();
    name.show();
    await expect.poll(isHalfHidden).toBe(false);
    const [left, right] = [grid.lockedGrid, grid.normalGrid].map(({ view }) => view.all.first(true));
    // Equal tops mean that both halves start with a row at the same height on the screen.
    expect(left.getBoundingClientRect().top).toBe(right.getBoundingClientRect().top);
    grid.destroy();
  }
});

test('rows with components that a server has sent can be seen to the last', async () => {
  const data = Array.from({ length: 300 }, (_, index) => ({ id: index + 1 }));
  const proxy = new SlowProxy({ data });
  const store = new Store({ fields: ['id'], pageSize: 0, proxy });
  const go = { wtype: 'widgetcolumn', widget: { wtype: 'button', text: 'Go' } };
  const grid = makeGrid({ store, columns: [{ dataIndex: 'id' }, go] as never });
  store.load();
  proxy.answer();
  // The height of rows with buttons is known only when they are drawn, so the end can move away
  // after a jump. A few rounds must be enough to reach it.
  for (let round = 0; round < 3; round++) {
    await scroll(grid, grid.view.el.dom.scrollHeight);
  }
  expect(seen(grid)).toMatch(/-300$/);
  store.destroy();
});

test('columns leave room for the scroll bar of rows that come back, whatever else changes with them', () => {
  const store = makeNumbers(100);
  const view: any = new Container({
    renderTo: document.body,
    width: 300,
    height: 200,
    layout: { type: 'vbox', align: 'stretch' },
    items: [
      { wtype: 'component' },
      { wtype: 'grid', flex: 1, store, columns: [{ dataIndex: 'name', flex: 1 }] },
    ],
  } as never);
  const [text, grid] = view.items.items;
  // The text changes in the same moment as the rows, so the box layout around both has work to do
  // while the grid finds out whether it needs a scroll bar.
  store.on('datachanged', () => text.setHtml(`${store.getCount()} rows`));
  store.filterBy(({ id }: Model) => id < 3);
  store.clearFilter();
  // The client width leaves out the scroll bar. Two rows needed none, a hundred do, and a cell
  // still as wide as before would reach beneath it.
  expect(grid.view.getCell(0, 0).offsetWidth).toBe(grid.view.el.dom.clientWidth);
  view.destroy();
});

test('rows that come above those in sight while the grid is hidden leave no gap', async () => {
  const grid = makeLong({ plugins: [{ ptype: 'rowexpander', rowBodyTpl: 'x' }] });
  grid.hide();
  grid.store.insert(0, { id: 0, name: 0 });
  // Another height and another row at once, both while nothing can be measured. The range must
  // take account of both when the grid is shown.
  grid.setHeight(grid.height + 24);
  grid.show();
  await frame();
  expect(seen(grid)).not.toContain('blank');
});
