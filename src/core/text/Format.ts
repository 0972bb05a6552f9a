import { isDate, isNumeric } from '../lang';
import { NumberUtil } from '../NumberUtil';
import { utility } from '../registry';
import { htmlDecode, htmlEncode, StringUtil } from '../StringUtil';
import { DateUtil } from './DateUtil';

export interface Box {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

/** Texts for people. Locale packs replace separators, signs and functions, so all of them are read at each use. */
export const Format = utility('Dova.util.Format', {
  thousandSeparator: ',',
  decimalSeparator: '.',
  currencySign: '$',
  currencyAtEnd: false,
  currencySpacer: '',
  currencyPrecision: 2,
  dateFormat: 'm/d/Y',
  numberFormat: '0,000.00',

  htmlEncode,
  htmlDecode,
  format: StringUtil.format,
  trim: StringUtil.trim,
  stripTags: (text: unknown): string => (text == null ? '' : String(text).replace(/<\/?[^>]+>/g, '')),
  capitalize: StringUtil.capitalize,
  uppercase: (text: unknown): string => String(text ?? '').toUpperCase(),
  lowercase: (text: unknown): string => String(text ?? '').toLowerCase(),

  /** The text cut to a length, its end replaced by three points; with `word` not within a word. */
  ellipsis(value: unknown, length: number, word?: boolean): string {
    const text = String(value ?? '');
    if (text.length <= length) {
      return text;
    }
    const cut = text.slice(0, length - 3);
    const end = word
      ? Math.max(cut.lastIndexOf(' '), cut.lastIndexOf('.'), cut.lastIndexOf('!'), cut.lastIndexOf('?'))
      : -1;
    return `${end > 0 && end >= length - 15 ? cut.slice(0, end) : cut}...`;
  },

  round: (value: unknown, precision = 0): number => Number(NumberUtil.toFixed(Number(value), precision)),

  /**
   * A number written by a pattern such as "0,000.00 kg": a comma groups thousands, zeros behind the point are decimals.
   * With "/i" at its end the pattern has the two marks the other way round. A number stands for so many decimals,
   * and `numberFormat` is the pattern when there is none.
   */
  number(value: unknown, format?: string | number | null): string {
    if (!isNumeric(value)) {
      return '';
    }
    let pattern = typeof format === 'number' ? `0${zeros(format)}` : format || Format.numberFormat;
    if (pattern.endsWith('/i')) {
      pattern = pattern.slice(0, -2).replace(/[.,]/g, (mark) => (mark === '.' ? ',' : '.'));
    }
    // Other marks between thousands are none that a locale knows, and are left out.
    const [, before = '', digits = '', after = ''] =
      /^([^0#,.]*)((?:[0#,.]|['’\s](?=[0#]{3}))*)(.*)$/.exec(pattern) ?? [];
    const [whole = '', decimals = ''] = digits.split('.');
    const text = NumberUtil.toFixed(Math.abs(Number(value)), decimals.length);
    const [integer = '0', fraction] = text.split('.');
    const grouped = whole.includes(',')
      ? integer.replace(/\B(?=(?:\d{3})+$)/g, Format.thousandSeparator)
      : integer;
    const isNegative = Number(value) < 0 && Number(text) !== 0;
    const rest = fraction ? Format.decimalSeparator + fraction : '';
    return (isNegative ? '-' : '') + before + grouped + rest + after;
  },

  currency(value: unknown, sign?: string, decimals?: number, end?: boolean): string {
    const amount = Format.number(value, `0,000${zeros(decimals ?? Format.currencyPrecision)}`);
    if (!amount) {
      return '';
    }
    const isNegative = amount.startsWith('-');
    const unsigned = isNegative ? amount.slice(1) : amount;
    const mark = sign || Format.currencySign;
    const text =
      (end ?? Format.currencyAtEnd)
        ? unsigned + Format.currencySpacer + mark
        : mark + Format.currencySpacer + unsigned;
    return (isNegative ? '-' : '') + text;
  },

  /** The date by the format, else by the `dateFormat` of the object that this is called on. */
  date(this: unknown, value: unknown, format?: string): string {
    if (!value) {
      return '';
    }
    // The platform takes a day without a time for one in Greenwich, which may be the day before here.
    const date = isDate(value)
      ? value
      : (DateUtil.parse(String(value), 'C', true) ?? new Date(value as string | number));
    const own = (this as { dateFormat?: string } | undefined)?.dateFormat;
    return DateUtil.format(date, format || own || Format.dateFormat);
  },

  /** An object's members as attributes of a tag, a blank in front of each. */
  attributes(values: Record<string, unknown> | null | undefined): string {
    let text = '';
    for (const name in values) {
      text += ` ${name}="${htmlEncode(values[name])}"`;
    }
    return text;
  },

  /** Four sides from one number, or from one to four in the order of style sheets. */
  parseBox(value: unknown): Box {
    const numbers = String(value ?? 0)
      .trim()
      .split(/\s+/)
      .map((each) => Number.parseInt(each, 10) || 0);
    const [top = 0, right = top, bottom = top, left = right] = numbers;
    return { top, right, bottom, left };
  },
});

/** Formatters that make markup, and encode the values in it. What all others answer is text. */
const markupMakers = new Set(['htmlEncode', 'attributes']);

export const makesMarkup = (formatter: string): boolean => markupMakers.has(formatter);

const zeros = (count: number) => (count > 0 ? `.${'0'.repeat(count)}` : '');
