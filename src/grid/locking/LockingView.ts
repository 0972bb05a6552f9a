/*
 * Builds both halves of a locked grid or tree and stands in front of their two table views.
 * Construction runs in a fixed order: the navigation model, the locked half, the normal half that
 * borrows from it, then the relaying of events and the binding of the data source. Calls about a
 * column are routed to the half that holds it, while most calls about rows go to the normal view.
 * Both views share one selection model and one navigation model, which are destroyed here. The
 * panel calls in again once its scrolling element exists.
 */
import { Component } from '../../component/Component';
import { Focusable } from '../../component/Focusable';
import { widget } from '../../component/widgets';
import { create, define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { destroy, emptyFn, isObject, resumeLayouts, suspendLayouts } from '../../core/lang';
import { type ListenerHandle, Observable } from '../../core/Observable';
import { StoreHolder } from '../../core/StoreHolder';
import type { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';
import type { DovaElement } from '../../dom/DovaElement';
import type { LockingScroller } from '../../scroll/LockingScroller';
import type { SelectionModel } from '../../selection/SelectionModel';
import type { ItemSource } from '../../view/items';
import { viewCover } from '../../view/viewCover';
import { viewRefresh } from '../../view/viewRefresh';
import { CellContext } from '../CellContext';
import type { ColumnManager } from '../ColumnManager';
import type { Column } from '../column/Column';
import type { NavigationModel } from '../NavigationModel';
import type { TablePanel } from '../panel/TablePanel';
import { TableView } from '../view/TableView';
import type { HalfPanel, LockingPanel } from './Lockable';
import type { LockingHeader } from './LockingHeader';
import { type ViewRelays, viewRelays } from './viewRelays';

/**
 * Both halves need a `viewConfig` object of their own, because `makeHalves` writes into it with
 * `Object.assign`, which throws for a target that is undefined. The objects given here are
 * changed, not copied.
 */
interface LockingViewOptions {
  ownerGrid: LockingPanel;
  /** Options of the halves. */
  locked: Record<string, any>;
  normal: Record<string, any>;
  loadMask: any;
}

/**
 * Merged with the class of the same name, this gives types to members that arrive on the prototype
 * at run time through `join` and the mixins.
 */
export interface LockingView
  extends ViewRelays,
    Pick<StoreHolder, 'bindStore' | 'setStore'>,
    Pick<Component, 'up'>,
    Pick<typeof viewRefresh, 'doFirstRefresh' | 'applyFirstRefresh'> {}

const { cellSelector, selectedCellCls, selectedItemCls } = TableView.prototype;
const { doFirstRefresh, applyFirstRefresh } = viewRefresh;

/**
 * A collapsed half still exists but has no rows to show, so it counts like a hidden one when focus
 * or a row's partner is looked for.
 */
const isShown = (half: TablePanel): boolean => half.isVisible() && !half.collapsed;

/**
 * The view of a panel with two halves. It makes the halves, hears the store for both of their views, and answers for
 * them like a single one. It has no element of its own.
 */
export class LockingView extends Observable {
  static {
    join(this, viewRelays, { up: Component.prototype.up, doFirstRefresh, applyFirstRefresh });
    define(this, 'Dova.grid.locking.View', {
      alternateClassName: 'Dova.grid.LockingView',
      mixins: { storeholder: StoreHolder, focusable: Focusable },
      isLockingView: true,
      loadMask: true,
      rendered: false,
      focusable: true,
      cellSelector,
      selectedCellCls,
      selectedItemCls,
    });
  }

  /**
   * `declare` emits no code, so the values that `define` puts on the prototype, such as `rendered:
   * false`, stay visible until an instance sets its own.
   */
  declare readonly isLockingView: true;
  declare readonly cellSelector: string;
  declare ownerGrid: LockingPanel;
  declare lockedGrid: HalfPanel;
  declare normalGrid: HalfPanel;
  declare lockedView: TableView;
  declare normalView: TableView;
  declare headerCt: LockingHeader;
  declare selModel: SelectionModel;
  declare navigationModel: NavigationModel;
  /** The rows of the normal view, by their indexes. */
  declare all: TableView['all'];
  declare itemSelector: string;
  declare store: Store;
  /** Where the rows come from: the store, or one made from it. */
  declare dataSource: ItemSource;
  /** The element that scrolls both views. */
  declare el: DovaElement;
  declare rendered: boolean;
  declare loadMask: TableView['loadMask'];
  declare loadingText: string;
  declare loadingCls: string;
  declare loadingUseMsg: boolean;
  /**
   * Kept so that `destroy` can end the relaying of each view's events.
   */
  declare lockedViewEventRelayers: ListenerHandle;
  declare normalViewEventRelayers: ListenerHandle;

  constructor(options: LockingViewOptions) {
    super(options);
  }

  override construct(options: LockingViewOptions): void {
    const { ownerGrid, locked, normal } = options;
    this.ownerGrid = ownerGrid;
    // Set before the halves are made, so the panel already has its view while they are being
    // created.
    ownerGrid.view = this as never;
    this.store = ownerGrid.store;
    // With `??` an explicit `false` switches the mask off; undefined or null falls back to the
    // `true` on the prototype.
    this.loadMask = options.loadMask ?? this.loadMask;
    // Decided by the exact wtype of the locked half: 'treepanel' leads to `view.navigation.tree`,
    // anything else to `view.navigation.grid`.
    const type = locked.wtype === 'treepanel' ? 'tree' : 'grid';
    this.navigationModel = create(`view.navigation.${type}`, this);
    this.makeHalves(locked, normal);
    super.construct();
    this.relayViews();
    const { loadingText, loadingCls, loadingUseMsg, itemSelector, all, dataSource } = this.normalView;
    // Copied once, so replacing one of these on the normal view later isn't seen here. `all` is
    // the same object in both, which keeps the rows current. `emptyText` is a getter instead and
    // follows changes.
    Object.assign(this, { loadingText, loadingCls, loadingUseMsg, itemSelector, all });
    // Comes last because the data source is known only when the normal view exists. The name
    // 'dataSource' has to match the one that `destroy` unbinds with.
    this.bindStore(dataSource, true, 'dataSource');
  }

  // ---- The halves

  private makeHalves(locked: Record<string, any>, normal: Record<string, any>): void {
    const { ownerGrid, navigationModel } = this;
    // The locked view's own `bindStore` does nothing, and that of the normal view, further down,
    // leads to `subViewBindStore`. So binding goes through this object instead of happening once
    // per half.
    Object.assign(locked.viewConfig, { bindStore: emptyFn, isLockedView: true, navigationModel });
    // The locked half must come first: its view supplies the selection model for the normal half
    // and, in a tree, also the store and the row styling.
    this.lockedGrid = ownerGrid.lockedGrid = widget(locked as { wtype: string });
    this.lockedView = this.lockedGrid.getView();
    this.selModel = this.lockedView.getSelectionModel();
    if (this.lockedGrid.isTree) {
      // Rows that slide in one half alone would tear the two apart.
      (this.lockedView as any).animate = false;
      normal.store = this.lockedView.store;
      normal.viewConfig.stripeRows = this.lockedView.stripeRows;
      normal.rowLines = this.lockedGrid.rowLines;
    }
    Object.assign(normal.viewConfig, {
      bindStore: (store: any, initial?: boolean) => this.subViewBindStore(store, initial),
      isNormalView: true,
      navigationModel,
      selectionModel: this.selModel,
    });
    this.normalGrid = ownerGrid.normalGrid = widget(normal as { wtype: string });
    this.normalView = this.normalGrid.getView();
    this.lockedView.lockingPartner = this.normalView;
    this.normalView.lockingPartner = this.lockedView;
    const views = [this.lockedView, this.normalView];
    if (views.some(({ rowBodyFeature }) => rowBodyFeature)) {
      // The lines of both halves stand below the bodies, though one of them may have none.
      for (const view of views) {
        view.addCls('w-grid-with-bodies');
      }
    }
    // An own property that hides the method of the class for this one panel.
    this.normalGrid.beforeRender = () => this.beforeNormalGridRender();
  }

  /** Beside a half with a title bar the other one has an empty one. */
  private beforeNormalGridRender(): void {
    const { lockedGrid, normalGrid } = this;
    // The normal half's own title wins. The non-breaking space stands in where there is none, so
    // that the header isn't without text.
    if (lockedGrid.header && !normalGrid.getTitle()) {
      normalGrid.setTitle('\u00a0');
    }
    // Has to go through the prototype: `normalGrid.beforeRender` is the function that called this
    // one, and would recurse without end.
    normalGrid.self.prototype.beforeRender.call(normalGrid);
  }

  private relayViews(): void {
    const { lockedView, normalView } = this;
    const { events, normalSideEvents } = normalView.self as typeof TableView;
    this.lockedViewEventRelayers = this.relayEvents(lockedView, events);
    // Both views tell of the selection that they share.
    this.normalViewEventRelayers = this.relayEvents(normalView, [...events, ...normalSideEvents]);
    // Runs once in each direction, so hovering a row in either half highlights the same record's
    // row in the other. `trackOver` is read when the event comes, so switching it later takes
    // effect.
    for (const [view, other] of [
      [lockedView, normalView],
      [normalView, lockedView],
    ] as const) {
      this.mon(view, {
        itemmouseenter: (_view: TableView, record: Model) => {
          if (view.trackOver) {
            other.highlightItem(other.getNode(record));
          }
        },
        itemmouseleave: () => {
          if (view.trackOver) {
            other.clearHighlight();
          }
        },
      });
    }
  }

  /** The panel has made the element in which both views scroll. */
  onPanelRender(scrollBody: DovaElement): void {
    // The element and the flag are set before the event, so listeners to 'render' find both in
    // place.
    this.el = scrollBody;
    this.rendered = true;
    this.fireEvent('render', this);
    if (this.loadMask) {
      this.createMask(this.loadMask);
    }
  }

  /** Like that of a single view it covers the rows, not what stands around them in the panel. */
  createMask(given: any): any {
    const { ownerGrid } = this;
    // A mask given as `true` has no options to pass on. `target` and `coveredEl` are written after
    // the given options and therefore override them.
    const options = isObject(given) ? given : {};
    return viewCover.createMask.call(this as any, {
      ...options,
      target: ownerGrid,
      coveredEl: ownerGrid.scrollContainer,
    });
  }

  setMaskBind(store: any): void {
    viewCover.setMaskBind.call(this as any, store);
  }

  /** A node of a tree that loads says so itself. */
  onMaskBeforeShow(): unknown {
    const { lockedView, lockedGrid, store } = this;
    // For a grid this is plainly true. For a tree the locked view's answer decides.
    return !lockedGrid.isTree || lockedView.deferRefreshForLoad(store);
  }

  onMaskHide(): void {}

  // ---- Parts

  getRefOwner(): LockingPanel {
    return this.ownerGrid;
  }

  getVisibleColumnManager(): ColumnManager {
    return this.ownerGrid.getVisibleColumnManager();
  }

  getTopLevelVisibleColumnManager(): ColumnManager {
    return this.getVisibleColumnManager();
  }

  getColumnManager(): ColumnManager {
    return this.ownerGrid.getColumnManager();
  }

  getGridColumns(): Column[] {
    return this.getVisibleColumnManager().getColumns();
  }

  getHeaderCt(): LockingHeader {
    return this.headerCt;
  }

  /** The view that shows a column. */
  getViewForColumn(column?: Column | null): TableView {
    // The locked header container itself counts as locked. No column at all, or one that isn't
    // below that container, leads to the normal view.
    const { headerCt } = this.lockedGrid;
    return column === headerCt || column?.isDescendantOf?.(headerCt) ? this.lockedView : this.normalView;
  }

  getEl(column?: Column | null): any {
    return this.getViewForColumn(column).getEl();
  }

  getScrollable(): LockingScroller {
    return this.ownerGrid.getScrollable();
  }

  getCellSelector(): string {
    return this.cellSelector;
  }

  getItemSelector(): string {
    return this.normalView.getItemSelector();
  }

  getSelectionModel(): SelectionModel {
    return this.normalView.getSelectionModel();
  }

  getNavigationModel(): NavigationModel {
    return this.navigationModel;
  }

  getStore(): Store {
    return this.ownerGrid.store;
  }

  isVisible(deep?: boolean): boolean {
    return this.ownerGrid.isVisible(deep);
  }

  get emptyText(): string {
    return this.normalView.emptyText;
  }

  setEmptyText(text: string): void {
    this.normalView.setEmptyText(text);
  }

  // ---- Rows and cells

  getNode(item: any): any {
    return this.normalView.getNode(item);
  }

  getRow(item: any): HTMLElement | null {
    return this.normalView.getRow(item);
  }

  getRecord(item: any): any {
    // The locked view is asked first, and the normal one only if that yields null or undefined, so
    // an item from either half can be resolved.
    return this.lockedView.getRecord(item) ?? this.normalView.getRecord(item);
  }

  indexOf(item: any): number {
    const index = this.lockedView.indexOf(item);
    return index < 0 ? this.normalView.indexOf(item) : index;
  }

  getCell(record: any, column: Column): HTMLElement | null {
    return this.getViewForColumn(column).getCell(record, column);
  }

  /** The cell at an index among the columns of both halves, hidden ones included. */
  getCellInclusive(position: any, returnDom?: boolean): any {
    // With 3 columns in the locked half, index 2 stays there, while index 4 becomes column 1 of
    // the normal view. The shifted position is a copy, so the caller's object keeps its index.
    const count = this.lockedGrid.headerCt.getColumnCount();
    return position.column >= count
      ? this.normalView.getCellInclusive({ ...position, column: position.column - count }, returnDom)
      : this.lockedView.getCellInclusive(position, returnDom);
  }

  getHeaderByCell(cell: any): any {
    return this.normalView.getHeaderByCell(cell);
  }

  getCellByPosition(given: any, returnDom?: boolean): any {
    // A position that names this object as its view is turned into one of the half's view. Without
    // that, the call below would come straight back here. Other positions pass as they are, and a
    // missing one gives `false`.
    const position = given?.view === this ? this.getPosition(given.record, given.column) : given;
    return position ? position.view.getCellByPosition(position, returnDom) : false;
  }

  /** The position of a cell in the view that shows it. The column can be given by its index among all visible ones. */
  getPosition(record: any, given: any): CellContext {
    // This index leaves hidden columns out, unlike the one in `getCellInclusive`, so the two can't
    // be exchanged.
    const column = typeof given === 'number' ? this.getVisibleColumnManager().getHeaderAtIndex(given) : given;
    return new CellContext(this.getViewForColumn(column)).setPosition(record, column);
  }

  onCellSelect(position: CellContext): void {
    this.getViewForColumn(position.column).onCellSelect(position);
  }

  onCellDeselect(position: CellContext): void {
    this.getViewForColumn(position.column).onCellDeselect(position);
  }

  // ---- Focus

  focus(...args: any[]): any {
    // The locked half is preferred. If neither is shown, nothing is focused and the result is
    // undefined.
    const half = [this.lockedGrid, this.normalGrid].find(isShown);
    return half?.getView().focus(...args);
  }

  focusRow(row: any): void {
    // Stays in the half that was last focused; the normal view is the fallback when there is no
    // such position yet.
    const { view = this.normalView } = this.navigationModel.getLastFocused() ?? {};
    view.focusRow(row);
  }

  focusCell(position: CellContext): void {
    position.view.focusCell(position);
  }

  /** Goes into a cell, or back to the cells. Both halves are in the same mode. False when that changes nothing. */
  setActionableMode(enter: boolean, given?: CellContext | null): boolean {
    const { lockedView, normalView, navigationModel } = this;
    if (!enter) {
      // Leaving is handed to the view whose cell is in action, or to the normal view if there is
      // none.
      const { view = normalView } = navigationModel.actionPosition ?? {};
      return view.setActionableMode(false, given);
    }
    const from = given ?? navigationModel.getPosition();
    if (!from) {
      return false;
    }
    // Rebuilt from record and column, so that its view is the half that holds the column, whatever
    // view the given position named.
    const position = this.getPosition(from.record, from.column);
    const view: TableView = position.view;
    const partner = view === lockedView ? normalView : lockedView;
    // The partner joins only after this has succeeded. A refusal returns before the other half is
    // touched, which keeps both in the same mode.
    if (!view.setActionableMode(true, position)) {
      return false;
    }
    if (isShown(partner.grid)) {
      partner.joinRow(position);
    }
    return true;
  }

  // ---- Scrolling

  scrollBy(...args: [any, any?, any?]): any {
    return this.getScrollable().scrollBy(...args);
  }

  ensureVisible(...args: [any, any?]): void {
    this.normalGrid.ensureVisible(...args);
  }

  /**
   * A ready scroller goes to the locked view, and the normal one gets a second of the same class
   * and initial configuration. Anything else, such as a boolean or plain options, is passed to
   * both. Layouts wait until both are changed, and resume even if one of the calls throws.
   */
  setScrollable(given: any): void {
    suspendLayouts();
    try {
      this.lockedView.setScrollable(given);
      // One scroller moves one element.
      this.normalView.setScrollable(given?.isScroller ? create(given.self, given.initialConfig) : given);
    } finally {
      resumeLayouts(true);
    }
  }

  override destroy(): void {
    this.rendered = false;
    this.bindStore(null, false, 'dataSource');
    const { lockedView, normalView } = this;
    // The halves share these two models, so they are destroyed once, here.
    destroy(this.selModel, this.navigationModel);
    // `loadMask` may still be the plain setting, `true` or options, which has nothing to destroy.
    if (this.loadMask?.isLoadMask) {
      destroy(this.loadMask);
    }
    destroy(this.lockedViewEventRelayers, this.normalViewEventRelayers);
    // Unlinks the views from each other, so neither goes on reaching for its partner.
    lockedView.lockingPartner = normalView.lockingPartner = null;
    super.destroy();
  }
}
