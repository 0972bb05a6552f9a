/*
 * Places docked items around a component's body and works out the sizes of body and owner. Each
 * calculation builds a horizontal and a vertical axis, whose begin and end move as items are
 * docked one after another, so the order of the items decides which of them reach into the
 * corners. The finished axes size the body and, where the owner wraps its content, the owner
 * within its limits. A limit that takes effect can start the run anew with other size models; item
 * positions are written once both axes and the limits agree. The collapse state noted when a run
 * begins also steers the animation.
 */
import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import type { DovaElement } from '../../dom/DovaElement';
import { parseBox } from '../../dom/elementStyles';
import { getDom } from '../../dom/lookups';
import type { Panel } from '../../panel/Panel';
import type { ContextEntry } from '../ContextEntry';
import type { RenderTarget } from '../Layout';
import { measure } from '../measure';
import { SizeModel } from '../SizeModel';
import type { Edges, InvalidateOptions, SizeModelPair, SizePolicy } from '../types';
import { ComponentLayout, type LaidOut } from './ComponentLayout';
import {
  type AxisNames,
  dockPolicies,
  horizontalAxis,
  isBeside,
  isInFront,
  isStacked,
  itemsAtEdges,
  type Side,
  verticalAxis,
} from './dockAxes';

/** What docked items can have beside the options of all items. */
export interface Docked extends Component {
  /** Keeps the item from its edges: as numbers or texts like "0 5". */
  offsets?: any;
  /** False keeps the item from spanning its side. */
  stretch?: boolean;
  /** Lets the item lie over the body, which keeps its room. */
  overlay?: boolean;
  /** Lets the item lie over the frame of the owner. */
  ignoreParentFrame?: boolean;
  /** Leaves the classes for its borders to others. */
  ignoreBorderManagement?: boolean;
  /** Whether the item lies around all others, in the panel's own element. */
  dockToEl?: boolean;
}

/** What the layout notes of its owner. */
interface DockEntry extends ContextEntry {
  state: {
    /** The axes whose sizes are found. */
    horzDone?: Axis | false;
    vertDone?: Axis | false;
  };
  /**
   * Entry of the owner's body element, fetched in beginLayout.
   */
  bodyContext: ContextEntry;
  /**
   * The rendered layout items in visual order, outermost first; an owner that grows is filled from
   * the far end of this list.
   */
  dockedItems: DockedEntry[];
  /** The side to which the owner was collapsed, while it expands. */
  lastCollapsedState?: Side | false;
  /** Whether the owner is no higher, or no wider, than its header. */
  collapsedVert?: boolean;
  collapsedHorz?: boolean;
  /** What a collapsed owner is measured for: 1 its width, 2 its height. */
  measureDimensions?: number;
  /** Whether the owner grows to hold what is docked beside, or above and below. */
  shrinkWrapDockHeight: boolean;
  shrinkWrapDockWidth: boolean;
  /**
   * Border and padding are read anew at the start of each calculation, before the axes are made
   * from them.
   */
  frameBorder: Edges;
  framePadding: Edges;
}

/** What it notes of docked items. */
interface DockedEntry extends ContextEntry {
  readonly target: Docked;
  /**
   * Position on the axes, before the delta of each axis turns it into a position in the owner.
   * finishAxis may still shift it for an item that lies on the frame.
   */
  dockedAt: { x: number; y: number };
  /**
   * Parsed from the item's own offsets, with width and height holding the sums of the opposite
   * sides. They matter to items that span an axis.
   */
  offsets: Edges;
  /** Whether the item lies above or below the body. */
  horizontal: boolean;
  /** What lies inside of the item, which spans that, where the owner grows to hold them. */
  span: { begin: number; end: number };
}

/** What items get along that are stretched once the owner has grown for them. */
interface StretchOptions extends InvalidateOptions {
  /**
   * A copy whose begin and end are the item's own span, not those of the finished axis.
   */
  axis: Axis;
  ownerContext: DockEntry;
  layout: Dock;
}

/** One axis during a calculation. */
interface Axis extends AxisNames {
  /**
   * Decides the direction of work: true docks outwards from the content, false docks inwards from
   * the owner's frame.
   */
  shrinkWrap: boolean;
  collapsed: boolean;
  /** What the items docked so far leave, or have added. */
  begin: number;
  /**
   * Together with begin it encloses the room in use. Docking inwards brings the two closer,
   * docking outwards moves them apart, and begin then goes below zero.
   */
  end: number;
  /**
   * The distance from begin to end before docking. It is the body's size when the owner grows, and
   * it tells whether items have taken any room when it does not.
   */
  initialSize: number;
  /** What the items lack most that span the axis, when the owner grows to hold them. */
  missing: number;
  /** Items that lie over the owner's frame. */
  ignoreFrameBegin: DockedEntry | null;
  ignoreFrameEnd: DockedEntry | null;
  /**
   * Sum of what is docked outwards at the end, without overlays. finishConstraints uses it as
   * bottom margin of the body when the body's height is not managed.
   */
  dockedPixelsEnd: number;
  /** The owner's size, when this axis decides it. */
  ownerSize: number;
  /** From docked positions to positions in the owner. */
  delta: number;
}

const sides: readonly Side[] = ['top', 'right', 'bottom', 'left'];
const noBorderClassesSides = Object.fromEntries(
  sides.map((side) => [side, `w-docked-noborder-${side}`]),
) as Record<Side, string>;
const borderWidthProps = Object.fromEntries(sides.map((side) => [side, `border-${side}-width`]));

/**
 * Reads shrinkWrapDock as bits: 1 lets the height grow, 2 the width, and true means both, so 3.
 * Anything that is no number counts as 0.
 */
const bitsOf = (value: unknown) => (value === true ? 3 : Number(value) || 0);

/** Puts items along the edges of a component and gives its body the rest, or grows to hold them all. */
export class Dock extends ComponentLayout {
  static {
    define(this, 'Dova.layout.component.Dock', {
      alias: 'layout.dock',
      alternateClassName: 'Dova.layout.component.AbstractDock',
      type: 'dock',
      initializedBorders: -1,
      horizontalCollapsePolicy: { width: true, x: true },
      verticalCollapsePolicy: { height: true, y: true },
      noBorderClasses: sides.map((side) => noBorderClassesSides[side]),
      noBorderClassesSides,
      borderWidthProps,
      _itemCls: 'w-docked',
      borderCollapseMap: {},
    });
  }

  /**
   * These fields are only declared, because real class fields would start each instance with
   * undefined and so cover the defaults given to define.
   */
  declare owner: Panel & LaidOut;
  /**
   * The generation of the docked items for which borders were last handled. The start value of -1
   * also differs from undefined, so an owner without docked items gets its first pass too.
   */
  declare initializedBorders: number;
  declare _itemCls: string;
  /**
   * Result of the last border pass, kept so that the next one can take back the classes and styles
   * it set.
   */
  declare borderItems?: ReturnType<typeof itemsAtEdges<Docked>>;
  declare borderCollapseMap: Record<string, any>;
  /**
   * The display style last written to the body, so that the style is touched only when it changes.
   */
  declare lastBodyDisplay?: string;
  /** Whether the body is as wide as the owner without being told. */
  declare private bodyFills?: boolean;
  declare horizontalCollapsePolicy: Record<string, boolean>;
  declare verticalCollapsePolicy: Record<string, boolean>;
  /**
   * Undefined before the first run, false while expanded, otherwise the side. Undefined keeps a
   * panel that starts out collapsed from being treated as one that is just collapsing.
   */
  declare lastCollapsedState?: Side | false;

  override isItemBoxParent(): boolean {
    return true;
  }

  override isItemShrinkWrap(): boolean {
    return true;
  }

  // ---- Docked items

  /** Docked items: in the order in which they are rendered or placed, or unsorted; all, or those on one side of the body. */
  getDockedItems(order: 'render' | 'visual' | false = 'render', beforeBody?: boolean): Docked[] {
    const { owner } = this;
    // Filtering makes a new array, so the sort further down does not reorder the owner's own list.
    const items: Docked[] = (owner.dockedItems?.items ?? []).filter(
      (item: Docked) =>
        (order !== 'visual' || item.rendered) &&
        (beforeBody === undefined || beforeBody === isInFront(item.dock)),
    );
    if (!order || items.length < 2) {
      return items;
    }
    const { dockOrder } = owner;
    return items.sort((a, b) => {
      const [placeA, placeB] = [dockOrder[a.dock], dockOrder[b.dock]];
      // For rendering, sides whose places are opposite numbers, such as -1 and 1, are ordered by
      // place alone and weights are not asked. This keeps what goes before the body ahead of what
      // goes behind it.
      if (order === 'render' && placeA !== placeB && placeA + placeB === 0) {
        return placeA - placeB;
      }
      const [weightA, weightB] = [this.getItemWeight(a, order), this.getItemWeight(b, order)];
      // Without a weight on both sides the items count as equal, and the stable sort leaves them
      // in the order in which they were added.
      return weightA === undefined || weightB === undefined ? 0 : weightA - weightB;
    });
  }

  /** An item's weight in an order; one of 0, or none for the order, leaves it to the dock's default. */
  getItemWeight(item: Docked, order: string): number | undefined {
    // A weight is either one value for all orders or an object with one value for each order.
    const inOrder = (weight: any) => (weight && typeof weight === 'object' ? weight[order] : weight);
    return inOrder(item.weight) || inOrder(this.owner.defaultDockWeights?.[item.dock]) || undefined;
  }

  override getLayoutItems(): Docked[] {
    const { owner } = this;
    // A collapsed owner chooses its own items, and neither the visual order nor the hidden flag is
    // applied to them here.
    return owner.getCollapsed?.()
      ? owner.getCollapsedDockedItems()
      : this.getDockedItems('visual').filter((item) => !item.hidden);
  }

  override getItemSizePolicy({ dock, stretch }: Docked, ownerSizeModel?: SizeModelPair): SizePolicy {
    if (stretch === false) {
      return dockPolicies.nostretch;
    }
    const beside = isBeside(dock);
    const policies = dockPolicies[beside ? 'vert' : 'horz'];
    // An item beside the body spans the height, so bit 1 counts for it; one above or below spans
    // the width and needs bit 2. Only when the owner also wraps its content on that axis does the
    // item keep its natural size at first, so that dockChild can learn how much room it lacks.
    if (bitsOf(this.owner.shrinkWrapDock) & (beside ? 1 : 2)) {
      const { width, height } = ownerSizeModel ?? this.owner.getSizeModel();
      if ((beside ? height : width).shrinkWrap) {
        return policies.shrinkWrap;
      }
    }
    return policies.stretch;
  }

  getDockCls(dock: Side): string {
    return `docked-${dock}`;
  }

  override configureItem(item: Docked): void {
    super.configureItem(item);
    item.addCls(this._itemCls);
    if (!item.ignoreBorderManagement) {
      item.addClsWithUI(this.getDockCls(item.dock));
    }
  }

  /**
   * Takes back what configureItem has added. The element leaves the document only if the item
   * lives on, since one that is being destroyed is left to its own clean-up.
   */
  override afterRemove(item: Docked): void {
    super.afterRemove(item);
    item.removeCls(this._itemCls);
    if (!item.ignoreBorderManagement) {
      item.removeClsWithUI(this.getDockCls(item.dock));
    }
    if (!item.destroying && item.rendered) {
      item.el.dom.remove();
    }
  }

  // ---- Rendering

  override getRenderTarget(): DovaElement {
    return this.owner.bodyWrap;
  }

  override finishRender(): void {
    this.finishRenderItems(this.getRenderTarget(), this.getDockedItems());
  }

  override renderChildren(): void {
    this.renderItems(this.getDockedItems(), this.getRenderTarget());
    // Only rendered items are looked at.
    this.handleItemBorders();
  }

  /** Renders items around the body, in an order that reads and tabs from the top left. */
  override renderItems(items: readonly Docked[], target: RenderTarget): void {
    if (!items.length) {
      return;
    }
    const { owner } = this;
    const wrap = getDom(target);
    // The elements of the items themselves are left out when counting, so the base index is the
    // same whether or not some of them are already in place.
    const own = new Set(items.map((item) => item.rendered && this.getItemLayoutEl(item)));
    const indexIn = (parent: Node, child: ChildNode) =>
      [...parent.childNodes].filter((node) => !own.has(node)).indexOf(child);
    // Each parent element has its own count. In the wrap, positions are counted from the body; in
    // the owner's element, from the wrap.
    const places = {
      wrap: { target, base: indexIn(wrap, owner.body.dom), count: 0 },
      el: { target: owner.el, base: wrap === owner.el.dom ? 0 : indexIn(owner.el.dom, wrap), count: 0 },
    };
    for (const item of items) {
      const place = places[item.dockToEl ? 'el' : 'wrap'];
      const isBehind = item.dock === 'right' || item.dock === 'bottom';
      // Items at the right or bottom go one further, to step over the body. With the body at 0 and
      // items at top, left and bottom, the positions are 0, 1 and 3, which leaves 2 for the body.
      const position = place.base + place.count++ + (isBehind ? 1 : 0);
      if (!item.rendered) {
        this.renderItem(item, place.target, position);
      } else if (!this.isValidParent(item, place.target, position)) {
        this.moveItem(item, place.target, position);
      }
    }
  }

  /** Lets no two borders meet. Themes put their own way in its place. */
  handleItemBorders(): void {
    const { owner } = this;
    const { dockedItems, border, manageBodyBorders, bodyBorder, collapsed, collapseMode } = owner;
    // Nothing is done while the docked items are of the same generation, when the panel has a
    // border and neither body option asks for work, or when it is collapsed to its mini form.
    if (
      this.initializedBorders === dockedItems?.generation ||
      (border && !manageBodyBorders && bodyBorder !== false) ||
      (collapsed && collapseMode === 'mini')
    ) {
      return;
    }
    this.initializedBorders = dockedItems?.generation;
    const items = this.getLayoutItems().filter((item) => !item.ignoreBorderManagement);
    const edges = itemsAtEdges(items);
    const former = this.borderItems;
    for (const side of sides) {
      const { items: atEdge, satisfied } = edges[side];
      if (manageBodyBorders) {
        // The style is also written for a side that was satisfied before and no longer is, as the
        // old 1px would otherwise stay.
        if (satisfied || former?.[side].satisfied) {
          owner.setBodyStyle(borderWidthProps[side], satisfied ? '1px' : '');
        }
        continue;
      }
      const cls = noBorderClassesSides[side];
      // The class goes from all former items first and then onto the present ones, so an item that
      // has left the edge loses it and one that is still there keeps it.
      for (const item of former?.[side].items ?? []) {
        if (!item.destroyed && !item.ignoreBorderManagement) {
          item.removeCls(cls);
        }
      }
      for (const item of atEdge) {
        item.addCls(cls);
      }
      // An explicit bodyBorder of false takes the border away on all sides. If the option is null
      // or undefined, the border goes only where the side is not satisfied; with any other value
      // it stays.
      const hasNone = bodyBorder === false || (!satisfied && bodyBorder == null);
      owner[hasNone ? 'addBodyCls' : 'removeBodyCls'](cls);
    }
    this.borderItems = edges;
  }

  /** Classes that take away the borders of a panel's outer edges, by a mask of edges: 8 top, 4 right, 2 bottom, 1 left. */
  getBorderCollapseTable(): (string | 0)[] {
    const { baseCls, ui } = this.owner;
    const map: Record<string, Record<string, (string | 0)[]>> = this.borderCollapseMap;
    map[baseCls] ??= {};
    const tables = map[baseCls] as Record<string, (string | 0)[]>;
    // Built once for each pair of baseCls and ui. Shifting 8 by the letter's index gives its bit,
    // so mask 9 (8 and 1) keeps t and l and ends in "tl". Mask 0 has no edges and holds 0 in place
    // of a class.
    tables[ui] ??= Array.from({ length: 16 }, (_, mask) => {
      const letters = [...'trbl'].filter((_letter, index) => mask & (8 >> index)).join('');
      return mask ? `${baseCls}-${ui}-outer-border-${letters}` : 0;
    });
    return tables[ui];
  }

  // ---- A run

  override beforeLayoutCycle(ownerContext: DockEntry): void {
    const { owner } = this;
    if (owner.collapsed) {
      // A vertically collapsed owner takes its height from its header, so the height model becomes
      // shrinkWrap and only the width is left to measure; a horizontal collapse is the reverse.
      if (owner.collapsedVertical()) {
        ownerContext.collapsedVert = true;
        ownerContext.measureDimensions = 1;
        ownerContext.heightModel = SizeModel.shrinkWrap;
      } else {
        ownerContext.collapsedHorz = true;
        ownerContext.measureDimensions = 2;
        ownerContext.widthModel = SizeModel.shrinkWrap;
      }
    }
    // Must follow the changes above, because a collapsed axis counts as shrink-wrapping here as
    // well.
    const bits = bitsOf(owner.shrinkWrapDock);
    ownerContext.shrinkWrapDockHeight = !!(bits & 1) && ownerContext.heightModel.shrinkWrap;
    ownerContext.shrinkWrapDockWidth = !!(bits & 2) && ownerContext.widthModel.shrinkWrap;
  }

  override beginLayout(ownerContext: DockEntry): void {
    const { owner, lastCollapsedState } = this;
    const collapsed = owner.getCollapsed?.() ?? false;
    // Compares with the state of the previous run. Going from false to a side is collapsing (1),
    // going from a side to false is expanding (2).
    if (lastCollapsedState !== undefined && collapsed !== lastCollapsedState) {
      if (collapsed) {
        ownerContext.isCollapsingOrExpanding = 1;
        owner.addClsWithUI(owner.collapsedCls);
      } else {
        ownerContext.isCollapsingOrExpanding = 2;
        owner.removeClsWithUI(owner.collapsedCls);
        // The layout's own field is overwritten just below, so the former side is kept here for
        // getAnimatePolicy.
        ownerContext.lastCollapsedState = lastCollapsedState;
      }
    }
    this.lastCollapsedState = collapsed;
    super.beginLayout(ownerContext);
    ownerContext.dockedItems = this.getLayoutItems()
      .filter((item) => item.rendered)
      .map((item) => {
        const entry = ownerContext.context.getCmp(item) as DockedEntry;
        const { top, right, bottom, left } = parseBox(item.offsets);
        entry.dockedAt = { x: 0, y: 0 };
        entry.offsets = { top, right, bottom, left, width: left + right, height: top + bottom };
        entry.horizontal = isStacked(item.dock);
        return entry;
      });
    ownerContext.bodyContext = ownerContext.getEl('body')!;
  }

  override beginLayoutCycle(ownerContext: DockEntry, firstCycle?: boolean): void {
    const { owner, lastHeightModel } = this;
    const { widthModel, heightModel, collapsedVert, collapsedHorz } = ownerContext;
    super.beginLayoutCycle(ownerContext, firstCycle);
    // Items are moved to the left edge only in the first cycle of a run; later cycles leave them
    // where they are.
    for (const entry of firstCycle ? ownerContext.dockedItems : []) {
      entry.moveToLeftEdge();
    }
    const { body } = owner;
    if (widthModel.natural !== !!this.bodyFills) {
      this.bodyFills = widthModel.natural;
      body.toggleCls('w-panel-body-fill', widthModel.natural);
    }
    if (owner.manageHeight === false) {
      if (this.lastBodyDisplay !== 'inline-block') {
        this.lastBodyDisplay = 'inline-block';
        body.setStyle('display', 'inline-block');
      }
      // While the height wrapped its content, finishConstraints gave the body a bottom margin. A
      // height that is set from outside must not keep it.
      if (lastHeightModel?.shrinkWrap && !heightModel.shrinkWrap) {
        body.setStyle('margin-bottom', '');
      }
    } else if (this.lastBodyDisplay) {
      this.lastBodyDisplay = '';
      body.setStyle('display', '');
    }
    // The contents of a collapsed body take no room, so this size is known to be 0 and need not be
    // measured.
    if (collapsedVert) {
      ownerContext.setContentHeight(0);
    }
    if (collapsedHorz) {
      ownerContext.setContentWidth(0);
    }
  }

  override calculate(ownerContext: DockEntry): void {
    const { dockedItems, widthModel, heightModel, collapsedHorz, collapsedVert } = ownerContext;
    const measured = this.measureAutoDimensions(ownerContext, ownerContext.measureDimensions);
    ownerContext.frameBorder = ownerContext.getBorderInfo();
    ownerContext.framePadding = ownerContext.getPaddingInfo();
    const horz = this.createAxis(
      ownerContext,
      measured.contentWidth,
      widthModel,
      horizontalAxis,
      !!collapsedHorz,
    );
    const vert = this.createAxis(
      ownerContext,
      measured.contentHeight,
      heightModel,
      verticalAxis,
      !!collapsedVert,
    );
    // Both axes see every item in one pass, but each picks its own end of the list, depending on
    // whether it grows. With three items, a growing axis takes them as 2, 1, 0 and a fixed one as
    // 0, 1, 2.
    dockedItems.forEach((_item, index) => {
      const backward = dockedItems.length - 1 - index;
      this.dockChild(ownerContext, horz, backward, index);
      this.dockChild(ownerContext, vert, backward, index);
    });
    // Both axes are finished before either answer is looked at, so that the body gets the size
    // that is known even if the other is not.
    const isHorzDone = this.finishAxis(ownerContext, horz);
    const isVertDone = this.finishAxis(ownerContext, vert);
    ownerContext.state.horzDone = isHorzDone && horz;
    ownerContext.state.vertDone = isVertDone && vert;
    if (isHorzDone && isVertDone && this.finishConstraints(ownerContext, horz, vert)) {
      this.finishPositions(ownerContext, horz, vert);
    } else {
      this.done = false;
      // The owner may need one of the sizes to tell the other.
      if (isHorzDone && !isVertDone && horz.shrinkWrap) {
        ownerContext.setWidth(this.limit(horz).size);
      }
    }
  }

  /** The room of an axis before anything is docked: from the content outwards, or from the frame inwards. */
  createAxis(
    ownerContext: DockEntry,
    contentSize: number,
    { shrinkWrap }: SizeModel,
    names: AxisNames,
    collapsed: boolean,
  ): Axis {
    const { dockBegin, dockEnd, size } = names;
    const { frameBorder, framePadding, bodyContext } = ownerContext;
    // Three cases. A fixed width of 400 with border 1 and padding 5 on each side runs from 6 to
    // 394. A growing axis runs from 0 to the content plus the body's border. A collapsed one stays
    // at 0 to 0. A size of NaN carries on through all sums until finishAxis finds it.
    let [begin, end] = [0, 0];
    if (!shrinkWrap) {
      begin = frameBorder[dockBegin] + framePadding[dockBegin];
      end = ownerContext.getProp(size) - frameBorder[dockEnd] - framePadding[dockEnd];
    } else if (!collapsed) {
      end = contentSize + bodyContext.getBorderInfo()[size];
    }
    return {
      ...names,
      shrinkWrap,
      collapsed,
      begin,
      end,
      initialSize: end - begin,
      missing: 0,
      ignoreFrameBegin: null,
      ignoreFrameEnd: null,
      dockedPixelsEnd: 0,
      ownerSize: Number.NaN,
      delta: 0,
    };
  }

  /** Places one item along an axis: the innermost first when the owner grows, else the outermost. */
  dockChild(ownerContext: DockEntry, axis: Axis, backward: number, forward: number): void {
    // The list starts with the outermost item, which must come first when room is taken from the
    // frame and last when it is added around the content.
    const entry = ownerContext.dockedItems[axis.shrinkWrap ? backward : forward]!;
    const { dock, ignoreParentFrame } = entry.target;
    if (ignoreParentFrame && ownerContext.isCollapsingOrExpanding) {
      entry.clearMarginCache();
    }
    let position = 0;
    if (dock === axis.dockBegin) {
      position = axis.shrinkWrap
        ? this.dockOutwardBegin(ownerContext, entry, axis)
        : this.dockInwardBegin(ownerContext, entry, axis);
    } else if (dock === axis.dockEnd) {
      position = axis.shrinkWrap
        ? this.dockOutwardEnd(ownerContext, entry, axis)
        : this.dockInwardEnd(ownerContext, entry, axis);
    } else if (ownerContext[axis.shrinkWrapDock]) {
      const { frameBorder, framePadding } = ownerContext;
      const { begin, end } = axis;
      // Once it is stretched, that says nothing of what it needs.
      const own = entry.ownSize?.across ?? entry.getProp(axis.size);
      const size = own + entry.getMarginInfo()[axis.size];
      const frame = frameBorder[axis.size] + (axis.collapsed ? 0 : framePadding[axis.size]);
      // Keeps the greatest shortage. An item of 150 across a span from -30 to 100 lacks 20; one
      // that lies on the frame has the frame as extra room. NaN wins in Math.max, so an unknown
      // item size leaves the whole axis unfinished.
      axis.missing = Math.max(axis.missing, size - (end - begin) - (ignoreParentFrame ? frame : 0));
      // Holds only what is docked further inside, as the items further out have not yet been
      // added. invalidateAxes stretches the item to this span.
      entry.span = { begin, end };
      position = begin;
      if (ignoreParentFrame && entry.target.stretch !== false) {
        // The item lies on the frame.
        position -= frameBorder[axis.dockBegin] + framePadding[axis.dockBegin];
      }
    } else {
      position = this.dockStretch(ownerContext, entry, axis);
    }
    entry.dockedAt[axis.pos] = position;
  }

  private outerSizeOf(entry: DockedEntry, { size }: AxisNames): number {
    return entry.getProp(size) + entry.getMarginInfo()[size];
  }

  dockInwardBegin({ frameBorder, framePadding }: DockEntry, entry: DockedEntry, axis: Axis): number {
    const { overlay, ignoreParentFrame } = entry.target;
    const { dockBegin } = axis;
    let position = axis.begin;
    if (ignoreParentFrame) {
      axis.ignoreFrameBegin = entry;
      position -= frameBorder[dockBegin] + framePadding[dockBegin];
    }
    if (!overlay) {
      // Leaves out the border, since the item covers it, while the padding stays between item and
      // body. With border 1, padding 5 and an item of 30, the item lies at 0 and begin moves from
      // 6 to 35.
      axis.begin += this.outerSizeOf(entry, axis) - (ignoreParentFrame ? frameBorder[dockBegin] : 0);
    }
    return position;
  }

  dockInwardEnd({ frameBorder, framePadding }: DockEntry, entry: DockedEntry, axis: Axis): number {
    const { overlay, ignoreParentFrame } = entry.target;
    const { dockEnd } = axis;
    let position = axis.end - this.outerSizeOf(entry, axis);
    if (!overlay) {
      axis.end = position;
    }
    if (ignoreParentFrame) {
      axis.ignoreFrameEnd = entry;
      position += frameBorder[dockEnd] + framePadding[dockEnd];
      // The counterpart of the begin side: in an owner of 400 with border 1 and padding 5, an item
      // of 30 lies at 370 and end becomes 365, which keeps the padding of 5 before it.
      axis.end += frameBorder[dockEnd];
    }
    return position;
  }

  dockOutwardBegin(_ownerContext: DockEntry, entry: DockedEntry, axis: Axis): number {
    const { overlay, ignoreParentFrame } = entry.target;
    // Goes below zero, as the content starts at 0: an item of 30 lies at -30, and the next one of
    // 20 further out at -50. An overlay gets such a position too but does not move begin.
    const position = axis.begin - this.outerSizeOf(entry, axis);
    if (!overlay) {
      axis.begin = position;
    }
    if (axis.collapsed) {
      // What remains of a collapsed owner is this item, so it stands for both ends and finishAxis
      // adds no frame around it.
      axis.ignoreFrameBegin = entry;
      axis.ignoreFrameEnd = entry;
    } else if (ignoreParentFrame) {
      axis.ignoreFrameBegin = entry;
    }
    return position;
  }

  dockOutwardEnd(_ownerContext: DockEntry, entry: DockedEntry, axis: Axis): number {
    const { overlay, ignoreParentFrame } = entry.target;
    const position = axis.end;
    if (!overlay) {
      const size = this.outerSizeOf(entry, axis);
      axis.end += size;
      axis.dockedPixelsEnd += size;
    }
    if (axis.collapsed) {
      axis.ignoreFrameBegin = entry;
      axis.ignoreFrameEnd = entry;
    } else if (ignoreParentFrame) {
      axis.ignoreFrameEnd = entry;
    }
    return position;
  }

  /** Lets an item span the axis, but for its offsets. */
  dockStretch({ frameBorder, framePadding }: DockEntry, entry: DockedEntry, axis: Axis): number {
    const { stretch, ignoreParentFrame } = entry.target;
    const { dockBegin, dockEnd, size } = axis;
    let position = axis.begin + entry.offsets[dockBegin];
    if (stretch !== false) {
      // From 0 to 400 with offsets of 5 on both ends, the item starts at 5 and is 390 long, less
      // its margins. On the frame it starts earlier by the begin frame and gains the frame of both
      // ends.
      let length = axis.end - position - entry.offsets[dockEnd];
      if (ignoreParentFrame) {
        position -= framePadding[dockBegin] + frameBorder[dockBegin];
        length += framePadding[size] + frameBorder[size];
      }
      entry[axis.setSize](length - entry.getMarginInfo()[size]);
    }
    return position;
  }

  /** Sizes and places the body on one axis. Answers whether everything for it was known. */
  finishAxis(ownerContext: DockEntry, axis: Axis): boolean {
    // An item that spans the axis has no known size yet, so the owner's size cannot be told.
    if (Number.isNaN(axis.missing)) {
      return false;
    }
    const { begin, collapsed, dockBegin, dockEnd, shrinkWrap, pos } = axis;
    const { bodyContext, frameBorder: border, framePadding: padding } = ownerContext;
    const { manageHeight } = this.owner;
    let size = axis.end - begin;
    let bodySize = size;
    let bodyPosition: number;
    // Growing example with border 1, padding 5, a body of 100 and an item of 30 at the begin: the
    // axis runs from -30 to 100, delta is 35, the item is set at 5, the body at 30, and the owner
    // becomes 130 + 10 + 2 = 142.
    if (shrinkWrap) {
      const beginPadding = collapsed ? 0 : padding[dockBegin];
      bodySize = axis.initialSize;
      bodyPosition = -begin;
      axis.delta = bodyPosition + beginPadding;
      size += collapsed ? 0 : padding[axis.size];
      // An item on the frame takes the place of the border there, so the border is not added to
      // the owner. The item moves out by the padding and, through delta, by the border.
      if (axis.ignoreFrameBegin) {
        axis.delta -= border[dockBegin];
        bodyPosition -= border[dockBegin];
        axis.ignoreFrameBegin.dockedAt[pos] -= beginPadding;
      } else {
        size += border[dockBegin];
      }
      if (axis.ignoreFrameEnd) {
        if (!collapsed) {
          axis.ignoreFrameEnd.dockedAt[pos] += padding[dockEnd];
        }
      } else {
        size += border[dockEnd];
      }
      axis.ownerSize = size;
    } else {
      axis.delta = -border[dockBegin];
      bodyPosition = begin - padding[dockBegin] - border[dockBegin];
    }
    if (Number.isNaN(size) || Number.isNaN(bodySize)) {
      return false;
    }
    const isManaged = manageHeight !== false;
    // Written, the width that the document has found would hold that.
    const isFilled = axis.horizontal && !!this.bodyFills && bodySize === axis.initialSize;
    // Docked items can need more than the owner has, which would make the rest negative; the body
    // then gets 0.
    bodyContext[axis.setSize](Math.max(0, bodySize), axis.horizontal ? !isFilled : isManaged);
    // A body whose height is not managed is moved by its margin in place of a position, on both
    // axes.
    bodyContext.setProp(isManaged ? pos : axis.marginBegin, bodyPosition);
    return true;
  }

  /** Sizes an owner that wraps its content. Answers false when its limits make it start anew with other models. */
  finishConstraints(ownerContext: DockEntry, horz: Axis, vert: Axis): boolean {
    const { owner } = this;
    const width = horz.shrinkWrap ? this.limit(horz) : null;
    const height = vert.shrinkWrap ? this.limit(vert) : null;
    let isHeightWritten = true;
    if (width?.model === SizeModel.constrainedDock) {
      owner.dockConstrainedWidth = width.size;
    }
    if (height?.model === SizeModel.constrainedDock) {
      owner.dockConstrainedHeight = height.size;
    } else if (height && !height.model && !vert.collapsed && owner.manageHeight === false) {
      isHeightWritten = false;
      ownerContext.bodyContext.setProp('margin-bottom', vert.dockedPixelsEnd);
    }
    // If a model is marked as calculatedFromShrinkWrap, the limits do not start the run anew, and
    // the limited size is simply set below.
    const isLaterSized =
      ownerContext.widthModel.calculatedFromShrinkWrap || ownerContext.heightModel.calculatedFromShrinkWrap;
    if ((width?.model || height?.model) && !isLaterSized) {
      // Texts wrap anew within another width.
      const heightLater = width?.model && (width.model.constrainedMax || !height?.model?.constrainedDock);
      ownerContext.invalidate({
        widthModel: width?.model ?? undefined,
        heightModel: heightLater ? undefined : (height?.model ?? undefined),
      });
      return false;
    }
    this.invalidateAxes(ownerContext, horz, vert);
    if (width) {
      ownerContext.setWidth(width.size);
      ownerContext.widthModel = width.model ?? ownerContext.widthModel;
    }
    if (height) {
      ownerContext.setHeight(height.size, isHeightWritten);
      ownerContext.heightModel = height.model ?? ownerContext.heightModel;
    }
    return true;
  }

  /** The owner's size on an axis, and who has changed it. */
  private limit(axis: Axis): { size: number; model: SizeModel | null } {
    const { owner } = this;
    // An owner of 142 that lacks 20 wants 162. With a maximum of 150 it gets 150 as
    // constrainedMax, without one 162 as constrainedDock. The maximum is tested first, so it wins
    // over a greater minimum.
    const size = axis.ownerSize + axis.missing;
    const max = owner[axis.maxSize] ?? Number.POSITIVE_INFINITY;
    // A collapsed owner may be smaller than its minimum, which is meant for the expanded one.
    const min = axis.collapsed ? 0 : (owner[axis.minSize] ?? 0);
    if (size > max) {
      return { size: max, model: SizeModel.constrainedMax };
    }
    if (size < min) {
      return { size: min, model: SizeModel.constrainedMin };
    }
    return { size, model: axis.missing ? (SizeModel.constrainedDock as SizeModel) : null };
  }

  /** Stretches the items that the owner has grown for, now that its size is found. */
  invalidateAxes(ownerContext: DockEntry, horz: Axis, vert: Axis): void {
    for (const axis of [horz, vert]) {
      // Where something is missing the owner's size is not final, and the spans noted so far are
      // too small.
      if (!ownerContext[axis.shrinkWrapDock] || axis.missing) {
        continue;
      }
      for (const entry of ownerContext.dockedItems) {
        if (entry.horizontal !== axis.horizontal || entry.target.stretch === false) {
          continue;
        }
        const { begin, end } = entry.span;
        const room = end - begin;
        // Size and model are read before the entry is invalidated, because the hook for that
        // changes the model. dockChild later goes by the size noted here instead of the stretched
        // one.
        const across: number = entry.props[axis.size];
        const model = entry[axis.sizeModel];
        const options: StretchOptions = {
          before: this.beforeInvalidateShrinkWrapDock,
          after: this.afterInvalidateShrinkWrapDock,
          axis: { ...axis, begin, end },
          ownerContext,
          layout: this,
        };
        // An item with ownSize was invalidated before, so it is only stretched and placed again. A
        // second invalidation on each pass would keep the run from ending.
        if (entry.ownSize) {
          this.afterInvalidateShrinkWrapDock(entry, options);
        } else if (across !== room - entry.getMarginInfo()[axis.size]) {
          entry.invalidate(options);
          entry.ownSize = { along: room, across, model };
        }
      }
    }
  }

  beforeInvalidateShrinkWrapDock(entry: DockedEntry, { axis }: StretchOptions): void {
    // An item held at its minimum keeps that model, and the step afterwards then leaves it
    // unstretched.
    if (!entry[axis.sizeModel].constrainedMin) {
      entry[axis.sizeModel] = SizeModel.calculated;
    }
  }

  afterInvalidateShrinkWrapDock(entry: DockedEntry, { axis, ownerContext, layout }: StretchOptions): void {
    if (entry[axis.sizeModel].calculated) {
      // Sets the size as well as the position, and adds delta because the axis positions do not
      // yet count from the owner.
      entry.dockedAt[axis.pos] = layout.dockStretch(ownerContext, entry, axis);
      entry.setProp(axis.pos, axis.delta + entry.dockedAt[axis.pos]);
    }
  }

  /** Lets an owner that is as high as the items beside its body grow when texts in there have wrapped since. */
  override settle(ownerContext: DockEntry): boolean {
    const { owner } = this;
    if (ownerContext.heightModel.constrainedDock) {
      const { scrollHeight, clientHeight } = owner.body.dom;
      const former = owner.dockConstrainedHeight!;
      const height = former + scrollHeight - clientHeight;
      const wanted = Math.min(height, owner.maxHeight ?? Number.POSITIVE_INFINITY);
      // The height can only grow here. From 200, with contents of 230 in a client height of 200,
      // it wants 230, or 220 if that is the maximum. mayLookAgain has the last word, which bounds
      // the repeats.
      if (wanted > former && ownerContext.mayLookAgain()) {
        owner.dockConstrainedHeight = wanted;
        ownerContext.invalidate();
        return true;
      }
    }
    return super.settle(ownerContext);
  }

  /**
   * Needs the finished axes, as finishAxis sets delta and still corrects dockedAt for items on the
   * frame.
   */
  finishPositions({ dockedItems }: DockEntry, horz: Axis, vert: Axis): void {
    for (const entry of dockedItems) {
      entry.setProp('x', horz.delta + entry.dockedAt.x);
      entry.setProp('y', vert.delta + entry.dockedAt.y);
    }
  }

  override finishedLayout(ownerContext: DockEntry): void {
    super.finishedLayout(ownerContext);
    const { isCollapsingOrExpanding, animatePolicy } = ownerContext;
    // With an animation policy this step is left out; without one, the owner is told at once that
    // it has collapsed or expanded.
    if (!animatePolicy) {
      if (isCollapsingOrExpanding === 1) {
        this.owner.afterCollapse(false);
      } else if (isCollapsingOrExpanding === 2) {
        this.owner.afterExpand(false);
      }
    }
  }

  override measureContentWidth(ownerContext: DockEntry): number {
    return this.measureBody(ownerContext, 'width');
  }

  override measureContentHeight(ownerContext: DockEntry): number {
    return this.measureBody(ownerContext, 'height');
  }

  /**
   * Answers the content size without the body's border, which createAxis adds again.
   */
  private measureBody(ownerContext: DockEntry, name: 'width' | 'height'): number {
    const { owner, lastComponentSize } = this;
    const { bodyContext } = ownerContext;
    // Nobody arranges what is in a collapsed panel, so that keeps its size.
    return owner.collapsed && lastComponentSize
      ? lastComponentSize[name] - ownerContext.getFrameInfo()[name]
      : measure(bodyContext.el, name) - bodyContext.getBorderInfo()[name];
  }

  // ---- Animated collapsing

  override getAnimatePolicy({
    isCollapsingOrExpanding,
    lastCollapsedState,
  }: DockEntry): Record<string, boolean> | undefined {
    // beginLayout has already stored the new side when collapsing. When expanding, that field is
    // false, and the side comes from what the run has noted.
    const direction = isCollapsingOrExpanding === 1 ? this.lastCollapsedState : lastCollapsedState;
    if (!isCollapsingOrExpanding || !direction || !this.owner.animCollapse) {
      return undefined;
    }
    return isBeside(direction) ? this.horizontalCollapsePolicy : this.verticalCollapsePolicy;
  }

  /**
   * Puts back the look from before the change, and redoLayout reverses each step. Collapsing
   * concerns the owner and its entries as a whole, expanding only the body's entry, so both
   * methods must keep the same split.
   */
  override undoLayout(ownerContext: DockEntry): void {
    const { owner } = this;
    if (ownerContext.isCollapsingOrExpanding === 1) {
      owner.reExpander?.el?.hide();
      owner.removeClsWithUI(owner.collapsedCls);
      ownerContext.undo(true);
    } else if (ownerContext.isCollapsingOrExpanding === 2) {
      owner.addClsWithUI(owner.collapsedCls);
      ownerContext.bodyContext.undo();
    }
  }

  override redoLayout(ownerContext: DockEntry): void {
    const { owner } = this;
    if (ownerContext.isCollapsingOrExpanding === 1) {
      owner.reExpander?.el?.show();
      owner.addClsWithUI(owner.collapsedCls);
      ownerContext.redo(true);
    } else if (ownerContext.isCollapsingOrExpanding === 2) {
      owner.removeClsWithUI(owner.collapsedCls);
      ownerContext.bodyContext.redo();
    }
  }
}
