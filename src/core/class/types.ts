/** A class of the framework or of an application, with whatever statics it has. */
export interface AnyClass {
  new (...args: any[]): any;
  prototype: any;
  [member: string]: any;
}

export type Method = (this: any, ...args: any[]) => any;

/** Class options by name: a default value, or `{$value, lazy, cached, merge}`. */
export type ConfigBlock = Record<string, any>;

/** Hooks around a host's methods that a mixin based on `Mixin` brings: host method name to mixin method name. */
export interface MixinConfig {
  id?: string;
  before?: Record<string, string>;
  after?: Record<string, string>;
  on?: Record<string, string>;
  /** Runs for every later subclass of a host. */
  extended?: (host: AnyClass, subclass: AnyClass, body: ClassBody) => void;
}

export type Mixins = readonly (string | AnyClass)[] | Record<string, string | AnyClass>;

/** What a class declares beside its methods. Every other key becomes a member that instances share. */
export interface ClassBody {
  extend?: string | AnyClass;
  override?: string | AnyClass;
  /** On an override: false skips it. */
  compatibility?: unknown;
  alias?: string | readonly string[];
  wtype?: string | readonly string[];
  alternateClassName?: string | readonly string[];
  config?: ConfigBlock;
  /** Options whose default is applied once for the class. */
  cachedConfig?: ConfigBlock;
  /** Values by platform rule, such as `"tablet && !rtl"`. */
  platformConfig?: Record<string, Record<string, any>>;
  statics?: Record<string, any>;
  inheritableStatics?: Record<string, any>;
  privates?: Record<string, any>;
  mixins?: Mixins;
  mixinId?: string;
  mixinConfig?: MixinConfig;
  singleton?: boolean;
  requires?: string | readonly string[];
  uses?: string | readonly string[];
  deprecated?: Record<string, { methods?: Record<string, any> }>;
  factoryConfig?: { type?: string; defaultType?: string };
  onClassExtended?: (subclass: AnyClass, body: ClassBody, hooks: ClassHooks) => void;
  onClassMixedIn?: (host: AnyClass) => void;
  [member: string]: any;
}

/** The steps of a class's creation that `onClassExtended` of an ancestor may wrap. */
export interface ClassHooks {
  /** Adds the members, then finishes the class. */
  onBeforeCreated: (subclass: AnyClass, body: ClassBody, hooks: ClassHooks) => void;
}

/**
 * What is known of a native class's declarations beside `ClassBody`: default values for the options that its
 * constructor takes, or what its family says in a static member `$declarations`, which is there for its type only.
 */
export type Declarations<C extends AnyClass> = C extends { readonly $declarations: infer Known }
  ? Partial<Known>
  : ConstructorParameters<C> extends [options?: infer Options]
    ? { [K in keyof Options]?: Options[K] | null }
    : unknown;
