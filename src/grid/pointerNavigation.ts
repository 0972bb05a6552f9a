import { ComponentManager } from '../component/ComponentManager';
import { getActiveElement } from '../dom/elementTabOrder';
import { fly } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { NavigationModel as ViewNavigationModel } from '../view/NavigationModel';
import type { NavigationModel } from './NavigationModel';
import type { TableView } from './view/TableView';

export type PointerNavigation = typeof pointerNavigation;

/** What can take the focus itself where the pointer is: the target, or what it lies in, up to an element. */
function findControl({ target }: DovaEvent, limit: Element | null | undefined): HTMLElement | null {
  for (let node: HTMLElement | null = target; node && node !== limit; node = node.parentElement) {
    if (fly(node, '_navigation').isFocusable()) {
      return node;
    }
  }
  return null;
}

/** What the pointer does to the focused cell. A press moves the focus, the click that follows tells of the move. */
export const pointerNavigation = {
  /** A press on a scroll bar leaves the focus, and the view's memory of it, as they are. */
  onContainerMouseDown(this: NavigationModel, view: TableView, event: DovaEvent): void {
    const { lastFocused } = view;
    ViewNavigationModel.prototype.onContainerMouseDown.call(this, view, event);
    if (view.lastFocused === 'scrollbar') {
      // Browsers that move the focus all the same do so right after this event.
      setTimeout(() => {
        if (view.lastFocused === 'scrollbar') {
          view.lastFocused = lastFocused;
        }
      });
    }
  },

  onCellMouseDown(
    this: NavigationModel,
    view: TableView,
    cell: HTMLElement,
    _cellIndex: number,
    _record: any,
    _row: HTMLElement,
    _recordIndex: number,
    event: DovaEvent,
  ): void {
    const { position, target } = event;
    if (event.pointerType === 'touch') {
      // A finger may be about to scroll.
      return;
    }
    // Columns that prevent the press want the focus to stay outside their controls.
    const control = event.defaultPrevented ? null : findControl(event, cell);
    if (view.actionableMode) {
      const pressed = position.clone();
      const active = ComponentManager.getActiveComponent();
      const isOwned = active !== view && !!active?.owns?.(target);
      this.withoutScrolling(() => view.setActionableMode(!!control || isOwned, position));
      if (document.elementFromPoint(event.clientX, event.clientY) !== target) {
        // This has ended an edit, which moved the rows. The browser would focus what is under the pointer now.
        event.preventDefault();
      }
      if (event.button === 2 && !view.destroyed) {
        this.fireNavigateEvent(event, pressed);
      }
      return;
    }
    if (control) {
      this.withoutScrolling(() => view.setActionableMode(true, position));
      const component = ComponentManager.fromElement(control, cell);
      if (component?.focusable && !component.containsFocus) {
        component.focus();
      }
      return;
    }
    if (event.shiftKey || position.column.cellFocusable === false) {
      // Shift means the rows, not the text between the presses.
      event.preventDefault();
    }
    if (position.column.cellFocusable === false) {
      return;
    }
    this.withoutScrolling(() => this.setPosition(position));
    if (getActiveElement() !== cell) {
      // The focus has gone on, into an editor: the browser would take it back.
      event.preventDefault();
    }
    if (event.button === 2) {
      this.fireNavigateEvent(event);
    }
  },

  /** For cells that stand for their row: a press there focuses the nearest one that takes the focus. */
  pressRow(this: NavigationModel, event: DovaEvent): void {
    if (event.pointerType !== 'touch' && !event.position.view.actionableMode) {
      this.withoutScrolling(() => this.setPosition(event.position));
    }
  },

  /** The same for what stands for all rows. */
  pressView(this: NavigationModel, view: TableView): void {
    if (!view.el.contains(getActiveElement())) {
      this.withoutScrolling(() => view.focus());
    }
  },

  onCellClick(
    this: NavigationModel,
    view: TableView,
    cell: HTMLElement,
    _cellIndex: number,
    _record: any,
    _row: HTMLElement,
    _recordIndex: number,
    event: DovaEvent,
  ): void {
    const { position } = event;
    if (event.pointerType !== 'touch' && !view.el.contains(getActiveElement())) {
      return;
    }
    const component = ComponentManager.fromElement(event.target, cell);
    if (view.actionableMode) {
      const clicked = position.clone();
      // A finger gives the focus to the cell itself.
      const isInside = position.isEqual(view.actionPosition) && view.isFocusInside();
      if (!isInside && !component?.focusable && !view.hasGoneOn()) {
        view.setActionableMode(false, clicked);
      }
      this.fireNavigateEvent(event, clicked);
    } else if (component?.focusable || position.isEqual(this.position)) {
      if (this.cell) {
        view.getScrollable().scrollIntoView(this.cell);
      }
      this.fireNavigateEvent(event);
    } else if (position.column.cellFocusable === false) {
      event.preventDefault();
    } else {
      this.setPosition(position, null, event);
    }
  },

  /** A press in a row, beside its cells, counts for the nearest of them. */
  onItemMouseDown(
    this: NavigationModel,
    view: TableView,
    _record: any,
    item: HTMLElement,
    _index: number,
    event: DovaEvent,
  ): void {
    if (event.position.cellElement || event.pointerType === 'touch' || findControl(event, item)) {
      return;
    }
    if (!view.enableTextSelection) {
      event.preventDefault();
    }
    this.getClosestCell(event);
    if (event.position.column) {
      this.withoutScrolling(() => this.setPosition(event.position));
    }
  },

  onItemClick(
    this: NavigationModel,
    _view: TableView,
    _record: any,
    _item: HTMLElement,
    _index: number,
    event: DovaEvent,
  ): void {
    if (event.position.cellElement) {
      return;
    }
    this.getClosestCell(event);
    if (event.pointerType === 'touch' && event.position.column) {
      this.setPosition(event.position);
    }
    this.fireNavigateEvent(event);
  },

  /** The focus has come to another element of a view that had it already, and may have gone on since. */
  onFocusMove(this: NavigationModel, event: DovaEvent): void {
    if (event.target !== getActiveElement()) {
      return;
    }
    const cell: HTMLElement | null = event.target.closest?.('[data-columnid]') ?? null;
    const view: TableView | undefined = ComponentManager.get(
      cell?.closest('[data-boundview]')?.getAttribute('data-boundview') ?? '',
    );
    // Rows may hold grids of their own.
    if (!cell || !view || view.getNavigationModel() !== this) {
      return;
    }
    if (view.actionableMode) {
      if (event.target !== cell) {
        view.ownerGrid.fireEvent('cellactivate', view.ownerGrid, view.actionPosition);
      }
    } else if (event.target === cell) {
      const record = view.getRecord(cell);
      const column = view.getHeaderByCell(cell);
      const position = record && column ? view.getPosition(record, column) : null;
      if (position && !position.isEqual(this.getPosition())) {
        this.setPosition(position);
      }
    }
  },

  /** Completes the position of an event beside the cells of a row with the one that is nearest. */
  getClosestCell(this: NavigationModel, event: DovaEvent): void {
    const { position } = event;
    const cells: HTMLElement[] = [
      ...(position.rowElement?.querySelectorAll<HTMLElement>(position.view.cellSelector) ?? []),
    ];
    const cell = cells.find((each) => each.getBoundingClientRect().right > event.clientX) ?? cells.at(-1);
    const column = position.cellElement ? null : position.view.getHeaderByCell(cell);
    if (column) {
      position.setColumn(column);
      position.cellElement = cell;
    }
  },

  /** Moves the focus while the rows stay where they are, such as under a button that has to come up over the same one. */
  withoutScrolling(this: NavigationModel, move: () => void): void {
    const { keepsScroll } = this;
    this.keepsScroll = true;
    try {
      move();
    } finally {
      this.keepsScroll = keepsScroll;
    }
  },
};
