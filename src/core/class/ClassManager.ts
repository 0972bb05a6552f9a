import { raise } from '../lang';
import { registeredNames, utility } from '../registry';
import { suggest } from '../spelling';
import type { AnyClass } from './types';

const aliases = new Map<string, AnyClass>();

/** Raises that there is no class of a name or alias, and says which there are beside it. */
export function raiseMissing(name: string, message = `No class has the name or alias "${name}"`): never {
  const start = name.slice(0, name.lastIndexOf('.') + 1);
  const known = [...aliases.keys(), ...registeredNames.keys()].filter(
    (each) => start && each.startsWith(start),
  );
  const rest = (each: string) => each.slice(start.length);
  return raise(message + suggest(rest(name), known.map(rest)));
}

/** The classes by name and alias, and instances made from either. */
export const ClassManager = utility('Dova.ClassManager', {
  /** The class (or the instance of a singleton) of a full or alternate name, if there is one. */
  get(name: string): any {
    return registeredNames.get(name);
  },

  getByAlias(alias: string): AnyClass | undefined {
    return aliases.get(alias);
  },

  /** The class that a config object names by `wclass` or `wtype`. */
  getByConfig(config: { wclass?: string; wtype?: string }): AnyClass | undefined {
    return config.wclass ? registeredNames.get(config.wclass) : aliases.get(`widget.${config.wtype}`);
  },

  instantiateByAlias(alias: string, ...args: unknown[]): any {
    const cls = aliases.get(alias) ?? raiseMissing(alias);
    return new cls(...args);
  },

  setAlias(cls: AnyClass, alias: string): void {
    const held = aliases.get(alias);
    if (held && held !== cls) {
      const key = alias.replace(/^widget\./, '');
      console.warn(
        `The type key "${key}" is taken twice: by ${held.$className}, and now by ${cls.$className}`,
      );
    }
    aliases.set(alias, cls);
    if (!Object.hasOwn(cls, '$aliases')) {
      Object.defineProperty(cls, '$aliases', { value: [] });
    }
    cls.$aliases.push(alias);
    if (alias.startsWith('widget.')) {
      addWType(cls, alias.slice('widget.'.length));
    }
  },

  /** Gives a class a further short type key. */
  setWType(cls: AnyClass, wtype: string): void {
    ClassManager.setAlias(cls, `widget.${wtype}`);
  },
});

/** Records a type key in the own list, the chain and the map that instances read. */
function addWType(cls: AnyClass, wtype: string): void {
  const members = cls.prototype;
  if (!Object.hasOwn(members, 'wtypes')) {
    members.wtype = wtype;
    members.wtypes = [];
    members.wtypesChain = [...(members.wtypesChain ?? [])];
    members.wtypesMap = { __proto__: null, ...members.wtypesMap };
  }
  if (!members.wtypes.includes(wtype)) {
    members.wtypes.push(wtype);
    members.wtypesChain.push(wtype);
    members.wtypesMap[wtype] = true;
  }
}
