import { registerName } from '../registry';
import type { Method } from './types';

/** The member names that belong to an option: for `value` they are `getValue`, `setValue` and so on. */
export interface ConfigNames {
  internal: string;
  get: string;
  set: string;
  apply: string;
  update: string;
}

/** An instance as the generated accessors see it. */
export interface Configured {
  [member: string]: any;
  /** Values not applied yet, by option name: lazy ones, and all of them while the instance is configured. */
  $pending?: Record<string, unknown>;
  $configPrefixed?: boolean;
}

/** What all options of one name share, whatever the class: their member names and accessors. */
export class Config {
  static readonly map: Record<string, Config> = Object.create(null);

  static get(name: string): Config {
    return (Config.map[name] ??= new Config(name));
  }

  readonly names: ConfigNames;
  readonly getter: Method;
  readonly setter: Method;
  /** Setters of components that wait for a stage of rendering. */
  renderSetter?: Record<string, Method>;

  private constructor(readonly name: string) {
    const capitalized = name.charAt(0).toUpperCase() + name.slice(1);
    const names = {
      internal: `_${name}`,
      get: `get${capitalized}`,
      set: `set${capitalized}`,
      apply: `apply${capitalized}`,
      update: `update${capitalized}`,
    };
    this.names = names;

    this.getter = function (this: Configured) {
      if (this.$pending !== undefined && this.$pending[name] !== undefined) {
        applyPending(this, name, names);
      }
      return this[this.$configPrefixed === false ? name : names.internal];
    };

    this.setter = function (this: Configured, value: unknown) {
      // A value set by a hook wins over the one still waiting.
      if (this.$pending !== undefined && this.$pending[name] !== undefined) {
        this.$pending[name] = undefined;
      }
      const member = this.$configPrefixed === false ? name : names.internal;
      const old = this[member];
      if (this[names.apply]) {
        value = this[names.apply](value, old);
        if (value === undefined) {
          return this;
        }
      }
      if (value !== old) {
        this[member] = value;
        this[names.update]?.(value, old);
      }
      return this;
    };
  }

  getSetter(): Method {
    return this.setter;
  }
}

/** Applies a waiting value. The mark goes first, since hooks may ask for each other's options. */
export function applyPending(instance: Configured, name: string, names: ConfigNames): void {
  const pending = instance.$pending as Record<string, unknown>;
  const value = pending[name];
  pending[name] = undefined;
  if (value === null) {
    instance[instance.$configPrefixed === false ? name : names.internal] = null;
  } else {
    instance[names.set](value);
  }
}

registerName('Dova.Config', Config);
