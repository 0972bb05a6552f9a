import { ComponentManager } from '../../component/ComponentManager';
import { Plugin } from '../../component/Plugin';
import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { isNumber } from '../../core/lang';
import { type ListenerHandle, type Listeners, Observable } from '../../core/Observable';
import type { Model } from '../../data/model/Model';
import type { DovaEvent } from '../../event/DovaEvent';
import { firstShown } from '../../view/viewFocus';
import { CellContext } from '../CellContext';
import type { Column } from '../column/Column';
import type { HeaderContainer } from '../header/HeaderContainer';
import type { TablePanel } from '../panel/TablePanel';
import type { TableView } from '../view/TableView';
import { type ColumnFields, columnFields } from './columnFields';
import type { Drafts } from './drafts';

/** One edit: its cell, and what the listeners of its events are to know. */
export interface EditingContext extends CellContext {
  record: Model;
  grid: TablePanel;
  store: any;
  /** Name of the edited field. */
  field: string;
  /** The value that will be written. */
  value: any;
  originalValue: any;
  row: HTMLElement;
  node: HTMLElement;
  cell: HTMLElement;
  /** Set by a listener that is against it. */
  cancel?: boolean;
  /** The values of a whole row, by field. */
  newValues?: Record<string, any>;
  originalValues?: Record<string, any>;
  /** What the record has got so far. */
  drafts?: Drafts;
}

type EditEvent = [plugin: Editing, context: EditingContext];

export interface EditingEvents {
  beforeedit: EditEvent;
  validateedit: EditEvent;
  edit: EditEvent;
  afteredit: EditEvent;
  canceledit: EditEvent;
}

export interface EditingOptions {
  id: string;
  /** 1 for a click, anything else for a double click. */
  clicksToEdit: number;
  /** An event of the view that starts an edit in place of clicks. */
  triggerEvent: string | null;
  relayedEvents: readonly string[];
  defaultFieldUI: string;
  defaultFieldWType: string;
  listeners: Listeners<EditingEvents> | null;
}

type Events = Pick<
  Observable,
  'on' | 'un' | 'mon' | 'mun' | 'fireEvent' | 'fireEventArgs' | 'suspendEvents' | 'resumeEvents'
>;

export interface Editing extends Omit<EditingOptions, 'id' | 'listeners'>, ColumnFields, Events {}

/** What editing cells and editing rows have in common: how an edit starts, and what is told of it. */
export class Editing extends Plugin {
  static {
    join(this, columnFields);
    define(this, 'Dova.grid.plugin.Editing', {
      alias: 'editing.editing',
      mixins: { observable: Observable },
      clicksToEdit: 2,
      triggerEvent: null,
      relayedEvents: ['beforeedit', 'edit', 'validateedit', 'canceledit'],
      defaultFieldUI: 'default',
      defaultFieldWType: 'textfield',
      editStyle: '',
      editing: false,
    });
  }

  declare editStyle: string;
  declare grid: TablePanel;
  /** Of a locked grid the one that stands for both halves. */
  declare view: TableView;
  declare editing: boolean;
  /** The edit that is going on, or the last one. */
  declare context?: EditingContext | null;
  /** While the grid gets other columns or another store. */
  declare reconfiguring?: boolean;
  declare private isLeaving?: boolean;
  /** Whether an edit begins by a click, which has selected the row, or taken it out of the selection. */
  declare protected isClicked?: boolean;
  declare private relays: ListenerHandle[];

  constructor(options?: Partial<EditingOptions>) {
    super(options);
  }

  override construct(config?: any): void {
    super.construct(config);
    Observable.prototype.initListeners.call(this as never);
  }

  override init(grid: TablePanel): void {
    const { ownerLockable, view } = grid;
    this.grid = grid;
    this.view = view;
    this.initEvents();
    if (grid.rendered) {
      this.setup();
    } else {
      this.mon(grid, 'beforerender', this.setup, this, { single: true });
    }
    this.mon(grid, {
      beforereconfigure: this.onBeforeReconfigure,
      reconfigure: this.onReconfigure,
      scope: this,
    });
    this.relays = [grid, ownerLockable]
      .filter((target) => !!target)
      .map((target) => target.relayEvents(this, this.relayedEvents));
    grid.editorEventRelayers = this.relays[0];
    grid.isEditable = true;
    grid.editingPlugin = view.editingPlugin = this;
  }

  setup(): void {
    this.initFieldAccessors(this.grid.getTopLevelColumnManager().getColumns());
  }

  onBeforeReconfigure(): void {
    this.reconfiguring = true;
  }

  onReconfigure(_grid?: any, _store?: any, _columns?: any[]): void {
    this.setup();
    this.reconfiguring = false;
  }

  // ---- What starts an edit

  initEvents(): void {
    this.initEditTriggers();
    this.initCancelTriggers();
  }

  initEditTriggers(): void {
    const { clicksToEdit, grid, triggerEvent, view } = this;
    if (triggerEvent === 'cellfocus') {
      this.mon(view, 'cellfocus', this.onCellFocus, this);
    } else if (triggerEvent === 'rowfocus') {
      this.mon(view, 'rowfocus', this.onRowFocus, this);
    } else {
      const clicks = clicksToEdit === 1 ? 'cellclick' : 'celldblclick';
      this.mon(view, triggerEvent || clicks, this.onCellClick, this);
    }
    for (const { headerCt } of grid.getHalves()) {
      this.mon(headerCt, {
        add: this.onColumnAdd,
        columnmove: this.onColumnMove,
        beforedestroy: this.beforeGridHeaderDestroy,
        scope: this,
      });
    }
    view.getNavigationModel().addKeyBindings({ esc: this.onEscKey, scope: this });
  }

  initCancelTriggers(): void {}

  onCellFocus(_record: Model, _cell: HTMLElement, position: CellContext): void {
    if (!this.isLeaving) {
      this.startEdit(position.record, position.column);
    }
  }

  onRowFocus(record: Model): void {
    if (!this.isLeaving) {
      this.startEdit(record, 0);
    }
  }

  /** Has the focus go back to the cells, which starts no edit. */
  leave(move: () => void): void {
    this.isLeaving = true;
    try {
      move();
    } finally {
      this.isLeaving = false;
    }
  }

  onCellClick(
    view: TableView,
    cell: HTMLElement,
    columnIndex: number,
    record: Model,
    _row: HTMLElement,
    _rowIndex: number,
    event: DovaEvent,
  ): void {
    const { ownerGrid } = view;
    const column = view.getColumnManager().getHeaderAtIndex(columnIndex);
    const expander = view.expanderSelector || '.w-grid-row-expander';
    if (this.shouldStartEdit(column?.getEditor?.(record)) && !event.getTarget(expander, cell)) {
      this.isClicked = event.type !== 'keydown';
      try {
        ownerGrid.setActionableMode(true, event.position.clone());
      } finally {
        this.isClicked = false;
      }
    } else if (ownerGrid.actionableMode && !view.hasGoneOn()) {
      const component = ComponentManager.fromElement(event.target, cell);
      if (!component?.focusable || !view.owns(event.target)) {
        ownerGrid.setActionableMode(false);
      }
    }
  }

  onEscKey(event: DovaEvent): unknown {
    if (!this.editing) {
      // The key may mean the window around the grid.
      return true;
    }
    const field = ComponentManager.fromElement(event.target);
    if (!field?.isPickerField || !field.isExpanded) {
      this.cancelEdit();
    }
    return undefined;
  }

  /** Whether a click in a column with this field starts an edit. */
  shouldStartEdit(field: any): boolean {
    return !!field;
  }

  onColumnAdd(_headerCt: HeaderContainer, column: Column): void {
    this.initFieldAccessors(column);
  }

  onColumnMove(_headerCt: HeaderContainer, _column: Column, _from: number, _to: number): void {}

  beforeGridHeaderDestroy(): void {}

  // ---- An edit

  /** Starts an edit. What is asked for before there are rows to edit is done as soon as they have come. */
  startEdit(_record: any, _column?: Column | number | null): unknown {
    return false;
  }

  /** Puts off an edit until the first layout, or until the row has been loaded. Answers whether that was needed. */
  deferStart(record: any, column?: Column | number | null): boolean {
    const { grid, view } = this;
    const owner = grid.lockable ? grid : view;
    if (!owner.componentLayoutCounter) {
      this.mon(owner, 'boxready', () => this.startEdit(record, column), this, { single: true });
      return true;
    }
    const { bufferedRenderer, dataSource } = (grid.normalGrid ?? grid).view;
    const isMissing =
      isNumber(record) && record >= 0 && record < dataSource.getCount() && !dataSource.getAt(record);
    if (isMissing && bufferedRenderer) {
      bufferedRenderer.scrollTo(record, {
        callback: (isThere: boolean) => {
          if (isThere && !this.destroyed) {
            this.startEdit(record, column);
          }
        },
      });
    }
    return isMissing;
  }

  /** Describes the edit of a cell, which it scrolls into view. Nothing when it can't be edited or seen. */
  getEditingContext(givenRecord: any, givenColumn?: Column | number | null): EditingContext | undefined {
    const { grid } = this;
    const owner = grid.lockable ? grid : this.view;
    if (!owner.componentLayoutCounter || this.disabled || grid.collapsed || !this.view.isVisible(true)) {
      return undefined;
    }
    const columns = grid.getVisibleColumnManager();
    let column: Column | null | undefined = isNumber(givenColumn)
      ? columns.getHeaderAtIndex(Math.min(givenColumn, columns.getColumns().length - 1))
      : givenColumn;
    if (column?.hidden) {
      column = column.nextSibling(':not([hidden])') ?? column.previousSibling(':not([hidden])');
    }
    const view = column?.getView();
    if (!column || !view) {
      return undefined;
    }
    const { dataSource } = view;
    const record = isNumber(givenRecord)
      ? dataSource.getAt(Math.min(givenRecord, dataSource.getCount() - 1))
      : givenRecord;
    const rowIndex = record ? dataSource.indexOf(record) : -1;
    if (rowIndex < 0) {
      return undefined;
    }
    grid.ensureVisible(record, { column });
    return view.getRow(record) ? this.makeContext(record, column) : undefined;
  }

  /** Describes an edit of a cell, whether that can be seen or not. */
  makeContext(record: Model, column: Column): EditingContext {
    const context = new CellContext(column.getView()).setPosition(record, column) as EditingContext;
    const value = record.getGiven(column.dataIndex as string);
    this.refreshContext(Object.assign(context, { field: column.dataIndex, value, originalValue: value }));
    return context;
  }

  /** Finds out where the cell of an edit is now. False when its record isn't among the rows any more. */
  refreshContext(context: EditingContext): boolean {
    const { column } = context;
    const view = column.getView() ?? context.view;
    const { dataSource } = view;
    const current = firstShown(view, [context.record]);
    const record = current ?? context.record;
    Object.assign(context, {
      view,
      grid: view.grid,
      store: view.store,
      record,
      rowIdx: current ? dataSource.indexOf(current) : context.rowIdx,
      colIdx: view.getVisibleColumnManager().getHeaderIndex(column),
      row: view.getRow(record),
      node: view.getNode(record),
      cell: view.getCell(record, column),
    });
    // Only the rows around those in sight may be here.
    return !!current || !!dataSource.isBufferedStore;
  }

  /** May be against the start of an edit by answering false. */
  beforeEdit(_context: EditingContext): unknown {
    return undefined;
  }

  /** Asks the hook and the listeners whether an edit may start. */
  mayEdit(context: EditingContext): boolean {
    return (
      this.beforeEdit(context) !== false &&
      this.fireEvent('beforeedit', this, context) !== false &&
      !context.cancel
    );
  }

  validateEdit(context: EditingContext): boolean {
    // A listener that was against the values before may think otherwise by now.
    context.cancel = false;
    return this.fireEvent('validateedit', this, context) !== false && !context.cancel;
  }

  completeEdit(): unknown {
    const { context } = this;
    if (this.editing && context && this.validateEdit(context)) {
      this.context = null;
      this.editing = false;
      this.fireEdit(context);
    }
    return undefined;
  }

  cancelEdit(_editor?: any): void {
    this.editing = false;
    this.fireEvent('canceledit', this, this.context);
  }

  /** Tells of a finished edit. */
  fireEdit(context: EditingContext): void {
    this.fireEvent('edit', this, context);
    if (!this.destroyed) {
      this.fireEvent('afteredit', this, context);
    }
  }

  getEditStyle(): string {
    return this.editStyle;
  }

  override destroy(): void {
    const { grid, view } = this;
    for (const relay of this.relays ?? []) {
      relay.destroy();
    }
    if (grid) {
      grid.editorEventRelayers = null;
      grid.editingPlugin = view.editingPlugin = null;
      if (!grid.destroying) {
        grid.unregisterActionable(this as never);
        this.releaseColumns(grid.getTopLevelColumnManager().getColumns());
      }
    }
    Observable.prototype.destroy.call(this as never);
    super.destroy();
  }
}
