import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import type { FilterCollection } from '../../core/collection/FilterCollection';
import type { SorterCollection } from '../../core/collection/SorterCollection';
import type { Compare, Key } from '../../core/collection/types';
import { isEmpty, toList } from '../../core/lang';
import { type Listeners, Observable } from '../../core/Observable';
import { StringUtil } from '../../core/StringUtil';
import type { TreePanel } from '../../tree/TreePanel';
import { Model, type ModelClass } from '../model/Model';
import type { Operation } from '../operation/Operation';
import type { DataProxy } from '../proxy/DataProxy';
import type { LoadOptions, ProxyStoreOptions } from '../store/ProxyStore';
import { type LocalStoreOptions, Store } from '../store/Store';
import { distinctValues } from '../store/storeQueries';
import type { GivenUp } from '../store/unsavedRecords';
import type { TreeStoreEvents } from '../types';
import { NodeInterface } from './NodeInterface';
import { findAbove, mapBySavedId, savedParentOf } from './savedPlaces';
import { type TreeFilter, treeFilter } from './treeFilter';
import { type NodeCall, type TreeLoading, treeLoading } from './treeLoading';
import { type Batch, type TreeRows, treeRows } from './treeRows';
import { type TreeSaving, treeSaving } from './treeSaving';
import type { TreeNode, TreeStoreHooks } from './types';

export interface TreeStoreOptions extends Omit<LocalStoreOptions, 'data' | 'groupField'> {
  /**
   * The root, or the data to make it from. A new root shows another tree: no save removes the nodes of the old one on
   * the server. Without a new one, they are removed like any others.
   */
  root: any;
  /** Whether the root has a row of its own. */
  rootVisible: boolean;
  /** Where the data of a node holds that of its children. */
  defaultRootProperty: string;
  /** The field that names a record's parent, for loads that bring a tree as a flat list. */
  parentIdProperty: string | null;
  /** Whether loading a node first removes the children it has. */
  clearOnLoad: boolean;
  /** Whether loading a node forgets what was removed below it. */
  clearRemovedOnLoad: boolean;
  /** The request parameter that carries the id of the node to load. */
  nodeParam: string;
  defaultRootId: string | number;
  defaultRootText: string;
  /** Whether nodes that can have children come before those that can't. */
  folderSort: boolean;
  /** Whether a node hides those below it, or is shown for their sake. */
  filterer: 'topdown' | 'bottomup';
  /** Whether children that came with a node's data become nodes only when it expands. */
  lazyFill: boolean;
  sortOnLoad: boolean;
  listeners: Listeners<TreeStoreEvents> | null;
}

export interface TreeStore
  extends Omit<TreeStoreOptions, keyof LocalStoreOptions>,
    Omit<TreeRows & TreeFilter & TreeLoading & TreeSaving, keyof Store> {
  getRoot(): TreeNode | null;
  setRoot(root: unknown): this;
  getRootVisible(): boolean;
  setRootVisible(visible: boolean): this;
  getFolderSort(): boolean;
  setFolderSort(folderSort: boolean): this;
}

/** How the ways to walk the whole tree are asked for. */
interface TreeWalk {
  /** Also nodes below collapsed ones. */
  collapsed?: boolean;
  /** Also nodes that the filters hide. */
  filtered?: boolean;
  allowNull?: boolean;
}

/**
 * A store whose records are the nodes of a tree. As its rows it has the nodes that are shown, so that whatever shows a
 * store can show a tree.
 */
export class TreeStore extends Store implements TreeStoreHooks {
  static {
    join(this, treeRows, treeFilter, treeLoading, treeSaving);
    define(this, 'Dova.data.TreeStore', {
      alias: 'store.tree',
      isTreeStore: true,
      implicitModel: 'Dova.data.TreeModel',
      filterer: 'topdown',
      lazyFill: false,
      sortOnLoad: true,
      fillCount: 0,
      bulkUpdate: 0,
      nodesToUnregister: 0,
      config: {
        defaultRootProperty: 'children',
        parentIdProperty: null,
        clearOnLoad: true,
        clearRemovedOnLoad: true,
        nodeParam: 'node',
        defaultRootId: 'root',
        defaultRootText: 'Root',
        pageSize: null,
        rootVisible: false,
        folderSort: false,
        // Last, since it asks for all the others.
        root: null,
      },
    });
  }

  declare readonly isTreeStore: true;
  declare singleExpand?: boolean;
  declare ownerTree?: TreePanel | null;
  /** Whether nodes load through the proxies of their own models. */
  declare useModelProxy?: boolean;

  /** All nodes of the tree by id, shown or not. */
  declare byIdMap: Record<Key, TreeNode>;
  /** Saved nodes that were removed and are still to be removed on the server. */
  declare removedNodes: TreeNode[] | null;
  declare fillCount: number;
  declare bulkUpdate: number;
  declare nodesToUnregister: number;
  declare fillArray: Batch[] | null;
  /** Nodes that were edited during a fill, with the names of the fields. */
  declare fillEdits: Map<TreeNode, readonly string[] | null> | null;
  declare needsFolderSort?: boolean;
  declare needsIndexSort?: boolean;
  /** Whether the tree is to be filtered anew when the updates end. */
  declare needsFilter?: boolean;
  declare sortFn?: (a: TreeNode, b: TreeNode) => number;
  /** Nodes whose children are being loaded. */
  declare loadingNodes: Set<TreeNode>;
  /** Nodes that were to open, and stay closed since their children didn't come. */
  declare unopenedNodes: Set<TreeNode>;
  /** While a load replaces nodes: what was in the open folders among them. */
  declare openFolders: Map<TreeNode, TreeNode[]>;
  /** Folders that are shown as they were, and are still to be read. */
  declare foldersToRead: Set<TreeNode>;
  /** Calls that wait for the end of a node's load. */
  declare nodeCalls: Map<TreeNode, NodeCall[]>;
  /** True while nodes are made of what the server has answered. */
  declare isTakingAnswer?: boolean;
  /** True while a load removes the nodes that it replaces. */
  declare isClearingForLoad?: boolean;
  declare private changingProxy?: boolean;

  constructor(options?: Partial<TreeStoreOptions>) {
    super(options as object);
  }

  override construct(config?: any): void {
    this.byIdMap = Object.create(null);
    this.loadingNodes = new Set();
    this.unopenedNodes = new Set();
    this.nodeCalls = new Map();
    this.openFolders = new Map();
    this.foldersToRead = new Set();
    super.construct(config);
  }

  // ---- Model and proxy

  override applyFields(fields: ProxyStoreOptions['fields']): ProxyStoreOptions['fields'] {
    const name = this.defaultRootProperty;
    return fields && name !== 'children'
      ? [...fields, { name, type: 'auto', defaultValue: null, persist: false }]
      : fields;
  }

  override updateModel(model: ModelClass, old?: ModelClass): void {
    const isNew = !model.prototype.isNode;
    NodeInterface.decorate(model);
    super.updateModel(model, old);
    if (isNew && old && !this.changingProxy) {
      this.getProxy().getReader().buildExtractors(true);
    }
  }

  override setProxy(proxy: TreeStoreOptions['proxy']): this {
    this.changingProxy = true;
    try {
      return super.setProxy(proxy);
    } finally {
      this.changingProxy = false;
    }
  }

  override updateProxy(proxy: DataProxy, old?: DataProxy): void {
    super.updateProxy(proxy, old);
    const reader = proxy.getReader();
    proxy.setIdParam?.(this.nodeParam);
    if (!reader.getRootProperty()) {
      reader.setRootProperty(this.defaultRootProperty);
    }
  }

  override createOperation(action: string, options: any): Operation {
    const { node } = options;
    const own = this.useModelProxy && node && node !== this.getRoot() ? node.getProxy() : null;
    return own && own !== this.getProxy()
      ? own.createOperation(action, options)
      : super.createOperation(action, options);
  }

  // ---- The root

  applyRoot(given: any): TreeNode | null {
    if (!given || given.isNode) {
      return given;
    }
    const { model, defaultRootId } = this;
    const data = {
      text: this.defaultRootText,
      allowDrag: false,
      ...given,
      root: true,
      isFirst: true,
      isLast: true,
      depth: 0,
      index: 0,
      parentId: null,
    };
    const { idProperty } = model.prototype;
    const id = data[idProperty] ?? defaultRootId;
    const root = new model(data) as unknown as TreeNode;
    // As it is given: beside numbers it may still be a text.
    if (!isEmpty(id)) {
      root.data[idProperty] = id;
      root.id = id;
    }
    return root;
  }

  updateRoot(given: TreeNode | null, old: TreeNode | null): void {
    this.getTrackRemoved();
    this.prepareSorters();
    this.suspendEvent('add', 'remove');
    let root = given;
    try {
      if (old) {
        old.cascade((node) => this.noteCleared(node));
        this.detachRoot(old);
        this.reviewUnplaced();
      }
      if (root) {
        // Another tree is to be shown: no save removes what was here before.
        this.keepCleared();
      }
      this.replaceRows([]);
      if (root && !this.attachRoot(root)) {
        this.root = null;
        root = null;
      }
      this.fireEvent('rootchange', root, old ?? null);
      if (root && this.root === root) {
        this.openRoot(root, !!old);
      } else if (old && !root) {
        this.announceAll();
      }
    } finally {
      this.resumeEvent('add', 'remove');
    }
  }

  private detachRoot(old: TreeNode): void {
    const nodes = this.getRootVisible() ? [old] : old.childNodes.slice();
    // First, or a store that saves by itself takes it for a new node.
    this.unregisterNode(old);
    this.beforeNodeRemove(null, nodes, false, []);
    old.set('root', false, { commit: true });
    old.fireEvent('remove', null, old, false);
    old.fireEvent('rootchange', null);
    old.clearListeners();
    old.store = null;
    old.treeStore = null;
  }

  /** Takes a node as the root. Answers false when it didn't want to come. */
  private attachRoot(root: TreeNode): boolean {
    const { parentNode } = root;
    // On the node alone: nobody above is to hear of it.
    if (Observable.prototype.fireEventArgs.call(root, 'beforeappend', [null, root]) === false) {
      return false;
    }
    if (parentNode) {
      const isMove = parentNode.getTreeStore() === this;
      if (parentNode.removeChild(root, false, false, isMove) === false) {
        return false;
      }
    } else if (root.treeStore && root.treeStore !== this) {
      root.treeStore.setRoot(null);
    }
    this.noteArrivalBelow(root);
    root.store = this;
    root.treeStore = this;
    root.set('root', true, { commit: true });
    root.updateInfo(true, { isFirst: true, isLast: true, depth: 0, index: 0, parentId: null });
    this.registerNode(root, true);
    root.fireEvent('append', null, root, false);
    root.fireEvent('rootchange', root);
    this.onNodeAppend(null, root, 0);
    root.phantom = true;
    return true;
  }

  /** Shows a new root's nodes, or loads them when the root is expanded or the store loads by itself. */
  private openRoot(root: TreeNode, isReplacing: boolean): void {
    const { autoLoad } = this;
    const isOpened = autoLoad || root.isExpanded();
    if (isOpened && !root.isLoaded()) {
      if (typeof autoLoad === 'object') {
        // They join the load that expanding asks for.
        this.pendingLoadOptions ??= { ...autoLoad };
      }
      root.data.expanded = false;
      root.expand();
      // Views show the new root while the load is under way.
      if (!this.getProxy().isSynchronous) {
        this.announceAll();
      }
      return;
    }
    if (isOpened) {
      root.data.expanded = true;
      this.replaceRows(this.collectRows());
    }
    if (isOpened || isReplacing || this.getCount()) {
      this.announceAll();
    }
  }

  /** A store with a root is loading by now. */
  override startAutoLoad(options: LoadOptions): void {
    if (!this.getRoot()) {
      super.startAutoLoad(options);
    }
  }

  override loadAgain(options: LoadOptions, done: () => void): void {
    super.loadAgain({ ...options, node: this.getRoot() }, done);
  }

  getRootNode(): TreeNode | null {
    return this.getRoot();
  }

  setRootNode(root: unknown): TreeNode | null {
    this.setRoot(root);
    return this.getRoot();
  }

  updateRootVisible(visible: boolean): void {
    const root = this.isConfiguring ? null : this.getRoot();
    if (root && this.needsLocalFilter()) {
      // The filters now count for the root too, or no longer.
      this.refilter();
    } else if (root && visible) {
      this.insert(0, root);
    } else if (root && this.contains(root)) {
      this.removeAt(0);
    }
  }

  // ---- The registry

  getNodeById(id: any): TreeNode | null {
    return this.byIdMap[id] ?? null;
  }

  registerNode(node: TreeNode, deep?: boolean): void {
    const id = node.getId() as Key;
    const isNew = this.byIdMap[id] !== node;
    this.byIdMap[id] = node;
    if (isNew) {
      this.nodesToUnregister += node.onUnregisterTreeNode ? 1 : 0;
      node.onRegisterTreeNode?.(this);
    }
    for (const child of deep ? node.childNodes : []) {
      this.registerNode(child, true);
    }
  }

  unregisterNode(node: TreeNode, deep?: boolean): void {
    const id = node.getId() as Key;
    // Another node may have the id by now.
    if (this.byIdMap[id] === node) {
      delete this.byIdMap[id];
      if (node.onUnregisterTreeNode) {
        this.nodesToUnregister--;
        node.onUnregisterTreeNode(this);
      }
    }
    for (const child of deep ? node.childNodes : []) {
      this.unregisterNode(child, true);
    }
  }

  /** The first node whose field matches the pattern that `createRegex` makes of the value and the flags. */
  findNode(field: string, value: any, ...flags: [boolean?, boolean?, boolean?]): TreeNode | null {
    if (isEmpty(value)) {
      return null;
    }
    if (field === this.model.prototype.idProperty && !flags.length) {
      return this.getNodeById(value);
    }
    const pattern = StringUtil.createRegex(value, ...flags);
    return (
      Object.values(this.byIdMap).find((node) => {
        pattern.lastIndex = 0;
        return pattern.test(String(node.get(field) ?? ''));
      }) ?? null
    );
  }

  // ---- Records

  /** With `collapsed` it walks the whole tree, and answering false leaves out a node's children. */
  override each(
    fn: (record: any, index: number) => unknown,
    scope?: any,
    include?: boolean | TreeWalk,
  ): void {
    const walk = typeof include === 'object' ? include : {};
    if (!walk.collapsed) {
      super.each(fn, scope, include);
      return;
    }
    let count = 0;
    this.getRoot()?.cascade((node) =>
      node.data.visible || walk.filtered ? fn.call(scope ?? node, node, count++) : undefined,
    );
  }

  override collect(field: string, allowNull?: boolean | TreeWalk, filtered?: boolean): any[] {
    const walk: TreeWalk =
      typeof allowNull === 'object' ? (allowNull ?? {}) : { allowNull: !!allowNull, filtered };
    if (typeof allowNull !== 'object' && !filtered) {
      return super.collect(field, allowNull);
    }
    const nodes: TreeNode[] = [];
    this.getRoot()?.cascade((node) => {
      if (node.data.visible || walk.filtered) {
        nodes.push(node);
      }
      return walk.collapsed || node.isExpanded();
    });
    return distinctValues(nodes, field, !!walk.allowNull);
  }

  override getTotalCount(): number {
    return this.getCount();
  }

  override removeAll(silent?: boolean): void {
    this.suspendEvents();
    try {
      this.setRoot(null);
    } finally {
      this.resumeEvents();
    }
    super.removeAll(silent);
  }

  override isEmptied(): boolean {
    return this.clearRemovedOnLoad && !!this.cleared && !this.getRoot()?.childNodes.length;
  }

  /** Who removes a row means its node. Rows that only go from sight are taken out by their places. */
  override remove(given: any): void {
    const nodes = toList(given).filter((node) => node?.parentNode && this.getNodeById(node.getId()) === node);
    this.batch(() => {
      for (const node of nodes) {
        node.remove();
      }
    });
  }

  override removeAt(index: number, count = 1): void {
    super.remove(this.data.items.slice(index, index + count));
  }

  override getHeldRecords(): Model[] {
    return [...Object.values(this.byIdMap), ...(this.unplaced?.values() ?? [])];
  }

  override filterNew(record: Model): boolean {
    return (record as unknown) !== this.getRoot() && super.filterNew(record);
  }

  override getRawRemovedRecords(): Model[] | null {
    return this.removedNodes as Model[] | null;
  }

  override commitChanges(): void {
    this.removedNodes = this.removedNodes && [];
    super.commitChanges();
  }

  override updateTrackRemoved(track: boolean): void {
    super.updateTrackRemoved(track);
    // The base store lists rows that go, and those of a collapsed node go too.
    this.removedNodes = this.removed as TreeNode[] | null;
    this.removed = null;
  }

  override setRemovedRecords(records: Model[]): void {
    this.removedNodes = records as TreeNode[];
  }

  rememberRemoved(node: TreeNode, top: TreeNode): void {
    if (!this.isClearingForLoad) {
      node.removedFrom = this.indexOf(node);
      node.removedWith = top;
      this.noteRemoval(node);
    }
  }

  /** Forgets removed nodes whose ids are back, and what went with a folder that is back and has nothing in it yet. */
  private forgetReturned(): void {
    const findBack = (node: TreeNode) => {
      const back = this.getNodeById(node.getSavedId());
      return back?.phantom ? null : back;
    };
    if (this.removedNodes?.some(findBack)) {
      const removed = mapBySavedId(this.removedNodes);
      const isBackEmpty = (folder: TreeNode) => findBack(folder)?.childNodes.length === 0;
      this.removedNodes = this.removedNodes.filter((node) => {
        const folders = findAbove(node, removed).filter((each) => each.removedWith === node.removedWith);
        return !findBack(node) && !folders.some(isBackEmpty);
      });
    }
  }

  /** Forgets nodes that were removed below the node; with a list only those in it. */
  clearRemoved(node: TreeNode, givenUp?: GivenUp): void {
    const { removedNodes } = this;
    if (!removedNodes?.length) {
      return;
    }
    const removed = new Map(removedNodes.map((each) => [String(each.getSavedId()), each]));
    // By where the server has them: the load of a folder tells nothing of nodes that have only been moved there.
    const parentOf = (each: TreeNode): TreeNode | null => {
      const id = savedParentOf(each);
      return this.getNodeById(id) ?? removed.get(id) ?? null;
    };
    this.removedNodes = removedNodes.filter((each) => {
      const passed = new Set<TreeNode>();
      let parent = parentOf(each);
      while (parent && parent !== node && !passed.has(parent)) {
        passed.add(parent);
        parent = parentOf(parent);
      }
      // Where nodes stay, only the children of the loaded one come back.
      const isBelow = this.clearOnLoad ? parent === node || node === this.getRoot() : parentOf(each) === node;
      return !isBelow || (givenUp && givenUp.get(each) !== null);
    });
  }

  // Rows come and go with the nodes that are shown, so that they mean nothing for the records.

  override joinRecord(): void {}

  override unjoinRecord(): void {}

  override receiveRecord(record: Model): Model {
    return record;
  }

  override trackRemoval(): void {}

  // ---- Changes of nodes

  override fireChangeEvent(record: Model): boolean {
    return this.byIdMap[record.getId() as Key] === (record as unknown);
  }

  override onRecordChange(record: any, operation: string, names: readonly string[] | null): void {
    const node: TreeNode = record;
    if (this.fillEdits && operation === Model.EDIT) {
      const before = this.fillEdits.get(node);
      this.fillEdits.set(node, before && names ? [...before, ...names] : names);
      return;
    }
    const isUndone = operation === Model.REJECT && !node.phantom;
    const isSet = operation === Model.EDIT && names?.includes('parentId');
    if ((isUndone || isSet) && node.parentNode && !this.isTakingAnswer) {
      // Who sets the parent means a move, and who takes that back, too.
      const parent = this.getNodeById(node.data.parentId);
      if (parent && parent !== node.parentNode) {
        parent.insertChild(isUndone ? node.data.index : parent.childNodes.length, node);
      }
    }
    if (operation !== Model.EDIT && !this.contains(node)) {
      return;
    }
    this.batch(() => {
      if (names?.includes('visible') && !this.isHiddenRoot(node)) {
        this.onVisibleEdit(node);
      } else if (names?.some((name) => !ownFields.has(name)) && this.needsLocalFilter()) {
        this.needsFilter = true;
      }
      super.onRecordChange(record, operation, names);
    });
  }

  private onVisibleEdit(node: TreeNode): void {
    const index = this.indexOf(node);
    if (node.data.visible) {
      this.showNodes([node]);
    } else if (index >= 0) {
      this.removeAt(index, this.countRows(index, [node]));
    }
  }

  override afterDrop(): void {}

  override onIdChanged(record: any, oldId: Key, newId: Key): void {
    const node: TreeNode = record;
    if (this.byIdMap[oldId] === node) {
      delete this.byIdMap[oldId];
      this.byIdMap[newId] = node;
    }
    super.onIdChanged(record, oldId, newId);
    node.fireEvent('idchanged', node, oldId, newId);
    for (const child of node.childNodes) {
      child.set('parentId', newId);
    }
  }

  override endUpdate(): void {
    if (this.updating === 1) {
      if (this.needsFilter) {
        this.refilter();
      }
      this.forgetReturned();
    }
    super.endUpdate();
  }

  // ---- Sorting and filtering. Both are the tree's work: the rows only follow it.

  override onRemoteSortSet(_sorters: SorterCollection, _remote: boolean): void {
    this.prepareSorters();
  }

  override onRemoteFilterSet(filters: FilterCollection, _remote: boolean): void {
    if (filters.length && this.needsLocalFilter()) {
      this.refilter();
    }
  }

  override onCollectionFilter(): void {}

  updateFolderSort(folderSort: boolean): void {
    this.needsFolderSort = folderSort;
    if (!this.isConfiguring) {
      this.onSorterEndUpdate();
    }
  }

  override onSorterEndUpdate(): void {
    const sorters = this.getSorters().items.slice();
    const isRemote = this.remoteSort && sorters.length > 0;
    this.prepareSorters();
    // A load announces its sorters by itself.
    if (!isRemote) {
      this.fireEvent('beforesort', this, sorters);
    }
    if (isRemote || (!this.remoteSort && this.getRoot() && (this.needsFolderSort || sorters.length))) {
      this.doSort(this.getSortFn());
    } else if (!(this.remoteSort && this.needsFolderSort && this.getRoot())) {
      this.fireEvent('sort', this, sorters);
    }
  }

  override doSort(compare: Compare): void {
    const root = this.getRoot();
    const done = () => this.fireEvent('sort', this, this.getSorters().items.slice());
    if (this.remoteSort) {
      this.loadAgain({}, done);
      return;
    }
    if (root) {
      root.sort(compare, true, true);
      root.fireEvent('sort', root, root.childNodes);
      this.replaceRows(this.collectRows());
      this.announceAll();
    }
    done();
  }

  override onFilterEndUpdate(filters: FilterCollection): void {
    const root = this.getRoot();
    if (this.remoteFilter || this.suppressNextFilter) {
      super.onFilterEndUpdate(filters);
      return;
    }
    if (root) {
      if (filters.length) {
        this.doFilter(root);
      } else {
        root.cascade((node) => {
          node.data.visible = true;
        });
      }
      const children = root.childNodes.filter((child) => child.data.visible);
      this.onNodeFilter(root, children);
      root.fireEvent('filterchange', root, children);
    }
    this.suppressNextFilter = true;
    try {
      super.onFilterEndUpdate(filters);
    } finally {
      this.suppressNextFilter = false;
    }
  }

  override destroy(): void {
    if (this.destroyed) {
      return;
    }
    this.giveBackMoved();
    if (this.nodesToUnregister) {
      this.getRoot()?.cascade((node) => {
        node.onUnregisterTreeNode?.(this);
      });
    }
    super.destroy();
  }
}

/** Fields that tell where a node stands and how it is shown, which no filter is about. */
const ownFields = new Set([
  'index',
  'depth',
  'expanded',
  'loaded',
  'loading',
  'isFirst',
  'isLast',
  'root',
  'parentId',
  'visible',
]);
