import { define } from '../core/class/define';
import type { Model } from '../data/model/Model';
import type { DovaEvent } from '../event/DovaEvent';
import type { CellContext } from '../grid/CellContext';
import type { Column } from '../grid/column/Column';
import type { TableView } from '../grid/view/TableView';
import type { ItemSource } from '../view/items';
import { DataViewModel, type DataViewModelOptions } from './DataViewModel';

/** Selects whole rows of a grid, in all views that show them. */
export class RowModel extends DataViewModel {
  static {
    define(this, 'Dova.selection.RowModel', {
      alias: 'selection.rowmodel',
      isRowModel: true,
      deselectOnContainerClick: false,
    });
  }

  constructor(options?: Partial<DataViewModelOptions>) {
    super(options);
  }

  /** The views that show the rows: the halves of a locked panel are two. */
  protected getShownViews(): readonly TableView[] {
    const { view, views } = this as { view?: TableView | null; views?: TableView[] };
    return views?.length ? views : view ? [view] : [];
  }

  isRowSelected(record: Model | number): boolean {
    return this.isSelected(record);
  }

  /** Every cell of a selected row counts. */
  isCellSelected(_view: TableView, record: Model | number, _column?: Column | number): boolean {
    return this.isSelected(record);
  }

  /** The first cell of the first selected row. */
  getCurrentPosition(): CellContext | undefined {
    const [record] = this.getSelection();
    return record ? this.getShownViews()[0]?.getPosition(record, 0) : undefined;
  }

  selectByPosition(position: any, keepExisting?: boolean): void {
    const { record } = position.isCellContext
      ? position
      : (this.getShownViews()[0] as TableView).getPosition(position.row, position.column);
    this.select(record, keepExisting);
  }

  // ---- Going on from what is selected

  /** Selects the row below the last selected one; false when there is none. */
  selectNext(keepExisting?: boolean, suppressEvent?: boolean): boolean {
    return this.selectBeside(1, keepExisting, suppressEvent);
  }

  selectPrevious(keepExisting?: boolean, suppressEvent?: boolean): boolean {
    return this.selectBeside(-1, keepExisting, suppressEvent);
  }

  private selectBeside(step: number, keepExisting?: boolean, suppressEvent?: boolean): boolean {
    // The rows as they are shown: groups leave some out.
    const source = this.getShownViews()[0]?.dataSource ?? this.store;
    let index = -1;
    for (const record of this.getSelection()) {
      const place: number = source.indexOf(record);
      if (place >= 0 && (index < 0 || (place - index) * step > 0)) {
        index = place;
      }
    }
    let record: any = null;
    if (index >= 0) {
      do {
        index += step;
        record = index < 0 ? null : source.getAt(index);
      } while (record?.isCollapsedPlaceholder);
    }
    if (record) {
      this.doSelect(record, keepExisting, suppressEvent);
    }
    return !!record;
  }

  // ---- Showing and telling

  override paint(record: Model, selected: boolean): void {
    for (const view of this.getShownViews()) {
      if (view.destroyed) {
        continue;
      }
      if (selected) {
        view.onRowSelect(record);
      } else {
        view.onRowDeselect(record);
      }
    }
  }

  /** Events after a change tell where the row stands in the view. */
  override fireChange(event: string, record: Model): boolean {
    if (!this.hasListeners[event]) {
      return true;
    }
    const source: ItemSource | undefined = event.startsWith('before')
      ? this.store
      : this.getShownViews().at(-1)?.dataSource;
    return this.fireEvent(event, this, record, source?.indexOf(record) ?? -1);
  }

  /** Left and Right move between the cells of a row. */
  override vetoSelection(event: DovaEvent): boolean {
    const key = event.getKey();
    const isSideways = event.type === 'keydown' && (key === event.LEFT || key === event.RIGHT);
    const { record, previousRecord } = this.navigationModel ?? {};
    return (isSideways && record === previousRecord) || super.vetoSelection(event);
  }
}
