import type { Items } from '../component/widgets';
import type { ContainerEvents } from '../container/Container';
import { define } from '../core/class/define';
import { resumeLayouts, suspendLayouts } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { StoreHolder } from '../core/StoreHolder';
import { StringUtil } from '../core/StringUtil';
import { Format } from '../core/text/Format';
import { StoreManager } from '../data/store/StoreManager';
import type { StoreConfig } from '../data/types';
import type { DovaEvent } from '../event/DovaEvent';
import { keyCodes } from '../event/keyCodes';
import { Toolbar, type ToolbarOptions } from './Toolbar';

/** Where a paged store stands. */
export interface PageData {
  total: number;
  currentPage: number;
  pageCount: number;
  /** Numbers of the first and the last record on the page, counted from 1. */
  fromRecord: number;
  toRecord: number;
}

export interface PagingToolbarEvents extends ContainerEvents {
  /** A page is about to be loaded; answering false prevents it. */
  beforechange: [toolbar: PagingToolbar, page: number];
  change: [toolbar: PagingToolbar, page: PageData];
}

export interface PagingToolbarOptions extends ToolbarOptions {
  listeners: Listeners<PagingToolbarEvents> | null;
  /** The paged store. Without one, the tool bar follows the store of the component that it stands in. */
  store: StoreConfig | null;
  /** Says at the far end which records are shown. */
  displayInfo: boolean;
  /** Puts other items in front of those for paging. */
  prependButtons: boolean;
  displayMsg: string;
  emptyMsg: string;
  beforePageText: string;
  afterPageText: string;
  firstText: string;
  prevText: string;
  nextText: string;
  lastText: string;
  refreshText: string;
  inputItemWidth: number;
}

export interface PagingToolbar
  extends Omit<PagingToolbarOptions, keyof ToolbarOptions | 'store'>,
    Pick<StoreHolder, 'bindStore' | 'getStore' | 'setStore'> {
  store: any;
}

const emptyStore = 'dova-empty-store';
const { ENTER, HOME, END, UP, DOWN, PAGE_UP, PAGE_DOWN } = keyCodes;

/** Leads through the pages of a store. */
export class PagingToolbar extends Toolbar {
  static {
    define(this, 'Dova.toolbar.Paging', {
      alternateClassName: 'Dova.PagingToolbar',
      wtype: 'pagingtoolbar',
      mixins: { storeholder: StoreHolder },
      defaultBindProperty: 'store',
      store: null,
      displayInfo: false,
      enableOverflow: true,
      prependButtons: false,
      displayMsg: 'Displaying {0} - {1} of {2}',
      emptyMsg: 'No data to display',
      beforePageText: 'Page',
      afterPageText: 'of {0}',
      firstText: 'First Page',
      prevText: 'Previous Page',
      nextText: 'Next Page',
      lastText: 'Last Page',
      refreshText: 'Refresh',
      inputItemWidth: 30,
      emptyPageData: { total: 0, currentPage: 0, pageCount: 0, toRecord: 0, fromRecord: 0 },
    });
  }

  declare emptyPageData: PageData;
  /** Whether the store is the owner's; known once the tool bar has been added somewhere. */
  declare private followsOwner?: boolean;
  declare private ownerListener?: { destroy(): void } | null;

  constructor(options?: Partial<PagingToolbarOptions>) {
    super(options as Partial<ToolbarOptions>);
  }

  override initComponent(): void {
    const { items, buttons, prependButtons } = this as any;
    this.bindStore(this.store, true);
    const own = [items ?? buttons ?? []].flat();
    const paging = this.getPagingItems();
    const all: any[] = prependButtons ? [...own, ...paging] : [...paging, ...own];
    if (this.displayInfo) {
      all.push('->', { wtype: 'tbtext', itemId: 'displayItem' });
    }
    this.items = all as never;
    delete (this as any).buttons;
    super.initComponent();
  }

  getPagingItems(): Extract<Items, readonly unknown[]> {
    const button = (itemId: string, text: string, icon: string, handler: () => boolean) => ({
      itemId,
      tooltip: text,
      overflowText: text,
      iconCls: `w-tbar-${icon}`,
      disabled: true,
      handler,
      scope: this,
    });
    return [
      button('first', this.firstText, 'page-first', this.moveFirst),
      button('prev', this.prevText, 'page-prev', this.movePrevious),
      '-',
      this.beforePageText,
      {
        wtype: 'numberfield',
        itemId: 'inputItem',
        name: 'inputItem',
        cls: 'w-tbar-page-number',
        ariaLabel: this.beforePageText,
        allowDecimals: false,
        minValue: 1,
        hideTrigger: true,
        enableKeyEvents: true,
        keyNavEnabled: false,
        selectOnFocus: true,
        submitValue: false,
        isFormField: false,
        width: this.inputItemWidth,
        listeners: { blur: this.onPagingBlur, keydown: this.onPagingKeyDown, scope: this },
      },
      { wtype: 'tbtext', itemId: 'afterTextItem', text: StringUtil.format(this.afterPageText, 1) },
      '-',
      button('next', this.nextText, 'page-next', this.moveNext),
      button('last', this.lastText, 'page-last', this.moveLast),
      '-',
      {
        ...button('refresh', this.refreshText, 'loading', this.doRefresh),
        disabled: !!this.store?.isLoading(),
      },
    ];
  }

  override beforeRender(): void {
    super.beforeRender();
    this.updateBarInfo();
  }

  // ---- The store

  /** Without a store the tool bar has an empty one. */
  bindStore(store: unknown, initial?: boolean, property?: string): this {
    const given = store ?? (this.destroying ? null : emptyStore);
    return StoreHolder.prototype.bindStore.call(this, given, initial, property);
  }

  getStoreListeners(_store: any): object {
    return {
      // Last of all, since a listener may refuse the load.
      beforeload: { fn: this.beforeLoad, priority: -1000 },
      load: this.onLoad,
      exception: this.onLoadError,
    };
  }

  onBindStore(): void {
    if (this.rendered) {
      this.updateBarInfo();
    }
  }

  override onAdded(owner: any, index: number, instanced?: boolean): void {
    this.followsOwner ??= !this.store || this.store === StoreManager.lookup(emptyStore);
    if (this.followsOwner) {
      this.ownerListener?.destroy();
      this.ownerListener = owner.store
        ? owner.on({ storechange: this.onOwnerStoreChange, scope: this, destroyable: true })
        : null;
      this.bindStore(owner.store);
    }
    super.onAdded(owner, index, instanced);
  }

  onOwnerStoreChange(_owner: unknown, store: unknown): void {
    this.bindStore(store);
  }

  beforeLoad(): void {
    this.setChildDisabled('#refresh', true);
  }

  onLoadError(): void {
    this.setChildDisabled('#refresh', false);
  }

  // ---- What is shown

  getPageData(): PageData {
    const { store } = this;
    const { currentPage, pageSize } = store;
    const total = store.getTotalCount();
    const pageCount = Math.ceil(total / pageSize);
    return {
      total,
      currentPage,
      pageCount: Number.isFinite(pageCount) ? pageCount : 1,
      fromRecord: (currentPage - 1) * pageSize + 1,
      toRecord: Math.min(currentPage * pageSize, total) || total,
    };
  }

  updateBarInfo(): void {
    if (!this.store.isLoading()) {
      this.showPage(true);
    }
  }

  onLoad(): void {
    this.showPage(false);
  }

  private showPage(isInternal: boolean): void {
    const data = this.getPageData();
    // Behind the last page a server answers no records, though it has some.
    const isBehind = data.pageCount > 0 && data.currentPage > data.pageCount;
    const isEmpty = this.store.getCount() === 0 && !isBehind;
    const page = isEmpty ? this.emptyPageData : data;
    const { currentPage, pageCount } = page;
    const field = this.getInputItem();
    this.setChildDisabled('#refresh', false);
    if (currentPage > pageCount) {
      // The last page is gone, perhaps since its records were deleted.
      if (pageCount > 0) {
        this.changePage(pageCount);
      } else {
        field?.setValue(null);
      }
      return;
    }
    suspendLayouts();
    try {
      this.child('#afterTextItem')?.setText(StringUtil.format(this.afterPageText, pageCount));
      field?.setDisabled(isEmpty);
      // Somebody may be typing the next page already.
      if (!field?.hasFocus || !field.isDirty()) {
        this.writePage(currentPage);
      }
      this.setChildDisabled('#first', isEmpty || currentPage === 1);
      this.setChildDisabled('#prev', isEmpty || currentPage === 1);
      this.setChildDisabled('#next', isEmpty || currentPage === pageCount);
      this.setChildDisabled('#last', isEmpty || currentPage === pageCount);
      this.updateInfo();
    } finally {
      resumeLayouts(true);
    }
    if (!isInternal) {
      this.fireEvent('change', this, page);
    }
  }

  updateInfo(): void {
    const { fromRecord, toRecord, total } = this.getPageData();
    const numbers = [fromRecord, toRecord, total].map((number) => Format.number(number, '0,000'));
    this.child('#displayItem')?.setText(
      this.store.getCount() === 0 ? this.emptyMsg : StringUtil.format(this.displayMsg, ...numbers),
    );
  }

  setChildDisabled(selector: string, disabled: boolean): void {
    this.child(selector)?.setDisabled(disabled);
  }

  // ---- The page field

  getInputItem(): any {
    return this.child('#inputItem');
  }

  /** Shows a page in the field. What differs from it has been typed since. */
  private writePage(page: number): void {
    const field = this.getInputItem();
    field?.setValue(page);
    field?.resetOriginalValue();
  }

  /** The page that people have typed, or false. */
  readPageFromInput({ currentPage }: PageData): number | false {
    const page = Number(this.getInputItem()?.getValue());
    if (page) {
      return page;
    }
    this.writePage(currentPage);
    return false;
  }

  /** What was typed and not confirmed doesn't count. */
  onPagingBlur(): void {
    this.writePage(this.getPageData().currentPage);
  }

  onPagingKeyDown(field: any, event: DovaEvent): void {
    this.processKeyEvent(field, event);
  }

  processKeyEvent(field: any, event: DovaEvent): void {
    const key = event.getKey();
    const data = this.getPageData();
    const { currentPage, pageCount } = data;
    const forwards = key === UP || key === PAGE_UP;
    if (key === ENTER) {
      event.stopEvent();
      const typed = this.readPageFromInput(data);
      const page = typed && Math.min(Math.max(1, typed), pageCount);
      if (page) {
        this.writePage(page);
        if (page !== currentPage) {
          this.changePage(page);
        }
      }
    } else if (key === HOME || key === END) {
      event.stopEvent();
      field.setValue(key === HOME ? 1 : pageCount);
    } else if (forwards || key === DOWN || key === PAGE_DOWN) {
      event.stopEvent();
      const typed = this.readPageFromInput(data);
      const page = typed && typed + (forwards ? 1 : -1) * (event.shiftKey ? 10 : 1);
      if (page && page >= 1 && page <= pageCount) {
        field.setValue(page);
      }
    }
  }

  // ---- Moving

  /** Loads a page unless a listener is against it. */
  private changePage(page: number, method: 'loadPage' | 'nextPage' | 'previousPage' = 'loadPage'): boolean {
    if (this.fireEvent('beforechange', this, page) === false || this.destroyed) {
      return false;
    }
    const { store } = this;
    if (method === 'loadPage') {
      store.turnTo(page);
    } else {
      store[method]();
    }
    return true;
  }

  moveFirst(): boolean {
    return this.changePage(1);
  }

  movePrevious(): boolean {
    const page = this.store.currentPage - 1;
    return page > 0 && this.changePage(page, 'previousPage');
  }

  moveNext(): boolean {
    const page = this.store.currentPage + 1;
    return page <= this.getPageData().pageCount && this.changePage(page, 'nextPage');
  }

  moveLast(): boolean {
    return this.changePage(this.getPageData().pageCount);
  }

  doRefresh(): boolean {
    return this.changePage(this.store.currentPage);
  }

  override doDestroy(): void {
    this.ownerListener?.destroy();
    this.bindStore(null);
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    pagingtoolbar: { type: PagingToolbar; options: PagingToolbarOptions };
  }
}
