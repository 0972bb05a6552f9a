import { Base } from '../core/class/Base';
import { define, instanceOf } from '../core/class/define';
import { join } from '../core/class/join';
import { Dova } from '../core/namespace';
import type { ListenerHandle } from '../core/Observable';
import { onInternalReady } from '../core/ready';
import { registeredNames } from '../core/registry';
import { type ElementLike, fly, get, getDoc, getDom, idOf } from '../dom/lookups';
import { Point, Region } from '../dom/Region';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import { keyCodes } from '../event/keyCodes';
import type { DragDrop } from './DragDrop';
import { type ElementWrapper, type PageUtilities, pageUtilities } from './pageUtilities';
import { compareTargets, sortByHeight } from './targetSearch';

type Hook = 'DragOver' | 'DragDrop' | 'DragOut';

export interface DragDropManagerClass extends PageUtilities {}

const makeMap = (): any => Object.create(null);

/** Browsers make a click of every press and release, also of those at the ends of a drag. */
function skipClick(): void {
  const stop = (event: Event) => {
    event.stopPropagation();
    event.preventDefault();
  };
  window.addEventListener('click', stop, true);
  setTimeout(() => window.removeEventListener('click', stop, true));
}

const stopBrowser = (event: Event) => event.preventDefault();

/** Follows the pointer from the press on an object to the release, and tells the object what it is dragged over. */
export class DragDropManagerClass extends Base {
  static {
    join(this, pageUtilities);
    define(this, 'Dova.dd.DragDropManager', {
      alternateClassName: ['Dova.dd.DragDropMgr', 'Dova.dd.DDM'],
      singleton: true,
      POINT: 0,
      INTERSECT: 1,
      mode: 0,
      notifyOccluded: false,
      dragCls: 'w-dd-drag-current',
      clickPixelThresh: 8,
      dragThreshMet: false,
      startX: 0,
      startY: 0,
      offsetX: 0,
      offsetY: 0,
      deltaX: 0,
      deltaY: 0,
      dragCurrent: null,
      mousedownEvent: null,
      currentTarget: null,
      isMouseDown: false,
      preventDefault: true,
      stopPropagation: false,
      locked: false,
      initialized: false,
      useCache: true,
      isEnding: false,
      isClearing: false,
    });
  }

  declare readonly POINT: 0;
  declare readonly INTERSECT: 1;
  /** What has to lie over a target: the pointer, or the dragged element. */
  declare mode: 0 | 1;
  /** Tells all targets below the pointer, not only the innermost that it can reach. */
  declare notifyOccluded: boolean;
  declare dragCls: string;
  /** Pixels that a press may move without becoming a drag. */
  declare clickPixelThresh: number;
  declare dragThreshMet: boolean;

  /** Objects by their ids, in each group. */
  declare ids: Record<string, Record<string, DragDrop>>;
  /** Elements that start the drag of an object, by its id. */
  declare handleIds: Record<string, Record<string, string>>;
  declare elementCache: Record<string, ElementWrapper>;
  /** Regions of objects by their ids. */
  declare locationCache: Record<string, Region | null>;
  declare useCache: boolean;

  /** The object that is pressed or dragged. */
  declare dragCurrent: DragDrop | null;
  /** The targets that the pointer was last over, by their ids. */
  declare dragOvers: Record<string, DragDrop>;
  declare mousedownEvent: DovaEvent | null;
  declare currentTarget: HTMLElement | null;
  declare currentPoint: Point;
  declare isMouseDown: boolean;
  declare startX: number;
  declare startY: number;
  declare offsetX: number;
  declare offsetY: number;
  declare deltaX: number;
  declare deltaY: number;
  declare preventDefault: boolean;
  declare stopPropagation: boolean;
  declare locked: boolean;
  declare initialized: boolean;

  declare private registered: Set<DragDrop>;
  declare private pointerMoveListeners?: ListenerHandle | null;
  declare private layoutListener?: ListenerHandle | null;
  declare private lastMove?: DovaEvent | null;
  /** Whether the hooks of the end are being called. */
  declare private isEnding: boolean;
  declare private isClearing: boolean;

  override construct(): void {
    this.registered = new Set();
    this.ids = makeMap();
    this.handleIds = makeMap();
    this.elementCache = makeMap();
    this.locationCache = makeMap();
    this.dragOvers = makeMap();
    this.currentPoint = new Point(0, 0);
    this.onScroll = this.onScroll.bind(this);
    onInternalReady(this.addListeners, this);
  }

  init(): void {
    this.initialized = true;
  }

  addListeners(): void {
    this.init();
    window.addEventListener('pagehide', (event) => {
      // A persisted page comes back as it was.
      if (!event.persisted) {
        this.unregAll();
      }
    });
    GlobalEvents.on('resize', () => {
      for (const object of this.registered) {
        object.resetConstraints();
      }
    });
  }

  lock(): void {
    this.locked = true;
  }

  unlock(): void {
    this.locked = false;
  }

  isLocked(): boolean {
    return this.locked;
  }

  // ---- Registration

  regDragDrop(object: DragDrop, group: string): void {
    if (!this.initialized) {
      this.init();
    }
    this.ids[group] ??= makeMap();
    const objects = this.ids[group] as Record<string, DragDrop>;
    // What is dragged is found by itself; of two objects on one element only the target needs the entry.
    if (!objects[object.id]?.isTarget || object.isTarget) {
      objects[object.id] = object;
    }
    this.registered.add(object);
  }

  removeDDFromGroup(object: DragDrop, group: string): void {
    this.ids[group] ??= makeMap();
    const objects = this.ids[group] as Record<string, DragDrop>;
    if (objects[object.id] === object) {
      delete objects[object.id];
    }
  }

  _remove(object: DragDrop, clearGroup?: boolean): void {
    if (this.isClearing) {
      return;
    }
    if (this.dragCurrent === object) {
      this.dragCurrent = null;
    }
    for (const group of Object.keys(object.groups)) {
      this.removeDDFromGroup(object, group);
      // Many a group belongs to one component and ends with it.
      if (clearGroup || !Object.keys(this.ids[group] as object).length) {
        delete this.ids[group];
      }
    }
    this.registered.delete(object);
    delete this.locationCache[object.id];
    if (!object.isDDTarget) {
      delete this.handleIds[object.id];
    }
  }

  unregAll(): void {
    this.release();
    this.stopDrag();
    this.isClearing = true;
    try {
      for (const object of this.registered) {
        object.unreg();
      }
    } finally {
      this.isClearing = false;
      this.registered.clear();
      this.elementCache = makeMap();
      this.ids = makeMap();
      this.handleIds = makeMap();
    }
  }

  regHandle(objectId: string, handleId: string): void {
    this.handleIds[objectId] ??= makeMap();
    (this.handleIds[objectId] as Record<string, string>)[handleId] = handleId;
  }

  isHandle(objectId: string, handleId: string): boolean {
    return !!this.handleIds[objectId]?.[handleId];
  }

  handleWasClicked(node: any, objectId: string): boolean {
    for (let each = node; each?.nodeType === 1; each = each.parentNode) {
      if (this.isHandle(objectId, idOf(each))) {
        return true;
      }
    }
    return false;
  }

  isTypeOfDD(value: any): value is DragDrop {
    return !!value?.__ygDragDrop;
  }

  /** The target on the element with an id: first one that the dragged object can be dropped on. */
  getDDById(id: string): any {
    for (const group of [...Object.keys(this.dragCurrent?.groups ?? {}), ...Object.keys(this.ids)]) {
      const object = this.ids[group]?.[id];
      if (object?.isDDTarget) {
        return object;
      }
    }
    return null;
  }

  isDragDrop(id: string): boolean {
    return !!this.getDDById(id);
  }

  /** All objects in the groups of one, which is itself among them. */
  getRelated(object: DragDrop, targetsOnly?: boolean): DragDrop[] {
    return Object.keys(object.groups)
      .flatMap((group) => Object.values(this.ids[group] ?? {}))
      .filter((each) => !targetsOnly || each.isTarget);
  }

  isLegalTarget(object: DragDrop, target: DragDrop): boolean {
    return this.getRelated(object, true).some(({ id }) => id === target.id);
  }

  // ---- The gesture

  handleMouseDown(event: DovaEvent, object: DragDrop): void {
    this.cancelDrag(event);
    const { offsetLeft = 0, offsetTop = 0 } = object.getEl() ?? {};
    const [x, y] = event.getXY();
    this.pointerMoveListeners = getDoc().on({
      pointermove: this.handleMouseMove,
      pointerup: { fn: this.handleMouseUp, priority: -1000 },
      pointercancel: this.cancelDrag,
      // A second finger, or the mouse again, whose release has been lost.
      pointerdown: { fn: this.cancelDrag, capture: true },
      // The browser would select text, or drag an image or a link.
      selectstart: { fn: this.stopBrowser, capture: true },
      dragstart: { fn: this.stopBrowser, capture: true },
      keydown: { fn: this.onKeyDown, capture: true },
      translate: false,
      scope: this,
      destroyable: true,
    });
    // A finger must not scroll as well. Its moves go to what it has touched, even once that has left the page.
    event.target.addEventListener('touchmove', stopBrowser, { passive: false });
    document.documentElement.classList.add('w-dragging');
    this.isMouseDown = true;
    this.toggleTips(false);
    Object.assign(this, {
      dragCurrent: object,
      mousedownEvent: event,
      currentTarget: event.target,
      currentPoint: new Point(x, y),
      startX: x,
      startY: y,
      offsetX: 0,
      offsetY: 0,
      deltaX: x - offsetLeft,
      deltaY: y - offsetTop,
      dragThreshMet: false,
    });
  }

  private stopBrowser(event: DovaEvent): void {
    event.preventDefault();
  }

  /** Escape calls a drag off, as it does for whatever else is dragged. */
  private onKeyDown(event: DovaEvent): void {
    if (this.dragThreshMet && event.getKey() === keyCodes.ESC) {
      event.stopEvent();
      this.cancelDrag();
      // The button is still down, and makes no click when it comes up.
      window.addEventListener('pointerup', skipClick, { capture: true, once: true });
    }
  }

  private toggleTips(enabled: boolean): void {
    if (Dova.quickTipsActive) {
      registeredNames.get('Dova.tip.QuickTipManager')?.[enabled ? 'ddEnable' : 'ddDisable']();
    }
  }

  /** Whether an event comes from another pointer than the one that has pressed: a mouse beside the finger, say. */
  private isForeign({ browserEvent }: DovaEvent): boolean {
    const press = this.mousedownEvent?.browserEvent;
    return !!press && press.pointerId !== browserEvent.pointerId;
  }

  handleMouseMove(event: DovaEvent): true {
    if (this.isForeign(event)) {
      return true;
    }
    if (event.pointerType === 'mouse' && event.buttons === 0 && this.isMouseDown) {
      // The button went up where the page couldn't see it.
      this.cancelDrag(event);
      return true;
    }
    const [x, y] = event.getXY();
    this.offsetX = x - this.startX;
    this.offsetY = y - this.startY;
    this.currentPoint = new Point(x, y);
    if (!this.dragCurrent) {
      return true;
    }
    const { clickPixelThresh } = this;
    if (
      !this.dragThreshMet &&
      (Math.abs(this.offsetX) > clickPixelThresh || Math.abs(this.offsetY) > clickPixelThresh)
    ) {
      event.claimGesture();
      this.startDrag(this.startX, this.startY);
    }
    if (this.dragThreshMet) {
      this.lastMove = event;
      this.moveTo(event);
    }
    this.stopEvent(event);
    return true;
  }

  private moveTo(event: DovaEvent): void {
    const { dragCurrent: object } = this;
    if (object && !object.destroyed) {
      object.b4Drag(event);
    }
    if (object && !object.destroyed) {
      object.onDrag(event);
    }
    if (!object?.moveOnly) {
      this.fireEvents(event, false);
    }
  }

  startDrag(x: number, y: number): void {
    const { dragCurrent: object, dragCls } = this;
    const { pointerType, pointerId } = this.mousedownEvent?.browserEvent ?? {};
    if (pointerId !== undefined && pointerType !== 'mouse') {
      // What was touched may be drawn anew, and in a frame the pointer would be lost with it.
      document.documentElement.setPointerCapture(pointerId);
    }
    this.dragThreshMet = true;
    this.forgetRegions();
    // Scrolls don't bubble, and not every element that scrolls has a scroller.
    document.addEventListener('scroll', this.onScroll, true);
    this.layoutListener = GlobalEvents.on({
      afterlayout: this.forgetRegions,
      scope: this,
      destroyable: true,
    }) as ListenerHandle;
    if (object) {
      object.b4StartDrag(x, y);
    }
    if (object && !object.destroyed) {
      object.startDrag(x, y);
    }
    if (object && !object.destroyed) {
      this.toggleDragCls(object, dragCls, true);
    }
  }

  private toggleDragCls(object: DragDrop, cls: string, on: boolean): void {
    const element = get(object.getDragEl());
    element?.toggleCls(cls, on);
    element?.shim?.el?.toggleCls(cls, on);
  }

  private forgetRegions(): void {
    this.locationCache = makeMap();
  }

  /** What lies below the resting pointer is another thing now. */
  private onScroll(): void {
    const { lastMove } = this;
    this.forgetRegions();
    if (lastMove && this.dragCurrent && !this.isEnding) {
      const { clientX, clientY } = lastMove;
      const event = lastMove.chain({
        target: this.elementFromPoint(clientX, clientY),
        pageX: clientX + window.scrollX,
        pageY: clientY + window.scrollY,
      });
      this.currentPoint = event.getPoint();
      this.moveTo(event);
    }
  }

  handleMouseUp(event: DovaEvent): void {
    if (this.isForeign(event)) {
      return;
    }
    if (this.dragThreshMet) {
      this.currentPoint = event.getPoint();
      skipClick();
    }
    this.endGesture(event, true);
  }

  /** Ends the gesture without a drop: what was dragged goes back. */
  cancelDrag(event?: DovaEvent): void {
    if (this.isEnding) {
      // An object that goes while it is dropped leaves its targets; the rest is under way.
      this.leaveTargets(event);
    } else if (this.dragCurrent) {
      this.endGesture(event, false);
    }
  }

  private endGesture(event: DovaEvent | undefined, drops: boolean): void {
    const { dragCurrent: object, dragThreshMet } = this;
    this.release();
    if (!object) {
      return;
    }
    this.isEnding = true;
    try {
      if (dragThreshMet && !object.moveOnly) {
        if (drops) {
          this.drop(event as DovaEvent);
        } else {
          this.refuse(object, event);
        }
      }
    } finally {
      try {
        this.stopDrag(event);
      } finally {
        this.isEnding = false;
        this.mousedownEvent = null;
        this.currentTarget = null;
      }
    }
    if (dragThreshMet && event) {
      this.stopEvent(event);
    }
  }

  /** Stops following the pointer. */
  private release(): void {
    this.pointerMoveListeners?.destroy();
    this.pointerMoveListeners = null;
    this.layoutListener?.destroy();
    this.layoutListener = null;
    document.removeEventListener('scroll', this.onScroll, true);
    document.documentElement.classList.remove('w-dragging');
    this.currentTarget?.removeEventListener('touchmove', stopBrowser);
    this.lastMove = null;
    if (this.isMouseDown) {
      this.isMouseDown = false;
      this.toggleTips(true);
    }
  }

  private drop(event: DovaEvent): void {
    // Targets may have moved since the pointer did, so they are asked once more.
    this.forgetRegions();
    this.fireEvents(event, false);
    this.fireEvents(event, true);
  }

  private refuse(object: DragDrop, event?: DovaEvent): void {
    try {
      this.leaveTargets(event);
    } finally {
      if (!object.destroyed) {
        object.onInvalidDrop(event);
      }
    }
  }

  stopDrag(event?: DovaEvent): void {
    const { dragCurrent: object, dragThreshMet, dragCls } = this;
    try {
      if (object && !object.destroyed && dragThreshMet) {
        this.toggleDragCls(object, dragCls, false);
        try {
          object.b4EndDrag(event);
        } finally {
          if (!object.destroyed) {
            object.endDrag(event);
          }
        }
      }
    } finally {
      try {
        if (object && !object.destroyed) {
          object.onMouseUp(event);
        }
      } finally {
        this.dragCurrent = null;
        this.dragOvers = makeMap();
      }
    }
  }

  stopEvent(event: DovaEvent): void {
    if (this.stopPropagation) {
      event.stopPropagation();
    }
    if (this.preventDefault && event.pointerType === 'touch') {
      event.preventDefault();
    }
  }

  // ---- Targets

  /** Tells the dragged object which targets it enters, is over and leaves; at the end, which ones it is dropped on. */
  fireEvents(event: DovaEvent, isDrop: boolean): void {
    const { dragCurrent: object } = this;
    if (!object || object.destroyed || object.isLocked()) {
      return;
    }
    const at = this.retarget(event);
    const targets = this.notifyOccluded ? this.findAllTargets(object) : this.findTarget(object, at.target);
    if (isDrop) {
      try {
        this.tell(object, 'DragDrop', at, targets);
      } finally {
        this.leaveTargets(at, object);
      }
      if (!targets.length && !object.destroyed) {
        object.onInvalidDrop(at);
      }
      return;
    }
    const { entered, over, left } = compareTargets(Object.values(this.dragOvers), targets);
    this.dragOvers = makeMap();
    for (const target of targets) {
      this.dragOvers[target.id] = target;
    }
    try {
      this.enter(object, at, entered);
      this.tell(object, 'DragOver', at, over);
    } finally {
      this.tell(object, 'DragOut', at, left);
    }
  }

  /** A finger's events all go to where it went down, so the element below it is looked up. */
  private retarget(event: DovaEvent): DovaEvent {
    return event.pointerType === 'mouse'
      ? event
      : event.chain({ target: this.elementFromPoint(event.clientX, event.clientY) });
  }

  private leaveTargets(event?: DovaEvent, object = this.dragCurrent): void {
    const left = Object.values(this.dragOvers);
    this.dragOvers = makeMap();
    if (object) {
      this.tell(object, 'DragOut', event, left);
    }
  }

  private enter(object: DragDrop, event: DovaEvent, targets: DragDrop[]): void {
    if (this.mode === this.INTERSECT) {
      if (targets.length && !object.destroyed) {
        object.onDragEnter(event, targets);
      }
      return;
    }
    for (const { id } of targets) {
      if (!object.destroyed) {
        object.onDragEnter(event, id);
      }
    }
  }

  private tell(object: DragDrop, name: Hook, event: DovaEvent | undefined, given: DragDrop[]): void {
    const targets = given.filter(({ destroyed }) => !destroyed);
    const calls = this.mode === this.INTERSECT ? (targets.length ? [targets] : []) : targets;
    for (const each of calls) {
      const about = Array.isArray(each) ? each : each.id;
      for (const hook of [`b4${name}`, `on${name}`] as const) {
        if (!object.destroyed && !(each as DragDrop).destroyed) {
          object[hook](event, about);
        }
      }
    }
  }

  /** The innermost target around a node, by the ids on the way to the root: it costs the same for any number. */
  private findTarget(object: DragDrop, node: any): DragDrop[] {
    const groups = Object.keys(object.groups);
    for (let each = node; each?.nodeType === 1; each = each.parentNode) {
      const id = idOf(each);
      for (const group of id ? groups : []) {
        const target = this.ids[group]?.[id];
        if (
          target &&
          this.isOffered(target, object) &&
          this.isOverTarget(this.currentPoint, target, this.mode === this.INTERSECT)
        ) {
          return [target];
        }
      }
    }
    return [];
  }

  private findAllTargets(object: DragDrop): DragDrop[] {
    const candidates = new Set(this.getRelated(object, true).filter((each) => this.isOffered(each, object)));
    const targets = [...candidates].filter((target) => fly(target.getEl(), '_dd')?.isVisible(true));
    for (const target of targets) {
      target.zIndex = this.getZIndex(target.getEl());
    }
    return sortByHeight(targets).filter((target) =>
      this.isOverTarget(this.currentPoint, target, this.mode === this.INTERSECT),
    );
  }

  private isOffered(target: DragDrop, object: DragDrop): boolean {
    return (
      !!target.isTarget &&
      !target.destroyed &&
      !target.isLocked() &&
      (target !== object || object.ignoreSelf === false)
    );
  }

  // ---- Geometry

  getLocation(object: any): Region | null {
    if (!this.isTypeOfDD(object)) {
      return null;
    }
    if (object.getRegion) {
      return object.getRegion();
    }
    const element = object.getEl();
    if (!element?.isConnected) {
      return null;
    }
    const [top = 0, right = 0, bottom = 0, left = 0] = object.padding;
    return (get(element).getRegion() as Region).copy().adjust(-top, right, bottom, -left);
  }

  isOverTarget(point: Point, target: DragDrop, intersect?: boolean): boolean {
    const { locationCache, dragCurrent: object } = this;
    let region = locationCache[target.id];
    if (!region || !this.useCache) {
      region = this.getLocation(target);
      locationCache[target.id] = region;
    }
    if (!region) {
      return false;
    }
    target.cursorIsOver = region.contains(point);
    if (!object?.getTargetCoord || !(intersect || object.constrainX || object.constrainY)) {
      return target.cursorIsOver;
    }
    const { x, y } = object.getTargetCoord(point.x, point.y);
    const { offsetWidth: width = 0, offsetHeight: height = 0 } = object.getDragEl() ?? {};
    target.overlap = Region.from({ x, y, width, height }).intersect(region) || null;
    return !!target.overlap && (!!intersect || target.cursorIsOver);
  }

  refreshCache(groups: Record<string, unknown>): void {
    for (const group of Object.keys(groups)) {
      for (const object of Object.values(this.ids[group] ?? {})) {
        const region = this.getLocation(object);
        if (region) {
          this.locationCache[object.id] = region;
        } else {
          delete this.locationCache[object.id];
        }
      }
    }
  }

  getBestMatch(targets: DragDrop[]): DragDrop | null {
    const areaOf = ({ overlap }: DragDrop) => overlap?.getArea() ?? 0;
    return (
      targets.find(({ cursorIsOver }) => cursorIsOver) ??
      targets.reduce<DragDrop | null>(
        (best, each) => (best && areaOf(best) >= areaOf(each) ? best : each),
        null,
      )
    );
  }

  /** The z-index of the outermost ancestor that has one; -1 without any. */
  getZIndex(element: ElementLike): number {
    let found = -1;
    for (let each = getDom(element); each?.nodeType === 1 && each !== document.body; each = each.parentNode) {
      const index = Number.parseInt(getComputedStyle(each).zIndex, 10);
      if (!Number.isNaN(index)) {
        found = index;
      }
    }
    return found;
  }

  elementFromPoint(x: number, y: number): Element {
    return document.elementFromPoint(x, y) ?? document.documentElement;
  }

  verifyEl(element: ElementLike): boolean {
    return document.body.contains(getDom(element));
  }
}

export type DragDropManager = DragDropManagerClass;
export const DragDropManager = instanceOf(DragDropManagerClass);
