import { comparable } from './Filter';

export interface KeyDefinition {
  property: string;
  /** The member of an item that holds the property; empty or false: the item itself. */
  rootProperty?: string | false | null;
  /** One item for each value, not a list of all. */
  unique?: boolean;
}

/** Finds items by one of their values. */
export class CollectionKey<T = any> {
  private readonly items = new Map<unknown, Set<T>>();
  private readonly values = new Map<T, unknown>();

  constructor(
    readonly definition: KeyDefinition,
    private readonly root: string | null,
  ) {}

  /** The item with the value; where values aren't unique and several share it, all of them. */
  get(value: unknown): T | T[] | null {
    const found = this.items.get(comparable(value));
    if (!found?.size) {
      return null;
    }
    const list = [...found];
    return this.definition.unique || list.length === 1 ? (list[0] as T) : list;
  }

  /** Starts anew with these items. */
  fill(items: readonly T[]): void {
    this.items.clear();
    this.values.clear();
    this.change([], items);
  }

  change(removed: readonly T[], added: readonly T[]): void {
    for (const item of removed) {
      this.remove(item);
    }
    for (const item of added) {
      this.add(item);
    }
  }

  update(item: T): void {
    if (this.values.has(item) && this.values.get(item) !== this.read(item)) {
      this.change([item], [item]);
    }
  }

  private add(item: T): void {
    const value = this.read(item);
    this.values.set(item, value);
    const found = this.items.get(value);
    if (found) {
      found.add(item);
    } else {
      this.items.set(value, new Set([item]));
    }
  }

  private remove(item: T): void {
    const value = this.values.get(item);
    const found = this.items.get(value);
    this.values.delete(item);
    if (found?.delete(item) && !found.size) {
      this.items.delete(value);
    }
  }

  private read(item: any): unknown {
    const { property, rootProperty = this.root } = this.definition;
    return comparable((rootProperty ? item[rootProperty] : item)?.[property]);
  }
}
