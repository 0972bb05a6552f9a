/*
 * Drives the connection class against an echo server, which answers with the method, query,
 * headers and body that it got. Most tests go through `send`, which turns the final callback into
 * a promise that resolves for failures too. Where only the prepared request matters,
 * `XMLHttpRequest` is stubbed and nothing goes out; those spies sit on the shared prototype and
 * must be restored before the next test.
 */
import { expect, test, vi } from 'vitest';
import { Ajax, Connection, Dova } from '../../../src/core';
import type { RequestOptions } from '../../../src/core/http/Connection';

const echo = '/test-server/echo';

/** Sends a request and answers what its callback got. */
function send(
  options: RequestOptions,
  connection = Ajax,
): Promise<{ success: boolean; status: number; sent: any; options: RequestOptions }> {
  // The promise is never rejected by a failed request: `success` is just one of the values it
  // resolves with. A request whose callback never came would leave the test waiting until it times
  // out.
  return new Promise((resolve) => {
    connection.request({
      url: echo,
      ...options,
      // Stands after the spread, so a callback among the options can't replace it. An aborted or
      // timed-out request has no text, and parsing an empty string would throw, hence the
      // `'null'`.
      callback: (given, success, response) =>
        resolve({
          success,
          status: response.status,
          options: given,
          sent: JSON.parse(response.responseText || 'null'),
        }),
    });
  });
}

/**
 * Two fields share the name `a`, to show that both values are sent.
 */
function makeForm(): HTMLFormElement {
  const form = document.createElement('form');
  form.innerHTML = '<input name="a" value="1"><input name="a" value="2"><input type="file" name="f">';
  // A file input takes only a `FileList`, and a `DataTransfer` is the way for a script to make
  // one.
  const files = new DataTransfer();
  files.items.add(new File(['file text'], 'f.txt'));
  (form.elements.namedItem('f') as HTMLInputElement).files = files.files;
  return form;
}

test.each([
  [{ params: { a: [1, 2], b: 'x y' } }, { method: 'POST', body: 'a=1&a=2&b=x%20y' }],
  [
    { method: 'GET', params: { a: 1 } },
    { method: 'GET', query: { a: '1' }, body: '' },
  ],
  [{}, { method: 'GET' }],
  [
    { method: 'DELETE', params: { id: 5 } },
    { method: 'DELETE', query: { id: '5' }, body: '' },
  ],
  [
    { jsonData: { n: 1 }, params: { p: 2 } },
    { method: 'POST', body: '{"n":1}', query: { p: '2' } },
  ],
  [
    { headers: { 'X-Own': 'yes' }, method: 'PUT', jsonData: 'text' },
    { method: 'PUT', body: 'text' },
  ],
])('the request %o', async (options, expected) => {
  // Parameters alone make a POST with a body; with GET, DELETE or `jsonData` they move to the
  // query. A string as `jsonData` goes out as it is, without quotes around it.
  const { success, sent } = await send({ ...options, context: 5 });
  expect([success, sent]).toEqual([true, expect.objectContaining(expected)]);
});

test('forms are read at once, with their files when uploaded', async () => {
  const plain = send({ form: makeForm(), params: { extra: 1 } });
  const form = makeForm();
  const uploaded = send({ form, isUpload: true, params: { extra: 1 } });
  // Emptied before anything is awaited: had the fields not been read during the call, both bodies
  // would lack them.
  form.innerHTML = '';
  // Without an upload the file field is left out, and `params` follow the fields.
  expect((await plain).sent.body).toBe('a=1&a=2&extra=1');
  const { headers, body } = (await uploaded).sent;
  expect(headers['content-type']).toContain('multipart/form-data');
  expect(body).toContain('filename="f.txt"');
  expect(body).toContain('file text');
});

test('failures, time-outs and aborts are reported, not thrown', async () => {
  const failed = await send({ url: `${echo}?status=500`, transaction: 'kept' });
  expect([failed.success, failed.status, failed.options.transaction]).toEqual([false, 500, 'kept']);
  const late = await send({ url: `${echo}?delay=5000`, timeout: 50 });
  expect([late.success, late.status]).toEqual([false, 0]);
  // Neither gets as far as the network: `ř` doesn't fit into a header, and the second address
  // can't be parsed. The browser throws for both, and the callback must still hear of it.
  const unsent = [{ headers: { 'X-User': 'Dvořák' } }, { url: 'http://[' }].map((options) => send(options));
  expect((await Promise.all(unsent)).map(({ success }) => success)).toEqual([false, false]);
  expect(Ajax.isLoading()).toBe(false);
  const callback = vi.fn();
  const request = Ajax.request({ url: `${echo}?delay=5000`, callback })!;
  Ajax.abort(request);
  // A second abort does nothing, so the callback is called once and not twice.
  Ajax.abort(request);
  expect(callback.mock.calls.map(([, success]) => success)).toEqual([false]);
});

test.each<[RequestOptions, number]>([
  [{}, 30_000],
  [{ isUpload: true }, 600_000],
  [{ isUpload: true, timeout: 5000 }, 5000],
])('files have more time than other requests: %j', (options, timeout) => {
  // Keeps the request from leaving, as only the time limit set on it is of interest.
  vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(() => {});
  const request = new Connection().request({ url: '/rows', ...options });
  expect(request?.xhr.timeout).toBe(timeout);
  request?.abort();
  vi.restoreAllMocks();
});

test.each<[string, RequestOptions, object]>([
  ['its own server', { url: '/rows' }, { 'X-Requested-With': 'XMLHttpRequest' }],
  ['another one', { url: 'https://rows.example' }, { Accept: 'application/json, */*' }],
  [
    'another one that knows who asks',
    { url: '//rows.example', withCredentials: true },
    { 'X-Requested-With': 'XMLHttpRequest' },
  ],
])('a page says to %s that a script asks', (_name, options, expected) => {
  const set = vi.spyOn(XMLHttpRequest.prototype, 'setRequestHeader');
  vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(() => {});
  const request = new Connection().request(options);
  // A custom header makes the browser ask another server for permission first, while this `Accept`
  // doesn't. So the custom one goes to another origin only along with credentials.
  expect(Object.fromEntries(set.mock.calls)).toEqual(expected);
  request?.abort();
  vi.restoreAllMocks();
});

test('a connection may abort its former request; the shared one never does', async () => {
  const own = new Connection({ autoAbort: true, url: echo });
  const first = send({ params: 'delay=100' }, own);
  // Starting the second request aborts the first, whose callback then reports no success.
  const second = send({}, own);
  expect([(await first).success, (await second).success]).toEqual([false, true]);
  expect((await Promise.all([send({}), send({})])).map(({ success }) => success)).toEqual([true, true]);
  expect(Dova.Ajax).toBe(Ajax);
});

test('a callback still runs when the one before it throws', async () => {
  const callback = vi.fn();
  const request = Ajax.request({
    url: `${echo}?delay=5000`,
    // Aborting runs `failure` first and `callback` after it. The error goes to `reportError`,
    // which is replaced below so that the test run doesn't count it as its own.
    failure() {
      throw new Error('mine');
    },
    callback,
  })!;
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  Ajax.abort(request);
  expect([callback.mock.calls.length, reported.mock.calls.length]).toEqual([1, 1]);
  reported.mockRestore();
});
