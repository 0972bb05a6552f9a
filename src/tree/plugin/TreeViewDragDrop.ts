/*
 * Builds the drag zone and the drop zone of a tree from one set of options. The plugin's names are
 * translated into those that the zones read, and the zones do the work from then on.
 * `nodeHighlightColor` serves both, for repaired and for dropped nodes.
 */
import { define } from '../../core/class/define';
import { Dova } from '../../core/namespace';
import { ViewDragDrop, type ViewDragDropOptions, type ZoneOptions } from '../../view/ViewDragDrop';
import type { DropRules } from '../dropPosition';
import { TreeViewDragZone, type TreeViewDragZoneOptions } from '../TreeViewDragZone';
import { TreeViewDropZone, type TreeViewDropZoneOptions } from '../TreeViewDropZone';

type OwnOptions = Omit<ViewDragDropOptions, 'dragZone' | 'dropZone'> & DropRules;

export interface TreeViewDragDropOptions extends OwnOptions {
  /** The field that says what a single node is called. */
  displayField: string;
  allowContainerDrops: boolean;
  expandDelay: number;
  /**
   * Has no default below, so nodes stay where they were dropped unless this is set.
   */
  sortOnDrop: boolean;
  nodeHighlightColor: string;
  nodeHighlightOnDrop: boolean;
  nodeHighlightOnRepair: boolean;
  /** More options for what drags and what takes the nodes. */
  dragZone: Partial<TreeViewDragZoneOptions>;
  dropZone: Partial<TreeViewDropZoneOptions>;
}

export interface TreeViewDragDrop extends Omit<TreeViewDragDropOptions, 'dragZone' | 'dropZone'> {}

/** Lets nodes be dragged within a tree and from one tree to another. */
export class TreeViewDragDrop extends ViewDragDrop {
  static {
    // `Dova.enableFx` is read here once, as the class is defined. The zones check it again before
    // they highlight, so turning it off later still works, while turning it on later doesn't
    // change these defaults.
    define(this, 'Dova.tree.plugin.TreeViewDragDrop', {
      alias: 'plugin.treeviewdragdrop',
      dragText: '{0} selected node{1}',
      ddGroup: 'TreeDD',
      appendOnly: false,
      allowParentInserts: false,
      allowContainerDrops: false,
      expandDelay: 1000,
      nodeHighlightColor: 'c3daf9',
      nodeHighlightOnDrop: Dova.enableFx,
      nodeHighlightOnRepair: Dova.enableFx,
      displayField: 'text',
    });
  }

  protected override createDragZone(options: ZoneOptions): TreeViewDragZone {
    // `options` comes last and wins: `repairHighlight: false` in it beats a true
    // `nodeHighlightOnRepair`. A key that is present but undefined replaces the value, too.
    return new TreeViewDragZone({
      displayField: this.displayField,
      repairHighlightColor: this.nodeHighlightColor,
      repairHighlight: this.nodeHighlightOnRepair,
      ...options,
    });
  }

  protected override createDropZone(options: ZoneOptions): TreeViewDropZone {
    // The delay handed on is 1000 by default, where the zone's own default is 500. Here, too,
    // `options` has the last word.
    return new TreeViewDropZone({
      appendOnly: this.appendOnly,
      allowParentInserts: this.allowParentInserts,
      allowContainerDrops: this.allowContainerDrops,
      expandDelay: this.expandDelay,
      dropHighlightColor: this.nodeHighlightColor,
      dropHighlight: this.nodeHighlightOnDrop,
      sortOnDrop: this.sortOnDrop,
      ...options,
    });
  }
}
