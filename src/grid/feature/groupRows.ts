/*
 * Draws the titles and sums of groups inside the items of the records at the groups' edges. The
 * table step calls `setup`, which gathers in `pass` what holds for the whole drawing, and ends
 * with `cleanup`. In between, the row step has `setupRowData` write flags into the row values, and
 * from these it writes the title, the record's own row and the sums, in that order. `setupRowData`
 * and `fillRenderInfo` read `pass`, so they belong between `setup` and `cleanup`.
 */
import { isObject, tell } from '../../core/lang';
import { htmlEncode } from '../../core/StringUtil';
import { markup } from '../../core/text/markup';
import type { BufferedStore } from '../../data/buffered/BufferedStore';
import type { Model } from '../../data/model/Model';
import { fly } from '../../dom/lookups';
import type { Column } from '../column/Column';
import type { RowSynchronizer } from '../locking/RowSynchronizer';
import type { RowValues, TableValues } from '../view/cellValues';
import type { ChainTemplate } from '../view/templateChains';
import type { Grouping } from './Grouping';

/** What titles of groups are made of. */
export interface GroupRenderInfo {
  groupField: string;
  /** The group's value as its column shows it: markup. */
  name: unknown;
  renderedGroupValue: unknown;
  groupValue: unknown;
  columnName: string;
  /** The group's records. */
  rows: readonly Model[];
  children: readonly Model[];
}

/** What holds for all rows that are drawn together. */
interface Pass {
  isGrouped: boolean;
  groupField: string;
  groupedColumn: Column | null;
  /** Records with the groups' sums, by the groups' keys. */
  summaries: Record<string, Model> | null;
}

export interface GroupRowsState {
  /**
   * One object for all groups, filled anew for each title. Whoever keeps a reference sees the
   * values of the group that was drawn last.
   */
  groupRenderInfo: GroupRenderInfo;
  /**
   * Null while no rows are drawn, which the row step takes as not grouped.
   */
  pass: Pass | null;
}

/** The rows with titles and sums, which stand in the items of the groups' first and last records. */
export const groupRows = {
  /** Prepares the drawing of some rows. */
  setup(this: Grouping, _rows: readonly Model[] | null, rowValues: RowValues): void {
    const { view } = this;
    const store = this.getGridStore();
    const isGrouped = !this.disabled && store.isGrouped();
    view.isGrouping = isGrouped;
    // Found once for each drawing, so that `setupRowData` need not search the columns or sums for
    // every record. Without groups no column is sought and no sums are calculated.
    this.pass = {
      isGrouped,
      groupField: this.getGroupField(),
      groupedColumn: isGrouped ? this.getGroupedHeader() : null,
      summaries: isGrouped && this.showSummaryRow ? this.generateSummaryData() : null,
    };
    rowValues.groupHeaderTpl = this.getTitleTpl();
  },

  cleanup(this: Grouping, _rows: readonly Model[] | null, rowValues: RowValues): void {
    this.pass = rowValues.groupRenderInfo = rowValues.groupHeaderTpl = null;
    // The row values belong to the view and serve the next drawing too, so the flag must not
    // outlast this one.
    rowValues.isFirstRow = false;
  },

  /** Finds out what a record's item holds besides its cells. */
  setupRowData(this: Grouping, record: Model, _rowIndex: number, rowValues: RowValues): void {
    const { pass, collapsible } = this;
    // One object serves row after row. The flags are reset before the early return, or a row
    // without groups would keep those of an earlier row.
    rowValues.isFirstRow = rowValues.isLastRow = rowValues.isCollapsedGroup = rowValues.needsWrap = false;
    rowValues.summaryRecord = rowValues.groupHeaderCls = null;
    if (!pass?.isGrouped) {
      return;
    }
    const { isCollapsedPlaceholder: isClosed } = record;
    // A placeholder stands for a whole closed group and carries its key. For other records the key
    // is worked out from the record.
    const groupName = isClosed ? (record.groupKey as string) : this.getGroupString(record);
    const group = this.getGroup(groupName);
    // A placeholder is the only item of its group, so it is first and last at once. Otherwise the
    // group's own records decide by identity, and where there is no group object the neighbours
    // do: with keys A, A, B the second record is the last of A and the third is the first of B.
    const isFirst = isClosed || (group ? group.first() === record : this.isEdge(record, groupName, -1));
    const isLast = isClosed || (group ? group.last() === record : this.isEdge(record, groupName, 1));
    if (isFirst) {
      // The title of a closed group is made from the group's first real record, because renderers
      // read fields from it. The placeholder itself is used only if no such record is found.
      const source = (isClosed && group?.first()) || record;
      this.fillRenderInfo(source, groupName, group?.items ?? []);
      rowValues.groupRenderInfo = this.groupRenderInfo;
      rowValues.collapsibleCls = collapsible ? this.collapsibleCls : this.hdNotCollapsibleCls;
    }
    rowValues.groupName = groupName;
    rowValues.isFirstRow = isFirst;
    rowValues.isLastRow = isLast;
    rowValues.isCollapsedGroup = !!isClosed;
    rowValues.groupHeaderCls = isClosed ? this.hdCollapsedCls : null;
    // A closed group keeps its sums, since its placeholder counts as last. Without
    // `showSummaryRow` there are no summaries, and this is null.
    rowValues.summaryRecord = (isLast && pass.summaries?.[groupName]) || null;
    rowValues.needsWrap = isFirst || !!rowValues.summaryRecord;
  },

  /** Whether a record of a store that has no groups of its own is the first (-1) or last (1) of one. */
  isEdge(this: Grouping, record: Model, groupName: string, step: 1 | -1): boolean {
    const store = this.getGridStore() as unknown as BufferedStore;
    // Both ends of the store are edges: of 100 records, index 99 with step 1 gives 100, and index
    // 0 with step -1 gives -1, and both return true without looking at a neighbour.
    const next = store.indexOf(record) + step;
    if (next < 0 || next >= store.getTotalCount()) {
      return true;
    }
    // A neighbour that is not cached counts as no edge, so no title or sums are drawn on a guess.
    const neighbour = store.rangeCached(next, next, false) ? store.getAt(next) : null;
    return !!neighbour && this.getGroupString(neighbour) !== groupName;
  },

  // Needs a `pass`, which it reads without a check. The grouped column may be null, and then the
  // key serves as name and the field as column name.
  fillRenderInfo(this: Grouping, record: Model, groupName: string, rows: readonly Model[]): void {
    // It can be in the other half of a locked panel.
    const { groupField, groupedColumn: column } = this.pass as Pass;
    const store = this.getGridStore();
    const groupValue = record.get(groupField);
    const scope = column?.usingDefaultRenderer ? column : (column?.scope ?? this.grid);
    // A month is none of its days. What stands for an object only the column knows.
    const isValue = isObject(groupValue) || !store.getGrouper()?.hasOwnGroups();
    // The renderer gets -1 as row and column index, because a title is no cell. The name is used
    // as markup, so the plain key is encoded when no renderer makes it.
    const name =
      column?.renderer && isValue
        ? tell(column.renderer, scope, [groupValue, {}, record, -1, -1, store, column.getView()])
        : htmlEncode(groupName);
    Object.assign(this.groupRenderInfo, {
      groupField,
      name,
      renderedGroupValue: name,
      groupValue,
      columnName: column?.text ?? groupField,
      rows,
      children: rows,
    });
  },

  // The single cell spans all columns of the view, which is why `onColumnHideShow` has to correct
  // `colSpan` on titles already drawn. A closed group gets the record index -1, as its row stands
  // for no single record. An empty title becomes a no-break space.
  writeGroupHeader(this: Grouping, values: RowValues, out: unknown[]): void {
    const { view } = this;
    const { record, recordIndex, isCollapsedGroup, groupHeaderCls, groupName, collapsibleCls } = values;
    const title = values.groupHeaderTpl.apply(values.groupRenderInfo);
    const tip = isCollapsedGroup ? this.expandTip : this.collapseTip;
    view.renderColumnSizer(values, out);
    out.push(
      markup`<tr data-boundView="${view.id}" data-recordId="${record.internalId}" data-recordIndex="${isCollapsedGroup ? -1 : recordIndex}" class="${groupHeaderCls ?? ''}" role="${view.rowAriaRole}">`,
      markup`<td class="${this.ctCls}" colspan="${view.getGridColumns().length}" role="${view.cellAriaRole}">`,
      markup`<div data-groupname="${groupName}" class="w-grid-group-hd ${collapsibleCls}" nottabindex="0" hidefocus="on" ${values.ariaCellInnerAttr ?? ''}>`,
      `<div class="w-grid-group-title" ${values.ariaGroupTitleAttr ?? ''}`,
      this.collapsible ? markup` data-qtip="${tip}">` : '>',
      title || '&#160;',
      '</div></div></td></tr>',
    );
  },
};

/**
 * A sum record drawn by itself starts no pass of its own. Null, empty and longer lists give false.
 */
const isSummaryAlone = (rows: readonly Model[] | null): boolean => rows?.length === 1 && !!rows[0]?.isSummary;

/** Steps of the view's chains. They run with themselves as `this`. */
export const groupSteps = {
  pass: {
    priority: 200,
    fn(this: ChainTemplate, out: unknown[], values: TableValues, parent?: TableValues) {
      const feature: Grouping = this.groupingFeature;
      const { rows, view } = values;
      if (feature.disabled || isSummaryAlone(rows)) {
        this.nextTpl.applyOut(values, out, parent);
        return;
      }
      const { rowValues } = view;
      // A drawing can start within another one. `setup` replaces the outer pass and `cleanup`
      // clears it, so it is kept here and put back last, even if a template throws.
      const { pass } = feature;
      feature.setup(rows, rowValues);
      try {
        this.nextTpl.applyOut(values, out, parent);
      } finally {
        feature.cleanup(rows, rowValues);
        // What was drawn around this goes on.
        feature.pass = pass;
      }
    },
  },

  row: {
    priority: 200,
    fn(this: ChainTemplate, out: unknown[], values: RowValues, parent?: TableValues) {
      const feature: Grouping = this.groupingFeature;
      if (feature.disabled || !feature.pass?.isGrouped) {
        this.nextTpl.applyOut(values, out, parent);
        return;
      }
      feature.setupRowData(values.record, values.rowIndex, values);
      // Taken out before the next step runs, so nothing that step writes to `values` can change
      // whether sums follow.
      const { isFirstRow, isCollapsedGroup, summaryRecord } = values;
      if (isFirstRow) {
        feature.writeGroupHeader(values, out);
      }
      // The placeholder of a closed group has no cells of its own to show, only the title and
      // perhaps the sums.
      if (!isCollapsedGroup) {
        this.nextTpl.applyOut(values, out, parent);
      }
      if (summaryRecord) {
        feature.outputSummaryRecord(summaryRecord, values, out, parent);
      }
    },

    // Brings title and sums of an item up to date from a freshly drawn one, without replacing the
    // item. A part that only one of the two has is left alone. The selectors start at the item's
    // own rows, so tables nested in cells are not matched.
    syncContent(this: ChainTemplate, item: HTMLElement, freshItem: HTMLElement, columns: Column[] | null) {
      const feature: Grouping = this.groupingFeature;
      const find = (selector: string) =>
        [item, freshItem].map((node) => node.querySelector<HTMLElement>(`:scope > tbody > tr ${selector}`));
      const [header, freshHeader] = find(feature.eventSelector as string);
      if (header && freshHeader) {
        fly(header, '_grouping').syncContent(freshHeader);
      }
      const [row, freshRow] = [item, freshItem].map((node) =>
        node.querySelector<HTMLElement>(`:scope > tbody > ${feature.summaryRowSelector}`),
      );
      if (row && freshRow) {
        // Null for `columns` means all columns of the view.
        for (const column of columns ?? feature.view.getGridColumns()) {
          const [cell, freshCell] = [row, freshRow].map((each) =>
            each.querySelector(column.getCellSelector()),
          );
          if (cell && freshCell) {
            fly(cell, '_grouping').syncContent(freshCell);
          }
        }
      }
    },

    beginRowSync(this: ChainTemplate, rowSync: RowSynchronizer) {
      const feature: Grouping = this.groupingFeature;
      // What is in the cell can be lower than that.
      rowSync.add('header', `.${feature.ctCls}`);
      rowSync.add('summary', feature.summaryRowSelector);
    },
  },
};
