import { isDate } from '../core/lang';
import { DateUtil } from '../core/text/DateUtil';
import type { DovaEvent } from '../event/DovaEvent';
import type { KeyNavOptions } from '../event/KeyNav';
import type { DatePicker } from './DatePicker';
import { keepShownTime } from './dayTimes';

/** What the keys do in a month's sheet. Arrows move the highlight, which is no choice yet. */
export function getDayKeys(picker: DatePicker): KeyNavOptions {
  /** Where the clocks skip a midnight, the next days begin at theirs all the same. */
  const moveTo = (date: Date) => picker.update(DateUtil.clearTime(date));
  /** While the months lie above the days, the arrows are for them. */
  const step = (days: number) => () =>
    picker.isChoosingMonth
      ? picker.monthPicker?.focusMonth()
      : moveTo(DateUtil.add(picker.getActive(), 'd', days));
  const either = (plain: () => unknown, withControl: () => unknown) => (event: DovaEvent) => {
    (event.ctrlKey ? withControl : plain)();
  };
  const previousMonth = () => picker.showPrevMonth();
  const nextMonth = () => picker.showNextMonth();
  const previousYear = () => picker.showPrevYear();
  const nextYear = () => picker.showNextYear();
  return {
    left: either(step(-1), previousMonth),
    right: either(step(1), nextMonth),
    up: either(step(-7), nextYear),
    down: either(step(7), previousYear),
    pageUp: either(previousMonth, previousYear),
    pageDown: either(nextMonth, nextYear),
    home: () => void moveTo(DateUtil.getFirstDateOfMonth(picker.getActive())),
    end: () => void moveTo(DateUtil.getLastDateOfMonth(picker.getActive())),
    enter: () => confirm(picker),
    space: () => preview(picker),
    tab: (event: DovaEvent) => leave(picker, event),
  };
}

/** Chooses what can be seen: the highlighted date, or the month above it. */
function confirm(picker: DatePicker): void {
  const { monthPicker, isChoosingMonth } = picker;
  if (monthPicker && isChoosingMonth) {
    monthPicker.fireEvent('okclick', monthPicker, monthPicker.getValue());
  } else {
    picker.chooseDay(picker.getActive());
  }
}

/** Shows the highlighted date in the field; once more, and the field has the one with which it was opened. */
function preview(picker: DatePicker): void {
  const { pickerField: field, startValue } = picker;
  const { value } = picker.setValue(picker.getActive());
  if (field) {
    const current = field.getValue();
    const isShown = isDate(current) && DateUtil.isEqual(DateUtil.clearTime(current, true), value);
    field.setValue(isShown && startValue ? startValue : keepShownTime(value, current, picker.format));
  }
}

/** Tab chooses the highlighted date on its way; from a choice of months it goes to their buttons. */
function leave(picker: DatePicker, event: DovaEvent): true {
  const date = picker.getActive();
  const { pickerField: field } = picker;
  if (picker.isChoosingMonth) {
    return true;
  }
  picker.markDay(null);
  if (!picker.chooseDay(date)) {
    picker.fireEvent('tabout', picker);
  }
  const { key, keyCode, shiftKey } = event.browserEvent;
  // A whole copy would have Safari move the focus by itself.
  const copy = new KeyboardEvent('keydown', { key, keyCode, shiftKey, bubbles: true, cancelable: true });
  // What is around the field, such as a grid, leads on from there, and hears nothing of the calendar.
  if (field?.hasFocus && !field.inputEl.dom.dispatchEvent(copy)) {
    event.preventDefault();
  }
  return true;
}
