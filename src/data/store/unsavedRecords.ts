import type { Model, Values } from '../model/Model';
import type { ProxyStore } from './ProxyStore';
import type { Store } from './Store';

/** Changes that an answer replaces: the values of each record at the time, or null for a removed one. */
export type GivenUp = ReadonlyMap<Model, Values | null>;

const idOf = (record: Model) => String(record.getSavedId());

/**
 * What becomes of unsaved changes when a store gets other rows. The answer to `load` and `reload` replaces those that
 * were there when it was asked for, but for what was being saved. What people have changed since then stays, and so
 * does everything when the server only sorts, filters, groups or turns the page.
 */
export const unsavedRecords = {
  /** What the application gives up by loading now. What is on its way to another place is changed there, too. */
  getGivenUp(this: ProxyStore): GivenUp {
    this.forgetLostMoves();
    const removed = (this.getRawRemovedRecords() ?? []).filter((record) => !this.isWaiting(record));
    const changes = [
      ...this.getRejectRecords().map((record) => [record, { ...record.data }] as const),
      ...removed.map((record) => [record, null] as const),
    ];
    return new Map(changes.filter(([record]) => !this.isBeingSaved(record)));
  },

  /** Changed records, all but those given up that are still as they were. */
  getKeptRecords(this: ProxyStore, givenUp?: GivenUp): Model[] {
    return this.getRejectRecords().filter((record) => {
      const before = givenUp?.get(record);
      // Where a node stands, for one, is no change that anybody has entered.
      const names = Object.keys(record.data).filter((name) => record.getField(name)?.persist !== false);
      return !before || names.some((name) => !record.isEqual(record.data[name], before[name]));
    });
  },

  /** The rows of an answer as they are shown: with what is changed, without what is removed. */
  withChanges(this: ProxyStore, rows: Model[], givenUp?: GivenUp): Model[] {
    const changed = this.getKeptRecords(givenUp);
    const removed = (this.getRawRemovedRecords() ?? []).filter((record) => givenUp?.get(record) !== null);
    if (this.getRawRemovedRecords()) {
      this.setRemovedRecords(removed);
    }
    this.unplaced = undefined;
    if (!changed.length && !removed.length) {
      return rows;
    }
    const gone = new Set(removed.map(idOf));
    this.putAside(changed.filter(({ phantom }) => !phantom));
    const shown = this.putBack(rows.filter((row) => !gone.has(idOf(row))));
    // New rows keep their places, since no server tells of them.
    const store = this as unknown as Store;
    const added = changed
      .filter(({ phantom }) => phantom)
      .map((record) => [store.indexOf(record), record] as const);
    for (const [index, record] of added.sort(([a], [b]) => a - b)) {
      shown.splice(index < 0 ? shown.length : index, 0, record);
    }
    return shown;
  },

  /** Keeps changed records that are in no row any more. They are saved with the others. */
  putAside(this: ProxyStore, records: readonly Model[]): void {
    for (const record of records) {
      this.unplaced ??= new Map();
      this.unplaced.set(idOf(record), record);
    }
  },

  /** Lets go of records that have been saved, and knows the others by the ids that they have now. */
  reviewUnplaced(this: ProxyStore): void {
    const { unplaced } = this;
    this.unplaced = undefined;
    this.putAside([...(unplaced?.values() ?? [])].filter((record) => this.filterRejects(record)));
  },

  /** Puts changed records in the places of the rows that have come for them. */
  putBack(this: ProxyStore, rows: readonly Model[]): Model[] {
    return rows.map((row) => {
      const held = this.unplaced?.get(idOf(row));
      if (!held) {
        return row;
      }
      this.unplaced?.delete(idOf(row));
      rebase(held, row);
      return held;
    });
  },
};

export type UnsavedRecords = typeof unsavedRecords;

/** Gives a changed record the values that the server has now, beneath its changes. */
function rebase(record: Model, { data }: Model): void {
  const changes = Object.fromEntries(
    Object.keys(record.modified ?? {}).map((name) => [name, record.data[name]]),
  );
  record.reject(true);
  record.set(data, { silent: true, commit: true, convert: false });
  record.set(changes, { silent: true, convert: false });
  // Stores are about to tell of all their records.
  record.callJoined('afterRebase');
}
