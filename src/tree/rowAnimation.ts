import type { TreeNode } from '../data/tree/types';
import type { DovaElement } from '../dom/DovaElement';
import { get } from '../dom/lookups';
import type { Anim } from '../fx/Anim';
import type { ItemNode } from '../view/items';
import type { TreeView } from './TreeView';

/** The rows below a node on their way in or out. */
export interface RowSlide {
  /** The node, and its row. */
  record: TreeNode;
  node: HTMLElement;
  /** Stands behind that row and holds the ones that move. */
  el: DovaElement;
  expanding: boolean;
  animation?: Anim;
}

interface State {
  /** By the `internalId` of the node. */
  animWraps: Record<string, RowSlide>;
}

export type RowAnimation = typeof rowAnimation & State;

/** The rows that stand for what is below a node, in a view that has just drawn them. */
function rowsBelow(row: HTMLElement, node: TreeNode): ItemNode[] {
  const rows: ItemNode[] = [];
  let next = row.nextElementSibling as ItemNode | null;
  while (next && (next._dovaRecord?.data.depth ?? 0) > node.data.depth) {
    rows.push(next);
    next = next.nextElementSibling as ItemNode | null;
  }
  return rows;
}

/** Copies of rows that are about to go, as many as can be seen. */
export function pictureRows(rows: readonly (HTMLElement | null)[]): HTMLElement[] {
  const pictures: HTMLElement[] = [];
  let height = 0;
  for (const row of rows) {
    if (row && height < window.innerHeight) {
      height += row.offsetHeight;
      const picture = row.cloneNode(true) as HTMLElement;
      for (const each of [picture, ...picture.querySelectorAll('[id]')]) {
        each.removeAttribute('id');
      }
      pictures.push(picture);
    }
  }
  return pictures;
}

/** Lets the rows of nodes that open and close slide. */
export const rowAnimation = {
  /** Whether the rows below a node are sliding. */
  isAnimating(this: TreeView, node: TreeNode): boolean {
    return node.internalId in this.animWraps;
  },

  /** Whether rows slide at all. */
  slidesRows(this: TreeView): boolean {
    return (this as Record<string, any>).animate === true && !this.bufferedRenderer;
  },

  /** The row of a node whose rows can slide: it has to be seen. */
  getSlidingRow(this: TreeView, node: TreeNode): HTMLElement | null {
    const row = this.slidesRows() ? this.getNode(node) : null;
    return row?.offsetHeight ? row : null;
  },

  /** The rows are there already. They keep their height for the layout that makes room for them. */
  slideIn(this: TreeView, node: TreeNode): void {
    const row = this.getSlidingRow(node);
    const rows = row ? rowsBelow(row, node) : [];
    if (row && rows.length) {
      this.startSlide(node, row, rows, this.expandDuration);
    }
  },

  startSlide(
    this: TreeView,
    record: TreeNode,
    node: HTMLElement,
    rows: readonly HTMLElement[],
    duration: number,
  ): void {
    const wrap = document.createElement('div');
    const expanding = record.isExpanded();
    wrap.className = this.nodeAnimWrapCls;
    wrap.setAttribute('role', 'presentation');
    node.after(wrap);
    wrap.append(...rows);
    const el = get(wrap);
    const slide: RowSlide = { record, node, el, expanding };
    const height = wrap.offsetHeight;
    this.animWraps[record.internalId] = slide;
    slide.animation = el.addAnimation({
      from: { height: expanding ? 0 : height },
      to: { height: expanding ? height : 0 },
      duration,
      // From the next frame on, when the layout is done.
      delay: 0.01,
      callback: () => this.endSlide(slide),
    });
  },

  endSlide(this: TreeView, { record, node, el, expanding }: RowSlide): void {
    const wrap: HTMLElement = el.dom;
    delete this.animWraps[record.internalId];
    if (expanding) {
      // Elements that move lose the focus.
      this.changeRows(() => wrap.before(...wrap.childNodes), [...wrap.children] as ItemNode[]);
    }
    el.destroy();
    record.isExpandingOrCollapsing = false;
    if (!this.destroying && !this.destroyed) {
      this.refreshSize(true);
      this.tellOfToggle(expanding ? 'afteritemexpand' : 'afteritemcollapse', record, node);
    }
  },

  /** Ends what slides: all of it, or what has rows in common with those below a node. */
  finishSlides(this: TreeView, node?: TreeNode): void {
    for (const { record, animation } of Object.values(this.animWraps)) {
      if (!node || record === node || record.contains(node) || node.contains(record)) {
        animation?.end();
      }
    }
  },

  tellOfToggle(this: TreeView, event: string, node: TreeNode, row: HTMLElement): void {
    this.fireEvent(event, node, this.store.indexOf(node), row);
  },
};
