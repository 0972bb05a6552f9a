import { widget } from '../../component/widgets';
import type { DovaEvent } from '../../event/DovaEvent';
import type { Column } from '../column/Column';
import type { TableView } from '../view/TableView';
import type { TablePanel } from './TablePanel';

export type ViewCreation = typeof viewCreation;

const scrollShorthands: Record<string, any> = {
  true: true,
  both: true,
  false: false,
  none: false,
  vertical: 'y',
  horizontal: 'x',
};

/** Whether none of the columns has a title. */
export function areHeadersEmpty(columns: readonly Column[]): boolean {
  const saysSomething = (column: Column) =>
    (!column.isEmptyText(column.text) && column.text !== '\u00a0') || column.columns || column.isGroupHeader;
  return columns.length > 0 && !columns.some(saysSomething);
}

const emptyMarkup = (text: string) => `<div class="w-grid-empty">${text}</div>`;

/** The view that shows the rows. */
export const viewCreation = {
  getView(this: TablePanel): TableView {
    return this.view ?? this.createView();
  },

  createView(this: TablePanel): TableView {
    const { viewConfig = {}, headerCt, emptyText = '' } = this;
    const scroll = viewConfig.scroll ?? this.scroll;
    const config: Record<string, any> = {
      grid: this,
      ownerGrid: this.ownerGrid,
      deferInitialRefresh: this.deferRowRender,
      variableRowHeight: this.variableRowHeight,
      preserveScrollOnRefresh: true,
      trackOver: this.trackMouseOver !== false,
      throttledUpdate: this.throttledUpdate === true,
      wtype: this.viewType,
      store: this.store,
      headerCt,
      columnLines: this.columnLines,
      rowLines: this.rowLines,
      navigationModel: 'grid',
      features: this.features,
      panel: this,
      emptyText,
      ...viewConfig,
    };
    if (!['scrollable', 'scroll', 'autoScroll'].some((name) => name in viewConfig)) {
      const scrollable = this.scrollable ?? (scroll == null ? undefined : scrollShorthands[String(scroll)]);
      if (scrollable !== undefined) {
        config.scrollable = scrollable;
      }
    }
    // The view sets this panel's `view` while it is made.
    const view: TableView = widget(config as { wtype: string });
    if (view.emptyText) {
      view.emptyText = emptyMarkup(view.emptyText);
    }
    view.getComponentLayout().headerCt = headerCt;
    this.mon(view, 'uievent', this.processEvent, this);
    headerCt.view = view;
    if (this.hasListeners.viewcreated) {
      this.fireEvent('viewcreated', this, view);
    }
    return view;
  },

  /** Lets the column under an event act first; false ends the event. */
  processEvent(
    this: TablePanel,
    type: string,
    view: TableView,
    cell: HTMLElement | null,
    recordIndex: number,
    cellIndex: number,
    event: DovaEvent,
    record: any,
    row: HTMLElement,
  ): unknown {
    return event.position?.column?.processEvent(type, view, cell, recordIndex, cellIndex, event, record, row);
  },

  getEmptyText(this: TablePanel): string {
    return this.view.emptyText;
  },

  setEmptyText(this: TablePanel, text: string): any {
    this.emptyText = text;
    this.view.setEmptyText(text ? emptyMarkup(text) : '');
    return this;
  },

  // ---- The headers above it

  /** Shows the headers if they say anything, or as `hideHeaders` has it. */
  syncHeaderVisibility(this: TablePanel): void {
    const { headerCt, view } = this;
    if (this.lockable) {
      for (const half of this.getHalves()) {
        half.setHideHeaders(this.getHideHeaders());
      }
      return;
    }
    const isHidden = this.getHideHeaders() ?? areHeadersEmpty(headerCt.items.items);
    if (headerCt.rendered && isHidden === !!headerCt.hiddenHeaders) {
      return;
    }
    headerCt.hiddenHeaders = isHidden;
    headerCt.setHeight(isHidden ? 0 : null);
    headerCt.toggleCls(this.hiddenHeaderCtCls, isHidden);
    this.toggleCls(this.hiddenHeaderCls, isHidden);
    headerCt.enableFocusableContainer = !isHidden;
    view.renumberRows();
    headerCt.ariaRole = isHidden ? 'presentation' : 'rowgroup';
    if (headerCt.rendered) {
      headerCt.ariaEl.dom.setAttribute('role', headerCt.ariaRole);
      headerCt.initFocusableContainer();
    }
    if (isHidden) {
      // Without a height they go back to the left, where the rows aren't to follow.
      headerCt.getScrollable()?.removePartner(view.getScrollable());
    } else {
      headerCt.setScrollable({ x: false, y: false });
      headerCt.getScrollable()?.addPartner(view.getScrollable(), 'x');
      headerCt.setScrollX(view.getScrollX());
    }
  },
};
