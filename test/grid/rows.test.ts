/*
 * Checks how a grid's view turns records into rows of cells, and how rows and cells are found,
 * walked through and measured afterwards. Most tests build a grid with `makeGrid`, let it draw at
 * once, then compare the markup, the classes or the short text from `rows`. In that text a cell's
 * values are parted by blanks and a selected row ends with `*`, so `g 7*` is a selected record `g`
 * whose place in the alphabet is 7. Tests that change a store or a column afterwards rely on the
 * view redrawing synchronously, since few of them wait for anything.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CellContext, ViewController } from '../../src';
import { define } from '../../src/core/class/define';
import { listen, makeGrid, makeNumbers, makeStore, rows, twoColumns } from './support';

/**
 * The column counts among the visible ones: a hidden column has no cell and takes up no index
 * here.
 */
const cellAt = (grid: any, row: number, column: number): HTMLElement => grid.view.getCell(row, column);
const classes = (node: Element, ...names: string[]) => names.filter((name) => node.classList.contains(name));

test('values are text, what renderers answer is markup', () => {
  const store = makeStore('a');
  // The name has ten characters, which is the number that the second column's renderer answers. A
  // `note` of 0 is there to show that zero counts as a value.
  store.getAt(0).set({ name: '<b>"x"</b>', note: 0 });
  store.getAt(0).commit();
  const grid = makeGrid({
    store,
    columns: [
      { dataIndex: 'name' },
      { dataIndex: 'name', renderer: (value: string) => `<i>${value.length}</i>` },
      { dataIndex: 'place', formatter: 'number("0.00")', text: 'x' },
      { dataIndex: 'note' },
      { dataIndex: 'nothing', emptyCellText: '<u>none</u>' },
      { dataIndex: 'place', renderer: () => '', emptyCellText: '-' },
    ],
  });
  const cells = [...grid.view.el.dom.querySelectorAll('.w-grid-cell-inner')].map(
    ({ innerHTML }) => innerHTML,
  );
  // The plain name comes out escaped, while the markup from a renderer and from `emptyCellText`
  // stands as it is. The last column has a value, but its renderer answers an empty string, and
  // that too brings `emptyCellText`.
  expect(cells).toEqual(['&lt;b&gt;"x"&lt;/b&gt;', '<i>10</i>', '1.00', '0', '<u>none</u>', '-']);
});

test('renderers change their own cell alone', () => {
  const seen: unknown[] = [];
  const grid = makeGrid({
    columns: [
      { text: 'hidden', hidden: true },
      {
        text: 'a',
        dataIndex: 'name',
        renderer(this: any, value, cell, record, rowIndex, columnIndex, store, view) {
          seen.push([
            this.isTablePanel,
            record.id === value,
            rowIndex,
            columnIndex,
            !!store,
            view.isTableView,
          ]);
          // Changes the cell's settings for one record only. If they were handed on to the next
          // cell without being reset, they would turn up in the cell to the right or in the row
          // below, which the loop at the end looks at.
          if (value === 'b') {
            Object.assign(cell, { tdCls: 'own', tdStyle: 'color:red', align: 'center' });
            cell.cellAttr.title = '"quoted"';
            cell.cellInnerAttr['data-x'] = 1;
          }
          return value;
        },
      },
      { text: 'b', dataIndex: 'place', renderer: (value: number) => value },
    ],
  });
  // The column index is 1 because the hidden first column is counted for renderers, whereas
  // `cellAt` below reaches the same column as 0.
  expect(seen.slice(0, 2)).toEqual([
    [true, true, 0, 1, true, true],
    [true, true, 1, 1, true, true],
  ]);
  const [own, next, below] = [cellAt(grid, 1, 0), cellAt(grid, 1, 1), cellAt(grid, 2, 0)];
  expect([own.className.includes(' own'), own.style.color, own.title]).toEqual([true, 'red', '"quoted"']);
  expect([
    getComputedStyle(own.firstElementChild as Element).textAlign,
    own.firstElementChild?.getAttribute('data-x'),
  ]).toEqual(['center', '1']);
  for (const cell of [next, below]) {
    expect([cell.className.includes('own'), cell.style.color, cell.title]).toEqual([false, '', '']);
    expect(cell.firstElementChild?.hasAttribute('data-x')).toBe(false);
  }
});

test('a cell keeps its colour to itself, however often its row is drawn for another record', () => {
  // Sets the style for places 4 and 5 and leaves it untouched for the others, so a style left over
  // from an earlier drawing would colour a wrong row.
  const colour = (value: number, cell: any) => {
    if (value > 3) {
      cell.style = 'color: red';
    }
    return value;
  };
  const grid = makeGrid({ columns: [{ dataIndex: 'place', renderer: colour }] });
  // Lists the places in coloured cells from top to bottom. Rows without such a cell answer an
  // empty array, which `flatMap` drops.
  const coloured = () =>
    grid.view.all
      .slice()
      .flatMap((row: HTMLElement) => row.querySelector('[style*="red"]')?.textContent ?? []);
  const found = [coloured()];
  for (const direction of ['DESC', 'ASC', 'DESC']) {
    grid.store.sort('place', direction);
    found.push(coloured());
  }
  // Each sorting turns the order round, but the coloured places stay 4 and 5. `String` joins each
  // list, so `['5', '4']` becomes `5,4`.
  expect(found.map(String)).toEqual(['4,5', '5,4', '4,5', '5,4']);
});

test('a renderer that reckons with a date leaves the record as it was', () => {
  const day = (date: number) => new Date(2026, 2, date, 10, 30);
  const store = makeStore('', { data: [{ id: 1, place: day(4) }] });
  // `setHours` changes the date that it is called on. Were this the record's own date, the record
  // would hold midnight instead of 10:30 once the grid had drawn it.
  makeGrid({ store, columns: [{ dataIndex: 'place', renderer: (date: Date) => date.setHours(0, 0, 0, 0) }] });
  const drawn = store.first().get('place');
  // A changed value is drawn anew, so the same has to hold after an update as after the first
  // drawing.
  store.first().set('place', day(5));
  expect([drawn, store.first().get('place')]).toEqual([day(4), day(5)]);
});

test.each([1, 5])(
  "a value that the renderer can't take leaves one cell empty, also of %i rows",
  async (count) => {
    // Keeps the reported error from failing the run and lets the test count the reports at the
    // end.
    const report = vi.spyOn(window, 'reportError').mockImplementation(() => {});
    const [name, place] = twoColumns();
    // Throws for `null`, which the last record gets as its name below.
    const renderer = (value: string) => value.toUpperCase();
    const grid = makeGrid({
      store: makeStore('abcde'.slice(0, count)),
      columns: [{ ...name, renderer }, place],
    });
    const { store } = grid;
    // Strips all but digits and commas, so `A 1, B 2` becomes `1,2` and the names, including the
    // empty one, don't matter.
    const places = () => rows(grid).replaceAll(/[^\d,]/g, '');
    store.getAt(count - 1).set('name', null);
    // Sorting moves the failing record between the ends, so its row is drawn at several places.
    // The other column has to follow the store's order each time.
    for (const direction of ['DESC', 'ASC', 'DESC']) {
      store.sort('place', direction);
      expect(places()).toBe(store.collect('place').join());
    }
    // After the last `DESC` the record with place 1 is at the bottom, and its id is `a`. With a
    // single row this is the very cell that stayed empty, and it can still be clicked.
    await userEvent.click(grid.view.getCell(count - 1, 0));
    expect([grid.getSelection()[0].id, report.mock.calls.length > 0]).toEqual(['a', true]);
    report.mockRestore();
  },
);

test('a renderer that draws rows of its view, or another grid, leaves its own row whole', () => {
  const others: any[] = [];
  const grid = makeGrid({
    columns: [
      {
        text: 'a',
        dataIndex: 'name',
        renderer(value, _cell, record, _row, _column, _store, view) {
          // `renderRow` calls this renderer again for the same record. By then the other grid is
          // already in `others`, so the condition fails and the calls end; the order of the two
          // lines below matters for that.
          if (value === 'b' && !others.length) {
            others.push(makeGrid({ store: makeStore('xy') }));
            others.push(view.renderRow(record, 7));
          }
          return value;
        },
      },
      ...twoColumns(),
    ],
  });
  // The row of `b` has its three cells in order although two other drawings took place in the
  // middle of it.
  expect(rows(grid)).toBe('a a 1, b b 2, c c 3, d d 4, e e 5');
  expect(rows(others[0])).toBe('x 24, y 25');
  expect(others[1]).toContain('data-recordIndex="7"');
});

test('rows carry their classes, ids and states', () => {
  const grid = makeGrid({
    selModel: { mode: 'MULTI' },
    viewConfig: { getRowClass: (record: any, index: number) => (record.id === 'b' ? `own-${index}` : '') },
  });
  const { view, store } = grid;
  grid.getSelectionModel().select([store.getAt(1), store.getAt(2)]);
  // Draws the rows again, so that the classes and attributes checked below come from the drawing
  // itself and not from the marking at the time of selection.
  view.refresh();
  const [first, second] = view.all.slice();
  expect([first.id, first.getAttribute('data-boundView'), first.getAttribute('data-recordId')]).toEqual([
    `${view.id}-record-${store.getAt(0).internalId}`,
    view.id,
    String(store.getAt(0).internalId),
  ]);
  expect(classes(first, 'w-grid-item', 'w-grid-item-alt', 'w-grid-item-selected')).toEqual(['w-grid-item']);
  expect(classes(second, 'w-grid-item-alt', 'w-grid-item-selected').length).toBe(2);
  const row = view.getRow(1);
  expect([row.className, row.getAttribute('aria-selected'), row.getAttribute('role')]).toEqual([
    'own-1 w-grid-row',
    'true',
    'row',
  ]);
  // `row` was fetched before this call, so the attribute has to go from the element that is
  // already there.
  grid.getSelectionModel().deselectAll();
  expect([rows(grid), row.hasAttribute('aria-selected')]).toEqual(['a 1, b 2, c 3, d 4, e 5', false]);
});

test('readers hear which row of how many they are in, though most are never drawn', () => {
  const grid = makeGrid({ store: makeNumbers(1000) });
  const { store, view, ariaEl } = grid;
  // Shortens the drawn row numbers to the first one if they count up without a gap, and otherwise
  // lists them, so that a failure shows where the gap is.
  const look = () => {
    const drawn = view.all.slice().map((item: any) => Number(item.rows[0].ariaRowIndex));
    const isInOrder = drawn.every((number: number, index: number) => number === drawn[0] + index);
    return `${isInOrder ? drawn[0] : drawn.join(' ')} of ${ariaEl.dom.getAttribute('aria-rowcount')}`;
  };
  // The header is row 1 for readers, hence 1000 records make 1001 rows and the first record is in
  // row 2.
  expect(look()).toBe('2 of 1001');
  grid.ensureVisible(500);
  expect(look()).toBe(`${view.all.startIndex + 2} of 1001`);
  store.removeAt(0, 10);
  expect(look()).toBe(`${view.all.startIndex + 2} of 991`);
  // Three records less one make two rows and the header. Without headers the count starts at the
  // first record, which gives `1 of 2`.
  store.loadData([{ id: 1 }, { id: 2 }, { id: 3 }]);
  store.removeAt(0);
  expect(look()).toBe('2 of 3');
  grid.setHideHeaders(true);
  expect(look()).toBe('1 of 2');
});

test('a table has nothing but rows of cells for readers, also while it loads', () => {
  const store = makeStore('ab', { proxy: { type: 'ajax', url: '/test-server/never' } });
  const { view, ariaEl } = makeGrid({ store });
  // The event alone brings up the mask; nothing is requested, so the mask stays for the checks.
  store.fireEvent('beforeload', store);
  const { el } = view.loadMask;
  const cell = el.down('[role=gridcell]');
  expect([el.dom.parentElement, el.dom.role, el.isVisible()]).toEqual([ariaEl.dom, 'row', true]);
  expect(cell.down('[role=progressbar]').dom.ariaLabel).toBe('Loading...');
});

test('finds rows and cells', () => {
  const grid = makeGrid();
  const { view, store } = grid;
  const record = store.getAt(1);
  const row = view.getRow(1);
  const item = view.getNode(record);
  // The same row is found from its record, from the item's element or id, from a node inside a
  // cell and from an event by its target.
  for (const info of [
    record,
    item,
    item.id,
    row.cells[1].firstChild,
    { isEvent: true, target: row.cells[0] },
  ]) {
    expect(view.getRow(info)).toBe(row);
  }
  expect([view.getRow(undefined), view.getRow(9), view.getCell(9, 0)]).toEqual([null, null, null]);
  expect([view.getRecord(row.cells[1]), view.indexOf(row), view.indexInStore(row)]).toEqual([record, 1, 1]);
  expect(view.getHeaderByCell(row.cells[1])).toBe(grid.getColumns()[1]);
  expect(view.getCellByPosition({ row: 1, column: 1 }, true)).toBe(row.cells[1]);
  // `getCellInclusive` counts hidden columns too: after this, column 1 is the first cell of the
  // row, and column 0 has no cell, which is answered with `false`.
  grid.getColumns()[0].hide();
  expect(view.getCellInclusive({ row: 1, column: 1 }, true)).toBe(view.getRow(1).cells[0]);
  expect(view.getCellInclusive({ row: 1, column: 0 }, true)).toBe(false);
});

test('positions move within the rows', () => {
  const grid = makeGrid();
  const { view, store } = grid;
  const position = new CellContext(view);
  const at = () => `${position.rowIdx} ${position.record?.id} ${position.colIdx} ${position.column?.text}`;
  // The cases run one after the other on the same position. Rows are kept within 0 to 4, so -1 and
  // 50 both end at the last; an array is column first, then row; and the lone 7 leaves the
  // position of the case before it. A column isn't kept within bounds, so 5 stays with no column
  // to it.
  const cases: [unknown[], string][] = [
    [[-1, 0], '4 e 0 Name'],
    [[50, 1], '4 e 1 Place'],
    [[-20, 0], '0 a 0 Name'],
    [[[1, 2]], '2 c 1 Place'],
    [[7], '2 c 1 Place'],
    [[{ row: store.getAt(3), column: grid.getColumns()[0] }], '3 d 0 Name'],
    [[view.getNode(1), 5], '1 b 5 undefined'],
  ];
  for (const [args, expected] of cases) {
    (position.setPosition as any)(...args);
    expect(at()).toBe(expected);
  }
  position.setPosition(1, 0);
  const { generation } = position;
  const copy = position.clone();
  // This is the row that the position is already in, so its generation doesn't rise. The copy
  // starts with a generation of its own, 0, and is still equal.
  position.setRow(store.getAt(1));
  expect([position.generation - generation, copy.generation, copy.isEqual(position)]).toEqual([0, 0, true]);
  // `b` moves up to row 0 and the position follows it. The next removal takes `b` itself away, so
  // the position keeps its row number and takes on `c`, which is there now.
  store.removeAt(0);
  expect([position.refresh().rowIdx, position.record?.id]).toEqual([0, 'b']);
  store.removeAt(0);
  expect([position.refresh().rowIdx, position.record?.id]).toEqual([0, 'c']);
  expect([position.isFirstColumn(), position.isLastColumn(), position.isLastRenderedRow()]).toEqual([
    true,
    false,
    false,
  ]);
  // From column 0 a step back ends in column 1, the last of the two.
  position.navigate(-1);
  expect(position.colIdx).toBe(1);
  // Row 9 doesn't exist, so there is nothing to move along and the column stays.
  const away = new CellContext(view).setAll(view, 9, 0, undefined, grid.getColumns()[0]);
  away.navigate(1);
  expect(away.colIdx).toBe(0);
});

test('walks from cell to cell, and stops at the ends', () => {
  const { view } = makeGrid();
  const walk = (row: number, column: number, direction: string, filter?: any) => {
    // Walking answers `false` at an end, or when the filter refuses the target; the `&&` below
    // hands that on.
    const next = view.walkCells(view.getPosition(row, column), direction, filter);
    return next && [next.rowIdx, next.colIdx];
  };
  expect([walk(0, 0, 'right'), walk(0, 1, 'right'), walk(4, 1, 'right')]).toEqual([[0, 1], [1, 0], false]);
  expect([walk(1, 0, 'LEFT'), walk(0, 0, 'left'), walk(0, 0, 'up')]).toEqual([[0, 1], false, false]);
  expect([walk(0, 0, 'down'), walk(4, 0, 'down'), walk(0, 0, 'down', () => false)]).toEqual([
    [1, 0],
    false,
    false,
  ]);
  // Steps in whole rows stop at the last one: nine down from row 3 gives 4.
  expect([view.walkRows(0, 3), view.walkRows(3, 9), view.walkRecs(view.store.getAt(2), -1).id]).toEqual([
    3,
    4,
    'b',
  ]);
});

test('a column takes the width of its content', () => {
  const grid = makeGrid({ width: 600 });
  const [name] = grid.getColumns();
  grid.store.getAt(3).set('name', 'A name that is far too long for the column');
  name.autoSize();
  const inner = cellAt(grid, 3, 0).firstElementChild as HTMLElement;
  expect(name.getWidth()).toBeGreaterThan(200);
  // Nothing is cut off when the content is no wider than the box around it.
  expect(inner.scrollWidth).toBeLessThanOrEqual(inner.clientWidth);
  expect(grid.view.getMaxContentWidth(grid.getColumns()[1])).toBeGreaterThanOrEqual(40);
});

test('a column whose texts wrap takes the width of the longest, as far as that is to be seen at once', () => {
  const columns = [{ text: 'Name', dataIndex: 'name', cellWrap: true, width: 60 }];
  const grid = makeGrid({ width: 600, columns });
  const [name] = grid.getColumns();
  const [first] = grid.store.getRange();
  // Taken while the name is a single letter, so this is the height of one line. The longer text
  // has to fit on one line again after fitting.
  const height = grid.view.getNode(first).offsetHeight;
  first.set('name', 'A text of some words that would wrap at each');
  name.autoSize();
  expect([name.getWidth() < 400, grid.view.getNode(first).offsetHeight]).toEqual([true, height]);
  // 1200 characters are wider than the grid, so the column gets the grid's 600 and the text wraps.
  first.set('name', 'words '.repeat(200));
  name.autoSize();
  expect(name.getWidth()).toBe(600);
});

test('a title can be read once its column has been fitted, and fitting again changes nothing', () => {
  const columns = [{ text: 'A title that is wider than the cells', dataIndex: 'name', width: 60 }];
  const grid = makeGrid({ width: 600, columns });
  const [name] = grid.getColumns();
  grid.store.sort('name', 'ASC');
  name.autoSize();
  const width = name.getWidth();
  const { scrollWidth, clientWidth } = name.textInnerEl.dom;
  // Measures a column that already has its fitted width; a measure that depended on the present
  // width would let the column grow or shrink here.
  name.autoSize();
  expect([scrollWidth <= clientWidth, name.getWidth()]).toEqual([true, width]);
});

test('features add to rows, the one added last outside its equals', () => {
  const made: string[] = [];
  define('Dova.grid.feature.Marker', {
    alias: 'feature.marker',
    isFeature: true,
    constructor(config: any) {
      Object.assign(this, config);
    },
    init() {
      made.push(this.name);
      const write = (out: any[], text: string) => out.push(`<tr class="${text}${this.name}"></tr>`);
      this.view.addRowTpl({
        priority: 200,
        before: (values: any, out: any[]) => {
          write(out, 'before');
          // For `b`, feature 2 answers `false`. That ends the drawing of this row: feature 1, the
          // row itself and even feature 2's own `after` are left out, and just `before2` remains.
          return values.record.id !== 'b' || this.name !== '2';
        },
        after: (_values: any, out: any[]) => void write(out, 'after'),
      });
    },
    destroy() {
      this.destroyed = true;
    },
  });
  const grid = makeGrid({
    features: ['1', '2'].map((name): any => ({ ftype: 'marker', name })),
  });
  const { view } = grid;
  const look = (index: number) =>
    [...view.all.item(index, true).querySelectorAll('tr')].map(({ className }: any) => className).join(' ');
  expect(look(0)).toBe('before2 before1 w-grid-row after1 after2');
  expect(look(1)).toBe('before2');
  expect([made, view.findFeature('marker') === view.features[0]]).toEqual([['1', '2'], true]);
  // Without features the chain of row templates is short, and the view is marked as flat. The
  // marker features lengthen the chain and take that class away.
  const plain = makeGrid();
  expect([
    plain.view.rowTpl.nextTpl.nextTpl,
    view.el.hasCls('w-grid-flat'),
    plain.view.el.hasCls('w-grid-flat'),
  ]).toEqual([undefined, false, true]);
  // Fetched before the grid is destroyed, so that the check doesn't depend on what the view still
  // holds afterwards.
  const { features } = view;
  grid.destroy();
  expect(features.every((feature: any) => feature.destroyed)).toBe(true);
});

test('a renderer can be a method of the view controller', () => {
  class Controller extends ViewController {
    /**
     * Registers the class while it is being defined, before the first instance is made.
     */
    static {
      define(this, 'Test.GridController', {});
    }

    show(value: string): string {
      return `${value}!`;
    }
  }
  const grid = makeGrid({
    controller: new Controller(),
    columns: [{ text: 'a', dataIndex: 'name', renderer: 'show' }],
  });
  const log = listen(grid.view, ['itemupdate']);
  expect(rows(grid)).toBe('a!, b!, c!, d!, e!');
  // One changed field leads to one `itemupdate`, and the redrawn cell goes through the
  // controller's method again.
  grid.store.getAt(0).set('name', 'x');
  expect([rows(grid).slice(0, 2), log.length]).toEqual(['x!', 1]);
});

test('rows of plain texts can show other records', () => {
  const letters = 'abcdefghijklmnopqrst';
  const grid = makeGrid({ store: makeStore(letters) });
  const { view, store } = grid;
  const keep = store.getRange(0, 4);
  // As if only five rows were drawn.
  view.all.removeRange(5, 19, true);
  // `h` and `a` are changed but not committed. `a` is drawn in the first row, whose mark for
  // changed cells has to go when that row shows `g`; `h` has to bring its mark along into the
  // second.
  store.getById('h').set('name', '<H>');
  grid.getSelectionModel().select(store.getById('g'));
  store.getById('a').set('name', 'A');
  const nodes = view.all.slice();
  const log = listen(view, ['itemremove', 'itemadd'], (records, index) => records.length + '@' + index);
  // The range includes its end, so five records, `g` to `k`, go into the five existing elements,
  // which stay the same objects.
  expect(view.reuseRows(store.getRange(6, 10), 6)).toEqual(nodes);
  const fresh = view.createRowElement(store.getById('i'), 8);
  expect([rows(grid), log.join(' ')]).toEqual(['g 7*, <H> 8, i 9, j 10, k 11', 'itemremove 5@0 itemadd 5@6']);
  // A reused row must not differ from a newly made one in anything, its id and attributes
  // included.
  expect([nodes[2].outerHTML, view.getRecord(nodes[2]).id]).toEqual([fresh.outerHTML, 'i']);
  expect(
    [...view.el.dom.querySelectorAll('.w-grid-dirty-cell')].map((cell: any) => cell.textContent),
  ).toEqual(['<H>']);
  expect([view.getNode(keep[0]), view.getNode(store.getById('k')), view.all.startIndex]).toEqual([
    null,
    nodes[4],
    6,
  ]);
  // With a renderer, exchanging texts isn't enough, since its answer is markup. The same elements
  // are still used, and `a` shows its changed name.
  grid.getColumns()[0].renderer = (value: string) => `<i>${value}</i>`;
  expect([view.reuseRows(keep, 0), nodes[0].querySelector('i')?.textContent]).toEqual([nodes, 'A']);
});
