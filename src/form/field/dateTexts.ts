import { isDate } from '../../core/lang';
import { DateUtil } from '../../core/text/DateUtil';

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

/** The text of a date; what is none stays as it is. */
export const formatText = (value: unknown, format: string): any =>
  isDate(value) ? DateUtil.format(value, format) : value;

/** A date that shows people what a format means. */
export const exampleOf = (format: string): string =>
  DateUtil.format(new Date(new Date().getFullYear(), 11, 31, 14, 30), format);
