import { define } from '../../core/class/define';
import type { Operation } from '../operation/Operation';
import { ResultSet } from '../reader/ResultSet';
import { Client } from './Client';
import { selectRows } from './selectRows';

/** What filters or sorters do, in parts that are the same when that is. Functions can't be put in words. */
const describe = (items: readonly any[] = []): unknown[] =>
  items.flatMap((item) => [
    JSON.stringify(item.getState?.() ?? item),
    item.filterFn,
    item.sorterFn,
    item.convert,
    item.transform,
  ]);

/** Reads data that the page has already. */
export class Memory extends Client {
  static {
    define(this, 'Dova.data.proxy.Memory', {
      alias: 'proxy.memory',
      alternateClassName: 'Dova.data.MemoryProxy',
      config: { data: null, enablePaging: false },
    });
  }

  declare getData: () => any;
  declare setData: (data: any) => this;
  /** Whether a read answers only the rows from `start` on, `limit` of them. */
  declare getEnablePaging: () => boolean;
  declare setEnablePaging: (paging: boolean) => this;
  /** The rows as they were asked for last: pages of the same list follow each other. */
  declare private selection?: { data: any; key: readonly unknown[]; rows: readonly any[] };

  override read(operation: Operation): Operation {
    const { start = 0, limit } = operation;
    const reader = this.getReader();
    const data = this.getData();
    if (!this.getEnablePaging() || !limit) {
      const result = reader.readRecords(data ?? []);
      const { records, success, message } = result;
      const found = selectRows(records, operation, (rows) => rows as any[]);
      // As many as there are, unless the data says that the server has more.
      const total = found.length === records.length ? result.total : found.length;
      operation.finish(new ResultSet({ records: found as any[], success, message, total }));
      return operation;
    }
    const rows = this.selectRows(data, operation);
    const records = reader.extractData(rows.slice(start, start + limit));
    operation.finish(new ResultSet({ records, total: rows.length }));
    return operation;
  }

  private selectRows(data: any, operation: Operation): readonly any[] {
    const reader = this.getReader();
    const grouper = operation.getGrouper();
    const key = [
      ...describe(operation.getFilters()),
      'sorted by',
      ...describe(operation.getSorters()),
      'grouped by',
      ...describe(grouper ? [grouper] : []),
    ];
    const { selection } = this;
    const isSame =
      selection?.data === data &&
      selection?.key.length === key.length &&
      key.every((part, index) => part === selection?.key[index]);
    if (!isSame) {
      const root = reader.getRoot(data);
      const rows = root ? reader.getRows(root) : [];
      const selected = selectRows(rows, operation, (list) => reader.extractData(list));
      this.selection = { data, key, rows: selected };
    }
    return this.selection?.rows ?? [];
  }

  /** Changes are the records' own: there is nothing else to change. */
  private acknowledge(operation: Operation): Operation {
    operation.finish(new ResultSet({ records: [] }));
    return operation;
  }

  override create(operation: Operation): Operation {
    return this.acknowledge(operation);
  }

  override update(operation: Operation): Operation {
    return this.acknowledge(operation);
  }

  override erase(operation: Operation): Operation {
    return this.acknowledge(operation);
  }

  override clear(): void {
    this.setData(null);
  }
}
