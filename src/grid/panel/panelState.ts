import type { Model } from '../../data/model/Model';
import type { StoreState } from '../../data/store/AbstractStore';
import type { Store } from '../../data/store/Store';
import { Panel } from '../../panel/Panel';
import type { SelectionModel } from '../../selection/SelectionModel';
import type { CellContext } from '../CellContext';
import type { Column } from '../column/Column';
import type { TablePanel } from './TablePanel';

export type PanelState = typeof panelState;

/** The saved columns by their ids, each with its place. Earlier versions have saved the numbers of the headers. */
function byId(saved: any[], columns: Column[], isInUse: boolean): Record<string, any> {
  const entries: Record<string, any> = Object.create(null);
  saved.forEach((state, index) => {
    const { id } = state;
    const column =
      columns.find((each) => each.stateId === id) ?? columns.find((each) => each.headerId === id);
    entries[column?.stateId ?? id] = {
      ...(isInUse && column ? changedSince(state, column) : {}),
      ...state,
      index,
      ...(state.columns ? { columns: byId(state.columns, columns, isInUse) } : {}),
    };
  });
  return entries;
}

/** What was as configured when a state was saved, and isn't any more: states tell only of the rest. */
function changedSince(state: Record<string, any>, column: Column): Record<string, any> {
  const hasWidth = state.width != null || state.flex != null;
  const names = ['hidden', 'locked', ...(hasWidth ? [] : ['width', 'flex'])];
  const changed = names.filter((name) => state[name] == null && column.savePropToState(name));
  const configured: Record<string, any> = { hidden: false, locked: false, ...column.initialConfig };
  return Object.fromEntries(changed.map((name) => [name, configured[name]]));
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** What a panel keeps from one visit to the next, and what others can bind to. */
export const panelState = {
  /** To be called once a store is bound. Up to now all its order, groups and filters are the application's. */
  noteGivenState(this: TablePanel): void {
    const { store, replacedStoreState: replaced = {} } = this;
    // But what people chose on an earlier visit stays their choice.
    const isGiven = ([name]: [string, unknown]) => !(name in replaced);
    this.givenStoreState = Object.fromEntries(Object.entries(store?.getState() ?? {}).filter(isGiven));
  },

  /** To be called before a new store gets what was saved on an earlier visit. */
  noteReplacedState(this: TablePanel, store: Store, saved: StoreState | null | undefined): void {
    const isReplaced = ([name]: [string, unknown]) => saved?.[name as keyof StoreState] !== undefined;
    this.replacedStoreState = Object.fromEntries(Object.entries(store.getState()).filter(isReplaced));
  },

  getState(this: TablePanel): Record<string, any> | null {
    const { store, waitingStoreState: waiting, givenStoreState: given = {} } = this;
    const isChanged = ([name, value]: [string, unknown]) => !isSame(value, given[name as keyof StoreState]);
    const storeState = waiting
      ? { ...waiting, sorters: waiting.sorters?.map((each: any) => (each.isSorter ? each.getState() : each)) }
      : store && Object.fromEntries(Object.entries(store.getState()).filter(isChanged));
    return {
      ...Panel.prototype.getState.call(this),
      columns: this.waitingColumns ?? this.headerCt.getColumnsState(),
      ...(storeState ? { storeState } : {}),
    };
  },

  applyState(this: TablePanel, state: Record<string, any> | null): void {
    // These aren't members to be copied.
    const { columns, storeState: given, sort, ...own } = state ?? {};
    const { store } = this;
    const standard = store?.isEmptyStore ? null : { ...this.givenStoreState, ...this.replacedStoreState };
    // Columns put their own sorters into it.
    const storeState = given ? { ...standard, ...given } : null;
    if (!this.givenStoreState) {
      this.noteReplacedState(store, sort ? { sorters: [sort] } : given);
    }
    Panel.prototype.applyState.call(this, own);
    if (columns && this.columns.length) {
      this.applyColumns(columns, storeState);
    } else if (columns?.length) {
      this.waitingColumns = columns;
    }
    if (sort) {
      if (store.getRemoteSort()) {
        store.sort({ property: sort.property, direction: sort.direction, root: sort.root }, null, false);
      } else {
        store.sort(sort.property, sort.direction);
      }
    } else if (storeState && store.isEmptyStore) {
      this.waitingStoreState = storeState;
    } else if (storeState) {
      store.applyState(storeState);
    }
  },

  applyColumns(this: TablePanel, saved: any[], storeState?: any): void {
    const columns = this.headerCt.query('gridcolumn');
    this.headerCt.applyColumnsState(byId(saved, columns, !!this.rendered), storeState);
  },

  // ---- The selected record

  updateSelection(this: TablePanel, record: Model | null): void {
    if (!this.hasView) {
      return;
    }
    if (!this.ignoreNextSelection) {
      this.ignoreNextSelection = true;
      try {
        if (record) {
          this.hasHadSelection = true;
          this.selModel.select(record);
        } else {
          this.selModel.deselectAll();
        }
      } finally {
        this.ignoreNextSelection = false;
      }
      // A listener may have been against it.
      this.selection = this.selModel.hasSelection() ? this.selModel.getLastSelected() : null;
    }
    this.publishState('selection', this.selection);
  },

  /** Tells bindings of the record selected last, once anything has been selected. */
  updateBindSelection(this: TablePanel, model: SelectionModel, records: Model[]): void {
    if (this.ignoreNextSelection) {
      return;
    }
    this.hasHadSelection ||= records.length > 0;
    if (this.hasHadSelection) {
      this.ignoreNextSelection = true;
      try {
        this.setSelection(records.length ? model.getLastSelected() : null);
      } finally {
        this.ignoreNextSelection = false;
      }
    }
  },

  updateFocused(this: TablePanel, position: CellContext | null): void {
    if (position && this.hasView) {
      this.getNavigationModel().setPosition(position);
    }
  },
};
