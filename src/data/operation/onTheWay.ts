import { tell } from '../../core/lang';
import type { Model, Values } from '../model/Model';

/** A record that has been sent to be saved. */
export interface Sent {
  /** The record that gets the answer. */
  record: Model;
  /** The values that it had then. One that is erased by itself has none to send. */
  data?: Values;
}

/** What isn't answered yet, by record, with what waits for that. */
const open = new Map<Model, { sent: Sent; calls: (() => void)[] }>();

export const isOnTheWay = (record: Model): boolean => open.has(record);

/** The value of a field as the server got it, if the record is on the way, else as it is. */
export const getSentValue = (record: Model, name: string): unknown =>
  (open.get(record)?.sent.data ?? record.data)[name];

/** Whether what a field has now has been sent, and isn't answered yet. */
export function isValueOnTheWay(record: Model, name: string): boolean {
  const { data } = open.get(record)?.sent ?? {};
  return !!data && record.isEqual(data[name], record.data[name]);
}

/** Whether a record has other values than these. Where a node stands, for one, is no change that anybody has entered. */
export const differsFrom = (record: Model, values: Values): boolean =>
  Object.keys(record.data).some(
    (name) => record.getField(name)?.persist !== false && !record.isEqual(record.data[name], values[name]),
  );

/** Whether the record isn't what has been sent any more. It may have been changed back, or removed and put back. */
export function isChangedSince(record: Model): boolean {
  const { data } = open.get(record)?.sent ?? {};
  return !!data && differsFrom(record, data);
}

export function noteOnTheWay(list: readonly Sent[]): void {
  for (const sent of list) {
    open.set(sent.record, { sent, calls: [] });
  }
}

export function noteAnswered(list: readonly Sent[]): void {
  const calls = list.flatMap(({ record }) => open.get(record)?.calls ?? []);
  for (const { record } of list) {
    open.delete(record);
  }
  for (const call of calls) {
    tell(call);
  }
}

/** Calls back at once when nobody is saving the record, else after the answer. */
export function onceAnswered(record: Model, call: () => void): void {
  const calls = open.get(record)?.calls;
  if (calls) {
    calls.push(call);
  } else {
    call();
  }
}

/** An answer that is still to come is for another record from now on. */
export function passOnAnswer(from: Model, to: Model): void {
  const entry = open.get(from);
  if (entry) {
    open.delete(from);
    entry.sent.record = to;
    open.set(to, entry);
  }
}
