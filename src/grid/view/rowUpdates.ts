import { isEmpty, isNumber, ownDate, resumeLayouts, suspendLayouts, tell } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import { getActiveElement } from '../../dom/elementTabOrder';
import { fly } from '../../dom/lookups';
import { markNode } from '../../dom/nodeClasses';
import type { Scroller } from '../../scroll/Scroller';
import type { ItemNode } from '../../view/items';
import { View } from '../../view/View';
import type { Column } from '../column/Column';
import { cellOf } from './rowLookups';
import type { TableView } from './TableView';

interface State {
  /** Set while rows are being changed or added: what belongs to the table as a whole isn't drawn then. */
  updatingRows?: boolean;
  addingRows?: boolean;
  /** The first row whose stripe may be wrong. */
  stripeOnUpdate: number | null;
  ignoreScroll?: boolean;
  stretchers?: HTMLElement[];
  /** Whether rows could differ in height when the view's size was last looked at: titles of groups may be gone now. */
  hadVariableRowHeight?: boolean;
}

export type RowUpdates = typeof rowUpdates & State;

/** Keeping the rows right while the store changes, by changing as little as can be. */
export const rowUpdates = {
  // ---- One record

  refreshNode(this: TableView, given: Model | number): void {
    const record = isNumber(given) ? this.store.getAt(given) : given;
    if (record) {
      this.handleUpdate(this.dataSource, record, undefined, null, undefined, true);
    }
  },

  shouldUpdateCell(
    this: TableView,
    record: Model,
    column: Column,
    names?: readonly string[] | null,
  ): number | undefined {
    return column.shouldUpdateCell(record, names);
  },

  /** Brings a record's item up to date: the cells that have changed, or with the last argument the whole of it. */
  handleUpdate(
    this: TableView,
    _store: any,
    record: any,
    operation = 'edit',
    names?: readonly string[] | null,
    _details?: any,
    isRefresh?: boolean,
  ): ItemNode | undefined {
    const item = this.viewReady ? this.getNodeByRecord(record) : null;
    if (!item) {
      return undefined;
    }
    this.changeRows(() => {
      this.updatingRows = true;
      try {
        if (record.isCollapsedPlaceholder) {
          this.updateWholeItem(item, null, record, this.getGridColumns(), true);
        } else {
          this.keepFocusIn(item, () => this.updateItem(item, record, operation, names, isRefresh));
        }
      } finally {
        this.updatingRows = false;
      }
    }, []);
    return item;
  },

  updateItem(
    this: TableView,
    item: ItemNode,
    record: any,
    operation: string,
    names?: readonly string[] | null,
    isRefresh?: boolean,
  ): void {
    const row = this.getRowFromItem(item);
    const isEdit = operation === 'edit';
    let flags = isRefresh ? 1 : 0;
    const columns: Column[] = [];
    const gridColumns = this.getGridColumns();
    for (const column of gridColumns) {
      if (!isRefresh && column.preventUpdate) {
        const cell = isEdit && row ? this.getCell(row, column) : null;
        if (cell) {
          this.markDirtyCell(cell, record, column);
        }
        continue;
      }
      const flag = isRefresh ? 1 : this.shouldUpdateCell(record, column, names);
      if (flag) {
        flags |= flag;
        columns.push(column);
      }
    }
    const index = this.store.indexOf(record);
    const isResizing = this.variableRowHeight || columns.some((column) => column.variableRowHeight);
    if (this.hasListeners.beforeitemupdate) {
      this.fireEvent('beforeitemupdate', record, index, item, columns);
      if (this.destroyed) {
        return;
      }
    }
    const hasMoreRows = !!(row?.previousElementSibling || row?.nextElementSibling);
    if (this.getRowClass || !row || flags & 1 || hasMoreRows) {
      this.updateWholeItem(item, row, record, columns, !names);
    } else {
      for (const column of columns) {
        this.updateCell(row, record, column, isEdit, gridColumns.indexOf(column));
      }
    }
    if (!isEdit && this.markDirty) {
      for (const cell of item.querySelectorAll(`.${this.dirtyCls}`)) {
        if (!record.isModified(this.getHeaderByCell(cell).dataIndex)) {
          setDirty(cell, this.dirtyCls, false);
        }
      }
    }
    this.getSelectionModel().onUpdate(record);
    if (isResizing) {
      suspendLayouts();
    }
    try {
      this.fireEvent('itemupdate', record, index, item, this);
      if (isResizing && !this.destroyed) {
        this.ownerGrid.updateLayout();
      }
    } finally {
      if (isResizing) {
        resumeLayouts(true);
      }
    }
  },

  /** Draws the item anew outside the document and takes over what differs. */
  updateWholeItem(
    this: TableView,
    item: ItemNode,
    row: HTMLElement | null,
    record: any,
    columns: Column[],
    isWhole: boolean,
  ): void {
    const fresh = this.createRowElement(record, this.indexOfRow(record), columns);
    if (this.overItemCls && item.classList.contains(this.overItemCls)) {
      markNode(fresh, this.overItemCls, true);
    }
    copyAttributes(item, fresh);
    const freshRow = this.getRowFromItem(fresh);
    if (row && freshRow) {
      this.updateColumns(row, freshRow, columns);
    }
    for (let step = this.rowTpl; step; step = step.nextTpl) {
      if (step.syncContent?.(item, fresh, isWhole ? null : columns) === false) {
        break;
      }
    }
  },

  /** Takes over the cells of some columns from a row that was drawn anew. */
  updateColumns(this: TableView, row: HTMLElement, freshRow: HTMLElement, columns: readonly Column[]): void {
    copyAttributes(row, freshRow);
    for (const column of columns) {
      const cell = this.getCell(row, column);
      const fresh = this.getCell(freshRow, column) ?? freshRow.querySelector(`.${column.getCellId()}`);
      if (cell && fresh) {
        // Those at the edges know it, wherever they were drawn.
        copyAttributes(cell, fresh);
        fly(cell.firstElementChild, '_view').syncContent(fresh.firstElementChild);
        this.toggleCellTabbability(cell);
      }
    }
  },

  /** Writes a single cell. */
  updateCell(
    this: TableView,
    row: HTMLElement,
    record: any,
    column: Column,
    isEdit: boolean,
    index?: number,
  ): void {
    const { grid, store } = this;
    const cell = cellOf(row, column, index);
    if (!cell) {
      return;
    }
    const raw = ownDate(record.data[column.dataIndex as string]);
    const scope = column.usingDefaultRenderer ? column : column.scope;
    if (isEdit) {
      this.markDirtyCell(cell, record, column);
    }
    if (column.updater) {
      tell(column.updater as any, scope, [cell, raw, record, this, store], grid, column);
    } else {
      const inner = cell.querySelector(this.innerSelector) as HTMLElement;
      const { renderer } = column;
      const value = renderer
        ? tell(renderer, scope, [raw, null, record, 0, 0, store, this], grid, column)
        : raw;
      if (isEmpty(value)) {
        inner.innerHTML = column.emptyCellText;
      } else if (renderer) {
        // What renderers answer is markup when the row is drawn, so it is here.
        writeMarkup(inner, String(value));
        this.toggleCellTabbability(cell);
      } else {
        writeText(inner, String(value));
      }
    }
    if (this.highlightClass) {
      this.highlightCell(cell);
    }
  },

  /** New content isn't reached by the Tab key, unless the row is the one where that goes from control to control. */
  toggleCellTabbability(this: TableView, cell: HTMLElement): void {
    if (cell.firstElementChild?.firstElementChild && !this.actionRow?.contains?.(cell)) {
      // What is hidden may be shown later.
      fly(cell, '_view').saveTabbableState({ skipSelf: true, includeSaved: false, includeHidden: true });
    }
  },

  markDirtyCell(this: TableView, cell: HTMLElement, record: any, column: Column): void {
    if (this.markDirty) {
      const isDirty = record.isModified(column.dataIndex);
      if (isDirty !== cell.classList.contains(this.dirtyCls)) {
        setDirty(cell, this.dirtyCls, isDirty, column.dirtyTextElementId);
      }
    }
  },

  // ---- All rows

  refresh(this: TableView): void {
    if (this.destroying || this.destroyed) {
      return;
    }
    if (this.getGridColumns().length) {
      View.prototype.refresh.call(this);
      if (!this.destroyed) {
        this.headerCt.setSortState();
      }
    } else if (this.refreshCounter) {
      this.changeRows(() => this.clearViewEl(true));
    }
  },

  refreshSize(this: TableView, force?: boolean): void {
    const { grid, lockingPartner } = this;
    const node = this.getNodeContainer()?.dom;
    if (node) {
      this.body.attach(node);
    }
    this.tellRowCount();
    if (this.hasLoadingHeight) {
      return;
    }
    suspendLayouts();
    try {
      View.prototype.refreshSize.call(this, force);
      const isVariable = this.hasVariableRowHeight();
      const wasVariable = this.hadVariableRowHeight;
      this.hadVariableRowHeight = isVariable;
      const isNew = force || ((isVariable || wasVariable) && this.dataSource.getCount());
      if (isNew && !this.isLayoutBeginning) {
        grid.updateLayout();
      }
    } finally {
      const isAlone = !lockingPartner?.grid.isVisible() || !!lockingPartner.grid.collapsed;
      resumeLayouts(isAlone || lockingPartner?.all.getCount() === this.all.getCount());
    }
  },

  /** Whether rows can differ in height; of a locked panel those of both halves. */
  hasVariableRowHeight(this: TableView, fromPartner?: boolean): boolean {
    return (
      this.variableRowHeight ||
      !!this.hasSummaryRow ||
      !!this.store.isGrouped() ||
      this.getVisibleColumnManager().hasVariableRowHeight() ||
      (!fromPartner && !!this.lockingPartner?.hasVariableRowHeight(true))
    );
  },

  onDataRefresh(this: TableView, store: any): void {
    const { ownerCt } = this;
    if (ownerCt?.isCollapsingOrExpanding === 2) {
      ownerCt.on({ expand: () => this.onDataRefresh(store), single: true });
    } else {
      View.prototype.onDataRefresh.call(this, store);
    }
  },

  // ---- Rows that come and go

  onBindStore(this: TableView, store: any, old?: any): void {
    const { bufferedRenderer } = this;
    if (bufferedRenderer && bufferedRenderer.store !== store) {
      bufferedRenderer.bindStore(store);
    }
    if (this.all?.getCount() && !this.grid.reconfiguring) {
      this.clearViewEl();
    }
    View.prototype.onBindStore.call(this, store, old);
  },

  getStoreListeners(this: TableView, store?: any): Record<string, any> {
    const listeners = View.prototype.getStoreListeners.call(this, store);
    if (this.dataSource?.isFeatureStore) {
      // A feature's store turns the changes of the real one into its own.
      delete listeners.add;
      delete listeners.remove;
      if (store !== this.dataSource) {
        delete listeners.clear;
        delete listeners.refresh;
        delete listeners.replace;
        delete listeners.update;
      }
    }
    if (this.bufferedRenderer) {
      delete listeners.clear;
    }
    return { ...listeners, beforepageremove: this.beforePageRemove };
  },

  /** Keeps the page of a buffered store that all rows are from. */
  beforePageRemove(this: TableView, pageMap: any, page: number): false | undefined {
    const { all } = this;
    const size = pageMap.getPageSize();
    if (all.getCount() && all.startIndex >= (page - 1) * size && all.endIndex <= page * size - 1) {
      pageMap.get(page);
      return false;
    }
    return undefined;
  },

  /** The store's sorters are those of the rows that are here, also after a failure. */
  onDataLoad(this: TableView): void {
    View.prototype.onDataLoad.call(this);
    if (!this.destroyed) {
      this.headerCt.setSortState();
    }
  },

  onReplace(this: TableView, store: any, startIndex: number, removed: Model[], added: Model[]): void {
    if (this.rendered && this.bufferedRenderer) {
      this.changeRows(() => this.bufferedRenderer?.onReplace(store, startIndex, removed, added));
    } else {
      View.prototype.onReplace.call(this, store, startIndex, removed, added);
    }
    this.setPendingStripe(startIndex);
  },

  onAdd(this: TableView, store: any, records: Model[], index: number): void {
    const { bufferedRenderer, dataSource } = this;
    const isRenderers =
      this.rendered &&
      bufferedRenderer &&
      (bufferedRenderer.bodyTop || dataSource.getCount() + records.length >= bufferedRenderer.viewSize);
    this.addingRows = true;
    try {
      if (isRenderers) {
        bufferedRenderer.onReplace(store, index, [], records);
      } else {
        View.prototype.onAdd.call(this, store, records, index);
      }
      this.setPendingStripe(index);
    } finally {
      this.addingRows = false;
    }
  },

  onRemove(this: TableView, store: any, records: Model[], index: number): void {
    const { bufferedRenderer, dataSource } = this;
    const isRenderers =
      this.rendered &&
      bufferedRenderer &&
      dataSource.getCount() + records.length >= bufferedRenderer.viewSize;
    if (isRenderers) {
      this.changeRows(() => bufferedRenderer.onReplace(store, index, records, []));
    } else {
      View.prototype.onRemove.call(this, store, records, index);
    }
    this.setPendingStripe(index);
  },

  getViewRange(this: TableView): Model[] {
    return this.bufferedRenderer?.getViewRange() ?? View.prototype.getViewRange.call(this);
  },

  onResize(this: TableView, width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    this.bufferedRenderer?.onViewResize(this, width, height, oldWidth, oldHeight);
    View.prototype.onResize.call(this, width, height, oldWidth, oldHeight);
  },

  onOwnerGridHide(this: TableView): void {
    this.getScrollable().suspendPartnerSync();
    this.bufferedRenderer?.disable();
  },

  onOwnerGridShow(this: TableView): void {
    const { bufferedRenderer } = this;
    this.getScrollable().resumePartnerSync();
    this.headerCt.setScrollX(this.getScrollX());
    if (bufferedRenderer) {
      bufferedRenderer.enable();
      // Nothing that is hidden can be scrolled, but rows may have come above those in sight.
      bufferedRenderer.scrollToTop(bufferedRenderer.scrollTop);
      bufferedRenderer.fillView();
    }
  },

  onViewScroll(this: TableView, scroller: Scroller, x: number, y: number): void {
    if (!this.ignoreScroll) {
      View.prototype.onViewScroll.call(this, scroller, x, y);
    }
  },

  // ---- Stripes

  /** Rows from an index on may have changed sides; they are put right when the batch of changes ends. */
  setPendingStripe(this: TableView, index: number): void {
    this.stripeOnUpdate = Math.min(this.stripeOnUpdate ?? index, index);
    if (!this.updateSuspendCounter) {
      this.stripePending();
    }
  },

  stripePending(this: TableView): void {
    const { stripeOnUpdate } = this;
    if (this.rendered && stripeOnUpdate !== null) {
      const start = Math.max(stripeOnUpdate, this.all.startIndex);
      this.stripeOnUpdate = null;
      this.doStripeRows(start);
      for (const column of this.getGridColumns()) {
        column.onRowsMoved?.(this, start);
      }
    }
  },

  onEndUpdate(this: TableView): void {
    this.bufferedRenderer?.applyChange();
    this.stripePending();
    View.prototype.onEndUpdate.call(this);
  },

  doStripeRows(this: TableView, startIndex: number, endIndex?: number): void {
    if (this.rendered && this.stripeRows) {
      const last = endIndex ?? this.all.endIndex;
      for (let index = startIndex; index <= last; index++) {
        const item = this.all.elements[index];
        if (item && item.classList.contains(this.altRowCls) !== !!(index % 2)) {
          markNode(item, this.altRowCls, !!(index % 2));
        }
      }
    }
  },

  // ---- The height that can be scrolled

  /** Makes the view's content so high, for halves of a locked panel that don't scroll themselves. */
  stretchHeight(this: TableView, height?: number): void {
    const { stretchers, tabGuardEl } = this;
    if (!height || !tabGuardEl) {
      return;
    }
    const { dom } = this.el;
    const scroller = this.getScrollable();
    for (const { style } of stretchers ?? []) {
      style.marginTop = '0';
    }
    const longest = scroller.constrainScrollRange(height);
    dom.style.height = `${longest}px`;
    // Where the browser makes no element so high, several stand below each other.
    if (longest < height) {
      dom.style.height = '';
      const [first, second] = this.getStretchers();
      for (const [stretcher, limit] of [
        [first, Number.POSITIVE_INFINITY],
        [second, scroller.maxSpacerMargin ?? 0],
      ] as const) {
        const missing = height - dom.offsetHeight;
        if (missing > 0 && stretcher) {
          stretcher.style.marginTop = `${Math.min(scroller.constrainScrollRange(missing), limit)}px`;
        }
      }
    }
  },

  getStretchers(this: TableView): HTMLElement[] {
    this.stretchers ??= [0, 1].map(() => {
      const stretcher = document.createElement('div');
      stretcher.className = 'w-scroller-spacer';
      stretcher.style.position = 'relative';
      return stretcher;
    });
    this.el.dom.append(...this.stretchers);
    return this.stretchers;
  },
};

/** Makes an element's attributes those of one that was drawn anew, but for its id and what tells of the moment. */
function copyAttributes(node: Element, fresh: Element): void {
  for (const { name } of [...node.attributes]) {
    const isOfMoment =
      name === 'id' || name === 'tabindex' || name === 'aria-selected' || /^data-saved/.test(name);
    if (!isOfMoment && !fresh.hasAttribute(name)) {
      node.removeAttribute(name);
    }
  }
  for (const { name, value } of fresh.attributes) {
    if (name !== 'id' && node.getAttribute(name) !== value) {
      node.setAttribute(name, value);
    }
  }
}

function setDirty(cell: Element, cls: string, isDirty: boolean, textId?: string): void {
  markNode(cell, cls, isDirty);
  if (isDirty && textId) {
    cell.setAttribute('aria-describedby', textId);
  } else if (!isDirty) {
    cell.removeAttribute('aria-describedby');
  }
}

/** Writes markup. If the focus is there its element stays, as long as it is like the new one. */
function writeMarkup(inner: HTMLElement, markup: string): void {
  if (inner.contains(getActiveElement())) {
    const fresh = inner.cloneNode(false) as HTMLElement;
    fresh.innerHTML = markup;
    fly(inner, '_view').syncContent(fresh);
  } else {
    inner.innerHTML = markup;
  }
}

function writeText(inner: HTMLElement, text: string): void {
  const { firstChild } = inner;
  if (firstChild?.nodeType === Node.TEXT_NODE && !firstChild.nextSibling) {
    (firstChild as Text).data = text;
  } else {
    inner.textContent = text;
  }
}
