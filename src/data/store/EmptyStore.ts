import { define } from '../../core/class/define';
import { emptyFn } from '../../core/lang';
import { Store } from './Store';

/** Stands in where components have no store. Everybody shares it, so that nothing fills or ends it. */
export class EmptyStore extends Store {
  static {
    define(this, 'Dova.data.EmptyStore', {
      alias: 'store.empty',
      isEmptyStore: true,
      fields: [],
      insert: () => [],
      loadRecords: emptyFn,
      scheduleLoad: emptyFn,
      flushLoad: emptyFn,
      destroy: emptyFn,
      load(this: EmptyStore) {
        return this;
      },
    });
  }
}
