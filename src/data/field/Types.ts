import { isBoolean, isDate, raise } from '../../core/lang';
import { utility } from '../../core/registry';
import { DateUtil } from '../../core/text/DateUtil';
import { SortTypes } from './SortTypes';

/** What a conversion asks its field. */
export interface ConvertingField {
  readonly name: string;
  getAllowNull(): boolean;
  getDateFormat(): string | null;
  getDateReadFormat(): string | null;
}

export interface FieldType {
  type: string;
  convert?: (this: ConvertingField, value: any, record?: any) => any;
  sortType: (value: any) => any;
}

const isEmpty = (value: unknown) => value === undefined || value === null || value === '';

const AUTO: FieldType = { type: 'auto', sortType: SortTypes.none };

const STRING: FieldType = {
  type: 'string',
  convert(value) {
    return value == null ? (this.getAllowNull() ? null : '') : String(value);
  },
  sortType: SortTypes.asUCString,
};

/**
 * A text as numbers are written in code. In many languages a comma stands before the decimals: it is one between thousands
 * only where three digits follow.
 */
function toNumeral(value: unknown): string {
  if (isBoolean(value) || value === 'on') {
    // Many databases have 1 and 0 for what check boxes say.
    return value ? '1' : '0';
  }
  const text = String(value).replace(/^([\s+-]*)\p{Currency_Symbol}/u, '$1');
  const [, whole = '', decimals] = /^([^,]*),(\d{1,2}|\d{4,})(?!\d|,)/.exec(text) ?? [];
  const strip = (part: string) => part.replace(Types.stripRe, '');
  return decimals ? `${strip(whole.replaceAll('.', ''))}.${decimals}` : strip(text);
}

const INT: FieldType = {
  type: 'int',
  convert(value) {
    if (typeof value === 'number') {
      return Math.trunc(value);
    }
    if (isEmpty(value)) {
      return this.getAllowNull() ? null : 0;
    }
    return Number.parseInt(toNumeral(value), 10);
  },
  sortType: SortTypes.none,
};

const FLOAT: FieldType = {
  type: 'float',
  convert(value) {
    if (typeof value === 'number') {
      return value;
    }
    if (isEmpty(value)) {
      return this.getAllowNull() ? null : 0;
    }
    return Number.parseFloat(toNumeral(value));
  },
  sortType: SortTypes.none,
};

const BOOL: FieldType = {
  type: 'bool',
  convert(value) {
    if (typeof value === 'boolean') {
      return value;
    }
    if (this.getAllowNull() && isEmpty(value)) {
      return null;
    }
    // Checked boxes of forms say "on".
    return value === 'true' || value === 'on' || Number(value) === 1;
  },
  sortType: SortTypes.none,
};

/**
 * Texts that fields have written, such as by `getValues` of their form, and what they make of the date that a record has.
 * Rows of a server may mean other days by them, and are read without.
 */
export const written = { dates: new Map<string, (former?: Date) => Date>(), isRow: false };

/** Reads a date as fields write it, for a record that may have one. Between dots the month never comes first. */
function readWritten(text: string, name: string, record?: any): Date | null {
  const read = written.isRow ? null : written.dates.get(text);
  if (!read) {
    return DateUtil.parse(text, 'd.m.Y', true);
  }
  const former: unknown = record?.data?.[name];
  if (!isDate(former)) {
    return new Date(read());
  }
  // The time of a new record is mostly that at which it was made.
  return new Date(read(record.phantom ? DateUtil.clearTime(former, true) : former));
}

const DATE: FieldType = {
  type: 'date',
  convert(value, record) {
    if (!value || value instanceof Date) {
      return value || null;
    }
    const format = this.getDateReadFormat() ?? this.getDateFormat();
    if (format) {
      // Kept as JSON, dates have another format.
      const date =
        DateUtil.parse(value, format) ??
        readWritten(value, this.name, record) ??
        DateUtil.parse(value, 'C', true);
      // Many databases write "0000-00-00" where there is no day.
      return date && date.getFullYear() > 0 ? date : null;
    }
    // The browser's own reading takes a day without a time for one in Greenwich.
    const date = DateUtil.parse(value, 'C', true) ?? readWritten(value, this.name, record) ?? new Date(value);
    return Number.isNaN(date.getTime()) ? null : date;
  },
  sortType: SortTypes.asDate,
};

/** What values are in records, by the names of the types. An application's own types add theirs. */
export interface FieldTypes {
  auto: any;
  string: string;
  int: number;
  integer: number;
  float: number;
  number: number;
  bool: boolean;
  boolean: boolean;
  date: Date;
}

/** The kinds of values that fields hold. */
export const Types = utility('Dova.data.Types', {
  /** Taken out of texts that are to be numbers. Locale packs replace it, so it is read at each conversion. */
  stripRe: /[$,%]/g,
  AUTO,
  STRING,
  INT,
  INTEGER: INT,
  FLOAT,
  NUMBER: FLOAT,
  BOOL,
  BOOLEAN: BOOL,
  DATE,
});

const typesByName = Types as unknown as Record<string, FieldType>;

/** The type of a name as fields have it: "int", "string" … */
export const typeOf = (name: string): FieldType =>
  typesByName[name.toUpperCase()] ?? raise(`No type of fields has the name "${name}"`);
