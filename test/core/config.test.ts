/*
 * Checks how classes made with define turn their config into getters and setters, and how apply
 * and update hooks take part. Defaults are followed from class to subclass, override, mixin and
 * instance, where the nearest value wins or is merged. Most tests build a throwaway class and read
 * its getters; withHooks also logs the hook calls, so that their order and arguments can be
 * compared. The last tests cover rules that choose values by platform.
 */
import { expect, test } from 'vitest';
import { Base, Config, Dova, define } from '../../src/core';
import { matchesPlatform } from '../../src/core/class/platform';

/**
 * The extra members are spread last, so a config given there replaces the whole block above, list
 * included.
 */
const withHooks = (extra: object = {}) =>
  define(null, {
    config: { value: null, other: 1, list: [1] },
    constructor(config: object) {
      // The log must exist before the parent constructor runs, because that one may already call
      // the hooks that write to it.
      this.log = [];
      this.callParent([config]);
    },
    applyValue(value: unknown, old: unknown) {
      this.log.push(['apply', value, old]);
      // Returning undefined refuses a value: the old one stays and update is not called.
      return value === 'refuse' ? undefined : value;
    },
    updateValue(value: unknown, old: unknown) {
      this.log.push(['update', value, old]);
    },
    ...extra,
  });

test('setters apply, compare, store and update', () => {
  const Class = withHooks();
  const thing = new Class();
  // A null default does not reach the hooks, so the log starts empty.
  expect([thing.log, thing.getValue()]).toEqual([[], null]);
  // Setters return the instance, which allows the chain. The second 2 is applied but equals the
  // stored value, so no update follows.
  expect(thing.setValue(2).setValue(2).setValue('refuse').getValue()).toBe(2);
  expect(thing.log).toEqual([
    ['apply', 2, null],
    ['update', 2, null],
    ['apply', 2, 2],
    ['apply', 'refuse', 2],
  ]);
  // Array defaults are copied for each instance; otherwise a push on one would show up in the
  // other.
  expect(new Class().getList()).not.toBe(new Class().getList());
});

test('a non-null default reaches the hooks of each instance; an explicit null hides it', () => {
  const Class = withHooks({ config: { value: 7, other: 1 } });
  expect(new Class().log).toEqual([
    ['apply', 7, undefined],
    ['update', 7, undefined],
  ]);
  const none = new Class({ value: null, other: null });
  expect([none.log, none.getValue(), none.getOther()]).toEqual([[], null, null]);
  // Without the prefix the values lie under their plain names, so a default and an explicit null
  // can be read as ordinary properties.
  const Plain = withHooks({ $configPrefixed: false, config: { value: 7, other: 1 } });
  expect([new Plain({ value: null, other: null }).value, new Plain().value, new Plain().other]).toEqual([
    null,
    7,
    1,
  ]);
});

test('hooks may read options in any order, set others, and ask for each other', () => {
  const Class = define(null, {
    config: { first: 1, second: 2, third: 3 },
    applyFirst(value: number) {
      // Set while the instance is still being configured, 30 must survive the default of 3 that
      // has yet to be handled.
      this.setThird(30);
      return value + this.getSecond();
    },
    applySecond(value: number) {
      // Called from within applyFirst, when first has no value yet, so the getter gives nothing
      // and 0 is used: 2 * 10 + 0 = 20. applyFirst then ends with 1 + 20 = 21.
      return value * 10 + (this.getFirst() ?? 0);
    },
    updateThird() {},
  });
  const thing = new Class();
  expect([thing.getFirst(), thing.getSecond(), thing.getThird()]).toEqual([21, 20, 30]);
});

test('lazy options wait for their getter', () => {
  const Class = define(null, {
    config: { model: { $value: null, lazy: true } },
    applyModel(value: object) {
      return { made: value };
    },
  });
  const thing = new Class({ model: 'given' });
  // Passing true peeks at the raw value without applying it. This must come before the getter,
  // which applies the value and stores the result.
  expect(thing.getConfig('model', true)).toBe('given');
  expect(thing.getModel()).toEqual({ made: 'given' });
  expect(thing.getConfig('model', true)).toEqual({ made: 'given' });
});

test('cached defaults are applied once for a class', () => {
  let applied = 0;
  const Class = define(null, {
    cachedConfig: { colors: { red: 1 } },
    applyColors(value: object, old: object) {
      applied++;
      return { ...old, ...value };
    },
  });
  const first = new Class();
  // Both instances share the one computed object. The counter is read last in the array, after
  // both getters have run.
  expect([new Class().getColors() === first.getColors(), applied]).toEqual([true, 1]);
  // A value of its own is applied on top of the cached default, the second call of the hook. The
  // hook builds a new object, so the shared one stays as it was.
  expect(new Class({ colors: { blue: 2 } }).getColors()).toEqual({ red: 1, blue: 2 });
  expect(first.getColors()).toEqual({ red: 1 });
  // A new default counts for instances made from then on, also after the old one was computed.
  define(null, { override: Class, colors: { green: 3 } });
  expect([new Class().getColors(), applied]).toEqual([{ red: 1, green: 3 }, 3]);
});

test('subclasses, overrides and mixins combine defaults', () => {
  // A text value is short for an object with that type. The merge is declared once with the option
  // in Parent and also serves subclasses, mixins and values given to an instance.
  const merge = (value: any, inherited: any) => ({
    ...inherited,
    ...(typeof value === 'string' ? { type: value } : value),
  });
  const Parent = define(null, {
    config: { handler: { $value: { deep: 1 }, merge }, menu: { wtype: 'menu', width: 5 }, size: 1 },
  });
  // Three ways of combining: handler goes through its own merge, the plain object menu is merged
  // key by key, and size is simply replaced.
  const Child = define(null, { extend: Parent, handler: 'menu', menu: { width: 7 }, size: 2 });
  const child = new Child();
  expect([child.getHandler(), child.getMenu(), child.getSize()]).toEqual([
    { deep: 1, type: 'menu' },
    { wtype: 'menu', width: 7 },
    2,
  ]);
  expect(new Parent().getMenu()).toEqual({ wtype: 'menu', width: 5 });
  expect(new Child({ handler: 'none' }).getHandler()).toEqual({ deep: 1, type: 'none' });
  // Child declared its own size of 2, so a later change of the parent's default does not reach it.
  Parent.override({ size: 9 });
  expect([new Parent().getSize(), new Child().getSize()]).toEqual([9, 2]);

  const Mixin = define(null, { mixinId: 'sized', config: { width: 10, height: 20 } });
  // The host's values win over the mixin's 10 and 20, whether they stand in the body or in its
  // config block.
  const Host = define(null, { mixins: [Mixin], width: 1, config: { height: 2 } });
  expect([new Host().getWidth(), new Host().getHeight()]).toEqual([1, 2]);

  // A mixin may add to an option of its host, and knows nothing of how that is combined.
  const Adding = define(null, { mixinId: 'adding', config: { handler: { mixed: 2 } } });
  const Mixed = define(null, { extend: Parent, mixins: [Adding] });
  const Below = define(null, { extend: Mixed, handler: { below: 3 } });
  expect(new Below().getHandler()).toEqual({ deep: 1, mixed: 2, below: 3 });
});

test('an instance knows what it was given', () => {
  const Class = define(null, { $configStrict: false, config: { width: 100, title: 'x' } });
  const thing = new Class({ width: 50, extra: 1 });
  // Only the width was given, so it is the one own key of config; the default title can still be
  // read through it. An undeclared option lands on the instance because strict mode is off.
  expect([Object.keys(thing.config), thing.config.title, thing.extra]).toEqual([['width'], 'x', 1]);
  // With defaults set, values fill in only what the creator did not give: width stays 50, while
  // title and more are taken.
  thing.setConfig({ width: 1, title: 'default', more: 2 }, null, { defaults: true });
  expect([thing.getWidth(), thing.getTitle(), thing.more]).toEqual([50, 'default', 2]);
  expect(thing.getCurrentConfig()).toEqual({ width: 50, title: 'default' });
  expect(Config.get('value').names.apply).toBe('applyValue');
  expect(Base.getConfigurator().configs).toBeDefined();
});

test.each([
  ['desktop', true],
  ['tablet', false],
  ['!tablet && classic', true],
  ['tablet || (desktop && !rtl)', true],
  ['(tablet || desktop) && rtl', false],
  ['!(desktop)', false],
])('the platform rule %s holds: %s', (rule, holds) => {
  // Tags that are absent count as false. In the fourth rule, tablet fails, but desktop and not rtl
  // both hold, so the whole is true.
  expect(matchesPlatform(rule, { desktop: true, classic: true })).toBe(holds);
});

test('platform values win over those of the same body', () => {
  // This tag object is shared, and the tag stays set after the test.
  Dova.platformTags.test = true;
  // The test rule holds, so its width of 2 beats the 1 of the same body, and the 4 under the
  // opposite rule is ignored. A name that is no option becomes an ordinary member.
  const Class = define(null, {
    config: { width: 1 },
    platformConfig: { test: { width: 2, plain: 3 }, '!test': { width: 4 } },
  });
  expect([new Class().getWidth(), new Class().plain]).toEqual([2, 3]);
});
