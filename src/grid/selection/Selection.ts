import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import type { Model } from '../../data/model/Model';
import { linkedRecords } from '../../view/items';
import type { NodeCache } from '../../view/NodeCache';
import { CellContext } from '../CellContext';
import type { Column } from '../column/Column';
import type { LockingView } from '../locking/LockingView';
import type { TableView } from '../view/TableView';
import type { Extension } from './extension';
import type { SpreadsheetModel } from './SpreadsheetModel';

/** First and last index of rows or columns; the last is lower when there are none. */
export type Range = [first: number, last: number];

export type RowVisitor = (record: any) => unknown;
export type ColumnVisitor = (column: any, index: number) => unknown;
/** The position goes on to other cells after each call: clone it to keep it. */
export type CellVisitor = (position: CellContext, columnIndex: number, rowIndex: number) => unknown;

export interface Selection {
  clone(): this;
  contains(item: any): boolean;
  getCount(): number;
  clear(): void;
  setRangeStart(start?: any): void;
  setRangeEnd(end: any): void;
  /** Takes in an area that the extender has proposed. */
  extendRange(extension: Extension): void;
  selectAll(): void;
  isAllSelected(): boolean;
  getLastSelected?(): Model | undefined;
  // A visitor that answers false ends the walk.
  eachRow(visit: RowVisitor, scope?: any): void;
  eachColumn(visit: ColumnVisitor, scope?: any): void;
  eachCell(visit: CellVisitor, scope?: any): void;
  /** Has the drawn rows show it. */
  show(): void;
  /** The corners of the selection, if it is one block. */
  getBlock(): [first: CellContext, last: CellContext] | null;
}

/**
 * What a spreadsheet model has selected: rows, cells or columns. Rows are counted as the outermost grid shows them,
 * columns among all that can be seen there.
 */
export class Selection extends Base {
  static {
    define(this, 'Dova.grid.selection.Selection', {});
  }

  declare readonly type: 'rows' | 'cells' | 'columns';
  declare readonly isRows?: true | undefined;
  declare readonly isCells?: true | undefined;
  declare readonly isColumns?: true | undefined;
  /** That of the outermost grid; for a locked one it stands for both halves. */
  declare view: TableView;
  /** Whether everything was selected at once. */
  declare allSelected?: boolean;

  override construct(view: TableView): void {
    super.construct();
    this.view = view.ownerGrid.view;
  }

  /** Tells the model where the handle goes. */
  onSelectionFinish(): void {
    const model = this.view.getSelectionModel() as SpreadsheetModel;
    model.onSelectionFinish(this, ...(this.getBlock() ?? []));
  }

  // ---- The grid

  protected getSource(): TableView['dataSource'] {
    return this.view.dataSource;
  }

  getVisibleColumns(): Column[] {
    return this.view.getVisibleColumnManager().getColumns();
  }

  protected makePosition(row?: unknown, column?: unknown): CellContext {
    const position = new CellContext(this.view);
    return row === undefined ? position : position.setPosition(row, column);
  }

  /** The rows that are drawn. A locked grid may have them in one half alone. */
  private getDrawnItems(): NodeCache {
    const { isLockingView, normalView, lockedView, all } = this.view as unknown as LockingView;
    return isLockingView ? (normalView.all.getCount() ? normalView : lockedView).all : all;
  }

  protected getDrawnRange(): Range {
    const items = this.getDrawnItems();
    return items.getCount() ? [items.startIndex, items.endIndex] : [0, -1];
  }

  protected getDrawnRecords(): Model[] {
    return linkedRecords(this.getDrawnItems().slice());
  }
}

/** Whether a row is a record's own, not one that stands for those of a closed group. */
export const isData = (record: any): boolean => !!record && !record.isNonData;
