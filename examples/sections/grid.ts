import './grid.scss';
import { Format, GridPanel, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 1;
export const title = 'Grid';
export const summary =
  'Orders in rows and columns. Click a header to sort, double click its edge to fit the column; move by the arrow keys.';

const customers = [
  'Brinkmann Elektro',
  'Kita Sonnenhof',
  'Hotel Adler',
  'Radhaus Süd',
  'Tischlerei Voss',
  'Praxis Dr. Yilmaz',
  'Weingut <Lenz>',
];

const orders = Array.from({ length: 44 }, (_, index) => ({
  id: 20417 + index,
  customer: customers[(index * 5) % customers.length],
  due: new Date(2026, 2, 2 + (index % 9)),
  state: ['Picking', 'Packed', 'Waiting'][(index * 7) % 3],
  quantity: ((index * 13) % 24) + 1,
  net: 24.8 + ((index * 37) % 41) * 61.3,
}));

export function render(host: HTMLElement) {
  const store = new Store({
    // Many servers send numbers as texts. These types make numbers of them, which sort and add up.
    fields: [
      { name: 'id', type: 'int' },
      'customer',
      'state',
      { name: 'due', type: 'date' },
      { name: 'quantity', type: 'int' },
      { name: 'net', type: 'float' },
    ],
    data: orders,
  });

  const grid = new GridPanel({
    renderTo: host,
    title: 'In the warehouse',
    height: 480,
    store,
    selModel: { mode: 'MULTI' },
    tbar: [
      {
        text: 'One more of each',
        iconCls: 'w-icon-add',
        handler: () => {
          for (const each of grid.getSelection()) {
            each.set('quantity', each.get('quantity') + 1);
          }
        },
      },
      { text: 'Save', iconCls: 'w-icon-check', handler: () => store.sync() },
      '->',
      {
        text: 'Amounts',
        enableToggle: true,
        pressed: true,
        toggleHandler: (_button: unknown, pressed: boolean) => grid.down('#amounts').setHidden(!pressed),
      },
    ],
    columns: [
      { text: 'Order', dataIndex: 'id', width: 80 },
      // Texts need no encoding: a cell without a renderer shows them as they are.
      { text: 'Customer', dataIndex: 'customer', flex: 1, minWidth: 140 },
      { text: 'Due', dataIndex: 'due', width: 80, formatter: 'date("j M")' },
      {
        text: 'State',
        dataIndex: 'state',
        width: 100,
        // What a renderer answers is markup, so texts are encoded.
        renderer(state) {
          const text = Format.htmlEncode(state);
          return `<span class="demo-state demo-state-${text}">${text}</span>`;
        },
      },
      {
        text: 'Amount',
        itemId: 'amounts',
        columns: [
          { text: 'Qty', dataIndex: 'quantity', width: 64, align: 'end' },
          {
            text: 'Net €',
            dataIndex: 'net',
            width: 96,
            align: 'end',
            renderer: (net) => Format.number(net, '0,000.00'),
          },
        ],
      },
    ],
  });
  const observer = new ResizeObserver(() => grid.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    grid.destroy();
    store.destroy();
  };
}
