import { getActiveElement } from '../../dom/elementTabOrder';
import { fly } from '../../dom/lookups';
import type { Column } from '../column/Column';
import type { TableView } from './TableView';

export type ColumnMoves = typeof columnMoves;

/** Moving cells along with their columns, without drawing them anew. */
export const columnMoves = {
  /** Columns have moved, from one visible index to in front of another; the cells of all rows follow them. */
  moveColumn(this: TableView, _fromIndex?: number, _toIndex?: number, _count?: number): void {
    const body: HTMLElement | undefined = this.getNodeContainer()?.dom;
    if (!this.rendered || !body) {
      return;
    }
    const active = getActiveElement();
    if (!body.contains(active)) {
      this.arrangeCells(body);
      return;
    }
    // Elements lose the focus on their way.
    fly(active, '_view').suspendFocusEvents();
    try {
      this.arrangeCells(body);
    } finally {
      active.focus({ preventScroll: true });
      fly(active, '_view').resumeFocusEvents();
    }
  },

  arrangeCells(this: TableView, body: HTMLElement): void {
    const columns = this.getGridColumns();
    const ids = columns.map((column) => column.getItemId());
    const { firstCls, lastCls } = this;
    for (const row of body.querySelectorAll<HTMLTableRowElement>(
      `${this.rowSelector},tr.w-grid-row-summary`,
    )) {
      const cells = arrange(row, ids, (cell) => cell.getAttribute('data-columnid'));
      cells.forEach((cell, index) => {
        cell.classList.toggle(firstCls, index === 0);
        cell.classList.toggle(lastCls, index === cells.length - 1);
      });
    }
    for (const group of body.querySelectorAll('colgroup')) {
      arrange(group, columns.map(getSizerCls), ({ className }) => className);
    }
  },
};

const getSizerCls = (column: Column) => column.getCellId();

/** Puts the children of an element into an order of names, moving those alone that stand elsewhere. */
function arrange(
  parent: Element,
  order: readonly string[],
  nameOf: (child: Element) => string | null,
): Element[] {
  const children = new Map([...parent.children].map((child) => [nameOf(child), child]));
  const arranged = order.flatMap((name) => children.get(name) ?? []);
  let next: Element | null = null;
  for (const child of arranged.toReversed()) {
    if (child.nextElementSibling !== next) {
      parent.insertBefore(child, next);
    }
    next = child;
  }
  return arranged;
}
