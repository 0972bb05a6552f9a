import { isDate } from '../lang';
import { utility } from '../registry';
import { StringUtil } from '../StringUtil';

/** A date as it is being read from a text. What the text doesn't give is absent. */
export interface DateParts {
  year?: number;
  /** 0 to 11. */
  month?: number;
  day?: number;
  hour?: number;
  minute?: number;
  second?: number;
  millisecond?: number;
  /** Minutes east of Greenwich; absent: local time. */
  offset?: number;
}

/** How the text of a format letter is read. */
export interface ParseCode {
  /** Groups that the pattern captures: 0 or 1. */
  g: 0 | 1;
  /** The pattern, or a function that makes it from names that may change. */
  s: string | (() => string);
  /** Puts the captured text into the parts. False: it can't be read. */
  c?: ((text: string, parts: DateParts) => unknown) | null;
  /** Runs after those of all other letters. */
  calcAtEnd?: boolean;
}

/** The text of a format letter; gets the date as receiver and as argument. */
export type FormatCode = (this: Date, date: Date) => string | number;

type Token = { code: string } | { literal: string };

export type DateUnit = 'ms' | 's' | 'mi' | 'h' | 'd' | 'mo' | 'y';

const two = (value: number) => String(value).padStart(2, '0');
const twelve = (hour: number) => hour % 12 || 12;
const oneOf = (names: readonly string[]) => `(${names.map(StringUtil.escapeRegex).join('|')})`;
const months = Array.from({ length: 12 }, (_, index) => index);

const number =
  (name: keyof DateParts, change = 0) =>
  (text: string, parts: DateParts) => {
    parts[name] = Number(text) + change;
  };

/** The month of a full or short name as they are written now, in any letter case. */
function findMonth(text: string): number | undefined {
  const name = text.toLowerCase();
  const isName = (each: string | undefined) => each?.toLowerCase() === name;
  const month = DateUtil.monthNames.findIndex(isName);
  return month < 0 ? months.find((each) => isName(DateUtil.getShortMonthName(each))) : month;
}

function readMonthName(text: string, parts: DateParts): boolean {
  // A locale's own lookup may know other names than those it writes.
  parts.month = findMonth(text) ?? DateUtil.getMonthNumber(text);
  return parts.month !== undefined;
}

/** "a.m.", "A.M." and "am" are the same. */
const plain = (half: string) => half.replaceAll('.', '').toLowerCase();

const halfPattern = () => oneOf([...DateUtil.halves, 'am', 'pm']).replaceAll('\\.', '\\.?');

/** Moves the hour into the half of the day that the marker names. */
function readHalf(text: string, parts: DateParts): void {
  const hour = (parts.hour ?? 0) % 12;
  parts.hour = [DateUtil.halves[1], 'pm'].some((half) => half && plain(half) === plain(text))
    ? hour + 12
    : hour;
}

function readIso(text: string, parts: DateParts): boolean {
  const match = text.match(
    /^(\d{4})-(\d{2})-(\d{2})(?:[T ](\d{2}):(\d{2})(?::(\d{2})(?:[.,](\d+))?)?(?:(Z)|([+-])(\d{2}):?(\d{2})?)?)?$/,
  );
  if (!match) {
    return false;
  }
  const [
    ,
    year,
    month,
    day,
    hour = 0,
    minute = 0,
    second = 0,
    fraction = '0',
    utc,
    sign,
    hours,
    minutes = 0,
  ] = match;
  Object.assign(parts, {
    year: Number(year),
    month: Number(month) - 1,
    day: Number(day),
    hour: Number(hour),
    minute: Number(minute),
    second: Number(second),
    millisecond: Math.floor(Number(`0.${fraction}`) * 1000),
  });
  if (utc) {
    parts.offset = 0;
  } else if (sign) {
    parts.offset = (Number(hours) * 60 + Number(minutes)) * (sign === '-' ? -1 : 1);
  }
  return true;
}

/** Letters for which one digit will do where the text itself shows their end. */
const loose = new Set(['d', 'm', 'H', 'h']);
const digits = new Set(['d', 'j', 'm', 'n', 'Y', 'y', 'H', 'G', 'h', 'g', 'i', 's']);
const dateLetters = /[djmnFMYySDlCU]/;
const hourLetters = /[HGhgCU]/;

const tokens = new Map<string, Token[]>();
/** The pattern of a format, with the sources it was made from. */
const patterns = new Map<Token[], { sources: string[]; pattern: RegExp }>();

/** Letters of a format, and the texts between them. Only this is kept: names and patterns may be replaced. */
function tokensOf(format: string): Token[] {
  let list = tokens.get(format);
  if (!list) {
    list = [];
    for (const [, escaped, character] of format.matchAll(/\\(.)|([^\\]|\\$)/gs)) {
      const isCode = character !== undefined && Object.hasOwn(formatCodes, character);
      list.push(isCode ? { code: character as string } : { literal: escaped ?? (character as string) });
    }
    tokens.set(format, list);
  }
  return list;
}

const unescaped = (format: string) => format.replace(/\\./g, '');

const formatCodes: Record<string, FormatCode> = {
  d: (date) => two(date.getDate()),
  D: (date) => DateUtil.getShortDayName(date.getDay()),
  j: (date) => date.getDate(),
  l: (date) => DateUtil.dayNames[date.getDay()] as string,
  S: (date) => DateUtil.getSuffix.call(date, date),
  m: (date) => two(date.getMonth() + 1),
  n: (date) => date.getMonth() + 1,
  F: (date) => DateUtil.monthNames[date.getMonth()] as string,
  M: (date) => DateUtil.getShortMonthName(date.getMonth()),
  Y: (date) => String(date.getFullYear()).padStart(4, '0'),
  y: (date) => two(date.getFullYear() % 100),
  H: (date) => two(date.getHours()),
  G: (date) => date.getHours(),
  h: (date) => two(twelve(date.getHours())),
  g: (date) => twelve(date.getHours()),
  i: (date) => two(date.getMinutes()),
  s: (date) => two(date.getSeconds()),
  a: (date) => DateUtil.halves[date.getHours() < 12 ? 0 : 1] as string,
  A: (date) => (DateUtil.halves[date.getHours() < 12 ? 0 : 1] as string).toUpperCase(),
  C: (date) => date.toISOString(),
  U: (date) => Math.floor(date.getTime() / 1000),
};

const parseCodes: Record<string, ParseCode> = {
  d: { g: 1, s: '(\\d{2})', c: number('day') },
  D: {
    g: 0,
    s: () => `(?:${oneOf(DateUtil.dayNames.map((_, day) => DateUtil.getShortDayName(day))).slice(1)}`,
  },
  j: { g: 1, s: '(\\d{1,2})', c: number('day') },
  l: { g: 0, s: () => `(?:${oneOf(DateUtil.dayNames).slice(1)}` },
  S: { g: 0, s: () => `(?:${oneOf(DateUtil.daySuffixes ?? ['st', 'nd', 'rd', 'th']).slice(1)}` },
  m: { g: 1, s: '(\\d{2})', c: number('month', -1) },
  n: { g: 1, s: '(\\d{1,2})', c: number('month', -1) },
  F: { g: 1, s: () => oneOf(DateUtil.monthNames), c: readMonthName },
  M: { g: 1, s: () => oneOf(months.map((month) => DateUtil.getShortMonthName(month))), c: readMonthName },
  Y: { g: 1, s: '(\\d{4})', c: number('year') },
  y: {
    g: 1,
    s: '(\\d{2})',
    c(text, parts) {
      parts.year = Number(text) + (Number(text) > DateUtil.y2kYear ? 1900 : 2000);
    },
  },
  H: { g: 1, s: '(\\d{2})', c: number('hour') },
  G: { g: 1, s: '(\\d{1,2})', c: number('hour') },
  h: { g: 1, s: '(\\d{2})', c: number('hour') },
  g: { g: 1, s: '(\\d{1,2})', c: number('hour') },
  i: { g: 1, s: '(\\d{2})', c: number('minute') },
  s: { g: 1, s: '(\\d{2})', c: number('second') },
  a: { g: 1, s: halfPattern, c: readHalf, calcAtEnd: true },
  A: { g: 1, s: halfPattern, c: readHalf, calcAtEnd: true },
  C: { g: 1, s: '(\\d{4}-\\d{2}-\\d{2}[\\d:.,TZ +-]*)', c: readIso },
  U: {
    g: 1,
    s: '(-?\\d{1,11})',
    c(text, parts) {
      Object.assign(parts, { year: 1970, month: 0, day: 1, second: Number(text), offset: 0 });
    },
  },
};

/** Dates. Locale packs replace names, tables and lookups, so all of them are read at each use. */
export const DateUtil = utility('Dova.Date', {
  MILLI: 'ms' as DateUnit,
  SECOND: 's' as DateUnit,
  MINUTE: 'mi' as DateUnit,
  HOUR: 'h' as DateUnit,
  DAY: 'd' as DateUnit,
  MONTH: 'mo' as DateUnit,
  YEAR: 'y' as DateUnit,

  monthNames: [
    'January',
    'February',
    'March',
    'April',
    'May',
    'June',
    'July',
    'August',
    'September',
    'October',
    'November',
    'December',
  ],
  dayNames: ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'],
  monthNumbers: {} as Record<string, number>,
  /** By month, or by the full name. */
  shortMonthNames: undefined as readonly string[] | Record<string, string> | undefined,
  shortDayNames: undefined as readonly string[] | undefined,
  /** Before and after noon. */
  halves: ['am', 'pm'] as readonly string[],
  /** Behind the first day of a month, and behind the others; absent: as in English. */
  daySuffixes: undefined as readonly [first: string, others: string] | undefined,
  firstDayOfWeek: 0,
  weekendDays: [6, 0],
  defaultFormat: 'm/d/Y',
  defaultDateFormat: 'm/d/Y',
  /** Two-digit years above this belong to the last century. */
  y2kYear: 50,

  getShortMonthName(month: number): string {
    const name = DateUtil.monthNames[month] as string;
    const names = DateUtil.shortMonthNames as Record<string | number, string> | undefined;
    return names?.[month] ?? names?.[name] ?? name.slice(0, 3);
  },
  getShortDayName: (day: number): string =>
    DateUtil.shortDayNames?.[day] ?? (DateUtil.dayNames[day] as string).slice(0, 3),
  getMonthNumber: (name: string): number | undefined =>
    findMonth(name) ?? DateUtil.monthNumbers[name.charAt(0).toUpperCase() + name.slice(1, 3).toLowerCase()],

  getSuffix(this: unknown, given?: Date): string {
    const day = (given ?? (this as Date)).getDate();
    if (DateUtil.daySuffixes) {
      return DateUtil.daySuffixes[day === 1 ? 0 : 1];
    }
    const last = day > 10 && day < 14 ? 0 : day % 10;
    return ['th', 'st', 'nd', 'rd'][last] ?? 'th';
  },

  formatCodes,
  parseCodes,

  /** The date written with the format's letters. A date that is none gives no text. */
  format(date: Date | null | undefined, format?: string | null): string {
    if (!isDate(date) || Number.isNaN(date.getTime())) {
      return '';
    }
    let text = '';
    for (const token of tokensOf(format || DateUtil.defaultFormat)) {
      text += 'literal' in token ? token.literal : DateUtil.formatCodes[token.code]?.call(date, date);
    }
    return text;
  },

  dateFormat: (date: Date | null | undefined, format?: string | null): string =>
    DateUtil.format(date, format),

  /**
   * The date that a text gives in the format, or null. A year or a month alone stands for its first day; what else is
   * missing of the day comes from today, and a missing time is midnight. With `strict`, a part beyond its range gives null
   * where it would else roll over.
   */
  parse(input: string, format: string, strict = false): Date | null {
    const list = tokensOf(format);
    const match = String(input).trim().match(patternOf(list));
    if (!match) {
      return null;
    }
    const parts: DateParts = {};
    const late: [ParseCode, string][] = [];
    let group = 1;
    for (const token of list) {
      const code = 'code' in token ? DateUtil.parseCodes[token.code] : undefined;
      if (code?.g) {
        const text = match[group++] as string;
        if (code.calcAtEnd) {
          late.push([code, text]);
        } else if (code.c?.(text, parts) === false) {
          return null;
        }
      }
    }
    for (const [code, text] of late) {
      if (code.c?.(text, parts) === false) {
        return null;
      }
    }
    return build(parts, strict);
  },

  formatContainsHourInfo: (format: string): boolean => hourLetters.test(unescaped(format)),
  formatContainsDateInfo: (format: string): boolean => dateLetters.test(unescaped(format)),
  unescapeFormat: (format: string): string => format.replace(/\\(.)/g, '$1'),

  /** A new date, moved. From a day that the target month lacks it goes to that month's last. */
  add(date: Date, unit: DateUnit, amount: number): Date {
    const moved = new Date(date.getTime());
    if (!amount) {
      return moved;
    }
    switch (unit) {
      case 'ms':
        moved.setTime(moved.getTime() + amount);
        break;
      case 's':
        moved.setTime(moved.getTime() + amount * 1000);
        break;
      case 'mi':
        moved.setTime(moved.getTime() + amount * 60_000);
        break;
      case 'h':
        moved.setTime(moved.getTime() + amount * 3_600_000);
        break;
      case 'd':
        moved.setDate(moved.getDate() + amount);
        break;
      default: {
        const day = moved.getDate();
        moved.setDate(1);
        moved.setMonth(moved.getMonth() + amount * (unit === 'y' ? 12 : 1));
        moved.setDate(Math.min(day, DateUtil.getDaysInMonth(moved)));
      }
    }
    return moved;
  },

  subtract: (date: Date, unit: DateUnit, amount: number): Date => DateUtil.add(date, unit, -amount),

  clearTime(date: Date, copy?: boolean): Date {
    const cleared = copy ? new Date(date.getTime()) : date;
    cleared.setHours(0, 0, 0, 0);
    return cleared;
  },

  now: (): number => Date.now(),
  getElapsed: (date?: Date | null, other?: Date | null): number =>
    date ? Math.abs((other?.getTime() ?? Date.now()) - date.getTime()) : Number.NaN,
  isEqual: (a?: Date | null, b?: Date | null): boolean => (a && b ? a.getTime() === b.getTime() : !(a || b)),
  between: (date: Date, start: Date, end: Date): boolean => +start <= +date && +date <= +end,
  getDaysInMonth: (date: Date): number => new Date(date.getFullYear(), date.getMonth() + 1, 0).getDate(),
  getFirstDateOfMonth: (date: Date): Date => new Date(date.getFullYear(), date.getMonth(), 1),
  getLastDateOfMonth: (date: Date): Date => new Date(date.getFullYear(), date.getMonth() + 1, 0),
});

/** Numbers of the months by full name, and by the first three letters where no other month begins with them. */
export function numberMonths(names: readonly string[]): Record<string, number> {
  const numbers: Record<string, number> = {};
  const starts = names.map((name) => name.charAt(0).toUpperCase() + name.slice(1, 3).toLowerCase());
  starts.forEach((start, month) => {
    if (starts.indexOf(start) === starts.lastIndexOf(start)) {
      numbers[start] = month;
    }
    numbers[names[month] as string] = month;
  });
  return numbers;
}

DateUtil.monthNumbers = numberMonths(DateUtil.monthNames);

/** The pattern that reads a format. It is made anew once names or codes have been replaced. */
function patternOf(list: Token[]): RegExp {
  const known = patterns.get(list);
  let isSame = !!known;
  const sources = list.map((token, index) => {
    const { s = '' } = ('code' in token && DateUtil.parseCodes[token.code]) || {};
    const source = typeof s === 'function' ? s() : s;
    isSame &&= known?.sources[index] === source;
    return source;
  });
  if (known && isSame) {
    return known.pattern;
  }
  const isDigits = (token?: Token) => !!token && 'code' in token && digits.has(token.code);
  const text = list.map((token, index) => {
    if ('literal' in token) {
      return StringUtil.escapeRegex(token.literal);
    }
    const source = sources[index] as string;
    const isLoose = loose.has(token.code) && !isDigits(list[index - 1]) && !isDigits(list[index + 1]);
    return isLoose ? source.replace('\\d{2}', '\\d{1,2}') : source;
  });
  const pattern = new RegExp(`^${text.join('')}$`, 'i');
  patterns.set(list, { sources, pattern });
  return pattern;
}

function build(parts: DateParts, strict: boolean): Date | null {
  const { hour = 0, minute = 0, second = 0, millisecond = 0, offset } = parts;
  const isWhole = parts.year !== undefined && parts.month !== undefined && parts.day !== undefined;
  const today = isWhole ? undefined : new Date();
  const year = parts.year ?? (today as Date).getFullYear();
  const isOfToday = parts.year === undefined && parts.month === undefined;
  const month = parts.month ?? (isOfToday ? (today as Date).getMonth() : 0);
  const day = parts.day ?? (isOfToday ? (today as Date).getDate() : 1);
  const lastDay = () => new Date(year, month + 1, 0).getDate();
  if (strict) {
    const inRange =
      month >= 0 &&
      month < 12 &&
      day >= 1 &&
      day <= lastDay() &&
      hour < 24 &&
      minute < 60 &&
      (second < 60 || offset === 0);
    if (!inRange) {
      return null;
    }
  }
  if (offset !== undefined) {
    // A year below 100 would be one of the last century. After 400 of them, or 146,097 days, the calendar is the same.
    return new Date(
      Date.UTC(year + 400, month, day, hour, minute - offset, second, millisecond) - 146_097 * 864e5,
    );
  }
  const date = new Date(year, month, day, hour, minute, second, millisecond);
  if (year < 100) {
    // The constructor takes these for years of the last century.
    date.setFullYear(year, month, day);
  }
  return date;
}
