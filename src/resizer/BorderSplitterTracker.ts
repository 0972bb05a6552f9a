import { define } from '../core/class/define';
import type { Region } from '../dom/Region';
import type { DovaEvent } from '../event/DovaEvent';
import type { Side } from '../layout/component/dockAxes';
import { limitOf, type Splitter } from './Splitter';
import { SplitterTracker } from './SplitterTracker';

interface DragInfo {
  /** The most that the region may shrink, as a negative number, and the most that it may grow. */
  minRange: number;
  maxRange: number;
  /** The region's size at the press. */
  targetSize: number;
}

type Adjust = (box: Region, range: DragInfo, splitter: Splitter) => void;

/** The room of a splitter from its region's box, by the side that the region lies on. */
const constraintAdjusters: Record<Side, Adjust> = {
  left(box, { minRange, maxRange }, splitter) {
    const { right } = box;
    box.left = right + minRange;
    box.right = right + maxRange + splitter.getWidth();
  },
  top(box, { minRange, maxRange }, splitter) {
    const { bottom } = box;
    box.top = bottom + minRange;
    box.bottom = bottom + maxRange + splitter.getHeight();
  },
  bottom(box, { minRange, maxRange }, splitter) {
    const { top } = box;
    box.bottom = top - minRange;
    box.top = top - maxRange - splitter.getHeight();
  },
  right(box, { minRange, maxRange }, splitter) {
    const { left } = box;
    box.right = left - minRange;
    box.left = left - maxRange - splitter.getWidth();
  },
};

/** Drags the splitter of one region; the layout gives its neighbours what is left. */
export class BorderSplitterTracker extends SplitterTracker {
  static {
    define(this, 'Dova.resizer.BorderSplitterTracker', {
      constraintAdjusters,
      splitAdjusters: {
        horizontal: { index: 0, name: 'width' },
        vertical: { index: 1, name: 'height' },
      },
    });
  }

  declare dragInfo: DragInfo;
  declare readonly splitAdjusters: Record<
    'horizontal' | 'vertical',
    { index: 0 | 1; name: 'width' | 'height' }
  >;

  override getPrevCmp(): any {
    return null;
  }

  override getNextCmp(): any {
    return null;
  }

  protected override hasNeighbors(): boolean {
    return true;
  }

  getCollapseDirection(): Side {
    return this.splitter.getCollapseDirection();
  }

  override onBeforeStart(): unknown {
    const { collapseTarget, neighbors } = this.splitter as any;
    const isBlocked = ({ collapsed, isHorz }: any) => collapsed && isHorz === collapseTarget.isHorz;
    if (collapseTarget.collapsed || neighbors.some(isBlocked)) {
      return false;
    }
    this.constrainTo = this.calculateConstrainRegion();
    return !!this.constrainTo;
  }

  override calculateConstrainRegion(): Region | false {
    const { splitter } = this;
    const { collapseTarget, neighbors, defaultSplitMin, vertical } = splitter as any;
    const [min, max, getSize] = vertical
      ? ['minWidth', 'maxWidth', 'getWidth']
      : ['minHeight', 'maxHeight', 'getHeight'];
    const targetSize: number = collapseTarget.el[getSize]();
    const least = (component: any, size: number) =>
      limitOf(component, min) ?? Math.min(size, defaultSplitMin);
    let minRange = least(collapseTarget, targetSize) - targetSize;
    let maxRange = (limitOf(collapseTarget, max) ?? 1e9 + targetSize) - targetSize;
    for (const neighbor of neighbors) {
      const size = neighbor.el[getSize]();
      const limit = limitOf(neighbor, max);
      if (limit !== undefined) {
        minRange = Math.max(minRange, size - limit);
      }
      maxRange = Math.min(maxRange, size - least(neighbor, size));
    }
    if (maxRange - minRange < 2) {
      return false;
    }
    this.dragInfo = { minRange, maxRange, targetSize };
    const region = collapseTarget.el.getRegion().copy();
    constraintAdjusters[this.getCollapseDirection()](region, this.dragInfo, splitter);
    return region;
  }

  override performResize(_event: DovaEvent, offset: [number, number]): void {
    const { splitter, dragInfo } = this;
    const { collapseTarget, vertical } = splitter as any;
    const { index, name } = this.splitAdjusters[vertical ? 'horizontal' : 'vertical'];
    const direction = this.getCollapseDirection();
    const growth = offset[index as 0 | 1] * (direction === 'right' || direction === 'bottom' ? -1 : 1);
    const change = Math.max(dragInfo.minRange, Math.min(growth, dragInfo.maxRange));
    if (change) {
      const owner = splitter.ownerCt;
      owner.suspendLayouts();
      try {
        if (collapseTarget.flex) {
          // Said aloud, so that the next visit of the page knows it, too.
          collapseTarget.flex = null;
        }
        collapseTarget.setSize({ [name]: dragInfo.targetSize + change });
      } finally {
        owner.resumeLayouts(true);
      }
    }
  }
}
