import { isArray } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import { CheckColumn } from '../column/CheckColumn';
import type { Column } from '../column/Column';
import type { TablePanel } from '../panel/TablePanel';

/**
 * Whether a cell may take a value. Where a grid has an editing plug-in, only what people could enter there; else
 * anything.
 */
export function mayTake(value: unknown, column: Column, record: Model): boolean {
  const view = column.getView();
  const plugin = view?.grid.editingPlugin ?? view?.ownerGrid.editingPlugin;
  if (!plugin) {
    return true;
  }
  if (column instanceof CheckColumn) {
    return !column.disabled;
  }
  const editor = plugin.disabled ? null : column.getEditor?.(record);
  const field = editor?.isCellEditor ? editor.field : editor;
  return (
    !!field &&
    !field.readOnly &&
    !field.disabled &&
    isChoice(field, value) &&
    !field.getErrors(value).length &&
    plugin.mayEdit(plugin.makeContext(record, column))
  );
}

/** Whether a list of choices has the value, if nothing else may be entered. It may still be on its way. */
const isChoice = (field: any, given: unknown): boolean =>
  !field.forceSelection ||
  (isArray(given) ? given : [given]).every(
    (value) => value == null || value === '' || field.findRecordByValue(value) || field.isAwaited(value),
  );

/**
 * Writes into cells what `valueAt` answers for them, as far as they may take it. Undefined leaves a cell as it is, and a
 * record keeps its id: two with the same one would be one.
 */
export function fillCells(
  grid: TablePanel,
  records: readonly Model[],
  columns: readonly Column[],
  valueAt: (row: number, column: number) => unknown,
): void {
  // Rows may move as soon as the first one is changed.
  const changes = records.map((record, row) => {
    const values: Record<string, unknown> = {};
    columns.forEach((column, index) => {
      const { dataIndex } = column;
      const value = dataIndex && dataIndex !== record.idProperty ? valueAt(row, index) : undefined;
      if (value !== undefined && mayTake(value, column, record)) {
        values[dataIndex as string] = value;
      }
    });
    return values;
  });
  grid.getStore().batch(() => {
    records.forEach((record, row) => {
      record.set(changes[row] as object);
    });
  });
}
