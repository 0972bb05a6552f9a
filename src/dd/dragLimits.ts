import { id as idOf } from '../core/lang';
import { type ElementLike, get, getDom } from '../dom/lookups';
import type { DragDrop } from './DragDrop';
import { DragDropManager } from './DragDropManager';

/** How far a drag may go from the place that the element had at first. */
export interface DragLimit {
  before: number;
  after: number;
  /** Pixels between the places that it stops at; 0 for anywhere. */
  tick: number;
}

export interface LimitState {
  xLimit?: DragLimit;
  yLimit?: DragLimit;
  /** The place that the limits are counted from. */
  initPosition?: [x: number, y: number];
  /** How far the last drag has left the element from there. */
  moved?: [x: number, y: number];
  invalidHandles?: { cls: Set<string>; id: Set<string>; type: Set<string> };
}

export type DragLimits = typeof dragLimits & LimitState;

/** The position within a limit that is next to the given one. */
export function limit(value: number, start: number, { before, after, tick }: DragLimit): number {
  const within = Math.max(Math.min(value, start + after), start - before);
  if (!tick) {
    return within;
  }
  const steps = Math.round((within - start) / tick);
  const inLimit = (count: number) => count * tick <= after && count * tick >= -before;
  return start + (inLimit(steps) ? steps : steps - Math.sign(steps)) * tick;
}

const invalidOf = (object: DragDrop) => {
  object.invalidHandles ??= { cls: new Set(), id: new Set(), type: new Set() };
  return object.invalidHandles;
};

/** Where an object can be dragged to, and where it can be gripped. */
export const dragLimits = {
  /** Keeps a drag within so many pixels to the left and right of where the element is now. */
  setXConstraint(this: DragDrop, left: number, right: number, tick = 0): void {
    this.constrainX = true;
    this.xLimit = { before: left, after: right, tick };
    this.setInitPosition();
  },

  setYConstraint(this: DragDrop, up: number, down: number, tick = 0): void {
    this.constrainY = true;
    this.yLimit = { before: up, after: down, tick };
    this.setInitPosition();
  },

  clearConstraints(this: DragDrop): void {
    this.constrainX = false;
    this.constrainY = false;
    this.xLimit = undefined;
    this.yLimit = undefined;
  },

  clearTicks(this: DragDrop): void {
    for (const each of [this.xLimit, this.yLimit]) {
      if (each) {
        each.tick = 0;
      }
    }
  },

  /** Counts limits from the element's place, less a distance that it has been dragged already. */
  setInitPosition(this: DragDrop, movedX = 0, movedY = 0): void {
    const element = get(this.getEl());
    if (element) {
      const [x, y] = element.getXY();
      this.initPosition = [x - movedX, y - movedY];
      this.moved = [movedX, movedY];
    }
  },

  /** The page has another size, and the element perhaps another place in it. */
  resetConstraints(this: DragDrop): void {
    if (this.xLimit || this.yLimit) {
      this.setInitPosition(...(this.moved ?? []));
    }
  },

  /** The place of the dragged element's corner for a place of the pointer. */
  getTargetCoord(this: DragDrop, x: number, y: number): { x: number; y: number } {
    const { xLimit, yLimit, initPosition } = this;
    const [left, top] = [x - this.deltaX, y - this.deltaY];
    const [startX, startY] = initPosition ?? [left, top];
    return {
      x: xLimit ? limit(left, startX, xLimit) : left,
      y: yLimit ? limit(top, startY, yLimit) : top,
    };
  },

  // ---- Handles

  /** Lets another element move in a drag. */
  setDragElId(this: DragDrop, element: ElementLike): void {
    this.dragElId = idOf(element);
  },

  /** Only presses on this element, or on others named so, start a drag. */
  setHandleElId(this: DragDrop, element: ElementLike): void {
    DragDropManager.regHandle(this.id, idOf(element));
  },

  /** The same for an element that lies outside the object's own. */
  setOuterHandleElId(this: DragDrop, element: ElementLike): void {
    this.setHandleElId(element);
    this.listenTo(element);
  },

  addInvalidHandleType(this: DragDrop, tagName: string): void {
    invalidOf(this).type.add(tagName.toUpperCase());
  },

  addInvalidHandleId(this: DragDrop, element: ElementLike): void {
    invalidOf(this).id.add(idOf(element));
  },

  addInvalidHandleClass(this: DragDrop, cls: string): void {
    invalidOf(this).cls.add(cls);
  },

  removeInvalidHandleType(this: DragDrop, tagName: string): void {
    invalidOf(this).type.delete(tagName.toUpperCase());
  },

  removeInvalidHandleId(this: DragDrop, element: ElementLike): void {
    invalidOf(this).id.delete(idOf(element));
  },

  removeInvalidHandleClass(this: DragDrop, cls: string): void {
    invalidOf(this).cls.delete(cls);
  },

  isValidHandleChild(this: DragDrop, given: ElementLike): boolean {
    const { invalidHandles } = this;
    const node = getDom(given);
    return (
      !invalidHandles ||
      !(
        invalidHandles.type.has(node.nodeName.toUpperCase()) ||
        invalidHandles.id.has(node.id) ||
        [...node.classList].some((cls) => invalidHandles.cls.has(cls))
      )
    );
  },

  /** Whether a press there may start a drag: what people type in keeps its presses. */
  isHandleAt(this: DragDrop, target: any): boolean {
    const element = this.getEl();
    for (let each = target; each?.nodeType === 1 && each !== element; each = each.parentNode) {
      if (each.matches('input,textarea,select') || !this.isValidHandleChild(each)) {
        return false;
      }
    }
    return !DragDropManager.handleIds[this.id] || DragDropManager.handleWasClicked(target, this.id);
  },
};
