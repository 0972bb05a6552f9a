import { GridPanel, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 6;
export const title = 'Filters';
export const summary =
  'The menu of each header filters by its column: texts, ranges of numbers and days, values of a list. Several filters go together.';

const customers = ['Brinkmann Elektro', 'Kita Sonnenhof', 'Hotel Adler', 'Radhaus Süd', 'Praxis Dr. Yilmaz'];
const states = ['New', 'Packed', 'Shipped', 'On hold'];

const orders = Array.from({ length: 412 }, (_, index) => ({
  id: 20417 + index,
  customer: customers[(index * 3) % customers.length],
  state: states[(index * 7) % states.length],
  due: new Date(2024, 4, 1 + ((index * 5) % 60)),
  net: ((index * 7919) % 90_000) / 100,
  paid: index % 3 === 0,
}));

export function render(host: HTMLElement) {
  const store = new Store({
    fields: [
      { name: 'id', type: 'int' },
      'customer',
      'state',
      { name: 'due', type: 'date' },
      { name: 'net', type: 'number' },
      { name: 'paid', type: 'boolean' },
    ],
    data: orders,
  });

  const grid = new GridPanel({
    renderTo: host,
    title: 'Orders',
    height: 460,
    store,
    emptyText: 'No order passes these filters',
    plugins: [{ ptype: 'gridfilters' }],
    columns: [
      { text: 'Order', dataIndex: 'id', width: 88, filter: 'number' },
      { text: 'Customer', dataIndex: 'customer', flex: 1, minWidth: 140, filter: 'string' },
      { text: 'State', dataIndex: 'state', width: 112, filter: { type: 'list', value: ['New', 'Packed'] } },
      { wtype: 'datecolumn', text: 'Due', dataIndex: 'due', width: 112, filter: 'date' },
      {
        wtype: 'numbercolumn',
        text: 'Net €',
        dataIndex: 'net',
        width: 112,
        align: 'end',
        filter: { type: 'number', value: { lt: 500 } },
      },
      {
        wtype: 'booleancolumn',
        text: 'Paid',
        dataIndex: 'paid',
        trueText: 'Yes',
        falseText: 'No',
        width: 88,
        filter: 'boolean',
      },
    ],
    bbar: [
      { wtype: 'tbtext', itemId: 'count' },
      '->',
      { text: 'Clear filters', handler: () => grid.clearFilters?.() },
    ],
  });

  const showCount = () => grid.down('#count').setText(`${store.getCount()} of ${orders.length} orders`);
  store.on('filterchange', showCount);
  showCount();

  const observer = new ResizeObserver(() => grid.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    grid.destroy();
    store.destroy();
  };
}
