import { comparable } from '../../core/collection/Filter';
import type { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';

/** All records of a store, those too that filters hide; nothing for stores that hold only some pages. */
export const allOf = (store: Store) => store.getAll?.();

const countAll = (store: Store): number => allOf(store)?.length ?? store.getCount();

/** Whether a store has, or has had, its records. Those given to it inline never "load". */
export const hasData = (store: Store): boolean =>
  !store.isEmptyStore && (store.isLoaded() || countAll(store) > 0);

/** Whether a store holds a page, or what was searched for, of all that there is. */
export function holdsPart(store: Store): boolean {
  const { shown } = store;
  const count = shown?.getRecords()?.length ?? 0;
  return !!shown && (!!shown.queryPlan?.query || store.getTotalCount() > count);
}

/** Calls back with each value of a field, and with its record or the place of the row that will become one. */
function eachValue(store: Store, field: string, call: (value: any, record: Model | number) => void): any {
  const all = allOf(store);
  const rows = all.getRows?.();
  if (rows?.canRead(field)) {
    for (let place = 0; place < rows.length; place++) {
      call(rows.dataAt(place)[field], place);
    }
    return rows;
  }
  for (const record of all.getRange()) {
    call(record.get(field), record);
  }
  return null;
}

/** What is known of a store's records by one field. Records that nobody asks for aren't made. */
class FieldIndex {
  private readonly known = new Map<unknown, { all: any; age: string; result: any }>();

  constructor(
    private readonly store: Store,
    private readonly field: string,
  ) {}

  /** The first record with the value. */
  find(value: unknown, toKey: (value: any) => unknown = comparable): Model | null {
    const { rows, found } = this.get(toKey, () => {
      const places = new Map<unknown, Model | number>();
      const source = eachValue(this.store, this.field, (each, record) => {
        const key = toKey(each);
        if (!places.has(key)) {
          places.set(key, record);
        }
      });
      return { rows: source, found: places };
    });
    const record = found.get(toKey(value));
    return (typeof record === 'number' ? rows.at(record) : record) ?? null;
  }

  findLongest(): string {
    return this.get('longest', () => {
      let longest = '';
      eachValue(this.store, this.field, (value) => {
        const text = String(value ?? '');
        longest = text.length > longest.length ? text : longest;
      });
      return longest;
    });
  }

  /** What was found out before, as long as no record may have changed. */
  private get<T>(name: unknown, findOut: () => T): T {
    const { store, known } = this;
    const all = allOf(store);
    const getAge = () => `${store.data.generation} ${all.generation}`;
    const last = known.get(name);
    if (last?.all === all && last?.age === getAge()) {
      return last?.result;
    }
    const result = findOut();
    // Making records counts as a change.
    known.set(name, { all, age: getAge(), result });
    return result;
  }
}

/** One index for each field, however many fields of forms show the store. */
const indexes = new WeakMap<object, Map<string, FieldIndex>>();

function indexOf(store: Store, field: string): FieldIndex {
  const ofStore = indexes.get(store) ?? new Map<string, FieldIndex>();
  const index = ofStore.get(field) ?? new FieldIndex(store, field);
  indexes.set(store, ofStore.set(field, index));
  return index;
}

/** The first record of a store with exactly that value, also when filters hide it. */
export function findByValue(store: Store, field: string, value: unknown): Model | null {
  if (allOf(store)) {
    return indexOf(store, field).find(value);
  }
  let found: Model | null = null;
  store.each((record: Model) => {
    found = comparable(record.get(field)) === comparable(value) ? record : null;
    return !found;
  });
  return found;
}

/** The same for values that have come as texts, such as from an address, though the records have numbers, or vice versa. */
export function findByKey(store: Store, field: string, value: unknown): Model | null {
  const other = typeof value === 'number' ? String(value) : typeof value === 'string' ? Number(value) : null;
  const isSame = other !== null && value !== '' && String(other) === String(value);
  return findByValue(store, field, value) ?? (isSame ? findByValue(store, field, other) : null);
}

/** A text as far as it matters which record people mean by it. */
export const asTyped = (value: unknown) =>
  String(value ?? '')
    .trim()
    .toLowerCase();

/** The first record that reads like a text: its case doesn't count, nor blanks around it, which phones add. */
export const findByTyping = (store: Store, field: string, text: string): Model | null =>
  allOf(store) ? indexOf(store, field).find(text, asTyped) : null;

/** The longest text that records have in a field. */
export const findLongest = (store: Store, field: string): string =>
  allOf(store) ? indexOf(store, field).findLongest() : '';
