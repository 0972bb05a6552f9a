import { Plugin } from '../../component/Plugin';
import { widget } from '../../component/widgets';
import { define } from '../../core/class/define';
import { destroy, resumeLayouts, suspendLayouts } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import { type TemplateSource, XTemplate } from '../../core/text/XTemplate';
import type { Model } from '../../data/model/Model';
import { getActiveElement } from '../../dom/elementTabOrder';
import { markNode } from '../../dom/nodeClasses';
import type { DovaEvent } from '../../event/DovaEvent';
import type { CheckboxModel } from '../../selection/CheckboxModel';
import { type ItemNode, linkedRecords } from '../../view/items';
import type { Column, ColumnItem } from '../column/Column';
import type { RowBody } from '../feature/RowBody';
import type { LockingPanel } from '../locking/Lockable';
import type { TablePanel } from '../panel/TablePanel';
import type { RowValues, TableValues } from '../view/cellValues';
import type { TableView } from '../view/TableView';
import type { ChainStep, ChainTemplate } from '../view/templateChains';

export interface RowExpanderOptions {
  /** Makes a record's body from its fields. */
  rowBodyTpl: TemplateSource | null;
  /** The same for the locked half of a panel, whose bodies are empty without it. */
  lockedTpl: TemplateSource | null;
  expandOnDblClick: boolean;
  /** Whether opening and closing a row by its marker selects it too. */
  selectRowOnExpand: boolean;
  scrollIntoViewOnExpand: boolean;
  /** Width of the column with the markers. */
  headerWidth: number;
  /** Puts the bodies above the cells. */
  bodyBefore: boolean;
}

export interface RowExpander extends RowExpanderOptions {}

/** Codes of the keys that open and close rows; the one on the main keyboard opens with Shift. */
const keys = { plus: 107, mainPlus: 187, minus: 109, mainMinus: 189 };

/** Marks the items of closed records. */
function writeCollapsedCls(
  this: ChainTemplate,
  out: unknown[],
  values: RowValues,
  parent?: TableValues,
): void {
  const expander: RowExpander = this.rowExpander;
  // Without the plug-in no record is open.
  if (expander.destroyed || !expander.isExpanded(values.record)) {
    values.itemClasses.push(expander.rowCollapsedCls);
  }
  this.nextTpl.applyOut(values, out, parent);
}

/** The feature that draws the bodies, with what it is configured with here. */
interface ExpanderBody extends RowBody {
  rowExpander: RowExpander;
  recordsExpanded: RowExpander['recordsExpanded'];
  getRowBodyContents(rowValues: RowValues): string;
}

/** Gives each record a body that opens and closes. */
export class RowExpander extends Plugin {
  static {
    define(this, 'Dova.grid.plugin.RowExpander', {
      alias: 'plugin.rowexpander',
      lockableScope: 'top',
      rowBodyTpl: null,
      lockedTpl: null,
      expandOnDblClick: true,
      selectRowOnExpand: false,
      scrollIntoViewOnExpand: true,
      headerWidth: 24,
      bodyBefore: false,
      rowBodyTrSelector: '.w-grid-rowbody-tr',
      rowBodyHiddenCls: 'w-grid-row-body-hidden',
      rowCollapsedCls: 'w-grid-row-collapsed',
      addCollapsedCls: { priority: 20000, addsRows: false, fn: writeCollapsedCls },
    });
  }

  declare readonly lockableScope: 'top';
  declare rowBodyTrSelector: string;
  declare rowBodyHiddenCls: string;
  declare rowCollapsedCls: string;
  /** The step of the rows' templates that marks closed ones. */
  declare addCollapsedCls: ChainStep;
  /** Which records are open, by their `internalId`. */
  declare recordsExpanded: Record<string, boolean>;
  /** Ids of open records, by which those of a later load are known. */
  declare private openIds: Set<string>;
  declare private lastLoadCount?: number;
  declare expanderColumn: Column;
  /** The panel and its view; of a locked panel the outer ones, whose halves have more. */
  declare grid: TablePanel;
  declare view: TableView;
  declare lockedGrid?: TablePanel;
  declare normalGrid?: TablePanel;
  declare lockedView?: TableView;
  declare normalView?: TableView;
  declare viewListeners?: ListenerHandle | null;

  override setCmp(grid: TablePanel): void {
    super.setCmp(grid);
    this.recordsExpanded = Object.create(null);
    this.openIds = new Set();
    this.prepareBodies(grid);
    // The list may be the one of a class.
    grid.features = [...this.getFeatureConfig(grid), ...[grid.features ?? []].flat()];
  }

  /** Gets what the bodies are made from. */
  prepareBodies(_grid: TablePanel): void {
    XTemplate.getTpl(this, 'rowBodyTpl');
    XTemplate.getTpl(this, 'lockedTpl');
  }

  // ---- The bodies

  /** Configs of the features that draw the bodies, one for each half of a panel. */
  getFeatureConfig(grid: TablePanel): object[] {
    const common = this.getCommonFeatureConfig();
    const normal = {
      ...common,
      lockableScope: 'normal',
      getRowBodyContents: this.getRowBodyContentsFn(this.rowBodyTpl),
    };
    const locked = {
      ...common,
      lockableScope: 'locked',
      getRowBodyContents: this.getRowBodyContentsFn(this.lockedTpl),
    };
    return grid.enableLocking ? [normal, locked] : [normal];
  }

  getCommonFeatureConfig(): Record<string, any> {
    return {
      ftype: 'rowbody',
      rowExpander: this,
      bodyBefore: this.bodyBefore,
      recordsExpanded: this.recordsExpanded,
      rowBodyHiddenCls: this.rowBodyHiddenCls,
      rowCollapsedCls: this.rowCollapsedCls,
      setupRowData: this.getRowBodyFeatureData,
    };
  }

  getRowBodyContentsFn(given: TemplateSource | null): (rowValues: RowValues) => string {
    const template = given as (XTemplate & { owner?: RowExpander }) | null;
    return ({ record }) => {
      if (!template) {
        return '';
      }
      template.owner = this;
      return template.apply(record.getData());
    };
  }

  /** Runs as a method of the feature. */
  getRowBodyFeatureData(this: ExpanderBody, record: Model, recordIndex: number, rowValues: RowValues): void {
    this.self.prototype.setupRowData.call(this, record, recordIndex, rowValues);
    rowValues.rowBody = this.getRowBodyContents(rowValues);
    rowValues.rowBodyCls = this.rowExpander.isExpanded(record) ? '' : this.rowBodyHiddenCls;
  }

  // ---- The panel

  override init(grid: TablePanel): void {
    const { lockedGrid, normalGrid } = grid as LockingPanel;
    super.init(grid);
    this.grid = grid;
    this.view = grid.getView();
    if (grid.lockable) {
      Object.assign(this, {
        lockedGrid,
        normalGrid,
        lockedView: lockedGrid.getView(),
        normalView: normalGrid.getView(),
      });
    }
    this.bindView(this.view);
    for (const view of this.getViews()) {
      view.rowExpander = this;
      view.addRowTpl(this.addCollapsedCls).rowExpander = this;
    }
    if (grid.lockable) {
      this.addExpander(lockedGrid.headerCt.getColumnCount() ? lockedGrid : normalGrid);
      grid.mon(grid, {
        processcolumns: this.onLockableProcessColumns,
        lockcolumn: this.onColumnLock,
        unlockcolumn: this.onColumnUnlock,
        scope: this,
      });
    } else {
      this.addExpander(grid);
      grid.mon(grid, 'beforereconfigure', this.beforeReconfigure, this);
    }
  }

  /** The views with the rows: a locked panel has two. */
  protected getViews(): TableView[] {
    return this.lockedView ? [this.lockedView, this.normalView as TableView] : [this.view];
  }

  bindView(view: TableView): void {
    this.viewListeners = view.on({
      itemkeydown: this.onKeyDown,
      ...(this.expandOnDblClick ? { itemdblclick: this.onDblClick } : {}),
      refresh: this.onViewRefresh,
      itemadd: this.onItemAdd,
      scope: this,
      destroyable: true,
    });
  }

  onViewRefresh(view: TableView): void {
    // The list of records may not be complete yet.
    this.onItemAdd(linkedRecords(view.all.slice() as ItemNode[]), 0, [], view);
  }

  onItemAdd(
    records: readonly Model[],
    _index: number,
    _nodes: readonly HTMLElement[],
    _view: TableView,
  ): void {
    const open = records.filter((record) => !record.isNonData && this.isExpanded(record));
    if (this.grid.lockable && open.length) {
      this.grid.syncRowHeightOnNextLayout = true;
    }
    const { loadCount } = this.grid.store;
    if (loadCount !== this.lastLoadCount) {
      this.lastLoadCount = loadCount;
      // A load may bring news for records that stay, and what was written into their bodies has gone.
      for (const { internalId } of open) {
        delete this.recordsExpanded[internalId];
      }
    }
    this.refill(open);
  }

  /** Has listeners fill the bodies of rows that a load has brought anew, and that are open as before. */
  protected refill(records: readonly Model[]): void {
    const { view: owner, lockedView } = this;
    const view = this.normalView ?? owner;
    const last = lockedView && this.lockedGrid?.isVisible() ? lockedView : view;
    let isFilled = false;
    for (const record of records) {
      const isNew = !record.isNonData && this.recordsExpanded[record.internalId] === undefined;
      const item = isNew && this.isExpanded(record) ? view.getNode(record) : null;
      // The other half may still have to draw it.
      if (item && last.getNode(record)) {
        this.noteExpanded(record, true);
        isFilled = true;
        const contents = this.fillBodies([...new Set([view, last])], record, true);
        owner.fireEvent('expandbody', item, record, this.findBody(last, record), ...contents);
        if (owner.destroyed) {
          return;
        }
      }
    }
    if (isFilled) {
      last.refreshSize(true);
    }
  }

  // ---- The column with the markers

  addExpander(grid: TablePanel): void {
    const selectionModel = grid.getSelectionModel() as CheckboxModel;
    this.expanderColumn = grid.headerCt.insert(0, this.getHeaderConfig());
    if (selectionModel.injectCheckbox === 0 || selectionModel.injectCheckbox === 'first') {
      selectionModel.injectCheckbox = 1;
    }
  }

  getHeaderConfig(): Record<string, any> {
    const { grid, lockedGrid } = this;
    return {
      wtype: 'gridcolumn',
      width: this.headerWidth,
      ignoreExport: true,
      lockable: false,
      autoLock: true,
      sortable: false,
      resizable: false,
      draggable: false,
      hideable: false,
      menuDisabled: true,
      tdCls: 'w-grid-cell-special',
      innerCls: 'w-grid-cell-inner-row-expander',
      renderer: () => '<div class="w-grid-row-expander" role="presentation" tabindex="0"></div>',
      editRenderer: () => '&#160;',
      processEvent: this.processColumnEvent.bind(this),
      isLocked(this: Column) {
        return !!grid.lockable && (!!lockedGrid?.isVisible() || !!this.locked);
      },
    };
  }

  /** An event in a cell of the column. */
  processColumnEvent(
    type: string,
    view: TableView,
    cell: HTMLElement | null,
    recordIndex: number,
    _cellIndex: number,
    event: DovaEvent,
    record: Model,
  ): false | undefined {
    const isOnMarker = !!event.getTarget('.w-grid-row-expander', cell ?? undefined);
    const isTouch = event.pointerType === 'touch';
    if (type === 'mousedown' && isOnMarker && !isTouch) {
      event.preventDefault();
    } else if (type === 'dblclick' && isOnMarker) {
      // Its two clicks have opened and closed the row.
      return false;
    } else if ((type === 'click' && isOnMarker) || (type === 'keydown' && event.getKey() === event.SPACE)) {
      if (isTouch) {
        view.getNavigationModel().setPosition(event.position.clone());
      }
      if (type === 'keydown') {
        // Space would scroll.
        event.preventDefault();
      }
      this.toggleRow(recordIndex, record);
      event.stopSelection = !this.selectRowOnExpand;
    }
    return undefined;
  }

  beforeReconfigure(_grid: TablePanel, _store: unknown, columns?: ColumnItem[]): void {
    if (columns) {
      this.expanderColumn = widget(this.getHeaderConfig() as { wtype: string });
      columns.unshift(this.expanderColumn);
    }
  }

  // ---- Opening and closing

  /** Opens the row of a record, or closes it, as long as it is drawn. */
  toggleRow(_rowIndex: number, record: Model): void {
    const { grid, view: owner } = this;
    const view: TableView = this.normalView ?? owner;
    const item = view.getNode(record);
    if (!item) {
      return;
    }
    const expanded = item.classList.contains(this.rowCollapsedCls);
    const hasLocked = !!this.lockedGrid?.isVisible() && !!this.lockedView?.getNode(record);
    const views = hasLocked ? [view, this.lockedView as TableView] : [view];
    const layouts = grid.componentLayoutCounter;
    this.openIds[expanded ? 'add' : 'delete'](String(record.id));
    this.noteExpanded(record, expanded);
    suspendLayouts();
    try {
      const bodies = views.map((each) => this.showBody(each, record, expanded));
      const contents = this.fillBodies(views, record, expanded);
      if (grid.lockable) {
        grid.syncRowHeightOnNextLayout = true;
        view.updateLayout();
      }
      owner.fireEvent(expanded ? 'expandbody' : 'collapsebody', item, record, bodies.at(-1), ...contents);
      if (!view.destroyed) {
        views.at(-1)?.refreshSize(true);
      }
    } finally {
      resumeLayouts(true);
    }
    if (expanded && this.scrollIntoViewOnExpand && !view.destroyed) {
      this.scrollIntoView(view, record);
    }
    if (grid.lockable && !grid.destroyed && grid.componentLayoutCounter === layouts) {
      grid.syncLockableLayout?.();
    }
  }

  /** Whether a record is open. One that a load has brought anew is as it was before. */
  isExpanded(record: Model): boolean {
    const id = String(record.id);
    const isOpen = this.recordsExpanded[record.internalId] ?? this.openIds.has(id);
    if (isOpen) {
      this.openIds.add(id);
    }
    return isOpen;
  }

  noteExpanded(record: Model, expanded: boolean): void {
    this.recordsExpanded[record.internalId] = expanded;
  }

  /** Answers what listeners get besides, once the bodies have it. */
  fillBodies(_views: readonly TableView[], _record: Model, _expanded: boolean): unknown[] {
    return [];
  }

  private showBody(view: TableView, record: Model, expanded: boolean): HTMLElement | null {
    const item = view.getNode(record) as HTMLElement;
    const body = this.findBody(view, record);
    if (!expanded && body?.contains(getActiveElement())) {
      // What is hidden can't keep the focus.
      view.getNavigationModel().setPosition(view.getPosition(record, this.expanderColumn));
    }
    markNode(item, this.rowCollapsedCls, !expanded);
    if (body) {
      markNode(body, this.rowBodyHiddenCls, !expanded);
    }
    return body;
  }

  /** The body that a record has from this plug-in. */
  findBody(view: TableView, record: Model): HTMLElement | null {
    return (this.findFeature(view) as RowBody).getSelectedRow(view, record);
  }

  private findFeature(view: TableView): RowBody | undefined {
    return (view.features as RowBody[]).find(({ rowExpander }) => rowExpander === this);
  }

  /** Shows the cells, and as much of the body as there is room for. */
  private scrollIntoView(view: TableView, record: Model): void {
    view.scrollElIntoView(this.findBody(view, record));
    this.grid.ensureVisible(record);
  }

  /** Unless the double click has begun an edit, or was for what is in the body. */
  onDblClick(_view: TableView, record: Model, node: HTMLElement, rowIndex: number, event: DovaEvent): void {
    if (!this.grid.editingPlugin?.editing && !event.getTarget(this.rowBodyTrSelector, node)) {
      this.toggleRow(rowIndex, record);
    }
  }

  onKeyDown(view: TableView, record: Model, node: HTMLElement, rowIndex: number, event: DovaEvent): void {
    // What is typed into a field is text.
    if (event.isInputFieldEvent || !view.getNavigationModel().getPosition()) {
      return;
    }
    const key = event.getKey();
    const isPlus = key === keys.plus || (key === keys.mainPlus && event.shiftKey);
    const isMinus = key === keys.minus || key === keys.mainMinus;
    if (node.classList.contains(this.rowCollapsedCls) ? isPlus : isMinus) {
      this.toggleRow(rowIndex, record);
    }
  }

  // ---- Locked columns

  onLockableProcessColumns(
    _lockable: TablePanel,
    lockedColumns: readonly ColumnItem[],
    _normalColumns?: readonly ColumnItem[],
  ): void {
    this.addExpander((lockedColumns.length ? this.lockedGrid : this.normalGrid) as TablePanel);
  }

  /** The markers go along with the first column that is locked. */
  onColumnLock(_lockable: TablePanel, _column: Column): void {
    const lockedGrid = this.lockedGrid as TablePanel;
    if (lockedGrid.getVisibleColumnManager().getColumns().length === 1) {
      lockedGrid.headerCt.insert(0, this.expanderColumn);
      this.markSpacers(true);
    }
  }

  /** The markers don't stay behind alone. */
  onColumnUnlock(lockable: LockingPanel, _column: Column): void {
    const [only, ...others] = lockable.lockedGrid.getVisibleColumnManager().getColumns();
    if (only && !others.length) {
      this.markSpacers(false);
      if (only === this.expanderColumn) {
        lockable.unlock(only);
      } else {
        lockable.lock(this.expanderColumn, 0);
      }
    }
  }

  private markSpacers(isLocked: boolean): void {
    const cls = 'w-grid-hide-row-expander-spacer';
    this.normalGrid?.toggleCls(cls, isLocked);
    this.lockedGrid?.toggleCls(cls, !isLocked);
  }

  /** Makes the bodies of a record's two rows equally high. */
  syncRowHeights(row: any, partnerRow: any): void {
    const [body, partner] = [row, partnerRow].map(
      (each): HTMLElement => (each.dom ?? each).querySelector(this.rowBodyTrSelector),
    ) as [HTMLElement, HTMLElement];
    body.style.height = partner.style.height = '';
    const [height, partnerHeight] = [body.offsetHeight, partner.offsetHeight];
    if (partnerHeight && height !== partnerHeight) {
      const lower = height < partnerHeight ? body : partner;
      lower.style.height = `${Math.max(height, partnerHeight)}px`;
    }
  }

  /** A panel that stays loses the markers, and the bodies with them. */
  override destroy(): void {
    const { grid, expanderColumn } = this;
    this.viewListeners = destroy(this.viewListeners);
    if (grid && !grid.destroying && !grid.destroyed) {
      for (const view of this.getViews()) {
        this.findFeature(view)?.disable();
      }
      grid.mun(grid, 'beforereconfigure', this.beforeReconfigure, this);
      expanderColumn.ownerCt?.remove(expanderColumn);
    }
    super.destroy();
  }
}
