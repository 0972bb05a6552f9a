import type { TreeNode } from '../data/tree/types';

/** Where a node goes that is dropped on another one. */
export type DropPosition = 'before' | 'after' | 'append';

export interface DropRules {
  /** Nodes go only into others. */
  appendOnly: boolean;
  /** Whether a node can be dropped between an open one and the first node in it, to stand after the open one. */
  allowParentInserts: boolean;
}

/** What a pointer means that is so far down a node's row: 0 at the upper edge, 1 at the lower one. */
export function findPosition(
  node: TreeNode,
  share: number,
  { appendOnly, allowParentInserts }: DropRules,
): DropPosition | null {
  const isLeaf = node.isLeaf();
  if (node.isRoot()) {
    return 'append';
  }
  if (appendOnly) {
    return isLeaf ? null : 'append';
  }
  const part = isLeaf ? 1 / 2 : 1 / 3;
  const mayFollow = allowParentInserts || !node.hasChildNodes() || !node.isExpanded();
  if (share >= 0 && share < part) {
    return 'before';
  }
  return mayFollow && (isLeaf || (share >= 1 - part && share <= 1)) ? 'after' : 'append';
}

/** Without nodes that lie in others of them, which take them along. */
export function findTopmost(records: readonly any[]): any[] {
  const given = new Set(records);
  const isInside = ({ parentNode }: any): boolean =>
    !!parentNode && (given.has(parentNode) || isInside(parentNode));
  return records.filter((record) => !isInside(record));
}

/** The child that nodes are to stand in front of; none stands for the end. Those that move are no help. */
export function findNext(
  target: TreeNode,
  position: DropPosition,
  moving: readonly unknown[],
): TreeNode | null {
  let next = position === 'before' ? target : position === 'after' ? target.nextSibling : null;
  while (next && moving.includes(next)) {
    next = next.nextSibling;
  }
  return next;
}
