import { GridPanel, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 5;
export const title = 'Rows that open';
export const summary =
  'More about a record, below its cells: a text, or a component of its own. Click an arrow, or press Space there.';

const articles = [
  ['Floor lamp, black', 12, 4, '8 more arrive on 14 March.'],
  ['Desk lamp, brass', 6, 48, 'Bulbs are packed apart.'],
  ['Coat rack, oak', 4, 9, 'Comes in two parcels, of 12 and 15 kg.'],
  ['Door stop, felt', 24, 310, 'Sold in boxes of 12.'],
  ['Shelf, three boards', 3, 0, 'Ordered on 27 February. The supplier has not named a day yet.'],
].map(([name, ordered, stock, note], id) => ({ id, name, ordered, stock, note }));

const customers = ['Brinkmann Elektro', 'Kita Sonnenhof', 'Hotel Adler', 'Radhaus Süd', 'Tischlerei Voss'];

const orders = Array.from({ length: 1000 }, (_, index) => ({
  id: 20417 + index,
  customer: customers[(index * 3) % customers.length],
  lines: articles.slice(index % 3, (index % 3) + 2 + (index % 2)).map(({ name }, line) => ({
    id: `${index}-${line}`,
    name,
    quantity: ((index * 7 + line * 3) % 9) + 1,
  })),
}));

export function render(host: HTMLElement) {
  const stores: any[] = [
    new Store({
      fields: ['name', { name: 'ordered', type: 'int' }, { name: 'stock', type: 'int' }, 'note'],
      data: articles,
    }),
    new Store({ fields: [{ name: 'id', type: 'int' }, 'customer', 'lines'], data: orders }),
  ];

  const texts = new GridPanel({
    renderTo: host,
    title: 'Articles',
    height: 240,
    margin: '0 0 16 0',
    store: stores[0],
    plugins: [{ ptype: 'rowexpander', rowBodyTpl: '{note:htmlEncode}' }],
    columns: [
      { text: 'Article', dataIndex: 'name', flex: 1 },
      { text: 'Ordered', dataIndex: 'ordered', width: 80, align: 'end' },
      { text: 'In stock', dataIndex: 'stock', width: 80, align: 'end' },
    ],
  });

  const components = new GridPanel({
    renderTo: host,
    title: 'Orders',
    height: 360,
    store: stores[1],
    plugins: [
      {
        ptype: 'rowwidget',
        widget: {
          wtype: 'grid',
          store: { fields: ['name', 'quantity'], data: [] },
          columns: [
            { text: 'Article', dataIndex: 'name', flex: 1 },
            { text: 'Quantity', dataIndex: 'quantity', width: 80, align: 'end' },
          ],
        },
        // A few grids serve all orders. Each is filled anew for the order that it comes to.
        onWidgetAttach: (_plugin: unknown, lines: any, record: any) =>
          lines.getStore().loadData(record.get('lines') ?? []),
      },
    ],
    columns: [
      { text: 'Order', dataIndex: 'id', width: 80 },
      { text: 'Customer', dataIndex: 'customer', flex: 1 },
    ],
  });

  const grids = [texts, components];
  const observer = new ResizeObserver(() => {
    for (const grid of grids) {
      grid.updateLayout();
    }
  });
  observer.observe(host);
  return () => {
    observer.disconnect();
    for (const each of [...grids, ...stores]) {
      each.destroy();
    }
  };
}
