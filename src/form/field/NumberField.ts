import { define } from '../../core/class/define';
import { isNumber, isString } from '../../core/lang';
import { NumberUtil } from '../../core/NumberUtil';
import { htmlEncode, StringUtil } from '../../core/StringUtil';
import { Format } from '../../core/text/Format';
import type { DovaEvent } from '../../event/Event';
import type { InputData } from './inputMarkup';
import { SpinnerField, type SpinnerFieldOptions } from './Spinner';

export interface NumberFieldOptions extends SpinnerFieldOptions {
  allowDecimals: boolean;
  /** Whether people can type numbers such as "1e9". */
  allowExponential: boolean;
  /** By default that of `Format`. */
  decimalSeparator: string | null;
  /** Decimals to which values are rounded. */
  decimalPrecision: number;
  /** False sends a point, whatever the separator is. */
  submitLocaleSeparator: boolean;
  minValue: number;
  maxValue: number;
  /** What a step adds or takes away. */
  step: number;
  /** Characters that can always be typed. */
  baseChars: string;
  /** Also takes characters out that belong to no number. */
  autoStripChars: boolean;
  minText: string;
  maxText: string;
  nanText: string;
  negativeText: string;
}

export interface NumberField extends Omit<NumberFieldOptions, keyof SpinnerFieldOptions> {}

const unlimited = Number.MAX_VALUE;
const decimalNumber = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i;

/** By decimal separator, what separates groups of digits beside it, and decimals in other countries. */
const otherSeparators: Record<string, string> = { '.': ',', ',': '.' };
const groupedNumbers: Record<string, RegExp> = {
  ',': /^\s*[+-]?[1-9]\d{0,2}(,\d{3})+(\.\d*)?(?![\d.,])/,
  '.': /^\s*[+-]?[1-9]\d{0,2}(\.\d{3})+(,\d*)?(?![\d.,])/,
};

/** Some languages write "1 234,50", and so do their grids, from which people copy. */
const groupBlanks = /(?<=\d)\s(?=\d{3}(?!\d))/g;

/** A number, typed or stepped to. */
export class NumberField extends SpinnerField {
  static {
    define(this, 'Dova.form.field.Number', {
      alternateClassName: ['Dova.form.NumberField', 'Dova.form.Number'],
      wtype: 'numberfield',
      allowDecimals: true,
      allowExponential: true,
      decimalSeparator: null,
      decimalPrecision: 2,
      submitLocaleSeparator: true,
      minValue: Number.NEGATIVE_INFINITY,
      maxValue: unlimited,
      step: 1,
      baseChars: '0123456789',
      autoStripChars: false,
      minText: 'The minimum value for this field is {0}',
      maxText: 'The maximum value for this field is {0}',
      nanText: '{0} is not a valid number',
      negativeText: 'The value cannot be negative',
      spinUpDisabledByToggle: false,
      spinDownDisabledByToggle: false,
    });
  }

  /** Whether it is the limits that hold a direction back, not the program. */
  declare spinUpDisabledByToggle: boolean;
  declare spinDownDisabledByToggle: boolean;

  constructor(options?: Partial<NumberFieldOptions>) {
    super(options);
  }

  override initComponent(): void {
    this.decimalSeparator ??= Format.decimalSeparator;
    super.initComponent();
    this.setMinValue(this.minValue);
    this.setMaxValue(this.maxValue);
  }

  override getSubTplData(renderData: Record<string, any>): InputData {
    const data = super.getSubTplData(renderData);
    const { minValue, maxValue, value } = this;
    const attributes = data.inputElAriaAttributes;
    if (attributes) {
      if (minValue > Number.NEGATIVE_INFINITY) {
        attributes['aria-valuemin'] = minValue;
      }
      if (maxValue < unlimited) {
        attributes['aria-valuemax'] = maxValue;
      }
      if (isNumber(value) && value >= minValue && value <= maxValue) {
        attributes['aria-valuenow'] = value;
      }
    }
    return data;
  }

  // ---- Between number and text

  /** Reads "1,234.5" and "1,5" as they are meant, in fields with a point and the other way round, and "$5" as 5. */
  override processRawValue(given: any): any {
    const raw = super.processRawValue(given);
    if (!isString(raw)) {
      return raw;
    }
    const point = this.decimalSeparator as string;
    const other = otherSeparators[point];
    const text = raw
      .replace(groupBlanks, '')
      .replace(Format.currencySign, '')
      .replace(/\p{Sc}/gu, '')
      .replace('\u2212', '-');
    if (!other) {
      return text;
    }
    const count = (mark: string) => text.split(mark).length - 1;
    if (groupedNumbers[other]?.test(text)) {
      return text.replaceAll(other, '');
    }
    if (count(point) + count(other) > 1 && groupedNumbers[point]?.test(text)) {
      return text.replaceAll(point, '').replace(other, point);
    }
    return !count(point) && count(other) === 1 ? text.replace(other, point) : text;
  }

  /** The text with a point, as numbers are read. */
  private withPoint(value: any): string {
    return String(value ?? '').replace(this.decimalSeparator as string, '.');
  }

  /** The number as people here write it. */
  private withSeparator(number: unknown): string {
    return String(number).replace('.', this.decimalSeparator as string);
  }

  /** The number that a text begins with, or null. */
  parseValue(value: any): number | null {
    const number = Number.parseFloat(this.withPoint(value));
    return Number.isFinite(number) ? number : null;
  }

  fixPrecision(value: any): any {
    if (value === undefined || Number.isNaN(Number(value))) {
      return '';
    }
    if (!value) {
      return value;
    }
    const precision = this.allowDecimals ? Math.max(this.decimalPrecision, 0) : 0;
    return Number(NumberUtil.toFixed(Number(value), precision));
  }

  override rawToValue(text: any): any {
    return this.fixPrecision(this.parseValue(text)) ?? (text || null);
  }

  override valueToRaw(value: any): any {
    return this.withSeparator(this.fixPrecision(this.parseValue(value)) ?? '');
  }

  override getSubmitValue(): any {
    const text = super.getSubmitValue();
    return this.submitLocaleSeparator ? text : this.withPoint(text);
  }

  override setValue(...args: any[]): any {
    // What people type isn't written anew because the view model has heard of it.
    const isEcho = this.hasFocus && args[0] === this.value && this.getBind()?.['value']?.syncing;
    return isEcho ? this : super.setValue(...args);
  }

  override onBlur(event: DovaEvent): void {
    const value = this.rawToValue(this.processRawValue(this.getRawValue()));
    if (value !== null && value !== '') {
      const text = this.getRawValue();
      this.setValue(value);
      if (!this.destroyed && this.getRawValue() !== text) {
        // With a rest behind the number, it was none for the view model.
        this.publishValue();
      }
    }
    if (!this.destroyed) {
      super.onBlur(event);
    }
  }

  override onChange(value: any, old: any): void {
    this.toggleSpinners();
    super.onChange(value, old);
    if (!this.destroyed) {
      this.setAriaNumber('aria-valuenow', isNumber(value) ? value : null);
    }
  }

  private setAriaNumber(name: string, value: number | null): void {
    const dom = this.rendered ? this.ariaEl?.dom : null;
    if (value === null) {
      dom?.removeAttribute(name);
    } else {
      dom?.setAttribute(name, value);
    }
  }

  // ---- Checks

  override getErrors(...[given]: [value?: any]): string[] {
    const value = given === undefined ? this.processRawValue(this.getRawValue()) : given;
    const errors = super.getErrors(value);
    const text = this.withPoint(value);
    if (!text) {
      return errors;
    }
    if (!decimalNumber.test(text.trim())) {
      errors.push(StringUtil.format(this.nanText, htmlEncode(text)));
    }
    const number = this.parseValue(text) ?? 0;
    const { minValue, maxValue } = this;
    if (minValue === 0 && number < 0) {
      errors.push(this.negativeText);
    } else if (number < minValue) {
      errors.push(StringUtil.format(this.minText, this.withSeparator(minValue)));
    }
    if (number > maxValue) {
      errors.push(StringUtil.format(this.maxText, this.withSeparator(maxValue)));
    }
    return errors;
  }

  // ---- Limits

  setMinValue(value: any): void {
    const minValue = NumberUtil.from(value, Number.NEGATIVE_INFINITY);
    this.minValue = minValue;
    this.toggleSpinners();
    this.setAriaNumber('aria-valuemin', minValue > Number.NEGATIVE_INFINITY ? minValue : null);
    if (!this.disableKeyFilter) {
      this.updateKeyFilter();
    }
  }

  private updateKeyFilter(): void {
    const { allowExponential, allowDecimals, decimalSeparator, minValue } = this;
    const separators = `${decimalSeparator}${otherSeparators[decimalSeparator as string] ?? ''}`;
    const more = allowExponential
      ? `${separators}e+-`
      : `${allowDecimals ? separators : ''}${minValue < 0 ? '-' : ''}`;
    const allowed = StringUtil.escapeRegex(this.baseChars + more);
    this.maskRe = new RegExp(`[${allowed}]`);
    if (this.autoStripChars) {
      this.stripCharsRe = new RegExp(`[^${allowed}]`, 'gi');
    }
  }

  setMaxValue(value: any): void {
    const maxValue = NumberUtil.from(value, unlimited);
    this.maxValue = maxValue;
    this.setAriaNumber('aria-valuemax', maxValue < unlimited ? maxValue : null);
    this.toggleSpinners();
  }

  // ---- Steps

  /** Lets people step as far as the limits allow. */
  toggleSpinners(): void {
    const value = this.getValue();
    const isOpen = !isNumber(value);
    if (this.spinUpEnabled || this.spinUpDisabledByToggle) {
      this.setSpinUpEnabled(isOpen || value < this.maxValue, true);
    }
    if (this.spinDownEnabled || this.spinDownDisabledByToggle) {
      this.setSpinDownEnabled(isOpen || value > this.minValue, true);
    }
  }

  override setSpinUpEnabled(enabled: boolean, byLimits?: boolean): void {
    super.setSpinUpEnabled(enabled);
    this.spinUpDisabledByToggle = !!byLimits && !enabled;
  }

  override setSpinDownEnabled(enabled: boolean, byLimits?: boolean): void {
    super.setSpinDownEnabled(enabled);
    this.spinDownDisabledByToggle = !!byLimits && !enabled;
  }

  override onSpinUp(): void {
    this.stepBy(this.step);
  }

  override onSpinDown(): void {
    this.stepBy(-this.step);
  }

  private stepBy(amount: number): void {
    if (!this.readOnly) {
      const value = this.getValue();
      const start = isNumber(value) ? value : 0;
      this.setSpinValue(NumberUtil.constrain(start + amount, this.minValue, this.maxValue));
    }
  }

  setSpinValue(value: number): void {
    const isTooLong = this.enforceMaxLength && String(this.fixPrecision(value)).length > this.maxLength;
    if (!isTooLong) {
      this.setValue(value);
    }
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    numberfield: { type: NumberField; options: NumberFieldOptions };
  }
}
