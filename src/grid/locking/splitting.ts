import { Factory } from '../../core/class/Factory';
import { destroy, isNumber, isObject } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import { Box } from '../../layout/container/Box';
import type { ColumnItem } from '../column/Column';
import type { TableView } from '../view/TableView';
import type { Halves, Options } from './halfOptions';
import type { HalfPanel, LockingPanel } from './Lockable';
import { LockingHeader } from './LockingHeader';
import { LockingView } from './LockingView';

interface State {
  lockedGrid: HalfPanel;
  normalGrid: HalfPanel;
  gridRelayers?: ListenerHandle | null;
  /** How often each half had been drawn when it got its last columns. */
  refreshCounters?: Map<TableView, number>;
}

export type Splitting = typeof splitting & State;

const storeEvents = ['filterchange', 'groupchange', 'beforeload', 'load'];

/** Making the two halves of a panel, and giving both of them another store or other columns. */
export const splitting = {
  /** Makes the halves, and what stands for both of them: the panel's view, header container and scroller. */
  injectLockable(this: LockingPanel): void {
    const { viewConfig = {} } = this;
    // "processcolumns" comes before all other panels listen.
    this.initListeners();
    // Each half is a grid of its own.
    this.ariaRole = 'group';
    this.focusable = false;
    this.lockable = true;
    this.hasView = true;
    this.scrollable = Factory.scroller?.({ type: 'locking', component: this, x: false, y: true });
    const features = this.constructLockableFeatures();
    const plugins = this.constructLockablePlugins();
    const halves = this.configureHalves(features, plugins);
    this.addCls('w-grid-locked');
    this.addStateEvents('lockcolumn', 'unlockcolumn');
    this.arrangeHalves(halves);
    const view = new LockingView({
      ownerGrid: this,
      loadMask: viewConfig.loadMask ?? (this as Options).loadMask,
      ...halves,
    });
    const { lockedGrid, normalGrid } = this;
    this.mon(lockedGrid, {
      beginfloat: this.onBeginLockedFloat,
      endfloat: this.onEndLockedFloat,
      scope: this,
    });
    for (const half of [lockedGrid, normalGrid]) {
      if (!half.getVisibleColumns().length) {
        half.hide();
      }
    }
    this.headerCt = view.headerCt = new LockingHeader(this);
    lockedGrid.headerCt.lockedCt = true;
    this.followHeaders();
    this.modifyHeaderCt();
    this.items = [lockedGrid, ...this.makeSplitter(), normalGrid] as never;
    this.gridRelayers = this.relayEvents(normalGrid, ['viewready']);
    this.storeRelayers = this.relayEvents(this.store, storeEvents);
  },

  /** The halves are items of the panel by now. */
  afterInjectLockable(this: LockingPanel): void {
    for (const half of [this.lockedGrid, this.normalGrid]) {
      half.$initParent = undefined;
    }
    // Columns that a selection model has added come after the empty half was hidden.
    this.syncLockedWidth();
  },

  /** Whether both halves are there, and none is about to go. */
  hasHalves(this: LockingPanel): boolean {
    return [this, this.lockedGrid, this.normalGrid].every(
      (each) => each && !each.destroying && !each.destroyed,
    );
  },

  // ---- Side by side

  /** Lays the halves out in a row, unless the panel has another layout for them. */
  arrangeHalves(this: LockingPanel, { locked, normal }: Halves<Options>): void {
    if (this.layout === 'fit') {
      this.layout = { type: 'hbox', align: 'stretch' };
    }
    const layout = this.getLayout();
    const { split } = this as Options;
    if (layout.isBorderLayout) {
      if (split) {
        locked.split = split;
        this.addCls('w-grid-locked-split');
      }
      locked.region ??= 'west';
      normal.region ??= 'center';
      if (locked.region === 'east') {
        this.addCls('w-grid-locked-east');
      }
    }
    if (layout instanceof Box) {
      // Upwards nobody would gain anything by it.
      locked.collapseDirection ??= 'left';
    } else {
      (this as Options).split = null;
    }
  },

  makeSplitter(this: LockingPanel): Options[] {
    const { split } = this as Options;
    if (!split) {
      return [];
    }
    this.addCls('w-grid-locked-split');
    return [{ wtype: 'splitter', ...(isObject(split) ? split : {}) }];
  },

  /** Keeps width and visibility of the halves in step with their columns, and tells of these. */
  followHeaders(this: LockingPanel): void {
    const { delaySyncLockedWidth: sync } = this;
    const changes = { add: sync, remove: sync, columnshow: sync, columnhide: sync, scope: this };
    const { lockedGrid, normalGrid } = this;
    this.mon(lockedGrid.headerCt, {
      ...changes,
      columnresize: sync,
      sortchange: this.onLockedHeaderSortChange,
    });
    this.mon(normalGrid.headerCt, { ...changes, sortchange: this.onNormalHeaderSortChange });
    this.relayHeaderCtEvents(lockedGrid.headerCt);
    this.relayHeaderCtEvents(normalGrid.headerCt);
  },

  onLockedHeaderSortChange(): void {},
  onNormalHeaderSortChange(): void {},

  /** Scrolls both halves to a record. The one with the column, else the normal one, does all that is asked beside. */
  ensureLockedVisible(this: LockingPanel, record: any, options: Options = {}): void {
    const { lockedGrid, normalGrid } = this;
    const column = isNumber(options.column)
      ? this.getVisibleColumnManager().getHeaderAtIndex(options.column)
      : options.column;
    const isLocked = column ? this.view.getViewForColumn(column).isLockedView : !normalGrid.isVisible();
    const [main, other] = isLocked ? [lockedGrid, normalGrid] : [normalGrid, lockedGrid];
    if (other.isVisible()) {
      other.ensureVisible(record, { animate: options.animate });
    }
    main.ensureVisible(record, { ...options, column });
  },

  // ---- Another store, other columns

  reconfigureLockable(this: LockingPanel, store: any, columns?: ColumnItem[]): void {
    const { lockedGrid, normalGrid } = this;
    const storeChanged = !!store && store !== this.store;
    if (storeChanged) {
      this.bindLockableStore(store);
    }
    if (columns) {
      this.replaceColumns(columns);
    }
    for (const { headerCt } of [lockedGrid, normalGrid]) {
      headerCt.onOwnerGridReconfigure(storeChanged, !!columns);
    }
    this.refreshCounters = new Map(
      [normalGrid, lockedGrid].map(({ view }) => [view, view.refreshCounter] as const),
    );
  },

  /** Moves the panel and both halves to another store. */
  bindLockableStore(this: LockingPanel, store: any): void {
    const { lockedGrid, normalGrid, view } = this;
    const halves = [lockedGrid, normalGrid];
    const former = this.store;
    this.storeRelayers?.destroy();
    this.store = store;
    this.storeRelayers = this.relayEvents(store, storeEvents);
    const blocked = halves.map((half) => half.view.blockRefresh);
    try {
      for (const half of halves) {
        const halfView = half.view;
        halfView.blockRefresh = true;
        half.unbindStore();
        half.bindStore(store);
        halfView.store = store;
        if (!halfView.dataSource?.isFeatureStore) {
          halfView.dataSource = store;
        }
        halfView.bufferedRenderer?.bindStore(store);
      }
      view.store = store;
      view.setMaskBind(store);
      view.bindStore(normalGrid.view.dataSource, false, 'dataSource');
    } finally {
      halves.forEach((half, index) => {
        half.view.blockRefresh = blocked[index];
      });
    }
    releaseStore(former, normalGrid);
  },

  replaceColumns(this: LockingPanel, given: ColumnItem[]): void {
    const halves = [this.lockedGrid, this.normalGrid];
    for (const half of halves) {
      half.reconfiguring = true;
    }
    try {
      for (const { headerCt } of halves) {
        headerCt.removeAll();
      }
      const { locked, normal } = this.processColumns(given);
      this.lockedGrid.headerCt.add(locked.items);
      this.normalGrid.headerCt.add(normal.items);
    } finally {
      for (const half of halves) {
        half.reconfiguring = false;
      }
    }
  },

  afterReconfigureLockable(this: LockingPanel): void {
    this.syncLockedWidth();
    const { startIndex } = this.normalGrid.view.all;
    // A half that comes into sight by its columns has been drawn by that, the other one hasn't.
    const due = [...(this.refreshCounters ?? [])].filter(([view, count]) => view.refreshCounter === count);
    this.view.redraw(
      (view) => view.refreshView(startIndex),
      due.map(([view]) => view),
    );
  },

  destroyLockable(this: LockingPanel): void {
    const { store, normalGrid } = this;
    this.syncLockedWidthTask?.cancel();
    destroy(this.view, this.headerCt, this.lockedScrollbarScroller, this.normalScrollbarScroller);
    // The halves still have it until then.
    this.on('destroy', () => releaseStore(store, normalGrid));
  },
};

/** Destroys a store that was made for the panel alone. Views that share one leave that to the panel. */
function releaseStore(store: any, { view }: HalfPanel): void {
  if (store?.autoDestroy && !store.destroyed && view?.autoDestroyBoundStore !== false) {
    store.destroy();
  }
}
