import type { PageMap } from '../data/buffered/PageMap';
import type { Model } from '../data/model/Model';
import type { Store } from '../data/store/Store';
import type { TreeStore } from '../data/tree/TreeStore';
import type { TreeNode } from '../data/tree/types';
import type { SelectionModel } from './SelectionModel';

interface State {
  /** Selected records that a change of their own has hidden. */
  passed?: Model[];
}

export type SelectionSync = typeof selectionSync & State;

/** How a selection stays right while its store changes. */
export const selectionSync = {
  getStoreListeners(this: SelectionModel, _store?: Store): object {
    return {
      add: this.onStoreAdd,
      clear: this.onStoreClear,
      remove: this.onStoreRemove,
      update: this.onStoreUpdate,
      idchanged: this.onIdChanged,
      load: this.onStoreLoad,
      refresh: this.onStoreRefresh,
      rowshide: this.onRowsHide,
      noderemove: this.onNodeRemove,
      pageadd: this.onPageAdd,
      beforepageremove: this.onBeforePageRemove,
      pageremove: this.onPageRemove,
    };
  },

  onBindStore(this: SelectionModel, _store: Store, _old: Store | null | undefined, initial?: boolean): void {
    if (!initial) {
      this.updateSelectedInstances(this.selected);
    }
  },

  onStoreAdd(_store: Store, _records: Model[], _index: number): void {},
  onStoreUpdate(_store: Store, _record: Model, _operation: string, _names: string[] | null): void {},
  onStoreLoad(_store: Store, _records: Model[], _successful: boolean): void {},

  onStoreClear(this: SelectionModel, store: Store): void {
    // While a store loads, what has gone may come back, unless it is about to have other rows.
    const isGone = !store.isLoading() || (store.clearing && this.pruneRemoved);
    if (isGone && this.hasSelection()) {
      this.clearSelections();
      this.maybeFireSelectionChange(true);
    }
  },

  onStoreRemove(
    this: SelectionModel,
    store: Store,
    records: readonly Model[],
    _index?: number,
    isMove?: boolean,
  ): void {
    if (isMove || this.locked || !this.pruneRemoved) {
      return;
    }
    // A record that only hides, behind a filter or in a closed branch, is in the store as before.
    const hasLeft = (record: Model) => !store.isMoving?.(record) && this.findCurrent(record) !== record;
    this.deselect(records.filter((record) => this.isSelected(record) && hasLeft(record)));
    const hidden = records.filter((record) => this.isSelected(record));
    if (hidden.length && !store.isTreeStore && !this.suspendChange) {
      this.passed = [...(this.passed ?? []), ...hidden];
    }
  },

  /** A load has changed records so that the filters hide them. */
  onRowsHide(this: SelectionModel, _store: Store, records: readonly Model[]): void {
    if (this.pruneRemoved) {
      this.passed = [...(this.passed ?? []), ...records.filter((record) => this.isSelected(record))];
    }
  },

  /**
   * Lets go of what a change has hidden, such as rows that have been approved: who chooses more doesn't mean them any
   * longer. Until then, a form beside the list goes on with them. Nobody has deselected them, so "deselect" stays out.
   */
  releasePassed(this: SelectionModel): void {
    const { passed, store } = this;
    if (passed && store) {
      this.passed = undefined;
      this.doDeselect(
        passed.filter(({ id }) => store.indexOfId(id) < 0),
        true,
      );
    }
  },

  /** A node has left its tree, with all below it, whether they could be seen or not. */
  onNodeRemove(this: SelectionModel, _parent: TreeNode | null, node: TreeNode, isMove?: boolean): void {
    const gone: TreeNode[] = [];
    if (!isMove) {
      node.cascade((each) => {
        if (this.isSelected(each)) {
          gone.push(each);
        }
      });
    }
    if (gone.length) {
      this.deselect(gone);
    }
  },

  /** Keeps the page where ranges begin. */
  onBeforePageRemove(
    this: SelectionModel,
    pageMap: PageMap,
    page: number,
    records: readonly Model[],
  ): false | undefined {
    if (this.selectionMode === 'MULTI' && this.selectionStart && records.includes(this.selectionStart)) {
      pageMap.getPage(page);
      return false;
    }
    return undefined;
  },

  onPageRemove(this: SelectionModel, _pageMap: unknown, _page: number, records: readonly Model[]): void {
    this.onStoreRemove(this.store, records);
  },

  onPageAdd(this: SelectionModel, _pageMap: unknown, _page: number, records: readonly Model[]): void {
    const { lastSelected } = this;
    this.renew(records.filter((record) => this.isSelected(record)));
    if (!this.destroyed && lastSelected && lastSelected !== this.lastSelected) {
      this.fireEvent('lastselectedchanged', this, this.getSelection(), lastSelected);
    }
  },

  onIdChanged(this: SelectionModel, _store: Store, record: Model, oldId: any): void {
    this.selected.updateKey(record, oldId);
  },

  onStoreRefresh(this: SelectionModel): void {
    this.updateSelectedInstances(this.selected);
  },

  /** Whether records that the store lacks after a refresh leave the selection. */
  pruneRemovedOnRefresh(this: SelectionModel): boolean {
    return this.pruneRemoved;
  },

  /** To be called when a view has drawn its items anew: marks those that are selected. */
  refresh(this: SelectionModel): void {
    if (this.store && this.selected && this.hasSelection()) {
      this.align(this.pruneRemoved);
      for (const record of this.destroyed ? [] : this.getHeldRecords()) {
        this.paint(record, true);
      }
    }
  },

  /** To be called when the store has other objects for its records, which then take the place of those selected. */
  updateSelectedInstances(this: SelectionModel, _selected?: unknown): void {
    if (!this.store?.isBufferedStore && this.hasSelection()) {
      this.align(this.pruneRemovedOnRefresh());
    }
  },

  /** The object that the store has now for a selected record, also for a hidden one. */
  findCurrent(this: SelectionModel, record: Model): any {
    const store = this.store as (Store & Partial<Pick<TreeStore, 'getNodeById'>>) | null;
    return store?.getNodeById?.(record.id) ?? store?.getById(record.id);
  },

  /** Brings the set in line with the store, hidden records included. */
  align(this: SelectionModel, prune: boolean): void {
    const { store, lastSelected } = this;
    const renewed: Model[] = [];
    const gone: Model[] = [];
    const hidden: Model[] = [];
    for (const record of this.getHeldRecords()) {
      const current = this.findCurrent(record);
      if (!current) {
        gone.push(record);
      } else if (current !== record) {
        renewed.push(current);
        // What a search hides it would hide as it was, too.
        if (
          !store.isTreeStore &&
          store.indexOfId(current.id) < 0 &&
          store.getFilters().getFilterFn()(record)
        ) {
          hidden.push(current);
        }
      }
    }
    if (hidden.length) {
      this.onRowsHide(store, hidden);
    }
    this.renew(renewed);
    if (gone.length && (prune || !store)) {
      this.updateSet(gone.length > 1, () => this.release(gone));
      this.maybeFireSelectionChange(true);
    }
    if (!this.destroyed && lastSelected && lastSelected !== this.lastSelected) {
      this.fireEvent('lastselectedchanged', this, this.getSelection(), lastSelected);
    }
  },

  /** Puts records in the places of those with the same ids, which is no news for the owner of the set. */
  renew(this: SelectionModel, records: readonly Model[]): void {
    const { selected, lastSelected, selectionStart } = this;
    if (!records.length) {
      return;
    }
    this.refreshing = true;
    try {
      this.updateSet(true, () => {
        for (const record of records) {
          if ((selected as any).isRows) {
            selected.remove(this.getHeld(record));
            selected.add(record);
          } else {
            selected.replace(record);
          }
          this.lastSelected = lastSelected?.id === record.id ? record : this.lastSelected;
          this.selectionStart = selectionStart?.id === record.id ? record : this.selectionStart;
        }
      });
    } finally {
      this.refreshing = false;
    }
  },

  /** The records in the set. One that holds ranges of rows knows those whose range is complete. */
  getHeldRecords(this: SelectionModel): Model[] {
    const { selected } = this as { selected: any };
    return selected.isRows ? selected.getRecords() : selected.getRange();
  },

  /** The selected record with the id of the one given. */
  getHeld(this: SelectionModel, record: Model): Model {
    const { selected } = this as { selected: any };
    return (
      (selected.isRows
        ? this.getHeldRecords().find(({ id }) => id === record.id)
        : selected.get(record.id)) ?? record
    );
  },
};
