/*
 * Applies each locale pack in turn to the shared classes and looks at what they then say, write
 * and read. The English values are collected while the module loads, because applying a pack
 * overwrites them and nothing here puts them back. Texts are compared with those values, while
 * dates and numbers are written and read again by the library itself. The amounts of foreign
 * origin come from Intl, so a field is also held against texts that the library did not write.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { LocalePack } from '../../locale/pack';
import {
  applyLocale,
  DateField,
  DatePicker,
  DateUtil,
  Dova,
  Format,
  MultiSelectorSearch,
  NumberField,
} from '../../src';

const files = import.meta.glob<LocalePack>(['../../locale/*.ts', '!**/pack.ts'], {
  eager: true,
  import: 'default',
});
const packs = Object.entries(files).map(([path, pack]) => ({ file: path.replace(/^.*\/|\.ts$/g, ''), pack }));

type Members = Record<string, any>;

/** What a class has on its own, be it a plain member or a config. */
function readDefault(className: string, member: string): unknown {
  // Walks from Dova along the dotted name, and goes on to the prototype if it ends at a class. An
  // instance is made only for a config that has neither a plain value nor an entry in config, but
  // does have a getter.
  const entry = className.split('.').reduce((place, name) => place?.[name], Dova as Members | undefined);
  const home = typeof entry === 'function' ? entry.prototype : entry;
  const getter = `get${member.charAt(0).toUpperCase()}${member.slice(1)}`;
  return (
    home?.[member] ??
    home?.config?.[member] ??
    (home && getter in home ? new (entry as any)()[getter]() : undefined)
  );
}

const entriesOf = ({ texts }: LocalePack) =>
  Object.entries(texts as Record<string, Members>).flatMap(([className, members]) =>
    Object.entries(members).map(([member, value]) => ({ path: `${className}.${member}`, value })),
  );

/** The English values, read before the first pack replaces them. */
const english = new Map(
  packs
    .flatMap(({ pack }) => entriesOf(pack))
    .map(({ path }) => {
      // Class names have dots themselves, so only the last one parts the member:
      // "picker.Date.todayText" gives "picker.Date" and "todayText".
      const dot = path.lastIndexOf('.');
      return [path, readDefault(path.slice(0, dot), path.slice(dot + 1))];
    }),
);
// It takes that of all dates.
english.set('picker.Date.format', 'm/d/Y');

/** Values that the English text has no place for. */
const optional: Record<string, string[]> = {
  'picker.Date.todayText': ['{0}'],
  'form.field.Time.invalidText': ['{1}'],
  'form.field.Time.formatText': ['{0}'],
};

const placeholders = (text: string): string[] => text.match(/\{\d\}/g) ?? [];

function showAsMarkup(text: string): string | null {
  const element = document.createElement('div');
  element.innerHTML = text;
  return element.textContent;
}

/** Tag of the language in the country whose money a pack has. */
const tagOf = ({ code, language }: LocalePack) =>
  code === 'pt' ? 'pt-PT' : (language ?? code.replace('_', '-'));
/** Not where it has no such language, nor for the letters "TL", which stand elsewhere than the Turkish sign. */
const knowsMoney = (pack: LocalePack) =>
  pack.code !== 'tr' && Intl.NumberFormat.supportedLocalesOf(tagOf(pack)).length > 0;

const amounts = [1234567.25, -1234.5, 0.75, -12, 999];
/** Amounts as people around the world see and copy them. */
const foreign = amounts.flatMap((amount) => {
  const formats = packs.flatMap(({ pack }) =>
    [
      {},
      ...['code', 'symbol'].map((currencyDisplay) => ({
        style: 'currency',
        currency: 'CHF',
        currencyDisplay,
      })),
    ].map((style) => new Intl.NumberFormat(tagOf(pack), { ...style, minimumFractionDigits: 2 } as object)),
  );
  // Many languages write an amount alike, so the Set keeps each text once per amount.
  return [...new Set(formats.map((format) => format.format(amount)))].map((text) => ({ amount, text }));
});

const headerTexts = [
  ...['sortAscText', 'sortDescText', 'columnsText'].map((name) => `grid.header.Container.${name}`),
  ...['lockText', 'unlockText'].map((name) => `grid.locking.Lockable.${name}`),
  ...['groupByText', 'showGroupsText'].map((name) => `grid.feature.Grouping.${name}`),
  'grid.filters.Filters.menuFilterText',
];

/**
 * Only the end of the path counts: "picker.Date.format" is a format, but
 * "form.field.Time.formatText" is a text to be read by people.
 */
const isFormat = (path: string) => /format$|formats$/i.test(path);
const months = Array.from({ length: 12 }, (_, month) => month);
/**
 * A quarter past midnight and past noon are both 12:15 on a clock of twelve hours, so only the
 * right am or pm brings them back.
 */
const times = [
  [0, 15],
  [12, 15],
  [23, 45],
] as const;

test('English names every text that other packs replace, so that it can stand below them', () => {
  // A path that English lacks would keep the text of the pack before it when English is applied
  // again.
  const known = new Set(entriesOf(files['../../locale/en.ts'] as LocalePack).map(({ path }) => path));
  const named = packs.flatMap(({ pack }) => entriesOf(pack).map(({ path }) => path));
  expect(named.filter((path) => !known.has(path) && path !== 'picker.Date.format')).toEqual([]);
});

describe.each(packs)('$file', ({ file, pack }) => {
  beforeEach(() => applyLocale(pack));

  test('replaces what there is by texts of its kind', () => {
    expect(pack.code).toBe(file);
    const wrong = entriesOf(pack).filter(({ path, value }) => {
      const former = english.get(path);
      // A null in a pack counts as an empty string, so it may stand only where English has a text.
      return typeof (value ?? '') !== typeof former;
    });
    expect(wrong).toEqual([]);
  });

  test('fills in the same values, and shows texts as they are written', () => {
    // Lists and objects are opened up two levels deep. Their texts get an empty former text, so
    // they may hold no placeholders at all; formats are left out.
    const texts = entriesOf(pack).flatMap(({ path, value }) =>
      typeof value === 'object' && value
        ? Object.values(value)
            .flatMap((entry: any) => (typeof entry === 'object' ? Object.values(entry) : entry))
            .map((text) => ({ path, text: text as string, former: '' }))
        : typeof value === 'string' && !isFormat(path)
          ? [{ path, text: value, former: String(english.get(path)) }]
          : [],
    );
    for (const { path, text, former } of texts) {
      const known = placeholders(former);
      const given = placeholders(text);
      // A translation may leave out a placeholder but not bring in one that nobody fills. The next
      // line is stricter about "{0}": where English has it, the translation needs it too.
      expect([...known, ...(optional[path] ?? [])], path).toEqual(expect.arrayContaining(given));
      expect(given.includes('{0}') || !known.includes('{0}'), `${path} shows its value`).toBe(true);
      const isBold = path === 'toolbar.Paging.displayMsg' && /^pt(_BR)?$/.test(file);
      // A text must come through innerHTML unchanged, so a stray tag or entity fails. Where bold
      // tags are meant, they are taken out before comparing.
      expect(showAsMarkup(text), path).toBe(isBold ? text.replace(/<\/?b>/g, '') : text);
    }
  });

  test('knows all that the menus of headers say', () => {
    const known = new Set(entriesOf(pack).map(({ path }) => path));
    expect(headerTexts.filter((path) => !known.has(path))).toEqual([]);
  });

  test('says in its own words that a search has found nothing', () => {
    const isEnglish = MultiSelectorSearch.prototype.noResultsText === 'No results.';
    expect(isEnglish).toBe(file.startsWith('en'));
  });

  test('tells months and days apart', () => {
    expect(new Set(DateUtil.monthNames).size).toBe(12);
    expect(new Set(months.map(DateUtil.getShortMonthName)).size).toBe(12);
    expect(new Set(DateUtil.dayNames).size).toBe(7);
    expect(new Set(DateUtil.dayNames.map((_, day) => DateUtil.getShortDayName(day))).size).toBe(7);
    const initials = DateUtil.dayNames.map((name) => DatePicker.prototype.getDayInitial(name));
    // In many languages several days begin with the same letter, so seven different ones cannot be
    // asked for.
    expect(new Set(initials).size).toBeGreaterThan(2);
  });

  test('reads the dates that it writes', () => {
    const own = entriesOf(pack).filter(
      ({ path }) => isFormat(path) && !path.startsWith('grid.column.Number'),
    );
    const formats = [pack.dateFormat, ...own.flatMap(({ value }) => value.split('|'))];
    for (const month of months) {
      for (const [hour, minute] of times) {
        // The day goes up with the month, from 1 January to 12 December, so every month name is
        // written once per time.
        const date = new Date(2024, month, month + 1, hour, minute);
        for (const format of ['jS F Y g:i a', 'D j M Y h:i A', 'l, Y F d H:i']) {
          const text = DateUtil.format(date, format);
          expect(DateUtil.parse(text, format, true), text).toEqual(date);
        }
        for (const format of formats) {
          const text = DateUtil.format(date, format);
          // These formats may lack the year or the time, so the date itself need not come back.
          // Only the text has to be the same when it is written again.
          expect(DateUtil.format(DateUtil.parse(text, format, true), format), format).toBe(text);
        }
      }
    }
  });

  test('takes days and months in the order in which it writes them', () => {
    const field = new DateField();
    const date = new Date(2024, 3, 5);
    expect(field.parseDate(DateUtil.format(date, pack.dateFormat))).toEqual(date);
    // The first character that is no letter is the separator: "d/m/Y" gives "/", and its day at 0
    // comes before its month at 2.
    const [own = ''] = pack.dateFormat.match(/[^a-z]/i) ?? [];
    const isDayFirst = pack.dateFormat.search(/[dj]/) < pack.dateFormat.search(/[mn]/);
    const isYearFirst = /^[yY]/.test(pack.dateFormat);
    for (const separator of isYearFirst ? [own] : ['/', '-', '.', ' ', '']) {
      // Without a separator only two digits each make sense, as "54" would not tell where the day
      // ends.
      for (const [day, month] of separator ? ['dm', 'jn'] : ['dm']) {
        const parts = isDayFirst ? [day, month] : [month, day];
        for (const year of ['Y', 'y', '']) {
          const format = (isYearFirst ? [year, ...parts] : [...parts, year]).filter(Boolean).join(separator);
          const text = DateUtil.format(date, format);
          const read = field.parseDate(text);
          // The date is 5 April, so "05-04" would be 4 May, with day and month swapped. A text
          // that is not read at all is let through here.
          expect(read && DateUtil.format(read, 'm-d'), `"${text}"`).not.toBe('05-04');
        }
      }
    }
  });

  test('marks thousands and decimals apart', () => {
    const { thousandSeparator, decimalSeparator } = pack.numbers;
    expect(thousandSeparator).not.toBe(decimalSeparator);
    expect(Format.number(1234.5)).toBe(`1${thousandSeparator}234${decimalSeparator}50`);
  });

  test('reads amounts in its own way and in those of others', () => {
    const field = new NumberField();
    const own = amounts.flatMap((amount) =>
      [Format.number(amount), Format.currency(amount)].map((text) => ({ amount, text })),
    );
    const wrong = [...own, ...foreign].filter(({ amount, text }) => {
      field.setRawValue(text);
      // \d matches only 0 to 9. Text in other digits, as Intl writes for some languages, is
      // expected back as it was typed.
      return field.getValue() !== (/\d/.test(text) ? amount : text);
    });
    expect(wrong).toEqual([]);
  });

  test.skipIf(!knowsMoney(pack))('puts the sign of the currency where the language has it', () => {
    const style = { style: 'currency', currency: 'EUR', currencyDisplay: 'narrowSymbol' } as const;
    // The suffix asks for Latin digits, so that the 5 looks the same in every language.
    const tag = `${tagOf(pack)}-u-nu-latn`;
    const expected = new Intl.NumberFormat(tag, { ...style, maximumFractionDigits: 0 }).format(5);
    const [sign = ''] = expected.match(/\p{Sc}/u) ?? [];
    // Intl may add invisible direction marks and a space that does not break. The marks are
    // dropped and the space made a plain one, so that only the place of the sign and the gap are
    // compared.
    expect(Format.currency(5, sign, 0)).toBe(expected.replace(/\p{Cf}/gu, '').replace(/\s/, ' '));
  });
});
