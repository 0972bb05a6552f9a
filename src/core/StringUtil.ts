import { extendRoot } from './namespace';
import { utility } from './registry';

const entities: Record<string, string> = {
  '&': '&amp;',
  '>': '&gt;',
  '<': '&lt;',
  '"': '&quot;',
  "'": '&#39;',
};
const characters: Record<string, string> = Object.fromEntries(
  Object.entries(entities).map(([character, entity]) => [entity, character]),
);
const encodable = /[&><"']/g;
const hasEncodable = /[&><"']/;

function fill(pattern: string, values: readonly unknown[], convert: (value: unknown) => string): string {
  return pattern.replace(/\{(\d+)\}/g, (_match, index: string) => convert(values[Number(index)]));
}

const textOf = (value: unknown) => (value == null ? '' : String(value));

export function htmlEncode(value: unknown): string {
  const text = textOf(value);
  return hasEncodable.test(text)
    ? text.replace(encodable, (character) => entities[character] as string)
    : text;
}

export function htmlDecode(value: unknown): string {
  return textOf(value).replace(/&(?:amp|gt|lt|quot|#39);/g, (entity) => characters[entity] as string);
}

/** Compares texts as the alphabet of a language has them. Those that only look alike still have an order. */
export function compareIn(language: string): (a: string, b: string) => number {
  // Made on first use, since it takes a page some milliseconds.
  let compare: Intl.Collator['compare'] | undefined;
  return (a, b) => {
    compare ??= new Intl.Collator(language).compare;
    return compare(a, b) || (a < b ? -1 : a > b ? 1 : 0);
  };
}

/** Texts. */
export const StringUtil = utility('Dova.String', {
  htmlEncode,
  htmlDecode,

  /** Puts the values in place of "{0}", "{1}" and so on; a placeholder without a value becomes empty. */
  format: (pattern: string, ...values: unknown[]): string => fill(pattern, values, textOf),
  /** `format` with the values encoded for markup. */
  formatEncode: (pattern: string, ...values: unknown[]): string => fill(pattern, values, htmlEncode),

  trim: (text: unknown): string => textOf(text).trim(),
  capitalize: (value: unknown): string => {
    const text = textOf(value);
    return text.charAt(0).toUpperCase() + text.slice(1);
  },
  leftPad: (text: unknown, size: number, character = ' '): string =>
    String(text).padStart(size, character || ' '),

  escapeRegex: (text: string): string => text.replace(/[-.*+?^${}()|[\]/\\]/g, '\\$&'),

  /** A pattern that matches the text, from its start and to its end unless told otherwise. */
  createRegex(value: unknown, startsWith = true, endsWith = true, ignoreCase = true): RegExp {
    if (value instanceof RegExp) {
      return value;
    }
    const text = StringUtil.escapeRegex(textOf(value));
    return new RegExp(`${startsWith ? '^' : ''}${text}${endsWith ? '$' : ''}`, ignoreCase ? 'i' : '');
  },

  startsWith(text: string, start: string, ignoreCase?: boolean): boolean {
    return ignoreCase ? text.toLowerCase().startsWith(start.toLowerCase()) : text.startsWith(start);
  },

  /** Negative, 0 or positive as `a` comes before, with or after `b`. Languages replace it by the order of their alphabet. */
  compare: compareIn('en'),

  /** Words between white space; a list is taken as it is. */
  splitWords(words: string | string[] | null | undefined): string[] {
    return typeof words === 'string' ? words.split(/\s+/).filter(Boolean) : (words ?? []);
  },

  fromCodePoint: (...points: number[]): string => String.fromCodePoint(...points),
});

extendRoot({ htmlEncode, htmlDecode });
declare module './namespace' {
  interface DovaRoot {
    htmlEncode: typeof htmlEncode;
    htmlDecode: typeof htmlDecode;
  }
}
