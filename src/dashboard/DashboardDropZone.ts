import type { Component } from '../component/Component';
import { define } from '../core/class/define';
import { resumeLayouts, suspendLayouts } from '../core/lang';
import type { DragData } from '../dd/DragSource';
import { DropTarget, type DropTargetOptions } from '../dd/DropTarget';
import type { DovaEvent } from '../event/DovaEvent';
import type { PanelDrag } from '../panel/PanelDrag';
import type { Dashboard } from './Dashboard';
import type { DashboardColumn } from './DashboardColumn';
import type { DashboardPanel } from './DashboardPanel';
import { type DropPlace, findDropPlace } from './dropPlace';

/** What listeners of a dashboard's drag events get. */
export interface DashboardDragEvent {
  /** Position among the dashboard's items, of which every second is a splitter. */
  columnIndex: number;
  column: DashboardColumn | null;
  dashboard: Dashboard;
  /** The view that the dragged one would land before; none at the end of the column. */
  above: DashboardPanel | null;
  extensible: boolean;
  /** -1 and 1 stand for a new column before or after this one. */
  beforeAfter: DropPlace['beforeAfter'];
  data: DragData;
  panel: DashboardPanel;
  rawEvent: DovaEvent;
  source: PanelDrag;
  /** Class for the note beside the pointer. */
  status: string;
}

/** Space around the place holder. */
const gap = '7px';

/** Takes views that are dragged over a dashboard, and shows where they would land. */
export class DashboardDropZone extends DropTarget {
  static {
    define(this, 'Dova.dashboard.DropZone', { containerScroll: true, overClass: 'w-dashboard-dd-over' });
  }

  declare dashboard: Dashboard;

  constructor(dashboard: Dashboard, config?: Partial<DropTargetOptions>);
  constructor(...args: any[]) {
    super(...args);
  }

  override construct(dashboard: Dashboard, config?: Partial<DropTargetOptions>): void {
    this.dashboard = dashboard;
    dashboard.body.ddScrollConfig = { vthresh: 75, hthresh: -1, animate: true, increment: 200 };
    super.construct(dashboard.body, config);
  }

  /** Takes the views of dashboards; those that a part has made only where there is such a part, too. */
  private accepts({ panel }: DragData): boolean {
    return (
      !!panel?.ownerCt?.isDashboardColumn && (!panel.part || !!this.dashboard.getPart(panel.part.getId()))
    );
  }

  /** Keeps the columns side by side when the place holder brings a scroll bar, which then covers their edge. */
  private keepRows(on: boolean): void {
    const { outerCt } = this.dashboard.layout;
    outerCt.setStyle('min-width', on ? `${outerCt.getWidth()}px` : '');
  }

  getOverEvent(source: PanelDrag, event: DovaEvent, data: DragData): DashboardDragEvent {
    const { dashboard } = this;
    const { panel } = data;
    const columns = dashboard.getColumns();
    const viewsOf = (column: DashboardColumn) =>
      column.items.items.filter((view: DashboardPanel) => view !== panel && !view.hidden);
    const boxOf = (component: Component) => component.el.dom.getBoundingClientRect();
    const place = findDropPlace(
      [event.clientX, event.clientY],
      columns.map((column) => {
        const splitter = column.nextSibling();
        return {
          box: boxOf(column),
          row: column.rowIndex as number,
          gap: splitter?.isSplitter && splitter.rowIndex === column.rowIndex ? splitter.getWidth() : 0,
          views: viewsOf(column).map(boxOf),
        };
      }),
      dashboard.getMaxColumns(),
    );
    const column = columns[place.column] ?? null;
    return {
      columnIndex: column ? dashboard.items.indexOf(column) : 0,
      column,
      dashboard,
      above: (column && viewsOf(column)[place.above]) ?? null,
      extensible: place.extensible,
      beforeAfter: place.beforeAfter,
      data,
      panel,
      rawEvent: event,
      source,
      status: this.dropAllowed,
    };
  }

  /** Whether all listeners agree, and have left the view and the dashboard alive. */
  private asks(over: DashboardDragEvent, ...names: string[]): boolean {
    const { dashboard } = this;
    return names.every(
      (name) => dashboard.fireEvent(name, over) !== false && !over.panel.destroyed && !dashboard.destroyed,
    );
  }

  override notifyEnter(source: PanelDrag, event: DovaEvent, data: DragData): string | undefined {
    if (this.accepts(data)) {
      super.notifyEnter(source, event, data);
      this.keepRows(true);
    }
    return this.notifyOver(source, event, data);
  }

  override notifyOut(source: PanelDrag, event: DovaEvent | undefined, data: DragData): void {
    super.notifyOut(source, event, data);
    if (this.el.contains(source.panelProxy?.getProxy())) {
      // Let go out there, the view stays where it was.
      source.panelProxy.moveHome();
    }
    this.keepRows(false);
  }

  override notifyOver(source: PanelDrag, event: DovaEvent, data: DragData): string | undefined {
    if (!this.accepts(data)) {
      return this.dropNotAllowed;
    }
    const over = this.getOverEvent(source, event, data);
    data.lastOver = over;
    if (this.asks(over, 'validatedrop', 'beforedragover')) {
      source.proxy.getProxy().setStyle('width', 'auto');
      this.showPlace(over);
      this.dashboard.fireEvent('dragover', over);
    }
    return over.status;
  }

  /** Moves the place holder to where the view would land. */
  private showPlace({ column, above, beforeAfter, source }: DashboardDragEvent): void {
    const { panelProxy } = source;
    const holder = panelProxy.getProxy();
    const { body, layout } = this.dashboard;
    if (!column) {
      const { width } = body.getViewRegion();
      holder.setStyle({ float: 'left', clear: 'left', margin: `0 ${gap}`, width: `${width}px` });
      panelProxy.moveProxy(layout.getRenderTarget().dom, null);
      return;
    }
    const parent = column.layout.getRenderTarget().dom;
    const width = column.el.getWidth();
    const inset = column.el.getPadding('lr');
    panelProxy.moveProxy(parent, beforeAfter ? parent.firstChild : (above?.el.dom ?? null));
    holder.setStyle({
      float: 'none',
      clear: 'none',
      margin: `${gap} 0 0 ${beforeAfter === 1 ? `${width - width / 2 - inset}px` : '0'}`,
      width: beforeAfter ? `${width / 2}px` : 'auto',
    });
  }

  /** Moves the view. Its source hears nothing of that, and has only to tidy up. */
  override notifyDrop(source: PanelDrag, event: DovaEvent, data: DragData): false {
    super.notifyDrop(source, event, data);
    this.keepRows(false);
    const over: DashboardDragEvent | undefined = data.lastOver;
    if (over && this.accepts(data)) {
      this.drop(over);
    }
    return false;
  }

  private drop(over: DashboardDragEvent): void {
    const { dashboard } = this;
    const { column, above, panel, source } = over;
    const former: DashboardColumn = panel.ownerCt;
    const mode = column ? over.beforeAfter : 1;
    const from = former.items.indexOf(panel);
    let to = column ? (above ? column.items.indexOf(above) : column.items.length) : 0;
    if (column === former) {
      if (former.items.length === 1) {
        return;
      }
      if (!mode) {
        to -= Number(from < to);
        if (from === to) {
          return;
        }
      }
    }
    if (!this.asks(over, 'validatedrop', 'beforedrop')) {
      return;
    }
    const { dom } = dashboard.body;
    const { scrollTop, scrollLeft } = dom;
    // Before anything is measured.
    source.panelProxy.hide();
    panel.el.setStyle('display', '');
    suspendLayouts();
    panel.isMoving = true;
    try {
      const target = mode ? this.addColumn(column, mode) : (column as DashboardColumn);
      target.insert(mode ? 0 : to, panel);
      panel.dashboard = dashboard;
      panel.part &&= dashboard.getPart(panel.part.getId());
      target.updateLayout();
    } finally {
      panel.isMoving = false;
      resumeLayouts(true);
    }
    // While the view was nowhere the body may have been too short for it.
    Object.assign(dom, { scrollTop, scrollLeft });
    dashboard.fireEvent('drop', over);
  }

  /** Makes a column beside another one, which gives it half of its width; or at the end, in a row of its own. */
  private addColumn(beside: DashboardColumn | null, side: number): DashboardColumn {
    const { dashboard } = this;
    const { items } = dashboard;
    const columnWidth = beside ? (beside.columnWidth ?? 1) / 2 : 1;
    const index = beside ? items.indexOf(beside) + Number(side > 0) : items.length;
    if (beside) {
      beside.columnWidth = columnWidth;
      delete (beside as Partial<DashboardColumn>).width;
    }
    const column = dashboard.insert(index, dashboard.createColumn({ columnWidth }));
    // The new column shares the row at once, should another column leave that now.
    column.rowIndex = beside?.rowIndex;
    return column;
  }
}
