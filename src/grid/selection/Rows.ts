import { define } from '../../core/class/define';
import { Collection } from '../../core/collection';
import { isArray } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';
import type { CellContext } from '../CellContext';
import type { Extension } from './extension';
import {
  type CellVisitor,
  type ColumnVisitor,
  isData,
  type Range,
  type RowVisitor,
  Selection,
} from './Selection';

/**
 * Selected rows: records, and while a range is being dragged or stretched by keys the rows from its start to its end.
 * Their records are taken in once it is complete.
 */
export class Rows extends Selection {
  static {
    define(this, 'Dova.grid.selection.Rows', { type: 'rows', isRows: true, age: 0 });
  }

  declare readonly type: 'rows';
  declare readonly isRows: true;
  declare readonly isCells?: undefined;
  declare readonly isColumns?: undefined;
  /** In the order of the rows, unless these have moved; made when it is needed first. */
  declare selectedRecords?: Collection<Model>;
  /** Set when rows have moved: many can do so at once, and the records are sorted when their order is asked for. */
  declare private isUnsorted?: boolean;
  /** Where the range began and where it ends now. */
  declare rangeStart?: number | null;
  declare rangeEnd?: number | null;
  /** The rows that were shown as selected by the last step of the range. */
  declare lastRange?: Range | null;
  /** Grows as the selection is cleared: records that a store delivers later don't belong to it any more. */
  declare private age: number;

  createRecordCollection(): Collection<Model> {
    return new Collection<Model>({
      rootProperty: 'data',
      sorters: [
        {
          sorterFn: (a: Model, b: Model) => this.getSource().indexOf(a) - this.getSource().indexOf(b),
        },
      ],
    });
  }

  private getCollection(): Collection<Model> {
    this.selectedRecords ??= this.createRecordCollection();
    if (this.isUnsorted) {
      this.isUnsorted = false;
      this.selectedRecords.sort();
    }
    return this.selectedRecords;
  }

  override clone(): this {
    const copy: Rows = new (this.self as any)(this.view);
    copy.takeAll(this.getRecords());
    copy.allSelected = this.allSelected;
    if (this.hasRange()) {
      copy.rangeStart = this.rangeStart;
      copy.rangeEnd = this.rangeEnd;
    }
    return copy as this;
  }

  // ---- Single records

  /** Takes in a record, or each of a list. */
  add(given: Model | readonly Model[]): void {
    for (const record of isArray(given) ? given : [given]) {
      this.addOne(record);
    }
  }

  addOne(record: Model): void {
    if (record?.isModel && isData(record) && !this.holds(record)) {
      this.getCollection().add(record);
      this.view.onRowSelect(record);
    }
  }

  /** Answers whether all of the given records were selected. */
  remove(given: Model | readonly Model[]): boolean {
    return (isArray(given) ? given : [given]).map((record) => this.removeOne(record)).every(Boolean);
  }

  removeOne(record: Model): boolean {
    const isHeld = this.holds(record);
    if (isHeld) {
      this.selectedRecords?.remove(record);
      this.view.onRowDeselect(record);
      this.allSelected = false;
    }
    return isHeld;
  }

  private holds(record: Model): boolean {
    return !!this.selectedRecords?.containsKey(record.id);
  }

  /** While everything is selected, records that a store has loaded since are taken in as somebody asks for them. */
  override contains(record: Model | null | undefined): boolean {
    if (!record?.isModel || !isData(record)) {
      return false;
    }
    if (this.allSelected) {
      this.addOne(record);
      return true;
    }
    return this.holds(record) || (this.hasRange() && this.isInRange(this.getSource().indexOf(record)));
  }

  /** Puts the store's own object in the place of one with the same id. */
  replace(record: Model): void {
    this.selectedRecords?.replace(record);
  }

  /** The selected records in the order of their rows, those of an unfinished range not among them. */
  getRecords(): Model[] {
    return this.selectedRecords ? this.getCollection().getRange() : [];
  }

  override getCount(): number {
    const committed = this.selectedRecords?.length ?? 0;
    const [low, high] = this.getRange();
    let count = committed;
    for (let index = low; index <= high; index++) {
      const record = this.getSource().getAt(index);
      if (!record || (isData(record) && !this.holds(record))) {
        count++;
      }
    }
    return count;
  }

  override getLastSelected(): Model | undefined {
    return this.selectedRecords && this.getCollection().last();
  }

  getFirstRowIndex(): number {
    return this.selectedRecords?.length ? this.getSource().indexOf(this.getCollection().first()) : 0;
  }

  getLastRowIndex(): number {
    return this.selectedRecords?.length ? this.getSource().indexOf(this.getCollection().last()) : -1;
  }

  /** Owners of the records hear of all changes until `endUpdate` at once. */
  beginUpdate(): void {
    this.selectedRecords?.beginUpdate();
  }

  endUpdate(): void {
    this.selectedRecords?.endUpdate();
  }

  /** To be called when rows have moved. */
  sort(): void {
    this.isUnsorted = true;
  }

  // ---- Walking

  override eachRow(visit: RowVisitor, scope: unknown = this): void {
    for (const record of this.getRecords()) {
      if (visit.call(scope, record) === false) {
        return;
      }
    }
  }

  override eachColumn(visit: ColumnVisitor, scope: unknown = this): void {
    if (this.selectedRecords) {
      this.getVisibleColumns().every((column, index) => visit.call(scope, column, index) !== false);
    }
  }

  override eachCell(visit: CellVisitor, scope: unknown = this): void {
    const columns = this.getVisibleColumns();
    const position = this.makePosition();
    const visitRow = (record: Model): boolean => {
      position.setRow(record);
      return columns.every(
        (column, index) =>
          visit.call(scope, position.setColumn(column), index, position.rowIdx as number) !== false,
      );
    };
    if (this.getRecords().every(visitRow) && this.hasRange()) {
      this.readRange((records) => {
        records.filter((record) => isData(record) && !this.holds(record)).every(visitRow);
      });
    }
  }

  // ---- Everything

  override clear(): void {
    this.age++;
    this.allSelected = false;
    const { selectedRecords } = this;
    if (selectedRecords?.length) {
      const drawn = this.getDrawnRecords().filter((record) => this.holds(record));
      selectedRecords.clear();
      for (const record of drawn) {
        this.view.onRowDeselect(record);
      }
    }
  }

  /** Of a store that loads its records by pages it takes those that are here, the others as they come. */
  override selectAll(): void {
    const source = this.getSource();
    this.clear();
    this.setRangeStart();
    this.takeAll(source.isBufferedStore ? getLoaded(source as Store) : source.getRange());
    this.allSelected = true;
    this.show();
  }

  override show(): void {
    for (const record of this.getDrawnRecords()) {
      if (this.holds(record)) {
        this.view.onRowSelect(record);
      }
    }
  }

  override isAllSelected(): boolean {
    if (this.allSelected) {
      return true;
    }
    const source = this.getSource();
    const count = this.selectedRecords?.length ?? 0;
    if (source.isBufferedStore || !count || count > source.getCount()) {
      return false;
    }
    // A closed group has a row, though it is no record's.
    return count === (source.isFeatureStore ? source.getRange().filter(isData).length : source.getCount());
  }

  /** Takes in records that come in the order of their rows, without showing it. */
  private takeAll(records: readonly Model[]): void {
    const collection = this.getCollection();
    const data = records.filter(isData);
    if (collection.length) {
      collection.add(data);
      return;
    }
    collection.setAutoSort(false);
    try {
      collection.populate(data);
    } finally {
      collection.setAutoSort(true);
    }
  }

  // ---- The range

  private hasRange(): boolean {
    return this.rangeStart != null;
  }

  private isInRange(index: number): boolean {
    const [low, high] = this.getRange();
    return index >= low && index <= high;
  }

  /** The rows of the unfinished range. */
  getRange(): Range {
    const { rangeStart: start, rangeEnd: end } = this;
    return start == null || end == null ? [0, -1] : [Math.min(start, end), Math.max(start, end)];
  }

  getRangeSize(): number {
    const [low, high] = this.getRange();
    return high - low + 1;
  }

  /** Begins a range at a row, or ends the one there is. */
  override setRangeStart(index?: number): void {
    this.rangeStart = this.rangeEnd = index ?? null;
    this.lastRange = null;
    if (index !== undefined) {
      this.allSelected = false;
      this.lastRange = [index, index];
      this.view.onRowSelect(index);
    }
  }

  /** Moves the end of the range. Rows that it leaves aren't selected any more, even if they were before. */
  override setRangeEnd(index: number): void {
    this.rangeEnd = index;
    const [low, high] = this.getRange();
    const [formerLow, formerHigh] = this.lastRange ?? [low, high];
    const [first, last] = this.getDrawnRange();
    const end = Math.min(Math.max(high, formerHigh), last);
    for (let row = Math.max(Math.min(low, formerLow), first); row <= end; row++) {
      if (row >= low && row <= high) {
        this.view.onRowSelect(row);
      } else {
        const record = this.getSource().getAt(row);
        if (record && !this.removeOne(record)) {
          this.view.onRowDeselect(row);
        }
      }
    }
    this.lastRange = [low, high];
  }

  /** Completes the range: its records are selected from now on. */
  addRange(): void {
    if (this.hasRange()) {
      this.readRange((records) => this.takeAll(records));
      this.setRangeStart();
    }
  }

  override extendRange({ start, end }: Extension): void {
    this.rangeStart = start.rowIdx;
    this.rangeEnd = end.rowIdx;
    this.readRange((records) => this.add(records));
    this.setRangeStart();
  }

  /** Has the source answer the records of the range, which can take it some time. */
  private readRange(take: (records: Model[]) => void): void {
    const { age } = this;
    const [low, high] = this.getRange();
    this.getSource().getRange(low, high, {
      forRender: false,
      callback: (records: Model[]) => {
        if (!this.destroyed && this.age === age) {
          take(records);
        }
      },
    });
  }

  // ---- The block

  /** Indexes of the first and the last selected row, null unless all rows between them are selected. */
  getContiguousSelection(): Range | null {
    const first = this.getFirstRowIndex();
    const last = this.getLastRowIndex();
    return first >= 0 && last >= first && last - first + 1 === this.selectedRecords?.length
      ? [first, last]
      : null;
  }

  override getBlock(): [CellContext, CellContext] | null {
    const rows = this.getContiguousSelection();
    const lastColumn = this.getVisibleColumns().length - 1;
    return rows && lastColumn >= 0
      ? [this.makePosition(rows[0], 0), this.makePosition(rows[1], lastColumn)]
      : null;
  }

  override destroy(): void {
    this.selectedRecords?.destroy();
    super.destroy();
  }
}

function getLoaded(store: Store): Model[] {
  const records: Model[] = [];
  store.each((record: Model) => void records.push(record));
  return records;
}
