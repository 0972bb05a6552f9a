import { Component } from '../component/Component';
import { define } from '../core/class/define';
import type { Model } from '../data/model/Model';
import type { Store } from '../data/store/Store';
import type { TreeStore } from '../data/tree/TreeStore';
import type { DragSource } from '../dd/DragSource';
import { type DropTargetOptions, DropZone } from '../dd/DropTarget';
import { getDom } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import type { AbstractView } from './AbstractView';
import type { ViewDragData, ViewDragZone } from './ViewDragZone';

/** What listeners of "beforedrop" can do about a drop. */
export interface DropHandlers {
  /** True leaves the decision for later. */
  wait: boolean;
  processDrop(): void;
  cancelDrop(): void;
}

export interface ViewDropZoneOptions extends DropTargetOptions {
  view: AbstractView;
  indicatorCls: string;
  indicatorHtml: string;
}

export interface ViewDropZone extends Omit<ViewDropZoneOptions, keyof DropTargetOptions> {
  /** Carries a drop out, at once or by the time that the promise which it answers is kept. Subclasses bring it. */
  handleNodeDrop?(data: ViewDragData, record: Model | null, position: string | null): unknown;
}

/** Takes records that are dropped before or after the items of a view, and shows where they will stand. */
export class ViewDropZone extends DropZone {
  static {
    define(this, 'Dova.view.DropZone', {
      indicatorCls: 'w-grid-drop-indicator',
      indicatorHtml:
        '<div class="w-grid-drop-indicator-left" role="presentation"></div>' +
        '<div class="w-grid-drop-indicator-right" role="presentation"></div>',
      valid: false,
      overRecord: null,
      currentPosition: null,
      isTelling: false,
    });
  }

  /** Whether a drop would be carried out now. */
  declare valid: boolean;
  /** The record that it goes before or after; none in an empty view. */
  declare overRecord: Model | null;
  declare currentPosition: string | null;
  declare indicator: Component;
  declare private isTelling: boolean;

  constructor(config: Partial<ViewDropZoneOptions> & { view: any; [member: string]: any }) {
    super(config);
  }

  override construct(config: any): void {
    Object.assign(this, config);
    this.ddGroup ??= `view-dd-zone-${this.view.id}`;
    super.construct(this.view.el, config);
  }

  /** Fires an event of the view, and is no target while its listeners are at work. */
  fireViewEvent(name: string, ...args: any[]): boolean {
    this.isTelling = true;
    try {
      return this.view.fireEvent(name, ...args);
    } finally {
      this.isTelling = false;
    }
  }

  override isLocked(): boolean {
    return this.isTelling || !!this.view.disabled || super.isLocked();
  }

  // ---- Places

  /** The item below the pointer, or the next one further down; among several side by side the nearest. */
  override getTargetFromEvent(event: DovaEvent): HTMLElement | null {
    const { view } = this;
    const item = view.findItemByChild(event.target);
    const last = this.getLastNode();
    const bottomOf = (node: HTMLElement) => node.getBoundingClientRect().bottom + window.scrollY;
    const y = event.getY();
    if (item || !last || bottomOf(last) < y) {
      return item;
    }
    const { elements, startIndex = 0 } = view.all;
    const x = event.getX() - window.scrollX;
    const distanceTo = (node: HTMLElement) => {
      const { left, right } = node.getBoundingClientRect();
      return Math.max(left - x, x - right);
    };
    let index = startIndex;
    while (bottomOf(elements[index]) < y) {
      index++;
    }
    while (
      isBeside(elements[index], elements[index + 1]) &&
      distanceTo(elements[index + 1]) < distanceTo(elements[index])
    ) {
      index++;
    }
    return elements[index];
  }

  /** Whether the items stand side by side, as cards do. */
  private hasCards(): boolean {
    const { elements, startIndex = 0 } = this.view.all;
    return isBeside(elements[startIndex], elements[startIndex + 1]);
  }

  private getLastNode(): HTMLElement | null {
    return getDom(this.view.all.last());
  }

  getPosition(event: DovaEvent, node: HTMLElement): string | null {
    const { right, width, bottom, height } = node.getBoundingClientRect();
    const below = bottom + window.scrollY - event.getY();
    const isBefore = this.hasCards()
      ? below >= 0 && right + window.scrollX - event.getX() >= width / 2
      : below >= height / 2;
    return isBefore ? 'before' : 'after';
  }

  /** Whether the record so many places further on is one of the given ones. */
  containsRecordAtOffset(records: Model[], record: Model, offset: number): boolean {
    const { dataSource } = this.view;
    const other = dataSource.getAt(dataSource.indexOf(record) + offset);
    return !!other && records.includes(other);
  }

  getIndicator(): Component {
    this.indicator ??= new Component({
      ariaRole: 'presentation',
      html: this.indicatorHtml,
      cls: this.indicatorCls,
      floating: true,
      alignOnScroll: false,
      shadow: false,
      activatable: false,
      ownerCt: this.view,
    } as object);
    return this.indicator;
  }

  /** Finds out about the place at an item, and shows it. */
  positionIndicator(node: HTMLElement, data: ViewDragData, event: DovaEvent): void {
    const { records } = data;
    const record = this.view.getRecord(node);
    const position = this.getPosition(event, node);
    const isMove =
      records.length > 0 &&
      !!record &&
      !record.isNonData &&
      !records.includes(record) &&
      !this.containsRecordAtOffset(records, record, position === 'before' ? -1 : 1);
    if (!isMove) {
      this.invalidateDrop();
      return;
    }
    const box = node.getBoundingClientRect();
    const isBefore = position === 'before';
    this.valid = true;
    this.overRecord = record;
    this.currentPosition = position;
    if (this.hasCards()) {
      this.showIndicator(isBefore ? box.left : box.right, box);
    } else {
      this.showIndicator(isBefore ? box.top : box.bottom);
    }
  }

  /**
   * Shows the line at a height of the window or, upright beside a card, at a place from its left. What lies outside the
   * view is shown at its edge.
   */
  protected showIndicator(at: number, card?: DOMRect): void {
    const indicator = this.getIndicator();
    const { left, right, top, bottom } = this.view.el.dom.getBoundingClientRect();
    const clamp = (value: number, low: number, high: number) => Math.max(Math.min(value, high), low);
    const x = card ? clamp(at, left + 1, right - 1) - 1 : left;
    const y = card ? clamp(card.top, top, bottom) : clamp(at, top, bottom) - 1;
    const width = card ? 2 : this.view.el.getWidth();
    const height = card ? clamp(card.bottom, top, bottom) - y : null;
    if (!indicator.isVisible() || indicator.width !== width || (indicator.height ?? null) !== height) {
      indicator.toggleCls('w-drop-indicator-upright', !!card);
      indicator.setSize(width, height);
      indicator.show();
    }
    indicator.setPagePosition(x + window.scrollX, y + window.scrollY);
  }

  invalidateDrop(): void {
    if (this.valid) {
      this.valid = false;
      this.indicator?.hide();
    }
  }

  // ---- What the source tells

  override onNodeOver(
    node: HTMLElement,
    _source: DragSource,
    event: DovaEvent,
    data: ViewDragData,
  ): string | undefined {
    if (!data.records.includes(this.view.getRecord(node))) {
      this.positionIndicator(node, data, event);
    }
    return this.getAnswer();
  }

  override onContainerOver(_source: DragSource, event: DovaEvent, data: ViewDragData): string | undefined {
    const last = this.getLastNode();
    if (last) {
      this.positionIndicator(last, data, event);
    } else if (data.records.length) {
      this.overRecord = null;
      this.currentPosition = null;
      this.valid = true;
      this.showIndicator(this.view.el.dom.getBoundingClientRect().top + 1);
    }
    return this.getAnswer();
  }

  private getAnswer(): string {
    return this.valid ? this.dropAllowed : this.dropNotAllowed;
  }

  override onContainerDrop(source: DragSource, event: DovaEvent, data: ViewDragData): unknown {
    return this.onNodeDrop(null, source, event, data);
  }

  /** Asks the view's listeners, and carries the drop out if they let it. */
  override onNodeDrop(
    node: HTMLElement | null,
    source: DragSource,
    _event: DovaEvent,
    data: ViewDragData,
  ): unknown {
    if (!this.valid) {
      return false;
    }
    const { overRecord, currentPosition } = this;
    const { records } = data;
    let isDecided = false;
    let isDone = false;
    const tell = () => {
      if (!this.destroyed) {
        this.fireViewEvent('drop', node, data, overRecord, currentPosition);
      }
    };
    const handlers: DropHandlers = {
      wait: false,
      processDrop: () => {
        // Listeners may have put others in their place.
        if (handlers.wait && data.records === records) {
          (source as DragSource & Partial<Pick<ViewDragZone, 'renewRecords'>>).renewRecords?.(data, true);
        }
        if (!isDecided && !data.view.destroyed && data.records?.length !== 0 && this.canDropAt(overRecord)) {
          isDecided = true;
          this.invalidateDrop();
          const arrival = this.handleNodeDrop?.(data, overRecord, currentPosition);
          isDone = true;
          if (arrival instanceof Promise) {
            arrival.then(tell);
          } else {
            tell();
          }
        }
      },
      cancelDrop: () => {
        isDecided = true;
        this.invalidateDrop();
      },
    };
    const result = this.fireViewEvent('beforedrop', node, data, overRecord, currentPosition, handlers);
    if (handlers.wait) {
      return isDone || undefined;
    }
    if (result !== false) {
      handlers.processDrop();
    }
    return isDone;
  }

  /** Whether there is still a view to drop into, and the record that the place is told by. */
  private canDropAt(record: Model | null): boolean {
    const { view } = this;
    if (this.destroyed || view.destroyed) {
      return false;
    }
    const { dataSource } = view;
    const store = view.store as Store & Pick<Partial<TreeStore>, 'getNodeById'>;
    return !record || dataSource.indexOf(record) >= 0 || store.getNodeById?.(record.getId()) === record;
  }

  override notifyOut(source: DragSource, event: DovaEvent | undefined, data: ViewDragData): void {
    super.notifyOut(source, event, data);
    this.overRecord = null;
    this.currentPosition = null;
    this.valid = false;
    this.indicator?.hide();
  }

  override destroy(): void {
    this.indicator?.destroy();
    this.indicator = null as never;
    super.destroy();
  }
}

/** Whether an element stands beside the one before it, and not below. */
function isBeside(before: HTMLElement | undefined, element: HTMLElement | undefined): boolean {
  const { top = 0, height = 0 } = before?.getBoundingClientRect() ?? {};
  return !!element && element.getBoundingClientRect().top < top + height / 2;
}

declare module './AbstractView' {
  interface AbstractViewEvents<V = AbstractView> {
    /** Records are to be dropped: false, or the handlers, can keep them away. */
    beforedrop: [
      node: HTMLElement | null,
      data: ViewDragData,
      record: Model | null,
      position: string | null,
      handlers: DropHandlers,
    ];
    drop: [node: HTMLElement | null, data: ViewDragData, record: Model | null, position: string | null];
  }
}
