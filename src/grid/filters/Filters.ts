import type { Component } from '../../component/Component';
import { Plugin } from '../../component/Plugin';
import { define } from '../../core/class/define';
import { Factory } from '../../core/class/Factory';
import type { Filter } from '../../core/collection/Filter';
import type { FilterCollection } from '../../core/collection/FilterCollection';
import type { RunDetails } from '../../core/collection/types';
import type { ListenerHandle } from '../../core/Observable';
import { StoreHolder } from '../../core/StoreHolder';
import type { Store } from '../../data/store/Store';
import type { Menu } from '../../menu/Menu';
import type { Column } from '../column/Column';
import type { HeaderContainer } from '../header/HeaderContainer';
import type { TablePanel } from '../panel/TablePanel';
import { ColumnFilter, type ColumnFilterConfig, type FilterMenuItem } from './ColumnFilter';
import './BooleanFilter';
import './DateFilter';
import './ListFilter';
import './NumberFilter';
import './StringFilter';

export interface FiltersOptions {
  id: string;
  /** The types of filters for the types of fields. */
  defaultFilterTypes: Record<string, string>;
  /** Marks the header of a column while its filter is on. */
  filterCls: string;
  menuFilterText: string;
  /** False leaves the filters out of the headers' menu. */
  showMenu: boolean;
}

export type AddedFilter = Exclude<ColumnFilterConfig, string> & { dataIndex: string };

export interface Filters extends Omit<FiltersOptions, 'id'> {
  bindStore(store: Store | null, initial?: boolean): this;
  getStore(): Store;
}

/** The filter of a column, once it is made from the options there. */
function filterOf(column?: Column | null): ColumnFilter | null {
  const filter = column?.filter as ColumnFilter | undefined;
  return filter?.isGridFilter ? filter : null;
}

/** Filters a grid by its columns, from the menu of their headers. */
export class Filters extends Plugin {
  static {
    define(this, 'Dova.grid.filters.Filters', {
      alias: 'plugin.gridfilters',
      mixins: { storeholder: StoreHolder },
      id: 'gridfilters',
      defaultFilterTypes: {
        bool: 'boolean',
        boolean: 'boolean',
        date: 'date',
        float: 'number',
        int: 'number',
        integer: 'number',
        number: 'number',
      },
      filterCls: 'w-grid-filters-filtered-column',
      menuFilterText: 'Filters',
      showMenu: true,
    });
  }

  declare grid: TablePanel;
  declare store: Store;
  /** Whether the grid has locked columns. */
  declare isLocked: boolean;
  /** The item of each menu of headers, by the id of its panel. */
  declare filterMenuItem: Record<string, FilterMenuItem>;
  /** The item of the menu that was shown last. */
  declare activeFilterMenuItem?: FilterMenuItem;
  /** The line above the item made last. */
  declare sep?: Component;
  declare headerCtListeners: ListenerHandle;
  declare gridListeners: ListenerHandle;
  /** While true, columns are filtered by what was saved, not by what they begin with. */
  declare isRestored: boolean;
  declare private filterListeners: ListenerHandle | null;
  /** What columns that are being exchanged were filtered by. */
  declare private leftFilters: Filter[];

  constructor(options?: Partial<FiltersOptions>) {
    super(options);
  }

  override init(grid: TablePanel & { filters?: Filters }): void {
    this.grid = grid;
    this.isLocked = !!grid.normalGrid;
    this.filterMenuItem = {};
    this.leftFilters = [];
    grid.filters = this;
    grid.clearFilters = () => this.clearFilters();
    this.headerCtListeners = grid.headerCt.on({
      add: this.onAdd,
      menucreate: this.onMenuCreate,
      scope: this,
      destroyable: true,
    });
    this.gridListeners = grid.on({ reconfigure: this.onReconfigure, scope: this, destroyable: true });
    this.bindStore(grid.store);
    this.isRestored =
      !!grid.stateful && !!(grid.waitingStoreState?.filters || grid.store.saveStatefulFilters);
    this.initColumns();
    this.isRestored = false;
    this.dropLeftFilters();
  }

  isStateful(): boolean {
    return !!this.grid.stateful;
  }

  onBindStore(store: Store): void {
    this.filterListeners = store
      .getFilters()
      .on({ add: this.onFilterAdd, remove: this.onFilterRemove, scope: this, destroyable: true });
  }

  onUnbindStore(store: Store): void {
    if (!store.destroyed) {
      this.filterListeners?.destroy();
    }
    this.filterListeners = null;
  }

  // ---- Columns

  getHeaders(): Column[] {
    return this.grid.getColumnManager().getColumns();
  }

  private getColumnFilters(): ColumnFilter[] {
    return this.getHeaders().flatMap((column) => filterOf(column) ?? []);
  }

  /** Makes changes to the filters of the store, which filters once afterwards. */
  private changeFilters(change: () => void): void {
    const filters: FilterCollection = this.grid.store.getFilters();
    filters.beginUpdate();
    try {
      change();
    } finally {
      filters.endUpdate();
    }
  }

  initColumns(): void {
    const columns = this.getHeaders().filter((column) => column.filter && !filterOf(column));
    if (columns.length) {
      this.changeFilters(() => {
        for (const column of columns) {
          this.createColumnFilter(column);
        }
      });
    }
  }

  createColumnFilter(column: Column): void {
    const { filter, dataIndex } = column;
    const given = typeof filter === 'string' ? { type: filter } : typeof filter === 'object' ? filter : {};
    const config: Record<string, any> = { ...given, column, grid: this.grid, owner: this };
    if (!config.type) {
      const field = dataIndex && this.grid.store.model?.getField(dataIndex);
      config.type = (field && this.defaultFilterTypes[field.type]) || column.defaultFilterType || 'string';
    }
    column.filter = Factory.gridFilter?.(config);
    if (!column.menuDisabled) {
      column.requiresMenu = true;
    }
  }

  onAdd(_headerCt: HeaderContainer, column: Column): void {
    if (column.filter && !filterOf(column)) {
      this.createColumnFilter(column);
    }
  }

  /** Nobody could switch off what a column has left behind. One that takes its place may go on with it, though. */
  onColumnDestroy(filter: ColumnFilter): void {
    const { grid } = this;
    this.leftFilters.push(...filter.getOwnFilters());
    filter.destroy();
    if (!grid.reconfiguring && !grid.destroying && !grid.destroyed) {
      this.dropLeftFilters();
    }
  }

  private dropLeftFilters(): void {
    const used = this.getColumnFilters().flatMap((filter) => filter.getOwnFilters());
    const { stateful, store } = this.grid;
    const filters: FilterCollection = store.getFilters();
    const isOfColumn = (filter: Filter) => filter.getId().startsWith(ColumnFilter.prototype.filterIdPrefix);
    // What was saved may be about columns that are no more.
    const saved = stateful && store.saveStatefulFilters ? filters.items.filter(isOfColumn) : [];
    const left = [...this.leftFilters, ...saved].filter(
      (filter) => filters.contains(filter) && !used.includes(filter),
    );
    this.leftFilters = [];
    if (left.length) {
      filters.remove(left);
    }
  }

  // ---- The menu of the headers

  onMenuCreate(_headerCt: HeaderContainer, menu: Menu): void {
    menu.on('beforeshow', this.onMenuBeforeShow, this);
  }

  onMenuBeforeShow(menu: any): void {
    if (!this.showMenu) {
      return;
    }
    const panel = menu.activeHeader.up('tablepanel');
    let item = this.filterMenuItem[panel.id];
    if (!item || item.destroyed) {
      item = this.createMenuItem(menu);
      this.filterMenuItem[panel.id] = item;
    }
    this.activeFilterMenuItem = item;
    const filter = this.getMenuFilter(panel.headerCt);
    filter?.showMenu(item);
    item.setVisible(!!filter);
    menu.child('#filtersSeparator')?.setVisible(!!filter);
  }

  private createMenuItem(menu: any): FilterMenuItem {
    if (menu.items.getCount()) {
      this.sep = menu.add({ wtype: 'menuseparator', itemId: 'filtersSeparator' });
    }
    return menu.add({
      wtype: 'menucheckitem',
      itemId: 'filters',
      text: this.menuFilterText,
      checked: false,
      listeners: { checkchange: this.onCheckChange, scope: this },
    });
  }

  /** The filter of the column whose menu is open. */
  getMenuFilter(headerCt: HeaderContainer): ColumnFilter | null {
    return filterOf(headerCt.getMenu().activeHeader);
  }

  onCheckChange(item: any, checked: boolean): void {
    filterOf(item.ownerCt.activeHeader)?.setActive(checked);
  }

  // ---- Changes by code

  /** Filters by columns in place of what they are filtered by now. */
  addFilter(given: AddedFilter | readonly AddedFilter[]): void {
    const configs = (Array.isArray(given) ? given : [given]) as readonly AddedFilter[];
    this.changeFilters(() => {
      for (const config of configs) {
        const column = this.grid.getColumnManager().getHeaderByDataIndex(config.dataIndex);
        if (column) {
          const former = filterOf(column);
          former?.setActive(false);
          former?.destroy();
          column.filter = config;
        }
      }
      this.initColumns();
    });
  }

  addFilters(given?: AddedFilter | readonly AddedFilter[] | null): void {
    if (given) {
      this.addFilter(given);
    }
  }

  clearFilters(): void {
    this.changeFilters(() => {
      for (const filter of this.getColumnFilters()) {
        filter.setActive(false);
      }
    });
  }

  /** State that is applied later on brings filters of its own. */
  onFilterAdd(_filters: FilterCollection, { items }: RunDetails<Filter>): void {
    this.adoptFilters(items);
  }

  private adoptFilters(filters: readonly Filter[], except: readonly ColumnFilter[] = []): void {
    for (const filter of this.getColumnFilters()) {
      for (const added of except.includes(filter) ? [] : filters) {
        if (!filter.getOwnFilters().includes(added)) {
          filter.adopt(added);
        }
      }
    }
  }

  /** Columns hear when others remove their filters. */
  onFilterRemove(_filters: FilterCollection, { items }: RunDetails<Filter>): void {
    for (const filter of this.getColumnFilters()) {
      for (const removed of filter.preventFilterRemoval ? [] : filter.getOwnFilters()) {
        if (items.includes(removed)) {
          filter.onFilterRemove(removed.operator);
        }
      }
    }
  }

  /** Another store is filtered as the former one was, which is left without the filters of the columns. */
  onReconfigure(
    _grid: TablePanel,
    store: Store | null | undefined,
    columns: unknown,
    formerStore: Store | null,
  ): void {
    if (columns) {
      for (const item of Object.values(this.filterMenuItem)) {
        if (!item.destroyed) {
          item.activeFilter = null;
          item.setMenu(null);
        }
      }
    }
    if (store && store !== this.store) {
      const active = this.getColumnFilters().filter((filter) => filter.active);
      this.bindStore(store);
      this.adoptFilters(store.getFilters().items, active);
      if (formerStore && !formerStore.destroyed) {
        const filters: FilterCollection = formerStore.getFilters();
        filters.remove(filters.items.filter((filter: any) => filter.isGridFilter));
      }
      this.changeFilters(() => {
        for (const filter of active) {
          filter.activate();
        }
      });
    }
    this.initColumns();
    this.dropLeftFilters();
  }

  override destroy(): void {
    if (this.destroyed) {
      return;
    }
    this.headerCtListeners?.destroy();
    this.gridListeners?.destroy();
    this.bindStore(null);
    for (const item of [this.sep, ...Object.values(this.filterMenuItem ?? {})]) {
      item?.destroy();
    }
    super.destroy();
  }
}
