import { tellEntry } from '../../core/app/entry';
import { define } from '../../core/class/define';
import { isDate, isString, ownDate } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import { StringUtil } from '../../core/StringUtil';
import { DateUtil } from '../../core/text/DateUtil';
import { written } from '../../data/field/Types';
import type { DovaEvent } from '../../event/DovaEvent';
import { DatePicker, type DatePickerOptions } from '../../picker/DatePicker';
import { atTimeOf, hasTime, keepShownTime } from '../../picker/dayTimes';
import { type DisabledDates, isDisabledText, toExpression } from '../../picker/disabledDates';
import {
  exampleOf,
  formatsLike,
  formatText,
  isTextPlace,
  parseText,
  parseWithFormats,
  writeLike,
} from './dateTexts';
import type { InputData } from './inputMarkup';
import { PickerField, type PickerFieldEvents, type PickerFieldOptions } from './PickerField';

export interface DateFieldEvents extends PickerFieldEvents<DateField> {
  /** A date is chosen in the picker. */
  select: [field: DateField, date: Date];
}

/** What the field shares with its picker. In its own texts "{0}" stands for a limit, or for a disabled date. */
type SharedOptions = Pick<
  DatePickerOptions,
  | 'showToday'
  | 'startDay'
  | 'disabledDays'
  | 'disabledDates'
  | 'minText'
  | 'maxText'
  | 'disabledDaysText'
  | 'disabledDatesText'
  | 'ariaMinText'
  | 'ariaMaxText'
  | 'ariaDisabledDaysText'
  | 'ariaDisabledDatesText'
>;

export interface DateFieldOptions extends PickerFieldOptions, SharedOptions {
  listeners: Listeners<DateFieldEvents> | null;
  /** Formats in which people may type a date as well, with "|" between them. */
  altFormats: string;
  /** Format of the text that is sent, if it isn't `format`. */
  submitFormat: string | null;
  /** Format of the limits in texts for assistive technology. */
  ariaFormat: string;
  /** False lets a 31st month roll over into later years. */
  useStrict: boolean;
  /** The time at which texts without one are read, and its format. The date has none. */
  initTime: string;
  initTimeFormat: string;
  /** A date, or its text. */
  minValue: Date | string | null;
  maxValue: Date | string | null;
}

export interface DateField
  extends Omit<DateFieldOptions, keyof PickerFieldOptions | 'minValue' | 'maxValue'> {}

/** A text that stands for a day. People type it, or choose it from a month's sheet. */
export class DateField extends PickerField {
  static {
    define(this, 'Dova.form.field.Date', {
      alternateClassName: ['Dova.form.DateField', 'Dova.form.Date'],
      wtype: 'datefield',
      componentCls: 'w-form-field-date',
      ariaRole: 'combobox',
      keyMap: { scope: 'this', 'ALT+DOWN': 'onDownArrow' },
      matchFieldWidth: false,
      triggerCls: 'w-form-date-trigger',
      valuePublishEvent: ['select', 'blur'],
      format: 'm/d/Y',
      altFormats: 'm/d/Y|n/j/Y|n/j/y|m/j/y|n/d/y|m/j/Y|n/d/Y|m-d-y|m-d-Y|m/d|m-d|md|mdy|mdY|d|Y-m-d|n-j|n/j',
      ariaFormat: 'M j Y',
      initTime: '12',
      initTimeFormat: 'H',
      showToday: true,
      startDay: 0,
      invalidText: '{0} is not a valid date - it must be in the format {1}',
      minText: 'The date in this field must be equal to or after {0}',
      maxText: 'The date in this field must be equal to or before {0}',
      ariaMinText: 'The date must be equal to or after {0}',
      ariaMaxText: 'The date must be equal to or before {0}',
      disabledDaysText: 'Disabled',
      ariaDisabledDaysText: 'This day of week is disabled',
      disabledDatesText: 'Disabled',
      ariaDisabledDatesText: 'This date cannot be selected',
      formatText: 'Expected date format {0}.',
      rawDate: null,
      rawDateText: '',
    });
  }

  declare picker: DatePicker;
  declare minValue: Date | null;
  declare maxValue: Date | null;
  declare disabledDatesRE: RegExp | null;
  /** The value: a date with the time that it came with, a text that is none, or null. */
  declare rawDate: Date | string | null;
  /** The text that shows it. */
  declare rawDateText: string;
  /** The value that went with `lastValue`, which is a text here. */
  declare lastDate: Date | string | null;

  constructor(options?: Partial<DateFieldOptions>) {
    super(options as Partial<PickerFieldOptions>);
  }

  override initComponent(): void {
    if (this.altFormats === DateField.prototype.altFormats) {
      this.altFormats = formatsLike(this.format, this.altFormats);
    }
    this.minValue = this.toLimit(this.minValue);
    this.maxValue = this.toLimit(this.maxValue);
    this.disabledDatesRE = toExpression(this.disabledDates, this.format);
    super.initComponent();
  }

  override initValue(): void {
    const { value } = this;
    this.value = isString(value) ? this.rawToValue(value) : value;
    super.initValue();
    this.lastValue = this.getRawValue();
    this.lastDate = this.rawDate;
  }

  override getSubTplData(renderData: Record<string, any>): InputData {
    const { id } = this;
    const data = super.getSubTplData(renderData);
    if (!this.ariaStaticRoles[this.ariaRole]) {
      Object.assign(data.ariaElAttributes ?? {}, {
        'aria-owns': `${id}-inputEl ${id}-picker-eventEl`,
        'aria-controls': `${id}-picker-eventEl`,
        'aria-autocomplete': 'none',
      });
    }
    return data;
  }

  // ---- Texts and dates

  /** The date that a text gives in any of the formats. Dates, and nothing, stay as they are. */
  parseDate(value: any): any {
    return !value || isDate(value)
      ? value
      : parseWithFormats(String(value), this.format, this.altFormats, (text, format) =>
          this.safeParse(text, format),
        );
  }

  /** Reads a text without a time at noon, which no change of the clocks skips. */
  safeParse(text: string, format: string): Date | null {
    const { useStrict, initTime, initTimeFormat } = this;
    if (DateUtil.formatContainsHourInfo(format)) {
      return parseText(text, format, useStrict);
    }
    const date = parseText(`${text} ${initTime}`, `${format} ${initTimeFormat}`, useStrict);
    return date && DateUtil.clearTime(date);
  }

  formatDate(value: any, format?: string): any {
    return formatText(value, format || this.format);
  }

  override describeFormat(): string {
    return exampleOf(this.format);
  }

  override rawToValue(text: any): any {
    return text === this.rawDateText ? this.rawDate : this.parseDate(text) || (text ? String(text) : null);
  }

  override valueToRaw(value: any): any {
    return this.formatDate(this.parseDate(value) || value);
  }

  // ---- The value

  /** What the text stands for, though no check may have seen yet what people have typed. */
  override getValue(): any {
    return ownDate(this.rawToValue(this.getRawValue())) || null;
  }

  /** Takes a date or its text. One that can't be read stands there as if it had been typed. */
  override setValue(value?: any, ...more: any[]): any {
    const date = isDate(value) ? ownDate(value) : this.rawToValue(value);
    const { rawDateText: text, rawDate: former } = this;
    this.lastValue = text;
    this.lastDate = former;
    // Before the text is written: who reads that finds the time of the day here.
    this.rawDate = date;
    this.rawDateText = this.formatDate(date) ?? '';
    super.setValue(this.rawDate, ...more);
    if (!this.destroyed && this.rawDateText === text && isDate(date) && Number(date) !== Number(former)) {
      // Another time of a day is no change that shows.
      this.publishValue();
    }
    return this;
  }

  override setRawValue(value: any): any {
    const text = super.setRawValue(this.formatDate(value));
    this.rawDate = isDate(value) ? value : this.rawToValue(text);
    this.rawDateText = text;
    return text;
  }

  override checkChange(): void {
    if (this.suspendCheckChange || this.destroying || this.destroyed) {
      return;
    }
    const text = this.getRawValue();
    const { lastValue, lastDate } = this;
    if (this.didValueChange(text, lastValue)) {
      this.rawDate = this.rawToValue(text);
      this.rawDateText = text;
      this.lastValue = text;
      this.lastDate = this.rawDate;
      if (isDate(this.rawDate) && isDate(lastDate) && DateUtil.isEqual(this.rawDate, lastDate)) {
        // The same day in another format
        this.autoSize();
        return;
      }
      this.fireEvent('change', this, this.getValue(), lastDate);
      if (!this.destroyed) {
        this.onChange(text, lastValue);
      }
    }
  }

  override getSubmitValue(): any {
    const value = this.getValue();
    const format = this.submitFormat || this.format;
    const text = this.formatDate(value, format) ?? '';
    if (isDate(value)) {
      const hasHours = DateUtil.formatContainsHourInfo(format);
      const day = DateUtil.clearTime(value, true);
      written.dates.set(text, (former = day) => (hasHours ? value : atTimeOf(day, former)));
    }
    return text;
  }

  /** Records may have texts, also such that are no dates. */
  override mergeValue(value: any, former: any, type?: string): any {
    if (!isDate(value)) {
      return super.mergeValue(value, former);
    }
    if (isString(former) && this.isEqual(value, this.parseDate(former))) {
      return former;
    }
    const merge = (date: Date, before: Date) => this.addTime(date, before);
    if (isTextPlace(former, type)) {
      const formats = [this.format, ...this.altFormats.split('|')];
      const parse = (text: string, format: string) => this.safeParse(text, format);
      return (
        writeLike(former, value, formats, parse, merge) ??
        this.formatDate(value, this.submitFormat || this.format)
      );
    }
    return super.mergeValue(type && isDate(former) ? merge(value, former) : value, former);
  }

  /** A day at the time that a record had before, which isn't this field's to change unless it shows it. */
  private addTime(day: Date, former: Date): Date {
    return hasTime(day) || DateUtil.formatContainsHourInfo(this.format) ? day : atTimeOf(day, former);
  }

  override isUnread(): boolean {
    return isString(this.getValue());
  }

  override getModelData(includeEmptyText?: boolean, isSubmitting?: boolean): Record<string, any> | null {
    const data = super.getModelData(includeEmptyText, isSubmitting);
    return data && isSubmitting && this.submitFormat && this.getValue() ? this.getSubmitData() : data;
  }

  // ---- Checks

  override getErrors(given?: any): string[] {
    const value = this.formatDate(given === undefined ? this.processRawValue(this.getRawValue()) : given);
    const errors = super.getErrors(value);
    if (value == null || value === '') {
      return errors;
    }
    const { format, minValue, maxValue, disabledDays, disabledDatesRE } = this;
    const date = this.parseDate(value);
    if (!date) {
      const { invalidText } = this;
      errors.push(StringUtil.format(invalidText, StringUtil.htmlEncode(value), exampleOf(format)));
      return errors;
    }
    const day = DateUtil.clearTime(date, true);
    const text = this.formatDate(date);
    // Where only months are shown, that of the limit begins before it.
    if (minValue && day < DateUtil.clearTime(minValue, true) && text !== this.formatDate(minValue)) {
      errors.push(StringUtil.format(this.minText, this.formatDate(minValue)));
    }
    if (maxValue && day > DateUtil.clearTime(maxValue, true)) {
      errors.push(StringUtil.format(this.maxText, this.formatDate(maxValue)));
    }
    if (disabledDays?.some((each) => Number(each) === date.getDay())) {
      errors.push(this.disabledDaysText);
    }
    if (disabledDatesRE && isDisabledText(text, disabledDatesRE)) {
      errors.push(StringUtil.format(this.disabledDatesText, text));
    }
    return errors;
  }

  private toLimit(value: Date | string | null | undefined): Date | null {
    return ownDate(this.parseDate(value)) || null;
  }

  setMinValue(value?: Date | string | null): void {
    const minValue = this.toLimit(value);
    const { picker } = this;
    this.minValue = minValue;
    if (picker) {
      picker.minText = StringUtil.format(this.minText, this.formatDate(minValue));
      picker.setMinDate(minValue);
    }
    this.onRulesChange();
  }

  setMaxValue(value?: Date | string | null): void {
    const maxValue = this.toLimit(value);
    const { picker } = this;
    this.maxValue = maxValue;
    if (picker) {
      picker.maxText = StringUtil.format(this.maxText, this.formatDate(maxValue));
      picker.setMaxDate(maxValue);
    }
    this.onRulesChange();
  }

  setDisabledDays(days?: readonly number[] | null): void {
    this.disabledDays = days ?? null;
    this.picker?.setDisabledDays(this.disabledDays);
    this.onRulesChange();
  }

  setDisabledDates(dates?: DisabledDates | null): void {
    this.disabledDates = dates ?? null;
    this.disabledDatesRE = toExpression(dates, this.format);
    this.picker?.setDisabledDates(this.disabledDatesRE);
    this.onRulesChange();
  }

  // ---- The picker

  override createPicker(): DatePicker {
    const { id, format, ariaFormat, minValue, maxValue } = this;
    const insert = (text: string, limit: Date | null, limitFormat = format) =>
      StringUtil.format(text, this.formatDate(limit, limitFormat));
    return new DatePicker({
      id: `${id}-picker`,
      pickerField: this,
      floating: true,
      hidden: true,
      preventRefocus: true,
      minDate: minValue,
      maxDate: maxValue,
      disabledDatesRE: this.disabledDatesRE,
      disabledDatesText: this.disabledDatesText.replaceAll('{0}', '%0'),
      ariaDisabledDatesText: this.ariaDisabledDatesText,
      disabledDays: this.disabledDays,
      disabledDaysText: this.disabledDaysText,
      ariaDisabledDaysText: this.ariaDisabledDaysText,
      format,
      showToday: this.showToday,
      startDay: this.startDay,
      minText: insert(this.minText, minValue),
      maxText: insert(this.maxText, maxValue),
      ariaMinText: insert(this.ariaMinText, minValue, ariaFormat),
      ariaMaxText: insert(this.ariaMaxText, maxValue, ariaFormat),
      listeners: { select: this.onSelect, tabout: this.onTabOut, scope: this } as object,
      keyNavConfig: {
        esc: (event: DovaEvent) => {
          // Windows around the field close by it as well.
          event.stopEvent();
          this.onTabOut();
        },
      },
    });
  }

  override onExpand(): void {
    const { rawDate } = this;
    this.picker?.setValue(isDate(rawDate) ? rawDate : new Date());
  }

  onSelect(_picker: DatePicker, day: Date): void {
    const date = keepShownTime(day, this.getValue(), this.format);
    tellEntry(this, () => {
      this.setValue(date);
      if (!this.destroyed) {
        this.fireEvent('select', this, date);
      }
    });
    if (!this.destroyed) {
      this.onTabOut();
    }
  }

  onTabOut(): void {
    this.collapse();
  }

  /** Shows a date that was typed in another format in that of the field. Who opens the calendar is still at it. */
  override beforeBlur(event: DovaEvent): void {
    const value = this.getValue();
    if (isDate(value) && !this.picker?.owns(event.relatedTarget)) {
      this.setValue(value);
    }
    if (!this.destroyed) {
      super.beforeBlur(event);
    }
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    datefield: { type: DateField; options: DateFieldOptions };
  }
}
