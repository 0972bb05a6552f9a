import { FocusableContainer } from '../../component/FocusableContainer';
import { PluginManager } from '../../component/PluginManager';
import { Container, type ContainerEvents, type ContainerOptions } from '../../container/Container';
import { ClassManager } from '../../core/class/ClassManager';
import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { destroy, emptyFn, resumeLayouts, suspendLayouts } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import { XTemplate } from '../../core/text/XTemplate';
import { asap } from '../../core/timers';
import type { DovaEvent } from '../../event/DovaEvent';
import { ColumnManager } from '../ColumnManager';
import type { Column, ColumnItem } from '../column/Column';
import type { TablePanel } from '../panel/TablePanel';
import type { HeaderReorderer } from '../plugin/HeaderReorderer';
import type { HeaderResizer } from '../plugin/HeaderResizer';
import type { TableView } from '../view/TableView';
import { type ColumnLists, columnLists } from './columnLists';
import { type ColumnState, columnState } from './columnState';
import { type HeaderInput, headerInput } from './headerInput';
import { type HeaderMenu, type HeaderMenuPopup, headerMenu } from './headerMenu';

/** What listeners of a header container, and of the panel around it, hear of its columns. */
export interface HeaderEvents {
  columnresize: [headerCt: HeaderContainer, column: Column, width: number];
  columnmove: [headerCt: HeaderContainer, column: Column, from: number, to: number];
  columnhide: [headerCt: HeaderContainer, column: Column];
  columnshow: [headerCt: HeaderContainer, column: Column];
  /** Columns have come, gone, moved, been shown or hidden. */
  columnschanged: [headerCt: HeaderContainer];
  sortchange: [headerCt: HeaderContainer, column: Column, direction: 'ASC' | 'DESC'];
  /** False keeps the selection model from acting on the click. */
  headerclick: [headerCt: HeaderContainer, column: Column, event: DovaEvent, target: HTMLElement];
  headercontextmenu: [headerCt: HeaderContainer, column: Column, event: DovaEvent, target: HTMLElement];
  /** False keeps the menu from opening. */
  headertriggerclick: [headerCt: HeaderContainer, column: Column, event: DovaEvent, target: HTMLElement];
}

export interface HeaderContainerEvents extends ContainerEvents, HeaderEvents {
  menucreate: [headerCt: HeaderContainer, menu: HeaderMenuPopup];
}

export interface HeaderContainerOptions extends Omit<ContainerOptions, 'items'> {
  items: readonly ColumnItem[];
  /** Whether the menu offers to sort. */
  sortable: boolean;
  /** Whether a click on a title sorts. */
  sortOnClick: boolean;
  enableColumnHide: boolean;
  enableColumnMove: boolean;
  enableColumnResize: boolean;
  /** Lets the columns fill the width at all times. */
  forceFit: boolean;
  columnLines: boolean;
  /** Keeps columns in their groups when they are dragged. */
  sealed: boolean;
  /** Width of columns that have neither `width` nor `flex`. */
  defaultWidth: number;
  /** The table panel. */
  grid: TablePanel;
  /** Texts and icons of the menu. */
  sortAscText: string;
  sortDescText: string;
  sortClearText: string;
  columnsText: string;
  menuSortAscCls: string;
  menuSortDescCls: string;
  menuColsIcon: string;
  listeners: Listeners<HeaderContainerEvents> | null;
}

export interface HeaderContainer
  extends Omit<HeaderContainerOptions, keyof ContainerOptions>,
    FocusableContainer,
    ColumnLists,
    ColumnState,
    Omit<HeaderInput, keyof FocusableContainer>,
    HeaderMenu {}

/** Stands in for the layout of a column without columns of its own, which has no items to lay out. */
const noLayout = {
  initialized: true,
  setupRenderTpl: emptyFn,
  finishRender: emptyFn,
  getContentTarget: () => null,
};

/**
 * Holds the columns of a table panel. The outermost one, the root header, tells the panel of all changes; columns are
 * header containers too, so that they can have columns of their own.
 */
export class HeaderContainer extends Container {
  static {
    join(this, columnLists, columnState, headerInput, headerMenu);
    define(this, 'Dova.grid.header.Container', {
      wtype: 'headercontainer',
      mixins: { focusablecontainer: FocusableContainer },
      baseCls: 'w-grid-header-ct',
      border: true,
      dock: 'top',
      weight: 100,
      defaultType: 'gridcolumn',
      detachOnRemove: false,
      defaultWidth: 100,
      sortable: true,
      sortOnClick: true,
      enableColumnHide: true,
      enableFocusableContainer: false,
      tabGuard: false,
      blockEvents: false,
      dragging: false,
      childHideCount: 0,
      // A table has nothing but rows of cells.
      tabGuardTpl: new XTemplate(
        '<span id="{id:htmlEncode}-{tabGuardEl}" data-ref="{tabGuardEl}" class="w-tab-guard w-tab-guard-{tabGuard}" role="row">',
        '<span role="gridcell"></span></span>',
      ),
      sortAscText: 'Sort Ascending',
      sortDescText: 'Sort Descending',
      sortClearText: 'Clear Sort',
      columnsText: 'Columns',
      menuSortAscCls: 'w-hmenu-sort-asc',
      menuSortDescCls: 'w-hmenu-sort-desc',
      menuColsIcon: 'w-cols-icon',
      headerOpenCls: 'w-column-header-open',
    });
  }

  /** The table view that shows the columns. */
  declare view?: TableView;
  declare isColumn?: true;
  declare isGroupHeader?: boolean;
  declare isTreeColumn?: true;
  declare isRootHeader?: boolean;
  /** Of the root header of locked columns. */
  declare lockedCt?: boolean;
  /** The leaf columns, and those of them that can be seen. */
  declare columnManager?: ColumnManager;
  declare visibleColumnManager?: ColumnManager;
  declare resizer: HeaderResizer;
  declare reorderer?: HeaderReorderer;
  /** Class of a column's title while the menu is open for it. */
  declare headerOpenCls: string;
  /** Set by the panel while the headers are out of sight. */
  declare hiddenHeaders?: boolean;
  /** While true, clicks on headers mean nothing. */
  declare blockEvents: boolean;
  /** While true, a header is being resized or dragged. */
  declare dragging: boolean;
  /** While true, a dropped header moves within the panel. */
  declare isDDMoveInGrid?: boolean;
  /** While true, saved state is putting the columns in order. */
  declare applyingState?: boolean;
  /** How many hides are under way: hiding its last column hides a group. */
  declare childHideCount: number;
  /** Keeps a group that is empty while a header is being dropped. */
  declare isNestedParent?: boolean;
  /** The column of a group that was hidden last, when it was the last visible one. */
  declare lastHiddenHeader?: Column | null;
  /** Whether the columns are wider than the panel; kept by the layout. */
  declare tooNarrow?: boolean;
  /** Where a column stood among the visible ones before it moved. */
  declare visibleFromIdx?: number;

  constructor(options?: Partial<HeaderContainerOptions>) {
    super(options as Partial<ContainerOptions>);
  }

  override initComponent(): void {
    const isRoot = !this.isColumn;
    this.defaults = { ...this.defaults } as never;
    if (isRoot) {
      this.isRootHeader = true;
      this.resizer = this.enableColumnResize ? this.addHeaderPlugin('gridheaderresizer') : undefined;
      this.reorderer = this.enableColumnMove ? this.addHeaderPlugin('gridheaderreorderer') : undefined;
    }
    if (this.isLeaf()) {
      this.initLeaf();
    } else {
      this.layout = { type: 'gridcolumn', align: 'stretch', ...this.getInitialLayout() };
      if (this.columnLines != null) {
        (this.defaults as any).columnLines = this.columnLines;
      }
      this.columnManager = new ColumnManager(false, this);
      this.visibleColumnManager = new ColumnManager(true, this);
    }
    if (isRoot) {
      this.initRoot();
    }
    super.initComponent();
  }

  private getInitialLayout(): object | null {
    const layout: any = Object.hasOwn(this, 'layout') ? this.layout : null;
    return typeof layout === 'string' ? { type: layout } : layout;
  }

  private initRoot(): void {
    const { grid, columnManager, visibleColumnManager } = this;
    if (!this.hiddenHeaders) {
      this.enableFocusableContainer = true;
      this.tabGuard = true;
      this.ariaRole = 'rowgroup';
    }
    if (grid) {
      Object.assign(grid, { columnManager, visibleColumnManager });
    }
  }

  private initLeaf(): void {
    (this as any).isContainer = false;
    (this as any).isFocusableContainer = false;
    if (!Object.hasOwn(this.initialConfig, 'focusable')) {
      this.focusable = true;
    }
    this.layout = null;
  }

  /** A plug-in for headers, which may not be part of the application. */
  private addHeaderPlugin(ptype: string): any {
    if (!ClassManager.getByAlias(`plugin.${ptype}`)) {
      return undefined;
    }
    const plugin = PluginManager.create({}, ptype, this);
    this.plugins = [...[this.plugins ?? []].flat(), plugin];
    return plugin;
  }

  /** Whether this is a column that shows cells, not one that holds others. */
  isLeaf(): boolean {
    return !!this.isColumn && !this.isGroupHeader;
  }

  override getLayout(): any {
    return this.isLeaf() ? noLayout : super.getLayout();
  }

  initFocusableContainer(clearChildren?: boolean): void {
    if (this.hiddenHeaders) {
      // Out of sight they are no stops of the Tab key, neither together nor one by one.
      this.focusableKeyNav?.destroy();
      this.focusableKeyNav = null;
      this.clearFocusables();
      this.activateFocusableContainer(false);
    } else if (!this.isColumn) {
      FocusableContainer.prototype.initFocusableContainer.call(this, clearChildren);
    }
  }

  /** True for the lines that the theme has. */
  override setBorder(border: any, target?: any): void {
    if (border === true) {
      this.border = true;
    } else {
      super.setBorder(border, target);
    }
  }

  override initEvents(): void {
    super.initEvents();
    if (this.isRootHeader) {
      this.initHeaderEvents();
    }
  }

  override isLayoutRoot(): boolean {
    return !this.hiddenHeaders && super.isLayoutRoot();
  }

  override lookupComponent(given: any): any {
    const column = super.lookupComponent(given);
    if (
      !given.isComponent &&
      column?.isColumn &&
      !column.isGroupHeader &&
      column.width == null &&
      !column.flex
    ) {
      column.width = this.defaultWidth;
    }
    return column;
  }

  override getRefItems(deep?: boolean): any[] {
    const items = super.getRefItems(deep);
    return this.menu ? [...items, this.menu] : items;
  }

  getRootHeaderCt(): HeaderContainer | null {
    return this.isRootHeader ? this : (this.up('[isRootHeader]') ?? null);
  }

  // ---- Columns that come, go and move

  override onAdd(column: any, index?: number): void {
    super.onAdd(column, index);
    this.onHeadersChanged(column, !!this.getRootHeaderCt()?.isDDMoveInGrid);
    this.fireRootEvent('add', column, index);
  }

  override onRemove(column: any, destroying?: boolean): void {
    super.onRemove(column, destroying);
    if (this.destroying || this.destroyed) {
      return;
    }
    const root = this.getRootHeaderCt();
    if (root?.isDDMoveInGrid) {
      this.purgeHeaderCtCache(this);
    } else {
      this.onHeadersChanged(column, false);
    }
    this.fireRootEvent('remove', column);
    const { ownerCt } = this;
    const isEmptied = this.isGroupHeader && !this.items.length && !root?.applyingState;
    if (isEmptied && !this.isNestedParent && ownerCt) {
      if (column.rendered) {
        this.detachComponent(column);
      }
      // The removal under way ends with the end of the group.
      this.destroyAfterRemoving = true;
      suspendLayouts();
      try {
        ownerCt.remove(this, false);
      } finally {
        resumeLayouts(true);
      }
    }
  }

  /** Tells the root header's listeners of what happens in groups. */
  private fireRootEvent(event: string, ...args: unknown[]): void {
    const root = this.isRootHeader ? null : this.getRootHeaderCt();
    if (root?.hasListeners[event]) {
      root.fireEvent(event, root, ...args);
    }
  }

  override move(given: any, to: number): any {
    const column = typeof given === 'number' ? this.items.getAt(given) : given;
    column.visibleFromIdx = this.getRootHeaderCt()?.visibleColumnManager?.getHeaderIndex(column);
    return super.move(given, to);
  }

  override onMove(column: any, from: number, to: number): void {
    super.onMove(column, from, to);
    const root = this.getRootHeaderCt();
    this.onHeadersChanged(column, true);
    if (root) {
      const { visibleFromIdx } = column;
      const index = root.visibleColumnManager?.getHeaderIndex(column) as number;
      const count = column.isGroupHeader ? column.getVisibleGridColumns().length : 1;
      root.onHeaderMoved(column, count, visibleFromIdx, index >= visibleFromIdx ? index + 1 : index);
    }
  }

  /** Columns have come, gone or moved somewhere below. The panel can be left to hear of it in another way. */
  onHeadersChanged(column: Column | null, suppressGridNotice?: boolean): void {
    const root = this.getRootHeaderCt();
    this.purgeHeaderCtCache(this);
    if (root) {
      root.onColumnsChanged();
      if (!suppressGridNotice && !root.applyingState) {
        root.grid?.onHeadersChanged(root, column);
      }
    }
  }

  onColumnsChanged(): void {
    this.discardColumnsMenu();
    if (this.rendered) {
      this.fireEvent('columnschanged', this);
    }
  }

  onHeaderMoved(column: Column, count: number, from: number, to: number): void {
    if (this.rendered) {
      this.grid?.onHeaderMove(this, column, count, from, to);
      this.fireEvent('columnmove', this, column, from, to);
    }
  }

  onOwnerGridReconfigure(storeChanged: boolean, columnsChanged: boolean): void {
    if ((storeChanged || columnsChanged) && this.rendered && !this.destroying) {
      this.initFocusableContainer();
    }
  }

  // ---- Columns that are shown, hidden and resized

  onHeaderShow(column: Column): void {
    const { grid } = this;
    if (!grid) {
      return;
    }
    if (this.forceFit) {
      this.flex = null;
    }
    if (column.isGroupHeader && !column.hasVisibleChildColumns()) {
      const { lastHiddenHeader } = column;
      const isHere = lastHiddenHeader?.ownerCt === column;
      for (const each of isHere ? [lastHiddenHeader] : column.items.items.slice()) {
        each.show();
      }
    }
    this.onVisibilityChange(column, true);
    grid.onHeaderShow(this, column);
    this.fireEvent('columnshow', this, column);
    this.fireEvent('columnschanged', this);
  }

  onHeaderHide(column: Column): void {
    const { grid } = this;
    if (grid) {
      this.onVisibilityChange(column, false);
      grid.onHeaderHide(this, column);
      this.fireEvent('columnhide', this, column);
      this.fireEvent('columnschanged', this);
    }
  }

  private onVisibilityChange(column: Column, visible: boolean): void {
    this.purgeHeaderCtCache(column.ownerCt);
    if (column.isGroupHeader) {
      for (const group of [column, ...column.query('[isGroupHeader]')]) {
        group.purgeCache();
      }
    }
    this.syncMenuItem(column, visible);
  }

  onHeaderResize(column: Column, width: number): void {
    this.grid?.onHeaderResize(this, column, width);
    this.fireEvent('columnresize', this, column, width);
  }

  beginChildHide(): void {
    this.childHideCount++;
  }

  endChildHide(): void {
    this.childHideCount--;
  }

  // ---- Sorting

  /** Shows at the columns how the store is sorted. */
  setSortState(): void {
    const store = this.findParentBy((owner: any) => owner.store)?.store;
    const sorters = store?.getSorters();
    for (const column of sorters ? this.getVisibleGridColumns() : []) {
      const own = column.getSorter();
      column.setSortState(own ? (sorters.contains(own) ? own : null) : sorters.get(column.getSortParam()));
    }
  }

  /** Ignores the click that ends a drag. */
  blockNextEvent(): void {
    this.blockEvents = true;
    asap(() => {
      this.blockEvents = false;
    });
  }

  override doDestroy(): void {
    this.menuTask?.cancel();
    destroy(this.columnManager, this.visibleColumnManager, this.menu);
    this.menu = null;
    super.doDestroy();
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    headercontainer: { type: HeaderContainer; options: HeaderContainerOptions };
  }
}
