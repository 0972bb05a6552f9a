import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import { destroy, isFunction } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';
import type { DovaElement } from '../../dom/DovaElement';
import { getScrollbarSize } from '../../dom/pageSize';
import type { DovaEvent } from '../../event/DovaEvent';
import type { RowSynchronizer } from '../locking/RowSynchronizer';
import type { TablePanel } from '../panel/TablePanel';
import type { RowValues, TableValues } from '../view/cellValues';
import type { TableView } from '../view/TableView';
import type { ChainStep, ChainTemplate } from '../view/templateChains';
import { AbstractSummary, type AbstractSummaryOptions, summaryField } from './AbstractSummary';

export interface SummaryOptions extends AbstractSummaryOptions {
  /** Keeps the sums in sight above or below the rows. Otherwise they follow the last row. */
  dock: 'top' | 'bottom' | null;
}

export interface Summary extends Omit<SummaryOptions, keyof AbstractSummaryOptions> {}

/** What holds the sums that are docked. */
interface SummaryBar extends Component {
  innerCt: DovaElement;
  item: DovaElement;
}

/** A row with sums over all records. */
export class Summary extends AbstractSummary {
  static {
    define(this, 'Dova.grid.feature.Summary', {
      alias: 'feature.summary',
      dock: null,
      summaryItemCls: 'w-grid-row-summary-item',
      dockedSummaryCls: 'w-docked-summary',
      panelBodyCls: 'w-summary-',
      hasFeatureEvent: false,
      fullSummaryTpl: { priority: 300, fn: writeLastRow, beginRowSync },
    });
  }

  declare summaryItemCls: string;
  declare dockedSummaryCls: string;
  declare panelBodyCls: string;
  declare fullSummaryTpl: ChainStep;
  declare summaryRecord?: Model | null;
  /** The one before the panel was reconfigured, whose row may still be there. */
  declare private formerRecord?: Model | null;
  /** Of sums that are docked, once the panel has rendered. */
  declare summaryBar: SummaryBar;
  /** Fields that have changed since the sums were calculated; null when all are due. */
  declare private staleFields: Set<string> | null;
  /** That of the store's records when the sums were calculated. */
  declare private generation?: number;
  /** Whether rows have come, gone or moved since the row was put in its place. */
  declare private isMisplaced?: boolean;
  declare private storeListeners?: ListenerHandle[] | null;

  constructor(options?: Partial<SummaryOptions>) {
    super(options);
  }

  override init(grid: TablePanel): void {
    const { view } = this;
    super.init(grid);
    this.staleFields = null;
    if (this.dock) {
      this.initBar(grid);
    } else {
      // Only then it is known whether all rows will be drawn.
      this.mon(view, 'beforerender', this.joinRows, this, { single: true });
    }
    this.mon(view, { beforerefresh: this.catchUp, refresh: this.onViewRefresh, scope: this });
    this.mon(view.headerCt, 'columnschanged', this.onStoreUpdate, this);
    this.mon(grid.ownerGrid, {
      beforereconfigure: this.onBeforeReconfigure,
      storechange: this.onStoreChange,
      columnmove: () => this.onStoreUpdate(),
      scope: this,
    });
    this.bindStore(grid, grid.store);
  }

  override destroy(): void {
    this.storeListeners = destroy(this.storeListeners);
    this.summaryRecord = null;
    super.destroy();
  }

  /** Has the view draw the sums: in the last record's item, or in a table of their own if all rows are there. */
  private joinRows(): void {
    const { view } = this;
    this.wrapsItem = !!view.bufferedRenderer;
    if (this.wrapsItem) {
      view.hasSummaryRow = true;
      view.addRowTpl(this.fullSummaryTpl).summaryFeature = this;
    } else {
      view.addFooterFn(this.renderSummaryRow);
    }
  }

  // ---- What changes the sums

  override bindStore(grid: TablePanel, store: Store | null | undefined): void {
    this.storeListeners = destroy(this.storeListeners);
    if (store) {
      const listen = (listeners: object) => store.on({ ...listeners, scope: this, destroyable: true });
      this.storeListeners = [
        listen({
          update: this.noteUpdate,
          add: this.noteRows,
          remove: this.noteRows,
          // The view is about to draw everything.
          refresh: { fn: this.noteAll, priority: 1000 },
          clear: { fn: this.noteAll, priority: 1000 },
        }),
        // The view has drawn what there is to draw.
        listen({
          refresh: { fn: this.applyChanges, priority: -1000 },
          clear: { fn: this.applyChanges, priority: -1000 },
          endupdate: { fn: this.applyChanges, priority: -1000 },
        }),
      ];
    }
    super.bindStore(grid, store);
  }

  onBeforeReconfigure(grid: TablePanel, store?: Store | null): void {
    this.formerRecord = this.summaryRecord ?? this.formerRecord;
    this.summaryRecord = this.staleFields = null;
    this.summaryData = Object.create(null);
    if (store?.isStore) {
      this.bindStore(grid, store);
    }
  }

  onStoreChange(grid: TablePanel, store: Store | null): void {
    this.bindStore(grid, store);
    if (store) {
      this.onStoreUpdate();
    }
  }

  /** Finds changes that the store has kept to itself. */
  private catchUp(): void {
    if (this.generation !== this.view.store?.data?.generation) {
      this.staleFields = null;
    }
    if (this.staleFields && this.view.refreshCounter && this.isShown()) {
      // Functions may go by more than the records, such as a rate. They are asked before the rows are drawn, since they may
      // change the grid.
      this.createSummaryRecord(this.view);
    }
  }

  private noteAll(): void {
    this.isMisplaced = true;
    this.staleFields = null;
  }

  /** Rows that only move change no sum, but may be the last ones. */
  private noteRows(store: Store, records: Model[]): void {
    this.isMisplaced = true;
    if (!store.isMoving?.(records)) {
      this.staleFields = null;
    }
  }

  private noteUpdate(
    _store: Store,
    _record: Model,
    _operation: string,
    names?: readonly string[] | null,
  ): void {
    if (!names) {
      this.staleFields = null;
    }
    for (const name of names ?? []) {
      this.staleFields?.add(name);
    }
  }

  private applyChanges(store: Store): void {
    const { staleFields } = this;
    if (store.updating) {
      return;
    }
    if (!staleFields || (this.isMisplaced && !this.dock) || this.dependsOn(staleFields)) {
      this.updateRow();
    } else {
      staleFields.clear();
    }
  }

  /** Whether a change of some fields can change what the row shows. */
  private dependsOn(fields: Set<string>): boolean {
    return (
      !!fields.size &&
      this.view.headerCt.getGridColumns().some((column) => {
        const { summaryType, summaryRenderer } = column;
        return summaryType
          ? isFunction(summaryType) || fields.has(summaryField(column))
          : !!summaryRenderer || (!!this.remoteRoot && fields.has(summaryField(column)));
      })
    );
  }

  /** Calculates everything anew. */
  onStoreUpdate(): void {
    this.staleFields = null;
    this.updateRow();
  }

  // ---- The record

  /** The record with the sums as they are now. Only what has changed is calculated. */
  createSummaryRecord(view: TableView): Model {
    const { staleFields } = this;
    this.summaryRecord ??= Object.assign(new Model({ id: `${view.id}-summary-record` }), { isSummary: true });
    const { summaryRecord: record } = this;
    this.staleFields = new Set();
    this.generation = view.store.data?.generation;
    record.beginEdit();
    try {
      if (this.remoteRoot) {
        const sums = this.generateSummaryData();
        if (sums) {
          const { id: _id, ...data } = sums;
          record.set(data);
          for (const column of view.headerCt.getGridColumns()) {
            this.setSummaryData(record, column.getItemId(), sums[summaryField(column)]);
          }
        }
      } else {
        for (const column of view.headerCt.getGridColumns()) {
          const { summaryType } = column;
          const field = summaryField(column);
          if (summaryType && (!staleFields || staleFields.has(field) || isFunction(summaryType))) {
            const value = this.getSummary(view.store, summaryType, field);
            record.set(field, value);
            this.setSummaryData(record, column.getItemId(), value);
          }
        }
      }
    } finally {
      record.endEdit(true);
      record.commit(true);
    }
    return record;
  }

  private getSummaryRecord(): Model {
    const isCurrent = this.summaryRecord && this.staleFields && !this.staleFields.size;
    return isCurrent ? (this.summaryRecord as Model) : this.createSummaryRecord(this.view);
  }

  override ownsSummary(record: Model): boolean {
    return record === this.summaryRecord;
  }

  private isShown(): boolean {
    return !this.disabled && this.showSummaryRow;
  }

  // ---- The row

  /** Draws the sums anew, where they are to be seen. */
  private updateRow(): void {
    const { view, summaryBar } = this;
    if (!view.rendered || view.destroying || view.destroyed || !this.isShown()) {
      return;
    }
    if (this.dock) {
      if (summaryBar?.rendered) {
        summaryBar.item.dom.tBodies[0].replaceChildren(this.createRow());
      }
    } else if (view.refreshCounter) {
      this.placeRow();
    }
  }

  private createRow(): HTMLElement {
    const { view } = this;
    const record = this.getSummaryRecord();
    const item = view.createRowElement(record, -1);
    view.sizeCells(item, view.getGridColumns());
    return item.querySelector(this.summaryRowSelector) as HTMLElement;
  }

  /** Puts the row behind the last record's, if that is drawn, in place of the one that may be there. */
  private placeRow(): void {
    const { view } = this;
    const container: HTMLElement | undefined = view.getNodeContainer()?.dom;
    if (!container) {
      return;
    }
    const row = this.createRow();
    this.isMisplaced = false;
    const selectors = [this.summaryRecord, this.formerRecord].map(
      (record) => `${this.summaryRowSelector}[data-summaryId="${record?.internalId}"]`,
    );
    const former = [...container.querySelectorAll<HTMLElement>(selectors.join())];
    const parent = this.getRowParent();
    const inPlace = former.find((each) => each.parentNode === parent);
    for (const each of former) {
      const table = each.closest('table') as HTMLElement;
      if (each === inPlace) {
        each.replaceWith(row);
      } else {
        each.remove();
        if (table.classList.contains(this.summaryItemCls)) {
          table.remove();
        }
      }
    }
    if (!inPlace) {
      parent?.append(row);
    }
    if (former.length !== (parent ? 1 : 0)) {
      view.refreshSize(true);
      view.bufferedRenderer?.refreshSize();
      // There may be room for another row now.
      view.bufferedRenderer?.fillView();
    }
  }

  private getRowParent(): HTMLElement | null {
    const { all, dataSource } = this.view;
    if (!this.wrapsItem || !all.getCount()) {
      return this.getSummaryRowPlaceholder(this.view)?.tBodies[0] ?? null;
    }
    const isWhole = all.endIndex === dataSource.getCount() - 1;
    return isWhole ? ((all.last(true) as unknown as HTMLTableElement).tBodies[0] ?? null) : null;
  }

  /** The table for sums that are in no record's item. */
  getSummaryRowPlaceholder(view: TableView): HTMLTableElement | null {
    const container: HTMLElement | undefined = view.getNodeContainer()?.dom;
    const found = container?.querySelector<HTMLTableElement>(`:scope > .${this.summaryItemCls}`);
    if (found || !container) {
      return found ?? null;
    }
    const table = document.createElement('table');
    table.className = this.summaryItemCls;
    table.cellPadding = table.cellSpacing = '0';
    table.setAttribute('role', 'presentation');
    table.createTBody();
    container.append(table);
    // Like the text that says there are no rows, it goes when some come.
    view.emptyNodes = [...(view.emptyNodes ?? []), table];
    return table;
  }

  /** Writes the sums below all rows. Runs as a method of the view. */
  renderSummaryRow(this: TableView, values: TableValues, out: unknown[], parent?: TableValues): void {
    const feature: Summary = this.findFeature('summary');
    if (feature.isShown() && !this.addingRows && !this.updatingRows && !values.rows?.[0]?.isSummary) {
      out.push(
        markup`<table cellpadding="0" cellspacing="0" role="presentation" class="${feature.summaryItemCls}"><tbody>`,
      );
      feature.outputSummaryRecord(feature.getSummaryRecord(), values, out, parent);
      out.push('</tbody></table>');
    }
  }

  /** Writes the sums into the item of the last record. */
  writeBehind(values: RowValues, out: unknown[], parent?: TableValues): void {
    const { view } = this;
    const isLast = values.rowIndex === view.dataSource.getCount() - 1;
    if (isLast && this.isShown() && !view.addingRows && !view.updatingRows) {
      this.outputSummaryRecord(this.getSummaryRecord(), values, out, parent);
    }
  }

  /** What is docked isn't drawn with the rows, and without records there is no item that would hold the sums. */
  onViewRefresh(view: TableView): void {
    if (this.dock) {
      this.updateRow();
    } else if (this.wrapsItem && !view.all.getCount() && this.isShown()) {
      this.placeRow();
    }
  }

  override vetoEvent(_record: Model, _row: HTMLElement | null, _index: number, event: DovaEvent) {
    return event.getTarget(this.summaryRowSelector, this.view.el) ? false : undefined;
  }

  // ---- The bar

  private initBar(grid: TablePanel): void {
    const { headerCt } = this.view;
    grid.addBodyCls(`${this.panelBodyCls}${this.dock}`);
    this.mon(headerCt, 'afterlayout', this.onColumnHeaderLayout, this);
    this.mon(grid, {
      beforerender: { fn: this.addBar, single: true },
      afterrender: { fn: this.linkBar, single: true },
      scope: this,
    });
  }

  private addBar(): void {
    const { grid, dock, dockedSummaryCls, view } = this;
    const lines = view.columnLines ? ` ${grid.colLinesCls}` : '';
    [this.summaryBar] = grid.addDocked({
      wtype: 'component',
      itemId: 'summaryBar',
      dock,
      weight: 10000000,
      hidden: !this.showSummaryRow,
      cls: [dockedSummaryCls, `${dockedSummaryCls}-${dock}`],
      scrollable: { x: false, y: false },
      renderTpl: barTpl,
      renderData: { tableCls: `${this.summaryTableCls}${lines}`, rowCls: this.summaryRowCls },
      // There is nothing to do with the keyboard, which stays with the rows.
      listeners: { mousedown: { element: 'el', fn: (event: DovaEvent) => event.preventDefault() } },
    });
    this.summaryBar.addChildEl('innerCt');
    this.summaryBar.addChildEl('item');
  }

  private linkBar(): void {
    this.summaryBar.getScrollable()?.addPartner(this.view.getScrollable(), 'x');
    this.onStoreUpdate();
    this.onColumnHeaderLayout();
  }

  getSummaryBar(): Component | undefined {
    return this.summaryBar;
  }

  /** Gives the cells in the bar the widths of their columns. */
  onColumnHeaderLayout(): void {
    const { view, summaryBar } = this;
    if (!summaryBar?.rendered) {
      return;
    }
    const { headerCt } = view;
    const width = headerCt.getTableWidth();
    const table: HTMLElement = summaryBar.item.dom;
    table.style.width = `${width}px`;
    summaryBar.innerCt.dom.style.width = `${width + (headerCt.tooNarrow ? getScrollbarSize().width : 0)}px`;
    for (const column of view.getGridColumns()) {
      const cell = table.querySelector<HTMLElement>(column.getCellSelector());
      if (cell) {
        cell.style.width = `${column.getCellWidth() || 100}px`;
      }
    }
  }

  onViewScroll(): void {
    this.summaryBar.setScrollX(this.view.getScrollX());
  }

  override toggleSummaryRow(visible?: boolean, fromPartner?: boolean): void {
    super.toggleSummaryRow(visible, fromPartner);
    const { summaryBar } = this;
    if (summaryBar) {
      summaryBar.setVisible(this.showSummaryRow);
      if (summaryBar.rendered && this.showSummaryRow) {
        this.updateRow();
        this.onViewScroll();
      }
    }
  }
}

const barTpl = new XTemplate(
  '<div id="{id:htmlEncode}-innerCt" data-ref="innerCt" role="presentation">',
  '<table id="{id:htmlEncode}-item" data-ref="item" role="table" cellpadding="0" cellspacing="0" class="{tableCls:htmlEncode}">',
  '<tbody><tr class="{rowCls:htmlEncode}"></tr></tbody></table></div>',
);

function writeLastRow(this: ChainTemplate, out: unknown[], values: RowValues, parent?: TableValues): void {
  this.nextTpl.applyOut(values, out, parent);
  this.summaryFeature.writeBehind(values, out, parent);
}

function beginRowSync(this: ChainTemplate, rowSync: RowSynchronizer): void {
  rowSync.add('fullSummary', this.summaryFeature.summaryRowSelector);
}
