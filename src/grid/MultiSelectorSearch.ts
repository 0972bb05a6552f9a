import { define } from '../core/class/define';
import { Filter } from '../core/collection/Filter';
import { destroy, merge } from '../core/lang';
import type { ListenerHandle } from '../core/Observable';
import type { Model } from '../data/model/Model';
import { StoreManager } from '../data/store/StoreManager';
import type { StoreConfig } from '../data/types';
import type { DovaEvent } from '../event/DovaEvent';
import type { PanelOptions } from '../panel/options';
import { Panel } from '../panel/Panel';
import type { MultiSelector } from './MultiSelector';
import type { GridPanelOptions } from './panel/GridPanel';

export interface MultiSelectorSearchOptions extends PanelOptions {
  /** The records that can be chosen. */
  store: StoreConfig;
  /** The field that is shown and searched. */
  field: string;
  /** The panel that holds what has been chosen. */
  owner: MultiSelector;
  /** More options for the list. */
  grid: Partial<GridPanelOptions>;
  searchText: string;
  noResultsText: string;
}

export interface MultiSelectorSearch extends Omit<MultiSelectorSearchOptions, keyof PanelOptions> {}

/** Lists records for a multi-selector, and finds them by a text. Its check boxes add them there, or take them out. */
export class MultiSelectorSearch extends Panel {
  static {
    define(this, 'Dova.view.MultiSelectorSearch', {
      wtype: 'multiselector-search',
      layout: 'fit',
      floating: true,
      alignOnScroll: false,
      minWidth: 200,
      minHeight: 200,
      border: true,
      // Takes the focus when people press beside its content, or it would close.
      autoEl: { tabindex: -1 },
      keyMap: { scope: 'this', ESC: 'onEsc' },
      platformConfig: {
        desktop: { resizable: true },
        'tablet && rtl': { resizable: { handles: 'sw' } },
        'tablet && !rtl': { resizable: { handles: 'se' } },
      },
      defaultListenerScope: true,
      referenceHolder: true,
      searchText: 'Search...',
      noResultsText: 'No results.',
    });
  }

  /** What has opened the panel. */
  declare invocationEvent?: DovaEvent | null;
  /** The filter by the text, from the first search on. */
  declare searchFilter?: Filter;
  /** The records that were checked last. */
  declare private checked: readonly Model[];
  /** Whether the boxes and the owner's records are being brought in line. */
  declare private isSyncing?: boolean;
  declare private ownerListeners?: ListenerHandle | null;

  constructor(options?: Partial<MultiSelectorSearchOptions>) {
    super(options);
  }

  override initComponent(): void {
    const store: any = StoreManager.lookup(this.store);
    const items = this.makeItems();
    const list = items.findLast(({ wtype }) => wtype === 'grid');
    merge(
      list,
      {
        store,
        isSearchGrid: true,
        selModel: {
          type: 'checkboxmodel',
          // Neither the arrow keys nor a click on a name may drop what was chosen before.
          checkOnly: true,
          pruneRemoved: false,
          listeners: { selectionchange: this.onSelectionChange, scope: this },
        },
      },
      this.grid,
    );
    if (!list.columns) {
      list.hideHeaders = true;
      list.columns = [{ flex: 1, dataIndex: this.field }];
    }
    this.dockedItems = this.makeDockedItems();
    this.items = items as never;
    super.initComponent();
    this.checked = [];
    // Other records may be here after a load, or without a filter.
    this.mon(store, { refresh: this.checkOwned, scope: this });
    this.mon(this.owner, { storechange: this.watchOwnerStore, scope: this });
    this.watchOwnerStore();
  }

  /** The boxes follow what the owner holds, whoever changes that. */
  private watchOwnerStore(): void {
    this.ownerListeners = destroy(this.ownerListeners);
    this.ownerListeners = this.getOwnerStore()?.on({
      datachanged: this.checkOwned,
      scope: this,
      destroyable: true,
    });
    this.checkOwned();
  }

  makeDockedItems(): any {
    return [
      {
        wtype: 'textfield',
        reference: 'searchField',
        dock: 'top',
        margin: 4,
        hideLabel: true,
        emptyText: this.searchText,
        ariaLabel: this.searchText,
        triggers: {
          clear: { cls: 'w-form-clear-trigger', handler: 'onClearSearch', hidden: true },
        },
        listeners: { change: { fn: 'onSearchChange', buffer: 300 }, specialkey: 'onSpecialKey' },
      },
    ];
  }

  makeItems(): any[] {
    return [
      {
        wtype: 'grid',
        reference: 'searchGrid',
        border: false,
        trailingBufferZone: 2,
        leadingBufferZone: 2,
        viewConfig: { deferEmptyText: false, emptyText: this.noResultsText },
      },
    ];
  }

  getOwnerStore(): any {
    return this.owner.getStore();
  }

  getSearchStore(): any {
    return this.lookup('searchGrid').getStore();
  }

  override afterShow(...args: any[]): void {
    super.afterShow(...args);
    // The keyboard of a touch screen would cover the list.
    if (this.invocationEvent?.pointerType !== 'touch') {
      this.lookup('searchField').focus();
    }
    this.invocationEvent = null;
  }

  onEsc(): void {
    this.hide();
  }

  // ---- What is chosen

  /** The records that are searched with the ids of those given, as far as they are here. */
  getMatchingRecords(records: Model | readonly Model[]): Model[] {
    const store = this.getSearchStore();
    return [records].flat().flatMap((record: any) => store.getById(record.id) ?? []);
  }

  selectRecords(records: Model | readonly Model[]): unknown {
    return this.lookup('searchGrid').getSelectionModel().select(this.getMatchingRecords(records), true);
  }

  deselectRecords(records: Model | readonly Model[]): unknown {
    return this.lookup('searchGrid').getSelectionModel().deselect(this.getMatchingRecords(records));
  }

  /** The owner's records by the ids that they have here, but for those that aren't found yet. */
  private getOwned(): Map<unknown, Model> {
    const records: Model[] = this.getOwnerStore()?.getRange() ?? [];
    return new Map(
      records.flatMap((record) => {
        const match: Model | null | undefined = this.owner.convertSelectionRecord(record);
        return match ? [[match.id, record] as const] : [];
      }),
    );
  }

  /** Checks what the owner holds, and nothing else. */
  private checkOwned(): void {
    const grid = this.isSyncing || this.destroying ? null : this.lookup('searchGrid');
    if (!grid) {
      return;
    }
    const model = grid.getSelectionModel();
    const owned = this.getOwned();
    this.isSyncing = true;
    try {
      model.deselect(model.getSelection().filter(({ id }: Model) => !owned.has(id)));
      this.selectRecords([...owned].map(([id]) => ({ id }) as Model));
    } finally {
      this.isSyncing = false;
    }
    this.checked = model.getSelection();
  }

  /** Gives the owner what has been checked, and takes from it what was unchecked. */
  onSelectionChange(_model: any, selected: readonly Model[]): void {
    const { owner, checked } = this;
    if (this.isSyncing) {
      return;
    }
    this.checked = selected;
    const ownerStore = this.getOwnerStore();
    const owned = this.getOwned();
    const ids = new Set(selected.map(({ id }) => id));
    const added = selected.filter(({ id }) => !owned.has(id)).toReversed();
    const removed = checked.flatMap(({ id }) => (ids.has(id) ? [] : (owned.get(id) ?? [])));
    this.isSyncing = true;
    try {
      ownerStore.getData().splice(
        ownerStore.getCount(),
        removed,
        added.map((record) => owner.convertSearchRecord(record)),
      );
    } finally {
      this.isSyncing = false;
    }
  }

  override doDestroy(): void {
    this.ownerListeners = destroy(this.ownerListeners);
    super.doDestroy();
  }

  // ---- Searching

  /** Lists the records whose field begins with the text; without one all of them. */
  search(text?: string | null): void {
    const filters = this.getSearchStore().getFilters();
    const { searchFilter } = this;
    if (!text) {
      if (searchFilter) {
        filters.remove(searchFilter);
      }
      return;
    }
    filters.beginUpdate();
    try {
      if (searchFilter) {
        searchFilter.setValue(text);
      } else {
        this.searchFilter = new Filter({ id: 'search', property: this.field, value: text });
      }
      filters.add(this.searchFilter);
    } finally {
      filters.endUpdate();
    }
  }

  onClearSearch(): void {
    const field = this.lookup('searchField');
    field.setValue(null);
    field.focus();
  }

  onSearchChange(field: any): void {
    const value = field.getValue();
    field.getTrigger('clear').setHidden(!value);
    this.search(value);
  }

  onSpecialKey(_field: any, event: DovaEvent): void {
    if (event.getKey() === event.TAB && event.shiftKey) {
      event.preventDefault();
      this.owner.searchTool.focus();
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    'multiselector-search': { type: MultiSelectorSearch; options: MultiSelectorSearchOptions };
  }
}
