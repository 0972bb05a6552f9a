/*
 * Answers a drag source with a CSS class while it is over an element, and with a result when it
 * drops. The base target gives the same class wherever the pointer is and returns false for a
 * drop, so accepting one is left to overrides. The zone built on it looks up a node from each
 * event and passes the call to a node hook or, with no node there, to a container hook. It
 * remembers the last node between calls, so that leaving a node is reported before the next one is
 * entered.
 */
import { define } from '../core/class/define';
import type { DovaElement } from '../dom/DovaElement';
import { get } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { DDTarget } from './DDTarget';
import type { DragDropOptions } from './DragDrop';
import type { DragData, DragSource } from './DragSource';
import { Registry } from './Registry';
import { ScrollManager } from './ScrollManager';

export interface DropTargetOptions extends DragDropOptions {
  ddGroup: string;
  /** The same by its other name. */
  group: string;
  /** Class of the element while a source is over it. */
  overClass: string;
  /** Scrolls the element while something is dragged near its edges. */
  containerScroll: boolean;
  dropAllowed: string;
  dropNotAllowed: string;
}

/**
 * Merges with the class below, so the options count as its members without fields being emitted
 * for them.
 */
export interface DropTarget extends Omit<DropTargetOptions, keyof DragDropOptions> {}

/** Answers what is dragged over it: by a class whether it would be accepted, and in the end whether it was. */
export class DropTarget extends DDTarget {
  static {
    define(this, 'Dova.dd.DropTarget', {
      isNotifyTarget: true,
      containerScroll: false,
      dropAllowed: 'w-dd-drop-ok',
      dropNotAllowed: 'w-dd-drop-nodrop',
    });
  }

  declare el: DovaElement;
  declare readonly isNotifyTarget: true;

  constructor(element?: any, config?: Partial<DropTargetOptions> & Record<string, any>);
  constructor(...args: any[]) {
    super(...args);
  }

  override construct(element: any, config?: any): void {
    // Has to come first: the scroll check and the group below read from the instance, where config
    // and defaults meet.
    Object.assign(this, config);
    this.el = get(element);
    // The scroll manager counts registrations per element, so this one needs its single
    // counterpart in destroy; containerScroll must not change in between.
    if (this.containerScroll) {
      ScrollManager.register(this.el);
    }
    // An empty ddGroup is still used; only null or undefined falls back to group.
    super.construct(element, this.ddGroup ?? this.group, config);
  }

  notifyEnter(_source: DragSource, _event: DovaEvent, _data: DragData): string | undefined {
    if (this.overClass) {
      this.el.addCls(this.overClass);
    }
    return this.dropAllowed;
  }

  notifyOver(_source: DragSource, _event: DovaEvent, _data: DragData): string | undefined {
    return this.dropAllowed;
  }

  /** Without an event when the drag was called off. */
  notifyOut(_source: DragSource, _event: DovaEvent | undefined, _data: DragData): void {
    if (this.overClass) {
      this.el.removeCls(this.overClass);
    }
  }

  notifyDrop(_source: DragSource, _event: DovaEvent, _data: DragData): unknown {
    if (this.overClass) {
      this.el.removeCls(this.overClass);
    }
    return false;
  }

  override destroy(): void {
    const { el, containerScroll } = this;
    if (containerScroll) {
      ScrollManager.unregister(el);
    }
    super.destroy();
  }
}

/** Takes drops on the parts of its element, called nodes, and beside them. */
export class DropZone extends DropTarget {
  static {
    define(this, 'Dova.dd.DropZone', {});
  }

  /** The node that was entered last. */
  declare private lastOverNode?: Element | null;

  /** The node below the pointer. */
  getTargetFromEvent(event: DovaEvent): any {
    // A ddel in the registered data replaces the registered element itself. Without a registered
    // ancestor the result is undefined.
    return Registry.getFromEvent(event)?.ddel;
  }

  onNodeOver(_node: any, _source: DragSource, _event: DovaEvent, _data: DragData): string | undefined {
    return this.dropAllowed;
  }

  onNodeOut(_node: any, _source: DragSource, _event: DovaEvent | undefined, _data: DragData): void {}

  onNodeDrop(_node: any, _source: DragSource, _event: DovaEvent, _data: DragData): unknown {
    return false;
  }

  onContainerOver(_source: DragSource, _event: DovaEvent, _data: DragData): string | undefined {
    return this.dropNotAllowed;
  }

  onContainerDrop(_source: DragSource, _event: DovaEvent, _data: DragData): unknown {
    return false;
  }

  override notifyEnter(source: DragSource, event: DovaEvent, data: DragData): string | undefined {
    // Called for the over class alone; the status comes from notifyOver, which also records the
    // first node.
    super.notifyEnter(source, event, data);
    return this.notifyOver(source, event, data);
  }

  override notifyOver(source: DragSource, event: DovaEvent, data: DragData): string | undefined {
    // Turns undefined into null, the value leaveNode leaves behind, so staying beside the nodes
    // counts as no change.
    const node = this.getTargetFromEvent(event) ?? null;
    if (node !== this.lastOverNode) {
      // Must run before the assignment, as it reads the old node from the field. Going from A to B
      // gives onNodeOut(A), then onNodeOver(B); staying on A gives only onNodeOver(A).
      this.leaveNode(source, event, data);
      this.lastOverNode = node;
    }
    return node ? this.onNodeOver(node, source, event, data) : this.onContainerOver(source, event, data);
  }

  override notifyOut(source: DragSource, event: DovaEvent | undefined, data: DragData): void {
    super.notifyOut(source, event, data);
    this.leaveNode(source, event, data);
  }

  override notifyDrop(source: DragSource, event: DovaEvent, data: DragData): unknown {
    super.notifyDrop(source, event, data);
    const node = this.getTargetFromEvent(event);
    return node ? this.onNodeDrop(node, source, event, data) : this.onContainerDrop(source, event, data);
  }

  private leaveNode(source: DragSource, event: DovaEvent | undefined, data: DragData): void {
    const { lastOverNode } = this;
    if (lastOverNode) {
      // Cleared before the hook runs, so a nested call cannot report the same node twice.
      this.lastOverNode = null;
      this.onNodeOut(lastOverNode, source, event, data);
    }
  }
}
