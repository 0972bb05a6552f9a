/*
 * Holds one column of views and tells the dashboard what their changes mean for it. Added views
 * pass on their expand and collapse events, to which the column answers with a new layout of the
 * whole dashboard. When its last view leaves, it first hands its width to the others in its row
 * and then marks itself for destruction.
 */
import type { Items } from '../component/widgets';
import { Container, type ContainerOptions } from '../container/Container';
import { define } from '../core/class/define';
import { fillRow } from './arrangement';
import type { DashboardPanelOptions } from './DashboardPanel';

export interface DashboardColumnOptions extends Omit<ContainerOptions, 'items'> {
  items: Items<DashboardPanelOptions>;
}

/** Holds the views of a dashboard that lie below each other. It goes with the last of them. */
export class DashboardColumn extends Container {
  static {
    define(this, 'Dova.dashboard.Column', {
      wtype: 'dashboard-column',
      isDashboardColumn: true,
      cls: 'w-dashboard-column',
      layout: 'anchor',
      defaultType: 'dashboard-panel',
      synthetic: true,
      bubbleEvents: ['add', 'remove', 'childmove', 'resize'],
    });
  }

  declare readonly isDashboardColumn: true;
  /** The row that the column was last laid out in. */
  declare rowIndex?: number;

  constructor(options?: Partial<DashboardColumnOptions>) {
    super(options as Partial<ContainerOptions>);
  }

  override initComponent(): void {
    super.initComponent();
    this.on({ expand: this.onViewToggle, collapse: this.onViewToggle, scope: this });
  }

  override onAdd(item: any, index?: number): void {
    super.onAdd(item, index);
    item.enableBubble(['expand', 'collapse']);
  }

  /** The row has another height. */
  private onViewToggle(): void {
    if (this.ownerCt?.isDashboard) {
      this.ownerCt.updateLayout();
    }
  }

  override onRemove(item: any, destroying?: boolean): void {
    super.onRemove(item, destroying);
    const dashboard = this.ownerCt;
    if (!dashboard?.isDashboard) {
      return;
    }
    if (destroying) {
      // Only a view that is being destroyed loses its saved state; one that merely leaves for
      // another column keeps it.
      dashboard.clearViewState(item);
    }
    if (!this.items.length && !this.destroying) {
      this.leaveRow();
      this.destroyAfterRemoving = true;
    }
  }

  /** Gives the column's width to the others of its row. */
  private leaveRow(): void {
    // The row index is from the last layout, or copied by the drop zone to a column it has just
    // made. Without that copy, a new column would get no share when the dragged view's former
    // column empties during the same drop.
    const others = this.ownerCt
      .getColumns()
      .filter((column: DashboardColumn) => column !== this && column.rowIndex === this.rowIndex);
    fillRow(others.map(({ columnWidth }: DashboardColumn) => columnWidth)).forEach((width, index) => {
      others[index].columnWidth = width;
    });
  }
}

declare module '../component/widgets' {
  interface Widgets {
    'dashboard-column': { type: DashboardColumn; options: DashboardColumnOptions };
  }
}
