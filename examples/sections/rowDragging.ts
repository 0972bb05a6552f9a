import { Container, GridPanel, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 7.5;
export const title = 'Dragging rows';
export const summary =
  'Drag deliveries into the tour, and its stops into their order. Several selected ones go together. The buttons do the same from the keyboard.';

const deliveries = [
  { id: 20417, customer: 'Brinkmann Elektro', town: 'Bremen', parcels: 1 },
  { id: 20423, customer: 'Kita Sonnenhof', town: 'Verden', parcels: 19 },
  { id: 20431, customer: 'Hotel Adler', town: 'Achim', parcels: 22 },
  { id: 20434, customer: 'Radhaus Süd', town: 'Bremen', parcels: 8 },
  { id: 20438, customer: 'Tischlerei Voss', town: 'Oyten', parcels: 24 },
  { id: 20440, customer: 'Praxis Dr. Yilmaz', town: 'Syke', parcels: 15 },
  { id: 20446, customer: 'Weingut Lenz', town: 'Weyhe', parcels: 9 },
  { id: 20452, customer: 'Buchladen Nowak', town: 'Bremen', parcels: 2 },
  { id: 20455, customer: 'Café Petersen', town: 'Stuhr', parcels: 12 },
];

export function render(host: HTMLElement) {
  const isNarrow = host.offsetWidth < 600;
  const fields = ['id', 'customer', 'town', 'parcels'];
  const waiting = new Store({ fields, data: deliveries.slice(2) });
  const tour = new Store({ fields, data: deliveries.slice(0, 2) });

  const common = {
    flex: 1,
    selModel: { mode: 'MULTI' as const },
    columns: [
      { text: 'Customer', dataIndex: 'customer', flex: 1 },
      { text: 'Town', dataIndex: 'town', width: 80 },
      { text: 'Parcels', dataIndex: 'parcels', width: 72, align: 'end' as const },
    ],
    listeners: { selectionchange: updateButtons },
  };
  const plugin = { ptype: 'gridviewdragdrop', containerScroll: true } as const;

  const waitingGrid = new GridPanel({
    ...common,
    title: 'Waiting',
    store: waiting,
    margin: isNarrow ? '0 0 8 0' : '0 8 0 0',
    viewConfig: { plugins: [plugin], emptyText: 'Everything is on its way.' },
    tbar: [
      {
        text: 'Add to the tour',
        itemId: 'add',
        iconCls: isNarrow ? 'w-icon-down' : 'w-icon-right',
        handler: () => hand(waitingGrid, tourGrid),
      },
    ],
  });
  const tourGrid = new GridPanel({
    ...common,
    title: 'Tour of tomorrow',
    store: tour,
    // Their order is the one in which they are delivered.
    sortableColumns: false,
    columns: [{ wtype: 'rownumberer' }, ...common.columns],
    viewConfig: { plugins: [plugin], emptyText: 'Drag deliveries here.' },
    tbar: [
      { text: 'Earlier', itemId: 'earlier', iconCls: 'w-icon-up', handler: () => shift(-1) },
      { text: 'Later', itemId: 'later', iconCls: 'w-icon-down', handler: () => shift(1) },
      '->',
      { text: 'Take off', itemId: 'remove', handler: () => hand(tourGrid, waitingGrid) },
    ],
  });
  const view = new Container({
    renderTo: host,
    height: isNarrow ? 640 : 400,
    layout: { type: isNarrow ? 'vbox' : 'hbox', align: 'stretch' },
    items: [waitingGrid, tourGrid],
  });

  /** The selected deliveries of a grid, in the order of its rows. */
  const getSelected = (grid: any): any[] =>
    grid.store.getRange().filter((record: any) => grid.getSelectionModel().isSelected(record));

  /** Moves the selected deliveries to the end of the other grid. */
  function hand(from: any, to: any): void {
    const moved = getSelected(from);
    from.store.remove(moved);
    to.store.add(moved);
    to.getSelectionModel().select(moved);
  }

  function shift(by: -1 | 1): void {
    const stops = getSelected(tourGrid);
    const next = tour.indexOf(by < 0 ? stops[0] : stops.at(-1)) + by;
    tour.insert(by < 0 ? next : next + 1, stops);
    updateButtons();
  }

  function updateButtons(): void {
    const stops = getSelected(tourGrid);
    const enable = (grid: any, itemId: string, enabled: boolean) =>
      grid.down(`#${itemId}`).setDisabled(!enabled);
    enable(waitingGrid, 'add', getSelected(waitingGrid).length > 0);
    enable(tourGrid, 'remove', stops.length > 0);
    enable(tourGrid, 'earlier', stops.length > 0 && stops[0] !== tour.first());
    enable(tourGrid, 'later', stops.length > 0 && stops.at(-1) !== tour.last());
  }
  tour.on('datachanged', updateButtons);
  updateButtons();

  const observer = new ResizeObserver(() => view.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    for (const each of [view, waiting, tour]) {
      each.destroy();
    }
  };
}
