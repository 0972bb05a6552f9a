import { isArray, isBoolean, isObject, isString } from '../core/lang';
import { htmlEncode } from '../core/StringUtil';

type Values = Record<string, any>;

/** What one field gives under its name. */
export interface NamedValue {
  name: string;
  value: any;
  /** The kind of box that it comes from, and whether that is checked. */
  box?: 'check' | 'radio';
  isChecked?: boolean;
  /** What the box shares with those that it belongs to. */
  formId?: string | null;
  /** Whether the field isn't sent. Such a one, which often only shows a value, gives way to others of its name. */
  isAside?: boolean;
}

export function withoutAside<T extends NamedValue>(given: readonly T[]): readonly T[] {
  const sent = given.filter(({ isAside }) => !isAside);
  return sent.length ? sent : given;
}

/** One value of the fields that share a name. Unchecked boxes add nothing to those that are checked. */
function mergeNamed(given: readonly NamedValue[]): unknown {
  if (given.length === 1) {
    return given[0]?.value;
  }
  if (given.every(({ box, formId }) => box === 'radio' && formId === given[0]?.formId)) {
    return given.find(({ isChecked }) => isChecked)?.value ?? null;
  }
  return given.filter(({ box, value }) => !box || value !== null).flatMap(({ value }) => value);
}

/** The fields' values by name; where several share one, it has a list. */
export function mergeValues(given: readonly NamedValue[]): Values {
  // Names may be such that every object answers to them.
  const names = Map.groupBy(given, ({ name }) => name);
  return Object.fromEntries([...names].map(([name, list]) => [name, mergeNamed(withoutAside(list))]));
}

const areSame = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((each, index) => String(each) === String(b[index]));

/**
 * What a record gets from the fields that share one of its names. It stays of the kind that the record has: a truth
 * value for a lone check box, a single value or a list for several.
 */
export function toRecordValue(all: readonly NamedValue[], current: unknown, isTruth: boolean): unknown {
  const given = withoutAside(all);
  const [first] = given;
  if (given.length === 1 && first?.box === 'check' && (isTruth || isBoolean(current))) {
    return first.isChecked;
  }
  const value = mergeNamed(given);
  if (given.length === 1 && first?.box === 'check' && (value === null || value === 'on')) {
    // Many databases have 1 and 0 for it, and new records nothing.
    const isNumber = current === 0 || current === 1;
    return isNumber ? Number(first.isChecked) : current == null && first.isChecked ? true : value;
  }
  if (!isArray(value)) {
    return value;
  }
  if (isArray(current)) {
    return areSame(value, current) ? current : value;
  }
  return given.length > 1 && value.length < 2 && current != null && current !== ''
    ? (value[0] ?? null)
    : value;
}

/** The messages of a server for each field that it names. */
export function readErrors(errors: unknown): Map<string, string[]> {
  const messages = new Map<string, string[]>();
  const add = (name: unknown, given: unknown) => {
    const list = [given].flat().filter((each) => each != null && each !== '') as string[];
    if (name != null && list.length) {
      messages.set(String(name), [...(messages.get(String(name)) ?? []), ...list]);
    }
  };
  if (isArray(errors)) {
    for (const error of errors) {
      add(error?.field ?? error?.name ?? error?.id, error?.message ?? error?.msg);
    }
  } else if (isObject(errors)) {
    for (const [name, given] of Object.entries(errors)) {
      add(name, given);
    }
  }
  return messages;
}

/** Members by which errors in a list name their field. */
const fieldKeys = new Set(['field', 'name', 'id']);

/** Messages that come from outside, made safe to be shown as markup. They often quote what was typed. */
export function encodeErrors(errors: any): any {
  const encode = (value: any, keep?: Set<string>): any =>
    isString(value)
      ? htmlEncode(value)
      : isArray(value)
        ? value.map((each) => encode(each, fieldKeys))
        : isObject(value)
          ? Object.fromEntries(
              Object.entries(value).map(([key, each]) => [key, keep?.has(key) ? each : encode(each)]),
            )
          : value;
  return encode(errors);
}
