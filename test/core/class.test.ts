/*
 * Exercises the class system: inheritance between native and defined classes, overrides, mixins,
 * hooks, factories, warnings and destruction. Most tests define small classes whose methods wrap
 * the result of the level below in a text or a log, so that the outcome shows which levels ran and
 * in which order. Defined names go into a global registry that outlives a test, so later
 * definitions must not reuse them unless the clash itself is tested.
 */
import { expect, test, vi } from 'vitest';
import {
  Base,
  ClassManager,
  create,
  Dova,
  define,
  Factory,
  Mixin,
  Observable,
  override,
} from '../../src/core';
import { Factoryable } from '../../src/core/class/Factoryable';
import type { AnyClass } from '../../src/core/class/types';
import { setCompatVersion } from '../../src/core/versions';

class Shape extends Base {
  static {
    // Registers the native class under a name and adds the option title, from which getTitle
    // comes, and a default for sides on the prototype.
    define(this, 'Test.Shape', { config: { title: 'shape' }, sides: 0 });
  }
  /**
   * Declared without a value: a real field would be set after the base constructor and wipe what
   * the options had put there.
   */
  declare sides: number;
  declare getTitle: () => string;
  declare log: string[];
  override construct(config?: object) {
    // Created in construct, so it is there before constructors further down push to it.
    this.log = [];
    super.construct(config);
  }
  describe(text = '') {
    return `Shape(${text})`;
  }
}

test('native and plain classes extend and patch each other at every level', () => {
  const Polygon = define('Test.Polygon', {
    extend: 'Test.Shape',
    statics: { kind: 'polygon' },
    inheritableStatics: { family: 'polygons' },
    describe(text: string) {
      return `Polygon<${this.callParent([text])}>`;
    },
    kindOf() {
      // Means the statics of the class that defined this method. Called on a tile it still gives
      // 'polygon', although plain statics are not inherited, as the undefined Square.kind below
      // shows.
      return this.statics().kind;
    },
  });
  const Square = define('Test.Square', {
    extend: 'Test.Polygon',
    sides: 4,
    constructor(config: object) {
      // Must come before the push, because log is created further up. A title given by the caller
      // wins over 'square'.
      this.callParent([{ title: 'square', ...config }]);
      this.log.push('made');
    },
    describe(text: string) {
      return `Square<${this.callParent([text])}>`;
    },
  });
  class Tile extends (Square as new (config?: object) => Shape) {
    static {
      define(this as unknown as AnyClass, 'Test.Tile', {});
    }
    override describe(text?: string) {
      return `Tile<${super.describe(text)}>`;
    }
  }
  const tile = new Tile();
  // Native super and callParent mix freely: the text passes from Tile through Square and Polygon
  // down to Shape.
  expect(tile.describe('x')).toBe('Tile<Square<Polygon<Shape(x)>>>');
  expect([tile.getTitle(), tile.sides, tile.log]).toEqual(['square', 4, ['made']]);
  expect((tile as any).kindOf()).toBe('polygon');
  expect([Polygon.kind, Square.kind, Square.family, (Tile as any).family]).toEqual([
    'polygon',
    undefined,
    'polygons',
    'polygons',
  ]);

  // Overrides of each level, the last one leaving out what the first replaced.
  define('Test.ShapeOverride', {
    override: 'Test.Shape',
    describe(text: string) {
      return `shape+${this.callParent([text])}`;
    },
  });
  override(Polygon, {
    describe(text: string) {
      // Unlike callParent, this skips the method that was replaced and goes on to the superclass,
      // so 'Polygon<' is gone from the result below.
      return `polygon+${this.callSuper([text])}`;
    },
  });
  Square.override({
    describe(text: string) {
      return `square+${this.callParent([text])}`;
    },
  });
  expect(tile.describe('x')).toBe('Tile<square+Square<polygon+shape+Shape(x)>>');

  // The same named override again leaves the class as after the first time.
  define('Test.ShapeOverride', {
    override: 'Test.Shape',
    describe(text: string) {
      return `shape+${this.callParent([text])}`;
    },
  });
  // One 'shape+' and not two: the repeated override replaces its earlier self instead of wrapping
  // it.
  expect(new Shape().describe('y')).toBe('shape+Shape(y)');
  // Starts at Polygon although the instance is a tile, so Tile and Square add nothing.
  expect(Square.superclass.describe.call(tile, 'z')).toBe('polygon+shape+Shape(z)');

  // Patches this one instance; callParent leads to the method of its class, and new tiles are
  // untouched.
  override(tile, {
    describe() {
      return `mine:${this.callParent(['q'])}`;
    },
  });
  expect(tile.describe()).toMatch(/^mine:Tile</);
  expect(new Tile().describe()).not.toMatch(/^mine/);
});

test('an override waits for its class, patches singletons and counts as often as it names members', () => {
  const created = vi.fn();
  define('Test.Early', { override: 'Test.Late', text: 'patched' }, created);
  // The target does not exist yet, so the override is kept back and its callback waits with it.
  expect(created).not.toHaveBeenCalled();
  define('Test.Late', { alternateClassName: 'Test.OtherLate', text: 'own', singleton: true });
  expect([Dova && (window as any).Test.Late.text, created.mock.calls.length]).toEqual(['patched', 1]);
  // Found through the alternate name. The singleton already exists, so its live instance must gain
  // the method.
  define(null, {
    override: 'Test.OtherLate',
    say() {
      return 'hi';
    },
  });
  expect((window as any).Test.Late.say()).toBe('hi');
  // Not applied because of compatibility: false, so the text stays 'patched'.
  define('Test.Never', { override: 'Test.Late', compatibility: false, text: 'no' });
  expect((window as any).Test.Late.text).toBe('patched');
});

test('a constructor gets all arguments, unless one above it gives others', () => {
  class Typed extends Base {
    constructor(options?: object) {
      super(options);
    }
  }
  class Own extends Base {
    constructor(title: string) {
      super({ title });
    }
  }
  const argumentsOf = (extend: unknown) => {
    let seen: unknown[] = [];
    const Plain = define(null, {
      extend: extend as never,
      constructor(...args: unknown[]) {
        seen = args;
      },
    });
    new Plain('a', 'b');
    return seen;
  };
  // Typed hands its argument on unchanged, so the constructor below still sees both 'a' and 'b'.
  // Own turns 'a' into an options object, and that alone is what arrives.
  expect([Typed, Own].map(argumentsOf)).toEqual([['a', 'b'], [{ title: 'a' }]]);
});

test('a constructor reaches every level through superclass and mixins', () => {
  const log: string[] = [];
  const Mixed = define('Test.Mixed', {
    mixinId: 'mixed',
    constructor() {
      log.push('mixed');
    },
    shared: () => 'from mixin',
    own: () => 'from mixin',
  });
  const Host = define('Test.Host', {
    mixins: [Mixed],
    constructor(config: object) {
      this.mixins.mixed.constructor.call(this);
      // Names the class instead of going through the instance, so the call leads to the same level
      // whatever class the instance has. It is also what applies the options, such as a: 1.
      Host.superclass.constructor.call(this, config);
      log.push('host');
    },
    own() {
      return `host over ${this.mixins.mixed.own()}`;
    },
  });
  const host = new Host({ a: 1 });
  expect(log).toEqual(['mixed', 'host']);
  // The host keeps its own method where both define one and can still call the mixin's; shared is
  // simply taken over.
  expect([host.a, host.shared(), host.own()]).toEqual([1, 'from mixin', 'host over from mixin']);
});

test('mixin hooks run around the method that stands below a redefinition', () => {
  const log: string[] = [];
  const Hooked = define('Test.Hooked', {
    extend: 'Dova.Mixin',
    mixinConfig: {
      id: 'hooked',
      before: { enter: 'beforeEnter' },
      after: { enter: 'afterEnter', late: 'afterLate' },
    },
    beforeEnter: (value: number) => log.push(`before ${value}`),
    afterEnter: (value: number) => log.push(`after ${value}`),
    afterLate: () => log.push('late hook'),
  });
  // The host has no late of its own; the hook must still run after the inherited one, and its
  // return value must not replace 'late result'.
  const Parent = define('Test.HookParent', { late: () => 'late result' });
  const Host = define('Test.HookHost', {
    extend: Parent,
    mixins: { hooked: Hooked },
    enter(value: number) {
      log.push(`enter ${value}`);
      return value * 2;
    },
  });
  const Sub = define('Test.HookSub', {
    extend: Host,
    enter(value: number) {
      log.push('sub');
      return this.callParent([value + 1]);
    },
  });
  const sub = new Sub();
  expect(sub.enter(1)).toBe(4);
  // The hooks sit around the host's enter, not the redefinition. So 'sub' comes first, and the
  // hooks see 2, the value passed up, from which 4 results.
  expect(log).toEqual(['sub', 'before 2', 'enter 2', 'after 2']);
  expect([sub.late(), log.at(-1)]).toEqual(['late result', 'late hook']);
  expect(sub.mixins.hooked.afterLate).toBeTypeOf('function');
  expect(Mixin.prototype).toBeDefined();
});

test('ancestors hear of every subclass, and may put its end off', () => {
  const seen: string[] = [];
  define('Test.Root', {
    onClassExtended(cls: AnyClass, body: any, hooks: any) {
      // The earlier function is kept and called at the end, since it carries the creation on. What
      // is put into the body before that still becomes a member of the class.
      const { onBeforeCreated } = hooks;
      hooks.onBeforeCreated = (...args: unknown[]) => {
        body.extra = `${cls.$className}!`;
        onBeforeCreated(...args);
      };
    },
  });
  define('Test.Middle', { extend: 'Test.Root' });
  const listener = (cls: AnyClass) => seen.push(cls.$className);
  // Added after Test.Middle was defined, so just Test.Leaf is heard, although it extends Root by
  // way of Middle.
  (window as any).Test.Root.onExtended(listener);
  // A body given as a function receives the class, which its methods can then refer to without a
  // global name.
  const Leaf = define('Test.Leaf', (cls) => ({ extend: 'Test.Middle', me: () => cls.$className }));
  const leaf = new Leaf();
  expect([leaf.extra, leaf.me(), seen]).toEqual(['Test.Leaf!', 'Test.Leaf', ['Test.Leaf']]);
});

test('names, aliases, type keys and factories make instances', () => {
  class Gadget extends Base {
    static {
      define(this, 'Test.Gadget', {
        alias: 'gadget.gadget',
        mixins: [Factoryable],
        factoryConfig: { defaultType: 'plain' },
      });
    }
  }
  define('Test.Plain', { extend: Gadget as unknown as AnyClass, alias: 'gadget.plain' });
  define('Test.Wide', { extend: 'Test.Plain', alias: 'gadget.wide', wtype: ['wide', 'broad'] });
  const { gadget } = Factory;
  const wide = gadget!({ type: 'wide', size: 2 });
  // An instance handed to the factory comes back as it is.
  expect([wide.$className, wide.size, gadget!(wide)]).toEqual(['Test.Wide', 2, wide]);
  // Without a type the defaultType 'plain' is used; a bare string is taken as the type.
  expect([gadget!({}).$className, gadget!('wide').$className]).toEqual(['Test.Plain', 'Test.Wide']);
  expect(create('widget.broad').$className).toBe('Test.Wide');
  expect(create({ wclass: 'Test.Plain', a: 1 })).toMatchObject({ a: 1 });
  expect([wide.wtype, wide.wtypesChain, ClassManager.get('Test.Nothing')]).toEqual([
    'wide',
    ['wide', 'broad'],
    undefined,
  ]);
  expect(() => create('Test.Nothing')).toThrow('Test.Nothing');
});

test('names and type keys that are taken twice, and fields that wipe options, are warned about', async () => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Empties the recorded calls while reading, so that each comparison sees just the new warnings.
  const messages = () => warned.mock.calls.splice(0).map(([message]) => message);
  define('Test.First', { wtype: 'taken', alternateClassName: 'Test.Taken' });
  define('Test.Second', { wtype: 'taken', alternateClassName: 'Test.Taken' });
  expect(messages()).toEqual([
    expect.stringMatching(/"taken".*Test\.First.*Test\.Second/),
    expect.stringMatching(/"Test\.Taken".*Test\.First.*Test\.Second/),
  ]);
  class Fielded extends Shape {
    static {
      define(this as unknown as AnyClass, 'Test.Fielded', {});
    }
    // biome-ignore lint/plugin: a field such as the warning is about
    size = 1;
    // biome-ignore lint/plugin: and one that wipes nothing
    own = 2;
  }
  // Two of the three instances lose their size, yet one warning is expected for the class, and it
  // names size alone.
  const shapes = [{ sides: 3 }, { size: 5 }, { size: 6 }].map((config) => {
    const shape = new Fielded(config);
    // Sides is 0 by default, which is not nullish, so the 4 is not used: the results are 3, 0 and
    // 0.
    shape.sides ??= 4;
    shape.log = ['later'];
    return shape;
  });
  // The check runs in a microtask after construction, so the warning does not exist until here.
  await Promise.resolve();
  expect(messages()).toEqual([expect.stringMatching(/Test\.Fielded.*: size\./)]);
  expect(shapes.map(({ sides, log }) => [sides, log])).toEqual([3, 0, 0].map((sides) => [sides, ['later']]));
  warned.mockRestore();
});

test('members for older versions come only when asked for', () => {
  const body = { deprecated: { '5': { methods: { old: () => 'old' } } } };
  expect(new (define(null, body))().old).toBeUndefined();
  // 4.2 lies below the 5 under which the member is listed, so it is added; with 6, or with nothing
  // set, it is not. The choice is made when a class is defined, hence a new class for each step.
  setCompatVersion('core', '4.2');
  expect(new (define(null, body))().old()).toBe('old');
  setCompatVersion('core', '6');
  expect(new (define(null, body))().old).toBeUndefined();
});

test('destroying ends an instance once', () => {
  const Thing = define(null, {
    clearPropertiesOnDestroy: true,
    destroy() {
      // Counts how often the body runs: the second destroy must not get this far.
      this.count = (this.count ?? 0) + 1;
      this.callParent();
    },
  });
  const thing = new Thing({ ref: new Observable() });
  thing.destroy();
  thing.destroy();
  // The reference to another object is cleared to null, while the number and the destroyed mark
  // can still be read.
  expect([thing.destroyed, thing.count, thing.ref]).toEqual([true, 1, null]);
});
