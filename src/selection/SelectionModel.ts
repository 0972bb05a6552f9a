import { define } from '../core/class/define';
import { Factoryable } from '../core/class/Factoryable';
import { join } from '../core/class/join';
import { Bag, Collection } from '../core/collection';
import { Evented } from '../core/Evented';
import { isHeard } from '../core/isHeard';
import { isArray, isNumber } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { StoreHolder } from '../core/StoreHolder';
import type { Model } from '../data/model/Model';
import type { Store } from '../data/store/Store';
import type { StoreConfig } from '../data/types';
import type { DovaEvent } from '../event/DovaEvent';
import type { Field } from '../form/field/Field';
import type { Column } from '../grid/column/Column';
import type { HeaderContainer } from '../grid/header/HeaderContainer';
import type { AbstractView } from '../view/AbstractView';
import { type SelectionInput, selectionInput } from './selectionInput';
import { type SelectionSync, selectionSync } from './selectionSync';
import type { SelectedSet, SelectionEvents, SelectionMode } from './types';

/** A record, several of them, or the index of one in the store. */
export type Records = Model | readonly Model[] | number | null | undefined;

export interface SelectionModelOptions {
  mode: SelectionMode | Lowercase<SelectionMode>;
  /** Whether a click may leave nothing selected in mode SINGLE; other modes always allow it. */
  allowDeselect: boolean;
  /** Whether that takes a plain click, not one with Ctrl. */
  toggleOnClick: boolean;
  /** Keeps the records in the order in which they were selected. */
  ordered: boolean;
  /** The set itself, for owners that have one, or options of it. */
  selected: SelectedSet | object;
  /** Whether records leave the selection when they leave the store. */
  pruneRemoved: boolean;
  /** Whether only the primary button selects. */
  ignoreRightMouseSelection: boolean;
  locked: boolean;
  store: StoreConfig | null;
  listeners: Listeners<SelectionEvents> | null;
}

export interface SelectionModel
  extends Omit<SelectionModelOptions, 'mode' | 'selected' | 'store' | 'listeners'>,
    SelectionInput,
    SelectionSync,
    Pick<StoreHolder, 'getStore' | 'setStore'> {
  store: Store;
}

const modes: Record<string, true> = { SINGLE: true, SIMPLE: true, MULTI: true };

/**
 * The selected records of a store. Each change of one record goes through `onSelectChange`, which asks listeners
 * first, then has the set changed, then has it shown and told.
 */
export class SelectionModel extends Evented {
  static {
    join(this, selectionInput, selectionSync);
    define(this, 'Dova.selection.Model', {
      alternateClassName: 'Dova.AbstractSelectionModel',
      alias: 'selection.abstract',
      mixins: { storeholder: StoreHolder, factoryable: Factoryable },
      factoryConfig: { defaultType: 'dataviewmodel' },
      $configPrefixed: false,
      $configStrict: false,
      // Binding the store looks at the selected records.
      config: { ordered: false, selected: {}, store: null },
      isSelectionModel: true,
      modes,
      toggleOnClick: true,
      pruneRemoved: true,
      ignoreRightMouseSelection: false,
      suspendChange: 0,
      refreshing: false,
      deselectingDuringSelect: false,
      changeCount: 0,
    });
  }

  declare readonly isSelectionModel: true;
  declare isRowModel?: boolean;
  declare isCellModel?: boolean;
  declare isSpreadsheetModel?: boolean;
  declare readonly modes: Record<string, true>;
  /** The mode as it was asked for; see `selectionMode` for the one in force. */
  declare mode?: SelectionModelOptions['mode'];
  declare selectionMode: SelectionMode;
  declare selected: SelectedSet;
  /** The record selected last, as long as it is selected. */
  declare lastSelected: Model | null | undefined;
  /** Where ranges begin. */
  declare selectionStart: Model | null | undefined;
  declare selectionStartIdx?: number | null;
  /** The view that the model works for, when it is one. */
  declare view?: AbstractView | null;
  /** All views that show the selection. */
  declare views?: AbstractView[];
  /** How many operations hold "selectionchange" back. */
  declare suspendChange: number;
  /** True while records are exchanged for those that the store has now: nothing to heed for owners of the set. */
  declare refreshing: boolean;
  /** True while records leave because another one is being selected. */
  declare deselectingDuringSelect: boolean;
  /** Grows with each record that comes or goes, and with each range that is asked for. */
  declare changeCount: number;

  constructor(options?: Partial<SelectionModelOptions>) {
    super(options);
  }

  override construct(config?: object): void {
    super.construct(config);
    this.setSelectionMode(this.mode);
    if (this.selectionMode !== 'SINGLE') {
      this.allowDeselect = true;
    }
  }

  applySelected(given: any): SelectedSet {
    if (given?.isBag || given?.isCollection || given?.isRows) {
      return given;
    }
    const config = { rootProperty: 'data', ...given };
    return this.ordered ? new Collection(config) : new Bag(config);
  }

  /** A view binds the store for the first time, though the model may have been given one before. */
  bindStore(store: any, initial?: boolean): this {
    return StoreHolder.prototype.bindStore.call(this, store, initial && !this.store);
  }

  /** Names of methods stand for those of the view's controller. */
  override resolveListenerScope(scope?: any): any {
    return (
      this.view?.resolveSatelliteListenerScope(this, scope) ?? Evented.prototype.resolveListenerScope(scope)
    );
  }

  // ---- Views

  bindComponent(_view: AbstractView | null): void {}

  /** Takes out the columns that it has given a grid, which gets another model. */
  removeColumns(): void {}

  /** Every view that shows the selection calls this before it renders. */
  beforeViewRender(view: AbstractView): void {
    if (!this.views?.includes(view)) {
      this.views = [...(this.views ?? []), view];
    }
  }

  /** A view has drawn the record's item anew. */
  onUpdate(_record: Model): void {}

  onEditorKey(_field: Field, _event: DovaEvent): void {}

  onHeaderClick(_headerCt: HeaderContainer, _column: Column, _event: DovaEvent): void {}

  /** Shows in the views whether a record is selected. */
  paint(_record: Model, _selected: boolean): void {}

  // ---- What is selected

  isSelected(record: Model | number | null | undefined): boolean {
    const found = isNumber(record) ? this.store?.getAt(record) : record;
    // Records of another load have the ids, though they are other objects.
    return !!found && !!this.selected?.containsKey(found.id);
  }

  hasSelection(): boolean {
    return this.getCount() > 0;
  }

  getCount(): number {
    return this.selected.getCount();
  }

  getSelection(): any[] {
    return this.selected.getRange();
  }

  getLastSelected(): any {
    return this.lastSelected;
  }

  /** The record where ranges begin, if the store still shows it. */
  getSelectionStart(): any {
    const { selectionStart, store } = this;
    const record = selectionStart && store ? store.getById(selectionStart.id) : selectionStart;
    return record && (!store || store.indexOf(record) >= 0) ? record : null;
  }

  setSelectionStart(record: Model | null | undefined): void {
    this.selectionStart = record;
  }

  getSelectionMode(): SelectionMode {
    return this.selectionMode;
  }

  setSelectionMode(mode?: string): void {
    const name = (mode ?? '').toUpperCase();
    this.selectionMode = (Object.hasOwn(this.modes, name) ? name : 'SINGLE') as SelectionMode;
  }

  isLocked(): boolean {
    return !!this.locked;
  }

  setLocked(locked: boolean): void {
    this.locked = !!locked;
  }

  // ---- Changing the selection

  select(records: Records, keepExisting?: boolean, suppressEvent?: boolean): void {
    this.doSelect(records, keepExisting, suppressEvent);
  }

  deselect(records: Records, suppressEvent?: boolean): void {
    this.doDeselect(records, suppressEvent);
  }

  /** Selects all records, of a store that loads them by pages those that are here. */
  selectAll(suppressEvent?: boolean): void {
    if (this.store) {
      this.doSelect(this.recordsBetween(0, this.store.getCount() - 1), true, suppressEvent);
    }
  }

  deselectAll(suppressEvent?: boolean): void {
    const { store } = this;
    const records = this.getSelection();
    if (!this.isUnheard('deselect', suppressEvent)) {
      const places = new Map<Model, number>(
        records.map((record) => [record, store ? store.indexOf(record) : -1]),
      );
      records.sort((a, b) => (places.get(a) as number) - (places.get(b) as number));
    }
    this.doDeselect(records, suppressEvent);
  }

  /** Empties the selection without telling anybody. */
  clearSelections(): void {
    const records = this.getSelection();
    this.selected.clear();
    this.lastSelected = null;
    this.selectionStart = null;
    for (const record of records) {
      this.paint(record, false);
    }
  }

  doSelect(records: Records, keepExisting?: boolean, suppressEvent?: boolean): void {
    const list = this.toRecords(records);
    if (this.locked || !list.length) {
      return;
    }
    if (this.selectionMode === 'SINGLE') {
      this.doSingleSelect(list[0] as Model, suppressEvent);
    } else {
      this.doMultiSelect(list, keepExisting, suppressEvent);
    }
  }

  doSingleSelect(record: Model, suppressEvent?: boolean): void {
    if (this.locked || this.isSelected(record)) {
      return;
    }
    this.change(suppressEvent, () =>
      this.onSelectChange(record, true, suppressEvent, () => {
        if (this.hasSelection() && this.deselectDuringSelect([record], suppressEvent)[0]) {
          return false;
        }
        this.take([record]);
        return undefined;
      }),
    );
  }

  doMultiSelect(records: Records, keepExisting?: boolean, suppressEvent?: boolean): void {
    const list = this.toRecords(records);
    if (this.locked) {
      return;
    }
    this.change(suppressEvent, () => {
      if (!keepExisting && this.hasSelection() && this.deselectDuringSelect(list, suppressEvent)[0]) {
        return;
      }
      const more = list.filter((record) => !this.isSelected(record));
      this.updateSet(more.length > 1, () => {
        this.changeEach(more, true, suppressEvent);
        if (!this.destroyed) {
          this.lastSelected = list.findLast((record) => this.isSelected(record)) ?? this.lastSelected;
        }
      });
    });
  }

  /** Takes records in or out. Answers how many it were: some may have been refused. */
  private changeEach(records: readonly Model[], selected: boolean, suppressEvent?: boolean): number {
    const commit = (changed: readonly Model[]) => {
      if (selected) {
        this.take(changed);
      } else {
        this.release(changed);
      }
    };
    if (this.isUnheard(selected ? 'select' : 'deselect', suppressEvent)) {
      commit(records);
      for (const record of records) {
        this.paint(record, selected);
      }
      return records.length;
    }
    const quiet: Model[] = [];
    let count = 0;
    for (const record of records) {
      this.onSelectChange(record, selected, suppressEvent, () => {
        count++;
        if (suppressEvent) {
          quiet.push(record);
        } else {
          commit([record]);
        }
      });
      if (this.destroyed) {
        return 0;
      }
    }
    commit(quiet);
    return count;
  }

  /** Whether nobody hears of single records, which can then change all at once. */
  private isUnheard(event: 'select' | 'deselect', suppressEvent?: boolean): boolean {
    return (
      this.onSelectChange === SelectionModel.prototype.onSelectChange &&
      (suppressEvent || ![`before${event}`, event].some((name) => isHeard(this, name)))
    );
  }

  /** Deselects all but some records. Answers whether somebody was against it, and how many have left. */
  deselectDuringSelect(toKeep: readonly Model[], suppressEvent?: boolean): [vetoed: boolean, count: number] {
    const kept = new Set(toKeep.map(({ id }) => String(id)));
    const leaving = this.getSelection().filter(({ id }) => !kept.has(String(id)));
    const before = this.deselectingDuringSelect;
    const list = this.isUnheard('deselect', suppressEvent) ? [leaving] : leaving;
    let count = 0;
    this.deselectingDuringSelect = true;
    this.suspendChanges();
    try {
      for (const records of list) {
        count += this.doDeselect(records, suppressEvent) ? [records].flat().length : 0;
        if (this.destroyed) {
          return [true, 0];
        }
      }
    } finally {
      this.resumeChanges();
      this.deselectingDuringSelect = before;
    }
    return [count < leaving.length, count];
  }

  /** Answers whether all of the records that were selected have left. */
  doDeselect(records: Records, suppressEvent?: boolean): boolean {
    const all = this.toRecords(records);
    if (this.locked || !this.store || (isNumber(records) && !all.length)) {
      return false;
    }
    const list = all.filter((record) => this.isSelected(record));
    let count = 0;
    this.change(suppressEvent, () =>
      this.updateSet(list.length > 1, () => {
        count = this.changeEach(list, false, suppressEvent);
      }),
    );
    return !this.destroyed && count === list.length;
  }

  /**
   * The way that every change of a single record takes. Without events listeners aren't asked or told. `commit`
   * changes the set; false from it, or from a listener asked before, ends the change.
   */
  onSelectChange(
    record: Model,
    selected: boolean,
    suppressEvent: boolean | undefined,
    commit: () => unknown,
  ): void {
    const event = selected ? 'select' : 'deselect';
    if (!suppressEvent && !this.fireChange(`before${event}`, record)) {
      return;
    }
    if (!this.destroyed && commit() !== false && !this.destroyed) {
      this.paint(record, selected);
      if (!suppressEvent) {
        this.fireChange(event, record);
      }
    }
  }

  /** Fires an event of a single record; false when a listener is against it. */
  fireChange(event: string, record: Model): boolean {
    return !this.hasListeners[event] || this.fireEvent(event, this, record);
  }

  // ---- Ranges

  /** Selects the records from one to another, given themselves or by their indexes. */
  selectRange(start: Model | number, end: Model | number, keepExisting?: boolean): void {
    if (this.locked) {
      return;
    }
    const [first, last] = this.normalizeRowRange(start, end);
    const range = this.withoutUnseen(this.recordsBetween(first, last));
    this.change(false, () => {
      if (!keepExisting) {
        const kept = new Set(range.map(({ id }) => String(id)));
        this.doDeselect(this.getSelection().filter(({ id }) => !kept.has(String(id))));
      }
      const more = range.filter((record) => !this.isSelected(record));
      if (!this.destroyed && more.length) {
        this.doMultiSelect(more, true);
      }
    });
  }

  deselectRange(start: Model | number, end: Model | number): void {
    if (!this.locked) {
      this.doDeselect(this.withoutUnseen(this.recordsBetween(...this.normalizeRowRange(start, end))));
    }
  }

  isRangeSelected(start: Model | number, end: Model | number): boolean {
    const [first, last] = this.normalizeRowRange(start, end);
    const records = this.recordsBetween(first, last);
    const seen = this.withoutUnseen(records);
    return last - first < records.length && !!seen.length && seen.every((record) => this.isSelected(record));
  }

  /** Leaves out the records of closed groups: nobody would see that they are about to be deleted, too. */
  private withoutUnseen(records: Model[]): Model[] {
    const source = this.view?.dataSource;
    return source?.isFeatureStore ? records.filter((record) => source.contains(record)) : records;
  }

  /** The indexes of a range, the lower first. A record that the store lacks makes it end at the other one. */
  normalizeRowRange(start: Model | number, end: Model | number): [first: number, last: number] {
    const { store } = this;
    const indexOf = (each: Model | number) =>
      isNumber(each) ? Math.max(0, Math.min(each, store.getCount() - 1)) : store.indexOfId(each?.id);
    const places = [indexOf(start), indexOf(end)].filter((index) => index >= 0);
    return places.length ? [Math.min(...places), Math.max(...places)] : [0, -1];
  }

  /** The records from one index to another that are here: asking for more would load every page in between. */
  recordsBetween(first: number, last: number): Model[] {
    const { store } = this;
    if (!store?.isBufferedStore) {
      return store && first <= last ? store.getRange(first, last) : [];
    }
    const records: Model[] = [];
    store.each((record: Model, index: number) => {
      if (index >= first && index <= last) {
        records.push(record);
      }
    });
    return records;
  }

  // ---- Telling of changes

  suspendChanges(): void {
    this.suspendChange++;
  }

  resumeChanges(): void {
    this.suspendChange = Math.max(0, this.suspendChange - 1);
  }

  maybeFireSelectionChange(changed: boolean): void {
    if (changed && !this.suspendChange && this.hasListeners.selectionchange) {
      this.fireEvent('selectionchange', this, this.getSelection());
    }
  }

  /** Runs an operation, which is followed by one "selectionchange" if it has changed anything. */
  private change(suppressEvent: boolean | undefined, operation: () => void): void {
    const before = this.changeCount;
    this.suspendChanges();
    try {
      operation();
    } finally {
      this.resumeChanges();
    }
    if (!this.destroyed) {
      this.maybeFireSelectionChange(!suppressEvent && this.changeCount !== before);
    }
  }

  /** Lets owners of the set hear of several changes once. */
  protected updateSet(together: boolean, operation: () => void): void {
    const { selected } = this;
    if (!together) {
      operation();
      return;
    }
    selected.beginUpdate();
    try {
      operation();
    } finally {
      if (!selected.destroyed) {
        selected.endUpdate();
      }
    }
  }

  private toRecords(given: Records): Model[] {
    if (isNumber(given)) {
      const record = this.store?.getAt(given);
      return record ? [record] : [];
    }
    return isArray(given) ? given.slice() : given ? [given as Model] : [];
  }

  private take(records: readonly Model[]): void {
    if (records.length) {
      this.releasePassed();
      if (!this.hasSelection()) {
        this.setSelectionStart(records[0]);
      }
      // Before the set changes, since its owner may ask for it at once.
      this.lastSelected = records.at(-1);
      this.selected.add(records as Model[]);
      this.changeCount += records.length;
    }
  }

  protected release(records: readonly Model[]): void {
    if (!records.length) {
      return;
    }
    const [first] = records;
    const ids = records.length > 1 ? new Set(records.map(({ id }) => String(id))) : null;
    const leaves = (record?: Model | null) =>
      !!record && (ids ? ids.has(String(record.id)) : String(record.id) === String(first?.id));
    if (leaves(this.lastSelected)) {
      this.lastSelected = this.getHeldRecords().findLast((record) => !leaves(record)) ?? null;
    }
    if (leaves(this.selectionStart)) {
      this.setSelectionStart(null);
    }
    // The objects in the set, which may be of an earlier load.
    this.selected.remove(records.map((record) => this.getHeld(record)));
    this.changeCount += records.length;
  }

  override destroy(): void {
    if (this.destroyed) {
      return;
    }
    const { selected } = this;
    this.bindStore(null);
    super.destroy();
    // The set may be the value of a field, which isn't to be emptied by this.
    selected?.clearListeners?.();
    selected?.destroy();
  }
}
