import { Sorter } from '../../core/collection/Sorter';
import { isString, resumeLayouts, suspendLayouts } from '../../core/lang';
import type { Column } from './Column';

export type ColumnSorting = typeof columnSorting;

/** Sorting the store by a column, and showing how it is sorted. */
export const columnSorting = {
  ariaSortStates: { ASC: 'ascending', DESC: 'descending' } as Record<string, string>,

  /** Called when the sorter is first needed: from then on the column has its place. */
  applySorter(this: Column, given: any): any {
    if (!given || given.isSorter) {
      return given;
    }
    if (!isString(given.sorterFn)) {
      const sorters = this.getRootHeaderCt()?.grid?.store?.getSorters();
      return sorters ? sorters.decodeSorter(given) : new Sorter(given);
    }
    const { sorterFn: name, ...config } = given;
    const sorter: Sorter = new Sorter({
      ...config,
      sorterFn: (a: unknown, b: unknown) => {
        const scope = this.resolveListenerScope();
        const method = scope?.[name];
        if (method) {
          sorter.setSorterFn((...records: unknown[]) => method.apply(scope, records));
        }
        return method ? method.call(scope, a, b) : 0;
      },
    });
    return sorter;
  },

  isSortable(this: Column): boolean {
    return !!this.sortable && this.getRootHeaderCt()?.grid?.sortableColumns !== false;
  },

  /** The field by which the store is sorted for the column. */
  getSortParam(this: Column): string | null {
    return this.dataIndex;
  },

  toggleSortState(this: Column): void {
    if (this.isSortable()) {
      this.sort();
    }
  },

  /** Sorts the panel's store by the column, and its groups if they go by that. Without a direction it turns the one there is. */
  sort(this: Column, direction?: 'ASC' | 'DESC'): void {
    const grid = this.getRootHeaderCt()?.grid;
    const store = grid?.store;
    if (!store) {
      return;
    }
    const grouper = store.getGrouper();
    if (grouper && grouper.property === this.getSortParam()) {
      grouper.setDirection(direction ?? (this.sortState === 'ASC' ? 'DESC' : 'ASC'));
    }
    suspendLayouts();
    this.sorting = true;
    try {
      const mode = grid.multiColumnSort ? 'multi' : 'replace';
      store.sort(this.getSorter() ?? this.getSortParam(), direction, mode);
    } finally {
      this.sorting = false;
      resumeLayouts(true);
    }
    this.syncLockableOwner();
  },

  /** Shows the direction of a sorter; nothing takes the mark away. */
  setSortState(this: Column, sorter?: Sorter | null): void {
    const { ascSortCls, descSortCls, sortState } = this;
    const direction = sorter?.getDirection();
    const state = direction === 'ASC' || direction === 'DESC' ? direction : undefined;
    if (state === sortState) {
      return;
    }
    this.sortState = state;
    this.removeCls([ascSortCls, descSortCls]);
    if (state) {
      this.addCls(state === 'ASC' ? ascSortCls : descSortCls);
    }
    const dom = this.ariaEl?.dom;
    if (state) {
      dom?.setAttribute('aria-sort', this.ariaSortStates[state]);
      const root = this.getRootHeaderCt();
      root?.fireEvent('sortchange', root, this, state);
    } else {
      dom?.removeAttribute('aria-sort');
    }
  },
};
