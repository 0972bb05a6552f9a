/*
 * Patches classes, single instances and plain namespaces in place. Named overrides arrive through
 * `defineOverride`, which may wait for the target, and direct ones through `applyOverride`; both
 * sort the body into options and members, and `patch` then links each member to the one it
 * replaces. For a class, a value named like an option becomes a new default, while on an existing
 * instance it is set at once.
 */
import { isObject } from '../lang';
import { whenRegistered } from '../registry';
import { isCompatible } from '../versions';
import type { Base } from './Base';
import { Configurator } from './Configurator';
import { addStatics, memberName } from './members';
import { applyMixins } from './mixins';
import { callParent, callSuper, linkToParent } from './parentCalls';
import type { AnyClass, ClassBody, Method } from './types';

type Members = Record<string, unknown>;

/** What named overrides put into a target, so that one applied twice doesn't wrap itself. */
const applied = new WeakMap<object, Map<string, { by: string; member: unknown; replaced: unknown }>>();

const isClass = (target: unknown): target is AnyClass => typeof target === 'function';

/** Defines an override: applied at once, or when its target appears. */
export function defineOverride(name: string | null, body: ClassBody, created?: Method): void {
  // A falsy `compatibility` drops the whole override, `created` included. `requires` and `uses`
  // are taken out so that they don't end up as members of the target.
  const { override: target, compatibility = true, requires, uses, ...rest } = body;
  if (!compatibility) {
    return;
  }
  const patch = (entry: AnyClass | object) => {
    applyOverride(entry, rest, name);
    created?.call(entry, entry);
  };
  if (typeof target === 'string') {
    whenRegistered(target, patch);
  } else if (target) {
    patch(target);
  }
}

/** Patches a class, one instance, or a utility namespace. */
export function applyOverride(target: AnyClass | object, body: ClassBody, by: string | null = null): void {
  const { config, cachedConfig, statics, inheritableStatics, privates, mixins, deprecated, ...members } =
    body;
  if (isClass(target)) {
    patchMembers(target.prototype, target, { ...members, ...privates }, by);
    addStatics(target, { ...statics, ...inheritableStatics });
    if (mixins) {
      applyMixins(target, mixins);
    }
    if (config) {
      Configurator.of(target).add(config);
    }
    if (cachedConfig) {
      Configurator.of(target).add(cachedConfig, undefined, true);
    }
    if (deprecated) {
      addDeprecated(target, deprecated);
    }
    Configurator.of(target).touch();
  } else {
    // An instance or namespace takes only members, `privates` and `config`; the other blocks of
    // the body have no effect here.
    patchObject(target, { ...members, ...privates }, by);
    for (const name in config) {
      (target as Base).setConfig?.(name, config[name]);
    }
  }
}

function patchMembers(home: Members, cls: AnyClass, members: Members, by: string | null): void {
  const configurator = Configurator.of(cls);
  for (const key of Object.keys(members)) {
    if (key in configurator.configs) {
      // Overriding `title: 'Orders'` where `title` is an option adds `{title: {$value: 'Orders'}}`
      // instead of hiding the option behind a plain member.
      configurator.add({ [key]: { $value: members[key] } });
    } else {
      patch(home, memberName(key), members[key], cls, by);
    }
  }
}

function patchObject(target: object, members: Members, by: string | null): void {
  const owner = ((target as Base).self ?? target.constructor) as AnyClass;
  // A namespace has no options, so all its members are patched directly.
  const configs = (target as Base).isInstance ? Configurator.of(owner).configs : {};
  for (const key of Object.keys(members)) {
    if (key in configs) {
      (target as Base).setConfig(key, members[key]);
    } else {
      patch(target as Members, key, members[key], owner, by);
    }
  }
  // Namespaces don't inherit these two, yet replacing functions need them to reach the replaced
  // ones.
  if (!('callParent' in target)) {
    Object.defineProperties(target, { callParent: { value: callParent }, callSuper: { value: callSuper } });
  }
}

function patch(home: Members, name: string, value: unknown, owner: AnyClass, by: string | null): void {
  let replaced = Object.hasOwn(home, name) ? home[name] : undefined;
  if (by !== null) {
    let patches = applied.get(home);
    if (!patches) {
      patches = new Map();
      applied.set(home, patches);
    }
    const former = patches.get(name);
    // If this override's member is still in place, the new one is linked to what lay beneath. Say
    // `A` replaced `f0` by `f1`: applying `A` again links to `f0`, not `f1`. If another override
    // has replaced `f1` since, that one's member is kept as the replaced one.
    if (former?.by === by && former.member === replaced) {
      replaced = former.replaced;
    }
    const member = linkToParent(value, name, home, owner, replaced);
    // The linked member is recorded, not the given value, as it is what a later call finds in
    // `home`.
    patches.set(name, { by, member, replaced });
    value = member;
  } else {
    value = linkToParent(value, name, home, owner, replaced);
  }
  Object.defineProperty(home, name, { value, writable: true, configurable: true, enumerable: true });
}

/** Adds the members of older versions that the application asks to be compatible with. */
export function addDeprecated(cls: AnyClass, deprecated: NonNullable<ClassBody['deprecated']>): void {
  for (const level of Object.keys(deprecated)) {
    const methods = deprecated[level]?.methods;
    if (methods && isCompatible('core', level)) {
      const members: Members = {};
      for (const name of Object.keys(methods)) {
        const method = methods[name];
        // A method may be given as it is or as an object that holds it in `fn`.
        members[name] = isObject(method) && 'fn' in method ? method.fn : method;
      }
      patchMembers(cls.prototype, cls, members, null);
    }
  }
}
