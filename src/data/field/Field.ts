import { clone, isFunction, isString } from '../../core/lang';
import { registerName } from '../../core/registry';
import { DateUtil } from '../../core/text/DateUtil';
import { Validator } from '../validator/Validator';
import { SortTypes } from './SortTypes';
import { type FieldType, type FieldTypes, typeOf } from './Types';

export interface FieldOptions {
  name: string;
  type?: keyof FieldTypes;
  /** What a new record has when its data lacks the field. */
  defaultValue?: unknown;
  /** Whether a missing value becomes null instead of the type's empty value. */
  allowNull?: boolean;
  /** False keeps the field from being sent. */
  persist?: boolean;
  /** Makes the stored value from the given one; null stores it as it is. */
  convert?: ((this: Field, value: any, record?: any) => unknown) | null;
  /** Where rows have the value, when not under the field's name: a path, an index, or a function of the row. */
  mapping?: string | number | ((row: any) => unknown) | null;
  dateFormat?: string;
  dateReadFormat?: string;
  dateWriteFormat?: string;
  /** Gives the value to compare when sorting: a function, or the name of one of the sort types. */
  sortType?: ((value: any) => any) | keyof typeof SortTypes;
  validators?: unknown;
}

/** One field of a kind of record. */
export class Field {
  readonly isField = true;
  readonly name: string;
  readonly type: string;
  readonly persist: boolean;
  readonly defaultValue: unknown;
  readonly allowNull: boolean;
  readonly mapping: FieldOptions['mapping'];
  /** Makes the stored value; absent when values are stored as they come. */
  readonly convert: NonNullable<FieldOptions['convert']> | null;
  private readonly kind: FieldType;
  private validators?: Validator[];
  /** The last date that a server has sent, as it was written. */
  example?: unknown;

  constructor(readonly config: FieldOptions) {
    const { name, type = 'auto', persist = true, defaultValue, allowNull = false, mapping = null } = config;
    this.name = name;
    this.type = type;
    this.kind = typeOf(type);
    this.persist = persist;
    this.defaultValue = defaultValue;
    this.allowNull = allowNull;
    this.mapping = mapping;
    this.convert = config.convert === undefined ? (this.kind.convert ?? null) : config.convert;
  }

  static from(given: Field | FieldOptions | string): Field {
    return given instanceof Field ? given : new Field(isString(given) ? { name: given } : given);
  }

  getName(): string {
    return this.name;
  }

  getType(): string {
    return this.type;
  }

  getAllowNull(): boolean {
    return this.allowNull;
  }

  getPersist(): boolean {
    return this.persist;
  }

  getDateFormat(): string | null {
    return this.config.dateFormat ?? null;
  }

  getDateReadFormat(): string | null {
    return this.config.dateReadFormat ?? null;
  }

  /** Gives what values are compared by; null when that is the values themselves. */
  getSortType(): ((value: any) => any) | null {
    const { sortType = this.kind.sortType } = this.config;
    const convert = isString(sortType) ? SortTypes[sortType] : sortType;
    return convert === SortTypes.none ? null : (convert as (value: any) => any);
  }

  /** The value that a new record stores for one that its data has, or lacks. */
  read(value: unknown, record: unknown): unknown {
    const { defaultValue } = this;
    if (value === undefined && defaultValue !== undefined) {
      return defaultValue !== null && typeof defaultValue === 'object' ? clone(defaultValue) : defaultValue;
    }
    return this.convert ? this.convert(value, record) : value;
  }

  /** The value as it is sent: dates as texts. */
  serialize(value: unknown, dateFormat = this.config.dateWriteFormat ?? this.config.dateFormat): unknown {
    if (!(value instanceof Date)) {
      return value;
    }
    if (Number.isNaN(value.getTime())) {
      return null;
    }
    return dateFormat ? DateUtil.format(value, dateFormat) : writeLike(this.example, value);
  }

  isEqual(a: any, b: any): boolean {
    return isEqual(a, b);
  }

  /**
   * Answers true for a valid value, else what is wrong with it: the first thing, or with a separator all of them. A
   * list gets each one too.
   */
  validate(
    value: unknown,
    separator?: string | null,
    errors?: string[] | null,
    record?: unknown,
  ): true | string {
    this.validators ??= this.makeValidators();
    const messages: string[] = [];
    for (const validator of this.validators) {
      const result = validator.validate(value, record);
      if (result !== true) {
        messages.push(String(result));
        if (!separator && !errors) {
          break;
        }
      }
    }
    errors?.push(...messages);
    return messages.length ? messages.join(separator ?? ', ') : true;
  }

  /** Made on first use, when locale packs have brought their texts. */
  private makeValidators(): Validator[] {
    const { validators } = this.config;
    const given = validators == null ? [] : Array.isArray(validators) ? validators : [validators];
    return given.map((each: any) => (isFunction(each) ? new Validator(each) : Validator.create(each)));
  }
}

/** A moment in local time, with its distance from Greenwich: the day that people see stands in the text. */
export function writeLocal(date: Date): string {
  const minutes = -date.getTimezoneOffset();
  const local = new Date(date.getTime() + minutes * 60_000).toISOString().slice(0, -1);
  const [hour, minute] = [Math.abs(minutes) / 60, Math.abs(minutes) % 60].map((part) =>
    String(Math.floor(part)).padStart(2, '0'),
  );
  return `${local}${minutes < 0 ? '-' : '+'}${hour}:${minute}`;
}

/** A moment as a server writes others: as a day or without a zone, if it does so. */
function writeLike(example: unknown, date: Date): string {
  const text = writeLocal(date);
  const [day, mark] = /^\d{4}-\d\d-\d\d(?:([T ])[\d:.]+)?$/.exec(String(example)) ?? [];
  const local = text.slice(0, -6).replace('.000', '');
  return mark ? local.replace('T', mark) : day && local.endsWith('T00:00:00') ? local.slice(0, 10) : text;
}

/** Whether two values of a field are the same; dates are when they tell the same time. */
export function isEqual(a: any, b: any): boolean {
  return (
    Object.is(a, b) || a === b || (a instanceof Date && b instanceof Date && a.getTime() === b.getTime())
  );
}

registerName('Dova.data.field.Field', Field);
