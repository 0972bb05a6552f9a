import { GridPanel, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 8;
export const title = 'Locked columns';
export const summary =
  'Names and totals stay in sight while the months scroll. Drag a header over the line, or open its menu, to take a column to the other side.';

const people = [
  ['Ada Brandt', 'Assembly'],
  ['Emre Kaya', 'Assembly'],
  ['Ida Holm', 'Assembly'],
  ['Jonas Weiss', 'Assembly'],
  ['Lena Vogt', 'Design'],
  ['Marek Nowak', 'Design'],
  ['Noor Aziz', 'Design'],
  ['Oskar Lind', 'Service'],
  ['Pia Lorenz', 'Service'],
  ['Tom Becker', 'Service'],
];
const quarters = [
  ['Jan', 'Feb', 'Mar'],
  ['Apr', 'May', 'Jun'],
  ['Jul', 'Aug', 'Sep'],
  ['Oct', 'Nov', 'Dec'],
];
const months = quarters.flat();

const rows = people.map(([name, team], index) => ({
  name,
  team,
  ...Object.fromEntries(months.map((month, at) => [month, 12 + ((index * 5 + at * 7) % 10)])),
}));

const yearOf = (records: readonly any[]): number =>
  records.reduce((total, { data }) => months.reduce((sum, month) => sum + data[month], total), 0);

export function render(host: HTMLElement) {
  const store: any = new Store({ fields: ['name', 'team', ...months], data: rows, groupField: 'team' });

  const grid = new GridPanel({
    renderTo: host,
    title: 'Days planned',
    height: 460,
    store,
    features: [{ ftype: 'groupingsummary', groupHeaderTpl: '{name}' }],
    plugins: [{ ptype: 'cellediting', clicksToEdit: 1 }],
    columns: [
      { text: 'Name', dataIndex: 'name', width: 140, locked: true, summaryRenderer: () => 'Team' },
      {
        text: 'Year',
        width: 72,
        align: 'end',
        locked: true,
        renderer: (_value: unknown, _cell: unknown, record: any) => yearOf([record]),
        summaryType: yearOf,
      },
      ...quarters.map((quarter, index) => ({
        text: `Quarter ${index + 1}`,
        columns: quarter.map((month) => ({
          text: month,
          dataIndex: month,
          width: 72,
          align: 'end' as const,
          summaryType: 'sum',
          editor: { wtype: 'numberfield', minValue: 0, maxValue: 23 } as const,
        })),
      })),
    ],
  });

  return () => {
    grid.destroy();
    store.destroy();
  };
}
