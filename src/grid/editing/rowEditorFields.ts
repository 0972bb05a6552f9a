import type { Container } from '../../container/Container';
import { isNumber, resumeLayouts, suspendLayouts, tell } from '../../core/lang';
import { htmlEncode } from '../../core/StringUtil';
import type { Model } from '../../data/model/Model';
import { getActiveElement } from '../../dom/elementTabOrder';
import type { Column } from '../column/Column';
import type { HeaderContainer } from '../header/HeaderContainer';
import type { ColumnField } from './columnFields';
import type { RowEditor } from './RowEditor';

/** A field in the row, which may be one that only shows the cell. */
interface RowField extends ColumnField {
  /** What its margins take of the column's width. */
  _marginWidth: number;
  setInputWidth?(width: number): void;
}

interface State {
  /** What is to have the focus again as soon as its field has been laid out in the other half of a locked grid. */
  movedElement?: HTMLElement | null;
}

export type RowEditorFields = typeof rowEditorFields & State;

const firstCls = 'w-grid-row-editor-first';
const actionCls = 'w-form-action-col-field';

/** The fields of a row editor: one for each column, in the order and with the widths of the columns. */
export const rowEditorFields = {
  /** One for each half. */
  getHeaders(this: RowEditor): HeaderContainer[] {
    return this.grid.getHalves().map(({ headerCt }) => headerCt);
  },

  /** Each container with the leaf columns whose fields it holds. */
  getSides(this: RowEditor): [container: Container, columns: Column[]][] {
    const containers = [this.lockedColumnContainer, this.normalColumnContainer];
    return this.getHeaders().map((headerCt, index) => [containers[index]!, headerCt.getGridColumns()]);
  },

  getFields(this: RowEditor): RowField[] {
    return this.getSides().flatMap(([container]) => container.items.getRange());
  },

  /** The field at an index, or that of a column. */
  getEditor(this: RowEditor, given: Column | number): RowField | null {
    const fields = this.getFields();
    return (isNumber(given) ? fields[given] : fields.find(({ column }) => column === given)) ?? null;
  },

  /** What shows the cell of a column that can't be edited. It is no field of the form. */
  getDefaultFieldCfg(this: RowEditor): Record<string, any> {
    return { wtype: 'displayfield', skipLabelForAttribute: true, getModelData: () => null };
  },

  // ---- Columns that come, go and change

  /** Gives each column its field, and brings the fields into the columns' order. What is being typed stays. */
  syncFields(this: RowEditor): void {
    const former = new Set(this.getFields());
    const active = getActiveElement();
    const holdsFocus = !!this.el?.contains(active);
    suspendLayouts();
    try {
      for (const [container, columns] of this.getSides()) {
        const fields = columns.flatMap((column) => this.getColumnField(column) ?? []);
        for (const field of container.items.getRange()) {
          if (!fields.includes(field)) {
            container.remove(field, false);
          }
        }
        fields.forEach((field, index) => {
          if (container.items.contains(field)) {
            container.moveBefore(field, container.items.getAt(index));
          } else {
            container.insert(index, field);
          }
          if (!former.has(field)) {
            this.onFieldInsert(field);
          }
        });
      }
    } finally {
      resumeLayouts(true);
    }
    if (holdsFocus) {
      this.movedElement = active;
      this.focusMovedElement();
    }
  },

  focusMovedElement(this: RowEditor): void {
    const { movedElement } = this;
    movedElement?.focus({ preventScroll: true });
    if (movedElement === getActiveElement()) {
      this.movedElement = null;
    }
  },

  /** Columns that are new, or have gone to the other half of a locked grid, have their width and place by now. */
  onHeaderLayout(this: RowEditor): void {
    this.onGridResize();
    this.syncColumns();
  },

  getColumnField(this: RowEditor, column: Column): RowField | null {
    const field = column.getEditor?.(null, this.getDefaultFieldCfg());
    if (field && column.isWType('actioncolumn') && !field.fieldCls.includes(actionCls)) {
      field.fieldCls += ` ${actionCls}`;
    }
    return field;
  },

  onFieldInsert(this: RowEditor, field: RowField): void {
    if ('isRowNumberer' in field.column) {
      field.addCls('w-grid-cell-row-numberer');
    }
    this.mun(field, 'focusenter', this.onFieldFocus, this);
    this.mon(field, 'focusenter', this.onFieldFocus, this);
    if (this.context) {
      this.showValue(field, this.context.record as Model);
    }
  },

  insertColumnEditor(this: RowEditor, _columns?: Column): void {
    this.syncFields();
    this.syncColumns();
  },

  destroyColumnEditor(this: RowEditor, column: Column): void {
    if (column.hasEditor?.()) {
      column.field.destroy();
      column.field = null;
    }
  },

  onColumnAdd(this: RowEditor, column: Column): void {
    this.insertColumnEditor(column);
  },

  onColumnMove(this: RowEditor, column: Column, _from?: number, _to?: number): void {
    this.insertColumnEditor(column);
  },

  onColumnResize(this: RowEditor, _column: Column, _width?: number): void {
    this.syncColumns();
  },

  onColumnHide(this: RowEditor, _column: Column): void {
    this.syncColumns();
  },

  onColumnShow(this: RowEditor, _column: Column): void {
    this.syncColumns();
  },

  /** Follows the columns while somebody sees it. Each start of an edit does the same. */
  syncColumns(this: RowEditor): void {
    if (this.context && !this.editingPlugin.reconfiguring) {
      const { activeField } = this;
      const hadFocus = !!activeField?.containsFocus;
      this.syncAllFieldWidths();
      this.syncScrollers();
      this.reposition();
      if (hadFocus && activeField.hidden) {
        this.focusColumnField(activeField.column);
      }
    }
  },

  /** Shows the fields of those columns that can be seen, as wide as these. */
  syncAllFieldWidths(this: RowEditor): void {
    if (!this.view.isVisible(true)) {
      // Columns have no widths there.
      return;
    }
    suspendLayouts();
    try {
      const visible = this.getHeaders().flatMap((headerCt) => headerCt.getVisibleGridColumns());
      for (const field of this.getFields()) {
        const { column } = field;
        const isVisible = visible.includes(column);
        field.setHidden(!isVisible);
        field.toggleCls(firstCls, column === visible[0]);
        if (isVisible && column.rendered) {
          field._marginWidth ??= field.el?.getMargin('lr') ?? 0;
          const width = column.getWidth() - field._marginWidth;
          field.setWidth(width);
          field.setInputWidth?.(width);
        }
      }
    } finally {
      resumeLayouts(true);
    }
  },

  // ---- Values

  withoutEvents(this: RowEditor, work: () => void): void {
    const fields = this.getFields();
    for (const field of fields) {
      field.suspendEvents();
    }
    try {
      work();
    } finally {
      for (const field of fields) {
        field.resumeEvents();
      }
    }
  },

  loadRecord(this: RowEditor, record: Model): void {
    const { form } = this;
    this.withoutEvents(() => {
      form.reset();
      form.loadRecord(record);
    });
    if (form.wasValid === form.hasInvalidField()) {
      // Else the form would take its validity for old news, and not tell of it.
      form.wasValid = undefined;
    }
    const isValid = form.isValid();
    this.toggleUpdateButton(isValid);
    if (this.errorSummary && !isValid) {
      this.showToolTip();
    } else {
      this.hideToolTip();
    }
    this.showCells(record);
  },

  /** Shows the cells of all columns that can't be edited. */
  showCells(this: RowEditor, record: Model): void {
    for (const field of this.getFields()) {
      if (field.isWType('displayfield')) {
        this.renderColumnData(field, record);
      }
    }
  },

  /** Has a field show what the column's cell shows. */
  renderColumnData(this: RowEditor, field: RowField, record: Model, given?: any): void {
    const column = given ?? field.column;
    const { grid } = this;
    const view = column.getView();
    const { store } = view;
    const value = record.get(column.dataIndex);
    const renderer = column.editRenderer || column.renderer;
    const scope = column.usingDefaultRenderer ? (column.scope ?? column) : (column.scope ?? grid);
    const metaData = { tdCls: '', tdAttr: '', style: '', column, record };
    const index = column.getRootHeaderCt().getGridColumns().indexOf(column);
    field.value = value;
    field.setRawValue(
      renderer
        ? tell(renderer, scope, [value, metaData, record, store.indexOf(record), index, store, view])
        : htmlEncode(value),
    );
  },

  showValue(this: RowEditor, field: RowField, record: Model): void {
    if (field.isWType('displayfield')) {
      this.renderColumnData(field, record);
      return;
    }
    field.suspendEvents();
    try {
      field.setValue(record.get(field.dataIndex));
      field.resetOriginalValue();
    } finally {
      field.resumeEvents();
    }
  },

  /** The record has changed meanwhile: fields that nobody has touched follow, or they would write old values back. */
  onItemUpdate(this: RowEditor, record: Model): void {
    if (record === this.context?.record && !this.completing) {
      for (const field of this.getFields()) {
        const value = record.get(field.dataIndex);
        if (field.hasOpenEntry?.()) {
          field.takeNews(value);
        } else if (!field.isDirty() && !record.isEqual(field.getValue(), value)) {
          this.showValue(field, record);
        }
      }
    }
  },
};
