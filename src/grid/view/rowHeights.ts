import { create } from '../../core/class/define';
import type { RowSynchronizer } from '../locking/RowSynchronizer';
import type { TableView } from './TableView';

export type RowHeights = typeof rowHeights;

/** Gives the rows of both halves of a locked panel the same heights, by one synchronizer for each row. */
export const rowHeights = {
  syncRowHeightBegin(this: TableView): RowSynchronizer[] {
    return this.all.slice().map((item) => {
      const synchronizer = create('Dova.grid.locking.RowSynchronizer', this, item);
      synchronizer.reset();
      return synchronizer;
    });
  },

  syncRowHeightClear(this: TableView, synchronizers: RowSynchronizer[]): void {
    for (const synchronizer of synchronizers.slice(0, this.all.getCount())) {
      synchronizer.reset();
    }
  },

  syncRowHeightMeasure(this: TableView, synchronizers: RowSynchronizer[]): void {
    for (const synchronizer of synchronizers) {
      synchronizer.measure();
    }
  },

  /** Whether all measured rows are as high as those beside them. The panel remembers that for the next ones. */
  areRowsEven(this: TableView, synchronizers: RowSynchronizer[], others: RowSynchronizer[]): boolean {
    const isEven =
      synchronizers.length === others.length &&
      synchronizers.every((synchronizer, index) => synchronizer.isLike(others[index]));
    this.ownerGrid.hasUnevenRows = !isEven;
    return isEven;
  },

  syncRowHeightFinish(this: TableView, synchronizers: RowSynchronizer[], others: RowSynchronizer[]): void {
    synchronizers.forEach((synchronizer, index) => {
      if (others[index]) {
        synchronizer.finish(others[index]);
      }
    });
    this.bufferedRenderer?.syncRowHeightsFinish();
  },
};
