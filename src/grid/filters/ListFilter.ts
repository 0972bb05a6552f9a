import { define } from '../../core/class/define';
import { comparable, type Filter, type FilterOptions } from '../../core/collection/Filter';
import { isArray, isDate, isString, resumeLayouts, suspendLayouts } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import { htmlEncode } from '../../core/StringUtil';
import { DateUtil } from '../../core/text/DateUtil';
import { asap } from '../../core/timers';
import type { Model } from '../../data/model/Model';
import { Store } from '../../data/store/Store';
import { StoreManager } from '../../data/store/StoreManager';
import { DateColumn } from '../column/DateColumn';
import type { TablePanel } from '../panel/TablePanel';
import { type ColumnFilterOptions, hasValue } from './ColumnFilter';
import { toDay } from './DateFilter';
import { SingleFilter } from './SingleFilter';

export interface ListFilterOptions extends ColumnFilterOptions {
  /** A store of what can be chosen. Without it and `options` that is what the column holds. */
  store: any;
  /** What can be chosen: values, pairs of value and text, or objects. */
  options: readonly unknown[];
  idField: string;
  labelField: string;
  /** The field of the grid's records with the texts of the values. */
  labelIndex: string;
  loadingText: string;
  /** Loads the store when the menu is shown. */
  loadOnShow: boolean;
  /** Lets people choose one value at a time. */
  single: boolean;
}

export interface ListFilter extends Omit<ListFilterOptions, keyof ColumnFilterOptions> {}

/** Finds the records with one of the values that are checked. */
export class ListFilter extends SingleFilter {
  static {
    define(this, 'Dova.grid.filters.filter.List', {
      alias: 'grid.filter.list',
      type: 'list',
      operator: 'in',
      itemDefaults: { checked: false, hideOnClick: false },
      idField: 'id',
      labelField: 'text',
      loadingText: 'Loading...',
      loadOnShow: true,
      single: false,
      loaded: false,
      gridStoreListenersCfg: {
        add: 'onDataChanged',
        refresh: 'onDataChanged',
        remove: 'onDataChanged',
        update: 'onDataChanged',
      },
    });
  }

  /** Whether the menu has the items of what can be chosen now. */
  declare loaded: boolean;
  /** Whether the filter has made the store of what can be chosen. */
  declare autoStore: boolean;
  declare inferOptionsFromGridStore: boolean;
  declare gridStoreListenersCfg: Record<string, string>;
  declare private gridStoreListeners: ListenerHandle | null;
  declare private gridListeners: ListenerHandle | null;
  declare private loadListener: ListenerHandle | null;

  override construct(config?: any): void {
    super.construct(config);
    this.labelIndex ??= this.dataIndex;
    if (this.store) {
      this.store = StoreManager.lookup(this.store);
    } else if (!this.options) {
      this.inferOptionsFromGridStore = true;
      this.gridListeners = this.grid.on({ reconfigure: this.onReconfigure, scope: this, destroyable: true });
    }
  }

  override getFilterConfig(config: Partial<FilterOptions>, key?: string): Partial<FilterOptions> {
    const { value } = config;
    return super.getFilterConfig(
      { ...config, value: isArray(value) ? value : hasValue(value) ? [value] : [] },
      key,
    );
  }

  /** Dates are texts for servers, and in saved state. */
  override markFilter(filter: Filter): Filter {
    const own = this.getSerializer();
    const format = this.getServerFormat();
    if (this.holdsDates()) {
      const values = [filter.value]
        .flat()
        .map((each: unknown) => (isString(each) ? DateUtil.parse(each, format) : each));
      filter
        .setValue(values.filter(hasValue))
        .setConvert((value) => this.toKey(value))
        .setSerializer((serialized) => {
          const { value } = serialized as { value: unknown[] };
          serialized.value = value.map((each) => (isDate(each) ? DateUtil.format(each, format) : each));
          return own?.(serialized) ?? serialized;
        });
      if (this.getStoreFilters().contains(filter) && !this.getGridStore().remoteFilter) {
        // Until now the filter has compared the texts.
        this.updateStoreFilter();
      }
    }
    return super.markFilter(filter);
  }

  private holdsDates(): boolean {
    const { column, dataIndex } = this;
    return column instanceof DateColumn || this.getGridStore().model?.getField(dataIndex)?.type === 'date';
  }

  /** How the column writes its dates. */
  private getShownFormat(): string {
    const { column } = this;
    return column instanceof DateColumn ? column.format : DateUtil.defaultFormat;
  }

  /** What values are compared by. Dates that look the same are. */
  private toKey(value: unknown): unknown {
    const isDay = isDate(value) && !DateUtil.formatContainsHourInfo(this.getShownFormat());
    return isDay ? toDay(value) : comparable(value);
  }

  // ---- What can be chosen

  /** The column's values with their texts, also those of records that are filtered out. */
  getOptionsFromStore(store: Store): [value: unknown, text: unknown][] {
    const { dataIndex, labelIndex } = this;
    const options = new Map<string, [unknown, unknown]>();
    // A server that filters sends no others, so what was there before is kept.
    if (store.remoteFilter && store.isFiltered() && this.autoStore) {
      this.store.each((record: Model) => {
        const value = record.get(this.idField);
        options.set(String(value), [value, record.get(this.labelField)]);
      });
    }
    const addOption = (record: Model) => {
      const value = record.get(dataIndex);
      const key = String(value);
      if (value != null && !options.has(key)) {
        options.set(key, [value, record.get(labelIndex) ?? value]);
      }
    };
    store.each(addOption, null, { filtered: true, collapsed: true });
    return [...options.values()];
  }

  /** A store of what can be chosen, from such a store, from the grid's or from a list. */
  createListStore(source: any): any {
    const isGridStore = source === this.getGridStore();
    if (source.isStore && !isGridStore) {
      return source;
    }
    const { idField, labelField } = this;
    const options: readonly unknown[] = isGridStore ? this.getOptionsFromStore(source) : source;
    const known = new Set<string>();
    const data = options
      .filter((option) => option != null)
      .map((option: any) => {
        if (isArray(option)) {
          return { [idField]: option[0], [labelField]: option[1] };
        }
        return typeof option === 'object' && !(option instanceof Date)
          ? option
          : { [idField]: option, [labelField]: option };
      })
      .filter((option) => {
        // Of two records with one id the store would keep the last.
        const key = String(this.toKey(option[idField]));
        return !known.has(key) && known.add(key);
      });
    if (this.autoStore) {
      this.store.destroy();
    }
    this.autoStore = true;
    return new Store({ fields: [{ name: idField }, { name: labelField }], data } as any);
  }

  bindMenuStore(source: any): void {
    if (this.destroyed || this.grid.destroyed || this.preventFilterRemoval) {
      return;
    }
    this.store = this.createListStore(source);
    this.createMenuItems(this.store);
    this.loaded = true;
    if (this.inferOptionsFromGridStore && !this.gridStoreListeners) {
      this.gridStoreListeners = source.on({ ...this.gridStoreListenersCfg, scope: this, destroyable: true });
    }
  }

  /** The grid's data are others: the items follow soon, or the next time that the menu is shown. */
  onDataChanged(): void {
    if (this.loaded) {
      this.loaded = false;
      asap(() => {
        if (!this.loaded && this.menu?.isVisible()) {
          this.bindMenuStore(this.getGridStore());
        }
      });
    }
  }

  onReconfigure(_grid: TablePanel, store: Store): void {
    if (store) {
      this.gridStoreListeners?.destroy();
      this.gridStoreListeners = null;
      this.loaded = false;
    }
  }

  // ---- The menu

  override createMenu(): void {
    super.createMenu();
    this.menu?.on('show', this.show, this);
  }

  createMenuItems(store: Store): void {
    const { menu, idField, labelField } = this;
    if (!menu) {
      return;
    }
    const chosen = new Set(this.filter.value.map((value: unknown) => this.toKey(value)));
    const group = this.single ? { group: `${menu.id}-options` } : {};
    const format = this.getShownFormat();
    const keyOf = ({ value, text }: any) => `${this.toKey(value)}\n${text}`;
    // Somebody may be about to choose one of those that stay.
    const held = new Map<string, any>(menu.items.items.map((item: any) => [keyOf(item), item]));
    const items = new Map<string, any>();
    store.each((record: Model) => {
      const value = record.get(idField);
      const label = record.get(labelField);
      const key = String(this.toKey(value));
      if (label != null && !items.has(key)) {
        const text = htmlEncode(isDate(label) ? DateUtil.format(label, format) : String(label));
        items.set(
          key,
          held.get(keyOf({ value, text })) ?? {
            wtype: 'menucheckitem',
            text,
            value,
            ...group,
            checkHandler: this.onCheckChange,
            scope: this,
            ...this.getItemDefaults(),
            ...(chosen.has(this.toKey(value)) ? { checked: true } : {}),
          },
        );
      }
    });
    const list = [...items.values()];
    suspendLayouts();
    try {
      for (const item of menu.items.getRange()) {
        if (!list.includes(item)) {
          menu.remove(item);
        }
      }
      list.forEach((item, index) => {
        if (menu.items.getAt(index) !== item) {
          menu.insert(index, item);
        }
      });
    } finally {
      resumeLayouts(true);
    }
  }

  /** Brings the items up to date, or says that they are on their way. */
  override activateMenu(): void {
    if (!this.loaded) {
      const isOwn = this.store && !this.autoStore;
      const source = isOwn ? this.store : (this.options ?? this.getGridStore());
      if (source.isStore && !source.getCount() && (isOwn || !source.isFiltered())) {
        this.awaitOptions(source, isOwn);
      } else {
        this.bindMenuStore(source);
      }
    }
    const chosen = new Set(this.filter.value.map((value: unknown) => this.toKey(value)));
    for (const item of (this.menu?.items.items ?? []) as any[]) {
      if (item.isMenuCheckItem) {
        item.setChecked(chosen.has(this.toKey(item.value)), true);
      }
    }
  }

  private awaitOptions(store: Store, isOwn: boolean): void {
    this.loadListener ??= store.on({
      load: () => {
        this.loadListener = null;
        this.bindMenuStore(store);
      },
      single: true,
      destroyable: true,
    });
    if (isOwn && !this.menu?.items.getCount()) {
      this.menu?.add({ text: this.loadingText, iconCls: 'w-mask-msg-text' });
    }
  }

  show(): void {
    const { store } = this;
    if (this.loadOnShow && !this.loaded && store && !this.autoStore && !store.isLoading()) {
      store.load();
    }
  }

  // ---- Choosing

  onCheckChange(): void {
    this.applyLater();
  }

  /** Filters for what is checked. */
  override setValue(): void {
    const items = (this.menu?.items.items ?? []) as any[];
    const values = items.filter(({ checked }) => checked).map(({ value }) => value);
    const { value: former } = this.filter;
    if (values.length !== former.length || values.some((value, index) => value !== former[index])) {
      this.applyValue(values);
    }
  }

  override destroy(): void {
    if (this.destroyed) {
      return;
    }
    const { store } = this;
    this.gridStoreListeners?.destroy();
    this.gridListeners?.destroy();
    this.loadListener?.destroy();
    if (store && !store.destroyed && (this.autoStore || store.autoDestroy)) {
      store.destroy();
    }
    super.destroy();
  }
}

declare module './ColumnFilter' {
  interface ColumnFilterTypes {
    list: ListFilterOptions;
  }
}
