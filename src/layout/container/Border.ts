/*
 * Lays out a container's items as north, south, west and east regions around a center, taking
 * slices off a horizontal and a vertical axis until the center gets the rest. A run starts in
 * beginLayout, which notes region, weight and flex on the context entries, pairs splitters with
 * their regions and sorts the list. The passes of calculate then walk that sorted list, and the
 * order decides which region reaches a corner, because both axes shrink as the walk goes on. Where
 * the container takes its size from the items, calculate first reports a content size, and settle
 * queues a second run that fills the container. The add and remove hooks at the end keep region
 * flags, splitters and defaults in step with the items.
 */
import type { Container } from '../../container/Container';
import { define } from '../../core/class/define';
import { isNumber, isString } from '../../core/lang';
import { parseBox } from '../../dom/elementStyles';
import { getScrollbarSize } from '../../dom/pageSize';
import type { Panel } from '../../panel/Panel';
import type { BorderSplitter } from '../../resizer/BorderSplitter';
import type { ContextEntry } from '../ContextEntry';
import type { Side } from '../component/dockAxes';
import { SizeModel } from '../SizeModel';
import type { ContainerLayoutOptions, SizeModelPair, SizePolicy } from '../types';
import { type BorderItem, checkRegion, type Region, regionFlags, splitterDelta } from './borderRegion';
import { shrinkToFit } from './borderSpace';
import { type ContainerEntry, ContainerLayout, type ContainerSize } from './ContainerLayout';

type AxisName = 'horz' | 'vert';

/**
 * Names the properties of one direction, so that the same code serves both axes by building keys
 * such as `set${sizePropCap}` or `min${sizePropCap}`.
 */
interface AxisDescription {
  borderBegin: Region;
  borderEnd: Region;
  horizontal: boolean;
  posProp: 'x' | 'y';
  sizeProp: 'width' | 'height';
  sizePropCap: 'Width' | 'Height';
  before: 'left' | 'top';
  after: 'right' | 'bottom';
}

/** One axis during a run. */
interface Axis extends AxisDescription {
  totalFlex: number;
  /** What the regions placed so far have left. */
  begin: number;
  /**
   * Both edges move towards each other while regions are placed, so their difference at any moment
   * is the room still free. An unknown size makes an edge NaN, and finishAxis reads that as not
   * ready.
   */
  end: number;
  /** Room for the regions that share it. */
  flexSpace: number;
  /** The room that the items want together, where that is up to them. */
  contentSize?: number;
}

/** What the layout notes of its owner. */
interface BorderEntry extends ContainerEntry {
  /**
   * Survives from one calculate pass to the next. Once settle has filled it, calculate treats no
   * axis as open any more.
   */
  state: {
    /** The room inside the container, where that follows from the regions. */
    contentSize?: Partial<Record<'width' | 'height', number>>;
  };
  childItems: RegionEntry[];
  centerRegion?: RegionEntry;
  borderAxisHorz: Axis;
  borderAxisVert: Axis;
  outerPad: Record<Side, number>;
  /** Whether that is the container's own padding. */
  padOnContainer: boolean;
}

/** What it notes of regions and their splitters. */
interface RegionEntry extends ContextEntry {
  readonly target: BorderItem;
  /**
   * Outer position, margins not yet added; finishPositions adds them when it writes x and y.
   */
  layoutPos: { x?: number; y?: number };
  region?: Region;
  isCenter?: boolean;
  isHorz?: boolean;
  isVert?: boolean;
  weight?: number;
  /** Whether equal weights count from the end. */
  reverseWeighting?: boolean;
  /** Shares of the room: by flex, or a percentage. */
  flex?: number;
  percentage?: number;
  /** The axis across which a collapsed center lies as a bar. */
  collapseAxis?: AxisName;
  /** A splitter's region, and the other way round. */
  collapseTarget?: RegionEntry;
  splitter?: RegionEntry;
}

const axisProps: Record<AxisName, AxisDescription> = {
  horz: {
    borderBegin: 'west',
    borderEnd: 'east',
    horizontal: true,
    posProp: 'x',
    sizeProp: 'width',
    sizePropCap: 'Width',
    before: 'left',
    after: 'right',
  },
  vert: {
    borderBegin: 'north',
    borderEnd: 'south',
    horizontal: false,
    posProp: 'y',
    sizeProp: 'height',
    sizePropCap: 'Height',
    before: 'top',
    after: 'bottom',
  },
};

/**
 * A flag of 1 under `reads` means that the item's own size counts, under `sets` that this layout
 * writes it. A north region with plain `vert` keeps its height and is given a width. The limited
 * variants do both on the same side: the region's size is read as a wish, and shareSpace may write
 * back a smaller one.
 */
const sizePolicies: Record<'vert' | 'horz' | 'vertLimited' | 'horzLimited' | 'flexAll', SizePolicy> = {
  vert: { readsWidth: 0, readsHeight: 1, setsWidth: 1, setsHeight: 0 },
  horz: { readsWidth: 1, readsHeight: 0, setsWidth: 0, setsHeight: 1 },
  vertLimited: { readsWidth: 0, readsHeight: 1, setsWidth: 1, setsHeight: 1 },
  horzLimited: { readsWidth: 1, readsHeight: 0, setsWidth: 1, setsHeight: 1 },
  flexAll: { readsWidth: 0, readsHeight: 0, setsWidth: 1, setsHeight: 1 },
};

/** Regions whose splitters a region moves along with. */
const touchedRegions: Record<Region, Region[]> = {
  center: ['north', 'south', 'east', 'west'],
  north: ['north', 'east', 'west'],
  south: ['south', 'east', 'west'],
  west: ['west', 'north', 'south'],
  east: ['east', 'north', 'south'],
};

/** Whether a region has a size of its own that people can change, and that may come from a larger screen. */
const mustLeaveRoom = (component: BorderItem, name: 'width' | 'height') =>
  !!component.splitter && !component.collapsed && isNumber(component[name]);

/** Whether the container's size along an axis is up to the items. */
const isOpen = (ownerContext: BorderEntry, { sizeProp }: AxisDescription): boolean =>
  ownerContext[`${sizeProp}Model`].shrinkWrap;

/** Whether a region, or its splitter, takes a slice off the axis. */
const isOfAxis = ({ isHorz, isVert }: RegionEntry, { horizontal }: AxisDescription): boolean =>
  !!(horizontal ? isHorz : isVert);

/** Whether an entry is that of a center that has collapsed to a bar across the axis. */
const isCollapsedAlong = ({ collapseAxis }: RegionEntry, { horizontal }: AxisDescription): boolean =>
  collapseAxis === (horizontal ? 'horz' : 'vert');

/** Puts regions around a center, the heaviest outside. */
export class Border extends ContainerLayout {
  /**
   * The fields below use `declare`, which emits no code. Ordinary class fields could put undefined
   * on the instance and hide the defaults that are defined here.
   */
  static {
    define(this, 'Dova.layout.container.Border', {
      alias: 'layout.border',
      alternateClassName: 'Dova.layout.BorderLayout',
      type: 'border',
      isBorderLayout: true,
      targetCls: 'w-border-layout-ct',
      itemCls: ['w-border-item', 'w-box-item'],
      percentageRe: /(\d+(?:\.\d+)?)%/,
      horzPositionProp: 'left',
      padOnContainerProp: 'left',
      padNotOnContainerProp: 'right',
      manageMargins: true,
      panelCollapseAnimate: true,
      panelCollapseMode: 'placeholder',
      regionWeights: { north: 20, south: 10, center: 0, west: -10, east: -20 },
      sizePolicies,
    });
  }

  declare readonly isBorderLayout: true;
  declare owner: Container & { readonly isViewport?: boolean };
  declare padding?: number | string | null;
  declare centerRegion: BorderItem | null;
  declare percentageRe: RegExp;
  declare regionWeights: Record<Region, number>;
  declare panelCollapseMode: Panel['collapseMode'];
  declare panelCollapseAnimate: boolean;

  // ---- Items

  override isItemBoxParent(): boolean {
    return true;
  }

  override isItemShrinkWrap(): boolean {
    return true;
  }

  /**
   * Turns '25%' into 25 and '12.5%' into 12.5. Numbers, and strings without a percent sign, give
   * undefined, so callers must compare with undefined: 0 is a valid percentage.
   */
  private percentageOf(size: unknown): number | undefined {
    const found = isString(size) && this.percentageRe.exec(size);
    return found ? Number.parseFloat(found[1]) : undefined;
  }

  /** Where the items decide how large the container is, they say first how large they want to be. */
  override getItemSizePolicy(item: BorderItem, ownerSizeModel?: SizeModelPair): SizePolicy {
    // The region's policy is the base, and a shrink-wrapped side overrides it. With an open width,
    // `flexAll` becomes reading the width and not setting it, while the height is still set.
    // settle later switches the affected entries to calculated sizes.
    const { width, height } = ownerSizeModel ?? this.owner.getSizeModel();
    const policy = this.getRegionSizePolicy(item);
    return width.shrinkWrap || height.shrinkWrap
      ? {
          ...policy,
          ...(width.shrinkWrap && { readsWidth: 1, setsWidth: 0 }),
          ...(height.shrinkWrap && { readsHeight: 1, setsHeight: 0 }),
        }
      : policy;
  }

  private getRegionSizePolicy(item: BorderItem): SizePolicy {
    const { isCenter, isSplitter, placeholderFor, collapsed, region, flex } = item;
    if (isCenter) {
      const panel = placeholderFor ?? (collapsed ? item : null);
      // A collapsed center, or the placeholder that stands for one, keeps the thickness of its bar
      // and is stretched in the other direction. beginAxis makes the same choice with
      // collapsedVertical, and the two must agree.
      return panel ? sizePolicies[panel.collapsedVertical() ? 'vert' : 'horz'] : sizePolicies.flexAll;
    }
    if (isSplitter) {
      // A splitter keeps its own thickness on the axis of its region and is stretched along the
      // other.
      return sizePolicies[item.collapseTarget!.isVert ? 'vert' : 'horz'];
    }
    if (!region) {
      return this.autoSizePolicy;
    }
    const axis = region === 'north' || region === 'south' ? 'vert' : 'horz';
    const { sizeProp } = axisProps[axis];
    // A share of the room can't be read from the item, so both sides are set. Flex and percentage
    // are tested before the limited case, the same precedence that shareSpace follows.
    if (flex || this.percentageOf(item[sizeProp]) !== undefined) {
      return sizePolicies.flexAll;
    }
    return sizePolicies[mustLeaveRoom(item, sizeProp) ? (`${axis}Limited` as const) : axis];
  }

  /** Regions that float keep their places in the document: frames in those that moved would load again. */
  override getPlacedItems(): BorderItem[] {
    return super.getLayoutItems() as BorderItem[];
  }

  override getLayoutItems(): BorderItem[] {
    // The value 2 marks a panel that counts as back in the layout although it still floats. While
    // it lasts, the panel takes part and its placeholder is left out, so the two don't both take a
    // slice. Hidden items pass the filter regardless.
    const isExpanding = (panel: BorderItem) => panel.isCollapsingOrExpanding === 2;
    return (super.getLayoutItems() as BorderItem[]).filter((item) => {
      const { hidden, floated, placeholderFor } = item;
      return hidden || ((!floated || isExpanding(item)) && !(placeholderFor && isExpanding(placeholderFor)));
    });
  }

  /** Calls a function for the items, or for those of one region, until it answers false. */
  eachItem(...args: any[]): void {
    // Accepts (fn, scope) or (region, fn, scope). A strict false ends the walk; undefined or 0
    // doesn't.
    const region = typeof args[0] === 'function' ? undefined : args.shift();
    const [fn, scope] = args;
    for (const item of this.getLayoutItems()) {
      if ((region === undefined || item.region === region) && fn.call(scope, item) === false) {
        return;
      }
    }
  }

  private getOwnWeights(region: Region): number[] {
    const weights: number[] = [];
    this.eachItem(region, (item: BorderItem) => {
      // A weight inherited from the prototype doesn't count. beginAxis assigns the resolved weight
      // to the component, so a region that merely took its default can count here after a run.
      if (Object.hasOwn(item, 'weight') && item.weight != null) {
        weights.push(item.weight);
      }
    });
    return weights;
  }

  getMaxWeight(region: Region): number | null {
    const weights = this.getOwnWeights(region);
    // Math.max without arguments is -Infinity, hence null for a region without weights of its own.
    return weights.length ? Math.max(...weights) : null;
  }

  getMinWeight(region: Region): number | null {
    const weights = this.getOwnWeights(region);
    return weights.length ? Math.min(...weights) : null;
  }

  getPlaceholder(component: BorderItem): BorderItem | undefined {
    return component.getPlaceholder?.();
  }

  getSplitterTarget(splitter: BorderItem): BorderItem {
    const collapseTarget = splitter.collapseTarget!;
    const { collapsed, floated } = collapseTarget;
    // A component without isPlaceHolderCollapse is taken as replaced by its placeholder; an
    // explicit false is what keeps the region itself as the target.
    const isReplaced = (collapsed || floated) && collapseTarget.isPlaceHolderCollapse?.() !== false;
    const placeholder = isReplaced ? this.getPlaceholder(collapseTarget) : null;
    // A region that is hidden besides has its placeholder still to come.
    return placeholder?.ownerCt ? placeholder : collapseTarget;
  }

  // ---- A run

  override renderChildren(): void {
    // Has to come first, so that the splitters have their final hidden state when the children are
    // rendered.
    this.showSplitters();
    super.renderChildren();
  }

  /** Splitters come and go with their regions. */
  private showSplitters(): void {
    for (const splitter of this.getLayoutItems()) {
      if (!splitter.isSplitter) {
        continue;
      }
      const collapseTarget = splitter.collapseTarget!;
      const target = this.getSplitterTarget(splitter);
      // Without `split` it is there to open a region again that has collapsed to nothing.
      const isWanted = collapseTarget.split || collapseTarget.collapsed;
      // Follows the item that is really in the layout, the region or its placeholder. Hidden
      // splitters stay in getLayoutItems, so a later run can show them again.
      const hidden = !isWanted || !!target.hidden || !!target.isCenter;
      if (hidden !== splitter.hidden) {
        splitter.setHiddenState(hidden);
        if (splitter.rendered) {
          splitter.el[hidden ? 'hide' : 'show']();
        }
      }
    }
  }

  override beginLayout(ownerContext: BorderEntry): void {
    super.beginLayout(ownerContext);
    const { padding } = this;
    ownerContext.padOnContainer = padding == null;
    // With no padding configured the container's own counts, and null must stay distinct from 0: a
    // configured 0 means no outer padding from this layout.
    ownerContext.outerPad = padding == null ? ownerContext.targetContext.getPaddingInfo() : parseBox(padding);
    const regionsById = new Map<string, RegionEntry>();
    // Both axes must be begun before the splitters are handled, since a splitter copies flags and
    // weight from its region's entry.
    ownerContext.borderAxisHorz = this.beginAxis(ownerContext, regionsById, 'horz');
    ownerContext.borderAxisVert = this.beginAxis(ownerContext, regionsById, 'vert');
    const { childItems } = ownerContext;
    for (const entry of childItems) {
      if (entry.target.isSplitter) {
        const region = this.getSplitterTarget(entry.target);
        // A target outside the laid out items has no entry in the map, so one is looked up by its
        // element. beginAxis never saw that one, and the fallbacks below then take the values from
        // the component or derive them from the region's name.
        const target = regionsById.get(region.id) ?? (ownerContext.getEl(region.el) as RegionEntry);
        target.region ??= region.region;
        const { isHorz, isVert, weight, reverseWeighting } = target;
        Object.assign(entry, {
          collapseTarget: target,
          isHorz: isHorz ?? region.isHorz,
          isVert: isVert ?? region.isVert,
          weight: weight ?? region.weight,
          reverseWeighting: reverseWeighting ?? ['south', 'east'].includes(region.region),
        });
        target.splitter = entry;
      }
    }
    // The splitters now carry the weight of their regions and can be sorted along with them.
    // setupSplitterNeighbors relies on this order, as do the passes of calculate.
    this.sortWeightedItems(childItems, 'reverseWeighting');
    this.setupSplitterNeighbors(childItems);
  }

  override beginLayoutCycle(ownerContext: BorderEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    // Later cycles of the same run get an empty list and move nothing.
    for (const entry of firstCycle ? ownerContext.childItems : []) {
      entry.moveToLeftEdge();
    }
  }

  /**
   * Runs once per axis over the same entries. Flags and weight come out the same both times, while
   * flex and percentage of a side region are set by the one axis it takes a slice of. The returned
   * axis is a fresh copy, so axisProps is never changed.
   */
  beginAxis(ownerContext: BorderEntry, regionsById: Map<string, RegionEntry>, name: AxisName): Axis {
    const description = axisProps[name];
    const { borderBegin, borderEnd, sizeProp } = description;
    let totalFlex = 0;
    for (const entry of ownerContext.childItems) {
      const component = entry.target;
      const { region, collapsed, placeholderFor } = component;
      entry.layoutPos = {};
      if (!region) {
        continue;
      }
      entry.region = region;
      const { isCenter, isHorz, isVert } = regionFlags[region as Region];
      Object.assign(entry, { isCenter, isHorz, isVert });
      entry.weight = component.weight ?? this.regionWeights[region as Region] ?? 0;
      // Writing the weight back makes getMinWeight and getMaxWeight see the value that the layout
      // really uses.
      component.weight = entry.weight;
      regionsById.set(component.id, entry);
      if (isCenter) {
        ownerContext.centerRegion = entry;
        const panel = placeholderFor ?? (collapsed ? component : null);
        if (panel && (panel.collapsedVertical() ? 'vert' : 'horz') === name) {
          // A collapsed center keeps a fixed size along this axis and must not join the flex
          // total. On the other axis it shares as usual.
          entry.flex = 0;
          entry.collapseAxis = name;
        } else {
          // A flex of 0 or none counts as 1. With a west region of flex 2 and a plain center,
          // totalFlex is 3 and west gets two thirds of flexSpace.
          entry.flex = component.flex || 1;
          totalFlex += entry.flex;
        }
      } else if (region === borderBegin || region === borderEnd) {
        entry.reverseWeighting = region === borderEnd;
        // There is nothing to share where the regions decide.
        if (!collapsed && !isOpen(ownerContext, description)) {
          entry.percentage = this.percentageOf(component[sizeProp]);
          entry.flex = entry.percentage === undefined ? component.flex || 0 : 0;
          totalFlex += entry.flex;
        }
      }
    }
    return { ...description, totalFlex, begin: 0, end: 0, flexSpace: 0 };
  }

  override calculate(ownerContext: BorderEntry): void {
    const { childItems, borderAxisHorz, borderAxisVert, outerPad, padOnContainer, state } = ownerContext;
    // A content size from settle replaces the measured one on the axes it names; an axis that was
    // given keeps its own.
    const size: ContainerSize = { ...this.getContainerSize(ownerContext), ...state.contentSize };
    const axes: Axis[] = [borderAxisHorz, borderAxisVert];
    const open = state.contentSize ? [] : axes.filter((axis) => isOpen(ownerContext, axis));
    const given = axes.filter((axis) => !open.includes(axis));
    for (const axis of given) {
      const before = outerPad[axis.before];
      // The edges are set anew in each pass, since the previous one moved them. For 500 pixels
      // with 10 of padding on both sides the range is 10 to 490 either way: 480 + 10 where the
      // container's own padding is already off the size, 500 - 10 otherwise.
      axis.begin = before;
      // The container's own padding is already taken off its size.
      axis.end = size[axis.sizeProp] + (padOnContainer ? before : -outerPad[axis.after]);
      this.shareSpace(childItems, axis);
    }
    // Goes from the outermost region inwards, and both axes advance per entry. In 800 by 600, a
    // north region 100 high gets the full width of 800; a west region 200 wide then starts at y
    // 100 with a height of 500; 600 by 500 at (200, 100) is left for the center.
    for (const entry of childItems) {
      if (!entry.isCenter) {
        for (const axis of given) {
          this.calculateChildAxis(entry, axis);
        }
      }
    }
    // Maps first and tests afterwards, so that both axes are finished in this pass. Calling
    // `every` with the function itself would stop at the first axis that isn't ready.
    const isGivenDone = given.map((axis) => this.finishAxis(ownerContext, axis)).every(Boolean);
    const isOpenDone = open.map((axis) => this.setContentSize(ownerContext, axis)).every(Boolean);
    if (!isGivenDone || !isOpenDone) {
      this.done = false;
    } else if (!open.length) {
      // Positions are written when both axes are known. With an open axis they wait for the run
      // that settle queues.
      this.finishPositions(childItems);
    }
  }

  /** A container that scrolls is as large as its regions need it, besides the scroll bars. */
  override getContainerSize(ownerContext: BorderEntry, inDom?: boolean): ContainerSize {
    const size = super.getContainerSize(ownerContext, inDom);
    const scroller = ownerContext.target.getScrollable();
    if (scroller) {
      const width = this.getLeastSize(ownerContext, ownerContext.borderAxisHorz);
      const height = this.getLeastSize(ownerContext, ownerContext.borderAxisVert);
      const needed = this.getScrollbarsNeeded(size.width, size.height, width, height);
      const bars = getScrollbarSize();
      // Bit 2 stands for the vertical bar, which costs width, and bit 1 for the horizontal one,
      // which costs height. Take 500 by 300, regions that need 200 by 400, and a vertical bar 17
      // wide: the result is 483 by 400, so the regions overflow and scroll instead of being
      // squeezed.
      size.width = Math.max(size.width - (needed & 2 && scroller.getY() ? bars.width : 0), width);
      size.height = Math.max(size.height - (needed & 1 && scroller.getX() ? bars.height : 0), height);
    }
    return size;
  }

  /** The room that the regions along an axis can't do without, as far as it is known yet. */
  private getLeastSize({ childItems }: BorderEntry, axis: Axis): number {
    const { sizeProp, sizePropCap } = axis;
    let size = 0;
    for (const entry of childItems) {
      if (entry.isCenter || isOfAxis(entry, axis)) {
        const isShare = entry.flex || entry.percentage !== undefined || mustLeaveRoom(entry.target, sizeProp);
        // Regions that can give way count with their configured minimum, the others with their
        // actual size. What isn't known yet counts as 0.
        const least = isShare ? (entry.target[`min${sizePropCap}`] ?? 0) : entry.getProp(sizeProp);
        size += (least || 0) + entry.getMarginInfo()[sizeProp];
      }
    }
    return size;
  }

  /** Tells how large a container is that leaves an axis to its items: so that each has the size that it wants. */
  private setContentSize(ownerContext: BorderEntry, axis: Axis): number {
    const { childItems, centerRegion, outerPad, padOnContainer, paddingContext } = ownerContext;
    const { sizeProp, sizePropCap, before, after } = axis;
    const wantedBy = (entry: RegionEntry): number =>
      entry.getProp(sizeProp) + entry.getMarginInfo()[sizeProp];
    // The center is the starting value and skipped in the loop, because its weight of 0 puts it in
    // the middle of the sorted list by default, before west and east.
    let size = centerRegion ? wantedBy(centerRegion) : 0;
    // From the center outwards
    for (const entry of childItems.toReversed()) {
      if (entry.isCenter) {
        continue;
      }
      if (isOfAxis(entry, axis)) {
        size += wantedBy(entry);
      } else if (!entry.target.isSplitter) {
        // A region lying across the axis doesn't add to it but has to fit. With a center of 300, a
        // west region of 100 and a north region that wants 350, the width is max(300 + 100, 350) =
        // 400. Splitters across the axis take whatever length there is.
        size = Math.max(size, wantedBy(entry));
      }
    }
    size += padOnContainer ? 0 : outerPad[before] + outerPad[after];
    // The items don't lie in the flow, so the document doesn't show it by itself.
    ownerContext.target.componentLayout[`set${sizePropCap}InDom`] = true;
    // Stored without the container's own padding, which is added on the next line for the
    // container alone. calculate later uses this value as the inner size.
    axis.contentSize = size;
    return ownerContext[`setContent${sizePropCap}`](size + paddingContext.getPaddingInfo()[sizeProp]);
  }

  /** Now that the container has got its size from the items, they get theirs from the container. */
  override settle(ownerContext: BorderEntry): boolean {
    const { childItems, borderAxisHorz, borderAxisVert, state, context } = ownerContext;
    const open = [borderAxisHorz, borderAxisVert].filter((axis) => isOpen(ownerContext, axis));
    // The first call fills state.contentSize, so a second one returns false here and the layout
    // isn't queued again without end.
    if (state.contentSize || !open.length) {
      return false;
    }
    state.contentSize = Object.fromEntries(open.map(({ sizeProp, contentSize }) => [sizeProp, contentSize]));
    for (const entry of childItems) {
      // Along an open axis, the center and the regions lying across it are stretched to the size
      // just found. Regions that take a slice of the axis keep the size they asked for.
      const sized = open.filter((axis) => entry.isCenter || !isOfAxis(entry, axis));
      entry.invalidate(
        Object.fromEntries(sized.map(({ sizeProp }) => [`${sizeProp}Model`, SizeModel.calculated])),
      );
    }
    context.queueLayout(this);
    return true;
  }

  /**
   * Sizes the regions that take a percentage, and those that would leave the center no room, and finds out what there
   * is for those that share by flex.
   */
  private shareSpace(childItems: readonly RegionEntry[], axis: Axis): void {
    const { sizeProp, sizePropCap } = axis;
    let room = axis.end - axis.begin;
    // `room` ends as what is left for flex, while `base` is what percentages refer to. `base`
    // loses margins and splitters but not the sizes of other regions, so percentages don't depend
    // on their neighbours.
    let base = room;
    const takeUnflexed = (size: number) => {
      room -= size;
    };
    const shared: RegionEntry[] = [];
    const limited: RegionEntry[] = [];
    for (const entry of childItems) {
      const isAlong = isOfAxis(entry, axis);
      if (!isAlong && !entry.isCenter) {
        continue;
      }
      const margins = entry.getMarginInfo()[sizeProp];
      takeUnflexed(margins);
      base -= margins;
      if (entry.percentage !== undefined) {
        shared.push(entry);
      } else if (isAlong && !entry.flex && mustLeaveRoom(entry.target, sizeProp)) {
        // The center is judged by collapseAxis and not by flex, as beginAxis runs for both axes
        // and the second call overwrites the center's flex.
        limited.push(entry);
      } else if (isAlong ? !entry.flex : isCollapsedAlong(entry, axis)) {
        const size = entry.getProp(sizeProp);
        takeUnflexed(size);
        if (entry.target.isSplitter) {
          base -= size;
        }
      }
    }
    for (const entry of shared) {
      // With 1000 pixels, no margins and one splitter of 8, the base is 992 and a region of '25%'
      // gets 248. It must be set here, before flexSpace is settled, and calculateChildAxis reads
      // it back.
      takeUnflexed(entry[`set${sizePropCap}`](Math.ceil((base * (entry.percentage as number)) / 100)));
    }
    // A NaN room means that some size is still unknown. Nothing is shrunk on such a basis; the
    // pass ends as not done and the sizes are worked out in a later one.
    if (limited.length && !Number.isNaN(room)) {
      const minimum = `min${sizePropCap}` as const;
      const leastOf = (component: BorderItem, size: number, splitter: BorderSplitter): number =>
        component[minimum] ?? Math.min(size, splitter.defaultSplitMin);
      const wanted = limited.map(({ target }) => {
        const size = target[sizeProp] as number;
        return { size, least: leastOf(target, size, target.splitter!) };
      });
      const center = childItems.find(({ isCenter }) => isCenter)?.target;
      // The center's share is held back before the regions divide the rest, with the first limited
      // region's splitter supplying the default minimum.
      const kept = center ? leastOf(center, room, limited[0]!.target.splitter!) : 0;
      shrinkToFit(wanted, room - kept).forEach((size, index) => {
        // The index ties each result to its region, so `wanted` and `limited` must stay in the
        // same order.
        takeUnflexed(limited[index]![`set${sizePropCap}`](size));
      });
    }
    // Fixed sizes larger than the axis give 0 and not a negative share. Math.max passes NaN on,
    // which keeps an unknown room unknown.
    axis.flexSpace = Math.max(0, room);
  }

  calculateChildAxis(entry: RegionEntry, axis: Axis): void {
    const { borderBegin, borderEnd, sizeProp, sizePropCap, posProp, flexSpace, totalFlex } = axis;
    const { collapseTarget, percentage, layoutPos } = entry;
    const region = collapseTarget ? collapseTarget.region : entry.region;
    // A splitter acts on behalf of its region's side but never shares by flex: it takes its own
    // thickness.
    const flex = collapseTarget ? 0 : entry.flex;
    const margins = entry.getMarginInfo()[sizeProp];
    // The entry lies across this axis, so it fills what is free between the edges at this point of
    // the walk. Entries placed earlier therefore reach further.
    if (region !== borderBegin && region !== borderEnd) {
      entry[`set${sizePropCap}`](axis.end - axis.begin - margins);
      layoutPos[posProp] = axis.begin;
      return;
    }
    let size: number;
    if (flex) {
      // Rounds up, and the center absorbs the difference. With 1000 pixels, a splitter of 5 and
      // flex 1 for both west and center, flexSpace is 995: west gets 498 and finishAxis leaves 497
      // for the center.
      size = entry[`set${sizePropCap}`](Math.ceil((flexSpace * flex) / totalFlex));
    } else {
      size = percentage === undefined ? entry.getProp(sizeProp) : entry.props[sizeProp];
    }
    size += margins;
    if (region === borderBegin) {
      layoutPos[posProp] = axis.begin;
      axis.begin += size;
    } else {
      // On the far side the edge moves first, since the position is the near edge of the slice. On
      // the near side the position is taken before the edge moves.
      axis.end -= size;
      layoutPos[posProp] = axis.end;
    }
  }

  /** Gives the center what is left. */
  finishAxis({ centerRegion }: BorderEntry, axis: Axis): 0 | 1 {
    const size = axis.end - axis.begin;
    if (centerRegion) {
      // A center collapsed along this axis keeps the thickness of its bar and just gets a
      // position.
      if (!isCollapsedAlong(centerRegion, axis)) {
        centerRegion[`set${axis.sizePropCap}`](size - centerRegion.getMarginInfo()[axis.sizeProp]);
      }
      centerRegion.layoutPos[axis.posProp] = axis.begin;
    }
    return Number.isNaN(size) ? 0 : 1;
  }

  finishPositions(childItems: readonly RegionEntry[]): void {
    for (const entry of childItems) {
      const { left, top } = entry.getMarginInfo();
      entry.setProp('x', entry.layoutPos.x! + left);
      entry.setProp('y', entry.layoutPos.y! + top);
    }
  }

  /** Tells each splitter whose room its region takes or gives. */
  setupSplitterNeighbors(childItems: readonly RegionEntry[]): void {
    const splitters = new Map<Region, BorderSplitter>();
    let center: BorderItem | null = null;
    for (const { target, isCenter } of childItems) {
      if (isCenter) {
        center = target;
      } else if (target.region) {
        for (const region of touchedRegions[target.region as Region]) {
          // Walks from the outside in, so a region joins the splitters that were registered before
          // it. By default west comes after north and south and joins both. Registering its own
          // splitter comes afterwards, or a region would be its own neighbour.
          splitters.get(region)?.neighbors.push(target);
        }
        const { splitter } = (target.placeholderFor ?? target) as BorderItem;
        if (splitter) {
          // Starts empty in each run, or neighbours from earlier runs would pile up. A second
          // region on the same side replaces the first one's splitter in the map, so later regions
          // and the center join the inner one.
          splitter.neighbors = [];
          splitters.set(target.region, splitter);
        }
      }
    }
    if (center) {
      for (const splitter of splitters.values()) {
        splitter.neighbors.push(center);
      }
    }
  }

  // ---- Regions come and go

  override getMoveAfterIndex(item: BorderItem): number {
    return super.getMoveAfterIndex(item) + (item.splitter ? 1 : 0);
  }

  override moveItemBefore(item: BorderItem, before?: BorderItem): void {
    // Where the splitter stands in front of its region, the moved item goes before the splitter.
    // Otherwise it would come between the two.
    const hasSplitterInFront = before?.splitter && splitterDelta[before.region as Region] < 0;
    super.moveItemBefore(item, hasSplitterInFront ? before.splitter : before);
  }

  override onAdd(item: BorderItem, index: number): void {
    const { owner } = this;
    const { region, placeholderFor, placeholder, split, hidden } = item;
    if (region) {
      checkRegion(item, region);
    }
    super.onAdd(item, index);
    if (!region) {
      // A placeholder has no region of its own and takes region, flags and weight from its panel,
      // so that it is laid out in the panel's place. Splitters and other items without a region
      // stop here too, which ends the nested call that insertSplitter causes.
      if (placeholderFor) {
        const { region: itsRegion, weight } = placeholderFor;
        Object.assign(item, regionFlags[itsRegion as Region], { region: itsRegion, weight });
      }
      return;
    }
    this.lend(item, {
      ...regionFlags[region as Region],
      ...(owner.isViewport && { isViewportBorderChild: true }),
    });
    // Light widgets keep no state.
    item.initBorderRegion?.();
    if (region === 'center') {
      this.centerRegion = item;
    } else {
      if (split || item.collapseMode === 'mini') {
        // A region that collapses to 'mini' gets a splitter even without `split`, hidden at first:
        // showSplitters reveals it when the region collapses. An object given as `split` serves as
        // extra configuration.
        this.insertSplitter(item, index, !!hidden || !split, typeof split === 'object' ? split : {});
      }
      if (!Object.hasOwn(item, 'collapseMode')) {
        this.lend(item, { collapseMode: this.panelCollapseMode });
      }
    }
    if (!Object.hasOwn(item, 'animCollapse')) {
      // Reads collapseMode, so it has to follow the step that supplies the default for it.
      this.lend(item, { animCollapse: item.collapseMode === 'placeholder' && this.panelCollapseAnimate });
    }
    if (hidden && placeholder?.isVisible()) {
      owner.insert(index, placeholder);
    }
  }

  /**
   * The sign of splitterDelta tells the side: for an item at index 2 the splitter goes to 3 if
   * positive, else to 2, which pushes the item back. The custom configuration is spread last and
   * can override the defaults, even the id.
   */
  insertSplitter(item: BorderItem, index: number, hidden: boolean, splitterConfig: any): void {
    const config = {
      wtype: 'bordersplitter',
      collapseTarget: item,
      id: `${item.id}-splitter`,
      hidden,
      canResize: item.splitterResize !== false,
      splitterFor: item,
      synthetic: true,
      ...(item.collapseMode === 'mini' ? { collapsedCls: item.collapsedCls } : {}),
      ...splitterConfig,
    };
    item.splitter = this.owner.add(index + (splitterDelta[item.region as Region] > 0 ? 1 : 0), config);
  }

  override onRemove(item: BorderItem, isDestroying?: boolean): void {
    const { owner } = this;
    if (item.region) {
      if (this.centerRegion === item) {
        this.centerRegion = null;
      }
      // The splitter is destroyed along with the removal of its region. When the whole container
      // is being destroyed, this step is left out.
      if (item.splitter && !owner.destroying) {
        owner.doRemove(item.splitter, true);
      }
      delete item.splitter;
    }
    super.onRemove(item, isDestroying);
    if (!owner.destroying && !isDestroying && item.rendered) {
      // An item that lives on may go to another container, so the position is cleared and its
      // margin restored.
      item.el.setStyle({ left: '', top: '' });
      item.restoreMargin();
    }
  }

  override onDestroy(): void {
    this.centerRegion = null;
    super.onDestroy();
  }
}

export interface BorderLayoutOptions extends ContainerLayoutOptions {
  padding: number | string;
  /** For regions that say nothing of it. */
  panelCollapseMode: string;
  panelCollapseAnimate: boolean;
  /** Which regions reach the corners: those with the higher weight. */
  regionWeights: Partial<Record<Region, number>>;
}

/**
 * Declaration merging adds `border` to the shared Layouts interface, so that types built on it
 * know these options.
 */
declare module '../types' {
  interface Layouts {
    border: BorderLayoutOptions;
  }
}
