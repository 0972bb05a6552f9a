import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../src/grid/buffered/BufferedRenderer';
import { listen, makeGrid, makeStore, twoColumns } from './support';

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** Letters of which those in the second text are paid. */
function makeOrders(letters: string, paid = '', more = {}) {
  const store = makeStore(letters, more);
  for (const letter of paid) {
    store.getById(letter).data.note = true;
  }
  return store;
}

const makeChecked = (column: object, store = makeOrders('abc', 'b')) =>
  makeGrid({
    store,
    columns: [
      { text: 'Name', dataIndex: 'name' },
      { wtype: 'checkcolumn', text: 'Paid', dataIndex: 'note', itemId: 'paid', ...column },
    ],
  });

const boxes = ({ view }: any) => [...view.el.dom.querySelectorAll('.w-grid-checkcolumn')] as HTMLElement[];

/** The boxes as they look: "x" for checked ones. */
const looks = (grid: any) =>
  boxes(grid)
    .map(({ classList }) => (classList.contains('w-grid-checkcolumn-checked') ? 'x' : '-'))
    .join('');

const fields = ({ store }: any) => store.getRange().map((record: any) => !!record.get('note'));

test('cells say whether they are checked, as the focus is on them', async () => {
  const grid = makeChecked({});
  const isThere = (name: string) => page.getByRole('gridcell', { name, exact: true }).elements().length;
  expect([isThere('Paid checked'), isThere('Paid not checked')]).toEqual([1, 2]);
  await userEvent.click(boxes(grid)[0] as HTMLElement);
  expect([isThere('Paid checked'), isThere('Paid not checked')]).toEqual([2, 1]);
  grid.down('#paid').setText('Settled');
  expect(isThere('Settled checked')).toBe(2);
});

test('click, Space and Enter change a value without selecting the row', async () => {
  const grid = makeChecked({});
  const column = grid.down('#paid');
  const log = listen(
    column,
    ['beforecheckchange', 'checkchange', 'click'],
    (_column, index, checked) => `${index} ${checked}`,
  );
  expect(looks(grid)).toBe('-x-');
  await userEvent.click(boxes(grid)[0] as HTMLElement);
  expect(looks(grid)).toBe('xx-');
  expect([grid.getSelection().length, boxes(grid)[0]?.getAttribute('aria-pressed')]).toEqual([0, 'true']);
  await userEvent.keyboard('{ArrowDown} ');
  expect(looks(grid)).toBe('x--');
  column.on('beforecheckchange', () => false, null, { single: true });
  await userEvent.keyboard(' ');
  expect(looks(grid)).toBe('x--');
  column.disable();
  await userEvent.click(boxes(grid)[0] as HTMLElement, { force: true });
  expect([looks(grid), fields(grid)]).toEqual(['x--', [true, false, false]]);
  expect(boxes(grid).every((box) => box.closest('td')?.classList.contains('w-item-disabled'))).toBe(true);
  column.enable();
  expect(grid.view.el.dom.querySelector('.w-item-disabled')).toBeNull();
  expect(log).toEqual([
    'beforecheckchange 0 true',
    'checkchange 0 true',
    'beforecheckchange 1 false',
    'checkchange 1 false',
    'beforecheckchange 1 true',
    expect.stringMatching(/^click/),
  ]);
});

test('Enter changes a value and stays on the cell, from where the arrow keys lead on', async () => {
  const grid = makeChecked({});
  await userEvent.click(boxes(grid)[0] as HTMLElement);
  await userEvent.keyboard('{Enter}{ArrowDown}{Enter}{ArrowDown}{Enter}');
  expect(looks(grid)).toBe('--x');
});

test('Space in a box that has the focus leaves the rows where they are', async () => {
  const grid = makeChecked({}, makeOrders('abcdefghijklmnopqrstuvwxyz'));
  const { dom } = grid.view.el;
  await userEvent.click(boxes(grid)[0] as HTMLElement);
  await userEvent.keyboard('{F2} ');
  await nextFrame();
  expect([boxes(grid)[0] === document.activeElement, looks(grid).includes('x')]).toEqual([true, false]);
  expect([dom.scrollHeight > dom.clientHeight, dom.scrollTop]).toEqual([true, 0]);
});

test('the opposite of a field, a plain member, tips and a class of its own', async () => {
  const inverted = makeChecked({ invert: true, tooltip: 'Open "now"', checkedTooltip: 'Settled' });
  const tips = () => boxes(inverted).map((box) => box.closest('td')?.dataset.qtip);
  expect([looks(inverted), tips()]).toEqual(['x-x', ['Settled', 'Open "now"', 'Settled']]);
  await userEvent.click(boxes(inverted)[0] as HTMLElement);
  expect([looks(inverted), tips()[0], fields(inverted)]).toEqual(['--x', 'Open "now"', [true, true, false]]);

  const store = makeStore('ab');
  store.getAt(1).seen = true;
  const member = makeChecked({ dataIndex: null, property: 'seen', checkboxCheckedCls: 'is-seen' }, store);
  const seen = () => boxes(member).map(({ classList }) => classList.contains('is-seen'));
  const updates = listen(store, ['update']);
  expect(seen()).toEqual([false, true]);
  await userEvent.click(boxes(member)[0] as HTMLElement);
  expect([seen(), store.getAt(0).seen, updates]).toEqual([[true, true], true, []]);
  store.getAt(1).commit();
  expect(seen()).toEqual([true, true]);
});

test('the header tells whether all are checked, and changes all', async () => {
  const grid = makeChecked({ headerCheckbox: true });
  const column = grid.down('#paid');
  const isOn = async () => {
    await nextFrame();
    return column.el.hasCls('w-grid-hd-checker-on');
  };
  const log = listen(
    column,
    ['beforeheadercheckchange', 'headercheckchange', 'checkchange'],
    (_column, checked) => String(checked),
  );
  expect([await isOn(), column.sortable]).toEqual([false, false]);
  grid.store.each((record: any) => record.set('note', true));
  expect(await isOn()).toBe(true);
  await userEvent.click(column.el.dom.querySelector('.w-column-header-checkbox'));
  expect([looks(grid), await isOn(), log]).toEqual([
    '---',
    false,
    ['beforeheadercheckchange false', 'headercheckchange false'],
  ]);
  column.focus();
  await userEvent.keyboard(' ');
  expect([looks(grid), await isOn()]).toEqual(['xxx', true]);
  grid.setStore(makeOrders('de', 'd'));
  expect(await isOn()).toBe(false);
  grid.store.getAt(1).set('note', true);
  expect(await isOn()).toBe(true);
  grid.store.removeAll();
  expect(await isOn()).toBe(false);
});

test('in a header without a title, the arrow opens the menu, and leaves the box free', async () => {
  const grid = makeChecked({ text: '', headerCheckbox: true });
  const column = grid.down('#paid');
  await userEvent.hover(column.el.dom);
  await userEvent.click(column.triggerEl.dom);
  expect([column.activeMenu?.isVisible(), looks(grid)]).toEqual([true, '-x-']);
  await userEvent.keyboard('{Escape}');
  column.setWidth(32);
  await userEvent.hover(column.el.dom);
  await userEvent.click(column.el.dom.querySelector('.w-column-header-checkbox'));
  expect(looks(grid)).toBe('xxx');
});

test('the header has its box and its title in a group, too', () => {
  const column = { wtype: 'checkcolumn' as const, text: 'Ok', dataIndex: 'note', headerCheckbox: true };
  const grid = makeGrid({
    columns: [twoColumns()[0], { ...column }, { text: 'Group', columns: [{ ...column }] }] as any,
  });
  const [alone, inGroup] = grid
    .getColumns()
    .slice(1)
    .map(({ el, textInnerEl }: any) => {
      const left = el.dom.getBoundingClientRect().left;
      const parts = [el.dom.querySelector('.w-column-header-checkbox'), textInnerEl.dom];
      return parts.map((part) => part.getBoundingClientRect().left - left);
    });
  expect(inGroup).toEqual(alone);
});

test('rows out of sight count for the header, and scrolling asks for nothing', async () => {
  const letters = Array.from({ length: 300 }, (_, index) => String.fromCharCode(0x4e00 + index)).join('');
  let calls = 0;
  const grid = makeChecked(
    {
      headerCheckbox: true,
      isRecordChecked(record: any) {
        calls++;
        return record.get('note');
      },
    },
    makeOrders(letters, letters),
  );
  const column = grid.down('#paid');
  await nextFrame();
  expect([column.allChecked, calls]).toEqual([true, 300]);
  grid.view.scrollBy(0, 4000, false);
  await expect.poll(() => grid.view.all.startIndex).toBeGreaterThan(50);
  await nextFrame();
  expect(calls).toBe(300);
  grid.store.getAt(0).set('note', false);
  await nextFrame();
  expect(column.allChecked).toBe(false);
});

test('keys meant for a row that has been scrolled away change no other', async () => {
  const store = makeStore('a', {});
  store.loadData(Array.from({ length: 300 }, (_, id) => ({ id, name: `n${id}`, note: false })));
  const grid = makeChecked({ headerCheckbox: true }, store);
  grid.view.getNavigationModel().setPosition(3, 1);
  // Safari scrolls to what has the focus only now.
  await nextFrame();
  await nextFrame();
  grid.view.setScrollY(5000);
  await expect.poll(() => document.activeElement).toBe(grid.down('#paid').el.dom);
  await userEvent.keyboard(' ');
  expect([fields(grid).indexOf(true), fields(grid).lastIndexOf(true)]).toEqual([3, 3]);
  // Whoever goes to the header means the header.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift} ');
  expect(fields(grid).filter(Boolean).length).toBe(300);
});
