import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import type { ContextEntry } from '../ContextEntry';
import type { Edges } from '../types';
import { Anchor, type AnchorEntry, type AnchorLayoutOptions } from './Anchor';
import type { AutoEntry } from './AutoLayout';

/** Leaves the items where their `x` and `y` put them; anchored sizes count from there. */
export class Absolute extends Anchor {
  static {
    define(this, 'Dova.layout.container.Absolute', {
      alias: 'layout.absolute',
      alternateClassName: 'Dova.layout.AbsoluteLayout',
      type: 'absolute',
      targetCls: 'w-abs-layout-ct',
      itemCls: 'w-abs-layout-item',
      // The container's size comes from the places of the items.
      needsItemSize: true,
    });
  }

  declare targetPadding: Edges;

  override isItemBoxParent(): boolean {
    return true;
  }

  override isItemShrinkWrap(): boolean {
    return true;
  }

  /** Nothing else moves when an item changes, unless the owner wraps the items or the item's size hangs on it. */
  override onContentChange(item?: Component, context?: any): boolean {
    const { width, height } = this.owner.getSizeModel();
    const isAnchored = !!(context?.show && item && this.getAnchorSpec(item).anchor);
    return width.shrinkWrap || height.shrinkWrap || isAnchored ? super.onContentChange(item, context) : false;
  }

  override beginLayout(ownerContext: AutoEntry): void {
    super.beginLayout(ownerContext);
    const target = this.getTarget();
    if (target.dom !== document.body) {
      target.position();
    }
    this.targetPadding = ownerContext.targetContext.getPaddingInfo();
  }

  override beginLayoutCycle(ownerContext: AnchorEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    // An owner that follows its items has no edge that their texts could wrap at.
    this.innerCt.toggleCls('w-abs-layout-free', ownerContext.widthModel.shrinkWrap);
  }

  override adjustWidthAnchor(width: number, item: ContextEntry): number {
    return width - (Number(item.getStyle('left')) || 0) + this.targetPadding.left;
  }

  override adjustHeightAnchor(height: number, item: ContextEntry): number {
    return height - (Number(item.getStyle('top')) || 0) + this.targetPadding.top;
  }

  override calculateContentSize(ownerContext: AutoEntry, dimensions = 0): void {
    const { childItems, widthModel, heightModel } = ownerContext;
    const needsWidth = widthModel.shrinkWrap || !!(dimensions & 1);
    const needsHeight = heightModel.shrinkWrap || !!(dimensions & 2);
    if (!needsWidth && !needsHeight) {
      return;
    }
    let [width, height] = [0, 0];
    for (const item of childItems) {
      const { right, bottom } = item.getMarginInfo();
      width = Math.max(width, (item.target.x ?? 0) + item.getProp('width') + right);
      height = Math.max(height, (item.target.y ?? 0) + item.getProp('height') + bottom);
    }
    const { targetPadding } = this;
    const { outerCtContext } = ownerContext;
    // Items that stand apart from the flow don't make the owner any larger.
    if (needsWidth) {
      outerCtContext.setWidth(width);
    }
    if (needsHeight) {
      outerCtContext.setHeight(height);
    }
    if (
      (needsWidth && !ownerContext.setContentWidth(width + targetPadding.width)) ||
      (needsHeight && !ownerContext.setContentHeight(height + targetPadding.height))
    ) {
      this.done = false;
    }
  }
}

declare module '../types' {
  interface Layouts {
    absolute: AnchorLayoutOptions;
  }
}
