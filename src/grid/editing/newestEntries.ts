import type { Model, Values } from '../../data/model/Model';
import type { EditingContext } from './Editing';

/** The last edit in which something was entered, by record and field. */
const entries = new WeakMap<Model, Map<string, EditingContext>>();

export function noteEntry(context: EditingContext): void {
  const { record, field } = context;
  const own = entries.get(record) ?? new Map();
  own.delete(field);
  entries.set(record, own.set(field, context));
}

/** What people have entered in other fields of the row after this edit. */
export function getLaterEntries({ record, field }: EditingContext): Values {
  const names = [...(entries.get(record)?.keys() ?? [])];
  return Object.fromEntries(names.slice(names.indexOf(field) + 1).map((name) => [name, record.get(name)]));
}

/** Whether nothing else has been entered into the cell since: answers of servers come in any order. */
export const isNewest = (context: EditingContext): boolean =>
  entries.get(context.record)?.get(context.field) === context;
