import { Component, type ComponentEvents, type ComponentOptions } from '../component/Component';
import { ComponentManager } from '../component/ComponentManager';
import type { LoadMaskOptions } from '../component/LoadMask';
import { define } from '../core/class/define';
import { Factory } from '../core/class/Factory';
import { join } from '../core/class/join';
import { destroy, isNumber } from '../core/lang';
import type { ListenerHandle, Listeners } from '../core/Observable';
import { StoreHolder } from '../core/StoreHolder';
import type { TemplateSource } from '../core/text/XTemplate';
import type { Model } from '../data/model/Model';
import type { Store } from '../data/store/Store';
import { findStore } from '../data/store/StoreManager';
import type { StoreConfig } from '../data/types';
import { CompositeElementLite } from '../dom/CompositeElement';
import type { DovaElement } from '../dom/DovaElement';
import { getDom } from '../dom/lookups';
import { markNode } from '../dom/nodeClasses';
import type { DovaEvent } from '../event/DovaEvent';
import type { BufferedRenderer } from '../grid/buffered/BufferedRenderer';

import type { TablePanel } from '../grid/panel/TablePanel';
import type { SelectionModel } from '../selection/SelectionModel';
import type { SelectionEvents, SelectionModelConfig } from '../selection/types';
import { type ItemNodes, type ItemSource, selectorOf } from './items';
import { makeViewTemplate } from './itemTemplate';
import type { NavigationModel } from './NavigationModel';
import { updateQueue } from './updateQueue';
import type { View } from './View';
import { type ViewCover, viewCover } from './viewCover';
import { type ViewFocus, viewFocus } from './viewFocus';
import { type ViewRefresh, viewRefresh } from './viewRefresh';
import { type ViewSelection, viewSelection } from './viewSelection';
import { type ViewUpdates, viewUpdates } from './viewUpdates';

type ItemChange<V> = [records: any[], index: number, nodes: HTMLElement[], view: V];

export interface AbstractViewEvents<V = AbstractView> extends ComponentEvents, SelectionEvents {
  /** Against drawing everything anew by answering false. */
  beforerefresh: [view: V];
  refresh: [view: V, records: any[]];
  viewready: [view: V];
  itemadd: ItemChange<V>;
  itemremove: ItemChange<V>;
  itemupdate: [record: any, index: number, node: HTMLElement, view: V];
  storechange: [view: V, store: any, former: any];
  scrollend: [view: V, x: number, y: number];
}

export interface AbstractViewOptions extends ComponentOptions {
  /** The store, its id or its config. */
  store: StoreConfig | null;
  /**
   * The template of one item, which gets the record's data: a text, or a list of texts and, last, an object of
   * functions for them. It writes markup, so values that people have typed need encoding: `{name:htmlEncode}`.
   */
  itemTpl: TemplateSource;
  /** Finds the items' elements, for views that write them by a `tpl` of their own. */
  itemSelector: string;
  itemCls: string;
  itemAriaRole: string;
  selectedItemCls: string;
  /** Class of the item under the pointer. */
  overItemCls: string;
  trackOver: boolean;
  /** The element that holds the items, where that isn't the view's own. */
  nodeContainerSelector: string | null;

  /** Markup for a view without records. Texts that people have typed must be encoded. */
  emptyText: string;
  /** Waits with it for a second drawing, or for the first load. */
  deferEmptyText: boolean;
  /** A cover while the store loads; options of it. */
  loadMask: boolean | Partial<LoadMaskOptions>;
  loadingText: string;
  loadingUseMsg: boolean;
  loadingCls: string;
  /** The least height while the cover shows. */
  loadingHeight: number;

  blockRefresh: boolean;
  deferInitialRefresh: boolean;
  /** Draws changes of records together, a fifth of a second later. */
  throttledUpdate: boolean;
  preserveScrollOnRefresh: boolean;
  /** The same for a refresh that follows a load. */
  preserveScrollOnReload: boolean;
  autoDestroyBoundStore: boolean;
  /** False where items are drawn with the marks of the selection. */
  refreshSelmodelOnRefresh: boolean;

  selectionModel: SelectionModelConfig | null;
  /** The same by its other name. */
  selModel: AbstractViewOptions['selectionModel'];
  navigationModel: NavigationModel | string | object;
  /** The record selected last. */
  selection: any;
  /** Each click takes a record in or out. */
  simpleSelect: boolean;
  multiSelect: boolean;
  allowDeselect: boolean;
  disableSelection: boolean;
  /** The event that a click beside the items fires. */
  triggerCtEvent: string;
  listeners: Listeners<AbstractViewEvents> | null;
}

type OwnOptions = Omit<
  AbstractViewOptions,
  keyof ComponentOptions | 'store' | 'selectionModel' | 'selModel' | 'navigationModel' | 'loadMask'
>;

export interface AbstractView
  extends OwnOptions,
    ViewRefresh,
    ViewUpdates,
    ViewFocus,
    ViewCover,
    ViewSelection,
    Pick<StoreHolder, 'getStore'> {
  store: Store;
  getSelectionModel(): SelectionModel;
  setSelectionModel(model: AbstractViewOptions['selectionModel']): this;
  getNavigationModel(): NavigationModel;
  setNavigationModel(model: AbstractViewOptions['navigationModel']): this;
  /** Selects the record alone; null deselects all. */
  setSelection(record: any): this;
  /** Position of a record among those shown, where that isn't the store's. */
  indexInStore?(record: Model): number;
}

/**
 * Shows each record of a store as an item, and keeps the items right while the store changes. An item is found by its
 * record, never by the index, which the store may have changed already.
 */
export class AbstractView extends Component {
  static {
    join(this, viewRefresh, viewUpdates, viewFocus, viewCover, viewSelection);
    define(this, 'Dova.view.AbstractView', {
      mixins: { storeholder: StoreHolder },
      config: {
        store: 'dova-empty-store',
        selectionModel: { $value: { type: 'dataviewmodel' }, lazy: true },
        navigationModel: { $value: { type: 'default' }, lazy: true },
        selection: null,
      },
      defaultBindProperty: 'store',
      publishes: 'selection',
      twoWayBindable: 'selection',
      isDataView: true,
      focusable: true,
      tabIndex: 0,
      ariaRole: 'listbox',
      itemAriaRole: 'option',
      itemCls: 'w-dataview-item',
      selectedItemCls: 'w-item-selected',
      trackOver: false,
      nodeContainerSelector: null,
      emptyText: '',
      deferEmptyText: true,
      loadMask: true,
      loadingText: 'Loading...',
      loadingUseMsg: true,
      blockRefresh: false,
      deferInitialRefresh: false,
      throttledUpdate: false,
      preserveScrollOnRefresh: false,
      preserveScrollOnReload: false,
      autoDestroyBoundStore: true,
      triggerCtEvent: 'containerclick',
      refreshCounter: 0,
      refreshNeeded: true,
      refreshing: false,
      viewReady: false,
      updateSuspendCounter: 0,
      changeDepth: 0,
      refreshSizePending: false,
      renderBuffer: document.createElement('div'),
      deprecated: {
        5: {
          methods: {
            getSelectionCount: oldWay(
              'getSelectionCount will be removed, please interact with the Dova.selection.DataViewModel',
              (model) => model.getCount(),
            ),
            getSelectedRecords: oldWay(
              'getSelectedRecords will be removed, please interact with the Dova.selection.DataViewModel',
              (model) => model.getSelection(),
            ),
            select: oldWay(
              "select will be removed, please access select through a DataView's SelectionModel, ie: view.getSelectionModel().select()",
              (model, args) => model.select(...(args as Parameters<SelectionModel['select']>)),
            ),
            clearSelections: oldWay(
              "clearSelections will be removed, please access deselectAll through DataView's SelectionModel, ie: view.getSelectionModel().deselectAll()",
              (model) => model.deselectAll(),
            ),
          },
        },
      },
    });
    for (const name of Object.keys(updateQueue) as (keyof typeof updateQueue)[]) {
      Object.defineProperty(this, name, {
        get: () => updateQueue[name],
        set: (value) => Object.assign(updateQueue, { [name]: value }),
      });
    }
  }

  /** Milliseconds that throttled changes are collected for. */
  declare static updateDelay: number;

  declare readonly isDataView: true;
  /** Whether each item has an id. */
  declare readonly hasItemIds?: boolean;
  declare all: ItemNodes;
  declare dataSource: ItemSource;
  declare selectionModel: SelectionModel | null;
  declare selModel: SelectionModel;
  declare navigationModel: NavigationModel | null;
  /** How often everything has been drawn. */
  declare refreshCounter: number;
  /** Whether everything has to be drawn at the next layout. */
  declare refreshNeeded: boolean;
  declare refreshing: boolean;
  declare viewReady: boolean;
  /** Whether an item has the focus; absent in views that care for it in another way. */
  declare itemFocused?: boolean;
  declare emptyEl: ChildNode | null;
  declare tabGuardEl: DovaElement;
  declare scrollState: { top: number; left: number };
  declare savedTabIndexAttribute: string;
  /** How many batches of updates of the store are under way. */
  declare updateSuspendCounter: number;
  declare refreshSizePending: boolean;
  declare lastRefreshLoadCount?: number;
  declare selModelRelayer: ListenerHandle | null;
  /** Set while `loadingHeight` is in force. */
  declare hasLoadingHeight?: boolean;
  declare oldMinHeight?: number | null;
  /** Shared by all views: an element outside the document to draw single items in. */
  declare readonly renderBuffer: HTMLElement;
  /** The table panel that the view is a part of, and the outermost one. */
  declare grid?: TablePanel;
  declare ownerGrid?: TablePanel;
  /** Draws only the records around those that can be seen. */
  declare bufferedRenderer?: BufferedRenderer | null;

  /** @internal What the template wrote around the items. */
  declare frameNodes?: ChildNode[];
  /** @internal */
  declare emptyNodes?: ChildNode[];
  /** @internal The first item whose element may have the wrong index. */
  declare staleIndex?: number;
  /** @internal Whether everything was drawn since the batch of updates began. */
  declare wasRedrawn?: boolean;
  /** @internal Whether items are being drawn by the layout that will measure them. */
  declare isLayoutBeginning?: boolean;
  /** @internal */
  declare isBound?: boolean;
  /** @internal */
  declare selectionListeners?: ListenerHandle | null;
  /** @internal */
  declare hasHadSelection?: boolean;
  /** @internal */
  declare ignoreNextSelection?: boolean;

  /** The view that an item belongs to. */
  static getBoundView(node: any): View | null {
    return ComponentManager.get(getDom(node)?.getAttribute('data-boundView')) ?? null;
  }

  /** The record that an item shows, whichever view it belongs to. */
  static getRecord(node: any): any {
    return AbstractView.getBoundView(node)?.getRecord(node) ?? null;
  }

  constructor(options?: Partial<AbstractViewOptions>) {
    super(options);
  }

  override initComponent(): void {
    if (this.itemTpl) {
      this.itemSelector ??= selectorOf(this.itemCls);
      this.tpl = makeViewTemplate(this);
    }
    super.initComponent();
    this.tpl = this.lookupTpl('tpl');
    if (this.overItemCls) {
      this.trackOver = true;
    }
    this.addCmpEvents();
    this.all ??= new CompositeElementLite();
    this.scrollState = { top: 0, left: 0 };
    this.savedTabIndexAttribute = `data-savedtabindex-${this.id}`;
    this.store = findStore(this.store || 'dova-empty-store');
    this.dataSource ??= this.store;
    this.bindStore(this.store, true);
    this.getNavigationModel().bindComponent(this);
    this.isBound = true;
    if (this.selection) {
      this.updateSelection(this.selection);
    }
  }

  addCmpEvents(): void {}

  // ---- Stages of the component

  override getElConfig(): Record<string, any> {
    const config = super.getElConfig();
    return this.focusable ? { ...config, tabindex: this.tabIndex } : config;
  }

  override beforeRender(): void {
    super.beforeRender();
    this.getSelectionModel().beforeViewRender(this);
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    if (this.loadMask) {
      this.createMask(this.loadMask);
    }
  }

  override afterRender(): void {
    super.afterRender();
    if (this.focusable) {
      this.focusEl = this.el;
    }
  }

  override beforeLayout(): void {
    super.beforeLayout();
    if (this.refreshNeeded) {
      this.isLayoutBeginning = true;
      try {
        if (this.refreshCounter) {
          this.refreshView();
        } else {
          this.doFirstRefresh(this.dataSource);
        }
      } finally {
        this.isLayoutBeginning = false;
      }
    }
  }

  override afterFirstLayout(width: number, height: number): void {
    super.afterFirstLayout(width, height);
    const scroller = this.getScrollable();
    if (scroller) {
      this.mon(scroller, {
        scroll: this.onViewScroll,
        scrollend: this.onViewScrollEnd,
        scope: this,
        onFrame: true,
      });
    }
  }

  override getRefItems(_deep?: boolean): any[] {
    return this.loadMask?.isComponent ? [this.loadMask] : [];
  }

  override onFocusEnter(event: any): void {
    this.toggleChildrenTabbability(false);
    if (!this.itemFocused && this.all.getCount()) {
      this.focusItems(event.toElement, event.event);
    }
    super.onFocusEnter(event);
  }

  /** The focus has come to the view from a part of it: by a click beside the items, or as its mask goes. */
  override postFocus(event: any): void {
    super.postFocus(event);
    if (!this.isChanging()) {
      this.leaveOwnElement(event.relatedTarget);
    }
  }

  override onFocusLeave(event: any): void {
    if (this.itemFocused) {
      this.getNavigationModel().setPosition(null, event.event, false, true);
      this.itemFocused = false;
      this.syncTabStops();
    }
    super.onFocusLeave(event);
  }

  override enable(silent?: boolean, fromParent?: boolean): this {
    super.enable(silent, fromParent);
    if (!this.disabled && this.itemFocused === false) {
      this.syncTabStops();
    }
    return this;
  }

  override onRemoved(destroying?: boolean): void {
    super.onRemoved(destroying);
    if (!destroying && this.containsFocus) {
      this.onFocusLeave({});
    }
  }

  // ---- Store

  setStore(store: any): this {
    if (this.isBound) {
      this.bindStore(store ?? 'dova-empty-store');
    } else {
      this.store = store;
    }
    return this;
  }

  bindStore(given: any, initial?: boolean): this {
    const store = given ? findStore(given) : null;
    const { navigationModel } = this;
    if (store === this.store && !initial) {
      return this;
    }
    const selectionModel = store ? this.getSelectionModel() : this.selectionModel;
    if (selectionModel && !selectionModel.destroyed) {
      selectionModel.bindStore(store, initial);
      selectionModel.bindComponent(store ? this : null);
    }
    StoreHolder.prototype.bindStore.call(this, store, initial);
    if (navigationModel && !navigationModel.destroyed) {
      navigationModel.setStore(store);
    }
    if (store && this.componentLayoutCounter && !this.blockRefresh) {
      this.doFirstRefresh(store, !initial);
    }
    return this;
  }

  onBindStore(store: any, old?: any): void {
    if (store.isBufferedStore) {
      store.preserveScrollOnReload = this.preserveScrollOnReload;
    }
    if (old?.isBufferedStore) {
      delete old.preserveScrollOnReload;
    }
    this.lastRefreshLoadCount = undefined;
    this.setMaskBind(store);
    this.dataSource ??= store;
  }

  onUnbindStore(store: Store): void {
    this.leaveUpdates();
    this.setMaskBind(null);
    if (this.dataSource === store) {
      this.dataSource = null as never;
    }
  }

  getEmptyText(): string {
    return this.emptyText;
  }

  setEmptyText(text: string): this {
    if (text !== this.emptyText) {
      this.emptyText = text;
      this.refresh();
    }
    return this;
  }

  // ---- Selection

  applyNavigationModel(given: any): NavigationModel {
    return Factory.viewNavigation?.(given);
  }

  override publishState(property: string, value: unknown): void {
    // `getSelection` answers all records.
    super.publishState(property, property === 'selection' ? this.selection : value);
  }

  // ---- Items

  getItemSelector(): string {
    return this.itemSelector;
  }

  /** The item of a record or index; or the one that an element, an event's target or the element with an id lies in. */
  getNode(info: any): HTMLElement | null {
    if (!this.rendered || (!info && info !== 0)) {
      return null;
    }
    if (isNumber(info)) {
      return this.all.elements[info] ?? null;
    }
    return info.isModel
      ? this.getNodeByRecord(info)
      : this.findItemByChild(info.isEvent ? info.target : info);
  }

  /** The item of a record, also of one that has just left the store. */
  getNodeByRecord(record: Model | undefined): HTMLElement | null {
    const place = record ? this.placeOf(record, this.dataSource?.indexOf(record) ?? -1) : -1;
    return this.all.elements[place] ?? null;
  }

  /** Where a record's item stands in `all`: at the index expected, or anywhere else. */
  placeOf(record: Model, expected: number): number {
    const { all } = this;
    const { elements } = all;
    if (elements[expected]?._dovaRecord === record) {
      return expected;
    }
    const first = all.startIndex ?? 0;
    const end = first + all.getCount();
    for (let place = first; place < end; place++) {
      if (elements[place]?._dovaRecord === record) {
        return place;
      }
    }
    return -1;
  }

  /** The items from one index to another, both included. */
  getNodes(start = 0, end?: number): HTMLElement[] {
    return this.all.slice(start, end === undefined ? undefined : end + 1);
  }

  /** The index of an item, which is found in the ways of `getNode`. */
  indexOf(info: any): number {
    const node = this.getNode(info);
    this.writeStaleIndexes();
    const index = node?.getAttribute('data-recordIndex');
    return index ? Number(index) : node ? this.all.indexOf(node) : -1;
  }

  /** The record of an item's element or of its id. */
  getRecord(node: any): any {
    const id = getDom(node)?.getAttribute?.('data-recordId');
    return id ? (this.dataSource?.getByInternalId(id) ?? null) : null;
  }

  getRecords(nodes: ArrayLike<HTMLElement>): any[] {
    return Array.from(nodes, (node) => this.getRecord(node));
  }

  findItemByChild(child: any): HTMLElement | null {
    const selector = this.getItemSelector();
    const item = selector ? getDom(child)?.closest?.(selector) : null;
    return item && this.getTargetEl().contains(item) ? item : null;
  }

  findTargetByEvent(event: DovaEvent): HTMLElement | null {
    return this.findItemByChild(event.target);
  }

  addItemCls(info: any, cls: string): void {
    const node = this.getNode(info);
    if (node) {
      markNode(node, cls, true);
    }
  }

  removeItemCls(info: any, cls: string): void {
    const node = this.getNode(info);
    if (node) {
      markNode(node, cls, false);
    }
  }

  override doDestroy(): void {
    this.all.clear();
    this.tabGuardEl?.destroy();
    this.emptyEl = null;
    this.setItemsDraggable(false);
    this.bindStore(null);
    this.selModelRelayer?.destroy();
    destroy(this.navigationModel, this.selectionModel);
    super.doDestroy();
  }
}

/** A method of an older interface, which says so. */
function oldWay(message: string, call: (model: SelectionModel, args: any[]) => unknown) {
  return function (this: AbstractView, ...args: any[]): unknown {
    console.warn(`DataView: ${message}`);
    return call(this.getSelectionModel(), args);
  };
}
