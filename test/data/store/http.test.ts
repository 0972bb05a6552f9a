import { expect, test, vi } from 'vitest';
import { Ajax } from '../../../src/core';
import { BufferedStore, type FieldConfig, JsonStore, XmlStore } from '../../../src/data';

const fields: FieldConfig[] = [{ name: 'id', type: 'int' }, 'name'];
const reader = { type: 'json', rootProperty: 'rows' } as const;
const url = '/test-server/data/rows';

/** The arguments of the next event. */
const next = (store: any, event: string) =>
  new Promise<any[]>((done) => store.on(event, (...args: any[]) => done(args), null, { single: true }));

test('a store pages, sorts and saves over HTTP', async () => {
  const store: any = new JsonStore({ fields, remoteSort: true, pageSize: 10 });
  expect([store.getProxy().$className, store.getProxy().getWriter().type]).toEqual([
    'Dova.data.proxy.Ajax',
    'json',
  ]);
  store.setProxy({ type: 'ajax', url, reader });
  store.sort('id', 'DESC');
  await next(store, 'load');
  store.loadPage(2);
  await next(store, 'load');
  expect([store.getAt(0).getId(), store.getCount(), store.getTotalCount()]).toEqual([20, 10, 30]);
  const [fresh] = store.add({ name: 'new' });
  await new Promise<void>((done) => store.sync({ callback: () => done() }));
  expect([fresh.phantom, fresh.get('name'), fresh.getId() > 100]).toEqual([false, 'new!', true]);
  expect(store.getById(fresh.getId())).toBe(fresh);

  const methods: string[] = [];
  const note = (_connection: unknown, { method }: any) => void methods.push(method);
  Ajax.on('beforerequest', note);
  store.add({ name: 'more' });
  fresh.set('name', 'changed');
  store.removeAt(0);
  await new Promise<void>((done) => store.sync({ callback: () => done() }));
  Ajax.un('beforerequest', note);
  expect(methods).toEqual(['POST', 'PUT', 'DELETE']);
});

test('a failure is passed on, and an aborted load lets others go ahead', async () => {
  const store: any = new JsonStore({ fields, proxy: { type: 'ajax', url: `${url}?refuse=1`, reader } });
  const seen: string[] = [];
  store.on('exception', () => void seen.push('exception'));
  store.load({
    callback: (_records: any, _operation: any, successful: boolean) => seen.push(`${successful}`),
  });
  const [, , successful] = await next(store, 'load');
  expect([successful, store.isLoading()]).toEqual([false, false]);
  await Promise.resolve();
  expect(seen).toEqual(['exception', 'false']);
  store.on('beforeload', (_store: any, operation: any) => {
    queueMicrotask(() => operation.abort());
  });
  const endings: boolean[] = [];
  Ajax.on('requestexception', (_connection: any, { aborted }: any) => endings.push(aborted), null, {
    single: true,
  });
  store.load();
  expect(store.isLoading()).toBe(true);
  await expect.poll(() => endings).toEqual([true]);
  expect([store.isLoading(), store.hasPendingLoad(), seen.length]).toEqual([false, false, 2]);
});

test('a request that is sent again after a login fills the list, and creates a row once', async () => {
  const proxy: any = { type: 'ajax', url: `${url}?status=401`, reader };
  const store: any = new JsonStore({ fields, proxy });
  const sent: string[] = [];
  const logIn = (connection: any, _response: unknown, options: any) => {
    sent.push(options.method);
    connection.request({ ...options, url });
  };
  Ajax.on('requestexception', logIn);
  store.load();
  await vi.waitFor(() => expect(store.getCount()).toBe(25));
  const [fresh] = store.add({ name: 'new' });
  store.sync();
  await vi.waitFor(() => expect(fresh.phantom).toBe(false));
  store.sync();
  Ajax.un('requestexception', logIn);
  expect(sent).toEqual(['GET', 'POST']);
});

test('pages of a buffered store come from the server, and so does XML', async () => {
  const buffered: any = new BufferedStore({ fields, pageSize: 10, proxy: { type: 'ajax', url, reader } });
  buffered.load();
  await next(buffered, 'load');
  expect([buffered.getCount(), buffered.getAt(29).getId()]).toEqual([30, 30]);
  buffered.sort('id', 'DESC');
  await next(buffered, 'load');
  expect(buffered.getAt(29).getId()).toBe(1);

  const xml: any = new XmlStore({
    fields: [
      { name: 'id', mapping: '@id' },
      { name: 'name', mapping: 'who > name' },
    ],
    proxy: { type: 'ajax', url: '/test-server/data/xml', reader: { type: 'xml', record: 'row' } },
  });
  xml.load();
  await next(xml, 'load');
  expect([xml.getCount(), xml.getAt(1).data]).toEqual([25, { id: '2', name: 'name 7' }]);
});
