import { StringUtil } from '../core/StringUtil';
import { DateUtil } from '../core/text/DateUtil';

/** Dates, and patterns for texts of dates: "03/../2024" stands for a whole month, "^12/25" for a day of each year. */
export type DisabledDates = readonly (Date | string)[];

/** One expression for a list of dates in the texts of a format; null for none. */
export function toExpression(dates: DisabledDates | null | undefined, format: string): RegExp | null {
  if (!Array.isArray(dates) || !dates.length) {
    return null;
  }
  const patterns = dates.map((each) =>
    each instanceof Date ? `^${StringUtil.escapeRegex(DateUtil.format(each, format))}$` : each,
  );
  return new RegExp(`(?:${patterns.join('|')})`);
}

/** Whether the text of a date has the expression, wherever an earlier search with it has ended. */
export const isDisabledText = (text: string, expression: RegExp): boolean => text.search(expression) >= 0;
