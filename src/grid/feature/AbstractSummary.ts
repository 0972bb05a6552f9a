import { define } from '../../core/class/define';
import type { Group } from '../../core/collection/Group';
import { isDate, isFunction, isNumber } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import { htmlEncode } from '../../core/StringUtil';
import type { Model } from '../../data/model/Model';
import { Reader } from '../../data/reader/Reader';
import type { Store } from '../../data/store/Store';
import type { ReaderConfig } from '../../data/types';
import { selectorOf } from '../../view/items';
import type { Column } from '../column/Column';
import { DateColumn } from '../column/DateColumn';
import { NumberColumn } from '../column/NumberColumn';
import type { TablePanel } from '../panel/TablePanel';
import { type CellValues, makeRowValues, type RowValues, type TableValues } from '../view/cellValues';
import type { ChainStep, ChainTemplate } from '../view/templateChains';
import { Feature, type FeatureOptions } from './Feature';

export interface AbstractSummaryOptions extends FeatureOptions {
  /** Whether the rows with the sums are drawn. */
  showSummaryRow: boolean;
  /** Where an answer of the server holds the sums, which then aren't calculated. */
  remoteRoot: string | null;
}

export interface AbstractSummary extends Omit<AbstractSummaryOptions, keyof FeatureOptions> {}

type SummaryType = Column['summaryType'];

/** The field of a summary record that holds a column's value. */
export const summaryField = (column: Column): string => column.dataIndex || column.getItemId();

const isSummarized = (column: Column): boolean => !!(column.summaryType || column.summaryRenderer);

/** What all sums in grids have in common: one value for each column, in a row of their own. */
export class AbstractSummary extends Feature {
  static {
    define(this, 'Dova.grid.feature.AbstractSummary', {
      alias: 'feature.abstractsummary',
      summaryRowCls: 'w-grid-row-summary',
      showSummaryRow: true,
      remoteRoot: null,
      // The step writes a row in place of a record's, never one beside it.
      summaryRowTpl: { priority: 1000, addsRows: false, leavesRecords: true, fn: writeSummaryRecord },
    });
  }

  declare summaryRowCls: string;
  declare summaryRowSelector: string;
  declare summaryTableCls: string;
  declare summaryRowTpl: ChainStep;
  /** The values by the columns' item ids; those of groups by the group's key first. */
  declare summaryData: Record<string, any>;
  /** What the server has last sent, and the rows with sums in it once they are read. */
  declare readerRawData?: unknown;
  declare summaryRows?: Record<string, any>[] | null;
  /** Set when sums were switched on: those of all groups are due. */
  declare updateSummaryRow?: boolean;
  declare private rawDataListener?: ListenerHandle | null;

  constructor(options?: Partial<AbstractSummaryOptions>) {
    super(options);
  }

  override init(_grid: TablePanel): void {
    const { view } = this;
    view.summaryFeature = this;
    view.addRowTpl(this.summaryRowTpl).summaryFeature = this;
    this.summaryData = Object.create(null);
    this.summaryTableCls ??= view.itemCls;
    this.summaryRowSelector = selectorOf(this.summaryRowCls);
  }

  override destroy(): void {
    this.rawDataListener?.destroy();
    this.rawDataListener = this.readerRawData = this.summaryRows = null;
    super.destroy();
  }

  // ---- Sums that the server has calculated

  bindStore(_grid: TablePanel, store: Store | null | undefined): void {
    this.rawDataListener?.destroy();
    this.rawDataListener = null;
    const reader = this.remoteRoot && store?.getProxy?.()?.getReader?.();
    if (reader) {
      this.rawDataListener = reader.on({ rawdata: this.onReaderRawData, scope: this, destroyable: true });
    }
  }

  onReaderRawData(raw: unknown): void {
    this.summaryRows = null;
    this.readerRawData = raw;
  }

  getRawData(): unknown {
    return this.readerRawData ?? this.view.store.getProxy?.()?.getReader?.()?.rawData;
  }

  /** The server's sums for the whole grid or, by the values of a field, for groups. Nothing before it has answered. */
  getRemoteSummaries(groupField?: string): Record<string, any> | undefined {
    this.summaryRows ??= this.readSummaryRows();
    const { summaryRows } = this;
    if (!summaryRows || !groupField) {
      return summaryRows ? (summaryRows.at(-1) ?? {}) : undefined;
    }
    const byGroup = Object.create(null);
    const model = this.view.store.getModel();
    for (const row of summaryRows) {
      // Groups of dates are known by what the records have made of them.
      const value = new model({ [groupField]: row[groupField] }).get(groupField);
      byGroup[row[groupField]] = byGroup[String(value)] = row;
    }
    return byGroup;
  }

  generateSummaryData(groupField?: string): Record<string, any> | undefined {
    return this.getRemoteSummaries(groupField);
  }

  private readSummaryRows(): Record<string, any>[] | null {
    const raw = this.getRawData();
    if (!raw) {
      return null;
    }
    const former = this.view.store.getProxy().getReader();
    const reader = Reader.create({
      ...former.initialConfig,
      type: former.type,
      model: former.getModel(),
      rootProperty: this.remoteRoot,
    } as ReaderConfig);
    try {
      const root = reader.getRoot(raw);
      return root ? reader.extractData(root, { recordCreator: (data) => data }) : [];
    } finally {
      reader.destroy();
      this.readerRawData = null;
    }
  }

  // ---- Values

  /** One column's value over the records of a store, or of one of its groups. */
  getSummary(store: Store, type: SummaryType, field: string, group?: Group | null): any {
    if (!type) {
      return undefined;
    }
    if (isFunction(type)) {
      return group ? group.aggregate(field, type as any) : store.aggregate?.(type, undefined, false, [field]);
    }
    const source: any = group ?? store;
    switch (type) {
      case 'count':
        return group ? group.count() : store.getCount();
      case 'sum':
      case 'min':
      case 'max':
      case 'average':
        // Stores that hold some pages only can't tell.
        return source[type]?.(field);
      default:
        return '';
    }
  }

  setSummaryData(_record: Model, columnItemId: string, value: unknown, groupKey?: string): void {
    const { summaryData } = this;
    if (groupKey === undefined) {
      summaryData[columnItemId] = value;
    } else {
      summaryData[groupKey] ??= Object.create(null);
      summaryData[groupKey][columnItemId] = value;
    }
  }

  // ---- Rows

  /** Whether a record with sums is one of this feature's. */
  ownsSummary(record: Model): boolean {
    return !!record.isSummary;
  }

  createRenderer(column: Column, record: Model): (value: unknown, cellValues: CellValues) => unknown {
    const { ownerGroup } = record;
    const field = summaryField(column);
    return (_value, cellValues) => {
      const data = (ownerGroup === undefined ? this.summaryData : this.summaryData[ownerGroup]) ?? {};
      // Several columns of one field can have a sum each.
      const value = column.summaryType || this.remoteRoot ? data[column.getItemId()] : record.data[field];
      const { summaryRenderer } = column;
      if (!isFunction(summaryRenderer)) {
        // Sums of numbers are written like the numbers, and so are the first and last dates. How many there are is no such.
        const isLikeCells =
          (column instanceof NumberColumn && isNumber(value)) ||
          (column instanceof DateColumn && isDate(value));
        const text = isLikeCells && column.summaryType !== 'count' ? column.defaultRenderer(value) : value;
        return text == null ? text : htmlEncode(text);
      }
      return summaryRenderer.call(column, value, data, field, cellValues);
    };
  }

  /** Writes the row of a record with sums. */
  outputSummaryRecord(
    record: Model,
    values: { columns?: Column[] | null },
    out: unknown[],
    parent?: TableValues,
  ): void {
    const { view } = this;
    const columns = values.columns ?? view.getGridColumns();
    const { rowValues, cellValues } = view;
    const renderers = columns.map(({ renderer }) => renderer);
    const own: RowValues = Object.assign(makeRowValues(), {
      view,
      record,
      columns,
      recordId: record.internalId,
      rowId: view.getRowId(record),
      rowRole: view.rowAriaRole,
      rowClasses: [this.summaryRowCls],
      rowAttr: { 'data-summaryId': record.internalId },
    });
    view.rowValues = own;
    cellValues.cellRole = view.cellAriaRole;
    try {
      for (const column of columns) {
        column.renderer = isSummarized(column) ? this.createRenderer(column, record) : () => undefined;
      }
      (view.self as any).prototype.rowTpl.applyOut(own, out, parent);
    } finally {
      columns.forEach((column, index) => {
        column.renderer = renderers[index];
      });
      view.rowValues = rowValues;
    }
  }

  /** Shows or hides the sums; without an argument it does the other. */
  toggleSummaryRow(visible: boolean = !this.showSummaryRow, fromPartner?: boolean): void {
    this.showSummaryRow = visible;
    this.updateSummaryRow = visible || this.updateSummaryRow;
    if (!fromPartner) {
      (this.lockingPartner as AbstractSummary | undefined)?.toggleSummaryRow(visible, true);
      this.grid.ownerGrid.getView().refresh();
    }
  }
}

function writeSummaryRecord(
  this: ChainTemplate,
  out: unknown[],
  values: RowValues,
  parent?: TableValues,
): void {
  const feature: AbstractSummary = this.summaryFeature;
  const { record } = values;
  if (record.isSummary && feature.showSummaryRow && feature.ownsSummary(record)) {
    feature.outputSummaryRecord(record, values, out, parent);
  } else {
    this.nextTpl.applyOut(values, out, parent);
  }
}
