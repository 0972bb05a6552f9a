/*
 * Checks the menu that opens from column headers: what it lists, how it sorts, hides and shows
 * columns, and how pointer, keys and listeners open it or keep it closed. `entries` writes a menu
 * with its submenus as one string, so a comparison covers order, ticks and disabled entries at
 * once. `open` and `unfold` act as a user would, while `showMenuBy` shows the menu directly where
 * the way to it doesn't matter.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { HeaderContainer } from '../../src';
import { headers, listen, makeGrid, rows, twoColumns } from './support';

/**
 * `more` changes the last column alone. Its `menuText` is what the list shows, while `find` still
 * needs the header text "d".
 */
const columns = (more: object = {}) => [
  { text: 'a', dataIndex: 'name' },
  {
    text: 'G',
    columns: [
      { text: 'b', dataIndex: 'place' },
      { text: 'c', dataIndex: 'note', hidden: true },
    ],
  },
  { text: 'd', menuText: 'The d', dataIndex: 'id', ...more },
];

const find = ({ headerCt }: any, name: string) => headerCt.down(`gridcolumn[text=${name}]`);

/** A menu's entries: checked ones with a plus, disabled ones in round brackets, lists below them in square ones. */
const entries = (menu: any): string =>
  menu.items.items
    .map((item: any) => {
      const name = item.is('menuseparator') ? '-' : item.text;
      // An exclamation mark means that the tick can't be changed though the entry itself is
      // enabled: "+G![b (+c)]" is a group whose list can still be opened.
      const text = (item.checked ? '+' : '') + name + (item.checkChangeDisabled ? '!' : '');
      return (item.disabled ? `(${text})` : text) + (item.menu ? `[${entries(item.menu)}]` : '');
    })
    .join(' ');

const item = ({ headerCt }: any, text: string) => headerCt.getMenu().down(`menuitem[text=${text}]`);

async function open(grid: any, name: string): Promise<void> {
  await userEvent.hover(find(grid, name).textEl.dom);
  await userEvent.click(find(grid, name).triggerEl.dom);
}

/** Waits for the list that an item of the menu opens when the pointer is over it. */
async function unfold(grid: any, text: string): Promise<void> {
  await userEvent.hover(item(grid, text).el.dom);
  // Polls because the list needn't be there as soon as the pointer is.
  await expect.poll(() => item(grid, text).menu.isVisible()).toBe(true);
}

/**
 * Reads the property instead of calling `getMenu`, which would create a menu; before the first
 * opening this gives false.
 */
const isOpen = ({ headerCt }: any): boolean => !!headerCt.menu?.isVisible();

test('the menu sorts by its column, and shows and hides all of them', async () => {
  const grid = makeGrid({ columns: columns(), width: 500 });
  const { headerCt } = grid;
  const created = listen(grid, ['headermenucreate'], (panel, menu, container) =>
    String(panel === grid && menu === headerCt.menu && container === headerCt),
  );
  await open(grid, 'd');
  expect(entries(headerCt.menu)).toBe('Sort Ascending Sort Descending - Columns[+a +G[+b c] +The d]');
  expect([created, find(grid, 'd').titleEl.hasCls('w-column-header-open')]).toEqual([
    ['headermenucreate true'],
    true,
  ]);
  // A precision of 0 allows for less than half a pixel between the menu and the trigger.
  expect(headerCt.menu.getY()).toBeCloseTo(find(grid, 'd').triggerEl.getRegion().bottom, 0);
  await userEvent.click(item(grid, 'Sort Descending').el.dom);
  expect([isOpen(grid), rows(grid).slice(0, 5), find(grid, 'd').activeMenu]).toEqual([false, 'e 5 e', false]);

  await open(grid, 'a');
  await unfold(grid, 'Columns');
  await userEvent.click(item(grid, 'The d').el.dom);
  expect(headers(grid)).toBe('a 100, b 100');
  await unfold(grid, 'G');
  await userEvent.click(item(grid, 'c').el.dom);
  // By now c is shown, so b can be hidden without leaving the group empty. Ticks don't close the
  // menu, unlike the sort entries.
  await userEvent.click(item(grid, 'b').el.dom);
  expect([headers(grid), isOpen(grid)]).toEqual(['a 100, c 100', true]);
  // The columns that others show or hide are in the list as well.
  find(grid, 'a').hide();
  // With a, b and d hidden, c is the last visible column. Its entry is disabled and its group
  // can't be unticked, until showing d frees both.
  await expect.poll(() => entries(headerCt.getHeaderMenu())).toBe('a +G![b (+c)] The d');
  find(grid, 'd').show();
  await expect.poll(() => entries(headerCt.getHeaderMenu())).toBe('a +G[b +c] +The d');
});

test('the way to the menu opens and closes it', async () => {
  const grid = makeGrid();
  const { headerCt } = grid;
  const states: unknown[] = [];
  // Notes whether the menu is open, then for Name and Place whether it belongs to them.
  const note = () =>
    states.push([isOpen(grid), ...grid.getColumns().map(({ activeMenu }: any) => !!activeMenu)]);
  for (const name of ['Name', 'Name', 'Name', 'Place']) {
    await open(grid, name);
    note();
  }
  // `splice(0)` hands over the states and empties the array, so the check at the end sees a single
  // new one. The trigger of the same column closes the menu, that of another moves it there.
  expect(states.splice(0)).toEqual([
    [true, true, false],
    [false, false, false],
    [true, true, false],
    [true, false, true],
  ]);
  await userEvent.keyboard('{Escape}');
  find(grid, 'Name').focus();
  await userEvent.keyboard('{ArrowDown}');
  expect(document.activeElement).toBe(item(grid, 'Sort Ascending').getFocusEl().dom);
  // It has the focus now, and closes all the same.
  await userEvent.click(find(grid, 'Name').triggerEl.dom);
  expect([isOpen(grid), find(grid, 'Name').containsFocus]).toEqual([false, true]);
  // The first arrow opens the menu on "Sort Ascending", the second goes down to "Sort Descending",
  // and Enter chooses it, which returns the focus to the header.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect([isOpen(grid), rows(grid).slice(0, 3), find(grid, 'Name').containsFocus]).toEqual([
    false,
    'e 5',
    true,
  ]);
  headerCt.showMenuBy(null, find(grid, 'Name').el, find(grid, 'Name'));
  // Unlike a click on the trigger, a direct call doesn't toggle; the menu passes from Name to
  // Place.
  headerCt.showMenuBy(null, find(grid, 'Place').el, find(grid, 'Place'));
  note();
  expect(states).toEqual([[true, false, true]]);
});

// Entries that don't apply to one column are disabled or left out, whereas settings of the panel
// remove a whole part together with its separator. The last case keeps d alone, which therefore
// can't be hidden.
test.each<[string, object, string]>([
  ['all columns', { columns: columns() }, 'Sort Ascending Sort Descending - Columns[+a +G[+b c] +The d]'],
  [
    'one that is not sortable',
    { columns: columns({ sortable: false }) },
    '(Sort Ascending) (Sort Descending) - Columns[+a +G[+b c] +The d]',
  ],
  [
    'one that is not hideable',
    { columns: columns({ hideable: false }) },
    'Sort Ascending Sort Descending - Columns[+a +G[+b c]]',
  ],
  [
    'panels that are not sorted',
    { columns: columns(), sortableColumns: false },
    'Columns[+a +G[+b c] +The d]',
  ],
  [
    'panels whose columns stay',
    { columns: columns(), enableColumnHide: false },
    'Sort Ascending Sort Descending',
  ],
  ['the only column', { columns: columns().slice(2) }, 'Sort Ascending Sort Descending - Columns[(+The d)]'],
])('the menu of %s', (_name, options, expected) => {
  const grid = makeGrid(options);
  grid.headerCt.showMenuBy(null, find(grid, 'd').el, find(grid, 'd'));
  expect(entries(grid.headerCt.menu)).toBe(expected);
});

test('columns that come and go change the list, and what others add stays', () => {
  const grid = makeGrid();
  const { headerCt } = grid;
  // Keeps the original method and calls it with the container as `this`, so the added entry
  // follows the standard ones and must survive each change of the list.
  const getMenuItems = headerCt.getMenuItems;
  headerCt.getMenuItems = function (this: any) {
    return [...getMenuItems.call(this), { text: 'More' }];
  };
  const show = () => {
    headerCt.showMenuBy(null, headerCt.el, headerCt.items.getAt(0));
    return entries(headerCt.menu);
  };
  expect(show()).toBe('Sort Ascending Sort Descending - Columns[+Name +Place] More');
  headerCt.add({ text: 'Id', dataIndex: 'id' });
  expect(show()).toBe('Sort Ascending Sort Descending - Columns[+Name +Place +Id] More');
  headerCt.remove(0);
  expect(show()).toBe('Sort Ascending Sort Descending - Columns[+Place +Id] More');
  expect(headerCt.getMenuItemForHeader(headerCt.menu, find(grid, 'Id')).text).toBe('Id');
});

test('listeners can keep the menu closed', async () => {
  const grid = makeGrid();
  const [name, place] = grid.getColumns();
  const no = () => false;
  name.on('headertriggerclick', no);
  await open(grid, 'Name');
  // `single` removes the listener after one call, so the later click on Place gets as far as
  // `beforeshow`.
  grid.headerCt.on('headertriggerclick', no, null, { single: true });
  await open(grid, 'Place');
  // A refused trigger click ends before a menu is even created.
  expect(grid.headerCt.menu).toBeUndefined();
  grid.headerCt.getMenu().on('beforeshow', no);
  await open(grid, 'Place');
  // A refusal at `beforeshow` must not leave the column marked as the owner of an open menu.
  expect([isOpen(grid), place.activeMenu, place.titleEl.hasCls('w-column-header-open')]).toEqual([
    false,
    false,
    false,
  ]);
});

test('columns can be chosen before there is anything to be seen of them', () => {
  // The container is never rendered here, so the tick has to hide the column without any elements.
  // Destroying the container also clears its menu.
  const headerCt: any = new HeaderContainer({ items: twoColumns() });
  const [name] = headerCt.items.items;
  headerCt.getMenu().down('menucheckitem').setChecked(false);
  expect(name.hidden).toBe(true);
  headerCt.destroy();
  expect(headerCt.menu).toBe(null);
});
