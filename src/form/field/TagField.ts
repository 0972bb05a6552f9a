import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { Filter } from '../../core/collection/Filter';
import { isArray, isEmpty, isString, toList } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import { StringUtil } from '../../core/StringUtil';
import { type TemplateSource, XTemplate } from '../../core/text/XTemplate';
import type { Model } from '../../data/model/Model';
import { Store } from '../../data/store/Store';
import type { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import { SelectionModel } from '../../selection/SelectionModel';
import type { BoundList } from '../../view/BoundList';
import { ComboBox, type ComboBoxEvents, type ComboBoxOptions } from './ComboBox';
import type { InputData } from './inputMarkup';
import { type LateTags, lateTags } from './lateTags';
import { type TagKeys, tagKeys } from './tagKeys';
import { type TagMarkup, tagMarkup, writeTagArea, writeTagItems, writeTagOptions } from './tagMarkup';

export interface TagFieldEvents extends ComboBoxEvents<TagField> {
  /** Other tags are selected. */
  valueselectionchange: [field: TagField, records: Model[]];
  /** Another item of the list stands out. */
  valuefocuschange: [field: TagField, former: Model | null, record: Model | null];
}

type Tpl = TemplateSource | null;

export interface TagFieldOptions extends Omit<ComboBoxOptions, 'growMin' | 'growMax'> {
  listeners: Listeners<TagFieldEvents> | null;
  /** Whether Enter makes values of what is typed. */
  createNewOnEnter: boolean;
  /** Whether leaving the field does. */
  createNewOnBlur: boolean;
  /** Sends all values as one JSON text. */
  encodeSubmitValue: boolean;
  /** Whether a click beside the tags opens and closes the list. */
  triggerOnClick: boolean;
  /** Gives each tag a line. */
  stacked: boolean;
  /** Takes what is chosen out of the list. */
  filterPickList: boolean;
  /** Whether Backspace removes tags once nothing is typed. */
  clearOnBackspace: boolean;
  /** Least and greatest height in pixels, for fields that grow with their tags. */
  growMin: number | false;
  growMax: number | false;
  /** The text of a tag, from the record's data. */
  labelTpl: Tpl;
  /** The tip of a tag, as markup. */
  tipTpl: Tpl;
  /** Parameter of the request that looks up values. */
  valueParam: string;
  multiSelectItemTpl: Tpl;
  ariaListItemTpl: Tpl;
  ariaSelectedItemTpl: Tpl;
  ariaHelpText: string;
  ariaHelpTextEditable: string;
  ariaSelectedText: string;
  ariaDeselectedText: string;
  ariaNoneSelectedText: string;
  ariaSelectedListLabel: string;
  ariaAvailableListLabel: string;
}

export interface TagField
  extends Omit<TagFieldOptions, keyof ComboBoxOptions>,
    Omit<LateTags, keyof ComboBox>,
    TagMarkup,
    TagKeys {}

/** A combo box that shows what is selected as tags before the text. */
export class TagField extends ComboBox {
  static {
    join(this, lateTags, tagKeys, tagMarkup);
    define(this, 'Dova.form.field.Tag', {
      wtype: 'tagfield',
      config: { delimiter: ',' },
      childEls: ['listWrapper', 'itemList', 'inputElCt', 'selectedText', 'ariaList'],
      multiSelect: true,
      forceSelection: true,
      createNewOnEnter: false,
      createNewOnBlur: false,
      encodeSubmitValue: false,
      triggerOnClick: true,
      stacked: false,
      filterPickList: false,
      clearOnBackspace: true,
      grow: true,
      growMin: false,
      growMax: false,
      simulatePlaceholder: true,
      selectOnFocus: true,
      noWrap: false,
      clearValueOnEmpty: false,
      ariaSelectable: true,
      ariaEl: 'listWrapper',
      extraFieldBodyCls: 'w-tagfield-body',
      tagItemCls: 'w-tagfield-item',
      tagItemTextCls: 'w-tagfield-item-text',
      tagItemCloseCls: 'w-tagfield-item-close',
      tagItemSelector: '.w-tagfield-item',
      tagItemCloseSelector: '.w-tagfield-item-close',
      tagSelectedCls: 'w-tagfield-item-selected',
      ariaHelpText:
        'Use Up and Down arrows to view available values, Enter to select. Use Left and Right arrows to view selected values, Delete key to deselect.',
      ariaHelpTextEditable:
        'Use Up and Down arrows to view available values, Enter to select. Type and press Enter to create a new value. Use Left and Right arrows to view selected values, Delete key to deselect.',
      ariaSelectedText: 'Selected {0}.',
      ariaDeselectedText: '{0} removed from selection.',
      ariaNoneSelectedText: 'No value selected.',
      ariaSelectedListLabel: 'Selected values',
      ariaAvailableListLabel: 'Available values',
      fieldSubTpl: new XTemplate({ fn: writeTagArea }),
      multiSelectItemTpl: new XTemplate({ fn: writeTagItems }),
      ariaListItemTpl: new XTemplate({ fn: writeTagOptions }),
    });
  }

  declare listWrapper: DovaElement;
  /** Holds the tags and, behind them, what holds the input. */
  declare itemList: DovaElement;
  declare inputElCt: DovaElement;
  // The same for assistive technology
  declare selectedText: DovaElement;
  declare ariaList: DovaElement;
  declare tagItemCls: string;
  declare tagItemTextCls: string;
  declare tagItemCloseCls: string;
  declare tagItemSelector: string;
  declare tagItemCloseSelector: string;
  declare tagSelectedCls: string;
  /** The selected tags, not to be confused with the selected records, which have them. */
  declare selectionModel: SelectionModel;
  /** The selected records in their order. */
  declare valueStore: Store;
  declare private listFilter?: Filter | null;
  declare delimiterRegexp?: RegExp;
  /** Set for a key whose release means nothing any more; a number for that key alone. */
  declare preventKeyUpEvent?: boolean | number;
  /** Whether the key that is held down has begun with a text. */
  declare isErasing?: boolean;
  declare private autoSizing?: boolean;
  declare private lastInputHeight?: number;

  constructor(options?: Partial<TagFieldOptions>) {
    super(options as Partial<ComboBoxOptions>);
  }

  override initComponent(): void {
    const { delimiter, multiSelect, createNewOnEnter } = this;
    if (createNewOnEnter || this.createNewOnBlur) {
      this.forceSelection = false;
    }
    if (this.value === null) {
      this.value = [];
    }
    this.selectionModel = new SelectionModel({
      mode: 'MULTI',
      listeners: { selectionchange: this.onSelectionChange, scope: this } as object,
    });
    this.ariaHelp ??= createNewOnEnter ? this.ariaHelpTextEditable : this.ariaHelpText;
    if (delimiter && multiSelect) {
      this.delimiterRegexp = new RegExp(StringUtil.escapeRegex(delimiter));
    }
    super.initComponent();
  }

  // ---- Store and list

  override onBindStore(store: Store, old?: Store | null): void {
    super.onBindStore(store, old);
    this.valueStore = new Store({ model: store.getModel(), proxy: 'memory', useModelWarning: false });
    this.selectionModel.bindStore(this.valueStore);
  }

  override onUnbindStore(store: Store): void {
    this.selectionModel.bindStore(null);
    this.valueStore.destroy();
    this.showPicked();
    super.onUnbindStore(store);
  }

  /** Others may show the store as well, so it only lacks what is selected as long as the list is open. */
  override expand(): void {
    if (this.rendered && !this.isExpanded) {
      this.hidePicked();
    }
    const isAllPicked = this.listFilter && this.queryMode === 'local' && !this.store.getCount();
    if (!isAllPicked || this.getPicker().emptyText) {
      super.expand();
    }
    if (!this.isExpanded) {
      this.showPicked();
    }
  }

  override onCollapse(): void {
    super.onCollapse();
    this.showPicked();
  }

  private showPicked(): void {
    const { listFilter, store } = this;
    this.listFilter = null;
    if (listFilter && !store.destroyed) {
      this.changeFilters(() => store.removeFilter(listFilter, true));
    }
  }

  /** Takes what is selected out of the list, and lets the rest back in. */
  private hidePicked(): void {
    const { store } = this;
    const hasWork = this.filterPickList && (this.listFilter || this.valueCollection.length);
    if (hasWork && !store.isEmptyStore) {
      this.listFilter = new Filter({
        id: `${this.id}-picked`,
        filterFn: (record: Model) => this.filterPicked(record),
        isQuery: true,
      });
      this.changeFilters(() => store.addFilter(this.listFilter as Filter, true));
    }
  }

  filterPicked(record: Model): boolean {
    return !this.pickerSelectionModel.isSelected(record);
  }

  override createPicker(): BoundList {
    const { ariaAvailableListLabel: label, listConfig } = this;
    this.listConfig = {
      navigationModel: 'tagfield',
      ...(label ? { ariaRenderAttributes: { 'aria-label': label } } : {}),
      ...listConfig,
    };
    return super.createPicker();
  }

  // ---- Rendering

  override getSubTplData(renderData: Record<string, any>): InputData {
    const { id } = this;
    const data = super.getSubTplData(renderData);
    if (!this.ariaStaticRoles[this.ariaRole]) {
      const { inputElAriaAttributes: input = {}, ariaElAttributes: area = {} } = data;
      area['aria-owns'] = `${id}-inputEl ${id}-picker ${id}-ariaList`;
      input['role'] = 'textbox';
      input['aria-describedby'] = `${id}-selectedText ${input['aria-describedby'] ?? ''}`.trim();
    }
    return data;
  }

  override afterRender(): void {
    const { listWrapper, grow, growMin, growMax } = this;
    listWrapper.setStyle(
      grow
        ? { 'min-height': growMin ? `${growMin}px` : '', 'max-height': growMax ? `${growMax}px` : '' }
        : { 'max-height': '1px' },
    );
    this.writeTags();
    super.afterRender();
    this.emptyClsElements.push(listWrapper, this.placeholderLabel);
    this.refreshEmptyText();
  }

  /** Before the keys of the list, which takes some of them for itself. */
  override initEvents(): void {
    this.inputEl.on({ keydown: this.onKeyDown, keyup: this.onKeyUp, scope: this, priority: 1003 });
    super.initEvents();
    this.listWrapper.on({ click: this.onItemListClick, mousedown: this.onItemMouseDown, scope: this });
  }

  override isBlank(): boolean {
    return !this.inputEl.dom.value && !this.valueCollection.length && !this.getLateTags().length;
  }

  // ---- Growing

  override autoSize(): void {
    if (this.grow && this.rendered) {
      this.autoSizing = true;
      this.updateLayout();
    }
  }

  override afterComponentLayout(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.afterComponentLayout(width, height, oldWidth, oldHeight);
    if (this.autoSizing && height !== this.lastInputHeight) {
      this.autoSizing = false;
      this.lastInputHeight = height;
      if (this.isExpanded) {
        this.alignPicker();
      }
      this.fireEvent('autosize', this, height);
    }
  }

  // ---- The text, which is none of the value's

  /** Without the blank that many type after a delimiter. */
  override getTypedText(): string {
    return (this.inputEl?.dom.value ?? '').trimStart();
  }

  override setTypedText(text: string): void {
    if (this.inputEl) {
      this.inputEl.dom.value = text;
      this.lastMutatedValue = text;
      this.refreshEmptyText();
    }
  }

  override isTyped(): boolean {
    return false;
  }

  override isTyping(): boolean {
    return !!this.getTypedText();
  }

  override getRawValue(): any {
    return this.getDisplayValue();
  }

  override getDisplayValue(): string {
    return this.getValueRecords()
      .map((record) => record.get(this.displayField))
      .join(',');
  }

  override setRawValue(_text: any): any {}

  override showText(_text: string): void {
    this.writeTags();
  }

  override onTextCleared(): void {
    super.onTextCleared();
    if (this.clearValueOnEmpty) {
      this.settle([]);
    }
  }

  /** What ends with a delimiter is about to become tags, and asks for nothing. */
  override doRawQuery(): void {
    const { delimiter, multiSelect } = this;
    if (!(multiSelect && delimiter && this.getTypedText().endsWith(delimiter))) {
      super.doRawQuery();
    }
  }

  override beforeReset(): void {
    super.beforeReset();
    this.dropTypedText();
  }

  /** Empties the input once what is typed there has been chosen. */
  clearInput(): void {
    // What has been completed isn't typed.
    const text = this.getTypedText()
      .slice(0, this.getCursorPosition() || undefined)
      .toLowerCase();
    const last = this.getValueRecords().at(-1);
    const label = String(last?.get(this.displayField) ?? '').toLowerCase();
    if (last && text && (this.anyMatch ? label.includes(text) : label.startsWith(text))) {
      this.dropTypedText();
    }
  }

  /** The text has become tags, or nothing: the list is for the next one. */
  dropTypedText(): void {
    this.doQueryTask.cancel();
    this.setTypedText('');
    this.clearLocalFilter();
  }

  // ---- The value

  getValueRecords(): Model[] {
    return this.valueCollection.getRange();
  }

  /** Parts of a text, or of whatever else is given. */
  toParts(value: any): any[] {
    if (isEmpty(value)) {
      return [];
    }
    const { delimiterRegexp } = this;
    return isString(value) && delimiterRegexp
      ? value
          .split(delimiterRegexp)
          .map((part) => part.trim())
          .filter(Boolean)
      : isArray(value)
        ? value
        : [value];
  }

  /** Answers false when values must be looked up first. */
  override setValue(...[given]: any[]): any {
    const parts = this.toParts(given);
    const last = parts.findLast((part) => part?.isModel) ?? parts.at(-1);
    // What was typed was to join the former value.
    this.dropTypedText();
    this.forgetEntries();
    super.setValue(this.multiSelect ? parts : last);
    return this.lookup && !this.lookup.unknown ? false : this;
  }

  /** Where there is room for one tag, a new one takes the place of the former. */
  override stand(parts: any[]): void {
    super.stand(this.multiSelect ? parts : parts.slice(-1));
  }

  removeValue(given: any): void {
    const values = this.toParts(given).map((part) => String(this.toValue(part)));
    const isRemoved = (part: any) => values.includes(String(this.toValue(part)));
    this.parts = this.parts.filter((part) => part?.isModel || !isRemoved(part));
    this.valueCollection.beginUpdate();
    try {
      this.pickerSelectionModel.deselect(this.getValueRecords().filter(isRemoved));
    } finally {
      this.valueCollection.endUpdate();
    }
  }

  override onValueCollectionEndUpdate(): void {
    const { pickerSelectionModel: model, selectionModel, valueStore } = this;
    if (model.deselectingDuringSelect || this.destroying) {
      return;
    }
    if (!model.refreshing && this.isExpanded) {
      this.hidePicked();
    }
    super.onValueCollectionEndUpdate();
    if (this.destroyed) {
      return;
    }
    const records = this.getValueRecords();
    valueStore.suspendEvents();
    try {
      valueStore.loadRecords(records);
    } finally {
      valueStore.resumeEvents();
    }
    selectionModel.deselect(selectionModel.getSelection().filter((record) => !records.includes(record)));
    this.refreshEmptyText();
    if (!model.refreshing && !this.isFollowing) {
      this.clearInput();
    }
    if (this.isExpanded) {
      this.alignPicker();
    }
  }

  override isEqual(a: any, b: any): boolean {
    const toValues = (value: any) =>
      toList(value).map((each) => (each?.isModel ? each.get(this.valueField) : each));
    return super.isEqual(toValues(a), toValues(b));
  }

  override isValid(): boolean {
    return (!!this.disabled && !this.forceValidation) || this.validateValue(this.getValue());
  }

  override getSubmitData(): Record<string, any> | null {
    const data = super.getSubmitData();
    const value = this.getStandingValue();
    return data && this.multiSelect && this.encodeSubmitValue && value?.length
      ? { ...data, [this.getName()]: JSON.stringify(value) }
      : data;
  }

  // ---- From text to tags

  override hasNewText(): boolean {
    return this.isTyping();
  }

  /** The record that a typed text means, by its value or by what people see of it. */
  private findTyped(text: string): Model | false {
    const record = this.findRecordByValue(text);
    return record && this.isInStore(record) ? record : this.findRecordByTyping(text);
  }

  /** Makes tags of the parts of a text. Where only records count, a server may know the others. */
  takePieces(text: string): void {
    const { forceSelection } = this;
    const pieces = this.toParts(text).map((piece) => this.findTyped(piece) || piece);
    this.dropTypedText();
    const taken = pieces.filter((piece) => !forceSelection || piece.isModel);
    for (const piece of pieces) {
      if (!taken.includes(piece)) {
        this.lookUpText(piece);
      }
    }
    if (taken.length) {
      this.settle([...this.parts, ...taken]);
    }
    if (this.isExpanded) {
      // Many type a blank next, which would choose what stands out.
      this.clearHighlight();
    }
  }

  /** What stands before a delimiter becomes tags, however it has come: typed, pasted or dropped. */
  override onFieldMutation(event: DovaEvent): void {
    const { multiSelect, delimiter, readOnly } = this;
    const text = this.getTypedText();
    if (
      multiSelect &&
      delimiter &&
      text.includes(delimiter) &&
      !readOnly &&
      !event.browserEvent.isComposing
    ) {
      this.enterText(text);
    }
    if (!this.destroyed) {
      super.onFieldMutation(event);
    }
  }

  private enterText(text: string): void {
    this.takePieces(text);
    if (this.createNewOnEnter && !this.destroyed) {
      this.announce(this.ariaSelectedText, this.toParts(text).join(', '));
    }
  }

  /** Enter that makes a tag means nothing to what lies around the field, such as a form or a cell's editor. */
  override beforeListKey(event: DovaEvent): boolean {
    const text = this.getTypedText();
    if (event.getKey() !== event['ENTER'] || !text) {
      const goesOn = super.beforeListKey(event);
      if (event.getKey() === event['TAB']) {
        this.dropKnownText();
      }
      return goesOn;
    }
    if (!this.createNewOnEnter) {
      if (!super.beforeListKey(event)) {
        return false;
      }
      if (!this.isExpanded) {
        this.settleInPlace();
      }
      if (!this.isExpanded && this.isTyping()) {
        // Before the list has opened, Enter is for that.
        this.leaveToServer(text, this.autoSelect && !!this.doQueryTask.id);
      }
    } else {
      if (this.isExpanded && this.queryMode === 'local' && this.doQueryTask.id) {
        this.doRawQuery();
      }
      if (!this.isExpanded || !this.picker.highlightedItem) {
        this.enterText(text);
      }
    }
    this.dropKnownText();
    if (this.destroyed || this.getTypedText() === text) {
      return true;
    }
    this.preventKeyUpEvent = true;
    event.stopEvent();
    this.fireEvent('specialkey', this, event, { fromBoundList: true });
    return false;
  }

  /** What has been found for the text is a tag already. */
  private dropKnownText(): void {
    const record = this.isExpanded && this.isTyping() && this.picker.getNavigationModel().getHighlighted();
    if (record && this.pickerSelectionModel.isSelected(record)) {
      this.dropTypedText();
      this.clearHighlight();
    }
  }

  override assertValue(): void {
    const text = this.getTypedText().trim();
    if (text) {
      this.settleText(text);
    } else {
      // A blank would hide the empty text.
      this.setTypedText('');
    }
    if (!this.destroyed) {
      this.collapse();
      this.takeWrongBack();
      this.refreshEmptyText();
    }
  }

  override settleInPlace(): void {
    const text = this.getTypedText().trim();
    const record = text ? this.findRecordByTyping(text) || null : null;
    if (record || (text && this.createNewOnBlur && !this.forceSelection)) {
      this.settleFound(text, record);
    }
  }

  /** Tags count whatever else has been typed. */
  override publishValue(): void {
    this.glance(() => super.publishValue());
  }

  /** Tags come and go beside the text that is being typed. */
  override takeNews(value: unknown): void {
    this.stand(this.toParts(value));
  }

  /** What nobody knows stays in the input. What a server has to be asked for waits beside it. */
  override settleText(text: string): void {
    const record = this.findMeant(text);
    if (record || this.createNewOnBlur || !this.lookUpText(text)) {
      this.settleFound(text, record);
    } else if (this.getLateTags().some((entry) => entry.text === text)) {
      this.dropTypedText();
    }
  }

  override leaveToServer(text: string, takesFirst?: boolean): void {
    if (this.lookUpText(text.trim(), takesFirst)) {
      this.dropTypedText();
      this.collapse();
    }
  }

  override settleFound(text: string, record: Model | null): void {
    this.dropTypedText();
    if (record || (this.createNewOnBlur && !this.forceSelection)) {
      this.enter(record || text, this.getLateTags());
    }
  }

  // ---- Which tags are selected

  onSelectionChange(_model: SelectionModel, records: Model[]): void {
    if (this.rendered && !this.destroying) {
      this.markTags();
      this.showActiveItem();
    }
    this.fireEvent('valueselectionchange', this, records);
  }

  override onFocusChange(model: unknown, former: Model | null, record: Model | null): void {
    super.onFocusChange(model, former, record);
    this.fireEvent('valuefocuschange', this, former, record);
  }

  /** The item of the open list, or else the selected tag. */
  override showActiveItem(): void {
    super.showActiveItem();
    const [record] = this.selectionModel.getSelection();
    const option = this.rendered ? this.getAriaListNode(record) : null;
    if (option && !this.inputEl.dom.hasAttribute('aria-activedescendant')) {
      this.inputEl.dom.setAttribute('aria-activedescendant', option.id);
    }
  }

  override mayAutoSelect(): boolean {
    return true;
  }

  /** Enter would take what stands out in the place of a text that is to be a value itself. */
  override doAutoSelect(): void {
    if (!this.createNewOnEnter || !this.isTyping()) {
      super.doAutoSelect();
    }
  }

  // ---- Looks

  override onFocus(event: DovaEvent): void {
    super.onFocus(event);
    this.itemList?.toggleCls(this.focusCls, this.hasFocus);
  }

  override onBlur(event: DovaEvent): void {
    super.onBlur(event);
    this.itemList?.removeCls(this.focusCls);
    // Its release goes elsewhere.
    this.preventKeyUpEvent = false;
  }

  override renderActiveError(): void {
    super.renderActiveError();
    const { invalidCls, itemList } = this;
    if (itemList && invalidCls && !this.preventMark) {
      itemList.toggleCls(`${invalidCls}-field`, this.hasActiveError());
    }
  }

  override doDestroy(): void {
    super.doDestroy();
    this.selectionModel.destroy();
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    tagfield: { type: TagField; options: TagFieldOptions };
  }
}
