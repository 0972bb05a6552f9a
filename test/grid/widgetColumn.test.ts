/*
 * Tests a grid column that puts a component into each row: which record it shows, its size, focus
 * and bindings, and what becomes of it when rows or columns change. makeWidgets builds a grid with
 * a name column and a widget column, and widgets collects the components of the drawn rows in row
 * order. That helper also checks the place and record of each one, so a test that calls it, or
 * values, asserts more than its own expectations say.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../src/grid/buffered/BufferedRenderer';
import { ViewModel } from '../../src';
import { makeGrid, makeNumbers, makeStore } from './support';

const makeWidgets = (column: object, options: object = {}) =>
  makeGrid({
    columns: [
      { text: 'Name', dataIndex: 'name', width: 60 },
      { wtype: 'widgetcolumn', itemId: 'widgets', width: 120, ...column },
    ],
    ...options,
  });

const progress = { dataIndex: 'place', widget: { wtype: 'progress' } };

/** The widgets in the order of their rows. */
const widgets = (grid: any): any[] =>
  grid.view.all.slice().map((item: HTMLElement) => {
    const record = grid.view.getRecord(item);
    const widget = grid.down('#widgets').getWidget(record);
    expect(grid.view.getCell(record, grid.down('#widgets')).contains(widget.el.dom)).toBe(true);
    expect(widget.getWidgetRecord()).toBe(record);
    return widget;
  });

const values = (grid: any) => widgets(grid).map((widget) => widget.getValue());

test('widgets show the field of their records, whatever becomes of the rows', () => {
  const attached: string[] = [];
  const grid = makeWidgets(
    {
      ...progress,
      onWidgetAttach: (_column: any, _widget: any, record: any) => attached.push(record.id),
    },
    { store: makeStore('abc') },
  );
  const { store, view } = grid;
  const before = widgets(grid);
  // splice empties the log after this look, so the next expectation sees whether set attaches a
  // widget again; it must not.
  expect([values(grid), attached.splice(0)]).toEqual([
    [1, 2, 3],
    ['a', 'b', 'c'],
  ]);
  store.getAt(0).set('place', 0.5);
  expect([values(grid), attached]).toEqual([[0.5, 2, 3], []]);
  view.refreshNode(0);
  store.sort('name', 'DESC');
  expect(values(grid)).toEqual([3, 2, 0.5]);
  // Sorted down, c with 3 is first and goes; d with 4 takes its place. The same three widgets are
  // expected afterwards, so d has to get the one that c gave up.
  store.removeAt(0);
  store.add({ id: 'd', name: 'd', place: 4 });
  expect([values(grid), new Set(widgets(grid))]).toEqual([[4, 2, 0.5], new Set(before)]);
  // The places count the letters from a, so x and y have 24 and 25.
  grid.setStore(makeStore('xy'));
  expect(values(grid)).toEqual([24, 25]);
});

test.each(['progress', 'button'])('a %s is as wide as its cell, or as it wants', (wtype) => {
  const column = { dataIndex: 'place', widget: { wtype } };
  const grid = makeWidgets(column);
  // What the cell leaves beside the widget. It has to stay the same when the column grows from 120
  // to 200, which means that the widget grows with it.
  const gaps = () => widgets(grid).map(({ el }) => el.dom.parentElement.clientWidth - el.dom.offsetWidth);
  const [gap] = gaps();
  expect([gap > 0, grid.down('#widgets').cellWidth]).toEqual([true, 120]);
  grid.down('#widgets').setWidth(200);
  expect([new Set(gaps()), widgets(grid)[0].el.getWidth()]).toEqual([new Set([gap]), 200 - gap]);
  const flexed = makeWidgets({ ...column, width: undefined, flex: 1 });
  expect(widgets(flexed)[0].el.getWidth()).toBe(flexed.down('#widgets').cellWidth - gap);
  const fixed = makeWidgets({ ...column, widget: { wtype, width: 50 } });
  fixed.down('#widgets').setWidth(200);
  expect(widgets(fixed)[0].el.getWidth()).toBe(50);
});

test('there are as many as rows are drawn', async () => {
  const letters = Array.from({ length: 500 }, (_, index) => String.fromCharCode(0x4e00 + index)).join('');
  const grid = makeWidgets(progress, { store: makeStore(letters) });
  const seen = new Set(widgets(grid));
  const count = seen.size;
  // Far jumps, a short way back and the return to the top. New widgets may be made, but fewer than
  // twice the first count over all positions: with 30 at the start, at most 59.
  for (const y of [200, 3000, 9000, 8800, 0]) {
    grid.view.scrollTo(0, y, false);
    await new Promise((resolve) => setTimeout(resolve, 50));
    const start = grid.view.all.startIndex;
    expect(values(grid)).toEqual(
      grid.store.getRange(start, grid.view.all.endIndex).map((record: any) => record.get('place')),
    );
    for (const widget of widgets(grid)) {
      seen.add(widget);
    }
  }
  expect([count < 60, seen.size < 2 * count]).toEqual([true, true]);
});

test('bindings know the record, and methods are found on the controller', async () => {
  const log: string[] = [];
  const viewModel = new ViewModel({ data: { unit: 'pcs' } });
  const grid = makeWidgets(
    {
      dataIndex: 'name',
      widget: {
        wtype: 'button',
        bind: { text: '{record.place} {unit}', hidden: '{record.note}' },
        handler: 'onPress',
      },
    },
    {
      viewModel,
      store: makeStore('ab'),
      defaultListenerScope: true,
      onPress: (button: any) => log.push(button.getWidgetRecord().id),
    },
  );
  const { store } = grid;
  const look = () => {
    viewModel.notify();
    return widgets(grid).map(({ text, el }) => (el.isVisible() ? text : '-'));
  };
  expect(look()).toEqual(['1 pcs', '2 pcs']);
  // The button keeps the click to itself: the handler logs b, and no row is selected. Two pixels
  // into the cell, beside the button, a click does select the row.
  await userEvent.click(widgets(grid)[1].el.dom);
  expect([log, grid.getSelection()]).toEqual([['b'], []]);
  await userEvent.click(widgets(grid)[1].el.dom.parentElement, { position: { x: 2, y: 2 } });
  expect(grid.getSelection().length).toBe(1);
  store.getAt(0).set('note', true);
  expect(look()).toEqual(['-', '2 pcs']);
  // The button of the first row is hidden by its note at this point. Row c, which comes next, has
  // no note and has to show its text, while d has one and stays hidden.
  store.removeAt(0);
  viewModel.notify();
  store.add({ id: 'c', name: 'c', place: 3 }, { id: 'd', name: 'd', place: 4, note: true });
  expect(look()).toEqual(['2 pcs', '3 pcs', '-']);
});

test('what people have typed is text on a button', () => {
  const grid = makeWidgets({ dataIndex: 'name', widget: { wtype: 'button' } }, { store: makeStore('a') });
  grid.store.getAt(0).set('name', '<img src=x>');
  expect(grid.view.el.dom.querySelector('.w-btn').textContent).toBe('<img src=x>');
});

test('the Tab key reaches them in actionable mode only', async () => {
  const grid = makeWidgets({ dataIndex: 'name', widget: { wtype: 'textfield' } });
  const inputs = () => widgets(grid).map(({ inputEl }) => inputEl.dom.tabIndex);
  grid.store.add({ id: 'f', name: 'f' });
  expect(new Set(inputs())).toEqual(new Set([-1]));
  // Row 1 and column 1, the widget column. F2 goes into its field, Tab to that of the next row,
  // and Escape takes all of them out of the Tab order again.
  grid.getNavigationModel().setPosition(1, 1);
  await userEvent.keyboard('{F2}');
  expect(document.activeElement).toBe(widgets(grid)[1].inputEl.dom);
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(widgets(grid)[2].inputEl.dom);
  await userEvent.keyboard('{Escape}');
  expect(new Set(inputs())).toEqual(new Set([-1]));
});

test('columns that come, hide, move and go take their widgets along', () => {
  const grid = makeWidgets(progress, { store: makeStore('ab') });
  const { headerCt, store } = grid;
  const column = grid.down('#widgets');
  column.hide();
  store.add({ id: 'c', name: 'c', place: 3 });
  store.getAt(0).set('name', 'x');
  expect(grid.view.getCell(0, 0).textContent).toBe('x');
  column.show();
  expect(values(grid)).toEqual([1, 2, 3]);
  // With false the column survives its removal and can be put in again. Without it, further down,
  // the column's widget has to be destroyed.
  headerCt.remove(column, false);
  headerCt.insert(0, column);
  expect(values(grid)).toEqual([1, 2, 3]);
  const [widget] = widgets(grid);
  headerCt.remove(column);
  expect(widget.destroyed).toBe(true);
  headerCt.add({ wtype: 'widgetcolumn', itemId: 'widgets', ...progress });
  expect(values(grid)).toEqual([1, 2, 3]);
});

test('a group that goes to the locked side or leaves takes its widgets along', () => {
  const group = { text: 'G', columns: [{ wtype: 'widgetcolumn', ...progress }] };
  const columns = [{ text: 'Name', dataIndex: 'name', locked: true }, group, { text: 'Place' }];
  const grid = makeGrid({ columns: columns as never, store: makeStore('ab') });
  const { lockedGrid, normalGrid } = grid;
  const count = ({ view }: any) => view.el.dom.querySelectorAll('.w-progress').length;
  const header = grid.down('[text=G]');
  // All three rows have to show their widgets in the locked half and none in the other, also the
  // row that is added after the move.
  grid.lock(header);
  grid.store.add({ id: 'c', name: 'c', place: 3 });
  lockedGrid.view.refresh();
  expect([count(lockedGrid), count(normalGrid)]).toEqual([3, 0]);
  // Kept alive for another grid. There x, y and z make three, and d, added here meanwhile, must
  // leave no widget in the locked half.
  lockedGrid.headerCt.remove(header, false);
  grid.store.add({ id: 'd', name: 'd', place: 4 });
  const other = makeGrid({ store: makeStore('xy') });
  other.headerCt.add(header);
  other.store.add({ id: 'z', name: 'z', place: 26 });
  expect([count(lockedGrid), count(other)]).toEqual([0, 3]);
});

test.each([3, 60])('widgets are there when %i rows that have changed come back into sight', (count) => {
  const grid = makeWidgets(progress, { store: makeNumbers(count), height: 200 });
  const { store } = grid;
  // Each change is made while the grid is hidden. From 3 rows there are 2, then 3, then 4 to draw,
  // so more than one widget is due each time.
  for (const act of [
    () => store.removeAt(0),
    () => store.insert(0, { id: 'x' }),
    () => store.add({ id: 'y' }),
  ]) {
    grid.hide();
    act();
    grid.show();
    expect(widgets(grid).length).toBeGreaterThan(1);
  }
});

test('what has the focus in a row keeps it while rows are drawn anew', async () => {
  for (const options of [{ height: undefined }, { height: 200 }, { bufferedRenderer: false }]) {
    const items = [{ wtype: 'button', text: 'Call' }, { wtype: 'textfield' }];
    const column = { widget: { wtype: 'container', layout: 'hbox', items } };
    const grid = makeWidgets(column, { columnLines: true, ...options });
    const { store, view } = grid;
    const focused = () => {
      const { activeElement: active } = document;
      return `${active?.tagName} ${view.getRecord(active?.closest('table'))?.id}`;
    };
    await userEvent.click(widgets(grid)[3].down('textfield').inputEl.dom);
    // They build on each other: sorted down, then without e, then redrawn. Row d remains through
    // all of them, and its input must keep the focus in actionable mode.
    const steps: [name: string, act: () => void][] = [
      ['sort', () => store.sort('name', 'DESC')],
      ['filter', () => store.filterBy(({ id }: any) => id !== 'e')],
      ['refresh', () => view.refresh()],
      ['refreshNode', () => view.refreshNode(store.getById('d'))],
    ];
    for (const [name, act] of steps) {
      act();
      expect([name, focused(), grid.actionableMode]).toEqual([name, 'INPUT d', true]);
    }
    grid.destroy();
  }
});

test.each(['at once', 'later'])(
  'whoever takes rows out by Enter, %s, enters each number in its own',
  async (when) => {
    const store = makeStore('abcd');
    const entered: string[] = [];
    const specialkey = (field: any, event: any) => {
      if (event.getKey() === event.ENTER) {
        const record = field.getWidgetRecord();
        const remove = () => store.remove(record);
        entered.push(`${record.id} ${field.getValue()}`);
        if (when === 'later') {
          setTimeout(remove, 20);
        } else {
          remove();
        }
      }
    };
    const grid = makeWidgets({ widget: { wtype: 'numberfield', listeners: { specialkey } } }, { store });
    await userEvent.click(widgets(grid)[0].inputEl.dom);
    // The one click is made before the loop, so after each Enter the focus has to reach the field
    // of the next row by itself. The count falls to 3, 2, 1 and 0, and the next number is typed
    // once the row is gone.
    for (const [index, keys] of ['11', '22', '33', '44'].entries()) {
      await userEvent.keyboard(`${keys}{Enter}`);
      await expect.poll(() => store.getCount()).toBe(3 - index);
    }
    expect(entered).toEqual(['a 11', 'b 22', 'c 33', 'd 44']);
  },
);

test('half a number gets into no other record when its row goes', async () => {
  const store = makeStore('abc');
  // A field whose row is gone may have no record, and then nothing is written.
  const change = (field: any, value: number) => field.getWidgetRecord()?.set('place', value);
  const column = { dataIndex: 'place', widget: { wtype: 'numberfield', listeners: { change } } };
  const [, second] = widgets(makeWidgets(column, { store }));
  await userEvent.click(second.inputEl.dom);
  await userEvent.keyboard('{Control>}a{/Control}12');
  await expect.poll(() => store.getAt(1).get('place')).toBe(12);
  // Row c moves up to index 1 with its place of 3. The 5 that is typed after the removal must not
  // reach it.
  store.removeAt(1);
  await userEvent.keyboard('5{Enter}');
  expect(store.getAt(1).get('place')).toBe(3);
});

test('what is bound in the rows is laid out once, however many there are', async () => {
  const widget = { wtype: 'button', bind: { text: '{record.name}' } };
  const grid = makeWidgets({ widget }, { variableRowHeight: true, bufferedRenderer: false });
  const { componentLayoutCounter } = grid;
  // The fifth button shows e once its binding has arrived. Up to then the counter may have grown
  // by one at most.
  await expect.poll(() => widgets(grid)[4].getText()).toBe('e');
  expect(grid.componentLayoutCounter - componentLayoutCounter).toBeLessThanOrEqual(1);
});

test.each([5, 60])(
  'what is typed into a field stays there while its row moves, of %i rows',
  async (count) => {
    const data = Array.from({ length: count }, (_, id) => ({ id, name: `${id}`, place: id }));
    const store = makeStore('', { data, sorters: 'place' });
    const change = (field: any, value: string) => field.getWidgetRecord()?.set('name', value);
    const widget = { wtype: 'textfield', selectOnFocus: true, listeners: { change } };
    const grid = makeGrid({
      store,
      columns: [{ wtype: 'widgetcolumn', dataIndex: 'name', widget }] as never,
    });
    const record = store.getById(3);
    await userEvent.click(grid.view.getRow(record).querySelector('input'));
    await userEvent.keyboard('a');
    // Puts the record between those with 4 and 5, so its row moves while the field has the focus.
    record.set({ place: 4.5 }, { commit: true });
    // The a has replaced the selected 3, b follows it, and the caret goes between them, where c
    // has to land after the redraw: acb. With the caret lost to the end it would be abc.
    await userEvent.keyboard('b{ArrowLeft}');
    grid.view.refreshView();
    await userEvent.keyboard('c');
    await expect.poll(() => record.get('name')).toBe('acb');
  },
);
