import { setPath } from './namespace';

type Entry = any;

/** Everything that has a registered name: classes, singletons and utility namespaces. */
export const registeredNames = new Map<string, Entry>();

const waiting = new Map<string, ((entry: Entry) => void)[]>();

/** Files an entry under its full name and binds the name on its namespace object. */
export function registerName(name: string, entry: Entry): void {
  registeredNames.set(name, entry);
  setPath(name, entry);
  const calls = waiting.get(name);
  if (calls) {
    waiting.delete(name);
    for (const call of calls) {
      call(entry);
    }
  }
}

/** Calls back with the entry of a name: at once when there is one, else as soon as it is registered. */
export function whenRegistered(name: string, call: (entry: Entry) => void): void {
  const entry = registeredNames.get(name);
  if (entry) {
    call(entry);
  } else {
    const calls = waiting.get(name);
    if (calls) {
      calls.push(call);
    } else {
      waiting.set(name, [call]);
    }
  }
}

/**
 * Registers a utility namespace such as `Dova.Array`: a plain object of functions and tables. Overrides find it
 * by name, so its own code reads what may be replaced from the object at each use.
 */
export function utility<T extends object>(name: string, members: T, ...otherNames: string[]): T {
  for (const each of [name, ...otherNames]) {
    registerName(each, members);
  }
  return members;
}
