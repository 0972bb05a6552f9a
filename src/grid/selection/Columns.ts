/*
 * Holds a list of columns and no rows: walks over cells take the data rows from the source as they
 * go. Whatever changes the choice of columns goes through `setColumns`, which swaps the list and
 * then has only the columns that came or went redrawn. Visits follow the order of the list, while
 * indexes given to visitors are places among the visible columns. `getContiguousSelection` sorts
 * the list as a side effect, and `getBlock` builds on it.
 */
import { define } from '../../core/class/define';
import type { CellContext } from '../CellContext';
import type { Column } from '../column/Column';
import type { Extension } from './extension';
import { type CellVisitor, type ColumnVisitor, isData, type RowVisitor, Selection } from './Selection';

/** Selected columns, each with all of its cells. */
export class Columns extends Selection {
  static {
    define(this, 'Dova.grid.selection.Columns', { type: 'columns', isColumns: true });
  }

  declare readonly type: 'columns';
  declare readonly isColumns: true;
  declare readonly isRows?: undefined;
  declare readonly isCells?: undefined;
  /** In the order in which they were added, until the change is told: then in that of the headers. */
  declare selectedColumns?: Column[];
  /** Where a range begins. */
  declare startColumn?: Column | null;
  /** Where a range of clicks on headers begins. */
  declare lastColumnSelected?: Column | null;

  /**
   * Copies the list but not `startColumn` or `lastColumnSelected`, so the copy has no range under
   * way.
   */
  override clone(): this {
    const copy: Columns = new (this.self as any)(this.view);
    copy.selectedColumns = this.getColumns().slice();
    return copy as this;
  }

  getColumns(): readonly Column[] {
    return this.selectedColumns ?? [];
  }

  override contains(column: Column): boolean {
    return this.getColumns().includes(column);
  }

  override getCount(): number {
    return this.getColumns().length;
  }

  // ---- Changing it

  add(column: Column): void {
    // Keeps the list free of duplicates, which `isAllSelected` and the test for adjacent columns
    // need, as both go by its length.
    if (!this.contains(column)) {
      this.setColumns([...this.getColumns(), column]);
    }
  }

  remove(column: Column): void {
    this.setColumns(this.getColumns().filter((each) => each !== column));
  }

  override clear(): void {
    this.setColumns([]);
  }

  private setColumns(columns: readonly Column[]): void {
    const former = this.getColumns();
    // Must come before the refresh, which asks `contains` whether to select or deselect. From
    // columns A and B to B and C, A is deselected, C is selected and B isn't touched.
    this.selectedColumns = columns.slice();
    this.refreshColumns(
      ...former.filter((column) => !columns.includes(column)),
      ...columns.filter((column) => !former.includes(column)),
    );
  }

  override setRangeStart(column: Column): void {
    this.startColumn = column;
    this.setColumns([column]);
  }

  override setRangeEnd(column: Column): void {
    const columns = this.getVisibleColumns();
    // Without a start the range is the column itself. From place 4 back to place 1 it covers
    // places 1 to 4, in place of what was selected before.
    const places = [columns.indexOf(this.startColumn ?? column), columns.indexOf(column)];
    this.setColumns(columns.slice(Math.min(...places), Math.max(...places) + 1));
  }

  override extendRange({ start, end }: Extension): void {
    const more = this.getVisibleColumns().slice(start.colIdx, (end.colIdx as number) + 1);
    // Adds to the selection, unlike `setRangeEnd`; the set drops columns that were in it already.
    this.setColumns([...new Set([...this.getColumns(), ...more])]);
  }

  override selectAll(): void {
    this.setColumns(this.getVisibleColumns());
  }

  override isAllSelected(): boolean {
    // Needs at least one column, or a grid with none visible would count as fully selected.
    return this.getCount() > 0 && this.getCount() === this.getVisibleColumns().length;
  }

  // ---- Walking

  override eachRow(visit: RowVisitor, scope: unknown = this): void {
    const source = this.getSource();
    // Both counts are asked for at each turn, so the walk ends if a visitor clears the selection
    // or rows go.
    for (let row = 0; this.getCount() && row < source.getCount(); row++) {
      const record = source.getAt(row);
      if (isData(record) && visit.call(scope, record) === false) {
        return;
      }
    }
  }

  override eachColumn(visit: ColumnVisitor, scope: unknown = this): void {
    const columns = this.getVisibleColumns();
    this.getColumns().every((column) => visit.call(scope, column, columns.indexOf(column)) !== false);
  }

  override eachCell(visit: CellVisitor, scope: unknown = this): void {
    const columns = this.getColumns().slice();
    // The visitor gets this same object for each cell and has to clone it to keep it.
    const position = this.makePosition();
    this.eachRow((record) => {
      position.setRow(record);
      return columns.every((column) => {
        position.setColumn(column);
        return visit.call(scope, position, position.colIdx as number, position.rowIdx as number) !== false;
      });
    });
  }

  // ---- Showing it

  override show(): void {
    this.refreshColumns(...this.getColumns());
  }

  /** Has the drawn cells of columns show whether these are selected. Columns that can't be seen have none. */
  refreshColumns(...given: Column[]): void {
    // Before the view is rendered there is nothing to update; `show` can bring the cells up to
    // date later.
    if (!this.view.rendered || !given.length) {
      return;
    }
    const visible = this.getVisibleColumns();
    const columns = given.filter((column) => visible.includes(column));
    for (const record of this.getDrawnRecords()) {
      for (const column of columns) {
        this.view[this.contains(column) ? 'onCellSelect' : 'onCellDeselect']({ record, column });
      }
    }
  }

  /** The first and the last of the selected columns, null unless they stand side by side. Puts the list in order. */
  getContiguousSelection(): [first: Column, last: Column] | null {
    const visible = this.getVisibleColumns();
    // Sorts a copy, so whoever holds the former list sees no change in it.
    const columns = this.getColumns().toSorted((a, b) => visible.indexOf(a) - visible.indexOf(b));
    const [first] = columns;
    const last = columns.at(-1);
    this.selectedColumns = columns;
    // Places 2, 3 and 4 pass, as 4 - 2 = 3 - 1. Places 2 and 4 don't, as 2 isn't 1. An empty list
    // has no first column and gives null.
    return first && last && visible.indexOf(last) - visible.indexOf(first) === columns.length - 1
      ? [first, last]
      : null;
  }

  override getBlock(): [CellContext, CellContext] | null {
    const columns = this.getContiguousSelection();
    const count = this.getSource().getCount();
    return columns && count
      ? [this.makePosition(0, columns[0]), this.makePosition(count - 1, columns[1])]
      : null;
  }
}
