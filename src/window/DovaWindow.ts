import type { Component } from '../component/Component';
import { isUsedByOthers } from '../component/Keyboard';
import { widget } from '../component/widgets';
import { define } from '../core/class/define';
import { join } from '../core/class/join';
import { isArray, isNumber, isString, validIdRe } from '../core/lang';
import type { ListenerHandle, Listeners } from '../core/Observable';
import type { DovaElement } from '../dom/DovaElement';
import { getActiveElement } from '../dom/elementTabOrder';
import { getBody } from '../dom/lookups';
import { canPageScroll, pageSize } from '../dom/pageSize';
import { Region } from '../dom/Region';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import { flushChanges } from '../panel/members/flushChanges';
import { noHandles } from '../panel/members/ghost';
import { Panel, type PanelEvents, type PanelOptions } from '../panel/Panel';
import { type Axes, revealContent } from './cutContent';
import { type Maximizing, maximizing } from './maximizing';

export interface WindowEvents extends PanelEvents {
  maximize: [window: DovaWindow];
  restore: [window: DovaWindow];
  /** What it means to minimize a window is up to the application. */
  minimize: [window: DovaWindow];
  /** A click beside a modal window; one that answers false keeps `maskClickAction` from being called. */
  maskclick: [window: DovaWindow];
}

export interface WindowOptions extends Omit<PanelOptions, 'defaultFocus'> {
  listeners: Listeners<WindowEvents> | null;
  plain: boolean;
  minimizable: boolean;
  maximizable: boolean;
  maximized: boolean;
  /** Expands the window when it is shown. */
  expandOnShow: boolean;
  /** What gets the focus: the index of a button, the id or a selector of a descendant, a component or an element. */
  defaultFocus: number | string | { readonly isComponent: true } | DovaElement;
  /** Name of the method that a click beside the modal window calls. */
  maskClickAction: string;
  /** Hears of each new size of the page, also where nothing in the window asks for it. */
  monitorResize: boolean;
  minimizeToolText: string;
  maximizeToolText: string;
  restoreToolText: string;
}

export interface DovaWindow
  extends Omit<WindowOptions, keyof PanelOptions | 'defaultFocus' | 'maximized'>,
    Maximizing {
  defaultFocus: any;
}

/** How many pixels of a header people need to drag a window by it. */
const leastInReach = 48;

/** All of the page, and what lies beside and below it. */
const belowTop = new Region(0, 100_000, 100_000, -100_000);

type Limits = Pick<PanelOptions, 'minWidth' | 'maxWidth' | 'minHeight' | 'maxHeight'>;

const sizeFrom = (saved: unknown): number | null => (isNumber(saved) ? saved : null);

/** A dialog above the page, which people move, resize, maximize and close. */
export class DovaWindow extends Panel {
  static {
    join(this, maximizing);
    define(this, 'Dova.window.Window', {
      alternateClassName: 'Dova.Window',
      wtype: 'window',
      config: { minWidth: 50, minHeight: 50, closable: true },
      isWindow: true,
      baseCls: 'w-window',
      itemCls: 'w-window-item',
      floating: true,
      hidden: true,
      autoRender: true,
      hideMode: 'offsets',
      // The style sheet draws it.
      shadow: false,
      alignOnScroll: false,
      draggable: true,
      simpleDrag: true,
      resizable: true,
      collapsible: false,
      expandOnShow: true,
      minimizable: false,
      maximizable: false,
      maximized: false,
      maximizing: false,
      hasSavedRestore: false,
      plain: false,
      overlapHeader: true,
      // Without a width a window has room for its title and its buttons.
      shrinkWrapDock: 2,
      ignoreHeaderBorderManagement: true,
      alwaysFramed: true,
      ariaRole: 'dialog',
      focusable: true,
      tabIndex: -1,
      tabGuard: true,
      keyMap: { ESC: 'onEsc', 'SHIFT+TAB': 'onShiftTab', scope: 'this' },
      maskClickAction: 'focus',
      closeToolText: 'Close dialog',
      minimizeToolText: 'Minimize',
      maximizeToolText: 'Maximize',
      restoreToolText: 'Restore',
      disableCloseToolFocus: true,
    });
  }

  declare readonly isWindow: true;
  /** Whether the window hides in order to close. */
  declare private isClosing?: boolean;
  /** Whether the place is one that people have left the window in, perhaps on a larger screen. */
  declare private hasSavedPlace?: boolean;
  declare private pageListeners?: ListenerHandle | null;
  /** Hears of each new size of the component that the window floats in. */
  declare private ownerListener?: ListenerHandle | null;
  /** The window's own limits, as long as a layout goes by those of the page. */
  declare private ownLimits?: Limits | null;
  /** Where the window takes up all of a page that it might need more of. */
  declare private cut?: Axes;
  /** What has a `minHeight` for as long as the page is too low for the window. */
  declare private raised?: Set<Component>;

  constructor(options?: Partial<WindowOptions>) {
    super(options as Partial<PanelOptions>);
  }

  override initComponent(): void {
    this.frame = false;
    super.initComponent();
    if (this.plain) {
      this.addClsWithUI('plain');
    }
    this.addStateEvents(['maximize', 'restore', 'resize', 'dragend']);
  }

  // ---- Rendering

  override addTools(): void {
    super.addTools();
    if (this.minimizable) {
      this.addTool({
        type: 'minimize',
        tooltip: this.minimizeToolText,
        handler: this.minimize,
        scope: this,
      });
    }
    if (this.maximizable) {
      this.maximizeTool = widget('tool', {
        type: 'maximize',
        tooltip: this.maximizeToolText,
        handler: this.toggleMaximize,
        scope: this,
      });
      this.addTool(this.maximizeTool);
    }
  }

  override afterRender(): void {
    const { header, maximizable } = this;
    super.afterRender();
    if (this.focusable) {
      this.el.dom.setAttribute('tabindex', this.tabIndex);
    }
    // The focus comes before the first layout, and the page would scroll to wherever the window is by then.
    this.el.setLocalXY(window.scrollX, window.scrollY);
    if (header) {
      header.on({
        click: this.onHeaderClick,
        mousedown: { element: 'el', fn: this.onHeaderPress, scope: this },
        ...(maximizable ? { dblclick: this.onHeaderDblClick } : {}),
        scope: this,
      });
    }
    if (this.maximized) {
      this.maximized = false;
      this.maximize(false, true);
    }
    this.initTabGuards();
  }

  override initDraggable(): void {
    super.initDraggable();
    this.dd?.on('dragend', this.onDragEnd, this);
    if (this.maximized) {
      this.dd?.disable();
    }
  }

  override initResizable(config: any): void {
    super.initResizable(config);
    if (this.maximized) {
      this.resizer.disable();
    }
  }

  /** The title can't be pulled out of the page with the upper edge. */
  override getDragConstraint(config: any): any {
    return super.getDragConstraint(config) ?? belowTop;
  }

  override afterCollapse(animated: boolean): void {
    this.maximizeTool?.hide();
    super.afterCollapse(animated);
  }

  override afterExpand(animated: boolean): void {
    this.maximizeTool?.show();
    if (this.maximized || this.maximizing) {
      this.resizer?.disable();
    }
    super.afterExpand(animated);
  }

  override onBoxReady(width: number, height: number): void {
    super.onBoxReady(width, height);
    this.keepInReach();
  }

  override createGhost(cls?: string): Record<string, any> {
    return {
      ...super.createGhost(cls),
      wtype: 'window',
      ariaRole: 'presentation',
      // The window stays the active one while its copy is dragged.
      activatable: false,
      focusOnToFront: false,
      tabGuard: false,
    };
  }

  // ---- Showing and hiding

  override beforeShow(): void {
    super.beforeShow();
    this.isClosing = false;
    this.initTabGuards();
    if (this.modal) {
      this.ariaEl.dom.setAttribute('aria-modal', 'true');
    } else {
      this.ariaEl.dom.removeAttribute('aria-modal');
    }
  }

  override show(animateTarget?: any, callback?: any, scope?: any): this {
    const isOpen = this.isVisible();
    super.show(animateTarget, callback, scope);
    if (isOpen) {
      this.returnToSight();
    }
    return this;
  }

  override onShow(animateTarget?: any, callback?: any, scope?: any): void {
    const isBack = !!this.componentLayoutCounter;
    super.onShow(animateTarget, callback, scope);
    if (this.expandOnShow && this.collapsed) {
      this.expand(false);
    }
    this.syncPageListeners();
    this.onPageLayout();
    this.keepInReach();
    if (isBack) {
      this.returnToSight();
    }
    this.syncFilledContainer();
  }

  /** People may have scrolled the page, or moved the window away, since it was asked for last. */
  private returnToSight(): void {
    if (this.activatable && !this.maximized && this.isVisible() && this.isHeaderLost(true)) {
      this.center();
    }
  }

  override afterHide(callback?: any, scope?: any): void {
    this.initTabGuards(false);
    this.syncPageListeners();
    this.syncFilledContainer();
    super.afterHide(callback, scope);
  }

  override close(): this {
    // The window may take a while to go, and people click twice.
    return this.isClosing ? this : super.close();
  }

  override doClose(): void {
    if (this.isVisible()) {
      this.isClosing = true;
      this.hide(this.animateTarget, this.doClose, this);
      if (!this.destroyed && this.isVisible()) {
        // A listener has kept the window from hiding.
        this.isClosing = false;
      }
      return;
    }
    const { closeAction } = this;
    this.isClosing = false;
    this.fireEvent('close', this);
    if (!this.destroyed && !this.destroying && closeAction !== 'hide') {
      (this as any)[closeAction]();
    }
  }

  onEsc(event: DovaEvent): void {
    if (isUsedByOthers(event)) {
      return;
    }
    event.stopEvent();
    // What a form is about to save might come back refused.
    if (!this.query('form').some(({ form }) => form.isWaiting)) {
      flushChanges(this);
      this.close();
    }
  }

  minimize(): this {
    this.fireEvent('minimize', this);
    return this;
  }

  // ---- The page gets another size

  /** Whether people can't get to what lies beside the page. */
  private isPageLimit(): boolean {
    return this.container === getBody() && !canPageScroll();
  }

  /** In a page that can't be scrolled to the rest of it, a window is laid out no larger than what people see. */
  override beforeLayout(): void {
    super.beforeLayout();
    if (this.isPageLimit()) {
      const { minWidth, maxWidth, minHeight, maxHeight } = this.ownLimits ?? this;
      const [width, height] = [pageSize.getViewportWidth(), pageSize.getViewportHeight()];
      this.ownLimits = { minWidth, maxWidth, minHeight, maxHeight };
      this.minWidth = Math.min(minWidth ?? 0, width);
      this.maxWidth = Math.min(maxWidth ?? width, width);
      this.minHeight = Math.min(minHeight ?? 0, height);
      this.maxHeight = Math.min(maxHeight ?? height, height);
    }
  }

  override afterComponentLayout(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    const isLimited = !!this.ownLimits;
    // A maximized window with a smaller size of its own has room to spare.
    const own: any = this.restoreSize ?? this;
    this.cut = {
      x: isLimited && width === pageSize.getViewportWidth() && (own.width ?? width) >= width,
      y: isLimited && height === pageSize.getViewportHeight() && (own.height ?? height) >= height,
    };
    Object.assign(this, this.ownLimits);
    this.ownLimits = null;
    super.afterComponentLayout(width, height, oldWidth, oldHeight);
  }

  override onResize(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.onResize(width, height, oldWidth, oldHeight);
    if (this.destroyed || this.maximized) {
      return;
    }
    // A window whose content is cut off needs the whole page. One that grows stays in sight if it was.
    if (this.cut?.x || this.cut?.y || (this.isPageLimit() && this.wasInSight(oldWidth, oldHeight))) {
      this.doConstrain();
    }
  }

  /** Whether people saw all of the window when it had another size. */
  private wasInSight(width?: number, height?: number): boolean {
    if (width === undefined || height === undefined) {
      return false;
    }
    const [x, y] = this.getXY();
    return getBody()
      .getViewRegion()
      .contains(new Region(y, x + width, y + height, x));
  }

  /** @internal */
  onPageLayout(): void {
    const { cut } = this;
    if (cut?.x || cut?.y) {
      this.raised ??= new Set();
      revealContent(this, cut, this.raised);
      return;
    }
    for (const part of this.raised ?? []) {
      this.raised?.delete(part);
      if (!part.destroyed) {
        part.setMinHeight(null);
      }
    }
  }

  /** Listens as long as the window shows. */
  syncPageListeners(): void {
    const { pageListeners } = this;
    const isNeeded = !this.hidden && !this.destroying;
    if (isNeeded && !pageListeners) {
      this.pageListeners = GlobalEvents.on({
        resize: { fn: this.onPageResize, buffer: 1 },
        afterlayout: this.onPageLayout,
        scope: this,
        destroyable: true,
      });
      this.ownerListener = this.floatParent?.on({
        resize: this.onPageResize,
        scope: this,
        destroyable: true,
      });
    } else if (!isNeeded && pageListeners) {
      pageListeners.destroy();
      this.ownerListener?.destroy();
      this.pageListeners = this.ownerListener = null;
    }
  }

  /** @internal */
  onPageResize(): void {
    if (this.destroyed || this.maximizing) {
      return;
    }
    if (this.maximized) {
      this.fitContainer();
    } else {
      this.followPage();
    }
    this.keepTypedInSight();
  }

  private followPage(): void {
    const isFollowing = this.constrain || this.constrainHeader || this.monitorResize;
    const { width, height } = this.getSizeModel();
    // A share of the page counts as natural, too.
    const isShare = (width.natural || height.natural) && this.el.isVisible(true);
    if (isFollowing || isShare || this.isPageLimit()) {
      this.updateLayout();
    }
    if (isFollowing) {
      this.doConstrain();
    } else if (this.isHeaderLost()) {
      this.moveHeaderIntoReach(!canPageScroll());
    }
  }

  /** Keyboards of a screen come up, and take a part of the page, where somebody wants to type. */
  private keepTypedInSight(): void {
    const active = getActiveElement();
    const isInside = this.el.contains(active) && active !== this.el.dom;
    if (isInside && active.getBoundingClientRect().bottom > pageSize.getViewportHeight()) {
      if (!this.maximized) {
        this.doConstrain();
      }
      active.scrollIntoView({ block: 'nearest' });
    }
  }

  /**
   * With a swing people drag a window to where they can't get it back from. One that is higher than the page they may
   * push up on purpose, to get to its buttons.
   */
  private onDragEnd(): void {
    if (!this.destroyed && this.getHeight() <= pageSize.getViewportHeight() && this.isHeaderLost()) {
      this.moveHeaderIntoReach(true);
    }
  }

  /** Moves a window whose place was saved, or lies beside a page that doesn't scroll, to where people see it. */
  keepInReach(): void {
    if (this.maximized || this.maximizing || !this.componentLayoutCounter) {
      // It gets its place with the first layout, or fills its container.
      return;
    }
    if (this.hasSavedPlace) {
      this.hasSavedPlace = false;
      this.moveHeaderIntoReach(true);
    } else if (!canPageScroll() && this.isHeaderLost()) {
      this.doConstrain();
    }
  }

  /** Whether too little of the header can be seen for people to get hold of it. */
  private isHeaderLost(vertically = !canPageScroll()): boolean {
    const { left, right, top, bottom } = (this.container ?? getBody()).getViewRegion();
    const [x, y] = this.getXY();
    return (
      x > right - leastInReach ||
      x + this.getWidth() < left + leastInReach ||
      y < 0 ||
      (vertically && (y < top || y > bottom - leastInReach / 2))
    );
  }

  /** Brings the header back into what can be seen of the container; up and down only if asked to. */
  private moveHeaderIntoReach(vertically: boolean): void {
    const { header } = this;
    const size = [this.getWidth(), header ? header.getHeight() : this.getHeight()] as [number, number];
    const position = this.calculateConstrainedPosition(null, null, false, size);
    if (position) {
      this.setPagePosition(position[0], vertically ? position[1] : this.getY());
    }
  }

  // ---- The focus

  override getDefaultFocus(): any {
    const { defaultFocus } = this;
    const matches = isNumber(defaultFocus)
      ? this.query('button').slice(defaultFocus)
      : isString(defaultFocus)
        ? [
            ...(validIdRe.test(defaultFocus) ? this.query(`#${defaultFocus}`) : []),
            ...this.query(defaultFocus),
          ]
        : [defaultFocus];
    const found = matches.find((each) => (each?.isComponent ? each.canFocus() : each?.isFocusable?.()));
    // A form can't have the focus itself.
    return (found?.isContainer && !found.getFocusEl() ? found.down(':canfocus()') : found) ?? null;
  }

  override getFocusEl(): any {
    return this.getDefaultFocus() ?? this.el;
  }

  /** The window's own element can have the focus already, and so can what `defaultFocus` names. */
  override initFocusableElement(): void {}

  override revertFocus(): void {
    super.revertFocus();
    const active = getActiveElement();
    if (this.el.contains(active)) {
      // There is no place to go back to; what can't be seen mustn't keep it.
      active.blur();
    }
  }

  private onHeaderClick(): void {
    const active = getActiveElement();
    if (active === this.el.dom || !this.el.contains(active)) {
      this.getDefaultFocus()?.focus();
    }
  }

  private onHeaderDblClick(_header: unknown, event: DovaEvent): void {
    if (!event.getTarget(noHandles)) {
      this.toggleMaximize();
    }
  }

  /** Who types in the window goes on after a press on its title, also where that drags nothing. */
  private onHeaderPress(event: DovaEvent): void {
    if (this.containsFocus && !event.getTarget(noHandles)) {
      event.preventDefault();
    }
  }

  /** Sends the focus round when it has reached an end of the window. */
  override onTabGuardFocusEnter({ target: guard, relatedTarget, forwardTab }: DovaEvent): void {
    const { el, tabGuardBeforeEl, tabGuardAfterEl } = this;
    const guards = [tabGuardBeforeEl.dom, tabGuardAfterEl.dom];
    const stops = el
      .findTabbableElements({ skipSelf: true })
      .filter((node: HTMLElement) => !guards.includes(node));
    const isFromInside = relatedTarget !== el.dom && el.contains(relatedTarget);
    const isForward = isFromInside ? forwardTab : guard === guards[0];
    ((stops.at(isForward ? 0 : -1) ?? el) as HTMLElement).focus();
  }

  /** Goes to the last stop from the window's own element, which lies before the first guard. */
  onShiftTab(event: DovaEvent): void {
    if (event.target === this.el.dom && this.tabGuard) {
      event.preventDefault();
      this.tabGuardAfterEl.focus();
    }
  }

  /** Both guards are tab stops as long as the window shows, so that nobody has to look for others at each change. */
  override initTabGuards(on = true): void {
    for (const guard of [this.tabGuardBeforeEl, this.tabGuardAfterEl]) {
      guard?.set({ tabindex: on ? 0 : undefined });
      if (guard && !guard.hasListeners.focusenter) {
        guard.on('focusenter', this.onTabGuardFocusEnter, this);
      }
    }
  }

  // ---- State

  override getState(): Record<string, any> | null {
    const state = super.getState();
    if (!this.rendered) {
      return state;
    }
    const { restoreSize, restorePos, ghostBox } = this;
    // On its way back it has given these up already.
    const maximized = !!this.maximized && !!restoreSize;
    return {
      ...state,
      maximized,
      size: maximized ? restoreSize : this.getSizeToSave(),
      pos: maximized ? restorePos : ghostBox ? [ghostBox.x, ghostBox.y] : this.getPosition(true),
    };
  }

  /** The size that was asked for. What the layout decides on it decides on anew next time. */
  private getSizeToSave(): Partial<PanelOptions> {
    const { width, height } = this.collapsed ? this.getMemento('collapse').data : this;
    return { width: sizeFrom(width) as number, height: sizeFrom(height) as number };
  }

  override applyState(state: Record<string, any> | null): void {
    const { maximized, size, pos } = state ?? {};
    const place: [number, number] | null = isArray(pos) && pos.every(isNumber) ? (pos as any) : null;
    const [width, height] = [sizeFrom(size?.width), sizeFrom(size?.height)];
    this.hasSavedPlace = true;
    if (maximized) {
      this.maximized = true;
      this.hasSavedRestore = true;
      this.restoreSize = { width, height };
      this.restorePos = place ?? [this.x ?? 0, this.y ?? 0];
      return;
    }
    this.width = width ?? this.width;
    this.height = height ?? this.height;
    [this.x, this.y] = place ?? [this.x, this.y];
  }

  override doDestroy(): void {
    if (this.rendered) {
      this.animateTarget = null;
      this.hide();
      this.syncPageListeners();
      this.syncFilledContainer();
    }
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    window: { type: DovaWindow; options: WindowOptions };
  }
}
