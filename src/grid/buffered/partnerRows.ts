import { create } from '../../core/class/define';
import type { Model } from '../../data/model/Model';
import type { ItemNode } from '../../view/items';
import type { TableView } from '../view/TableView';
import type { BufferedRenderer } from './BufferedRenderer';

interface State {
  /** Set while a move of the block is this half's own affair. */
  doNotMirror: boolean;
}

export type PartnerRows = typeof partnerRows & State;

/** Keeping both halves of a locked panel at the same rows, of the same heights. */
export const partnerRows = {
  /** Whether the rows are out of sight while the other half goes on. They can't be measured then. */
  isClosed(this: BufferedRenderer): boolean {
    return !!this.disabled || !!this.grid.collapsed;
  },

  /** The renderer of the other half, if that can be seen. */
  getShownPartner(this: BufferedRenderer): BufferedRenderer | null {
    const partner = this.view.lockingPartner?.bufferedRenderer;
    return partner && !partner.isClosed() && partner.grid.isVisible() ? partner : null;
  },

  /** Leaves the other half alone meanwhile. */
  withoutPartner(this: BufferedRenderer, change: () => void): void {
    const { doNotMirror } = this;
    this.doNotMirror = true;
    try {
      change();
    } finally {
      this.doNotMirror = doNotMirror;
    }
  },

  /** Brings the other half to the rows that this one shows, and to their place. */
  leadPartner(this: BufferedRenderer): void {
    const partner = this.getShownPartner();
    const { view, scrollTop, bodyTop } = this;
    const { startIndex, endIndex } = view.all;
    const isTogether =
      !partner ||
      this.isClosed() ||
      (partner.view.all.startIndex === startIndex &&
        partner.view.all.endIndex === endIndex &&
        partner.bodyTop === bodyTop &&
        partner.scrollTop === scrollTop);
    if (!isTogether && view.all.getCount() && partner.view.all.getCount()) {
      partner.viewSize = this.viewSize;
      partner.scrollTop = partner.position = scrollTop;
      this.showPartnerBlock(startIndex, endIndex);
      this.scrollToTop(scrollTop);
    }
  },

  /** The other half shows the records that this one has got. */
  mirrorRows(
    this: BufferedRenderer,
    records: readonly Model[],
    start: number,
    end: number,
    added: readonly ItemNode[],
  ): void {
    const partner = this.getShownPartner();
    if (!partner) {
      return;
    }
    partner.scrollTop = partner.position = this.scrollTop;
    const partnerAdded = partner.onRangeFetched(records, start, end, null, true);
    this.evenOut(partner, added, partnerAdded);
    if (partner.bodyTop !== this.bodyTop) {
      partner.setBodyTop(this.bodyTop);
    }
  },

  showPartnerBlock(this: BufferedRenderer, start: number, end: number): void {
    const partner = this.getShownPartner();
    if (partner) {
      partner.renderRange(start, end, true, true);
      this.evenOut(partner);
      partner.translateBody(partner.view.body, this.bodyTop);
      partner.refreshSize();
    }
  },

  /** Gives rows of both halves equal heights, if the panel wants that or only one half has rows of one height. */
  evenOut(
    this: BufferedRenderer,
    partner: BufferedRenderer,
    rows?: readonly ItemNode[],
    partnerRows?: readonly ItemNode[],
  ): void {
    const { ownerGrid } = this.view;
    const isVariable = !!this.variableRowHeight || !!partner.variableRowHeight;
    const isUneven = !!this.variableRowHeight !== !!partner.variableRowHeight;
    // Where all rows were equally high, the next ones are taken to be so until scrolling has ended.
    const isSynced = ownerGrid.syncRowHeight && (isVariable || ownerGrid.hasUnevenRows);
    if (isSynced || ownerGrid.syncRowHeightOnNextLayout || isUneven) {
      this.syncRowHeights(rows, partnerRows);
      ownerGrid.syncRowHeightOnNextLayout = false;
    }
  },

  /** Gives rows that stand beside each other the height of the higher one: all that are drawn, or pairs from two lists. */
  syncRowHeights(
    this: BufferedRenderer,
    rows?: readonly ItemNode[],
    partnerRows?: readonly ItemNode[],
  ): void {
    const { view } = this;
    const partnerView = view.lockingPartner;
    if (!partnerView) {
      return;
    }
    const arePairs = rows && partnerRows && rows.length === partnerRows.length;
    // Rows that have shown other records before still have the heights of those.
    const reset = (owner: TableView, items: readonly ItemNode[]) =>
      items.map((item) => {
        const synchronizer = create('Dova.grid.locking.RowSynchronizer', owner, item);
        synchronizer.reset();
        return synchronizer;
      });
    const own = reset(view, arePairs ? rows : view.all.slice());
    const others = reset(partnerView, arePairs ? partnerRows : partnerView.all.slice());
    for (const synchronizer of [...own, ...others]) {
      synchronizer.measure();
    }
    const { hasUnevenRows } = view.ownerGrid;
    if (!view.areRowsEven(own, others)) {
      for (let index = 0; index < Math.min(own.length, others.length); index++) {
        own[index].finish(others[index]);
        others[index].finish(own[index]);
      }
    } else if (arePairs) {
      // The other rows may still be.
      view.ownerGrid.hasUnevenRows = hasUnevenRows;
    }
    this.syncRowHeightsFinish();
  },

  syncRowHeightsFinish(this: BufferedRenderer): void {
    const { view } = this;
    const partner = view.lockingPartner?.bufferedRenderer;
    this.bodyHeight = view.body.dom?.offsetHeight;
    if (partner) {
      partner.bodyHeight = this.bodyHeight;
    }
    if (view.componentLayoutCounter) {
      this.measureRowHeight();
      this.refreshSize();
      if (partner && partner.rowHeight !== this.rowHeight) {
        partner.measureRowHeight();
        partner.refreshSize();
      }
    }
  },
};
