import { define } from '../../core/class/define';
import { isArray, isDate, toList } from '../../core/lang';
import { NumberUtil } from '../../core/NumberUtil';
import type { Listeners } from '../../core/Observable';
import { StringUtil } from '../../core/StringUtil';
import { DateUtil } from '../../core/text/DateUtil';
import { XTemplate } from '../../core/text/XTemplate';
import { written } from '../../data/field/Types';
import { type DayParts, TimePicker } from '../../picker/TimePicker';
import { ComboBox, type ComboBoxEvents, type ComboBoxOptions } from './ComboBox';
import type { QueryPlan } from './comboQueries';
import {
  exampleOf,
  formatText,
  isTextPlace,
  parseIso,
  parseText,
  parseWithFormats,
  writeLike,
} from './dateTexts';

export interface TimeFieldOptions extends ComboBoxOptions {
  listeners: Listeners<ComboBoxEvents<TimeField>> | null;
  /** Formats in which people may type a time as well, with "|" between them. */
  altFormats: string;
  /** Format of the text that is sent, if it isn't `format`. */
  submitFormat: string | null;
  /** Minutes between the times of the list. */
  increment: number;
  /** Moves every time to the nearest of the list. */
  snapToIncrement: boolean;
  /** A date, whose day doesn't count, or the text of a time. */
  minValue: Date | string | null;
  maxValue: Date | string | null;
  /** "{0}" stands for the limit. */
  minText: string;
  maxText: string;
  pickerMaxHeight: number;
}

export interface TimeField extends Omit<TimeFieldOptions, keyof ComboBoxOptions | 'minValue' | 'maxValue'> {}

/** A text that stands for a time of the day. People type it, or choose it from a list. */
export class TimeField extends ComboBox {
  static {
    define(this, 'Dova.form.field.Time', {
      alternateClassName: ['Dova.form.TimeField', 'Dova.form.Time'],
      wtype: 'timefield',
      config: { displayField: 'disp' },
      valueField: 'date',
      queryMode: 'local',
      triggerCls: 'w-form-time-trigger',
      valuePublishEvent: ['select', 'blur'],
      automaticDisplayTpl: new XTemplate({ fn: writeTimes }),
      format: 'g:i A',
      altFormats:
        'g:ia|g:iA|g:i a|g:i A|h:i|g:i|H:i|ga|ha|gA|h a|g a|g A|gi|hi|gia|hia|g|H|gi a|hi a|giA|hiA|gi A|hi A',
      increment: 15,
      snapToIncrement: false,
      pickerMaxHeight: 300,
      initDate: '1/1/2008',
      initDateFormat: 'j/n/Y',
      initDateParts: [2008, 0, 1],
      minText: 'The time in this field must be equal to or after {0}',
      maxText: 'The time in this field must be equal to or before {0}',
      invalidText: '{0} is not a valid time',
      formatText: 'Expected time format HH:MM space AM or PM',
    });
  }

  declare picker: TimePicker;
  declare minValue: Date | null;
  declare maxValue: Date | null;
  /** Takes the place of `altFormats`. */
  declare altFormatsArray?: readonly string[];
  /** The day that all times lie on, as a text, its format, and in numbers. */
  declare initDate: string;
  declare initDateFormat: string;
  declare initDateParts: DayParts;

  constructor(options?: Partial<TimeFieldOptions>) {
    super(options as Partial<ComboBoxOptions>);
  }

  override initComponent(): void {
    this.setLimit(this.minValue, true);
    this.setLimit(this.maxValue, false);
    this.store = TimePicker.createStore(this.format, this.increment);
    super.initComponent();
  }

  // ---- Texts and times

  /** The day of all times at one of them. */
  getInitDate(hours = 0, minutes = 0, seconds = 0): Date {
    return new Date(...this.initDateParts, hours, minutes, seconds);
  }

  private toInitDate(date: Date): Date {
    return this.getInitDate(date.getHours(), date.getMinutes(), date.getSeconds());
  }

  /** The time that a text gives in any of the formats, or null. */
  parseDate(value: any): any {
    if (!value) {
      return value;
    }
    const { format, altFormats, altFormatsArray } = this;
    const read = (text: string, each: string) => this.safeParse(text, each);
    const readAny = (text: string) => parseWithFormats(text, format, altFormatsArray ?? altFormats, read);
    const date = isDate(value)
      ? value
      : // The pad of digits has no colon, and many countries write a point.
        (readAny(String(value)) ??
        readAny(String(value).replace(/[.,]/, ':')) ??
        parseIso(`2008-01-01T${value}`));
    return date && this.snapToIncrement ? this.snap(date) : date;
  }

  /** Steps count from midnight, as those of the list do. */
  private snap(date: Date): Date {
    const step = this.increment * 60_000;
    const midnight = DateUtil.clearTime(date, true).getTime();
    const last = Math.floor((24 * 3_600_000 - 1) / step) * step;
    return new Date(midnight + NumberUtil.snap(date.getTime() - midnight, step, 0, last));
  }

  safeParse(text: string, format: string): Date | null {
    const { initDate, initDateFormat } = this;
    return DateUtil.formatContainsDateInfo(format)
      ? parseText(text, format)
      : parseText(`${initDate} ${text}`, `${initDateFormat} ${format}`);
  }

  formatDate(value: any): string {
    return toList(value)
      .map((each) => formatText(each, this.format))
      .join(this.delimiter);
  }

  override describeFormat(): string {
    return exampleOf(this.format);
  }

  override valueToRaw(value: any): string {
    return this.formatDate(this.parseDate(value));
  }

  override rawToValue(value: any): any {
    return isArray(value) ? value.map((each) => this.parseDate(each)) : this.parseDate(value) || null;
  }

  // ---- The value

  override getValue(): any {
    return this.rawToValue(super.getValue());
  }

  /** Takes dates of any day, and texts. */
  override setValue(...[given]: any[]): any {
    const toTime = (value: any) => {
      const date = value?.isModel ? null : this.parseDate(value);
      return isDate(date) ? this.toInitDate(date) : value;
    };
    return super.setValue(isArray(given) ? given.map(toTime) : toTime(given));
  }

  override findRecordByValue(value: any): any {
    return super.findRecordByValue(isDate(value) ? value : this.parseDate(value));
  }

  /** Where only the list counts, its times can be typed in any way. */
  override findRecordByTyping(text: string): any {
    const time = this.forceSelection && this.readText(text);
    const record = time && this.findRecordByValue(time);
    return record && this.isInStore(record) ? record : super.findRecordByTyping(text);
  }

  override isEqual(a: any, b: any): boolean {
    const [first, second] = [toList(a), toList(b)];
    const isSame = (date: any, index: number) =>
      isDate(date) && isDate(second[index]) && DateUtil.isEqual(date, second[index]);
    return first.length === second.length && first.every(isSame);
  }

  /** Records may have texts. */
  override mergeValue(value: any, former: any, type?: string): any {
    const time = this.parseDate(former);
    const isSame = isDate(time) ? isDate(value) && this.isEqual(value, this.toInitDate(time)) : !value;
    if (isSame || !isDate(value)) {
      return isSame ? former : value;
    }
    if (isTextPlace(former, type)) {
      const formats = [this.format, ...(this.altFormatsArray ?? this.altFormats.split('|'))];
      const parse = (text: string, format: string) => this.safeParse(text, format);
      return (
        writeLike(former, value, formats, parse, addDay) ??
        formatText(value, this.submitFormat || this.format)
      );
    }
    return isDate(former) ? addDay(value, former) : value;
  }

  override getSubmitValue(): any {
    const format = this.submitFormat || this.format;
    const texts = toList(this.getValue()).map((date) => {
      const text = formatText(date, format);
      written.dates.set(text, (former = date) =>
        formatText(former, format) === text ? former : addDay(date, former),
      );
      return text;
    });
    return texts.length ? texts.join(this.delimiter) : null;
  }

  override getModelData(includeEmptyText?: boolean, isSubmitting?: boolean): Record<string, any> | null {
    const data = super.getModelData(includeEmptyText, isSubmitting);
    // A date would bring a day that nobody has entered.
    return data && isSubmitting ? (this.getSubmitData() ?? data) : data;
  }

  /** What is no time stays as it was typed. */
  override readText(text: string): any {
    const time = this.parseDate(text);
    return time ? this.toInitDate(time) : undefined;
  }

  override afterQuery(plan: QueryPlan): void {
    super.afterQuery(plan);
    if (!this.destroyed && this.validateOnChange && !this.getValue() && this.getTypedText()) {
      this.validate();
    }
  }

  /** The list begins with midnight, but who types "12" means noon. */
  override findTypedItem(): number {
    const time = this.isTyping() && this.parseDate(this.getTypedText());
    const record = isDate(time) && this.findRecordByValue(time);
    return record && this.store.contains(record) ? this.store.indexOf(record) : super.findTypedItem();
  }

  // ---- Checks

  override getErrors(given?: any): string[] {
    const text = given === undefined ? this.getTypedText() : this.formatDate(given);
    const errors = super.getErrors(text);
    const isOwn = text === this.getTypedText() && !this.isTyped();
    // Nobody needs to read what the list has written.
    const entries =
      (isOwn && this.displayTplData?.map(({ date, disp }) => date ?? disp)) || this.splitText(text);
    const times = entries.map((entry) => [entry, this.parseDate(entry)]);
    for (const [entry, time] of times) {
      if (!time) {
        const shown = [StringUtil.htmlEncode(entry), exampleOf(this.format)];
        errors.push(StringUtil.format(this.invalidText, ...shown));
      }
    }
    if (!errors.length) {
      const { minValue, maxValue } = this;
      const dates = times.map(([, time]) => this.toInitDate(time));
      if (minValue && dates.some((date) => date < minValue)) {
        errors.push(StringUtil.format(this.minText, this.formatDate(minValue)));
      }
      if (maxValue && dates.some((date) => date > maxValue)) {
        errors.push(StringUtil.format(this.maxText, this.formatDate(maxValue)));
      }
    }
    return errors;
  }

  private splitText(text: string): string[] {
    return (this.multiSelect ? text.split(this.delimiter) : [text]).filter(Boolean);
  }

  setLimit(given: Date | string | null | undefined, isMin: boolean): void {
    const date: Date | null = this.parseDate(given) || null;
    const limit = date && this.toInitDate(date);
    if (limit) {
      limit.setMilliseconds((date as Date).getMilliseconds());
    }
    this[isMin ? 'minValue' : 'maxValue'] = limit;
  }

  setMinValue(time?: Date | string | null): void {
    this.setLimit(time, true);
    this.picker?.setMinValue(this.minValue);
    this.onRulesChange();
  }

  setMaxValue(time?: Date | string | null): void {
    this.setLimit(time, false);
    this.picker?.setMaxValue(this.maxValue);
    this.onRulesChange();
  }

  // ---- The list

  override createPicker(): TimePicker {
    const { minValue, maxValue, increment, format, pickerMaxHeight, listConfig } = this;
    this.listConfig = {
      wtype: 'timepicker',
      minValue,
      maxValue,
      increment,
      format,
      maxHeight: pickerMaxHeight,
      ...listConfig,
    } as TimeFieldOptions['listConfig'];
    return super.createPicker() as TimePicker;
  }
}

/** A time on the day that a record had before, which is none of the field's. */
function addDay(time: Date, former: Date): Date {
  const date = new Date(former);
  date.setHours(time.getHours(), time.getMinutes(), time.getSeconds(), 0);
  return date;
}

/** Times that the list doesn't have come as dates. */
function writeTimes(out: string[], entries: readonly any[], field: TimeField): void {
  out.push(
    entries
      .map((entry) => (typeof entry === 'string' ? entry : field.formatDate(entry.disp)))
      .join(field.delimiter),
  );
}

declare module '../../component/widgets' {
  interface Widgets {
    timefield: { type: TimeField; options: TimeFieldOptions };
  }
}
