import { ViewModel } from '../../core/app/ViewModel';
import { isDevelopment } from '../../core/development';
import { destroy } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import { RowContext } from '../RowContext';
import type { TableView } from '../view/TableView';
import { checkFields } from './fieldCheck';
import type { TablePanel } from './TablePanel';

interface State {
  /** Rows with widgets by the `internalId` of their records, and those that wait for others. */
  liveRowContexts: Record<string, RowContext>;
  freeRowContexts: RowContext[];
  rowsViewModel?: ViewModel | null;
}

export type RowContexts = typeof rowContexts & State;

/** Widgets in rows. They belong to the outermost panel, whichever half shows them, and wander from row to row. */
export const rowContexts = {
  /** The widget of a key for a record's row. */
  createManagedWidget(this: TablePanel, key: string, config: any, record: Model): any {
    const owner = this.ownerGrid;
    const { liveRowContexts } = owner;
    let context = liveRowContexts[record.internalId];
    if (!context) {
      context = owner.freeRowContexts.shift() ?? new RowContext({ ownerGrid: owner });
      context.setRecord(record, owner.store?.indexOf(record) ?? -1);
      liveRowContexts[record.internalId] = context;
    }
    return context.getWidget(key, config);
  },

  /** What the view models of all rows have in common: they tell of their changes together. */
  getRowsViewModel(this: TablePanel): ViewModel {
    this.rowsViewModel ??= new ViewModel();
    return this.rowsViewModel;
  },

  getManagedWidgets(this: TablePanel, key: string): any[] {
    return Object.values(this.ownerGrid.liveRowContexts).flatMap(({ widgets }) => widgets.get(key) ?? []);
  },

  destroyManagedWidgets(this: TablePanel, key: string): void {
    const { liveRowContexts, freeRowContexts } = this.ownerGrid;
    for (const context of [...Object.values(liveRowContexts), ...freeRowContexts]) {
      context.destroyWidget(key);
    }
  },

  hasRowContexts(this: TablePanel): boolean {
    return Object.keys(this.liveRowContexts).length > 0;
  },

  // ---- Rows that a view has drawn, or is about to remove

  onViewRefresh(this: TablePanel, view: TableView, records: Model[]): void {
    if (isDevelopment) {
      checkFields(view.getGridColumns(), records[0]);
    }
    this.onItemAdd(records, view.all.startIndex);
  },

  /** Widgets go back to the records that they were with: somebody may be typing there. */
  reclaimRowContexts(this: TablePanel, records: readonly Model[]): void {
    const { liveRowContexts, freeRowContexts } = this;
    const former = new Map(freeRowContexts.map((context) => [context.formerId, context]));
    for (const { id, internalId } of records) {
      const context = former.get(id);
      if (context && !liveRowContexts[internalId]) {
        liveRowContexts[internalId] = context;
        former.delete(id);
      }
    }
    const live = new Set(Object.values(liveRowContexts));
    this.freeRowContexts = freeRowContexts.filter((context) => !live.has(context));
  },

  onItemAdd(this: TablePanel, records: readonly Model[], index: number): void {
    const { liveRowContexts } = this;
    if (this.freeRowContexts.length) {
      this.reclaimRowContexts(records);
    }
    if (this.hasRowContexts()) {
      records.forEach((record, position) => {
        const context = liveRowContexts[record.internalId];
        if (context && context.recordIndex !== index + position) {
          context.setRecord(record, index + position);
        }
      });
    }
  },

  onItemRemove(
    this: TablePanel,
    _records: readonly Model[],
    _index: number,
    nodes: readonly HTMLElement[],
    view: TableView,
  ): void {
    const { liveRowContexts, freeRowContexts } = this;
    for (const node of nodes) {
      const id = node.getAttribute('data-recordId') as string;
      const context = liveRowContexts[id];
      const record = context?.record;
      // The other half may show the record still.
      if (
        record &&
        !this.getHalves().some((half) => half.view !== view && half.view.getNodeByRecord(record))
      ) {
        delete liveRowContexts[id];
        context.formerId = record.id;
        context.free();
        freeRowContexts.push(context);
      }
    }
  },

  destroyRowContexts(this: TablePanel): void {
    destroy(Object.values(this.liveRowContexts), this.freeRowContexts);
    this.liveRowContexts = {};
    this.freeRowContexts = [];
    this.rowsViewModel = destroy(this.rowsViewModel);
  },
};
