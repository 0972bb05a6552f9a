import { htmlDecode } from '../../core/StringUtil';
import type { Model } from '../../data/model/Model';
import type { Column } from '../column/Column';
import { cellOf } from '../view/rowLookups';
import type { TableView } from '../view/TableView';
import { baseSteps } from '../view/templateChains';

const parser = document.createElement('template');

/** Tags, whose attributes may hold any signs; and signs in the rest that are neither plain nor encoded by us. */
const tags = /<\/?[a-z](?:"[^"]*"|'[^']*'|[^"'>])*>/gi;
const others = /<|&(?!(?:amp|gt|lt|quot|#39);)/;

/** The text that people see of some markup. A space that only keeps an empty cell open is none. */
export function textOf(markup: string): string {
  const bare = markup.includes('<') ? markup.replace(tags, '') : markup;
  const text = others.test(bare) ? parse(markup).textContent : htmlDecode(bare);
  return !text || text === '\u00a0' ? '' : text;
}

/** A browser takes its time for this. */
function parse(markup: string): DocumentFragment {
  parser.innerHTML = markup;
  return parser.content;
}

/** The markup inside cells, row by row. Rows that aren't drawn are written for it, but make no elements. */
export function readCells(records: readonly Model[], columns: readonly Column[]): string[][] {
  const halves = [...new Set(columns.map((column) => column.getView() as TableView))].map((view) =>
    readHalf(
      view,
      records,
      columns.filter((column) => column.getView() === view),
    ),
  );
  return halves.length === 1
    ? (halves[0] as string[][])
    : records.map((_, row) => halves.flatMap((rows) => rows[row] as string[]));
}

function readHalf(view: TableView, records: readonly Model[], columns: readonly Column[]): string[][] {
  return view.withOwnValues(() => {
    // How the cells themselves would look is of no interest.
    view.pass = { ...view.beginPass(), selectsCells: false, position: null };
    try {
      return records.map((record) => {
        const row = view.getRowByRecord(record);
        return row ? readRow(row, columns) : writeRow(view, record, columns);
      });
    } finally {
      view.pass = null;
    }
  });
}

const readRow = (row: HTMLElement, columns: readonly Column[]): string[] =>
  columns.map((column) => cellOf(row, column)?.firstElementChild?.innerHTML ?? '');

function writeRow(view: TableView, record: Model, columns: readonly Column[]): string[] {
  const { dataSource, store } = view;
  const rowIndex = view.indexOfRow(record);
  const recordIndex = dataSource.isFeatureStore ? store.indexOf(record) : rowIndex;
  const isPlain = view.cellTpl.fn === baseSteps.cellTpl.fn;
  return columns.map((column, index) => {
    const out: unknown[] = [];
    view.renderCell(column, record, recordIndex, rowIndex, index, out);
    return isPlain ? String(out.at(-2)) : contentOf(out.join(''));
  });
}

/** What stands in the element inside a cell that others have written something around. */
const contentOf = (cell: string): string =>
  parse(`<table><tr>${cell}</tr></table>`).querySelector('.w-grid-cell-inner')?.innerHTML ?? '';
