import { Plugin } from '../../component/Plugin';
import { define } from '../../core/class/define';
import type { ListenerHandle } from '../../core/Observable';
import type { Model } from '../../data/model/Model';
import type { Column } from '../column/Column';
import type { TablePanel } from '../panel/TablePanel';
import { continueSeries, type Extension } from './extension';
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
      const changes = added.map((record, index) =>
        this.getChanges(
          record,
          last ? (at) => continueSeries(before[at], last[at], index + 1) : (at) => before[at],
        ),
      );
      grid.getStore().batch(() => {
        added.forEach((record, index) => {
          record.set(changes[index] as object);
        });
      });
    }
    return undefined;
  }

  /** The values to set by their fields. A record keeps its id: two with the same one would be one. */
  private getChanges(record: Model, valueAt: (index: number) => unknown): Record<string, unknown> {
    const changes: Record<string, unknown> = {};
    this.columns?.forEach(({ dataIndex }, index) => {
      const value = dataIndex && dataIndex !== record.idProperty ? valueAt(index) : undefined;
      if (value !== undefined) {
        changes[dataIndex as string] = value;
      }
    });
    return changes;
  }

  override destroy(): void {
    this.gridListeners?.destroy();
    super.destroy();
  }
}
