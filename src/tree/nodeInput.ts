import { resumeLayouts, suspendLayouts } from '../core/lang';
import type { TreeNode } from '../data/tree/types';
import type { DovaEvent } from '../event/DovaEvent';
import { TableView } from '../grid/view/TableView';
import { combineChecks } from './nodeChecks';
import type { TreeColumn } from './TreeColumn';
import type { TreeView } from './TreeView';

interface CheckOptions {
  /** False leaves the nodes below as they are. */
  propagateCheck?: boolean;
  /** False leaves the node above as it is. */
  checkParent?: boolean;
}

export type NodeInput = typeof nodeInput;

/** What clicks on nodes do, and their check boxes. */
export const nodeInput = {
  /** A click in the tree's column may be meant for the check box or for what opens the node. */
  onCellClick(
    this: TreeView,
    cell: HTMLElement,
    cellIndex: number,
    record: TreeNode,
    row: HTMLElement,
    recordIndex: number,
    event: DovaEvent,
  ): unknown {
    const { column } = event.position;
    if (column?.isTreeColumn) {
      if (event.getTarget(this.checkboxSelector, cell) && record.get('checked') != null) {
        this.onCheckChange(event);
        event.stopSelection ||= !!(column as TreeColumn).stopSelection;
      } else if (event.getTarget(this.expanderSelector, cell) && record.isExpandable()) {
        this.getNavigationModel().setPosition(event.position);
        this.toggle(record, event.ctrlKey);
        event.nodeToggled = true;
      }
    }
    return this.destroyed
      ? false
      : TableView.prototype.onCellClick.call(this, cell, cellIndex, record, row, recordIndex, event);
  },

  /** Checks the node of an event, or takes its mark away. One that is checked in part becomes so altogether. */
  onCheckChange(this: TreeView, event: DovaEvent): void {
    const { record } = event;
    const checked = record.get('checked');
    this.setChecked(record, checked === 1 || !checked, event);
  },

  /** Changes the check box of a node, and those below and above it as the panel's `checkPropagation` says. */
  setChecked(
    this: TreeView,
    node: TreeNode,
    checked: boolean | 1,
    event?: DovaEvent,
    options: CheckOptions = {},
  ): void {
    suspendLayouts();
    this.store.beginUpdate();
    try {
      this.applyCheck(node, checked, event, options);
    } finally {
      this.store?.endUpdate();
      resumeLayouts(true);
    }
  },

  applyCheck(
    this: TreeView,
    node: TreeNode,
    checked: boolean | 1,
    event: DovaEvent | undefined,
    { propagateCheck, checkParent }: CheckOptions,
  ): void {
    const { checkPropagation, triStateCheckbox } = this.ownerGrid;
    const mode = this.checkPropagationFlags[String(checkPropagation).toLowerCase()] ?? 0;
    const partial = triStateCheckbox ? 1 : false;
    const { childNodes, parentNode } = node;
    let value = checked;
    if (this.fireEvent('beforecheckchange', node, node.get('checked'), event) === false || this.destroyed) {
      return;
    }
    if (mode & 1 && propagateCheck !== false && checked !== 1 && childNodes.length) {
      for (const child of childNodes.slice()) {
        this.setChecked(child, checked, event, { checkParent: false });
      }
      // Listeners may have kept some as they were.
      value = combineChecks(childNodes, partial);
    }
    if (this.destroyed || node.get('checked') === value) {
      return;
    }
    node.hasPassedCheck = propagateCheck === false || node.isLoaded();
    node.set('checked', value);
    this.fireEvent('checkchange', node, value, event);
    if (mode & 2 && checkParent !== false && parentNode?.get('checked') != null && !this.destroyed) {
      this.setChecked(parentNode, combineChecks(parentNode.childNodes, partial), event, {
        propagateCheck: false,
      });
    }
  },

  /** The children of a node have come. Whoever has changed its own box before they were there meant them, too. */
  passCheckDown(this: TreeView, node: TreeNode): void {
    const hasBoxes = node.childNodes.some((each) => each.get('checked') != null);
    if (!node.hasPassedCheck && hasBoxes && node.isModified('checked') && node.get('checked') !== 1) {
      this.setChecked(node, node.get('checked'));
    }
    node.hasPassedCheck = true;
  },

  /** Has the box of a node, and of those above it, fit the boxes below: others may lie there now. */
  syncCheck(this: TreeView, node: TreeNode): void {
    const { checkPropagation, triStateCheckbox } = this.ownerGrid;
    const mode = this.checkPropagationFlags[String(checkPropagation).toLowerCase()] ?? 0;
    const checked = node.get('checked');
    const saysMore = node.childNodes.some((each) => each.get('checked') != null) || checked === 1;
    const fitting = combineChecks(node.childNodes, triStateCheckbox ? 1 : false);
    if (mode & 2 && checked != null && saysMore && checked !== fitting) {
      this.setChecked(node, fitting, undefined, { propagateCheck: false });
    }
  },

  /** All nodes that are checked, also in part. */
  getChecked(this: TreeView): TreeNode[] {
    const checked: TreeNode[] = [];
    this.node?.cascade((each) => {
      if (each.data.checked) {
        checked.push(each);
      }
    });
    return checked;
  },

  isItemChecked(this: TreeView, record: TreeNode): unknown {
    return record.get('checked');
  },
};
