import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Ajax, ComboBox, FormPanel, GridPanel, Store, TreeStore } from '../../src';

const base = '/test-server/servers';
const fields = ['id', 'customer', 'state', { name: 'due', type: 'date', dateFormat: 'Y-m-d' }] as const;

/** Waits for the end of something that takes a callback. */
const ended = (run: (callback: (...args: any[]) => void) => unknown): Promise<any[]> =>
  new Promise((done) => {
    run((...args) => done(args));
  });

test('stores, trees and forms send what the guide to servers says, and understand its answers', async () => {
  const store: any = new Store({
    fields,
    proxy: { type: 'ajax', url: `${base}/orders`, reader: { rootProperty: 'orders' } },
  } as object);
  const grid = new GridPanel({
    renderTo: document.body,
    store,
    features: [{ ftype: 'summary', remoteRoot: 'sums' }],
    columns: [{ dataIndex: 'pieces', summaryType: 'sum' }],
  });
  await ended((callback) => store.loadPage(2, { callback }));
  await expect.poll(() => grid.el.dom.querySelector('.w-grid-row-summary')?.textContent).toBe('1044');
  grid.destroy();
  expect([store.getTotalCount(), store.first().get('due')]).toEqual([61, new Date(2026, 6, 7)]);

  store.setRemoteSort(true);
  store.setRemoteFilter(true);
  store.currentPage = 1;
  store.group('state');
  store.sort('due', 'DESC');
  store.filter([
    { property: 'customer', value: 'hotel', operator: 'like' },
    { property: 'due', value: '2026-07-01', operator: 'gt' },
  ]);
  const [records, , successful] = await ended((callback) => store.load({ callback }));
  expect([records.length, successful]).toEqual([1, true]);

  const [lenz] = store.add({ customer: 'Weingut Lenz', due: new Date(2026, 7, 1) });
  await ended((callback) => store.sync({ callback }));
  expect([lenz.id, lenz.phantom]).toEqual([62, false]);
  const [other] = store.add(store.getModel().load({ id: 27, customer: 'Hotel', due: null }));
  store.getById(26).set('due', new Date(2026, 6, 8));
  other.set('customer', 'Hotel Post');
  await ended((callback) => store.sync({ callback }));
  expect([other.get('customer'), store.getUpdatedRecords()]).toEqual(['HOTEL POST', []]);
  store.remove(lenz);
  const [[operation], isSaved] = await ended((callback) => store.sync({ callback }));
  expect([operation.getError(), isSaved, store.removed]).toEqual(['It has been shipped.', false, [lenz]]);

  const tree: any = new TreeStore({ proxy: { type: 'ajax', url: `${base}/folders` } });
  await ended((callback) => tree.load({ callback }));
  expect(tree.collect('text')).toEqual(['2026', 'Notes']);
  expect(tree.getRange().map((node: any) => node.isLeaf())).toEqual([false, true]);
  tree.getNodeById(1).appendChild(tree.getNodeById(2));
  expect((await ended((callback) => tree.sync({ callback })))[1]).toBe(true);
  const notes = tree.getNodeById(2);
  notes.remove();
  notes.reject();
  tree.getNodeById(notes.get('parentId')).appendChild(notes);
  expect([notes.parentNode.getId(), tree.hasChanges()]).toEqual([1, false]);

  const box: any = new ComboBox({
    renderTo: document.body,
    store: { fields: ['id', 'name'], proxy: { type: 'ajax', url: `${base}/carriers` } },
    valueField: 'id',
    displayField: 'name',
    autoLoadOnValue: true,
  } as object);
  box.setValue(4);
  await expect.poll(() => box.getRawValue()).toBe('Nordfracht');
  await userEvent.type(box.inputEl.dom, '{Control>}a{/Control}Alpe');
  await expect.poll(() => box.getStore().collect('name')).toEqual(['Alpenkurier']);

  const form: any = new FormPanel({
    items: ['name', 'phone'].map((name) => ({ wtype: 'textfield', name })),
  } as object);
  form.getForm().setValues({ name: 'Hotel Adler' });
  await ended((failure) => form.getForm().submit({ url: `${base}/customers`, failure }));
  expect(form.getForm().findField('phone').getActiveError()).toContain('Whom can we call?');
  await ended((success) =>
    form.getForm().load({ url: `${base}/customers`, method: 'GET', params: { id: 7 }, success }),
  );
  expect(form.getForm().getValues()).toEqual({ name: 'Hotel Adler', phone: '0421 1234' });

  const [, , { responseText }] = await ended((callback) =>
    Ajax.request({ url: `${base}/never-asked`, callback }),
  );
  expect(JSON.parse(responseText)).toEqual([]);
});
