import type { Model, Values } from '../model/Model';
import { isOnTheWay, passOnAnswer } from '../operation/onTheWay';
import type { ProxyStore } from './ProxyStore';
import type { Store } from './Store';

/** How a record has gone from place to place. A place is where the proxies of some stores save to. */
interface Journey {
  readonly record: Model;
  /** The store that it came into last. */
  store?: ProxyStore;
  /** Whether it is still to come there, once a folder has opened. */
  isExpected?: boolean;
  /** What stands for it in the places that it has left, with the values that it had then. */
  readonly standIns: Map<Model, Values>;
}

/** By the record, and by each of its stand-ins. */
const journeys = new WeakMap<Model, Journey>();

/** Records that another store has got while they were in one, by the code that is running now. */
const shared = new Map<Model, ProxyStore>();

/** Whether records of one store are new in the other. */
const isFar = (store: ProxyStore, home: ProxyStore): boolean =>
  !store.sharesRecordsWith(home) && !store.getProxy().takesAsTheyAre();

/**
 * What becomes of records that go from one store to another. Where both save to the same place they stay what they are,
 * and only their changes are saved. In another place they are new. The old one removes them as soon as they have arrived;
 * until then a stand-in is what they were, and one that comes back takes its place.
 */
export const recordMoves = {
  /** Whether both stores save to the same place. */
  sharesRecordsWith(this: ProxyStore, other: ProxyStore): boolean {
    return this === other || this.getProxy().isSameAs(other.getProxy());
  },

  /** A record has gone. The next save has it destroyed, unless that is being done already. */
  noteRemoval(this: ProxyStore, record: Model): void {
    const home = this.guests?.get(record);
    this.guests?.delete(record);
    if (home && isFar(this, home)) {
      return;
    }
    const target = shared.get(record);
    if (!target) {
      partGuest(record);
    }
    const removed = this.getRawRemovedRecords();
    const left = record.leftStores ?? [];
    record.leftStores = left.includes(this) ? left : [...left, this];
    if (record.erasing) {
      this.leaveOut(record);
    } else if (removed && this.mayBeSaved(record) && !this.hasHeir(record)) {
      removed.push(record);
      this.noteChange();
    }
    // A record that is added there and removed here has been moved.
    if (target !== this) {
      target?.noteArrival(record);
    }
  },

  /** A record has come. Answers what stands for it in another place that it has left. */
  noteArrival(this: ProxyStore, record: Model): Model | undefined {
    const left = record.leftStores;
    if (!left) {
      return undefined;
    }
    this.guests?.delete(record);
    const isNear = (store: ProxyStore) => store.sharesRecordsWith(this);
    const far = left.filter((store) => !isNear(store));
    const isMoved = far.length === left.length;
    const standIn = far.some((store) => store.mayBeSaved(record)) ? leaveStandIn(record, far) : undefined;
    callOffRemoval(record);
    if (standIn && isMoved) {
      passOnAnswer(record, standIn);
    }
    const near = isMoved ? comeBack(record, isNear) : left.filter(isNear);
    record.leftStores = undefined;
    for (const store of near) {
      if (store !== this) {
        store.leaveOut(record);
        store.noteExchange(this);
      }
    }
    if (!near.length && !this.getProxy().takesAsTheyAre()) {
      record.startAnew();
    }
    this.noteHolder(record);
    for (const store of far) {
      if (store.destroyed) {
        // Nobody saves it any more.
        store.destroyOwed();
      }
    }
    return standIn;
  },

  /** A record has come, or isn't expected any more. */
  noteHolder(this: ProxyStore, record: Model): void {
    const journey = journeys.get(record);
    if (journey?.record === record) {
      journey.store = this;
      journey.isExpected = false;
    }
  },

  /** A record has come that is in another store, too. It may be about to leave that. */
  noteShared(this: ProxyStore, record: Model): void {
    if (!shared.size) {
      queueMicrotask(endTurn);
    }
    shared.set(record, this);
    const home = record.findStore();
    if (home) {
      this.guests ??= new Map();
      this.guests.set(record, home);
    }
  },

  /**
   * Whether the record is that of another place, and this one's server doesn't have it yet. Until it is removed there,
   * stores of one address have the same records, whatever parameters choose them.
   */
  isGuest(this: ProxyStore, record: Model | undefined): boolean {
    const home = record && this.guests?.get(record);
    const isSame =
      home && !record.leftStores?.includes(home) && this.getProxy().isSameAs(home.getProxy(), true);
    return !!home && !isSame && isFar(this, home);
  },

  /** Records that are still in another place get new ones here, which a save creates. */
  settleGuests(this: ProxyStore): void {},

  /** A record that is to come is made from one of another store, which may go from there as if it had been moved. */
  noteHeir(this: ProxyStore, record: Model, heir: Model): void {
    const journey = journeys.get(heir) ?? {
      record: heir,
      store: this,
      isExpected: true,
      standIns: new Map(),
    };
    const former = journeys.get(record);
    // What stands for the record elsewhere stands for its heir from now on.
    const standIns = former?.record === record ? former.standIns : [];
    former?.standIns.delete(record);
    for (const [standIn, before] of [...standIns, [record, { ...record.data }] as const]) {
      journey.standIns.set(standIn, before);
      journeys.set(standIn, journey);
    }
    journeys.set(heir, journey);
  },

  /** Whether the record lives on in another one, which the server knows by the same id. */
  hasHeir(this: ProxyStore, record: Model): boolean {
    const { record: heir, store } = journeys.get(record) ?? {};
    return !!heir && heir !== record && !heir.leftStores && !heir.phantom && !!store?.sharesRecordsWith(this);
  },

  forgetRemoval(this: ProxyStore, record: Model): void {
    this.cleared?.delete(record);
    const removed = this.getRawRemovedRecords() ?? [];
    const index = removed.indexOf(record);
    if (index >= 0) {
      removed.splice(index, 1);
    }
  },

  // ---- Removals that wait for an arrival

  /** Whether the store has the record, shown or not, or is saving it. */
  isKeeping(this: ProxyStore, record: Model): boolean {
    const isUnplaced = this.unplaced?.get(String(record.getSavedId())) === record;
    return this.isBeingSaved(record) || (!this.destroyed && (isUnplaced || this.fireChangeEvent(record)));
  },

  /** Whether a removed record can go now: once the server has it, and what it has become elsewhere is there. */
  isDue(this: ProxyStore, removed: Model): boolean {
    return !removed.phantom && !findAwaited(removed);
  },

  /** Whether a removed record goes by itself, once something has arrived elsewhere. */
  isWaiting(this: ProxyStore, removed: Model): boolean {
    return !!this.owed?.has(removed) || !this.isDue(removed);
  },

  /** What another store gave up before it was saved there is back. */
  forgetLostMoves(this: ProxyStore): void {
    for (const record of this.getRawRemovedRecords()?.slice() ?? []) {
      const awaited = findAwaited(record);
      const { store, isExpected } = journeys.get(record) ?? {};
      if (awaited && !isExpected && !store?.isKeeping(awaited)) {
        endJourney(record);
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

  /** A record has gone to another store of the same place. */
  noteExchange(this: ProxyStore, _other: ProxyStore): void {},
};

export type RecordMoves = typeof recordMoves;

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
export function findHeir(removed: Model): Model | undefined {
  const { record, store } = journeys.get(removed) ?? {};
  return record !== removed && !store?.getProxy().takesAsTheyAre() ? record : undefined;
}

export const hasArrived = (removed: Model): boolean => findHeir(removed)?.phantom === false;

/** What has to arrive elsewhere before a removed record goes. What is saved there may just be on its way out. */
export function findAwaited(removed: Model): Model | undefined {
  const heir = findHeir(removed);
  return heir && !heir.leftStores && (heir.phantom || isOnTheWay(heir)) ? heir : undefined;
}

/** A removed record stands for no other one any more, and stays. */
function endJourney(removed: Model): void {
  journeys.get(removed)?.standIns.delete(removed);
  journeys.delete(removed);
  callOffRemoval(removed);
}

export function callOffRemoval(removed: Model): void {
  for (const store of removed.leftStores ?? []) {
    store.forgetRemoval(removed);
  }
}

/** What stands for a record where the server may still have it, with its values then and the stores that it left. */
function getStandIns(record: Model): [Model, Values, readonly ProxyStore[]][] {
  const { standIns } = journeys.get(record) ?? {};
  return [...(standIns ?? [])].flatMap(([standIn, before]) => {
    const stores = standIn.leftStores ?? [];
    if (stores.some((store) => store.mayBeSaved(standIn))) {
      return [[standIn, before, stores]];
    }
    if (standIn.leftStores) {
      standIns?.delete(standIn);
    }
    return [];
  });
}

/** A record has been saved. What has waited for that is removed now from the places that it has left. */
export function noteSaved(record: Model): void {
  for (const [, , stores] of getStandIns(record)) {
    for (const store of stores) {
      store.destroyOwed();
    }
  }
}

/** Puts a stand-in where a record was. */
function leaveStandIn(record: Model, stores: readonly ProxyStore[]): Model {
  const standIn = record.makeStandIn();
  const journey = journeys.get(record) ?? { record, standIns: new Map() };
  journeys.set(record, journey);
  journeys.set(standIn, journey);
  journey.standIns.set(standIn, { ...record.data });
  standIn.leftStores = stores;
  for (const store of stores) {
    const removed = store.getRawRemovedRecords() ?? [];
    const index = removed.indexOf(record);
    if (index >= 0) {
      removed[index] = standIn;
    }
  }
  replaceInSaves(record, standIn, stores);
  return standIn;
}

/** Puts a record back where a stand-in is what it was. Answers the stores that it has left there, if there is one. */
function comeBack(record: Model, isNear: (store: ProxyStore) => boolean): readonly ProxyStore[] {
  for (const [standIn, before, stores] of getStandIns(record)) {
    if (stores.some(isNear)) {
      endJourney(standIn);
      record.replaceStandIn(standIn, before);
      replaceInSaves(standIn, record, stores);
      passOnAnswer(standIn, record);
      return stores;
    }
  }
  return [];
}

/** Gives another record the part of one in all that waits to be saved. */
function replaceInSaves(record: Model, other: Model, stores: readonly ProxyStore[]): void {
  for (const save of stores.flatMap((store) => store.saves ?? [])) {
    save.replace(record, other);
  }
}
