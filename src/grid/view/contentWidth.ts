import { isNumber } from '../../core/lang';
import { fly, getDom } from '../../dom/lookups';
import type { Column } from '../column/Column';
import type { TableView } from './TableView';

export type ContentWidth = typeof contentWidth;

/** No column gets narrower by itself. */
const leastWidth = 40;

/** Giving columns the width of what they show. */
export const contentWidth = {
  /**
   * The width that a column needs for its header and for the cells that are drawn. What wraps needs no more than there
   * is to be seen at once.
   */
  getMaxContentWidth(this: TableView, column: Column): number {
    const { cellWidth, cellWrap } = column;
    const body: HTMLElement | null = getDom(this.getNodeContainer());
    const cells = [...(body?.querySelectorAll<HTMLElement>(this.getCellSelector(column)) ?? [])];
    const [first] = cells;
    let widths: number[] = [];
    let lines = 0;
    if (first && cellWidth !== undefined) {
      const toggleWrap = () => {
        for (const { classList } of cellWrap ? cells : []) {
          classList.toggle('w-wrap-cell');
        }
      };
      // What has no room says how much it needs.
      this.setColumnWidth(column, 1);
      toggleWrap();
      widths = cells.map((cell) => cell.firstElementChild?.scrollWidth ?? 0);
      toggleWrap();
      // What can't scroll leaves the room behind its content out.
      lines = this.getCellPaddingAfter(first.firstElementChild);
      lines += this.columnLines ? fly(first, '_contentWidth').getBorderWidth('lr') : 0;
      this.setColumnWidth(column, cellWidth);
    }
    const width = Math.max(measureHeader(column), ...widths) + lines + 1;
    return Math.max(cellWrap ? Math.min(width, this.grid.getWidth()) : width, leastWidth);
  },

  /** The width in which none of the cells that are drawn cuts its content off. Nothing is written to find it out. */
  getFullCellWidth(this: TableView, column: Column): number {
    this.bufferedRenderer?.showUnseenRows();
    const body: HTMLElement | null = getDom(this.getNodeContainer());
    const cells = [...(body?.querySelectorAll<HTMLElement>(this.getCellSelector(column)) ?? [])];
    const [first] = cells;
    if (!first?.firstElementChild) {
      return 0;
    }
    const range = document.createRange();
    const widths = cells.map((cell) => {
      range.selectNodeContents(cell.firstElementChild ?? cell);
      return range.getBoundingClientRect().width;
    });
    const padding = fly(first.firstElementChild, '_contentWidth').getPadding('lr');
    return Math.ceil(Math.max(...widths) + padding + fly(first, '_contentWidth').getBorderWidth('lr'));
  },

  autoSizeColumn(this: TableView, given: Column | number): void {
    const column = isNumber(given) ? this.getHeaderAtIndex(given) : given;
    if (column?.isGroupHeader) {
      column.autoSize();
    } else if (column) {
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

/** The width in which a title can be read to its end, also while the way to its menu shows beside it. */
function measureHeader({ titleEl, triggerEl, rendered }: Column): number {
  if (!rendered) {
    return 0;
  }
  const title: CSSStyleDeclaration = titleEl.dom.style;
  const trigger: CSSStyleDeclaration | undefined = triggerEl?.dom.style;
  const { width } = title;
  const display = trigger?.display ?? '';
  title.width = 'max-content';
  trigger?.setProperty('display', 'block');
  const needed = titleEl.dom.getBoundingClientRect().width;
  title.width = width;
  trigger?.setProperty('display', display);
  return Math.ceil(needed);
}
