import { ComponentManager } from '../../component/ComponentManager';
import { findModalAbove } from '../../component/ZIndexManager';
import { define } from '../../core/class/define';
import { MixedCollection } from '../../core/collection/MixedCollection';
import { destroy } from '../../core/lang';
import { defer } from '../../core/timers';
import type { Model } from '../../data/model/Model';
import { getActiveElement } from '../../dom/elementTabOrder';
import { DovaEvent } from '../../event/DovaEvent';
import type { LateEntry } from '../../form/field/LateEntry';
import type { RowModel } from '../../selection/RowModel';
import { CellContext } from '../CellContext';
import type { Column } from '../column/Column';
import type { TablePanel } from '../panel/TablePanel';
import type { TableView } from '../view/TableView';
import { CellEditor } from './CellEditor';
import { getOriginal, keepDrafts, takeBackDrafts } from './drafts';
import { Editing, type EditingContext, type EditingOptions } from './Editing';
import { getLaterEntries, isNewest, noteEntry } from './newestEntries';

export interface CellEditingOptions extends EditingOptions {}

/** Edits one cell at a time, in its place. */
export class CellEditing extends Editing {
  static {
    define(this, 'Dova.grid.plugin.CellEditing', { alias: 'plugin.cellediting' });
  }

  /** The editors made so far, by their `editorId`. */
  declare editors: MixedCollection;
  declare activeEditor?: CellEditor | null;
  declare activeRecord?: Model | null;
  declare activeColumn?: Column | null;
  /** While listeners hear of a choice in a cell that people have left. The edit that they mean to end is over already. */
  declare private isTelling?: boolean;

  constructor(options?: Partial<CellEditingOptions>) {
    super(options);
  }

  override init(grid: TablePanel): void {
    this.editors = new MixedCollection();
    grid.registerActionable(this);
    super.init(grid);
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

  getActiveColumn(): Column | null | undefined {
    return this.activeColumn;
  }

  setActiveColumn(column: Column | null): void {
    this.activeColumn = column;
  }

  setEditingContext(context: EditingContext): void {
    this.context = context;
  }

  getCell(record: Model, column: Column): HTMLElement | null {
    return this.grid.getView().getCell(record, column);
  }

  // ---- Starting

  override startEdit(record: any, column?: Column | number | null): unknown {
    if (this.deferStart(record, column)) {
      return false;
    }
    const view = (column as Column | undefined)?.getView?.() ?? this.view;
    return this.startEditByPosition(new CellContext(view).setPosition(record, column));
  }

  startEditByPosition(given: any): unknown {
    if (this.isTelling) {
      return false;
    }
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

  isCellEditable(record: any, column: Column | number): boolean {
    const context = this.getEditingContext(record, column);
    return !!context?.column.getEditor?.(context.record);
  }

  activateCell(position: CellContext, skipBeforeCheck?: boolean | null, doFocus?: boolean): unknown {
    let context = this.getEditingContext(position.record, position.column);
    if (!context?.column.getEditor?.(context.record)) {
      return undefined;
    }
    const { activeEditor } = this;
    const { dom } = context.view.el;
    const modal = findModalAbove(dom);
    // Whoever is asked something has to answer first.
    const isAsked = () => findModalAbove(dom) !== modal;
    if (activeEditor?.editing) {
      if (this.isEditing(context)) {
        return true;
      }
      activeEditor.completeEdit();
      if (this.destroyed) {
        return undefined;
      }
      if (this.editing || isAsked() || !this.refreshContext(context)) {
        // A listener is against its value, has started another edit, or asks something; or the row has gone.
        return this.isEditing(context) || null;
      }
      position.setPosition(context);
    }
    if (!skipBeforeCheck) {
      const { generation } = context;
      if (!this.mayEdit(context) || this.destroyed) {
        return isAsked() ? null : undefined;
      }
      if (context.generation === generation && !this.refreshContext(context)) {
        return null;
      }
    }
    this.selectRow(context);
    if (this.destroyed || this.editing || isAsked()) {
      // A listener has started another edit, or asks something.
      return this.isEditing(context) || null;
    }
    const editor = this.getEditor(context.record as Model, context.column);
    if (editor && context.getCell(true) !== context.cell) {
      // The cell's row has been drawn anew.
      context = this.getEditingContext(context.record, context.column);
      if (context) {
        position.setPosition(context);
      }
    }
    if (!editor || !context) {
      return undefined;
    }
    const { cell, field, originalValue, record } = context;
    const value = (record as Model).getGiven(field);
    if (!record.isEqual(value, originalValue)) {
      context.value = context.originalValue = value;
    }
    if (editor.rendered) {
      editor.moveTo(cell);
    } else {
      editor.render(cell);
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

  /** What is done to the selected row is meant for the one that people type in. */
  private selectRow(context: EditingContext): void {
    const model = context.grid.getSelectionModel() as RowModel;
    // Where people tick each row by itself, or draw areas, the selection is their own.
    const isOwn = model.selectionMode === 'SIMPLE' || model.isSpreadsheetModel;
    if (!this.isClicked && !isOwn && !model.isSelected(context.record)) {
      model.selectByPosition(context);
    }
  }

  activateRow(_row: HTMLElement): void {}

  // ---- Ending

  override initCancelTriggers(): void {
    this.mon(this.view, { groupcollapse: this.endHidden, afteritemcollapse: this.endHidden, scope: this });
  }

  /** Whoever closes the group or the node of a row has done with it. */
  private endHidden(): void {
    const { context, grid } = this;
    if (this.editing && context && !this.findCell(context)) {
      this.leave(() => grid.ownerGrid.setActionableMode(false));
    }
  }

  override completeEdit(remainVisible?: boolean): unknown {
    if (this.isTelling) {
      return undefined;
    }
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
      if (!this.isTelling) {
        this.activeEditor?.cancelEdit();
        this.returnToCells();
      }
      return;
    }
    const { context } = editor;
    context.value = editor.editedValue ?? editor.getValue();
    this.forget(context);
    takeBackDrafts(context);
    this.fireEvent('canceledit', this, context);
  }

  /**
   * A server has told what was typed in a cell that people have left since. If that stands for nothing, the cell opens
   * again with the text, as soon as nobody is typing in another one.
   */
  takeAnswer(context: EditingContext, entry: LateEntry, value: unknown): void {
    const { record } = entry;
    if (this.destroyed || context.view.destroyed || !this.refreshContext(context)) {
      if (record) {
        context.record.set(context.field, value);
      }
      return;
    }
    if (record) {
      const before = context.record.get(context.field);
      Object.assign(context, { value, originalValue: before });
      if (this.validateEdit(context)) {
        this.tellChoice(context, record);
        this.onEditComplete({ context }, value, before);
      }
    } else if (this.editing || !this.grid.ownerGrid.containsFocus) {
      defer(() => isNewest(context) && this.takeAnswer(context, entry, value), 300);
    } else if (this.startEdit(context.record, context.column)) {
      this.activeEditor?.field.takeBack?.(entry);
    }
  }

  /**
   * Listeners of the field bring along what belongs to a new choice, such as a price, as long as people are in the row.
   * What these have entered there since stays.
   */
  private tellChoice(context: EditingContext, choice: Model): void {
    const { grid, record } = context;
    const field = this.editors.findBy((editor: CellEditor) => editor.context === context)?.field;
    const place = this.editing ? this.context : grid.getNavigationModel().getLastFocused();
    const isLeft = this.context?.record !== record || (!!place && place.record !== record);
    if (!field || field.multiSelect || isLeft || record.isEqual(context.value, context.originalValue)) {
      return;
    }
    const entered = getLaterEntries(context);
    this.isTelling = true;
    try {
      field.choose(choice);
      record.set(entered, { convert: false });
    } finally {
      this.isTelling = false;
    }
  }

  onEditComplete({ context }: { context: EditingContext }, value: unknown, startValue: unknown): void {
    const { view } = context;
    const record = context.record as Model;
    const hasFocus = getActiveElement() === context.getCell(true);
    context.value = value;
    // A row that its new value takes away leaves the focus to the next one, also if a listener has the last word.
    view.changeRows(
      () => {
        if (context.drafts || !record.isEqual(value, startValue)) {
          noteEntry(context);
          keepDrafts(context, () => record.set(context.field, value));
          context.rowIdx = view.dataSource?.indexOf(record);
        }
        if (!this.destroyed) {
          this.forget(context);
          this.fireEdit(context);
        }
      },
      hasFocus ? undefined : [],
    );
  }

  /** An edit is over, unless another one has begun since. */
  private forget(context: EditingContext): void {
    if (context === this.context) {
      this.activeEditor = this.activeRecord = this.activeColumn = null;
      this.editing = false;
    }
  }

  // ---- While rows are drawn anew

  /** Ends an edit that the focus couldn't end by leaving it: that of a row out of sight. */
  deactivate(): void {
    if (this.activeEditor?.isAway) {
      this.activeEditor.endEdit();
    }
  }

  /** The editor leaves the rows, and takes the focus along. */
  suspend(): void {
    if (this.activeEditor?.editing) {
      this.activeEditor.leaveCell();
    }
  }

  resume(_position: CellContext): void {}

  /** The rows have changed: the editor goes where its record is now. */
  followRow(): void {
    const { activeEditor: editor, context } = this;
    // In the half of a locked panel that is still hidden nothing can have the focus.
    if (!editor?.editing || !context || context.column.getView()?.el?.isVisible(true) === false) {
      return;
    }
    const { view } = context;
    if (this.findCell(context)) {
      this.activeRecord = context.record;
      editor.takeValue(getOriginal(context, context.field));
      editor.followCell();
      if (editor.el.contains(getActiveElement())) {
        this.takeFocusAlong(context, view);
      }
    } else {
      // Only people end an edit.
      editor.leaveCell();
    }
  }

  /** Finds out where the cell is now. False when its record or its column isn't shown any more. */
  private findCell(context: EditingContext): boolean {
    return this.refreshContext(context) && (context.colIdx as number) >= 0;
  }

  /** The focus has come along with the editor, perhaps to the other half of a locked panel. */
  private takeFocusAlong(context: EditingContext, former: TableView): void {
    context.view.moveAction(context.clone());
    if (context.view !== former) {
      // For the field nothing has changed, but for the components around it.
      const target = getActiveElement();
      const event = new DovaEvent({ type: 'focusin', target });
      ComponentManager.onGlobalFocus({ event, fromElement: target, toElement: target });
    }
  }

  // ---- Editors

  getEditor(record: Model, column: Column): CellEditor | false {
    const { editors, grid } = this;
    const field = column.getEditor?.(record);
    if (!field) {
      return false;
    }
    // A column can have different fields for different records.
    let editor: CellEditor | null = editors.findBy((each) => each === field || each.field === field);
    if (!editor) {
      const itemId: string = column.getItemId();
      editor = field.isCellEditor
        ? (field as CellEditor)
        : new CellEditor({ floating: true, field, ...field.editorCfg });
      editor.editorId ??= editors.containsKey(itemId) ? editor.getId() : itemId;
      editor.field.excludeForm = true;
      if (editor.column !== column) {
        editor.column = column;
        this.mon(column, 'beforedestroy', this.onColumnDestroy, this);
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

  /** The field of a column goes with it, and the next column may have the same item id. */
  private onColumnDestroy(column: Column): void {
    if (column === this.activeColumn) {
      this.cancelEdit();
    }
    for (const editor of this.editors.getRange()) {
      if (editor.column === column) {
        this.editors.remove(editor);
        editor.destroy();
      }
    }
  }

  /** What is being typed is kept, and the edit goes on in the new field. */
  override setColumnField(column: Column, field: any): void {
    const record = column === this.activeColumn ? this.activeRecord : null;
    if (record) {
      this.completeEdit();
      this.cancelEdit();
    }
    const editor = this.editors.removeAtKey(column.getItemId());
    destroy(editor || null, column.field);
    super.setColumnField(column, field);
    if (record) {
      this.startEdit(record, column);
    }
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
