import { ComponentManager } from '../component/ComponentManager';
import { Widget, type WidgetOptions } from '../component/Widget';
import { define } from '../core/class/define';
import { join } from '../core/class/join';
import type { ListenerHandle, Listeners } from '../core/Observable';
import { StoreManager } from '../data/store/StoreManager';
import type { TreeStore } from '../data/tree/TreeStore';
import type { TreeNode } from '../data/tree/types';
import type { TreeStoreConfig } from '../data/types';
import type { DovaElement } from '../dom/DovaElement';
import type { DovaEvent } from '../event/DovaEvent';
import type { AbstractTreeItem, TreeItemOptions } from './AbstractTreeItem';
import { RootTreeItem } from './RootTreeItem';
import { type TreeListFloating, treeListFloating } from './treeListFloating';
import './TreeItem';

/** What a click on an item is about to do. Listeners may change it. */
export interface ItemClick {
  event: DovaEvent;
  item: AbstractTreeItem;
  node: TreeNode;
  tree: TreeList;
  /** Whether the node becomes the selection. */
  select: boolean;
  /** Whether it opens or closes. */
  toggle: boolean;
}

export interface TreeListEvents {
  selectionchange: [list: TreeList, node: TreeNode | null];
  /** Answering false keeps the click from doing anything. */
  itemclick: [list: TreeList, click: ItemClick];
  itemexpand: [list: TreeList, item: AbstractTreeItem];
  itemcollapse: [list: TreeList, item: AbstractTreeItem];
  iteminsert: [
    list: TreeList,
    parent: AbstractTreeItem,
    item: AbstractTreeItem,
    before: AbstractTreeItem | null,
  ];
  itemremove: [list: TreeList, parent: AbstractTreeItem, item: AbstractTreeItem];
  /** The items have been brought in line with another root, another filter or another order. */
  refresh: [list: TreeList];
}

export interface TreeListOptions extends WidgetOptions {
  /** A tree store, its id or its config. */
  store: TreeStoreConfig | null;
  /** The selected node. */
  selection: TreeNode | null;
  /** Options of all items, and their type. */
  defaults: Partial<TreeItemOptions> & { wtype?: string; [option: string]: any };
  /** How items open and close; null for at once. */
  animation: { duration?: number; easing?: string } | null;
  /** Whether the sign that opens an item stands in front of its icon. */
  expanderFirst: boolean;
  /** Whether only a click on that sign opens an item, or one anywhere on its line. */
  expanderOnly: boolean;
  /** Whether a click on the sign selects as well. */
  selectOnExpander: boolean;
  /** Whether an item that opens closes the others beside it. */
  singleExpand: boolean | null;
  /** Marks the way to the item under the pointer. */
  highlightPath: boolean | null;
  /** Pixels for each level; by default what the theme says. */
  indent: number | null;
  iconSize: number | null;
  /** The narrow form, with icons alone. */
  micro: boolean;
  listeners: Listeners<TreeListEvents> | null;
}

type Accessors = {
  [K in keyof TreeListOptions as `get${Capitalize<K>}`]: () => TreeListOptions[K];
};

export interface TreeList
  extends TreeListFloating,
    Pick<
      Accessors,
      | 'getAnimation'
      | 'getDefaults'
      | 'getExpanderFirst'
      | 'getExpanderOnly'
      | 'getHighlightPath'
      | 'getIconSize'
      | 'getIndent'
      | 'getMicro'
      | 'getSelection'
      | 'getSelectOnExpander'
      | 'getSingleExpand'
    > {
  getStore(): TreeStore;
  setStore(store: TreeListOptions['store']): this;
  setSelection(node: TreeNode | null | undefined): this;
  setAnimation(animation: TreeListOptions['animation']): this;
  setExpanderFirst(first: boolean): this;
  setExpanderOnly(only: boolean): this;
  setHighlightPath(highlight: boolean | null): this;
  setIconSize(size: number | null): this;
  setIndent(indent: number | null): this;
  setMicro(micro: boolean): this;
  setSelectOnExpander(select: boolean): this;
  setSingleExpand(single: boolean | null): this;
  /** The item under the pointer. */
  getOverItem(): AbstractTreeItem | null;
  setOverItem(item: AbstractTreeItem | null): this;
}

interface LeaveMonitor {
  element: DovaElement;
  listeners: Record<string, () => void>;
}

/** Shows a tree as nested lists, such as the navigation of an application. */
export class TreeList extends Widget {
  static {
    join(this, treeListFloating);
    define(this, 'Dova.list.Tree', {
      wtype: 'treelist',
      cachedConfig: {
        animation: { duration: 500, easing: 'ease' },
        expanderFirst: true,
        expanderOnly: true,
      },
      config: {
        defaults: { wtype: 'treelistitem' },
        highlightPath: null,
        iconSize: null,
        indent: null,
        micro: false,
        overItem: null,
        selection: null,
        selectOnExpander: false,
        singleExpand: null,
        store: null,
        ui: null,
      },
      publishes: 'selection',
      twoWayBindable: 'selection',
      defaultBindProperty: 'store',
      uiPrefix: 'w-treelist-',
      defaultIconSize: 22,
      expanderFirstCls: 'w-treelist-expander-first',
      expanderOnlyCls: 'w-treelist-expander-only',
      highlightPathCls: 'w-treelist-highlight-path',
      microCls: 'w-treelist-micro',
      collapsingForExpand: false,
      element: {
        reference: 'element',
        cls: 'w-treelist w-unselectable',
        listeners: {
          click: 'onClick',
          mouseenter: 'onMouseEnter',
          mouseleave: 'onMouseLeave',
          mouseover: 'onMouseOver',
        },
        children: [
          {
            reference: 'toolsElement',
            cls: 'w-treelist-toolstrip',
            listeners: { click: 'onToolStripClick', mouseover: 'onToolStripMouseOver' },
          },
        ],
      },
    });
  }

  declare readonly uiPrefix: string;
  declare readonly defaultIconSize: number;
  declare readonly expanderFirstCls: string;
  declare readonly expanderOnlyCls: string;
  declare readonly highlightPathCls: string;
  declare readonly microCls: string;
  declare toolsElement: DovaElement;
  /** All items, by the `internalId` of their nodes. */
  declare itemMap: Record<string, AbstractTreeItem> | null;
  declare rootItem: AbstractTreeItem | null;
  declare storeListeners: ListenerHandle | null;
  /** The item that is shown beside its tool. */
  declare activeFloater?: AbstractTreeItem | null;
  declare floatedByHover?: boolean;
  declare toolMouseListeners?: LeaveMonitor | null;
  declare floaterMouseListeners?: LeaveMonitor | null;
  /** How wide the list is when it isn't in its narrow form. */
  declare expandedWidth?: number;
  /** True while items close to make room for one that opens. */
  declare collapsingForExpand: boolean;
  /** Nodes that the filters haven't seen yet. */
  declare private newNodes?: TreeNode[] | null;
  /** What the store's filters were like when the items last followed them. */
  declare private filterGeneration?: number;

  constructor(options?: Partial<TreeListOptions>) {
    super(options as Partial<WidgetOptions>);
  }

  override construct(config?: any): void {
    super.construct(config);
    if (!this.getBind()?.selection) {
      this.publishState('selection', this.getSelection());
    }
    this.element.on('resize', this.onResize, this, { buffer: 300 });
  }

  onResize(): void {
    if (!this.getMicro()) {
      this.expandedWidth = this.element.getWidth();
    }
  }

  // ---- Store and items

  applyStore(store: TreeListOptions['store']): TreeStore | null {
    return store ? StoreManager.lookup(store, 'tree') : null;
  }

  updateStore(store: TreeStore | null, old?: TreeStore | null): void {
    if (old) {
      this.removeRoot();
      if (!old.destroyed) {
        if (old.autoDestroy) {
          old.destroy();
        } else {
          this.storeListeners?.destroy();
        }
      }
      this.storeListeners = null;
    }
    if (store) {
      this.storeListeners = store.on({
        rootchange: this.onRootChange,
        filterchange: this.onFilterChange,
        refresh: this.onStoreRefresh,
        endupdate: this.onStoreEndUpdate,
        nodeappend: this.onNodeAppend,
        nodeinsert: this.onNodeInsert,
        noderemove: this.onNodeRemove,
        nodesort: this.onStoreRefresh,
        nodeexpand: this.onNodeExpand,
        nodecollapse: this.onNodeCollapse,
        update: this.onNodeUpdate,
        scope: this,
        destroyable: true,
      });
      this.filterGeneration = store.getFilters().generation;
      const root = store.getRoot();
      if (root) {
        this.createRootItem(root);
      }
    }
    if (!this.destroying) {
      this.updateLayout();
    }
  }

  createRootItem(root: TreeNode): void {
    this.itemMap = Object.create(null) as Record<string, AbstractTreeItem>;
    const item = new RootTreeItem({ indent: this.getIndent(), node: root, owner: this });
    this.rootItem = item;
    this.itemMap[root.internalId] = item;
    this.element.dom.append(item.element.dom);
    this.renewSelection();
  }

  removeRoot(): void {
    const { rootItem } = this;
    this.unfloatAll();
    this.setOverItem(null);
    this.rootItem = null;
    if (rootItem && !rootItem.destroyed) {
      // First, so that the document needn't follow each step.
      rootItem.element.dom.remove();
      rootItem.destroy();
    }
    this.itemMap = null;
  }

  getItem(node: TreeNode | null | undefined): AbstractTreeItem | null {
    return (node && this.itemMap?.[node.internalId]) || null;
  }

  /** The item that an event took place in, or whose tool it was. */
  getItemAt(event: DovaEvent): AbstractTreeItem | null {
    const id = event.target.closest?.('[data-recordId]')?.getAttribute('data-recordId');
    return this.itemMap?.[id as string] ?? null;
  }

  getItemConfig(node: TreeNode, parentItem: AbstractTreeItem): Record<string, any> {
    return {
      parentItem: parentItem.isRootListItem ? null : parentItem,
      owner: this,
      node,
      indent: this.getIndent(),
      wtype: 'treelistitem',
      ...this.getDefaults(),
    };
  }

  /** Makes an item with those below it. */
  createItem(node: TreeNode, parentItem: AbstractTreeItem): AbstractTreeItem {
    const item: AbstractTreeItem = ComponentManager.create(this.getItemConfig(node, parentItem));
    (this.itemMap as Record<string, AbstractTreeItem>)[node.internalId] = item;
    return item;
  }

  /** An item is about to go. */
  leaveItem(item: AbstractTreeItem): void {
    if (item === this.activeFloater) {
      this.unfloatAll();
    }
    if (item === this.getOverItem()) {
      this.setOverItem(null);
    }
    if (item.getSelected()) {
      item.setSelected(false);
    }
  }

  removeItem(node: TreeNode): void {
    delete this.itemMap?.[node.internalId];
  }

  /** Matches the items with the tree. */
  private syncItems(): boolean {
    const store = this.getStore();
    const isChanged = !!this.rootItem?.syncItems();
    this.filterGeneration = store.getFilters().generation;
    this.renewSelection();
    if (isChanged) {
      this.updateLayout();
    }
    return isChanged;
  }

  /** Other objects may stand for the same nodes now, as after a load. */
  renewSelection(): void {
    const selection = this.getSelection();
    const current = selection && this.getStore().getNodeById(selection.id);
    if (current && current !== selection) {
      this.setSelection(current);
    }
    this.markSelection();
  }

  onRootChange(root: TreeNode | null): void {
    this.removeRoot();
    if (root) {
      this.createRootItem(root);
    }
    this.updateLayout();
    this.fireEvent('refresh', this);
  }

  onFilterChange(): void {
    this.syncItems();
    this.fireEvent('refresh', this);
  }

  /** Loads and sorting don't tell of single nodes. */
  onStoreRefresh(): void {
    // A change of the filters is told afterwards.
    const isFiltering = this.getStore().getFilters().generation !== this.filterGeneration;
    if (this.syncItems() && !isFiltering) {
      this.fireEvent('refresh', this);
    }
  }

  /** Filters are asked about new nodes only after these are in the tree. */
  onStoreEndUpdate(store: TreeStore): void {
    const { newNodes } = this;
    this.newNodes = null;
    for (const node of newNodes ?? []) {
      let next = node.nextSibling;
      while (next && !this.getItem(next)) {
        next = next.nextSibling;
      }
      if (node.data.visible) {
        this.getItem(node.parentNode)?.nodeInsert(node, next);
      }
    }
    if (store.isFiltered()) {
      // The new nodes may have brought others to light.
      this.syncItems();
    }
  }

  onNodeAppend(parent: TreeNode | null, node: TreeNode): void {
    this.onNodeInsert(parent, node, null);
  }

  onNodeInsert(parent: TreeNode | null, node: TreeNode, reference: TreeNode | null): void {
    if (this.getStore().isFiltered()) {
      this.newNodes = [...(this.newNodes ?? []), node];
    } else {
      this.getItem(parent)?.nodeInsert(node, reference);
    }
  }

  onNodeRemove(parent: TreeNode | null, node: TreeNode, isMove?: boolean): void {
    if (!isMove) {
      this.getItem(parent)?.nodeRemove(node);
    }
  }

  onNodeExpand(node: TreeNode): void {
    const item = this.getItem(node);
    if (!item) {
      return;
    }
    if (this.getSingleExpand() && !item.isRootListItem) {
      this.collapsingForExpand = true;
      try {
        for (const sibling of node.parentNode?.childNodes ?? []) {
          if (sibling !== node) {
            sibling.collapse();
          }
        }
      } finally {
        this.collapsingForExpand = false;
      }
    }
    item.nodeExpand(node);
  }

  onNodeCollapse(node: TreeNode): void {
    this.getItem(node)?.nodeCollapse(node, this.collapsingForExpand);
  }

  onNodeUpdate(_store: TreeStore, node: TreeNode, _operation: string, changed: string[] | null): void {
    this.getItem(node)?.nodeUpdate(node, changed);
    if (changed?.includes('visible')) {
      this.syncItems();
    }
  }

  // ---- Selection

  /** The store may come later, from another binding. */
  applySelection(node: TreeNode | null): TreeNode | null | undefined {
    return node?.get('selectable') === false ? undefined : node;
  }

  updateSelection(node: TreeNode | null, old?: TreeNode | null): void {
    if (!this.destroying) {
      this.getItem(old)?.setSelected(false);
      this.markSelection();
      this.publishState('selection', node);
      if (!node || node.id !== old?.id) {
        this.fireEvent('selectionchange', this, node);
      }
    }
  }

  /** Marks the selected item and the way to it, or takes the marks away. */
  markSelection(selected = true): void {
    this.getItem(this.getSelection())?.setSelected(selected);
  }

  onClick(event: DovaEvent): void {
    this.getItemAt(event)?.onClick(event);
  }

  // ---- The pointer

  onMouseEnter(event: DovaEvent): void {
    // Of the list itself nothing is to be marked, and maybe an item has been by now.
    if (event.target !== this.element.dom) {
      this.onMouseOver(event);
    }
  }

  onMouseOver(event: DovaEvent): void {
    const component = ComponentManager.fromElement(event.target);
    this.setOverItem(component?.isTreeListItem ? component : null);
  }

  onMouseLeave(): void {
    this.setOverItem(null);
  }

  updateOverItem(item: AbstractTreeItem | null, old?: AbstractTreeItem | null): void {
    const above = (each: AbstractTreeItem) => this.getItem(each.getNode()?.parentNode);
    const path = new Set<AbstractTreeItem>();
    for (let each = item; each; each = above(each)) {
      each.setOver(each === item ? 2 : 1);
      path.add(each);
    }
    for (let each = old ?? null; each && !path.has(each); each = above(each)) {
      each.setOver(0);
    }
  }

  // ---- Looks

  updateExpanderFirst(first: boolean): void {
    this.element.toggleCls(this.expanderFirstCls, first);
  }

  updateExpanderOnly(only: boolean): void {
    this.element.toggleCls(this.expanderOnlyCls, !only);
  }

  updateHighlightPath(highlight: boolean | null): void {
    this.element.toggleCls(this.highlightPathCls, !!highlight);
  }

  override updateUi(ui: string | null, old?: string | null): void {
    const { element, uiPrefix } = this;
    element.replaceCls(old && `${uiPrefix}${old}`, ui && `${uiPrefix}${ui}`);
    if (!this.isConfiguring) {
      this.setIconSize(null);
      this.syncIconSize();
    }
  }

  applyMicro(micro: unknown): boolean {
    return !!micro;
  }

  override beforeLayout(): void {
    this.syncIconSize();
  }

  /** What has changed in a floating item can need another width. */
  override updateLayout(): void {
    super.updateLayout();
    this.activeFloater?.floater?.updateLayout();
  }

  override afterComponentLayout(width?: number): void {
    if (width && !this.getMicro()) {
      this.expandedWidth = width;
    }
  }

  override finishRender(): void {
    super.finishRender();
    this.syncIconSize();
  }

  /** Style sheets can't be asked for a size that no element has, so they say it as a position. */
  private syncIconSize(): void {
    const { dom } = this.element;
    if (this.getIconSize() === null && dom.isConnected) {
      this.setIconSize(Number.parseInt(getComputedStyle(dom).backgroundPosition, 10));
    }
  }

  updateIconSize(size: number | null): void {
    if (size !== null) {
      this.setIndent(this.initialConfig?.indent ?? (size || this.defaultIconSize));
    }
  }

  updateIndent(indent: number | null): void {
    this.rootItem?.setIndent(indent);
  }

  override destroy(): void {
    if (!this.destroyed && !this.destroying) {
      this.destroying = true;
      this.unfloatAll();
      this.setSelection(null);
      this.setStore(null);
      this.destroying = false;
      super.destroy();
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    treelist: { type: TreeList; options: TreeListOptions };
  }
}
