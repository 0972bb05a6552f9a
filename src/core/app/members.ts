import { isArray, isPlainObject } from '../lang';

/** Records have their fields behind `get` and `set`. */
export const isRecord = (value: any): boolean => !!value?.isModel || !!value?.isEntity;

/** Null and undefined have themselves for every member. */
export const memberOf = (owner: any, member: string): any =>
  isRecord(owner) && member in owner.data ? owner.get(member) : owner == null ? owner : owner[member];

/** A copy with another value at a path inside: records see no change in an object that stays the same one. */
function withValue(object: any, [name, ...rest]: readonly string[], value: unknown): any {
  if (name === undefined) {
    return value;
  }
  const former = object?.[name];
  const member = withValue(former, rest, value);
  // Some servers write an object that is empty as a list.
  const isList = isArray(object) && (object.length > 0 || Number(name) >= 0);
  return member === former ? object : Object.assign(isList ? [...object] : { ...object }, { [name]: member });
}

/** Where a value stands: a field of a record, maybe inside an object there, or a member of another object. */
export class Place {
  /** Where the record comes from: a store that is loaded anew has another object for it. */
  private readonly store?: any;

  constructor(
    readonly owner: any,
    readonly name: string,
    /** The way on to the value, inside what a record's field has. */
    private readonly inner: readonly string[] = [],
  ) {
    this.store = isRecord(owner) ? owner.findStore?.() : undefined;
  }

  /** What stands there now, though bindings may not have told of it yet. */
  get(): any {
    const { owner, name, inner } = this;
    return inner.reduce((value, member) => memberOf(value, member), memberOf(owner, name));
  }

  /** Where a member of the value stands. What is inside a record's field changes with the record. */
  getMember(member: string): Place {
    const { owner, name, inner } = this;
    const value = this.get();
    const isField = isRecord(owner) && (name in owner.data || !(name in owner));
    return isField && (!value || isArray(value) || isPlainObject(value))
      ? new Place(owner, name, [...inner, member])
      : new Place(value, member);
  }

  set(value: unknown): void {
    const { owner, name, inner, store } = this;
    if (isRecord(owner)) {
      const current = (store?.destroyed ? null : store?.getById?.(owner.id)) ?? owner;
      // What has a new value inside has been converted already.
      current.set(name, withValue(current.get(name), inner, value), { convert: !inner.length });
    } else if (owner) {
      owner[name] = value;
    }
  }

  /** The type of a record's field; undefined elsewhere. */
  getType(): string | undefined {
    return isRecord(this.owner) ? this.owner.getField?.(this.name)?.type : undefined;
  }

  /** Whether both are the same to people: a store that is loaded anew has other objects for its records. */
  isSame({ owner: other }: Place): boolean {
    const { owner } = this;
    return (
      (owner ?? null) === (other ?? null) ||
      (!!owner?.isModel && owner.self === other?.self && owner.id === other.id)
    );
  }
}
