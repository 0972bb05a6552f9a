import { DateUtil } from '../core/text/DateUtil';
import { get } from '../dom/lookups';
import type { DatePicker } from './DatePicker';
import { isDisabledText } from './disabledDates';
import { type MonthPart, monthCells } from './monthCells';

/** What a day looks like, as it was last drawn. */
export interface Day {
  /** The day's first moment. */
  time: number;
  /** The day of the month. */
  number: number;
  label: string;
  part: MonthPart;
  isToday: boolean;
  isSelected: boolean;
  ban: Ban | null;
}

/** Why a day can't be chosen: its tip, and the element that tells assistive technology. */
interface Ban {
  tip: string;
  reason: string;
}

export type DayGrid = typeof dayGrid;

/** The sheet of a month, and which of its days can be chosen. */
export const dayGrid = {
  /** Draws the month of a date. */
  fullUpdate(this: DatePicker, date: Date): void {
    const { eventEl, monthBtn, todayBtn, disabled } = this;
    const getBan = makeCheck(this);
    const now = DateUtil.clearTime(new Date());
    const [today, active] = [now.getTime(), DateUtil.clearTime(date, true).getTime()];
    if (todayBtn) {
      this.todayDisabled = !!getBan(now);
      if (!disabled) {
        todayBtn.setDisabled(this.todayDisabled);
      }
    }
    eventEl.set({ 'aria-busy': 'true' });
    monthCells(date, this.startDay, this.numDays, this.initHour).forEach((cell, index) => {
      const time = cell.date.getTime();
      drawDay(this, index, {
        time,
        number: cell.date.getDate(),
        // "March 3": what is read out has the number that people see.
        label: DateUtil.format(cell.date, this.ariaTitleDateFormat).replace(/\b0(?=\d\b)/g, ''),
        part: cell.part,
        isToday: time === today,
        isSelected: time === active,
        ban: getBan(cell.date),
      });
    });
    eventEl.set({ 'aria-busy': null });
    // However long the name, the picker stays as wide as its days.
    monthBtn?.suspendLayouts();
    monthBtn?.setText(DateUtil.format(date, this.monthYearFormat));
    monthBtn?.resumeLayouts();
    tellHighlight(this, active, (cell) => cell);
  },

  /** Moves the highlight within the month. */
  selectedUpdate(this: DatePicker, date: Date): void {
    const time = date.getTime();
    this.markDay(time);
    tellHighlight(this, time, get);
  },

  /** @internal Highlights the day that begins at a time, or none. */
  markDay(this: DatePicker, time: number | null): void {
    // Pages stay open over midnight.
    const today = DateUtil.clearTime(new Date()).getTime();
    this.days.forEach((day, index) => {
      const isSelected = day.time === time;
      const isToday = day.time === today;
      if (isSelected !== day.isSelected || isToday !== day.isToday) {
        drawDay(this, index, { ...day, isToday, isSelected });
      }
    });
  },
};

/** Finds out for a day's first moment whether it can be chosen. */
function makeCheck(picker: DatePicker): (date: Date) => Ban | null {
  const { minDate, maxDate, disabledDays, disabledDatesRE, format } = picker;
  const min = minDate ? DateUtil.clearTime(minDate, true).getTime() : Number.NEGATIVE_INFINITY;
  const max = maxDate ? DateUtil.clearTime(maxDate, true).getTime() : Number.POSITIVE_INFINITY;
  return (date) => {
    const time = date.getTime();
    if (time < min) {
      return { tip: picker.minText, reason: 'ariaMinText' };
    }
    if (time > max) {
      return { tip: picker.maxText, reason: 'ariaMaxText' };
    }
    if (disabledDays?.includes(date.getDay())) {
      return { tip: picker.disabledDaysText, reason: 'ariaDisabledDaysText' };
    }
    const text = disabledDatesRE ? DateUtil.format(date, format) : '';
    return disabledDatesRE && isDisabledText(text, disabledDatesRE)
      ? { tip: picker.disabledDatesText.replace('%0', () => text), reason: 'ariaDisabledDatesText' }
      : null;
  };
}

/** Notes the cell of the highlight, and tells of it. */
function tellHighlight(picker: DatePicker, time: number, toArgument: (cell: HTMLElement) => unknown): void {
  const { eventEl, cells, days } = picker;
  const cell = cells.elements[days.findIndex((day) => day.time === time)];
  if (cell) {
    picker.activeCell = cell;
    eventEl.set({ 'aria-activedescendant': cell.id });
    picker.fireEvent('highlightitem', picker, toArgument(cell));
  }
}

/** Writes what has changed of a cell. With the arrow held, months follow each other fifty times a second. */
function drawDay(picker: DatePicker, index: number, day: Day): void {
  const { days, cells, textNodes } = picker;
  const former: Day | undefined = days[index];
  const cell: HTMLElement = cells.elements[index];
  const text = textNodes[index] as (typeof textNodes)[number];
  days[index] = day;
  if (former?.number !== day.number) {
    text.textContent = String(day.number);
  }
  text.dateValue = day.time;
  write(cell, 'aria-label', former?.label, day.label);
  write(cell, 'aria-selected', former && String(former.isSelected), String(day.isSelected));
  write(cell, 'data-qtip', former?.ban?.tip, day.ban?.tip);
  write(cell, 'aria-describedby', former && describe(picker, former), describe(picker, day));
  write(cell, 'class', former && classesOf(picker, former), classesOf(picker, day));
}

/** Ids of the elements that say what is special about a day. */
function describe({ id }: DatePicker, { isToday, ban }: Day): string {
  const names = [isToday && 'todayText', ban?.reason].filter(Boolean);
  return names.map((name) => `${id}-${name}`).join(' ');
}

function classesOf(picker: DatePicker, { part, isToday, isSelected, ban }: Day): string {
  const { prevCls, activeCls, nextCls } = picker;
  let classes = part === 'before' ? prevCls : part === 'shown' ? activeCls : nextCls;
  classes += isToday ? ` ${picker.todayCls}` : '';
  classes += isSelected ? ` ${picker.selectedCls}` : '';
  classes += ban ? ` ${picker.disabledCellCls}` : '';
  return `${classes} ${picker.cellCls}`;
}

/** Writes an attribute if it has changed; without a value it goes. */
function write(node: HTMLElement, name: string, former: string | undefined, value: string | undefined): void {
  if ((former ?? '') !== (value ?? '')) {
    if (value) {
      node.setAttribute(name, value);
    } else {
      node.removeAttribute(name);
    }
  }
}
