/*
 * Builds classes from native class declarations or plain bodies, and patches existing ones when a
 * body has `override`. Definitions that make a class end in `createClass`, which links the parent,
 * lets ancestors change the body, adds the members and then registers the result. A plain body
 * first waits for the classes it names, so the class returned may still be empty. The statics put
 * on `Base` at the end are inherited by its subclasses, and `extendRoot` offers the main calls on
 * the root.
 */
import { whenLoaded } from '../Loader';
import { apply, raise } from '../lang';
import { Dova, extendRoot, namespace } from '../namespace';
import { registeredNames, registerName } from '../registry';
import { isCompatible } from '../versions';
import { Base, keepArguments } from './Base';
import { ClassManager, raiseMissing } from './ClassManager';
import { Configurator } from './Configurator';
import { declareFactory } from './Factory';
import { addMembers, addStatics, borrow, createAlias, memberSet } from './members';
import { applyMixins, mixIn } from './mixins';
import { addDeprecated, applyOverride, defineOverride } from './override';
import { selectedRules } from './platform';
import type { AnyClass, ClassBody, ClassHooks, Declarations, Method } from './types';

/** A plain body; `this` of its methods is whatever instance the class makes. */
type PlainBody = ClassBody & ThisType<any>;
type Body = PlainBody | ((cls: AnyClass) => PlainBody);
type Created = (this: any, entry: any) => void;

/**
 * Declares a class. Framework classes are native and call this in their static block; applications give a name and
 * a plain body. Both kinds extend and patch each other.
 *
 *     class Panel extends Container {
 *       static { define(this, 'Dova.panel.Panel', { wtype: 'panel', config: { title: null } }); }
 *     }
 *     define('My.view.Orders', { extend: 'Dova.panel.Panel', title: 'Orders' });
 */
export function define(name: string | null, body: PlainBody, created?: Created): AnyClass;
export function define(name: string | null, body: (cls: AnyClass) => PlainBody, created?: Created): AnyClass;
export function define<C extends AnyClass>(
  cls: C,
  name: string | null,
  declarations?: ClassBody & Declarations<C>,
): AnyClass;
export function define(first: AnyClass | string | null, second: any, third?: any): AnyClass {
  if (typeof first === 'function') {
    createClass(first, second, Object.getPrototypeOf(first), third ?? {});
    return first;
  }
  return defineByBody(first, second, third);
}

/**
 * Returns the class at once, though its parent and members may follow later. It is ready for use
 * when `created` is called.
 */
function defineByBody(name: string | null, given: Body, created?: Created): AnyClass {
  const cls = class extends Base {
    constructor(...args: any[]) {
      // `this` can't be used before `super` returns, so the arguments are handed over with
      // `new.target`, the class really being made, which may be a subclass.
      keepArguments(new.target, args);
      super(...args);
    }
  } as unknown as AnyClass;
  const body = typeof given === 'function' ? given(cls) : given;
  if (body.override) {
    whenLoaded(list(body.requires), () => defineOverride(name, body, created));
    // An override drops the new class and returns its target, which is undefined if a target given
    // by name isn't registered yet.
    return typeof body.override === 'string' ? registeredNames.get(body.override) : body.override;
  }
  const parentName = body.extend ?? Base;
  const needed = [...list(body.requires), ...Object.values(body.mixins ?? {})];
  if (typeof parentName === 'string') {
    needed.unshift(parentName);
  }
  whenLoaded(
    needed.filter((each) => typeof each === 'string'),
    () => {
      const parent = typeof parentName === 'string' ? registeredNames.get(parentName) : parentName;
      createClass(cls, name, parent, body, created);
    },
  );
  return cls;
}

const list = <T>(value: T | readonly T[] | null | undefined): readonly T[] =>
  value == null ? [] : ((Array.isArray(value) ? value : [value]) as readonly T[]);

function createClass(
  cls: AnyClass,
  name: string | null,
  parent: AnyClass,
  given: ClassBody,
  created?: Created,
): void {
  // A class from a plain body starts under `Base` and is moved here. Both chains must change: that
  // of the constructors carries statics and decides what `super(...)` calls, that of the
  // prototypes carries members.
  if (Object.getPrototypeOf(cls) !== parent) {
    Object.setPrototypeOf(cls, parent);
    Object.setPrototypeOf(cls.prototype, parent.prototype);
  }
  const members = cls.prototype;
  // The copy is shallow: hooks may add or remove entries without changing the caller's object, but
  // nested blocks are still shared.
  const body = { ...given };
  for (const [key, value] of [
    ['self', cls],
    ['$className', name ?? ''],
  ] as const) {
    Object.defineProperty(members, key, { value, writable: true, configurable: true });
  }
  Object.defineProperty(cls, '$className', { value: name ?? '', configurable: true });
  hideStatics(cls, parent);

  const hooks: ClassHooks = {
    onBeforeCreated: (target, finalBody) => {
      // A mixin may hold this step back, so it is looked up on the class when its turn comes.
      target.onCreated = () => {
        delete target.onCreated;
        finish(target, name, finalBody, created);
      };
      addBody(target, finalBody);
      notifyAncestors(target, finalBody);
      target.onCreated();
    },
  };
  for (const ancestor of ancestors(cls)) {
    // Without the test for an own handler, an inherited one would run again at each level below
    // the class that declares it.
    if (Object.hasOwn(ancestor, 'onClassExtended')) {
      ancestor.onClassExtended(cls, body, hooks);
    }
  }
  // This is read from `hooks` only after the loop, so that a handler above can replace it to delay
  // or wrap the creation.
  hooks.onBeforeCreated(cls, body, hooks);
}

/** The classes above one, from the root down. */
function ancestors(cls: AnyClass): AnyClass[] {
  const found: AnyClass[] = [];
  for (let each = Object.getPrototypeOf(cls); each?.prototype; each = Object.getPrototypeOf(each)) {
    found.unshift(each);
  }
  return found;
}

/** Native classes inherit all statics; those of a `statics` block belong to their class alone. */
function hideStatics(cls: AnyClass, parent: AnyClass): void {
  // The list builds on the inherited one, so hiding goes on down the chain: with `statics: {count:
  // 0}` on A, both B under A and C under B get a `count` of undefined. What a native class has
  // already declared itself stays.
  const names: string[] = parent.$ownStatics ?? [];
  for (const name of names) {
    if (!Object.hasOwn(cls, name)) {
      Object.defineProperty(cls, name, { value: undefined, writable: true, configurable: true });
    }
  }
}

/**
 * The order matters. Aliases and members come before mixins because `onClassMixedIn` may need
 * them, as `Factoryable` does for the factory's name and `factoryConfig`, and because a mixin
 * doesn't replace members that are already there.
 */
function addBody(cls: AnyClass, body: ClassBody): void {
  const {
    extend,
    alias,
    wtype,
    alternateClassName,
    config,
    cachedConfig,
    platformConfig,
    statics,
    inheritableStatics,
    privates,
    mixins,
    singleton,
    requires,
    uses,
    deprecated,
    onClassExtended,
    onClassMixedIn,
    ...members
  } = body;

  if (onClassExtended) {
    addStatics(cls, { onClassExtended });
  }
  if (onClassMixedIn) {
    addStatics(cls, { onClassMixedIn });
  }
  if (statics) {
    addStatics(cls, statics);
    Object.defineProperty(cls, '$ownStatics', {
      value: [...(cls.$ownStatics ?? []), ...Object.keys(statics)],
      configurable: true,
    });
  }
  if (inheritableStatics) {
    addStatics(cls, inheritableStatics);
  }
  for (const key of list(wtype)) {
    ClassManager.setAlias(cls, `widget.${key}`);
  }
  for (const each of list(alias)) {
    ClassManager.setAlias(cls, each);
  }

  // Options from this class's own `config` or its mixins aren't added yet, so a member named like
  // one of them isn't taken for its default here. Where names clash, `privates` win over other
  // members.
  addMembers(cls, privates ? { ...members, ...privates } : members);
  if (mixins) {
    applyMixins(cls, mixins);
  }
  const configurator = Configurator.of(cls);
  if (config) {
    configurator.add(config);
  }
  if (cachedConfig) {
    configurator.add(cachedConfig, undefined, true);
  }
  // These follow `config`, so that a value for an option this class has just declared becomes its
  // default instead of a plain member.
  for (const rule of selectedRules(platformConfig)) {
    const values = (platformConfig as Record<string, Record<string, unknown>>)[rule] as Record<
      string,
      unknown
    >;
    addMembers(cls, values);
  }
  if (deprecated) {
    addDeprecated(cls, deprecated);
  }
  // A class with the `factoryable` mixin got its factory while mixins were applied, or inherits
  // the mixin from a root that did.
  if (members.factoryConfig && !cls.prototype.mixins.factoryable) {
    declareFactory(cls, members.factoryConfig);
  }
}

/**
 * Runs listeners added with `onExtended`, from the root down. They find the members in place, but
 * the class isn't registered yet.
 */
function notifyAncestors(cls: AnyClass, body: ClassBody): void {
  for (const ancestor of ancestors(cls)) {
    if (Object.hasOwn(ancestor, '$extensionListeners')) {
      for (const listener of ancestor.$extensionListeners) {
        listener(cls, body);
      }
    }
  }
}

function finish(cls: AnyClass, name: string | null, body: ClassBody, created?: Created): void {
  // A singleton's name stands for its instance. That is made before the name is registered, so its
  // constructor can't find it by name.
  const entry = body.singleton ? new cls() : cls;
  if (body.singleton) {
    Object.defineProperty(cls, '$instance', { value: entry });
  }
  for (const each of name === null ? [] : [name, ...list(body.alternateClassName)]) {
    const held = registeredNames.get(each);
    if (held && held !== entry) {
      console.warn(`The class name "${each}" is taken twice: by ${held.$className}, and now by ${name}`);
    }
    registerName(each, entry);
  }
  loadUsedClasses(name, body);
  // For a singleton, `onClassCreated` still gets the class, while `created` gets the instance.
  cls.onClassCreated?.(cls);
  created?.call(entry, entry);
}

/** Classes that a class uses later are loaded after it: those it names, and those the manifest lists for it. */
function loadUsedClasses(name: string | null, { uses }: ClassBody): void {
  const { loadOrder, classes } = Dova.manifest ?? {};
  const index = name && loadOrder ? classes?.[name]?.idx : undefined;
  // An index of 0 is valid, so the type is tested and not the truth value. If `uses` is `[4, 9]`,
  // `indexes` becomes `{4: true, 9: true}`.
  const used: number[] | undefined = typeof index === 'number' ? loadOrder[index]?.uses : undefined;
  if (used?.length) {
    const indexes = Object.fromEntries(used.map((each) => [each, true]));
    const url = Dova.Boot.getPathsFromIndexes(indexes, loadOrder, true);
    if (url.length) {
      Dova.Loader.loadScripts({ url, sequential: true });
    }
  }
  if (uses) {
    Dova.Loader.addUsedClasses(list(uses));
  }
}

/** The one instance of a native class declared with `singleton: true`. */
export function instanceOf<T>(cls: abstract new (...args: any[]) => T): T {
  return (cls as any).$instance;
}

/** Patches a class or a single instance; replacing methods reach the replaced ones through `callParent`. */
export function override(target: AnyClass | object, members: PlainBody): void {
  applyOverride(target, members);
}

/**
 * A new instance of the class with a full name, an alternate name or an alias; or of the one that a config object
 * names by `wclass`.
 */
export function create(what: string | AnyClass | { wclass?: string; wtype?: string }, ...args: any[]): any {
  if (typeof what === 'function') {
    return new what(...args);
  }
  if (typeof what === 'string') {
    const cls = registeredNames.get(what) ?? ClassManager.getByAlias(what);
    // A singleton is registered as an object; it is returned as it is, and the arguments are
    // ignored.
    return typeof cls === 'function' ? new cls(...args) : (cls ?? raiseMissing(what));
  }
  const { wclass, ...config } = what;
  const cls =
    ClassManager.getByConfig(what) ?? raise(`No class "${wclass ?? what.wtype}" for a config object`);
  return new cls(config, ...args);
}

/** The class of an instance. */
export const getClass = (object: any): AnyClass | undefined => object?.self;

export const getClassName = (object: any): string => object?.$className ?? '';

/** Inheritance in the older style: (subclass, superclass, members) or (superclass, members). */
export function extend(...args: any[]): AnyClass {
  // With two arguments, a function in second place is the superclass and the first is the
  // subclass. Otherwise the first is the superclass, and null takes the subclass's place.
  const [subclass, parent, members] =
    typeof args[1] === 'function' || args.length > 2 ? args : [null, ...args];
  if (!parent) {
    raise('[Dova.extend] Attempting to extend from a class which has not been loaded on the page.');
  }
  const body: ClassBody = { ...members, extend: parent };
  // Object literals inherit a `constructor` from `Object.prototype`, so only an own one counts.
  // The result is a new class in either case: a given subclass function merely serves as its
  // `construct`.
  const initialise = subclass ?? (Object.hasOwn(body, 'constructor') ? body.constructor : null);
  if (initialise) {
    body.constructor = initialise;
  }
  // An `override` member left in the body would make `define` treat it as a patch for another
  // class.
  body.override = undefined;
  delete body.override;
  const cls = define(null, body);
  cls.prototype.override = function (this: object, own: object) {
    apply(this, own);
  };
  return cls;
}

/** The definition call of compiled code; see `define` for the one that people write. */
export function derive(
  name: string | null,
  parent: AnyClass,
  given: Body,
  _ownSpecials: number,
  wtypes: string[] | 0,
  _wtypesChain: string[] | 0,
  _wtypesMap: object | 0,
  aliases: string[] | 0,
  mixins: [string, AnyClass][] | 0,
  names: unknown[],
  created: Created | 0,
): AnyClass {
  const cls = class extends Base {} as unknown as AnyClass;
  const body = { ...(typeof given === 'function' ? given(cls) : given) };
  if (wtypes) {
    body.wtype = wtypes;
  }
  if (aliases) {
    // `addBody` makes the `widget.` aliases from `wtype`, so they are dropped here: wtypes
    // `['orders']` and aliases `['widget.orders', 'view.orders']` leave `view.orders`.
    const own = new Set(list(body.wtype).map((each) => `widget.${each}`));
    body.alias = aliases.filter((each) => !own.has(each));
  }
  if (mixins) {
    body.mixins = Object.fromEntries(mixins);
  }
  createClass(cls, name, parent, body, function (this: unknown, entry) {
    // `names` is a flat list of pairs, an object and a key in it: `[ns, 'Orders']` sets
    // `ns.Orders`, before `created` runs.
    for (let i = 0; i < names.length; i += 2) {
      (names[i] as Record<string, unknown>)[names[i + 1] as string] = entry;
    }
    if (created) {
      created.call(this, entry);
    }
  });
  return cls;
}

// As inherited statics these get the class they are called on as `this`. Those without `writable`
// can't be replaced by assignment, on a subclass either; `create` can, as a factory root has its
// own.
Object.defineProperties(Base, {
  superclass: {
    get(this: AnyClass) {
      return memberSet(Object.getPrototypeOf(this));
    },
  },
  create: {
    value: function (this: AnyClass, ...args: any[]) {
      return new this(...args);
    },
    writable: true,
  },
  override: {
    value: function (this: AnyClass, members: ClassBody) {
      applyOverride(this, members);
      return this;
    },
  },
  borrow: {
    value: function (this: AnyClass, other: AnyClass, names: string | string[]) {
      borrow(this, other, names);
      return this;
    },
  },
  createAlias: {
    value: function (this: AnyClass, alias: string | Record<string, string>, target?: string) {
      createAlias(this, alias, target);
    },
  },
  mixin: {
    value: function (this: AnyClass, id: string, mixin: AnyClass) {
      mixIn(this, id, mixin);
    },
  },
  onExtended: {
    value: function (this: AnyClass, listener: Method, scope?: object) {
      // Each class needs its own list: pushing to an inherited one would also report subclasses of
      // the parent and its other descendants.
      if (!Object.hasOwn(this, '$extensionListeners')) {
        Object.defineProperty(this, '$extensionListeners', { value: [] });
      }
      this.$extensionListeners.push(scope ? listener.bind(scope) : listener);
    },
  },
});

const members = {
  define,
  create,
  override,
  extend,
  getClass,
  getClassName,
  kiln: { derive },
  ns: namespaces,
  namespace: namespaces,
  /** Installs members that only applications asking for an older version of a package get. */
  deprecate(packageKey: string, version: string, install: () => void): void {
    if (isCompatible(packageKey, version)) {
      install.call(Dova);
    }
  },
};

function namespaces(...paths: string[]): object | undefined {
  return paths.map(namespace).pop();
}

extendRoot(members);
type Members = typeof members;
declare module '../namespace' {
  interface DovaRoot extends Members {}
}
