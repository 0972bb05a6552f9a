/*
 * Keeps a splitter between neighbouring columns, groups all items into rows and divides the width
 * of a row among its columns. Before the items are rendered, the splitters are brought in line
 * with the owner's collection. A run then finds the rows afresh and stores them on the owner's
 * context entry, hands out widths in `calculateItems`, and at its end copies the measured column
 * heights to the splitters. Widths therefore depend on the rows from `beginLayout`, and splitter
 * heights on columns that have their final size.
 */
import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import type { Dashboard } from '../../dashboard/Dashboard';
import type { ContextEntry } from '../ContextEntry';
import type { SizeModelPair, SizePolicy } from '../types';
import type { AutoEntry } from './AutoLayout';
import { Column, type ColumnLayoutOptions } from './Column';
import type { ContainerSize } from './ContainerLayout';
import { type DashboardItem, type DashboardRow, findRows, shareRow } from './dashboardRows';

/** A row with the entries of its columns and splitters. */
interface Row extends DashboardRow<ColumnEntry['target']> {
  /**
   * In the order of `items`, so the last place tells which splitter ends the row.
   */
  entries: ColumnEntry[];
}

interface ColumnEntry extends ContextEntry {
  readonly target: Component & DashboardItem & { rowIndex?: number };
}

/** What the layout notes of its owner. */
interface DashboardEntry extends AutoEntry {
  rows: Row[];
}

/** Arranges columns in rows, with a splitter between each two. */
export class DashboardLayout extends Column {
  static {
    define(this, 'Dova.layout.container.Dashboard', {
      alias: 'layout.dashboard',
      type: 'dashboard',
      firstColumnCls: 'w-dashboard-column-first',
      lastColumnCls: 'w-dashboard-column-last',
    });
  }

  declare owner: Dashboard;
  declare firstColumnCls: string;
  declare lastColumnCls: string;
  /** The state of the items that the splitters were last brought up to. */
  declare splitterGen?: number;

  getSplitterConfig(): { wtype: 'columnsplitter' } {
    return { wtype: 'columnsplitter' };
  }

  /** A column without a width of its own has all of its row. */
  override getItemSizePolicy(item: ColumnEntry['target'], ownerSizeModel?: SizeModelPair): SizePolicy {
    const { width } = ownerSizeModel ?? this.owner.getSizeModel();
    // Where the owner's width follows from its content there is no room to share, so columns keep
    // their own width, as splitters do anyway.
    return item.isSplitter || width.shrinkWrap ? this.autoSizePolicy : this.columnWidthSizePolicy;
  }

  getColumns(entries: readonly ColumnEntry[]): ColumnEntry[] {
    return entries.filter(({ target }) => !target.isSplitter);
  }

  // ---- Splitters

  override getRenderTree(): any[] | undefined {
    // This must come before the inherited method reads the items, or new splitters would be absent
    // from what is rendered.
    this.updateSplitters();
    return super.getRenderTree();
  }

  override renderChildren(): void {
    this.updateSplitters();
    super.renderChildren();
  }

  private updateSplitters(): void {
    const { items } = this.owner;
    if (this.splitterGen !== items.generation) {
      this.syncSplitters();
      // Read again after the sync, whose own inserts and removals change the collection; the
      // earlier value would make the next call sync once more.
      this.splitterGen = items.generation;
    }
  }

  /** Puts a splitter between each two columns, and removes all others. */
  syncSplitters(): void {
    const { owner } = this;
    // A copy, since the loop changes the collection. With S for a splitter, S A B S becomes A S B:
    // the first S has no column before it, A is directly followed by B, and the last S has nothing
    // after it. Of two adjacent splitters the first goes.
    const items = [...owner.items.items];
    owner.suspendLayouts();
    try {
      items.forEach((item, index) => {
        const next = items[index + 1];
        if (!item.isSplitter) {
          if (next && !next.isSplitter) {
            // The position is looked up in the live collection, because earlier inserts and
            // removals have shifted it away from the copy's `index`.
            owner.insert(owner.items.indexOf(next), this.getSplitterConfig());
          }
        } else if (!next || next.isSplitter || !items.slice(0, index).some(({ isSplitter }) => !isSplitter)) {
          owner.remove(item);
        }
      });
    } finally {
      owner.resumeLayouts();
    }
  }

  // ---- Rows

  override beginLayout(ownerContext: DashboardEntry): void {
    super.beginLayout(ownerContext);
    const { context, childItems } = ownerContext;
    const rows = findRows(
      childItems.map(({ target }) => target),
      this.owner.getMaxColumns?.(),
    );
    ownerContext.rows = rows.map((row) => ({
      ...row,
      entries: row.items.map((item) => context.getCmp(item)),
    }));
    for (const { index, items } of ownerContext.rows) {
      for (const item of items) {
        item.rowIndex = index;
      }
      // Splitters are left out, so that one at the end of a row doesn't take the mark from the
      // last column.
      this.syncFirstLast(items.filter(({ isSplitter }) => !isSplitter));
    }
  }

  /** Marks the columns at the ends of a row. */
  syncFirstLast(columns: readonly Component[]): void {
    // Toggling also takes the marks off columns that have moved inwards. A column alone in its row
    // gets both.
    columns.forEach((column, index) => {
      column.toggleCls(this.firstColumnCls, index === 0);
      column.toggleCls(this.lastColumnCls, index === columns.length - 1);
    });
  }

  override calculateItems(ownerContext: DashboardEntry, size: ContainerSize): boolean {
    const { rows } = ownerContext;
    if (ownerContext.widthModel.shrinkWrap) {
      return true;
    }
    if (!size.gotWidth) {
      return false;
    }
    for (const { entries } of rows) {
      const shared = entries.filter((entry) => entry.widthModel.calculated);
      // The splitter at the end of a row has no height, and takes no room.
      const fixed = entries.filter(
        (entry, index) =>
          !entry.widthModel.calculated && !(entry.target.isSplitter && index === entries.length - 1),
      );
      // A width that isn't known yet is undefined and turns the sum into NaN, which ends this pass
      // without an answer for the rows that remain.
      const used = fixed.reduce(
        (sum, entry) => sum + entry.getProp('width') + entry.getMarginInfo().width,
        0,
      );
      if (Number.isNaN(used)) {
        return false;
      }
      // With 1000 pixels of room and one fixed splitter of 10, 990 are shared. A share includes
      // the column's margins, so these are subtracted before the width is set.
      const widths = shareRow(
        shared.map(({ target }) => target.columnWidth ?? 1),
        Math.max(0, size.width - used),
      );
      shared.forEach((entry, index) => {
        entry.setWidth((widths[index] as number) - entry.getMarginInfo().width);
      });
    }
    // `size.width` came without the padding, which is added back here.
    ownerContext.setContentWidth(size.width + ownerContext.paddingContext.getPaddingInfo().width);
    return true;
  }

  override finishedLayout(ownerContext: DashboardEntry): void {
    const { rows } = ownerContext;
    super.finishedLayout(ownerContext);
    // The columns of all rows are measured before the first splitter is written, so that no write
    // disturbs a later reading.
    const measured = rows.map(({ entries }) => {
      const columns = this.getColumns(entries);
      for (const { target, props } of columns) {
        target.width = props.width ?? target.el.getWidth();
      }
      return Math.max(...columns.map(({ target, props }) => props.height ?? target.el.getHeight()));
    });
    rows.forEach(({ entries }, index) => {
      entries.forEach(({ target }, place) => {
        if (target.isSplitter) {
          // A height of 300 comes with a bottom margin of -299, which leaves the splitter 1 pixel
          // in the flow. One at the end of its row gets 0 and is hidden.
          const height = place === entries.length - 1 ? 0 : (measured[index] as number);
          // The row is as high as its columns, whatever the splitters are.
          target.el.setStyle({
            height: `${height}px`,
            'margin-bottom': height ? `${1 - height}px` : '',
            visibility: height ? '' : 'hidden',
          });
        }
      });
    });
  }
}

declare module '../types' {
  interface Layouts {
    dashboard: ColumnLayoutOptions;
  }
}
