import { afterEach, expect, test, vi } from 'vitest';
import { CookieProvider, Cookies, LocalStorage, LocalStorageProvider, StateManager } from '../../../src/core';
import { decodeValue, encodeValue } from '../../../src/core/state/valueEncoding';

afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
  for (const cookie of document.cookie.split('; ')) {
    document.cookie = `${cookie.split('=')[0]}=; max-age=0; path=/`;
  }
});

test.each([
  [null, 'e:1'],
  [12.5, 'n%3A12.5'],
  [true, 'b%3A1'],
  ['a b', 's%3Aa%20b'],
  [[1, 'x'], 'a%3An%253A1%5Es%253Ax'],
  [[], 'a%3A'],
  [{ a: 1, b: [{ c: 'é€' }] }, undefined],
  [{ 'a=b^c': 1, '50%': 2 }, undefined],
  ['line\nbreak', undefined],
  [new Date(Date.UTC(2026, 11, 20, 18, 24, 49)), 'd%3ASun%2C%2020%20Dec%202026%2018%3A24%3A49%20GMT'],
])('%o is kept as %s', (value, text) => {
  const encoded = encodeValue(value);
  if (text) {
    expect(encoded).toBe(text);
  }
  expect(decodeValue(encoded)).toEqual(value);
});

test('members without a value are left out; foreign texts are no values', () => {
  expect(decodeValue(encodeValue({ a: 1, f() {}, u: undefined }))).toEqual({ a: 1 });
  expect([decodeValue('x'), decodeValue('z%3A1')]).toEqual([undefined, undefined]);
});

test('single cookies', () => {
  Cookies.set('a', 'x=y z');
  Cookies.set('empty', '');
  document.cookie = 'alone';
  document.cookie = 'foreign=1=2';
  expect([Cookies.get('a'), Cookies.get('foreign'), Cookies.get('empty'), Cookies.get('al')]).toEqual([
    'x=y z',
    '1=2',
    '',
    null,
  ]);
  Cookies.clear('a');
  expect(Cookies.get('a')).toBeNull();
});

test('state survives in cookies, also on a page that stays open for weeks', () => {
  document.cookie = 'noise';
  const provider = new CookieProvider();
  const heard = vi.fn();
  provider.on('statechange', heard);
  provider.set('grid', { width: 5 });
  expect(new CookieProvider().get('grid')).toEqual({ width: 5 });
  vi.useFakeTimers({ now: Date.now() + 8 * 86_400_000, toFake: ['Date'] });
  provider.set('grid', { width: 6 });
  expect(provider.expires!.getTime()).toBeGreaterThan(Date.now());
  vi.useRealTimers();
  provider.set('grid', null);
  expect([new CookieProvider().get('grid', 'none'), heard.mock.calls.at(-1)]).toEqual([
    'none',
    [provider, 'grid', null],
  ]);
});

test('state survives in local storage, and a full one keeps the old value', () => {
  const provider = new LocalStorageProvider();
  const heard: unknown[] = [];
  provider.on('statechange', (_provider: unknown, _name: string, value: unknown) => heard.push(value));
  provider.set('a', 1);
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full');
  });
  expect(() => provider.set('a', 2)).toThrow('full');
  full.mockRestore();
  expect([heard, localStorage.getItem('dova-a'), new LocalStorageProvider().get('a')]).toEqual([
    [null, 1],
    'n%3A1',
    1,
  ]);
  StateManager.setProvider(provider);
  StateManager.clear('a');
  expect([StateManager.get('a', 5), localStorage.length]).toEqual([5, 0]);
});

test('stores with an id share the storage and each other', () => {
  localStorage.setItem('dova-', 'foreign');
  const first = LocalStorage.get('dova');
  const own = new LocalStorage({ id: 'dova', lazyKeys: false });
  expect(LocalStorage.get('dova')).toBe(first);
  own.setItem('x', '1');
  own.setItem('y', '2');
  expect([first.getItem('x'), own.getKeys().toSorted(), own.key(5)]).toEqual(['1', ['x', 'y'], null]);
  own.removeItem('x');
  expect(own.getKeys()).toEqual(['y']);
  own.destroy();
  expect(LocalStorage.cache.dova).toBe(first);
  first.clear();
  expect([first.getKeys(), localStorage.length]).toEqual([[], 1]);
  first.release();
  first.release();
  expect([first.destroyed, LocalStorage.cache.dova]).toEqual([true, undefined]);
});
