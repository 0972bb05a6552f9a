import { layoutQueue } from '../../component/members/layoutRequests';
import { DelayedTask } from '../../core/DelayedTask';
import { FunctionUtil } from '../../core/FunctionUtil';
import { resumeLayouts, suspendLayouts } from '../../core/lang';
import { getActiveElement } from '../../dom/elementTabOrder';
import type { DovaEvent } from '../../event/DovaEvent';
import type { Region } from '../../layout/container/borderRegion';
import type { Column } from '../column/Column';
import type { HeaderContainer } from '../header/HeaderContainer';
import type { HalfPanel, LockingPanel } from './Lockable';

interface State {
  /** Follows changes of the columns, a millisecond after the last one. */
  syncLockedWidthTask?: DelayedTask | null;
  /** 0 follows them at once, also while layouts are suspended. */
  syncTaskDelay?: number;
  /** What the locked half goes back to when it doesn't fill the panel any more. */
  lockedPlace?: (Pick<HalfPanel, 'width' | 'flex'> & { regions: [locked: Region, normal: Region] }) | null;
  /** The width that the locked half can take, known after the first layout. Its columns scroll if they need more. */
  lockedRoom?: number;
}

/** Which sides have visible columns. */
interface Sides {
  locked: boolean;
  normal: boolean;
}

export type ColumnSides = typeof columnSides & State;

const splitCls = 'w-grid-locked-split';

/** Moving columns from one half to the other, and the width that this leaves the halves. */
export const columnSides = {
  // ---- The menu of the headers

  modifyHeaderCt(this: LockingPanel): void {
    for (const { headerCt, isLocked } of [this.lockedGrid, this.normalGrid]) {
      headerCt.getMenuItems = this.getMenuItems(headerCt.getMenuItems, isLocked);
      headerCt.showMenuBy = FunctionUtil.createInterceptor(headerCt.showMenuBy, this.showMenuBy);
    }
  },

  /** Has the menu of one half offer to move the column to the other one. */
  getMenuItems(
    this: LockingPanel,
    getOthers: (this: HeaderContainer) => any[],
    isLocked: boolean,
  ): (this: HeaderContainer) => any[] {
    const panel = this;
    return function () {
      return [
        ...getOthers.call(this),
        '-',
        {
          itemId: 'unlockItem',
          iconCls: 'w-hmenu-unlock',
          text: panel.unlockText,
          disabled: !isLocked,
          handler: panel.onUnlockMenuClick,
          scope: panel,
        },
        {
          itemId: 'lockItem',
          iconCls: 'w-hmenu-lock',
          text: panel.lockText,
          disabled: isLocked,
          handler: panel.onLockMenuClick,
          scope: panel,
        },
      ];
    };
  },

  /** Runs before a header container opens the menu for a column. */
  showMenuBy(this: HeaderContainer, _event: DovaEvent | null, _target: any, column: Column): void {
    const menu = this.getMenu();
    if (menu.activeHeader?.destroyed) {
      // Items that change ask what their menu belongs to.
      menu.setOwnerCmp(column, true);
    }
    const [unlockItem, lockItem] = [menu.child('#unlockItem'), menu.child('#lockItem')];
    for (const item of [unlockItem.previousSibling(), unlockItem, lockItem]) {
      item.setVisible(column.lockable !== false);
    }
    if (!lockItem.initialConfig.disabled) {
      lockItem.setDisabled(!column.isLockable());
    }
  },

  onLockMenuClick(this: LockingPanel): void {
    this.lock();
  },

  onUnlockMenuClick(this: LockingPanel): void {
    this.unlock();
  },

  // ---- Moving a column

  /** Moves a column to the locked half: the one whose menu is open, to the end, unless told otherwise. */
  lock(this: LockingPanel, given?: Column, index?: number, headerCt?: HeaderContainer): void {
    const { lockedGrid, normalGrid } = this;
    const column: Column = given ?? normalGrid.headerCt.getMenu().activeHeader;
    if (column.ownerCt && !column.isLockable()) {
      return;
    }
    const scrollers = [normalGrid, lockedGrid].map((grid) => grid.view.getScrollable());
    for (const scroller of scrollers) {
      scroller.suspendPartnerSync();
    }
    try {
      this.changeSide(column, true, index, headerCt ?? lockedGrid.headerCt);
    } finally {
      for (const scroller of scrollers) {
        if (!scroller.destroyed) {
          scroller.resumePartnerSync(scroller === scrollers[0]);
        }
      }
    }
  },

  /** Moves a column to the normal half: the one whose menu is open, to the start, unless told otherwise. */
  unlock(this: LockingPanel, given?: Column, index = 0, headerCt?: HeaderContainer): void {
    const column: Column = given ?? this.lockedGrid.headerCt.getMenu().activeHeader;
    this.changeSide(column, false, index, headerCt ?? this.normalGrid.headerCt);
  },

  changeSide(
    this: LockingPanel,
    column: Column,
    isLocked: boolean,
    index: number | undefined,
    headerCt: HeaderContainer,
  ): void {
    this.changeRows(() => this.moveColumn(column, isLocked, index, headerCt));
  },

  moveColumn(
    this: LockingPanel,
    column: Column,
    isLocked: boolean,
    index: number | undefined,
    headerCt: HeaderContainer,
  ): void {
    const { componentLayoutCounter, lockedGrid, normalGrid } = this;
    const firstRow: number = normalGrid.view.all.startIndex;
    const [to, from] = (isLocked ? [lockedGrid, normalGrid] : [normalGrid, lockedGrid]).map(
      ({ view }) => view,
    );
    fixWidth(column, isLocked);
    suspendLayouts();
    try {
      if (isLocked) {
        this.prepareLockedGrid();
      }
      this.moveToHeader(column, isLocked, index, headerCt);
      if (!from.headerCt.getVisibleGridColumns().length) {
        // That half is about to be hidden.
        to.followRows();
        if (getActiveElement() === from.el?.dom) {
          to.takeOverFocus();
        }
      }
      const sides = this.syncLockedWidth();
      if (sides) {
        this.redrawSides(sides, firstRow);
      }
      if (!this.destroyed) {
        this.fireEvent(isLocked ? 'lockcolumn' : 'unlockcolumn', this, column);
      }
    } finally {
      resumeLayouts(true);
    }
    if (!this.destroyed && this.componentLayoutCounter === componentLayoutCounter) {
      this.syncLockableLayout();
    }
  },

  /** A half that is about to be shown for the first time draws as many rows as the other one. */
  prepareLockedGrid(this: LockingPanel): void {
    const { lockedGrid, normalGrid } = this;
    if (lockedGrid.hidden) {
      const { view } = lockedGrid;
      const height = normalGrid.body?.lastBox?.height ?? normalGrid.view.lastBox?.height;
      if (!lockedGrid.componentLayoutCounter && height) {
        view.bufferedRenderer?.onViewResize(view, 0, height);
      }
      lockedGrid.show();
    }
  },

  moveToHeader(
    this: LockingPanel,
    column: Column,
    isLocked: boolean,
    index: number | undefined,
    headerCt: HeaderContainer,
  ): void {
    const halves = [this.lockedGrid, this.normalGrid];
    const { ownerCt } = column;
    for (const half of halves) {
      half.reconfiguring = true;
    }
    column.ownerCmp = ownerCt;
    try {
      ownerCt?.remove(column, false);
      column.locked = isLocked;
      // The other headers have a stop of the Tab key of their own.
      headerCt.deactivateFocusable(column);
      headerCt.insert(index ?? headerCt.items.length, column);
    } finally {
      column.ownerCmp = null;
      for (const half of halves) {
        half.reconfiguring = false;
      }
    }
  },

  redrawSides(this: LockingPanel, sides: Sides, firstRow: number): void {
    const halves = [...(sides.normal ? [this.normalGrid] : []), ...(sides.locked ? [this.lockedGrid] : [])];
    this.view.redraw(
      (view) => view.refreshView(firstRow),
      halves.map(({ view }) => view),
    );
  },

  // ---- The halves

  /** Has both halves follow their columns, later if many changes are being made. */
  delaySyncLockedWidth(this: LockingPanel): void {
    if (this.reconfiguring) {
      return;
    }
    if (!layoutQueue.layoutSuspendCount || this.syncTaskDelay === 0) {
      this.syncLockedWidth();
    } else {
      this.syncLockedWidthTask ??= new DelayedTask(this.syncLockedWidth, this);
      this.syncLockedWidthTask.delay(1);
    }
  },

  /** Shows the halves that have visible columns, the locked one as wide as these. Answers which ones have. */
  syncLockedWidth(this: LockingPanel): Sides | undefined {
    this.syncLockedWidthTask?.cancel();
    if (this.reconfiguring || !this.hasHalves()) {
      return undefined;
    }
    const { lockedGrid, normalGrid } = this;
    const hasColumns = (grid: HalfPanel) => grid.headerCt.getVisibleGridColumns().length > 0;
    const sides = { locked: hasColumns(lockedGrid), normal: hasColumns(normalGrid) };
    const [hidden, shown] = sides.normal ? [lockedGrid, normalGrid] : [normalGrid, lockedGrid];
    const isLeft = !(sides.locked && sides.normal) && !!hidden.view.el?.contains(getActiveElement());
    suspendLayouts();
    try {
      if (sides.normal) {
        normalGrid.show();
        this.putLockedGridAside();
      } else {
        this.fillWithLockedGrid();
      }
      if (sides.locked || !sides.normal) {
        lockedGrid.show();
      } else {
        lockedGrid.hide();
        if (lockedGrid.view.rendered) {
          lockedGrid.view.clearViewEl(true);
        }
      }
      this.syncLockedSplitter(sides.locked && sides.normal);
    } finally {
      resumeLayouts(true);
    }
    if (isLeft) {
      shown.view.focus();
    }
    return sides;
  },

  /** Nothing but locked columns: they have the whole panel. */
  fillWithLockedGrid(this: LockingPanel): void {
    const { lockedGrid, normalGrid } = this;
    normalGrid.hide();
    if (this.lockedPlace) {
      return;
    }
    const { width, flex, region } = lockedGrid;
    this.lockedPlace = { width, flex, regions: [region, normalGrid.region] };
    lockedGrid.width = null;
    if (region) {
      lockedGrid.setRegion('center');
      normalGrid.setRegion('west');
    } else {
      lockedGrid.flex = 1;
    }
    lockedGrid.removeCls(this.lockedGridCls);
    lockedGrid.updateLayout();
  },

  putLockedGridAside(this: LockingPanel): void {
    const { lockedGrid, normalGrid, lockedPlace } = this;
    if (lockedPlace) {
      const { width, flex, regions } = lockedPlace;
      this.lockedPlace = null;
      Object.assign(lockedGrid, { width, flex });
      if (regions[0]) {
        lockedGrid.setRegion(regions[0]);
        normalGrid.setRegion(regions[1]);
      }
      lockedGrid.addCls(this.lockedGridCls);
    }
    if (this.rendered && this.fitLockedGrid()) {
      lockedGrid.updateLayout();
    }
  },

  /**
   * Makes the locked half as wide as its columns, as far as there is room, unless it has a width of its own. Answers
   * whether it was another.
   */
  fitLockedGrid(this: LockingPanel): boolean {
    const { lockedGrid, lockedPlace } = this;
    const { headerCt } = lockedGrid;
    if (lockedPlace || !lockedGrid.rendered) {
      return false;
    }
    if (lockedGrid.shrinkWrapColumns === undefined) {
      lockedGrid.shrinkWrapColumns = lockedGrid.getSizeModel().width.shrinkWrap;
      lockedGrid.gridPanelBorderWidth = lockedGrid.el.getBorderWidth('lr') + headerCt.el.getBorderWidth('lr');
    } else if (lockedGrid.width !== lockedGrid.columnsWidth) {
      // Somebody has dragged the splitter.
      lockedGrid.shrinkWrapColumns = false;
    }
    if (!lockedGrid.shrinkWrapColumns || headerCt.forceFit) {
      return false;
    }
    const barWidth = this.isBesideBar(lockedGrid) ? (this.barWidth ?? 0) : 0;
    const needed = getColumnsWidth(headerCt) + lockedGrid.gridPanelBorderWidth + barWidth;
    const width = Math.min(needed, this.lockedRoom ?? needed);
    const isNew = width !== lockedGrid.width;
    lockedGrid.width = lockedGrid.columnsWidth = width;
    return isNew;
  },

  syncLockedSplitter(this: LockingPanel, isNeeded: boolean): void {
    const splitter: any = this.items?.items && this.child('splitter');
    if (splitter) {
      splitter.setVisible(isNeeded);
      this.toggleCls(splitCls, isNeeded);
    }
  },
};

/** Notes the width that the column leaves its side with. One that took a share there gets a width of its own. */
function fixWidth(column: any, isLocked: boolean): void {
  const [left, entered] = isLocked ? ['unlockedWidth', 'lockedWidth'] : ['lockedWidth', 'unlockedWidth'];
  const width = column.lastBox?.width ?? column.width;
  column[left as string] = width;
  if (column.flex) {
    column.width = column[entered as string] ?? width;
    column[entered as string] = null;
    column.flex = null;
  }
}

/** Columns that take a share of the width have no say in it: they get as much as one that nobody gave a width. */
function getColumnsWidth(headerCt: HeaderContainer): number {
  const { defaultWidth } = headerCt;
  return headerCt
    .getVisibleGridColumns()
    .reduce(
      (sum, { flex, width, minWidth }) =>
        sum + (flex ? Math.max(minWidth ?? 0, defaultWidth) : Number(width) || 0),
      0,
    );
}
