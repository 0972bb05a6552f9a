import german from '../../locale/de';
import { applyLocale, DateUtil, Format } from '../../src';
import { compare } from '../compare';

applyLocale(german);

const days = Array.from({ length: 100_000 }, (_, day) => new Date(2000, 0, day));
const two = (value: number) => String(value).padStart(2, '0');

compare('100,000 cells with dates in German', {
  ours: () => days.map((day) => Format.date(day, 'd.m.Y')),
  reference: () => days.map((day) => `${two(day.getDate())}.${two(day.getMonth() + 1)}.${day.getFullYear()}`),
});

const names = days.slice(0, 10_000).map((day) => DateUtil.format(day, 'j. F Y'));

compare('10,000 dates read by the names of their months', {
  ours: () => names.map((text) => DateUtil.parse(text, 'j. F Y')),
  reference: () =>
    names.map((text) => {
      const [day = '', month = '', year = ''] = text.split(' ');
      return new Date(Number(year), german.months.indexOf(month), Number.parseInt(day, 10));
    }),
});
