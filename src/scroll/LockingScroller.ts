import { define } from '../core/class/define';
import type { Animated } from '../fx/Animate';
import type { LockingPanel } from '../grid/locking/Lockable';
import { Scroller } from './Scroller';

/** The scroller of one half, which scrolls sideways alone. */
interface HalfScroller extends Scroller {
  setLockingScroller(scroller: LockingScroller): void;
}

interface LockingPosition {
  x: number;
  y: number;
  lockedX: number;
}

/**
 * Scrolls both halves of a locked panel up and down together. Sideways each half has a position of its own: `x` is
 * that of the normal one, `lockedX` that of the locked one.
 */
export class LockingScroller extends Scroller {
  static {
    define(this, 'Dova.scroll.LockingScroller', {
      alias: 'scroller.locking',
      config: { lockedScroller: null, normalScroller: null },
    });
  }

  declare position: LockingPosition;
  declare getLockedScroller: () => HalfScroller | null;
  declare setLockedScroller: (scroller: HalfScroller | null) => void;
  declare getNormalScroller: () => HalfScroller | null;
  declare setNormalScroller: (scroller: HalfScroller | null) => void;

  updateLockedScroller(scroller: HalfScroller | null, former?: HalfScroller | null): void {
    this.follow(scroller, former, this.onLockedScroll);
  }

  updateNormalScroller(scroller: HalfScroller | null, former?: HalfScroller | null): void {
    this.follow(scroller, former, this.onNormalScroll);
  }

  private follow(
    scroller: HalfScroller | null,
    former: HalfScroller | null | undefined,
    onScroll: (scroller: Scroller, x: number, y: number) => void,
  ): void {
    if (former && !former.destroyed) {
      this.mun(former, 'scroll', onScroll, this);
    }
    if (scroller) {
      this.mon(scroller, 'scroll', onScroll, this);
      scroller.setLockingScroller(this);
    }
  }

  onLockedScroll(_scroller: Scroller, x: number, _y: number): void {
    this.position.lockedX = x;
  }

  onNormalScroll(_scroller: Scroller, x: number, _y: number): void {
    this.position.x = x;
  }

  override getPosition(): LockingPosition {
    const position = super.getPosition() as LockingPosition;
    position.x = this.getNormalScroller()?.getPosition().x ?? 0;
    position.lockedX = this.getLockedScroller()?.getPosition().x ?? 0;
    return position;
  }

  /** How far both halves are scrolled down. */
  getTop(): number {
    return super.getPosition().y;
  }

  override scrollTo(x: any, y?: any, animate?: Animated): this {
    if (x?.lockedX) {
      this.getLockedScroller()?.scrollTo(x.lockedX, null, y);
    }
    return super.scrollTo(x, y, animate);
  }

  override doScrollTo(
    x: number | null | undefined,
    y: number | null | undefined,
    animate?: Animated,
    isPartner?: boolean,
  ): void {
    if (x != null) {
      this.getNormalScroller()?.doScrollTo(x, null, animate, isPartner);
    }
    if (y != null) {
      super.doScrollTo(null, y, animate, isPartner);
    }
  }

  /** The halves are as high as what there is to scroll. */
  override updateSpacerXY(position: { x: number; y: number } | null): void {
    if (position) {
      (this.getComponent() as LockingPanel | null)?.stretchViews?.(position.y + 1);
    }
    super.updateSpacerXY(position);
  }
}
