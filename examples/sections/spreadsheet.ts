import { Format, GridPanel, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 2.5;
export const title = 'Spreadsheet selection';
export const summary =
  'Select by dragging, clicking, or Shift and arrows. Pull at the small square to fill the weeks below.';

const depots = ['Bremen', 'Kassel', 'Trier', 'Ulm', 'Jena', 'Kiel', 'Essen'];

/** Parcels planned for each week and depot. From the fourth week on they are still to be filled in. */
const weeks = Array.from({ length: 104 }, (_, week) => ({
  id: week + 1,
  start: new Date(2026, 0, 5 + week * 7),
  ...Object.fromEntries(
    depots.map((depot, place) => [depot, week < 3 ? 1200 - place * 140 + week * (20 + place * 5) : null]),
  ),
}));

export function render(host: HTMLElement) {
  const numbers = depots.map((name) => ({ name, type: 'int' as const, allowNull: true }));
  const store = new Store({ fields: ['id', { name: 'start', type: 'date' }, ...numbers], data: weeks });
  const grid = new GridPanel({
    renderTo: host,
    height: 480,
    store,
    columnLines: true,
    selModel: { type: 'spreadsheet', columnSelect: true, checkboxSelect: true, extensible: 'y' },
    plugins: ['selectionreplicator', 'clipboard'],
    columns: [
      { wtype: 'datecolumn', text: 'Week of', dataIndex: 'start', format: 'j M Y', width: 112 },
      ...depots.map((depot) => ({
        wtype: 'numbercolumn' as const,
        text: depot,
        dataIndex: depot,
        format: '0,000',
        align: 'end' as const,
        flex: 1,
        minWidth: 72,
      })),
    ],
    bbar: [{ wtype: 'tbtext', itemId: 'sum', text: 'Nothing selected' }],
    listeners: { selectionchange: showSum },
  });

  function showSum(_grid: unknown, selection: any): void {
    const values: number[] = [];
    selection.eachCell(({ record, column }: any) => {
      const value = depots.includes(column.dataIndex) ? record.get(column.dataIndex) : null;
      if (value !== null) {
        values.push(value);
      }
    });
    const sum = values.reduce((total, value) => total + value, 0);
    grid
      .down('#sum')
      .setText(values.length ? `Sum ${Format.number(sum, '0,000')}, count ${values.length}` : 'No numbers');
  }

  const observer = new ResizeObserver(() => grid.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    grid.destroy();
    store.destroy();
  };
}
