/*
 * Turns requests for layout into runs of a layout context. A component's `updateLayout` normally
 * offers the change to the layout that owns it; a component that has to start a layout itself goes
 * on to `layoutQueue`, which collects such components in one pending context. A flush makes that
 * context the running one, and requests that arrive during the run join it. Suspension exists
 * twice: as a counter for the whole queue, and as a counter with a flag on a component, which also
 * holds back those laid out below it.
 */
import { isObject, layoutHooks } from '../../core/lang';
import { getDetachedBody } from '../../dom/lookups';
import { GlobalEvents } from '../../event/GlobalEvents';
import { Context } from '../../layout/Context';
import { Layout } from '../../layout/Layout';
import { Scroller } from '../../scroll/Scroller';
import type { Component } from '../Component';

interface State {
  /** The layout that places the component. */
  ownerLayout: any;
  /**
   * Nesting depth of `suspendLayouts` calls; the step from 1 to 0 clears `suspendLayout` again.
   */
  layoutSuspendCount: number;
  /**
   * Blocks layouts by itself, whatever the counter says, because both are tested.
   */
  suspendLayout: boolean;
  _isLayoutRoot: boolean;
  /**
   * Counts completed layouts, since the first one is handled differently from the later ones.
   */
  componentLayoutCounter: number;
  manageLayoutScroll: boolean;
  /** For components that style sheets place. */
  skipLayout?: boolean;
  /** For items whose elements stand elsewhere than those of their neighbours. */
  ignoreDomPosition?: boolean;
  /** Where the last layout has left the component. */
  lastBox: any;
  /** Whether the element is parked outside the document. */
  isDetached?: boolean;
}

export type LayoutRequests = typeof layoutRequests & State;

export interface LayoutOptions {
  /** Lays out from the component on; false leaves that to its owner. */
  isRoot?: boolean;
  /**
   * Handed on unchanged to the owner layout's `onContentChange`.
   */
  context?: any;
  /**
   * Leaves the component queued until some later flush; given at all, even as undefined, it
   * overrides `deferLayouts`.
   */
  defer?: boolean;
}

/** What is to be laid out, and whether that has to wait. */
export const layoutQueue = {
  pendingLayouts: null as Context | null,
  runningLayoutContext: null as Context | null,
  layoutSuspendCount: 0,

  updateLayout(component: any, defer?: boolean): void {
    const { runningLayoutContext } = layoutQueue;
    // Two contexts never run at once: during a run the component joins the running one, and
    // `defer` and suspensions aren't looked at.
    if (runningLayoutContext) {
      runningLayoutContext.queueInvalidate(component);
      return;
    }
    layoutQueue.pendingLayouts ??= new Context();
    layoutQueue.pendingLayouts.queueInvalidate(component);
    // The component is queued in any case and only the flush is conditional, so a later flush
    // takes along what had to wait.
    if (!defer && !layoutQueue.layoutSuspendCount && !component.isLayoutSuspended()) {
      layoutQueue.flushLayouts();
    }
  },

  flushLayouts(): void {
    const context = layoutQueue.pendingLayouts;
    if (!context?.invalidQueue.length || layoutQueue.runningLayoutContext) {
      return;
    }
    // The pending slot is emptied first, so that requests made once the run has ended open a new
    // context instead of landing in the finished one.
    layoutQueue.pendingLayouts = null;
    layoutQueue.runningLayoutContext = context;
    // Shadows the prototype's method on this one context. The running slot is freed before
    // anything else, so layouts asked for by the scroll restoring or by listeners can be queued
    // and flushed normally.
    context.runComplete = function (this: Context) {
      layoutQueue.runningLayoutContext = null;
      Scroller.viewport?.restoreState();
      const result = Context.prototype.runComplete.call(this);
      if (GlobalEvents.hasListeners.afterlayout) {
        GlobalEvents.fireEvent('afterlayout');
      }
      return result;
    };
    context.run();
  },

  suspendLayouts(): void {
    layoutQueue.layoutSuspendCount++;
  },

  resumeLayouts(flush?: boolean): void {
    // Surplus calls stop at zero. After two suspensions the first resume goes from 2 to 1 and does
    // nothing; the second reaches 0, flushes if asked to, and then fires the event.
    if (layoutQueue.layoutSuspendCount && !--layoutQueue.layoutSuspendCount) {
      if (flush) {
        layoutQueue.flushLayouts();
      }
      if (GlobalEvents.hasListeners.resumelayouts) {
        GlobalEvents.fireEvent('resumelayouts');
      }
    }
  },

  cancelLayout(component: any, isDestroying?: boolean): void {
    const context = layoutQueue.runningLayoutContext ?? layoutQueue.pendingLayouts;
    context?.cancelComponent(component, false, isDestroying);
  },
};

// Both are handed over as bare functions, which works because they refer to `layoutQueue` by name
// and never to `this`.
layoutHooks.suspend = layoutQueue.suspendLayouts;
layoutHooks.resume = layoutQueue.resumeLayouts;

/** Asking for layouts, and hearing of them. */
export const layoutRequests = {
  _asLayoutRoot: { isRoot: true },
  _notAsLayoutRoot: { isRoot: false },

  updateLayout(this: Component, options: LayoutOptions = {}): void {
    // Marked before the early exit, so the last box counts as outdated even if no layout can
    // follow now.
    if (this.lastBox) {
      this.lastBox.invalid = true;
    }
    if (!this.rendered || this.destroying || this.layoutSuspendCount || this.suspendLayout) {
      return;
    }
    const { ownerLayout } = this;
    let { isRoot } = options;
    // For a hidden component `isRoot` stays as the caller gave it; left undefined, it sends the
    // request to the owner layout first.
    if (this.hidden) {
      layoutQueue.cancelLayout(this);
    } else {
      isRoot ??= this.isLayoutRoot();
    }
    // A true answer from `onContentChange` means that the owner has taken care of the change, and
    // nothing is queued here. A root, or a component without an owner layout, skips the question.
    const isOwn = isRoot || !ownerLayout || !ownerLayout.onContentChange(this, options.context);
    if (isOwn && !this.isLayoutSuspended()) {
      layoutQueue.updateLayout(this, 'defer' in options ? options.defer : this.deferLayouts);
    }
  },

  isLayoutRoot(this: Component): boolean {
    const { ownerLayout } = this;
    return !ownerLayout || this._isLayoutRoot || !!this.floating || ownerLayout.isItemLayoutRoot(this);
  },

  isLayoutSuspended(this: Component): boolean {
    // Climbs through the layouts' owners, so one suspended ancestor is enough to hold the
    // component back.
    for (let component: any = this; component; component = component.ownerLayout?.owner) {
      if (component.layoutSuspendCount || component.suspendLayout) {
        return true;
      }
    }
    return false;
  },

  isLayoutChild(this: Component, candidate: any): boolean {
    return !this.floating && !!this.up(candidate);
  },

  suspendLayouts(this: Component): void {
    // Nothing is counted before rendering; a resume at zero is ignored likewise, so a pair of
    // calls made that early has no effect.
    if (this.rendered && ++this.layoutSuspendCount === 1) {
      this.suspendLayout = true;
    }
  },

  /** Ends a suspension. With options, or true, a layout follows the last one. */
  resumeLayouts(this: Component, flushOptions?: LayoutOptions | boolean): void {
    if (this.layoutSuspendCount && !--this.layoutSuspendCount) {
      this.suspendLayout = false;
      if (flushOptions) {
        this.updateLayout(isObject(flushOptions) ? (flushOptions as LayoutOptions) : undefined);
      }
    }
  },

  // ---- Called by the run

  beforeLayout(this: Component): void {
    if (this.floating) {
      this.onBeforeFloatLayout();
    }
  },

  afterComponentLayout(
    this: Component,
    width: number,
    height: number,
    oldWidth?: number,
    oldHeight?: number,
  ): void {
    // The calls below may destroy the component, hence the test before each later step. Where no
    // old size is passed, the numbers differ from undefined and `onResize` runs.
    if (++this.componentLayoutCounter === 1) {
      this.afterFirstLayout(width, height);
    } else if (this.manageLayoutScroll) {
      const { scrollable } = this;
      if (scrollable?.isScroller) {
        scrollable.restoreState();
      }
    }
    if (!this.destroyed && (width !== oldWidth || height !== oldHeight)) {
      this.onResize(width, height, oldWidth, oldHeight);
    }
    if (!this.destroyed && this.floating) {
      this.onAfterFloatLayout();
    }
  },

  onBoxReady(this: Component, width: number, height: number): void {
    if (this.ariaLabelledBy || this.ariaDescribedBy) {
      this.ariaEl.set(this.getAriaReferences());
    }
    if (this.resizable) {
      this.initResizable(this.resizable);
    }
    if (this.draggable) {
      this.initDraggable();
    }
    if (this.hasListeners.boxready) {
      this.fireEvent('boxready', this, width, height);
    }
  },

  onResize(this: Component, width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    if (this.floating && this.constrain) {
      this.doConstrain();
    }
    if (this.hasListeners.resize) {
      this.fireEvent('resize', this, width, height, oldWidth, oldHeight);
    }
  },

  getAnimationProps(this: Component): Record<string, any> {
    return {};
  },

  // ---- The component's own layout

  getComponentLayout(this: Component): any {
    const { componentLayout } = this;
    // May still be a config or nothing at all; the layout made from it replaces it, so later calls
    // find the instance.
    if (!componentLayout?.isLayout) {
      this.setComponentLayout(Layout.create(componentLayout, 'autocomponent'));
    }
    return this.componentLayout;
  },

  setComponentLayout(this: Component, layout: any): void {
    const { componentLayout } = this;
    // The previous layout gives up its owner before the new one gets it; setting the same layout
    // again skips the release.
    if (componentLayout?.isLayout && componentLayout !== layout) {
      componentLayout.setOwner(null);
    }
    this.componentLayout = layout;
    layout.setOwner(this);
  },

  // ---- Parking outside the document

  detachFromBody(this: Component): void {
    // `appendChild` moves the node, so it leaves its present parent without a separate removal.
    getDetachedBody().dom.appendChild(this.el.dom);
    layoutQueue.cancelLayout(this);
    this.isDetached = true;
  },

  reattachToBody(this: Component): void {
    // Only the flag changes here; the element stays where it is until the caller moves it.
    this.isDetached = false;
  },
};
