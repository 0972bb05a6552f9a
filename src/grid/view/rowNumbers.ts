import type { TableView } from './TableView';

interface State {
  /** How many rows the panel has told of. */
  toldRowCount?: number;
}

export type RowNumbers = typeof rowNumbers & State;

/** Tells assistive technology which rows it finds, and how many there are: most are never drawn. */
export const rowNumbers = {
  /** Counted from 1, the row of headers included. */
  getRowNumber(this: TableView, index: number): number {
    return index + (this.headerCt.hiddenHeaders ? 1 : 2);
  },

  writeIndex(
    this: TableView,
    item: HTMLElement,
    index: number,
    row: HTMLElement | null = this.getRowFromItem(item),
  ): void {
    item.setAttribute('data-recordIndex', String(index));
    row?.setAttribute('aria-rowindex', String(this.getRowNumber(index)));
  },

  tellRowCount(this: TableView): void {
    for (const column of this.getGridColumns()) {
      column.onRowsCounted?.();
    }
    const dom: HTMLElement | undefined = this.panel?.ariaEl?.dom;
    const count = this.getRowNumber((this.dataSource?.getCount() ?? 0) - 1);
    if (dom && count !== this.toldRowCount) {
      this.toldRowCount = count;
      dom.setAttribute('aria-rowcount', String(count));
    }
  },

  /** The headers have come or gone. */
  renumberRows(this: TableView): void {
    const { all } = this;
    all.slice().forEach((item, position) => {
      this.writeIndex(item, all.startIndex + position);
    });
    this.tellRowCount();
  },
};
