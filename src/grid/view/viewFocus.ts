import { Component } from '../../component/Component';
import { isNumber } from '../../core/lang';
import type { DovaElement } from '../../dom/DovaElement';
import { getActiveElement } from '../../dom/elementTabOrder';
import { get, getDom } from '../../dom/lookups';
import { markNode } from '../../dom/nodeClasses';
import { firstShown } from '../../view/viewFocus';
import type { CellContext } from '../CellContext';
import type { TableView } from './TableView';

export type TableFocus = typeof tableFocus;

/** A grid is one stop of the Tab key, whose focus is on one of its cells, or in actionable mode inside one. */
export const tableFocus = {
  onFocusEnter(this: TableView, event: any): void {
    if (!this.containsFocus) {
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
    this.syncTabStops();
    Component.prototype.onFocusEnter.call(this, event);
  },

  /** Hands the focus on to a cell, or leaves it in the one that it has come to. */
  takeFocus(this: TableView, { toElement, fromComponent, event }: any): void {
    const { all, dataSource, tabGuardEl } = this;
    const cell = this.getCellAround(toElement);
    if (!all.getCount() || !(cell || dataSource.getCount())) {
      return;
    }
    const position =
      toElement === this.el.dom
        ? this.getDefaultFocusPosition(fromComponent)
        : toElement === tabGuardEl?.dom
          ? this.getLastFocusPosition(fromComponent)
          : cell
            ? this.getFocusedPosition()
            : null;
    if (!position) {
      return;
    }
    this.toggleChildrenTabbability(false);
    if (cell && !this.getRecord(cell)) {
      // The cell still shows a record of an earlier load, or of another store. Drawn anew it hands the focus on.
      this.getNavigationModel().adopt(position);
      return;
    }
    if (cell && cell !== toElement && this.ownerGrid.setActionableMode(true, position)) {
      toElement.focus();
    } else {
      this.getNavigationModel().setPosition(position, null, event, false, true);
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
    if (!toElement || !lockingPartner?.el?.contains(toElement)) {
      const navigation = this.getNavigationModel();
      navigation.setPosition(null, null, event.event, false, true);
      if (this.actionableMode) {
        this.lastFocused = this.actionPosition ?? this.lastFocused;
        ownerGrid.setActionableMode(false);
      } else if (!this.getKeptFocus() && !this.cellFocused) {
        navigation.noteFocus(null);
      }
    }
    if (!this.destroyed) {
      this.syncTabStops();
      Component.prototype.onFocusLeave.call(this, event);
    }
  },

  /** While the focus is in here the view's own stops are none, so that Tab leaves the grid. */
  syncTabStops(this: TableView): void {
    const tabIndex = this.el.contains(getActiveElement()) ? -1 : this.tabIndex;
    for (const element of [this.el, this.tabGuardEl]) {
      element?.dom?.setAttribute('tabindex', tabIndex);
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

  /** The cell for a focus from below: in the row that the other half had it in, else the last one, else at the end. */
  getLastFocusPosition(this: TableView, fromComponent?: any): CellContext {
    const inPartner = fromComponent?.isTableView ? fromComponent.lastFocused?.record : null;
    const last = inPartner ? null : this.getLastFocused();
    return last ?? this.getPosition(inPartner || this.all.endIndex, this.getGridColumns().length - 1);
  },

  /** The last cell that had the focus, if it can have it again. */
  getLastFocused(this: TableView): CellContext | null {
    const last: any = this.lastFocused;
    const record = last?.isCellContext ? firstShown(this, [last.record]) : null;
    const isThere =
      !!record && this.getVisibleColumnManager().getHeaderIndex(last.column) >= 0 && !!this.getRow(record);
    return isThere ? this.getPosition(record, last.column) : null;
  },

  /** Index of the first row that doesn't begin above what can be seen: more are drawn than that. */
  getFirstRowInSight(this: TableView): number | undefined {
    const { startIndex, endIndex, elements } = this.all;
    const { dom } = this.ownerGrid.getScrollable().getElement() as DovaElement;
    const top = Math.floor(dom.getBoundingClientRect().top);
    for (let index = startIndex; index <= endIndex; index++) {
      if ((elements[index]?.getBoundingClientRect().top ?? 0) >= top) {
        return index;
      }
    }
    return endIndex < startIndex ? undefined : endIndex;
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
      this.getNavigationModel().setPosition(record);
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
      this.getNavigationModel().setPosition(position);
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
      this.getScrollable().scrollIntoView(get(element), horizontal, animate);
    }
  },
};
