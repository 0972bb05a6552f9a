import type { Container } from '../../container/Container';
import type { Column } from '../column/Column';
import type { HeaderContainer } from './HeaderContainer';

interface State {
  /** Lists kept until `purgeCache`: the leaf columns, the visible ones, and the descendants that can be hidden. */
  gridDataColumns?: Column[] | null;
  gridVisibleColumns?: Column[] | null;
  hideableColumns?: Column[] | null;
}

export type ColumnLists = typeof columnLists & State;

/** Appends the leaf columns below a header container, in their order. */
function collectLeaves(
  headerCt: HeaderContainer,
  isHidden: boolean,
  leaves: Column[],
  first: number,
): Column[] {
  for (const column of headerCt.items?.items ?? []) {
    if (column.isGroupHeader) {
      column.visibleIndex = first + leaves.length;
      collectLeaves(column, isHidden || column.hidden, leaves, first);
    } else {
      column.hiddenAncestor = isHidden;
      leaves.push(column);
    }
  }
  return leaves;
}

/** The columns below a header container as flat lists, which are made when somebody asks for them. */
export const columnLists = {
  /** The leaf columns, hidden ones included. Nobody may change the list. */
  getGridColumns(this: HeaderContainer): Column[] {
    if (!this.gridDataColumns) {
      const root = this.getRootHeaderCt();
      if (root && root !== this && !root.gridDataColumns) {
        // The root header tells the groups where they stand.
        root.getGridColumns();
      }
      const isHidden = !!this.isColumn && (this.hidden || this.isColumnHidden(root));
      const leaves = collectLeaves(this, isHidden, [], (this as unknown as Column).visibleIndex ?? 0);
      this.gridDataColumns = leaves;
      if (this.isRootHeader) {
        const visible = leaves.filter((column) => !column.hidden && !column.hiddenAncestor);
        for (const column of leaves) {
          column.isFirstVisible = column === visible[0];
          column.isLastVisible = column === visible.at(-1);
          if (this.enableFocusableContainer && column.focusable) {
            // Those in groups are nobody's items that the arrow keys know of.
            column.focusableContainer = this;
          }
        }
      }
    }
    return this.gridDataColumns;
  },

  /** The leaf columns that neither are hidden nor lie in a hidden group. */
  getVisibleGridColumns(this: HeaderContainer): Column[] {
    this.gridVisibleColumns ??= this.getGridColumns().filter(
      (column) => !column.hidden && !column.hiddenAncestor,
    );
    return this.gridVisibleColumns;
  },

  getHideableColumns(this: HeaderContainer): Column[] {
    this.hideableColumns ??= this.query('[hideable]') as Column[];
    return this.hideableColumns;
  },

  getColumnCount(this: HeaderContainer): number {
    return this.getGridColumns().length;
  },

  /** Width of all visible columns together. */
  getTableWidth(this: HeaderContainer): number {
    return this.getVisibleGridColumns().reduce((sum, column) => sum + (column.getCellWidth() || 0), 0);
  },

  getHeaderIndex(this: HeaderContainer, column: Column | null | undefined): number {
    this.columnManager ??= this.getRootHeaderCt()?.columnManager;
    return this.columnManager?.getHeaderIndex(column) ?? -1;
  },

  getHeaderAtIndex(this: HeaderContainer, index: number): Column | null {
    this.columnManager ??= this.getRootHeaderCt()?.columnManager;
    return this.columnManager?.getHeaderAtIndex(index) ?? null;
  },

  getVisibleHeaderClosestToIndex(this: HeaderContainer, index: number): Column | null {
    this.visibleColumnManager ??= this.getRootHeaderCt()?.visibleColumnManager;
    return this.visibleColumnManager?.getVisibleHeaderClosestToIndex(index) ?? null;
  },

  /** Whether a group around the column, below a root header, is hidden. */
  isColumnHidden(this: HeaderContainer, rootHeader?: HeaderContainer | null): boolean {
    for (let owner = this.ownerCt; owner?.isColumn && owner !== rootHeader; owner = owner.ownerCt) {
      if (owner.hidden) {
        return true;
      }
    }
    return false;
  },

  // ---- Groups in groups

  isNested(this: HeaderContainer): boolean {
    return !!this.getRootHeaderCt()?.down('[isNestedParent]');
  },

  /** Whether the column is all that can be seen of its owner. */
  isNestedGroupHeader(this: HeaderContainer): boolean {
    const visible = this.ownerCt?.items.items.filter((column: Column) => !column.hidden) ?? [];
    return visible.length === 1 && visible[0] === this;
  },

  maybeShowNestedGroupHeader(this: HeaderContainer): void {
    const [column, ...more] = this.items?.items ?? [];
    if (column?.hidden && !more.length) {
      column.show();
    }
  },

  /** Notes, while a single group is dropped onto another one, that the target's owner has to stay. */
  setNestedParent(this: HeaderContainer, target: Column): void {
    const isAlone = (owner?: Container | null) => owner?.items.length === 1;
    target.isNestedParent = false;
    target.ownerCt.isNestedParent = isAlone(this.ownerCt) && isAlone(target.ownerCt);
  },

  // ---- Forgetting

  /** Forgets the lists of a header container and of all around it. */
  purgeHeaderCtCache(this: HeaderContainer, headerCt: HeaderContainer): void {
    for (let each = headerCt; each?.purgeCache; each = each.isRootHeader ? null : each.ownerCt) {
      each.purgeCache();
    }
  },

  purgeCache(this: HeaderContainer): void {
    this.gridDataColumns = null;
    this.gridVisibleColumns = null;
    this.hideableColumns = null;
    if (!this.isLeaf()) {
      this.columnManager?.invalidate();
      this.visibleColumnManager?.invalidate();
    }
  },
};
