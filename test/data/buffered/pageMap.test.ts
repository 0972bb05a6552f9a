import { expect, test } from 'vitest';
import { Model, PageMap } from '../../../src/data';

const records = (count: number, from = 0) =>
  Array.from({ length: count }, (_, index) => new Model({ id: from + index, name: `n${from + index}` }));

function makeMap(config?: object): { map: any; log: string[] } {
  const map: any = new PageMap({ pageSize: 25, rootProperty: 'data', ...config });
  const log: string[] = [];
  map.on({
    pageadd: (_map: any, page: number, list: any[]) => void log.push(`+${page}:${list.length}`),
    pageremove: (_map: any, page: number, list: any[]) => void log.push(`-${page}:${list.length}`),
  });
  return { map, log };
}

test('records are found by their rows across pages', () => {
  const { map, log } = makeMap();
  const all = records(60);
  map.addAll(all);
  expect(log).toEqual(['+1:25', '+2:25', '+3:10']);
  expect([map.getPageFromRecordIndex(24), map.getPageFromRecordIndex(25), map.getCount()]).toEqual([
    1, 2, 60,
  ]);
  expect([map.hasRange(0, 59), map.hasRange(0, 60)]).toEqual([true, false]);
  expect(map.getRange(20, 55)).toEqual(all.slice(20, 55));
  expect(() => map.getRange(0, 61)).toThrow('PageMap asked for range which it does not have');
  expect([map.indexOf(all[30]), map.indexOf(null), map.getAt(30)]).toEqual([30, -1, all[30]]);
  expect(map.getByInternalId(all[59]?.internalId)).toBe(all[59]);
  expect([map.find('name', ''), map.findIndex('name', 'n5', 0, true, false)]).toEqual([null, 5]);
  expect(map.findBy((_record: any, index: number) => index === 42)).toBe(all[42]);
  map.insert(0, records(1));
  map.remove(all[0]);
  map.removeAt(0);
  expect(map.getCount()).toBe(60);
});

test('a page that comes again takes the place of the old one', () => {
  const { map } = makeMap();
  const old = records(25);
  const fresh = records(10);
  map.addPage(1, old);
  map.addPage(1, fresh);
  expect([map.indexOf(old[0]), map.indexOf(fresh[3]), map.getCount()]).toEqual([-1, 3, 10]);
});

test('the page that was not used for longest goes, unless somebody keeps it', () => {
  const { map, log } = makeMap({ maxSize: 2 });
  const all = records(100);
  map.on('beforepageremove', (_map: any, page: number) => page !== 1);
  map.addAll(all);
  expect(log).toEqual(['+1:25', '+2:25', '-2:25', '+3:25', '-3:25', '+4:25']);
  expect([map.indexOf(all[0]), map.indexOf(all[30])]).toEqual([0, -1]);
  map.clear();
  expect([map.pageMapGeneration, map.getCount(), map.indexOf(all[0])]).toEqual([1, 0, -1]);
});
