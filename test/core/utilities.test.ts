import { expect, test, vi } from 'vitest';
import {
  ArrayUtil,
  Dova,
  FunctionUtil,
  JsonUtil,
  NumberUtil,
  ObjectUtil,
  StringUtil,
  urlAppend,
} from '../../src/core';

test('lists, texts and addresses', () => {
  const list = [3, 1];
  expect([
    ArrayUtil.from('ab'),
    ArrayUtil.from(null),
    ArrayUtil.from(list),
    ArrayUtil.from(list, true) === list,
  ]).toEqual([['ab'], [], list, false]);
  expect(ArrayUtil.push(list, [7], 8)).toEqual([3, 1, 7, 8]);
  expect(ArrayUtil.push(list, list)).toEqual([3, 1, 7, 8, 3, 1, 7, 8]);
  expect(ArrayUtil.splice(list, 2)).toEqual([7, 8, 3, 1, 7, 8]);
  expect(ArrayUtil.insert(list, 1, Array(200_000).fill(0))).toHaveLength(200_002);
  expect([list[0], list[1], list.at(-1)]).toEqual([3, 0, 1]);
  expect(ArrayUtil.toValueMap([{ k: 'constructor' }], 'k').constructor).toEqual({ k: 'constructor' });
  expect(StringUtil.format('{0}-{1}', 3)).toBe('3-');
  expect(StringUtil.htmlDecode(StringUtil.formatEncode('<b>{0}</b>', '<a href="\'&\'">'))).toBe(
    '<b><a href="\'&\'"></b>',
  );
  expect([
    StringUtil.createRegex('a.b').test('a.b'),
    StringUtil.createRegex('a.b', false).test('xaab'),
  ]).toEqual([true, false]);
  expect(ObjectUtil.toQueryString({ a: [1, 'x y'], b: null })).toBe('a=1&a=x%20y&b=');
  expect(urlAppend('page?x=1#top', 'y=2')).toBe('page?x=1&y=2#top');
});

test.each([
  [17, 5, undefined, undefined, 15],
  [18, 5, undefined, undefined, 20],
  [0.35, 0.1, undefined, undefined, 0.4],
  [7, 0, 0, 5, 5],
  [-3, 5, 0, undefined, 0],
])('snapping %s by %s within [%s, %s] gives %s', (value, step, min, max, result) => {
  expect(NumberUtil.snap(value, step, min, max)).toBe(result);
});

test('numbers and functions', () => {
  expect([NumberUtil.snapInRange(7, 5, 1, 30), NumberUtil.snapInRange(29, 5, 1, 28)]).toEqual([6, 26]);
  expect([NumberUtil.toFixed(1.005, 2), NumberUtil.toFixed(-2.5), NumberUtil.toFixed(1e21, 2)]).toEqual([
    '1.01',
    '-3',
    (1e21).toFixed(2),
  ]);
  const call = vi.fn((...args: number[]) => args);
  expect(FunctionUtil.bind(call, null, [1])(9)).toEqual([1]);
  expect(FunctionUtil.bind(call, null, [1], true)(9)).toEqual([9, 1]);
  expect(FunctionUtil.bind(call, null, [1], 0)(9)).toEqual([1, 9]);
  expect(FunctionUtil.createInterceptor(call, () => {})(4)).toEqual([4]);
  expect(FunctionUtil.createInterceptor(call, () => false)(4)).toBeNull();
  expect(FunctionUtil.bindCallback(null)()).toBeUndefined();
});

test('JSON leaves functions out and can be laid out in lines', () => {
  const value = { a: 1, f() {}, b: { c: 2 }, d: new Date(2024, 1, 3, 4, 5, 6) };
  expect(JsonUtil.encode(value)).toBe('{"a":1,"b":{"c":2},"d":"2024-02-03T04:05:06"}');
  expect(JsonUtil.encodeValue({ a: 1, b: { c: 2 } }, '\n')).toBe(
    '{\n   "a": 1,\n   "b": {\n      "c": 2\n   }\n}',
  );
  expect(Dova.encode([new Date('x')])).toBe('[null]');
  expect([JsonUtil.encodeValue({}, '\n'), Dova.decode('{"x":[1]}')]).toEqual(['{\n}', { x: [1] }]);
});
