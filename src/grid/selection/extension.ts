import { isDate, isNumber, isString } from '../../core/lang';
import type { CellContext } from '../CellContext';

/** An area beside the selection that its handle has been dragged over: as wide or as high as the selection itself. */
export interface Extension {
  type: 'rows' | 'columns';
  /** The upper left cell of the area, and the lower right one. */
  start: CellContext;
  end: CellContext;
  /** How many rows or columns it has: below 0 for those above or left of the selection. */
  rows?: number;
  columns?: number;
  /** The pointer's place in the page. */
  mousePosition: [x: number, y: number];
}

/** Indexes of the first and the last row and column. */
export interface Block {
  rows: readonly [first: number, last: number];
  columns: readonly [first: number, last: number];
}

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** What may be extended: columns, rows. */
export interface Axes {
  x: boolean;
  y: boolean;
}

/** Where an area lies, seen from the selection. */
export type Side = 'top' | 'bottom' | 'left' | 'right';

export interface Area extends Block {
  side: Side;
  type: Extension['type'];
  count: number;
}

/** The area from a block to the cell under the pointer, null when there is none. Rows come first. */
export function findArea({ rows, columns }: Block, row: number, column: number, axes: Axes): Area | null {
  const [top, bottom] = rows;
  const [left, right] = columns;
  if (axes.y && row < top) {
    return { side: 'top', type: 'rows', count: row - top, rows: [row, top - 1], columns };
  }
  if (axes.y && row > bottom) {
    return { side: 'bottom', type: 'rows', count: row - bottom, rows: [bottom + 1, row], columns };
  }
  if (axes.x && column < left) {
    return { side: 'left', type: 'columns', count: column - left, rows, columns: [column, left - 1] };
  }
  if (axes.x && column > right) {
    return { side: 'right', type: 'columns', count: column - right, rows, columns: [right + 1, column] };
  }
  return null;
}

/** The box between a block and a cell on one side of it. */
export function boxBetween(side: Side, block: Box, cell: Box): Box {
  switch (side) {
    case 'top':
      return { ...block, top: cell.top, bottom: block.top };
    case 'bottom':
      return { ...block, top: block.bottom, bottom: cell.bottom };
    case 'left':
      return { ...block, left: cell.left, right: block.left };
    default:
      return { ...block, left: block.right, right: cell.right };
  }
}

/** Pixels by which a view scrolls at a time while the pointer is near one of its edges. */
export function scrollStep([x, y]: readonly [number, number], box: Box, axes: Axes): [x: number, y: number] {
  const speed = 3;
  if (y > box.bottom - 15 || y < box.top + 10) {
    return [0, axes.y ? (y < box.top + 10 ? -speed : speed) : 0];
  }
  if (x > box.right - 15 || x < box.left + 10) {
    return [axes.x ? (x < box.left + 10 ? -speed : speed) : 0, 0];
  }
  return [0, 0];
}

// ---- Series

const isNumeric = (value: unknown): boolean =>
  isNumber(value) || (isString(value) && value.trim() !== '' && Number.isFinite(Number(value)));

/** The date as a number that knows no summer time, so that days stay days. */
const toClock = (date: Date): number =>
  Date.UTC(
    date.getFullYear(),
    date.getMonth(),
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
    date.getSeconds(),
    date.getMilliseconds(),
  );

function fromClock(clock: number): Date {
  const date = new Date(clock);
  return new Date(
    date.getUTCFullYear(),
    date.getUTCMonth(),
    date.getUTCDate(),
    date.getUTCHours(),
    date.getUTCMinutes(),
    date.getUTCSeconds(),
    date.getUTCMilliseconds(),
  );
}

/**
 * The value so many steps behind the second of two neighbours, of the same kind as that one; undefined unless both are
 * numbers, texts of numbers or dates.
 */
export function continueSeries(before: unknown, last: unknown, steps: number): unknown {
  if (isDate(before) && isDate(last)) {
    const [from, to] = [toClock(before), toClock(last)];
    return Number.isNaN(to - from) ? undefined : fromClock(to + (to - from) * steps);
  }
  if (!isNumeric(before) || !isNumeric(last)) {
    return undefined;
  }
  const next = Number(last) + (Number(last) - Number(before)) * steps;
  // 0.1 and 0.2 are followed by 0.3, not by 0.30000000000000004.
  const rounded = Number(next.toPrecision(15));
  return isString(last) ? String(rounded) : rounded;
}
