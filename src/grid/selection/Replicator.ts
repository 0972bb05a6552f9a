import { Plugin } from '../../component/Plugin';
import { define } from '../../core/class/define';
import type { ListenerHandle } from '../../core/Observable';
import type { Model } from '../../data/model/Model';
import type { Column } from '../column/Column';
import type { TablePanel } from '../panel/TablePanel';
import { continueSeries, type Extension } from './extension';
import { fillCells } from './fillCells';
import { isData, type Selection } from './Selection';

/**
 * Fills the rows that a selection is extended by: with copies of a single row, or by going on with the series of
 * numbers and dates that several rows begin.
 */
export class Replicator extends Plugin {
  static {
    define(this, 'Dova.grid.selection.Replicator', { alias: 'plugin.selectionreplicator' });
  }

  /** The columns of the selection that was extended last. */
  declare columns?: Column[];
  declare private gridListeners?: ListenerHandle | null;

  override init(grid: TablePanel): void {
    this.gridListeners = grid.on({
      beforeselectionextend: this.onBeforeSelectionExtend,
      scope: this,
      destroyable: true,
    });
  }

  onBeforeSelectionExtend(grid: TablePanel, selection: Selection, extension: Extension): unknown {
    const columns: Column[] = [];
    selection.eachColumn((column) => void columns.push(column));
    this.columns = columns;
    return this.replicateSelection(grid, selection, extension);
  }

  /** The values of a record in the selected columns. */
  getColumnValues(record: Model): unknown[] {
    return (this.columns ?? []).map(({ dataIndex }) => (dataIndex ? record.get(dataIndex) : undefined));
  }

  replicateSelection(
    grid: TablePanel,
    selection: Selection,
    { type, rows = 0, start, end }: Extension,
  ): unknown {
    if (type === 'columns' || selection.isColumns || !this.columns?.length) {
      return undefined;
    }
    const isUpwards = rows < 0;
    const known: Model[] = [];
    const added: Model[] = [];
    selection.eachRow((record) => void known.push(record));
    // Sorted rows change places as they are written: all records come first.
    for (let row = start.rowIdx as number; row <= (end.rowIdx as number); row++) {
      const record = start.view.dataSource.getAt(row);
      if (isData(record)) {
        added.push(record);
      }
    }
    if (isUpwards) {
      known.reverse();
      added.reverse();
    }
    const [before, last] = known.slice(-2).map((record) => this.getColumnValues(record));
    if (before) {
      fillCells(grid, added, this.columns, (row, column) =>
        last ? continueSeries(before[column], last[column], row + 1) : before[column],
      );
    }
    return undefined;
  }

  override destroy(): void {
    this.gridListeners?.destroy();
    super.destroy();
  }
}
