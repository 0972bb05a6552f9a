import { isString, resumeLayouts, suspendLayouts } from '../../core/lang';
import type { Column } from '../column/Column';
import { fitColumn } from './forceFit';
import type { HeaderContainer } from './HeaderContainer';

type State = Record<string, any>;

export type ColumnState = typeof columnState;

const saved = ['hidden', 'sortable', 'locked', 'flex', 'width'] as const;

/** Brings columns that people have dragged into other groups, or out of them, back to where they were left. */
export function regroup(
  ...roots: readonly (readonly [headerCt: HeaderContainer, states: Record<string, State>])[]
): void {
  const columns: Column[] = roots.flatMap(([headerCt]) => headerCt.query('gridcolumn'));
  const byId = new Map(columns.map((column) => [column.getStateId(), column]));
  const left = new Set<HeaderContainer>();
  const gather = (owner: HeaderContainer, below: Record<string, State>) => {
    for (const [id, state] of Object.entries(below)) {
      const column = byId.get(id);
      // Columns that nobody has moved stay where this release of the application has them.
      const isMoved = state.isMoved || state.locked != null || column?.ownerCt !== column?.givenOwner;
      if (isMoved && column && column.ownerCt !== owner && !owner.isDescendantOf(column)) {
        left.add(column.ownerCt);
        column.ownerCt.remove(column, { destroy: false, detach: false });
        owner.add(column);
      }
      if (state.columns && column?.isGroupHeader) {
        gather(column, state.columns);
      }
    }
  };
  for (const [headerCt, states] of roots) {
    gather(headerCt, states);
  }
  for (let group of left) {
    while (group.isGroupHeader && !group.items.length && group.ownerCt) {
      const { ownerCt } = group;
      ownerCt.remove(group);
      group = ownerCt;
    }
  }
}

/** Gives columns their saved states and places; those that nothing was saved of stay where they are. */
function arrange(headerCt: HeaderContainer, states: Record<string, State>, storeState?: State): void {
  const before: Column[] = headerCt.items.getRange();
  const stateOf = (column: Column): State => states[column.getStateId() as string] ?? {};
  const known = before.filter((column) => (column.getStateId() as string) in states);
  // Shares are saved in pixels where all columns fill the panel together.
  const isFitted = headerCt.forceFit && known.some((column) => stateOf(column).flex);
  // Several may have the same place by now.
  const order = known.toSorted((a, b) => stateOf(a).index - stateOf(b).index);
  before.forEach((column, index) => {
    if (!known.includes(column)) {
      order.splice(Math.min(index, order.length), 0, column);
      if (isFitted && column.flex) {
        column.flex = headerCt.defaultWidth;
      }
    }
  });
  for (const column of known) {
    column.applyColumnState(stateOf(column), storeState);
  }
  if (order.some((column, index) => column !== before[index])) {
    headerCt.removeAll({ destroy: false, detach: false });
    headerCt.add(order);
  }
}

/** What is kept of the columns, and how wide they are together. */
export const columnState = {
  // ---- State

  /** What of a column differs from its config. */
  getColumnState(this: HeaderContainer): State | null {
    const state: State = { id: this.getStateId() };
    this.savePropsToState(saved, state);
    if (this.ownerCt !== (this as unknown as Column).givenOwner) {
      state.isMoved = true;
    }
    if (this.isGroupHeader && this.items.length) {
      state.columns = this.getColumnsState();
    }
    // Where all columns fill the panel together, hidden ones have no share.
    if (this.hidden) {
      state.width ??= (this as unknown as Column).savedWidth;
    }
    if (state.width != null) {
      delete state.flex;
    }
    return state;
  },

  getColumnsState(this: HeaderContainer): State[] {
    return this.items.items.flatMap((column) => column.getColumnState() ?? []);
  },

  /** Gives the columns their saved states and places. */
  applyColumnsState(this: HeaderContainer, states: Record<string, State> | null, storeState?: State): void {
    if (!states) {
      return;
    }
    const root = this.getRootHeaderCt() as HeaderContainer;
    const wasApplying = root.applyingState;
    suspendLayouts();
    try {
      root.applyingState = true;
      try {
        if (!wasApplying) {
          regroup([this, states]);
        }
        arrange(this, states, storeState);
      } finally {
        root.applyingState = wasApplying;
      }
      if (!wasApplying) {
        // One notice for all that has changed.
        root.onHeadersChanged(null, false);
      }
    } finally {
      resumeLayouts(true);
    }
  },

  // ---- Widths

  /** Gives a column the width of its content. */
  autoSizeColumn(this: HeaderContainer, column: Column): void {
    const { view } = this;
    if (view) {
      view.autoSizeColumn(column);
      if (this.forceFit) {
        this.applyForceFit(column);
      }
    }
  },

  /** Makes room for a column that is shown, or gets the width of its content, while all fill the panel together. */
  applyForceFit(this: HeaderContainer, column: Column): void {
    const view = this.view?.el?.dom;
    const bar = view && view.scrollHeight > view.clientHeight ? view.offsetWidth - view.clientWidth : 0;
    const others = this.getVisibleGridColumns().filter((each) => each !== column);
    const available: number = this.el.dom.clientWidth - bar;
    const wanted = column.hidden
      ? (column.width ?? column.savedWidth)
      : this.view?.getMaxContentWidth(column);
    const { width, flexes } = fitColumn(
      available,
      isString(wanted) ? Math.floor((Number.parseFloat(wanted) / 100) * available) : wanted,
      others.map((each) => ({
        flex: each.flex,
        width: each.getWidth(),
        // Columns of a group that has no share itself can't have one.
        shares: !each.fixed && each.resizable !== false && (!each.isSubHeader || !!each.ownerCt.flex),
      })),
      this.resizer?.minColWidth ?? 40,
      this.defaultWidth,
    );
    suspendLayouts();
    try {
      column.savedWidth = undefined;
      column.setWidth(width);
      others.forEach((each, index) => {
        const flex = flexes[index];
        if (flex != null) {
          each.flex = flex;
          each.setWidth(null);
        }
      });
    } finally {
      resumeLayouts(true);
    }
  },
};
