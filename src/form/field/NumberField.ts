import { tellEntry } from '../../core/app/entry';
import { define } from '../../core/class/define';
import { isNumber, isString } from '../../core/lang';
import { NumberUtil } from '../../core/NumberUtil';
import type { Listeners } from '../../core/Observable';
import { htmlEncode, StringUtil } from '../../core/StringUtil';
import { Format } from '../../core/text/Format';
import { readNumber } from '../../core/text/readNumber';
import type { DovaEvent } from '../../event/DovaEvent';
import type { InputData } from './inputMarkup';
import { SpinnerField, type SpinnerFieldEvents, type SpinnerFieldOptions } from './SpinnerField';

export interface NumberFieldOptions extends SpinnerFieldOptions {
  listeners: Listeners<SpinnerFieldEvents<NumberField>> | null;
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
      if (minValue >= 0) {
        // Some telephones have a keyboard with digits alone, which lacks the minus.
        attributes.inputmode = this.allowDecimals ? 'decimal' : 'numeric';
      }
    }
    return data;
  }

  // ---- Between number and text

  /** Writes a number from elsewhere as it is written here: "EUR 1,234.50" becomes "1234,50". */
  override processRawValue(given: any): any {
    const text = super.processRawValue(given);
    if (!isString(text)) {
      return text;
    }
    // Where three decimals count, "12.345" has them, as "12.5" has one: it would be a thousand times as much.
    const hasPoint = this.allowDecimals && this.decimalPrecision > 2 && /^[^.,]*\.[^.,]*$/.test(text);
    const read = readNumber(text, hasPoint ? '.' : (this.decimalSeparator as string));
    return read ? this.withSeparator(read.numeral) + read.unit : text.trim() && text;
  }

  /** The text with a point, as numbers are read. */
  private withPoint(value: any): string {
    return String(value ?? '').replace(this.decimalSeparator as string, '.');
  }

  /** The number as people here write it. */
  private withSeparator(number: unknown): string {
    return String(number).replace('.', this.decimalSeparator as string);
  }

  /** The number that a text stands for, with or without a unit behind it; else null. Programs write a point. */
  parseValue(value: any): number | null {
    const text = String(value ?? '').trim();
    const point = decimalNumber.test(text) ? '.' : (this.decimalSeparator as string);
    const number = Number(readNumber(text, point)?.numeral ?? Number.NaN);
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

  override isUnread(): boolean {
    return isString(this.getValue());
  }

  override beforeBlur(event: DovaEvent): void {
    this.assertValue();
    if (!this.destroyed) {
      super.beforeBlur(event);
    }
  }

  /** A unit behind the number would keep it from counting. */
  override settleInPlace(): void {
    const isWhole = this.valueToRaw(this.getValue()) === this.getRawValue();
    if (!isWhole && this.getErrors().length) {
      this.assertValue();
    }
  }

  /** Writes what was typed as numbers are written here. What isn't one stays as it is. */
  override assertValue(): void {
    const text = this.getRawValue();
    const value = this.getValue();
    if (text && !isString(value)) {
      this.setValue(value);
      if (!this.destroyed && this.getRawValue() !== text) {
        // With a unit behind it, it was no number for the view model.
        this.publishValue();
      }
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

  override getErrors(given?: any): string[] {
    const value = given === undefined ? this.processRawValue(this.getRawValue()) : given;
    const errors = super.getErrors(value);
    const text = String(value ?? '');
    if (!text) {
      return errors;
    }
    const read = this.parseValue(text);
    if (read === null || !decimalNumber.test(this.withPoint(text).trim())) {
      errors.push(StringUtil.format(this.nanText, htmlEncode(text)));
    }
    const number = read ?? 0;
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
    this.onRulesChange();
  }

  private updateKeyFilter(): void {
    const { allowExponential, allowDecimals, decimalSeparator, minValue } = this;
    const separators = `.,${decimalSeparator}`;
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
    this.onRulesChange();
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
    const value = this.getValue();
    // A text that is no number isn't given up for one.
    if (!this.readOnly && !isString(value)) {
      const next = NumberUtil.constrain((value ?? 0) + amount, this.minValue, this.maxValue);
      tellEntry(this, () => this.setSpinValue(next));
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
