import { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import { callback } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import { htmlEncode } from '../../core/StringUtil';
import { Format } from '../../core/text/Format';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import { BaseField, type BaseFieldEvents, type BaseFieldOptions } from './BaseField';
import type { InputData } from './inputMarkup';

export interface DisplayFieldOptions extends BaseFieldOptions {
  listeners: Listeners<BaseFieldEvents<DisplayField>> | null;
  /** Shows the value as text. False makes it markup, and then texts that people have typed must be encoded. */
  htmlEncode: boolean;
  /** Makes the markup that stands for a value. */
  renderer: string | ((this: any, value: any, field: DisplayField) => unknown) | null;
  scope: any;
  /** Width of the value's element in pixels. */
  inputWidth: number | null;
}

export interface DisplayField extends Omit<DisplayFieldOptions, keyof BaseFieldOptions> {
  getInputWidth(): number | null;
  setInputWidth(width: number | null): this;
}

/** Shows a value among fields. */
export class DisplayField extends BaseField {
  static {
    define(this, 'Dova.form.field.Display', {
      alternateClassName: ['Dova.form.DisplayField', 'Dova.form.Display'],
      wtype: 'displayfield',
      config: { inputWidth: null },
      fieldCls: 'w-form-display-field',
      fieldBodyCls: 'w-form-display-field-body',
      readOnly: true,
      focusable: false,
      skipLabelForAttribute: true,
      htmlEncode: true,
      noWrap: false,
      validateOnChange: false,
      submitValue: false,
      fieldSubTpl: new XTemplate({ fn: writeValue }),
    });
  }

  constructor(options?: Partial<DisplayFieldOptions>) {
    super(options as Partial<BaseFieldOptions>);
  }

  override getSubTplData(renderData: Record<string, any>): InputData {
    return { ...super.getSubTplData(renderData), value: this.getDisplayValue() };
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    if (this.inputWidth !== null) {
      this.updateInputWidth(this.inputWidth);
    }
  }

  updateInputWidth(width: number | null): void {
    this.inputEl?.setWidth(width);
  }

  /** Nobody types here. */
  override initEvents(): void {
    Component.prototype.initEvents.call(this);
  }

  override getValue(): any {
    return this.value;
  }

  override valueToRaw(value: any): any {
    return value || value === 0 || value === false ? value : '';
  }

  override getRawValue(): any {
    return this.rawValue;
  }

  override setRawValue(value: any): any {
    this.rawValue = value ?? '';
    if (this.rendered) {
      this.inputEl.setHtml(this.getDisplayValue());
      this.updateLayout();
    }
    return this.rawValue;
  }

  /** The markup that shows the value. */
  getDisplayValue(): string {
    const { rawValue, renderer } = this;
    const shown = renderer
      ? callback(renderer, this.scope, [rawValue, this], 0, this, this)
      : this.htmlEncode
        ? htmlEncode(rawValue)
        : rawValue;
    return String(shown ?? '');
  }

  override isDirty(): boolean {
    return false;
  }

  override isValid(): boolean {
    return true;
  }

  override validate(): boolean {
    return true;
  }
}

function writeValue(out: string[], data: InputData): void {
  const { $comp, id, cmpId, ui, fieldCls, tabIdx, inputAttrTpl, childElCls } = data;
  out.push(
    markup`<div id="${id}" data-ref="inputEl" role="textbox" aria-readonly="true"`,
    Format.attributes({ 'aria-labelledby': `${cmpId}-labelEl`, ...$comp.ariaAttributes }),
    inputAttrTpl ? ` ${inputAttrTpl}` : '',
    markup` tabindex="${tabIdx ?? -1}" class="${fieldCls} ${fieldCls}-${ui}${childElCls}">${data.value}</div>`,
  );
}

declare module '../../component/widgets' {
  interface Widgets {
    displayfield: { type: DisplayField; options: DisplayFieldOptions };
  }
}
