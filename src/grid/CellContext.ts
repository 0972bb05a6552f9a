import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { isArray, isElement, isNumber } from '../core/lang';
import type { Model } from '../data/model/Model';
import type { DovaElement } from '../dom/DovaElement';
import { get } from '../dom/lookups';
import type { Column } from './column/Column';
import type { TableView } from './view/TableView';

/** What one argument of `setPosition` can say. */
type Place = { view?: TableView; row?: unknown; column?: unknown } | readonly [column: unknown, row: unknown];

/**
 * The place of one cell: its view, record and column, with their indexes. It changes through its setters alone, and
 * whoever keeps one that belongs to others clones it.
 */
export class CellContext extends Base {
  static {
    define(this, 'Dova.grid.CellContext', { isCellContext: true, generation: 0 });
  }

  declare readonly isCellContext: true;
  declare view: TableView;
  declare record: Model | null | undefined;
  /** Index of the record in the view's data source. */
  declare rowIdx: number | undefined;
  declare column: Column;
  /** Index of the column among the visible ones. */
  declare colIdx: number | undefined;
  /** Another number whenever the cell is another one. */
  declare generation: number;
  /** The elements, where an event has brought the position. */
  declare rowElement?: HTMLElement | null;
  declare cellElement?: HTMLElement | null;

  /** Puts positions in the order in which they are read. */
  static compare(a: CellContext, b: CellContext): number {
    return (a.rowIdx as number) - (b.rowIdx as number) || (a.colIdx as number) - (b.colIdx as number);
  }

  override construct(view?: TableView): void {
    this.view = view as TableView;
  }

  // ---- Moving

  /**
   * Takes a row (an index, a record or an element) and a column (or its index); or one argument: a list of column and
   * row, another position, or an object with `row`, `column` and perhaps `view`.
   */
  setPosition(place: Place | CellContext): this;
  setPosition(row: unknown, column: unknown): this;
  setPosition(...given: [any, any?]): this {
    let [row, column] = given;
    if (given.length === 1) {
      const place = given[0];
      if (isArray(place)) {
        [column, row] = place;
      } else if (place?.isCellContext) {
        return this.setAll(place.view, place.rowIdx, place.colIdx, place.record, place.column);
      } else {
        this.view = place?.view || this.view;
        row = place?.row;
        column = place?.column;
      }
    }
    return this.setRow(row).setColumn(column);
  }

  setAll(
    view: TableView,
    rowIdx?: number,
    colIdx?: number,
    record?: Model | null,
    column?: Column | null,
  ): this {
    this.view = view;
    this.rowIdx = rowIdx;
    this.colIdx = colIdx;
    this.record = record;
    this.column = column as Column;
    this.generation++;
    return this;
  }

  /** An index is kept within the rows; a negative one counts from the end. */
  setRow(row: unknown): this {
    const { record, view } = this;
    const source = view?.dataSource;
    if (isNumber(row)) {
      const last = Math.max((source?.getCount() ?? 0) - 1, 0);
      this.rowIdx = row < 0 ? Math.max(last + 1 + row, 0) : Math.min(row, last);
      this.record = source?.getAt(this.rowIdx);
    } else if ((row as any)?.isModel) {
      this.record = row as Model;
      this.rowIdx = source?.indexOf(this.record) ?? -1;
    } else if (isElement(row) || (row as any)?.isElement) {
      this.record = view.getRecord(row);
      this.rowIdx = source?.indexOf(this.record) ?? -1;
    }
    if (this.record !== record) {
      this.generation++;
    }
    return this;
  }

  setColumn(given: unknown): this {
    const { column, view } = this;
    if (isNumber(given)) {
      this.colIdx = given;
      this.column = view.getVisibleColumnManager().getHeaderAtIndex(given) as Column;
    } else if ((given as any)?.isHeader) {
      this.column = given as Column;
      this.colIdx = view.getVisibleColumnManager().getHeaderIndex(this.column);
    }
    if (this.column !== column) {
      this.generation++;
    }
    return this;
  }

  /** Finds the indexes of record and column anew; what has gone is replaced by what stands there now. */
  refresh(): this {
    const { view, record, rowIdx, column, colIdx = 0 } = this;
    const columns = view.getGridColumns();
    const isShown = !!record && view.dataSource.indexOf(record) >= 0;
    this.setRow(isShown ? record : rowIdx);
    return this.setColumn(
      columns.includes(column) ? column : Math.max(Math.min(colIdx, columns.length - 1), 0),
    );
  }

  /** Moves to the next (1) or previous (-1) column that has a cell in the row, from one end of it to the other. */
  navigate(direction: number): void {
    const columns = this.view.getVisibleColumnManager().getColumns();
    // A row that isn't drawn has no cells at all.
    for (let tried = 0; tried < columns.length; tried++) {
      const next = (this.colIdx as number) + direction;
      this.setColumn(next < 0 ? columns.length - 1 : next >= columns.length ? 0 : next);
      if (this.getCell(true)) {
        return;
      }
    }
  }

  // ---- Elements

  /** The cell's element, false when it isn't drawn; the node instead of a wrapper when asked. */
  getCell(returnDom: true): HTMLElement | false;
  getCell(returnDom?: false): DovaElement | false;
  getCell(returnDom?: boolean): any {
    return this.view.getCellByPosition(this, returnDom);
  }

  getRow(returnDom: true): HTMLElement | null;
  getRow(returnDom?: false): DovaElement | null;
  getRow(returnDom?: boolean): any {
    const row = this.view.getRow(this.record);
    return returnDom ? row : get(row);
  }

  /** The element of the whole item, which can have more rows than the record's own. */
  getNode(returnDom: true): HTMLElement | null;
  getNode(returnDom?: false): DovaElement | null;
  getNode(returnDom?: boolean): any {
    const node = this.view.getNode(this.record);
    return returnDom ? node : get(node);
  }

  isFirstColumn(): boolean | undefined {
    const cell = this.getCell(true);
    return cell ? !cell.previousElementSibling : undefined;
  }

  isLastColumn(): boolean | undefined {
    const cell = this.getCell(true);
    return cell ? !cell.nextElementSibling : undefined;
  }

  isLastRenderedRow(): boolean {
    return this.rowIdx === this.view.all.endIndex;
  }

  getLastColumnIndex(): number {
    return ((this.getRow(true) as HTMLTableRowElement | null)?.cells.length ?? 0) - 1;
  }

  // ---- Comparing

  /** Whether the other position names the same record and column, in whichever view. */
  isEqual(other: CellContext | null | undefined): boolean {
    return !!other?.isCellContext && other.record === this.record && other.column === this.column;
  }

  clone(): CellContext {
    const copy: CellContext = new (this.self as any)(this.view);
    copy.rowIdx = this.rowIdx;
    copy.colIdx = this.colIdx;
    copy.record = this.record;
    copy.column = this.column;
    return copy;
  }
}
