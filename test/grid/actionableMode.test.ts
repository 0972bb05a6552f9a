/*
 * Moves the focus between cells and the controls inside them, by keys and by pointer, and checks
 * where it ends up. Most steps are pairs of keys and the place expected after them, written like
 * "button in b do" for a control or "b do" for the cell itself. The pairs of one list build on
 * each other, since each starts where the last one left the focus. A small editor registered with
 * the grid shows how others can take cells over, and that it is suspended and resumed around every
 * redraw tried here.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { focusIn, press } from './focus';
import { listen, makeGrid, makeNumbers, makeStore, twoColumns } from './support';

/** Columns of which the last two have controls in them. */
const controls = () => [
  { text: 'Name', dataIndex: 'name', itemId: 'name', width: 60 },
  {
    text: 'Link',
    dataIndex: 'name',
    itemId: 'link',
    width: 90,
    renderer: (name: string) => `<a href="#">${name}</a><a href="#">more</a>`,
  },
  { text: 'Do', dataIndex: 'name', itemId: 'do', width: 60, renderer: () => '<button>do</button>' },
];

/** Takes the cells of one column, and has a text field in them. */
function makeEditor(grid: any, itemId: string) {
  // There is one field for all cells of the column. It is moved from cell to cell, so it can be in
  // one place only.
  const input = document.createElement('input');
  const log: string[] = [];
  const take = (position: any, name: string) => {
    if (position.column.itemId !== itemId) {
      // Declines the cell, and must do so before anything is logged or moved.
      return false;
    }
    log.push(`${name} ${position.record.id}`);
    // The edit before this one ends.
    input.closest('td')?.focus();
    position.getCell(true).append(input);
    return true;
  };
  grid.registerActionable({
    activateCell: (position: any) => take(position, 'edit'),
    deactivate: () => {
      log.push('done');
      input.remove();
    },
    suspend: () => void log.push('suspend'),
    resume: (position: any) => {
      const isTaken = take(position, 'resume');
      // After a redraw the editor has to focus its field itself. When a cell is activated it only
      // puts the field there, and the focus follows without its help.
      input.focus();
      return isTaken;
    },
  });
  return log;
}

test('the focus goes into cells and back by keys', async () => {
  const grid = makeGrid({ columns: controls() });
  const modes = listen(grid, ['actionablemodechange'], String);
  await userEvent.click(grid.view.getCell(1, 0));
  // Six tabs from the button in row c pass two links and a button in d, then the same in e, and so
  // reach the button in e. One more goes round to the first link in a. The first pair changes no
  // mode, as the name column has no controls.
  await press(grid, [
    // There is nothing to do in this one.
    ['{Enter}{F2}', 'b name'],
    ['{ArrowRight}{Enter}', 'a in b link'],
    ['{ArrowDown}', 'a in b link'],
    ['{Tab}{Tab}', 'button in b do'],
    ['{Tab}', 'a in c link'],
    ['{Shift>}{Tab}{Tab}{/Shift}', 'a in b link'],
    ['{Escape}{ArrowDown}', 'c link'],
    ['{F2}{F2}', 'c link'],
    ['{End}{F2}{Tab}{Tab}{Tab}{Tab}{Tab}{Tab}', 'button in e do'],
    ['{Tab}', 'a in a link'],
    ['{Shift>}{Tab}{/Shift}', 'button in e do'],
    // Tab leaves the rows.
    ['{Escape}{Tab}', 'Name'],
  ]);
  expect(modes.map((each) => each.split(' ')[1])).toEqual([
    'true',
    'false',
    'true',
    'false',
    'true',
    'false',
  ]);
  // After the mode has ended, every link must be out of the tab order again, or Tab would stop at
  // each of them instead of leaving the rows.
  expect(grid.view.el.dom.querySelectorAll('a:not([tabindex="-1"])').length).toBe(0);
});

test('Tab looks for controls further down than rows are drawn, and gives up some time', async () => {
  const store = makeNumbers(5000);
  const columns = [
    ...twoColumns(),
    {
      dataIndex: 'id',
      itemId: 'do',
      // Only the rows 1 and 100 have a button. The first Tab has to search 98 rows without any,
      // and the second finds nothing further, so the mode ends on the cell.
      renderer: (id: number) => (id === 1 || id === 100 ? '<button>do</button>' : ''),
    },
  ];
  const grid = makeGrid({ store, columns });
  grid.view.getNavigationModel().setPosition(0, 2);
  await press(grid, [
    ['{Enter}{Tab}', 'button in 100 do'],
    ['{Tab}', '100 do'],
    ['{ArrowDown}', '101 do'],
  ]);
  expect(grid.actionableMode).toBe(false);
  // A listener that returns false forbids leaving the row: the same Tab that ended the mode before
  // now leaves the focus on the button.
  grid.on('beforerowexit', () => false);
  await press(grid, [['{ArrowUp}{Enter}{Tab}', 'button in 100 do']]);
});

test('the pointer gets at controls without detours', async () => {
  const grid = makeGrid({ columns: controls() });
  // Counted at the view's element, so a click is only seen if it arrives at the button and bubbles
  // up from there.
  let clicks = 0;
  grid.view.el.dom.addEventListener('click', (event: any) => {
    clicks += event.target.matches('button') ? 1 : 0;
  });
  const [first, second] = grid.view.el.dom.querySelectorAll('button');
  await userEvent.click(first);
  expect([focusIn(grid), clicks, grid.getSelection()[0].id]).toEqual(['button in a do', 1, 'a']);
  await userEvent.click(second);
  expect([focusIn(grid), clicks]).toEqual(['button in b do', 2]);
  await userEvent.click(grid.view.getCell(3, 0));
  expect([focusIn(grid), grid.actionableMode, grid.getSelection()[0].id]).toEqual(['d name', false, 'd']);
});

test('a control that goes with its value leaves the focus to its cell', async () => {
  const renderer = (name: string) =>
    name === 'done' ? 'done' : `<button>first</button><button>${name}</button>`;
  const grid = makeGrid({ columns: [{ text: 'Do', dataIndex: 'name', itemId: 'do', renderer }] });
  const record = grid.store.getAt(1);
  grid.view.getNavigationModel().setPosition(1, 0);
  await press(grid, [['{Enter}{Tab}', 'button in b do']]);
  // The cell is drawn anew, and the button that had the focus is gone. The focus must be on the
  // one in the same position, which now reads "again".
  record.set('name', 'again');
  expect(document.activeElement?.textContent).toBe('again');
  // This time there is no control left to take the focus. That ArrowDown works afterwards shows
  // that it went to the cell and not to the document's body.
  record.set('name', 'done');
  await press(grid, [['{ArrowDown}', 'c do']]);
});

test('others take over cells, and keep them while rows are drawn anew', async () => {
  const grid = makeGrid();
  const log = makeEditor(grid, 'place');
  const { store, view } = grid;
  view.getNavigationModel().setPosition(1, 1);
  await press(grid, [['{Enter}', 'input in b place']]);
  expect(log.splice(0)).toEqual(['edit b']);
  // Three ways of replacing rows: all of them, in another order, and one record that its new name
  // moves. Each has to suspend and resume the editor exactly once, before the call returns.
  for (const act of [
    () => view.refreshView(),
    () => store.sort('name', 'DESC'),
    () => store.getById('b').set('name', 'z'),
  ]) {
    act();
    expect(focusIn(grid)).toBe('input in b place');
    expect(log.splice(0)).toEqual(['suspend', 'resume b']);
  }
  // Names are sorted downwards and b is now called z, so it comes first and e is the next row.
  await press(grid, [
    ['{Tab}', 'input in e place'],
    ['{Escape}', 'e place'],
  ]);
  expect(log).toEqual(['edit e', 'done']);
});

test('an edit that ends with the mode may move the row', async () => {
  const store = makeStore('abcde', { sorters: 'place' });
  const grid = makeGrid({ store });
  const modes = listen(grid, ['actionablemodechange'], String);
  makeEditor(grid, 'place');
  grid.view.getNavigationModel().setPosition(1, 1);
  await userEvent.keyboard('{Enter}');
  // Fires when Escape takes the focus from the field, in the middle of the change of mode. Place 9
  // sorts b behind e, so ArrowUp from its new position leads to e.
  document.activeElement?.addEventListener('focusout', () => store.getById('b').set('place', 9), {
    once: true,
  });
  await press(grid, [['{Escape}{ArrowUp}', 'e place']]);
  expect(modes).toEqual(['actionablemodechange true', 'actionablemodechange false']);
});

test('Enter tells the index among all columns, hidden ones too', async () => {
  const grid = makeGrid({ columns: [{ text: 'hidden', hidden: true }, ...twoColumns()] });
  const log = listen(grid.view, ['cellclick', 'celldblclick'], (_view, cell, index, record, _row, at) =>
    [cell.textContent, index, record.id, at].join(' '),
  );
  // The position counts visible columns only, so 1 is the second one shown. The events report 2
  // for it, because the hidden column in front is counted too.
  grid.view.getNavigationModel().setPosition(2, 1);
  await userEvent.keyboard('{Enter}');
  expect(log).toEqual(['cellclick 3 2 c 2', 'celldblclick 3 2 c 2']);
});
