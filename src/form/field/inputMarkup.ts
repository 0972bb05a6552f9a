import { htmlEncode } from '../../core/StringUtil';
import { Format } from '../../core/text/Format';
import { markup } from '../../core/text/markup';

/** What an input is written from. Its style follows once it is there: strict pages drop styles from markup. */
export interface InputData extends Record<string, any> {
  ui: string;
  cmpId: string;
  id: string;
  name: string;
  disabled: boolean;
  readOnly: boolean;
  value: any;
  type: string;
  fieldCls: string;
  inputCls?: string;
  typeCls: string;
  fieldStyle: string;
  childElCls: string;
  tabIdx?: number;
  placeholder?: string | null;
  maxLength?: number;
  /** Name of the member whose element has the role. */
  ariaEl: string;
  /** Attributes of that element; values are encoded when they are written. */
  ariaElAttributes?: Record<string, unknown>;
  inputElAriaAttributes?: Record<string, unknown>;
  inputAttrTpl?: string;
}

const attribute = (name: string, value: unknown) =>
  value == null || value === '' ? '' : ` ${name}="${htmlEncode(value)}"`;

const roleAttributes = ({ ariaEl, ariaElAttributes }: InputData) =>
  ariaEl === 'inputEl' ? Format.attributes(ariaElAttributes) : '';

/** What input and text area have alike. */
function writeCommon(out: string[], data: InputData): void {
  out.push(
    attribute('placeholder', data.placeholder),
    attribute('maxlength', data.maxLength),
    data.readOnly ? ' readonly="readonly"' : '',
    data.disabled ? ' disabled="disabled"' : '',
    attribute('tabindex', data.tabIdx),
    roleAttributes(data),
    Format.attributes(data.inputElAriaAttributes),
    markup` class="${data.fieldCls} ${data.typeCls} ${data.typeCls}-${data.ui} ${data.editableCls ?? ''} ${data.inputCls ?? ''}${data.childElCls}" autocomplete="off"`,
  );
}

export function writeInput(out: string[], data: InputData): void {
  out.push(
    markup`<input id="${data.id}" data-ref="inputEl" type="${data.type}"`,
    data.inputAttrTpl ? ` ${data.inputAttrTpl}` : '',
    ' size="1"',
    attribute('name', data.name),
    attribute('value', data.value),
  );
  writeCommon(out, data);
  out.push('>');
}

export function writeTextArea(out: string[], data: InputData): void {
  out.push(
    markup`<textarea id="${data.id}" data-ref="inputEl"`,
    data.inputAttrTpl ? ` ${data.inputAttrTpl}` : '',
    attribute('name', data.name),
  );
  writeCommon(out, data);
  // The parser drops the first line break.
  out.push('>', data.value ? `\n${htmlEncode(data.value)}` : '', '</textarea>');
}
