/*
 * Fits a container around items that the document itself places inside two nested wrappers. A run
 * begins with beginLayout, which gathers the contexts of the wrappers and of the scrolling
 * element; beginLayoutCycle then styles the outer wrapper, and calculate lets a subclass size the
 * items, measures the content and looks for scroll bars. The room that bars take is held in
 * state.overflowAdjust during a run and in lastOverflowAdjust between runs. Where the room assumed
 * at the start proves wrong, the context is invalidated and a second pass runs with the corrected
 * room.
 */
import { define } from '../../core/class/define';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import { unitizeBox } from '../../dom/elementStyles';
import { getScrollbarSize } from '../../dom/pageSize';
import type { ContextEntry } from '../ContextEntry';
import { measure } from '../measure';
import type { ContainerLayoutOptions } from '../types';
import { ContainerLayout, type ContainerSize } from './Container';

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
      lastOverflowAdjust: { width: 0, height: 0 },
      outerCtCls: 'w-autocontainer-outerCt',
      innerCtCls: 'w-autocontainer-innerCt',
      // Both wrappers are tables, which alone grow with their content and keep margins inside.
      renderTpl: new XTemplate({
        // The data-ref values repeat the names in childEls. The inner wrapper loses its
        // presentation role when the component has html of its own.
        fn(this: any, out: string[], values: any) {
          const { $comp, ownerId, outerCtCls, innerCtCls } = values;
          out.push(
            markup`<div id="${ownerId}-outerCt" data-ref="outerCt" class="${outerCtCls}" role="presentation">`,
            markup`<div id="${ownerId}-innerCt" data-ref="innerCt" class="${innerCtCls}"`,
            $comp.html ? '>' : ' role="presentation">',
          );
          // Has to run while both wrappers are open, so that the body lands in the inner one; the
          // next line closes the two together.
          this.renderBody(out, values);
          out.push('</div></div>');
        },
      }),
      chromeCellMeasureBug: false,
    });
  }

  declare outerCt: any;
  declare innerCt: any;
  declare reserveScrollbar: boolean;
  declare outerCtCls: string;
  declare innerCtCls: string;
  /** Styles of the wrappers as the last run has left them. */
  declare lastStyles: any;
  declare managePadding: boolean;
  /**
   * While this is false, calculate never looks for scroll bars and so never asks for a second
   * pass.
   */
  declare manageOverflow: boolean;
  /** What scroll bars took in the last run. */
  declare lastOverflowAdjust: { width: number; height: number };

  /** Sizes the items, for layouts that do; answers whether that is done. */
  calculateItems?(ownerContext: ContextEntry, containerSize: ContainerSize): unknown;

  override getRenderData(): Record<string, any> {
    const { outerCtCls, innerCtCls } = this;
    return { ...super.getRenderData(), outerCtCls, innerCtCls };
  }

  override cacheElements(): void {
    super.cacheElements();
    // The owner names the property that holds its padding, so the lookup takes two steps. An unset
    // or zero padding leaves the wrapper's style alone.
    const padding = this.owner[this.owner.contentPaddingProperty];
    if (this.managePadding && padding) {
      // A padding of true counts as 5; other values go to unitizeBox as they are.
      this.innerCt.dom.style.padding = unitizeBox(padding === true ? 5 : padding);
    }
  }

  override doRenderBody(out: string[], values: any): void {
    // Both templates are optional and write to the same output, so their markup stands directly
    // before and after the items within the inner wrapper.
    XTemplate.getTpl(this, 'beforeBodyTpl')?.applyOut(values, out as any);
    super.doRenderBody(out, values);
    XTemplate.getTpl(this, 'afterBodyTpl')?.applyOut(values, out as any);
  }

  override getRenderTarget(): any {
    return this.innerCt;
  }

  override getElementTarget(): any {
    return this.innerCt;
  }

  override getContentTarget(): any {
    return this.innerCt;
  }

  override initLayout(): void {
    const { owner } = this;
    const { width } = getScrollbarSize();
    // Starts the first run as if a vertical bar were there, which spares the second pass if one
    // does come. Bars without a width need no room, and an own value, left by an earlier run, is
    // kept.
    if (width && this.manageOverflow && !Object.hasOwn(this, 'lastOverflowAdjust')) {
      if (owner.getScrollable?.() || this.reserveScrollbar) {
        this.lastOverflowAdjust = { width, height: 0 };
      }
    }
    super.initLayout();
  }

  override beginLayout(ownerContext: ContextEntry): void {
    super.beginLayout(ownerContext);
    const { owner } = this;
    ownerContext.outerCtContext = ownerContext.getEl('outerCt', this);
    ownerContext.innerCtContext = ownerContext.getEl('innerCt', this);
    ownerContext.overflowContext = ownerContext.getEl(owner.getOverflowEl());
    // The content padding is written on innerCt by cacheElements, so the context is pointed there
    // to find it.
    if (owner[owner.contentPaddingProperty]) {
      ownerContext.paddingContext = ownerContext.innerCtContext;
    }
    if (!ownerContext.widthModel.shrinkWrap) {
      // Read before any layout writes, which would have the document count its styles again.
      this.getOverflowXStyle(ownerContext);
    }
  }

  /**
   * Notes for the cycle whether the owner's width follows from its content. A fixed width writes
   * false, a shrink-wrapped one true; for other widths the entry is deleted, so that the owner
   * states nothing of its own. beginLayoutCycle reads the entry afterwards.
   */
  beforeLayoutCycle(ownerContext: ContextEntry): void {
    const { owner } = this;
    owner.getInherited();
    const state = owner.inheritedStateInner;
    const { shrinkWrap, fixed } = ownerContext.widthModel;
    if (shrinkWrap || fixed) {
      state.inShrinkWrapTable = shrinkWrap;
    } else {
      delete state.inShrinkWrapTable;
    }
  }

  override beginLayoutCycle(ownerContext: ContextEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    const { state, widthModel, heightModel } = ownerContext;
    // A fixed table ignores its content when it shares out width, so wide items cannot stretch the
    // wrapper. That suits only a width that comes from outside, and not a container that may
    // scroll sideways, where the wrapper has to grow.
    const isFixedTable =
      !widthModel.shrinkWrap &&
      !this.owner.inheritedStateInner.inShrinkWrapTable &&
      !/auto|scroll/.test(this.getOverflowXStyle(ownerContext));
    const styles = {
      width: widthModel.shrinkWrap ? '' : '100%',
      height: heightModel.shrinkWrap ? '' : '100%',
      tableLayout: isFixedTable ? 'fixed' : '',
    };
    const last = this.lastStyles ?? {};
    const { style } = this.outerCt.dom;
    for (const name of Object.keys(styles) as (keyof typeof styles)[]) {
      // Writes only what differs from the last run, with a missing entry counting as empty. On a
      // first run with a given width, a shrink-wrapped height and hidden overflow, width and
      // tableLayout are written and height is left alone.
      if (styles[name] !== (last[name] ?? '')) {
        style[name] = styles[name];
      }
    }
    this.lastStyles = styles;
    // A second pass brings its own overflowAdjust in the state, which must win; otherwise the
    // cycle starts from what the last run ended with.
    state.overflowAdjust ??= this.lastOverflowAdjust;
  }

  override calculate(ownerContext: ContextEntry): void {
    const { state } = ownerContext;
    const size = this.getContainerSize(ownerContext, true);
    // The answer is kept in the state, so items that are done are not sized again when calculate
    // is called once more.
    if (!state.calculatedItems) {
      state.calculatedItems = this.calculateItems ? this.calculateItems(ownerContext, size) : true;
    }
    // Measuring has to wait until the children's sizes are in the document, or it would read old
    // ones. Clearing done keeps the layout unfinished until then.
    if (!state.calculatedItems || !ownerContext.hasDomProp('containerChildrenSizeDone')) {
      this.done = false;
      return;
    }
    this.calculateContentSize(ownerContext);
    // The content size is passed on even while the container's own size is incomplete. Bars are
    // looked for only with the full size, and not in a second pass, which could otherwise go back
    // and forth between bar and no bar.
    if (!size.gotAll) {
      this.done = false;
    } else if (this.manageOverflow && !state.secondPass && !this.reserveScrollbar) {
      this.calculateOverflow(ownerContext);
    }
  }

  override getContainerSize(ownerContext: ContextEntry, inDom?: boolean): ContainerSize {
    const size = super.getContainerSize(ownerContext, inDom);
    const { overflowAdjust } = ownerContext.state;
    if (overflowAdjust) {
      // Items get the room beside the bars: a container 400 wide with a bar of 17 offers them 383.
      size.width -= overflowAdjust.width;
      size.height -= overflowAdjust.height;
    }
    return size;
  }

  calculateContentSize(ownerContext: ContextEntry): void {
    const { widthModel, heightModel } = ownerContext;
    ownerContext.noteMeasured(true);
    // Only an axis that shrink-wraps is measured. If the setter does not accept the value, the
    // layout stays unfinished.
    if (
      widthModel.shrinkWrap &&
      !ownerContext.setContentWidth(this.measureContentWidth(ownerContext), true)
    ) {
      this.done = false;
    }
    if (
      heightModel.shrinkWrap &&
      !ownerContext.setContentHeight(this.measureContentHeight(ownerContext), true)
    ) {
      this.done = false;
    }
  }

  /** Lays out once more, in what room they leave, when scroll bars come or go. */
  calculateOverflow(ownerContext: ContextEntry): void {
    const [x, y] = [this.getOverflowXStyle(ownerContext), this.getOverflowYStyle(ownerContext)];
    if (x !== 'auto' && y !== 'auto') {
      return;
    }
    const bars = getScrollbarSize();
    const { dom } = ownerContext.overflowContext.el;
    // Bit 1 stands for content that is too wide, bit 2 for content that is too high. With
    // scrollHeight 500, clientHeight 300 and fitting width the state is 2.
    const overflowState =
      Number(dom.scrollWidth > dom.clientWidth) + 2 * Number(dom.scrollHeight > dom.clientHeight);
    // Content that is too high brings a vertical bar, which costs width, and the other way round.
    // With state 2, overflow-y auto and bars of 17 this gives a width of 17 and a height of 0.
    const width = y === 'auto' && overflowState & 2 ? bars.width : 0;
    const height = x === 'auto' && overflowState & 1 ? bars.height : 0;
    const last = this.lastOverflowAdjust;
    // Bars that match the assumed ones need no further pass. The secondPass mark in the new state
    // keeps calculate from coming here again.
    if (width !== last.width || height !== last.height) {
      this.done = false;
      ownerContext.invalidate({
        state: { overflowAdjust: { width, height }, overflowState, secondPass: true },
      });
    }
  }

  /** Looks again at what was measured while the items around were still moving. */
  override settle(ownerContext: ContextEntry): boolean {
    if (ownerContext.isMeasureValid()) {
      return false;
    }
    const { widthModel, heightModel, props } = ownerContext;
    // Measures afresh and compares with what was published. mayLookAgain is asked only if a value
    // differs, and true is returned only after the content size has been set anew.
    const isOutdated =
      (widthModel.shrinkWrap && this.measureContentWidth(ownerContext) !== props.contentWidth) ||
      (heightModel.shrinkWrap && this.measureContentHeight(ownerContext) !== props.contentHeight);
    if (!isOutdated || !ownerContext.mayLookAgain()) {
      return false;
    }
    this.calculateContentSize(ownerContext);
    return true;
  }

  /**
   * Keeps the room for bars for the next run, which needs no second pass if the same bars are
   * there again.
   */
  completeLayout({ state }: ContextEntry): void {
    this.lastOverflowAdjust = state.overflowAdjust;
  }

  measureContentWidth(ownerContext: ContextEntry): number {
    return measure(this.outerCt, 'width') + this.getOuterPadding(ownerContext).width;
  }

  measureContentHeight(ownerContext: ContextEntry): number {
    return measure(this.outerCt, 'height') + this.getOuterPadding(ownerContext).height;
  }

  /** Padding of the target around the wrappers; padding that the layout manages is inside them. */
  private getOuterPadding(ownerContext: ContextEntry): { width: number; height: number } {
    const { owner } = this;
    return this.managePadding && !owner[owner.contentPaddingProperty]
      ? ownerContext.targetContext.getPaddingInfo()
      : { width: 0, height: 0 };
  }

  getOverflowXStyle(ownerContext: ContextEntry): string {
    // Scroll flags of the owner take precedence over the computed style. The result stays on the
    // context, so the early call in beginLayout spares later ones a read of the document.
    ownerContext.overflowXStyle ??=
      this.owner.scrollFlags?.overflowX || ownerContext.overflowContext.getStyle('overflow-x');
    return ownerContext.overflowXStyle;
  }

  getOverflowYStyle(ownerContext: ContextEntry): string {
    ownerContext.overflowYStyle ??=
      this.owner.scrollFlags?.overflowY || ownerContext.overflowContext.getStyle('overflow-y');
    return ownerContext.overflowYStyle;
  }
}

export interface AutoLayoutOptions extends ContainerLayoutOptions {
  /** Keeps room for a scroll bar, so that the content's width never changes with it. */
  reserveScrollbar: boolean;
  managePadding: boolean;
}

/**
 * Both type names, which match the two aliases, take the same options.
 */
declare module '../types' {
  interface Layouts {
    auto: AutoLayoutOptions;
    autocontainer: AutoLayoutOptions;
  }
}
