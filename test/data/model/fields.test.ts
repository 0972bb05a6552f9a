import { expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { define } from '../../../src/core';
import { Field, type FieldOptions, Types, Validator } from '../../../src/data';
import { writeLocal } from '../../../src/data/field/Field';
import { inChromium } from '../../support/browser';

const read = (type: string, value: unknown, more: object = {}) =>
  new Field({ name: 'f', type, ...more } as FieldOptions).read(value, {});

test.each([
  ['int', '$1,234%', 1234],
  ['int', 12.9, 12],
  ['int', -0.5e-6, -0],
  ['int', 1e21, 1e21],
  ['int', '', 0],
  ['int', undefined, 0],
  ['int', 'x', Number.NaN],
  ['int', true, 1],
  ['int', false, 0],
  ['int', 'on', 1],
  ['float', '$1,234.5', 1234.5],
  ['float', '£1,234.50', 1234.5],
  ['float', '€ 7.50', 7.5],
  ['float', '-€7,50', -7.5],
  ['string', null, ''],
  ['string', 7, '7'],
  ['bool', '1', true],
  ['bool', 'on', true],
  ['bool', 'yes', false],
  ['bool', undefined, false],
  ['auto', '1', '1'],
  ['date', 0, null],
  ['date', '', null],
  ['date', 'never', null],
])('%s of %j is %j', (type, value, expected) => {
  expect(read(type, value)).toBe(expected);
});

test('fields that allow null keep it, and dates follow their formats', () => {
  for (const type of ['int', 'float', 'string', 'bool']) {
    expect(read(type, null, { allowNull: true })).toBe(null);
  }
  expect(read('date', '24.12.2026', { dateFormat: 'd.m.Y' })).toEqual(new Date(2026, 11, 24));
  expect(read('date', '2026/1/1', { dateFormat: 'd.m.Y', dateReadFormat: 'Y/n/j' })).toEqual(
    new Date(2026, 0, 1),
  );
  const field = new Field({ name: 'f', type: 'date', dateFormat: 'd.m.Y' });
  const date = new Date(2026, 0, 2, 10, 30);
  // Kept as JSON, and by a database where there is no day.
  expect([JSON.parse(JSON.stringify(date)), '00.00.0000'].map((text) => field.read(text, {}))).toEqual([
    date,
    null,
  ]);
  expect(field.serialize(new Date(2026, 0, 2))).toBe('02.01.2026');
  const { stripRe } = Types;
  Types.stripRe = /[€.]/g;
  expect([read('int', '€1.234'), read('float', '1.250,50 €')]).toEqual([1234, 1250.5]);
  Types.stripRe = stripRe;
});

test.runIf(inChromium).each([
  ['America/New_York', '2024-03-05T00:00:00.000-05:00'],
  ['Asia/Kolkata', '2024-03-05T00:00:00.000+05:30'],
])('a day stays the day in %s', async (timezoneId, written) => {
  const zone: any = cdp();
  await zone.send('Emulation.setTimezoneOverride', { timezoneId });
  try {
    const day = read('date', '2024-03-05') as Date;
    expect([day.getDate(), day.getHours()]).toEqual([5, 0]);
    expect(new Field({ name: 'f', type: 'date' }).serialize(day)).toBe(written);
    expect(read('date', written)).toEqual(day);
    expect(read('date', '2024-03-05T12:00:00Z')).toEqual(new Date(Date.UTC(2024, 2, 5, 12)));
  } finally {
    await zone.send('Emulation.setTimezoneOverride', { timezoneId: '' });
  }
});

test.each([
  ['2026-07-07', '2026-07-08', null],
  ['2026-07-07 10:30:00', '2026-07-08 00:00:00', '2026-07-08 09:05:00'],
  ['2026-07-07T10:30:00.5', '2026-07-08T00:00:00', '2026-07-08T09:05:00'],
  ['2026-07-07T10:30:00Z', null, null],
])('where a server has %s, days go back as %s, and times as %s', (text, day, time) => {
  const Order: any = define(null, { extend: 'Dova.data.Model', fields: [{ name: 'due', type: 'date' }] });
  Order.load({ id: 1, due: text });
  // What the page has given says nothing of the server.
  new Order({ due: '2026-07-07T10:30:00Z' }).set('due', '2026-07-07');
  const dates = [new Date(2026, 6, 8), new Date(2026, 6, 8, 9, 5)];
  const [aDay, aTime] = dates.map((date) => Order.getField('due').serialize(date));
  const [longDay, longTime] = dates.map(writeLocal);
  expect([aDay, aTime]).toEqual([day ?? longDay, time ?? longTime]);
});

test('dates that a field reads in its own way are written in full', () => {
  const convert = (value: any) => (value instanceof Date ? value : new Date(`${value}Z`));
  const Order: any = define(null, {
    extend: 'Dova.data.Model',
    fields: [{ name: 'at', type: 'date', convert }],
  });
  Order.load({ id: 1, at: '2026-07-07T10:30:00' });
  const date = new Date(2026, 6, 8, 9, 5);
  expect(Order.getField('at').serialize(date)).toBe(writeLocal(date));
});

test('what a field is sorted by, from lowest', () => {
  const sortType = new Field({ name: 'f', type: 'date' }).getSortType() as (value: any) => number;
  const [early, late] = [new Date(1), new Date(2)];
  expect([late, null, early].sort((a, b) => sortType(a) - sortType(b))).toEqual([null, early, late]);
  expect(new Field({ name: 'f', type: 'int' }).getSortType()).toBe(null);
  expect(new Field({ name: 'f', sortType: 'asUCString' }).getSortType()?.('a')).toBe('A');
});

const between = 'Length must be between 2 and 4';
test.each([
  [
    { type: 'length', min: 2, max: 4 },
    ['ab', true],
    ['abcd', true],
    ['a', between],
    [null, 'Must be present'],
  ],
  [{ type: 'length', max: 3 }, ['abcd', 'Length must be no more than 3'], ['', true]],
  [{ type: 'length', min: 3 }, ['ab', 'Length must be at least 3']],
  [{ type: 'range', min: 1, max: 10 }, [0, 'Must be between 1 and 10'], [10, true], ['x', 'Must be numeric']],
  [{ type: 'range', min: new Date(2026, 0, 1) }, [new Date(2025, 0, 1), 'Must be at least 01/01/2026']],
  [{ type: 'presence' }, [0, true], [false, true], ['', 'Must be present'], [undefined, 'Must be present']],
  [{ type: 'presence', allowEmpty: true }, ['', true]],
  [{ type: 'format' }, ['x', 'Is in the wrong format']],
  [{ type: 'format', matcher: /b/g }, ['ab', true], ['ab', true], ['a', 'Is in the wrong format']],
  [
    { type: 'email' },
    ['ann@example.hamburg', true],
    ['"ann lee"@example.org', 'Is not a valid email address'],
    ['ann.example.org', 'Is not a valid email address'],
    ['ann@example.o', 'Is not a valid email address'],
  ],
  [{ type: 'inclusion', list: [1, 2] }, [2, true], ['2', 'Is not in the list of acceptable values']],
  [{ type: 'exclusion', list: [1] }, [1, 'Is a value that has been excluded'], [2, true]],
] as [object, ...[unknown, true | string][]][])('%j', (config, ...cases) => {
  const validator = Validator.create(config);
  expect(cases.map(([value]) => [value, validator.validate(value)])).toEqual(cases);
});

test('a validator follows its options, and a field tells the first fault or all', () => {
  const validator: any = Validator.create({ type: 'length', max: 5 });
  validator.setMin(1);
  expect(validator.validate('')).toBe('Length must be between 1 and 5');
  validator.setConfig({ min: 2, max: 3 });
  expect(validator.validate('a')).toBe('Length must be between 2 and 3');
  const field = new Field({
    name: 'f',
    validators: ['email', { type: 'length', max: 3 }, (value: string) => value !== 'long' || 'Not that'],
  });
  const errors: string[] = [];
  expect(field.validate('long')).toBe('Is not a valid email address');
  expect(field.validate('long', '; ', errors)).toBe(
    'Is not a valid email address; Length must be no more than 3; Not that',
  );
  expect(errors.length).toBe(3);
  expect(new Field({ name: 'f' }).validate(null, null, null, null)).toBe(true);
});
