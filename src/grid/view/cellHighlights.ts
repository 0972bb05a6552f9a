import { DelayedTask } from '../../core/DelayedTask';
import { markNode } from '../../dom/nodeClasses';
import type { TableView } from './TableView';

interface ChangedCell {
  cell: HTMLElement;
  cls: string;
  expires: number;
}

export type CellHighlights = typeof cellHighlights;

/** Milliseconds for which a changed cell stands out, at least. */
const duration = 1000;

/** The cells of all views that stand out, the oldest first. */
let changedCells: ChangedCell[] = [];
let clearTask: DelayedTask | undefined;

/** Lets cells stand out for a moment after they have changed. */
export const cellHighlights = {
  highlightCell(this: TableView, cell: HTMLElement): void {
    const { highlightClass: cls, unhighlightDelay = duration } = this;
    markNode(cell, cls, true);
    changedCells.push({ cell, cls, expires: Date.now() + duration });
    clearTask ??= new DelayedTask();
    if (clearTask.id === null) {
      clearTask.delay(unhighlightDelay, this.clearChangedCells, { unhighlightDelay });
    }
  },

  /** Ends what has lasted long enough, for the cells of all views. */
  clearChangedCells(this: { unhighlightDelay: number }): void {
    const now = Date.now();
    const left = changedCells.findIndex(({ expires }) => expires > now);
    const expired = left < 0 ? changedCells : changedCells.slice(0, left);
    changedCells = left < 0 ? [] : changedCells.slice(left);
    for (const { cell, cls } of expired) {
      markNode(cell, cls, false);
    }
    if (changedCells.length) {
      clearTask?.delay(this.unhighlightDelay ?? duration, cellHighlights.clearChangedCells, this);
    }
  },
};
