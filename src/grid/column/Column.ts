import type { ConfigOf, Widgets } from '../../component/widgets';
import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import type { Sorter } from '../../core/collection/Sorter';
import { destroy, resumeLayouts, suspendLayouts } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import { htmlEncode } from '../../core/StringUtil';
import { Format } from '../../core/text/Format';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import type { SorterConfig } from '../../data/types';
import type { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import type { TextFieldOptions } from '../../form/field/TextField';
import { measure } from '../../layout/measure';
import type { Menu } from '../../menu/Menu';
import type { CellEditorOptions } from '../editing/CellEditor';
import type { ColumnFilter, ColumnFilterConfig } from '../filters/ColumnFilter';
import {
  HeaderContainer,
  type HeaderContainerEvents,
  type HeaderContainerOptions,
} from '../header/HeaderContainer';
import type { CellValues } from '../view/cellValues';
import type { TableView } from '../view/TableView';
import { type ColumnPointer, columnPointer } from './columnPointer';
import { bindFormatRenderer, type ColumnRenderers, columnRenderers } from './columnRenderers';
import { type ColumnSorting, columnSorting } from './columnSorting';
import { type ColumnVisibility, columnVisibility } from './columnVisibility';

/**
 * Answers a cell's markup for a value; texts that people have typed must be encoded. It may change what it gets second
 * to change the cell's classes, styles and attributes. The column index counts hidden columns too.
 */
export type CellRenderer = (
  this: any,
  value: any,
  cell: CellValues,
  record: any,
  rowIndex: number,
  columnIndex: number,
  store: any,
  view: any,
) => unknown;

type CellEvent = [
  view: TableView,
  cell: HTMLElement | null,
  recordIndex: number,
  cellIndex: number,
  event: DovaEvent,
  record: any,
  row: HTMLElement,
];

/** Events of its cells reach a column under their plain names; false ends them there. */
export interface ColumnEvents extends Omit<HeaderContainerEvents, 'click' | 'dblclick' | 'keydown'> {
  click: CellEvent;
  dblclick: CellEvent;
  keydown: CellEvent;
}

type ColumnKey = {
  [K in keyof Widgets]: 'dataIndex' extends keyof Widgets[K]['options'] ? K : never;
}[keyof Widgets];

/** A column or its options, which are those of plain columns when there is no type key. */
export type ColumnItem =
  | { readonly isComponent: true }
  | { [K in ColumnKey]: ConfigOf<K> }[ColumnKey]
  | ({ wtype?: undefined; wclass?: string } & Partial<ColumnOptions>);

type FieldKey = {
  [K in keyof Widgets]: 'submitValue' extends keyof Widgets[K]['options'] ? K : never;
}[keyof Widgets];

/** A field, its config, or its type key. Without a type key it is a text field. */
export type CellField =
  | FieldKey
  | { readonly isComponent: true }
  | { [K in FieldKey]: ConfigOf<K> }[FieldKey]
  | ({ wtype?: undefined; wclass?: string } & Partial<TextFieldOptions>);

export interface ColumnOptions extends HeaderContainerOptions {
  /** Markup of the header. */
  text: string;
  /** The same by its older name. */
  header: string | null;
  /** Name of the record's field that the cells show. */
  dataIndex: string | null;
  /** Columns below a common header. */
  columns: HeaderContainerOptions['items'];
  /**
   * The name by which the panel's saved state knows the column. Without it that is the `dataIndex`; groups and others
   * without a field are counted.
   */
  stateId: string;
  align: 'start' | 'center' | 'end' | 'left' | 'right';
  /** What turns values into markup: a function, or the name of a method of the view controller. */
  renderer: CellRenderer | string | false | null;
  editRenderer: CellRenderer | string | null;
  summaryRenderer: ((this: any, value: any, ...more: any[]) => unknown) | string | null;
  /** The scope of renderers and formatters. */
  scope: any;
  rendererScope: any;
  /** Formatters of bindings, such as `number("0.00")`, in place of a renderer. What they answer is text. */
  formatter: string | null;
  editFormatter: string | null;
  summaryFormatter: string | null;
  summaryType:
    | 'count'
    | 'sum'
    | 'min'
    | 'max'
    | 'average'
    | (string & Record<never, never>)
    | ((this: any, ...more: any[]) => unknown)
    | null;
  /** Brings a cell up to date after a change of its record, in place of the renderer. */
  updater:
    | ((this: any, cell: HTMLElement, value: any, record: any, view: any, store: any) => void)
    | string
    | null;
  /** Whether renderers write markup when a single cell is updated. */
  producesHTML: boolean;
  /** Content of cells without any. */
  emptyCellText: string;
  /** What assistive technology hears of cells that have been edited. */
  dirtyText: string;
  /** What assistive technology says of cells with a check box. */
  checkedText: string;
  uncheckedText: string;
  partlyCheckedText: string;
  /** Leaves the cells as they are while records change. */
  preventUpdate: boolean;

  /** Text of the column in the headers' menu. */
  menuText: string | null;
  menuDisabled: boolean;
  /** Keeps the menu although there seems to be nothing in it. */
  requiresMenu: boolean;
  tooltip: string | null;
  /** "qtip", or anything else for the browser's own tips. */
  tooltipType: string;
  /** Shows the menu's trigger at all times. */
  triggerVisible: boolean;

  /** Whether the column can be sorted. */
  sortable: boolean;
  /** A sorter in place of one by the field. The name of a method of the view controller can be its `sorterFn`. */
  sorter: SorterConfig | { readonly isSorter: true } | { sorterFn: string } | null;
  hideable: boolean;
  groupable: boolean;
  locked: boolean;
  autoLock: boolean;
  lockable: boolean;
  /** Keeps the width whatever the others do. */
  fixed: boolean;

  /** Classes of the cells, and of the elements inside them. */
  tdCls: string;
  innerCls: string;
  /** Lets the cells' texts wrap, so that rows can be higher than others. */
  cellWrap: boolean;
  variableRowHeight: boolean;
  /** Lets the header's text wrap. */
  headerWrap: boolean;
  enableTextSelection: boolean;
  /** False for cells that the arrow keys pass over. */
  cellFocusable: boolean;
  /** Leaves the column out of what is copied or exported. */
  ignoreExport: boolean;

  field: any;
  /** What the cells are edited in, for the plug-ins that do so: a field, or a cell editor with its `field`. */
  editor: CellField | ({ wtype?: undefined; field: CellField } & Partial<CellEditorOptions>) | null;
  /** Answers the field for a record, where one doesn't serve all. It is asked often: the fields are made once. */
  getEditor: ((this: any, record: any, ...more: any[]) => any) | null;
  /** What the column is filtered by, in grids with the plug-in "gridfilters"; its filter once that is there. */
  filter: ColumnFilterConfig | ColumnFilter | boolean | null;
  defaultFilterType: string;
  listeners: Listeners<ColumnEvents> | null;
}

type OwnOptions = Omit<
  ColumnOptions,
  | Exclude<keyof HeaderContainerOptions, 'sortable'>
  | 'renderer'
  | 'updater'
  | 'align'
  | 'columns'
  | 'sorter'
  | 'editor'
>;

export interface Column
  extends OwnOptions,
    ColumnPointer,
    ColumnRenderers,
    Omit<ColumnSorting, 'setSortState'>,
    Omit<ColumnVisibility, 'hide' | 'show'> {
  align: string;
  columns: any;
  editor: any;
  renderer: any;
  sorter: any;
  getAlign(): string;
  setAlign(align: string): this;
  getSorter(): Sorter | null;
  setSorter(sorter: ColumnOptions['sorter'] | null): this;
  getTriggerVisible(): boolean;
  setTriggerVisible(visible: boolean): this;
  setSortState(sorter?: Sorter | null): void;
  hide(): this;
  show(): this;
}

const textOf = (markup: string) => Format.stripTags(markup).trim();

/** A column: shows a field of each record in a cell, or holds other columns below a common header. */
export class Column extends HeaderContainer {
  static {
    join(this, columnPointer, columnRenderers, columnSorting, columnVisibility);
    define(this, 'Dova.grid.column.Column', {
      alternateClassName: 'Dova.grid.Column',
      wtype: 'gridcolumn',
      config: {
        align: 'start',
        // Finding the sorter takes the store, which is known once the column has its place.
        sorter: { $value: null, lazy: true },
        triggerVisible: false,
      },
      isColumn: true,
      isHeader: true,
      baseCls: 'w-column-header',
      hoverCls: 'w-column-header-over',
      ascSortCls: 'w-column-header-sort-ASC',
      descSortCls: 'w-column-header-sort-DESC',
      groupHeaderCls: 'w-group-header',
      groupSubHeaderCls: 'w-group-sub-header',
      headerOpenCls: 'w-column-header-open',
      componentLayout: 'columncomponent',
      border: null,
      dock: null,
      weight: null,
      scrollable: false,
      detachOnRemove: true,
      tabIndex: -1,
      tabGuard: false,
      ariaRole: 'columnheader',
      clickTargetName: 'titleEl',
      text: '\u00a0',
      header: null,
      menuText: null,
      emptyCellText: '\u00a0',
      dirtyText: 'Cell value has been edited',
      checkedText: 'checked',
      uncheckedText: 'not checked',
      partlyCheckedText: 'partly checked',
      resizable: true,
      hideable: true,
      menuDisabled: false,
      requiresMenu: false,
      draggable: true,
      renderer: false,
      tdCls: '',
      tooltipType: 'qtip',
      producesHTML: true,
      ignoreExport: false,
      headerWrap: false,
      childEls: ['titleEl', 'textContainerEl', 'textEl', 'textInnerEl', 'triggerEl'],
      renderTpl: new XTemplate({
        fn(out: string[], { $comp }: any) {
          $comp.writeHeader(out);
          if ($comp.isGroupHeader) {
            $comp.layout.doRenderContainer(out);
          }
        },
      }),
      deprecated: { 5: { methods: { bindRenderer: bindFormatRenderer } } },
    });
  }

  /** Width of the menus' triggers, measured once. */
  declare static triggerElWidth?: number;

  declare readonly isHeader: true;
  declare readonly isColumn: true;
  declare hoverCls: string;
  declare ascSortCls: string;
  declare descSortCls: string;
  declare groupHeaderCls: string;
  declare groupSubHeaderCls: string;
  declare headerOpenCls: string;
  declare clickTargetName: string;
  /** What column types render by, when the column has no renderer of its own. */
  defaultRenderer?(...args: Parameters<CellRenderer>): unknown;
  updater?(cell: HTMLElement, value: any, record?: any, view?: any, store?: any): void;
  /** From plug-ins that edit. */
  hasEditor?(): boolean;
  setEditor?(field: any): void;
  declare usingDefaultRenderer?: boolean;
  declare hasCustomRenderer?: boolean;
  /** The direction in which the column's field is sorted. */
  declare sortState?: 'ASC' | 'DESC';
  /** Set while a sort that the column has asked for is under way. */
  declare sorting?: boolean;
  /** Where the cells' texts stand. */
  declare textAlign: string;
  declare headerId?: string;
  declare stateId: string;
  /** The header or group that the column was made in. People may have dragged it elsewhere. */
  declare givenOwner?: HeaderContainer;
  /** The open menu of the header. */
  declare activeMenu?: Menu | false;
  /** Set for columns that have no index. */
  declare isGroupColumn?: boolean;
  /** Whether the column belongs to a group. */
  declare isSubHeader?: boolean;
  /** What a column with a share of the width had before it was hidden. */
  declare savedWidth?: number;
  /** What a group will have again when one of its columns shares the width. */
  declare private idleWidth?: Pick<Column, 'flex' | 'width'> | null;
  declare hiddenAncestor?: boolean;
  declare isFirstVisible?: boolean;
  declare isLastVisible?: boolean;
  /** For groups: how many leaf columns stand in front. */
  declare visibleIndex?: number;
  /** Width of the cells in the rows drawn last. */
  declare cellWidth?: number;
  declare dirtyTextElementId?: string;
  declare noWrap: boolean;
  declare titleEl: DovaElement;
  declare textContainerEl: DovaElement;
  declare textEl: DovaElement;
  declare textInnerEl: DovaElement;
  /** Not there where the menu is disabled. */
  declare triggerEl?: DovaElement;
  /** Called with the new width once the cells have it. */
  onCellsResized?(width: number): void;
  /** Called when the rows from an index on have other places than before. */
  onRowsMoved?(view: TableView, startIndex: number): void;
  /** Called when there may be more rows than before, or fewer. */
  onRowsCounted?(): void;

  constructor(options?: Partial<ColumnOptions>) {
    super(options as Partial<HeaderContainerOptions>);
  }

  override initComponent(): void {
    const { header, tdCls, columns } = this;
    this.rendererScope ??= this.scope;
    if (header != null) {
      this.text = header;
      this.header = null;
    }
    if (this.cellWrap) {
      this.tdCls = tdCls ? `${tdCls} w-wrap-cell` : 'w-wrap-cell';
      this.variableRowHeight = true;
    }
    if (columns) {
      this.isGroupHeader = true;
      this.ariaRole = 'presentation';
      this.items = columns;
      this.columns = null;
      this.cls = [this.cls ?? [], this.groupHeaderCls].flat();
      this.sortable = false;
      this.resizable = false;
      this.setAlign('center');
    } else if (this.flex) {
      this.minWidth ??= this.getRootHeaderCt()?.resizer?.minColWidth ?? 40;
    }
    this.addCls(`w-column-header-align-${this.align}`);
    // Then the height can be told before the width.
    this.noWrap = !this.headerWrap;
    for (const kind of ['column', 'edit', 'summary'] as const) {
      this.setupRenderer(kind);
    }
    super.initComponent();
  }

  override initItems(): void {
    super.initItems();
    if (this.isGroupHeader && (this.hidden || !this.hasVisibleChildColumns())) {
      this.hide();
    }
  }

  updateAlign(align: string, old?: string): void {
    this.textAlign = align === 'start' ? 'left' : align === 'end' ? 'right' : align;
    if (this.rendered) {
      this.removeCls(`w-column-header-align-${old}`);
      this.addCls(`w-column-header-align-${align}`);
    }
  }

  updateTriggerVisible(visible: boolean): void {
    this.triggerEl?.setStyle('display', visible ? 'block' : '');
    this.triggerEl?.toggleCls('w-column-header-trigger-visible', visible);
  }

  // Headers have their own ways to be dragged and resized.
  override initDraggable(): void {}
  override initResizable(): void {}

  // ---- Coming and going

  override onAdded(container: HeaderContainer, position?: number, instanced?: boolean): void {
    super.onAdded(container, position, instanced);
    if (!this.headerId) {
      this.calculateHeaderId();
    }
    this.configureStateInfo();
    this.followView();
  }

  override onRemoved(destroying?: boolean): void {
    super.onRemoved(destroying);
    this.followView();
  }

  /** The column may have another view now, or none, also when it is its group that comes and goes. */
  followView(): void {
    for (const column of this.isGroupHeader ? this.items.items : []) {
      column.followView();
    }
  }

  /**
   * Numbers the columns of a panel. Those of a group get theirs when it joins. Saved state knows a column by its field,
   * so that it is found again among new ones.
   */
  calculateHeaderId(): void {
    let root = this.ownerCt;
    while (root?.isColumn) {
      root = root.ownerCt;
    }
    const owner = root?.grid?.ownerGrid ?? root?.grid;
    if (!owner) {
      return;
    }
    for (const column of this.items?.items ?? []) {
      if (!column.headerId) {
        column.calculateHeaderId();
        column.configureStateInfo();
      }
    }
    owner.headerCounter = (owner.headerCounter ?? 0) + 1;
    this.headerId = `h${owner.headerCounter}`;
    this.givenOwner = this.ownerCt;
    const name = this.dataIndex || this.wtype;
    owner.columnStateNames ??= [];
    owner.columnStateNames.push(name);
    const count = owner.columnStateNames.filter((each: string) => each === name).length;
    this.stateId ??= this.initialConfig.id ?? `${name}#${count}`;
  }

  /** Names the column's own sorter for saved state. */
  configureStateInfo(): void {
    const name = this.dataIndex || this.stateId;
    const given = this.initialConfig.sorter;
    if (given && !given.isSorter && !given.id && name && this.headerId) {
      this.getSorter()?.setId(`${name}-sorter`);
    }
  }

  override onAdd(column: Column, index?: number): void {
    column.isSubHeader = true;
    column.addCls(this.groupSubHeaderCls);
    if (this.isGroupHeader && this.hidden && !(this as any).constructing && this.hasVisibleChildColumns()) {
      this.show();
    }
    super.onAdd(column, index);
  }

  override onRemove(column: Column, destroying?: boolean): void {
    column.isSubHeader = false;
    column.removeCls(this.groupSubHeaderCls);
    super.onRemove(column, destroying);
    const isLeft = this.isGroupHeader && !this.destroying && !this.destroyed && this.ownerCt;
    if (isLeft && !this.hasVisibleChildColumns() && !this.ownerCt.isNested()) {
      this.hide();
    }
  }

  override beforeLayout(): void {
    if (this.isGroupHeader) {
      this.settleGroupWidth();
    }
    super.beforeLayout();
  }

  /** A width of its own, or a share, is for columns that share it. Without any a group is as wide as its columns. */
  private settleGroupWidth(): void {
    const isShared = this.items.items.some(({ flex, hidden }) => flex && !hidden);
    if (isShared && this.idleWidth) {
      Object.assign(this, this.idleWidth);
      this.idleWidth = null;
    }
    const { flex, width } = this;
    if (!flex && width == null) {
      return;
    }
    if (isShared) {
      this.minWidth = Math.max(this.initialConfig.minWidth ?? 0, this.getLeastWidth());
    } else {
      this.idleWidth = { flex, width };
      Object.assign(this, { flex: null, width: null, minWidth: null });
    }
  }

  /** What the column needs in any case. A group has to hold its columns. */
  private getLeastWidth(): number {
    if (this.isGroupHeader) {
      const columns = this.items.items.filter(({ hidden }) => !hidden) as unknown as Column[];
      return columns.reduce((sum, column) => sum + column.getLeastWidth(), 0);
    }
    return Number(this.flex ? this.minWidth : this.width) || 0;
  }

  override afterComponentLayout(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.afterComponentLayout(width, height, oldWidth, oldHeight);
    if (width !== oldWidth && (oldWidth || this.flex)) {
      this.getRootHeaderCt()?.onHeaderResize(this, width);
    }
  }

  // ---- The header

  override beforeRender(): void {
    super.beforeRender();
    const root = this.getRootHeaderCt();
    const sortable = this.isSortable();
    const mayHide = root?.grid?.enableColumnHide !== false && !!root?.getHideableColumns().length;
    if (!this.requiresMenu && !sortable && !this.groupable && !this.lockable && !mayHide) {
      this.menuDisabled = true;
    }
    const attributes: Record<string, unknown> = { 'aria-readonly': true };
    if (sortable && this.sortState) {
      attributes['aria-sort'] = this.ariaSortStates[this.sortState];
    }
    if (this.isSubHeader) {
      const text = [...this.getLabelChain(), textOf(this.text)].join(' ');
      attributes['aria-label'] = text;
    }
    this.ariaRenderAttributes = { ...this.ariaRenderAttributes, ...attributes };
    this.protoEl.addCls('w-unselectable');
  }

  /** @internal Writes what stands above the cells. */
  writeHeader(out: string[]): void {
    const { id, text, tooltip, tooltipType } = this;
    const part = (name: string) => markup`id="${id}-${name}" data-ref="${name}" role="presentation"`;
    const tip = tooltip ? ` ${tooltipType === 'qtip' ? 'data-qtip' : 'title'}="${htmlEncode(tooltip)}"` : '';
    const leaf = this.isGroupHeader ? '' : ' w-leaf-column-header';
    const empty = this.isEmptyText(text) ? ' w-column-header-inner-empty' : '';
    const wrap = this.headerWrap ? ' w-column-header-inner-wrap' : '';
    out.push(
      markup`<div ${part('titleEl')}${tip} class="w-column-header-inner${leaf}${empty}${wrap}">`,
      `<div ${part('textContainerEl')} class="w-column-header-text-container">`,
      '<div role="presentation" class="w-column-header-text-wrapper">',
      markup`<div ${part('textEl')} class="w-column-header-text ${this._getChildElCls()}">`,
      `<span ${part('textInnerEl')} class="w-column-header-text-inner">${text ?? ''}</span></div>`,
    );
    this.afterText(out);
    out.push('</div></div>');
    if (!this.menuDisabled) {
      out.push(
        markup`<div ${part('triggerEl')} unselectable="on" class="w-column-header-trigger ${this._getChildElCls()}"></div>`,
      );
    }
    out.push('</div>');
  }

  /** Writes what follows the text: by default the words that edited cells are described by. */
  afterText(out: string[]): void {
    const { dirtyText } = this;
    if (dirtyText && !this.isGroupHeader) {
      this.dirtyTextElementId = `${this.id}-dirty-cell-text`;
      out.push(markup`<span id="${this.dirtyTextElementId}" class="w-hidden-offsets">${dirtyText}</span>`);
    }
  }

  override afterRender(): void {
    super.afterRender();
    if (this.getTriggerVisible()) {
      this.updateTriggerVisible(true);
    }
  }

  isEmptyText(text?: string | null): boolean {
    return text == null || text === '' || text === ' ' || text === '&#160;';
  }

  setText(text: string): void {
    this.text = text;
    if (this.rendered) {
      this.textInnerEl.setHtml(text);
      this.titleEl.toggleCls('w-column-header-inner-empty', this.isEmptyText(text));
      this.getRootHeaderCt()?.grid?.ownerGrid?.syncHeaderVisibility?.();
      this.updateLayout();
    }
  }

  /** The texts of the groups that the column is in, the outermost first. */
  getLabelChain(): string[] {
    const labels: string[] = [];
    for (let owner = this.ownerCt; owner?.isColumn; owner = owner.ownerCt) {
      if (owner.text) {
        labels.unshift(textOf(owner.text));
      }
    }
    return labels;
  }

  setMenuActive(menu: Menu | false): void {
    this.activeMenu = menu;
    this.titleEl?.[menu ? 'addCls' : 'removeCls'](this.headerOpenCls);
  }

  override onFocusLeave(event: any): void {
    super.onFocusLeave(event);
    if (this.activeMenu) {
      this.activeMenu.hide();
    }
  }

  /** Width of the menus' triggers, which is the same for all columns of a class. */
  getTriggerElWidth(): number {
    const { triggerEl } = this;
    const cls = this.self as typeof Column;
    if (!cls.triggerElWidth && triggerEl) {
      triggerEl.setStyle('display', 'block');
      // Nothing, while the headers can't be seen: that says nothing of later.
      cls.triggerElWidth = measure(triggerEl, 'width');
      triggerEl.setStyle('display', this.getTriggerVisible() ? 'block' : '');
    }
    return cls.triggerElWidth ?? 0;
  }

  // ---- The cells

  getView(): TableView | null {
    return this.getRootHeaderCt()?.view ?? null;
  }

  getCellId(): string {
    return `w-grid-cell-${this.getItemId()}`;
  }

  getCellSelector(): string {
    const cellSelector = this.getView()?.cellSelector ?? 'td.w-grid-cell';
    return `${cellSelector}.${CSS.escape(this.getCellId())}`;
  }

  getCellInnerSelector(): string {
    return `${this.getCellSelector()} .w-grid-cell-inner`;
  }

  getCellWidth(): number {
    return this.rendered && this.componentLayoutCounter && this.lastBox
      ? this.lastBox.width
      : Number(this.width);
  }

  /** The column's place among all leaf columns, a group's that of its first one. */
  getIndex(): number | false {
    return this.isGroupColumn ? false : (this.getRootHeaderCt()?.getHeaderIndex(this) ?? -1);
  }

  getVisibleIndex(): number | false {
    if (this.visibleIndex !== undefined) {
      return this.visibleIndex;
    }
    return this.isGroupColumn ? false : (this.getRootHeaderCt()?.getVisibleGridColumns().indexOf(this) ?? -1);
  }

  /** An event in one of the cells; false ends it. Column types act on it first. */
  processEvent(type: string, ...args: any[]): boolean | undefined {
    return this.fireEventArgs(type, args);
  }

  // ---- State

  /** Takes over what was saved of the column. Its own sorter takes the place of the store's saved one. */
  applyColumnState(state: Record<string, any>, storeState?: Record<string, any>): void {
    const sorter = storeState?.sorters ? this.getSorter() : null;
    const index = sorter ? storeState?.sorters.findIndex(({ id }: any) => id === sorter.getId()) : -1;
    if (sorter && storeState && index >= 0) {
      sorter.setDirection(storeState.sorters[index].direction);
      storeState.sorters = storeState.sorters.with(index, sorter);
    }
    if (state.columns) {
      this.applyColumnsState(state.columns, storeState);
    }
    for (const name of ['locked', 'sortable'] as const) {
      if (state[name] != null) {
        this[name] = state[name];
      }
    }
    if (state.width != null) {
      this.setWidth(state.width);
    } else if (state.flex != null) {
      this.flex = state.flex;
      this.setWidth(null);
    }
    if (state.hidden != null && state.hidden !== this.hidden) {
      if (this.rendered) {
        this.setHidden(state.hidden);
      } else {
        this.setHiddenState(state.hidden);
      }
    }
  }

  // ---- Width

  /** A width takes the place of a share. */
  override setWidth(width: any): any {
    if (width != null) {
      this.flex = null;
    }
    return super.setWidth(width);
  }

  /** Takes the width of the content. */
  autoSize(): void {
    const root = this.getRootHeaderCt();
    if (!root) {
      return;
    }
    if (!this.isGroupHeader) {
      root.autoSizeColumn(this);
      return;
    }
    suspendLayouts();
    try {
      for (const column of this.getVisibleGridColumns()) {
        root.autoSizeColumn(column);
      }
    } finally {
      resumeLayouts(true);
    }
    this.syncLockableOwner();
  }

  override doDestroy(): void {
    if (this.activeMenu) {
      this.activeMenu.hide();
    }
    destroy(this.field, this.editor);
    this.field = null;
    this.editor = null;
    super.doDestroy();
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    gridcolumn: { type: Column; options: ColumnOptions };
  }
}
