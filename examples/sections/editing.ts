import { GridPanel, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 7;
export const title = 'Editing';
export const summary =
  'A double click or Enter edits a cell. Tab goes on to the next one, Enter keeps the value, Esc drops it.';

const states = ['New', 'Packed', 'Shipped', 'On hold'];

export function render(host: HTMLElement) {
  const store: any = new Store({
    fields: ['customer', 'state', { name: 'due', type: 'date' }, { name: 'pieces', type: 'int' }],
    data: [
      { id: 1, customer: 'Brinkmann Elektro', state: 'New', due: new Date(2024, 4, 3), pieces: 12 },
      { id: 2, customer: 'Kita Sonnenhof', state: 'Packed', due: new Date(2024, 4, 7), pieces: 3 },
      { id: 3, customer: 'Hotel Adler', state: 'Shipped', due: new Date(2024, 4, 12), pieces: 40 },
      { id: 4, customer: 'Radhaus Süd', state: 'On hold', due: new Date(2024, 5, 1), pieces: 7 },
    ],
  });

  const grid = new GridPanel({
    renderTo: host,
    title: 'Orders',
    height: 240,
    store,
    plugins: [{ ptype: 'cellediting' }],
    columns: [
      { text: 'Customer', dataIndex: 'customer', flex: 1, editor: { wtype: 'textfield', allowBlank: false } },
      { text: 'State', dataIndex: 'state', width: 140, editor: { wtype: 'combobox', store: states } },
      { wtype: 'datecolumn', text: 'Due', dataIndex: 'due', width: 140, editor: 'datefield' },
      {
        text: 'Pieces',
        align: 'end',
        dataIndex: 'pieces',
        width: 100,
        editor: { wtype: 'numberfield', minValue: 1 },
      },
    ],
  });

  return () => {
    grid.destroy();
    store.destroy();
  };
}
