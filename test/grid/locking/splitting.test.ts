/*
 * Checks that a grid whose columns are split between a locked and a normal half still acts as one
 * panel, with shared records, selection, focus, editing, events and row heights. A test builds its
 * panel, mostly with makeSplit, acts on the panel, its store or one half, and compares what the
 * user would see or what listeners were told. The helpers rows and areAligned read both halves
 * from the DOM, so a change that reaches only one side shows up as a difference. Positions,
 * hovering and focus are measured for real, which is why the tests run in a browser.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { TreePanel, TreeStore, ViewModel } from '../../../src';
import { press } from '../focus';
import { listen, makeGrid, makeNumbers, makeStore } from '../support';
import { columnOf, fourColumns, makeSplit, sides } from './support';

/** The rows of both halves side by side: "a 1 | a note, b 2* | b note*". */
function rows({ lockedGrid, normalGrid }: any): string {
  const [locked, normal] = [lockedGrid, normalGrid].map(({ view }) =>
    view.all.slice().map((item: HTMLElement) => {
      const cells = [...item.querySelectorAll(view.cellSelector)].map(({ textContent }) =>
        textContent?.trim(),
      );
      // Empty cells at the end vanish through the trim, so a selected record without a note ends
      // as "b*" rather than "b *".
      return cells.join(' ').trim() + (item.classList.contains(view.selectedItemCls) ? '*' : '');
    }),
  );
  // Going by the longer half keeps surplus rows in the result: a row that only one half has gets
  // "undefined" as its other side and fails the comparison.
  const longer = locked.length > normal.length ? locked : normal;
  return longer.map((_: string, index: number) => `${locked[index]} | ${normal[index]}`.trim()).join(', ');
}

/** Whether each row stands exactly beside its other half. */
const areAligned = ({ lockedGrid, normalGrid }: any): boolean => {
  const [locked, normal] = [lockedGrid, normalGrid].map(({ view }) =>
    view.all.slice().map((item: HTMLElement) => {
      const { top, height } = item.getBoundingClientRect();
      // Rounding to whole pixels keeps fractions from layout from counting as a shift.
      return `${Math.round(top)} ${Math.round(height)}`;
    }),
  );
  // Two halves without any rows would give equal strings, so at least one row is required before
  // they count as aligned.
  return locked.length > 0 && locked.join() === normal.join();
};

/**
 * The row is an index into the store as it is sorted and filtered at that moment, and the column
 * is an itemId that is looked up in both halves, so callers needn't know which half holds the
 * cell.
 */
const click = (grid: any, row: number, column: string) =>
  userEvent.click(grid.view.getCell(grid.store.getAt(row), columnOf(grid, column)));

test('both halves are called like the panel', () => {
  const { lockedGrid, normalGrid } = makeSplit({ title: 'Orders &amp; <b>more</b>' });
  const names = [lockedGrid, normalGrid].map(({ ariaEl }) => ariaEl.dom.getAttribute('aria-label'));
  // The title is markup, but a label for assistive technology is plain text, so the tags have to
  // go and the entity has to be decoded.
  expect(names).toEqual(['Orders & more', 'Orders & more']);
});

test('both halves show the same records, whatever happens to them', () => {
  const grid = makeSplit({ store: makeStore('abc') });
  const { store } = grid;
  expect(rows(grid)).toBe('a 1 | a, b 2 | b, c 3 | c');
  store.getAt(1).set({ place: 9, note: 'far' });
  store.insert(1, { id: 'x', name: 'x', place: 7 });
  store.removeAt(0);
  // The new record went between a and b, so taking away the first row leaves x, b, c. The changed
  // place shows in the locked half and the changed note in the normal one.
  expect(rows(grid)).toBe('x 7 | x, b 9 | b far, c 3 | c');
  store.sort('name', 'ASC');
  grid.getSelectionModel().select(store.getById('c'));
  expect(rows(grid)).toBe('b 9 | b far, c 3* | c*, x 7 | x');
  store.filter('place', 9);
  expect(rows(grid)).toBe('b 9 | b far');
  expect(areAligned(grid)).toBe(true);
});

test('keys lead over the border between the halves', async () => {
  const grid = makeSplit();
  await click(grid, 1, 'name');
  // The steps build on each other. Arrow keys cross the border and wrap from the last column to
  // the next row, and back again. Tab goes by halves instead: from c name it passes over c place
  // to the first normal column, and with Shift it returns to the last locked one.
  await press(grid, [
    ['{ArrowRight}', 'b place'],
    ['{ArrowRight}', 'b id'],
    ['{ArrowLeft}', 'b place'],
    ['{End}', 'b note'],
    ['{ArrowRight}', 'c name'],
    ['{ArrowLeft}', 'b note'],
    ['{Home}', 'b name'],
    ['{ArrowDown}', 'c name'],
    ['{Tab}', 'c id'],
    ['{Shift>}{Tab}{/Shift}', 'c place'],
  ]);
  expect(grid.getSelection().map(({ id }: any) => id)).toEqual(['c']);
});

test('arrow keys lead from header to header through both halves, and so does hiding columns', async () => {
  // The four columns take 60 + 60 + 150 + 150 = 420 pixels, so at this width they fit beside each
  // other.
  const grid = makeSplit({ width: 600 });
  const focused = () => document.activeElement?.querySelector('.w-column-header-text-inner')?.textContent;
  columnOf(grid, 'name').focus();
  for (const [key, expected] of [
    ['ArrowRight', 'Place'],
    ['ArrowRight', 'Id'],
    ['ArrowLeft', 'Place'],
    ['End', 'Note'],
    ['ArrowRight', 'Name'],
    ['ArrowLeft', 'Note'],
    ['Home', 'Name'],
  ]) {
    await userEvent.keyboard(`{${key}}`);
    expect(focused(), key).toBe(expected);
  }
  // The keys above ended on Name. Hiding the focused column must hand focus to the next visible
  // one, and after Place is hidden that lies in the other half.
  for (const [itemId, expected] of [
    ['name', 'Place'],
    ['place', 'Id'],
    ['id', 'Note'],
  ]) {
    columnOf(grid, itemId as string).hide();
    expect(focused(), itemId).toBe(expected);
  }
});

test('cells that are edited follow each other through both halves', async () => {
  const grid = makeSplit({
    plugins: [{ ptype: 'cellediting', clicksToEdit: 1 }],
    columns: fourColumns().map((column) => ({
      ...column,
      editor: column.dataIndex === 'id' ? null : 'textfield',
    })),
  });
  const modes: boolean[] = [];
  grid.on('actionablemodechange', (enabled: boolean) => modes.push(enabled));
  await click(grid, 0, 'place');
  // Select-all makes the typed text replace the old value. The first Tab goes from place to note
  // in the same row, the second from note to name in the next row, so editing crosses the border
  // in both directions.
  await userEvent.keyboard('{Control>}a{/Control}8{Tab}new{Tab}{Control>}a{/Control}B{Enter}');
  expect(rows(grid)).toBe('a 8 | a new, B 2* | b*, c 3 | c, d 4 | d, e 5 | e');
  // One start and one end: moving an editor from half to half must not look like leaving the mode
  // and entering it again.
  expect(modes).toEqual([true, false]);
  expect(grid.lockedGrid.view.actionableMode || grid.normalGrid.view.actionableMode).toBe(false);
});

test('what happens in either half is told once', async () => {
  const grid = makeSplit();
  const log = listen(grid, [
    'cellclick',
    'itemclick',
    'beforeselect',
    'select',
    'selectionchange',
    'headerclick',
  ]);
  await click(grid, 0, 'name');
  const each = ['beforeselect', 'select', 'selectionchange', 'cellclick', 'itemclick'];
  // Reading with splice also empties the log, so the next comparison sees only the events of the
  // next click.
  expect(log.splice(0)).toEqual(each);
  await click(grid, 1, 'id');
  expect(log.splice(0)).toEqual(['selectionchange', ...each].slice(1));
  await userEvent.click(grid.getColumns()[3].el.dom);
  expect(log).toEqual(['headerclick']);
  const calls: unknown[] = [];
  // Index 1 is the last locked column, 2 the first normal one, and undefined names no side. In
  // each case the callback must run exactly once, and before ensureVisible returns, since the
  // calls are compared right after the loop.
  for (const column of [1, 2, undefined]) {
    grid.ensureVisible(4, {
      column,
      callback: (found: boolean, record: any) => calls.push(found, record.id),
    });
  }
  expect(calls).toEqual([true, 'e', true, 'e', true, 'e']);
});

test('the row under the pointer is marked in both halves', async () => {
  const grid = makeSplit();
  const marked = () => [...grid.el.dom.querySelectorAll('.w-grid-item-over')].length;
  await userEvent.hover(grid.normalGrid.view.getCell(2, 0));
  // One row element in each half makes two, though the pointer is over the normal half only.
  expect(marked()).toBe(2);
  await userEvent.hover(grid.getColumns()[0].el.dom);
  expect(marked()).toBe(0);
});

test('takes another store and other columns', () => {
  const former = makeStore('ab');
  const next = makeStore('cd');
  const grid = makeSplit({ store: former });
  const log = listen(grid, ['filterchange', 'storechange', 'reconfigure']);
  grid.reconfigure(next);
  expect(rows(grid)).toBe('c 3 | c, d 4 | d');
  // The panel must let go of the store it gave up, or that store would go on driving the grid and
  // keep it in memory.
  expect(Object.values(former.hasListeners).filter(Boolean)).toEqual([]);
  next.filter('name', 'd');
  former.filter('name', 'a');
  // Both stores were filtered, yet filterchange appears once, because only the new store is still
  // relayed.
  expect(log).toEqual(['reconfigure', 'storechange', 'filterchange']);
  // Columns alone leave the store and its filter in place, so d is still the only row below.
  grid.reconfigure([
    { dataIndex: 'place', itemId: 'place', text: 'Place', locked: true },
    ...fourColumns().slice(2),
  ]);
  expect(sides(grid)).toBe('place 100 | id 150 note 150');
  expect(rows(grid)).toBe('4 | d');
  grid.setStore(null);
  expect(rows(grid)).toBe('');
});

test('rows that are drawn anew stay where they are scrolled to', () => {
  const grid = makeSplit({ store: makeNumbers(500) });
  grid.getScrollable().scrollTo(0, 5005);
  const [, place] = grid.getColumns();
  const actions = [
    () => grid.getView().refreshView(),
    () => grid.store.sort('id', 'DESC'),
    () => grid.unlock(place),
    () => grid.lock(place),
    () => grid.reconfigure(fourColumns()),
  ];
  // The actions run on the same grid one after another, so each starts from what the last one
  // left; lock puts back the column that unlock moved. The source of the action serves as message
  // and tells which one lost the position.
  for (const act of actions) {
    act();
    expect([grid.getScrollable().getPosition().y, areAligned(grid)], String(act)).toEqual([5005, true]);
  }
});

test('columns come back to their sides and places', () => {
  const grid = makeSplit();
  const [, place, , note] = grid.getColumns();
  // Indexes count within the target half. Place goes behind id and note, then note leaves for the
  // front of the locked half, which gives note, name on one side and id, place on the other.
  grid.unlock(place, 2);
  grid.lock(note, 0);
  const order = sides(grid);
  expect(order).toBe('note 150 name 60 | id 150 place 60');
  // The round trip through JSON proves that the state is plain data that can be stored, with no
  // references to live columns.
  const state = JSON.parse(JSON.stringify(grid.getState()));
  const other = makeSplit();
  other.applyState(state);
  expect(sides(other)).toBe(order);
  expect(rows(other)).toMatch(/^a \| a 1, /);
});

test('listeners can put columns on the other side', () => {
  const grid = makeSplit({
    listeners: {
      // The handler gets the very arrays that the halves are built from, so moving an entry from
      // one to the other moves the column.
      processcolumns: (_grid: any, locked: any[], normal: any[]) => locked.push(normal.pop()),
    },
  });
  expect(sides(grid)).toBe('name 60 place 60 note 150 | id 150');
  // The locked flag must follow the side where a column ended up, even for note, whose
  // configuration never set it.
  expect(grid.getColumns().map((column: any) => !!column.locked)).toEqual([true, true, true, false]);
});

test('features and plug-ins go to the halves that they are for', () => {
  const grid = makeSplit({
    features: [{ ftype: 'summary', lockableScope: 'normal' }, 'grouping'],
    plugins: ['gridfilters', { ptype: 'bufferedrenderer' }],
  });
  const [locked, normal] = [grid.lockedGrid, grid.normalGrid];
  const names = ({ view }: any) => view.features.map(({ ftype }: any) => ftype);
  expect([names(locked), names(normal)]).toEqual([['grouping'], ['summary', 'grouping']]);
  // The partners have different indexes because the normal half has the summary in front of its
  // grouping. The link must join features of the same kind, not of the same position.
  expect(locked.view.features[0].lockingPartner).toBe(normal.view.features[1]);
  // The filter plug-in stays with the outer panel, while the buffered renderer is taken from it
  // and exists once in each half, as the next check shows.
  expect(grid.plugins.map(({ ptype }: any) => ptype)).toEqual(['gridfilters']);
  expect(locked.view.bufferedRenderer.lockingPartner).toBe(normal.view.bufferedRenderer);
});

/**
 * Each entry holds the name for the test title, the options, the act that changes the rows, and
 * how the text of the rows must begin afterwards. A store is given as a function so that it is
 * made when its test runs, not when the table is read.
 */
const additions: [string, Record<string, any>, (grid: any) => unknown, string][] = [
  [
    'groups',
    { store: () => makeStore('abc', { groupField: 'note' }), features: ['grouping'] },
    (grid) => grid.lockedGrid.view.findFeature('grouping').collapse(''),
    ' | ',
  ],
  [
    'an open row',
    { plugins: [{ ptype: 'rowexpander', rowBodyTpl: ['<p>{name}</p><p>more</p>'] }] },
    (grid) => grid.findPlugin('rowexpander').toggleRow(0, grid.store.getAt(0)),
    'a 1 | a',
  ],
  [
    'a widget below a row',
    {
      plugins: [
        { ptype: 'rowwidget', lockedWidget: { wtype: 'button' }, widget: { wtype: 'component', height: 60 } },
      ],
    },
    (grid) => grid.findPlugin('rowwidget').toggleRow(0, grid.store.getAt(0)),
    'a 1 | a',
  ],
  ['check boxes', { selModel: 'checkboxmodel' }, (grid) => grid.getSelectionModel().select(0), 'a 1* | a*'],
  [
    'text that wraps',
    { columns: fourColumns().map((column) => ({ ...column, cellWrap: true })) },
    (grid) => grid.store.getAt(0).set('note', 'long '.repeat(20)),
    'a 1 | a long',
  ],
];

test.each(additions)(
  'rows stay beside each other with %s',
  async (_name, { store, ...options }, act, first) => {
    const grid = makeSplit({ store: store?.() ?? makeStore('abc'), ...options });
    expect(areAligned(grid)).toBe(true);
    act(grid);
    // Heights may be matched only after a later layout, so the check is repeated until it holds or
    // time runs out.
    await expect.poll(() => areAligned(grid)).toBe(true);
    expect(rows(grid).startsWith(first.trim())).toBe(true);
  },
);

test('a tree opens its nodes in both halves', () => {
  const store: any = new TreeStore({
    fields: ['text', 'size'],
    root: {
      text: 'all',
      expanded: true,
      children: [{ text: 'inner', size: 1, children: [{ text: 'leaf', size: 2, leaf: true }] }],
    },
  });
  const tree: any = new TreePanel({
    renderTo: document.body,
    width: 300,
    height: 200,
    store,
    rootVisible: false,
    columns: [
      { wtype: 'treecolumn', text: 'Text', dataIndex: 'text', width: 100 },
      { text: 'Size', dataIndex: 'size' },
    ],
    enableLocking: true,
  });
  const log = listen(tree, ['itemexpand', 'afteritemexpand', 'itemcollapse']);
  // The tree column goes to the locked half without being marked as locked, and only that half has
  // to be a tree; the other shows plain rows.
  expect([tree.lockedGrid.wtype, tree.normalGrid.wtype]).toEqual(['treepanel', 'gridpanel']);
  tree.expandAll();
  expect(rows(tree)).toBe('inner | 1, leaf | 2');
  tree.collapseAll();
  expect(rows(tree)).toBe('inner | 1');
  // Only inner has children to open and close, and its events must come once although two halves
  // draw it.
  expect(log).toEqual(['itemexpand', 'afteritemexpand', 'itemcollapse']);
  tree.setRootNode({ expanded: true, children: [{ text: 'other', size: 3, leaf: true }] });
  expect(rows(tree)).toBe('other | 3');
  tree.destroy();
  // The store was made outside and outlives the panel, so no listener of the panel may remain on
  // its root node; the test then ends the store itself.
  expect(Object.values(store.getRoot().hasListeners).filter(Boolean)).toEqual([]);
  store.destroy();
});

test('halves without columns are out of sight, and the rest of the panel goes on', () => {
  const [name, , id] = fourColumns();
  // No column is locked here, so locking is switched on explicitly, which leaves the locked half
  // without columns until one is locked below.
  const grid = makeGrid({ enableLocking: true, columns: [{ ...name, locked: false }, id] }) as any;
  expect([grid.lockedGrid.isVisible(), grid.normalGrid.isVisible()]).toEqual([false, true]);
  grid.lock(grid.getColumns()[0]);
  expect(rows(grid).slice(0, 5)).toBe('a | a');
  const narrow = makeSplit({ columns: [{ ...name, hidden: true }, id] });
  expect(narrow.lockedGrid.isVisible()).toBe(false);
  const bare = makeSplit({ columns: [name, id].map(({ text: _text, ...column }) => column) });
  expect(bare.el.dom.querySelector('.w-column-header')?.offsetHeight ?? 0).toBe(0);
  const empty = makeSplit({ store: makeStore(''), emptyText: 'Nothing yet' });
  empty.getView().refresh();
  const text = empty.el.dom.querySelector('.w-grid-empty');
  const { left, top, width } = text.getBoundingClientRect();
  expect(text.textContent).toBe('Nothing yet');
  // Finding the text itself at a point inside it proves that neither half lies over it.
  expect(document.elementFromPoint(left + width / 2, top + 12)).toBe(text);
  const alone = makeSplit({ columns: [name] });
  expect([alone.normalGrid.isVisible(), alone.lockedGrid.hasCls('w-grid-inner-locked')]).toEqual([
    false,
    false,
  ]);
});

test('binds store and selected record, and ends a store of its own', async () => {
  const viewModel = new ViewModel({ data: { record: null } });
  const grid = makeSplit({
    store: { fields: ['name', 'id'], data: [{ id: 1, name: 'a' }] } as any,
    columns: fourColumns(),
    viewModel,
    bind: { selection: '{record}' } as any,
  });
  const { store } = grid;
  grid.getSelectionModel().select(0);
  // Bindings are delivered later by default; notify passes the selection on to the view model at
  // once.
  viewModel.notify();
  expect((viewModel as any).get('record')).toBe(store.getAt(0));
  grid.destroy();
  // The store was given as a mere configuration, so the grid created it and has to destroy it as
  // well.
  expect(store.destroyed).toBe(true);
});

test('the column that rows are grouped by is hidden in one half and shown again by the other', () => {
  const grid = makeSplit({
    store: makeStore('abc', { groupField: 'place' }),
    features: [{ ftype: 'grouping', hideGroupedHeader: true }],
  });
  const visible = () => grid.getVisibleColumns().map(({ itemId }: any) => itemId);
  expect(visible()).toEqual(['name', 'id', 'note']);
  const groupBy = (half: any, itemId: string) => {
    const column = columnOf(grid, itemId);
    half.headerCt.showMenuBy(null, column.el, column);
    // The handler is called directly with the grouping feature of the given half as its context,
    // so the request comes from that half, while the column to show again may lie in the other.
    half.headerCt.getMenu().down('#groupMenuItem').handler.call(half.view.findFeature('grouping'));
  };
  groupBy(grid.normalGrid, 'note');
  expect(visible()).toEqual(['name', 'place', 'id']);
  groupBy(grid.lockedGrid, 'name');
  expect(visible()).toEqual(['place', 'id', 'note']);
  grid.store.clearGrouping();
  expect(visible()).toEqual(['name', 'place', 'id', 'note']);
});

test('sums of groups are told to both halves, whichever is drawn first', () => {
  const columns = fourColumns();
  // The locked name column has no sum of its own and prints whatever sums it is given. It can show
  // 3 only if the count of the id column in the normal half has reached it.
  columns[0].summaryRenderer = (_value: unknown, data: object) => Object.values(data).filter(Boolean).join();
  columns[2].summaryType = 'count';
  const grid = makeSplit({
    columns,
    store: makeStore('abc', { groupField: 'note' }),
    features: ['groupingsummary'],
  });
  const sums = () =>
    [grid.lockedGrid, grid.normalGrid].map(
      ({ view }) => view.el.dom.querySelector('.w-grid-row-summary td').textContent,
    );
  expect(sums()).toEqual(['3', '3']);
  grid.store.remove(grid.store.getAt(0));
  expect(sums()).toEqual(['2', '2']);
  grid.store.add({ id: 'z' });
  grid.view.refreshView();
  expect(sums()).toEqual(['3', '3']);
});

test('while records are on their way, the rows are covered and nothing else', async () => {
  const grid = makeSplit({
    store: makeStore('ab', { proxy: { type: 'ajax', url: '/test-server/never' } }),
    tbar: [{ wtype: 'textfield' }, { text: 'After' }],
  });
  const field = grid.down('textfield');
  // Firing the store's events by hand raises and removes the mask without sending a request, so
  // the test decides how long loading lasts.
  const load = () => grid.store.fireEvent('beforeload', grid.store);
  await userEvent.click(field.inputEl.dom);
  await userEvent.keyboard('m');
  load();
  await userEvent.keyboard('irror 12');
  const { el } = grid.view.loadMask;
  // The mask came up in the middle of typing. The complete word shows that the field kept its
  // focus, and the equal boxes that the toolbar stays uncovered.
  expect([field.getValue(), el.isVisible(), el.getBox()]).toEqual([
    'mirror 12',
    true,
    grid.scrollContainer.getBox(),
  ]);
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(grid.down('button').el.dom);
  grid.store.fireEvent('load', grid.store);
  await click(grid, 1, 'place');
  load();
  // This time focus was in a cell that is now covered, so the mask has to take it and give it back
  // to the same cell, place 2 of record b, after loading.
  expect(el.contains(document.activeElement)).toBe(true);
  grid.store.fireEvent('load', grid.store);
  expect(document.activeElement?.textContent).toBe('2');
});
