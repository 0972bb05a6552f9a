/*
 * Sets the spreadsheet selection model of a grid with 12 columns against marks set by hand. Whole
 * rows are compared first, then a block of cells that grows by a column. `selectRows` and
 * `selectCells` go through the elements in `view.all`, so their work on the page depends on how
 * many rows are drawn, not on the 100,000 in the store.
 */
import { GridPanel, Store } from '../../src';
import { compare } from '../compare';

const names = Array.from({ length: 12 }, (_, index) => `field${index}`);
/**
 * A cell holds the id plus the column's index, so `field3` of row 10 is 13.
 */
const rows = Array.from({ length: 100_000 }, (_, id) => ({
  id,
  ...Object.fromEntries(names.map((name, index) => [name, id + index])),
}));
const store: any = new Store({ fields: ['id', ...names], data: rows });
const grid: any = new GridPanel({
  renderTo: document.body,
  store,
  width: 1200,
  height: 600,
  selModel: 'spreadsheet',
  columns: names.map((name) => ({ text: name, dataIndex: name, width: 90 })),
});
const model = grid.getSelectionModel();
const { view } = grid;
store.getRange();

/** Selects rows by hand: a set of their ids, and marks at those that are drawn. */
function selectRows(chosen: readonly { id: number }[]): void {
  const ids = new Set(chosen.map(({ id }) => id));
  for (const item of view.all.slice()) {
    const isSelected = ids.has(Number(item.dataset.recordindex));
    item.classList.toggle('w-grid-item-selected', isSelected);
    item.rows[0].setAttribute('aria-selected', String(isSelected));
  }
  view.el.dom.offsetHeight;
}

/** The same for the cells from the first one to a row and a column. */
function selectCells(lastRow: number, lastColumn: number): void {
  for (const item of view.all.slice()) {
    const row = Number(item.dataset.recordindex);
    [...item.rows[0].cells].forEach((cell, column) => {
      const isSelected = row <= lastRow && column <= lastColumn;
      cell.classList.toggle('w-grid-cell-selected', isSelected);
      cell.setAttribute('aria-selected', String(isSelected));
    });
  }
  view.el.dom.offsetHeight;
}

compare('all of 100,000 rows selected', {
  prepare: () => model.deselectAll(),
  ours() {
    model.selectAll();
    view.el.dom.offsetHeight;
  },
  reference: () => selectRows(rows),
});

compare('one of them alone', {
  prepare: () => model.selectAll(),
  ours() {
    model.select(5);
    view.el.dom.offsetHeight;
  },
  reference: () => selectRows(rows.slice(5, 6)),
});

compare('100,000 rows of 8 columns, one column more', {
  // The pairs hold the column first and then the row: columns 1 to 8 over all rows, which the
  // measured call extends to column 9.
  prepare: () => model.selectCells([1, 0], [8, rows.length - 1]),
  ours() {
    model.selectCells([1, 0], [9, rows.length - 1]);
    view.el.dom.offsetHeight;
  },
  // The last row is the limit, so every drawn row passes the row test and the column alone
  // decides.
  reference: () => selectCells(rows.length - 1, 9),
});
