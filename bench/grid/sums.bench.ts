/*
 * Measures 1,000 single edits of one field in three kinds of grid: with a sorter on that field,
 * with five sums below, and with five sums for each group. The reference writes the same values
 * into plain elements and adds them up once. The grids have stores of their own over the same
 * rows, and turn, which only the grid's side raises, decides the values for both.
 */
import '../../src/grid/buffered/BufferedRenderer';
import { type FeatureConfig, GridPanel, Store } from '../../src';
import { compare } from '../compare';

const fields = ['a', 'b', 'c', 'd', 'e'];
const rows = Array.from({ length: 1000 }, (_, id) => ({
  id,
  kind: id % 10,
  ...Object.fromEntries(fields.map((name, index) => [name, (id * (index + 7)) % 997])),
}));

const makeGrid = (features: FeatureConfig[], config: object = {}): any =>
  new GridPanel({
    renderTo: document.body,
    store: new Store({ fields: ['id', 'kind', ...fields], data: rows, ...config }),
    width: 600,
    height: 600,
    columns: fields.map((dataIndex) => ({ text: dataIndex, dataIndex, width: 100, summaryType: 'sum' })),
    features,
  });

const cells = rows.map(({ id }) => {
  const cell = document.createElement('div');
  cell.textContent = String(id);
  return cell;
});
// Only 60 of the 1,000 elements are in the page; the others are written to as well.
document.body.append(...cells.slice(0, 60));

let turn = 0;
// The list is built before the loop starts, so all three grids stand in the page during the first
// measurement.
for (const [name, grid] of [
  ['with a sorted column', makeGrid([], { sorters: 'a' })],
  ['with five sums', makeGrid([{ ftype: 'summary', dock: 'bottom' }])],
  ['with five sums for each of ten groups', makeGrid([{ ftype: 'groupingsummary' }], { groupField: 'kind' })],
] as const) {
  const records = grid.store.getRange();
  compare(`1,000 single edits ${name}`, {
    ours() {
      turn++;
      for (const record of records) {
        // The value depends on the id and not on the record's place. It grows by one with each
        // turn and wraps at 997, so each edit is a real change: id 1 gets 32, then 33.
        record.set('a', (record.id * 31 + turn) % 997);
      }
    },
    reference() {
      let sum = 0;
      cells.forEach((cell, index) => {
        const value = (index * 31 + turn) % 997;
        cell.textContent = String(value);
        sum += value;
      });
      return sum;
    },
    rounds: 5,
  });
  grid.destroy();
}
