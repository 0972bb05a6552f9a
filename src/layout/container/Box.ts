import type { Component } from '../../component/Component';
import { ComponentManager } from '../../component/ComponentManager';
import { ComponentQuery } from '../../component/ComponentQuery';
import type { Container } from '../../container/Container';
import { define } from '../../core/class/define';
import { isString, merge } from '../../core/lang';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import { DomHelper } from '../../dom/DomHelper';
import type { DovaElement } from '../../dom/DovaElement';
import { parseBox } from '../../dom/elementStyles';
import { getScrollbarSize } from '../../dom/pageSize';
import type { Memento } from '../../panel/Memento';
import type { Panel } from '../../panel/Panel';
import type { Splitter } from '../../resizer/Splitter';
import type { Scroller } from '../../scroll/Scroller';
import type { ContextEntry } from '../ContextEntry';
import { SizeModel } from '../SizeModel';
import type { ContainerLayoutOptions, Edges, InvalidateOptions, SizeModelPair, SizePolicy } from '../types';
import { type BoxDirection, type BoxNames, horizontal, vertical } from './boxDirections';
import { BoxOverflow } from './boxOverflow/BoxOverflow';
import { compareFlexed, down, type Flexed, shareByFlex, shareByFraction, startOfLine } from './boxSpace';
import { type ContainerEntry, ContainerLayout, type ContainerSize } from './ContainerLayout';

/** What one calculation knows of the line. */
export interface BoxPlan {
  targetSize: ContainerSize;
  /** Whether the items need more than there is. */
  tooNarrow: boolean;
  /** The largest size across, and the room that there is. */
  maxSize: number;
  available: number;
}

/** The two dimensions, as the direction has them. */
interface Both {
  parallel: boolean;
  perpendicular: boolean;
}

/** What the layout notes of its owner. */
export interface BoxEntry extends ContainerEntry {
  state: BoxState;
  childItems: BoxItem[];
  /** Tells that the layout is one for boxes, and how its line runs. */
  boxNames: BoxNames;
  /** Another box whose largest item counts, too. */
  stretchMaxPartner?: BoxEntry | null;
  innerCtContext: ContextEntry;
  ownerScrollable?: Scroller | null;
  parallelSizeModel: SizeModel;
  perpendicularSizeModel: SizeModel;
  boxOptions: {
    align: Record<'stretch' | 'stretchmax' | 'center' | 'bottom' | 'nostretch', boolean>;
    pack: Record<'center' | 'end', boolean>;
  };
  /** The items that share the room along the line, in the order in which they are served. */
  flexedItems: BoxItem[];
  totalFlex: number;
  flexedMinWidth: number;
  /** The least that all items need together. */
  smallestWidth: number;
  smallestHeight: number;
  /** How many items have a share of the container's size, in either dimension. */
  percentageWidths: number;
  percentageHeights: number;
}

/** What it notes of items. */
export interface BoxItem extends ContextEntry {
  /** 0 for those that get no share of the free room. */
  flex: number;
  /** Shares of the container's size, as fractions. */
  percentageParallel?: number;
  percentagePerpendicular?: number;
}

export interface BoxState {
  boxPlan?: BoxPlan;
  canScroll?: Both;
  /** The scroll bars that are expected, and those that there will be. */
  needsScroll?: Both;
  actualScroll?: Both;
  /** Set while the layout calculates once more for the bars. */
  scrollPass?: boolean;
  parallelDone?: boolean;
  perpendicularDone?: boolean;
  contentWidth?: number;
}

/** What items get along whose size across is changed. */
interface AcrossOptions extends InvalidateOptions {
  layout: Box;
  names: BoxNames;
  childHeight: number;
}

/** The same for those that become as large as the largest. */
interface StretchOptions extends AcrossOptions {
  childWidth: number;
  childX: number;
  childY: number;
}

interface Collapsing extends Panel {
  collapseMemento: Memento;
}

/** An item of some kind, with its splitter. */
interface Item extends Component {
  readonly isButton?: boolean;
  readonly isSplitter?: boolean;
  readonly collapsesAnywhere?: boolean;
  splitter?: Splitter | null;
  layoutMarginCap?: string;
}

const percentageRe = /^\s*\d+(?:\.\d+)?\s*%\s*$/;
const centerRe = /\b(?:center|middle)\b/;
const endRe = /\b(?:end|right|bottom)\b/;

const isPercentage = (size: unknown): size is string => isString(size) && percentageRe.test(size);
const fractionOf = (size: unknown) => (isPercentage(size) ? Number.parseFloat(size) / 100 : undefined);

/** Puts the items in one line, and shares out the room along it. */
export class Box extends ContainerLayout {
  static {
    define(this, 'Dova.layout.container.Box', {
      alias: 'layout.box',
      alternateClassName: 'Dova.layout.BoxLayout',
      type: 'box',
      config: {
        // First: the others are read in its terms.
        vertical: false,
        align: 'begin',
        constrainAlign: false,
        enableSplitters: true,
        overflowHandler: {
          $value: null,
          merge: (value: any, inherited: any) =>
            value && merge({}, inherited, isString(value) ? { type: value } : value),
        },
        padding: 0,
        pack: 'start',
        stretchMaxPartner: null,
        alignRoundingMethod: 'round',
      },
      itemCls: 'w-box-item',
      targetCls: 'w-box-layout-ct',
      targetElCls: 'w-box-target',
      innerCls: 'w-box-inner',
      manageMargins: true,
      /** Tells sizes that are the layout's matter, not the document's. */
      isPercentage,
      createsInnerCt: true,
      childEls: ['innerCt', 'targetEl'],
      renderTpl: new XTemplate({
        fn(this: any, out: string[], values: any) {
          const { $layout, ownerId } = values;
          const { overflowHandler, innerCls, targetElCls, direction } = $layout;
          const cls = overflowHandler ? `${innerCls} ${overflowHandler.getOverflowCls(direction)}` : innerCls;
          const [before, after] = overflowHandler?.getControls() ?? [];
          DomHelper.generateMarkup(before, out);
          out.push(
            markup`<div id="${ownerId}-innerCt" data-ref="innerCt" role="presentation" class="${cls}">`,
            markup`<div id="${ownerId}-targetEl" data-ref="targetEl" class="${targetElCls}" role="presentation">`,
          );
          this.renderBody(out, values);
          out.push('</div></div>');
          DomHelper.generateMarkup(after, out);
        },
      }),
    });
  }

  declare owner: Container & {
    /** Another box whose largest item counts, too: the component, its id, or a query for it. */
    stretchMaxPartner?: Component | string | null;
    /** Whether the items had too little room in the last run. */
    tooNarrow?: boolean;
  };
  declare align: string;
  declare constrainAlign: boolean;
  declare enableSplitters: boolean;
  declare overflowHandler: BoxOverflow | null;
  declare padding: Edges;
  declare pack: string;
  declare alignRoundingMethod: 'round' | 'floor' | 'ceil';
  declare innerCt: DovaElement;
  declare targetEl: DovaElement;
  declare targetElCls: string;
  declare direction: BoxDirection['direction'];
  declare oppositeDirection: BoxDirection['oppositeDirection'];
  declare horizontal: boolean;
  declare vertical: boolean;
  declare names: BoxNames;
  declare sizePolicy: BoxDirection['sizePolicy'];

  override construct(config?: any): void {
    super.construct(config);
    // Handlers for a sort function can't say which layout they belong to.
    this.flexSort = this.flexSort.bind(this);
  }

  applyPadding(padding: any): any {
    if (padding && typeof padding === 'object') {
      return padding;
    }
    const box = parseBox(padding);
    return { ...box, width: box.left + box.right, height: box.top + box.bottom };
  }

  updateVertical(isVertical: boolean): void {
    Object.assign(this, isVertical ? vertical : horizontal);
    if (this.overflowHandler?.isInstance && this.owner?.rendered) {
      this.overflowHandler.setVertical();
    }
  }

  applyOverflowHandler(given: any, handler?: BoxOverflow): BoxOverflow | null {
    const config = isString(given) ? { type: given } : given;
    if (handler && config && handler.type === config.type) {
      const { type, ...rest } = config;
      handler.setConfig(rest);
      return handler;
    }
    handler?.destroy();
    return config && BoxOverflow.create({ ...config, layout: this });
  }

  updateOverflowHandler(handler: BoxOverflow | null): void {
    if (this.innerCt) {
      handler?.attach();
    }
  }

  // ---- Who sizes an item

  override getItemSizePolicy(item: Component, ownerSizeModel?: SizeModelPair): SizePolicy {
    const { align, constrainAlign, names } = this;
    const size = ownerSizeModel ?? this.owner.getSizeModel();
    const across = size[names.height];
    const hasShareAcross = fractionOf(item[names.height]) !== undefined;
    let key: '' | 'stretch' | 'stretchmax' = '';
    if (align === 'stretch') {
      key = !hasShareAcross && across.shrinkWrap ? 'stretchmax' : 'stretch';
    } else if (align === 'stretchmax') {
      key = 'stretchmax';
    } else if (hasShareAcross) {
      key = 'stretch';
    } else if (constrainAlign && !across.shrinkWrap) {
      key = 'stretchmax';
    }
    const isShared =
      (item.flex || fractionOf(item[names.width]) !== undefined) && !size[names.width].shrinkWrap;
    return this.sizePolicy[isShared ? 'flexed' : 'nonFlexed'][key];
  }

  /** The order in which flexed items are served. */
  flexSort(a: BoxItem, b: BoxItem): number {
    return compareFlexed(this.flexedOf(a), this.flexedOf(b));
  }

  private flexedOf({ target, flex }: BoxItem): Flexed {
    const { minWidth, maxWidth } = this.names;
    return { flex, min: target[minWidth], max: target[maxWidth] };
  }

  override isItemBoxParent(): boolean {
    return true;
  }

  override isItemShrinkWrap(): boolean {
    return true;
  }

  roundFlex(size: number): number {
    return down(size);
  }

  /** A panel that collapses along the line takes the room of its header only. */
  override beginCollapse(child: Collapsing): void {
    if (this.vertical ? child.collapsedVertical() : child.collapsedHorizontal()) {
      child.collapseMemento.capture(['flex']);
      delete (child as Partial<Panel>).flex;
    }
  }

  override beginExpand(child: Collapsing): void {
    child.collapseMemento.restore(['flex']);
  }

  override renderChildren(): void {
    this.overflowHandler?.beforeItems();
    super.renderChildren();
  }

  // ---- A run

  override beginLayout(ownerContext: BoxEntry): void {
    const { owner, names } = this;
    ownerContext.boxNames = names;
    this.overflowHandler?.beginLayout(ownerContext);
    const partner = this.findPartner(owner.stretchMaxPartner);
    ownerContext.stretchMaxPartner = partner && (ownerContext.context.getCmp(partner) as BoxEntry);
    super.beginLayout(ownerContext);
    ownerContext.innerCtContext = ownerContext.getEl('innerCt', this)!;
    ownerContext.ownerScrollable = owner.getScrollable();
  }

  private findPartner(given: any): any {
    if (!isString(given)) {
      return given ?? null;
    }
    return ComponentManager.get(given) ?? ComponentQuery.query(given, this.owner)[0] ?? null;
  }

  override beginLayoutCycle(ownerContext: BoxEntry, firstCycle?: boolean): void {
    const { align, names, pack } = this;
    const { state, ownerScrollable } = ownerContext;
    this.overflowHandler?.beginLayoutCycle(ownerContext, firstCycle);
    super.beginLayoutCycle(ownerContext, firstCycle);
    const parallel = ownerContext[names.widthModel];
    const perpendicular = ownerContext[names.heightModel];
    ownerContext.parallelSizeModel = parallel;
    ownerContext.perpendicularSizeModel = perpendicular;
    // There is nothing to stretch to when the items decide.
    const stretch = align === 'stretch' && !perpendicular.shrinkWrap;
    const stretchmax = align === 'stretchmax' || (align === 'stretch' && !stretch);
    ownerContext.boxOptions = {
      align: {
        stretch,
        stretchmax,
        center: centerRe.test(align),
        bottom: endRe.test(align),
        nostretch: !stretch && !stretchmax,
      },
      pack: {
        center: !parallel.shrinkWrap && centerRe.test(pack),
        end: !parallel.shrinkWrap && pack === 'end',
      },
    };
    if (ownerScrollable) {
      const scrolls = { x: !!ownerScrollable.getX(), y: !!ownerScrollable.getY() };
      state.canScroll ??= {
        parallel: !parallel.shrinkWrap && scrolls[names.x],
        perpendicular: !perpendicular.shrinkWrap && scrolls[names.y],
      };
      state.actualScroll ??= { parallel: false, perpendicular: false };
    }
    this.cacheFlexes(ownerContext);
  }

  /** Finds out which items share the room, and how small the rest can be. */
  cacheFlexes(ownerContext: BoxEntry): void {
    const { names, align } = this;
    const { childItems, boxOptions } = ownerContext;
    const isStretched = align === 'stretchmax' || boxOptions.align.stretch;
    const flexedItems: BoxItem[] = [];
    const result = {
      flexedMinWidth: 0,
      smallestWidth: 0,
      smallestHeight: 0,
      totalFlex: 0,
      percentageWidths: 0,
      percentageHeights: 0,
    };
    for (const entry of childItems) {
      const { target } = entry;
      const [along, across] = [entry[names.widthModel], entry[names.heightModel]];
      const [width, height] = [target[names.width], target[names.height]];
      const [share, shareAcross] = [fractionOf(width), fractionOf(height)];
      const [minWidth, minHeight] = [target[names.minWidth] ?? 0, target[names.minHeight] ?? 0];
      entry.flex = (along.calculated && target.flex) || 0;
      entry.percentageParallel = along.calculated && !entry.flex ? share : undefined;
      entry.percentagePerpendicular = across.calculated && !isStretched ? shareAcross : undefined;
      if (entry.flex) {
        result.totalFlex += entry.flex;
        result.flexedMinWidth += minWidth;
        flexedItems.push(entry);
      }
      result.percentageWidths += Number(entry.percentageParallel !== undefined);
      result.percentageHeights += Number(entry.percentagePerpendicular !== undefined);
      // What is configured is a number.
      result.smallestWidth += along.configured ? ((width as number) ?? minWidth) : minWidth;
      const leastAcross = across.configured ? ((height as number) ?? minHeight) : minHeight;
      result.smallestHeight = Math.max(result.smallestHeight, leastAcross);
      // The element would take the percentages that the layout leaves alone of something else.
      if (share !== undefined && !along.calculated) {
        entry.el.setStyle(names.width, '');
      }
      if (shareAcross !== undefined && !across.calculated) {
        entry.el.setStyle(names.height, '');
      }
    }
    flexedItems.sort(this.flexSort);
    Object.assign(ownerContext, result, { flexedItems });
  }

  override calculate(ownerContext: BoxEntry): void {
    const { names } = this;
    const { state } = ownerContext;
    const targetSize = this.getContainerSize(ownerContext);
    state.boxPlan ??= { targetSize, tooNarrow: false, maxSize: 0, available: 0 };
    const plan = state.boxPlan;
    plan.targetSize = targetSize;
    const { canScroll } = state;
    if (canScroll && !state.needsScroll && targetSize.gotAll) {
      state.needsScroll = {
        parallel: canScroll.parallel && targetSize[names.width] < ownerContext.smallestWidth,
        perpendicular: canScroll.perpendicular && targetSize[names.height] < ownerContext.smallestHeight,
      };
    }
    if (state.actualScroll) {
      state.actualScroll = { parallel: false, perpendicular: false };
    }
    state.parallelDone = this.calculateParallel(ownerContext, names, plan);
    state.perpendicularDone = this.calculatePerpendicular(ownerContext, names, plan);
    if (!state.parallelDone || !state.perpendicularDone) {
      this.done = false;
      return;
    }
    if (canScroll && !state.scrollPass && !isSame(state.needsScroll, state.actualScroll!)) {
      // Once more, with the scroll bars that will be there.
      this.done = false;
      ownerContext.invalidate({ state: { scrollPass: true, canScroll, needsScroll: state.actualScroll } });
      return;
    }
    this.publishInnerCtSize(ownerContext);
    this.overflowHandler?.calculate(ownerContext);
  }

  /** Sizes and places the items along the line. Answers false while something isn't known yet. */
  calculateParallel(ownerContext: BoxEntry, names: BoxNames, plan: BoxPlan): boolean {
    const { childItems, flexedItems, parallelSizeModel, percentageWidths, state, boxOptions } = ownerContext;
    const { needsScroll } = state;
    const { shrinkWrap } = parallelSizeModel;
    const size = plan.targetSize;
    if (!shrinkWrap && !size[names.gotWidth]) {
      return false;
    }
    const { padding } = this;
    const [before, after] = [padding[names.beforeX], padding[names.afterX]];
    const bar = needsScroll?.perpendicular ? getScrollbarSize()[names.width] : 0;
    const margins = childItems.reduce((sum, item) => sum + item.getMarginInfo()[names.width], 0);
    let used = before + after + margins;
    for (const item of childItems) {
      if (!item[names.widthModel].calculated) {
        used += item.getProp(names.width);
      }
    }
    if (Number.isNaN(used)) {
      return false;
    }
    if (percentageWidths) {
      const sharing = childItems.filter((item) => item.percentageParallel! >= 0);
      const base = Math.max(0, size[names.width] - before - after - margins - bar);
      const shares = shareByFraction(
        base,
        sharing.map((item) => item.percentageParallel!),
      );
      sharing.forEach((item, index) => {
        used += item[names.setWidth](shares[index]);
      });
    }
    let room = shrinkWrap ? 0 : size[names.width] - used - bar;
    plan.tooNarrow = !shrinkWrap && room < ownerContext.flexedMinWidth;
    if (plan.tooNarrow && state.canScroll?.parallel) {
      state.actualScroll!.parallel = true;
    }
    let content = used;
    if (flexedItems.length) {
      const shares = shareByFlex(
        Math.max(0, room),
        flexedItems.map((item) => this.flexedOf(item)),
        (share) => this.roundFlex(share),
      );
      flexedItems.forEach((item, index) => {
        const taken = item[names.setWidth](shares[index]);
        content += taken;
        room = Math.max(0, room - taken);
      });
    }
    // Handlers that bring the rest into view can't reach what lies before the start.
    const canReach = !!this.overflowHandler && this.overflowHandler.type !== 'none';
    let position = startOfLine(boxOptions.pack, before, canReach ? Math.max(0, room) : room);
    for (const item of childItems) {
      const margin = item.getMarginInfo();
      position += margin[names.beforeX];
      item.setProp(names.x, position);
      position += margin[names.afterX] + item.props[names.width];
    }
    const targetPadding = ownerContext.paddingContext.getPaddingInfo()[names.width];
    state.contentWidth = content + targetPadding;
    if (needsScroll?.perpendicular) {
      // The document knows nothing of the room that the bar takes.
      ownerContext.target.componentLayout[names.setWidthInDom] = true;
    }
    ownerContext[names.setContentWidth](state.contentWidth + (shrinkWrap ? bar : 0));
    return true;
  }

  /** Sizes and places the items across the line. Answers false while something isn't known yet. */
  calculatePerpendicular(ownerContext: BoxEntry, names: BoxNames, plan: BoxPlan): boolean {
    const { childItems, perpendicularSizeModel, percentageHeights, smallestHeight, state, boxOptions } =
      ownerContext;
    const { needsScroll } = state;
    const { align } = boxOptions;
    const { shrinkWrap } = perpendicularSizeModel;
    const { padding } = this;
    const [before, after] = [padding[names.beforeY], padding[names.afterY]];
    const size = plan.targetSize;
    if (!shrinkWrap && !size[names.gotHeight]) {
      return false;
    }
    const bar = needsScroll?.parallel ? getScrollbarSize()[names.height] : 0;
    const reserved = shrinkWrap ? bar : 0;
    const target = size[names.height] - (shrinkWrap ? 0 : bar);
    const available = target - before - after;
    // Items that were stretched to the largest don't decide how large that is.
    const heightOf = (item: ContextEntry) => item.ownSize?.across ?? item.getProp(names.height);
    const marginsOf = (item: ContextEntry) => item.getMarginInfo()[names.height];
    let largest = 0;
    if (align.stretch) {
      largest = Math.max(available, smallestHeight);
    } else {
      for (const item of childItems) {
        const { percentagePerpendicular: share } = item;
        const margins = marginsOf(item);
        let height: number;
        if (share !== undefined) {
          if (shrinkWrap) {
            continue;
          }
          height = item[names.setHeight](share * available - margins);
        } else {
          height = heightOf(item);
          if (this.constrainAlign && !shrinkWrap && item[names.heightModel].shrinkWrap) {
            height = Math.min(height, available - margins);
          }
        }
        largest = Math.max(largest, height + margins, item.target[names.minHeight] ?? 0);
      }
      if (Number.isNaN(largest)) {
        return false;
      }
    }
    largest += reserved;
    if (needsScroll?.parallel) {
      ownerContext.target.componentLayout[names.setHeightInDom] = true;
    }
    ownerContext.setProp('maxChildHeight', largest);
    const partner = ownerContext.stretchMaxPartner;
    // A partner that isn't in this run, or is no box, has nothing to say.
    if (partner?.boxNames && partner.childItems.length) {
      largest = Math.max(largest, partner.getProp('maxChildHeight'));
      if (Number.isNaN(largest)) {
        return false;
      }
    }
    const targetPadding = ownerContext.paddingContext.getPaddingInfo()[names.height];
    ownerContext[names.setContentHeight](largest + before + after + targetPadding);
    largest -= reserved;
    if (largest > available && !shrinkWrap && state.canScroll?.perpendicular) {
      state.actualScroll!.perpendicular = true;
    }
    plan.maxSize = largest;
    plan.available = available;
    let cross = available;
    if (align.stretchmax) {
      cross = largest;
    } else if (!align.stretch) {
      const room = this.constrainAlign ? available : Math.max(available, largest);
      cross = shrinkWrap ? largest : room;
    }
    if (!align.stretch) {
      cross -= ownerContext.innerCtContext.getBorderInfo()[names.height];
    }
    const round = Math[this.alignRoundingMethod];
    for (const item of childItems) {
      const margins = marginsOf(item);
      let offset = before + item.getMarginInfo()[names.beforeY];
      if (align.stretch) {
        // A panel that has collapsed across the line keeps the size of its header.
        if (!item[names.heightModel].shrinkWrap) {
          item[names.setHeight](cross - margins);
        }
      } else {
        if (shrinkWrap && percentageHeights && item.percentagePerpendicular !== undefined) {
          item[names.setHeight](item.percentagePerpendicular * cross - margins);
        }
        const height = item.props[names.height];
        if (align.center) {
          offset = height < cross ? before + round((cross - height) / 2) : offset;
        } else if (align.bottom) {
          offset = Math.max(0, before + cross - item.getMarginInfo()[names.afterY] - height);
        }
      }
      item.setProp(names.y, offset);
    }
    return true;
  }

  onBeforeConstrainInvalidateChild(entry: ContextEntry, { names }: AcrossOptions): void {
    if (!entry[names.heightModel].constrainedByMin) {
      entry[names.heightModel] = SizeModel.calculated;
    }
  }

  onAfterConstrainInvalidateChild(entry: ContextEntry, { names, childHeight }: AcrossOptions): void {
    entry.setProp(names.y, 0);
    if (entry[names.heightModel].calculated) {
      entry[names.setHeight](childHeight);
    }
  }

  /** Changes the items' sizes across, now that those that they have by themselves are final. */
  override settle(ownerContext: BoxEntry): boolean {
    const { names } = this;
    const { boxOptions, state, perpendicularSizeModel } = ownerContext;
    const { stretch, stretchmax } = boxOptions.align;
    if (!stretchmax && (stretch || !this.constrainAlign || perpendicularSizeModel.shrinkWrap)) {
      return false;
    }
    // The height of a text that has become wider is another one.
    const outdated = getFreeItems(ownerContext).filter(
      ({ ownSize, props }) => names.height === 'height' && ownSize && ownSize.along !== props.width,
    );
    for (const item of outdated) {
      item.invalidate({ [names.heightModel]: item.ownSize?.model });
    }
    if (outdated.length) {
      return true;
    }
    return stretchmax
      ? this.calculateStretchMax(ownerContext, names, state.boxPlan!)
      : this.constrainItems(ownerContext, names, state.boxPlan!);
  }

  /** Lets no item be larger than there is room. Answers whether one was. */
  private constrainItems(ownerContext: BoxEntry, names: BoxNames, { available }: BoxPlan): boolean {
    let isChanged = false;
    for (const item of getFreeItems(ownerContext)) {
      const [along, across] = [item.props[names.width], item.props[names.height]];
      const model = item[names.heightModel];
      const childHeight = available - item.getMarginInfo()[names.height];
      // What a limited container contains doesn't know of the limit yet.
      const isUntold = model.constrained && !item.hasRawContent;
      if (item.ownSize || (!isUntold && (!model.shrinkWrap || across <= childHeight))) {
        continue;
      }
      isChanged = true;
      const constraint = {
        before: this.onBeforeConstrainInvalidateChild,
        after: this.onAfterConstrainInvalidateChild,
        layout: this,
        childHeight,
        names,
      };
      item.invalidate(isUntold ? { [names.heightModel]: model } : constraint);
      item.ownSize = { along, across: Math.min(across, childHeight), model };
    }
    if (isChanged) {
      ownerContext.context.queueLayout(this);
    }
    return isChanged;
  }

  /** Gives all items the size of the largest. Answers whether that changed one. */
  calculateStretchMax(ownerContext: BoxEntry, names: BoxNames, plan: BoxPlan): boolean {
    let isChanged = false;
    for (const item of getFreeItems(ownerContext)) {
      const [along, across] = [item.props[names.width], item.props[names.height]];
      const model = item[names.heightModel];
      const childHeight = plan.maxSize - item.getMarginInfo()[names.height];
      const isLargest = item.constrain(names.height, childHeight) === across;
      // An item that was stretched and follows its content all the same is collapsed.
      const isOwn = model.constrainedMax || model.shrinkWrap;
      // What a limited item contains doesn't know of the limit yet.
      if (item.ownSize ? isLargest || isOwn : isLargest && !model.constrained) {
        continue;
      }
      isChanged = true;
      if (item.ownSize) {
        item[names.setHeight](childHeight);
        continue;
      }
      const options: StretchOptions = {
        before: this.onBeforeStretchMaxInvalidateChild,
        after: this.onAfterStretchMaxInvalidateChild,
        layout: this,
        childWidth: along,
        childHeight,
        childX: item.props.x,
        childY: item.props.y,
        names,
      };
      item.invalidate(options);
      item.ownSize = { along, across, model };
    }
    return isChanged;
  }

  onBeforeStretchMaxInvalidateChild(entry: ContextEntry, { names }: AcrossOptions): void {
    if (!entry[names.heightModel].constrainedMax) {
      entry[names.heightModel] = SizeModel.calculated;
    }
  }

  onAfterStretchMaxInvalidateChild(entry: ContextEntry, options: StretchOptions): void {
    const { names, childWidth, childHeight, childX, childY } = options;
    entry.setProp('x', childX);
    entry.setProp('y', childY);
    if (entry[names.heightModel].calculated) {
      entry[names.setHeight](childHeight);
    }
    if (entry[names.widthModel].calculated) {
      entry[names.setWidth](childWidth);
    }
  }

  /** Sizes what shows the line; controls of an overflow handler may take some of it. */
  publishInnerCtSize(ownerContext: BoxEntry, reservedSpace = 0): void {
    const { names } = this;
    const { state, innerCtContext, paddingContext, boxOptions } = ownerContext;
    const { needsScroll, canScroll } = state;
    const { tooNarrow, maxSize, targetSize: size } = state.boxPlan!;
    const { padding } = this;
    const { align } = boxOptions;
    const isLong = ownerContext.parallelSizeModel.shrinkWrap || (tooNarrow && canScroll?.parallel);
    const bar = needsScroll?.perpendicular ? getScrollbarSize()[names.width] : 0;
    const width =
      (isLong
        ? state.contentWidth! - paddingContext.getPaddingInfo()[names.width]
        : size[names.width] - bar) - reservedSpace;
    let height =
      maxSize + padding[names.beforeY] + padding[names.afterY] + innerCtContext.getBorderInfo()[names.height];
    if (!ownerContext.perpendicularSizeModel.shrinkWrap && (align.center || align.bottom)) {
      const acrossBar = needsScroll?.parallel ? getScrollbarSize()[names.height] : 0;
      height = Math.max(height, size[names.height] - acrossBar);
    }
    this.owner.tooNarrow = tooNarrow;
    const isAlongFull = width === size[names.width] && !tooNarrow;
    const isAcrossFull =
      height === size[names.height] && !tooNarrow && ownerContext.perpendicularSizeModel.fixed;
    if (
      !this.sizeInnerCt(innerCtContext, names.width, width, isAlongFull) ||
      !this.sizeInnerCt(innerCtContext, names.height, height, isAcrossFull)
    ) {
      this.done = false;
    }
  }

  /** Lets the element follow the one around it where it fills that, so that most resizing writes nothing here. */
  private sizeInnerCt(entry: ContextEntry, name: string, size: number, isFull: boolean): number {
    if (!isFull) {
      return entry.setProp(name, size);
    }
    return entry.setProp(name, '100%', this.innerCt.dom.style[name] !== '100%');
  }

  override completeLayout(ownerContext: BoxEntry): void {
    this.overflowHandler?.completeLayout(ownerContext);
  }

  override finishedLayout(ownerContext: BoxEntry): void {
    this.overflowHandler?.finishedLayout(ownerContext);
    super.finishedLayout(ownerContext);
  }

  // ---- Splitters

  /** The items, once each splitter is hidden that has nothing on one of its sides. */
  override getLayoutItems(): Component[] {
    const items: Item[] = super.getLayoutItems();
    let previous: Item | null = null;
    for (const item of items) {
      if (item.isSplitter) {
        continue;
      }
      const { splitter } = item;
      if (item.hidden) {
        if (splitter) {
          showSplitter(splitter, false);
        }
        continue;
      }
      const hasSplitterBehind = !!previous?.splitter && stands(items, previous, previous.splitter);
      if (hasSplitterBehind) {
        showSplitter(previous!.splitter!, true);
      }
      if (splitter && !stands(items, item, splitter)) {
        showSplitter(splitter, !!previous && !hasSplitterBehind);
      }
      previous = item;
    }
    if (previous?.splitter && stands(items, previous, previous.splitter)) {
      showSplitter(previous.splitter, false);
    }
    return items;
  }

  override onAdd(item: Item, index: number): void {
    super.onAdd(item, index);
    const { split } = item;
    if (!this.enableSplitters || !split || item.isButton || item.isSplitter) {
      return;
    }
    const side = split === true ? 'before' : isString(split) ? split : (split as { side?: string }).side;
    const config = typeof split === 'object' ? split : {};
    const collapseTarget = side === 'before' ? 'next' : 'prev';
    this.insertSplitter(item, index, !!item.hidden, { collapseTarget, ...config });
  }

  insertSplitter(item: Item, index: number, hidden: boolean, splitterConfig: any): void {
    const config = {
      wtype: 'splitter',
      id: `${item.id}-splitter`,
      hidden,
      splitterFor: item,
      synthetic: true,
      [this.names.height]: '100%',
      ...splitterConfig,
    };
    const splitter: Splitter = this.owner.add(index + (config.collapseTarget === 'prev' ? 1 : 0), config);
    item.splitter = splitter;
    if (item.collapsesAnywhere && splitter.getCollapseTarget() === item) {
      this.lend(item, { collapseDirection: splitter.getCollapseDirection() });
    }
  }

  override onRemove(item: Item, isDestroying?: boolean): void {
    const { owner, names } = this;
    super.onRemove(item, isDestroying);
    const { splitter } = item;
    if (splitter && owner.contains(splitter)) {
      owner.doRemove(splitter, true);
    }
    item.splitter = null;
    this.overflowHandler?.onRemove(item);
    if (item.layoutMarginCap === this.id) {
      delete item.layoutMarginCap;
    }
    if (!owner.destroying && !isDestroying && item.rendered) {
      item.el.setStyle({ [names.beforeX]: '', [names.beforeY]: '' });
      item.restoreMargin();
    }
  }

  /** @internal Hears that an item may be seen, or not. Answers whether that was all there is to do. */
  allowItem(item: Item, allowed: boolean): boolean {
    this.overflowHandler?.onAllow(item, allowed);
    return false;
  }

  // ---- Rendering

  override getRenderTarget(): DovaElement {
    return this.targetEl;
  }

  override getElementTarget(): DovaElement {
    return this.innerCt;
  }

  override getRenderData(): Record<string, any> {
    return { ...super.getRenderData(), targetElCls: this.targetElCls };
  }

  override destroy(): void {
    this.overflowHandler?.destroy();
    super.destroy();
  }
}

const isSame = (a: Both | undefined, b: Both) =>
  a?.parallel === b.parallel && a?.perpendicular === b.perpendicular;

/** The items whose sizes across aren't shares of the container's. */
const getFreeItems = ({ childItems }: BoxEntry): BoxItem[] =>
  childItems.filter(
    ({ percentagePerpendicular, cancelled }) => percentagePerpendicular === undefined && !cancelled,
  );

/** Whether an item's splitter stands behind it. */
const stands = (items: readonly Component[], item: Component, splitter: Component) =>
  items.indexOf(splitter) > items.indexOf(item);

function showSplitter(splitter: Splitter, isShown: boolean): void {
  if (splitter.hidden === isShown) {
    splitter.setHiddenState(!isShown);
    if (splitter.rendered) {
      splitter.el[isShown ? 'show' : 'hide']();
    }
  }
}

export class HBox extends Box {
  static {
    define(this, 'Dova.layout.container.HBox', {
      alias: 'layout.hbox',
      alternateClassName: 'Dova.layout.HBoxLayout',
      type: 'hbox',
      config: { vertical: false },
    });
  }
}

export class VBox extends Box {
  static {
    define(this, 'Dova.layout.container.VBox', {
      alias: 'layout.vbox',
      alternateClassName: 'Dova.layout.VBoxLayout',
      type: 'vbox',
      config: { vertical: true },
    });
  }
}

export interface BoxLayoutOptions extends ContainerLayoutOptions {
  /** The place of the items across the line, or their size there: that of the line, or of the largest item. */
  align:
    | 'begin'
    | 'middle'
    | 'end'
    | 'stretch'
    | 'stretchmax'
    | 'top'
    | 'left'
    | 'center'
    | 'bottom'
    | 'right';
  /** Keeps items from being larger than the line is thick. */
  constrainAlign: boolean;
  /** False ignores `split` of the items. */
  enableSplitters: boolean;
  /** What happens to items that the line has no room for: "scroller", "menu". */
  overflowHandler: string | { type: string; [option: string]: any } | null;
  padding: number | string | Edges;
  pack: 'start' | 'center' | 'middle' | 'end';
  vertical: boolean;
  /** For places that fall between two pixels. */
  alignRoundingMethod: 'round' | 'floor' | 'ceil';
}

declare module '../types' {
  interface Layouts {
    box: BoxLayoutOptions;
    hbox: BoxLayoutOptions;
    vbox: BoxLayoutOptions;
  }
}
