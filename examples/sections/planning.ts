import { type ColumnOptions, Format, GridPanel, LocalStorageProvider, StateManager, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 8;
export const title = 'Planning sheet';
export const summary =
  'Ten thousand jobs and their hours. Headers filter, group and lock, also when they are dragged over the line. Ranges can be copied from and to a spreadsheet program and filled by the small square; F2 or a double click edits.';

const tasks = ['Paint hall', 'Rewire floor', 'Service lift', 'Clean ducts', 'Replace doors', 'Test alarms'];
const teams = ['Assembly', 'Electrics', 'Painting', 'Service'];
const quarters = [
  ['Jan', 'Feb', 'Mar'],
  ['Apr', 'May', 'Jun'],
  ['Jul', 'Aug', 'Sep'],
  ['Oct', 'Nov', 'Dec'],
];
const months = quarters.flat();

/** Each job takes three months. */
const jobs = Array.from({ length: 10_000 }, (_, index) => ({
  id: index + 1,
  job: `${tasks[index % tasks.length]} ${Math.floor(index / tasks.length) + 1}`,
  team: teams[(index * 7 + Math.floor(index / 5)) % teams.length],
  ...Object.fromEntries(
    [0, 1, 2].map((later) => [months[(index * 5 + later) % 12], 8 + ((index * 3 + later * 11) % 32)]),
  ),
}));

const month = (name: string): Partial<ColumnOptions> => ({
  text: name,
  dataIndex: name,
  width: 72,
  align: 'end',
  filter: 'number',
  summaryType: 'sum',
  summaryFormatter: 'number("0,000")',
  editor: { wtype: 'numberfield', minValue: 0, maxValue: 744, selectOnFocus: true },
});

export function render(host: HTMLElement) {
  const former = StateManager.getProvider();
  StateManager.setProvider(new LocalStorageProvider());

  const hours = months.map((name) => ({ name, type: 'int' as const, allowNull: true }));
  const store = new Store({ fields: ['job', 'team', ...hours], data: jobs, groupField: 'team' });
  const grid = new GridPanel({
    renderTo: host,
    title: 'Hours planned',
    height: 560,
    stateful: true,
    stateId: 'planning',
    store,
    columnLines: true,
    selModel: { type: 'spreadsheet', extensible: 'y' },
    features: [{ ftype: 'groupingsummary' }],
    plugins: ['gridfilters', 'cellediting', 'clipboard', 'selectionreplicator'],
    columns: [
      {
        text: 'Job',
        dataIndex: 'job',
        width: 160,
        locked: true,
        filter: 'string',
        editor: 'textfield',
        summaryType: 'count',
        summaryRenderer: (count: number) => `${Format.number(count, '0,000')} jobs`,
      },
      { text: 'Team', dataIndex: 'team', width: 104, locked: true, filter: 'list' },
      ...quarters.map((names, index) => ({
        text: `Quarter ${index + 1}`,
        stateId: `quarter${index + 1}`,
        columns: names.map(month),
      })),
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
