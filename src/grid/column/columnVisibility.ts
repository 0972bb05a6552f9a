import { resumeLayouts, suspendLayouts } from '../../core/lang';
import { HeaderContainer } from '../header/HeaderContainer';
import type { Column } from './Column';

export type ColumnVisibility = typeof columnVisibility;

const isHeaderContainer = (component: any): boolean => !!component?.isRootHeader || !!component?.isColumn;

/** The columns of a header container that can be seen. */
const visibleColumnsOf = (headerCt: any): any[] =>
  (headerCt.items?.items ?? []).filter((column: any) => column.isColumn && !column.hidden);

/** Showing and hiding columns: a group goes with its last one and comes back with it. */
export const columnVisibility = {
  hide(this: Column): HeaderContainer {
    const { ownerCt } = this;
    const root = this.getRootHeaderCt();
    if (!ownerCt || ownerCt.constructing || !root) {
      return HeaderContainer.prototype.hide.call(this);
    }
    if (this.rendered && !this.isVisible()) {
      return this;
    }
    if (this.rendered && root.forceFit && this.flex && !this.isGroupHeader) {
      this.savedWidth = this.getWidth();
      this.flex = null;
    }
    suspendLayouts();
    try {
      root.beginChildHide();
      try {
        this.hideWithOwner();
      } finally {
        root.endChildHide();
      }
      root.onHeaderHide(this);
    } finally {
      resumeLayouts(true);
    }
    this.syncLockableOwner();
    return this;
  },

  /** The last column of a group takes it along, and is remembered there. */
  hideWithOwner(this: Column): void {
    const { ownerCt } = this;
    if (ownerCt.isGroupHeader) {
      const [first, ...more] = visibleColumnsOf(ownerCt);
      if (first === this && !more.length) {
        if (!this.isGroupHeader) {
          ownerCt.lastHiddenHeader = this;
        }
        ownerCt.hide();
      }
    }
    HeaderContainer.prototype.hide.call(this);
  },

  show(this: Column): HeaderContainer {
    const { ownerCt } = this;
    const root = this.getRootHeaderCt();
    if (!ownerCt || ownerCt.constructing || !root) {
      return HeaderContainer.prototype.show.call(this);
    }
    if (this.isVisible()) {
      return this;
    }
    // Groups have the widths of their columns.
    if (this.rendered && root.forceFit && !root.applyingState && !this.isGroupHeader) {
      root.applyForceFit(this);
    }
    suspendLayouts();
    try {
      HeaderContainer.prototype.show.call(this);
      if (this.isSubHeader && ownerCt.hidden) {
        ownerCt.show();
      }
      if (this.isGroupHeader) {
        this.maybeShowNestedGroupHeader();
      }
      root.onHeaderShow(this);
    } finally {
      resumeLayouts(true);
    }
    this.syncLockableOwner();
    return this;
  },

  hasVisibleChildColumns(this: Column): boolean {
    return visibleColumnsOf(this).length > 0;
  },

  /** Whether the menu may offer to hide the column. The last one that has a menu stays. */
  isHideable(this: Column): boolean {
    let candidate: any = this;
    for (let owner = this.ownerCt; this.hideable && isHeaderContainer(owner); owner = owner.ownerCt) {
      const others = visibleColumnsOf(owner).filter((each) => each !== candidate && !each.menuDisabled);
      if (others.length) {
        return true;
      }
      candidate = owner;
    }
    return false;
  },

  /** Whether the column can go to the locked side: something has to stay on this one. */
  isLockable(this: Column): boolean {
    for (
      let owner = this.ownerCt;
      this.lockable !== false && isHeaderContainer(owner);
      owner = owner.ownerCt
    ) {
      if (visibleColumnsOf(owner).length > 1) {
        return true;
      }
    }
    return false;
  },

  isLocked(this: Column): boolean {
    for (let column: any = this; column?.isColumn; column = column.ownerCt) {
      if (column.locked) {
        return true;
      }
    }
    return false;
  },

  /** Lets the halves of a locking panel follow what has changed in one of them. */
  syncLockableOwner(this: Column): void {
    const grid = this.getRootHeaderCt()?.grid;
    if (grid?.ownerGrid?.lockable && grid.rendered && grid.isLayoutRoot()) {
      grid.ownerGrid.syncLockableLayout?.();
    }
  },
};
