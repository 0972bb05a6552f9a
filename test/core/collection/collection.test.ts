/*
 * Checks the keyed, ordered collections of the core library and the sorters, filters and groups
 * that work on them. Small records come from person, whose running id counter is shared by the
 * tests, and names packs a result into one short string. For the long random run, mirror keeps a
 * second list from change notices, so a wrong position or a missing notice shows up as a
 * difference between the two lists. The other tests trace single rules with fixed data, such as
 * key lookup, sort order, eviction and group totals.
 */
import { expect, test, vi } from 'vitest';
import {
  Bag,
  Collection,
  Filter,
  ItemCollection,
  LruCache,
  MixedCollection,
  Sorter,
  StringUtil,
} from '../../../src/core';
import { compareBy, sortBy } from '../../../src/core/collection/Sorter';
import { makeRandom } from '../../data/support/mirror';

/**
 * The id sits on the item itself while the values to sort, filter or group by sit in data, which
 * is why most lists below set rootProperty. Ids start as numbers; the random run turns some into
 * strings.
 */
interface Person {
  id: number | string;
  data: { name: string; city: string; age: number };
}

/**
 * Plain objects inherit a property called constructor, so a group lookup built on a bare object
 * would find a function there before any such group exists.
 */
const cities = ['Oslo', 'Rome', 'Bern', 'constructor'];
let ids = 0;
const person = (name: string, city = 'Oslo', age = 0): Person => ({ id: ++ids, data: { name, city, age } });
const names = (items: Person[]) => items.map((item) => item.data.name).join('');

/** Follows a collection by what it tells, as a view does. */
function mirror(source: Collection<Person>): Person[] {
  // The copy matters: holding source.items itself would compare the collection with itself and
  // prove nothing.
  const list = source.items.slice();
  const reread = () => {
    // Contents are replaced in place because the caller holds on to the returned array.
    list.splice(0, list.length, ...source.items);
  };
  // Runs inside the add and remove notices, so the groups must already agree with the items at
  // that moment. Without a grouper the fallback compares source.items with itself and passes.
  const checkGroups = () => {
    const groups = source.getGroups();
    expect(groups?.items.flatMap((group) => group.items) ?? source.items).toEqual(source.items);
  };
  source.addObserver({
    onCollectionAdd(_source, { items, at }) {
      list.splice(at, 0, ...items);
      checkGroups();
    },
    onCollectionRemove(_source, { items, at }) {
      // The index tells where the run stood before it went, so cutting there must yield the very
      // items announced, in the same order.
      expect(list.splice(at, items.length)).toEqual(items);
      checkGroups();
    },
    onCollectionRefresh: reread,
    onCollectionSort: reread,
    onCollectionFilter: reread,
  });
  return list;
}

test('items keep their keys, places and order', () => {
  const [a, b, c] = [person('a'), person('b'), person('c')];
  const list = new Collection<Person>();
  list.add(a, b);
  list.insert(1, c);
  expect([names(list.items), list.indexOf(b), list.get(String(a.id)), list.contains(c)]).toEqual([
    'acb',
    2,
    a,
    true,
  ]);
  // Same id as c but another object: adding it replaces c where it stands, so acb becomes aCb and
  // the old object is no longer contained.
  const newer = { ...c, data: { ...c.data, name: 'C' } };
  list.add(newer);
  expect([names(list.items), list.contains(c)]).toEqual(['aCb', false]);
  // b already stands at index 2, so inserting it moves it to the front and the length stays 3.
  list.insert(0, b);
  expect([names(list.items), list.length]).toEqual(['baC', 3]);
  // The unknown person is skipped without harm. getRange leaves out its end index, so 0 to 1 is
  // just b.
  list.remove([a, person('other')]);
  expect([names(list.getRange(0, 1)), list.indexOf(newer), list.indexOf(a)]).toEqual(['b', 1, -1]);
});

test('sorters, filters and groups hold under any sequence of changes, and observers can follow', () => {
  // A small generator that gives the same sequence each time.
  let seed = 7;
  // The limit must be at least 1, since a remainder by 0 is NaN. From seed 7 the first call makes
  // 1282168116, so random(10) gives 6.
  const random = (limit: number) => {
    seed = (seed * 1103515245 + 12345) % 2147483648;
    return seed % limit;
  };
  const list = new Collection<Person>({ rootProperty: 'data' });
  const followed = mirror(list);
  const make = () => person(String.fromCharCode(97 + random(26)), cities[random(4)], random(50));
  // The model to check against: whatever was put in and not removed, whether or not a filter hides
  // it at the moment.
  const all = new Set<Person>();
  const steps = [
    () => {
      const added = Array.from({ length: 1 + random(4) }, make);
      list.insert(random(list.length + 1), added);
      for (const item of added) all.add(item);
    },
    () => {
      // Drawn from the model rather than from the list, so hidden items get removed too, about one
      // in ten each time.
      const gone = [...all].filter(() => random(10) === 0);
      list.remove(gone);
      for (const item of gone) all.delete(item);
    },
    () => {
      // An empty list would give a limit of 0, so 1 stands in; index 0 then finds nothing and the
      // step does nothing.
      const item = list.getAt(random(list.length || 1));
      if (item) {
        item.data = {
          name: String.fromCharCode(97 + random(26)),
          city: cities[random(4)] as string,
          age: random(50),
        };
        const { id } = item;
        item.id = random(3) ? id : `new${++ids}`;
        // The former id goes along because the item may carry a new one by now, and the collection
        // has to find the entry under its old key.
        list.itemChanged(item, null, id);
      }
    },
    () => list.sort([{ property: 'name' }, { property: 'age', direction: 'DESC' }]),
    () => list.getSorters().clear(),
    () => list.setFilters([{ property: 'age', operator: '<', value: random(60) }]),
    () => list.getFilters().removeAll(),
    () => list.setGrouper('city'),
    () => list.setGrouper(null),
  ];
  for (let i = 0; i < 600; i++) {
    // Seven times in ten one of the first three steps runs, otherwise any of the nine. Contents
    // therefore change in about 80 percent of the rounds, while sorters, filters and groupers stay
    // in force long enough to be tested.
    (steps[random(10) < 7 ? random(3) : random(steps.length)] as () => void)();
    expect(followed).toEqual(list.items);
    // Ages stay below 50, so 100 lets everyone pass when no filter is set.
    const limit = list.getFilters().first()?.getValue() ?? 100;
    const passing = [...all].filter((item) => item.data.age < limit);
    expect(new Set(list.items)).toEqual(new Set(passing));
    // A source, when there is one, also holds the hidden items. Leaving those out must give the
    // visible list in the same order.
    if (list.getSource()) {
      expect(list.getSource()!.items.filter((item) => item.data.age < limit)).toEqual(list.items);
    }
    const groups = list.getGroups();
    const sorted = list.items.toSorted((a, b) => list.getSorters().getSortFn()(a, b));
    if (groups) {
      expect(groups.items.flatMap((group) => group.items)).toEqual(list.items);
      expect(groups.items.every((group) => group.length)).toBe(true);
    } else if (list.getSorters().length) {
      // Grouping puts the items of a group together first, so the plain sorter order is only
      // checked while no grouper is set.
      expect(list.items).toEqual(sorted);
    }
    list.items.forEach((item, index) => {
      expect(list.indexOf(item)).toBe(index);
    });
  }
});

test('a changed item moves, hides and changes its key in one update', () => {
  const list = new Collection<Person>({
    rootProperty: 'data',
    sorters: 'name',
    filters: [{ property: 'age', operator: 'lt', value: 50 }],
  });
  const [a, b] = [person('a'), person('b')];
  list.add(b, a);
  const log: unknown[] = [];
  for (const event of ['beginupdate', 'remove', 'add', 'itemchange', 'endupdate']) {
    // Events that carry items are logged with their index and move flag, the rest by bare name, so
    // one comparison covers both order and positions.
    list.on(event, (_list: unknown, details?: any) =>
      log.push(details?.items ? [event, details.at, details.isMove] : event),
    );
  }
  // The list stands as a, b. Renamed to z, a leaves index 0 and comes back at index 1, and isMove
  // tells listeners that it was not really removed.
  a.data.name = 'z';
  list.itemChanged(a, ['name']);
  expect(log).toEqual(['beginupdate', ['remove', 0, true], ['add', 1, true], 'itemchange', 'endupdate']);
  // 99 fails the limit of 50, so a disappears from the list but stays in the source.
  a.data.age = 99;
  list.itemChanged(a);
  expect([names(list.items), list.getSource()?.contains(a)]).toEqual(['b', true]);
  // Removing a hidden item must reach the source, or a would come back once the filters go. With
  // no filters left there is no separate source either, hence null.
  list.remove(a);
  list.getFilters().removeAll();
  expect([names(list.items), list.getSource()]).toEqual(['b', null]);
});

test('extra keys find all items by other values', () => {
  const list = new Collection<Person>({
    rootProperty: 'data',
    extraKeys: { byCity: 'city', byOwn: { property: 'id', rootProperty: '' } },
  });
  const [a, b, c] = [person('a', 'Rome'), person('b', 'Rome'), person('c')];
  list.add([a, b, c]);
  const { byCity, byOwn } = list as any;
  // The filter hides b and c, yet the extra keys still find them. Several matches come back as an
  // array, one match as the item itself and none as null.
  list.setFilters({ property: 'name', value: 'a' });
  expect([byCity.get('Rome'), byCity.get('Oslo'), byOwn.get(b.id), byCity.get('x')]).toEqual([
    [a, b],
    c,
    b,
    null,
  ]);
  c.data.city = 'Rome';
  list.itemChanged(c);
  list.remove(a);
  expect(byCity.get('Rome')).toEqual([b, c]);

  const days = new Collection({ extraKeys: { byDay: 'day' } });
  const [first, second] = days.add(
    { id: 1, day: new Date(2026, 1, 1) },
    { id: 2, day: new Date(2026, 1, 2) },
  );
  // This is another Date object for the same day, so the lookup must go by the moment and not by
  // identity.
  expect((days as any).byDay.get(new Date(2026, 1, 2))).toBe(second);
  first.day = new Date(2026, 1, 3);
  days.itemChanged(first);
  expect((days as any).byDay.get(new Date(2026, 1, 3))).toBe(first);
});

// Plain text matches from the start and ignores case by default: 'an' passes Ann and Anton but not
// Jane, where it stands inside. For 'in', the text '10' matches the number 10. convert is applied
// to the filter's value as well: Jane's 5 and the value 5 both become 10. The g flag makes a
// RegExp remember where its last match ended, which must not carry over to the next item.
test.each([
  [{ value: 'an' }, 'Ann Anton'],
  [{ value: 'an', caseSensitive: true }, ''],
  [{ value: 'n', anyMatch: true }, 'Ann Anton Jane'],
  [{ value: /T/gi }, 'Anton'],
  [{ operator: 'like', value: 'ne' }, 'Jane'],
  [{ operator: 'in', value: ['Ann', 'Jane'] }, 'Ann Jane'],
  [{ property: 'age', operator: 'in', value: ['10', 5] }, 'Anton Jane'],
  [{ operator: '!=', value: 'Ann' }, 'Anton Jane'],
  [{ property: 'age', operator: 'ge', value: 5 }, 'Anton Jane'],
  [{ property: 'born', operator: 'eq', value: new Date(2000, 1, 1) }, 'Ann'],
  [{ property: 'age', convert: (age: number) => age * 2, value: 5 }, 'Jane'],
  [{ filterFn: (item: any) => item.age === 10 }, 'Anton'],
])('the filter %o passes %s', (config, expected) => {
  const items = [
    { name: 'Ann', age: 1, born: new Date(2000, 1, 1) },
    { name: 'Anton', age: 10, born: null },
    { name: 'Jane', age: 5, born: new Date() },
  ];
  // The row is spread last, so its own property replaces name.
  const filter = new Filter({ property: 'name', ...config });
  expect(
    items
      .filter((item) => filter.filter(item))
      .map((item) => item.name)
      .join(' '),
  ).toBe(expected);
  expect(Filter.isEqual(filter, new Filter({ property: 'name', ...config }))).toBe(true);
});

test('sorters put nothing lowest, turn round, and count in order', () => {
  const rows = [
    { a: 2, b: 1 },
    { a: null, b: 2 },
    { a: 2, b: 3 },
    { a: 1, b: 4 },
  ].map((row, id) => ({ ...row, id }));
  const list = new Collection({});
  list.add(rows);
  const order = () => list.items.map((item) => item.b).join('');
  // Null comes first (b is 2), then a of 1 (b is 4), then the two rows with a of 2, where b runs
  // down: 3, 1.
  list.sort([{ property: 'a' }, { property: 'b', direction: 'desc' }]);
  expect(order()).toBe('2431');
  // Sorting again by the same property without a direction turns it round. The rows that tie on a
  // keep their former order, 3 before 1.
  list.sort('a');
  expect([order(), list.getSorters().first()?.getDirection()]).toEqual(['3142', 'DESC']);
  // With multi the new sorter goes in front and the one for a stays behind it, so b decides and
  // two sorters remain.
  list.sort('b', 'ASC', 'multi');
  expect([order(), list.getSorters().length]).toEqual(['1234', 2]);
  expect(list.getSorters().decodeSorter('a', 'Dova.util.Grouper')).toMatchObject({
    isGrouper: true,
    property: 'a',
  });
  // 1 - 2 is -1, and DESC turns the sign of a custom function too.
  expect(new Sorter({ sorterFn: (a: number, b: number) => a - b, direction: 'DESC' }).sort(1, 2)).toBe(1);
});

test('several functions sort together, and a function that was kept follows later sorters', () => {
  const list = new Collection({
    sorters: [(a: any, b: any) => a.x - b.x, (a: any, b: any) => b.id - a.id],
  });
  // Taken before the sorters change: the same function must later compare by whatever sorters the
  // list has then.
  const compare = list.getSorters().getSortFn();
  list.add({ id: 1, x: 2 }, { id: 2, x: 1 }, { id: 3, x: 2 });
  expect(list.items.map((item) => item.id)).toEqual([2, 3, 1]);
  const sorter = new Sorter({ property: 'id' });
  list.sort(sorter);
  // Here multi stands in the place of the direction. The second call with the same sorter leaves
  // the ids running down, and compare agrees: 1 goes after 2.
  list.sort(sorter, 'multi' as never);
  expect([list.items.map((item) => item.id), Math.sign(compare({ id: 1 }, { id: 2 }))]).toEqual([
    [3, 2, 1],
    1,
  ]);
  expect(list.clone().items).toEqual(list.items);
});

test.each([
  ['by the language', StringUtil.compare],
  ['by an order that knows no case', new Intl.Collator('de', { sensitivity: 'base' }).compare],
])('many items stand as their sorters compare them, one by one: %s', (_how, compare) => {
  // The first row passes the real function, read before the spy replaces it, so the mock does not
  // end up calling itself. The collator treats Ab, AB, ab and Äb as equal, which leaves ties for
  // the next sorter.
  const replaced = vi.spyOn(StringUtil, 'compare').mockImplementation(compare);
  const random = makeRandom(5);
  // Each kind strains a different way of comparing: near has numbers that differ by the smallest
  // steps above 1 beside a huge one, wide spans hundreds of powers of ten with both signs, gaps
  // mixes in null and undefined, and any mixes types.
  const kinds: Record<string, () => unknown> = {
    few: () => random(5),
    near: () => (random(2) ? 1 + random(9) * Number.EPSILON : 1e12),
    wide: () => (random(2) ? -1 : 1) * 10 ** (random(600) - 300),
    gaps: () => [null, undefined, random(9), -random(9)][random(4)],
    date: () => (random(9) ? new Date(random(50)) : null),
    text: () => `${'aäZz1'[random(5)]}${random(20)}`,
    name: () => [null, 'Ab', 'a-b', 'AB', 'ab', 'a b', 'Äb', 'ac'][random(8)],
    any: () => [random(9), 'a', null, true, new Date(3), Number.NaN, Number.POSITIVE_INFINITY][random(7)],
  };
  const items = Array.from({ length: 300 }, (_, id) => ({
    id,
    ...Object.fromEntries(Object.entries(kinds).map(([name, make]) => [name, make()])),
  }));
  for (const first of Object.keys(kinds)) {
    for (const [direction, then] of [
      ['ASC', 'text'],
      ['DESC', 'few'],
    ] as const) {
      const sorters = [new Sorter({ property: first, direction }), new Sorter({ property: then })];
      // The plain pairwise sort is the measure; sortBy has to give the same order, ties included.
      const expected = items.toSorted((a, b) => compareBy(sorters, a, b));
      expect(
        sortBy(items, sorters).map(({ id }) => id),
        `${first} ${direction}`,
      ).toEqual(expected.map(({ id }) => id));
    }
  }
  replaced.mockRestore();
});

test('every kind of value has one place in an order', () => {
  const values = ['b', 3, null, Number.NaN, 'a', Number.POSITIVE_INFINITY, undefined, 1, '10'];
  const list = new Collection({ sorters: 'value' });
  values.forEach((value, id) => {
    // Items go in one by one, so each must find its own place among those already there.
    list.add({ id, value });
  });
  const oneByOne = list.items.map((item) => item.value);
  expect(oneByOne).toEqual([null, undefined, Number.NaN, 1, 3, Number.POSITIVE_INFINITY, '10', 'a', 'b']);
  // Back in order of id, the items arrive together this time, and sorting them as a whole must
  // agree with placing them singly. Null and undefined tie, so they keep their order of arrival.
  list.populate(list.items.toReversed().toSorted((a, b) => a.id - b.id));
  expect(list.items.map((item) => item.value)).toEqual(oneByOne);
});

test('a grouper with groups of its own has their items stand together', () => {
  // By state alone, done would fall between active and new and split the open group. The group
  // text keeps new and active together, and inside a group the items stay as they arrived.
  const getGroupString = ({ state }: any) => (state === 'done' ? 'closed' : 'open');
  const list = new Collection<any>({ grouper: { property: 'state', getGroupString } });
  list.add(['new', 'done', 'active', 'done', 'new'].map((state, id) => ({ id, state })));
  const states = () => list.items.map(({ state }) => state).join();
  expect(states()).toBe('done,done,new,active,new');
  list.getGrouper()?.setDirection('DESC');
  list.sort();
  expect(states()).toBe('new,active,new,done,done');
});

test('a collection may end while it tells of a change', () => {
  const list = new Collection({ sorters: 'id', grouper: 'id' });
  list.add({ id: 1 }, { id: 2 });
  list.on('remove', () => list.destroy());
  // The listener destroys the list after the removal but before id 3 has gone in, so the rest of
  // the splice must cope with a list that has ended.
  list.splice(0, 1, [{ id: 3 }]);
  expect([list.destroyed, list.length]).toEqual([true, 0]);
});

test('a cache drops what was used longest ago, unless that is refused', () => {
  const kept = new Set<number>();
  const cache = new LruCache<string>({ maxSize: 2 });
  const { removeAtKey } = cache;
  // Returning undefined for a kept key refuses the removal. Other keys go to the method saved
  // above, which needs the cache as its this.
  cache.removeAtKey = (key) => (kept.has(Number(key)) ? undefined : removeAtKey.call(cache, key));
  cache.add(1, 'a');
  cache.add(2, 'b');
  cache.get(1);
  // Reading 1 made it the more recent, so 2 is dropped. Object.keys lists such number keys in
  // rising order, not in order of use.
  cache.add(3, 'c');
  expect([Object.keys(cache.map), cache.last?.value]).toEqual([['1', '3'], 'c']);
  kept.add(1);
  // 1 is now the oldest but refuses to go, so the next in line, 3, is dropped instead.
  cache.add(4, 'd');
  expect(Object.keys(cache.map)).toEqual(['1', '4']);
  kept.add(4);
  // Both older entries refuse, so the cache grows to 3 despite its maximum of 2, and the new entry
  // itself must not be the victim.
  cache.add(5, 'e');
  expect([cache.getCount(), cache.get(5)]).toEqual([3, 'e']);
  const cleared = vi.fn();
  cache.on('clear', cleared);
  // Passing true clears silently; the second call does tell, although the cache is already empty.
  cache.clear(true);
  cache.clear();
  expect([cleared.mock.calls, cache.getCount()]).toEqual([[[cache]], 0]);
});

test('groups count, add up and change their generation', () => {
  const list = new Collection<Person>({ rootProperty: 'data', grouper: { property: 'city' } });
  list.add(person('a', 'Rome', 2), person('b', 'Bern', 7), person('c', 'Rome', 4));
  const rome = list.getGroups()!.getByKey('Rome')!;
  expect(list.getGroups()!.items.map((group) => group.getGroupKey())).toEqual(['Bern', 'Rome']);
  expect([rome.count(), rome.sum('age'), rome.min('age'), rome.max('age'), rome.average('age')]).toEqual([
    2, 6, 2, 4, 3,
  ]);
  // Items without an age are left out of the figures: Bern holds 7, two gaps and 2, so its average
  // is 9 / 2 = 4.5 and not 9 / 4.
  const empty = { id: 'd', data: { city: 'Bern' } } as Person;
  list.add(empty, { ...empty, id: 'e' }, person('f', 'Bern', 2));
  const bern = list.getGroups()!.getByKey('Bern')!;
  expect([bern.min('age'), bern.max('age'), bern.average('age')]).toEqual([2, 7, 4.5]);
  const { generation } = rome;
  const destroyed = vi.fn();
  // Records the state of the group during the notice: listeners still get a living group, which is
  // destroyed by the time remove returns.
  list.getGroups()!.on('remove', (_groups: unknown, { items }: any) => destroyed(items[0].destroyed));
  // The copy keeps the items to remove apart from the group's own array.
  list.remove(rome.items.slice());
  expect([destroyed.mock.calls, rome.destroyed, rome.generation > generation]).toEqual([
    [[false]],
    true,
    true,
  ]);
  list.setGrouper({
    property: 'name',
    // The function gets the whole item, not its data. The persons left are b, f and two without a
    // name; none compares below 'b', since undefined < 'b' is false, so one group remains.
    getGroupString: ({ data }: Person) => (data.name < 'b' ? 'a' : 'rest'),
  });
  expect(list.getGroups()!.items.map((group) => group.getGroupKey())).toEqual(['rest']);
});

test('bags, item collections and keyed lists', () => {
  const bag = new Bag({ rootProperty: 'data' });
  bag.add([{ id: 1 }, { id: 2 }, { id: 3 }]);
  // An item with a known id replaces the old one, and remove goes by id as well, so a fresh object
  // with id 2 is enough.
  bag.add({ id: 1, newer: true });
  bag.remove({ id: 2 });
  expect([bag.getCount(), bag.get(1), bag.get('3'), bag.containsKey(2)]).toEqual([
    2,
    { id: 1, newer: true },
    { id: 3 },
    false,
  ]);
  const child = { getItemId: () => 'save' };
  const items = new ItemCollection();
  items.add(child);
  expect([items.get('save'), items.has(child), items.has({ getItemId: () => 'x' })]).toEqual([
    child,
    true,
    false,
  ]);
  // The function supplies the keys, as these items have no id.
  const keyed = new MixedCollection(false, (item: { k: string }) => item.k);
  const heard = vi.fn();
  keyed.on({ add: heard, remove: heard });
  keyed.addAll([{ k: 'b' }, { k: 'a' }]);
  keyed.sort((x: { k: string }, y: { k: string }) => (x.k < y.k ? -1 : 1));
  expect([keyed.indexOfKey('a'), keyed.filterBy((item: any) => item.k > 'a').getCount()]).toEqual([0, 1]);
  // The remove notice carries the item and then its key.
  keyed.removeAtKey('a');
  expect(heard.mock.calls.at(-1)).toEqual([{ k: 'a' }, 'a']);
});
