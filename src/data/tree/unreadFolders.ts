import { tell } from '../../core/lang';
import type { Model } from '../model/Model';
import type { Operation } from '../operation/Operation';
import { findAbove, mapBySavedId } from './savedPlaces';
import type { TreeStore } from './TreeStore';
import type { TreeNode } from './types';

/** A folder that went to another place before anybody had opened it. */
interface UnreadFolder {
  readonly node: TreeNode;
  /** Stands for it in the place that it has left, which keeps it until what is in it has followed. */
  readonly standIn: TreeNode;
  readonly source: TreeStore;
  /** What waits for the end of its read. */
  readonly calls: (() => void)[];
}

/** By the folder, and by its stand-in. */
const unread = new WeakMap<TreeNode, UnreadFolder>();

export const isUnread = (node: TreeNode): boolean => unread.has(node);

/** Calls back when one of the folders has been read, if that is under way. Answers whether it is. */
export function onceRead(nodes: readonly TreeNode[], call: () => void): boolean {
  const folder = nodes
    .map((node) => unread.get(node))
    .find((each) => each?.node.isLoading() && nodes.includes(each.node));
  folder?.calls.push(call);
  return !!folder;
}

/** A node has come from another place, or is back there. */
export function followNode(node: TreeNode, standIn: TreeNode | undefined, target: TreeStore): void {
  const folder = unread.get(node);
  const source = standIn?.$homeStore as TreeStore | undefined;
  if (folder) {
    if (folder.source.sharesRecordsWith(target)) {
      forget(folder);
      node.data.loading = false;
    }
  } else if (standIn && source?.isTreeStore && !source.getProxy().takesAsTheyAre()) {
    if (!standIn.phantom && !standIn.isLeaf() && !standIn.isLoaded()) {
      const added = { node, standIn, source, calls: [] };
      unread.set(node, added);
      unread.set(standIn, added);
      read(added);
    }
  }
}

/** Tries once more to read what is in a folder, where that has failed. */
export function readAgain(node: TreeNode): void {
  const folder = unread.get(node);
  if (folder && !folder.node.isLoading()) {
    read(folder);
  }
}

function forget({ node, standIn }: UnreadFolder): void {
  unread.delete(node);
  unread.delete(standIn);
}

/** What an answer has for a folder, without what has left it. */
function takeContent(folder: TreeNode, source: TreeStore, answer: readonly TreeNode[]): TreeNode[] {
  const gone = mapBySavedId([...source.getMoved(), ...source.getAllRemoved()]);
  const byId = { get: (id: string) => gone.get(id) ?? source.getNodeById(id) ?? undefined };
  const around = new Set([folder, ...findAbove(folder, byId)].map((each) => String(each.getSavedId())));
  // Some servers answer the whole tree each time. What the page has elsewhere stays there then.
  const isMore = answer.some(({ id }) => around.has(String(id)));
  return answer.filter(({ id }) => !gone.has(String(id)) && !(isMore && source.getNodeById(id)));
}

/** Has what is in a folder follow it. */
function read(folder: UnreadFolder): void {
  const { node, standIn, source } = folder;
  const onAnswer = (operation: Operation) => {
    const target = node.getTreeStore() as TreeStore | null;
    const store = target?.destroyed ? null : target;
    // A folder that was put aside, since its own place is being loaded, takes nothing now.
    const isRead = operation.wasSuccessful() && !!(store || node.$isAway);
    source.endRead(operation);
    const goOn = () => {
      for (const call of folder.calls.splice(0)) {
        tell(call);
      }
    };
    if (unread.get(node) !== folder) {
      goOn();
      return;
    }
    node.set('loading', false, { commit: true });
    if (isRead) {
      forget(folder);
      const nodes = takeContent(standIn, source, operation.getRecords() as TreeNode[]);
      for (const each of store ? nodes : []) {
        source.noteRemoval(each as unknown as Model);
      }
      if (store) {
        node.appendChild(nodes);
        node.set('loaded', true, { commit: true });
        store.addToSaves(node, nodes);
      }
    }
    store?.nodeLoaded(node, isRead);
    goOn();
    source.destroyArrived();
    source.syncIfDue();
  };
  const operation = source.createOperation('read', {
    node: standIn,
    id: standIn.getId(),
    params: {},
    internalCallback: onAnswer,
    onAbort: onAnswer,
  });
  node.set('loading', true, { commit: true });
  source.startRead(operation);
}
