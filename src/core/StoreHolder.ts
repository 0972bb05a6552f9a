import type { AbstractStore } from '../data/store/AbstractStore';
import { Base } from './class/Base';
import { define } from './class/define';
import { emptyFn, raise } from './lang';
import type { Listeners } from './Observable';
import { registeredNames } from './registry';

/** Binds an object to a data store, and moves its listeners along when that changes. */
export class StoreHolder extends Base {
  static {
    define(this, 'Dova.util.StoreHolder', { mixinId: 'storeholder', autoDestroyBoundStore: false });
  }

  declare autoDestroyBoundStore: boolean;
  declare storeListeners?: Listeners;
  /** A holder may bind several stores, each in a property of its own. */
  declare listenersByStore?: WeakMap<AbstractStore, Listeners>;

  /**
   * Binds a store, an id or a config of one. With `initial` the property holds what was configured, not a bound store.
   * The property can be any of the holder's, of which nothing else is known here.
   */
  bindStore(this: any, given: any, initial?: boolean, property = 'store'): any {
    const old = !initial && this[property]?.isStore ? this[property] : null;
    const store = given
      ? (registeredNames.get('Dova.data.StoreManager').lookup(given) ??
        raise(`No store has the id "${given}"`))
      : null;
    if (store && store === old) {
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
    this[property] = store;
    if (store) {
      this.bindStoreListeners(store);
      if (this.onBindStore !== emptyFn) {
        this.onBindStore(store, old, initial);
      }
    }
    if (this.isObservable && (store || old)) {
      this.fireEvent('storechange', this, store, old);
    }
    return this;
  }

  getStore(this: { store: any }): any {
    return this.store;
  }

  setStore(this: Pick<StoreHolder, 'bindStore'>, store: any): any {
    return this.bindStore(store);
  }

  bindStoreListeners(store: AbstractStore): void {
    const listeners = this.getStoreListeners(store);
    if (listeners) {
      this.storeListeners = { scope: this, ...listeners };
      this.listenersByStore ??= new WeakMap();
      this.listenersByStore.set(store, this.storeListeners);
      store.on(this.storeListeners);
    }
  }

  unbindStoreListeners(store: AbstractStore): void {
    const listeners = this.listenersByStore?.get(store);
    if (listeners) {
      store.un(listeners);
      this.listenersByStore?.delete(store);
    }
  }

  getStoreListeners(_store: any): Listeners | undefined {
    return undefined;
  }
}

Object.assign(StoreHolder.prototype, { onBindStore: emptyFn, onUnbindStore: emptyFn });
