import { apply, emptyFn } from './lang';
import { registerName } from './registry';

interface Entry {
  key: string | null;
  value: any;
  next: Entry;
  prev: Entry;
}

/** Keeps the values that were asked for last, and has missing ones made. */
export class Cache {
  declare maxSize: number;
  declare count: number;
  /** Sentinel of a ring of entries, the one used last first. */
  declare head: Entry;
  declare map: Record<string, Entry>;
  /** Produces the value of a key that isn't held; gets all arguments of `get`. */
  declare miss: (key: string, ...args: any[]) => any;
  /** Called for each entry that leaves. */
  declare evict: (key: string, value: any) => void;

  constructor(config?: Partial<Pick<Cache, 'maxSize' | 'miss' | 'evict'>>) {
    apply(this, config);
    this.head = { key: null, value: null } as Entry;
    this.reset();
  }

  get(key: string, ...args: any[]): any {
    let entry = this.map[key];
    if (entry) {
      if (entry !== this.head.next) {
        unlink(entry);
        this.link(entry);
      }
      return entry.value;
    }
    const value = this.miss(key, ...args);
    entry = { key, value } as Entry;
    this.map[key] = entry;
    this.link(entry);
    this.count++;
    while (this.count > this.maxSize) {
      const last = this.head.prev;
      unlink(last);
      delete this.map[last.key as string];
      this.count--;
      this.evict(last.key as string, last.value);
    }
    return value;
  }

  /** Calls the function with (key, value), the entry used last first, until it answers true. */
  each(fn: (key: string, value: any) => unknown, scope: any = this): void {
    for (let entry = this.head.next; entry !== this.head; entry = entry.next) {
      if (fn.call(scope, entry.key as string, entry.value)) {
        return;
      }
    }
  }

  clear(): void {
    const { evict } = this;
    if (!(evict as any).$nullFn) {
      this.each((key, value) => {
        this.evict(key, value);
      });
    }
    this.reset();
  }

  destroy(): void {
    this.clear();
  }

  private reset(): void {
    this.map = Object.create(null);
    this.count = 0;
    this.head.next = this.head;
    this.head.prev = this.head;
  }

  private link(entry: Entry): void {
    const first = this.head.next;
    entry.next = first;
    entry.prev = this.head;
    first.prev = entry;
    this.head.next = entry;
  }
}

function unlink(entry: Entry): void {
  entry.prev.next = entry.next;
  entry.next.prev = entry.prev;
}

Object.assign(Cache.prototype, { maxSize: 100, evict: emptyFn });
registerName('Dova.util.Cache', Cache);
