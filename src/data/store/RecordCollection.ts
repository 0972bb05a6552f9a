import { define } from '../../core/class/define';
import { Collection } from '../../core/collection';
import { orderBy, placesUpTo, type Sorter } from '../../core/collection/Sorter';
import type { Key } from '../../core/collection/types';
import type { Model } from '../model/Model';
import type { Rows } from '../model/Rows';

/** Stands in for the record of a row where only values are read. */
const stand: { data: any } = { data: null };

/**
 * The records of a store. Those that come as rows are made when somebody asks for them: by place or id one at a time,
 * by `items` all together. Until then the rows themselves are sorted and filtered.
 */
export class RecordCollection extends Collection<Model> {
  static {
    define(this, 'Dova.data.RecordCollection', {});
    Object.defineProperty(this.prototype, 'items', {
      get(this: RecordCollection): Model[] {
        this.makeAll();
        return this.list;
      },
      set(this: RecordCollection, items: Model[]) {
        this.rows = null;
        this.list = items;
      },
    });
  }

  declare protected source: RecordCollection | null;
  declare private list: Model[];
  /** What records are still to be made of; null once all are there. */
  declare private rows: Rows | null;
  /** Rows in the order in which their records stand here. */
  declare private order: readonly number[];
  /** Where rows stand in that order, counted from 1, when somebody has asked; 0 for those that aren't here. */
  declare private indexes: Uint32Array | null;

  protected override createPlain(): RecordCollection {
    return new RecordCollection({ rootProperty: this.getRootProperty() });
  }

  private makeAll(): void {
    const { rows, order } = this;
    if (rows) {
      this.rows = null;
      this.list = order.map((place) => rows.at(place));
    }
  }

  /** Replaces all records by those that the rows will make. */
  populateRows(rows: Rows): void {
    const sorters = this.getOrder();
    if (this.keys || this.groupCollection || !canSort(rows, sorters)) {
      this.populate(Array.from({ length: rows.length }, (_, place) => rows.at(place)));
      return;
    }
    this.placed = undefined;
    this.beginUpdate();
    try {
      const order = orderBy(placesUpTo(rows.length), sorters, standAt(rows));
      if (this.source) {
        this.source.resetRows(rows, order);
        this.showPassing();
      } else {
        this.resetRows(rows, order);
      }
      this.notify('refresh');
    } finally {
      this.endUpdate();
    }
  }

  private resetRows(rows: Rows, order: readonly number[]): void {
    this.reset([], true);
    this.rows = rows;
    this.order = order;
    this.indexes = null;
    this.length = order.length;
  }

  /** What records are still to be made of. */
  getRows(): Rows | null {
    return this.rows;
  }

  /** Records that exist, all of them in the end. */
  getMade(inAnyOrder?: boolean): readonly Model[] {
    return this.rows ? this.rows.getMade(inAnyOrder) : this.list;
  }

  // ---- Finding single records

  private indexOfRow(place: number): number {
    if (place < 0) {
      return -1;
    }
    if (this.order[place] === place) {
      return place;
    }
    if (!this.indexes) {
      const { order, rows } = this;
      this.indexes = new Uint32Array((rows as Rows).length);
      for (let index = 0; index < order.length; index++) {
        this.indexes[order[index] as number] = index + 1;
      }
    }
    return (this.indexes[place] as number) - 1;
  }

  override getAt(index: number): Model | undefined {
    const place = this.rows ? this.order[index] : undefined;
    return place === undefined ? this.items[index] : (this.rows as Rows).at(place);
  }

  override first(): Model | undefined {
    return this.getAt(0);
  }

  override last(): Model | undefined {
    return this.getAt(this.length - 1);
  }

  override getRange(begin?: number, end?: number): Model[] {
    const { rows } = this;
    return rows ? this.order.slice(begin, end).map((place) => rows.at(place)) : super.getRange(begin, end);
  }

  override get(key: Key): Model | undefined {
    const { rows } = this;
    if (!rows) {
      return super.get(key);
    }
    const place = rows.find(key);
    return this.indexOfRow(place) < 0 ? undefined : rows.at(place);
  }

  override getByKey(key: Key): Model | undefined {
    return this.get(key);
  }

  override containsKey(key: Key): boolean {
    return this.rows ? this.indexOfKey(key) >= 0 : super.containsKey(key);
  }

  override contains(record: Model): boolean {
    return this.rows ? this.indexOf(record) >= 0 : super.contains(record);
  }

  override indexOf(record: Model): number {
    return this.rows ? this.indexOfRow(this.rows.placeOf(record)) : super.indexOf(record);
  }

  override indexOfKey(key: Key): number {
    return this.rows ? this.indexOfRow(this.rows.find(key)) : super.indexOfKey(key);
  }

  override updateKey(record: Model, oldKey: Key): void {
    for (const each of this.source ? [this, this.source] : [this]) {
      each.makeAll();
      // Records are filed only when somebody asks for one: then under their present keys, this one too.
      const key = each.getKey(record);
      if (each.map[key] === record) {
        delete each.map[key];
        each.map[oldKey] = record;
      }
    }
    super.updateKey(record, oldKey);
  }

  // ---- Order and filters

  protected override sortItems(sorters: readonly Sorter[]): void {
    const all = this.source ?? this;
    const { rows, order } = all;
    if (!rows || !(this.rows || this === all) || !canSort(rows, sorters)) {
      super.sortItems(sorters);
      return;
    }
    const sorted = orderBy(order, sorters, standAt(rows));
    const shown = this === all ? sorted : sorted.filter((place) => this.indexOfRow(place) >= 0);
    all.rearrangeRows(sorted);
    this.rearrangeRows(shown);
    this.notify('sort');
  }

  private rearrangeRows(order: readonly number[]): void {
    this.order = order;
    this.indexes = null;
    this.generation++;
  }

  override filterItems(): void {
    const filters = this.getFilters();
    const all = this.source ?? this;
    const { rows, order } = all;
    if (!rows) {
      super.filterItems();
    } else if (filters.length) {
      if (!this.source) {
        this.source = this.createPlain();
        this.source.resetRows(rows, order);
      }
      this.showPassing();
      this.notify('filter');
    } else if (this.source) {
      this.source.destroy();
      this.source = null;
      this.resetRows(rows, order);
      this.notify('filter');
    }
  }

  /** Shows what passes the filters of all that there is. */
  private showPassing(): void {
    const { order } = this.source as RecordCollection;
    const rows = (this.source as RecordCollection).rows as Rows;
    const filters = this.getFilters();
    const passes = filters.getFilterFn();
    const canRead = filters.items.every(
      ({ property, root, filterFn }) => !filterFn && root === 'data' && rows.canRead(property),
    );
    const shown: number[] = [];
    for (const place of order) {
      stand.data = canRead ? rows.dataAt(place) : null;
      if (passes(canRead ? stand : rows.at(place))) {
        shown.push(place);
      }
    }
    this.resetRows(rows, shown);
  }
}

const standAt = (rows: Rows) => (place: number) => {
  stand.data = rows.dataAt(place);
  return stand;
};

const canSort = (rows: Rows, sorters: readonly Sorter[]): boolean =>
  sorters.every(({ property, root, sorterFn }) => !sorterFn && root === 'data' && rows.canRead(property));
