import { isObject } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import type { BufferedRenderer } from './BufferedRenderer';
import { blockFrom } from './blockMath';

/** What `ensureVisible` of the panel takes. */
type Options = Record<string, any>;

interface State {
  /** Grows with each jump to a row, and as the user scrolls: rows that come later for an earlier jump move nothing. */
  jumpId: number;
}

export type ScrollToRow = typeof scrollToRow & State;

/** Bringing a row into view that may not be drawn yet. */
export const scrollToRow = {
  /** Takes a record or an index, and the options of the panel's `ensureVisible`; or `select`, a callback and its scope. */
  scrollTo(this: BufferedRenderer, target: Model | number, ...given: any[]): void {
    const options: Options = isObject(given[0])
      ? (given[0] as Options)
      : { select: given[0], callback: given[1], scope: given[2] };
    const { view, store, grid } = this;
    const jumpId = ++this.jumpId;
    const place = this.findTarget(target);
    if (!place) {
      return;
    }
    const { record, index } = place;
    // A row may still show a record of an earlier load.
    if (record && view.getRow(record)) {
      grid.ensureVisible(record, options);
      this.onViewScroll();
      this.onViewScrollEnd();
      return;
    }
    const { startIndex } = view.all;
    const ahead = Math.floor((this.leadingBufferZone + this.trailingBufferZone) / 2);
    const first = index < startIndex ? index - ahead : index + ahead - this.viewSize + 1;
    const { start, end } = blockFrom(first, this.viewSize, store.getCount());
    store.getRange(start, end, {
      forRender: false,
      fireEvent: false,
      callback: () => {
        if (!this.destroyed && this.store === store && this.jumpId === jumpId) {
          this.showBlockAround(start, end);
          const found = record ?? store.getAt(index);
          if (found && view.getRow(found)) {
            grid.ensureVisible(found, options);
            this.adoptPosition();
          }
        }
      },
    });
  },

  showBlockAround(this: BufferedRenderer, start: number, end: number): void {
    this.teleported = true;
    this.renderRange(start, end, true, true);
    this.translateBody(this.view.body, start * this.rowHeight);
    this.refreshSize();
    const { scroller, scrollHeight, rowHeight } = this;
    if (scroller.constrainScrollRange(scrollHeight) < scrollHeight) {
      // Where the block stands in the document depends on where that is scrolled to.
      this.scrollToTop(Math.round((start + end) / 2) * rowHeight);
    }
    this.showPartnerBlock(start, end);
  },

  /** The panel has scrolled by itself. */
  adoptPosition(this: BufferedRenderer): void {
    this.scrollTop = this.position = this.readScrollTop();
    const partner = this.getShownPartner();
    if (partner) {
      const { scrollTop, rangeOffset, lastY } = this;
      Object.assign(partner, { scrollTop, position: scrollTop, rangeOffset, lastY });
      partner.showBodyAt(partner.bodyTop);
    }
  },

  /** The row of a record or an index: in a closed group, which opens, that of the group's own row otherwise. */
  findTarget(
    this: BufferedRenderer,
    target: Model | number,
  ): { record: Model | undefined; index: number } | null {
    const { view, store } = this;
    const isIndex = typeof target === 'number';
    const clamp = (index: number, count: number) => Math.max(0, Math.min(index, count - 1));
    const feature = store.isFeatureStore ? store.groupingFeature : null;
    if (!feature?.collapsible) {
      const index = isIndex ? clamp(target, store.getCount()) : store.indexOf(target);
      return index < 0 ? null : { record: isIndex ? store.getAt(index) : target, index };
    }
    let record: any = isIndex ? view.store.getAt(clamp(target, view.store.getCount())) : target;
    if (record && !record.isCollapsedPlaceholder && feature.isInCollapsedGroup(record)) {
      const group = feature.getGroup(record);
      if (feature.isExpandingOrCollapsing) {
        record = store.getGroupPlaceholder(group);
      } else {
        feature.expand(group.getGroupKey());
      }
    }
    const index = record ? feature.indexOf(record) : -1;
    return index < 0 ? null : { record, index };
  },
};
