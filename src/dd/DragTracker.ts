import { define } from '../core/class/define';
import { isString } from '../core/lang';
import { Dova } from '../core/namespace';
import { Observable } from '../core/Observable';
import type { DovaElement } from '../dom/DovaElement';
import { type ElementLike, get, getDoc } from '../dom/lookups';
import { Region } from '../dom/Region';
import type { DovaEvent } from '../event/DovaEvent';
import { KeyNav } from '../event/KeyNav';
import { keyCodes } from '../event/keyCodes';

type XY = [x: number, y: number];

export interface DragTrackerOptions {
  el: DovaElement | HTMLElement | string;
  /** The element that takes the presses. */
  handle: DovaElement | HTMLElement | string;
  /** Selector of the descendants of the handle that do; an element is a handle of its own. */
  delegate: string | DovaElement | HTMLElement;
  /** Pixels that the pointer moves before the drag starts. */
  tolerance: number;
  /** Starts the drag of a held press after so many milliseconds, or after a second. */
  autoStart: boolean | number;
  trackOver: boolean;
  overCls: string;
  handleCls: string;
  preventDefault: boolean;
  /** What the drag stays in. */
  constrainTo: Region | DovaElement | HTMLElement | string | false | null;
  disabled: boolean;
}

export interface DragTracker extends Omit<DragTrackerOptions, 'el' | 'handle' | 'delegate'> {}

/** Follows a press, the moves after it and the release. */
export class DragTracker extends Observable {
  static {
    define(this, 'Dova.dd.DragTracker', {
      active: false,
      trackOver: false,
      tolerance: 5,
      autoStart: false,
      disabled: false,
      cancelOnEsc: false,
      mouseIsDown: false,
      dragEnded: false,
      mouseIsOut: false,
    });
  }

  declare el: DovaElement;
  declare handle: DovaElement;
  declare delegate?: DragTrackerOptions['delegate'];
  /** Those that take the class for hovering. */
  declare handleEls?: (DovaElement & { region?: string })[];
  declare mouseIsOut: boolean;
  /** Whether the Escape key calls a drag off. */
  declare cancelOnEsc: boolean;
  declare active: boolean;
  declare mouseIsDown: boolean;
  declare dragEnded: boolean;
  declare dragTarget: HTMLElement;
  declare startXY: XY;
  declare lastXY: XY;
  declare startRegion: Region;
  declare dragRegion: Region;
  declare keyNav?: KeyNav;
  /** The pointer that has pressed; keys have none. */
  declare private pointerId?: number;
  declare private timer?: number;
  declare private isCancelled?: boolean;
  declare private constrainRegion?: Region;

  override construct(config?: Partial<DragTrackerOptions> & Record<string, any>): void {
    this.dragRegion = new Region(0, 0, 0, 0);
    super.construct(config);
    if (this.el) {
      this.initEl(this.el);
    }
  }

  /** For handles that can be moved by keys. */
  onResizeKeyDown?(event: DovaEvent): unknown;

  onBeforeStart(_event?: DovaEvent): unknown {
    return undefined;
  }
  onStart(_event?: DovaEvent): void {}
  onDrag(_event?: DovaEvent): void {}
  onEnd(_event?: DovaEvent): void {}
  /** For a press that became no drag, and for a drag that was called off. */
  onCancel(_event?: DovaEvent): void {}

  initEl(given: ElementLike): void {
    this.el = get(given);
    if (this.delegate && !isString(this.delegate)) {
      this.handle = get(this.delegate);
    }
    if (this.handle) {
      this.handle = get(this.handle);
      this.delegate = undefined;
    }
    this.handle ??= this.el;
    const { handle, delegate } = this;
    const options = delegate ? { delegate: delegate as string } : {};
    if (!delegate) {
      // The rest of the element keeps its text selectable. Delegates lose theirs while they are pressed.
      handle.unselectable();
    }
    this.mon(handle, 'dragstart', (event: DovaEvent) => event.stopPropagation(), null, options);
    this.mon(handle, 'touchmove', this.onTouchMove, this, { translate: false });
    if (this.isScrollable()) {
      // A swipe scrolls here; only a long press or a mouse drags.
      this.mon(handle, 'longpress', this.onMouseDown, this, options);
      this.mon(handle, 'pointerdown', this.onMousePointerDown, this, options);
      this.mon(handle, 'contextmenu', (event: DovaEvent) => event.stopEvent(), null, options);
    } else {
      this.mon(handle, 'mousedown', this.onMouseDown, this, options);
    }
    if (this.trackOver || this.overCls) {
      this.mon(handle, { mouseover: this.onMouseOver, mouseout: this.onMouseOut, scope: this, ...options });
    }
    const key = (event: DovaEvent) => this.onResizeKeyDown?.(event) ?? true;
    this.keyNav = new KeyNav(this.el, {
      up: key,
      down: key,
      left: key,
      right: key,
      defaultEventAction: false,
    });
  }

  private isScrollable(): boolean {
    if (!Dova.supports.Touch) {
      return false;
    }
    const scroller = Dova.ComponentManager?.fromElement(this.el)?.getScrollable?.();
    const scrolls = scroller && (scroller.getX() || scroller.getY());
    const element = scrolls && scroller.getElement();
    return (
      !!element &&
      element.contains(this.handle) &&
      (!this.delegate || !!element.down(this.delegate as string))
    );
  }

  private onMousePointerDown(event: DovaEvent, target: HTMLElement): void {
    if (event.pointerType === 'mouse') {
      this.onMouseDown(event, target);
    }
  }

  /** A second finger ends the drag of the first. */
  private onTouchStart(event: DovaEvent): void {
    if (event.browserEvent.touches?.length > 1) {
      this.onMouseUp(event);
    }
  }

  /** A finger that drags must not scroll the page as well, which would end the drag. */
  onTouchMove(event: DovaEvent): void {
    if (this.mouseIsDown) {
      event.preventDefault();
    }
  }

  enable(): void {
    this.disabled = false;
  }

  disable(): void {
    this.disabled = true;
  }

  // ---- Hovering

  onMouseOver(event: DovaEvent, target: HTMLElement): void {
    const cameFromInside = !event.relatedTarget || event.target.contains(event.relatedTarget);
    if (!this.disabled && (this.delegate || cameFromInside)) {
      this.mouseIsOut = false;
      this.toggleHandles(true);
      this.fireEvent('mouseover', this, event, this.delegate ? target : this.handle);
    }
  }

  onMouseOut(event: DovaEvent): void {
    if (this.mouseIsDown) {
      this.mouseIsOut = true;
    } else {
      this.toggleHandles(false);
      this.fireEvent('mouseout', this, event);
    }
  }

  private toggleHandles(over: boolean): void {
    const { handleCls, overCls } = this;
    if (handleCls) {
      for (const handle of this.handleEls ?? []) {
        handle[over ? 'addCls' : 'removeCls']([`${handleCls}-${handle.region}-over`, overCls]);
      }
    }
  }

  // ---- The gesture

  onMouseDown(given: DovaEvent, target?: HTMLElement): void {
    const event = given.type === 'longpress' ? (given.parentEvent ?? given) : given;
    const press = event.parentEvent ?? event;
    if (this.disabled || press.dragTracked || event.button > 0) {
      return;
    }
    this.dragTarget = this.delegate ? target : this.handle.dom;
    this.startXY = event.getXY();
    this.lastXY = this.startXY;
    this.startRegion = get(this.dragTarget).getRegion();
    if (
      this.fireEvent('mousedown', this, event) === false ||
      this.fireEvent('beforedragstart', this, event) === false ||
      this.onBeforeStart(event) === false
    ) {
      return;
    }
    this.mouseIsDown = true;
    this.pointerId = event.browserEvent.pointerId;
    press.dragTracked = true;
    event.stopPropagation();
    if (this.preventDefault !== false || event.pointerType === 'touch') {
      event.preventDefault();
    }
    getDoc().on(this.documentListeners);
    document.documentElement.classList.add('w-dragging');
    this.dragEnded = false;
    if (!this.tolerance) {
      this.triggerStart();
    } else if (this.autoStart) {
      const wait = this.autoStart === true ? 1000 : this.autoStart;
      this.timer = window.setTimeout(() => this.triggerStart(event), wait);
    }
  }

  private get documentListeners(): object {
    return {
      scope: this,
      capture: true,
      mousemove: this.onMouseMove,
      mouseup: this.onMouseUp,
      touchcancel: this.onTouchCancel,
      touchstart: { fn: this.onTouchStart, translate: false },
      selectstart: this.stopSelect,
      // The browser's own drag, of an image below the handle, would take the pointer away.
      dragstart: this.stopSelect,
      ...(this.cancelOnEsc ? { keydown: this.onKeyDown } : {}),
    };
  }

  private onKeyDown(event: DovaEvent): void {
    if (this.active && event.getKey() === keyCodes.ESC) {
      event.stopEvent();
      this.cancelDrag(event);
    }
  }

  stopSelect(event: DovaEvent): void {
    event.stopEvent();
  }

  /** Whether an event comes from another pointer than the one that drags: a mouse beside the finger, say. */
  private isForeign({ browserEvent }: DovaEvent): boolean {
    const { pointerId = this.pointerId } = browserEvent;
    return this.pointerId !== undefined && pointerId !== this.pointerId;
  }

  onMouseMove(event: DovaEvent): void {
    if (this.isForeign(event)) {
      return;
    }
    event.stopPropagation();
    if (this.preventDefault !== false) {
      event.preventDefault();
    }
    if (this.dragEnded) {
      return;
    }
    this.lastXY = event.getXY();
    if (!this.active) {
      const [dx, dy] = [this.lastXY[0] - this.startXY[0], this.lastXY[1] - this.startXY[1]];
      if (Math.max(Math.abs(dx), Math.abs(dy)) <= this.tolerance) {
        return;
      }
      event.claimGesture();
      this.triggerStart(event);
    }
    if (this.fireEvent('mousemove', this, event) === false) {
      this.onMouseUp(event);
    } else {
      this.onDrag(event);
      this.fireEvent('drag', this, event);
    }
  }

  triggerStart(event?: DovaEvent): void {
    clearTimeout(this.timer);
    this.active = true;
    this.onStart(event);
    this.fireEvent('dragstart', this, event);
  }

  onMouseUp(event: DovaEvent): void {
    if (this.isForeign(event)) {
      return;
    }
    this.mouseIsDown = false;
    if (this.mouseIsOut) {
      this.mouseIsOut = false;
      this.onMouseOut(event);
    }
    if (this.preventDefault !== false) {
      event.preventDefault();
    }
    this.fireEvent('mouseup', this, event);
    this.endDrag(event);
  }

  /** Calls the gesture off: nothing is dropped, and `onCancel` puts back what the drag has changed. */
  cancelDrag(event = {} as DovaEvent): void {
    this.isCancelled = true;
    try {
      this.endDrag(event);
    } finally {
      this.isCancelled = false;
    }
  }

  /** The browser has made something else of the gesture, such as scrolling. */
  private onTouchCancel(event: DovaEvent): void {
    if (!this.isForeign(event)) {
      this.cancelDrag(event);
    }
  }

  endDrag(event: DovaEvent): void {
    const wasActive = this.active;
    getDoc().un(this.documentListeners);
    document.documentElement.classList.remove('w-dragging');
    clearTimeout(this.timer);
    this.active = false;
    this.mouseIsDown = false;
    this.dragEnded = true;
    if (wasActive && !this.isCancelled) {
      this.onEnd(event);
    } else {
      this.onCancel(event);
    }
    if (wasActive) {
      this.fireEvent('dragend', this, event);
    }
    this.constrainRegion = undefined;
  }

  // ---- Positions

  getDragTarget(): HTMLElement {
    return this.dragTarget;
  }

  getDragCt(): DovaElement {
    return this.el;
  }

  getConstrainRegion(): Region {
    const { constrainTo } = this;
    if (constrainTo instanceof Region) {
      return constrainTo;
    }
    this.constrainRegion ??= get(
      (constrainTo as DovaElement | null) ?? this.getDragCt(),
    ).getViewRegion() as Region;
    return this.constrainRegion;
  }

  /** The pointer's position: as it is, or kept in the region itself ("point") or with what it drags ("dragTarget"). */
  getXY(mode?: 'point' | 'dragTarget'): XY {
    const xy = this.lastXY;
    if (mode === 'point') {
      const region = this.getConstrainRegion();
      const within = (value: number, min: number, max: number) => Math.max(Math.min(value, max), min);
      return [within(xy[0], region.left, region.right), within(xy[1], region.top, region.bottom)];
    }
    if (mode === 'dragTarget') {
      const region = this.getConstrainRegion();
      const { startRegion, startXY } = this;
      // The right and bottom edges first, so that the start wins when there isn't room for all.
      const fitted = (
        position: number,
        start: number,
        near: number,
        far: number,
        min: number,
        max: number,
      ) => {
        const offset = Math.min(position - start, max - far);
        return start + Math.max(offset, min - near);
      };
      xy[0] = fitted(xy[0], startXY[0], startRegion.left, startRegion.right, region.left, region.right);
      xy[1] = fitted(xy[1], startXY[1], startRegion.top, startRegion.bottom, region.top, region.bottom);
    }
    return xy;
  }

  getOffset(mode?: 'point' | 'dragTarget'): XY {
    const [x, y] = this.getXY(mode);
    return [x - this.startXY[0], y - this.startXY[1]];
  }

  override destroy(): void {
    if (this.mouseIsDown || this.active) {
      this.cancelDrag();
    }
    this.keyNav?.destroy();
    super.destroy();
  }
}
