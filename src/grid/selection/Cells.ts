/*
 * Keeps a rectangle as two corner positions and works out ranges, counts, records and visits from
 * them when asked. Ranges include both ends, and `[0, -1]` stands for none, so loops over it do
 * nothing and its count is 0. Methods that set corners end in `paint`, which compares the new
 * rectangle with `lastRange` and tells the view about drawn cells that differ. `followRows` is the
 * exception: it moves the corners along with their records and leaves the painting to others,
 * relying on the `rowCount` that was noted last.
 */
import { define } from '../../core/class/define';
import type { BufferedStore } from '../../data/buffered/BufferedStore';
import type { Model } from '../../data/model/Model';
import type { CellContext } from '../CellContext';
import type { Extension } from './extension';
import {
  type CellVisitor,
  type ColumnVisitor,
  isData,
  type Range,
  type RowVisitor,
  Selection,
} from './Selection';

/** The upper left and the lower right corner of a rectangle, each as column and row. */
type Corners = [first: [column: number, row: number], last: [column: number, row: number]];

/**
 * Borders count as inside. Null corners hold nothing, nor does an empty range, as no index is both
 * at least 0 and at most -1.
 */
const isInside = (corners: Corners | null | undefined, column: number, row: number): boolean =>
  !!corners &&
  column >= corners[0][0] &&
  column <= corners[1][0] &&
  row >= corners[0][1] &&
  row <= corners[1][1];

/** One rectangle of cells. It keeps its place while columns move, and goes with its records. */
export class Cells extends Selection {
  static {
    define(this, 'Dova.grid.selection.Cells', { type: 'cells', isCells: true });
  }

  declare readonly type: 'cells';
  declare readonly isCells: true;
  declare readonly isRows?: undefined;
  declare readonly isColumns?: undefined;
  /** Where the rectangle began and where it ends now: any two opposite corners. */
  declare startCell?: CellContext | null;
  declare endCell?: CellContext | null;
  /** What the cells show. */
  declare lastRange?: Corners | null;
  /** How many rows the grid had then. */
  declare private rowCount: number;

  /**
   * Sets the corners directly, because `setCorners` would paint. The copy has positions of its
   * own, so moving one rectangle leaves the other alone.
   */
  override clone(): this {
    const copy: Cells = new (this.self as any)(this.view);
    if (this.startCell && this.endCell) {
      copy.startCell = this.startCell.clone();
      copy.endCell = this.endCell.clone();
    }
    return copy as this;
  }

  // ---- The rectangle

  /** Rows and columns may have gone since it was drawn up: it ends where they do. */
  private getIndexes(name: 'rowIdx' | 'colIdx'): Range {
    const { startCell, endCell } = this;
    if (!startCell || !endCell) {
      return [0, -1];
    }
    const [start = 0, end = 0] = [startCell[name], endCell[name]];
    const count = name === 'rowIdx' ? this.getSource().getCount() : this.getVisibleColumns().length;
    // Only the far end is cut to what exists. Corners at rows 7 and 3 with 6 records left give
    // `[3, 5]`; with 2 records left they give `[3, 1]`, which the next line turns into the empty
    // range.
    const range: Range = [Math.min(start, end), Math.min(Math.max(start, end), Math.max(count - 1, 0))];
    return range[0] <= range[1] ? range : [0, -1];
  }

  getRowRange(): Range {
    return this.getIndexes('rowIdx');
  }

  getColumnRange(): Range {
    return this.getIndexes('colIdx');
  }

  getFirstRowIndex(): number {
    return this.getRowRange()[0];
  }

  getLastRowIndex(): number {
    return this.getRowRange()[1];
  }

  getFirstColumnIndex(): number {
    return this.getColumnRange()[0];
  }

  getLastColumnIndex(): number {
    return this.getColumnRange()[1];
  }

  getRange(): Corners {
    const [firstRow, lastRow] = this.getRowRange();
    const [firstColumn, lastColumn] = this.getColumnRange();
    return [
      [firstColumn, firstRow],
      [lastColumn, lastRow],
    ];
  }

  getRangeSize(): number {
    return this.getCount();
  }

  /**
   * Both ends count: columns 1 to 3 and rows 2 to 5 make 3 * 4 = 12 cells.
   */
  override getCount(): number {
    const [[firstColumn, firstRow], [lastColumn, lastRow]] = this.getRange();
    return (lastColumn - firstColumn + 1) * (lastRow - firstRow + 1);
  }

  override contains(position: any): boolean {
    return !!position?.isCellContext && this.containsIndexes(position.rowIdx, position.colIdx);
  }

  /**
   * Takes the row first, whereas `isInside` and the corners have the column first.
   */
  containsIndexes(row: number, column: number): boolean {
    return !!this.startCell && isInside(this.getRange(), column, row);
  }

  /**
   * The record where the rectangle ended, which is its upper row if it was drawn upwards.
   */
  override getLastSelected(): Model | undefined {
    return this.endCell ? this.getSource().getAt(this.endCell.rowIdx) : undefined;
  }

  // ---- Walking

  /** The records of the rectangle that are here. */
  getRecords(): Model[] {
    const source = this.getSource();
    const [first, last] = this.getRowRange();
    // A buffered store is read row by row, which gives what it has now without waiting for a load.
    // An empty range takes this way too: its length is 0, so the source isn't asked for rows 0 to
    // -1.
    const records: any[] =
      source.isBufferedStore || last < first
        ? Array.from({ length: last - first + 1 }, (_, index) => source.getAt(first + index))
        : source.getRange(first, last);
    return records.filter(isData);
  }

  override eachRow(visit: RowVisitor, scope: unknown = this): void {
    this.getRecords().every((record) => visit.call(scope, record) !== false);
  }

  override eachColumn(visit: ColumnVisitor, scope: unknown = this): void {
    const [first, last] = this.getColumnRange();
    this.getVisibleColumns()
      .slice(first, last + 1)
      .every((column, index) => visit.call(scope, column, first + index) !== false);
  }

  override eachCell(visit: CellVisitor, scope: unknown = this): void {
    const [first, last] = this.getColumnRange();
    // One position is moved from cell to cell, so a visitor that wants to keep a cell should clone
    // it.
    const position = this.makePosition();
    this.eachRow((record) => {
      position.setRow(record);
      for (let column = first; column <= last; column++) {
        if (visit.call(scope, position.setColumn(column), column, position.rowIdx as number) === false) {
          // Passed on to `eachRow`, so that a visitor's false ends the whole walk and not just
          // this row.
          return false;
        }
      }
      return true;
    });
  }

  // ---- Changing it

  override clear(): void {
    // The corners have to go first: `paint` then finds no current rectangle and deselects the
    // cells of `lastRange`.
    this.startCell = this.endCell = null;
    this.paint();
  }

  override setRangeStart(position: CellContext): void {
    this.setCorners(position, position);
  }

  setCorners(start: CellContext, end: CellContext): void {
    this.startCell = start.clone();
    this.endCell = end.clone();
    this.paint();
  }

  override setRangeEnd(position: CellContext): void {
    // Must be set before the prefetch, which asks for the rows of the new range, drawn or not.
    this.endCell = position.clone();
    const source = this.getSource();
    if (source.isBufferedStore) {
      // All of it may be copied.
      (source as unknown as BufferedStore).prefetchRange(...this.getRowRange());
    }
    this.paint();
  }

  override extendRange(extension: Extension): void {
    const { type, start, end } = extension;
    const [[firstColumn, firstRow], [lastColumn, lastRow]] = this.getRange();
    // The corner away from the growth stays. Rows 4 to 6 with an extension that starts at row 2
    // become 2 to 6, with the old lower right corner kept; growing the other way keeps the upper
    // left one.
    const isBefore = (extension[type] as number) < 0;
    if (isBefore) {
      this.setCorners(start, this.makePosition(lastRow, lastColumn));
    } else {
      this.setCorners(this.makePosition(firstRow, firstColumn), end);
    }
    const { record, column } = isBefore ? start : end;
    this.view.getNavigationModel().setPosition(column.getView()?.getPosition(record, column));
  }

  override selectAll(): void {
    const lastRow = this.getSource().getCount() - 1;
    const lastColumn = this.getVisibleColumns().length - 1;
    if (lastColumn >= 0) {
      this.setCorners(this.makePosition(0, 0), this.makePosition(lastRow, lastColumn));
    }
  }

  override isAllSelected(): boolean {
    const [[firstColumn, firstRow], [lastColumn, lastRow]] = this.getRange();
    // Without the check of `startCell`, no selection at all would pass for a full one in a grid
    // without rows and columns, where both sides are -1.
    return (
      !!this.startCell &&
      firstColumn === 0 &&
      firstRow === 0 &&
      lastColumn === this.getVisibleColumns().length - 1 &&
      lastRow === this.getSource().getCount() - 1
    );
  }

  /**
   * To be called when rows have come, have moved, or have gone from an index on: the rectangle goes with its records.
   * When these don't stand together any more, only the row where it ended stays selected: nobody has chosen those
   * between them. Answers false then, and when nothing is left.
   */
  followRows(removedAt?: number): boolean {
    const { startCell, endCell } = this;
    if (!startCell || !endCell) {
      return true;
    }
    const source = this.getSource();
    // Sorted by row, but still the same objects as the corners, so `setRow` below moves the
    // rectangle itself.
    const [upper, lower] =
      (startCell.rowIdx as number) <= (endCell.rowIdx as number)
        ? [startCell, endCell]
        : [endCell, startCell];
    // Looked up by id, as the store may hold another object for the record by now; -1 means that
    // it has gone.
    const [top, bottom] = [upper, lower].map(({ record }) =>
      record ? source.indexOf(source.getById(record.id)) : -1,
    ) as Range;
    // A corner whose record has gone moves to the edge of the gap. If rows 4 to 6 are removed from
    // under a rectangle of rows 2 to 5, its last row becomes 4 - 1 = 3.
    const first = top < 0 ? (removedAt ?? (upper.rowIdx as number)) : top;
    const last = bottom < 0 ? (removedAt === undefined ? (lower.rowIdx as number) : removedAt - 1) : bottom;
    const end = endCell === lower ? bottom : top;
    const growth = Math.abs(last - first) - ((lower.rowIdx as number) - (upper.rowIdx as number));
    // Rows coming or going can't change the height by more than they change the count. If records
    // of rows 2 and 3 are sorted to 1 and 8, the height grows by 6 while the count stays the same:
    // the rectangle is torn.
    const isTorn = Math.abs(growth) > Math.abs(source.getCount() - this.rowCount);
    // Nothing is left if a torn rectangle has lost the record where it ended, if both corner
    // records have gone, or if one has and the corners have passed each other. `lastRange` is
    // kept, so a later `paint` can still deselect its cells.
    if (isTorn ? end < 0 : Math.max(top, bottom) < 0 || (last < first && Math.min(top, bottom) < 0)) {
      this.startCell = this.endCell = null;
      return false;
    }
    upper.setRow(isTorn ? end : first);
    lower.setRow(isTorn ? end : last);
    this.lastRange = this.getRange();
    this.rowCount = source.getCount();
    return !isTorn;
  }

  // ---- Showing it

  override show(): void {
    // With no former rectangle to compare with, `paint` reports all drawn cells of the current one
    // again.
    this.lastRange = null;
    this.paint();
  }

  /** Brings the drawn cells up to date. With `anew` they may show anything. */
  paint(anew = false): void {
    const current = this.startCell ? this.getRange() : null;
    const former = this.lastRange;
    this.lastRange = current;
    this.rowCount = this.getSource()?.getCount();
    const all: Corners = [
      [0, 0],
      [this.getVisibleColumns().length - 1, this.getSource()?.getCount() - 1],
    ];
    const areas = anew ? [all] : [current, former].filter((area) => !!area);
    if (!areas.length) {
      return;
    }
    const [firstDrawn, lastDrawn] = this.getDrawnRange();
    // Walks the box around the old and the new rectangle, cut to the drawn rows. Going from rows 2
    // to 4 to rows 2 to 9 with rows 0 to 6 drawn, it visits 2 to 6 and selects the cells of 5 and
    // 6.
    const firstRow = Math.max(Math.min(...areas.map(([first]) => first[1])), firstDrawn);
    const lastRow = Math.min(Math.max(...areas.map(([, last]) => last[1])), lastDrawn);
    const firstColumn = Math.min(...areas.map(([first]) => first[0]));
    const lastColumn = Math.min(Math.max(...areas.map(([, last]) => last[0])), all[1][0]);
    const position = this.makePosition();
    for (let row = firstRow; row <= lastRow; row++) {
      position.setRow(row);
      for (let column = firstColumn; position.record && column <= lastColumn; column++) {
        const isSelected = isInside(current, column, row);
        if (anew || isSelected !== isInside(former, column, row)) {
          position.setColumn(column);
          this.view[isSelected ? 'onCellSelect' : 'onCellDeselect'](position);
        }
      }
    }
  }

  override getBlock(): [CellContext, CellContext] | null {
    const [[firstColumn, firstRow], [lastColumn, lastRow]] = this.getRange();
    return this.getCount() > 0
      ? [this.makePosition(firstRow, firstColumn), this.makePosition(lastRow, lastColumn)]
      : null;
  }
}
