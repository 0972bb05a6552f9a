import { define } from '../core/class/define';
import type { AnyClass } from '../core/class/types';
import { Filter } from '../core/collection/Filter';
import { raise } from '../core/lang';
import { DateUtil } from '../core/text/DateUtil';
import { Model, type ModelClass } from '../data/model/Model';
import { Store } from '../data/store/Store';
import { BoundList, type BoundListOptions } from '../view/BoundList';

/** Year, month from 0, and day. */
export type DayParts = readonly [year: number, month: number, day: number];

export interface TimePickerOptions extends BoundListOptions {
  /** Minutes between two times. */
  increment: number;
  format: string;
  /** Times of the day; the day itself doesn't count. */
  minValue: Date | null;
  maxValue: Date | null;
  /** The day that all times lie on, so that they can be compared. */
  initDate: DayParts;
}

export interface TimePicker extends Omit<TimePickerOptions, keyof BoundListOptions> {}

/** A list of the times of a day. */
export class TimePicker extends BoundList {
  static {
    define(this, 'Dova.picker.Time', {
      wtype: 'timepicker',
      config: { store: true },
      increment: 15,
      format: 'g:i A',
      displayField: 'disp',
      initDate: [2008, 0, 1],
      componentCls: 'w-timepicker',
      alignOnScroll: false,
      loadMask: false,
    });
  }

  /** Records of times: their text and the date. */
  static readonly modelType = define(null, {
    extend: Model as unknown as AnyClass,
    fields: ['disp', 'date'],
  }) as unknown as ModelClass;

  declare absMin: Date;
  declare absMax: Date;
  declare rangeFilter?: Filter | null;

  constructor(options?: Partial<TimePickerOptions>) {
    super(options);
  }

  /** A store of all times of a day. */
  static createStore(format: string, increment: number): Store {
    const [year, month, day]: DayParts = this.prototype.initDate;
    const data: object[] = [];
    if (!(increment > 0)) {
      raise(`Times can't be ${increment} minutes apart`);
    }
    for (let minutes = 0; minutes < 24 * 60; minutes += increment) {
      const date = new Date(year, month, day, 0, minutes);
      data.push({ id: minutes + 1, disp: DateUtil.format(date, format), date });
    }
    // Most lists are never opened, so that their records can wait.
    return new Store({ model: this.modelType, autoDestroy: true, manyRows: 1, data } as object);
  }

  override initComponent(): void {
    const [year, month, day] = this.initDate;
    this.absMin = new Date(year, month, day);
    this.absMax = new Date(year, month, day, 23, 59);
    this.store = this.toStore(this.store);
    super.initComponent();
    this.updateList();
  }

  private toStore(given: any): any {
    return given === true ? TimePicker.createStore(this.format, this.increment) : given;
  }

  override setStore(store: any): this {
    // While options are applied, the format and the increment aren't there yet.
    super.setStore(this.isBound ? this.toStore(store) : store);
    if (this.isBound) {
      this.updateList();
    }
    return this;
  }

  /** Moves a date to the day of the list. */
  normalizeDate(date: Date): Date {
    date.setFullYear(...(this.initDate as [number, number, number]));
    return date;
  }

  setMinValue(date: Date | null): void {
    this.minValue = date;
    this.updateList();
  }

  setMaxValue(date: Date | null): void {
    this.maxValue = date;
    this.updateList();
  }

  /** Leaves out the times beyond the limits. */
  updateList(): void {
    const { store, minValue, maxValue, rangeFilter } = this;
    const min = this.normalizeDate(new Date(minValue ?? this.absMin));
    const max = this.normalizeDate(new Date(maxValue ?? this.absMax));
    if (minValue || maxValue || rangeFilter) {
      this.rangeFilter = new Filter({
        id: `${this.id}-range`,
        filterFn: (record: Model) => record.get('date') >= min && record.get('date') <= max,
      });
      store.addFilter(this.rangeFilter);
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    timepicker: { type: TimePicker; options: TimePickerOptions };
  }
}
