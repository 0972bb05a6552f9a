import type { Model } from '../../data/model/Model';
import type { Operation } from '../../data/operation/Operation';
import type { Store } from '../../data/store/Store';
import type { ComboBox } from './ComboBox';
import type { QueryPlan } from './comboQueries';
import { LateEntry } from './LateEntry';
import { hasData, holdsPart } from './recordIndex';

export type ComboEntries = typeof comboEntries;

/** A question about values without records. */
export interface Lookup {
  /** Those that the server doesn't have either, once it has answered. */
  unknown?: Set<string>;
  /** Whether the store had them before. */
  hasLeft?: boolean;
}

/** What a server is asked beside the list: which records values have, and what texts mean that people leave behind. */
export const comboEntries = {
  /** Asks the server for records that don't go into the store: others may show it, or be searching in it. */
  askServer(
    this: ComboBox,
    params: Record<string, unknown>,
    onAnswer: (records: Model[], successful: boolean, isPart: boolean) => void,
  ): void {
    const { store } = this;
    const options = { params, page: 1, start: 0 };
    store.setLoadOptions(options);
    const callback = (records: Model[] | null, operation: Operation, successful: boolean) =>
      onAnswer(
        records ?? [],
        successful,
        (operation.getResultSet()?.getTotal() ?? 0) > (records?.length ?? 0),
      );
    store.createOperation('read', { ...options, callback }).execute();
  },

  // ---- Values

  /** Looks up what the field stands for, once: the server may not know it. */
  lookUpParts(this: ComboBox): void {
    const { store, valueField, valueParam, delimiter, queryMode, autoLoadOnValue } = this;
    const missing = this.parts.filter((part) => part != null && this.isAwaited(part));
    const isWanted = autoLoadOnValue && !store.isEmptyStore && (!hasData(store) || holdsPart(store));
    // A search may bring anything.
    const mayCome = store.hasPendingLoad() && !store.lastOptions?.queryPlan;
    if (!missing.length || !isWanted || this.lookup || mayCome) {
      return;
    }
    const lookup: Lookup = {};
    this.lookup = lookup;
    if (queryMode === 'local') {
      store.load();
      return;
    }
    this.askServer({ [valueParam || valueField]: missing.join(delimiter) }, (records, successful, isPart) => {
      if (this.destroyed) {
        return;
      }
      const found = new Map(records.map((record) => [String(record.get(valueField)), record]));
      const hasAll = successful && !isPart && lookup === this.lookup;
      if (hasAll) {
        lookup.unknown = new Set(missing.map(String).filter((value) => !found.has(value)));
      }
      this.parts = this.parts.map((part) => (part?.isModel ? part : (found.get(String(part)) ?? part)));
      if (!successful) {
        this.sayServerIsAway();
      } else if (!this.isTyped()) {
        this.findParts(true);
      }
    });
  },

  // ---- Texts

  /**
   * Finds out what a text stands for that people leave behind. False if nobody can tell: there is no server, or it has
   * answered already.
   */
  lookUpText(this: ComboBox, text: string, takesFirst = false): boolean {
    const { store } = this;
    if (this.hasOwnTexts() && !takesFirst) {
      return false;
    }
    if (this.getLateEntries().some((entry) => entry.text === text && entry.state !== 'failed')) {
      return true;
    }
    const plan = this.isUnanswered(text) ? this.planEntry(text) : null;
    if (this.destroyed || !(plan || store.hasPendingLoad())) {
      return false;
    }
    const entry = new LateEntry(text, plan, takesFirst, this.multiSelect);
    entry.onceAnswered(() => {
      if (!this.destroyed && this.getLateEntries().includes(entry)) {
        this.takeAnswer(entry);
      }
    });
    this.keepEntry(entry);
    entry.hold(this.getBind()?.['value']?.place?.owner);
    if (!plan) {
      const tell = (_store: Store, _records: Model[], successful: boolean) =>
        this.onEntryAnswered(entry, store.data.getRange(), successful);
      store.on('load', tell, this, { single: true });
    } else if (plan !== this.runningQuery) {
      this.askServer(this.getParams(plan.query), (records, successful) =>
        this.onEntryAnswered(entry, records, successful),
      );
    }
    return true;
  },

  /** The search for a whole text, which may be a short one; null if somebody is against it. */
  planEntry(this: ComboBox, text: string): QueryPlan | null {
    // A list that is being saved answers its searches afterwards only, and that save may wait for this text.
    const running = this.store.isSaving() ? null : this.runningQuery;
    const plan = running?.query === text ? running : this.planQuery(text, true, true);
    return plan.cancel ? null : plan;
  },

  /** Whether there is a server that may know a text, and hasn't said so yet. */
  isUnanswered(this: ComboBox, text: string): boolean {
    const isAnswered = text === this.lastQuery && !this.runningQuery && this.hasSearched();
    return this.queryMode !== 'local' && !this.store.isEmptyStore && !isAnswered;
  },

  /** Whether what people type is a value as it stands. */
  hasOwnTexts(this: ComboBox): boolean {
    return !this.forceSelection && this.valueField === this.displayField;
  },

  /** The answer is for what has been entered, and not for the list. */
  leaveToServer(this: ComboBox, text: string, takesFirst?: boolean): void {
    if (!this.multiSelect && this.lookUpText(text, takesFirst)) {
      this.doQueryTask.cancel();
      this.collapse();
    }
  },

  onEntryAnswered(this: ComboBox, entry: LateEntry, records: Model[], successful: boolean): void {
    const { text, question, takesFirst } = entry;
    const found = successful ? this.findAnswer(records, text, !!question) : null;
    const record = found ?? ((takesFirst && records[0]) || null);
    entry.answer(record, this.toValue(record), !successful);
  },

  /** The record that a text stands for, as far as the list can tell. */
  findMeant(this: ComboBox, text: string): Model | null {
    const { store, queryMode, lastQuery } = this;
    const isAnswer = queryMode !== 'local' && text === lastQuery && !this.isUnanswered(text);
    return this.findRecordByTyping(text) || (isAnswer ? this.findAnswer(store.getRange(), text, true) : null);
  },

  /** The only record that a server finds for a text is the one that is meant, such as that of a customer's number. */
  findAnswer(this: ComboBox, records: Model[], text: string, isSearch?: boolean): Model | null {
    const [only, ...others] = isSearch && this.forceSelection ? records : [];
    return this.findAmong(records, text) ?? (others.length ? null : (only ?? null));
  },

  takeAnswer(this: ComboBox, { text, record, state }: LateEntry): void {
    const { hasFocus, forceSelection, isExpanded } = this;
    const hasFailed = state === 'failed';
    const isSettled = !isExpanded && !hasFailed && (!!record || !forceSelection);
    if (isSettled || isExpanded) {
      // Who has come back to choose from the list does that in peace. The text is looked up again when they leave.
      this.forgetEntries();
    }
    if (isSettled) {
      this.settleFound(text, record);
    }
    if (this.validateOnBlur && !this.destroyed && !hasFocus) {
      this.validate();
    }
    if (!isExpanded && !isSettled && hasFocus && forceSelection && !hasFailed && !this.destroyed) {
      // There are several, or none: the list says so.
      this.doRawQuery();
    }
  },

  // ---- What has been entered and isn't known yet

  /** There is one text in the input. */
  keepEntry(this: ComboBox, entry: LateEntry): void {
    entry.place = null;
    this.forgetEntries('input');
    entry.place = 'input';
    this.lateEntries = [...this.lateEntries, entry];
  },

  /** Texts in the field that nobody knows, or not yet. In the input that is the one there as long as it stands. */
  getLateEntries(this: ComboBox): LateEntry[] {
    const typed = this.isTyping() ? this.getTypedText() : null;
    return this.lateEntries.filter(({ place, text }) => place === 'tag' || (place && text === typed));
  },

  getOpenEntries(this: ComboBox): LateEntry[] {
    return this.getLateEntries().filter(({ state }) => state === 'open');
  },

  /** The field goes on to something else. What is still open is for those who wait for it. */
  forgetEntries(this: ComboBox, place?: LateEntry['place']): void {
    for (const entry of this.lateEntries) {
      if (!place || entry.place === place) {
        entry.place = null;
      }
    }
    this.lateEntries = this.lateEntries.filter((entry) => entry.place || entry.state === 'open');
  },

  handOver(this: ComboBox): LateEntry[] {
    const entries = this.getOpenEntries();
    if (entries.length) {
      this.forgetEntries();
    }
    return entries;
  },

  takeBack(this: ComboBox, entry: LateEntry): void {
    this.setTypedText(entry.text);
    this.followText();
    this.keepEntry(entry);
    this.validate();
  },
};
