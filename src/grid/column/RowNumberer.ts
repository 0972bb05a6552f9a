import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { markup } from '../../core/text/markup';
import type { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';
import type { CellValues } from '../view/cellValues';
import type { TableView } from '../view/TableView';
import { Column, type ColumnOptions } from './Column';
import { contentUpdater } from './contentUpdater';

export interface RowNumbererOptions extends ColumnOptions {
  /** How many rows of the item's table each number stands beside. */
  rowspan: number;
}

export interface RowNumberer extends Omit<RowNumbererOptions, keyof ColumnOptions> {}

/** Numbers the rows, through all pages of a store. */
export class RowNumberer extends Column {
  static {
    join(this, contentUpdater);
    define(this, 'Dova.grid.column.RowNumberer', {
      alternateClassName: 'Dova.grid.RowNumberer',
      wtype: 'rownumberer',
      config: { align: 'right' },
      isRowNumberer: true,
      text: '&#160;',
      width: 23,
      sortable: false,
      draggable: false,
      resizable: false,
      hideable: false,
      menuDisabled: true,
      autoLock: true,
      lockable: false,
      dataIndex: '',
      producesHTML: false,
      ignoreExport: true,
      cls: 'w-row-numberer',
      tdCls: 'w-grid-cell-row-numberer w-grid-cell-special',
      innerCls: 'w-grid-cell-inner-row-numberer',
    });
  }

  declare readonly isRowNumberer: true;
  /** How many digits there is room for. */
  declare private digits?: number;

  constructor(options?: Partial<RowNumbererOptions>) {
    super(options as Partial<ColumnOptions>);
  }

  override construct(config?: any): void {
    // Themes replace the class's width, which those that are there keep.
    super.construct({ width: this.width, ...config });
    this.sortable = false;
    this.scope = this;
  }

  override defaultRenderer(
    _value: unknown,
    cell: CellValues | null,
    record: Model,
    recordIndex?: number,
    _columnIndex?: number,
    _store?: Store,
    view: TableView = this.getView() as TableView,
  ): string {
    if (cell && this.rowspan) {
      cell.tdAttr += markup` rowspan="${this.rowspan}"`;
    }
    return this.getRowNumber(view.store, recordIndex ?? view.store.indexOf(record));
  }

  /** Nothing for rows that are no record's. */
  private getRowNumber(store: Store, index: number): string {
    // Stores that hold only some of their pages know the places among all records.
    const offset = store.isBufferedStore
      ? 0
      : ((store.currentPage || 1) - 1) * (store.pageSize as number) || 0;
    return index < 0 ? '' : String(offset + index + 1);
  }

  override beforeLayout(): void {
    this.width = this.getNeededWidth();
    super.beforeLayout();
  }

  /** Grows with the numbers. */
  override onRowsCounted(): void {
    const width = this.getNeededWidth();
    if (width > Number(this.width)) {
      this.setWidth(width);
    }
  }

  /** The width for the last row's number, which is measured when that has more digits than any before. */
  private getNeededWidth(): number {
    const width = Number(this.width);
    const view = this.getView();
    const { length } = view?.store ? this.getRowNumber(view.store, view.store.getCount() - 1) : '';
    if (!view?.rendered || length <= (this.digits ?? 1)) {
      return width;
    }
    const probe: HTMLElement = document.createElement('div');
    probe.className = `w-grid-cell ${this.tdCls}`;
    probe.style.cssText = 'position: absolute; visibility: hidden; width: max-content';
    probe.innerHTML = markup`<div class="w-grid-cell-inner ${this.innerCls}">${'0'.repeat(length)}</div>`;
    view.el.dom.append(probe);
    const needed = Math.ceil(probe.getBoundingClientRect().width);
    probe.remove();
    if (needed) {
      this.digits = length;
    }
    // Some air in front of the number.
    return Math.max(width, needed + 2);
  }

  /** Numbers the rows from an index on anew: others have come or gone above them. */
  override onRowsMoved(view: TableView, startIndex: number): void {
    const { all, store } = view;
    for (let index = startIndex; index <= all.endIndex; index++) {
      const item = all.elements[index];
      const record = item && view.getRecord(item);
      const inner = record && view.getCell(record, this)?.querySelector(view.innerSelector);
      if (inner) {
        const number = this.getRowNumber(store, store.indexOf(record)) || this.emptyCellText;
        if (inner.innerHTML !== number) {
          inner.innerHTML = number;
        }
      }
    }
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    rownumberer: { type: RowNumberer; options: RowNumbererOptions };
  }
}
