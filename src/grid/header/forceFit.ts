/** A column as the arithmetic sees it. */
export interface FittedColumn {
  flex?: number | null;
  width: number;
  /** Whether its width is up for sharing. */
  shares: boolean;
}

export interface Fitted {
  /** Width of the column that is shown or sized. */
  width: number;
  /** Shares of the others; null for those that keep their widths. */
  flexes: (number | null)[];
}

/**
 * Makes room for one column among others that fill the width together. `wanted` is nothing for one that has never had
 * a width.
 */
export function fitColumn(
  available: number,
  wanted: number | null | undefined,
  others: readonly FittedColumn[],
  leastWidth: number,
  defaultWidth: number,
): Fitted {
  const kept = others.filter(({ shares }) => !shares).reduce((sum, { width }) => sum + width, 0);
  const sharing = others.filter(({ shares }) => shares);
  const most = Math.max(available - kept - sharing.length * leastWidth, leastWidth);
  const width = wanted || Math.floor(most / (sharing.length + 1)) || defaultWidth;
  if (width > most) {
    return { width: most, flexes: others.map(({ shares }) => (shares ? leastWidth : null)) };
  }
  const room = available - kept - width;
  const sizeOf = (column: FittedColumn) => column.flex || column.width || defaultWidth;
  const total = sharing.reduce((sum, column) => sum + sizeOf(column), 0);
  return {
    width,
    flexes: others.map((column) =>
      column.shares ? Math.max(Math.ceil((sizeOf(column) / total) * room), leastWidth) : null,
    ),
  };
}
