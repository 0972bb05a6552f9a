import { compareValues } from './Sorter';

type Root = string | null | undefined;

function values(items: readonly any[], field: string, root?: Root): any[] {
  return items.map((item) => (root ? item[root] : item)[field]);
}

/** Cells that nobody has filled in count neither as the smallest value nor in an average. */
const isGiven = (value: unknown): boolean => value != null && value !== '';

function extreme(items: readonly any[], field: string, root: Root, sign: 1 | -1): any {
  const all = values(items, field, root);
  const given = all.filter(isGiven);
  let found: any;
  for (const value of given.length ? given : all) {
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
    aggregates.sum(items, field, root) / (values(items, field, root).filter(isGiven).length || 1),
};
