import { ComponentManager } from '../component/ComponentManager';
import { define } from '../core/class/define';
import { DelayedTask } from '../core/DelayedTask';
import { isBoolean, isString } from '../core/lang';
import { Dova, extendRoot } from '../core/namespace';
import type { DovaElement } from '../dom/DovaElement';
import { getBody, getDoc } from '../dom/lookups';
import { pageSize } from '../dom/pageSize';
import type { Region } from '../dom/Region';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import { DovaWindow, type WindowOptions } from './DovaWindow';
import {
  alignmentProps,
  restingPlaces,
  sidewaysAligns,
  type ToastAlign,
  type ToastAlignment,
  type ToastBox,
} from './toastPlaces';

export interface ToastOptions extends WindowOptions, ToastAlignment {
  /** The component, or its id, at whose edge the toast stands; the page if there is none. */
  anchor: any;
  /** The edge or corner. */
  align: ToastAlign;
  /** Whether toasts stand side by side. */
  useXAxis: boolean;
  /** Pixels between two toasts. */
  spacing: number;
  /** Pixels to the edges of the anchor. */
  paddingX: number;
  paddingY: number;
  slideInAnimation: string;
  slideInDuration: number;
  slideBackAnimation: string;
  slideBackDuration: number;
  hideDuration: number;
  autoClose: boolean;
  /** Milliseconds. */
  autoCloseDelay: number;
  /** A click on the toast makes it stay. */
  stickOnClick: boolean;
  /** The pointer over the toast does so while it is there. */
  stickWhileHover: boolean;
  /** A press anywhere else hides the toast. */
  closeOnMouseDown: boolean;
  animate: boolean;
}

export interface Toast extends Omit<ToastOptions, keyof WindowOptions | 'animate'> {
  readonly alignmentProps: Record<ToastAlign, ToastAlignment>;
  anchor: any;
}

/** What toasts stand at: a component, or what stands for the page. */
interface Anchor {
  el?: DovaElement | null;
  activeToasts?: Record<string, Toast[]>;
}

/** Pixels; longer texts go on in the next line. */
const widest = 400;

/** The page, for toasts without an anchor. */
const bodyAnchor: Anchor = {};

/** A short message that slides in at an edge, and goes by itself. */
export class Toast extends DovaWindow {
  static {
    define(this, 'Dova.window.Toast', {
      wtype: 'toast',
      config: { closable: false, alwaysOnTop: true, minWidth: null, minHeight: null },
      isToast: true,
      alignmentProps,
      cls: 'w-toast',
      bodyPadding: 10,
      // The title is to be read as a whole.
      shrinkWrapDock: 2,
      anchor: null,
      align: 't',
      spacing: 6,
      paddingX: 30,
      paddingY: 10,
      slideInAnimation: 'easeIn',
      slideInDuration: 500,
      slideBackAnimation: 'bounceOut',
      slideBackDuration: 500,
      hideDuration: 500,
      autoClose: true,
      autoCloseDelay: 3000,
      stickOnClick: false,
      stickWhileHover: true,
      closeOnMouseDown: false,
      draggable: false,
      resizable: false,
      shadow: false,
      plain: false,
      focusable: false,
      tabGuard: false,
      activatable: false,
      preventDefaultAlign: true,
      ariaRole: 'alert',
    });
  }

  declare readonly isToast: true;
  /** The place in the page where the toast rests. */
  declare xPos: number;
  declare yPos: number;
  declare enableAnimations: boolean;
  declare isHiding?: boolean;
  declare isFading?: boolean;
  declare mouseIsOver?: boolean;
  /** Whether a click has made the toast stay. */
  declare private isKept?: boolean;
  /** Whether the time was up while the pointer was over the toast. */
  declare closeOnMouseOut?: boolean;
  declare private closeTask?: DelayedTask;
  /** The toasts of the same place, in their order. */
  declare private siblings?: Toast[] | null;

  constructor(options?: Partial<ToastOptions>) {
    super(options as Partial<WindowOptions>);
  }

  override initComponent(): void {
    const { align, anchor } = this;
    const members = this as Record<string, any>;
    const given: Record<string, any> = this.initialConfig;
    this.xPos = 0;
    this.yPos = 0;
    // Components have a method of that name.
    this.enableAnimations = isBoolean(members['animate']) ? members['animate'] : Dova.enableFx;
    delete members['animate'];
    const row = alignmentProps[align];
    const sideways = this.useXAxis ? sidewaysAligns[align] : undefined;
    for (const [name, value] of Object.entries({ ...row, anchorAlign: sideways ?? row.anchorAlign })) {
      if (!(name in given) && value !== undefined) {
        members[name] = value;
      }
    }
    this.anchor = (isString(anchor) ? ComponentManager.get(anchor) : anchor) ?? null;
    // At the edge of the page the way in must not make the page longer.
    this.fixed ??= !this.anchor;
    if (this.iconCls && !this.title) {
      // The icon stands beside the text.
      this.setHeaderPosition('left');
      this.setTitleRotation(0);
    }
    if (this.width == null && this.maxWidth == null) {
      this.setMaxWidth(Math.min(widest, pageSize.getViewportWidth() - 2 * this.paddingX));
    }
    super.initComponent();
  }

  override afterRender(): void {
    super.afterRender();
    this.el.on({ mouseenter: this.onMouseEnter, mouseleave: this.onMouseLeave, scope: this });
    this.mon(GlobalEvents, 'resize', this.slideBack, this);
    if (this.stickOnClick) {
      this.body.on('click', this.keep, this);
    }
    if (this.closeOnMouseDown) {
      this.mon(getDoc(), 'mousedown', this.onPageMouseDown, this);
    }
  }

  // ---- It never takes the focus

  override focus(): any {
    return this;
  }

  override getFocusEl(): any {
    return null;
  }

  // ---- Its place

  private getAnchorEl(): DovaElement {
    const el = this.anchor?.destroyed ? null : this.anchor?.el;
    return el?.dom?.isConnected ? el : getBody();
  }

  private getAnchorRegion(): Region {
    const el = this.getAnchorEl();
    return el === getBody() ? el.getViewRegion() : el.getRegion();
  }

  private joinSiblings(): Toast[] {
    if (!this.siblings) {
      const anchor: Anchor = this.getAnchorEl() === getBody() ? bodyAnchor : this.anchor;
      anchor.activeToasts ??= {};
      anchor.activeToasts[this.anchorAlign] ??= [];
      this.siblings = anchor.activeToasts[this.anchorAlign] as Toast[];
      this.siblings.push(this);
    }
    return this.siblings;
  }

  /** Finds out where the toast belongs, which depends on those before it. */
  private updatePlace(siblings: Toast[]): void {
    const boxes = siblings.slice(0, siblings.indexOf(this) + 1).map((each) => each.getToastBox());
    [this.xPos, this.yPos] = restingPlaces(this.getAnchorRegion(), boxes).at(-1) as [number, number];
  }

  private getToastBox(): ToastBox {
    const { align, siblingAlignment, anchorAlign, useXAxis, spacing } = this;
    const { paddingX, paddingY, paddingFactorX, paddingFactorY } = this;
    return {
      ...this.getSize(),
      align,
      siblingAlignment,
      anchorAlign,
      useXAxis,
      spacing,
      paddingX,
      paddingY,
      paddingFactorX,
      paddingFactorY,
    };
  }

  override beforeShow(): void {
    super.beforeShow();
    this.isKept = false;
    this.el.setX(-10_000);
    this.el.setOpacity(1);
  }

  override afterShow(animateTarget?: any, whenShown?: any, scope?: any): void {
    const { el, siblings: former } = this;
    super.afterShow(animateTarget, whenShown, scope);
    if (this.destroyed) {
      return;
    }
    const siblings = this.joinSiblings();
    const before = former ? null : siblings.at(-2);
    if (before) {
      el.alignTo(before.el, this.siblingAlignment);
    } else {
      const { paddingX, paddingY, paddingFactorX, paddingFactorY } = this;
      el.alignTo(this.getAnchorEl(), this.anchorAlign, [
        paddingX * paddingFactorX,
        paddingY * paddingFactorY,
      ]);
    }
    this.updatePlace(siblings);
    this.closeUp(siblings, siblings.indexOf(this) + 1);
    this.moveToPlace(this.slideInDuration, this.slideInAnimation, () => {
      if (this.autoClose && !this.isKept) {
        this.closeTask ??= new DelayedTask(this.doAutoClose, this);
        this.closeTask.delay(this.autoCloseDelay);
      }
    });
  }

  private moveToPlace(duration: number, easing: string, whenThere?: () => void): void {
    const { el, xPos: x, yPos: y } = this;
    if (this.enableAnimations) {
      const callback = () => !this.destroying && !this.destroyed && whenThere?.();
      el.stopAnimation();
      el.animate({ to: { x, y, opacity: 1 }, easing, duration, callback });
    } else {
      el.setXY([x, y]);
      whenThere?.();
    }
  }

  /** Moves the toast to where it belongs after one before it has gone, or the page has another size. */
  slideBack(): void {
    const { siblings, isHiding, rendered } = this;
    if (siblings && !isHiding && rendered && this.getAnchorEl().isVisible()) {
      this.updatePlace(siblings);
      this.moveToPlace(this.slideBackDuration, this.slideBackAnimation);
    }
  }

  override onResize(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.onResize(width, height, oldWidth, oldHeight);
    const { siblings } = this;
    if (siblings && this.isVisible()) {
      this.closeUp(siblings, siblings.indexOf(this));
    }
  }

  private leaveSiblings(): void {
    const { siblings } = this;
    if (siblings) {
      this.siblings = null;
      const place = siblings.indexOf(this);
      siblings.splice(place, 1);
      this.closeUp(siblings, place);
    }
  }

  /** Moves those from a place on to where they belong after a change before them. */
  private closeUp(siblings: Toast[], from: number): void {
    for (const toast of siblings.slice(from)) {
      toast.slideBack();
    }
  }

  // ---- Its end

  cancelAutoClose(): void {
    this.closeTask?.cancel();
    this.closeOnMouseOut = false;
  }

  private keep(): void {
    this.isKept = true;
    this.cancelAutoClose();
  }

  private doAutoClose(): void {
    if (this.stickWhileHover && this.mouseIsOver) {
      this.closeOnMouseOut = true;
    } else {
      this.close();
    }
  }

  private onMouseEnter(): void {
    this.mouseIsOver = true;
  }

  private onMouseLeave(): void {
    this.mouseIsOver = false;
    if (this.closeOnMouseOut) {
      this.closeOnMouseOut = false;
      this.close();
    }
  }

  private onPageMouseDown(event: DovaEvent): void {
    if (this.isVisible() && !event.within(this.el)) {
      this.hide();
    }
  }

  /** Lets the toast fade. What is hidden is closed, too. */
  override hide(): this {
    this.cancelAutoClose();
    if (this.isHiding || !this.el) {
      return this;
    }
    this.isHiding = true;
    if (this.enableAnimations && this.isVisible() && !this.destroying) {
      this.isFading = true;
      this.el.animate({
        to: { opacity: 0 },
        easing: 'easeIn',
        duration: this.hideDuration,
        callback: () => this.isFading && this.finishHiding(),
      });
    } else {
      this.finishHiding();
    }
    return this;
  }

  private finishHiding(): void {
    this.isFading = false;
    super.hide(this.animateTarget, this.doClose, this);
    if (!this.destroyed) {
      this.isHiding = false;
      if (this.isVisible()) {
        // A listener has kept the toast from hiding.
        this.el.setOpacity(1);
      }
    }
  }

  /** Replaces the content, and shows the toast again. */
  override update(...args: Parameters<DovaWindow['update']>): void {
    if (this.rendered && this.isVisible()) {
      this.cancelAutoClose();
      this.isFading = false;
      this.isHiding = false;
      this.el.stopAnimation();
      super.hide();
    }
    super.update(...args);
    this.show();
  }

  override doDestroy(): void {
    this.isFading = false;
    this.leaveSiblings();
    this.closeTask?.destroy();
    super.doDestroy();
  }
}

/** Shows a message at an edge of the page; or a toast of any kind, from its options. */
export function toast(
  message: string | Partial<ToastOptions>,
  title?: string | null,
  align?: ToastAlign | null,
  iconCls?: string | null,
): Toast {
  const options = isString(message)
    ? { title, html: message, iconCls, ...(align ? { align } : {}) }
    : message;
  return new Toast(options as Partial<ToastOptions>).show();
}

const members = { toast };
extendRoot(members);
type Members = typeof members;
declare module '../core/namespace' {
  interface DovaRoot extends Members {}
}

declare module '../component/widgets' {
  interface Widgets {
    toast: { type: Toast; options: ToastOptions };
  }
}
