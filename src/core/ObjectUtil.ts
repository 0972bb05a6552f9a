import { clone, isArray, isDate, merge } from './lang';
import { utility } from './registry';

type Members = Record<string, any>;

/** Objects as records of named values. */
export const ObjectUtil = utility('Dova.Object', {
  /** An empty object that reads through to the given one, which it never changes. */
  chain: <T extends object>(object: T): T => Object.create(object),
  fork: clone,
  merge,

  getKeys: (object: Members | null | undefined): string[] => Object.keys(object ?? {}),

  /** Own and inherited names. */
  getAllKeys(object: Members): string[] {
    const names: string[] = [];
    for (const name in object) {
      names.push(name);
    }
    return names;
  },

  getValues: <T = any>(object: Record<string, T> | null | undefined): T[] => Object.values(object ?? {}),
  getKey: (object: Members, value: unknown): string | null =>
    Object.keys(object).find((name) => object[name] === value) ?? null,

  /** Calls the function with each value until it answers false. */
  eachValue(object: Members, fn: (value: any) => unknown, scope?: any): void {
    for (const name of Object.keys(object)) {
      if (fn.call(scope ?? object, object[name]) === false) {
        return;
      }
    }
  },

  /** Pairs for an address or a form body; a list repeats its name. */
  toQueryString(object: Members | null | undefined): string {
    const pairs: string[] = [];
    for (const name of Object.keys(object ?? {})) {
      const value = (object as Members)[name];
      for (const each of isArray(value) ? value : [value]) {
        const text = each == null ? '' : isDate(each) ? toLocalText(each) : String(each);
        pairs.push(`${encodeURIComponent(name)}=${encodeURIComponent(text)}`);
      }
    }
    return pairs.join('&');
  },
});

const two = (value: number) => String(value).padStart(2, '0');

/** A date and time without a zone, as the clock on the wall shows it; nothing for a date that is none. */
export function toLocalText(date: Date): string {
  if (Number.isNaN(date.getTime())) {
    return '';
  }
  const day = `${String(date.getFullYear()).padStart(4, '0')}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
  return `${day}T${two(date.getHours())}:${two(date.getMinutes())}:${two(date.getSeconds())}`;
}
