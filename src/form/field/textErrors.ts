import { raise } from '../../core/lang';
import { StringUtil } from '../../core/StringUtil';
import { BaseField } from './BaseField';
import type { TextField } from './TextField';
import { VTypes } from './VTypes';

/** Whether a text has the pattern, wherever the last search with the same expression has ended. */
export function matches(pattern: RegExp, text: string): boolean {
  pattern.lastIndex = 0;
  return pattern.test(text);
}

/** What can be wrong with a text. */
export const textErrors = {
  getErrors(this: TextField, given?: any): string[] {
    const value = given === undefined ? this.processRawValue(this.getRawValue()) : (given ?? '');
    const text = String(value);
    const { validator, vtype, regex, allowBlank, minLength, maxLength } = this;
    const errors = BaseField.prototype.getErrors.call(this, value);
    if (validator) {
      const result = validator.call(this, value);
      if (result !== true) {
        errors.push(result as string);
      }
    }
    const isBlank = !(this.allowOnlyWhitespace ? text : text.trim());
    if (isBlank) {
      if (!allowBlank) {
        errors.push(this.blankText);
      }
      if (!this.validateBlank) {
        return errors;
      }
    }
    if (!isBlank && text.length < minLength) {
      errors.push(StringUtil.format(this.minLengthText, minLength));
    }
    if (text.length > maxLength) {
      errors.push(StringUtil.format(this.maxLengthText, maxLength));
    }
    if (vtype && !VTypes[vtype]) {
      raise(`${this.id}: there is no "vtype" named "${vtype}"`);
    }
    if (vtype && !VTypes[vtype](text, this)) {
      errors.push(this.vtypeText || VTypes[`${vtype}Text`]);
    }
    if (regex && !matches(regex, text)) {
      errors.push(this.regexText || this.invalidText);
    }
    return errors;
  },
};
