import { isEmpty, ownDate, tell } from '../../core/lang';
import { htmlEncode } from '../../core/StringUtil';
import { markup } from '../../core/text/markup';
import type { Model } from '../../data/model/Model';
import { fly, getDom } from '../../dom/lookups';
import { markNode } from '../../dom/nodeClasses';
import { type ItemNode, linkRecords } from '../../view/items';
import type { CellContext } from '../CellContext';
import type { Column } from '../column/Column';
import {
  type CellValues,
  makeCellValues,
  makeRowValues,
  makeTableValues,
  type RowValues,
  type TableValues,
} from './cellValues';
import type { TableView } from './TableView';
import { baseSteps } from './templateChains';

/** What all cells of a column have in common while a block of rows is drawn. */
interface CellPlan {
  column: Column;
  /** Index among all columns, as renderers get it. */
  fullIndex: number;
  isSelectable: boolean;
  /** Classes in front of and behind those that depend on the record. */
  baseCls: string;
  edgeCls: string;
  /** Classes of a cell that has nothing of its own, and its markup up to the text. */
  plainCls: string;
  opening: string;
}

/** One drawing of a block of rows. */
interface Pass {
  plans: CellPlan[];
  selectionModel: any;
  selectsCells: boolean;
  /** The focused cell. */
  position: CellContext | null;
  hasPlainCells: boolean;
}

type CellPlace = Pick<CellContext, 'record' | 'column'>;

interface State {
  tableValues: TableValues;
  rowValues: RowValues;
  cellValues: CellValues;
  pass: Pass | null;
}

export type RowRendering = typeof rowRendering & State;

/** Drawing rows as text, and the marks of selected ones. */
export const rowRendering = {
  /** Gives nested drawing, such as that of a renderer that refreshes the view, records of its own. */
  withOwnValues<T>(this: TableView, draw: () => T): T {
    if (!this.pass) {
      return draw();
    }
    const { tableValues, rowValues, cellValues, pass } = this;
    this.tableValues = makeTableValues();
    this.rowValues = makeRowValues();
    this.cellValues = makeCellValues();
    this.pass = null;
    try {
      return draw();
    } finally {
      Object.assign(this, { tableValues, rowValues, cellValues, pass });
    }
  },

  collectData(this: TableView, records: readonly Model[], startIndex: number): TableValues {
    const { tableValues } = this;
    this.rowValues.view = this;
    return Object.assign(tableValues, {
      view: this,
      rows: records,
      columns: null,
      viewStartIndex: startIndex,
      tableStyle: `width:${this.headerCt.getTableWidth()}px`,
    });
  },

  cleanupData(this: TableView): void {
    const { tableValues, rowValues } = this;
    tableValues.view = rowValues.view = null as never;
    tableValues.columns = tableValues.rows = null;
  },

  // ---- Rows

  renderRows(
    this: TableView,
    records: readonly Model[],
    columns: Column[],
    viewStartIndex: number,
    out: any[],
  ): void {
    const { rowValues, pass } = this;
    rowValues.columns = columns;
    this.pass = this.beginPass();
    try {
      for (let position = 0; position < records.length; position++) {
        this.renderRow(records[position] as Model, viewStartIndex + position, out);
      }
    } finally {
      this.pass = pass;
      rowValues.view = null as never;
      rowValues.columns = rowValues.record = null;
    }
  },

  beginPass(this: TableView): Pass {
    const selectionModel: any = this.getSelectionModel();
    return {
      plans: [],
      selectionModel,
      selectsCells: !!(selectionModel.isCellModel || selectionModel.isSpreadsheetModel),
      position: this.getNavigationModel().getPosition(true),
      hasPlainCells: this.cellTpl.fn === baseSteps.cellTpl.fn,
    };
  },

  /** Writes the item of a record; without a list to write to it answers the markup. */
  renderRow(this: TableView, record: any, rowIndex: number, out?: any[]): string | undefined {
    if (!out) {
      const text: any[] = [];
      this.withOwnValues(() => this.renderRow(record, rowIndex, text));
      return text.join('');
    }
    const { rowValues, dataSource, panel } = this;
    const { itemClasses, rowClasses } = rowValues;
    const isItem = rowIndex !== -1;
    rowValues.view = this;
    rowValues.rowRole = this.rowAriaRole;
    this.cellValues.cellRole = this.cellAriaRole;
    rowValues.rowAttr = {};
    rowValues.record = record;
    rowValues.recordId = record.internalId;
    // Only a source of the view's own, such as that of groups, has other places than the store.
    rowValues.recordIndex = dataSource?.isFeatureStore ? this.store.indexOf(record) : rowIndex;
    rowValues.rowIndex = rowIndex;
    rowValues.rowId = this.getRowId(record);
    rowValues.itemCls = rowValues.rowCls = '';
    rowValues.columns ??= this.getVisibleColumnManager().getColumns();
    itemClasses.length = rowClasses.length = 0;
    if (isItem) {
      const { selectionModel } = this.pass ?? this.beginPass();
      itemClasses.push(this.itemCls);
      if (!panel?.disableSelection && selectionModel.isRowSelected?.(record)) {
        itemClasses.push(this.selectedItemCls);
        rowValues.rowAttr['aria-selected'] = true;
      }
      if (this.stripeRows && rowIndex % 2) {
        itemClasses.push(this.altRowCls);
      }
      const own = tell(this.getRowClass, this, [record, rowIndex, null, dataSource]);
      if (own) {
        rowClasses.push(own);
      }
    }
    this.rowTpl.applyOut(rowValues, out, this.tableValues);
    return undefined;
  },

  // ---- Cells

  getCellPlan(this: TableView, pass: Pass, column: Column, columnIndex: number): CellPlan {
    const known = pass.plans[columnIndex];
    if (known?.column === column) {
      return known;
    }
    const isSelectable = !!(column.enableTextSelection ?? this.enableTextSelection);
    const edgeCls = [
      column.isFirstVisible && this.firstCls,
      column.isLastVisible && this.lastCls,
      !isSelectable && this.unselectableCls,
    ]
      .filter(Boolean)
      .join(' ');
    const plan: CellPlan = {
      column,
      fullIndex: this.getColumnManager().getHeaderIndex(column),
      isSelectable,
      baseCls: column.getCellId(),
      edgeCls,
      plainCls: [this.cellValues.classes[0], column.getCellId(), column.tdCls, edgeCls]
        .filter(Boolean)
        .join(' '),
      opening: '',
    };
    if (pass.hasPlainCells) {
      const out: any[] = [];
      const values = makeCellValues();
      values.column = column;
      values.align = column.textAlign;
      values.innerCls = column.innerCls ?? '';
      values.cellRole = this.cellAriaRole;
      values.unselectableAttr = isSelectable ? '' : 'unselectable="on"';
      values.tdCls = plan.plainCls;
      baseSteps.cellTpl.applyOut(values, out);
      plan.opening = out.slice(0, 2).join('');
    }
    pass.plans[columnIndex] = plan;
    return plan;
  },

  renderCell(
    this: TableView,
    column: Column,
    record: any,
    recordIndex: number,
    rowIndex: number,
    columnIndex: number,
    out: any[],
  ): void {
    const pass = this.pass ?? this.beginPass();
    const plan = this.getCellPlan(pass, column, columnIndex);
    const { dataIndex } = column;
    const raw = record.data[dataIndex as string];
    const isDirty = this.markDirty && record.dirty && record.isModified(dataIndex);
    const isSelected = pass.selectsCells && pass.selectionModel.isCellSelected(this, recordIndex, column);
    const isFocused =
      pass.position?.record && pass.position.column === column && pass.position.record.id === record.id;
    // Features exchange renderers while they draw, so the column's own is asked each time.
    if (!column.renderer && pass.hasPlainCells && !isDirty && !isSelected && !isFocused) {
      out.push(plan.opening, isEmpty(raw) ? column.emptyCellText : htmlEncode(raw), '</div></td>');
      return;
    }
    const { cellValues } = this;
    const { classes } = cellValues;
    cellValues.record = record;
    cellValues.column = column;
    cellValues.recordIndex = recordIndex;
    cellValues.rowIndex = rowIndex;
    cellValues.columnIndex = cellValues.cellIndex = columnIndex;
    cellValues.align = column.textAlign;
    cellValues.innerCls = column.innerCls ?? '';
    cellValues.tdCls = cellValues.tdStyle = cellValues.tdAttr = cellValues.style = '';
    cellValues.cellAttr = {};
    cellValues.cellInnerAttr = {};
    cellValues.unselectableAttr = plan.isSelectable ? '' : 'unselectable="on"';
    classes.length = 1;
    classes.push(plan.baseCls);
    const value = column.renderer ? this.applyRenderer(plan, ownDate(raw)) : raw;
    cellValues.value = isEmpty(value) ? column.emptyCellText : column.renderer ? value : htmlEncode(value);
    if (cellValues.tdCls) {
      classes.push(cellValues.tdCls);
    }
    if (column.tdCls) {
      classes.push(column.tdCls);
    }
    if (isDirty) {
      classes.push(this.dirtyCls);
      if (column.dirtyTextElementId) {
        cellValues.tdAttr += markup` aria-describedby="${column.dirtyTextElementId}"`;
      }
    }
    if (plan.edgeCls) {
      classes.push(plan.edgeCls);
    }
    if (isSelected) {
      classes.push(this.selectedCellCls);
      cellValues.tdAttr += ' aria-selected="true"';
    }
    if (isFocused) {
      classes.push(this.focusedItemCls);
    }
    cellValues.tdCls = classes.join(' ');
    this.cellTpl.applyOut(cellValues, out);
    cellValues.column = cellValues.record = null as never;
  },

  /** The markup that a column's renderer answers for the cell at hand. */
  applyRenderer(this: TableView, { column, fullIndex }: CellPlan, raw: unknown): unknown {
    const { cellValues, store } = this;
    const { record, recordIndex } = cellValues;
    const scope = column.usingDefaultRenderer ? column : (column.scope ?? this.ownerCt);
    let value: unknown;
    try {
      value = column.renderer.call(scope, raw, cellValues, record, recordIndex, fullIndex, store, this);
    } catch (error) {
      // A value that it can't take leaves one cell empty, not all rows.
      reportError(error);
    }
    if (cellValues.css) {
      // Older renderers name classes so.
      record.cssWarning = true;
      cellValues.tdCls += ` ${cellValues.css}`;
      cellValues.css = undefined;
    }
    return value;
  },

  /** Writes the columns' widths for tables whose first row isn't one of cells. */
  renderColumnSizer(this: TableView, values: { columns?: Column[] | null }, out: any[]): void {
    const columns = values.columns ?? this.getVisibleColumnManager().getColumns();
    out.push('<colgroup role="presentation">');
    for (const column of columns) {
      out.push(markup`<col role="presentation" class="${column.getCellId()}">`);
    }
    out.push('</colgroup>');
  },

  // ---- Elements

  /** Draws single records as elements outside the document. */
  drawInBuffer(this: TableView, records: readonly Model[], index: number, columns?: Column[]): HTMLElement {
    return this.withOwnValues(() => {
      const values = this.collectData(records, index);
      values.columns = columns ?? null;
      try {
        const buffer = document.createElement('div');
        buffer.innerHTML = this.tpl.apply(values);
        const body = buffer.querySelector(this.getBodySelector()) as HTMLElement;
        if (columns) {
          this.sizeCells(body, columns);
        } else {
          this.sizeNewRows(body);
        }
        return body;
      } finally {
        this.cleanupData();
      }
    });
  },

  /** The item of one record, with all cells or those of some columns. */
  createRowElement(this: TableView, record: any, index: number, columns?: Column[]): HTMLElement {
    const { children } = this.drawInBuffer([record], index, columns);
    // Features may have written something above it.
    return children.namedItem(this.getRowId(record)) as HTMLElement;
  },

  bufferRender(
    this: TableView,
    records: readonly Model[],
    startIndex: number,
  ): { fragment: DocumentFragment; children: ItemNode[] } {
    const isAlike = records.length > 1 && this.hasBaseRows();
    const body = this.drawInBuffer(isAlike ? records.slice(0, 1) : records, startIndex);
    const children = this.getItemsIn(body);
    const fragment = document.createDocumentFragment();
    this.leaveTabOrder(body);
    fragment.append(...children);
    linkRecords(children, records);
    this.noteNodes(children);
    if (isAlike) {
      const rest = this.copyItem(children[0] as ItemNode, records.slice(1), startIndex + 1);
      fragment.append(rest.fragment);
      children.push(...rest.children);
    }
    return { fragment, children };
  },

  /** Takes what can be focused in new rows out of the tab order: a grid is one stop. */
  leaveTabOrder(this: TableView, body: HTMLElement | DocumentFragment): void {
    if (!this.hasPlainRows()) {
      fly(body, '_view').saveTabbableState({ skipSelf: true, includeSaved: false, includeHidden: true });
    }
  },

  /** The items among the children of a body of rows. */
  getItemsIn(this: TableView, body: Element | null): ItemNode[] {
    return [...(body?.children ?? [])].filter((node) => node.classList.contains(this.itemCls)) as ItemNode[];
  },

  // ---- Selectors

  getBodySelector(this: TableView): string {
    return this.bodySelector;
  },

  getCellSelector(this: TableView, column?: Column): string {
    return column ? column.getCellSelector() : this.cellSelector;
  },

  getCellInnerSelector(this: TableView, column?: Column): string {
    return `${this.getCellSelector(column)} ${this.innerSelector}`;
  },

  /** Finds whatever has a column's width: its cells, and what stands for them in tables with other rows. */
  getColumnSizerSelector(this: TableView, column: Column): string {
    const sizer = `${this.sizerSelector}-${CSS.escape(column.getItemId())}`;
    return `td${sizer},col${sizer}`;
  },

  // ---- Marks

  addRowCls(this: TableView, rowInfo: any, cls: string): void {
    this.markRow(rowInfo, cls, true);
  },

  removeRowCls(this: TableView, rowInfo: any, cls: string): void {
    this.markRow(rowInfo, cls, false);
  },

  markRow(this: TableView, rowInfo: any, cls: string, on: boolean): void {
    const row = this.getRow(rowInfo);
    if (row) {
      markNode(row, cls, on);
    }
  },

  /** Shows a row, given as an index or a record, as selected. */
  onRowSelect(this: TableView, rowInfo: number | Model): void {
    this.markSelectedRow(rowInfo, true);
  },

  onRowDeselect(this: TableView, rowInfo: number | Model): void {
    this.markSelectedRow(rowInfo, false);
  },

  markSelectedRow(this: TableView, rowInfo: number | Model, selected: boolean): void {
    const item = this.getNode(rowInfo);
    if (item) {
      markNode(item, this.selectedItemCls, selected);
      markSelected(this.getRowFromItem(item), selected);
    }
  },

  /** The same for a cell, given as a position or as an object with `record` and `column`. */
  onCellSelect(this: TableView, position: CellPlace): void {
    this.markSelectedCell(position, true);
  },

  onCellDeselect(this: TableView, position: CellPlace): void {
    this.markSelectedCell(position, false);
  },

  markSelectedCell(this: TableView, position: CellPlace, selected: boolean): void {
    const cell = getDom(this.getCellByPosition(position, true));
    if (cell) {
      markNode(cell, this.selectedCellCls, selected);
      markSelected(cell, selected);
    }
  },
};

function markSelected(node: Element | null | undefined, selected: boolean): void {
  if (selected) {
    node?.setAttribute('aria-selected', 'true');
  } else {
    node?.removeAttribute('aria-selected');
  }
}
