/** Records have their fields behind `get` and `set`. */
export const isRecord = (value: any): boolean => !!value?.isModel || !!value?.isEntity;

/** Null and undefined have themselves for every member. */
export const memberOf = (owner: any, member: string): any =>
  isRecord(owner) && member in owner.data ? owner.get(member) : owner == null ? owner : owner[member];

/** Where a value stands: a field of a record, or a member of another object. */
export class Place {
  /** Where the record comes from: a store that is loaded anew has another object for it. */
  private readonly store?: any;

  constructor(
    readonly owner: any,
    readonly name: string,
  ) {
    this.store = isRecord(owner) ? owner.findStore?.() : undefined;
  }

  /** What stands there now, though bindings may not have told of it yet. */
  get(): any {
    return memberOf(this.owner, this.name);
  }

  set(value: unknown): void {
    const { owner, name, store } = this;
    if (isRecord(owner)) {
      const current = store?.destroyed ? null : store?.getById?.(owner.id);
      (current ?? owner).set(name, value);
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
