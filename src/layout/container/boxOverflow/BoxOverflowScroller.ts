/*
 * Handles a box layout's line of items that is longer than its container by putting a button at
 * each end and scrolling the inner element between them. A layout run saves the scroll position as
 * it begins; on overflow the buttons are shown and their room is reported, and when the run has
 * finished the position is put back within the new limits. Buttons, wheel and calls that bring an
 * item into view all end in one clamped scroll method, which also updates the disabled look of the
 * buttons. The state they share is the position, the line's length and a flag for a running
 * animation.
 */
import { define } from '../../../core/class/define';
import { isNumber, makeIdSelector } from '../../../core/lang';
import { Observable } from '../../../core/Observable';
import { get } from '../../../dom/lookups';
import { ClickRepeater } from '../../../event/ClickRepeater';
import type { TabBar } from '../../../tab/TabBar';
import type { BoxEntry } from '../Box';
import { BoxOverflow } from './BoxOverflow';

/**
 * Which ends of an item lie outside the visible stretch of the line; both can be hidden at once
 * when the item is longer than the view.
 */
export interface ItemVisibility {
  hiddenStart: boolean;
  hiddenEnd: boolean;
  fullyVisible: boolean;
}

/** What the scroller notes of the layout's owner. */
interface ScrollerEntry extends BoxEntry {
  /**
   * Taken when a run begins and read when it has finished, so that the run itself may disturb the
   * scroll position.
   */
  innerCtScrollPos: number;
}

/** Looks of an owner whose line scrolls. */
const scrollingUi = { horizontal: 'scroller', vertical: 'vertical-scroller' };

/** Shows buttons at both ends of a line that is too long, which scroll it. */
export class BoxOverflowScroller extends BoxOverflow {
  static {
    define(this, 'Dova.layout.container.boxOverflow.Scroller', {
      alternateClassName: 'Dova.layout.boxOverflow.Scroller',
      alias: ['box.overflow.Scroller', 'box.overflow.scroller'],
      mixins: { observable: Observable },
      type: 'scroller',
      animateScroll: false,
      /** Pixels by which a held button scrolls each time, and by which the wheel scrolls for each of its steps. */
      scrollIncrement: 20,
      wheelIncrement: 80,
      scrollRepeatInterval: 60,
      scrollDuration: 400,
      scrollerCls: 'w-box-scroller',
      beforeSuffix: '-before-scroller',
      afterSuffix: '-after-scroller',
    });
  }

  /**
   * The values come from the define call above; `declare` emits no field, which could otherwise
   * start each instance with undefined.
   */
  declare animateScroll: boolean;
  declare scrollIncrement: number;
  declare wheelIncrement: number;
  declare scrollRepeatInterval: number;
  declare scrollDuration: number;
  declare scrollerCls: string;
  declare beforeSuffix: string;
  declare afterSuffix: string;
  /** 0 while the line fits; NaN when its element must be asked. */
  declare scrollPosition: number;
  /** Length of the whole line. */
  declare scrollSize: number;
  /**
   * True from the start of an animated scroll until updateScrollButtons clears it; meanwhile
   * scrollTo turns away new requests and onScroll does nothing.
   */
  declare scrolling?: boolean;

  override construct(config?: any): void {
    // Must be a number from the start: getScrollPosition returns whatever isn't NaN, so undefined
    // would come back as a position.
    this.scrollPosition = 0;
    this.scrollSize = 0;
    Observable.prototype.construct.call(this as never, config);
  }

  // ---- The buttons

  override getPrefixConfig(): Record<string, any> {
    return this.describeScroller(this.beforeSuffix, this.layout.names.beforeX);
  }

  override getSuffixConfig(): Record<string, any> {
    return this.describeScroller(this.afterSuffix, this.layout.names.afterX);
  }

  /**
   * The id built here is the one by which createScroller later finds the rendered element, so both
   * must join owner id and suffix alike.
   */
  private describeScroller(suffix: string, side: string): Record<string, any> {
    return {
      role: 'presentation',
      id: this.layout.owner.id + suffix,
      cls: `${this.createScrollerCls(side)} w-hidden-display`,
    };
  }

  /**
   * With side "left", type "toolbar" and ui "default" this gives "w-box-scroller
   * w-box-scroller-left w-box-scroller-toolbar w-box-scroller-toolbar-default"; a plain owner adds
   * "w-box-scroller-plain".
   */
  createScrollerCls(side: string): string {
    const { scrollerCls, layout } = this;
    const owner = layout.owner as TabBar;
    const type = this.getOwnerType(owner);
    const names = [side, type, `${type}-${owner.ui}`, ...(owner.plain ? ['plain'] : [])];
    return [scrollerCls, ...names.map((name) => `${scrollerCls}-${name}`)].join(' ');
  }

  getBeforeScroller(): any {
    this._beforeScroller ??= this.createScroller(this.beforeSuffix, 'beforeRepeater', 'scrollLeft');
    return this._beforeScroller;
  }

  getAfterScroller(): any {
    this._afterScroller ??= this.createScroller(this.afterSuffix, 'afterRepeater', 'scrollRight');
    return this._afterScroller;
  }

  /**
   * Wraps a button that is already in the owner's element, so the owner must be rendered before
   * either getter is first called. The repeater is stored under the given name for destroy to
   * find.
   */
  createScroller(suffix: string, repeaterName: string, handlerName: 'scrollLeft' | 'scrollRight'): any {
    const { scrollerCls, layout } = this;
    const node = layout.owner.el.dom.querySelector(makeIdSelector(`${layout.owner.id}${suffix}`));
    const scroller = get(node) as any;
    scroller.setVisibilityMode(scroller.self.DISPLAY);
    scroller.addClsOnOver(`${scrollerCls}-hover`);
    scroller.addClsOnClick(`${scrollerCls}-pressed`);
    this[repeaterName] = new ClickRepeater(scroller, {
      interval: this.scrollRepeatInterval,
      handler: this[handlerName],
      scope: this,
    });
    return scroller;
  }

  showScrollers(): void {
    // Made once, when the line first overflows, and kept while the buttons are hidden, so showing
    // them again adds no second listener.
    this._wheelListener ??= this.createWheelListener();
    this.getBeforeScroller().show();
    this.getAfterScroller().show();
    this.layout.innerCt.addCls(`${this.scrollerCls}-between`);
    this.layout.owner.addClsWithUI(scrollingUi[this.layout.direction as keyof typeof scrollingUi]);
  }

  hideScrollers(): void {
    // Asks the field, not the getter, which would create a button just to hide it.
    if (this._beforeScroller) {
      this.getBeforeScroller().hide();
      this.getAfterScroller().hide();
      this.layout.innerCt.removeCls(`${this.scrollerCls}-between`);
      // Both looks are removed, so it doesn't matter in which direction the line ran when one was
      // added.
      this.layout.owner.removeClsWithUI([...Object.values(scrollingUi)]);
    }
  }

  updateScrollButtons(): void {
    // Reads the fields directly, so that a call before the buttons exist does nothing rather than
    // create them.
    const { _beforeScroller: before, _afterScroller: after, scrollerCls } = this;
    if (before && after) {
      before.toggleCls(`${scrollerCls}-disabled`, this.atExtremeBefore());
      after.toggleCls(`${scrollerCls}-disabled`, this.atExtremeAfter());
      this.scrolling = false;
    }
  }

  override getOverflowCls(direction: string): string {
    return `${this.scrollerCls}-body-${direction}`;
  }

  override setVertical(): void {
    const { scrollerCls, layout } = this;
    const { names } = layout;
    this.hideScrollers();
    const turn = (scroller: any, from: string, to: string) => {
      scroller.removeCls(`${scrollerCls}-${from}`);
      scroller.addCls(`${scrollerCls}-${to}`);
    };
    turn(this.getBeforeScroller(), names.beforeY, names.beforeX);
    turn(this.getAfterScroller(), names.afterY, names.afterX);
    super.setVertical();
  }

  // ---- Layout runs

  override handleOverflow(ownerContext: ScrollerEntry): { reservedSpace: number } {
    const { names } = this.layout;
    const { getWidth, parallelMargins } = names;
    // Shown before they are measured, since an element that isn't displayed has no width.
    this.showScrollers();
    const taken = [this.getBeforeScroller(), this.getAfterScroller()].reduce(
      (sum, scroller) => sum + scroller[getWidth]() + scroller.getMargin(parallelMargins),
      0,
    );
    const padding = ownerContext.paddingContext.getPaddingInfo()[names.width];
    // The buttons may use up the padding, and only the excess is reserved: two of 24 pixels with a
    // padding of 10 reserve 38, with a padding of 60 nothing.
    return { reservedSpace: Math.max(0, taken - padding) };
  }

  override clearOverflow(_ownerContext: ScrollerEntry): void {
    this.hideScrollers();
  }

  override beginLayout(ownerContext: ScrollerEntry): void {
    ownerContext.innerCtScrollPos = this.getScrollPosition();
    super.beginLayout(ownerContext);
  }

  override finishedLayout(ownerContext: ScrollerEntry): void {
    const { names, innerCt } = this.layout;
    const { childItems, innerCtScrollPos, state } = ownerContext;
    const last = childItems.at(-1);
    // Stands if the line fits; otherwise NaN replaces it below, and the element is asked from then
    // on.
    this.scrollPosition = 0;
    if (state.boxPlan?.tooNarrow && last) {
      this.scrollPosition = Number.NaN;
      // Must be set before the limit is computed from it. A last item at 460 that is 40 wide gives
      // 500; in a view of 300 the limit is 200, so an earlier position of 250 becomes 200.
      this.scrollSize = last.props[names.x] + last.props[names.width];
      innerCt[names.setScrollLeft](Math.min(this.getMaxScrollPosition(), innerCtScrollPos));
      this.updateScrollButtons();
    }
    super.finishedLayout(ownerContext);
  }

  // ---- Scrolling

  private getViewSize(): number {
    const { innerCt, names } = this.layout;
    // Prefers the size noted by the last layout and measures the element only when there is none.
    const size = innerCt?.lastBox?.[names.width];
    return isNumber(size) ? size : (innerCt?.[names.getWidth]() ?? 0);
  }

  getScrollPosition(): number {
    const { innerCt, names } = this.layout;
    if (!Number.isNaN(this.scrollPosition)) {
      return this.scrollPosition;
    }
    return innerCt[names.getScrollLeft]();
  }

  getMaxScrollPosition(): number {
    // Is 0 when the line is shorter than the view, so a position is never clamped below the start.
    return Math.max(0, this.scrollSize - this.getViewSize());
  }

  atExtremeBefore(): boolean {
    return this.getScrollPosition() <= 0;
  }

  atExtremeAfter(): boolean {
    return this.getScrollPosition() >= this.getMaxScrollPosition();
  }

  scrollBy(delta: number, animate?: boolean): void {
    this.scrollTo(this.getScrollPosition() + delta, animate);
  }

  scrollLeft(): void {
    // Not animated: while an animation ran, scrollTo would drop the repeated steps of a held
    // button.
    this.scrollBy(-this.scrollIncrement, false);
  }

  scrollRight(): void {
    this.scrollBy(this.scrollIncrement, false);
  }

  /**
   * Clamps the target, then does nothing if an animation is running or the line is already there,
   * so no event is fired either. With a limit of 200, a step of 20 from 190 goes to 200.
   */
  scrollTo(position: number, animate: boolean = this.animateScroll): void {
    const target = Math.min(Math.max(0, position), this.getMaxScrollPosition());
    if (this.scrolling || target === this.getScrollPosition()) {
      return;
    }
    const { innerCt, names } = this.layout;
    const animation = animate ? this.getScrollAnim() : false;
    // From here the element knows the position. The flag is set before scrolling begins, so that
    // onScroll ignores the events of an animation.
    this.scrollPosition = Number.NaN;
    this.scrolling = animate;
    innerCt.scrollTo(names.beforeScrollX, target, animation);
    // An animated scroll updates the buttons through its callback instead, once it has ended.
    if (!animate) {
      this.updateScrollButtons();
    }
    this.fireEvent('scroll', this, target, animation);
  }

  getScrollAnim(): Record<string, any> {
    // The callback also clears the scrolling flag; without it every later scrollTo would return
    // early.
    return { duration: this.scrollDuration, callback: this.updateScrollButtons, scope: this };
  }

  createWheelListener(): any {
    return this.layout.innerCt.on({
      mousewheel: this.onMouseWheel,
      scroll: this.onScroll,
      scope: this,
      destroyable: true,
    });
  }

  /** Also the browser scrolls, to what gets the focus. */
  private onScroll(): void {
    if (!this.scrolling) {
      this.updateScrollButtons();
    }
  }

  onMouseWheel(event: any): void {
    // Stopped even when the line is at its end and can't move further.
    event.stopEvent();
    // A positive delta moves towards the start: 1 becomes -80 pixels with the default increment.
    this.scrollBy(this.getWheelDelta(event) * this.wheelIncrement * -1, false);
  }

  getWheelDelta(event: any): number {
    return event.getWheelDelta();
  }

  /** Scrolls no further than needed to show an item whole; the first and the last bring the ends into view. */
  scrollToItem(given: any, animate?: boolean): void {
    const item = this.getItem(given);
    if (!item) {
      return;
    }
    const { owner, names } = this.layout;
    const { items } = owner;
    if (item === items.first()) {
      this.scrollTo(0, animate);
    } else if (item === items.last()) {
      this.scrollTo(this.getMaxScrollPosition(), animate);
    } else {
      const { hiddenEnd, fullyVisible } = this.getItemVisibility(item);
      if (!fullyVisible) {
        const box = item.getBox(true);
        const position = box[names.x];
        // In a view of 300, an item at 250 that is 100 wide is scrolled to 50, where its end meets
        // the view's end. One hidden only at its start is scrolled to its own position; one hidden
        // at both ends is aligned by its end.
        this.scrollTo(hiddenEnd ? position - this.getViewSize() + box[names.width] : position, animate);
      }
    }
  }

  getItemVisibility(item: any): ItemVisibility {
    const { names } = this.layout;
    const box = this.getItem(item).getBox(true, true);
    const [start, view] = [box[names.x], this.getScrollPosition()];
    const hiddenStart = start < view;
    // An item that ends exactly at the view's edge counts as visible.
    const hiddenEnd = start + box[names.width] > view + this.getViewSize();
    return { hiddenStart, hiddenEnd, fullyVisible: !hiddenStart && !hiddenEnd };
  }

  override destroy(): void {
    // Classes and buttons are tidied up only if the owner lives on. This comes before the loop,
    // which destroys the elements it needs.
    if (!this.layout.owner.destroying) {
      this.hideScrollers();
    }
    for (const part of [
      'beforeRepeater',
      'afterRepeater',
      '_beforeScroller',
      '_afterScroller',
      '_wheelListener',
    ]) {
      // Parts that were never created are skipped, as the line may never have overflowed.
      this[part]?.destroy();
      this[part] = null;
    }
    Observable.prototype.destroy.call(this as never);
    super.destroy();
  }
}
