/*
 * Works out header sizes in both directions: from content to the header's outer size, and for
 * groups from the outer size to the room for the headers inside. `beginLayout` stores the title's
 * entry on the owner context, and the later calculations read it from there. A group counts its
 * title in heights but not in widths, while a leaf column leaves its outer height to the base
 * class.
 */
import { define } from '../core/class/define';
import type { ContextEntry } from '../layout/ContextEntry';
import { AutoComponentLayout } from '../layout/component/AutoComponentLayout';
import { measure } from '../layout/measure';
import type { Column } from './column/Column';

/** What the layout notes of its column. */
interface ColumnEntry extends ContextEntry {
  titleContext: ContextEntry;
}

/** Sizes a column's header by its title, and that of a group by the headers below it as well. */
export class ColumnComponentLayout extends AutoComponentLayout {
  static {
    define(this, 'Dova.grid.ColumnComponentLayout', {
      alias: 'layout.columncomponent',
      type: 'columncomponent',
      setWidthInDom: true,
      columnAutoCls: 'w-column-header-text-container-auto',
    });
  }

  declare owner: Column;
  declare columnAutoCls: string;
  declare private isAuto?: boolean;

  override beginLayout(ownerContext: ColumnEntry): void {
    super.beginLayout(ownerContext);
    ownerContext.titleContext = ownerContext.getEl('titleEl') as ContextEntry;
  }

  override beginLayoutCycle(ownerContext: ColumnEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    const { owner } = this;
    const { shrinkWrap } = ownerContext.widthModel;
    const isAuto = shrinkWrap && !owner.isGroupHeader;
    // The flag outlasts a single run, so the class is toggled only when the answer changes; an
    // unset flag counts as false.
    if (isAuto !== !!this.isAuto) {
      this.isAuto = isAuto;
      owner.textContainerEl.toggleCls(this.columnAutoCls, isAuto);
    }
  }

  private getTitleHeight({ titleContext }: ColumnEntry): number {
    return measure(titleContext.el, 'height');
  }

  override publishInnerHeight(ownerContext: ColumnEntry, height: number): void {
    const { owner } = this;
    if (!owner.isGroupHeader) {
      return;
    }
    if (owner.getRootHeaderCt()?.hiddenHeaders) {
      ownerContext.setProp('innerHeight', 0, false);
    } else if (owner.headerWrap && !ownerContext.hasDomProp('width')) {
      // A wrapping title has its real height only once the width is in the DOM, so nothing is
      // published and the layout stays unfinished until then.
      this.done = false;
    } else {
      // With a height of 60, borders of 1 and a title of 24, 35 are left for the headers inside.
      const inner = height - ownerContext.getBorderInfo().height - this.getTitleHeight(ownerContext);
      ownerContext.setProp('innerHeight', inner, false);
    }
  }

  override publishInnerWidth(ownerContext: ColumnEntry, width: number): void {
    if (this.owner.isGroupHeader) {
      // Padding stays included, because `ColumnLayout` subtracts it when it reads the inner sizes
      // of a group.
      ownerContext.setProp('innerWidth', width - ownerContext.getBorderInfo().width, false);
    }
  }

  override measureContentHeight(ownerContext: ColumnEntry): number {
    return measure(ownerContext.el, 'height') - ownerContext.getFrameInfo().height;
  }

  override calculateOwnerHeightFromContentHeight(ownerContext: ColumnEntry, contentHeight: number): number {
    const { owner } = this;
    if (!owner.isGroupHeader) {
      return super.calculateOwnerHeightFromContentHeight(ownerContext, contentHeight);
    }
    // NaN marks a height that can't be told yet, for the same reason as in `publishInnerHeight`.
    return owner.headerWrap && !ownerContext.hasDomProp('width')
      ? Number.NaN
      : contentHeight + this.getTitleHeight(ownerContext) + ownerContext.getBorderInfo().height;
  }

  override calculateOwnerWidthFromContentWidth(ownerContext: ColumnEntry, contentWidth: number): number {
    const { owner } = this;
    const { widthModel, titleContext } = ownerContext;
    const padding = ownerContext.getPaddingInfo().width;
    const hasTrigger = widthModel.shrinkWrap && !owner.menuDisabled && !owner.isGroupHeader;
    const trigger = hasTrigger ? owner.getTriggerElWidth() : 0;
    const text = owner.isGroupHeader
      ? 0
      : measure(owner.textEl, 'width') + titleContext.getPaddingInfo().width;
    // Content 50, text 80, padding 20 and trigger 16 make 116; cells that need 140 win, with
    // nothing added to them.
    return Math.max(Math.max(contentWidth, text) + padding + trigger, this.getCellsWidth(ownerContext));
  }

  /** What the cells need where nothing but the columns decides the panel's width. */
  private getCellsWidth({ context, widthModel }: ContextEntry): number {
    const { owner } = this;
    const root = owner.getRootHeaderCt();
    const view = widthModel.shrinkWrap && !owner.isGroupHeader ? root?.view : null;
    // A result of 0 leaves the header's own width to decide.
    return root && view?.rendered && context.getCmp(root).widthModel?.shrinkWrap
      ? view.getFullCellWidth(owner)
      : 0;
  }
}
