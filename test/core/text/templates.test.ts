import { expect, test } from 'vitest';
import { BindParser, BindTemplate, ObjectTemplate, XTemplate } from '../../../src/core';

const people = [{ name: 'Ann' }, { name: 'Bob', age: 5 }, { name: '<i>' }];

test.each([
  ['{name} is {age}', { name: 'Ann' }, 'Ann is '],
  ['{a.b.c}-{a.x.y}', { a: { b: { c: 0 } } }, '0-'],
  ['{0}{1}', ['a', 'b'], 'ab'],
  ['{t:htmlEncode} {n:number("0,000.00")} {n:number(1)}', { t: '<', n: 1234.56 }, '&lt; 1,234.56 1234.6'],
  ['<tpl for="." between=", ">{name:htmlEncode}</tpl>', people, 'Ann, Bob, &lt;i&gt;'],
  ['<tpl for="."><tpl if="xindex &gt; 1">|</tpl>{[xindex]}/{[xcount]}</tpl>', people, '1/3|2/3|3/3'],
  ['<tpl foreach="attrs"> {$}="{.}"</tpl>', { attrs: { role: 'option', id: 5 } }, ' role="option" id="5"'],
  [
    '<tpl if="errors && errors.length">{[values.errors.join(";")]}<tpl else>none</tpl>',
    { errors: [] },
    'none',
  ],
  ['<tpl for="list">{parent.id}{.}</tpl>', { id: 'x', list: [1, 2] }, 'x1x2'],
  ['<tpl if="name">window</tpl>{.}', 7, '7'],
  ['a { b: c } {[1 + 2 * 3]} {["a" + (2 > 1 ? "b" : "c")]}', {}, 'a { b: c } 7 ab'],
  ['<tpl for="missing">x</tpl>', {}, ''],
  [
    '<tpl for="text">[{.}]</tpl><tpl for="pipe">{length}</tpl>',
    { text: 'abc', pipe: { length: 2 } },
    '[abc]2',
  ],
  ['{n:ellipsis(4)} {n:capitalize} [{none:ellipsis(4)}]', { n: 12345, none: null }, '1... 12345 []'],
  ['<tpl for="."><tpl if="out">[{out}]</tpl></tpl>', [{ out: null }, { out: 'yes' }], '[yes]'],
  ['{% var a; %}<tpl if="out">x</tpl>', {}, ''],
  ['<tpl if="n > 1">more</tpl>{["\\u00e9"]}{[values.a?.b.c]}', { n: 2 }, 'more\u00e9'],
  ['{[encodeURIComponent(values.query)]}', { query: 'a b' }, 'a%20b'],
  ['{Straße} <tpl if="Straße">{[values.Straße]}</tpl>', { Straße: 'Weg 1' }, 'Weg 1 Weg 1'],
  ['<tpl if="isNaN(n) || Number(n) &gt; 3">yes</tpl><tpl if="Date">field</tpl>', { n: '4' }, 'yes'],
  ['<tpl if="new Date() &gt; due">late</tpl><tpl if="/^[a/]/.test(due)">a</tpl>', { due: 0, a: 1 }, 'late'],
  ['{% var most = Math.max(1, values.n, name.length); %}<tpl if="name">window</tpl>', { n: 3 }, ''],
])('%s', (text, values, expected) => {
  expect(new XTemplate(text).apply(values)).toBe(expected);
});

test('statement blocks open and close around markup and share variables', () => {
  const template = new XTemplate(
    '{% var cls = values.wide ? "w" : "n"; if (values.shown) { %}<b class="{[cls]}">{name}',
    '<tpl for="tags">{%if (this.isLong(values)) continue;%}<i>{.}{[parent.name]}</i></tpl>',
    '<tpl if="cls == &quot;w&quot;">!</tpl></b>{% } %}',
    { definitions: 'var unused = 1;', isLong: (tag: string) => tag.length > 3 },
  );
  const values = { shown: true, wide: true, name: 'N', tags: ['a', 'long tag', 'b'] };
  expect(template.apply(values)).toBe('<b class="w">N<i>aN</i><i>bN</i>!</b>');
  expect([template.apply({ shown: false }), template.applyOut({ shown: false }, ['kept'])]).toEqual([
    '',
    ['kept'],
  ]);
});

test('an expression evaluates each of its calls once', () => {
  const calls: string[] = [];
  const first = () => {
    calls.push('first');
    return { second: () => ({ third: () => 'end' }) };
  };
  expect(new XTemplate('{[this.first().second().third()]}', { first }).apply({})).toBe('end');
  expect(calls).toEqual(['first']);
});

test('templates without statements need no generated code', () => {
  const { Function: original } = window;
  window.Function = (() => {
    throw new Error('forbidden');
  }) as never;
  try {
    const template = new XTemplate('<tpl if="this.big(n) && n !== 3">{n:this.twice}</tpl>', {
      big: (n: number) => n > 1,
      twice: (n: number) => n * 2,
    });
    expect([template.apply({ n: 2 }), template.apply({ n: 3 })]).toEqual(['4', '']);
  } finally {
    window.Function = original;
  }
});

test('strict templates, literal colons, bodies of one function, and the shared member', () => {
  expect(() => new XTemplate('{a.b}', { strict: true }).apply({})).toThrow('a.b');
  expect(new XTemplate('{a:b}', { disableFormats: true }).apply({ 'a:b': 1 })).toBe('1');
  const fn = (out: unknown[], values: object) => out.push(Object.keys(values).length);
  expect(new XTemplate({ fn }).apply({ a: 1 })).toBe('1');
  class Owner {
    declare tpl: XTemplate;
  }
  Object.assign(Owner.prototype, { tpl: ['<b>', '{x}', '</b>'] });
  const first = XTemplate.getTpl(new Owner(), 'tpl');
  expect([first?.apply({ x: 1 }), XTemplate.getTpl(new Owner(), 'tpl') === first]).toEqual([
    '<b>1</b>',
    true,
  ]);
  const host = document.createElement('ul');
  const row = new XTemplate('<li>{.}</li>');
  row.append(host, 2);
  row.insertFirst(host, 1);
  expect([row.insertAfter(host.firstChild, 'x').textContent, host.textContent]).toEqual(['x', '1x2']);
});

test('bind templates name what they need and take it in order', () => {
  const template = new BindTemplate('{a} and {a}: {!flag} {n:number("0,000.0")} {d:this.up(2, word)}');
  expect(template.getTokens()).toEqual(['a', 'flag', 'n', 'd']);
  const scope = { up: (value: string, count: number, word: string) => value.toUpperCase() + count + word };
  expect(template.apply(['x', null, 1234, 'd'], scope)).toBe('x and x: true 1,234.0 D2word');
  expect(new BindTemplate('Hello').apply([])).toBe('Hello');
  const parser = BindParser.fly('number("0.0"):this.mark');
  expect(parser.compileFormat()(2, { mark: (text: string) => `${text}!` })).toBe('2.0!');
  parser.release();
});

test('object templates fill texts and keep what is excluded', () => {
  const template = ObjectTemplate.create(
    { title: 'No {id}', id: '{id}', bind: '{x}' },
    { excludeProperties: ['bind'] },
  );
  expect(template.apply({ id: 5 })).toEqual({ title: 'No 5', id: 5, bind: '{x}' });
});
