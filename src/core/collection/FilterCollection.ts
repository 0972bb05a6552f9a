import { define } from '../class/define';
import { isFunction } from '../lang';
import { Collection } from './Collection';
import { Filter, type FilterFn } from './Filter';
import type { Key } from './types';

let count = 0;

/** Filters that items must all pass. */
export class FilterCollection extends Collection<Filter> {
  static {
    define(this, 'Dova.util.FilterCollection', {
      isFilterCollection: true,
      config: { filterRoot: null },
    });
  }

  declare readonly isFilterCollection: true;
  declare getFilterRoot: () => string | null;

  override construct(config?: object): void {
    super.construct({ decoder: (filter: unknown) => this.decodeFilter(filter), ...config });
  }

  override getKey(filter: Filter): Key {
    return filter.getId();
  }

  /** A filter from a function or a config; an instance is kept. */
  decodeFilter(config: any): Filter {
    const filter: Filter = config.isFilter
      ? config
      : new Filter(isFunction(config) ? { filterFn: config } : config);
    filter.root ??= this.getFilterRoot();
    // Two bounds of one property are two filters.
    filter.id ??= [filter.property, filter.operator].filter(Boolean).join('-') || `filter-${++count}`;
    return filter;
  }

  /** A function that answers whether an item passes them all. */
  getFilterFn(): FilterFn {
    const tests = this.items.map((filter) => filter.getTest());
    const [first = () => true] = tests;
    return tests.length > 1 ? (item) => tests.every((test) => test(item)) : first;
  }
}
