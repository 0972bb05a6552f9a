import { define } from '../../../core/class/define';
import type { ContextEntry } from '../../ContextEntry';
import { measure } from '../../measure';
import { AutoComponentLayout } from '../AutoComponentLayout';

type Dimension = 'width' | 'height';

/** Gives a labelled container's items the room that label and messages leave. */
export class FieldContainerLayout extends AutoComponentLayout {
  static {
    define(this, 'Dova.layout.component.field.FieldContainer', {
      alias: 'layout.fieldcontainer',
      type: 'fieldcontainer',
      waitForOuterWidthInDom: true,
      waitForOuterHeightInDom: true,
    });
  }

  override beginLayout(ownerContext: ContextEntry): void {
    super.beginLayout(ownerContext);
    // Its size is that of the items, label and messages together.
    ownerContext.hasRawContent = true;
    ownerContext.containerElContext = ownerContext.getEl('containerEl');
  }

  override measureContentWidth(ownerContext: ContextEntry): number {
    return this.measureItems(ownerContext, 'width');
  }

  override measureContentHeight(ownerContext: ContextEntry): number {
    return this.measureItems(ownerContext, 'height');
  }

  /** What the items take, once they are arranged. */
  private measureItems(ownerContext: ContextEntry, name: Dimension): number {
    return ownerContext.hasDomProp('containerLayoutDone')
      ? measure(this.owner.containerEl, name)
      : Number.NaN;
  }

  override calculateOwnerWidthFromContentWidth(ownerContext: ContextEntry, contentWidth: number): number {
    return super.calculateOwnerWidthFromContentWidth(ownerContext, contentWidth) + this.getWidthAdjustment();
  }

  override calculateOwnerHeightFromContentHeight(ownerContext: ContextEntry, contentHeight: number): number {
    return (
      super.calculateOwnerHeightFromContentHeight(ownerContext, contentHeight) + this.getHeightAdjustment()
    );
  }

  override publishInnerWidth(ownerContext: ContextEntry, width: number): void {
    ownerContext.containerElContext.setWidth(Math.max(0, width - this.getWidthAdjustment()));
  }

  override publishInnerHeight(ownerContext: ContextEntry, height: number): void {
    ownerContext.containerElContext.setHeight(Math.max(0, height - this.getHeightAdjustment()));
  }

  /** What stands beside the items: the label, messages at the side, padding. */
  getWidthAdjustment(): number {
    const { owner } = this;
    const hasLabel = owner.labelAlign !== 'top' && owner.hasVisibleLabel();
    const hasError = owner.msgTarget === 'side' && owner.hasActiveError();
    return (
      (hasLabel ? owner.labelWidth + (owner.labelPad || 0) : 0) +
      (hasError ? owner.errorWrapEl.getWidth() : 0) +
      owner.bodyEl.getPadding('lr')
    );
  }

  /** What stands above and below them. */
  getHeightAdjustment(): number {
    const { owner } = this;
    const hasLabel = owner.labelAlign === 'top' && owner.hasVisibleLabel();
    const hasError = owner.msgTarget === 'under' && owner.hasActiveError();
    return (
      (hasLabel ? owner.labelEl.getHeight() : 0) +
      (hasError ? owner.errorWrapEl.getHeight() : 0) +
      owner.bodyEl.getPadding('tb')
    );
  }
}
