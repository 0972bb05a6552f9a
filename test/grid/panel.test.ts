/*
 * Checks the grid panel as a whole: changing its store and columns, sharing out the width,
 * scrolling, selection, loading and saved state. Tests compare short texts: `rows` gives the cells
 * of each record and `headers` the title and width of each visible column. Many of the widths come
 * from one sum, the grid's width less 2 pixels of border, less a scroll bar where the rows need
 * one. `listen` collects events in a list that keeps growing, so its length also shows how often
 * something happened.
 */
import { expect, test } from 'vitest';
import { Container, Dova, Panel, ViewModel } from '../../src';
import { getScrollbarSize } from '../../src/dom/pageSize';
import { makeLateStore } from '../form/lateServer';
import { cellWidths, headers, listen, makeGrid, makeStore, rows, twoColumns } from './support';

test('takes another store and other columns, with one refresh and one event each', () => {
  const grid = makeGrid();
  const { view } = grid;
  const former = grid.store;
  const next = makeStore('xyz');
  const log = listen(grid, ['beforereconfigure', 'reconfigure', 'storechange']);
  const refreshes = listen(view, ['refresh']);
  grid.setStore(next);
  expect([rows(grid), log.join(' '), refreshes.length]).toEqual([
    'x 24, y 25, z 26',
    'beforereconfigure reconfigure storechange',
    1,
  ]);
  // The grid has let go of its former store, so a change there must not cause a refresh. The count
  // of 2 further down stands for `setStore` and `reconfigure` alone.
  former.getAt(0).set('name', 'gone');
  // Given columns alone, the grid keeps the store with x, y and z.
  grid.reconfigure([{ text: 'Only', dataIndex: 'place' }]);
  expect([rows(grid), headers(grid), refreshes.length]).toEqual(['24, 25, 26', 'Only 100', 2]);
  log.length = 0;
  // Without a store the grid gets an empty one in its place, so `grid.store` can still be used.
  grid.setStore(null);
  expect([rows(grid), grid.store.isEmptyStore, log.join(' ')]).toEqual([
    '',
    true,
    'beforereconfigure reconfigure storechange',
  ]);
});

test.each([
  ['grid', {}],
  ['locked grid', { columns: twoColumns().map((column, index) => ({ ...column, locked: !index })) }],
])('a %s that nobody has opened yet takes another store and other columns', (_name, options) => {
  // Not rendered yet, so the exchange has no header or rows to update, and the later rendering
  // must show the new state.
  const grid = makeGrid({ renderTo: null, ...options } as any);
  grid.setStore(makeStore('xyz'));
  const window = new Container({ renderTo: document.body, layout: 'fit', height: 200, items: [grid] });
  // Text comes in the order of the document, so the pattern also proves that the titles stand
  // before the rows.
  expect(window.el.dom.textContent).toMatch(/Name.*Place.*x/);
  grid.destroy();
  const other = makeGrid({ renderTo: null, ...options } as any);
  other.reconfigure(makeStore('xyz'), [{ text: 'Only', dataIndex: 'place' }]);
  window.add(other);
  expect(window.el.dom.textContent).toMatch(/Only.*24.*25/);
  window.destroy();
});

test('listeners may add columns before a reconfiguration', () => {
  const grid = makeGrid();
  grid.on('beforereconfigure', (_grid: any, _store: any, columns: any[]) => {
    // Changes the array in place; the grid has to build its columns from this same array after the
    // event.
    columns?.unshift({ text: 'More', dataIndex: 'id' });
  });
  grid.setColumns(twoColumns());
  expect(headers(grid)).toBe('More 100, Name 100, Place 100');
});

test('headers hide when they say nothing', () => {
  // Pairs of options and whether the header is hidden. When `hideHeaders` isn't set, a single
  // column with a text is enough to show the header. When it is set, it decides.
  const cases: [object, boolean][] = [
    [{ columns: [{ dataIndex: 'name' }] }, true],
    [{ columns: [{ dataIndex: 'name' }], hideHeaders: false }, false],
    [{ columns: [{ dataIndex: 'name' }, { text: 'x' }] }, false],
    [{ columns: [{ text: 'x' }], hideHeaders: true }, true],
    [{ columns: [] }, false],
  ];
  for (const [options, hidden] of cases) {
    const grid = makeGrid(options);
    const { headerCt } = grid;
    // Without columns there is nothing that could be high.
    const isFlat = headerCt.items.length > 0 && headerCt.getHeight() < 2;
    expect([isFlat, headerCt.el.hasCls('w-grid-header-ct-hidden')]).toEqual([hidden, hidden]);
    // A hidden header may not be reachable by the Tab key either.
    expect(headerCt.el.dom.querySelectorAll('[tabindex="0"]').length).toBe(
      hidden || !headerCt.items.length ? 0 : 2,
    );
  }
  const grid = makeGrid({ columns: [{ dataIndex: 'name' }] });
  // The header was hidden because no column had a text, so the first text must bring it up without
  // a reconfiguration.
  grid.getColumns()[0].setText('Now');
  expect(grid.headerCt.getHeight()).toBeGreaterThan(20);
  expect(rows(grid)).toBe('a, b, c, d, e');
});

test('headers stay above their cells however the rows scroll', async () => {
  const wide = () => twoColumns().map((column) => ({ ...column, width: 250 }));
  const bar = getScrollbarSize().width;
  const grid = makeGrid({ store: makeStore('abcdefghijklm'), columns: wide() });
  const { view } = grid;
  // The distance between a header and the cell below it; 0 means that they are aligned.
  const offset = () =>
    grid.getColumns()[1].el.dom.getBoundingClientRect().left -
    view.getCell(0, 1).getBoundingClientRect().left;
  view.setScrollX(1000);
  await expect.poll(offset).toBe(0);
  // Asked for 1000, the view stops at its end: 500 pixels of columns in 298 less the vertical
  // scroll bar. With a bar of 15 that is 500 - 283 = 217.
  expect(view.getScrollX()).toBe(500 - (298 - bar));
  grid.setHideHeaders(true);
  // A hidden header goes back to the left while the rows stay where they are. Shown again, it has
  // to catch up at once, which is why the next check doesn't wait.
  await expect.poll(() => grid.headerCt.getScrollable().getPosition().x).toBe(0);
  grid.setHideHeaders(null);
  expect([offset(), view.getScrollX()]).toEqual([0, 500 - (298 - bar)]);
  grid.getColumns()[1].setWidth(20);
  // Now the columns need 270 pixels instead of 500, and the cells must follow the header's new
  // width.
  expect(cellWidths(grid)).toEqual([250, 20]);
});

test('columns that share the width leave room for a scroll bar only when there is one', () => {
  const columns = () => [
    { text: 'a', dataIndex: 'name', flex: 1 },
    { text: 'b', dataIndex: 'place', width: 98 },
  ];
  const bar = Dova.getScrollbarSize().width;
  // The inner width is 298, so the flexible column gets 298 - 98 = 200. Thirteen rows need a
  // scroll bar, which comes off that column and not off the fixed 98.
  expect(headers(makeGrid({ columns: columns() }))).toBe('a 200, b 98');
  expect(headers(makeGrid({ columns: columns(), store: makeStore('abcdefghijklm') }))).toBe(
    `a ${200 - bar}, b 98`,
  );
  // Five rows need no bar, but the room for one is kept because the option asks for it.
  expect(headers(makeGrid({ columns: columns(), reserveScrollbar: true }))).toBe(`a ${200 - bar}, b 98`);
  // Without a height the grid grows with its rows, so thirteen of them need no scroll bar here.
  const grid = makeGrid({ columns: columns(), height: undefined, store: makeStore('abcdefghijklm') });
  expect([headers(grid), grid.view.el.dom.scrollHeight <= grid.view.el.dom.clientHeight]).toEqual([
    'a 200, b 98',
    true,
  ]);
  const growing = makeGrid({ columns: columns(), store: makeStore('ab') });
  const { dom } = growing.view.el;
  // The bar comes with 50 rows and goes with 2. With none the columns must still span the full
  // 298.
  for (const count of [50, 2, 0]) {
    growing.store.loadData(Array.from({ length: count }, (_, id) => ({ id })));
    expect([growing.getColumns()[0].getWidth(), dom.scrollWidth]).toEqual(
      count === 50 ? [200 - bar, 298 - bar] : [200, 298],
    );
  }
  growing.setWidth(250);
  expect(dom.scrollWidth).toBe(248);
  growing.store.loadData(Array.from({ length: 50 }, (_, id) => ({ id })));
  // The columns go and come back while 50 rows are loaded. The new ones must again leave room for
  // the bar: 250 - 2 = 248, less the bar.
  growing.setColumns([]);
  expect(rows(growing)).toBe('');
  growing.setColumns(columns());
  expect(dom.scrollWidth).toBe(248 - bar);
});

test('columns make room for a scroll bar that comes when others take some of the height', () => {
  const children = ['a', 'b'].map((text) => ({ text, leaf: true }));
  const view: any = new Panel({
    renderTo: document.body,
    width: 400,
    height: 219,
    layout: 'border',
    items: [
      {
        region: 'center',
        layout: 'border',
        tbar: [{ text: 'New' }],
        bbar: [{ text: 'Help' }],
        items: [
          { wtype: 'component', region: 'center' },
          {
            wtype: 'treepanel',
            region: 'south',
            height: 90,
            split: true,
            store: { root: { expanded: true, children } },
          },
        ],
      },
    ],
  } as object);
  const { dom } = view.down('treeview').el;
  // The new tool bar takes height from the nested layout after the tree's columns got their
  // widths.
  view.addDocked({ wtype: 'toolbar', dock: 'top', items: [{ text: 'Edit' }] });
  // A content box narrower than the element shows that the vertical bar is there. Equal scroll and
  // client widths show that the columns made room for it, so no horizontal bar follows.
  expect(dom.clientWidth).toBeLessThan(dom.offsetWidth);
  expect(dom.scrollWidth).toBe(dom.clientWidth);
});

test('columns can fill the width at all times', () => {
  const grid = makeGrid({
    forceFit: true,
    width: 402,
    columns: [...twoColumns(), { text: 'Fixed', width: 50, fixed: true }],
  });
  // 402 less 2 for the border and 50 for the fixed column leaves 350, shared by two columns of
  // equal width.
  expect(headers(grid)).toBe('Name 175, Place 175, Fixed 50');
  grid.setWidth(302);
  expect(headers(grid)).toBe('Name 125, Place 125, Fixed 50');
  // Widths are rounded, but nothing is lost on the way back.
  for (let width = 301; width > 220; width--) {
    // Goes through 301 down to 221. If each step started from the rounded widths of the one
    // before, the errors would add up and the two columns would drift apart.
    grid.setWidth(width);
  }
  grid.setWidth(302);
  expect(headers(grid)).toBe('Name 125, Place 125, Fixed 50');
  // The column that is left takes all of the 250 pixels, while the fixed one keeps its 50.
  grid.getColumns()[1].hide();
  expect(headers(grid)).toBe('Name 250, Fixed 50');
  grid.getColumns()[1].show();
  // Checks the sum alone, as the shares may differ after a column was hidden and shown again.
  expect(grid.getVisibleColumns().reduce((sum: number, column: any) => sum + column.getWidth(), 0)).toBe(300);
  // Columns can also be hidden where nothing has been drawn yet.
  const columns = ['a', 'b'].map((text) => ({ text, dataIndex: 'name', flex: 1 }));
  const later = makeGrid({ renderTo: undefined, forceFit: true, width: 202, columns });
  later.getColumns()[0].hide();
  later.render(document.body);
  expect(headers(later)).toBe('b 200');
});

test('shows the rows of a store that loads later, and brings rows into view', async () => {
  const grid = makeGrid({ renderTo: undefined, store: makeStore('abcdefghijklmnopqrstuvwxyz') });
  const calls: unknown[] = [];
  const callback = (success: boolean, record: any) => void calls.push([success, record?.id ?? null]);
  // Nothing is drawn yet, so both requests have to wait. The later one replaces the earlier, whose
  // callback isn't called even after rendering.
  grid.ensureVisible('a', { callback });
  grid.ensureVisible('y', { callback, select: true });
  grid.render(document.body);
  expect(calls).toEqual([[true, 'y']]);
  // y is the 25th letter and therefore row 24.
  expect([grid.view.getScrollable().isInView(grid.view.getRow(24)).y, grid.getSelection()[0].id]).toEqual([
    true,
    'y',
  ]);
  // A record can be named by index, by id or by itself. A request that can't be met calls back
  // with false and doesn't throw.
  grid.ensureVisible(0, { callback });
  grid.ensureVisible('nobody', { callback });
  grid.store.filter('name', 'b');
  // The source of the filtered data still holds c at index 2. The record exists, but as the filter
  // hides it there is no row to show, and the answer is false.
  grid.ensureVisible(grid.store.getData().getSource()?.getAt(2) ?? 'c', { callback });
  expect(calls.slice(1)).toEqual([
    [true, 'a'],
    [false, null],
    [false, null],
  ]);
});

test('says that there is nothing only after a load, also in groups', () => {
  const { store, server } = makeLateStore([]);
  store.group('text');
  const grid = makeGrid({ store, features: ['grouping'], emptyText: 'Nothing' });
  const text = () => grid.view.el.dom.textContent;
  store.load();
  // The request is still open here, so even a forced refresh may not claim that there is nothing.
  grid.view.refresh();
  expect(text()).toBe('');
  server.answer();
  expect(text()).toBe('Nothing');
});

test('a collapsed region has the focus in its header', () => {
  const grid = makeGrid({ renderTo: undefined, region: 'west', collapsible: true, collapsed: true });
  const panel = new Panel({
    renderTo: document.body,
    width: 400,
    height: 200,
    layout: 'border',
    items: [grid, { region: 'center' }],
  });
  // The rows are out of reach while the region is collapsed, so the focus goes to the placeholder
  // that stands in for the panel.
  grid.focus();
  expect(grid.placeholder.el.contains(document.activeElement)).toBe(true);
  panel.destroy();
});

test('loads a store that was set while it was hidden once it can be seen', async () => {
  // Setting `data` to undefined leaves the store unloaded, so that its record can come only
  // through the proxy.
  const store: any = makeStore('', {
    data: undefined,
    proxy: { type: 'memory', data: [{ id: 'a', name: 'a', place: 1 }] },
  });
  const owner: any = new Container({
    renderTo: document.body,
    hidden: true,
    items: [{ wtype: 'grid', autoLoad: true, height: 100, width: 200, columns: twoColumns() }],
  });
  const [grid] = owner.items.items;
  grid.setStore(makeStore());
  grid.setStore(store);
  // `autoLoad` has to hold back while the owner is hidden. Of the two stores set meanwhile, the
  // last one counts when it is shown.
  expect(store.isLoaded()).toBe(false);
  owner.show();
  await expect.poll(() => rows(grid)).toBe('a 1');
});

test.each([
  ['vertical', 'hidden auto'],
  ['horizontal', 'auto hidden'],
  ['none', 'hidden'],
] as const)('rows may scroll in one direction, or not at all: %s', (scroll, overflow) => {
  const grid = makeGrid({ scroll, store: makeStore('abcdefghijklmnopqrstuvwxyz') });
  // 150 pixels are too narrow for two columns of 100, and 26 rows are too many for the height, so
  // the content overflows both ways.
  grid.setWidth(150);
  // The computed value names the horizontal direction first: "hidden auto" scrolls up and down.
  // The length check makes sure that rows are drawn in each mode.
  expect([getComputedStyle(grid.view.el.dom).overflow, rows(grid).length > 100]).toEqual([overflow, true]);
});

test('selects the record that is among its options', () => {
  for (const enableLocking of [false, true]) {
    const store = makeStore();
    const grid = makeGrid({ store, enableLocking, selection: store.getAt(2) });
    expect(grid.getSelection()).toEqual([store.getAt(2)]);
    // The same record is selected again after this. The grid has to notice the deselection, or
    // `setSelection` would seem to change nothing.
    grid.getSelectionModel().deselectAll();
    grid.setSelection(store.getAt(2));
    expect(grid.getSelection()).toEqual([store.getAt(2)]);
  }
});

test('binds the selected record both ways', () => {
  const viewModel = new ViewModel({ data: { record: null } });
  const grid = makeGrid({ viewModel, bind: { selection: '{record}' } as any });
  const { store } = grid;
  grid.getSelectionModel().select(store.getAt(2));
  // Bindings are passed on later by default; `notify` does it now, so the next line can already
  // compare.
  viewModel.notify();
  expect(viewModel.get('record')).toBe(store.getAt(2));
  viewModel.set('record', store.getAt(0));
  viewModel.notify();
  expect(rows(grid).slice(0, 4)).toBe('a 1*');
  grid.setSelection(null);
  expect(grid.getSelection()).toEqual([]);
});

test('keeps order, widths and sorting of the columns', () => {
  const columns = () => [
    ...twoColumns(),
    {
      text: 'Group',
      itemId: 'group',
      columns: [
        { text: 'Id', dataIndex: 'id', sorter: { sorterFn: (a: any, b: any) => (a.id < b.id ? 1 : -1) } },
      ],
    },
  ];
  const first = makeGrid({ columns: columns(), stateful: true, stateId: 'test' });
  // Moves the group to the front, which makes the order Id, Name, Place for the indexes in the
  // following lines.
  first.headerCt.move(2, 0);
  first.getColumns()[1].setWidth(70);
  first.getColumns()[2].hide();
  first.getColumns()[0].sort('DESC');
  // Going through JSON keeps plain data alone, as any storage of text would. A state that held
  // columns or functions would not survive this.
  const state = JSON.parse(JSON.stringify(first.getState()));
  const second = makeGrid({ columns: columns() });
  const refreshes = listen(second.view, ['refresh']);
  second.applyState(state);
  // The order of the rows also shows that the column's own `sorterFn` was found again, since a
  // function can't be part of the state.
  expect([headers(second), rows(second)]).toEqual([headers(first), rows(first)]);
  expect(headers(second)).toBe('Id 100, Name 70');
  // The state changes order, width, visibility and sorting, but the rows may not be redrawn for
  // each of these.
  expect(refreshes.length).toBeLessThanOrEqual(2);
  for (const column of state.columns) {
    // The state now has an entry for a column that doesn't exist and none for Name. Name then
    // keeps its own 100 instead of 70, Id still gets its place from the state, and Place stays
    // hidden.
    column.id = column.id === 'name#1' ? 'gone#1' : column.id;
  }
  const third = makeGrid({ columns: columns() });
  third.applyState(state);
  expect(headers(third)).toBe('Name 100, Id 100');
});

test.each([false, true])('cells are as wide as columns that replace others (locked: %s)', (locked) => {
  const columns = () => twoColumns().map((column, index) => ({ ...column, locked: locked && !index }));
  // Its row has the widths of the new columns first.
  const features = [{ ftype: 'summary', dock: 'bottom' }] as never;
  const grid = makeGrid({ columns: columns(), features });
  // Looked up at each call, because `reconfigure` puts another column in place of the one that was
  // 150 wide.
  const place = () => grid.down('#place');
  const width = () => place().getView().getCell(0, place()).offsetWidth;
  place().setWidth(150);
  expect(width()).toBe(150);
  grid.reconfigure(columns());
  // Both header and cell must be back at 100; a cell that kept the former column's 150 would stand
  // out of line.
  expect(width()).toBe(100);
});

test.each([false, true])(
  'a grid that is hidden while it scrolls sideways stays there (locked: %s)',
  async (locked) => {
    const columns = twoColumns().map((column) => ({ ...column, width: 300 }));
    const grid = makeGrid({ columns: [{ text: 'Id', dataIndex: 'id', locked, width: 50 }, ...columns] });
    // With a locked column the sideways scrolling takes place in the unlocked part, so its view
    // and header are used.
    const { view, headerCt } = grid.normalGrid ?? grid;
    view.getScrollable().scrollTo(60, null);
    // Waits for a frame and a task after it, so the scroll has been noticed but need not have
    // ended when the grid is hidden.
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    grid.hide();
    const isStill = () => Dova.isScrolling;
    // Polls until `Dova.isScrolling` is false: a scroll that began before the grid was hidden has
    // to come to its end all the same.
    await expect.poll(isStill).toBe(false);
    grid.show();
    const headers = headerCt.getScrollable().getElement().dom;
    // Both positions are compared, as rows that return to 60 over a header at 0 would stand under
    // the wrong titles.
    await expect.poll(() => [view.el.dom.scrollLeft, headers.scrollLeft]).toEqual([60, 60]);
  },
);
