import { getDoc } from '../../dom/lookups';
import type { ItemNode } from '../../view/items';
import type { BufferedRenderer } from './BufferedRenderer';
import { blockAround, covers, findFirst } from './blockMath';

interface State {
  /** 1 down, -1 up; nothing when the store has other records since. */
  lastScrollDirection?: number;
  /** The block is out of sight, so that its rows tell nothing about where others stand. */
  teleported: boolean;
  /** Whether rows hear nothing of the pointer while they move under it, unless a button was pressed on one. */
  needsPointerEventsFix: boolean;
  preservePointerEvents: boolean;
}

export type ScrollHandling = typeof scrollHandling & State;

/** Pixels that the user scrolls before the block is looked at again. */
const leastDistance = 20;

/** What the user's scrolling means for the block. */
export const scrollHandling = {
  onViewScroll(this: BufferedRenderer): void {
    const { view, store } = this;
    this.scrollTop = this.readScrollTop();
    if (!view.body?.dom || !store) {
      return;
    }
    const distance = this.scrollTop - this.position;
    // The other half of a locked panel may have brought this one here.
    this.hasJumped &&= !distance;
    const direction = distance > 0 ? 1 : -1;
    this.jumpId += distance ? 1 : 0;
    const isOff = this.isClosed() || store.isLoading();
    if (!isOff && distance && store.getCount() >= this.viewSize) {
      if (Math.abs(distance) >= leastDistance || direction !== this.lastScrollDirection) {
        this.lastScrollDirection = direction;
        this.handleViewScroll(direction, distance);
      }
    }
    if (this.hasJumped) {
      this.hideUnseenRows();
    } else {
      this.showUnseenRows();
    }
    this.keepInSight();
    if (this.needsPointerEventsFix && !this.preservePointerEvents && !this.hasJumped) {
      view.body.dom.style.pointerEvents = 'none';
    }
  },

  onViewScrollEnd(this: BufferedRenderer): void {
    const body: HTMLElement | undefined = this.view.body?.dom;
    if (body && this.needsPointerEventsFix) {
      body.style.pointerEvents = '';
    }
    this.centerRange();
  },

  /** Something may be dragged from the row: that needs the pointer while the rows scroll, those of the other half too. */
  onViewItemMouseDown(this: BufferedRenderer): void {
    if (this.needsPointerEventsFix) {
      this.setPreservePointerEvents(true);
      this.view.mon(getDoc(), 'mouseup', this.onDocumentMouseUp, this, { single: true });
    }
  },

  onDocumentMouseUp(this: BufferedRenderer): void {
    this.setPreservePointerEvents(false);
  },

  setPreservePointerEvents(this: BufferedRenderer, preserve: boolean): void {
    this.preservePointerEvents = preserve;
    const partner = this.getShownPartner();
    if (partner) {
      partner.preservePointerEvents = preserve;
    }
  },

  /** Draws other rows if the visible ones come near to the edge that the user scrolls to. Answers whether it does. */
  handleViewScroll(this: BufferedRenderer, direction: number, distance = 0): boolean {
    const { view, store, viewSize, trailingBufferZone, rowHeight } = this;
    const { startIndex, endIndex } = view.all;
    const count: number = store.getCount();
    const block = { start: startIndex, end: endIndex };
    const visible = { start: this.getFirstVisibleRowIndex(), end: this.getLastVisibleRowIndex() };
    const isClose =
      direction < 0
        ? startIndex > 0 && this.topOfViewCloseToEdge()
        : endIndex < count - 1 && this.bottomOfViewCloseToEdge();
    if (isClose || this.teleported || !covers(block, visible, count)) {
      const rowsMoved = Math.floor(distance / rowHeight);
      const next = blockAround(direction, { count, viewSize, block, visible, trailingBufferZone, rowsMoved });
      if (this.variableRowHeight && direction > 0 && next.end === endIndex && endIndex < count - 1) {
        next.start++;
        next.end++;
      }
      if (next.start !== startIndex || next.end !== endIndex) {
        this.renderRange(next.start, next.end);
        return true;
      }
    }
    this.position = this.scrollTop;
    // What may be on its way isn't needed any more.
    this.loadId++;
    return false;
  },

  /** After changes that weren't scrolling: draws the rows that belong into the view, if they aren't. */
  fillView(this: BufferedRenderer): void {
    const { view, store } = this;
    const { startIndex: start, endIndex: end } = view.all;
    const visible = { start: this.getFirstVisibleRowIndex(), end: this.getLastVisibleRowIndex() };
    // Rows that are hidden can't tell where they stand. The layout that shows them comes back to this.
    const canTell = view.all.getCount() && (!this.variableRowHeight || view.body.dom.offsetHeight);
    if (canTell && !covers({ start, end }, visible, store.getCount())) {
      this.handleViewScroll(start > visible.start ? -1 : 1);
    }
    this.keepInSight();
  },

  topOfViewCloseToEdge(this: BufferedRenderer): boolean {
    const { numFromEdge, rowHeight, scrollTop } = this;
    return this.variableRowHeight
      ? this.bodyTop > scrollTop - numFromEdge * rowHeight
      : this.getFirstVisibleRowIndex() - this.view.all.startIndex < numFromEdge;
  },

  bottomOfViewCloseToEdge(this: BufferedRenderer): boolean {
    const { view, numFromEdge, rowHeight, scrollTop, bodyTop, bodyHeight = 0, viewClientHeight = 0 } = this;
    return this.variableRowHeight
      ? bodyTop + bodyHeight < scrollTop + viewClientHeight + numFromEdge * rowHeight
      : view.all.endIndex - this.getLastVisibleRowIndex() < numFromEdge;
  },

  // ---- Which rows can be seen

  /** Whether the block tells where rows stand: they differ in height, and some of them can be seen. */
  canAskRows(this: BufferedRenderer): boolean {
    const { view, scrollTop, bodyTop, bodyHeight = 0, viewClientHeight = 0 } = this;
    if (!this.variableRowHeight || !view.all.getCount()) {
      return false;
    }
    const isOutOfSight = bodyTop > scrollTop + viewClientHeight || bodyTop + bodyHeight < scrollTop;
    this.teleported ||= isOutOfSight;
    return !isOutOfSight;
  },

  /** How many rows lie between an edge of the block and the visible ones, as long as nothing has moved. */
  guessDistance(this: BufferedRenderer, direction: number): number {
    const { startIndex, endIndex } = this.view.all;
    const isAhead = this.lastScrollDirection === direction;
    const zone = isAhead ? this.leadingBufferZone : this.trailingBufferZone;
    return Math.min(this.numFromEdge + zone, Math.floor((endIndex - startIndex) / 2));
  },

  getFirstVisibleRowIndex(this: BufferedRenderer): number {
    const { scrollTop, bodyTop, rowHeight } = this;
    const { startIndex, endIndex, elements } = this.view.all;
    if (!this.canAskRows()) {
      return Math.floor(scrollTop / rowHeight);
    }
    return findFirst(startIndex, endIndex, startIndex + this.guessDistance(-1), (index) => {
      const { offsetTop, offsetHeight } = elements[index] as ItemNode;
      return bodyTop + offsetTop + offsetHeight > scrollTop;
    });
  },

  getLastVisibleRowIndex(this: BufferedRenderer): number {
    const { scrollTop, bodyTop, rowHeight, viewClientHeight = 0 } = this;
    const { startIndex, endIndex, elements } = this.view.all;
    if (!this.canAskRows()) {
      return this.getFirstVisibleRowIndex() + Math.ceil(viewClientHeight / rowHeight);
    }
    const behind = findFirst(startIndex, endIndex, endIndex - this.guessDistance(1), (index) => {
      const { offsetTop } = elements[index] as ItemNode;
      return bodyTop + offsetTop >= scrollTop + viewClientHeight;
    });
    return behind > endIndex && bodyTop + (this.bodyHeight ?? 0) < scrollTop + viewClientHeight
      ? this.getFirstVisibleRowIndex() + Math.ceil(viewClientHeight / rowHeight)
      : behind - 1;
  },
};
