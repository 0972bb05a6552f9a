import { define } from '../core/class/define';
import { resumeLayouts, suspendLayouts } from '../core/lang';
import { Dova } from '../core/namespace';
import type { Store } from '../data/store/Store';
import type { TreeNode } from '../data/tree/types';
import type { DragSource } from '../dd/DragSource';
import { getActiveElement } from '../dom/elementTabOrder';
import { get } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { isTyping } from '../event/textKeys';
import type { ViewDragData } from '../view/ViewDragZone';
import { ViewDropZone, type ViewDropZoneOptions } from '../view/ViewDropZone';
import { type DropPosition, type DropRules, findNext, findPosition, findTopmost } from './dropPosition';
import type { TreeView } from './TreeView';

export interface TreeViewDropZoneOptions extends ViewDropZoneOptions, DropRules {
  /** Whether what is dropped below the rows goes into the root. */
  allowContainerDrops: boolean;
  /** Milliseconds that the pointer rests on a closed node before that opens. */
  expandDelay: number;
  /** Sorts the nodes beside those that have been dropped, by the store's sorters. */
  sortOnDrop: boolean;
  /** Lights up the rows of nodes that have been dropped, in this colour. */
  dropHighlight: boolean;
  dropHighlightColor: string;
}

export interface TreeViewDropZone extends Omit<TreeViewDropZoneOptions, keyof ViewDropZoneOptions> {}

/** Takes nodes that are dropped into others or between them. */
export class TreeViewDropZone extends ViewDropZone {
  static {
    define(this, 'Dova.tree.ViewDropZone', {
      allowParentInserts: false,
      allowContainerDrops: false,
      appendOnly: false,
      expandDelay: 500,
      indicatorCls: 'w-tree-ddindicator',
      receiverCls: 'w-tree-drop-receiver',
      expandProcId: false,
    });
  }

  declare view: TreeView;
  /** The node that is to open if the pointer stays. */
  declare expandProcId: number | false;
  /** What the source was told last. */
  declare currentCls?: string;
  /** Marks the row of the node that would take what is dropped. */
  declare receiverCls: string;
  declare private receiver?: HTMLElement | null;

  override construct(config: any): void {
    super.construct(config);
    this.view.on('itemupdate', this.onItemUpdate, this);
  }

  // ---- Opening nodes on the way

  expandNode(node: TreeNode): void {
    this.expandProcId = false;
    if (!node.isLeaf() && !node.isExpanded()) {
      this.view.ownerGrid.getTreeView().expand(node);
    }
  }

  queueExpand(node: TreeNode): void {
    this.expandProcId = window.setTimeout(() => this.expandNode(node), this.expandDelay);
  }

  cancelExpand(): void {
    if (this.expandProcId) {
      clearTimeout(this.expandProcId);
      this.expandProcId = false;
    }
  }

  // ---- Places

  override getPosition(event: DovaEvent, row: HTMLElement): DropPosition | null {
    const { top, height } = row.getBoundingClientRect();
    const share = (event.getY() - window.scrollY - top) / height;
    return findPosition(this.view.getRecord(row), share, this);
  }

  /** Whether nodes can be dropped at a place. The view's listeners have the last word. */
  isValidDropPoint(
    row: HTMLElement | null,
    position: DropPosition | null,
    _source: DragSource,
    event: DovaEvent,
    data: ViewDragData,
  ): boolean {
    const { view } = this;
    const target: TreeNode | null = row && data.item ? view.getRecord(row) : null;
    if (!target || !position || !data.records.length) {
      return false;
    }
    const receiver = position === 'append' ? target : target.parentNode;
    for (let node: TreeNode | null = target; node; node = node.parentNode) {
      if (data.records.includes(node)) {
        return false;
      }
    }
    return (
      receiver?.get('allowDrop') !== false &&
      this.fireViewEvent('nodedragover', target, position, data, event) !== false
    );
  }

  private getStatus(target: TreeNode, position: DropPosition): string {
    if (position === 'append') {
      return 'w-tree-drop-ok-append';
    }
    if (position === 'before') {
      return target.isFirst() ? 'w-tree-drop-ok-above' : 'w-tree-drop-ok-between';
    }
    return target.isLast() ? 'w-tree-drop-ok-below' : 'w-tree-drop-ok-between';
  }

  private markReceiver(row: HTMLElement | null): void {
    this.receiver?.classList.remove(this.receiverCls);
    row?.classList.add(this.receiverCls);
    this.receiver = row;
  }

  /** A node that opens on the way is drawn anew. */
  private onItemUpdate(node: TreeNode, _index: number, row: HTMLElement): void {
    if (this.receiver && node === (this.overRecord as unknown)) {
      this.markReceiver(row);
    }
  }

  override invalidateDrop(): void {
    super.invalidateDrop();
    this.markReceiver(null);
  }

  // ---- What the source tells

  override onNodeOver(
    row: HTMLElement,
    source: DragSource,
    event: DovaEvent,
    data: ViewDragData,
  ): string | undefined {
    const position = this.getPosition(event, row);
    const target: TreeNode = this.view.getRecord(row);
    this.cancelExpand();
    if (position === 'append' && !target.isLeaf() && !target.isExpanded() && !data.records.includes(target)) {
      this.queueExpand(target);
    }
    if (this.isValidDropPoint(row, position, source, event, data)) {
      const { top, bottom } = row.getBoundingClientRect();
      this.valid = true;
      this.currentPosition = position;
      this.overRecord = target;
      this.markReceiver(position === 'append' ? row : null);
      if (position === 'append') {
        this.indicator?.hide();
      } else {
        this.showIndicator(position === 'before' ? top : bottom);
      }
      this.currentCls = this.getStatus(target, position as DropPosition);
    } else {
      this.invalidateDrop();
      this.currentCls = this.dropNotAllowed;
    }
    return this.currentCls;
  }

  override onNodeOut(): void {
    this.invalidateDrop();
  }

  private takesContainerDrops(): boolean {
    return this.allowContainerDrops && this.view.store.getRoot()?.get('allowDrop') !== false;
  }

  override onContainerOver(_source: DragSource, event: DovaEvent): string | undefined {
    if (this.takesContainerDrops()) {
      return this.dropAllowed;
    }
    const isOnIndicator = !!event.getTarget(`.${this.indicatorCls}`);
    return isOnIndicator ? this.currentCls : this.dropNotAllowed;
  }

  override onContainerDrop(source: DragSource, event: DovaEvent, data: ViewDragData): unknown {
    if (!this.takesContainerDrops()) {
      return false;
    }
    this.valid = true;
    this.currentPosition = 'append';
    this.overRecord = this.view.store.getRoot();
    return this.onNodeDrop(null, source, event, data);
  }

  override notifyOut(source: DragSource, event: DovaEvent | undefined, data: ViewDragData): void {
    super.notifyOut(source, event, data);
    this.markReceiver(null);
    this.cancelExpand();
  }

  override destroy(): void {
    this.view.un('itemupdate', this.onItemUpdate, this);
    super.destroy();
  }

  // ---- The drop

  /** Moves the nodes, or copies them. A node that they are dropped into opens first, and loads if it has to. */
  override handleNodeDrop(
    data: ViewDragData,
    given: TreeNode | null,
    position: DropPosition,
  ): Promise<void> | undefined {
    const { store } = this.view;
    const target = given ?? (store.getRoot() as TreeNode);
    const parent = position === 'append' ? target : (target.parentNode as TreeNode);
    // Made at once: whoever hears of the drop may take the records out of the grid that they come from.
    const nodes = findTopmost(data.records).map((record) => this.makeNode(parent, record, data));
    const put = () => this.insertNodes(parent, nodes, findNext(target, position, nodes));
    const insert = () => {
      // Nodes that were dropped on a grid before.
      const held = nodes.filter((node) => !node.parentNode && node.isJoined());
      const source = data.view.store as Store;
      if (held.length) {
        source.withoutAutoSync(() => {
          source.remove(held);
          put();
        });
      } else {
        put();
      }
    };
    this.cancelExpand();
    if (parent !== target) {
      insert();
      return undefined;
    }
    const giveUp = () => {
      for (const node of nodes) {
        node.$isExpected = false;
      }
    };
    let isDone = false;
    const arrival = new Promise<void>((resolve) => {
      const arrive = () => {
        insert();
        isDone = true;
        resolve();
      };
      this.openForDrop(target, arrive, giveUp);
    });
    return isDone ? undefined : arrival;
  }

  /** Calls back once a node's own children are there. If they don't come, nothing may take their place. */
  private openForDrop(node: TreeNode, insert: () => void, giveUp: () => void): void {
    const isComplete = () => node.isLeaf() || node.isLoaded() || (node.phantom && !node.isRoot());
    if (node.isExpanded() && !node.isLoading() && !isComplete()) {
      // The node has tried to load, and tries again.
      node.collapse();
    }
    if (node.isExpanded() && isComplete()) {
      insert();
    } else {
      node.expand(false, () => {
        if (!this.destroyed && !this.view.destroyed && isComplete()) {
          insert();
        } else {
          giveUp();
        }
      });
    }
  }

  /** The record itself, a copy of it with all that is below, or a node for a record of another kind. */
  private makeNode(parent: TreeNode, record: any, { copy, view }: ViewDragData): TreeNode {
    if (record.isNode) {
      return copy ? record.copy(undefined, true) : record;
    }
    if (!record.isModel) {
      return parent.createNode({ ...record });
    }
    const { store } = this.view;
    const { [record.idProperty]: id, ...values } = record.getData();
    const isSame = !copy && !record.phantom && view.store.sharesRecordsWith?.(store);
    const keepsId = isSame || (!copy && store.getProxy().takesAsTheyAre());
    const node: TreeNode =
      (isSame && store.getNodeById(id)) ||
      parent.createNode(keepsId ? { ...values, [parent.idProperty]: id } : values);
    if (!copy) {
      store.noteHeir(record, node);
    }
    return node;
  }

  private insertNodes(parent: TreeNode, nodes: readonly TreeNode[], next: TreeNode | null): void {
    const { view } = this;
    const { store, ownerGrid } = view;
    const changed = new Set([...nodes.flatMap(({ parentNode }) => parentNode ?? []), parent]);
    suspendLayouts();
    store.beginUpdate();
    try {
      for (const node of nodes) {
        parent.insertBefore(node, next);
      }
      if (this.sortOnDrop) {
        parent.sort();
      }
      for (const node of changed) {
        node.getOwnerTree()?.getTreeView().syncCheck(node);
      }
    } finally {
      store.endUpdate();
      resumeLayouts(true);
    }
    const [first, ...others] = nodes.filter((node) => node.parentNode === parent);
    if (!first || view.destroyed) {
      return;
    }
    // A folder that had to load may be late: people are typing elsewhere by then.
    ownerGrid.ensureVisible(first, { focus: !isTyping({ target: getActiveElement() }) });
    for (const node of Dova.enableFx && this.dropHighlight ? [first, ...others] : []) {
      const item = view.getNode(node);
      if (item) {
        get(item).highlight(this.dropHighlightColor);
      }
    }
  }
}

declare module './TreeView' {
  interface TreeViewEvents {
    /** Nodes are over a place where they can go; false keeps them from it. */
    nodedragover: [target: any, position: DropPosition, data: ViewDragData, event: DovaEvent];
  }
}
