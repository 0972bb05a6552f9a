import { isMistyped } from '../../core/spelling';
import type { Model } from '../../data/model/Model';
import type { Column } from '../column/Column';

const checked = new WeakSet<Column>();

const lettersOf = (name: string): string => [...name.toLowerCase()].sort().join('');

/**
 * Warns of columns for a field that looks like another one mistyped. Records may get values that their model doesn't
 * name, also later, so a field that nobody knows is no mistake by itself.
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
    }
  }
}
