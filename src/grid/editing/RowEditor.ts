import type { Container } from '../../container/Container';
import { isEditKey } from '../../container/Editor';
import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { destroy, resumeLayouts, suspendLayouts } from '../../core/lang';
import { StringUtil } from '../../core/StringUtil';
import type { Model } from '../../data/model/Model';
import type { DovaElement } from '../../dom/DovaElement';
import { getActiveElement } from '../../dom/elementTabOrder';
import type { DovaEvent } from '../../event/DovaEvent';
import { GlobalEvents } from '../../event/GlobalEvents';
import { KeyNav } from '../../event/KeyNav';
import { isCommandKey } from '../../event/textKeys';
import { FormPanel, type FormPanelOptions } from '../../form/FormPanel';
import { awaitAnswer } from '../../form/field/LateEntry';
import type { RowModel } from '../../selection/RowModel';
import { CellContext } from '../CellContext';
import type { Column } from '../column/Column';
import type { TablePanel } from '../panel/TablePanel';
import type { TableView } from '../view/TableView';
import { keepDrafts, settleForShortcut, takeBackDrafts, writeDraft } from './drafts';
import type { EditingContext } from './Editing';
import type { RowEditing } from './RowEditing';
import { RowEditorButtons } from './RowEditorButtons';
import { type RowEditorErrors, rowEditorErrors } from './rowEditorErrors';
import { type RowEditorFields, rowEditorFields } from './rowEditorFields';
import { type RowEditorFocus, rowEditorFocus } from './rowEditorFocus';
import { type RowEditorPlacement, rowEditorPlacement } from './rowEditorPlacement';

export interface RowEditorOptions extends FormPanelOptions {
  /** The plug-in that the editor works for; it explains the options of the same names. */
  editingPlugin: RowEditing;
  view: TableView;
  autoCancel: boolean;
  autoUpdate: boolean;
  removeUnmodified: boolean;
  errorSummary: boolean;
  formAriaLabel: string;
  formAriaLabelRowBase: number;
  saveBtnText: string;
  cancelBtnText: string;
  /** Title of the list of errors. */
  errorsText: string;
  /** Stands in that list when nothing is wrong but that there are changes. */
  dirtyText: string;
  buttonUI: string;
  errorCls: string;
}

export interface RowEditor
  extends Omit<RowEditorOptions, keyof FormPanelOptions>,
    RowEditorFields,
    RowEditorFocus,
    RowEditorPlacement,
    RowEditorErrors {}

/**
 * A form over a row of a grid, with a field for each column. It lies beside the view, so that drawing rows anew leaves
 * it alone.
 */
export class RowEditor extends FormPanel {
  static {
    join(this, rowEditorFields, rowEditorFocus, rowEditorPlacement, rowEditorErrors);
    define(this, 'Dova.grid.RowEditor', {
      wtype: 'roweditor',
      saveBtnText: 'Update',
      cancelBtnText: 'Cancel',
      errorsText: 'Errors',
      dirtyText: 'You need to commit or cancel your changes',
      buttonUI: 'default',
      cls: 'w-grid-editor w-grid-row-editor',
      errorCls: 'w-grid-row-editor-errors-item',
      _wrapCls: 'w-grid-row-editor-wrap',
      layout: { type: 'hbox', align: 'middle' },
      border: false,
      scrollable: { x: false, y: false },
      hideMode: 'offsets',
      trackResetOnLoad: true,
      lastScrollTop: 0,
      lastScrollLeft: 0,
      _cachedNode: false,
    });
  }

  declare _wrapCls: string;
  declare grid: TablePanel;
  declare lockable: boolean;
  /** What holds the fields of each half of a locked grid; otherwise both are the editor. */
  declare lockedColumnContainer: Container;
  declare normalColumnContainer: Container;
  /** What is to happen once a server has told what was entered. */
  declare private awaited?: () => void;
  /** The edit that is going on. */
  declare context?: EditingContext | null;
  declare floatingButtons?: RowEditorButtons | null;
  declare updateButtonDisabled?: boolean;
  declare wrapEl: DovaElement;
  declare completing?: boolean;
  declare private keyNavs?: KeyNav[];

  constructor(options?: Partial<RowEditorOptions>) {
    super(options as Partial<FormPanelOptions>);
  }

  override initComponent(): void {
    const { grid } = this.editingPlugin;
    this.grid = this.ownerCmp = grid;
    this.lockable = !!grid.lockable;
    if (this.lockable) {
      const half = (name: string, more: object) => ({
        wtype: 'container',
        id: `${grid.id}-${name}-editor-cells`,
        layout: { type: 'hbox', align: 'middle' },
        scrollable: { x: false, y: false },
        ...more,
      });
      this.items = [half('locked', { margin: '0 1 0 0' }), half('normal', { flex: 1 })] as never;
    }
    super.initComponent();
    const [locked = this, normal = this] = this.lockable ? this.items.items : [];
    this.lockedColumnContainer = locked;
    this.normalColumnContainer = normal;
    this.syncFields();
    this.mon(this.form, {
      validitychange: this.onValidityChange,
      errorchange: this.onErrorChange,
      scope: this,
    });
    this.mon(GlobalEvents, 'show', this.repositionIfVisible, this);
    if (grid.lockedGrid) {
      this.mon(grid.lockedGrid, {
        collapse: this.onGridResize,
        expand: this.onGridResize,
        beginfloat: this.onLockedFloat,
        scope: this,
      });
    }
  }

  override getRefOwner(): any {
    return this.grid;
  }

  /** The editor lies over the grid, whose layout has nothing to say about it. */
  override isLayoutChild(): boolean {
    return false;
  }

  override getRefItems(deep?: boolean): any[] {
    const buttons = this.floatingButtons;
    return [...super.getRefItems(deep), ...(buttons ? [buttons, ...buttons.getRefItems(deep)] : [])];
  }

  getFloatingButtons(): RowEditorButtons | null {
    if (!this.floatingButtons && !this.destroying && !this.destroyed) {
      this.floatingButtons = new RowEditorButtons({ ownerCmp: this, rowEditor: this });
    }
    return this.floatingButtons ?? null;
  }

  // ---- Rendering

  private renderIntoGrid(): void {
    const { editingPlugin, grid, view } = this;
    this.wrapEl = grid.el.insertFirst({ cls: this._wrapCls });
    this.wrapEl.setVisibilityMode(3);
    this.render(this.wrapEl);
    const buttons = this.getFloatingButtons() as RowEditorButtons;
    buttons.render(this.wrapEl);
    // Readers tell no name without a role.
    this.body.set({ role: 'group', 'aria-owns': buttons.id });
    this.mon(this.el, {
      click: stop,
      keydown: this.onKeyDown,
      keypress: stopEditKey,
      input: this.onInput,
      scope: this,
    });
    const { onEscKey: esc, onEnterKey: enter } = editingPlugin;
    this.keyNavs = [
      new KeyNav(this.el, {
        tab: { fn: this.onFieldTab, scope: this },
        enter,
        esc,
        scope: editingPlugin,
      }),
      new KeyNav(buttons.el, { esc, scope: editingPlugin, defaultEventAction: 'stopEvent' }),
    ];
    this.followScrolling();
    for (const each of grid.lockedGrid ? [grid, grid.lockedGrid.view] : [grid]) {
      this.mon(each, 'resize', this.onGridResize, this);
    }
    for (const headerCt of this.getHeaders()) {
      this.mon(headerCt, 'afterlayout', this.onHeaderLayout, this);
    }
    // While the grid slides open, nothing is in its place or has its size.
    this.mon(grid, 'expand', () => {
      buttons.updateLayout();
      this.onHeaderLayout();
    });
    this.on('afterlayout', this.focusMovedElement, this);
    this.mon(view, {
      refresh: this.onViewRefresh,
      itemupdate: this.onItemUpdate,
      scope: this,
    });
  }

  // ---- An edit

  /** Ends the edit of another row, as the options say, or answers false when that has to be done by hand. */
  beforeEdit(): boolean | undefined {
    const { context, editingPlugin, grid } = this;
    if (grid.lockedGrid?.floatedFromCollapse) {
      return false;
    }
    if (!context || !(this.isDirty() || (context.record as Model).phantom)) {
      return undefined;
    }
    if (this.autoUpdate) {
      editingPlugin.completeEdit();
    } else if (this.autoCancel) {
      if (this.context) {
        // Who goes on to another row keeps what a shortcut has found, and maybe saved.
        keepDrafts(this.context);
      }
      editingPlugin.cancelEdit();
    }
    // Something may be wrong with it, or still have to come.
    const isKept = !!this.context && (this.autoUpdate || this.errorSummary);
    if (isKept) {
      this.scrollIntoView();
    }
    if (isKept && this.errorSummary) {
      this.showToolTip();
    }
    return isKept ? false : undefined;
  }

  /** Shows the editor over the row of the plug-in's edit, or moves it there. */
  startEdit(record: Model, column: Column): void {
    const context = this.editingPlugin.context as EditingContext;
    const isMoving = !!this.context;
    this.context = context;
    if (!this.rendered) {
      this.renderIntoGrid();
    }
    this.setAway(false);
    const selectionModel = context.grid.getSelectionModel() as RowModel;
    if (!selectionModel.isSelected(record)) {
      selectionModel.selectByPosition(context);
    }
    if (this.formAriaLabel) {
      const row = this.formAriaLabelRowBase + (context.rowIdx as number);
      this.body.dom.setAttribute('aria-label', StringUtil.format(this.formAriaLabel, row));
    }
    if (!isMoving) {
      this.wrapEl.show();
      this.show();
    }
    suspendLayouts();
    try {
      this.onGridResize();
      this.syncAllFieldWidths();
      this.loadRecord(record);
    } finally {
      resumeLayouts(true);
    }
    this.reposition(isMoving ? {} : null);
    this.scrollIntoView();
    this.syncScrollers();
    this.focusColumnField(column);
  }

  isDirty(): boolean {
    return this.form.isDirty();
  }

  /** Writes the fields into the record. False while something is wrong with them. */
  completeEdit(): boolean {
    const { context, form } = this;
    if (!context || !form.isValid()) {
      return false;
    }
    this.completing = true;
    try {
      keepDrafts(context, () => form.updateRecord(context.record));
      if (!this.destroyed) {
        this.hide();
      }
    } finally {
      this.completing = false;
    }
    return true;
  }

  cancelEdit(): void {
    const { context, form, grid } = this;
    const record = context?.record as Model | undefined;
    this.hide();
    if (context) {
      takeBackDrafts(context);
    }
    if (this.removeUnmodified && record?.phantom && !record.modified) {
      grid.store.remove(record);
    }
    if (!this.destroyed) {
      this.withoutEvents(() => {
        form.clearInvalid();
        form.reset();
      });
    }
  }

  override onHide(...args: any[]): void {
    this.leaveRow();
    this.wrapEl.hide();
    super.onHide(...args);
    this.hideToolTip();
  }

  private onKeyDown(event: DovaEvent): void {
    stopEditKey(event);
    if (isCommandKey(event) && !isEditKey(event)) {
      settleForShortcut(event, () => this.writeDraft());
    }
  }

  /** Gives the record what is typed so far, and goes on. */
  writeDraft(): void {
    const { context, editingPlugin, form } = this;
    const isOpen = context && !this.awaitsAnswer(() => this.writeDraft());
    if (isOpen && form.isValid() && editingPlugin.mayWrite(context)) {
      writeDraft(context, () => form.updateRecord(context.record));
    }
  }

  /** Who goes on typing hasn't ended the edit yet. */
  private onInput(): void {
    this.awaited = undefined;
    this.showRow();
  }

  /** Whether a server still has to tell what was entered. Then the function is called once it has. */
  awaitsAnswer(call: () => void): boolean {
    const { context } = this;
    this.awaited = call;
    const goOn = () => context === this.context && call === this.awaited && call();
    return awaitAnswer(this.getFields(), goOn, context?.record);
  }

  /** Gives the focus back to the cells, unless it is elsewhere in the page. */
  private leaveRow(): void {
    const { activeField, context } = this;
    const active = getActiveElement();
    const holdsFocus = this.wrapEl.contains(active);
    this.context = this.activeField = null;
    const column = (holdsFocus && activeField?.column) || context?.column;
    const view = column?.getView();
    if (!context || !view || view.destroyed || !(holdsFocus || active === document.body)) {
      return;
    }
    const { record, rowIdx } = context;
    const { dataSource } = view;
    const last = dataSource.getCount() - 1;
    // In the place of a record that has gone is the next one.
    const row = dataSource.indexOf(record) < 0 ? Math.min(rowIdx as number, last) : record;
    const position = new CellContext(view).setPosition(row, column);
    this.editingPlugin.leave(() => {
      if (last < 0) {
        view.awaitCell(position);
      } else {
        view.getNavigationModel().setPosition(position);
      }
    });
  }

  override doDestroy(): void {
    if (this.context) {
      // A shortcut may have closed the window: nobody can cancel the edit any more.
      keepDrafts(this.context);
    }
    this.wrapEl?.stopAnimation();
    destroy(this.keyNavs, this.floatingButtons, this.tooltip);
    this.floatingButtons = this.tooltip = null;
    super.doDestroy();
    destroy(this.wrapEl);
  }
}

function stop(event: DovaEvent): void {
  event.stopPropagation();
}

function stopEditKey(event: DovaEvent): void {
  if (isEditKey(event)) {
    stop(event);
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    roweditor: { type: RowEditor; options: RowEditorOptions };
  }
}
