import type { Model } from '../model/Model';
import type { Operation } from '../operation/Operation';
import type { Store } from './Store';

export interface SyncOptions {
  /** Parameters of the requests. */
  params?: Record<string, unknown>;
  /** Called once all has been answered, and at once when there is nothing to save. */
  callback?: (operations: Operation[], successful: boolean) => void;
  scope?: any;
}

export type WriteAction = 'create' | 'update' | 'destroy';

/** A record's values when it was sent, and which of them were changes. */
interface Sent {
  data: Record<string, unknown>;
  changed: string[];
}

const keysOf = (values: object | null): string[] => Object.keys(values ?? {});

/** How a store's changes get to the server. */
export const storeSync = {
  /** Whether the record was made here and has not been saved yet. */
  filterNew(this: Store, record: Model): boolean {
    return record.phantom;
  },

  /** Whether the record is a saved one with changes. */
  filterUpdated(this: Store, record: Model): boolean {
    return record.dirty && !record.phantom;
  },

  /** Whether a reject would change something about the record. */
  filterRejects(this: Store, record: Model): boolean {
    return record.phantom || record.dirty;
  },

  /** Whether the server has the record, or will once it has answered. */
  mayBeSaved(this: Store, record: Model): boolean {
    return !record.phantom || !!this.inFlight?.has(record);
  },

  /** Records that may have changes. */
  getHeldRecords(this: Store): readonly Model[] {
    return this.getAll().getMade();
  },

  getNewRecords(this: Store): Model[] {
    return this.getHeldRecords().filter((record) => this.filterNew(record));
  },

  getUpdatedRecords(this: Store): Model[] {
    return this.getHeldRecords().filter((record) => this.filterUpdated(record));
  },

  getRejectRecords(this: Store): Model[] {
    return this.getHeldRecords().filter((record) => this.filterRejects(record));
  },

  getRawRemovedRecords(this: Store): Model[] | null {
    return this.removed;
  },

  setRemovedRecords(this: Store, records: Model[]): void {
    this.removed = records;
  },

  /** There is something to send. */
  noteChange(this: Store): void {
    this.needsSync = true;
    this.isSyncDue = true;
  },

  /** Takes the records as they are for saved, and forgets the removed ones. */
  commitChanges(this: Store): void {
    for (const record of this.getRejectRecords()) {
      record.commit();
    }
    if (this.getRawRemovedRecords()) {
      this.setRemovedRecords([]);
    }
    this.needsSync = false;
    this.isSyncDue = false;
  },

  /**
   * Sends new, changed and removed records, each kind in one operation. Records whose last change is still under way
   * wait for its answer.
   */
  sync(this: Store, { callback, scope, ...options }: SyncOptions = {}): Store {
    const isFree = (record: Model) => !this.inFlight?.has(record);
    const removed = this.getRawRemovedRecords() ?? [];
    const changes = [
      ['create', this.getNewRecords().filter(isFree)],
      ['update', this.getUpdatedRecords().filter(isFree)],
      ['destroy', removed.filter(isFree)],
    ] as const;
    const operations: Operation[] = [];
    let answered = 0;
    this.needsSync = removed.some((record) => (this.inFlight?.get(record) ?? 'destroy') !== 'destroy');
    this.isSyncDue = this.needsSync;
    for (const [action, records] of changes) {
      if (!records.length) {
        continue;
      }
      const sent = records.map(({ data, modified }) => ({ data: { ...data }, changed: keysOf(modified) }));
      const operation = this.createOperation(action, {
        ...options,
        records,
        internalCallback: () => {
          if (!this.destroyed) {
            this.onProxyWrite(operation, action, records, sent);
          }
        },
        onAbort: () => {
          this.land(records);
          this.needsSync = true;
        },
        callback: () => {
          if (++answered === operations.length) {
            const successful = operations.every((each) => each.wasSuccessful());
            callback?.call(scope ?? this, operations, successful);
          }
        },
      });
      operations.push(operation);
      this.inFlight ??= new Map();
      for (const record of records) {
        this.inFlight.set(record, action);
      }
    }
    for (const operation of operations) {
      operation.execute();
    }
    if (!operations.length && !this.inFlight?.size) {
      callback?.call(scope ?? this, operations, true);
    }
    return this;
  },

  /** Records are on their way no more. */
  land(this: Store, records: readonly Model[]): void {
    for (const record of records) {
      this.inFlight?.delete(record);
    }
  },

  /** Changes have been answered. */
  onProxyWrite(
    this: Store,
    operation: Operation,
    action: WriteAction,
    records: readonly Model[],
    sent: readonly Sent[],
  ): void {
    const successful = operation.wasSuccessful();
    const answers: any[] = operation.getResultSet()?.records ?? [];
    this.land(records);
    this.needsSync ||= !successful;
    this.batch(() => {
      if (action === 'destroy') {
        this.onDestroyRecords(records, operation, successful);
      } else if (successful) {
        records.forEach((record, index) => {
          settle(record, sent[index] as Sent, answers[index]);
        });
      } else if (action === 'create') {
        // New records that were removed while on their way, and never arrived.
        const removed = this.getRawRemovedRecords();
        if (removed?.some((record) => record.phantom)) {
          this.setRemovedRecords(removed.filter((record) => this.mayBeSaved(record)));
        }
      }
    });
  },

  onDestroyRecords(this: Store, records: readonly Model[], _operation: Operation, successful: boolean): void {
    const removed = this.getRawRemovedRecords();
    if (successful && removed) {
      this.setRemovedRecords(removed.filter((record) => !records.includes(record)));
    }
  },

  // ---- Sending each change by itself

  suspendAutoSync(this: Store): void {
    this.autoSyncSuspended++;
  },

  resumeAutoSync(this: Store, syncNow?: boolean): void {
    this.autoSyncSuspended = Math.max(0, this.autoSyncSuspended - 1);
    if (syncNow) {
      this.syncIfDue();
    }
  },

  syncIfDue(this: Store): void {
    if (this.autoSync && this.isSyncDue && !this.autoSyncSuspended && !this.destroyed) {
      this.sync();
    }
  },
};

export type StoreSync = typeof storeSync;

/** Takes over what the server says of a saved record. What was changed since it was sent stays a change. */
function settle(record: Model, sent: Sent, answer: Record<string, unknown> | undefined): void {
  const later: Record<string, unknown> = {};
  const before: Record<string, unknown> = {};
  // What was changed back meanwhile isn't among the changes any more.
  for (const name of new Set([...sent.changed, ...keysOf(record.modified)])) {
    if (!record.isEqual(record.data[name], sent.data[name])) {
      later[name] = record.data[name];
      before[name] = sent.data[name];
    }
  }
  record.set(before, { silent: true, convert: false });
  if (answer) {
    record.set(answer, { silent: true });
  }
  record.commit();
  record.set(later, { convert: false });
}
