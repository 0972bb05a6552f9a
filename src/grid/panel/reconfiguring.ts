import { isArray, resumeLayouts, suspendLayouts } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import type { ProxyStore } from '../../data/store/ProxyStore';
import { StoreManager } from '../../data/store/StoreManager';
import { getActiveElement } from '../../dom/elementTabOrder';
import { GlobalEvents } from '../../event/GlobalEvents';
import type { ColumnItem } from '../column/Column';
import type { TablePanel } from './TablePanel';

export type Reconfiguring = typeof reconfiguring;

const emptyStoreId = 'dova-empty-store';

/** Whether a store's records are kept in another place than those of the one before. */
function hasOthers(store: ProxyStore, former: ProxyStore | null): boolean {
  const place = former?.getProxy().getPlace() ?? null;
  return !!place && !!store.getProxy().getPlace() && !store.getProxy().isAt(place);
}

/** Exchanging the store and the columns. */
export const reconfiguring = {
  bindStore(this: TablePanel, store: any): void {
    const { view } = this;
    const former = this.store;
    if (!store) {
      this.unbindStore();
      return;
    }
    this.store = store;
    store.trackStateChanges = true;
    if (view.store !== store) {
      view.bindStore(store, false);
    }
    this.mon(store, { load: this.onStoreLoad, sort: this.onStoreSort, scope: this });
    this.storeRelayers = this.relayEvents(store, ['filterchange', 'groupchange']);
    if (!this.reconfiguring && this.hasListeners.storechange && former !== store) {
      this.fireEvent('storechange', this, store, former);
    }
  },

  unbindStore(this: TablePanel): void {
    const { store, view } = this;
    if (!store) {
      return;
    }
    store.trackStateChanges = false;
    this.store = null;
    this.mun(store, { load: this.onStoreLoad, sort: this.onStoreSort, scope: this });
    this.storeRelayers?.destroy();
    this.storeRelayers = null;
    if (view?.store && !view.destroyed) {
      view.bindStore(null);
    }
    if (!this.reconfiguring && this.hasListeners.storechange) {
      this.fireEvent('storechange', this, null, store);
    }
  },

  setStore(this: TablePanel, store: any): any {
    if (this.destroyed) {
      return this;
    }
    if (!this.hasView) {
      this.store = store;
      return this;
    }
    this.reconfigure(store, undefined, true);
    this.autoLoadListener?.destroy();
    this.autoLoadListener = null;
    if (this.isVisible(true)) {
      this.loadUnlessLoaded();
    } else if (this.autoLoad) {
      this.autoLoadListener = this.mon(GlobalEvents, {
        show: this.onGlobalShow,
        scope: this,
        destroyable: true,
      }) as ListenerHandle;
    }
    return this;
  },

  /** Something in the page has been shown: the panel may be in it. */
  onGlobalShow(this: TablePanel, component: any): void {
    if ((component === this || component.isAncestor?.(this)) && this.isVisible(true)) {
      this.autoLoadListener?.destroy();
      this.autoLoadListener = null;
      this.loadUnlessLoaded();
    }
  },

  loadUnlessLoaded(this: TablePanel): void {
    const { store } = this;
    if (this.autoLoad && store && !store.isEmptyStore && !store.isLoading() && !store.isLoaded()) {
      store.load();
    }
  },

  setColumns(this: TablePanel, columns: ColumnItem[]): void {
    if (columns.length || this.getColumns().length) {
      this.reconfigure(undefined, columns);
    }
  },

  /** Takes another store, other columns, or both: (columns), (store) or (store, columns). */
  reconfigure(
    this: TablePanel,
    givenStore?: any,
    givenColumns?: readonly ColumnItem[],
    allowUnbind?: boolean,
  ): void {
    const isColumnsOnly = isArray(givenStore) && !givenColumns && !allowUnbind;
    const columns: ColumnItem[] | undefined = (isColumnsOnly ? givenStore : givenColumns)?.slice();
    let store = isColumnsOnly ? null : givenStore;
    const { headerCt } = this;
    const formerStore = this.store;
    const formerColumns = headerCt ? headerCt.items.getRange() : this.columns;
    let storeChanged = false;
    const active = getActiveElement();
    const focusedHeader = columns ? this.getVisibleColumns().findIndex(({ el }) => el?.contains(active)) : -1;
    this.reconfiguring = true;
    try {
      if (store || allowUnbind) {
        store = StoreManager.lookup(store || emptyStoreId);
        storeChanged = store !== formerStore;
      }
      if (storeChanged && !store.isEmptyStore) {
        this.noteReplacedState(store, this.waitingStoreState);
        if (this.waitingStoreState) {
          store.applyState(this.waitingStoreState);
          this.waitingStoreState = null;
        }
      }
      if (columns) {
        this.columnStateNames = [];
      }
      if (storeChanged) {
        const { features } = (this.normalGrid ?? this).view;
        for (const feature of features ?? []) {
          feature.checkStoreChange?.(store, formerStore);
        }
      }
      if (storeChanged && columns && hasOthers(store, formerStore)) {
        // Rows of another table have the same numbers.
        this.getSelectionModel().deselectAll();
      }
      this.fireEvent('beforereconfigure', this, store, columns, formerStore, formerColumns);
      this.changeRows(() => this.exchangeParts(store, columns, storeChanged, allowUnbind));
    } finally {
      this.reconfiguring = false;
    }
    if (focusedHeader >= 0 && !this.destroyed) {
      const headers = this.getVisibleColumns();
      (headers[Math.min(focusedHeader, headers.length - 1)] ?? this).focus();
    }
    if (this.destroyed) {
      return;
    }
    this.columns = headerCt.getGridColumns();
    this.fireEvent('reconfigure', this, store, columns, formerStore, formerColumns);
    if (storeChanged && !this.destroyed) {
      this.noteGivenState();
      this.fireEvent('storechange', this, store, formerStore);
    }
  },

  /** Exchanges them while the rows and the focus wait. */
  exchangeParts(
    this: TablePanel,
    store: any,
    columns: ColumnItem[] | undefined,
    storeChanged: boolean,
    allowUnbind?: boolean,
  ): void {
    const { headerCt, lockable, view } = this;
    const { blockRefresh } = view;
    let { refreshCounter } = view;
    try {
      suspendLayouts();
      try {
        if (lockable) {
          this.reconfigureLockable(store, columns, allowUnbind);
        } else {
          view.blockRefresh = true;
          if (storeChanged) {
            this.unbindStore();
            this.bindStore(store);
          }
          if (columns) {
            this.scrollXPos = null;
            headerCt.removeAll();
            headerCt.add(columns);
          }
          headerCt.onOwnerGridReconfigure(storeChanged, !!columns);
          ({ refreshCounter } = view);
        }
        if (columns?.length && this.waitingColumns) {
          this.applyColumns(this.waitingColumns);
          this.waitingColumns = null;
        }
      } finally {
        resumeLayouts(true);
      }
    } finally {
      this.reconfiguring = false;
      if (!lockable && !view.destroyed) {
        view.blockRefresh = blockRefresh;
      }
    }
    if (lockable) {
      this.afterReconfigureLockable();
    } else if (view.refreshCounter === refreshCounter) {
      view.refreshView();
    }
  },
};
