import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import guide from '../../docs/existing-pages.md?raw';
import { Dova } from '../../src';

const blocksOf = (language: string) =>
  [...guide.matchAll(new RegExp(`\`\`\`${language}\n(.*?)\`\`\``, 'gs'))].map(([, block = '']) => block);

test('the guide puts a grid and fields into a page, whose form sends them', async () => {
  const host = document.body.appendChild(document.createElement('div'));
  host.innerHTML = `${blocksOf('html').join('')}<style>${blocksOf('css').join('')}</style>`;
  const scripts = blocksOf('js').join('\n');
  const { form, fields, showOrders, getOrders } = new Function(
    'Dova',
    `${scripts}\nreturn { form, fields, showOrders, getOrders: () => orders };`,
  )(Dova);
  const grid = getOrders();
  expect([grid.getWidth(), getComputedStyle(grid.el.dom).fontSize]).toEqual([host.clientWidth, '13px']);
  showOrders('<p>None</p>');
  expect([grid.destroyed, getOrders(), host.querySelector('#orders')?.textContent]).toEqual([
    true,
    null,
    'None',
  ]);

  const sent: object[] = [];
  form.addEventListener('submit', (event: Event) => {
    if (!event.defaultPrevented) {
      event.preventDefault();
      sent.push(Object.fromEntries(new FormData(form)));
    }
  });
  const [send, reset] = form.querySelectorAll('button');
  await userEvent.click(send);
  expect([sent, fields.down('datefield').hasFocus]).toEqual([[], true]);
  await userEvent.keyboard('24.12.2026');
  await userEvent.click(form.querySelector('input[type=checkbox]'));
  await userEvent.click(send);
  expect(sent).toMatchObject([{ carrier: '2', due: '2026-12-24', express: 'yes' }]);
  await userEvent.click(reset);
  await expect.poll(() => fields.down('datefield').getValue()).toBe(null);
  host.remove();
});
