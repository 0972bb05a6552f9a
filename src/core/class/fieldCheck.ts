import { StringUtil } from '../StringUtil';
import type { AnyClass } from './types';

/** Members that have been looked at, by class. */
const checked = new WeakMap<AnyClass, Set<string>>();

/**
 * Warns of class fields that wipe what an instance got while it was constructed: they are laid down only afterwards.
 * Looks at each member of a class once, when it first has a value. To be called when the base constructor ends.
 */
export function checkFields(instance: any, given: any): void {
  const cls: AnyClass = instance.self;
  let known = checked.get(cls);
  const names = Object.keys((known ? given : instance) ?? {});
  if (!known) {
    known = new Set();
    checked.set(cls, known);
  }
  const values = new Map<string, unknown>();
  for (const name of names) {
    const member = known.has(name) ? undefined : Object.getOwnPropertyDescriptor(instance, name);
    if (member?.configurable && 'value' in member) {
      known.add(name);
      values.set(name, member.value);
      // Assignments go through the accessor, a field takes its place.
      Object.defineProperty(instance, name, {
        get: () => values.get(name),
        set(value) {
          if (this === instance) {
            values.set(name, value);
          } else {
            // What inherits from the instance has members of its own.
            Object.defineProperty(this, name, { ...member, value });
          }
        },
        enumerable: member.enumerable,
        configurable: true,
      });
    }
  }
  if (values.size) {
    queueMicrotask(() => endCheck(instance, values));
  }
}

/** Whether the class, or one above it, seems to have the field. Others delete a member and set it anew. */
function namesField(cls: AnyClass, given: string): boolean {
  const name = StringUtil.escapeRegex(given);
  const field = new RegExp(`(?<![.\\w$])${name}\\s*(?:=(?!=)|;)|["']${name}["'](?:\\s*;|\\]?\\s*=(?!=))`);
  for (let each = cls; each?.prototype; each = Object.getPrototypeOf(each)) {
    if (field.test(Function.prototype.toString.call(each))) {
      return true;
    }
  }
  return false;
}

function endCheck(instance: any, values: ReadonlyMap<string, unknown>): void {
  const wiped: string[] = [];
  for (const [name, value] of values) {
    const member = Object.getOwnPropertyDescriptor(instance, name);
    if (member?.get && member.configurable) {
      Object.defineProperty(instance, name, {
        value,
        writable: true,
        enumerable: member.enumerable,
        configurable: true,
      });
    } else if (member && !member.get && namesField(instance.self, name)) {
      wiped.push(name);
    }
  }
  if (wiped.length) {
    console.warn(
      `${instance.$className}: class fields wipe what was set before them: ${wiped.join(', ')}. ` +
        'Put default values into the body of define, and only declare the fields.',
    );
  }
}
