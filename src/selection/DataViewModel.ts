/*
 * Connects a selection model to one view, in both directions. Binding listens to the view and its
 * navigation model, whose events change the selection, and paint carries each change back to the
 * view's items. Subclasses extend the listeners and replace the painting for grids.
 */
import { define } from '../core/class/define';
import type { ListenerHandle } from '../core/Observable';
import type { Model } from '../data/model/Model';
import type { AbstractView } from '../view/AbstractView';
import type { NavigationModel } from '../view/NavigationModel';
import { SelectionModel, type SelectionModelOptions } from './SelectionModel';

export interface DataViewModelOptions extends SelectionModelOptions {
  /** Whether a click beside the items deselects them all. */
  deselectOnContainerClick: boolean;
  /** Accepted, and without effect. */
  enableInitialSelection: boolean;
}

/**
 * Leaves out enableInitialSelection, so the option is accepted but is no field of the class.
 */
export interface DataViewModel
  extends Omit<DataViewModelOptions, keyof SelectionModelOptions | 'enableInitialSelection'> {}

/** The selection of one view, which it changes by clicks and keys and shows at the view's items. */
export class DataViewModel extends SelectionModel {
  static {
    define(this, 'Dova.selection.DataViewModel', {
      alias: 'selection.dataviewmodel',
      deselectOnContainerClick: true,
    });
  }

  declare navigationModel?: NavigationModel | null;
  declare protected viewListeners?: ListenerHandle | null;
  declare protected navigationListeners?: ListenerHandle | null;

  constructor(options?: Partial<DataViewModelOptions>) {
    super(options);
  }

  /**
   * Null unbinds. The old listeners go before the new view is set, so a former view can't change
   * the selection any more; binding the same view again does nothing.
   */
  override bindComponent(view: AbstractView | null): void {
    if (view === (this.view ?? null)) {
      return;
    }
    this.viewListeners?.destroy();
    this.navigationListeners?.destroy();
    this.viewListeners = null;
    this.navigationListeners = null;
    this.navigationModel = null;
    this.view = view;
    if (view) {
      const common = { scope: this, destroyable: true };
      // The common settings are spread last, so a subclass's listeners can't replace the scope.
      this.viewListeners = view.on({ ...this.getViewListeners(view), ...common });
      this.navigationModel = view.getNavigationModel();
      this.navigationListeners = this.navigationModel?.on({ navigate: this.onNavigate, ...common });
    }
  }

  getViewListeners(view: AbstractView): Record<string, any> {
    return { [view.triggerCtEvent]: this.onContainerClick };
  }

  onContainerClick(): void {
    if (this.deselectOnContainerClick) {
      this.deselectAll();
    }
  }

  override onUpdate(record: Model): void {
    // Marks a selected item again, as the update may have redrawn it.
    if (this.isSelected(record)) {
      this.paint(record, true);
    }
  }

  override paint(record: Model, selected: boolean): void {
    const { view } = this;
    if (view && !view.destroyed) {
      if (selected) {
        view.onItemSelect(record);
      } else {
        view.onItemDeselect(record);
      }
    }
  }

  override fireChange(event: string, record: Model): boolean {
    return (
      !this.hasListeners[event] || this.fireEvent(event, this, record, this.store?.indexOf(record) ?? -1)
    );
  }

  override destroy(): void {
    if (!this.destroyed) {
      // Unbinds first, while the model is still intact; the guard makes a second call harmless.
      this.bindComponent(null);
      super.destroy();
    }
  }
}
