import { define } from '../../core/class/define';
import { getScrollbarSize } from '../../dom/pageSize';
import type { ContextEntry } from '../../layout/ContextEntry';
import { AutoComponentLayout } from '../../layout/component/AutoComponentLayout';
import type { HeaderEntry } from '../ColumnLayout';
import type { Column } from '../column/Column';
import type { HeaderContainer } from '../header/HeaderContainer';
import type { RowSynchronizer } from '../locking/RowSynchronizer';
import type { TableView } from './TableView';

/** What the layout notes of its view. */
export interface TableEntry extends ContextEntry {
  state: { columnFlusher?: Write; rowHeightFlusher?: Write; rowHeights?: RowSynchronizer[] };
  headerContext: HeaderEntry;
  /** The other half of a locked panel, if that takes part. */
  lockingPartnerContext?: TableEntry;
  /** Whether rows beside each other are to get equal heights, what sees to that, and whether it has written some. */
  doSyncRowHeights: boolean;
  rowHeightSynchronizer: RowSynchronizer[];
  syncRowHeights?: boolean;
  /** The width of the scroll bar, where nothing but the columns decides that of the view. */
  barWidth?: number;
  /** Size of all rows together before the layout, where they can differ in height. */
  bodyHeight?: number;
  bodyWidth?: number;
  hasToldRenderer?: boolean;
}

/** A write of the view's rows, which the run makes together with those of the layouts. */
interface Write {
  id: string;
  layout: TableLayout;
  ownerContext: TableEntry;
  flush: (this: Write) => void;
  flushed?: boolean;
  columnsChanged?: ContextEntry[];
  synchronizers?: [own: RowSynchronizer[], partner: RowSynchronizer[]];
}

/** Gives the cells the widths of their headers, and says whether the rows need a scroll bar. */
export class TableLayout extends AutoComponentLayout {
  static {
    define(this, 'Dova.view.TableLayout', { alias: 'layout.tableview', type: 'tableview' });
  }

  declare owner: TableView;
  declare headerCt: HeaderContainer;
  declare columnFlusherId: string;
  declare rowHeightFlusherId: string;
  /** Whether the columns leave room for a scroll bar beside the rows. */
  declare overflows?: boolean;

  override beginLayout(ownerContext: TableEntry): void {
    const { owner, headerCt, id } = this;
    const { context } = ownerContext;
    const { ownerGrid, lockingPartner } = owner;
    const partner = this.getVisiblePartner();
    ownerContext.doSyncRowHeights =
      !!partner && !!(ownerGrid.syncRowHeight || ownerGrid.syncRowHeightOnNextLayout);
    this.columnFlusherId ??= `${id}-columns`;
    this.rowHeightFlusherId ??= `${id}-rows`;
    super.beginLayout(ownerContext);
    if (partner && lockingPartner) {
      if (!ownerContext.lockingPartnerContext && lockingPartner.componentLayout.running) {
        const partnerContext = context.getCmp(lockingPartner) as TableEntry;
        ownerContext.lockingPartnerContext = partnerContext;
        partnerContext.lockingPartnerContext = ownerContext;
      }
      if (ownerContext.doSyncRowHeights) {
        const { lockingPartnerContext } = ownerContext;
        if (lockingPartnerContext && !lockingPartnerContext.rowHeightSynchronizer) {
          lockingPartnerContext.rowHeightSynchronizer = lockingPartner.syncRowHeightBegin();
        }
        ownerContext.rowHeightSynchronizer ??= owner.syncRowHeightBegin();
      }
    }
    ownerContext.headerContext = context.getCmp(headerCt) as HeaderEntry;
    ownerContext.headerContext.viewContext = ownerContext;
  }

  /** The other half of a locked panel, if it can be seen. */
  private getVisiblePartner(): TableView | null {
    const { lockingPartner } = this.owner;
    const grid = lockingPartner?.grid;
    return grid?.isVisible() && !grid.collapsed ? (lockingPartner as TableView) : null;
  }

  override beginLayoutCycle(ownerContext: TableEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    if (ownerContext.syncRowHeights) {
      this.owner.syncRowHeightClear(ownerContext.rowHeightSynchronizer);
      ownerContext.syncRowHeights = false;
    }
  }

  override calculate(ownerContext: TableEntry): void {
    const { owner } = this;
    const { headerContext, state } = ownerContext;
    const body: HTMLElement | undefined = owner.body.dom;
    if (!owner.all.getCount() && !body?.querySelector('table')) {
      this.overflows = false;
      ownerContext.setProp('viewOverflowY', false, false);
      if (ownerContext.doSyncRowHeights) {
        // The other half waits for them.
        ownerContext.setProp('rowHeights', [], false);
      }
      super.calculate(ownerContext);
      return;
    }
    if (!ownerContext.hasToldRenderer) {
      ownerContext.hasToldRenderer = true;
      owner.bufferedRenderer?.beforeTableLayout(ownerContext);
    }
    // Headers that take no part in this run have nothing new to say.
    const columnsChanged = headerContext.layouts.length ? headerContext.getProp('columnsChanged') : false;
    if (columnsChanged === undefined) {
      this.done = false;
      return;
    }
    if (columnsChanged) {
      state.columnFlusher ??= this.queueWrite(ownerContext, this.columnFlusherId, this.flushColumnWidths, {
        columnsChanged,
      });
      if (!state.columnFlusher.flushed) {
        this.done = false;
        return;
      }
    }
    if (ownerContext.doSyncRowHeights && !this.syncRowHeights(ownerContext)) {
      this.done = false;
      return;
    }
    super.calculate(ownerContext);
    if (!ownerContext.heightModel.shrinkWrap) {
      this.publishOverflow(ownerContext);
    }
    if (this.done && getScrollbarSize().height && !owner.lockingPartner) {
      const { boxPlan } = headerContext.state;
      ownerContext.setProp('overflowX', boxPlan ? boxPlan.tooNarrow : !!owner.headerCt.tooNarrow, false);
    }
  }

  /** Says whether the rows are higher than the room for them. */
  private publishOverflow(ownerContext: TableEntry): void {
    const overflows = this.overflowsY(ownerContext);
    if (overflows === undefined) {
      this.done = false;
    } else {
      this.overflows = overflows;
      ownerContext.setProp('viewOverflowY', overflows, false);
    }
  }

  /** Whether the rows are higher than the room for them; undefined as long as nobody knows that room. */
  private overflowsY(ownerContext: TableEntry): boolean | undefined {
    if (ownerContext.heightModel.shrinkWrap || ownerContext.ownerCtContext?.heightModel.shrinkWrap) {
      return false;
    }
    const height = ownerContext.getProp('height');
    if (height === undefined) {
      return undefined;
    }
    const { owner } = this;
    const bar = this.isTooNarrow(ownerContext) ? getScrollbarSize().height : 0;
    // The rows of a locked panel lie over the lines around the bodies of its halves.
    const bodyContext = owner.lockingPartner && ownerContext.ownerCtContext?.bodyContext;
    const lines: number = bodyContext?.getBorderInfo().height ?? 0;
    const room = height + lines - ownerContext.getBorderInfo().height - bar;
    return (owner.body.dom?.offsetHeight ?? 0) > room;
  }

  /** Whether the columns need a horizontal scroll bar, though they had the room of the vertical one. */
  private isTooNarrow({ headerContext }: TableEntry): boolean {
    const { boxPlan, contentWidth = 0, scrollbarAdjustment = 0 } = headerContext.state;
    return boxPlan
      ? boxPlan.tooNarrow && contentWidth > boxPlan.targetSize.width + scrollbarAdjustment
      : !!this.owner.headerCt.tooNarrow;
  }

  private queueWrite(
    ownerContext: TableEntry,
    id: string,
    flush: (this: Write) => void,
    more: Partial<Write>,
  ): Write {
    const write: Write = { id, layout: this, ownerContext, flush, ...more };
    ownerContext.context.queueFlush(write);
    return write;
  }

  /** Runs with the write as `this`. */
  flushColumnWidths(this: Write): void {
    const { layout, ownerContext, columnsChanged = [] } = this;
    const { owner } = layout;
    if (this !== ownerContext.state.columnFlusher) {
      return;
    }
    for (const entry of columnsChanged) {
      if (entry) {
        const column = entry.target as Column;
        const { width } = entry.props;
        if (column.cellWidth !== width) {
          owner.setColumnWidth(column, width);
        }
        column.onCellsResized?.(width);
      }
    }
    layout.sizeBody(ownerContext);
    this.flushed = true;
    ownerContext.context.queueLayout(layout);
  }

  /** Makes the body of the rows as wide as the columns together. */
  private sizeBody({ headerContext }: TableEntry): void {
    const { dom } = this.owner.body;
    const { contentWidth } = headerContext.props;
    if (dom && contentWidth !== undefined && dom.style.width !== `${contentWidth}px`) {
      dom.style.width = `${contentWidth}px`;
    }
  }

  // ---- Rows of equal height in both halves of a locked panel

  /** Measures the rows, then has both halves take the larger heights. Answers whether they have them. */
  private syncRowHeights(ownerContext: TableEntry): boolean {
    const { owner } = this;
    const { state, lockingPartnerContext, rowHeightSynchronizer } = ownerContext;
    if (!lockingPartnerContext) {
      return true;
    }
    if (!state.rowHeightFlusher) {
      if (!state.rowHeights) {
        owner.syncRowHeightMeasure(rowHeightSynchronizer);
        state.rowHeights = rowHeightSynchronizer;
        ownerContext.setProp('rowHeights', rowHeightSynchronizer, false);
      }
      const partner = lockingPartnerContext.getProp('rowHeights');
      if (!partner) {
        return false;
      }
      if (owner.areRowsEven(rowHeightSynchronizer, partner)) {
        return true;
      }
      state.rowHeightFlusher = this.queueWrite(ownerContext, this.rowHeightFlusherId, this.flushRowHeights, {
        synchronizers: [rowHeightSynchronizer, partner],
      });
    }
    return !!state.rowHeightFlusher.flushed;
  }

  flushRowHeights(this: Write): void {
    const { layout, ownerContext, synchronizers } = this;
    if (this === ownerContext.state.rowHeightFlusher && synchronizers) {
      layout.owner.syncRowHeightFinish(...synchronizers);
      this.flushed = true;
      ownerContext.syncRowHeights = true;
      ownerContext.context.queueLayout(layout);
    }
  }

  // ---- Size

  override measureContentWidth(ownerContext: TableEntry): number {
    const { all, body } = this.owner;
    // The document has no place for a scroll bar before it shows, and keeps one that has gone.
    return all.getCount()
      ? body.dom.offsetWidth + (ownerContext.barWidth ?? 0)
      : super.measureContentWidth(ownerContext);
  }

  /** Gives the scroll bar its room beside the columns, where nothing but these decides the width. */
  override settle(ownerContext: TableEntry): boolean {
    const { owner } = this;
    if (ownerContext.widthModel.shrinkWrap) {
      const { barWidth = 0 } = ownerContext;
      const hasBar = !!owner.getScrollable().getY() && this.overflowsY(ownerContext);
      ownerContext.barWidth = hasBar ? getScrollbarSize().width : 0;
      if (ownerContext.barWidth !== barWidth && ownerContext.mayLookAgain()) {
        ownerContext.invalidate();
        return true;
      }
    }
    return super.settle(ownerContext);
  }

  override measureContentHeight(ownerContext: TableEntry): number {
    const { owner } = this;
    const empty = owner.emptyEl as HTMLElement | null;
    const bar = this.isTooNarrow(ownerContext) ? getScrollbarSize().height : 0;
    return (empty?.offsetHeight ?? 0) + (owner.body.dom?.offsetHeight ?? 0) + bar;
  }

  override finishedLayout(ownerContext: TableEntry): void {
    this.sizeBody(ownerContext);
    super.finishedLayout(ownerContext);
  }

  override notifyOwner(ownerContext: TableEntry): void {
    const { owner } = this;
    // Only now the headers have their widths, too.
    owner.bufferedRenderer?.afterTableLayout(ownerContext);
    if (owner.ownerGrid) {
      owner.ownerGrid.syncRowHeightOnNextLayout = false;
    }
    super.notifyOwner(ownerContext);
    if (!owner.destroyed) {
      owner.followRows();
    }
  }

  override getLayoutItems(): any[] {
    const { owner } = this;
    const isMeasured = owner.hasVariableRowHeight();
    return owner.getRefItems().filter((item) => !item.isLoadMask && (isMeasured || !item._rowContext));
  }

  /** Components in rows that are all equally high are nobody else's business. */
  override onContentChange(item?: any, context?: any): boolean {
    return (!item?._rowContext || this.owner.hasVariableRowHeight()) && super.onContentChange(item, context);
  }

  override isValidParent(): boolean {
    return true;
  }
}
