import type { Model } from '../../data/model/Model';
import type { TableView } from '../view/TableView';
import type { BufferedRenderer } from './BufferedRenderer';
import { type Block, blockFrom } from './blockMath';

interface State {
  /** The first row of the next refresh. */
  nextRefreshStartIndex?: number | null;
  refreshing: boolean;
}

export type BlockRefresh = typeof blockRefresh & State;

/** Drawing the whole block anew. */
export const blockRefresh = {
  /** The records for a refresh by the view itself. */
  getViewRange(this: BufferedRenderer): Model[] {
    const { view, store } = this;
    const { all } = view;
    const count: number = store.getCount();
    this.estimateViewSize();
    if (!count || !store.data.getCount()) {
      return [];
    }
    const partnerBlock = this.getPartnerBlock();
    let start: number = partnerBlock?.start ?? all.startIndex;
    if (!all.getCount() && !partnerBlock && store.isBufferedStore) {
      start = ((store.currentPage || 1) - 1) * (store.pageSize || 1);
      store.currentPage = 1;
    }
    const block = blockFrom(start, this.viewSize || store.defaultViewSize, count);
    if (all.getCount()) {
      all.moveBlock(block.start - all.startIndex);
    } else {
      all.startIndex = block.start;
    }
    return store.getRange(block.start, block.end, { forRender: false });
  },

  /** The rows that the other half of a locked panel shows, for one that has none. */
  getPartnerBlock(this: BufferedRenderer): Block | null {
    const { all, lockingPartner } = this.view;
    return !all.getCount() && lockingPartner?.all.getCount()
      ? { start: lockingPartner.all.startIndex, end: lockingPartner.all.endIndex }
      : null;
  },

  /** Draws the rows anew: from an index on, or where the block stands. */
  refreshView(this: BufferedRenderer, startIndex?: number): void {
    const { view, store } = this;
    const count: number = store.getCount();
    this.estimateViewSize();
    if (!count) {
      this.doRefreshView([], 0);
      return;
    }
    if (startIndex === undefined && this.nextRefreshStartIndex == null && this.placeBeforeLoad?.keepsRows) {
      this.followRowsInSight();
    }
    const start =
      startIndex ?? this.getPartnerBlock()?.start ?? this.nextRefreshStartIndex ?? view.all.startIndex;
    this.nextRefreshStartIndex = null;
    const block = blockFrom(start, this.viewSize, count);
    store.getRange(block.start, block.end, {
      forRender: false,
      fireEvent: false,
      callback: (records: Model[], first: number) => {
        if (!this.destroyed && this.store === store) {
          this.doRefreshView(records, first);
        }
      },
    });
  },

  doRefreshView(this: BufferedRenderer, records: readonly Model[], start: number): void {
    const { view } = this;
    this.refreshing = view.refreshing = true;
    try {
      if (!view.refreshCounter || !view.frameNodes) {
        // Nothing is there yet, or a renderer has kept it from being drawn.
        view.refresh();
        return;
      }
      if (view.hasListeners.beforerefresh && view.fireEvent('beforerefresh', view) === false) {
        return;
      }
      view.changeRows(() => this.redrawBlock(records, start));
      if (!view.destroyed) {
        view.headerCt.setSortState();
      }
    } finally {
      this.refreshing = view.refreshing = false;
    }
  },

  redrawBlock(this: BufferedRenderer, records: readonly Model[], start: number): void {
    const { view } = this;
    const { all } = view;
    const former = { start: all.startIndex, end: all.endIndex };
    const isMeasured = Object.hasOwn(this, 'rowHeight');
    const hasRows = records.length > 0 && view.getGridColumns().length > 0;
    view.refreshCounter++;
    if (hasRows) {
      this.replaceRows(records, start);
    } else {
      view.clearViewEl(true);
      view.refreshNeeded = false;
      if (!records.length) {
        view.addEmptyText();
      }
    }
    if (view.destroyed) {
      return;
    }
    this.checkVariableRowHeight();
    this.refreshSize();
    const partner = hasRows ? this.getShownPartner() : null;
    if (partner?.view.all.getCount() && partner.view.all.startIndex === start) {
      // This half may have been hidden while the other one was scrolled.
      this.scrollTop = this.position = partner.scrollTop;
      this.setBodyTop(partner.bodyTop);
    } else if (start !== former.start || !hasRows) {
      this.moveWithRows(former);
    } else {
      this.showBodyAt(this.bodyTop);
    }
    if (!isMeasured) {
      this.onViewResize(view, null, view.lastBox?.height);
    }
    view.refreshSize(this.isWaiting() || this.isOverflowing() !== !!view.componentLayout.overflows);
    view.fireItemMutationEvent('refresh', view, records);
    if (!view.destroyed) {
      this.fillView();
    }
  },

  /** Whether the rows need a scroll bar, which takes room from the columns. */
  isOverflowing(this: BufferedRenderer): boolean {
    return this.view.all.getCount() > 0 && this.scrollHeight > (this.viewClientHeight ?? 0);
  },

  /** After a refresh from another row on, puts the block and the scroll position where the same rows stay in sight. */
  moveWithRows(this: BufferedRenderer, former: Block): void {
    const { bodyTop, scrollTop, rowHeight } = this;
    const { startIndex, elements } = this.view.all;
    const first = elements[former.start];
    let top = 0;
    let position = 0;
    if (first || elements[former.end]) {
      const shift =
        first && this.variableRowHeight ? -first.offsetTop : (startIndex - former.start) * rowHeight;
      top = Math.max(bodyTop + shift, 0);
      position = top && Math.max(scrollTop + shift, 0);
      if (!startIndex && top) {
        // What was estimated shows when the first row comes.
        position = Math.max(position - top, 0);
        top = 0;
      }
    } else if (startIndex) {
      top = startIndex * rowHeight;
      position = top + rowHeight * (top < bodyTop ? this.leadingBufferZone : this.trailingBufferZone);
    }
    this.setBodyTop(top);
    this.scrollToTop(position);
  },

  /** After each refresh. The first layout measures what was drawn before it. */
  onViewRefresh(this: BufferedRenderer, view: TableView, records?: Model[]): void {
    const { all } = view;
    this.checkVariableRowHeight();
    if (!view.componentLayoutCounter) {
      // Rows are measured to be as high as those beside them.
      const isMeasured = !!view.lockingPartner && !!view.ownerGrid.syncRowHeight;
      if (this.store.getCount() > all.getCount() && !isMeasured) {
        this.hideUnseenRows((this.expectedRows ?? 0) * this.rowHeight);
      }
      return;
    }
    if (this.refreshing) {
      return;
    }
    this.refreshSize();
    if (this.scrollTop !== this.readScrollTop()) {
      this.onViewScroll();
      this.onViewScrollEnd();
      return;
    }
    this.setBodyTop(this.variableRowHeight ? this.bodyTop : all.startIndex * this.rowHeight);
    const height = view.lastBox?.height;
    if (height && all.getCount()) {
      this.onViewResize(view, null, height);
      if (records && records.length !== all.getCount()) {
        const range = this.store.getRange(all.startIndex, all.endIndex, { forRender: false });
        records.splice(0, records.length, ...range);
      }
      this.fillView();
    }
  },
};
