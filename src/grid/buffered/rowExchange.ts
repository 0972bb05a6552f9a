import type { Model } from '../../data/model/Model';
import { getActiveElement } from '../../dom/elementTabOrder';
import type { ItemNode } from '../../view/items';
import type { BufferedRenderer } from './BufferedRenderer';

interface State {
  /** While rows are left out of the layout: the request for the frame that has them again, and the height they have. */
  unseenRequest?: number | null;
  unseenHeight?: number;
}

export type RowExchange = typeof rowExchange & State;

/** Exchanging the rows that are drawn. */
export const rowExchange = {
  /** Draws records in place of all rows there are. */
  replaceRows(this: BufferedRenderer, records: readonly Model[], start: number): ItemNode[] {
    const { view } = this;
    const reused = view.reuseRows(records, start);
    if (reused) {
      return reused;
    }
    view.clearViewEl(true);
    const added = view.doAdd(records, start);
    // Listeners that can put nothing into rows out of sight want another one.
    view.refreshNeeded = false;
    view.fireItemMutationEvent('itemadd', records, start, added, view);
    return added;
  },

  /** Draws records in place of others, some of which they share with the rows there are. */
  shiftRows(this: BufferedRenderer, records: readonly Model[], start: number): ItemNode[] {
    const { all } = this.view;
    const { startIndex, endIndex } = all;
    const end = start + records.length - 1;
    const [above, below] = [Math.max(start - startIndex, 0), Math.max(endIndex - end, 0)];
    const behind = records.slice(Math.max(endIndex + 1 - start, 0));
    const inFront = records.slice(0, Math.max(startIndex - start, 0));
    const added: ItemNode[] = [];
    if (above || behind.length) {
      added.push(...all.scroll(behind, 1, above));
    }
    if (below || inFront.length) {
      added.unshift(...all.scroll(inFront, -1, below));
    }
    return added;
  },

  /**
   * Leaves the rows that can't be seen out of the layout and the painting of the next frame, which show a jump twice as
   * soon. Their height is known.
   */
  hideUnseenRows(this: BufferedRenderer, expectedHeight?: number): void {
    const { view, scrollTop, rowHeight, viewClientHeight } = this;
    const height = expectedHeight ?? viewClientHeight;
    const { startIndex, endIndex, elements } = view.all;
    if (this.variableRowHeight || !height || !view.isFlat()) {
      return;
    }
    if (rowHeight !== (this.unseenHeight ?? this.expectedRowHeight) && !expectedHeight) {
      this.unseenHeight = rowHeight;
      view.el.dom.style.setProperty('--w-measured-row-height', `${rowHeight}px`);
    }
    const first = Math.floor(scrollTop / rowHeight);
    const last = Math.ceil((scrollTop + height) / rowHeight);
    // What isn't laid out can't keep the focus.
    const focused = getActiveElement();
    for (let index = startIndex; index <= endIndex; index++) {
      const item = elements[index];
      const isUnseen = (index < first || index >= last) && !item?.contains(focused);
      item?.classList.toggle(view.unseenItemCls, isUnseen);
    }
    cancelAnimationFrame(this.unseenRequest ?? 0);
    // The first callback still belongs to the frame at hand.
    this.unseenRequest = requestAnimationFrame(() => {
      this.unseenRequest = requestAnimationFrame(() => this.showUnseenRows());
    });
  },

  /** Ends that at once, for whoever scrolls to one of the rows, measures or focuses it. */
  showUnseenRows(this: BufferedRenderer): void {
    if (this.unseenRequest) {
      cancelAnimationFrame(this.unseenRequest);
      this.unseenRequest = null;
      for (const { classList } of this.view.all.slice()) {
        classList.remove(this.view.unseenItemCls);
      }
    }
  },
};
