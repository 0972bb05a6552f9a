/*
 * Gives dragged rows the rules of a tree: which nodes may start a drag, what text goes along, and
 * how rows are lit after a repair. Each override settles the tree's own cases from the options on
 * the instance and the current `dragData`, and leaves the rest to the base class.
 */
import { define } from '../core/class/define';
import { Dova } from '../core/namespace';
import type { TreeNode } from '../data/tree/types';
import { get } from '../dom/lookups';
import { markNode } from '../dom/nodeClasses';
import type { DovaEvent } from '../event/DovaEvent';
import { findExpanderSelector } from '../selection/TreeModel';
import { ViewDragZone, type ViewDragZoneOptions } from '../view/ViewDragZone';
import type { TreeView } from './TreeView';

export interface TreeViewDragZoneOptions extends ViewDragZoneOptions {
  /** The field that says what a single node is called. */
  displayField: string;
  /** Lights up the rows of nodes that have come back, in this colour. */
  repairHighlight: boolean;
  repairHighlightColor: string;
}

export interface TreeViewDragZone extends Omit<TreeViewDragZoneOptions, keyof ViewDragZoneOptions> {}

/** Drags the selected nodes of a tree. */
export class TreeViewDragZone extends ViewDragZone {
  static {
    define(this, 'Dova.tree.ViewDragZone', {});
  }

  /**
   * Only narrows the type; a real field could reset what the base constructor has set.
   */
  declare view: TreeView;

  override isPreventDrag(event: DovaEvent, record: TreeNode, item: HTMLElement, index: number): boolean {
    // Only a strict `false` blocks the drag, so nodes without the field can be dragged. A press on
    // the expander is kept for opening and closing.
    return (
      record.get('allowDrag') === false ||
      !!event.getTarget(findExpanderSelector(this.view)) ||
      super.isPreventDrag(event, record, item, index)
    );
  }

  override getDragText(): string {
    const { dragText, displayField, dragData } = this;
    const { records } = dragData;
    // A single node shows its name only if the text has a placeholder: '{0} selected node{1}'
    // gives way to the name, a fixed text stays. An empty name falls back to the base text.
    const text = records.length === 1 && /\{\d+\}/.test(dragText) ? records[0]?.get(displayField) : null;
    return text ? String(text) : super.getDragText();
  }

  override afterRepair(): void {
    const { view, dragData, repairHighlight, repairHighlightColor } = this;
    if (Dova.enableFx && repairHighlight && !view.destroyed) {
      const { selectedItemCls } = view;
      for (const record of dragData.records) {
        const item = view.getNode(record);
        if (item?.firstElementChild) {
          const isSelected = item.classList.contains(selectedItemCls);
          const mark = (on: boolean) => isSelected && markNode(item, selectedItemCls, on);
          get(item.firstElementChild).highlight(repairHighlightColor, {
            listeners: {
              beforeanimate: () => mark(false),
              // Asks the selection again, as it may have changed during the animation. Rows that
              // weren't selected at the start are left alone by `mark`.
              afteranimate: () => mark(!view.destroyed && view.getSelectionModel().isSelected(record)),
            },
          });
        }
      }
    }
    super.afterRepair();
  }
}
