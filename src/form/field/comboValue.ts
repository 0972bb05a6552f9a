import { isArray, resumeLayouts, suspendLayouts } from '../../core/lang';
import type { XTemplate } from '../../core/text/XTemplate';
import { Model } from '../../data/model/Model';
import { toList } from '../../data/store/AbstractStore';
import type { ComboBox } from './ComboBox';
import { PickerField } from './PickerField';
import { hasData } from './recordIndex';

export type ComboValue = typeof comboValue;

const isSameList = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((each, index) => each === b[index]);

/** Whether values are the same but for their type, which only records know. */
const readsAlike = (a: unknown, b: unknown) => isSameList(toList(a).map(String), toList(b).map(String));

/** Records that stand for values that the store doesn't have. */
const standIns = new WeakSet<Model>();

/**
 * The value is what the selected records have in one field, or what people have typed instead, or what is still to be
 * found among records to come.
 */
export const comboValue = {
  // ---- Given by the program

  setValue(this: ComboBox, ...[value]: any[]): any {
    const isUnsettled = this.hasFocus || this.lateText !== null;
    if (isUnsettled && this.getBind()?.['value']?.syncing && this.isEqual(value, this.value)) {
      // The view model has heard that something is being typed, which isn't to take the text away.
      return this;
    }
    if (this.destroyed) {
      return this;
    }
    if (this.isTyping() && !this.multiSelect && !this.isEntering()) {
      // The list was for the text, and the next key would choose from it.
      this.runningQuery = null;
      this.collapse();
    }
    if (!this.hasFocus) {
      this.lastSelectedRecords = null;
    }
    this.soughtValues = null;
    this.lostValue = undefined;
    if (value == null) {
      this.waitingValues = null;
      this.selectQuietly([]);
    } else {
      this.doSetValue(value);
    }
    return this;
  },

  addValue(this: ComboBox, value: any): void {
    if (value != null) {
      this.doSetValue(value, true);
    }
  },

  clearValue(this: ComboBox): void {
    this.setValue(null);
  },

  /** Finds the records of values. What can't be found yet waits for the store. */
  doSetValue(this: ComboBox, given: any, add?: boolean): void {
    const { store } = this;
    const held = !add ? [] : this.isTyped() ? toList(this.getValue()) : this.getParts();
    const values = [...held, ...toList(given)];
    const found = values.map((value) => this.findRecordFor(value));
    if (found.includes(undefined) && this.awaitsRecords()) {
      this.awaitRecords(values.map((value, index) => found[index] ?? value));
      if (this.autoLoadOnValue && !store.isEmptyStore && (!hasData(store) || this.hasPart)) {
        this.loadForValue(values.filter((_, index) => !found[index]));
      }
      return;
    }
    this.waitingValues = null;
    const plain = values.map((value) => (value?.isModel ? value.get(this.valueField) : value));
    const isLost = this.forceSelection && found.includes(undefined);
    this.lostValue = isLost ? (this.multiSelect ? plain : plain[0]) : undefined;
    const records = values
      .map((value, index) => found[index] ?? this.makeRecordFor(value))
      .filter((record) => record !== null);
    if (!isSameList([...new Set(records)], this.valueCollection.getRange())) {
      this.selectQuietly(records);
    } else {
      // Somebody may have typed over it.
      this.updateValue();
    }
  },

  /** The record of a value, as far as there is one. */
  findRecordFor(this: ComboBox, value: any): Model | undefined {
    const { store, valueField, valueCollection } = this;
    if (value?.isModel) {
      // The store may have been loaded since the record was found.
      const isHere = store.getById(value.id) === value;
      return isHere ? value : this.findRecordByValue(value.get(valueField)) || value;
    }
    return this.findRecordByValue(value) || valueCollection.byValue.get(value) || undefined;
  },

  /** Whether the store may yet get records that it lacks. One that holds a part of all can't tell what is wrong. */
  awaitsRecords(this: ComboBox): boolean {
    const { store, forceSelection, autoLoadOnValue } = this;
    return !hasData(store) || store.hasPendingLoad() || (this.hasPart && (forceSelection || autoLoadOnValue));
  },

  /** Keeps values as they are until their records are there. Some of them may have come as records. */
  awaitRecords(this: ComboBox, values: any[]): void {
    const { displayField, valueField, delimiter } = this;
    const records = values.filter((value) => value?.isModel);
    this.waitingValues = values;
    this.suspendCheckChange++;
    try {
      this.selectQuietly(records);
      if (!records.length && displayField === valueField) {
        this.showText(values.join(delimiter));
      }
    } finally {
      this.suspendCheckChange--;
    }
  },

  /** Asks a server for the records of values alone, and only once: it may not know them. */
  loadForValue(this: ComboBox, missing: any[]): void {
    const { store, valueField, valueParam, delimiter, queryMode } = this;
    const values = missing.join(delimiter);
    const isBusy = store.hasPendingLoad() && !store.lastOptions?.lookupFor;
    if (!isBusy && values !== this.soughtValues) {
      this.soughtValues = values;
      store.load(
        queryMode === 'local' ? {} : { params: { [valueParam || valueField]: values }, lookupFor: this.id },
      );
    }
  },

  /** The parts of the value: records and, among them, values that have none yet. */
  getParts(this: ComboBox): any[] {
    const { waitingValues, multiSelect } = this;
    const records: Model[] = this.valueCollection.getRange();
    if (!waitingValues || (records.length && !multiSelect)) {
      return records;
    }
    // A store that is loaded anew has other objects for them.
    const byValue = new Map(records.map((record) => [record.get(this.valueField), record]));
    const now = waitingValues.map((part) => (part?.isModel ? byValue.get(part.get(this.valueField)) : part));
    return [...new Set([...now.filter((part) => part !== undefined), ...records])];
  },

  /** A record for a value that the store doesn't have; null for none. */
  makeRecordFor(this: ComboBox, value: any): Model | null {
    const { valueField, displayField, forceSelection } = this;
    if (forceSelection) {
      return this.getValueNotFoundRecord();
    }
    if (!value) {
      return null;
    }
    const record: Model = new (this.store.getModel())({ [displayField]: value, [valueField]: value });
    // Fields of other types would make something else of it.
    Object.assign(record.data, { [displayField]: value, [valueField]: value });
    standIns.add(record);
    return record;
  },

  /** What is shown for values that don't exist; null without a text for them. */
  getValueNotFoundRecord(this: ComboBox): Model | null {
    const text = this.getValueNotFoundText();
    const { displayField, valueField, valueNotFoundRecord: held } = this;
    if (!text) {
      return null;
    }
    if (held?.get(displayField) !== text) {
      this.valueNotFoundRecord = new Model({ [displayField]: text, [valueField]: text });
    }
    return this.valueNotFoundRecord as Model;
  },

  /** Selects these records alone, in their order, without "select". */
  selectQuietly(this: ComboBox, records: readonly Model[]): void {
    const { valueCollection, pickerSelectionModel: model } = this;
    this.suspendEvent('select');
    valueCollection.beginUpdate();
    try {
      if (records.length) {
        model.select(records);
        const order = records.filter((record) => valueCollection.contains(record));
        if (!isSameList(order, valueCollection.getRange()) && order.length === valueCollection.length) {
          valueCollection.arrange(order);
        }
      } else {
        model.deselectAll();
      }
    } finally {
      if (!valueCollection.destroyed) {
        valueCollection.endUpdate();
      }
      this.resumeEvent('select');
    }
  },

  /** Selects a record. With `fire` it counts as somebody's choice. */
  select(this: ComboBox, record: any, fire?: boolean): void {
    const isNews = fire && this.picker && record?.isModel && !this.pickerSelectionModel.isSelected(record);
    this.setValue(record);
    if (isNews && !this.destroyed) {
      this.fireSelect();
    }
  },

  fireSelect(this: ComboBox): void {
    const records = this.valueCollection.getRange();
    this.fireEvent('select', this, this.multiSelect ? records : records[0]);
  },

  // ---- From the selected records to value and text

  onValueCollectionBeginUpdate(): void {},

  /** The selection has changed, by whomever. */
  onValueCollectionEndUpdate(this: ComboBox): void {
    const { store, valueCollection, pickerSelectionModel: model } = this;
    if (model.deselectingDuringSelect || this.destroying) {
      return;
    }
    if (model.refreshing) {
      // The same records, maybe with other texts
      if (!this.isTyped()) {
        this.updateValue();
      }
      return;
    }
    const records = valueCollection.getRange();
    this.updateBindSelection(model, records);
    suspendLayouts();
    try {
      this.lastSelection = records;
      this.lastSelectedRecords = records.length ? records : this.lastSelectedRecords;
      this.updateValue();
      if (this.typeAhead && this.hasFocus && !this.destroyed) {
        // What was completed is still marked, and the next letter would replace it.
        this.selectText(Number.MAX_VALUE);
      }
      const isChosen = !this.multiSelect && store.contains(records[0]);
      if (!this.destroyed && records.length && (isChosen || this.collapseOnSelect || !store.getCount())) {
        this.collapseForValue();
      }
    } finally {
      resumeLayouts(true);
    }
    if (!this.destroyed && !this.suspendCheckChange) {
      this.fireSelect();
    }
  },

  collapseForValue(this: ComboBox): void {
    this.updatingValue = true;
    try {
      this.collapse();
    } finally {
      this.updatingValue = false;
    }
  },

  /** Shows the selected records, and has the change told. */
  updateValue(this: ComboBox): void {
    const records: Model[] = this.valueCollection.getRange();
    this.readValue();
    this.displayTplData = records.map((record) => this.getRecordDisplayData(record));
    this.showText(this.getDisplayValue());
    this.checkChange();
  },

  /** Makes the value of its parts. */
  readValue(this: ComboBox): void {
    const parts = this.getParts();
    const values = parts
      .filter((part) => part !== this.valueNotFoundRecord)
      .map((part) => (part?.isModel ? part.get(this.valueField) : part));
    this.waitingValues = parts.some((part) => !part?.isModel) ? parts : null;
    this.replacedValue = null;
    this.value = this.multiSelect ? values : values[0];
    this.setHiddenValue(values);
  },

  /** Writes what stands for the value. Any other text is one that people have typed. */
  showText(this: ComboBox, text: string): void {
    this.doQueryTask?.cancel();
    this.typeAheadTask?.cancel();
    this.lateText = null;
    this.setRawValue(text);
    this.shownText = String(this.getRawValue());
    this.refreshEmptyText();
  },

  getRecordDisplayData(record: Model): any {
    return record.data;
  },

  getDisplayValue(this: ComboBox, given?: any): string {
    const data = given ?? this.displayTplData;
    const tpl: XTemplate = this.getDisplayTpl() ?? this.automaticDisplayTpl;
    return data ? tpl.apply(data, this).replace(/\r\n?|\n/g, '') : '';
  },

  setRawValue(this: ComboBox, text: any): any {
    const shown = PickerField.prototype.setRawValue.call(this, text);
    this.lastMutatedValue = String(this.getRawValue());
    return shown;
  },

  // ---- Typed by people

  /** Whether the text is one that people have typed, not the value's own. */
  isTyped(this: ComboBox): boolean {
    return this.shownText !== String(this.getRawValue());
  },

  getValue(this: ComboBox): any {
    if (this.isTyped()) {
      this.takeTypedText();
    }
    return this.value ?? null;
  },

  /** What is typed takes the place of the selection, whose records come back only if it is given up. */
  takeTypedText(this: ComboBox): void {
    const text = this.getRawValue();
    const { store, multiSelect, forceSelection } = this;
    // Where only records count, the text is none of their values, also while they are still to come.
    const isNoValue = (forceSelection && !store.isEmptyStore) || (multiSelect && hasData(store));
    if (this.waitingValues && forceSelection) {
      this.replacedValue = this.value;
    }
    this.lostValue = undefined;
    this.dropSelection();
    this.value = isNoValue || text === '' ? undefined : text;
    this.shownText = text === '' ? '' : null;
    this.setHiddenValue(this.value);
  },

  /** Empties the selection without a word to anybody but those who can be against it. */
  dropSelection(this: ComboBox): void {
    const { valueCollection } = this;
    this.displayTplData = undefined;
    this.waitingValues = null;
    this.lastSelection = null;
    if (valueCollection.length) {
      valueCollection.suspendEvents();
      try {
        this.pickerSelectionModel.deselectAll();
      } finally {
        valueCollection.resumeEvents();
      }
      this.updateBindSelection(this.pickerSelectionModel, valueCollection.getRange());
    }
  },

  clearTypedValue(this: ComboBox): void {
    this.waitingValues = null;
    this.lostValue = undefined;
    if (this.clearValueOnEmpty) {
      this.selectQuietly([]);
      return;
    }
    if (!this.multiSelect) {
      this.value = null;
      this.displayTplData = undefined;
    }
    this.shownText = '';
  },

  // ---- When people leave the field

  /** Has the text become a value, and says whether that is right. */
  settleValue(this: ComboBox): void {
    this.assertValue();
    if (this.validateOnBlur && this.lateText === null && !this.destroyed) {
      this.validate();
    }
  },

  /** Finds out what a typed text stands for. */
  assertValue(this: ComboBox): void {
    const { forceSelection, multiSelect } = this;
    const text = String(this.getRawValue());
    const isSettled = !this.isTyped() && (!!this.waitingValues || !!this.displayTplData?.length);
    if (!isSettled) {
      // Lets go of what was selected, if nobody has asked for the value since.
      this.getValue();
      if (forceSelection && multiSelect) {
        this.showText(this.getDisplayValue());
      } else if (forceSelection) {
        this.assertRecord(text);
      } else if (text) {
        this.findTypedRecord(text);
      }
    }
    if (!this.destroyed) {
      this.collapse();
    }
  },

  /** Takes the record with the text, if there is one. Several texts in one stand for none. */
  findTypedRecord(this: ComboBox, text: string): void {
    const record = !this.multiSelect && this.findRecordByTyping(text);
    if (record && record === this.lastSelectedRecords?.[0] && this.displayField === this.valueField) {
      this.select(record);
    } else if (record) {
      this.choose(record);
    }
  },

  /** Takes the record with the text, or goes back to what there was before. */
  assertRecord(this: ComboBox, text: string, isLookedUp?: boolean): void {
    const { allowBlank, replacedValue } = this;
    const [last] = this.lastSelectedRecords ?? [];
    const mayGoBack = !!text || !allowBlank;
    const isLast = !!text && !!last && text === this.getDisplayValue([this.getRecordDisplayData(last)]);
    // Of two records with one text, it is the one that was there.
    const isSame = isLast && (this.queryMode !== 'local' || this.isInStore(last));
    const record = isSame ? last : text && this.findRecordByTyping(text);
    if (record) {
      this.choose(record);
    } else if (text && !isLookedUp && this.lookUpLate(text)) {
      // The answer settles it.
    } else if (last && mayGoBack) {
      this.choose(last);
    } else if (replacedValue != null && mayGoBack) {
      this.doSetValue(replacedValue);
      // Who has heard of the typed text hears of this, too, though its record may be still to come.
      this.checkChange();
    } else {
      this.lastSelectedRecords = null;
      if (text) {
        this.selectQuietly([]);
      }
    }
  },

  /** Selects a record as the list does, and says so. */
  choose(this: ComboBox, record: Model): void {
    this.select(record);
    if (!this.destroyed) {
      this.fireSelect();
    }
  },

  // ---- Lookups

  getSelectedRecord(this: ComboBox): any {
    const [record] = this.isTyped() ? [] : this.valueCollection.getRange();
    const isReal = record && record !== this.valueNotFoundRecord && !standIns.has(record);
    return isReal ? record : null;
  },

  isEqual(this: ComboBox, a: any, b: any): boolean {
    return isSameList(toList(a), toList(b));
  },

  // ---- For forms, records and view models

  /** Whether the field stands for a value that it was given, whatever its store has made of that. */
  standsFor(this: ComboBox, value: any, given: any): boolean {
    return readsAlike(this.withLostValue(value), given);
  },

  /** With what has been given, but isn't in the store: it isn't for the field to take that away from a record. */
  withLostValue(this: ComboBox, value: any): any {
    const { lostValue } = this;
    const known = toList(lostValue).filter((each) => this.findRecordFor(each));
    return lostValue !== undefined && this.isEqual(known, value) ? lostValue : value;
  },

  getSubmitValue(this: ComboBox): any {
    const value = this.withLostValue(this.getValue());
    return value == null || (isArray(value) && !value.length) ? '' : value;
  },

  /** The values in hidden inputs, for forms that the browser sends itself. */
  setHiddenValue(this: ComboBox, given: any): void {
    const dom: HTMLElement | undefined = this.hiddenDataEl?.dom;
    if (!dom) {
      return;
    }
    const inputs = toList(given).map((value) =>
      Object.assign(document.createElement('input'), { type: 'hidden', name: this.hiddenName, value }),
    );
    dom.replaceChildren(...inputs);
  },
};
