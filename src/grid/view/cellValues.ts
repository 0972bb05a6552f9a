import type { Model } from '../../data/model/Model';
import type { Column } from '../column/Column';
import type { TableView } from './TableView';

type Attributes = Record<string, unknown>;

/** What the template of the whole block of rows gets. Its own view keeps the record and uses it for every block. */
export interface TableValues {
  view: TableView;
  rows: readonly Model[] | null;
  /** The columns to draw; null for all visible ones. */
  columns: Column[] | null;
  /** Index of the first row in the view's data source. */
  viewStartIndex: number;
  tableStyle: string;
  /** Width of all columns together. */
  fullWidth: number;
  tableCls: string[];
}

/** What the templates of a row get; features add more. */
export interface RowValues {
  view: TableView;
  columns: Column[] | null;
  record: any;
  recordId: string | number;
  /** Index in the view's store. */
  recordIndex: number;
  /** Index in the view's data source. -1 stands for rows that are no record's own, such as sums. */
  rowIndex: number;
  /** Id of the item's element. */
  rowId: string;
  /** Classes of the item's element, and of the row with the cells. */
  itemClasses: string[];
  rowClasses: string[];
  itemCls: string;
  rowCls: string;
  /** More attributes of the row. */
  rowAttr: Attributes;
  rowRole: string;
  itemStyle: string;
  [more: string]: any;
}

/** What the templates of a cell get, and what renderers may change. */
export interface CellValues {
  record: any;
  column: Column;
  recordIndex: number;
  rowIndex: number;
  /** Place of the column among those that are drawn. */
  columnIndex: number;
  cellIndex: number;
  align: string;
  /** Classes of the element inside the cell. */
  innerCls: string;
  /** More classes of the cell, its styles and attributes as text, and the styles of the element inside. */
  tdCls: string;
  tdStyle: string;
  tdAttr: string;
  style: string;
  /** Attributes of the cell, and of the element inside it. */
  cellAttr: Attributes;
  cellInnerAttr: Attributes;
  unselectableAttr: string;
  classes: string[];
  /** Markup. */
  value: unknown;
  cellRole: string;
  /** An older name for classes of the cell. */
  css?: string;
  [more: string]: any;
}

export const makeTableValues = (): TableValues => ({
  view: null as never,
  rows: null,
  columns: null,
  viewStartIndex: 0,
  tableStyle: '',
  fullWidth: 0,
  tableCls: [],
});

export const makeRowValues = (): RowValues => ({
  view: null as never,
  columns: null,
  record: null,
  recordId: '',
  recordIndex: -1,
  rowIndex: -1,
  rowId: '',
  itemClasses: [],
  rowClasses: [],
  itemCls: '',
  rowCls: '',
  rowAttr: {},
  rowRole: '',
  itemStyle: '',
});

export const makeCellValues = (): CellValues => ({
  record: null,
  column: null as never,
  recordIndex: -1,
  rowIndex: -1,
  columnIndex: 0,
  cellIndex: 0,
  align: '',
  innerCls: '',
  tdCls: '',
  tdStyle: '',
  tdAttr: '',
  style: '',
  cellAttr: {},
  cellInnerAttr: {},
  unselectableAttr: '',
  classes: ['w-grid-cell w-grid-td'],
  value: '',
  cellRole: '',
});
