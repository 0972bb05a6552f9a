/*
 * Keeps an element, or a frame in its place, under the pointer during a drag. The manager calls
 * b4StartDrag, where the grip is measured, then b4Drag for the moves, and b4EndDrag before
 * endDrag. Positions are read and set through getDragEl, so the proxy only has to return its frame
 * there.
 */
import { define } from '../core/class/define';
import { DomHelper } from '../dom/DomHelper';
import { get, getDom } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { DragDrop } from './DragDrop';
import { DragDropManager } from './DragDropManager';

/** Moves its element with the pointer. */
export class DD extends DragDrop {
  static {
    define(this, 'Dova.dd.DD', {});
  }

  override b4StartDrag(x: number, y: number): void {
    this.grip(x, y);
  }

  /** Remembers by which point the element is held. */
  protected grip(x: number, y: number): void {
    const [left, top] = get(this.getDragEl()).getXY();
    // Held at x 110 with the left edge at 100, deltaX is 10.
    this.deltaX = x - left;
    this.deltaY = y - top;
  }

  override b4Drag(event: DovaEvent): void {
    this.moveDragEl(...event.getXY());
  }

  /** Puts what moves where it belongs for a place of the pointer. */
  protected moveDragEl(pointerX: number, pointerY: number): void {
    const { x, y } = this.getTargetCoord(pointerX, pointerY);
    get(this.getDragEl()).setXY([x, y]);
  }

  override b4EndDrag(_event?: DovaEvent): void {
    const { initPosition } = this;
    const element = get(this.getDragEl());
    if (initPosition && element) {
      const [x, y] = element.getXY();
      // From [100, 50] to [130, 40] this gives [30, -10]. For a proxy it measures the frame, which
      // endDrag removes only afterwards.
      this.moved = [x - initPosition[0], y - initPosition[1]];
    }
  }
}

/** Moves a frame of its element's size. The element follows when the drag ends. */
export class DDProxy extends DD {
  static {
    define(this, 'Dova.dd.DDProxy', { frameCls: 'w-dd-frame' });
  }

  declare readonly frameCls: string;
  declare private frame: HTMLElement | null;

  override getDragEl(): any {
    return this.frame ?? super.getDragEl();
  }

  override b4StartDrag(x: number, y: number): void {
    const element = get(this.getEl());
    const { width, height } = element.getSize();
    this.frame = DomHelper.append(document.body, { tag: 'div', cls: this.frameCls }) as HTMLElement;
    get(this.frame).setSize(width, height).setXY(element.getXY());
    // The frame has to be in place by now, since the grip is measured on what getDragEl returns.
    super.b4StartDrag(x, y);
  }

  override endDrag(_event?: DovaEvent): void {
    if (this.frame) {
      DragDropManager.moveToEl(this.getEl(), this.frame);
      this.removeFrame();
    }
  }

  private removeFrame(): void {
    const element = get(getDom(this.frame));
    this.frame = null;
    element?.destroy();
  }

  override destroy(): void {
    // Unregistering cancels a drag that is under way, and its endDrag still needs the frame, so
    // the frame goes last.
    super.destroy();
    this.removeFrame();
  }
}
