import { layoutQueue } from '../../component/members/layoutRequests';
import type { TableView } from '../view/TableView';
import type { BufferedRenderer } from './BufferedRenderer';

interface State {
  /** Where the block stands among all rows, and how high it is. */
  bodyTop: number;
  bodyHeight?: number;
  /** Height of all rows together. */
  scrollHeight: number;
  /** The scroll position among all rows. */
  scrollTop: number;
  /** The one at which scrolling was last acted on. */
  position: number;
  /** By how much places among the rows differ from those in the document, which ends where the browser's range does. */
  rangeOffset: number;
  skipNextRefreshSize: boolean;
  /** What the scroller was told last. */
  scrollSize?: { x: number; y: number };
  /** Where the scroller was when its position was last read. */
  lastY?: number;
  /** The element that holds the block, and where it was put. */
  shownBody?: HTMLElement;
  shownTop?: number;
}

export type ScrollRange = typeof scrollRange & State;

/** How far the rows can be scrolled, and where in that range the block stands. */
export const scrollRange = {
  // ---- Heights

  /** Rows whose heights differ now, or no longer do, stand for others in another way. */
  checkVariableRowHeight(this: BufferedRenderer): void {
    const { view } = this;
    const isVariable = view.hasVariableRowHeight();
    if (isVariable !== !!this.variableRowHeight) {
      this.variableRowHeight = isVariable;
      delete (this as Partial<BufferedRenderer>).rowHeight;
      if (view.all.getCount()) {
        this.bodyHeight = view.body.dom.offsetHeight;
        this.measureRowHeight();
        if (!this.variableRowHeight) {
          // Where rows of the former heights have put the block, others belong now.
          this.setBodyTop(view.all.startIndex * this.rowHeight);
        }
      }
      // The other half isn't told when its own columns are the same as before.
      view.lockingPartner?.bufferedRenderer?.checkVariableRowHeight();
    }
  },

  /** Takes the height of the rows that are drawn, if there are any. */
  measureRowHeight(this: BufferedRenderer): void {
    const { all, body } = this.view;
    const count = all.getCount();
    const height = !count
      ? 0
      : this.variableRowHeight
        ? Math.floor((this.bodyHeight ?? body.dom.offsetHeight) / count)
        : (all.first(true) as HTMLElement).offsetHeight;
    // Rows that can't be seen have none.
    if (height) {
      this.rowHeight = height;
    }
  },

  getScrollHeight(this: BufferedRenderer): number {
    const { view, store, bodyTop } = this;
    const { all } = view;
    const count: number = store.getCount();
    if (!Object.hasOwn(this, 'rowHeight')) {
      this.measureRowHeight();
    }
    const { rowHeight, bodyHeight = 0 } = this;
    const rendered = all.getCount();
    if (!this.variableRowHeight || !rendered || !count) {
      this.scrollHeight = Math.floor(count * rowHeight);
    } else if (all.endIndex === count - 1) {
      this.scrollHeight = bodyTop + bodyHeight - 1;
    } else {
      this.scrollHeight =
        Math.floor((count - rendered) * rowHeight) + bodyHeight + bodyTop - all.startIndex * rowHeight;
    }
    return this.scrollHeight;
  },

  /** Measures the rows and gives the scroller the range that they need. */
  refreshSize(this: BufferedRenderer): void {
    const { view } = this;
    const isWaiting = this.isWaiting();
    view.tellRowCount();
    const body: HTMLElement | undefined = view.body?.dom;
    if (this.skipNextRefreshSize || isWaiting || !body || this.isUnmeasurable()) {
      this.skipNextRefreshSize = false;
      return;
    }
    if (this.variableRowHeight) {
      this.bodyHeight = body.offsetHeight;
    }
    const height = this.getScrollHeight();
    if (!this.variableRowHeight) {
      this.bodyHeight = view.all.getCount() * this.rowHeight;
    }
    this.stretchView(view, height);
  },

  /** Whether rows can't be measured yet, since layouts are held back, such as those of components in their cells. */
  isWaiting(): boolean {
    return layoutQueue.layoutSuspendCount > 0 && !!layoutQueue.pendingLayouts;
  },

  /** The first layout measures what it has had drawn. */
  isUnmeasurable(this: BufferedRenderer): boolean {
    return !this.view.componentLayoutCounter && !!this.view.isLayoutBeginning;
  },

  stretchView(this: BufferedRenderer, view: TableView, height: number): void {
    if (this.scrollTop > height) {
      this.scrollToTop(Math.max(height - (this.viewClientHeight ?? 0), 0));
    }
    if (this.bodyTop > height) {
      this.translateBody(view.body, this.position);
    }
    this.refreshScroller(view, height);
  },

  refreshScroller(this: BufferedRenderer, view: TableView, height: number): void {
    const { scrollSize } = this;
    const x = view.headerCt.getTableWidth();
    const y = view.lockingPartner ? 0 : height;
    if (scrollSize?.x !== x || scrollSize.y !== y) {
      this.scrollSize = { x, y };
      view.getScrollable().setSize({ x, y });
    }
    this.refreshLockingScroller(height);
  },

  /** Tells the scroller of both halves, unless this one can't be seen or has no columns to draw rows for. */
  refreshLockingScroller(this: BufferedRenderer, height: number): void {
    const { view, scroller, bodyTop, bodyHeight = 0 } = this;
    const { grid, all, lockingPartner } = view;
    const knowsRows = all.getCount() > 0 || !lockingPartner?.all.getCount();
    if (lockingPartner && knowsRows && grid.isVisible() && !grid.collapsed) {
      // A half whose rows had too little room could be scrolled without the other one.
      const y = this.variableRowHeight ? Math.max(height, bodyTop + bodyHeight) : height;
      if (scroller.getSize().y !== y) {
        scroller.setSize({ x: 0, y });
      }
    }
  },

  onViewBoxReady(this: BufferedRenderer, view: TableView): void {
    this.scroller.getElement()?.addCls(this.scrollerCls);
    this.refreshScroller(view, this.scrollHeight);
  },

  // ---- Places

  /** Puts the block where its first row belongs. */
  setBodyTop(this: BufferedRenderer, top: number): void {
    const { view } = this;
    const body: HTMLElement | undefined = view.body?.dom;
    if (!body) {
      return;
    }
    this.translateBody(view.body, top);
    if (this.variableRowHeight) {
      this.bodyHeight = body.offsetHeight;
      this.stretchView(view, this.getScrollHeight());
    } else {
      this.bodyHeight = view.all.getCount() * this.rowHeight;
    }
  },

  translateBody(this: BufferedRenderer, _body: any, top: number): void {
    this.bodyTop = top;
    this.showBodyAt(top);
  },

  showBodyAt(this: BufferedRenderer, top: number): void {
    const body: HTMLElement | undefined = this.view.body?.dom;
    const shownTop = top - this.rangeOffset;
    if (body && (body !== this.shownBody || shownTop !== this.shownTop)) {
      this.shownBody = body;
      this.shownTop = shownTop;
      body.style.transform = shownTop ? `translateY(${shownTop}px)` : '';
    }
  },

  /**
   * Shows the block where it belongs. As long as the rows that belong into the view aren't here it stays in sight, at
   * the edge that it would leave by.
   */
  keepInSight(this: BufferedRenderer): void {
    const { view, store, scrollTop, bodyTop, bodyHeight = 0, viewClientHeight = 0 } = this;
    const { startIndex, endIndex } = view.all;
    const latest = scrollTop + viewClientHeight - bodyHeight;
    let top = bodyTop;
    if (bodyHeight >= viewClientHeight) {
      if (top < latest && endIndex < store.getCount() - 1) {
        top = latest;
      } else if (top > scrollTop && startIndex) {
        top = scrollTop;
      }
    }
    this.showBodyAt(top);
  },

  // ---- The scroller's position

  /** Reads it. When there are more rows than the browser has room for, far moves count for all the more. */
  readScrollTop(this: BufferedRenderer): number {
    const { scroller, scrollHeight, viewClientHeight = 0 } = this;
    const y = scroller.getPosition().y;
    const range = scroller.constrainScrollRange(scrollHeight);
    if (range >= scrollHeight) {
      this.rangeOffset = 0;
    } else {
      const isFar = Math.abs(y - (this.lastY ?? 0)) > 2 * viewClientHeight;
      const last = range - viewClientHeight;
      if (isFar || y <= 0 || y >= last - 1) {
        this.rangeOffset = Math.round(Math.min(y / last, 1) * (scrollHeight - viewClientHeight) - y);
      }
    }
    this.lastY = y;
    return y + this.rangeOffset;
  },

  /** Scrolls to a place among the rows. That isn't taken for scrolling by the user. */
  scrollToTop(this: BufferedRenderer, top: number): void {
    const { scroller, scrollHeight, viewClientHeight = 0 } = this;
    this.scrollTop = this.position = top;
    this.showUnseenRows();
    const range = scroller.constrainScrollRange(scrollHeight);
    const y =
      range < scrollHeight
        ? Math.round((top * (range - viewClientHeight)) / (scrollHeight - viewClientHeight))
        : top;
    this.lastY = y;
    this.rangeOffset = top - y;
    scroller.scrollTo(null, y);
    this.showBodyAt(this.bodyTop);
  },

  /**
   * After small moves in a range that is too long, puts the scroll bar where the rows are among all others. A move that
   * is still to be told must not be undone by that.
   */
  centerRange(this: BufferedRenderer): void {
    if (this.rangeOffset && this.scroller.updateDomScrollPosition().y === this.lastY) {
      this.scrollToTop(this.scrollTop);
    }
  },
};
