import { getActiveElement } from '../../dom/elementTabOrder';
import { fly } from '../../dom/lookups';
import type { DovaEvent } from '../../event/DovaEvent';
import type { CellContext } from '../CellContext';
import type { TableView } from './TableView';

/** What can take over a cell, such as a plug-in that edits it. The owner grid has a list of them. */
export interface Actionable {
  /** Takes the cell and answers true, or leaves it. Null says that the focus has to stay where it is. */
  activateCell(position: CellContext, skipBeforeCheck?: boolean | null, doFocus?: boolean): unknown;
  activateRow?(item: HTMLElement): void;
  deactivate?(): void;
  /** The row with the focus is about to be drawn anew; afterwards it can have the cell again by answering true. */
  suspend(): void;
  resume(position: CellContext): unknown;
  /** The rows have changed, whoever has the focus. */
  followRow?(): void;
}

export type ActionableMode = typeof actionableMode;

/** How many blocks of rows Tab looks through for a control before it gives up. */
const blocksToSearch = 4;

const stopsIn = (element: HTMLElement): HTMLElement[] =>
  fly(element, '_view').findTabbableElements({ skipSelf: true });

const closeStops = (element: HTMLElement): void => {
  fly(element, '_view').saveTabbableState({ skipSelf: true, includeSaved: false });
};

/** The focus inside cells, where Tab goes from control to control and from row to row. */
export const actionableMode = {
  getActionables(this: TableView): Actionable[] {
    return this.ownerGrid.actionables;
  },

  /** Goes into a cell, or back to the cells. Answers false when that changes nothing. */
  setActionableMode(this: TableView, enter: boolean, position?: CellContext | null): boolean {
    if (this.actionableMode === enter && (!enter || position?.isEqual(this.actionPosition))) {
      return false;
    }
    return enter
      ? position?.view === this && this.activateCell(position)
      : this.leaveActionableMode(position);
  },

  leaveActionableMode(this: TableView, given?: CellContext | null): boolean {
    const navigation = this.getNavigationModel();
    const inside = this.isFocusInside()
      ? (this.actionPosition?.clone().refresh() ?? this.getFocusedPosition())
      : null;
    let position = given?.clone() ?? null;
    if (inside) {
      position = position?.getCell(true) ? position : inside;
      navigation.noteFocus(position);
      // Ends an edit, which may change the rows, or all there is.
      this.focusFor(position);
      if (this.destroyed || this.actionableMode) {
        // A listener has gone on to another cell.
        return false;
      }
      // Or has opened a message, which has the focus by now.
      position = this.hasLostFocus()
        ? null
        : (this.getFocusedPosition() ?? this.getKeptFocus()?.cell ?? position).clone();
    } else {
      navigation.noteFocus(null);
    }
    for (const actionable of this.getActionables()) {
      actionable.deactivate?.();
    }
    if (this.destroyed) {
      return false;
    }
    this.setActionRow(null);
    this.lockingPartner?.setActionRow(null);
    if (position) {
      navigation.setPosition(position.refresh());
    }
    return true;
  },

  /** Whether somebody else has the focus: neither the rows, nor what stands in for a cell, nor the page itself. */
  hasLostFocus(this: TableView): boolean {
    const active = getActiveElement();
    const isHere = [this, this.lockingPartner].some((view) => view?.el?.contains(active));
    return !isHere && active !== document.body && !this.getKeptFocus();
  },

  /** Whether the focus is on something that a cell holds, or on the editor of one that isn't drawn. */
  isFocusInside(this: TableView): boolean {
    const active = getActiveElement();
    return this.el.contains(active) && active !== this.el.dom && !active.matches(this.cellSelector);
  },

  /** Makes the controls of a row stops of the Tab key, those of the former row none. */
  setActionRow(this: TableView, item: HTMLElement | null): void {
    const { actionRow } = this;
    if (item !== actionRow) {
      if (actionRow) {
        closeStops(actionRow);
      }
      this.actionRow = item;
    }
    if (item) {
      fly(item, '_view').restoreTabbableState(true);
    }
  },

  /** What the Tab key stops at in a cell of the action row. */
  getStops: stopsIn,

  /** Hands a cell to whoever wants it, and the focus to one of its controls. False when there is none. */
  activateCell(this: TableView, given: CellContext, place = 0): boolean {
    const position = given.clone();
    const navigation = this.getNavigationModel();
    const { focus } = navigation;
    const { actionRow } = this;
    if (!navigation.keepsScroll) {
      this.grid.ensureVisible(position.record, { column: position.column });
    }
    if (!this.getNode(position.record)) {
      return false;
    }
    // As long as others have the word, the cell itself stands for its control.
    navigation.noteFocus(position, { control: position.getCell(true) || this.el.dom });
    let target: HTMLElement | undefined;
    try {
      const isTaken = this.getActionables().some((each) => each.activateCell(position, null, true));
      // Ending another edit may have drawn the rows anew.
      const item = this.destroyed ? null : this.getNode(position.record);
      if (item) {
        this.setActionRow(item);
        const cell = position.getCell(true);
        const stops = cell ? stopsIn(cell) : [];
        target = stops[place] ?? stops[0];
        if (target || isTaken) {
          this.tellRow(item);
        }
      }
    } finally {
      if (!target && navigation.focus?.cell === position) {
        navigation.focus = focus;
      }
    }
    if (target) {
      navigation.setPosition(null, null, null, true, true);
      this.focusControl(position, target);
    } else if (!this.destroyed) {
      this.setActionRow((this.actionableMode && actionRow) || null);
    }
    return !!target;
  },

  tellRow(this: TableView, item: HTMLElement): void {
    for (const actionable of this.getActionables()) {
      actionable.activateRow?.(item);
    }
  },

  /** The other half of a locked panel has gone into a cell: Tab leads on to the controls in this one. */
  joinRow(this: TableView, { record }: CellContext): void {
    const item: HTMLElement | null = this.getNode(record);
    if (item) {
      this.setActionRow(item);
      this.tellRow(item);
    }
  },

  focusControl(this: TableView, position: CellContext, target: HTMLElement): void {
    const navigation = this.getNavigationModel();
    navigation.noteFocus(position, { control: target });
    target.focus({ preventScroll: navigation.keepsScroll });
  },

  /** The control with the focus is in another row now, or in the other half of a locked panel. */
  moveAction(this: TableView, position: CellContext): void {
    this.getNavigationModel().noteFocus(position, { control: getActiveElement() });
    this.setActionRow(this.getNode(position.record));
  },

  // ---- While rows are drawn anew

  suspendActionableMode(this: TableView): void {
    for (const actionable of this.getActionables()) {
      actionable.suspend();
    }
  },

  /** Goes on in a cell: with the control that had the focus, if it is there again, or with the one in its place. */
  resumeActionableMode(
    this: TableView,
    position: CellContext,
    control: HTMLElement | null,
    place: number,
  ): void {
    this.toggleChildrenTabbability(false);
    const isTaken = this.getActionables().some((each) => each.resume(position));
    const item: HTMLElement | null = this.getNode(position.record);
    if (isTaken || (control && item?.contains(control))) {
      if (!isTaken) {
        this.quietly(() => control?.focus({ preventScroll: true }));
      }
      this.moveAction(position);
    } else if (!this.activateCell(position, place)) {
      // There is nothing in the cell any more.
      this.ownerGrid.setActionableMode(false, position);
    }
  },

  // ---- The Tab key

  /** The next control in the row, or the previous one, and its cell. There is none where the row ends. */
  findFocusPosition(
    this: TableView,
    from: HTMLElement,
    given: CellContext,
    forward: boolean,
    _keyEvent?: DovaEvent,
  ): { target?: HTMLElement; position: CellContext; isHeld?: boolean } {
    const position = given.clone();
    const columns = this.getGridColumns();
    const step = forward ? 1 : -1;
    const own = position.getCell(true);
    const stops = own ? stopsIn(own) : [];
    let target: HTMLElement | undefined = stops[stops.indexOf(from) + step];
    while (!target && own && columns[(position.colIdx as number) + step]) {
      position.setColumn((position.colIdx as number) + step);
      const answers = this.getActionables().map((each) => each.activateCell(position));
      if (answers.includes(null)) {
        return { position: given, isHeld: true };
      }
      this.setActionRow(this.getNode(position.record));
      const cell = position.getCell(true);
      target = (cell ? stopsIn(cell) : []).at(forward ? 0 : -1);
    }
    return target || (own && !forward) ? { target, position } : this.findStopInBody(from, position, forward);
  },

  /** The same among the controls that an item has beside its cells, which come behind them. */
  findStopInBody(
    this: TableView,
    from: HTMLElement,
    position: CellContext,
    forward: boolean,
  ): { target?: HTMLElement; position: CellContext } {
    const item: HTMLElement | null = this.getNode(position.record);
    const stops = item ? stopsIn(item) : [];
    const isInCell = !!this.getCellAround(from);
    const target = isInCell
      ? stops.find((stop) => !this.getCellAround(stop))
      : stops[stops.indexOf(from) + (forward ? 1 : -1)];
    const cell = target ? this.getCellAround(target) : null;
    return {
      target,
      position: cell
        ? this.getPosition(position.record, this.getHeaderByCell(cell))
        : (this.actionPosition?.clone() ?? position),
    };
  },

  /**
   * Goes on from a row that has no more controls to the next one that has some, at the end of the data from the other
   * end. Of a locked panel each row has two halves. False when a listener is against it.
   */
  onRowExit(
    this: TableView,
    keyEvent: DovaEvent,
    previousRow: HTMLElement,
    _nextRow: HTMLElement | null,
    forward: boolean,
    wrapped?: boolean,
  ): boolean {
    return this.changeRows(() => this.enterNextRow(keyEvent, previousRow, forward, wrapped), []);
  },

  enterNextRow(
    this: TableView,
    keyEvent: DovaEvent,
    previousRow: HTMLElement,
    forward: boolean,
    wrapped?: boolean,
  ): boolean {
    const step = forward ? 1 : -1;
    const start = this.actionPosition;
    const count = this.dataSource.getCount();
    let view: TableView = this;
    let row = previousRow;
    let index = this.all.indexOf(previousRow);
    let hasWrapped = !!wrapped;
    let hasScrolled = false;
    for (let left = blocksToSearch * this.all.getCount(); left > 0; left--) {
      const partner: TableView | null = view.lockingPartner?.grid.isVisible() ? view.lockingPartner : null;
      if (!partner || (forward ? view.isNormalView : view.isLockedView)) {
        index += step;
      }
      view = partner ?? view;
      if (index < 0 || index >= count) {
        if (hasWrapped) {
          break;
        }
        hasWrapped = true;
        index = forward ? 0 : count - 1;
      }
      const next: HTMLElement | null = view.all.elements[index] ?? null;
      if (
        view.hasListeners.beforerowexit &&
        !view.fireEvent('beforerowexit', view, keyEvent, row, next, forward)
      ) {
        if (hasScrolled) {
          break;
        }
        return false;
      }
      row = next ?? view.drawRow(index);
      hasScrolled ||= !next;
      if (!row) {
        break;
      }
      if (
        view.findFirstActionableElement(keyEvent, row, forward ? 'nextSibling' : 'previousSibling', forward)
      ) {
        return true;
      }
    }
    this.ownerGrid.setActionableMode(false, start);
    return true;
  },

  /** Draws a row out of sight, and answers its item, or nothing as long as its record isn't here. */
  drawRow(this: TableView, index: number): HTMLElement | null {
    const active = getActiveElement();
    const cell = this.getCellAround(active);
    if (cell) {
      // Ends an edit. The row may go, and take the focus with it.
      cell.focus({ preventScroll: true });
      this.focusQuietly();
    }
    this.grid.ensureVisible(index);
    return this.all.elements[index] ?? null;
  },

  /** Focuses the first control of a row, or going back the last one. False when there is none, and none has to stay. */
  findFirstActionableElement(
    this: TableView,
    _keyEvent: DovaEvent,
    row: HTMLElement,
    _siblingName: string,
    forward: boolean,
  ): boolean {
    const columns = this.getGridColumns();
    const position: CellContext = this.getPosition(this.getRecord(row), forward ? 0 : columns.length - 1);
    const actionables = this.getActionables();
    const { actionRow } = this;
    let isTaken = false;
    for (const actionable of actionables) {
      actionable.activateRow?.(row);
    }
    for (let count = columns.length; count > 0; count--) {
      if (!isTaken) {
        const answers = actionables.map((each) => each.activateCell(position));
        if (answers.includes(null)) {
          return true;
        }
        isTaken = answers.some((answer) => answer);
      }
      const item = this.destroyed ? null : this.getNode(position.record);
      if (!item) {
        return false;
      }
      fly(item, '_view').restoreTabbableState(true);
      const cell: HTMLElement | null = position.getCell(true) || null;
      const target = (cell ? stopsIn(cell) : []).at(forward ? 0 : -1);
      if (target) {
        this.setActionRow(item);
        this.focusControl(position, target);
        return true;
      }
      if (count > 1) {
        position.setColumn((position.colIdx as number) + (forward ? 1 : -1));
      }
      if (item !== actionRow) {
        closeStops(item);
      }
    }
    return false;
  },
};
