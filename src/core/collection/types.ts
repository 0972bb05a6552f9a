import type { Collection } from './Collection';

export type Key = string | number;

/** A contiguous run of items that came or went. */
export interface RunDetails<T = any> {
  items: T[];
  /** Where the run is now, or where it was. */
  at: number;
  /** The run leaves and comes back at another place. */
  isMove?: boolean;
  /** All runs of the same change, which the collection has made already when it tells of the first. */
  runs?: readonly RunDetails<T>[];
  /** For a run that comes: the items it replaces, which went just before. */
  replaced?: T[];
}

/** A change of one item's data, and what follows from it. */
export interface ItemChangeDetails<T = any> {
  item: T;
  key: Key;
  oldKey: Key;
  /** -1 where the filters hid the item. */
  oldIndex: number;
  /** -1 where the filters hide the item now. */
  index: number;
  indexChanged: boolean;
  keyChanged: boolean;
  /** Whether the filters hide the item now. */
  filtered: boolean;
  wasFiltered: boolean;
  /** Names of the changed fields, when known. */
  modified: readonly string[] | null;
}

export interface KeyDetails<T = any> {
  item: T;
  index: number;
  oldKey: Key;
  newKey: Key;
  indexChanged: boolean;
}

/**
 * What collections call on their observers, lowest `observerPriority` first (0 by default). The same changes are
 * events for listeners, with the arguments (collection, details): "add", "remove", "beforeitemchange", "itemchange",
 * "updatekey", "refresh", "sort", "filter", "beginupdate", "endupdate".
 *
 * Runs are told in an order in which a list that follows them, one by one, always gets the same items: removed runs
 * from the last to the first, added ones from the first to the last.
 */
export interface CollectionObserver<T = any> {
  observerPriority?: number;
  onCollectionAdd?(collection: Collection<T>, details: RunDetails<T>): void;
  onCollectionRemove?(collection: Collection<T>, details: RunDetails<T>): void;
  onCollectionBeforeItemChange?(collection: Collection<T>, details: ItemChangeDetails<T>): void;
  onCollectionItemChange?(collection: Collection<T>, details: ItemChangeDetails<T>): void;
  onCollectionUpdateKey?(collection: Collection<T>, details: KeyDetails<T>): void;
  onCollectionRefresh?(collection: Collection<T>): void;
  onCollectionSort?(collection: Collection<T>): void;
  onCollectionFilter?(collection: Collection<T>): void;
  onCollectionBeginUpdate?(collection: Collection<T>): void;
  onCollectionEndUpdate?(collection: Collection<T>): void;
}

export type Direction = 'ASC' | 'DESC';
export type Compare<T = any> = (a: T, b: T) => number;
