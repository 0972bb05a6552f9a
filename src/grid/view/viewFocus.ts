import { Component } from '../../component/Component';
import { emptyFn, isNumber } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import { getActiveElement } from '../../dom/elementTabOrder';
import { get, getDom } from '../../dom/lookups';
import { markNode } from '../../dom/nodeClasses';
import type { CellContext } from '../CellContext';
import type { NavigationModel } from '../NavigationModel';
import type { TableView } from './TableView';

interface State {
  /** The rows are being drawn anew: the view keeps the focus for them. */
  isKeepingFocus?: boolean;
  /** The cell whose column's header has the focus until there are rows again. */
  awaitedCell?: CellContext | null;
}

export type TableFocus = typeof tableFocus & State;

const navigationOf = (view: TableView) => view.getNavigationModel() as unknown as NavigationModel;

/** The record as the store shows it now: a load may bring other objects for the same records. */
function currentRecord({ dataSource }: TableView, record: Model | null | undefined): Model | null {
  const current = record ? (dataSource.getById?.(record.id) ?? record) : null;
  return current && dataSource.indexOf(current) >= 0 ? current : null;
}

/** A grid is one stop of the Tab key, whose focus is on one of its cells, or in actionable mode inside one. */
export const tableFocus = {
  onFocusEnter(this: TableView, event: any): void {
    this.awaitedCell = null;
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
    if (this.cellFocused || !all.getCount() || !dataSource.getCount()) {
      return;
    }
    const cell = this.getCellAround(toElement);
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
    if (cell && cell !== toElement && this.ownerGrid.setActionableMode(true, position)) {
      toElement.focus();
    } else {
      navigationOf(this).setPosition(position, null, event, false, true);
    }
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
    if (active === dom) {
      return this.isKeepingFocus ? emptyFn : () => this.leaveOwnElement();
    }
    if (this.awaitedCell?.column.holdsCellFocus) {
      return () => this.leaveHeader();
    }
    const position: any = this.actionableMode ? this.actionPosition : navigation.getPosition(true);
    const cell: HTMLElement | null = position?.view === this ? position.getCell(true) || null : null;
    if (!cell?.contains(active)) {
      return emptyFn;
    }
    const saved: CellContext = position.clone();
    const isInside = this.actionableMode && cell !== active;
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
      // Listeners may have moved it.
      if (!this.destroyed && !navigation.destroyed && getActiveElement() === dom) {
        this.returnFocus(saved, isInside);
      }
    };
  },

  /** Focuses a cell, or what is inside, after the rows have been drawn anew. */
  returnFocus(this: TableView, saved: CellContext, isInside: boolean): void {
    const { all, dataSource } = this;
    const { column, rowIdx = 0, colIdx = 0 } = saved;
    const navigation = navigationOf(this);
    if (isInside && !all.getCount()) {
      this.endActionableMode();
    }
    if (!dataSource.getCount()) {
      if (column.isFocusable?.()) {
        column.takeCellFocus();
        this.awaitedCell = saved;
      }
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
      this.resumeActionableMode(next);
      return;
    }
    // Whoever opens a group looks at its title, not at the cell that has the focus.
    const isToggling = !!(dataSource as any).isExpandingOrCollapsing;
    const isUnseen = next.record && !next.record.isCollapsedPlaceholder && !this.getRow(next.record);
    if (isToggling && isUnseen && this.bufferedRenderer) {
      this.bufferedRenderer.focusHeader();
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

  /** Gives the focus back to the cell for which a header has held it, unless somebody has moved it meanwhile. */
  leaveHeader(this: TableView): void {
    const { awaitedCell } = this;
    if (!this.destroyed && this.all.getCount()) {
      this.awaitedCell = null;
      if (awaitedCell?.column.holdsCellFocus) {
        navigationOf(this).setPosition(awaitedCell, null, null, false, true);
      }
    }
  },

  /** Changes a row. If that takes away the control in it that has the focus, its cell gets that. */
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
    if (!this.isKeepingFocus && this.all.getCount() && getActiveElement() === this.el.dom) {
      const position = this.getDefaultFocusPosition();
      if (position) {
        navigationOf(this).setPosition(position, null, null, false, true);
        this.syncCellFocus();
      }
    }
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
