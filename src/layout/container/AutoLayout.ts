/*
 * Works out the content size of a container whose items the document places inside two nested
 * wrappers, and serves as the base for layouts such as Anchor that size their items through
 * calculateItems. beginLayout gathers the element contexts and chooses the room for scroll bars to
 * start with, beginLayoutCycle copies that room into the state and styles the outer wrapper, and
 * calculate measures once items and width are settled. Bars are checked apart from this, in
 * calculateOverflow, which reports whether they changed. Their room lives in overflowAdjust on the
 * context, in the state for the cycle, and in lastOverflowAdjust for the next run.
 */
import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import type { DovaElement } from '../../dom/DovaElement';
import { unitizeBox } from '../../dom/elementStyles';
import { getScrollbarSize } from '../../dom/pageSize';
import type { ContextEntry } from '../ContextEntry';
import { measure } from '../measure';
import type { ContainerLayoutOptions } from '../types';
import { type ContainerEntry, ContainerLayout, type ContainerSize, noBars } from './ContainerLayout';

/** What the layout notes of its owner. */
export interface AutoEntry extends ContainerEntry {
  /**
   * overflowAdjust is filled by beginLayoutCycle, and the measuring methods read it without a
   * check, so they must not be called earlier.
   */
  state: {
    overflowAdjust: ContainerEntry['overflowAdjust'];
    /** Whether the items have their sizes, where the layout sets them. */
    calculatedItems?: unknown;
  };
  outerCtContext: ContextEntry;
  innerCtContext: ContextEntry;
  /** The element that scrolls, and how. */
  overflowContext: ContextEntry;
  /**
   * Unset until getOverflowXStyle first needs it; the vertical counterpart works the same way.
   */
  overflowXStyle?: string;
  overflowYStyle?: string;
}

/** Leaves the placing of the items to the document. */
export class AutoLayout extends ContainerLayout {
  static {
    define(this, 'Dova.layout.container.Auto', {
      alias: ['layout.auto', 'layout.autocontainer'],
      type: 'autocontainer',
      childEls: ['outerCt', 'innerCt'],
      reserveScrollbar: false,
      managePadding: true,
      manageOverflow: false,
      needsItemSize: false,
      setsItemSize: false,
      leavesItemsToDom: true,
      createsInnerCt: true,
      lastOverflowAdjust: noBars,
      outerCtCls: 'w-autocontainer-outerCt',
      innerCtCls: 'w-autocontainer-innerCt',
      // Both wrappers are tables, which alone grow with their content and keep margins inside.
      renderTpl: new XTemplate({
        // The data-ref values repeat the names in childEls. The presentation role of the inner
        // wrapper is left out when the component has html of its own.
        fn(this: any, out: string[], values: any) {
          const { $comp, ownerId, outerCtCls, innerCtCls } = values;
          out.push(
            markup`<div id="${ownerId}-outerCt" data-ref="outerCt" class="${outerCtCls}" role="presentation">`,
            markup`<div id="${ownerId}-innerCt" data-ref="innerCt" class="${innerCtCls}"`,
            $comp.html ? '>' : ' role="presentation">',
          );
          // Writes the body while both wrappers are still open; the line after closes the two at
          // once.
          this.renderBody(out, values);
          out.push('</div></div>');
        },
      }),
      chromeCellMeasureBug: false,
    });
  }

  declare outerCt: DovaElement;
  declare innerCt: DovaElement;
  declare reserveScrollbar: boolean;
  declare outerCtCls: string;
  declare innerCtCls: string;
  /** Styles of the wrappers as the last run has left them. */
  declare lastStyles?: Record<'width' | 'height' | 'tableLayout', string>;
  declare managePadding: boolean;
  /**
   * Turns on the check for scroll bars where both sizes come from outside. A container that
   * shrink-wraps on either axis is checked even without it.
   */
  declare manageOverflow: boolean;
  /** What scroll bars took in the last run. */
  declare lastOverflowAdjust: { width: number; height: number };

  /** Sizes the items, for layouts that do; answers whether that is done. */
  calculateItems?(ownerContext: AutoEntry, containerSize: ContainerSize): unknown;

  override getRenderData(): Record<string, any> {
    const { outerCtCls, innerCtCls } = this;
    return { ...super.getRenderData(), outerCtCls, innerCtCls };
  }

  private getContentPadding(): Component['padding'] {
    const { owner } = this;
    // The owner names the property that holds its padding. The cast serves the type alone; at run
    // time the name may be another one.
    return owner[owner.contentPaddingProperty as 'padding'];
  }

  override cacheElements(): void {
    super.cacheElements();
    const padding = this.getContentPadding();
    // Without a padding, or with zero, the style stays untouched, and getOuterPadding then counts
    // the target's padding instead.
    if (this.managePadding && padding) {
      // A padding of true counts as 5.
      this.innerCt.dom.style.padding = unitizeBox(padding === true ? 5 : padding);
    }
  }

  override doRenderBody(out: string[], values: any): void {
    // The two templates are optional; what they write stands before and after the items, inside
    // the inner wrapper.
    XTemplate.getTpl(this, 'beforeBodyTpl')?.applyOut(values, out as any);
    super.doRenderBody(out, values);
    XTemplate.getTpl(this, 'afterBodyTpl')?.applyOut(values, out as any);
  }

  override getRenderTarget(): DovaElement {
    return this.innerCt;
  }

  override getElementTarget(): DovaElement {
    return this.innerCt;
  }

  override getContentTarget(): DovaElement {
    return this.innerCt;
  }

  override initLayout(): void {
    const { owner } = this;
    const { width } = getScrollbarSize();
    // Assumes a vertical bar for the first run of a container that can scroll or reserves room.
    // Bars without a width need none of this, and an own value from an earlier run is not
    // overwritten.
    if (width && this.manageOverflow && !Object.hasOwn(this, 'lastOverflowAdjust')) {
      if (owner.getScrollable?.() || this.reserveScrollbar) {
        this.lastOverflowAdjust = { width, height: 0 };
      }
    }
    super.initLayout();
  }

  override beginLayout(ownerContext: AutoEntry): void {
    super.beginLayout(ownerContext);
    ownerContext.outerCtContext = ownerContext.getEl('outerCt', this)!;
    ownerContext.innerCtContext = ownerContext.getEl('innerCt', this)!;
    ownerContext.overflowContext = ownerContext.getEl(this.owner.getOverflowEl())!;
    // cacheElements puts the content padding on innerCt, so the context is pointed there to find
    // it.
    if (this.getContentPadding()) {
      ownerContext.paddingContext = ownerContext.innerCtContext;
    }
    const { widthModel, heightModel } = ownerContext;
    // Sizes that follow from the content begin without scroll bars, as these would stay in what owners make of them.
    if (this.reserveScrollbar || !(widthModel.shrinkWrap || heightModel.shrinkWrap)) {
      // If the last run ended with a bar of 17 and the bar is still needed, the run starts with
      // the right room at once.
      ownerContext.overflowAdjust = this.lastOverflowAdjust;
    }
    if (!widthModel.shrinkWrap) {
      // Read before any layout writes, which would have the document count its styles again.
      this.getOverflowXStyle(ownerContext);
    }
  }

  override beforeLayoutCycle(ownerContext: AutoEntry): void {
    const { owner } = this;
    owner.getInherited();
    const state = owner.inheritedStateInner!;
    const { shrinkWrap, fixed } = ownerContext.widthModel;
    // A fixed width writes false, a shrink-wrapped one true. For other widths the entry is removed
    // instead of set to false, so that the owner states nothing of its own. beginLayoutCycle
    // relies on this having run before.
    if (shrinkWrap || fixed) {
      state.inShrinkWrapTable = shrinkWrap;
    } else {
      delete state.inShrinkWrapTable;
    }
  }

  override beginLayoutCycle(ownerContext: AutoEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    const { state, widthModel, heightModel } = ownerContext;
    // A fixed table shares out width without regard to its content, so wide items cannot stretch
    // it. It is ruled out where the width follows from the content, here or in a shrink-wrapped
    // table around, and where the container may scroll sideways and the wrapper has to grow.
    const isFixedTable =
      !widthModel.shrinkWrap &&
      !this.owner.inheritedStateInner!.inShrinkWrapTable &&
      !/auto|scroll/.test(this.getOverflowXStyle(ownerContext));
    const styles = {
      width: widthModel.shrinkWrap ? '' : '100%',
      height: heightModel.shrinkWrap ? '' : '100%',
      tableLayout: isFixedTable ? 'fixed' : '',
    };
    const last = this.lastStyles;
    const { style } = this.outerCt.dom;
    for (const name of Object.keys(styles) as (keyof typeof styles)[]) {
      // Only differences from the last run are written, and a missing entry counts as empty. A
      // width that turns from given to shrink-wrapped therefore resets '100%' to an empty string.
      if (styles[name] !== (last?.[name] ?? '')) {
        style[name] = styles[name];
      }
    }
    this.lastStyles = styles;
    // getContainerSize takes this room off and the measuring methods add it back, so both have to
    // read the same value throughout a cycle.
    state.overflowAdjust = ownerContext.overflowAdjust;
  }

  override calculate(ownerContext: AutoEntry): void {
    const { state, widthModel } = ownerContext;
    const size = this.getContainerSize(ownerContext, true);
    // Once the items are done, the answer in the state keeps them from being sized again on later
    // calls. A layout without calculateItems counts as done at once.
    if (!state.calculatedItems) {
      state.calculatedItems = this.calculateItems ? this.calculateItems(ownerContext, size) : true;
    }
    // Texts wrap: what is measured depends on the width, or on the room for one.
    const isReady =
      state.calculatedItems &&
      ownerContext.hasDomProp('containerChildrenSizeDone') &&
      (widthModel.shrinkWrap ? this.owner.componentLayout.isRoomSettled(ownerContext) : size.gotWidth);
    // Clearing done keeps the layout unfinished, so nothing is measured from items that are still
    // changing.
    if (!isReady) {
      this.done = false;
      return;
    }
    this.calculateContentSize(ownerContext);
    // The height may still be missing here, as measuring needs only the width. The content size is
    // passed on, but the layout is not finished before both sizes are known.
    if (!size.gotAll) {
      this.done = false;
    }
  }

  override getContainerSize(ownerContext: AutoEntry, inDom?: boolean): ContainerSize {
    const size = super.getContainerSize(ownerContext, inDom);
    const { overflowAdjust } = ownerContext.state;
    if (overflowAdjust) {
      // A container 400 wide with a bar of 17 leaves 383 for the items.
      size.width -= overflowAdjust.width;
      size.height -= overflowAdjust.height;
    }
    return size;
  }

  calculateContentSize(ownerContext: AutoEntry): void {
    const { widthModel, heightModel, props } = ownerContext;
    ownerContext.noteMeasured(true);
    if (widthModel.shrinkWrap) {
      // Measured again in itself, the width would lack the room of a scroll bar that has come since.
      const width = props.contentWidth ?? this.measureContentWidth(ownerContext);
      if (!ownerContext.setContentWidth(width, true)) {
        this.done = false;
      }
    }
    // Unlike the width, the height is measured on each call, since it changes with the way texts
    // wrap.
    if (
      heightModel.shrinkWrap &&
      !ownerContext.setContentHeight(this.measureContentHeight(ownerContext), true)
    ) {
      this.done = false;
    }
  }

  /** Lays out once more when scroll bars come or go. */
  override calculateOverflow(ownerContext: AutoEntry): boolean {
    const { widthModel, heightModel } = ownerContext;
    const isFree = widthModel.shrinkWrap || heightModel.shrinkWrap;
    // Reserved room is not adjusted to the bars that show, and a container with given sizes is
    // checked only if the layout manages overflow. False means that nothing changed.
    if (this.reserveScrollbar || (!this.manageOverflow && !isFree)) {
      return false;
    }
    const [x, y] = [this.getOverflowXStyle(ownerContext), this.getOverflowYStyle(ownerContext)];
    const isChanged = this.adjustToBars(ownerContext, x, y);
    // Read after adjustToBars, so that the next run starts from the room that the check has left
    // on the context.
    this.lastOverflowAdjust = ownerContext.overflowAdjust;
    return isChanged;
  }

  /** Looks again at what was measured while the items around were still moving. */
  override settle(ownerContext: AutoEntry): boolean {
    if (ownerContext.isMeasureValid()) {
      return false;
    }
    const { widthModel, heightModel, props } = ownerContext;
    // Only axes that shrink-wrap can be outdated. mayLookAgain is asked last, and only when a
    // fresh measure differs from the published one.
    const isOutdated =
      (widthModel.shrinkWrap && this.measureContentWidth(ownerContext) !== props.contentWidth) ||
      (heightModel.shrinkWrap && this.measureContentHeight(ownerContext) !== props.contentHeight);
    if (!isOutdated || !ownerContext.mayLookAgain()) {
      return false;
    }
    // calculateContentSize reuses a contentWidth that it finds, so the old one has to go first or
    // the width would not be measured again.
    delete props.contentWidth;
    this.calculateContentSize(ownerContext);
    return true;
  }

  measureContentWidth(ownerContext: AutoEntry): number {
    const { overflowAdjust } = ownerContext.state;
    // The wrapper was laid out in the room beside the bars, so theirs is added back: a wrapper of
    // 300, padding of 10 and a bar of 17 make 327.
    return measure(this.outerCt, 'width') + this.getOuterPadding(ownerContext).width + overflowAdjust.width;
  }

  measureContentHeight(ownerContext: AutoEntry): number {
    const { overflowAdjust } = ownerContext.state;
    // Adds the height of a horizontal bar in the same way; a vertical bar alone adds nothing here.
    return (
      measure(this.outerCt, 'height') + this.getOuterPadding(ownerContext).height + overflowAdjust.height
    );
  }

  /** Padding of the target around the wrappers; padding that the layout manages is inside them. */
  private getOuterPadding(ownerContext: AutoEntry): { width: number; height: number } {
    return this.managePadding && !this.getContentPadding()
      ? ownerContext.targetContext.getPaddingInfo()
      : { width: 0, height: 0 };
  }

  getOverflowXStyle(ownerContext: AutoEntry): string {
    // The owner's scroll flags come before the computed style. The result is kept on the context,
    // so the call in beginLayout reads the document early and later calls do not.
    ownerContext.overflowXStyle ??=
      this.owner.scrollFlags?.overflowX || ownerContext.overflowContext.getStyle('overflow-x');
    return ownerContext.overflowXStyle!;
  }

  getOverflowYStyle(ownerContext: AutoEntry): string {
    ownerContext.overflowYStyle ??=
      this.owner.scrollFlags?.overflowY || ownerContext.overflowContext.getStyle('overflow-y');
    return ownerContext.overflowYStyle!;
  }
}

export interface AutoLayoutOptions extends ContainerLayoutOptions {
  /** Keeps room for a scroll bar, so that the content's width never changes with it. */
  reserveScrollbar: boolean;
  managePadding: boolean;
}

/**
 * Lets both type names, which match the aliases given to define, take the same options.
 */
declare module '../types' {
  interface Layouts {
    auto: AutoLayoutOptions;
    autocontainer: AutoLayoutOptions;
  }
}
