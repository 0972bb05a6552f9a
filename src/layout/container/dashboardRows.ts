/** What the rows of a dashboard depend on. */
export interface DashboardItem {
  isSplitter?: boolean;
  /** Share of the row; a column without one takes all of it. */
  columnWidth?: number | null;
}

export interface DashboardRow<T> {
  index: number;
  items: T[];
}

/** Sums of fractions are seldom exactly 1. */
const tolerance = 1e-6;

/**
 * Breaks columns, with a splitter between each two, into rows: where their widths would exceed 1, or their number a
 * limit. The splitter at a break stays at the end of its row.
 */
export function findRows<T extends DashboardItem>(
  items: readonly T[],
  maxColumns?: number | null,
): DashboardRow<T>[] {
  const rows: DashboardRow<T>[] = [];
  let sum = Number.POSITIVE_INFINITY;
  let count = 0;
  for (const item of items) {
    if (!item.isSplitter) {
      const width = item.columnWidth ?? 1;
      sum += width;
      count++;
      if (sum > 1 + tolerance || (maxColumns && count > maxColumns)) {
        rows.push({ index: rows.length, items: [] });
        sum = width;
        count = 1;
      }
    }
    rows.at(-1)?.items.push(item);
  }
  return rows;
}

/** Shares the width of a row out to whole pixels, so that full rows end at the same place. */
export function shareRow(columnWidths: readonly number[], width: number): number[] {
  let sum = 0;
  let end = 0;
  return columnWidths.map((columnWidth) => {
    sum += columnWidth;
    const start = end;
    end = Math.floor(sum * width + tolerance);
    return end - start;
  });
}
