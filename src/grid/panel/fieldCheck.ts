import { isMistyped } from '../../core/spelling';
import type { Model } from '../../data/model/Model';
import type { Column } from '../column/Column';

const checked = new WeakSet<Column>();

const lettersOf = (name: string): string => [...name.toLowerCase()].sort().join('');

/** Whether a server gets the values of named fields alone. */
function isSavedByFields(record: Model): boolean {
  const proxy = record.findStore()?.getProxy();
  return !!proxy && 'getUrl' in proxy && !record.getFields().every(({ name }) => record.isGivenField(name));
}

/**
 * Warns of columns for a field that looks like another one mistyped. Records may get values that their model doesn't
 * name, also later, so a field that nobody knows is no mistake by itself, unless people are to change it.
 */
export function checkFields(columns: readonly Column[], record: Model | undefined): void {
  for (const column of record ? columns : []) {
    const { dataIndex } = column;
    if (!dataIndex || checked.has(column)) {
      continue;
    }
    checked.add(column);
    const { data } = record as Model;
    const names = (record as Model).getFields().map(({ name }) => name);
    const meant =
      dataIndex in data || names.includes(dataIndex)
        ? undefined
        : names.find((name) => isMistyped(dataIndex, name) || lettersOf(dataIndex) === lettersOf(name));
    if (meant) {
      console.warn(
        `The column "${column.text}" shows "${dataIndex}", which its records haven't. Is "${meant}" what you mean?`,
      );
    } else if (!names.includes(dataIndex) && isSavedByFields(record as Model) && column.editor) {
      console.warn(
        `The column "${column.text}" changes "${dataIndex}", which is saved only where a row came with it: name it in the "fields" of the store`,
      );
    }
  }
}
