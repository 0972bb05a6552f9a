import { expect, test } from 'vitest';
import { Base64, Color, CSV, DelimitedValue, TSV } from '../../../src/core';

test.each([
  [
    [
      ['a', 'b,c'],
      [null, 1],
    ],
    'a,"b,c"\n,1',
  ],
  [[['2"x', 'l\nf', 'c\rr']], '"2""x","l\nf","c\rr"'],
  [[['', 'a']], ',a'],
])('%j is written and read back', (rows, text) => {
  expect(CSV.encode(rows)).toBe(text);
  expect(CSV.decode(text)).toEqual(
    rows.map((row) => row.map((value) => (value === null ? '' : String(value)))),
  );
});

test.each([
  ['"aQ""b",c\r\nd', [['aQ"b', 'c'], ['d']]],
  ['a,"",b', [['a', '', 'b']]],
  ['a\n\n', [['a'], ['']]],
  ['5" pipe,d', [['5" pipe', 'd']]],
  ['"x"y,z', [['xy', 'z']]],
  ['"open,z', [['"open', 'z']]],
  ['', []],
])('%j is read as %j', (text, rows) => {
  expect(CSV.decode(text)).toEqual(rows);
});

test('tabs, dates and other marks', () => {
  const date = new Date(Date.UTC(2024, 0, 2));
  expect(TSV.encode([[date, true]])).toBe('2024-01-02T00:00:00.000Z\ttrue');
  expect(TSV.decode('a;b', ';')).toEqual([['a', 'b']]);
  expect(CSV.encode([['a', 'b']], null)).toBe('a,b');
  const words = new DelimitedValue({ delimiter: ',', dateFormat: 'F j, Y' });
  expect(words.encode([[new Date(2024, 0, 2), 1]])).toBe('"January 2, 2024",1');
});

test('a cell may be as long as it likes', () => {
  const long = 'x'.repeat(3e7);
  expect(CSV.decode(`"${long}",${long}`)[0]?.map((cell) => cell.length)).toEqual([3e7, 3e7]);
});

test('Base64 keeps the form that peers know and reads the standard one', () => {
  const text = 'a\u00e9\u20ac\u{1f600}';
  expect(Base64.decode(Base64.encode(text))).toBe(text);
  expect(Base64.encode('a\r\nb')).toBe(Base64.encode('a\nb'));
  expect([Base64.encode('a'), Base64.decode('Y Q=\n='), Base64.decode('YQ==YmM=')]).toEqual([
    'YQ==',
    'a',
    'abc',
  ]);
  const standard = btoa(String.fromCharCode(...new TextEncoder().encode(text)));
  expect(Base64.decode(standard)).toBe(text);
});

test('colours', () => {
  const color = Color.fromString('#36c')!;
  expect(color.toHex()).toBe('#3366cc');
  color.lighten(0.1);
  expect(color.toHex()).toBe('#5c85d6');
  expect([Color.fromString('none'), Color.fromString('#000')!.lighten(1).toHex()]).toEqual([null, '#ffffff']);
  const texts = ['steelblue', 'rgb(1, 2, 3)', 'rgba(1, 2, 3, 0.5)', 'add'];
  expect(texts.map((text) => Color.fromString(text)?.toHex())).toEqual([
    '#4682b4',
    '#010203',
    '#010203',
    undefined,
  ]);
});
