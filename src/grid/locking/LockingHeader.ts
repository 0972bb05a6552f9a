/*
 * Presents the root headers of a locking panel's two halves as one header container, keeping no
 * columns of its own. Column queries go to both roots and join the results, locked side first,
 * while enabling and disabling are passed on to each. Events of both roots are relayed, so a
 * listener here hears either half. Saved column state is split by side before each root applies
 * its own part. Both halves must already have their headers when this is constructed.
 */
import { define } from '../../core/class/define';
import { destroy, resumeLayouts, suspendLayouts } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import { ColumnManager } from '../ColumnManager';
import type { Column } from '../column/Column';
import { regroup } from '../header/columnState';
import { HeaderContainer } from '../header/HeaderContainer';
import { headerEvents } from '../panel/relayedEvents';
import type { LockingPanel } from './Lockable';

/**
 * Pairs each name with its vetoable form: ['hide', 'show'] becomes ['hide', 'beforehide', 'show',
 * 'beforeshow'].
 */
const withBefore = (names: readonly string[]) => names.flatMap((name) => [name, `before${name}`]);

/** Stands for the root headers of both halves, the locked columns first. It has no items and is never rendered. */
export class LockingHeader extends HeaderContainer {
  static {
    define(this, 'Dova.grid.locking.HeaderContainer', {
      headerCtRelayEvents: [
        ...['blur', 'focus', 'move', 'resize', 'boxready', 'afterrender', 'afterlayout', 'added', 'removed'],
        ...withBefore(['destroy', 'render', 'hide', 'show', 'activate', 'deactivate', 'add', 'remove']),
        ...withBefore(['statesave', 'staterestore']),
        ...['enable', 'disable', 'menucreate'],
        ...headerEvents,
      ],
    });
  }

  declare headerCtRelayEvents: readonly string[];
  /** The panel around both halves. */
  declare lockable: LockingPanel;
  declare columnManager: ColumnManager;
  declare visibleColumnManager: ColumnManager;
  declare lockedEventRelayers: ListenerHandle;
  declare normalEventRelayers: ListenerHandle;

  constructor(panel: LockingPanel) {
    super(panel as object);
  }

  /**
   * The panel is kept as a reference and not passed to the inherited construct, so its properties
   * are not taken for options of this header.
   */
  override construct(panel: LockingPanel | object = {}): void {
    super.construct();
    this.lockable = panel as LockingPanel;
    const { lockedGrid, normalGrid } = this.lockable;
    const roots = [lockedGrid.headerCt, normalGrid.headerCt] as const;
    // Managers present by now are replaced by ones that span both roots, so they are destroyed
    // first.
    destroy(this.columnManager, this.visibleColumnManager);
    this.columnManager = new ColumnManager(false, ...roots);
    this.visibleColumnManager = new ColumnManager(true, ...roots);
    Object.assign(this.lockable, {
      columnManager: this.columnManager,
      visibleColumnManager: this.visibleColumnManager,
    });
    // Lets the managers of each half reach the joint ones, all columns and visible columns
    // separately.
    for (const root of roots) {
      (root.columnManager as ColumnManager).rootColumns = this.columnManager;
      (root.visibleColumnManager as ColumnManager).rootColumns = this.visibleColumnManager;
    }
    this.lockedEventRelayers = this.relayEvents(roots[0], this.headerCtRelayEvents);
    this.normalEventRelayers = this.relayEvents(roots[1], this.headerCtRelayEvents);
  }

  /** The root headers of the halves, the locked one first. */
  getRoots(): [locked: HeaderContainer, normal: HeaderContainer] {
    const { lockedGrid, normalGrid } = this.lockable;
    return [lockedGrid.headerCt, normalGrid.headerCt];
  }

  /**
   * Empty until construct has set the panel, since there are no halves to ask before that.
   */
  override getRefItems(deep?: boolean): any[] {
    return this.lockable ? this.getRoots().flatMap((root) => root.getRefItems(deep)) : [];
  }

  override getGridColumns(): Column[] {
    return this.getRoots().flatMap((root) => root.getGridColumns());
  }

  override getVisibleGridColumns(): Column[] {
    return this.getRoots().flatMap((root) => root.getVisibleGridColumns());
  }

  // ---- State

  override getColumnsState(): Record<string, any>[] {
    return this.getRoots().flatMap((root) => root.getColumnsState());
  }

  /** Brings the columns back to the sides where they were, then to their groups and places there. */
  override applyColumnsState(states: Record<string, any> | null, storeState?: any): void {
    if (!states) {
      return;
    }
    const roots = this.getRoots();
    const sides = this.splitState(states);
    // The earlier flags are put back afterwards instead of plain false, so a restore already under
    // way on a root stays marked.
    const wereApplying = roots.map((root) => root.applyingState);
    suspendLayouts();
    try {
      try {
        for (const root of roots) {
          root.applyingState = true;
        }
        // Columns change sides first, because each root is then handed only the states of its own
        // side.
        regroup([roots[0], sides[0]], [roots[1], sides[1]]);
        roots.forEach((root, side) => {
          root.applyColumnsState(sides[side] as Record<string, any>, storeState);
        });
      } finally {
        roots.forEach((root, side) => {
          root.applyingState = wereApplying[side];
        });
      }
      // Reached once the flags are back; if applying throws, this is skipped, but layouts still
      // resume.
      for (const root of roots) {
        root.onHeadersChanged(null, false);
      }
    } finally {
      resumeLayouts(true);
    }
  }

  /** The states for each side. A column that nothing was saved about stays on its own. */
  private splitState(
    states: Record<string, any>,
  ): [locked: Record<string, any>, normal: Record<string, any>] {
    const [lockedRoot] = this.getRoots();
    const columns: Column[] = this.getRoots().flatMap((root) => root.query('gridcolumn'));
    const locked: Record<string, any> = Object.create(null);
    const normal: Record<string, any> = Object.create(null);
    for (const [id, state] of Object.entries(states)) {
      const column = columns.find((each) => each.getStateId() === id);
      // A saved false counts as an answer; only null or undefined falls back to the column's
      // present side. With neither a saved side nor a matching column, the state lands on the
      // normal side.
      const isLocked = !!(state.locked ?? column?.isDescendantOf(lockedRoot));
      if (column && !!column.locked !== isLocked) {
        column.locked = isLocked;
      }
      (isLocked ? locked : normal)[id] = state;
    }
    // The order matches getRoots, as the caller pairs roots and sides by index.
    return [locked, normal];
  }

  // ---- Both together

  override disable(...args: any[]): any {
    for (const root of this.getRoots()) {
      root.disable(...args);
    }
    return this;
  }

  override enable(...args: any[]): any {
    for (const root of this.getRoots()) {
      root.enable(...args);
    }
    return this;
  }

  override doDestroy(): void {
    destroy(this.lockedEventRelayers, this.normalEventRelayers);
    super.doDestroy();
  }
}
