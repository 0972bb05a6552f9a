import { isEmpty } from '../lang';
import { compareValues } from './Sorter';

type Root = string | null | undefined;

function values(items: readonly any[], field: string, root?: Root): any[] {
  return items.map((item) => (root ? item[root] : item)[field]);
}

/** Empty values are neither the lowest nor the highest, unless there are no others. */
function extreme(items: readonly any[], field: string, root: Root, sign: 1 | -1): any {
  let found: any;
  for (const value of values(items, field, root)) {
    const isBeyond = () => isEmpty(found) || sign * compareValues(value, found) > 0;
    if (found === undefined || (!isEmpty(value) && isBeyond())) {
      found = value;
    }
  }
  return found;
}

/** Sums and the like over one field of many items. */
export const aggregates = {
  values,
  sum(items: readonly any[], field: string, root?: Root): number {
    let total = 0;
    for (const item of items) {
      total += Number((root ? item[root] : item)[field]) || 0;
    }
    return total;
  },
  min: (items: readonly any[], field: string, root?: Root): any => extreme(items, field, root, -1),
  max: (items: readonly any[], field: string, root?: Root): any => extreme(items, field, root, 1),
  /** Empty values don't count. */
  average(items: readonly any[], field: string, root?: Root): number {
    const given = values(items, field, root).filter((value) => !isEmpty(value));
    return aggregates.sum(items, field, root) / (given.length || 1);
  },
};
