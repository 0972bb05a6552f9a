import { Plugin } from '../component/Plugin';
import { define } from '../core/class/define';
import { destroy } from '../core/lang';
import type { TablePanel } from '../grid/panel/TablePanel';
import type { AbstractView } from './AbstractView';
import { ViewDragZone, type ViewDragZoneOptions } from './ViewDragZone';
import { ViewDropZone, type ViewDropZoneOptions } from './ViewDropZone';

export interface ViewDragDropOptions {
  /** The text beside the pointer, with places for the number of records and for the ending of the plural. */
  dragText: string;
  /** Records can be dropped wherever the group is the same. */
  ddGroup: string;
  dragGroup: string;
  dropGroup: string;
  enableDrag: boolean;
  enableDrop: boolean;
  /** Scrolls the view while something is dragged near its edges. */
  containerScroll: boolean;
  /** Drags leave the records where they are, and drop copies. */
  copy: boolean;
  /** The same for drags that begin with Ctrl held down. */
  allowCopy: boolean;
  /** More options for what drags and what takes the records. */
  dragZone: Partial<ViewDragZoneOptions>;
  dropZone: Partial<ViewDropZoneOptions>;
}

/** What a zone is made with. */
export interface ZoneOptions {
  view: AbstractView;
  [option: string]: any;
}

export interface ViewDragDrop extends Omit<ViewDragDropOptions, 'dragZone' | 'dropZone'> {}

/** Lets records be dragged within a view of a panel and to other ones. Subclasses bring the group, and what takes drops. */
export class ViewDragDrop extends Plugin {
  static {
    define(this, 'Dova.view.DragDrop', {
      enableDrag: true,
      enableDrop: true,
      containerScroll: false,
    });
  }

  /** The options, and from the view's rendering on the zones. */
  declare dragZone: (ViewDragZone & Partial<ViewDragZoneOptions>) | null;
  declare dropZone: (ViewDropZone & Partial<ViewDropZoneOptions>) | null;
  declare private isReady?: boolean;

  override init(view: AbstractView): void {
    const { copy, allowCopy } = this;
    view.copy ??= copy;
    view.allowCopy ??= allowCopy;
    view.on('render', this.onViewRender, this, { single: true });
  }

  onViewRender(view: AbstractView): void {
    const { ddGroup, dragText, containerScroll } = this;
    const scrollEl = containerScroll ? view.el : null;
    (view.ownerGrid as TablePanel).relayEvents(view, ['beforedrop', 'drop']);
    this.isReady = true;
    this.dragZone = this.enableDrag
      ? this.createDragZone({
          view,
          ddGroup: this.dragGroup ?? ddGroup,
          dragText,
          scrollEl,
          ...this.dragZone,
        })
      : null;
    this.dropZone = this.enableDrop
      ? this.createDropZone({
          view,
          ddGroup: this.dropGroup ?? ddGroup,
          containerScroll,
          ...this.dropZone,
        })
      : null;
    if (this.disabled) {
      this.disable();
    }
  }

  protected createDragZone(options: ZoneOptions): ViewDragZone {
    return new ViewDragZone(options);
  }

  protected createDropZone(options: ZoneOptions): ViewDropZone {
    return new ViewDropZone(options);
  }

  private getZones(): (ViewDragZone | ViewDropZone)[] {
    return this.isReady ? [this.dragZone, this.dropZone].filter((zone) => !!zone) : [];
  }

  override enable(): void {
    for (const zone of this.getZones()) {
      zone.unlock();
    }
    super.enable();
  }

  override disable(): void {
    for (const zone of this.getZones()) {
      zone.lock();
    }
    super.disable();
  }

  override destroy(): void {
    destroy(this.getZones());
    super.destroy();
  }
}
