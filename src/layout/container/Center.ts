/*
 * Puts items in the middle of a wrapper element that it renders inside the container, building on
 * what Fit does. A size given as a percentage is worked out from the container's room; other sizes
 * stay the item's own. Starting a layout clears old styles and positions, and settling asks for
 * another run for items whose width the document decides. The width noted on an item's entry links
 * those runs: the item moves to the middle only once it matches.
 */
import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import { isString } from '../../core/lang';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import type { DovaElement } from '../../dom/DovaElement';
import type { ContextEntry } from '../ContextEntry';
import type { ContainerLayoutOptions, SizeModelPair, SizePolicy } from '../types';
import { Fit, type FitEntry, type FitInfo } from './Fit';

type Dimension = 'width' | 'height';

/** What the layout notes of its owner and of items. */
interface CenterEntry extends FitEntry {
  childItems: CenterItem[];
  targetElContext: ContextEntry;
}

interface CenterItem extends ContextEntry {
  /** The width with which the item was last put in the middle. */
  centeredWidth?: number;
}

/** Puts each item in the middle, in its own size or in a share of the container's. */
export class Center extends Fit {
  static {
    define(this, 'Dova.layout.container.Center', {
      alias: ['layout.center', 'layout.ux.center'],
      alternateClassName: 'Dova.ux.layout.Center',
      type: 'center',
      leavesItemsToDom: false,
      percentRe: /^\d+(?:\.\d+)?%$/,
      itemCls: 'w-center-layout-item',
      targetElCls: 'w-center-target',
      childEls: ['targetEl'],
      renderTpl: new XTemplate({
        fn(this: any, out: string[], values: any) {
          const { ownerId, targetElCls } = values;
          out.push(
            markup`<div id="${ownerId}-targetEl" data-ref="targetEl" class="${targetElCls}" role="presentation">`,
          );
          this.renderBody(out, values);
          out.push('</div>');
        },
      }),
    });
  }

  declare targetEl: DovaElement;
  declare targetElCls: string;
  declare percentRe: RegExp;
  /** Whether the items decide the container's width, and so have no edge to wrap at. */
  declare private isFree?: boolean;

  private isPercentage(size: unknown): boolean {
    // Takes strings such as '50%' or '12.5%'; a number, '50' or '-5%' doesn't count.
    return isString(size) && this.percentRe.test(size);
  }

  override getRenderData(): Record<string, any> {
    return { ...super.getRenderData(), targetElCls: this.targetElCls };
  }

  override getRenderTarget(): DovaElement {
    return this.targetEl;
  }

  /**
   * A percentage counts only where the container doesn't take its size from the items, as a share
   * of a size that depends on the item would go round in circles. A width of '60%' with a plain
   * height gives 1, two percentages give 3.
   */
  override getItemSizePolicy(item: Component, ownerSizeModel?: SizeModelPair): SizePolicy {
    const { width, height } = ownerSizeModel ?? this.owner.getSizeModel();
    const bits =
      (!width.shrinkWrap && this.isPercentage(item.width) ? 1 : 0) |
      (!height.shrinkWrap && this.isPercentage(item.height) ? 2 : 0);
    return this.sizePolicies[bits] as SizePolicy;
  }

  override isItemShrinkWrap(): boolean {
    return true;
  }

  override beginLayout(ownerContext: CenterEntry): void {
    super.beginLayout(ownerContext);
    for (const { target } of ownerContext.childItems) {
      // Percentages stand in the element's styles too, of which the layout knows better.
      if (this.isPercentage(target.width)) {
        target.el.setStyle('width', '');
      }
      if (this.isPercentage(target.height)) {
        target.el.setStyle('height', '');
      }
    }
    ownerContext.targetElContext = ownerContext.getEl('targetEl', this)!;
  }

  override beginLayoutCycle(ownerContext: CenterEntry, firstCycle?: boolean): void {
    const { widthModel, heightModel, childItems } = ownerContext;
    const { style } = this.targetEl.dom;
    super.beginLayoutCycle(ownerContext, firstCycle);
    // It has sizes of its own only as long as these make those of the container.
    style.width = widthModel.shrinkWrap ? style.width : '';
    style.height = heightModel.shrinkWrap ? style.height : '';
    for (const item of childItems) {
      // Forgetting the width sends an item with an automatic width back to the left edge until it
      // has been measured again.
      item.centeredWidth = undefined;
      if (item.widthModel.auto) {
        // Further right, the document would measure it in less room.
        item.el.dom.style.left = '0px';
        item.setProp('x', 0, false);
      }
    }
    if (this.isFree !== widthModel.shrinkWrap) {
      this.isFree = widthModel.shrinkWrap;
      this.targetEl.toggleCls('w-center-target-free', this.isFree);
    }
  }

  override calculate(ownerContext: CenterEntry): void {
    super.calculate(ownerContext);
    const { widthModel, heightModel, targetElContext, state } = ownerContext;
    // The wrapper gets the content's size only in a direction in which the container shrinks
    // around it, and only once there is info to take it from.
    if (state.info && widthModel.shrinkWrap) {
      targetElContext.setWidth(state.info.contentWidth);
    }
    if (state.info && heightModel.shrinkWrap) {
      targetElContext.setHeight(state.info.contentHeight);
    }
  }

  /**
   * Half of the room left over, rounded: in 400 pixels, an item 100 wide with margins of 20 gets
   * (400 - 120) / 2 = 140. For a calculated size the margins stay out of the sum. An item larger
   * than the container starts at 0 and not at a negative place.
   */
  getPos(item: CenterItem, { ownerContext, targetSize, margins }: FitInfo, dimension: Dimension): number {
    const isWidth = dimension === 'width';
    const model = isWidth ? item.widthModel : item.heightModel;
    const ownerModel = isWidth ? ownerContext.widthModel : ownerContext.heightModel;
    if (ownerModel.shrinkWrap) {
      return 0;
    }
    const size = item.props[dimension] + (model.calculated ? 0 : margins[dimension]);
    const position = Math.round((targetSize[dimension] - size) / 2);
    // A size not known yet makes the sum NaN; the layout then counts as unfinished, and 0 stands
    // in.
    if (Number.isNaN(position)) {
      this.done = false;
      return 0;
    }
    return Math.max(0, position);
  }

  override positionItemX(item: CenterItem, info: FitInfo): void {
    // An item that the document sizes goes to its place once its width is final.
    const isFinal = !item.widthModel.auto || item.centeredWidth === item.props.width;
    item.setProp('x', isFinal ? this.getPos(item, info, 'width') : 0);
  }

  /**
   * An item first measured at 120 has no noted width, so 120 is noted and another run queued; if
   * it still measures 120 then, positionItemX puts it in the middle and nothing more is queued. A
   * changed width starts this over.
   */
  override settle({ childItems, context }: CenterEntry): boolean {
    let isWaiting = false;
    for (const item of childItems) {
      if (item.widthModel.auto && item.centeredWidth !== item.props.width) {
        item.centeredWidth = item.props.width;
        isWaiting = true;
      }
    }
    if (isWaiting) {
      context.queueLayout(this);
    }
    return isWaiting;
  }

  override positionItemY(item: CenterItem, info: FitInfo): void {
    item.setProp('y', this.getPos(item, info, 'height'));
  }

  /**
   * The margins come off before the share is taken: '50%' of 400 with margins of 20 is (400 - 20)
   * * 0.5 = 190. parseFloat drops the percent sign, so the item's width must be a percentage here.
   */
  override setItemWidth(item: CenterItem, { targetSize, margins }: FitInfo): void {
    const share = Number.parseFloat(item.target.width as string) / 100;
    item.setWidth(Math.round((targetSize.width - margins.width) * share));
  }

  override setItemHeight(item: CenterItem, { targetSize, margins }: FitInfo): void {
    const share = Number.parseFloat(item.target.height as string) / 100;
    item.setHeight(Math.round((targetSize.height - margins.height) * share));
  }
}

declare module '../types' {
  interface Layouts {
    center: ContainerLayoutOptions;
    'ux.center': ContainerLayoutOptions;
  }
}
