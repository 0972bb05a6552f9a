/** What a view is made from, and saved as. */
export interface ViewRecord {
  /** Id of the part that makes the view. */
  type: string;
  id?: string;
  /** Position of its column. */
  columnIndex?: number;
  /** Whatever else the part asks for. */
  [name: string]: any;
}

/** A column to be, with the records of its views. */
export interface ColumnPlan {
  columnWidth: number;
  records: ViewRecord[];
}

/** Files records under the columns that they name. Positions without any are left out, with their widths. */
export function arrange(
  records: readonly ViewRecord[],
  columnWidths: readonly (number | undefined)[] = [],
  maxColumns?: number | null,
): ColumnPlan[] {
  const positions = [...new Set(records.map(({ columnIndex = 0 }) => columnIndex))].sort((a, b) => a - b);
  const share = 1 / Math.min(positions.length, maxColumns || positions.length);
  return positions.map((position) => ({
    columnWidth: columnWidths[position] || share,
    records: records
      .filter(({ columnIndex = 0 }) => columnIndex === position)
      .map(({ columnIndex: _columnIndex, ...record }) => record as ViewRecord),
  }));
}

/** New widths of the columns that stay when one has left their row: of two decimals, and never more than 1 in all. */
export function fillRow(columnWidths: readonly (number | undefined)[]): number[] {
  const widths = columnWidths.map((width) => width ?? 1);
  const sum = widths.reduce((total, width) => total + width, 0);
  return widths.length === 1 ? [1] : widths.map((width) => Math.floor((100 * width) / sum + 1e-6) / 100);
}
