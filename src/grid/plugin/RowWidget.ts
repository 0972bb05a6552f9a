import { Component } from '../../component/Component';
import { StyleCacher } from '../../component/StyleCacher';
import type { Item } from '../../component/widgets';
import { Config } from '../../core/class/Config';
import { define } from '../../core/class/define';
import { id as makeId, resumeLayouts, suspendLayouts, tell } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import { fly, getDom } from '../../dom/lookups';
import type { DovaEvent } from '../../event/DovaEvent';
import type { RowBody } from '../feature/RowBody';
import type { TablePanel } from '../panel/TablePanel';
import type { RowValues } from '../view/cellValues';
import type { TableView } from '../view/TableView';
import { RowExpander, type RowExpanderOptions } from './RowExpander';

export interface RowWidgetOptions
  extends Omit<RowExpanderOptions, 'rowBodyTpl' | 'lockedTpl' | 'expandOnDblClick'> {
  /** What stands in the body of an open record. Its `bind` can name the `record` and its `recordIndex`. */
  widget: Item;
  /** The same for the locked half of a panel. */
  lockedWidget: Item | null;
  /** The looks of widgets that name none, by type key. */
  defaultWidgetUI: Record<string, string>;
  /** Called whenever a widget gets a record to show: the one that it had before may have been another. */
  onWidgetAttach: ((this: any, plugin: RowWidget, widget: any, record: any) => void) | string | null;
  scope: any;
}

export interface RowWidget
  extends Omit<RowWidgetOptions, keyof RowExpanderOptions>,
    Pick<StyleCacher, 'getCachedStyle'> {
  getDefaultWidgetUI(): Record<string, string>;
  getId(): string;
}

/** The feature that draws the bodies. */
interface WidgetBody extends RowBody {
  rowExpander: RowWidget;
  recordsExpanded: RowWidget['recordsExpanded'];
}

/** Default options of components that can't take a record. */
const otherOptions = new Set(['html', 'store', 'text', 'title']);

/**
 * Gives each record a component that opens and closes. There are only as many as open rows are drawn: those of rows that
 * go serve the rows that come.
 */
export class RowWidget extends RowExpander {
  static {
    define(this, 'Dova.grid.plugin.RowWidget', {
      alias: 'plugin.rowwidget',
      mixins: { stylecacher: StyleCacher },
      config: { defaultWidgetUI: {} },
      widget: null,
      lockedWidget: null,
      onWidgetAttach: null,
    });
  }

  /** Class of the bodies of this plug-in. */
  declare rowIdCls: string;
  /** The feature that has drawn a body last. */
  declare rowBodyFeature?: RowBody;

  override prepareBodies(grid: TablePanel): void {
    this.rowIdCls = makeId(null, 'w-rowwidget-');
    this.widget = this.completeWidget(this.widget);
    this.lockedWidget = grid.enableLocking ? this.completeWidget(this.lockedWidget) : null;
  }

  private completeWidget(widget: any): any {
    return widget && { ...widget, ui: widget.ui ?? this.getDefaultWidgetUI()[widget.wtype] ?? 'default' };
  }

  override getFeatureConfig(grid: TablePanel): object[] {
    const common = {
      ...this.getCommonFeatureConfig(),
      rowIdCls: this.rowIdCls,
      keepsContent: true,
      setupRowData: this.setupRowData,
    };
    const scopes = grid.enableLocking ? ['normal', 'locked'] : ['normal'];
    return scopes.map((lockableScope) => ({ ...common, lockableScope }));
  }

  /** Runs as a method of the feature. */
  setupRowData(this: WidgetBody, record: Model, _recordIndex: number, rowValues: RowValues): void {
    this.rowExpander.rowBodyFeature = this;
    rowValues.rowBodyDivCls = 'w-grid-rowwidget';
    rowValues.rowBodyCls = this.rowExpander.isExpanded(record) ? '' : this.rowBodyHiddenCls;
  }

  // ---- The view

  override bindView(view: TableView): void {
    this.viewListeners = view.on({
      refresh: this.onViewRefresh,
      itemadd: this.onItemAdd,
      scope: this,
      destroyable: true,
    });
    for (const each of this.getViews()) {
      this.leaveWidgetsAlone(each);
      each.mon(each.headerCt, 'columnresize', this.fitWidgets, this, { buffer: 1 });
    }
  }

  /** What happens in the widgets is their own business. */
  private leaveWidgetsAlone(view: TableView): void {
    const { handleEvent, onFocusEnter, getCellAround, findItemByChild } = view;
    const isInWidget = (node: any) => !!node?.closest?.(`.${this.rowIdCls}`) && view.el.contains(node);
    view.handleEvent = (event: DovaEvent) => {
      if (!isInWidget(event.target)) {
        handleEvent.call(view, event);
      }
    };
    view.onFocusEnter = (event: any) => {
      if (isInWidget(event.toElement)) {
        view.syncTabStops();
        Component.prototype.onFocusEnter.call(view, event);
      } else {
        onFocusEnter.call(view, event);
      }
    };
    // There may be grids among them.
    view.getCellAround = (element: any) => (isInWidget(element) ? null : getCellAround.call(view, element));
    view.findItemByChild = (child: any) =>
      findItemByChild.call(view, getDom(child)?.closest?.(`.${this.rowIdCls}`) ?? child);
  }

  override onItemAdd(
    records: readonly Model[],
    _index: number,
    _nodes: readonly HTMLElement[],
    view: TableView,
  ): void {
    const open = records.filter((record) => !record.isNonData && this.isExpanded(record));
    if (!open.length) {
      return;
    }
    if (!view.isVisible(true)) {
      view.refreshNeeded = true;
      return;
    }
    if (this.grid.lockable) {
      this.grid.syncRowHeightOnNextLayout = true;
    }
    suspendLayouts();
    try {
      for (const record of open) {
        this.addWidget(view, record);
      }
      this.refill(open);
    } finally {
      resumeLayouts(true);
    }
  }

  // ---- The widgets

  private getKey(view: TableView): string {
    return `${this.getId()}-${view.getId()}`;
  }

  /** The widget of a record in a view, which is made when it is asked for first. */
  getWidget(view: TableView, record: Model | null): any {
    const config = view === this.lockedView ? this.lockedWidget : this.widget;
    if (!record || !config) {
      return null;
    }
    const widget = this.grid.createManagedWidget(this.getKey(view), config, record);
    if (widget.measurer !== this) {
      Object.assign(widget, {
        resolveListenerScope: (scope?: any) => (scope === 'this' ? widget : view.resolveListenerScope(scope)),
        measurer: this,
        ownerCmp: view,
        ownerLayout: view.componentLayout,
      });
      // While the focus is inside, Tab goes from control to control.
      widget.on({
        focusenter: () => fly(widget.el, '_rowWidget').restoreTabbableState(),
        focusleave: () => this.closeWidget(widget),
      });
    }
    return widget;
  }

  /** Takes a widget out of the tab order: a grid is one stop. */
  private closeWidget({ el, destroying, destroyed }: Component): void {
    if (el && !destroying && !destroyed) {
      fly(el, '_rowWidget').saveTabbableState({ includeSaved: false });
    }
  }

  private findPlace(view: TableView, record: Model): HTMLElement | null {
    const { innerSelector } = this.rowBodyFeature as RowBody;
    return this.findBody(view, record)?.querySelector<HTMLElement>(innerSelector) ?? null;
  }

  /** Puts the widget of an open record into its body. */
  addWidget(view: TableView, record: Model): any {
    const isOpen = !record.isNonData && this.isExpanded(record);
    const place = isOpen ? this.findPlace(view, record) : null;
    const widget = place && this.getWidget(view, record);
    if (!widget || widget.el?.dom.parentNode === place) {
      return widget;
    }
    const { defaultBindProperty: option } = widget;
    if (option && !otherOptions.has(option) && !widget.getBind?.()) {
      widget[Config.get(option).names.set](record);
    }
    if (this.onWidgetAttach) {
      tell(this.onWidgetAttach, this.scope, [this, widget, record], this);
    }
    // Else what is bound would show the former record for a moment.
    widget._rowContext.viewModel?.notify();
    const width = this.getPlaceWidth(place);
    if (widget.rendered) {
      place.append(widget.el.dom);
      widget.reattachToBody();
      if (widget.width === width) {
        widget.updateLayout();
      } else {
        widget.setWidth(width);
      }
    } else {
      widget.setWidth(width);
      widget.render(place);
    }
    if (!view.actionRow?.contains(place)) {
      this.closeWidget(widget);
    }
    return widget;
  }

  private getPlaceWidth(place: HTMLElement): number {
    const { paddingLeft, paddingRight } = getComputedStyle(place);
    return place.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
  }

  /** The columns have other widths, and with them the bodies. */
  private fitWidgets(): void {
    if (this.destroyed) {
      return;
    }
    suspendLayouts();
    try {
      for (const view of this.getViews()) {
        for (const widget of this.grid.getManagedWidgets(this.getKey(view))) {
          const place = widget.el?.dom.parentElement;
          const width = place && view.el.contains(place) ? this.getPlaceWidth(place) : 0;
          if (width > 0 && widget.width !== width) {
            widget.setWidth(width);
          }
        }
      }
    } finally {
      resumeLayouts(true);
    }
  }

  // ---- Opening and closing

  override noteExpanded(record: Model, expanded: boolean): void {
    if (expanded) {
      this.recordsExpanded[record.internalId] = true;
    } else {
      delete this.recordsExpanded[record.internalId];
    }
  }

  override fillBodies(views: readonly TableView[], record: Model, expanded: boolean): unknown[] {
    const widgets = views.map((view) =>
      expanded ? this.addWidget(view, record) : this.getWidget(view, record),
    );
    return [views.length > 1 ? widgets : widgets[0]];
  }

  override destroy(): void {
    const { grid } = this;
    if (grid && !grid.destroyed) {
      for (const view of this.getViews()) {
        grid.destroyManagedWidgets(this.getKey(view));
      }
    }
    super.destroy();
  }
}
