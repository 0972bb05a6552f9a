import type { Column } from '../column/Column';
import type { TableView } from './TableView';

export type ColumnWidths = typeof columnWidths;

/** The widths of the cells. They are written to the elements: strict pages drop styles from markup. */
export const columnWidths = {
  /** Has rows be drawn with the widths that the columns have now. Answers the sum. */
  syncColumnWidths(this: TableView, columns: readonly Column[]): number {
    let sum = 0;
    for (const column of columns) {
      column.cellWidth = column.getCellWidth() || column.minWidth || 0;
      sum += column.cellWidth;
    }
    return sum;
  },

  /** Gives all cells of a column another width. */
  setColumnWidth(this: TableView, column: Column, width: number): void {
    column.cellWidth = width;
    const body: HTMLElement | undefined = this.body.dom;
    if (body) {
      this.sizeCells(body, [column]);
    }
  },

  /** Gives the cells in an element the widths of their columns. */
  sizeCells(this: TableView, element: HTMLElement, columns: readonly Column[]): void {
    for (const column of columns) {
      const width = `${column.cellWidth}px`;
      for (const cell of element.querySelectorAll<HTMLElement>(this.getColumnSizerSelector(column))) {
        cell.style.width = width;
      }
    }
  },

  /** The same for rows that have just been drawn with all columns. */
  sizeNewRows(this: TableView, body: HTMLElement): void {
    const columns = this.getGridColumns();
    body.style.width = `${this.tableValues.fullWidth}px`;
    if (!this.isFlat()) {
      this.sizeCells(body, columns);
      return;
    }
    const widths = columns.map(({ cellWidth }) => `${cellWidth}px`);
    for (const item of this.getItemsIn(body) as unknown as HTMLTableElement[]) {
      const { cells } = item.rows[0] as HTMLTableRowElement;
      widths.forEach((width, index) => {
        (cells[index] as HTMLElement).style.width = width;
      });
    }
  },
};
