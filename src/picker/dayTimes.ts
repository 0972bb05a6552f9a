import { isDate } from '../core/lang';
import { DateUtil } from '../core/text/DateUtil';

export function atTimeOf(day: Date, former: Date): Date {
  const date = new Date(former);
  date.setFullYear(day.getFullYear(), day.getMonth(), day.getDate());
  return date;
}

export const hasTime = (date: Date): boolean => Number(date) !== Number(DateUtil.clearTime(date, true));

/** A day from a calendar, at the time of the former value if texts of the format show one. */
export const keepShownTime = (day: Date, former: unknown, format: string): Date =>
  isDate(former) && !hasTime(day) && DateUtil.formatContainsHourInfo(format) ? atTimeOf(day, former) : day;
