import { Configurator } from '../core/class/Configurator';
import type { AnyClass } from '../core/class/types';
import { isFunction } from '../core/lang';

/** Options that have no default, by which they could be known: for all components, and for the layouts they are in. */
const withoutDefault = `
  animateTarget ariaDescribedBy ariaLabel ariaLabelledBy ariaRole autoEl autoScroll border cls collapseImmune
  constrain constrainHeader constrainTo contentEl defaultFocus defaults draggable fixed height html items itemId
  listeners loader margin maximized modal overCls overflowX overflowY padding plugins renderData renderSelectors
  renderTo resizable shadowOffset stateEvents stateId style tabGuard tabIndex tpl width
  anchor cellCls colspan columnWidth dock flex region rowspan split tdAttrs
`
  .trim()
  .split(/\s+/);

interface Known {
  names: Set<string>;
  /** Names that have been looked at: each is told of once for a class. */
  checked: Set<string>;
}

const knownByClass = new WeakMap<object, Known>();

function knownTo(cls: AnyClass): Known {
  let known = knownByClass.get(cls);
  if (!known) {
    const names = new Set([...withoutDefault, ...Configurator.of(cls).names()]);
    for (const name in cls.prototype) {
      if (!isFunction(cls.prototype[name])) {
        names.add(name);
      }
    }
    known = { names, checked: new Set(names) };
    knownByClass.set(cls, known);
  }
  return known;
}

/**
 * Whether a name is another one mistyped: two letters have changed places, or one inside is wrong, missing or too much.
 * Words that only begin or end otherwise may well be meant.
 */
function isMistyped(name: string, meant: string): boolean {
  if (name.toLowerCase() === meant.toLowerCase()) {
    return true;
  }
  const length = Math.min(name.length, meant.length);
  if (length < 5 || Math.abs(name.length - meant.length) > 1) {
    return false;
  }
  let start = 0;
  while (start < length && name[start] === meant[start]) {
    start++;
  }
  let end = 0;
  while (end < length - start && name.at(-1 - end) === meant.at(-1 - end)) {
    end++;
  }
  const [wrong, right] = [name, meant].map((each) => each.slice(start, each.length - end)) as [
    string,
    string,
  ];
  const hasSwapped = wrong.length === 2 && wrong[0] === right[1] && wrong[1] === right[0];
  return start > 0 && (hasSwapped || (end > 0 && length > 5 && wrong.length < 2 && right.length < 2));
}

/**
 * Warns of options that look like others mistyped. Components may be given members of their own, so a name that
 * nobody knows is no mistake by itself.
 */
export function checkOptions(cls: AnyClass, options: Record<string, unknown>, owner: string): void {
  const { names, checked } = knownTo(cls);
  for (const name of Object.keys(options)) {
    if (!checked.has(name)) {
      checked.add(name);
      const isMember = name in cls.prototype || isFunction(options[name]);
      const meant = isMember ? undefined : [...names].find((each) => isMistyped(name, each));
      if (meant) {
        console.warn(`${owner} has no option "${name}". Is "${meant}" what you mean?`);
      }
    }
  }
}
