import { clone, isPlainObject, merge } from '../lang';
import { applyPending, Config, type Configured } from './Config';
import type { AnyClass, ConfigBlock } from './types';

type MergeValues = (
  this: Config,
  value: unknown,
  inherited: unknown,
  target: AnyClass,
  mixin?: AnyClass,
) => unknown;

interface Traits {
  lazy?: boolean;
  cached?: boolean;
  merge?: MergeValues;
}

/** How one option of one class is initialised. */
interface Step extends Traits {
  config: Config;
  name: string;
  member: string;
  initial: unknown;
  /** Whether hooks, or a setter of the class's own, must see the value. Others are just stored. */
  hooked: boolean;
}

/** The work that initialising an instance of a class takes, found out once for the class. */
interface Plan {
  age: number;
  steps: Record<string, Step>;
  /** Options with hooks, in the order of their declaration. */
  hooked: Step[];
  /** Those of them with a default to apply. */
  defaults: Step[];
  /** Options without hooks whose default is an object, which no two instances may share. */
  copied: Step[];
  /** Options whose default has still to be applied for the class. */
  uncached: Step[];
  hasLazy: boolean;
}

const traitNames = new Set(['lazy', 'cached', 'merge', '$value']);

/** Changes when a class that has instances is changed: plans made before are out of date. */
let age = 0;

/** Waiting values: an object without inherited names that engines still treat as a record. */
const Pending = function () {} as unknown as { new (): Record<string, unknown>; prototype: object };
Pending.prototype = Object.create(null);

function isDescriptor(value: unknown): value is Traits & { $value?: unknown } {
  if (!isPlainObject(value)) {
    return false;
  }
  if ('$value' in value) {
    return true;
  }
  const keys = Object.keys(value);
  return keys.length > 0 && keys.every((key) => traitNames.has(key));
}

/** The options of one class: its own, those of its ancestors and of its mixins. */
export class Configurator {
  static of(cls: AnyClass): Configurator {
    if (!Object.hasOwn(cls, '$configurator')) {
      const parent = Object.getPrototypeOf(cls) as AnyClass;
      Object.defineProperty(cls, '$configurator', {
        value: new Configurator(cls, parent.prototype ? Configurator.of(parent) : undefined),
      });
    }
    return cls.$configurator as Configurator;
  }

  /** Name to descriptor; inherited entries show through. */
  readonly configs: Record<string, Config>;
  readonly defaults: Record<string, unknown>;
  private readonly traits: Record<string, Traits>;
  private readonly own: string[] = [];
  private plan?: Plan;
  /** Whether this class or one below it has a plan. */
  private planned = false;

  private constructor(
    readonly cls: AnyClass,
    readonly parent?: Configurator,
  ) {
    this.configs = Object.create(parent?.configs ?? null);
    this.defaults = Object.create(parent?.defaults ?? null);
    this.traits = Object.create(parent?.traits ?? null);
  }

  /** Declares options, or new defaults for inherited ones. Those of a mixin give way to the host's own. */
  add(values: ConfigBlock, mixin?: AnyClass, cached?: boolean): void {
    for (const name in values) {
      let value = values[name];
      let traits: Traits | undefined;
      if (isDescriptor(value)) {
        const { $value = null, ...rest } = value;
        traits = rest;
        value = $value;
      }
      if (cached) {
        traits = { ...traits, cached };
      }
      if (traits) {
        this.traits[name] = { ...this.traits[name], ...traits };
      }
      if (name in this.configs) {
        value = this.combine(name, value, this.defaults[name], mixin);
      } else {
        this.declare(name);
      }
      this.defaults[name] = value;
    }
    this.touch();
  }

  /** To be called when members of the class change: hooks may have come. */
  touch(): void {
    if (this.planned) {
      age++;
    }
  }

  /** Takes over what a mixin declares. */
  mixIn(mixin: AnyClass): void {
    const theirs = Configurator.of(mixin);
    const members = this.cls.prototype;
    for (const name of theirs.names()) {
      const known = name in this.configs;
      // A plain member of the host that bears the option's name is its default.
      const hostsDefault = !known && name in members ? members[name] : undefined;
      if (Object.hasOwn(members, name) && hostsDefault !== undefined) {
        delete members[name];
      }
      this.add({ [name]: { $value: theirs.defaults[name], ...theirs.traits[name] } }, mixin);
      if (hostsDefault !== undefined) {
        this.add({ [name]: hostsDefault });
      }
    }
  }

  /** Merges option values as their declarations ask: `source` over `target`, which is returned. */
  merge(_instance: object | null, target: ConfigBlock, source: ConfigBlock): ConfigBlock {
    for (const name in source) {
      const mergeValues = this.traits[name]?.merge;
      target[name] =
        mergeValues && name in target
          ? mergeValues.call(this.configs[name] as Config, source[name], target[name], this.cls)
          : source[name];
    }
    return target;
  }

  /** Names of all options, those of ancestors first. */
  names(): string[] {
    const inherited = this.parent?.names() ?? [];
    return inherited.length ? [...new Set([...inherited, ...this.own])] : this.own;
  }

  configure(instance: Configured, given: ConfigBlock | undefined): void {
    const plan = this.plan?.age === age ? this.plan : this.makePlan();
    const { steps } = plan;
    let pending: Record<string, unknown> | undefined;
    let others: string[] | undefined;
    instance.isConfiguring = true;
    if (plan.uncached.length) {
      this.cacheDefaults(instance, plan);
    }
    for (const name in given) {
      let value = given[name];
      if (value === undefined) {
        continue;
      }
      const step = steps[name];
      if (step === undefined) {
        (others ??= []).push(name);
        continue;
      }
      if (step.merge) {
        value = step.merge.call(step.config, value, step.initial, this.cls);
      }
      if (step.hooked) {
        (pending ??= new Pending())[name] = value;
      } else {
        instance[step.member] = value;
      }
    }
    for (const step of plan.copied) {
      if (!Object.hasOwn(instance, step.member)) {
        instance[step.member] = clone(step.initial);
      }
    }
    for (const step of plan.defaults) {
      pending ??= new Pending();
      if (pending[step.name] === undefined) {
        pending[step.name] = clone(step.initial);
      }
    }
    if (pending !== undefined) {
      instance.$pending = pending;
      for (const step of plan.hooked) {
        if (pending[step.name] !== undefined && (!step.lazy || pending[step.name] === null)) {
          applyPending(instance, step.name, step.config.names);
        }
      }
      if (!plan.hasLazy) {
        instance.$pending = undefined;
      }
    }
    if (others !== undefined) {
      this.setMembers(instance, others, given as ConfigBlock);
    }
    instance.isConfiguring = false;
  }

  private setMembers(instance: Configured, names: string[], given: ConfigBlock): void {
    const strict = instance.$configStrict !== false;
    for (const name of names) {
      if (strict && typeof instance[name] === 'function') {
        console.warn(`${this.cls.$className}: "${name}" is a method and can't be configured`);
      } else {
        instance[name] = given[name];
      }
    }
  }

  private declare(name: string): void {
    const config = Config.get(name);
    const members = this.cls.prototype;
    this.configs[name] = config;
    this.own.push(name);
    for (const [member, accessor] of [
      [config.names.get, config.getter],
      [config.names.set, config.setter],
    ] as const) {
      if (!Object.hasOwn(members, member)) {
        Object.defineProperty(members, member, { value: accessor, writable: true, configurable: true });
      }
    }
  }

  private combine(name: string, value: unknown, inherited: unknown, mixin?: AnyClass): unknown {
    const mergeValues = this.traits[name]?.merge;
    if (mergeValues) {
      return mergeValues.call(this.configs[name] as Config, value, inherited, this.cls, mixin);
    }
    if (mixin) {
      return inherited;
    }
    return isPlainObject(value) && isPlainObject(inherited) ? merge({}, inherited, value) : value;
  }

  private makePlan(): Plan {
    const members = this.cls.prototype as Configured;
    const plan: Plan = {
      age,
      steps: Object.create(null),
      hooked: [],
      defaults: [],
      copied: [],
      uncached: [],
      hasLazy: false,
    };
    const plain = members.$configPrefixed === false;
    const before = this.plan;
    for (const name of this.names()) {
      const config = this.configs[name] as Config;
      const { names } = config;
      const initial = this.defaults[name];
      const hooked = !!(
        members[names.apply] ||
        members[names.update] ||
        members[names.set] !== config.setter
      );
      const step: Step = {
        ...this.traits[name],
        config,
        name,
        member: plain ? name : names.internal,
        initial,
        hooked,
      };
      plan.steps[name] = step;
      if (hooked) {
        plan.hooked.push(step);
        plan.hasLazy ||= !!step.lazy;
      }
      const former = before?.steps[name];
      if (step.cached && hooked && initial != null) {
        if (former?.initial !== initial || !Object.hasOwn(members, step.member)) {
          plan.uncached.push(step);
        }
      } else {
        const copied = !hooked && !step.cached && (Array.isArray(initial) || isPlainObject(initial));
        if (copied) {
          plan.copied.push(step);
        } else if (hooked && initial != null) {
          plan.defaults.push(step);
        }
        // Instances read simple defaults from here; values that hooks must see first are none yet.
        const shared = copied || (hooked && initial != null) ? undefined : initial;
        if (
          members[step.member] !== shared &&
          !(shared == null && typeof members[step.member] === 'function')
        ) {
          members[step.member] = shared;
        }
      }
    }
    this.plan = plan;
    for (let each: Configurator | undefined = this; each && !each.planned; each = each.parent) {
      each.planned = true;
    }
    return plan;
  }

  /** Applies defaults for the class, with the help of its first instance, and keeps the results as shared values. */
  private cacheDefaults(instance: Configured, plan: Plan): void {
    const members = this.cls.prototype as Configured;
    const steps = plan.uncached;
    plan.uncached = [];
    for (const step of steps) {
      members[step.member] = undefined;
    }
    for (const step of steps) {
      instance[step.config.names.set](clone(step.initial));
      members[step.member] = instance[step.member];
      delete instance[step.member];
    }
    instance.onDefaultsCached?.();
  }
}
