import type { AnyClass } from './types';

/**
 * Adds blocks of methods to a native class that is too long for one file. Call it in the static block, before
 * `define`; for types, declare an interface of the class's name that extends the blocks' types. What the class
 * itself declares stays.
 */
export function join(cls: unknown, ...blocks: object[]): void {
  const members = (cls as AnyClass).prototype;
  for (const block of blocks) {
    for (const [name, member] of Object.entries(Object.getOwnPropertyDescriptors(block))) {
      if (!Object.hasOwn(members, name)) {
        Object.defineProperty(members, name, { ...member, enumerable: false, configurable: true });
      }
    }
  }
}
