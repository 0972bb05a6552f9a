import { isDevelopment } from '../development';
import { emptyFn } from '../lang';
import { registerName } from '../registry';
import { asap } from '../timers';
import { Config } from './Config';
import { Configurator } from './Configurator';
import { checkFields } from './fieldCheck';
import { callParent, callSuper, statics } from './parentCalls';
import type { AnyClass, ConfigBlock, Method } from './types';

/** What an instance of a class with a plain body is being made with. */
let full: { args: unknown[]; cls: unknown } | null = null;

/** Keeps all arguments for `construct`: typed constructors on the way to Base hand on only those that they know. */
export function keepArguments(cls: unknown, args: unknown[]): void {
  full = args.length > 1 ? { args, cls } : null;
}

/** All arguments, unless a constructor on the way has put others in their place. */
function takeArguments(cls: unknown, args: unknown[]): unknown[] {
  if (!full || full.cls !== cls) {
    return args;
  }
  const { args: all } = full;
  full = null;
  return args.length && args.every((each, index) => each === all[index]) ? all : args;
}

/** Root of every class: options with hooks, statics, and an end. */
export class Base {
  declare static $className: string;
  /** The members of the parent class, its `constructor` callable with an instance as receiver. */
  // biome-ignore lint/plugin/declared-any: members of any class
  declare static readonly superclass: any;

  declare readonly self: AnyClass;
  declare readonly $className: string;
  declare readonly isInstance: true;
  /** Member sets of the mixins, by mixin id. */
  declare readonly mixins: Record<string, any>;

  declare destroyed: boolean;
  declare destroying: boolean;
  /** True while `initConfig` runs, so that hooks can tell first values from later changes. */
  declare isConfiguring: boolean;
  /** The object given at construction. */
  declare initialConfig: ConfigBlock;
  /** Own entries are what this instance was given; an entry it lacks reads the default of its class. */
  declare config: ConfigBlock;

  declare $configPrefixed: boolean;
  declare $configStrict: boolean;
  /** Whether references are let go when the instance is destroyed, at once or ("async") after the running code. */
  declare clearPropertiesOnDestroy: boolean | 'async';
  /** Whether a destroyed instance also loses its methods, so that any later use shows. */
  declare clearPrototypeOnDestroy: boolean;

  declare callParent: (args?: ArrayLike<unknown>) => any;
  declare callSuper: (args?: ArrayLike<unknown>) => any;
  declare statics: () => AnyClass;

  /** The only native constructor. Subclasses override `construct`. */
  constructor(...args: any[]) {
    const other = this.construct(...(full ? takeArguments(new.target, args) : args)) as unknown;
    if (other !== undefined && typeof other === 'object' && other !== null) {
      // biome-ignore lint/correctness/noConstructorReturn: plain class bodies may answer another instance
      return other as this;
    }
    if (isDevelopment) {
      checkFields(this, args[0]);
    }
  }

  construct(config?: any, ..._more: any[]): void {
    this.initConfig(config);
  }

  /** Applies the defaults of the class and what is given. A later call only adds to that. */
  initConfig(config?: ConfigBlock): this {
    if (this.isConfiguring === undefined) {
      this.initialConfig = config as ConfigBlock;
      Configurator.of(this.self).configure(this, config);
    } else if (config && config !== this.initialConfig) {
      this.initialConfig = config;
      this.setConfig(config, null, { strict: false });
    }
    return this;
  }

  /** The value of an option, or of all of them. With `peek`, one that still waits is returned without applying it. */
  getConfig(name?: string, peek?: boolean): any {
    if (name === undefined) {
      return this.getCurrentConfig();
    }
    const waiting = peek ? (this as any).$pending?.[name] : undefined;
    return waiting === undefined ? (this as any)[Config.get(name).names.get]() : waiting;
  }

  getCurrentConfig(): ConfigBlock {
    const values: ConfigBlock = {};
    for (const name of Configurator.of(this.self).names()) {
      values[name] = this.getConfig(name);
    }
    return values;
  }

  setConfig(name: string, value: unknown): this;
  setConfig(
    values: ConfigBlock | null | undefined,
    unused?: null,
    options?: { defaults?: boolean; strict?: boolean },
  ): this;
  setConfig(
    name: string | ConfigBlock | null | undefined,
    value?: unknown,
    options: { defaults?: boolean; strict?: boolean } = {},
  ): this {
    const values = typeof name === 'string' ? { [name]: value } : name;
    const configurator = Configurator.of(this.self);
    const { configs } = configurator;
    const instance = this as any;
    for (const key in values) {
      if (options.defaults && this.initialConfig && key in this.initialConfig) {
        const waiting = instance.$pending?.[key];
        if (waiting) {
          // Defaults such as bindings are added to what the instance was given.
          const own = { [key]: waiting };
          Object.assign(instance.$pending, configurator.merge(this, { [key]: values[key] }, own));
        }
        continue;
      }
      const setter = instance[Config.get(key).names.set];
      if (typeof setter === 'function') {
        setter.call(this, values[key]);
      } else if (!(key in configs) && (options.strict ?? this.$configStrict) === false) {
        instance[key] = values[key];
      }
    }
    return this;
  }

  destroy(): void {
    if (this.destroyed) {
      return;
    }
    this.destroyed = true;
    this.destroy = emptyFn;
    if (this.clearPropertiesOnDestroy === 'async') {
      clearLater(this);
    } else if (this.clearPropertiesOnDestroy) {
      clearProperties(this);
    }
  }

  static getConfigurator(): Configurator {
    return Configurator.of(this as AnyClass);
  }
}

const kept = new Set([
  'destroyed',
  'destroying',
  'destroy',
  'id',
  'itemId',
  'initialConfig',
  'isConfiguring',
]);

/**
 * Lets go of what the instance refers to. Simple values stay, and the names read as null. It can still be asked whether
 * somebody listens, and take options: who learns late that it has gone isn't stopped by that.
 */
function clearProperties(instance: any): void {
  delete instance.hasListeners;
  delete instance.$pending;
  for (const name of Object.keys(instance)) {
    const value = instance[name];
    // Elements that have gone along hold nothing, and answer who still asks for a size or a place.
    const isGone = value?.isElement && value.destroyed;
    if (value !== null && typeof value === 'object' && !isGone && !kept.has(name)) {
      instance[name] = null;
    }
  }
  if (instance.clearPrototypeOnDestroy) {
    Object.setPrototypeOf(instance, destroyedMembers);
  }
}

const destroyedMembers = { destroyed: true, destroy: emptyFn };

let cleared: object[] = [];

function clearLater(instance: object): void {
  if (cleared.push(instance) === 1) {
    asap(() => {
      const instances = cleared;
      cleared = [];
      for (const each of instances) {
        clearProperties(each);
      }
    });
  }
}

/** What `config` of an instance reads, made when somebody asks. */
function readConfig(this: Base): ConfigBlock {
  const { defaults, configs } = Configurator.of(this.self);
  const values: ConfigBlock = Object.create(defaults);
  const given = this.initialConfig;
  for (const name in given) {
    if (name in configs && given[name] !== undefined) {
      values[name] = given[name];
    }
  }
  writeConfig.call(this, values);
  return values;
}

function writeConfig(this: object, value: unknown): void {
  Object.defineProperty(this, 'config', { value, writable: true, configurable: true, enumerable: true });
}

const shared: Record<string, PropertyDescriptor> = {
  self: { value: Base },
  $className: { value: 'Dova.Base' },
  isInstance: { value: true },
  mixins: { value: Object.create(null) },
  $configPrefixed: { value: true },
  $configStrict: { value: true },
  clearPropertiesOnDestroy: { value: false },
  clearPrototypeOnDestroy: { value: false },
  destroyed: { value: false },
  destroying: { value: false },
  callParent: { value: callParent as Method },
  callSuper: { value: callSuper as Method },
  statics: { value: statics as Method },
};
for (const name in shared) {
  Object.defineProperty(Base.prototype, name, { writable: true, configurable: true, ...shared[name] });
}
Object.defineProperty(Base.prototype, 'config', { get: readConfig, set: writeConfig, configurable: true });
Object.defineProperty(Base, '$className', { value: 'Dova.Base', configurable: true });
Object.defineProperty(Base, 'callParent', { value: callParent });
registerName('Dova.Base', Base);
