import type { Model } from '../../data/model/Model';
import type { CellContext } from '../CellContext';
import type { TableView } from './TableView';

export type CellWalking = typeof cellWalking;

const isShown = (row: HTMLElement | null): boolean => !!row && row.offsetHeight > 0;

/** From a cell or a row to another one. */
export const cellWalking = {
  /**
   * The cell beside another one: "left", "right", "up" or "down". At the end of a row that is one of the next row, of a
   * locked panel one of the other half. Answers false where the rows end, or where the filter doesn't answer true.
   */
  walkCells(
    this: TableView,
    position: CellContext,
    direction: string,
    filter?: (this: any, position: CellContext) => unknown,
    scope?: any,
  ): CellContext | false {
    const to = position.clone();
    const row = position.rowIdx as number;
    const last: number = this.dataSource.getCount() - 1;
    const { lockingPartner } = this;
    const partner = lockingPartner?.grid.isVisible() ? lockingPartner : null;
    const goTo = (index: number, column: (view: TableView) => number, staysInRow: boolean): boolean => {
      const next = partner && staysInRow ? row : index;
      if (next < 0 || next > last) {
        return false;
      }
      to.view = partner ?? this;
      to.setPosition(next, column(to.view));
      return true;
    };
    let isFound = true;
    switch (direction.toLowerCase()) {
      case 'right':
        if (position.isLastColumn()) {
          isFound = goTo(row + 1, () => 0, !!this.isLockedView);
        } else {
          to.navigate(1);
        }
        break;
      case 'left':
        if (position.isFirstColumn()) {
          isFound = goTo(
            row - 1,
            (view) => view.getVisibleColumnManager().getColumns().length - 1,
            !!this.isNormalView,
          );
        } else {
          to.navigate(-1);
        }
        break;
      case 'up':
        isFound = row > 0;
        if (isFound) {
          to.setRow(row - 1);
        }
        break;
      case 'down':
        isFound = row < last;
        if (isFound) {
          to.setRow(row + 1);
        }
        break;
    }
    return isFound && (!filter || filter.call(scope ?? this, to) === true) ? to : false;
  },

  /** The record so many visible rows away, or the last one on the way there that is drawn. */
  walkRecs(this: TableView, record: Model, distance: number): Model {
    const { dataSource } = this;
    const index = this.walk(dataSource.indexOf(record), distance, true);
    return index === undefined ? record : dataSource.getAt(index);
  },

  /** The same for indexes. */
  walkRows(this: TableView, rowIndex: number, distance: number): number {
    return this.walk(rowIndex, distance) ?? rowIndex;
  },

  /** Goes over rows that are drawn and can be seen; nothing when there is none in the direction. */
  walk(this: TableView, start: number, distance: number, skipsPlaceholders?: boolean): number | undefined {
    const { all, dataSource } = this;
    const step = distance < 0 ? -1 : 1;
    let found: number | undefined;
    let left = Math.abs(distance);
    for (let index = start + step; left && index >= all.startIndex && index <= all.endIndex; index += step) {
      const counts = !skipsPlaceholders || !dataSource.getAt(index)?.isCollapsedPlaceholder;
      if (counts && isShown(this.getRow(index))) {
        found = index;
        left--;
      }
    }
    return found;
  },

  /** The first of the drawn rows that isn't hidden, say in a collapsed group. */
  getFirstVisibleRowIndex(this: TableView): number | undefined {
    return this.walk(this.all.startIndex - 1, 1);
  },

  getLastVisibleRowIndex(this: TableView): number | undefined {
    return this.walk(this.all.endIndex + 1, -1);
  },
};
