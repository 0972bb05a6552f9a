/*
 * Checks grouping and its summary rows against changes of the store, clicks, keys, the header
 * menu, locked columns and stores that load page by page. `makeLetters` builds the data and
 * `makeGroups` the grid around it, while `outline` turns the drawn rows into one string, so that a
 * single comparison covers order, titles, counts and sums together. Long tests are chains in which
 * each expectation depends on the steps before it, so a step can't be moved or dropped alone.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { BufferedStore } from '../../src';
import '../../src/grid/buffered/BufferedRenderer';
import { SlowProxy } from '../data/support/SlowProxy';
import { listen, makeGrid, makeStore } from './support';

/** Letters in groups of vowels and others, with their places. */
const makeLetters = (letters = 'abcde', config: object = {}) =>
  makeStore('', {
    data: [...letters].map((name) => ({
      id: name,
      name,
      place: name.charCodeAt(0) - 96,
      note: 'aeiou'.includes(name) ? 'vowel' : 'other',
    })),
    groupField: 'note',
    ...config,
  });

/**
 * Returns new objects on each call, so grids don't share column configs. The kind column has no
 * summary type, and `outline` reads just the first two cells, which hold the count and the sum.
 */
const columns = () => [
  { text: 'Name', dataIndex: 'name', itemId: 'name', summaryType: 'count' },
  { text: 'Place', dataIndex: 'place', itemId: 'place', summaryType: 'sum' },
  { text: 'Kind', dataIndex: 'note', itemId: 'note' },
];

/**
 * Both arguments are spread last and win over the defaults: `feature` can turn the type into
 * "groupingsummary", and `options` can replace the store or the columns. Giving `features` in
 * `options` would discard `feature` altogether.
 */
const makeGroups = (feature: object = {}, options: object = {}) =>
  makeGrid({
    store: makeLetters(),
    columns: columns(),
    width: 400,
    features: [{ ftype: 'grouping', groupHeaderTpl: '{name} ({rows.length})', ...feature }],
    ...options,
  });

/** All rows as they stand: titles in brackets, the first cells of records, sums as "=count sum". */
const outline = ({ view }: any): string =>
  [...view.getNodeContainer().dom.querySelectorAll('tr')]
    .map((row: any) => {
      // Reads cells by position, not by column, so moving a column changes what stands for a
      // record and swaps the two values of a sum.
      const [first, second] = [...row.cells].map((cell: any) => cell.textContent.trim());
      return row.querySelector('.w-grid-group-hd')
        ? `[${first}]`
        : row.classList.contains('w-grid-row-summary')
          ? `=${first} ${second}`
          : first;
    })
    .join(' ');

const sizes = [
  ['some rows', {}],
  ['all rows', { height: null }],
] as const;

test.each(sizes)('groups follow every change where %s are drawn', (_name, options) => {
  const grid = makeGroups({ ftype: 'groupingsummary' }, options);
  const { store, view } = grid;
  const feature = view.findFeature('groupingsummary');
  const check = (expected: string) => expect(outline(grid)).toBe(expected);
  check('[other (3)] b c d =3 9 [vowel (2)] a e =2 6');
  // The sum goes from 9 to 2 + 10 + 4 = 16, while the count stays 3.
  store.getById('c').set('place', 10);
  check('[other (3)] b c d =3 16 [vowel (2)] a e =2 6');
  store.add({ id: 'f', name: 'f', place: 6, note: 'other' });
  check('[other (4)] b c d f =4 22 [vowel (2)] a e =2 6');
  feature.collapse('other');
  check('[other (4)] =4 22 [vowel (2)] a e =2 6');
  // The records of a closed group still count: c falls from 10 to 3, so 22 becomes 15 although no
  // record row is drawn.
  store.getById('c').set('place', 3);
  check('[other (4)] =4 15 [vowel (2)] a e =2 6');
  // Moves b from a closed group to an open one. Both titles and both sums change: 15 - 2 = 13 on
  // one side, 6 + 2 = 8 on the other.
  store.getById('b').set('note', 'vowel');
  check('[other (3)] =3 13 [vowel (3)] a e b =3 8');
  store.remove(store.getById('b'));
  feature.expand('other');
  check('[other (3)] c d f =3 13 [vowel (2)] a e =2 6');
  // Sorting by another field reorders the records within their groups and leaves the order of the
  // groups alone.
  store.sort('place', 'DESC');
  check('[other (3)] f d c =3 13 [vowel (2)] e a =2 6');
  // Sorting by the grouped column turns the order of the groups around, and the records keep their
  // order inside them. The next call, without a direction, turns it back.
  grid.down('#note').sort('DESC');
  check('[vowel (2)] e a =2 6 [other (3)] f d c =3 13');
  grid.down('#note').sort();
  check('[other (3)] f d c =3 13 [vowel (2)] e a =2 6');
  store.sort('place', 'DESC');
  // With events suspended the view doesn't hear of the removal, so it takes an explicit refresh to
  // bring titles and sums up to date.
  store.suspendEvents();
  store.remove(store.getById('f'));
  store.resumeEvents();
  view.refresh();
  check('[other (2)] d c =2 7 [vowel (2)] e a =2 6');
  store.add({ id: 'f', name: 'f', place: 6, note: 'other' });
  // Counts and sums cover what the filter lets through: c alone with 3, and a alone with 1.
  store.filterBy(({ id }: any) => id < 'd');
  check('[other (1)] c =1 3 [vowel (1)] a =1 1');
  store.clearFilter();
  feature.toggleSummaryRow();
  check('[other (3)] f d c [vowel (2)] e a');
  // Without groups the sort by place is what remains, so e moves up between f and d.
  store.clearGrouping();
  check('f e d c a');
  store.removeAll();
  check('');
  // Grouping an empty store must work too; the title appears along with the first record.
  store.group('note');
  store.add({ id: 'z', name: 'z', place: 26, note: 'other' });
  check('[other (1)] z');
  // The feature has to follow the new store, both to its groups and, in the next step, to having
  // none.
  grid.reconfigure(makeLetters('iou'));
  check('[vowel (3)] i o u');
  grid.reconfigure(makeLetters('xyz', { groupField: null }));
  check('x y z');
});

test('a row whose changes are given up is in its group again, and others stay as they are drawn', () => {
  const grid = makeGroups({ ftype: 'groupingsummary' });
  const [c, d] = ['c', 'd'].map((id) => grid.store.getById(id));
  const drawn = vi.fn();
  d.set('note', 'vowel');
  // Listens only after d has moved, so that the count covers the changes of c alone.
  grid.view.on('refresh', drawn);
  c.set('place', 10);
  // The commit makes 10 the value that a later reject returns to, hence 2 + 10 = 12. The
  // uncommitted move of d must survive that reject.
  c.commit();
  c.set('place', 3);
  c.reject();
  expect([outline(grid), drawn.mock.calls.length]).toEqual([
    '[other (2)] b c =2 12 [vowel (3)] d a e =3 10',
    0,
  ]);
  // Now d goes back to "other" and adds its 4 again: 2 + 10 + 4 = 16.
  d.reject();
  expect(outline(grid)).toBe('[other (3)] b c d =3 16 [vowel (2)] a e =2 6');
});

test('titles open and close their groups, and are no record’s', async () => {
  const grid = makeGroups();
  const { view } = grid;
  const names = ['groupclick', 'groupcollapse', 'groupexpand', 'itemclick', 'rowclick', 'cellclick'];
  // Item, row and cell events pass no string as third argument and are logged with an empty name.
  // They would still appear in the log, so their absence below shows that a title counts as no
  // record.
  const log = listen(grid, names, (_view, _node, name) => (typeof name === 'string' ? name : ''));
  const feature = view.findFeature('grouping');
  const click = async (name: string, ...keys: string[]) => {
    // Empties the array in place, because `listen` goes on writing to this very one.
    log.length = 0;
    for (const key of keys) {
      await userEvent.keyboard(`{${key}>}`);
    }
    await userEvent.click(feature.getHeaderNode(name));
    for (const key of keys) {
      await userEvent.keyboard(`{/${key}}`);
    }
    // Sorted, so the order in which a click and its collapse or expand are told isn't part of the
    // check.
    return [outline(grid), ...log.toSorted()];
  };
  expect(await click('other')).toEqual([
    '[other (3)] [vowel (2)] a e',
    'groupclick other',
    'groupcollapse other',
  ]);
  expect(await click('other')).toEqual([
    '[other (3)] b c d [vowel (2)] a e',
    'groupclick other',
    'groupexpand other',
  ]);
  // Control+click leaves the clicked group as the one open. "vowel" was open already, so no expand
  // event comes; in the next step "other" was closed, so one does.
  expect(await click('vowel', 'Control')).toEqual([
    '[other (3)] [vowel (2)] a e',
    'groupclick vowel',
    'groupcollapse other',
  ]);
  expect(await click('other', 'Control')).toEqual([
    '[other (3)] b c d [vowel (2)]',
    'groupclick other',
    'groupcollapse vowel',
    'groupexpand other',
  ]);
  expect(grid.getSelection()).toEqual([]);
  feature.collapseAll();
  expect([outline(grid), feature.isAllCollapsed()]).toEqual(['[other (3)] [vowel (2)]', true]);
  // Showing a record of a closed group opens that group, and no other.
  grid.ensureVisible(grid.store.getById('e'), { select: true });
  expect(outline(grid)).toBe('[other (3)] [vowel (2)] a e');
  expect(grid.getSelection()[0].id).toBe('e');
});

test('titles of a panel with locked columns say what the column says, and tell of clicks', async () => {
  const renderer = (value: string) => `${value}s`;
  // `!index` is true for the first column alone, so the grouped column lies in the normal part
  // while the title is drawn in the locked part. The title must still use its renderer and say
  // "others".
  const locked = columns().map((each, index) => ({ ...each, locked: !index, renderer }));
  const grid = makeGroups({}, { columns: locked });
  expect(outline(grid.lockedGrid)).toMatch(/^\[others \(3\)]/);
  // One log for the panel and one for its view: both have to tell of the click, with the event
  // before it coming first.
  const log = [grid, grid.view].map((source) =>
    listen(source, ['beforegroupclick', 'groupclick'], (_view, _node, name) => name),
  );
  const [title] = grid.el.query('.w-grid-group-hd');
  await userEvent.click(title);
  const clicks = ['beforegroupclick other', 'groupclick other'];
  expect(log).toEqual([clicks, clicks]);
});

test('all groups can start closed, once there are some', () => {
  // An empty store has no groups to close yet, so the wish to start closed has to wait for the
  // first load that brings some.
  const grid = makeGroups({ startCollapsed: true }, { store: makeLetters('') });
  const { store } = grid;
  expect(outline(grid)).toBe('');
  store.loadData([{ id: 'a', name: 'a', note: 'vowel' }]);
  expect(outline(grid)).toBe('[vowel (1)]');
  // The start state has been used up by then: this load draws both groups open, even "vowel",
  // which was closed before.
  store.loadData([
    { id: 'b', name: 'b', note: 'other' },
    { id: 'e', name: 'e', note: 'vowel' },
  ]);
  expect(outline(grid)).toBe('[other (1)] b [vowel (1)]');
});

test('groups are known by the numbers that their records have', () => {
  // The group names are the numbers 1 and 2, and `collapse` and `isExpanded` are given the number,
  // not its text.
  const grid = makeGroups({}, { store: makeLetters('ab', { groupField: 'place' }) });
  const feature = grid.view.findFeature('grouping');
  const log = listen(grid, ['groupcollapse'], (_view, header, name) => `${header.textContent} ${name}`);
  feature.collapse(2);
  expect([outline(grid), log, feature.isExpanded(2)]).toEqual([
    '[1 (1)] a [2 (1)]',
    ['groupcollapse 2 (1) 2'],
    false,
  ]);
});

test('values are texts in titles, and objects need a grouper', () => {
  // The first and third record have different objects with the same text. `getGroupString` makes
  // one group of them, and the title must show "<b>" literally instead of reading it as markup.
  const data = ['<b>', '<i>', '<b>'].map((text, id) => ({ id, name: `n${id}`, note: { text } }));
  const grid = makeGroups(
    {
      groupHeaderTpl: '{name}',
      groupers: [{ property: 'note', getGroupString: ({ data: { note } }: any) => note.text }],
    },
    { store: makeStore('', { data, groupField: 'note' }) },
  );
  expect(outline(grid)).toBe('[<b>] n0 n2 [<i>] n1');
});

test('groups that take in several values are named by what makes them one', () => {
  const grid = makeGroups(
    { groupHeaderTpl: '{name}' },
    { columns: [{ dataIndex: 'name' }, { dataIndex: 'place', renderer: (value: number) => `No. ${value}` }] },
  );
  // Grouped by the plain field, a group has one value, so its title goes through the renderer of
  // the column.
  grid.store.group('place');
  expect(outline(grid)).toMatch(/^\[No. 1\] a \[No. 2\] b/);
  grid.store.group({
    property: 'place',
    // Places 1 and 2 become "few" and 3 to 5 "many". No single value stands for such a group, so
    // the title is the group string and the renderer is left out.
    getGroupString: ({ data }: any) => (data.place < 3 ? 'few' : 'many'),
  });
  expect(outline(grid)).toBe('[few] a b [many] c d e');
  // What was closed has gone with its field, though others have the same values.
  grid.view.findFeature('grouping').collapse('few');
  // The order follows the group strings: "few" comes first, though its d and e stand behind a, b
  // and c in the data.
  grid.store.group({ property: 'name', getGroupString: ({ id }: any) => (id > 'c' ? 'few' : 'many') });
  expect(outline(grid)).toBe('[few] d e [many] a b c');
});

test('the only group that is left open has its title in sight', async () => {
  // `id % 3` deals out 30 records to each of three groups. Buffered rendering is off, so all rows
  // are drawn and the title of the last group can be scrolled to.
  const data = Array.from({ length: 90 }, (_, id) => ({ id, name: `n${id}`, note: 'abc'[id % 3] }));
  const store = makeStore('', { data, groupField: 'note' });
  const { view } = makeGroups({}, { store, bufferedRenderer: false });
  const feature = view.findFeature('grouping');
  feature.getHeaderNode('c').scrollIntoView();
  await userEvent.keyboard('{Control>}');
  await userEvent.click(feature.getHeaderNode('c'));
  await userEvent.keyboard('{/Control}');
  // Looks the title up again after the click. Closing the two groups above takes 60 rows away, and
  // without a correction of the scroll position the title could end up outside the pane.
  const [title, pane] = [feature.getHeaderNode('c'), view.el.dom].map((node) => node.getBoundingClientRect());
  expect([title.top >= pane.top, title.bottom <= pane.bottom]).toEqual([true, true]);
});

test('the menu of the headers groups by a column, and switches groups off and on', async () => {
  const grid = makeGroups({ hideGroupedHeader: true, groupHeaderTpl: '{columnName} {name}' });
  const { headerCt, store } = grid;
  const open = (id: string) => {
    const column = grid.down(id);
    headerCt.showMenuBy(null, column.el, column);
    return headerCt.getMenu();
  };
  const choose = async (id: string, item: string) => userEvent.click(open(id).down(item).el.dom);
  const visible = () => headerCt.getVisibleGridColumns().map(({ dataIndex }: any) => dataIndex);
  // The kind column is hidden because it is the one grouped by; its text still appears in the
  // titles through `columnName`.
  expect(visible()).toEqual(['name', 'place']);
  expect(outline(grid)).toBe('[Kind other] b c d [Kind vowel] a e');
  // Switching groups off keeps the records in the order they had and brings the hidden column
  // back. Switching on again returns to the same field, although the menu is opened from another
  // column.
  await choose('#name', '#groupToggleMenuItem');
  expect([outline(grid), ...visible()]).toEqual(['b c d a e', 'name', 'place', 'note']);
  await choose('#name', '#groupToggleMenuItem');
  expect([outline(grid), ...visible()]).toEqual(['[Kind other] b c d [Kind vowel] a e', 'name', 'place']);
  await choose('#place', '#groupMenuItem');
  expect(store.getGroupField()).toBe('place');
  expect(visible()).toEqual(['name', 'note']);
  expect(outline(grid)).toMatch(/^\[Place 1\] a \[Place 2\] b/);
  // Just the name column is visible now. Grouping by it would hide it too and leave no column, so
  // the entry is disabled.
  grid.down('#note').hide();
  expect(open('#name').down('#groupMenuItem').disabled).toBe(true);
  const [cell] = grid.view.el.query('td.w-group-hd-container');
  expect(cell.colSpan).toBe(1);
});

test('a summary of the whole grid stands behind the last group, open or closed', () => {
  const grid = makeGrid({
    store: makeLetters(),
    columns: columns(),
    width: 400,
    features: [{ ftype: 'groupingsummary', groupHeaderTpl: '{name}' }, 'summary'],
  });
  expect(outline(grid)).toBe('[other] b c d =3 9 [vowel] a e =2 6 =5 15');
  grid.store.getById('a').set('place', 2);
  expect(outline(grid)).toBe('[other] b c d =3 9 [vowel] a e =2 7 =5 16');
  // The last group is closed before the change, so the total has to be redrawn behind its sum and
  // not behind a record.
  grid.view.findFeature('groupingsummary').collapse('vowel');
  grid.store.getById('a').set('place', 1);
  expect(outline(grid)).toBe('[other] b c d =3 9 [vowel] =2 6 =5 15');
});

test('a range takes in what can be seen, not the records of closed groups', async () => {
  // Grouping by name gives each letter a group of its own, so closing "b" hides exactly one record
  // in the middle of the range.
  const grid = makeGroups(
    {},
    { store: makeLetters('abcd', { groupField: 'name' }), selModel: { mode: 'MULTI' }, height: 300 },
  );
  const { store, view } = grid;
  const selected = () => grid.getSelection().map(({ id }: any) => id);
  view.findFeature('grouping').collapse('b');
  await userEvent.click(view.getCell(store.getById('a'), grid.down('#place')));
  await userEvent.keyboard('{Shift>}');
  await userEvent.click(view.getCell(store.getById('c'), grid.down('#place')));
  await userEvent.keyboard('{/Shift}');
  expect(selected()).toEqual(['a', 'c']);
  // Selecting everything also passes over b, and adds d to the range.
  await userEvent.keyboard('{Control>}a{/Control}');
  expect(selected()).toEqual(['a', 'c', 'd']);
});

test('keys pass by closed groups', async () => {
  const grid = makeGroups({}, { store: makeLetters('abc', { groupField: 'name' }) });
  const { view } = grid;
  view.findFeature('grouping').collapse('b');
  await userEvent.click(view.getCell(grid.store.getById('a'), grid.down('#place')));
  await userEvent.keyboard('{ArrowDown}');
  expect(grid.getSelection().map(({ id }: any) => id)).toEqual(['c']);
  await userEvent.keyboard('{ArrowUp}');
  expect(grid.getSelection().map(({ id }: any) => id)).toEqual(['a']);
});

test('records in groups can have bodies', () => {
  const grid = makeGrid({
    store: makeLetters('abe'),
    columns: columns(),
    features: [
      { ftype: 'groupingsummary', groupHeaderTpl: '{name}' },
      { ftype: 'rowbody', bodyBefore: true, getAdditionalData: ({ id }: any) => ({ rowBody: `over ${id}` }) },
    ],
  });
  expect(outline(grid)).toBe('[other] over b b =1 2 [vowel] over a a over e e =2 6');
  grid.store.getById('a').set('place', 3);
  expect(outline(grid)).toBe('[other] over b b =1 2 [vowel] over a a over e e =2 8');
  // The first item belongs to b, the only record of its group, which comes with a title, a body
  // row and a sum, yet its table has a single body.
  const { tBodies } = grid.view.all.first(true);
  expect(tBodies.length).toBe(1);
});

test('titles and sums follow the columns', () => {
  const grid = makeGrid({
    store: makeLetters(),
    columns: columns(),
    width: 400,
    features: [{ ftype: 'groupingsummary', groupHeaderTpl: '{name}' }, 'summary'],
  });
  const { headerCt, view } = grid;
  // Puts the place first, so `outline` now shows places for records, and the sum before the count.
  headerCt.move(1, 0);
  expect(outline(grid)).toBe('[other] 2 3 4 =9 3 [vowel] 1 5 =6 2 =15 5');
  grid.down('#place').setWidth(140);
  // Equal pairs of column and width collapse in the set. A cell that kept its old width would add
  // a fourth entry.
  const widths = new Set(
    view.el.query('.w-grid-cell').map((cell: any) => [cell.dataset.columnid, cell.offsetWidth].join(' ')),
  );
  expect([...widths]).toEqual(['place 140', 'name 100', 'note 100']);
  // The new last column shows the greatest id of each group, then that of the whole grid, and the
  // titles have to span four columns instead of three.
  headerCt.add({ dataIndex: 'id', itemId: 'id', summaryType: 'max' });
  expect(grid.el.query('.w-grid-row-summary').map((row: any) => row.lastElementChild.textContent)).toEqual([
    'd',
    'e',
    'e',
  ]);
  const spans = view.el.query('td.w-group-hd-container').map(({ colSpan }: any) => colSpan);
  expect(spans).toEqual([4, 4]);
});

test('the server can send the sums of groups', () => {
  const proxy = { type: 'memory', reader: { type: 'json', rootProperty: 'rows' } };
  const store = makeStore('', { proxy, groupField: 'note' });
  const grid = makeGroups(
    { ftype: 'groupingsummary', remoteRoot: 'sums', groupHeaderTpl: '{name}' },
    { store },
  );
  // The sums come beside the rows and are matched to groups by their `note`. The records have no
  // places, so 70 and 80 can't have been added up here, and the count that isn't sent stays empty.
  store.getProxy().setData({
    rows: [
      { id: 1, name: 'a', note: 'x' },
      { id: 2, name: 'b', note: 'y' },
    ],
    sums: [
      { note: 'x', place: 70 },
      { note: 'y', place: 80 },
    ],
  });
  store.load();
  expect(outline(grid)).toBe('[x] a = 70 [y] b = 80');
});

test('a batch of changes is drawn once', () => {
  const grid = makeGroups();
  const { store, view } = grid;
  const log = listen(view, ['refresh']);
  store.beginUpdate();
  store.add({ id: 'i', name: 'i', note: 'vowel' });
  store.add({ id: 'o', name: 'o', note: 'vowel' });
  store.remove(store.getById('b'));
  // The data are current within the batch, with 5 + 2 - 1 = 6 records; just the drawing waits for
  // `endUpdate`.
  expect(view.dataSource.getCount()).toBe(6);
  store.endUpdate();
  expect(outline(grid)).toBe('[other (2)] c d [vowel (4)] a e i o');
  expect(log).toEqual(['refresh']);
});

test('groups of a store that holds some pages have titles, and stay open', async () => {
  // The group "few" has two records, so both titles fall into the first page of 20. Nothing
  // arrives until the proxy is told to answer.
  const data = Array.from({ length: 60 }, (_, id) => ({ id, name: `n${id}`, note: id < 2 ? 'few' : 'many' }));
  const proxy = new SlowProxy({ data });
  const store: any = new BufferedStore({
    fields: ['id', 'name', 'note'],
    groupField: 'note',
    pageSize: 20,
    proxy,
  });
  const grid = makeGroups({ groupHeaderTpl: '{name}' }, { store });
  store.load();
  proxy.answerAll();
  expect(outline(grid)).toMatch(/^\[few\] n0 n1 \[many\] n2 n3 n4 /);
  // A click on the title changes nothing here, since closing isn't offered for a store that holds
  // just some pages.
  await userEvent.click(grid.view.findFeature('grouping').getHeaderNode('few'));
  expect(outline(grid)).toMatch(/^\[few\] n0 n1 \[many\] n2 n3 n4 /);
  expect(() => grid.reconfigure(makeLetters())).toThrow('Cannot reconfigure grouping');
  grid.destroy();
  store.destroy();
});

test('a feature that starts disabled remembers what to group by', () => {
  const grid = makeGroups({ disabled: true });
  // The store isn't grouped, yet its records already stand in the order of the groups.
  expect([outline(grid), grid.store.isGrouped()]).toEqual(['b c d a e', false]);
  grid.view.findFeature('grouping').enable();
  expect(outline(grid)).toBe('[other (3)] b c d [vowel (2)] a e');
});
