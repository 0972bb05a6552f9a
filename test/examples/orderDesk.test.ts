import { afterEach, beforeAll, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { desk } from '../../examples/desk/desk';
import { server } from '../../examples/desk/server';
import { lines, orders } from '../../examples/desk/stores';
import { widget } from '../../src';
import { clock } from '../support/clock';

const find = (selector: string, text = '') =>
  [...document.querySelectorAll<HTMLElement>(selector)].find(
    (each) => each.checkVisibility() && each.textContent?.includes(text),
  ) as HTMLElement;
const shows = (selector: string, text = '') => expect.poll(() => !!find(selector, text)).toBe(true);
const field = (name: string) => find(`input[name=${name}]`) as HTMLInputElement;

/** Number of parcels of a group, or of all orders. */
const parcels = (selector: string) =>
  Number(find(selector).querySelectorAll('td')[4]?.textContent?.replaceAll(',', ''));
const sums = () => [parcels('.w-grid-item .w-grid-row-summary'), parcels('.w-docked-summary tr')];

// Narrower, the form waits behind a bar.
beforeAll(() => page.viewport(1280, 800));

afterEach(() => {
  server.mood = 'well';
});

test('a day at the order desk: change, save, undo, and a server that refuses', async () => {
  clock.stop();
  widget({ ...desk, renderTo: document.body, width: innerWidth, height: innerHeight });
  await shows('.w-grid-row', 'Picking');
  const id = find('.w-grid-row').children[0]?.textContent as string;
  const cell = () => find('.w-grid-row', id).children[4] as HTMLElement;
  const [before, [ofGroup, ofAll]] = [Number(cell().textContent), sums() as [number, number]];

  // The list, the form and both sums tell the same, whichever the change was made in.
  await userEvent.dblClick(cell());
  await userEvent.keyboard('{Control>}a{/Control}50{Enter}');
  const sumsWith = (count: number) => [ofGroup + count - before, ofAll + count - before];
  await expect.poll(() => [sums(), field('parcels').value]).toEqual([sumsWith(50), '50']);
  await userEvent.fill(field('parcels'), '60');
  await expect.poll(() => [sums(), cell().textContent]).toEqual([sumsWith(60), '60']);

  await userEvent.keyboard('{Control>}s{/Control}');
  await shows('.w-toast', `Order ${id} is saved.`);
  await userEvent.click(find('.w-toast .w-btn', 'Undo'));
  await shows('.w-toast', `Order ${id} is as before.`);
  expect([sums(), cell().textContent]).toEqual([[ofGroup, ofAll], String(before)]);

  server.mood = 'strict';
  await userEvent.fill(field('parcels'), '8');
  await userEvent.keyboard('{Control>}s{/Control}');
  await shows('.w-form-error-msg', 'The van has room');
  expect(document.activeElement).toBe(field('email'));
});

test('lines that do not arrive leave the list empty, and are not deleted by the next save', async () => {
  widget({ ...desk, renderTo: document.body, width: innerWidth, height: innerHeight });
  await expect.poll(() => lines.getCount() && !orders.isLoading() && !lines.isLoading()).toBe(true);
  server.mood = 'away';
  await userEvent.click(find('.w-grid-row:not(.w-grid-item-selected)', 'Packed'));
  await expect.poll(() => lines.getCount()).toBe(0);
  expect(lines.removed).toEqual([]);
});

test('on the board the chosen card is deleted, whatever was chosen in the list', async () => {
  widget({ ...desk, renderTo: document.body, width: innerWidth, height: innerHeight });
  await shows('.w-grid-row', 'Picking');
  await userEvent.click(find('.w-grid-row').children[0] as HTMLElement);
  await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}{Delete}');
  await shows('.w-message-box', 'Delete 2 orders?');
  await userEvent.keyboard('{Escape}');
  await userEvent.click(find('.w-btn[aria-label=Board]'));
  await userEvent.click(find('.desk-card'));
  await userEvent.keyboard('{Delete}');
  await shows('.w-message-box', `Delete order ${find('.desk-card strong').textContent}?`);
});

test('the search is found where only the menu of the tool bar has room for it', async () => {
  await page.viewport(900, 700);
  widget({ ...desk, renderTo: document.body, width: innerWidth, height: innerHeight });
  await shows('.w-grid-row', 'Picking');
  await userEvent.click(find('.w-grid-row'));
  await userEvent.keyboard('{Control>}e{/Control}');
  await shows('.w-box-menu-after');
  await userEvent.keyboard('{Control>}f{/Control}kassel');
  await expect
    .poll(() => find('.w-grid-row', 'Picking') && find('.w-grid-group-title')?.textContent)
    .toContain('Praxis Dr. Yilmaz');
  await page.viewport(1280, 800);
});
