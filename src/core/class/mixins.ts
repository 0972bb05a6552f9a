/*
 * Puts the members, options and hooks of a mixin class into a host class. Members are copied first
 * and never replace what the host has or inherits, then hooks are wrapped around the host's
 * methods, so they can also wrap a method just copied. The mixin's full member set is kept under
 * its id in `mixins`, where the host reaches methods that were not copied. `onClassMixedIn` runs
 * last, on a host that has all of this.
 */
import { raise } from '../lang';
import { registeredNames } from '../registry';
import { Base } from './Base';
import { Configurator } from './Configurator';
import { memberSet } from './members';
import type { AnyClass, ClassBody, Method, MixinConfig, Mixins } from './types';

/** Members that every class has of its own; a host calls a mixin's by name. */
const ownToEach = new Set(['constructor', 'construct', 'destroy', 'self', 'mixins', '$className', 'config']);

/** Mixes in what a class body lists. */
export function applyMixins(host: AnyClass, mixins: Mixins): void {
  if (Array.isArray(mixins)) {
    for (const entry of mixins) {
      const mixin = resolve(entry);
      mixIn(host, idOf(mixin), mixin);
    }
  } else {
    for (const [id, entry] of Object.entries(mixins as Record<string, string | AnyClass>)) {
      mixIn(host, id, resolve(entry));
    }
  }
}

function resolve(entry: string | AnyClass): AnyClass {
  const mixin = typeof entry === 'string' ? registeredNames.get(entry) : entry;
  return mixin ?? raise(`The mixin "${entry}" is not defined`);
}

/**
 * The id is looked up through the mixin's prototype, so derived mixins share it unless they set
 * another. `Factoryable` yields `factoryable`, the key that `addBody` tests.
 */
export function idOf(mixin: AnyClass): string {
  return mixin.prototype.mixinConfig?.id ?? mixin.prototype.mixinId ?? mixin.$className;
}

export function mixIn(host: AnyClass, id: string, mixin: AnyClass): void {
  const members = host.prototype;
  for (const level of levels(mixin)) {
    for (const name of Object.getOwnPropertyNames(level)) {
      // Levels come most derived first, so a mixin's own method is copied before the one it
      // redefines, which is then skipped.
      if (!ownToEach.has(name) && !(name in members)) {
        Object.defineProperty(
          members,
          name,
          Object.getOwnPropertyDescriptor(level, name) as PropertyDescriptor,
        );
      }
    }
  }
  Configurator.of(host).mixIn(mixin);
  // Hooks of the mixin's topmost class are added first, so those of derived mixins wrap around
  // them.
  for (const level of levels(mixin).reverse()) {
    if (Object.hasOwn(level, 'mixinConfig')) {
      addHooks(host, mixin, level.mixinConfig as MixinConfig);
    }
  }
  // The host gets its own map on top of the inherited one; writing to the latter would add the
  // mixin to the parent too.
  if (!Object.hasOwn(members, 'mixins')) {
    members.mixins = Object.create(members.mixins ?? null);
  }
  // What the mixin itself mixes in is reachable through the host too.
  for (const inner in mixin.prototype.mixins) {
    members.mixins[inner] ??= mixin.prototype.mixins[inner];
  }
  members.mixins[id] = memberSet(mixin);
  Configurator.of(host).touch();
  mixin.onClassMixedIn?.(host);
}

/** Member sets of a mixin class, its own first, without what every class has. */
function levels(mixin: AnyClass): Record<string, unknown>[] {
  const found: Record<string, unknown>[] = [];
  let members = mixin.prototype;
  while (members && members !== Base.prototype && members !== Object.prototype) {
    found.push(members);
    members = Object.getPrototypeOf(members);
  }
  return found;
}

function addHooks(host: AnyClass, mixin: AnyClass, { before, after, on, extended }: MixinConfig): void {
  for (const name in before) {
    wrap(host, name, (method) => {
      const hook = before[name] as string;
      return function (...args) {
        mixin.prototype[hook].apply(this, args);
        return method.apply(this, args);
      };
    });
  }
  for (const hooks of [after, on]) {
    for (const name in hooks) {
      wrap(host, name, (method) => {
        const hook = hooks[name] as string;
        return function (...args) {
          // The caller gets the method's result; what the hook returns is dropped. Hooks of
          // `after` and `on` are treated alike.
          const result = method.apply(this, args);
          mixin.prototype[hook].apply(this, args);
          return result;
        };
      });
    }
  }
  if (extended) {
    host.onExtended((subclass: AnyClass, body: ClassBody) => extended.call(mixin, host, subclass, body));
  }
}

function wrap(host: AnyClass, name: string, around: (method: Method) => Method): void {
  const members = host.prototype;
  // An inherited method is looked up at each call, so that a later change of the parent is seen.
  const method: Method = Object.hasOwn(members, name)
    ? members[name]
    : function (...args) {
        // If no parent has the method, the call yields undefined and the hooks still run.
        return Object.getPrototypeOf(members)[name]?.apply(this, args);
      };
  Object.defineProperty(members, name, { value: around(method), writable: true, configurable: true });
}
