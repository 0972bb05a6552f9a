import { define } from '../../core/class/define';
import type { Model } from '../model/Model';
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

/** Reads data that the page has already, and remembers what is saved. The data itself stays as it was given. */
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
  /** Once something has been saved: all records, in place of the data. */
  declare private saved?: Model[];
  /** The rows as they were asked for last: pages of the same list follow each other. */
  declare private selection?: { source: any; key: readonly unknown[]; rows: readonly any[] };

  /** Whether nodes of a tree have been saved. */
  declare private hasSavedNodes?: boolean;

  applyData(data: unknown): unknown {
    this.saved = undefined;
    this.hasSavedNodes = false;
    return data;
  }

  override read(operation: Operation): Operation {
    const { start = 0, limit } = operation;
    // Then a tree's own nodes are all that there is to read.
    operation.keepsNodes = this.hasSavedNodes || !this.getData();
    if (!this.getEnablePaging() || !limit) {
      const result = this.saved
        ? new ResultSet({ records: this.makeRecords(this.saved), total: this.saved.length })
        : this.getReader().readRecords(this.getData() ?? []);
      const { records, success, message } = result;
      const found = selectRows(records, operation, (rows) => rows as any[]);
      // As many as there are, unless the data says that the server has more.
      const total = found.length === records.length ? result.total : found.length;
      operation.finish(new ResultSet({ records: found as any[], success, message, total }));
      return operation;
    }
    const rows = this.selectRows(operation);
    const records = this.makeRecords(rows.slice(start, start + limit));
    operation.finish(new ResultSet({ records, total: rows.length }));
    return operation;
  }

  /** Records that are in the page alone are known by their ids. Subclasses may stand for a server. */
  override takesAsTheyAre(): boolean {
    return this.self === (Memory as unknown);
  }

  private getRows(): readonly any[] {
    const reader = this.getReader();
    const root = this.saved ?? reader.getRoot(this.getData());
    return root ? reader.getRows(root) : [];
  }

  /** Each reader gets records of its own. */
  private makeRecords(rows: readonly any[]): Model[] {
    return this.saved ? rows.map((record) => record.copy(record.id)) : this.getReader().extractData(rows);
  }

  private selectRows(operation: Operation): readonly any[] {
    const grouper = operation.getGrouper();
    const source = this.saved ?? this.getData();
    const key = [
      ...describe(operation.getFilters()),
      'sorted by',
      ...describe(operation.getSorters()),
      'grouped by',
      ...describe(grouper ? [grouper] : []),
    ];
    const { selection } = this;
    const isSame =
      selection?.source === source &&
      selection?.key.length === key.length &&
      key.every((part, index) => part === selection?.key[index]);
    if (!isSame) {
      this.selection = {
        source,
        key,
        rows: selectRows(this.getRows(), operation, (list) => this.makeRecords(list)),
      };
    }
    return this.selection?.rows ?? [];
  }

  /** Changes the records that are kept; answers with the ids that they have now. */
  private save(
    operation: Operation,
    change: (kept: Map<string, Model>, record: Model) => unknown,
  ): Operation {
    const records = operation.getRecords() as Model[];
    let ids: unknown[] = [];
    if (records[0]?.isNode) {
      // They stand below each other, and in no list. The tree itself is what remembers them.
      this.hasSavedNodes = true;
    } else {
      const kept = new Map(this.makeRecords(this.getRows()).map((record) => [String(record.id), record]));
      ids = records.map((record) => change(kept, record));
      this.saved = [...kept.values()];
    }
    operation.finish(
      new ResultSet({ records: ids.map((id, index) => ({ [records[index]?.idProperty as string]: id })) }),
    );
    return operation;
  }

  override create(operation: Operation): Operation {
    return this.save(operation, (kept, record) => {
      const numbers = [...kept.keys()].map(Number).filter(Number.isSafeInteger);
      const id = record.hasLastingId() ? record.id : Math.max(0, ...numbers) + 1;
      kept.set(String(id), record.copy(id));
      return id;
    });
  }

  override update(operation: Operation): Operation {
    return this.save(operation, (kept, record) => {
      const { id } = record;
      if (String(record.getSavedId()) !== String(id)) {
        kept.delete(String(record.getSavedId()));
      }
      kept.set(String(id), record.copy(id));
      return id;
    });
  }

  override erase(operation: Operation): Operation {
    return this.save(operation, (kept, record) => kept.delete(String(record.getSavedId())) && record.id);
  }

  override clear(): void {
    this.setData(null);
  }
}
