/*
 * Stores the size that a component is asked to have, passes changes on to element and layout, and
 * works out who decides each dimension. `setSize` and its variants store through `storeSize`,
 * which applies the limits; a visible, rendered component whose stored size has changed then asks
 * for a layout, with its owner heard first. `getSizeModel` combines the stored sizes, the owner
 * layout's policy and shrink-wrapping into a pair of models, but keeps those that the layout entry
 * already holds.
 */
import { isNumber, isString } from '../../core/lang';
import { parseBox, unitizeBox } from '../../dom/elementStyles';
import { Layout } from '../../layout/Layout';
import { SizeModel } from '../../layout/SizeModel';
import type { SizeModelPair } from '../../layout/types';
import type { Component, ComponentOptions } from '../Component';

interface State {
  /** The margin before a layout took it over. */
  margin$: any;
  /** Whether the component lies over the others of its layout. */
  floated?: boolean | string;
}

export type Sizing = typeof sizing & State;

type Dimension = 'width' | 'height';
type Limit = 'minWidth' | 'maxWidth' | 'minHeight' | 'maxHeight';

const cssLimits = {
  minWidth: 'min-width',
  maxWidth: 'max-width',
  minHeight: 'min-height',
  maxHeight: 'max-height',
};

/** The size of a component: what it is asked to be, and who decides. */
export const sizing = {
  // For each dimension undefined leaves it alone, null gives it up, a number is kept within the
  // limits and a string is stored as it is.
  setSize(this: Component, width: any, height?: any): any {
    const size = width && typeof width === 'object' ? width : { width, height };
    // Taken before storing, to tell whether anything changes and whether a string size is being
    // given up.
    const before = [this.width, this.height];
    for (const name of ['width', 'height'] as const) {
      this.storeSize(name, size[name]);
    }
    if (this.rendered && this.isVisible() && (this.width !== before[0] || this.height !== before[1])) {
      if (this.liquidLayout || isString(size.width) || isString(size.height)) {
        this.el.setSize(size.width, size.height);
      }
      // String sizes are written to the element's style, so giving one up has to clear that style
      // too.
      if (size.width === null && isString(before[0])) {
        this.el.setWidth(null);
      }
      if (size.height === null && isString(before[1])) {
        this.el.setHeight(null);
      }
      // Not as a root, because a new size can also affect the neighbours that the owner lays out.
      this.updateLayout(this._notAsLayoutRoot);
    }
    return this;
  },

  storeSize(this: Component, name: Dimension, value: any): void {
    const [min, max]: [Limit, Limit] =
      name === 'width' ? ['minWidth', 'maxWidth'] : ['minHeight', 'maxHeight'];
    if (isNumber(value)) {
      // The minimum is applied last and so wins over a smaller maximum: 150 with a maximum of 100
      // and a minimum of 120 becomes 100, then 120.
      const size = Math.max(Math.min(value, this[max] ?? value), this[min] ?? value);
      if (size !== this[name]) {
        // What the class says already doesn't become the component's own: saved state tells them apart.
        this[name] = size;
      }
    } else if (value === null) {
      // Removes the component's own value, so one on the prototype shows through again.
      delete this[name];
    } else if (value !== undefined) {
      this[name] = value;
    }
  },

  setWidth(this: Component, width: any): any {
    return this.setSize(width);
  },

  setHeight(this: Component, height: any): any {
    return this.setSize(undefined, height);
  },

  updateBox(this: Component, box: any): any {
    this.setSize(box.width, box.height);
    this.setPagePosition(box.x, box.y);
    return this;
  },

  getSize(this: Component, contentSize?: boolean): { width: number; height: number } {
    return this.el.getSize(contentSize);
  },

  getWidth(this: Component): number {
    return this.el.getWidth();
  },

  getHeight(this: Component): number {
    return this.el.getHeight();
  },

  getBorderPadding(this: Component): { beforeX: number; afterX: number; beforeY: number; afterY: number } {
    return this.el.getBorderPadding();
  },

  updateMinWidth(this: Component, limit: number | null, old: number | null): void {
    this.changeLimit('minWidth', limit, old);
  },

  updateMaxWidth(this: Component, limit: number | null, old: number | null): void {
    this.changeLimit('maxWidth', limit, old);
  },

  updateMinHeight(this: Component, limit: number | null, old: number | null): void {
    this.changeLimit('minHeight', limit, old);
  },

  updateMaxHeight(this: Component, limit: number | null, old: number | null): void {
    this.changeLimit('maxHeight', limit, old);
  },

  changeLimit(this: Component, name: Limit, limit: number | null, old: number | null): void {
    const size: Dimension = name.endsWith('Width') ? 'width' : 'height';
    // Changes the stored size itself, so loosening a limit doesn't bring the old one back: 300
    // under a maximum of 200 becomes 200, and stays so when the maximum rises to 400.
    if (limit !== null && isNumber(this[size])) {
      this[size] = name.startsWith('min') ? Math.max(this[size], limit) : Math.min(this[size], limit);
    }
    // Skipped if there was no limit and still is none; otherwise null clears the style.
    if (this.liquidLayout && (limit !== null || old != null)) {
      this.setStyle(cssLimits[name], limit === null ? '' : `${limit}px`);
    }
    if (this.rendered) {
      // Those beside it may get more or less room, too.
      this.updateLayout(this._notAsLayoutRoot);
    }
  },

  /** Who decides the width and who the height: the owner, the config, the content or the document. */
  getSizeModel(this: Component, ownerCtSizeModel?: SizeModelPair): SizeModelPair {
    const { componentLayout, ownerLayout, width, height } = this;
    const entry = componentLayout?.ownerContext;
    let widthModel: SizeModel | undefined = entry?.widthModel;
    let heightModel: SizeModel | undefined = entry?.heightModel;
    // Only the missing model is worked out; one that the entry has stays in force.
    if (!widthModel || !heightModel) {
      const isRoot = this.floating || this.floated || !ownerLayout;
      let policy = Layout.prototype.autoSizePolicy;
      let shrinkWrap: any = this.floating ? 3 : this.shrinkWrap;
      if (isRoot) {
        // Without an owner layout in charge, a number decides by itself; other values go on to the
        // rules below.
        widthModel ??= isNumber(width) ? SizeModel.configured : undefined;
        heightModel ??= isNumber(height) ? SizeModel.configured : undefined;
      } else {
        policy = ownerLayout.getItemSizePolicy(this, ownerCtSizeModel);
        shrinkWrap = ownerLayout.isItemShrinkWrap(this);
      }
      if (entry) {
        entry.ownerSizePolicy = policy;
      }
      // Bit 1 stands for shrink-wrapping the width and bit 2 for the height; true means both.
      let bits = shrinkWrap === true ? 3 : Number(shrinkWrap) || 0;
      if (isRoot && bits) {
        // A string size rules out shrink-wrapping in its dimension: with a width of `50%`, 3 & 2
        // leaves 2, the height alone.
        bits &= isString(width) && width ? 2 : 3;
        bits &= isString(height) && height ? 1 : 3;
      }
      // Where the owner shrink-wraps, the component does as well, even if the bit was cleared just
      // before. Without a pair passed in, this asks up the chain of owners.
      if (bits !== 3) {
        const owner = ownerCtSizeModel ?? this.ownerCt?.getSizeModel();
        bits |= owner?.width.shrinkWrap ? 1 : 0;
        bits |= owner?.height.shrinkWrap ? 2 : 0;
      }
      widthModel ??= modelOf(policy.setsWidth, policy.readsWidth, isNumber(width), !!(bits & 1));
      heightModel ??= modelOf(policy.setsHeight, policy.readsHeight, isNumber(height), !!(bits & 2));
    }
    return widthModel.pairsByHeightOrdinal[heightModel.ordinal] as SizeModelPair;
  },

  // ---- Box styles

  setMargin(this: Component, margin: any, noLayout?: boolean): void {
    this.margin = margin;
    if (this.rendered) {
      // 0 is a margin of its own, while null or false clears the style; true means 5.
      const value = !margin && margin !== 0 ? '' : this.unitizeBox(margin === true ? 5 : margin);
      this.margin = value;
      // The value kept from before a layout took over is outdated once a new margin is set.
      this.margin$ = null;
      this.el.setStyle('margin', value);
      if (noLayout !== true) {
        this.updateLayout(this._notAsLayoutRoot);
      }
    }
  },

  /** Gives the element back the margin that a layout has taken over. */
  restoreMargin(this: Component): void {
    const { margin } = this;
    this.margin$ = null;
    // The stored margin may still be in its config form, so it is converted as in `setMargin`.
    // Without an element only `margin$` is reset.
    this.el?.setStyle?.(
      'margin',
      margin || margin === 0 ? this.unitizeBox(margin === true ? 5 : margin) : '',
    );
  },

  setBorder(this: Component, border: any, target?: any): void {
    if (this.rendered || target) {
      const value = !border ? 0 : border === true ? '1px' : this.unitizeBox(border);
      (target ?? this.el).setStyle('border-width', value);
      // Styling another element asks for no layout; the border is stored in either case.
      if (!target) {
        this.updateLayout();
      }
    }
    this.border = border;
  },

  setFlex(this: Component, flex: number | null): void {
    this.flex = flex;
    if (this.rendered) {
      this.updateLayout(this._notAsLayoutRoot);
    }
  },

  setDock(this: Component, dock: ComponentOptions['dock']): any {
    if (dock !== this.dock) {
      // An owner with `moveDocked` is called while `dock` still has the old value, and setting the
      // new one is left to it.
      if (this.ownerCt?.moveDocked) {
        this.ownerCt.moveDocked(this, dock);
      } else {
        this.dock = dock;
      }
    }
    return this;
  },

  unitizeBox: (box: any): string => unitizeBox(box),
  parseBox: (box: any) => parseBox(box),
};

/**
 * Picks the model of one dimension. If the owner doesn't set it, a configured number comes first,
 * then the content, then the document. If the owner sets it after reading it, the same order names
 * the source: not configured but shrinking gives `calculatedFromShrinkWrap`.
 */
function modelOf(sets: number, reads: number, isConfigured: boolean, shrinks: boolean): SizeModel {
  if (!sets) {
    return isConfigured ? SizeModel.configured : shrinks ? SizeModel.shrinkWrap : SizeModel.natural;
  }
  if (!reads) {
    return SizeModel.calculated;
  }
  return isConfigured
    ? SizeModel.calculatedFromConfigured
    : shrinks
      ? SizeModel.calculatedFromShrinkWrap
      : SizeModel.calculatedFromNatural;
}
