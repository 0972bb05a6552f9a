import { tell } from '../../core/lang';
import type { Model } from '../model/Model';

/** Records for which something has been entered whose value a server still has to tell, with what waits for that. */
const open = new Map<Model, { count: number; calls: (() => void)[]; isSaveDue?: boolean }>();

/** Has the next save of the record wait for `endEntry`. */
export function awaitEntry(record: Model): void {
  const entry = open.get(record) ?? { count: 0, calls: [] };
  open.set(record, entry);
  entry.count++;
}

/** The value is known, or will never be. */
export function endEntry(record: Model): void {
  const entry = open.get(record);
  if (entry && !--entry.count) {
    open.delete(record);
    for (const call of entry.calls) {
      tell(call);
    }
  }
}

/** Somebody has asked for a save of the record, which is to contain what has been entered. */
export function noteSaveDue(record: Model): void {
  const entry = open.get(record);
  if (entry) {
    entry.isSaveDue = true;
  }
}

export const isSaveDue = (record: Model): boolean => !!open.get(record)?.isSaveDue;

export const getAwaitedRecords = (): Model[] => [...open.keys()];

/** The first of the records that waits for an entry: the function is called once that has come. */
export function waitForEntry(records: readonly Model[], call: () => void): boolean {
  const entry = records.map((record) => open.get(record)).find(Boolean);
  entry?.calls.push(call);
  return !!entry;
}
