/*
 * Checks the rowwidget plugin, which puts a component into the body of an open row. The helper
 * toggle opens or closes rows through the plugin, widgetIn finds the component that a row shows at
 * the moment, and texts joins what the rows display. The tests follow components through sorting,
 * scrolling, resizing and loading, where they may be kept or handed to another record. The later
 * ones deal with the keyboard: typing and focus inside a component must not disturb the rows, nor
 * be disturbed by them.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../src/grid/buffered/BufferedRenderer';
import { getActiveElement } from '../../src/dom/elementTabOrder';
import { listen, makeGrid, makeNumbers, makeStore, rows, twoColumns } from './support';

/**
 * Both fields are bound, so record "a" with place 1 shows as "a1" and a change to either can be
 * seen.
 */
const note = { wtype: 'component', bind: { html: '{record.name}{record.place}' } } as const;

const makeWidgets = (plugin: object, options: object = {}) =>
  makeGrid({
    store: makeStore('abc'),
    plugins: [{ ptype: 'rowwidget', widget: note, ...plugin }],
    ...options,
  });

const toggle = (grid: any, ...indexes: number[]) => {
  for (const index of indexes) {
    grid.findPlugin('rowwidget').toggleRow(index, grid.store.getAt(index));
  }
};

/** The widget that a row shows. */
const widgetIn = (grid: any, index: number): any => {
  const body = grid.view.getNode(grid.store.getAt(index))?.querySelector('.w-grid-rowbody');
  // Components are shared among rows, so the right one is found by where its element sits now, not
  // by index or record.
  const widget = grid
    .getManagedWidgets(grid.findPlugin('rowwidget').getKey(grid.view))
    .find(({ el }: any) => el.dom.parentNode === body);
  // A closed row may still have its component in the hidden body; that counts as none here.
  return body?.checkVisibility() ? widget : null;
};

const texts = (grid: any): string => {
  // Bindings deliver their values later; notify makes them do so at once, so the text read below
  // is up to date.
  grid.lookupViewModel()?.notify();
  return [...grid.store.getRange()]
    .map((_record, index) => widgetIn(grid, index)?.el.dom.textContent ?? '-')
    .join();
};

const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

test('open rows hold a component that shows their record, whatever becomes of the rows', () => {
  const grid = makeWidgets({}, { viewModel: {} });
  const { store, view } = grid;
  const log = listen(view, ['expandbody', 'collapsebody'], (_item, record, body, widget) => {
    // The component must already be in its place when either event is fired, as listeners may want
    // to measure or fill it.
    expect(body.contains(widget.el.dom)).toBe(true);
    return record.id;
  });
  toggle(grid, 0, 2);
  expect(texts(grid)).toBe('a1,-,c3');
  const first = widgetIn(grid, 0);
  store.getAt(0).set('place', 9);
  expect([texts(grid), widgetIn(grid, 0)]).toEqual(['a9,-,c3', first]);
  toggle(grid, 0);
  expect(texts(grid)).toBe('-,-,c3');
  toggle(grid, 0);
  // Opening the row again brings back the same component, not a new one.
  expect([texts(grid), widgetIn(grid, 0)]).toEqual(['a9,-,c3', first]);
  view.refresh();
  store.sort('name', 'DESC');
  expect(texts(grid)).toBe('c3,-,a9');
  grid.reconfigure(twoColumns());
  expect(texts(grid)).toBe('c3,-,a9');
  // Four entries for four toggles: refresh, sort and reconfigure move the components without
  // firing events.
  expect(log).toEqual(['expandbody a', 'expandbody c', 'collapsebody a', 'expandbody a']);
  const widget = widgetIn(grid, 0);
  grid.removePlugin(grid.findPlugin('rowwidget'));
  // The component goes with the plugin that made it, and the rows are left with their plain cells.
  expect([widget.destroyed, rows(grid)]).toEqual([true, 'c 3, b 2, a 9']);
});

test('components are as wide as their place, and the rows as high as they need', async () => {
  const grid = makeWidgets(
    { widget: { wtype: 'panel', title: 'More', height: 50 } },
    { columns: [{ dataIndex: 'name', flex: 1 }] },
  );
  toggle(grid, 0);
  const { el } = widgetIn(grid, 0);
  // What the row is wider than its component. It has to be the same after the grid is resized,
  // which shows that the component follows the width.
  const gap = () => grid.view.getNode(0).offsetWidth - el.getWidth();
  const before = gap();
  expect([before > 24, before < 60]).toEqual([true, true]);
  grid.setWidth(400);
  await expect.poll(gap).toBe(before);
  const height = grid.view.getNode(0).offsetHeight;
  const range = grid.view.el.dom.scrollHeight;
  widgetIn(grid, 0).setHeight(250);
  expect(grid.view.getNode(0).offsetHeight - height).toBe(200);
  // The row grows by 200 pixels, from a panel height of 50 to 250. The scroll range may grow by
  // less, since it is at least as high as the view and empty space is used up first.
  expect(grid.view.el.dom.scrollHeight).toBeGreaterThan(range + 50);
});

test('a few serve all rows, and are told of the record that they get', async () => {
  const attached: string[] = [];
  const made = new Set();
  const grid = makeWidgets(
    {
      widget: { wtype: 'textfield' },
      defaultWidgetUI: { textfield: 'special' },
      onWidgetAttach: (_plugin: any, widget: any, record: any) => {
        widget.setValue(record.get('name'));
        made.add(widget);
        attached.push(record.id);
      },
    },
    { store: makeNumbers(400) },
  );
  toggle(grid, 0, 1);
  // splice(0) returns the entries and empties the list. The ids from makeNumbers start at 1, so
  // the rows 0 and 1 hold the records 1 and 2.
  expect([attached.splice(0), widgetIn(grid, 1).getValue(), widgetIn(grid, 1).ui]).toEqual([
    [1, 2],
    '2',
    'special',
  ]);
  const { dom } = grid.view.el;
  dom.scrollTop = 5000;
  await frame();
  // Counted from the first rendered row, so that the row to open is among those in the DOM.
  const index = grid.view.all.startIndex + 15;
  toggle(grid, index);
  expect([widgetIn(grid, 0), widgetIn(grid, index).getValue()]).toEqual([null, String(index + 1)]);
  dom.scrollTop = 0;
  await frame();
  expect([0, 1].map((each) => widgetIn(grid, each).getValue())).toEqual(['1', '2']);
  // Three rows have been opened, but the third took over a component from a row out of sight. Back
  // at the top, both rows got the values of their own records again.
  expect(made.size).toBe(2);
});

test.each([null, {}])(
  'what a component holds is bound to its record, in a grid with a view model %s',
  (viewModel) => {
    const items = [{ wtype: 'textfield', bind: '{record.name}' }];
    const grid = makeWidgets({ widget: { wtype: 'form', items } }, { viewModel });
    toggle(grid, 0, 1);
    const [first, second] = [0, 1].map((index) => widgetIn(grid, index).down('textfield'));
    second.lookupViewModel().notify();
    expect([first.getValue(), second.getValue()]).toEqual(['a', 'b']);
    first.setValue('x');
    first.lookupViewModel().notify();
    // The binding works both ways: the new value reaches record "a", and the field of the other
    // row leaves "b" as it was.
    expect(grid.store.collect('name')).toEqual(['x', 'b', 'c']);
  },
);

test('the focus leaves a component with its row, and the grid with the Tab key', async () => {
  const grid = makeWidgets({ widget: { wtype: 'textfield' } }, { store: makeNumbers(200) });
  toggle(grid, 0);
  const field = widgetIn(grid, 0);
  await userEvent.click(field.inputEl.dom);
  expect(field.hasFocus).toBe(true);
  await userEvent.keyboard('{Tab}');
  expect([grid.el.contains(getActiveElement()), grid.view.getScrollY()]).toEqual([false, 0]);
  field.focus();
  // Listening starts after the field has the focus, so the blur caused by scrolling its row away
  // is the one event expected.
  const events = listen(field, ['focus', 'blur']);
  grid.ensureVisible(150);
  expect([field.hasFocus, events]).toEqual([false, ['blur']]);
});

test("what happens in a component is none of the rows' business", async () => {
  const grid = makeWidgets({
    widget: { wtype: 'container', items: [{ wtype: 'textfield' }, { wtype: 'textfield' }] },
  });
  toggle(grid, 0);
  const [first, second] = widgetIn(grid, 0).query('textfield');
  await userEvent.click(first.inputEl.dom);
  await userEvent.keyboard('a-b {ArrowDown}');
  // A space and ArrowDown mean something to the rows when a cell has the focus; in the field they
  // must neither select nor move anything.
  expect([first.getValue(), grid.getSelection(), first.hasFocus]).toEqual(['a-b ', [], true]);
  await userEvent.keyboard('{Tab}');
  expect(getActiveElement()).toBe(second.inputEl.dom);
  await userEvent.click(grid.view.getCell(1, 1));
  await userEvent.keyboard('{ArrowDown}');
  expect([grid.getSelection()[0].id, getActiveElement()]).toEqual(['c', grid.view.getCell(2, 1)]);
  // By keys its controls come behind those of the cells.
  grid.view.getNavigationModel().setPosition(0, 0);
  await userEvent.keyboard('{F2}{Tab}');
  expect(getActiveElement()).toBe(first.inputEl.dom);
  await userEvent.keyboard('{Tab}c');
  expect(second.getValue()).toBe('c');
});

test('a field in an open row keeps the focus when the rows are read anew, also where the row was opened in the locked half', async () => {
  const grid = makeWidgets(
    { widget: { wtype: 'textfield' } },
    { columns: [{ dataIndex: 'name', locked: true }, { dataIndex: 'place' }], width: 600 },
  );
  await userEvent.click(grid.el.dom.querySelector('.w-grid-row-expander'));
  const input = grid.el.dom.querySelector('input');
  input.focus();
  // Copies of the data with the same ids make new records, so the rows are rendered again while
  // the field has the focus.
  grid.store.loadData(grid.store.getRange().map(({ data }: any) => ({ ...data })));
  expect(getActiveElement()).toBe(input);
});

test.each([false, true])(
  'who types in a grid in an open row goes on when the rows around it are read anew, with locked columns: %s',
  async (locked) => {
    const lines = makeStore('xy');
    const grid = makeWidgets(
      {
        widget: {
          wtype: 'grid',
          store: lines,
          columns: [{ dataIndex: 'name', editor: 'textfield' }],
          plugins: 'cellediting',
        },
      },
      { columns: [{ dataIndex: 'name', locked }, { dataIndex: 'place' }], width: 600 },
    );
    await userEvent.click(grid.el.dom.querySelector('.w-grid-row-expander'));
    // A cell within a cell can belong to the inner grid alone, which keeps the outer cells out of
    // the search.
    const [cell] = [...grid.el.dom.querySelectorAll('td td')].filter(
      ({ textContent }) => textContent === 'x',
    );
    await userEvent.dblClick(cell as HTMLElement);
    // Control+A selects the "x", and the "2" replaces it. The edit is still open when the outer
    // rows are loaded.
    await userEvent.keyboard('{Control>}a{/Control}2');
    grid.store.loadData(grid.store.getRange().map(({ data }: any) => ({ ...data })));
    await userEvent.keyboard('50{Enter}');
    // "2" was typed before the load and "50" after it. "250" shows that the editor kept its text,
    // its caret and the focus.
    expect(lines.getAt(0).get('name')).toBe('250');
  },
);
