import { define } from '../../core/class/define';
import type { ContextEntry } from '../ContextEntry';
import { SizeModel } from '../SizeModel';
import { BodyComponentLayout } from './BodyComponentLayout';

/** Counts the legend, which lies over the top border, into a field set's size. */
export class FieldSetLayout extends BodyComponentLayout {
  static {
    define(this, 'Dova.layout.component.FieldSet', {
      alias: 'layout.fieldset',
      type: 'fieldset',
      defaultCollapsedWidth: 100,
    });
  }

  declare defaultCollapsedWidth: number;

  beforeLayoutCycle(ownerContext: ContextEntry): void {
    if (this.owner.collapsed) {
      ownerContext.heightModel = SizeModel.shrinkWrap;
    }
  }

  override beginLayout(ownerContext: ContextEntry): void {
    super.beginLayout(ownerContext);
    const { legend } = this.owner;
    if (legend) {
      ownerContext.legendContext = ownerContext.context.getCmp(legend);
    }
  }

  override beginLayoutCycle(ownerContext: ContextEntry, firstCycle?: boolean): void {
    const { owner } = this;
    super.beginLayoutCycle(ownerContext, firstCycle);
    if (owner.collapsed) {
      ownerContext.setContentHeight(0);
      // Later cycles of the run find the minimum already gone.
      ownerContext.restoreMinHeight ??= owner.minHeight;
      owner.minHeight = null;
      if (ownerContext.widthModel.shrinkWrap) {
        ownerContext.setContentWidth(this.lastComponentSize?.contentWidth ?? this.defaultCollapsedWidth);
      }
    }
  }

  private restoreMinHeight({ restoreMinHeight }: ContextEntry): void {
    if (restoreMinHeight != null) {
      this.owner.minHeight = restoreMinHeight;
    }
  }

  override finishedLayout(ownerContext: ContextEntry): void {
    super.finishedLayout(ownerContext);
    this.restoreMinHeight(ownerContext);
  }

  override abandonLayout(ownerContext: ContextEntry): void {
    super.abandonLayout(ownerContext);
    this.restoreMinHeight(ownerContext);
  }

  override getLayoutItems(): any[] {
    const { legend } = this.owner;
    return legend ? [legend] : [];
  }

  override calculateOwnerWidthFromContentWidth(ownerContext: ContextEntry, contentWidth: number): number {
    const { legendContext } = ownerContext;
    const width = legendContext ? Math.max(contentWidth, legendContext.getProp('width')) : contentWidth;
    return super.calculateOwnerWidthFromContentWidth(ownerContext, width);
  }

  override calculateOwnerHeightFromContentHeight(ownerContext: ContextEntry): number {
    const { legendContext } = ownerContext;
    const { top, bottom } = ownerContext.getBorderInfo();
    return (
      ownerContext.getProp('contentHeight') +
      ownerContext.getPaddingInfo().height +
      (legendContext ? legendContext.getProp('height') : top) +
      bottom
    );
  }

  override publishInnerHeight(ownerContext: ContextEntry, height: number): void {
    const { legendContext } = ownerContext;
    const legendHeight = legendContext ? legendContext.getProp('height') : 0;
    if (legendHeight === undefined) {
      this.done = false;
    } else {
      super.publishInnerHeight(ownerContext, height - legendHeight);
    }
  }
}
