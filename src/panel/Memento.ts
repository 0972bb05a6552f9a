import { registerName } from '../core/registry';

type Members = Record<string, any>;
type Names = string | readonly string[];

/** Remembers members of an object and puts them back. */
export class Memento {
  data: Members = {};

  constructor(readonly target: Members) {}

  /** Takes members of the target, or of another object with a prefix to their names. */
  capture(names: Names, source: Members = this.target, prefix = ''): void {
    for (const name of [names].flat() as string[]) {
      this.data[prefix + name] = Object.hasOwn(source, name) ? source[name] : undefined;
    }
  }

  /** Gives back what was taken, and forgets it unless told to keep it. Other names are left alone. */
  restore(names: Names, forget = true, target: Members = this.target, prefix = ''): void {
    for (const name of [names].flat() as string[]) {
      const key = prefix + name;
      if (key in this.data) {
        if (this.data[key] === undefined) {
          delete target[name];
        } else {
          target[name] = this.data[key];
        }
        if (forget) {
          delete this.data[key];
        }
      }
    }
  }

  /** @internal Forgets members without giving them back. */
  remove(names: Names): void {
    for (const name of [names].flat() as string[]) {
      delete this.data[name];
    }
  }
}

registerName('Dova.util.Memento', Memento);
