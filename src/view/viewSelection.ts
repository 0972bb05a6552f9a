import { Factory } from '../core/class/Factory';
import { isString } from '../core/lang';
import type { ListenerHandle } from '../core/Observable';
import type { Model } from '../data/model/Model';
import { markNode } from '../dom/nodeClasses';
import type { Records, SelectionModel } from '../selection/SelectionModel';
import type { AbstractView } from './AbstractView';

export type ViewSelection = typeof viewSelection;

const relayedEvents = [
  'selectionchange',
  'beforeselect',
  'beforedeselect',
  'select',
  'deselect',
  'focuschange',
];

interface SelectionOwner {
  selection: any;
  hasHadSelection?: boolean;
  ignoreNextSelection?: boolean;
  publishState(name: string, value: unknown): void;
}

/** Brings the selection that a binding gives to the model, unless it has come from there. */
export function selectBound(owner: SelectionOwner, model: SelectionModel, record: Model | null): void {
  if (!owner.ignoreNextSelection) {
    owner.ignoreNextSelection = true;
    try {
      if (record) {
        owner.hasHadSelection = true;
        model.select(record);
      } else {
        model.deselectAll();
      }
    } finally {
      owner.ignoreNextSelection = false;
    }
    // A listener may have been against it.
    owner.selection = model.hasSelection() ? model.getLastSelected() : null;
  }
  owner.publishState('selection', owner.selection);
}

/** What is selected in the view: its model, the record that can be bound, and the items' marks. */
export const viewSelection = {
  applySelectionModel(this: AbstractView, given: any, old?: SelectionModel | null): SelectionModel {
    if (old) {
      return Factory.selection?.(given);
    }
    const { simpleSelect, multiSelect, disableSelection, allowDeselect } = this;
    const wanted = this.selModel ?? given;
    if (wanted?.isSelectionModel) {
      if (disableSelection !== undefined) {
        wanted.setLocked(disableSelection);
      }
      return wanted;
    }
    return Factory.selection?.({
      allowDeselect: allowDeselect || multiSelect,
      mode: simpleSelect ? 'SIMPLE' : multiSelect ? 'MULTI' : 'SINGLE',
      locked: disableSelection,
      ...(isString(wanted) ? { type: wanted } : wanted),
    });
  },

  updateSelectionModel(this: AbstractView, model: SelectionModel, old?: SelectionModel | null): void {
    this.selModel = model;
    this.selModelRelayer?.destroy();
    this.selectionListeners?.destroy();
    this.sayMultiselectable(model.getSelectionMode() !== 'SINGLE');
    this.selModelRelayer = this.relayEvents(model, relayedEvents);
    this.selectionListeners = this.mon(model, {
      lastselectedchanged: this.updateBindSelection,
      selectionchange: this.updateBindSelection,
      scope: this,
      destroyable: true,
    }) as ListenerHandle;
    if (!this.isBound) {
      return;
    }
    if (old && !old.destroyed) {
      for (const record of old.getSelection()) {
        this.onItemDeselect(record);
      }
      old.bindComponent(null);
      old.removeColumns();
      old.bindStore(null);
    }
    model.bindStore(this.store, true);
    model.bindComponent(this);
    if (this.rendered) {
      model.beforeViewRender(this);
      model.refresh();
    }
    this.updateBindSelection(model, model.getSelection());
  },

  sayMultiselectable(this: AbstractView, isMultiple: boolean): void {
    const { grid } = this;
    const name = 'aria-multiselectable';
    const element = (grid ?? this).ariaEl;
    if (element?.dom) {
      element.set({ [name]: isMultiple || null });
    } else if (!grid && isMultiple) {
      this.ariaRenderAttributes = { ...this.ariaRenderAttributes, [name]: true };
    }
  },

  /** Tells bindings of the record selected last, once anything has been selected. */
  updateBindSelection(this: AbstractView, model: SelectionModel, records: readonly Model[]): void {
    if (!this.ignoreNextSelection) {
      this.ignoreNextSelection = true;
      try {
        this.hasHadSelection ||= records.length > 0;
        if (this.hasHadSelection) {
          this.setSelection(records.length ? model.getLastSelected() : null);
        }
      } finally {
        this.ignoreNextSelection = false;
      }
    }
  },

  updateSelection(this: AbstractView, record: Model | null): void {
    if (!this.isBound) {
      // There are no models yet.
      return;
    }
    selectBound(this, this.getSelectionModel(), record);
  },

  getSelection(this: AbstractView): any[] {
    return this.getSelectionModel().getSelection();
  },

  select(this: AbstractView, records: Records, keepExisting?: boolean, suppressEvent?: boolean): void {
    this.getSelectionModel().select(records, keepExisting, suppressEvent);
  },

  deselect(this: AbstractView, records: Records, suppressEvent?: boolean): void {
    this.getSelectionModel().deselect(records, suppressEvent);
  },

  /** Whether the record of an item is selected. */
  isSelected(this: AbstractView, item: any): boolean {
    return this.getSelectionModel().isSelected(this.getRecord(item));
  },

  /** The items of the selected records, null for those that aren't shown. */
  getSelectedNodes(this: AbstractView): (HTMLElement | null)[] {
    return this.getSelection().map((record) => this.getNode(record));
  },

  onItemSelect(this: AbstractView, record: Model): HTMLElement | null {
    return this.markItem(record, true);
  },

  onItemDeselect(this: AbstractView, record: Model): HTMLElement | null {
    return this.markItem(record, false);
  },

  markItem(this: AbstractView, record: Model, selected: boolean): HTMLElement | null {
    const node = this.getNode(record);
    if (node) {
      markNode(node, this.selectedItemCls, selected);
      node.setAttribute('aria-selected', String(selected));
    }
    return node;
  },
};
