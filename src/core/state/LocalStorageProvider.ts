import { define } from '../class/define';
import { LocalStorage } from './LocalStorage';
import { Provider } from './Provider';

/** Keeps each piece of state in an item of the browser's local storage. */
export class LocalStorageProvider extends Provider {
  static {
    define(this, 'Dova.state.LocalStorageProvider', { alias: 'state.localstorage' });
  }

  declare store: LocalStorage;

  override construct(config?: object): void {
    super.construct(config);
    this.store = this.getStorageObject();
    this.state = this.readLocalStorage();
  }

  readLocalStorage(): Record<string, any> {
    const state: Record<string, any> = Object.create(null);
    for (const key of this.store.getKeys().toReversed()) {
      state[key] = this.decodeValue(this.store.getItem(key) ?? '');
    }
    return state;
  }

  override set(name: string, value: any): void {
    if (value == null) {
      this.clear(name);
      return;
    }
    // Written first, so that a full storage keeps the old value.
    this.store.setItem(name, this.encodeValue(value));
    super.clear(name);
    super.set(name, value);
  }

  override clear(name: string): void {
    this.store.removeItem(name);
    super.clear(name);
  }

  getStorageObject(): LocalStorage {
    return new LocalStorage({ id: this.prefix.replace(/-$/, ''), prefix: this.prefix });
  }
}
