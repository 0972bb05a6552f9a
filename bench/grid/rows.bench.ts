/*
 * Measures the drawing of plain rows, without buffering, against markup made by hand. A grid and a
 * table of 60 rows and 10 columns are first made and thrown away, then one pair is kept and
 * redrawn, given other records, and updated cell by cell. Last comes a pair with 100 columns, of
 * which one is resized. The grids share one store, and the updates change the records and the raw
 * rows for good.
 */
import { GridPanel, Store, StringUtil } from '../../src';
import { compare } from '../compare';

const fields = ['name', 'city', 'street', 'mail', 'state', 'due', 'count', 'net', 'tax', 'open'];
const makeRow = (id: number): Record<string, any> => ({
  id,
  ...Object.fromEntries(fields.map((name, index) => [name, index < 6 ? `${name} ${id}` : id * index])),
});

/** As many rows as a grid draws of a large store. */
const rows = Array.from({ length: 60 }, (_, id) => makeRow(id));
const store: any = new Store({ fields: ['id', ...fields], data: rows });
const width = 90;

const makeGrid = (
  columns: object[] = fields.map((dataIndex) => ({ text: dataIndex, dataIndex, width })),
): any =>
  new GridPanel({
    renderTo: document.body,
    store,
    width: 920,
    height: 600,
    columns,
    bufferedRenderer: false,
  });

const cellsOf = (row: Record<string, any>) =>
  fields
    .map((name) => `<div role="gridcell" tabindex="-1">${StringUtil.htmlEncode(row[name])}</div>`)
    .join('');
const markupOf = (row: Record<string, any>) =>
  `<div class="row" role="row" data-id="${row.id}">${cellsOf(row)}</div>`;

/** A table made by hand: flex boxes, widths by one rule each. */
function makeTable(): HTMLElement {
  const table = document.createElement('div');
  const headers = fields.map((name) => `<div role="columnheader">${name}</div>`).join('');
  table.innerHTML = `<style>
    .row { display: flex; height: 24px } .row > div { flex: none; width: ${width}px; padding: 0 8px;
    overflow: hidden; white-space: nowrap; text-overflow: ellipsis; border-bottom: 1px solid #ddd }
    .rows { width: 920px; height: 570px; overflow: auto }</style>
    <div class="row" role="row">${headers}</div><div class="rows">${rows.map(markupOf).join('')}</div>`;
  document.body.append(table);
  return table;
}

compare('a grid of 60 rows and 10 columns', {
  ours() {
    const grid = makeGrid();
    grid.el.dom.offsetHeight;
    grid.destroy();
  },
  reference() {
    const table = makeTable();
    table.offsetHeight;
    table.remove();
  },
  rounds: 25,
  aim: 3,
});

const grid = makeGrid();
const table = makeTable();

compare('all rows drawn anew', {
  ours() {
    grid.view.refresh();
    grid.view.el.dom.offsetHeight;
  },
  reference() {
    (table.lastElementChild as HTMLElement).innerHTML = rows.map(markupOf).join('');
    table.offsetHeight;
  },
  rounds: 25,
  aim: 2,
});

const orders = [rows, rows.toReversed()];
const records = [store.getRange(), store.getRange().toReversed()];
/**
 * Halved and taken modulo 2, the counts 1 to 6 pick the orders 0, 1, 1, 0, 0, 1. With jumps % 2
 * alone, a side whose turn comes at every second count would get the same order each time.
 */
let jumps = 0;
compare('other records in the rows that are there', {
  prepare() {
    jumps++;
  },
  ours() {
    grid.view.reuseRows(records[(jumps >> 1) % 2], 0);
    grid.view.el.dom.offsetHeight;
  },
  reference() {
    const shown = orders[(jumps >> 1) % 2] as Record<string, any>[];
    [...(table.lastElementChild as HTMLElement).children].forEach((node, index) => {
      const row = shown[index] as Record<string, any>;
      (node as HTMLElement).dataset.id = row.id;
      fields.forEach((name, column) => {
        // Only the text nodes are rewritten; the elements stay and take over another row's id.
        ((node.children[column] as HTMLElement).firstChild as Text).data = row[name];
      });
    });
    table.offsetHeight;
  },
  rounds: 25,
  aim: 1.5,
});
grid.view.refresh();

let round = 0;
compare('600 cells updated', {
  ours() {
    // Both sides raise the same counter, so a cell never gets the value it already has.
    round++;
    for (let index = 0; index < 60; index++) {
      const record = store.getAt(index);
      for (const name of fields) {
        record.set(name, `${name} ${round}`);
      }
    }
    grid.view.el.dom.offsetHeight;
  },
  reference() {
    round++;
    // dataset gives strings, so the numeric id is turned into one for the lookup. Finding rows by
    // id also makes the order left by the part before irrelevant.
    const cells = new Map(
      [...table.querySelectorAll<HTMLElement>('[data-id]')].map((row) => [row.dataset.id, row]),
    );
    for (let index = 0; index < 60; index++) {
      const row = rows[index] as Record<string, any>;
      fields.forEach((name, column) => {
        row[name] = `${name} ${round}`;
        (cells.get(String(row.id))?.children[column] as HTMLElement).textContent = row[name];
      });
    }
    table.offsetHeight;
  },
  aim: 2,
});

grid.destroy();
table.remove();

const wide = makeGrid(Array.from({ length: 100 }, (_, index) => ({ text: `${index}`, dataIndex: 'name' })));
const strip = document.createElement('div');
strip.innerHTML = `<style>.w { display: flex } .w > div { flex: none; width: 100px }</style>${rows
  .map(() => `<div class="w">${'<div>x</div>'.repeat(100)}</div>`)
  .join('')}`;
document.body.append(strip);
const [column] = wide.getColumns();

compare('one of 100 columns resized', {
  ours() {
    // Picks a width other than the present one, so each run has something to resize. The reference
    // switches between 100 and 120 px likewise, but has to write it into 60 cells.
    column.setWidth(column.width === 100 ? 120 : 100);
    wide.view.el.dom.offsetHeight;
  },
  reference() {
    for (const row of strip.querySelectorAll<HTMLElement>('.w')) {
      const cell = row.firstElementChild as HTMLElement;
      cell.style.width = cell.style.width === '120px' ? '100px' : '120px';
    }
    strip.offsetHeight;
  },
  rounds: 50,
});

wide.destroy();
strip.remove();
store.destroy();
