import { ClassManager, raiseMissing } from '../../core/class/ClassManager';
import { isArray, isString, raise } from '../../core/lang';
import { extendRoot } from '../../core/namespace';
import { utility } from '../../core/registry';
import type { AbstractStore } from './AbstractStore';

const stores = new Map<string, AbstractStore>();
const emptyStoreId = 'dova-empty-store';

/** The stores that have an id, and the way from whatever names or describes a store to the store. */
export const StoreManager = utility(
  'Dova.data.StoreManager',
  {
    /** The registered store of an id. The empty store is always there. */
    get(id: string): any {
      return stores.get(id) ?? (id === emptyStoreId ? makeStore({ type: 'empty', storeId: id }) : undefined);
    },

    register(store: AbstractStore): void {
      stores.set(store.getStoreId() as string, store);
    },

    unregister(store: AbstractStore, id = store.getStoreId()): void {
      if (id && stores.get(id) === store) {
        stores.delete(id);
      }
    },

    /** The store that is given, that has the id, or that a config or an array of rows describes. */
    lookup(given: any, defaultType = 'store'): any {
      if (isArray(given)) {
        return makeStore(describeRows(given));
      }
      if (isString(given)) {
        return StoreManager.get(given);
      }
      if (!given || given.isStore) {
        return given;
      }
      // Nobody else can come by a store without an id, so it ends with the component that it is made for.
      return makeStore({ autoDestroy: !given.storeId, ...given }, defaultType);
    },

    each(fn: (store: any) => unknown, scope?: unknown): void {
      [...stores.values()].every((store) => fn.call(scope ?? store, store) !== false);
    },
  },
  'Dova.StoreManager',
  'Dova.StoreMgr',
);

/** The store for a component that shows it: an id that no store has is a mistake. */
export const findStore = (given: any): any =>
  StoreManager.lookup(given) ?? raise(`No store has the id "${given}"`);

function makeStore({ type, ...config }: { type?: string; [option: string]: any }, defaultType = 'store') {
  const alias = `store.${type ?? defaultType}`;
  const Store = ClassManager.getByAlias(alias) ?? raiseMissing(alias);
  return new Store(config);
}

/** A store config for rows of columns, or for a flat list of values. */
function describeRows(rows: readonly any[]): object {
  const expanded = !isArray(rows[0]);
  const data = expanded ? rows.map((value) => [value, value]) : rows;
  const fields = (data[0] ?? ['', '']).map((_: unknown, index: number) => `field${index + 1}`);
  return { autoCreated: true, expanded, autoDestroy: true, fields, data };
}

const members = { getStore: (given: any, defaultType?: string) => StoreManager.lookup(given, defaultType) };
extendRoot(members);
type Members = typeof members;
declare module '../../core/namespace' {
  interface DovaRoot extends Members {}
}
