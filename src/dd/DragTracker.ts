import { define } from '../core/class/define';
import { Dova } from '../core/namespace';
import { Observable } from '../core/Observable';
import { get, getDoc } from '../dom/lookups';
import { Region } from '../dom/Region';
import { KeyNav } from '../event/KeyNav';
import { keyCodes } from '../event/keyCodes';

type XY = [x: number, y: number];

export interface DragTrackerOptions {
  el: any;
  /** The element that takes the presses. */
  handle: any;
  /** Descendants of the handle that do. */
  delegate: any;
  /** Pixels that the pointer moves before the drag starts. */
  tolerance: number;
  /** Starts the drag of a held press after so many milliseconds, or after a second. */
  autoStart: boolean | number;
  trackOver: boolean;
  overCls: string;
  handleCls: string;
  preventDefault: boolean;
  constrainTo: any;
  disabled: boolean;
}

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

  declare el: any;
  declare handle: any;
  declare delegate: any;
  declare tolerance: number;
  declare autoStart: boolean | number;
  declare constrainTo: any;
  declare disabled: boolean;
  /** Whether the Escape key calls a drag off. */
  declare cancelOnEsc: boolean;
  declare active: boolean;
  declare mouseIsDown: boolean;
  declare dragEnded: boolean;
  declare dragTarget: any;
  declare startXY: XY;
  declare lastXY: XY;
  declare startRegion: Region;
  declare dragRegion: Region;
  declare keyNav?: KeyNav;
  declare private timer?: number;
  declare private isCancelled?: boolean;
  declare private constrainRegion?: Region;
  [option: string]: any;

  override construct(config?: Partial<DragTrackerOptions> & Record<string, any>): void {
    this.dragRegion = new Region(0, 0, 0, 0);
    super.construct(config);
    if (this.el) {
      this.initEl(this.el);
    }
  }

  onBeforeStart(_event?: any): unknown {
    return undefined;
  }
  onStart(_event?: any): void {}
  onDrag(_event?: any): void {}
  onEnd(_event?: any): void {}
  /** For a press that became no drag, and for a drag that was called off. */
  onCancel(_event?: any): void {}

  initEl(given: any): void {
    this.el = get(given);
    if (this.delegate?.isElement || this.delegate?.nodeType) {
      this.handle = get(this.delegate);
    }
    if (this.handle) {
      this.handle = get(this.handle);
      this.delegate = undefined;
    }
    this.handle ??= this.el;
    const { handle, delegate } = this;
    const options = delegate ? { delegate } : {};
    if (!delegate) {
      // The rest of the element keeps its text selectable. Delegates lose theirs while they are pressed.
      handle.unselectable();
    }
    this.mon(handle, 'dragstart', (event: any) => event.stopPropagation(), null, options);
    this.mon(handle, 'touchmove', this.onTouchMove, this, { translate: false });
    if (this.isScrollable()) {
      // A swipe scrolls here; only a long press or a mouse drags.
      this.mon(handle, 'longpress', this.onMouseDown, this, options);
      this.mon(handle, 'pointerdown', this.onMousePointerDown, this, options);
      this.mon(handle, 'contextmenu', (event: any) => event.stopEvent(), null, options);
    } else {
      this.mon(handle, 'mousedown', this.onMouseDown, this, options);
    }
    if (this.trackOver || this.overCls) {
      this.mon(handle, { mouseover: this.onMouseOver, mouseout: this.onMouseOut, scope: this, ...options });
    }
    const key = (event: any) => this.onResizeKeyDown?.(event) ?? true;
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
    return !!element && element.contains(this.handle) && (!this.delegate || !!element.down(this.delegate));
  }

  private onMousePointerDown(event: any, target: any): void {
    if (event.pointerType === 'mouse') {
      this.onMouseDown(event, target);
    }
  }

  /** A second finger ends the drag of the first. */
  private onTouchStart(event: any): void {
    if (event.browserEvent.touches?.length > 1) {
      this.onMouseUp(event);
    }
  }

  /** A finger that drags must not scroll the page as well, which would end the drag. */
  private onTouchMove(event: any): void {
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

  onMouseOver(event: any, target: any): void {
    const cameFromInside = !event.relatedTarget || event.target.contains(event.relatedTarget);
    if (!this.disabled && (this.delegate || cameFromInside)) {
      this.mouseIsOut = false;
      this.toggleHandles(true);
      this.fireEvent('mouseover', this, event, this.delegate ? target : this.handle);
    }
  }

  onMouseOut(event: any): void {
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

  onMouseDown(given: any, target?: any): void {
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
      touchcancel: this.onMouseUp,
      touchstart: { fn: this.onTouchStart, translate: false },
      selectstart: this.stopSelect,
      // The browser's own drag, of an image below the handle, would take the pointer away.
      dragstart: this.stopSelect,
      ...(this.cancelOnEsc ? { keydown: this.onKeyDown } : {}),
    };
  }

  private onKeyDown(event: any): void {
    if (this.active && event.getKey() === keyCodes.ESC) {
      event.stopEvent();
      this.cancelDrag(event);
    }
  }

  stopSelect(event: any): void {
    event.stopEvent();
  }

  onMouseMove(event: any): void {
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

  triggerStart(event?: any): void {
    clearTimeout(this.timer);
    this.active = true;
    this.onStart(event);
    this.fireEvent('dragstart', this, event);
  }

  onMouseUp(event: any): void {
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
  cancelDrag(event: any = {}): void {
    this.isCancelled = true;
    try {
      this.endDrag(event);
    } finally {
      this.isCancelled = false;
    }
  }

  endDrag(event: any): void {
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

  getDragTarget(): any {
    return this.dragTarget;
  }

  getDragCt(): any {
    return this.el;
  }

  getConstrainRegion(): Region {
    const { constrainTo } = this;
    if (constrainTo?.isRegion) {
      return constrainTo;
    }
    this.constrainRegion ??= get(constrainTo ?? this.getDragCt()).getViewRegion() as Region;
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
