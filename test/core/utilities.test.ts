import { expect, test, vi } from 'vitest';
import {
  ArrayUtil,
  apply,
  applyIf,
  Base,
  callback,
  clone,
  Dova,
  destroy,
  each,
  FunctionUtil,
  id,
  isEmpty,
  isObject,
  JsonUtil,
  merge,
  NumberUtil,
  ObjectUtil,
  StringUtil,
  urlAppend,
} from '../../src/core';
import { coerce, isPlainObject, makeIdSelector } from '../../src/core/lang';

test('copying never reaches shared prototypes, and what is held stays', () => {
  const hostile = JSON.parse('{"__proto__": {"polluted": true}, "a": {"__proto__": {"polluted": true}}}');
  merge({}, hostile);
  apply({}, hostile);
  clone(hostile);
  expect(({} as any).polluted).toBeUndefined();
  const inherited = Object.create({ b: 2 });
  expect(apply({}, inherited, { c: 3 })).toEqual({ b: 2, c: 3 });
  expect(applyIf({ a: null, b: 0 } as object, { a: 1, b: 1, c: 1 })).toEqual({ a: null, b: 0, c: 1 });
  const source = { list: [1], deep: { x: 1 } };
  const target: any = merge({ deep: { y: 2 } }, source);
  target.deep.x = 5;
  expect([source.deep.x, target.deep.y]).toEqual([1, 2]);
  const chained = merge(Object.create({ deep: { a: 1 } }), { deep: { b: 2 } });
  expect([chained.deep, Object.getPrototypeOf(chained).deep]).toEqual([{ a: 1, b: 2 }, { a: 1 }]);
});

test('tests of values tell records from instances', () => {
  const values = [{}, ObjectUtil.chain({}), new Base(), [], new Date(), null, () => {}, document.body];
  expect(values.map(isObject)).toEqual([true, true, true, false, false, false, false, false]);
  expect(values.map(isPlainObject)).toEqual([true, true, false, false, false, false, false, false]);
  expect([isEmpty(''), isEmpty('', true), isEmpty([]), isEmpty(0)]).toEqual([true, false, true, false]);
  expect([coerce(5, 'x'), coerce('5', 1), coerce('false', true)]).toEqual(['5', 5, false]);
});

test('calls by name are resolved by the caller', () => {
  const controller = { onGo: (value: number) => value + 1 };
  const caller = {
    own: () => 'own',
    resolveListenerScope: (scope: unknown) => (scope === 'this' ? caller : controller),
  };
  expect(callback('onGo', null, [1], 0, caller)).toBe(2);
  expect(callback('own', 'this', [], 0, caller)).toBe('own');
  expect(callback('onGo', {}, [2], 0, caller)).toBe(3);
  expect(() => callback('none', {}, [])).toThrow('none');
  expect(callback(undefined)).toBeUndefined();
});

test('destroying takes lists and answers null; ids are kept', () => {
  const [a, b] = [new Base(), new Base()];
  expect(destroy(null, a, [b, undefined])).toBeNull();
  expect([a.destroyed, b.destroyed]).toEqual([true, true]);
  const form = document.createElement('form');
  form.innerHTML = '<input name="id">';
  expect([id(form), form.getAttribute('id')]).toEqual([id(form), id(form)]);
  expect(makeIdSelector('a.b')).toBe('[id="a\\.b"]');
  const seen: number[] = [];
  expect(each([5, 6, 7], (item: number) => seen.push(item) < 2)).toBe(1);
  expect(seen).toEqual([5, 6]);
});

test('lists, texts and addresses', () => {
  const list = [3, 1];
  expect([
    ArrayUtil.from('ab'),
    ArrayUtil.from(null),
    ArrayUtil.from(list),
    ArrayUtil.from(list, true) === list,
  ]).toEqual([['ab'], [], list, false]);
  expect(ArrayUtil.push(list, [7], 8)).toEqual([3, 1, 7, 8]);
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
  expect([JsonUtil.encodeValue({}, '\n'), Dova.decode('{"x":[1]}')]).toEqual(['{\n}', { x: [1] }]);
});
