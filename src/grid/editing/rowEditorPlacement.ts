import type { Model } from '../../data/model/Model';
import type { DovaElement } from '../../dom/DovaElement';
import { fly } from '../../dom/lookups';
import type { Region } from '../../dom/Region';
import type { Anim } from '../../fx/Anim';
import type { Scroller } from '../../scroll/Scroller';
import type { TableView } from '../view/TableView';
import type { EditingContext } from './Editing';
import type { RowEditor } from './RowEditor';
import type { ButtonPosition } from './RowEditorButtons';

interface State {
  /** The scroller that moves the rows up and down. */
  scroller: Scroller;
  /** The view whose rows decide about the place. */
  scrollingView: TableView;
  lastScrollTop: number;
  lastScrollLeft: number;
  /** Whether the editor waits for its row, which isn't drawn at the moment. */
  _cachedNode: boolean;
  _buttonsOnTop?: boolean;
  /** Where the row stands among all of them. */
  rowTop?: number;
  /** Runs while the editor is on its way to another row. */
  wrapAnim?: Anim | null;
}

export type RowEditorPlacement = typeof rowEditorPlacement & State;

const awayCls = 'w-grid-row-editor-away';

/** Whether something of an element lies beside a region of the page. */
function isInside(element: Element | null | undefined, region: Region): boolean {
  const { top = 0, bottom = 0 } = element ? fly(element, '_rowEditor').getRegion() : {};
  return bottom > region.top && top < region.bottom;
}

/** Keeps a row editor over its row, whatever happens to the view. */
export const rowEditorPlacement = {
  /** Sideways the fields and the cells scroll as one; up and down the editor follows its row. */
  followScrolling(this: RowEditor): void {
    const { grid } = this;
    this.scroller = grid.getScrollable();
    this.scrollingView = (grid.normalGrid ?? grid).view;
    this.mon(this.scroller, 'scroll', this.onViewScroll, this);
    const containers = [this.lockedColumnContainer, this.normalColumnContainer];
    grid.getHalves().forEach(({ view }, index) => {
      containers[index]?.getScrollable()?.addPartner(view.getScrollable(), 'x');
    });
  },

  syncScrollers(this: RowEditor): void {
    for (const [container] of this.getSides()) {
      container.getScrollable()?.syncWithPartners();
    }
  },

  onViewScroll(this: RowEditor): void {
    this.lastScrollTop = this.scroller.getPosition().y;
    this.lastScrollLeft = this.scrollingView.getScrollable().getPosition().x;
    this.followRow();
  },

  onViewRefresh(this: RowEditor): void {
    if (this.context && !this.editingPlugin.reconfiguring) {
      // A refresh follows changes of the columns, too.
      this.syncAllFieldWidths();
      this.syncScrollers();
      this.onItemUpdate(this.context.record as Model);
    }
  },

  /** Goes where the row is now. Waits out of sight while it isn't drawn, and gives up when its record has gone. */
  followRow(this: RowEditor): void {
    const { context, editingPlugin, grid } = this;
    if (!context || this.completing || grid.destroying || !grid.store) {
      return;
    }
    const { record } = context;
    const hasGone = () => !editingPlugin.refreshContext(context) && !grid.store.contains(context.record);
    if (hasGone()) {
      // A record that moves is taken out and put back.
      queueMicrotask(() => {
        if (context === this.context && !grid.destroyed && hasGone()) {
          editingPlugin.cancelEdit();
        }
      });
    }
    const isShown = !!context.row;
    this.setAway(!isShown);
    if (record !== context.record) {
      // The data have been loaded anew.
      this.onItemUpdate(context.record);
    }
    if (isShown) {
      this.reposition();
    }
  },

  /** The rows have changed. Where that has moved the row to an edge, all of the editor is to be seen. */
  followChange(this: RowEditor): void {
    const { rowTop } = this;
    this.followRow();
    if (this.context && !this._cachedNode && this.rowTop !== rowTop) {
      const region = (this.scroller.getElement() as DovaElement).getConstrainRegion();
      if (isInside(this.context.row, region)) {
        this.scrollIntoView();
      }
    }
  },

  setAway(this: RowEditor, isAway: boolean): void {
    this._cachedNode = isAway;
    this.wrapEl.toggleCls(awayCls, isAway);
  },

  /** Brings the row into view while somebody types. */
  showRow(this: RowEditor): void {
    const { context, scroller } = this;
    const { row, record } = context as EditingContext;
    if (this._cachedNode || !scroller.isInView(row).y) {
      this.grid.ensureVisible(record);
      this.followRow();
      this.scrollIntoView();
    }
  },

  /** Something in the page has been shown: the view may have got its size by that. */
  repositionIfVisible(this: RowEditor, component: any): void {
    if (
      this.context &&
      component !== this &&
      component.isAncestor?.(this.view) &&
      this.view.isVisible(true)
    ) {
      this.onGridResize();
      this.onViewRefresh();
    }
  },

  /** Puts the editor over its row, with an animation if there is a config for one. */
  reposition(this: RowEditor, animation?: any): void {
    const { context, grid, wrapEl } = this;
    if (!context?.row?.isConnected || !grid.el) {
      return;
    }
    this.syncButtonPosition();
    const edge = this.getFrame();
    const { top, height } = context.row.getBoundingClientRect();
    const above = this._buttonsOnTop ? this.getHeight() - height - edge.bottom : edge.top;
    const origin = grid.el.dom.getBoundingClientRect().top + grid.el.dom.clientTop;
    const place = Math.round(top - origin - above);
    const former = Number.parseFloat(wrapEl.dom.style.top);
    this.rowTop = place + Math.round(this.scroller.getPosition().y);
    wrapEl.stopAnimation();
    this.wrapAnim = null;
    wrapEl.setStyle('top', `${place}px`);
    if (animation && former !== place) {
      this.slide(former, place, animation);
    } else {
      this.syncEditorClip();
    }
    this.repositionTip();
  },

  /** The fields have the focus from the start: nothing that is typed meanwhile is lost. */
  slide(this: RowEditor, from: number, to: number, options: any): void {
    const buttons = this.floatingButtons;
    this.clearClip();
    buttons?.clearClip();
    this.wrapAnim = this.wrapEl.addAnimation({
      duration: 125,
      ...options,
      from: { top: from },
      to: { top: to },
      listeners: {
        afteranimate: () => {
          this.wrapAnim = null;
          if (this.context) {
            this.syncEditorClip();
          }
        },
      },
    });
  },

  /** The edges of the editor around its fields. */
  getFrame(this: RowEditor): { top: number; bottom: number } {
    const { body } = this;
    return {
      top: body.getBorderWidth('t') + body.getPadding('t'),
      bottom: body.getBorderWidth('b') + body.getPadding('b'),
    };
  },

  /** How far the rows have to scroll until the editor can be seen with its buttons. */
  getScrollDelta(this: RowEditor): number {
    const { context, scroller } = this;
    if (!context?.row) {
      return 0;
    }
    const { dom } = scroller.getElement() as DovaElement;
    const edge = this.getFrame();
    const offset = context.row.getBoundingClientRect().top - dom.getBoundingClientRect().top - dom.clientTop;
    const height = this.getHeight() + (this.floatingButtons?.getHeight() ?? 0);
    if (offset < 0) {
      return offset - edge.top;
    }
    if (dom.clientHeight === dom.scrollHeight && height > dom.clientHeight) {
      return 0;
    }
    return Math.max(0, offset - edge.top + height - dom.clientHeight);
  },

  scrollIntoView(this: RowEditor): void {
    const delta = this.getScrollDelta();
    if (delta < 0 || (delta > 0 && !this._buttonsOnTop)) {
      this.scroller.scrollBy(0, delta, true);
    }
  },

  /** Hangs the buttons below the row, or above it where there is no room. */
  syncButtonPosition(this: RowEditor): void {
    const { context, scroller } = this;
    const delta = this.getScrollDelta();
    const left = scroller.getMaxPosition().y - scroller.getPosition().y;
    const { row, rowIdx, view } = context as EditingContext;
    const isLast = (rowIdx as number) > 0 && row === view.getRow(view.all.last(true));
    const isOnTop = delta > left || isLast;
    if (isOnTop !== this._buttonsOnTop) {
      this._buttonsOnTop = isOnTop;
      for (const each of new Set([this, this.lockedColumnContainer, this.normalColumnContainer])) {
        each.getLayout().setAlign?.(isOnTop ? 'bottom' : 'top');
      }
      this.updateLayout();
    }
    const position: ButtonPosition = isOnTop ? 'top' : 'bottom';
    this.floatingButtons?.setButtonPosition(position);
  },

  /** Shows no more of the editor than of the rows, unless these leave it no room at all. */
  syncEditorClip(this: RowEditor): void {
    const { context, floatingButtons, scroller, tooltip } = this;
    const { row } = context as EditingContext;
    const region = (scroller.getElement() as DovaElement).getConstrainRegion();
    const isSeen = isInside(row, region);
    this.setAway(!row);
    const isTooHigh = this.getHeight() + (floatingButtons?.getHeight() ?? 0) > region.bottom - region.top;
    for (const each of [this, floatingButtons]) {
      if (isSeen && isTooHigh) {
        each?.clearClip();
      } else {
        each?.clipTo(region);
      }
    }
    if (tooltip?.isVisible()) {
      if (isSeen) {
        // The list of errors may stand over the headers, and below the rows.
        tooltip.clearClip();
      } else {
        tooltip.clipTo(region, 5);
      }
    }
    if (!isSeen && !isInside(this.el.dom, region) && !isInside(floatingButtons?.el.dom, region)) {
      // Far below the grid it would make the page higher.
      this.setAway(true);
    }
  },

  onGridResize(this: RowEditor): void {
    const { grid, wrapEl } = this;
    if (!this.context || !wrapEl || !grid.el) {
      return;
    }
    const left = (each: any) => each.el.dom.getBoundingClientRect().left;
    const { lockedGrid, normalGrid } = grid;
    const hasLocked = !!lockedGrid?.isVisible();
    const first = hasLocked ? lockedGrid : (normalGrid ?? this.view);
    wrapEl.setStyle('left', `${left(first) - left(grid) - grid.el.dom.clientLeft}px`);
    this.setWidth(this.getClientWidth());
    if (this.lockable) {
      this.lockedColumnContainer.setHidden(!hasLocked);
    }
    if (hasLocked) {
      this.lockedColumnContainer.setWidth(left(normalGrid) - left(lockedGrid) - 1);
    }
  },

  /** How much of the rows can be seen sideways. */
  getClientWidth(this: RowEditor): number {
    return this.grid.getScrollable().getClientSize().x;
  },

  /** A half that slides out would take the rows away from under the editor. */
  onLockedFloat(this: RowEditor): boolean {
    return !(this.grid.lockedGrid?.isSliding && this.context);
  },
};
