import type { Model, Values } from '../model/Model';
import { isOnTheWay, onceAnswered, passOnAnswer } from '../operation/onTheWay';
import type { ProxyStore } from './ProxyStore';
import type { Store } from './Store';

/** Records that another store has got while they were in one, by the code that is running now. */
const shared = new Map<Model, ProxyStore>();

/**
 * What becomes of records that are in several stores, or go from one to another. Each has one home: the store whose
 * removals are meant for the server. Others only show it.
 *
 * Stores of one address save to the same place, whatever parameters choose their rows. There a record stays what it is,
 * and only its changes are saved. In another place it is new. The old one removes it as soon as it has arrived; until
 * then a stand-in is what it was, and one that comes back takes its place.
 */
export const recordMoves = {
  /**
   * Whether both stores save to the same place. Two trees with other parameters don't, since what is in a closed folder
   * would else stay behind.
   */
  sharesRecordsWith(this: ProxyStore, other: ProxyStore): boolean {
    const isWhole = !!this.isTreeStore && !!other.isTreeStore;
    return this === other || this.getProxy().isSameAs(other.getProxy(), isWhole);
  },

  /**
   * A record has gone. The next save has it destroyed, unless that is being done already, the store has only shown it, or
   * another list of its place goes on with it.
   */
  noteRemoval(this: ProxyStore, record: Model): void {
    const { $homeStore: home = this } = record;
    const isNear = home.sharesRecordsWith(this);
    const isOnlyShown =
      this.isGuest(record) || (isNear && !!this.guests?.has(record) && hasOtherRows(home, this));
    this.guests?.delete(record);
    if (isOnlyShown) {
      this.leaveOut(record);
      return;
    }
    let next: ProxyStore | undefined;
    // What has been loaded from another place, such as a list in the page, is still at home there.
    if (isNear || !home.holds(record)) {
      record.$homeStore = this;
      record.$isAway = true;
      next = findNext(record, this);
      if (!next) {
        partGuest(record);
      }
    }
    const removed = this.getRawRemovedRecords();
    if (record.erasing) {
      this.leaveOut(record);
    } else if (removed && this.mayBeSaved(record) && !this.hasHeir(record)) {
      removed.push(record);
      this.noteChange();
    }
    next?.noteArrival(record);
  },

  /** A record has come. Answers what stands for it in another place that it has left. */
  noteArrival(this: ProxyStore, record: Model): Model | undefined {
    const { $homeStore: home } = record;
    if (!home || !record.$isAway) {
      return undefined;
    }
    record.$homeStore = this;
    record.$isAway = false;
    record.$isExpected = false;
    if (home.sharesRecordsWith(this)) {
      this.takeOver(record, home);
      return undefined;
    }
    const standIn = home.mayBeSaved(record) ? leaveStandIn(record, home) : undefined;
    home.forgetRemoval(record);
    const [former, before] =
      getStandIns(record).find(([each]) => each.$homeStore?.sharesRecordsWith(this)) ?? [];
    if (former && before) {
      endMove(former);
      record.replaceStandIn(former, before);
      standFor(former, record, former.$homeStore as ProxyStore);
      this.takeOver(record, former.$homeStore as ProxyStore);
    } else if (!this.getProxy().takesAsTheyAre()) {
      record.startAnew();
    }
    if (home.destroyed) {
      // Nobody saves it any more.
      home.destroyArrived();
    }
    return standIn;
  },

  /** Sees to a record from now on in place of another store that saves to the same place. */
  takeOver(this: ProxyStore, record: Model, home: ProxyStore): void {
    home.forgetRemoval(record);
    if (home !== this) {
      home.leaveOut(record);
      home.noteExchange(this, record);
    }
  },

  /** A record has come that is in another store, too. It may be about to leave that. */
  noteShared(this: ProxyStore, record: Model): void {
    if (!shared.size) {
      queueMicrotask(endTurn);
    }
    shared.set(record, this);
    record.keepHome();
    this.guests ??= new Set();
    this.guests.add(record);
  },

  /** Whether the record is that of another place, and this one's server doesn't have it yet. */
  isGuest(this: ProxyStore, record: Model | undefined): boolean {
    const home = record && this.guests?.has(record) ? record.$homeStore : undefined;
    return !!home && !home.sharesRecordsWith(this) && !this.getProxy().takesAsTheyAre();
  },

  /** Records that are still in another place get new ones here, which a save creates. */
  settleGuests(this: ProxyStore): void {},

  /** A record that is to come is made from one of another store, which may go from there as if it had been moved. */
  noteHeir(this: ProxyStore, record: Model, heir: Model): void {
    // What stands for the record elsewhere stands for its heir from now on.
    for (const [standIn, before] of [...(record.$standIns ?? []), [record, { ...record.data }] as const]) {
      addStandIn(heir, standIn, before);
    }
    record.$standIns = undefined;
    heir.$homeStore ??= this;
    heir.$isExpected = true;
  },

  /** Whether the record lives on in another one, which the server knows by the same id. */
  hasHeir(this: ProxyStore, { $heir: heir }: Model): boolean {
    return !!heir && !heir.$isAway && !heir.phantom && !!heir.$homeStore?.sharesRecordsWith(this);
  },

  /** No save removes the record, such as one that is gone on the server already. */
  forgetRemoval(this: ProxyStore, record: Model): void {
    this.cleared?.delete(record);
    const removed = this.getRawRemovedRecords() ?? [];
    const index = removed.indexOf(record);
    if (index >= 0) {
      // Another list, as somebody may be going through this one.
      this.setRemovedRecords(removed.toSpliced(index, 1));
    }
  },

  // ---- Removals that wait for an arrival

  /** Whether the store sees to the record: it shows it, keeps it until its row comes, or has it removed. */
  holds(this: ProxyStore, record: Model): boolean {
    const isRemoved = () => !!this.getRawRemovedRecords()?.includes(record);
    return !this.destroyed && (this.isAside(record) || this.fireChangeEvent(record) || isRemoved());
  },

  /** Whether a removed record can go now: once the server has it, and what it has become elsewhere is there. */
  isDue(this: ProxyStore, removed: Model): boolean {
    return !removed.phantom && !findAwaited(removed);
  },

  /** What another store gave up before it was saved there is back. */
  forgetLostMoves(this: ProxyStore): void {
    for (const record of this.getRawRemovedRecords()?.slice() ?? []) {
      const awaited = findAwaited(record);
      const home = awaited?.$homeStore;
      if (home && !awaited.$isExpected && !home.isBeingSaved(awaited) && !home.holds(awaited)) {
        endMove(record);
        this.bringBack(record);
      }
    }
  },

  /** Shows a record again that was to go. */
  bringBack(this: ProxyStore, record: Model): void {
    if (!this.destroyed) {
      (this as unknown as Store).add(record);
    }
  },

  /** A record has gone to another store of the same place. The server may know by the parameters alone which list has it. */
  noteExchange(this: ProxyStore, other: ProxyStore, record: Model): void {
    if (!this.getProxy().isSameAs(other.getProxy(), true)) {
      record.$isMoved = true;
      // The answer to what has been sent before is none to this.
      onceAnswered(record, () => record.countAsMoved());
      this.handedOn ??= [];
      this.handedOn.push(record);
    }
  },

  /** What the server may still count among the rows here, though another list has it. */
  getHandedOn(this: ProxyStore): Model[] {
    this.handedOn = this.handedOn?.filter(
      (record) => record.$isMoved && record.$homeStore !== this && record.$homeStore?.holds(record),
    );
    return this.handedOn ?? [];
  },
};

export type RecordMoves = typeof recordMoves;

/**
 * The store that goes on with a record which another one has removed: where it has just been put, or a list of the same
 * place with other parameters. With the same ones it would show the same rows, and lack this one, too.
 */
function findNext(record: Model, from: ProxyStore): ProxyStore | undefined {
  const others = record.crudState === 'D' ? [] : record.getStores().filter((store) => store !== from);
  const put = shared.get(record);
  return others.find(
    (store) =>
      store === put ||
      (!!store.guests?.has(record) && store.sharesRecordsWith(from) && hasOtherRows(store, from)),
  );
}

/** Whether a store has loaded rows by other parameters. That of a dialog, for one, has only been given some. */
const hasOtherRows = (store: ProxyStore, other: ProxyStore): boolean =>
  store.isLoaded() && !store.getProxy().isSameAs(other.getProxy(), true);

/**
 * A record is about to go from its own place, or to get its id there. Others where it is, too, have one of their own from
 * now on, unless nobody has ever saved them: such lists only show what is elsewhere.
 */
export function partGuest(record: Model): void {
  for (const store of record.getStores()) {
    if (store.saves && store.isGuest(record)) {
      store.settleGuests();
    }
  }
}

/** Records that haven't left their store stay in both, and are something to save in the second. */
function endTurn(): void {
  const records = [...shared];
  shared.clear();
  for (const [record, store] of records) {
    if (!store.destroyed && store.isGuest(record)) {
      store.noteChange();
      store.syncIfDue();
    }
  }
}

/** What a removed record has become on another server. */
export const findHeir = ({ $heir: heir }: Model): Model | undefined =>
  heir?.$homeStore?.getProxy().takesAsTheyAre() ? undefined : heir;

export const hasArrived = (removed: Model): boolean => findHeir(removed)?.phantom === false;

/** What has to arrive elsewhere before a removed record goes. What is saved there may just be on its way out. */
export function findAwaited(removed: Model): Model | undefined {
  const heir = findHeir(removed);
  return heir && !heir.$isAway && (heir.phantom || isOnTheWay(heir)) ? heir : undefined;
}

/** What stands for a record where the server may still have it, with the values that the record had then. */
const getStandIns = (record: Model): [Model, Values][] =>
  [...(record.$standIns ?? [])].filter(
    ([standIn]) => standIn.$isAway && standIn.$homeStore?.mayBeSaved(standIn),
  );

/** A record has been saved. What has waited for that is removed now from the places that it has left. */
export function noteSaved(record: Model): void {
  for (const [standIn] of getStandIns(record.$heir ?? record)) {
    standIn.$homeStore?.destroyArrived();
  }
}

function addStandIn(record: Model, standIn: Model, before: Values): void {
  record.$standIns ??= new Map();
  record.$standIns.set(standIn, before);
  standIn.$heir = record;
}

/** A removed record stands for no other one any more, and stays. */
function endMove(removed: Model): void {
  removed.$heir?.$standIns?.delete(removed);
  removed.$heir = undefined;
  removed.$homeStore?.forgetRemoval(removed);
}

/** Puts a stand-in where a record was. */
function leaveStandIn(record: Model, home: ProxyStore): Model {
  const standIn = Object.assign(record.makeStandIn(), { $homeStore: home, $isAway: true });
  addStandIn(record, standIn, { ...record.data });
  const removed = home.getRawRemovedRecords() ?? [];
  const index = removed.indexOf(record);
  if (index >= 0) {
    removed[index] = standIn;
  }
  standFor(record, standIn, home);
  return standIn;
}

/** Gives another record the part of one in all that waits to be saved, and the answer that is still to come. */
export function standFor(record: Model, other: Model, { saves }: ProxyStore): void {
  for (const save of saves ?? []) {
    save.replace(record, other);
  }
  passOnAnswer(record, other);
}
