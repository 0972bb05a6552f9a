import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { desk } from '../../examples/desk/desk';
import { server } from '../../examples/desk/server';
import { widget } from '../../src';

const find = (selector: string, text = '') =>
  [...document.querySelectorAll<HTMLElement>(selector)].find(
    (each) => each.checkVisibility() && each.textContent?.includes(text),
  ) as HTMLElement;
const shows = (selector: string, text = '') =>
  expect.poll(() => !!find(selector, text), { timeout: 5000 }).toBe(true);
const field = (name: string) => find(`input[name=${name}]`) as HTMLInputElement;

afterEach(() => {
  server.mood = 'well';
});

test('a day at the order desk: choose, change, save, undo, and a server that refuses', async () => {
  widget({ ...desk, renderTo: document.body, width: innerWidth, height: innerHeight });
  await shows('.w-grid-row', 'Picking');
  const [first, second] = document.querySelectorAll<HTMLElement>('.w-grid-row');
  const [name, next] = [first, second].map((row) => `Order ${row?.textContent?.slice(0, 5)}`) as [
    string,
    string,
  ];
  await shows('.w-title-text', name);

  await userEvent.fill(field('parcels'), '7');
  await userEvent.click(second as HTMLElement);
  await shows('.w-message-box', `${name} has some that are not saved.`);
  await userEvent.keyboard('{Enter}');
  await shows('.w-toast', `${name} is saved.`);
  await shows('.w-title-text', next);

  await userEvent.click(find('.w-toast .w-btn', 'Undo'));
  await shows('.w-toast', `${name} is as it was.`);
  await userEvent.click(find('.w-grid-row', name.slice(6)));
  await expect.poll(() => field('parcels').value).not.toBe('7');

  server.mood = 'strict';
  await userEvent.fill(field('parcels'), '8');
  await userEvent.keyboard('{Control>}s{/Control}');
  await shows('.w-form-error-msg', 'The van has room');
  expect(document.activeElement).toBe(field('email'));
});
