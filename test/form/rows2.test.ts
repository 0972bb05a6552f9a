import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container } from '../../src';
import { makeLateStore } from './lateServer';
const wait = (ms: number) => new Promise((r) => setTimeout(r, ms));

test('scanner', async () => {
  const view: any = new Container({ renderTo: document.body, items: [{ wtype: 'tagfield', store: ['47110', 'Green'], createNewOnEnter: true }] });
  const [field] = view.items.items;
  field.focus();
  await userEvent.keyboard('4711{Enter}');
  await userEvent.keyboard('4711{Enter}');
  await wait(40);
  expect(field.getValue()).toEqual(['4711']);
  await userEvent.keyboard('47{ArrowDown}{Enter}');
  expect(field.getValue()).toEqual(['4711', '47110']);
});
test('failed lookup, new tag', async () => {
  const { store, server } = makeLateStore();
  const view: any = new Container({ renderTo: document.body, viewModel: { data: { tags: [5, 6] } }, items: [{ wtype: 'tagfield', store, valueField: 'id', autoLoadOnValue: true, createNewOnEnter: true, minChars: 1, queryDelay: 10, bind: '{tags}' }] });
  const [field] = view.items.items; const vm = view.getViewModel();
  vm.notify();
  server.fail();
  field.focus();
  await userEvent.keyboard('Kas');
  await wait(50);
  server.answer('Kas');
  await userEvent.keyboard('{Enter}{Tab}');
  await wait(50);
  expect([field.getValue(), vm.get('tags')]).toEqual([[5, 6, 'Kas'], [5, 6, 'Kas']]);
});
