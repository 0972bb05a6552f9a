import { afterEach, expect, test, vi } from 'vitest';
import { DateUtil, Format } from '../../../src/core';

const names = { ...DateUtil };
afterEach(() => {
  Object.assign(DateUtil, names);
  vi.useRealTimers();
});

const afternoon = new Date(2006, 0, 15, 15, 20, 1);

test.each([
  ['d/m/y h:i:s A', '15/01/06 03:20:01 PM'],
  ['F j, Y \\a\\t g:ia', 'January 15, 2006 at 3:20pm'],
  ['D M jS G:i', 'Sun Jan 15th 15:20'],
])('%s formats as %s and reads back', (format, text) => {
  expect(DateUtil.format(afternoon, format)).toBe(text);
  const read = DateUtil.parse(text, format);
  expect(read?.getHours()).toBe(15);
});

test.each([
  ['2006-01-15 3:20:01 PM', 'Y-m-d g:i:s A', afternoon],
  ['1/5/2024', 'm/d/Y', new Date(2024, 0, 5)],
  ['15', 'md', null],
  ['0115', 'md', new Date(new Date().getFullYear(), 0, 15)],
  ['930', 'gi', 9.5],
  ['02/31/2024', 'm/d/Y', new Date(2024, 2, 2)],
  ['12:05 am', 'g:i a', 0],
  ['2024-03-01T10:00:00Z', 'C', new Date(Date.UTC(2024, 2, 1, 10))],
  ['2024-03-01T10:00:00+02:00', 'C', new Date(Date.UTC(2024, 2, 1, 8))],
  ['0001-01-01T00:00:00Z', 'C', new Date('0001-01-01T00:00:00Z')],
  ['no date', 'C', null],
])('%s by %s is %s', (text, format, expected) => {
  const parsed = DateUtil.parse(text, format);
  if (typeof expected === 'number') {
    expect(parsed?.getHours()).toBe(Math.floor(expected));
  } else {
    expect(parsed).toEqual(expected);
  }
});

test('a strict date keeps its parts; a day not given never leaves its month', () => {
  expect(DateUtil.parse('02/31/2024', 'm/d/Y', true)).toBeNull();
  expect(DateUtil.parse('02/29/2024', 'm/d/Y', true)).toEqual(new Date(2024, 1, 29));
  vi.useFakeTimers({ now: new Date(2024, 0, 31), toFake: ['Date'] });
  expect(DateUtil.parse('02/2024', 'm/Y')).toEqual(new Date(2024, 1, 1));
});

test('names, markers and suffixes can be replaced at any time', () => {
  const { formatCodes, parseCodes } = DateUtil;
  const text = () => DateUtil.format(afternoon, 'F j A');
  expect(text()).toBe('January 15 PM');
  DateUtil.monthNames = ['enero', ...DateUtil.monthNames.slice(1)];
  DateUtil.monthNumbers = { Ene: 0 };
  DateUtil.formatCodes = { ...formatCodes, A: (date) => (date.getHours() < 12 ? 'a.m.' : 'p.m.') };
  DateUtil.parseCodes = { ...parseCodes, A: { ...parseCodes.A!, s: '(a\\.m\\.|p\\.m\\.)' } };
  expect(text()).toBe('enero 15 p.m.');
  expect(DateUtil.parse('enero 15 2024 3 p.m.', 'F j Y g A')).toEqual(new Date(2024, 0, 15, 15));
});

test.each<[string, object, string, string]>([
  ['full names that are no key of the table', { monthNames: ['enero', 'febrero'] }, 'F', 'FEBRERO'],
  ['short names of a list', { shortMonthNames: ['Янв', 'Февр'] }, 'M', 'Февр'],
  ['short names by the full ones', { shortMonthNames: { February: 'Úno' } }, 'M', 'Úno'],
  [
    'a lookup that knows other names',
    { monthNames: ['มกราคม', 'กุมภาพันธ์'], getMonthNumber: () => undefined },
    'F',
    'กุมภาพันธ์',
  ],
  ['names that begin alike', { monthNames: ['一月', '十一月'] }, 'F', '十一月'],
])('months read back as they are written: %s', (_case, replaced, code, text) => {
  const { monthNames } = DateUtil;
  Object.assign(DateUtil, replaced);
  DateUtil.monthNames = [...DateUtil.monthNames, ...monthNames].slice(0, 12);
  expect(DateUtil.format(new Date(2024, 1, 3), `${code} Y`).toUpperCase()).toBe(`${text.toUpperCase()} 2024`);
  expect(DateUtil.parse(`${text} 3 2024`, `${code} j Y`)).toEqual(new Date(2024, 1, 3));
});

test('moving and comparing dates', () => {
  expect(DateUtil.add(new Date(2024, 0, 31), DateUtil.MONTH, 1)).toEqual(new Date(2024, 1, 29));
  expect(DateUtil.add(new Date(2024, 1, 29), DateUtil.YEAR, -1)).toEqual(new Date(2023, 1, 28));
  expect(DateUtil.add(new Date(2024, 0, 1), 'mi', 90)).toEqual(new Date(2024, 0, 1, 1, 30));
  expect([
    DateUtil.isEqual(null, undefined),
    DateUtil.isEqual(null, new Date()),
    DateUtil.getElapsed(null),
  ]).toEqual([true, false, Number.NaN]);
  expect([DateUtil.formatContainsHourInfo('\\H d'), DateUtil.formatContainsDateInfo('g:i')]).toEqual([
    false,
    false,
  ]);
});

test.each([
  [1234.5, '0,000.00', '1,234.50'],
  [12.345, '0.0 %', '12.3 %'],
  [-1234, '$0,000', '-$1,234'],
  [-1234567.891, '0,000.0', '-1,234,567.9'],
  [-0.001, '0.00', '0.00'],
  [1234.5, '0.000,00/i', '1,234.50'],
  [-1234.5, "0'000.00", '-1234.50'],
  [1234.5, '0 000,00/i', '1234.50'],
  [0.5, 0, '1'],
  [3.14259, 2, '3.14'],
  ['x', '0', ''],
  [1234.5, undefined, '1,234.50'],
])('the number %s by %s is %s', (value, format, text) => {
  expect(Format.number(value, format)).toBe(text);
});

test('separators, money, markup and boxes', () => {
  const { thousandSeparator, decimalSeparator, numberFormat } = Format;
  Object.assign(Format, { thousandSeparator: '.', decimalSeparator: ',' });
  expect([Format.number(1234.5, '0,000.00'), Format.currency(-1234.5, '€', 2, true)]).toEqual([
    '1.234,50',
    '-1.234,50€',
  ]);
  Format.numberFormat = '0.0';
  expect(Format.number(1234.56)).toBe('1234,6');
  Object.assign(Format, { thousandSeparator, decimalSeparator, numberFormat });
  expect([Format.currency(''), Format.date('2006-01-15')]).toEqual(['', '01/15/2006']);
  expect([Format.date(afternoon), Format.date.call({ dateFormat: 'Y' }, afternoon), Format.date('')]).toEqual(
    ['01/15/2006', '2006', ''],
  );
  expect(Format.parseBox('5 10')).toEqual({ top: 5, right: 10, bottom: 5, left: 10 });
  expect([Format.stripTags('<b>a</b> &lt;'), Format.attributes({ a: '"', b: 1 })]).toEqual([
    'a &lt;',
    ' a="&quot;" b="1"',
  ]);
});
