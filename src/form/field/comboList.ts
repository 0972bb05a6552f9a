import { widget } from '../../component/widgets';
import { Config } from '../../core/class/Config';
import type { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';
import type { BoundList } from '../../view/BoundList';
import { selectBound, viewSelection } from '../../view/viewSelection';
import type { ComboBox } from './ComboBox';
import type { QueryPlan } from './comboQueries';
import { PickerField } from './PickerField';
import { hasData } from './recordIndex';

export type ComboList = typeof comboList;

/** The list to choose from, and what stands out and is selected there. */
export const comboList = {
  createPicker(this: ComboBox): BoundList {
    const { id, defaultListConfig, listConfig } = this;
    const picker: BoundList = widget({
      wtype: 'boundlist' as string,
      id: `${id}-picker`,
      pickerField: this,
      selectionModel: this.pickerSelectionModel,
      floating: true,
      hidden: true,
      store: this.getPickerStore(),
      // The store is the field's to end.
      autoDestroyBoundStore: false,
      displayField: this.displayField,
      preserveScrollOnRefresh: true,
      preserveScrollOnReload: true,
      // Nobody knows yet what is in a store that still has to be loaded.
      deferEmptyText: !hasData(this.store),
      pageSize: this.pageSize,
      tpl: this.tpl,
      ariaSelectable: this.ariaSelectable,
      ...defaultListConfig,
      ...listConfig,
    });
    this.picker = picker;
    picker.pagingToolbar?.on('beforechange', this.onPageChange, this);
    this.listenToSelection();
    Object.assign(picker.getNavigationModel(), { navigateOnSpace: false });
    return picker;
  },

  getPickerStore(this: ComboBox): Store {
    return this.store;
  },

  /** No higher than there is room above or below the field, which people look at while they type. */
  doAlign(this: ComboBox): void {
    const { picker } = this;
    const { top, bottom } = picker.el.getAlignConstraint();
    const room = Math.max(this.getY() - top, bottom - this.getY() - this.getHeight()) - 5;
    picker.setMaxHeight(Math.min(picker.initialConfig.maxHeight ?? room, room));
    PickerField.prototype.doAlign.call(this);
  },

  listenToSelection(this: ComboBox): void {
    this.pickerSelectionModel.on({
      beforeselect: this.onBeforeSelect,
      beforedeselect: this.onBeforeDeselect,
      focuschange: this.onFocusChange,
      scope: this,
    });
  },

  onBeforeSelect(this: ComboBox, _model: unknown, record: Model, index: number): boolean {
    return this.fireEvent('beforeselect', this, record, index);
  },

  onBeforeDeselect(this: ComboBox, _model: unknown, record: Model, index: number): boolean {
    return this.fireEvent('beforedeselect', this, record, index);
  },

  // ---- What stands out

  onFocusChange(this: ComboBox, _model: unknown, _former: Model | null, _record: Model | null): void {
    this.showActiveItem();
  },

  /** Tells assistive technology of the item that stands out, though the focus stays in the field. */
  showActiveItem(this: ComboBox): void {
    const id = this.isExpanded ? this.picker?.highlightedItem?.id : null;
    this.inputEl?.set({ 'aria-activedescendant': id || undefined });
  },

  /** Leaves Enter nothing to take. */
  clearHighlight(this: ComboBox): void {
    const { picker } = this;
    if (picker) {
      picker.getNavigationModel().setPosition(null);
      picker.clearHighlight();
      this.showActiveItem();
    }
  },

  /** Whether an answer moves the highlight. While people type, what is selected keeps it. */
  mayAutoSelect(this: ComboBox, plan: QueryPlan): boolean {
    return !plan.rawQuery || this.multiSelect || !this.pickerSelectionModel.hasSelection();
  },

  /** Has the item stand out that people most likely want. */
  doAutoSelect(this: ComboBox): void {
    const { picker, store, autoSelect, autoSelectLast } = this;
    if (picker && autoSelect && store.getCount()) {
      const model = picker.getSelectionModel();
      const last = autoSelectLast && model.hasSelection() ? model.getLastSelected() : null;
      // Who only looks at the list mustn't take an item for a value that it doesn't have.
      const isOther = !this.multiSelect && !this.isTyping() && this.parts.length > 0;
      const position = last && store.contains(last) ? last : isOther ? null : this.findTypedItem();
      picker.getNavigationModel().setPosition(position);
      this.showActiveItem();
    }
  },

  /** The store has been loaded anew: people go on where they were in the list. */
  keepHighlight(this: ComboBox): void {
    const { picker, store } = this;
    const navigation = picker.getNavigationModel();
    const record = navigation.record && store.getById(navigation.record.id);
    if (record && store.contains(record)) {
      const { dom } = picker.listWrap;
      const { scrollTop } = dom;
      navigation.setPosition(record);
      dom.scrollTop = scrollTop;
    } else {
      this.doAutoSelect();
    }
  },

  /** The index of the item with the very text that is typed, though longer ones may stand before it; or the first. */
  findTypedItem(this: ComboBox): number {
    const { picker, store, displayField } = this;
    const text = this.isTyping() ? this.getTypedText().toLowerCase() : '';
    for (let index = 0; text && index < picker.all.getCount(); index++) {
      if (String(store.getAt(index)?.get(displayField) ?? '').toLowerCase() === text) {
        return index;
      }
    }
    return 0;
  },

  onExpand(this: ComboBox): void {
    this.picker.getNavigationModel().enable();
    if (!this.runningQuery && !this.isTyping()) {
      this.doAutoSelect();
    }
    this.showActiveItem();
  },

  onCollapse(this: ComboBox): void {
    this.picker.getNavigationModel().disable();
    if (this.updatingValue) {
      this.doQueryTask.cancel();
    }
    this.showActiveItem();
  },

  // ---- The selected record, which can be bound

  /** Selects what was configured, now that there is a store. */
  initSelection(this: ComboBox): void {
    Config.get('selection').getter.call(this);
  },

  /** The record that was selected last. */
  getSelection(this: ComboBox): Model | null {
    const model = this.getPicker().getSelectionModel();
    return model.hasSelection() ? model.getLastSelected() : null;
  },

  updateSelection(this: ComboBox, record: Model | null): void {
    if (!this.ignoreNextSelection) {
      // With the list there is somebody who may be against it.
      this.getPicker();
    }
    selectBound(this, this.pickerSelectionModel, record);
  },

  /** As views do it. */
  updateBindSelection(this: ComboBox, model: any, records: readonly Model[]): void {
    viewSelection.updateBindSelection.call(this as any, model, records);
  },
};
