import { define } from '../../../core/class/define';
import type { FieldContainer } from '../../../form/FieldContainer';
import type { ContextEntry } from '../../ContextEntry';
import { measure } from '../../measure';
import { AutoComponentLayout } from '../AutoComponentLayout';

type Dimension = 'width' | 'height';

/** What the layout notes of its owner. */
export interface FieldContainerEntry extends ContextEntry {
  containerElContext: ContextEntry;
}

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
  declare owner: FieldContainer;

  override beginLayout(ownerContext: FieldContainerEntry): void {
    super.beginLayout(ownerContext);
    // The container's size is that of the items, label and messages together.
    ownerContext.hasRawContent = true;
    ownerContext.containerElContext = ownerContext.getEl('containerEl')!;
  }

  override measureContentWidth(ownerContext: FieldContainerEntry): number {
    return this.measureItems(ownerContext, 'width');
  }

  override measureContentHeight(ownerContext: FieldContainerEntry): number {
    return this.measureItems(ownerContext, 'height');
  }

  /** What the items take, once they are arranged. */
  private measureItems(ownerContext: FieldContainerEntry, name: Dimension): number {
    return ownerContext.hasDomProp('containerLayoutDone')
      ? measure(this.owner.containerEl, name)
      : Number.NaN;
  }

  override calculateOwnerWidthFromContentWidth(
    ownerContext: FieldContainerEntry,
    contentWidth: number,
  ): number {
    return super.calculateOwnerWidthFromContentWidth(ownerContext, contentWidth) + this.getWidthAdjustment();
  }

  override calculateOwnerHeightFromContentHeight(
    ownerContext: FieldContainerEntry,
    contentHeight: number,
  ): number {
    const height = Math.max(contentHeight, this.getSideLabelHeight());
    return super.calculateOwnerHeightFromContentHeight(ownerContext, height) + this.getHeightAdjustment();
  }

  /** What the text of a label beside the items needs: its element is as high as they are. */
  private getSideLabelHeight(): number {
    const { labelAlign, labelEl } = this.owner;
    return labelAlign !== 'top' && this.owner.hasVisibleLabel()
      ? labelEl.getPadding('tb') + (labelEl.dom.firstElementChild as HTMLElement).offsetHeight
      : 0;
  }

  override publishInnerWidth(ownerContext: FieldContainerEntry, width: number): void {
    ownerContext.containerElContext.setWidth(Math.max(0, width - this.getWidthAdjustment()));
  }

  override publishInnerHeight(ownerContext: FieldContainerEntry, height: number): void {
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
