import { Base } from '../class/Base';
import { define, instanceOf } from '../class/define';
import { apply, isDate } from '../lang';
import { StringUtil } from '../StringUtil';
import { DateUtil } from './DateUtil';

const patterns = new Map<string, RegExp>();

/** Rows of values as text with a mark between the fields, and back. */
export class DelimitedValue extends Base {
  static {
    define(this, 'Dova.util.DelimitedValue', {
      delimiter: '\t',
      lineBreak: '\n',
      quote: '"',
      dateFormat: 'C',
    });
  }

  declare delimiter: string;
  declare lineBreak: string;
  declare quote: string;
  declare dateFormat: string;

  override construct(config?: object): void {
    apply(this, config);
  }

  encode(rows: readonly (readonly unknown[])[], given?: string | null): string {
    const delimiter = given ?? this.delimiter;
    return rows
      .map((row) => row.map((value) => this.encodeField(value, delimiter)).join(delimiter))
      .join(this.lineBreak);
  }

  private encodeField(value: unknown, delimiter: string): string {
    if (value == null) {
      return '';
    }
    const text = isDate(value) ? DateUtil.format(value, this.dateFormat) : String(value);
    const { quote } = this;
    const needsQuotes = text.includes(quote) || text.includes(delimiter) || /[\r\n]/.test(text);
    return needsQuotes ? quote + text.replaceAll(quote, quote + quote) + quote : text;
  }

  decode(text: string | null | undefined, given?: string | null): string[][] {
    const delimiter = given ?? this.delimiter;
    if (!text) {
      return [];
    }
    const input = text.replace(/\r\n$|[\r\n]$/, '');
    const { quote } = this;
    const ends = fieldEnds(delimiter);
    let row: string[] = [];
    const rows = [row];
    let position = 0;
    for (;;) {
      let quoted = '';
      const close = input.startsWith(quote, position) ? closingQuote(input, quote, position) : -1;
      if (close > 0) {
        quoted = input.slice(position + quote.length, close).replaceAll(quote + quote, quote);
        position = close + quote.length;
      }
      ends.lastIndex = position;
      const end = ends.exec(input);
      row.push(quoted + input.slice(position, end?.index));
      if (!end) {
        return rows;
      }
      position = ends.lastIndex;
      if (end[0] !== delimiter) {
        row = [];
        rows.push(row);
      }
    }
  }
}

/** What ends a field: the delimiter or a line break. */
function fieldEnds(delimiter: string): RegExp {
  let pattern = patterns.get(delimiter);
  if (!pattern) {
    pattern = new RegExp(`${StringUtil.escapeRegex(delimiter)}|\\r\\n|\\r|\\n`, 'g');
    patterns.set(delimiter, pattern);
  }
  return pattern;
}

/** Where the quote that opens at a position is closed, or -1. Doubled quotes are part of the text. */
function closingQuote(text: string, quote: string, open: number): number {
  let position = text.indexOf(quote, open + quote.length);
  while (position >= 0 && text.startsWith(quote, position + quote.length)) {
    position = text.indexOf(quote, position + 2 * quote.length);
  }
  return position;
}

class CsvClass extends DelimitedValue {
  static {
    define(this, 'Dova.util.CSV', { delimiter: ',', singleton: true });
  }
}

class TsvClass extends DelimitedValue {
  static {
    define(this, 'Dova.util.TSV', { singleton: true });
  }
}

export const CSV = instanceOf(CsvClass);
export const TSV = instanceOf(TsvClass);
