/*
 * Follows one holder through tracking, changing and releasing records, and checks that its event
 * comes only when the answer of `isDirty` turns.
 */
import { expect, test } from 'vitest';
import { define } from '../../src/core';
import { Model } from '../../src/data';

test('an object knows whether any of its records has changes', () => {
  const Holder: any = define(null, { extend: 'Dova.Evented', mixins: ['Dova.mixin.Dirty'] });
  const holder = new Holder();
  const told: boolean[] = [];
  holder.on('dirtychange', (_holder: unknown, dirty: boolean) => told.push(dirty));
  const records = [new Model({ id: 1 }), new Model({ id: 2 })];
  for (const record of records) {
    holder.trackRecordState(record, true);
  }
  for (const record of records) {
    // Both records change, yet `told` gets a single true: the second finds the holder dirty
    // already.
    record.set('name', 'x');
    holder.trackRecordState(record);
  }
  expect([holder.isDirty(), told]).toEqual([true, [true]]);
  holder.untrackRecordState(records[0]);
  records[1]?.reject();
  holder.trackRecordState(records[1]);
  expect([holder.isDirty(), told]).toEqual([false, [true, false]]);
  // A model without data counts as changed at once, so tracking and clearing add two events to the
  // former two.
  holder.trackRecordState(new Model(), true);
  holder.clearRecordStates();
  expect([holder.isDirty(), told.length]).toEqual([false, 4]);
});
