/*
 * Clicks and types on the icons of an action column in a real browser and checks which handler
 * runs, with which arguments, and how the icons look. Grids come from one helper that puts a name
 * column before the actions, so the icons are in column 1. Small readers turn the icons into
 * elements or into a string with one character per row. Further tests cover disabling by column,
 * by cell and through shared actions, and how values of records end up in attributes.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Action, type ActionItem, Container } from '../../src';
import { listen, makeGrid, makeStore } from './support';

/**
 * The column's settings and the grid's options are spread last, so a test can replace any default,
 * the columns included.
 */
const makeActions = (column: object, options: object = {}) =>
  makeGrid({
    columns: [
      { text: 'Name', dataIndex: 'name' },
      { wtype: 'actioncolumn', itemId: 'actions', width: 120, ...column },
    ],
    ...options,
  });

/** The icons with an index, one for each row. */
const icons = ({ view }: any, index = 0): HTMLElement[] => [
  ...view.el.dom.querySelectorAll(`.w-action-col-${index}`),
];

/**
 * Gives "x" for an enabled icon and "-" for a disabled one, in the order of rows: "x-x-" means
 * that the second and fourth are disabled.
 */
const disabled = (grid: any, index = 0) =>
  icons(grid, index)
    .map(({ classList }) => (classList.contains('w-item-disabled') ? '-' : 'x'))
    .join('');

test('icons call their handlers by click, Enter and Space, without selecting the row', async () => {
  const log: string[] = [];
  const handler =
    (name: string) =>
    (view: any, rowIndex: number, columnIndex: number, item: ActionItem, event: any, record: any, row: any) =>
      log.push(
        [name, rowIndex, columnIndex, item.iconCls, event.type, record.id, view.getRow(record) === row].join(
          ' ',
        ),
      );
  // The column's handler serves items that have none of their own, here the first one. The second
  // item's handler takes its place instead of running in addition.
  const grid = makeActions({
    handler: handler('column'),
    renderer: (_value: unknown, _cell: unknown, record: any) => `<b>${record.id}</b>`,
    items: [{ iconCls: 'one' }, { iconCls: 'two', handler: handler('own') }],
  });
  const clicks = listen(grid.down('#actions'), ['click']);
  expect(grid.view.getCell(0, 1).textContent).toBe('a');
  await userEvent.click(icons(grid, 0)[1] as HTMLElement);
  await userEvent.click(icons(grid, 1)[2] as HTMLElement);
  // Taking the entries out empties the log, so that what follows sees only calls made by keys.
  expect([log.splice(0), grid.getSelection(), clicks.length]).toEqual([
    ['column 1 1 one click b true', 'own 2 1 two click c true'],
    [],
    2,
  ]);
  // With two icons Enter on the cell leads to them.
  await userEvent.keyboard('{Enter}');
  expect([log, grid.actionableMode ?? grid.view.actionableMode]).toEqual([[], true]);
  // The last click was in row c. Enter has moved the focus to its first icon without calling
  // anything, Tab goes on to the second, and Enter there calls that item's own handler.
  await userEvent.keyboard('{Tab}{Enter}');
  expect(log).toEqual(['own 2 1 two keydown c true']);
  grid.destroy();

  const single = makeActions({ icon: 'data:,', handler: handler('only') });
  await userEvent.click(single.view.getCell(0, 0));
  await userEvent.keyboard('{ArrowRight} ');
  // The first entry is still the one from the grid before. This item has no iconCls, and joining
  // an undefined value gives an empty text, hence the two spaces.
  expect(log.slice(1)).toEqual(['only 0 1  keydown a true']);
  expect(icons(single)[0]?.tagName).toBe('IMG');
});

test('below a closed group, the index that an icon tells is that of its record in the store', async () => {
  const indexes: unknown[] = [];
  const grid = makeActions(
    { items: [{ iconCls: 'one', handler: (_view: unknown, index: number) => indexes.push(index) }] },
    {
      store: makeStore('', { groupField: 'name', data: [{ name: 'a' }, { name: 'a' }, { name: 'b' }] }),
      features: [{ ftype: 'grouping' }],
    },
  );
  // Closing the group hides the two records named a. The last icon belongs to b, whose index in
  // the store is still 2, however few rows are drawn above it.
  grid.view.findFeature('grouping').collapse('a');
  await userEvent.click(icons(grid).at(-1) as HTMLElement);
  expect(indexes).toEqual([2]);
});

test.each([1, 2])(
  'an icon begins the edit of a cell, where %i clicks do so elsewhere',
  async (clicksToEdit) => {
    const grid = makeGrid({
      plugins: [{ ptype: 'cellediting', clicksToEdit }],
      columns: [
        { dataIndex: 'name', editor: 'textfield' },
        {
          wtype: 'actioncolumn',
          // The sixth argument is the record. The grid is named here before it is assigned, which
          // works because the handler runs only after a click.
          handler: (...args: any[]) => grid.editingPlugin.startEdit(args[5], 0),
          items: [{ iconCls: 'pen' }],
        },
      ],
    });
    await userEvent.click(icons(grid)[1] as HTMLElement);
    await userEvent.keyboard('x{Enter}');
    expect(grid.store.getAt(1).get('name')).toBe('bx');
  },
);

test('items are disabled everywhere or in single cells', async () => {
  const handled: string[] = [];
  // The same item objects go into two grids. Disabling them in one must leave the other as it is,
  // so a column can't keep that state in the objects it was given.
  const shared = {
    handler: (_view: any, _row: any, _column: any, _item: any, _event: any, record: any) =>
      handled.push(record.id),
  };
  const odd = { ...shared, isDisabled: (_view: any, rowIndex: number) => rowIndex % 2 === 1 };
  const items = [shared, odd];
  const grid = makeActions({ items }, { store: makeStore('abcd') });
  const other = makeActions({ items }, { store: makeStore('ab') });
  const column = grid.down('#actions');
  const log = listen(column, ['enable', 'disable']);
  expect([disabled(grid), disabled(grid, 1)]).toEqual(['xxxx', 'x-x-']);
  column.disableAction(1);
  // The second argument keeps the column from firing an event: the log has one "disable" for two
  // calls.
  column.disableAction(column.items[0], true);
  expect([disabled(grid), disabled(grid, 1), disabled(other), disabled(other, 1)]).toEqual([
    '----',
    '----',
    'xx',
    'x-',
  ]);
  column.enableAction(column.items[1]);
  expect([disabled(grid, 1), log]).toEqual(['x-x-', ['disable', 'enable']]);
  // The first icon is disabled for its whole column and the second by its row index 1, so only the
  // third, in row 2, calls a handler. Forcing the click skips the browser driver's wait for an
  // element that can be used.
  for (const icon of [icons(grid, 0)[0], icons(grid, 1)[1], icons(grid, 1)[2]]) {
    await userEvent.click(icon as HTMLElement, { force: true });
  }
  expect(handled).toEqual(['c']);
  const [icon] = icons(grid, 1);
  // Neither change concerns the icons, so the element taken before must still be the one in the
  // cell.
  grid.store.getAt(0).set('name', 'x');
  grid.store.getAt(1).set('name', 'x');
  expect([icons(grid, 1)[0], icon?.tabIndex]).toEqual([icon, -1]);
  expect(disabled(grid, 1)).toBe('x-x-');
});

test('what records say gets into attributes as text, and runs nothing', () => {
  // Joined into markup unescaped, the quote would end the attribute and the rest would become an
  // image of its own. The count of images below would then be more than the one that the second
  // item makes.
  const evil = '"><img src=x onerror=alert(1)>';
  const grid = makeActions(
    {
      items: [
        {
          getTip: (value: string) => value,
          getClass: (value: string) => value,
          getAltText: (value: string) => value,
        },
        { icon: 'java\nscript:alert(1)' },
      ],
      dataIndex: 'note',
    },
    { store: makeStore('a') },
  );
  grid.store.getAt(0).set('note', evil);
  const [icon] = icons(grid) as [HTMLElement];
  expect([icon.dataset.qtip, icon.getAttribute('aria-label'), icon.className.endsWith(evil)]).toEqual([
    evil,
    evil,
    true,
  ]);
  expect(grid.view.el.dom.querySelectorAll('img').length).toBe(1);
  expect(icons(grid, 1)[0]?.getAttribute('src')).toBe('');
});

test('shared actions steer the items made from them', () => {
  const action = new Action({ iconCls: 'before', text: 'Print' });
  // The name is looked up in the actions of an owner, and there is none yet. Creating the grid
  // must therefore not fail, and it is drawn only as an item of the container.
  const grid = makeActions({ items: ['@print', action] }, { renderTo: undefined });
  const owner = new Container({ renderTo: document.body, actions: { print: action }, items: [grid] });
  const look = () => icons(grid, 0)[0]?.className;
  expect([look(), icons(grid, 1)[0]?.getAttribute('aria-label')]).toEqual([
    'w-action-col-icon w-action-col-0 before',
    'Print',
  ]);
  action.disable();
  action.setIconCls('after');
  expect([look(), disabled(grid, 1)]).toEqual([
    'w-action-col-icon w-action-col-0 w-item-disabled after',
    '-----',
  ]);
  action.enable();
  action.hide();
  expect(icons(grid, 0)[0]?.offsetWidth).toBe(0);
  owner.destroy();
  // The action outlives the grid. Destroying the owner must have taken the items off its list, or
  // this call would reach icons that no longer exist.
  action.disable();
  expect(action.items).toEqual([]);
  expect(() => makeActions({ items: ['@nothing'] })).toThrow('No action named "nothing"');
});
