import { expect, test, vi } from 'vitest';
import { Cache, Dova, define, Loader, onReady, Version } from '../../src/core';
import { Boot, cachingDisabled } from '../../src/core/Boot';
import { detectBrowser } from '../../src/core/env/detectBrowser';
import { detectSystem } from '../../src/core/env/detectSystem';
import { onInternalReady } from '../../src/core/ready';
import { getCompatVersion, readManifest, versions } from '../../src/core/versions';

const chrome = 'AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0.0.0';

test.each([
  [`Mozilla/5.0 (X11; Linux x86_64) ${chrome} Safari/537.36`, undefined, 'Chrome 130 WebKit'],
  [`Mozilla/5.0 (Windows NT 10.0) ${chrome} Safari/537.36 OPR/115.0.0.0`, undefined, 'Opera 115 WebKit'],
  [`Mozilla/5.0 (Windows NT 10.0) ${chrome} Safari/537.36 OPR`, undefined, 'Opera 130 WebKit'],
  [`Mozilla/5.0 (Linux; Android 14) ${chrome} Mobile Safari/537.36`, undefined, 'ChromeMobile 130 WebKit'],
  [
    'Mozilla/5.0 (Macintosh) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.1 Safari/605.1.15',
    undefined,
    'Safari 18 WebKit',
  ],
  ['Mozilla/5.0 (Windows NT 10.0; rv:133.0) Gecko/20100101 Firefox/133.0', undefined, 'Firefox 133 Gecko'],
  ['Mozilla/5.0 (Windows NT 10.0; Trident/7.0; rv:11.0) like Gecko', 8, 'IE 8 Trident'],
  ['Mozilla/5.0 (Windows NT 10.0; Trident/7.0; rv:11.0) like Gecko', 11, 'IE 11 Trident'],
  ['Something else', undefined, 'Other  Other'],
])('the browser of %s in mode %s', (userAgent, mode, expected) => {
  const { name, major, engineName } = detectBrowser(userAgent, mode);
  expect(`${name} ${major} ${engineName}`).toBe(expected);
});

test.each([
  [{ userAgent: 'Windows NT 10.0', platform: 'Win32' }, 'Windows Desktop'],
  [{ userAgent: 'Macintosh; Intel Mac OS X 10_15', platform: 'MacIntel' }, 'MacOS Desktop'],
  [{ userAgent: 'Macintosh; Intel Mac OS X 10_15', platform: 'MacIntel', maxTouchPoints: 5 }, 'iOS Tablet'],
  [{ userAgent: 'iPhone; CPU iPhone OS 17_1 like Mac OS X', platform: 'iPhone' }, 'iOS Phone'],
  [{ userAgent: 'Linux; Android 14; Tab', platform: 'Linux armv8' }, 'Android Tablet'],
  [{ userAgent: 'Linux; Android 14; Mobile', platform: 'Linux armv8' }, 'Android Phone'],
  [{ userAgent: 'Haiku', platform: 'Haiku' }, 'Linux Desktop'],
  [{ userAgent: 'Windows NT 10.0', platform: 'Win32', search: '?deviceType=Tablet' }, 'Windows Tablet'],
])('the system of %o', (facts, expected) => {
  const { name, deviceType } = detectSystem(facts);
  expect(`${name} ${deviceType}`).toBe(expected);
});

test('this page runs in Chrome on a desktop', () => {
  expect([Dova.isChrome, Dova.isWebKit, Dova.isGecko, Dova.isStrict]).toEqual([true, true, false, true]);
  expect([Dova.os.is('Desktop'), Dova.os.is.desktop, Dova.browser.is('chrome')]).toEqual([true, true, true]);
  expect([Dova.supports.PointerEvents, Dova.supports.CSS3BorderRadius, 'none' in Dova.supports]).toEqual([
    true,
    true,
    false,
  ]);
});

test('manifest, versions and page loader settings', () => {
  readManifest({ packages: { extra: { version: '2.3' } }, compatibility: { core: '5.1', extra: '1' } });
  expect([
    String(versions.extra),
    String(getCompatVersion('core')),
    String(getCompatVersion('extra')),
  ]).toEqual(['2.3', '5.1', '1']);
  expect(versions.core).toBeDefined();
  expect([new Version('7.10').isLessThan('7.9'), new Version('7').equals('7.0.0')]).toEqual([false, true]);
  const web = { protocol: 'https:', search: '' };
  expect([
    cachingDisabled(web, ''),
    cachingDisabled(web, 'a=b; dova-cache=1'),
    cachingDisabled({ ...web, search: '?cache' }, ''),
    cachingDisabled({ protocol: 'file:', search: '' }, ''),
  ]).toEqual([true, false, false, false]);
  Dova.disableCacheBuster(true);
  expect(document.cookie).toContain('dova-cache=1');
  Dova.disableCacheBuster(false);
  expect(document.cookie).not.toContain('dova-cache');
  const order = [{ path: 'a' }, { path: 'b', requires: [0] }, { path: 'c' }];
  expect(Boot.getPathsFromIndexes({ 1: true }, order, true)).toEqual(['a', 'b']);
});

test('ready handlers run in order, each for itself, and wait for classes asked for', async () => {
  const log: string[] = [];
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  onInternalReady(() => {
    throw new Error('broken');
  });
  onReady(() => log.push('ready'));
  expect([log, reported.mock.calls.length, Dova.isReady]).toEqual([['ready'], 1, true]);
  reported.mockRestore();
  Loader.setPath('Remote', '/test-server/script');
  Dova.require('Remote.Thing', () => log.push('required'));
  onReady(() => log.push('later'));
  expect(log).toEqual(['ready']);
  define('Remote.Thing', {});
  expect(log).toEqual(['ready', 'required', 'later']);
});

test('a class whose parent has to be loaded comes with it', async () => {
  Loader.setPath('Far', '/test-server/script');
  const created = new Promise<any>((resolve) => define('Near.Child', { extend: 'Far.Parent' }, resolve));
  const Child = await created;
  expect(new Child().greet()).toBe('hello');
});

test('a cache drops what was used longest ago', () => {
  const evict = vi.fn();
  const cache = new Cache({ maxSize: 2, miss: (key: string) => ({ key }), evict });
  for (const key of ['a', 'b', 'a', 'c']) {
    cache.get(key);
  }
  expect(evict.mock.calls).toEqual([['b', { key: 'b' }]]);
  const keys: string[] = [];
  cache.each((key) => keys.push(key) > 1);
  cache.clear();
  expect([keys, cache.count, evict.mock.calls.length]).toEqual([['c', 'a'], 0, 3]);
});
