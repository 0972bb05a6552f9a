import { define } from '../../../core/class/define';
import { isString } from '../../../core/lang';
import type { ContextEntry } from '../../ContextEntry';
import { FieldContainerLayout } from './FieldContainerLayout';

/** Gives an editor of formatted text a size where nothing else does: its frame has no content that could. */
export class HtmlEditorLayout extends FieldContainerLayout {
  static {
    define(this, 'Dova.layout.component.field.HtmlEditor', {
      alias: 'layout.htmleditor',
      type: 'htmleditor',
      naturalHeight: 150,
      naturalWidth: 300,
    });
  }

  declare naturalHeight: number;
  declare naturalWidth: number;

  override beginLayout(ownerContext: ContextEntry): void {
    super.beginLayout(ownerContext);
    const { toolbar, inputCmp } = this.owner;
    Object.assign(ownerContext, {
      toolbarContext: ownerContext.context.getCmp(toolbar),
      inputCmpContext: ownerContext.context.getCmp(inputCmp),
      bodyCellContext: ownerContext.getEl('bodyEl'),
      textAreaContext: ownerContext.getEl('textareaEl'),
      iframeContext: ownerContext.getEl('iframeEl'),
    });
  }

  override beginLayoutCycle(ownerContext: ContextEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    const { widthModel, heightModel, bodyCellContext, textAreaContext, iframeContext } = ownerContext;
    const { width, ownerLayout } = this.owner;
    const areas: ContextEntry[] = [iframeContext, textAreaContext];
    if (widthModel.natural && !isString(width) && ownerLayout?.type !== 'form') {
      bodyCellContext.setWidth(this.naturalWidth);
    }
    for (const area of areas) {
      if (heightModel.auto) {
        area.setHeight(this.naturalHeight);
      }
    }
  }

  /** The toolbar and the text lie in a frame. */
  override calculateOwnerWidthFromContentWidth(ownerContext: ContextEntry, contentWidth: number): number {
    const frame = ownerContext.containerElContext.getBorderInfo().width;
    return super.calculateOwnerWidthFromContentWidth(ownerContext, contentWidth) + frame;
  }

  override calculateOwnerHeightFromContentHeight(ownerContext: ContextEntry, contentHeight: number): number {
    const frame = ownerContext.containerElContext.getBorderInfo().height;
    return super.calculateOwnerHeightFromContentHeight(ownerContext, contentHeight) + frame;
  }

  override publishInnerWidth(ownerContext: ContextEntry, width: number): void {
    if (ownerContext.widthModel.natural) {
      // The document has sized the body, which in tables depends on other labels.
      ownerContext.containerElContext.setWidth(this.owner.bodyEl.getWidth(true));
    } else {
      super.publishInnerWidth(ownerContext, width);
    }
  }
}
