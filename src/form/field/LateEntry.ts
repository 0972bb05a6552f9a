import { tell, toList } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import { awaitEntry, endEntry, isSaveDue } from '../../data/operation/lateEntries';
import type { QueryPlan } from './comboQueries';
import type { Field } from './Field';

/** A text that people have entered, and of which a server still has to say what it stands for. */
export class LateEntry {
  /** A text that the server doesn't know counts as wrong; after a failure it is worth asking again. */
  state: 'open' | 'found' | 'unknown' | 'failed' = 'open';
  record: Model | null = null;
  value: unknown;
  /** Where the field shows the text. Nowhere, once it has gone on to something else. */
  place: 'input' | 'tag' | null = null;
  /** Among several values, the one before which this one belongs. */
  next?: unknown;
  private readonly calls: (() => void)[] = [];
  /** Records whose saves wait for the entry. */
  private readonly records: Model[] = [];

  /**
   * Without a question of its own, the text waits for records that may come or not. With `takesFirst` the first record
   * will do, as Enter takes it from a list.
   */
  constructor(
    readonly text: string,
    readonly question: QueryPlan | null,
    readonly takesFirst: boolean,
    private readonly isOneOfSeveral: boolean,
  ) {
    if (question) {
      question.entries ??= [];
      question.entries.push(this);
    }
  }

  /** Calls back once it is known what the text stands for, or that nobody can tell. */
  onceAnswered(call: () => void): void {
    this.calls.push(call);
  }

  /** Has the record's next save wait, so that it contains the entry. */
  hold(record: Model | null | undefined): void {
    if (record?.isModel && this.question) {
      this.records.push(record);
      awaitEntry(record);
    }
  }

  /** Whether a save that somebody has asked for is to contain the entry. */
  isAwaited(): boolean {
    return this.records.some(isSaveDue);
  }

  release(): void {
    for (const record of this.records.splice(0)) {
      endEntry(record);
    }
  }

  answer(record: Model | null, value: unknown, hasFailed: boolean): void {
    Object.assign(this, { record, value, state: hasFailed ? 'failed' : record ? 'found' : 'unknown' });
    for (const call of this.calls.splice(0)) {
      tell(call);
    }
    this.release();
  }

  /** What follows a former value: this one, or all that there are by now. Nothing new if nobody knows the text. */
  mergeInto(former: unknown): unknown {
    const { record, value } = this;
    return record && this.isOneOfSeveral ? [...new Set([...toList(former), value])] : record ? value : former;
  }
}

/** Calls back once it is known what has been entered into one of the fields; false if nobody waits for that. */
export function awaitAnswer(fields: readonly Field[], call: () => void, record?: Model): boolean {
  const entry = fields.flatMap((field) => field.getOpenEntries?.() ?? []).find(({ question }) => question);
  entry?.onceAnswered(call);
  entry?.hold(record);
  return !!entry;
}
