/*
 * Provides one record of sums for each group of the store, by group key. `generateSummaryData` has
 * `populateRecord` fill the records that are due and takes the others from the groups' meta data.
 * A record stays valid while the group is the same object with the same generation, the list of
 * columns is the same, `updateSummaryRow` is not set and there are no remote sums.
 */
import type { Group } from '../../core/collection/Group';
import { Model } from '../../data/model/Model';
import { summaryField } from './AbstractSummary';
import type { Grouping, MetaGroup } from './Grouping';

export interface GroupSummariesState {
  /** The columns that the sums were calculated for. */
  summarizedColumns?: unknown;
}

/** The sums of each group. Only those of groups that have changed are calculated anew. */
export const groupSummaries = {
  /** Records with the sums, by the groups' keys. */
  generateSummaryData(this: Grouping): Record<string, Model> {
    const store = this.getGridStore();
    const remoteData = this.remoteRoot ? this.getRemoteSummaries(this.getGroupField()) : undefined;
    // `didColumnsChange` has to stand first: it also remembers the new list, and behind an operand
    // that is true it would not run.
    const isAllDue = this.didColumnsChange() || !!this.updateSummaryRow || !!remoteData;
    // Without a prototype, a group whose key is "constructor" finds no inherited property.
    const records: Record<string, Model> = Object.create(null);
    for (const group of (store.getGroups?.()?.items ?? []) as Group[]) {
      const metaGroup = this.getMetaGroup(group);
      if (isAllDue || this.didGroupChange(group, metaGroup)) {
        this.populateRecord(group, metaGroup, remoteData);
        // Noted only after the sums are filled in, so a group whose calculation throws stays due.
        metaGroup.lastGroup = group;
        metaGroup.lastGroupGeneration = group.generation;
      }
      records[group.getGroupKey()] = metaGroup.aggregateRecord as Model;
    }
    this.updateSummaryRow = false;
    return records;
  },

  didColumnsChange(this: Grouping): boolean {
    // Each change of the columns makes a new list.
    const columns = this.view.headerCt.getGridColumns();
    const changed = columns !== this.summarizedColumns;
    this.summarizedColumns = columns;
    return changed;
  },

  didGroupChange(this: Grouping, group: Group, metaGroup: MetaGroup): boolean {
    return group !== metaGroup.lastGroup || group.generation !== metaGroup.lastGroupGeneration;
  },

  getAggregateRecord(this: Grouping, metaGroup: MetaGroup, forceNew?: boolean): Model {
    // The record is made once and then refilled, so earlier references to it show the new sums.
    if (forceNew || !metaGroup.aggregateRecord) {
      metaGroup.aggregateRecord = Object.assign(new Model({}), { isNonData: true, isSummary: true });
    }
    return metaGroup.aggregateRecord;
  },

  /** Fills the record with a group's sums. */
  populateRecord(
    this: Grouping,
    group: Group,
    metaGroup: MetaGroup,
    remoteData?: Record<string, any> | null,
  ): Model {
    const { grid, view } = this;
    const record = this.getAggregateRecord(metaGroup);
    const groupKey = group.getGroupKey();
    const store = this.getGridStore();
    // With a locking partner the columns come from the owner grid, not from this half alone.
    const { headerCt } = this.lockingPartner ? grid.ownerGrid : view;
    // Columns may have gone.
    delete this.summaryData[groupKey];
    record.beginEdit();
    try {
      // Once there are remote sums, a group missing from them gets an empty object and thus no
      // values. It is not calculated here instead.
      const sums = remoteData && (remoteData[groupKey] ?? {});
      if (sums) {
        // The id is left out so that the record keeps its own.
        const { [record.idProperty]: _id, ...data } = sums;
        record.set(data);
      }
      for (const column of headerCt.getGridColumns()) {
        const { summaryType } = column;
        const field = summaryField(column);
        const value = sums ? sums[field] : this.getSummary(store, summaryType, field, group);
        if (!sums && summaryType) {
          record.set(field, value);
        }
        this.setSummaryData(record, column.getItemId(), value, groupKey);
      }
    } finally {
      // Runs even if a sum throws, so the record is not left in the middle of an edit.
      record.endEdit(true);
      record.commit(true);
    }
    record.ownerGroup = groupKey;
    return record;
  },
};
