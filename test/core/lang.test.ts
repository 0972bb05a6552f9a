/*
 * Covers the small helpers that other code builds on: copying and merging, tests of values, calls
 * by name, destroying, ids and loops. Each test puts several inputs into one comparison, so the
 * position in the expected list tells which case failed. The inputs are mainly edge cases, such as
 * inherited members, empty values and names that hide a property.
 */
import { expect, test } from 'vitest';
import { Base, Dova, ObjectUtil } from '../../src/core';
import {
  apply,
  applyIf,
  callback,
  clone,
  coerce,
  copy,
  destroy,
  each,
  id,
  isEmpty,
  isIterable,
  isObject,
  isPlainObject,
  makeIdSelector,
  merge,
  mergeIf,
  typeOf,
} from '../../src/core/lang';

test('copying never reaches shared prototypes, and what is held stays', () => {
  // `JSON.parse` makes `__proto__` an own property, which a literal would not. A plain assignment
  // of it while copying would reach the prototype.
  const hostile = JSON.parse('{"__proto__": {"polluted": true}, "a": {"__proto__": {"polluted": true}}}');
  merge({}, hostile);
  apply({}, hostile);
  clone(hostile);
  expect(({} as any).polluted).toBeUndefined();
  const inherited = Object.create({ b: 2 });
  // Inherited members are copied as well, so `b` arrives.
  expect(apply({}, inherited, { c: 3 })).toEqual({ b: 2, c: 3 });
  // Only what is missing gets filled in: null and 0 count as given.
  expect(applyIf({ a: null, b: 0 } as object, { a: 1, b: 1, c: 1 })).toEqual({ a: null, b: 0, c: 1 });
  const source = { list: [1], deep: { x: 1 } };
  const target: any = merge({ deep: { y: 2 } }, source);
  // Writes into the merged object to show that `source.deep` was copied and not shared.
  target.deep.x = 5;
  expect([source.deep.x, target.deep.y]).toEqual([1, 2]);
  for (const combine of [merge, mergeIf]) {
    const shared = { deep: { a: 1 } };
    // `deep` is inherited here. It has to be copied to the new object before `b` goes in, or
    // everything else that inherits from `shared` would get `b` too.
    const chained = combine(ObjectUtil.chain(shared), { deep: { b: 2 } });
    expect([chained.deep, shared.deep]).toEqual([{ a: 1, b: 2 }, { a: 1 }]);
    expect(clone(chained)).toEqual({ deep: { a: 1, b: 2 } });
  }
  const layered = ObjectUtil.chain({ a: 1, b: 2 });
  // Inherited names are skipped unless the last argument is true.
  expect([copy({}, layered, 'a,b'), copy({}, layered, ['a', 'c'], true)]).toEqual([{}, { a: 1 }]);
});

test('tests of values tell records from instances', () => {
  const values = [{}, ObjectUtil.chain({}), new Base(), [], new Date(), null, () => {}, document.body];
  // The function on the root namespace is stricter than the imported `isObject`: it refuses
  // instances, as `isPlainObject` does.
  expect([{}, new Base()].map(Dova.isObject)).toEqual([true, false]);
  expect(values.map(isObject)).toEqual([true, true, true, false, false, false, false, false]);
  expect(values.map(isPlainObject)).toEqual([true, true, false, false, false, false, false, false]);
  expect([...values, document, 5].map(typeOf)).toEqual(
    'object object instance array date null function element htmldocument number'.split(' '),
  );
  const form = document.createElement('form');
  // A form has a length and a string can be looped over, yet neither counts as a list.
  expect([form.elements, document.querySelectorAll('i'), form, 'ab'].map(isIterable)).toEqual([
    true,
    true,
    false,
    false,
  ]);
  expect([isEmpty(''), isEmpty('', true), isEmpty([]), isEmpty(0)]).toEqual([true, false, true, false]);
  // The first value is turned into the type of the second; `'false'` becomes false, although the
  // text itself is truthy.
  expect([coerce(5, 'x'), coerce('5', 1), coerce('false', true)]).toEqual(['5', 5, false]);
});

test('calls by name are resolved by the caller', () => {
  const member = (name: string) => ({
    name,
    // Called without an object, `this` is undefined in a module, and so is the result.
    go(this: { name: string } | undefined) {
      return this?.name;
    },
  });
  const [scope, controller, owner, fallback] = ['scope', 'controller', 'owner', 'fallback'].map(member);
  const caller = {
    ...member('caller'),
    getController: () => owner,
    // As components do it
    resolveListenerScope: (given: unknown) => (given && typeof given === 'object' ? given : controller),
  };
  const { go } = caller;
  for (const [handler, given, from, otherwise, result] of [
    ['go', scope, caller, fallback, 'scope'],
    ['go', {}, caller, fallback, 'controller'],
    ['go', null, caller, fallback, 'controller'],
    ['go', null, null, fallback, 'fallback'],
    ['go', 'this', member('plain'), fallback, 'plain'],
    ['go', 'controller', caller, null, 'controller'],
    ['go', 'self.controller', caller, null, 'owner'],
    [go, 'self', caller, fallback, 'caller'],
    [go, null, caller, fallback, 'fallback'],
    [go, null, caller, null, undefined],
  ] as const) {
    // A name is looked up on the given scope, then by the caller's own resolver, then on the
    // fallback. `{}` has no `go`, so the resolver answers with `controller`. A function needs no
    // lookup: without a scope it takes the fallback, never the caller.
    expect(callback(handler, given, [], 0, from, otherwise)).toBe(result);
  }
  expect(() => callback('none', {}, [])).toThrow('none');
  expect(callback(undefined)).toBeUndefined();
});

test('destroying takes lists and answers null; ids are kept', () => {
  const [a, b] = [new Base(), new Base()];
  expect(destroy(null, a, [b, undefined])).toBeNull();
  expect([a.destroyed, b.destroyed]).toEqual([true, true]);
  // More items than one call takes as arguments, and a list that empties itself.
  const many: { destroy(): void }[] = Array.from({ length: 200_000 }, () => ({ destroy: () => many.pop() }));
  // Each item removes the last one. Walking the live list forwards would end after 100,000 calls,
  // with half of it left.
  destroy(many);
  expect(many).toEqual([]);
  const form = document.createElement('form');
  // A field named `id` hides the form's own `id` property, so the id must be kept in the
  // attribute.
  form.innerHTML = '<input name="id">';
  expect([id(form), form.getAttribute('id')]).toEqual([id(form), id(form)]);
  expect([id('given'), id(null, 'made-')]).toEqual(['given', expect.stringMatching(/^made-\d+$/)]);
  // The window gets an id as well, but none is written on it, where it would be a global variable.
  expect([id(window), Object.hasOwn(window, 'id')]).toEqual([expect.stringMatching(/^dova-\d+$/), false]);
  // A dot, a quote and a backslash mean something in a selector and have to be escaped.
  form.id = 'a."b\\c';
  const holder = document.createElement('div');
  holder.append(form);
  expect(holder.querySelector(makeIdSelector(form.getAttribute('id') as string))).toBe(form);
  const seen: number[] = [];
  // `push` answers the new length: 1 goes on, 2 gives false and stops. The index of the stopping
  // item, 1, is the result, and 7 is never seen.
  expect(each([5, 6, 7], (item: number) => seen.push(item) < 2)).toBe(1);
  expect(seen).toEqual([5, 6]);
});
