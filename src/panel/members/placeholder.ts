import { layoutQueue } from '../../component/members/layoutRequests';
import { isNumber, resumeLayouts, suspendLayouts } from '../../core/lang';
import { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import type { Side } from '../../layout/component/dockAxes';
import type { Panel } from '../Panel';

interface State {
  /** Where the focus goes after the next change between panel and bar. */
  focusHeaderCollapseTool?: boolean;
  focusPlaceHolder?: boolean;
  focusPlaceholderExpandTool?: boolean;
  /** What assistive technology is told of the bar's tool, while that is kept from it. */
  expandToolAttributes?: Record<string, string | undefined>;
}

export type Placeholder = typeof placeholder & State;

const durationOf = (animate: unknown) => (isNumber(animate) ? { duration: animate } : {});

/** What follows an animation, unless that was ended because the panel goes. */
export const unlessGone = (panel: Panel, call: () => void) => () => {
  if (!panel.destroying && !panel.destroyed) {
    call();
  }
};

/** Collapsing a panel to a bar that takes its place in the owner. */
export const placeholder = {
  /** Whether a bar of the owner's stands for the collapsed panel. */
  isPlaceHolderCollapse(this: Panel): boolean {
    return this.collapseMode === 'placeholder' && !!this.ownerCt;
  },

  /** The bar, made when it is first asked for. */
  getPlaceholder(this: Panel, direction?: Side): any {
    const side = direction ?? (this.getCollapsed() || this.collapseDirection);
    let bar = this.placeholder;
    if (!bar) {
      const reacts = this.floatable || (this.collapsible && this.titleCollapse);
      bar = this.createReExpander(side, {
        id: `${this.id}-placeholder`,
        dock: side,
        ...(reacts
          ? { listeners: { click: { element: 'el', fn: this.onPlaceholderClick, scope: this } } }
          : {}),
      });
    } else if (!bar.isComponent) {
      bar = this.lookupComponent(bar);
    }
    this.placeholder = bar;
    if (!bar.placeholderFor) {
      this.placeholderListener = null;
      bar.margin ??= this.margin;
      bar.placeholderFor = this;
      bar.synthetic = true;
      bar.addCls([
        'w-region-collapsed-placeholder',
        `w-region-collapsed-${side}-placeholder`,
        this.collapsedCls,
      ]);
    }
    return bar;
  },

  onPlaceholderClick(this: Panel, event: DovaEvent): void {
    const { expandTool } = this.placeholder;
    if (expandTool?.el?.contains(event.target)) {
      return;
    }
    if (this.floatable && !this.titleCollapse) {
      this.floatCollapsedPanel();
    } else {
      this.toggleCollapse();
    }
  },

  // ---- Collapsing

  placeholderCollapse(this: Panel, direction?: Side | null, animate?: boolean | number): void {
    const { ownerCt, rendered, el } = this;
    const side = direction || this.collapseDirection;
    const bar = this.getPlaceholder(side);
    const isSuspended = !!layoutQueue.layoutSuspendCount || this.isLayoutSuspended();
    this.fireEvent('beginfloat', this);
    if (this.destroyed) {
      return;
    }
    this.isCollapsingOrExpanding = 1;
    this.rememberExpandedSize();
    this.setHiddenState(true);
    this.collapsed = side;
    this.getInherited().collapsed = true;
    if (bar.rendered) {
      const { parentNode } = el.dom;
      if (bar.el.dom.parentNode !== parentNode) {
        parentNode.insertBefore(bar.el.dom, el.dom);
      }
      bar.setHiddenState(false);
      bar.el.show();
      ownerCt.updateLayout();
    } else {
      ownerCt.insert(ownerCt.items.indexOf(this), bar);
    }
    if (!rendered) {
      this.isCollapsingOrExpanding = 0;
      if (!this.isRenderingCollapsed) {
        this.fireEvent('collapse', this);
      }
      return;
    }
    this.focusPlaceholderExpandTool = !!this.collapseTool?.hasFocus;
    this.focusPlaceHolder = !this.focusPlaceholderExpandTool && !!this.containsFocus;
    el.setVisibilityMode(this.placeholderCollapseHideMode);
    // In a hidden container the bar waits for its first layout.
    if (!animate || isSuspended || !bar.rendered) {
      el.hide();
      this.doPlaceholderCollapse();
      return;
    }
    el.addCls(this.self.floatCls);
    bar.el.hide();
    el.slideOut(this.convertCollapseDir(side), {
      preserveScroll: true,
      ...durationOf(animate),
      listeners: { afteranimate: unlessGone(this, () => this.slidePlaceholderIn(side)) },
    });
  },

  slidePlaceholderIn(this: Panel, side: Side): void {
    const { el } = this.placeholder;
    this.el.removeCls(this.self.floatCls);
    el.show();
    el.setDisplayed('none');
    el.slideIn(this.convertCollapseDir(side), {
      easing: 'linear',
      duration: 100,
      listeners: { afteranimate: unlessGone(this, () => this.doPlaceholderCollapse()) },
    });
  },

  doPlaceholderCollapse(this: Panel): void {
    const { placeholder: bar } = this;
    bar.setHiddenState(false);
    if (this.focusPlaceholderExpandTool) {
      bar.expandTool?.focus();
    } else if (this.focusPlaceHolder) {
      bar.focus();
    }
    this.focusPlaceholderExpandTool = this.focusPlaceHolder = false;
    if (bar.rendered) {
      bar.ariaEl.set({ 'aria-hidden': false, 'aria-expanded': false });
    }
    this.setAriaState('hidden', true);
    this.setExpandedState(false);
    this.isCollapsingOrExpanding = 0;
    this.fireEvent('collapse', this);
    if (!this.destroyed) {
      this.fireEvent('endfloat', this);
    }
  },

  /** Ends what is under way between panel and bar. */
  finishSliding(this: Panel): void {
    if (this.isSliding || (this.isCollapsingOrExpanding && this.isPlaceHolderCollapse())) {
      // The bar's part comes after the panel's.
      this.el.stopAnimation();
      this.placeholder.el.stopAnimation();
    }
  },

  /** Takes the bar away for good, and shows the panel in its place unless both were hidden. */
  dropPlaceholder(this: Panel): void {
    const { placeholder: bar, el, ownerCt } = this;
    if (this.floated) {
      this.slideOutFloatedPanel(true);
    }
    if (this.collapsed) {
      this.setHiddenState(!bar.isVisible());
      el.show();
      this.setAriaState('hidden', this.hidden);
    }
    el.setVisibilityMode(DovaElement[this.hideMode.toUpperCase() as 'DISPLAY']);
    el.setVisible(!this.hidden);
    this.expandedSize = undefined;
    // The layout that follows would ask for another one.
    ownerCt.remove(bar, true);
    this.placeholder = null;
  },

  // ---- Expanding

  placeholderExpand(this: Panel, animate?: boolean | number): void {
    const { placeholder: bar, floated, ownerCt, el, componentLayout } = this;
    const { expandTool } = bar;
    const side = (floated || this.getCollapsed()) as Side;
    const from = floated ? el.getLocalXY() : null;
    if (floated) {
      this.slideOutFloatedPanelBegin();
      this.slideOutFloatedPanelEnd();
    }
    if (expandTool?.hasFocus) {
      // The tool goes out of sight while it has the focus: nothing should be read out.
      this.focusHeaderCollapseTool = true;
      const { dom } = expandTool.ariaEl;
      this.expandToolAttributes = {
        role: dom.getAttribute('role') ?? undefined,
        'aria-label': dom.getAttribute('aria-label') ?? undefined,
      };
      expandTool.ariaEl.set({ role: 'presentation', 'aria-label': undefined });
    }
    this.floated = false;
    delete this.getInherited().collapsed;
    if (componentLayout.lastCollapsedState) {
      // The panel's own layout has no part in this.
      componentLayout.lastCollapsedState = false;
    }
    if (!animate || layoutQueue.layoutSuspendCount || !bar.rendered) {
      this.collapsed = false;
      this.doPlaceholderExpand(true);
      return;
    }
    const center = floated ? null : ownerCt.getLayout().centerRegion;
    suspendLayouts();
    try {
      bar.hide();
      el.show();
      this.collapsed = false;
      this.setHiddenState(false);
      if (center) {
        // The centre makes room once the panel is there.
        center.hidden = true;
      }
      ownerCt.updateLayout();
    } finally {
      resumeLayouts(true);
      if (center) {
        center.hidden = false;
      }
    }
    this.fireEvent('beginfloat', this);
    if (this.destroyed) {
      return;
    }
    el.addCls(this.self.floatCls);
    this.isCollapsingOrExpanding = 2;
    const options = {
      ...durationOf(animate),
      listeners: { afteranimate: unlessGone(this, () => this.doPlaceholderExpand()) },
    };
    if (from) {
      const [left, top] = el.getLocalXY();
      el.setLocalXY(from);
      el.animate({ ...options, to: { left, top } });
    } else {
      el.hide();
      bar.el.show();
      el.slideIn(this.convertCollapseDir(side), { preserveScroll: true, ...options });
    }
  },

  doPlaceholderExpand(this: Panel, immediate?: boolean): void {
    const { placeholder: bar, expandToolAttributes } = this;
    suspendLayouts();
    try {
      if (immediate) {
        this.show();
      }
      this.el.removeCls(this.self.floatCls);
      bar.hide();
      // While the panel slid in, the bar showed although it counted as hidden.
      bar.el?.hide();
      this.ownerCt?.updateLayout();
    } finally {
      resumeLayouts(true);
    }
    this.focusCollapseTool();
    bar.ariaEl?.set?.({ 'aria-expanded': true });
    this.setAriaState('hidden', false);
    this.setExpandedState(true);
    if (expandToolAttributes) {
      bar.expandTool.ariaEl.set(expandToolAttributes);
      this.expandToolAttributes = undefined;
    }
    this.isCollapsingOrExpanding = 0;
    this.updateCollapseTool();
    this.fireEvent('expand', this);
    if (!this.destroyed) {
      this.fireEvent('endfloat', this);
      this.fireHierarchyEvent('expand');
    }
  },

  /** Gives the focus back that the bar had. */
  focusCollapseTool(this: Panel): void {
    if (this.focusHeaderCollapseTool) {
      this.focusHeaderCollapseTool = false;
      this.collapseTool?.focus();
    }
  },
};
