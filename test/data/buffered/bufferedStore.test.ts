import { expect, test } from 'vitest';
import { BufferedStore, ResultSet } from '../../../src/data';
import { makeRandom } from '../support/mirror';
import { SlowProxy } from '../support/SlowProxy';

const rows = (count: number) => Array.from({ length: count }, (_, id) => ({ id, name: `n${id}` }));
const events = [
  'beforeload',
  'load',
  'datachanged',
  'refresh',
  'clear',
  'cachemiss',
  'cachefilled',
  'sort',
  'groupchange',
  'totalcountchange',
];

function makeStore(
  count = 1000,
  config?: object,
): { store: any; proxy: SlowProxy; log: string[]; pages(): number[] } {
  const proxy = new SlowProxy({ data: rows(count) });
  const store: any = new BufferedStore({ fields: ['id', 'name'], proxy, ...config });
  const log: string[] = [];
  for (const name of events) {
    store.on(name, (...args: any[]) => {
      log.push(name === 'load' ? `load ${args[1].length} ${args[2]}` : name);
    });
  }
  return { store, proxy, log, pages: () => proxy.waiting.map((each) => each.getPage()) };
}

test('a load fetches the first page, then those around the rows to show', () => {
  const { store, proxy, log, pages } = makeStore();
  store.load({ callback: (records: any[]) => void log.push(`callback ${records.length}`) });
  expect([pages(), store.isLoading(), store.calculatePageCacheSize(100)]).toEqual([[1], true, 31]);
  proxy.answer();
  expect(pages()).toEqual([2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12]);
  proxy.answerAll();
  expect(log.filter((name) => !['clear', 'totalcountchange'].includes(name))).toEqual([
    'beforeload',
    'callback 100',
    'datachanged',
    'refresh',
    'load 100 true',
  ]);
  expect([store.getCount(), store.getAt(299).getId(), store.getAt(300), store.isLoading()]).toEqual([
    1000,
    299,
    undefined,
    false,
  ]);
});

test('a range that is not here is fetched and handed over, with the zones around it', () => {
  const { store, proxy, log, pages } = makeStore();
  store.load();
  proxy.answerAll();
  log.length = 0;
  let answer: any;
  const callback = (...args: any[]) => {
    answer = args;
  };
  expect(store.getRange(500, 549, { callback, loadId: 7 })).toEqual([]);
  // Rows 499 to 550, then down to row 749 and up to row 475.
  expect(pages()).toEqual([20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30]);
  proxy.answer(4);
  proxy.answerAll();
  expect(log).toEqual(['cachemiss', 'cachefilled']);
  expect([answer[0][0].getId(), answer[0].length, answer[1], answer[2], answer[3].loadId]).toEqual([
    500, 50, 500, 549, 7,
  ]);
  expect(store.getRange(510, 519).map((each: any) => each.getId())[9]).toBe(519);
});

test('a new order empties the cache, and answers to older requests are of no interest', () => {
  const { store, proxy, log, pages } = makeStore();
  store.load();
  proxy.answer();
  const old = proxy.waiting.slice();
  log.length = 0;
  store.sort('name');
  expect([log, pages()]).toEqual([['beforeload', 'clear'], [1]]);
  proxy.waiting.push(...old);
  proxy.answerAll();
  expect(log.slice(2)).toEqual(['totalcountchange', 'sort', 'datachanged', 'refresh', 'load 100 true']);
  store.group('name');
  proxy.answerAll();
  store.group('id', 'DESC');
  proxy.answerAll();
  expect([store.getGrouper().property, store.getGrouper().direction]).toEqual(['id', 'DESC']);
  expect(log.filter((name) => name === 'groupchange').length).toBe(2);
});

test('loads end in every case', () => {
  const empty = makeStore(0);
  let answer: any;
  empty.store.load({ callback: (...args: any[]) => (answer = [args[0], args[2]]) });
  empty.proxy.answer();
  expect([answer, empty.log.at(-1), empty.store.isLoading()]).toEqual([[[], true], 'load 0 true', false]);
  empty.store.getRange(0, 49, { callback: (...args: any[]) => (answer = args[0]) });
  expect(answer).toEqual([]);

  const { store, proxy, log, pages } = makeStore();
  store.load();
  proxy.fail();
  expect([log.at(-1), store.isLoading()]).toEqual(['load 0 false', false]);
  store.on('beforeprefetch', () => false, null, { single: true });
  store.load();
  expect([pages(), store.isLoading()]).toEqual([[], false]);

  // The first page comes, one of the others that are to be seen doesn't.
  store.load({ callback: (...args: any[]) => (answer = [args[0], args[2]]) });
  proxy.answer();
  proxy.fail();
  expect([answer, log.slice(-2)]).toEqual([
    [[], false],
    ['load 0 false', 'refresh'],
  ]);

  store.load();
  proxy.answerAll();
  store.on('beforeload', () => false, null, { single: true });
  store.load();
  expect([store.getCount(), store.getAt(0).getId()]).toEqual([1000, 0]);

  // By now the server has only 60 rows.
  proxy.setData(rows(60));
  store.loadPage(30);
  proxy.answerAll();
  expect([log.at(-1), store.getCount(), store.isLoading()]).toEqual(['load 60 true', 60, false]);
  expect([store.rangeCached(0, 99, false), store.rangeCached(0, 99)]).toEqual([true, true]);
});

test('a reload calls back once, also where rows are gone or the server fails', () => {
  const { store, proxy, log } = makeStore();
  store.preserveScrollOnReload = true;
  store.load();
  proxy.answerAll();
  store.getRange(800, 849);
  proxy.answerAll();
  const answers: any[] = [];
  const callback = (records: any[], _operation: any, successful: boolean) =>
    answers.push([records[0]?.getId(), successful]);
  log.length = 0;
  store.reload({ callback });
  proxy.answerAll();
  expect([answers.splice(0), log]).toEqual([[[686, true]], ['beforeload', 'load 278 true', 'refresh']]);
  proxy.setData(rows(300));
  store.reload({ callback });
  proxy.answerAll();
  expect([answers.splice(0), store.isLoading()]).toEqual([[[22, true]], false]);
  store.reload({ callback });
  proxy.fail();
  proxy.answerAll();
  expect([answers.splice(0), store.isLoading()]).toEqual([[[undefined, false]], false]);
  // The rows of before are still there.
  expect([store.getCount(), store.getAt(22)?.getId()]).toEqual([300, 22]);
});

test('records are where the server has them, however the user scrolls', () => {
  const random = makeRandom(3);
  const { store, proxy } = makeStore(3000, { leadingBufferZone: 50 });
  store.load();
  proxy.answerAll();
  let asked = 0;
  for (let i = 0; i < 500; i++) {
    const start = random(2990);
    const end = Math.min(start + random(60), 2999);
    store.getRange(start, end, {
      callback(records: any[], from: number) {
        asked++;
        expect(records.map((each) => each.getId())).toEqual(records.map((_, index) => from + index));
        expect(records.length).toBe(end - start + 1);
      },
    });
    while (proxy.waiting.length) {
      proxy.answer(random(proxy.waiting.length));
    }
    expect(Object.keys(store.data.map).length).toBeLessThanOrEqual(store.data.getMaxSize());
  }
  expect(asked).toBe(500);
});

test.each([
  [
    'leaves out what people may not see',
    (list: any[]) => list.filter(({ id }) => id !== 130),
    1000,
    999,
    250,
    251,
  ],
  ['gives ten rows at most', (list: any[]) => list.slice(0, 10), 1000, 1000, 250, 250],
  [
    'has only estimated how many there are',
    (list: any[]) => list.filter(({ id }) => id < 260),
    1000,
    260,
    250,
    250,
  ],
])('a page with too few rows ends nothing where the server %s', (_, cut, total, count, index, id) => {
  const all = rows(total);
  const proxy = new SlowProxy({
    data: ({ start, limit }: any) => ({ total, rows: cut(all.slice(start, start + limit)) }),
    reader: { rootProperty: 'rows' },
  });
  const store: any = new BufferedStore({ fields: ['id'], proxy });
  // The proxy would cut the rows once more.
  store.getProxy().setEnablePaging(false);
  store.load();
  proxy.answerAll();
  expect([store.getCount(), store.getAt(index).id, store.indexOf(store.getAt(index))]).toEqual([
    count,
    id,
    index,
  ]);
  // The server may have more by now.
  store.reload();
  proxy.answerAll();
  expect([store.getCount() >= count, store.getAt(20).id]).toEqual([true, 20]);
});

test('a row that is erased is none to create', () => {
  const { store, proxy } = makeStore();
  const sent: string[] = [];
  const write: any = (operation: any) => {
    sent.push(`${operation.action} ${operation.getRecords().map(({ id }: any) => id)}`);
    operation.finish(new ResultSet({ records: [] }));
    return operation;
  };
  Object.assign(proxy, { create: write, update: write, erase: write });
  store.getModel().setProxy(proxy);
  store.load();
  proxy.answerAll();
  store.getAt(0).erase();
  store.getAt(1).set('name', 'changed');
  store.sync();
  expect(sent).toEqual(['destroy 0', 'update 1']);
});

test('rows can be worked with until those of a reload are there', () => {
  const { store, proxy } = makeStore();
  store.load();
  proxy.answerAll();
  const [record, other] = [store.getAt(3), store.getAt(4)];
  other.set('name', 'given up');
  store.reload();
  expect([store.getCount(), store.indexOf(record), store.getByInternalId(record.internalId)]).toEqual([
    1000,
    3,
    record,
  ]);
  record.set('name', 'changed');
  proxy.answerAll();
  expect([store.getAt(3), store.getAt(3).get('name'), store.getAt(4).get('name')]).toEqual([
    record,
    'changed',
    'n4',
  ]);
});
