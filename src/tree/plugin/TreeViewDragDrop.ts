import { Plugin } from '../../component/Plugin';
import { define } from '../../core/class/define';
import { destroy } from '../../core/lang';
import { Dova } from '../../core/namespace';
import type { DropRules } from '../dropPosition';
import type { TreeView } from '../TreeView';
import { TreeViewDragZone, type TreeViewDragZoneOptions } from '../ViewDragZone';
import { TreeViewDropZone, type TreeViewDropZoneOptions } from '../ViewDropZone';

export interface TreeViewDragDropOptions extends DropRules {
  /** The text beside the pointer, with places for the number of nodes and for the ending of the plural. */
  dragText: string;
  /** The field that says what a single node is called. */
  displayField: string;
  /** Nodes can be dropped wherever the group is the same. */
  ddGroup: string;
  dragGroup: string;
  dropGroup: string;
  enableDrag: boolean;
  enableDrop: boolean;
  allowContainerDrops: boolean;
  expandDelay: number;
  sortOnDrop: boolean;
  /** Scrolls the tree while something is dragged near its edges. */
  containerScroll: boolean;
  nodeHighlightColor: string;
  nodeHighlightOnDrop: boolean;
  nodeHighlightOnRepair: boolean;
  /** Drags leave the nodes where they are, and drop copies. */
  copy: boolean;
  /** The same for drags that begin with Ctrl held down. */
  allowCopy: boolean;
  /** More options for what drags and what takes the nodes. */
  dragZone: Partial<TreeViewDragZoneOptions>;
  dropZone: Partial<TreeViewDropZoneOptions>;
}

export interface TreeViewDragDrop extends Omit<TreeViewDragDropOptions, 'dragZone' | 'dropZone'> {}

/** Lets nodes be dragged within a tree and from one tree to another. */
export class TreeViewDragDrop extends Plugin {
  static {
    define(this, 'Dova.tree.plugin.TreeViewDragDrop', {
      alias: 'plugin.treeviewdragdrop',
      dragText: '{0} selected node{1}',
      ddGroup: 'TreeDD',
      enableDrag: true,
      enableDrop: true,
      appendOnly: false,
      allowParentInserts: false,
      allowContainerDrops: false,
      expandDelay: 1000,
      containerScroll: false,
      nodeHighlightColor: 'c3daf9',
      nodeHighlightOnDrop: Dova.enableFx,
      nodeHighlightOnRepair: Dova.enableFx,
      displayField: 'text',
    });
  }

  /** The options, and from the view's rendering on the zones. */
  declare dragZone: any;
  declare dropZone: any;
  declare private isReady?: boolean;

  override init(view: TreeView): void {
    const { copy, allowCopy } = this;
    view.copy ??= copy;
    view.allowCopy ??= allowCopy;
    view.on('render', this.onViewRender, this, { single: true });
  }

  onViewRender(view: TreeView): void {
    const { ddGroup, containerScroll, nodeHighlightColor } = this;
    view.ownerGrid.relayEvents(view, ['beforedrop', 'drop']);
    this.isReady = true;
    this.dragZone = this.enableDrag
      ? new TreeViewDragZone({
          view,
          ddGroup: this.dragGroup ?? ddGroup,
          dragText: this.dragText,
          displayField: this.displayField,
          repairHighlightColor: nodeHighlightColor,
          repairHighlight: this.nodeHighlightOnRepair,
          scrollEl: containerScroll ? view.el : null,
          ...this.dragZone,
        })
      : null;
    this.dropZone = this.enableDrop
      ? new TreeViewDropZone({
          view,
          ddGroup: this.dropGroup ?? ddGroup,
          appendOnly: this.appendOnly,
          allowParentInserts: this.allowParentInserts,
          allowContainerDrops: this.allowContainerDrops,
          expandDelay: this.expandDelay,
          containerScroll,
          dropHighlightColor: nodeHighlightColor,
          dropHighlight: this.nodeHighlightOnDrop,
          sortOnDrop: this.sortOnDrop,
          ...this.dropZone,
        })
      : null;
  }

  override destroy(): void {
    if (this.isReady) {
      destroy(this.dragZone, this.dropZone);
    }
    super.destroy();
  }
}
