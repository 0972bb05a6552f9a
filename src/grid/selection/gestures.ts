import { destroy } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import type { Model } from '../../data/model/Model';
import { DragDropManager } from '../../dd/DragDropManager';
import { getDoc } from '../../dom/lookups';
import type { DovaEvent } from '../../event/DovaEvent';
import { keyCodes } from '../../event/keyCodes';
import { holdsControl } from '../../event/textKeys';
import type { Navigation } from '../../selection/types';
import type { CellContext } from '../CellContext';
import type { Column } from '../column/Column';
import type { HeaderContainer } from '../header/HeaderContainer';
import type { NavigationModel } from '../NavigationModel';
import type { TableView } from '../view/TableView';
import type { Columns } from './Columns';
import type { Rows } from './Rows';
import type { Selection } from './Selection';
import type { SheetSelection, SpreadsheetModel } from './SpreadsheetModel';

interface State {
  /** Where the button went down. */
  mousedownPosition?: CellContext | null;
  /** Where the drag has come to so far. */
  lastOverRecord?: Model | null;
  lastOverColumn?: Column | null;
  /** The pointer's place in the window. */
  lastPoint?: [x: number, y: number];
  /** Follow the pointer while the button is down. */
  dragListeners?: ListenerHandle | null;
  /** Whether the pointer has left the pressed cell. The click that ends such a drag means nothing. */
  hasDragged?: boolean;
}

export type Gestures = typeof gestures & State;

const { A, UP, DOWN, LEFT, RIGHT, SHIFT } = keyCodes;
const arrows = new Set<number>([UP, DOWN, LEFT, RIGHT]);

/** Takes a record or a column in or out, or selects it alone. */
function toggle(selection: Rows | Columns, item: any, keepsOthers: boolean): void {
  if (!keepsOthers) {
    selection.clear();
  }
  selection[selection.contains(item) ? 'remove' : 'add'](item);
}

/** What pointer and keys do to the selection. */
export const gestures = {
  // ---- Dragging over cells

  handleMouseDown(
    this: SpreadsheetModel,
    view: TableView,
    _cell: HTMLElement,
    _cellIndex: number,
    record: Model,
    _row: HTMLElement,
    _rowIndex: number,
    event: DovaEvent,
  ): void {
    this.endDrag();
    this.hasDragged = false;
    const { column } = event.position;
    if (
      this.locked ||
      !this.getDragSelect() ||
      event.button ||
      event.shiftKey ||
      event.altKey ||
      event.pointerType === 'touch' ||
      view.actionableMode ||
      !column
    ) {
      return;
    }
    this.mousedownPosition = this.getCellContext(record, column);
    this.lastOverRecord = record;
    this.lastOverColumn = column;
    const ownerView = this.getOwnerView();
    const common = { scope: this, destroyable: true };
    const listeners = [
      ownerView.el.on({
        mousemove: this.onMouseMove,
        // The browser would drag a marked text, an image or a link, and tell nothing of the release.
        dragstart: (event: DovaEvent) => event.preventDefault(),
        ...common,
      }),
      // Rows that scroll by under a resting pointer are selected as well.
      ownerView.on({ scroll: this.onDragScroll, ...common }),
      getDoc().on({ mouseup: this.onMouseUp, ...common }),
    ];
    this.dragListeners = { destroy: () => destroy(listeners) } as ListenerHandle;
  },

  onMouseMove(this: SpreadsheetModel, event: DovaEvent): void {
    if (DragDropManager.dragCurrent) {
      // The rows themselves are on their way to another place.
      this.endDrag();
      return;
    }
    this.lastPoint = [event.clientX, event.clientY];
    this.dragTo(event.target, holdsControl(event));
  },

  onDragScroll(this: SpreadsheetModel): void {
    if (this.hasDragged && this.lastPoint) {
      this.dragTo(document.elementFromPoint(...this.lastPoint));
    }
  },

  /** Selects up to the cell around an element. */
  dragTo(this: SpreadsheetModel, target: Element | null, ctrlKey = false): void {
    const view = this.getOwnerView();
    const cell = target?.closest<HTMLElement>(view.cellSelector);
    const column = cell && view.getHeaderByCell(cell);
    const record = column ? column.getView().getRecord(cell) : null;
    if (!record || (record === this.lastOverRecord && column === this.lastOverColumn)) {
      return;
    }
    const position = this.getCellContext(record, column);
    if ((position.rowIdx as number) < 0) {
      return;
    }
    this.hasDragged ||= this.beginDrag(ctrlKey);
    if (!this.hasDragged) {
      this.endDrag();
      return;
    }
    const { lastOverRecord, lastOverColumn } = this;
    const navigationModel = this.navigationModel as NavigationModel;
    const selected: SheetSelection | null = this.selected;
    if (selected?.isRows && record !== lastOverRecord) {
      selected.setRangeEnd(position.rowIdx as number);
    } else if (selected?.isCells) {
      selected.setRangeEnd(position);
    } else if (selected?.isColumns && column !== lastOverColumn) {
      selected.setRangeEnd(column);
    }
    this.lastOverRecord = record;
    this.lastOverColumn = column;
    navigationModel.withoutScrolling(() => {
      navigationModel.setPosition(column.getView().getPosition(record, column));
    });
  },

  /** The pointer has left the pressed cell, from where the selection begins. False when nothing can be selected. */
  beginDrag(this: SpreadsheetModel, ctrlKey: boolean): boolean {
    const from = this.mousedownPosition as CellContext;
    const isOnRow = this.isRowColumn(from.column);
    const kind =
      !isOnRow && this.getCellSelect()
        ? 'cells'
        : this.getRowSelect()
          ? 'rows'
          : this.getColumnSelect()
            ? 'columns'
            : null;
    if (!kind) {
      return false;
    }
    this.extensible?.disable();
    const keepsRows = kind === 'rows' && ctrlKey;
    const selection: Selection = this.ensureSelection(kind);
    if (!keepsRows) {
      selection.clear();
    }
    selection.setRangeStart({ cells: from, rows: from.rowIdx, columns: from.column }[kind]);
    return true;
  },

  onMouseUp(this: SpreadsheetModel): void {
    this.endDrag();
    if (!this.hasDragged) {
      return;
    }
    // The click follows at once, if it comes at all.
    setTimeout(() => {
      this.hasDragged = false;
    });
    const selected: SheetSelection | null = this.selected;
    if (selected?.isRows) {
      selected.addRange();
      this.updateHeaderState();
    }
    this.fireSelectionChange();
  },

  endDrag(this: SpreadsheetModel): void {
    this.dragListeners?.destroy();
    this.dragListeners = null;
  },

  // ---- Clicks and keys

  onNavigate(this: SpreadsheetModel, navigation: Navigation): void {
    const { keyEvent, record, column } = navigation;
    const { shiftKey } = keyEvent;
    const ctrlKey = holdsControl(keyEvent);
    const key = keyEvent.type === 'keydown' ? keyEvent.getKey() : 0;
    const isAfterDrag = this.hasDragged && !key;
    // The click may come before the release that completes the selection.
    this.hasDragged &&= !!this.dragListeners;
    if (
      this.locked ||
      isAfterDrag ||
      keyEvent.stopSelection ||
      // The right button opens menus for what is selected.
      keyEvent.type === 'mousedown' ||
      keyEvent.button ||
      !record ||
      (ctrlKey && arrows.has(key))
    ) {
      return;
    }
    if (ctrlKey && key === A) {
      if (this.getCount() < 2) {
        this.selectAll();
      } else {
        this.deselectAll();
      }
      return;
    }
    const position = this.getCellContext(record, column as Column);
    if (shiftKey ? this.stretchTo(position, navigation) : this.selectAt(position, ctrlKey)) {
      this.updateHeaderState();
      this.fireSelectionChange();
    }
  },

  /** Selects all from the last position to this one. Answers whether anything can be selected there. */
  stretchTo(this: SpreadsheetModel, position: CellContext, navigation: Navigation): boolean {
    const { previousRecord, previousRecordIndex, previousPosition } = navigation;
    const { rowIdx, column } = position;
    const selectsCells = this.getCellSelect();
    const selectsColumns = this.getColumnSelect();
    if (this.isRowColumn(column) || (!selectsCells && !selectsColumns) || this.selected?.isRows) {
      if (!this.getRowSelect()) {
        return false;
      }
      const rows = this.ensureSelection('rows');
      if (!rows.getRangeSize()) {
        // After a jump the focus isn't where the last row was selected.
        const anchor = this.getSelectionStart();
        const start = rows.contains(previousRecord) || !rows.contains(anchor) ? previousRecord : anchor;
        const index: number = start ? this.getOwnerView().dataSource.indexOf(start) : -1;
        rows.setRangeStart(index < 0 ? (previousRecordIndex ?? 0) : index);
      }
      rows.setRangeEnd(rowIdx as number);
      rows.addRange();
    } else if (selectsCells) {
      const cells = this.ensureSelection('cells');
      if (!cells.getCount()) {
        cells.setRangeStart(
          previousPosition?.record
            ? this.getCellContext(previousPosition.record, previousPosition.column)
            : this.getCellContext(0, 0),
        );
      }
      cells.setRangeEnd(position);
    } else {
      const columns = this.ensureSelection('columns');
      if (!columns.getCount()) {
        columns.setRangeStart(column);
      }
      columns.setRangeEnd(column);
    }
    return true;
  },

  /** Selects what a click on a cell means, with Ctrl beside the rest. Answers whether there is anything. */
  selectAt(this: SpreadsheetModel, position: CellContext, ctrlKey: boolean): boolean {
    const { record, column } = position;
    const isOnRow = this.isRowColumn(column);
    const selectsCells = this.getCellSelect();
    if (this.getRowSelect() && (isOnRow || !selectsCells)) {
      const rows = this.ensureSelection('rows');
      toggle(rows, record, ctrlKey || column === this.checkColumn);
      this.setSelectionStart(record);
    } else if (selectsCells) {
      this.ensureSelection('cells').setRangeStart(position);
    } else if (this.getColumnSelect()) {
      const columns = this.ensureSelection('columns');
      if (ctrlKey) {
        toggle(columns, column, true);
      } else {
        columns.setRangeStart(column);
      }
    } else {
      return false;
    }
    return true;
  },

  /** Releasing Shift completes a range of rows. */
  onViewKeyUp(this: SpreadsheetModel, event: DovaEvent): void {
    const selected: SheetSelection | null = this.selected;
    if (event.getKey() === SHIFT && selected?.isRows && selected.getRangeSize()) {
      selected.addRange();
    }
  },

  // ---- Headers

  onHeaderClick(this: SpreadsheetModel, _headerCt: HeaderContainer, column: Column, event: DovaEvent): void {
    if (this.locked) {
      return;
    }
    if (this.isRowColumn(column)) {
      event.stopEvent();
      if (this.selected?.isAllSelected()) {
        this.deselectAll();
      } else {
        this.selectAll();
      }
    } else if (this.getColumnSelect() && !column.isGroupHeader) {
      this.selectHeader(column, event);
    }
  },

  selectHeader(this: SpreadsheetModel, column: Column, event: DovaEvent): void {
    const former = this.selected?.isColumns ? (this.selected as Columns) : null;
    const anchor = former?.lastColumnSelected;
    if (event.shiftKey && former && anchor) {
      const columns = former.getVisibleColumns();
      const places = [columns.indexOf(anchor), columns.indexOf(column)];
      former.clear();
      for (const each of columns.slice(Math.min(...places), Math.max(...places) + 1)) {
        this.selectColumn(each, true);
      }
    } else if (this.isColumnSelected(column)) {
      this.deselectColumn(column);
      (this.selected as Columns).lastColumnSelected = null;
    } else {
      this.selectColumn(column, holdsControl(event));
      (this.selected as Columns).lastColumnSelected = column;
    }
  },
};
