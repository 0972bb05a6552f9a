import { GridPanel, LocalStorageProvider, StateManager, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 2;
export const title = 'Columns';
export const summary =
  'Drag a title to move its column, also into a group, and its edge for the width. All this is there again next time.';

const names = ['Floor lamp', 'Desk lamp', 'Coat rack', 'Door stop', 'Shelf board', 'Wall clock', 'Basket'];
const makers = ['Lenz', 'Voss & Son', 'Nordlicht'];

const articles = Array.from({ length: 60 }, (_, index) => ({
  id: 4000 + index,
  name: `${names[index % 7]} ${(index % 4) + 1}`,
  maker: makers[(index * 5) % 3],
  bremen: (index * 29) % 60,
  kassel: (index * 17) % 45,
  trier: (index * 7) % 30,
  price: 9.5 + ((index * 37) % 23) * 4.25,
  sold: (index * 53) % 400,
  returned: (index * 11) % 9,
}));

const column = (text: string, dataIndex: string, width: number, more: object = {}) => ({
  text,
  dataIndex,
  width,
  ...more,
});
const figure = { align: 'end' };

const columns = () => [
  column('No.', 'id', 64),
  column('Article', 'name', 140),
  column('Maker', 'maker', 104),
  // Saved columns are known by their fields, also in a new version of the page. Groups have none.
  {
    text: 'In stock',
    stateId: 'stock',
    columns: [
      column('Bremen', 'bremen', 80, figure),
      column('Kassel', 'kassel', 80, figure),
      column('Trier', 'trier', 80, { ...figure, hidden: true }),
    ],
  },
  {
    text: 'Sales',
    stateId: 'sales',
    columns: [
      column('Price €', 'price', 80, { ...figure, formatter: 'number("0.00")' }),
      column('Sold', 'sold', 72, figure),
      column('Returned', 'returned', 88, figure),
    ],
  },
];

export function render(host: HTMLElement) {
  const former = StateManager.getProvider();
  StateManager.setProvider(new LocalStorageProvider());
  const numbers = ['id', 'bremen', 'kassel', 'trier', 'price', 'sold', 'returned'];
  const store = new Store({
    fields: ['name', 'maker', ...numbers.map((name) => ({ name, type: 'float' as const }))],
    data: articles,
    sorters: 'id',
  });

  const grid = new GridPanel({
    renderTo: host,
    title: 'Articles',
    height: 480,
    store,
    columns: columns(),
    columnLines: true,
    stateful: true,
    stateId: 'demo-columns',
    tools: [
      {
        type: 'restore',
        tooltip: 'All columns as they were at first',
        callback: () => {
          store.sort('id', 'ASC');
          grid.reconfigure(columns());
          grid.saveState();
        },
      },
    ],
  });
  const observer = new ResizeObserver(() => grid.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    grid.destroy();
    store.destroy();
    StateManager.setProvider(former);
  };
}
