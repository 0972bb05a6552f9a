import type { TreeNode } from './types';

/** Whether the server has the node elsewhere. */
export const isMoved = (node: TreeNode): boolean => !node.phantom && node.isModified('parentId');

/** The id of the parent that the server has for a node, or will have for a new one. */
export const savedParentOf = (node: TreeNode): string =>
  String(isMoved(node) ? node.modified?.parentId : (node.data.parentId ?? node.data.lastParentId));

/** Those of some nodes in which the server still has a node, from the inside out. */
export function findAbove(node: TreeNode, some: Pick<ReadonlyMap<string, TreeNode>, 'get'>): TreeNode[] {
  const found: TreeNode[] = [];
  for (let next = some.get(savedParentOf(node)); next && !found.includes(next); ) {
    found.push(next);
    next = some.get(savedParentOf(next));
  }
  return found;
}

export const mapBySavedId = (nodes: readonly TreeNode[]) =>
  new Map(nodes.map((node) => [String(node.getSavedId()), node]));
