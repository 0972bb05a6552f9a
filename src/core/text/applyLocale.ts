import { define } from '../class/define';
import { Dova, extendRoot } from '../namespace';
import { compareIn, StringUtil } from '../StringUtil';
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
  const { code, dateFormat: format, startDay = 0, dayInitials, texts } = locale;
  const loadingText = texts['view.AbstractView']?.loadingText;
  const buttons = texts['window.MessageBox']?.buttonText;
  const panel = texts['panel.Panel'];
  const text = texts['form.field.Text'];
  const number = texts['form.field.Number'];
  const date = texts['form.field.Date'];
  const message = texts['form.field.Base']?.invalidText;
  const emptyMessage = text?.blankText;
  const yes = texts['grid.property.HeaderContainer']?.trueText ?? buttons?.yes;
  const no = texts['grid.property.HeaderContainer']?.falseText ?? buttons?.no;
  const ariaDisabled = {
    ariaDisabledDaysText: date?.disabledDaysText,
    ariaDisabledDatesText: date?.disabledDatesText,
  };
  // What a language has no text for says it in the words of another place.
  const derived: Record<string, Members> = {
    'data.validator.Validator': { message },
    'data.validator.Format': { message },
    'data.validator.Inclusion': { message },
    'data.validator.Exclusion': { message },
    'data.validator.Email': { message: texts['form.field.VTypes']?.emailText },
    'data.validator.Presence': { message: emptyMessage },
    'data.validator.Bound': { emptyMessage },
    'data.validator.Length': boundTexts(text?.minLengthText, text?.maxLengthText),
    'data.validator.Range': { ...boundTexts(number?.minText, number?.maxText), nanMessage: message },
    LoadMask: { msg: loadingText },
    'view.MultiSelector': { emptyText: texts['toolbar.Paging']?.emptyMsg },
    'view.MultiSelectorSearch': {
      searchText: texts['grid.filters.filter.String']?.emptyText,
      noResultsText: texts['toolbar.Paging']?.emptyMsg,
    },
    'tree.plugin.TreeViewDragDrop': { dragText: texts['grid.plugin.DragDrop']?.dragText },
    'form.field.Number': { negativeText: number?.minText?.replace('{0}', '0') },
    'form.field.Date': {
      format,
      startDay,
      altFormats: alternativesTo(format),
      ariaMinText: date?.minText,
      ariaMaxText: date?.maxText,
      ...ariaDisabled,
    },
    'picker.Date': {
      format,
      startDay,
      disabledDaysText: '',
      disabledDatesText: '',
      ariaMinText: texts['picker.Date']?.minText,
      ariaMaxText: texts['picker.Date']?.maxText,
      ...ariaDisabled,
      getDayInitial: (name: string) => dayInitials?.[locale.days.indexOf(name)] ?? name.slice(0, 1),
    },
    'picker.Month': { cancelText: buttons?.cancel },
    'picker.Time': { format: texts['form.field.Time']?.format },
    'grid.column.Column': { checkedText: buttons?.yes, uncheckedText: buttons?.no },
    'grid.column.Boolean': { trueText: yes, falseText: no },
    'grid.column.Date': { format },
    'grid.property.HeaderContainer': { dateFormat: format, trueText: yes, falseText: no },
    'grid.RowEditor': { cancelBtnText: buttons?.cancel },
    'grid.feature.Grouping': { expandTip: panel?.expandToolText, collapseTip: panel?.collapseToolText },
    'grid.filters.filter.Boolean': { yesText: buttons?.yes, noText: buttons?.no },
    'grid.filters.filter.List': { loadingText },
  };
  const patch = (name: string, members: Members, created?: (target: any) => void) =>
    define(`Dova.locale.${code}.${name}`, { ...members, override: `Dova.${name}` }, created);
  const own = texts as Record<string, Members | undefined>;
  for (const name of new Set([...Object.keys(derived), ...Object.keys(own)])) {
    const { buttonTips, ...members } = { ...derived[name], ...own[name] };
    patch(name, given(members), ({ prototype }) => {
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

/** Messages of validators from those of fields. */
const boundTexts = (min?: string, max?: string) => ({
  minOnlyMessage: min,
  maxOnlyMessage: max,
  bothMessage: min && max && `${min} – ${max.replaceAll('{0}', '{1}')}`,
});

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
  StringUtil.compare = compareIn(locale.language ?? locale.code.replaceAll('_', '-'));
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
