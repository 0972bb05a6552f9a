import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import type { Column } from './column/Column';
import type { HeaderContainer } from './header/HeaderContainer';

/** The leaf columns of a header container in one flat list: all of them, or the visible ones. */
export class ColumnManager extends Base {
  static {
    define(this, 'Dova.grid.ColumnManager', {
      alternateClassName: 'Dova.grid.ColumnModel',
      columns: null,
      variableRowHeight: null,
    });
  }

  declare visibleOnly: boolean;
  declare headerCt: HeaderContainer;
  /** A header container whose columns follow those of the first. */
  declare secondHeaderCt?: HeaderContainer;
  /** A manager of more columns, which has to hear of changes as well. */
  declare rootColumns?: ColumnManager | null;
  declare private columns: Column[] | null;
  declare private variableRowHeight: boolean | null;
  /** Where each column stands, by the column. */
  declare private places: Map<Column, number> | null;

  override construct(
    visibleOnly: boolean,
    headerCt: HeaderContainer,
    secondHeaderCt?: HeaderContainer,
  ): void {
    this.visibleOnly = !!visibleOnly;
    this.headerCt = headerCt;
    this.secondHeaderCt = secondHeaderCt;
  }

  /** The list itself: nobody may change it. */
  getColumns(): Column[] {
    if (!this.columns) {
      const columnsOf = (headerCt?: HeaderContainer) =>
        headerCt ? (this.visibleOnly ? headerCt.getVisibleGridColumns() : headerCt.getGridColumns()) : [];
      this.columns = [...columnsOf(this.headerCt), ...columnsOf(this.secondHeaderCt)];
      this.places = new Map(this.columns.map((column, index) => [column, index]));
    }
    return this.columns;
  }

  /** A column's index, -1 when it isn't listed. A group stands where its first column does. */
  getHeaderIndex(given: Column | null | undefined): number {
    const columns = this.getColumns();
    const column = given?.isGroupHeader ? columns.find((each) => each.isDescendantOf(given)) : given;
    return this.places?.get(column as Column) ?? -1;
  }

  indexOf(column: Column | null | undefined): number {
    return this.getHeaderIndex(column);
  }

  getHeaderAtIndex(index: number): Column | null {
    return this.getColumns()[index] ?? null;
  }

  getPreviousSibling(column: Column): Column | null {
    return this.getHeaderAtIndex(this.getHeaderIndex(column) - 1);
  }

  getNextSibling(column: Column): Column | null {
    const index = this.getHeaderIndex(column);
    return index < 0 ? null : this.getHeaderAtIndex(index + 1);
  }

  getFirst(): Column | null {
    return this.getHeaderAtIndex(0);
  }

  getLast(): Column | null {
    return this.getColumns().at(-1) ?? null;
  }

  /** The first column that shows a field. */
  getHeaderByDataIndex(dataIndex: unknown): Column | null {
    const isNamed = dataIndex != null && dataIndex !== '';
    return (isNamed && this.getColumns().find((column) => column.dataIndex === dataIndex)) || null;
  }

  getHeaderById(id: string): Column | null {
    return this.getColumns().find((column) => column.getItemId() === id) ?? null;
  }

  /** The column at an index, or when that is hidden the next visible one beside it. */
  getVisibleHeaderClosestToIndex(index: number): Column | null {
    const column = this.getHeaderAtIndex(index);
    return column?.hidden
      ? (column.nextSibling(':not([hidden])') ?? column.previousSibling(':not([hidden])'))
      : column;
  }

  hasVariableRowHeight(): boolean {
    this.variableRowHeight ??= this.getColumns().some((column) => column.variableRowHeight);
    return this.variableRowHeight;
  }

  invalidate(): void {
    this.columns = null;
    this.places = null;
    this.variableRowHeight = null;
    this.rootColumns?.invalidate();
  }

  override destroy(): void {
    this.columns = null;
    this.places = null;
    this.rootColumns = null;
    super.destroy();
  }
}
