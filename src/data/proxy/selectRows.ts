import type { Filter } from '../../core/collection/Filter';
import type { Sorter } from '../../core/collection/Sorter';
import type { Operation } from '../operation/Operation';

/** The rows that an operation asks for, in its order. Sorters and filters look at the records made of the rows. */
export function selectRows<Row>(
  rows: readonly Row[],
  operation: Operation,
  makeRecords: (rows: readonly Row[]) => any[],
): readonly Row[] {
  const filters: readonly Filter[] = operation.getFilters() ?? [];
  const grouper = operation.getGrouper();
  const sorters: readonly Sorter[] = [...(grouper ? [grouper] : []), ...(operation.getSorters() ?? [])];
  if (!filters.length && !sorters.length) {
    return rows;
  }
  const records = makeRecords(rows);
  const places = records.map((_record, index) => index);
  const found = filters.length
    ? places.filter((index) => filters.every((filter) => filter.filter(records[index])))
    : places;
  if (sorters.length) {
    found.sort((a, b) => {
      for (const sorter of sorters) {
        const order = sorter.sort(records[a], records[b]);
        if (order) {
          return order;
        }
      }
      return a - b;
    });
  }
  return found.map((index) => rows[index] as Row);
}
