import type { DovaElement } from '../../dom/DovaElement';
import { getScrollbarSize } from '../../dom/pageSize';
import type { LockingScroller } from '../../scroll/LockingScroller';
import { Scroller } from '../../scroll/Scroller';
import type { TablePanel } from '../panel/TablePanel';
import type { HalfPanel, LockingPanel } from './Lockable';

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** A half that can be seen, and where its rows belong. */
interface Half {
  grid: HalfPanel;
  box: Box;
}

interface State {
  /** Lies over the bodies of both halves, and holds the element that scrolls up and down, with both views in it. */
  scrollContainer?: DovaElement;
  scrollBody: DovaElement;
  /** The elements around the views. */
  lockedScrollbarClipper: DovaElement;
  normalScrollbarClipper: DovaElement;
  /** Horizontal scroll bars, one for each half, and what scrolls them. */
  lockedScrollbar: DovaElement;
  normalScrollbar: DovaElement;
  lockedScrollbarScroller: Scroller;
  normalScrollbarScroller: Scroller;
  /** The height in which rows can be seen. */
  leastHeight?: number;
  /** The width that the vertical scroll bar takes, 0 as long as all rows can be seen. */
  barWidth?: number;
  /** Where the panel was scrolled to before the layout under way. */
  lastScrollPos?: object | null;
  /** The frame before which the heights of the rows will be compared. */
  evenOutFrame?: number | null;
}

const hiddenCls = 'w-hidden-display';
/** What locked columns leave of the panel to the others. */
const leastHalfWidth = 120;

export type ScrollContainer = typeof scrollContainer & State;

/** Having both halves scroll up and down as one. */
export const scrollContainer = {
  initScrollContainer(this: LockingPanel): void {
    const { scrollBodyCls, scrollbarClipperCls, scrollbarCls, lockedGrid, normalGrid } = this;
    const scroller = this.getScrollable();
    // Behind the halves, so that the Tab key comes to the headers first.
    const container = addBox(this.body, this.scrollContainerCls);
    const body = addBox(container, scrollBodyCls);
    this.scrollContainer = container;
    this.scrollBody = body;
    this.lockedScrollbarClipper = addBox(body, `${scrollbarClipperCls} ${scrollbarClipperCls}-locked`);
    this.normalScrollbarClipper = addBox(body, scrollbarClipperCls);
    // Bars that take no room lie over the rows, which the wheel scrolls there, too.
    const placeOf = (clipper: DovaElement) => (getScrollbarSize().height ? container : clipper);
    this.lockedScrollbar = addBox(
      placeOf(this.lockedScrollbarClipper),
      `${scrollbarCls} ${scrollbarCls}-locked`,
    );
    this.normalScrollbar = addBox(placeOf(this.normalScrollbarClipper), scrollbarCls);
    scroller.setElement(body);
    scroller.setLockedScroller(lockedGrid.view.getScrollable());
    scroller.setNormalScroller(normalGrid.view.getScrollable());
    this.lockedScrollbarScroller = new Scroller({ element: this.lockedScrollbar, y: false });
    this.normalScrollbarScroller = new Scroller({ element: this.normalScrollbar, y: false });
    this.lockedScrollbarScroller.addPartner(lockedGrid.view.getScrollable(), 'x');
    this.normalScrollbarScroller.addPartner(normalGrid.view.getScrollable(), 'x');
    this.lockedScrollbarClipper.appendChild(lockedGrid.view.el);
    this.normalScrollbarClipper.appendChild(normalGrid.view.el);
    lockedGrid.view.ignoreDomPosition = normalGrid.view.ignoreDomPosition = true;
    if (this.lockedPlace) {
      // Rendering has brought back what a half that stands alone had lost before.
      lockedGrid.removeCls(this.lockedGridCls);
    }
    this.mon(scroller, { scroll: this.onLockingScroll, scrollend: this.onLockingScrollEnd, scope: this });
    this.view.onPanelRender(body);
  },

  /** The views don't scroll up and down themselves, but those who listen to them want to know. */
  onLockingScroll(this: LockingPanel, scroller: LockingScroller, _x: number, y: number): void {
    const { view } = this.normalGrid;
    view.onViewScroll(scroller, view.getScrollX(), y);
  },

  onLockingScrollEnd(this: LockingPanel, scroller: LockingScroller, _x: number, y: number): void {
    const { view } = this.normalGrid;
    this.evenOutRows();
    view.onViewScrollEnd(scroller, view.getScrollX(), y);
  },

  // ---- Around each layout

  beforeLayout(this: LockingPanel): void {
    const { lockedGrid, normalGrid } = this;
    if (!this.hasHalves()) {
      return;
    }
    this.fitLockedGrid();
    if (!this.scrollContainer) {
      this.initScrollContainer();
    }
    this.lastScrollPos = { ...this.getScrollable().getPosition() };
    for (const half of [lockedGrid, normalGrid]) {
      const clipper = this.getClipper(half);
      const wasShown = !clipper.hasCls(hiddenCls);
      const partner = half.view.lockingPartner;
      // Rows that are about to be shown have to be measured, and the layout takes margins into account.
      clipper.toggleCls(hiddenCls, !isShown(half));
      setStyles(half.view.el, { 'margin-bottom': '' });
      if (wasShown && !isShown(half)) {
        // Nothing beside them makes the other rows higher any more.
        partner?.syncRowHeightBegin();
      } else if (!wasShown && isShown(half)) {
        // The other half may have been scrolled meanwhile.
        partner?.bufferedRenderer?.leadPartner();
      }
    }
  },

  /** Whether a half is the one that leaves room for the vertical scroll bar, which both halves share. */
  isBesideBar(this: LockingPanel, half: TablePanel): boolean {
    const { lockedGrid, normalGrid } = this;
    const isLockedLast = !isShown(normalGrid) || (lockedGrid.region === 'east' && isShown(lockedGrid));
    return !!half.isLocked === isLockedLast;
  },

  getClipper(this: LockingPanel, half: HalfPanel): DovaElement {
    return half.isLocked ? this.lockedScrollbarClipper : this.normalScrollbarClipper;
  },

  /** Puts the scroll container over the bodies of the halves, where these are now. */
  syncLockableLayout(this: LockingPanel): void {
    const { lockedGrid, normalGrid, lastScrollPos, body } = this;
    const isHidden = this.collapsed || this.isCollapsingOrExpanding === 1 || !this.isVisible(true);
    if (!this.hasHalves() || !this.scrollContainer || isHidden) {
      return;
    }
    this.lastScrollPos = null;
    const frame = boxOf(body);
    const halves: Half[] = [lockedGrid, normalGrid]
      .filter(isShown)
      .map((grid) => ({ grid, box: boxOf(grid.body) }));
    if (halves.length) {
      const box = halves.map((half) => half.box).reduce(unite);
      setStyles(this.scrollContainer, {
        // In a magnified page borders are parts of a pixel wide.
        left: `${box.left - frame.left - body.getBorderWidth('l')}px`,
        top: `${box.top - frame.top - body.getBorderWidth('t')}px`,
        width: `${box.width}px`,
        height: `${box.height}px`,
      });
      this.placeHalves(halves, box);
    }
    if (lastScrollPos) {
      this.getScrollable().scrollTo(lastScrollPos);
    }
    this.keepNormalInSight(frame.width);
  },

  /** Locked columns that need the whole panel would leave others that nobody can scroll to. */
  keepNormalInSight(this: LockingPanel, width: number): void {
    const hasOwnWidth = !this.getSizeModel().width.shrinkWrap;
    this.lockedRoom = hasOwnWidth && width ? Math.max(width - leastHalfWidth, leastHalfWidth) : undefined;
    if (this.fitLockedGrid()) {
      this.lockedGrid.updateLayout();
    }
  },

  /** Gives the views what the scroll bars leave of the halves. */
  placeHalves(this: LockingPanel, halves: readonly Half[], box: Box): void {
    const { scrollBody } = this;
    const scroller = this.getScrollable();
    const barHeight = this.getBarSpace();
    const height = box.height - barHeight;
    this.leastHeight = Math.floor(height);
    setStyles(scrollBody, { height: `${height}px` });
    for (const { view } of halves.map((half) => half.grid)) {
      setStyles(view.el, { height: '', 'margin-bottom': barHeight ? `${-barHeight}px` : '' });
      if (view.bufferedRenderer) {
        // The renderer was told of the view's new height before the scroll bar took its part.
        view.bufferedRenderer.viewClientHeight = height;
        view.bufferedRenderer.keepInSight();
      }
    }
    // Views whose rows are all there have just taken the height of these, and of scroll bars that come or go.
    const heights = halves.map(({ grid: { view } }) =>
      view.bufferedRenderer ? scroller.getSize().y : view.el.dom.clientHeight,
    );
    const range = Math.max(...heights);
    this.stretchViews(range);
    this.barWidth = range > height ? getScrollbarSize().width : 0;
    for (const half of halves) {
      const barWidth = this.isBesideBar(half.grid) ? this.barWidth : 0;
      this.placeView(half.grid, half.box.left - box.left, half.box.width - barWidth);
    }
    scrollBody.toggleCls(`${this.scrollBodyCls}-shared`, halves.length > 1);
    // Titles of groups go on from one half to the other.
    const [first, second = first] = halves.map((half) => half.box.left - box.left).toSorted((a, b) => a - b);
    setStyles(scrollBody, { '--w-title-shift': `${(second ?? 0) - (first ?? 0)}px` });
    this.markHalves(barHeight > 0);
  },

  placeView(this: LockingPanel, half: HalfPanel, left: number, width: number): void {
    const { view, headerCt } = half;
    const scroller = half.isLocked ? this.lockedScrollbarScroller : this.normalScrollbarScroller;
    const scrollbar = scroller.getElement() as DovaElement;
    setStyles(view.el, { width: `${width}px` });
    setStyles(this.getClipper(half), { left: `${left}px` });
    setStyles(scrollbar, {
      left: `${left}px`,
      width: `${width}px`,
      height: `${getScrollbarSize().height}px`,
    });
    scroller.setSize({ x: headerCt.getTableWidth(), y: 0 });
    const headerScroller = headerCt.getScrollable();
    if (headerScroller?.isScroller) {
      // Headers that come into sight have a new one.
      scroller.addPartner(headerScroller, 'x');
    }
  },

  /** Notes which halves can be seen, need a scroll bar, and have slid over the other one. */
  markHalves(this: LockingPanel, hasBars: boolean): void {
    const { lockedGrid, normalGrid, lockedScrollbar, normalScrollbar, scrollbarCls } = this;
    let isFloated = false;
    for (const [grid, scrollbar] of [
      [lockedGrid, lockedScrollbar],
      [normalGrid, normalScrollbar],
    ] as const) {
      const clipper = this.getClipper(grid);
      // While it slides, the half takes its view along.
      const floats = !!grid.floatedFromCollapse && clipper.contains(grid.view.el);
      isFloated ||= floats;
      clipper.toggleCls(hiddenCls, !isShown(grid));
      clipper.toggleCls(`${this.scrollbarClipperCls}-floated`, floats);
      scrollbar.toggleCls(`${scrollbarCls}-floated`, floats);
      scrollbar.toggleCls(this.scrollbarVisibleCls, isShown(grid) && (hasBars || !!grid.headerCt.tooNarrow));
    }
    this.scrollContainer?.toggleCls(`${this.scrollContainerCls}-floated`, isFloated);
  },

  /** The height that horizontal scroll bars take, in both halves if one of them needs it. */
  getBarSpace(this: LockingPanel): number {
    const isNeeded = [this.lockedGrid, this.normalGrid].some(
      (grid) => isShown(grid) && grid.headerCt.tooNarrow,
    );
    return isNeeded ? getScrollbarSize().height : 0;
  },

  /**
   * Makes both views as high as all their rows, and at least as high as the panel has room: something may be dropped
   * below the rows, or be said there. Their own scroll bars are below that, out of sight.
   */
  stretchViews(this: LockingPanel, range: number): void {
    const height = Math.max(range, this.leastHeight ?? 0) + this.getBarSpace();
    for (const { view } of [this.lockedGrid, this.normalGrid]) {
      view.stretchHeight(height);
    }
  },

  // ---- A locked half that slides over the other one

  /** The view goes along with its half. */
  onBeginLockedFloat(this: LockingPanel, lockedGrid: HalfPanel): void {
    const { normalGrid } = this;
    const headers = [lockedGrid.headerCt, normalGrid.headerCt];
    const height = Math.max(...headers.map((headerCt) => headerCt.getHeight()));
    for (const headerCt of headers) {
      headerCt.setMinHeight(height);
    }
    lockedGrid.addCls(lockedGrid.self.floatCls);
    const { body, view } = lockedGrid;
    if (view.el.dom.parentNode !== body.dom) {
      body.insertFirst(view.el);
    }
    setStyles(body, { 'overflow-x': normalGrid.headerCt.tooNarrow ? 'scroll' : 'hidden' });
    this.syncLockableLayout();
    this.scrollFloatedView();
    // One that slides in is laid out first.
    this.mon(lockedGrid, 'afterlayout', this.scrollFloatedView, this, { single: true });
  },

  /** Shows the same rows in the half as before. */
  scrollFloatedView(this: LockingPanel): void {
    const { body, view } = this.lockedGrid;
    if (body.contains(view.el)) {
      this.normalGrid.view.bufferedRenderer?.leadPartner();
      this.stretchViews(this.getScrollable().getSize().y);
      body.dom.scrollTop = this.getScrollable().getTop();
    }
  },

  onEndLockedFloat(this: LockingPanel): void {
    const { lockedGrid, normalGrid, lockedScrollbarClipper } = this;
    if (lockedGrid.collapsed) {
      lockedGrid.removeCls(lockedGrid.self.floatCls);
    } else {
      for (const { headerCt } of [lockedGrid, normalGrid]) {
        headerCt.setMinHeight(null);
      }
    }
    lockedScrollbarClipper.appendChild(lockedGrid.view.el);
    setStyles(lockedGrid.body, { 'overflow-x': '' });
    this.syncLockableLayout();
  },

  // ---- Rows

  /** Whether rows beside each other are equally high. While rows move by, nobody looks as long as all have been. */
  hasEvenRows(this: LockingPanel): boolean {
    const halves = [this.lockedGrid, this.normalGrid];
    const [rows = [], others = []] = halves.map(({ view }) => view.all.slice());
    return (
      !halves.every(isShown) ||
      rows.every((row, index) => row.offsetHeight === (others[index] ?? row).offsetHeight)
    );
  },

  evenOutRows(this: LockingPanel): void {
    if (this.syncRowHeight && !this.hasEvenRows()) {
      this.syncRowHeights();
    }
  },

  /** Rows have changed. They may have other heights now, whatever their columns say of that. */
  evenOutSoon(this: LockingPanel): void {
    this.evenOutFrame ??= requestAnimationFrame(() => {
      this.evenOutFrame = null;
      if (this.hasHalves()) {
        this.evenOutRows();
      }
    });
  },

  /** Gives rows that stand beside each other the height of the higher one now. */
  syncRowHeights(this: LockingPanel): void {
    if (this.destroyed) {
      return;
    }
    const views = [this.normalGrid.view, this.lockedGrid.view];
    const [normal, locked] = views.map((view) => view.syncRowHeightBegin());
    const [normalView, lockedView] = views;
    normalView.syncRowHeightMeasure(normal);
    lockedView.syncRowHeightMeasure(locked);
    if (!normalView.areRowsEven(normal, locked)) {
      normalView.syncRowHeightFinish(normal, locked);
      lockedView.syncRowHeightFinish(locked, normal);
    }
  },
};

const isShown = (half: HalfPanel): boolean => !half.hidden && !half.collapsed;

const addBox = (parent: DovaElement, cls: string): DovaElement =>
  // The browser lets people reach what scrolls by the Tab key.
  parent.createChild({ cls, role: 'presentation', tabIndex: -1 });

function boxOf({ dom }: DovaElement): Box {
  const { left, top, width, height } = dom.getBoundingClientRect();
  return { left, top, width, height };
}

function unite(one: Box, other: Box): Box {
  const left = Math.min(one.left, other.left);
  const top = Math.min(one.top, other.top);
  return {
    left,
    top,
    width: Math.max(one.left + one.width, other.left + other.width) - left,
    height: Math.max(one.top + one.height, other.top + other.height) - top,
  };
}

/** Writes what is new. */
function setStyles({ dom }: DovaElement, styles: Record<string, string>): void {
  for (const [name, value] of Object.entries(styles)) {
    if (dom.style.getPropertyValue(name) !== value) {
      dom.style.setProperty(name, value);
    }
  }
}
