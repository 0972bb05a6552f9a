import { previousVisible } from './nodeQueries';
import type { TreeStore } from './TreeStore';
import type { RowRange, TreeNode } from './types';

/** Nodes that came in one step of a fill. */
export interface Batch {
  parent: TreeNode;
  nodes: TreeNode[];
}

/**
 * The rows of a tree store: the nodes that are shown, in the order of a walk through the tree. These are the hooks
 * by which nodes tell of changes. While a fill runs the rows stay as they are, and what has come is put in at its end.
 */
export const treeRows = {
  /** Whether the node passes the filters and all of its ancestors are open and pass them too. */
  isVisible(this: TreeStore, node: TreeNode): boolean {
    let parent = node.parentNode;
    while (parent?.data.expanded && (parent.data.visible || this.isHiddenRoot(parent))) {
      parent = parent.parentNode;
    }
    return !parent && node.data.visible && !this.isHiddenRoot(node);
  },

  isHiddenRoot(this: TreeStore, node: TreeNode | null): boolean {
    return node === this.getRoot() && !this.getRootVisible();
  },

  /** Whether the node's children have their place among the rows. */
  hasPlace(this: TreeStore, node: TreeNode): boolean {
    return this.isHiddenRoot(node) || this.contains(node);
  },

  /** Adds those of the nodes to the list that are shown, each followed by the ones below it. */
  handleNodeExpand(this: TreeStore, parent: TreeNode, children: readonly TreeNode[], rows: TreeNode[]): void {
    if (parent !== this.getRoot() && !this.isVisible(parent)) {
      return;
    }
    for (const child of children) {
      if (child.data.visible) {
        rows.push(child);
        this.openBranch(child);
        if (child.data.expanded && !child.isLeaf()) {
          this.handleNodeExpand(child, child.childNodes, rows);
        }
      }
    }
  },

  /** A node that says it is expanded and has nothing loaded yet loads. */
  openBranch(this: TreeStore, node: TreeNode): void {
    if (node.data.expanded && !node.data.loaded && !node.isLeaf()) {
      node.data.expanded = false;
      node.expand();
    }
  },

  /** How many rows from the index on belong to subtrees of the nodes. */
  countRows(this: TreeStore, index: number, nodes: readonly TreeNode[]): number {
    const tops = new Set(nodes);
    const depth = nodes[0]?.data.depth ?? 0;
    const rows = this.data.items as TreeNode[];
    let end = index;
    while (
      end < rows.length &&
      (tops.has(rows[end] as TreeNode) || (rows[end] as TreeNode).data.depth > depth)
    ) {
      end++;
    }
    return end - index;
  },

  /** The row behind the one that stands before a node's place: its last shown predecessor, or its parent. */
  placeOf(this: TreeStore, node: TreeNode): number {
    let previous = node.previousSibling;
    while (previous && !this.contains(previous)) {
      previous = previous.previousSibling;
    }
    if (!previous) {
      return node.parentNode ? this.indexOf(node.parentNode) + 1 : 0;
    }
    for (;;) {
      let below: TreeNode | null = previous.data.expanded ? previous.lastChild : null;
      while (below && !this.contains(below)) {
        below = below.previousSibling;
      }
      if (!below) {
        return this.indexOf(previous) + 1;
      }
      previous = below;
    }
  },

  onNodeExpand(this: TreeStore, node: TreeNode, children: readonly TreeNode[]): void {
    if (!this.hasPlace(node) && node !== this.getRoot()) {
      return;
    }
    const rows: TreeNode[] = [];
    this.handleNodeExpand(node, children, rows);
    if (node === this.getRoot() && !this.hasPlace(node)) {
      // The filters hide the root, but not what is below it.
      this.loadRecords(rows);
    } else if (rows.length) {
      this.insert(this.indexOf(node) + 1, rows);
    }
  },

  onNodeCollapse(
    this: TreeStore,
    node: TreeNode,
    children: readonly TreeNode[],
    completion?: () => void,
    scope?: any,
  ): void {
    if (children.length && this.hasPlace(node)) {
      const start = this.indexOf(node) + 1;
      this.removeAt(start, this.countRows(start, children));
    }
    completion?.call(scope ?? node);
  },

  onNodeAppend(this: TreeStore, parent: TreeNode | null, node: TreeNode, index: number): void {
    this.onNodeInsert(parent, node, index);
  },

  onNodeInsert(this: TreeStore, parent: TreeNode | null, node: TreeNode, _index: number): void {
    this.filterNewNode(parent, node);
    node.comesOpen ??= node.data.expanded;
    if (node !== this.getRoot() && (node.phantom || node.dirty)) {
      this.noteChange();
    }
    if (!node.isLeaf() && !node.isLoaded() && !this.lazyFill) {
      this.fillFromData(node);
    }
    if (!this.fillCount) {
      this.showNodes([node]);
    }
  },

  /** Gives rows to sibling nodes that are shown and have none yet, and to those below them. */
  showNodes(this: TreeStore, nodes: readonly TreeNode[]): void {
    const rows: TreeNode[] = [];
    let at = -1;
    let last: TreeNode | null = null;
    const put = () => {
      if (rows.length) {
        this.insert(at, rows.splice(0));
      }
    };
    for (const node of nodes) {
      const { parentNode } = node;
      if (this.contains(node) || !this.isVisible(node) || (parentNode && !this.hasPlace(parentNode))) {
        continue;
      }
      // Nodes behind each other come as one run.
      if (rows.length && previousVisible(node) !== last) {
        put();
      }
      if (!rows.length) {
        at = this.placeOf(node);
      }
      last = node;
      rows.push(node);
      this.openBranch(node);
      if (node.data.expanded && !node.isLeaf()) {
        this.handleNodeExpand(node, node.childNodes, rows);
      }
    }
    put();
  },

  beforeNodeRemove(
    this: TreeStore,
    _parent: TreeNode | null,
    nodes: TreeNode[],
    isMove: boolean,
    range: RowRange,
  ): void {
    const first = nodes.find((node) => this.contains(node));
    const start = first ? this.indexOf(first) : -1;
    range[0] = start;
    range[1] = first ? this.countRows(start, nodes) : 0;
    for (const node of nodes) {
      node.cascade((each) => {
        if (!isMove) {
          this.rememberRemoved(each, node);
        }
      });
      this.unregisterNode(node, true);
    }
  },

  onNodeRemove(
    this: TreeStore,
    _parent: TreeNode | null,
    nodes: TreeNode[],
    isMove: boolean,
    _range: RowRange,
  ): void {
    if (this.filterer === 'bottomup' && this.needsLocalFilter() && !this.isClearingForLoad) {
      // Those above may have been shown for its sake.
      this.needsFilter = true;
    }
    // Listeners may have changed the rows since, or put a node back.
    const gone = nodes.filter((node) => !node.parentNode);
    const first = gone.find((node) => this.contains(node));
    if (first) {
      const start = this.indexOf(first);
      this.removeIsMove = isMove;
      try {
        this.removeAt(start, this.countRows(start, gone));
      } finally {
        this.removeIsMove = false;
      }
    }
  },

  onNodeSort(this: TreeStore, node: TreeNode, children: readonly TreeNode[]): void {
    if (node.isExpanded() && this.hasPlace(node)) {
      this.batch(() => {
        // The nodes stay, so that nobody is to take them for removed.
        this.removeIsMove = true;
        try {
          this.onNodeCollapse(node, children);
        } finally {
          this.removeIsMove = false;
        }
        this.onNodeExpand(node, children);
      });
    }
  },

  // ---- Fills

  /** Many nodes are coming. Views hear of them when all are there. */
  beginFill(this: TreeStore): void {
    if (!this.fillCount++) {
      this.beginUpdate();
      this.fillArray = [];
      this.fillEdits = new Map();
    }
  },

  endFill(this: TreeStore, parent: TreeNode, nodes: TreeNode[]): void {
    this.fillArray?.push({ parent, nodes });
    if (--this.fillCount) {
      return;
    }
    const { fillArray, fillEdits } = this;
    this.fillArray = null;
    this.fillEdits = null;
    try {
      const hadRows = [...(fillEdits ?? [])].filter(([node]) => this.contains(node));
      // From the top down, so that the rows that come are told in the order in which they stand. Nodes below new
      // ones come with those.
      const open = (fillArray ?? []).filter((batch) => this.hasPlace(batch.parent));
      open.sort((a, b) => this.indexOf(a.parent) - this.indexOf(b.parent));
      for (const batch of open) {
        this.showNodes(batch.nodes);
      }
      for (const [node, names] of hadRows) {
        this.onRecordChange(node, 'edit', names);
      }
    } finally {
      this.endUpdate();
    }
  },
};

export type TreeRows = typeof treeRows;
