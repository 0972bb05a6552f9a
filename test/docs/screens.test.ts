import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Ajax,
  Container,
  Dova,
  FormPanel,
  GridPanel,
  History,
  Panel,
  Provider,
  StateManager,
  Store,
  TreePanel,
  TreeStore,
  widget,
} from '../../src';
import { SlowProxy } from '../data/support/SlowProxy';
import { drag } from '../support/mouse';
import { mouse } from '../support/pointer';
import { undoAll } from './grids';
import { copyWhole, dragParts, fetchArrangements, place, print, Week } from './screens';

test('a step makes its fields of an option, finds them, and tells when they are all right', async () => {
  const done = vi.fn();
  const step: any = widget('step', {
    renderTo: document.body,
    questions: ['name', 'town'],
    listeners: { done: (_step, values) => done(values) },
  });
  const [name, town] = step.query('textfield');
  name.setValue('Adler');
  step.finish();
  expect([done.mock.calls, document.activeElement]).toEqual([[], town.inputEl.dom]);
  await userEvent.keyboard('Ulm');
  step.finish();
  expect(done.mock.calls).toEqual([[{ name: 'Adler', town: 'Ulm' }]]);
});

test('steps are the cards of a form, which sends them all', async () => {
  const form: any = new FormPanel({
    renderTo: document.body,
    layout: 'card',
    activeItem: 1,
    defaults: { listeners: { done: () => form.getLayout().next() } },
    items: ['town', 'name', 'phone'].map((question) => ({ wtype: 'step', questions: [question] })),
  });
  const shown = () => form.query('textfield{isVisible(true)}').map((field: any) => field.name);
  expect(shown()).toEqual(['name']);
  await userEvent.click(form.el.dom.querySelector('[name=name]'));
  await userEvent.keyboard('Adler');
  form.getLayout().getActiveItem().finish();
  expect(shown()).toEqual(['phone']);
  form.setActiveItem(0);
  expect([shown(), form.getForm().getValues()]).toEqual([['town'], { town: '', name: 'Adler', phone: '' }]);
});

test('the second list has what belongs to the choice in the first, and forgets another choice', async () => {
  const form: any = new Container({ renderTo: document.body, viewModel: true, items: place });
  const [country, city] = form.query('combobox');
  await userEvent.click(country.inputEl.dom);
  await userEvent.keyboard('Austria{Tab}');
  await expect.poll(() => city.disabled).toBe(false);
  await userEvent.click(city.inputEl.dom);
  await userEvent.keyboard('Linz{Tab}');
  await expect.poll(() => city.getValue()).toBe('Linz');
  await userEvent.click(country.inputEl.dom);
  await userEvent.keyboard('Germany{Tab}');
  await expect.poll(() => [city.getValue(), city.getStore().collect('name')]).toEqual([null, ['Trier']]);
});

test.each([
  {
    what: 'orders',
    options: {
      viewConfig: { plugins: { ptype: 'gridviewdragdrop', ddGroup: 'orders', enableDrop: false } },
    } as const,
  },
  { what: 'parts of cells', options: { listeners: { afterrender: dragParts } } },
])('$what that are dropped on a day are due then, unless it is over', async ({ options }) => {
  const orders: any = new Store({ fields: ['customer', 'due'], data: [{ customer: 'Adler' }] });
  const grid = new GridPanel({
    renderTo: document.body,
    width: 200,
    height: 100,
    store: orders,
    columns: [{ dataIndex: 'customer', renderer: (name) => `<span class="part">${name}</span>` }],
    ...options,
  });
  const [past, future] = [new Date(2001, 0, 1), new Date(2999, 0, 1)];
  const week = new Week({
    renderTo: document.body,
    store: { fields: ['date'], data: [{ date: past }, { date: future }] },
  });
  const middleOf = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return [left + width / 2, top + height / 2] as const;
  };
  const drop = (day: number) => {
    const part = grid.el.dom.querySelector('.part') as HTMLElement;
    const [fromX, fromY] = middleOf(part);
    const [toX, toY] = middleOf(week.el.dom.querySelectorAll('.day')[day] as Element);
    return drag({ dom: part }, toX - fromX, toY - fromY);
  };
  await drop(0);
  expect(orders.getAt(0).get('due')).toBeUndefined();
  await drop(1);
  await expect.poll(() => orders.getAt(0).get('due')).toEqual(future);
});

test('a copied folder brings what is in it, though nobody has opened all of it', async () => {
  const rows: Record<string, object[]> = {
    root: [{ text: 'drawer' }, { text: 'shelf', leaf: true }],
    drawer: [{ text: 'box' }],
    box: [{ text: 'pen', leaf: true }],
  };
  const proxy = new SlowProxy({ enablePaging: false, rows: ({ node }: any) => rows[node.get('text')] });
  const tree: any = new TreePanel({
    renderTo: document.body,
    width: 300,
    height: 200,
    animate: false,
    selModel: { mode: 'MULTI' },
    store: new TreeStore({ proxy, root: { text: 'root', expanded: true } }),
    viewConfig: { listeners: copyWhole, plugins: { ptype: 'treeviewdragdrop', allowCopy: true } },
  });
  proxy.answer();
  const [drawer, shelf] = tree.getRootNode().childNodes;
  drawer.expand();
  proxy.answer();
  // Chosen beside the folder that it is in, the box is to be read only once.
  tree.getSelectionModel().select([drawer, drawer.firstChild]);
  const rowOf = (node: any): HTMLElement => tree.getView().getNode(node);
  const { left, bottom } = rowOf(shelf).getBoundingClientRect();
  const below: [number, number] = [left + 100, bottom - 2];
  await mouse.press({ dom: rowOf(drawer) }, { ctrl: true });
  await mouse.move(below);
  await mouse.release(below);
  await expect.poll(() => proxy.waiting.length).toBe(1);
  proxy.answer();
  await expect
    .poll(() =>
      tree
        .getStore()
        .getNewRecords()
        .map((node: any) => node.get('text')),
    )
    .toEqual(['drawer', 'box', 'pen']);
});

test('who leaves a changed order is asked first, and may stay', async () => {
  const orders: any = new Store({ fields: ['id', 'customer'] });
  orders.loadData([1, 2, 3].map((id) => ({ id, customer: `Customer ${id}` })));
  orders.reload = () => undoAll(orders);
  const screen: any = new Panel({ controller: 'order', viewModel: { data: { orders, order: null } } });
  const shown = () => screen.getViewModel().get('order')?.id;
  const answer = async (text: string) => {
    await expect.poll(() => Dova.Msg.isVisible()).toBe(true);
    await userEvent.click(Dova.Msg.down(`button[text=${text}]`).el.dom);
  };
  History.add('order/1');
  await expect.poll(shown).toBe(1);
  History.add('order/2');
  await expect.poll(shown).toBe(2);
  orders.getAt(0).set('customer', 'Mine');
  History.add('order/3');
  await answer('No');
  await expect.poll(() => History.getToken()).toBe('order/2');
  expect([shown(), orders.hasChanges()]).toEqual([2, true]);
  History.add('order/3');
  await answer('Yes');
  await expect.poll(shown).toBe(3);
  expect(orders.hasChanges()).toBe(false);
  History.add('');
});

test('all orders are printed, as text', () => {
  const orders: any = new Store({ fields: ['id', 'customer', 'due'] });
  orders.loadData(Array.from({ length: 300 }, (_, id) => ({ id, customer: '<b>' })));
  const page = { document: document.implementation.createHTMLDocument(), print: vi.fn() };
  const open = vi.spyOn(window, 'open').mockReturnValue(page as never);
  print(orders);
  open.mockRestore();
  expect(page.print).toHaveBeenCalledOnce();
  expect([
    page.document.querySelectorAll('tr').length,
    page.document.querySelector('tr')?.textContent,
  ]).toEqual([300, '0<b>']);
});

test('arrangements come from the server, and go back there', async () => {
  const fetched = vi.spyOn(window, 'fetch').mockResolvedValue(Response.json({ list: { width: 222 } }));
  const sent: any[] = [];
  const requests: any = Ajax.on({
    beforerequest: (_connection: unknown, { method, url, jsonData }: any) =>
      !sent.push([method, url, jsonData]),
    destroyable: true,
  });
  await fetchArrangements();
  const list = new Panel({ renderTo: document.body, stateId: 'list', stateful: { width: true }, width: 100 });
  expect([list.getWidth(), sent]).toEqual([222, []]);
  list.setWidth(150);
  await expect.poll(() => sent).toEqual([['PUT', '/arrangements/list', { width: 150 }]]);
  requests.destroy();
  fetched.mockRestore();
  StateManager.setProvider(new Provider());
});
