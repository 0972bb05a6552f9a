import { define } from '../core/class/define';
import { getScrollbarSize } from '../dom/pageSize';
import type { ContextEntry } from '../layout/ContextEntry';
import {
  type BoxEntry,
  type BoxLayoutOptions,
  type BoxPlan,
  type BoxState,
  HBox,
} from '../layout/container/Box';
import type { ContainerSize } from '../layout/container/ContainerLayout';
import { SizeModel } from '../layout/SizeModel';
import type { HeaderContainer } from './header/HeaderContainer';
import type { TableEntry } from './view/TableLayout';

/** What the layout notes of its owner. */
export interface HeaderEntry extends BoxEntry {
  state: BoxState & {
    /** What the columns leave free for the scroll bar. */
    scrollbarAdjustment?: number;
    /** Whether widths have been turned into shares. */
    reflexed?: boolean;
    /** Columns with other widths than their cells, by their indexes. */
    columnsChanged?: ContextEntry[] | false;
  };
  viewContext?: TableEntry;
  /** Whether room for the scroll bar is needed only if there is one. */
  manageScrollbar: boolean;
}

/** Puts column headers side by side, and tells the table below which widths have changed. */
export class ColumnLayout extends HBox {
  static {
    define(this, 'Dova.grid.ColumnLayout', {
      alias: 'layout.gridcolumn',
      type: 'gridcolumn',
      firstHeaderCls: 'w-column-header-first',
      lastHeaderCls: 'w-column-header-last',
    });
  }

  declare owner: HeaderContainer;
  declare firstHeaderCls: string;
  declare lastHeaderCls: string;
  /** What the vertical scroll bar of the view takes of the width; 0 where there is none. */
  declare scrollbarWidth: number;

  override initLayout(): void {
    super.initLayout();
    const { prototype } = ColumnLayout;
    if (prototype.scrollbarWidth === undefined) {
      prototype.scrollbarWidth = getScrollbarSize().width;
    }
  }

  override beginLayout(ownerContext: HeaderEntry): void {
    super.beginLayout(ownerContext);
    const { owner, firstHeaderCls, lastHeaderCls } = this;
    const { grid } = owner;
    const items: any[] = ownerContext.visibleItems;
    items.forEach((column, index) => {
      column.toggleCls(firstHeaderCls, index === 0);
      column.toggleCls(lastHeaderCls, index === items.length - 1);
    });
    ownerContext.manageScrollbar = false;
    this.scrollbarWidth = 0;
    // Both halves of a locked panel have one scroll bar.
    if (owner.isRootHeader && grid && (grid.ownerLockable?.isBesideBar(grid) ?? true)) {
      const { ownerGrid, reserveScrollbar, view } = grid;
      const isManaged = !reserveScrollbar && !!view?.getScrollable().getY();
      if (!(ownerGrid ?? grid).collapsed && (reserveScrollbar || isManaged)) {
        // The width that is the same for all.
        delete (this as Partial<ColumnLayout>).scrollbarWidth;
      }
      ownerContext.manageScrollbar = isManaged && this.scrollbarWidth > 0;
    }
  }

  /** What the columns leave free for the scroll bar of the view. */
  private getScrollbarAdjustment(ownerContext: HeaderEntry): number {
    const { state } = ownerContext;
    if (state.scrollbarAdjustment === undefined) {
      const isNeeded = this.owner.grid?.reserveScrollbar || this.mayScroll(ownerContext);
      state.scrollbarAdjustment = isNeeded ? this.scrollbarWidth : 0;
    }
    return state.scrollbarAdjustment;
  }

  /** Whether the view has a scroll bar as soon as there are too many rows. */
  private mayScroll({ manageScrollbar }: HeaderEntry): boolean {
    const { grid } = this.owner;
    return manageScrollbar && !(grid.ownerGrid ?? grid).getSizeModel().height.shrinkWrap;
  }

  override getContainerSize(ownerContext: HeaderEntry, inDom?: boolean): ContainerSize {
    if (this.owner.isRootHeader) {
      const size = super.getContainerSize(ownerContext, inDom);
      if (size.gotWidth) {
        // The rows below have no more room than the padding leaves.
        const padding = ownerContext.ownerCtContext?.bodyContext?.getPaddingInfo().width ?? 0;
        size.width -= this.getScrollbarAdjustment(ownerContext) + padding;
      }
      return size;
    }
    // Of a group, the title takes its part first.
    const padding = (ownerContext.paddingContext as ContextEntry).getPaddingInfo();
    const size = { needed: 0, got: 0 } as ContainerSize;
    for (const [name, inner, model, got] of [
      ['width', 'innerWidth', ownerContext.widthModel, 'gotWidth'],
      ['height', 'innerHeight', ownerContext.heightModel, 'gotHeight'],
    ] as const) {
      if (!model.shrinkWrap) {
        size.needed++;
        const value = ownerContext.getProp(inner);
        size[got] = typeof value === 'number';
        if (size[got]) {
          size.got++;
          size[name] = Math.max(0, value - padding[name]);
        }
      }
    }
    size.gotAll = size.got === size.needed;
    return size;
  }

  override calculate(ownerContext: HeaderEntry): void {
    super.calculate(ownerContext);
    const { owner } = this;
    const { state } = ownerContext;
    if (!owner.isRootHeader || !owner.grid || !state.parallelDone) {
      return;
    }
    const mayShare = owner.grid.forceFit && !state.reflexed && this.hasWidths(ownerContext);
    if (mayShare && this.isMisfit(ownerContext)) {
      this.convertWidthsToFlexes(ownerContext);
      this.cacheFlexes(ownerContext);
      this.done = false;
      ownerContext.invalidate({
        state: { reflexed: true, scrollbarAdjustment: this.getScrollbarAdjustment(ownerContext) },
      });
      return;
    }
    this.publishColumnChanges(ownerContext);
    if (this.mayScroll(ownerContext)) {
      this.adaptToOverflow(ownerContext);
    }
  }

  /** Tells the view which columns have another width than its cells, once their widths are final. */
  private publishColumnChanges(ownerContext: HeaderEntry): void {
    const { state, context } = ownerContext;
    if (state.columnsChanged === undefined) {
      const changed: ContextEntry[] = [];
      const columns = this.owner.getVisibleGridColumns();
      const entries = columns.map((column) => context.getCmp(column));
      const late = entries.find(({ layouts, props }) => layouts.length && props.width === undefined);
      if (late) {
        // Those that share the width of a group get theirs after the group. Asking brings the layout back then.
        late.getProp('width');
        this.done = false;
        return;
      }
      columns.forEach((column, index) => {
        const entry = entries[index] as ContextEntry;
        const width = entry.props.width;
        if (
          width !== undefined &&
          (!entry.lastBox || entry.lastBox.width !== width || column.cellWidth !== width)
        ) {
          changed[index] = entry;
        }
      });
      state.columnsChanged = changed.length ? changed : false;
    }
    ownerContext.setProp('columnsChanged', state.columnsChanged);
  }

  /** Gives the room for the scroll bar back when the view turns out to need none, and takes it when it does after all. */
  private adaptToOverflow(ownerContext: HeaderEntry): void {
    const { viewContext, state } = ownerContext;
    const overflows = viewContext?.getProp('viewOverflowY');
    const scrollbarAdjustment = overflows ? this.scrollbarWidth : 0;
    if (viewContext && overflows === undefined) {
      this.done = false;
    } else if (
      viewContext &&
      scrollbarAdjustment !== state.scrollbarAdjustment &&
      ownerContext.mayLookAgain()
    ) {
      const { lockingPartnerContext } = viewContext;
      if (lockingPartnerContext) {
        lockingPartnerContext.invalidate();
        lockingPartnerContext.headerContext.invalidate();
      }
      viewContext.invalidate();
      this.done = false;
      ownerContext.invalidate({
        state: { scrollbarAdjustment, reflexed: state.reflexed },
      });
    }
  }

  /** Whether the columns fill more or less than the width that all have together. */
  private isMisfit({ childItems, state }: HeaderEntry): boolean {
    const total = childItems.reduce((sum, { props }) => sum + props.width, 0);
    return total !== (state.boxPlan as BoxPlan).targetSize.width;
  }

  /** Whether columns that share the width have widths in place of shares. */
  private hasWidths({ childItems }: HeaderEntry): boolean {
    return childItems.some(
      (entry) => sharesWidth(entry) && (!entry.target.flex || entry.target.width != null),
    );
  }

  /** Lets columns that may be resized share the width in the proportion that they have now. */
  private convertWidthsToFlexes({ childItems }: HeaderEntry): void {
    const leastWidth = this.owner.resizer?.minColWidth ?? 40;
    for (const entry of childItems) {
      const { target } = entry;
      if (sharesWidth(entry)) {
        target.minWidth ??= Math.min(leastWidth, entry.props.width);
        target.flex = entry.flex = entry.props.width;
        target.width = null;
        entry.widthModel = SizeModel.calculated;
      }
    }
  }

  /** The strip covers the scroll bar too, and can be scrolled as far as the rows. */
  override publishInnerCtSize(ownerContext: HeaderEntry, _reservedSpace?: number): void {
    const { owner } = this;
    if (!owner.isRootHeader) {
      super.publishInnerCtSize(ownerContext);
      return;
    }
    const allowance = this.getScrollbarAdjustment(ownerContext);
    super.publishInnerCtSize(ownerContext, -allowance);
    const { state, innerCtContext, widthModel } = ownerContext;
    if (state.boxPlan?.tooNarrow && !widthModel.shrinkWrap) {
      innerCtContext.setProp('width', (state.contentWidth as number) + allowance);
    }
  }

  override finishedLayout(ownerContext: HeaderEntry): void {
    super.finishedLayout(ownerContext);
    const { dom } = this.innerCt;
    const role = this.owner.ariaRole === 'rowgroup' ? 'row' : 'presentation';
    if (dom.getAttribute('role') !== role) {
      dom.setAttribute('role', role);
      if (role === 'row') {
        dom.setAttribute('aria-rowindex', '1');
      } else {
        dom.removeAttribute('aria-rowindex');
      }
    }
    delete ownerContext.props.columnsChanged;
    if (this.owner.isRootHeader && this.owner.grid?.forceFit && this.hasWidths(ownerContext)) {
      // Only now the widths are final: the room for the scroll bar may have been given back. Shares that are there
      // stay, since widths are rounded.
      this.convertWidthsToFlexes(ownerContext);
    }
  }

  /** Takes a header out of the group or panel that it comes from, which may remove the group. */
  override moveItemBefore(item: any, before?: any): void {
    let next = before;
    if (item !== before && item.ownerCt) {
      const follower = before?.nextSibling();
      item.ownerCt.remove(item, { destroy: false, detach: false });
      if (before?.destroyed) {
        next = follower;
      }
    }
    super.moveItemBefore(item, next);
  }
}

const sharesWidth = ({ target }: ContextEntry): boolean => !target.fixed && target.resizable !== false;

declare module '../layout/types' {
  interface Layouts {
    gridcolumn: BoxLayoutOptions;
  }
}
