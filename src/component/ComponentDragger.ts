import { define } from '../core/class/define';
import { DragTracker } from '../dd/DragTracker';
import { maskIframes, unmaskIframes } from '../dom/elementMask';
import { parseBox } from '../dom/elementStyles';
import { get } from '../dom/lookups';
import type { Region } from '../dom/Region';
import type { Component } from './Component';

/** A component that can be dragged. Panels have a ghost for that, and hear of it. */
interface Dragged extends Component {
  ghost?(): Component;
  unghost?(show: boolean, matchPosition: boolean): void;
  beginDrag?(): void;
  endDrag?(): void;
  /** Moves the component itself, though it has a ghost. */
  liveDrag?: boolean;
}

/** Moves a component, or its ghost, with the pointer. */
export class ComponentDragger extends DragTracker {
  static {
    define(this, 'Dova.util.ComponentDragger', { autoStart: 500, cancelOnEsc: true });
  }

  declare comp: Dragged;
  /** What stands in for the component while it is dragged, if anything does. */
  declare proxy: Component | null;
  declare constrain?: boolean;
  /** Keeps only the handle within the limits. */
  declare constrainDelegate?: boolean;
  // biome-ignore lint/plugin/declared-any: a region, an element or a component
  declare private initialConstrainTo: any;
  declare private startPosition: [x: number, y: number];
  declare private hasMaskedFrames?: boolean;

  override construct(component?: any, config: any = {}): void {
    this.comp = component;
    this.initialConstrainTo = config.constrainTo;
    super.construct(config);
  }

  override onStart(_event?: any): void {
    const { comp } = this;
    if (!this.constrainDelegate) {
      // The limits are for the whole, not for what was pressed.
      this.dragTarget = this.el.dom;
      this.startRegion = this.el.getRegion();
    }
    this.startPosition = comp.getXY();
    this.proxy = comp.ghost && !comp.liveDrag ? comp.ghost() : null;
    if (this.constrain || this.constrainDelegate) {
      this.constrainTo = this.calculateConstrainRegion();
    }
    comp.beginDrag?.();
    if (comp.el.shim) {
      this.hasMaskedFrames = true;
      maskIframes();
    }
  }

  calculateConstrainRegion(): Region {
    const { comp, initialConstrainTo, constrainDelegate } = this;
    const given = initialConstrainTo ?? comp.el.dom.parentNode;
    const region: Region = given.isRegion
      ? given.copy()
      : get(given.el ?? given)
          .getConstrainRegion()
          .copy();
    if (comp.constraintInsets) {
      const { top, right, bottom, left } = parseBox(comp.constraintInsets);
      region.adjust(top, right, bottom, left);
    }
    const { shadow } = (this.proxy ?? comp).el;
    if (shadow && !shadow.disabled && comp.constrainShadow && !constrainDelegate) {
      const [top, right, bottom, left] = shadow.getShadowSize();
      region.adjust(top, -right, -bottom, left);
    }
    return region;
  }

  override onDrag(_event?: any): void {
    const { comp, proxy, startPosition } = this;
    const [x, y] = this.getOffset(this.constrain || this.constrainDelegate ? 'dragTarget' : undefined);
    (proxy ?? comp).setPagePosition(startPosition[0] + x, startPosition[1] + y);
  }

  override onEnd(_event?: any): void {
    this.settle(true);
  }

  override onCancel(_event?: any): void {
    if (this.startPosition) {
      this.settle(false);
    }
  }

  /** Lets the component go where it was dragged to, or gives it back its place. */
  private settle(isDropped: boolean): void {
    const { comp, proxy, startPosition } = this;
    this.startPosition = this.proxy = null as never;
    if (this.hasMaskedFrames) {
      this.hasMaskedFrames = false;
      unmaskIframes();
    }
    if (!comp.destroyed && !comp.destroying) {
      if (isDropped) {
        comp.clearAlignEl();
      }
      if (proxy) {
        comp.unghost?.(true, isDropped);
      } else if (!isDropped) {
        comp.setPagePosition(startPosition);
      }
      comp.endDrag?.();
    }
  }
}
