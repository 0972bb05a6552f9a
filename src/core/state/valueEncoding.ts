import { isArray, isDate } from '../lang';
import { escapeText, unescapeText } from './escaping';

/** Names may hold the two marks of an object's encoding; only these are escaped, so that other names stay readable. */
const escapeName = (name: string) => name.replace(/[=^]/g, escapeText);

/** A value as typed, escaped text. Pages read what earlier ones wrote, so the form is fixed. */
export function encodeValue(value: unknown): string {
  if (value == null) {
    return 'e:1';
  }
  return escapeText(typedText(value));
}

function typedText(value: unknown): string {
  if (typeof value === 'number') {
    return `n:${value}`;
  }
  if (typeof value === 'boolean') {
    return `b:${value ? 1 : 0}`;
  }
  if (isDate(value)) {
    return `d:${value.toUTCString()}`;
  }
  if (isArray(value)) {
    return `a:${value.map(encodeValue).join('^')}`;
  }
  if (typeof value === 'object') {
    const members = Object.entries(value as object).filter(
      ([, each]) => each !== undefined && typeof each !== 'function',
    );
    return `o:${members.map(([name, each]) => `${escapeName(name)}=${encodeValue(each)}`).join('^')}`;
  }
  return `s:${value}`;
}

/** The value of an encoded text; absent for a text that is none. */
export function decodeValue(text: string | null | undefined): any {
  const [, type, rest = ''] = unescapeText(text ?? '').match(/^([andbsoe]):([\s\S]*)$/) ?? [];
  switch (type) {
    case 'e':
      return null;
    case 'n':
      return Number.parseFloat(rest);
    case 'd':
      return new Date(Date.parse(rest));
    case 'b':
      return rest === '1';
    case 'a':
      return rest ? rest.split('^').map(decodeValue) : [];
    case 'o':
      return Object.fromEntries(
        (rest ? rest.split('^') : []).map((pair) => {
          const [name = '', value = ''] = pair.split('=');
          return [name.replace(/%3D|%5E/g, unescapeText), decodeValue(value)];
        }),
      );
    case 's':
      return rest;
    default:
      return undefined;
  }
}
