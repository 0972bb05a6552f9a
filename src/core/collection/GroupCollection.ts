import { define } from '../class/define';
import { Collection, placeAmong } from './Collection';
import { Group } from './Group';
import type { Grouper } from './Grouper';
import { Sorter } from './Sorter';
import type { ItemChangeDetails, Key, KeyDetails, RunDetails } from './types';

interface Filed {
  group: Group;
  items: any[];
}

export interface GroupCollection {
  getItemRoot(): string | null;
}

/** The groups of a collection, kept up to date as its observer. */
export class GroupCollection extends Collection<Group> {
  static {
    define(this, 'Dova.util.GroupCollection', {
      isGroupCollection: true,
      // Groups are right before stores and views hear of a change.
      observerPriority: -100,
      config: { grouper: null, itemRoot: null },
      grouped: false,
      changeDetails: null,
    });
  }

  declare readonly isGroupCollection: true;
  declare readonly observerPriority: number;
  /** Whether the grouper works here. */
  declare grouped: boolean;
  /** Item key to the key of the group that the item was filed in. */
  declare itemGroupKeys: Record<Key, string>;
  declare changeDetails: ItemChangeDetails | null;
  declare $groupable: Collection | null;
  declare private byFirstItem: Sorter;

  override construct({
    groupable = null,
    ...config
  }: {
    groupable?: Collection | null;
    [option: string]: any;
  } = {}): void {
    this.$groupable = groupable;
    this.itemGroupKeys = Object.create(null);
    this.byFirstItem = new Sorter({
      sorterFn: (a: Group, b: Group) =>
        a.length && b.length ? (this.getGrouper()?.sort(a.first(), b.first()) ?? 0) : 0,
    });
    super.construct(config);
    // Everybody else hears of a removed group while it is still alive.
    this.on('remove', this.onGroupRemove, this, { priority: -1000 });
  }

  override getKey(group: Group): Key {
    return group.getGroupKey();
  }

  override applyGrouper(grouper: Grouper | null): Grouper | null {
    return grouper;
  }

  override updateGrouper(grouper: Grouper | null): void {
    this.grouped = !!grouper && !!this.$groupable?.getAutoGroup();
    this.sort();
  }

  /** Groups stand in the order of their first items, then in that of their own sorters. */
  override getOrder(): readonly Sorter[] {
    const sorters = this.sorterCollection?.items ?? [];
    return this.getGrouper() ? [this.byFirstItem, ...sorters] : sorters;
  }

  onGroupRemove(_collection: Collection, { items }: RunDetails<Group>): void {
    for (const group of items) {
      group.destroy();
    }
  }

  // ---- As observer of the grouped collection

  // All runs of a change are filed with the first, so that nobody finds groups that lack some of its items.

  onCollectionAdd(source: Collection, details: RunDetails): void {
    for (const { items, at } of runsToFile(details)) {
      this.file(source, items, at);
    }
  }

  onCollectionBeforeItemChange(_source: Collection, details: ItemChangeDetails): void {
    this.changeDetails = details;
  }

  onCollectionItemChange(source: Collection, details: ItemChangeDetails): void {
    this.changeDetails = null;
    // One that moved has left its group and come back already.
    if (!details.filtered && !details.indexChanged) {
      this.refile(source, details.item, details.key, details.oldKey);
    }
  }

  onCollectionUpdateKey(source: Collection, { item, newKey, oldKey }: KeyDetails): void {
    if (this.itemGroupKeys[oldKey] !== undefined) {
      this.refile(source, item, newKey, oldKey);
    }
  }

  onCollectionRefresh(source: Collection): void {
    this.itemGroupKeys = Object.create(null);
    this.removeAll();
    if (this.getGrouper()) {
      this.file(source, source.items);
    }
  }

  onCollectionFilter(source: Collection): void {
    this.onCollectionRefresh(source);
  }

  onCollectionRemove(source: Collection, details: RunDetails): void {
    const leaving = new Map<Group, any[]>();
    for (const item of runsToFile(details).flatMap(({ items }) => items)) {
      const changing = this.changeDetails?.item === item ? this.changeDetails : null;
      const key = changing ? changing.oldKey : source.getKey(item);
      const group = this.groupOf(key);
      delete this.itemGroupKeys[key];
      if (group) {
        if (changing) {
          group.updateKey(item, key);
        }
        const list = leaving.get(group);
        if (list) {
          list.push(item);
        } else {
          leaving.set(group, [item]);
        }
      }
    }
    for (const [group, list] of leaving) {
      group.remove(list);
    }
    this.dropEmpty([...leaving.keys()].filter((group) => !group.length));
  }

  onCollectionSort(source: Collection): void {
    const sorters = source.getSorters(false) ?? null;
    const sorted = new Map<Group, any[]>(this.items.map((group) => [group, []]));
    for (const item of source.items) {
      sorted.get(this.groupOf(source.getKey(item)) as Group)?.push(item);
    }
    for (const [group, items] of sorted) {
      group.shareSorters(sorters);
      group.arrange(items);
    }
    this.sort();
  }

  onCollectionBeginUpdate(): void {
    this.beginUpdate();
  }

  onCollectionEndUpdate(): void {
    this.endUpdate();
  }

  // ---- Filing

  /** The group that an item with the key was filed in. */
  private groupOf(key: Key): Group | undefined {
    const groupKey = this.itemGroupKeys[key];
    return groupKey === undefined ? undefined : this.get(groupKey);
  }

  private file(source: Collection, items: readonly any[], at?: number): void {
    const entries = new Map<string, Filed>();
    const created: Group[] = [];
    for (const item of items) {
      const groupKey = (this.getGrouper() as Grouper).getGroupString(item);
      this.itemGroupKeys[source.getKey(item)] = groupKey;
      let entry = entries.get(groupKey);
      if (!entry) {
        let group = this.get(groupKey);
        if (!group) {
          group = this.createGroup(source, groupKey);
          created.push(group);
        }
        entry = { group, items: [] };
        entries.set(groupKey, entry);
      }
      entry.items.push(item);
    }
    for (const { group, items: filed } of entries.values()) {
      group.insert(at === undefined ? group.length : placeAmong(group.items, source, at), filed);
    }
    if (created.length) {
      this.add(created);
    }
  }

  private refile(source: Collection, item: any, key: Key, oldKey: Key): void {
    const former = this.groupOf(oldKey);
    const groupKey = (this.getGrouper() as Grouper).getGroupString(item);
    if (former?.getGroupKey() === groupKey) {
      delete this.itemGroupKeys[oldKey];
      this.itemGroupKeys[key] = groupKey;
      former.itemChanged(item, null, oldKey);
      return;
    }
    if (former) {
      delete this.itemGroupKeys[oldKey];
      former.updateKey(item, oldKey);
      former.remove(item);
    }
    this.file(source, [item], source.indexOf(item));
    this.dropEmpty(former && !former.length ? [former] : []);
  }

  private dropEmpty(groups: Group[]): void {
    if (groups.length) {
      this.remove(groups);
    }
  }

  createGroup(source: Collection, groupKey: string): Group {
    // The items keep the order of the source, where they are sorted already.
    const group = new Group({ groupKey, rootProperty: this.getItemRoot(), autoSort: false });
    group.getKey = (item) => source.getKey(item);
    group.shareSorters(source.getSorters(false) ?? null);
    return group;
  }

  override destroy(): void {
    this.$groupable = null;
    for (const group of this.items) {
      group.destroy();
    }
    super.destroy();
  }
}

function runsToFile(details: RunDetails): readonly RunDetails[] {
  const { runs = [details] } = details;
  return runs[0] === details ? runs : [];
}
