/*
 * Adds a check column to a grid and lets its boxes and header show and change the row selection
 * that RowModel keeps. Placement starts in beforeViewRender, which puts the column into a view's
 * header and listens for locking and reconfiguring, so that the column can follow both. The column
 * stores no checks: it asks the model what is selected and hands its cell events back, which
 * become navigation on the view's navigation model. Selection and store changes end in a recount
 * for the header box. The column field is shared by nearly all of this and is empty until the
 * first placement and after removeColumns.
 */
import { define } from '../core/class/define';
import { isNumber, resumeLayouts, suspendLayouts } from '../core/lang';
import type { ListenerHandle } from '../core/Observable';
import { htmlEncode } from '../core/StringUtil';
import type { Model } from '../data/model/Model';
import type { Store } from '../data/store/Store';
import type { DovaEvent } from '../event/DovaEvent';
import { keyCodes } from '../event/keyCodes';
import { holdsControl } from '../event/textKeys';
import type { CheckColumn } from '../grid/column/CheckColumn';
import type { CellRenderer, Column, ColumnItem } from '../grid/column/Column';
import type { HeaderContainer } from '../grid/header/HeaderContainer';
import type { LockingPanel } from '../grid/locking/Lockable';
import type { NavigationModel } from '../grid/NavigationModel';
import type { TablePanel } from '../grid/panel/TablePanel';
import type { TableView } from '../grid/view/TableView';
import type { DataViewModelOptions } from './DataViewModel';
import { RowModel } from './RowModel';
import { isOnExpander } from './TreeModel';
import type { Navigation } from './types';

export interface CheckboxModelOptions extends DataViewModelOptions {
  /** Where the column with the boxes goes; false for none. */
  injectCheckbox: number | 'first' | 'last' | false;
  /** Whether only the boxes select. */
  checkOnly: boolean;
  /** The box that selects all rows. */
  showHeaderCheckbox: boolean;
  /**
   * An empty header text is used when this is left out.
   */
  headerText: string;
  headerWidth: number;
  tdCls: string;
  checkerOnCls: string;
  /** What a row editor shows in place of the box. */
  editRenderer: CellRenderer | string | null;

  // Said by assistive technology, where only the boxes select
  headerAriaLabel: string;
  /**
   * This text and the others here are given as plain text, since getHeaderConfig HTML-encodes
   * them.
   */
  headerSelectText: string;
  headerDeselectText: string;
  rowSelectText: string;
  rowDeselectText: string;
}

/**
 * Merges the options into the class type as fields, leaving out those that the parent class
 * already covers.
 */
export interface CheckboxModel extends Omit<CheckboxModelOptions, keyof DataViewModelOptions> {}

/** Selects rows by a column of check boxes, whose header has one for all of them. */
export class CheckboxModel extends RowModel {
  static {
    define(this, 'Dova.selection.CheckboxModel', {
      alias: 'selection.checkboxmodel',
      mode: 'MULTI',
      injectCheckbox: 0,
      checkOnly: false,
      headerWidth: 24,
      allowDeselect: true,
      headerAriaLabel: 'Row selector',
      headerSelectText: 'Press Space to select all rows',
      headerDeselectText: 'Press Space to deselect all rows',
      rowSelectText: 'Press Space to select this row',
      rowDeselectText: 'Press Space to deselect this row',
      checkerOnCls: 'w-grid-hd-checker-on',
      tdCls: 'w-grid-cell-special w-selmodel-column',
    });
  }

  /** The column with the boxes, from the first placement on. */
  declare column?: CheckColumn | null;
  /**
   * Both handles are set with ??=, so the second half of a locked panel adds no second set of
   * listeners.
   */
  declare private lockListeners?: ListenerHandle;
  declare private reconfigureListeners?: ListenerHandle;

  constructor(options?: Partial<CheckboxModelOptions>) {
    super(options);
  }

  /**
   * An allowDeselect of null or undefined becomes true, while an explicit false stays. In SINGLE
   * mode the header box is turned off even if the options asked for it, as selecting all rows
   * makes no sense there.
   */
  override construct(config?: object): void {
    super.construct(config);
    this.allowDeselect ??= true;
    if (this.selectionMode === 'SINGLE') {
      this.showHeaderCheckbox = false;
    }
  }

  // ---- The column

  override beforeViewRender(view: TableView): void {
    // Read before the super call, so that nothing done there to the list of views can change the
    // answer. A view that is rendered again gets no second column.
    const isNew = !this.views?.includes(view);
    super.beforeViewRender(view);
    const { ownerLockable } = view.grid;
    if (!isNew || this.injectCheckbox === false) {
      return;
    }
    if (ownerLockable) {
      this.lockListeners ??= ownerLockable.on({
        lockcolumn: this.onColumnLock,
        unlockcolumn: this.onColumnUnlock,
        scope: this,
        destroyable: true,
      });
    }
    // A plain grid's view takes the column at once. In a locked panel, the locked half takes it if
    // a visible column is locked, and the other half takes it only if it has not been placed yet.
    // With nothing locked, the locked half passes and the normal half gets the boxes.
    if (!ownerLockable || (view.isLockedView ? this.hasLockedHeader() : !this.column)) {
      this.addCheckbox(view);
      this.reconfigureListeners ??= view.ownerGrid.on({
        beforereconfigure: this.onBeforeReconfigure,
        reconfigure: this.onReconfigure,
        scope: this,
        destroyable: true,
      });
    }
  }

  /**
   * Needs at least one shown view, as it reads the owner grid of the first. Hidden locked columns
   * don't count.
   */
  hasLockedHeader(): boolean {
    const [view] = this.getShownViews() as [TableView];
    return view.ownerGrid
      .getVisibleColumnManager()
      .getColumns()
      .some((column) => column.locked);
  }

  /** The index in a list of so many columns. */
  private getCheckboxIndex(count: number): number {
    // A number is capped at the end of the list: 3 among 2 columns gives 2. With 5 columns, 'last'
    // gives 5, which is behind them all, and 'first' gives 0.
    const { injectCheckbox: place } = this;
    return isNumber(place) ? Math.min(place, count) : place === 'last' ? count : 0;
  }

  /**
   * A buffered store gets no header box. The flag must be cleared before getHeaderConfig reads it
   * below.
   */
  addCheckbox(view: TableView): void {
    const { headerCt, store } = view;
    if (store.isBufferedStore) {
      this.showHeaderCheckbox = false;
    }
    suspendLayouts();
    try {
      // A column that exists already is moved in again as it is; the config is built just for the
      // first placement.
      this.column = headerCt.add(
        this.getCheckboxIndex(headerCt.getColumnCount()),
        this.column ?? this.getHeaderConfig(),
      );
    } finally {
      // Runs in finally, so that a failing add can't leave layouts suspended.
      resumeLayouts(true);
    }
  }

  getHeaderConfig(): Record<string, any> {
    const { checkOnly, editRenderer } = this;
    const hasHeaderCheckbox = this.showHeaderCheckbox !== false;
    // Inside processEvent, this is the column, so the model has to be captured here.
    const model = this;
    return {
      wtype: 'checkcolumn',
      headerCheckbox: hasHeaderCheckbox,
      isCheckerHd: hasHeaderCheckbox,
      ignoreExport: true,
      text: this.headerText ?? '',
      width: this.headerWidth,
      sortable: false,
      draggable: false,
      resizable: false,
      hideable: false,
      menuDisabled: true,
      checkOnly,
      checkboxAriaRole: 'presentation',
      tdCls: this.tdCls,
      cls: 'w-selmodel-column',
      editRenderer: editRenderer ?? this.renderEmpty,
      locked: this.hasLockedHeader(),
      processEvent(
        this: CheckColumn,
        type: string,
        view: TableView,
        _cell: unknown,
        _index: number,
        _cellIndex: number,
        event: DovaEvent,
      ) {
        model.onColumnEvent(this, type, view, event);
      },
      // The records have no part in it.
      toggleAll() {},
      setRecordCheck() {},
      // The box state is worked out from the selection whenever it is asked for, so the two can't
      // drift apart.
      isRecordChecked: (record: Model) => model.isRowSelected(record),
      areAllChecked: () => model.areAllSelected(),
      ...(checkOnly
        ? {
            useAriaElements: true,
            ariaLabel: htmlEncode(this.headerAriaLabel),
            headerSelectText: htmlEncode(this.headerSelectText),
            headerDeselectText: htmlEncode(this.headerDeselectText),
            rowSelectText: htmlEncode(this.rowSelectText),
            rowDeselectText: htmlEncode(this.rowDeselectText),
          }
        : { tabIndex: undefined, ariaRole: 'presentation', focusable: false, cellFocusable: false }),
    };
  }

  /**
   * Stands in for the box in a row editor when no editRenderer is given.
   */
  renderEmpty(): string {
    return '&#160;';
  }

  /** Events in the boxes' cells. Where the cells don't take the focus, a click is a navigation all the same. */
  private onColumnEvent(column: CheckColumn, type: string, view: TableView, event: DovaEvent): void {
    const isSpace = type === 'keydown' && event.getKey() === keyCodes.SPACE && view.actionableMode;
    if (isSpace || (!this.checkOnly && type === column.triggerEvent)) {
      view.getNavigationModel().fireNavigateEvent(event, event.position.clone());
    } else if (type === 'mousedown' && !this.checkOnly) {
      // Reached by a mousedown only if the column is triggered by another event; otherwise the
      // branch above has taken it.
      view.getNavigationModel().pressRow(event);
    }
  }

  override removeColumns(): void {
    const { column } = this;
    // Cleared before the column is removed, so that code running during the removal finds no
    // column to update.
    this.column = null;
    this.reconfigureListeners?.destroy();
    this.lockListeners?.destroy();
    // Must be emptied as well as destroyed, or ??= in beforeViewRender would keep the dead handles
    // and never listen again.
    this.reconfigureListeners = this.lockListeners = undefined;
    column?.ownerCt?.remove(column);
  }

  // ---- Other columns, and sides

  /** New columns are on their way: saves this one from going with the old ones. */
  private onBeforeReconfigure(grid: TablePanel, _store: unknown, columns?: ColumnItem[] | null): void {
    const { column } = this;
    if (columns && column) {
      // The false keeps the column from being destroyed, so the same instance can be placed again.
      column.ownerCt?.remove(column, false);
      if (!grid.lockable) {
        // Changes the given list itself, which is how the column reaches the grid. A lockable grid
        // is left to onReconfigure, when its halves have their new columns.
        columns.splice(this.getCheckboxIndex(columns.length), 0, column);
      }
    }
  }

  private onReconfigure(grid: LockingPanel, _store: unknown, columns?: ColumnItem[] | null): void {
    if (columns && grid.lockable && this.column) {
      const isLocked = grid.lockedGrid.isVisible();
      // Goes to the front of its half, whatever injectCheckbox says.
      grid[isLocked ? 'lock' : 'unlock'](this.column, 0);
      grid.view.refreshView();
    }
  }

  /** The first column that is locked takes the boxes along. */
  private onColumnLock(grid: LockingPanel): void {
    const columns = grid.lockedGrid.visibleColumnManager.getColumns();
    // Once the boxes are there too, the length is 2 or more, so locking them doesn't start this
    // again.
    if (columns.length === 1 && columns[0] !== this.column) {
      grid.lock(this.column as CheckColumn, this.getCheckboxIndex(columns.length));
    }
  }

  private onColumnUnlock(grid: LockingPanel): void {
    const columns = grid.lockedGrid.visibleColumnManager.getColumns();
    // The boxes don't stay locked alone: when the last other column leaves, they follow it to the
    // normal half.
    if (columns.length === 1 && columns[0] === this.column) {
      const { length } = grid.normalGrid.visibleColumnManager.getColumns();
      grid.unlock(this.column, this.getCheckboxIndex(length));
    }
  }

  // ---- The header

  override onHeaderClick(_headerCt: HeaderContainer, column: Column, event: DovaEvent): void {
    // Returns before the event is stopped, so clicks on other headers go on as usual.
    if (column !== this.column || this.showHeaderCheckbox === false || this.selectionMode === 'SINGLE') {
      return;
    }
    event.stopEvent();
    if (column.el.hasCls(this.checkerOnCls)) {
      // Records that are hidden stay selected.
      this.deselect(this.getSelection().filter((record) => this.store.indexOf(record) >= 0));
    } else {
      this.selectAll();
    }
  }

  private areAllSelected(): boolean {
    const { store } = this;
    const count = store && !store.isBufferedStore ? store.getCount() : 0;
    // The count is a cheap first test. It isn't enough, since selected records may be hidden: with
    // 3 rows shown and 4 records selected, 2 of them hidden, 4 >= 3 holds, but only 2 are found in
    // the store, so the answer is false. An empty store is never all selected.
    return (
      count > 0 &&
      this.getCount() >= count &&
      this.getSelection().filter(({ id }) => store.indexOfId(id) >= 0).length === count
    );
  }

  /** Shows in the header whether all rows are selected. */
  updateHeaderState(): void {
    if (this.column && !this.column.destroyed && this.views?.length) {
      this.column.setHeaderStatus(this.areAllSelected());
    }
  }

  override resumeChanges(): void {
    super.resumeChanges();
    // While changes are still suspended the header waits, so a batch of changes costs one recount.
    if (!this.suspendChange && !this.destroyed) {
      this.updateHeaderState();
    }
  }

  override refresh(): void {
    super.refresh();
    this.updateHeaderState();
  }

  override onStoreLoad(): void {
    this.updateHeaderState();
  }

  override onStoreAdd(): void {
    // A new row that isn't selected turns the header box off: 3 of 3 becomes 3 of 4.
    this.updateHeaderState();
  }

  override onStoreRemove(store: Store, records: readonly Model[], index?: number, isMove?: boolean): void {
    super.onStoreRemove(store, records, index, isMove);
    // Comes after the super call, to count what is still selected. Removing the one unselected row
    // of 4 turns the header box on.
    this.updateHeaderState();
  }

  override onStoreRefresh(): void {
    super.onStoreRefresh();
    this.updateHeaderState();
  }

  override paint(record: Model, selected: boolean): void {
    super.paint(record, selected);
    if (this.checkOnly) {
      this.column?.updateCellAriaDescription(record, selected);
    }
  }

  // ---- Input

  private isOnBox(event: DovaEvent): boolean {
    return (
      !!this.column &&
      event.type === this.column.triggerEvent &&
      !!event.getTarget(this.column.getCellSelector())
    );
  }

  override selectByPosition(position: any, keepExisting?: boolean): void {
    // Columns are compared as objects, so with checkOnly a position that names its column by index
    // selects nothing.
    if (!this.checkOnly || position.column === this.column) {
      super.selectByPosition(position, keepExisting);
    }
  }

  override onBeforeNavigate(navigation: Navigation): void {
    const { keyEvent } = navigation;
    if (this.column && this.selectionMode !== 'SINGLE') {
      // A plain click or Space is passed on as if Control were held. Shift with a click is left
      // out, so it isn't taken for Control.
      navigation.ctrlKey =
        holdsControl(keyEvent) ||
        (keyEvent.type === this.column.triggerEvent && !keyEvent.shiftKey) ||
        keyEvent.getKey() === keyCodes.SPACE;
    }
  }

  override selectWithEventMulti(record: Model, event: DovaEvent, isSelected: boolean): void {
    // A plain click on a box flips its row alone; with Shift or Control, or beside the box, the
    // inherited rules apply.
    if (!event.shiftKey && !holdsControl(event) && this.isOnBox(event)) {
      this.toggle(record, isSelected);
    } else {
      super.selectWithEventMulti(record, event, isSelected);
    }
  }

  override vetoSelection(event: DovaEvent): boolean {
    // With checkOnly, what remains is the trigger event in a box's cell, or Space while the
    // navigation stands in that column. True from this method blocks the selection.
    const isChecking =
      !this.checkOnly ||
      !this.column ||
      this.isOnBox(event) ||
      (event.getKey() === keyCodes.SPACE &&
        (this.navigationModel as NavigationModel | null)?.column === this.column);
    return !isChecking || isOnExpander(event, this.view as TableView) || super.vetoSelection(event);
  }

  override destroy(): void {
    this.lockListeners?.destroy();
    this.reconfigureListeners?.destroy();
    super.destroy();
  }
}
