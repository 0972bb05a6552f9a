import { define } from '../../core/class/define';
import { checkOptions } from '../../core/class/optionCheck';
import type { Filter } from '../../core/collection/Filter';
import { FilterCollection } from '../../core/collection/FilterCollection';
import type { Sorter } from '../../core/collection/Sorter';
import { SorterCollection } from '../../core/collection/SorterCollection';
import { isDevelopment } from '../../core/development';
import { Evented } from '../../core/Evented';
import { isString, toList } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import type { FilterConfig, SorterConfig, StoreEvents } from '../types';
import { StoreManager } from './StoreManager';

export interface StoreOptions {
  /** The id under which the store manager finds the store. */
  storeId: string | null;
  /** Whether the store ends with the component that is bound to it. */
  autoDestroy: boolean;
  /** Whether the server sorts and groups. */
  remoteSort: boolean;
  /** Whether the server filters. */
  remoteFilter: boolean;
  /** Fields to sort by, the first counts most. */
  sorters: SorterConfig | readonly SorterConfig[] | null;
  /** What records must meet to be shown. */
  filters: FilterConfig | readonly FilterConfig[] | null;
  listeners: Listeners<StoreEvents> | null;
}

export interface AbstractStore extends Omit<StoreOptions, 'listeners' | 'sorters' | 'filters'> {
  getStoreId(): string | null;
  getAutoDestroy(): boolean;
  getRemoteSort(): boolean;
  getRemoteFilter(): boolean;
  setRemoteSort(remote: boolean): this;
  setRemoteFilter(remote: boolean): this;
  getSorters(): SorterCollection;
  setSorters(sorters: StoreOptions['sorters']): this;
  getFilters(): FilterCollection;
  setFilters(filters: StoreOptions['filters']): this;
}

export interface StoreState {
  sorters?: Record<string, unknown>[];
  grouper?: Record<string, unknown> | null;
  filters?: Record<string, unknown>[];
}

/** What all stores share: an id, sorters and filters, batches of updates, and saved state. */
export class AbstractStore extends Evented {
  static {
    define(this, 'Dova.data.AbstractStore', {
      $configPrefixed: false,
      isStore: true,
      updating: 0,
      suppressNextFilter: false,
      statefulFilters: false,
      saveStatefulFilters: false,
      config: {
        storeId: null,
        autoDestroy: false,
        remoteSort: false,
        remoteFilter: false,
        sorters: { $value: [], lazy: true },
        filters: { $value: [], lazy: true },
      },
    });
  }

  declare readonly isStore: true;
  declare isEmptyStore?: boolean;
  declare isBufferedStore?: boolean;
  declare isTreeStore?: boolean;
  /** How many batches of updates are open. */
  declare updating: number;
  /** While true, a change of the filters hides and shows nothing. */
  declare suppressNextFilter: boolean;
  /** Whether `getState` includes all filters, not only those that are stateful themselves. */
  declare statefulFilters: boolean;
  /** Whether saved state has decided on the filters: columns leave out those that they begin with. */
  declare saveStatefulFilters: boolean;
  /** Set while a grid is bound, which saves the store's state with its own. */
  declare trackStateChanges?: boolean;
  declare protected isQuietFilter?: boolean;
  declare protected isRestoring?: boolean;
  declare private filterGeneration?: number;
  declare private observers?: Record<string, any>[];

  override construct({ listeners, ...config }: any = {}): void {
    // First of all, so that they hear what the other options cause.
    if (listeners) {
      this.listeners = listeners;
    }
    this.initListeners();
    for (const name of ['sorters', 'filters']) {
      if (config[name] === null) {
        // There is always a collection.
        config[name] = [];
      }
    }
    super.construct(config);
    if (isDevelopment) {
      checkOptions(this.self, config, `The store ${config.storeId ?? this.$className}`);
    }
  }

  updateStoreId(id: string | null, old: string | null): void {
    if (old) {
      StoreManager.unregister(this, old);
    }
    if (id) {
      StoreManager.register(this);
    }
  }

  // ---- Sorters and filters

  applySorters(given: any, held?: SorterCollection): SorterCollection | undefined {
    if (held) {
      held.splice(0, held.items.slice(), toList(given));
      return undefined;
    }
    const sorters = new SorterCollection({ sorterRoot: 'data' });
    sorters.add(toList(given));
    sorters.on('endupdate', () => this.onSorterEndUpdate());
    return sorters;
  }

  applyFilters(given: any, held?: FilterCollection): FilterCollection | undefined {
    if (held) {
      held.splice(0, held.items.slice(), toList(given));
      return undefined;
    }
    const filters = new FilterCollection({ filterRoot: 'data' });
    filters.add(toList(given));
    filters.on({
      beginupdate: () => {
        this.filterGeneration = filters.generation;
      },
      endupdate: () => {
        // An update may end without a change; whoever changes a filter's value in place only tells of the end.
        const before = this.filterGeneration;
        this.filterGeneration = undefined;
        if (before !== filters.generation) {
          this.onFilterEndUpdate(filters);
        }
      },
    });
    return filters;
  }

  /** The sorters have changed. */
  onSorterEndUpdate(): void {}

  /** The filters have changed. */
  onFilterEndUpdate(_filters: FilterCollection): void {}

  /**
   * Sorts by a field or a sorter, in place of the present sorters or (mode "multi") ahead of them. Without a
   * direction, one that the store sorts by already is turned round. Without arguments it sorts anew.
   */
  sort(sorter?: StoreOptions['sorters'], direction?: string | null, mode?: string | false): this {
    if (sorter) {
      this.getSorters().addSort(sorter, direction, mode);
    } else {
      this.onSorterEndUpdate();
    }
    return this;
  }

  isFiltered(): boolean {
    return this.getFilters().length > 0;
  }

  /** Adds filters, or one by a field and its value, or applies those there are once more. */
  filter(filters?: StoreOptions['filters'] | string, value?: unknown): this {
    if (filters) {
      this.getFilters().add(isString(filters) ? { property: filters, value } : filters);
    } else {
      this.onFilterEndUpdate(this.getFilters());
    }
    return this;
  }

  /** Filters by a function, which takes the place of the one that was given before. */
  filterBy(filterFn: (record: any) => unknown, scope?: object): this {
    return this.filter({ id: 'filterBy', filterFn, scope: scope ?? this });
  }

  /** Adds filters. When quiet, a remote store doesn't load for it, and "filterchange" isn't fired. */
  addFilter(filters: StoreOptions['filters'], quiet?: boolean): this {
    return this.changeFilters(quiet, (held) => held.add(filters));
  }

  /** Removes a filter, given itself or by its id. See `addFilter` for `quiet`. */
  removeFilter(filter: Filter | string, quiet?: boolean): this {
    return this.changeFilters(quiet, (held) =>
      isString(filter) ? held.removeByKey(filter) : held.remove(filter),
    );
  }

  clearFilter(quiet?: boolean): this {
    return this.changeFilters(quiet, (held) => held.removeAll());
  }

  private changeFilters(quiet: boolean | undefined, change: (filters: FilterCollection) => void): this {
    const before = this.isQuietFilter;
    this.isQuietFilter = !!quiet;
    try {
      change(this.getFilters());
    } finally {
      this.isQuietFilter = before;
    }
    return this;
  }

  // ---- Updates

  /** Opens a batch of changes, during which views hold back. Each needs its `endUpdate`. */
  beginUpdate(): void {
    if (!this.updating++) {
      this.fireEvent('beginupdate', this);
    }
  }

  endUpdate(): void {
    if (this.updating && !--this.updating) {
      this.fireEvent('endupdate', this);
    }
  }

  /** Runs a function as one batch of changes. */
  batch<T>(change: () => T): T {
    this.beginUpdate();
    try {
      return change();
    } finally {
      if (!this.destroyed) {
        this.endUpdate();
      }
    }
  }

  addObserver(observer: object): void {
    this.observers = [...(this.observers ?? []), observer];
  }

  removeObserver(observer: object): void {
    this.observers = this.observers?.filter((each) => each !== observer);
  }

  /** Calls `onStore` + name on every observer that has it, with the store and the arguments. */
  callObservers(name: string, args: readonly unknown[] = []): void {
    for (const observer of this.observers ?? []) {
      observer[`onStore${name}`]?.(this, ...args);
    }
  }

  // ---- State

  /** What a grid saves of the store. Empty lists count too: what the store began with was taken away. */
  getState(): StoreState {
    const filters = this.getFilters().items.filter((filter) => this.keepsFilter(filter));
    return {
      sorters: this.getSorters().items.map((sorter) => sorter.getState()),
      grouper: this.getGrouper()?.getState() ?? null,
      filters: filters.map((filter) => filter.getState()),
    };
  }

  private keepsFilter({ stateful }: Filter): boolean {
    return this.statefulFilters || stateful;
  }

  applyState(state: StoreState | null): void {
    this.isRestoring = true;
    try {
      this.restore(state ?? {});
    } finally {
      this.isRestoring = false;
    }
  }

  private restore(state: StoreState): void {
    const { sorters, grouper, filters } = state;
    if (sorters) {
      const held = this.getSorters();
      // A sorter that compares by a function can't be saved, so its state only finds it and gives the direction.
      // Columns have put their own sorters in place of those saved.
      const known = (entry: any) =>
        entry.isSorter ? entry : (held.get(entry.id)?.setDirection(entry.direction) ?? entry);
      this.setSorters(
        sorters.filter((entry: any) => entry.isSorter || entry.property || held.get(entry.id)).map(known),
      );
    }
    if (grouper || (grouper === null && this.getGrouper())) {
      this.group(grouper);
    }
    if (filters) {
      this.saveStatefulFilters = true;
      // Those of the application itself were never saved.
      const others = this.getFilters().items.filter((filter) => !this.keepsFilter(filter));
      this.setFilters([...others, ...filters]);
    }
  }

  /** Stores that group override these. */
  getGrouper(): Sorter | null {
    return null;
  }

  group(_grouper: unknown, _direction?: string): void {}

  override destroy(): void {
    if (this.destroyed) {
      return;
    }
    this.fireEvent('destroy', this);
    StoreManager.unregister(this);
    this.getSorters().destroy();
    this.getFilters().destroy();
    super.destroy();
  }
}
