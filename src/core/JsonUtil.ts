import { isArray, isDate } from './lang';
import { extendRoot } from './namespace';
import { toLocalText } from './ObjectUtil';
import { utility } from './registry';

/** JSON. Dates are written as local dates and times; functions and absent members are left out. */
export const JsonUtil = utility('Dova.JSON', {
  encode: (value: any): string => JsonUtil.encodeValue(value),

  decode(text: string, safe?: boolean): any {
    try {
      return JSON.parse(text);
    } catch (error) {
      if (safe) {
        return null;
      }
      throw error;
    }
  },

  /** Null for a date that is none. */
  encodeDate: (date: Date): string => (Number.isNaN(date.getTime()) ? 'null' : `"${toLocalText(date)}"`),

  /** Encodes one value. An indentation (a line break and blanks) lays objects out over several lines. */
  encodeValue(value: any, indentation?: string): string {
    if (value == null || typeof value === 'function') {
      return 'null';
    }
    if (isDate(value)) {
      return JsonUtil.encodeDate(value);
    }
    if (typeof value !== 'object') {
      return JSON.stringify(value);
    }
    if (typeof value.toJSON === 'function') {
      return JSON.stringify(value.toJSON());
    }
    if (isArray(value)) {
      return `[${value.map((item) => JsonUtil.encodeValue(item, indentation)).join(',')}]`;
    }
    return indentation === undefined ? encodeObject(value) : encodeObjectPretty(value, indentation);
  },
});

const entriesOf = (object: Record<string, any>) =>
  Object.keys(object).filter((name) => object[name] !== undefined && typeof object[name] !== 'function');

function encodeObject(object: Record<string, any>): string {
  const members = entriesOf(object).map(
    (name) => `${JSON.stringify(name)}:${JsonUtil.encodeValue(object[name])}`,
  );
  return `{${members.join(',')}}`;
}

function encodeObjectPretty(object: Record<string, any>, indentation: string): string {
  const inner = `${indentation}   `;
  const members = entriesOf(object).map(
    (name) => `${inner}${JSON.stringify(name)}: ${JsonUtil.encodeValue(object[name], inner)}`,
  );
  return `{${members.join(',')}${indentation}}`;
}

const { encode, decode } = JsonUtil;
extendRoot({ encode, decode });
declare module './namespace' {
  interface DovaRoot {
    encode: typeof encode;
    decode: typeof decode;
  }
}
