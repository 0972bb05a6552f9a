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

  encode(rows: readonly (readonly unknown[])[], delimiter = this.delimiter): string {
    return rows
      .map((row) => row.map((value) => this.encodeField(value, delimiter)).join(delimiter))
      .join(this.lineBreak);
  }

  private encodeField(value: unknown, delimiter: string): string {
    if (value == null) {
      return '';
    }
    if (isDate(value)) {
      return DateUtil.format(value, this.dateFormat);
    }
    const text = String(value);
    if (typeof value !== 'string') {
      return text;
    }
    const { quote } = this;
    const needsQuotes = text.includes(quote) || text.includes(delimiter) || /[\r\n]/.test(text);
    return needsQuotes ? quote + text.replaceAll(quote, quote + quote) + quote : text;
  }

  decode(text: string | null | undefined, delimiter = this.delimiter): string[][] {
    if (!text) {
      return [];
    }
    // A line break in front makes the first field like any other: it follows a delimiter or a line break.
    const input = `\n${text.replace(/\r\n$|[\r\n]$/, '')}`;
    const { quote } = this;
    const rows: string[][] = [];
    let row: string[] = [];
    for (const match of input.matchAll(this.fieldPattern(delimiter))) {
      const [, before, quoted, plain = ''] = match;
      if (before !== delimiter) {
        row = [];
        rows.push(row);
      }
      row.push(quoted === undefined ? plain : quoted.replaceAll(quote + quote, quote) + plain);
    }
    return rows;
  }

  private fieldPattern(delimiter: string): RegExp {
    const key = delimiter + this.quote;
    let pattern = patterns.get(key);
    if (!pattern) {
      const [mark, quote] = [delimiter, this.quote].map(StringUtil.escapeRegex) as [string, string];
      const quoted = `${quote}((?:[^${quote}]|${quote}${quote})*)${quote}(?!${quote})`;
      pattern = new RegExp(`(${mark}|\\r\\n|\\r|\\n)(?:${quoted})?((?:(?!${mark})[^\\r\\n])*)`, 'g');
      patterns.set(key, pattern);
    }
    return pattern;
  }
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
