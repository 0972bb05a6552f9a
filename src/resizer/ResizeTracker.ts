import { define } from '../core/class/define';
import { FunctionUtil } from '../core/FunctionUtil';
import { DragTracker } from '../dd/DragTracker';
import type { DovaElement } from '../dom/DovaElement';
import { getBody } from '../dom/lookups';
import type { BoxLike } from '../dom/Region';
import type { DovaEvent } from '../event/DovaEvent';
import { type HandleElement, type HandleName, type ResizeLimits, resizedBox } from './resizedBox';

type LimitHolder = ResizeLimits & { target: any };

/** The limits that hold now: a component's own win. */
export function limitsOf(holder: LimitHolder): ResizeLimits {
  const own: Partial<ResizeLimits> = holder.target?.isComponent ? holder.target : {};
  return {
    minWidth: own.minWidth ?? holder.minWidth,
    maxWidth: own.maxWidth ?? holder.maxWidth,
    minHeight: own.minHeight ?? holder.minHeight,
    maxHeight: own.maxHeight ?? holder.maxHeight,
    widthIncrement: holder.widthIncrement,
    heightIncrement: holder.heightIncrement,
  };
}

export interface ResizeTracker extends ResizeLimits {}

/** Resizes a component or an element with one of its handles, or a frame in its place until the handle is let go. */
export class ResizeTracker extends DragTracker {
  static {
    define(this, 'Dova.resizer.ResizeTracker', {
      dynamic: true,
      preserveRatio: false,
      preventDefault: false,
      cancelOnEsc: true,
      constrainTo: null,
      proxyCls: 'w-resizable-proxy',
      minWidth: 0,
      maxWidth: 10_000,
      minHeight: 0,
      maxHeight: 10_000,
      widthIncrement: 0,
      heightIncrement: 0,
    });
  }

  /** The component or element that gets the new box. */
  // biome-ignore lint/plugin/declared-any: an element or a component
  declare target: any;
  declare dynamic: boolean;
  declare preserveRatio: boolean;
  declare throttle?: number;
  declare proxyCls: string;
  /** The frame that moves instead, if one does. For an element that can hold no handles it is the one around it. */
  declare proxy: DovaElement;
  /** Whether the frame goes when the drag ends. */
  declare hideProxy?: boolean;
  /** The element inside the one with the handles. */
  declare originalTarget?: DovaElement;
  declare handleEls?: HandleElement[];
  /** The handle that is being dragged. */
  declare activeResizeHandle: HandleElement;
  declare startBox: BoxLike;
  /** The last box that the target has got. */
  declare private targetBox: BoxLike;
  declare private throttledResize?: ReturnType<typeof FunctionUtil.createThrottled>;

  override construct(config: Record<string, any> = {}): void {
    const { target, throttle } = config;
    super.construct({ ...config, el: config.el ?? (target.isComponent ? target.getEl() : target) });
    if (this.preserveRatio) {
      this.matchMinimums();
    }
    if (throttle) {
      this.throttledResize = FunctionUtil.createThrottled(this.resize, throttle, this);
    }
  }

  /** Raises one of the least sizes, so that both are reached at once. */
  private matchMinimums(): void {
    const { width, height } = this.el.getSize();
    const { minWidth, minHeight } = this;
    if (width && height && minWidth && minHeight) {
      const share = Math.max(minWidth / width, minHeight / height);
      this.minWidth = width * share;
      this.minHeight = height * share;
    }
  }

  // ---- The gesture

  override onBeforeStart(_event?: DovaEvent): unknown {
    const handle = this.handleEls?.find(({ dom }) => dom === this.dragTarget);
    if (!handle) {
      // The handle belongs to something inside that can be resized, too.
      return false;
    }
    // The handle lies within the border, which has to stay in the region, too.
    const [top, right, bottom, left] = [...'trbl'].map((side) => this.el.getBorderWidth(side));
    this.startRegion.adjust(-top, right, bottom, -left);
    this.activeResizeHandle = handle;
    this.startBox = this.target.getBox();
    this.targetBox = this.startBox;
    return undefined;
  }

  override onStart(_event?: DovaEvent): void {
    if (!this.dynamic) {
      this.getProxy().setBox(this.startBox);
    }
  }

  override onDrag(event: DovaEvent): void {
    if (this.dynamic || this.proxy) {
      this.updateDimensions(event);
    }
  }

  override onEnd(event: DovaEvent): void {
    this.throttledResize?.cancel();
    this.updateDimensions(event, true);
    this.dropProxy();
  }

  /** Everything is as it was before. */
  override onCancel(_event?: DovaEvent): void {
    this.throttledResize?.cancel();
    if (this.targetBox !== this.startBox) {
      this.resize(this.startBox, true);
    }
    this.dropProxy();
  }

  // ---- The frame

  getProxy(): DovaElement {
    if (!this.dynamic && !this.proxy) {
      this.proxy = this.createProxy(this.target);
      this.hideProxy = true;
    }
    this.proxy?.show();
    return this.proxy;
  }

  createProxy(target: any): DovaElement {
    const { proxyCls } = this;
    const proxy = target.isComponent
      ? target.getProxy().addCls(proxyCls)
      : target.createProxy({ role: 'presentation', id: `${target.id}-rzproxy`, cls: proxyCls }, getBody());
    return proxy.removeCls('w-proxy-el');
  }

  private dropProxy(): void {
    if (this.hideProxy) {
      this.proxy.hide();
    }
  }

  // ---- The box

  /** Named like the sides of the page; pages written from right to left may turn it round. */
  convertRegionName(name: HandleName): HandleName {
    return name;
  }

  updateDimensions(event: DovaEvent, atEnd?: boolean): void {
    const { startBox: start, activeResizeHandle, constrainTo } = this;
    // First: it may correct the place of the pointer.
    const offset = this.getOffset(constrainTo ? 'dragTarget' : undefined);
    const handle = this.convertRegionName(activeResizeHandle.region);
    const keepsRatio = this.preserveRatio || !!event.shiftKey;
    const limits = limitsOf(this);
    if (constrainTo && keepsRatio) {
      // The side that follows the dragged one stays in the region, too.
      const { left, top, right, bottom } = this.getConstrainRegion();
      const width = handle.endsWith('west') ? start.x + start.width - left : right - start.x;
      const height = handle.startsWith('north') ? start.y + start.height - top : bottom - start.y;
      limits.maxWidth = Math.min(limits.maxWidth, width);
      limits.maxHeight = Math.min(limits.maxHeight, height);
    }
    const box = resizedBox({ start, offset, handle, pointer: this.lastXY, keepsRatio }, limits);
    if (atEnd || !this.throttledResize) {
      this.resize(box, atEnd);
    } else {
      this.throttledResize(box);
    }
  }

  /** Gives the target a box, or until the end the frame. What stays as it is is left to whoever decides on it. */
  resize(box: BoxLike, atEnd?: boolean): void {
    const { target, targetBox, originalTarget, proxy } = this;
    if (!this.dynamic && !atEnd) {
      proxy.setBox(box);
      return;
    }
    const { x, y } = box;
    const width = box.width === targetBox.width ? undefined : box.width;
    const height = box.height === targetBox.height ? undefined : box.height;
    const outer = originalTarget ? proxy : target;
    // Items of a box layout have their places from it, and along its line no share of the room any more.
    const isVertical: boolean | undefined = target.floating ? undefined : target.ownerLayout?.getVertical?.();
    this.targetBox = box;
    if (isVertical !== undefined && (isVertical ? height : width)) {
      target.flex = null;
    }
    if (originalTarget) {
      target.setSize(width, height);
    }
    if (isVertical === undefined && (x !== targetBox.x || y !== targetBox.y)) {
      outer.setBox({ x, y, width, height });
    } else {
      outer.setSize(width, height);
    }
  }

  override destroy(): void {
    const { throttledResize, proxy, hideProxy, target } = this;
    throttledResize?.cancel();
    super.destroy();
    if (hideProxy && !target.isComponent) {
      proxy.destroy();
    }
  }
}
