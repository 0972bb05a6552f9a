import { DateUtil } from '../core/text/DateUtil';
import type { DatePicker } from './DatePicker';
import { MonthPicker, type MonthValue } from './MonthPicker';

const slideDuration = 200;

/** Choosing a month and a year, above the days. */
export const monthChoice = {
  createMonthPicker(this: DatePicker): MonthPicker {
    const choose = (_picker: MonthPicker, value: MonthValue) => showMonth(this, value);
    return new MonthPicker({
      renderTo: this.el,
      ownerCmp: this,
      floating: true,
      hidden: true,
      padding: this.padding,
      footerButtonUI: this.footerButtonUI,
      small: !this.showToday,
      listeners: {
        okclick: choose,
        monthdblclick: choose,
        yeardblclick: choose,
        cancelclick: () => {
          this.selectedUpdate(this.getActive());
          this.hideMonthPicker();
        },
      },
    });
  },

  showMonthPicker(this: DatePicker, animate?: boolean): DatePicker {
    if (!this.rendered || this.disabled || this.isChoosingMonth) {
      return this;
    }
    const { el } = this;
    const monthPicker = this.monthPicker ?? this.createMonthPicker();
    if (!this.monthPicker) {
      this.monthPicker = monthPicker;
      this.on('beforehide', () => void this.hideMonthPicker(false));
    }
    this.isChoosingMonth = true;
    monthPicker.setValue(this.getActive());
    monthPicker.setSize(this.getSize());
    monthPicker.floatParent = null;
    monthPicker.setPosition(-el.getBorderWidth('l'), -el.getBorderWidth('t'));
    monthPicker.el.stopAnimation();
    if (animate ?? !this.disableAnim) {
      monthPicker.el.slideIn('t', {
        duration: slideDuration,
        callback: () => settle(this, true),
      });
    } else {
      settle(this, true);
    }
    return this;
  },

  hideMonthPicker(this: DatePicker, animate?: boolean): DatePicker {
    const { monthPicker } = this;
    if (monthPicker && this.isChoosingMonth) {
      this.isChoosingMonth = false;
      monthPicker.el.stopAnimation();
      if (animate ?? !this.disableAnim) {
        monthPicker.el.slideOut('t', {
          duration: slideDuration,
          callback: () => settle(this, false),
        });
      } else {
        settle(this, false);
      }
    }
    return this;
  },
};

/** Makes the month picker visible or hidden at the end of its way, unless it has been sent back meanwhile. */
function settle({ monthPicker, isChoosingMonth, destroyed }: DatePicker, visible: boolean): void {
  if (monthPicker && !destroyed && !!isChoosingMonth === visible) {
    monthPicker.setVisible(visible);
    // The element may have been on its way, and so not visible yet.
    monthPicker.el.setVisible(visible);
  }
}

/** Goes to a month: to the highlighted day, or to the last one if the month is shorter. */
function showMonth(picker: DatePicker, [month, year]: MonthValue): void {
  const date = DateUtil.clearTime(picker.getActive(), true);
  const day = date.getDate();
  date.setFullYear(year as number, month as number, 1);
  date.setDate(Math.min(day, DateUtil.getDaysInMonth(date)));
  picker.setValue(date).hideMonthPicker();
}
