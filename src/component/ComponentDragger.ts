import { define } from '../core/class/define';
import { DragTracker } from '../dd/DragTracker';
import { maskIframes, unmaskIframes } from '../dom/elementMask';
import { parseBox } from '../dom/elementStyles';
import { get } from '../dom/lookups';
import type { Region } from '../dom/Region';

/** Moves a component, or its ghost, with the pointer. */
export class ComponentDragger extends DragTracker {
  static {
    define(this, 'Dova.util.ComponentDragger', { autoStart: 500, cancelOnEsc: true });
  }

  override construct(component?: any, config: any = {}): void {
    this.comp = component;
    this.initialConstrainTo = config.constrainTo;
    super.construct(config);
  }

  override onStart(_event?: any): void {
    const { comp } = this;
    this.dragTarget = this.el.dom;
    this.startRegion = this.el.getRegion();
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
    if (constrainDelegate) {
      // Only the handle must stay inside.
      const [all, handle] = [this.startRegion, this.handle.getRegion()];
      region.adjust(
        all.top - handle.top,
        all.right - handle.right,
        all.bottom - handle.bottom,
        all.left - handle.left,
      );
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
    this.startPosition = this.proxy = null;
    if (this.hasMaskedFrames) {
      this.hasMaskedFrames = false;
      unmaskIframes();
    }
    if (!comp.destroyed && !comp.destroying) {
      if (proxy) {
        comp.unghost(true, isDropped);
      } else if (!isDropped) {
        comp.setPagePosition(startPosition);
      }
      comp.endDrag?.();
    }
  }
}
