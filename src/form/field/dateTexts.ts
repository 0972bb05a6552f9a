import { isDate, isString } from '../../core/lang';
import { DateUtil } from '../../core/text/DateUtil';
import { writeLocal } from '../../data/field/Field';

/**
 * The first date that a text gives in one of the formats: the main one, then further ones, which may be written with "|"
 * between them, and at last the one in which servers write dates. What is pasted often brings blanks along.
 */
export function parseWithFormats(
  text: string,
  format: string,
  altFormats: string | readonly string[] | null | undefined,
  parse: (text: string, format: string) => Date | null,
): Date | null {
  const others = typeof altFormats === 'string' ? altFormats.split('|') : (altFormats ?? []);
  for (const each of [format, ...others]) {
    const date = parse(text.trim(), each);
    if (date) {
      return date;
    }
  }
  return parseIso(text);
}

/** Reads a date as servers write it, such as "2026-07-07T14:30:00Z". */
export const parseIso = (text: string): Date | null => DateUtil.parse(text, 'C', true);

/** Reads a date. Parts beyond their range, such as a 31st month, make none, unless `strict` is false. */
export const parseText = (text: string, format: string, strict?: boolean): Date | null =>
  DateUtil.parse(text, format, strict !== false);

/** How servers write days and times, as far as they send texts. */
const serverFormats = ['Y-m-d', 'H:i', 'H:i:s'];

/** Whether there are texts where a date is to go, as some servers have it. */
export const isTextPlace = (former: unknown, type?: string): boolean =>
  type === 'string' || (isString(former) && !!former);

/**
 * Writes a date as a former text is written; null if that can't be said. `merge` takes from the former date what the new
 * one doesn't know.
 */
export function writeLike(
  former: unknown,
  date: Date,
  formats: readonly string[],
  parse: (text: string, format: string) => Date | null,
  merge: (date: Date, former: Date) => Date,
): string | null {
  for (const format of [...formats, ...serverFormats]) {
    const before = isString(former) && parse(former, format);
    if (before && DateUtil.format(before, format) === former) {
      const after = merge(date, before);
      const text = DateUtil.format(after, format);
      // Hours without AM and PM, or years of two digits, may not do for another date.
      if (Number(parse(text, format)) === Number(after)) {
        return text;
      }
    }
  }
  const moment = isString(former) && parseIso(former);
  if (!moment) {
    return null;
  }
  const text = writeLocal(merge(date, moment));
  // Without a zone it is local time, maybe with a blank before the hours.
  return /:.*[Z+-]/.test(former) ? text : text.slice(0, 19).replace('T', former.charAt(10) || 'T');
}

/** The text of a date; what is none stays as it is. */
export const formatText = (value: unknown, format: string): any =>
  isDate(value) ? DateUtil.format(value, format) : value;

/** A date that shows people what a format means. */
export const exampleOf = (format: string): string =>
  DateUtil.format(new Date(new Date().getFullYear(), 11, 31, 14, 30), format);

/** The formats in which people type dates that they see in this one. */
export function formatsLike(format: string, formats: string): string {
  if (/^[mnFMyY\W]+$/.test(format)) {
    // Where there are only months, 12/25 is one of 2025, and no day in December.
    const whole = formats.split('|').filter((each) => /y/i.test(each));
    return [...whole.map((each) => each.replace(/\W?[dj]$|[dj]\W?/, '')), ...whole].join('|');
  }
  if (/^[dj]\W+[mn]/.test(format) && /^[mn]/.test(formats)) {
    // What can only be meant the other way round, such as a limit in code, is still read.
    return `${formats.replace(/(^|\|)([djmn])([^|djmn]?)([djmn])/g, '$1$4$3$2')}|${formats}`;
  }
  return formats;
}
