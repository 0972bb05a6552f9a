import { isArray } from '../../core/lang';
import type { TreePanel } from '../../tree/TreePanel';
import type { TreeNode, TreeStoreHooks } from './types';

type Visit = (node: TreeNode, ...args: any[]) => unknown;

export interface CascadeOptions {
  before?: Visit;
  after?: Visit;
  scope?: any;
  args?: readonly any[];
}

/** What nodes tell about themselves and about those around them. */
export const nodeQueries = {
  isLeaf(this: TreeNode): boolean {
    return this.data.leaf === true;
  },

  isExpanded(this: TreeNode): boolean {
    return !!this.data.expanded;
  },

  isLoaded(this: TreeNode): boolean {
    return !!this.data.loaded;
  },

  isLoading(this: TreeNode): boolean {
    return !!this.data.loading;
  },

  isFirst(this: TreeNode): boolean {
    return !!this.data.isFirst;
  },

  isLast(this: TreeNode): boolean {
    return !!this.data.isLast;
  },

  getDepth(this: TreeNode): number {
    return this.data.depth;
  },

  isRoot(this: TreeNode): boolean {
    return !this.parentNode;
  },

  hasChildNodes(this: TreeNode): boolean {
    return !this.isLeaf() && this.childNodes.length > 0;
  },

  /** New nodes stay expandable without children, saved ones only until it is known that they have none. */
  isExpandable(this: TreeNode): boolean {
    return (
      this.data.expandable !== false &&
      !this.isLeaf() &&
      !(this.isLoaded() && !this.phantom && !this.childNodes.length)
    );
  },

  /** Whether all ancestors are expanded. */
  isVisible(this: TreeNode): boolean {
    let parent = this.parentNode;
    while (parent?.isExpanded()) {
      parent = parent.parentNode;
    }
    return !parent;
  },

  /** Whether no later sibling is shown. */
  isLastVisible(this: TreeNode): boolean {
    if (this.isLast() || !this.getTreeStore()?.isFiltered()) {
      return this.isLast();
    }
    let next = this.nextSibling;
    while (next && !next.data.visible) {
      next = next.nextSibling;
    }
    return !next;
  },

  isBranchLoaded(this: TreeNode): boolean {
    return !this.isLeaf() && this.isLoaded();
  },

  getChildAt(this: TreeNode, index: number): TreeNode | undefined {
    return this.childNodes[index];
  },

  indexOf(this: TreeNode, child: TreeNode): number {
    return this.childNodes.indexOf(child);
  },

  indexOfId(this: TreeNode, id: unknown): number {
    return this.childNodes.findIndex((child) => child.getId() === id);
  },

  /** The values of a field from the root down to here, each behind the separator. */
  getPath(this: TreeNode, field?: string | null, separator = '/'): string {
    const own = `${separator}${this.get(field ?? this.idProperty)}`;
    return this.parentNode ? this.parentNode.getPath(field, separator) + own : own;
  },

  /** Whether the node is somewhere below this one. */
  contains(this: TreeNode, node: TreeNode): boolean {
    return node.isAncestor(this);
  },

  /** Whether the node is somewhere above this one. */
  isAncestor(this: TreeNode, node: TreeNode): boolean {
    let parent = this.parentNode;
    while (parent && parent !== node) {
      parent = parent.parentNode;
    }
    return !!parent;
  },

  getTreeStore(this: TreeNode): TreeStoreHooks | undefined {
    let node: TreeNode | null = this;
    while (node && !node.treeStore) {
      node = node.parentNode;
    }
    return node?.treeStore ?? undefined;
  },

  getOwnerTree(this: TreeNode): TreePanel | null | undefined {
    return this.getTreeStore()?.ownerTree;
  },

  /** The first child whose field equals the value, if only as text; with `deep` the first node below. */
  findChild(this: TreeNode, field: string, value: unknown, deep?: boolean): TreeNode | null {
    // biome-ignore lint/suspicious/noDoubleEquals: ids that were texts on their way here match
    return this.findChildBy((node) => node.get(field) == value, null, deep);
  },

  findChildBy(this: TreeNode, fn: (node: TreeNode) => unknown, scope?: any, deep?: boolean): TreeNode | null {
    for (const child of this.childNodes) {
      const found =
        fn.call(scope ?? child, child) === true ? child : deep && child.findChildBy(fn, scope, deep);
      if (found) {
        return found;
      }
    }
    return null;
  },

  // ---- Walks

  /** Calls the function with this node and its ancestors, going up, until it answers false. */
  bubble(this: TreeNode, fn: Visit, scope?: any, args?: readonly any[]): void {
    let node: TreeNode | null = this;
    while (node && fn.apply(scope ?? node, (args ?? [node]) as [TreeNode]) !== false) {
      node = node.parentNode;
    }
  },

  /** Visits the subtree, each node ahead of its children; `before` answers false to leave those out. */
  cascade(
    this: TreeNode,
    before?: Visit | CascadeOptions,
    scope?: any,
    args?: readonly any[],
    after?: Visit,
  ): void {
    const options = typeof before === 'object' ? before : { before, scope, args, after };
    const call = (fn: Visit | undefined) =>
      fn?.apply(options.scope ?? this, (options.args ?? [this]) as [TreeNode]);
    if (call(options.before) !== false) {
      for (const child of this.childNodes.slice()) {
        child.cascade(options);
      }
      call(options.after);
    }
  },

  cascadeBy(this: TreeNode, ...args: [any?, any?, any?, any?]): void {
    this.cascade(...args);
  },

  eachChild(this: TreeNode, fn: Visit, scope?: any, args?: readonly any[]): void {
    this.childNodes
      .slice()
      .every((child) => fn.apply(scope ?? this, (args ?? [child]) as [TreeNode]) !== false);
  },

  /** Calls a method of the tree's store, with the node in front of the arguments. */
  callTreeStore(this: TreeNode, method: string, args: readonly any[] = []): unknown {
    const store: any = this.getTreeStore();
    const given = isArray(args) && args[0] === this ? args : [this, ...args];
    return store?.[method]?.(...given);
  },
};

export type NodeQueries = typeof nodeQueries;

/** The sibling that is shown in front of a node. */
export function previousVisible(node: TreeNode): TreeNode | null {
  let previous = node.previousSibling;
  while (previous && !previous.data.visible) {
    previous = previous.previousSibling;
  }
  return previous;
}
