import { expect, test } from 'vitest';
import { DateUtil } from '../../src';
import { isDisabledText, toExpression } from '../../src/picker/disabledDates';
import { monthCells } from '../../src/picker/monthCells';

/** First and last day of each part of the sheet. */
function outline(month: Date, startDay: number): string {
  const cells = monthCells(month, startDay);
  return (['before', 'shown', 'after'] as const)
    .map((part) => cells.filter((cell) => cell.part === part))
    .map((days) => [days.at(0), days.at(-1)].map((day) => DateUtil.format(day?.date, 'j M')).join('–'))
    .join(', ');
}

test.each([
  [new Date(2024, 2, 15), 0, '25 Feb–29 Feb, 1 Mar–31 Mar, 1 Apr–6 Apr'],
  [new Date(2024, 2, 31, 23, 59), 1, '26 Feb–29 Feb, 1 Mar–31 Mar, 1 Apr–7 Apr'],
  // Its first day begins the week, and four weeks are all it has.
  [new Date(2026, 1, 1), 0, '–, 1 Feb–28 Feb, 1 Mar–14 Mar'],
  [new Date(2025, 11, 1), 6, '29 Nov–30 Nov, 1 Dec–31 Dec, 1 Jan–9 Jan'],
])('the sheet of %s, weeks from day %i on', (month, startDay, expected) => {
  expect(outline(month, startDay)).toBe(expected);
});

test('disabled dates are a list of dates and patterns', () => {
  const pattern = toExpression(['03/../2024', new Date(2024, 3, 9)], 'm/d/Y') as RegExp;
  const isDisabled = (text: string) => isDisabledText(text, pattern);
  expect(['03/01/2024', '04/09/2024', '04/10/2024', '03/01/2025'].filter(isDisabled)).toEqual([
    '03/01/2024',
    '04/09/2024',
  ]);
  // Characters of the format mean themselves.
  expect(toExpression([new Date(2024, 3, 9)], 'd.m.Y')?.source).toContain('09\\.04\\.2024');
  expect([toExpression([], 'Y'), toExpression(null, 'Y')]).toEqual([null, null]);
  // Searching twice with a global expression finds the same.
  const global = /^12/g;
  expect([isDisabledText('12/25', global), isDisabledText('12/25', global)]).toEqual([true, true]);
});
