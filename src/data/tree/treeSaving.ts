import type { Model } from '../model/Model';
import type { WriteAction } from '../store/Save';
import { Store } from '../store/Store';
import type { GivenUp } from '../store/unsavedRecords';
import type { TreeStore } from './TreeStore';
import type { TreeNode } from './types';

/** The id of the parent that the server has for a node. */
const savedParentOf = (node: TreeNode): string =>
  String(node.isModified('parentId') ? node.modified?.parentId : node.data.parentId);

const asNodes = (records: readonly Model[]) => records as unknown as TreeNode[];
const asRecords = (nodes: readonly TreeNode[]) => nodes as unknown as Model[];

/** How a tree's changes get to the server, and what becomes of them when it is loaded anew. */
export const treeSaving = {
  /**
   * Parents are sent before their children, and removed after them. New nodes wait until their parent has its id, and
   * nodes that are sent one by one until all above them have been answered.
   */
  chooseToSend(this: TreeStore, records: Model[], action: WriteAction, canMeet: boolean): Model[] {
    const nodes = asNodes(records);
    return asRecords(
      action === 'destroy' ? this.chooseToDestroy(nodes, canMeet) : this.chooseToWrite(nodes, canMeet),
    );
  },

  chooseToWrite(this: TreeStore, nodes: TreeNode[], canMeet: boolean): TreeNode[] {
    const open = new Set(nodes);
    const chosen = new Set<TreeNode>();
    const isSaved = (node: TreeNode | null) => !node?.phantom || node === this.getRoot();
    const hasOpenAbove = ({ parentNode }: TreeNode) => {
      let above = parentNode;
      while (above && !open.has(above)) {
        above = above.parentNode;
      }
      return !!above;
    };
    for (const node of nodes.toSorted((a, b) => a.data.depth - b.data.depth)) {
      const parent = node.parentNode as TreeNode;
      if (canMeet ? isSaved(parent) || chosen.has(parent) : isSaved(parent) && !hasOpenAbove(node)) {
        chosen.add(node);
      }
    }
    return [...chosen];
  },

  chooseToDestroy(this: TreeStore, nodes: TreeNode[], canMeet: boolean): TreeNode[] {
    const byId = new Map(nodes.map((node) => [String(node.getSavedId()), node]));
    const above = (node: TreeNode): TreeNode[] => {
      const parents: TreeNode[] = [];
      for (let next = byId.get(savedParentOf(node)); next && !parents.includes(next); ) {
        parents.push(next);
        next = byId.get(savedParentOf(next));
      }
      return parents;
    };
    // With a folder the server removes what is in it. What has been moved out must have arrived elsewhere before, and
    // what is to be removed by itself must be gone.
    const open = new Set(nodes);
    const moved = asNodes(this.getUpdatedRecords()).filter((node) => node.isModified('parentId'));
    const others = (this.removedNodes ?? []).filter((node) => !node.phantom && !open.has(node));
    const below = [...moved, ...others];
    const kept = new Set(below.flatMap(above));
    const chosen = nodes.filter((node) => !kept.has(node)).map((node) => ({ node, parents: above(node) }));
    chosen.sort((a, b) => b.parents.length - a.parents.length);
    const waiting = new Set(canMeet ? [] : chosen.flatMap(({ parents }) => parents));
    return chosen.map(({ node }) => node).filter((node) => !waiting.has(node));
  },

  // ---- Unsaved changes, when other nodes come

  /**
   * Keeps what has been changed below a node while its children are replaced. New and moved nodes are taken out with all
   * that is in them.
   */
  keepChangesBelow(this: TreeStore, node: TreeNode, givenUp: GivenUp | undefined, replace: () => void): void {
    const changed = asNodes(this.getKeptRecords(givenUp)).filter((each) => node.contains(each));
    for (const each of changed.filter((other) => other.phantom || other.isModified('parentId'))) {
      const { parentNode } = each;
      // Those in a folder that has been taken out stay there.
      if (node.contains(each)) {
        parentNode?.removeChild(each, false, true, true);
      }
    }
    replace();
    this.putAside(asRecords(changed));
  },

  /**
   * Puts changed nodes in the places of those that have come for them. Nodes that were removed or moved here, and aren't
   * saved yet, stay where they are; what somebody else has moved leaves its old place.
   */
  putBack(this: TreeStore, rows: readonly Model[]): Model[] {
    const gone = new Set(this.removedNodes?.map((node) => String(node.getSavedId())));
    const isWanted = (row: Model) => {
      const id = String(row.getId());
      const held = this.getNodeById(id);
      const isMoved = (held ?? this.unplaced?.get(id))?.isModified('parentId');
      if (held && !isMoved) {
        held.parentNode?.removeChild(held, false, true, true);
        this.putAside(held.dirty ? [held] : []);
      }
      return !gone.has(id) && !isMoved;
    };
    const shown = rows.filter((row) => row.phantom || isWanted(row));
    for (const row of this.unplaced ? shown : []) {
      (this.unplaced?.get(String(row.getId())) as TreeNode | undefined)?.clear(true);
    }
    return Store.prototype.putBack.call(this, shown);
  },

  /** Gives new and moved nodes their places, as far as their parents have come. */
  placeMoved(this: TreeStore): void {
    for (const node of asNodes([...(this.unplaced?.values() ?? [])])) {
      const parent = node.parentNode ? null : this.getNodeById(node.data.parentId);
      if (parent?.isLoaded()) {
        node.cascade((each) => {
          this.unplaced?.delete(String(each.getSavedId()));
        });
        parent.appendChild(node);
      }
    }
  },
};

export type TreeSaving = typeof treeSaving;
