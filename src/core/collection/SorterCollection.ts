import { ClassManager } from '../class/ClassManager';
import { define } from '../class/define';
import { isArray, isFunction } from '../lang';
import { Collection } from './Collection';
import type { Sorter } from './Sorter';
import type { Compare, Direction, Key } from './types';

/** Sorters in the order in which they count. */
export class SorterCollection extends Collection<Sorter> {
  static {
    define(this, 'Dova.util.SorterCollection', {
      isSorterCollection: true,
      config: { sorterRoot: null },
      multiSortLimit: 3,
    });
  }

  declare readonly isSorterCollection: true;
  /** How many sorters the mode "multi" keeps. */
  declare multiSortLimit: number;
  declare getSorterRoot: () => string | null;

  override getKey(sorter: Sorter): Key {
    return sorter.getId();
  }

  /** A sorter from a field's name, a function or a config; an instance is kept. */
  decodeSorter(config: any, className = 'Dova.util.Sorter'): Sorter {
    if (config?.isSorter && !(className === 'Dova.util.Grouper' && !config.isGrouper)) {
      return config.root === null && this.getSorterRoot() ? config.setRoot(this.getSorterRoot()) : config;
    }
    const given =
      typeof config === 'string'
        ? { property: config }
        : isFunction(config)
          ? { sorterFn: config }
          : config.isSorter
            ? config.getState()
            : config;
    return new (ClassManager.get(className) as typeof Sorter)({ root: this.getSorterRoot(), ...given });
  }

  /**
   * Adds a sorter: in place of the others ("replace"), in front of them ("multi", "prepend") or behind ("append").
   * Without a direction, one that sorts by the property already is turned round.
   */
  addSort(property: any, direction?: Direction, mode = 'replace'): void {
    const given = isArray(property) ? property : property == null ? [] : [property];
    const sorters = given.map((each) => {
      const config = typeof each === 'string' && direction ? { property: each, direction } : each;
      const sorter = this.decodeSorter(config);
      const held = this.get(sorter.getId());
      const turns = held && !direction && !config.direction && !config.isSorter;
      return turns ? held.toggle() : sorter;
    });
    if (mode === 'replace') {
      this.splice(0, this.items.slice(), sorters);
    } else if (mode === 'append') {
      this.splice(this.length, 0, sorters);
    } else {
      this.beginUpdate();
      this.splice(0, 0, sorters);
      this.splice(this.multiSortLimit, this.length);
      this.endUpdate();
    }
  }

  /** One function that applies the sorters in order. */
  getSortFn(): Compare {
    const compares = this.items.map((sorter) => sorter.getCompare());
    const [first] = compares;
    if (compares.length < 2) {
      return first ?? (() => 0);
    }
    return (a, b) => {
      for (const compare of compares) {
        const result = compare(a, b);
        if (result) {
          return result;
        }
      }
      return 0;
    };
  }

  get sortFn(): Compare {
    return this.getSortFn();
  }
}
