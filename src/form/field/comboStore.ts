import { getTeller, tellEntry } from '../../core/app/entry';
import { Config } from '../../core/class/Config';
import { Collection } from '../../core/collection/Collection';
import type { Filter } from '../../core/collection/Filter';
import { FilterCollection } from '../../core/collection/FilterCollection';
import { emptyFn, isArray, toList } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import { StoreHolder } from '../../core/StoreHolder';
import type { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';
import { DataViewModel } from '../../selection/DataViewModel';
import type { ComboBox, ComboBoxOptions } from './ComboBox';
import type { QueryPlan } from './comboQueries';
import { allOf, asTyped, findByKey, findByTyping, findByValue, hasData, holdsPart } from './recordIndex';

export type ComboStore = typeof comboStore;

type StoreGiven = ComboBoxOptions['store'];

/** Where the records come from, and what becomes of the value while they come and go. */
export const comboStore = {
  // ---- Binding

  /** Binds another store. What people are typing goes on filtering it, unless that is to stay away. */
  bindStore(this: ComboBox, given: StoreGiven, keepFilterAway?: boolean, initial?: boolean): ComboBox {
    const { queryFilter, store: old, valueField } = this;
    const wasTyped = !initial && this.isTyped();
    StoreHolder.prototype.bindStore.call(this, given, initial);
    const { store } = this;
    if (!store || store === old || this.destroyed) {
      return this;
    }
    if (queryFilter && !keepFilterAway) {
      this.addQueryFilter(queryFilter);
    }
    if (!initial && !store.isEmptyStore && !wasTyped) {
      const { parts } = this;
      const isRenamed = valueField !== this.valueField && parts.some((part) => part?.isModel);
      this.stand(isRenamed ? parts.map((part) => (part?.isModel ? part.get(valueField) : part)) : parts);
      if (isRenamed && hasData(store)) {
        this.lookup = { ...this.lookup, hasLeft: true };
      }
      if (getTeller() && !hasData(store)) {
        this.enteredLoad = store;
      }
      this.checkValueOnChange();
    }
    return this;
  },

  setStore(this: ComboBox, store: StoreGiven): ComboBox {
    return this.bindStore(store ?? 'dova-empty-store');
  },

  getStoreListeners(this: ComboBox, store: Store): object | undefined {
    return store.isEmptyStore
      ? undefined
      : {
          beforeload: this.onBeforeLoad,
          datachanged: this.onDataChanged,
          load: this.onLoad,
          exception: this.onException,
          update: this.onStoreUpdate,
          remove: this.checkValueOnChange,
          clear: this.onStoreClear,
          ...(store.getRemoteFilter() ? {} : { filterchange: this.checkValueOnChange }),
        };
  },

  onBindStore(this: ComboBox, store: Store, old?: Store | null): void {
    const { picker, multiSelect } = this;
    this.nameFields(store);
    this.valueCollection = new Collection<Model>({
      rootProperty: 'data',
      extraKeys: {
        byInternalId: { property: 'internalId', rootProperty: false },
        byValue: { property: this.valueField, unique: true },
      },
      listeners: {
        beginupdate: this.onValueCollectionBeginUpdate,
        endupdate: this.onValueCollectionEndUpdate,
        scope: this,
      },
    }) as ComboBox['valueCollection'];
    this.pickerSelectionModel = new DataViewModel({
      mode: multiSelect ? 'SIMPLE' : 'SINGLE',
      ordered: true,
      deselectOnContainerClick: false,
      enableInitialSelection: false,
      pruneRemoved: false,
      selected: this.valueCollection,
      listeners: { lastselectedchanged: this.updateBindSelection, scope: this } as object,
    });
    // The field itself sees to an emptied list.
    this.pickerSelectionModel.onStoreClear = emptyFn;
    this.pickerSelectionModel.setStore(store);
    if (!old) {
      this.resetToDefault();
    }
    this.syncFilters(true);
    if (picker) {
      this.listenToSelection();
      picker.setSelectionModel(this.pickerSelectionModel);
      picker.bindStore(this.getPickerStore());
    }
  },

  /** Records made of arrays have fields of their own, which count as long as such a store is bound. */
  nameFields(this: ComboBox, store: Store): void {
    const { givenFields } = this;
    if (givenFields && this.valueField === 'field1') {
      Object.assign(this, givenFields);
    }
    this.givenFields = null;
    if (store.autoCreated) {
      this.queryMode = 'local';
    }
    // An empty array stands for records that are still to come.
    if (store.autoCreated && (store.getCount() || this.displayField === 'text')) {
      const { displayField, valueField } = this;
      this.givenFields = { displayField, valueField };
      this.valueField = 'field1';
      this.displayField = store.expanded ? 'field1' : 'field2';
    }
    this.valueField ??= this.displayField;
    this.updateDisplayField(this.displayField);
  },

  resetToDefault(): void {},

  onUnbindStore(this: ComboBox, store: Store): void {
    const { picker, pickerSelectionModel } = this;
    if (!store.destroyed) {
      this.clearLocalFilter();
      for (const filter of this.findOwnFilters(store)) {
        store.removeFilter(filter, true);
      }
    }
    this.queryFilter = null;
    this.lastQuery = null;
    this.runningQuery = null;
    for (const entry of this.lateEntries) {
      if (this.destroying && !store.destroyed && entry.isAwaited()) {
        // The answer goes to the record, which is saved then.
        this.beforeBindMove('value');
        store.keepProxy();
      } else {
        entry.release();
      }
    }
    if (picker && !picker.destroyed) {
      picker.bindStore(null);
    }
    // With its set, the value's records.
    pickerSelectionModel.destroy();
  },

  // ---- Filters of the field's own

  getFilters(this: ComboBox, create = true): FilterCollection | null {
    const { getter, names } = Config.get('filters');
    if (!getter.call(this) && create) {
      (this as any)[names.set](new FilterCollection({ filterRoot: 'data' }));
    }
    return getter.call(this) as FilterCollection | null;
  },

  applyFilters(this: ComboBox, given: any, held?: FilterCollection | null): FilterCollection | null {
    if (!given || given.isFilterCollection) {
      return given;
    }
    const filters = held ?? new FilterCollection({ filterRoot: 'data' });
    filters.splice(0, filters.items.slice(), toList(given));
    return filters;
  },

  updateFilters(this: ComboBox, filters: FilterCollection | null): void {
    this.filterListener?.destroy();
    this.filterListener = filters?.on({
      endupdate: () => this.syncFilters(),
      destroyable: true,
    }) as ListenerHandle | undefined;
    this.syncFilters();
  },

  findOwnFilters(this: ComboBox, store: Store): (Filter & { ownerId?: string })[] {
    return store.getFilters().items.filter(({ ownerId }: any) => ownerId === this.id);
  },

  /** Brings the store's filters in line. A store that filters on its server loads anew, unless it hasn't loaded yet. */
  syncFilters(this: ComboBox, isBinding?: boolean): void {
    const { store } = this;
    const filters: (Filter & { ownerId?: string })[] = this.getFilters(false)?.items ?? [];
    const wasFiltered = this.filtered;
    this.filtered = filters.length > 0;
    if (!store || store.isEmptyStore || !(wasFiltered || this.filtered)) {
      return;
    }
    for (const filter of filters) {
      filter.ownerId = this.id;
    }
    if (isBinding && !store.isLoaded() && !store.isLoading()) {
      store.addFilter(filters, true);
    } else {
      const gone = this.findOwnFilters(store).filter((filter) => !filters.includes(filter));
      store.getFilters().splice(0, gone, filters);
    }
  },

  // ---- Changes of the store

  /** What people enter in one field may have the choices of another loaded anew. */
  onBeforeLoad(this: ComboBox, store: Store, operation: { queryPlan?: QueryPlan }): void {
    if (this.enteredLoad !== store) {
      this.enteredLoad = getTeller() ? operation : null;
    }
    if (operation.queryPlan && !holdsPart(store)) {
      // The search takes them out of the store, but other records may have their values.
      this.knownRecords = store.getRange();
    }
  },

  /** Searching and turning pages only bring what the value stands for. Any other load can rule it out. */
  onLoad(
    this: ComboBox,
    store: Store,
    _records: Model[] | null,
    successful: boolean,
    operation?: { queryPlan?: QueryPlan },
  ): void {
    const { enteredLoad } = this;
    const plan = operation?.queryPlan;
    const isEntered = !!enteredLoad && (enteredLoad === operation || enteredLoad === store);
    this.enteredLoad = null;
    const isQuery = !!plan && !plan.isOver;
    // Nothing is taken from people while they type.
    if (successful && !this.isTyped()) {
      this.findParts();
      if (!isQuery) {
        tellEntry(isEntered ? this : null, () => this.checkValueOnChange());
      }
      this.lookUpParts();
    }
    if (successful && !isQuery && this.isExpanded && !this.isTyping()) {
      this.keepHighlight();
    }
  },

  /**
   * A value that must be in the store is none without its record. It stays for whoever is bound to it, unless people
   * have ruled it out by what they have entered elsewhere, such as another country for a town.
   */
  checkValueOnChange(
    this: ComboBox,
    _store?: Store,
    removed?: unknown,
    _index?: number,
    isMove?: boolean,
  ): void {
    const { store, forceSelection, multiSelect, changingFilters, queryMode, hasFocus } = this;
    const isFree = !forceSelection || multiSelect || this.destroying || this.isTyped();
    if (isFree || changingFilters || isMove || (queryMode !== 'local' && hasFocus)) {
      return;
    }
    if (this.parts.some((part) => part && !part.isModel)) {
      this.findParts();
    }
    const [part] = this.parts;
    const canTell = (hasData(store) && !holdsPart(store)) || (isArray(removed) && removed.includes(part));
    if (!canTell || (part?.isModel ? this.isInStore(part) : !this.lookup?.hasLeft)) {
      return;
    }
    if (getTeller()) {
      this.settle([]);
    } else if (part.isModel) {
      const value = this.toValue(part);
      this.parts = [value];
      this.lookup = { unknown: new Set([String(value)]), hasLeft: true };
      this.selectQuietly(toList(this.getValueNotFoundRecord()));
    }
  },

  /** Whether the store has a record, and hides it at most because somebody is searching. */
  isInStore(this: ComboBox, record: Model): boolean {
    const { store } = this;
    const isOffered = () =>
      store.getRemoteFilter() ||
      store.getFilters().items.every((filter: any) => filter.isQuery || filter.filter(record));
    return store.contains(record) || (store.getById(record.id) === record && isOffered());
  },

  onStoreUpdate(this: ComboBox, _store: Store, record: Model): void {
    if (this.valueCollection.contains(record) && !this.isTyped()) {
      this.updateValue();
    }
  },

  /** An emptied list is no news for the value, unless people have ruled that out by what they have entered elsewhere. */
  onStoreClear(this: ComboBox): void {
    if (getTeller() && !this.isEntering() && this.valueCollection.length) {
      this.settle([]);
    }
  },

  /** The store may have other objects for the records, maybe with other texts. */
  onDataChanged(this: ComboBox): void {
    if (this.grow && this.growToLongestValue) {
      this.autoSize();
    }
    const mayFollow = !this.isTyped();
    if (mayFollow && this.parts.some((part) => (this.findRecordFor(part) ?? part) !== part)) {
      this.findParts();
    }
    if (mayFollow && getTeller()) {
      this.checkValueOnChange();
    }
  },

  /** The next query asks again. */
  onException(
    this: ComboBox,
    _proxy: unknown,
    _response: unknown,
    operation?: { queryPlan?: QueryPlan },
  ): void {
    const plan = operation?.queryPlan;
    if (!plan || plan === this.runningQuery) {
      this.lastQuery = null;
      this.collapse();
    }
  },

  // ---- Lookups

  /** The record whose field has exactly that value, or false. */
  findRecord(this: ComboBox, field: string, value: any): Model | false {
    return findByValue(this.store, field, value) ?? false;
  },

  findRecordByValue(this: ComboBox, value: any): Model | false {
    return findByKey(this.store, this.valueField, value) ?? false;
  },

  findRecordByDisplay(this: ComboBox, text: unknown): Model | false {
    return this.findRecord(this.displayField, text);
  },

  /**
   * The record that people mean by a text. Where only records count, it needn't be typed to the letter. One that the list
   * doesn't offer can't be meant.
   */
  findRecordByTyping(this: ComboBox, text: string): Model | false {
    const { store, displayField, forceSelection, caseSensitive } = this;
    const record =
      this.findRecordByDisplay(text) ||
      (forceSelection && !caseSensitive && findByTyping(store, displayField, text));
    return !record || this.isInStore(record)
      ? record || false
      : (this.findAmong(
          allOf(store)
            .getRange()
            .filter((each: Model) => this.isInStore(each)),
          text,
        ) ?? false);
  },

  /** The same among records that aren't in the store. */
  findAmong(this: ComboBox, records: Model[], text: string): Model | undefined {
    const { displayField, forceSelection, caseSensitive } = this;
    const textOf = (record: Model) => String(record.get(displayField) ?? '');
    const isMeant = (record: Model) => asTyped(textOf(record)) === asTyped(text);
    const isLoose = forceSelection && !caseSensitive;
    return records.find((record) => textOf(record) === text) ?? (isLoose ? records.find(isMeant) : undefined);
  },
};
