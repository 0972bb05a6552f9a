import { Model, type SetOptions, type Values } from '../model/Model';
import { Rows } from '../model/Rows';
import { differsFrom } from '../operation/onTheWay';
import type { ProxyStore } from './ProxyStore';
import { findAwaited, standFor } from './recordMoves';
import type { Store } from './Store';

/** Changes that an answer replaces: the values of each record at the time, or null for a removed one. */
export type GivenUp = ReadonlyMap<Model, Values | null>;

export interface Answer {
  givenUp?: GivenUp;
  /** Whether it is about the rows that are here already. */
  keepsRecords?: boolean;
}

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
    const removed = (this.getRawRemovedRecords() ?? []).filter((record) => this.isDue(record));
    const changes = [
      ...this.getRejectRecords().map((record) => [record, { ...record.data }] as const),
      ...removed.map((record) => [record, null] as const),
    ];
    // Who loads once all is saved doesn't mean what has been entered in the meantime.
    const isKept = (record: Model) => this.enteredMeanwhile?.has(record) || this.isBeingSaved(record);
    return new Map(changes.filter(([record]) => this.isRefused(record) || !isKept(record)));
  },

  /** Whether `removeAll` has emptied the list since the last save, and nothing has come since. */
  isEmptied(this: ProxyStore): boolean {
    return !!this.cleared && !this.getHeldRecords().some((record) => this.fireChangeEvent(record));
  },

  /** `removeAll` removes the record. */
  noteCleared(this: ProxyStore, record: Model): void {
    this.cleared ??= new WeakSet();
    this.cleared.add(record);
  },

  /** Rows are coming that a server has. */
  onRowsTold(this: ProxyStore): void {
    if (this.isEmptied()) {
      this.keepCleared();
    }
  },

  /** The list has been emptied for other rows, so that no save removes what was in it. */
  keepCleared(this: ProxyStore): void {
    const { cleared } = this;
    const removed = this.getRawRemovedRecords();
    if (!cleared || !removed) {
      return;
    }
    const saves = this.saves ?? [];
    const isKept = (record: Model) =>
      cleared.has(record) && !findAwaited(record) && !saves.some((save) => save.isRemoving(record));
    const kept = removed.filter(isKept);
    this.setRemovedRecords(removed.filter((record) => !isKept(record)));
    // What was changed in them, and is still to be saved, arrives all the same.
    for (const save of saves) {
      const due = kept.filter((record) => save.includes(record));
      for (const record of due) {
        record.$isAway = false;
      }
      save.addChanges(due);
    }
  },

  /** Changed records, all but those given up that are still as they were. */
  getKeptRecords(this: ProxyStore, givenUp?: GivenUp): Model[] {
    return this.getRejectRecords().filter((record) => {
      const before = givenUp?.get(record);
      return !before || differsFrom(record, before);
    });
  },

  /**
   * The rows of an answer as they are shown: with what is changed, without what is removed. Where it is about the same
   * rows as before, the records that are here stay what they are, for whoever holds one of them.
   */
  withChanges(this: ProxyStore, rows: Model[], { givenUp, keepsRecords }: Answer): Model[] {
    const changed = this.getKeptRecords(givenUp);
    const removed = (this.getRawRemovedRecords() ?? []).filter((record) => givenUp?.get(record) !== null);
    const known = keepsRecords ? this.getHeldRecords() : changed;
    if (this.getRawRemovedRecords()) {
      this.setRemovedRecords(removed);
    }
    const gone = new Set([...removed, ...this.getHandedOn()].map(idOf));
    this.keepForRows(known, changed);
    const later = changed.length || gone.size ? undefined : Rows.of(rows);
    later?.adopt([...(this.unplaced?.values() ?? [])], (record, row) => rebase(record, row, this));
    if (later || (!known.length && !gone.size)) {
      this.unplaced = undefined;
      return rows;
    }
    const shown = this.putBack(rows.filter((row) => !gone.has(idOf(row))));
    // New rows keep their places, since no server tells of them, and so do those that have come from another list.
    const store = this as unknown as Store;
    const added = changed
      .filter((record) => record.phantom || (record.$isMoved && this.unplaced?.delete(idOf(record))))
      .map((record) => [store.indexOf(record), record] as const);
    this.reviewUnplaced();
    for (const [index, record] of added.sort(([a], [b]) => a - b)) {
      shown.splice(index < 0 ? shown.length : index, 0, record);
    }
    return shown;
  },

  /** Keeps records for the rows that are about to come. All but some of them lose their changes. */
  keepForRows(this: ProxyStore, records: readonly Model[], changed: readonly Model[]): void {
    const others = new Set(changed);
    for (const record of records) {
      if (record.modified && !others.has(record)) {
        record.reject(true);
        // The row may bring nothing else that is new.
        record.callJoined('afterRebase', [this]);
      }
    }
    this.unplaced = undefined;
    this.putAside(records.filter(({ phantom }) => !phantom));
  },

  /** Keeps changed records that are in no row any more. They are saved with the others. */
  putAside(this: ProxyStore, records: readonly Model[]): void {
    for (const record of records) {
      this.unplaced ??= new Map();
      this.unplaced.set(idOf(record), record);
    }
  },

  /** Whether a record that is in no row is still to be kept. */
  isAwaited(this: ProxyStore, record: Model): boolean {
    return this.filterRejects(record);
  },

  /** Lets go of records that nobody waits for, such as saved ones, and knows the others by the ids that they have now. */
  reviewUnplaced(this: ProxyStore): void {
    const kept = [...(this.unplaced?.values() ?? [])].filter((record) => this.isAwaited(record));
    this.unplaced = undefined;
    this.putAside(kept);
  },

  /** Other rows have come for these records, which are saved to that place. */
  letGo(this: ProxyStore, records: readonly Model[], place: readonly unknown[] | null = null): void {
    const former = { store: this, place };
    for (const record of records) {
      if (!record.phantom && !record.findStore()) {
        record.$former = former;
      }
    }
  },

  /** Whoever shows one of the records sees what has come for its changes: they have been given up, or saved. */
  dropChanges(this: ProxyStore, records: readonly Model[]): void {
    for (const record of records) {
      const { $former, modified } = record;
      const isShown = modified && record.isJoined() && !record.findStore() && !this.isAside(record);
      const row = isShown && (this as unknown as Store).getById(record.getSavedId());
      if (row) {
        const { data } = savedOf(row);
        const told = Object.keys(modified).filter((name) => name in data);
        Object.assign(modified, pick(data, told));
        // What listeners make of it goes with them.
        record.$former = undefined;
        record.reject(true);
        record.callJoined('afterGivenUp');
        record.$former = $former;
      }
    }
  },

  /** Whether the record is kept until its row comes. */
  isAside(this: ProxyStore, record: Model): boolean {
    return this.unplaced?.get(idOf(record)) === record;
  },

  /** Whether the record was here until a load brought other rows, and is nowhere else. */
  isFormer(this: ProxyStore, record: Model): boolean {
    const { $former, $isAway } = record;
    const isOurs = $former?.store === this && !this.destroyed && !$isAway && !record.findStore();
    return isOurs && this.getProxy().isAt($former.place);
  },

  /** A record that may be a former one has been changed. */
  afterLateEdit(this: ProxyStore, record: Model, names?: readonly string[] | null): void {
    if (!names || !this.isFormer(record)) {
      return;
    }
    // What only the page knows isn't meant for the row.
    const isEntered = (name: string) => record.isModified(name) && record.getField(name)?.persist !== false;
    if (this.isAside(record)) {
      this.noteChange();
      this.syncIfDue();
    } else if (names.some(isEntered)) {
      this.takeAgain(record, names);
    }
  },

  /**
   * Somebody still has a record from before a load, such as a dialog, and changes it: it takes its row again, with what
   * that has now beneath the change. Where no row has come, nothing that it shows is out of date.
   */
  takeAgain(this: ProxyStore, record: Model, names: readonly string[] = []): void {
    const store = this as unknown as Store;
    const shown = store.getById(record.getSavedId());
    const row = shown ?? this.unplaced?.get(idOf(record));
    if (!row) {
      this.putAside([record]);
      if (names.length) {
        this.noteChange();
        this.syncIfDue();
      }
      return;
    }
    // What a load has given up is shown nowhere any more, and isn't on its way.
    const isMeant = record.isJoined() || this.isBeingSaved(record);
    const entered = isMeant ? Object.keys(record.modified ?? {}) : names;
    const changes = { ...pick(row.data, Object.keys(row.modified ?? {})), ...pick(record.data, entered) };
    record.reject(true);
    rebase(record, savedOf(row), this);
    standFor(row, record, this);
    if (shown) {
      store.exchange(shown, record);
    } else {
      this.putAside([record]);
    }
    record.set(changes, { convert: false });
  },

  /** Puts changed records in the places of the rows that have come for them. */
  putBack(this: ProxyStore, rows: readonly Model[]): Model[] {
    return rows.map((row) => {
      const held = this.unplaced?.get(idOf(row));
      if (!held) {
        return row;
      }
      this.unplaced?.delete(idOf(row));
      rebase(held, row, this);
      return held;
    });
  },
};

export type UnsavedRecords = typeof unsavedRecords;

const pick = (values: Values = {}, names: readonly string[]): Values =>
  Object.fromEntries(names.map((name) => [name, values[name]]));

/** What the server has of a row. */
const savedOf = ({ data, modified, self }: Model) => ({ data: { ...data, ...modified }, self });

/** Gives a record the values that the server has now, beneath its changes. */
function rebase(record: Model, { data, self }: Pick<Model, 'data' | 'self'>, store: ProxyStore): void {
  const { modified } = record;
  // Rules that a model has for changes are none for what has been saved.
  const set = (values: Values, options: SetOptions) => Model.prototype.set.call(record, values, options);
  const changes = pick(record.data, Object.keys(modified ?? {}));
  if (modified) {
    record.reject(true);
  }
  const isOther = record.self !== self;
  if (isOther) {
    // The server names another class for it now, or the store has got another model.
    Object.setPrototypeOf(record, self.prototype);
  }
  const gone = Object.keys(record.data).filter((name) => !(name in data));
  const values = { ...Object.fromEntries(gone.map((name) => [name, undefined])), ...data };
  const others = set(values, { silent: true, commit: true, convert: false });
  set(changes, { silent: true, convert: isOther });
  if (modified || others) {
    record.callJoined('afterRebase', [store]);
  }
}
