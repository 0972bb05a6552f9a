import type { Observable } from '../../core/Observable';
import type { TreePanel } from '../../tree/TreePanel';
import type { Model } from '../model/Model';
import type { DataProxy } from '../proxy/DataProxy';
import type { NodeRecord } from './NodeInterface';
import type { NodeChanges } from './nodeChanges';
import type { NodeExpansion } from './nodeExpansion';
import type { NodeQueries } from './nodeQueries';

/** A record that is a node of a tree. */
export interface TreeNode
  extends Model,
    Omit<Observable, keyof Model>,
    NodeQueries,
    NodeChanges,
    NodeExpansion,
    NodeRecord {
  readonly isNode: true;
  parentNode: TreeNode | null;
  firstChild: TreeNode | null;
  lastChild: TreeNode | null;
  previousSibling: TreeNode | null;
  nextSibling: TreeNode | null;
  childNodes: TreeNode[];
  /** Only the root knows its store; the other nodes find it through the root. */
  treeStore?: TreeStoreHooks | null;
  store?: TreeStoreHooks | null;
  /** Entity name of the records that the node makes of its children's data. */
  readonly childType?: string | null;
  /** Whether the data that has come for the node last has it open. */
  comesOpen?: boolean;
  /** Set by tree views. */
  isExpandingOrCollapsing?: boolean;
  /** Set by tree views: whether a change of its check box isn't, or no longer, meant for children that are to come. */
  hasPassedCheck?: boolean;
  /** The row in which the node stood when it was removed. */
  removedFrom?: number;
  /** The topmost of those that were removed with it. */
  removedWith?: TreeNode;
  onRegisterTreeNode?(store: TreeStoreHooks): void;
  onUnregisterTreeNode?(store: TreeStoreHooks): void;
}

/** The place of removed nodes among the rows: index and count. An index of -1 means that there are no rows. */
export type RowRange = [number, number] | [];

export type Completion = (children: TreeNode[], ...args: any[]) => void;

/** What nodes call on the store whose tree they are in. */
export interface TreeStoreHooks {
  /** Not 0 while nodes are filled with loaded children. */
  bulkUpdate: number;
  /** Whether expanding the children of a node expands only the first. */
  singleExpand?: boolean;
  /** The tree panel that shows the store. */
  ownerTree?: TreePanel | null;
  /** Nodes that have been opened or closed, of which views hear when all are. */
  toggledNodes?: Set<TreeNode> | null;
  destroyed: boolean;

  beginFill(): void;
  endFill(parent: TreeNode, nodes: TreeNode[]): void;
  registerNode(node: TreeNode, deep?: boolean): void;
  noteArrivalBelow(node: TreeNode): void;
  onNodeAppend(parent: TreeNode | null, node: TreeNode, index: number): void;
  onNodeInsert(parent: TreeNode | null, node: TreeNode, index: number): void;
  beforeNodeRemove(parent: TreeNode | null, nodes: TreeNode[], isMove: boolean, range: RowRange): void;
  onNodeRemove(parent: TreeNode | null, nodes: TreeNode[], isMove: boolean, range: RowRange): void;
  noteCleared(node: TreeNode): void;
  onNodeSort(node: TreeNode, children: TreeNode[]): void;
  onBeforeNodeExpand(node: TreeNode, completion: Completion, scope: any, args: any[]): void;
  onNodeExpand(node: TreeNode, children: TreeNode[]): void;
  onNodeCollapse(node: TreeNode, children: TreeNode[], completion?: () => void, scope?: any): void;
  /** Calls back when the load of the node's children that is under way has ended; `callOff` if it is called off. */
  whenNodeLoaded(node: TreeNode, call: () => void, callOff?: () => void): void;
  getSortFn(): (a: TreeNode, b: TreeNode) => number;
  isVisible(node: TreeNode): boolean;
  contains(node: TreeNode): boolean;
  isFiltered(): boolean;
  setRoot(root: unknown): unknown;
  beginUpdate(): void;
  endUpdate(): void;
  /** Whether a node that has gone from these is still in them for the server. Only a save can remove them then. */
  isLeftUnsaved(nodes: readonly TreeNode[]): boolean;
  withoutAutoSync<T>(change: () => T): T;
  suspendEvent(...names: string[]): void;
  resumeEvent(...names: string[]): void;
  fireEvent(name: string, ...args: any[]): boolean;
  fireEventArgs(name: string, args: any[]): boolean;
  hasListeners: Record<string, number>;
  getProxy(): DataProxy;
  sharesRecordsWith(other: unknown): boolean;
}
