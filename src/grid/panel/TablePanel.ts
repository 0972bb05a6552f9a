import { layoutQueue } from '../../component/members/layoutRequests';
import type { Items } from '../../component/widgets';
import { ClassManager } from '../../core/class/ClassManager';
import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { DelayedTask } from '../../core/DelayedTask';
import { destroy, isArray } from '../../core/lang';
import type { ListenerHandle, Listeners } from '../../core/Observable';
import type { StoreState } from '../../data/store/AbstractStore';
import type { Store } from '../../data/store/Store';
import { findStore } from '../../data/store/StoreManager';
import type { StoreConfig } from '../../data/types';
import type { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import { isTyping } from '../../event/textKeys';
import type { Menu } from '../../menu/Menu';
import { getOpenSizeModel } from '../../panel/openSizeModel';
import type { PanelEvents, PanelOptions } from '../../panel/options';
import { Panel } from '../../panel/Panel';
import type { Scroller } from '../../scroll/Scroller';
import type { SelectionModel } from '../../selection/SelectionModel';
import type { SelectionModelConfig } from '../../selection/types';
import type { CellContext } from '../CellContext';
import type { ColumnManager } from '../ColumnManager';
import type { Column, ColumnItem } from '../column/Column';
import type { Editing, EditingEvents } from '../editing/Editing';
import type { FeatureConfig } from '../feature/types';
import { HeaderContainer, type HeaderContainerOptions, type HeaderEvents } from '../header/HeaderContainer';
import type { HalfPanel, LockingPanel } from '../locking/Lockable';
import type { LockableOptions } from '../locking/options';
import type { NavigationModel } from '../NavigationModel';
import type { Extension } from '../selection/extension';
import type { Selection } from '../selection/Selection';
import type { Actionable } from '../view/actionableMode';
import type { TableView, TableViewEvents, TableViewOptions } from '../view/TableView';
import { type PanelState, panelState } from './panelState';
import { type Reconfiguring, reconfiguring } from './reconfiguring';
import { headerEvents, viewEvents } from './relayedEvents';
import { type RowContexts, rowContexts } from './rowContexts';
import { type ScrollingToRows, scrollingToRows } from './scrollingToRows';
import { type ViewCreation, viewCreation } from './viewCreation';

type Change = [
  panel: TablePanel,
  store: any,
  columns: ColumnItem[],
  formerStore: any,
  formerColumns: Column[],
];
export interface TablePanelEvents
  extends Omit<TableViewEvents, keyof PanelEvents | keyof HeaderEvents>,
    Omit<EditingEvents, 'afteredit'>,
    HeaderEvents,
    PanelEvents {
  headermenucreate: [panel: TablePanel, menu: Menu, headerCt: HeaderContainer];
  filterchange: [store: any, filters: any[]];
  groupchange: [store: any, grouper: any];
  /** Listeners may add columns to those that are to come. */
  beforereconfigure: Change;
  reconfigure: Change;
  actionablemodechange: [enabled: boolean];
  cellactivate: [panel: TablePanel, position: CellContext];
  /** Columns are about to be put on the two sides of a split panel. Listeners may change both lists. */
  processcolumns: [panel: TablePanel, locked: Column[], normal: Column[]];
  /** A column has come to the locked side, or left it. */
  lockcolumn: [panel: TablePanel, column: Column];
  unlockcolumn: [panel: TablePanel, column: Column];
  /** A selection like in a spreadsheet is about to take in an area beside it. False keeps it as it is. */
  beforeselectionextend: [panel: TablePanel, selection: Selection, extension: Extension | null];
  /** The area that its handle has been dragged over so far, null for none. */
  selectionextenderdrag: [panel: TablePanel, selection: Selection, extension: Extension | null];
}

export interface TablePanelOptions extends PanelOptions, LockableOptions {
  /** The store, its id or its config. */
  store: StoreConfig | null;
  /** The columns, or options of the header container with the columns as its `items`, or the container itself. */
  columns: readonly ColumnItem[] | Partial<HeaderContainerOptions> | HeaderContainer;
  /** The same by its older name. */
  colModel: TablePanelOptions['columns'];
  viewConfig: Partial<TableViewOptions> & { scroll?: TablePanelOptions['scroll'] };
  viewType: string;
  features: FeatureConfig | readonly FeatureConfig[] | null;
  selModel: SelectionModelConfig | null;
  selType: string;
  simpleSelect: boolean;
  multiSelect: boolean;
  allowDeselect: boolean;
  disableSelection: boolean;
  /** The record selected last. */
  selection: any;
  /** The position of the focused cell. */
  focused: CellContext | null;
  /** Whether there are headers; by default their texts decide. */
  hideHeaders: boolean | null;
  headerBorders: boolean;
  /** Loads the store once the panel is made, or when one that is set later can first be seen. */
  autoLoad: boolean;
  /** Draws only the rows around those that can be seen. */
  bufferedRenderer: any;
  variableRowHeight: boolean;
  numFromEdge: number;
  trailingBufferZone: number;
  leadingBufferZone: number;
  scrollToLoadBuffer: number;
  deferRowRender: boolean;
  sortableColumns: boolean;
  /** Whether a click on a second column sorts by both. */
  multiColumnSort: boolean;
  enableColumnMove: boolean;
  enableColumnResize: boolean;
  enableColumnHide: boolean;
  sealedColumns: boolean;
  /** Splits the panel into a locked and a scrolling half. */
  enableLocking: boolean;
  columnLines: boolean;
  rowLines: boolean;
  forceFit: boolean;
  /** Markup for a panel without records. */
  emptyText: string;
  /** An older way to say which axes scroll: "both", "vertical", "horizontal", "none". */
  scroll: boolean | 'both' | 'vertical' | 'horizontal' | 'none';
  trackMouseOver: boolean;
  throttledUpdate: boolean;
  /** False draws all rows anew when a column moves. */
  optimizedColumnMove: boolean;
  /** Keeps room for the scroll bar at all times. */
  reserveScrollbar: boolean;
  /** View model for each row, for widgets that bind to its record. */
  rowViewModel: any;
  items: Items;
  listeners: Listeners<TablePanelEvents> | null;
}

type OwnOptions = Omit<
  TablePanelOptions,
  | keyof PanelOptions
  | keyof LockableOptions
  | 'columns'
  | 'colModel'
  | 'store'
  | 'selection'
  | 'focused'
  | 'hideHeaders'
  | 'features'
  | 'selModel'
>;

export interface TablePanel
  extends OwnOptions,
    Reconfiguring,
    RowContexts,
    ViewCreation,
    ScrollingToRows,
    Omit<PanelState, 'getState' | 'applyState'> {
  colModel: any;
  selection: any;
  focused: CellContext | null;
  getSelection(): any[];
  setSelection(record: any): this;
  getFocused(): CellContext | null;
  setFocused(position: CellContext | null): this;
  store: any;
  /** Options of features, or features. */
  features: any[];
  getHideHeaders(): boolean | null;
  setHideHeaders(hide: boolean | null): this;
  getHeaderBorders(): boolean;
  setHeaderBorders(borders: boolean): this;
}

/** Shows the records of a store as a table: headers, and below them a view with a row for each record. */
export class TablePanel extends Panel {
  static {
    join(this, panelState, reconfiguring, rowContexts, scrollingToRows, viewCreation);
    define(this, 'Dova.panel.Table', {
      wtype: 'tablepanel',
      config: { selection: null, focused: null, hideHeaders: null, headerBorders: true },
      publishes: 'selection',
      twoWayBindable: 'selection',
      isTablePanel: true,
      extraBaseCls: 'w-grid',
      extraBodyCls: 'w-grid-body',
      colLinesCls: 'w-grid-with-col-lines',
      rowLinesCls: 'w-grid-with-row-lines',
      noRowLinesCls: 'w-grid-no-row-lines',
      hiddenHeaderCtCls: 'w-grid-header-ct-hidden',
      hiddenHeaderCls: 'w-grid-header-hidden',
      noHeaderBordersCls: 'w-no-header-borders',
      actionableModeCls: 'w-grid-actionable',
      resizeMarkerCls: 'w-grid-resize-marker',
      emptyCls: 'w-grid-empty',
      defaultBindProperty: 'store',
      layout: 'fit',
      // The headers tell the width of a panel that has none.
      shrinkWrapDock: 2,
      ariaRole: 'presentation',
      // Titles and tool bars are no part of a table.
      ariaEl: 'body',
      focusable: true,
      viewType: null,
      ownerGrid: null,
      hasView: false,
      scrollerOwner: true,
      autoLoad: false,
      bufferedRenderer: true,
      variableRowHeight: false,
      numFromEdge: 2,
      trailingBufferZone: 10,
      leadingBufferZone: 20,
      deferRowRender: false,
      sortableColumns: true,
      multiColumnSort: false,
      enableColumnMove: true,
      enableColumnResize: true,
      sealedColumns: false,
      enableLocking: false,
      rowLines: true,
    });
  }

  declare readonly isTablePanel: true;
  declare isTree?: boolean;
  /** The panel itself, or the outer one of a locked half. */
  declare ownerGrid: TablePanel;
  declare headerCt: HeaderContainer;
  declare view: TableView;
  declare hasView: boolean;
  /** What the panel was given; once it is made the leaf columns. */
  // biome-ignore lint/plugin/declared-any: configs, and then columns
  declare columns: any;
  declare columnManager: ColumnManager;
  declare visibleColumnManager: ColumnManager;
  declare selModel: SelectionModel;
  declare ignoreNextSelection?: boolean;
  declare hasHadSelection?: boolean;
  /** What can take over a cell in actionable mode. */
  declare actionables: Actionable[];
  /** Whether some plug-in edits the records. */
  declare isEditable?: boolean;
  declare editingPlugin?: Editing | null;
  declare editorEventRelayers?: ListenerHandle | null;
  /** Switches the filters of all columns off. The plug-in "gridfilters" brings it. */
  declare clearFilters?: () => void;
  /** How many columns have got a `headerId`. */
  declare headerCounter?: number;
  /** What they are named after in saved state. */
  declare columnStateNames?: string[];
  /** Saved state of a store that hasn't come yet. */
  declare waitingStoreState?: StoreState | null;
  /** What the application has given the store, and what people chose on an earlier visit has taken the place of. */
  declare replacedStoreState?: StoreState;
  /** The order, groups and filters that the application has given the store: states tell only of others. */
  declare givenStoreState?: StoreState;
  /** Saved state of columns that haven't come yet. */
  declare waitingColumns?: object[] | null;
  declare reconfiguring?: boolean;
  declare scrollerOwner: boolean;
  declare scrollXPos?: number | null;
  declare scrollTask: DelayedTask;
  declare storeRelayers?: ListenerHandle | null;
  declare autoLoadListener?: ListenerHandle | null;
  declare extraBaseCls: string;
  declare extraBodyCls: string;
  declare colLinesCls: string;
  declare rowLinesCls: string;
  declare noRowLinesCls: string;
  declare hiddenHeaderCtCls: string;
  declare hiddenHeaderCls: string;
  declare noHeaderBordersCls: string;
  declare actionableModeCls: string;
  declare resizeMarkerCls: string;
  declare emptyCls: string;

  // Of panels whose class can be split into halves
  declare lockable?: boolean;
  declare isLocked?: boolean;
  declare lockedGrid?: HalfPanel;
  declare normalGrid?: HalfPanel;
  /** The panel around a half. */
  declare ownerLockable?: LockingPanel;
  declare syncRowHeight?: boolean;
  declare syncRowHeightOnNextLayout?: boolean;
  /** Whether rows had to be given the heights of those beside them. */
  declare hasUnevenRows?: boolean;
  declare injectLockable: () => void;
  declare afterInjectLockable: () => void;
  declare reconfigureLockable: (store: any, columns?: ColumnItem[], allowUnbind?: boolean) => void;
  declare afterReconfigureLockable: () => void;
  declare destroyLockable: () => void;
  declare syncLockableLayout?: () => void;
  declare lockingBodyCls?: string;
  /** Moves a column to the locked half: to its end, unless told otherwise. */
  declare lock: (column?: Column, index?: number) => void;
  /** Moves a column to the normal half: to its start, unless told otherwise. */
  declare unlock: (column?: Column, index?: number) => void;
  /** Gives rows that stand beside each other the height of the higher one now. */
  declare syncRowHeights: () => void;

  constructor(options?: Partial<TablePanelOptions>) {
    super(options as Partial<PanelOptions>);
  }

  override construct(config?: any): void {
    this.ownerGrid = config?.ownerGrid ?? this;
    this.actionables = this.ownerGrid.actionables ?? [];
    this.liveRowContexts = {};
    this.freeRowContexts = [];
    super.construct(config);
    const { store } = this;
    if (store) {
      store.trackStateChanges = true;
      this.noteGivenState();
      if (this.autoLoad && !store.isEmptyStore) {
        store.load();
      }
    }
  }

  override initComponent(): void {
    const columns: any = this.columns ?? this.colModel ?? [];
    this.store = findStore(this.store || 'dova-empty-store');
    this.enableLocking ||= this.hasLockedColumns(columns);
    this.plugins = this.constructPlugins();
    this.addBodyCls([
      ...(this.columnLines ? [this.colLinesCls] : []),
      this.rowLines ? this.rowLinesCls : this.noRowLinesCls,
      this.extraBodyCls,
    ]);
    if (this.enableLocking) {
      if (!(this as any).mixins.lockable) {
        // The class learns to have halves when the first of its panels needs them.
        (this.self as any).mixin('lockable', ClassManager.get('Dova.grid.locking.Lockable'));
      }
      this.injectLockable();
    } else {
      this.headerCt = this.createHeaderCt(columns);
    }
    this.columns = this.headerCt.getGridColumns();
    this.scrollTask = new DelayedTask(this.syncHorizontalScroll, this);
    this.cls = [this.cls ?? [], this.extraBaseCls].flat();
    this.autoScroll = undefined;
    this.bufferedRenderer =
      this.plugins?.find((plugin: any) => plugin.isBufferedRenderer) ?? this.bufferedRenderer;
    if (!this.hasView) {
      this.initView();
    }
    const { view } = this;
    this.selModel = view.getSelectionModel();
    this.mon(this.selModel, {
      lastselectedchanged: this.updateBindSelection,
      selectionchange: this.updateBindSelection,
      scope: this,
    });
    this.relayEvents(view, viewEvents);
    if (!this.selModel.isSpreadsheetModel) {
      this.relayEvents(view, ['selectionchange']);
    }
    super.initComponent();
    if (this.lockable) {
      this.afterInjectLockable();
    }
    if (this.selection) {
      // The selection was given before there was a view.
      this.updateSelection(this.selection);
    }
    this.addStateEvents(
      'columnresize',
      'columnmove',
      'columnhide',
      'columnshow',
      'sortchange',
      'filterchange',
      'groupchange',
    );
  }

  private createHeaderCt(given: any): HeaderContainer {
    const { forceFit, sortableColumns, enableColumnMove, enableColumnResize, enableColumnHide } = this;
    let headerCt = given;
    if (given.isRootHeader) {
      const { columnManager, visibleColumnManager } = given;
      Object.assign(given, { grid: this, forceFit: !!forceFit });
      Object.assign(this, { columnManager, visibleColumnManager });
    } else {
      headerCt = new HeaderContainer({
        ...(isArray(given) ? { items: given } : given),
        grid: this,
        forceFit: !!forceFit,
        sortable: sortableColumns,
        enableColumnMove,
        enableColumnResize,
        columnLines: this.columnLines,
        sealed: this.sealedColumns,
      });
    }
    if (enableColumnHide !== undefined) {
      headerCt.enableColumnHide = enableColumnHide;
    }
    return headerCt;
  }

  private initView(): void {
    const { headerCt, store } = this;
    if (store.isBufferedStore && !store.getRemoteSort()) {
      for (const column of this.columns) {
        column.sortable = false;
      }
    }
    this.relayHeaderCtEvents(headerCt);
    this.features = [this.features ?? []].flat();
    this.dockedItems = [headerCt, ...[this.dockedItems ?? []].flat()] as never;
    const view = this.getView();
    this.items = [view] as never;
    this.hasView = true;
    this.bindStore(store);
    this.mon(view, { viewready: this.onViewReady, refresh: this.onRestoreHorzScroll, scope: this });
    this.syncHeaderVisibility();
  }

  relayHeaderCtEvents(headerCt: HeaderContainer): void {
    this.relayEvents(headerCt, headerEvents);
  }

  /** Whether a column wants to be locked. */
  hasLockedColumns(given: any): boolean {
    const columns = isArray(given) ? given : (given?.items?.items ?? given?.items ?? []);
    return columns.some((column: any) => column?.locked && !column.processed);
  }

  // ---- Parts

  /** The panels that have the rows: both halves of a split one, the locked one first, or else the panel itself. */
  getHalves(): TablePanel[] {
    const { lockedGrid, normalGrid } = this;
    return lockedGrid && normalGrid ? [lockedGrid, normalGrid] : [this];
  }

  /** Rows of all halves change in here, as those of one view do in its own method of this name. */
  changeRows(change: () => void): void {
    const inner = this.getHalves().reduce(
      (next, { view }) =>
        () =>
          view.changeRows(next),
      change,
    );
    inner();
  }

  getHeaderContainer(): HeaderContainer {
    return this.getView().getHeaderCt();
  }

  /** All leaf columns. */
  getColumns(): Column[] {
    return this.getColumnManager().getColumns();
  }

  getVisibleColumns(): Column[] {
    return this.getVisibleColumnManager().getColumns();
  }

  getColumnManager(): ColumnManager {
    return this.columnManager;
  }

  getVisibleColumnManager(): ColumnManager {
    return this.visibleColumnManager;
  }

  getTopLevelColumnManager(): ColumnManager {
    return this.ownerGrid.getColumnManager();
  }

  getTopLevelVisibleColumnManager(): ColumnManager {
    return this.ownerGrid.getVisibleColumnManager();
  }

  getSelectionModel(): SelectionModel {
    return this.getView().getSelectionModel();
  }

  /** Whether the focus is inside a cell. */
  get actionableMode(): boolean {
    return !!this.view?.getNavigationModel()?.actionPosition;
  }

  getNavigationModel(): NavigationModel {
    return this.getView().getNavigationModel();
  }

  getSelection(): any[] {
    return this.getSelectionModel().getSelection();
  }

  getStore(): Store {
    return this.store;
  }

  override publishState(property: string, value: unknown): void {
    // `getSelection` answers all records.
    super.publishState(property, property === 'selection' ? this.selection : value);
  }

  disableColumnHeaders(): void {
    this.headerCt.disable();
  }

  enableColumnHeaders(): void {
    this.headerCt.enable();
  }

  /** Where editors are rendered. */
  getEditorParent(): DovaElement {
    return this.body;
  }

  /** Lets an object take over cells in actionable mode. */
  registerActionable(actionable: Actionable): void {
    if (!this.actionables.includes(actionable)) {
      this.actionables.push(actionable);
    }
  }

  unregisterActionable(actionable: Actionable): void {
    const index = this.actionables.indexOf(actionable);
    if (index >= 0) {
      this.actionables.splice(index, 1);
    }
  }

  /**
   * Has the focus go into a cell, where Tab leads from control to control, or back to the cells. Answers true when
   * that has changed anything.
   */
  setActionableMode(enabled: boolean, position?: CellContext | null): boolean | undefined {
    const { ownerGrid } = this;
    const { view } = ownerGrid;
    if (ownerGrid.destroying || ownerGrid.destroyed || view.setActionableMode(enabled, position) === false) {
      return undefined;
    }
    ownerGrid.fireEvent('actionablemodechange', enabled);
    ownerGrid.toggleCls(this.actionableModeCls, enabled);
    return true;
  }

  /** Keys that are typed into a field of a tool bar aren't meant for the rows. */
  override isForeignKey(event: DovaEvent): boolean {
    return super.isForeignKey(event) || (isTyping(event) && event.getKey() === event.ENTER);
  }

  updateHideHeaders(): void {
    if (!this.isConfiguring && this.hasView) {
      this.syncHeaderVisibility();
    }
  }

  updateHeaderBorders(borders: boolean): void {
    this.toggleCls(this.noHeaderBordersCls, !borders);
  }

  // ---- The view scrolls and has the focus

  override getScrollable(): Scroller {
    const { scrollable } = this;
    return scrollable?.isScroller ? scrollable : this.view?.getScrollable();
  }

  override applyScrollable(scrollable: any): any {
    (this.normalGrid ?? this).view?.setScrollable(scrollable);
    return scrollable;
  }

  override setAutoScroll(): any {
    return this;
  }

  override getOverflowEl(): null {
    return null;
  }

  override getFocusEl(): any {
    return this.view?.getFocusEl() ?? null;
  }

  override focus(...args: any[]): any {
    // The rows of a collapsed panel would hand the focus back to it.
    return this.destroyed || this.collapsed ? super.focus(...args) : this.getView().focus(...args);
  }

  override initFocusableElement(): void {}

  // ---- Headers that change

  onHeaderMove(_headerCt: HeaderContainer, _column: Column, count: number, from: number, to: number): void {
    if (this.optimizedColumnMove === false) {
      this.refreshRows();
    } else {
      this.view.moveColumn(from, to, count);
    }
    this.delayScroll();
  }

  onHeaderHide(headerCt: HeaderContainer, _column: Column): void {
    if (!headerCt.childHideCount) {
      this.refreshRows();
    }
  }

  onHeaderShow(_headerCt: HeaderContainer, _column: Column): void {
    this.refreshRows();
  }

  onHeadersChanged(_headerCt: HeaderContainer, _column: Column | null): void {
    if (this.rendered && !this.reconfiguring) {
      this.refreshRows();
      this.delayScroll();
    }
  }

  /** Draws the rows anew: at once, or in the layout that follows all changes which are being made. */
  private refreshRows(): void {
    const { view } = this;
    if (!view.refreshCounter) {
      return;
    }
    if (layoutQueue.layoutSuspendCount) {
      view.refreshNeeded = true;
      view.updateLayout();
    } else {
      view.refreshView();
    }
  }

  onHeaderResize(_headerCt: HeaderContainer, _column: Column, _width: number): void {}
  onStoreLoad(): void {}
  saveScrollPos(): void {}
  restoreScrollPos(): void {}

  /** When the last sorter goes the rows stay as they are, and no column tells of it. */
  onStoreSort(): void {
    this.headerCt.setSortState();
    this.ownerGrid.onStateChange();
  }

  onViewReady(): void {
    this.fireEvent('viewready', this);
  }

  // ---- Stages of the component

  override beforeRender(): void {
    if (this.lockable) {
      this.addBodyCls(this.lockingBodyCls as string);
    } else {
      this.initBufferedRenderer();
      this.ariaRenderAttributes = {
        ...this.ariaRenderAttributes,
        'aria-readonly': !this.isEditable,
        'aria-multiselectable': this.selModel.selectionMode !== 'SINGLE',
      };
    }
    super.beforeRender();
  }

  override initRenderData(): Record<string, any> {
    const data = super.initRenderData();
    this.bodyAriaRole = this.ariaRole as string;
    this.bodyAriaRenderAttributes = data.ariaAttributes;
    return data;
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    if (!this.lockable) {
      this.ariaEl.set({ 'aria-owns': `${this.headerCt.id} ${this.view.id}` });
    }
  }

  /** A panel that grows with its rows shows them all. Others draw only some, unless told otherwise. */
  private initBufferedRenderer(): void {
    const name = 'Dova.grid.plugin.BufferedRenderer';
    const growsWithRows = this.getSizeModel().height.auto && getOpenSizeModel(this).height.auto;
    if (growsWithRows || !ClassManager.get(name)) {
      this.bufferedRenderer = false;
    }
    if (this.bufferedRenderer && !this.bufferedRenderer.isBufferedRenderer) {
      const config: Record<string, any> = { wclass: name };
      for (const option of [
        'variableRowHeight',
        'numFromEdge',
        'trailingBufferZone',
        'leadingBufferZone',
        'scrollToLoadBuffer',
      ] as const) {
        if (this[option] !== undefined) {
          config[option] = this[option];
        }
      }
      this.bufferedRenderer = this.addPlugin(config);
    }
  }

  override beforeLayout(): void {
    (this as any).mixins.lockable?.beforeLayout?.call(this);
    super.beforeLayout();
  }

  override afterLayout(layout: any): void {
    (this as any).mixins.lockable?.syncLockableLayout?.call(this);
    super.afterLayout(layout);
  }

  override onHide(...args: any[]): void {
    this.view.onOwnerGridHide();
    super.onHide(...args);
  }

  override onShow(...args: any[]): void {
    super.onShow(...args);
    this.view.onOwnerGridShow();
  }

  override afterCollapse(animated: any): void {
    this.saveScrollPos();
    super.afterCollapse(animated);
  }

  override afterExpand(animated: any): void {
    super.afterExpand(animated);
    this.restoreScrollPos();
  }

  override doDestroy(): void {
    if (this.lockable) {
      this.destroyLockable();
    }
    this.scrollTask.cancel();
    destroy(this.plugins);
    this.destroyRowContexts();
    super.doDestroy();
    this.unbindStore();
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    tablepanel: { type: TablePanel; options: TablePanelOptions };
  }
}
