import { isArray, resumeLayouts, suspendLayouts } from '../../core/lang';
import { previousVisible } from './nodeQueries';
import type { RowRange, TreeNode, TreeStoreHooks } from './types';

/** What nodes do to their children. The tree's store keeps its rows in step by its hooks. */
export const nodeChanges = {
  /**
   * Appends a node, a data object or a list of them; a node that stands elsewhere is moved. Answers the node, or
   * false when a listener had a veto. With `commit` the change leaves the nodes clean.
   */
  appendChild(this: TreeNode, given: any, suppressEvents?: boolean, commit?: boolean): any {
    const store = this.getTreeStore();
    suspendLayouts();
    try {
      if (!isArray(given)) {
        return place(this, given, null, suppressEvents, commit);
      }
      const nodes: any[] = [];
      store?.beginFill();
      try {
        for (const each of given.slice()) {
          nodes.push(this.appendChild(each, suppressEvents, commit));
        }
      } finally {
        store?.endFill(
          this,
          nodes.filter((node) => node),
        );
      }
      return nodes;
    } finally {
      resumeLayouts(true);
    }
  },

  /** Inserts a node in front of a child; without one it is appended. */
  insertBefore(this: TreeNode, given: any, reference?: TreeNode | null, suppressEvents?: boolean): any {
    if (!reference) {
      return this.appendChild(given, suppressEvents);
    }
    return given !== reference && reference.parentNode === this
      ? place(this, given, reference, suppressEvents)
      : false;
  },

  insertChild(this: TreeNode, index: number, given: any): any {
    return this.insertBefore(given, this.childNodes[index]);
  },

  /** Removes a child; with `erase` also on the server. Answers false when it isn't one, or after a veto. */
  removeChild(
    this: TreeNode,
    child: TreeNode,
    erase?: boolean,
    suppressEvents?: boolean,
    isMove = false,
  ): TreeNode | false {
    if (child.parentNode !== this) {
      return false;
    }
    const store = this.getTreeStore();
    const erases = erase && !store?.isLeftUnsaved([child]);
    if (erases) {
      markErasing(child, true);
    }
    if (!suppressEvents && this.fireEvent('beforeremove', this, child, isMove) === false) {
      markErasing(child, false);
      return false;
    }
    const isBulk = !!store?.bulkUpdate;
    const { previousSibling, nextSibling } = child;
    const last = isBulk ? null : beforeLastVisible(child);
    suspendLayouts();
    store?.beginUpdate();
    try {
      unlink(child);
      if (last) {
        redraw(last);
      }
      if (!isBulk && !this.childNodes.length) {
        this.triggerUIUpdate();
      }
      const range: RowRange = [];
      store?.beforeNodeRemove(this, [child], isMove, range);
      cutLinks(child);
      if (!suppressEvents) {
        this.fireEvent('remove', this, child, isMove, { parentNode: this, previousSibling, nextSibling });
      }
      store?.onNodeRemove(this, [child], isMove, range);
      if (erases) {
        child.erase();
      } else {
        child.clear();
      }
      if (!isMove) {
        child.updateInfo(false, { parentId: null });
        child.data.lastParentId = this.getId();
      }
    } finally {
      store?.endUpdate();
      resumeLayouts(true);
    }
    return child;
  },

  replaceChild(this: TreeNode, child: any, old: TreeNode, suppressEvents?: boolean): TreeNode {
    const { nextSibling } = old;
    this.removeChild(old, false, suppressEvents);
    this.insertBefore(child, nextSibling, suppressEvents);
    return old;
  },

  remove(this: TreeNode, erase?: boolean, suppressEvents?: boolean): TreeNode {
    if (this.parentNode) {
      this.parentNode.removeChild(this, erase, suppressEvents);
    } else if (erase) {
      this.erase();
    }
    return this;
  },

  /** Removes all children and takes the removed subtrees apart. */
  removeAll(this: TreeNode, erase?: boolean): TreeNode | undefined {
    const children = this.childNodes;
    if (!children.length) {
      return undefined;
    }
    const store = this.getTreeStore();
    const range: RowRange = [];
    const erases = erase && !store?.isLeftUnsaved(children);
    for (const child of erases ? children : []) {
      markErasing(child, true);
    }
    store?.beginUpdate();
    try {
      if (this.isRoot()) {
        this.cascade((each: TreeNode) => store?.noteCleared(each));
      }
      store?.beforeNodeRemove(this, children.slice(), false, range);
      this.childNodes = [];
      this.firstChild = null;
      this.lastChild = null;
      dismantle(this, children, erases);
      store?.onNodeRemove(this, children, false, range);
      this.triggerUIUpdate();
    } finally {
      store?.endUpdate();
    }
    return this;
  },

  /** Sorts the children, by the store's order unless a comparison is given. */
  sort(
    this: TreeNode,
    compare?: (a: TreeNode, b: TreeNode) => number,
    recursive?: boolean,
    suppressEvent?: boolean,
  ): void {
    const { childNodes } = this;
    const store = this.getTreeStore();
    const order = compare ?? store?.getSortFn();
    if (!childNodes.length || !order) {
      return;
    }
    childNodes.sort(order);
    childNodes.forEach((child, index) => {
      child.previousSibling = childNodes[index - 1] ?? null;
      child.nextSibling = childNodes[index + 1] ?? null;
      // Written as it is: nobody wants to save how nodes are sorted for now.
      child.data.index = index;
      child.data.isFirst = index === 0;
      child.data.isLast = index === childNodes.length - 1;
      if (recursive && !child.isLeaf()) {
        child.sort(order, true, true);
      }
    });
    this.firstChild = childNodes[0] as TreeNode;
    this.lastChild = childNodes.at(-1) as TreeNode;
    if (!suppressEvent) {
      this.fireEvent('sort', this, childNodes);
      store?.onNodeSort(this, childNodes);
    }
  },

  /**
   * Writes fields of the tree without telling anybody; answers the names of those that changed. Those that are saved,
   * as the parent is, count as changes unless they are committed.
   */
  updateInfo(this: TreeNode, commit: boolean | undefined, values: Record<string, unknown>): string[] {
    const { data } = this;
    const changed = Object.keys(values).filter((name) => data[name] !== values[name]);
    for (const name of changed) {
      if (name === 'parentId' || this.getField(name)?.persist) {
        // As it is: beside numbers the root's id may be a text.
        this.set(name, values[name], { silent: true, commit, convert: false });
      } else {
        data[name] = values[name];
      }
    }
    if (changed.includes('depth')) {
      for (const child of this.childNodes) {
        child.updateInfo(commit, { depth: data.depth + 1 });
      }
    }
    return changed;
  },

  /** Detaches the node. It keeps its children, unless `destroyLinks` drops them or `resetChildren` empties the list. */
  clear(this: TreeNode, destroyLinks?: boolean, resetChildren?: boolean): void {
    cutLinks(this);
    if (destroyLinks || resetChildren) {
      this.firstChild = null;
      this.lastChild = null;
      this.childNodes = [];
    }
    if (resetChildren) {
      this.data.children = null;
    }
  },
};

export type NodeChanges = typeof nodeChanges;

/** Puts a node, or one made from data, in front of the reference node or at the end. */
function place(
  parent: TreeNode,
  given: any,
  reference: TreeNode | null,
  suppressEvents?: boolean,
  commit?: boolean,
): TreeNode | false {
  const node = parent.createNode(given);
  const move = () => moveTo(parent, node, reference, suppressEvents, commit);
  const left = node.getTreeStore();
  return left ? left.withoutAutoSync(move) : move();
}

function moveTo(
  parent: TreeNode,
  node: TreeNode,
  reference: TreeNode | null,
  suppressEvents: boolean | undefined,
  commit: boolean | undefined,
): TreeNode | false {
  if (node === parent || node.contains(parent)) {
    return false;
  }
  const event = reference ? 'insert' : 'append';
  const more = reference ? [reference] : [];
  if (!suppressEvents && parent.fireEvent(`before${event}`, parent, node, ...more) === false) {
    return false;
  }
  const oldParent = node.parentNode;
  const store = parent.getTreeStore();
  if (oldParent) {
    const target = reference ? reference.data.index : parent.childNodes.length;
    const isMove = oldParent.getTreeStore() === store;
    if (
      (!suppressEvents && node.fireEvent('beforemove', node, oldParent, parent, target, ...more) === false) ||
      oldParent.removeChild(node, false, suppressEvents, isMove) === false
    ) {
      return false;
    }
  } else {
    // The root of another tree takes that tree along.
    node.treeStore?.setRoot(null);
  }
  store?.beginUpdate();
  try {
    store?.noteArrivalBelow(node);
    const index = reference ? reference.data.index : parent.childNodes.length;
    // A node that comes with an id, and from nowhere else, is the application's own answer to what the parent holds.
    const hasUnread = (node.phantom || !!oldParent) && mayHaveMore(parent, store);
    const changed = link(parent, node, index, !!store?.bulkUpdate, hasUnread, commit);
    store?.registerNode(node, true);
    if (!suppressEvents) {
      parent.fireEvent(event, parent, node, reference ?? index);
      if (oldParent) {
        node.fireEvent('move', node, oldParent, parent, index, ...more);
      }
    }
    if (reference) {
      store?.onNodeInsert(parent, node, index);
    } else {
      store?.onNodeAppend(parent, node, index);
    }
    const formerLast = store?.bulkUpdate ? null : beforeLastVisible(node);
    if (formerLast) {
      redraw(formerLast);
    }
    if (changed.length) {
      node.callJoined('afterEdit', [changed]);
    }
  } finally {
    store?.endUpdate();
  }
  return node;
}

/** Whether the server may have children of a node, which are read when it opens. */
export const mayHaveMore = (node: TreeNode, store: TreeStoreHooks | null | undefined): boolean =>
  !node.isLoaded() && !node.isLeaf() && !node.phantom && !!store?.getProxy().canRead();

/** Makes a node a child at the index; answers the names of its fields that changed. */
function link(
  parent: TreeNode,
  node: TreeNode,
  index: number,
  isBulk: boolean,
  hasUnread: boolean,
  commit: boolean | undefined,
): string[] {
  const { childNodes } = parent;
  const previous = childNodes[index - 1] ?? null;
  const next = childNodes[index] ?? null;
  childNodes.splice(index, 0, node);
  node.parentNode = parent;
  node.previousSibling = previous;
  node.nextSibling = next;
  if (previous) {
    previous.nextSibling = node;
  } else {
    parent.firstChild = node;
  }
  if (next) {
    next.previousSibling = node;
    writeIndexes(childNodes, index + 1, commit);
  } else {
    parent.lastChild = node;
  }
  delete node.data.lastParentId;
  const changed = node.updateInfo(commit, {
    isLast: !next,
    isFirst: !previous,
    index,
    depth: (parent.data.depth || 0) + 1,
    parentId: parent.getId(),
  });

  // What is drawn of the neighbours and of the parent follows from where they stand.
  if (next?.data.isFirst) {
    next.data.isFirst = false;
    next.triggerUIUpdate();
  }
  if (previous) {
    previous.data.isLast = false;
  }
  if (parent.isLeaf()) {
    parent.set('leaf', false, { commit });
  }
  if (!parent.isLoaded() && !hasUnread) {
    if (isBulk) {
      parent.data.loaded = true;
    } else {
      parent.set('loaded', true, { commit: true });
    }
  } else if (childNodes.length === 1 && !isBulk) {
    parent.triggerUIUpdate();
  }
  return changed;
}

/** Takes a node out of its parent's list. Its own links stay, since the store still asks for its place. */
function unlink(child: TreeNode): void {
  const parent = child.parentNode as TreeNode;
  const { childNodes } = parent;
  const { previousSibling, nextSibling } = child;
  const index = childNodes.indexOf(child);
  childNodes.splice(index, 1);
  if (previousSibling) {
    previousSibling.nextSibling = nextSibling;
  } else {
    parent.firstChild = nextSibling;
  }
  if (nextSibling) {
    nextSibling.previousSibling = previousSibling;
  } else {
    parent.lastChild = previousSibling;
  }
  writeIndexes(childNodes, index);
  if (nextSibling) {
    nextSibling.data.isFirst = !previousSibling;
  } else if (previousSibling) {
    previousSibling.data.isLast = true;
  }
}

/** Numbers nodes from a place on. Applications may have the numbers saved. */
function writeIndexes(nodes: readonly TreeNode[], start: number, commit?: boolean): void {
  for (let index = start; index < nodes.length; index++) {
    const node = nodes[index] as TreeNode;
    if (node.getField('index')?.persist) {
      node.updateInfo(commit, { index });
    } else {
      node.data.index = index;
    }
  }
}

function cutLinks(node: TreeNode): void {
  node.parentNode = null;
  node.previousSibling = null;
  node.nextSibling = null;
}

/** The sibling that is the last one shown without this node; null when that changes nothing. */
const beforeLastVisible = (node: TreeNode): TreeNode | null =>
  node.data.visible && node.isLastVisible() ? previousVisible(node) : null;

/** Lines of a subtree show whether the nodes above are the last ones. */
function redraw(node: TreeNode): void {
  if (node.isExpanded()) {
    node.cascade((each) => {
      each.triggerUIUpdate();
      return each.isExpanded();
    });
  } else {
    node.triggerUIUpdate();
  }
}

export function markErasing(node: TreeNode, erasing: boolean): void {
  node.cascade((each) => {
    each.erasing = erasing && each.canErase();
  });
}

/** Takes removed nodes apart, so that none of them keeps a child. */
function dismantle(parent: TreeNode, children: readonly TreeNode[], erase?: boolean): void {
  for (const child of children) {
    cutLinks(child);
    parent.fireEvent('remove', parent, child, false);
    if (erase) {
      child.erase();
    } else {
      const below = child.childNodes;
      child.clear(true);
      dismantle(child, below);
    }
  }
}
