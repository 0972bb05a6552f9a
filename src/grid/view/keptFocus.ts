import { getActiveElement } from '../../dom/elementTabOrder';
import { get } from '../../dom/lookups';
import type { DovaEvent } from '../../event/DovaEvent';
import { isTyping } from '../../event/textKeys';
import { type ItemNode, linkedRecords } from '../../view/items';
import { firstShown } from '../../view/viewFocus';
import { CellContext } from '../CellContext';
import { focusByPointer } from '../header/headerInput';
import type { GridFocus } from '../NavigationModel';
import type { TableView } from './TableView';

export type KeepingFocus = typeof keepingFocus;

/** Keys that aren't meant for the cell with the focus. */
const foreignKeys = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'Tab', 'Escape']);
/** Letters that are, with Ctrl: selecting all, and the clipboard. */
const cellLetters = /^[acvx]$/i;

/** Where people have pressed Enter, if they have done nothing since: a text of one line is complete then. */
let entered: HTMLInputElement | null = null;

function noteInput({ key, target }: Partial<KeyboardEvent>): void {
  entered = key === 'Enter' && target instanceof HTMLInputElement ? target : null;
}

window.addEventListener('keydown', noteInput, true);
window.addEventListener('pointerdown', noteInput, true);

function isCellKey(event: DovaEvent): boolean {
  const { key = '' } = event.browserEvent;
  const isShortcut = event.ctrlKey || event.metaKey || event.altKey;
  return (
    !foreignKeys.has(key) && (!isShortcut || key === ' ' || event.isSpecialKey() || cellLetters.test(key))
  );
}

/**
 * Rows that are drawn anew, or scrolled away, take along what has the focus in them. So it goes to something that
 * stays, and comes back to the record's cell, or to the one in its place. An editor stays with its record by itself.
 */
export const keepingFocus = {
  /** Takes the focus out of rows that are about to change: the given ones, or all of them. */
  takeFocusFrom(this: TableView, nodes?: readonly ItemNode[]): void {
    const item = this.rendered ? (this.findItemByChild(getActiveElement()) as ItemNode | null) : null;
    if (!item || (nodes && !nodes.includes(item))) {
      return;
    }
    if (this.actionableMode && this.isFocusInside()) {
      this.suspendActionableMode();
    }
    const active = getActiveElement();
    const cell = this.getFocusedPosition();
    if (cell) {
      const element = this.getCellAround(active);
      // On its way from one control to the next the focus is on the cell itself.
      const control = active === element && !this.actionableMode ? null : active;
      const place = control && element ? this.getStops(element).indexOf(control) : -1;
      const heirs = linkedRecords(this.all.slice((cell.rowIdx ?? 0) + 1));
      this.focusQuietly();
      this.keepFocus(cell, this.el.dom, { control, place, heirs });
    }
  },

  /** The cell with the focus, as it is drawn: the record may have gone since. */
  getFocusedPosition(this: TableView): CellContext | null {
    const active = getActiveElement();
    const item: any = this.findItemByChild(active);
    const rowIdx = item ? this.all.indexOf(item) : -1;
    if (rowIdx < 0) {
      return null;
    }
    const cell = this.getCellAround(active) as HTMLTableCellElement | null;
    // Beside the cells there may be controls, too. The cell known last may be one of the other half.
    const last = this.getNavigationModel().focus?.cell;
    const known = last?.view === this ? last : null;
    const column = (cell && this.getHeaderByCell(cell)) || known?.column;
    return new CellContext(this).setAll(
      this,
      rowIdx,
      cell?.cellIndex ?? known?.colIdx,
      item._dovaRecord,
      column,
    );
  },

  /** Notes that an element has the focus for a cell, as long as it stays there. */
  keepFocus(this: TableView, cell: CellContext, holder: HTMLElement, more?: Partial<GridFocus>): void {
    const navigation = this.getNavigationModel();
    navigation.noteFocus(cell, { ...more, holder });
    const { focus } = navigation;
    const forget = () => {
      // While another window has the focus, the element is still the page's active one.
      if (getActiveElement() !== holder) {
        holder.removeEventListener('blur', forget);
        if (navigation.focus === focus) {
          this.lastFocused = cell;
          navigation.noteFocus(null);
        }
      }
    };
    holder.addEventListener('blur', forget);
  },

  /** The cell that something else has the focus for, unless that has gone meanwhile. */
  getKeptFocus(this: TableView): GridFocus | null {
    const { focus } = this.getNavigationModel();
    return focus?.holder && focus.holder === getActiveElement() ? focus : null;
  },

  /** Focuses a cell; the view itself has to do as long as that isn't drawn. */
  focusFor(this: TableView, cell: CellContext): void {
    const element: HTMLElement = cell.getCell(true) || this.el.dom;
    if (element === this.el.dom) {
      this.keepFocus(cell, element);
    }
    element.focus({ preventScroll: true });
  },

  /** Focuses the view itself, which goes for a move inside of it. */
  focusQuietly(this: TableView): void {
    this.quietly(() => this.el.dom.focus({ preventScroll: true, focusVisible: false }));
  },

  /** Moves the focus from or to the view itself, unheard. */
  quietly(this: TableView, move: () => void): void {
    this.el.suspendFocusEvents();
    try {
      move();
    } finally {
      this.el.resumeFocusEvents();
    }
  },

  /** Has the focus in place of the other half of a locked panel, which is about to be hidden. */
  takeOverFocus(this: TableView): void {
    const kept = this.getKeptFocus();
    this.focusQuietly();
    if (kept) {
      this.keepFocus(kept.cell, this.el.dom, kept);
    }
  },

  // ---- When the rows are there

  /** Has editors go where their records are now. */
  followRows(this: TableView): void {
    for (const actionable of this.getActionables()) {
      actionable.followRow?.();
    }
  },

  /**
   * The rows are as they are to be: editors go to theirs, and the focus back to the cell that it is kept for, or to the
   * one in its place. What people look at stays where it is.
   */
  returnFocus(this: TableView): void {
    this.followRows();
    const kept = this.destroyed ? null : this.getKeptFocus();
    if (!kept) {
      this.leaveOwnElement();
      return;
    }
    const { cell, control, place, heirs } = kept;
    const { record, rowIdx = 0, column, colIdx = 0 } = cell;
    // The column may have gone to the other half of a locked panel.
    const view: TableView = (!column?.destroyed && column?.getView()) || cell.view;
    const { all, dataSource } = view;
    const isEmpty = !dataSource.getCount();
    if (view.isChanging() || (!isEmpty && !all.getCount())) {
      // The rows are still to come, and will get it then.
      return;
    }
    const columns = view.getGridColumns();
    const shown = firstShown(view, [record, ...heirs]);
    const next =
      isEmpty || (!shown && view.isScrolledAway(cell))
        ? cell
        : view.getPosition(
            shown ?? Math.min(rowIdx, all.endIndex),
            columns.includes(column) ? column : Math.min(colIdx, columns.length - 1),
          );
    if (isEmpty || (next.record && !next.record.isCollapsedPlaceholder && !view.getRow(next.record))) {
      if (kept.holder === this.el.dom) {
        view.awaitCell(next);
      }
      return;
    }
    const navigation = view.getNavigationModel();
    const isSame = next.record?.id === record?.id;
    // What people type is for no other record. Whoever enters, ticks off or deletes one line after the other means each.
    const hasControl = control && (isSame || control === entered || !isTyping({ target: control }));
    navigation.withoutScrolling(() => {
      if (control?.matches(this.cellSelector)) {
        view.quietly(() => view.focusControl(next, next.getCell(true) || view.el.dom));
      } else if (hasControl) {
        view.resumeActionableMode(next, isSame ? control : null, place);
      } else {
        view.quietly(() => {
          // Drawing the rows may have given the place to another record already.
          navigation.adopt(cell);
          navigation.setPosition(next, null, null, isSame, true);
        });
      }
    });
  },

  /** Whether a cell's record is out of sight. A store that holds some pages may have let it go with its own. */
  isScrolledAway(this: TableView, { record, rowIdx = 0 }: CellContext): boolean {
    const { all, dataSource } = this;
    const shown = firstShown(this, [record]);
    return shown
      ? !this.getRow(shown)
      : !!dataSource.isBufferedStore && (rowIdx < all.startIndex || rowIdx > all.endIndex);
  },

  /** Hands the focus on when the view itself has it, though there are rows. */
  leaveOwnElement(this: TableView, from?: Element | null): void {
    if (this.all.getCount() && getActiveElement() === this.el.dom && !this.getKeptFocus()) {
      const { lastFocused: last } = this;
      const hadMask = !!from?.closest('.w-mask');
      if (hadMask && last && last !== 'scrollbar' && this.isScrolledAway(last)) {
        this.awaitCell(last);
        return;
      }
      const position = this.getDefaultFocusPosition();
      // A reload may have brought other records for rows that are still to be drawn anew.
      if (position?.getRow(true)) {
        const navigation = this.getNavigationModel();
        const move = () => navigation.setPosition(position, null, null, false, true);
        if (hadMask && (this.preserveScrollOnReload || this.ownerGrid.getScrollable().getPosition().y)) {
          // Who has scrolled on from the cell stays there.
          navigation.withoutScrolling(move);
        } else {
          move();
        }
        this.syncTabStops();
      }
    }
  },

  /** Changes a row. The control in it that has the focus keeps that; if it has gone, its cell gets it. */
  keepFocusIn(this: TableView, item: HTMLElement, change: () => void): void {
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
        // The control was taken out and put back.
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

  // ---- While the row isn't drawn

  /** Has the column's header stand in for a cell, or the view itself where headers can't have the focus. */
  awaitCell(this: TableView, cell: CellContext): void {
    if (this.actionableMode) {
      this.ownerGrid.setActionableMode(false);
    }
    if (cell.column?.isFocusable()) {
      focusByPointer(cell.column.el.dom);
    } else {
      this.focusQuietly();
    }
    // Nothing in a hidden grid has the focus.
    if (getActiveElement() !== document.body) {
      this.keepFocus(cell, getActiveElement());
    }
  },

  /** Scrolls to the cell that the focus is kept for, and hands a key on to it. False for keys that no cell is to get. */
  passKeyOn(this: TableView, event: DovaEvent): boolean {
    const kept = this.getKeptFocus();
    if (!kept || !isCellKey(event)) {
      return false;
    }
    if (!this.dataSource.getCount()) {
      // What was meant for the last row must do nothing to the header.
      return event.getKey() === event.SPACE || event.getKey() === event.ENTER;
    }
    this.getNavigationModel().setPosition(kept.cell, null, null, false, true);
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
};
