import { ComponentManager } from '../../component/ComponentManager';
import { DelayedTask } from '../../core/DelayedTask';
import { isNumber } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import { getDoc } from '../../dom/lookups';
import type { DovaEvent } from '../../event/DovaEvent';
import { isBeside, type Side } from '../../layout/component/dockAxes';
import type { Panel } from '../Panel';
import { unlessGone } from './placeholder';

interface ExpandedSize {
  width: number;
  height: number;
  ownerWidth?: number;
  ownerHeight?: number;
}

interface State {
  isSliding?: boolean;
  /** The size when the panel was last expanded, and that of its owner. */
  expandedSize?: ExpandedSize;
  /** What was configured, while floating sets the size. */
  sizeBeforeFloat?: Pick<Panel, 'width' | 'height'>;
  placeholderListener?: ListenerHandle | null;
  ownerLayoutListener?: ListenerHandle | null;
  phHoverListeners?: ListenerHandle | null;
  elHoverListeners?: ListenerHandle | null;
  focusLeaveListener?: ListenerHandle | null;
}

export type FloatedRegion = typeof floatedRegion & State;

/** How long the pointer may be elsewhere before a floated panel goes back, in milliseconds. */
const patience = 500;

/** A collapsed region that slides out over its neighbours, and back. */
export const floatedRegion = {
  /** Slides the panel out beside its placeholder, or back when it is out. */
  floatCollapsedPanel(this: Panel): void {
    const { el, placeholder } = this;
    const side = this.getCollapsed();
    if (this.isSliding) {
      return;
    }
    if (el.hasCls(this.self.floatCls)) {
      this.slideOutFloatedPanel();
      return;
    }
    if (!side || this.fireEvent('beginfloat', this) === false || this.destroyed) {
      return;
    }
    const size = this.getExpandedSize(side);
    this.slideOutTask ??= new DelayedTask(this.leaveFloatedPanel, this);
    this.pointerLeaveListener = getDoc().on({
      mousedown: this.onFloatedPointerEvent,
      mousemove: this.onFloatedPointerEvent,
      scope: this,
      destroyable: true,
    });
    this.placeholderListener ??= placeholder.on({
      resize: this.onPlaceholderResize,
      scope: this,
      destroyable: true,
    });
    // A bar may move without another size, as the one at the right does when the window gets narrower.
    this.ownerLayoutListener = this.ownerCt.on({
      afterlayout: this.onPlaceholderResize,
      scope: this,
      destroyable: true,
    });
    const hovering = {
      mouseenter: this.onMouseEnterFloated,
      mouseleave: this.onMouseLeaveFloated,
      scope: this,
      destroyable: true,
    };
    this.phHoverListeners = placeholder.el.on(hovering);
    this.elHoverListeners = el.on(hovering);
    this.focusLeaveListener = this.on({
      focusleave: () => this.slideOutTask.delay(patience),
      destroyable: true,
    });
    el.addCls(this.self.floatCls);
    this.floated = side;
    this.floatedFromCollapse = side;
    this.collapsed = false;
    delete this.getInherited().collapsed;
    this.collapseTool?.el?.hide();
    this.setHiddenState(false);
    this.setAriaState('hidden', false);
    // Floating sets the size; what was configured comes back afterwards.
    this.sizeBeforeFloat = { width: this.width, height: this.height };
    this.width = this.height = undefined as never;
    // Only what is displayed can be measured.
    el.show();
    el.setVisibilityMode(this.placeholderCollapseHideMode);
    this.placeFloated(side, size);
    el.hide();
    this.isSliding = true;
    const { animCollapse } = this;
    el.slideIn(this.convertCollapseDir(side), {
      preserveScroll: true,
      ...(isNumber(animCollapse) ? { duration: animCollapse } : {}),
      listeners: {
        afteranimate: unlessGone(this, () => {
          this.isSliding = false;
          this.fireEvent('endfloat', this);
          this.fireEvent('float', this);
        }),
      },
    });
  },

  /** Keeps what the region took of its owner's room, as long as that has the same size. */
  rememberExpandedSize(this: Panel): void {
    const { lastBox, ownerCt } = this;
    if (this.rendered && lastBox && !this.floated) {
      const { width, height } = ownerCt.lastBox ?? {};
      this.expandedSize = {
        width: lastBox.width,
        height: lastBox.height,
        ownerWidth: width,
        ownerHeight: height,
      };
    }
  },

  /** How far the region reaches into its owner when it is expanded. */
  getExpandedSize(this: Panel, side: Side): number {
    const { expandedSize, ownerCt, placeholder } = this;
    const name = isBeside(side) ? 'width' : 'height';
    const { width, height } = ownerCt.lastBox ?? {};
    if (expandedSize && expandedSize.ownerWidth === width && expandedSize.ownerHeight === height) {
      return expandedSize[name];
    }
    if (isNumber(this[name])) {
      return this[name] as number;
    }
    // Only a layout knows: one with the region in its place, one to put all back.
    placeholder.setHiddenState(true);
    this.setHiddenState(false);
    this.collapsed = false;
    try {
      ownerCt.updateLayout();
      this.rememberExpandedSize();
    } finally {
      placeholder.setHiddenState(false);
      this.setHiddenState(true);
      this.collapsed = side;
      ownerCt.updateLayout();
    }
    return (this.expandedSize as ExpandedSize)[name];
  },

  /** Puts the panel beside its placeholder, as long as that. */
  placeFloated(this: Panel, side: Side, size?: number): void {
    const { placeholder, splitter } = this;
    const own = placeholder.getRegion();
    const region = splitter?.rendered && !splitter.hidden ? own.union(splitter.getRegion()) : own;
    const [width, height] = isBeside(side)
      ? [size, region.bottom - region.top]
      : [region.right - region.left, size];
    // The owner's layout has no part in these sizes.
    this.storeSize('width', width);
    this.storeSize('height', height);
    this.updateLayout({ isRoot: true });
    const { left, top, right, bottom } = region;
    const x = side === 'left' ? right : side === 'right' ? left - this.getWidth() : left;
    const y = side === 'top' ? bottom : side === 'bottom' ? top - this.getHeight() : top;
    this.el.setXY([x, y]);
  },

  onPlaceholderResize(this: Panel): void {
    if (this.floated && this.placeholder && !this.isSliding) {
      this.placeFloated(this.floated);
    }
  },

  // ---- The pointer

  onFloatedPointerEvent(this: Panel, event: DovaEvent): void {
    const { placeholder, splitter, slideOutTask } = this;
    if (
      this.owns(event) ||
      placeholder.owns(event) ||
      splitter?.owns(event) ||
      this.el.getRegion().contains(event.getPoint())
    ) {
      slideOutTask.cancel();
    } else {
      slideOutTask.delay(patience);
    }
  },

  onMouseEnterFloated(this: Panel): void {
    this.slideOutTask.cancel();
  },

  onMouseLeaveFloated(this: Panel, event: DovaEvent): void {
    const target = event.relatedTarget;
    if (!target || !(this.el.contains(target) || this.placeholder.el.contains(target))) {
      this.slideOutTask.delay(patience);
    }
  },

  // ---- Back

  /** Sends the panel back, unless people point at it or are filling in a field. */
  leaveFloatedPanel(this: Panel): void {
    const active = this.containsFocus ? ComponentManager.getActiveComponent() : null;
    const isInField = active?.isFormField || active?.up('[isFormField]');
    if (!isInField && !this.el.dom.matches(':hover')) {
      this.slideOutFloatedPanel();
    }
  },

  slideOutFloatedPanel(this: Panel, immediate?: boolean): void {
    const { el, floated, animCollapse } = this;
    if (this.destroyed || this.isSliding || !floated) {
      return;
    }
    const hadFocus = this.containsFocus;
    this.isSliding = true;
    this.slideOutFloatedPanelBegin();
    const end = unlessGone(this, () => {
      this.slideOutFloatedPanelEnd();
      el.removeCls(this.self.floatCls);
      this.fireEvent('endfloat', this);
    });
    if (immediate) {
      el.hide();
      end();
      return;
    }
    this.fireEvent('beginfloat', this);
    el.slideOut(this.convertCollapseDir(floated), {
      preserveScroll: true,
      ...(isNumber(animCollapse) ? { duration: animCollapse } : {}),
      listeners: { afteranimate: end },
    });
    if (hadFocus) {
      this.focus();
    }
  },

  slideOutFloatedPanelBegin(this: Panel): void {
    const { sizeBeforeFloat } = this;
    this.collapsed = this.floated as Side;
    this.floated = false;
    this.floatedFromCollapse = null;
    this.getInherited().collapsed = true;
    this.setHiddenState(true);
    this.setAriaState('hidden', true);
    for (const name of ['width', 'height'] as const) {
      if (sizeBeforeFloat?.[name] === undefined) {
        delete this[name];
      } else {
        this[name] = sizeBeforeFloat[name];
      }
    }
    for (const name of [
      'pointerLeaveListener',
      'ownerLayoutListener',
      'phHoverListeners',
      'elHoverListeners',
      'focusLeaveListener',
    ] as const) {
      this[name]?.destroy();
      this[name] = null;
    }
  },

  slideOutFloatedPanelEnd(this: Panel): void {
    this.collapseTool?.el?.show();
    this.slideOutTask.cancel();
    this.isSliding = false;
    this.fireEvent('unfloat', this);
  },
};
