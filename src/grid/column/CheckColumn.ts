import { define } from '../../core/class/define';
import { FunctionUtil } from '../../core/FunctionUtil';
import { destroy, resumeLayouts, suspendLayouts } from '../../core/lang';
import type { ListenerHandle, Listeners } from '../../core/Observable';
import { Format } from '../../core/text/Format';
import { markup } from '../../core/text/markup';
import type { Store } from '../../data/store/Store';
import type { DovaElement } from '../../dom/DovaElement';
import { markNode } from '../../dom/nodeClasses';
import type { DovaEvent } from '../../event/DovaEvent';
import type { CellValues } from '../view/cellValues';
import type { TableView } from '../view/TableView';
import { Column, type ColumnEvents, type ColumnOptions } from './Column';

type Change = [column: CheckColumn, recordIndex: number, checked: boolean, record: any, event: DovaEvent];
type HeaderChange = [column: CheckColumn, checked: boolean, event: DovaEvent];

export interface CheckColumnEvents extends ColumnEvents {
  /** False keeps the value. */
  beforecheckchange: Change;
  checkchange: Change;
  /** False keeps all values. */
  beforeheadercheckchange: HeaderChange;
  headercheckchange: HeaderChange;
}

export interface CheckColumnOptions extends ColumnOptions {
  /** Shows a box in the header, which tells whether all records are checked and changes all of them. */
  headerCheckbox: boolean;
  /** Shows the opposite of what is stored. */
  invert: boolean;
  /** Name of a member of the records that holds the value, in place of a field. */
  property: string | null;
  /** Keeps clicks on the cells from selecting rows. */
  stopSelection: boolean;
  /** Type of the cell's event that changes the value. */
  triggerEvent: string;
  /** Tip of checked cells; `tooltip` is that of the others, or of all. */
  checkedTooltip: string | null;
  checkboxCls: string;
  checkboxCheckedCls: string;
  headerCheckboxCls: string;
  headerCheckedCls: string;
  checkboxAriaRole: string;
  /** Describes header and cells to assistive technology by the four texts, which are markup. */
  useAriaElements: boolean;
  headerSelectText: string;
  headerDeselectText: string;
  rowSelectText: string;
  rowDeselectText: string;
  listeners: Listeners<CheckColumnEvents> | null;

  // What selection models put their own in place of
  processEvent: (...args: any[]) => any;
  toggleAll: (event?: DovaEvent) => void;
  setRecordCheck: (record: any, recordIndex: number, checked: boolean, cell?: HTMLElement | null) => void;
  isRecordChecked: (record: any) => boolean;
  updateHeaderState: (event?: DovaEvent) => void;
}

type Replaceable = 'processEvent' | 'toggleAll' | 'setRecordCheck' | 'isRecordChecked' | 'updateHeaderState';

export interface CheckColumn extends Omit<CheckColumnOptions, keyof ColumnOptions | Replaceable> {
  getHeaderCheckbox(): boolean;
  setHeaderCheckbox(on: boolean): this;
}

/** Shows a boolean value as a check box, which a click, Enter or Space changes. */
export class CheckColumn extends Column {
  static {
    define(this, 'Dova.grid.column.Check', {
      alternateClassName: ['Dova.ux.CheckColumn', 'Dova.grid.column.CheckColumn'],
      wtype: 'checkcolumn',
      config: { align: 'center', headerCheckbox: false },
      isCheckColumn: true,
      clickTargetName: 'el',
      defaultFilterType: 'boolean',
      ignoreExport: true,
      stopSelection: true,
      triggerEvent: 'click',
      invert: false,
      property: null,
      checkedTooltip: null,
      checkboxAriaRole: 'button',
      checkboxCls: 'w-grid-checkcolumn',
      checkboxCheckedCls: 'w-grid-checkcolumn-checked',
      innerCls: 'w-grid-checkcolumn-cell-inner',
      headerCheckboxCls: 'w-column-header-checkbox',
      headerCheckedCls: 'w-grid-hd-checker-on',
    });
  }

  declare readonly isCheckColumn: true;
  /** What the header has shown last. */
  declare allChecked?: boolean;
  /** Whether values may have changed since the header's state was found out. */
  declare private isHeaderStale: boolean;
  declare private watchedView?: TableView | null;
  declare private watchedStore?: Store | null;
  declare private viewListeners?: ListenerHandle | null;
  declare private storeListeners?: ListenerHandle | null;

  constructor(options?: Partial<CheckColumnOptions>) {
    super(options as Partial<ColumnOptions>);
  }

  override construct(config?: any): void {
    this.scope = this;
    this.isHeaderStale = true;
    super.construct(config);
  }

  override initComponent(): void {
    const update = this.updateHeaderState;
    // Each cell that is drawn may ask for it.
    this.updateHeaderState = FunctionUtil.createAnimationFrame((event?: DovaEvent) => {
      if (!this.destroyed) {
        update.call(this, event);
      }
    });
    super.initComponent();
    if (this.getHeaderCheckbox()) {
      this.showHeaderCheckbox(true);
    }
  }

  // ---- The values

  isRecordChecked(record: any): boolean {
    return this.property ? record[this.property] : record.get(this.dataIndex);
  }

  /** Stores a value. The cell is that of the record, if it is drawn. */
  setRecordCheck(record: any, _recordIndex: number, checked: boolean, cell?: HTMLElement | null): void {
    const { property } = this;
    if (!property) {
      if (record.get(this.dataIndex) !== checked) {
        record.set(this.dataIndex, checked);
      }
    } else if (record[property] !== checked) {
      record[property] = checked;
      this.isHeaderStale = true;
      if (cell) {
        this.updater(cell, checked);
      }
    }
  }

  override processEvent(
    type: string,
    view: TableView,
    cell: HTMLElement | null,
    recordIndex: number,
    cellIndex: number,
    event: DovaEvent,
    record: any,
    row: HTMLElement,
  ): boolean | undefined {
    const isKey = type === 'keydown';
    const key = isKey ? event.getKey() : 0;
    const isTrigger = type === this.triggerEvent;
    event.stopSelection = !isKey && this.stopSelection;
    if (type === 'mousedown' && !view.actionableMode) {
      // The focus goes to the cell, from where the arrow keys lead on, not to the box in it.
      event.preventDefault();
    }
    if (this.disabled || !(isTrigger || (isKey && (key === event.ENTER || key === event.SPACE)))) {
      return super.processEvent(type, view, cell, recordIndex, cellIndex, event, record, row);
    }
    if (isKey) {
      // Space would scroll the rows as well.
      event.preventDefault();
      event.hasWorkedCell = true;
    }
    const checked = !this.isRecordChecked(record);
    if (this.fireEvent('beforecheckchange', this, recordIndex, checked, record, event) === false) {
      return undefined;
    }
    if (this.destroyed) {
      return false;
    }
    this.setRecordCheck(record, recordIndex, checked, cell);
    if (isTrigger && !view.actionableMode) {
      event.preventDefault();
    }
    if (this.hasListeners.checkchange) {
      this.fireEvent('checkchange', this, recordIndex, checked, record, event);
    }
    return undefined;
  }

  // ---- The cells

  override defaultRenderer(value: unknown, cell: CellValues, record?: any): string {
    const { id, checkboxAriaRole: role } = this;
    const isOn = this.isShownChecked(value, record);
    const tip = this.getCellTip(isOn);
    if (this.disabled) {
      cell.tdCls += ` ${this.disabledCls}`;
    }
    if (tip) {
      cell.tdAttr += markup` data-qtip="${tip}"`;
    }
    if (this.useAriaElements) {
      // Selection models know themselves what is checked.
      const isChecked = record ? !!this.isRecordChecked(record) !== !!this.invert : isOn;
      cell.tdAttr += markup` aria-describedby="${id}-cell-description${isChecked ? '' : '-not'}-selected"`;
    }
    if (this.isHeaderStale || this.initialConfig.updateHeaderState) {
      this.updateHeaderState();
    }
    const cls = isOn ? `${this.checkboxCls} ${this.checkboxCheckedCls}` : this.checkboxCls;
    const more = this.ariaStaticRoles[role]
      ? ''
      : Format.attributes({ tabindex: 0, ...this.describeBox(isOn) });
    return markup`<span class="${cls}" role="${role}"${more}></span>`;
  }

  /** Brings a cell up to date after a change of its value. */
  override updater(cell: HTMLElement, value: unknown, record?: any): void {
    const isOn = this.isShownChecked(value, record);
    const tip = this.getCellTip(isOn);
    const box = cell.querySelector((this.getView() as TableView).innerSelector)?.firstElementChild;
    if (tip) {
      cell.setAttribute('data-qtip', tip);
    } else {
      cell.removeAttribute('data-qtip');
    }
    this.updateCellAriaDescription(null, isOn, cell);
    markNode(cell, this.disabledCls, !!this.disabled);
    if (box) {
      markNode(box, this.checkboxCheckedCls, isOn);
      if (!this.ariaStaticRoles[this.checkboxAriaRole]) {
        for (const [name, value] of Object.entries(this.describeBox(isOn))) {
          box.setAttribute(name, String(value));
        }
      }
    }
    this.updateHeaderState();
  }

  /** The box's name has its state as well: the focus is on the cell, which has no state of that kind. */
  private describeBox(isOn: boolean): Record<string, unknown> {
    const { id, checkboxAriaRole: role } = this;
    return {
      'aria-labelledby': `${id}-textInnerEl ${id}-${isOn ? 'checked' : 'unchecked'}`,
      [role === 'button' ? 'aria-pressed' : 'aria-checked']: isOn,
    };
  }

  private isShownChecked(value: unknown, record?: any): boolean {
    // Views know the values of fields only.
    const stored = this.property && record ? record[this.property] : value;
    return !!stored !== !!this.invert;
  }

  private getCellTip(isOn: boolean): string | null | undefined {
    return (isOn && this.checkedTooltip) || this.tooltip;
  }

  /** Has a cell, by default the record's, described as one that is checked or not. */
  updateCellAriaDescription(record: any, checked: boolean, given?: any): void {
    const cell = this.useAriaElements ? (given ?? this.getView()?.getCell(record, this)) : null;
    (cell?.dom ?? cell)?.setAttribute(
      'aria-describedby',
      `${this.id}-cell-description${checked ? '' : '-not'}-selected`,
    );
  }

  override onEnable(): void {
    super.onEnable();
    this.markCells(false);
  }

  override onDisable(): void {
    super.onDisable();
    this.markCells(true);
  }

  private markCells(disabled: boolean): void {
    const cells: Iterable<HTMLElement> =
      this.getView()?.el?.dom.querySelectorAll(this.getCellSelector()) ?? [];
    for (const cell of cells) {
      markNode(cell, this.disabledCls, disabled);
    }
  }

  // ---- The header

  override afterText(out: string[]): void {
    const { id } = this;
    out.push(
      markup`<span role="presentation" class="${this.headerCheckboxCls}"></span>`,
      markup`<span id="${id}-checked" hidden>${this.checkedText}</span>`,
      markup`<span id="${id}-unchecked" hidden>${this.uncheckedText}</span>`,
    );
    if (this.useAriaElements) {
      for (const [name, text] of [
        ['header-description-selected', this.headerDeselectText],
        ['header-description-not-selected', this.headerSelectText],
        ['cell-description-selected', this.rowDeselectText],
        ['cell-description-not-selected', this.rowSelectText],
      ]) {
        out.push(markup`<span id="${id}-${name}" class="w-hidden-offsets">${text ?? ''}</span>`);
      }
    }
  }

  override onTitleElClick(
    event: DovaEvent,
    title: DovaElement,
    sortOnClick?: boolean,
  ): Column | null | undefined {
    const { target } = event;
    // The header itself has the box's class as well.
    const isOnBox = target !== this.el.dom && target.classList?.contains(this.headerCheckboxCls);
    // Without a title, all of the header but its arrow stands for the box.
    const isForBox = isOnBox || (!this.text && !this.isTriggerEvent(event));
    if (!this.disabled && (event.getKey() || isForBox)) {
      this.toggleAll(event);
      return undefined;
    }
    return super.onTitleElClick(event, title, sortOnClick);
  }

  /** Checks all records, or none when all are. */
  toggleAll(event?: DovaEvent): void {
    const view = this.getView() as TableView;
    const { store } = view;
    const checked = !this.allChecked;
    if (this.fireEvent('beforeheadercheckchange', this, checked, event) === false || this.destroyed) {
      return;
    }
    suspendLayouts();
    try {
      store.batch(() => {
        store.each((record: any, index: number) => {
          this.setRecordCheck(record, index, checked, view.getCell(record, this));
        });
      });
    } finally {
      resumeLayouts(true);
    }
    if (!this.destroyed) {
      this.setHeaderStatus(checked, event);
      this.fireEvent('headercheckchange', this, checked, event);
    }
  }

  /** Shows in the header whether all records are checked. */
  setHeaderStatus(checked: boolean, _event?: DovaEvent): void {
    if (this.allChecked !== checked) {
      this.allChecked = checked;
      if (this.getHeaderCheckbox()) {
        this.toggleCls(this.headerCheckedCls, checked);
        this.updateHeaderAriaDescription(checked);
      }
    }
  }

  /** Finds out what the header has to show, on the next frame. */
  updateHeaderState(event?: DovaEvent): void {
    if (this.getHeaderCheckbox()) {
      this.setHeaderStatus(!!this.areAllChecked(), event);
    }
  }

  /** Nothing for stores that are empty, or that have only some of their records here. */
  areAllChecked(): boolean | undefined {
    const store = this.getView()?.store;
    if (!store) {
      return undefined;
    }
    this.isHeaderStale = false;
    return store.isBufferedStore || !store.getCount()
      ? undefined
      : store.getData().items.every((record: any) => this.isRecordChecked(record));
  }

  updateHeaderCheckbox(on: boolean): void {
    // A column that is being made doesn't have its other options yet.
    if (!this.isConfiguring) {
      this.showHeaderCheckbox(on);
    }
  }

  private showHeaderCheckbox(on: boolean): void {
    this.toggleCls(this.headerCheckboxCls, on);
    this.toggleCls(this.headerCheckedCls, on && !!this.allChecked);
    if (on) {
      this.sortable = false;
      this.updateHeaderAriaDescription(!!this.allChecked);
    } else {
      this.ariaEl?.dom?.removeAttribute('aria-describedby');
    }
    this.followView();
    this.updateHeaderState();
  }

  updateHeaderAriaDescription(allChecked: boolean): void {
    if (this.useAriaElements) {
      this.ariaEl?.dom?.setAttribute(
        'aria-describedby',
        `${this.id}-header-description${allChecked ? '' : '-not'}-selected`,
      );
    }
  }

  override afterComponentLayout(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.afterComponentLayout(width, height, oldWidth, oldHeight);
    if (this.getHeaderCheckbox() && !this.storeListeners) {
      this.updateHeaderAriaDescription(!!this.allChecked);
      this.followView();
      this.updateHeaderState();
    }
  }

  // ---- The store

  /** Keeps an eye on the values while the header tells of them. The view can get another store at any time. */
  override followView(): void {
    const view = this.getHeaderCheckbox() && this.rendered ? this.getView() : null;
    const store = view?.store ?? null;
    if (view !== this.watchedView) {
      this.watchedView = view;
      this.viewListeners = destroy(this.viewListeners);
      this.viewListeners = view?.on({ refresh: this.onViewRefresh, scope: this, destroyable: true });
    }
    if (store !== this.watchedStore) {
      this.watchedStore = store;
      this.storeListeners = destroy(this.storeListeners);
      this.storeListeners = store?.on({
        datachanged: this.onValuesChange,
        update: this.onRecordUpdate,
        scope: this,
        destroyable: true,
      });
    }
  }

  private onViewRefresh(): void {
    this.followView();
    this.onValuesChange();
  }

  private onRecordUpdate(_store: Store, _record: any, _operation: string, names?: readonly string[]): void {
    if (!names || names.includes(this.dataIndex as string)) {
      this.onValuesChange();
    }
  }

  private onValuesChange(): void {
    this.isHeaderStale = true;
    this.updateHeaderState();
  }

  override doDestroy(): void {
    destroy(this.viewListeners, this.storeListeners);
    super.doDestroy();
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    checkcolumn: { type: CheckColumn; options: CheckColumnOptions };
  }
}
