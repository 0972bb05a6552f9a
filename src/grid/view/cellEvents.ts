import { ComponentManager } from '../../component/ComponentManager';
import { emptyFn } from '../../core/lang';
import type { DovaEvent } from '../../event/DovaEvent';
import { View } from '../../view/View';
import { CellContext } from '../CellContext';
import type { TableView } from './TableView';

/** What hooks and listeners of cells get. */
type CellArgs = [
  cell: HTMLElement,
  cellIndex: number,
  record: any,
  row: HTMLElement,
  recordIndex: number,
  event: DovaEvent,
];

type CellHook =
  | 'MouseDown'
  | 'LongPress'
  | 'MouseUp'
  | 'Click'
  | 'DblClick'
  | 'ContextMenu'
  | 'KeyDown'
  | 'KeyUp'
  | 'KeyPress';

/** Called for events in cells, those with "Before" first. False ends the event there. */
export type CellHooks = Record<`on${'Before' | ''}Cell${CellHook}`, (...args: CellArgs) => unknown>;

interface Press {
  cell: CellContext;
  /** The cell's element at that time. */
  element: HTMLElement;
  at: string;
  time: number;
  /** The cell has moved away before the button came up. */
  isMissed?: boolean;
}

/** Milliseconds in which a second press is part of a double click. */
const doubleClickTime = 500;

interface State {
  /** Where the event at hand is: whoever keeps it clones it. */
  eventPosition?: CellContext;
  /** The press before, as long as the pointer may still mean its cell. */
  pressed?: Press | null;
}

export type CellEvents = typeof cellEvents & State;

/** All hooks, none of which does anything by itself. */
export const cellHooks = Object.fromEntries(
  [
    'MouseDown',
    'LongPress',
    'MouseUp',
    'Click',
    'DblClick',
    'ContextMenu',
    'KeyDown',
    'KeyUp',
    'KeyPress',
  ].flatMap((name) => [
    [`onBeforeCell${name}`, emptyFn],
    [`onCell${name}`, emptyFn],
  ]),
) as CellHooks;

const pointerTypes = /^(mousedown|mouseup|click|dblclick)$/;

const isPointerMove = (type: string): boolean => type === 'mouseover' || type === 'mouseout';

/** From events of the view's element to those of cells, rows and features. */
export const cellEvents = {
  /** An event in a record's item. The column has the first word, then features, then the cell, then the row. */
  processItemEvent(
    this: TableView,
    record: any,
    item: HTMLElement,
    recordIndex: number,
    event: DovaEvent,
  ): boolean | undefined {
    const position = (this.eventPosition ??= new CellContext());
    const row = this.getRowFromItem(item) as HTMLElement;
    event.position = position;
    if (this.dataSource.indexOf(record) < 0) {
      // Sums and the like belong to features.
      this.processSpecialEvent(event);
      if (event.pointerType === 'mouse') {
        event.preventDefault();
      }
      return false;
    }
    const type = this.getEventType(event);
    const cell = this.findCell(event, row);
    if (cell && !cell.parentNode) {
      return false;
    }
    const column = cell
      ? this.getVisibleColumnManager().getHeaderById(cell.getAttribute('data-columnid') as string)
      : null;
    const cellIndex = column ? this.getColumnManager().getHeaderIndex(column) : -1;
    const colIdx = column ? this.getVisibleColumnManager().getHeaderIndex(column) : -1;
    const cellElement = column ? cell : null;
    position.setAll(this, recordIndex, colIdx, record, column);
    position.rowElement = row;
    position.cellElement = cellElement;
    if (type === 'mousedown') {
      this.pressed = cellElement && {
        cell: position.clone(),
        element: cellElement,
        at: event.getXY().join(),
        time: Date.now(),
      };
    }
    const goesOn =
      this.fireEvent('uievent', type, this, cellElement, recordIndex, cellIndex, event, record, row) !==
        false &&
      !this.destroyed &&
      View.prototype.processItemEvent.call(this, record, item, recordIndex, event) !== false;
    if (!goesOn) {
      return false;
    }
    for (const feature of this.features) {
      if (feature.wrapsItem && feature.vetoEvent(record, row, recordIndex, event) === false) {
        this.processSpecialEvent(event);
        return false;
      }
    }
    if (cellElement && !isPointerMove(type)) {
      const args: CellArgs = [cellElement, cellIndex, record, row, recordIndex, event];
      if (!this.tellCell(type, args)) {
        return false;
      }
    }
    return this.fireEvent(`row${type}`, this, record, row, recordIndex, event) !== false && !this.destroyed;
  },

  /** The type of an event, that of the mouse for what fingers do. Items alone are entered and left. */
  getEventType(this: TableView, { type }: DovaEvent): string {
    return (this.self as typeof View).TouchEventMap[type] ?? type;
  },

  /** The cell that an event's target lies in, not one of a grid inside. */
  findCell(this: TableView, event: DovaEvent, row: HTMLElement): HTMLElement | null {
    let cell: HTMLElement | null = event.target.closest?.(this.cellSelector) ?? null;
    while (cell && cell.parentNode !== row) {
      cell = cell.parentElement?.closest<HTMLElement>(this.cellSelector) ?? null;
    }
    return cell;
  },

  /** Calls the hooks of a cell and fires its events; false when one of them ended it. */
  tellCell(this: TableView, type: string, args: CellArgs): boolean {
    const name = (this.self as typeof View).EventMap[type];
    const hooks = this as unknown as Record<string, ((...args: CellArgs) => unknown) | undefined>;
    const isEnded = (answer: unknown) => answer === false || this.destroyed;
    return !(
      isEnded(hooks[`onBeforeCell${name}`]?.apply(this, args)) ||
      isEnded(this.fireEvent(`beforecell${type}`, this, ...args)) ||
      isEnded(hooks[`onCell${name}`]?.apply(this, args)) ||
      isEnded(this.fireEvent(`cell${type}`, this, ...args))
    );
  },

  /** Fires the events of features for the elements that they have drawn; false when a listener ended them. */
  processSpecialEvent(this: TableView, event: DovaEvent): boolean | undefined {
    View.prototype.processSpecialEvent.call(this, event);
    const type = this.getEventType(event);
    if (isPointerMove(type)) {
      return undefined;
    }
    for (const feature of this.features) {
      const target =
        feature.hasFeatureEvent && feature.eventSelector
          ? event.getTarget(feature.eventSelector, this.getTargetEl())
          : null;
      if (target) {
        const name = `${feature.eventPrefix}${type}`;
        for (const each of [`before${name}`, name]) {
          const args = feature.getFireEventArgs(each, this, target, event);
          for (const owner of [this, this.grid]) {
            if (owner.destroyed || owner.fireEvent(...args) === false) {
              return false;
            }
          }
        }
      }
    }
    return true;
  },

  /** Events of editors and other components that lie over the rows are none of the view's. */
  processContainerEvent(this: TableView, event: DovaEvent): false | undefined {
    if (event.type === 'keydown' && event.target === this.el.dom && this.passKeyOn(event)) {
      return false;
    }
    const component = ComponentManager.fromElement(event.target.parentNode);
    return component && component !== this && component.isDescendantOf(this.grid) ? false : undefined;
  },

  /**
   * A press may end an edit, by which the rows move below the pointer. For the browser the click is then between two
   * rows, or there is none, and a double click is for the row that has come; but all are meant for what was pressed.
   */
  handleEvent(this: TableView, event: DovaEvent): void {
    const { type, target } = event;
    const cell = pointerTypes.test(type) ? this.findMissedCell(event) : null;
    const { pressed } = this;
    if (type === 'mousedown') {
      this.pressed = null;
    }
    if (cell && type === 'mouseup') {
      (pressed as Press).isMissed = true;
    } else if (cell && (target.contains(cell) || (pressed?.isMissed && target.closest(this.cellSelector)))) {
      event.target = cell;
    }
    View.prototype.handleEvent.call(this, event);
    if (type === 'mouseup' && cell?.isConnected && !pressed?.element.isConnected) {
      cell.dispatchEvent(new MouseEvent('click', event.browserEvent as MouseEvent));
    }
  },

  /** The cell that was pressed, if it isn't below the pointer any more though that hasn't moved. */
  findMissedCell(this: TableView, event: DovaEvent): HTMLElement | null {
    const { pressed } = this;
    const isSame =
      pressed?.at === event.getXY().join() &&
      (event.type !== 'mousedown' || (pressed.isMissed && Date.now() - pressed.time < doubleClickTime));
    const cell: HTMLElement | null = (isSame && pressed?.cell.getCell(true)) || null;
    return cell?.contains(event.target) ? null : cell;
  },
};
