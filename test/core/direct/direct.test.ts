/*
 * Checks remote calls, form posts and polling against a test server that answers under
 * /test-server. The connect helper adds a remoting provider with a namespace of its own and wraps
 * callbacks in promises, so that tests can await the outcome of a call. Providers collect in a
 * shared list and are destroyed after each test. DirectManager is shared by all the tests too, so
 * a listener placed on it has to be taken off again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  create,
  DirectManager,
  type DirectProvider,
  PollingProvider,
  RemotingMethod,
} from '../../../src/core';

const url = '/test-server/direct';
/**
 * The dot in the name makes nested objects, reached as My.Math in the namespace. A method takes a
 * count of positional arguments, a list of named ones, or a form.
 */
const actions = {
  'My.Math': [
    { name: 'add', len: 2 },
    { name: 'who', params: ['a'] },
    { name: 'fails', len: 0 },
    { name: 'none', len: 0 },
    { name: 'save', formHandler: true },
  ],
};
const providers: DirectProvider[] = [];
afterEach(() => {
  // splice empties the shared list while handing over its contents, so no provider is destroyed a
  // second time after a later test.
  for (const provider of providers.splice(0)) {
    provider.destroy();
  }
});

function connect(config: object = {}) {
  const space: any = {};
  // The config is spread last, so a test can replace the address, the actions or even the type.
  const provider = DirectManager.addProvider({ type: 'remoting', url, actions, namespace: space, ...config });
  providers.push(provider);
  // The callback goes in after the real arguments. The promise also resolves when a call fails, so
  // tests have to look at success instead of catching an error.
  const call = (name: string, ...args: any[]) =>
    new Promise<{ result: any; event: any; success: boolean; options: any }>((resolve) =>
      space.My.Math[name](...args, (result: any, event: any, success: boolean, options: any) =>
        resolve({ result, event, success, options }),
      ),
    );
  // Optional, because a test may pass actions that have no My.
  return { provider, call, math: space.My?.Math };
}

test('quick calls travel together and each gets its own answer', async () => {
  const { call } = connect();
  const [sum, who, failed] = await Promise.all([
    call('add', 1, 2),
    call('who', { a: 1, z: 2 }),
    call('fails'),
  ]);
  // who declares only the parameter a, so z is not sent along. The failing call does not disturb
  // the two that share its request.
  expect([sum.result, who.result, failed.success]).toEqual([3, { a: 1 }, false]);
  expect([sum.event.batch, who.event.tid - sum.event.tid]).toEqual([3, 1]);
  // Three calls with at most two to a request make one batch of 2 and one of 1.
  const limited = connect({ bufferLimit: 2 });
  const results = await Promise.all([1, 2, 3].map((n) => limited.call('add', n, 0)));
  expect(results.map(({ event }) => event.batch)).toEqual([2, 2, 1]);
});

test('a failed request is sent once more; then its calls fail', async () => {
  const flaky = connect({ url: `${url}?flaky=1` });
  expect((await flaky.call('add', 1, 1)).result).toBe(2);
  const garbled = connect({ url: `${url}?garbled=1` });
  const exceptions = vi.fn();
  garbled.provider.on('exception', exceptions);
  // The call fails with a parse error, yet the exception event is heard just once, even though the
  // request is repeated.
  const { event, success } = await garbled.call('add', 1, 1);
  expect([success, event.code, exceptions.mock.calls.length]).toEqual([
    false,
    DirectManager.exceptions.PARSE,
    1,
  ]);
});

test('a call that the server forgets to answer fails instead of waiting for ever', async () => {
  const { call } = connect();
  // The answer to add arrives without one for the other call. That one must be settled with a data
  // error, or this await would never end.
  const [lost, sum] = await Promise.all([call('none'), call('add', 1, 1)]);
  expect([lost.success, lost.event.code, sum.result]).toEqual([false, DirectManager.exceptions.DATA, 2]);
});

test('disconnecting fails what is under way and what waits, without sending it again', async () => {
  const { provider, math } = connect({ url: `${url}?delay=300` });
  const ended: boolean[] = [];
  const note = (_result: unknown, _event: unknown, success: boolean) => ended.push(success);
  math.add(1, 1, note, null, { timeout: 5000 });
  math.add(2, 2, note);
  provider.disconnect();
  // Checked without waiting: disconnect has to call both callbacks before it returns and leave
  // neither buffered calls nor open requests.
  expect([ended, (provider as any).callBuffer, provider.requests]).toEqual([[false, false], [], {}]);
});

test('forms are posted with the fields that name the call; options come back', async () => {
  const { math, provider } = connect();
  const form = document.createElement('form');
  form.innerHTML = '<input name="city" value="Oslo">';
  const options = { note: 1 };
  const fields = await new Promise<any>((resolve) => math.save(form, { success: resolve }, null, options));
  // The fields that come back are text, so the upload flag reads 'false' and not a boolean.
  expect(fields).toMatchObject({
    city: 'Oslo',
    dovaAction: 'My.Math',
    dovaMethod: 'save',
    dovaUpload: 'false',
  });
  const sent = vi.fn();
  // A beforecall listener that returns false stops the call, so the call event must not follow.
  provider.on({ beforecall: () => false, call: sent });
  math.add(1, 2);
  expect(sent).not.toHaveBeenCalled();
});

test('controllers hear providers by their id', async () => {
  const heard = vi.fn();
  // The controller exists before the provider does, so its selector has to catch a provider that
  // is added later.
  const controller = create('Dova.app.BaseController', { listen: { direct: { '#mine': { data: heard } } } });
  const { call } = connect({ id: 'mine' });
  await call('add', 1, 1);
  controller.destroy();
  expect(heard).toHaveBeenCalledTimes(1);
});

test('a provider that was removed and added again is heard once', async () => {
  const heard = vi.fn();
  const { provider, call } = connect();
  DirectManager.removeProvider(provider);
  // If the manager kept its first listeners when the provider left, each event would now be
  // relayed twice.
  DirectManager.addProvider(provider);
  DirectManager.on('data', heard);
  await call('add', 1, 1);
  DirectManager.un('data', heard);
  expect(heard).toHaveBeenCalledTimes(1);
});

test('polling brings events, from an address or from a remote method', async () => {
  const provider = DirectManager.addProvider({
    type: 'polling',
    url: '/test-server/poll',
    interval: 20,
  }) as PollingProvider;
  providers.push(provider);
  const data = await new Promise<any>((resolve) =>
    provider.on('data', (_provider: unknown, event: any) => resolve(event)),
  );
  expect([data.getName(), data.getData(), provider.getInterval()]).toEqual(['news', 5, 20]);
  // With strict off, parameters that were not declared are sent too. This lets the baseParams
  // below through, and as who answers with what it got, the reply is itself an event called own.
  const { provider: remoting } = connect({ actions: { Poll: [{ name: 'who', params: [], strict: false }] } });
  const polled = new PollingProvider({
    pollFn: 'Poll.who',
    interval: 20,
    baseParams: { type: 'event', name: 'own' },
  });
  // Registered before connecting, so that polling is stopped even if the wait below fails.
  providers.push(polled);
  // Made directly and not through the manager, this provider has to be connected by hand.
  polled.connect();
  const event = await new Promise<any>((resolve) =>
    polled.on('data', (_provider: unknown, each: any) => resolve(each)),
  );
  expect([event.getName(), remoting.isConnected()]).toEqual(['own', true]);
});

// paramOrder picks values by name and len cuts them off: order b, a, c with a len of 2 gives 2, 1.
// Without an order the whole object is one argument. With paramsAsArray the values are gathered
// into one array, for a list of records one value from each; allowSingle unwraps it when there is
// just one record, giving 1 and not [1].
test.each([
  [{ len: 2 }, { params: { a: 1, b: 2, c: 3 }, paramOrder: ['b', 'a', 'c'] }, [2, 1]],
  [{ len: 1 }, { params: { a: 1 } }, [{ a: 1 }]],
  [{ len: 0 }, { params: { a: 1 }, paramOrder: ['a'] }, []],
  [{ len: 1 }, { params: { a: 1, b: 2 }, paramOrder: ['a', 'b'], paramsAsArray: true }, [[1, 2]]],
  [{ len: 1 }, { params: [{ a: 1 }, { a: 2 }], paramOrder: ['a'], paramsAsArray: true }, [[1, 2]]],
  [{ len: 1 }, { params: [{ a: 1 }], paramOrder: ['a'], paramsAsArray: true, allowSingle: true }, [1]],
  [{ params: ['a'] }, { params: { a: 1 } }, [{ a: 1 }]],
])('the arguments for %o with %o', (method, request, expected) => {
  const callback = () => {};
  const args = new RemotingMethod({ name: 'm', ...method }).getArgs({
    ...request,
    callback,
    options: { x: 1 },
    metadata: [1],
  });
  // After the arguments come the callback, its scope, which is window when the request names none,
  // and the options with the metadata merged in.
  expect(args).toEqual([...expected, callback, window, { x: 1, metadata: [1] }]);
});
