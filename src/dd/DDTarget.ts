/*
 * Registers an element as a drop target without listening for presses, so that no drag starts from
 * it. The methods of DragDrop that serve dragging are replaced by one empty function, which keeps
 * calls to them harmless.
 */
import { define } from '../core/class/define';
import { emptyFn } from '../core/lang';
import type { ElementLike } from '../dom/lookups';
import { DragDrop } from './DragDrop';

/** What only dragged objects need. */
const unused = [
  'getDragEl',
  'isValidHandleChild',
  'startDrag',
  'endDrag',
  'onDrag',
  'onDragDrop',
  'onDragEnter',
  'onDragOut',
  'onDragOver',
  'onInvalidDrop',
  'onMouseDown',
  'onMouseUp',
  'setXConstraint',
  'setYConstraint',
  'resetConstraints',
  'clearConstraints',
  'clearTicks',
  'setInitPosition',
  'setDragElId',
  'setHandleElId',
  'setOuterHandleElId',
  'addInvalidHandleClass',
  'addInvalidHandleId',
  'addInvalidHandleType',
  'removeInvalidHandleClass',
  'removeInvalidHandleId',
  'removeInvalidHandleType',
];

/** An element that others are dropped on, and that is never dragged itself. */
export class DDTarget extends DragDrop {
  static {
    // Because of isTarget the manager keeps this object's entry when an object that is no target
    // registers for the same element and group.
    define(this, 'Dova.dd.DDTarget', {
      isDDTarget: true,
      isTarget: true,
      ...Object.fromEntries(unused.map((name) => [name, emptyFn])),
    });
  }

  declare readonly isDDTarget: true;

  override init(element: ElementLike, group?: string, config?: object): void {
    // The inherited init would go on to call listenTo.
    this.initTarget(element, group, config);
  }

  override toString(): string {
    return `DDTarget ${this.id}`;
  }
}
