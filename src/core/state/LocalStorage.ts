import { Base } from '../class/Base';
import { define } from '../class/define';
import { apply } from '../lang';

export interface LocalStorageOptions {
  id?: string;
  prefix?: string;
  session?: boolean;
  lazyKeys?: boolean;
  _users?: number;
}

/** The page's storage; none where the browser blocks it. */
function pageStorage(session: boolean): Storage | null {
  try {
    return session ? window.sessionStorage : window.localStorage;
  } catch {
    return null;
  }
}

/**
 * Items of one owner within the page's storage, told apart by a prefix. One without id and prefix owns every key of
 * the page.
 */
export class LocalStorage extends Base {
  static {
    define(this, 'Dova.util.LocalStorage', {
      id: null,
      prefix: '',
      session: false,
      lazyKeys: true,
      _store: null,
      _keys: null,
      _users: 0,
    });
  }

  static readonly cache: Record<string, LocalStorage> = Object.create(null);
  /** Whether the browser offers storage; to be tested before use. */
  static supported = pageStorage(false) !== null;

  declare id: string | null;
  declare prefix: string;
  declare session: boolean;
  /** Whether a removal drops the list of keys instead of changing it. */
  declare lazyKeys: boolean;
  declare private _store: Storage | null;
  declare private _keys: string[] | null;
  declare private _users: number;

  /** The instance of an id, shared by all who ask; each of them calls `release` in the end. */
  static get(given: string | LocalStorageOptions): LocalStorage {
    const config = typeof given === 'string' ? { id: given } : given;
    const held = LocalStorage.cache[config.id as string];
    if (held) {
      held._users++;
      return held;
    }
    return new LocalStorage({ ...config, _users: 1 });
  }

  override construct(config?: LocalStorageOptions): void {
    apply(this, config);
    if (this._users && this.id !== null) {
      LocalStorage.cache[this.id] = this;
    }
    this.init();
  }

  init(): void {
    if (!this.prefix && this.id) {
      this.prefix = `${this.id}-`;
    }
    this._store = pageStorage(this.session);
  }

  override destroy(): void {
    if (this.id !== null && LocalStorage.cache[this.id] === this) {
      delete LocalStorage.cache[this.id];
    }
    this._store = null;
    this._keys = null;
    super.destroy();
  }

  getKeys(): string[] {
    if (!this._keys) {
      const keys: string[] = [];
      const store = this._store;
      for (let i = (store?.length ?? 0) - 1; i >= 0; i--) {
        const key = store?.key(i) as string;
        if (key.length > this.prefix.length && key.startsWith(this.prefix)) {
          keys.push(key.slice(this.prefix.length));
        }
      }
      this._keys = keys;
    }
    return this._keys;
  }

  release(): void {
    if (--this._users <= 0) {
      this.destroy();
    }
  }

  /** Does nothing: the browser keeps each change at once. */
  save(): void {}

  clear(): void {
    const keys = this.getKeys();
    for (let i = keys.length - 1; i >= 0; i--) {
      this._store?.removeItem(this.prefix + keys[i]);
    }
    this._keys = [];
  }

  key(index: number): string | null {
    return this.getKeys()[index] ?? null;
  }

  getItem(key: string): string | null {
    return this._store?.getItem(this.prefix + key) ?? null;
  }

  setItem(key: string, value: string): void {
    const store = this._store;
    const before = store?.length ?? 0;
    store?.setItem(this.prefix + key, value);
    if (this._keys && store && store.length > before) {
      this._keys.push(key);
    }
  }

  removeItem(key: string): void {
    const store = this._store;
    const before = store?.length ?? 0;
    store?.removeItem(this.prefix + key);
    if (this._keys && store && store.length < before) {
      if (this.lazyKeys) {
        this._keys = null;
      } else {
        this._keys.splice(this._keys.indexOf(key), 1);
      }
    }
  }
}
