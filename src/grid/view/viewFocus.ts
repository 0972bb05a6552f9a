import { Component } from '../../component/Component';
import { emptyFn, isNumber } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import { getActiveElement } from '../../dom/elementTabOrder';
import { get, getDom } from '../../dom/lookups';
import { markNode } from '../../dom/nodeClasses';
import type { DovaEvent } from '../../event/Event';
import type { CellContext } from '../CellContext';
import { focusByPointer } from '../header/headerInput';
import type { NavigationModel } from '../NavigationModel';
import type { TableView } from './TableView';

interface State {
  /** The rows are being drawn anew: the view keeps the focus for them. */
  isKeepingFocus?: boolean;
  /** The cell that something else stands in for, as long as it isn't drawn. */
  awaitedCell?: CellContext | null;
  /** The element that does so, by having the focus. */
  standIn?: HTMLElement;
}

export type TableFocus = typeof tableFocus & State;

const navigationOf = (view: TableView) => view.getNavigationModel() as unknown as NavigationModel;

/** The record as the store shows it now: a load may bring other objects for the same records. */
function currentRecord({ dataSource }: TableView, record: Model | null | undefined): Model | null {
  const current = record ? (dataSource.getById?.(record.id) ?? record) : null;
  return current && dataSource.indexOf(current) >= 0 ? current : null;
}

/** Keys that aren't meant for the cell with the focus. */
const foreignKeys = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'Tab', 'Escape']);
/** Letters that are, with Ctrl: selecting all, and the clipboard. */
const cellLetters = /^[acvx]$/i;

function isCellKey(event: DovaEvent): boolean {
  const { key = '' } = event.browserEvent;
  const isShortcut = event.ctrlKey || event.metaKey || event.altKey;
  return (
    !foreignKeys.has(key) && (!isShortcut || key === ' ' || event.isSpecialKey() || cellLetters.test(key))
  );
}

/** A grid is one stop of the Tab key, whose focus is on one of its cells, or in actionable mode inside one. */
export const tableFocus = {
  onFocusEnter(this: TableView, event: any): void {
    // Whoever activates a cell sees to the focus.
    if (!this.containsFocus && !this.activating) {
      if (this.lastFocused === 'scrollbar') {
        event.fromElement?.focus?.();
        return;
      }
      if (!this.actionableMode) {
        this.takeFocus(event);
      } else if (!this.actionPosition) {
        this.ownerGrid.setActionableMode(false);
      }
    }
    this.syncCellFocus();
    Component.prototype.onFocusEnter.call(this, event);
  },

  /** Hands the focus on to a cell, or leaves it in the one that it has come to. */
  takeFocus(this: TableView, { toElement, fromComponent, event }: any): void {
    const { all, dataSource, tabGuardEl } = this;
    const cell = this.getCellAround(toElement);
    if (this.cellFocused || !all.getCount() || !(cell || dataSource.getCount())) {
      return;
    }
    const position =
      toElement === this.el.dom
        ? this.getDefaultFocusPosition(fromComponent)
        : toElement === tabGuardEl?.dom
          ? // From the other half of a locked panel it goes on in the same row.
            this.getPosition(
              (fromComponent?.isTableView && fromComponent.lastFocused?.record) || all.endIndex,
              this.getGridColumns().length - 1,
            )
          : cell
            ? this.getPosition(this.getRecord(cell), this.getHeaderByCell(cell))
            : null;
    if (!position) {
      return;
    }
    this.toggleChildrenTabbability(false);
    if (!position.record && cell) {
      // It hands the focus on when it is drawn anew.
      this.noteFormerRecord(position, cell);
      navigationOf(this).adopt(position);
      return;
    }
    if (cell && cell !== toElement && this.ownerGrid.setActionableMode(true, position)) {
      toElement.focus();
    } else {
      navigationOf(this).setPosition(position, null, event, false, true);
    }
  },

  /** For a cell that still shows a record of an earlier load, or of another store. */
  noteFormerRecord(this: TableView, position: CellContext, cell: HTMLElement): void {
    const item: any = this.findItemByChild(cell);
    position.record = item?._dovaRecord;
    position.rowIdx = this.all.indexOf(item);
  },

  /** The cell of this view that an element is or lies in. */
  getCellAround(this: TableView, element: any): HTMLElement | null {
    const cell: HTMLElement | null = element?.closest?.(this.cellSelector) ?? null;
    return cell && this.el.contains(cell) ? cell : null;
  },

  onFocusLeave(this: TableView, event: any): void {
    const { lockingPartner, ownerGrid } = this;
    const { toElement } = event;
    if (this.refreshing && (!toElement || toElement === document.body)) {
      // It has only lost its element.
      return;
    }
    const isLeaving = !toElement || !lockingPartner?.el?.contains(toElement);
    if (this.cellFocused) {
      if (isLeaving) {
        navigationOf(this).setPosition(null, null, event.event, false, true);
      }
      this.setCellFocused(false);
    }
    if (!isLeaving) {
      this.actionPosition = null;
    } else if (ownerGrid.actionableMode) {
      this.lastFocused = this.actionPosition ?? this.lastFocused;
      ownerGrid.setActionableMode(false);
    }
    if (!this.destroyed) {
      Component.prototype.onFocusLeave.call(this, event);
    }
  },

  syncCellFocus(this: TableView): void {
    const active = getActiveElement();
    this.setCellFocused(active !== this.el.dom && this.el.contains(active));
  },

  /** While a cell has the focus the view's own stops are none, so that Tab leaves the grid. */
  setCellFocused(this: TableView, focused: boolean): void {
    this.cellFocused = focused;
    for (const element of [this.el, this.tabGuardEl]) {
      element?.dom?.setAttribute('tabindex', focused ? -1 : this.tabIndex);
    }
  },

  // ---- Where the focus goes

  /** The cell for a focus that comes to the view itself: from a header one of its column, else the last one. */
  getDefaultFocusPosition(this: TableView, fromComponent?: any): CellContext | null {
    const { lockingPartner: partner } = this;
    const last = this.getLastFocused();
    if (
      fromComponent?.isColumn &&
      fromComponent.getView() === this &&
      fromComponent.cellFocusable !== false
    ) {
      return (last?.clone() ?? this.getPosition(this.getFirstRowInSight(), 0)).setColumn(fromComponent);
    }
    if (fromComponent?.isTableView && fromComponent.lastFocused?.record) {
      return this.getPosition(fromComponent.lastFocused.record, 0);
    }
    if (last) {
      return last;
    }
    const isPartnerFirst = this.isNormalView && partner?.grid.isVisible() && !partner.grid.collapsed;
    const view = isPartnerFirst ? (partner as TableView) : this;
    const index = view.getFirstRowInSight();
    return index === undefined ? null : view.getPosition(index, 0);
  },

  /** The last cell that had the focus, if it can have it again. */
  getLastFocused(this: TableView): CellContext | null {
    const last: any = this.lastFocused;
    const record = last?.isCellContext ? currentRecord(this, last.record) : null;
    const isThere =
      !!record && this.getVisibleColumnManager().getHeaderIndex(last.column) >= 0 && !!this.getRow(record);
    return isThere ? this.getPosition(record, last.column) : null;
  },

  /** Index of the first row that doesn't begin above what can be seen: more are drawn than that. */
  getFirstRowInSight(this: TableView): number | undefined {
    const { startIndex, endIndex, elements } = this.all;
    const scroller = this.getScrollable();
    const room = (scroller?.getLockingScroller?.() ?? scroller)?.getElement().dom ?? this.el.dom;
    const top = Math.floor(room.getBoundingClientRect().top);
    for (let index = startIndex; index <= endIndex; index++) {
      if ((elements[index]?.getBoundingClientRect().top ?? 0) >= top) {
        return index;
      }
    }
    return endIndex < startIndex ? undefined : endIndex;
  },

  // ---- While rows are drawn anew

  /**
   * Remembers the cell with the focus, which goes to the view meanwhile. Answers a function that gives it back to the
   * record's cell, or to the one in its place.
   */
  saveFocusState(this: TableView): () => void {
    const navigation = navigationOf(this);
    const active = getActiveElement();
    const { dom } = this.el;
    if (this.getAwaitedCell()) {
      return () => this.returnToCell();
    }
    if (active === dom) {
      return this.isKeepingFocus ? emptyFn : () => this.leaveOwnElement();
    }
    const position: any = this.actionableMode ? this.actionPosition : navigation.getPosition(true);
    let cell: HTMLElement | null = position?.view === this ? position.getCell(true) || null : null;
    let saved: CellContext = position?.clone();
    if (!cell?.contains(active)) {
      cell = active.matches(this.cellSelector) ? this.getCellAround(active) : null;
      if (!cell || this.all.indexOf(this.findItemByChild(cell) as never) < 0) {
        return emptyFn;
      }
      saved = this.getPosition(this.getRecord(cell), this.getHeaderByCell(cell)) as CellContext;
      this.noteFormerRecord(saved, cell);
    }
    const isInside = this.actionableMode && cell !== active;
    const place = isInside ? this.getStops(cell).indexOf(active) : -1;
    this.isKeepingFocus = true;
    this.el.suspendFocusEvents();
    try {
      if (isInside) {
        this.suspendActionableMode();
      }
      dom.focus({ preventScroll: true });
    } finally {
      this.el.resumeFocusEvents();
    }
    return () => {
      this.isKeepingFocus = false;
      const held = getActiveElement();
      // Listeners may have moved it.
      if (
        !this.destroyed &&
        !navigation.destroyed &&
        (held === dom || held === this.lockingPartner?.el?.dom)
      ) {
        this.returnFocus(saved, isInside, place);
      }
    };
  },

  /** Focuses a cell, or what is inside, after the rows have been drawn anew. */
  returnFocus(this: TableView, saved: CellContext, isInside: boolean, place: number): void {
    const { all, dataSource, lockingPartner } = this;
    const { column, rowIdx = 0, colIdx = 0 } = saved;
    const navigation = navigationOf(this);
    if (lockingPartner && column?.getView() === lockingPartner) {
      // The column has gone to the other half.
      lockingPartner.activating = true;
      // It may not have been there when the mode began.
      lockingPartner.actionableMode = this.actionableMode;
      try {
        lockingPartner.returnFocus(lockingPartner.getPosition(saved.record, column), isInside, place);
      } finally {
        lockingPartner.activating = false;
      }
      return;
    }
    if (isInside && !all.getCount()) {
      this.endActionableMode();
    }
    if (!dataSource.getCount()) {
      this.awaitCell(saved);
      return;
    }
    if (!all.getCount()) {
      // The rows are still to come, and will get it then.
      return;
    }
    const columns = this.getGridColumns();
    const row = currentRecord(this, saved.record) ?? Math.min(rowIdx, all.endIndex);
    const next = this.getPosition(
      row,
      columns.includes(column) ? column : Math.min(colIdx, columns.length - 1),
    );
    if (isInside) {
      this.resumeActionableMode(next, place);
      return;
    }
    // Whoever opens a group looks at its title, not at the cell that has the focus.
    const isToggling = !!(dataSource as any).isExpandingOrCollapsing;
    const isUnseen = next.record && !next.record.isCollapsedPlaceholder && !this.getRow(next.record);
    if (isToggling && isUnseen && this.bufferedRenderer) {
      this.awaitCell(next);
      return;
    }
    this.el.suspendFocusEvents();
    navigation.keepsScroll = isToggling;
    try {
      // Drawing the rows may have given the place to another record already.
      navigation.adopt(saved);
      navigation.setPosition(next, null, null, next.record?.id === saved.record?.id, true);
    } finally {
      navigation.keepsScroll = false;
      this.el.resumeFocusEvents();
    }
  },

  /** Changes a row. The control in it that has the focus keeps that; if it has gone, its cell gets it. */
  keepFocusIn(this: TableView, item: HTMLElement, change: () => void): void {
    if (!this.cellFocused) {
      change();
      return;
    }
    const active = getActiveElement();
    if (active.matches(this.cellSelector) || !item.contains(active)) {
      change();
      return;
    }
    const control = get(active);
    control.suspendFocusEvents();
    try {
      change();
      if (active.isConnected && getActiveElement() === document.body) {
        // It was taken out and put back.
        active.focus({ preventScroll: true });
      }
    } finally {
      if (control.dom) {
        control.resumeFocusEvents();
      }
    }
    if (!this.destroyed && this.actionPosition && getActiveElement() === document.body) {
      this.ownerGrid.setActionableMode(false, this.actionPosition);
    }
  },

  /** Hands the focus on when the view itself has it, though there are rows. */
  leaveOwnElement(this: TableView): void {
    const isHeld = this.isKeepingFocus || this.getAwaitedCell();
    if (!isHeld && this.all.getCount() && getActiveElement() === this.el.dom) {
      const position = this.getDefaultFocusPosition();
      // A reload may have brought other records for rows that are still to be drawn anew.
      if (position?.getRow(true)) {
        navigationOf(this).setPosition(position, null, null, false, true);
        this.syncCellFocus();
      }
    }
  },

  // ---- While the cell with the focus isn't drawn

  /** The row with the focus has left the drawn ones. */
  leaveCell(this: TableView): void {
    const { ownerGrid, actionableMode, lastFocused } = this;
    const cell: any = actionableMode ? this.actionPosition : lastFocused;
    if (!cell?.column) {
      return;
    }
    this.focusQuietly();
    this.renderingRows = true;
    try {
      if (actionableMode) {
        ownerGrid.setActionableMode(false);
      }
      this.awaitCell(cell);
    } finally {
      this.renderingRows = false;
    }
  },

  /** Has the column's header stand in for a cell, or the view itself where headers can't have the focus. */
  awaitCell(this: TableView, cell: CellContext): void {
    if (cell.column.isFocusable()) {
      focusByPointer(cell.column.el.dom);
    } else {
      this.focusQuietly();
    }
    const standIn = getActiveElement();
    if (standIn === document.body) {
      // Nothing in a hidden grid has the focus.
      return;
    }
    const leaving = new AbortController();
    const onBlur = () => {
      // Whoever only turns to another window comes back to it.
      if (getActiveElement() !== standIn) {
        leaving.abort();
        this.awaitedCell = null;
      }
    };
    standIn.addEventListener('blur', onBlur, { signal: leaving.signal });
    this.awaitedCell = cell;
    this.standIn = standIn;
  },

  /** The cell that something else has the focus for, unless that has gone meanwhile. */
  getAwaitedCell(this: TableView): CellContext | null {
    return (getActiveElement() === this.standIn && this.awaitedCell) || null;
  },

  /** Focuses the view itself, which goes for a move inside of it. */
  focusQuietly(this: TableView): void {
    this.el.suspendFocusEvents();
    try {
      this.el.dom.focus({ preventScroll: true, focusVisible: false });
    } finally {
      this.el.resumeFocusEvents();
    }
  },

  /** Gives the focus back to the awaited cell, or to the one in its place, if that is drawn by now. */
  returnToCell(this: TableView): void {
    const { all } = this;
    const awaitedCell = this.destroyed || !all.getCount() ? null : this.getAwaitedCell();
    if (!awaitedCell) {
      return;
    }
    const { record, rowIdx = 0, column } = awaitedCell;
    const cell = this.getPosition(currentRecord(this, record) ?? Math.min(rowIdx, all.endIndex), column);
    if (this.getRow(cell.record)) {
      const navigation = navigationOf(this);
      navigation.keepsScroll = true;
      try {
        navigation.setPosition(cell, null, null, false, true);
      } finally {
        navigation.keepsScroll = false;
      }
    }
  },

  /** Scrolls to the awaited cell and hands a key on to it. False for keys that aren't meant for cells. */
  passKeyOn(this: TableView, event: DovaEvent): boolean {
    const awaitedCell = this.getAwaitedCell();
    if (!awaitedCell || !isCellKey(event)) {
      return false;
    }
    if (!this.dataSource.getCount()) {
      // What was meant for the last row must do nothing to the header.
      return event.getKey() === event.SPACE || event.getKey() === event.ENTER;
    }
    navigationOf(this).setPosition(awaitedCell, null, null, false, true);
    const cell = this.getCellAround(getActiveElement());
    if (cell) {
      event.target = cell;
      this.handleEvent(event);
    } else {
      // The row is still to come.
      event.stopEvent();
    }
    return true;
  },

  // ---- Focusing rows and cells

  onRowFocus(this: TableView, index: number, hasFocus: boolean, suppressFocus?: boolean): void {
    const node = this.getNode(index);
    if (node) {
      markNode(node, this.focusedItemCls, hasFocus);
    }
    if (hasFocus && !suppressFocus) {
      this.focusRow(index);
    }
  },

  /** Moves the focus to a row, in the column that had it last; with a delay unless something else is focused by then. */
  focusRow(this: TableView, row: any, delay?: boolean | number): void {
    if (delay) {
      this.getFocusTask().delay(isNumber(delay) ? delay : 10, this.focusRow, this, [row]);
      return;
    }
    this.getFocusTask().cancel();
    const record = this.isVisible(true) ? this.getRecord(isNumber(row) ? this.getNode(row) : row) : null;
    if (record) {
      navigationOf(this).setPosition(record);
    }
  },

  focusNode(this: TableView, node: any, delay?: boolean | number): void {
    this.focusRow(node, delay);
  },

  focusCell(this: TableView, position: CellContext, delay?: boolean | number): void {
    if (delay) {
      this.getFocusTask().delay(isNumber(delay) ? delay : 10, this.focusCell, this, [position]);
      return;
    }
    this.getFocusTask().cancel();
    if (this.isVisible(true) && this.getCellByPosition(position, true)) {
      navigationOf(this).setPosition(position);
    }
  },

  // ---- Scrolling

  scrollRowIntoView(this: TableView, row: any, animate?: any): void {
    this.scrollElIntoView(this.getRow(row), false, animate);
  },

  scrollCellIntoView(this: TableView, cell: any, animate?: any): void {
    this.scrollElIntoView(cell?.isCellContext ? cell.getCell(true) : cell, true, animate);
  },

  scrollElIntoView(this: TableView, element: any, horizontal?: boolean, animate?: any): void {
    if (getDom(element)) {
      this.getScrollable()?.scrollIntoView(get(element), horizontal, animate);
    }
  },
};
