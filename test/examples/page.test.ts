import { expect, test } from 'vitest';
import { whileLoading } from '../support/clock';

test('a window goes with the example that has opened it', async () => {
  const frame = document.createElement('iframe');
  frame.style.cssText = 'width:1000px;height:700px;';
  frame.src = '/examples/index.html#richText';
  document.body.append(frame);
  const page: any = frame.contentWindow;
  const find = (selector: string) => page.document.querySelector(selector);
  await expect.poll(() => find('.page-stage .w-btn'), whileLoading).toBeTruthy();
  const [button] = page.Dova.ComponentQuery.query('button[text=Write in a window]');
  button.handler();
  expect(find('.w-window')).toBeTruthy();
  page.location.hash = 'pickers';
  await expect.poll(() => find('.page-nav a[aria-current]').hash).toBe('#pickers');
  expect(find('.w-window')).toBeNull();
  frame.remove();
});
