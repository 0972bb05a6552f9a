import type { Values } from '../../data/model/Model';
import { isValueOnTheWay } from '../../data/operation/onTheWay';
import type { DovaEvent } from '../../event/DovaEvent';
import type { EditingContext } from './Editing';

/** What a record had before it got what is typed so far, and what it has then. */
export interface Drafts {
  before: Values;
  after?: Values;
}

/** Whether a field has what is typed so far. Once that has been sent it is no draft any more. */
function hasDraft({ record, drafts }: EditingContext, name: string): boolean {
  const { after } = drafts ?? {};
  const isUnsent = record.isModified(name) && !isValueOnTheWay(record, name);
  return !!drafts && isUnsent && (!after || record.isEqual(record.data[name], after[name]));
}

/** What a field has but for drafts. */
export const getOriginal = (context: EditingContext, name: string): unknown =>
  hasDraft(context, name) ? context.drafts?.before[name] : context.record.getGiven(name);

/**
 * Gives the record of an edit what is typed so far. Cancelling the edit takes that back, so a store that saves by itself
 * doesn't send it yet.
 */
export function writeDraft(context: EditingContext, write: () => void): void {
  const { record, store, drafts: former } = context;
  const { isSyncDue } = store;
  const before = { ...record.data };
  for (const name of Object.keys(before)) {
    if (former && hasDraft(context, name)) {
      before[name] = former.before[name];
    }
  }
  const drafts: Drafts = { before };
  context.drafts = drafts;
  store.suspendAutoSync();
  try {
    write();
  } finally {
    store.resumeAutoSync();
    store.isSyncDue = isSyncDue;
  }
  drafts.after = { ...record.data };
}

/** Has a shortcut find what is typed so far. Not all who save by Ctrl+S hear of it through the framework. */
export function settleForShortcut(event: DovaEvent, write: () => void): void {
  const { altKey, ctrlKey, metaKey, key } = event.browserEvent;
  if ((ctrlKey || metaKey) && !altKey && /^s$/i.test(key)) {
    write();
  } else {
    event.settleEntry = write;
  }
}

/** What is typed counts in the end, with what `write` adds to it. */
export function keepDrafts(context: EditingContext, write?: () => void): void {
  const { store, drafts } = context;
  context.drafts = undefined;
  if (drafts) {
    store.noteChange();
  }
  write?.();
  store.syncIfDue();
}

export function takeBackDrafts(context: EditingContext): void {
  const { record, drafts } = context;
  const names = Object.keys(drafts?.before ?? {}).filter((name) => hasDraft(context, name));
  record.set(Object.fromEntries(names.map((name) => [name, drafts?.before[name]])));
}
