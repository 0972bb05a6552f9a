import type { Store } from '../../data/store/Store';
import type { Column } from './Column';

/** For column types whose cells hold what the type renders, and nothing that an update should keep. */
export const contentUpdater = {
  /** Writes a single cell after a change of its record. */
  updater(
    this: Column,
    cell: HTMLElement,
    value: unknown,
    record?: any,
    view: any = this.getView(),
    store?: Store,
  ): void {
    const content = this.defaultRenderer?.(
      value,
      null as never,
      record,
      undefined as never,
      undefined as never,
      store,
      view,
    ) as string;
    const inner = cell.querySelector(view.innerSelector) as HTMLElement;
    inner.innerHTML = content || this.emptyCellText;
  },
};
