import { htmlEncode } from '../../core/StringUtil';
import { markup } from '../../core/text/markup';
import { getScrollbarSize } from '../../dom/pageSize';
import { ToolTip } from '../../tip/ToolTip';
import type { RowEditor } from './RowEditor';

interface State {
  /** The list of errors, once it has been needed. */
  tooltip?: ToolTip | null;
}

export type RowEditorErrors = typeof rowEditorErrors & State;

/** What is wrong with a row that is being edited. */
export const rowEditorErrors = {
  onValidityChange(this: RowEditor, _form: unknown, valid: boolean): void {
    this.toggleUpdateButton(valid);
  },

  onErrorChange(this: RowEditor): void {
    if (!this.errorSummary || !this.context) {
      return;
    }
    if (this.form.hasInvalidField()) {
      this.showToolTip();
    } else {
      this.hideToolTip();
    }
  },

  toggleUpdateButton(this: RowEditor, enabled: boolean): void {
    const button = this.floatingButtons?.down('#update');
    if (button) {
      button.setDisabled(!enabled);
    } else {
      this.updateButtonDisabled = !enabled;
    }
  },

  getToolTip(this: RowEditor): ToolTip {
    if (!this.tooltip) {
      this.tooltip = new ToolTip({
        cls: 'w-grid-row-editor-errors',
        title: this.errorsText,
        autoHide: false,
        closable: true,
        closeAction: 'disable' as never,
        anchorToTarget: true,
        constrainPosition: true,
      });
      // As an item of the grid it hides together with it.
      this.grid.add(this.tooltip);
      this.mon(this.grid, 'afterlayout', this.repositionTip, this);
    }
    return this.tooltip;
  },

  showToolTip(this: RowEditor): void {
    if (this.wrapAnim) {
      this.wrapAnim.on('afteranimate', () => this.context && this.showToolTip(), this, { single: true });
      return;
    }
    const tip = this.getToolTip();
    tip.enable();
    tip.update(this.getErrors());
    this.placeToolTip(tip);
  },

  hideToolTip(this: RowEditor): void {
    if (this.tooltip?.rendered) {
      this.tooltip.disable();
    }
  },

  repositionTip(this: RowEditor): void {
    if (this.tooltip?.isVisible()) {
      this.placeToolTip(this.tooltip);
    }
  },

  /** Puts the list beside the editor, or where there is no room at the field that it begins with. */
  placeToolTip(this: RowEditor, tip: ToolTip): void {
    if (!tip.rendered) {
      // Only now it has a size.
      tip.showBy(this.el);
    }
    const room = document.documentElement.clientWidth - this.el.getRight();
    const isBeside = room > tip.getWidth() + 2 * getScrollbarSize().width;
    const field = this.getFields().find((each) => !each.hidden && each.hasActiveError?.());
    tip.anchor = isBeside ? 'left' : this._buttonsOnTop ? 'top' : 'bottom';
    tip.targetOffset = isBeside ? [getScrollbarSize().width, 0] : null;
    tip.showBy((isBeside ? this : (field ?? this)).el);
    this.syncEditorClip();
  },

  /** The first error of each field as a list, or that there are changes to be kept or dropped. */
  getErrors(this: RowEditor): string {
    const errors = this.getFields().flatMap((field) => {
      const [message] = field.getErrors?.() ?? [];
      return message ? [`${field.column.text}: ${htmlEncode(message)}`] : [];
    });
    if (!errors.length && !this.autoCancel && this.isDirty()) {
      errors.push(htmlEncode(this.dirtyText));
    }
    const items = errors.map((error) => markup`<li class="${this.errorCls}">${error}</li>`);
    return `<ul class="w-list-plain">${items.join('')}</ul>`;
  },
};
