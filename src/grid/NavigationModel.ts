import { define } from '../core/class/define';
import { join } from '../core/class/join';
import type { DelayedTask } from '../core/DelayedTask';
import { destroy, isElement, isNumber } from '../core/lang';
import type { Model } from '../data/model/Model';
import type { DovaElement } from '../dom/DovaElement';
import { markNode } from '../dom/nodeClasses';
import { DovaEvent } from '../event/DovaEvent';
import type { KeyNav, KeyNavOptions } from '../event/KeyNav';
import { isControlEvent } from '../view/items';
import { NavigationModel as ViewNavigationModel } from '../view/NavigationModel';
import { CellContext } from './CellContext';
import type { Column } from './column/Column';
import { type PointerNavigation, pointerNavigation } from './pointerNavigation';
import type { TableView } from './view/TableView';

const isFocusable = (column: Column | undefined): boolean => column?.cellFocusable !== false;

/** The column at an index, or the nearest one that takes the focus; those behind it come first. */
function nearestFocusable(columns: readonly Column[], given: number): Column | undefined {
  const index = Math.max(0, Math.min(given, columns.length - 1));
  return (
    columns.slice(index).find(isFocusable) ?? columns.slice(0, index).findLast(isFocusable) ?? columns[index]
  );
}

type Inherited = 'onContainerMouseDown' | 'onItemMouseDown' | 'onItemClick';

/** Where the keyboard is. */
export interface GridFocus {
  cell: CellContext;
  /** What has it inside the cell, which is what makes the actionable mode, and which of the cell's controls that is. */
  control: HTMLElement | null;
  place: number;
  /** What has it for the cell as long as that isn't drawn. */
  holder: HTMLElement | null;
  /** The records below that cell, of which the first one left takes its place if its own has gone. */
  heirs: Model[];
}

export interface NavigationModel extends Omit<PointerNavigation, Inherited> {}

/**
 * Keeps the cell that has the focus, and moves it by keys and pointer. The halves of a locked panel share one. In
 * actionable mode the focus is inside a cell, whose controls get all keys but Tab, Esc and F2.
 */
export class NavigationModel extends ViewNavigationModel {
  static {
    join(this, pointerNavigation);
    define(this, 'Dova.grid.NavigationModel', {
      alias: 'view.navigation.grid',
      focusCls: 'w-grid-item-focused',
      keepsScroll: false,
      focus: null,
    });
  }

  /** One for each view. */
  declare keyNav?: KeyNav[];
  /** The model's own: whoever keeps it clones it. */
  declare position: CellContext;
  /** Wrapper of the cell's element. */
  declare cell: DovaElement | null;
  declare column: Column | null | undefined;
  /** Index among the visible columns. */
  declare columnIndex: number | null | undefined;
  declare previousPosition?: CellContext | null;
  declare previousCell?: DovaElement | null;
  declare previousColumn: Column | null | undefined;
  declare previousColumnIndex: number | null | undefined;
  /** Where ranges of the selection began when the focus moved last. */
  declare selectionStart?: Model | null;
  /** The event of a move to a row that isn't drawn yet. */
  declare lastKeyEvent?: DovaEvent | null;
  /** @internal Where the keyboard is, unless it is outside of the rows. */
  declare focus: GridFocus | null;
  /** @internal Whether the rows stay where they are while the focus moves, such as under the pointer. */
  declare keepsScroll: boolean;
  /** @internal The column of a move to a row that isn't drawn yet. */
  declare private nextColumn?: Column | null;

  /** Can be made with a view, also with the one that stands for both halves of a locked panel. */
  override construct(view?: any): void {
    super.construct();
    if (view?.isTableView || view?.isLockingView) {
      this.view = view;
    }
  }

  // ---- The view

  override bindComponent(view: TableView): void {
    if (!this.keyNav?.some(({ map }) => map.target === view)) {
      this.view = view;
      this.bindView(view);
    }
  }

  override getViewListeners(): Record<string, any> {
    return {
      focusmove: { element: 'el', fn: this.onFocusMove, scope: this },
      containermousedown: this.onContainerMouseDown,
      cellmousedown: this.onCellMouseDown,
      cellclick: this.onCellClick,
      itemmousedown: this.onItemMouseDown,
      itemclick: this.onItemClick,
      itemcontextmenu: this.onItemClick,
    };
  }

  override initKeyNav(view: TableView): void {
    const others = this.keyNav ?? [];
    this.position ??= new CellContext(view);
    super.initKeyNav(view);
    const own = this.keyNav as unknown as KeyNav;
    this.keyNav = [...others, own];
    this.onKeyNavCreate(own);
  }

  /** Called with the key navigator of each view. */
  onKeyNavCreate(_keyNav: KeyNav): void {}

  override getKeyBindings(): KeyNavOptions {
    return { ...super.getKeyBindings(), esc: this.onKeyEsc, F2: this.onKeyF2, tab: this.onKeyTab };
  }

  override processViewEvent(
    view: TableView,
    _record: Model,
    _row: HTMLElement,
    _index: number,
    event: DovaEvent,
  ): DovaEvent | undefined {
    const { map } = this as unknown as KeyNav;
    const key = event.getKey();
    map.ignoreInputFields = !view.actionableMode;
    const isHandled = view.actionableMode
      ? key === event.TAB || key === event.ESC || key === event.F2
      : key !== event.TAB && !isControlEvent(event);
    return isHandled ? event : undefined;
  }

  override addKeyBindings(bindings: KeyNavOptions): void {
    for (const keyNav of this.keyNav ?? []) {
      keyNav.addBindings(bindings);
    }
  }

  override enable(): void {
    for (const keyNav of this.keyNav ?? []) {
      keyNav.enable();
    }
    this.disabled = false;
  }

  override disable(): void {
    for (const keyNav of this.keyNav ?? []) {
      keyNav.disable();
    }
    this.disabled = true;
  }

  /** Says where the keyboard is going, before it is there: whoever hears of the move asks for that. */
  noteFocus(cell: CellContext | null, more?: Partial<GridFocus>): void {
    this.focus = cell && { control: null, place: -1, holder: null, heirs: [], ...more, cell };
  }

  /** The cell whose content has the focus. */
  get actionPosition(): CellContext | null {
    return this.focus?.control ? this.focus.cell : null;
  }

  // ---- The position

  /**
   * Moves to a position; or to a record, an index or an element, and a column or its visible index, without one to that
   * of the last cell. Null for both leaves all cells. With an event "navigate" tells of the move, unless that is
   * prevented.
   */
  override setPosition(
    target: any,
    column?: any,
    keyEvent?: any,
    suppressEvent?: boolean,
    preventNavigation?: boolean,
  ): unknown {
    const isClearing = target == null && column == null;
    const view: TableView = this.findView(target, keyEvent, column);
    if (!view || view.destroyed || !view.refreshCounter || !view.ownerCt) {
      return undefined;
    }
    if (!isClearing) {
      // Who asked for the focus before this has lost; when it only leaves, somebody else may be about to get it.
      view.getFocusTask().cancel();
    }
    const next = isClearing ? null : this.resolveTarget(view, target, column);
    if (!next && (this.isClear() || (!isClearing && !view.all.getCount()))) {
      return undefined;
    }
    if (next && view.actionableMode) {
      return view.ownerGrid.setActionableMode(false, next);
    }
    if (next && view.bufferedRenderer && !view.getRow(next.record)) {
      this.moveOutOfSight(view, next.record as Model, next.column, preventNavigation ? null : keyEvent);
      return undefined;
    }
    const { position } = this;
    if (next?.isEqual(position) && next.view === position.view) {
      this.adopt(next);
      this.focusPosition(position);
      return undefined;
    }
    const former = this.cell;
    // The row of the former cell may have been drawn anew since.
    const shown = !!position.record && !position.view.destroyed && position.getCell(true);
    for (const cell of new Set([former?.dom, shown])) {
      if (cell) {
        markNode(cell, this.focusCls, false);
      }
    }
    this.previousRecordIndex = this.recordIndex;
    this.previousRecord = this.record;
    this.previousItem = this.item;
    this.previousCell = former;
    this.previousColumn = this.column;
    this.previousColumnIndex = this.columnIndex;
    this.previousPosition = position.clone();
    this.selectionStart = view.getSelectionModel().selectionStart;
    this.adopt(next);
    this.focusPosition(next);
    if (!suppressEvent && !view.destroyed) {
      this.tellOfFocus(view);
    }
    if (keyEvent && !preventNavigation && !this.destroyed && (this.cell || former)) {
      this.fireNavigateEvent(keyEvent);
    }
    return undefined;
  }

  private isClear(): boolean {
    return !this.record && this.recordIndex == null && !this.item;
  }

  private findView(target: any, keyEvent: any, column?: any): TableView {
    const { lastFocused } = this as any;
    const view =
      (target?.isCellContext && target.view) ||
      (column?.isHeader && column.getView()) ||
      (keyEvent?.view?.isTableView && keyEvent.view) ||
      (!lastFocused?.view?.destroyed && lastFocused?.view) ||
      this.view;
    // The one that stands for both halves has no cells of its own, and one half may have all columns.
    const own = view?.isLockingView ? (target?.column?.getView() ?? view.getViewForColumn?.()) : view;
    return own?.lockingPartner && own.grid.hidden ? own.lockingPartner : own;
  }

  /** The cell that somebody means: a new position, or nothing. What has gone is replaced by what stands there now. */
  private resolveTarget(view: TableView, target: any, given: any): CellContext | null {
    const { dataSource } = view;
    const next = new CellContext(view);
    let column = given;
    if (target?.isCellContext) {
      column = target.column ?? target.colIdx;
      next.setRow(dataSource.indexOf(target.record) >= 0 ? target.record : this.getPlaceOf(target));
    } else if (isNumber(target)) {
      next.setRow(Math.max(target, 0));
    } else if (target?.isModel && dataSource.indexOf(target) < 0) {
      column = null;
      next.setRow(0);
    } else if (target?.isModel || isElement(target) || target?.isElement) {
      next.setRow(target);
    }
    if (next.record?.isCollapsedPlaceholder) {
      // Closed groups have no cells, and all may be closed.
      const index = next.rowIdx as number;
      const nearest = view.walk(index, 1, true) ?? view.walk(index, -1, true);
      if (nearest === undefined) {
        return null;
      }
      next.setRow(nearest);
    }
    if (!next.record) {
      return null;
    }
    const manager = view.getVisibleColumnManager();
    column ??= (this.lastFocused as any)?.column ?? this.column ?? 0;
    const index = isNumber(column) ? column : manager.getHeaderIndex(column);
    const fallback = target?.isCellContext ? (target.colIdx ?? 0) : 0;
    const found = nearestFocusable(manager.getColumns(), index < 0 ? fallback : index);
    return found ? next.setColumn(found) : null;
  }

  /** The index that a record without a row had. At the end of the rows those above have moved down to its place. */
  private getPlaceOf({ view, rowIdx = 0 }: CellContext): number {
    const scroller = view.getScrollable();
    const last: HTMLElement | null = view.all.last(true);
    const isAtEnd =
      !!last &&
      scroller.getPosition().y > 0 &&
      scroller.getPosition().y >= scroller.getMaxPosition().y - last.offsetHeight;
    return Math.max(isAtEnd ? rowIdx - 1 : rowIdx, 0);
  }

  /** @internal Makes a position the model's own, without focusing it; nothing empties it. */
  adopt(next: CellContext | null): void {
    const { position } = this;
    position.setAll(next?.view ?? position.view, next?.rowIdx, next?.colIdx, next?.record, next?.column);
    this.record = next?.record ?? null;
    this.recordIndex = next?.rowIdx ?? null;
    this.column = next?.column ?? null;
    this.columnIndex = next?.colIdx ?? null;
  }

  private tellOfFocus(view: TableView): void {
    const { record, item, recordIndex, cell, position } = this;
    const model = view.getSelectionModel();
    model.fireEvent('focuschange', model, this.previousRecord ?? null, record);
    if (record && !view.destroyed) {
      view.fireEvent('rowfocus', record, item, recordIndex);
      if (!view.destroyed) {
        view.fireEvent('cellfocus', record, cell, position);
      }
    }
  }

  /** Moves after a delay, unless somebody focuses something else by then. */
  deferSetPosition(delay: number, ...args: any[]): DelayedTask {
    const task = this.findView(args[0], args[2], args[1]).getFocusTask();
    task.delay(delay, this.setPosition, this, args);
    return task;
  }

  /** Focuses the cell of a position, if it is drawn. */
  override focusPosition(position: any): void {
    const view: TableView | undefined = position?.view;
    const row = position?.record && position.column ? view?.getRow(position.record) : null;
    const cell = row ? position.getCell() : null;
    this.item = row ?? null;
    this.cell = cell || null;
    if (!view || !cell) {
      this.item = null;
      this.adopt(null);
      return;
    }
    // First of all, since the view asks for it as soon as the focus arrives.
    this.lastFocused = position.clone();
    view.lastFocused = position.clone();
    this.noteFocus(position.clone());
    if (!this.keepsScroll) {
      view.getScrollable().scrollIntoView(cell);
    }
    this.focusItem(cell);
  }

  override focusItem(cell: DovaElement): void {
    markNode(cell.dom, this.focusCls, true);
    if (this.keepsScroll) {
      cell.dom.focus({ preventScroll: true });
    } else {
      cell.focus();
    }
  }

  /** The position, as long as it is one: a record that has gone gives its place to the one there now. */
  override getPosition(skipCheck?: boolean): CellContext | null {
    const { position } = this;
    if (!position?.record || !position.column) {
      return null;
    }
    if (!skipCheck) {
      const { view, record, rowIdx, column } = position;
      const { dataSource } = view;
      if (!dataSource || dataSource.indexOf(record) < 0) {
        position.record = this.record = dataSource?.getAt(rowIdx) ?? null;
      }
      if (!position.record || view.getVisibleColumnManager().getHeaderIndex(column) < 0) {
        this.adopt(null);
        return null;
      }
    }
    return position;
  }

  getCell(): DovaElement | null {
    return this.cell;
  }

  override getLastFocused(): CellContext | null {
    const last: CellContext | null | undefined = this.lastFocused as any;
    const isThere =
      !!last?.view.dataSource &&
      last.view.dataSource.indexOf(last.record) >= 0 &&
      last.view.getVisibleColumnManager().getHeaderIndex(last.column) >= 0;
    return isThere ? last : null;
  }

  /** With a cell it tells of that one instead of the focused one. */
  override fireNavigateEvent(keyEvent?: any, at?: CellContext): void {
    const { position } = this;
    const cell = at ? at.getCell() || null : (this.cell ?? null);
    this.fireEvent('navigate', {
      view: at?.view ?? position.view,
      navigationModel: this,
      keyEvent: keyEvent ?? new DovaEvent({ type: 'navigate' }),
      previousPosition: this.previousPosition ?? null,
      previousRecordIndex: this.previousRecordIndex ?? null,
      previousRecord: this.previousRecord ?? null,
      previousItem: this.previousItem ?? null,
      previousCell: this.previousCell ?? null,
      previousColumnIndex: this.previousColumnIndex,
      previousColumn: this.previousColumn ?? null,
      position: at ?? position,
      recordIndex: at ? at.rowIdx : (this.getRecordIndex() ?? null),
      record: at ? at.record : (this.record ?? null),
      selectionStart: this.selectionStart,
      item: at ? at.getRow(true) : (this.item ?? null),
      cell,
      columnIndex: at ? at.colIdx : this.columnIndex,
      column: at ? at.column : (this.column ?? null),
    });
  }

  // ---- Rows that aren't drawn yet

  /** Moves to a record or an index once its row is there. */
  private moveOutOfSight(
    view: TableView,
    target: Model | number,
    column?: Column | null,
    keyEvent?: any,
  ): void {
    this.lastKeyEvent = keyEvent;
    this.nextColumn = column;
    // The row that has the focus may go before the other one comes.
    view.changeRows(() => {
      view.bufferedRenderer?.scrollTo(target, false, this.afterBufferedScrollTo, this);
    });
  }

  afterBufferedScrollTo(success: boolean, record?: any, _row?: any): void {
    const { lastKeyEvent, nextColumn } = this;
    if (success && record && !this.destroyed) {
      this.setPosition(record, nextColumn, lastKeyEvent, false, !lastKeyEvent);
    }
  }

  // ---- From row to row

  private moveRow(event: DovaEvent, by: number): void {
    const { record } = event;
    const position = this.getPosition();
    const next = position?.view.walkRecs(record, by);
    if (position && next && next !== record) {
      const to = position.clone().setRow(next);
      if (!to.getCell(true)) {
        to.navigate(-1);
      }
      this.setPosition(to, null, event);
    }
  }

  override onKeyUp(event: DovaEvent): void {
    this.moveRow(event, -1);
  }

  override onKeyDown(event: DovaEvent): void {
    if (!event.record.isExpandingOrCollapsing) {
      this.moveRow(event, 1);
    }
  }

  /** How many whole rows can be seen at once, one at least; false without any. */
  getRowsVisible(): number | false {
    const { view } = this.position;
    const first: HTMLElement | null = view.all.first(true);
    const room = view.getScrollable().getClientSize().y;
    return first ? Math.max(Math.floor(room / first.offsetHeight), 1) : false;
  }

  /** Moves by so many rows, as far as there are any. */
  private movePage(event: DovaEvent, by: number): void {
    const { view } = this.position;
    const { record } = event;
    const { bufferedRenderer, dataSource } = view;
    if (bufferedRenderer) {
      const last = dataSource.getCount() - 1;
      const index = Math.max(0, Math.min(dataSource.indexOf(record) + by, last));
      this.moveOutOfSight(view, dataSource.getAt(index) ?? index, this.column, event);
    } else {
      this.setPosition(view.walkRecs(record, by), null, event);
    }
  }

  override onKeyPageDown(event: DovaEvent): void {
    this.movePage(event, this.getRowsVisible() || 0);
  }

  override onKeyPageUp(event: DovaEvent): void {
    this.movePage(event, -(this.getRowsVisible() || 0));
  }

  override onKeyHome(event: DovaEvent): void {
    if (event.altKey) {
      this.movePage(event, -this.position.view.dataSource.getCount());
    } else {
      this.moveInRow(event, 0);
    }
  }

  override onKeyEnd(event: DovaEvent): void {
    const { view } = this.position;
    if (event.altKey) {
      this.movePage(event, view.dataSource.getCount());
    } else {
      this.moveInRow(event, view.ownerGrid.getVisibleColumns().length - 1);
    }
  }

  /** Moves to a column by its index. Of a locked panel those of both halves count. */
  private moveInRow(event: DovaEvent, index: number): void {
    this.setPosition(this.position.view.ownerGrid.getView().getPosition(event.record, index), null, event);
  }

  // ---- From cell to cell

  override onKeyLeft(event: DovaEvent): void {
    this.moveColumn('left', event);
  }

  override onKeyRight(event: DovaEvent): void {
    this.moveColumn('right', event);
  }

  private moveColumn(direction: 'left' | 'right', event: DovaEvent): void {
    const next = this.move(direction, event);
    if (next) {
      this.setPosition(next, null, event);
    }
  }

  /** The next cell to the left or right that takes the focus, with Shift only in the same row. */
  move(direction: 'left' | 'right', event: DovaEvent): CellContext | null {
    const filter = event.shiftKey ? this.vetoRowChange : undefined;
    let next: CellContext | false = this.getPosition() ?? false;
    // A row of cells that all refuse the focus, or that isn't drawn, would be walked for ever.
    let left = next ? next.view.ownerGrid.getVisibleColumnManager().getColumns().length + 1 : 0;
    while (next && left--) {
      next = (next.view as TableView).walkCells(next, direction, filter, this);
      if (next && isFocusable(next.column)) {
        return next;
      }
    }
    return null;
  }

  vetoRowChange(position: CellContext): boolean {
    return position.record === this.record;
  }

  // ---- Into cells

  /**
   * Counts as a click and as a double click, which may edit the cell. Otherwise its controls get the focus; where there
   * are none the panel's `keyMap` has the key.
   */
  override onKeyEnter(event: DovaEvent): unknown {
    const { position, record, recordIndex } = event;
    const { view, column, cellElement, rowElement } = position;
    if (cellElement && !cellElement.querySelector('[tabindex="-1"]')) {
      const index = view.getColumnManager().getHeaderIndex(column);
      event.stopEvent();
      for (const name of ['cellclick', 'celldblclick']) {
        if (!view.destroyed) {
          view.fireEvent(name, view, cellElement, index, record, rowElement, recordIndex, event);
        }
      }
    }
    if (!view.destroyed && !view.actionableMode && !event.hasWorkedCell && this.getPosition()) {
      view.ownerGrid.setActionableMode(true, this.getPosition());
      if (!view.destroyed && !view.actionableMode) {
        // The cell had no use for the key, which ends here.
        view.ownerGrid.onKeyMapEvent(event);
      }
    }
    return undefined;
  }

  onKeyF2(event: DovaEvent): unknown {
    const { ownerGrid } = event.position.view;
    const isEntering = !ownerGrid.actionableMode;
    ownerGrid.setActionableMode(isEntering, isEntering ? this.getPosition() : null);
    return undefined;
  }

  onKeyEsc(event: DovaEvent): unknown {
    const { view } = event.position;
    // Outside cells the key may mean the window around the grid.
    return view.actionableMode ? void view.ownerGrid.setActionableMode(false) : true;
  }

  /** Goes to the next or previous control, in this cell or in another. */
  onKeyTab(event: DovaEvent): unknown {
    const { item, position, target } = event;
    const forward = !event.shiftKey;
    const { view } = position;
    if (target.matches(view.cellSelector)) {
      // An entry has taken its row out of the list. What is typed next isn't for the row in its place.
      view.ownerGrid.setActionableMode(false);
      return undefined;
    }
    const found = view.findFocusPosition(target, position, forward, event);
    if (found.target) {
      view.focusControl(found.position, found.target);
    } else if (!found.isHeld) {
      view.onRowExit(event, item, forward ? item.nextSibling : item.previousSibling, forward);
    }
    return undefined;
  }

  override destroy(): void {
    const { keyNav } = this;
    this.keyNav = undefined;
    destroy(keyNav);
    super.destroy();
  }
}
