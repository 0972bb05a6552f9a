import { GridPanel, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 4;
export const title = 'Groups and sums';
export const summary =
  'Click on a title to close its group; with the Ctrl key it is the only open one. The menu of each header groups by its column.';

const customers = ['Brinkmann Elektro', 'Kita Sonnenhof', 'Hotel Adler', 'Radhaus Süd', 'Praxis Dr. Yilmaz'];
const cities = ['Bremen', 'Kassel', 'Trier', 'Bremen', 'Kassel'];

const orders = Array.from({ length: 44 }, (_, index) => ({
  id: 20417 + index,
  customer: customers[(index * 3) % customers.length],
  city: cities[(index * 7) % cities.length],
  quantity: ((index * 31) % 24) + 1,
  net: ((index * 7919) % 90_000) / 100,
}));

export function render(host: HTMLElement) {
  const store = new Store({
    fields: [
      { name: 'id', type: 'int' },
      'customer',
      'city',
      { name: 'quantity', type: 'int' },
      { name: 'net', type: 'float' },
    ],
    data: orders,
    groupField: 'city',
  });

  const grid = new GridPanel({
    renderTo: host,
    title: 'Orders',
    height: 460,
    store,
    features: [
      {
        ftype: 'groupingsummary',
        groupHeaderTpl: '{name} <span class="w-grid-group-note">{rows.length} orders</span>',
      },
      { ftype: 'summary', dock: 'bottom' },
    ],
    columns: [
      { text: 'Order', dataIndex: 'id', width: 80, summaryRenderer: () => 'Total' },
      {
        text: 'Customer',
        dataIndex: 'customer',
        flex: 1,
        minWidth: 140,
        summaryType: 'count',
        summaryRenderer: (count: number) => `${count} orders`,
      },
      { text: 'City', dataIndex: 'city', width: 100 },
      { text: 'Quantity', dataIndex: 'quantity', width: 88, align: 'end', summaryType: 'sum' },
      {
        wtype: 'numbercolumn',
        text: 'Net €',
        dataIndex: 'net',
        width: 110,
        align: 'end',
        summaryType: 'sum',
        summaryFormatter: 'number("0,000.00")',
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
