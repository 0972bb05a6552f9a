/*
 * Checks what a grid remembers between visits: columns with their order, widths and groups, and
 * the sorting, grouping and filters of its store. A visit is a grid made by `visit` under one
 * fixed `stateId`; `leave` saves and destroys it, and the next `visit` finds what was saved in the
 * provider that `StateManager` holds. A test therefore depends on the order of its visits. Some
 * tests skip the provider and hand a state from `getState` straight to `applyState`.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Provider, StateManager } from '../../src';
import { headers, makeGrid, makeStore, rows } from './support';

const provider = StateManager.getProvider();
// Gives each test an empty provider, since they share the id `list` and would otherwise find each
// other's columns.
beforeEach(() => StateManager.setProvider(new Provider()));
afterEach(() => StateManager.setProvider(provider));

const column = (name: string, more?: object): any => ({ text: name, dataIndex: name, ...more });
/**
 * The columns have 400 of the 402 pixels, as the widths in the `forceFit` cases show: 230 and 170.
 */
const visit = (options: object) => makeGrid({ width: 402, stateful: true, stateId: 'list', ...options });
const find = ({ headerCt }: any, name: string) => headerCt.down(`gridcolumn[text=${name}]`);

/** Saves the grid's state, as events do a little later, and takes the grid away. */
function leave(grid: any): void {
  grid.saveState();
  grid.destroy();
}

test.each([
  [false, {}, 'place 70, name 100', 'new 100, place 70, name 100'],
  [true, { flex: 1 }, 'place 230, name 170', 'new 80, place 184, name 136'],
])('columns are found again among new ones (forceFit: %s)', (forceFit, more, left, withNew) => {
  // Makes new configs for each visit, so nothing that a grid does to its columns can reach the
  // next one other than through the saved state.
  const columns = () => [
    column('name'),
    column('note'),
    column('place'),
    { text: 'count', wtype: 'rownumberer', width: 60 },
    { text: 'G', columns: [column('id')] },
  ];
  const first = visit({ forceFit, columns: columns() });
  for (const name of ['note', 'count', 'G']) {
    find(first, name).hide();
  }
  first.headerCt.move(2, 0);
  for (const [name, width] of Object.entries(forceFit ? { place: 230, name: 170 } : { place: 70 })) {
    // A column with `flex` shares the free space, so the flex has to go before a fixed width can
    // hold.
    find(first, name).flex = null;
    find(first, name).setWidth(width);
  }
  expect(headers(first)).toBe(left);
  leave(first);
  const second = visit({ forceFit, columns: columns() });
  expect(headers(second)).toBe(left);
  leave(second);
  // The new column stands in front, as in the config, and the others follow in their saved order.
  // With `forceFit` it takes 80 of 400, and the remaining 320 are split as 230 to 170, which gives
  // 184 and 136.
  expect(headers(visit({ forceFit, columns: [column('new', more), ...columns()] }))).toBe(withNew);
});

test.each([
  ['widths', {}, {}],
  ['one locked', {}, { locked: true }],
  ['filling the panel', { forceFit: true }, { width: 200 }],
])('an earlier state of a grid in use brings its columns back (%s)', (_how, options, first) => {
  const columns = [column('name', first), column('note', { hidden: true }), column('place', { flex: 1 })];
  const grid = makeGrid({ width: 402, columns, ...options });
  const look = () => [headers(grid), (grid.lockedGrid ?? grid).getColumns().length];
  // The copy keeps later changes of the grid out of the earlier state. It also requires the state
  // to be plain data, as functions can't be cloned.
  const [before, earlier] = [look(), structuredClone(grid.getState())];
  const place = find(grid, 'place');
  place.flex = null;
  place.setWidth(70);
  find(grid, 'note').show();
  find(grid, 'name').hide();
  // Moves a column to the other side where there are two, so the number of locked columns in
  // `look` changes as well.
  if (grid.lockable) {
    grid.lock(place);
  }
  const [after, later] = [look(), structuredClone(grid.getState())];
  grid.applyState(earlier);
  expect(look()).toEqual(before);
  grid.applyState(later);
  expect(look()).toEqual(after);
});

test('a member `columnNames` of an application is its own', () => {
  const columnNames = ['name', 'place'];
  // The grid gets the array itself, so anything written into it would show below.
  makeGrid({ columnNames, columns: columnNames.map((name) => column(name)) } as object);
  expect(columnNames).toEqual(['name', 'place']);
});

test('of columns in other groups, only those come back that people have moved there', () => {
  const inGroups = (groups: Record<string, string[]>) =>
    Object.entries(groups).map(([text, names]) => ({
      text,
      dataIndex: text,
      columns: names.map((name) => column(name)),
    }));
  const groupsOf = ({ headerCt }: any) =>
    headerCt.items.items.map(
      ({ text, items }: any) => `${text}: ${items.items.map((each: any) => each.text)}`,
    );
  const first = visit({ columns: inGroups({ A: ['name', 'place'], B: ['note', 'id'] }) });
  const place = find(first, 'place');
  // Takes the column out without destroying it, since the same object goes into the other group,
  // as when someone drags it there.
  place.ownerCt.remove(place, { destroy: false, detach: false });
  find(first, 'B').add(place);
  leave(first);
  // The application has changed its groups as well: `note` is now in A and `name` in B. Nobody had
  // moved those two, so they go where the application puts them, while `place` goes back to B,
  // where it was moved.
  const latest = { A: ['place', 'note'], B: ['name', 'id'] };
  const second = visit({ columns: inGroups(latest) });
  const arranged = ['A: note', 'B: name,id,place'];
  expect(groupsOf(second)).toEqual(arranged);
  // Saving the restored arrangement must not turn the application's own changes into choices, nor
  // lose the one that was made.
  leave(second);
  expect(groupsOf(visit({ columns: inGroups(latest) }))).toEqual(arranged);
});

test('columns that were saved by their numbers are found as well', () => {
  // The numbers follow the order of the columns with a group after its children: `name` is h1, `G`
  // h2, `place` h3 and `id` h4. So `place` gets 70 and the first position, `name` gets 90 and `id`
  // is hidden.
  const columns = [
    { id: 'h3', width: 70 },
    { id: 'h2', columns: [{ id: 'h1', width: 90 }] },
    { id: 'h4', hidden: true },
  ];
  StateManager.set('list', { columns });
  const grid = visit({ columns: [{ text: 'G', columns: [column('name')] }, column('place'), column('id')] });
  expect(headers(grid)).toBe('place 70, name 90');
});

test('what the store began with stays away once it was taken away', () => {
  const storeConfig = { groupField: 'note', sorters: { property: 'place', direction: 'DESC' } };
  const options = (value = 'a') => ({
    store: makeStore('abc', storeConfig),
    plugins: 'gridfilters',
    columns: [column('name', { filter: { type: 'string', value } }), column('place', { filter: 'number' })],
  });
  const first = visit(options());
  expect(rows(first)).toBe('a 1');
  first.clearFilters();
  find(first, 'place').filter.setValue({ gt: 1 });
  first.store.clearGrouping();
  first.store.getSorters().removeAll();
  leave(first);
  const second = visit(options());
  const { store } = second;
  // `c` comes before `b` although no sorter is left: the new store began with `DESC`, and taking a
  // sorter away doesn't move the records.
  expect([rows(second), store.getGroupField(), store.getSorters().length]).toEqual(['c 3, b 2', null, 0]);
  // Columns that come later begin with their filters.
  second.reconfigure(null, options('b').columns);
  expect(rows(second)).toBe('b 2');
  leave(second);
  // Nobody could switch off the filter of a column that is no more.
  expect(rows(visit({ ...options(), columns: [column('place')] }))).toBe('3, 2, 1');
});

test('the order, groups and filters of an application come, whenever it gives them, unless people chose others', () => {
  const columns = (value?: string) => [
    column('name', { filter: { type: 'string', value } }),
    column('place', { filter: 'number' }),
  ];
  const visitWith = (config: Record<string, unknown> | null, value?: string) =>
    visit({ store: config && makeStore('abc', config), plugins: 'gridfilters', columns: columns(value) });
  const look = ({ store }: any) => [store.getGroupField(), store.getSorters().first()?.getProperty()];
  // Two visits without a store or with a plain one. What they save must not count as a choice of
  // no order and no groups, or the defaults given next would be ignored.
  leave(visitWith(null));
  leave(visitWith({}));
  const given = { groupField: 'note', sorters: { property: 'place', direction: 'DESC' } };
  const second = visitWith(given, 'b');
  expect([rows(second).includes('b 2'), rows(second).includes('a'), ...look(second)]).toEqual([
    true,
    false,
    'note',
    'place',
  ]);
  const earlier = second.getState();
  // Removing the order is a choice, so the later visits stay unsorted although the application
  // gives sorters. Nobody chose a group, so that still follows the application: first `name`, then
  // `note`.
  second.store.getSorters().removeAll();
  leave(second);
  const third = visitWith({ sorters: 'place', groupField: 'name' });
  expect(look(third)).toEqual(['name', undefined]);
  leave(third);
  const last = visitWith(given);
  expect(look(last)).toEqual(['note', undefined]);
  last.store.group('place');
  // This state is from a time without a chosen group, so it takes `place` away again and the
  // application's `note` returns.
  last.applyState(earlier);
  expect(last.store.getGroupField()).toBe('note');
});

test.each([false, true])(
  'a view without choices brings the standard back on a later visit (late store: %s)',
  (isLate) => {
    const visitAgain = (view?: object) => {
      const store = makeStore('abc', {
        groupField: 'note',
        sorters: { property: 'place', direction: 'DESC' },
      });
      const grid = visit({
        store: isLate ? undefined : store,
        plugins: 'gridfilters',
        columns: [column('name', { filter: 'string' }), column('place')],
      });
      if (view) {
        grid.applyState(view);
      }
      // With a late store, the state was applied when there was nothing to sort or filter, and has
      // to wait for this call. Otherwise the grid gets the store that it already has.
      grid.setStore(store);
      return grid;
    };
    const look = (grid: any) => [rows(grid), grid.store.getGroupField()];
    const first = visitAgain();
    // `all` is the state of a grid in which nobody has chosen anything yet.
    const [standard, all] = [look(first), structuredClone(first.getState())];
    find(first, 'name').filter.setValue('b');
    find(first, 'place').sort('ASC');
    first.store.group('name');
    leave(first);
    const second = visitAgain();
    expect(look(second)).toEqual(['b 2', 'name']);
    second.applyState(all);
    expect(look(second)).toEqual(standard);
    // Destroyed without `leave`, so the view just applied isn't saved here; the third visit
    // applies it anew and then does save it.
    second.destroy();
    const third = visitAgain(all);
    expect(look(third)).toEqual(standard);
    leave(third);
    // No view is given this time: the standard has to come from what the third visit saved over
    // the earlier choices.
    expect(look(visitAgain())).toEqual(standard);
  },
);

test.each([false, true])('columns that come later are as they were (locked: %s)', (enableLocking) => {
  const columns = () => [column('name', { locked: enableLocking }), column('note'), column('place')];
  const visitLater = () => visit({ columns: [], enableLocking });
  const first = visitLater();
  first.reconfigure(columns());
  find(first, 'name').setWidth(70);
  find(first, 'note').hide();
  leave(first);
  // Until then they aren't forgotten.
  leave(visitLater());
  const last = visitLater();
  last.reconfigure(columns());
  // `name` has its width and `note` is still hidden, although the visit between the two had no
  // columns at all.
  expect(headers(last)).toBe('name 70, place 100');
});

test('a store that comes later is sorted and filtered as it was', () => {
  const options = (value?: string) => ({
    store: undefined,
    plugins: 'gridfilters',
    columns: [column('name', { filter: { type: 'string', value } }), column('place')],
  });
  const first = visit(options('a'));
  first.setStore(makeStore());
  expect(rows(first)).toBe('a 1');
  find(first, 'place').sort('DESC');
  find(first, 'name').filter.setValue('b');
  leave(first);
  // This visit ends without a store having come. Saving it must keep the order and filter that are
  // still waiting for one.
  const second = visit(options('a'));
  leave(second);
  const third = visit(options('a'));
  third.setStore(makeStore());
  expect([rows(third), find(third, 'place').sortState, find(third, 'name').filter.active]).toEqual([
    'b 2',
    'DESC',
    true,
  ]);
});
