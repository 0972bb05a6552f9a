import { compareValues } from './Sorter';

type Root = string | null | undefined;

function values(items: readonly any[], field: string, root?: Root): any[] {
  return items.map((item) => (root ? item[root] : item)[field]);
}

function extreme(items: readonly any[], field: string, root: Root, sign: 1 | -1): any {
  let found: any;
  for (const value of values(items, field, root)) {
    if (found === undefined || sign * compareValues(value, found) > 0) {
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
  average: (items: readonly any[], field: string, root?: Root): number =>
    items.length ? aggregates.sum(items, field, root) / items.length : 0,
};
