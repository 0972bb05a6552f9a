import { define } from '../core/class/define';
import { join } from '../core/class/join';
import { destroy, isBoolean, isString, raise, resumeLayouts, suspendLayouts } from '../core/lang';
import { Dova } from '../core/namespace';
import type { ListenerHandle, Listeners } from '../core/Observable';
import { StoreManager } from '../data/store/StoreManager';
import type { TreeStore, TreeStoreOptions } from '../data/tree/TreeStore';
import type { TreeNode } from '../data/tree/types';
import type { FieldConfig, TreeStoreConfig } from '../data/types';
import { TablePanel, type TablePanelEvents, type TablePanelOptions } from '../grid/panel/TablePanel';
import type { TreeView, TreeViewEvents, TreeViewOptions } from './TreeView';
import { type TreePaths, treePaths } from './treePaths';

type ViewEvents = Pick<
  TreeViewEvents,
  'beforecheckchange' | 'checkchange' | 'afteritemexpand' | 'afteritemcollapse' | 'beforedrop' | 'drop'
>;

export interface TreePanelEvents extends TablePanelEvents, ViewEvents {
  beforeload: [store: any, operation: any];
  load: [store: any, records: any[], successful: boolean, operation: any, node: any];
  beforeitemappend: [parent: any, node: any];
  itemappend: [parent: any, node: any, index: number];
  beforeiteminsert: [parent: any, node: any, before: any];
  iteminsert: [parent: any, node: any, before: any];
  beforeitemmove: [node: any, oldParent: any, parent: any, index: number, before?: any];
  itemmove: [node: any, oldParent: any, parent: any, index: number];
  beforeitemremove: [parent: any, node: any, isMove: boolean];
  beforeitemexpand: [node: any];
  itemexpand: [node: any];
  beforeitemcollapse: [node: any];
  itemcollapse: [node: any];
}

export interface TreePanelOptions extends Omit<TablePanelOptions, 'store' | 'viewConfig' | 'listeners'> {
  /** The tree store, its id or its config. Without one the panel makes its own. */
  store: TreeStoreConfig | null;
  viewConfig: Partial<TreeViewOptions> & Pick<TablePanelOptions['viewConfig'], 'scroll'>;
  /** The root, or the data to make it from. */
  root: any;
  /** Whether the root has a row. */
  rootVisible: boolean;
  /** The field that the nodes show in a tree that is given no columns. */
  displayField: string;
  /** Lines between the nodes. */
  lines: boolean;
  /** Arrows in place of lines. */
  useArrows: boolean;
  /** Whether a node that opens closes the others beside it. */
  singleExpand: boolean;
  /** Whether rows slide in and out. Trees that draw only the rows in sight never do. */
  animate: boolean;
  /** Where a change of a check box goes on to. */
  checkPropagation: 'none' | 'down' | 'up' | 'both';
  /** Whether a node has a value of its own, 1, when only some of those below are checked. */
  triStateCheckbox: boolean;
  /** For the panel's own store: whether nodes that can have children come before those that can't. */
  folderSort: boolean;
  fields: readonly FieldConfig[] | null;
  model: TreeStoreOptions['model'];
  listeners: Listeners<TreePanelEvents> | null;
}

export interface TreePanel
  extends Omit<TreePanelOptions, keyof TablePanelOptions | 'animate'>,
    Omit<TreePaths, 'ensureVisible'> {
  ensureVisible(target: any, options?: object): void;
  getStore(): TreeStore;
}

/** The panel's names for what happens to its nodes, and how many arguments of it are told. */
const nodeEvents: Record<string, [name: string, count?: number]> = {
  beforeappend: ['beforeitemappend'],
  append: ['itemappend'],
  beforeinsert: ['beforeiteminsert'],
  insert: ['iteminsert'],
  beforeremove: ['beforeitemremove'],
  remove: ['itemremove'],
  beforemove: ['beforeitemmove'],
  move: ['itemmove', 4],
  beforeexpand: ['beforeitemexpand', 1],
  expand: ['itemexpand', 1],
  beforecollapse: ['beforeitemcollapse', 1],
  collapse: ['itemcollapse', 1],
};

/** Shows a tree: a table whose rows unfold. */
export class TreePanel extends TablePanel {
  static {
    join(this, treePaths);
    define(this, 'Dova.tree.Panel', {
      alternateClassName: ['Dova.tree.TreePanel', 'Dova.TreePanel'],
      wtype: 'treepanel',
      isTree: true,
      ariaRole: 'treegrid',
      viewType: 'treeview',
      rowLines: false,
      lines: true,
      useArrows: false,
      singleExpand: false,
      rootVisible: true,
      displayField: 'text',
      root: null,
      checkPropagation: 'none',
      treeCls: 'w-tree-panel',
      arrowCls: 'w-tree-arrows',
      linesCls: 'w-tree-lines',
      noLinesCls: 'w-tree-no-lines',
      autoWidthCls: 'w-autowidth-table',
      normalCfgCopy: ['displayField', 'root', 'singleExpand', 'useArrows', 'lines', 'rootVisible', 'scroll'],
      lockedCfgCopy: ['displayField', 'root', 'singleExpand', 'useArrows', 'lines', 'rootVisible'],
    });
  }

  declare readonly isTree: true;
  declare view: TreeView;
  /** Whether nodes slide, unless the view draws only the rows in sight. */
  declare enableAnimations: boolean;
  /** Whether the panel has made its only column itself. */
  declare isAutoTree?: boolean;
  declare treeCls: string;
  declare arrowCls: string;
  declare linesCls: string;
  declare noLinesCls: string;
  declare autoWidthCls: string;
  declare normalCfgCopy: readonly string[];
  declare lockedCfgCopy: readonly string[];
  declare storeListeners?: ListenerHandle | null;
  declare rootRelayers?: ListenerHandle | null;

  constructor(options?: Partial<TreePanelOptions>) {
    super(options as Partial<TablePanelOptions>);
  }

  override construct(config: any = {}): void {
    // Other components have a method of that name.
    const { animate = (this as Record<string, any>).animate, ...rest } = config;
    this.enableAnimations = isBoolean(animate) ? animate : Dova.enableFx;
    super.construct(rest);
  }

  override initComponent(): void {
    const { useArrows, cls, rootVisible, singleExpand } = this;
    if (useArrows) {
      this.lines = false;
    }
    this.isAutoTree = !this.columns && !this.colModel;
    this.cls = [
      this.treeCls,
      useArrows ? this.arrowCls : this.lines ? this.linesCls : this.noLinesCls,
      ...(this.isAutoTree ? [this.autoWidthCls] : []),
      ...[cls ?? []].flat(),
    ];
    const store = this.applyStore(this.store);
    this.store = store;
    this.prepareStore(store);
    this.viewConfig = {
      rootVisible,
      animate: this.enableAnimations,
      singleExpand,
      node: store.getRoot(),
      navigationModel: 'tree',
      isAutoTree: this.isAutoTree,
      ...this.viewConfig,
    } as object;
    if (this.isAutoTree) {
      const text = this.getHideHeaders() === true ? 'Name' : null;
      this.columns = [{ wtype: 'treecolumn', text, flex: 1, dataIndex: this.displayField }];
    }
    super.initComponent();
    this.relayEvents(this.getTreeView(), [
      'beforecheckchange',
      'checkchange',
      'afteritemexpand',
      'afteritemcollapse',
    ]);
  }

  /** The view with the tree's column: of a locked panel that of the locked half. */
  getTreeView(): TreeView {
    return (this.lockedGrid ?? this).view as TreeView;
  }

  // ---- The view is the grid that assistive technology meets. The headers and the panel's title belong to it.

  override initRenderData(): Record<string, any> {
    const data = super.initRenderData();
    const { view } = this;
    if (!this.lockable) {
      view.ariaRenderAttributes = {
        ...view.ariaRenderAttributes,
        ...data.ariaAttributes,
        'aria-owns': this.headerCt.id,
      };
      this.bodyAriaRole = 'presentation';
      this.bodyAriaRenderAttributes = null as never;
    }
    return data;
  }

  override afterRender(): void {
    super.afterRender();
    if (!this.lockable) {
      this.body.dom.removeAttribute('aria-owns');
      this.ariaEl = this.view.el;
    }
  }

  // ---- Store

  /** The tree store that is given, has the id or is described; without any a new one. */
  applyStore(given: any): TreeStore {
    const { root, folderSort, fields, model } = this;
    const known = isString(given)
      ? (StoreManager.get(given) ?? raise(`No store has the id "${given}"`))
      : given;
    // Once it is in a store, setting it again would replace the whole tree.
    this.root = null;
    if (known?.isStore) {
      if (root) {
        known.setRoot(root);
      }
      if (folderSort !== undefined) {
        known.setFolderSort(folderSort);
      }
      return known;
    }
    return StoreManager.lookup({
      type: 'tree',
      proxy: 'memory',
      rootVisible: this.rootVisible,
      ...known,
      ...(root ? { root } : {}),
      ...(fields ? { fields } : model ? { model } : {}),
      ...(folderSort ? { folderSort } : {}),
    });
  }

  private prepareStore(store: TreeStore): void {
    if (!store.getRoot()) {
      store.setRoot({});
    }
    store.setRootVisible(this.rootVisible);
  }

  override bindStore(store: TreeStore, initial?: boolean): void {
    super.bindStore(store);
    if (!store) {
      return;
    }
    store.singleExpand = this.singleExpand;
    this.storeListeners = this.mon(store, {
      rootchange: this.onRootChange,
      beforeload: this.createRelayer('beforeload'),
      load: this.onNodesLoad,
      scope: this,
      destroyable: true,
    }) as ListenerHandle;
    this.openHiddenRoot(store);
    store.ownerTree = this;
    if (!initial) {
      this.view.setRootNode(store.getRoot());
    }
  }

  private onNodesLoad(...args: TreePanelEvents['load']): void {
    const [store, , successful, , node] = args;
    if (successful) {
      this.openHiddenRoot(store);
      this.getTreeView().passCheckDown(node);
    }
    this.fireEventArgs('load', args);
  }

  /** Nobody could open a root that has no row. */
  private openHiddenRoot(store: TreeStore): void {
    const root = store.getRoot();
    if (!root || !this.opensByItself(store, root)) {
      return;
    }
    if (root.isLoaded()) {
      root.data.expanded = true;
      store.onNodeExpand(root, root.childNodes);
    } else if (!store.hasPendingLoad()) {
      root.expand();
    }
  }

  private opensByItself(store: TreeStore, root: TreeNode): boolean {
    const mayLoad = root.isLoaded() || store.initialConfig?.autoLoad !== false;
    return !this.rootVisible && store.autoLoad !== true && !root.isExpanded() && !root.isLoading() && mayLoad;
  }

  override unbindStore(): void {
    const { store } = this;
    if (store) {
      super.unbindStore();
      this.storeListeners = destroy(this.storeListeners);
      this.rootRelayers = destroy(this.rootRelayers);
      store.ownerTree = null;
      store.singleExpand = null;
    }
  }

  override setStore(given: any): any {
    if (!this.hasView) {
      return super.setStore(given);
    }
    const store = this.applyStore(given);
    this.prepareStore(store);
    return super.setStore(store);
  }

  // ---- The root

  setRoot(root: any): any {
    return this.store.setRoot(root);
  }

  setRootNode(root: any): any {
    return this.store.setRoot(root);
  }

  getRootNode(): TreeNode | null {
    return this.store.getRoot();
  }

  onRootChange(root: TreeNode | null): void {
    if (root && this.opensByItself(this.store, root)) {
      // The store is about to show, or to load, what is below an open root.
      root.data.expanded = true;
    }
    this.view.setRootNode(root);
  }

  /** Tells of what happens to the nodes below a root, in place of those before. */
  addRelayers(root: TreeNode | null): void {
    this.rootRelayers = destroy(this.rootRelayers);
    if (root) {
      const relays: Listeners = { destroyable: true, scope: this };
      for (const [event, [name, count]] of Object.entries(nodeEvents)) {
        relays[event] = this.createRelayer(name, count ? [0, count] : undefined);
      }
      this.rootRelayers = this.mon(root, relays) as ListenerHandle;
    }
  }

  // ---- Check boxes

  /** All nodes that are checked, also in part. */
  getChecked(): TreeNode[] {
    return this.getTreeView().getChecked();
  }

  isItemChecked(record: TreeNode): unknown {
    return record.get('checked');
  }

  // ---- Opening and closing

  expandNode(record: TreeNode, deep?: boolean, callback?: (...args: any[]) => unknown, scope?: any): unknown {
    return this.getTreeView().expand(record, deep, callback, scope ?? this);
  }

  collapseNode(
    record: TreeNode,
    deep?: boolean,
    callback?: (...args: any[]) => unknown,
    scope?: any,
  ): unknown {
    return this.getTreeView().collapse(record, deep, callback, scope ?? this);
  }

  /** Opens all nodes, in a tree with one open node at a time the first of each level. */
  expandAll(callback?: (...args: any[]) => unknown, scope?: any): void {
    const root = this.getRootNode();
    if (root) {
      suspendLayouts();
      try {
        root.expand(true, callback, scope ?? this);
      } finally {
        resumeLayouts(true);
      }
    }
  }

  /** Closes all nodes, but for a root that has no row. */
  collapseAll(callback?: (...args: any[]) => unknown, scope?: any): void {
    const root = this.getRootNode();
    if (root) {
      suspendLayouts();
      try {
        if (this.rootVisible) {
          root.collapse(true, callback, scope ?? this);
        } else {
          root.collapseChildren(true, callback, scope ?? this);
        }
      } finally {
        resumeLayouts(true);
      }
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    treepanel: { type: TreePanel; options: TreePanelOptions };
  }
}
