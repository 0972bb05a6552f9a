/*
 * Checks that grouping titles, group sums and the docked total stay right while cells are edited
 * in a real browser. A test builds its grid with `makeDesk`, starts an edit through the plugin,
 * sends real keys with `press`, and then compares the one-line text that `outline` makes of the
 * drawn rows. The `events` list collects finished and cancelled edits in order, so a test can also
 * tell how an edit ended. Steps build on each other: a later expectation holds only after the
 * edits before it.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../src/grid/buffered/BufferedRenderer';
import { focusIn, press } from './focus';
import { listen, makeGrid, makeStore } from './support';

/** Letters in groups by kind, with the sums of their places; all cells can be edited. */
function makeDesk(options: object = {}) {
  // Places run from 1 to 5, so "other" holds b, c and d with 2 + 3 + 4 = 9, "vowel" holds a and e
  // with 1 + 5 = 6, and the total is 15. The sums expected below start from these.
  const data = [...'abcde'].map((name, index) => ({
    id: name,
    name,
    place: index + 1,
    note: 'ae'.includes(name) ? 'vowel' : 'other',
  }));
  const grid = makeGrid({
    store: makeStore('', { data, groupField: 'note' }),
    width: 400,
    features: [
      { ftype: 'groupingsummary', groupHeaderTpl: '{name}' },
      { ftype: 'summary', dock: 'bottom' },
    ],
    plugins: ['cellediting'],
    columns: [
      { text: 'Name', dataIndex: 'name', itemId: 'name', editor: 'textfield' },
      {
        text: 'Place',
        dataIndex: 'place',
        itemId: 'place',
        editor: { wtype: 'numberfield', maxValue: 99 },
        summaryType: 'sum',
      },
      { text: 'Kind', dataIndex: 'note', itemId: 'note', editor: 'textfield' },
    ],
    ...options,
  });
  const events = listen(
    grid,
    ['edit', 'canceledit'],
    (_plugin, { record, field, value }) => `${record.id} ${field} ${value}`,
  );
  return { grid, store: grid.store, plugin: grid.editingPlugin, events };
}

/** Titles in brackets, records by their names, and sums, the last one that of all. */
const outline = ({ el }: any): string =>
  [...el.dom.querySelectorAll('tr.w-grid-row, tr.w-grid-row-summary, tr:has(.w-grid-group-hd)')]
    .map((row: any) => {
      // The place column comes second, so its sum is `texts[1]`; a test that puts other columns in
      // its place cannot read sums here.
      const texts = [...row.cells].map((cell: any) => cell.textContent.trim());
      return row.querySelector('.w-grid-group-hd')
        ? `[${texts[0]}]`
        : row.classList.contains('w-grid-row-summary')
          ? `=${texts[1]}`
          : texts[0];
    })
    .join(' ');

const sizes = [
  ['some rows', {}],
  ['all rows', { height: null }],
] as const;

test('renderers and listeners get the store itself, which can sum up and save', async () => {
  // A set keeps one entry per object, so a wrapper or copy handed to a renderer or listener would
  // show up as a second entry.
  const stores = new Set();
  const renderer = (value: unknown, ...args: any[]) => {
    // `value` is taken off first, so index 4 of the rest is the sixth argument of a renderer, the
    // store.
    stores.add(args[4]);
    return value;
  };
  const { grid, store, plugin } = makeDesk({
    columns: [{ dataIndex: 'name', editor: 'textfield', renderer }],
  });
  grid.on('edit', (_plugin: any, context: any) => stores.add(context.store));
  plugin.startEdit(store.getById('b'), 0);
  await userEvent.keyboard('x{Enter}');
  expect([...stores]).toEqual([store]);
});

test.each(sizes)('sums are right after every edit where %s are drawn', async (_name, options) => {
  const { grid, store, plugin, events } = makeDesk(options);
  expect(outline(grid)).toBe('[other] b c d =9 [vowel] a e =6 =15');

  // The typed 0 goes behind the 2 that is there, which makes 20; the group then sums up to 20 + 3
  // + 4 = 27 and the total to 33.
  plugin.startEdit(store.getById('b'), 1);
  await press(grid, [
    ['0', 'input in b place'],
    ['{Enter}', 'b place'],
  ]);
  expect(outline(grid)).toBe('[other] b c d =27 [vowel] a e =6 =33');

  // To another group, and to one of its own
  plugin.startEdit(store.getById('b'), 2);
  // Control+A selects the old text, so that the new word replaces it and is not appended. With b
  // gone, "other" has 3 + 4 = 7 and "vowel" has 1 + 5 + 20 = 26.
  await press(grid, [
    ['{Control>}a{/Control}vowel', 'input in b note'],
    ['{Enter}', 'b note'],
  ]);
  expect(outline(grid)).toBe('[other] c d =7 [vowel] a e b =26 =33');
  plugin.startEdit(store.getById('e'), 2);
  await press(grid, [
    ['{Control>}a{/Control}new', 'input in e note'],
    ['{Enter}', 'e note'],
  ]);
  // A new value makes a new group, placed by its name: "new" comes before "other".
  expect(outline(grid)).toBe('[new] e =5 [other] c d =7 [vowel] a b =21 =33');

  // Removing the last record of a group takes its title and sum along, and the total drops by 5 to
  // 28.
  store.remove(store.getById('e'));
  expect(outline(grid)).toBe('[other] c d =7 [vowel] a b =21 =28');
  // The total counts what passes the filter, so it equals the sum of the one group left.
  store.addFilter({ id: 'few', property: 'note', value: 'vowel' });
  expect(outline(grid)).toBe('[vowel] a b =21 =21');
  store.removeFilter('few');
  expect(outline(grid)).toBe('[other] c d =7 [vowel] a b =21 =28');
  expect(events).toEqual(['edit b place 20', 'edit b note vowel', 'edit e note new']);
});

test.each(sizes)(
  'a group can be closed while one of its cells is edited, where %s are drawn',
  async (_name, options) => {
    const { grid, store, plugin, events } = makeDesk(options);
    // Looks the title up anew on each call, since closing or opening a group may replace the row.
    const title = (text: string) =>
      [...grid.el.dom.querySelectorAll('.w-grid-group-hd')].find((each) => each.textContent === text);

    plugin.startEdit(store.getById('c'), 1);
    await press(grid, [['0', 'input in c place']]);
    await userEvent.click(title('vowel'));
    // Closing the other group neither ends the edit nor moves the focus, and the sum is still 9
    // because 30 has not been written yet.
    expect([focusIn(grid), outline(grid)]).toEqual(['input in c place', '[other] b c d =9 [vowel] =6 =15']);

    // Closing the group of the edited cell completes the edit first: 2 + 30 + 4 = 36.
    await userEvent.click(title('other'));
    expect(outline(grid)).toBe('[other] =36 [vowel] =6 =42');
    expect([events, plugin.editing, store.getById('c').get('place')]).toEqual([
      ['edit c place 30'],
      false,
      30,
    ]);

    // What its field refuses is dropped, as ever.
    await userEvent.click(title('other'));
    plugin.startEdit(store.getById('c'), 1);
    // Now 30 becomes 300, above the `maxValue` of 99, so closing the group cancels the edit and
    // the sum stays 36.
    await press(grid, [['0', 'input in c place']]);
    await userEvent.click(title('other'));
    expect([events.at(-1), plugin.editing, outline(grid)]).toEqual([
      'canceledit c place 300',
      false,
      '[other] =36 [vowel] =6 =42',
    ]);
  },
);

test('keys lead past titles, sums and closed groups', async () => {
  const { grid, store, plugin } = makeDesk({ height: 300 });
  plugin.startEdit(store.getById('d'), 2);
  await press(grid, [
    ['{Tab}', 'input in a name'],
    ['{Shift>}{Tab}{/Shift}', 'input in d note'],
    ['{Escape}', 'd note'],
    ['{ArrowDown}', 'a note'],
    ['{ArrowUp}', 'd note'],
  ]);
  // With "vowel" closed, d is the last record in reach: the arrow stays there, and Tab wraps to
  // the first cell of b.
  grid.view.findFeature('groupingsummary').collapse('vowel');
  await press(grid, [
    ['{ArrowDown}', 'd note'],
    ['{F2}', 'input in d note'],
    ['{Tab}', 'input in b name'],
  ]);
});

test('a group that is opened stays in sight, wherever the focus is', async () => {
  const data = Array.from({ length: 600 }, (_, index) => ({
    id: index,
    name: index,
    note: 'xyz'[Math.floor(index / 200)],
  }));
  const { grid, store } = makeDesk({ store: makeStore('', { data, groupField: 'note' }) });
  const title = () => grid.el.dom.querySelector('.w-grid-group-hd');
  const scroller = grid.view.getScrollable();
  await userEvent.click(title());
  // Record 202 lies in the second group. Opening the first one again puts 200 rows above it, and
  // the view must not scroll after the focus; the focus ends up on the "Name" header.
  grid.view.getNavigationModel().setPosition(store.getAt(202), 0);
  await userEvent.click(title());
  expect([scroller.getPosition().y, focusIn(grid)]).toEqual([0, 'Name']);
  await userEvent.click(title());
  expect([scroller.getPosition().y, outline(grid)]).toEqual([
    0,
    expect.stringMatching(/^\[x\] =.* \[y\] 200 201/),
  ]);
});

test('a batch of changes draws the sums of each group once', () => {
  const { grid, store } = makeDesk();
  // The spy still calls the real method, so the rows are drawn and `outline` can read them.
  const drawn = vi.spyOn(grid.view, 'handleUpdate');
  store.batch(() => {
    for (const record of store.getRange()) {
      record.set('place', 10);
    }
  });
  expect(outline(grid)).toBe('[other] b c d =30 [vowel] a e =20 =50');
  // Five records, and the first and the last one of each group.
  expect(drawn.mock.calls.length).toBe(9);
});
