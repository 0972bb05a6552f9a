/*
 * Lays out a rich text editor made of a toolbar, an editing frame and a text area inside a
 * labelled field container. The start of a run collects the entries of these parts, and each cycle
 * then gives the body and both editing areas default sizes where the owner's size models leave
 * them open. Later the inherited calculations add label, messages and padding, and the overrides
 * here add the border around toolbar and text.
 */
import { define } from '../../../core/class/define';
import { isString } from '../../../core/lang';
import type { HtmlEditor } from '../../../form/field/HtmlEditor';
import type { ContextEntry } from '../../ContextEntry';
import { type FieldContainerEntry, FieldContainerLayout } from './FieldContainerLayout';

/** What the layout notes of its owner. */
interface HtmlEditorEntry extends FieldContainerEntry {
  toolbarContext: ContextEntry;
  inputCmpContext: ContextEntry;
  bodyCellContext: ContextEntry;
  textAreaContext: ContextEntry;
  iframeContext: ContextEntry;
}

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

  declare owner: HtmlEditor;
  /**
   * Height for the frame and the text area alike when the owner's height is auto.
   */
  declare naturalHeight: number;
  declare naturalWidth: number;

  override beginLayout(ownerContext: HtmlEditorEntry): void {
    // Goes first: it also stores `containerElContext`, which the size methods below rely on.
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

  override beginLayoutCycle(ownerContext: HtmlEditorEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    const { widthModel, heightModel, bodyCellContext, textAreaContext, iframeContext } = ownerContext;
    const { width, ownerLayout } = this.owner;
    // A width given as a string, such as '50%', is left to the document, and so is an editor in a
    // form layout; neither gets the 300.
    if (widthModel.natural && !isString(width) && ownerLayout?.type !== 'form') {
      bodyCellContext.setWidth(this.naturalWidth);
    }
    // Both areas are treated alike, so switching between them keeps the height.
    for (const area of [iframeContext, textAreaContext]) {
      if (heightModel.auto) {
        // Clearing the inline height matters after a change from auto: the earlier 150px would
        // otherwise stay on the element.
        area.setHeight(this.naturalHeight);
      } else {
        // They fill what the tool bar leaves.
        area.el.dom.style.height = '';
      }
    }
  }

  /** The toolbar and the text lie in a frame. */
  override calculateOwnerWidthFromContentWidth(ownerContext: HtmlEditorEntry, contentWidth: number): number {
    const frame = ownerContext.containerElContext.getBorderInfo().width;
    // Super adds side label, side message and body padding; with a label of 100, a pad of 5 and
    // borders of 2 in all, the editor is 107 wider than its content when nothing else takes room.
    return super.calculateOwnerWidthFromContentWidth(ownerContext, contentWidth) + frame;
  }

  override calculateOwnerHeightFromContentHeight(
    ownerContext: HtmlEditorEntry,
    contentHeight: number,
  ): number {
    const frame = ownerContext.containerElContext.getBorderInfo().height;
    return super.calculateOwnerHeightFromContentHeight(ownerContext, contentHeight) + frame;
  }

  override publishInnerWidth(ownerContext: HtmlEditorEntry, width: number): void {
    if (ownerContext.widthModel.natural) {
      // The document has sized the body, which in tables depends on other labels.
      ownerContext.containerElContext.setWidth(this.owner.bodyEl.getWidth(true));
    } else {
      super.publishInnerWidth(ownerContext, width);
    }
  }
}
