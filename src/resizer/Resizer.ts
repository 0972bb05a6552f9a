import { define } from '../core/class/define';
import { isNumber, isString } from '../core/lang';
import { NumberUtil } from '../core/NumberUtil';
import { type Listeners, Observable } from '../core/Observable';
import type { DovaElement } from '../dom/DovaElement';
import { get } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import { limitsOf, ResizeTracker } from './ResizeTracker';
import { type HandleElement, type HandleName, handleNames, type ResizeLimits } from './resizedBox';

/** The sizes are those of the element with the handles at that time. */
type ResizeArguments = [resizer: Resizer, width: number, height: number, event: DovaEvent | null];

export interface ResizerEvents {
  /** A handle is pressed; it can be kept from resizing. */
  beforeresize: ResizeArguments;
  resizedrag: ResizeArguments;
  resize: ResizeArguments;
}

export interface ResizerOptions extends ResizeLimits {
  listeners: Listeners<ResizerEvents> | null;
  /** The component or element that is resized. */
  target: any;
  /** The element, where there is no target. */
  el: any;
  /** Sides and corners: "all", or some of "n s e w ne nw se sw". */
  handles: string;
  /** Shows the handles all the time. */
  pinned: boolean;
  /** False moves a frame, and resizes the target when the handle is let go. */
  dynamic: boolean;
  /** Holding the Shift key does the same. */
  preserveRatio: boolean;
  transparent: boolean;
  /** First sizes. */
  width: number | null;
  height: number | null;
  /** A region or an element that the handles can't leave. */
  constrainTo: any;
  /** Milliseconds between two steps of a drag. */
  throttle: number;
  disabled: boolean;
  handleCls: string;
  overCls: string;
  pinnedCls: string;
  wrapCls: string;
  wrappedCls: string;
  ariaRole: string;
}

export interface Resizer extends Omit<ResizerOptions, 'listeners'> {}

/** Elements that can't have handles in them. */
const closedTags = /^(?:textarea|img|table)$/i;

/** What an element gives to the one around it. */
const placeStyles = ['position', 'left', 'top', 'right', 'bottom', 'zIndex', 'margin'] as const;

/** Lets people drag the edges and corners of a component or an element. */
export class Resizer extends Observable {
  static {
    define(this, 'Dova.resizer.Resizer', {
      alternateClassName: 'Dova.Resizable',
      possiblePositions: handleNames,
      handles: 's e se',
      pinned: false,
      dynamic: true,
      preserveRatio: false,
      transparent: false,
      width: null,
      height: null,
      widthIncrement: 0,
      heightIncrement: 0,
      minWidth: 20,
      minHeight: 20,
      maxWidth: 10_000,
      maxHeight: 10_000,
      disabled: false,
      handleCls: 'w-resizable-handle',
      overCls: 'w-resizable-handle-over',
      pinnedCls: 'w-resizable-pinned',
      disabledCls: 'w-resizable-disabled',
      wrapCls: 'w-resizable-wrap',
      wrappedCls: 'w-resizable-wrapped',
      ariaRole: 'presentation',
    });
  }

  declare readonly possiblePositions: Record<string, HandleName>;
  declare disabledCls: string;
  declare resizeTracker: ResizeTracker;
  /** Whether the handles are on an element around the one that is resized, which is `originalTarget`. */
  declare isTargetWrapped?: boolean;
  declare originalTarget?: DovaElement;
  /** What the wrapped element's own styles said of its place. */
  declare private formerPlace?: Record<string, string>;
  declare private handleEls: HandleElement[];

  /** Takes options, or what to resize and then options. */
  override construct(given?: any, options?: Partial<ResizerOptions>): void {
    const isTarget = isString(given) || given?.nodeType || given?.isElement;
    super.construct(isTarget ? { ...options, target: given } : given);
    const { target } = this;
    if (target?.isComponent) {
      target.addClsWithUI('resizable');
      this.el = target.getEl();
      if (target.floating && !Object.hasOwn(this, 'handles')) {
        this.handles = 'all';
      }
    } else {
      this.el = get(target ?? this.el);
      this.target = this.el;
    }
    this.el.addCls('w-border-box');
    this.setFirstSize();
    if (closedTags.test(this.el.dom.tagName)) {
      this.wrapElement();
    }
    this.el.position();
    if (this.pinned) {
      this.el.addCls(this.pinnedCls);
    }
    this.resizeTracker = this.createTracker();
    this.resizeTracker.handleEls = this.handleEls = this.createHandles();
    if (this.disabled) {
      this.disable();
    }
  }

  private setFirstSize(): void {
    const { width, height } = this;
    if (width !== null || height !== null) {
      this.target.setSize(...this.clamp(width ?? undefined, height ?? undefined));
    }
  }

  private clamp(width?: number, height?: number): [width?: number, height?: number] {
    const { minWidth, maxWidth, minHeight, maxHeight } = limitsOf(this);
    return [
      isNumber(width) ? NumberUtil.constrain(width, minWidth, maxWidth) : width,
      isNumber(height) ? NumberUtil.constrain(height, minHeight, maxHeight) : height,
    ];
  }

  // ---- Elements that can hold no handles

  /** Puts an element around the one to resize, which takes its place and carries the handles. */
  private wrapElement(): void {
    const { el } = this;
    const { style } = el.dom;
    const { width, height } = el.getSize();
    const place = el.getStyle([...placeStyles, 'display']);
    this.formerPlace = Object.fromEntries(placeStyles.map((name) => [name, style[name]]));
    this.originalTarget = el;
    this.isTargetWrapped = true;
    el.addCls(this.wrappedCls);
    this.el = el.wrap({ role: 'presentation', id: `${el.id}-rzwrap`, cls: this.wrapCls });
    this.el.setStyle({
      ...place,
      // In a line of text it stays there.
      display: place.display.startsWith('inline') ? 'inline-block' : 'block',
      position: place.position === 'static' ? 'relative' : place.position,
    });
    this.el.setSize(width, height);
    el.setStyle({
      position: 'absolute',
      left: 'auto',
      top: 'auto',
      right: 'auto',
      bottom: 'auto',
      margin: 0,
    });
    if (this.target.isComponent) {
      this.mon(GlobalEvents, 'afterlayout', this.followLayout, this);
    }
  }

  /** Layouts place and size the component's own element: the one around it takes that over. */
  private followLayout(): void {
    const { el, originalTarget } = this;
    const own = originalTarget?.dom?.style;
    if (!own) {
      return;
    }
    for (const side of ['left', 'top'] as const) {
      if (own[side] !== 'auto') {
        el.dom.style[side] = own[side];
        own[side] = 'auto';
      }
    }
    el.setSize(originalTarget.getSize());
  }

  private unwrapElement(): void {
    const { el, originalTarget, formerPlace } = this;
    if (!originalTarget?.dom) {
      return;
    }
    const { style } = el.dom;
    originalTarget.unwrap();
    originalTarget.removeCls(this.wrappedCls);
    originalTarget.setStyle(formerPlace ?? {});
    if (style.position === 'absolute' || style.position === 'fixed') {
      originalTarget.setStyle({ left: style.left, top: style.top });
    }
    el.destroy();
  }

  // ---- The parts

  private createTracker(): ResizeTracker {
    const { el, target, handleCls, overCls, isTargetWrapped } = this;
    const { dynamic, preserveRatio, throttle, constrainTo } = this;
    const { minWidth, maxWidth, minHeight, maxHeight, widthIncrement, heightIncrement } = this;
    const tracker = new ResizeTracker({
      el,
      target,
      constrainTo,
      delegate: `.${handleCls}`,
      overCls,
      handleCls,
      preserveRatio,
      throttle,
      minWidth,
      maxWidth,
      minHeight,
      maxHeight,
      widthIncrement,
      heightIncrement,
      dynamic: dynamic || !!isTargetWrapped,
      ...(isTargetWrapped ? { proxy: el, originalTarget: this.originalTarget } : {}),
    });
    tracker.on({
      mousedown: this.onBeforeResize,
      drag: this.onResizeDrag,
      dragend: this.onResizeEnd,
      scope: this,
    });
    return tracker;
  }

  private createHandles(): HandleElement[] {
    const { el, target, handleCls, handles, possiblePositions, transparent, ariaRole } = this;
    const keys = (handles === 'all' ? Object.keys(possiblePositions).join(' ') : handles).split(/[\s,;]+/);
    const names = keys
      .map((key) => possiblePositions[key.toLowerCase()])
      .filter((name) => name !== undefined);
    return names.map((name) => {
      const own = target.isComponent
        ? ['', `-${name}`, `-${name}-br`].map((end) => `${target.baseCls}-handle${end}`)
        : [];
      const handle = el.createChild({
        id: `${el.id}-${name}-handle`,
        cls: [handleCls, `${handleCls}-${name}`, ...own, 'w-unselectable'].join(' '),
        unselectable: 'on',
        role: ariaRole,
      });
      handle.region = name;
      if (transparent) {
        handle.setOpacity(0);
      }
      (this as Record<string, any>)[name] = handle;
      return handle;
    });
  }

  // ---- What it tells

  private onBeforeResize(_tracker: ResizeTracker, event: DovaEvent): unknown {
    return this.tell('beforeresize', event);
  }

  private onResizeDrag(_tracker: ResizeTracker, event: DovaEvent): unknown {
    return this.tell('resizedrag', event);
  }

  private onResizeEnd(_tracker: ResizeTracker, event: DovaEvent): unknown {
    return this.tell('resize', event);
  }

  private tell(name: keyof ResizerEvents, event: DovaEvent | null): unknown {
    if (!this.hasListeners[name]) {
      return undefined;
    }
    const { width, height } = this.el.getBox();
    return this.fireEvent(name, this, width, height, event);
  }

  // ---- Operations

  /** Sets the size, within the limits. */
  resizeTo(given?: number, givenHeight?: number): void {
    const [width, height] = this.clamp(given, givenHeight);
    this.target.setSize(width, height);
    if (this.isTargetWrapped) {
      this.el.setSize(width, height);
    }
    this.fireEvent('resize', this, width, height, null);
  }

  enable(): void {
    this.disabled = false;
    this.resizeTracker.enable();
    this.el.removeCls(this.disabledCls);
  }

  disable(): void {
    this.disabled = true;
    this.resizeTracker.disable();
    this.el.addCls(this.disabledCls);
  }

  getEl(): DovaElement {
    return this.el;
  }

  getTarget(): any {
    return this.target;
  }

  override destroy(): void {
    this.resizeTracker.destroy();
    for (const handle of this.handleEls) {
      handle.destroy();
    }
    this.unwrapElement();
    super.destroy();
  }
}
