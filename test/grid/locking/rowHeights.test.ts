/*
 * Checks that rows of the locked and the normal half stand beside each other at equal heights,
 * whether renderers, row bodies, group titles or changes in the store make them differ. The
 * function matchHeights is tested on plain numbers, while the other tests measure what is drawn.
 * There areAligned compares the tops of rows, and areVaried makes sure that there were different
 * heights to match at all. Where the grid matches rows later than the change, a test waits for a
 * frame or polls.
 */
import { expect, test } from 'vitest';
import { matchHeights } from '../../../src/grid/locking/RowSynchronizer';
import { makeNumbers, makeStore } from '../support';
import { frame, makeSplit } from './support';

/** Heights of the first items that are drawn, or of those that can be seen, in both halves: "24 40 24 | 24 40 24". */
const heights = ({ lockedGrid, normalGrid }: any, count = 5): string =>
  [lockedGrid, normalGrid]
    .map(({ view }) =>
      view.all
        .slice()
        .slice(0, count)
        .map((item: HTMLElement) => item.offsetHeight),
    )
    .map((list) => list.join(' '))
    .join(' | ');

const areAligned = ({ lockedGrid, normalGrid }: any): boolean => {
  const [locked, normal] = [lockedGrid, normalGrid].map(({ view }) =>
    view.all.slice().map((item: HTMLElement) => item.getBoundingClientRect().top),
  );
  // A row of another height moves the tops of those after it, so the tops reveal it. The length
  // check keeps two empty halves from passing.
  return locked.length > 0 && locked.join() === normal.join();
};

/**
 * Two different heights among up to 100 items of the locked half are the plain one and the taller
 * one. In a grid of equal rows, being aligned would prove nothing.
 */
const areVaried = (grid: any): boolean =>
  new Set((heights(grid, 100).split(' | ')[0] as string).split(' ')).size === 2;

/** A cell of the height that its record has in a field, if there is any. */
const sized = (field: string) => ({
  dataIndex: field,
  itemId: field,
  width: 80,
  variableRowHeight: true,
  renderer: (height: any) => (height ? `<div style="height:${height}px"></div>` : ''),
});

test.each<[name: string, own: object, other: object, expected: string, otherExpected: string]>([
  ['equal rows', { data: 30 }, { data: 30 }, '', ''],
  ['a higher one', { data: 30 }, { data: 40 }, 'data 40', ''],
  ['a body on one side', { data: 30, rowBody: 20 }, { data: 40 }, 'data 40', 'item 60'],
  ['bodies of other heights', { data: 30, rowBody: 20 }, { data: 40, rowBody: 15 }, 'data 40', 'rowBody 20'],
  ['nothing in common', { header: 25 }, { summary: 10 }, 'item 35', 'item 35'],
])('%s', (_name, own, other, expected, otherExpected) => {
  const item = (rows: object) => ({
    item: Object.values(rows).reduce((sum, height) => sum + height, 0),
    rows: new Map<string, number>(Object.entries(rows)),
  });
  const describe = ({ item: height, rows }: ReturnType<typeof matchHeights>) =>
    [...rows, ...(height ? [['item', height]] : [])].map((each) => each.join(' ')).join(', ');
  // The result names what has to be raised for the first argument. For { data: 30, rowBody: 20 }
  // beside { data: 40 }, data goes to 40, which makes the item 60 by itself; the other side has no
  // body to raise, so its item is set to 60. With no row in common, 25 and 10 add up to 35 for
  // both.
  expect(describe(matchHeights(item(own), item(other)))).toBe(expected);
  expect(describe(matchHeights(item(other), item(own)))).toBe(otherExpected);
});

test('rows beside each other are as high as the higher one, and lower again with it', () => {
  const store = makeStore('abc');
  const options = {
    store,
    height: 400,
    columns: [{ ...sized('note'), locked: true }, sized('size')],
  };
  store.getAt(0).set({ note: 50 });
  store.getAt(1).set({ size: 70 });
  const grid = makeSplit(options);
  const [, , plain] = heights(grid).split(' ');
  // What a row adds to the inner element of its cell, measured on the plain third row, so a
  // content of 50 is expected as 50 + line.
  const line = Number(plain) - (grid.view.getRow(2).cells[0].firstChild as HTMLElement).clientHeight;
  expect(heights(grid)).toBe(`${50 + line} ${70 + line} ${plain} | ${50 + line} ${70 + line} ${plain}`);
  store.getAt(1).set({ size: 0 });
  expect(heights(grid)).toBe(`${50 + line} ${plain} ${plain} | ${50 + line} ${plain} ${plain}`);
  store.getAt(2).set({ note: 30, size: 60 });
  expect([areAligned(grid), heights(grid, 3).split(' ')[2]]).toEqual([true, `${60 + line}`]);
  grid.destroy();
  const uneven = makeSplit({ ...options, syncRowHeight: false });
  expect(heights(uneven, 1)).toBe(`${50 + line} | ${plain}`);
  // With syncRowHeight off the halves aren't matched by themselves, but a direct call still does
  // it.
  uneven.syncRowHeights();
  expect(heights(uneven, 1)).toBe(`${50 + line} | ${50 + line}`);
});

test('rows stay beside each other where no column says that they differ', async () => {
  // A record without a place still gets one line, since Array(undefined) has one element.
  const renderer = (lines: number) => Array(lines).fill('x').join('<br>');
  const store = makeNumbers(300);
  const grid = makeSplit({ store, columns: [{ locked: true }, { dataIndex: 'place', renderer }] });
  const changes: (() => void)[] = [
    () => store.getAt(1).set('place', 3),
    () => store.insert(0, [{ id: 'a', place: 3 }, { id: 'b' }]),
    () => store.filterBy(({ id }: any) => id !== 1),
    () => store.loadData([{ id: 1 }, { id: 2, place: 3 }, { id: 3 }]),
  ];
  for (const change of changes) {
    change();
    await frame();
    expect([areAligned(grid), areVaried(grid)], String(change)).toEqual([true, true]);
  }
});

test('bodies begin at the same height, also where one half has the longer text', () => {
  const text = 'A text that takes several lines in a narrow half, and fewer in the other one';
  const features = [{ ftype: 'rowbody', getAdditionalData: () => ({ rowBody: text }) }];
  const grid = makeSplit({ store: makeStore('a'), features, height: 400 });
  const [first, second] = grid.el
    .query('.w-grid-rowbody')
    .map((body: HTMLElement) => body.getBoundingClientRect());
  expect([first.height > second.height, second.top - first.top]).toEqual([true, 0]);
});

test('titles of groups are as high in both halves, and there in both or in neither', () => {
  const grid = makeSplit({
    height: 400,
    store: makeStore('abc', { groupField: 'place' }),
    features: ['grouping'],
  });
  const [locked, normal] = [grid.lockedGrid, grid.normalGrid].map(({ view }) => view);
  const titles = () =>
    [locked, normal].map(({ el }) => el.dom.querySelectorAll('.w-grid-group-hd').length).join(' ');
  // Set on the element itself, past the grid, so syncRowHeights has to be called by hand.
  locked.el.dom.querySelector('.w-grid-group-title').style.height = '70px';
  grid.syncRowHeights();
  expect([titles(), areAligned(grid), normal.getRow(0).getBoundingClientRect().top]).toEqual([
    '3 3',
    true,
    locked.getRow(0).getBoundingClientRect().top,
  ]);
  // Switched off through one half and on again through the other, the feature must follow in both.
  locked.features[0].disable();
  expect(titles()).toBe('0 0');
  normal.features[0].enable();
  expect([titles(), areAligned(grid)]).toEqual(['3 3', true]);
});

test('titles of groups go on in the other half, however far that is scrolled', () => {
  const grid = makeSplit({ store: makeStore('abc', { groupField: 'name' }), features: ['grouping'] });
  const places = () =>
    [grid.lockedGrid, grid.normalGrid].map(({ view }) => {
      const title = view.el.dom.querySelector('.w-grid-group-title');
      return Math.round(title.getBoundingClientRect().left);
    });
  const [left] = places();
  expect(left).toBeGreaterThan(0);
  // The title in the normal half begins where the one in the locked half does, left of its own
  // half, so that its text reads on across the border.
  expect(places()).toEqual([left, left]);
  grid.normalGrid.view.scrollBy(50, 0);
  grid.down('#place').setWidth(40);
  expect([grid.normalGrid.view.getScrollX(), ...places()]).toEqual([50, left, left]);
  // They give the half that they begin in nothing to scroll to.
  grid.down('#name').hide();
  const { dom } = grid.lockedGrid.view.el;
  expect(dom.scrollWidth).toBe(dom.clientWidth);
});

test('no room is left of the titles of groups when these go', () => {
  const store = makeNumbers(100);
  const grid = makeSplit({ store, features: ['grouping'], bufferedRenderer: false });
  store.group('id');
  store.clearGrouping();
  const { scrollHeight } = grid.scrollBody.dom;
  const rowHeight = grid.view.getRow(0).offsetHeight;
  // Grouping by id gave each row a title of its own, so room left over from them would be large.
  // Rounding down forgives less than one row.
  expect(Math.floor(scrollHeight / rowHeight)).toBe(100);
});

test('rows that scroll into view get equal heights, the first odd ones when scrolling has ended', async () => {
  for (const variableRowHeight of [true, false]) {
    const store = makeNumbers(2000);
    const grid = makeSplit({
      store,
      variableRowHeight,
      columns: [
        { dataIndex: 'name', width: 80, locked: true },
        {
          dataIndex: 'id',
          width: 80,
          renderer: (id: number) => (id > 1000 && id % 5 === 0 ? `${id}<br>more` : id),
        },
      ],
    });
    const scroll = grid.scrollBody.dom;
    // At 24 pixels a row, 24,000 is where row 1001 begins, shortly before the first taller one,
    // 1005. The next step goes only 200 further, the last one far past that.
    for (const top of [24_000, 24_200, 40_000]) {
      scroll.scrollTop = top;
      await frame();
      if (variableRowHeight) {
        // With variableRowHeight the rows have to match while scrolling still goes on; without it
        // they may do so afterwards, which the poll below waits for.
        expect(areAligned(grid), `at ${top}`).toBe(true);
      }
      await expect.poll(() => [areAligned(grid), areVaried(grid)]).toEqual([true, true]);
    }
  }
});
