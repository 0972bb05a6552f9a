/*
 * Checks how drawn rows follow their records: edits of single cells, redrawn rows, and records
 * that come and go. `dirty` and `stripes` turn marks in the document into short strings, to be
 * compared beside the texts of the rows. Several tests keep an element from before a change and
 * look at it afterwards, which shows that it was updated in place and not replaced.
 */
import { expect, test } from 'vitest';
import { listen, makeGrid, makeStore, rows, twoColumns } from './support';

/**
 * A "?" follows the text of a marked cell that lacks `aria-describedby`, so an expected text
 * without it also proves that the attribute is there.
 */
const dirty = ({ view }: any): string =>
  [...view.el.dom.querySelectorAll('.w-grid-dirty-cell')]
    .map((cell) => `${cell.textContent}${cell.hasAttribute('aria-describedby') ? '' : '?'}`)
    .join(' ');

const stripes = ({ view }: any): string =>
  view.all
    .slice()
    .map((item: Element) => (item.classList.contains('w-grid-item-alt') ? 'x' : '.'))
    .join('');

test('an edit changes its cell alone and marks it, until the record is committed', () => {
  const grid = makeGrid();
  const { view, store } = grid;
  const record = store.getAt(1);
  const [name, place] = view.getRow(1).cells;
  const text = name.firstElementChild.firstChild;
  const log = listen(view, ['beforeitemupdate', 'itemupdate'], ({ id }, index) => `${id} ${index}`);
  record.set('name', '<b>');
  expect([rows(grid), dirty(grid)]).toEqual(['a 1, <b> 2, c 3, d 4, e 5', '<b>']);
  // Even the text node is the same one, so the edit wrote a new value into it and left the
  // elements around it alone.
  expect([view.getRow(1).cells[0] === name, name.firstElementChild.firstChild === text]).toEqual([
    true,
    true,
  ]);
  expect(log).toEqual(['beforeitemupdate b 1', 'itemupdate b 1']);
  // Back at the value from before the edit, the field counts as unchanged and its mark goes
  // without a commit.
  record.set('name', 'b');
  expect(dirty(grid)).toBe('');
  record.set('place', null);
  // An empty value is drawn as a no-break space, and the mark applies to it too.
  expect([place.textContent, dirty(grid)]).toEqual(['\u00a0', '\u00a0']);
  record.set('place', 7);
  record.commit();
  expect([rows(grid).slice(0, 8), dirty(grid)]).toEqual(['a 1, b 7', '']);
});

test.each([
  ['one that reads the value alone draws when its field changes', (value: string) => `${value}.`, 1, 2],
  ['one that may read the record draws at any change', (value: string, _cell: any) => `${value}.`, 2, 3],
])('a renderer: %s', (_name, renderer, afterOther, afterOwn) => {
  // Counts the calls through a wrapper. A function with rest parameters has a `length` of 0, so
  // the wrapper is given that of the real renderer, by which the grid tells whether the record may
  // be read.
  let count = 0;
  const grid = makeGrid({
    store: makeStore('a'),
    columns: [
      {
        text: 'a',
        dataIndex: 'name',
        renderer: Object.defineProperty(
          (...args: any[]) => {
            count++;
            return (renderer as any)(...args);
          },
          'length',
          { value: renderer.length },
        ) as any,
      },
      { text: 'b', dataIndex: 'place' },
    ],
  });
  const record = grid.store.getAt(0);
  record.set('place', 2);
  // The first drawing is one call. The change of place adds a second one just for the renderer
  // with two parameters, and the change of name then adds one for both.
  expect([count, rows(grid)]).toEqual([afterOther, 'a. 2']);
  record.set('name', 'x');
  expect([count, rows(grid)]).toEqual([afterOwn, 'x. 2']);
});

test('an updated row forgets the attributes of its old values, and keeps its state', () => {
  const grid = makeGrid({
    columns: [
      {
        text: 'a',
        dataIndex: 'name',
        renderer(value, cell, record) {
          if (record.get('place') === 1) {
            cell.tdAttr = 'data-qtip="old"';
            cell.tdCls = 'old';
          }
          return `<a href="#">${value}</a>`;
        },
      },
    ],
  });
  const { view, store } = grid;
  const [cell] = view.getRow(0).cells;
  grid.getSelectionModel().select(0);
  // From now on the renderer sets neither the attribute nor the class, so whatever it set for the
  // place of 1 has to be taken off the same cell.
  store.getAt(0).set('place', 9);
  expect([cell.getAttribute('data-qtip'), cell.classList.contains('old'), cell.isConnected]).toEqual([
    null,
    false,
    true,
  ]);
  expect([rows(grid).slice(0, 2), view.getRow(0).getAttribute('aria-selected')]).toEqual(['a*', 'true']);
  // The link was drawn anew, and must again be out of the tab order.
  expect(cell.querySelector('a').tabIndex).toBe(-1);
});

test('columns can update their cells in their own way, or not at all', () => {
  const grid = makeGrid({
    columns: [
      { text: 'a', dataIndex: 'name', preventUpdate: true },
      {
        text: 'b',
        dataIndex: 'place',
        updater: (cell, value) => {
          cell.title = value;
        },
      },
    ],
  });
  grid.store.getAt(0).set({ name: 'x', place: 9 });
  // The name keeps its old text, and the updater sets a title but no text. Both cells are marked
  // as changed nevertheless.
  expect([rows(grid).slice(0, 3), dirty(grid), grid.view.getCell(0, 1).title]).toEqual(['a 1', 'a 1', '9']);
});

test('changed cells stand out for a while', async () => {
  const grid = makeGrid({ viewConfig: { highlightClass: 'hl', unhighlightDelay: 20 } });
  const cell = grid.view.getCell(0, 0);
  grid.store.getAt(0).set('name', 'x');
  expect(cell.classList.contains('hl')).toBe(true);
  await expect.poll(() => cell.classList.contains('hl')).toBe(false);
});

test('rows come and go, and the stripes stay right', () => {
  const grid = makeGrid({ store: makeStore('abcd') });
  const { store, view } = grid;
  const log = listen(
    view,
    ['itemadd', 'itemremove'],
    (records, index) => records.map(({ id }: any) => id) + index,
  );
  const refreshes = listen(view, ['refresh']);
  store.insert(1, [{ id: 'x', name: 'x' }]);
  store.remove(store.getById('a'));
  // The new x has no place, hence the no-break space. With a gone it moves up to index 0, and the
  // stripes are counted from there.
  expect([rows(grid), stripes(grid)]).toEqual(['x \u00a0, b 2, c 3, d 4', '.x.x']);
  expect(view.all.slice().map((item: Element) => item.getAttribute('data-recordIndex'))).toEqual([
    '0',
    '1',
    '2',
    '3',
  ]);
  expect(log).toEqual(['itemadd x1', 'itemremove a0']);
  expect(refreshes).toEqual([]);
  store.removeAll();
  store.add({ id: 'y', name: 'y', place: 1 });
  expect(rows(grid)).toBe('y 1');
  store.loadData([{ id: 'z', name: 'z', place: 2 }]);
  // Nodes of records that are gone must leave the map too, or its size would exceed the one row.
  expect([rows(grid), view.itemNodes.size]).toEqual(['z 2', 1]);
  store.filter('name', 'nothing');
  expect([rows(grid), view.itemNodes.size]).toEqual(['', 0]);
});

test('a whole row is drawn anew when asked, or when it has classes of its own', () => {
  const grid = makeGrid({
    viewConfig: { getRowClass: (record: any) => `place-${record.get('place')}` },
    columns: twoColumns(),
  });
  const { view, store } = grid;
  const row = view.getRow(0);
  store.getAt(0).set('place', 8);
  expect(row.className).toBe('place-8 w-grid-row');
  // Writing to `data` directly goes past `set`, so the view isn't told and shows the name after
  // `refreshNode` alone.
  store.getAt(0).data.name = 'quiet';
  view.refreshNode(0);
  expect([rows(grid).slice(0, 7), view.getRow(0) === row]).toEqual(['quiet 8', true]);
});
