import { isDate } from '../../core/lang';
import { DateUtil } from '../../core/text/DateUtil';
import { readNumber } from '../../core/text/readNumber';
import { typeOf } from '../../data/field/Types';
import type { Model } from '../../data/model/Model';
import { BooleanColumn } from '../column/BooleanColumn';
import { CheckColumn } from '../column/CheckColumn';
import type { Column } from '../column/Column';
import { DateColumn } from '../column/DateColumn';
import { NumberColumn } from '../column/NumberColumn';
import { findField } from '../selection/fillCells';
import { textOf } from './cellContents';

/** What the cells of a column hold: by the type of its field, else by the type of the column. */
export type CellKind = 'number' | 'date' | 'boolean' | 'string' | 'any' | 'none';

/** What a date format says of the time, with the signs in front, and letters that stand for themselves. */
const timeParts = /\\.|[^a-zA-Z\\]*[aAgGhHisu]/g;

/** Formats that begin with day and month as numbers, in either order. */
const dayAndMonth = /^([dj]\W+[mn]|[mn]\W+[dj])/;

const kindsByType: Record<string, CellKind> = {
  int: 'number',
  float: 'number',
  date: 'date',
  bool: 'boolean',
  string: 'string',
};

export function kindOf(column: Column, record: Model): CellKind {
  const { dataIndex } = column;
  if (!dataIndex) {
    return 'none';
  }
  const type = typeOf(record.getField(dataIndex)?.type ?? 'auto').type;
  if (type !== 'auto') {
    return kindsByType[type] ?? 'any';
  }
  if (column instanceof DateColumn) {
    return 'date';
  }
  if (column instanceof BooleanColumn || column instanceof CheckColumn) {
    return 'boolean';
  }
  return column instanceof NumberColumn ? 'number' : 'any';
}

/** Whether a value can go as it is from cells of one kind to those of another. */
export const goesWith = (value: unknown, from: CellKind, to: CellKind): boolean =>
  from === to || (to === 'any' && from !== 'none' && !isDate(value));

/**
 * The value that a text stands for in a column: written as its cells are, or with `raw` as values are in records. A name
 * of a list stands for its value, as it does when people type it. Undefined when the column can't have such a value.
 */
export function readText(text: string, column: Column, record: Model, raw: boolean): unknown {
  const list = raw ? null : findList(column, record);
  const choice = list?.findRecordByTyping(text);
  if (choice) {
    return list.toValue(choice);
  }
  if (text && list && !list.editable && !list.findRecordByValue(text) && !list.isAwaited(text)) {
    return undefined;
  }
  const kind = kindOf(column, record);
  if (kind === 'string' || kind === 'any') {
    return text;
  }
  const trimmed = text.trim();
  if (!trimmed) {
    return null;
  }
  if (kind === 'number') {
    return readAmount(trimmed, column, record, raw);
  }
  return kind === 'date' ? readDate(trimmed, column, record) : readBoolean(trimmed, column);
}

/** The field of a column in which people choose one of several values. */
function findList(column: Column, record: Model): any {
  const field = findField(column, record);
  return field?.findRecordByTyping && !field.multiSelect && !field.parseDate ? field : null;
}

function readAmount(text: string, column: Column, record: Model, raw: boolean): number | undefined {
  if (raw || !column.renderer) {
    // Here 1234.5 is shown as "1234.5" in all languages.
    const number = Number(text);
    const value = record.getField(column.dataIndex as string)?.convert?.(number, record) ?? number;
    if (String(value) === text) {
      return number;
    }
  }
  const read = readNumber(text);
  return read && !read.unit ? Number(read.numeral) : undefined;
}

function readDate(text: string, column: Column, record: Model): Date | undefined {
  const format =
    column instanceof DateColumn
      ? column.format
      : record.getField(column.dataIndex as string)?.getDateFormat() || DateUtil.defaultFormat;
  const dayFormat = format.replace(timeParts, (part) => (part.startsWith('\\') ? part : '')).trim();
  for (const each of [format, dayFormat, 'C']) {
    const date = DateUtil.parse(text, each, true);
    if (date) {
      return date;
    }
  }
  const typed = findField(column, record)?.parseDate?.(text);
  const isOrdered = column instanceof DateColumn && dayAndMonth.test(format);
  const shown = isOrdered ? DateUtil.parse(firstParts(text), firstParts(format), true) : null;
  // As people may type it there, unless the column has day and month the other way round.
  return isDate(typed) && (!shown || shown.getDate() === typed.getDate()) ? typed : undefined;
}

/** What a date or its format begins with, whatever stands between the parts: "04/03", "d/m". */
const firstParts = (text: string): string => text.split(/\W+/, 2).join('/');

function readBoolean(text: string, column: Column): boolean | null | undefined {
  const { trueText, falseText, undefinedText } =
    column instanceof BooleanColumn ? column : BooleanColumn.prototype;
  const shown = text.toLowerCase();
  const isShown = (markup: string) => textOf(markup).trim().toLowerCase() === shown;
  if (isShown(trueText) || shown === 'true' || shown === '1') {
    return true;
  }
  if (isShown(falseText) || shown === 'false' || shown === '0') {
    return false;
  }
  return isShown(undefinedText) ? null : undefined;
}
