import { define } from '../core/class/define';
import type { Model } from '../data/model/Model';
import type { Store } from '../data/store/Store';
import type { DragSource } from '../dd/DragSource';
import type { DovaEvent } from '../event/DovaEvent';
import type { ViewDragData } from '../view/ViewDragZone';
import { ViewDropZone } from '../view/ViewDropZone';
import type { TableView } from './view/TableView';

/** Takes records that are dropped between the rows of a grid. */
export class GridViewDropZone extends ViewDropZone {
  static {
    define(this, 'Dova.grid.ViewDropZone', {});
  }

  declare view: TableView;

  /** Some stores only show what their server has: they take no rows, and give none away but copies. */
  private canTake({ view: { store }, copy, records }: ViewDragData): boolean {
    return !!this.view.store.insert && (copy || (!!(store as any).remove && !records.some(mayHoldNodes)));
  }

  override onNodeOver(node: HTMLElement, source: DragSource, event: DovaEvent, data: ViewDragData) {
    return this.canTake(data) ? super.onNodeOver(node, source, event, data) : this.dropNotAllowed;
  }

  override onContainerOver(source: DragSource, event: DovaEvent, data: ViewDragData) {
    return this.canTake(data) ? super.onContainerOver(source, event, data) : this.dropNotAllowed;
  }

  /** Inserts the records, or copies of them. Those that the store has already just move. */
  override handleNodeDrop(data: ViewDragData, overRecord: Model | null, position: string | null): void {
    const { view } = this;
    const { store } = view;
    const source = data.view.store as Store;
    if (data.copy) {
      data.records = data.records.map((record) => record.copy());
    }
    source.withoutAutoSync(() => {
      if (!data.copy && source !== store) {
        source.remove(data.records);
      }
      const index = overRecord ? store.indexOf(overRecord) + Number(position !== 'before') : store.getCount();
      store.insert(index, data.records);
    });
    if (view.destroyed) {
      return;
    }
    const selectionModel = view.getSelectionModel();
    if (data.view.getSelectionModel() !== selectionModel) {
      selectionModel.select(data.records);
    }
    view.getNavigationModel().setPosition(data.records[0]);
  }
}

/** Whether something would be lost with the record, since a grid has no place for what is in a folder. */
function mayHoldNodes(record: any): boolean {
  if (!record.isNode || record.isLeaf()) {
    return false;
  }
  const isRead = record.isLoaded() || record.phantom || record.getTreeStore()?.getProxy().takesAsTheyAre();
  return record.hasChildNodes() || !isRead;
}
