import { utility } from '../../core/registry';

/** What values of fields are compared by. */
export const SortTypes = utility('Dova.data.SortTypes', {
  none: (value: any): any => value,
  asUCString: (value: any): string => String(value ?? '').toUpperCase(),
  /** Dates in time; none comes before all. */
  asDate: (value: any): number =>
    value instanceof Date ? value.getTime() : value == null ? Number.NEGATIVE_INFINITY : Date.parse(value),
});
