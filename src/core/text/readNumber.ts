import { isNumber } from '../lang';
import { Format } from './Format';

export interface NumberText {
  /** The number as programs write it, such as "-1234.50". */
  numeral: string;
  /** What stands behind it and says what is counted. */
  unit: string;
}

/** Digits with a point before the decimals, and with or without marks between the thousands. */
const numeral = /^(?:[1-9]\d{0,2}([, '])\d{3}(?:\1\d{3})*|\d*)(?:\.\d*)?(?:e[+-]?\d+)?$/i;

const swapMarks = (text: string) => text.replace(/[.,]/g, (mark) => (mark === '.' ? ',' : '.'));

/** Whether a word beside a number only says that it is money, or a share. */
const isSign = (word: string) =>
  word === Format.currencySign ||
  /^([A-Z]{0,3}\p{Sc}|%)$/u.test(word) ||
  Intl.supportedValuesOf('currency').includes(word);

/**
 * Reads a number that people have typed or copied anywhere: "1,234.50", "1 234,5", "CHF 1'234.50", "12,50-", "(12,50)",
 * "12 kg". Null if not all of the text makes sense. Where both marks do, as in "1.234", `point` is the decimal one.
 */
export function readNumber(given: string, point = Format.decimalSeparator): NumberText | null {
  const text = given
    // Characters as wide as those of Asian languages
    .replace(/[\uff01-\uff5e]/g, (each) => String.fromCharCode(each.charCodeAt(0) - 0xfee0))
    .replace(/\p{Cf}/gu, '')
    .replace(/[\u2212\u2013]/g, '-')
    .replace(/\u2019/g, "'")
    .replace(/\s/g, ' ')
    // In accounts, what is owed
    .replace(/^ *\((.*)\) *$/, '-$1');
  // "12,-" has no cents, "12-" is negative.
  const [, front = '', digits = '', minus = '', unit = ''] =
    text.match(/^(\D*?)([.,]?\d(?:.*\d)?)(?:[.,]-*)?(-?)(\D*)$/) ?? [];
  const sign = front.match(/[+-]/)?.[0] ?? '';
  const before = front.replace(sign, '').trim();
  const behind = unit.trim();
  const isMoney = !behind || isSign(behind);
  const own = point === ',' ? swapMarks(digits) : digits.replace(point, '.');
  const plain = [own, swapMarks(own)].find((each) => numeral.test(each));
  const isClear =
    (!before || isSign(before)) &&
    !(sign && minus) &&
    (isMoney || /^(?!e$)[\p{L}\p{Sc}][^+-]*$/iu.test(behind));
  return plain && isClear
    ? {
        numeral: (minus || sign).replace('+', '') + plain.replace(/[, ']/g, ''),
        unit: isMoney ? '' : unit,
      }
    : null;
}

/** A number with all its decimals, and the mark before them that people know. What isn't a number stays. */
export const writeNumber = (value: unknown): unknown =>
  isNumber(value) ? String(value).replace('.', Format.decimalSeparator) : value;
