/** Rows that follow each other, both ends included. */
export interface Block {
  start: number;
  end: number;
}

interface Situation {
  count: number;
  viewSize: number;
  /** The rows that are drawn, and those that can be seen. */
  block: Block;
  visible: Block;
  trailingBufferZone: number;
  /** Rows that have been scrolled by, negative upwards. */
  rowsMoved: number;
}

/** Whether all rows that can be seen are drawn. */
export const covers = ({ start, end }: Block, visible: Block, count: number): boolean =>
  start <= visible.start && end >= Math.min(visible.end, count - 1);

/** The rows to draw for those that can be seen: most of the others ahead of them, down (1) or up (-1). */
export function blockAround(direction: number, situation: Situation): Block {
  const { count, viewSize, block, visible, trailingBufferZone, rowsMoved } = situation;
  const lastStart = Math.max(0, count - viewSize);
  let start = visible.start - trailingBufferZone;
  if (direction < 0) {
    start = visible.end + trailingBufferZone - viewSize;
    if (start > block.start && covers(block, visible, count)) {
      start = block.start + rowsMoved;
    }
  }
  start = Math.max(0, Math.min(start, lastStart));
  return { start, end: Math.min(start + viewSize, count) - 1 };
}

/** So many rows from a start on, moved up where there are no more. */
export function blockFrom(start: number, viewSize: number, count: number): Block {
  const first = Math.max(0, Math.min(start, count - viewSize));
  return { start: first, end: Math.min(first + viewSize, count) - 1 };
}

/** The first of some sorted rows for which the test holds, or the one behind the last. */
export function findFirst(
  low: number,
  high: number,
  guess: number,
  test: (index: number) => boolean,
): number {
  let probe = Math.max(low, Math.min(guess, high));
  while (low <= high) {
    if (test(probe)) {
      high = probe - 1;
    } else {
      low = probe + 1;
    }
    probe = (low + high) >> 1;
  }
  return low;
}
