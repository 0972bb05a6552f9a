import { expect, test, vi } from 'vitest';
import { create, DirectManager, define } from '../../../src/core';
import { Model, Reader, Store, TreeStore } from '../../../src/data';
import { noteAnswered, noteOnTheWay } from '../../../src/data/operation/onTheWay';

const Row: any = define('Test.Row', {
  extend: 'Dova.data.Model',
  fields: [{ name: 'id', type: 'int' }, 'name', { name: 'due', type: 'date', dateFormat: 'Y-m-d' }],
});

/** Runs an operation and answers it once it has ended. */
const run = (proxy: any, action: string, options: object = {}): Promise<any> =>
  new Promise((done) => {
    proxy
      .createOperation(action, {
        ...options,
        callback: (_records: unknown, operation: any) => done(operation),
      })
      .execute();
  });

const makeAjax = (query = '', more: object = {}) =>
  create('proxy.ajax', {
    model: 'Test.Row',
    url: `/test-server/data/rows${query}`,
    reader: { type: 'json', rootProperty: 'rows' },
    ...more,
  });

test('records come over HTTP: a page of them, sorted and filtered', async () => {
  const sorter = create('Dova.util.Sorter', { property: 'id', direction: 'DESC' });
  const filter = create('Dova.util.Filter', { property: 'name', value: '1' });
  const options = { page: 1, start: 0, limit: 3, sorters: [sorter], filters: [filter] };
  const operation = await run(makeAjax(), 'read', options);
  const [first] = operation.getRecords();
  expect([operation.wasSuccessful(), operation.getResultSet().getTotal()]).toEqual([true, 12]);
  expect(operation.getRecords().map((record: any) => record.id)).toEqual([29, 25, 24]);
  expect([first.phantom, first.get('due'), first.self]).toEqual([false, new Date(2026, 1, 1), Row]);
});

test('filters send dates as their fields are saved; functions are not sent', () => {
  const proxy = makeAjax();
  const filters = [
    { property: 'due', operator: '>', value: new Date(2026, 0, 5) },
    { property: 'due', operator: 'in', value: [new Date(2026, 0, 6)] },
    { filterFn: () => true },
  ].map((config) => create('Dova.util.Filter', config));
  const sorters = [create('Dova.util.Sorter', { sorterFn: () => 0 })];
  const { filter, sort } = proxy.getParams(proxy.createOperation('read', { filters, sorters }));
  expect([JSON.parse(filter).map(({ value }: any) => value), sort]).toEqual([
    ['2026-01-05', ['2026-01-06']],
    undefined,
  ]);
});

test('a failure is told first by the proxy, then by the operation', async () => {
  const failures = {
    '?status=500': expect.objectContaining({ status: 500 }),
    '?refuse=1': 'closed today',
    '?drop=1': expect.objectContaining({ status: 0 }),
    '?garbled=1': expect.stringContaining('JSON'),
  };
  for (const [query, error] of Object.entries(failures)) {
    const proxy = makeAjax(query);
    const seen: unknown[] = [];
    proxy.on('exception', (source: unknown) => seen.push(source));
    const operation = await run(proxy, 'read');
    expect([seen, operation.wasSuccessful(), operation.getError()]).toEqual([[proxy], false, error]);
  }
});

test('an aborted read ends in silence', async () => {
  const proxy = makeAjax('?delay=30');
  const seen: string[] = [];
  proxy.on('exception', () => seen.push('exception'));
  const operation = proxy.createOperation('read', { callback: () => seen.push('callback') });
  operation.execute();
  operation.abort();
  await new Promise((done) => setTimeout(done, 60));
  expect(seen).toEqual([]);
});

test('writes send what has changed, and the answer settles the records', async () => {
  const written: any[] = [];
  const store: any = new Store({ proxy: makeAjax(), data: [{ id: 1, name: 'a', due: '2026-01-02' }] });
  store
    .getProxy()
    .getReader()
    .on('rawdata', (data: any) => written.push(data.written));
  store.first().set('due', new Date(2026, 0, 3));
  store.add({ name: 'new' });
  await new Promise((done) => store.sync({ callback: done }));
  expect(written).toContainEqual([{ name: 'new', due: null }]);
  expect(written).toContainEqual([{ id: 1, due: '2026-01-03' }]);
  const [saved, made] = store.getRange();
  expect([saved.dirty, made.phantom, made.id > 100, made.get('name')]).toEqual([false, false, true, 'new!']);
});

test('whoever names the method of one action leaves the others as they are', () => {
  const proxy: any = makeAjax('', { actionMethods: { update: 'PATCH' } });
  expect(proxy.getActionMethods()).toEqual({
    read: 'GET',
    create: 'POST',
    update: 'PATCH',
    destroy: 'DELETE',
  });
});

test('what is destroyed goes by the id it was saved under', () => {
  const row = new Row({ id: 1, name: 'a' });
  row.set('id', 2);
  const request = create('Dova.data.Request', { action: 'destroy', records: [row] });
  expect(create('writer.json').write(request).getJsonData()).toEqual({ id: 1 });
});

test('values that no field declares are sent where there are no fields, or once they have been changed', () => {
  const written = (record: any, change: object, options?: object) => {
    record.set(change);
    return create('writer.json', options).getRecordData(record);
  };
  const whole = { writeAllFields: true };
  const row = { id: 1, name: 'a', city: 'Ulm', zip: 1 };
  const change = { name: 'b', city: 'Bonn' };
  expect(written(Row.load({ ...row }), change)).toEqual({ id: 1, ...change });
  for (const note of [undefined, null, [], Row.load({ id: 2 }), new Store({})]) {
    for (const other of [Row.load({ id: 3 }), [Row.load({ id: 3 })], new Store({})]) {
      const noted = { ...change, note: other };
      expect(written(Row.load({ ...row, note }), noted)).toEqual({ id: 1, ...change });
    }
  }
  const lines = [{ article: 'nut', pieces: 5 }];
  expect(written(Row.load({ ...row, lines: [] }), { lines })).toEqual({ id: 1, lines });
  expect(written(Row.load({ ...row }), change, whole)).toEqual({ id: 1, ...change, due: null });
  expect(written(Row.load({ ...row }).copy(null), change)).toEqual({ name: 'b', due: null });
  expect(written(Model.load({ ...row }), change)).toEqual({ id: 1, ...change });
  expect(written(Model.load({ ...row }), change, whole)).toEqual({ ...row, ...change });
  expect(written(Model.load({ ...row }).copy(null), change)).toEqual({ zip: 1, ...change });
  // What all nodes have are no fields of a tree's own.
  const node: any = new TreeStore({ root: { expanded: true, children: [] } }).getRoot();
  expect(written(node.appendChild({ text: 'Ulm', zip: 1 }), change)).toMatchObject({ zip: 1, city: 'Bonn' });
});

test('a value that is taken away is written as nothing', () => {
  const row = new Row({ id: 1, name: 'a' });
  row.set('name', undefined);
  expect(create('writer.json').getRecordData(row)).toEqual({ id: 1, name: null });
});

test('XML, both ways', async () => {
  const reader = { type: 'xml', record: 'row' };
  const Person = define(null, {
    extend: 'Dova.data.Model',
    fields: [
      { name: 'id', type: 'int', mapping: '@id' },
      { name: 'name', mapping: 'who > name' },
    ],
  });
  const proxy = create('proxy.ajax', { model: Person, url: '/test-server/data/xml', reader, writer: 'xml' });
  const operation = await run(proxy, 'read', { start: 1, limit: 2 });
  const records = operation.getRecords();
  expect(records.map((record: any) => record.getData())).toEqual([
    { id: 2, name: 'name 7' },
    { id: 3, name: 'name 14' },
  ]);
  expect(operation.getResultSet().getTotal()).toBe(30);
  // As servers answer what is saved.
  expect(proxy.getReader().read({ responseText: '', responseXML: null }).getSuccess()).toBe(true);
});

test.each([
  [{}, [], '<xmlData></xmlData>'],
  [{ documentRoot: '' }, [], '<xmlData></xmlData>'],
  [{ documentRoot: '' }, [{ a: 1 }], '<record><a>1</a></record>'],
  [
    { record: 'items > item', header: '<?xml version="1.0"?>' },
    [{ a: '<&' }, { a: null }],
    '<?xml version="1.0"?><xmlData><items><item><a>&lt;&amp;</a></item><item><a></a></item></items></xmlData>',
  ],
  [
    { documentRoot: null },
    [{ name: 'a', '@id': '"5"', 'address > city': 'B', 'address > @zip': 7, tag: ['x', 'y'] }],
    '<record id="&quot;5&quot;"><name>a</name><tag>x</tag><tag>y</tag><address zip="7"><city>B</city></address></record>',
  ],
  [
    { transform: (list: any[]) => list.slice(1), documentRoot: '' },
    [{ a: 1 }, { a: 2 }],
    '<record><a>2</a></record>',
  ],
])('an XML writer with %j', (config, records, expected) => {
  const writer = create('writer.xml', config);
  const request = create('Dova.data.Request', {});
  writer.writeRecords(request, records);
  expect(request.getXmlData()).toBe(expected);
});

test('developers hear why an answer makes no records', () => {
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const reader: any = Reader.create({
    type: 'json',
    model: new Store({ fields: ['id', 'name'] }).getModel(),
  });
  const people = '[{"id":1,"name":"Ada"}]';
  for (const responseText of [
    people,
    '{"id":1,"tags":[{}]}',
    '{"success":true}',
    `{"people":${people}}`,
    '<p>',
  ]) {
    reader.read({ responseText });
  }
  const messages = warnings.mock.calls.map(([message]) => message);
  warnings.mockRestore();
  expect(messages).toEqual([
    expect.stringContaining("rootProperty: 'people'"),
    expect.stringContaining("can't be read"),
  ]);
});

test.each<[object, boolean, object[]]>([
  [{ rows: [{ id: 62 }] }, true, [{ id: 62 }]],
  [{ id: 62 }, true, [{ id: 62 }]],
  [{ id: 62, name: 'a', due: null }, true, [{ id: 62, name: 'a', due: null }]],
  [{ id: 62, name: null }, true, [{ id: 62, name: null }]],
  // These may be ids of requests, or say how one went.
  [{ id: 62, name: 'saved' }, true, []],
  [{ id: 7, result: true }, true, []],
  [{ id: 7, success: true }, true, [{ id: 7 }]],
  [{ success: 0, rows: [{ id: 62 }] }, false, []],
  [{ success: '0' }, false, []],
])('a save is answered by %j', (answer, success, rows) => {
  const reader = Reader.create({ type: 'json', model: 'Test.Row', rootProperty: 'rows' });
  const result = reader.read(answer, { recordCreator: (row) => row, sent: [new Model()] });
  expect([result.success, result.records]).toEqual([success, rows]);
  // The answer to a change may lack what a list has beside it.
  expect(reader.read({ id: 62 }).records).toEqual([]);
});

test.each<[string, object, boolean]>([
  ['the saved row', { id: 26, name: 'Post', due: null, version: 2 }, true],
  ['what was sent', { id: 26, name: 'Post' }, false],
  ['what was sent, and nothing for the rest', { id: 26, due: null, name: 'Post', pieces: 0 }, false],
  ['the row as it was', { id: 26, name: 'Hotel', due: null, version: 1 }, false],
  ['how it went', { id: 26, state: 'saved', message: 'Thank you' }, false],
])('a change is answered by %s', (_name, answer, isRow) => {
  const reader = Reader.create({ type: 'json', model: 'Test.Row', rootProperty: 'rows' });
  const record = Row.load({ id: 26, name: 'Hotel', due: null });
  record.set('name', 'Post');
  const sent = [{ record, data: { ...record.data } }];
  noteOnTheWay(sent);
  // People go on meanwhile.
  record.set('due', new Date());
  const { records } = reader.read(answer, { recordCreator: (row) => row, sent: [record] });
  noteAnswered(sent);
  expect(records).toEqual(isRow ? [answer] : []);
});

test('of a changed node only the page knows all, such as whether it is open', async () => {
  const proxy = makeAjax('', { url: '/test-server/folders' });
  const tree: any = new TreeStore({ fields: ['name'], root: { children: [{ id: 1 }] } });
  const records = [tree.getNodeById(1), Row.load({ id: 1 })];
  const answers: unknown[] = [];
  for (const record of records) {
    record.set('name', 'Old');
    const operation = await run(proxy, 'update', { records: [record] });
    answers.push(operation.getResultSet().records.length);
  }
  expect(answers).toEqual([0, 1]);
});

test('an answer that only says how it went is no row, also where ids are made of two columns', () => {
  const mapping = ({ order, article }: any) => `${order}-${article}`;
  const isPaid = { name: 'paid', mapping: ({ paid }: any) => paid === 'Y' };
  const fields = [{ name: 'id', mapping }, 'order', isPaid];
  const Line: any = define(null, { extend: 'Dova.data.Model', fields });
  const reader = Reader.create({ type: 'json', model: Line, rootProperty: 'rows' });
  const read = (answer: object) =>
    reader.read(answer, { recordCreator: ({ id }) => id, sent: [new Line({ order: 3 })] }).records;
  expect([{ success: true }, { success: true, notes: [] }, { order: 3, article: 7 }].map(read)).toEqual([
    [],
    [],
    ['3-7'],
  ]);
});

test.each([
  [{ success: true, message: 'Saved' }, 'Call back'],
  [{ success: true, id: 4, message: 'Saved' }, 'Call back'],
  [{ message: 'Note was updated.' }, 'Call back'],
  [{ id: 4, message: 'Call back!' }, 'Call back!'],
])('a column called "message" is saved, and answered by %j', async (answer, message) => {
  const url = `/test-server/form?answer=${encodeURIComponent(JSON.stringify(answer))}`;
  const fields = ['message'];
  const store: any = new Store({ fields, data: [{ id: 4 }], proxy: { type: 'ajax', url } });
  store.first().set('message', 'Call back');
  await new Promise<void>((done) => store.sync({ callback: () => done() }));
  expect(store.first().get('message')).toBe(message);
});

test.each<[string, object]>([
  ['as it is', { id: 9, text: 'New', children: [] }],
  ['with what the server has put into it', { id: 9, text: 'New', children: [{ id: 10, text: 'Notes' }] }],
  ['in a list', { children: [{ id: 9, text: 'New' }] }],
  ['in the folder above it', { id: 1, text: '2026', children: [{ id: 9, text: 'New' }] }],
  ['in the root', { id: 0, text: 'All', children: [{ id: 1 }, { id: 9, text: 'New' }] }],
])('a new folder gets its own id if it is answered %s', async (_name, answer) => {
  const url = `/test-server/form?answer=${encodeURIComponent(JSON.stringify(answer))}`;
  const root = { expanded: true, children: [{ id: 1, text: '2026', children: [] }] };
  const tree: any = new TreeStore({ fields: ['text'], proxy: { type: 'ajax', url }, root });
  const folder = tree.getNodeById(1).appendChild({ text: 'New' });
  await new Promise<void>((done) => tree.sync({ callback: () => done() }));
  expect(folder.id).toBe(9);
});

test('a record that brings its id keeps that, whatever number its row has', () => {
  const Parcel: any = define(null, { extend: 'Dova.data.Model', fields: ['name'], identifier: 'uuid' });
  const reader = Reader.create({ type: 'json', model: Parcel, rootProperty: 'rows' });
  const read = (answer: object) =>
    reader.read(answer, { recordCreator: (row) => row, sent: [new Parcel()] }).records;
  expect([read({ success: true, id: 0 }), read({ id: 7 })]).toEqual([[], [{ id: 7 }]]);
});

test('the row that a save answers is read once, whatever its fields are made of', () => {
  define('Test.Card', {
    extend: 'Dova.data.Model',
    fields: ['pieces', { name: 'customer', mapping: ({ customer }: any) => customer.name }],
  });
  const reader = Reader.create({ type: 'json', model: 'Test.Card', rootProperty: 'rows' });
  const answer = { responseText: '{ "id": 62, "pieces": 3, "customer": { "name": "Oak" } }' };
  const { records } = reader.read(answer, { recordCreator: (row) => row, sent: [new Model()] });
  expect(records).toEqual([{ id: 62, pieces: 3, customer: 'Oak' }]);
});

test('a reader finds rows, types and totals where it is told', () => {
  define('Test.Leaf', { extend: 'Test.Row' });
  const reader: any = Reader.create({
    type: 'json',
    model: 'Test.Row',
    rootProperty: 'answer.rows',
    totalProperty: 'answer.count',
    typeProperty: 'kind',
  });
  const result = reader.read({ answer: { count: 9, rows: [{ id: '1' }, { id: 2, kind: 'Test.Leaf' }] } });
  expect([result.getTotal(), result.records.map((record: any) => [record.id, record.$className])]).toEqual([
    9,
    [
      [1, 'Test.Row'],
      [2, 'Test.Leaf'],
    ],
  ]);
  expect(reader.read(null).records).toEqual([]);
  expect(reader.read({ responseText: '{"answer":{"rows":[null]}}' }).getSuccess()).toBe(false);
});

test.each([
  ['json', [{ id: 1, kind: 'Test.Boat', size: { length: 9 } }, { id: 2 }]],
  [
    'xml',
    new DOMParser().parseFromString(
      '<rows><row><id>1</id><kind>Test.Boat</kind><size><length>9</length></size></row><row><id>2</id></row></rows>',
      'text/xml',
    ),
  ],
])('rows of %s may be of several types, each with fields of its own', (type, rows) => {
  const mapping = type === 'json' ? 'size.length' : 'size > length';
  define('Test.Boat', { extend: 'Test.Row', fields: [{ name: 'length', type: 'int', mapping }] });
  const { records } = Reader.create({ type: type as 'json', model: 'Test.Row', typeProperty: 'kind' }).read(
    rows,
  );
  expect(records.map((record) => [record.$className, record.id, record.get('length')])).toEqual([
    ['Test.Boat', 1, 9],
    ['Test.Row', 2, undefined],
  ]);
});

test('a memory proxy selects and pages, and leaves its data alone', async () => {
  const data = Array.from({ length: 10 }, (_, index) => ({ id: index, name: `n${index % 3}` }));
  const proxy = create('proxy.memory', { model: 'Test.Row', data, enablePaging: true });
  const filters = [create('Dova.util.Filter', { property: 'name', value: 'n1', root: 'data' })];
  const sorters = [create('Dova.util.Sorter', { property: 'id', direction: 'DESC', root: 'data' })];
  const operation = await run(proxy, 'read', { start: 1, limit: 2, filters, sorters });
  const [record] = operation.getRecords();
  expect([operation.getResultSet().getTotal(), record.id, operation.getRecords().length]).toEqual([3, 4, 2]);
  record.set('name', 'other');
  expect((await run(proxy, 'read', { start: 4, limit: 1 })).getRecords()[0].get('name')).toBe('n1');
});

test('a memory proxy has what was saved when it is asked again', () => {
  const data = [
    { id: 1, name: 'a' },
    { id: 2, name: 'b' },
  ];
  for (const config of [{}, { pageSize: 2, proxy: { type: 'memory', enablePaging: true, data } }]) {
    const store: any = new Store({
      fields: ['id', 'name'],
      proxy: { type: 'memory', data },
      ...config,
    } as object);
    store.load();
    store.getById(1).set('name', 'x');
    store.remove(store.getById(2));
    store.add({ name: 'n' });
    store.sync();
    store.load();
    expect(store.getRange().map((record: any) => [record.id, record.get('name'), record.phantom])).toEqual([
      [1, 'x', false],
      [3, 'n', false],
    ]);
    expect(data).toEqual([
      { id: 1, name: 'a' },
      { id: 2, name: 'b' },
    ]);
    store.getProxy().setData(data);
    store.load();
    expect(store.collect('name')).toEqual(['a', 'b']);
  }
});

test('a memory proxy tells filters and sorters apart that are functions', async () => {
  const data = [{ id: 1 }, { id: 2 }, { id: 3 }];
  const proxy = create('proxy.memory', { model: 'Test.Row', data, enablePaging: true });
  const read = async (id: number, sign: number) => {
    const filters = [create('Dova.util.Filter', { id: 'own', filterFn: (row: any) => row.id !== id })];
    const sorters = [
      create('Dova.util.Sorter', { id: 'own', sorterFn: (a: any, b: any) => sign * (a.id - b.id) }),
    ];
    const operation = await run(proxy, 'read', { limit: 9, filters, sorters });
    return operation.getRecords().map((record: any) => record.id);
  };
  expect([await read(1, 1), await read(2, 1), await read(2, -1)]).toEqual([
    [2, 3],
    [1, 3],
    [3, 1],
  ]);
});

test('records outlive the page in a storage', async () => {
  const make = () => create('proxy.localstorage', { id: 'test-rows', model: 'Test.Row' });
  const [one, other] = [make(), make()];
  one.clear();
  const created = await run(one, 'create', { records: [new Row({ name: 'a' })] });
  await run(other, 'create', { records: [new Row({ name: 'b', due: new Date(2026, 4, 6) })] });
  expect(created.getResultSet().records).toEqual([{ id: 1 }]);
  const [a, b] = (await run(one, 'read')).getRecords();
  expect([a.get('name'), b.id, b.get('due')]).toEqual(['a', 2, new Date(2026, 4, 6)]);
  a.set('name', 'changed');
  await run(one, 'update', { records: [a] });
  await run(other, 'destroy', { records: [b] });
  expect((await run(other, 'read')).getRecords().map((record: any) => record.get('name'))).toEqual([
    'changed',
  ]);
  one.clear();
  expect(Object.keys(localStorage).filter((key) => key.startsWith('test-rows'))).toEqual([]);
});

test('a storage keeps rows without declared fields, mapped values, typed ids, and trees', () => {
  const make = (type: typeof Store | typeof TreeStore, id: string, more?: object): any =>
    new (type as any)({ proxy: { type: 'sessionstorage', id, reader: { idProperty: 'code' } }, ...more });
  const [row] = make(Store, 'test-open').add({ name: 'Ann' });
  row.set('code', 'A1');
  row.findStore().sync();
  const rows = make(Store, 'test-open').load();
  expect(rows.getById('A1').data).toEqual({ code: 'A1', name: 'Ann' });

  const makeMapped = () => make(Store, 'test-mapped', { fields: [{ name: 'city', mapping: 'home.city' }] });
  const mapped = makeMapped();
  mapped.add({ city: 'Ulm' });
  mapped.sync();
  expect(makeMapped().load().getAt(0).get('city')).toBe('Ulm');

  const makeTree = () => make(TreeStore, 'test-tree', { fields: ['text'], root: { expanded: true } });
  const tree = makeTree();
  const folder = tree.getRoot().appendChild({ text: 'folder' });
  folder.appendChild({ text: 'inner', leaf: true });
  tree.sync();
  const root = makeTree().getRoot();
  root.expand(true);
  expect(root.childNodes.map((node: any) => node.serialize())).toMatchObject([
    { text: 'folder', children: [{ text: 'inner' }] },
  ]);
  for (const store of [rows, mapped, tree]) {
    store.getProxy().clear();
  }
});

test('two pages on one storage keep what the other has changed', () => {
  const fields = ['id', 'tuesday', 'friday', { name: 'day', type: 'date' }];
  const make = (): any =>
    new Store({ fields, autoSync: true, proxy: { type: 'localstorage', id: 'test-days' } } as object).load();
  const day = new Date(2026, 4, 6);
  make().add({ tuesday: false, day }, { tuesday: false });
  const [one, other] = [make(), make()];
  one.getAt(0).set('tuesday', true);
  other.getAt(0).set('friday', true);
  // Where another page has removed the record, all of it comes back.
  one.removeAt(1);
  one.sync();
  other.getAt(1).set('friday', true);
  expect(
    make()
      .getRange()
      .map((record: any) => record.data),
  ).toEqual([
    { id: 1, tuesday: true, friday: true, day },
    { id: 2, tuesday: false, friday: true, day: null },
  ]);
  one.getProxy().clear();
});

test('a storage writes all of a record that its own proxy saves without changes', () => {
  const Settings: any = define(null, {
    extend: 'Dova.data.Model',
    fields: ['id', 'theme'],
    proxy: { type: 'sessionstorage', id: 'test-settings' },
  } as object);
  const proxy = Settings.getProxy();
  for (const theme of ['dark', 'light']) {
    const settings = new Settings({ id: 'mine', theme });
    proxy.createOperation('update', { records: [settings] }).execute();
  }
  const store: any = new Store({ model: Settings } as object).load();
  const [settings] = store.getRange();
  expect(settings.get('theme')).toBe('light');
  // Applications may write the data themselves, and say so.
  settings.data.theme = 'grey';
  settings.dirty = true;
  store.sync();
  expect(store.load().getAt(0).get('theme')).toBe('grey');
  proxy.clear();
});

test('a storage tells records apart whatever becomes of their ids', async () => {
  const Note: any = define(null, {
    extend: 'Dova.data.Model',
    fields: [
      { name: 'id', type: 'string' },
      { name: 'day', type: 'date', dateFormat: 'd.m.Y', dateReadFormat: 'Y/n/j' },
    ],
  });
  const proxy = create('proxy.sessionstorage', { id: 'test-notes', model: Note });
  const day = new Date(2026, 4, 6);
  const read = async () => (await run(proxy, 'read')).getRecords();
  await run(proxy, 'create', { records: [new Note({ day }), new Note(), new Note()] });
  const [a, b, c] = await read();
  expect([a.id, a.get('day')]).toEqual(['1', day]);
  a.set('id', '2');
  b.set('id', '1');
  await run(proxy, 'update', { records: [a, b] });
  await run(proxy, 'destroy', { records: [c] });
  await run(proxy, 'create', { records: [new Note()] });
  expect((await read()).map((record: any) => [record.id, record.get('day')])).toEqual([
    ['1', null],
    ['2', day],
    ['4', null],
  ]);
  proxy.clear();
});

test('a storage that is full fails the operation', async () => {
  const proxy = create('proxy.localstorage', { id: 'test-full', model: 'Test.Row' });
  const seen: string[] = [];
  proxy.on('exception', () => seen.push('exception'));
  const record = new Row({ name: 'x'.repeat(6_000_000) });
  const operation = await run(proxy, 'create', { records: [record] });
  expect([seen, operation.wasSuccessful(), record.phantom]).toEqual([['exception'], false, true]);
  expect((await run(proxy, 'read')).getRecords()).toEqual([]);
});

test('scripts bring records, with filters as parameters of their own', async () => {
  const url = '/test-server/data/script';
  const proxy = create('proxy.jsonp', { url, reader: { type: 'json', rootProperty: 'rows' } });
  const filters = ['x', 0].map((value, index) =>
    create('Dova.util.Filter', { property: `p${index}`, value }),
  );
  const [record] = (await run(proxy, 'read', { filters, params: { a: 1 } })).getRecords();
  expect(record.get('params')).toEqual({ p0: 'x', a: '1' });
  const saved = await run(proxy, 'create', { records: [new Row({ id: 3, name: 'b' })] });
  expect(JSON.parse(saved.getResultSet().records[0].params.records)).toMatchObject({ id: 3, name: 'b' });
  const failed = await run(create('proxy.jsonp', { url: `${url}?status=1&delay=5000`, timeout: 20 }), 'read');
  expect(failed.getError()).toBe('timeout');
  proxy.createOperation('read', { onAbort: () => ended.push('abort') }).execute();
  const ended: string[] = [];
  proxy.abort();
  expect([ended, proxy.lastRequest]).toEqual([['abort'], null]);
  expect(document.querySelectorAll('head script[src*="data/script"]').length).toBe(0);
});

test('remote functions bring records, and their arguments follow the order given', async () => {
  const provider = DirectManager.addProvider({
    type: 'remoting',
    url: '/test-server/direct',
    namespace: {},
    actions: {
      Rows: [
        { name: 'who', len: 2 },
        { name: 'fails', len: 1 },
      ],
    },
  });
  const proxy = create('proxy.direct', { directFn: 'Rows.who', paramOrder: 'id|name' });
  const operation = await run(proxy, 'read', { params: { name: 'n', id: 4 } });
  expect(proxy.getParamOrder()).toEqual(['id', 'name']);
  expect([operation.wasSuccessful(), proxy.getReader().rawData]).toEqual([true, [4, 'n']]);
  // Reads of one node: the first is given up.
  const answers: string[] = [];
  const [first, second] = ['first', 'second'].map((name) =>
    proxy.createOperation('read', { id: 5, params: { name }, callback: () => answers.push(name) }),
  );
  first.execute();
  second.execute();
  first.abort();
  await expect.poll(() => answers).toEqual(['second']);
  expect(proxy.canceledOperations).toEqual({});
  const failing = create('proxy.direct', { directFn: 'Rows.fails', paramOrder: ['id'] });
  expect((await run(failing, 'read')).getError()).toBe('no');
  expect(() => create('proxy.direct', { directFn: 'no.such' }).createOperation('read', {}).execute()).toThrow(
    'Cannot resolve directFn no.such',
  );
  DirectManager.removeProvider(provider);
});

test('a store without a model has the ids that its reader names', () => {
  const data = [{ code: 7, name: 'a' }];
  const store: any = create('store.direct', { fields: ['name'], idProperty: 'code', data });
  expect(store.getById(7).get('name')).toBe('a');
});

test.each<[string, string[], object, string]>([
  ['that its reader names', ['name'], {}, '_id'],
  ['that it names itself', ['name'], { idProperty: 'code' }, 'code'],
  ['of its field', ['id'], {}, 'id'],
  ['of a field that it inherits', ['name'], { extend: 'Test.Row' }, 'id'],
])('a model has the ids %s, also if its base has the proxy', (_name, fields, options, idProperty) => {
  const proxy = { type: 'ajax', url: 'rows', reader: { idProperty: '_id' } };
  const own = define(null, { extend: 'Dova.data.Model', fields, proxy, ...options });
  const base = define(null, { extend: 'Dova.data.Model', proxy, ...options });
  for (const model of [own, define(null, { extend: base, fields })] as any[]) {
    expect(model.load({ _id: 'a', [idProperty]: 7 }).id).toBe(7);
  }
});

test.each<[string, string, object, object, boolean, boolean?]>([
  ['one address', 'ajax', { url: '/a' }, { url: '/a', reader: { rootProperty: 'rows' } }, true],
  ['two addresses', 'ajax', { url: '/a' }, { url: '/b' }, false],
  ['other parameters', 'ajax', { url: '/a', extraParams: { x: 1 } }, { url: '/a' }, true, false],
  [
    'parameters in another order',
    'ajax',
    { url: '/a', extraParams: { x: 1, y: 2 } },
    { url: '/a', extraParams: { y: 2, x: 1 } },
    true,
  ],
  [
    'one address to write to',
    'ajax',
    { url: '/a', api: { read: '/open' } },
    { api: { read: '/done', create: '/a', update: '/a', destroy: '/a' } },
    true,
  ],
  ['no address', 'ajax', {}, {}, false],
  ['one storage', 'sessionstorage', { id: 'a' }, { id: 'a' }, true],
  ['two memories', 'memory', {}, {}, false],
])('proxies lead to the same place or not: %s', (_, type, one, other, isSame, isWhole = isSame) => {
  const [a, b]: any[] = [one, other].map((config) => create(`proxy.${type}`, config));
  expect([a.isSameAs(b), b.isSameAs(a), a.isSameAs(a)]).toEqual([isSame, isSame, true]);
  expect([a.isSameAs(b, true), a.isSameAs(a, true)]).toEqual([isWhole, true]);
});
