import { Base } from './class/Base';
import { define } from './class/define';
import { emptyFn } from './lang';
import { Dova } from './namespace';

/** Binds an object to a data store, and moves its listeners along when that changes. */
export class StoreHolder extends Base {
  static {
    define(this, 'Dova.util.StoreHolder', { mixinId: 'storeholder', autoDestroyBoundStore: false });
  }

  /** Binds a store, an id or a config of one. With `initial` the property holds what was configured, not a bound store. */
  bindStore(this: any, given: any, initial?: boolean, property = 'store'): any {
    const old = initial ? null : this[property];
    if (given === old && given !== undefined) {
      return this;
    }
    if (old) {
      if (this.onUnbindStore !== emptyFn) {
        this.onUnbindStore(old, initial, property);
      }
      if (!old.destroyed) {
        if (this.autoDestroyBoundStore && property === 'store' && old.autoDestroy) {
          old.destroy();
        } else {
          this.unbindStoreListeners(old);
        }
      }
    }
    const store = given ? Dova.data.StoreManager.lookup(given) : null;
    this[property] = store;
    if (store) {
      this.bindStoreListeners(store);
      if (this.onBindStore !== emptyFn) {
        this.onBindStore(store, old, initial);
      }
    }
    if (this.isObservable && (store || old)) {
      this.fireEvent('storechange', this, store, old ?? null);
    }
    return this;
  }

  getStore(this: any): any {
    return this.store;
  }

  setStore(this: any, store: any): any {
    return this.bindStore(store);
  }

  bindStoreListeners(this: any, store: any): void {
    const listeners = this.getStoreListeners(store);
    if (listeners) {
      this.storeListeners = { scope: this, ...listeners };
      store.on(this.storeListeners);
    }
  }

  unbindStoreListeners(this: any, store: any): void {
    if (this.storeListeners) {
      store.un(this.storeListeners);
    }
  }

  getStoreListeners(_store: any): object | undefined {
    return undefined;
  }
}

Object.assign(StoreHolder.prototype, { onBindStore: emptyFn, onUnbindStore: emptyFn });
