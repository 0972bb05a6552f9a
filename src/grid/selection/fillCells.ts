import { isArray, isDate } from '../../core/lang';
import { DateUtil } from '../../core/text/DateUtil';
import type { Model } from '../../data/model/Model';
import { CheckColumn } from '../column/CheckColumn';
import type { Column } from '../column/Column';
import type { TablePanel } from '../panel/TablePanel';

function findPlugin(column: Column): any {
  const view = column.getView();
  return view?.grid.editingPlugin ?? view?.ownerGrid.editingPlugin;
}

/** The field that people edit a cell in, if they can. */
export function findField(column: Column, record: Model): any {
  const plugin = findPlugin(column);
  const editor = !plugin || plugin.disabled ? null : column.getEditor?.(record);
  return editor?.isCellEditor ? editor.field : editor;
}

/**
 * Whether a cell may take a value. Where a grid has an editing plug-in, only what people could enter there; else
 * anything.
 */
export function mayTake(value: unknown, column: Column, record: Model): boolean {
  const plugin = findPlugin(column);
  if (!plugin) {
    return true;
  }
  if (column instanceof CheckColumn) {
    return !column.disabled;
  }
  const field = findField(column, record);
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

/** A day or a time leaves the rest of a date alone, as it does when people enter it. */
function mergeDate(value: unknown, former: unknown, column: Column, record: Model): unknown {
  const field = former ? findField(column, record) : null;
  const date = field?.parseDate?.(value);
  if (!isDate(date)) {
    return value;
  }
  const entered = DateUtil.formatContainsHourInfo(field.format) ? date : DateUtil.clearTime(date, true);
  return field.mergeValue(entered, former, record.getField(column.dataIndex as string)?.type);
}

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
        const name = dataIndex as string;
        // A day and its time may stand in two columns.
        values[name] = mergeDate(value, values[name] ?? record.get(name), column, record);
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
