import type { Model } from '../model/Model';
import type { ProxyStore } from '../store/ProxyStore';
import { findHeir } from '../store/recordMoves';
import type { SyncOptions, WriteAction } from '../store/Save';
import { Store } from '../store/Store';
import type { GivenUp } from '../store/unsavedRecords';
import { findAbove, isMoved, mapBySavedId, savedParentOf } from './savedPlaces';
import type { TreeStore } from './TreeStore';
import type { TreeNode } from './types';
import { followNode, isUnread, onceRead, readAgain } from './unreadFolders';

const asNodes = (records: readonly Model[]) => records as unknown as TreeNode[];
const asRecords = (nodes: readonly TreeNode[]) => nodes as unknown as Model[];

/** How a tree's changes get to the server, and what becomes of them when it is loaded anew. */
export const treeSaving = {
  /** A node has come, with all that is in it. In another place it has another id, by which its children know it. */
  noteArrivalBelow(this: TreeStore, top: TreeNode): void {
    if (top.$isExpected) {
      top.$isExpected = false;
    }
    top.cascade((node) => {
      if (node.$isAway) {
        const standIn = this.noteArrival(node) as TreeNode | undefined;
        if (node !== top) {
          node.updateInfo(node.phantom, { parentId: node.parentNode?.getId() });
        }
        followNode(node, standIn, this);
      }
    });
  },

  /** Whether a reject would change something about the node. One that isn't all here yet counts as changed. */
  filterRejects(this: TreeStore, record: Model): boolean {
    const node = record as unknown as TreeNode;
    return node !== this.getRoot() && (Store.prototype.filterRejects.call(this, record) || isUnread(node));
  },

  /** Who saves a folder means all that is in it, also what is still to come from the place that it has left. */
  waitForMore(this: TreeStore, records: Model[], call: () => void): boolean {
    return onceRead(asNodes(records), call);
  },

  /** What was in a folder has come. Saves that have the folder take it along. */
  addToSaves(this: TreeStore, folder: TreeNode, nodes: readonly TreeNode[]): void {
    for (const save of this.saves ?? []) {
      if (save.includes(folder as unknown as Model)) {
        save.addChanges(asRecords([...nodes]));
      }
    }
  },

  isDue(this: TreeStore, record: Model): boolean {
    return !isUnread(record as unknown as TreeNode) && Store.prototype.isDue.call(this, record);
  },

  /**
   * Puts a node back into the folder that the server has it in, whichever tree shows that. A folder that was to be removed
   * stays for it, and is shown again unless it lives on elsewhere.
   */
  bringBack(this: TreeStore, record: Model): void {
    record.$homeStore?.forgetRemoval(record);
    const node = record as unknown as TreeNode;
    const id = savedParentOf(node);
    const trees = this.getRelated().filter((store) => store.isTreeStore && !store.destroyed) as TreeStore[];
    const [shown] = trees.flatMap((tree) => tree.getNodeById(id) ?? []);
    const folder = shown ?? mapBySavedId(this.getAllRemoved()).get(id);
    if (folder && !shown) {
      this.bringBack(folder as unknown as Model);
    }
    if (folder?.isLoaded() && !findHeir(record)) {
      folder.appendChild(node);
    }
  },

  noteExchange(this: TreeStore, other: ProxyStore): void {
    if (!this.related?.has(other)) {
      const related = new Set([this, other].flatMap((store) => [store, ...(store.related ?? [])]));
      for (const store of related) {
        store.related = related;
      }
    }
  },

  /** This tree, and the stores whose changes may concern its nodes. One that has ended may still be saving. */
  getRelated(this: TreeStore): ProxyStore[] {
    for (const store of this.related ?? []) {
      if (store.destroyed && !store.isSaving()) {
        this.related?.delete(store);
      }
    }
    return [...new Set([this, ...(this.related ?? [])])];
  },

  /** Removed nodes of all of them. */
  getAllRemoved(this: TreeStore): TreeNode[] {
    return this.getRelated().flatMap((store) => asNodes(store.getRawRemovedRecords() ?? []));
  },

  /** Nodes that the server has elsewhere. */
  getMoved(this: TreeStore): TreeNode[] {
    return this.getRelated().flatMap((store) => asNodes(store.getUpdatedRecords()).filter(isMoved));
  },

  /** Nodes that came from another tree of the same place, and weren't saved here, are in their old folders there. */
  giveBackMoved(this: TreeStore): void {
    const removed = mapBySavedId(this.removedNodes ?? []);
    const isOwn = (id: string) => this.getNodeById(id) || removed.has(id);
    for (const record of this.getUpdatedRecords()) {
      const node = record as unknown as TreeNode;
      if (isMoved(node) && !isOwn(savedParentOf(node)) && !this.isBeingSaved(record)) {
        this.bringBack(record);
      }
    }
  },

  isLeftUnsaved(this: TreeStore, nodes: readonly TreeNode[]): boolean {
    const below = new Map<string, TreeNode>();
    for (const node of nodes) {
      node.cascade((each) => {
        below.set(String(each.getSavedId()), each);
      });
    }
    return this.getMoved().some(
      (node) => !below.has(String(node.getSavedId())) && findAbove(node, below).length,
    );
  },

  /**
   * With a folder the server removes what is in it. What has gone from there to another store is therefore saved along,
   * and the folders in which it is now.
   */
  getChangedRecords(this: TreeStore): Model[] {
    const nodes = new Set(asNodes(Store.prototype.getChangedRecords.call(this)));
    const removed = mapBySavedId(this.removedNodes ?? []);
    for (const node of removed.size ? this.getMoved() : []) {
      if (findAbove(node, removed).length) {
        for (let each: TreeNode | null = node; each && !each.data.root; each = each.parentNode) {
          if (each.phantom || each.dirty) {
            nodes.add(each);
          }
        }
      }
    }
    return asRecords([...nodes]);
  },

  /** Saves this tree. What another one has removed from folders that are removed here goes with them. */
  sync(this: TreeStore, options?: SyncOptions): TreeStore {
    const removed = mapBySavedId(this.getAllRemoved());
    const own = new Set(this.removedNodes);
    for (const node of own) {
      readAgain(node);
    }
    for (const node of removed.values()) {
      if (!own.has(node) && findAbove(node, removed).some((each) => own.has(each))) {
        this.noteArrival(node);
        this.noteRemoval(node);
      }
    }
    return Store.prototype.sync.call(this, options) as TreeStore;
  },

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
    const isSaved = (node: TreeNode | null) => !node?.phantom || node.data.root;
    const byId = { get: (id: string) => this.getNodeById(id) ?? undefined };
    const isReady = (node: TreeNode) => {
      const { parentNode } = node;
      if (!isSaved(parentNode) && !(canMeet && chosen.has(parentNode as TreeNode))) {
        return false;
      }
      for (let above = parentNode; above; above = above.parentNode) {
        // The server may still have a folder in what is in it here.
        const isInside = isMoved(above) && !chosen.has(above) && findAbove(above, byId).includes(node);
        if (isInside || (!canMeet && open.has(above))) {
          return false;
        }
      }
      return true;
    };
    // Other stores may have removed some since, or given them to another place.
    const held = nodes.filter(
      (node) => !node.$isAway && this.sharesRecordsWith((node.getTreeStore() as TreeStore | null) ?? this),
    );
    for (const node of held.toSorted((a, b) => a.data.depth - b.data.depth)) {
      if (isReady(node)) {
        // Outside its tree, where a load may have put it, nobody has told it of its parent's new id.
        node.updateInfo(node.phantom, { parentId: node.parentNode?.getId() ?? node.data.parentId });
        chosen.add(node);
      }
    }
    return [...chosen];
  },

  chooseToDestroy(this: TreeStore, nodes: TreeNode[], canMeet: boolean): TreeNode[] {
    const byId = mapBySavedId(nodes);
    const together = new Set(canMeet ? nodes : []);
    // With a folder the server removes what is in it. What has been moved out must have arrived elsewhere before, and
    // what is to be removed by itself must be gone.
    const others = this.getAllRemoved().filter((node) => !node.phantom && !together.has(node));
    const kept = new Set([...this.getMoved(), ...others].flatMap((node) => findAbove(node, byId)));
    const chosen = nodes
      .filter((node) => !kept.has(node))
      .map((node) => ({ node, depth: findAbove(node, byId).length }));
    return chosen.toSorted((a, b) => b.depth - a.depth).map(({ node }) => node);
  },

  // ---- What is changed, when other nodes come

  /** Nodes that have been put aside may come up in a folder that is still to be read. */
  isAwaited(this: TreeStore, record: Model): boolean {
    if (this.loading || this.filterRejects(record)) {
      return true;
    }
    const byId = {
      get: (id: string) => this.getNodeById(id) ?? (this.unplaced?.get(id) as TreeNode | undefined),
    };
    const above = findAbove(record as unknown as TreeNode, byId);
    const folder = above.find((each) => this.getNodeById(each.getId()) === each);
    return !!folder && !folder.isLoaded() && !folder.isLeaf();
  },

  /**
   * Keeps the nodes below one while its children are replaced, and what has been changed in them. New and moved nodes are
   * taken out with all that is in them.
   */
  keepChangesBelow(this: TreeStore, node: TreeNode, givenUp: GivenUp | undefined, replace: () => void): void {
    const changed = this.getKeptNodes(node, givenUp);
    for (const each of changed.filter((other) => other.phantom || other.isModified('parentId'))) {
      const { parentNode } = each;
      // Those in a folder that has been taken out stay there.
      if (node.contains(each)) {
        parentNode?.removeChild(each, false, true, true);
      }
    }
    const others: TreeNode[] = [];
    const own = new Set([node, ...changed]);
    node.cascade((each) => {
      if (!each.phantom && !own.has(each)) {
        others.push(each);
      }
    });
    replace();
    for (const each of others.filter(({ modified }) => modified)) {
      each.reject(true);
    }
    this.putAside(asRecords([...others, ...changed]));
  },

  /** Changed nodes below a node that its answer doesn't replace, from the top down. */
  getKeptNodes(this: TreeStore, node: TreeNode, givenUp: GivenUp | undefined): TreeNode[] {
    const kept = new Set(asNodes(this.getKeptRecords(givenUp)));
    for (const each of asNodes(this.getRejectRecords())) {
      const home = node.data.root ? null : this.getNodeById(savedParentOf(each));
      if (isUnread(each) || (home && home !== node && !node.contains(home))) {
        // The folder from which it has come isn't loaded with this one, and would lack it.
        kept.add(each);
      }
    }
    for (const each of kept) {
      // What is in a new folder can't be saved without it.
      if (each.parentNode?.phantom && !each.parentNode.data.root) {
        kept.add(each.parentNode);
      }
    }
    return [...kept].filter((each) => node.contains(each)).sort((a, b) => a.data.depth - b.data.depth);
  },

  /**
   * Puts changed nodes in the places of those that have come for them. Nodes that were removed or moved here, and aren't
   * saved yet, stay where they are; what somebody else has moved leaves its old place.
   */
  putBack(this: TreeStore, rows: readonly Model[]): Model[] {
    const gone = new Set(this.removedNodes?.map((node) => String(node.getSavedId())));
    const trees = this.getRelated().filter((store) => store.isTreeStore) as TreeStore[];
    const findMoved = (id: string) =>
      trees.some((tree) => (tree.getNodeById(id) ?? tree.unplaced?.get(id))?.isModified('parentId'));
    const field = this.parentIdProperty;
    const byId = new Map(field ? rows.map((row) => [String(row.getId()), row]) : []);
    const isWanted = (row: Model) => {
      const passed = new Set<Model>();
      let each: Model | undefined = row;
      // In a flat list what is in a folder comes beside it.
      while (each && !passed.has(each)) {
        const id = String(each.getId());
        if (gone.has(id) || findMoved(id)) {
          return false;
        }
        passed.add(each);
        each = byId.get(String(each.get(field as string)));
      }
      return true;
    };
    const shown = rows.filter((row) => row.phantom || isWanted(row));
    for (const row of shown) {
      const held = row.phantom ? null : this.getNodeById(row.getId());
      if (held) {
        held.parentNode?.removeChild(held, false, true, true);
        this.putAside(held.dirty ? asRecords([held]) : []);
      }
    }
    return this.putChangesBack(shown);
  },

  /** The same for nodes that came long before they are shown. They may be elsewhere by now. */
  putBackLate(this: TreeStore, rows: readonly Model[]): Model[] {
    const isHere = (id: string) => !this.getNodeById(id) && !this.unplaced?.get(id)?.isModified('parentId');
    return this.putChangesBack(rows.filter((row) => isHere(String(row.getId()))));
  },

  putChangesBack(this: TreeStore, rows: readonly Model[]): Model[] {
    for (const row of this.unplaced ? rows : []) {
      const held = this.unplaced?.get(String(row.getId())) as TreeNode | undefined;
      if (held) {
        // As people have left it, unless the server has begun to open it, since it has found something there.
        const { expanded } = row.data;
        row.data.expanded = held.isExpanded() || held.isLoading() || (expanded && !held.comesOpen);
        held.comesOpen = expanded;
        held.clear(true);
      }
    }
    return Store.prototype.putBack.call(this, rows);
  },

  /** Gives new and moved nodes their places, as far as their parents have come. */
  placeMoved(this: TreeStore): void {
    for (const node of asNodes([...(this.unplaced?.values() ?? [])])) {
      const isOwn = node.phantom || node.dirty;
      const parent = node.parentNode || !isOwn ? null : this.getNodeById(node.data.parentId);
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
