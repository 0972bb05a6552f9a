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
    super.construct({ decoder: this.decodeFilter, ...config });
  }

  override getKey(filter: Filter): Key {
    return filter.getId();
  }

  decodeFilter(config: any): Filter {
    const filter: Filter = config?.isFilter
      ? config
      : new Filter(isFunction(config) ? { filterFn: config } : { root: this.getFilterRoot(), ...config });
    if (filter.root === null) {
      filter.root = this.getFilterRoot();
    }
    if (!filter.getId()) {
      filter.id = `filter-${++count}`;
    }
    return filter;
  }

  /** A function that answers whether an item passes them all. */
  getFilterFn(): FilterFn {
    const tests = this.items.filter((filter) => !filter.disabled).map((filter) => filter.getTest());
    const [only] = tests;
    return tests.length === 1 ? (only as FilterFn) : (item) => tests.every((test) => test(item));
  }
}
