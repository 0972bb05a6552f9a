import type { Component } from '../../component/Component';
import { ComponentManager } from '../../component/ComponentManager';
import { FocusableContainer, type FocusableSearch } from '../../component/FocusableContainer';
import type { DovaEvent } from '../../event/DovaEvent';
import { KeyNav } from '../../event/KeyNav';
import type { Column } from '../column/Column';
import type { HeaderContainer } from './HeaderContainer';

interface State {
  /** Set by a long press that has opened a menu: the click that follows it means nothing. */
  longPressFired?: boolean;
}

export type HeaderInput = typeof headerInput & State;

const columnSelector = '.w-column-header';

/** Focuses a header's element for the pointer: the strip stays where it is, and the ring is for the keyboard. */
export function focusByPointer(element: HTMLElement): void {
  element.focus({ preventScroll: true, focusVisible: false });
}

/** Pointer and keys on headers. The root header listens for all of them. */
export const headerInput = {
  initHeaderEvents(this: HeaderContainer): void {
    this.mon(this.el, {
      click: this.onHeaderCtEvent,
      dblclick: this.onHeaderCtEvent,
      contextmenu: this.onHeaderCtEvent,
      mousedown: this.onHeaderCtMouseDown,
      mouseover: this.onHeaderCtMouseOver,
      mouseout: this.onHeaderCtMouseOut,
      longpress: this.onHeaderCtLongPress,
      scope: this,
    });
  },

  /** The column whose header an element lies in. */
  findColumn(this: HeaderContainer, node: any): Column | null {
    const header = node?.closest?.(columnSelector);
    return header && this.el.contains(header) ? ComponentManager.fromElement(header) : null;
  },

  onHeaderCtEvent(this: HeaderContainer, event: DovaEvent): void {
    if (this.longPressFired) {
      this.longPressFired = false;
      return;
    }
    const column = this.blockEvents ? null : this.findColumn(event.target);
    if (!column) {
      return;
    }
    const target = column[column.clickTargetName as 'titleEl'];
    if (column.isGroupHeader && !event.within(target, false, true)) {
      return;
    }
    if (event.type === 'contextmenu') {
      this.onHeaderContextMenu(column, event, target);
    } else if (event.type === 'dblclick') {
      if (column.resizable) {
        column.onTitleElDblClick(event);
      }
    } else {
      const owner = column.onTitleElClick(event, target, this.sortOnClick);
      if (owner) {
        this.onHeaderTriggerClick(owner, event, event.pointerType === 'touch' ? owner.el : owner.triggerEl);
      } else {
        this.onHeaderClick(column, event, target);
      }
    }
  },

  /** Focuses the header; of a group the first column that can be seen. */
  onHeaderCtMouseDown(this: HeaderContainer, event: DovaEvent): void {
    this.longPressFired = false;
    const component: any = ComponentManager.fromElement(event.target);
    if (!component || component === this) {
      return;
    }
    if (!component.isColumn) {
      component.focus();
      return;
    }
    if (component.activeMenu && component.isTriggerEvent(event)) {
      // The menu has the focus, and would close without it, only to be opened by the click.
      event.preventDefault();
      return;
    }
    if (!component.focusable && !component.isGroupHeader) {
      // A click that selects all rows is for the keys that follow.
      event.preventDefault();
      this.view?.getNavigationModel().pressView(this.view);
      return;
    }
    const { left, right } = this.el.dom.getBoundingClientRect();
    const columns: Column[] = component.isGroupHeader ? component.getVisibleGridColumns() : [];
    const first = columns.find(({ el }) => {
      const box = el.dom.getBoundingClientRect();
      return box.right > left && box.left < right;
    });
    focusByPointer((first ?? component).el.dom);
    if (this.view) {
      // The header may have had the focus in place of a cell until now.
      this.view.getNavigationModel().noteFocus(null);
    }
    if (first) {
      // The browser would look for what can have the focus around the group's title.
      event.preventDefault();
    }
  },

  onHeaderCtMouseOver(this: HeaderContainer, event: DovaEvent): void {
    const column = this.dragging ? null : this.findColumn(event.target);
    // Beside groups, headers are higher than their titles, and first met above them.
    if (column && (!column.isGroupHeader || event.within(column.titleEl, false, true))) {
      column.onTitleMouseOver();
    }
  },

  onHeaderCtMouseOut(this: HeaderContainer, event: DovaEvent): void {
    const column = this.findColumn(event.target);
    if (column !== this.findColumn(event.relatedTarget)) {
      column?.onTitleMouseOut();
    }
  },

  onHeaderCtLongPress(this: HeaderContainer, event: DovaEvent): void {
    const column = this.findColumn(event.target);
    if (column && !column.menuDisabled) {
      this.longPressFired = true;
      this.showMenuBy(event, column.el, column);
    }
  },

  // ---- What others hear of it

  onHeaderClick(this: HeaderContainer, column: Column, event: DovaEvent, target?: any): boolean {
    column.fireEvent('headerclick', this, column, event, target);
    const goesOn = this.fireEvent('headerclick', this, column, event, target);
    if (goesOn !== false && !this.destroyed) {
      this.view?.getSelectionModel()?.onHeaderClick?.(this, column, event);
    }
    return goesOn;
  },

  onHeaderContextMenu(this: HeaderContainer, column: Column, event: DovaEvent, target?: any): void {
    column.fireEvent('headercontextmenu', this, column, event, target);
    this.fireEvent('headercontextmenu', this, column, event, target);
  },

  // ---- Keys: the headers are one stop of the Tab key

  getFocusables(this: HeaderContainer): Component[] {
    return this.isRootHeader ? this.getVisibleGridColumns() : (this.items?.items ?? []);
  },

  /** Also those beside them in the other half of a locked grid. */
  getReachableHeaders(this: HeaderContainer): Component[] {
    const ownerGrid = this.isRootHeader ? this.grid?.ownerGrid : null;
    return ownerGrid?.lockable ? ownerGrid.getVisibleColumnManager().getColumns() : this.getFocusables();
  },

  findNextFocusableChild(this: HeaderContainer, search: FocusableSearch): any {
    const items = search.items ?? (search.child ? this.getReachableHeaders() : undefined);
    return FocusableContainer.prototype.findNextFocusableChild.call(this, { ...search, items });
  },

  createFocusableContainerKeyNav(this: HeaderContainer, element: any): KeyNav {
    return new KeyNav(element, {
      eventName: 'keydown',
      ignoreInputFields: true,
      processEvent: (event: DovaEvent) => (this.view?.passKeyOn(event) ? undefined : event),
      scope: this,
      down: this.showHeaderMenu,
      left: this.onFocusableContainerLeftKey,
      right: this.onFocusableContainerRightKey,
      home: this.onHomeKey,
      end: this.onEndKey,
      space: this.onHeaderActivate,
      enter: this.onHeaderActivate,
    });
  },

  showHeaderMenu(this: HeaderContainer, event: DovaEvent): void {
    const column = this.getFocusableFromEvent(event);
    if (column?.triggerEl) {
      this.onHeaderTriggerClick(column, event, column.triggerEl);
    }
  },

  onHomeKey(this: HeaderContainer, event: DovaEvent): void {
    event.preventDefault();
    this.findNextFocusableChild({ items: this.getReachableHeaders(), step: 1 })?.focus();
  },

  onEndKey(this: HeaderContainer, event: DovaEvent): void {
    event.preventDefault();
    this.findNextFocusableChild({ items: this.getReachableHeaders(), step: -1 })?.focus();
  },

  /** Space and Enter do what a click does, and keep the row in view that was last focused. */
  onHeaderActivate(this: HeaderContainer, event: DovaEvent): boolean | undefined {
    const column = this.getFocusableFromEvent(event);
    if (!column) {
      return undefined;
    }
    event.preventDefault();
    if (column.sortable && this.sortOnClick) {
      const last = this.view?.getNavigationModel().getLastFocused();
      column.toggleSortState();
      if (last?.record) {
        this.grid?.ensureVisible(last.record);
      }
    } else if (column.isCheckColumn && column.getHeaderCheckbox()) {
      column.onTitleElClick(event, column.titleEl, this.sortOnClick);
    }
    return this.onHeaderClick(column, event, column.el);
  },
};
