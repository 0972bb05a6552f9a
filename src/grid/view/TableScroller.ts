import { define } from '../../core/class/define';
import { get } from '../../dom/lookups';
import type { LockingScroller } from '../../scroll/LockingScroller';
import { Scroller } from '../../scroll/Scroller';

/**
 * Scrolls a table view. The halves of a locked panel scroll sideways alone. Up and down their locking scroller moves
 * both, since each is as high as all its rows.
 */
export class TableScroller extends Scroller {
  static {
    define(this, 'Dova.scroll.TableScroller', {
      alias: 'scroller.table',
      config: { lockingScroller: null },
    });
  }

  declare getLockingScroller: () => LockingScroller | null;
  declare setLockingScroller: (scroller: LockingScroller | null) => void;

  updateLockingScroller(): void {
    this.initYStyle();
  }

  override initYStyle(): void {
    if (this.getLockingScroller()) {
      this.getElement()?.setStyle('overflow-y', 'hidden');
    } else {
      super.initYStyle();
    }
  }

  // What goes up and down is the locking scroller's.

  override getPosition(): { x: number; y: number } {
    const position = super.getPosition();
    position.y = this.getLockingScroller()?.getTop() ?? position.y;
    return position;
  }

  override getClientSize(): { x: number; y: number } {
    const { x, y } = super.getClientSize();
    return { x, y: this.getLockingScroller()?.getClientSize().y ?? y };
  }

  override getMaxPosition(): { x: number; y: number } {
    const { x, y } = super.getMaxPosition();
    return { x, y: this.getLockingScroller()?.getMaxPosition().y ?? y };
  }

  override doScrollTo(
    x: number | null | undefined,
    y: number | null | undefined,
    animate?: any,
    isPartner?: boolean,
  ): void {
    const locking = this.getLockingScroller();
    if (locking && y != null) {
      locking.doScrollTo(null, y, animate);
    }
    super.doScrollTo(x, locking ? null : y, animate, isPartner);
  }

  override scrollIntoView(target: any, horizontal?: boolean, animate?: any, highlight?: any): this {
    const locking = this.getLockingScroller();
    if (!locking) {
      return super.scrollIntoView(target, horizontal, animate, highlight);
    }
    const element = get(target);
    const view = this.getElement();
    if (element && view) {
      locking.scrollIntoView(element, false, animate, highlight);
      if (horizontal !== false) {
        const { x, y } = this.getPosition();
        this.doScrollTo(element.getScrollIntoViewXY(view, x, y).x, null, animate);
      }
    }
    return this;
  }

  override doIsInView(target: any, horizontalOnly?: boolean): { x: boolean; y: boolean } {
    const { x, y } = super.doIsInView(target, horizontalOnly);
    const locking = horizontalOnly ? null : this.getLockingScroller();
    return { x, y: locking ? locking.doIsInView(target).y : y };
  }
}
