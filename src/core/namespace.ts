/**
 * The root namespace: the one global object through which pages reach the framework. Modules of the framework
 * import what they need from each other; they add here what applications may call.
 *
 * A module that adds members declares them too, so that editors know them:
 *
 *     const members = { apply, applyIf };
 *     extendRoot(members);
 *     type Members = typeof members;
 *     declare module './namespace' { interface DovaRoot extends Members {} }
 */
export interface DovaRoot {
  [member: string]: any;
}

export type Namespace = Record<string, any>;

const page = globalThis as unknown as Namespace;

/** A page may create `Dova` before the framework loads, to set its `manifest`. */
export const Dova: DovaRoot = (page.Dova ??= {});

/** Adds members to the root namespace, accessors included. */
export function extendRoot(members: object): void {
  Object.defineProperties(Dova, Object.getOwnPropertyDescriptors(members));
}

/** The object at a dotted path below the page's global object, made where it is missing. */
export function namespace(path: string): Namespace {
  let place = page;
  for (const part of path.split('.')) {
    place = place[part] ??= {};
  }
  return place;
}

/** Puts a value at a dotted path, as `Dova.grid.Panel` for the class of that name. */
export function setPath(path: string, value: unknown): void {
  const dot = path.lastIndexOf('.');
  const place = dot < 0 ? page : namespace(path.slice(0, dot));
  const name = path.slice(dot + 1);
  const former = place[name];
  // A package may share its name with a class: what was filed below the package moves along.
  if (former && former !== value && typeof former === 'object' && typeof value === 'function') {
    for (const key of Object.keys(former)) {
      if (!Object.hasOwn(value, key)) {
        Object.defineProperty(value, key, { value: former[key], writable: true, configurable: true });
      }
    }
  }
  place[name] = value;
}
