import { isDevelopment } from '../../core/development';
import { isString } from '../../core/lang';
import type { Model, ModelClass } from '../model/Model';
import type { Operation } from '../operation/Operation';
import type { LoadOptions } from '../store/ProxyStore';
import { Store } from '../store/Store';
import type { GivenUp } from '../store/unsavedRecords';
import type { TreeStore } from './TreeStore';
import type { Completion, TreeNode } from './types';
import { isUnread, readAgain } from './unreadFolders';

export interface NodeLoadOptions extends LoadOptions {
  /** The node whose children are loaded; the root by default. */
  node?: TreeNode | null;
  /** Called as soon as the children are in the tree, also after a failure. */
  onChildNodesAvailable?: (records: TreeNode[], operation: Operation, successful: boolean) => void;
  /** Called when no answer will come, because the load was vetoed or aborted, or the node has gone. */
  onCalledOff?: () => void;
}

/** What waits for the end of a node's load. */
export interface NodeCall {
  call: () => void;
  callOff?: () => void;
}

const isEmptyId = (id: unknown) => id == null || id === false || id === '';

/** How a tree store gets its nodes: one load for the children of one node. */
export const treeLoading = {
  /** Loads the children of a node, by default of the root. Without a root it makes one, which loads. */
  load(this: TreeStore, options: NodeLoadOptions = {}): TreeStore {
    const node = options.node ?? this.getRoot();
    if (!node) {
      // The options wait for the load that the new root asks for.
      this.pendingLoadOptions = { ...options };
      this.setRoot({ expanded: true });
      this.pendingLoadOptions = null;
    } else if (!node.isLoading()) {
      Store.prototype.load.call(this, options);
    } else if (!options.keepsChanges) {
      // Those of the load that is under way.
      this.onRowsTold();
    }
    return this;
  },

  reload(this: TreeStore, options?: NodeLoadOptions): TreeStore {
    return this.load({ ...this.lastOptions, ...options, node: this.getRoot() });
  },

  isSameLoad(this: TreeStore, pending: NodeLoadOptions, options: NodeLoadOptions): boolean {
    const root = this.getRoot();
    return (
      (pending.node ?? root) === (options.node ?? root) &&
      (!pending.callback || !options.callback || pending.callback === options.callback)
    );
  },

  flushLoad(this: TreeStore): void {
    const options: NodeLoadOptions | null = this.takePendingLoad();
    const root = this.getRoot();
    const node = options?.node ?? root;
    if (!options) {
      return;
    }
    if (!node || node.isLoading()) {
      // What the server is to do differently since, it does after the load that is under way.
      if (node) {
        this.whenNodeLoaded(node, () => this.load(options));
      } else {
        this.load(options);
      }
      return;
    }
    const { lastOptions } = this;
    const { onceLoaded, onChildNodesAvailable, onCalledOff, keepsChanges, ...kept } = options;
    Object.assign(kept, { node, id: node.getId(), params: kept.params ?? {} });
    this.setLoadOptions(kept);
    if (this.remoteSort && kept.sorters?.length) {
      this.fireEvent('beforesort', this, kept.sorters);
    }
    this.lastOptions = { ...kept };
    const operation = this.createOperation('read', {
      internalCallback: this.onProxyLoad,
      internalScope: this,
      onAbort: this.onNodeAbort,
      ...kept,
      onceLoaded,
      onChildNodesAvailable,
      onCalledOff,
      isRootLoad: node === root,
      sortOrder: this.getOrder(),
      givenUp: keepsChanges ? undefined : this.getGivenUp(),
    });
    if (this.fireEvent('beforeload', this, operation) === false) {
      this.lastOptions = lastOptions;
      onCalledOff?.();
      return;
    }
    if (operation.isRootLoad && operation.givenUp) {
      this.onRowsTold();
    }
    this.loadingNodes.add(node);
    this.loading = true;
    node.set('loading', true, { commit: true });
    this.startRead(operation);
  },

  /** Makes room for the children that have come. What has been changed since they were asked for is put aside. */
  clearForLoad(this: TreeStore, node: TreeNode, staysOpen: boolean, givenUp?: GivenUp): void {
    if (this.clearRemovedOnLoad && givenUp) {
      this.clearRemoved(node, givenUp);
    }
    if (!staysOpen && node.isExpanded()) {
      node.data.loaded = false;
    }
    if (!this.clearOnLoad) {
      return;
    }
    // Where rows name their folders, an answer may be the whole tree, and says all of them.
    if (!givenUp && staysOpen && !this.parentIdProperty && !this.loadsSynchronously()) {
      node.cascade((each) => {
        if (each !== node && each.isExpanded()) {
          this.openFolders.set(each, each.childNodes);
        }
      });
    }
    this.keepChangesBelow(node, givenUp, () => this.clearChildren(node, staysOpen));
  },

  clearChildren(this: TreeStore, node: TreeNode, staysOpen: boolean): void {
    if (!staysOpen) {
      node.data.expanded = false;
      this.isClearingForLoad = true;
      try {
        node.removeAll();
      } finally {
        this.isClearingForLoad = false;
      }
      return;
    }
    const { childNodes } = node;
    const rows = this.data.items.slice() as TreeNode[];
    const start = this.indexOf(node) + 1;
    rows.splice(start, childNodes.length && this.countRows(start, childNodes));
    this.replaceRows(rows);
    for (const child of childNodes) {
      this.unregisterNode(child, true);
      // What still loads for the old nodes must not find its way back.
      child.clear();
    }
    Object.assign(node, { childNodes: [], firstChild: null, lastChild: null });
    node.data.children = null;
  },

  onProxyLoad(this: TreeStore, operation: Operation): void {
    if (this.destroyed) {
      return;
    }
    const { node } = operation;
    this.endRead(operation);
    const successful = operation.wasSuccessful();
    const isReopened =
      (!operation.isRootLoad && node.isExpanded() && this.clearOnLoad) ||
      (successful && this.unopenedNodes.delete(node));
    let records: TreeNode[] = operation.getRecords() ?? [];
    this.loadingNodes.delete(node);
    this.loading = this.loadingNodes.size > 0;
    const { id } = operation.initialConfig;
    const isSame = id === node.getId() || id === node.getSavedId();
    if (!isSame || this.getNodeById(node.getId()) !== node) {
      // The node has gone, or is back as another one.
      node.data.loading = false;
      this.callOffNode(operation);
      return;
    }
    const isRoot = node === this.getRoot();
    // Views draw its rows once all are there, and nobody loses their place.
    const staysOpen = isRoot || (!operation.givenUp && this.clearOnLoad && node.isExpanded());
    if (staysOpen) {
      this.suspendEvent('add', 'update');
    }
    try {
      node.set('loading', false, { commit: true });
      if (successful) {
        this.shownOrder = isRoot ? operation.sortOrder : this.shownOrder;
        this.loadCount++;
        const { keepsNodes } = operation;
        if (node.isLoaded() && keepsNodes) {
          records = node.childNodes.slice();
        } else {
          this.clearForLoad(node, staysOpen, operation.givenUp);
          records = this.fillFromAnswer(node, keepsNodes && !isRoot ? [] : records);
          this.needsSync &&= this.hasChanges();
        }
      }
      if (isRoot && !successful) {
        this.restoreOrder(this.shownOrder);
      }
      operation.onChildNodesAvailable?.call(operation.getScope?.() ?? this, records, operation, successful);
    } finally {
      if (staysOpen) {
        this.resumeEvent('add', 'update');
      }
    }
    if (staysOpen) {
      this.callObservers('BeforePopulate');
      this.announceAll();
      this.callObservers('AfterPopulate');
    }
    this.fireEvent('load', this, records, successful, operation, node);
    if (isReopened && !this.destroyed && !node.isExpanded()) {
      node.onChildNodesAvailable(node.childNodes);
    }
    this.nodeLoaded(node, successful);
    for (const call of this.destroyed ? [] : (operation.onceLoaded ?? [])) {
      call();
    }
    if (!this.destroyed) {
      this.readNextFolder();
      this.reviewUnplaced();
    }
  },

  /** Makes children of what the server has answered, but for what people have changed; answers the topmost. */
  fillFromAnswer(this: TreeStore, node: TreeNode, given: TreeNode[]): TreeNode[] {
    this.isTakingAnswer = true;
    try {
      let records = this.clearOnLoad ? given : this.cleanRecords(node, given);
      if (this.parentIdProperty) {
        records = this.treeify(node, this.takeRows(node, records));
      }
      this.fillNode(node, records);
      return records;
    } finally {
      this.isTakingAnswer = false;
      this.openFolders.clear();
    }
  },

  /** Puts back what was in an open folder, until its own answer is there. Answers whether it was open. */
  keepOpen(this: TreeStore, folder: TreeNode): boolean {
    const nodes = this.openFolders.get(folder)?.filter((node) => {
      // Some may have a new place in the answer.
      const id = String(node.getSavedId());
      return (this.unplaced?.get(id) as unknown) === node && this.unplaced?.delete(id);
    });
    if (nodes) {
      this.foldersToRead.add(folder);
      folder.data.loaded = true;
      for (const node of nodes) {
        node.clear(true);
        node.data.loaded = false;
      }
      folder.appendChild(nodes, undefined, true);
    }
    return !!nodes;
  },

  /** What was put back is read anew, one folder after the other. */
  readNextFolder(this: TreeStore): void {
    for (const folder of this.foldersToRead) {
      if (this.loading) {
        return;
      }
      this.foldersToRead.delete(folder);
      if (this.getNodeById(folder.getId()) === folder) {
        this.read({ node: folder, keepsChanges: true });
      }
    }
  },

  /** Those rows of an answer that go into a node, with what people have changed in them. */
  takeRows(this: TreeStore, node: TreeNode, given: TreeNode[]): TreeNode[] {
    return this.putBack(this.findOwnRows(node, given) as unknown as Model[]) as unknown as TreeNode[];
  },

  /**
   * Leaves out the node itself and what stands above it: they can't be in it. An answer that has them is about more than
   * this node, such as a file with the whole tree, so that all others that are here already stay where they are, too.
   */
  findOwnRows(this: TreeStore, node: TreeNode, rows: TreeNode[]): TreeNode[] {
    const above = new Set<string>();
    for (let each: TreeNode | null = node; each; each = each.parentNode) {
      above.add(String(each.getId()));
    }
    if (!rows.some((row) => above.has(String(row.getId())))) {
      return rows;
    }
    if (isDevelopment) {
      console.warn(
        `The answer for the node ${node.getId()} isn't about this node: it holds the node itself, or one above it. ` +
          'Ids are those of the whole tree, and nodes without children need "leaf: true" or an empty list.',
      );
    }
    const field = this.parentIdProperty;
    const byId = new Map(rows.map((row) => [String(row.getId()), row]));
    const isBelow = (row: TreeNode) => {
      const passed = new Set<TreeNode>();
      let parentId: string | undefined;
      for (let each: TreeNode | undefined = row; each && !passed.has(each); each = byId.get(parentId)) {
        passed.add(each);
        parentId = String(each.get(field as string));
        if (parentId === String(node.getId())) {
          return true;
        }
      }
      return false;
    };
    return rows.filter((row) => {
      const id = String(row.getId());
      return !above.has(id) && (field ? isBelow(row) : !this.getNodeById(id));
    });
  },

  /** The children won't come, and nobody needs to wait for them. */
  onNodeAbort(this: TreeStore, operation: Operation): void {
    const { node } = operation;
    this.endRead(operation);
    this.loadingNodes.delete(node);
    this.loading = this.loadingNodes.size > 0;
    node.set('loading', false, { commit: true });
    this.callOffNode(operation);
  },

  callOffNode(this: TreeStore, { node, onCalledOff }: Operation): void {
    onCalledOff?.();
    for (const { callOff } of this.takeNodeCalls(node)) {
      callOff?.();
    }
    if (!this.destroyed) {
      this.readNextFolder();
    }
  },

  /** Calls back once a node has been loaded. After a failure it calls `callOff`, or else the same function. */
  whenNodeLoaded(this: TreeStore, node: TreeNode, call: () => void, callOff?: () => void): void {
    const calls = this.nodeCalls.get(node) ?? [];
    this.nodeCalls.set(node, [...calls, { call, callOff }]);
  },

  /** A load has ended: calls that wait for the children go on, or hear that none have come. */
  nodeLoaded(this: TreeStore, node: TreeNode, successful: boolean): void {
    for (const { call, callOff = call } of this.takeNodeCalls(node)) {
      (successful ? call : callOff)();
    }
  },

  takeNodeCalls(this: TreeStore, node: TreeNode): NodeCall[] {
    const calls = this.nodeCalls.get(node) ?? [];
    this.nodeCalls.delete(node);
    return calls;
  },

  // ---- Children

  /** Gets the children of a node that expands, from memory, from its data, or by a load. */
  onBeforeNodeExpand(this: TreeStore, node: TreeNode, completion: Completion, scope: any, args: any[]): void {
    const complete = () => completion.call(scope, node.childNodes, ...args);
    const onCalledOff = () => {
      const [, callback, callbackScope] = args;
      callback?.call(callbackScope ?? node, node.childNodes);
    };
    if (node.isLoaded()) {
      complete();
    } else if (node.isLoading() || isUnread(node)) {
      this.whenNodeLoaded(node, complete, onCalledOff);
      readAgain(node);
    } else if (this.fillFromData(node) || (node.phantom && node !== this.getRoot())) {
      // The server knows nothing of a new node.
      complete();
    } else {
      const onChildNodesAvailable = (_records: TreeNode[], _operation: unknown, successful: boolean) => {
        if (successful || this.isHiddenRoot(node)) {
          complete();
        } else {
          // The node stays closed, so that one more click asks again. A later load opens it.
          this.unopenedNodes.add(node);
          onCalledOff();
        }
      };
      this.read({ node, keepsChanges: true, onChildNodesAvailable, onCalledOff });
    }
  },

  /** Makes nodes of the children that came with a node's data; answers whether any data came. */
  fillFromData(this: TreeStore, node: TreeNode): boolean {
    const own = node.getProxy()?.getReader();
    const reader = own?.initialConfig?.rootProperty ? own : this.getProxy().getReader();
    const data = reader.getRoot(node.data);
    if (!data) {
      return this.keepOpen(node);
    }
    this.foldersToRead.delete(node);
    const isNew = node.phantom && node !== this.getRoot();
    const children = reader.extractData(data, {
      model: node.childType,
      recordCreator: (each: object, model: ModelClass) => (isNew ? new model(each) : model.load(each)),
    });
    // Nodes take the place of the data, or it would come back after a load.
    const name = reader.getRootProperty();
    if (isString(name) && name in node.data) {
      node.data[name] = null;
    }
    this.fillNode(node, this.lazyFill && !isNew ? this.putBackLate(children) : children);
    return true;
  },

  /** Appends loaded nodes, of which views hear when all are there. */
  fillNode(this: TreeStore, node: TreeNode, given: TreeNode[]): TreeNode[] {
    const isOutermost = !this.bulkUpdate++;
    if (isOutermost) {
      this.suspendEvent('datachanged');
    }
    try {
      const nodes = this.setupNodes(this.isTakingAnswer ? this.takeRows(node, given) : given);
      if (isOutermost) {
        node.set('loaded', true, { commit: true });
      } else {
        node.data.loaded = true;
      }
      if (nodes.length) {
        node.appendChild(nodes, undefined, true);
        if (isOutermost) {
          // Its row was drawn as that of a node without children.
          node.triggerUIUpdate();
        }
      }
      if (isOutermost && this.unplaced) {
        this.placeMoved();
      }
      return nodes;
    } finally {
      this.bulkUpdate--;
      if (isOutermost) {
        this.resumeEvent('datachanged');
      }
    }
  },

  /** The records that aren't children of the node already. */
  cleanRecords(this: TreeStore, node: TreeNode, records: TreeNode[]): TreeNode[] {
    const held = new Set(node.childNodes.map((child) => child.getId()));
    return records.filter((record) => !held.has(record.getId()));
  },

  /** Builds subtrees from records that name their parents; answers the topmost of them. */
  treeify(this: TreeStore, node: TreeNode, records: TreeNode[]): TreeNode[] {
    const field = this.parentIdProperty as string;
    const byId = new Map(records.map((record) => [String(record.getId()), record]));
    const parentOf = (record: TreeNode) => {
      const id = record.get(field);
      return isEmptyId(id) || String(id) === String(node.getId()) ? undefined : byId.get(String(id));
    };
    const children = new Map<TreeNode, TreeNode[]>();
    const tops: TreeNode[] = [];
    /** Records from which the way up is known to end. */
    const anchored = new Set<TreeNode>();
    const circleTops = new Set<TreeNode>();
    for (const record of records) {
      const above = new Set<TreeNode>();
      let next: TreeNode | undefined = record;
      while (next && !above.has(next) && !anchored.has(next)) {
        above.add(next);
        next = parentOf(next);
      }
      if (next && above.has(next)) {
        // Parents that go round in a circle have no top: one of them becomes it.
        circleTops.add(next);
      }
      for (const each of above) {
        anchored.add(each);
      }
      const parent = parentOf(record);
      if (!parent || circleTops.has(record)) {
        tops.push(record);
      } else {
        const siblings = children.get(parent);
        if (siblings) {
          siblings.push(record);
        } else {
          children.set(parent, [record]);
        }
      }
    }
    for (const [parent, list] of children) {
      parent.appendChild(this.setupNodes(list), undefined, true);
    }
    return tops;
  },
};

export type TreeLoading = typeof treeLoading;
