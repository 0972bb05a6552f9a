import type { Model } from '../../data/model/Model';
import { getActiveElement } from '../../dom/elementTabOrder';
import { elementCache, type RecordedNode } from '../../dom/nodeRecords';
import { type ItemNode, linkedRecords, linkRecords } from '../../view/items';
import type { TableView } from './TableView';
import { baseSteps } from './templateChains';

export type RowReuse = typeof rowReuse;

const hasMarkup = /[<&]/;

/** Showing other records in the rows that are there, which takes a fraction of the time that new ones take. */
export const rowReuse = {
  /** Whether rows are drawn as nothing but texts. */
  hasPlainRows(this: TableView): boolean {
    const { rowTpl, cellTpl, tpl } = this;
    return (
      !this.headerFns &&
      !this.footerFns &&
      tpl.fn === baseSteps.tpl.fn &&
      rowTpl.fn === baseSteps.outerRowTpl.fn &&
      rowTpl.nextTpl.fn === baseSteps.rowTpl.fn &&
      cellTpl.fn === baseSteps.cellTpl.fn &&
      this.getGridColumns().every(({ renderer, updater }) => !renderer && !updater)
    );
  },

  /** Whether the items can show other records: they are plain, and the focus isn't in them. */
  canReuseRows(this: TableView): boolean {
    // What has taken the focus for a moment, such as a mask, gives it back to the element that had it.
    const isFocused = this.cellFocused && getActiveElement() !== this.el.dom;
    return !this.getRowClass && this.hasPlainRows() && !isFocused && this.hasCurrentCells();
  },

  /** Whether the rows there are were drawn with the columns there are. */
  hasCurrentCells(this: TableView): boolean {
    const columns = this.getGridColumns();
    const cells = this.all.first(true)?.rows[0]?.cells ?? [];
    return (
      cells.length === columns.length &&
      columns.every((column, index) => cells[index].getAttribute('data-columnid') === column.getItemId())
    );
  },

  /**
   * Has the items show so many other records, the first of which has the index. Tells of items that go and come.
   * Answers the items, or nothing when they have to be drawn.
   */
  reuseRows(this: TableView, records: readonly Model[], startIndex: number): ItemNode[] | null {
    const { all } = this;
    if (!records.length || all.getCount() !== records.length || !this.canReuseRows()) {
      return null;
    }
    const nodes: ItemNode[] = all.slice();
    this.fireItemMutationEvent('itemremove', linkedRecords(nodes), all.startIndex, nodes, this);
    if (this.destroyed || this.pass) {
      return null;
    }
    this.pass = this.beginPass();
    try {
      nodes.forEach((node, position) => {
        this.writeItem(node, records[position], startIndex + position);
      });
    } finally {
      this.pass = null;
    }
    all.fill(nodes, startIndex);
    linkRecords(nodes, records);
    this.noteNodes(nodes);
    this.fireItemMutationEvent('itemadd', records, startIndex, nodes, this);
    return nodes;
  },

  /** Makes an item that of another record. */
  writeItem(this: TableView, item: ItemNode, record: any, rowIndex: number): void {
    const { selectionModel } = this.pass ?? this.beginPass();
    const isSelected = !this.panel?.disableSelection && !!selectionModel.isRowSelected?.(record);
    const row = (item as unknown as HTMLTableElement).rows[0] as HTMLElement;
    release(item);
    item.id = this.getRowId(record);
    item.setAttribute('data-recordId', String(record.internalId));
    item.setAttribute('data-recordIndex', String(rowIndex));
    const cls = [
      this.itemCls,
      isSelected && this.selectedItemCls,
      this.stripeRows && rowIndex % 2 && this.altRowCls,
    ]
      .filter(Boolean)
      .join(' ');
    if (item.className !== cls) {
      item.className = cls;
    }
    if (row.hasAttribute('aria-selected') !== isSelected) {
      row.toggleAttribute('aria-selected');
      if (isSelected) {
        row.setAttribute('aria-selected', 'true');
      }
    }
    this.getGridColumns().forEach((column, index) => {
      this.writePlainCell(row.children[index] as HTMLElement, column, record, rowIndex, index);
    });
  },

  writePlainCell(
    this: TableView,
    cell: HTMLElement,
    column: any,
    record: any,
    rowIndex: number,
    columnIndex: number,
  ): void {
    const pass = this.pass ?? this.beginPass();
    const { plainCls } = this.getCellPlan(pass, column, columnIndex);
    const value = record.data[column.dataIndex];
    const isEmpty = value == null || value.length === 0;
    const text: string = isEmpty ? column.emptyCellText : String(value);
    const inner = cell.firstElementChild as HTMLElement;
    const node = inner.firstChild;
    if (cell.className !== plainCls) {
      cell.className = plainCls;
      cell.removeAttribute('aria-describedby');
      cell.removeAttribute('aria-selected');
    }
    if (isEmpty && hasMarkup.test(text)) {
      inner.innerHTML = text;
    } else if (node?.nodeType === Node.TEXT_NODE && !node.nextSibling) {
      if ((node as Text).data !== text) {
        (node as Text).data = text;
      }
    } else {
      inner.textContent = text;
    }
    if (record.dirty) {
      this.markDirtyCell(cell, record, column);
    }
    if (pass.selectsCells && pass.selectionModel.isCellSelected(this, rowIndex, column)) {
      this.markSelectedCell({ record, column }, true);
    }
  },
};

/** Lets wrappers go that know the item by its former record. */
function release(item: ItemNode): void {
  const held = elementCache[item.id];
  if (held?.dom === item) {
    held.collect();
  } else {
    (item as RecordedNode)._dovaData = null;
  }
}
