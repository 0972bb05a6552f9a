import type { ViewModel } from '../core/app/ViewModel';
import { Base } from '../core/class/Base';
import { create, define } from '../core/class/define';
import { Factory } from '../core/class/Factory';
import { destroy, isString } from '../core/lang';
import type { Model } from '../data/model/Model';
import type { TablePanel } from './panel/TablePanel';

/** The widgets of one row, which a later row takes over when this one has gone. */
export class RowContext extends Base {
  static {
    define(this, 'Dova.grid.RowContext', {});
  }

  /** The outermost panel. */
  declare ownerGrid: TablePanel;
  /** The record that the row shows, null while there is none. */
  declare record: Model | null;
  declare recordIndex: number | null;
  /** The id of the record that it was with, while it waits for another one. */
  declare formerId?: unknown;
  /** By the keys of those who have asked for them. */
  declare widgets: Map<string, any>;
  /** Tells the widgets' bindings of the record, if there are any. */
  declare viewModel?: ViewModel | null;

  override construct(config?: object): void {
    Object.assign(this, config);
    this.widgets = new Map();
  }

  setRecord(record: Model | null, recordIndex: number | null): void {
    this.record = record;
    this.recordIndex = recordIndex;
    this.viewModel?.set({ record, recordIndex });
  }

  private getViewModel(): ViewModel | null | undefined {
    if (!this.viewModel) {
      const { ownerGrid, record, recordIndex } = this;
      const { rowViewModel } = ownerGrid;
      const { data, ...more } = (isString(rowViewModel) ? { type: rowViewModel } : rowViewModel) ?? {};
      this.viewModel = Factory.viewmodel?.({
        ...more,
        parent: ownerGrid.lookupViewModel() ?? ownerGrid.getRowsViewModel(),
        data: { ...data, record, recordIndex },
      });
    }
    return this.viewModel;
  }

  /** The widget of a key, which is made when it is asked for first. */
  getWidget(key: string, config: any): any {
    const { widgets } = this;
    let widget = widgets.get(key);
    if (widget) {
      if (widget.$wasHidden !== undefined) {
        widget.hidden = widget.$wasHidden;
        widget.$wasHidden = undefined;
      }
      return widget;
    }
    const { wtype, wclass, ...options } = config;
    const viewModel = config.bind ? this.getViewModel() : (config.viewModel ?? this.viewModel);
    widget = create(wclass ?? `widget.${wtype}`, {
      ...options,
      ...(viewModel ? { viewModel } : {}),
      _rowContext: this,
    });
    widgets.set(key, widget);
    if (widget.isContainer && !widget.getViewModel()) {
      // What it holds may be bound to the record.
      widget.setViewModel(this.getViewModel());
    }
    if (widget.isWidget) {
      widget.initBindable();
    }
    return widget;
  }

  /** Ends the widget of a key. */
  destroyWidget(key: string): void {
    const widget = this.widgets.get(key);
    this.widgets.delete(key);
    if (widget && !widget.destroyed) {
      widget._rowContext = null;
      if (this.viewModel && widget.getViewModel() === this.viewModel) {
        // The view model is the row's. Left to the widget, it would end with that.
        widget.removeBindings();
        widget.setViewModel(null);
      }
      widget.destroy();
    }
  }

  getWidgets(): any[] {
    return [...this.widgets.values()];
  }

  /** Lets the row go and keeps the widgets, out of sight and out of reach, for another one. */
  free(): void {
    this.setRecord(null, null);
    for (const widget of this.widgets.values()) {
      const focusEl = widget.getFocusEl?.();
      const element = focusEl?.isComponent ? focusEl.getFocusEl() : focusEl;
      if (element?.dom) {
        if (element.isTabbable(true)) {
          element.saveTabbableState({ includeHidden: true });
        }
        element.blur();
      }
      if (widget.el) {
        widget.detachFromBody();
      }
      const { hidden, visible } = widget.getBind() ?? {};
      if (!hidden && !visible) {
        // What is bound has to find the widget as it has left it.
        widget.$wasHidden ??= !!widget.hidden;
        widget.hidden = true;
      }
    }
  }

  override destroy(): void {
    if (this.destroyed) {
      return;
    }
    for (const key of [...this.widgets.keys()]) {
      this.destroyWidget(key);
    }
    this.viewModel = destroy(this.viewModel);
    super.destroy();
  }
}
