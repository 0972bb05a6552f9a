/*
 * Clicks, keys and direct calls act on column headers, and the tests read back sorters, aria-sort,
 * focus, widths and positions. The first half deals with input: sorting, keyboard travel, double
 * clicks at edges and hovering. The second half deals with layout: groups that are emptied, sized,
 * hidden or shown, and pages that centre or mirror their content. There the left edges of headers
 * are compared with those of the cells below, since a wrong width shows as a gap between the two.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { widget } from '../../src';
import { headers, listen, makeGrid, rows, twoColumns } from './support';

/**
 * Gives text such as "place ASC", with sorters in order of priority. A sorter made from a function
 * has no property and reads "null ASC".
 */
const sortOf = ({ store }: any) =>
  store
    .getSorters()
    .items.map((sorter: any) => `${sorter.getProperty()} ${sorter.getDirection()}`)
    .join(', ');

const states = (grid: any) => grid.getColumns().map(({ el }: any) => el.dom.getAttribute('aria-sort') ?? '-');

test('a click on a title sorts and says so', async () => {
  const grid = makeGrid();
  const [name, place] = grid.getColumns();
  await userEvent.click(place.textEl.dom);
  expect([sortOf(grid), states(grid)]).toEqual(['place ASC', ['-', 'ascending']]);
  await userEvent.click(place.textEl.dom);
  expect([rows(grid), states(grid)]).toEqual(['e 5, d 4, c 3, b 2, a 1', ['-', 'descending']]);
  // From here a click adds a sorter instead of replacing the last one. The new one goes to the
  // front, and place keeps its DESC behind it.
  grid.multiColumnSort = true;
  await userEvent.click(name.textEl.dom);
  expect(sortOf(grid)).toBe('name ASC, place DESC');
  expect(name.el.hasCls('w-column-header-sort-ASC')).toBe(true);
  grid.store.getSorters().clear();
  expect(states(grid)).toEqual(['-', '-']);
});

test.each([
  ['columns that can not be sorted', { columns: [{ text: 'Name', dataIndex: 'name', sortable: false }] }],
  ['panels whose columns can not', { sortableColumns: false }],
  ['header containers that leave clicks to others', { columns: { items: twoColumns(), sortOnClick: false } }],
])('no click sorts in %s', async (_name, options) => {
  const grid = makeGrid(options as any);
  await userEvent.click(grid.getColumns()[0].textEl.dom);
  expect(sortOf(grid)).toBe('');
});

test('a column can have a sorter of its own', async () => {
  // The function puts c first and calls all others equal, so they keep their order: c, a, b, d, e.
  // The id of the sorter comes from the dataIndex.
  const grid = makeGrid({
    columns: [
      {
        text: 'Name',
        dataIndex: 'name',
        sorter: { sorterFn: (a: any, b: any) => (a.id === 'c' ? -1 : b.id === 'c' ? 1 : 0) },
      },
    ],
  });
  const [column] = grid.getColumns();
  await userEvent.click(column.textEl.dom);
  expect([rows(grid), states(grid), column.getSorter().getId()]).toEqual([
    'c, a, b, d, e',
    ['ascending'],
    'name-sorter',
  ]);
  // ASC comes twice in a row to show that a given direction is set and not toggled.
  for (const direction of ['DESC', 'ASC', 'ASC', 'DESC']) {
    column.sort(direction);
    expect(sortOf(grid)).toBe(`null ${direction}`);
  }
});

test('headers are one stop of the Tab key, with the arrow keys between them', async () => {
  const grid = makeGrid({
    columns: [
      { text: 'a', dataIndex: 'name' },
      {
        text: 'G',
        columns: [
          { text: 'b', dataIndex: 'place' },
          { text: 'hidden', hidden: true },
        ],
      },
      { text: 'c', dataIndex: 'id' },
    ],
  });
  const focused = () => document.activeElement?.textContent?.slice(0, 1);
  const menus = listen(grid, ['headertriggerclick'], (_headerCt, { text }) => text);
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('a');
  const seen: unknown[] = [];
  // From a the arrow leads to b, to c and round to a again, End to c, ArrowLeft to b and Home to
  // a, which spells bcacba. Neither the group nor the hidden column is a stop.
  for (const key of ['ArrowRight', 'ArrowRight', 'ArrowRight', 'End', 'ArrowLeft', 'Home']) {
    await userEvent.keyboard(`{${key}}`);
    seen.push(focused());
  }
  expect(seen.join('')).toBe('bcacba');
  await userEvent.keyboard('{ArrowRight}{Enter}{ArrowDown}');
  expect([sortOf(grid), menus]).toEqual(['place ASC', ['headertriggerclick b']]);
  await userEvent.keyboard('{Tab}');
  expect(grid.view.el.contains(document.activeElement)).toBe(true);
});

test('a double click at an edge gives the column in front of it the width of its content', async () => {
  const grid = makeGrid({ width: 500 });
  const [name, place] = grid.getColumns();
  grid.store.getAt(0).set('name', 'A long name for one letter');
  // One pixel into place still belongs to the edge of name, so name is resized. At 98 of 100
  // pixels it is the end of place itself.
  await userEvent.dblClick(place.el.dom, { position: { x: 1, y: 10 } });
  const width = name.getWidth();
  expect([width > 150, sortOf(grid)]).toEqual([true, '']);
  await userEvent.dblClick(place.el.dom, { position: { x: 98, y: 10 } });
  expect(place.getWidth()).toBeLessThan(100);
  expect(headers(grid)).toContain(`Name ${width}`);
});

test('titles show that the pointer is over them, and events can be held back', async () => {
  const grid = makeGrid();
  const { headerCt } = grid;
  const overs = () => grid.getColumns().map(({ titleEl }: any) => titleEl.hasCls('w-column-header-over'));
  await userEvent.hover(grid.getColumns()[0].textEl.dom);
  expect(overs()).toEqual([true, false]);
  await userEvent.hover(grid.getColumns()[1].textEl.dom);
  expect(overs()).toEqual([false, true]);
  // So do those that come below it.
  grid.reconfigure(null, twoColumns());
  const [, place] = grid.getColumns();
  await userEvent.hover(place.textEl.dom, { position: { x: 2, y: 2 } });
  expect(overs()).toEqual([false, true]);
  const log = listen(grid, ['headerclick', 'headercontextmenu', 'headertriggerclick']);
  await userEvent.click(place.triggerEl.dom);
  await userEvent.click(place.textEl.dom, { button: 'right' });
  // This swallows one event. The click is made by script, without a pointer that would bring
  // further events along, so neither headerclick nor a sorter may appear.
  headerCt.blockNextEvent();
  place.textEl.dom.click();
  expect([log, sortOf(grid)]).toEqual([['headertriggerclick', 'headercontextmenu'], '']);
});

test('a header that leaves its group for another place takes the empty group along', () => {
  const grid = makeGrid({
    columns: [
      { text: 'G', columns: [{ text: 'a', dataIndex: 'name' }] },
      { text: 'b', dataIndex: 'place' },
      { text: 'c', dataIndex: 'id' },
    ],
  });
  const { headerCt } = grid;
  const [group, b] = headerCt.items.items;
  const [a] = group.items.items;
  // a was the only column of the group. Moving it out destroys the group, while a itself lives on,
  // directly in the header container.
  headerCt.moveBefore(a, group);
  expect([headers(grid), group.destroyed, a.ownerCt === headerCt]).toEqual([
    'a 100, b 100, c 100',
    true,
    true,
  ]);
  headerCt.moveAfter(a, b);
  expect([headers(grid), rows(grid).slice(0, 5)]).toEqual(['b 100, a 100, c 100', '1 a a']);
});

/** How far headers stand from their cells. */
const offsets = (grid: any) =>
  new Set(
    grid.getVisibleColumns().map((column: any) => {
      // Row 0 stands for the rest. Equal distances collapse in the set, so a set with just 0 means
      // that every visible column is aligned.
      const cell = grid.view.getCell(0, column);
      return column.el.dom.getBoundingClientRect().left - cell.getBoundingClientRect().left;
    }),
  );

test('a group is as wide as its columns, however little its share of the width is', () => {
  const four = (options: object) => [...'abcd'].map((text) => ({ text, dataIndex: 'name', ...options }));
  // First and Last take 200 pixels, which leaves the group less than its columns need: four of 70
  // alone make 280. The group has to grow beyond its share, or Last would stand too far left of
  // its cells.
  for (const columns of [four({ flex: 1 }), [...four({ width: 70 }), { text: 'e', flex: 1 }]]) {
    const last = { text: 'Last', dataIndex: 'place' };
    const grid = makeGrid({
      columns: [{ text: 'First', dataIndex: 'name' }, { text: 'Group', flex: 1, columns }, last],
    });
    expect(offsets(grid)).toEqual(new Set([0]));
  }
});

test('a group has a width of its own only for columns that share it', () => {
  const make = (group: object, flexed: object = {}) => [
    { text: 'G', ...group, columns: [{ text: 'a' }, { text: 'b', itemId: 'b', ...flexed }] },
    { text: 'c' },
  ];
  // A width for the group, from defaults or its own, counts for nothing while its columns have
  // fixed widths. With a flexed b it is shared out: 300 - 100 = 200. A flexed group gets 598 - 100
  // = 498, of which b has 398. With forceFit c takes what the group leaves, 598 - 200 = 398.
  const given: [options: object, expected: string][] = [
    [{ columns: { defaults: { width: 120 }, items: make({}) } }, 'a 100, b 100, c 120'],
    [{ columns: make({ width: 300 }) }, 'a 100, b 100, c 100'],
    [{ columns: make({ width: 300 }, { flex: 1 }) }, 'a 100, b 200, c 100'],
    [{ columns: make({ flex: 1 }, { flex: 1 }) }, 'a 100, b 398, c 100'],
    [{ columns: make({}), forceFit: true }, 'a 100, b 100, c 398'],
  ];
  for (const [options, expected] of given) {
    const grid = makeGrid({ ...options, width: 600 });
    const [group] = grid.headerCt.items.items;
    expect([headers(grid), offsets(grid)]).toEqual([expected, new Set([0])]);
    // Hiding b and then the whole group must keep cells aligned, and showing them again must
    // restore the same widths.
    for (const column of [grid.down('#b'), group]) {
      column.hide();
      expect(offsets(grid)).toEqual(new Set([0]));
      column.show();
      expect([headers(grid), offsets(grid)]).toEqual([expected, new Set([0])]);
    }
  }
});

test('columns that fill the panel can be read, also where groups leave them no room', () => {
  const columns = [
    { text: 'G', columns: [{ text: 'a', width: 300 }] },
    { text: 'b' },
    { text: 'c', width: 30 },
  ];
  // a alone is wider than the panel. b has no width of its own and falls back to 40, while c keeps
  // the 30 it was given, although that is less.
  expect(headers(makeGrid({ columns, forceFit: true }))).toBe('a 300, b 40, c 30');
});

test('a group brings the column that was hidden last, or all that were never shown', () => {
  const hidden = (text: string) => ({ text, hidden: true });
  const columns = [{ text: 'a' }, { text: 'G', columns: [hidden('b'), hidden('c')] }];
  const grid = makeGrid({ columns, width: 600 });
  const [, group] = grid.headerCt.items.items;
  group.show();
  expect(headers(grid)).toBe('a 100, b 100, c 100');
  const [, b, c] = grid.getColumns();
  // b is hidden after c, and the group disappears with it. Showing the group brings back b alone,
  // not c, which had been hidden before.
  c.hide();
  b.hide();
  group.show();
  expect(headers(grid)).toBe('a 100, b 100');
});

test('where a page centres its content, values still stand under their heading', () => {
  const centre = document.body.appendChild(document.createElement('center'));
  const grid = makeGrid({ renderTo: centre });
  const leftOf = (element: Element) => element.getBoundingClientRect().left;
  expect(leftOf(grid.view.getCell(0, 0))).toBe(leftOf(grid.getColumns()[0].el.dom));
});

test('in a page written from right to left, values stand under their heading, texts go their own way, and forms stay', () => {
  const root = document.documentElement;
  // The direction is set on the whole page, so it has to be removed even if an expectation fails;
  // later tests would be mirrored otherwise.
  root.dir = 'rtl';
  try {
    const { view, headerCt } = makeGrid({ columns: twoColumns() });
    const lefts = (within: any, selector: string) =>
      [...within.el.dom.querySelectorAll(selector)].map((each) => each.getBoundingClientRect().left);
    expect(lefts(view, 'tr:first-child .w-grid-cell').slice(0, 2)).toEqual(
      lefts(headerCt, '.w-column-header'),
    );
    const { direction, unicodeBidi } = getComputedStyle(view.el.dom.querySelector('.w-grid-cell-inner'));
    expect([direction, unicodeBidi]).toEqual(['ltr', 'plaintext']);
    const { labelEl, inputEl }: any = widget('textfield', { fieldLabel: 'Name', renderTo: document.body });
    expect(labelEl.getX()).toBeGreaterThan(inputEl.getX());
  } finally {
    root.removeAttribute('dir');
  }
});
