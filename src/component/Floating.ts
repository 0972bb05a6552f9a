import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { Dova } from '../core/namespace';
import type { ListenerHandle } from '../core/Observable';
import { DovaElement } from '../dom/DovaElement';
import { getActiveElement } from '../dom/elementTabOrder';
import { fly, get, getBody, getDom } from '../dom/lookups';
import { Positionable } from '../dom/Positionable';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import type { Scroller } from '../scroll/Scroller';
import type { Component } from './Component';
import { ComponentManager } from './ComponentManager';
import { WindowManager, ZIndexManager } from './ZIndexManager';

type Offsets = readonly number[] | null;

export interface FloatingOptions {
  /** Above the page instead of in its owner's layout. An object has options for the element. */
  floating: boolean | object;
  /** Keeps people from using what lies below, until the component is hidden. */
  modal: boolean;
  fixed: boolean;
  shadow: boolean | 'sides' | 'frame' | 'drop' | 'bottom';
  shadowOffset: number;
  shim: boolean;
  /** Keeps the component inside `constrainTo`: a region, an element or a component. */
  constrain: boolean;
  constrainHeader: boolean;
  constrainTo: any;
  constrainDelegate: boolean;
  /** What stays free at the edges while the component is dragged: from the top clockwise. */
  constraintInsets?: string | Record<'top' | 'right' | 'bottom' | 'left', number>;
  /** Keeps the shadow inside, too. */
  constrainShadow?: boolean;
  alignTarget: any;
  /** Points of the component and its target, such as "tl-bl?". */
  defaultAlign: string;
  /** Added to the place beside the target. */
  alignOffset?: Offsets;
  alignOnScroll: boolean;
  preventDefaultAlign: boolean;
  /** True, or a number: above all that have less. */
  alwaysOnTop: boolean | number;
  toFrontOnShow: boolean;
  focusOnToFront: boolean;
  /** False for what people don't work in, such as tips: the active component stays so while they show. */
  activatable: boolean;
  bringParentToFront: boolean;
}

export interface Floating {
  getActiveCounter(): number;
  setActiveCounter(count: number): this;
  getAlwaysOnTop(): boolean | number;
  setAlwaysOnTop(onTop: boolean | number): this;
}

/** Lying above the page: in an order of its own, aligned to others, kept inside a region. */
export class Floating extends Base {
  static {
    define(this, 'Dova.util.Floating', {
      mixinId: 'floating',
      focusOnToFront: true,
      activatable: true,
      shadow: 'sides',
      animateShadow: false,
      constrain: false,
      alignOnScroll: true,
      cachedConfig: { activeCounter: 0, alwaysOnTop: false },
    });
  }

  /** The owner that the component floats in, or the floating component above it. */
  declare floatParent: Component | null;
  /** The nearest floating component above. */
  declare zIndexParent: Component | null;
  declare zIndexManager: ZIndexManager | null;
  /** Stacks the floating components below this one. */
  declare floatingDescendants?: ZIndexManager;
  declare animateShadow: boolean;
  declare alignListeners?: ListenerHandle | null;
  declare _lastAlignTarget?: Component | DovaElement | null;
  declare _lastAlignToPos?: string;
  declare _lastAlignToOffsets?: Offsets;
  declare alignOffset?: Offsets;
  /** The last in the chain of targets: an element, or a component of either kind. */
  // biome-ignore lint/plugin/declared-any: targets of any kind
  declare private _topAlignTarget?: any;
  /** From the place of the target to that of the component. */
  declare private alignVector: [x: number, y: number];
  /** Whether `center` was called while the component was hidden. */
  declare private needsCenter?: boolean;
  /** Set while an ancestor is hidden: true, or the arguments of the `show` to come. */
  declare pendingShow?: true | any[] | null;
  declare hierarchicallyHidden?: boolean;
  /** Set while the component comes to the front without the focus. */
  declare preventFocusOnActivate?: boolean;
  /** Where the element was when it was hidden. */
  declare placeToReturnTo?: [x: number, y: number] | null;
  /** Tells of what happens to the owners. */
  declare private hierarchyListeners?: ListenerHandle | null;

  /** Called when the element is there. */
  initFloating(this: Component): void {
    const { el, shadow, fixed } = this;
    if (shadow) {
      el.enableShadow(
        {
          mode: shadow === true ? 'sides' : shadow,
          offset: this.shadowOffset,
          animate: this.animateShadow,
          fixed,
        },
        false,
      );
    }
    if (this.shim || Dova.useShims) {
      el.enableShim({ fixed }, false);
    }
    el.setVisibilityMode((DovaElement as any)[this.hideMode.toUpperCase()]);
    el.on('mousedown', this.onMouseDown, this, { capture: true });
    this.registerWithOwnerCt();
    this.syncHierarchyEvents();
  }

  /** Listens to what happens to the owners, as long as the component shows or waits for them. */
  syncHierarchyEvents(this: Component): void {
    if (!this.hidden || this.pendingShow || this.hierarchicallyHidden) {
      this.initHierarchyEvents();
    } else {
      this.hierarchyListeners?.destroy();
      this.hierarchyListeners = null;
    }
  }

  initHierarchyEvents(this: Component): void {
    this.hierarchyListeners ??= GlobalEvents.on({
      hide: this.syncHidden,
      collapse: this.syncHidden,
      show: this.syncHidden,
      expand: this.syncHidden,
      added: this.syncHidden,
      scope: this,
      destroyable: true,
    });
  }

  registerWithOwnerCt(this: Component): void {
    this.zIndexParent?.unregisterFloatingItem(this);
    let parent = this.getRefOwner();
    while (parent && !parent.floating) {
      parent = parent.getRefOwner?.();
    }
    this.zIndexParent = parent ?? null;
    const former = this.ownerCmp || this.floatParent?.destroyed ? null : this.floatParent;
    this.floatParent = this.ownerCt ?? former ?? this.zIndexParent;
    // What floats isn't laid out with the container's items.
    this.ownerCt = null;
    this.initFloatConstrain();
    if (this.zIndexParent) {
      this.zIndexParent.registerFloatingItem(this);
    } else {
      WindowManager.register(this);
    }
  }

  initFloatConstrain(this: Component): void {
    if ((this.constrain || this.constrainHeader) && !this.constrainTo) {
      this.constrainTo = this.floatParent ? this.floatParent.getTargetEl() : this.container;
    }
  }

  /** A press brings the component to the front; the focus goes along unless it belongs elsewhere. */
  onMouseDown(this: Component, event: DovaEvent): void {
    if (!this.floating || this.focusTask?.id) {
      return;
    }
    if (this.zIndexManager?.isCovered(this)) {
      event.preventDefault();
      return;
    }
    const active = getActiveElement();
    const keepFocus =
      event.pointerType === 'touch' || this.el.contains(active) || this.isOnFocusable(event.target);
    if (!this.zIndexManager?.isInPlace(this)) {
      this.toFront(keepFocus);
    }
    if (!keepFocus && this.getRefOwner()?.containsFocus) {
      event.preventDefault();
    }
  }

  /** Whether a press gives the focus to what it is on, which tools never take. */
  private isOnFocusable(this: Component, target: any): boolean {
    if (ComponentManager.fromElement(target)?.isTool) {
      return false;
    }
    for (let node = target; node && node !== this.el.dom; node = node.parentNode) {
      if (fly(node, '_onMouseDown')?.isFocusable()) {
        return true;
      }
    }
    return false;
  }

  // ---- Order

  /** Called by the manager; answers the next free place above. */
  setZIndex(this: Component, index: number): number {
    const { el, floatingDescendants } = this;
    el.setStyle('z-index', index);
    el.syncUnderlays();
    this.fireEvent('zindexchange', this, index);
    const next = index + 10;
    return floatingDescendants ? Math.floor(floatingDescendants.setBase(next) / 100) * 100 + 10_000 : next;
  }

  toFront(this: Component, preventFocus?: boolean): any {
    if (this.zIndexManager?.bringToFront(this, preventFocus || !this.focusOnToFront)) {
      if (this.hasListeners.tofront) {
        this.fireEvent('tofront', this, Number(this.el.getStyle('z-index')));
      }
    }
    return this;
  }

  toBack(this: Component): any {
    this.zIndexManager?.sendToBack(this);
    return this;
  }

  setActive(this: Component, active: boolean, focus?: boolean): void {
    if (!active) {
      this.fireEvent('deactivate', this);
      return;
    }
    if (this.el.shadow && !this.maximized && this.el.isVisible()) {
      this.el.enableShadow(null, true);
    }
    if (focus) {
      this.focusFromOutside();
    }
    this.fireEvent('activate', this);
  }

  /** Takes the focus, unless it is in the component already. */
  focusFromOutside(this: Component): void {
    const active = ComponentManager.getActiveComponent();
    if (active !== this && !active?.up?.(this)) {
      this.focus();
    }
  }

  updateActiveCounter(this: Component): void {
    const { zIndexParent, zIndexManager } = this;
    if (!zIndexManager) {
      return;
    }
    if (zIndexParent && this.activatable && this.bringParentToFront !== false) {
      const above = zIndexParent.zIndexManager;
      if (above && !above.isInPlace(zIndexParent)) {
        zIndexParent.setActiveCounter(++ZIndexManager.activeCounter);
      }
    }
    zIndexManager.onComponentUpdate(this);
  }

  updateAlwaysOnTop(this: Component): void {
    this.zIndexManager?.onComponentUpdate(this);
  }

  registerFloatingItem(this: Component, item: Component): void {
    if (!this.floatingDescendants) {
      this.floatingDescendants = new ZIndexManager(this);
      // What lies above it makes room for those that are to float between.
      this.zIndexManager?.stackAll();
    }
    this.floatingDescendants.register(item);
  }

  unregisterFloatingItem(this: Component, item: Component): void {
    this.floatingDescendants?.unregister(item);
  }

  // ---- Place

  /** Puts the component beside a target, and keeps it there while windows and scrollers move. */
  alignTo(this: Component, target: any, position?: string, offsets?: any, animate?: any): any {
    const to = target?.isComponent ? target : get(target);
    const node = to?.isComponent ? to.el?.dom : getDom(to);
    if (!node || to.destroyed || this.destroyed) {
      this.clearAlignEl();
      return this;
    }
    const at = position ?? this.defaultAlign;
    Positionable.prototype.alignTo.call(this as never, to, at, offsets, animate);
    const [x, y] = this.getXY();
    const [targetX, targetY] = to.getXY();
    this.alignVector = [x - targetX, y - targetY];
    this._lastAlignTarget = to;
    this._lastAlignToPos = at;
    this._lastAlignToOffsets = offsets;
    this._topAlignTarget = this.getTopAlignTarget(to);
    this.clearClip();
    if (!this.alignListeners) {
      const isInside = getDom(to).contains(this.el.dom);
      this.alignListeners = GlobalEvents.on({
        resize: { fn: this.alignOnResize, buffer: 100 },
        ...(this.alignOnScroll && !isInside ? { scroll: this.doRealign } : {}),
        scope: this,
        destroyable: true,
      });
    }
    return this;
  }

  /** The last in the chain of targets: a menu's menu hangs on the button of the first. */
  getTopAlignTarget(this: Component, target: any): any {
    let top = target;
    while (top.isComponent) {
      const floater = top.floating ? top : top.up?.('[floating]');
      const next = floater?._lastAlignTarget;
      if (!next || next === top) {
        break;
      }
      top = next;
    }
    return top;
  }

  /** Whether there is something to keep to: what has gone is given up. */
  staysAligned(this: Component): boolean {
    const { _lastAlignTarget: target } = this;
    if (target && (target.destroyed || !getDom(target)?.isConnected)) {
      this.clearAlignEl();
    }
    return this.isVisible() && !!this._lastAlignTarget;
  }

  /** The target may have another size, too. */
  alignOnResize(this: Component): void {
    if (this.staysAligned()) {
      this.alignTo(this._lastAlignTarget, this._lastAlignToPos, this._lastAlignToOffsets);
    }
  }

  doRealign(this: Component, scroller: Scroller): void {
    const { _lastAlignTarget: target, _topAlignTarget: top, alignVector } = this;
    const element = scroller.getElement();
    if (this.staysAligned() && element?.contains(getDom(top)) && !element.contains(this.el)) {
      const [x, y] = (target as DovaElement).getXY();
      this.el.setXY([x + alignVector[0], y + alignVector[1]]);
      this.clipToScroller(scroller);
    }
  }

  clipToScroller(this: Component, scroller: Scroller): void {
    const region = (scroller.getElement() as DovaElement).getConstrainRegion();
    const box = this._topAlignTarget.getRegion?.() ?? get(getDom(this._topAlignTarget)).getRegion();
    const sides =
      Number(box.top < region.top) +
      2 * Number(box.right > region.right) +
      4 * Number(box.bottom > region.bottom) +
      8 * Number(box.left < region.left);
    if (sides) {
      this.clipTo(region, sides);
    } else {
      this.clearClip();
    }
  }

  /**
   * Hides what lies outside a region, or outside the one that a component or element gives to what is in it. On the
   * sides of a mask: 1 top, 2 right, 4 bottom, 8 left; on all without one.
   */
  clipTo(this: Component, given: any, sides = 15): void {
    const region = given.isRegion ? given : get(given).getConstrainRegion();
    const own = this.el.getRegion();
    const cut = (bit: number, distance: number) => (sides & bit ? `${distance}px` : '-100px');
    const top = cut(1, region.top - own.top);
    const right = cut(2, own.right - region.right);
    const bottom = cut(4, own.bottom - region.bottom);
    const left = cut(8, region.left - own.left);
    this.el.setStyle('clip-path', `inset(${top} ${right} ${bottom} ${left})`);
  }

  clearClip(this: Component): void {
    this.el?.setStyle('clip-path', '');
  }

  /** Leaves the component where it is, whatever has decided on its place so far. */
  clearAlignEl(this: Component): void {
    this.needsCenter = false;
    this.alignListeners?.destroy();
    this.alignListeners = null;
    this._lastAlignTarget = null;
    this._topAlignTarget = null;
  }

  /** The place beside a target; what is larger than the page shows its top left corner, where titles are. */
  getXYInSight(this: Component, target: any, position: string, offsets?: any): [x: number, y: number] {
    const [x, y] = this.getAlignToXY(target, position, offsets);
    const { left, top } = this.container.getViewRegion();
    return [Math.max(x, left), Math.max(y, top)];
  }

  center(this: Component): any {
    this.clearAlignEl();
    if (this.isVisible()) {
      this.setPagePosition(this.getXYInSight(this.container, 'c-c'));
    } else {
      this.needsCenter = true;
    }
    return this;
  }

  fitContainer(this: Component, animate?: any): void {
    const { floatParent, container } = this;
    const target = floatParent ? floatParent.getTargetEl() : container;
    const { left: x, top: y } = target.getViewRegion();
    this.setBox({ ...target.getViewSize(), x, y }, animate);
  }

  doConstrain(this: Component, constrainTo?: any): void {
    const position = this.calculateConstrainedPosition(constrainTo, null, false);
    if (position) {
      this.setPagePosition(position);
    }
  }

  // ---- Showing and hiding with the owners

  onFloatShow(this: Component): void {
    if (!this.zIndexManager) {
      // The manager has gone with its owner while the component was hidden.
      this.registerWithOwnerCt();
    }
    if (this.needsCenter) {
      this.center();
    } else if (this._lastAlignTarget) {
      this.alignTo(this._lastAlignTarget, this._lastAlignToPos, this._lastAlignToOffsets);
    }
  }

  syncHidden(this: Component): void {
    const hidden = this.hidden || !this.rendered;
    const isHiddenAbove = this.isHierarchicallyHidden();
    this.hierarchicallyHidden = isHiddenAbove;
    if (!hidden && isHiddenAbove) {
      this.hide();
      this.pendingShow = true;
    } else if (hidden && !isHiddenAbove && this.pendingShow) {
      const args = this.pendingShow;
      this.pendingShow = null;
      this.show(...(Array.isArray(args) ? args : []));
    }
    if (!this.destroyed) {
      this.syncHierarchyEvents();
    }
  }

  /** Takes a hidden element that keeps its box to where the page can't get scroll bars from it, however small it gets. */
  moveToCorner(this: Component): void {
    if (this.hideMode === 'visibility' && !this.destroying) {
      this.placeToReturnTo ??= this.el.getLocalXY();
      this.el.setLocalXY(0, 0);
    }
  }

  /** Brings the element back from the corner, unless it has been given another place. */
  leaveCorner(this: Component): void {
    const { el, placeToReturnTo } = this;
    this.placeToReturnTo = null;
    if (placeToReturnTo && el?.dom && el.getLocalXY().every((each: number) => each === 0)) {
      el.setLocalXY(placeToReturnTo);
    }
  }

  /** Brings the element back from where removed components are kept. */
  leaveDetachedBody(this: Component): void {
    const { el, container } = this;
    if (el.dom.parentNode === Dova.detachedBodyEl?.dom) {
      (container?.dom?.isConnected ? container : getBody()).appendChild(el);
      this.isDetached = false;
    }
  }

  onBeforeFloatLayout(this: Component): void {
    this.el.preventSync = true;
  }

  onAfterFloatLayout(this: Component): void {
    const { el } = this;
    delete el.preventSync;
    if ((el.shadow || el.shim) && el.isVisible()) {
      el.setUnderlaysVisible(true);
      el.syncUnderlays();
    }
  }

  onFloatDestroy(this: Component): void {
    this.clearAlignEl();
    this.hierarchyListeners?.destroy();
    this.hierarchyListeners = null;
  }
}
