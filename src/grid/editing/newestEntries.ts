import type { Model } from '../../data/model/Model';
import type { EditingContext } from './Editing';

/** The last edit in which something was entered, by record and field. */
const entries = new WeakMap<Model, Map<string, EditingContext>>();

export function noteEntry(context: EditingContext): void {
  const { record, field } = context;
  entries.set(record, (entries.get(record) ?? new Map()).set(field, context));
}

/** Whether nothing else has been entered into the cell since: answers of servers come in any order. */
export const isNewest = (context: EditingContext): boolean =>
  entries.get(context.record)?.get(context.field) === context;
