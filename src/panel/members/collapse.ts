import { layoutQueue } from '../../component/members/layoutRequests';
import { widget } from '../../component/widgets';
import { isString, resumeLayouts, suspendLayouts } from '../../core/lang';
import { CompositeElement } from '../../dom/CompositeElement';
import { getActiveElement } from '../../dom/elementTabOrder';
import { isBeside, isStacked, type Side } from '../../layout/component/dockAxes';
import { Memento } from '../Memento';
import type { Panel } from '../Panel';
import type { Tool } from '../Tool';

interface State {
  /** The size that collapsing has set in place of the configured one. */
  keptSize?: number | string;
  /** What `animCollapse` was before a single run had its way. */
  configuredAnimCollapse?: boolean | number;
  /** The animation that shows the new size. */
  $layoutAnim?: { jumpToEnd(): void };
  /** The elements that aren't to be seen nor reached while collapsed. */
  hiddenOnCollapse: any;
}

export type Collapse = typeof collapse & State;

const opposites: Record<Side, Side> = { top: 'bottom', right: 'left', bottom: 'top', left: 'right' };

const isSuspended = (panel: Panel) =>
  !layoutQueue.runningLayoutContext && (!!layoutQueue.layoutSuspendCount || panel.isLayoutSuspended());

/** Nothing, a collapse, an expand. */
export type CollapseStep = 0 | 1 | 2;

/** Collapsing a panel to a bar, and expanding it again. */
export const collapse = {
  /** Collapses the panel towards a side, its own if none is given. */
  collapse(this: Panel, direction?: Side | null, given?: boolean | number): Panel {
    const { ownerCt, rendered } = this;
    const animate = given ?? this.animCollapse;
    this.overtake(2);
    if (this.floated) {
      this.slideOutFloatedPanel();
      return this;
    }
    if (
      this.isCollapsingOrExpanding ||
      this.collapsed ||
      this.fireEvent('beforecollapse', this, direction, animate) === false ||
      this.destroyed ||
      ownerCt?.getLayout().onBeforeComponentCollapse?.(this) === false
    ) {
      return this;
    }
    const side = direction || this.collapseDirection;
    if (rendered && this.isPlaceHolderCollapse()) {
      if (this.hidden) {
        this.changeUnseen(side);
      } else {
        this.placeholderCollapse(side, animate);
      }
      return this;
    }
    suspendLayouts();
    try {
      // Before it has an owner, a panel may not know the side yet.
      this.collapsed = side ?? true;
      if (rendered) {
        this.beginCollapse();
      }
      this.getInherited().collapsed = true;
      this.fireHierarchyEvent('collapse');
      if (rendered) {
        this.doCollapseExpand(1, animate);
      }
    } finally {
      resumeLayouts(true);
    }
    this.finishUnseen();
    return this;
  },

  expand(this: Panel, given?: boolean | number): Panel {
    const { ownerCt, rendered, placeholder: bar } = this;
    const animate = given ?? this.animCollapse;
    this.overtake(1);
    if (
      this.isCollapsingOrExpanding ||
      !(this.collapsed || this.floated) ||
      this.fireEvent('beforeexpand', this, animate) === false ||
      this.destroyed ||
      ownerCt?.getLayout().onBeforeComponentExpand?.(this) === false
    ) {
      return this;
    }
    delete this.getInherited().collapsed;
    if (rendered && this.isPlaceHolderCollapse()) {
      // The bar may still wait to be drawn, though it has its place then.
      if (this.floated || (bar?.ownerCt && !bar.hidden)) {
        this.placeholderExpand(animate);
      } else {
        this.changeUnseen(false);
      }
      return this;
    }
    suspendLayouts();
    try {
      if (rendered) {
        this.showContents();
        this.beginExpand();
      }
      this.collapsed = false;
      if (rendered) {
        this.doCollapseExpand(2, animate);
      }
    } finally {
      resumeLayouts(true);
    }
    this.finishUnseen();
    return this;
  },

  /** Notes how a hidden region is to look once it shows. */
  changeUnseen(this: Panel, side: Side | false): void {
    this.collapsed = side;
    if (side) {
      this.getInherited().collapsed = true;
    }
    this.updateCollapseTool();
    this.fireEvent(side ? 'collapse' : 'expand', this);
  },

  toggleCollapse(this: Panel): Panel {
    return this.collapsed || this.floated ? this.expand() : this.collapse();
  },

  setCollapsed(this: Panel, collapsed: boolean): Panel {
    return collapsed ? this.collapse() : this.expand();
  },

  /** The side that the panel is collapsed towards, or false. */
  getCollapsed(this: Panel): Side | false {
    return this.collapsed === true ? this.collapseDirection : this.collapsed;
  },

  collapsedVertical(this: Panel): boolean {
    return isStacked(this.getCollapsed());
  },

  collapsedHorizontal(this: Panel): boolean {
    return isBeside(this.getCollapsed());
  },

  getOppositeDirection(this: Panel, side: Side): Side {
    return opposites[side];
  },

  /** The letter by which effects know a side. */
  convertCollapseDir(this: Panel, side: Side): 't' | 'r' | 'b' | 'l' {
    return side.charAt(0) as 't' | 'r' | 'b' | 'l';
  },

  /** The dimension that collapsing takes away. */
  restoreDimension(this: Panel): 'width' | 'height' {
    return isStacked(this.getCollapsed() || this.collapseDirection) ? 'height' : 'width';
  },

  getMemento(this: Panel, name: string): Memento {
    const member = `${name}Memento`;
    const members = this as Record<string, any>;
    members[member] ??= new Memento(this);
    return members[member];
  },

  // ---- Layouts collapse in different ways

  /** Called before the panel leaves its layout, whose way of collapsing ends there. */
  leaveLayout(this: Panel): void {
    const { placeholder: bar, collapsed } = this;
    this.$layoutAnim?.jumpToEnd();
    this.finishSliding();
    if (this.isCollapsingOrExpanding) {
      this.finishCollapseExpand();
    }
    if (bar?.isComponent) {
      this.dropPlaceholder();
    } else if (collapsed && !this.isPlaceHolderCollapse()) {
      this.showContents();
      this.beginExpand();
      this.removeClsWithUI(this.collapsedCls);
    }
    delete this.getInherited().collapsed;
    this.componentLayout.lastCollapsedState = false;
  },

  /** Called when the panel has got into another layout: one that was collapsed is so again, as that has it. */
  enterLayout(this: Panel): void {
    if (this.collapsed) {
      this.collapsed = this.collapseDirection;
      // The size that the other layout gave says nothing of the one to come.
      this.lastBox = null;
      this.suspendEvents();
      try {
        this.renderCollapsed();
      } finally {
        this.resumeEvents();
      }
    }
    if (this.collapseTool) {
      this.updateCollapseTool();
    }
  },

  // ---- The steps of both

  /** Takes the sizes away that would keep the panel from collapsing. */
  beginCollapse(this: Panel): void {
    const { rendered, lastBox } = this;
    const memento = this.getMemento('collapse');
    const dimension = this.restoreDimension();
    memento.capture(['height', 'minHeight', 'width', 'minWidth']);
    if (lastBox) {
      memento.capture(dimension, lastBox, 'last.');
    }
    const [other, minOther, min] =
      dimension === 'height'
        ? (['width', 'minWidth', 'minHeight'] as const)
        : (['height', 'minHeight', 'minWidth'] as const);
    if (this.getSizeModel()[other].shrinkWrap) {
      const size = rendered ? this.el.getSize()[other] : (this[other] ?? this[minOther] ?? 100);
      this[other] = size;
      this.keptSize = size;
    }
    delete this[dimension];
    this[min] = 0;
    this.ownerCt?.getLayout().beginCollapse(this);
    if (!this.isPlaceHolderCollapse() && this.header !== false) {
      this.showReExpander();
    }
    this.resizer?.disable?.();
    this.setExpandedState(false);
  },

  beginExpand(this: Panel): void {
    const { lastBox, keptSize } = this;
    const memento = this.getMemento('collapse');
    const dimension = this.restoreDimension();
    const other = dimension === 'height' ? 'width' : 'height';
    memento.restore(['minHeight', 'minWidth']);
    if (this[dimension] === undefined) {
      // Nobody has set another one meanwhile.
      memento.restore(dimension);
    }
    if (isString(this[dimension])) {
      // A share of what is around the panel is the document's matter.
      this.el.setStyle(dimension, this[dimension]);
    }
    if (keptSize !== undefined && this[other] === keptSize) {
      // The panel follows its content again.
      memento.restore(other);
    }
    this.keptSize = undefined;
    if (lastBox) {
      memento.restore(dimension, true, lastBox, 'last.');
    }
    this.ownerCt?.getLayout().beginExpand(this);
    if (!this.isPlaceHolderCollapse() && this.header !== false) {
      this.hideReExpander();
    }
    this.resizer?.enable?.();
    this.setExpandedState(true);
  },

  setExpandedState(this: Panel, expanded: boolean): void {
    if (!this.rendered) {
      return;
    }
    if (this.isAccordionPanel) {
      this.body.dom.setAttribute('aria-hidden', String(!expanded));
    }
    if (this.isAccordionPanel || !this.ariaStaticRoles[this.ariaRole]) {
      this.ariaEl.dom.setAttribute('aria-expanded', String(expanded));
    }
  },

  /** Asks for the layout that brings the panel to its new size. Whether it is animated is read when that runs. */
  doCollapseExpand(this: Panel, step: CollapseStep, animate: boolean | number): void {
    const { ownerLayout } = this;
    this.configuredAnimCollapse = this.animCollapse;
    this.animCollapse = animate;
    this.isCollapsingOrExpanding = step;
    if (animate) {
      this.addCls('w-animating-size');
    }
    if (ownerLayout && !animate) {
      ownerLayout.onContentChange(this);
    } else {
      this.updateLayout({ isRoot: true });
    }
  },

  /** Ends a step that no layout will end: nobody sees the panel, or it has had no layout yet. */
  finishUnseen(this: Panel): void {
    const hasLayout = this.componentLayout?.lastCollapsedState !== undefined;
    if (this.isCollapsingOrExpanding && !this.$layoutAnim && (!hasLayout || !this.isVisible(true))) {
      this.finishCollapseExpand();
    }
  },

  /** Lets a request take the place of the opposite one, when that still waits for its layout. */
  overtake(this: Panel, step: CollapseStep): void {
    const waits = this.configuredAnimCollapse !== undefined && !this.$layoutAnim && isSuspended(this);
    if (this.isCollapsingOrExpanding === step && waits) {
      this.finishCollapseExpand();
    }
  },

  finishCollapseExpand(this: Panel): void {
    const { componentLayout, collapsedCls } = this;
    const collapsed = this.getCollapsed();
    this[collapsed ? 'addClsWithUI' : 'removeClsWithUI'](collapsedCls);
    // The next run has nothing to tell of it.
    componentLayout.lastCollapsedState = collapsed;
    if (this.isCollapsingOrExpanding === 1) {
      this.afterCollapse(false);
    } else {
      this.afterExpand(false);
    }
  },

  endCollapseExpand(this: Panel): void {
    const { configuredAnimCollapse } = this;
    this.isCollapsingOrExpanding = 0;
    if (configuredAnimCollapse !== undefined) {
      this.animCollapse = configuredAnimCollapse;
      this.configuredAnimCollapse = undefined;
    }
    this.removeCls('w-animating-size');
    this.updateCollapseTool();
  },

  afterCollapse(this: Panel, animated: boolean): void {
    this.endCollapseExpand();
    this.ownerLayout?.afterCollapse(this, animated);
    this.keepFocusInSight();
    this.hideContents();
    this.fireEvent('collapse', this);
  },

  afterExpand(this: Panel, animated: boolean): void {
    this.endCollapseExpand();
    this.ownerLayout?.afterExpand(this, animated);
    this.focusCollapseTool();
    this.fireEvent('expand', this);
    if (!this.destroyed) {
      this.fireHierarchyEvent('expand');
    }
  },

  /** Moves the focus out of what has collapsed, to the tool or bar that expands it. */
  keepFocusInSight(this: Panel): void {
    const { el, header, collapseTool, splitter } = this;
    const [bar] = this.getCollapsedDockedItems();
    const active = getActiveElement();
    if (active === el.dom || !el.contains(active) || bar?.el.contains(active)) {
      return;
    }
    const next = this.isAccordionPanel ? header.getTitle() : (bar?.expandTool ?? collapseTool);
    (this.collapseMode === 'mini' ? splitter : next)?.focus();
  },

  /** Takes what is out of sight out of the tab order too. */
  hideContents(this: Panel): void {
    const [reExpander] = this.getCollapsedDockedItems();
    this.hiddenOnCollapse ??= new CompositeElement();
    this.hiddenOnCollapse.add(this.body);
    this.body.setStyle('visibility', 'hidden');
    for (const item of this.dockedItems.items) {
      if (item.rendered && item !== reExpander) {
        item.el.setStyle('visibility', 'hidden');
      }
    }
  },

  showContents(this: Panel): void {
    const { hiddenOnCollapse, reExpander } = this;
    hiddenOnCollapse?.setStyle('visibility', '');
    hiddenOnCollapse?.clear();
    for (const item of this.dockedItems.items) {
      if (item.rendered && item !== reExpander) {
        item.el.setStyle('visibility', '');
      }
    }
  },

  // ---- The tool

  setCollapsible(this: Panel, collapsible: boolean): Panel {
    const changes = collapsible !== !!this.collapsible;
    this.collapsible = collapsible;
    if (changes) {
      this.syncCollapseTool();
    }
    return this;
  },

  /** Shows the tool as long as the panel can be collapsed. */
  syncCollapseTool(this: Panel): void {
    if (this.collapsible) {
      this.updateCollapseTool();
      const { header } = this;
      const collapseTool = this.collapseTool as Tool;
      if (this.afterHeaderInit && !collapseTool.ownerCt && header !== false && !this.hideCollapseTool) {
        this.addTool(collapseTool);
      }
      collapseTool.show();
    } else {
      this.collapseTool?.hide();
    }
  },

  createCollapseTool(this: Panel): Tool {
    return widget('tool', {
      handler: this.toggleCollapse,
      scope: this,
      ...(this.isAccordionPanel ? { focusable: false, ariaRole: 'presentation' } : {}),
    });
  },

  /** Makes the tool that collapses and expands the panel, or shows on it which of the two it does. */
  updateCollapseTool(this: Panel): void {
    if (!this.collapseTool && this.collapsible) {
      this.collapseDirection ??= this.headerPosition ?? 'top';
      this.collapseTool = this.expandTool = this.createCollapseTool();
    }
    const { collapseTool, collapseDirection } = this;
    if (collapseTool) {
      const expands = this.collapsed && !this.isPlaceHolderCollapse();
      collapseTool.setType(
        expands ? `expand-${opposites[collapseDirection]}` : `collapse-${collapseDirection}`,
      );
      collapseTool.setTooltip(expands ? this.expandToolText : this.collapseToolText);
    }
  },
};
