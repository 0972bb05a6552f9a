import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { join } from '../core/class/join';
import { emptyFn, id as idOf } from '../core/lang';
import type { ListenerHandle } from '../core/Observable';
import { type ElementLike, get, getDom } from '../dom/lookups';
import type { Region } from '../dom/Region';
import type { DovaEvent } from '../event/DovaEvent';
import { DragDropManager } from './DragDropManager';
import { type DragLimits, dragLimits } from './dragLimits';

/** A target's id; with the manager in intersect mode a list of targets. */
export type TargetInfo = string | DragDrop[];

export interface DragDropOptions {
  isTarget: boolean;
  /** False makes the object a target of its own drag. */
  ignoreSelf: boolean;
  /** Drags without looking for targets. */
  moveOnly: boolean;
  /** Pixels around the element that belong to the target: above, right, below, left. */
  padding: readonly number[];
}

export interface DragDrop extends DragDropOptions, DragLimits {
  /** The region of the target, where that isn't the element's. */
  getRegion?(): Region | null;
}

/** The record that all listeners of a press share. */
const pressOf = (event: DovaEvent): DovaEvent => event.parentEvent ?? event;

/** Ties an element to the drag-drop manager, in one group or several: objects of a group see each other. */
export class DragDrop extends Base {
  static {
    join(this, dragLimits);
    define(this, 'Dova.dd.DragDrop', {
      __ygDragDrop: true,
      DDMInstance: DragDropManager,
      isTarget: false,
      ignoreSelf: true,
      moveOnly: false,
      padding: [0, 0, 0, 0],
      constrainX: false,
      constrainY: false,
      deltaX: 0,
      deltaY: 0,
      cursorIsOver: false,
      overlap: null,
      zIndex: -1,
      locked: false,
    });
  }

  declare readonly __ygDragDrop: true;
  declare readonly isDDTarget?: boolean;
  declare DDMInstance: DragDropManager;
  /** Id of the element, and of the object. */
  declare id: string;
  /** Keyed by the names of the groups. */
  declare groups: Record<string, true>;
  /** Id of what moves, where that isn't the element. */
  declare dragElId?: string;
  declare constrainX: boolean;
  declare constrainY: boolean;
  /** Distance of the pointer from the corner of what moves. */
  declare deltaX: number;
  declare deltaY: number;
  declare locked: boolean;

  // What the manager finds out about a target
  declare cursorIsOver: boolean;
  declare overlap: Region | null;
  declare zIndex: number;

  declare private pressListeners?: ListenerHandle[];

  constructor(element?: any, group?: string, config?: object);
  constructor(...args: any[]) {
    super(...args);
  }

  override construct(element?: any, group?: any, config?: any): void {
    if (element) {
      this.init(element, group, config);
    }
  }

  /** Registers the object and listens for presses. */
  init(element: ElementLike, group?: string, config?: object): void {
    this.initTarget(element, group, config);
    // By its id the page may not find it yet.
    this.listenTo(element);
  }

  initTarget(element: ElementLike, group = 'default', config?: object): void {
    this.id = idOf(getDom(element) ?? element);
    this.groups = Object.create(null);
    Object.assign(this, config);
    this.addToGroup(group);
  }

  addToGroup(group: string): void {
    this.groups[group] = true;
    DragDropManager.regDragDrop(this, group);
  }

  /** Takes the presses on an element. */
  listenTo(given: ElementLike): void {
    const element = get(given);
    this.pressListeners ??= [];
    this.pressListeners.push(
      element.on({ mousedown: this.handleMouseDown, scope: this, destroyable: true }),
      this.holdScroll(element),
    );
  }

  /** Lets the manager keep a finger from scrolling: browsers ask only where somebody listened before it went down. */
  holdScroll(element: any): ListenerHandle {
    return element.on({ touchmove: emptyFn, translate: false, delegated: false, destroyable: true });
  }

  // ---- Presses

  /** Starts to follow the pointer, if the press is meant for the object. */
  handleMouseDown(event: DovaEvent): void {
    if (this.acceptsPress(event)) {
      pressOf(event).dragTracked = true;
      this.onMouseDown(event);
      DragDropManager.handleMouseDown(event, this);
    }
  }

  acceptsPress(event: DovaEvent): boolean {
    return (
      !this.isLocked() &&
      !DragDropManager.isLocked() &&
      !(event.button > 0) &&
      !pressOf(event).dragTracked &&
      this.isHandleAt(event.target)
    );
  }

  lock(): void {
    this.locked = true;
  }

  unlock(): void {
    this.locked = false;
  }

  isLocked(): boolean {
    return this.locked;
  }

  getEl(): any {
    return getDom(this.id);
  }

  /** What moves with the pointer. */
  getDragEl(): any {
    return getDom(this.dragElId ?? this.id);
  }

  // ---- Hooks

  onMouseDown(_event: DovaEvent): void {}
  onMouseUp(_event?: DovaEvent): void {}
  b4StartDrag(_x: number, _y: number): void {}
  startDrag(_x: number, _y: number): void {}
  b4Drag(_event: DovaEvent): void {}
  onDrag(_event: DovaEvent): void {}
  onDragEnter(_event: DovaEvent | undefined, _target: TargetInfo): void {}
  b4DragOver(_event: DovaEvent | undefined, _target: TargetInfo): void {}
  onDragOver(_event: DovaEvent | undefined, _target: TargetInfo): void {}
  b4DragDrop(_event: DovaEvent | undefined, _target: TargetInfo): void {}
  onDragDrop(_event: DovaEvent | undefined, _target: TargetInfo): void {}
  b4DragOut(_event: DovaEvent | undefined, _target: TargetInfo): void {}
  onDragOut(_event: DovaEvent | undefined, _target: TargetInfo): void {}
  /** For a drag that ends over no target, and for one that is called off. */
  onInvalidDrop(_event?: DovaEvent): void {}
  b4EndDrag(_event?: DovaEvent): void {}
  endDrag(_event?: DovaEvent): void {}

  // ---- The end

  unreg(): void {
    if (DragDropManager.dragCurrent === this) {
      DragDropManager.cancelDrag();
    }
    for (const listener of this.pressListeners ?? []) {
      listener.destroy();
    }
    this.pressListeners = undefined;
    if (this.groups) {
      DragDropManager._remove(this);
    }
  }

  override destroy(): void {
    this.destroying = true;
    this.unreg();
    super.destroy();
  }

  override toString(): string {
    return `${this.$className} ${this.id}`;
  }
}
