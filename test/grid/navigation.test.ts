/*
 * Checks where the focus of a grid goes: by keys, by pointer, and when rows or columns change
 * under it. Tests put the focus on a cell, act, and read it back with `focusIn`, which gives a
 * record and a column such as "b place", or a header's title such as "Place". That title matters
 * because the header holds the focus while the focused row isn't drawn or there are no rows.
 * Several tests run with all rows drawn, with some drawn, or with locked columns, since the same
 * result is expected each time.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, type GridPanelOptions } from '../../src';
import { define } from '../../src/core/class/define';
import { focusIn, press } from './focus';
import { listen, makeGrid, makeNumbers, makeStore, twoColumns } from './support';

const letters = 'abcdefghijklmnopqrstuvwxyz';

/**
 * Builds new column objects on each call, so that no two grids share them.
 */
const threeColumns = () => [
  ...twoColumns().map((column) => ({ ...column, width: 90 })),
  { text: 'Note', dataIndex: 'note', itemId: 'note', width: 90 },
];

const click = (grid: any, row: number, column: number, options?: object) =>
  userEvent.click(grid.view.getCell(row, column), options);

/** A grid between two buttons. */
function makeForm(options: Partial<GridPanelOptions>): any {
  const button = (html: string) => ({ wtype: 'component', autoEl: 'button', html }) as const;
  const form = new Container({
    renderTo: document.body,
    items: [button('before'), { wtype: 'grid', width: 300, height: 200, ...options }, button('after')],
  });
  // The items at 0 and 2 are the buttons, which give the Tab key somewhere to come from and go to.
  return form.items.getAt(1);
}

/**
 * The first entry of each pair completes the test's title, the second is spread into the grid's
 * options.
 */
const drawings = [
  ['all rows are drawn', { bufferedRenderer: false }],
  ['only some rows are drawn', { bufferedRenderer: true }],
] as const;

test.each(drawings)('keys lead from cell to cell when %s', async (_name, options) => {
  const grid = makeGrid({ store: makeStore(letters), columns: threeColumns(), ...options });
  await click(grid, 0, 1);
  // Each pair is keys to press and the cell expected afterwards, starting from "a place". Right
  // goes on from the last column to the first of the next row, unless Shift is held. At the first
  // and last cell the keys stay put. A page is 7 rows here: b to i and back.
  await press(grid, [
    ['{ArrowRight}', 'a note'],
    ['{ArrowRight}', 'b name'],
    ['{ArrowLeft}', 'a note'],
    ['{Shift>}{ArrowRight}{/Shift}', 'a note'],
    ['{Home}', 'a name'],
    ['{ArrowUp}{ArrowLeft}', 'a name'],
    ['{ArrowDown}{End}', 'b note'],
    ['{PageDown}', 'i note'],
    ['{PageUp}', 'b note'],
    ['{Alt>}{End}{/Alt}', 'z note'],
    ['{ArrowRight}{ArrowDown}{PageDown}', 'z note'],
    ['{Home}{Alt>}{Home}{/Alt}', 'a name'],
  ]);
  expect(grid.view.el.dom.querySelectorAll('.w-grid-item-focused').length).toBe(1);
});

test('cells that refuse the focus are passed over, also by those who ask for them', async () => {
  const [name, place, note] = threeColumns();
  const columns = [{ ...name, cellFocusable: false }, place, { ...note, cellFocusable: false }];
  const grid = makeGrid({ columns });
  // This asks for "b name", but only the place column accepts the focus, so it lands on "b place".
  // Right therefore gives "c place", and Left twice goes over b to a.
  grid.view.getNavigationModel().setPosition(1, 0);
  await press(grid, [
    ['{ArrowRight}', 'c place'],
    ['{ArrowLeft}{ArrowLeft}', 'a place'],
    ['{End}{Home}', 'a place'],
  ]);
  await click(grid, 1, 1);
  // The name cell of row 3 refuses the focus, so the click moves neither the focus nor the
  // selection away from b.
  await click(grid, 3, 0);
  expect([focusIn(grid), grid.getSelection()[0].id]).toEqual(['b place', 'b']);
  // With no cell that could take the focus a move has no target and returns null rather than
  // searching on.
  const blind = makeGrid({ columns: threeColumns().map((each) => ({ ...each, cellFocusable: false })) });
  expect(blind.view.getNavigationModel().move('right', {})).toBe(null);
});

test('a move is told by the selection model, the view and the navigation model', async () => {
  const grid = makeGrid();
  const { view } = grid;
  const log: string[] = [];
  const id = (record: any) => record?.id ?? 'none';
  view.on({
    focuschange: (_model: any, former: any, record: any) => void log.push(`${id(former)} to ${id(record)}`),
    rowfocus: (record: any, row: any, index: number) =>
      void log.push(`row ${id(record)} ${row.tagName} ${index}`),
    cellfocus: (record: any, cell: any) => void log.push(`cell ${id(record)} ${cell.dom.textContent}`),
  });
  view.getNavigationModel().on('navigate', ({ keyEvent, previousPosition, position, columnIndex }: any) => {
    log.push(`${keyEvent.type}: ${id(previousPosition.record)} to ${id(position.record)} ${columnIndex}`);
  });
  await click(grid, 1, 1);
  // `splice(0)` empties the log while returning it, so each check sees just the events of its own
  // move. The order counts too: `focuschange`, `rowfocus`, `cellfocus`, then `navigate`.
  expect(log.splice(0)).toEqual(['none to b', 'row b TR 1', 'cell b 2', 'click: none to b 1']);
  await userEvent.keyboard('{ArrowDown}');
  expect(log.splice(0)).toEqual(['b to c', 'row c TR 2', 'cell c 3', 'keydown: b to c 1']);
  // Where it is already, and out of the rows.
  view.getNavigationModel().setPosition(2, 1);
  // Asking for the current cell adds nothing to the log. Leaving the rows adds a single
  // `focuschange`, without a row, a cell or a `navigate`.
  view.getNavigationModel().setPosition(null, null);
  expect(log).toEqual(['c to none']);
});

test('a grid is one stop of the Tab key, which comes back to the last cell', async () => {
  const grid = makeForm({ store: makeStore(letters), columns: threeColumns() });
  const [before, after] = document.querySelectorAll('button');
  before?.focus();
  // This Tab gets as far as the header; it takes the next one to reach the first cell.
  await userEvent.tab();
  await press(grid, [['{Tab}', 'a name']]);
  // Trace: Down and Right lead to "b place", Tab leaves the grid, and Shift+Tab returns to that
  // cell. Home and Shift+Tab then go to the header of the name column.
  await press(grid, [
    ['{ArrowDown}{ArrowRight}{Tab}', 'after'],
    ['{Shift>}{Tab}{/Shift}', 'b place'],
    ['{Home}{Shift>}{Tab}{/Shift}', 'Name'],
    // From a header to a cell below it.
    ['{ArrowRight}{Tab}', 'b place'],
  ]);
  after?.focus();
  grid.focus();
  expect(focusIn(grid)).toBe('b place');
  // The focused cell vanishes with its row, and the title of its column takes over, so the focus
  // isn't lost to the page.
  grid.store.removeAll();
  expect(focusIn(grid)).toBe('Place');
  // Without rows the view itself is the stop between the header and the button after the grid.
  await userEvent.tab();
  await press(grid, [
    ['{Tab}', 'after'],
    ['{Shift>}{Tab}{Tab}{/Shift}', 'Place'],
    ['{Tab}', 'view'],
  ]);
  // Whoever waits there gets the rows as soon as they come.
  grid.store.add({ id: 'x', name: 'x' });
  // The new row gets the focus in its first column, although the last cell was in the place
  // column.
  expect(focusIn(grid)).toBe('x name');
});

test('the pointer focuses without scrolling, and scrolls once the button is up', async () => {
  const grid = makeGrid({ store: makeStore(letters), columns: threeColumns() });
  const { view } = grid;
  const box = view.el.dom.getBoundingClientRect();
  // Finds the first row whose lower edge lies below the view, which is the one that is partly cut
  // off. The click 2 pixels above the view's edge hits it.
  const cut = [...view.el.dom.querySelectorAll('.w-grid-row')].find(
    (row) => row.getBoundingClientRect().bottom > box.bottom,
  ) as HTMLElement;
  const { id } = view.getRecord(cut);
  await userEvent.click(view.el.dom, { position: { x: 20, y: box.height - 2 } });
  expect([focusIn(grid), grid.getSelection()[0].id]).toEqual([`${id} name`, id]);
  // By now the button is up, so the row must have been scrolled fully into view. Scrolling any
  // sooner could move another row under the pointer in the middle of the click.
  expect(cut.getBoundingClientRect().bottom).toBeLessThanOrEqual(box.bottom);
});

test('below the cells of a row the nearest one counts', async () => {
  define('Dova.grid.feature.Notes', {
    alias: 'feature.notes',
    isFeature: true,
    init() {
      // Writes an extra table row with one wide cell after the cells of each record, so that there
      // is a place to click that belongs to a record but to no column.
      const after = (_values: any, out: any[]) => void out.push('<tr><td colspan="2">a note</td></tr>');
      this.view.addRowTpl({ priority: 100, after });
    },
    destroy() {},
  });
  const grid = makeGrid({ features: ['notes' as any] });
  const [, second] = grid.view.el.dom.querySelectorAll('td[colspan]');
  // The second note belongs to b. At 150 pixels from the left the pointer is below the second
  // column, hence "b place".
  await userEvent.click(second, { position: { x: 150, y: 5 } });
  expect([focusIn(grid), grid.getSelection()[0].id]).toEqual(['b place', 'b']);
});

test.each(drawings)('the focus stays with its record when %s', async (_name, options) => {
  // With 2000 rows, sorting in reverse moves record 4 far out of the part that is drawn. With 50
  // rows all drawn, it keeps its cell wherever it goes.
  const store = makeNumbers(options.bufferedRenderer ? 2000 : 50);
  const grid = makeGrid({ store, columns: threeColumns(), ...options });
  const { view } = grid;
  await click(grid, 3, 1);
  // The steps build on each other, so their order matters. Row 3 is record 4, and it stays focused
  // until it is removed; 6 and 7 go as well, so 5 is the next one left. Hiding the place column
  // moves the focus to the note, and when the note column is gone in turn, it goes back to place.
  const steps: [string, () => void, string][] = [
    ['refresh', () => view.refreshView(), '4 place'],
    ['insert', () => store.insert(0, { id: 'x', name: 'x' }), '4 place'],
    // What people look at stays: where the row isn't drawn, its column's title has the focus for it.
    ['sort', () => store.sort('id', 'DESC'), options.bufferedRenderer ? 'Place' : '4 place'],
    ['sort back', () => store.sort('id', 'ASC'), '4 place'],
    ['filter', () => store.filterBy(({ id }: any) => id !== 3), '4 place'],
    ['hide', () => grid.getColumns()[1].hide(), '4 note'],
    // The next one left takes its place.
    ['remove', () => store.remove([7, 6, 4].map((id) => store.getById(id))), '5 note'],
    ['load', () => store.loadData([1, 2, 5].map((id) => ({ id }))), '5 note'],
    ['columns', () => grid.reconfigure(twoColumns()), '5 place'],
  ];
  for (const [name, act, expected] of steps) {
    act();
    // The step's name is passed as the message, which tells which step failed.
    expect(focusIn(grid), name).toBe(expected);
    const focused = view.el.dom.querySelectorAll('.w-grid-item-focused');
    // While the header stands in for the row no cell may be marked, not even one left over from
    // before.
    expect(focused.length, name).toBe(expected === 'Place' ? 0 : 1);
  }
  // The last load left 1, 2 and 5, so the row above 5 is 2.
  await press(grid, [['{ArrowUp}', '2 place']]);
  store.removeAll();
  expect(focusIn(grid)).toBe('Place');
  // The load happens while the header holds the focus; a key must lead back into the rows.
  store.loadData([7, 5].map((id) => ({ id })));
  await press(grid, [['{ArrowUp}', '5 place']]);
});

test('pages beyond the rows that are drawn come at once', async () => {
  const grid = makeGrid({ store: makeNumbers(2000), columns: threeColumns(), multiSelect: true });
  await click(grid, 0, 2);
  // Listens on the header of the focused column. It must not get the focus even for a moment while
  // rows are exchanged during a jump, hence the empty list at the end.
  const visits = listen(grid.getColumns()[2], ['focusenter']);
  // Nine pages of 7 rows lead from 1 to 64, and one more with Shift to 71. Alt+End reaches 2000,
  // and Up gives 1999.
  await press(grid, [
    ['{PageDown}'.repeat(9), '64 note'],
    ['{Shift>}{PageDown}{/Shift}', '71 note'],
    ['{Alt>}{End}{/Alt}{ArrowUp}', '1999 note'],
  ]);
  expect(visits).toEqual([]);
  // Row 900 is record 901, because the records count from 1. In spite of `multiSelect` the jump
  // leaves one record selected.
  grid.view.getNavigationModel().setPosition(900, 0);
  expect([focusIn(grid), grid.getSelection().length]).toEqual(['901 name', 1]);
});

test('the header takes the focus of a row that is scrolled far away, and gives it to one in sight', async () => {
  const grid = makeGrid({ store: makeNumbers(2000) });
  await click(grid, 1, 1);
  grid.view.setScrollY(9000);
  // The header takes over some time after the scroll, so the test has to wait for it.
  await expect.poll(() => focusIn(grid)).toBe('Place');
  await userEvent.tab();
  const { offsetHeight } = grid.view.getRow(grid.view.all.startIndex);
  // Tab goes to the first row that is fully in sight, not to the one cut off at the top. With rows
  // of 28 pixels, 9000 / 28 is 321.4, so that is index 322 and record 323.
  expect(focusIn(grid)).toBe(`${Math.ceil(9000 / offsetHeight) + 1} place`);
});

test('a click on the header that has the focus for a cell out of sight is meant for the header', async () => {
  const grid = makeGrid({ store: makeNumbers(2000) });
  await click(grid, 1, 1);
  grid.view.setScrollY(9000);
  await expect.poll(() => focusIn(grid)).toBe('Place');
  const [, place] = grid.getColumns();
  await userEvent.click(place.el.dom);
  // The click sorts upwards and Enter, pressed on the same header, sorts downwards. If the click
  // had passed the focus on to a cell, Enter would not have reached the header.
  await userEvent.keyboard('{Enter}');
  expect([focusIn(grid), place.sortState]).toEqual(['Place', 'DESC']);
});

test('keys go on from a row that has been scrolled far away', async () => {
  const [first, second] = twoColumns();
  const hidden = { hideHeaders: true };
  const locked = { columns: [{ ...first, locked: true }, second] };
  // The same keys have to work without a visible header to hold the focus, and in a grid split by
  // a locked column.
  for (const options of [{}, hidden, locked]) {
    const grid = makeGrid({ store: makeNumbers(2000), ...options });
    // The view is taken from the second column, since in the locked grid that column lies in the
    // unlocked part.
    const view = grid.getColumns()[1].getView();
    const log = listen(
      view,
      ['itemkeydown'],
      (_view, record, _item, _index, event) => `${event.browserEvent.key} ${record.id}`,
    );
    // Looks the cell up anew each time, because rows that leave the drawn part come back as other
    // elements.
    const cellOf = (id: number) => view.getCell(grid.store.getById(id), grid.getColumns()[1]);
    const isGone = () => expect.poll(() => cellOf(2)).toBeNull();
    await userEvent.click(cellOf(2));
    // Each key is pressed while the focused row isn't drawn. Down goes from 2 to 3, Delete just
    // brings 3 back into view, and PageUp ends at 1. Pressing Shift alone in between must not
    // disturb that.
    for (const [key, expected] of [
      ['{ArrowDown}', 3],
      ['{Delete}', 3],
      ['{Shift>}{/Shift}{PageUp}', 1],
    ] as const) {
      view.ownerGrid.getScrollable().scrollTo(0, 9000);
      await isGone();
      await userEvent.keyboard(key);
      expect(document.activeElement).toBe(cellOf(expected));
    }
    view.ownerGrid.getScrollable().scrollTo(0, 9000);
    await isGone();
    // No key this time: scrolling back near the top draws row 1 again, and the focus has to return
    // to its cell.
    view.ownerGrid.getScrollable().scrollTo(0, 100);
    await expect.poll(() => document.activeElement === cellOf(1)).toBe(true);
    // The events name the record that had the focus when the key went down, not the one it led to.
    // Shift alone leaves no entry.
    expect(log).toEqual(['ArrowDown 2', 'Delete 3', 'PageUp 3'].map((each) => `itemkeydown ${each}`));
    grid.destroy();
  }
});

test('a move to a row that has to be drawn leaves one cell marked', async () => {
  const grid = makeGrid({ store: makeNumbers(1000), height: 400 });
  // Read before the first move, as moving may change which rows are drawn. The second target lies
  // two rows beyond this end.
  const { endIndex } = grid.view.all;
  grid.getNavigationModel().setPosition(endIndex, 1);
  grid.getNavigationModel().setPosition(endIndex + 2, 1);
  expect(grid.el.dom.querySelectorAll('.w-grid-item-focused')).toHaveLength(1);
});

test('a locked grid that gets its records anew keeps the focus', async () => {
  const [first, second] = twoColumns();
  const grid = makeGrid({ store: makeStore('abc'), columns: [{ ...first, locked: true }, second] });
  const { view } = grid.normalGrid;
  await userEvent.click(view.getCell(1, 0));
  // Copying the data makes new records with the same ids, so the focus can't be kept by comparing
  // record objects.
  grid.store.loadData(grid.store.getRange().map(({ data }: any) => ({ ...data })));
  expect(document.activeElement).toBe(view.getCell(1, 0));
});

test('Enter is left to the keys of the panel where the cell has no use for it', async () => {
  const calls: string[] = [];
  const keyMap = { ENTER: () => void calls.push('enter'), DELETE: () => void calls.push('delete') };
  // A link gives the cell something of its own to focus, so Enter has a use there.
  const links = { dataIndex: 'place', renderer: () => '<a href="#x">x</a>' };
  for (const locked of [false, true]) {
    const grid = makeGrid({ keyMap, columns: [{ dataIndex: 'name', locked }, links] });
    await userEvent.click(grid.getColumns()[0].getView().getCell(1, 0));
    // The name cell holds plain text, so both keys reach the panel's `keyMap`.
    await userEvent.keyboard('{Enter}{Delete}');
    expect(calls.splice(0)).toEqual(['enter', 'delete']);
    // In the cell with the link, Enter moves the focus into the link and the panel isn't called.
    // With a locked first column, Right also has to cross from one part of the grid to the other.
    await userEvent.keyboard('{ArrowRight}{Enter}');
    expect([calls, document.activeElement?.tagName]).toEqual([[], 'A']);
    grid.destroy();
  }
});

test('what is typed in a tool bar does nothing to the rows', async () => {
  const calls: string[] = [];
  const keys = ['ENTER', 'DELETE', 'A', 'HOME', 'CTRL+A', 'CTRL+S', 'F4'];
  const keyMap = Object.fromEntries(keys.map((key) => [key, () => void calls.push(key)]));
  const grid = makeGrid({ keyMap, tbar: [{ wtype: 'textfield' }] });
  // Gives the grid a current cell first, so that keys from the tool bar would have a row to act
  // on.
  await userEvent.click(grid.view.getCell(1, 0));
  await userEvent.click(grid.down('textfield').inputEl.dom);
  await userEvent.keyboard('ab{Home}{Delete}{Enter}{Control>}as{/Control}{F4}');
  // Home and Delete take the "a" out of "ab", which leaves "b". Keys that the text field uses
  // itself stay there, while Ctrl+S and F4 still reach the panel.
  expect([grid.down('textfield').getValue(), calls]).toEqual(['b', ['CTRL+S', 'F4']]);
});

test.each([
  ['a grid', {}],
  ['a locked grid', { locked: true }],
  ['a grid that draws all rows', { bufferedRenderer: false }],
  ['a locked grid that draws all rows', { locked: true, bufferedRenderer: false }],
])('%s with other columns or another store keeps the focus in its place', async (_name, given) => {
  const { locked, ...options }: any = given;
  // Locks the first column at most. New objects are made per call, as `reconfigure` is to replace
  // the columns.
  const columns = () => twoColumns().map((column, index) => ({ ...column, locked: locked && !index }));
  const grid = makeGrid({ columns: columns(), ...options });
  // Columns are replaced during the test, so the view is looked up through the current one at each
  // use.
  const viewOf = (itemId: string) => grid.down(`#${itemId}`).getView();
  viewOf('name').getNavigationModel().setPosition(1, grid.down('#name'));
  grid.reconfigure(columns());
  expect(focusIn({ view: viewOf('name') })).toBe('b name');
  grid.reconfigure(makeStore('abc'));
  expect(focusIn({ view: viewOf('name') })).toBe('b name');
  grid.down('#name').hide();
  // Which cell or title gets the focus is left open here; it just may not leave the grid.
  expect(grid.el.contains(document.activeElement)).toBe(true);
  grid.down('#place').focus();
  // Leaves the place column alone, so a grid that had a locked column has none now. The focused
  // header is replaced by a new one with the same title, which must take the focus over.
  grid.reconfigure(columns().slice(1));
  expect(document.activeElement?.textContent).toContain('Place');
});
