import type { Button, ButtonOptions } from '../button/Button';
import { FocusableContainer } from '../component/FocusableContainer';
import { widget } from '../component/widgets';
import { Container, type ContainerEvents, type ContainerOptions } from '../container/Container';
import { define } from '../core/class/define';
import { destroy, isString, raise, resumeLayouts, suspendLayouts } from '../core/lang';
import type { ListenerHandle, Listeners } from '../core/Observable';
import { htmlEncode } from '../core/StringUtil';
import { StoreManager } from '../data/store/StoreManager';
import { mayHaveMore } from '../data/tree/nodeChanges';
import type { TreeStore } from '../data/tree/TreeStore';
import type { TreeNode } from '../data/tree/types';
import type { TreeStoreConfig } from '../data/types';

export interface BreadcrumbEvents extends ContainerEvents {
  /** After each new selection; "change" leaves the first one out. */
  selectionchange: [breadcrumb: Breadcrumb, node: TreeNode | null, old: TreeNode | null];
  change: [breadcrumb: Breadcrumb, node: TreeNode | null, old: TreeNode | null];
}

export interface BreadcrumbOptions extends ContainerOptions {
  listeners: Listeners<BreadcrumbEvents> | null;
  /** The tree. */
  store: TreeStoreConfig | null;
  /** The node that the path leads to, or "root". */
  selection: TreeNode | 'root' | null;
  /** Field of the nodes that is shown, as text. */
  displayField: string;
  buttonUI: string;
  /** Whether a click on a button chooses its node; without it, buttons only open their menus. */
  useSplitButtons: boolean;
  /** True shows an icon for each node, null only those that nodes have themselves, false leaves icons alone. */
  showIcons: boolean | null;
  /** The same for the menus. */
  showMenuIcons: boolean | null;
  overflowHandler: string | object | null;
}

export interface Breadcrumb
  extends Omit<BreadcrumbOptions, keyof ContainerOptions | 'selection' | 'store'>,
    FocusableContainer {
  store: any;
  selection: any;
  getStore(): TreeStore;
  setStore(store: TreeStoreConfig | null): this;
  getSelection(): TreeNode | null;
  setSelection(node: TreeNode | 'root' | null): this;
  getDisplayField(): string;
  getButtonUI(): string;
  getUseSplitButtons(): boolean;
  setUseSplitButtons(use: boolean): this;
  getShowIcons(): boolean | null;
  getShowMenuIcons(): boolean | null;
}

interface CrumbIcon {
  glyph: string | null;
  icon: string | null;
  iconCls: string | null;
}

/** The path to a node of a tree: a button for each level, with a menu of what lies below it. */
export class Breadcrumb extends Container {
  static {
    define(this, 'Dova.toolbar.Breadcrumb', {
      wtype: 'breadcrumb',
      mixins: { focusablecontainer: FocusableContainer },
      config: {
        displayField: 'text',
        buttonUI: 'plain-toolbar',
        showIcons: null,
        showMenuIcons: null,
        useSplitButtons: true,
        store: null,
      },
      renderConfig: { selection: 'root' },
      publishes: 'selection',
      twoWayBindable: 'selection',
      isBreadcrumb: true,
      baseCls: 'w-breadcrumb',
      ariaRole: 'toolbar',
      layout: { type: 'hbox', align: 'middle' },
      overflowHandler: null,
      _btnCls: 'w-breadcrumb-btn',
      _folderIconCls: 'w-breadcrumb-icon-folder',
      _leafIconCls: 'w-breadcrumb-icon-leaf',
    });
  }

  declare readonly isBreadcrumb: true;
  declare defaultButtonUI: string;
  declare tooNarrow?: boolean;
  declare _btnCls: string;
  declare _folderIconCls: string;
  declare _leafIconCls: string;
  /** A button for each level that has been shown, by depth. */
  declare private crumbs: Button[];
  /** The nodes that the buttons in the bar stand for. */
  declare private shown: Map<Button, TreeNode['id']>;
  declare private needsSync: boolean;
  declare private hasSelected: boolean;
  declare private storeListeners?: ListenerHandle | null;

  constructor(options?: Partial<BreadcrumbOptions>) {
    super(options as Partial<ContainerOptions>);
  }

  override beforeInitConfig(config?: any): void {
    this.crumbs = [];
    this.shown = new Map();
    super.beforeInitConfig(config);
  }

  override initComponent(): void {
    const { layout, overflowHandler, ui, baseCls } = this;
    if (!layout?.isLayout) {
      this.layout = { ...(isString(layout) ? { type: layout } : layout) };
      if (overflowHandler) {
        this.layout.overflowHandler = overflowHandler;
      }
    }
    this.defaultButtonUI = this.getButtonUI();
    this.addCls([baseCls, `${baseCls}-${ui}`]);
    super.initComponent();
  }

  // ---- Options

  applyStore(store: TreeStoreConfig | null): TreeStore | null {
    return store ? StoreManager.lookup(store, 'tree') : null;
  }

  updateStore(store: TreeStore | null): void {
    this.needsSync = true;
    this.storeListeners = destroy(this.storeListeners);
    if (store) {
      this.storeListeners = this.mon(store, {
        rootchange: this.onRootChange,
        load: this.onNodesGone,
        noderemove: this.onNodeRemove,
        nodeappend: this.onNodesChange,
        nodeinsert: this.onNodesChange,
        nodeexpand: this.onNodesChange,
        update: (_store: any, node: TreeNode) => this.onNodesChange(node),
        scope: this,
        destroyable: true,
      });
    }
    if (store && !this.isConfiguring) {
      this.setSelection(store.getRoot());
    }
  }

  applyUseSplitButtons(use: boolean, old: boolean): boolean | undefined {
    if (this.rendered && use !== old) {
      raise("Cannot reconfigure 'useSplitButtons' config of Dova.toolbar.Breadcrumb after initial render");
      return undefined;
    }
    return use;
  }

  applySelection(node: TreeNode | 'root' | null): TreeNode | null {
    const store = this.getStore();
    if (!store) {
      return null;
    }
    return node === 'root' ? store.getRoot() : node;
  }

  updateSelection(node: TreeNode | null, given: TreeNode | 'root' | null): void {
    const old = given === 'root' ? null : (given ?? null);
    this.showPath(node);
    const isFirst = !this.hasSelected;
    this.hasSelected = true;
    if (!isFirst || !this.isSelectionBound()) {
      this.publishState('selection', node);
    }
    this.fireEvent('selectionchange', this, node, old);
    if (!isFirst && !this.destroyed) {
      this.fireEvent('change', this, node, old);
    }
  }

  /** Whether a view model has a selection already, which the first one here mustn't overwrite. */
  private isSelectionBound(): boolean {
    const binding = this.getBind()?.selection;
    return !!binding && binding.owner.get([...binding.tokens][0]) != null;
  }

  // ---- Changes of the tree

  private onRootChange(root: TreeNode | null): void {
    if (this.hasSelected) {
      this.setSelection(root);
    }
  }

  /** Nodes have changed, or have others below them now. */
  private onNodesChange(...nodes: any[]): void {
    const selection = this.hasSelected ? this.getSelection() : null;
    const isShown = (node: any) => node?.isNode && (node === selection || selection?.isAncestor(node));
    // While a node moves, it isn't in the tree.
    if (selection && this.isInTree(selection) && nodes.some(isShown)) {
      this.needsSync = true;
      this.showPath(selection);
    }
  }

  private onNodeRemove(parent: TreeNode | null, _node: TreeNode, isMove?: boolean): void {
    if (isMove) {
      this.onNodesChange(parent);
    } else {
      this.onNodesGone();
    }
  }

  /** Nodes have gone, or others have taken their place: the path ends at the last one that is still there. */
  private onNodesGone(): void {
    const selection = this.hasSelected ? this.getSelection() : null;
    if (selection && this.isInTree(selection)) {
      this.onNodesChange(selection);
    } else if (selection && !this.getStore().isLoading()) {
      // Loads first take away what they bring again.
      const path = this.items.items.map((button: Button) => this.nodeOf(this.shown.get(button)));
      this.needsSync = true;
      this.setSelection(path.findLast(Boolean) ?? null);
    }
  }

  private isInTree(node: TreeNode): boolean {
    return this.nodeOf(node.getId()) === node;
  }

  // ---- Buttons

  private showPath(node: TreeNode | null): void {
    suspendLayouts();
    try {
      this.syncCrumbs(node);
    } finally {
      resumeLayouts(true);
    }
    this.needsSync = false;
  }

  /** Writes the levels that are new, from the node up to the first that is the same as before. */
  private syncCrumbs(node: TreeNode | null): void {
    const { crumbs, shown } = this;
    const count = this.items.getCount();
    const depth = node ? node.getDepth() : -1;
    let each = node;
    for (let level = depth; each && level >= 0; level--, each = each.parentNode) {
      let button = crumbs[level];
      if (!this.needsSync && button && shown.get(button) === each.getId()) {
        break;
      }
      const text = this.textOf(each);
      if (button) {
        button.setText(text);
      } else {
        button = this.createCrumb(text);
        crumbs[level] = button;
      }
      this.showIcon(button, each);
      button.setArrowVisible(each.hasChildNodes());
      shown.set(button, each.getId());
    }
    if (depth + 1 > count) {
      this.add(crumbs.slice(count, depth + 1));
    } else {
      for (let level = count - 1; level > depth; level--) {
        this.remove(crumbs[level], false);
      }
    }
  }

  private textOf(node: TreeNode): string {
    return htmlEncode(node.get(this.getDisplayField()));
  }

  private createCrumb(text: string): Button {
    const cls = this._btnCls;
    const options: Partial<ButtonOptions> = {
      ...{ isCrumb: true },
      text,
      ui: this.getButtonUI(),
      cls: `${cls} ${cls}-${this.ui}`,
      showEmptyMenu: true,
      menu: { listeners: { click: this._onMenuClick, beforeshow: this._onMenuBeforeShow, scope: this } },
      handler: this._onButtonClick,
      scope: this,
    };
    return widget(this.getUseSplitButtons() ? 'splitbutton' : 'button', options);
  }

  /** What a node shows, or null where icons are left alone. */
  private findIcon(node: TreeNode, mode: boolean | null): CrumbIcon | null {
    if (mode === false) {
      return null;
    }
    const { glyph, icon, iconCls } = node.data;
    if (glyph) {
      return { glyph, icon: null, iconCls: iconCls || null };
    }
    if (icon) {
      return { glyph: null, icon, iconCls: null };
    }
    const standard = `${node.isLeaf() ? this._leafIconCls : this._folderIconCls}-${this.ui}`;
    return { glyph: null, icon: null, iconCls: iconCls || (mode ? standard : null) };
  }

  private showIcon(button: Button, node: TreeNode): void {
    const found = this.findIcon(node, this.getShowIcons());
    if (found) {
      const { glyph, icon, iconCls } = found;
      button.setIcon(icon);
      if (!icon) {
        button.setIconCls(iconCls);
      }
      if (glyph) {
        button.setGlyph(glyph);
      }
    }
  }

  override onRemove(item: any, destroying?: boolean): void {
    this.shown.delete(item);
    super.onRemove(item, destroying);
  }

  override afterComponentLayout(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.afterComponentLayout(width, height, oldWidth, oldHeight);
    const { overflowHandler } = this.layout;
    const node = this.getSelection();
    if (this.overflowHandler && this.tooNarrow && node && overflowHandler?.scrollToItem) {
      overflowHandler.scrollToItem(node.getDepth());
    }
  }

  // ---- Choosing

  private nodeOf(id: TreeNode['id'] | undefined): TreeNode | null {
    return (id !== undefined && this.getStore()?.getNodeById(id)) || null;
  }

  /** Selects a node. What a server has below it comes now, or nobody could go on from there. */
  private goTo(node: TreeNode): void {
    const store = this.getStore();
    this.setSelection(node);
    if (mayHaveMore(node, store)) {
      store.load({ node });
    }
  }

  /** @internal */
  _onButtonClick(button: Button): void {
    const node = this.getUseSplitButtons() && this.nodeOf(this.shown.get(button));
    if (node) {
      this.goTo(node);
    }
  }

  /** @internal */
  _onMenuClick(_menu: unknown, item: any): void {
    const node = item && this.nodeOf(item._breadcrumbNodeId);
    if (node) {
      this.goTo(node);
      this.crumbs[node.getDepth()]?.focus();
    }
  }

  /** @internal Fills a button's menu with what lies below its node; where there is nothing, no menu shows. */
  _onMenuBeforeShow(menu: any): boolean | undefined {
    // Where there is no room for a button, an entry of another menu stands for it.
    const { ownerCmp } = menu;
    const node = this.nodeOf(this.shown.get(ownerCmp.masterComponent ?? ownerCmp));
    if (!node?.hasChildNodes()) {
      return false;
    }
    const items = node.childNodes.map((child) => ({
      text: this.textOf(child),
      _breadcrumbNodeId: child.getId(),
      ...this.findIcon(child, this.getShowMenuIcons()),
    }));
    // Making items is dear, and most of the time they are the same as at the last opening.
    const contents = JSON.stringify(items);
    if (menu._breadcrumbContents !== contents) {
      menu._breadcrumbContents = contents;
      suspendLayouts();
      try {
        menu.removeAll();
        menu.add(items);
      } finally {
        resumeLayouts(true);
      }
    }
    return undefined;
  }

  override doDestroy(): void {
    const { crumbs } = this;
    this.crumbs = [];
    destroy(crumbs);
    this.setStore(null);
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    breadcrumb: { type: Breadcrumb; options: BreadcrumbOptions };
  }
}
