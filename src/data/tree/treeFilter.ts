import type { FilterFn } from '../../core/collection/Filter';
import type { TreeStore } from './TreeStore';
import type { TreeNode } from './types';

/** How the nodes of a tree store are filtered and sorted. */
export const treeFilter = {
  /** Whether nodes are to be filtered here. */
  needsLocalFilter(this: TreeStore): boolean {
    return !this.remoteFilter && this.getFilters().length > 0;
  },

  /** Finds out which nodes of a subtree are shown. */
  doFilter(this: TreeStore, node: TreeNode): void {
    this.filterNodes(node, this.getFilters().getFilterFn(), true);
  },

  /**
   * From the top down a node is shown when it passes and its parent is shown; from the bottom up also when any node
   * below it is.
   */
  filterNodes(this: TreeStore, node: TreeNode, test: FilterFn<TreeNode>, isParentVisible: boolean): boolean {
    const isBottomUp = this.filterer === 'bottomup';
    let visible = this.isHiddenRoot(node) || (isParentVisible && !!test(node));
    for (const child of node.childNodes) {
      if (this.filterNodes(child, test, visible || isBottomUp) && isBottomUp) {
        visible = true;
      }
    }
    node.data.visible = visible;
    return visible;
  },

  /** A node that comes while filters are in force. */
  filterNewNode(this: TreeStore, parent: TreeNode | null, node: TreeNode): void {
    if (!parent || !this.needsLocalFilter()) {
      return;
    }
    const isBottomUp = this.filterer === 'bottomup';
    const isParentVisible = parent.data.visible || this.isHiddenRoot(parent);
    const visible = this.filterNodes(node, this.getFilters().getFilterFn(), isBottomUp || isParentVisible);
    // A node that passes brings those above it to light.
    this.needsFilter ||= visible && !isParentVisible;
  },

  /** Filters the whole tree anew. Views hear of it when that changes the rows. */
  refilter(this: TreeStore): void {
    const root = this.getRoot();
    this.needsFilter = false;
    if (root) {
      this.doFilter(root);
      const rows = this.collectRows();
      const { items } = this.data;
      if (rows.length !== items.length || rows.some((row, index) => row !== items[index])) {
        this.replaceRows(rows);
        this.announceAll();
      }
    }
  },

  /** The nodes that are shown, in order. */
  collectRows(this: TreeStore): TreeNode[] {
    const root = this.getRoot();
    const rows: TreeNode[] = [];
    if (root) {
      if (this.isVisible(root)) {
        rows.push(root);
      }
      if (root.isExpanded()) {
        this.handleNodeExpand(root, root.childNodes, rows);
      }
    }
    return rows;
  },

  replaceRows(this: TreeStore, rows: TreeNode[]): void {
    this.quietly(() => this.data.populate(rows));
    this.internalIds = null;
  },

  onNodeFilter(this: TreeStore, _root: TreeNode, _children: readonly TreeNode[]): void {
    this.replaceRows(this.collectRows());
    if (!this.suppressNextFilter) {
      this.announceAll();
    }
  },

  // ---- Order

  /** Compares by what is true when it is called: folders first when asked for, then by the sorters. */
  getSortFn(this: TreeStore): (a: TreeNode, b: TreeNode) => number {
    this.sortFn ??= (a, b) =>
      (this.needsFolderSort && Number(a.isLeaf()) - Number(b.isLeaf())) ||
      (this.needsIndexSort && this.sortByIndex(a, b)) ||
      this.getSorters().sortFn(a, b);
    return this.sortFn;
  },

  sortByIndex(this: TreeStore, a: TreeNode, b: TreeNode): number {
    return a.data.index - b.data.index;
  },

  /** Filters and orders nodes that are about to be appended. */
  setupNodes(this: TreeStore, nodes: TreeNode[]): TreeNode[] {
    if (this.needsLocalFilter()) {
      for (const node of nodes) {
        this.doFilter(node);
      }
    }
    const isSorted = !this.remoteSort && (this.needsFolderSort || this.getSorters().length > 0);
    if (nodes.length > 1 && this.sortOnLoad && isSorted) {
      this.needsIndexSort = true;
      try {
        return nodes.toSorted(this.getSortFn());
      } finally {
        this.needsIndexSort = false;
      }
    }
    const hasOrder = nodes.some((node, at) => at && node.data.index !== nodes[at - 1]?.data.index);
    return hasOrder ? nodes.toSorted(this.sortByIndex) : nodes;
  },
};

export type TreeFilter = typeof treeFilter;
