import { define } from '../../core/class/define';
import { isString } from '../../core/lang';
import { htmlEncode } from '../../core/StringUtil';
import { XTemplate } from '../../core/text/XTemplate';
import { TextMetrics } from '../../dom/TextMetrics';
import type { DovaEvent } from '../../event/DovaEvent';
import { isTextKey } from '../../event/textKeys';
import { type InputData, writeTextArea } from './inputMarkup';
import { TextField, type TextFieldOptions } from './TextField';

export interface TextAreaOptions extends TextFieldOptions {
  /** Whether Enter alone fires "specialkey". */
  enterIsSpecial: boolean;
  /** With `grow`: text beyond `growMax` has no scroll bar. */
  preventScrollbars: boolean;
}

export interface TextArea extends Omit<TextAreaOptions, keyof TextFieldOptions> {}

/** Several lines of text. */
export class TextArea extends TextField {
  static {
    define(this, 'Dova.form.field.TextArea', {
      alternateClassName: 'Dova.form.TextArea',
      wtype: ['textarea', 'textareafield'],
      growMin: 60,
      growMax: 1000,
      growAppend: '\n-',
      enterIsSpecial: false,
      preventScrollbars: false,
      returnRe: /\r/g,
      inputCls: 'w-form-textarea',
      extraFieldBodyCls: 'w-form-textarea-body',
      ariaAttributes: { 'aria-multiline': true },
      needsMaxCheck: false,
      fieldSubTpl: new XTemplate({ fn: writeTextArea }),
    });
  }

  /** What never gets into the text, nor out of it. */
  declare returnRe: RegExp;
  /** Browsers keep to the greatest length themselves. */
  declare readonly needsMaxCheck: boolean;

  constructor(options?: Partial<TextAreaOptions>) {
    super(options);
  }

  override getSubTplData(renderData: Record<string, any>): InputData {
    const data = super.getSubTplData(renderData);
    if (this.grow && this.preventScrollbars) {
      data.fieldStyle += `;overflow:hidden;height:${this.growMin}px`;
    }
    return data;
  }

  stripReturns(value: any): any {
    return value && isString(value) ? value.replace(this.returnRe, '') : value;
  }

  override transformRawValue(text: any): any {
    return this.stripReturns(text);
  }

  override valueToRaw(value: any): any {
    return super.valueToRaw(this.stripReturns(value));
  }

  override getValue(): any {
    return this.stripReturns(super.getValue());
  }

  override isEqual(a: any, b: any): boolean {
    return this.isEqualAsString(a, b);
  }

  override fireKey(event: DovaEvent, target?: any): void {
    const isEnter = event.getKey() === event['ENTER'];
    if (event.isSpecialKey() && (this.enterIsSpecial || !isEnter || event.hasModifier())) {
      this.fireEvent('specialkey', this, event, target);
    }
    if (isEnter && isTextKey(event)) {
      // Enter ends the line, and does nothing around the field.
      event.stopPropagation();
    }
  }

  /** Another width may mean other lines. */
  override afterComponentLayout(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.afterComponentLayout(width, height, oldWidth, oldHeight);
    this.autoSize();
  }

  /** Makes the field as high as its text, once it has its width. */
  override autoSize(): void {
    if (!this.grow || !this.componentLayoutCounter || !this.getSizeModel().height.auto) {
      return;
    }
    const { inputEl, inputWrap, triggerWrap, growMin, growMax, bodyEl } = this;
    const width = inputEl.getWidth(true);
    if (!width) {
      return;
    }
    const text = this.getValue() ?? '';
    const state = `${width} ${text}`;
    if (state === this.grownFor) {
      return;
    }
    this.grownFor = state;
    const markup = (htmlEncode(text) || '&#160;') + this.growAppend;
    const { height } = TextMetrics.measure(
      inputEl,
      `<div class="w-form-textarea-text">${markup.replace(/\n/g, '<br>')}</div>`,
      width,
    );
    const size = Math.min(
      Math.max(
        height + inputEl.getPadding('tb') + inputWrap.getBorderWidth('tb') + triggerWrap.getBorderWidth('tb'),
        growMin,
      ),
      growMax,
    );
    bodyEl.setHeight(size);
    this.updateLayout();
    this.fireEvent('autosize', this, size);
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    textarea: { type: TextArea; options: TextAreaOptions };
    textareafield: Widgets['textarea'];
  }
}
