import { getTeller, tellEntry } from '../../core/app/entry';
import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import type { Collection } from '../../core/collection/Collection';
import type { Filter } from '../../core/collection/Filter';
import { DelayedTask } from '../../core/DelayedTask';
import { destroy, toList } from '../../core/lang';
import type { ListenerHandle, Listeners } from '../../core/Observable';
import { StoreHolder } from '../../core/StoreHolder';
import { markup } from '../../core/text/markup';
import { type TemplateSource, XTemplate } from '../../core/text/XTemplate';
import type { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';
import type { StoreConfig } from '../../data/types';
import type { DovaElement } from '../../dom/DovaElement';
import { getDom } from '../../dom/lookups';
import type { DovaEvent } from '../../event/DovaEvent';
import { KeyNav } from '../../event/KeyNav';
import type { DataViewModel } from '../../selection/DataViewModel';
import type { BoundList, BoundListOptions } from '../../view/BoundList';
import type { FrameData } from '../labelFrame';
import { type ComboEntries, comboEntries, type Lookup } from './comboEntries';
import { type ComboList, comboList } from './comboList';
import { type ComboQueries, comboQueries, type QueryPlan } from './comboQueries';
import { type ComboStore, comboStore } from './comboStore';
import { type ComboValue, comboValue } from './comboValue';
import { Field } from './Field';
import type { InputData } from './inputMarkup';
import type { LateEntry } from './LateEntry';
import { PickerField, type PickerFieldEvents, type PickerFieldOptions } from './PickerField';
import { findLongest } from './recordIndex';

export interface ComboBoxEvents<F = ComboBox> extends PickerFieldEvents<F> {
  /** Before each search; false calls it off. */
  beforequery: [plan: QueryPlan];
  /** Before a record joins the value, or leaves it; false keeps it from that. */
  beforeselect: [combo: ComboBox, record: Model, index: number];
  beforedeselect: [combo: ComboBox, record: Model, index: number];
  /** People have chosen: a record, or all that are selected where there can be several. */
  select: [combo: ComboBox, selected: any];
  storechange: [combo: ComboBox, store: Store | null, former: Store | null];
}

export interface ComboBoxOptions extends PickerFieldOptions {
  listeners: Listeners<ComboBoxEvents> | null;
  /** The records to choose from; a list of values, or of pairs of value and text, will do. */
  store: StoreConfig | readonly unknown[] | null;
  /** The records' field that people see, and search. */
  displayField: string;
  /** The one that gives the value; by default the same. */
  valueField: string;
  /** Writes the text of the field from the data of the selected records. */
  displayTpl: TemplateSource | null;
  /** Whether several records can be selected. */
  multiSelect: boolean;
  /** Stands between several texts. */
  delimiter: string;
  /** Whether the value must be one of the store. */
  forceSelection: boolean;
  /** What the field says when its server doesn't answer. */
  loadErrorText: string;
  /** Shown for a value that isn't. */
  valueNotFoundText: string | null;
  /** Name of hidden inputs with the values, for forms that the browser sends. */
  hiddenName: string;
  /** The record selected last. */
  selection: Model | null;
  /** Whether choosing closes a list of several values. */
  collapseOnSelect: boolean;
  /** The opposite. */
  pinList: boolean;
  /** Looks a value up that the store doesn't have yet, on a server by the parameter that is called like `valueField`. */
  autoLoadOnValue: boolean;
  /** With `grow`: as wide as the longest text of the store, not as that of the value. */
  growToLongestValue: boolean;
  /** Ends the store with the field, if nobody else can come by it. */
  autoDestroyBoundStore: boolean;

  /** Whether searching filters the records that are here, or has a server look for them. */
  queryMode: 'local' | 'remote';
  /** Milliseconds from the last key to the search. */
  queryDelay: number;
  /** Length from which a text is searched for. */
  minChars: number;
  /** Parameter of the request that has the text. */
  queryParam: string;
  /** What the trigger searches for: everything, the last text, or the one in the field. */
  triggerAction: 'all' | 'last' | 'query';
  /** Text of the search for everything. */
  allQuery: string;
  /** Whether the same text twice in a row is searched for once. */
  queryCaching: boolean;
  /** Whether texts match that have the typed one in their middle. */
  anyMatch: boolean;
  caseSensitive: boolean;
  /** Whether people can type regular expressions. */
  enableRegEx: boolean;
  /** Records on a page of the list; 0 for no pages. */
  pageSize: number;
  /** Completes what is typed. */
  typeAhead: boolean;
  typeAheadDelay: number;
  /** Whether an item stands out for Enter as soon as the list is there: the one selected last, or the first. */
  autoSelect: boolean;
  autoSelectLast: boolean;
  /** Whether Tab takes the item that stands out. */
  selectOnTab: boolean;
  clearFilterOnBlur: boolean;
  /** Whether the value goes with the text. */
  clearValueOnEmpty: boolean;
  /** Further filters of the store, for as long as the field is bound to it. */
  filters: any;

  /** Options of the list. */
  listConfig: Partial<BoundListOptions> & { wtype?: string };
  ariaSelectable: boolean;
  /** A select element of the page to take the place of, or its id. */
  transform: any;
  /** Whether the field stands where that was. */
  transformInPlace: boolean;
}

export interface ComboBox
  extends Omit<ComboBoxOptions, keyof PickerFieldOptions | 'filters' | 'displayTpl' | 'store'>,
    ComboEntries,
    ComboList,
    ComboQueries,
    ComboStore,
    ComboValue {
  store: Store;
  getStore(): Store;
  setStore(store: ComboBoxOptions['store']): this;
  createPicker(): BoundList;
  getDelimiter(): string;
  setDelimiter(delimiter: string): this;
  getDisplayField(): string;
  setDisplayField(field: string): this;
  getDisplayTpl(): XTemplate | null;
  setDisplayTpl(tpl: ComboBoxOptions['displayTpl']): this;
  getValueNotFoundText(): string | null;
  setValueNotFoundText(text: string | null): this;
  setFilters(filters: ComboBoxOptions['filters']): this;
  setSelection(record: Model | null): this;
}

/** A text field with a list to choose from, which people narrow down by typing. */
export class ComboBox extends PickerField {
  static {
    join(this, comboEntries, comboList, comboQueries, comboStore, comboValue);
    define(this, 'Dova.form.field.ComboBox', {
      alternateClassName: 'Dova.form.ComboBox',
      wtype: ['combobox', 'combo'],
      mixins: { storeholder: StoreHolder },
      config: {
        delimiter: ', ',
        displayField: 'text',
        displayTpl: { $value: null, lazy: true },
        valueNotFoundText: null,
        filters: { $value: null, lazy: true },
        selection: { $value: null, lazy: true },
      },
      publishes: 'selection',
      twoWayBindable: 'selection',
      childEls: ['hiddenDataEl'],
      ariaRole: 'combobox',
      triggerCls: 'w-form-arrow-trigger',
      hiddenDataCls: 'w-hidden-display w-form-data-hidden',
      loadErrorText: 'The list could not be loaded. Please try again.',
      hiddenName: '',
      multiSelect: false,
      forceSelection: false,
      collapseOnSelect: false,
      autoLoadOnValue: false,
      growToLongestValue: true,
      autoDestroyBoundStore: true,
      transformInPlace: true,
      queryMode: 'remote',
      queryParam: 'query',
      triggerAction: 'all',
      allQuery: '',
      queryCaching: true,
      anyMatch: false,
      caseSensitive: false,
      pageSize: 0,
      typeAhead: false,
      typeAheadDelay: 250,
      autoSelect: true,
      autoSelectLast: true,
      selectOnTab: true,
      clearFilterOnBlur: true,
      clearValueOnEmpty: true,
      // The theme draws the shadow.
      defaultListConfig: { loadingHeight: 70, minWidth: 70, maxHeight: 300, shadow: false },
      automaticDisplayTpl: new XTemplate({ fn: writeDisplayText }),
      lastMutatedValue: '',
      lastQuery: null,
      queryFilter: null,
      changingFilters: false,
      filtered: false,
      updatingValue: false,
      parts: [],
      lateEntries: [],
      shownText: '',
      isFollowing: false,
    });
  }

  /** Options of all lists. Locale packs add to them. */
  declare defaultListConfig: Partial<BoundListOptions>;
  declare automaticDisplayTpl: XTemplate;
  declare hiddenDataCls: string;
  /** Holds the inputs that `hiddenName` asks for. */
  declare hiddenDataEl: DovaElement;
  declare picker: BoundList;
  /** The select element that the field takes the place of. */
  declare private transformed?: HTMLSelectElement | null;

  /** What the field stands for: records, and values that have none yet, or none any more. */
  declare parts: any[];
  /** While the list's selection follows from the parts. */
  declare isFollowing: boolean;
  /** What the server has been asked for since the field stands for these parts. */
  declare lookup?: Lookup | null;
  /** Texts that people have left to the server, until it has answered. What it doesn't know stays in sight. */
  declare lateEntries: LateEntry[];

  // The selected records
  /** In the order in which they were selected. The list's selection model has the same set. */
  declare valueCollection: Collection<Model> & { byValue: { get(value: any): Model | null } };
  declare pickerSelectionModel: DataViewModel;
  /** What the text is written from; absent while people have typed another one. */
  declare displayTplData?: any[];
  declare valueNotFoundRecord?: Model | null;
  declare hasHadSelection?: boolean;
  declare ignoreNextSelection?: boolean;
  /** Whether the list closes because of a value. */
  declare updatingValue: boolean;

  // The text
  /** The text that the field has written for its value. */
  declare shownText: string | null;
  /** The text at the last event that counted. */
  declare lastMutatedValue: string;
  /** Name of the request's parameter that has values to look up. */
  declare valueParam: string;
  /** While the field is checked for people who may still be typing. */
  declare private isGlance?: boolean;

  /** The names of the fields before an array was bound. */
  declare givenFields?: Pick<ComboBoxOptions, 'displayField' | 'valueField'> | null;

  // Queries
  declare lastQuery: string | null;
  declare queryFilter: Filter | null;
  declare doQueryTask: DelayedTask;
  declare typeAheadTask?: DelayedTask;
  /** Whether the field itself is at the store's filters. */
  declare changingFilters: boolean;
  declare filtered: boolean;
  declare filterListener?: ListenerHandle | null;
  /** The last search that a server hasn't answered yet. */
  declare runningQuery?: QueryPlan | null;
  /** Whether the last one has failed. */
  declare isServerAway?: boolean;
  /**
   * The last load, or a store that is still to be loaded, if it follows from what people have entered and the value is
   * still the one of that time.
   */
  declare enteredLoad?: object | null;
  /** What the store had before a search. */
  declare knownRecords?: Model[];
  declare altArrowKeyNav?: KeyNav | null;

  constructor(options?: Partial<ComboBoxOptions>) {
    super(options as Partial<PickerFieldOptions>);
  }

  override construct(config?: any): void {
    super.construct(config);
    this.replaceTransformed();
  }

  override initComponent(): void {
    const { pinList, transform } = this;
    if (pinList !== undefined) {
      this.collapseOnSelect = !pinList;
    }
    if (transform) {
      this.readTransformed(getDom(transform));
    }
    this.bindStore(this.store || 'dova-empty-store', true, true);
    const isLocal = this.queryMode === 'local';
    this.queryDelay ??= isLocal ? 10 : 500;
    this.minChars ??= isLocal ? 0 : 4;
    this.doQueryTask = new DelayedTask(this.doRawQuery, this);
    super.initComponent();
  }

  override initValue(): void {
    this.suspendCheckChange++;
    try {
      this.initSelection();
    } finally {
      this.suspendCheckChange--;
    }
    super.initValue();
  }

  // ---- In the place of a select element

  private readTransformed(select: HTMLSelectElement | null): void {
    if (!select) {
      return;
    }
    const { initialConfig } = this;
    this.transformed = select;
    this.store ??= Array.from(select.options, ({ value, text }) => [value, text]) as never;
    this.name ||= select.name;
    if (initialConfig.value === undefined) {
      this.value = this.multiSelect ? Array.from(select.selectedOptions, ({ value }) => value) : select.value;
    }
    if (this.transformInPlace) {
      this.renderTo = null;
    }
  }

  private replaceTransformed(): void {
    const { transformed } = this;
    if (transformed) {
      this.transformed = null;
      if (this.transformInPlace) {
        this.render(transformed.parentNode, transformed);
      }
      transformed.remove();
    }
  }

  // ---- Rendering

  override getSubTplData(renderData: Record<string, any>): InputData {
    const { id } = this;
    const data = super.getSubTplData(renderData);
    if (this.hiddenName && this.hiddenName === this.name) {
      // A form would send the text as a second value.
      data.name = '';
    }
    if (!this.ariaStaticRoles[this.ariaRole]) {
      Object.assign(data.ariaElAttributes ?? {}, {
        'aria-owns': `${id}-inputEl ${id}-picker-listEl`,
        'aria-controls': `${id}-picker-listEl`,
        'aria-autocomplete': 'list',
      });
    }
    return data;
  }

  override getSubTplMarkup(renderData: FrameData): string {
    const { id, hiddenName, hiddenDataCls } = this;
    const hidden = hiddenName
      ? markup`<div id="${id}-hiddenDataEl" data-ref="hiddenDataEl" class="${hiddenDataCls}" role="presentation"></div>`
      : '';
    return hidden + super.getSubTplMarkup(renderData);
  }

  override afterRender(): void {
    super.afterRender();
    this.setHiddenValue(this.value);
  }

  /** The list belongs above whatever the field lies in. */
  override onAdded(...args: [any, ...any[]]): void {
    super.onAdded(...(args as [any, any, any]));
    if (this.picker?.rendered) {
      this.picker.registerWithOwnerCt();
    }
  }

  override getGrowWidth(): string {
    return this.growToLongestValue ? findLongest(this.store, this.displayField) : super.getGrowWidth();
  }

  /** A template of the application's own knows which fields it shows. */
  updateDisplayField(displayField: string): void {
    const { picker } = this;
    if (picker && picker.displayField !== displayField && !picker.initialConfig.tpl) {
      picker.setDisplayField(displayField);
    }
  }

  applyDisplayTpl(tpl: ComboBoxOptions['displayTpl']): XTemplate | null {
    return tpl && !(tpl as XTemplate).isTemplate ? new XTemplate(tpl as string) : (tpl as XTemplate) || null;
  }

  // ---- Opening by trigger and keys

  override onTriggerClick(...args: any[]): void {
    const event: DovaEvent | undefined = args.find((each) => each?.isEvent);
    if (this.readOnly || this.disabled) {
      return;
    }
    if (this.isExpanded) {
      this.collapse();
    } else if (event?.type === 'keydown' && event.altKey) {
      this.expandAlone();
    } else if (this.triggerAction === 'all') {
      this.doQuery(this.allQuery, true);
    } else if (this.triggerAction === 'last') {
      this.doQuery(this.lastQuery, true);
    } else {
      this.doQuery(this.getTypedText(), false, true);
    }
  }

  /** Opens the list as it is. No item stands out but the chosen one, from which the arrow keys go on. */
  private expandAlone(): void {
    const { autoSelect } = this;
    this.autoSelect = autoSelect && this.autoSelectLast && this.pickerSelectionModel.hasSelection();
    try {
      this.expand();
    } finally {
      this.autoSelect = autoSelect;
    }
  }

  /** Nobody types before the field has the focus. */
  private initKeyNav(): void {
    if (this.altArrowKeyNav) {
      return;
    }
    this.altArrowKeyNav = new KeyNav({
      target: this.inputEl,
      forceKeyDown: true,
      priority: 1002,
      scope: this,
      down: { alt: true, handler: this.onAltDownArrow },
      up: { alt: true, handler: this.onAltUpArrow },
      enter: this.beforeListKey,
      tab: this.beforeListKey,
    });
    this.altArrowKeyNav.addBindings({ down: this.beforeListKey, up: this.beforeListKey });
  }

  onAltDownArrow(event: DovaEvent): boolean {
    event.stopEvent();
    if (!this.isExpanded) {
      this.onTriggerClick(event);
    }
    return false;
  }

  onAltUpArrow(event: DovaEvent): boolean {
    event.stopEvent();
    this.collapse();
    return false;
  }

  override onEsc(event: DovaEvent): void {
    this.doQueryTask.cancel();
    super.onEsc(event);
  }

  // ---- Coming and leaving

  override onFocus(event: DovaEvent): void {
    super.onFocus(event);
    if (this.destroyed || !this.hasFocus) {
      return;
    }
    this.initKeyNav();
    if (
      this.triggerAction !== 'all' &&
      this.queryFilter &&
      this.queryMode === 'local' &&
      this.clearFilterOnBlur
    ) {
      this.lastQuery = null;
      this.doRawQuery();
    }
  }

  /** Nothing that is still to come changes the text once people have left it. */
  override completeEdit(event?: DovaEvent): void {
    this.doQueryTask.cancel();
    this.typeAheadTask?.cancel();
    super.completeEdit(event);
    if (this.validateOnBlur && !this.destroyed && !this.getOpenEntries().length) {
      this.validate();
    }
    if (!this.destroyed && this.queryMode === 'local' && this.clearFilterOnBlur) {
      this.clearLocalFilter();
    }
  }

  override beforeReset(): void {
    super.beforeReset();
    this.clearLocalFilter();
  }

  // ---- For records and view models

  /** Another record comes: what is typed belongs to the one before, also if a server still has to say what it means. */
  override beforeBindMove(name: string): void {
    super.beforeBindMove(name);
    const place = this.getBind()?.['value']?.place;
    if (name === 'value' && place && !this.destroyed) {
      this.assertValue();
      for (const entry of this.handOver()) {
        entry.onceAnswered(() => entry.record && place.set(entry.mergeInto(place.get())));
      }
    }
  }

  override hasOpenEntry(): boolean {
    return super.hasOpenEntry() || this.getOpenEntries().length > 0;
  }

  override takeNews(value: unknown): void {
    super.takeNews(value);
    this.parts = toList(value);
    this.shownText = null;
  }

  /** A draft isn't settled yet, and nobody writes it down. */
  override publishValue(): void {
    if (!this.isTyped()) {
      super.publishValue();
    }
  }

  /** A value stays as it is while the field stands for it, but for its type, which only records know. */
  override mergeValue(value: any, former: any): any {
    const own = this.isEqual(value, this.getValue()) ? this.getStandingValue() : value;
    const isSame = String(toList(own)) === String(toList(former));
    return isSame ? former : super.mergeValue(own, former);
  }

  override isUnread(): boolean {
    return this.isTyping() && (this.getValue() === null || (!!this.hasFocus && !this.isOwnText()));
  }

  override getModelData(includeEmptyText?: boolean, isSubmitting?: boolean): Record<string, any> | null {
    const data = super.getModelData(includeEmptyText, isSubmitting);
    return data && { [this.getFieldIdentifier()]: this.getStandingValue() };
  }

  override isDirty(): boolean {
    return super.isDirty() && this.mergeValue(this.getValue(), this.originalValue) !== this.originalValue;
  }

  // ---- Checks

  /**
   * Where only records count, a text that stands for none yet is wrong for a form that is about to be sent: it would
   * send nothing. Who is still typing isn't told so.
   */
  override getErrors(...args: [value?: any]): string[] {
    const { isGlance, preventMark } = this;
    // What still waits for its answer may be right.
    const late = isGlance
      ? []
      : this.getLateEntries().filter(({ state }) => state !== 'open' || !preventMark);
    const isWaiting = this.parts.some((part) => part && this.isAwaited(part));
    if (isWaiting && !late.length && !this.isTyped() && !this.getTypedText()) {
      // There is a value, whose text is still to come.
      return Field.prototype.getErrors.call(this, this.value);
    }
    const errors = super.getErrors(...args);
    const isAway = late.length ? late.some(({ state }) => state === 'failed') : this.isServerAway;
    const isOpen = this.forceSelection && !isGlance && !preventMark && this.isTyping();
    return late.length || isOpen ? [...errors, isAway ? this.loadErrorText : this.invalidText] : errors;
  }

  /** Checks the field for people who may still be typing. */
  glance(check: () => void): void {
    const { isGlance } = this;
    this.isGlance = true;
    try {
      check();
    } finally {
      this.isGlance = isGlance;
    }
  }

  /** Nothing follows from a text that is to become a record: it may be given up. */
  override checkChange(): void {
    const teller = this.isTyping() && !this.hasOwnTexts() ? null : getTeller();
    this.glance(() => tellEntry(teller, () => super.checkChange()));
  }

  /** What the text stands for is found out once the focus has left. */
  override beforeBlur(event: DovaEvent): void {
    this.glance(() => super.beforeBlur(event));
  }

  override doDestroy(): void {
    this.doQueryTask.cancel();
    this.typeAheadTask?.cancel();
    this.filterListener = destroy(this.filterListener);
    this.altArrowKeyNav = destroy(this.altArrowKeyNav);
    this.bindStore(null);
    super.doDestroy();
  }
}

/** The texts of the selected records, or texts that stand among them. */
function writeDisplayText(out: string[], entries: readonly any[], field: ComboBox): void {
  const { displayField, delimiter } = field;
  out.push(
    entries
      .map((entry) => (typeof entry === 'string' ? entry : String(entry[displayField] ?? '')))
      .join(delimiter),
  );
}

declare module '../../component/widgets' {
  interface Widgets {
    combobox: { type: ComboBox; options: ComboBoxOptions };
    /** The same by its other key. */
    combo: Widgets['combobox'];
  }
}
