export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export interface ColumnBox {
  box: Box;
  row: number;
  /** Width of the splitter behind it. */
  gap: number;
  views: readonly Box[];
}

export interface DropPlace {
  /** Position of the column; -1 over none. */
  column: number;
  /** Whether the row has room for another column. */
  extensible: boolean;
  /** -1 a new column before this one, 1 one after it, 0 in it; false in it, since the row is full. */
  beforeAfter: -1 | 0 | 1 | false;
  /** Position of the view to land before; -1 for the end of the column. */
  above: number;
}

/** Finds where a view would land that is dropped at a point. */
export function findDropPlace(
  [x, y]: readonly [number, number],
  columns: readonly ColumnBox[],
  maxColumns?: number | null,
): DropPlace {
  const rowOf = (row: number) => columns.filter((each) => each.row === row);
  const column = columns.findIndex(({ box, gap, row }) => {
    // The room below a column is its own, down to where the row ends.
    const bottom = Math.max(...rowOf(row).map((each) => each.box.bottom));
    return x >= box.left && x < box.right + gap && y >= box.top && y < bottom;
  });
  const found = columns[column];
  if (!found) {
    return { column, extensible: false, beforeAfter: 0, above: -1 };
  }
  const { box, gap, row, views } = found;
  const extensible = !maxColumns || rowOf(row).length < maxColumns;
  const width = box.right - box.left + gap;
  const edge = Math.min(80, width * 0.2);
  const at = x - box.left;
  const beforeAfter = extensible && (at < edge ? -1 : at > width - edge ? 1 : 0);
  const above = beforeAfter ? -1 : views.findIndex(({ top, bottom }) => y < (top + bottom) / 2);
  return { column, extensible, beforeAfter, above };
}
