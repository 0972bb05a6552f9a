import { type ConfigOf, type Widgets, widget } from '../../component/widgets';
import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import { Factoryable } from '../../core/class/Factoryable';
import { Filter, type FilterOptions } from '../../core/collection/Filter';
import type { FilterCollection } from '../../core/collection/FilterCollection';
import { DelayedTask } from '../../core/DelayedTask';
import { clone } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import type { Store } from '../../data/store/Store';
import type { DovaEvent } from '../../event/DovaEvent';
import { keyCodes } from '../../event/keyCodes';
import type { BaseField } from '../../form/field/BaseField';
import type { Menu, MenuOptions } from '../../menu/Menu';
import type { MenuCheckItem } from '../../menu/MenuCheckItem';
import type { Column } from '../column/Column';
import type { TablePanel } from '../panel/TablePanel';
import type { Filters } from './Filters';
import type { StringFilterOptions } from './StringFilter';

export interface ColumnFilterOptions {
  /** What is filtered for at first. */
  value: any;
  /** Whether the filter is on; by default it is when it has a value. */
  active: boolean;
  /** Keeps people from the filter's menu. */
  disabled: boolean;
  /** The field that is filtered by, unless it is the column's. */
  dataIndex: string;
  /** For each field or item of the menu. */
  itemDefaults: Record<string, any> | null;
  menuDefaults: Partial<MenuOptions> & { wtype?: keyof Widgets };
  /** Milliseconds of rest after which input applies. */
  updateBuffer: number;
  serializer: FilterOptions['serializer'] | null;
}

/** The types of column filters with their options. */
export interface ColumnFilterTypes {
  string: StringFilterOptions;
}

/** What a column is filtered by: a type, or its options. Without a type, the field's decides. */
export type ColumnFilterConfig =
  | keyof ColumnFilterTypes
  | {
      [Type in keyof ColumnFilterTypes]: { type: Type } & Partial<ColumnFilterTypes[Type]>;
    }[keyof ColumnFilterTypes]
  | ({ type?: undefined } & Partial<ColumnFilterTypes[keyof ColumnFilterTypes]>);

/** Whether something can be filtered for. False and 0 can. */
export const hasValue = (value: unknown): boolean =>
  value != null && value !== '' && !Number.isNaN(value) && !(Array.isArray(value) && !value.length);

/** The markup classes of a field that has an icon for its label. */
export function withLabelIcon({ iconCls, ...config }: Record<string, any>): Record<string, any> {
  return iconCls ? { labelClsExtra: `w-grid-filters-icon ${iconCls}`, ...config } : config;
}

export interface ColumnFilter extends ColumnFilterOptions {
  getItemDefaults(): ColumnFilterOptions['itemDefaults'];
  setItemDefaults(defaults: ColumnFilterOptions['itemDefaults']): this;
  getMenuDefaults(): ColumnFilterOptions['menuDefaults'];
  setMenuDefaults(defaults: ColumnFilterOptions['menuDefaults']): this;
  getUpdateBuffer(): number;
  setUpdateBuffer(milliseconds: number): this;
  getSerializer(): ColumnFilterOptions['serializer'];
  setSerializer(serializer: ColumnFilterOptions['serializer']): this;
}

/** The item of the headers' menu that opens the menu of a filter. */
export interface FilterMenuItem extends MenuCheckItem {
  activeFilter?: ColumnFilter | null;
}

/** Filters a grid's store by one column, and has a menu for it. */
export class ColumnFilter extends Base {
  static {
    define(this, 'Dova.grid.filters.filter.Base', {
      factoryConfig: { type: 'grid.filter' },
      mixins: { factoryable: Factoryable },
      $configPrefixed: false,
      $configStrict: false,
      config: {
        itemDefaults: null,
        menuDefaults: { wtype: 'menu' },
        updateBuffer: 500,
        serializer: null,
      },
      type: 'string',
      isGridFilter: true,
      active: false,
      disabled: false,
      defaultRoot: 'data',
      filterIdPrefix: 'w-gridfilter',
      menu: null,
      preventFilterRemoval: false,
    });
  }

  declare readonly isGridFilter: true;
  declare type: string;
  declare defaultRoot: string;
  declare filterIdPrefix: string;
  declare column: Column;
  declare grid: TablePanel;
  declare owner: Filters;
  /** Made when it is first shown. */
  declare menu: Menu | null;
  declare task: DelayedTask;
  /** Set while this object itself changes its filters in the store. */
  declare preventFilterRemoval: boolean;
  declare private isShowing?: boolean;
  declare private columnListener: ListenerHandle;

  override construct(config?: any): void {
    super.construct(config);
    const { column } = this;
    this.dataIndex ??= column.dataIndex as string;
    this.task = new DelayedTask(this.setValue, this);
    this.columnListener = column.on({
      destroy: () => this.owner.onColumnDestroy(this),
      destroyable: true,
    }) as ListenerHandle;
  }

  // ---- What the types say

  /** Adds the filters that have a value to the store; with `menuOnly` it only shows them in the menu. */
  activate(_menuOnly?: boolean): void {}

  deactivate(): void {}

  /** Filters for a value. One that was entered in the menu isn't shown there: typing may have gone on. */
  setValue(_value?: any, _isEntered?: boolean): void {}

  getValue(field: BaseField): any {
    return field.getValue();
  }

  /** The filters made for the store, whether they are there or not. */
  getOwnFilters(): Filter[] {
    return [];
  }

  /** Something was typed into a field of the menu. */
  onInput(_field: BaseField): void {}

  /** Other code has removed a filter from the store. */
  onFilterRemove(_operator?: string | null): void {
    this.syncActive();
  }

  /** Takes over a filter that saved state has put into the store, if it is of this column. */
  adopt(_filter: Filter): void {}

  // ---- Filters of the store

  getGridStore(): Store {
    return this.grid.store;
  }

  getStoreFilters(): FilterCollection {
    return this.getGridStore().getFilters();
  }

  getBaseIdPrefix(): string {
    return `${this.filterIdPrefix}-${this.dataIndex}`;
  }

  getFilterId(key?: string): string {
    return this.getBaseIdPrefix() + (key ? `-${key}` : '');
  }

  getStoreFilter(key?: string): Filter | null {
    return this.getStoreFilters().get(this.getFilterId(key)) ?? null;
  }

  getFilterConfig(config: Partial<FilterOptions>, key?: string): Partial<FilterOptions> {
    const serializer = this.getSerializer();
    return {
      id: this.getFilterId(key),
      property: this.dataIndex,
      root: this.defaultRoot,
      stateful: true,
      ...(serializer ? { serializer } : {}),
      ...config,
    };
  }

  /** The format of dates for servers, which read it whatever language people speak. */
  getServerFormat(): string {
    const field = this.getGridStore().model?.getField(this.dataIndex);
    return field?.config.dateWriteFormat || field?.getDateFormat() || 'Y-m-d';
  }

  createFilter(config: Partial<FilterOptions>, key?: string): Filter {
    return this.markFilter(new Filter(this.getFilterConfig(config, key)));
  }

  /** Filters of columns leave a store together with the grid. */
  markFilter(filter: Filter): Filter {
    return Object.assign(filter, { isGridFilter: true });
  }

  addStoreFilter(filter: Filter): void {
    const filters = this.getStoreFilters();
    if (!filters.contains(filter)) {
      filters.add(filter);
    }
  }

  removeStoreFilter(filter: Filter): void {
    this.getStoreFilters().remove(filter);
  }

  /** Filters anew, since a value has changed. */
  updateStoreFilter(): void {
    this.getStoreFilters().notify('endupdate');
  }

  /** Makes changes to the filters of the store, which filters once afterwards. */
  changeFilters(change: () => void): void {
    const filters = this.getStoreFilters();
    const before = this.preventFilterRemoval;
    this.preventFilterRemoval = true;
    filters.beginUpdate();
    try {
      change();
    } finally {
      try {
        filters.endUpdate();
      } finally {
        this.preventFilterRemoval = before;
      }
    }
  }

  // ---- On and off

  setActive(active: boolean): void {
    if (!active) {
      // Input that waits would switch it on again.
      this.task.cancel();
    }
    if (this.active !== active) {
      this.active = active;
      this.changeFilters(() => (active ? this.activate() : this.deactivate()));
      if (!this.destroyed) {
        this.syncActive();
      }
    }
  }

  /** A filter is on while the store has it: the header and the menu show that. */
  syncActive(): void {
    const filters = this.getStoreFilters();
    this.active = this.getOwnFilters().some((filter) => filters.contains(filter));
    this.setColumnActive(this.active);
    const item = this.owner.activeFilterMenuItem;
    if (item?.activeFilter === this && !item.destroyed) {
      item.setChecked(this.active);
    }
  }

  setColumnActive(active: boolean): void {
    this.column[active ? 'addCls' : 'removeCls'](this.owner.filterCls);
  }

  // ---- The menu

  createMenu(): void {
    this.menu = widget(clone(this.getMenuDefaults()) as ConfigOf<'menu'>) as Menu;
  }

  /** Becomes the submenu of an item, which says whether the filter is on. */
  showMenu(menuItem: FilterMenuItem): void {
    if (!this.menu) {
      this.createMenu();
    }
    menuItem.activeFilter = this;
    menuItem.setMenu(this.menu, false);
    menuItem.setChecked(this.active, true);
    menuItem.setDisabled(!!this.disabled);
    // Input that hasn't been applied yet stays.
    if (this.task.id === null) {
      this.activate(true);
    }
  }

  /** Listeners of a field in the menu, which keeps its clicks to itself. */
  getFieldListeners(): Record<string, any> {
    return {
      change: this.onValueChange,
      keyup: this.onFieldKeyUp,
      keydown: this.onFieldKeyDown,
      click: { element: 'el', fn: (event: DovaEvent) => event.stopPropagation() },
      scope: this,
    };
  }

  /** Beyond the first and the last field the Tab key leaves the menu, for the item that opened it. */
  onFieldKeyDown(field: BaseField, event: DovaEvent): void {
    const fields = this.menu?.query('field') ?? [];
    const next = fields[fields.indexOf(field) + (event.shiftKey ? -1 : 1)];
    if (event.getKey() === keyCodes.TAB && !next) {
      event.preventDefault();
      this.menu?.hide();
    }
  }

  onFieldKeyUp(field: BaseField, event: DovaEvent): void {
    if (event.getKey() === keyCodes.ENTER && field.isValid()) {
      this.menu?.hide();
    }
  }

  /** However the value came: typed, pasted, dropped or chosen. */
  onValueChange(field: BaseField): void {
    if (!this.isShowing && field.isValid()) {
      this.onInput(field);
    }
  }

  /** Shows a value in a field of the menu. That is no input. */
  showInField(field: BaseField, value: unknown): void {
    this.isShowing = true;
    try {
      field.setValue(value);
    } finally {
      this.isShowing = false;
    }
  }

  /** Calls `setValue` once no more input follows. */
  applyLater(value?: any): void {
    const delay = this.getUpdateBuffer();
    if (delay) {
      this.task.delay(delay, null, null, [value, true]);
    } else {
      this.setValue(value, true);
    }
  }

  override destroy(): void {
    if (this.destroyed) {
      return;
    }
    const { menu, task, columnListener } = this;
    task.destroy();
    columnListener.destroy();
    if (menu && !menu.destroyed) {
      const item: any = menu.ownerCmp;
      if (item?.menu === menu && !item.destroying && !item.destroyed) {
        item.setMenu(null, false);
      }
      menu.destroy();
    }
    this.menu = null;
    this.grid = null as never;
    super.destroy();
  }
}
