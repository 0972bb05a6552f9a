import { Component, type ComponentOptions } from '../component/Component';
import { create, define } from '../core/class/define';
import { isFunction, isNumber, isString } from '../core/lang';
import { Format } from '../core/text/Format';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import type { DovaElement } from '../dom/DovaElement';
import { isStacked, type Side } from '../layout/component/dockAxes';
import type { Panel } from '../panel/Panel';

export type Orientation = 'horizontal' | 'vertical';

export interface SplitterOptions extends ComponentOptions {
  /** The neighbour that the splitter collapses. */
  collapseTarget: 'next' | 'prev' | any;
  collapseDirection: Side;
  collapsible: boolean | null;
  collapseOnDblClick: boolean;
  /** False takes both ways of collapsing away. */
  performCollapse: boolean;
  canResize: boolean;
  /** The least size of a neighbour that says nothing of it. */
  defaultSplitMin: number;
  /** Thickness in pixels. */
  size: number;
  /** Accessible name of a splitter whose target has no title. */
  resizeText: string;
  orientation: Orientation;
  /** Options of what follows the drag. */
  tracker: any;
}

/** The dimension of a splitter's thickness, and the one along it. */
const axes = {
  horizontal: { fixed: 'height', stretched: 'width' },
  vertical: { fixed: 'width', stretched: 'height' },
} as const;

export interface Splitter
  extends Omit<SplitterOptions, keyof ComponentOptions | 'orientation' | 'collapseDirection'> {
  collapseDirection: Side | null;
  collapsedCls?: string;
  collapsedClsInternal: string;
}

/** A bar between two components that resizes them, and can collapse one. */
export class Splitter extends Component {
  static {
    define(this, 'Dova.resizer.Splitter', {
      wtype: 'splitter',
      isSplitter: true,
      baseCls: 'w-splitter',
      collapsedClsInternal: 'w-splitter-collapsed',
      canResize: true,
      collapsible: null,
      collapseOnDblClick: true,
      collapseTarget: 'next',
      defaultSplitMin: 40,
      size: 5,
      resizeText: 'Resize',
      horizontal: false,
      vertical: false,
      tracker: null,
      ariaRole: 'separator',
      focusable: true,
      tabIndex: 0,
      childEls: ['collapseEl'],
      renderTpl: new XTemplate({
        fn(out: string[], { collapsible, collapseDir, id }: any) {
          if (collapsible) {
            out.push(
              markup`<div id="${id}-collapseEl" data-ref="collapseEl" role="presentation"`,
              markup` class="w-collapse-el w-layout-split-${collapseDir}"></div>`,
            );
          }
        },
      }),
    });
  }

  declare readonly isSplitter: true;
  declare size: number;
  declare orientation?: Orientation;
  declare horizontal: boolean;
  declare vertical: boolean;
  /** Options of the tracker, and it itself once there is one. */
  // biome-ignore lint/plugin/declared-any: options, and then the tracker
  declare tracker: any;
  /** The small button in the middle that collapses the target. */
  declare collapseEl?: DovaElement | null;
  declare private hasOwnTouchAction?: boolean;

  getTrackerConfig(): Record<string, any> {
    return { wclass: 'Dova.resizer.SplitterTracker', el: this.el, splitter: this, ...this.tracker };
  }

  // ---- What it collapses

  getCollapseTarget(): any {
    const { collapseTarget } = this;
    if (collapseTarget.isComponent) {
      return collapseTarget;
    }
    return collapseTarget === 'prev' ? this.previousSibling() : this.nextSibling();
  }

  /** The side that the target collapses to; the splitter lies across it. */
  getCollapseDirection(): Side {
    if (!this.collapseDirection) {
      const { collapseTarget, ownerCt } = this;
      let direction: Side | undefined = collapseTarget.isComponent
        ? collapseTarget.collapseDirection
        : undefined;
      if (!direction) {
        const isPrevious = collapseTarget.isComponent
          ? collapseTarget === this.previousSibling()
          : collapseTarget === 'prev';
        const isRow = ownerCt?.layout.type === 'hbox';
        direction = isRow ? (isPrevious ? 'left' : 'right') : isPrevious ? 'top' : 'bottom';
      }
      this.collapseDirection = direction;
    }
    const { collapseDirection } = this;
    const orientation = isStacked(collapseDirection) ? 'horizontal' : 'vertical';
    if (!this[orientation]) {
      this.setOrientation(orientation);
    }
    return collapseDirection;
  }

  setOrientation(orientation: Orientation): void {
    const { fixed, stretched } = axes[orientation];
    const { size, baseCls } = this;
    const other = orientation === 'horizontal' ? 'vertical' : 'horizontal';
    this.orientation = orientation;
    this.horizontal = orientation === 'horizontal';
    this.vertical = orientation === 'vertical';
    this[fixed] = this[fixed] == null || this[fixed] === '100%' ? size : this[fixed];
    this[stretched] = this[stretched] == null || this[stretched] === size ? '100%' : this[stretched];
    this.removeCls(`${baseCls}-${other}`);
    this.addCls(`${baseCls}-${orientation}`);
    if (this.rendered) {
      this.ariaEl.dom.setAttribute('aria-orientation', orientation);
      this.updateTouchActions();
    }
  }

  /** A finger that moves across the bar drags it; one that moves along may scroll the page. */
  private updateTouchActions(): void {
    this.hasOwnTouchAction ??= !!this.getTouchAction();
    if (!this.hasOwnTouchAction) {
      this.setTouchAction({ panX: this.horizontal, panY: this.vertical });
    }
  }

  /** To be called when the target has moved to another side. */
  updateOrientation(): void {
    const former = this.collapseDirection;
    this.collapseDirection = null;
    const direction = this.getCollapseDirection();
    this.collapseEl?.replaceCls(`w-layout-split-${former}`, `w-layout-split-${direction}`);
  }

  // ---- Rendering

  override beforeRender(): void {
    const target = this.getCollapseTarget();
    const collapseDir = this.getCollapseDirection();
    const { performCollapse, canResize } = this;
    this.updateTouchActions();
    this.ariaRenderAttributes = {
      'aria-label': this.ariaLabel ?? this.getTargetName(),
      'aria-valuenow': 0,
      // What collapses is the neighbour.
      'aria-expanded': null,
      ...this.ariaRenderAttributes,
      'aria-orientation': this.orientation,
    };
    super.beforeRender();
    if (target?.getCollapsed?.() ?? target?.collapsed) {
      this.addCls(this.collapsedClsInternal);
    }
    if (!canResize) {
      this.addCls(`${this.baseCls}-noresize`);
    }
    const collapsible = performCollapse !== false && !!(this.collapsible ?? target?.collapsible);
    Object.assign(this.renderData, { collapseDir, collapsible });
  }

  override afterRender(): void {
    super.afterRender();
    const { el, collapseEl } = this;
    el.unselectable();
    if (this.performCollapse !== false) {
      if (collapseEl) {
        this.mon(collapseEl, 'click', this.onCollapseElClick, this);
      }
      if (this.collapseOnDblClick) {
        this.mon(el, 'dblclick', this.toggleTargetCmp, this);
      }
    }
    const target = this.getCollapseTarget();
    if (target?.isPanel) {
      this.mon(target, {
        collapse: this.onTargetCollapse,
        expand: this.onTargetExpand,
        beforeexpand: this.onBeforeTargetExpand,
        beforecollapse: this.onBeforeTargetCollapse,
        titlechange: this.updateName,
        scope: this,
      });
    }
    if (this.canResize) {
      this.tracker = create(this.getTrackerConfig());
      this.relayEvents(this.tracker, ['beforedragstart', 'dragstart', 'dragend']);
    }
  }

  /** What assistive technology calls the bar, which is known by what it resizes. */
  private getTargetName(): string {
    const title = this.getCollapseTarget()?.title;
    return isString(title) && title ? Format.htmlDecode(Format.stripTags(title)) : this.resizeText;
  }

  private updateName(): void {
    if (!this.ariaLabel) {
      this.ariaEl.dom.setAttribute('aria-label', this.getTargetName());
    }
  }

  /** Tells how far along the way the bar stands, in percent. */
  override afterComponentLayout(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.afterComponentLayout(width, height, oldWidth, oldHeight);
    if (this.destroyed) {
      return;
    }
    const { vertical, lastBox, ownerCt } = this;
    const [position, name] = vertical ? (['x', 'width'] as const) : (['y', 'height'] as const);
    const way = (ownerCt?.lastBox?.[name] ?? 0) - lastBox[name];
    const value = way > 0 ? Math.round((100 * (lastBox[position] ?? 0)) / way) : 0;
    const now = String(Math.max(0, Math.min(value, 100)));
    const { dom } = this.ariaEl;
    if (dom.getAttribute('aria-valuenow') !== now) {
      dom.setAttribute('aria-valuenow', now);
    }
  }

  // ---- Collapsing

  toggleTargetCmp(): void {
    const target = this.getCollapseTarget();
    if (!isFunction(target?.expand) || !isFunction(target?.collapse)) {
      return;
    }
    const { placeholder, hidden, collapsed, floated, collapseDirection, collapsesAnywhere } = target;
    if (hidden && !placeholder?.isVisible()) {
      return;
    }
    if (collapsed || floated) {
      target.expand();
    } else {
      target.collapse(collapseDirection && !collapsesAnywhere ? undefined : this.getCollapseDirection());
    }
  }

  /** Who lets go of the bar above its handle, after Escape has put it back, doesn't want to collapse anything. */
  private onCollapseElClick(): void {
    if (!this.tracker?.isPull) {
      this.toggleTargetCmp();
    }
  }

  onBeforeTargetExpand(): void {
    this.collapseEl?.setVisible(false);
  }

  onBeforeTargetCollapse(): void {
    this.collapseEl?.setVisible(false);
  }

  onTargetCollapse(target: Panel): void {
    const isAcross = this.vertical ? target.collapsedHorizontal : target.collapsedVertical;
    if (target === this.getCollapseTarget() && isAcross.call(target)) {
      this.addCls([this.collapsedClsInternal, this.collapsedCls]);
    }
    this.collapseEl?.setVisible(true);
  }

  onTargetExpand(_target: Panel): void {
    this.removeCls([this.collapsedClsInternal, this.collapsedCls]);
    this.collapseEl?.setVisible(true);
  }

  override doDestroy(): void {
    if (isFunction(this.tracker?.destroy)) {
      this.tracker.destroy();
    }
    this.tracker = null;
    super.doDestroy();
  }
}

/** A component's limit, if it has one. */
export const limitOf = (component: any, name: string): number | undefined =>
  isNumber(component[name]) ? component[name] : undefined;

declare module '../component/widgets' {
  interface Widgets {
    splitter: { type: Splitter; options: SplitterOptions };
  }
}
