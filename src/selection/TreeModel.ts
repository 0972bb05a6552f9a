import { define } from '../core/class/define';
import type { TreeStore } from '../data/tree/TreeStore';
import type { TreeNode } from '../data/tree/types';
import type { DovaEvent } from '../event/DovaEvent';
import type { TableView } from '../grid/view/TableView';
import type { TreeView } from '../tree/TreeView';
import type { DataViewModelOptions } from './DataViewModel';
import { RowModel } from './RowModel';

export interface TreeModelOptions extends DataViewModelOptions {
  /** Whether a click that opens or closes a node selects it too. */
  selectOnExpanderClick: boolean;
}

/** What finds the expanders of a tree. Of a locked one, only the half with the tree's column knows. */
export const findExpanderSelector = (view?: TableView | null): string | undefined =>
  view?.expanderSelector ?? view?.lockingPartner?.expanderSelector;

/** Whether a click opens or closes a node of a tree. */
export function isOnExpander(event: DovaEvent, view?: TableView | null): boolean {
  const selector = findExpanderSelector(view);
  return event.type === 'click' && !!selector && !!event.getTarget(selector);
}

/** Selects the rows of a tree. Nodes in closed branches stay selected. */
export class TreeModel extends RowModel {
  static {
    define(this, 'Dova.selection.TreeModel', { alias: 'selection.treemodel', selectOnExpanderClick: false });
  }

  declare selectOnExpanderClick: boolean;
  declare store: TreeStore;
  declare view?: TreeView | null;
  /** Whether a refresh of the store takes nodes out that the tree has no more. */
  declare pruneRemovedNodes?: boolean;

  constructor(options?: Partial<TreeModelOptions>) {
    super(options);
  }

  override construct(config?: object): void {
    super.construct(config);
    if (this.pruneRemoved) {
      // Rows go when a branch closes, which means nothing.
      this.pruneRemoved = false;
      this.pruneRemovedNodes = true;
    }
  }

  /** What is missing may be in a branch that opens again. */
  override pruneRemovedOnRefresh(): boolean {
    const { store } = this;
    return !!this.pruneRemovedNodes && !store.isLoading() && !store.hasPendingLoad();
  }

  /** What a load takes out comes back with it, or is missing then. */
  override onNodeRemove(parent: TreeNode | null, node: TreeNode, isMove?: boolean): void {
    super.onNodeRemove(parent, node, isMove || this.store.isClearingForLoad);
  }

  override onStoreLoad(): void {
    this.updateSelectedInstances();
  }

  override vetoSelection(event: DovaEvent): boolean {
    const isVetoed = !this.selectOnExpanderClick && isOnExpander(event, this.view);
    return isVetoed || super.vetoSelection(event);
  }
}
