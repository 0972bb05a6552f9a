import { ClassManager } from '../class/ClassManager';
import { define } from '../class/define';
import { isArray, isFunction } from '../lang';
import { Collection } from './Collection';
import { compareBy, type Sorter } from './Sorter';
import type { Compare, Direction, Key } from './types';

let count = 0;

/** Sorters in the order in which they count. */
export class SorterCollection extends Collection<Sorter> {
  static {
    define(this, 'Dova.util.SorterCollection', {
      isSorterCollection: true,
      config: { sorterRoot: null },
    });
  }

  declare readonly isSorterCollection: true;
  declare getSorterRoot: () => string | null;

  override construct(config?: object): void {
    super.construct({ decoder: (sorter: unknown) => this.decodeSorter(sorter), ...config });
  }

  override getKey(sorter: Sorter): Key {
    return sorter.getId();
  }

  /** A sorter from a field's name, a function or a config; an instance of the class is kept. */
  decodeSorter(config: any, className = 'Dova.util.Sorter'): Sorter {
    const Type = ClassManager.get(className) as typeof Sorter;
    const sorter = config instanceof Type ? config : new Type(toConfig(config));
    if (sorter.root == null) {
      sorter.setRoot(this.getSorterRoot());
    }
    if (!sorter.getId()) {
      sorter.setId(`sorter-${++count}`);
    }
    return sorter;
  }

  /**
   * Adds a sorter, or several, in place of the others ("replace") or in front of them ("multi"). A single one that is
   * here already is turned round unless a direction is given, which may be left out: (sorter, mode).
   */
  addSort(given: any, direction?: Direction | string | null, mode?: string | false): void {
    if (direction && !/^(asc|desc)$/i.test(direction)) {
      this.addSort(given, null, direction);
      return;
    }
    const configs = isArray(given) ? given : given == null ? [] : [given];
    const sorters = configs.map((config) => this.decodeSorter(config));
    const [sorter] = sorters;
    if (sorter && !isArray(given)) {
      const held = this.get(sorter.getId());
      if (direction) {
        sorter.setDirection(direction as Direction);
      } else if (held && (held === given || !(given.isSorter || given.direction))) {
        sorters[0] = held.toggle();
      }
    }
    this.splice(0, mode === 'multi' ? 0 : this.items.slice(), sorters);
  }

  /** One function that applies the sorters in order, those that are here when it is called. */
  getSortFn(): Compare {
    return (a, b) => compareBy(this.items, a, b);
  }

  get sortFn(): Compare {
    return this.getSortFn();
  }
}

function toConfig(given: any): object {
  if (typeof given === 'string') {
    return { property: given };
  }
  return isFunction(given) ? { sorterFn: given } : given.isSorter ? given.getState() : given;
}
