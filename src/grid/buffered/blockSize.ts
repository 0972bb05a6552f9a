import type { TableEntry } from '../view/TableLayout';
import type { TableView } from '../view/TableView';
import type { BufferedRenderer } from './BufferedRenderer';
import { type Block, blockFrom } from './blockMath';

interface State {
  /** Height of what can be seen of the rows. */
  viewClientHeight?: number;
  /** The rows' height by the theme, and how many can be seen at most, before the first layout tells. */
  expectedRowHeight?: number;
  expectedRows?: number;
}

export type BlockSize = typeof blockSize & State;

/** How many rows are drawn. */
export const blockSize = {
  /** As many as fill a height, with those that are kept behind and ahead. */
  countFor(this: BufferedRenderer, height: number, rowHeight: number): number {
    return Math.ceil(height / rowHeight) + this.trailingBufferZone + this.leadingBufferZone;
  },

  /** The rows are drawn before the first layout, which would have others drawn if their number were wrong. */
  estimateViewSize(this: BufferedRenderer): void {
    const { view, store } = this;
    if (Object.hasOwn(this, 'viewSize')) {
      return;
    }
    const height = view.componentLayoutCounter ? view.getHeight() : getExpectedHeight(view);
    this.expectedRowHeight ??= getThemeRowHeight();
    if (height) {
      const rowHeight = Object.hasOwn(this, 'rowHeight')
        ? this.rowHeight
        : this.expectedRowHeight || this.rowHeight;
      this.expectedRows = Math.ceil(height / rowHeight);
      this.viewSize = this.countFor(height, rowHeight);
      if (store.isBufferedStore) {
        store.setViewSize(this.viewSize);
      }
    }
  },

  onViewResize(
    this: BufferedRenderer,
    view: TableView,
    _width?: number | null,
    height?: number,
    _oldWidth?: number,
    oldHeight?: number,
  ): void {
    if (oldHeight) {
      this.showUnseenRows();
    }
    if (height && height !== oldHeight) {
      // Read before anything is written.
      this.viewClientHeight =
        (view.lockingPartner ? this.scroller.getClientSize().y : view.el.dom.clientHeight) || height;
      this.refreshSize();
      this.viewSize = this.setViewSize(this.countFor(height, this.rowHeight));
    } else {
      this.refreshSize();
    }
  },

  /** Draws more rows or fewer, as many as the other half of a locked panel. Answers their number. */
  setViewSize(this: BufferedRenderer, wanted: number, fromPartner?: boolean): number {
    const { view, store } = this;
    const { all } = view;
    const partner = view.lockingPartner?.bufferedRenderer;
    let size = wanted;
    if (partner && !fromPartner && partner.view.componentLayoutCounter) {
      if (partner.viewSize > size) {
        size = partner.viewSize;
      } else if (view.componentLayoutCounter) {
        partner.setViewSize(size, true);
      }
    }
    this.viewSize = size;
    if (store.isBufferedStore) {
      store.setViewSize(size);
    }
    if (all.getCount() && all.getCount() !== Math.min(size, store.getCount())) {
      this.scrollTop = this.readScrollTop();
      this.resizeBlock(size);
      if (partner && !fromPartner && partner.view.componentLayoutCounter) {
        this.evenOut(partner);
        // Rows that have come above the others were of different heights until now.
        partner.setBodyTop(this.bodyTop);
      }
    }
    this.refreshSize();
    return size;
  },

  resizeBlock(this: BufferedRenderer, size: number): void {
    const { store } = this;
    const { startIndex, endIndex } = this.view.all;
    const missing = size - (endIndex - startIndex + 1);
    let block: Block;
    if (missing > 0) {
      block = blockFrom(startIndex, size, store.getCount());
    } else {
      // What goes is on the side where there is more to spare.
      const above = this.getFirstVisibleRowIndex() - startIndex;
      const below = endIndex - this.getLastVisibleRowIndex();
      block =
        above > below
          ? { start: startIndex - missing, end: endIndex }
          : { start: startIndex, end: endIndex + missing };
    }
    this.renderRange(block.start, block.end, true, true);
  },

  // ---- Around each layout of the view

  beforeTableLayout(this: BufferedRenderer, ownerContext: TableEntry): void {
    const body: HTMLElement | undefined = this.view.body?.dom;
    if (body && this.variableRowHeight) {
      ownerContext.bodyHeight = body.offsetHeight;
      ownerContext.bodyWidth = body.offsetWidth;
    }
  },

  /** Columns of other widths can have made the rows higher or lower, and another theme or font all of them. */
  afterTableLayout(this: BufferedRenderer, ownerContext: TableEntry): void {
    const { view, store, rowHeight } = this;
    const body: HTMLElement | undefined = view.body?.dom;
    if (!body || !view.all.getCount()) {
      // The headers can be scrolled all the same.
      this.refreshSize();
      return;
    }
    if (!view.componentLayoutCounter) {
      // The first size of the view, which follows, does the rest.
      this.measureRowHeight();
      return;
    }
    const before = ownerContext.bodyHeight;
    const isMeasured = Object.hasOwn(this, 'rowHeight');
    this.measureRowHeight();
    this.refreshSize();
    const { bodyHeight = 0 } = this;
    if (!before && this.rowHeight !== rowHeight) {
      // The block was put where rows of the former height belong.
      this.setBodyTop(view.all.startIndex * this.rowHeight);
    }
    if (before ? bodyHeight !== before : !isMeasured || this.rowHeight !== rowHeight) {
      this.onViewResize(view, null, view.lastBox?.height);
    }
    if (before && bodyHeight < before) {
      const { scrollTop, bodyTop, viewClientHeight = 0 } = this;
      // Behind the last row there is nothing to be seen: the scroller comes back by itself.
      const endsInSight =
        view.all.endIndex < store.getCount() - 1 && bodyTop + bodyHeight < scrollTop + viewClientHeight;
      if (this.viewSize >= store.getCount()) {
        this.setBodyTop(0);
      } else if (bodyTop > scrollTop || endsInSight) {
        this.setBodyTop(Math.max(0, scrollTop - this.trailingBufferZone * this.rowHeight));
      }
      if (this.bodyTop !== bodyTop) {
        this.getShownPartner()?.setBodyTop(this.bodyTop);
      }
    }
    if (this.variableRowHeight) {
      this.fillView();
    }
  },
};

const getThemeRowHeight = (): number =>
  Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue('--w-row-height'));

/** The height that a view will have at most: what its panel was given, or what the element around has. */
function getExpectedHeight(view: TableView): number {
  for (let owner: any = view.ownerCt; owner; owner = owner.ownerCt) {
    const height = owner.lastBox?.height ?? owner.height;
    if (typeof height === 'number') {
      return height;
    }
    if (!owner.ownerCt) {
      return owner.el?.dom.parentElement?.clientHeight ?? 0;
    }
  }
  return 0;
}
