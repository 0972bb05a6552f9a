/*
 * Moves columns between the locked and the normal half of a grid and compares the outcome with
 * short texts. The string from sides lists the columns with their widths, locked half first; a
 * grid without columns of its own starts as "name 60 place 60 | id 150 note 150". Columns move
 * through lock and unlock, the header menu, the mouse or a saved state. A move by lock or unlock
 * is checked at once, while hiding columns changes the halves only later, so those tests poll.
 * Each test makes its own grid.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { resumeLayouts, suspendLayouts } from '../../../src/core/lang';
import { drag } from '../../support/mouse';
import { listen, makeNumbers } from '../support';
import { columnOf, fourColumns, frame, makeSplit, seen, sides } from './support';

/** The header menu's own entries for the halves. */
function openMenu(column: any): string {
  const headerCt = column.getRootHeaderCt();
  headerCt.showMenuBy(null, column.el, column);
  // Hidden items are left out and disabled ones get "(off)", so a column of the normal half gives
  // "Unlock (off), Lock", and one that may not change sides an empty string. The menu stays open,
  // so that the test can click its items afterwards.
  return ['#unlockItem', '#lockItem']
    .map((id) => headerCt.menu.child(id))
    .filter((item) => !item.hidden)
    .map((item) => item.text + (item.disabled ? ' (off)' : ''))
    .join(', ');
}

test('columns change sides in one layout, and the rows stay', async () => {
  const grid = makeSplit({ store: makeNumbers(1000) });
  const log = listen(grid, ['lockcolumn', 'unlockcolumn'], (_panel, column) => column.itemId);
  grid.scrollBody.dom.scrollTop = 12_000;
  await frame();
  // Each step starts from the sides that the one before left. Without an index, a locked column
  // goes to the end of the locked half and an unlocked one to the front of the normal half; note
  // goes to index 1, between place and id. In the fourth step name is the only column left in the
  // normal half, so it stays there, and the log below has no entry for it.
  const steps: [() => void, string][] = [
    [() => grid.lock(columnOf(grid, 'id')), 'name 60 place 60 id 150 | note 150'],
    [() => grid.unlock(columnOf(grid, 'name')), 'place 60 id 150 | name 60 note 150'],
    [() => grid.lock(columnOf(grid, 'note'), 1), 'place 60 note 150 id 150 | name 60'],
    [() => grid.lock(columnOf(grid, 'name')), 'place 60 note 150 id 150 | name 60'],
    [() => grid.unlock(columnOf(grid, 'note'), 1), 'place 60 id 150 | name 60 note 150'],
  ];
  for (const [move, expected] of steps) {
    const before = grid.componentLayoutCounter;
    move();
    expect(sides(grid), String(move)).toBe(expected);
    // Leaving one half and entering the other must not cost a layout each.
    expect(grid.componentLayoutCounter - before).toBeLessThanOrEqual(1);
    expect(grid.scrollBody.dom.scrollTop).toBe(12_000);
  }
  expect(log.join(', ')).toBe('lockcolumn id, unlockcolumn name, lockcolumn note, unlockcolumn note');
});

test('the menu of a header offers the other side, and dragging leads there, too', async () => {
  const grid = makeSplit({
    width: 600,
    columns: [...fourColumns(), { itemId: 'fixed', text: 'Fixed', lockable: false }],
  });
  const column = (id: string) => columnOf(grid, id);
  expect(openMenu(column('id'))).toBe('Unlock (off), Lock');
  await userEvent.click(column('id').getRootHeaderCt().menu.child('#lockItem').el.dom);
  expect(sides(grid)).toBe('name 60 place 60 id 150 | note 150 fixed 100');
  expect(openMenu(column('place'))).toBe('Unlock, Lock (off)');
  await userEvent.click(column('place').getRootHeaderCt().menu.child('#unlockItem').el.dom);
  expect(sides(grid)).toBe('name 60 id 150 | place 60 note 150 fixed 100');
  expect(openMenu(column('fixed'))).toBe('');
  grid.normalGrid.headerCt.hideMenu();
  // Place spans about 210 to 270 pixels, behind name and id, so 180 to the left of it is near 60,
  // the seam between those two. Fixed, from about 420 on, is dropped over the locked half as well,
  // but stays where it was.
  await drag(column('place').el, -180, 0);
  expect(sides(grid)).toBe('name 60 place 60 id 150 | note 150 fixed 100');
  await drag(column('fixed').el, -280, 0);
  expect(sides(grid)).toBe('name 60 place 60 id 150 | note 150 fixed 100');
});

test.each([
  ['cellediting', true],
  ['cellediting', false],
  ['rowediting', true],
  ['rowediting', false],
])('what people type in a column goes along with it: %s, others locked %s', async (ptype, locked) => {
  const columns = fourColumns().map((column) => ({
    ...column,
    editor: 'textfield',
    locked: column.locked && locked,
  }));
  // With locked false no column asks for a locked half, so enableLocking has to.
  const grid = makeSplit({ columns, enableLocking: true, plugins: [ptype], width: 600 });
  const { store } = grid;
  const note = columnOf(grid, 'note');
  await userEvent.dblClick(grid.view.getCell(store.getAt(1), note));
  for (const way of ['lock', 'unlock']) {
    await userEvent.keyboard('x');
    grid[way](note);
    // Found through the focus, which the editor has to keep when its column moves, or the next x
    // would go elsewhere.
    const field = (document.activeElement as HTMLElement).closest('.w-form-item') as HTMLElement;
    const [at, over] = [field, note.el.dom].map((dom) => dom.getBoundingClientRect());
    expect([Math.round(at.left - over.left), Math.round(at.width - over.width)], way).toEqual([0, 0]);
  }
  await userEvent.keyboard('{Enter}');
  // One x was typed before each move, so both are saved only if the editor kept its text all the
  // way.
  expect(store.getAt(1).get('note')).toBe('xx');
});

test('the focus goes along with its column, and leaves no mark behind', async () => {
  const grid = makeSplit({
    columns: fourColumns().map((column) => ({ ...column, locked: false })),
    enableLocking: true,
    plugins: [{ ptype: 'rowexpander', rowBodyTpl: 'more' }],
  });
  const marked = () => [...grid.el.query('.w-grid-item-focused')].map((cell: any) => cell.textContent);
  await userEvent.click(grid.el.query('.w-grid-row-expander')[1]);
  grid.lock(columnOf(grid, 'id'));
  // One mark in the whole grid, and on the element that has the focus: a second one would be a
  // leftover in the half that the cell came from.
  expect([marked().length, document.activeElement?.matches('.w-grid-item-focused')]).toEqual([1, true]);
  await userEvent.click(grid.view.getCell(grid.store.getAt(2), columnOf(grid, 'place')));
  expect(marked()).toEqual(['3']);
});

test('a column that took a share of the width keeps what it had', () => {
  const columns = fourColumns();
  columns[2] = { ...columns[2], width: null, flex: 1 };
  const grid = makeSplit({ width: 500, columns });
  const width = columnOf(grid, 'id').getWidth();
  grid.lock(columnOf(grid, 'id'));
  expect(sides(grid)).toBe(`name 60 place 60 id ${width} | note 150`);
  grid.unlock(columnOf(grid, 'id'));
  // The move has replaced the flex by the measured width: back in its old half, the column doesn't
  // stretch again.
  expect([sides(grid), columnOf(grid, 'id').flex]).toEqual([`name 60 place 60 | id ${width} note 150`, null]);
});

test.each<[name: string, options: object, lockedWidth: number | null]>([
  ['side by side', {}, null],
  ['with a splitter', { split: true }, null],
  ['with a width of its own', { lockedGridConfig: { width: 90 } }, 90],
  ['as regions', { layout: 'border', split: true }, null],
])('a half without columns gives its room away and gets it back: %s', async (_name, options, lockedWidth) => {
  const grid = makeSplit({ store: makeNumbers(100), width: 400, ...options });
  const { lockedGrid, normalGrid } = grid;
  const start = lockedGrid.getWidth();
  // Of the 400 pixels more than 390 count as all, which leaves a little for borders.
  const shown = () =>
    [lockedGrid, normalGrid]
      .map((half) => (half.isVisible() ? (half.getWidth() > 390 ? 'all' : 'part') : 'none'))
      .join(' ');
  const splitter = grid.down('splitter');
  const hasSplitter = () => [!!splitter?.isVisible(), grid.hasCls('w-grid-locked-split')];
  if (lockedWidth) {
    expect(start).toBe(lockedWidth);
  }
  expect([shown(), hasSplitter()]).toEqual(['part part', [!!splitter, !!splitter]]);
  // These are the visible columns of the normal half. The halves follow such a change with a
  // delay, hence the polls, whereas unlock and lock further down are checked directly.
  for (const id of ['id', 'note']) {
    columnOf(grid, id).hide();
  }
  await expect.poll(shown).toBe('all none');
  expect(hasSplitter()).toEqual([false, false]);
  expect([lockedGrid.hasCls('w-grid-inner-locked'), seen(grid)[0]]).toEqual([false, '1']);
  columnOf(grid, 'id').show();
  await expect.poll(shown).toBe('part part');
  expect(lockedGrid.getWidth()).toBe(start);
  expect([lockedGrid.hasCls('w-grid-inner-locked'), seen(grid).slice(0, 2)]).toEqual([true, '1-']);
  grid.unlock(columnOf(grid, 'name'));
  grid.unlock(columnOf(grid, 'place'));
  // A locked half that has lost its columns holds no rows either, so locking name has to fill it
  // again, with as many as the normal half has.
  expect([shown(), hasSplitter(), lockedGrid.view.all.getCount()]).toEqual(['none all', [false, false], 0]);
  grid.lock(columnOf(grid, 'name'));
  expect([shown(), hasSplitter()]).toEqual(['part part', [!!splitter, !!splitter]]);
  expect(lockedGrid.view.all.getCount()).toBe(normalGrid.view.all.getCount());
});

test('the first column that is locked brings the locked half', () => {
  const columns = fourColumns()
    .filter(({ itemId }) => itemId !== 'place')
    .map((column) => ({ ...column, locked: false }));
  const grid = makeSplit({ store: makeNumbers(1000), columns, enableLocking: true });
  expect(grid.lockedGrid.isVisible()).toBe(false);
  grid.lock(columnOf(grid, 'name'));
  expect(sides(grid)).toBe('name 60 | id 150 note 150');
  expect(
    seen(grid)
      .split(' | ')
      .every((rows) => /^1-\d+$/.test(rows)),
  ).toBe(true);
  expect(grid.lockedGrid.getHeight()).toBe(grid.normalGrid.getHeight());
});

test('a locked half that comes back begins with the rows that are in sight', () => {
  const grid = makeSplit({
    store: makeNumbers(300),
    columns: fourColumns().filter(({ itemId }) => itemId !== 'place'),
    features: [{ ftype: 'grouping' }],
  });
  grid.store.group('place');
  const before = seen(grid);
  const name = columnOf(grid, 'name');
  grid.unlock(name);
  // Name is the only locked column here, so unlocking it takes the whole half away, and locking it
  // has to draw the rows anew.
  grid.lock(name);
  expect(seen(grid)).toBe(before);
});

test('many changes of columns have the halves follow once', async () => {
  const grid = makeSplit();
  const [name, place] = [columnOf(grid, 'name'), columnOf(grid, 'place')];
  // This suspends layouts beyond this one grid, so finally has to resume them even if an
  // expectation fails.
  suspendLayouts();
  try {
    name.hide();
    place.hide();
    expect(grid.lockedGrid.isVisible()).toBe(true);
  } finally {
    resumeLayouts(true);
  }
  await expect.poll(() => grid.lockedGrid.isVisible()).toBe(false);
  // Without a delay the half comes back as soon as name is shown, even while layouts are
  // suspended.
  grid.syncTaskDelay = 0;
  suspendLayouts();
  try {
    name.show();
    expect(grid.lockedGrid.isVisible()).toBe(true);
  } finally {
    resumeLayouts(true);
  }
});

test('saved columns come back to their sides, widths and places', () => {
  const grid = makeSplit({ width: 500 });
  grid.lock(columnOf(grid, 'note'), 0);
  grid.unlock(columnOf(grid, 'name'));
  columnOf(grid, 'place').setWidth(80);
  const expected = 'note 150 place 80 | name 60 id 150';
  expect(sides(grid)).toBe(expected);
  // structuredClone throws on functions, so the state has to be plain data, and the second grid
  // shares no object with the first one.
  const state = structuredClone(grid.getState());
  const next = makeSplit({ width: 500 });
  next.applyState(state);
  expect(sides(next)).toBe(expected);
});

test('saved columns come back to the other side out of their groups, and into them', () => {
  const columns = () => [
    { text: 'Name', dataIndex: 'name', itemId: 'name', stateId: 'name', width: 60, locked: true },
    { text: 'Place', dataIndex: 'place', itemId: 'place', stateId: 'place', width: 60, locked: true },
    {
      text: 'More',
      stateId: 'more',
      itemId: 'more',
      columns: [
        { text: 'Id', dataIndex: 'id', itemId: 'id', stateId: 'id', width: 70 },
        { text: 'Note', dataIndex: 'note', itemId: 'note', stateId: 'note', width: 80 },
      ],
    },
  ];
  const grid = makeSplit({ width: 500, columns: columns() });
  grid.lock(columnOf(grid, 'note'), 0);
  // The third argument is the group to go into, and the index counts within it: 1 is behind id, as
  // note has left the group already.
  grid.unlock(columnOf(grid, 'place'), 1, grid.down('#more'));
  const expected = 'note 80 name 60 | id 70 place 60';
  expect(sides(grid)).toBe(expected);
  const next = makeSplit({ width: 500, columns: columns() });
  next.applyState(structuredClone(grid.getState()));
  expect(sides(next)).toBe(expected);
  // The text from sides names no groups, so the owner is checked separately.
  expect(columnOf(next, 'place').ownerCt.itemId).toBe('more');
});

test('locked columns leave room for the others, and scroll where they have too little', () => {
  const grid = makeSplit({ width: 300 });
  grid.lock(columnOf(grid, 'id'));
  const { lockedGrid, normalGrid } = grid;
  const room = () => [lockedGrid, normalGrid].map(({ el }) => el.dom.offsetWidth);
  // The locked columns want 60 + 60 + 150 = 270 of the 300 pixels, which would leave 30. The
  // normal half gets 120 instead, and the locked headers are marked as too narrow. At 600 the 270
  // fit, and the mark goes.
  expect([room()[1], lockedGrid.headerCt.tooNarrow]).toEqual([120, true]);
  grid.setWidth(600);
  expect([room()[0], lockedGrid.headerCt.tooNarrow]).toEqual([270, false]);
  grid.setWidth(300);
  expect(room()[1]).toBe(120);
});
