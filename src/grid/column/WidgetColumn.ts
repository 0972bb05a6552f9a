import type { Component } from '../../component/Component';
import { StyleCacher } from '../../component/StyleCacher';
import type { Item } from '../../component/widgets';
import { Config } from '../../core/class/Config';
import { create, define } from '../../core/class/define';
import { destroy, isNumber, isString, resumeLayouts, suspendLayouts, tell } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import { htmlEncode } from '../../core/StringUtil';
import type { Model } from '../../data/model/Model';
import type { DovaEvent } from '../../event/DovaEvent';
import type { TablePanel } from '../panel/TablePanel';
import type { TableView } from '../view/TableView';
import { Column, type ColumnOptions } from './Column';

export interface WidgetColumnOptions extends ColumnOptions {
  /** What stands in each cell. Its `bind` can name the `record` and its `recordIndex`. */
  widget: Item;
  /** The looks of widgets that name none, by type key. */
  defaultWidgetUI: Record<string, string>;
  /** Called whenever a widget gets a record to show: the one that it had before may have been another. */
  onWidgetAttach: ((this: any, column: WidgetColumn, widget: any, record: any) => void) | string | null;
  /** Keeps clicks on the widgets from selecting rows. */
  stopSelection: boolean;
}

export interface WidgetColumn extends Omit<WidgetColumnOptions, keyof ColumnOptions>, StyleCacher {
  getDefaultWidgetUI(): Record<string, string>;
}

/** Options that are markup. What records hold is text there. */
const markupOptions = new Set(['html', 'text', 'title']);

/** A component in a cell. */
interface CellWidget extends Component {
  $widgetRecord: Model;
  $widgetColumn: WidgetColumn;
}

function getWidgetRecord(this: CellWidget): Model {
  return this.$widgetRecord;
}

function getWidgetColumn(this: CellWidget): WidgetColumn {
  return this.$widgetColumn;
}

/** Where all rows are equally high, the view leaves it to the widgets to lay themselves out. */
function isLayoutChild(this: CellWidget, candidate: Component): boolean {
  return (
    !!this.$widgetColumn.getView()?.hasVariableRowHeight() &&
    Object.getPrototypeOf(this).isLayoutChild.call(this, candidate)
  );
}

/**
 * Puts a component into each cell. There are only as many as rows are drawn: those of rows that go serve the rows that
 * come.
 */
export class WidgetColumn extends Column {
  static {
    define(this, 'Dova.grid.column.Widget', {
      wtype: 'widgetcolumn',
      mixins: { stylecacher: StyleCacher },
      config: { defaultWidgetUI: {} },
      onWidgetAttach: null,
      preventUpdate: true,
      stopSelection: true,
      sortable: false,
      ignoreExport: true,
      innerCls: 'w-grid-widgetcolumn-cell-inner',
    });
  }

  /** Options of a widget, whatever that is. */
  // biome-ignore lint/plugin/declared-any: widgets of any class
  declare widget: any;
  /** Whether the widgets have a width of their own. */
  declare isFixedSize: boolean;
  /** Whether the widgets show the column's field. */
  declare bindDataIndex: boolean;
  /** The outermost panel, which keeps the widgets. */
  declare ownerGrid: TablePanel;
  /** Method names of the widgets' listeners mean methods of the panel's controller. */
  declare listenerScopeFn: Component['resolveListenerScope'];
  declare viewListeners?: ListenerHandle | null;
  declare private listenedView?: TableView | null;
  /** The option of the widgets that takes the field's value. */
  declare private valueOption: string | null;

  constructor(options?: Partial<WidgetColumnOptions>) {
    super(options as Partial<ColumnOptions>);
  }

  override initComponent(): void {
    super.initComponent();
    const column = this;
    const { wtype, ui } = this.widget;
    this.widget = { ...this.widget, ui: ui ?? this.getDefaultWidgetUI()[wtype] ?? 'default' };
    this.isFixedSize = isNumber(this.widget.width);
    this.listenerScopeFn = function (this: Component, scope?: any) {
      return scope === 'this' ? this : column.resolveListenerScope(scope);
    };
    this.readSample();
  }

  /** Learns from a widget what the others will want. */
  private readSample(): void {
    const { bind, reference: _reference, wtype, wclass, ...options } = this.widget;
    const sample: any = create(wclass ?? `widget.${wtype}`, options);
    this.valueOption = sample.defaultBindProperty ?? null;
    this.bindDataIndex = !!this.dataIndex && !!this.valueOption && !bind;
    this.tdCls = [this.tdCls, sample.getTdCls()].filter(Boolean).join(' ');
    sample.destroy();
  }

  // ---- The view

  override beforeRender(): void {
    super.beforeRender();
    // The first columns are there before it.
    this.followView();
  }

  override afterRender(): void {
    super.afterRender();
    const view = this.getView();
    if (view?.viewReady && !view.grid.reconfiguring) {
      this.onViewRefresh(view, view.getViewRange());
    }
  }

  override followView(): void {
    const root = this.getRootHeaderCt();
    const view: TableView | null = root?.view ?? null;
    this.ownerGrid = root?.grid?.ownerGrid ?? this.ownerGrid;
    if (view !== this.listenedView) {
      this.listenedView = view;
      this.viewListeners = destroy(this.viewListeners);
      this.viewListeners = view?.on({
        refresh: this.onViewRefresh,
        itemadd: this.onItemAdd,
        itemupdate: this.onItemUpdate,
        scope: this,
        destroyable: true,
      }) as ListenerHandle | undefined;
    }
  }

  onViewRefresh(_view: TableView, records: readonly Model[]): void {
    this.onItemAdd(records);
  }

  /** Puts widgets into the rows of records. */
  onItemAdd(records: readonly Model[]): void {
    const view = this.getView() as TableView;
    if (this.hidden || !records.length) {
      // Columns that are shown have all rows drawn anew.
      return;
    }
    if (!view.isVisible(true)) {
      view.refreshNeeded = true;
      return;
    }
    suspendLayouts();
    try {
      // Step by step for all rows: the browser calculates styles anew whenever a write is followed by a look.
      const widgets = records.flatMap((record) => this.placeWidget(view, record) ?? []);
      this.sizeWidgets(widgets, widgets[0]?.el.dom.parentElement);
      for (const widget of widgets) {
        if (this.onWidgetAttach && !this.destroyed) {
          tell(this.onWidgetAttach, this.scope, [this, widget, widget.$widgetRecord], this);
        }
        if (!widget.destroyed) {
          this.closeCell(widget);
        }
      }
    } finally {
      resumeLayouts(true);
    }
  }

  /** A row that was drawn anew as a whole has lost its widget. */
  onItemUpdate(record: Model): void {
    const inner = this.findInner(this.getView() as TableView, record);
    if (inner && !inner.firstElementChild) {
      this.onItemAdd([record]);
    } else {
      this.updateWidget(record);
    }
  }

  private findInner(view: TableView, record: Model): HTMLElement | null {
    const cell = record.isNonData ? null : view.getCell(record, this);
    return cell?.querySelector<HTMLElement>(view.innerSelector) ?? null;
  }

  // ---- The widgets

  /** Cells are empty until their widgets come. */
  override defaultRenderer(): string {
    return '';
  }

  private placeWidget(view: TableView, record: Model): CellWidget | null {
    const inner = this.findInner(view, record);
    const widget = inner && this.getWidget(record);
    if (!widget) {
      return null;
    }
    widget.$widgetRecord = record;
    this.tellWidget(view, widget, record);
    if (widget.rendered && !widget.rendering) {
      // In its place may be the widget of another record, which that one will want back.
      inner.replaceChildren(widget.el.dom);
      widget.reattachToBody();
    } else {
      inner.replaceChildren();
      widget.render(inner);
    }
    return widget;
  }

  /** Widgets can be reached by the Tab key in actionable mode only. */
  private closeCell({ el }: Component): void {
    const view = this.getView();
    const cell: HTMLElement | null = view && el?.dom.closest(view.cellSelector);
    if (view && cell) {
      view.toggleCellTabbability(cell);
    }
  }

  /** The widget in the row of a record. */
  getWidget(record: Model | null): any {
    const view = this.getView() as TableView;
    if (!record) {
      return null;
    }
    const widget = this.ownerGrid.createManagedWidget(this.getId(), this.widget, record);
    if (widget.measurer !== this) {
      Object.assign(widget, {
        resolveListenerScope: this.listenerScopeFn,
        getWidgetRecord,
        getWidgetColumn,
        isLayoutChild,
        measurer: this,
        $widgetColumn: this,
      });
      // Then it is a stop of the Tab key again.
      widget.on('enable', this.closeCell, this);
    }
    if (widget.ownerCmp !== view) {
      widget.ownerCmp = view;
      widget.ownerLayout = view.componentLayout;
    }
    return widget;
  }

  /** Has a widget show a record. Another value doesn't make it larger than its cell, so no layout has to follow. */
  private tellWidget(view: TableView, widget: any, record: Model): void {
    const isSettled =
      widget.componentLayoutCounter > 0 && !widget.isContainer && !view.hasVariableRowHeight();
    widget.suspendLayout = isSettled;
    try {
      this.pushValue(widget, record);
      // Else what is bound would show the former record for a moment.
      widget._rowContext.viewModel?.notify();
    } finally {
      widget.suspendLayout = false;
    }
  }

  private pushValue(widget: any, record: Model): void {
    const { valueOption } = this;
    if (this.bindDataIndex && valueOption) {
      const value = record.data[this.dataIndex as string];
      const { id, value: shown } = widget.$shown ?? {};
      if (widget.containsFocus && id === record.id && record.isEqual(value, shown)) {
        // Somebody is typing there.
        return;
      }
      widget.$shown = { id: record.id, value };
      widget[Config.get(valueOption).names.set](
        isString(value) && markupOptions.has(valueOption) ? htmlEncode(value) : value,
      );
    }
  }

  /** Has a record's widget show what its field holds now. */
  updateWidget(record: Model): void {
    const view = this.getView() as TableView;
    if (this.rendered && this.bindDataIndex && this.findInner(view, record)) {
      this.tellWidget(view, this.getWidget(record), record);
    }
  }

  override updater(_cell: HTMLElement, _value: unknown, record: Model): void {
    this.updateWidget(record);
  }

  // ---- Their width

  /** Gives widgets the width of the cells around them, unless they have one of their own. */
  private sizeWidgets(widgets: readonly Component[], inner?: HTMLElement | null): void {
    const width = inner && !this.isFixedSize ? this.getInnerWidth(inner) : null;
    for (const widget of widgets) {
      if (width !== null && widget.width !== width) {
        widget.setWidth(width);
      }
    }
  }

  private getInnerWidth(inner: HTMLElement): number {
    const paddings = ['padding-left', 'padding-right'].map((name) =>
      Number.parseFloat(this.getCachedStyle(inner, name)),
    );
    return (this.cellWidth || 100) - (paddings[0] || 0) - (paddings[1] || 0);
  }

  /** The cells have another width. */
  override onCellsResized(): void {
    const inner = this.getView()?.el?.dom.querySelector(this.getCellInnerSelector());
    this.sizeWidgets(this.ownerGrid.getManagedWidgets(this.getId()), inner);
  }

  // ---- Events in the cells

  /** Events in the cells are the widgets' own. */
  override processEvent(
    type: string,
    view: TableView,
    cell: HTMLElement | null,
    _recordIndex: number,
    _cellIndex: number,
    event: DovaEvent,
  ): undefined {
    if (type === 'click' && this.stopSelection) {
      const inner = cell?.querySelector(view.innerSelector);
      event.stopSelection = !!inner && event.target !== inner && inner.contains(event.target);
    }
  }

  // ---- The end

  override onRemoved(destroying?: boolean): void {
    if (destroying) {
      this.destroyWidgets();
    }
    super.onRemoved(destroying);
  }

  private destroyWidgets(): void {
    if (this.ownerGrid && !this.ownerGrid.destroyed) {
      this.ownerGrid.destroyManagedWidgets(this.getId());
    }
  }

  override doDestroy(): void {
    this.viewListeners = destroy(this.viewListeners);
    this.destroyWidgets();
    super.doDestroy();
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    widgetcolumn: { type: WidgetColumn; options: WidgetColumnOptions };
  }
}
