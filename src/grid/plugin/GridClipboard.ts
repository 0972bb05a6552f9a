import { AbstractClipboard } from '../../component/AbstractClipboard';
import { define } from '../../core/class/define';
import { TSV } from '../../core/text';
import type { BufferedStore } from '../../data/buffered/BufferedStore';
import type { Model, ModelClass } from '../../data/model/Model';
import type { DovaEvent } from '../../event/DovaEvent';
import type { CellModel } from '../../selection/CellModel';
import { CheckColumn } from '../column/CheckColumn';
import type { Column } from '../column/Column';
import type { TablePanel } from '../panel/TablePanel';
import { fillCells } from '../selection/fillCells';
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

/** The values of copied cells, row by row, with the name and the kind of what each column holds. */
interface CopiedValues {
  names: (string | null)[];
  kinds: CellKind[];
  rows: unknown[][];
}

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
      ? {
          names: columns.map(({ dataIndex }) => dataIndex),
          kinds: columns.map((column) => kindOf(column, first)),
          rows: valuesOf(records, columns),
        }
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
    fillCells(this.cmp, records, columns, () => null);
  }

  // ---- Writing

  putTextData(text: string, format: string): void {
    this.putCellData(text, format);
  }

  /**
   * Writes lines of texts over the selected cells if they fill these evenly, else over those from the focused one on, as
   * far as there are rows and columns. Cells of the page arrive as they are, and what can't be read changes nothing.
   */
  putCellData(text: string, format?: string): void {
    const lines = TSV.decode(text);
    const copied = this.getCopiedValues(text) as CopiedValues | null;
    const height = copied?.rows.length ?? lines.length;
    const width = copied?.kinds.length ?? lines[0]?.length ?? 0;
    this.findRoom(height, width, copied?.names, ({ records, columns }) => {
      fillCells(this.cmp, records, columns, (toRow, toColumn) => {
        const row = toRow % height;
        const index = toColumn % width;
        const column = columns[toColumn] as Column;
        const record = records[toRow] as Model;
        const cell = lines[row]?.[index] ?? (copied ? '' : undefined);
        const value = copied?.rows[row]?.[index];
        const isKept = copied && goesWith(value, copied.kinds[index] as CellKind, kindOf(column, record));
        if (isKept) {
          return value ?? null;
        }
        return cell === undefined ? undefined : readText(cell, column, record, format === 'raw');
      });
    });
  }

  /** Hands over the rows and columns that a block of cells is pasted into, once all of these rows are here. */
  private findRoom(
    height: number,
    width: number,
    names: CopiedValues['names'] | undefined,
    fill: (room: Area) => void,
  ): void {
    const { cmp: grid } = this;
    const { dataSource } = grid.view;
    const model = grid.getSelectionModel() as SpreadsheetModel;
    const position = grid.getNavigationModel().getPosition();
    const selected = model.isSpreadsheetModel ? model.getSelected() : null;
    const area = this.getArea();
    const isSelected = selected?.isCells
      ? area.records.includes(position?.record as Model) && area.columns.includes(position?.column as Column)
      : selected?.isRows && model.isRowColumn(position?.column) && selected.contains(position?.record);
    // What isn't copied has no text here either, or all others would go astray.
    const isWritten = ({ ignoreExport }: Column) => !ignoreExport;
    if (isSelected) {
      const columns = area.columns.filter(isWritten);
      // A single text isn't meant for all of a row.
      const room = selected?.isRows ? columns.slice(0, width) : columns;
      if (area.records.length % height === 0 && room.length % width === 0) {
        fill({ records: area.records, columns: room });
        return;
      }
    }
    const start =
      position && !isSelected
        ? position
        : { record: area.records[0] as Model, column: area.columns[0] as Column, rowIdx: 0 };
    const all: Column[] = grid.getVisibleColumnManager().getColumns();
    // Rows of a list with the same columns begin with their first cell, whichever was clicked.
    const isRow =
      model.isRowModel && all.filter(isWritten).every(({ dataIndex }, at) => dataIndex === names?.[at]);
    const columns = all
      .slice(isRow ? 0 : Math.max(all.indexOf(start.column), 0))
      .filter(isWritten)
      .slice(0, width);
    const index = dataSource.indexOf(start.record);
    // The page with the focused row may have gone.
    const first = index < 0 ? (start.rowIdx as number) : index;
    const last = dataSource.getCount() - 1;
    const fillFromFirst = () => {
      const records: Model[] = [];
      for (let row = first; row <= last && records.length < height; row++) {
        const record = dataSource.getAt(row);
        if (record && !record.isNonData) {
          records.push(record);
        }
      }
      fill({ records, columns });
    };
    if (dataSource.isBufferedStore) {
      const end = Math.min(first + height - 1, last);
      (dataSource as BufferedStore).fetchRange(first, end, () => grid.destroyed || fillFromFirst());
    } else {
      fillFromFirst();
    }
  }
}

const valuesOf = (records: readonly Model[], columns: readonly Column[]): unknown[][] =>
  records.map(({ data }) => columns.map(({ dataIndex }) => dataIndex && data[dataIndex]));
