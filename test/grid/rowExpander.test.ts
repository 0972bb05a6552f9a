/*
 * Checks rows that open to show a body below their cells, mostly with the rowexpander plugin and
 * in places with rowwidget. Tests open rows by marker, key, double click or toggleRow, then sort,
 * load, scroll or reconfigure the grid. The helper bodies turns what is visible into one string,
 * so a single comparison shows both which rows are open and what they hold. Several tests also log
 * expandbody and collapsebody, since an event too many is as wrong as a body left empty.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../src/grid/buffered/BufferedRenderer';
import { getActiveElement } from '../../src/dom/elementTabOrder';
import { listen, makeGrid, makeNumbers, makeStore, twoColumns } from './support';

/**
 * The plugin argument is merged into the default plugin config, while options replace whole
 * settings of the grid, such as its store. Record "b" of the default store gives the body "b 2".
 */
const makeExpander = (plugin: object = {}, options: object = {}) =>
  makeGrid({
    store: makeStore('abc'),
    plugins: [{ ptype: 'rowexpander', rowBodyTpl: ['<b>{name}</b>', ' {place}'], ...plugin }],
    ...options,
  });

/** What can be seen of the bodies, in the order of the rows; "-" for closed ones. */
const bodies = ({ view }: any): string =>
  view.all
    .slice()
    .map((item: HTMLElement) => item.querySelector('.w-grid-rowbody') as HTMLElement)
    .map((body: HTMLElement) => (body.checkVisibility() ? body.textContent : '-'))
    .join(', ');

/**
 * Looked up again at each use, because a refresh or a sort can put other elements in the place of
 * a row.
 */
const marker = ({ view }: any, row: number): HTMLElement =>
  view.getRow(row).querySelector('.w-grid-row-expander');

/**
 * Callbacks of an animation frame run before the browser paints; the timeout inside lets the
 * promise resolve after that, when handlers of the scroll event have run too.
 */
const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

test('rows open and close by their markers, whatever becomes of the rows meanwhile', async () => {
  const grid = makeExpander();
  const { store, view } = grid;
  const log = listen(
    view,
    ['expandbody', 'collapsebody'],
    (_item, record, body) => `${record.id} ${body.textContent}`,
  );
  expect(bodies(grid)).toBe('-, -, -');
  await userEvent.click(marker(grid, 1));
  expect([bodies(grid), grid.getSelection()]).toEqual(['-, b 2, -', []]);
  store.getAt(1).set('place', 7);
  store.sort('name', 'DESC');
  // Sorting gives c, b, a, and the new row in front makes it d, c, b, a. The open row b is now
  // third and shows its new place, 7.
  store.insert(0, { id: 'd', name: 'd' });
  expect(bodies(grid)).toBe('-, -, b 7, -');
  view.refresh();
  await userEvent.click(marker(grid, 2));
  // One entry for opening and one for closing: the update, the sort, the insertion and the refresh
  // in between fired neither event.
  expect([bodies(grid), log]).toEqual(['-, -, -, -', ['expandbody b b 2', 'collapsebody b b 7']]);
  // Both clicks of the pair toggle the row, so it ends closed; the double click must not toggle it
  // a third time.
  await userEvent.dblClick(marker(grid, 0));
  expect(bodies(grid)).toBe('-, -, -, -');
  await userEvent.dblClick(view.getCell(0, 1));
  expect(bodies(grid)).toBe('d , -, -, -');
  // What is in the body has double clicks of its own, and so do cells that can be edited.
  await userEvent.dblClick(view.el.dom.querySelector('.w-grid-rowbody b'));
  expect(bodies(grid)).toBe('d , -, -, -');
});

test('a double click that begins an edit leaves the row closed', async () => {
  const [name, place] = twoColumns();
  const grid = makeExpander({}, { columns: [name, { ...place, editor: 'textfield' }] });
  grid.addPlugin('cellediting');
  // Column 0 holds the markers, so cell 2 is the place, the one with an editor.
  await userEvent.dblClick(grid.view.getCell(0, 2));
  expect([bodies(grid), grid.editingPlugin.editing]).toEqual(['-, -, -', true]);
});

test('listeners fill open bodies again after each load, once', async () => {
  const data = [{ id: 'a' }, { id: 'b' }, { id: 'c' }];
  const proxy = { type: 'memory', enablePaging: true, data };
  const grid = makeExpander({ rowBodyTpl: null }, { store: { fields: ['name'], pageSize: 2, proxy } });
  const filled: string[] = [];
  grid.view.on('expandbody', (_item: any, record: any, body: HTMLElement) => {
    filled.push(record.id);
    // Text is appended, not set, so a second call for the same body would show up as "of bof b".
    (body.querySelector('.w-grid-rowbody') as HTMLElement).textContent += `of ${record.id}`;
  });
  await new Promise((done) => grid.store.load({ callback: done }));
  grid.findPlugin('rowexpander').toggleRow(1, grid.store.getAt(1));
  for (const options of [{}, { keepsChanges: true }]) {
    await new Promise((done) => grid.store.reload({ ...options, callback: done }));
    expect(bodies(grid)).toBe('-, of b');
  }
  for (const page of [1, 2, 1]) {
    await new Promise((done) => grid.store.loadPage(page, { callback: done }));
  }
  // Five calls: one for the toggle, two for the reloads and two for the visits to page 1. Page 2
  // holds just "c" and adds none, yet "b" is open again afterwards.
  expect([bodies(grid), filled.join('')]).toEqual(['-, of b', 'bbbbb']);
});

test('keys open and close the row that has the focus', async () => {
  const grid = makeExpander({ selectRowOnExpand: true });
  await userEvent.click(grid.view.getCell(0, 2));
  const press = async (keys: string) => {
    await userEvent.keyboard(keys);
    return bodies(grid);
  };
  expect(await press('{NumpadSubtract}')).toBe('-, -, -');
  expect(await press('{ArrowDown}{NumpadAdd}')).toBe('-, b 2, -');
  expect(await press('{NumpadAdd}')).toBe('-, b 2, -');
  expect(await press('{NumpadSubtract}')).toBe('-, -, -');
  // Home goes to the marker cell within row b, the arrow to the one below, and the space opens row
  // c. With selectRowOnExpand this selects it as well.
  expect(await press('{Home}{ArrowDown} ')).toBe('-, -, c 3');
  expect(grid.getSelection()[0].id).toBe('c');
});

test('the markers stand in front of all columns, also of new ones and of check boxes', () => {
  const columns = ({ headerCt }: any) =>
    headerCt.getVisibleGridColumns().map(({ wtype, text }: any) => text || wtype);
  const features: any[] = [];
  const grid = makeExpander({}, { selModel: 'checkboxmodel', features });
  // The first two columns are the markers and the check boxes. The caller's features array must
  // stay empty, whatever the plugin needs for itself.
  expect([columns(grid).slice(2), features]).toEqual([['Name', 'Place'], []]);
  grid.reconfigure(makeStore('xy'), twoColumns().slice(1));
  // Markers, check boxes and Place, the one column that slice(1) leaves.
  expect(columns(grid).length).toBe(3);
  expect(grid.headerCt.getVisibleGridColumns()[0]).toBe(grid.findPlugin('rowexpander').expanderColumn);
  grid.findPlugin('rowexpander').toggleRow(1, grid.store.getAt(1));
  expect(bodies(grid)).toBe('-, y 25');
});

test('an open row can be seen as a whole, and stays open out of sight', async () => {
  const grid = makeExpander(
    { rowBodyTpl: '<div style="height:60px">{name}</div>' },
    { store: makeNumbers(500) },
  );
  const { view, store } = grid;
  const { dom } = view.el;
  const before = dom.scrollHeight;
  // Rows count as 24 pixels high, so a view of 250 pixels shows 10 whole rows. Opening the last of
  // them, index 9, puts its body below the edge unless the view scrolls.
  const visible = Math.floor(dom.clientHeight / 24);
  grid.findPlugin('rowexpander').toggleRow(visible - 1, store.getAt(visible - 1));
  const body = () =>
    view
      .getNode(store.getAt(visible - 1))
      ?.querySelector('.w-grid-rowbody')
      .getBoundingClientRect();
  expect(Math.round(body().bottom)).toBeLessThanOrEqual(Math.round(dom.getBoundingClientRect().bottom));
  expect(dom.scrollHeight).toBeGreaterThan(before + 50);
  dom.scrollTop = 8000;
  await frame();
  // At 8000 pixels the rows around index 330 are shown; the open one is no longer rendered, and
  // getNode finds nothing for it.
  expect(body()).toBeUndefined();
  dom.scrollTop = 0;
  await frame();
  expect(body().height).toBeGreaterThan(60);
  // The browser cuts this down to the largest possible offset. The last row must then end exactly
  // at the lower edge, which fails if the height of the open row is left out of the scroll range.
  dom.scrollTop = 1e6;
  await frame();
  expect(view.all.last(true).textContent).toContain('500');
  expect(Math.round(view.all.last(true).getBoundingClientRect().bottom)).toBe(
    Math.round(dom.getBoundingClientRect().top + dom.clientHeight),
  );
});

test('in actionable mode Tab leads from the cells into the open body, and on to the next row', async () => {
  const grid = makeExpander({ rowBodyTpl: '<a href="#{name}">{name}</a> <a href="#{place}">{place}</a>' });
  const { view } = grid;
  grid.findPlugin('rowexpander').toggleRow(0, grid.store.getAt(0));
  view.getNavigationModel().setPosition(0, 0);
  const press = async (keys: string) => {
    await userEvent.keyboard(keys);
    const active = getActiveElement();
    // Links are told by their text. Markers have none, so they are told by the id of their record
    // and their class.
    return (
      active.textContent || `${view.getRecord(active.closest(view.itemSelector)).id} ${active.className}`
    );
  };
  expect(await press('{F2}')).toBe('a w-grid-row-expander');
  expect(await press('{Tab}')).toBe('a');
  expect(await press('{Tab}')).toBe('1');
  expect(await press('{Shift>}{Tab}{/Shift}')).toBe('a');
  expect(await press('{Shift>}{Tab}{/Shift}')).toBe('a w-grid-row-expander');
  expect(await press('{Tab}{Tab}{Tab}')).toBe('b w-grid-row-expander');
  // The space opens row b from its marker, and Tab then enters the body that has just appeared.
  expect(await press(' {Tab}')).toBe('b');
});

test('a half with nothing but the markers has no room for the bodies', () => {
  const columns = twoColumns().map((column, index) => ({ ...column, locked: !index }));
  const grid = makeExpander({}, { columns });
  grid.down('#name').hide();
  const { view } = grid.lockedGrid;
  view.ownerGrid.findPlugin('rowexpander').toggleRow(1, grid.store.getAt(1));
  expect(view.el.dom.scrollWidth).toBe(view.el.dom.clientWidth);
});

test.each(['rowexpander', 'rowwidget'])('rows stay open when they are loaded anew (%s)', async (ptype) => {
  const widget = { wtype: 'component', bind: '{record.name}', defaultBindProperty: 'html' };
  const grid = makeExpander({ ptype, widget });
  const open = () => grid.view.el.dom.querySelectorAll('.w-grid-item:not(.w-grid-row-collapsed)').length;
  await userEvent.click(marker(grid, 1));
  grid.store.loadData([
    { id: 'c', name: 'c' },
    { id: 'b', name: 'new' },
  ]);
  // The open state goes with the id: "b" is a new record with a new name but still open. The
  // template leaves a blank where the place is absent, hence the trim.
  expect([bodies(grid).trim(), open()]).toEqual(['-, new', 1]);
  await userEvent.click(marker(grid, 1));
  grid.store.loadData([{ id: 'b', name: 'b' }]);
  expect([bodies(grid), open()]).toEqual(['-', 0]);
});

test.each([
  ['rowexpander', false],
  ['rowwidget', false],
  ['rowexpander', true],
  ['rowwidget', true],
])('rows that come back open are filled like others (%s, locked: %s)', (ptype, enableLocking) => {
  const pages = ['ab', 'cd'].map((names) => [...names].map((name) => ({ id: name, name })));
  const grid = makeExpander(
    { ptype, widget: { wtype: 'component' } },
    { enableLocking, columns: twoColumns() },
  );
  const filled: string[] = [];
  grid.view.on('expandbody', (_item: any, record: any, body: HTMLElement, widget: any) => {
    filled.push(record.id);
    // Only rowwidget hands over a component; without one the body element itself is filled.
    if (widget) {
      widget.setHtml(`of ${record.id}`);
    } else {
      (body.querySelector('.w-grid-rowbody') as HTMLElement).textContent = `of ${record.id}`;
    }
  });
  const view = grid.normalGrid?.view ?? grid.view;
  const show = (page: number) => {
    grid.store.loadData(pages[page]);
    return bodies({ view });
  };
  const open = (row: number) => grid.findPlugin(ptype).toggleRow(row, grid.store.getAt(row));
  show(0);
  open(0);
  show(1);
  open(1);
  // The entries are evaluated from left to right, so this loads the pages 0, 1 and 0 in turn.
  // Neither "a" nor "d" is opened by hand again.
  expect([show(0), show(1), show(0)]).toEqual(['of a, -', '-, of d', 'of a, -']);
  view.refresh();
  // Two letters come from the toggles and three from the loads above. The refresh adds none, nor
  // does a second half when columns are locked.
  expect(filled.join('')).toBe('adada');
});
