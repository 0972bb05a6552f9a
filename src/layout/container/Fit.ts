/*
 * Stretches every item over the room inside the container, in those dimensions that don't follow
 * from the items. `calculate` builds one `FitInfo` per pass, takes off room for scroll bars, and
 * then sizes, measures and places the items one after another through small hooks that subclasses
 * can override. The largest item, margins included, gives the content size where the container
 * wraps its items.
 */
import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import { getScrollbarSize } from '../../dom/pageSize';
import type { ContextEntry } from '../ContextEntry';
import type { ContainerLayoutOptions, Edges, SizeModelPair, SizePolicy } from '../types';
import { type ContainerEntry, ContainerLayout, type ContainerSize } from './ContainerLayout';

/** What the hooks that size and place an item are told. */
export interface FitInfo {
  ownerContext: FitEntry;
  targetSize: ContainerSize;
  margins: Edges;
  /** What the items need, for owners that go by it. */
  contentWidth: number;
  contentHeight: number;
}

/** What the layout notes of its owner. */
export interface FitEntry extends ContainerEntry {
  /**
   * Replaced by a new object in each pass of `calculate`.
   */
  state: { info?: FitInfo };
}

/** Lets each item fill the container. */
export class Fit extends ContainerLayout {
  static {
    define(this, 'Dova.layout.container.Fit', {
      alias: 'layout.fit',
      alternateClassName: 'Dova.layout.FitLayout',
      type: 'fit',
      itemCls: 'w-fit-item',
      targetCls: 'w-fit-layout-ct',
      leavesItemsToDom: true,
      /** By what the layout sets: 1 the width, 2 the height. */
      sizePolicies: [0, 1, 2, 3].map((bits) => ({
        readsWidth: bits & 1 ? 0 : 1,
        readsHeight: bits & 2 ? 0 : 1,
        setsWidth: bits & 1 ? 1 : 0,
        setsHeight: bits & 2 ? 1 : 0,
      })),
    });
  }

  declare sizePolicies: SizePolicy[];

  override getItemSizePolicy(_item: Component, ownerSizeModel?: SizeModelPair): SizePolicy {
    const { width, height } = ownerSizeModel ?? this.owner.getSizeModel();
    // The index has bit 1 for a width that the layout sets and bit 2 for a height. A container of
    // fixed width whose height follows from the items gives 1 | 0 = 1: the width is set, the
    // height read.
    return this.sizePolicies[(width.shrinkWrap ? 0 : 1) | (height.shrinkWrap ? 0 : 2)] as SizePolicy;
  }

  override calculate(ownerContext: FitEntry): void {
    const { childItems, widthModel, heightModel, paddingContext, state } = ownerContext;
    const targetSize = this.getContainerSize(ownerContext);
    if (!targetSize.gotAll) {
      // One dimension may have to be told before the other is known.
      this.done = false;
    }
    const info = { ownerContext, targetSize, contentWidth: 0, contentHeight: 0 } as FitInfo;
    state.info = info;
    // This has to precede the loop, as it reduces the very `targetSize` object that the hooks
    // read.
    this.leaveRoomForBars(ownerContext, targetSize);
    for (const item of childItems) {
      // One `info` serves all items, so a hook finds the margins of its item there only during its
      // own call.
      info.margins = item.getMarginInfo();
      this.fitItem(item, info);
    }
    const padding = paddingContext.getPaddingInfo();
    if (widthModel.shrinkWrap && !ownerContext.setContentWidth(info.contentWidth + padding.width)) {
      this.done = false;
    }
    if (heightModel.shrinkWrap && !ownerContext.setContentHeight(info.contentHeight + padding.height)) {
      this.done = false;
    }
  }

  private fitItem(item: ContextEntry, info: FitInfo): void {
    const { margins } = info;
    if (item.widthModel.calculated) {
      this.setItemWidth(item, info);
    }
    if (item.heightModel.calculated) {
      this.setItemHeight(item, info);
    }
    // Read after the sizes are set, so that a stretched item counts with its new width. An unknown
    // width makes the maximum NaN, and it stays so for the items that follow.
    info.contentWidth = Math.max(info.contentWidth, item.getProp('width') + margins.width);
    info.contentHeight = Math.max(info.contentHeight, item.getProp('height') + margins.height);
    this.positionItemX(item, info);
    this.positionItemY(item, info);
  }

  /** An item that can't get as small as the container makes scroll bars come, which take room themselves. */
  private leaveRoomForBars({ childItems, target }: FitEntry, size: ContainerSize): void {
    const scroller = target.getScrollable();
    if (!scroller) {
      return;
    }
    let [width, height] = [0, 0];
    for (const item of childItems) {
      const margins = item.getMarginInfo();
      width = Math.max(width, (item.target.minWidth ?? 0) + margins.width);
      height = Math.max(height, (item.target.minHeight ?? 0) + margins.height);
    }
    // In a room of 300 by 200, an item with a `minHeight` of 250 and no minimum width needs the
    // vertical bar. If bars are 15 wide, the items get 285 by 200.
    const needed = this.getScrollbarsNeeded(size.width, size.height, width, height);
    const bars = getScrollbarSize();
    // A bar takes room only if the container can scroll in its direction; otherwise the item is
    // simply cut to the full size.
    if (needed & 2 && scroller.getY()) {
      size.width -= bars.width;
    }
    if (needed & 1 && scroller.getX()) {
      size.height -= bars.height;
    }
  }

  setItemWidth(item: ContextEntry, { targetSize, margins }: FitInfo): void {
    // Margins lie outside the item's width: a room of 300 with margins of 10 in total leaves 290.
    item.setWidth(targetSize.width - margins.width);
  }

  setItemHeight(item: ContextEntry, { targetSize, margins }: FitInfo): void {
    item.setHeight(targetSize.height - margins.height);
  }

  /** The element's own margins keep it from the edges. */
  positionItemX(item: ContextEntry, _info: FitInfo): void {
    item.setProp('x', 0);
  }

  positionItemY(item: ContextEntry, _info: FitInfo): void {
    item.setProp('y', 0);
  }
}

declare module '../types' {
  interface Layouts {
    fit: ContainerLayoutOptions;
  }
}
