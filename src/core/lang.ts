import { Dova, extendRoot } from './namespace';
import { type Callback, defer } from './timers';

type Members = Record<string, any>;

/** Marked so that callers can skip a hook that still holds its default. */
export const emptyFn: Callback = Object.assign(() => {}, { $emptyFn: true, $nullFn: true });
export const identityFn: Callback = Object.assign((value: any) => value, { $nullFn: true });
/** The default of internal hooks that a subclass may fill. */
export const privateFn: Callback = Object.assign(() => {}, { $nullFn: true });
export const returnTrue = () => true;
export const returnFalse = () => false;

/** Ids that can stand in a selector as they are. */
export const validIdRe = /^[a-z_][a-z0-9\-_]*$/i;

// ---- Tests of values

const tagOf = (value: unknown) => Object.prototype.toString.call(value);

export const isArray = Array.isArray as (value: unknown) => value is any[];
export const isString = (value: unknown): value is string => typeof value === 'string';
export const isNumber = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value);
export const isBoolean = (value: unknown): value is boolean => typeof value === 'boolean';
export const isFunction = (value: unknown): value is Callback => typeof value === 'function';
export const isDate = (value: unknown): value is Date => tagOf(value) === '[object Date]';
export const isDefined = (value: unknown) => value !== undefined;
export const isPrimitive = (value: unknown) =>
  isString(value) || typeof value === 'number' || isBoolean(value);
export const isElement = (value: any): value is Element => value?.nodeType === 1;
/** Numbers, and texts that denote one. */
export const isNumeric = (value: any) =>
  (typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')) &&
  Number.isFinite(+value);

/** True for records and for instances of classes; false for lists, functions, dates and null. */
export const isObject = (value: unknown): value is Members =>
  typeof value === 'object' && value !== null && tagOf(value) === '[object Object]';

/** True for literal objects and for objects chained to one, not for instances of classes. */
export function isPlainObject(value: unknown): value is Members {
  if (typeof value !== 'object' || value === null) {
    return false;
  }
  const parent = Object.getPrototypeOf(value);
  return (
    parent === null ||
    parent === Object.prototype ||
    (!Object.hasOwn(parent, 'constructor') && isPlainObject(parent))
  );
}

/** Arrays, argument lists, node lists. */
export function isIterable(value: any): value is ArrayLike<any> {
  return (
    typeof value === 'object' &&
    value !== null &&
    typeof value.length === 'number' &&
    (isArray(value) || /Arguments|NodeList|HTML\w*Collection|StyleSheetList|FileList/.test(tagOf(value)))
  );
}

export const isEmpty = (value: any, allowEmptyString?: boolean): boolean =>
  value == null || (value === '' && !allowEmptyString) || (isArray(value) && value.length === 0);

/** The name of a value's type: "object" for plain objects only, "instance" for those of classes. */
export function typeOf(value: unknown): string {
  if (value === null) {
    return 'null';
  }
  if (typeof value !== 'object') {
    return typeof value;
  }
  if (isElement(value)) {
    return 'element';
  }
  const tag = tagOf(value).slice(8, -1).toLowerCase();
  return tag === 'object' && !isPlainObject(value) ? 'instance' : tag;
}

// ---- Copying

/** Copies `defaults`, then every enumerable member of `source`, inherited ones too, onto the target. */
export function apply<T extends object, S extends object>(
  target: T,
  source?: S | null,
  defaults?: object,
): T & S {
  if (defaults) {
    apply(target, defaults);
  }
  for (const name in source) {
    if (name !== '__proto__') {
      (target as Members)[name] = source[name];
    }
  }
  return target as T & S;
}

/** Copies the members that the target lacks; one that is null or inherited counts as held. */
export function applyIf<T extends object>(target: T, source?: object | null): T & Members {
  for (const name in source) {
    if ((target as Members)[name] === undefined && name !== '__proto__') {
      (target as Members)[name] = (source as Members)[name];
    }
  }
  return target as T & Members;
}

/** The plain object that a member holds, copied first when it is shared through the prototype. */
const ownObject = (holder: Members, name: string): Members =>
  Object.hasOwn(holder, name) ? holder[name] : clone(holder[name]);

/** Merges plain objects deeply into the target. Other values replace; the sources are left as they are. */
export function merge<T extends object>(target: T, ...sources: any[]): T & Members {
  const into = target as Members;
  for (const source of sources) {
    for (const name in source) {
      const value = source[name];
      if (name === '__proto__') {
        continue;
      }
      if (isPlainObject(value)) {
        into[name] = isPlainObject(into[name]) ? merge(ownObject(into, name), value) : clone(value);
      } else {
        into[name] = value;
      }
    }
  }
  return target as T & Members;
}

/** `merge` for which the values that the target has win. */
export function mergeIf<T extends object>(target: T, ...sources: any[]): T & Members {
  const into = target as Members;
  for (const source of sources) {
    for (const name in source) {
      const value = source[name];
      if (name === '__proto__') {
        continue;
      }
      if (into[name] === undefined) {
        into[name] = isPlainObject(value) ? clone(value) : value;
      } else if (isPlainObject(value) && isPlainObject(into[name])) {
        into[name] = mergeIf(ownObject(into, name), value);
      }
    }
  }
  return target as T & Members;
}

/** Copies named members that the source has itself, or with the flag also those it inherits. */
export function copy<T extends object>(
  target: T,
  source: any,
  names: string | readonly string[],
  inherited?: boolean,
): T {
  const held = Object(source);
  for (const name of typeof names === 'string' ? names.split(/[,;\s]+/) : names) {
    if (name !== '__proto__' && (inherited ? name in held : Object.hasOwn(held, name))) {
      (target as Members)[name] = held[name];
    }
  }
  return target;
}

/** A date of its own for whoever may change it in place; anything else as it is, dates of other classes too. */
export const ownDate = (value: any): any => (value?.constructor === Date ? new Date(value) : value);

/** A deep copy of plain objects, arrays and dates. Elements and instances of classes are taken over. */
export function clone<T>(value: T): T {
  if (typeof value !== 'object' || value === null) {
    return value;
  }
  if (isArray(value)) {
    return value.map(clone) as T;
  }
  if (isDate(value)) {
    return new Date(value.getTime()) as T;
  }
  if (!isPlainObject(value)) {
    return value;
  }
  const copied: Members = {};
  for (const name in value) {
    if (name !== '__proto__') {
      copied[name] = clone((value as Members)[name]);
    }
  }
  return copied as T;
}

/** A list as it is, another value as the only item of one; nothing is an empty list. */
export const toList = (value: any): any[] => (isArray(value) ? value : value == null ? [] : [value]);

export const valueFrom = <T>(value: T, otherwise: T, allowEmptyString?: boolean): T =>
  isEmpty(value, allowEmptyString) ? otherwise : value;

export function toArray<T = any>(iterable: ArrayLike<T>, start?: number, end?: number): T[] {
  return Array.prototype.slice.call(iterable, start, end);
}

/** The value converted to the type that the model value has. */
export function coerce(value: any, model: any): any {
  const wanted = typeOf(model);
  if (typeOf(value) === wanted) {
    return value;
  }
  switch (wanted) {
    case 'string':
      return String(value);
    case 'number':
      return Number(value);
    case 'boolean':
      return isString(value) ? !!value && value !== 'false' && value !== '0' : !!value;
    case 'null':
      return value && value !== 'null' ? value : null;
    case 'undefined':
      return value && value !== 'undefined' ? value : undefined;
    case 'date':
      return new Date(isNumeric(value) ? +value : value);
    default:
      return value;
  }
}

// ---- Calls

/**
 * Calls the function with (item, index, all) until it answers false. A single value is a list of one. Answers true,
 * or the index at which it stopped.
 */
export function each(value: any, fn: Callback, scope?: any): true | number {
  if (isEmpty(value)) {
    return true;
  }
  const list = isIterable(value) ? value : [value];
  for (let index = 0; index < list.length; index++) {
    if (fn.call(scope ?? list[index], list[index], index, list) === false) {
      return index;
    }
  }
  return true;
}

/** The object that a scope given as text stands for. */
function namedScope(name: string, caller: any): any {
  switch (name) {
    case 'this':
    case 'self':
      return caller;
    case 'self.controller':
      return caller?.getController?.();
    default:
      return caller?.resolveListenerScope?.(name);
  }
}

/** The object whose method a name stands for: the scope, else what the caller resolves, such as its controller. */
function ownerOfMethod(name: string, scope: any, caller: any, defaultScope: any): any {
  if (isFunction(scope?.[name])) {
    return scope;
  }
  const resolved = caller?.resolveListenerScope?.(isString(defaultScope) ? defaultScope : undefined);
  return (
    [resolved, defaultScope, caller].find((owner) => isFunction(owner?.[name])) ??
    raise(`No method named "${name}"${caller?.id ? ` for ${caller.id}` : ''}`)
  );
}

/**
 * Calls a function, or the method that a name stands for. The scope may be text: "this", "self", "controller" or
 * "self.controller", as seen from the caller. With a delay the call is put off and nothing is answered.
 */
export function callback(
  handler: Callback | string | null | undefined,
  scope?: any,
  args?: readonly any[] | null,
  delay?: number,
  caller?: any,
  defaultScope?: any,
): any {
  if (!handler) {
    return undefined;
  }
  let receiver = typeof scope === 'string' ? namedScope(scope, caller) : scope;
  let method = handler as Callback;
  if (typeof handler === 'string') {
    receiver = ownerOfMethod(handler, receiver, caller, defaultScope);
    method = receiver[handler];
  } else {
    receiver ??= defaultScope;
  }
  if (delay && delay > 0) {
    defer(method, delay, receiver, args ?? []);
    return undefined;
  }
  return method.apply(receiver, (args ?? []) as any[]);
}

/**
 * Calls back an application that has nothing to decide. What it raises is reported, as with events, and is in the way
 * of nothing that is still to be done.
 */
export function tell(
  handler: Callback | string | null | undefined,
  scope?: any,
  args?: readonly any[] | null,
  caller?: any,
  defaultScope?: any,
): any {
  try {
    return callback(handler, scope, args, 0, caller, defaultScope);
  } catch (error) {
    reportError(error);
    return undefined;
  }
}

/** Destroys what is given, lists included. Answers null, for the member that held it. */
export function destroy(...things: any[]): null {
  for (const thing of things) {
    if (isArray(thing)) {
      // Over a copy: destroying an item may remove it from the list.
      thing.slice().forEach((item) => {
        destroy(item);
      });
    } else if (thing && !thing.destroyed && isFunction(thing.destroy)) {
      thing.destroy();
    }
  }
  return null;
}

export function destroyMembers(object: any, ...names: string[]): void {
  for (const name of names) {
    object[name] = destroy(object[name]);
  }
}

/** Throws a programming error. */
export function raise(message: string): never {
  throw new Error(message);
}

// ---- Ids and names

const page = globalThis as { dovaCopies?: number };
page.dovaCopies = (page.dovaCopies ?? -1) + 1;

/** Bundles may each bring a Dova of their own into a page. None gives the ids of another. */
export const firstId: number = page.dovaCopies * 1_000_000;

let idCount = firstId;

/** The id of an object or node, given one when it has none; without either, a new id. An id stands for itself. */
export function id(owner?: any, prefix?: string | null): string {
  if (owner && typeof owner === 'string') {
    return owner;
  }
  const isNode = !!owner?.setAttribute;
  // A form's own `id` may be hidden by a field of that name.
  const held = isNode ? owner.getAttribute('id') : owner?.id;
  if (held) {
    return held;
  }
  const made = `${prefix || 'dova-'}${++idCount}`;
  if (isNode) {
    owner.setAttribute('id', made);
  } else if (owner && owner !== window && owner !== document) {
    owner.id = made;
  }
  return made;
}

/** A selector for the element or component with an id, whatever characters it holds. */
export const makeIdSelector = (value: string) =>
  validIdRe.test(value) ? `#${value}` : `[id="${value.replace(/["\\]/g, '\\$&')}"]`;

const eventNames = new Map<string, string>();

/** Event names are the same in every spelling of upper and lower case. */
export function canonicalEventName(name: string): string {
  let canonical = eventNames.get(name);
  if (canonical === undefined) {
    canonical = name.toLowerCase();
    eventNames.set(name, canonical);
  }
  return canonical;
}

/** The address with a query string added, in front of its fragment. */
export function urlAppend(url: string, query?: string | null): string {
  if (!query) {
    return url;
  }
  const [path, ...fragment] = url.split('#') as [string, ...string[]];
  const whole = `${path}${path.includes('?') ? '&' : '?'}${query}`;
  return [whole, ...fragment].join('#');
}

/** The address of one of the framework's own files, below `resourcePath` of `Dova`. */
export const resolveResource = (url: string): string =>
  !Dova.resourcePath || /^(?:[a-z]+:|\/)/i.test(url) ? url : `${Dova.resourcePath.replace(/\/$/, '')}/${url}`;

// ---- Layout suspension, filled in by the layout engine

export const layoutHooks = {
  suspend: emptyFn as () => void,
  resume: emptyFn as (flush?: boolean) => void,
};

/** Holds layout runs back until as many `resumeLayouts` follow. */
export const suspendLayouts = () => layoutHooks.suspend();

/** Ends a suspension; the last one runs the waiting layouts when `flush` is set. */
export const resumeLayouts = (flush?: boolean) => layoutHooks.resume(flush);

/** Lets one layout run follow all that the function changes. */
export function batchLayouts(fn: Callback, scope?: any): void {
  suspendLayouts();
  try {
    fn.call(scope);
  } finally {
    resumeLayouts(true);
  }
}

const members = {
  name: 'Dova',
  global: window,
  baseCSSPrefix: 'w-',
  emptyString: '' as const,
  emptyFn,
  identityFn,
  privateFn,
  returnTrue,
  returnFalse,
  validIdRe,
  /** Whether things move by themselves. Some people have asked their system that nothing does. */
  enableFx: !window.matchMedia('(prefers-reduced-motion: reduce)').matches,
  useShims: false,
  scopeCss: false,
  quickTipsActive: false,
  plainTableCls: 'w-table-plain',
  plainListCls: 'w-list-plain',
  BLANK_IMAGE_URL: 'data:image/gif;base64,R0lGODlhAQABAID/AMDAwAAAACH5BAEAAAAALAAAAAABAAEAAAICRAEAOw==',
  SSL_SECURE_URL: 'about:blank',
  isArray,
  isString,
  isNumber,
  isBoolean,
  isFunction,
  isDate,
  isDefined,
  isPrimitive,
  isElement,
  isNumeric,
  isObject: isPlainObject,
  isIterable,
  isEmpty,
  typeOf,
  apply,
  applyIf,
  merge,
  mergeIf,
  copy,
  copyTo: copy,
  clone,
  valueFrom,
  toArray,
  coerce,
  each,
  callback,
  destroy,
  destroyMembers,
  raise,
  id,
  makeIdSelector,
  canonicalEventName,
  urlAppend,
  resolveResource,
  suspendLayouts,
  resumeLayouts,
  batchLayouts,
};
extendRoot(members);
type RootMembers = typeof members;
declare module './namespace' {
  interface DovaRoot extends RootMembers {}
}
