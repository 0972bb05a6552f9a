/*
 * Sizes a field set by its content and by the legend, which is laid out as this layout's own item.
 * When a run begins, the legend's entry is kept on the owner's entry, and the size methods read
 * its width and height from there. A collapsed field set is handled before and at the start of
 * each cycle: it follows its content in height, and that content counts as 0 high. Its `minHeight`
 * is taken away for the run and comes back when the run finishes or is abandoned.
 */
import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import type { FieldSet } from '../../form/FieldSet';
import type { ContextEntry } from '../ContextEntry';
import { SizeModel } from '../SizeModel';
import { BodyComponentLayout } from './BodyComponentLayout';

/** What the layout notes of its owner. */
interface FieldSetEntry extends ContextEntry {
  /**
   * Stays unset without a legend; the methods below then fall back to the content width or the top
   * border.
   */
  legendContext?: ContextEntry;
  /** The `minHeight` that a collapsed field set has for the time after. */
  restoreMinHeight?: number | null;
}

/** Counts the legend, which lies over the top border, into a field set's size. */
export class FieldSetLayout extends BodyComponentLayout {
  static {
    define(this, 'Dova.layout.component.FieldSet', {
      alias: 'layout.fieldset',
      type: 'fieldset',
      defaultCollapsedWidth: 100,
    });
  }

  declare owner: FieldSet;
  declare defaultCollapsedWidth: number;

  override beforeLayoutCycle(ownerContext: FieldSetEntry): void {
    const { owner } = this;
    if (owner.collapsed) {
      // Whatever height was configured, a collapsed field set ends up as high as legend, padding
      // and bottom border.
      ownerContext.heightModel = SizeModel.shrinkWrap;
      // Later cycles of the run find the minimum already gone.
      ownerContext.restoreMinHeight ??= owner.minHeight;
      // Left in place, a minimum of 200 would hold the collapsed field set open at 200.
      owner.minHeight = null;
    }
  }

  override beginLayout(ownerContext: FieldSetEntry): void {
    super.beginLayout(ownerContext);
    const { legend } = this.owner;
    if (legend) {
      ownerContext.legendContext = ownerContext.context.getCmp(legend);
    }
  }

  override beginLayoutCycle(ownerContext: FieldSetEntry, firstCycle?: boolean): void {
    const { owner } = this;
    super.beginLayoutCycle(ownerContext, firstCycle);
    // The document would find the width of the legend.
    this.setWidthInDom = owner.collapsed;
    if (owner.collapsed) {
      ownerContext.setContentHeight(0);
      if (ownerContext.widthModel.shrinkWrap) {
        // Hidden content can't be measured, so the last known content width is kept; before there
        // is one, 100 is used.
        ownerContext.setContentWidth(this.lastComponentSize?.contentWidth ?? this.defaultCollapsedWidth);
      }
    }
  }

  private restoreMinHeight({ restoreMinHeight }: FieldSetEntry): void {
    // A minimum of 0 is put back too; only null and undefined count as nothing to restore.
    if (restoreMinHeight != null) {
      this.owner.minHeight = restoreMinHeight;
    }
  }

  override finishedLayout(ownerContext: FieldSetEntry): void {
    super.finishedLayout(ownerContext);
    this.restoreMinHeight(ownerContext);
  }

  /**
   * An abandoned run has to restore as well, or the owner would lose its minimum for good.
   */
  override abandonLayout(ownerContext: FieldSetEntry): void {
    super.abandonLayout(ownerContext);
    this.restoreMinHeight(ownerContext);
  }

  override getLayoutItems(): Component[] {
    const { legend } = this.owner;
    return legend ? [legend] : [];
  }

  override calculateOwnerWidthFromContentWidth(ownerContext: FieldSetEntry, contentWidth: number): number {
    const { legendContext } = ownerContext;
    // Content 80 wide under a legend of 120 gives 120.
    const width = legendContext ? Math.max(contentWidth, legendContext.getProp('width')) : contentWidth;
    return super.calculateOwnerWidthFromContentWidth(ownerContext, width);
  }

  /**
   * The legend's height replaces the top border instead of adding to it. With content 0, padding
   * 10, legend 20 and borders of 1, the result is 0 + 10 + 20 + 1 = 31; without a legend it is 12.
   */
  override calculateOwnerHeightFromContentHeight(ownerContext: FieldSetEntry): number {
    const { legendContext } = ownerContext;
    const { top, bottom } = ownerContext.getBorderInfo();
    return (
      ownerContext.getProp('contentHeight') +
      ownerContext.getPaddingInfo().height +
      (legendContext ? legendContext.getProp('height') : top) +
      bottom
    );
  }

  override publishInnerHeight(ownerContext: FieldSetEntry, height: number): void {
    const { legendContext } = ownerContext;
    const legendHeight = legendContext ? legendContext.getProp('height') : 0;
    // Until the legend's height is known nothing is published, and `done` = false asks for another
    // pass.
    if (legendHeight === undefined) {
      this.done = false;
    } else {
      super.publishInnerHeight(ownerContext, height - legendHeight);
    }
  }
}
