import { create, define } from '../core/class/define';
import { isArray, isNumber } from '../core/lang';
import type { ListenerHandle } from '../core/Observable';
import type { Model } from '../data/model/Model';
import type { Store } from '../data/store/Store';
import type { DovaEvent } from '../event/DovaEvent';
import type { CellContext } from '../grid/CellContext';
import type { Column } from '../grid/column/Column';
import type { HeaderContainer } from '../grid/header/HeaderContainer';
import type { TablePanel } from '../grid/panel/TablePanel';
import type { TableView } from '../grid/view/TableView';
import { DataViewModel, type DataViewModelOptions } from './DataViewModel';
import type { Navigation } from './types';

/** Selects one cell of a grid. Its record counts as selected too. */
export class CellModel extends DataViewModel {
  static {
    define(this, 'Dova.selection.CellModel', {
      alias: 'selection.cellmodel',
      isCellModel: true,
      deselectOnContainerClick: false,
      selecting: false,
    });
  }

  /** The selected cell. */
  declare selection?: CellContext | null;
  /** The cell that is being selected, while that lasts. */
  declare nextSelection?: CellContext | null;
  declare selecting: boolean;
  declare view?: TableView | null;
  declare private columnListener?: ListenerHandle | null;

  constructor(options?: Partial<DataViewModelOptions>) {
    super(options);
  }

  // ---- The view

  override bindComponent(view: TableView | null): void {
    if (view === (this.view ?? null)) {
      return;
    }
    this.columnListener?.destroy();
    super.bindComponent(view);
    const grid: TablePanel | undefined = view?.ownerGrid ?? view?.ownerCt;
    this.columnListener =
      grid && grid.optimizedColumnMove !== false
        ? grid.on({ columnmove: this.onColumnMove, scope: this, destroyable: true })
        : null;
  }

  override getViewListeners(view: TableView): Record<string, any> {
    return { ...super.getViewListeners(view), refresh: this.onViewRefresh };
  }

  /** The headers of the half that has the focus. */
  getHeaderCt(): HeaderContainer | undefined {
    return ((this.navigationModel?.getPosition() as CellContext | null)?.view ?? this.view)?.headerCt;
  }

  // ---- The cell

  getPosition(): CellContext | null {
    return (this.selecting ? this.nextSelection : this.selection) ?? null;
  }

  /** The selected cell with the column's index among all columns. */
  getCurrentPosition(): any {
    const position = this.getPosition();
    if (!position) {
      return undefined;
    }
    const { view, record, rowIdx, column } = position;
    return {
      view,
      record,
      row: rowIdx,
      columnHeader: column,
      column: view.getColumnManager().getHeaderIndex(column),
    };
  }

  /** The position of a cell in whichever half of a locked panel shows its column. */
  private makePosition(row: unknown, column?: Column | number | null): CellContext {
    return (this.view as TableView).ownerGrid.getView().getPosition(row, column ?? 0);
  }

  /** Moves to a cell, or with null to none. Answers the new position, nothing when it is the old one. */
  setPosition(given: any, suppressEvent?: boolean, keepOld?: boolean): CellContext | undefined {
    const position: CellContext | null = given?.isCellContext
      ? given.clone()
      : given
        ? this.makePosition(given.row, given.column)
        : null;
    const { selection } = this;
    if (!keepOld && selection) {
      if (position?.isEqual(selection) && position.view === selection.view) {
        this.selection = position;
        return undefined;
      }
      this.onCellDeselect(selection, suppressEvent);
      if (this.destroyed || this.selection) {
        // A listener was against it.
        return undefined;
      }
    }
    if (!position?.record || !position.column) {
      return undefined;
    }
    this.nextSelection = position;
    this.selecting = true;
    try {
      this.onCellSelect(position, suppressEvent);
    } finally {
      this.selecting = false;
      this.nextSelection = null;
    }
    if (this.destroyed || !this.isSelected(position.record)) {
      return undefined;
    }
    this.selection = position;
    return position;
  }

  setCurrentPosition(position: any, suppressEvent?: boolean, keepOld?: boolean): CellContext | undefined {
    return this.setPosition(position, suppressEvent, keepOld);
  }

  selectByPosition(position: any, suppressEvent?: boolean): void {
    this.setPosition(position, suppressEvent);
  }

  /** Takes a position, an index for the first cell of the row, or a record for its cell in the current column. */
  override select(given: any, _keepExisting?: boolean, suppressEvent?: boolean): void {
    const target = isArray(given) ? given[0] : given;
    if (target?.isModel || isNumber(target)) {
      const record: Model | undefined = isNumber(target) ? this.store.getAt(target) : target;
      if (record && this.store.indexOf(record) >= 0) {
        const column = isNumber(target) ? 0 : (this.getPosition()?.column ?? 0);
        this.selectByPosition(this.makePosition(record, column), suppressEvent);
      }
    } else if (target) {
      this.selectByPosition(target, suppressEvent);
    }
  }

  override selectWithEvent(record: Model, _event?: DovaEvent): void {
    this.select(record);
  }

  /** Whether a cell is the selected one: that of a row, given as a record or its index in the store, and a column. */
  isCellSelected(view: TableView, row: Model | number, column: Column | number): boolean {
    const position = this.getPosition();
    return (
      !!position &&
      position.column === (isNumber(column) ? view.getHeaderAtIndex(column) : column) &&
      position.record === (isNumber(row) ? view.store.getAt(row) : row)
    );
  }

  onCellSelect(position: CellContext | null, suppressEvent?: boolean): void {
    if (position?.record && (position.rowIdx as number) >= 0) {
      this.doSelect(position.record, false, suppressEvent);
    }
  }

  onCellDeselect(position: CellContext | null, suppressEvent?: boolean): void {
    if (position?.record && position.rowIdx != null) {
      this.doDeselect(position.record, suppressEvent);
    }
  }

  override onSelectChange(
    record: Model,
    selected: boolean,
    suppressEvent: boolean | undefined,
    commit: () => unknown,
  ): void {
    const event = selected ? 'select' : 'deselect';
    const position = this.getPosition();
    const args = [this, record, position?.rowIdx, position?.colIdx];
    if (!suppressEvent && !this.fireEvent(`before${event}`, ...args)) {
      return;
    }
    if (this.destroyed || commit() === false || this.destroyed) {
      return;
    }
    if (position && !position.view.destroyed) {
      position.view[selected ? 'onCellSelect' : 'onCellDeselect'](position);
    }
    if (!selected) {
      this.selection = null;
    }
    if (!suppressEvent) {
      this.fireEvent(event, ...args);
    }
  }

  /** The selected cell is the focused one, whatever the mode. */
  override onNavigate({ record, keyEvent, position }: Navigation): void {
    if (record && !keyEvent.stopSelection) {
      this.setPosition(position);
    }
  }

  // ---- Staying with the cell

  override onStoreAdd(): void {
    this.selection?.setRow(this.selection.record);
  }

  override onStoreRemove(store: Store, records: readonly Model[], index?: number, isMove?: boolean): void {
    super.onStoreRemove(store, records, index, isMove);
    const { selection } = this;
    if (!selection || store.isMoving?.(selection.record)) {
      return;
    }
    if (this.isSelected(selection.record)) {
      selection.setRow(selection.record);
    } else {
      this.selection = null;
    }
  }

  override onStoreClear(store: Store): void {
    super.onStoreClear(store);
    if (!this.hasSelection()) {
      this.selection = null;
    }
  }

  override updateSelectedInstances(selected?: unknown): void {
    super.updateSelectedInstances(selected);
    const [record] = this.destroyed ? [] : this.getSelection();
    if (record?.id === this.selection?.record?.id) {
      this.selection?.setRow(record);
    } else if (!record) {
      this.selection = null;
    }
  }

  /** Rows have been drawn anew, with the marks that they need. */
  override refresh(): void {
    const index = this.store?.indexOf(this.lastSelected) ?? -1;
    if (this.selection && index >= 0) {
      this.selection.rowIdx = index;
    }
  }

  /** Columns may be others now, which stand for the old ones: in both halves of a locked panel. */
  onViewRefresh(): void {
    const { selection } = this;
    if (!selection) {
      return;
    }
    const shownIn = selection.column.destroyed ? null : selection.column.getView();
    if (shownIn && shownIn !== selection.view) {
      // The column has gone to the other half.
      selection.view = shownIn;
      selection.setColumn(selection.column);
    }
    const { column, record, view } = selection;
    const columns: Column[] = view.ownerGrid.getColumnManager().getColumns();
    const current = columns.includes(column)
      ? column
      : (['itemId', 'text', 'dataIndex'] as const)
          .filter((name) => !column.isEmptyText(column[name]))
          .map((name) => columns.find((each) => each[name] === column[name]))
          .find(Boolean);
    const found = record && this.store.getById(record.id);
    if (!record) {
      this.selection = null;
    } else if (current && found && this.store.indexOf(found) >= 0) {
      this.setPosition(create('Dova.grid.CellContext', current.getView()).setPosition(found, current));
    }
  }

  onColumnMove(): void {
    this.onViewRefresh();
  }

  override onUpdate(record: Model): void {
    if (this.selection && this.isSelected(record)) {
      this.selection.view.onCellSelect(this.selection);
    }
  }

  override destroy(): void {
    this.selection = this.nextSelection = null;
    super.destroy();
  }
}
