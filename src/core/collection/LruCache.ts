import { define } from '../class/define';
import { Evented } from '../Evented';
import type { Key } from './types';

export interface LruEntry<T = any> {
  key: Key;
  value: T;
  /** Neighbours in the order of use: used longer ago, and more recently. */
  prev: LruEntry<T> | null;
  next: LruEntry<T> | null;
}

// biome-ignore lint/correctness/noUnusedVariables: merged declarations name the same parameters
export interface LruCache<T> {
  /** How many entries are kept; 0 means all. */
  getMaxSize(): number;
  setMaxSize(size: number): this;
}

/** Values by key; with too many of them, those go that nobody has used for longest. Fires "clear" (cache). */
export class LruCache<T = any> extends Evented {
  static {
    define(this, 'Dova.util.LruCache', { config: { maxSize: 0 } });
  }

  declare map: Record<Key, LruEntry<T>>;
  declare length: number;
  /** The entry used longest ago, and the one used last. */
  declare first: LruEntry<T> | null;
  declare last: LruEntry<T> | null;

  override construct(config?: object): void {
    this.reset();
    super.construct(config);
  }

  updateMaxSize(): void {
    this.purge();
  }

  /** Adds a value, or puts it in the place of the one with the key. */
  add(key: Key, value: T): T {
    const held = this.map[key];
    if (held) {
      held.value = value;
      this.unlink(held);
      this.link(held);
    } else {
      const entry: LruEntry<T> = { key, value, prev: null, next: null };
      this.map[key] = entry;
      this.length++;
      this.link(entry);
      this.purge();
    }
    return value;
  }

  /** The value of a key, which counts as used by this. */
  get(key: Key): T | undefined {
    const entry = this.map[key];
    if (entry && entry !== this.last) {
      this.unlink(entry);
      this.link(entry);
    }
    return entry?.value;
  }

  /** Removes a key's value and answers it. Subclasses may refuse by doing nothing. */
  removeAtKey(key: Key): T | undefined {
    const entry = this.map[key];
    if (entry) {
      this.unlink(entry);
      delete this.map[key];
      this.length--;
    }
    return entry?.value;
  }

  getCount(): number {
    return this.length;
  }

  /** Empties the cache, without an event when told to be silent. */
  clear(silent?: boolean): void {
    this.reset();
    if (!silent) {
      this.fireEvent('clear', this);
    }
  }

  /** Tries each entry once, from the one used longest ago on, but never the last one. */
  private purge(): void {
    const { last } = this;
    const limit = this.getMaxSize() || Number.POSITIVE_INFINITY;
    for (let entry = this.first; entry && entry !== last && this.length > limit; ) {
      const { next } = entry;
      this.removeAtKey(entry.key);
      entry = next;
    }
  }

  private reset(): void {
    this.map = Object.create(null);
    this.length = 0;
    this.first = null;
    this.last = null;
  }

  private link(entry: LruEntry<T>): void {
    entry.prev = this.last;
    entry.next = null;
    if (this.last) {
      this.last.next = entry;
    } else {
      this.first = entry;
    }
    this.last = entry;
  }

  private unlink({ prev, next }: LruEntry<T>): void {
    if (prev) {
      prev.next = next;
    } else {
      this.first = next;
    }
    if (next) {
      next.prev = prev;
    } else {
      this.last = prev;
    }
  }
}
