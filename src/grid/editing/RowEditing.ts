import { ComponentManager } from '../../component/ComponentManager';
import { define } from '../../core/class/define';
import { destroy, isNumber } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import type { DovaEvent } from '../../event/DovaEvent';
import type { CellContext } from '../CellContext';
import type { Column } from '../column/Column';
import type { HeaderContainer } from '../header/HeaderContainer';
import type { TablePanel } from '../panel/TablePanel';
import { getOriginal } from './drafts';
import { Editing, type EditingContext, type EditingOptions } from './Editing';
import { RowEditor, type RowEditorOptions } from './RowEditor';

export interface RowEditingOptions extends EditingOptions {
  /** The clicks that move an open editor to another row, by default those that start an edit. */
  clicksToMoveEditor: number;
  /** Drops what was changed in a row when the edit of another one starts. */
  autoCancel: boolean;
  /** Keeps it instead. */
  autoUpdate: boolean;
  /** Shows a list of all errors beside the row. */
  errorSummary: boolean;
  /** Removes a new record when its edit is cancelled before anything was stored in it. */
  removeUnmodified: boolean;
  /** Name of the form for assistive technology; `{0}` is the number of the row. */
  formAriaLabel: string;
  /** The number of the first row: headers count. */
  formAriaLabelRowBase: number;
  saveBtnText: string;
  cancelBtnText: string;
  errorsText: string;
  dirtyText: string;
}

export interface RowEditing extends Omit<RowEditingOptions, keyof EditingOptions> {}

const editorTexts = ['saveBtnText', 'cancelBtnText', 'errorsText', 'dirtyText'] as const;

/** Edits whole rows, each in a form that lies over it. */
export class RowEditing extends Editing {
  static {
    define(this, 'Dova.grid.plugin.RowEditing', {
      alias: 'plugin.rowediting',
      lockableScope: 'top',
      editStyle: 'row',
      autoCancel: true,
      autoUpdate: false,
      errorSummary: true,
      formAriaLabel: 'Editing row {0}',
      formAriaLabelRowBase: 2,
    });
  }

  declare editor?: RowEditor | null;
  /** The same plug-in of the other half, where each half of a locked grid has its own. */
  declare lockingPartner?: RowEditing | null;

  constructor(options?: Partial<RowEditingOptions>) {
    super(options);
  }

  override construct(config?: any): void {
    super.construct(config);
    this.clicksToMoveEditor ||= this.clicksToEdit;
    this.autoUpdate = !!this.autoUpdate;
    this.autoCancel = !!this.autoCancel && !this.autoUpdate;
  }

  override init(grid: TablePanel): void {
    super.init(grid);
    for (const half of this.grid.getHalves()) {
      half.registerActionable(this);
    }
  }

  override initEditTriggers(): void {
    const { clicksToEdit, clicksToMoveEditor, view } = this;
    super.initEditTriggers();
    if (clicksToMoveEditor !== clicksToEdit) {
      this.mon(view, clicksToMoveEditor === 1 ? 'cellclick' : 'celldblclick', this.moveEditorByClick, this);
    }
    for (const { headerCt } of this.grid.getHalves()) {
      this.mon(headerCt, {
        columnresize: this.onColumnResize,
        columnhide: this.onColumnHide,
        columnshow: this.onColumnShow,
        scope: this,
      });
    }
  }

  moveEditorByClick(...args: Parameters<Editing['onCellClick']>): void {
    if (this.editing) {
      this.onCellClick(...args);
    }
  }

  override shouldStartEdit(): boolean {
    return true;
  }

  // ---- The editor

  getEditor(): RowEditor {
    this.editor ??= this.initEditor();
    return this.editor;
  }

  initEditor(): RowEditor {
    return new RowEditor(this.initEditorConfig());
  }

  initEditorConfig(): Partial<RowEditorOptions> {
    const { autoCancel, autoUpdate, errorSummary, formAriaLabel, grid, removeUnmodified, view } = this;
    const texts = editorTexts.filter((name) => this[name]).map((name) => [name, this[name]]);
    return {
      autoCancel,
      autoUpdate,
      errorSummary,
      removeUnmodified,
      formAriaLabel,
      formAriaLabelRowBase: this.formAriaLabelRowBase - Number(!!grid.getHideHeaders()),
      hidden: true,
      view,
      editingPlugin: this,
      ...Object.fromEntries(texts),
    };
  }

  // ---- An edit

  /** Takes over a cell that has no controls of its own. */
  activateCell(position: CellContext, _skipBeforeCheck?: unknown, doFocus?: boolean): true | undefined {
    const cell = position.getCell(true) as HTMLElement | undefined;
    // The Tab key passes by on its way from control to control.
    const isPassing = this.grid.ownerGrid.actionableMode && !doFocus;
    if (!cell || isPassing || cell.querySelector('[tabindex="-1"]')) {
      return undefined;
    }
    this.startEdit(position.record, position.column);
    return true;
  }

  suspend(): void {}

  resume(_position: CellContext): void {}

  followRow(): void {
    this.editor?.followChange();
  }

  override startEdit(given: any, givenColumn?: Column | number | null): boolean {
    if (this.deferStart(given, givenColumn)) {
      return false;
    }
    const { grid } = this;
    const editor = this.getEditor();
    // Ending the edit of another row can bring the rows into another order.
    const record = isNumber(given) ? this.getRecordAt(given) : given;
    const column = givenColumn || grid.getTopLevelVisibleColumnManager().getColumns()[0];
    if (!record || record.isNonData) {
      return false;
    }
    if (this.editing && this.context?.record === record) {
      const position = this.getEditingContext(record, column);
      editor.focusColumnField(position?.column);
      return !!position;
    }
    if (editor.beforeEdit() === false || this.destroyed) {
      return false;
    }
    const context = this.getEditingContext(record, column);
    if (!context || !this.mayEdit(context) || this.destroyed) {
      return false;
    }
    this.context = context;
    this.lockingPartner?.cancelEdit();
    this.editing = true;
    editor.startEdit(context.record as Model, context.column);
    return true;
  }

  private getRecordAt(index: number): Model | undefined {
    const { dataSource } = (this.grid.normalGrid ?? this.grid).view;
    return dataSource.getAt(Math.min(index, dataSource.getCount() - 1));
  }

  /** What a server still has to tell of an entry is waited for. */
  override completeEdit(): void {
    const context = this.context as EditingContext;
    if (this.editing && this.editor?.awaitsAnswer(() => this.completeEdit())) {
      return;
    }
    if (this.editing && this.validateEdit(context) && !this.destroyed) {
      this.fireEdit(context);
    }
  }

  /** Asks the listeners what they say to the values in the fields. */
  mayWrite(context: EditingContext): boolean {
    this.getContextFieldValues();
    return super.validateEdit(context) && !this.destroyed;
  }

  override validateEdit(context: EditingContext): boolean {
    if (!this.mayWrite(context)) {
      return false;
    }
    const isDone = (this.editor as RowEditor).completeEdit();
    this.editing = !isDone;
    return isDone;
  }

  /** Answers true when there is nothing to cancel. */
  override cancelEdit(): any {
    if (!this.editing) {
      return true;
    }
    this.getContextFieldValues();
    this.editing = false;
    (this.editor as RowEditor).cancelEdit();
    if (!this.destroyed) {
      super.cancelEdit();
    }
    return undefined;
  }

  /** Tells the listeners what the fields and the record have. */
  getContextFieldValues(): void {
    const context = this.context as EditingContext;
    const newValues: Record<string, any> = {};
    const originalValues: Record<string, any> = {};
    for (const field of (this.editor as RowEditor).getFields()) {
      const { dataIndex } = field;
      // Other columns may only show the same field.
      if (!(dataIndex in newValues) || field.isDirty()) {
        newValues[dataIndex] = field.getValue();
      }
      originalValues[dataIndex] = getOriginal(context, dataIndex);
    }
    Object.assign(context, { newValues, originalValues });
  }

  onEnterKey(event: DovaEvent): void {
    const field = ComponentManager.fromElement(event.target);
    // Enter chooses from an open list, and begins a line in a text of several.
    const isFields = (field?.isPickerField && field.isExpanded) || field?.enterIsSpecial === false;
    if (!isFields && !this.grid.ownerGrid.actionableMode) {
      this.completeEdit();
    }
  }

  // ---- Columns

  override onColumnAdd(headerCt: HeaderContainer, column: Column): void {
    if (column.isHeader) {
      super.onColumnAdd(headerCt, column);
      if (!this.reconfiguring) {
        this.editor?.onColumnAdd(column);
      }
    }
  }

  override onColumnMove(_headerCt: HeaderContainer, column: Column, from: number, to: number): void {
    this.initFieldAccessors(column);
    this.editor?.onColumnMove(column, from, to);
  }

  onColumnResize(_headerCt: HeaderContainer, column: Column, width: number): void {
    this.editor?.onColumnResize(column, width);
  }

  onColumnHide(_headerCt: HeaderContainer, column: Column): void {
    this.editor?.onColumnHide(column);
  }

  onColumnShow(_headerCt: HeaderContainer, column: Column): void {
    this.editor?.onColumnShow(column);
  }

  override setColumnField(column: Column, field: any): void {
    const { editor } = this;
    editor?.destroyColumnEditor(column);
    super.setColumnField(column, field);
    editor?.insertColumnEditor(column);
  }

  override createColumnField(column: Column, defaultField?: any): any {
    const field = super.createColumnField(column, defaultField ?? this.editor?.getDefaultFieldCfg());
    if (field) {
      field.skipLabelForAttribute = true;
      field.ariaAttributes = {
        ...field.ariaAttributes,
        ...(this.grid.getHideHeaders() ? { 'aria-label': column.text } : { 'aria-labelledby': column.id }),
      };
      if (field.isWType('displayfield')) {
        // The field shows a cell, which the form has nothing to do with.
        field.excludeForm = true;
        field.htmlEncode = false;
      }
    }
    return field;
  }

  override beforeGridHeaderDestroy(headerCt?: HeaderContainer): void {
    this.removeFieldAccessors(headerCt?.getGridColumns());
  }

  override onBeforeReconfigure(): void {
    super.onBeforeReconfigure();
    this.cancelEdit();
  }

  override onReconfigure(grid?: any, store?: any, columns?: any[]): void {
    super.onReconfigure(grid, store, columns);
    this.editor?.syncFields();
  }

  override destroy(): void {
    this.editor = destroy(this.editor);
    super.destroy();
  }
}
