/*
 * Builds small grids and compares the text of their cells with strings, to fix how booleans,
 * numbers, dates, templates, formatters and row numbers are shown at first and after the data
 * change. In the simplest case a column goes to `gridOf`, which has `storeOf` make the records,
 * and `rows` reads the result as text. Stores made here with `new` go into `made`, which is
 * emptied after each test.
 */
import { afterEach, expect, test } from 'vitest';
import '../../src/grid/buffered/BufferedRenderer';
import { DateColumn, DateUtil, Model, Panel, RowNumberer, Store } from '../../src';
import { makeGrid, makeNumbers, makeStore, rows } from './support';

const made: any[] = [];

/** A store whose only field has the values. */
function storeOf(...values: unknown[]) {
  // The position becomes the id, and undefined leaves the field out while null is kept:
  // `storeOf(undefined, null)` has the data `{ id: 0 }` and `{ id: 1, value: null }`. Boolean
  // columns show the two differently.
  const store = new Store({
    fields: ['id', 'value'],
    data: values.map((value, id) => (value === undefined ? { id } : { id, value })),
  });
  made.push(store);
  return store;
}

afterEach(() => {
  for (const store of made.splice(0)) {
    store.destroy();
  }
});

/** A grid with one column, for the field "value". */
const gridOf = (column: any, ...values: unknown[]) =>
  makeGrid({ store: storeOf(...values), columns: [{ dataIndex: 'value', itemId: 'value', ...column }] });

test('booleans, numbers and dates are written in the formats of their columns', () => {
  const day = new Date(2026, 2, 3);
  // Some of the values are easily mixed up: a boolean column writes null as "no" but undefined as
  // a blank, and the text '0' is true while the number 0 is false. A number column leaves null
  // blank, and also text that is no number.
  const cases: [column: object, values: unknown[], texts: string][] = [
    [
      { wtype: 'booleancolumn', trueText: 'yes', falseText: 'no' },
      [undefined, null, false, 'false', 0, '', 1, 'on', '0'],
      '\u00a0, no, no, no, no, no, yes, yes, yes',
    ],
    [{ wtype: 'numbercolumn' }, [1234.5, 0, '<b>', null], '1,234.50, 0.00, \u00a0, \u00a0'],
    [{ wtype: 'numbercolumn', format: '0' }, [2.6], '3'],
    [{ wtype: 'datecolumn', format: 'j M Y' }, [day, '2026-03-04', null], '3 Mar 2026, 4 Mar 2026, \u00a0'],
  ];
  for (const [column, values, texts] of cases) {
    const grid = gridOf(column, ...values);
    expect(rows(grid)).toBe(texts);
    grid.destroy();
  }
  const { defaultFormat } = DateUtil;
  DateUtil.defaultFormat = 'd.m.Y';
  const column = new DateColumn();
  // The shared default is put back before the assertion, so a failure can't leave it to other
  // tests. The column still has 'd.m.Y', hence it must have taken the format when it was made.
  DateUtil.defaultFormat = defaultFormat;
  expect(column.format).toBe('d.m.Y');
  column.destroy();
});

test('an edit writes its cell alone, by the renderer that the column has', () => {
  const grid = gridOf({ wtype: 'numbercolumn' }, 1, 2);
  // The element is fetched before the edit: if the row were rendered anew, this one would no
  // longer be in the document.
  const cell = grid.view.getCell(0, grid.down('#value'));
  grid.store.getAt(0).set('value', 1500);
  expect([rows(grid), cell.isConnected]).toEqual(['1,500.00, 2.00', true]);
  grid.store.getAt(0).set('value', null);
  expect(rows(grid)).toBe('\u00a0, 2.00');

  const own = gridOf({ wtype: 'numbercolumn', renderer: (value: number) => `${value} pcs`, scope: {} }, 1);
  own.store.getAt(0).set('value', 2);
  expect(rows(own)).toBe('2 pcs');
  const formatted = gridOf({ wtype: 'booleancolumn', formatter: 'uppercase' }, 'a');
  formatted.store.getAt(0).set('value', 'b');
  expect(rows(formatted)).toBe('B');
});

test('a template shows the record, also after a change of any field', () => {
  class Customer extends Model {
    override getAssociatedData() {
      return { address: { town: 'Kassel' }, name: 'of an association' };
    }
  }
  // The associated data has a `name` too, but the record's own field must win, so "Adler" is
  // shown.
  const store = new Store({ model: Customer, data: [{ id: 1, name: 'Adler' }] });
  made.push(store);
  const grid = makeGrid({
    store,
    columns: [{ wtype: 'templatecolumn', tpl: ['{name} ', '<b>{address.town}</b>'] }],
  });
  expect(rows(grid)).toBe('Adler Kassel');
  store.getAt(0).set('name', 'Löwe');
  expect(rows(grid)).toBe('Löwe Kassel');
});

test('what formatters answer is text, but for those that make markup', () => {
  // Were this taken for markup, the tags would vanish from the text that is read, leaving "Löwe &
  // Co". The last case below is the opposite: its own function makes bold markup, and just "x"
  // remains.
  const typed = '<b>Löwe</b> & Co';
  const columns: [options: any, shown: string][] = [
    [{ formatter: 'ellipsis(300)' }, typed],
    [{ formatter: 'ellipsis(300):htmlEncode' }, typed],
    [{ formatter: 'this.mark', scope: { mark: (value: string) => `${value}!` } }, `${typed}!`],
    [{ wtype: 'templatecolumn', tpl: '<i>{value:trim}</i>' }, typed],
    [{ wtype: 'templatecolumn', tpl: ['{value:this.bold}', { bold: () => '<b>x</b>' }] }, 'x'],
  ];
  for (const [options, shown] of columns) {
    expect(rows(gridOf(options, typed)), JSON.stringify(options)).toBe(shown);
  }
  const viewModel = { data: { name: typed } };
  const bind = { html: '{name:trim}', title: '{name:trim}' };
  const panel = new Panel({ renderTo: document.body, viewModel, bind });
  panel.getViewModel().notify();
  expect([panel.body.dom.textContent, panel.header.el.dom.textContent]).toEqual([typed, typed]);
  panel.destroy();
});

test('rows are numbered through all pages, and anew when others come or go', () => {
  const columns = [{ wtype: 'rownumberer' as const, rowspan: 2 }, { dataIndex: 'name' }];
  const store = makeStore('abcd', { pageSize: 25 });
  const grid = makeGrid({ store, columns });
  const [numberer] = grid.getColumns();
  expect(rows(grid)).toBe('1 a, 2 b, 3 c, 4 d');
  expect([numberer.getWidth(), numberer.sortable, grid.view.getCell(0, numberer).rowSpan]).toEqual([
    23,
    false,
    2,
  ]);
  store.removeAt(1);
  store.insert(0, [{ id: 'e', name: 'e' }]);
  expect(rows(grid)).toBe('1 e, 2 a, 3 c, 4 d');
  // Setting the property loads nothing, so the view is refreshed by hand. Two pages of 25 lie
  // before page 3, hence the first row is 2 * 25 + 1 = 51.
  store.currentPage = 3;
  grid.view.refresh();
  store.getAt(1).set('name', 'x');
  expect(rows(grid)).toBe('51 e, 52 x, 53 c, 54 d');
  store.sort('name', 'DESC');
  expect(rows(grid)).toBe('51 x, 52 e, 53 d, 54 c');
});

test('the column of row numbers grows with them', () => {
  const columns = [{ wtype: 'rownumberer' as const }, { dataIndex: 'name' }];
  const store = makeNumbers(9);
  const grid = makeGrid({ store, columns });
  const [numberer] = grid.getColumns();
  const fits = () => {
    const cell = grid.view.getCell(grid.view.all.endIndex, numberer);
    const range = document.createRange();
    range.selectNodeContents(cell.firstElementChild);
    const text = range.getBoundingClientRect();
    return [range.toString(), text.left >= cell.getBoundingClientRect().left];
  };
  expect(numberer.getWidth()).toBe(23);
  store.loadData(makeNumbers(1200).getRange());
  grid.ensureVisible(1199);
  expect(fits()).toEqual(['1200', true]);
  // The last number becomes 99 * 1200 + 1200 = 120000, six digits with no more records than
  // before.
  Object.assign(store, { pageSize: 1200, currentPage: 100 });
  grid.view.refresh();
  grid.ensureVisible(1199);
  expect(fits()).toEqual(['120000', true]);
});

test('themes replace the width of row numbers after the class was made', () => {
  const { prototype } = RowNumberer;
  const { width } = prototype;
  const before = new RowNumberer();
  // The width is taken from the prototype when an instance is made: `before` keeps 23, `after` has
  // 32, and a configured 50 wins over the prototype.
  prototype.width = 32;
  const after = new RowNumberer();
  prototype.width = width;
  expect([before.width, after.width, new RowNumberer({ width: 50 }).width]).toEqual([23, 32, 50]);
});

test('a column that is hidden leaves no cells in the rows that are used again', () => {
  const grid = makeGrid();
  const [name] = grid.getColumns();
  name.hide();
  expect(rows(grid)).toBe('1, 2, 3, 4, 5');
  name.show();
  expect(rows(grid)).toBe('a 1, b 2, c 3, d 4, e 5');
});
