import type { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import type { Column } from './Column';

export type ColumnPointer = typeof columnPointer;

/** Where the pointer meets a header: its title, its menu, or an edge that it shares with the next one. */
export const columnPointer = {
  /** How close to an edge counts as on it. */
  getHandleWidth: (event?: DovaEvent): number => (event?.pointerType === 'touch' ? 10 : 4),

  isAtStartEdge(this: Column, event: DovaEvent): boolean {
    const offset = event.getXY()[0] - this.getX();
    return !(offset < 0 && this.getIndex() === 0) && offset < this.getHandleWidth(event);
  },

  isAtEndEdge(this: Column, event: DovaEvent, margin?: number): boolean {
    const { right } = this.el.dom.getBoundingClientRect();
    return right + window.scrollX - event.getXY()[0] <= (margin ?? this.getHandleWidth(event));
  },

  /** Sorts, unless the event means a menu: then answers the column whose menu that is. */
  onTitleElClick(
    this: Column,
    event: DovaEvent,
    title: DovaElement,
    sortOnClick?: boolean,
  ): Column | null | undefined {
    const isTouch = event.pointerType === 'touch';
    const target = isTouch ? this.findTouchedMenu(event) : this.isTriggerEvent(event, title) ? this : null;
    const isOnTitle = !target && !this.isAtStartEdge(event) && !this.isAtEndEdge(event);
    if (sortOnClick !== false && (event.getKey() || isOnTitle)) {
      this.toggleSortState();
    }
    return target;
  },

  isTriggerEvent(this: Column, event: DovaEvent, title?: DovaElement): boolean {
    const { triggerEl } = this;
    return !!triggerEl && (event.target === triggerEl.dom || title === triggerEl || event.within(triggerEl));
  },

  /** Fingers don't see triggers, so the end of a header stands for its menu, and so does what lies behind it. */
  findTouchedMenu(this: Column, event: DovaEvent): Column | null {
    const margin = Number.parseFloat(this.triggerEl?.getStyle('width')) || this.getHandleWidth(event) * 3;
    if (!this.menuDisabled && this.isAtEndEdge(event, margin)) {
      return this;
    }
    const previous = this.previousSibling(':not([hidden])');
    return previous && !previous.menuDisabled && this.isAtStartEdge(event) ? previous : null;
  },

  /** Gives the column before or at the edge the width of its content. */
  onTitleElDblClick(this: Column, event: DovaEvent): void {
    const root = this.getRootHeaderCt();
    if (!root) {
      return;
    }
    if (this.isAtStartEdge(event)) {
      const previous = this.previousNode('gridcolumn:not([hidden]):not([isGroupHeader])');
      if (previous?.getRootHeaderCt() === root) {
        previous.autoSize();
      }
    } else if (this.isAtEndEdge(event)) {
      const { innerCt } = this.isGroupHeader ? this.layout : ({} as any);
      if (innerCt?.getRegion().contains(event.getPoint())) {
        root.autoSizeColumn(this.getVisibleGridColumns().at(-1) as Column);
      } else if (!root.forceFit || root.getVisibleGridColumns().length > 1) {
        this.autoSize();
      }
    }
  },

  onTitleMouseOver(this: Column): void {
    this.titleEl?.addCls(this.hoverCls);
  },

  onTitleMouseOut(this: Column): void {
    this.titleEl?.removeCls(this.hoverCls);
  },
};
