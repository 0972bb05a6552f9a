import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Ajax, Dova, GridPanel } from '../../src';
import { clock } from '../support/clock';
import {
  articleBringsPrice,
  articles,
  createScreen,
  createStore,
  enterGoesOn,
  loadOrder,
  saveAlone,
  undoAll,
} from './grids';

const shown = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].map((each) => each.textContent.trim());
const cell = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('.w-grid-cell')].find(
    (each) => each.textContent.trim() === text,
  ) as HTMLElement;

test('the grid of the guide loads, edits and saves, and a form follows its selection', async () => {
  clock.stop();
  const screen: any = createScreen();
  screen.setSize(980, 400);
  screen.render(document.body);
  await expect.poll(() => cell('Hotel <Adler>')).toBeTruthy();

  await userEvent.click(cell('Hotel <Adler>'));
  const field = document.activeElement as HTMLInputElement;
  await userEvent.fill(field, '');
  await userEvent.keyboard('{Enter}');
  const save = screen.down('button[text=Save]').el.dom;
  await userEvent.click(save);
  await expect.poll(() => shown('.w-toast')).toEqual(['Not saved. Who gets it?']);

  const customer = screen.down('textfield[fieldLabel=Customer]');
  await expect.poll(() => customer.disabled).toBe(false);
  await expect.poll(() => screen.down('combobox[fieldLabel=Carrier]').inputEl.dom.value).toBe('Alpenkurier');
  await userEvent.fill(customer.inputEl.dom, 'Hotel Post');
  await expect.poll(() => cell('Hotel Post')).toBeTruthy();
  await userEvent.click(save);
  await expect.poll(() => shown('.w-toast')).toContain('Saved.');
  expect([screen.down('form').getTitle(), screen.down('grid').store.getUpdatedRecords()]).toEqual([
    'Order 1',
    [],
  ]);
  for (const toast of Dova.ComponentQuery.query('toast')) {
    toast.destroy();
  }
});

test('carriers are shown, sorted and chosen by their names, though orders have only the ids', async () => {
  const screen: any = createScreen();
  screen.setSize(1200, 400);
  screen.render(document.body);
  await expect.poll(() => cell('Alpenkurier')).toBeTruthy();
  const { store } = screen.down('grid');
  const carriers = () => store.getRange().map((order: any) => order.get('carrier'));

  await userEvent.click(cell('Radhaus Süd').closest('tr')?.cells[5] as HTMLElement);
  await userEvent.keyboard('Nord');
  await expect.poll(() => shown('.w-boundlist-item')).toEqual(['Nordfracht']);
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.poll(() => cell('Nordfracht')).toBeTruthy();
  store.clearGrouping();
  await userEvent.click(screen.down('gridcolumn[text=Carrier]').titleEl.dom);
  await expect.poll(carriers).toEqual([null, 3, 4]);
});

test('changes can be found and given up, and one order comes alone', async () => {
  const store: any = createStore();
  await expect.poll(() => store.getCount()).toBe(3);
  const ids = () => store.collect('id').sort();
  expect(store.hasChanges()).toBe(false);
  const change = () => {
    store.remove(store.getRange(0, 1));
    store.getAt(0).set('customer', 'Hotel Post');
    store.add({ customer: 'Hotel Post' });
    expect([store.hasChanges(), store.getCount()]).toEqual([true, 2]);
  };
  for (const undo of [() => store.reload(), () => undoAll(store)]) {
    change();
    undo();
    await expect.poll(ids).toEqual([1, 2, 3]);
    expect(store.hasChanges()).toBe(false);
  }
  const order: any = await new Promise((show) => loadOrder(2, show));
  expect(order.get('customer')).toBe('Radhaus Süd');
});

test('one order is saved by itself', async () => {
  const store: any = createStore();
  await expect.poll(() => store.getCount()).toBe(3);
  const [first, second] = store.getRange();
  first.set('pieces', 5);
  second.set('pieces', 6);
  saveAlone(first);
  await expect.poll(() => first.dirty).toBe(false);
  expect(store.getUpdatedRecords()).toEqual([second]);
  store.destroy();
});

test('whoever enters many rows goes on by Enter, and typed dates replace those that were there', async () => {
  const listeners = enterGoesOn;
  const grid = new GridPanel({
    renderTo: document.body,
    width: 400,
    height: 200,
    plugins: { ptype: 'cellediting', clicksToEdit: 1 },
    store: {
      fields: ['customer', { name: 'due', type: 'date' }],
      data: [
        { customer: 'Adler', due: '2026-07-01' },
        { customer: 'Lenz', due: '2026-07-02' },
      ],
    },
    columns: [
      { dataIndex: 'customer', editor: { wtype: 'textfield', selectOnFocus: true, listeners } },
      {
        wtype: 'datecolumn',
        dataIndex: 'due',
        editor: { wtype: 'datefield', selectOnFocus: true, listeners },
      },
    ],
  });
  await userEvent.click(cell('Adler'));
  await userEvent.keyboard('Post{Enter}7/20/2026{Enter}Voss{Enter}7/21/2026{Enter}');
  expect(shown('.w-grid-cell')).toEqual(['Post', '07/20/2026', 'Voss', '07/21/2026']);
  grid.destroy();
});

test('a line is saved at the price of its article, or at one that has been agreed on', async () => {
  const grid: any = new GridPanel({
    renderTo: document.body,
    width: 400,
    height: 200,
    plugins: 'cellediting',
    store: {
      fields: ['article', 'price'],
      data: [{ article: 8, price: 2 }, {}],
      listeners: articleBringsPrice,
    },
    columns: [
      {
        dataIndex: 'article',
        editor: {
          wtype: 'combobox',
          store: articles,
          queryMode: 'local',
          valueField: 'id',
          displayField: 'name',
          forceSelection: true,
          selectOnFocus: true,
        },
      },
      { dataIndex: 'price', editor: { wtype: 'numberfield', selectOnFocus: true } },
    ] as never,
    keyMap: { 'CTRL+S': () => grid.store.sync() },
  });
  const [first, second] = grid.store.getRange();
  await expect.poll(() => articles.getCount()).toBe(2);
  grid.editingPlugin.startEdit(0, 0);
  await userEvent.keyboard('Lamp{Control>}s{/Control}');
  expect([first.data, first.dirty]).toMatchObject([{ article: 7, price: 12.5 }, false]);
  await userEvent.keyboard('{Tab}10{Tab}Bulb{Tab}');
  expect([first.get('price'), second.get('price')]).toEqual([10, 2]);
  // A colleague chooses another article, for which the price has been agreed on as well.
  grid.store.commitChanges();
  first.set({ article: 8 }, { commit: true });
  expect(first.get('price')).toBe(10);
  grid.destroy();
});

test('the lines of an order are entered row by row, pasted, added up, and saved with it', async () => {
  const screen: any = createScreen();
  screen.add({
    region: 'south',
    wtype: 'linegrid',
    height: 200,
    bind: { lines: '{orders.selection.lines}', disabled: '{!orders.selection}' },
  });
  screen.setSize(980, 600);
  screen.render(document.body);
  const { store } = screen.down('ordergrid');
  const lines = screen.down('linegrid');
  const rows = () =>
    [...lines.el.dom.querySelectorAll('tr')].map((row) =>
      [...row.cells].map(({ textContent }) => textContent.trim()).join(' '),
    );
  await expect.poll(() => store.getCount()).toBe(3);
  const [order, other] = [1, 2].map((id) => store.getById(id));
  const choose = async (record: any) => {
    screen.down('ordergrid').setSelection(record);
    await expect.poll(() => lines.disabled).toBe(false);
    screen.getViewModel().notify();
  };

  await choose(order);
  await userEvent.click(lines.down('button[text=Add]').el.dom);
  await userEvent.keyboard('Lamp{Tab}2{Tab}12.5{Tab}Bulb{Tab}3{Tab}2{Tab}');
  expect(rows()).toEqual(['Lamp 2 12.5 25.00', 'Bulb 3 2 6.00', ' 0 0 0.00', '   31.00']);

  await choose(other);
  expect(rows()).toEqual(['   0.00']);
  lines.getView().focus();
  // The machine has one clipboard, which other tests use meanwhile.
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', 'Rack\t1\t40\nHook\t4\t1.5\n');
  const paste = new Event('paste', { bubbles: true, cancelable: true });
  document.activeElement?.dispatchEvent(Object.assign(paste, { clipboardData }));
  expect(rows()).toEqual(['Rack 1 40 40.00', 'Hook 4 1.5 6.00', '   46.00']);

  const sent: any[] = [];
  const requests: any = Ajax.on({
    beforerequest: (_connection: unknown, { jsonData }: any) => void sent.push(jsonData),
    destroyable: true,
  });
  await new Promise((callback) => store.sync({ callback }));
  requests.destroy();
  expect(sent).toMatchObject([
    [
      { id: 1, lines: [{ article: 'Lamp', pieces: 2, price: 12.5 }, { article: 'Bulb' }] },
      { id: 2, lines: [{ article: 'Rack' }, { article: 'Hook', pieces: 4, price: 1.5 }] },
    ],
  ]);
  expect(store.hasChanges()).toBe(false);

  await choose(order);
  await userEvent.dblClick(cell('Bulb'));
  await userEvent.keyboard('x{Enter}');
  expect(order.get('lines')[1].article).not.toBe('Bulb');
  undoAll(store);
  screen.getViewModel().notify();
  expect(rows()[1]).toBe('Bulb 3 2 6.00');
});
