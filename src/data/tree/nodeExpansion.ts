import { isBoolean, isFunction, resumeLayouts, suspendLayouts, tell } from '../../core/lang';
import type { TreeNode, TreeStoreHooks } from './types';

type Callback = ((children?: TreeNode[]) => void) | null;

/** Expanding and collapsing. */
export const nodeExpansion = {
  /**
   * Shows the children, once they are loaded; with `deep` also those below. Calls back once, with the children,
   * whatever comes of it. Answers whether the node opens, now or as soon as its children are there.
   */
  expand(this: TreeNode, deep?: boolean, callback?: Callback, scope?: any): boolean {
    const store = this.getTreeStore();
    if (this.isLeaf()) {
      callback?.call(scope ?? this);
      return false;
    }
    const callOff = () => tell(callback, scope ?? this, [this.childNodes]);
    if (this.isLoading() && store) {
      store.whenNodeLoaded(this, () => this.expand(deep, callback, scope), callOff);
      return true;
    }
    if (this.isExpanded()) {
      return finishExpanding(this, deep, callback, scope);
    }
    if (this.fireEvent('beforeexpand', this) === false || !store) {
      callOff();
      return false;
    }
    const open = () =>
      store.onBeforeNodeExpand(this, this.onChildNodesAvailable, this, [deep, callback, scope]);
    if (deep) {
      withOneRefresh(store, open);
    } else {
      open();
    }
    return this.isExpanded() || this.isLoading();
  },

  /** The store calls this as soon as the children are in the tree. */
  onChildNodesAvailable(
    this: TreeNode,
    records: TreeNode[],
    deep?: boolean,
    callback?: Callback,
    scope?: any,
  ): void {
    const store = this.getTreeStore();
    const collapsed: TreeNode[] = [];
    for (let parent = this.parentNode; parent; parent = parent.parentNode) {
      if (!parent.isExpanded()) {
        collapsed.unshift(parent);
      }
    }
    suspendLayouts();
    try {
      markExpanded(this, true);
      const [top, ...others] = collapsed;
      if (top) {
        for (const ancestor of others) {
          markExpanded(ancestor, true);
        }
        // This brings in the rows of the whole chain.
        top.expand();
        for (const ancestor of others) {
          ancestor.fireEvent('expand', ancestor, ancestor.childNodes);
        }
      } else {
        store?.onNodeExpand(this, records);
      }
      this.fireEvent('expand', this, records);
      finishExpanding(this, deep, callback, scope);
    } finally {
      resumeLayouts(true);
    }
  },

  /**
   * Hides the children; with `deep` those below are collapsed too. Calls back with the children, also after a veto.
   * Answers whether anything has been collapsed.
   */
  collapse(this: TreeNode, deep?: boolean, callback?: Callback, scope?: any): boolean {
    const { childNodes } = this;
    const store = this.getTreeStore();
    const collapseBelow = () => {
      for (const child of deep ? childNodes : []) {
        child.setCollapsed(true);
      }
    };
    const isExpanded = this.isExpanded();
    const mayCollapse =
      !this.isLeaf() && ((!isExpanded && deep) || this.fireEvent('beforecollapse', this) !== false);
    if (!mayCollapse || !isExpanded) {
      if (mayCollapse) {
        collapseBelow();
      }
      tell(callback, scope ?? this, [childNodes]);
      return mayCollapse && !!deep && childNodes.length > 0;
    }
    const complete = () => {
      collapseBelow();
      tell(callback, scope ?? this, [childNodes]);
    };
    suspendLayouts();
    try {
      markExpanded(this, false);
      if (store) {
        store.onNodeCollapse(this, childNodes, complete, scope);
      } else {
        complete();
      }
      this.fireEvent('collapse', this, childNodes);
    } finally {
      resumeLayouts(true);
    }
    return true;
  },

  /** Marks a node collapsed whose rows aren't shown anyway. */
  setCollapsed(this: TreeNode, recursive?: boolean): void {
    if (!this.isLeaf() && this.fireEvent('beforecollapse', this) !== false) {
      this.data.expanded = false;
      this.fireEvent('collapse', this, this.childNodes);
      for (const child of recursive ? this.childNodes : []) {
        child.setCollapsed(true);
      }
    }
  },

  /**
   * Expands the children, or only the first when the tree keeps one open at a time. Calls back as soon as all of
   * them have begun, and answers whether any of them opens. Also takes (deep, singleExpand, callback, scope).
   */
  expandChildren(this: TreeNode, deep?: boolean, ...more: any[]): boolean {
    const isSingleFirst = isBoolean(more[0]);
    const [callback, scope] = isSingleFirst ? more.slice(1) : more;
    const single = (isSingleFirst ? more[0] : more[2]) ?? this.getTreeStore()?.singleExpand;
    const closed = this.childNodes.slice(0, single ? 1 : undefined).filter((child) => !child.isLeaf());
    let opens = false;
    const open = () => {
      for (const child of closed) {
        opens = child.expand(deep) || opens;
      }
    };
    if (deep || closed.length > 1) {
      withOneRefresh(this.getTreeStore(), open);
    } else {
      open();
    }
    if (isFunction(callback)) {
      callback.call(scope ?? this, this.childNodes);
    }
    return opens;
  },

  collapseChildren(this: TreeNode, deep?: boolean, callback?: Callback, scope?: any): void {
    const open = this.childNodes.filter((child) => !child.isLeaf() && child.isLoaded() && child.isExpanded());
    const last = open.at(-1);
    if (!last) {
      callback?.call(scope ?? this);
      return;
    }
    const close = () => {
      for (const child of open) {
        child.collapse(deep);
      }
    };
    if (open.length > 1) {
      withOneRefresh(this.getTreeStore(), close);
    } else {
      close();
    }
    tell(callback, scope ?? last, [last.childNodes]);
  },
};

export type NodeExpansion = typeof nodeExpansion;

/** Has views draw all rows once at the end, in place of those of each node that opens or closes. */
function withOneRefresh(store: TreeStoreHooks | null | undefined, change: () => void): void {
  if (!store || store.toggledNodes) {
    change();
    return;
  }
  const toggled = new Set<TreeNode>();
  store.toggledNodes = toggled;
  store.suspendEvent('add', 'remove', 'datachanged');
  try {
    change();
  } finally {
    store.resumeEvent('add', 'remove', 'datachanged');
    store.toggledNodes = null;
    if (toggled.size) {
      store.fireEvent('datachanged', store);
      store.fireEvent('refresh', store);
    }
  }
}

function finishExpanding(node: TreeNode, deep?: boolean, callback?: Callback, scope?: any): boolean {
  if (deep) {
    return node.expandChildren(true, callback, scope);
  }
  tell(callback, scope ?? node, [node.childNodes]);
  return false;
}

/** Only rows that are shown, and stay, need to hear of it. */
function markExpanded(node: TreeNode, expanded: boolean): void {
  const store = node.getTreeStore();
  const isQuiet = !store || store.bulkUpdate || store.toggledNodes;
  store?.toggledNodes?.add(node);
  if (isQuiet || !(expanded ? store.isVisible(node) : store.contains(node))) {
    node.data.expanded = expanded;
  } else {
    node.set('expanded', expanded, { commit: true });
  }
}
