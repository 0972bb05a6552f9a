import { Queryable } from '../../component/Queryable';
import { define } from '../../core/class/define';
import { Factory } from '../../core/class/Factory';
import { join } from '../../core/class/join';
import { MixedCollection } from '../../core/collection/MixedCollection';
import { destroy, isString } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import type { Model } from '../../data/model/Model';
import type { DovaElement } from '../../dom/DovaElement';
import { getActiveElement } from '../../dom/elementTabOrder';
import { Fly } from '../../dom/Fly';
import type { DovaEvent } from '../../event/DovaEvent';
import type { SelectionModel } from '../../selection/SelectionModel';
import type { AbstractView } from '../../view/AbstractView';
import { type ItemNode, linkedRecords } from '../../view/items';
import { NodeCache } from '../../view/NodeCache';
import { type InputName, View, type ViewEvents, type ViewOptions } from '../../view/View';
import { CellContext } from '../CellContext';
import type { ColumnManager } from '../ColumnManager';
import type { Column } from '../column/Column';
import type { Editing } from '../editing/Editing';
import type { AbstractSummary } from '../feature/AbstractSummary';
import { type Feature, makeFeature } from '../feature/Feature';
import type { RowBody } from '../feature/RowBody';
import type { FeatureConfig } from '../feature/types';
import type { HeaderContainer } from '../header/HeaderContainer';
import type { NavigationModel } from '../NavigationModel';
import { halfViewEvents, selectionEvents } from '../panel/relayedEvents';
import type { TablePanel } from '../panel/TablePanel';
import type { RowExpander } from '../plugin/RowExpander';
import { type ActionableMode, actionableMode } from './actionableMode';
import { type CellEvents, type CellHooks, cellEvents, cellHooks } from './cellEvents';
import { type CellHighlights, cellHighlights } from './cellHighlights';
import { makeCellValues, makeRowValues, makeTableValues } from './cellValues';
import { type CellWalking, cellWalking } from './cellWalking';
import { type ColumnMoves, columnMoves } from './columnMoves';
import { type ColumnWidths, columnWidths } from './columnWidths';
import { type ContentWidth, contentWidth } from './contentWidth';
import { type KeepingFocus, keepingFocus } from './keptFocus';
import { type RowHeights, rowHeights } from './rowHeights';
import { type RowLookups, rowLookups } from './rowLookups';
import { type RowNumbers, rowNumbers } from './rowNumbers';
import { type RowRendering, rowRendering } from './rowRendering';
import { type RowReuse, rowReuse } from './rowReuse';
import { type RowUpdates, rowUpdates } from './rowUpdates';
import type { TableScroller } from './TableScroller';
import { baseSteps, type TemplateChains, templateChains } from './templateChains';
import { type TableFocus, tableFocus } from './viewFocus';

type CellEvent = [
  view: TableView,
  cell: HTMLElement,
  cellIndex: number,
  record: any,
  row: HTMLElement,
  recordIndex: number,
  event: DovaEvent,
];
type RowEvent = [view: TableView, record: any, row: HTMLElement, recordIndex: number, event: DovaEvent];
type GroupEvent = [view: TableView, header: HTMLElement, groupName: string, event: DovaEvent];
export interface TableViewEvents
  extends ViewEvents<TableView>,
    Record<`${'before' | ''}cell${InputName}`, CellEvent>,
    Record<`row${InputName | 'mouseover' | 'mouseout'}`, RowEvent>,
    Record<`${'before' | ''}rowbody${InputName}`, [view: TableView, body: HTMLElement, event: DovaEvent]>,
    Record<`${'before' | ''}group${InputName}`, GroupEvent> {
  /** Before all others; false ends the event. */
  uievent: [
    type: string,
    view: TableView,
    cell: HTMLElement | null,
    recordIndex: number,
    cellIndex: number,
    event: DovaEvent,
    record: any,
    row: HTMLElement,
  ];
  beforeitemupdate: [record: any, index: number, item: HTMLElement, columns: Column[]];
  columnschanged: [headerCt: HeaderContainer];
  /** The body of a row has been opened or closed. The last argument is what it holds, if that is a component. */
  expandbody: [item: HTMLElement, record: any, body: HTMLElement, widget?: any];
  collapsebody: [item: HTMLElement, record: any, body: HTMLElement, widget?: any];
  /** A group has been opened or closed. Its title may not be drawn. */
  groupexpand: [view: TableView, header: HTMLElement | null, groupName: string];
  groupcollapse: [view: TableView, header: HTMLElement | null, groupName: string];
  rowfocus: [record: any, row: HTMLElement, index: number];
  cellfocus: [record: any, cell: DovaElement, position: CellContext];
  /** Against leaving the row by the Tab key by answering false. */
  beforerowexit: [
    view: TableView,
    event: DovaEvent,
    row: HTMLElement,
    next: HTMLElement | null,
    forward: boolean,
  ];
}

export interface TableViewOptions extends ViewOptions {
  /** Gives every second row a class. */
  stripeRows: boolean;
  /** Marks cells whose value has been edited. */
  markDirty: boolean;
  /** Answers more classes for a record's row. */
  getRowClass:
    | ((this: TableView, record: any, rowIndex: number, params: null, store: any) => string | undefined)
    | null;
  /** Whether people can select the cells' texts. */
  enableTextSelection: boolean;
  /** Whether rows can differ in height. */
  variableRowHeight: boolean;
  columnLines: boolean;
  rowLines: boolean;
  /** Class for a cell that has just changed, and how long until such cells are looked at again. */
  highlightClass: string;
  unhighlightDelay: number;
  /** What adds to the rows: configs with an `ftype`, or features. */
  features: FeatureConfig | readonly FeatureConfig[] | null;
  listeners: Listeners<TableViewEvents> | null;
}

/** Members of any view that rows need to be different. */
type Overridden =
  | 'getStoreListeners'
  | 'getViewRange'
  | 'handleUpdate'
  | 'onAdd'
  | 'onBindStore'
  | 'onDataLoad'
  | 'onDataRefresh'
  | 'onEndUpdate'
  | 'onRemove'
  | 'onReplace'
  | 'onResize'
  | 'onViewScroll'
  | 'refresh'
  | 'refreshNode'
  | 'refreshSize';

export interface TableView
  extends Omit<TableViewOptions, keyof ViewOptions>,
    TemplateChains,
    Omit<RowRendering, 'bufferRender' | 'collectData' | 'cleanupData'>,
    Omit<RowLookups, 'getNodeByRecord' | 'getRecord' | 'indexOf' | 'indexInStore'>,
    Omit<TableFocus, 'onFocusEnter' | 'onFocusLeave' | 'focusNode' | 'syncTabStops'>,
    Omit<KeepingFocus, 'takeFocusFrom' | 'returnFocus' | 'leaveOwnElement'>,
    ActionableMode,
    CellHighlights,
    CellHooks,
    CellWalking,
    ColumnMoves,
    ColumnWidths,
    ContentWidth,
    Omit<CellEvents, 'processItemEvent' | 'processSpecialEvent' | 'processContainerEvent'>,
    RowHeights,
    Omit<RowNumbers, 'writeIndex'>,
    RowReuse,
    Omit<RowUpdates, Overridden>,
    Queryable {
  all: NodeCache;
  getNavigationModel(): NavigationModel;
  getScrollable(): TableScroller;
  writeIndex(item: HTMLElement, index: number, row?: HTMLElement | null): void;
  /** With `isRefresh` the whole item is drawn anew. */
  handleUpdate(
    store: any,
    record: any,
    operation?: string,
    names?: readonly string[] | null,
    details?: any,
    isRefresh?: boolean,
  ): ItemNode | undefined;
}

/** Shows the records of a table panel as rows of cells, one table element for each record. */
export class TableView extends View {
  static {
    join(
      this,
      actionableMode,
      cellEvents,
      cellHighlights,
      cellHooks,
      cellWalking,
      columnMoves,
      columnWidths,
      contentWidth,
      keepingFocus,
      rowHeights,
      rowLookups,
      rowNumbers,
      rowRendering,
      rowReuse,
      rowUpdates,
      tableFocus,
      templateChains,
    );
    define(this, 'Dova.view.Table', {
      alternateClassName: 'Dova.grid.View',
      wtype: ['tableview', 'gridview'],
      mixins: { queryable: Queryable },
      inheritableStatics: { events: halfViewEvents, normalSideEvents: selectionEvents },
      config: { selectionModel: { type: 'rowmodel' } },
      isTableView: true,
      scrollable: true,
      scrollableType: 'table',
      componentLayout: 'tableview',
      baseCls: 'w-grid-view',
      ariaRole: 'rowgroup',
      rowAriaRole: 'row',
      cellAriaRole: 'gridcell',
      trackOver: true,
      stripeRows: true,
      markDirty: true,
      getRowClass: null,
      positionBody: true,
      refreshSelmodelOnRefresh: false,
      stripeOnUpdate: null,
      bodySelector: 'div.w-grid-item-container',
      nodeContainerSelector: 'div.w-grid-item-container',
      itemSelector: 'table.w-grid-item',
      rowSelector: 'tr.w-grid-row',
      cellSelector: 'td.w-grid-cell',
      sizerSelector: '.w-grid-cell',
      innerSelector: 'div.w-grid-cell-inner',
      itemCls: 'w-grid-item',
      selectedItemCls: 'w-grid-item-selected',
      altRowCls: 'w-grid-item-alt',
      rowClsRe: /\s*w-grid-item-alt\b/g,
      overItemCls: 'w-grid-item-over',
      unseenItemCls: 'w-grid-item-unseen',
      focusedItemCls: 'w-grid-item-focused',
      selectedCellCls: 'w-grid-cell-selected',
      dirtyCls: 'w-grid-dirty-cell',
      firstCls: 'w-grid-cell-first',
      lastCls: 'w-grid-cell-last',
      unselectableCls: 'w-unselectable',
      flatCls: 'w-grid-flat',
      tpl: baseSteps.tpl,
      rowTpl: baseSteps.rowTpl,
      outerRowTpl: baseSteps.outerRowTpl,
      cellTpl: baseSteps.cellTpl,
    });
  }

  /** What the view that stands for both halves of a locked panel fires too, and what it takes from one half alone. */
  declare static readonly events: readonly string[];
  declare static readonly normalSideEvents: readonly string[];

  declare readonly isTableView: true;
  /** The outermost panel, the one around the view, and the root header of its columns. */
  declare ownerGrid: TablePanel;
  declare grid: TablePanel;
  declare panel: TablePanel;
  declare headerCt: HeaderContainer;
  /** The element that holds the rows, after each refresh. */
  declare body: Fly;
  declare features: Feature[];
  declare featuresMC: MixedCollection;
  /** Set by features that group rows, or add some to those of records. */
  declare isGrouping?: boolean;
  declare isRowWrapped?: boolean;
  /** What draws sums, and whether they stand in the last record's item, which is higher then. */
  declare summaryFeature?: AbstractSummary;
  declare hasSummaryRow?: boolean;
  /** What draws second rows for the records, and what opens and closes them. */
  declare rowBodyFeature?: RowBody;
  declare rowExpander?: RowExpander;
  /** Finds what opens and closes the rows of a tree. */
  declare expanderSelector?: string;
  declare editingPlugin?: Editing | null;
  /** The other half of a locked panel, and which one this is. */
  declare lockingPartner?: TableView | null;
  declare isLockedView?: boolean;
  declare isNormalView?: boolean;
  /** While the element lies in what scrolls both halves, not in the panel. */
  declare ignoreDomPosition?: boolean;
  declare rowAriaRole: string;
  declare cellAriaRole: string;
  declare positionBody: boolean;
  /** What a buffered renderer takes for the height of a row until it has measured one. */
  declare rowHeight?: number;
  declare bodySelector: string;
  declare rowSelector: string;
  declare cellSelector: string;
  declare sizerSelector: string;
  declare innerSelector: string;
  declare altRowCls: string;
  /** Marks rows that the next frame leaves out, since they can't be seen. */
  declare unseenItemCls: string;
  declare rowClsRe: RegExp;
  declare focusedItemCls: string;
  declare selectedCellCls: string;
  declare dirtyCls: string;
  declare firstCls: string;
  declare lastCls: string;
  declare unselectableCls: string;
  declare flatCls: string;

  declare lastFocused?: CellContext | 'scrollbar' | null;
  /** The item whose controls are stops of the Tab key. */
  declare actionRow?: HTMLElement | null;

  constructor(options?: Partial<TableViewOptions>) {
    super(options);
  }

  /** Whether the focus is inside a cell, where Tab goes from control to control. */
  get actionableMode(): boolean {
    return !!this.getNavigationModel()?.actionPosition;
  }

  /** That cell, if it is one of this view. */
  get actionPosition(): CellContext | null {
    const position = this.getNavigationModel()?.actionPosition;
    return position?.view === this ? position : null;
  }

  /** Whether the focus is on a cell, or inside one. */
  get cellFocused(): boolean {
    const active = getActiveElement();
    return !!this.el && active !== this.el.dom && this.el.contains(active);
  }

  override construct(config?: any): void {
    if (config?.grid?.isTree) {
      this.baseCls = 'w-tree-view';
    }
    super.construct(config);
  }

  override initComponent(): void {
    const { grid, headerCt } = this;
    if (!this.getScrollable()) {
      // Headers, editors and sums go by the scroller of the rows, also where people can't scroll these.
      this.setScrollable({ x: false, y: false });
    }
    if (this.columnLines) {
      this.addCls(grid.colLinesCls);
    }
    if (this.rowLines) {
      this.addCls(grid.rowLinesCls);
    }
    this.body = new Fly();
    this.body.id = `${this.id}gridBody`;
    if (!this.trackOver) {
      this.overItemCls = null as never;
    }
    headerCt.view = this;
    grid.view = this;
    this.tableValues = makeTableValues();
    this.rowValues = makeRowValues();
    this.cellValues = makeCellValues();
    this.pass = null;
    this.itemNodes = new Map();
    this.initFeatures(grid);
    this.itemSelector = this.getItemSelector();
    this.all = new NodeCache(this as unknown as AbstractView);
    super.initComponent();
    this.relayEvents(headerCt, ['columnschanged']);
  }

  // ---- Features

  initFeatures(grid: TablePanel): void {
    this.tpl = this.lookupTpl('tpl');
    this.rowTpl = this.lookupTpl('rowTpl');
    this.addRowTpl(this.lookupTpl('outerRowTpl'));
    this.cellTpl = this.lookupTpl('cellTpl');
    this.featuresMC = new MixedCollection();
    this.features = this.constructFeatures() ?? [];
    for (const feature of this.features) {
      feature.view = this;
      feature.grid = grid;
      this.featuresMC.add(feature);
      feature.init(grid);
    }
  }

  constructFeatures(): Feature[] | undefined {
    return this.features?.map(makeFeature);
  }

  getFeature(id: string): any {
    return this.featuresMC?.get(id);
  }

  findFeature(ftype: string): any {
    return this.features?.find((feature) => feature.ftype === ftype);
  }

  hasActiveFeature(): boolean {
    return !!(this.isGrouping && this.store.isGrouped()) || !!this.isRowWrapped;
  }

  // ---- Columns

  getVisibleColumnManager(): ColumnManager {
    return this.ownerCt?.getVisibleColumnManager() ?? this.headerCt.visibleColumnManager;
  }

  getColumnManager(): ColumnManager {
    return this.ownerCt?.getColumnManager() ?? this.headerCt.columnManager;
  }

  getTopLevelVisibleColumnManager(): ColumnManager {
    return this.ownerGrid.getVisibleColumnManager();
  }

  getGridColumns(): Column[] {
    return this.getVisibleColumnManager().getColumns();
  }

  getHeaderAtIndex(index: number): Column | null {
    return this.getVisibleColumnManager().getHeaderAtIndex(index);
  }

  getHeaderCt(): HeaderContainer {
    return this.headerCt;
  }

  /** The position of a record's cell; without a column that of the component, as ever. */
  override getPosition(local?: boolean): [x: number, y: number];
  override getPosition(record: unknown, column: Column | number | null): CellContext;
  override getPosition(record?: any, column?: any): any {
    return column === undefined
      ? super.getPosition(record)
      : new CellContext(this).setPosition(record, column);
  }

  // ---- Selection

  /** The panel's options say which model to make, beside those of the view. */
  override applySelectionModel(given: any, old?: SelectionModel | null): SelectionModel {
    const owner: Partial<TablePanel> = this.ownerGrid ?? {};
    const wanted = !old && !given?.isSelectionModel ? (owner.selModel ?? this.selModel ?? given) : given;
    const locked = this.disableSelection ?? owner.disableSelection;
    if (wanted?.isSelectionModel) {
      wanted.allowDeselect = owner.allowDeselect || wanted.selectionMode !== 'SINGLE';
      wanted.setLocked(locked);
      return wanted;
    }
    const config = isString(wanted) ? { type: wanted } : wanted;
    const type = isString(wanted)
      ? wanted
      : (owner.selType ?? config?.selType ?? config?.type ?? given?.type);
    const mode = owner.simpleSelect ? 'SIMPLE' : owner.multiSelect ? 'MULTI' : undefined;
    return Factory.selection?.({
      allowDeselect: owner.allowDeselect,
      locked,
      ...(mode ? { mode } : {}),
      ...config,
      type,
    });
  }

  // ---- Stages of the component

  override beforeRender(): void {
    super.beforeRender();
    if (!this.enableTextSelection) {
      this.protoEl.addCls('w-unselectable');
    }
  }

  override getElConfig(): Record<string, any> {
    const { 'aria-hidden': _hidden, 'aria-disabled': _disabled, ...config } = super.getElConfig();
    return config;
  }

  override getRefItems(deep?: boolean): any[] {
    const items = super.getRefItems(deep);
    const contexts = Object.values(this.ownerGrid?.liveRowContexts ?? {});
    for (const widget of contexts.flatMap((context) => context.getWidgets())) {
      if (widget.el && this.el?.contains(widget.el)) {
        items.push(widget, ...((deep && widget.getRefItems?.(true)) || []));
      }
    }
    return items;
  }

  override getMaskTarget(): any {
    return this.ownerCt.body;
  }

  override isLayoutRoot(): boolean {
    return false;
  }

  override addTabGuard(): void {
    const isNew = !this.tabGuardEl;
    super.addTabGuard();
    if (isNew) {
      // A table has nothing but rows of cells.
      this.tabGuardEl.set({ role: 'row' });
      this.tabGuardEl.createChild({ role: 'gridcell' });
    }
  }

  /** The panel scrolls, not whoever asks all components to. */
  scrollToTop(): void {}

  addElListener(event: string, fn: (...args: any[]) => unknown, scope?: any): void {
    this.mon(this.el, event, fn, scope ?? this);
  }

  // ---- Items

  override appendNodes(fragment: DocumentFragment): void {
    const last = this.all.last(true);
    if (last) {
      last.after(fragment);
    } else {
      this.getNodeContainer().dom.appendChild(fragment);
    }
  }

  /** Whether each item is a row and nothing more. Steps that add no rows say so: `addsRows: false`. */
  isFlat(): boolean {
    let step = this.rowTpl;
    while (step.nextTpl && (step.addsRows === false || step.fn === baseSteps.outerRowTpl.fn)) {
      step = step.nextTpl;
    }
    return !step.nextTpl && !this.headerFns && !this.footerFns;
  }

  override collectNodes(): void {
    const { all } = this;
    all.fill(this.getItemsIn(this.getNodeContainer()?.dom), all.startIndex);
  }

  override writeItems(records: readonly Model[], startIndex: number): void {
    this.el.toggleCls(this.flatCls, this.isFlat());
    const isAlike = records.length > 1 && this.hasBaseRows();
    super.writeItems(isAlike ? records.slice(0, 1) : records, startIndex);
    const body: HTMLElement = this.getNodeContainer().dom;
    const { all } = this;
    this.sizeNewRows(body);
    this.leaveTabOrder(body);
    this.noteNodes(all.slice());
    if (isAlike) {
      const rest = this.copyItem(all.first(true), records.slice(1), startIndex + 1);
      body.append(rest.fragment);
      all.fill([...all.slice(), ...rest.children], startIndex);
    }
  }

  override doRemove(record: Model, index: number): void {
    this.forgetNodes(this.all.slice(index, index + 1));
    super.doRemove(record, index);
  }

  override fireItemMutationEvent(event: string, ...args: any[]): boolean {
    const goesOn = super.fireItemMutationEvent(event, ...args);
    if (event === 'itemremove') {
      this.forgetNodes(args[2] as ItemNode[]);
    }
    return goesOn;
  }

  /** Items know their indexes from the list that holds them. Their widgets have to be told. */
  override updateIndexes(start = 0): void {
    const { all, ownerGrid } = this;
    if (ownerGrid?.hasRowContexts()) {
      const first = Math.max(start, all.startIndex);
      ownerGrid.onItemAdd(linkedRecords(all.slice(first)), first);
    }
  }

  override doDestroy(): void {
    this.bindStore(null);
    destroy(this.featuresMC.items);
    this.body.destroy();
    super.doDestroy();
    this.all.destroy();
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    tableview: { type: TableView; options: TableViewOptions };
    gridview: Widgets['tableview'];
  }
}
