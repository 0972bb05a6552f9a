/*
 * Wraps the scrolling of one DOM element. Requests to move, from scrollTo to the following of a
 * partner, end in doScrollTo, which writes the DOM offsets or starts an animation and marks the
 * cached position as out of date. The browser's scroll events come back through onDomScroll, which
 * reads the position anew and lets tell hand each phase to partners, listeners, the component and
 * the global events in turn. The end of a movement is found by a timer. Partners hold each other
 * by id, and isReflecting with leader keeps a movement from echoing between them.
 */
import type { Component } from '../component/Component';
import { define } from '../core/class/define';
import { Factoryable } from '../core/class/Factoryable';
import { Evented } from '../core/Evented';
import { isNumber, id as makeId } from '../core/lang';
import { Dova, extendRoot } from '../core/namespace';
import type { ListenerHandle } from '../core/Observable';
import type { DovaElement } from '../dom/DovaElement';
import { type ElementLike, get } from '../dom/lookups';
import { getScrollbarSize } from '../dom/pageSize';
import { GlobalEvents } from '../event/GlobalEvents';
import type { Animated } from '../fx/Animate';

/** Off, on where needed, or a value for `overflow`. */
type Axis = boolean | string;

interface Position {
  x: number;
  y: number;
}

interface Partner {
  scroller: Scroller;
  /** The only axis on which both go together. */
  axis?: 'x' | 'y';
}

type Phase = 'start' | 'move' | 'end';

/**
 * Names what each phase sets off: the event fired, the method called on the component and the one
 * called on the partners. The constant assertion keeps the names as literal types, from which
 * ScrollHooks is built.
 */
const phases = {
  start: { event: 'scrollstart', component: 'onScrollStart', partner: 'onPartnerScrollStart' },
  move: { event: 'scroll', component: 'onScrollMove', partner: 'onPartnerScroll' },
  end: { event: 'scrollend', component: 'onScrollEnd', partner: 'onPartnerScrollEnd' },
} as const;

/** Methods by which a component follows its scroller. */
type ScrollHooks = { [K in Phase as (typeof phases)[K]['component']]?: (x: number, y: number) => void };

const directions: Record<string, { x: Axis; y: Axis }> = {
  auto: { x: true, y: true },
  vertical: { x: false, y: true },
  horizontal: { x: true, y: false },
  both: { x: 'scroll', y: 'scroll' },
};

/** Milliseconds without a scroll event after which scrolling has ended. */
const endDelay = 100;
/** Every browser makes elements of this length. */
const safeLength = 1_000_000;
/** Some browsers count how far down an element can be from the top of the page, above the scroller. */
const spareLength = 10_000;
/** How far down the browser can put an element, by the pixel ratio, which changes with the zoom of the page. */
const longest = new Map<number, number>();

/**
 * Puts a probe a billion pixels down and reads where the browser really placed it, less the spare
 * length. The box has no size and hides its overflow, so the page does not grow. It needs
 * document.body, and reading offsetTop forces a layout, so constrainScrollRange keeps the result.
 */
function measureLongest(): number {
  const box = document.createElement('div');
  box.style.cssText = 'position:absolute;width:0;height:0;overflow:hidden';
  const probe = box.appendChild(document.createElement('div'));
  // Without a height of its own some browsers put it as far up instead.
  probe.style.cssText = 'position:absolute;top:1e9px;height:1px';
  document.body.append(box);
  const length = probe.offsetTop - spareLength;
  box.remove();
  return length;
}

/** The scrollers that are moving; views put their updates off meanwhile. */
const moving = new Set<Scroller>();
extendRoot({
  get isScrolling() {
    return moving.size > 0;
  },
});

/** Reads positions and animations however they are passed: (x, y, animate), ([x, y], animate) or ({x, y}, animate). */
function readArguments(x: any, y: any, animate?: Animated): [x: any, y: any, animate?: Animated] {
  // With an object first, the second argument is the animation: ([0, 50], true) becomes [0, 50,
  // true]. An axis missing from the object comes out as undefined and is left where it is.
  return x && typeof x === 'object'
    ? ([...(Array.isArray(x) ? [x[0], x[1]] : [x.x, x.y]), y] as [any, any, any])
    : [x, y, animate];
}

/** Owns the scrolling of one element. */
export class Scroller extends Evented {
  static {
    define(this, 'Dova.scroll.Scroller', {
      alias: 'scroller.scroller',
      mixins: { factoryable: Factoryable },
      factoryConfig: { defaultType: 'scroller' },
      isScroller: true,
      _spacerCls: 'w-domscroller-spacer',
      config: {
        element: null,
        x: true,
        y: true,
        direction: null,
        size: null,
        spacerXY: null,
        directionLock: false,
        disabled: null,
        indicators: null,
        maxPosition: { x: 0, y: 0 },
        maxUserPosition: { x: 0, y: 0 },
        minPosition: { x: 0, y: 0 },
        minUserPosition: { x: 0, y: 0 },
        momentumEasing: null,
        slotSnapSize: { x: 0, y: 0 },
        rtl: null,
        component: null,
      },
      isScrolling: false,
      positionDirty: false,
      suspendSync: 0,
      isReflecting: false,
      maxSpacerMargin: 0,
    });
  }

  static viewport: Scroller | null = null;
  declare static create: (config: any, defaultType?: string) => Scroller;

  declare readonly isScroller: true;
  declare readonly _spacerCls: string;
  declare getElement: () => DovaElement | null;
  declare setElement: (element: DovaElement | Node | string | null) => void;
  declare getX: () => Axis;
  declare setX: (x: Axis) => void;
  declare getY: () => Axis;
  declare setY: (y: Axis) => void;
  declare getDirection: () => string | null;
  declare setDirection: (direction: string | null) => void;
  declare setSize: (size: number | Partial<Position> | null) => void;
  declare setSpacerXY: (position: Position) => void;
  declare getComponent: () => Component | null;
  declare setComponent: (component: Component | null) => void;

  declare position: Position;
  /** The element may have scrolled since the position was read. */
  declare positionDirty: boolean;
  declare isScrolling: boolean;
  declare isReflecting: boolean;
  /** The partner that this one has followed last. */
  declare private leader?: Scroller;
  declare suspendSync: number;
  declare maxSpacerMargin: number;
  declare trackingScrollLeft?: number;
  declare trackingScrollTop?: number;
  declare id: string;
  declare private _element: DovaElement | null;
  declare private _component: Component | null;
  declare private _direction: string | null;
  declare private _size?: number | Partial<Position> | null;
  declare private _partners: Record<string, Partner>;
  declare private _spacer?: DovaElement;
  declare private scrollListener?: ListenerHandle;
  declare private endTimer?: number;

  get component(): Component | null {
    return this.getComponent();
  }

  set component(component: Component | null) {
    this.setComponent(component);
  }

  /**
   * Position, partners and id are set before the base takes the config, since updaters and
   * partners rely on them. The objects are made per instance; on the prototype all scrollers would
   * share them.
   */
  override construct(config?: any): void {
    this.position = { x: 0, y: 0 };
    this._partners = {};
    this.id = makeId(null, 'dova-scroller-');
    super.construct(config);
  }

  applyElement(element: ElementLike): DovaElement | null {
    this.scrollListener?.destroy();
    return element ? get(element) : null;
  }

  updateElement(element: DovaElement | null): void {
    this.positionDirty = true;
    if (!element) {
      return;
    }
    const isBody = element.dom === document.body || element.dom === document.documentElement;
    // The page's own scroll events are fired at the document, not at the body or the root element,
    // so the listener goes there, while the offsets belong to the element that really scrolls.
    const source = isBody ? get(document) : element;
    if (isBody) {
      this._element = get(document.scrollingElement ?? document.documentElement);
    }
    this.scrollListener = source.on({
      scroll: this.onDomScroll,
      scrollend: this.onElementScrollEnd,
      scope: this,
      destroyable: true,
      delegated: false,
    });
    this.initXStyle();
    this.initYStyle();
    // updateSize does nothing without a live element, so a size that was set earlier is applied
    // here. The overflow styles are set again above for the same reason.
    const size = this._size;
    if (size) {
      this.updateSize(size);
    }
  }

  /** The element, as long as it can be scrolled. */
  private liveElement(): DovaElement | null {
    const element = this.getElement();
    return element?.dom && !element.destroyed ? element : null;
  }

  updateX(): void {
    this.initXStyle();
  }

  updateY(): void {
    this.initYStyle();
  }

  updateDirection(direction: string | null): void {
    // A known name sets both axes. Otherwise the name is derived from the axes: x false and y true
    // give 'vertical', two 'scroll' give 'both', two false give null.
    const axes = direction && directions[direction];
    if (axes) {
      this.setX(axes.x);
      this.setY(axes.y);
      return;
    }
    const [x, y] = [this.getX(), this.getY()];
    const derived =
      x && y
        ? x === 'scroll' && y === 'scroll'
          ? 'both'
          : 'auto'
        : y
          ? 'vertical'
          : x
            ? 'horizontal'
            : null;
    this._direction = derived;
  }

  initXStyle(): void {
    this.liveElement()?.setStyle('overflow-x', overflowOf(this.getX()));
  }

  initYStyle(): void {
    this.liveElement()?.setStyle('overflow-y', overflowOf(this.getY()));
  }

  /** Stretches the range of scrolling to a size, by an element at its far end. */
  updateSize(size: number | Partial<Position> | null): void {
    if (!this.liveElement()) {
      return;
    }
    // Null hides the spacer, so the range falls back to that of the content. _spacer is read
    // directly, as getSpacer would create one just to hide it.
    if (size === null || size === undefined) {
      this._spacer?.hide();
      return;
    }
    const { x = 0, y = 0 } = isNumber(size) ? { x: size, y: size } : size;
    // The spacer stands one pixel before the end: a height of 5000 puts it at 4999. Zero or less
    // puts it at 0.
    const end = (length: number) => (length > 0 ? this.constrainScrollRange(length) - 1 : 0);
    this.setSpacerXY({ x: end(x), y: end(y) });
    this.getSpacer().show();
  }

  applySpacerXY(position: Position | null, former?: Position | null): Position | null | undefined {
    return position && former && position.x === former.x && position.y === former.y ? undefined : position;
  }

  updateSpacerXY(position: Position | null): void {
    if (position) {
      this.getSpacer().setLocalXY(this.convertX(position.x), position.y);
    }
  }

  getSpacer(): DovaElement {
    if (!this._spacer) {
      const element = this.getElement() as DovaElement;
      element.position();
      this._spacer = element.createChild({ cls: this._spacerCls, role: 'presentation' }) as DovaElement;
      this._spacer.setVisibilityMode(2);
    }
    return this._spacer;
  }

  /** No range is longer than the browser can make one. */
  constrainScrollRange(length: number): number {
    // Shorter lengths skip the measuring. From a million up, the limit is measured once for each
    // pixel ratio: were it 15,000,000, a length of 20,000,000 would be cut to that.
    if (length < safeLength) {
      return length;
    }
    const ratio = window.devicePixelRatio;
    if (!longest.has(ratio)) {
      longest.set(ratio, measureLongest());
    }
    return Math.min(length, longest.get(ratio) as number);
  }

  /** The size the range is stretched to, else that of the content. */
  getSize(): any {
    // A size that was set comes back as it was given, so a plain number stays a number and is not
    // turned into a pair.
    const element = this.liveElement();
    return (
      this._size ?? (element ? { x: element.dom.scrollWidth, y: element.dom.scrollHeight } : { x: 0, y: 0 })
    );
  }

  getClientSize(): Position {
    const { clientWidth: x = 0, clientHeight: y = 0 } = this.liveElement()?.dom ?? {};
    return { x, y };
  }

  /**
   * Content 1200 high in a view of 500 can be scrolled down to 700. Without a live element both
   * axes give 0.
   */
  getMaxPosition(): Position {
    const dom = this.liveElement()?.dom;
    return dom
      ? {
          x: Math.max(dom.scrollWidth - dom.clientWidth, 0),
          y: Math.max(dom.scrollHeight - dom.clientHeight, 0),
        }
      : { x: 0, y: 0 };
  }

  /** What the element's scroll bars take of it. */
  getScrollbarSize(): { width: number; height: number } {
    const dom = this.liveElement()?.dom;
    const [x, y] = [this.getX(), this.getY()];
    const size = { width: 0, height: 0 };
    if (dom && (x || y)) {
      const bars = getScrollbarSize();
      // The bar for sideways scrolling lies along the bottom and takes height, the other one takes
      // width. With 'scroll' a bar counts whether needed or not, with true only while the content
      // is larger than the view.
      if (x === 'scroll' || (x && dom.scrollWidth > dom.clientWidth)) {
        size.height = bars.height;
      }
      if (y === 'scroll' || (y && dom.scrollHeight > dom.clientHeight)) {
        size.width = bars.width;
      }
    }
    return size;
  }

  getPosition(): Position {
    if (this.positionDirty) {
      this.updateDomScrollPosition();
    }
    return this.position;
  }

  getElementScroll(element: DovaElement): { left: number; top: number } {
    return element.getScroll();
  }

  updateDomScrollPosition(): Position {
    const element = this.liveElement();
    // A hidden element reports 0 for its offsets, so the last tracked ones stand in. With no live
    // element the position stays as it was last known.
    if (element && isDisplayed(element.dom)) {
      const { left, top } = this.getElementScroll(element);
      this.position = { x: left, y: top };
    } else if (element) {
      this.position = { x: this.trackingScrollLeft ?? 0, y: this.trackingScrollTop ?? 0 };
    }
    this.positionDirty = false;
    return this.position;
  }

  /** Scrolls to a position; negative numbers count from the end. */
  scrollTo(x: any, y?: any, animate?: Animated): this {
    const [givenX, givenY, options] = readArguments(x, y, animate);
    // The range is measured only for negative numbers. With a maximum of 700, -20 becomes 680 and
    // -800 becomes 0. Null and undefined pass through, and doScrollTo leaves that axis alone.
    const max = givenX < 0 || givenY < 0 ? this.getMaxPosition() : { x: 0, y: 0 };
    const at = (value: any, end: number) => (value < 0 ? Math.max(end + value, 0) : value);
    this.doScrollTo(at(givenX, max.x), at(givenY, max.y), options);
    return this;
  }

  scrollBy(x: any, y?: any, animate?: Animated): this {
    const [deltaX, deltaY, options] = readArguments(x, y, animate);
    const position = this.getPosition();
    // A delta of -80 from 50 stops at 0; the far end is left to the browser to limit. What is no
    // number becomes null, which leaves the axis where it is.
    const from = (start: number, delta: any) => (isNumber(delta) ? Math.max(start + delta, 0) : null);
    this.doScrollTo(from(position.x, deltaX), from(position.y, deltaY), options);
    return this;
  }

  doScrollTo(
    x: number | null | undefined,
    y: number | null | undefined,
    animate?: Animated,
    _isPartner?: boolean,
  ): void {
    const element = this.liveElement();
    if (!element) {
      return;
    }
    // Infinity, as scrollToEnd passes it, means the far end. It is replaced here, since the
    // browser takes an offset that is not finite as 0.
    const max =
      x === Number.POSITIVE_INFINITY || y === Number.POSITIVE_INFINITY ? this.getMaxPosition() : null;
    const left = x === Number.POSITIVE_INFINITY ? max?.x : x;
    const top = y === Number.POSITIVE_INFINITY ? max?.y : y;
    const { dom } = element;
    if (animate) {
      const to = { scrollTop: top, scrollLeft: left == null ? left : this.convertX(left) };
      element.animate({ ...(typeof animate === 'object' ? animate : {}), to });
    } else {
      if (top != null) {
        dom.scrollTop = top;
      }
      if (left != null) {
        dom.scrollLeft = this.convertX(left);
      }
      // The scroll event comes later, so the new offsets are remembered at once. An animation has
      // not moved anything yet; its steps are tracked by their scroll events.
      this.track();
    }
    // The browser limits what it is given: 900 in a range of 700 ends at 700. The position is
    // therefore read back, not taken from the arguments.
    this.positionDirty = true;
  }

  /**
   * Changes nothing here. doScrollTo and updateSpacerXY pass their horizontal values through it,
   * so a subclass can map them to those of the DOM.
   */
  convertX(x: number): number {
    return x;
  }

  scrollToTop(animate?: Animated): this {
    return this.scrollTo(0, 0, animate);
  }

  scrollToEnd(animate?: Animated): this {
    return this.scrollTo(Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY, animate);
  }

  /** Scrolls until an element can be seen; with `highlight` it lights up then. */
  scrollIntoView(target: ElementLike, horizontal?: boolean, animate?: Animated, highlight?: any): this {
    const view = this.liveElement();
    const element = get(target);
    if (!element || !view) {
      return this;
    }
    const { x, y } = this.getPosition();
    const position = element.getScrollIntoViewXY(view, x, y);
    const newX = horizontal === false ? x : position.x;
    if (highlight) {
      const options = typeof highlight === 'object' ? highlight : undefined;
      const light = () => element.dom && element.highlight(undefined, options);
      // Without movement there is no scroll event and so no "scrollend" to wait for. Otherwise the
      // listener is added before the scrolling starts and goes after one call.
      if (newX === x && position.y === y) {
        light();
      } else {
        this.on('scrollend', light, null, { single: true });
      }
    }
    this.doScrollTo(newX, position.y, animate);
    return this;
  }

  /** Whether an element lies inside the view, on each axis. */
  isInView(target: ElementLike): { x: boolean; y: boolean } {
    return this.doIsInView(target);
  }

  doIsInView(target: ElementLike, horizontalOnly?: boolean): { x: boolean; y: boolean } {
    const view = this.liveElement();
    const element = get(target);
    if (!view || !element || !view.contains(element)) {
      return { x: false, y: false };
    }
    // An element must lie wholly inside: one from 40 to 140 in a view from 0 to 100 counts as out
    // of view. With horizontalOnly, y comes out false wherever the element is.
    const [inner, outer] = [element.getRegion(), view.getClientRegion()];
    return {
      x: inner.left >= outer.left && inner.right <= outer.right,
      y: !horizontalOnly && inner.top >= outer.top && inner.bottom <= outer.bottom,
    };
  }

  refresh(): this {
    this.positionDirty = true;
    this.fireEvent('refresh', this);
    return this;
  }

  onDomScroll(): void {
    if (!this.liveElement()) {
      return;
    }
    const { x, y } = this.updateDomScrollPosition();
    this.track();
    // "scrollstart" comes once per movement, while each scroll event gives a move and restarts the
    // timer. Events at 0, 16 and 32 ms give one start, three moves and an end at about 132 ms.
    if (!this.isScrolling) {
      this.isScrolling = true;
      moving.add(this);
      this.tell('start', x, y);
    }
    this.tell('move', x, y);
    clearTimeout(this.endTimer);
    // A listener may have destroyed the scroller during tell. A timer set now would no longer be
    // cleared by destroy.
    if (!this.destroyed) {
      this.endTimer = window.setTimeout(() => this.onDomScrollEnd(), endDelay);
    }
  }

  /** The browser has come to rest. "scrollend" follows when the user has, too. */
  onElementScrollEnd(): void {
    if (this.liveElement() && this.hasListeners.elementscrollend) {
      const { x, y } = this.getPosition();
      this.fireEvent('elementscrollend', this, x, y);
    }
  }

  onDomScrollEnd(): void {
    // The flag and the set are cleared first, so listeners to the end already see this scroller at
    // rest.
    this.isScrolling = false;
    moving.delete(this);
    if (this.liveElement()) {
      const { x, y } = this.getPosition();
      this.tell('end', x, y);
    }
  }

  private tell(phase: Phase, x: number, y: number): void {
    const { event, component: hook, partner } = phases[phase];
    this.invokePartners(partner, x, y);
    if (this.hasListeners[event]) {
      this.fireEvent(event, this, x, y);
    }
    // Asked here, because the listeners just called may have destroyed the scroller.
    const component = this.destroyed ? null : (this.getComponent() as (Component & ScrollHooks) | null);
    component?.[hook]?.(x, y);
    if (GlobalEvents.hasListeners[event]) {
      GlobalEvents.fireEvent(event, this, x, y);
    }
  }

  /** Remembers the position, for when a layout makes the browser forget it. */
  private track(): void {
    const { dom } = this.getElement() as DovaElement;
    // Offsets of a hidden element read 0 and would wipe out the remembered ones.
    if (isDisplayed(dom)) {
      this.trackingScrollLeft = dom.scrollLeft;
      this.trackingScrollTop = dom.scrollTop;
    }
  }

  restoreState(): void {
    const dom = this.liveElement()?.dom;
    if (dom && this.trackingScrollTop !== undefined) {
      if (dom.scrollTop !== this.trackingScrollTop) {
        dom.scrollTop = this.trackingScrollTop;
      }
      if (dom.scrollLeft !== this.trackingScrollLeft) {
        dom.scrollLeft = this.trackingScrollLeft;
      }
    }
  }

  /** Keeps two scrollers together, on one axis or on both. */
  addPartner(scroller: Scroller, axis?: 'x' | 'y'): void {
    // Each holds the other under its id, so either can lead. Adding the same pair again replaces
    // the entry and its axis.
    this._partners[scroller.id] = { scroller, axis };
    scroller._partners[this.id] = { scroller: this, axis };
  }

  removePartner(scroller: Scroller): void {
    delete this._partners[scroller.id];
    delete scroller._partners[this.id];
    // If the two part during a movement, the end that would clear the flag no longer arrives, so
    // it is cleared here.
    this.isReflecting = false;
    scroller.isReflecting = false;
  }

  suspendPartnerSync(): void {
    // Calls are counted, so each suspend needs its own resume. Only leading is suspended: partners
    // can still move this scroller.
    this.suspendSync++;
  }

  resumePartnerSync(syncNow?: boolean): void {
    this.suspendSync = Math.max(this.suspendSync - 1, 0);
    if (syncNow && !this.suspendSync) {
      this.syncWithPartners();
    }
  }

  /** Goes where the partners are. */
  syncWithPartners(): void {
    for (const { scroller, axis } of Object.values(this._partners)) {
      const { x, y } = scroller.getPosition();
      this.doScrollTo(axis === 'y' ? null : x, axis === 'x' ? null : y, undefined, true);
    }
  }

  private invokePartners(
    hook: 'onPartnerScrollStart' | 'onPartnerScroll' | 'onPartnerScrollEnd',
    x: number,
    y: number,
  ): void {
    // A scroller that follows another leads its other partners, but not those that the leader leads itself.
    const leader = this.isReflecting ? this.leader : null;
    if (!this.suspendSync) {
      for (const { scroller } of Object.values(this._partners)) {
        // Say A leads B, and B also has D, which is no partner of A. When B's own scroll event
        // arrives, it skips A and A's other partners but passes the movement on to D.
        if (leader && (scroller === leader || leader._partners[scroller.id])) {
          continue;
        }
        scroller.isReflecting = true;
        scroller.leader = this;
        scroller[hook](this, x, y);
        // The flag stays up between moves, since the partner's own scroll events come later than
        // the hook.
        if (hook === 'onPartnerScrollEnd') {
          scroller.isReflecting = false;
        }
      }
    }
  }

  onPartnerScrollStart(_source: Scroller, _x: number, _y: number): void {}

  /** Two that moved at once have gone apart. */
  onPartnerScrollEnd(source: Scroller, x: number, y: number): void {
    this.onPartnerScroll(source, x, y);
  }

  onPartnerScroll(source: Scroller, x: number, y: number): void {
    const axis = this._partners[source.id]?.axis;
    this.doScrollTo(axis === 'y' ? null : x, axis === 'x' ? null : y, undefined, true);
  }

  /** @deprecated */
  getScroller(): this {
    return this;
  }

  override destroy(): void {
    clearTimeout(this.endTimer);
    moving.delete(this);
    for (const { scroller } of Object.values(this._partners)) {
      this.removePartner(scroller);
    }
    // liveElement needs the element, so the styles are reset before _element is cleared.
    this.liveElement()?.setStyle({ 'overflow-x': '', 'overflow-y': '' });
    this._spacer?.destroy();
    this.scrollListener?.destroy();
    this._element = null;
    this._component = null;
    super.destroy();
  }
}

/** What is hidden seems to be at its start, and is back at its place once it can be seen. */
const isDisplayed = (element: HTMLElement): boolean => element.getClientRects().length > 0;

/**
 * With 'hidden' the user cannot scroll that axis, but scrollTo still can.
 */
const overflowOf = (axis: Axis) => (axis === false ? 'hidden' : axis === true ? 'auto' : axis);

const members = {
  /** Makes a scroller, or one from a config, the one of the whole page. */
  setViewportScroller(scroller: any): void {
    Scroller.viewport = scroller ? Scroller.create(scroller) : null;
  },
};
extendRoot(members);
type Members = typeof members;
declare module '../core/namespace' {
  interface DovaRoot extends Members {
    readonly isScrolling: boolean;
  }
}
void Dova;
