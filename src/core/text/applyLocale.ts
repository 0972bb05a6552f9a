import { define } from '../class/define';
import { Dova, extendRoot } from '../namespace';
import { StringUtil } from '../StringUtil';
import { DateUtil, numberMonths } from './DateUtil';
import { Format } from './Format';
import type { LocaleTexts } from './LocaleTexts';

type Members = Record<string, unknown>;

/** A language as data. What may be left out is derived, or as in English. */
export interface Locale {
  /** Names the overrides, as "nl" in `Dova.locale.nl.tab.Tab`. */
  code: string;
  /** Tag of the language whose alphabet gives the order of texts; by default made from the code. */
  language?: string;
  /** What the language calls itself. */
  name: string;
  /** January first. */
  months: readonly string[];
  /** By default the first three letters, as with the days. */
  shortMonths?: readonly string[];
  /** Sunday first. */
  days: readonly string[];
  shortDays?: readonly string[];
  /** What stands above the columns of a date picker; by default the first letters. */
  dayInitials?: readonly string[];
  /** What stands before and after noon for am and pm, which are understood all the same. */
  halves?: readonly [before: string, after: string];
  /** What follows the first day of a month, and the others. */
  daySuffixes?: readonly [first: string, others: string];
  /** How dates are written in fields, pickers, columns and texts. */
  dateFormat: string;
  /** `defaultFormat` of `Dova.Date`, in which filters also send dates to the server. */
  defaultFormat?: string;
  /** `defaultDateFormat` of `Dova.Date`, for applications. */
  defaultDateFormat?: string;
  /** Weekday on which weeks begin, 0 for Sunday. */
  startDay?: number;
  numbers: {
    thousandSeparator: string;
    decimalSeparator: string;
    currencySign: string;
    currencyAtEnd?: boolean;
    currencySpacer?: string;
  };
  /** A further name of `currency` in `Dova.util.Format`. */
  currencyAlias?: string;
  /** Members by class, whose name lacks the "Dova." in front. */
  texts: LocaleTexts;
}

/**
 * Makes the framework speak a language. Call it before the first component is made: what exists keeps the texts that
 * it has read. A class that is loaded later gets its texts then. Another language replaces the tables of dates and
 * numbers whole, but only those texts that it names.
 */
export function applyLocale(locale: Locale): void {
  applyTables(locale);
  const { code, dateFormat: format, startDay = 0, dayInitials } = locale;
  const texts = locale.texts as unknown as Record<string, Members | undefined>;
  const loadingText = texts['view.AbstractView']?.loadingText;
  const timeFormat = texts['form.field.Time']?.format;
  const buttons = locale.texts['window.MessageBox']?.buttonText;
  const derived: Record<string, Members> = {
    'picker.Date': {
      format,
      startDay,
      disabledDaysText: '',
      disabledDatesText: '',
      getDayInitial: (name: string) => dayInitials?.[locale.days.indexOf(name)] ?? name.slice(0, 1),
    },
    'form.field.Date': { format, startDay, altFormats: alternativesTo(format) },
    'grid.column.Date': { format },
    'grid.property.HeaderContainer': { dateFormat: format },
    'picker.Time': given({ format: timeFormat }),
    'picker.Month': given({ cancelText: buttons?.cancel }),
    'grid.RowEditor': given({ cancelBtnText: buttons?.cancel }),
    'grid.filters.filter.Boolean': given({ yesText: buttons?.yes, noText: buttons?.no }),
    'grid.filters.filter.List': given({ loadingText }),
    LoadMask: given({ msg: loadingText }),
  };
  const patch = (name: string, members: Members, created?: (target: any) => void) =>
    define(`Dova.locale.${code}.${name}`, { ...members, override: `Dova.${name}` }, created);
  for (const name of new Set([...Object.keys(derived), ...Object.keys(texts)])) {
    const { buttonTips, ...members } = { ...derived[name], ...texts[name] };
    patch(name, members, ({ prototype }) => {
      if (buttonTips) {
        prototype.buttonTips = { ...prototype.buttonTips, ...toTips(buttonTips) };
      }
    });
  }
  if (loadingText) {
    patch('form.field.ComboBox', {}, ({ prototype }) => {
      prototype.defaultListConfig.loadingText = loadingText;
    });
  }
}

/** What a language has words for. */
const given = (members: Members): Members =>
  Object.fromEntries(Object.entries(members).filter(([, text]) => text !== undefined));

/** Sets every table and the alphabet, so that nothing of another language stays. */
function applyTables(locale: Locale): void {
  const { months, days, dateFormat, halves = ['am', 'pm'] } = locale;
  const { defaultFormat = 'm/d/Y', defaultDateFormat = 'm/d/Y' } = locale;
  Object.assign(DateUtil, {
    monthNames: [...months],
    shortMonthNames: locale.shortMonths,
    monthNumbers: numberMonths(months),
    dayNames: [...days],
    shortDayNames: locale.shortDays,
    halves,
    daySuffixes: locale.daySuffixes,
    defaultFormat,
    defaultDateFormat,
  });
  const { compare } = new Intl.Collator(locale.language ?? locale.code.replaceAll('_', '-'));
  // Texts that only look alike still have an order.
  StringUtil.compare = (a, b) => compare(a, b) || (a < b ? -1 : a > b ? 1 : 0);
  Object.assign(Format, { currencyAtEnd: false, currencySpacer: '', ...locale.numbers, dateFormat });
  if (locale.currencyAlias) {
    Object.assign(Format, { [locale.currencyAlias]: Format.currency });
  }
}

/** Other ways to type a date, with day, month and year in the same order. */
function alternativesTo(format: string): string {
  const order = format
    .toLowerCase()
    .replace('j', 'd')
    .replace(/[nf]/, 'm')
    .replace(/[^dmy]/g, '');
  const parts = [order.replace('y', 'Y'), order, order.replace('y', '')];
  const formats = ['/', '-', '.', ''].flatMap((mark) => parts.map((letters) => [...letters].join(mark)));
  return [...formats, 'd', 'Y-m-d'].join('|');
}

/** Tips of editing buttons, which languages write as pairs of title and text. */
function toTips(pairs: object): Record<string, object> {
  const cls = `${Dova.baseCSSPrefix}html-editor-tip`;
  return Object.fromEntries(
    Object.entries(pairs).map(([command, [title, text]]) => [command, { title, text, cls }]),
  );
}

const members = { applyLocale };
extendRoot(members);

type RootMembers = typeof members;
declare module '../namespace' {
  interface DovaRoot extends RootMembers {}
}
