import { define } from '../../core/class/define';
import { MixedCollection } from '../../core/collection/MixedCollection';
import { destroy } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import { getActiveElement } from '../../dom/elementTabOrder';
import { CellContext } from '../CellContext';
import { CellEditor } from '../CellEditor';
import { Editing, type EditingContext, type EditingOptions } from './Editing';

export interface CellEditingOptions extends EditingOptions {}

/** What somebody was typing when the rows were drawn anew. */
interface Typed {
  editor: CellEditor;
  record: Model;
  startValue: unknown;
  value: unknown;
  text?: string;
  selection: [number | null, number | null];
}

/** Edits one cell at a time, in its place. */
export class CellEditing extends Editing {
  static {
    define(this, 'Dova.grid.plugin.CellEditing', { alias: 'plugin.cellediting' });
  }

  /** The editors made so far, by their `editorId`. */
  declare editors: any;
  declare activeEditor?: CellEditor | null;
  declare activeRecord?: Model | null;
  declare activeColumn?: any;
  declare suspendedEditor?: CellEditor | null;
  declare private typed?: Typed | null;

  constructor(options?: Partial<CellEditingOptions>) {
    super(options);
  }

  override init(grid: any): void {
    this.editors = new MixedCollection();
    grid.registerActionable(this);
    super.init(grid);
    this.mon(grid.view, 'itemupdate', this.onItemUpdate, this);
  }

  override initCancelTriggers(): void {
    // Columns also change when the page gets another size: nobody wants to lose by that what he is typing.
    this.mon(this.grid, { columnresize: this.realignEditor, columnmove: this.realignEditor, scope: this });
  }

  private realignEditor(): void {
    const { activeEditor } = this;
    if (activeEditor?.editing && activeEditor.boundEl?.dom.isConnected) {
      activeEditor.realign(true);
    }
  }

  override onBeforeReconfigure(grid?: any, store?: any, columns?: any[]): void {
    if (columns) {
      // While their columns are still there.
      this.destroyEditors();
    } else if (store !== grid.store) {
      // Another store may have other records by the same ids.
      this.completeEdit();
      this.cancelEdit();
    }
    super.onBeforeReconfigure();
  }

  getActiveEditor(): CellEditor | null | undefined {
    return this.activeEditor;
  }

  setActiveEditor(editor: CellEditor | null): void {
    this.activeEditor = editor;
  }

  getActiveRecord(): Model | null | undefined {
    return this.activeRecord;
  }

  setActiveRecord(record: Model | null): void {
    this.activeRecord = record;
  }

  getActiveColumn(): any {
    return this.activeColumn;
  }

  setActiveColumn(column: any): void {
    this.activeColumn = column;
  }

  setEditingContext(context: EditingContext): void {
    this.context = context;
  }

  getCell(record: Model, column: any): any {
    return this.grid.getView().getCell(record, column);
  }

  // ---- Starting

  override startEdit(record: any, column: any): unknown {
    if (this.deferStart(record, column)) {
      return false;
    }
    const view = column?.getView?.() ?? this.view;
    return this.startEditByPosition(new CellContext(view).setPosition(record, column));
  }

  startEditByPosition(given: any): unknown {
    const { grid } = this;
    const manager = grid.getColumnManager();
    const position = given.isCellContext
      ? given.clone()
      : new CellContext(this.view).setPosition(given.row, manager.getHeaderAtIndex(given.column));
    const column = manager.getVisibleHeaderClosestToIndex(manager.getHeaderIndex(position.column));
    if (!column || !position.record) {
      return false;
    }
    position.setColumn(column);
    return !!grid.ownerGrid.setActionableMode(true, position) || this.isEditing(position);
  }

  private isEditing({ record, column }: CellContext): boolean {
    return !!this.activeEditor?.editing && this.activeRecord === record && this.activeColumn === column;
  }

  isCellEditable(record: any, column: any): boolean {
    const context = this.getEditingContext(record, column);
    return !!context?.column.getEditor?.(context.record);
  }

  activateCell(position: CellContext, skipBeforeCheck?: boolean | null, doFocus?: boolean): unknown {
    let context = this.getEditingContext(position.record, position.column);
    if (!context?.column.getEditor?.(context.record)) {
      return undefined;
    }
    const { activeEditor } = this;
    if (activeEditor?.editing) {
      if (this.isEditing(context)) {
        return true;
      }
      const { generation, view } = context;
      view.actionPosition = null;
      activeEditor.completeEdit();
      if (this.destroyed) {
        return undefined;
      }
      if (this.editing) {
        // Somebody is against its value, or has started another edit.
        return this.isEditing(context) || null;
      }
      if (context.generation === generation) {
        context.refresh();
      }
    }
    if (!skipBeforeCheck) {
      const { generation } = context;
      if (!this.mayEdit(context) || this.destroyed) {
        return undefined;
      }
      if (context.generation === generation) {
        context.refresh();
      }
    }
    const editor = this.getEditor(context.record as Model, context.column);
    if (editor && context.getCell(true) !== context.cell) {
      // Its row has been drawn anew.
      context = this.getEditingContext(context.record, context.column);
      if (context) {
        position.setPosition(context);
      }
    }
    if (!editor || !context) {
      return undefined;
    }
    const { cell, field, originalValue, record } = context;
    const value = (record as Model).get(field);
    if (value !== originalValue) {
      context.value = context.originalValue = value;
    }
    if (!editor.rendered) {
      editor.render(cell);
    } else if (editor.el.dom.parentNode !== cell) {
      cell.appendChild(editor.el.dom);
      editor.container = context.getCell();
    }
    this.context = context;
    editor.startEdit(cell, context.value, doFocus ?? false);
    if (!editor.editing) {
      return undefined;
    }
    this.activeEditor = editor;
    this.activeRecord = record;
    this.activeColumn = context.column;
    this.editing = true;
    return true;
  }

  activateRow(_row: HTMLElement): void {}

  // ---- Ending

  override completeEdit(remainVisible?: boolean): unknown {
    const answer = this.activeEditor?.completeEdit(remainVisible);
    this.returnToCells();
    return answer;
  }

  /** The cell has the focus after an edit that was ended from outside. Keys are to lead on from there. */
  private returnToCells(): void {
    const { context } = this;
    if (!this.destroyed && !this.editing && context && getActiveElement() === context.getCell(true)) {
      context.view.ownerGrid.setActionableMode(false, context);
    }
  }

  /** Cancels the edit; the editor itself calls it with itself. */
  override cancelEdit(editor?: CellEditor): void {
    if (!editor) {
      this.activeEditor?.cancelEdit();
      this.returnToCells();
      return;
    }
    const { context } = editor;
    context.value = editor.editedValue ?? editor.getValue();
    this.forget(context);
    this.fireEvent('canceledit', this, context);
  }

  onEditComplete(_editor: CellEditor, value: unknown, startValue: unknown): void {
    const { context } = _editor;
    const record = context.record as Model;
    context.value = value;
    if (!record.isEqual(value, startValue)) {
      record.set(context.field, value);
      context.rowIdx = context.view.dataSource?.indexOf(record);
    }
    if (!this.destroyed) {
      this.forget(context);
      this.fireEdit(context);
    }
  }

  /** An edit is over, unless another one has begun since. */
  private forget(context: EditingContext): void {
    if (context === this.context) {
      this.activeEditor = this.activeRecord = this.activeColumn = null;
      this.editing = false;
    }
  }

  // ---- While rows are drawn anew

  /** The row of an edit has been scrolled away. What was typed is kept if it is valid. */
  deactivate(): void {
    if (this.view.renderingRows) {
      for (const editor of this.editors.getRange()) {
        if (editor.editing) {
          editor.completeEdit();
        }
        if (editor.editing && !editor.destroyed) {
          editor.cancelEdit();
        }
        if (!editor.destroyed) {
          editor.cacheElement();
        }
      }
    }
  }

  suspend(): void {
    const { activeEditor: editor, activeRecord } = this;
    if (!editor?.editing) {
      return;
    }
    const input = editor.field.inputEl?.dom;
    this.suspendedEditor = editor;
    this.typed = {
      editor,
      record: activeRecord as Model,
      startValue: editor.startValue,
      value: editor.getValue(),
      text: input?.value,
      selection: [input?.selectionStart ?? null, input?.selectionEnd ?? null],
    };
    editor.isAwaitingRows = true;
    editor.editing = this.editing = false;
    editor.restoreCell();
    // The view would else take it for a loss of the focus that the field goes.
    editor.context.view.el.dom.focus({ preventScroll: true });
    editor.cacheElement();
  }

  /** Goes on with the edit, and with what was typed unless the record has another value by now. */
  resume(position: CellContext): unknown {
    const { suspendedEditor: editor, typed } = this;
    if (!editor || !typed) {
      return undefined;
    }
    this.suspendedEditor = this.typed = null;
    editor.isAwaitingRows = false;
    if (position.record?.id !== typed.record.id || position.column !== editor.column) {
      // What was meant for another cell mustn't get into this one.
      this.endUnseen(editor, typed);
      return null;
    }
    this.suspendEvents();
    editor.suspendEvents();
    try {
      const isStarted = !!this.activateCell(position, true, true);
      if (isStarted && this.activeEditor === editor) {
        this.retype(typed);
      }
      return isStarted;
    } finally {
      this.resumeEvents();
      editor.resumeEvents();
    }
  }

  /** Ends an edit whose row isn't drawn any more. What was typed is kept while the record is there, in a closed group. */
  private endUnseen(editor: CellEditor, { record, value }: Typed): void {
    const { context } = editor;
    if (context.view.store.contains(record) && editor.column === context.column) {
      editor.editing = this.editing = true;
      if (editor.completeEdit() === false && !editor.destroyed) {
        editor.cancelEdit();
      }
      return;
    }
    context.value = value;
    editor.hide();
    this.forget(context);
    this.fireEvent('canceledit', this, context);
  }

  private retype({ editor, record, startValue, value, text, selection }: Typed): void {
    const { field } = editor;
    if (!record.isEqual(editor.startValue, startValue)) {
      return;
    }
    field.setValue(value);
    const input = field.inputEl?.dom;
    if (input && text !== undefined && !field.isCheckbox) {
      if (input.value !== text) {
        input.value = text;
      }
      if (selection[0] !== null) {
        input.setSelectionRange(...selection);
      }
    }
  }

  /** The cell has been written: its content must stay hidden, and a new value of the edited field counts. */
  private onItemUpdate(record: Model): void {
    const { activeEditor: editor, context } = this;
    if (!editor?.editing || record !== this.activeRecord || !context) {
      return;
    }
    editor.hideContent();
    const value = record.get(context.field);
    if (!record.isEqual(value, editor.startValue)) {
      editor.startValue = context.value = context.originalValue = value;
      editor.setValue(value);
    }
    // The row may have another height now.
    this.realignEditor();
  }

  // ---- Editors

  getEditor(record: Model, column: any): CellEditor | false {
    const { editors, grid } = this;
    const editorId: string = column.getItemId();
    let editor: CellEditor | undefined = editors.get(editorId);
    if (!editor) {
      const field = column.getEditor(record);
      if (!field) {
        return false;
      }
      editor = field.isCellEditor
        ? (field as CellEditor)
        : new CellEditor({ floating: true, editorId, field, ...field.editorCfg });
      editor.field.excludeForm = true;
      if (editor.column !== column) {
        editor.column = column;
        this.mon(column, { removed: this.onColumnRemoved, destroy: this.onColumnDestroy, scope: this });
      }
      editors.add(editor.editorId, editor);
    }
    editor.ownerCmp = grid.ownerGrid;
    if (column.isTreeColumn) {
      editor.isForTree = true;
      editor.addCls('w-tree-cell-editor');
    }
    editor.setGrid(grid);
    editor.editingPlugin = this;
    return editor;
  }

  onColumnRemoved(column: any): void {
    if (column === this.activeColumn) {
      this.cancelEdit();
    }
  }

  /** Its field has gone with it, and the next column may have its item id. */
  private onColumnDestroy(column: any): void {
    for (const editor of this.editors.getRange()) {
      if (editor.column === column) {
        this.editors.removeAtKey(editor.editorId);
        editor.destroy();
      }
    }
  }

  override setColumnField(column: any, field: any): void {
    const editor = this.editors.removeAtKey(column.getItemId());
    destroy(editor || null, column.field);
    super.setColumnField(column, field);
  }

  override beforeGridHeaderDestroy(): void {
    this.destroyEditors();
  }

  /** An edit under way ends with them, unsaved. */
  private destroyEditors(): void {
    const editors = this.editors?.getRange() ?? [];
    if (this.activeEditor?.editing) {
      this.activeEditor.cancelEdit();
    }
    this.activeEditor = null;
    this.editors?.clear();
    destroy(...editors);
  }

  override destroy(): void {
    this.destroyEditors();
    super.destroy();
  }
}
