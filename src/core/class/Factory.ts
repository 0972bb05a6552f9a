import { isPlainObject, raise } from '../lang';
import { utility } from '../registry';
import { ClassManager, raiseMissing } from './ClassManager';
import type { AnyClass } from './types';

/** The second argument is the type of configs without one, or the config that they add to. */
type Make = ((config: any, fallback?: string | object) => any) & { defaultType?: string };

/** Factory functions by kind: `Factory.layout({type: 'hbox'})`, `Factory.boxOverflow('menu')`. */
export const Factory: Record<string, Make> = utility('Dova.Factory', {});

/**
 * Gives a class family its factory: a static `create` on its root and a function of `Factory`. The kind is the one
 * given, else what stands before the last dot of the root's alias.
 */
export function declareFactory(
  root: AnyClass,
  { type, defaultType }: { type?: string; defaultType?: string },
) {
  const kind = type ?? root.$aliases?.[0]?.replace(/\.[^.]*$/, '');
  if (!kind) {
    return raise(`${root.$className}: a factory needs a type or an alias`);
  }
  const name = kind.replace(/[.-](\w)/g, (_match: string, letter: string) => letter.toUpperCase());
  const make: Make = (config, fallback) => {
    if (config?.isInstance) {
      return config;
    }
    const own = typeof config === 'string' ? { type: config } : (config ?? {});
    const given = typeof fallback === 'object' ? { ...fallback, ...own } : own;
    if (given.wclass) {
      const cls = ClassManager.get(given.wclass) ?? raise(`No class "${given.wclass}"`);
      return new cls(given);
    }
    const key = given.type ?? (typeof fallback === 'string' ? fallback : make.defaultType);
    const cls = key ? ClassManager.getByAlias(`${kind}.${key}`) : root;
    return cls ? new cls(given) : raiseMissing(`${kind}.${key}`);
  };
  make.defaultType = defaultType;
  Factory[name] = make;
  const create = function (this: AnyClass, config: any, fallback?: string | object) {
    return this === root ? make(config, fallback) : new this(config);
  };
  Object.defineProperty(root, 'create', { value: create, writable: true, configurable: true });
}

declare module '../namespace' {
  interface DovaRoot {
    Factory: typeof Factory;
    /** An instance of the default class from a config; an instance is returned as it is. */
    factory: (config: any, defaultClass: string | AnyClass) => any;
  }
}

/** An instance of the default class from a config; an instance is returned as it is. */
export function factory(config: any, defaultClass: string | AnyClass): any {
  if (config?.isInstance) {
    return config;
  }
  const named = isPlainObject(config) ? ClassManager.getByConfig(config as object) : undefined;
  const cls = named ?? (typeof defaultClass === 'string' ? ClassManager.get(defaultClass) : defaultClass);
  return new cls(config);
}
