import { afterEach, beforeEach, expect, test } from 'vitest';
import guide from '../../docs/first-application.md?raw';
import source from '../../examples/first/app?raw';
import { whileLoading } from '../support/clock';

let frame: HTMLIFrameElement;
let page: any;

const text = (selector: string) => page.document.querySelector(selector)?.textContent ?? '';
const link = (name: string) =>
  [...page.document.querySelectorAll('.customer-list a')].find((a) => a.textContent.startsWith(name));
const list = () => page.Dova.ComponentQuery.query('customerlist')[0];

async function open(address: string): Promise<void> {
  frame?.remove();
  frame = document.createElement('iframe');
  frame.style.cssText = 'width:900px;height:500px;';
  frame.src = `/examples/first/index.html${address}`;
  document.body.append(frame);
  page = frame.contentWindow;
  await expect.poll(() => link('Hotel Adler'), whileLoading).toBeTruthy();
}

beforeEach(() => localStorage.clear());
afterEach(() => {
  frame.remove();
  localStorage.clear();
});

test('the first application follows its address', async () => {
  await open('#customer/6');
  await expect.poll(() => text('.customer')).toMatch(/^Brinkmann & Söhne.*Münster/);
  link('Radhaus').click();
  await expect.poll(() => text('.customer')).toMatch(/^Radhaus Süd.*Freiburg/);
  expect([page.location.hash, text('[aria-current]')]).toEqual(['#customer/7', 'Radhaus Süd Freiburg']);
});

test('the first application says that loading has failed, and tries again', async () => {
  await open('#customer/6');
  const proxy = list().store.getProxy();
  proxy.setUrl('/test-server/missing');
  list().load();
  await expect.poll(() => text('[role=alert]')).toContain('not arrived');
  expect(page.document.querySelector('.w-mask')?.offsetParent ?? null).toBe(null);
  proxy.setUrl('customers.json');
  page.document.querySelector('.customer-list button').click();
  await expect.poll(() => text('[aria-current]')).toContain('Brinkmann');
});

test('the first application remembers the width of its list', async () => {
  await open('');
  list().up('panel').setWidth(333);
  await expect.poll(() => JSON.stringify(localStorage)).toContain('333');
  await open('');
  expect(list().up('panel').getWidth()).toBe(333);
});

test('the guide shows the code of the first application', () => {
  const code = source.replace('../../src/component/widgets', 'dova').replace("'../../src'", "'dova'");
  const blocks = [...guide.matchAll(/```ts\n(.*?)```/gs)].map(([, block = '']) => block);
  expect(blocks.filter((block) => !code.includes(block))).toEqual([]);
  expect(blocks.join('').length).toBeGreaterThan(code.length * 0.95);
});
