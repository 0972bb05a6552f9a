import { cancelTip } from '../component/tip';
import { widget } from '../component/widgets';
import { define } from '../core/class/define';
import { destroy, emptyFn, merge } from '../core/lang';
import type { ListenerHandle } from '../core/Observable';
import { markup } from '../core/text/markup';
import type { Model } from '../data/model/Model';
import { StoreManager } from '../data/store/StoreManager';
import { getBody, getDoc } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import type { Tool } from '../panel/Tool';
import type { Scroller } from '../scroll/Scroller';
import type { MultiSelectorSearch, MultiSelectorSearchOptions } from './MultiSelectorSearch';
import { GridPanel, type GridPanelOptions } from './panel/GridPanel';
import './MultiSelectorSearch';

export interface MultiSelectorOptions extends GridPanelOptions {
  /** The panel that offers records. Its `store` holds them. */
  search: Partial<MultiSelectorSearchOptions>;
  /** The field that is shown and searched. */
  fieldName: string;
  /** Its title; without one there are no headers. */
  fieldTitle: string | null;
  removeRowText: string;
  removeRowTip: string;
  addToolText: string;
  /** Makes the record to keep from the one that was found. */
  convertSearchRecord: (record: any) => any;
  /** Answers the record to look for in the search from the one that is kept. */
  convertSelectionRecord: (record: any) => any;
}

type Hook = 'convertSearchRecord' | 'convertSelectionRecord';

export interface MultiSelector extends Omit<MultiSelectorOptions, keyof GridPanelOptions | 'search' | Hook> {
  getSearch(): any;
  setSearch(search: Partial<MultiSelectorSearchOptions>): this;
}

/** Holds records that people have chosen, one in each row. A tool opens the panel in which they look for more. */
export class MultiSelector extends GridPanel {
  static {
    define(this, 'Dova.view.MultiSelector', {
      wtype: 'multiselector',
      config: {
        search: {
          $value: { wtype: 'multiselector-search', width: 200, height: 200, store: { autoLoad: true } },
          merge: (value: object | null, inherited: object | null) => value && merge({}, inherited, value),
        },
      },
      fieldName: 'name',
      fieldTitle: null,
      removeRowText: '\u2716',
      removeRowTip: 'Remove this item',
      emptyText: 'Nothing selected',
      addToolText: 'Search for items to add',
      popupAlign: 'tl-tr?',
    });
  }

  declare popupAlign: string;
  declare searchTool: Tool;
  /** From the first time that it is opened. */
  declare searchPopup?: MultiSelectorSearch;
  declare private outsideListeners?: ListenerHandle[] | null;

  constructor(options?: Partial<MultiSelectorOptions>) {
    super(options);
  }

  override initComponent(): void {
    const { emptyText, fieldTitle } = this;
    this.store ??= this.makeStore() as never;
    if (emptyText && !this.viewConfig) {
      this.viewConfig = { deferEmptyText: false, emptyText };
    }
    if (!this.columns) {
      if (this.getHideHeaders() == null) {
        this.setHideHeaders(!fieldTitle);
      }
      this.columns = [
        { text: fieldTitle ?? '', dataIndex: this.fieldName, flex: 1 },
        this.makeRemoveRowColumn(),
      ];
    }
    super.initComponent();
  }

  /** A store for the same kind of records as those that are searched. */
  private makeStore(): object {
    const given = this.getSearch().store;
    const source = typeof given === 'string' ? StoreManager.lookup(given) : given;
    return {
      model: source.isStore ? source.getModel() : source.model,
      fields: source.isStore ? undefined : source.fields,
    };
  }

  // ---- Hooks

  convertSearchRecord(record: any): any {
    return record;
  }

  convertSelectionRecord(record: any): any {
    return record;
  }

  // ---- Removing

  makeRemoveRowColumn(): any {
    return {
      width: 32,
      align: 'center',
      menuDisabled: true,
      tdCls: 'w-multiselector-remove',
      processEvent: this.processRowEvent.bind(this),
      renderer: this.renderRemoveRow,
      updater: emptyFn,
      scope: this,
    };
  }

  renderRemoveRow(): string {
    const { removeRowText, removeRowTip: tip } = this;
    // The cross is drawn as an icon, other texts as they are.
    const cls = removeRowText === '\u2716' ? ' class="w-multiselector-cross"' : '';
    return markup`<span${cls} data-qtip="${tip}" aria-label="${tip}" role="button" tabindex="0">${removeRowText}</span>`;
  }

  processRowEvent(
    type: string,
    _view: any,
    _cell: HTMLElement,
    _recordIndex: number,
    _cellIndex: number,
    event: DovaEvent,
    record: Model,
  ): void {
    const key = type === 'keydown' ? event.getKey() : 0;
    if (type === 'click' || key === event.SPACE || key === event.ENTER) {
      const body = getBody();
      // The focus goes with the row, which isn't to close the search.
      body.suspendFocusEvents();
      try {
        this.store.remove(record);
      } finally {
        body.resumeFocusEvents();
      }
    }
  }

  // ---- Searching

  override addTools(): void {
    super.addTools();
    this.searchTool = widget('tool', {
      type: 'plus',
      tooltip: this.addToolText,
      callback: 'onShowSearch',
      scope: this,
    });
    this.addTool(this.searchTool);
  }

  onShowSearch(_panel: any, _tool: any, event?: DovaEvent): void {
    const popup = (this.searchPopup ??= this.makePopup());
    popup.invocationEvent = event ?? null;
    cancelTip(this.searchTool.el);
    popup.showBy(this, this.popupAlign);
    this.outsideListeners ??= [
      GlobalEvents.on({ scroll: this.onGlobalScroll, scope: this, destroyable: true }) as ListenerHandle,
      getDoc().on({
        touchstart: this.onDismissSearch,
        scope: this,
        translate: false,
        delegated: false,
        destroyable: true,
      }),
    ];
  }

  private makePopup(): MultiSelectorSearch {
    return this.add(
      merge(
        {
          owner: this,
          field: this.fieldName,
          floating: true,
          alignOnScroll: false,
          listeners: { hide: this.stopWatching, scope: this },
        },
        this.getSearch(),
      ),
    );
  }

  onGlobalScroll(scroller: Scroller): void {
    if (!this.owns(scroller.getElement())) {
      this.onDismissSearch();
    }
  }

  /** Closes the search, unless the event is one in here. */
  onDismissSearch(event?: DovaEvent): void {
    if (!event || !this.owns(event.target)) {
      this.searchPopup?.hide();
    }
  }

  private stopWatching(): void {
    this.outsideListeners = destroy(this.outsideListeners);
  }

  override onFocusLeave(event: any): void {
    this.onDismissSearch();
    super.onFocusLeave(event);
  }

  override afterComponentLayout(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.afterComponentLayout(width, height, oldWidth, oldHeight);
    const { searchPopup } = this;
    if (searchPopup?.isVisible()) {
      searchPopup.alignTo(this, this.popupAlign);
    }
  }

  override doDestroy(): void {
    this.stopWatching();
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    multiselector: { type: MultiSelector; options: MultiSelectorOptions };
  }
}
