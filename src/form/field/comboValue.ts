import { getTeller, tellEntry } from '../../core/app/entry';
import { comparable } from '../../core/collection/Filter';
import { isArray, isDate, resumeLayouts, suspendLayouts, toList } from '../../core/lang';
import type { XTemplate } from '../../core/text/XTemplate';
import { Model } from '../../data/model/Model';
import type { DataViewModel } from '../../selection/DataViewModel';
import type { ComboBox } from './ComboBox';
import type { SettledBy } from './Field';
import { PickerField } from './PickerField';
import { hasData, holdsPart } from './recordIndex';

export type ComboValue = typeof comboValue;

const isSameList = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((each, index) => comparable(each) === comparable(b[index]));

/** Records that stand for values that the store doesn't have. */
const standIns = new WeakSet<Model>();

/**
 * What the field stands for lies in `parts`. The program sets them, or people do by settling an entry: by choosing, by
 * Enter, or by leaving the field. All else follows from them and from the store, time and again: the selected records,
 * the value, the text. Another text in the input is a draft, of which nobody who is bound to the value hears.
 */
export const comboValue = {
  // ---- Given by the program

  setValue(this: ComboBox, ...[value]: any[]): any {
    if (this.destroyed) {
      return this;
    }
    const wasTyped = this.isTyped();
    if ((wasTyped || this.draft || this.lastQuery) && !this.multiSelect) {
      // The list was for a text, and the next key would choose from it.
      this.runningQuery = null;
      this.collapse();
    }
    this.enteredLoad = null;
    this.stand(toList(value));
    this.endDraft();
    if (wasTyped && !this.destroyed) {
      // Half a text was no value, so there may be no change to tell of.
      this.publishGivenValue();
    }
    return this;
  },

  addValue(this: ComboBox, value: any): void {
    if (value != null) {
      const held = this.isTyped() ? toList(this.getValue()) : this.parts;
      this.stand([...held, ...toList(value)]);
    }
  },

  clearValue(this: ComboBox): void {
    this.setValue(null);
  },

  /** Has the field stand for records, or for values that have none yet. */
  stand(this: ComboBox, parts: any[]): void {
    const former = this.parts;
    this.parts = this.multiSelect ? parts : parts.slice(0, 1);
    this.lookup = null;
    this.findParts(true, former);
    this.lookUpParts();
  },

  /** Whether a part has no record, but may get one yet. */
  isAwaited(this: ComboBox, part: any): boolean {
    const { store, forceSelection, autoLoadOnValue, lookup } = this;
    const mayCome =
      !hasData(store) || store.hasPendingLoad() || (holdsPart(store) && (forceSelection || autoLoadOnValue));
    return !part?.isModel && mayCome && !lookup?.unknown?.has(String(part));
  },

  /**
   * Finds the records of the parts among those that there are now, and shows them. Values that have just been given may
   * have one that filters hide, such as a carrier that nobody can choose any more.
   */
  findParts(this: ComboBox, areGiven?: boolean, former?: any[]): void {
    const { forceSelection } = this;
    const found = this.parts.map((part) => {
      const record = this.findRecordFor(part, areGiven);
      return record || forceSelection || !part || this.isAwaited(part)
        ? record || part
        : this.makeRecordFor(part);
    });
    const parts = this.toUnique(found);
    const isLost = parts.some((part) => part && !part.isModel && !this.isAwaited(part));
    const notFound = isLost ? this.getValueNotFoundRecord() : null;
    const records: Model[] = [...new Set([...parts.filter((part) => part?.isModel), ...toList(notFound)])];
    this.parts = parts;
    if (isSameList(records, this.valueCollection.getRange())) {
      // People may have typed over the text, or have taken it away.
      if (!records.length) {
        this.updateBindSelection(this.pickerSelectionModel, records);
      }
      this.updateValue();
    } else {
      this.selectQuietly(records, former);
    }
  },

  /** Each value once. A server's answer brings other objects for records that there are already. */
  toUnique(this: ComboBox, parts: any[]): any[] {
    const held = new Map<unknown, any>();
    for (const part of parts) {
      const value = comparable(this.toValue(part) ?? part);
      if (!held.get(value)?.isModel) {
        held.set(value, part);
      }
    }
    return [...held.values()];
  },

  /** The record of a part, as far as there is one. */
  findRecordFor(this: ComboBox, part: any, isGiven?: boolean): Model | undefined {
    const { store, valueField, valueCollection, forceSelection, multiSelect } = this;
    if (part?.isModel) {
      // The store may have been loaded since the record was found.
      const isHere = store.getById(part.id) === part;
      return isHere ? part : this.findRecordByValue(part.get(valueField)) || part;
    }
    const record =
      this.findRecordByValue(part) ||
      valueCollection.byValue.get(part) ||
      this.knownRecords?.find((each) => each.get(valueField) === part);
    return isGiven || !forceSelection || multiSelect || !record || this.isInStore(record)
      ? record
      : undefined;
  },

  /** A record for a value that the store doesn't have. */
  makeRecordFor(this: ComboBox, value: any): Model {
    const { valueField, displayField } = this;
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

  /** Selects these records alone, in their order. It is no choice, so there is no "select". */
  selectQuietly(this: ComboBox, records: readonly Model[], former?: any[]): void {
    const { valueCollection, pickerSelectionModel: model, parts } = this;
    let isRefused = false;
    this.isFollowing = true;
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
      // Other objects for the same records come once the selection has heard of them.
      isRefused = records.length
        ? !records.every(({ id }) => valueCollection.containsKey(id))
        : !!valueCollection.length;
      if (isRefused) {
        this.parts = former ?? parts;
        model.select(this.getPartRecords(), false, true);
      }
    } finally {
      if (!valueCollection.destroyed) {
        valueCollection.endUpdate();
      }
      this.isFollowing = false;
    }
    if (isRefused && !this.destroyed) {
      this.updateValue();
    }
  },

  getPartRecords(this: ComboBox): Model[] {
    return this.parts.filter((part) => part?.isModel);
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

  /** The selection has changed: it follows the parts, or somebody has chosen in the list. */
  onValueCollectionEndUpdate(this: ComboBox): void {
    const { pickerSelectionModel: model, isFollowing } = this;
    if (model.deselectingDuringSelect || this.destroying) {
      return;
    }
    if (model.refreshing) {
      // The same records, maybe with other texts
      if (!this.isTyped()) {
        this.updateValue();
      }
    } else if (isFollowing) {
      this.showSelection();
    } else {
      this.parts = this.withUnlisted(this.valueCollection.getRange());
      tellEntry(this, () => {
        this.showSelection();
        // The text may have been the value already, which nobody was told of.
        this.endDraft();
        if (this.multiSelect && !this.destroyed) {
          // The value is without what the list lacks, so that taking that out is no change.
          this.publishValue();
        }
        if (!this.destroyed && !this.suspendCheckChange) {
          this.fireSelect();
        }
      });
    }
  },

  /**
   * Chosen records, and between them the values without one: people take out only what they see. Where a text stands for
   * such values, that is it.
   */
  withUnlisted(this: ComboBox, records: Model[]): any[] {
    const { valueNotFoundRecord: unknown, multiSelect } = this;
    if (!multiSelect) {
      return records;
    }
    const isHeld = !unknown || records.includes(unknown);
    const isKept = (part: any) =>
      part?.isModel
        ? records.includes(part)
        : this.isAwaited(part) || (!!part && isHeld && !this.findRecordByValue(part));
    const chosen = records.filter((record) => record !== unknown);
    return this.toUnique([...this.parts.filter(isKept), ...chosen]);
  },

  showSelection(this: ComboBox): void {
    const { store, valueCollection, value } = this;
    const records = valueCollection.getRange();
    if (records.length || !this.parts.length) {
      // A bound selection keeps a record that the store lacks.
      this.updateBindSelection(this.pickerSelectionModel, records);
    }
    suspendLayouts();
    try {
      this.updateValue();
      if (this.typeAhead && this.hasFocus && getTeller() === this && !this.destroyed && !this.isTyping()) {
        // What was completed is still marked, and the next letter would replace it.
        this.selectText(Number.MAX_VALUE);
      }
      const isChosen = !this.multiSelect && store.contains(records[0]);
      // The list that people are opening has brought the record of the value.
      const isFound = this.isFollowing && !!this.runningQuery && this.isEqual(value, this.value);
      const mayClose = !this.destroyed && records.length > 0 && !isFound;
      if (mayClose && (isChosen || this.collapseOnSelect || !store.getCount())) {
        this.collapseForValue();
      }
    } finally {
      resumeLayouts(true);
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

  /** Shows what the field stands for, and has a change of the value told. */
  updateValue(this: ComboBox): void {
    const { parts, valueField, displayField, delimiter, multiSelect } = this;
    const records: Model[] = this.valueCollection.getRange();
    const values = parts
      .filter((part) => part?.isModel || this.isAwaited(part))
      .map((part) => this.toValue(part));
    const isAwaited = !records.length && values.length > 0;
    this.value = multiSelect ? values : values[0];
    this.setHiddenValue(values);
    this.displayTplData = records.map((record) => this.getRecordDisplayData(record));
    const ownText = displayField === valueField ? values.join(delimiter) : '';
    this.showText(isAwaited ? ownText : this.getDisplayValue());
    this.checkChange();
  },

  toValue(this: ComboBox, part: any): any {
    if (!part?.isModel) {
      return part;
    }
    // What was added and is still to be saved has no other id than the one made up for it.
    return part.phantom ? part.get(this.valueField) : part.getGiven(this.valueField);
  },

  /** Writes what stands for the value. Any other text is one that people have typed. */
  showText(this: ComboBox, text: string): void {
    const isLate = this.hasFocus && !getTeller() && !this.getRawValue();
    this.doQueryTask?.cancel();
    this.typeAheadTask?.cancel();
    this.setRawValue(text);
    this.shownText = String(this.getRawValue());
    this.refreshEmptyText();
    if (isLate) {
      // There was nothing to select yet when the field got the focus.
      this.selectText();
    }
  },

  getRecordDisplayData(record: Model): Record<string, any> {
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
    return (this.isTyped() ? this.readDraft() : this.value) ?? null;
  },

  /** What a typed text is worth before anybody has found out what it stands for. */
  readDraft(this: ComboBox): unknown {
    const { store, multiSelect, forceSelection } = this;
    // Where only records count, the text is none of their values, also while they are still to come.
    const isNoValue = (forceSelection && !store.isEmptyStore) || (multiSelect && hasData(store));
    return isNoValue ? undefined : this.getRawValue() || undefined;
  },

  /**
   * The text has changed: what no longer stands there isn't selected any more. It comes back with its text, or if the
   * draft is given up.
   */
  followText(this: ComboBox): void {
    const { valueCollection, multiSelect, clearValueOnEmpty, delimiter } = this;
    if (!this.isTyped()) {
      if (!this.displayTplData && this.parts.length) {
        this.changeSilently((model) => model.select(this.getPartRecords()));
        this.updateValue();
      }
      return;
    }
    const text = String(this.getRawValue());
    this.displayTplData = undefined;
    this.setHiddenValue(this.readDraft());
    if (valueCollection.length && (text || clearValueOnEmpty)) {
      // Who adds to several means those that still stand there as well. The delimiter may be a part of their texts.
      const mark = delimiter.trim() || delimiter;
      const enclose = (each: string) =>
        `${mark}${each
          .split(mark)
          .map((part) => part.trim())
          .join(mark)}${mark}`;
      const isGone = (record: Model) =>
        !multiSelect ||
        !enclose(text).includes(enclose(this.getDisplayValue([this.getRecordDisplayData(record)])));
      // By the list, listeners may be against it.
      this.getPicker();
      this.changeSilently((model) => model.deselect(valueCollection.getRange().filter(isGone)));
    }
  },

  changeSilently(this: ComboBox, change: (model: DataViewModel) => void): void {
    const { valueCollection } = this;
    valueCollection.suspendEvents();
    try {
      change(this.pickerSelectionModel);
    } finally {
      valueCollection.resumeEvents();
    }
  },

  // ---- When an entry is settled

  /** Finds out what a typed text stands for. */
  assertValue(this: ComboBox): void {
    if (this.shownText === null && this.draft && !this.hasNewText()) {
      // The text is the one again that people began with, but there is another value by now.
      this.stand(this.parts);
    }
    if (this.isTyped()) {
      this.settleText(String(this.getRawValue()));
    }
    if (!this.destroyed) {
      this.collapse();
    }
  },

  /** A text stands for its record, which a server may have to be asked for. */
  settleText(this: ComboBox, text: string): void {
    const { forceSelection, multiSelect, allowBlank } = this;
    const record = !multiSelect && text ? this.findMeant(text) : null;
    if (!text && (allowBlank || !forceSelection)) {
      this.settle([]);
    } else if (record || !text || multiSelect || !this.lookUpText(text)) {
      this.settleFound(text, record);
    }
  },

  /** A text without a record is a value itself. Where only records count, it gives way to what was there before. */
  settleFound(this: ComboBox, text: string, record: Model | null): void {
    const value = this.readText(text);
    if (record) {
      this.choose(record);
    } else if (this.forceSelection || this.multiSelect) {
      this.findParts(true);
    } else if (value !== undefined) {
      // No record will have a name for its value.
      this.settle([this.hasOwnTexts() ? value : this.makeRecordFor(value)]);
    }
  },

  /** The value of a text that has no record; undefined if it is none. */
  readText(text: string): any {
    return text;
  },

  /** From now on the field stands for what people have entered, and who is bound to it hears of that. */
  settle(this: ComboBox, parts: any[]): void {
    tellEntry(this, () => {
      this.draft = null;
      this.stand(parts);
      if (!this.destroyed) {
        this.publishValue();
      }
    });
  },

  /** Whether what is typed is a value without a record, as times are. */
  isOwnText(this: ComboBox): boolean {
    return this.hasOwnTexts() || isDate(this.readText(this.getTypedText()));
  },

  /**
   * With the list open, Enter chooses from it. Any other command is for what is typed, and the text stays as it is. What
   * is no value yet goes on as a search.
   */
  settleInPlace(this: ComboBox, by: SettledBy): void {
    const { forceSelection, multiSelect, allowBlank } = this;
    const text = this.getTypedText();
    if (!this.isTyped() || (this.isExpanded && (by === 'Enter' || multiSelect))) {
      return;
    }
    const isText =
      this.isOwnText() || !!this.findRecordByTyping(text) || (!forceSelection && !this.isExpanded);
    const isValue = text ? isText : allowBlank || !forceSelection;
    if (!isValue) {
      if (text) {
        this.leaveToServer(text);
      }
      return;
    }
    const { selectionStart, selectionEnd } = this.inputEl.dom;
    this.settleText(text);
    const isShown = this.destroyed || forceSelection || multiSelect || this.getTypedText() === text;
    if (!isShown && this.isEqual(this.getStandingValue(), this.readText(text))) {
      this.setTypedText(text);
      this.selectText(selectionStart, selectionEnd);
    }
  },

  /** Selects the record of a typed text as the list does, and says so. Of two with one text, the one before stays. */
  choose(this: ComboBox, record: Model): void {
    const { displayField, queryMode } = this;
    const [before] = this.parts;
    const isSame =
      !!before?.isModel &&
      before.get(displayField) === record.get(displayField) &&
      (queryMode !== 'local' || this.isInStore(before));
    this.settle([isSame ? before : record]);
    if (!this.destroyed && before !== this.parts[0]) {
      tellEntry(this, () => this.fireSelect());
    }
  },

  // ---- Lookups

  getSelectedRecord(this: ComboBox): Model | null {
    const [record] = this.isTyped() ? [] : this.valueCollection.getRange();
    const isReal = record && record !== this.valueNotFoundRecord && !standIns.has(record);
    return isReal ? record : null;
  },

  isEqual(this: ComboBox, a: any, b: any): boolean {
    return isSameList(toList(a), toList(b));
  },

  // ---- For forms, records and view models

  /**
   * What the field stands for, whatever its store has made of that: it isn't for the field to take a value away from a
   * record because nobody knows its name.
   */
  getStandingValue(this: ComboBox): any {
    const values = this.parts.map((part) => this.toValue(part));
    return this.isTyped() ? this.getValue() : this.multiSelect ? values : (values[0] ?? null);
  },

  getSubmitValue(this: ComboBox): any {
    const value = this.getStandingValue();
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
