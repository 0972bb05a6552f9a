import type { Base } from './Base';
import { Configurator } from './Configurator';
import { linkToParent } from './parentCalls';
import type { AnyClass, Method } from './types';

/**
 * The member set of a class as applications call it: `Parent.superclass.method.call(this)`. Its `constructor` runs
 * that level's `construct`, which a native class's own constructor could not do for an existing instance.
 */
export function memberSet(cls: AnyClass): Record<string, unknown> {
  if (!Object.hasOwn(cls, '$members')) {
    const construct = function (this: Base, ...args: unknown[]) {
      return cls.prototype.construct.apply(this, args);
    };
    const value = Object.create(cls.prototype, { constructor: { value: construct } });
    Object.defineProperty(cls, '$members', { value });
  }
  return cls.$members;
}

/** In a plain body the initialiser is called `constructor`; on instances it is `construct`. */
export const memberName = (name: string) => (name === 'constructor' ? 'construct' : name);

/** Adds members of a plain body to a class. A member named like an option of the class is its new default. */
export function addMembers(cls: AnyClass, body: Record<string, unknown>): void {
  const configurator = Configurator.of(cls);
  for (const name of Object.keys(body)) {
    const value = body[name];
    if (name in configurator.configs) {
      configurator.add({ [name]: { $value: value } });
    } else {
      setMember(cls, memberName(name), value);
    }
  }
}

function setMember(cls: AnyClass, name: string, value: unknown, replaced?: unknown): void {
  Object.defineProperty(cls.prototype, name, {
    value: linkToParent(value, name, cls.prototype, cls, replaced),
    writable: true,
    configurable: true,
    enumerable: true,
  });
}

/** Adds statics; functions among them may call their parent class's. */
export function addStatics(cls: AnyClass, statics: Record<string, unknown>): void {
  for (const name of Object.keys(statics)) {
    Object.defineProperty(cls, name, {
      value: linkToParent(statics[name], name, cls, cls),
      writable: true,
      configurable: true,
      enumerable: true,
    });
  }
}

/** Copies named members of another class as they are: they stay that class's methods. */
export function borrow(cls: AnyClass, other: AnyClass, names: string | readonly string[]): void {
  for (const name of typeof names === 'string' ? [names] : names) {
    Object.defineProperty(cls.prototype, name, {
      value: other.prototype[name],
      writable: true,
      configurable: true,
      enumerable: true,
    });
  }
}

/** Makes members that forward to others by name, so that a redefined target is reached too. */
export function createAlias(cls: AnyClass, alias: string | Record<string, string>, target?: string): void {
  const aliases = typeof alias === 'string' ? { [alias]: target as string } : alias;
  for (const name of Object.keys(aliases)) {
    const forward: Method = function (...args) {
      return this[aliases[name] as string](...args);
    };
    Object.defineProperty(cls.prototype, name, { value: forward, writable: true, configurable: true });
  }
}
