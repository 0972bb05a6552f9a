import { define } from '../class/define';
import { Collection } from './Collection';
import { Group } from './Group';
import type { Grouper } from './Grouper';
import type { Compare, ItemChangeDetails, Key, KeyDetails, RunDetails } from './types';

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
  /** The removal that was dealt with last: its later runs bring nothing new. */
  declare private lastRemoved?: readonly any[];

  override construct({
    groupable = null,
    ...config
  }: {
    groupable?: Collection | null;
    [option: string]: any;
  } = {}): void {
    this.$groupable = groupable;
    this.itemGroupKeys = Object.create(null);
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

  /** Groups stand in the order of their first items. */
  protected override getOrder(): Compare<Group> | null {
    const grouper = this.getGrouper();
    const own = this.sorterCollection?.length ? this.sorterCollection.getSortFn() : null;
    if (!grouper) {
      return own;
    }
    const compare = grouper.getCompare();
    return (a, b) => (a.length && b.length ? compare(a.first(), b.first()) : 0) || (own?.(a, b) ?? 0);
  }

  onGroupRemove(_collection: Collection, { items }: RunDetails<Group>): void {
    for (const group of items) {
      group.destroy();
    }
  }

  // ---- As observer of the grouped collection

  onCollectionAdd(source: Collection, { items, at }: RunDetails): void {
    if (!this.changeDetails) {
      this.file(source, items, at);
    }
  }

  onCollectionBeforeItemChange(_source: Collection, details: ItemChangeDetails): void {
    this.changeDetails = details;
  }

  onCollectionItemChange(source: Collection, details: ItemChangeDetails): void {
    this.changeDetails = null;
    if (!details.filtered) {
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

  onCollectionRemove(source: Collection, { items, removed = items }: RunDetails): void {
    if (removed === this.lastRemoved) {
      return;
    }
    this.lastRemoved = removed;
    const leaving = new Map<Group, any[]>();
    for (const item of removed) {
      const changing = this.changeDetails?.item === item ? this.changeDetails : null;
      const key = changing ? changing.oldKey : source.getKey(item);
      const group = this.get(this.itemGroupKeys[key] as string);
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
    const order = new Map(source.items.map((item, index) => [item, index]));
    for (const group of this.items) {
      group.shareSorters(sorters);
      // Items that the sorters hold equal stand as they do in the source.
      group.sortItems((a, b) => (order.get(a) as number) - (order.get(b) as number));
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
      group.insert(at === undefined ? group.length : positionIn(group, source, at), filed);
    }
    if (created.length) {
      this.add(created);
    }
  }

  private refile(source: Collection, item: any, key: Key, oldKey: Key): void {
    const groupKey = (this.getGrouper() as Grouper).getGroupString(item);
    const before = this.itemGroupKeys[oldKey];
    delete this.itemGroupKeys[oldKey];
    this.itemGroupKeys[key] = groupKey;
    const known = this.get(groupKey);
    const group = known ?? this.createGroup(source, groupKey);
    if (before === groupKey && group.items.includes(item)) {
      group.itemChanged(item, null, oldKey);
    } else {
      group.insert(positionIn(group, source, source.indexOf(item)), item);
    }
    const former = before !== undefined && before !== groupKey ? this.get(before) : undefined;
    former?.updateKey(item, oldKey);
    former?.remove(item);
    if (!known) {
      this.add(group);
    }
    this.dropEmpty(former && !former.length ? [former] : []);
  }

  private dropEmpty(groups: Group[]): void {
    if (groups.length) {
      this.remove(groups);
    }
  }

  createGroup(source: Collection, groupKey: string): Group {
    const group = new Group({ groupKey, rootProperty: this.getItemRoot() });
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

/** How many items of the group stand in front of a position of the source. */
function positionIn(group: Group, source: Collection, at: number): number {
  let low = 0;
  let high = group.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (source.indexOf(group.items[middle]) < at) {
      low = middle + 1;
    } else {
      high = middle;
    }
  }
  return low;
}
