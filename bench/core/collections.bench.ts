import { Collection } from '../../src/core';
import { compare } from '../compare';

const count = 100_000;
const items = Array.from({ length: count }, (_, id) => ({
  id,
  name: `n${(id * 7919) % count}`,
  group: `g${id % 20}`,
}));
const scattered = items.filter((_, index) => index % 10 === 3);
const byName = (a: { name: string }, b: { name: string }) => (a.name < b.name ? -1 : a.name > b.name ? 1 : 0);

compare('load, sort and group 100,000 items, remove 10,000 scattered', {
  ours() {
    const list = new Collection();
    list.populate(items);
    list.sort('name');
    list.setGrouper('group');
    list.remove(scattered);
    return list.length;
  },
  reference() {
    const map = new Map(items.map((item) => [item.id, item]));
    const list = items.toSorted(byName);
    list.sort((a, b) => (a.group < b.group ? -1 : a.group > b.group ? 1 : byName(a, b)));
    const groups = Map.groupBy(list, (item) => item.group);
    const gone = new Set(scattered);
    for (const item of scattered) {
      map.delete(item.id);
    }
    for (const [key, group] of groups) {
      groups.set(
        key,
        group.filter((item) => !gone.has(item)),
      );
    }
    return list.filter((item) => !gone.has(item)).length;
  },
  rounds: 5,
  aim: 3,
});
