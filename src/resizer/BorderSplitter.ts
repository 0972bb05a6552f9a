import { define } from '../core/class/define';
import type { Panel } from '../panel/Panel';
import { Splitter, type SplitterOptions } from './Splitter';

/** Resizes and collapses one region of a border layout. */
export class BorderSplitter extends Splitter {
  static {
    define(this, 'Dova.resizer.BorderSplitter', { wtype: 'bordersplitter', collapseTarget: null });
  }

  /** The regions that give the room, or take it. */
  declare neighbors: Panel[];

  override getTrackerConfig(): Record<string, any> {
    return { ...super.getTrackerConfig(), wclass: 'Dova.resizer.BorderSplitterTracker' };
  }

  private miniClsOf({ baseCls, collapsedCls }: Panel): string {
    return `${baseCls}-${collapsedCls}-mini`;
  }

  override onTargetCollapse(target: Panel): void {
    super.onTargetCollapse(target);
    if (this.performCollapse !== false && target.collapseMode === 'mini') {
      target.addCls(this.miniClsOf(target));
    }
  }

  override onTargetExpand(target: Panel): void {
    super.onTargetExpand(target);
    if (this.performCollapse !== false && target.collapseMode === 'mini') {
      target.removeCls(this.miniClsOf(target));
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    bordersplitter: { type: BorderSplitter; options: SplitterOptions };
  }
}
