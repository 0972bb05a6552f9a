import type { Component } from '../component/Component';
import { define } from '../core/class/define';
import { isFunction } from '../core/lang';
import type { ListenerHandle, Listeners } from '../core/Observable';
import { defer } from '../core/timers';
import type { DovaElement } from '../dom/DovaElement';
import { Fly } from '../dom/Fly';
import { get, getDoc, getDom } from '../dom/lookups';
import { type AlignedRegion, type AnchorSide, Region } from '../dom/Region';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import type { PanelEvents } from '../panel/options';
import { Tip, type TipOptions } from './Tip';

export interface ToolTipEvents extends PanelEvents {
  /** The tip is about to show for an element, or to move to it: time to say what it says there. */
  hovertarget: [tip: ToolTip, currentTarget: Fly, target: Element];
}

export interface ToolTipOptions extends TipOptions {
  listeners: Listeners<ToolTipEvents> | null;
  /** What the tip is about: an element, its id or a component. */
  target: any;
  /** Selector or test for those descendants of the target that each have the tip. */
  delegate: string | ((node: Element) => boolean) | null;
  /** False keeps the tip until something else hides it. */
  autoHide: boolean;
  /** Milliseconds that the mouse is over the target before the tip shows. */
  showDelay: number;
  hideDelay: number;
  /** Milliseconds after which the tip hides although the mouse stays; 0 for never. */
  dismissDelay: number;
  /** Milliseconds after hiding in which the next of several targets gets the tip without a delay. */
  quickShowInterval: number;
  /** Distance from the pointer. */
  mouseOffset: [x: number, y: number];
  trackMouse: boolean;
  /** The side that the arrow is on. */
  anchor: AnchorSide;
  /** Whether a tip with an arrow stands beside the target, not beside the pointer. */
  anchorToTarget: boolean;
  /** Puts the tip beside the target. */
  align: string | null;
  /** Keeps the tip on the axis that it is attached on. */
  axisLock: boolean;
  /** Distance from where the tip would be. */
  targetOffset: [x: number, y: number] | null;
  /** What hiding by time does: "hide" or "fadeOut". */
  hideAction: 'hide' | 'fadeOut';
  /** Milliseconds. */
  fadeOutDuration: number;
  /** Lets a tap show the tip where there is no mouse. */
  showOnTap: boolean;
  /** A press elsewhere doesn't hide the tip. */
  closable: boolean;
}

export interface ToolTip extends Omit<ToolTipOptions, keyof TipOptions> {}

type TimerName = 'show' | 'hide' | 'dismiss';

/** Where an arrow on a side leads the tip. */
const anchorAligns: Partial<Record<AnchorSide, string>> = { top: 'tl-bl', left: 'tl-tr', right: 'tr-tl' };

/** Milliseconds after a press in which the pointer brings no tip. */
const muteTime = 100;

/** Shows when the mouse rests on its target, or on one of several within. */
export class ToolTip extends Tip {
  static {
    define(this, 'Dova.tip.ToolTip', {
      alternateClassName: 'Dova.ToolTip',
      wtype: 'tooltip',
      config: { alwaysOnTop: true },
      ariaRole: 'tooltip',
      autoHide: true,
      showDelay: 500,
      hideDelay: 200,
      dismissDelay: 5000,
      quickShowInterval: 250,
      mouseOffset: [15, 18],
      trackMouse: false,
      anchorToTarget: true,
      defaultAlign: 'bl-tl',
      hideAction: 'hide',
      fadeOutDuration: 1000,
    });
  }

  declare anchorEl: DovaElement;
  /** The element that the tip is about right now. */
  declare currentTarget: Fly;
  /** The pointer's last event over the target. */
  declare triggerEvent?: DovaEvent | null;
  declare lastHide: number;
  declare private timers: Partial<Record<TimerName, number>>;
  declare private muteTimer?: number;
  declare private anchorSize?: [width: number, height: number];
  declare private targetListeners?: ListenerHandle | null;
  declare private pageListeners?: ListenerHandle | null;
  declare private ownerListeners?: ListenerHandle | null;
  declare private isFading?: boolean;

  constructor(options?: Partial<ToolTipOptions>) {
    super(options);
  }

  override initComponent(): void {
    this.currentTarget = new Fly();
    this.timers = {};
    this.lastHide = 0;
    super.initComponent();
    if (this.target) {
      this.setTarget(this.target);
    }
  }

  override afterRender(): void {
    super.afterRender();
    this.anchorEl = this.el.createChild({ role: 'presentation', cls: 'w-tip-anchor' });
    this.anchorEl.setDisplayed(false);
  }

  setTarget(target: any): void {
    const element = get(target);
    this.targetListeners?.destroy();
    this.target = element;
    if (target?.isComponent && !element) {
      const afterrender = () => this.setTarget(target);
      this.targetListeners = target.on({ afterrender, single: true, destroyable: true });
      return;
    }
    this.targetListeners = element?.on({
      mouseover: this.onMouseOver,
      mouseout: this.onTargetOut,
      mousemove: this.onMouseMove,
      // Other listeners may stop the event on its way up.
      mousedown: { fn: this.onTargetMouseDown, capture: true },
      tap: this.onTargetTap,
      scope: this,
      destroyable: true,
    });
  }

  /** A setting as it holds for the current target. */
  protected getSetting<K extends keyof ToolTipOptions>(name: K): ToolTipOptions[K] {
    return (this as unknown as ToolTipOptions)[name];
  }

  // ---- The pointer

  private onMouseOver(event: DovaEvent): void {
    // A finger doesn't hover; its tap may count.
    if (event.pointerType !== 'touch') {
      this.onTargetOver(event);
    }
  }

  private onTargetTap(event: DovaEvent): void {
    if (this.showOnTap && event.pointerType !== 'mouse') {
      this.unmute();
      this.onTargetOver(event);
    }
  }

  /** The pointer is over the target: it shows the tip if it has just come in. */
  onTargetOver(event: DovaEvent): void {
    const { currentTarget } = this;
    if (this.disabled || this.muteTimer !== undefined) {
      return;
    }
    this.hideOrphan();
    const trigger = this.findTrigger(event.target);
    if (!trigger) {
      if (currentTarget.dom) {
        this.handleTargetOut();
      }
      return;
    }
    const isBack = !!this.delegate && trigger === currentTarget.dom;
    if (isBack && this.timers.hide) {
      this.clearTimer('hide');
      this.delayDismiss();
    }
    if (isBack || trigger === this.findTrigger(event.relatedTarget)) {
      return;
    }
    if (this.isVisible() && (this.hasListeners.beforeshow || this.hasListeners.show)) {
      // The listeners are to hear of the new target.
      this.hide();
    }
    this.triggerEvent = event;
    currentTarget.attach(trigger);
    this.activateTarget();
  }

  /** The element that a node of the page belongs to, of those that have the tip. */
  protected findTrigger(given: any): Element | null {
    const target = getDom(this.target);
    if (!this.delegate) {
      return target?.contains(given) ? target : null;
    }
    for (let node = given; node && node !== target; node = node.parentNode) {
      if (this.isTrigger(node)) {
        return node;
      }
    }
    return null;
  }

  private isTrigger(node: any): boolean {
    const { delegate } = this;
    return isFunction(delegate) ? delegate.call(this, node) : !!node.matches?.(delegate);
  }

  /** Shows the tip for the new current target, or begins to wait for that. */
  activateTarget(): void {
    this.delayShow();
  }

  onTargetOut({ relatedTarget, pointerType }: DovaEvent): void {
    const { dom } = this.currentTarget;
    if (dom && pointerType !== 'touch' && !dom.contains(relatedTarget)) {
      this.handleTargetOut();
    }
  }

  handleTargetOut(): void {
    this.clearTimer('show');
    if (this.isVisible() && this.getSetting('autoHide') !== false) {
      this.delayHide();
    }
  }

  private onMouseMove(event: DovaEvent): void {
    this.triggerEvent = event;
    if (this.isVisible() && this.currentTarget.dom?.contains(event.target)) {
      this.delayDismiss();
      if (this.trackMouse) {
        this.doAlignment(this.getAlignRegion());
      }
    }
  }

  /** Forgets what the tip was about. */
  protected dropTarget(): void {
    this.currentTarget.detach();
  }

  // ---- Time

  private startTimer(name: TimerName, run: () => void, delay: number): void {
    if (delay > 0) {
      this.timers[name] = defer(run, delay, this);
    } else {
      run.call(this);
    }
  }

  clearTimer(name: TimerName): void {
    const { timers } = this;
    clearTimeout(timers[name]);
    timers[name] = undefined;
    if (name === 'show' && !this.isVisible()) {
      this.dropTarget();
    }
  }

  clearTimers(): void {
    this.clearTimer('show');
    this.clearTimer('hide');
    this.clearTimer('dismiss');
  }

  delayShow(): void {
    const { timers, triggerEvent } = this;
    this.clearTimer('hide');
    if (this.isVisible()) {
      if (this.getSetting('autoHide') !== false) {
        this.showFromDelay();
      }
      return;
    }
    if (timers.show) {
      // What waits already shows for whatever is the target then.
      return;
    }
    const isNext = !!this.delegate && Date.now() - this.lastHide < this.quickShowInterval;
    const isMouse = (triggerEvent?.pointerType ?? 'mouse') === 'mouse';
    const delay = isMouse && !isNext ? this.getSetting('showDelay') : 0;
    this.startTimer('show', this.showFromDelay, delay);
  }

  /** Shows the tip for the current target, or moves it there. */
  showFromDelay(): void {
    const { currentTarget } = this;
    const { dom } = currentTarget;
    this.timers.show = undefined;
    if (this.disabled || !dom?.isConnected || !currentTarget.isVisible(true)) {
      this.dropTarget();
      return;
    }
    this.fireEvent('hovertarget', this, currentTarget, dom);
    if (this.destroyed) {
      return;
    }
    if (this.isVisible()) {
      this.handleAfterShow();
    } else {
      this.show();
    }
  }

  delayHide(): void {
    if (this.isVisible() && !this.timers.hide) {
      this.clearTimer('dismiss');
      this.startTimer('hide', this.hideByTime, this.getSetting('hideDelay'));
    }
  }

  private hideByTime(): void {
    this.timers.hide = undefined;
    this[this.getSetting('hideAction')]();
  }

  private delayDismiss(): void {
    this.clearTimer('dismiss');
    const delay = this.getSetting('dismissDelay');
    if (delay && this.getSetting('autoHide') !== false) {
      this.startTimer('dismiss', this.hide, delay);
    }
  }

  // ---- Showing and hiding

  override show(animateTarget?: any, callback?: any, scope?: any): this {
    const { target, currentTarget, isPlaced } = this;
    return target && !currentTarget.dom && !isPlaced
      ? this.showBy(target)
      : super.show(animateTarget, callback, scope);
  }

  /** Shows the tip beside an element or a component. */
  override showBy(target: any): this {
    const node = getDom(target);
    if (!node) {
      return this;
    }
    this.align = this.defaultAlign;
    this.currentTarget.attach(node);
    if (this.isVisible()) {
      this.handleAfterShow();
      return this;
    }
    return this.show();
  }

  override afterShow(animateTarget?: any, callback?: any, scope?: any): void {
    this.pageListeners ??= getDoc().on({
      mousedown: this.onPageMouseDown,
      mousemove: this.hideOrphan,
      scope: this,
      capture: true,
      destroyable: true,
    });
    this.ownerListeners ??= GlobalEvents.on({
      hide: this.onOwnerGone,
      removed: this.onOwnerGone,
      scope: this,
      destroyable: true,
    });
    super.afterShow(animateTarget, callback, scope);
    if (this.isVisible()) {
      this.handleAfterShow();
    }
  }

  /** Puts the visible tip in its place, and begins to count the time that it has. */
  handleAfterShow(): void {
    this.clearTimers();
    this.stopFading();
    if (!this.isPlaced) {
      this.doAlignment(this.getAlignRegion());
    }
    this.delayDismiss();
  }

  override hide(animateTarget?: any, callback?: any, scope?: any): this {
    this.clearTimers();
    return this.rendered || this.pendingShow ? super.hide(animateTarget, callback, scope) : this;
  }

  override afterHide(callback?: any, scope?: any): void {
    this.lastHide = Date.now();
    this.dropTarget();
    this.stopFading();
    this.showAnchor();
    this.pageListeners?.destroy();
    this.pageListeners = null;
    this.ownerListeners?.destroy();
    this.ownerListeners = null;
    super.afterHide(callback, scope);
  }

  /** Lets the tip fade before it hides. */
  fadeOut(): void {
    this.isFading = true;
    const callback = () => this.isFading && this.hide();
    this.el.animate({ to: { opacity: 0 }, duration: this.fadeOutDuration, callback });
  }

  /** Ends a fade that something else has overtaken. */
  private stopFading(): void {
    if (this.isFading) {
      this.isFading = false;
      this.el.stopAnimation();
      this.el.setStyle('opacity', '');
    }
  }

  /** What has been taken out of the page while the pointer was over it tells of no leaving. */
  private hideOrphan(): void {
    const { dom } = this.currentTarget;
    if (dom && !dom.isConnected) {
      this.hide();
    }
  }

  /** The tip goes with what it explains. */
  private onOwnerGone(component: Component): void {
    if (component !== this && component.rendered && component.el.contains(this.currentTarget)) {
      this.hide();
    }
  }

  private onPageMouseDown(event: DovaEvent): void {
    if (!this.closable && !this.el.contains(event.target)) {
      this.hideForPress();
    }
  }

  /** A tip still to come would cover what the press opens. */
  private onTargetMouseDown(): void {
    if (this.timers.show) {
      this.hideForPress();
    }
  }

  private hideForPress(): void {
    this.hide();
    this.unmute();
    this.muteTimer = defer(this.unmute, muteTime, this);
  }

  private unmute(): void {
    clearTimeout(this.muteTimer);
    this.muteTimer = undefined;
  }

  override disable(silent?: boolean, fromParent?: boolean): this {
    super.disable(silent, fromParent);
    return this.hide();
  }

  // ---- Its place

  getAnchorAlign(): string {
    const anchor = this.getSetting('anchor');
    return (anchor && anchorAligns[anchor]) || this.defaultAlign;
  }

  /** Whether the tip stands beside its target, not beside the pointer. */
  protected isAligned(): boolean {
    return this.anchorToTarget && !this.trackMouse && !!(this.align || this.getSetting('anchor'));
  }

  /** The region of what a tip beside its target stands at. */
  protected getTargetRegion(): Region {
    return this.currentTarget.getRegion();
  }

  /** The region that the tip should take. */
  getAlignRegion(): AlignedRegion {
    const { axisLock, targetOffset } = this;
    const hasAnchor = !!this.getSetting('anchor');
    const isAligned = this.isAligned() && !!this.currentTarget.dom;
    return this.getRegion().alignTo({
      align: this.convertPositionSpec(isAligned || hasAnchor ? this.getAnchorAlign() : this.getMouseAlign()),
      target: isAligned ? this.getTargetRegion() : this.getMouseRegion(),
      // Else the pointer would be over the tip, and leave the target by that.
      overlap: false,
      axisLock,
      offset: targetOffset,
      inside: this.getInside(),
      anchorSize: hasAnchor ? this.getAnchorSize() : null,
    });
  }

  /** A box around the pointer that the tip keeps out of. */
  private getMouseRegion(): Region {
    const [x, y] = this.triggerEvent?.getXY() ?? [0, 0];
    const [width, height] = this.mouseOffset.map(Math.abs) as [number, number];
    return new Region(y - height, x + width, y + height, x - width);
  }

  private getMouseAlign(): string {
    const [x, y] = this.mouseOffset;
    return x > 0 ? (y > 0 ? 'tl-br' : 'bl-tr') : y > 0 ? 'tr-bl' : 'br-tl';
  }

  private getAnchorSize(): [number, number] {
    if (!this.anchorSize) {
      this.showAnchor('top');
      this.anchorSize = [this.anchorEl.getWidth(), this.anchorEl.getHeight()];
      this.showAnchor();
    }
    return this.anchorSize;
  }

  override doDestroy(): void {
    this.clearTimers();
    this.unmute();
    this.targetListeners?.destroy();
    this.pageListeners?.destroy();
    this.ownerListeners?.destroy();
    this.anchorEl?.destroy();
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    tooltip: { type: ToolTip; options: ToolTipOptions };
  }
}
