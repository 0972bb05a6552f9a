import { define } from '../../core/class/define';
import { raise } from '../../core/lang';
import type { Operation } from '../operation/Operation';
import { ResultSet } from '../reader/ResultSet';
import { Client } from './Client';
import { selectRows } from './selectRows';

/** Keeps records in a storage of the browser, under the proxy's id: the list of their ids, and a text for each. */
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

  private keyFor(id?: unknown): string {
    const key = this.getId() ?? raise('A proxy for a storage needs an "id"');
    return id === undefined ? key : `${key}-${id}`;
  }

  /** Read each time: other pages of the same origin write here, too. */
  private readIds(): any[] {
    return JSON.parse(this.getStorageObject().getItem(this.keyFor()) ?? '[]');
  }

  private writeIds(ids: readonly unknown[]): void {
    this.getStorageObject().setItem(this.keyFor(), JSON.stringify(ids));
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
      const ids = wanted === undefined ? this.readIds() : [wanted];
      const texts = ids.map((id) => storage.getItem(this.keyFor(id))).filter((text) => text !== null);
      const rows = texts.map((text) => JSON.parse(text));
      const all = this.getReader().extractData(rows, { ownsRows: true });
      const found = selectRows(all, operation, (records) => records as any[]);
      const records = limit ? found.slice(start, start + limit) : [...found];
      return new ResultSet({ records, total: found.length });
    });
  }

  private save(record: any, id: unknown): void {
    const data: Record<string, unknown> = {};
    for (const field of record.getFields()) {
      if (field.persist) {
        data[field.name] = field.serialize(record.data[field.name]);
      }
    }
    data[record.idProperty] = id;
    this.getStorageObject().setItem(this.keyFor(id), JSON.stringify(data));
  }

  override create(operation: Operation): Operation {
    return this.run(operation, () => {
      const ids = this.readIds();
      let last = Math.max(0, ...ids.filter((id) => typeof id === 'number'));
      const answers = (operation.getRecords() as any[]).map((record) => {
        const isGiven = !record.phantom || record.self.hasIdentifier();
        const id = isGiven ? record.getId() : ++last;
        this.save(record, id);
        if (!ids.includes(id)) {
          ids.push(id);
        }
        return { [record.idProperty]: id };
      });
      this.writeIds(ids);
      return new ResultSet({ records: answers });
    });
  }

  override update(operation: Operation): Operation {
    return this.run(operation, () => {
      const ids = this.readIds();
      const records = operation.getRecords() as any[];
      const added = records.map((record) => record.getId()).filter((id) => !ids.includes(id));
      for (const record of records) {
        this.save(record, record.getId());
      }
      if (added.length) {
        this.writeIds([...ids, ...added]);
      }
      return new ResultSet({ records: [] });
    });
  }

  override erase(operation: Operation): Operation {
    return this.run(operation, () => {
      const gone = new Set((operation.getRecords() as any[]).map((record) => record.getId()));
      this.writeIds(this.readIds().filter((id) => !gone.has(id)));
      for (const id of gone) {
        this.getStorageObject().removeItem(this.keyFor(id));
      }
      return new ResultSet({ records: [] });
    });
  }

  override clear(): void {
    const storage = this.getStorageObject();
    for (const id of this.readIds()) {
      storage.removeItem(this.keyFor(id));
    }
    storage.removeItem(this.keyFor());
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
