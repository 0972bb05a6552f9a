import { ComponentManager } from '../../component/ComponentManager';
import { clone, isString } from '../../core/lang';
import { Format } from '../../core/text/Format';
import { parseStyles } from '../../dom/elementStyles';
import type { BaseField } from '../../form/field/BaseField';
import type { Column } from '../column/Column';
import type { Editing } from './Editing';

export type ColumnFields = typeof columnFields;

type Columns = Column | readonly Column[] | undefined;

/** A field that a column's cells are edited in. */
export interface ColumnField extends BaseField {
  column: Column;
  dataIndex: string;
  /** Of text fields. */
  selectOnFocus?: boolean;
}

/** The members that each column got, which are those that it hadn't. */
const accessors = new WeakMap<object, string[]>();

const { htmlDecode, stripTags } = Format;

const leavesOf = (given: Columns): any[] =>
  [given].flat().flatMap((column) => (column?.isGroupHeader ? column.getGridColumns() : (column ?? [])));

/** Takes the field's config out of the column: it makes one field. */
function consumeEditor(column: Column): any {
  const { editor } = column;
  column.editor = null;
  const isWrapped = !!editor?.field && !editor.isComponent;
  if (!isWrapped) {
    return clone(editor);
  }
  const { field, ...editorCfg } = clone(editor);
  if (field.isComponent) {
    field.editorCfg = editorCfg;
    return field;
  }
  return { ...(isString(field) ? { wtype: field } : field), editorCfg };
}

/** Gives a field the alignment of the cells, unless it has its own. */
function alignField(field: any, textAlign: string): void {
  const given = field.fieldStyle;
  const style = isString(given) ? parseStyles(given) : { ...given };
  if (/right|center/.test(textAlign)) {
    if (!style['text-align'] && !style['textAlign']) {
      field.fieldStyle = { ...style, 'text-align': textAlign };
    }
    // Check boxes have no text.
    field.addCls(`w-grid-editor-${textAlign}`);
  }
}

/** The fields that columns are edited in. Each is made when it is needed first. */
export const columnFields = {
  /** Gives columns `getEditor`, `hasEditor` and `setEditor`, unless they have their own. */
  initFieldAccessors(this: Editing, columns: Columns): void {
    for (const column of leavesOf(columns)) {
      const members: Record<string, any> = {
        getEditor: (_record: any, defaultField?: any) => this.getColumnField(column, defaultField),
        hasEditor: () => this.hasColumnField(column),
        setEditor: (field: any) => this.setColumnField(column, field),
      };
      const missing = Object.keys(members).filter((name) => !column[name]);
      for (const name of missing) {
        column[name] = members[name];
      }
      accessors.set(column, [...(accessors.get(column) ?? []), ...missing]);
    }
  },

  removeFieldAccessors(this: Editing, columns: Columns): void {
    for (const column of leavesOf(columns)) {
      for (const name of accessors.get(column) ?? []) {
        delete column[name];
      }
      accessors.delete(column);
      if (column.field?.isComponent) {
        column.field.destroy();
      }
      column.field = column.editor = null;
    }
  },

  /** Leaves columns as they came, for another plug-in. Fields that were given ready-made have gone. */
  releaseColumns(this: Editing, columns: Columns): void {
    this.removeFieldAccessors(columns);
    for (const column of leavesOf(columns)) {
      const { editor, field } = column.initialConfig;
      column.editor = editor?.isComponent ? null : editor;
      column.field = field?.isComponent ? null : field;
    }
  },

  getColumnField(this: Editing, column: Column, defaultField?: any): any {
    if (!column.field?.isFormField) {
      column.field = this.createColumnField(column, defaultField);
    }
    return column.field;
  },

  hasColumnField(this: Editing, column: Column): boolean {
    return !!column.field?.isComponent;
  },

  setColumnField(this: Editing, column: Column, field: any): void {
    column.field = field;
    column.field = this.createColumnField(column);
  },

  createColumnField(this: Editing, column: Column, defaultField?: any): any {
    const { dataIndex } = column;
    const given = column.field || (column.editor && consumeEditor(column)) || defaultField;
    if (!given) {
      return null;
    }
    let field = given;
    if (given.isComponent) {
      field.column = column;
    } else {
      const config = isString(given) ? { wtype: given } : given;
      const ui = config.ui ?? this.defaultFieldUI;
      field = ComponentManager.create(
        { name: dataIndex, column, ...config, ...(ui === 'default' ? {} : { ui }) },
        this.defaultFieldWType,
      );
    }
    field.dataIndex = dataIndex;
    field.isEditorComponent = true;
    if (!field.rendered) {
      if (!field.getFieldLabel?.()) {
        // Readers don't know whose cell it stands in.
        field.ariaLabel ??= htmlDecode(stripTags(column.text ?? ''));
      }
      alignField(field, column.textAlign);
    }
    column.field = field;
    return field;
  },
};
