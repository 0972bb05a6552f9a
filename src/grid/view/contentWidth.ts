import { isNumber } from '../../core/lang';
import { fly, getDom } from '../../dom/lookups';
import type { Column } from '../column/Column';
import type { TableView } from './TableView';

export type ContentWidth = typeof contentWidth;

/** No column gets narrower by itself. */
const leastWidth = 40;

/** Giving columns the width of what they show. */
export const contentWidth = {
  /** The width that a column needs for its header and for the cells that are drawn. */
  getMaxContentWidth(this: TableView, column: Column): number {
    const { cellWidth } = column;
    const body: HTMLElement | null = getDom(this.getNodeContainer());
    const cells = [...(body?.querySelectorAll<HTMLElement>(this.getCellSelector(column)) ?? [])];
    const [first] = cells;
    let widths: number[] = [];
    let lines = 0;
    if (first && cellWidth !== undefined) {
      // What has no room says how much it needs.
      this.setColumnWidth(column, 1);
      widths = cells.map((cell) => cell.firstElementChild?.scrollWidth ?? 0);
      // What can't scroll leaves the room behind its content out.
      lines = this.getCellPaddingAfter(first.firstElementChild);
      lines += this.columnLines ? fly(first, '_contentWidth').getBorderWidth('lr') : 0;
      this.setColumnWidth(column, cellWidth);
    }
    return Math.max(Math.max(measureHeader(column), ...widths) + lines + 1, leastWidth);
  },

  autoSizeColumn(this: TableView, given: Column | number): void {
    const column = isNumber(given) ? this.getHeaderAtIndex(given) : given;
    if (column?.isGroupHeader) {
      column.autoSize();
    } else if (column) {
      column.flex = null;
      column.setWidth(this.getMaxContentWidth(column));
    }
  },

  expandToFit(this: TableView, column: Column | number): void {
    this.autoSizeColumn(column);
  },

  getCellPaddingAfter(this: TableView, cell: any): number {
    return fly(cell, '_contentWidth').getPadding('r');
  },
};

function measureHeader({ textEl, titleEl, rendered }: Column): number {
  if (!rendered) {
    return 0;
  }
  const { style } = textEl.dom;
  const { display, overflow, textOverflow } = style;
  Object.assign(style, { display: 'table-cell', overflow: 'visible', textOverflow: 'clip' });
  const width = textEl.dom.getBoundingClientRect().width;
  Object.assign(style, { display, overflow, textOverflow });
  return Math.ceil(width) + titleEl.getPadding('lr');
}
