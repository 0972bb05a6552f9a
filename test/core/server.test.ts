/*
 * Shows that the echo address itself works: status, method, query and body come back as sent.
 */
import { expect, test } from 'vitest';

test('the test server answers', async () => {
  const response = await fetch('/test-server/echo?a=1&status=201', { method: 'POST', body: 'hello' });
  expect(response.status).toBe(201);
  expect(await response.json()).toMatchObject({ method: 'POST', query: { a: '1' }, body: 'hello' });
});
