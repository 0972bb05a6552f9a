import { define } from '../../core/class/define';
import { ScrollManager } from '../../dd/ScrollManager';
import type { DovaElement } from '../../dom/DovaElement';
import { ViewDragDrop, type ZoneOptions } from '../../view/ViewDragDrop';
import { GridViewDropZone } from '../GridViewDropZone';
import type { TablePanel } from '../panel/TablePanel';
import type { TableView } from '../view/TableView';

/** Lets rows be dragged to another place in a grid, and from one grid to another. */
export class GridDragDrop extends ViewDragDrop {
  static {
    define(this, 'Dova.grid.plugin.DragDrop', {
      alias: 'plugin.gridviewdragdrop',
      dragText: '{0} selected row{1}',
      ddGroup: 'GridDD',
    });
  }

  /** What scrolls both halves of a locked grid, besides the views themselves. */
  declare private sharedScrollEl?: DovaElement;

  override onViewRender(view: TableView): void {
    super.onViewRender(view);
    const { ownerGrid } = view;
    if (this.containerScroll && ownerGrid.view !== view) {
      // What scrolls both halves is made by the first layout.
      ownerGrid.on('boxready', this.onHalvesReady, this, { single: true });
    }
  }

  private onHalvesReady({ view }: TablePanel): void {
    if (!this.destroyed) {
      this.sharedScrollEl = view.el;
      ScrollManager.register(view.el);
    }
  }

  protected override createDropZone(options: ZoneOptions): GridViewDropZone {
    return new GridViewDropZone(options);
  }

  override destroy(): void {
    if (this.sharedScrollEl) {
      ScrollManager.unregister(this.sharedScrollEl);
    }
    super.destroy();
  }
}
