import { define } from '../core/class/define';
import { join } from '../core/class/join';
import { destroy, isBoolean, resumeLayouts, suspendLayouts } from '../core/lang';
import { Dova } from '../core/namespace';
import type { ListenerHandle, Listeners } from '../core/Observable';
import { htmlEncode } from '../core/StringUtil';
import type { Model } from '../data/model/Model';
import type { TreeStore } from '../data/tree/TreeStore';
import type { TreeNode } from '../data/tree/types';
import { markNode } from '../dom/nodeClasses';
import type { DovaEvent } from '../event/DovaEvent';
import type { Editing } from '../grid/editing/Editing';
import type { RowValues, TableValues } from '../grid/view/cellValues';
import { TableView, type TableViewEvents, type TableViewOptions } from '../grid/view/TableView';
import type { ChainTemplate } from '../grid/view/templateChains';
import type { CheckValue } from './nodeChecks';
import { type NodeInput, nodeInput } from './nodeInput';
import { pictureRows, type RowAnimation, rowAnimation } from './rowAnimation';
import type { TreePanel } from './TreePanel';

type Toggled = [node: any, rowIndex: number, row: HTMLElement];

export interface TreeViewEvents extends TableViewEvents {
  /** For each node whose box is to change; false keeps its value. */
  beforecheckchange: [node: any, checked: CheckValue, event: DovaEvent | undefined];
  checkchange: [node: any, checked: CheckValue, event: DovaEvent | undefined];
  /** A node has opened or closed, and its rows have come to rest. */
  afteritemexpand: Toggled;
  afteritemcollapse: Toggled;
}

export interface TreeViewOptions extends TableViewOptions {
  rootVisible: boolean;
  animate: boolean;
  singleExpand: boolean;
  /** Milliseconds that rows slide for. */
  expandDuration: number;
  collapseDuration: number;
  toggleOnDblClick: boolean;
  listeners: Listeners<TreeViewEvents> | null;
}

export interface TreeView
  extends Omit<TreeViewOptions, keyof TableViewOptions | 'animate'>,
    Omit<NodeInput, 'onCellClick'>,
    RowAnimation {
  store: TreeStore;
}

/** Marks a row with the state of its node. */
const treeRowTpl = {
  priority: 10,
  addsRows: false,
  fn(this: ChainTemplate, out: unknown[], values: RowValues, parent?: TableValues) {
    (values.view as TreeView).processRowValues(values);
    this.nextTpl.applyOut(values, out, parent);
  },
};

/** Shows the open nodes of a tree as rows, and toggles them and their check boxes. */
export class TreeView extends TableView {
  static {
    join(this, nodeInput, rowAnimation);
    define(this, 'Dova.tree.View', {
      wtype: 'treeview',
      config: { selectionModel: { type: 'treemodel' } },
      isTreeView: true,
      rootVisible: true,
      expandDuration: 250,
      collapseDuration: 250,
      toggleOnDblClick: true,
      stripeRows: false,
      loadMask: false,
      ariaRole: 'treegrid',
      loadingCls: 'w-grid-tree-loading',
      expandedCls: 'w-grid-tree-node-expanded',
      leafCls: 'w-grid-tree-node-leaf',
      expanderSelector: '.w-tree-expander',
      checkboxSelector: '.w-tree-checkbox',
      expanderIconOverCls: 'w-tree-expander-over',
      nodeAnimWrapCls: 'w-tree-animator-wrap',
      treeRowTpl,
      checkPropagationFlags: { none: 0, down: 1, up: 2, both: 3 },
    });
  }

  declare readonly isTreeView: true;
  /** The root. */
  declare node: TreeNode | null;
  declare expandedCls: string;
  declare leafCls: string;
  declare expanderSelector: string;
  declare checkboxSelector: string;
  declare expanderIconOverCls: string;
  declare nodeAnimWrapCls: string;
  declare treeRowTpl: typeof treeRowTpl;
  /** The first bit stands for the nodes below, the second for those above. */
  declare checkPropagationFlags: Record<string, number>;
  declare ownerGrid: TreePanel;
  /** Set by plug-ins that edit the cells. */
  declare editingPlugin?: Editing;
  declare private rootListeners?: ListenerHandle | null;

  constructor(options?: Partial<TreeViewOptions>) {
    super(options);
  }

  override initComponent(): void {
    const { animate } = this;
    // In other components that is a method.
    Object.assign(this, { animate: isBoolean(animate) ? animate : Dova.enableFx });
    this.animWraps = Object.create(null);
    super.initComponent();
    this.store.setRootVisible?.(this.rootVisible);
    this.addRowTpl(this.treeRowTpl);
  }

  override afterRender(): void {
    super.afterRender();
    this.mon(this.el, {
      mouseover: this.onExpanderMouseOver,
      mouseout: this.onExpanderMouseOut,
      delegate: this.expanderSelector,
      scope: this,
    });
  }

  onExpanderMouseOver(event: DovaEvent): void {
    this.markExpander(event, true);
  }

  onExpanderMouseOut(event: DovaEvent): void {
    this.markExpander(event, false);
  }

  private markExpander({ target }: DovaEvent, isOver: boolean): void {
    const cell: HTMLElement | null = target.closest(this.cellSelector);
    if (cell) {
      markNode(cell, this.expanderIconOverCls, isOver);
    }
  }

  // ---- Store and root

  override getStoreListeners(store?: TreeStore): Record<string, any> {
    return { ...super.getStoreListeners(store), rootchange: this.onRootChange };
  }

  override onBindStore(store: TreeStore, old?: TreeStore | null): void {
    super.onBindStore(store, old);
    const root: TreeNode | null = store.getRoot?.() ?? null;
    const oldRoot = old?.getRoot?.() ?? null;
    if (root !== oldRoot) {
      this.onRootChange(root, oldRoot);
    }
  }

  override onUnbindStore(store: TreeStore): void {
    this.rootListeners = destroy(this.rootListeners);
    super.onUnbindStore(store);
  }

  /** Listens to all nodes, whose events come up to the root, and has the panel do so too. */
  onRootChange(root: TreeNode | null, _oldRoot?: TreeNode | null): void {
    this.rootListeners = destroy(this.rootListeners);
    // First, so that its listeners hear that a node opens before they hear that it has opened.
    this.ownerGrid.addRelayers?.(root);
    if (root) {
      this.rootListeners = root.on({
        beforeexpand: this.onBeforeExpand,
        expand: this.onExpand,
        beforecollapse: this.onBeforeCollapse,
        collapse: this.onCollapse,
        scope: this,
        destroyable: true,
      }) as unknown as ListenerHandle;
    }
  }

  setRootNode(node: TreeNode | null): void {
    this.node = node;
  }

  /** The children of a single node are no reason to wait with all rows. */
  override deferRefreshForLoad(store: TreeStore): boolean {
    const node = store.lastOptions?.node;
    return store.isLoading() && (!node || node === store.getRoot());
  }

  override applyFirstRefresh(store: TreeStore): void {
    if (!store || this.deferRefreshForLoad(store)) {
      super.applyFirstRefresh(store);
    } else {
      this.refresh();
    }
  }

  /** Among the rows the loading class means something else than in the mask. */
  override createMask(given?: any): any {
    return super.createMask({ msgCls: 'w-mask-loading', ...(typeof given === 'object' ? given : {}) });
  }

  /** A node that loads says so itself. Only who asks for a mask gets one for it. */
  override onMaskBeforeShow(): unknown {
    const { store, initialConfig } = this;
    if (!initialConfig.loadMask && !this.deferRefreshForLoad(store)) {
      return false;
    }
    return super.onMaskBeforeShow();
  }

  // ---- Rows

  /** Adds what a row tells of its node. */
  processRowValues({ record, rowAttr, rowClasses }: RowValues): void {
    const { data } = record;
    for (const name of ['qtip', 'qtitle']) {
      if (data[name]) {
        // The tip takes the attribute for markup.
        rowAttr[`data-${name}`] = htmlEncode(data[name]);
      }
    }
    rowAttr['aria-level'] = data.depth + 1;
    if (record.isLeaf()) {
      rowClasses.push(this.leafCls);
    } else {
      const isExpanded = record.isExpanded();
      rowAttr['aria-expanded'] = isExpanded;
      if (isExpanded) {
        rowClasses.push(this.expandedCls);
      }
    }
    if (record.isLoading()) {
      rowClasses.push(this.loadingCls);
    }
  }

  override refresh(): void {
    this.finishSlides();
    super.refresh();
  }

  override onReplace(store: TreeStore, startIndex: number, removed: Model[], added: Model[]): void {
    this.finishSlides();
    super.onReplace(store, startIndex, removed, added);
  }

  /** Rows go when their parent closes. Then pictures of them slide out. */
  override onRemove(store: TreeStore, records: any[], index: number): void {
    const parent: TreeNode | null = records[0]?.parentNode;
    const row = parent && !parent.isExpanded() ? this.getSlidingRow(parent) : null;
    const pictures = row ? pictureRows(records.map((record) => this.getNode(record))) : [];
    super.onRemove(store, records, index);
    if (parent && row && pictures.length) {
      this.startSlide(parent, row, pictures, this.collapseDuration);
    }
  }

  override processUIEvent(event: DovaEvent): boolean | undefined {
    return event.getTarget(`.${this.nodeAnimWrapCls}`) ? false : super.processUIEvent(event);
  }

  // ---- Opening and closing

  /** Opens a node, unless it is sliding at the user's wish. Answers what the node does. */
  expand(node: TreeNode, deep?: boolean, callback?: (...args: any[]) => unknown, scope?: any): unknown {
    suspendLayouts();
    try {
      return this.toggleNode('expand', node, deep, callback, scope);
    } finally {
      resumeLayouts(true);
    }
  }

  collapse(node: TreeNode, deep?: boolean, callback?: (...args: any[]) => unknown, scope?: any): unknown {
    return this.toggleNode('collapse', node, deep, callback, scope);
  }

  toggle(node: TreeNode, deep?: boolean, callback?: (...args: any[]) => unknown, scope?: any): unknown {
    return node.isExpanded()
      ? this.collapse(node, deep, callback, scope)
      : this.expand(node, deep, callback, scope);
  }

  private toggleNode(
    method: 'expand' | 'collapse',
    node: TreeNode,
    deep?: boolean,
    callback?: (...args: any[]) => unknown,
    scope?: any,
  ): unknown {
    if (this.slidesRows() && node.isExpandingOrCollapsing) {
      return undefined;
    }
    // Others are asked to wait while rows slide, not while they load.
    const settle = () => {
      node.isExpandingOrCollapsing = this.isAnimating(node);
    };
    const result = node[method](deep, (...args: any[]) => {
      settle();
      callback?.apply(scope ?? node, args);
    });
    settle();
    return result;
  }

  onBeforeExpand(node: TreeNode): void {
    this.finishSlides(node);
  }

  onExpand(node: TreeNode): void {
    if (this.singleExpand) {
      this.ensureSingleExpand(node);
    }
    this.slideIn(node);
    this.onToggled('afteritemexpand', node);
  }

  onBeforeCollapse(node: TreeNode): void {
    this.finishSlides(node);
  }

  onCollapse(node: TreeNode): void {
    this.onToggled('afteritemcollapse', node);
  }

  /** Tells of it at once, unless that has to wait for the rows to come to rest. */
  private onToggled(event: string, node: TreeNode): void {
    const row = this.isAnimating(node) ? null : this.getNode(node);
    if (row) {
      this.tellOfToggle(event, node, row);
    }
  }

  /** Closes the nodes beside an open one. */
  ensureSingleExpand(node: TreeNode): void {
    for (const sibling of node.parentNode?.childNodes.slice() ?? []) {
      if (sibling !== node && sibling.isExpanded()) {
        sibling.collapse();
      }
    }
  }

  // ---- Clicks

  override onItemDblClick(record: TreeNode, item: HTMLElement, index: number, event: DovaEvent): unknown {
    const result = super.onItemDblClick(record, item, index, event);
    const editor = this.editingPlugin ?? this.panel.editingPlugin;
    const isFree = editor?.clicksToEdit !== 2 && !event.getTarget(this.checkboxSelector);
    if (this.toggleOnDblClick && record.isExpandable() && isFree) {
      this.toggle(record);
    }
    return result;
  }

  override doDestroy(): void {
    this.finishSlides();
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    treeview: { type: TreeView; options: TreeViewOptions };
  }
}
