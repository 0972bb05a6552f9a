import { DateUtil } from '../core/text/DateUtil';

/** The month that a day is in, as seen from the one shown. */
export type MonthPart = 'before' | 'shown' | 'after';

export interface MonthCell {
  /** The day's midnight, or its first moment where the clocks skip that. */
  date: Date;
  part: MonthPart;
}

/**
 * The days on the sheet of a month: all of it, after those of the month before that begin its first week, and as many
 * of the next as there is room for. It steps at a given hour, which no change of the clocks skips.
 */
export function monthCells(month: Date, startDay = 0, count = 42, hour = 12): MonthCell[] {
  const step = new Date(month.getTime());
  step.setHours(hour, 0, 0, 0);
  step.setDate(1);
  const lead = (step.getDay() - startDay + 7) % 7;
  const end = lead + DateUtil.getDaysInMonth(month);
  step.setDate(1 - lead);
  return Array.from({ length: count }, (_, index) => {
    const date = DateUtil.clearTime(step, true);
    step.setDate(step.getDate() + 1);
    return { date, part: index < lead ? 'before' : index < end ? 'shown' : 'after' };
  });
}
