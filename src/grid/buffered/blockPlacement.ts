import { DelayedTask } from '../../core/DelayedTask';
import type { Model } from '../../data/model/Model';
import type { ItemNode } from '../../view/items';
import type { BufferedRenderer } from './BufferedRenderer';

interface State {
  /** Number of the last request for rows. */
  loadId: number;
  /** The rows that the last request is for, until they come. */
  awaitedRows?: AwaitedRows | null;
  /** Whether all rows have been exchanged since the user scrolled last. */
  hasJumped?: boolean;
}

interface AwaitedRows {
  start: number;
  end: number;
  loadId: number;
  /** Whether they have been asked for before, in vain. */
  isRetry: boolean;
}

export type BlockPlacement = typeof blockPlacement & State;

/** Getting other rows, and putting them in the place of those that are drawn. */
export const blockPlacement = {
  /** Draws the rows from one index to another: now, if they are here. */
  renderRange(
    this: BufferedRenderer,
    start: number,
    end: number,
    isSynchronous?: boolean,
    noMirror?: boolean,
  ): void {
    const { view, store } = this;
    if (start === view.all.startIndex && end === view.all.endIndex) {
      return;
    }
    if (!store.rangeCached(start, end, false)) {
      this.attemptLoad(start, end, this.scrollTop);
      return;
    }
    this.cancelLoad();
    if (this.synchronousRender || isSynchronous) {
      this.onRangeFetched(null, start, end, null, noMirror);
    } else {
      this.renderTask ??= new DelayedTask(this.onRangeFetched, this, null, false);
      this.renderTask.delay(1, null, null, [null, start, end, null, noMirror]);
    }
  },

  // ---- Rows that have to be loaded

  /** Asks for rows once the user has stopped scrolling. */
  attemptLoad(this: BufferedRenderer, start: number, end: number, scrollTop: number, isRetry = false): void {
    if (this.scrollToLoadBuffer) {
      this.loadTask ??= new DelayedTask(this.doAttemptLoad, this);
      this.loadTask.delay(this.scrollToLoadBuffer, null, null, [start, end, scrollTop, isRetry]);
    } else {
      this.doAttemptLoad(start, end, scrollTop, isRetry);
    }
  },

  cancelLoad(this: BufferedRenderer): void {
    this.loadTask?.cancel();
  },

  doAttemptLoad(
    this: BufferedRenderer,
    start: number,
    end: number,
    scrollTop: number,
    isRetry = false,
  ): void {
    if (this.destroyed || !this.store) {
      return;
    }
    const loadId = ++this.loadId;
    this.awaitedRows = { start, end, loadId, isRetry };
    this.store.getRange(start, end, {
      loadId,
      forRender: false,
      fireEvent: false,
      callback: (records: Model[], first: number, last: number, options: any) => {
        // If the user has scrolled on, other rows have been asked for, or none are needed.
        if (!this.destroyed && options.loadId === this.loadId && this.scrollTop === scrollTop) {
          this.awaitedRows = null;
          this.onRangeFetched(records, first, last, options);
        }
      },
    });
  },

  /**
   * The server has answered a page. One that the view waits for and that has failed is asked for once more; then the
   * scroll bar goes back to the rows there are, which would stand in the place of others.
   */
  onStorePrefetch(
    this: BufferedRenderer,
    store: any,
    _records: Model[],
    successful: boolean,
    operation: any,
  ): void {
    const { awaitedRows: rows, view } = this;
    if (successful || !rows || rows.loadId !== this.loadId) {
      return;
    }
    const page: number = operation.getPage();
    if (page < store.getPageFromRecordIndex(rows.start) || page > store.getPageFromRecordIndex(rows.end)) {
      return;
    }
    this.awaitedRows = null;
    if (!rows.isRetry) {
      this.attemptLoad(rows.start, rows.end, this.scrollTop, true);
    } else if (view.all.getCount()) {
      this.loadId++;
      const latest = this.bodyTop + (this.bodyHeight ?? 0) - (this.viewClientHeight ?? 0);
      this.scrollToTop(Math.max(Math.min(Math.max(this.scrollTop, this.bodyTop), latest), 0));
    }
  },

  // ---- Placing them

  /** Has the view show the rows from `start` to `end`, of which the drawn ones stay. Answers the new elements. */
  onRangeFetched(
    this: BufferedRenderer,
    given: readonly Model[] | null | undefined,
    start: number,
    end: number,
    _options?: any,
    noMirror?: boolean,
  ): ItemNode[] {
    const { view, store } = this;
    if (!view || view.destroyed || !store) {
      return [];
    }
    if (given && !noMirror) {
      this.scrollTop = this.readScrollTop();
    }
    const records: readonly Model[] = given ?? store.getRange(start, end, { forRender: false });
    if (!records.length) {
      return [];
    }
    const { all } = view;
    const layouts = view.componentLayoutCounter;
    const { bodyHeight } = this;
    const going = this.teleported ? undefined : [...all.slice(0, start), ...all.slice(end + 1)];
    return view.changeRows(() => {
      const { top, added } = this.exchangeRows(records, start);
      if (view.destroyed) {
        return added;
      }
      this.position = this.scrollTop;
      if (view.positionBody) {
        this.setBodyTop(Math.max(0, Math.floor(top)));
      }
      if (added.length && !noMirror && !this.doNotMirror) {
        this.mirrorRows(records, start, end, added);
      }
      const isOther = this.variableRowHeight && this.bodyHeight !== bodyHeight;
      if (isOther && view.componentLayoutCounter === layouts) {
        this.measureRowHeight();
        this.refreshSize();
      }
      return added;
    }, going);
  },

  /** Draws the records from an index on. Answers the elements that are new, and where the block has to stand. */
  exchangeRows(
    this: BufferedRenderer,
    records: readonly Model[],
    start: number,
  ): { top: number; added: ItemNode[] } {
    const { view, bodyTop, variableRowHeight } = this;
    const { all } = view;
    const end = start + records.length - 1;
    const { startIndex, endIndex } = all;
    const isJump = this.teleported || start > endIndex || end < startIndex;
    this.teleported = false;
    if (isJump) {
      const added = this.replaceRows(records, start);
      this.hasJumped = true;
      return { top: variableRowHeight ? this.getTopAfterJump() : start * this.rowHeight, added };
    }
    // A row that stays tells how far the block has to move.
    const anchor = all.elements[Math.max(start, startIndex)] as ItemNode;
    const before = variableRowHeight ? anchor.offsetTop : 0;
    const added = this.shiftRows(records, start);
    if (!variableRowHeight) {
      return { top: start * this.rowHeight, added };
    }
    const top = bodyTop + before - anchor.offsetTop;
    return { top: this.correctTop(top, start), added };
  },

  /** Where rows of varying height stand after a jump: the one that can be expected there is the first visible one. */
  getTopAfterJump(this: BufferedRenderer): number {
    const { view, store, scrollTop, rowHeight, viewClientHeight = 0 } = this;
    const { startIndex, endIndex, elements } = view.all;
    const height: number = view.body.dom.offsetHeight;
    if (!startIndex) {
      return 0;
    }
    if (endIndex === store.getCount() - 1 && scrollTop + viewClientHeight >= this.scrollHeight - 1) {
      return scrollTop + viewClientHeight - height;
    }
    const first = Math.min(Math.max(Math.floor(scrollTop / rowHeight), startIndex), endIndex);
    return Math.max(scrollTop - (elements[first] as ItemNode).offsetTop, 0);
  },

  /** What was estimated shows when the first row comes: then the rows keep their place on screen, and the range moves. */
  correctTop(this: BufferedRenderer, top: number, start: number): number {
    if (!start && top) {
      this.scrollToTop(Math.max(this.scrollTop - top, 0));
      return 0;
    }
    if (start && top < 0) {
      const shift = start * this.rowHeight;
      this.scrollToTop(this.scrollTop + shift);
      return top + shift;
    }
    return top;
  },
};
