import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { destroy, isArray, isNumber, isObject } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import type { Model } from '../../data/model/Model';
import { ScrollManager } from '../../dd/ScrollManager';
import type { DovaElement } from '../../dom/DovaElement';
import type { SelectionModelOptions } from '../../selection/SelectionModel';
import { type Records, SelectionModel } from '../../selection/SelectionModel';
import { CellContext } from '../CellContext';
import type { Column, ColumnOptions } from '../column/Column';
import { RowNumberer } from '../column/RowNumberer';
import type { NavigationModel } from '../NavigationModel';
import type { TablePanel } from '../panel/TablePanel';
import type { TableView } from '../view/TableView';
import { Cells } from './Cells';
import { Columns } from './Columns';
import type { Extension } from './extension';
import { type Gestures, gestures } from './gestures';
import { type InjectedColumns, injectedColumns } from './injectedColumns';
import { Rows } from './Rows';
import type { Selection } from './Selection';
import { SelectionExtender } from './SelectionExtender';
import { type SheetSync, sheetSync } from './sheetSync';

export interface SpreadsheetModelOptions extends Omit<SelectionModelOptions, 'selected'> {
  /** Whether clicks on headers select columns. They don't sort then. */
  columnSelect: boolean;
  /** Whether cells can be selected, one rectangle at a time. */
  cellSelect: boolean;
  /** Whether whole rows can be selected, by the column with their numbers. */
  rowSelect: boolean;
  /** Whether dragging over cells selects them. */
  dragSelect: boolean;
  /**
   * Whether the selection has a handle that extends it: to both sides, by columns ("x") or by rows ("y") alone. An
   * object has options of the extender.
   */
  extensible: boolean | 'x' | 'y' | 'xy' | 'both' | object;
  /** Adds a column of check boxes, which select rows. */
  checkboxSelect: boolean;
  /** Where it goes; false for none. */
  checkboxColumnIndex: number | 'first' | 'last' | false;
  /** The box that selects all rows. */
  showHeaderCheckbox: boolean;
  checkColumnHeaderText: string;
  checkboxHeaderWidth: number;
  rowNumbererHeaderWidth: number;
  columnSelectCls: string;
  rowNumbererHeaderCls: string;
  rowNumbererTdCls: string;
  tdCls: string;
  /** What a row editor shows in place of a check box. */
  editRenderer: ColumnOptions['editRenderer'];
}

export type SheetSelection = Rows | Cells | Columns;

type ConfigName = 'columnSelect' | 'cellSelect' | 'rowSelect' | 'dragSelect' | 'extensible';

export interface SpreadsheetModel
  extends Omit<SpreadsheetModelOptions, keyof SelectionModelOptions | ConfigName>,
    Omit<Gestures, 'onNavigate' | 'onHeaderClick'>,
    InjectedColumns,
    Omit<SheetSync, keyof SelectionModel> {
  getColumnSelect(): boolean;
  setColumnSelect(on: boolean): this;
  getCellSelect(): boolean;
  setCellSelect(on: boolean): this;
  getRowSelect(): boolean;
  setRowSelect(on: boolean): this;
  getDragSelect(): boolean;
  setDragSelect(on: boolean): this;
  getExtensible(): SelectionExtender | null;
  setExtensible(given: SpreadsheetModelOptions['extensible'] | null): this;
  /** What is selected, if anything has been so far. */
  getSelected(): SheetSelection | null;
  setSelected(selection: SheetSelection | null): this;
}

type Kind = Selection['type'];

interface Kinds {
  rows: Rows;
  cells: Cells;
  columns: Columns;
}

const classes = { rows: Rows, cells: Cells, columns: Columns };

/** Selects like a spreadsheet: a rectangle of cells, whole rows or whole columns. */
export class SpreadsheetModel extends SelectionModel {
  static {
    join(this, gestures, injectedColumns, sheetSync);
    define(this, 'Dova.grid.selection.SpreadsheetModel', {
      alias: 'selection.spreadsheet',
      config: {
        columnSelect: { $value: false, lazy: true },
        cellSelect: { $value: true, lazy: true },
        rowSelect: { $value: true, lazy: true },
        dragSelect: { $value: true, lazy: true },
        extensible: { $value: true, lazy: true },
        selected: null,
      },
      isSpreadsheetModel: true,
      mode: 'MULTI',
      checkboxSelect: false,
      checkboxColumnIndex: 0,
      showHeaderCheckbox: true,
      checkboxHeaderWidth: 24,
      rowNumbererHeaderWidth: 46,
      columnSelectCls: 'w-ssm-column-select',
      rowNumbererHeaderCls: 'w-ssm-row-numberer-hd',
      rowNumbererTdCls: `${RowNumberer.prototype.tdCls} w-ssm-row-numberer-cell`,
      tdCls: 'w-grid-cell-special w-selmodel-column',
      axesConfigs: { x: 1, y: 2, xy: 3, both: 3, true: 3 },
    });
  }

  declare readonly isSpreadsheetModel: true;
  declare axesConfigs: Record<string, number>;
  /** A `SheetSelection`, where other models have a set of records. */
  // biome-ignore lint/plugin/declared-any: no set of records, as in other models
  declare selected: any;
  /** The handle that extends the selection, once one was needed. */
  declare extensible?: SelectionExtender | null;
  /** What it is to be once there is a grid. */
  declare private laterExtensible?: SpreadsheetModelOptions['extensible'] | null;
  /** The view of the grid, of a locked one that of the normal half. */
  declare view?: TableView | null;
  declare navigationModel?: NavigationModel | null;
  declare scrollEls?: DovaElement[] | null;
  declare gridListeners?: ListenerHandle | null;
  declare viewListeners?: ListenerHandle | null;
  declare navigationListeners?: ListenerHandle | null;
  /** Presses and keys, once there are elements. */
  declare inputListeners?: ListenerHandle | null;

  constructor(options?: Partial<SpreadsheetModelOptions>) {
    super(options as Partial<SelectionModelOptions>);
  }

  // ---- The grid

  /** The view of the outermost grid, where all that is selected has its place. */
  getOwnerView(): TableView {
    return this.view?.ownerGrid.view as TableView;
  }

  override bindComponent(view: TableView | null): void {
    // A locked grid offers both of its halves, the locked one first.
    if ((view ?? null) === (this.view ?? null) || view?.isLockedView) {
      return;
    }
    this.unbindView();
    this.view = view;
    if (!view) {
      return;
    }
    const { ownerGrid, grid } = view;
    const common = { scope: this, destroyable: true };
    this.gridListeners = ownerGrid.on({
      columnschanged: this.scheduleSync,
      columnmove: this.scheduleSync,
      beforereconfigure: this.onBeforeReconfigure,
      boxready: this.onGridReady,
      ...common,
    });
    this.viewListeners = view.on({
      refresh: this.onViewRefresh,
      groupexpand: this.onRowsShift,
      groupcollapse: this.onRowsShift,
      ...common,
    });
    this.navigationModel = view.getNavigationModel();
    this.navigationListeners = this.navigationModel.on({ navigate: this.onNavigate, ...common });
    this.hasLockedHeader = !!ownerGrid.lockedGrid;
    if (ownerGrid.lockedGrid) {
      this.onViewCreated(ownerGrid.lockedGrid, ownerGrid.lockedGrid.getView());
    } else if (view.isBound) {
      this.onViewCreated(grid, view);
    } else {
      grid.on('viewcreated', this.onViewCreated, this, { single: true });
    }
    if (ownerGrid.componentLayoutCounter) {
      this.onGridReady();
    }
    this.showColumnSelect(this.getColumnSelect());
    this.updateHeaderState();
  }

  private unbindView(): void {
    this.endDrag();
    destroy(this.gridListeners, this.viewListeners, this.navigationListeners, this.inputListeners);
    this.gridListeners = this.viewListeners = this.navigationListeners = this.inputListeners = null;
    if (this.scrollEls) {
      ScrollManager.unregister(this.scrollEls);
      this.scrollEls = null;
    }
    this.navigationModel = null;
  }

  /** Adds the columns by which rows are selected. */
  private onViewCreated(_grid: TablePanel, view: TableView): void {
    const selectsRows = this.getRowSelect();
    if (selectsRows) {
      this.getNumbererColumn();
    }
    if (this.checkboxSelect && (this.checkColumn?.destroyed ?? true)) {
      this.addCheckbox(view, true);
      this.checkColumn?.setVisible(selectsRows);
    }
  }

  /** There are elements to listen to. */
  private onGridReady(): void {
    const view = this.getOwnerView();
    const { el } = view;
    if (this.inputListeners) {
      return;
    }
    if (this.laterExtensible) {
      this.setExtensible(this.laterExtensible);
      this.laterExtensible = null;
    }
    const common = { scope: this, destroyable: true } as const;
    const press = view.on({ cellmousedown: this.handleMouseDown, ...common });
    const keys = el.on({ keyup: this.onViewKeyUp, ...common });
    this.inputListeners = { destroy: () => destroy(press, keys) } as ListenerHandle;
    if (this.getDragSelect()) {
      this.scrollEls = [...new Set([el, ...this.getHalves().map((half) => half.el)])];
      for (const each of this.scrollEls) {
        each.ddScrollConfig = { vthresh: 50, hthresh: 50, frequency: 300, increment: 100, pressedIn: el };
      }
      ScrollManager.register(this.scrollEls);
    }
  }

  /** The views with the cells: a locked grid has two. */
  private getHalves(): TableView[] {
    const view = this.view as TableView;
    return view.lockingPartner ? [view, view.lockingPartner] : [view];
  }

  // ---- Options

  private showColumnSelect(on: boolean): void {
    const { ownerGrid, headerCt } = this.view as TableView;
    for (const root of [headerCt, ownerGrid.lockedGrid?.headerCt]) {
      if (root) {
        root.sortOnClick = !on;
      }
    }
    ownerGrid.toggleCls(this.columnSelectCls, on);
  }

  updateColumnSelect(on: boolean): void {
    if (this.view) {
      this.showColumnSelect(on);
    }
    if (!on && this.selected?.isColumns) {
      this.resetSelection();
    }
  }

  updateCellSelect(on: boolean): void {
    if (!on && this.selected?.isCells) {
      this.resetSelection();
    }
  }

  applyExtensible(given: SpreadsheetModelOptions['extensible'] | null): SelectionExtender | null | undefined {
    const view = this.getOwnerView();
    this.laterExtensible = view ? null : given;
    if (!given || !view) {
      return given ? undefined : null;
    }
    const options = isObject(given) ? given : { axes: this.axesConfigs[String(given)] };
    return new SelectionExtender({ ...options, view });
  }

  updateExtensible(extender: SelectionExtender | null, former?: SelectionExtender | null): void {
    destroy(former);
    if (extender) {
      this.updateSelectionExtender();
    }
  }

  override applySelected(selection: any): any {
    return selection;
  }

  updateSelected(selection: SheetSelection | null, former?: SheetSelection | null): void {
    former?.clear();
    selection?.show();
  }

  /** What a row editor shows in place of a check box. */
  renderEmpty(): string {
    return '&#160;';
  }

  // ---- What is selected

  /** The selection if it is of that kind, else a new one in its place. */
  ensureSelection<K extends Kind>(kind: K): Kinds[K] {
    const { selected } = this;
    const view = this.getOwnerView();
    if (selected?.type !== kind || selected.view !== view) {
      selected?.clear();
      this.selected = new classes[kind](view);
    }
    return this.selected;
  }

  /** The place of a cell among all columns of the grid. */
  getCellContext(record: Model | number, column: Column | number): CellContext {
    return new CellContext(this.getOwnerView()).setPosition(record, column);
  }

  override getCount(): number {
    return this.selected?.getCount() ?? 0;
  }

  /** The records of selected rows. */
  override getSelection(): any[] {
    return this.selected?.isRows ? this.selected.getRecords() : [];
  }

  override getLastSelected(): any {
    return this.selected?.getLastSelected?.();
  }

  override isSelected(record: Model | number | null | undefined): boolean {
    return this.isRowSelected(record);
  }

  /** Whether a row is selected, given by its record or its index in the store. */
  isRowSelected(given: Model | number | null | undefined): boolean {
    return (
      !!this.selected?.isRows && this.selected.contains(isNumber(given) ? this.store?.getAt(given) : given)
    );
  }

  isColumnSelected(column: Column): boolean {
    return !!this.selected?.isColumns && this.selected.contains(column);
  }

  /** Whether a cell is selected, its row given by the record or its index in the store. Rows don't count. */
  isCellSelected(_view: TableView, row: Model | number, column: Column | number): boolean {
    const { store } = this;
    const selected: SheetSelection | null = this.selected;
    if (!selected || selected.isRows) {
      return false;
    }
    const { dataSource, ownerGrid } = this.getOwnerView();
    const columns = ownerGrid.getVisibleColumnManager();
    if (selected.isColumns) {
      return selected.contains(isNumber(column) ? (columns.getHeaderAtIndex(column) as Column) : column);
    }
    const isIndex = isNumber(row) && !dataSource.isFeatureStore;
    const rowIndex = isIndex ? row : dataSource.indexOf(isNumber(row) ? store.getAt(row) : row);
    return selected.containsIndexes(rowIndex, isNumber(column) ? column : columns.getHeaderIndex(column));
  }

  // ---- Selecting rows

  private toRows(given: Records): Model[] {
    return (isArray(given) ? given : [given])
      .map((each: any) => (isNumber(each) ? this.getOwnerView().dataSource.getAt(each) : each))
      .filter(Boolean);
  }

  override doSelect(given: Records, keepExisting?: boolean, suppressEvent?: boolean): void {
    if (!this.locked && this.view) {
      const before = this.getCount();
      const rows = this.ensureSelection('rows');
      if (!keepExisting) {
        rows.clear();
      }
      const kept = rows.getCount();
      rows.add(this.toRows(given));
      this.finish(rows.getCount() !== kept || before !== kept, suppressEvent);
    }
  }

  override doSingleSelect(record: Model, suppressEvent?: boolean): void {
    this.doSelect(record, false, suppressEvent);
  }

  override doMultiSelect(records: Records, keepExisting?: boolean, suppressEvent?: boolean): void {
    this.doSelect(records, keepExisting, suppressEvent);
  }

  selectRows(records: Records, keepExisting?: boolean, suppressEvent?: boolean): void {
    this.doSelect(records, keepExisting, suppressEvent);
  }

  override doDeselect(given: Records, suppressEvent?: boolean): boolean {
    const selected: SheetSelection | null = this.selected;
    if (this.locked || !selected?.isRows) {
      return false;
    }
    const records = this.toRows(given).filter((record) => selected.contains(record));
    const areAll = selected.remove(records);
    this.finish(records.length > 0, suppressEvent);
    return areAll;
  }

  // ---- Selecting cells and columns

  /** Selects the cells between two corners: positions, objects with `row` and `column`, or lists of column and row. */
  selectCells(from: any, to: any, suppressEvent?: boolean): void {
    const [start, end] = [from, to].map((given) =>
      given.isCellContext
        ? this.getCellContext(given.record, given.column)
        : new CellContext(this.getOwnerView()).setPosition(given),
    );
    this.ensureSelection('cells').setCorners(start as CellContext, end as CellContext);
    this.finish(true, suppressEvent);
  }

  /** Selects the row at a position, or only the cell where rows can't be selected. */
  selectByPosition({ row, column }: any, keepExisting?: boolean): void {
    const position = new CellContext(this.getOwnerView()).setPosition(row, column);
    if (this.getRowSelect()) {
      this.select(position.record, keepExisting);
    } else if (this.getCellSelect()) {
      this.selectCells(position, position);
    }
  }

  selectColumn(column: Column, keepExisting?: boolean, suppressEvent?: boolean): void {
    const columns = this.ensureSelection('columns');
    const isAlone = columns.contains(column) && (keepExisting || columns.getCount() === 1);
    if (!isAlone) {
      if (!keepExisting) {
        columns.clear();
      }
      columns.add(column);
      this.finish(true, suppressEvent);
    }
  }

  deselectColumn(column: Column, suppressEvent?: boolean): void {
    if (this.isColumnSelected(column)) {
      this.selected.remove(column);
      this.finish(true, suppressEvent);
    }
  }

  // ---- All or nothing

  override selectAll(suppressEvent?: boolean): void {
    const kind = this.getRowSelect()
      ? 'rows'
      : this.getCellSelect()
        ? 'cells'
        : this.getColumnSelect()
          ? 'columns'
          : null;
    if (kind && !this.locked && this.view) {
      const selection = this.ensureSelection(kind);
      selection.selectAll();
      selection.allSelected = true;
      this.finish(true, suppressEvent);
    }
  }

  override deselectAll(suppressEvent?: boolean): void {
    this.resetSelection(suppressEvent);
  }

  override clearSelections(): void {
    this.selected?.clear();
  }

  /** Empties the selection, and tells of it if there was any. */
  resetSelection(suppressEvent?: boolean): void {
    const selected: SheetSelection | null = this.selected;
    const count = this.getCount();
    if (selected) {
      selected.clear();
      selected.allSelected = false;
    }
    this.finish(count > 0, suppressEvent);
  }

  // ---- Telling of changes

  private finish(hasChanged: boolean, suppressEvent?: boolean): void {
    if (hasChanged) {
      this.updateHeaderState();
      if (suppressEvent) {
        this.toldCells = this.listCells();
      } else {
        this.fireSelectionChange();
      }
    }
  }

  override maybeFireSelectionChange(changed: boolean): void {
    if (changed && !this.suspendChange) {
      this.fireSelectionChange();
    }
  }

  /** Puts the handle in its place, and tells of the selection. */
  fireSelectionChange(): void {
    const selected: SheetSelection | null = this.selected;
    const view = this.getOwnerView();
    if (!selected || !view) {
      return;
    }
    this.updateSelectionExtender();
    this.toldCells = this.listCells();
    const records: Model[] = selected.isColumns ? [] : selected.getRecords();
    if (!selected.isRows) {
      selected.allSelected = false;
    } else if (!view.dataSource.isBufferedStore) {
      const total = view.dataSource.getTotalCount() || view.dataSource.getCount();
      selected.allSelected = total > 0 && total === records.length;
    }
    if (!selected.isColumns) {
      this.fireEvent('selectionchange', this, records);
    }
    if (!this.destroyed && !view.ownerGrid.destroyed) {
      view.ownerGrid.fireEvent('selectionchange', view.ownerGrid, selected);
    }
  }

  updateSelectionExtender(): void {
    this.selected?.onSelectionFinish();
  }

  /** The selection says where its corners are, if it is one block. */
  onSelectionFinish(_selection: Selection, first?: CellContext, last?: CellContext): void {
    this.getExtensible()?.setHandle(first, last);
  }

  /** Takes an area into the selection, unless a listener is against it. */
  extendSelection(extension: Extension): void {
    const { selected } = this;
    const { ownerGrid } = this.getOwnerView();
    if (
      ownerGrid.fireEvent('beforeselectionextend', ownerGrid, selected, extension) !== false &&
      !this.destroyed
    ) {
      selected.extendRange(extension);
      this.finish(true);
    }
  }

  /** Shows in the header of the check boxes whether all rows are selected. */
  updateHeaderState(): void {
    const { selected, checkColumn, views } = this;
    if (views?.length && checkColumn && !checkColumn.destroyed) {
      checkColumn.setHeaderStatus(!!selected?.isRows && !!this.view && selected.isAllSelected());
    }
  }

  override destroy(): void {
    if (!this.destroyed) {
      this.unbindView();
      destroy(this.extensible);
      this.extensible = null;
      super.destroy();
    }
  }
}
