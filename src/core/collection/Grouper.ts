import { define } from '../class/define';
import { Sorter, type SorterOptions } from './Sorter';

export interface GrouperOptions extends SorterOptions {
  /** Names an item's group, in place of the property's value. */
  groupFn: ((item: any) => unknown) | null;
  /** Compares by another property than the one that names the groups. */
  sortProperty: string | null;
}

export interface Grouper extends GrouperOptions {}

/** An order that also files items into groups. */
export class Grouper extends Sorter {
  static {
    define(this, 'Dova.util.Grouper', { isGrouper: true, config: { groupFn: null, sortProperty: null } });
  }

  declare readonly isGrouper: true;

  getGroupString(item: any): string {
    const { groupFn, property, root } = this;
    const value = groupFn ? groupFn.call(this, item) : (root ? item[root] : item)[property];
    return value == null ? '' : String(value);
  }

  override getCompare() {
    const { sortProperty, groupFn, property, sorterFn } = this;
    if (sortProperty && sortProperty !== property) {
      return Sorter.prototype.getCompare.call(Object.create(this, { property: { value: sortProperty } }));
    }
    if (groupFn && !sorterFn) {
      const sign = this.direction === 'DESC' ? -1 : 1;
      return (a: any, b: any) => {
        const [first, second] = [this.getGroupString(a), this.getGroupString(b)];
        return first === second ? 0 : first < second ? -sign : sign;
      };
    }
    return super.getCompare();
  }
}
