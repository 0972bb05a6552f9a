import { GridPanel, Panel, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 3;
export const title = '100,000 rows';
export const summary =
  'Drag the scroll bar, sort, search, go to any row. Only the rows around those in sight are ever drawn.';

const goods = ['Desk lamp', 'Shelf board', 'Coat rack', 'Door stop', 'Drawer', 'Mirror', 'Wall clock'];
const cities = ['Aachen', 'Bremen', 'Dresden', 'Essen', 'Kiel', 'Lübeck', 'Mainz', 'Ulm', 'Zwickau'];

const orders = Array.from({ length: 100_000 }, (_, index) => ({
  id: index + 1,
  article: goods[(index * 5) % goods.length],
  city: cities[(index * 7) % cities.length],
  quantity: ((index * 31) % 97) + 1,
  price: ((index * 7919) % 10_000) / 100,
}));

const selections = {
  'One row': { type: 'rowmodel', mode: 'SINGLE' },
  'Each click': { type: 'rowmodel', mode: 'SIMPLE' },
  'Several rows': { type: 'rowmodel', mode: 'MULTI' },
  'Check boxes': { type: 'checkboxmodel' },
  Cells: { type: 'cellmodel' },
};

export function render(host: HTMLElement) {
  const store = new Store({
    fields: [
      { name: 'id', type: 'int' },
      'article',
      'city',
      { name: 'quantity', type: 'int' },
      { name: 'price', type: 'float' },
    ],
    data: orders,
  });

  const makeGrid = (selModel: object) =>
    new GridPanel({
      store,
      selModel,
      border: false,
      ariaLabel: 'Orders',
      emptyText: 'No order from such a city',
      columns: [
        { text: 'Order', dataIndex: 'id', width: 80 },
        { text: 'Article', dataIndex: 'article', flex: 1, minWidth: 120 },
        { text: 'City', dataIndex: 'city', width: 100 },
        { text: 'Quantity', dataIndex: 'quantity', width: 80, align: 'end' },
        { wtype: 'numbercolumn', text: 'Price €', dataIndex: 'price', width: 88, align: 'end' },
      ],
    });

  const panel = new Panel({
    renderTo: host,
    height: 520,
    layout: 'fit',
    tbar: {
      overflowHandler: 'menu',
      items: [
        {
          wtype: 'textfield',
          emptyText: 'City',
          ariaLabel: 'City begins with',
          width: 120,
          listeners: {
            change: (_field, city: string) => {
              if (city) {
                store.filter({ id: 'city', property: 'city', value: city });
              } else {
                store.clearFilter();
              }
            },
          },
        },
        {
          wtype: 'numberfield',
          emptyText: 'Row',
          ariaLabel: 'Go to row',
          width: 120,
          minValue: 1,
          maxValue: orders.length,
          listeners: {
            change: (_field, row: number | null) => {
              if (row) {
                panel.down('grid').ensureVisible(row - 1, { select: true });
              }
            },
          },
        },
        {
          text: 'Sell a thousand',
          tooltip: 'Changes the quantities of a thousand orders',
          handler: () => {
            for (let index = 0; index < 1000; index++) {
              const order = store.getAt(Math.floor(Math.random() * store.getCount()));
              order.set('quantity', order.get('quantity') - 1);
            }
          },
        },
        '->',
        {
          text: 'Selection',
          menu: Object.entries(selections).map(([text, selModel]) => ({
            text,
            group: 'selection',
            checked: text === 'Several rows',
            checkHandler: (_item: unknown, checked: boolean) => {
              if (checked) {
                panel.removeAll();
                panel.add(makeGrid(selModel));
              }
            },
          })),
        },
      ],
    },
    items: [makeGrid(selections['Several rows'])],
  });

  const observer = new ResizeObserver(() => panel.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    panel.destroy();
    store.destroy();
  };
}
