import type { Model } from '../model/Model';
import { getAwaitedRecords } from '../operation/lateEntries';
import type { Operation } from '../operation/Operation';
import { isChangedSince, isOnTheWay } from '../operation/onTheWay';
import type { ProxyStore } from './ProxyStore';
import { hasArrived } from './recordMoves';
import { Save, type SyncOptions, type WriteAction } from './Save';

/** How a store's changes get to the server. */
export const storeSync = {
  /** Whether the record was made here and has not been saved yet. */
  filterNew(this: ProxyStore, record: Model): boolean {
    return record.phantom;
  },

  /** Whether the record is a saved one with changes. */
  filterUpdated(this: ProxyStore, record: Model): boolean {
    return !record.phantom && (record.dirty || isChangedSince(record));
  },

  /** Whether a reject would change something about the record. */
  filterRejects(this: ProxyStore, record: Model): boolean {
    return record.phantom || record.dirty || isChangedSince(record);
  },

  /** Whether the server has the record, or will once it has answered. */
  mayBeSaved(this: ProxyStore, record: Model): boolean {
    return !record.phantom || this.isBeingSaved(record);
  },

  isBeingSaved(this: ProxyStore, record: Model): boolean {
    return isOnTheWay(record) || !!this.saves?.some((save) => save.includes(record));
  },

  /** Whether the save that is under way has failed for the record, and no other one is about to send it again. */
  isRefused(this: ProxyStore, record: Model): boolean {
    const [current, ...later] = this.saves ?? [];
    return !!current?.isRefused(record) && !later.some((save) => save.includes(record));
  },

  /** Records that may have changes. */
  getHeldRecords(this: ProxyStore, _inAnyOrder?: boolean): readonly Model[] {
    return [];
  },

  getNewRecords(this: ProxyStore): Model[] {
    return this.getHeldRecords().filter((record) => this.filterNew(record));
  },

  getUpdatedRecords(this: ProxyStore): Model[] {
    return this.getHeldRecords().filter((record) => this.filterUpdated(record));
  },

  /** What a save is to send, beside removals. */
  getChangedRecords(this: ProxyStore): Model[] {
    return [...this.getNewRecords(), ...this.getUpdatedRecords()];
  },

  getRejectRecords(this: ProxyStore): Model[] {
    return this.getHeldRecords().filter((record) => this.filterRejects(record));
  },

  getRawRemovedRecords(this: ProxyStore): Model[] | null {
    return this.removed;
  },

  setRemovedRecords(this: ProxyStore, records: Model[]): void {
    this.removed = records;
  },

  /** Nothing that waits to be saved concerns the record any more. */
  leaveOut(this: ProxyStore, record: Model): void {
    for (const save of this.saves ?? []) {
      save.leaveOut(record);
    }
  },

  /** There is something to send. */
  noteChange(this: ProxyStore): void {
    this.needsSync = true;
    this.isSyncDue = true;
  },

  /** Records for which something has been entered whose value a server still has to tell. */
  getEnteredRecords(this: ProxyStore): Model[] {
    return getAwaitedRecords().filter((record) => record.getStores().includes(this));
  },

  hasChanges(this: ProxyStore): boolean {
    return (
      !!this.getRawRemovedRecords()?.length ||
      this.getHeldRecords(true).some((record) => this.filterRejects(record)) ||
      this.getEnteredRecords().length > 0
    );
  },

  /** Takes the records as they are for saved, and forgets the removed ones. */
  commitChanges(this: ProxyStore): void {
    for (const record of this.getRejectRecords()) {
      record.commit();
    }
    if (this.getRawRemovedRecords()) {
      this.setRemovedRecords([]);
    }
    this.needsSync = false;
    this.isSyncDue = false;
  },

  /** What the list has been emptied of is removed now. Stores that save by themselves may be told of other rows first. */
  forgetCleared(this: ProxyStore, isLater?: boolean): void {
    const { cleared } = this;
    if (cleared && isLater) {
      queueMicrotask(() => {
        if (this.cleared === cleared) {
          this.cleared = undefined;
        }
      });
    } else {
      this.cleared = undefined;
    }
  },

  /**
   * Sends new, changed and removed records, as they are now, one kind after the other. While an earlier call is under
   * way this one waits for its end. What has been changed since a record was sent stays a change, and so does what the
   * server refuses; the next call sends both.
   */
  sync(this: ProxyStore, options: SyncOptions = {}): ProxyStore {
    this.forgetLostMoves();
    this.settleGuests();
    this.forgetCleared(options.isAutomatic);
    this.needsSync = false;
    this.isSyncDue = false;
    this.addToSave((save) => save.add(options));
    return this;
  },

  /** Adds to the save that waits, or begins one. */
  addToSave(this: ProxyStore, add: (save: Save) => void): void {
    this.saves ??= [];
    const last = this.saves.at(-1);
    const save = last?.isOpen() ? last : new Save(this);
    add(save);
    if (save !== last) {
      this.saves.push(save);
    }
    if (!last) {
      save.goOn();
    }
  },

  /** Destroys what has arrived in another place. */
  destroyArrived(this: ProxyStore): void {
    const removed = this.getRawRemovedRecords() ?? [];
    const arrived = removed.filter((record) => hasArrived(record) && !isOnTheWay(record));
    if (arrived.length) {
      this.addToSave((save) => save.addRemovals(arrived));
    }
  },

  /** Whether the store is sending changes, or waits for the answer. */
  isSaving(this: ProxyStore): boolean {
    return !!this.saves?.length;
  },

  /** Calls back once there may be more to send with the records. Answers whether it will. */
  waitForMore(this: ProxyStore, _records: Model[], _call: () => void): boolean {
    return false;
  },

  /**
   * The records that can be sent now, in the order that the server needs. It is asked again once they are answered,
   * until it has none. With `canMeet` records may go together although one needs the other.
   */
  chooseToSend(this: ProxyStore, records: Model[], _action: WriteAction, _canMeet: boolean): Model[] {
    return records;
  },

  /** All that a call of `sync` stands for has been answered. */
  onSaveEnd(this: ProxyStore, save: Save): void {
    const saves = this.saves as Save[];
    saves.shift();
    const removed = this.getRawRemovedRecords();
    if (removed?.some((record) => record.phantom)) {
      // New records that were removed on their way, and never arrived.
      this.setRemovedRecords(removed.filter((record) => this.mayBeSaved(record)));
    }
    this.reviewUnplaced();
    this.needsSync = this.hasChanges();
    const [next] = saves;
    const changed = [...this.getRejectRecords(), ...(this.getRawRemovedRecords() ?? [])];
    this.enteredMeanwhile = new Set(changed.filter((record) => !save.isRefused(record)));
    save.report();
    this.enteredMeanwhile = undefined;
    next?.goOn();
    this.onSavesEnd();
  },

  onDestroyRecords(
    this: ProxyStore,
    records: readonly Model[],
    _operation: Operation,
    successful: boolean,
  ): void {
    const removed = this.getRawRemovedRecords();
    if (successful && removed) {
      const gone = new Set(records);
      this.setRemovedRecords(
        removed.filter((record) => {
          const isGone = gone.has(record);
          if (isGone) {
            // The record may have been back for a while, and changed.
            this.leaveOut(record);
          }
          return !isGone;
        }),
      );
      for (const record of records) {
        // Another place may have it still.
        if (record.$homeStore?.sharesRecordsWith(this) !== false) {
          record.noteDestroyed();
        }
      }
    }
  },

  // ---- Sending each change by itself

  suspendAutoSync(this: ProxyStore): void {
    this.autoSyncSuspended++;
  },

  resumeAutoSync(this: ProxyStore, syncNow?: boolean): void {
    this.autoSyncSuspended = Math.max(0, this.autoSyncSuspended - 1);
    if (syncNow) {
      this.syncIfDue();
    }
  },

  /**
   * Runs a change of several steps that are saved together afterwards. What goes elsewhere would otherwise be destroyed
   * before it has arrived.
   */
  withoutAutoSync<T>(this: ProxyStore, change: () => T): T {
    this.suspendAutoSync();
    try {
      return change();
    } finally {
      if (!this.destroyed) {
        this.resumeAutoSync(true);
      }
    }
  },

  syncIfDue(this: ProxyStore): void {
    if (this.autoSync && this.isSyncDue && !this.autoSyncSuspended && !this.destroyed) {
      this.sync({ isAutomatic: true });
    }
  },
};

export type StoreSync = typeof storeSync;
