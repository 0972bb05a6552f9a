import { define } from '../core/class/define';
import type { DovaEvent } from '../event/DovaEvent';
import { Splitter, type SplitterOptions } from './Splitter';
import { SplitterTracker } from './SplitterTracker';

/** Moves width from one column to the next. */
export class ColumnSplitterTracker extends SplitterTracker {
  static {
    define(this, 'Dova.layout.container.ColumnSplitterTracker', {});
  }

  override onStart(): void {
    this.splitter.el.setStyle({ top: '0', left: '0' });
    super.onStart();
  }

  override endDrag(event: DovaEvent): void {
    super.endDrag(event);
    if (!this.splitter.destroyed) {
      this.splitter.el.setStyle('left', '0');
    }
  }

  override performResize(_event: DovaEvent, [x]: [number, number]): void {
    const [previous, next] = [this.getPrevCmp(), this.getNextCmp()];
    previous.width = this.prevBox.width + x;
    next.width = this.nextBox.width - x;
    const share = ((previous.columnWidth ?? 1) + (next.columnWidth ?? 1)) / (previous.width + next.width);
    previous.columnWidth = previous.width * share;
    next.columnWidth = next.width * share;
    this.splitter.ownerCt.updateLayout();
  }
}

/** The bar between two columns of a dashboard. */
export class ColumnSplitter extends Splitter {
  static {
    define(this, 'Dova.layout.container.ColumnSplitter', {
      wtype: 'columnsplitter',
      synthetic: true,
      cls: 'w-splitter-vertical',
      orientation: 'vertical',
      collapseDirection: 'left',
      trackerClass: 'Dova.layout.container.ColumnSplitterTracker',
      width: 7,
      height: 1,
    });
  }

  declare trackerClass: string;

  override getTrackerConfig(): Record<string, any> {
    return { ...super.getTrackerConfig(), wclass: this.trackerClass };
  }
}

declare module '../component/widgets' {
  interface Widgets {
    columnsplitter: { type: ColumnSplitter; options: SplitterOptions };
  }
}
