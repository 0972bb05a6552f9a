import { ComponentManager } from '../../component/ComponentManager';
import { emptyFn } from '../../core/lang';
import type { DovaEvent } from '../../event/DovaEvent';
import { View } from '../../view/View';
import { firstShown } from '../../view/viewFocus';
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
  /** What was pressed in the cell, and the way there: an index among the children for each step. */
  target: HTMLElement;
  path: number[];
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
  /** The cell that had the focus inside when that event came. */
  formerAction?: CellContext | null;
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

const pointerTypes = /^(mousedown|mouseup|click|dblclick|contextmenu)$/;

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
    this.formerAction = this.getNavigationModel().actionPosition;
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
        target: event.target,
        path: pathTo(event.target, cellElement),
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

  /** Whether the event at hand has begun an edit in another cell, which it isn't to end then. */
  hasGoneOn(this: TableView): boolean {
    const { actionPosition } = this.getNavigationModel();
    return !!actionPosition && !actionPosition.isEqual(this.formerAction);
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
    const { grid, ownerGrid } = this;
    // In a locked panel, the outer ones tell it as well.
    const owners = new Set([this, grid, ownerGrid.view, ownerGrid]);
    for (const feature of this.features) {
      const target =
        feature.hasFeatureEvent && feature.eventSelector
          ? event.getTarget(feature.eventSelector, this.getTargetEl())
          : null;
      if (target) {
        const name = `${feature.eventPrefix}${type}`;
        for (const each of [`before${name}`, name]) {
          const args = feature.getFireEventArgs(each, this, target, event);
          for (const owner of owners) {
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
   * While a button is down, its row may be drawn anew or move away, as by the edit that the press has ended. For the
   * browser there is no click then, or one between two rows, and a double click is for the row that has come; but all
   * are meant for what was pressed.
   */
  handleEvent(this: TableView, event: DovaEvent): void {
    const { type, target } = event;
    const { pressed } = this;
    const place = pressed && pointerTypes.test(type) ? this.findPressed(pressed, event) : null;
    const isMissed = !!place && !this.getCellAround(place)?.contains(target);
    if (type === 'mousedown') {
      this.pressed = null;
    }
    if (isMissed && type === 'mouseup') {
      (pressed as Press).isMissed = true;
    } else if (isMissed) {
      event.target = place;
    }
    View.prototype.handleEvent.call(this, event);
    if (place && type === 'mouseup' && !event.button) {
      const end = (at: EventTarget | null) => this.clickPressed(pressed as Press, event, at as Node);
      if (event.pointerType === 'touch') {
        awaitMouseUp(end);
      } else {
        end(target);
      }
    }
  },

  /** Clicks what was pressed, unless the browser does: it may be drawn anew, or another row have come to its place. */
  clickPressed(this: TableView, pressed: Press, event: DovaEvent, at: Node): void {
    const place = this.destroyed ? null : this.findPlace(pressed, true);
    if (place && !(pressed.target.isConnected && this.getCellAround(place)?.contains(at))) {
      place.dispatchEvent(new PointerEvent('click', event.browserEvent as PointerEvent));
      dropNextClick();
    }
  },

  /** What was pressed, as it is drawn now, if an event of the pointer is meant for it. */
  findPressed(this: TableView, pressed: Press, event: DovaEvent): HTMLElement | null {
    const isStill = pressed.at === event.getXY().join();
    const isSecond = isStill && !!pressed.isMissed && Date.now() - pressed.time < doubleClickTime;
    if (event.type === 'mousedown' && !isSecond) {
      return null;
    }
    const place = this.findPlace(pressed, isStill);
    return isStill || (place && this.getCellAround(place)?.contains(event.target)) ? place : null;
  },

  /** The same without an event. If need be the view follows the row, as it does when a key has ended the edit. */
  findPlace(this: TableView, { cell, target, path }: Press, follows: boolean): HTMLElement | null {
    const { column } = cell;
    // Data that were loaded anew have another object for the same record.
    const record = firstShown(this, [cell.record]);
    if (follows && record && !this.getRow(record)) {
      this.getNavigationModel().setPosition(this.getPosition(record, column));
    }
    const current: HTMLElement | null = record && this.getCell(record, column);
    if (!current) {
      return null;
    }
    return current.contains(target)
      ? target
      : path.reduce((node, index) => (node.children[index] as HTMLElement | undefined) ?? node, current);
  },
};

/** After a finger the browser tells of a mouse, too. Only then it moves the focus, which may end an edit. */
function awaitMouseUp(end: (at: EventTarget | null) => void): void {
  const wait = new AbortController();
  const options = { capture: true, signal: wait.signal };
  window.addEventListener('pointerdown', () => wait.abort(), options);
  window.addEventListener(
    'mouseup',
    ({ target }) => {
      wait.abort();
      end(target);
    },
    options,
  );
}

/** The browser makes its own click of the same press, if any, before anything else happens. */
function dropNextClick(): void {
  const end = new AbortController();
  const options = { capture: true, signal: end.signal };
  const drop = (event: Event) => {
    event.stopPropagation();
    event.preventDefault();
    end.abort();
  };
  window.addEventListener('click', drop, options);
  window.addEventListener('mousedown', () => end.abort(), options);
  setTimeout(() => end.abort());
}

/** How to get from an element to one that it contains: an index among the children for each step. */
function pathTo(target: Element, from: Element): number[] {
  const path: number[] = [];
  for (let node = target; node !== from && node.parentElement; node = node.parentElement) {
    path.unshift([...node.parentElement.children].indexOf(node));
  }
  return path;
}
