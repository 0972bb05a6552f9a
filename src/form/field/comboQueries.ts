import { Filter } from '../../core/collection/Filter';
import { DelayedTask } from '../../core/DelayedTask';
import { StringUtil } from '../../core/StringUtil';
import type { Model } from '../../data/model/Model';
import type { Store } from '../../data/store/Store';
import type { DovaEvent } from '../../event/DovaEvent';
import { keyCodes } from '../../event/keyCodes';
import type { ComboBox } from './ComboBox';
import type { LateEntry } from './LateEntry';
import { PickerField } from './PickerField';

export type ComboQueries = typeof comboQueries;

/** What is about to be looked for. Handlers of "beforequery" may change it. */
export interface QueryPlan {
  query: string;
  /** The text of the query before; empty when there was none. */
  lastQuery: string;
  /** Looks for texts of any length. */
  forceAll: boolean;
  /** Whether somebody has typed the text. */
  rawQuery: boolean;
  combo: ComboBox;
  /** True calls it off. */
  cancel: boolean;
  /** @internal Whether the store has had its answer. A load that somebody repeats is none of the field's. */
  isOver?: boolean;
  /** @internal */
  hasFailed?: boolean;
  /** @internal What people have left behind, and the answer is for, too. */
  entries?: LateEntry[];
}

const { BACKSPACE, DELETE, ENTER, TAB } = keyCodes;

/** Narrows the list down to what people type, here or by asking a server. */
export const comboQueries = {
  // ---- Typing

  /** The part of the field's text that people type. */
  getTypedText(this: ComboBox): string {
    return String(this.getRawValue());
  },

  setTypedText(this: ComboBox, text: string): void {
    this.setRawValue(text);
  },

  /** Whether people are in the middle of a text. */
  isTyping(this: ComboBox): boolean {
    return this.isTyped() && !!this.getTypedText();
  },

  /** Each change of the text comes as several events, of which only the first counts. */
  onFieldMutation(this: ComboBox, event: DovaEvent): void {
    const text: string = this.inputEl.dom.value;
    const key = event.getKey();
    this.isComposing = !!event.browserEvent.isComposing;
    if (this.readOnly || key === TAB || text === this.lastMutatedValue) {
      return;
    }
    this.lastMutatedValue = text;
    this.followText();
    if (this.destroyed) {
      return;
    }
    const isDeletion = key === BACKSPACE || key === DELETE;
    if (!text) {
      this.onTextCleared();
    } else if (event.type !== 'keyup' || isDeletion || !event.isSpecialKey()) {
      this.dismissHighlight();
      // What a browser fills in by itself needs no list.
      if (this.containsFocus) {
        this.doQueryTask.delay(this.queryDelay);
      }
    }
    if (!this.destroyed) {
      PickerField.prototype.onFieldMutation.call(this, event);
    }
  },

  onTextCleared(this: ComboBox): void {
    this.doQueryTask.cancel();
    this.collapse();
    this.clearLocalFilter();
    this.lastQuery = null;
  },

  /** What a server has answered to an earlier text must not be chosen by the next key. */
  dismissHighlight(this: ComboBox): void {
    if (this.isExpanded && this.queryMode !== 'local') {
      this.clearHighlight();
    }
  },

  /**
   * A key is about to choose from the list, which has to fit the text first, however fast the key follows. Where only
   * records count, that holds for a list that hasn't opened yet, too.
   */
  beforeListKey(this: ComboBox, event: DovaEvent): boolean {
    const { isExpanded, forceSelection, picker, doQueryTask } = this;
    const key = event.getKey();
    if (this.queryMode !== 'local') {
      const isAwaited = isExpanded && !picker.highlightedItem && !!(doQueryTask.id || this.runningQuery);
      if (isAwaited && key === ENTER) {
        // There is nothing to take yet.
        event.stopEvent();
        if (this.isTyping()) {
          this.leaveToServer(this.getTypedText(), this.autoSelect);
        }
        this.fireEvent('specialkey', this, event, { fromBoundList: true });
        return false;
      }
    } else if (doQueryTask.id && (isExpanded || (forceSelection && (key === TAB || key === ENTER)))) {
      this.doRawQuery();
      if (!isExpanded && this.isExpanded) {
        const navigation = this.picker.getNavigationModel();
        return (key === TAB ? navigation.onKeyTab(event) : navigation.onKeyEnter(event)) !== false;
      }
    }
    return true;
  },

  // ---- Queries

  doRawQuery(this: ComboBox): void {
    const text = this.getTypedText();
    if (!this.readOnly && !this.disabled) {
      this.doQuery(this.multiSelect ? (text.split(this.delimiter).pop() as string) : text, false, true);
    }
  },

  /** Looks for a text and opens the list; false when somebody is against it, or the text is too short. */
  doQuery(this: ComboBox, text?: string | null, forceAll?: boolean, rawQuery?: boolean): boolean {
    const { store, queryFilter } = this;
    this.doQueryTask.cancel();
    const plan = this.planQuery(text, forceAll, rawQuery);
    if (this.destroyed) {
      return false;
    }
    if (plan.cancel) {
      this.startCheckChangeTask();
      return false;
    }
    const isLocal = this.queryMode === 'local';
    const isFilterGone = !!text && !(queryFilter && filtersHere(store).contains(queryFilter));
    const isStale = isLocal ? isFilterGone : !this.hasSearched();
    if (this.queryCaching && !isStale && plan.query === this.lastQuery) {
      this.expand();
      if (!this.destroyed) {
        this.afterQuery(plan);
      }
    } else {
      this.lastQuery = plan.query;
      if (isLocal) {
        this.doLocalQuery(plan);
      } else {
        this.doRemoteQuery(plan);
      }
    }
    return true;
  },

  /** Whether the store has what was searched for here, or is about to get it. */
  hasSearched(this: ComboBox): boolean {
    return !!this.runningQuery || this.store.shown?.queryPlan?.combo === this;
  },

  planQuery(this: ComboBox, text?: string | null, forceAll?: boolean, rawQuery?: boolean): QueryPlan {
    return this.beforeQuery({
      query: text ?? '',
      lastQuery: this.lastQuery ?? '',
      forceAll: !!forceAll,
      rawQuery: !!rawQuery,
      combo: this,
      cancel: false,
    });
  },

  beforeQuery(this: ComboBox, plan: QueryPlan): QueryPlan {
    const isVetoed = this.fireEvent('beforequery', plan) === false;
    plan.cancel ||= isVetoed || (!plan.forceAll && plan.query.length < this.minChars);
    return plan;
  },

  /** The list is there already, or about to come. */
  afterQuery(this: ComboBox, plan: QueryPlan): void {
    if (this.store.getCount()) {
      if (this.typeAhead) {
        this.doTypeAhead(plan);
      }
      // What stands out for an earlier text mustn't be chosen by the next key.
      const isForText = !this.isTyping() || (plan.rawQuery && !this.doQueryTask.id);
      if (isForText && this.mayAutoSelect(plan)) {
        this.doAutoSelect();
      }
    }
    this.startCheckChangeTask();
  },

  // ---- Here

  doLocalQuery(this: ComboBox, plan: QueryPlan): void {
    const { enableRegEx, caseSensitive, anyMatch, store } = this;
    const value = plan.query && (enableRegEx ? toExpression(plan.query, caseSensitive) : plan.query);
    if (value) {
      // By its id it takes the place of the one before.
      const filter = new Filter({
        id: `${this.id}-filter`,
        property: this.displayField,
        root: 'data',
        value,
        anyMatch,
        caseSensitive,
        isQuery: true,
      });
      // Else it would be looked for among the items to come.
      this.clearHighlight();
      this.addQueryFilter(filter);
    } else {
      this.clearLocalFilter();
    }
    // Before the records are counted: lists may have filters of their own.
    const { emptyText } = this.getPicker();
    if (store.getCount() || emptyText) {
      this.expand();
    } else {
      this.collapse();
    }
    if (!this.destroyed) {
      this.afterQuery(plan);
    }
  },

  addQueryFilter(this: ComboBox, filter: Filter): void {
    const { store } = this;
    this.queryFilter = filter;
    this.changeFilters(() =>
      store.getRemoteFilter() ? filtersHere(store).add(filter) : store.addFilter(filter, true),
    );
  },

  clearLocalFilter(this: ComboBox): void {
    const { queryFilter, store } = this;
    if (queryFilter) {
      this.queryFilter = null;
      this.changeFilters(() =>
        store.getRemoteFilter()
          ? filtersHere(store).remove(queryFilter)
          : store.removeFilter(queryFilter, true),
      );
    }
  },

  /** Changes filters of the store in a way that is no news for the value. */
  changeFilters(this: ComboBox, change: () => void): void {
    const { changingFilters } = this;
    this.changingFilters = true;
    try {
      change();
    } finally {
      this.changingFilters = changingFilters;
    }
  },

  // ---- On a server

  /** The list opens at once, so that people see that something is under way. */
  doRemoteQuery(this: ComboBox, plan: QueryPlan): void {
    const { isExpanded, store } = this;
    if (store.isEmptyStore) {
      return;
    }
    this.startQuery(plan);
    if (this.destroyed || plan.hasFailed) {
      return;
    }
    this.expand();
    if (this.destroyed) {
      return;
    }
    if (!plan.isOver) {
      this.dismissHighlight();
    } else if (!isExpanded) {
      this.afterQuery(plan);
    }
  },

  /** Asks the server; the answers come in any order, and only the last one counts. */
  startQuery(this: ComboBox, plan: QueryPlan, page = 1, options?: object): void {
    const { store, pageSize } = this;
    const load = {
      params: this.getParams(plan.query),
      rawQuery: plan.rawQuery,
      queryPlan: plan,
      callback: (records: Model[], _operation: unknown, successful: boolean) =>
        this.onQueryAnswered(plan, records, successful),
      ...options,
    };
    this.runningQuery = plan;
    if (this.isExpanded) {
      // Other items are to come.
      this.picker.listWrap.dom.scrollTop = 0;
    }
    if (pageSize > 0) {
      if (store.getPageSize() !== pageSize) {
        store.setPageSize(pageSize);
      }
      store.loadPage(page, load);
    } else {
      store.load(load);
    }
    if (!plan.isOver && !this.destroyed && !store.hasPendingLoad()) {
      // A listener has called the load off.
      this.runningQuery = null;
      this.lastQuery = null;
    }
  },

  onQueryAnswered(this: ComboBox, plan: QueryPlan, records: Model[], successful: boolean): void {
    if (plan.isOver) {
      return;
    }
    plan.isOver = true;
    plan.hasFailed = !successful;
    for (const entry of plan.entries ?? []) {
      this.onEntryAnswered(entry, records, successful);
    }
    if (this.destroyed || plan !== this.runningQuery) {
      return;
    }
    this.runningQuery = null;
    this.isServerAway = !successful;
    if (successful && this.isExpanded) {
      this.afterQuery(plan);
    } else {
      this.startCheckChangeTask();
    }
    if (!successful) {
      this.lastQuery = null;
      this.sayServerIsAway();
    }
  },

  /** Until people go on. What they have typed so far is checked first, which would take the message away. */
  sayServerIsAway(this: ComboBox): void {
    this.finishCheckChange();
    if (!this.destroyed) {
      this.markInvalid(this.loadErrorText);
    }
  },

  /** A blank at its end, which phones add, would rule out the record that is meant. */
  getParams(this: ComboBox, text?: string | null): Record<string, unknown> {
    return this.queryParam ? { [this.queryParam]: (text ?? '').trim() } : {};
  },

  loadPage(this: ComboBox, page: number, options?: object): void {
    const query = this.lastQuery ?? '';
    const plan = { query, lastQuery: query, forceAll: true, rawQuery: false, combo: this, cancel: false };
    this.startQuery(plan, page, options);
  },

  /** The tool bar would load the page without the text. Keys go on choosing from the list. */
  onPageChange(this: ComboBox, _toolbar: unknown, page: number): false {
    if (this.picker.containsFocus) {
      this.inputEl.dom.focus({ preventScroll: true });
    }
    this.loadPage(page);
    return false;
  },

  // ---- Type-ahead

  /** Completes what is typed after a pause, but not what is being deleted. */
  doTypeAhead(this: ComboBox, { query, lastQuery }: QueryPlan): void {
    if (query.length > lastQuery.length || !StringUtil.startsWith(lastQuery, query, true)) {
      this.typeAheadTask ??= new DelayedTask(this.onTypeAhead, this);
      this.typeAheadTask.delay(this.typeAheadDelay);
    }
  },

  onTypeAhead(this: ComboBox): void {
    const { dom } = this.inputEl;
    const text = this.getTypedText();
    const { length } = text;
    // Who is in the middle of the text, or of a syllable, would lose the place.
    const isAtEnd = dom.selectionStart === dom.value.length;
    const record = length && isAtEnd && !this.isComposing && this.findByStart(text);
    const whole = record ? String(record.get(this.displayField)) : '';
    if (whole.length > length) {
      this.setTypedText(whole);
      this.followText();
      this.selectText(length, whole.length);
      this.startCheckChangeTask();
    }
  },

  /** The first record whose text begins so. The list has been narrowed down to such ones, as a rule. */
  findByStart(this: ComboBox, text: string): Model | null {
    const { store } = this;
    const field = this.displayField;
    const first = store.getAt(0);
    const begins = StringUtil.startsWith(String(first?.get(field) ?? ''), text, true);
    return begins ? first : store.findRecord(field, text);
  },
};

/** What filters the records that are there, though a server may filter what is loaded. */
const filtersHere = (store: Store) =>
  store.getRemoteFilter() ? store.data.getFilters() : store.getFilters();

/** An expression that is still being typed filters nothing. */
function toExpression(text: string, caseSensitive: boolean): RegExp | null {
  try {
    return new RegExp(text, caseSensitive ? '' : 'i');
  } catch {
    return null;
  }
}
