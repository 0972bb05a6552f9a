import type { Model } from '../../data/model/Model';
import type { Operation } from '../../data/operation/Operation';
import { linkedRecords } from '../../view/items';
import { firstShown } from '../../view/viewFocus';
import type { BufferedRenderer } from './BufferedRenderer';
import { blockFrom } from './blockMath';

interface State {
  /** What the open batch of changes means for the block, which is moved once, at the end. */
  pendingChange?: PendingChange | null;
  /**
   * Where the user was when the load that is under way began: its first row drawn, and the scroll position. And whether
   * the rows in sight are to stay there.
   */
  placeBeforeLoad?: { start: number; scrollTop: number; keepsRows: boolean } | null;
}

interface PendingChange {
  /** By how many rows the block has moved. */
  shift: number;
  /** Whether rows in it are others now, and whether it lacks some. */
  isTouched: boolean;
  isShort: boolean;
}

export type StoreChanges = typeof storeChanges & State;

/** What changes of the store mean for the block. */
export const storeChanges = {
  // ---- All records

  /** The store is about to load. Unless the view or the load keeps the place, the first rows are shown then. */
  onBeforeStoreLoad(
    this: BufferedRenderer,
    store: any,
    operation?: Operation & { keepsPlace?: boolean },
  ): void {
    const { view } = this;
    if (view.refreshCounter) {
      const keepsRows = !!operation?.keepsPlace;
      this.placeBeforeLoad ??= { start: view.all.startIndex, scrollTop: this.scrollTop, keepsRows };
      if (keepsRows) {
        // Where they are is known when they have come.
      } else if (store.isTreeStore || view.preserveScrollOnReload) {
        this.nextRefreshStartIndex = view.all.startIndex;
      } else {
        this.nextRefreshStartIndex = 0;
        this.returnToTop();
      }
      this.lastScrollDirection = undefined;
    }
  },

  /** The user may have scrolled meanwhile. After a failure the rows that have stayed are where they were. */
  onStoreLoad(this: BufferedRenderer, store: any, _records: Model[], successful: boolean): void {
    const place = store.isLoading() ? null : this.placeBeforeLoad;
    if (!successful && place?.scrollTop && !this.scrollTop && store.getCount()) {
      this.refreshView(place.start);
      this.scrollToTop(place.scrollTop);
    }
    if (successful && place?.keepsRows && store.isBufferedStore) {
      // It has others draw its rows only after this.
      this.followRowsInSight();
    }
    if (!store.isLoading()) {
      this.placeBeforeLoad = null;
    }
    this.fillView();
  },

  /** Rows have come from a load: moves the block to where those in sight are now, or to the top if none is left. */
  followRowsInSight(this: BufferedRenderer): void {
    const { view, scrollTop, bodyTop, rowHeight } = this;
    const { all, dataSource } = view;
    if (!scrollTop || !all.getCount()) {
      return;
    }
    const first = this.getFirstVisibleRowIndex();
    const drawn = linkedRecords(all.slice(first));
    const record = firstShown(view, drawn);
    if (!record) {
      // Of a long list only those around the former place are here.
      if (!view.preserveScrollOnReload && !dataSource.isBufferedStore) {
        this.nextRefreshStartIndex = 0;
        this.returnToTop();
      }
      return;
    }
    const shift = dataSource.indexOf(record) - first - drawn.findIndex(({ id }) => id === record.id);
    // Where too few rows follow, the block begins further up. What is in sight stays there.
    const { start } = blockFrom(all.startIndex + shift, this.viewSize, dataSource.getCount());
    const moved = start - all.startIndex;
    if (shift || moved) {
      this.refreshSize();
      all.moveBlock(moved);
      this.setBodyTop(start && Math.max(bodyTop + moved * rowHeight, 0));
      this.scrollToTop(Math.max(scrollTop + shift * rowHeight, 0));
    }
  },

  onStoreClear(this: BufferedRenderer): void {
    const { view, store } = this;
    if (view.rendered && !store.destroyed) {
      this.nextRefreshStartIndex = null;
      this.returnToTop();
      view.refresh();
      this.lastScrollDirection = undefined;
    }
  },

  returnToTop(this: BufferedRenderer): void {
    if (this.scrollTop) {
      this.scrollHeight = 0;
      this.translateBody(this.view.body, 0);
      this.scrollToTop(0);
    }
  },

  /** The server has more rows by now, or fewer. */
  onTotalChange(this: BufferedRenderer): void {
    if (this.view.all.getCount() && !this.placeBeforeLoad) {
      this.refreshSize();
      this.scrollTop = this.readScrollTop();
      this.fillView();
    }
  },

  onStoreGroupChange(this: BufferedRenderer): void {
    this.refreshSize();
  },

  // ---- Some of them

  /** Records have come, gone, or taken the places of others. */
  onReplace(
    this: BufferedRenderer,
    _store: any,
    at: number,
    removed: readonly Model[],
    added: readonly Model[],
  ): void {
    const { view, viewSize } = this;
    const { all } = view;
    const rendered = all.getCount();
    this.pendingChange ??= { shift: 0, isTouched: false, isShort: false };
    const { pendingChange } = this;
    const start = all.startIndex + pendingChange.shift;
    const lastChanged = at + removed.length - 1;
    if (rendered >= viewSize && lastChanged < start) {
      pendingChange.shift += added.length - removed.length;
    } else if (at < start + rendered || !rendered) {
      pendingChange.isTouched = true;
      if (at < start && lastChanged < start + rendered) {
        pendingChange.shift += added.length - removed.length;
      }
    } else if (rendered < viewSize) {
      pendingChange.isShort = true;
    }
    if (!view.updateSuspendCounter) {
      this.applyChange();
    }
  },

  /** The changes are made: brings the block up to date. */
  applyChange(this: BufferedRenderer): void {
    const { view, store, pendingChange, viewSize } = this;
    const { all } = view;
    if (!pendingChange || view.destroyed) {
      return;
    }
    this.pendingChange = null;
    const rendered = all.getCount();
    const { shift, isTouched, isShort } = pendingChange;
    if (isTouched) {
      this.refreshView(this.scrollTop ? Math.max(all.startIndex + shift, 0) : 0);
      return;
    }
    // A range that is shorter now would move both.
    const { bodyTop, scrollTop } = this;
    this.refreshSize();
    if (shift) {
      this.shiftBlock(shift, bodyTop, scrollTop);
    } else if (isShort) {
      const end = Math.min(store.getCount(), all.startIndex + viewSize) - 1;
      this.onRangeFetched(null, all.startIndex, end, null, true);
      view.refreshSize(all.getCount() !== rendered);
    }
  },

  /**
   * All changes were above the block: its rows have other indexes now. They keep their place on screen, unless that is
   * the top of the list: who is there waits for what comes.
   */
  shiftBlock(this: BufferedRenderer, shift: number, bodyTop: number, scrollTop: number): void {
    const { view, rowHeight } = this;
    view.all.moveBlock(shift);
    this.setBodyTop(Math.max(bodyTop + shift * rowHeight, 0));
    this.scrollToTop(scrollTop && Math.max(scrollTop + shift * rowHeight, 0));
    // Rows that are hidden can't tell where they end.
    if (shift > 0 && !this.isClosed()) {
      this.withoutPartner(() => this.handleViewScroll(-1));
    }
  },
};
