import { AbstractClipboard } from '../../component/AbstractClipboard';
import { define } from '../../core/class/define';
import { TSV } from '../../core/text';
import type { Model, ModelClass } from '../../data/model/Model';
import type { DovaEvent } from '../../event/DovaEvent';
import type { CellModel } from '../../selection/CellModel';
import { CheckColumn } from '../column/CheckColumn';
import type { Column } from '../column/Column';
import type { TablePanel } from '../panel/TablePanel';
import type { SpreadsheetModel } from '../selection/SpreadsheetModel';
import { readCells, textOf } from './cellContents';
import { type CellKind, goesWith, kindOf, readText } from './pastedTexts';

/** Cells of some rows and some columns, both in the order in which they are shown. */
interface Area {
  records: Model[];
  columns: Column[];
}

/** The cells of a row as data, for other components of the page. */
export interface CopiedRow {
  model: ModelClass;
  fields: { name: string | null; value: unknown }[];
}

/** The values of copied cells, row by row, and what the columns hold. */
interface CopiedValues {
  kinds: CellKind[];
  rows: unknown[][];
}

type Changes = Map<Model, Record<string, unknown>>;

/**
 * Copies and cuts the selected cells of a grid, and pastes others from the focused cell or the start of the selected
 * range on. Spreadsheet programs take and give the same text.
 */
export class GridClipboard extends AbstractClipboard {
  static {
    define(this, 'Dova.grid.plugin.Clipboard', {
      alias: 'plugin.clipboard',
      config: {
        formats: {
          html: { get: 'getCellData' },
          raw: { get: 'getCellData', put: 'putCellData' },
          cell: { get: 'getCells' },
        },
      },
    });
  }

  declare cmp: TablePanel;

  override getTarget(grid: any): any {
    return grid.body;
  }

  /** While the focus is inside a cell, the clipboard belongs to what is there. */
  override validateAction({ type }: DovaEvent): boolean {
    return !this.cmp.actionableMode && (type === 'paste' || this.getArea().records.length > 0);
  }

  private getArea(): Area {
    const { cmp: grid } = this;
    const { dataSource } = grid.view;
    const model = grid.getSelectionModel();
    const columns: Column[] = grid.getVisibleColumnManager().getColumns();
    if (model.isSpreadsheetModel) {
      const area: Area = { records: [], columns: [] };
      const selected = (model as SpreadsheetModel).getSelected();
      selected?.eachRow((record: Model) => void area.records.push(record));
      selected?.eachColumn((column: Column) => void area.columns.push(column));
      return area;
    }
    const records: Model[] = model.getSelection();
    return {
      records: records.toSorted((a, b) => dataSource.indexOf(a) - dataSource.indexOf(b)),
      columns: model.isCellModel
        ? [(model as CellModel).getPosition()?.column].filter((each) => !!each)
        : columns,
    };
  }

  // ---- Reading

  getTextData(format: string, erase?: boolean): string {
    return this.getCellData(format, erase);
  }

  /** Lines of texts, of markup or of values as they are in the records. */
  getCellData(format: string, erase?: boolean): string {
    const { records, columns } = this.getExportedArea();
    const rows: unknown[][] = format === 'raw' ? valuesOf(records, columns) : readCells(records, columns);
    if (format === 'text') {
      columns.forEach((column, index) => {
        // A tick has no text of its own.
        const isTick = column instanceof CheckColumn;
        rows.forEach((row, at) => {
          row[index] = isTick ? records[at]?.get(column.dataIndex as string) : textOf(row[index] as string);
        });
      });
    }
    const text = TSV.encode(rows);
    if (erase) {
      this.erase({ records, columns });
    }
    return text;
  }

  override getValues(): CopiedValues | null {
    const { records, columns } = this.getExportedArea();
    const [first] = records;
    return first
      ? { kinds: columns.map((column) => kindOf(column, first)), rows: valuesOf(records, columns) }
      : null;
  }

  private getExportedArea(): Area {
    const { records, columns } = this.getArea();
    return { records, columns: columns.filter(({ ignoreExport }) => !ignoreExport) };
  }

  getCells(_format: string, erase?: boolean): CopiedRow[] {
    const area = this.getArea();
    const rows = area.records.map((record) => ({
      model: record.self as ModelClass,
      fields: area.columns.map(({ dataIndex: name }) => ({ name, value: name && record.data[name] })),
    }));
    if (erase) {
      this.erase(area);
    }
    return rows;
  }

  private erase({ records, columns }: Area): void {
    const fields = columns.flatMap(({ dataIndex }) => dataIndex || []);
    const empty = Object.fromEntries(fields.map((name) => [name, null]));
    this.write(new Map(records.map((record) => [record, empty])));
  }

  // ---- Writing

  putTextData(text: string, format: string): void {
    this.putCellData(text, format);
  }

  /**
   * Writes lines of texts over the cells from the focused one on, as far as there are rows and columns. Cells of the
   * page arrive as they are, and what can't be read changes nothing.
   */
  putCellData(text: string, format?: string): void {
    const lines = TSV.decode(text);
    const copied = this.getCopiedValues(text) as CopiedValues | null;
    const { records, columns } = this.findRoom(copied?.rows.length ?? lines.length);
    const width = copied?.kinds.length ?? lines[0]?.length ?? 0;
    const changes: Changes = new Map();
    records.forEach((record, row) => {
      const values: Record<string, unknown> = {};
      columns.slice(0, width).forEach((column, index) => {
        const { dataIndex } = column;
        const cell = lines[row]?.[index] ?? (copied ? '' : undefined);
        if (dataIndex && cell !== undefined) {
          const value = copied?.rows[row]?.[index];
          const isKept = copied && goesWith(value, copied.kinds[index] as CellKind, kindOf(column, record));
          const next = isKept ? value : readText(cell, column, record, format === 'raw');
          if (next !== undefined) {
            values[dataIndex] = next;
          }
        }
      });
      changes.set(record, values);
    });
    this.write(changes);
  }

  /** The focused cell, or the first one of a range that was selected up to that. */
  private findStart(): { record: any; column: any } {
    const model = this.cmp.getSelectionModel() as SpreadsheetModel;
    const position = this.cmp.getNavigationModel().getPosition();
    const selected = model.isSpreadsheetModel ? model.getSelected() : null;
    const isEndOfRange = selected?.isCells
      ? position?.record === selected.endCell?.record && position?.column === selected.endCell?.column
      : selected?.isRows && model.isRowColumn(position?.column) && selected.contains(position?.record);
    if (position && !isEndOfRange) {
      return position;
    }
    const { records, columns } = this.getArea();
    return { record: records[0], column: columns[0] };
  }

  /** The rows and columns that so many lines are pasted into. */
  private findRoom(count: number): Area {
    const { cmp: grid } = this;
    const { dataSource } = grid.view;
    const columns: Column[] = grid.getVisibleColumnManager().getColumns();
    const start = this.findStart();
    const records: Model[] = [];
    const last = dataSource.getCount() - 1;
    for (
      let row = Math.max(dataSource.indexOf(start.record), 0);
      row <= last && records.length < count;
      row++
    ) {
      const record = dataSource.getAt(row);
      if (record && !record.isNonData) {
        records.push(record);
      }
    }
    // What isn't copied has no text here either, or all others would go astray.
    const isWritten = ({ ignoreExport }: Column) => !ignoreExport;
    return { records, columns: columns.slice(Math.max(columns.indexOf(start.column), 0)).filter(isWritten) };
  }

  /**
   * Rows may move as soon as the first one is changed: by then all of them have to be known. A record keeps its id: two
   * with the same one would be one.
   */
  private write(changes: Changes): void {
    this.cmp.getStore().batch(() => {
      for (const [record, { [record.idProperty]: _id, ...values }] of changes) {
        record.set(values);
      }
    });
  }
}

const valuesOf = (records: readonly Model[], columns: readonly Column[]): unknown[][] =>
  records.map(({ data }) => columns.map(({ dataIndex }) => dataIndex && data[dataIndex]));
