import type { Button } from '../button/Button';
import type { SplitButton } from '../button/SplitButton';
import { Component, type ComponentEvents, type ComponentOptions } from '../component/Component';
import type { ItemHandler } from '../component/widgets';
import { define } from '../core/class/define';
import { join } from '../core/class/join';
import { destroy, isArray, tell } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { StringUtil } from '../core/StringUtil';
import { type DateUnit, DateUtil } from '../core/text/DateUtil';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import type { CompositeElementLite } from '../dom/CompositeElement';
import type { DovaElement } from '../dom/DovaElement';
import { ClickRepeater } from '../event/ClickRepeater';
import type { DovaEvent } from '../event/DovaEvent';
import { KeyNav, type KeyNavOptions } from '../event/KeyNav';
import type { PickerField } from '../form/field/PickerField';
import { makeButton, toMarkup } from './buttons';
import { type Day, type DayGrid, dayGrid } from './dayGrid';
import { getDayKeys } from './dayKeys';
import { type DisabledDates, toExpression } from './disabledDates';
import type { MonthPicker } from './MonthPicker';
import { monthChoice } from './monthChoice';

export interface DatePickerEvents extends ComponentEvents {
  /** A date is chosen: by a click, Enter, Tab or the button for today. */
  select: [picker: DatePicker, date: Date];
  /** Tab is pressed on a date that can't be chosen. */
  tabout: [picker: DatePicker];
  highlightitem: [picker: DatePicker, cell: HTMLElement];
}

export interface DatePickerOptions extends ComponentOptions {
  listeners: Listeners<DatePickerEvents> | null;
  value: Date | null;
  /** Format of today's date, and of the texts that `disabledDates` are found in. */
  format: string;
  /** The weekday that begins the week: 0 for Sunday. */
  startDay: number;
  /** Full names, Sunday first. */
  dayNames: readonly string[];
  showToday: boolean;
  /** "{0}" stands for today's date. */
  todayText: string;
  todayTip: string;

  minDate: Date | null;
  maxDate: Date | null;
  /** Numbers of weekdays. */
  disabledDays: readonly number[] | null;
  disabledDates: DisabledDates | null;
  /** The same as an expression. */
  disabledDatesRE: RegExp | null;
  /** What the tips of such days say; "%0" in the last one stands for the date. */
  minText: string;
  maxText: string;
  disabledDaysText: string;
  disabledDatesText: string;
  ariaMinText: string;
  ariaMaxText: string;
  ariaDisabledDaysText: string;
  ariaDisabledDatesText: string;

  prevText: string;
  nextText: string;
  monthYearText: string;
  monthYearFormat: string;
  /** Format of the days for assistive technology. */
  ariaTitleDateFormat: string;
  ariaTitle: string;
  longDayFormat: string;

  /** Shows and hides the choice of a month without movement. */
  disableAnim: boolean;
  footerButtonUI: string;
  initHour: number;
  numDays: number;
  /** Called with the picker and the date that is chosen. */
  handler: ItemHandler;
  scope: any;
  hideOnSelect: boolean;
  /** Handlers of keys that go before those of the picker. */
  keyNavConfig: KeyNavOptions | null;
  /** The field that opens the picker. */
  pickerField: PickerField | null;
}

export interface DatePicker extends Omit<DatePickerOptions, keyof ComponentOptions | 'value'>, DayGrid {
  createMonthPicker(): MonthPicker;
  /** Lays the choice of a month over the days. It slides, unless `disableAnim` or this says otherwise. */
  showMonthPicker(animate?: boolean): this;
  hideMonthPicker(animate?: boolean): this;
}

/** The texts that days refer to by the ids of their elements. */
const descriptions = [
  'todayText',
  'ariaMinText',
  'ariaMaxText',
  'ariaDisabledDaysText',
  'ariaDisabledDatesText',
] as const;

/** A month's sheet to choose a day from. Keys move a highlight, which is no choice yet. */
export class DatePicker extends Component {
  static {
    join(this, dayGrid, monthChoice);
    define(this, 'Dova.picker.Date', {
      alternateClassName: 'Dova.DatePicker',
      wtype: 'datepicker',
      isDatePicker: true,
      childEls: ['innerEl', 'eventEl', 'prevEl', 'nextEl', 'middleBtnEl', 'footerEl'],
      ariaRole: 'region',
      focusable: true,
      border: true,
      alignOnScroll: false,
      // The style sheet draws it.
      shadow: false,
      baseCls: 'w-datepicker',
      startDay: 0,
      showToday: true,
      todayText: 'Today',
      todayTip: '{0} (Spacebar)',
      minText: 'This date is before the minimum date',
      ariaMinText: 'This date is before the minimum date',
      maxText: 'This date is after the maximum date',
      ariaMaxText: 'This date is after the maximum date',
      disabledDaysText: 'Disabled',
      ariaDisabledDaysText: 'This day of week is disabled',
      disabledDatesText: 'Disabled',
      ariaDisabledDatesText: 'This date is disabled',
      prevText: 'Previous Month (Control+Left)',
      nextText: 'Next Month (Control+Right)',
      monthYearText: 'Choose a month (Control+Up/Down to move years)',
      monthYearFormat: 'F Y',
      ariaTitleDateFormat: 'F d',
      ariaTitle: 'Date Picker: {0}',
      longDayFormat: 'F d, Y',
      disableAnim: false,
      footerButtonUI: 'default',
      initHour: 12,
      numDays: 42,
      todayDisabled: false,
      renderTpl: new XTemplate({
        fn(out: string[], { $comp }: any) {
          $comp.renderParts(out);
        },
      }),
    });
  }

  declare readonly isDatePicker: true;
  /** The chosen date, at midnight. */
  declare value: Date;
  /** The highlighted date, once the picker is rendered. */
  declare activeDate?: Date;
  /** The node of its cell. */
  declare activeCell?: HTMLElement | null;
  declare innerEl: DovaElement;
  /** The table of the days, which has the focus. */
  declare eventEl: DovaElement;
  declare prevEl: DovaElement;
  declare nextEl: DovaElement;
  declare middleBtnEl: DovaElement;
  declare footerEl: DovaElement | null;
  declare cells: CompositeElementLite;
  /** The elements in the cells that show the days, each with its `dateValue`. */
  declare textNodes: (HTMLElement & { dateValue?: number })[];
  declare monthBtn?: SplitButton | null;
  declare todayBtn?: Button | null;
  declare monthPicker?: MonthPicker | null;
  declare keyNav?: KeyNav | null;
  declare prevRepeater?: ClickRepeater | null;
  declare nextRepeater?: ClickRepeater | null;
  /** Whether today can't be chosen. */
  declare todayDisabled: boolean;
  /** The field's value when the picker was shown. */
  declare startValue: any;
  declare cellCls: string;
  declare activeCls: string;
  declare prevCls: string;
  declare nextCls: string;
  declare todayCls: string;
  declare selectedCls: string;
  declare disabledCellCls: string;
  /** @internal The days on the sheet. */
  declare days: Day[];
  /** @internal Whether the choice of a month shows, or is about to. */
  declare isChoosingMonth?: boolean;

  constructor(options?: Partial<DatePickerOptions>) {
    super(options);
  }

  override initComponent(): void {
    const { baseCls, startDay, value } = this;
    this.cellCls = `${baseCls}-cell`;
    this.activeCls = `${baseCls}-active`;
    this.prevCls = `${baseCls}-prevday`;
    this.nextCls = `${baseCls}-nextday`;
    this.todayCls = `${baseCls}-today`;
    this.selectedCls = `${baseCls}-selected`;
    this.disabledCellCls = `${baseCls}-disabled`;
    this.format ??= DateUtil.defaultFormat;
    const names = this.dayNames ?? DateUtil.dayNames;
    this.dayNames = [...names.slice(startDay), ...names.slice(0, startDay)];
    super.initComponent();
    this.value = DateUtil.clearTime(value ?? new Date(), true);
    this.initDisabledDates();
  }

  private initDisabledDates(): void {
    this.disabledDatesRE ??= toExpression(this.disabledDates, this.format);
  }

  // ---- Rendering

  override beforeRender(): void {
    const { showToday, format, todayText, todayTip } = this;
    const today = DateUtil.format(new Date(), format);
    const common = { tabIndex: -1, ariaRole: 'presentation' };
    this.protoEl.unselectable();
    this.monthBtn = makeButton(this, 'splitbutton', {
      ...common,
      ui: 'plain',
      text: '',
      tooltip: this.monthYearText,
      listeners: { click: () => this.showMonthPicker(), arrowclick: () => this.showMonthPicker() },
    });
    if (showToday) {
      this.todayBtn = makeButton(this, 'button', {
        ...common,
        ui: this.footerButtonUI,
        text: StringUtil.format(todayText, today),
        tooltip: StringUtil.format(todayTip, today),
        tooltipType: 'title',
        handler: () => this.selectToday(),
      });
    }
    super.beforeRender();
  }

  renderParts(out: string[]): void {
    const { id, prevText, nextText, monthBtn, todayBtn, numDays } = this;
    const { htmlEncode } = StringUtil;
    const open = (tag: string, name: string, attributes: string) =>
      markup`<${tag} id="${id}-${name}" data-ref="${name}" ${attributes}>`;
    const arrow = (name: 'prev' | 'next', text: string) =>
      markup`<div id="${id}-${name}El" data-ref="${name}El" class="w-datepicker-${name} w-datepicker-arrow" role="presentation" title="${text}"></div>`;
    const cell = '<td role="gridcell"><div class="w-datepicker-date" hidefocus="on"></div></td>';
    out.push(
      open('div', 'innerEl', 'role="presentation"'),
      '<div class="w-datepicker-header">',
      arrow('prev', prevText),
      `${open('div', 'middleBtnEl', 'class="w-datepicker-month" role="heading" aria-level="2"')}${toMarkup(monthBtn)}</div>`,
      arrow('next', nextText),
      '</div>',
      open(
        'table',
        'eventEl',
        'class="w-datepicker-inner" role="grid" cellspacing="0" tabindex="0" aria-readonly="true"',
      ),
      '<thead><tr role="row">',
      ...this.dayNames.map(
        (name) =>
          markup`<th role="columnheader" class="w-datepicker-column-header" aria-label="${name}">` +
          // Locale packs replace it there.
          `<div role="presentation" class="w-datepicker-column-header-inner">${DatePicker.prototype.getDayInitial(name)}</div></th>`,
      ),
      '</tr></thead><tbody>',
      ...Array.from({ length: numDays / 7 }, () => `<tr role="row">${cell.repeat(7)}</tr>`),
      '</tbody></table>',
    );
    if (todayBtn) {
      out.push(
        `${open('div', 'footerEl', 'class="w-datepicker-footer" role="presentation"')}${toMarkup(todayBtn)}</div>`,
      );
    }
    out.push(
      ...descriptions.map(
        (name) => markup`<div id="${id}-${name}" class="w-hidden-clip">${htmlEncode(this[name])}.</div>`,
      ),
      '</div>',
    );
  }

  override finishRenderChildren(): void {
    super.finishRenderChildren();
    this.monthBtn?.finishRender();
    this.todayBtn?.finishRender();
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    const { eventEl, id } = this;
    this.cells = eventEl.select('tbody td');
    this.textNodes = eventEl.query('tbody div.w-datepicker-date') as HTMLElement[];
    this.days = [];
    this.cells.elements.forEach((cell, index) => {
      cell.id ||= `${id}-cell-${index}`;
    });
    eventEl.set({ 'aria-labelledby': this.monthBtn?.id });
    eventEl.on({
      wheel: this.onWheel,
      click: { fn: this.onDateClick, delegate: 'div.w-datepicker-date' },
      scope: this,
    });
  }

  override initEvents(): void {
    const { el, monthBtn, pickerField, eventEl } = this;
    const keepFocus = (event: DovaEvent) => event.preventDefault();
    super.initEvents();
    if (pickerField) {
      el.on('mousedown', keepFocus);
    }
    monthBtn?.el.on('mousedown', keepFocus);
    this.prevRepeater = new ClickRepeater(this.prevEl, {
      mousedownStopEvent: true,
      handler: () => this.showPrevMonth(),
    });
    this.nextRepeater = new ClickRepeater(this.nextEl, {
      mousedownStopEvent: true,
      handler: () => this.showNextMonth(),
    });
    this.keyNav = new KeyNav(eventEl, {
      scope: this,
      defaultEventAction: 'preventDefault',
      ...getDayKeys(this),
      ...this.keyNavConfig,
    });
    if (this.disabled) {
      this.setInputDisabled(true);
    }
    this.update(this.value);
  }

  override getRefOwner(): any {
    return this.pickerField ?? super.getRefOwner();
  }

  override getRefItems(): Button[] {
    return [this.monthBtn, this.todayBtn].filter(Boolean) as Button[];
  }

  override getFocusEl(): DovaElement {
    return this.eventEl;
  }

  /** What stands above a weekday. Locale packs replace it. */
  getDayInitial(name: string): string {
    return name.slice(0, 1);
  }

  // ---- The value

  /** Chooses a day without telling anybody; today without a date. */
  setValue(date?: Date | null): this {
    this.value = DateUtil.clearTime(date ?? new Date(), true);
    return this.update(this.value);
  }

  getValue(): Date {
    return this.value;
  }

  getActive(): Date {
    return this.activeDate ?? this.value;
  }

  // ---- What can be chosen

  setMinDate(date?: Date | null): this {
    this.minDate = date ?? null;
    return this.update(this.value, true);
  }

  setMaxDate(date?: Date | null): this {
    this.maxDate = date ?? null;
    return this.update(this.value, true);
  }

  setDisabledDays(days?: readonly number[] | null): this {
    this.disabledDays = days ?? null;
    return this.update(this.value, true);
  }

  /** Takes a list or an expression; nothing lets all dates be chosen again. */
  setDisabledDates(dates?: DisabledDates | RegExp | null): this {
    const isList = isArray(dates);
    this.disabledDates = isList ? dates : null;
    this.disabledDatesRE = isList ? null : ((dates as RegExp) ?? null);
    this.initDisabledDates();
    return this.update(this.value, true);
  }

  // ---- Drawing

  /** Highlights a date. With `force` the month is drawn anew even if it shows already. */
  override update(date: Date, force?: boolean): this {
    const { activeDate: former } = this;
    if (this.rendered) {
      this.activeDate = date;
      const isSameMonth =
        !!former && former.getMonth() === date.getMonth() && former.getFullYear() === date.getFullYear();
      if (isSameMonth && !force) {
        this.selectedUpdate(date);
      } else {
        this.fullUpdate(date);
      }
    }
    return this;
  }

  // ---- Other months

  private move(unit: DateUnit, amount: number): this {
    return this.setValue(DateUtil.add(this.getActive(), unit, amount));
  }

  showPrevMonth(): this {
    return this.move(DateUtil.MONTH, -1);
  }

  showNextMonth(): this {
    return this.move(DateUtil.MONTH, 1);
  }

  showPrevYear(): this {
    return this.move(DateUtil.YEAR, -1);
  }

  showNextYear(): this {
    return this.move(DateUtil.YEAR, 1);
  }

  private onWheel(event: DovaEvent): void {
    const delta = event.getWheelDelta();
    event.stopEvent();
    if (delta && !this.disabled) {
      this.move('mo', delta > 0 ? -1 : 1);
    }
  }

  // ---- Choosing

  private onDateClick(event: DovaEvent, { dateValue }: HTMLElement & { dateValue: number }): void {
    event.stopEvent();
    this.chooseDay(new Date(dateValue));
  }

  /** Chooses one of the days on the sheet. Answers false for one that can't be chosen. */
  chooseDay(date: Date): boolean {
    const time = date.getTime();
    const day = this.days.find((each) => each.time === time);
    const canChoose = !!day && !day.ban && !this.disabled;
    if (canChoose) {
      this.choose(date);
    }
    return canChoose;
  }

  private choose(date: Date): void {
    this.setValue(date);
    const { value, handler, scope } = this;
    this.fireEvent('select', this, value);
    if (!this.destroyed) {
      tell(handler, scope, [this, value], this, this);
    }
    if (!this.destroyed) {
      this.onSelect();
    }
  }

  onSelect(): void {
    if (this.hideOnSelect) {
      this.hide();
    }
  }

  selectToday(): this {
    const { todayBtn } = this;
    if (todayBtn && !todayBtn.disabled) {
      this.choose(new Date());
    }
    return this;
  }

  // ---- States

  /** Whether keys and arrows do something. */
  private setInputDisabled(disabled: boolean): void {
    this.keyNav?.setDisabled(disabled);
    this.prevRepeater?.setDisabled(disabled);
    this.nextRepeater?.setDisabled(disabled);
  }

  override onDisable(): void {
    super.onDisable();
    this.setInputDisabled(true);
    this.todayBtn?.disable();
  }

  override onEnable(): void {
    super.onEnable();
    this.setInputDisabled(false);
    this.todayBtn?.setDisabled(this.todayDisabled);
    this.update(this.getActive());
  }

  override onShow(...args: any[]): void {
    const { pickerField } = this;
    super.onShow(...args);
    this.setInputDisabled(this.disabled);
    if (pickerField) {
      this.startValue = pickerField.getValue();
    }
  }

  override onHide(...args: any[]): void {
    super.onHide(...args);
    this.setInputDisabled(true);
  }

  override doDestroy(): void {
    this.keyNav = destroy(this.keyNav);
    this.monthPicker = destroy(this.monthPicker);
    this.monthBtn = destroy(this.monthBtn);
    this.todayBtn = destroy(this.todayBtn);
    this.prevRepeater = destroy(this.prevRepeater);
    this.nextRepeater = destroy(this.nextRepeater);
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    datepicker: { type: DatePicker; options: DatePickerOptions };
  }
}
