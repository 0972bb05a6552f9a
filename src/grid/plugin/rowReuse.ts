import type { Model } from '../../data/model/Model';
import type { ItemNode } from '../../view/items';
import type { BufferedRenderer } from './BufferedRenderer';

export type RowReuse = typeof rowReuse;

/** Exchanging the rows that are drawn. */
export const rowReuse = {
  /** Draws records in place of all rows there are. */
  replaceRows(this: BufferedRenderer, records: readonly Model[], start: number): ItemNode[] {
    const { view } = this;
    const reused = view.reuseRows(records, start);
    if (reused) {
      return reused;
    }
    view.clearViewEl(true);
    const added = view.doAdd(records, start);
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

  releaseRows(this: BufferedRenderer): void {},
};
