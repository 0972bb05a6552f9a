/*
 * Sets the selection model of a grid with 100,000 rows against a set of ids and a few marks.
 * `prepare` brings the model to a starting selection, and the measured functions change it and
 * force a layout. The reference works on the grid's own drawn elements.
 */
import { GridPanel, Store } from '../../src';
import { compare } from '../compare';

const rows = Array.from({ length: 100_000 }, (_, id) => ({ id, name: `Name ${id}` }));
const store: any = new Store({ fields: ['id', 'name'], data: rows });
const grid: any = new GridPanel({
  renderTo: document.body,
  store,
  width: 600,
  height: 600,
  selModel: { mode: 'MULTI' },
  columns: [{ text: 'Name', dataIndex: 'name', flex: 1 }],
});
const model = grid.getSelectionModel();
const { view } = grid;
store.getRange();

let ids = new Set<number>();

/** Selects rows by hand: a set of their ids, and marks at those that are drawn. */
function select(chosen: readonly { id: number }[]): void {
  ids = new Set(chosen.map(({ id }) => id));
  // Rows that aren't drawn are just ids in the set. Comparing the record index with ids works
  // because a row's id is its position in `rows`.
  for (const item of view.all.slice()) {
    const isSelected = ids.has(Number(item.dataset.recordindex));
    item.classList.toggle('w-grid-item-selected', isSelected);
    item.rows[0].setAttribute('aria-selected', String(isSelected));
  }
  view.el.dom.offsetHeight;
}

compare('all of 100,000 rows selected', {
  prepare: () => model.deselectAll(),
  ours() {
    model.selectAll();
    view.el.dom.offsetHeight;
  },
  reference: () => select(rows),
});

compare('one of them alone', {
  prepare: () => model.selectAll(),
  ours() {
    model.select(5);
    view.el.dom.offsetHeight;
  },
  reference: () => select(rows.slice(5, 6)),
});

compare('a range of 1,000, one row longer', {
  prepare: () => model.selectRange(100, 1099),
  ours() {
    model.selectRange(100, 1100);
    view.el.dom.offsetHeight;
  },
  // The end of `slice` is left out, so 1101 is needed to include row 1100.
  reference: () => select(rows.slice(100, 1101)),
});
