import type { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';
import { SelectionModel } from '../../selection/SelectionModel';
import type { Column } from '../column/Column';
import type { SheetSelection, SpreadsheetModel } from './SpreadsheetModel';

interface State {
  /** The frame that will bring the selection in step with the columns. */
  syncFrame?: number;
  /** Whether the rows of another store are about to be drawn. */
  hasNewStore?: boolean;
  /** The rows, by their ids, and the columns of the cells that listeners know of. */
  toldCells?: ReadonlySet<unknown>;
}

export type SheetSync = typeof sheetSync & State;

const base = SelectionModel.prototype;

/** How the selection follows changes of the store, of the rows in the view and of the columns. */
export const sheetSync = {
  getStoreListeners(this: SpreadsheetModel, store?: Store): object {
    return {
      ...base.getStoreListeners.call(this, store),
      refresh: this.onStoreChanged,
      clear: this.onStoreChanged,
      // Before the view draws the rows.
      priority: 2000,
    };
  },

  /** The view doesn't have the store's rows yet. */
  onBindStore(
    this: SpreadsheetModel,
    _store: Store,
    _old: Store | null | undefined,
    initial?: boolean,
  ): void {
    this.hasNewStore = !initial;
  },

  /** Other rows, or the same in another order: what is selected goes with its records. */
  onStoreChanged(this: SpreadsheetModel): void {
    this.onStoreRefresh();
    this.followRows();
    this.scheduleSync();
  },

  onStoreClear(this: SpreadsheetModel): void {
    this.resetSelection();
  },

  onStoreRefresh(this: SpreadsheetModel): void {
    this.updateSelectedInstances();
    if (this.view) {
      this.updateHeaderState();
    }
  },

  onStoreLoad(this: SpreadsheetModel): void {
    this.updateHeaderState();
  },

  onStoreAdd(this: SpreadsheetModel, store: Store, records: readonly Model[]): void {
    const selected: SheetSelection | null = this.selected;
    const isMove = !!store.isMoving?.(records);
    if (selected?.isRows) {
      if (isMove) {
        selected.sort();
        this.scheduleSync();
      } else if (!store.isBufferedStore) {
        selected.allSelected = false;
      }
      this.updateHeaderState();
    } else {
      this.followStore();
    }
  },

  onStoreRemove(
    this: SpreadsheetModel,
    store: Store,
    records: readonly Model[],
    index?: number,
    isMove?: boolean,
  ): void {
    if (this.selected?.isRows) {
      base.onStoreRemove.call(this, store, records, index, isMove);
      this.updateHeaderState();
    } else if (!isMove) {
      this.followStore(index);
    }
  },

  onPageRemove(this: SpreadsheetModel, _pageMap: unknown, _page: number, records: readonly Model[]): void {
    if (this.selected?.isRows && !this.selected.allSelected) {
      base.onStoreRemove.call(this, this.store, records);
    }
  },

  onPageAdd(this: SpreadsheetModel, _pageMap: unknown, _page: number, records: readonly Model[]): void {
    const selected: SheetSelection | null = this.selected;
    if (selected?.isRows && selected.getCount()) {
      for (const record of records) {
        selected.replace(record);
        if (selected.allSelected) {
          selected.add(record);
        }
      }
    }
  },

  onIdChanged(this: SpreadsheetModel, _store: Store, record: Model, oldId: any): void {
    if (this.selected?.isRows) {
      this.selected.selectedRecords?.updateKey(record, oldId);
    }
  },

  updateSelectedInstances(this: SpreadsheetModel): void {
    if (this.selected?.isRows) {
      base.updateSelectedInstances.call(this);
      this.selected.sort();
    }
  },

  refresh(this: SpreadsheetModel): void {
    if (this.selected?.isRows) {
      base.refresh.call(this);
      this.selected.sort();
    }
  },

  renew(this: SpreadsheetModel, records: readonly Model[]): void {
    const last = this.getLastSelected();
    for (const record of records) {
      this.selected.replace(record);
    }
    this.tellLastSelected(last);
  },

  /** Bindings get the record selected last, which may have another object now. */
  tellLastSelected(this: SpreadsheetModel, former: Model | null | undefined): void {
    const selected: SheetSelection | null = this.selected;
    if (former && selected && !selected.isColumns && this.getLastSelected() !== former) {
      this.fireEvent('lastselectedchanged', this, selected.getRecords(), former);
    }
  },

  // ---- Rows that stand elsewhere now

  /** Keeps a rectangle of cells with its records, and tells of what they have become. */
  followRows(this: SpreadsheetModel, removedAt?: number): void {
    const selected: SheetSelection | null = this.selected;
    // While a store fetches its pages anew, records that have gone may come back.
    const isWaiting = this.store?.isBufferedStore && this.store.isLoading();
    if (selected?.isCells && selected.endCell && !isWaiting) {
      const { record } = selected.endCell;
      if (selected.followRows(removedAt)) {
        this.tellLastSelected(record);
      } else {
        this.fireSelectionChange();
      }
    }
  },

  /** To be called when the store's rows have changed. Features have others, and draw them all anew. */
  followStore(this: SpreadsheetModel, removedAt?: number): void {
    if (!this.getOwnerView().dataSource.isFeatureStore) {
      this.followRows(removedAt);
    }
    this.scheduleSync();
  },

  onRowsShift(this: SpreadsheetModel): void {
    this.followRows();
    if (this.selected?.isCells) {
      this.selected.paint(true);
      this.scheduleSync();
    }
    this.updateSelectionExtender();
  },

  onViewRefresh(this: SpreadsheetModel): void {
    const { store } = this;
    const selected: SheetSelection | null = this.selected;
    if (this.hasNewStore) {
      this.hasNewStore = false;
      if (selected?.isCells) {
        this.resetSelection();
      } else {
        this.onStoreRefresh();
      }
    }
    if (selected?.isRows && this.pruneRemoved && store?.isFiltered?.()) {
      const hidden = selected.getRecords().filter((record: Model) => store.indexOf(record) < 0);
      if (hidden.length) {
        this.deselect(hidden);
        return;
      }
    }
    this.onRowsShift();
  },

  // ---- Columns

  /** Brings the selection in step with the grid on the next frame, when all changes are complete. */
  scheduleSync(this: SpreadsheetModel): void {
    if (this.selected) {
      this.syncFrame ||= requestAnimationFrame(() => {
        this.syncFrame = 0;
        if (!this.destroyed && this.view && !this.view.destroyed) {
          this.syncWithColumns();
        }
      });
    }
  },

  syncWithColumns(this: SpreadsheetModel): void {
    const selected: SheetSelection | null = this.selected;
    if (selected?.isColumns) {
      const visible = selected.getVisibleColumns();
      const gone = selected.getColumns().filter((column) => !visible.includes(column));
      for (const column of gone) {
        selected.remove(column);
      }
      if (gone.length) {
        this.fireSelectionChange();
        return;
      }
    } else if (selected?.isCells) {
      selected.paint(true);
      const cells = this.listCells();
      const isKnown = (each: unknown) => this.toldCells?.has(each);
      if (cells.size !== this.toldCells?.size || ![...cells].every(isKnown)) {
        this.fireSelectionChange();
        return;
      }
    }
    this.updateSelectionExtender();
  },

  listCells(this: SpreadsheetModel): Set<unknown> {
    const cells = new Set<unknown>();
    if (this.selected?.isCells) {
      this.selected.eachRow(({ id }: Model) => void cells.add(id));
      this.selected.eachColumn((column: Column) => void cells.add(column));
    }
    return cells;
  },
};
