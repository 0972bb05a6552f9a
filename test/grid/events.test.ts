/*
 * Sends real clicks and hovers to grids and checks which events come, in which order and with
 * which arguments. Most tests attach a log with listen() to the view or the panel, act with the
 * mouse and then compare the log. Others change the rows between pressing and releasing the
 * button, or through a field that loses the focus, and expect the click to keep its record. Log
 * entries gather over a whole test, so some tests empty the log between steps.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Panel } from '../../src';
import { define } from '../../src/core/class/define';
import { drag } from '../support/mouse';
import { listen, makeGrid, makeStore, twoColumns } from './support';

/**
 * Two of the names have no "before" event. The list becomes uievent, beforecellclick, cellclick,
 * rowclick, beforeitemclick, itemclick.
 */
const clickEvents = ['uievent', 'cellclick', 'rowclick', 'itemclick'].flatMap((name) =>
  name === 'uievent' || name === 'rowclick' ? [name] : [`before${name}`, name],
);

/**
 * The hidden column makes the two ways of counting differ: "place" is number 2 of all columns but
 * number 1 of those that can be seen.
 */
const hiddenFirst = () => [{ text: 'hidden', hidden: true }, ...twoColumns()];

test('a click reaches the column, the cell, the row and the item, in that order', async () => {
  const grid = makeGrid({ columns: hiddenFirst() });
  const { view } = grid;
  const [, , place] = grid.getColumns();
  const seen: unknown[] = [];
  const log = listen(view, clickEvents);
  place.on(
    'click',
    (each: any, cell: any, recordIndex: number, cellIndex: number, event: any, record: any) => {
      // Written into the same log as the view's events, so that the order between the column and
      // the view can be compared.
      log.push('column');
      const { position } = event;
      seen.push([each === view, cell.textContent, recordIndex, cellIndex, record.id]);
      seen.push([position.rowIdx, position.colIdx, position.column === place, position.cellElement === cell]);
    },
  );
  await userEvent.click(view.getCell(1, 1));
  // The cellIndex argument counts hidden columns and gives 2, while position.colIdx leaves them
  // out and gives 1.
  expect(seen).toEqual([
    [true, '2', 1, 2, 'b'],
    [1, 1, true, true],
  ]);
  // 'uievent' is left out because it comes for more than clicks, such as the pointer moving onto
  // the cell.
  expect(log.filter((each) => each !== 'uievent').join(' ')).toBe(
    'column beforecellclick cellclick rowclick beforeitemclick itemclick',
  );
});

test.each([
  ['uievent', ''],
  ['beforecellclick', 'beforecellclick'],
  ['cellclick', 'beforecellclick cellclick'],
  ['rowclick', 'beforecellclick cellclick rowclick'],
])('false from "%s" ends the click there', async (event, expected) => {
  const grid = makeGrid();
  const log = listen(
    grid.view,
    clickEvents.filter((name) => name !== 'uievent'),
  );
  // For 'uievent' this refuses just the click and lets other types pass. For the other events it
  // returns true, and the listener below does the refusing.
  grid.view.on(event, (type: any) => event !== 'uievent' || type !== 'click');
  if (event !== 'uievent') {
    grid.view.on(event, () => false);
  }
  await userEvent.click(grid.view.getCell(0, 0));
  expect(log.join(' ')).toBe(expected);
});

test('a click counts though its row is drawn anew while the button is down', async () => {
  const grid = makeGrid({ columns: [...twoColumns(), { wtype: 'checkcolumn', dataIndex: 'note' }] as any });
  const { store, view } = grid;
  // Each change runs between pressing and releasing the button. Together they replace the
  // elements, the records or the position of the row.
  const changes: [name: string, column: number, change: () => void][] = [
    ['drawn anew', 0, () => view.refresh()],
    ['loaded anew', 1, () => store.loadData(store.getRange().map(({ data }: any) => ({ ...data })))],
    ['moved', 0, () => store.insert(0, { id: 'x' })],
    ['ticked', 2, () => view.refreshView()],
  ];
  const clicks = listen(grid, ['cellclick'], (_view, _cell, column, { id }) => `${id} ${column}`);
  for (const [name, column, change] of changes) {
    // The cell is looked up before the change, so the press lands on an element that may be gone
    // at the release. The distance of 0 makes it a click.
    await drag({ dom: view.getCell(store.getById('c'), column) }, 0, 0, async () => change());
    // splice(0) returns the entries and empties the log for the next change.
    expect(clicks.splice(0), name).toEqual([`cellclick c ${column}`]);
  }
  // The tick must also have happened exactly once, as a second one would turn `note` back to
  // false.
  expect([grid.getSelection()[0].id, store.getById('c').get('note')]).toEqual(['c', true]);
});

test.each([
  { wtype: 'grid', columns: twoColumns(), features: ['grouping'], groupField: 'note' },
  { wtype: 'dataview', itemSelector: 'p', tpl: '<tpl for="."><p>{name}</p></tpl>' },
])('a click on a $wtype counts though the entry beside it that it ends moves the rows', async (options) => {
  const { groupField, ...list } = options as any;
  const day = (date: number) => new Date(2026, 4, date);
  // The remainder puts the ids into two groups, 1 for odd and 0 for even. The grid groups by it;
  // the data view has no groupField.
  const data = [1, 2, 3, 4, 5, 6].map((id) => ({ id, name: `n${id}`, due: day(id), note: id % 2 }));
  const store = makeStore('', {
    fields: ['name', { name: 'due', type: 'date' }],
    data,
    sorters: 'due',
    groupField,
  });
  const panel: any = new Panel({
    renderTo: document.body,
    viewModel: {},
    items: [
      { wtype: 'datefield', format: 'd.m.Y', bind: '{list.selection.due}' },
      { ...list, reference: 'list', store, height: 300 },
    ],
  });
  const [field, rows] = panel.items.items;
  // A grid has its view inside it, while a data view is its own view.
  const view = rows.getView?.() ?? rows;
  const click = (id: number) => {
    const record = store.getById(id);
    return drag({ dom: view.getCell?.(record, 0) ?? view.getNode(record) }, 0, 0);
  };
  await click(1);
  // The binding brings the date some time after the selection, so typing before that could be
  // overwritten.
  await expect.poll(() => field.getValue()).toEqual(day(1));
  field.focus(true);
  await userEvent.keyboard('9.5.2026');
  // Pressing on row 3 takes the focus from the field, which writes the 9th to record 1. Sorted by
  // `due`, that record moves from the front to behind the 6th, and the rows shift under the
  // pointer.
  await click(3);
  expect([rows.getSelectionModel().getSelection()[0]?.id, store.getById(1).get('due')]).toEqual([3, day(9)]);
});

test('the panel fires the events of its view, its headers and its store', async () => {
  const grid = makeGrid({ columns: hiddenFirst() });
  const log = listen(grid, [
    'cellclick',
    'rowdblclick',
    'headerclick',
    'sortchange',
    'filterchange',
    'select',
  ]);
  await userEvent.dblClick(grid.view.getCell(0, 0));
  // Index 1 is the first visible header, as the hidden column comes before it.
  await userEvent.click(grid.getColumns()[1].textEl.dom);
  grid.store.filter('name', 'a');
  // A double click holds two clicks, hence 'cellclick' twice, but the second one selects nothing
  // new. Sorting is told before the click on the header that caused it.
  expect(log).toEqual([
    'select',
    'cellclick',
    'cellclick',
    'rowdblclick',
    'sortchange',
    'headerclick',
    'filterchange',
  ]);
});

test('features have events for what they draw, and may keep rows from having theirs', async () => {
  define('Dova.grid.feature.Wrapper', {
    alias: 'feature.wrapper',
    isFeature: true,
    wrapsItem: true,
    hasFeatureEvent: true,
    eventPrefix: 'note',
    eventSelector: '.note',
    // The extra table row is drawn after the row of each record, so a click on it would count as
    // one on the item, were it not for vetoEvent().
    init() {
      this.view.addHeaderFn((_values: any, out: any[]) => void out.push('<p>notes</p>'));
      this.view.addRowTpl({
        priority: 100,
        after: (_values: any, out: any[]) => void out.push('<tr><td class="note">note</td></tr>'),
      });
    },
    // Returning false for a click on a note keeps 'cellclick' and 'itemclick' from firing. The
    // feature's own events still come.
    vetoEvent: (_record: any, _row: any, _index: number, event: any) => !event.target.matches('.note'),
    getFireEventArgs: (name: string, view: any, target: any, event: any) => [name, view, target, event],
    destroy() {},
  });
  const grid = makeGrid({ features: ['wrapper' as any] });
  const { view } = grid;
  const names = ['beforenoteclick', 'noteclick'];
  const log = listen(view, ['cellclick', 'itemclick', ...names]);
  const inPanel = listen(grid, names);
  await userEvent.click(view.el.dom.querySelector('.note'));
  expect([log, inPanel]).toEqual([names, names]);
  view.on('beforenoteclick', () => false);
  await userEvent.click(view.el.dom.querySelector('.note'));
  // The refused click adds 'beforenoteclick' to the view's log, 2 + 1 = 3. The panel hears nothing
  // of it and stays at 2.
  expect([log.length, inPanel.length]).toEqual([3, 2]);
  // Updating a record has to find its cells although another table row is drawn with them.
  grid.store.getAt(0).set('name', 'new');
  expect(view.getCell(0, 0).textContent).toBe('new');
});

test('the pointer comes into rows and leaves them, which is no matter of cells', async () => {
  const grid = makeGrid();
  const names = ['rowmouseover', 'rowmouseout', 'cellmouseover', 'cellmouseenter', 'rowmouseenter'];
  const log = listen(grid.view, [...names, 'itemmouseenter', 'itemmouseleave'], (_view, record) => record.id);
  await userEvent.hover(grid.view.getCell(0, 0));
  // Drops what coming into the first row has logged, so that the moves below stand alone.
  log.length = 0;
  await userEvent.hover(grid.view.getCell(0, 1));
  await userEvent.hover(grid.view.getCell(1, 1));
  // Moving from cell to cell within row 'a' logs nothing, even for the cell events listened to.
  // Going on to 'b' leaves the old row completely before the new one is entered.
  expect(log).toEqual(['rowmouseout a', 'itemmouseleave a', 'rowmouseover b', 'itemmouseenter b']);
});
