import { define } from '../../core/class/define';
import { raise } from '../../core/lang';
import type { Model } from '../model/Model';
import type { Operation } from '../operation/Operation';
import { ResultSet } from '../reader/ResultSet';
import type { TreeStore } from '../tree/TreeStore';
import type { TreeNode } from '../tree/types';
import { Client } from './Client';
import { selectRows } from './selectRows';

/** What a storage has under the proxy's id. */
interface Index {
  ids: string[];
  /** The highest number that was ever an id, so that none comes twice. */
  last: number;
}

/** Whether a row belongs to what is asked for: the children of a node, unless its tree takes all rows at once. */
const isIn = (row: any, node?: TreeNode): boolean =>
  !node ||
  !!(node.getTreeStore() as TreeStore | null)?.parentIdProperty ||
  String(row.parentId) === String(node.getId());

/** Keeps records in a storage of the browser: an index under the proxy's id, and a text for each record. */
export class WebStorage extends Client {
  static {
    define(this, 'Dova.data.proxy.WebStorage', {
      alternateClassName: 'Dova.data.WebStorageProxy',
      config: { id: null },
    });
  }

  declare getId: () => string | null;

  /** The storage; subclasses say which. */
  getStorageObject(): Storage {
    return raise('No storage');
  }

  private getKey(): string {
    return this.getId() ?? raise('A proxy for a storage needs an "id"');
  }

  override getPlace(): readonly unknown[] {
    return [this.getKey()];
  }

  private keyFor(id: unknown): string {
    return `${this.getKey()}#${id}`;
  }

  /** Read each time: other pages of the same origin write here, too. */
  private readIndex(): Index {
    const text = this.getStorageObject().getItem(this.getKey());
    return text ? JSON.parse(text) : { ids: [], last: 0 };
  }

  /** Changes the index. Ids keep their places, and new ones come last. */
  private updateIndex({ ids, last }: Index, added: readonly unknown[], gone: readonly unknown[] = []): void {
    const all = new Set([...ids, ...added.map(String)]);
    for (const id of gone) {
      all.delete(String(id));
    }
    const numbers = added.map(Number).filter(Number.isSafeInteger);
    const index: Index = { ids: [...all], last: Math.max(last, ...numbers) };
    this.getStorageObject().setItem(this.getKey(), JSON.stringify(index));
  }

  /** Does the work at once. Storages may be switched off, or full. */
  private run(operation: Operation, work: () => ResultSet): Operation {
    let result: ResultSet;
    try {
      result = work();
    } catch (error) {
      this.reportFailure(operation, error instanceof Error ? error.message : error);
      return operation;
    }
    operation.finish(result);
    return operation;
  }

  override read(operation: Operation): Operation {
    return this.run(operation, () => {
      const storage = this.getStorageObject();
      const { start = 0, limit, params } = operation;
      const wanted = params?.id;
      const ids = wanted === undefined ? this.readIndex().ids : [wanted];
      const texts = ids.map((id) => storage.getItem(this.keyFor(id))).filter((text) => text !== null);
      const rows = texts.map((text) => JSON.parse(text)).filter((row) => isIn(row, operation.node));
      const all = this.getReader().extractData(rows, { ownsRows: true, isMapped: false });
      const found = selectRows(all, operation, (records) => records as any[]);
      const records = limit ? found.slice(start, start + limit) : [...found];
      return new ResultSet({ records, total: found.length });
    });
  }

  /** Writes a record. What is stored of it already keeps the values that haven't been changed here. */
  private save(record: Model, id: unknown, stored?: string | null): void {
    const data: Record<string, unknown> = stored ? JSON.parse(stored) : {};
    for (const field of record.getSavedFields()) {
      if (!stored || record.isModified(field.name)) {
        // Dates in the form that they are read in.
        const format = field.getDateReadFormat() ?? field.getDateFormat() ?? 'C';
        data[field.name] = field.serialize(record.data[field.name], format);
      }
    }
    data[record.idProperty] = id;
    this.getStorageObject().setItem(this.keyFor(id), JSON.stringify(data));
  }

  override create(operation: Operation): Operation {
    return this.run(operation, () => {
      const index = this.readIndex();
      let { last } = index;
      const answers = operation.getRecords().map((record) => {
        // Numbers that a generator counts from anew on each page would meet themselves here.
        const isTyped = record.isModified(record.idProperty);
        const isGiven = !record.phantom || isTyped || record.self.getIdentifier()?.isUnique;
        const id = isGiven ? record.getId() : ++last;
        this.save(record, id);
        return { [record.idProperty]: id };
      });
      this.updateIndex(
        index,
        answers.map((answer) => Object.values(answer)[0]),
      );
      return new ResultSet({ records: answers });
    });
  }

  override update(operation: Operation): Operation {
    return this.run(operation, () => {
      const records = operation.getRecords();
      const ids = new Set(records.map((record) => record.getId()));
      const gone = records.map((record) => record.getSavedId()).filter((id) => !ids.has(id));
      // All of them first, since records may have exchanged their ids. One without changes is saved for all that it has.
      const stored = records.map((record) =>
        record.modified ? this.getStorageObject().getItem(this.keyFor(record.getSavedId())) : null,
      );
      records.forEach((record, index) => {
        this.save(record, record.getId(), stored[index]);
      });
      this.updateIndex(this.readIndex(), [...ids], gone);
      this.removeRecords(gone);
      return new ResultSet({ records: records.map((record) => ({ [record.idProperty]: record.getId() })) });
    });
  }

  override erase(operation: Operation): Operation {
    return this.run(operation, () => {
      const gone = operation.getRecords().map((record) => record.getSavedId());
      this.updateIndex(this.readIndex(), [], gone);
      this.removeRecords(gone);
      return new ResultSet({ records: [] });
    });
  }

  private removeRecords(ids: readonly unknown[]): void {
    for (const id of ids) {
      this.getStorageObject().removeItem(this.keyFor(id));
    }
  }

  override clear(): void {
    this.removeRecords(this.readIndex().ids);
    this.getStorageObject().removeItem(this.getKey());
  }
}

/** Keeps records beyond the end of the page. */
export class LocalStorage extends WebStorage {
  static {
    define(this, 'Dova.data.proxy.LocalStorage', {
      alias: 'proxy.localstorage',
      alternateClassName: 'Dova.data.LocalStorageProxy',
    });
  }

  override getStorageObject(): Storage {
    return window.localStorage;
  }
}

/** Keeps records as long as the browser's tab. */
export class SessionStorage extends WebStorage {
  static {
    define(this, 'Dova.data.proxy.SessionStorage', {
      alias: 'proxy.sessionstorage',
      alternateClassName: 'Dova.data.SessionStorageProxy',
    });
  }

  override getStorageObject(): Storage {
    return window.sessionStorage;
  }
}
