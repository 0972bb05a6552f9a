import { define } from '../core/class/define';
import type { ListenerHandle } from '../core/Observable';
import { StringUtil } from '../core/StringUtil';
import type { Model } from '../data/model/Model';
import type { TargetInfo } from '../dd/DragDrop';
import { DragDropManager } from '../dd/DragDropManager';
import { type DragData, type DragSourceOptions, DragZone } from '../dd/DragSource';
import type { DropTarget } from '../dd/DropTarget';
import { getActiveElement } from '../dom/elementTabOrder';
import { get } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import type { AbstractView } from './AbstractView';
import type { ItemArgs } from './itemHooks';

/** What is dragged out of a view. */
export interface ViewDragData extends DragData {
  /** Whether the records stay where they are, and others like them are dropped. */
  copy: boolean;
  /** The press. */
  event: DovaEvent;
  view: AbstractView;
  ddel: HTMLElement;
  /** What was pressed: the record, and its item. */
  record: Model;
  item: HTMLElement;
  records: Model[];
  /** Where the item was in the page. */
  fromPosition: [x: number, y: number];
}

export interface ViewDragZoneOptions extends DragSourceOptions {
  view: AbstractView;
}

export interface ViewDragZone {
  dragData: ViewDragData;
}

/** Drags the selected records of a view. */
export class ViewDragZone extends DragZone {
  static {
    define(this, 'Dova.view.DragZone', { dragText: '' });
  }

  declare view: AbstractView;
  /** Shown beside the pointer by every drag. */
  declare ddel: HTMLElement;
  declare private viewListeners?: ListenerHandle[];
  /** The record below a finger when that went down. */
  declare private touched?: Model;

  constructor(config: Partial<ViewDragZoneOptions> & { view: any; [member: string]: any }) {
    super(config);
  }

  override construct(config: any): void {
    Object.assign(this, config);
    const { view } = this;
    this.ddGroup ??= `view-dd-zone-${view.id}`;
    view.setItemsDraggable(true);
    this.ddel = document.createElement('div');
    this.ddel.className = 'w-grid-dd-wrap';
    super.construct(view.ownerCt?.getTargetEl() ?? view.el.dom.parentNode, config);
  }

  /** The view tells of presses on its items. */
  override init(element: any, group?: string, config?: object): void {
    this.initTarget(element, group, config);
    const { view } = this;
    this.viewListeners = [
      view.on({
        itemmousedown: this.onItemMouseDown,
        itemlongpress: this.onItemLongPress,
        scope: this,
        destroyable: true,
      }),
      view.el.on({ contextmenu: this.onContextMenu, scope: this, destroyable: true }),
      this.holdScroll(view.el),
    ] as ListenerHandle[];
  }

  private onItemMouseDown(_view: AbstractView, ...args: ItemArgs): void {
    if (args[3].pointerType === 'mouse') {
      this.onTriggerGesture(...args);
    } else {
      this.touched = args[0];
    }
  }

  /** A finger that moves at once scrolls. Another record may have come below one that rests. */
  private onItemLongPress(_view: AbstractView, ...args: ItemArgs): void {
    if (args[3].pointerType !== 'mouse' && args[0].id === this.touched?.id) {
      this.onTriggerGesture(...args);
    }
  }

  private onContextMenu(event: DovaEvent): void {
    if (event.pointerType !== 'mouse') {
      event.preventDefault();
    }
  }

  private onTriggerGesture(record: Model, item: HTMLElement, index: number, event: DovaEvent): void {
    const { view } = this;
    const { actionPosition } = view as any;
    const isEdited = !!actionPosition && !!event.position?.isEqual(actionPosition);
    if (!isEdited && !this.isPreventDrag(event, record, item, index)) {
      const navigation: any = view.getNavigationModel();
      const move = () => navigation.setPosition(event.position ?? index);
      if (navigation.press) {
        // Rows that scrolled now would be gone from below the pointer before it comes up.
        navigation.press(move);
      } else {
        move();
      }
      this.handleMouseDown(event);
    }
  }

  /** Whether a press on an item drags nothing. */
  isPreventDrag(event: DovaEvent, record: Model, _item: HTMLElement, _index: number): boolean {
    return !!event.isInputFieldEvent || !!record.isNonData;
  }

  override getDragData(event: DovaEvent): ViewDragData | undefined {
    const { view, ddel } = this;
    const item = view.findItemByChild(event.target);
    return item
      ? {
          copy: !!(view.copy || (view.allowCopy && event.ctrlKey)),
          event,
          view,
          ddel,
          record: view.getRecord(item),
          item,
          records: view.getSelectionModel().getSelection(),
          fromPosition: get(item).getXY(),
        }
      : undefined;
  }

  override onInitDrag(x: number, y: number): true {
    const { view, dragData, ddel } = this;
    const model = view.getSelectionModel();
    // Rows may have come, gone or changed places since the press.
    const record = this.findCurrent(dragData, dragData.record);
    if (record && !model.isSelected(record)) {
      model.selectWithEvent(record, DragDropManager.mousedownEvent as DovaEvent);
    }
    dragData.item = view.getNode(record) ?? dragData.item;
    const records: Model[] = record ? model.getSelection() : [];
    // As they stand in the list, unless it matters which was selected first.
    dragData.records = model.ordered
      ? records
      : records.toSorted((a, b) => view.store.indexOf(a) - view.store.indexOf(b));
    ddel.textContent = this.getDragText();
    this.proxy.update(ddel);
    this.onStartDrag(x, y);
    return true;
  }

  override onDragOver(event: DovaEvent, about: TargetInfo): void {
    this.renewRecords(this.dragData);
    super.onDragOver(event, about);
  }

  override onDragDrop(event: DovaEvent | undefined, about: TargetInfo): void {
    this.renewRecords(this.dragData, true);
    super.onDragDrop(event, about);
  }

  /**
   * Has the data name the records that the list has now, which may have been loaded since the press. What is missing
   * may still come, until it is dropped, or stands on another page.
   */
  renewRecords(data: ViewDragData, isDropped?: boolean): void {
    const { view, copy, records } = data;
    const isElsewhere = !view.destroyed && !view.getSelectionModel().pruneRemoved;
    const isKept = copy || isElsewhere || (!isDropped && view.store?.isLoading());
    data.records = records.flatMap((record) => this.findCurrent(data, record) ?? (isKept ? record : []));
  }

  /** The object that the list has now for a record that was in it. */
  private findCurrent({ view }: ViewDragData, record: Model): Model | undefined {
    if (view.store?.contains(record)) {
      return record;
    }
    return view.destroyed ? undefined : view.getSelectionModel().findCurrent(record);
  }

  /** The text beside the pointer, which isn't markup. */
  getDragText(): string {
    const count = this.dragData.records.length;
    return StringUtil.format(this.dragText, count, count === 1 ? '' : 's');
  }

  override getRepairXY(_event?: DovaEvent, data?: DragData | null): [x: number, y: number] | false {
    return data ? data.fromPosition : false;
  }

  override onValidDrop(target: DropTarget, event?: DovaEvent, id?: string): void {
    super.onValidDrop(target, event, id);
    const active = getActiveElement();
    // Listeners may have opened something that has the focus by now.
    const isLeft = active === document.body || !!this.view.el?.contains(active);
    if (target.destroyed || !isLeft || target.el.contains(active)) {
      return;
    }
    // Any other place might have to be scrolled to.
    const place = event && DragDropManager.elementFromPoint(event.clientX, event.clientY);
    const item = place?.closest<HTMLElement>('.w-grid-cell, [data-boundview]');
    if (item && target.el.contains(item)) {
      item.focus({ preventScroll: true });
    } else {
      target.el.focus();
    }
  }

  override unreg(): void {
    for (const listener of this.viewListeners ?? []) {
      listener.destroy();
    }
    this.viewListeners = undefined;
    super.unreg();
  }
}

declare module './AbstractView' {
  interface AbstractViewOptions {
    /** Drags out of the view leave its records there, and drop copies. */
    copy: boolean;
    /** The same for drags that begin with Ctrl held down. */
    allowCopy: boolean;
  }
}
