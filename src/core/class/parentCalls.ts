import { raise } from '../lang';
import type { AnyClass, Method } from './types';

/**
 * Strict code has no way to ask who called. Methods of plain class bodies that name `callParent`, `callSuper` or
 * `statics` are therefore wrapped when they are defined, and put themselves on a stack while they run.
 */
interface RunningMethod {
  name: string;
  /** The member set that the method stands in; the next one up is found on its prototype. */
  home: object;
  owner: AnyClass;
  /** The member that an override took the place of. */
  replaced?: Method;
}

const running: RunningMethod[] = [];
const callsParent = /\b(?:callParent|callSuper|statics)\b/;
const isClassText = /^class\b/;

/** The method as it is to be stored: wrapped when it calls its parent, itself otherwise. */
export function linkToParent(
  member: unknown,
  name: string,
  home: object,
  owner: AnyClass,
  replaced?: unknown,
): unknown {
  if (typeof member !== 'function') {
    return member;
  }
  const text = Function.prototype.toString.call(member);
  if (!callsParent.test(text) || isClassText.test(text)) {
    return member;
  }
  const record: RunningMethod = { name, home, owner };
  if (typeof replaced === 'function') {
    record.replaced = replaced as Method;
  }
  const linked = function (this: unknown, ...args: unknown[]) {
    running.push(record);
    try {
      return member.apply(this, args);
    } finally {
      running.pop();
    }
  };
  return Object.assign(linked, member);
}

function current(call: string): RunningMethod {
  return (
    running[running.length - 1] ??
    raise(`${call} works only while a method of a class body runs, not from callbacks that run later`)
  );
}

function callNext(
  instance: object,
  method: RunningMethod,
  next: unknown,
  args?: ArrayLike<unknown>,
): unknown {
  if (typeof next !== 'function') {
    return raise(`${method.owner.$className}: there is no parent method "${method.name}" to call`);
  }
  return args ? next.apply(instance, args) : next.call(instance);
}

const above = (method: RunningMethod) => Object.getPrototypeOf(method.home)?.[method.name];

export function callParent(this: object, args?: ArrayLike<unknown>): unknown {
  const method = current('callParent');
  return callNext(this, method, method.replaced ?? above(method), args);
}

export function callSuper(this: object, args?: ArrayLike<unknown>): unknown {
  const method = current('callSuper');
  return callNext(this, method, above(method), args);
}

export function statics(): AnyClass {
  return current('statics').owner;
}
