/*
 * Feeds tokens to the router and checks which actions run, with which arguments and in which
 * order. A helper connects patterns to a made-up controller whose actions log their own pattern
 * and arguments, so that a log line tells both. Handlers in front of a route may hold an action
 * back and resume it later. The router and the address are shared by the tests and are cleared
 * after each of them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { create, define, History, Router } from '../../../src/core';
import type { RouteAction } from '../../../src/core/route/Route';

/**
 * Offers just fireEvent, which the router calls for a token that no route takes.
 */
const application = { fireEvent: vi.fn() };
afterEach(() => {
  Router.clear();
  Router.application = undefined;
  window.location.hash = '';
});

/** Connects routes whose actions write down what they get. */
function connect(routes: Record<string, any>, active = true) {
  const log: string[] = [];
  const controller: any = { isActive: () => active };
  for (const [url, config] of Object.entries(routes)) {
    controller[`on${url}`] = (...args: string[]) => log.push([url, ...args].join(' '));
    Router.connect(url, { action: `on${url}`, ...config }, controller);
  }
  return log;
}

test('tokens reach the actions whose patterns they match', () => {
  const log = connect({
    'users/:id': { conditions: { ':id': '(\\d+)' } },
    'USERS/:id': { caseInsensitive: true },
    ':args/:to': {},
    'years/:year/:month': { conditions: { ':year': '[0-9]+', ':month': '(?:[0-9]{2})' } },
  });
  Router.application = application as never;
  // Tokens are separated by '|' and handled from left to right, and one token may reach several
  // routes. 'users/abc' fails the digits condition but still matches the other two patterns;
  // 'none' has one part and matches nothing.
  Router.onStateChange('users/42|users/abc|none|years/2026/02');
  expect(log).toEqual([
    'users/:id 42',
    'USERS/:id 42',
    ':args/:to users 42',
    'USERS/:id abc',
    ':args/:to users abc',
    'years/:year/:month 2026 02',
  ]);
  expect(application.fireEvent.mock.calls).toEqual([['unmatchedroute', 'none']]);
  // Arguments arrive decoded. '100%' is no valid encoding and is passed on as it stands.
  Router.onStateChange('users/M%C3%BCller|users/100%');
  expect(log.slice(6)).toEqual([
    'USERS/:id Müller',
    ':args/:to users Müller',
    'USERS/:id 100%',
    ':args/:to users 100%',
  ]);
  const found = Router.recognize('a/b');
  // A parameter called args does not push aside the list of all values that is kept under the same
  // key.
  expect(found ? found.args : null).toMatchObject({ historyUrl: 'a/b', args: ['a', 'b'], to: 'b' });
});

test('handlers in front of a route let it run, skip it or end the queue', () => {
  let waiting: RouteAction | undefined;
  const order: string[] = [];
  const log = connect({
    'a(\\d)': {
      before: (_digit: string, action: RouteAction) => {
        waiting = action;
      },
    },
    'a\\d': { before: (action: RouteAction) => action.stop() },
    'a.': { before: 'missing' },
    a1: {
      before: (action: RouteAction) => {
        order.push('last');
        action.stop(true);
      },
    },
    '.*': {},
  });
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  Router.onStateChange('a1');
  expect(log).toEqual([]);
  waiting?.resume();
  // Resuming a second time has no effect: the log keeps one entry. The single warning is for the
  // handler that does not exist.
  waiting?.resume();
  expect([log, order, warned.mock.calls.length]).toEqual([['a(\\d) 1'], ['last'], 1]);
  warned.mockRestore();
});

test('inactive controllers are passed over, and the address is followed', async () => {
  // The controller is inactive, so just the route that allows this runs; its group captures 'home'
  // as an argument.
  const idle = connect({ home: {}, '(home)': { allowInactive: true } }, false);
  const log = connect({ home: {} });
  // Listens before the address changes, since the event would otherwise be missed.
  const changed = new Promise((resolve) => History.on('change', resolve, null, { single: true }));
  History.add('home');
  await changed;
  expect([idle, log, History.add('home')]).toEqual([['(home) home'], ['home'], false]);
});

test('a controller goes to an address again when it is told to, until its view is closed', () => {
  const log: string[] = [];
  let waiting: RouteAction | undefined;
  const controller = create(
    define(null, {
      extend: 'Dova.app.ViewController',
      routes: { 'towns/:name': { before: 'ask', action: 'open' } },
      ask: (_name: string, action: RouteAction) => {
        waiting = action;
      },
      open: (name: string) => log.push(name),
    }),
  );
  // The second call goes to the address already there: it returns false and runs nothing, and its
  // resume hits the finished action. The third is forced and opens the town again, with its name
  // decoded.
  const goes = [false, false, true].map((force) => {
    const isNew = controller.redirectTo('towns/Bad Köstritz', force);
    waiting?.resume();
    return isNew;
  });
  expect([goes, log]).toEqual([
    [true, false, true],
    ['Bad Köstritz', 'Bad Köstritz'],
  ]);
  controller.redirectTo('towns/Gera');
  controller.destroy();
  // The action was still waiting when its controller was destroyed, so resuming it must not open
  // Gera.
  waiting?.resume();
  expect(log.length).toBe(2);
});
