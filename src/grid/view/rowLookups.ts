import { isElement, isNumber, isString } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import { get, getDom } from '../../dom/lookups';
import type { DovaEvent } from '../../event/DovaEvent';
import type { ItemNode } from '../../view/items';
import type { CellContext } from '../CellContext';
import type { Column } from '../column/Column';
import type { GroupStore } from '../feature/GroupStore';
import type { TableView } from './TableView';

interface State {
  /** The items that are drawn, by the `internalId` of their records. */
  itemNodes: Map<string | number, ItemNode>;
}

export type RowLookups = typeof rowLookups & State;

/** The cell of a column in a row; quickly, when the column's visible index is known. */
export function cellOf(
  row: HTMLElement,
  column: Column,
  index: number | false = column.getVisibleIndex(),
): HTMLElement | null {
  const id = column.getItemId();
  const { children } = row;
  const expected = index === false ? undefined : children[index];
  return (
    expected?.getAttribute('data-columnid') === id
      ? expected
      : ([...children].find((cell) => cell.getAttribute('data-columnid') === id) ?? null)
  ) as HTMLElement | null;
}

/** From records, indexes and positions to elements, and back. */
export const rowLookups = {
  // ---- The items that are drawn

  noteNodes(this: TableView, nodes: readonly ItemNode[]): void {
    for (const node of nodes) {
      if (node._dovaRecord) {
        this.itemNodes.set(node._dovaRecord.internalId, node);
      }
    }
  },

  forgetNodes(this: TableView, nodes: readonly ItemNode[]): void {
    const { itemNodes } = this;
    for (const node of nodes) {
      const { internalId } = node._dovaRecord ?? {};
      if (internalId !== undefined && itemNodes.get(internalId) === node) {
        itemNodes.delete(internalId);
      }
    }
  },

  /** The item of a record, also of one that has just left the store. Most records have none, which this tells at once. */
  getNodeByRecord(this: TableView, record: Model | null | undefined): ItemNode | null {
    return record ? this.getNodeById(record.internalId) : null;
  },

  getNodeById(this: TableView, internalId: string | number): ItemNode | null {
    const node = this.itemNodes.get(internalId);
    if (!node?.parentNode) {
      return null;
    }
    if (this.bufferedRenderer?.unseenRequest && node.classList.contains(this.unseenItemCls)) {
      // The item is asked for, perhaps to be measured or focused.
      this.bufferedRenderer.showUnseenRows();
    }
    return node;
  },

  getRowByRecord(this: TableView, record: Model): HTMLElement | null {
    return this.getRowFromItem(this.getNodeByRecord(record));
  },

  getRowById(this: TableView, internalId: string | number): HTMLElement | null {
    return this.getRowFromItem(this.getNodeById(internalId));
  },

  getRowId(this: TableView, record: Model): string {
    return this.constructRowId(record.internalId);
  },

  constructRowId(this: TableView, internalId: string | number): string {
    return `${this.id}-record-${internalId}`;
  },

  /** An element of the view by its id, or the row in it. */
  retrieveNode(this: TableView, id: string, dataRow?: boolean): HTMLElement | null {
    const node: HTMLElement | null = this.el?.getById(id, true) ?? null;
    return node && dataRow ? this.getRowFromItem(node) : node;
  },

  // ---- Rows

  /** The row with the cells: of a record, an index or an id, or around an element or an event's target. */
  getRow(this: TableView, info: any): HTMLElement | null {
    if ((!info && info !== 0) || !this.rendered) {
      return null;
    }
    if (isNumber(info) || info.isModel) {
      return this.getRowFromItem(this.getNode(info));
    }
    if (isString(info)) {
      return this.retrieveNode(info, true);
    }
    const node = getDom(info.isEvent ? info.target : info);
    if (!isElement(node)) {
      return null;
    }
    if (node.matches(this.itemSelector)) {
      return this.getRowFromItem(node);
    }
    const row = node.closest<HTMLElement>(this.rowSelector);
    return row && this.el.contains(row) ? row : null;
  },

  getRowFromItem(this: TableView, item: any): HTMLElement | null {
    // Behind the columns' sizes, if there are some.
    let row: HTMLElement | null = getDom(item)?.lastElementChild?.firstElementChild ?? null;
    while (row && !row.matches(this.rowSelector)) {
      row = row.nextElementSibling as HTMLElement | null;
    }
    return row;
  },

  getRecord(this: TableView, info: any): any {
    if (!info || this.store?.destroyed) {
      return undefined;
    }
    return info.isModel ? info : this.getRecordOfItem(this.getNode(info));
  },

  getRecordOfItem(this: TableView, item: HTMLElement | null): any {
    const id = item?.getAttribute('data-recordId');
    return id ? this.dataSource.getByInternalId(id) : undefined;
  },

  indexOf(this: TableView, info: any): number {
    const node = this.getNode(info);
    return node ? this.all.indexOf(node as ItemNode) : -1;
  },

  /** Index in the data source of the record that an element shows. */
  indexInStore(this: TableView, node: any): number {
    return node ? this.dataSource.indexOf(this.getRecord(node)) : -1;
  },

  indexOfRow(this: TableView, record: any): number {
    const { dataSource } = this;
    return record.isCollapsedPlaceholder
      ? (dataSource as GroupStore).indexOfPlaceholder(record)
      : dataSource.indexOf(record);
  },

  // ---- Cells

  /** The cell of a row, found in the ways of `getRow`, and of a column or its visible index. */
  getCell(this: TableView, rowInfo: any, given: Column | number): HTMLElement | null {
    const row = this.getRow(rowInfo);
    const column = isNumber(given) ? this.getHeaderAtIndex(given) : given;
    return row && column ? cellOf(row, column) : null;
  },

  /** The cell at an index that counts hidden columns too. */
  getCellInclusive(this: TableView, position: any, returnDom?: boolean): any {
    const column = position && this.getColumnManager().getHeaderAtIndex(position.column);
    const cell = column && this.getCell(position.row, column);
    return cell ? (returnDom ? cell : get(cell)) : false;
  },

  getColumnByPosition(this: TableView, position: any): Column | null | false {
    if (!position) {
      return false;
    }
    const { column } = position;
    if (column?.isColumn && !column.destroyed) {
      return column;
    }
    const view: TableView = position.view ?? this;
    return view.getVisibleColumnManager().getHeaderAtIndex(isNumber(column) ? column : position.colIdx);
  },

  getCellByPosition(this: TableView, position: any, returnDom?: boolean): any {
    if (!position) {
      return false;
    }
    const view: TableView = position.view ?? this;
    const column = this.getColumnByPosition(position);
    const cell = column && view.getCell(position.record ?? position.row, column);
    return cell ? (returnDom ? cell : get(cell)) : false;
  },

  getHeaderByCell(this: TableView, cell: any): any {
    const id = getDom(cell)?.getAttribute('data-columnid');
    return id ? this.ownerGrid.getVisibleColumnManager().getHeaderById(id) : false;
  },

  getPositionByEvent(this: TableView, event: DovaEvent): CellContext {
    const cell = event.getTarget(this.cellSelector);
    const item = event.getTarget(this.itemSelector);
    return this.getPosition(this.getRecord(item), this.getHeaderByCell(cell));
  },
};
