import { tell } from '../../core/lang';
import type { Model } from '../model/Model';

/** Records that have been sent to be saved and aren't answered yet, with what waits for that. */
const sent = new Map<Model, (() => void)[]>();

export const isOnTheWay = (record: Model): boolean => sent.has(record);

export function noteOnTheWay(records: readonly Model[]): void {
  for (const record of records) {
    sent.set(record, []);
  }
}

export function noteAnswered(records: readonly Model[]): void {
  const calls = records.flatMap((record) => sent.get(record) ?? []);
  for (const record of records) {
    sent.delete(record);
  }
  for (const call of calls) {
    tell(call);
  }
}

/** Calls back at once when nobody is saving the record, else after the answer. */
export function onceAnswered(record: Model, call: () => void): void {
  const calls = sent.get(record);
  if (calls) {
    calls.push(call);
  } else {
    call();
  }
}
