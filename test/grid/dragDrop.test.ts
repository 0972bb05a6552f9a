/*
 * Drags rows by mouse and finger within and between grids, and checks where they end up, which are
 * selected and what the stores count as removed. `makeDraggable` makes a grid with the plug-in,
 * `at` turns an id into a point on the screen, and `drag` presses, moves and releases. Tests that
 * must act in the middle of a drag call `mouse` themselves. Afterwards `rows` gives the texts in
 * order, with a star at selected rows, and `unmarked` the same without stars.
 */
import { expect, test } from 'vitest';
import { BufferedStore, type Model, TreePanel } from '../../src';
import { Journal } from '../data/support/Journal';
import { inChromium } from '../support/browser';
import { finger, mouse } from '../support/pointer';
import { makeGrid, makeStore, rows as rowsOf } from './support';

/** A grid whose rows can be dragged, with such options of the plug-in. */
const makeDraggable = (letters: string, plugin: object = {}, options: object = {}): any =>
  makeGrid({
    store: makeStore(letters),
    columns: [{ text: 'Name', dataIndex: 'name', flex: 1 }],
    selModel: { mode: 'MULTI' },
    viewConfig: { plugins: [{ ptype: 'gridviewdragdrop', dragZone: { animRepair: false }, ...plugin }] },
    ...options,
  } as object);

const rows = (grid: any) => rowsOf(grid).replaceAll(', ', ' ');
const unmarked = (grid: any) => rows(grid).replaceAll('*', '');
const plugin = ({ view }: any) => view.plugins[0];
const select = ({ store, selModel }: any, ...ids: string[]) =>
  selModel.select(ids.map((id) => store.getById(id)));
const focused = ({ view }: any) => view.getNavigationModel().getPosition()?.record.id;

/** A point of a row: a share of its height from the upper edge. */
const at = ({ view, store }: any, id: string, share: number): [number, number] => {
  // Measured anew at each call, as rows move when something is dropped. The share picks the side:
  // 0.2 drops before the row and 0.8 after it. Just a view and a store are needed, so a tree or
  // half of a locked grid will do too.
  const { left, top, height } = view.getNode(store.getById(id)).getBoundingClientRect();
  return [left + 40, top + height * share];
};

/** Drags a row, and those selected with it, to a point. */
async function drag(grid: any, id: string, to: [number, number], options?: object): Promise<void> {
  await mouse.press(at(grid, id, 0.5), options);
  // A short way within the pressed row comes first, so that the drag is under way before the
  // pointer reaches the target. The target was measured before the press, so it must not shift
  // until the release.
  await mouse.move(at(grid, id, 0.9));
  await mouse.move(to);
  await mouse.release(to);
}

test('rows take another place in their grid, and stay in its store', async () => {
  const grid = makeDraggable('abcde');
  const removed: boolean[] = [];
  // Rows that move within a store are removed and inserted again, and `isMove` marks such a
  // removal as no loss.
  grid.store.on('remove', (_store: any, _records: any, _index: number, isMove: boolean) =>
    removed.push(isMove),
  );
  select(grid, 'b', 'c');
  await mouse.press(at(grid, 'c', 0.5));
  await mouse.move(at(grid, 'd', 0.3));
  expect(plugin(grid).dragZone.proxy.ghost.dom.textContent).toBe('2 selected rows');
  await mouse.move(at(grid, 'e', 0.3));
  await mouse.release(at(grid, 'e', 0.3));
  expect([rows(grid), focused(grid)]).toEqual(['a d b* c* e', 'b']);
  expect(removed.every(Boolean)).toBe(true);
  await drag(grid, 'e', at(grid, 'a', 0.2));
  expect(rows(grid)).toBe('e* a d b c');
});

test.each([
  ['as they stand', false, 'b e a* c* d*'],
  ['as they were selected, if that matters', true, 'b e d* a* c*'],
])('rows are dragged %s', async (_how, ordered, expected) => {
  const grid = makeDraggable('abcde', {}, { selModel: { mode: 'MULTI', ordered } });
  for (const id of ['d', 'a', 'c']) {
    // With true a record joins those already selected, so the order of selection is d, a, c,
    // unlike that of the rows.
    grid.selModel.select(grid.store.getById(id), true);
  }
  await drag(grid, 'c', at(grid, 'e', 0.8));
  expect(rows(grid)).toBe(expected);
});

test('in a list that is sorted by their numbers, rows are dropped where the line is, and get new ones', async () => {
  const grid = makeDraggable('abcd', {}, { store: makeStore('abcd', { sorters: 'place' }) });
  grid.view.on('drop', () =>
    grid.store.getRange().forEach((row: Model, index: number) => {
      // The sorter goes by `place`, so the listener numbers the records as they now stand, which
      // makes b, c, a, d the sorted order as well.
      row.set('place', index + 1);
    }),
  );
  await drag(grid, 'a', at(grid, 'c', 0.8));
  expect([unmarked(grid), grid.store.collect('place')]).toEqual(['b c a d', [1, 2, 3, 4]]);
});

test('rows of a sheet go by their numbers, and none are selected on the way', async () => {
  const grid = makeDraggable('abcd', {}, { selModel: { type: 'spreadsheet' } });
  await drag(grid, 'a', at(grid, 'c', 0.8));
  expect(rows(grid)).toBe('1 b 2 c 3 a* 4 d');
});

test('rows go to another grid, which selects them; copies leave them where they are', async () => {
  const from = makeDraggable('abc', { allowCopy: true });
  const to = makeDraggable('de');
  const drops: string[] = [];
  to.on('drop', (_row: any, _data: any, target: any, position: string) =>
    drops.push(`${position} ${target?.id}`),
  );
  select(from, 'a', 'b');
  await drag(from, 'a', at(to, 'e', 0.2));
  expect([rows(from), rows(to), focused(to)]).toEqual(['c', 'd a* b* e', 'a']);
  await drag(from, 'c', at(to, 'e', 0.8), { ctrl: true });
  expect([rows(from), rows(to)]).toEqual(['c*', 'd a b e c*']);
  // A copy has another id, so the second store doesn't know "c" although a row with that name is
  // shown.
  expect(to.store.getById('c')).toBe(null);
  from.store.removeAll();
  // The first grid is empty now and has no row to aim at, hence a point of its view. This drop is
  // missing in `drops`, as the listener belongs to the grid that the row leaves.
  await drag(to, 'd', [60, from.view.el.getY() + 40]);
  expect([rows(from), unmarked(to), drops]).toEqual(['d*', 'a b e c', ['before e', 'after e']]);
});

test('rows that go to another grid of the same server are not destroyed there', async () => {
  const proxy = new Journal({});
  const [from, to] = [makeDraggable('ab'), makeDraggable('cd')];
  for (const { store } of [from, to]) {
    // Both stores write through the same proxy without being asked. If the source took the row for
    // deleted, the proxy would destroy a record that the other grid still shows, and `writes`
    // would tell.
    store.setProxy(proxy);
    store.setAutoSync(true);
  }
  await drag(from, 'b', at(to, 'd', 0.8));
  expect([unmarked(from), unmarked(to), proxy.writes]).toEqual(['a', 'c d b', []]);
});

test('listeners, groups of zones and a disabled plug-in keep rows away', async () => {
  const grid = makeDraggable('abc');
  // This grid drags in a group of its own but drops in that of the first grid, so it takes rows
  // while its own are refused there.
  const other = makeDraggable('d', { dragGroup: 'others', dropGroup: 'GridDD' });
  await drag(other, 'd', at(grid, 'a', 0.2));
  expect([rows(grid), rows(other)]).toEqual(['a b c', 'd*']);
  plugin(other).disable();
  await drag(grid, 'a', at(other, 'd', 0.2));
  expect(rows(other)).toBe('d*');
  plugin(other).enable();
  await drag(grid, 'a', at(other, 'd', 0.2));
  expect([rows(grid), rows(other)]).toEqual(['b c', 'a* d']);
  grid.on('beforedrop', () => false, null, { single: true });
  await drag(grid, 'b', at(grid, 'c', 0.8));
  expect(unmarked(grid)).toBe('b c');
  plugin(grid).disable();
  await drag(grid, 'b', at(grid, 'c', 0.8));
  expect(unmarked(grid)).toBe('b c');
});

test('a store that only shows pages of a server takes no rows, and gives none away but copies', async () => {
  const proxy = { type: 'memory' as const, data: [{ id: 'x' }, { id: 'y' }], enablePaging: true };
  const store = new BufferedStore({ fields: ['id', 'name'], proxy, autoLoad: true });
  const remote = makeDraggable('', { allowCopy: true }, { store });
  const local = makeDraggable('abc');
  await expect.poll(() => remote.view.all.getCount()).toBe(2);
  // Three drags without effect: into the paged store, within it, and out of it. With Ctrl, below,
  // the last one makes a copy, so the local store grows from 3 to 4 and the paged one keeps its 2.
  await drag(local, 'a', at(remote, 'x', 0.2));
  await drag(remote, 'y', at(remote, 'x', 0.2));
  await drag(remote, 'y', at(local, 'a', 0.2));
  expect([store.getAt(0)?.id, store.getCount(), unmarked(local)]).toEqual(['x', 2, 'a b c']);
  await drag(remote, 'y', at(local, 'a', 0.2), { ctrl: true });
  expect([store.getCount(), local.store.getCount()]).toEqual([2, 4]);
  remote.destroy();
  store.destroy();
});

test('between the halves of a locked grid rows move, and nothing is removed from the store', async () => {
  const grid = makeDraggable(
    'abcd',
    { containerScroll: true },
    {
      columns: [
        { text: 'Name', dataIndex: 'name', width: 100, locked: true },
        { text: 'Place', dataIndex: 'place', width: 100 },
      ],
    },
  );
  const { lockedView, normalView } = grid.view;
  const [, y] = at({ view: normalView, store: grid.store }, 'd', 0.8);
  // The row is pressed in the locked half and dropped in the other. Both show one store, so this
  // has to count as a move, or the record would be listed as removed.
  await drag({ view: lockedView, store: grid.store }, 'a', [normalView.el.getX() + 30, y]);
  expect(grid.store.getRange().map(({ id }: any) => id)).toEqual(['b', 'c', 'd', 'a']);
  expect(grid.store.getRawRemovedRecords()).toEqual([]);

  grid.store.add([...'efghijklmn'].map((id) => ({ id, name: id })));
  const shared = grid.getScrollable();
  await mouse.press(at({ view: lockedView, store: grid.store }, 'b', 0.5));
  const edge: [number, number] = [normalView.el.getX() + 30, grid.view.el.getBottom() - 4];
  await mouse.move(edge);
  // From here on the pointer rests near the lower edge with the button held, and the scrolling has
  // to go on by itself until the poll sees more than 40 pixels.
  await mouse.move([edge[0], edge[1] - 1]);
  await expect.poll(() => shared.getPosition().y).toBeGreaterThan(40);
  await mouse.release(edge);
});

test('nodes that go from a tree into a grid leave their folder', async () => {
  const node = (id: string) => ({ id, text: id, leaf: true });
  // The tree joins the drag group of the grid's plug-in, or the grid would not take its nodes.
  const viewConfig = { plugins: [{ ptype: 'treeviewdragdrop', ddGroup: 'GridDD' }] } as const;
  const folder = { id: 'f', text: 'f', children: [node('x')] };
  const root = { expanded: true, children: [node('a'), node('b'), folder] };
  const tree: any = new TreePanel({ renderTo: document.body, width: 300, height: 160, root, viewConfig });
  const grid = makeDraggable('c');
  await drag(tree, 'a', at(grid, 'c', 0.8));
  // What is in a folder would have no place there.
  await drag(tree, 'f', at(grid, 'c', 0.8));
  expect(grid.store.getRange().map(({ id }: any) => id)).toEqual(['c', 'a']);
  expect(tree.getRootNode().childNodes.map(({ id }: any) => id)).toEqual(['b', 'f']);
});

test('closed groups neither move nor take rows between them', async () => {
  const grid = makeDraggable(
    'abcd',
    {},
    { features: [{ ftype: 'grouping' }], height: 300, store: makeStore('abcd', { groupField: 'name' }) },
  );
  const [feature] = grid.view.features;
  // The groups are formed by name, so each has one row, and the closed b shows its title only.
  feature.collapse('b');
  const titleOf = (group: string): [number, number] => {
    const { left, top } = feature.getHeaderNode(group).getBoundingClientRect();
    return [left + 60, top + 8];
  };
  await drag(grid, 'd', titleOf('b'));
  expect(plugin(grid).dropZone.valid).toBe(false);
  await mouse.press(titleOf('b'));
  await mouse.move(at(grid, 'd', 0.8));
  expect(plugin(grid).dragZone.dragging).toBe(false);
  await mouse.release(at(grid, 'd', 0.8));
});

test('what is dropped are the records that the list has by then', async () => {
  const [from, to] = [makeDraggable('abc'), makeDraggable('de')];
  select(from, 'a', 'b');
  // Like `drag`, but the data change once the drag has begun and before the target is reached.
  const dragMeanwhile = async (change: () => void) => {
    await mouse.press(at(from, 'a', 0.5));
    await mouse.move(at(from, 'a', 0.9));
    change();
    await mouse.move(at(to, 'e', 0.2));
    await mouse.release(at(to, 'e', 0.2));
  };
  // Somebody else has removed one of them.
  await dragMeanwhile(() =>
    from.store.loadData([
      { id: 'a', name: 'new' },
      { id: 'c', name: 'c' },
    ]),
  );
  expect([unmarked(from), unmarked(to)]).toEqual(['c', 'd new e']);
  await drag(to, 'd', at(from, 'c', 0.2));
  to.on('beforedrop', (_row: any, _data: any, _target: any, _position: any, handlers: any) => {
    // With `wait` the drop is held until `processDrop()` is called, so the records are replaced in
    // between, and what arrives is the later d.
    handlers.wait = true;
    from.store.loadData([{ id: 'd', name: 'later' }]);
    handlers.processDrop();
  });
  await drag(from, 'd', at(to, 'e', 0.2));
  expect([unmarked(from), unmarked(to)]).toEqual(['', 'new later e']);
});

test('the row that was pressed is dragged, or none', async () => {
  const rowsOfAll = (store: any) => store.getRange().map(({ data }: any) => ({ ...data }));
  // The change comes between the press and the first movement. After sorting, another row lies
  // below the pointer, but b must go; after loading, b is a new record with the same id; after the
  // removal nothing may go.
  const changes: [(store: any) => void, string][] = [
    [(store) => store.sort('name', 'DESC'), 'b'],
    [(store) => store.loadData([{ id: 'x', name: 'x' }, ...rowsOfAll(store)]), 'b'],
    [(store) => store.remove(store.getById('b')), ''],
  ];
  const from = makeDraggable('abcd');
  const to = makeDraggable('');
  const place: [number, number] = [to.view.el.getX() + 40, to.view.el.getY() + 10];
  for (const [change, dropped] of changes) {
    from.store.loadData([...'abcd'].map((name) => ({ id: name, name })));
    to.store.removeAll();
    await mouse.press(at(from, 'b', 0.5));
    change(from.store);
    await mouse.move(place);
    await mouse.move([place[0], place[1] + 2]);
    await mouse.release(place);
    expect(unmarked(to)).toBe(dropped);
  }
});

test.runIf(inChromium)('rows that change below a resting finger are not dragged', async () => {
  const from = makeDraggable('dcba');
  const to = makeDraggable('');
  const place: [number, number] = [to.view.el.getX() + 40, to.view.el.getY() + 10];
  await finger.press(at(from, 'a', 0.5));
  from.store.sort('name', 'ASC');
  // The finger rests for more than a second, which gives a long press time to begin. By then the
  // order is a, b, c, d, and the finger that was put on a lies over d.
  await new Promise((done) => setTimeout(done, 1100));
  await finger.move(place);
  await finger.release();
  expect(unmarked(to)).toBe('');
});
