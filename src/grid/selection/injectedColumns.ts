import { isNumber, resumeLayouts, suspendLayouts } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import type { CheckColumn } from '../column/CheckColumn';
import type { Column, ColumnItem } from '../column/Column';
import type { HeaderContainer } from '../header/HeaderContainer';
import type { TablePanel } from '../panel/TablePanel';
import type { TableView } from '../view/TableView';
import type { SpreadsheetModel } from './SpreadsheetModel';

interface State {
  numbererColumn?: Column | null;
  /** Whether the model has made it. */
  hasOwnNumberer?: boolean;
  checkColumn?: CheckColumn | null;
  /** Whether the grid has a locked half, where the model's columns go. */
  hasLockedHeader?: boolean;
}

export type InjectedColumns = typeof injectedColumns & State;

const isNumberer = (column: any): boolean => !!column?.isRowNumberer || column?.wtype === 'rownumberer';

/** The columns by which rows are selected. */
export const injectedColumns = {
  /** Whether a column stands for its rows. */
  isRowColumn(this: SpreadsheetModel, column: any): boolean {
    return !!column && (isNumberer(column) || column === this.checkColumn);
  },

  /** The header container for the model's columns. */
  getInjectionHeader(this: SpreadsheetModel): HeaderContainer {
    const { ownerGrid, headerCt } = this.view as TableView;
    return ownerGrid.lockedGrid?.headerCt ?? headerCt;
  },

  findNumberer(this: SpreadsheetModel): Column | undefined {
    return this.getInjectionHeader().getGridColumns().find(isNumberer);
  },

  /** The column with the rows' numbers: one that the grid has, or a new one. */
  getNumbererColumn(this: SpreadsheetModel): Column {
    if (!this.numbererColumn || this.numbererColumn.destroyed) {
      const given = this.findNumberer();
      this.hasOwnNumberer = !given;
      this.numbererColumn = given ?? this.getInjectionHeader().insert(0, this.getNumbererColumnConfig());
    }
    return this.numbererColumn as Column;
  },

  getNumbererColumnConfig(this: SpreadsheetModel): Record<string, any> {
    return {
      wtype: 'rownumberer',
      width: this.rowNumbererHeaderWidth,
      editRenderer: this.renderEmpty,
      tdCls: this.rowNumbererTdCls,
      cls: this.rowNumbererHeaderCls,
      locked: this.hasLockedHeader,
    };
  },

  addCheckbox(this: SpreadsheetModel, view: TableView, initial?: boolean): void {
    if (this.checkboxColumnIndex === false) {
      return;
    }
    const { headerCt } = view;
    suspendLayouts();
    try {
      this.checkColumn = headerCt.insert(
        this.getCheckboxIndex(headerCt.getColumnCount()),
        this.getCheckboxHeaderConfig(),
      );
    } finally {
      resumeLayouts(true);
    }
    if (!initial) {
      view.refreshView();
    }
  },

  /** The index in a list of so many columns. */
  getCheckboxIndex(this: SpreadsheetModel, count: number): number {
    const { checkboxColumnIndex: place } = this;
    return isNumber(place) ? Math.min(place, count) : place === 'last' ? count : 0;
  },

  getCheckboxHeaderConfig(this: SpreadsheetModel): Record<string, any> {
    const hasHeaderCheckbox = this.showHeaderCheckbox !== false;
    return {
      wtype: 'checkcolumn',
      isCheckerHd: hasHeaderCheckbox,
      headerCheckbox: hasHeaderCheckbox,
      ignoreExport: true,
      text: this.checkColumnHeaderText ?? '',
      clickTargetName: 'el',
      width: this.checkboxHeaderWidth,
      sortable: false,
      draggable: false,
      resizable: false,
      hideable: false,
      menuDisabled: true,
      checkboxAriaRole: 'presentation',
      tdCls: this.tdCls,
      cls: 'w-selmodel-column',
      // Clicks and Space reach the selection through the navigation.
      stopSelection: false,
      editRenderer: this.editRenderer ?? this.renderEmpty,
      locked: this.hasLockedHeader,
      updateHeaderState: () => this.updateHeaderState(),
      // The records have no part in it.
      toggleAll() {},
      setRecordCheck() {},
      isRecordChecked: (record: Model) => this.isRowSelected(record),
    };
  },

  removeColumns(this: SpreadsheetModel): void {
    const { numbererColumn, checkColumn, hasOwnNumberer } = this;
    this.clearSelections();
    this.numbererColumn = this.checkColumn = null;
    for (const column of [checkColumn, hasOwnNumberer ? numbererColumn : null]) {
      column?.ownerCt?.remove(column);
    }
  },

  /** New columns are on their way: saves those of the model from going with the old ones. */
  onBeforeReconfigure(
    this: SpreadsheetModel,
    _grid: TablePanel,
    _store: unknown,
    columns?: ColumnItem[] | null,
  ): void {
    if (!columns) {
      return;
    }
    const numbererColumn = this.getRowSelect() ? this.getNumbererColumn() : this.numbererColumn;
    const { checkColumn } = this;
    suspendLayouts();
    try {
      if (columns.some(isNumberer)) {
        // The new columns bring a numberer of their own.
        this.numbererColumn = null;
      } else if (numbererColumn) {
        numbererColumn.ownerCt?.remove(numbererColumn, false);
        columns.unshift(numbererColumn);
      }
      if (checkColumn) {
        checkColumn.ownerCt?.remove(checkColumn, false);
        columns.splice(this.getCheckboxIndex(columns.length), 0, checkColumn);
      }
    } finally {
      resumeLayouts(true);
    }
  },

  updateRowSelect(this: SpreadsheetModel, on: boolean): void {
    if (!this.view?.rendered) {
      return;
    }
    this.checkColumn?.setVisible(on);
    const numberer = on ? this.getNumbererColumn() : this.findNumberer();
    numberer?.setVisible(on);
    if (!on && this.selected?.isRows) {
      this.resetSelection();
    }
  },
};
