import { compareBy, type Sorter, sortBy } from './Sorter';
import type { RunDetails } from './types';

/** The order of a collection's items, but for those that somebody has put beside it. */
export class Order<T = any> {
  readonly grouper: Sorter | undefined;

  constructor(
    private readonly sorters: readonly Sorter[],
    private readonly placed?: WeakSet<any>,
  ) {
    this.grouper = sorters.find(({ isGrouper }) => isGrouper);
  }

  /** Whether an item belongs behind what stands up to one place, and in front of what follows from another on. */
  fits(item: T, among: readonly T[], before: number, after: number): boolean {
    const previous = this.findGuide(item, among, before, -1);
    const next = this.findGuide(item, among, after, 1);
    return (
      (previous < 0 || compareBy(this.sorters, among[previous], item) <= 0) &&
      (next >= among.length || compareBy(this.sorters, item, among[next]) <= 0)
    );
  }

  /** Whether one of its neighbours is of an item's group. */
  isInGroup(item: T, among: readonly T[], before: number, after: number): boolean {
    return [before, after].some((at) => at in among && !this.grouper?.sort(among[at], item));
  }

  /** Where items belong among others; where they are equal, behind those. */
  findRuns(items: readonly T[], among: readonly T[]): RunDetails<T>[] {
    const runs: RunDetails<T>[] = [];
    let passed = 0;
    sortBy(items, this.sorters).forEach((item, index) => {
      let end = among.length;
      let start = passed;
      while (start < end) {
        const middle = (start + end) >> 1;
        const guide = this.findGuide(item, among, middle, -1);
        if (guide >= start && compareBy(this.sorters, item, among[guide]) < 0) {
          end = guide;
        } else {
          start = middle + 1;
        }
      }
      if (index && start === passed) {
        runs.at(-1)?.items.push(item);
      } else {
        runs.push({ items: [item], at: start + index });
      }
      passed = start;
    });
    return runs;
  }

  /**
   * The next place, forwards or backwards, whose item tells where another one belongs. Of those that stand beside the
   * order, only the ones of other groups do.
   */
  private findGuide(item: unknown, among: readonly T[], from: number, step: 1 | -1): number {
    const { placed, grouper } = this;
    let at = from;
    while (placed?.has(among[at]) && !grouper?.sort(among[at], item)) {
      at += step;
    }
    return at;
  }

  /** Whether items may have another order once these properties have other values. */
  dependsOn(names: readonly string[]): boolean {
    const isRead = ({ property, sorterFn }: Sorter) => !!sorterFn || names.includes(property);
    return names.length > 0 && this.sorters.some(isRead);
  }
}
