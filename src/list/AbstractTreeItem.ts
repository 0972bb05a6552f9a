import { Widget, type WidgetOptions } from '../component/Widget';
import type { Container } from '../container/Container';
import { define } from '../core/class/define';
import { htmlEncode } from '../core/StringUtil';
import type { TreeNode } from '../data/tree/types';
import type { DovaElement } from '../dom/DovaElement';
import type { DovaEvent } from '../event/DovaEvent';
import type { ItemClick, TreeList } from './TreeList';

export interface TreeItemOptions extends WidgetOptions {
  /** The node that the item shows. What it says of itself wins over the options of these names. */
  node: TreeNode | null;
  /** The list, and the item of the node's parent, unless that is the root. */
  owner: TreeList | null;
  parentItem: AbstractTreeItem | null;
  /** Markup. What comes from the node is text, and encoded. */
  text: string;
  /** Null leaves no room for an icon. */
  iconCls: string | null;
  expandable: boolean;
  expanded: boolean;
  leaf: boolean;
  loading: boolean;
  /** Pixels for each level. */
  indent: number | null;
  /** Fields of the node that hold text and icon; '' takes none. */
  textProperty: string;
  iconClsProperty: string;
}

export interface AbstractTreeItem {
  getNode(): TreeNode | null;
  setNode(node: TreeNode | null): this;
  getOwner(): TreeList | null;
  setOwner(owner: TreeList | null): this;
  getParentItem(): AbstractTreeItem | null;
  setParentItem(item: AbstractTreeItem | null): this;
  getText(): string;
  setText(text: string): this;
  getIconCls(): string | null;
  setIconCls(iconCls: string | null): this;
  getExpandable(): boolean;
  setExpandable(expandable: boolean): this;
  getExpanded(): boolean;
  setExpanded(expanded: boolean): this;
  getLeaf(): boolean;
  setLeaf(leaf: boolean): this;
  getLoading(): boolean;
  setLoading(loading: boolean): this;
  getSelected(): boolean;
  setSelected(selected: boolean): this;
  /** Whether a node below is selected. */
  getSelectedParent(): boolean;
  setSelectedParent(selected: boolean): this;
  getIndent(): number | null;
  setIndent(indent: number | null): this;
  /** 2 while the pointer is over the item, 1 while it is over one below. */
  getOver(): 0 | 1 | 2 | null;
  setOver(over: 0 | 1 | 2 | null): this;
  getTextProperty(): string;
  getIconClsProperty(): string;
}

/** Shows a node, and holds the items of the nodes below it. */
export class AbstractTreeItem extends Widget {
  static {
    define(this, 'Dova.list.AbstractTreeItem', {
      isTreeListItem: true,
      cachedConfig: {
        expandable: false,
        expanded: false,
        iconCls: '',
        leaf: true,
        loading: false,
        selected: false,
        selectedParent: false,
      },
      config: {
        iconClsProperty: 'iconCls',
        textProperty: 'text',
        indent: null,
        owner: null,
        parentItem: null,
        text: { $value: '', lazy: true },
        over: null,
        node: null,
      },
    });
  }

  declare readonly isTreeListItem: true;
  declare readonly isRootListItem?: boolean;
  /** The items of the node's children, by the `internalId` of their nodes. */
  declare itemMap?: Record<string, AbstractTreeItem> | null;
  /** The list. */
  declare parent?: TreeList | null;
  /** What the item is shown in while it floats. */
  declare floater?: Container | null;

  constructor(options?: Partial<TreeItemOptions>) {
    super(options);
  }

  // ---- What it shows

  updateOwner(owner: TreeList | null): void {
    this.parent = owner;
  }

  updateNode(node: TreeNode | null): void {
    if (node) {
      this.element.dom.setAttribute('data-recordId', node.internalId);
      if (!this.itemMap) {
        this.itemMap = Object.create(null) as Record<string, AbstractTreeItem>;
        const owner = this.getOwner() as TreeList;
        for (const child of node.childNodes) {
          if (child.data.visible) {
            const item = owner.createItem(child, this);
            this.itemMap[child.internalId] = item;
            this.insertItem(item, null);
          }
        }
      }
      this.setExpanded(node.isExpanded());
      this.doNodeUpdate(node);
    }
  }

  doNodeUpdate(node: TreeNode): void {
    const { data } = node;
    const textProperty = this.getTextProperty();
    const iconClsProperty = this.getIconClsProperty();
    if (textProperty) {
      this.setText(htmlEncode(data[textProperty]));
    }
    if (iconClsProperty) {
      this.setIconCls(data[iconClsProperty]);
    }
    this.setLoading(node.isLoading());
    this.setLeaf(node.isLeaf());
    this.setExpandable(node.isExpandable());
  }

  updateIndent(indent: number | null): void {
    for (const id in this.itemMap) {
      this.itemMap[id]?.setIndent(indent);
    }
  }

  updateSelected(selected: boolean): void {
    if (!this.isConfiguring) {
      for (let item = this.getParentItem(); item; item = item.getParentItem()) {
        item.setSelectedParent(selected);
      }
    }
  }

  // ---- Opening

  expand(): void {
    this.getNode()?.expand();
  }

  collapse(): void {
    this.getNode()?.collapse();
  }

  isExpanded(): boolean {
    return this.getExpanded();
  }

  /** The node has expanded. */
  nodeExpand(_node: TreeNode): void {
    this.setExpanded(true);
  }

  /** The node has collapsed, maybe to make room for another one that expands. */
  nodeCollapse(_node: TreeNode, _collapsingForExpand?: boolean): void {
    this.setExpanded(false);
  }

  // ---- Items below

  /** Puts an item's element among those of the others: before one of them, or at the end. */
  insertItem(_item: AbstractTreeItem, _before?: AbstractTreeItem | null): void {}

  removeItem(_item: AbstractTreeItem): void {}

  /** What stands in the item's place: its element, unless that floats. */
  getPlace(): HTMLElement {
    return this.element.dom;
  }

  /** What stands for the item where there is room only for icons. */
  getToolElement(): (DovaElement & { isTool?: boolean }) | null {
    return null;
  }

  nodeUpdate(node: TreeNode, _changed?: readonly string[] | null): void {
    this.doNodeUpdate(node);
  }

  /** A node has come below this one's. */
  nodeInsert(node: TreeNode, reference?: TreeNode | null): void {
    const owner = this.getOwner() as TreeList;
    const moved = owner.getItem(node);
    const before = (reference && owner.getItem(reference)) || null;
    const item = moved ?? owner.createItem(node, this);
    if (moved) {
      this.adopt(moved);
    }
    this.keep(item, before);
    owner.renewSelection();
    owner.fireEvent('iteminsert', owner, this, item, before);
    owner.updateLayout();
  }

  /** Takes an item from its former parent. */
  private adopt(item: AbstractTreeItem): void {
    const owner = this.getOwner() as TreeList;
    const former = item.getParentItem() ?? (owner.rootItem as AbstractTreeItem);
    owner.markSelection(false);
    former.release(item);
    if (former !== this) {
      former.refreshExpandable();
      item.setParentItem(this.isRootListItem ? null : this);
      item.refreshDepth();
    }
  }

  private keep(item: AbstractTreeItem, before: AbstractTreeItem | null): void {
    (this.itemMap as Record<string, AbstractTreeItem>)[(item.getNode() as TreeNode).internalId] = item;
    this.insertItem(item, before);
    this.refreshExpandable();
  }

  /** A node has gone from below this one's. */
  nodeRemove(node: TreeNode): void {
    const item = this.itemMap?.[node.internalId];
    const owner = this.getOwner();
    if (item && owner) {
      this.release(item);
      this.refreshExpandable();
      // Listeners may want to know what it was about.
      owner.fireEvent('itemremove', owner, this, item);
      item.destroy();
      owner.updateLayout();
    }
  }

  /** Lets an item go from among those below. */
  private release(item: AbstractTreeItem): void {
    delete this.itemMap?.[(item.getNode() as TreeNode).internalId];
    this.removeItem(item);
  }

  refreshExpandable(): void {
    this.setExpandable(!!this.getNode()?.isExpandable());
  }

  /** The node stands on another level now. */
  refreshDepth(): void {
    for (const id in this.itemMap) {
      this.itemMap[id]?.refreshDepth();
    }
  }

  /** Brings the items below in line with the nodes, in number and order. Answers whether anything was different. */
  syncItems(): boolean {
    const { itemMap } = this;
    const node = this.getNode();
    const owner = this.getOwner();
    if (!itemMap || !node || !owner) {
      return false;
    }
    let isChanged = false;
    const shown = node.childNodes.filter((child) => child.data.visible);
    const ids = new Set(shown.map((child) => String(child.internalId)));
    for (const id in itemMap) {
      if (!ids.has(id)) {
        const item = itemMap[id] as AbstractTreeItem;
        this.release(item);
        item.destroy();
        isChanged = true;
      }
    }
    let next: AbstractTreeItem | null = null;
    for (const child of shown.toReversed()) {
      let item = itemMap[child.internalId];
      if (!item) {
        const held = owner.getItem(child);
        if (held) {
          this.adopt(held);
        }
        item = held ?? owner.createItem(child, this);
        itemMap[child.internalId] = item;
        this.insertItem(item, next);
        isChanged = true;
      } else {
        // A load gives nodes their new data in silence.
        item.nodeUpdate(child);
        isChanged = item.syncItems() || isChanged;
        if (item.getPlace().nextSibling !== (next?.getPlace() ?? null)) {
          this.insertItem(item, next);
          isChanged = true;
        }
      }
      next = item;
    }
    this.refreshExpandable();
    return isChanged;
  }

  // ---- Clicks

  isToggleEvent(_event: DovaEvent): boolean {
    return false;
  }

  isSelectionEvent(_event: DovaEvent): boolean {
    return false;
  }

  onClick(event: DovaEvent): void {
    const owner = this.getOwner() as TreeList;
    const node = this.getNode() as TreeNode;
    const info: ItemClick = {
      event,
      item: this,
      node,
      tree: owner,
      select: node.get('selectable') !== false && this.isSelectionEvent(event),
      toggle: this.isToggleEvent(event),
    };
    if (owner.fireEvent('itemclick', owner, info) === false) {
      return;
    }
    if (info.toggle && !this.destroyed) {
      if (this.getExpanded()) {
        this.collapse();
      } else {
        this.expand();
      }
      event.preventDefault();
    }
    if (info.select && !owner.destroyed) {
      owner.setSelection(node);
    }
  }

  override destroy(): void {
    if (this.destroyed || this.destroying) {
      return;
    }
    const owner = this.getOwner();
    const node = this.getNode();
    owner?.leaveItem(this);
    for (const id in this.itemMap) {
      this.itemMap[id]?.destroy();
    }
    if (node) {
      owner?.removeItem(node);
    }
    this.itemMap = null;
    this.setNode(null);
    this.setParentItem(null);
    this.setOwner(null);
    super.destroy();
  }
}
