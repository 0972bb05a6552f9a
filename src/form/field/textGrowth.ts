import { htmlEncode } from '../../core/StringUtil';
import type { TextField } from './TextField';

export type TextGrowth = typeof textGrowth;

/** Fields that are as wide as their text. */
export const textGrowth = {
  /** The text that needs the room. */
  getGrowWidth(this: TextField): string {
    return this.inputEl.dom.value;
  },

  autoSize(this: TextField): void {
    if (!this.grow || !this.rendered || !this.getSizeModel().width.auto) {
      return;
    }
    const { growMin, growMax, growAppend, bodyEl, inputWrap, triggerWrap } = this;
    const text = this.getGrowWidth() || (this.hasFocus ? '' : (this.emptyText ?? ''));
    if (text === this.grownFor) {
      return;
    }
    this.grownFor = text;
    const width =
      this.inputEl.getTextWidth(htmlEncode(text) + growAppend) +
      this.inputEl.getPadding('lr') +
      this.triggerEl.elements.reduce((sum: number, each: any) => sum + each.dom.offsetWidth, 0) +
      inputWrap.getBorderWidth('lr') +
      triggerWrap.getBorderWidth('lr');
    const size = Math.min(Math.max(width, growMin), growMax);
    bodyEl.setWidth(size);
    this.updateLayout();
    this.fireEvent('autosize', this, size);
  },
};
