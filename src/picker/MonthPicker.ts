import type { Button } from '../button/Button';
import { Component, type ComponentEvents, type ComponentOptions } from '../component/Component';
import { define } from '../core/class/define';
import { destroy, isDate, isNumber } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { DateUtil } from '../core/text/DateUtil';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import type { CompositeElementLite } from '../dom/CompositeElement';
import type { DovaElement } from '../dom/DovaElement';
import { ClickRepeater } from '../event/ClickRepeater';
import type { DovaEvent } from '../event/DovaEvent';
import { KeyNav } from '../event/KeyNav';
import { makeButton, toMarkup } from './buttons';

/** The month counts from 0. Either part may be missing. */
export type MonthValue = [month: number | null, year: number | null];

export interface MonthPickerEvents extends ComponentEvents {
  monthclick: [picker: MonthPicker, value: MonthValue];
  monthdblclick: [picker: MonthPicker, value: MonthValue];
  yearclick: [picker: MonthPicker, value: MonthValue];
  yeardblclick: [picker: MonthPicker, value: MonthValue];
  /** After each of those before. */
  select: [picker: MonthPicker, value: MonthValue];
  okclick: [picker: MonthPicker, value: MonthValue];
  cancelclick: [picker: MonthPicker];
}

export interface MonthPickerOptions extends ComponentOptions {
  listeners: Listeners<MonthPickerEvents> | null;
  value: Date | MonthValue | null;
  /** Markup, as all texts of buttons. */
  okText: string;
  cancelText: string;
  showButtons: boolean;
  /** Look of the buttons. */
  footerButtonUI: string;
  small: boolean;
  smallCls: string;
  /** Years on a page, and in each of its columns. */
  totalYears: number;
  yearOffset: number;
  /** Months in a column. */
  monthOffset: number;
  /** Pixels that a month's name is high on a single line. */
  measureMaxHeight: number;
}

export interface MonthPicker extends Omit<MonthPickerOptions, keyof ComponentOptions | 'value'> {}

/** What stands at a place among cells that run down two columns, but follow each other from left to right. */
const offsetAt = (place: number, perColumn: number) => (place % 2) * perColumn + (place >> 1);
const placeOf = (offset: number, perColumn: number) =>
  offset < perColumn ? offset * 2 : (offset - perColumn) * 2 + 1;

/** Chooses a month and a year. */
export class MonthPicker extends Component {
  static {
    define(this, 'Dova.picker.Month', {
      alternateClassName: 'Dova.MonthPicker',
      wtype: 'monthpicker',
      isMonthPicker: true,
      childEls: ['bodyEl', 'monthEl', 'yearEl', 'prevEl', 'nextEl'],
      focusable: true,
      alignOnScroll: false,
      shadow: false,
      baseCls: 'w-monthpicker',
      okText: 'OK',
      cancelText: 'Cancel',
      showButtons: true,
      footerButtonUI: 'default',
      smallCls: 'w-monthpicker-small',
      totalYears: 10,
      yearOffset: 5,
      monthOffset: 6,
      measureMaxHeight: 20,
      renderTpl: new XTemplate({
        fn(out: string[], { $comp }: any) {
          $comp.renderParts(out);
        },
      }),
    });
  }

  declare readonly isMonthPicker: true;
  declare value: MonthValue;
  /** The first year of the page. */
  declare activeYear: number;
  declare bodyEl: DovaElement;
  declare monthEl: DovaElement;
  declare yearEl: DovaElement;
  declare prevEl: DovaElement;
  declare nextEl: DovaElement;
  /** The links of months and years, in the order of the document. */
  declare months: CompositeElementLite;
  declare years: CompositeElementLite;
  declare okBtn?: Button | null;
  declare cancelBtn?: Button | null;
  declare backRepeater?: ClickRepeater | null;
  declare nextRepeater?: ClickRepeater | null;
  declare private keyNav?: KeyNav | null;
  declare selectedCls: string;
  /** Pixels beside a month's name at which all names fit on a line. Found out once for the class. */
  declare monthMargin?: number;

  constructor(options?: Partial<MonthPickerOptions>) {
    super(options);
  }

  override initComponent(): void {
    this.selectedCls = `${this.baseCls}-selected`;
    if (this.small) {
      this.addCls(this.smallCls);
    }
    this.setValue(this.value);
    this.activeYear = this.getYear(new Date().getFullYear() - 4, -4);
    super.initComponent();
    const { footerButtonUI: ui, okText, cancelText } = this;
    if (this.showButtons) {
      this.okBtn = makeButton(this, 'button', {
        ui,
        text: okText,
        handler: () => this.fireEvent('okclick', this, this.value),
      });
      this.cancelBtn = makeButton(this, 'button', {
        ui,
        text: cancelText,
        handler: () => this.fireEvent('cancelclick', this),
      });
    }
  }

  // ---- Rendering

  renderParts(out: string[]): void {
    const { id, monthOffset, okBtn, cancelBtn } = this;
    const part = (name: string, cls: string, rest = '') =>
      markup`id="${id}-${name}" data-ref="${name}" class="${cls}"${rest}`;
    const cell = (kind: string, text: string | number) =>
      markup`<div class="w-monthpicker-item w-monthpicker-${kind}"><a role="button" hidefocus="on" class="w-monthpicker-item-inner">${text}</a></div>`;
    const turn = (name: 'prev' | 'next') =>
      `<div class="w-monthpicker-yearnav-button-ct"><a ${part(
        `${name}El`,
        `w-monthpicker-yearnav-button w-monthpicker-yearnav-${name}`,
        ' role="button" hidefocus="on"',
      )}></a></div>`;
    const months = Array.from({ length: 12 }, (_, place) =>
      DateUtil.getShortMonthName(offsetAt(place, monthOffset)),
    );
    out.push(
      `<div ${part('bodyEl', 'w-monthpicker-body')}><div ${part('monthEl', 'w-monthpicker-months')}>`,
      ...months.map((name) => cell('month', name)),
      `</div><div ${part('yearEl', 'w-monthpicker-years')}>`,
      `<div class="w-monthpicker-yearnav">${turn('prev')}${turn('next')}</div>`,
      ...this.getYears().map((year) => cell('year', year)),
      '</div><div class="w-clear"></div>',
    );
    if (okBtn) {
      out.push(`<div class="w-monthpicker-buttons">${toMarkup(okBtn)}${toMarkup(cancelBtn)}</div>`);
    }
    out.push('</div>');
  }

  override finishRenderChildren(): void {
    super.finishRenderChildren();
    this.okBtn?.finishRender();
    this.cancelBtn?.finishRender();
  }

  override afterRender(): void {
    const { el, bodyEl, prevEl, nextEl } = this;
    super.afterRender();
    if (this.up('[floating]')) {
      // What the owner belongs to would take this for a press elsewhere, or lose the focus.
      el.on('mousedown', (event: DovaEvent) => event.stopEvent());
    }
    bodyEl.on({ click: this.onBodyClick, dblclick: this.onBodyClick, scope: this });
    this.months = bodyEl.select('.w-monthpicker-month a');
    this.years = bodyEl.select('.w-monthpicker-year a');
    this.backRepeater = this.repeat(prevEl, -1);
    this.nextRepeater = this.repeat(nextEl, 1);
    this.initKeys();
    prevEl.addClsOnOver('w-monthpicker-yearnav-prev-over');
    nextEl.addClsOnOver('w-monthpicker-yearnav-next-over');
    this.updateBody();
    this.syncMonthMargin();
  }

  private repeat(element: DovaElement, way: 1 | -1): ClickRepeater {
    return new ClickRepeater(element, {
      mousedownStopEvent: true,
      handler: () => this.adjustYear(way * this.totalYears),
    });
  }

  override onShow(...args: any[]): void {
    super.onShow(...args);
    this.syncMonthMargin();
  }

  // ---- Room beside the names of months

  /** Brings the class's margin to the names. It is measured where they can be seen for the first time. */
  private syncMonthMargin(): void {
    const prototype = MonthPicker.prototype as MonthPicker;
    if (prototype.monthMargin !== undefined) {
      this.setMonthMargin(prototype.monthMargin);
    } else if (this.months.elements[0].offsetHeight) {
      prototype.monthMargin = this.calculateMonthMargin() ?? undefined;
    }
  }

  private setMonthMargin(margin: number): void {
    for (const { style } of this.months.elements) {
      style.margin = `0 ${margin}px`;
    }
  }

  /** Takes so much of the margin away that no name needs a second line. Themes may replace it, and answer nothing. */
  calculateMonthMargin(): number | undefined {
    const { months, measureMaxHeight } = this;
    const isWrapped = () => months.elements.some(({ offsetHeight }) => offsetHeight > measureMaxHeight);
    let margin = months.first().getMargin('l');
    while (margin > 0 && isWrapped()) {
      margin = Math.max(0, margin - 1);
      this.setMonthMargin(margin);
    }
    return margin;
  }

  // ---- The value

  setValue(value?: Date | MonthValue | null): this {
    const { activeYear } = this;
    this.value = isDate(value)
      ? [value.getMonth(), value.getFullYear()]
      : [value?.[0] ?? null, value?.[1] ?? null];
    const [, year] = this.value;
    if (this.rendered && year !== null && (year < activeYear || year > activeYear + this.yearOffset)) {
      this.activeYear = year - this.yearOffset + 1;
    }
    this.updateBody();
    return this;
  }

  /** The value itself, which goes on changing with what is chosen. */
  getValue(): MonthValue {
    return this.value;
  }

  hasSelection(): boolean {
    const [month, year] = this.value;
    return month !== null && year !== null;
  }

  // ---- Years

  /** The years of the page, in the order of the document. */
  getYears(): number[] {
    const { activeYear, totalYears, yearOffset } = this;
    return Array.from({ length: totalYears }, (_, place) => activeYear + offsetAt(place, yearOffset));
  }

  getYear(defaultValue: number, offset = 0): number {
    const [, year] = this.value;
    return year === null ? defaultValue : year + offset;
  }

  /** Turns the page by so many years. */
  adjustYear(years?: number): void {
    this.activeYear += isNumber(years) ? years : this.totalYears;
    this.updateBody();
  }

  /** Brings the cells up to date. */
  updateBody(): void {
    if (!this.months) {
      return;
    }
    const { months, years, selectedCls, monthOffset, activeYear, totalYears } = this;
    // Assistive technology calls the arrows by the years that they lead to.
    for (const [element, first] of [
      [this.prevEl, activeYear - totalYears],
      [this.nextEl, activeYear + totalYears],
    ] as const) {
      element.set({ 'aria-label': `${first} – ${first + totalYears - 1}` });
    }
    const [month, year] = this.value;
    const chosen = month === null ? -1 : placeOf(month, monthOffset);
    const page = this.getYears();
    years.elements.forEach((link, place) => {
      link.textContent = page[place];
    });
    for (const [{ elements }, selected] of [
      [months, chosen],
      [years, year === null ? -1 : page.indexOf(year)],
    ] as const) {
      elements.forEach((link, place) => {
        link.classList.toggle(selectedCls, place === selected);
        link.setAttribute('aria-pressed', place === selected);
        // The Tab key stops once at the months and once at the years.
        link.tabIndex = place === Math.max(selected, 0) ? 0 : -1;
      });
    }
  }

  // ---- Keys

  /** Focuses the chosen month, or the first one. */
  focusMonth(): void {
    this.months.elements.find(({ tabIndex }) => !tabIndex)?.focus();
  }

  /** Arrows go from cell to cell, Enter and Space choose, Page Up and Page Down turn the page. */
  private initKeys(): void {
    const { bodyEl, months, years, totalYears } = this;
    // The buttons below have keys of their own.
    const onCell = (act: (cell: HTMLElement) => void) => (event: DovaEvent) => {
      const cell = event.getTarget('.w-monthpicker-item-inner', bodyEl.dom);
      if (cell) {
        event.stopEvent();
        act(cell);
      }
    };
    const step = (places: number) =>
      onCell((cell) => {
        const { elements } = months.indexOf(cell) < 0 ? years : months;
        elements[elements.indexOf(cell) + places]?.focus();
      });
    this.keyNav = new KeyNav(bodyEl, {
      left: step(-1),
      right: step(1),
      up: step(-2),
      down: step(2),
      enter: onCell((cell) => cell.click()),
      space: onCell((cell) => cell.click()),
      // Above the days of a date picker the choice can be given up.
      esc: (event: DovaEvent) => {
        if (this.floating) {
          event.stopEvent();
          this.fireEvent('cancelclick', this);
        }
      },
      pageUp: onCell(() => this.adjustYear(-totalYears)),
      pageDown: onCell(() => this.adjustYear(totalYears)),
    });
  }

  // ---- Clicks

  private onBodyClick(event: DovaEvent): void {
    const { months, years, bodyEl } = this;
    const month = event.getTarget('.w-monthpicker-month', bodyEl.dom);
    const year = event.getTarget('.w-monthpicker-year', bodyEl.dom);
    if (month) {
      event.stopEvent();
      this.choose('month', offsetAt(months.indexOf(month.firstChild), this.monthOffset), event);
    } else if (year) {
      event.stopEvent();
      this.choose('year', this.activeYear + offsetAt(years.indexOf(year.firstChild), this.yearOffset), event);
    }
  }

  private choose(kind: 'month' | 'year', chosen: number, { type }: DovaEvent): void {
    this.value[kind === 'month' ? 0 : 1] = chosen;
    this.updateBody();
    this.fireEvent(`${kind}${type === 'dblclick' ? 'dbl' : ''}click`, this, this.value);
    if (!this.destroyed) {
      this.fireEvent('select', this, this.value);
    }
  }

  override doDestroy(): void {
    this.backRepeater = destroy(this.backRepeater);
    this.nextRepeater = destroy(this.nextRepeater);
    this.keyNav = destroy(this.keyNav);
    this.okBtn = destroy(this.okBtn);
    this.cancelBtn = destroy(this.cancelBtn);
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    monthpicker: { type: MonthPicker; options: MonthPickerOptions };
  }
}
