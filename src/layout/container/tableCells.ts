export interface Spanning {
  colspan?: number;
  rowspan?: number;
}

export interface CellPlace {
  rowIdx: number;
  /** The place among the cells that the row really has. */
  cellIdx: number;
}

/** Fills rows from the left, around the cells that reach down from above. */
export function placeCells(items: readonly Spanning[], columns = Number.POSITIVE_INFINITY): CellPlace[] {
  /** For each column, how many more rows a cell covers it. */
  const covered: number[] = [];
  let [rowIdx, column, cellIdx] = [0, 0, 0];
  return items.map(({ colspan = 1, rowspan = 1 }) => {
    while (column >= columns || (covered[column] ?? 0) > 0) {
      if (column >= columns) {
        column = 0;
        cellIdx = 0;
        rowIdx++;
        for (let i = 0; i < covered.length; i++) {
          covered[i] = Math.max(0, (covered[i] ?? 0) - 1);
        }
      } else {
        column++;
      }
    }
    const place = { rowIdx, cellIdx };
    for (let i = 0; i < colspan; i++) {
      covered[column++] = rowspan;
    }
    cellIdx++;
    return place;
  });
}
