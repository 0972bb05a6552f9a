/*
 * Places items next to each other and gives those with a columnWidth a share of the width that the
 * others and their margins leave. The size policy sets such items apart, and calculateItems then
 * works in two passes: it adds up the other items first and shares out the rest after. A container
 * that shrinks around its content has no rest to share, so there columnWidth is ignored.
 */
import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import type { SizeModelPair, SizePolicy } from '../types';
import { type AutoEntry, AutoLayout, type AutoLayoutOptions } from './AutoLayout';
import type { ContainerSize } from './ContainerLayout';

/** Puts the items side by side; those with a `columnWidth` share what the others leave. */
export class Column extends AutoLayout {
  static {
    define(this, 'Dova.layout.container.Column', {
      alias: 'layout.column',
      alternateClassName: 'Dova.layout.ColumnLayout',
      type: 'column',
      itemCls: 'w-column',
      targetCls: 'w-column-layout-ct',
      clearSide: 'left',
      columnWidthSizePolicy: { readsWidth: 0, readsHeight: 1, setsWidth: 1, setsHeight: 0 },
      createsInnerCt: true,
      manageOverflow: true,
      setsItemSize: true,
      needsItemSize: true,
    });
  }

  declare clearSide: string;
  /** Items to a row. */
  declare columnCount?: number;
  declare columnWidthSizePolicy: SizePolicy;

  override isItemShrinkWrap(): boolean {
    return true;
  }

  override getItemSizePolicy(item: Component, ownerSizeModel?: SizeModelPair): SizePolicy {
    const { width } = ownerSizeModel ?? this.owner.getSizeModel();
    return item.columnWidth && !width.shrinkWrap ? this.columnWidthSizePolicy : this.autoSizePolicy;
  }

  override calculateItems(ownerContext: AutoEntry, size: ContainerSize): boolean {
    const { childItems, widthModel, paddingContext } = ownerContext;
    const { columnCount, clearSide } = this;
    // With a columnCount of 3, items 0, 3 and 6 clear the side and so start a row.
    if (columnCount) {
      childItems.forEach((item, index) => {
        item.setProp('clear', index % columnCount ? null : clearSide);
      });
    }
    if (widthModel.shrinkWrap) {
      return true;
    }
    if (!size.gotWidth) {
      return false;
    }
    let used = 0;
    for (const item of childItems) {
      if (!item.widthModel.calculated) {
        used += item.getProp('width') + item.getMarginInfo().width;
      }
    }
    // A width not known yet makes the sum NaN, and false says that the sizes aren't settled.
    if (Number.isNaN(used)) {
      return false;
    }
    const shared = Math.max(0, size.width - used);
    for (const item of childItems) {
      if (item.widthModel.calculated) {
        // In a width of 500 with 100 used, 0.5 stands for half of 400; margins of 10 leave the
        // item 190. Rounding down keeps fractions of a pixel from pushing the last column out of
        // the row.
        const margins = item.getMarginInfo().width;
        used += item.setWidth(Math.floor(item.target.columnWidth * shared) - margins) + margins;
      }
    }
    ownerContext.setContentWidth(used + paddingContext.getPaddingInfo().width);
    return true;
  }
}

export interface ColumnLayoutOptions extends AutoLayoutOptions {
  /** Items to a row. */
  columnCount: number;
}

declare module '../types' {
  interface Layouts {
    column: ColumnLayoutOptions;
  }
}
