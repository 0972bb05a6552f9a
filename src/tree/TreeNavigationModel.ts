/*
 * Turns keys and clicks on the focused cell of a tree into changes of its nodes. The handlers read
 * the node and column from the event, then either move the position or hand the work on: opening
 * and closing to the view, checking to the panel's tree view. Left and Right defer to the base
 * class while several columns can take focus, unless Ctrl is held.
 */
import { define } from '../core/class/define';
import { join } from '../core/class/join';
import type { TreeNode } from '../data/tree/types';
import type { DovaEvent } from '../event/DovaEvent';
import type { KeyNav } from '../event/KeyNav';
import { keyCodes } from '../event/keyCodes';
import type { Column } from '../grid/column/Column';
import { NavigationModel } from '../grid/NavigationModel';
import type { TreePanel } from './TreePanel';
import type { TreeView } from './TreeView';

/**
 * A value of false still counts as a box; null and undefined mean none.
 */
const hasBox = ({ record }: DovaEvent): boolean => record.get('checked') != null;

const clicks = {
  /** One that has toggled a node means nothing else. */
  onCellClick(this: TreeNavigationModel, ...args: Parameters<NavigationModel['onCellClick']>): unknown {
    NavigationModel.prototype.onCellClick.apply(this, args);
    return args[6].nodeToggled ? false : undefined;
  },
};

/** Walks through a tree by keys: Left and Right close and open nodes, Enter and Space check them. */
export class TreeNavigationModel extends NavigationModel {
  static {
    join(this, clicks);
    define(this, 'Dova.tree.NavigationModel', { alias: 'view.navigation.tree' });
  }

  /** Whether Left and Right lead from cell to cell; with Ctrl they open and close nodes there. */
  get isTreeGrid(): boolean {
    // Columns count unless `cellFocusable` is exactly false: of three visible columns with one set
    // to false, two remain, which makes a tree grid.
    const columns = this.position.view.ownerGrid.getVisibleColumnManager().getColumns();
    return columns.filter(({ cellFocusable }: Column) => cellFocusable !== false).length > 1;
  }

  override onKeyNavCreate(keyNav: KeyNav): void {
    const binding = { fn: this.onAsterisk, scope: this };
    keyNav.map.addBinding([
      { ...binding, key: '8', shift: true },
      { ...binding, key: keyCodes.NUM_MULTIPLY as number },
    ]);
  }

  /**
   * Starts at the root, whichever node has the focus.
   */
  onAsterisk(): void {
    (this.position.view.ownerGrid as TreePanel).expandAll();
  }

  // ---- Keys

  override onKeyLeft(event: DovaEvent): void {
    const { record, position } = event;
    const { view, column } = position;
    if (this.isTreeGrid && !event.ctrlKey) {
      super.onKeyLeft(event);
    } else if (column.isTreeColumn && record.isExpanded() && !record.isLeaf()) {
      (view as TreeView).collapse(record);
    } else if (record.parentNode && view.dataSource.contains(record.parentNode)) {
      // A parent that the data source lacks can't take the position, so it stays where it is.
      this.setPosition(record.parentNode, column, event);
    }
  }

  override onKeyRight(event: DovaEvent): void {
    const { record, position } = event;
    const { view, column } = position;
    if (this.isTreeGrid && !event.ctrlKey) {
      super.onKeyRight(event);
    } else if (record.isExpanded() && !record.isLeaf()) {
      // Children that aren't visible are skipped; with none left, the key does nothing.
      const child = record.childNodes.find((each: TreeNode) => each.data.visible);
      if (child) {
        this.setPosition(child, column, event);
      }
    } else if (column.isTreeColumn && !record.isLeaf()) {
      (view as TreeView).expand(record);
    }
  }

  override onKeyEnter(event: DovaEvent): unknown {
    return hasBox(event) ? this.toggleCheck(event) : super.onKeyEnter(event);
  }

  override onKeySpace(event: DovaEvent): unknown {
    return hasBox(event) ? this.toggleCheck(event) : super.onKeySpace(event);
  }

  /**
   * Goes through the panel because, when it is locked, the focused view may not be the one with
   * the tree's column.
   */
  toggleCheck(event: DovaEvent): void {
    (event.position.view.ownerGrid as TreePanel).getTreeView().onCheckChange(event);
  }
}
