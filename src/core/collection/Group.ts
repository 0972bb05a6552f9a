import { define } from '../class/define';
import { aggregates } from './aggregates';
import { Collection } from './Collection';

// biome-ignore lint/correctness/noUnusedVariables: merged declarations name the same parameters
export interface Group<T> {
  getGroupKey(): string;
  setGroupKey(key: string): this;
}

/** The items of one group, in the order of the collection they come from. */
export class Group<T = any> extends Collection<T> {
  static {
    define(this, 'Dova.util.Group', { isGroup: true, config: { groupKey: null } });
  }

  declare readonly isGroup: true;

  count(): number {
    return this.length;
  }

  sum(field: string): number {
    return aggregates.sum(this.items, field, this.getRootProperty());
  }

  min(field: string): any {
    return aggregates.min(this.items, field, this.getRootProperty());
  }

  max(field: string): any {
    return aggregates.max(this.items, field, this.getRootProperty());
  }

  average(field: string): number {
    return aggregates.average(this.items, field, this.getRootProperty());
  }

  /** Calls the function with the items and the field's values. */
  aggregate(field: string, fn: (items: T[], values: any[]) => any, scope?: any): any {
    return fn.call(
      scope ?? this,
      this.items.slice(),
      aggregates.values(this.items, field, this.getRootProperty()),
    );
  }
}
