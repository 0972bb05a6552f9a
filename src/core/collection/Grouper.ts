import { define } from '../class/define';
import { Sorter } from './Sorter';

/** An order that also files items into groups. */
export class Grouper extends Sorter {
  static {
    // An instance may be given a `getGroupString` of its own.
    define(this, 'Dova.util.Grouper', { isGrouper: true, $configStrict: false });
  }

  declare readonly isGrouper: true;

  /** Whether something else than a value of its field makes a group. */
  hasOwnGroups(): boolean {
    return this.getGroupString !== Grouper.prototype.getGroupString;
  }

  /** Items of a group stand together, whatever makes them one. */
  override read(item: any): any {
    return this.hasOwnGroups() && !this.transform ? this.getGroupString(item) : super.read(item);
  }

  getGroupString(item: any): string {
    const { property, root } = this;
    return String((root ? item[root] : item)[property] ?? '');
  }
}
