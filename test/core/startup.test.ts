/*
 * Covers what happens between the first script and a started page: versions, the manifest, loading
 * scripts, finding the files of classes, and the ready handlers. Scripts are mostly data addresses
 * with the code inside, so few files are needed. The manifest, the paths, the versions and the
 * ready state are shared by all tests here, which is why some of them put things back at their
 * end, and why names such as `Far`, `Near` and `Ring` are used by one test only.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Cache, create, Dova, define, Loader, onReady, Version } from '../../src/core';
import { Boot, cachingDisabled } from '../../src/core/Boot';
import { Microloader } from '../../src/core/Loader';
import { onInternalReady } from '../../src/core/ready';
import {
  getCompatVersion,
  isCompatible,
  readManifest,
  setCompatVersion,
  versions,
} from '../../src/core/versions';

/** The address of a script with that text; the comment takes the time stamp. */
const script = (text: string) => `data:text/javascript,${encodeURIComponent(text)}//`;
/**
 * Waits for a timer, which also lets pending promises finish.
 */
const nextTurn = () => new Promise((resolve) => setTimeout(resolve));

afterEach(() => {
  vi.restoreAllMocks();
});

test('versions are compared by their numbers', () => {
  const version = new Version('7.10.2-beta3');
  expect([version.getMajor(), version.getShortVersion(), String(version)]).toEqual([
    7,
    '7102',
    '7.10.2-beta3',
  ]);
  // Parts are compared as numbers: 10 is more than 9, where a comparison of texts would say the
  // opposite. Missing parts count as 0, so 7 equals 7.0.0.
  expect([version.isLessThan('7.9'), version.isLessThan(8), new Version('7').equals('7.0.0')]).toEqual([
    false,
    true,
    true,
  ]);
});

test('the manifest tells versions, and the older ones that the application was written for', () => {
  // Until a manifest says otherwise, a package is compatible only with its own version, which is
  // above 5.
  expect([isCompatible('core', 5), getCompatVersion('core')]).toEqual([false, versions.core]);
  // An application written for 5.1 is compatible with whatever changed in 5.1 or later, but no
  // longer with 5.
  readManifest({ packages: { extra: { version: '2.3' } }, compatibility: { core: '5.1', extra: '1' } });
  expect([versions.extra, getCompatVersion('core'), getCompatVersion('extra')].join()).toBe('2.3,5.1,1');
  expect(versions.dova).toEqual(versions.core);
  // The framework's packages go together; those of others ask for themselves.
  expect([
    isCompatible('core', '5.1'),
    isCompatible('dovakit', '6'),
    isCompatible('core', '5'),
    isCompatible('other', '6'),
  ]).toEqual([true, true, false, false]);
  // A single version in place of a list becomes the default for packages.
  readManifest({ compatibility: '4' });
  expect(String(getCompatVersion())).toBe('4');
  // Puts back the value that the manifest above has changed, as it would hold for the following
  // tests.
  setCompatVersion('core', versions.core as Version);
});

test('scripts get a time stamp unless the address, the place or a cookie says otherwise', () => {
  // An ordinary page, from which the cases below differ in one point each. A cookie whose name
  // merely ends in `dova-cache` must not count.
  const web = { protocol: 'https:', search: '' };
  expect([
    cachingDisabled(web, 'a=b; xdova-cache=1'),
    cachingDisabled(web, 'a=b; dova-cache=1'),
    cachingDisabled({ ...web, search: '?cache' }, ''),
    cachingDisabled({ ...web, search: '?a=1&disableCacheBuster=1' }, ''),
    cachingDisabled({ protocol: 'file:', search: '' }, ''),
  ]).toEqual([true, false, false, false, false]);
  Dova.disableCacheBuster(true);
  expect(document.cookie).toContain('dova-cache=1');
  // Removes the cookie again, which would otherwise stay with the page.
  Dova.disableCacheBuster(false);
  expect(document.cookie).not.toContain('dova-cache');
});

test('the page loader makes requests and finds paths in the load order', () => {
  const request = Boot.request({ url: 'a.js', cache: true });
  expect(request).toEqual({ urls: ['a.js'], charset: 'UTF-8', cache: true });
  // A request that is already prepared comes back as the same object, so it may be passed through
  // again.
  expect(Boot.request(request)).toBe(request);
  // `requires` holds positions in this very list, not names.
  const order = [{ path: 'a' }, { path: 'b', requires: [0] }, { path: 'c', requires: [1] }, { path: 'd' }];
  // With the flag, `c` brings `b`, which brings `a`, and they come out in load order. Without it
  // only the given positions count, so `b` comes without `a`.
  expect(Boot.getPathsFromIndexes({ 2: true }, order, true)).toEqual(['a', 'b', 'c']);
  expect(Boot.getPathsFromIndexes({ 3: true, 1: true }, order)).toEqual(['b', 'd']);
});

test('scripts load once, in order when asked, and tell of failure', async () => {
  // The loaded scripts run outside this module and can reach the log only as a global variable.
  const page = window as unknown as { log: string[] };
  page.log = [];
  const [a, b] = [script('log.push("a")'), script('log.push("b")')];
  // `a` is asked for twice and runs once.
  await new Promise<void>((onLoad) => Loader.loadScripts({ url: [a, b, a], sequential: true, onLoad }));
  expect(page.log).toEqual(['a', 'b']);
  // `onError` is the function that resolves here, so the promise yields the error instead of
  // throwing it.
  const error = await new Promise((onError) =>
    Loader.loadScripts({ url: '/test-server/missing.js', onError }),
  );
  expect(String(error)).toContain('/test-server/missing.js');
});

test('classes have their files below the folder of their namespace', () => {
  // The longest matching prefix wins, so `My.shared.Grid` leaves `app`. A path that ends in `.js`
  // is the file of that one class.
  Loader.setPath({ My: 'app', 'My.shared': '/lib', 'My.Odd': 'odd.js' });
  const names = ['My.view.Main', 'My.shared.Grid', 'My.Odd', 'Else.Thing', 'Dova.Nothing', 'widget.nothing'];
  // `getPath` is handed over without its object, so it has to work without `this`. Unknown names
  // of the framework and aliases have no path to guess from.
  expect(names.map(Loader.getPath)).toEqual([
    'app/view/Main.js',
    '/lib/Grid.js',
    'odd.js',
    'Else/Thing.js',
    undefined,
    undefined,
  ]);
});

test('what a class requires is loaded first: by its path, its alias, its package, or further down the page', async () => {
  await nextTurn();
  Loader.setPath({
    'Far.Parent': script('Dova.define("Far.Parent", { requires: "Far.Other", greet: () => "hello" })'),
    'Far.Other': script('Dova.define("Far.Other", { wtype: "other" })'),
  });
  // `Pack.One` reads the global `base` while it is being defined, so the script at position 0 must
  // have run before it.
  Dova.manifest = {
    classes: { 'Pack.One': { idx: 1 } },
    loadOrder: [
      { path: script('window.base = 1') },
      { path: script('Dova.define("Pack.One", { base })'), requires: [0] },
    ],
  };
  const created = vi.fn();
  // The alias `widget.other` becomes known only through `Far.Other`, which the parent requires.
  // `Near.Later` follows on the next line, so the class has to wait for it and not ask for a file.
  define('Near.Child', { extend: 'Far.Parent', requires: ['widget.other', 'Pack.*', 'Near.Later'] }, created);
  define('Near.Later', {});
  onReady(() => created('ready'));
  expect(created).not.toHaveBeenCalled();
  // The two calls are the one for the finished class and the one for the ready page, in that
  // order.
  await expect.poll(() => created.mock.calls.length).toBe(2);
  expect(created.mock.calls[1]).toEqual(['ready']);
  expect([create('Near.Child').greet(), create('Pack.One').base]).toEqual(['hello', 1]);
  delete Dova.manifest;
});

test('a class that never comes is named and does not keep the page from starting', async () => {
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  const log: string[] = [];
  Loader.setPath('Bad.Script', script('"defines nothing"'));
  Dova.require(['Bad.Script', 'Dova.Missing'], () => log.push('required'));
  // Each waits for the other as its parent, so neither can ever be finished; the page has to start
  // nevertheless.
  define('Ring.A', { extend: 'Ring.B' });
  define('Ring.B', { extend: 'Ring.A' });
  Loader.setPath('Ring', script(''));
  onReady(() => log.push('ready'));
  // Only `ready` is there: the callback of `require` doesn't run while its classes are missing.
  await expect.poll(() => log).toEqual(['ready']);
  expect(told.mock.calls.flat()).toContain('Required and not defined: Bad.Script, Dova.Missing');
  define('Bad.Script', {});
  define('Dova.Missing', {});
  // The callback was kept, and it runs as soon as the last missing class is defined.
  expect(log).toEqual(['ready', 'required']);
});

test("ready handlers run by priority, the framework's first, each for itself", async () => {
  const log: string[] = [];
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  // The page is ready by now, so this runs at once, and the log can be checked without waiting.
  // Handlers added inside it wait until it has ended.
  onReady(() => {
    onReady(() => log.push('application'));
    onInternalReady(() => {
      onReady(() => log.push('late'));
      // Thrown between `high` and `low`, it is reported and stops neither `low` nor the
      // application's handlers.
      throw new Error('broken');
    });
    onInternalReady(() => log.push('low'), null, { priority: -1 });
    onInternalReady(() => log.push('high'), null, { priority: 1500 });
    log.push('registered');
  });
  // `application` was registered first but waits for all internal handlers; `late` was added by
  // one of them and so comes after it.
  expect(log).toEqual(['registered', 'high', 'low', 'application', 'late']);
  expect([reported.mock.calls.length, Dova.isReady]).toEqual([1, true]);
});

test('a cache drops what was used longest ago', () => {
  const evict = vi.fn();
  const miss = vi.fn((key: string, suffix = '') => key + suffix);
  const cache = new Cache({ maxSize: 2, miss, evict });
  // The second `a` is a hit and makes `b` the oldest, so `c` pushes `b` out. That makes three
  // misses for four calls.
  expect(['a', 'b', 'a', 'c'].map((key) => cache.get(key, '!'))).toEqual(['a!', 'b!', 'a!', 'c!']);
  expect([evict.mock.calls, miss.mock.calls.length]).toEqual([[['b', 'b!']], 3]);
  const keys: string[] = [];
  // The test is always true, and true ends the loop: only `c`, the one used last, is seen.
  cache.each((key) => keys.push(key) > 0);
  cache.clear();
  expect([keys, cache.count, evict.mock.calls.slice(1)]).toEqual([
    ['c'],
    0,
    [
      ['c', 'c!'],
      ['a', 'a!'],
    ],
  ]);
  // Nothing is left after clearing, so the value is made a fourth time.
  cache.get('a');
  expect(miss).toHaveBeenCalledTimes(4);
});

test('a development manifest brings its files in order before the page starts', async () => {
  const log: string[] = [];
  (window as any).log = log;
  Dova.manifest = { loadOrder: ['one', 'two'].map((name) => ({ path: script(`log.push("${name}")`) })) };
  const done = Microloader.run();
  // Earlier tests have seen the page ready, yet this handler must wait: the loader holds the start
  // back until its files have run.
  onReady(() => log.push('ready'));
  await done;
  expect(log).toEqual(['one', 'two', 'ready']);
  delete Dova.manifest;
});
