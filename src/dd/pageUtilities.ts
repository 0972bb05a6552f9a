import { type ElementLike, get, getDom } from '../dom/lookups';

/** An element with its inline style. */
export interface ElementWrapper {
  el: any;
  id: any;
  css: CSSStyleDeclaration | null;
}

interface Host {
  elementCache: Record<string, ElementWrapper>;
}

export type PageUtilities = typeof pageUtilities;

/** Looking elements up, measuring and moving them, for objects that are dragged. */
export const pageUtilities = {
  getElWrapper(this: Host, id: string): ElementWrapper {
    let wrapper = this.elementCache[id];
    if (!wrapper?.el?.isConnected) {
      const el = getDom(id);
      wrapper = { el, id: el?.id, css: el?.style ?? null };
      this.elementCache[id] = wrapper;
    }
    return wrapper;
  },

  getElement: (id: string): any => getDom(id),

  getCss: (id: string): CSSStyleDeclaration | null => getDom(id)?.style ?? null,

  getPosX: (element: ElementLike): number => get(element).getX(),

  getPosY: (element: ElementLike): number => get(element).getY(),

  /** Lets two nodes change their places in the document. */
  swapNode(first: Node, second: Node): void {
    const place = document.createComment('');
    first.parentNode?.replaceChild(place, first);
    second.parentNode?.replaceChild(first, second);
    place.parentNode?.replaceChild(second, place);
  },

  getScroll(): { top: number; left: number } {
    const { documentElement: root, body } = document;
    const { scrollTop, scrollLeft } = root.scrollTop || root.scrollLeft ? root : body;
    return { top: scrollTop, left: scrollLeft };
  },

  getScrollTop: (): number => pageUtilities.getScroll().top,

  getScrollLeft: (): number => pageUtilities.getScroll().left,

  getStyle: (element: ElementLike, property: string): string => get(element).getStyle(property),

  /** Puts an element where another one is in the page. */
  moveToEl(moved: ElementLike, target: ElementLike): void {
    get(moved).setXY(get(target).getXY());
  },

  numericSort: (a: number, b: number): number => a - b,
};
