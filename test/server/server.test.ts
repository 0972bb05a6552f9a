/*
 * Calls the test server over fetch and compares what comes back. The echo route shows the request
 * as the server read it, while a status, delay or drop in the query shapes the reply itself.
 */
import { expect, test } from 'vitest';

const echo = '/test-server/echo';

test('the test server answers what it is asked for, late, out of order or not at all', async () => {
  const response = await fetch(`${echo}?a=1&status=201`, { method: 'POST', body: 'hello' });
  expect(response.status).toBe(201);
  expect(await response.json()).toMatchObject({ method: 'POST', query: { a: '1' }, body: 'hello' });

  const order: string[] = [];
  // Both requests start together. The one that waits 100 ms is first in the list and has to end
  // last.
  await Promise.all(
    ['100', '0'].map(async (delay) => {
      await fetch(`${echo}?delay=${delay}`);
      order.push(delay);
    }),
  );
  expect(order).toEqual(['0', '100']);
  await expect(fetch(`${echo}?drop`)).rejects.toThrow();
  expect((await fetch('/test-server/nowhere')).status).toBe(404);
});

test('the test server reads forms with files', async () => {
  const body = new FormData();
  body.append('name', 'Zoë');
  body.append('upload', new File(['a,b\r\n'], 'list.csv', { type: 'text/csv' }));
  const { form } = await (await fetch(echo, { method: 'POST', body })).json();
  expect(form).toEqual({ name: 'Zoë', upload: { name: 'list.csv', type: 'text/csv', text: 'a,b\r\n' } });
});
