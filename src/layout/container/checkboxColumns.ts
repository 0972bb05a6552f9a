/** Which items stand in which column, from the top: filled across, or down. */
export function arrangeColumns<Item>(items: readonly Item[], columns: number, down: boolean): Item[][] {
  const length = Math.ceil(items.length / columns);
  return Array.from({ length: columns }, (_, column) =>
    down
      ? items.slice(column * length, (column + 1) * length)
      : items.filter((_item, index) => index % columns === column),
  );
}

/** CSS widths of columns: pixels as they are, fractions as shares of the fractions' sum. */
export function columnWidths(columns: number | readonly number[]): string[] {
  if (typeof columns === 'number') {
    return Array.from({ length: columns }, () => `${100 / columns}%`);
  }
  const sum = columns.reduce((total, width) => total + (width < 1 ? width : 0), 0);
  return columns.map((width) => (width < 1 ? `${(width / sum) * 100}%` : `${width}px`));
}
